/*
 * Lets content act on nodes in active blocks: repeatedly, by interval and chance, and once or on
 * every load when a block becomes active. Waking and resting blocks are queued in `changed`; `run`
 * first folds that queue into `by_hash`, a list sorted by place hash, then picks for each modifier
 * the blocks whose hash the clock has passed since the last run. `run_in` draws the cells of such
 * a block, and `act` makes the final checks and calls the action. Entry points that need the
 * definitions call `resolve` first, which builds them a single time.
 */
#include "engine/world/modifiers.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "engine/base/text.h"
#include "engine/world/impl.h"

namespace engine {
namespace {

/// Below this, every wanted cell draws; above it, draws say which cell wins next.
constexpr double kRareChance = 24;

// The product is formed before the shift, so the upper 32 bits are kept, which depend on all lower
// bits of the hash. Nearby blocks thus get turns spread over the interval.
uint32_t place_hash(Pos block) { return uint32_t(PosHash()(block) * 0x9E3779B97F4A7C15u >> 32); }

/// How far into an interval a time is, as a share of 2^32.
uint32_t phase(int64_t micros, int64_t interval) {
  // The product needs 128 bits, because a long interval times 2^32 overflows 64. For example,
  // 2,250,000 µs at an interval of 1,000,000 leaves 250,000, a quarter, which gives 2^30.
  return uint32_t((unsigned __int128)(micros % interval) * (uint64_t(1) << 32) / uint64_t(interval));
}

}  // namespace

struct Modifiers::Impl {
  explicit Impl(World& world) : world(world) {}

  struct Resolved {
    const BlockModifier* def;
    NodeSet wanted;
    // No value means that neighbours don't matter. That differs from an empty set, which no
    // neighbour can meet.
    std::optional<NodeSet> neighbors;
    int64_t interval;
    uint32_t shift;  // moves its turns away from the other modifiers'
    std::string name;
  };
  struct ResolvedLoad {
    const LoadModifier* def;
    NodeSet wanted;
    uint32_t number;  // when this world first knew it, from 1
    std::string name;
  };

  /// After the freeze, when first needed.
  void resolve() {
    if (resolved) return;
    resolved = true;
    const Content& content = world.content;
    for (const BlockModifier& def : content.block_modifiers()) {
      // The interval is at least 1 µs, since `phase` divides by it; 0.5 s becomes 500,000. The
      // shift grows with the number of modifiers kept so far, so those with equal intervals visit
      // a block at different times.
      Resolved made{.def = &def,
                    .wanted = content.node_set(def.nodenames),
                    .neighbors = {},
                    .interval = std::max<int64_t>(1, std::llround(def.interval * 1e6)),
                    .shift = uint32_t(modifiers.size() * 0x9E3779B9u),
                    .name = "block modifier \"" + def.label + "\""};
      if (def.neighbors) made.neighbors = content.node_set(*def.neighbors);
      // A modifier that wants no existing node, or needs a neighbour that none can be, could not
      // act, so it takes up no place and no bit.
      if (!made.wanted.empty() && !(made.neighbors && made.neighbors->empty())) modifiers.push_back(std::move(made));
    }
    // A load modifier's number is its place in this stored list. New names go to the end and old
    // ones stay even when their definition is gone, so numbers saved in blocks keep their meaning.
    // With "a" and "b" stored, a new "c" gets 3.
    std::vector<std::string> known;
    if (world.storage) known = split(world.storage->get(Store::world, "load_modifiers").value_or(""), '\n', false);
    const size_t before = known.size();
    for (const LoadModifier& def : content.load_modifiers()) {
      auto at = std::find(known.begin(), known.end(), def.name);
      if (at == known.end()) at = known.insert(known.end(), def.name);
      loads.push_back({&def, content.node_set(def.nodenames), uint32_t(at - known.begin() + 1),
                       "load-time modifier \"" + def.name + "\""});
    }
    known_loads = uint32_t(known.size());
    if (world.storage && known.size() != before) world.storage->put(Store::world, "load_modifiers", join(known, "\n"));
  }

  bool neighbor_near(Pos pos, const NodeSet& neighbors) const {
    for (int z = -1; z <= 1; ++z)
      for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x)
          if ((x || y || z) && neighbors.has(world.cell(pos + Pos{x, y, z}).id)) return true;
    return false;
  }

