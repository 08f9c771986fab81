/*
 * Lets liquids flow, fall, renew and dry up, one waiting cell at a time. `touch` puts liquid cells
 * into a queue by due time, and `run` takes out those that are due and has `look_at` work out the
 * cell, the one below and the four beside it from what their neighbours supply. Each wait stands
 * both in the queue and in its block's sorted `waiting_liquids`; the block's list is what counts,
 * and a queue entry without a match there is dropped. Cells that border on unloaded land are
 * parked under the missing block and touched when it loads.
 */
#include "engine/world/liquids.h"

#include <algorithm>
#include <map>
#include <queue>
#include <set>

#include "engine/world/world.h"

namespace engine {
namespace {

constexpr uint8_t kFalling = 8;        // in param2, beside the level
constexpr int kFull = 8;               // what a source gives its neighbours, plus one
// Entries that turn out to be stale count towards this too.
constexpr int kMostCellsAStep = 4000;  // a flood spreads over steps rather than hold one up

/// A liquid in its two forms.
struct Liquid {
  ContentId source = kIgnore, flowing = kIgnore;
  int64_t delay = 250'000;  // µs
  int range = 8;
  bool renewable = true;
};

constexpr Pos kSides[4] = {{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}};

}  // namespace

struct Liquids::Impl {
  explicit Impl(World& world) : world(world) {}

  struct Waiting {
    int64_t due;
    uint64_t order;
    Pos pos;
    // Turned round, because std::priority_queue puts the greatest on top: here that is the
    // earliest due, and of equals the one queued first.
    bool operator<(const Waiting& o) const { return std::tie(o.due, o.order) < std::tie(due, order); }
  };

  // Null for anything that isn't a liquid. The pointers kept in `known` stay good because a
  // std::map doesn't move its elements.
  const Liquid* liquid(ContentId id) {
    if (!world.content.traits(id).liquid) return nullptr;
    if (id >= known.size()) known.resize(world.content.id_count(), nullptr);
    if (!known[id]) known[id] = &describe(world.content.node(id));
    return known[id];
  }

  // An empty alternative name stands for the node itself. The key includes the node's own name, so
  // source and flowing form each get an entry of their own; to see whether two are one kind,
  // compare their `flowing`, not the pointers.
  const Liquid& describe(const ItemDef& def) {
    const auto form = [&](const std::string& name) {
      return world.content.id(world.content.resolve(name.empty() ? def.name : name));
    };
    Liquid made{.source = form(def.liquid_alternative_source),
                .flowing = form(def.liquid_alternative_flowing),
                .delay = 250'000 * std::max(1, def.liquid_viscosity),
                .range = def.liquid_range,
                .renewable = def.liquid_renewable};
    return liquids.emplace(std::pair(made.source, def.name), made).first->second;
  }

  // Sources and other kinds of liquid are never entered, even if they are marked floodable.
  bool enterable(Cell cell, const Liquid& by) {
    const NodeTraits& traits = world.content.traits(cell.id);
    return cell.id == kAir || cell.id == by.flowing || (traits.floodable && !traits.liquid);
  }

  void wait_at(MapBlock& block, Pos pos, int64_t delay) {
    const int index = cell_index(pos);
    auto& waiting = block.waiting_liquids;
    const auto at = std::lower_bound(waiting.begin(), waiting.end(), index);
    // A cell that waits already keeps its earlier time, so repeated touches can't put it off.
    if (at != waiting.end() && *at == index) return;
    waiting.insert(at, index);
    block.changed.set();
    queue.push({world.time.micros() + delay, ++order, pos});
  }

  void touch(Pos pos) {
    // -1 stands for the cell itself, 0 to 5 for its faces.
    for (int i = -1; i < 6; ++i) {
      const Pos here = i < 0 ? pos : pos + kFaces[i];
      MapBlock* const block = world.find_block(block_of(here));
      if (!block) continue;
      const Liquid* const what = liquid(block->cells[size_t(cell_index(here))].id);
      if (what && what->range > 0) wait_at(*block, here, what->delay);
    }
  }

