#include "web/land/horizon.h"

#include <sys/resource.h>

#include <algorithm>
#include <cmath>

#include "engine/base/text.h"
#include "engine/world/block_codec.h"
#include "web/paint/palette.h"
#include "web/subject.h"

namespace web {
namespace {

constexpr int kSide = Horizon::kSide, kBlocks = kSide / kBlock;
constexpr int kOrigin = -32;                // where squares begin, as chunks of land mostly do
constexpr int kLowest = -2, kHighest = 15;  // blocks in which a surface can be
constexpr int kFine = 2, kCoarse = 4;       // nodes a cell
constexpr int kDeep = 5;                    // nodes below the surface a cliff shows other stuff

constexpr size_t kAhead = 10;  // squares that wait to be made: whoever looks asks for the nearest first
constexpr double kAgain = 60;  // seconds until one is made anew where land has changed
constexpr double kTidy = 10, kUnseen = 300;
constexpr std::chrono::seconds kRest(3);  // after which the memory is given back that generating has taken
constexpr size_t kMany = 10;              // squares for which that is worth it

/// A packet begins with its square, the cells along its edge and how many kinds of them there are. None: it is gone.
std::string begin_packet(Pos square, int cells = 0, size_t kinds = 0) {
  const int32_t head[] = {int32_t(Packet::horizon), square.x, square.z, cells, int32_t(kinds)};
  return {reinterpret_cast<const char*>(head), sizeof head};
}

Colour mean(const Picture& picture) {
  int r = 0, g = 0, b = 0, a = 1;
  for (size_t i = 0; i + 3 < picture.points.size(); i += 4) {
    const uint8_t* const p = &picture.points[i];
    r += p[0] * p[3], g += p[1] * p[3], b += p[2] * p[3], a += p[3];
  }
  return {r / a, g / a, b / a};
}

/// What is to be seen of a node from far away.
struct Looks {
  bool known = false, seen = false;
  bool flows = false;
  bool is_thin = false;    // a layer, whose sides nobody sees
  bool is_leafy = false;   // light goes through
  bool is_ground = false;  // what trees and houses stand on
  Colour top, side;
};

struct Column {
  int height = -1, ground = -1;     // of the uppermost node, and of the ground below a tree; −1: there is none
  std::array<ContentId, 3> kind{};  // the uppermost node, the one that shows its side, and what lies below
  bool is_done = false;
  bool operator==(const Column&) const = default;
};
using Surface = std::vector<Column>;  // of a square, x fastest

}  // namespace

/// Makes squares, on the thread.
class Horizon::Maker {
 public:
  Maker(const World& world, const Painter& painter, const std::atomic<bool>& stopping)
      : world_(world), painter_(painter), stopping_(stopping) {}

  Made make(const Job& job) {
    Surface surface(size_t(kSide * kSide));
    const Pos first = block_of(job.square);
    for (int y = kHighest; y >= kLowest; --y)
      for (int z = 0; z < kBlocks; ++z)
        for (int x = 0; x < kBlocks && !stopping_; ++x) take_in(surface, job, {first.x + x, y, first.z + z});
    chunk_.reset();
    bury(surface);
    return {job.square, packed(surface, job.square, kFine), packed(surface, job.square, kCoarse)};
  }

 private:
  const Looks& looks(ContentId id) {
    if (id >= looks_.size()) looks_.resize(size_t(id) + 1);
    Looks& looks = looks_[id];
    if (std::exchange(looks.known, true) || id == kAir || id == kIgnore) return looks;
    const ItemDef& def = world_.content.node(id);
    const NodeTraits& traits = world_.content.traits(id);
    const auto& tiles = def.is_liquid() && !def.special_tiles.empty() ? def.special_tiles : def.tiles;
    looks.flows = def.is_liquid(), looks.seen = (def.walkable || looks.flows) && def.drawtype != DrawType::airlike;
    looks.is_thin = !traits.full_cube && !looks.flows;
    looks.is_leafy = traits.full_cube && traits.light && !looks.flows;
    looks.is_ground = looks.flows || (traits.full_cube && traits.ground_content && !traits.light);
    const auto colour = [&](size_t side) {
      const Tile tile = tiles.empty() ? Tile() : tiles[std::min(side, tiles.size() - 1)];
      const auto& over = def.overlay_tiles;
      const std::string overlay = over.empty() ? "" : over[std::min(side, over.size() - 1)].name;
      const Colour c = mean(painter_.paint(overlay.empty() ? tile.name : tile.name + "^(" + overlay + ")"));
      const Colour tint(parse_color(tile.color).value_or(0xffffff));
      return Colour(c.r * tint.r / 255, c.g * tint.g / 255, c.b * tint.b / 255);
    };
    if (looks.seen) looks.top = colour(0), looks.side = colour(2);
    return looks;
  }

