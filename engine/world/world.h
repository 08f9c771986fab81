#pragma once
#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/base/settings.h"
#include "engine/base/slot.h"
#include "engine/world/generator.h"
#include "engine/world/storage.h"

namespace engine {

class World;

/// One timer a cell. Fires once, in the first step in which it is due and its block active, with the real time since
/// its start, time unloaded included.
class NodeTimer {
 public:
  NodeTimer(World& world, Pos pos) : world_(&world), pos_(pos) {}
  /// Replaces a running one.
  void start(double seconds);
  /// A running one as it would be after `elapsed` of `seconds`.
  void set(double seconds, double elapsed);
  void stop();
  bool is_running() const;
  double timeout() const;  // 0 when none runs
  double elapsed() const;

 private:
  World* world_;
  Pos pos_;
};

enum class PathAlgorithm { astar, astar_noprefetch, dijkstra };

struct AreaNodes {
  std::vector<Pos> positions;
  std::map<std::string, int, std::less<>> counts;
};
struct Sight {
  bool clear = true;
  Pos pos;  // what blocks it
};
/// Turns and placing of a schematic.
struct SchematicPlacement {
  Rotation rotation = Rotation::r0;
  std::map<std::string, std::string> replacements;
  bool force = false;
  bool place_center_x = false, place_center_z = false;
};

/// The map: blocks of nodes with metadata, timers and light. Where nothing is loaded, reading answers `ignore`, none
/// or 0, and writing false.
class World {
 public:
  World(Content& content, Settings& settings, Random& random, WorldTime& time, Log& log);
  ~World();
  World(const World&) = delete;

  // Nodes.
  Node get_node(Pos pos) const {
    const Cell here = cell(pos);
    return {content.name(here.id), here.param1, here.param2};
  }
  std::optional<Node> get_loaded_node(Pos pos) const;
  /// Old `on_destruct`, the node with metadata and timer cleared, old `after_destruct`, new `on_construct`.
  bool set_node(Pos pos, const Node& node);
  bool set_node(Pos pos, std::string_view name, uint8_t param2 = 0) { return set_node(pos, Node{name, 0, param2}); }
  bool remove_node(Pos pos) { return set_node(pos, Node{"air"}); }
  /// No callback; metadata, inventories and timer stay.
  bool swap_node(Pos pos, const Node& node);
  /// The definition of what stands there; none for names without one and where nothing is loaded.
  const ItemDef* def(Pos pos) const;
  bool in_group(Pos pos, std::string_view group) const { return content.group(get_node(pos).name, group) != 0; }

  // The same by number, for hot loops.
  Cell cell(Pos pos) const {
    const MapBlock* const block = find_block(block_of(pos));
    return block ? block->cells[size_t(cell_index(pos))] : Cell{kIgnore};
  }
  const NodeTraits& traits(Pos pos) const { return content.traits(cell(pos).id); }

  // Metadata and timers. Where nothing is loaded `meta` is an empty one that forgets.
  NodeMeta& meta(Pos pos);
  const NodeMeta* find_meta(Pos pos) const;
  std::vector<Pos> nodes_with_meta(Pos min, Pos max) const;
  NodeTimer timer(Pos pos) { return NodeTimer(*this, pos); }

  // Light. `t` is a time of day; now when not given.
  int light_at(Pos pos, std::optional<double> t = {}) const;
  int sunlight_at(Pos pos, std::optional<double> t = {}) const;

  // Searches. Lists hold names and `group:x`. Positions come x fastest, then y, then z.
  std::optional<Pos> nearest_node(Pos pos, int radius, const NameList& names, bool with_center = false) const;
  AreaNodes nodes_in_area(Vec3 min, Vec3 max, const NameList& names) const;
  std::map<std::string, std::vector<Pos>, std::less<>> nodes_by_name(Vec3 min, Vec3 max, const NameList& names) const;
  std::vector<Pos> nodes_under_air(Vec3 min, Vec3 max, const NameList& names) const;
  /// Blocked by any node but air.
  Sight line_of_sight(Vec3 a, Vec3 b) const;
  /// Cells to stand in, both ends included. `algorithm` changes nothing.
  std::optional<std::vector<Pos>> find_path(Pos from, Pos to, int search_distance, int max_jump, int max_drop,
                                            PathAlgorithm algorithm = PathAlgorithm::astar) const;

  // Schematics: pos is the lowest corner. False, and nothing changed, for an unknown one.
  bool place_schematic(Pos pos, std::string_view name, const SchematicPlacement& how = {});
  bool place_schematic(Pos pos, const Schematic& schematic, const SchematicPlacement& how = {});

  // Loading. Both have finished when they return.
  void load_area(Vec3 min, Vec3 max);
  void generate_area(Vec3 min, Vec3 max);
  bool is_loaded(Pos pos) const { return find_block(block_of(pos)) != nullptr; }
  bool is_active(Pos pos) const;

