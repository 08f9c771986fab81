// What goes on around players: blocks come, wake, go to rest and leave.
#include <algorithm>
#include <set>

#include "engine/world/impl.h"

namespace engine {
namespace {

constexpr int kLoadsAStep = 32;       // stored blocks
constexpr size_t kPlayers = 16;       // so many more have as much again loaded, made and unloaded in a step
constexpr int64_t kStepsToMake = 10;  // from asking for a chunk until it comes in, so that it can be made meanwhile
constexpr double kFarthest = 32;      // blocks; more land than that fits into no memory
constexpr int64_t kUnneeded = 30'000'000;  // µs until a block is unloaded
constexpr size_t kUnloadsAStep = 250;      // twice as many as come in
constexpr size_t kLooksAnUnload = 4;       // more than come due in the long run
constexpr size_t kMany = 2000;             // blocks, some 20 MiB: worth giving back

/// The blocks of some cubes for which `wanted` holds, nearest first.
template <class Wanted>
std::vector<Pos> around(const std::vector<Pos>& centers, int range, Wanted wanted) {
  std::vector<std::pair<Pos, int>> distances;
  for (const Pos center : centers)
    for (int z = -range; z <= range; ++z)
      for (int y = -range; y <= range; ++y)
        for (int x = -range; x <= range; ++x) {
          const Pos at = center + Pos{x, y, z};
          if (!in_world(at) || !wanted(at)) continue;
          distances.emplace_back(at, x * x + y * y + z * z);
        }
  std::sort(distances.begin(), distances.end());  // of several distances the smallest counts
  distances.erase(std::unique(distances.begin(), distances.end(), [](auto& a, auto& b) { return a.first == b.first; }),
                  distances.end());
  std::vector<std::pair<int, Pos>> sorted;
  for (const auto& [at, distance] : distances) sorted.emplace_back(distance, at);
  std::sort(sorted.begin(), sorted.end());
  std::vector<Pos> blocks;
  for (const auto& [distance, at] : sorted) blocks.push_back(at);
  return blocks;
}

bool is_near_any(const std::vector<Pos>& centers, Pos block, int range) {
  return std::any_of(centers.begin(), centers.end(), [&](Pos center) {
    return std::abs(center.x - block.x) <= range && std::abs(center.y - block.y) <= range &&
           std::abs(center.z - block.z) <= range;
  });
}

}  // namespace

void World::update_blocks(const std::vector<Vec3>& points) {
  Impl& own = *impl_;
  ++own.step;
  std::vector<Pos> centers;
  for (const Vec3 point : points) centers.push_back(block_of(round_pos(point)));
  std::sort(centers.begin(), centers.end());
  centers.erase(std::unique(centers.begin(), centers.end()), centers.end());
  const int active = int(std::clamp(settings.get_number("active_block_range"), 0.0, kFarthest));
  const int loaded = std::max(active, int(std::clamp(settings.get_number("loaded_block_range"), 0.0, kFarthest)));
  if (active != own.active_range || loaded != own.loaded_range) {  // everybody sees anew
    own.follow({});
    own.active_range = active;
    own.loaded_range = loaded;
  }
  if (centers != own.centers) own.follow(std::move(centers));
  own.take_in_chunks();
  own.load_some();
  own.unload_unneeded();
}

/// Players have come into other blocks: those around them are complete and awake before the step goes on. Only what
/// lies around the places that they left and reached is looked at.
void World::Impl::follow(std::vector<Pos> now) {
  std::vector<Pos> left, reached;
  std::set_difference(centers.begin(), centers.end(), now.begin(), now.end(), std::back_inserter(left));
  std::set_difference(now.begin(), now.end(), centers.begin(), centers.end(), std::back_inserter(reached));
  const auto is_left = [&](Pos at) { return world.find_block(at) && !is_near_any(reached, at, loaded_range); };
  for (const Pos at : around(left, loaded_range, is_left)) world.find_block(at)->needed_at = world.time.micros();
  centers = std::move(now);

  complete(around(reached, active_range, [&](Pos at) { return !world.find_block(at); }));
  std::vector<Pos> asleep = around(left, active_range, [&](Pos at) { return world.is_active(block_min(at)); });
  std::erase_if(asleep, [&](Pos at) { return is_near(at, active_range); });
  std::sort(asleep.begin(), asleep.end());
  for (const Pos at : asleep)
    if (MapBlock* const block = world.find_block(at); block && block->active) put_to_rest(*block);
  for (const Pos at : around(reached, active_range, [&](Pos at) { return !world.is_active(block_min(at)); }))
    if (MapBlock* const block = world.find_block(at)) activate(*block);
  // What was near before is loaded, or waits for it already.
  const auto is_new = [&](Pos at) { return !world.find_block(at) && !is_near_any(left, at, loaded_range); };
  int order = 0;
  for (const Pos at : around(reached, loaded_range, is_new)) missing.emplace(order++, at);
}

/// Loads or generates blocks at once. Chunks are all asked for first, so that they are made side by side.
void World::Impl::complete(const std::vector<Pos>& blocks) {
  std::vector<Pos> to_make;
  std::set<Pos> asked;
  for (const Pos at : blocks) {
    if (asked.count(chunk_of(at)) || load(at)) continue;
    to_make.push_back(at);
    if (!world.generator) continue;
    asked.insert(chunk_of(at));
    request(at);
  }
  for (const Pos at : to_make)
    if (!world.find_block(at)) generate(at);
}

/// The chunk's lowest cell.
Pos World::Impl::chunk_of(Pos block) const {
  Pos min = block_min(block), max;
  if (world.generator) world.generator->chunk_bounds(min, min, max);
  return min;
}

void World::Impl::take_in_chunks() {
  std::vector<std::pair<int64_t, Pos>> due;
  for (const auto& [min, when] : coming)
    if (when <= step) due.emplace_back(when, min);
  std::sort(due.begin(), due.end());
  for (const auto& [when, min] : due)
    if (coming.count(min)) generate(block_of(min));
}

void World::Impl::load_some() {
  const int share = 1 + int(centers.size() / kPlayers);
  for (int loads = 0; loads < share * kLoadsAStep && !missing.empty() && last_coming < step + 4 * kStepsToMake;) {
    const Pos at = missing.extract(missing.begin()).value().second;
    if (world.find_block(at) || coming.count(chunk_of(at)) || !is_near(at, loaded_range)) continue;
    ++loads;
    if (load(at)) continue;
    if (!world.generator) {
      generate(at);
      continue;
    }
    request(at);
    if (last_coming < step + kStepsToMake) {
      last_coming = step + kStepsToMake;
      coming_then = 0;
    } else if (coming_then >= share)
      ++last_coming, coming_then = 0;
    ++coming_then;
    coming.emplace(chunk_of(at), last_coming);
  }
}

void World::Impl::activate(MapBlock& block) {
  const double dtime_s = block.active_until < 0 ? 0 : double(world.time.micros() - block.active_until) / 1e6;
  block.active = true;
  store_time(block);
  if (block.stored_entities) block.changed.set();  // they will move
  modifiers.block_activated(block, dtime_s);
  for (const auto& [index, timer] : block.timers) timers.push(cell_pos(block.pos, index), timer.due);
  modifiers.catch_up(block, dtime_s);
  if (world.calls.activated) world.calls.activated(block, dtime_s);
}

void World::Impl::put_to_rest(MapBlock& block) {
  if (world.calls.deactivating) world.calls.deactivating(block);
  block.active = false;
  block.active_until = world.time.micros();
  if (block.stored_entities || !block.entities.empty()) block.changed.set();
  store_time(block);
  modifiers.block_rests(block);
}

bool World::Impl::is_near(Pos block, int range) const { return is_near_any(centers, block, range); }

void World::Impl::look_later(const MapBlock& block) { looks[block.needed_at + kUnneeded].push_back(block.pos); }

/// Each block is looked at when it may have become unneeded, not all of them every time. Those that came together, as
/// around many who joined at once, are looked at one after the other.
void World::Impl::unload_unneeded() {
  const int64_t now = world.time.micros();
  const size_t most = kUnloadsAStep * (1 + centers.size() / kPlayers);
  size_t left = kLooksAnUnload * most;
  std::vector<Pos> unneeded;
  while (!looks.empty() && looks.begin()->first <= now && unneeded.size() < most && left > 0) {
    std::vector<Pos>& due = looks.begin()->second;
    for (; !due.empty() && unneeded.size() < most && left > 0; --left) {
      MapBlock* const block = world.find_block(due.back());
      due.pop_back();
      if (!block) continue;
      if (is_near(block->pos, loaded_range)) block->needed_at = now;  // otherwise noted when players move on
      if (now - block->needed_at < kUnneeded)
        look_later(*block);
      else
        unneeded.push_back(block->pos);
    }
    if (due.empty()) looks.erase(looks.begin());
  }
  std::sort(unneeded.begin(), unneeded.end());
  most_blocks = std::max(most_blocks, world.blocks_.size());
  for (const Pos at : unneeded) unload(at);
  if (unneeded.size() == most || left == 0) return;  // others follow
  const size_t blocks = world.blocks_.size();
  if (!world.storage || most_blocks < 2 * blocks || most_blocks < blocks + kMany) return;
  most_blocks = blocks;
  world.storage->trim_memory();
}

}  // namespace engine
