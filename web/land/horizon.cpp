#include "web/land/horizon.h"

#include <sys/resource.h>

#include <algorithm>
#include <cmath>

#include "web/land/hanging.h"
#include "web/subject.h"

namespace web {
namespace {

constexpr int kSide = kSquareSide;
constexpr int kOrigin = -32;  // where squares begin, as chunks of land mostly do
constexpr int kDeep = 5;      // nodes below the surface a cliff shows other stuff

/// How exactly a square is told.
struct Detail {
  int step;       // nodes a cell
  size_t faces;   // of what hangs in the air, at most
  bool has_tops;  // of these
};
constexpr Detail kDetails[Horizon::kForms] = {{2, 9000, true}, {4, 1200, true}, {4, 64, false}};

constexpr size_t kAhead = 40;  // squares that wait to be made: whoever looks asks for the nearest first
constexpr double kAgain = 60;  // seconds until one is made anew where land has changed
constexpr double kTidy = 10, kUnseen = 300;
constexpr std::chrono::seconds kRest(3);  // after which the memory is given back that generating has taken
constexpr size_t kMany = 10;              // squares for which that is worth it

/// A packet begins with its square, the cells along its edge, how many kinds of them there are, and whether there are
/// trees. That alone: there is nothing.
std::string begin_packet(Pos square, int cells = 0, size_t kinds = 0, bool has_trees = false) {
  const int32_t head[] = {int32_t(Packet::horizon), square.x, square.y, square.z,
                          cells | int32_t(kinds) << 8 | has_trees << 16};
  return {reinterpret_cast<const char*>(head), sizeof head};
}
const size_t kHead = begin_packet({}).size();

struct Column {
  static constexpr int kNone = -kSquareBelow - 1;
  int height = kNone, ground = kNone;  // of the uppermost node, and of the ground below a tree
  std::array<ContentId, 3> kind{};     // the uppermost node, the one that shows its side, and what lies below
  bool operator==(const Column&) const = default;
};
using Surface = std::vector<Column>;  // of a square, x fastest

}  // namespace

/// Makes squares, on the thread.
class Horizon::Maker {
 public:
  Maker(const World& world, const Painter& painter, const std::atomic<bool>& stopping)
      : nodes_(world, painter), stopping_(stopping) {}

  Made make(const Job& job) {
    nodes_.bring(job.square, job.loaded, job.generator.get(), stopping_);
    const bool has_ground = job.square.y == 0;
    Surface surface;
    std::vector<int> tops;
    int lowest = has_ground ? kSquareHigh : 0;  // nobody sees deeper from beside
    for (int at = 0; at < kSide * kSide; ++at) {
      const Column& column = surface.emplace_back(look_down(at, kSquareHigh - 1));
      tops.push_back(column.height + kSquareBelow);
      lowest = std::min(lowest, column.ground + kSquareBelow);
    }
    const bool hangs = hanging_.find(tops, std::max(0, lowest), has_ground);
    for (size_t at = 0; hangs && at < surface.size(); ++at)
      if (const auto below = hanging_.below(at)) surface[at] = look_down(int(at), *below);
    bury(surface);
    Made made{job.square, {}};
    for (size_t i = hangs ? job.form : 0; i < made.forms.size() && (i < 2 || !has_ground); ++i)
      made.forms[i] = packed(surface, job.square, kDetails[i], hangs);
    return made;
  }

