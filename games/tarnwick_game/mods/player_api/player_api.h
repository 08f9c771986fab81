#pragma once
#include "engine/engine.h"

namespace player_api {

struct AnimationDef {
  double x = 0, y = 0;  // first and last frame
  std::optional<double> eye_height{};
  std::optional<engine::Box> collisionbox{};
  bool override_local = false;  // the player's own client stops its animations
  std::string equals{};         // one value for all with the same box and eye height; computed
  engine::Extensions extensions{};
};
struct ModelDef {
  std::optional<double> animation_speed{};
  std::vector<std::string> textures{};
  std::map<std::string, AnimationDef, std::less<>> animations{};
  double visual_size_x = 1, visual_size_y = 1;
  engine::Box collisionbox{-0.3, 0, -0.3, 0.3, 1.7, 0.3};
  double stepheight = 0.6, eye_height = engine::kEyeHeight;
  engine::Extensions extensions{};
};
/// What a player who is here looks like.
struct Appearance {
  std::string model{};
  std::optional<std::vector<std::string>> textures{};  // the model's own when not chosen
  std::string animation{};
  std::optional<double> animation_speed{};
  bool animation_loop = true;
};

struct PlayerApi : engine::Package {
  std::map<std::string, ModelDef, std::less<>> registered_models;
  /// Who is held by a bed, boat, cart or mount; `get_on` and `get_off` see to it.
  std::map<std::string, bool, std::less<>> player_attached;
  /// Held by something that they don't sit on: a bed.
  bool lies(engine::Player& player) const {
    const auto held = player_attached.find(player.name());
    return held != player_attached.end() && held->second && !player.ref().parent();
  }

  engine::Slot<void(const std::string& name, ModelDef)> register_model;
  engine::Slot<Appearance*(engine::Player&)> get_animation;
  engine::Slot<void(engine::Player&, const std::string& model_name)> set_model;
  engine::Slot<std::vector<std::string>(engine::Player&)> get_textures;
  engine::Slot<void(engine::Player&, std::optional<std::vector<std::string>>)> set_textures;
  engine::Slot<void(engine::Player&, int index, const std::string& texture)> set_texture;  // index from 1
  engine::Slot<void(engine::Player&, const std::string& anim_name, std::optional<double> speed, bool loop)>
      set_animation;
  engine::Slot<void(double dtime)> globalstep;
  /// An animal or a monster sets out to attack a player. Whoever shows players what happens wraps this.
  engine::Slot<void(engine::Player&, const engine::ObjectRef& attacker)> on_attacked;
};

/// How a player sits on what carries him.
struct Seat {
  std::string_view bone{};
  engine::Vec3 offset{}, rotation{};
  engine::Vec3 eyes_first{}, eyes_third{};  // tenths of a node
  std::optional<double> sits_after{};       // seconds; else he stands
};
/// Puts a player on a boat, cart or animal, or holds him where he is when there is no carrier: in a bed. What held him
/// before lets go first. False: he is dead, lies in bed or can't hang there.
bool get_on(engine::Player& player, const engine::ObjectRef& carrier, const Seat& seat);
/// On foot again, as he was. Carriers call it from `on_detach_child`, too, so that it holds however he comes off.
void get_off(engine::Player& player);
/// Animals take those on their backs whose hand is empty. Tells a player on foot so, unless what he holds has a use of
/// its own there.
bool has_free_hand(engine::Player& player);
/// Creatures call this when they begin to attack somebody. Players hear of it once, not again while it goes on.
void attack_begins(const engine::ObjectRef& attacker, const engine::ObjectRef& victim);
void register_attacks(engine::Server& server);  // whoever has died hears of them anew

/// Where players live, by name.
using Places = std::map<std::string, engine::Vec3, std::less<>>;
bool in_world(engine::Vec3 pos);
/// A world file keeps them as lines `X Y Z NAME`; a last line without its end counts only with `open_end`. What can't
/// be read is reported and kept beside the file.
Places read_places(engine::Server& server, std::string_view file, bool open_end);
void write_places(engine::Server& server, std::string_view file, const Places& places);

/// Keeps up what players may do or look like: for each who joins, and for everybody once an interval.
void keep_fresh(engine::Server& server, double interval, std::function<void(engine::Player&)> update);

void init(engine::Server& server);

}  // namespace player_api
