#pragma once
#include "dungeon_loot/dungeon_loot.h"

namespace dungeon_loot {

struct Wall {
  engine::Pos pos, facing;  // the node in the middle of the wall, and where the room lies from there
};
struct Room {
  std::vector<Wall> walls;
  int size_x = 0, size_z = 0;
  std::string_view type;
};
/// Looks around from a cell on a room's floor.
Room find_walls(engine::Server& server, engine::Pos middle, bool is_temple);

void fill_chest(engine::Server& server, const DungeonLoot& loot, engine::Pos chest, engine::Random random,
                std::string_view dungeon_type);

/// Takes k of the entries, each at most once, in the order of drawing.
template <class T>
std::vector<T> random_sample(engine::Random& random, std::vector<T> entries, int k) {
  std::vector<T> sample;
  for (; k > 0; --k) {
    const auto drawn = entries.begin() + ptrdiff_t(random(1, int64_t(entries.size())) - 1);
    sample.push_back(std::move(*drawn));
    entries.erase(drawn);
  }
  return sample;
}

}  // namespace dungeon_loot