  /// Whether liquid in that cell goes sideways: not where it can still go down.
  bool spreads_from(Pos pos, const Liquid& what) {
    const Cell below = world.cell(down(pos));
    return below.id == what.source || !enterable(below, what);
  }

  struct Supply {
    const Liquid* what = nullptr;
    int level = -1;  // 0..7, with kFalling when it comes from above
  };

  /// The best that the cell's neighbours give it; only of `own`, when it holds some already.
  Supply supply(Pos pos, const Liquid* own) {
    // A cell that already holds liquid takes only its own kind, so two kinds that meet don't
    // replace each other.
    const auto flows = [&](const Liquid* what) {
      return what && what->range > 0 && (!own || what->flowing == own->flowing);
    };
    // From above it comes at full strength however weak it was there: 7 | 8 = 15.
    if (const Liquid* const above = liquid(world.cell(up(pos)).id); flows(above)) return {above, 7 | kFalling};
    Supply best;
    for (const Pos side : kSides) {
      const Cell from = world.cell(pos + side);
      const Liquid* const what = liquid(from.id);
      if (!flows(what)) continue;
      const int strength = from.id == what->source || (from.param2 & kFalling) ? kFull : from.param2 & 7;
      // Each step sideways costs one level, and a range of 3 allows 7, 6 and 5, since 8 - 3 = 5.
      // Level 0 gives nothing on, as -1 doesn't beat the starting -1. Of equal offers the first
      // side's stays.
      if (strength - 1 > best.level && strength - 1 >= kFull - what->range && spreads_from(pos + side, *what))
        best = {what, strength - 1};
    }
    return best;
  }

  // A new source needs two sources beside it, and below it either a source of its kind or a
  // walkable node that the liquid can't enter.
  bool renews(Pos pos, const Liquid& what) {
    if (!what.renewable) return false;
    const Cell below = world.cell(down(pos));
    if (below.id != what.source && (enterable(below, what) || !world.content.traits(below.id).walkable)) return false;
    return std::count_if(std::begin(kSides), std::end(kSides),
                         [&](Pos side) { return world.cell(pos + side).id == what.source; }) >= 2;
  }

  /// Gives a cell the liquid that it should have now.
  void update(Pos pos) {
    const Cell now = world.cell(pos);
    const NodeTraits& traits = world.content.traits(now.id);
    if (now.id == kIgnore || traits.liquid_source) return;
    const Liquid* const own = liquid(now.id);
    if (!own && now.id != kAir && !traits.floodable) return;

    const Supply from = supply(pos, own);
    if (!from.what) {
      // A neighbour that isn't known might still feed this cell, so it dries up only when the one
      // above and all four beside it are known.
      const auto unknown = [&](Pos side) { return world.cell(pos + side).id == kIgnore; };
      if (own && !unknown({0, 1, 0}) && std::none_of(std::begin(kSides), std::end(kSides), unknown))
        world.remove_node(pos);
      return;
    }
    const bool whole = renews(pos, *from.what);
    const Cell next{whole ? from.what->source : from.what->flowing, 0, uint8_t(whole ? 0 : from.level)};
    // Without a change nothing is written, which lets settled liquid come to rest.
    if (next.id == now.id && next.param2 == now.param2) return;
    const Node node{world.content.name(next.id), 0, next.param2};
    if (own) {
      world.swap_node(pos, node);
      return;
    }
    if (now.id != kAir) {
      const ItemDef& def = world.content.node(now.id);
      const Node old{world.content.name(now.id), now.param1, now.param2};
      // A true answer keeps the old node; the liquid stays out until a later look asks again.
      if (world.content.run(def.package, "on_flood", [&] { return def.on_flood(pos, old, node); })) return;
      if (world.cell(pos) != now) return;  // the handler has put something else there
    }
    world.set_node(pos, node);
  }

