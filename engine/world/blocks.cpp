// Which blocks the map holds: from storage, from the generator, and back.
#include <algorithm>

#include "engine/world/block_codec.h"
#include "engine/world/impl.h"

namespace engine {
namespace {

/// What is stored as the time of a block that is awake; that of others is until when they were.
constexpr std::string_view kAwake = "awake";

/// Blocks that hold a box, within the world.
std::pair<Pos, Pos> blocks_of(Vec3 a, Vec3 b) {
  const Box box = sorted_box(a, b);
  const auto clamped = [](Vec3 v) {
    // Clamped while still a double, since a coordinate beyond the range of int couldn't be
    // converted.
    const auto inside = [](double c) { return std::clamp(c, double(-kWorldEdge), double(kWorldEdge)); };
    return block_of(round_pos({inside(v.x), inside(v.y), inside(v.z)}));
  };
  return {clamped(box.min()), clamped(box.max())};
}

template <class See>
void each_block(Pos min, Pos max, See see) {
  for (int z = min.z; z <= max.z; ++z)
    for (int y = min.y; y <= max.y; ++y)
      for (int x = min.x; x <= max.x; ++x) see(Pos{x, y, z});
}

/// Open air, never seen by anybody.
std::unique_ptr<MapBlock> new_block(Pos at, uint32_t known_load_modifiers) {
  auto block = std::make_unique<MapBlock>();
  block->pos = at;
  block->sun.fill(0xFFFF);
  block->holds = {kAir};
  // Negative for a block that was never awake: activate() then passes on 0 seconds instead of a
  // time since the world began.
  block->active_until = -1;
  block->known_load_modifiers = known_load_modifiers;
  return block;
}

/// One block's part of a chunk.
std::unique_ptr<MapBlock> cut_out(const LandChunk& chunk, Pos at, uint32_t known_load_modifiers) {
  auto block = new_block(at, known_load_modifiers);
  // A chunk without cells is open air throughout.
  if (chunk.cells.empty()) return block;
  const Pos from = block_min(at) - chunk.min;
  const auto edge = size_t(chunk.max.x - chunk.min.x + 1), height = size_t(chunk.max.y - chunk.min.y + 1);
  // The 16 cells along x of row i, where i counts y first, then z: row 35 is y 3, z 2 within the
  // block.
  const auto row = [&](size_t i) {
    return &chunk.cells[size_t(from.x) + edge * (size_t(from.y) + i % kBlock + height * (size_t(from.z) + i / kBlock))];
  };
  constexpr size_t kRows = kBlock * kBlock;
  size_t same = 0;
  while (same < kRows && std::equal(row(same), row(same) + kBlock, &block->cells[same * kBlock])) ++same;
  // All rows equal the open air that the block started with, so it needs no array of its own, and
  // its sunlight stays full.
  if (same == kRows) return block;

  Cell* const cells = block->cells.renew();
  for (size_t i = 0; i < kRows; ++i) std::copy_n(row(i), kBlock, cells + i * kBlock);
  // The block's number within the chunk, x first, then y, then z, with 16 rows of sun for each. In
  // a chunk of 5 by 5 by 5 blocks, the one at cell offset 16, 32, 48 is 1 + 5 * (2 + 5 * 3) = 86,
  // and its rows start at 1376.
  const size_t number =
      size_t(from.x / kBlock) + edge / kBlock * (size_t(from.y / kBlock) + height / kBlock * size_t(from.z / kBlock));
  std::copy_n(&chunk.sun[number * 16], 16, block->sun.begin());
  recount(*block);
  return block;
}

/// Takes long, so it is done where the chunk is made.
void cut(LandChunk& chunk, uint32_t known_load_modifiers, bool with_records) {
  std::string open_air;  // the same for all blocks that hold nothing else
  each_block(block_of(chunk.min), block_of(chunk.max), [&](Pos at) {
    auto block = cut_out(chunk, at, known_load_modifiers);
    const bool is_air = block->cells.are_open_air();
    // A record doesn't contain the position, so the one encoded for the first block of open air
    // serves for the others of the chunk. Without storage the records stay empty.
    std::string record = !with_records ? "" : is_air && !open_air.empty() ? open_air : encode_block(*block);
    if (is_air) open_air = record;
    chunk.blocks.emplace_back(std::move(block), std::move(record));
  });
}

}  // namespace

std::vector<Pos> World::Impl::loaded_in(Pos min, Pos max) const {
  min = block_of(min);
  max = block_of(max);
  std::vector<Pos> found;
  // Computed in double, since the product for a large box would overflow an int.
  const double volume = (double(max.x) - min.x + 1) * (double(max.y) - min.y + 1) * (double(max.z) - min.z + 1);
  // Takes the shorter way: looks up each position of a small box, or walks all loaded blocks for a
  // large one. 27 positions against 5000 loaded blocks are looked up.
  if (volume <= double(world.blocks_.size())) {
    each_block(min, max, [&](Pos at) {
      if (world.find_block(at)) found.push_back(at);
    });
    return found;
  }
  for (const auto& block : world.blocks_)
    if (const Pos at = block->pos;
        at.x >= min.x && at.y >= min.y && at.z >= min.z && at.x <= max.x && at.y <= max.y && at.z <= max.z)
      found.push_back(at);
  // The list of blocks has no lasting order, because unload() fills gaps from its end.
  std::sort(found.begin(), found.end());
  return found;
}

// Takes ownership and enters the block into everything that finds it: the list, its region and its
// neighbours. unload() undoes these and must be kept in step.
MapBlock& World::Impl::insert(std::unique_ptr<MapBlock> made) {
  MapBlock& block = *made;
  // Set before look_later(), which works out from it when to look at the block.
  block.needed_at = world.time.micros();
  look_later(block);
  if (world.storage) block.changed.list_in(changed, block.pos);
  if (tells_rewritten) {
    block.rewritten.set();
    block.rewritten.list_in(rewritten, block.pos);
  }
  block.place = world.blocks_.size();
  world.blocks_.push_back(std::move(made));
  // Regions are 8 blocks wide. The shift rounds down below zero as well: blocks -8 to -1 belong to
  // region -1.
  const Pos region{block.pos.x >> 3, block.pos.y >> 3, block.pos.z >> 3};
  Region& in = world.regions_[region];
  in.blocks[in_region(block.pos)] = &block;
  if (++in.count == 1) world.found_[found_index(region)] = {region, &in};
  for (auto& [index, meta] : block.metas) watch(block, meta);
  // Opposite faces are numbered in pairs, 0 and 1, 2 and 3, 4 and 5, so face ^ 1 is the
  // neighbour's side towards this block.
  for (size_t face = 0; face < 6; ++face)
    if (MapBlock* const other = block.beside[face] = world.find_block(block.pos + kFaces[face]))
      other->beside[face ^ 1] = &block;
  // Comes after the block is in the map, since spread_reach() finds the block itself by its
  // position too.
  spread_reach(block, block.holds);
  return block;
}

// Reaches only grow here, so it is enough to pass the kinds that are new to the block.
void World::Impl::spread_reach(MapBlock& block, const std::vector<ContentId>& came) {
  modifiers.nodes_came(block);
  const auto widen = [](MapBlock::Reach& reach, const MapBlock::Reach& by) {
    reach.collision.widen(by.collision);
    reach.selection.widen(by.selection);
  };
  for (const ContentId id : came)
    widen(block.reach, {world.content.traits(id).collision_reach, world.content.traits(id).selection_reach});
  constexpr Pos kAround{1, 1, 1};
  // The 27 blocks include this one. Each learns this block's reach, and this block learns theirs.
  each_block(block.pos - kAround, block.pos + kAround, [&](Pos at) {
    if (MapBlock* const other = world.find_block(at)) {
      widen(other->reach_around, block.reach);
      widen(block.reach_around, other->reach);
    }
  });
}

// False means that the caller has to generate the block: nothing is stored for it, or what was
// stored is damaged.
bool World::Impl::load(Pos at) {
  if (!world.storage || !in_world(at)) return false;
  const auto record = world.storage->get(Store::blocks, block_key(at));
  if (!record) return false;
  std::unique_ptr<MapBlock> read;
  try {
    read = decode_block(*record, at, world.content);
  } catch (const StorageError& e) {
    const std::string kept = "block_" + block_key(at) + ".damaged";
    // Copied aside before it is removed, so the data isn't lost. The stored time goes too, as it
    // belonged to the old block.
    world.storage->put(Store::files, kept, *record);
    world.storage->remove(Store::blocks, block_key(at));
    world.storage->remove(Store::block_times, block_key(at));
    world.log.error("The map block at " + pos_text(block_min(at)) +
                    " is damaged and made anew; what is left of it is kept as " + kept + ". " + e.what());
    return false;
  }
  // Resting and waking write only this small record, so it is newer than the time inside the block
  // and takes precedence.
  if (const auto time = world.storage->get(Store::block_times, block_key(at))) {
    read->active = *time == kAwake;
    if (!read->active) read->active_until = int64_t(parse_number(*time).value_or(0));
  }
  // it was when the world stopped
  if (read->active) {
    // Nobody put it to rest, so its rest counts from the time at which the world began this run;
    // activate() will reckon from there.
    read->active = false;
    read->active_until = world.time.began();
  }
  MapBlock& block = insert(std::move(read));
  light.joined(at, at);
  liquids.loaded(block);
  return true;
}

void World::Impl::request(Pos at) {
  // Set once, at the first request. It captures plain values and not the world, since it runs
  // where the chunk is made.
  if (!world.generator->prepare)
    world.generator->prepare = [known = modifiers.known_loads(), stored = world.storage != nullptr](LandChunk& chunk) {
      cut(chunk, known, stored);
    };
  world.generator->request(block_min(at));
}

void World::Impl::generate(Pos at) {
  if (!in_world(at)) return;
  if (!world.generator) {
    MapBlock& block = insert(new_block(at, modifiers.known_loads()));
    light.joined(at, at);
    return liquids.loaded(block);
  }
  // Yields the whole chunk, so one call usually brings in more blocks than the one asked for.
  LandChunk chunk = world.generator->take(block_min(at));
  // The blocks are already cut if prepare has run on the chunk.
  if (chunk.blocks.empty()) cut(chunk, modifiers.known_loads(), world.storage);
  // No longer awaited, or take_in_chunks() would generate it again when its step comes.
  coming.erase(chunk.min);
  const Pos min = block_of(chunk.min), max = block_of(chunk.max);
  std::vector<MapBlock*> made;
  bool whole = true;
  for (auto& [block, record] : chunk.blocks) {
    const Pos part = block->pos;
    if (!in_world(part)) continue;
    // A block that is already in the map or in storage wins over the newly generated one.
    if (world.find_block(part) || load(part)) {
      whole = false;
      continue;
    }
    made.push_back(&insert(std::move(block)));
    // The record was encoded along with the cutting, so a fresh block is stored without encoding
    // it here.
    if (world.storage) world.storage->put(Store::blocks, block_key(part), std::move(record));
  }
  // Only once all blocks of the chunk are in the map, so that each finds its neighbours.
  for (MapBlock* block : made) liquids.loaded(*block);
  if (whole) {
    light.joined(min, max);
    if (world.calls.generated) world.calls.generated(chunk);
  } else {
    // A damaged block was made anew: what packages once put into the chunk isn't put over what stands there now.
    for (MapBlock* block : made) light.joined(block->pos, block->pos);
  }
}

std::vector<Pos> World::take_rewritten() {
  // The first call switches the tracking on and reports every loaded block; from then on insert()
  // marks those that come.
  if (!std::exchange(impl_->tells_rewritten, true))
    for (const auto& block : blocks_) {
      block->rewritten.set();
      block->rewritten.list_in(impl_->rewritten, block->pos);
    }
  std::vector<Pos> taken = std::exchange(impl_->rewritten, {});
  // Blocks that have been unloaded meanwhile are dropped, and the marks of the others are cleared.
  std::erase_if(taken, [&](Pos at) {
    MapBlock* const block = find_block(at);
    if (block) block->rewritten.clear();
    return !block;
  });
  return taken;
}

void World::load_area(Vec3 a, Vec3 b) {
  const auto [min, max] = blocks_of(a, b);
  // Being asked for counts as being needed and puts off the unloading. What is neither loaded nor
  // stored stays absent.
  each_block(min, max, [&](Pos at) {
    if (MapBlock* const block = find_block(at))
      block->needed_at = time.micros();
    else
      impl_->load(at);
  });
}

void World::generate_area(Vec3 a, Vec3 b) {
  load_area(a, b);
  const auto [min, max] = blocks_of(a, b);
  // All chunks are requested before the first is taken, so that they can be made side by side.
  if (generator)
    each_block(min, max, [&](Pos at) {
      if (!find_block(at)) impl_->request(at);
    });
  each_block(min, max, [&](Pos at) {
    // Checked anew each time, because an earlier block's chunk may have brought this one.
    if (!find_block(at)) impl_->generate(at);
  });
}

// ---- Back to storage

void World::Impl::store(std::shared_ptr<MapBlock> block) {
  const std::string key = block_key(block->pos);
  // Encoding happens later, from the block that the function now owns, so nobody may change that
  // block any more. Callers pass a copy or one that has left the map.
  world.storage->put_later(Store::blocks, key, [block = std::move(block)] { return encode_block(*block); });
}

/// Apart from the block itself: most of those that players pass change in nothing else.
void World::Impl::store_time(const MapBlock& block) {
  if (!world.storage) return;
  world.storage->put(Store::block_times, block_key(block.pos),
                     block.active ? std::string(kAwake) : std::to_string(block.active_until));
}

void World::Impl::unload(Pos at) {
  MapBlock& block = *world.find_block(at);
  // Comes first, while the block is still in the map with its neighbours; it may also mark the
  // block as changed, which decides below whether it is stored.
  if (block.active) put_to_rest(block);
  liquids.unloading(block);
  for (size_t face = 0; face < 6; ++face)
    if (block.beside[face]) block.beside[face]->beside[face ^ 1] = nullptr;
  const Pos region{at.x >> 3, at.y >> 3, at.z >> 3};
  Region& in = world.regions_.at(region);
  in.blocks[in_region(at)] = nullptr;
  if (--in.count == 0) {
    // This slot points at the region, so it is cleared before the region is erased.
    world.found_[found_index(region)] = {region, nullptr};
    world.regions_.erase(region);
  }
  // The last block takes over the freed place, so nothing else has to shift. With 10 blocks,
  // removing number 3 moves number 9 there. It also holds when the block is itself the last.
  world.blocks_.back()->place = block.place;
  std::swap(world.blocks_[block.place], world.blocks_.back());
  std::unique_ptr<MapBlock> gone = std::move(world.blocks_.back());
  world.blocks_.pop_back();
  // Already out of the map, so it is handed over without a copy.
  if (world.storage && gone->changed) store(std::move(gone));
}

void World::Impl::store_copy(MapBlock& block, std::vector<StoredEntity> entities) {
  // The world goes on changing the block while the copy waits to be encoded.
  auto copy = std::make_shared<MapBlock>(block);
  copy->entities = std::move(entities);
  liquids.add_parked(*copy);
  block.changed.clear();
  block.stored_entities = !copy->entities.empty();
  if (block.active && block.stored_entities) block.changed.set();  // until the next time they will have moved
  store(std::move(copy));
}

void World::save_blocks() {
  if (!storage) return;
  // Emptied before the loop, in which store_copy() may mark blocks as changed again for the next
  // save.
  std::vector<Pos> changed = std::exchange(impl_->changed, {});
  std::sort(changed.begin(), changed.end());
  changed.erase(std::unique(changed.begin(), changed.end()), changed.end());
  for (const Pos at : changed)
    if (MapBlock* const block = find_block(at); block && block->changed)
      impl_->store_copy(*block, block->active && calls.entities_of ? calls.entities_of(*block) : block->entities);
}

void World::close() {
  const std::vector<MapBlock*> active = active_blocks();
  // All are put to rest before the first is unloaded, so that what runs on deactivation still
  // finds the whole map.
  std::for_each(active.rbegin(), active.rend(), [&](MapBlock* block) { impl_->put_to_rest(*block); });
  std::vector<Pos> all;
  // Positions are collected first, because unload() reorders and shrinks the list.
  for (const auto& block : blocks_) all.push_back(block->pos);
  std::sort(all.begin(), all.end());
  for (const Pos pos : all) impl_->unload(pos);
  impl_->centers.clear();
  impl_->missing.clear();
  impl_->coming.clear();
}

}  // namespace engine
