// A chunk is made in two steps: its own land, and then what the land around it lays over the border. So the result
// depends on neither the order of asking nor the number of processors.
#include "engine/mapgen/terrain.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <thread>

#include "engine/mapgen/caves.h"
#include "engine/world/light.h"

namespace engine {
namespace {

// What is kept of land around finished chunks, which will be wanted next.
constexpr size_t kKeptDrafts = 64;
constexpr size_t kKeptLands = 4096;  // what they lay over their borders
constexpr size_t kKeptColumns = 600;

class Terrain final : public Generator {
 public:
  Terrain(Chunks chunks, std::shared_ptr<const Kit> kit, std::shared_ptr<const Ground> ground, size_t processors)
      : chunks_(chunks),
        kit_(std::move(kit)),
        ground_(std::move(ground)),
        caves_(kit_->seed),
        processors_(processors > 0 ? processors : std::max(1u, std::thread::hardware_concurrency())) {
    int reach = 1;
    for (const Decoration& deco : kit_->decorations)
      reach = std::max({reach, deco.reach.above, -deco.reach.below, deco.reach.beside});
    reach_ = std::min((reach + chunks_.edge() - 1) / chunks_.edge(), 3);
  }
  ~Terrain() override {
    {
      const std::lock_guard lock(mutex_);
      stopping_ = true;
      jobs_.clear();
    }
    changed_.notify_all();
    for (std::thread& worker : workers_) worker.join();
  }

  void chunk_bounds(Pos cell, Pos& min, Pos& max) const override { min = chunks_.min(cell), max = chunks_.max(cell); }

  void request(Pos cell) override {
    const Pos at = chunks_.min(cell);
    {
      const std::lock_guard lock(mutex_);
      if (asked_.count(at)) return;
      asked_.emplace(at, nullptr);
      jobs_.push_back({at, true});
      begin_work();
    }
    changed_.notify_all();
  }

  LandChunk take(Pos cell) override {
    const Pos at = chunks_.min(cell);
    std::unique_lock lock(mutex_);
    const auto job = std::find_if(jobs_.begin(), jobs_.end(), [&](const Job& j) { return j.whole && j.at == at; });
    if (job != jobs_.end()) {  // nobody has begun it
      jobs_.erase(job);
      asked_.erase(at);
    }
    const auto asked = asked_.find(at);
    if (asked == asked_.end()) {
      lock.unlock();
      return prepared(at);
    }
    changed_.wait(lock, [&] { return asked->second != nullptr; });
    const std::unique_ptr<LandChunk> chunk = std::move(asked->second);
    asked_.erase(asked);
    return std::move(*chunk);
  }

  LandChunk look(Pos cell) override {
    {
      const std::lock_guard lock(mutex_);
      begin_work();  // they forget what is left over
    }
    return put_together(chunks_.min(cell), false);
  }

 private:
  struct Job {
    Pos at;
    bool whole;  // or its own land alone
  };
  /// A piece of land before its neighbours have laid their shares on it.
  struct Draft {
    Draft(const Kit& kit, Pos at, int edge, std::shared_ptr<const Columns> ground)
        : columns(std::move(ground)), piece(kit, at, {edge, edge, edge}, *columns, chunk_seed(kit.seed, at)) {}
    const std::shared_ptr<const Columns> columns;
    Piece piece;
  };
  /// What stays of it for them, long after it was finished.
  struct Land {
    std::vector<Share> shares;
    std::unique_ptr<Draft> draft;  // for its own chunk, which may be wanted soon
    uint64_t used = 0;
  };

  void begin_work() {
    while (workers_.size() < processors_) workers_.emplace_back([this] { work(); });
  }
  void work() {
    std::unique_lock lock(mutex_);
    for (;;) {
      ++idle_;
      while (!stopping_ && jobs_.empty()) rest(lock);
      --idle_;
      if (stopping_) return;
      const Job job = jobs_.front();
      jobs_.pop_front();
      lock.unlock();
      if (!job.whole) {
        land(job.at);
        lock.lock();
        continue;
      }
      auto chunk = std::make_unique<LandChunk>(prepared(job.at));
      lock.lock();
      asked_[job.at] = std::move(chunk);
      changed_.notify_all();
    }
  }