  /// The next block below those that were taken in before.
  void take_in(Surface& surface, const Job& job, Pos block) {
    const Pos min = block_min(block), from = min - job.square;
    const auto look = [&](const BlockCells& cells) {
      if (!cells.are_open_air()) look_down(surface, from, cells.begin(), kBlock, kBlock * kBlock);
    };
    if (const auto loaded = job.loaded.find(block); loaded != job.loaded.end()) return look(loaded->second);
    Pos low, high;
    if (job.generator) job.generator->chunk_bounds(min, low, high);
    if (!chunk_ || chunk_->min != low) {  // else none of that chunk is stored
      if (const auto record = world_.storage ? world_.storage->get(Store::blocks, block_key(block)) : std::nullopt)
        return look(decode_cells(*record, world_.content));
      if (!job.generator) return;
      chunk_ = job.generator->look(min);
    }
    if (chunk_->cells.empty()) return;
    const Pos in = min - low;
    const int row = high.x - low.x + 1, slice = row * (high.y - low.y + 1);
    look_down(surface, from, &chunk_->cells[size_t(in.x + in.y * row + in.z * slice)], row, slice);
  }
  void look_down(Surface& surface, Pos from, const Cell* cells, int row, int slice) {
    for (int z = 0; z < kBlock; ++z)
      for (int x = 0; x < kBlock; ++x) {
        Column& column = surface[size_t(from.x + x + kSide * (from.z + z))];
        for (int y = kBlock - 1; y >= 0 && !column.is_done; --y) {
          const ContentId id = cells[x + y * row + z * slice].id;
          const Looks& here = looks(id);
          if (!here.seen) continue;
          const int height = from.y + y;
          if (column.height < 0) column.height = height, column.kind = {id, id, id};
          // Snow on a tree is part of the tree, even where it lies as high as a node.
          if (height == column.height - 1 && (looks(column.kind[0]).is_thin || here.is_leafy))
            column.kind[1] = id, column.ground = -1;
          const bool is_deep = height <= column.height - kDeep;
          if (looks(column.kind[1]).is_leafy ? column.ground < 0 : !is_deep) column.kind[2] = id;
          if (column.ground < 0 && looks(id).is_ground) column.ground = height;
          column.is_done = looks(column.kind[0]).flows || (column.ground >= 0 && is_deep);
        }
      }
  }

  /// What lies below the surface is told only where a cliff shows it: nobody finds hidden cellars from afar.
  void bury(Surface& surface) {
    for (int at = 0; at < kSide * kSide; ++at) {
      Column& column = surface[size_t(at)];
      if (looks(column.kind[1]).is_leafy) continue;
      const int x = at % kSide, z = at / kSide;
      const auto is_cliff = [&](int beside) { return surface[size_t(beside)].height <= column.height - kDeep; };
      if ((x > 0 && is_cliff(at - 1)) || (x < kSide - 1 && is_cliff(at + 1)) || (z > 0 && is_cliff(at - kSide)) ||
          (z < kSide - 1 && is_cliff(at + kSide)))
        continue;
      column.kind[2] = column.kind[1], column.ground = column.height;
    }
  }