  /// Whether a wanted neighbour can touch any cell of the block.
  bool neighbor_possible(const MapBlock& block, const NodeSet& neighbors) const {
    // A coarse test that may say yes too often, for instance when the only match is the wanted
    // cell itself. `neighbor_near` decides for each cell later.
    if (holds_any(block, neighbors)) return true;
    for (int z = -1; z <= 1; ++z)
      for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) {
          if (!x && !y && !z) continue;
          const MapBlock* const beside = world.find_block(block.pos + Pos{x, y, z});
          // An unloaded block counts as full of `kIgnore`, which is also what a modifier may name
          // as its neighbour.
          if (beside ? holds_any(*beside, neighbors) : neighbors.has(kIgnore)) return true;
        }
    return false;
  }

  /// Those at rest too: a block catches up before its entities wake.
  int objects_in(Pos block) const {
    const MapBlock* const resting = world.find_block(block);
    return (world.calls.object_count ? world.calls.object_count(block) : 0) +
           (resting ? int(resting->entities.size()) : 0);
  }

  int objects_around(Pos block) const {
    int count = 0;
    for (int z = -1; z <= 1; ++z)
      for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) count += objects_in(block + Pos{x, y, z});
    return count;
  }

  void act(const Resolved& modifier, const MapBlock& block, int index) {
    // The cell is read and tested again here, as an action on an earlier cell may have changed it.
    // The cheap height test comes before the look at 26 neighbours.
    const Cell cell = block.cells[size_t(index)];
    if (!modifier.wanted.has(cell.id)) return;
    const Pos pos = cell_pos(block.pos, index);
    if (pos.y < modifier.def->min_y || pos.y > modifier.def->max_y) return;
    if (modifier.neighbors && !neighbor_near(pos, *modifier.neighbors)) return;
    const Node node{world.content.name(cell.id), cell.param1, cell.param2};
    const NodeAction& action = modifier.def->action;
    world.content.run(modifier.def->package, modifier.name, [&] {
      // Objects are counted just for actions that take the counts, since that means visiting 27
      // blocks.
      if (action.alone)
        action.alone(pos, node);
      else
        action.counting(pos, node, objects_in(block.pos), objects_around(block.pos));
    });
  }

  /// Whether any of the block lies at heights where the modifier acts.
  static bool reaches(const Resolved& modifier, Pos block) {
    // With blocks 16 high, block y -1 spans -16 to -1, so a modifier with `max_y` -16 still
    // reaches it. `act` then checks each cell's own height.
    const int low = block.y * kBlock;
    return low <= modifier.def->max_y && low + kBlock - 1 >= modifier.def->min_y;
  }

  /// One turn of a modifier in a block; each cell is judged as it is when its turn comes.
  void run_in(const Resolved& modifier, const MapBlock& block, double chance) {
    // `chance` means one in that many. Both ways below give a wanted cell the same odds; they
    // differ in how many random numbers they draw.
    if (!holds_any(block, modifier.wanted)) return;
    if (modifier.neighbors && !neighbor_possible(block, *modifier.neighbors)) return;
    if (chance < kRareChance) {
      for (int i = 0; i < 4096; ++i)
        if (modifier.wanted.has(block.cells[size_t(i)].id) && world.random.chance(chance)) act(modifier, block, i);
      return;
    }
    if (world.random.mode() == Random::Mode::high) return;
    const auto scale = float(1 / std::log1p(-1 / chance));
    // Jumps straight to the next winner among all 4096 cells, wanted or not. At chance 100 a draw
    // of 0.5 gives ln 0.5 / ln 0.99 = 68.97, so cells 0 to 67 lose, cell 68 wins and the next
    // search starts at 69.
    for (float i = 0;; ++i) {
      i += std::floor(std::log(1 - float(world.random())) * scale);  // cells that lose before the next that wins
      // Written as a negation so that infinity and NaN end the loop too.
      if (!(i < 4096)) return;
      if (modifier.wanted.has(block.cells[size_t(i)].id)) act(modifier, block, int(i));
    }
  }

  /// Those that may find a node in the block.
  uint64_t seekers(const MapBlock& block) const {
    // A set bit is only a hint: modifiers 64 apart share it, and the nodes may have gone since.
    // `run_in` looks again before it acts.
    uint64_t found = 0;
    for (size_t i = 0; i < modifiers.size(); ++i)
      if (holds_any(block, modifiers[i].wanted)) found |= bit(i);
    return found;
  }

  /// Active blocks by their hash: those whose turn comes within a stretch of time stand side by side.
  void follow_active_blocks() {
    if (changed.empty()) return;
    // A block may have woken and gone to rest several times since the last run. One entry is
    // enough, because its present state is read below.
    std::sort(changed.begin(), changed.end());
    changed.erase(std::unique(changed.begin(), changed.end()), changed.end());
    auto next = changed.begin();
    // Takes out every changed block, whether it woke or rests. Both lists are in the same order,
    // so `next` just moves forward.
    std::erase_if(by_hash, [&](const Awake& block) {
      while (next != changed.end() && *next < block.at) ++next;
      return next != changed.end() && *next == block.at;
    });
    // Kept as an index, as the appends may move the vector's storage. What follows it is already
    // sorted, because `changed` is, and that is what the merge requires.
    const auto others = ptrdiff_t(by_hash.size());
    for (const HashedPos& at : changed)
      if (const MapBlock* const block = world.find_block(at.second); block && block->active)
        by_hash.push_back({at, seekers(*block)});
    std::ranges::inplace_merge(by_hash, by_hash.begin() + others, {}, &Awake::at);
    changed.clear();
    // Each shelf gets the index of the first entry whose upper ten bits are at least its number.
    // An empty shelf thus points at the next filled one, or at the end.
    size_t at = 0;
    for (size_t shelf = 0; shelf < shelves.size(); ++shelf) {
      while (at < by_hash.size() && by_hash[at].at.first >> kShelfBits < shelf) ++at;
      shelves[shelf] = at;
    }
  }

  /// Blocks with a hash in (after, upto], going round past 2^32, that one of these modifiers seeks.
  void due_between(uint32_t after, uint32_t upto, uint64_t seekers) {
    const auto first_above = [&](uint32_t hash) {
      auto at = by_hash.begin() + ptrdiff_t(shelves[hash >> kShelfBits]);
      while (at != by_hash.end() && at->at.first <= hash) ++at;
      return at;
    };
    const auto take = [&](auto from, auto to) {
      for (; from < to; ++from)
        if (from->seekers & seekers) due.push_back(from->at.second);
    };
    // Adding the shift or passing the end of an interval can wrap the window: from 0xF0000000 to
    // 0x10000000 it is the top of the list and then its start. Equal bounds select nothing.
    if (after <= upto) {
      take(first_above(after), first_above(upto));
    } else {
      take(first_above(after), by_hash.end());
      take(by_hash.begin(), first_above(upto));
    }
  }

  World& world;
  bool resolved = false;
  std::vector<Resolved> modifiers;
  std::vector<ResolvedLoad> loads;
  uint32_t known_loads = 0;
  // Negative until the first run, which just notes the time because no stretch has passed yet.
  int64_t last_run = -1;
  using HashedPos = std::pair<uint32_t, Pos>;
  struct Awake {
    HashedPos at;
    uint64_t seekers;  // a bit for each modifier; those 64 apart share one
  };
  static uint64_t bit(size_t modifier) { return uint64_t(1) << modifier % 64; }
  std::vector<Awake> by_hash;
  std::vector<HashedPos> changed;  // have woken or gone to rest since
  static constexpr int kShelfBits = 22;
  std::array<size_t, 1024> shelves{};  // where in `by_hash` the hashes with these upper bits begin
  // Scratch space of `run`, kept between modifiers to reuse its memory.
  std::vector<Pos> due;
};