  /// A finished chunk as the world wants it.
  LandChunk prepared(Pos at) {
    LandChunk chunk = put_together(at, true);
    if (!chunk.cells.empty()) light_chunk(chunk, kit_->traits);
    if (!prepare) return chunk;
    prepare(chunk);
    const std::lock_guard lock(mutex_);
    keep_room(chunk.cells);
    return chunk;
  }

  /// Waits until something happens. When nothing does for a while, what is soon made again goes.
  void rest(std::unique_lock<std::mutex>& lock) {
    if (columns_.empty()) return changed_.wait(lock);
    if (changed_.wait_for(lock, std::chrono::seconds(1)) == std::cv_status::no_timeout) return;
    forget(drafts_);
    room_.clear();
    columns_.clear();
  }

  /// The memory of a piece's cells serves the next one: the system takes as long to hand out fresh one as the piece.
  void keep_room(std::vector<Cell>& cells) {
    if (!cells.empty() && room_.size() + drafts_ < kKeptDrafts + processors_) room_.push_back(std::move(cells));
  }

  std::shared_ptr<const Columns> columns(Pos at) {
    const std::optional<int> layer = Ground::island_layer(at.y, at.y + chunks_.edge() - 1);
    at.y = layer ? *layer + 1 : 0;
    {
      const std::lock_guard lock(mutex_);
      if (const auto known = columns_.find(at); known != columns_.end()) return known->second;
    }
    const int x = at.x - 1, z = at.z - 1, edge = chunks_.edge() + 2;
    auto made = std::make_shared<const Columns>(layer ? ground_->islands(*layer, x, z, edge, edge)
                                                      : ground_->columns(x, z, edge, edge));
    const std::lock_guard lock(mutex_);
    if (columns_.size() >= kKeptColumns) columns_.clear();
    return columns_.emplace(at, std::move(made)).first->second;
  }

  /// Whether a chunk holds nothing but air, apart from what those around it lay there. On ground that ends right below
  /// it dust can lie.
  bool is_sky(Pos at) { return at.y > kSeaLevel && columns(at)->highest < at.y - 1; }

  /// Whether anything can stand in a chunk that reaches into another one. Looks at the ground alone.
  bool may_share(Pos from, Pos to) {
    const int edge = chunks_.edge(), top = from.y + edge - 1;
    if (from.y > kWorldEdge || top < -kWorldEdge) return false;
    int low = kWorldEdge, high = -kWorldEdge, beside = 0;  // surfaces that are near enough
    for (const Decoration& deco : kit_->decorations) {
      int lowest = std::max(from.y, deco.y_min), highest = std::min(top, deco.y_max);
      if (to.y < from.y) highest = std::min(highest, from.y - deco.reach.below - 1);
      if (to.y > from.y) lowest = std::max(lowest, top - deco.reach.above + 1);
      if (lowest > highest || (deco.reach.beside == 0 && (to.x != from.x || to.z != from.z))) continue;
      low = std::min(low, lowest);
      high = std::max(high, highest);
      beside = std::max(beside, deco.reach.beside);
    }
    if (low > high) return false;

    const std::shared_ptr<const Columns> columns = this->columns(from);
    constexpr int kMouth = 12;  // a cave's mouth lies a little lower than the ground around it
    const auto near = [&](int from, int to) {
      return std::pair(std::max(from, to - beside), std::min(from + edge, to + edge + beside));
    };
    const auto [left, right] = near(from.x, to.x);
    const auto [front, back] = near(from.z, to.z);
    for (int z = front; z < back; ++z) {
      const int* const height = &columns->height[columns->at(left, z)];
      for (int x = 0; x < right - left; ++x)
        if (const int h = std::max(height[x], kSeaLevel); h >= low && h <= high + kMouth) return true;
    }
    return false;
  }

