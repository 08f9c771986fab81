#pragma once
// The world's inside; only for engine/world/*.cpp.
#include <map>
#include <queue>
#include <set>
#include <tuple>

#include "engine/world/light.h"
#include "engine/world/liquids.h"
#include "engine/world/modifiers.h"
#include "engine/world/world.h"

namespace engine {

/// Timers of active blocks by when they are due. One that was stopped or started anew stays until its turn comes.
struct TimerQueue {
  struct Entry {
    int64_t due = 0;
    uint64_t order = 0;
    Pos pos{};
    bool operator<(const Entry& o) const { return std::tie(o.due, o.order) < std::tie(due, order); }
  };
  void push(Pos pos, int64_t due) { entries.push({due, ++order, pos}); }
  std::priority_queue<Entry> entries;
  uint64_t order = 0;
};

struct World::Impl {
  explicit Impl(World& world) : world(world), liquids(world), modifiers(world), light(world), nowhere(world.content) {}

  // world.cpp
  ContentId number(std::string_view name) const;
  /// Changes a cell and tells light, which settles when the caller has written all.
  void write(MapBlock& block, int index, Cell to);

  // blocks.cpp: which blocks the map holds.
  /// After nodes came into a block: those around know how far boxes reach into them.
  void spread_reach(MapBlock& block, const std::vector<ContentId>& came);
  /// Loaded blocks that hold cells of a box, by z, y, x.
  std::vector<Pos> loaded_in(Pos min, Pos max) const;
  MapBlock& insert(std::unique_ptr<MapBlock> block);
  /// Takes a block in from storage; false when it isn't there.
  bool load(Pos block);
  /// Has the chunk around a block made meanwhile.
  void request(Pos block);
  /// Takes in the whole chunk around a block that was never made.
  void generate(Pos block);
  void unload(Pos block);
  void store(std::shared_ptr<MapBlock> block);
  /// As it is now, with these entities at rest in it.
  void store_copy(MapBlock& block, std::vector<StoredEntity> entities);
  void store_time(const MapBlock& block);

  // activity.cpp: what goes on around players.
  void follow(std::vector<Pos> now);
  void complete(const std::vector<Pos>& blocks);
  Pos chunk_of(Pos block) const;
  void take_in_chunks();
  void load_some();
  void activate(MapBlock& block);
  void put_to_rest(MapBlock& block);
  bool is_near(Pos block, int range) const;
  void unload_unneeded();
  void look_later(const MapBlock& block);

  World& world;
  Liquids liquids;
  Modifiers modifiers;
  Light light;
  TimerQueue timers;
  NodeMeta nowhere;
  std::vector<Pos> changed;    // blocks since the last save; some have gone, or were stored meanwhile
  std::vector<Pos> rewritten;  // once somebody wants to know
  bool tells_rewritten = false;

  // What `update_blocks` follows.
  std::vector<Pos> centers;  // blocks with players
  int active_range = -1, loaded_range = -1;
  std::set<std::pair<int, Pos>> missing;  // to be loaded step by step, by how near they are
  std::map<Pos, int64_t> coming;          // chunks under way, by lowest cell: the step in which they come in
  int64_t step = 0, last_coming = 0;
  int coming_then = 0;                        // chunks, in the last of these steps
  std::map<int64_t, std::vector<Pos>> looks;  // when blocks may be unneeded, in µs
  size_t most_blocks = 0;                     // since memory was last given back
};

/// Whether a block may hold a wanted node.
bool holds_any(const MapBlock& block, const NodeSet& wanted);
/// Counts exactly which node numbers a block holds.
void recount(MapBlock& block);
/// From now on a change of the metadata marks its block.
void watch(MapBlock& block, NodeMeta& meta);

/// Blocks that hold a cell of the world.
constexpr bool in_world(Pos block) {
  constexpr int low = -kWorldEdge >> 4, high = kWorldEdge >> 4;
  return block.x >= low && block.y >= low && block.z >= low && block.x <= high && block.y <= high && block.z <= high;
}

}  // namespace engine
