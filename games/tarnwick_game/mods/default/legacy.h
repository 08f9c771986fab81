#pragma once
#include "player_api/player_api.h"

namespace default_ {

/// Old names of `player_api`'s things, as they were when this package loaded. Only there when that package is.
struct LegacyPlayerNames : engine::Package {
  std::map<std::string, player_api::ModelDef, std::less<>>* registered_player_models = nullptr;
  std::map<std::string, bool, std::less<>>* player_attached = nullptr;
  decltype(player_api::PlayerApi::register_model) player_register_model;
  decltype(player_api::PlayerApi::get_animation) player_get_animation;
  decltype(player_api::PlayerApi::set_model) player_set_model;
  decltype(player_api::PlayerApi::set_textures) player_set_textures;
  decltype(player_api::PlayerApi::set_animation) player_set_animation;
};

}  // namespace default_