  /// Makes a piece unless somebody has begun it; false then.
  bool land(Pos at) {
    {
      const std::lock_guard lock(mutex_);
      if (!lands_.emplace(at, nullptr).second) return false;
    }
    auto land = std::make_shared<Land>();
    if (!is_sky(at)) {
      land->draft = make(at);
      land->shares = std::move(land->draft->piece.shares);
    }
    {
      const std::lock_guard lock(mutex_);
      land->used = ++clock_;
      drafts_ += land->draft != nullptr;
      lands_[at] = std::move(land);
      if (drafts_ > kKeptDrafts) forget(kKeptDrafts / 4);
    }
    changed_.notify_all();
    return true;
  }

  std::unique_ptr<Draft> make(Pos at) {
    auto draft = std::make_unique<Draft>(*kit_, at, chunks_.edge(), columns(at));
    Piece& piece = draft->piece;
    {
      const std::lock_guard lock(mutex_);
      if (!room_.empty()) {
        piece.cells = std::move(room_.back());
        room_.pop_back();
      }
    }
    fill_ground(piece);
    caves_.cut(piece);
    lay_biomes(piece);
    place_ores(piece);
    place_dungeons(piece);
    find_tops(piece);
    place_decorations(piece);
    return draft;
  }

  /// Lets go of so many drafts, those that were used least lately.
  void forget(size_t count) {
    std::vector<std::pair<uint64_t, Land*>> unused;
    for (const auto& [at, land] : lands_)
      if (land && land->draft && land.use_count() == 1) unused.emplace_back(land->used, land.get());
    std::sort(unused.begin(), unused.end());
    unused.resize(std::min(unused.size(), count));
    for (const auto& [used, land] : unused) {
      keep_room(land->draft->piece.cells);
      land->draft.reset();
      --drafts_;
    }
    if (lands_.size() < kKeptLands) return;
    std::erase_if(lands_, [](const auto& entry) {
      return entry.second && !entry.second->draft && entry.second.use_count() == 1;
    });
  }

  std::vector<Pos> needed(Pos at);
  std::vector<std::shared_ptr<Land>> lands(Pos at, bool with_help);
  bool make_ahead();
  LandChunk put_together(Pos at, bool with_help);

  const Chunks chunks_;
  const std::shared_ptr<const Kit> kit_;
  const std::shared_ptr<const Ground> ground_;
  const Caves caves_;
  const size_t processors_;
  int reach_ = 1;  // how many chunks away a decoration can end