Modifiers::Modifiers(World& world) : impl_(std::make_unique<Impl>(world)) {}
// Defined here because `unique_ptr` needs the complete `Impl` to destroy it.
Modifiers::~Modifiers() = default;

void Modifiers::run() {
  impl_->resolve();
  const int64_t now = impl_->world.time.micros();
  const int64_t before = std::exchange(impl_->last_run, now);
  if (before < 0 || before >= now) return;
  impl_->follow_active_blocks();
  auto& due = impl_->due;
  for (size_t i = 0; i < impl_->modifiers.size(); ++i) {
    const Impl::Resolved& modifier = impl_->modifiers[i];
    const uint64_t bit = Impl::bit(i);
    due.clear();
    // After a whole interval or more, each seeking block gets one turn, not one for each interval
    // missed. For shorter steps, going from 0.25 s to 0.35 s of a 1 s interval covers a tenth of
    // the hash range.
    if (now - before >= modifier.interval) {
      for (const Impl::Awake& block : impl_->by_hash)
        if (block.seekers & bit) due.push_back(block.at.second);
    } else {
      impl_->due_between(phase(before, modifier.interval) + modifier.shift,
                         phase(now, modifier.interval) + modifier.shift, bit);
    }
    // `only_while` is asked after the search, so it isn't called when no block is due.
    if (due.empty() || (modifier.def->only_while && !modifier.def->only_while())) continue;
    std::erase_if(due, [&](Pos pos) { return !Impl::reaches(modifier, pos); });
    // Positions sort the same way whatever their hashes. They are looked up again below, since an
    // action may have put a later block to rest or removed it.
    std::sort(due.begin(), due.end());
    for (const Pos pos : due)
      if (const MapBlock* const block = impl_->world.find_block(pos); block && block->active)
        impl_->run_in(modifier, *block, modifier.def->chance);
  }
}