 private:
  /// What one sees of a column from above, or from some height on.
  Column look_down(int at, int from) {
    Column column;
    nodes_.go_down(at % kSide, at / kSide, from, 0, [&](int y, ContentId id) {
      const FarLooks& here = nodes_.looks(id);
      const int height = y - kSquareBelow;
      if (column.height == Column::kNone) {
        column.height = height;
        column.kind = {id, id, id};
      }
      // Snow on a tree is part of the tree, even where it lies as high as a node.
      if (height == column.height - 1 && (looks(column.kind[0]).is_thin || here.is_leafy)) {
        column.kind[1] = id;
        column.ground = Column::kNone;
      }
      const bool is_deep = height <= column.height - kDeep;
      if (looks(column.kind[1]).is_leafy ? column.ground == Column::kNone : !is_deep) column.kind[2] = id;
      if (column.ground == Column::kNone && here.is_ground) column.ground = height;
      return looks(column.kind[0]).flows || (column.ground != Column::kNone && is_deep);
    });
    return column;
  }
  const FarLooks& looks(ContentId id) { return nodes_.looks(id); }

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
      column.kind[2] = column.kind[1];
      column.ground = column.height;
    }
  }

  /// The colours of each kind of cell: from above, from the side, and below. Then for all cells how high they are,
  /// their kinds, and where there are trees, how much of the height these are. Then what hangs in the air.
  std::string packed(const Surface& surface, Pos square, const Detail& detail, bool hangs) {
    const bool is_even = std::ranges::all_of(surface, [&](const Column& c) { return c == surface[0]; });
    const bool has_ground = !is_even || surface[0] != Column();
    const int step = is_even ? kBlock : detail.step;
    FarColours colours(nodes_);
    std::string heights, trees, numbers;
    std::vector<const Column*> in(size_t(step * step));
    for (int z = 0; has_ground && z < kSide; z += step)
      for (int x = 0; x < kSide; x += step) {
        int ground = 0;
        for (int i = 0; i < step * step; ++i) {
          const Column& column = surface[size_t(x + i % step + kSide * (z + i / step))];
          in[size_t(i)] = &column;
          ground += column.ground;
        }
        // Trees where they fill half of it, else the ground alone.
        const auto tree = std::partition(in.begin(), in.end(), [&](auto* c) { return !looks(c->kind[1]).is_leafy; });
        const bool is_tree = (in.end() - tree) * 2 >= step * step;
        const auto begin = is_tree ? tree : in.begin(), end = is_tree ? in.end() : tree,
                   middle = begin + (end - begin) / 2;
        std::nth_element(begin, middle, end, [](auto* a, auto* b) { return a->height < b->height; });
        const Column& column = **middle;
        int height = column.height + 1;
        if (step == kDetails[1].step && !looks(column.kind[0]).flows)
          height = (height + 1) & ~1;  // fewer steps to draw
        heights += char(std::clamp(height, column == Column() ? 0 : 1, 255));
        trees += char(is_tree ? std::clamp(height - ground / (step * step), 1, 255) : 0);
        numbers += char(colours.number(column.kind));
      }
    std::vector<int32_t> faces;
    if (hangs) faces = hanging_.faces(detail.faces, detail.has_tops, colours);
    if (colours.all().empty()) return begin_packet(square);
    const bool has_trees = trees.find_first_not_of('\0') != trees.npos;
    std::string message = begin_packet(square, has_ground ? kSide / step : 0, colours.all().size(), has_trees);
    for (const auto& shades : colours.all()) message.append(shades.begin(), shades.end());
    message += heights + numbers + (has_trees ? trees : "");
    if (!faces.empty()) message.resize((message.size() + 3) & ~size_t(3));
    return message.append(reinterpret_cast<const char*>(faces.data()), faces.size() * sizeof faces[0]);
  }

  FarNodes nodes_;
  Hanging hanging_{nodes_};
  const std::atomic<bool>& stopping_;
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
    Made made{job.square, {}};
    made.forms.fill(begin_packet(job.square));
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
  return {low(cell.x), std::max(0, cell.y + kSquareBelow) / kSquareHigh * kSquareHigh, low(cell.z)};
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
    const auto is_alike = [](const std::string& one, const auto& other) { return other && one == *other; };
    if (std::ranges::equal(made.forms, known.forms, is_alike)) continue;
    known.number = ++last_number_;
    for (size_t i = 0; i < kForms; ++i) known.forms[i] = std::make_shared<const std::string>(std::move(made.forms[i]));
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

const Horizon::Seen* Horizon::see(Pos square, size_t form) {
  Known& known = known_[square];
  const double now = known.seen = double(world_.time.micros()) / 1e6;
  const bool is_there = known.number && !known.forms[form]->empty();
  if (!known.is_asked && (!is_there || (!known.is_fresh && now > known.begun + kAgain))) {
    const std::lock_guard lock(mutex_);
    if (jobs_.size() < kAhead) {
      const bool is_far_below = form == 2 && (!known.number || known.forms[0]->empty());  // as all who see it
      Job& job = jobs_.emplace_back(Job{square, {}, world_.generator, is_far_below ? form : 0});
      const Pos first = block_of(square - Pos{0, kSquareBelow, 0});
      for (int z = 0; z < kSide / kBlock; ++z)
        for (int y = first.y; y < first.y + kSquareHigh / kBlock; ++y)
          for (int x = 0; x < kSide / kBlock; ++x)
            if (const MapBlock* const block = world_.find_block({first.x + x, y, first.z + z}))
              job.loaded.emplace(block->pos, block->cells);
      known.is_asked = known.is_fresh = true;
      known.begun = now;
      wake_.notify_all();
    }
  }
  return is_there ? &known : nullptr;
}