  std::mutex mutex_;
  std::condition_variable changed_;
  bool stopping_ = false;
  std::deque<Job> jobs_;
  std::map<Pos, std::unique_ptr<LandChunk>> asked_;  // none until it is finished
  std::map<Pos, std::shared_ptr<Land>> lands_;
  std::map<Pos, std::shared_ptr<const Columns>> columns_;
  size_t drafts_ = 0;
  std::vector<std::vector<Cell>> room_;  // for the next pieces
  uint64_t clock_ = 0;
  size_t idle_ = 0;
  std::vector<std::thread> workers_;
};

/// What a chunk is made of: its own land first, then those around it in order of position.
std::vector<Pos> Terrain::needed(Pos at) {
  std::vector<Pos> all{at};
  for (int z = -reach_; z <= reach_; ++z)
    for (int y = -reach_; y <= reach_; ++y)
      for (int x = -reach_; x <= reach_; ++x)
        if (const Pos other = at + Pos{x, y, z} * chunks_.edge(); other != at && may_share(other, at))
          all.push_back(other);
  return all;
}

std::vector<std::shared_ptr<Terrain::Land>> Terrain::lands(Pos at, bool with_help) {
  const std::vector<Pos> needed = this->needed(at);
  if (with_help) {
    const std::lock_guard lock(mutex_);
    size_t helpers = idle_;  // they begin at the far end
    for (auto other = needed.rbegin(); other != needed.rend() && helpers > 0; ++other)
      if (!lands_.count(*other)) {
        jobs_.push_front({*other, false});
        --helpers;
      }
    if (helpers < idle_) changed_.notify_all();
  }
  for (const Pos other : needed) land(other);

  // Others may still be making some of them, and long ago made ones may have been forgotten meanwhile.
  std::vector<std::shared_ptr<Land>> found(needed.size());
  std::unique_lock lock(mutex_);
  for (bool nothing_to_do = false;;) {
    std::optional<Pos> forgotten;
    bool complete = true;
    for (size_t i = 0; i < needed.size(); ++i) {
      if (found[i]) continue;
      const auto known = lands_.find(needed[i]);
      if (known == lands_.end()) forgotten = needed[i];
      if (known != lands_.end() && known->second)
        (found[i] = known->second)->used = ++clock_;
      else
        complete = false;
    }
    if (complete) return found;
    if (nothing_to_do && !forgotten) {
      changed_.wait(lock);
      nothing_to_do = false;
      continue;
    }
    lock.unlock();
    nothing_to_do = !(forgotten ? land(*forgotten) : make_ahead());
    lock.lock();
  }
}

/// Makes a piece of land that one of the next chunks will need.
bool Terrain::make_ahead() {
  std::vector<Pos> next;
  {
    const std::lock_guard lock(mutex_);
    for (size_t i = 0; i < std::min(jobs_.size(), processors_); ++i)
      if (jobs_[i].whole) next.push_back(jobs_[i].at);
  }
  for (const Pos at : next)
    for (const Pos other : needed(at))
      if (land(other)) return true;
  return false;
}

/// With help when somebody waits for it: of all that have nothing else to do.
LandChunk Terrain::put_together(Pos at, bool with_help) {
  const std::vector<std::shared_ptr<Land>> all = lands(at, with_help);
  LandChunk chunk{.min = at, .max = chunks_.max(at), .seed = chunk_seed(kit_->seed, at)};
  const auto reaches_in = [&](const Share& share) { return chunks_.min(share.pos) == at; };
  if (is_sky(at) && std::none_of(all.begin(), all.end(), [&](const auto& land) {
        return std::any_of(land->shares.begin(), land->shares.end(), reaches_in);
      }))
    return chunk;

  std::unique_ptr<Draft> draft;
  {
    const std::lock_guard lock(mutex_);
    if ((draft = std::move(all[0]->draft))) --drafts_;
  }
  if (!draft) draft = make(at);  // it was forgotten meanwhile
  Piece& piece = draft->piece;
  for (size_t i = 1; i < all.size(); ++i)
    for (const Share& share : all[i]->shares)
      if (piece.contains(share.pos)) put_over(piece, share.pos, share.cell, share.force);
  lay_dust(piece, &caves_);

  const int edge = chunks_.edge(), blocks = chunks_.blocks;
  chunk.notices = std::move(piece.notices);
  chunk.cells = std::move(piece.cells);
  chunk.sun.resize(size_t(blocks * blocks * blocks) * kBlock);
  const Columns& columns = *draft->columns;
  for (int z = 0; z < edge; ++z)
    for (int x = 0; x < edge; ++x)
      if (!columns.bottom.empty() || columns.height[columns.at(at.x + x, at.z + z)] <= chunk.max.y)
        chunk.sun[size_t((x / kBlock + blocks * (blocks - 1 + blocks * (z / kBlock))) * kBlock + z % kBlock)] |=
            uint16_t(1 << x % kBlock);
  if (columns.lowest <= chunk.max.y && columns.highest >= chunk.min.y)
    for (int z = 0; z < edge; ++z) {
      const auto row = columns.height.begin() + ptrdiff_t(columns.at(at.x, at.z + z));
      chunk.heights.insert(chunk.heights.end(), row, row + edge);
    }
  return chunk;
}

}  // namespace

std::unique_ptr<Generator> terrain_generator(Chunks chunks, std::shared_ptr<const Kit> kit,
                                             std::shared_ptr<const Ground> ground, size_t processors) {
  return std::make_unique<Terrain>(chunks, std::move(kit), std::move(ground), processors);
}

}  // namespace engine