  // Blocks, for the engine's other parts.
  MapBlock* find_block(Pos block) const {
    const Pos region{block.x >> 3, block.y >> 3, block.z >> 3};
    const Found& found = found_[found_index(region)];
    const Region* const in = found.pos == region ? found.region : look_up(region);
    return in ? in->blocks[in_region(block)] : nullptr;
  }
  /// All that are loaded, in no order.
  const std::vector<std::unique_ptr<MapBlock>>& blocks() const { return blocks_; }
  /// Blocks that have come, or whose cells were written to, since the last call. Whoever has called once goes on.
  std::vector<Pos> take_rewritten();
  /// Which of its cells stop bodies.
  const Walls& walls(MapBlock& block) const { return block.walls ? *block.walls : make_walls(block); }
  /// Active blocks by z, y, x. Looks at all that are loaded.
  std::vector<MapBlock*> active_blocks() const;
  /// Loads, generates, activates and unloads around these points; a fixed number a step, active ones complete.
  void update_blocks(const std::vector<Vec3>& centers);
  /// Writes cells in one go: no callbacks, metadata stays; light is right afterwards. Where `write` is absent or 0
  /// the cell is left alone. Arrays x fastest, then y, then z.
  void write_cells(Pos min, Pos max, const Cell* cells, const uint8_t* write = nullptr);
  /// Runs what is due, earliest first.
  void run_timers();
  /// Liquids look again at these cells and their neighbours.
  void touch_liquids(Pos pos);
  void touch_liquids(Pos min, Pos max);
  void run_liquids();
  void run_block_modifiers();
  /// Hands every changed block to storage.
  void save_blocks();
  /// Puts everything to rest, stores it and empties the map.
  void close();

  /// What the other parts of the engine do when blocks come and go.
  struct {
    Slot<void(MapBlock&, double dtime_s)> activated;  // its entities wake, after all modifiers
    Slot<void(MapBlock&)> deactivating;               // puts its entities to rest in `block.entities`
    /// The entities of an active block as they would be stored now.
    Slot<std::vector<StoredEntity>(const MapBlock&)> entities_of;
    Slot<int(Pos block)> object_count;
    Slot<void(const LandChunk&)> generated;  // runs the callbacks
    /// A node's form or metadata may have changed, its block is `changed`: seen by open forms.
    Slot<void(Pos)> node_changed;
  } calls;

  Content& content;
  Settings& settings;
  Random& random;
  WorldTime& time;
  Log& log;
  std::shared_ptr<Generator> generator;  // none: nothing but air
  Storage* storage = nullptr;            // none: a world in memory that forgets unloaded blocks

 private:
  friend class NodeTimer;
  friend class VoxelBuffer;
  struct Impl;
  const Walls& make_walls(MapBlock& block) const;
  std::vector<std::unique_ptr<MapBlock>> blocks_;

  /// 8 x 8 x 8 blocks by place: whoever looks for one mostly looks for its neighbours, too.
  struct Region {
    std::array<MapBlock*, 512> blocks{};
    int count = 0;
  };
  static size_t in_region(Pos block) { return size_t((block.x & 7) | (block.y & 7) << 3 | (block.z & 7) << 6); }
  std::unordered_map<Pos, Region, PosHash> regions_;

  /// Looked up lately, by the low bits of its place: where there is none, too.
  struct Found {
    Pos pos{INT32_MIN, 0, 0};
    const Region* region = nullptr;
  };
  static size_t found_index(Pos region) { return size_t((region.x & 7) | (region.y & 3) << 3 | (region.z & 7) << 5); }
  const Region* look_up(Pos region) const;
  mutable std::array<Found, 256> found_;
  std::unique_ptr<Impl> impl_;
};

/// Reads the whole blocks that hold a box into flat arrays, x fastest, then y, then z.
class VoxelBuffer {
 public:
  VoxelBuffer(World& world, Pos min, Pos max);
  Pos min() const { return min_; }
  Pos max() const { return max_; }
  bool contains(Pos p) const {
    return p.x >= min_.x && p.x <= max_.x && p.y >= min_.y && p.y <= max_.y && p.z >= min_.z && p.z <= max_.z;
  }
  size_t index(Pos p) const {
    return size_t(p.x - min_.x) + size_t(size_.x) * (size_t(p.y - min_.y) + size_t(size_.y) * size_t(p.z - min_.z));
  }
  Pos size() const { return size_; }
  std::vector<ContentId> ids;
  std::vector<uint8_t> param1, param2;
  /// Puts changed cells back in one go and updates light: no callbacks, metadata stays.
  void write();
  /// Liquids look again at what was written.
  void update_liquids();

 private:
  World& world_;
  Pos min_, max_, size_;
  std::vector<Cell> before_;
  std::vector<uint8_t> written_;
};

}  // namespace engine