  void look_at(Pos pos) {
    update(pos);
    if (!world.content.traits(world.cell(pos).id).liquid) return;
    // Below comes first: if that cell turns into a source, this one may spread sideways in the
    // same look. The cell above is left out, since liquid doesn't rise.
    for (const Pos side : {Pos{0, -1, 0}, kSides[0], kSides[1], kSides[2], kSides[3]}) {
      if (!world.is_loaded(pos + side))
        parked[block_of(pos + side)].insert(pos);
      else
        update(pos + side);
    }
  }

  World& world;
  std::priority_queue<Waiting> queue;
  uint64_t order = 0;
  std::map<std::pair<ContentId, std::string>, Liquid> liquids;
  std::vector<const Liquid*> known;     // by node number
  std::map<Pos, std::set<Pos>> parked;  // unloaded block → cells that would flow into it
};

Liquids::Liquids(World& world) : impl_(std::make_unique<Impl>(world)) {}
Liquids::~Liquids() = default;

void Liquids::touch(Pos pos) { impl_->touch(pos); }

void Liquids::touch(Pos min, Pos max) {
  for (int z = min.z; z <= max.z; ++z)
    for (int y = min.y; y <= max.y; ++y)
      for (int x = min.x; x <= max.x; ++x) impl_->touch({x, y, z});
}

void Liquids::run() {
  // Taken once for the whole run. Cells that start to wait meanwhile are due at least 0.25 s
  // later, so they can't keep the loop going.
  const int64_t now = impl_->world.time.micros();
  for (int i = 0; i < kMostCellsAStep && !impl_->queue.empty() && impl_->queue.top().due <= now; ++i) {
    const Pos pos = impl_->queue.top().pos;
    impl_->queue.pop();
    MapBlock* const block = impl_->world.find_block(block_of(pos));
    if (!block) continue;  // waits in its stored block
    auto& waiting = block->waiting_liquids;
    const auto at = std::lower_bound(waiting.begin(), waiting.end(), cell_index(pos));
    // Left over from before the block was unloaded and loaded again, when another entry for the
    // same cell has already been served.
    if (at == waiting.end() || *at != cell_index(pos)) continue;
    // Must go before `look_at`: while the cell is still listed, `wait_at` would refuse to queue it
    // again.
    waiting.erase(at);
    impl_->look_at(pos);
  }
}

void Liquids::add_parked(MapBlock& block) const {
  std::vector<int>& waiting = block.waiting_liquids;
  // Cells are parked only under a block that shares a face with their own, so these six are
  // enough.
  for (const Pos face : kFaces)
    if (const auto beside = impl_->parked.find(block.pos + face); beside != impl_->parked.end())
      for (const Pos pos : beside->second)
        if (block_of(pos) == block.pos) waiting.push_back(cell_index(pos));
  // Restores the order without duplicates that the binary searches in `wait_at` and `run` rely on.
  std::sort(waiting.begin(), waiting.end());
  waiting.erase(std::unique(waiting.begin(), waiting.end()), waiting.end());
}

void Liquids::unloading(MapBlock& block) {
  // First, while the parked cells are still known; the loop below forgets them.
  add_parked(block);
  for (const Pos face : kFaces) {
    const auto beside = impl_->parked.find(block.pos + face);
    if (beside == impl_->parked.end()) continue;
    std::erase_if(beside->second, [&](Pos pos) { return block_of(pos) == block.pos; });
    if (beside->second.empty()) impl_->parked.erase(beside);
  }
}

void Liquids::loaded(MapBlock& block) {
  // Pushed directly, because these cells are listed already and `wait_at` would pass them over.
  // They all wait 0.25 s, whatever their viscosity.
  for (const int index : block.waiting_liquids)
    impl_->queue.push({impl_->world.time.micros() + 250'000, ++impl_->order, cell_pos(block.pos, index)});
  // Taken out of `parked` before the touching; a cell that still borders on other missing land is
  // parked again when it is looked at.
  if (const auto waking = impl_->parked.extract(block.pos))
    for (const Pos pos : waking.mapped()) impl_->touch(pos);
}

}  // namespace engine
