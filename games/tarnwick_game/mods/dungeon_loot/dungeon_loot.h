#pragma once
#include "engine/engine.h"

namespace dungeon_loot {

struct Range {
  int min = 0, max = 0;  // both included
  bool holds(int v) const { return min <= v && v <= max; }
};
/// An item that may lie in a chest.
struct Loot {
  std::string name{};
  double chance = 0;  // once drawn for a chest
  std::optional<Range> count{};
  std::optional<Range> y{};
  engine::NameList types{};  // of dungeons: normal, sandstone, desert, ice; none = any
};

struct DungeonLoot : engine::Package {
  static constexpr int CHESTS_MIN = 0, CHESTS_MAX = 2;  // in a chunk
  static constexpr int STACKS_PER_CHEST_MAX = 8;
  std::vector<Loot> registered_loot;
  engine::Slot<void(std::vector<Loot>)> register_;
  engine::Slot<std::vector<Loot>(int pos_y, std::string_view dungeontype)> _internal_get_loot;
};

void init(engine::Server& server);

}  // namespace dungeon_loot