  /// The colours of each kind of cell: from above, from the side, and below. Then for all cells how high they are, how
  /// much of that is a tree, and their kinds.
  std::string packed(const Surface& surface, Pos square, int step) {
    if (std::ranges::all_of(surface, [&](const Column& c) { return c == surface[0]; })) step = kBlock;
    std::vector<std::array<ContentId, 3>> kinds;
    std::string heights, trees, numbers;
    std::vector<const Column*> in(size_t(step * step));
    for (int z = 0; z < kSide; z += step)
      for (int x = 0; x < kSide; x += step) {
        int ground = 0;
        for (int i = 0; i < step * step; ++i) {
          const Column& column = surface[size_t(x + i % step + kSide * (z + i / step))];
          in[size_t(i)] = &column, ground += column.ground;
        }
        // Trees where they fill half of it, else the ground alone.
        const auto tree = std::partition(in.begin(), in.end(), [&](auto* c) { return !looks(c->kind[1]).is_leafy; });
        const bool is_tree = (in.end() - tree) * 2 >= step * step;
        const auto begin = is_tree ? tree : in.begin(), end = is_tree ? in.end() : tree,
                   middle = begin + (end - begin) / 2;
        std::nth_element(begin, middle, end, [](auto* a, auto* b) { return a->height < b->height; });
        const Column& column = **middle;
        int height = column.height + 1;
        if (step == kCoarse && !looks(column.kind[0]).flows) height = (height + 1) & ~1;  // fewer steps to draw
        heights += char(std::clamp(height, 0, 255));
        trees += char(is_tree ? std::clamp(height - ground / (step * step), 1, 255) : 0);
        auto kind = std::find(kinds.begin(), kinds.end(), column.kind);
        if (kind == kinds.end() && kinds.size() < 255) kind = kinds.insert(kind, column.kind);
        numbers += char(std::min<ptrdiff_t>(kind - kinds.begin(), 254));
      }
    std::string message = begin_packet(square, kSide / step, kinds.size());
    for (const auto& [top, side, below] : kinds) {
      const double snow = top == side ? 0 : looks(side).is_leafy ? 0.25 : 0.4;  // or whatever covers the side
      for (const Colour c : {looks(top).top, mix(looks(side).side, looks(top).top, snow), looks(below).side})
        message += {char(c.r), char(c.g), char(c.b), char(looks(top).flows)};
    }
    return message + heights + trees + numbers;
  }

  const World& world_;
  const Painter& painter_;
  const std::atomic<bool>& stopping_;
  std::vector<Looks> looks_;        // by node number
  std::optional<LandChunk> chunk_;  // the one that was generated last
};

Horizon::Horizon(World& world, const Land& land, const Painter& painter)
    : world_(world), land_(land), painter_(painter), changes_(land.changes()), thread_([this] { work(); }) {}
Horizon::~Horizon() {
  {
    const std::lock_guard lock(mutex_);
    stopping_ = true;
  }
  wake_.notify_all();
  thread_.join();
}

void Horizon::work() {
  setpriority(PRIO_PROCESS, 0, 10);  // this thread's: the world comes first
  Maker maker(world_, painter_, stopping_);
  size_t count = 0;
  std::unique_lock lock(mutex_);
  for (;;) {
    const auto has_work = [&] { return stopping_ || !jobs_.empty(); };
    if (!wake_.wait_for(lock, kRest, has_work) && std::exchange(count, 0) > kMany && world_.storage)
      world_.storage->trim_memory();
    wake_.wait(lock, has_work);
    if (stopping_) return;
    const Job job = std::move(jobs_.front());
    jobs_.pop_front();
    lock.unlock();
    Made made{job.square, begin_packet(job.square), begin_packet(job.square)};
    try {
      made = maker.make(job);
    } catch (const std::exception&) {  // the world tells of it when somebody comes there
    }
    ++count;
    lock.lock();
    made_.push_back(std::move(made));
  }
}

Pos Horizon::square_of(Pos cell) {
  const auto low = [](int v) { return int(std::floor(double(v - kOrigin) / kSide)) * kSide + kOrigin; };
  return {low(cell.x), 0, low(cell.z)};
}

void Horizon::look() {
  std::vector<Made> all;
  {
    const std::lock_guard lock(mutex_);
    all.swap(made_);
  }
  for (Made& made : all) {
    Known& known = known_[made.square];
    known.is_asked = false;
    if (known.number && made.fine == *known.fine) continue;
    known.number = ++last_number_;
    known.fine = std::make_shared<const std::string>(std::move(made.fine));
    known.coarse = std::make_shared<const std::string>(std::move(made.coarse));
  }
  for (; changes_ < land_.changes(); ++changes_)
    if (const Pos* const at = land_.change(changes_))
      if (const auto known = known_.find(square_of(block_min(*at))); known != known_.end())
        known->second.is_fresh = false;
  const double now = double(world_.time.micros()) / 1e6;
  if (now < tidied_at_ + kTidy) return;
  tidied_at_ = now;
  std::erase_if(known_, [&](const auto& known) { return !known.second.is_asked && now > known.second.seen + kUnseen; });
}

const Horizon::Seen* Horizon::see(Pos square) {
  Known& known = known_[square];
  const double now = known.seen = double(world_.time.micros()) / 1e6;
  if (!known.is_asked && !known.is_fresh && (!known.number || now > known.begun + kAgain)) {
    const std::lock_guard lock(mutex_);
    if (jobs_.size() < kAhead) {
      Job& job = jobs_.emplace_back(Job{square, {}, world_.generator});
      const Pos first = block_of(square);
      for (int z = 0; z < kBlocks; ++z)
        for (int y = kLowest; y <= kHighest; ++y)
          for (int x = 0; x < kBlocks; ++x)
            if (const MapBlock* const block = world_.find_block({first.x + x, y, first.z + z}))
              job.loaded.emplace(block->pos, block->cells);
      known.is_asked = known.is_fresh = true, known.begun = now;
      wake_.notify_all();
    }
  }
  return known.number ? &known : nullptr;
}

namespace {

constexpr double kFarthest = 480;         // nodes
constexpr double kEarly = 40;             // nodes before he could see it, it comes
constexpr double kUp = 600, kDown = -40;  // beyond these heights one sees none of it
constexpr double kGlance = 0.25;          // seconds
constexpr double kBytesASecond = 100'000;
constexpr size_t kMostWaiting = 20'000;  // bytes; what is near comes first

/// What one browser has been shown of it.
class SeeHorizon final : public Subject {
 public:
  explicit SeeHorizon(Shared& shared) : horizon_(shared.horizon) {}

