#pragma once
#include "engine/engine.h"

namespace vyr_craftguide {

/// Every recipe that can be made, by what it gives and by what it takes.
struct Guide {
  std::map<std::string, std::vector<engine::Recipe>, std::less<>> recipes, usages;
  std::vector<std::string> items;  // all with either, by name

  void build(const engine::Server& server);
};

bool is_group(std::string_view ingredient);
std::vector<std::string> groups_of(std::string_view ingredient);
/// The item that is drawn for a group; ":unknown" when nothing belongs to it.
std::string representative(const engine::Server& server, std::string_view ingredient);
std::string group_tooltip(const engine::Translator& t, std::string_view ingredient);

}  // namespace vyr_craftguide