namespace {

constexpr double kFarthest = 480;             // nodes
constexpr double kEarly = 40;                 // nodes before he could see it, it comes
constexpr double kThinAir = 3;                // through which one sees so much farther when one looks up
constexpr double kFarAbove = 700;             // nodes from which on one tells nothing small
constexpr double kDown = -40;                 // below this height one sees none of it
constexpr double kGlance = 0.25, kRests = 2;  // seconds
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
    if (eye.y < kDown || far_ <= 0) return;
    if ((rests_ -= kGlance) <= 0 || length(eye - from_) > kEarly / 4) look_around(viewer, eye);
    size_t waiting = viewer.waiting, missing = 0, first_missing = squares_.size();
    for (size_t i = next_; i < squares_.size() && missing < kAhead; ++i) {
      const auto& [comes_later, far, square] = squares_[i];
      const double up = square.y - kSquareBelow - eye.y;
      const size_t form = up > kFarAbove ? 2 : far < far_ / 2 && up < kEarly ? 0 : 1;
      const bool can_take = allowance_ >= 0 && waiting <= kMostWaiting;
      const Horizon::Seen* const seen = can_take ? horizon_.see(square, form) : nullptr;
      if (!seen) {
        if (missing++ == 0) first_missing = i;
        if (!can_take) break;
        continue;
      }
      Sent& sent = sent_[square];
      const bool was_there = sent.is_there;
      if (sent.number == seen->number && sent.form <= form) continue;
      const std::string& message = *seen->forms[form];
      sent = {seen->number, form, message.size() > kHead};
      if (!sent.is_there && !was_there) continue;
      allowance_ -= double(message.size());
      waiting += message.size();
      viewer.send(message, true);
    }
    next_ = first_missing;
    double reach = far_;
    if (next_ < squares_.size() && !std::get<bool>(squares_[next_]))
      reach = std::min(far_, std::get<double>(squares_[next_]));
    if (reach = std::floor(reach / kEarly) * kEarly; reach != reach_) viewer.tell({{"reach", reach_ = reach}});
  }

 private:
  /// Begins anew with what is nearest, and forgets what has gone out of sight.
  void look_around(const Viewer& viewer, Vec3 eye) {
    rests_ = kRests;
    from_ = eye;
    next_ = 0;
    squares_ = around(eye);
    std::erase_if(sent_, [&](const auto& sent) {
      if (away(sent.first, eye) < far_ + 2 * kEarly) return false;
      if (sent.second.is_there) viewer.send(begin_packet(sent.first), true);
      return true;
    });
  }

  struct Sent {
    uint32_t number = 0;
    size_t form = 0;
    bool is_there = false;
  };
  /// How far it is to a square.
  static double away(Pos square, Vec3 eye) {
    const auto beside = [](double low, double high, double v) { return std::max({low - v, v - high, 0.0}); };
    const double low = square.y - kSquareBelow;
    const double up = std::max(0.0, low - eye.y) / kThinAir + std::max(0.0, eye.y - low - kSquareHigh);
    return std::hypot(beside(square.x, square.x + kSide, eye.x), up, beside(square.z, square.z + kSide, eye.z));
  }
  /// All that he may see soon: the ground and what is as high as he is, then what lies above and below; nearest first.
  using Squares = std::vector<std::tuple<bool, double, Pos>>;
  Squares around(Vec3 eye) const {
    Squares squares;
    const Pos middle = Horizon::square_of(round_pos(eye));
    const double far = far_ + kEarly;
    const int range = int(far) / kSide + 1;
    for (int y = 0; y < eye.y + far * kThinAir; y += kSquareHigh)
      for (int z = -range; z <= range; ++z)
        for (int x = -range; x <= range; ++x)
          if (const Pos at{middle.x + x * kSide, y, middle.z + z * kSide}; away(at, eye) < far)
            squares.emplace_back(y != 0 && y != middle.y, away(at, eye), at);
    std::sort(squares.begin(), squares.end());
    return squares;
  }

  Horizon& horizon_;
  std::unordered_map<Pos, Sent, PosHash> sent_;
  double far_ = 0, glance_ = 0, allowance_ = 0;
  double reach_ = 0;  // up to here he has all of it
  Squares squares_;   // around him
  size_t next_ = 0;   // of these he has all before
  double rests_ = 0;  // seconds until he looks at all of them again, if he stays where
  Vec3 from_;         // he looked last
};

}  // namespace

std::unique_ptr<Subject> see_horizon(Shared& shared) { return std::make_unique<SeeHorizon>(shared); }

}  // namespace web