void Modifiers::nodes_came(const MapBlock& block) {
  if (!block.active) return;
  const Impl::HashedPos here{place_hash(block.pos), block.pos};
  const auto at = std::ranges::lower_bound(impl_->by_hash, here, {}, &Impl::Awake::at);
  // A block still waiting in `changed` may not be found here; it gets its bits when the list is
  // next updated. Bits are only added, and needless ones cost no more than a second look.
  if (at != impl_->by_hash.end() && at->at == here) at->seekers |= impl_->seekers(block);
}

// Only queued, so `by_hash` keeps its entries while actions of the current run put blocks to rest.
void Modifiers::block_rests(const MapBlock& block) { impl_->changed.emplace_back(place_hash(block.pos), block.pos); }

void Modifiers::block_activated(MapBlock& block, double dtime_s) {
  impl_->resolve();
  impl_->changed.emplace_back(place_hash(block.pos), block.pos);
  // The block's number says up to which load modifier it has been served. With 2 saved and 3
  // known, number 3 runs now, while 1 and 2 run only if they are meant for every load. The number
  // rises even if the block holds no wanted node.
  const uint32_t had = std::exchange(block.known_load_modifiers, impl_->known_loads);
  if (had != block.known_load_modifiers) block.changed.set();
  for (const auto& load : impl_->loads) {
    if (!load.def->every_load && load.number <= had) continue;
    if (!holds_any(block, load.wanted)) continue;
    for (int i = 0; i < 4096; ++i) {
      const Cell cell = block.cells[size_t(i)];
      if (!load.wanted.has(cell.id)) continue;
      const Pos pos = cell_pos(block.pos, i);
      impl_->world.content.run(load.def->package, load.name, [&] {
        load.def->action(pos, {impl_->world.content.name(cell.id), cell.param1, cell.param2}, dtime_s);
      });
    }
  }
}

void Modifiers::catch_up(MapBlock& block, double dtime_s) {
  impl_->resolve();
  for (const auto& modifier : impl_->modifiers) {
    const double missed = std::floor(dtime_s * 1e6 / double(modifier.interval));
    if (!modifier.def->catch_up || missed < 1 || !Impl::reaches(modifier, block.pos)) continue;
    // Folds the missed rounds into one with the odds of winning at least once, so a cell acts at
    // most once. At chance 10 and 9 missed rounds, 1 - 0.9^9 is about 0.613, or one in 1.63. A
    // chance of 1 or less is handled apart, because the logarithm needs 1/chance below 1.
    const double chance =
        modifier.def->chance <= 1 ? 1 : 1 / -std::expm1(missed * std::log1p(-1 / modifier.def->chance));
    impl_->run_in(modifier, block, chance);
  }
}

uint32_t Modifiers::known_loads() const {
  // The count is 0 until the names are resolved, so that must come first.
  impl_->resolve();
  return impl_->known_loads;
}

}  // namespace engine