  /// The page says how far it can show land.
  void take(const Viewer&, const json& said) override { far_ = std::clamp(number(said, "far", far_), 0.0, kFarthest); }

  void show(const Viewer& viewer, double dtime) override {
    if ((glance_ -= dtime) > 0) return;
    glance_ = kGlance;
    allowance_ = std::min(allowance_ + kBytesASecond * kGlance, kBytesASecond);
    const Vec3 eye = viewer.player.ref().pos();
    if (eye.y < kDown || eye.y > kUp) return;
    std::erase_if(sent_, [&](const auto& sent) {
      if (away(sent.first, eye) < far_ + 2 * kEarly) return false;
      viewer.send(begin_packet(sent.first), true);
      return true;
    });
    size_t waiting = viewer.waiting;
    for (const auto& [far, square] : around(eye)) {
      if (allowance_ < 0 || waiting > kMostWaiting) return;
      const Horizon::Seen* const seen = horizon_.see(square);
      if (!seen) continue;
      Sent& sent = sent_[square];
      const bool fine = far < far_ / 2;
      if (sent.number == seen->number && sent.fine >= fine) continue;
      sent = {seen->number, fine};
      const std::string& message = fine ? *seen->fine : *seen->coarse;
      allowance_ -= double(message.size()), waiting += message.size();
      viewer.send(message, true);
    }
  }

 private:
  struct Sent {
    uint32_t number = 0;
    bool fine = false;
  };
  /// How far it is to a square.
  static double away(Pos square, Vec3 eye) {
    const auto beside = [](double low, double v) { return std::max({low - v, v - low - kSide, 0.0}); };
    return std::hypot(beside(square.x, eye.x), beside(square.z, eye.z));
  }
  /// All that he may see soon, nearest first.
  std::vector<std::pair<double, Pos>> around(Vec3 eye) const {
    std::vector<std::pair<double, Pos>> squares;
    const Pos middle = Horizon::square_of(round_pos(eye));
    const int range = int(far_ + kEarly) / kSide + 1;
    for (int z = -range; z <= range; ++z)
      for (int x = -range; x <= range; ++x)
        if (const Pos at = middle + Pos{x, 0, z} * kSide; away(at, eye) < far_ + kEarly)
          squares.emplace_back(away(at, eye), at);
    std::sort(squares.begin(), squares.end());
    return squares;
  }

  Horizon& horizon_;
  std::unordered_map<Pos, Sent, PosHash> sent_;
  double far_ = 0, glance_ = 0, allowance_ = 0;
};

}  // namespace

std::unique_ptr<Subject> see_horizon(Shared& shared) { return std::make_unique<SeeHorizon>(shared); }

}  // namespace web
