/*
 * Reads and changes the nodes of loaded blocks, with the metadata, light and collision walls that
 * go with them. Node changes pass through Impl::write, which keeps a block's cells, walls, list of
 * held ids and change marks in step and notes the light work; the callers then settle the light.
 * set_node adds the node callbacks, swap_node skips them, and write_cells handles whole areas.
 */
#include "engine/world/world.h"

#include <algorithm>

#include "engine/world/impl.h"

namespace engine {
namespace {

/// The sun's strength by time of day.
double daylight(double t) {
  // Folds the afternoon onto the morning. Light rises in a straight line between 0.19 and 0.25: t
  // = 0.22 gives 0.2 + 0.8 * 0.5 = 0.6, and so does t = 0.78.
  const double from_midnight = t < 0.5 ? t : 1 - t;
  return std::clamp(0.2 + 0.8 * (from_midnight - 0.19) / 0.06, 0.2, 1.0);
}

}  // namespace

World::World(Content& content, Settings& settings, Random& random, WorldTime& time, Log& log)
    : content(content),
      settings(settings),
      random(random),
      time(time),
      log(log),
      impl_(std::make_unique<Impl>(*this)) {}
World::~World() = default;

const World::Region* World::look_up(Pos region) const {
  const auto at = regions_.find(region);
  // A region that doesn't exist is remembered as null too, so the remembered answer has to be
  // renewed when that region is added or removed.
  return (found_[found_index(region)] = {region, at == regions_.end() ? nullptr : &at->second}).region;
}

// ---- Nodes

std::optional<Node> World::get_loaded_node(Pos pos) const {
  return is_loaded(pos) ? std::optional(get_node(pos)) : std::nullopt;
}

const ItemDef* World::def(Pos pos) const {
  const ContentId id = cell(pos).id;
  return id != kIgnore && content.traits(id).defined ? &content.node(id) : nullptr;
}

/// Names lead where aliases point; one that is to vanish leaves air.
ContentId World::Impl::number(std::string_view name) const { return world.content.resolved_id(world.content.id(name)); }

const Walls& World::make_walls(MapBlock& block) const {
  Walls& walls = *(block.walls = std::make_shared<Walls>());
  const auto stops = [&](ContentId id) { return content.traits(id).walkable; };
  // The scan of all cells is skipped when no id the block holds can stop a body.
  if (std::any_of(block.holds.begin(), block.holds.end(), stops))
    for (size_t cell = 0; cell < 4096; ++cell) {
      const NodeTraits& node = content.traits(block.cells[cell].id);
      // One 16-bit mask covers a row of 16 cells: cell 35 is bit 3 of mask 2. Full cubes and other
      // walkable shapes go into separate masks.
      const int cube = node.walkable & node.full_cube, other = node.walkable & !node.full_cube;
      walls.cubes[cell / 16] |= uint16_t(cube << cell % 16);
      walls.others[cell / 16] |= uint16_t(other << cell % 16);
    }
  // Bodies stop at the world's edge, whatever stands beyond it.
  if (is_beyond_edge(block_min(block.pos)) || is_beyond_edge(block_min(block.pos) + Pos{15, 15, 15}))
    for (int cell = 0; cell < 4096; ++cell)
      if (is_beyond_edge(cell_pos(block.pos, cell))) walls.set(cell, NodeTraits());
  return walls;
}

// The one place where a single cell changes. The param1 in `to` is ignored and the old one kept,
// since light is worked out separately; the caller must settle the light afterwards.
void World::Impl::write(MapBlock& block, int index, Cell to) {
  const Cell before = block.cells[size_t(index)];
  // Marked even when the node stays the same, because set_node then still erases the cell's timer
  // without marking the block itself.
  block.changed.set();
  if (to.id == before.id && to.param2 == before.param2) return;
  block.cells.own()[index] = {to.id, before.param1, to.param2};
  block.rewritten.set();
  if (to.id == before.id) return;
  // Cells beyond the world's edge keep the walls that make_walls gave them, whatever node is
  // written there.
  if (block.walls && !is_beyond_edge(cell_pos(block.pos, index))) block.walls->set(index, world.content.traits(to.id));
  // New ids are added here, but an id whose last cell was replaced stays listed. Whenever the list
  // grows to a multiple of 16, a recount drops such leftovers.
  if (std::find(block.holds.begin(), block.holds.end(), to.id) == block.holds.end()) {
    block.holds.push_back(to.id);
    spread_reach(block, {to.id});
    if (block.holds.size() % 16 == 0) recount(block);
  }
  light.written(block, index, before);
}

// A true answer only means that a matching node may be there, since `holds` can still list ids
// that are gone.
bool holds_any(const MapBlock& block, const NodeSet& wanted) {
  return std::any_of(block.holds.begin(), block.holds.end(), [&](ContentId id) { return wanted.has(id); });
}

void recount(MapBlock& block) { block.holds = block.cells.ids(); }

bool World::set_node(Pos pos, const Node& node) {
  MapBlock* const block = find_block(block_of(pos));
  if (!block) return false;
  const int index = cell_index(pos);
  // Copied before any callback runs, as a callback could change what the reference points to.
  const Node next = node;
  const Node old = get_node(pos);
  const ItemDef& old_def = content.node(block->cells[size_t(index)].id);
  if (old_def.on_destruct) content.run(old_def.package, "on_destruct", [&] { old_def.on_destruct(pos); });

  const ContentId id = impl_->number(next.name);
  impl_->write(*block, index, {id, 0, next.param2});
  // Cleared, not erased: whoever holds the cell's metadata goes on with an empty one.
  if (const auto meta = block->metas.find(index); meta != block->metas.end()) meta->second.clear();
  block->timers.erase(index);
  impl_->light.settle();
  impl_->liquids.touch(pos);
  if (calls.node_changed) calls.node_changed(pos);

  // By now the cell, its light and its metadata are up to date, so both callbacks see the new node
  // in place; the old one is handed over as a copy.
  if (old_def.after_destruct) content.run(old_def.package, "after_destruct", [&] { old_def.after_destruct(pos, old); });
  const ItemDef& def = content.node(id);
  if (def.on_construct) content.run(def.package, "on_construct", [&] { def.on_construct(pos); });
  return true;
}

// Unlike set_node, this leaves the cell's metadata and timer alone and runs no callbacks of either
// node.
bool World::swap_node(Pos pos, const Node& node) {
  MapBlock* const block = find_block(block_of(pos));
  if (!block) return false;
  impl_->write(*block, cell_index(pos), {impl_->number(node.name), 0, node.param2});
  impl_->light.settle();
  impl_->liquids.touch(pos);
  if (calls.node_changed) calls.node_changed(pos);
  return true;
}

// `cells` covers the whole box with x running fastest, then y, then z; a null `write` means that
// every cell counts. Node callbacks, liquids and calls.node_changed are left out, and metadata
// stays.
void World::write_cells(Pos min, Pos max, const Cell* cells, const uint8_t* write) {
  const auto width = size_t(max.x - min.x + 1), height = size_t(max.y - min.y + 1);
  for (const Pos at : impl_->loaded_in(min, max)) {
    MapBlock& block = *find_block(at);
    const Pos low = block_min(at), high = low + Pos{15, 15, 15};
    for (int z = std::max(min.z, low.z); z <= std::min(max.z, high.z); ++z)
      for (int y = std::max(min.y, low.y); y <= std::min(max.y, high.y); ++y)
        for (int x = std::max(min.x, low.x); x <= std::min(max.x, high.x); ++x) {
          // With a width and height of 32, the offset (1, 2, 3) is 1 + 32 * (2 + 32 * 3) = 3137.
          const size_t from = size_t(x - min.x) + width * (size_t(y - min.y) + height * size_t(z - min.z));
          if (write && !write[from]) continue;
          const int index = cell_index({x, y, z});
          const Cell before = block.cells[size_t(index)], next = cells[from];
          if (next.id == before.id && next.param2 == before.param2) continue;
          impl_->write(block, index, next);
          if (next.id != before.id) block.timers.erase(index);
        }
  }
  // Settled once for the whole area instead of after each cell.
  impl_->light.settle();
}

// ---- Metadata

void watch(MapBlock& block, NodeMeta& meta) {
  meta.watcher.watch(&block.changed);
  meta.inventory().watcher.watch(&block.changed);
}

NodeMeta& World::meta(Pos pos) {
  MapBlock* const block = find_block(block_of(pos));
  // Without a block the caller gets a shared object, emptied on each such call, so nothing put
  // into it lasts.
  if (!block) return impl_->nowhere.clear(), impl_->nowhere;
  const auto [at, is_new] = block->metas.try_emplace(cell_index(pos), content);
  // Asking creates an entry, which is hooked up once so that later changes to it or its inventory
  // mark the block. find_meta and nodes_with_meta treat entries that are still empty as absent.
  if (is_new) watch(*block, at->second);
  return at->second;
}

const NodeMeta* World::find_meta(Pos pos) const {
  const MapBlock* const block = find_block(block_of(pos));
  if (!block) return nullptr;
  const auto at = block->metas.find(cell_index(pos));
  return at == block->metas.end() || at->second.empty() ? nullptr : &at->second;
}

std::vector<Pos> World::nodes_with_meta(Pos min, Pos max) const {
  std::vector<Pos> found;
  for (const Pos at : impl_->loaded_in(min, max))
    for (const auto& [index, meta] : find_block(at)->metas) {
      const Pos p = cell_pos(at, index);
      // Whole blocks are searched, so positions outside the box have to be sorted out here.
      if (!meta.empty() && p.x >= min.x && p.y >= min.y && p.z >= min.z && p.x <= max.x && p.y <= max.y && p.z <= max.z)
        found.push_back(p);
    }
  std::sort(found.begin(), found.end());
  return found;
}

// ---- Light, liquids and modifiers

int World::sunlight_at(Pos pos, std::optional<double> t) const {
  // An unloaded place counts as dark. Elsewhere the stored sun part is scaled by the daylight: 10
  // at midnight gives 10 * 0.2 = 2.
  if (!is_loaded(pos)) return 0;
  // A hair more, so that no rounding takes a whole step away.
  return int(sun_part(cell(pos).param1) * daylight(t.value_or(time.time_of_day())) + 1e-9);
}
int World::light_at(Pos pos, std::optional<double> t) const {
  // The stronger source wins; the two don't add up, and only the sun's part follows the time of
  // day.
  return std::max(sunlight_at(pos, t), lamp_part(cell(pos).param1));
}

void World::touch_liquids(Pos pos) { impl_->liquids.touch(pos); }
void World::touch_liquids(Pos min, Pos max) { impl_->liquids.touch(min, max); }
void World::run_liquids() { impl_->liquids.run(); }
void World::run_block_modifiers() { impl_->modifiers.run(); }
std::vector<MapBlock*> World::active_blocks() const {
  std::vector<MapBlock*> active;
  for (const auto& block : blocks_)
    if (block->active) active.push_back(block.get());
  // Sorted by position, so that callers get the same order however blocks_ is arranged.
  std::ranges::sort(active, {}, &MapBlock::pos);
  return active;
}
bool World::is_active(Pos pos) const {
  const MapBlock* const block = find_block(block_of(pos));
  return block && block->active;
}

}  // namespace engine
