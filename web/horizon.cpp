/*
 * Shows land far beyond what is sent as blocks, as squares of coloured surface. Horizon::see()
 * queues a square with the blocks loaded at that time; a thread reduces it through Maker to its
 * uppermost nodes and packs it finely and coarsely. look() collects the results, numbers those
 * that differ and marks squares whose land has changed, so it must be called regularly for see()
 * to have anything to give. SeeHorizon picks squares for a player by distance and sends them
 * within a budget of bytes. The queues jobs_ and made_ are shared between threads under mutex_.
 */
#include "web/horizon.h"

#include <sys/resource.h>

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/base/text.h"
#include "engine/world/block_codec.h"
#include "web/palette.h"
#include "web/subject.h"

namespace web {
namespace {

constexpr int kSide = Horizon::kSide, kBlocks = kSide / kBlock;
constexpr int kOrigin = -32;                   // where the squares begin, as chunks of land mostly do
constexpr int kHighest = 15, kLowest = -2;     // blocks in which a surface can be
constexpr int kDeep = 5;                       // so far below the surface a cliff shows other stuff
constexpr int kFine = 2, kCoarse = 4;          // nodes a cell
constexpr size_t kAhead = 10;                  // squares that wait to be made; others come later, when one looks anew
constexpr std::chrono::seconds kRest(3);       // after which memory is given back
constexpr size_t kMany = 10;                   // squares, for which that is worth it
constexpr double kAgain = 60;                  // seconds until a square is made anew where land has changed

/// What is seen of a node from far away: its mean colours.
struct Looks {
  // known says that the rest has been worked out; seen is false for what is passed over, such as
  // air and nodes that are neither walkable nor liquid.
  bool known = false, seen = false, flows = false;
  bool is_thin = false;    // a layer, whose sides nobody sees
  bool is_leafy = false;   // light goes through
  bool is_ground = false;  // what trees and houses stand on
  Colour top, side;
};

Colour mean(const Picture& picture) {
  // Points are weighted by alpha, so transparent ones don't darken the mean. Starting a at 1
  // avoids a division by zero and makes a wholly transparent picture black.
  int r = 0, g = 0, b = 0, a = 1;
  for (size_t i = 0; i < picture.points.size(); i += 4) {
    const uint8_t* const p = &picture.points[i];
    r += p[0] * p[3], g += p[1] * p[3], b += p[2] * p[3], a += p[3];
  }
  return {r / a, g / a, b / a};
}

/// The uppermost nodes of a square.
struct Surface {
  struct Column {
    int height = -1, ground = -1;     // −1: nothing is there
    bool is_done = false;
    std::array<ContentId, 3> kind{};  // the uppermost one, the one that shows its side, and what lies below
  };
  std::array<Column, size_t(kSide * kSide)> columns;
  Column& at(int x, int z) { return columns[size_t(x + kSide * z)]; }
};

}  // namespace

/// Makes squares; lives on the thread.
class Horizon::Maker {
 public:
  Maker(const World& world, const Painter& painter) : world_(world), painter_(painter) {}

  Made make(const Job& job) {
    auto surface = std::make_unique<Surface>();
    const Pos first = block_of(job.square);
    // From the top down, as look_down() takes the first node it sees in a column for its surface.
    for (int y = kHighest; y >= kLowest; --y)
      for (int z = 0; z < kBlocks; ++z)
        for (int x = 0; x < kBlocks; ++x) take_in(*surface, job, {first.x + x, y, first.z + z});
    // Frees the generated chunk, which is large, before the thread goes to wait.
    chunk_.reset();
    return {job.square, packed(*surface, job.square, kFine), packed(*surface, job.square, kCoarse)};
  }

 private:
  const Looks& looks(ContentId id) {
    // Growing may move the vector, so a reference from an earlier call is good only until the next
    // one. Callers read or copy a field at once.
    if (id >= looks_.size()) looks_.resize(size_t(id) + 1);
    Looks& looks = looks_[id];
    // Marks the entry as known while asking, so each id is worked out once. Air and ignore keep
    // the defaults and aren't seen.
    if (std::exchange(looks.known, true) || id == kAir || id == kIgnore) return looks;
    const ItemDef& def = world_.content.node(id);
    looks.flows = def.is_liquid(), looks.seen = def.walkable || looks.flows;
    const auto& tiles = looks.flows && !def.special_tiles.empty() ? def.special_tiles : def.tiles;
    // Without tiles there is no colour to show, so the node counts as unseen.
    if (!looks.seen || tiles.empty()) return looks.seen = false, looks;
    const auto colour = [&](size_t side) {
      // Where there are fewer tiles than sides the last one serves for the rest, and likewise for
      // overlays.
      const Tile& tile = tiles[std::min(side, tiles.size() - 1)];
      const auto& over = def.overlay_tiles;
      const std::string overlay = over.empty() ? "" : over[std::min(side, over.size() - 1)].name;
      // An overlay is laid on top by the texture syntax, so that the mean is that of both
      // together.
      Colour c = mean(painter_.paint(overlay.empty() ? tile.name : tile.name + "^(" + overlay + ")"));
      if (const auto tint = parse_color(tile.color))
        c = {c.r * int(*tint >> 16 & 255) / 255, c.g * int(*tint >> 8 & 255) / 255, c.b * int(*tint & 255) / 255};
      return c;
    };
    const NodeTraits& traits = world_.content.traits(id);
    looks.is_thin = !traits.full_cube && !looks.flows;
    // Goes by light passing through a full cube, not by the name, so other see-through cubes count
    // as leaves too.
    looks.is_leafy = traits.light && traits.full_cube && !looks.flows;
    // Liquids count as ground, so the search in a column can end at the water.
    looks.is_ground = looks.flows || (traits.ground_content && traits.full_cube && !traits.light);
    looks.top = colour(0), looks.side = colour(2);
    return looks;
  }

  /// A block below those that were taken in before.
  void take_in(Surface& surface, const Job& job, Pos at) {
    const Pos min = block_min(at), in_square = min - job.square;
    // Three sources in order: the blocks copied into the job, then those stored, then the
    // generator. The first that has the block decides, so what was built or dug wins over land as
    // generated. Blocks of open air are skipped without a walk through their cells. The steps 16
    // and 256 lead one node up and one along z.
    if (const auto loaded = job.loaded.find(at); loaded != job.loaded.end())
      return loaded->second.are_open_air() ? void() : look_down(surface, in_square, loaded->second.begin(), 16, 256);
    if (world_.storage)
      if (const auto record = world_.storage->get(Store::blocks, block_key(at))) {
        const auto block = decode_block(*record, at, world_.content);
        return block->cells.are_open_air() ? void() : look_down(surface, in_square, block->cells.begin(), 16, 256);
      }
    // With no generator the block is left out, and its columns stay as they were.
    if (!job.generator) return;
    Pos low, high;
    job.generator->chunk_bounds(min, low, high);
    // One chunk is kept, so neighbouring blocks inside it don't have it generated again.
    if (!chunk_ || chunk_->min != low) chunk_ = job.generator->look(min);
    if (chunk_->cells.empty()) return;
    const Pos from = min - low;
    // The bounds are inclusive, hence the 1: from -32 to 47 a row is 80 cells, and with the same
    // height a slice is 6400.
    const int row = high.x - low.x + 1, slice = row * (high.y - low.y + 1);
    look_down(surface, in_square, &chunk_->cells[size_t(from.x + from.y * row + from.z * slice)], row, slice);
  }
  void look_down(Surface& surface, Pos min, const Cell* cells, int row, int slice) {
    for (int z = 0; z < kBlock; ++z)
      for (int x = 0; x < kBlock; ++x) {
        Surface::Column& column = surface.at(min.x + x, min.z + z);
        // A finished column is skipped here and in the blocks below.
        for (int y = kBlock - 1; y >= 0 && !column.is_done; --y) {
          const int height = min.y + y;
          const ContentId id = cells[x + y * row + z * slice].id;
          if (id == kAir || !looks(id).seen) continue;
          if (column.height < 0) column.height = height, column.kind = {id, id, id};
          // While the side shown is that of a thin layer, the next node below replaces it, so a
          // cliff under such a layer shows what carries it.
          if (looks(column.kind[1]).is_thin) column.kind[1] = id;
          const bool is_deep = height <= column.height - kDeep;
          // Under leaves this follows each seen node until ground has been found, and so ends on
          // the ground itself. Otherwise it ends on the lowest one less than kDeep down: with the
          // top at 20 that is 16. It must run before ground is set in the next line.
          if (looks(column.kind[1]).is_leafy ? column.ground < 0 : !is_deep) column.kind[2] = id;
          if (column.ground < 0 && looks(id).is_ground) column.ground = height;
          // Both are needed: under a tree the search goes on past kDeep until there is ground.
          column.is_done = column.ground >= 0 && is_deep;
        }
      }
  }

  /// Cell by cell the height over the lowest one, and what is there; the names of these stand before it.
  std::string packed(Surface& surface, Pos square, int step) {
    const int side = kSide / step;
    std::vector<std::array<ContentId, 3>> kinds;
    std::string heights, trees_high, numbers;
    std::vector<const Surface::Column*> in;
    for (int z = 0; z < kSide; z += step)
      for (int x = 0; x < kSide; x += step) {
        // The list is reused from cell to cell, which saves allocating it anew.
        in.clear();
        int ground = 0;
        for (int i = 0; i < step * step; ++i) {
          const Surface::Column& column = surface.at(x + i % step, z + i / step);
          in.push_back(&column), ground += column.ground;
        }
        // Trees where they fill half of it, else the ground alone.
        const auto trees = std::partition(in.begin(), in.end(), [&](auto* c) { return !looks(c->kind[1]).is_leafy; });
        // Partitioning has put the leafy columns last. Half is enough: 2 of 4 in a fine cell, 8 of
        // 16 in a coarse one. So the range chosen below is never empty.
        const bool is_tree = (in.end() - trees) * 2 >= step * step;
        const auto begin = is_tree ? trees : in.begin(), end = is_tree ? in.end() : trees, middle = begin + (end - begin) / 2;
        // Takes the column of middle height, not a mean, so a single tower doesn't raise the cell,
        // and height and kinds come from one real column.
        std::nth_element(begin, middle, end, [](auto* a, auto* b) { return a->height < b->height; });
        // Below, coarse heights of land are made odd, 6 and 7 both giving 7, which halves the
        // number of steps. Liquids keep their height and so stay level with finer squares.
        const Surface::Column& column = **middle;
        // From farther away fewer steps are seen.
        const int height = step == kFine || column.height < 0 || looks(column.kind[0]).flows ? column.height : column.height | 1;
        auto at = std::find(kinds.begin(), kinds.end(), column.kind);
        // A cell's kind is sent as one byte. After 255 kinds no more are added, and cells with
        // others take the last one.
        if (at == kinds.end() && kinds.size() < 255) at = kinds.insert(at, column.kind);
        // Raised by one so that 0 can mean that nothing is there.
        heights += char(std::clamp(height + 1, 0, 255));
        // Height over the mean ground of the cell: a top at 20 over grounds that average 8 gives
        // 12. At least 1 for a tree, as 0 marks a cell without.
        trees_high += char(is_tree ? std::clamp(height - ground / (step * step), 1, 255) : 0);
        numbers += char(std::min<ptrdiff_t>(at - kinds.begin(), 254));
      }
    // Five numbers in the machine's own byte order, then 12 bytes for each kind: three colours,
    // each followed by whether the top flows. After them come three runs of side * side bytes, x
    // running fastest. A page that reads this has to change along with it.
    const int32_t head[] = {int32_t(Packet::horizon), square.x, square.z, side, int32_t(kinds.size())};
    std::string message(reinterpret_cast<const char*>(head), sizeof head);
    for (const auto& [top, side, below] : kinds)
      for (const Colour c : {looks(top).top, looks(side).side, looks(below).side})
        message += char(c.r), message += char(c.g), message += char(c.b), message += char(looks(top).flows);
    return message + heights + trees_high + numbers;
  }

  const World& world_;
  const Painter& painter_;
  std::vector<Looks> looks_;  // by node number
  std::optional<LandChunk> chunk_;  // the one that was generated last
};

// The thread starts within the initialisers and uses the other members at once, so thread_ must be
// the last one constructed.
Horizon::Horizon(World& world, const Land& land, const Painter& painter)
    : world_(world), land_(land), painter_(painter), changes_(land.changes()), thread_([this] { work(); }) {}
Horizon::~Horizon() {
  {
    // Set under the lock, so the thread can't miss it between testing and falling asleep. A square
    // being made is finished before join() returns.
    const std::lock_guard lock(mutex_);
    stopping_ = true;
  }
  wake_.notify_all();
  thread_.join();
}

void Horizon::work() {
  setpriority(PRIO_PROCESS, 0, 10);  // of this thread: the world comes first
  Maker maker(world_, painter_);
  size_t made = 0;
  std::unique_lock lock(mutex_);
  for (;;) {
    // The count is taken and reset only after kRest has passed without work. Memory is thus given
    // back once after a burst, not again while idle.
    const auto has_work = [&] { return stopping_ || !jobs_.empty(); };
    // Generating takes much memory for a while.
    if (!wake_.wait_for(lock, kRest, has_work) && std::exchange(made, 0) > kMany && world_.storage)
      world_.storage->trim_memory();
    wake_.wait(lock, has_work);
    if (stopping_) return;
    ++made;
    const Job job = std::move(jobs_.front());
    jobs_.pop_front();
    // Making a square is slow, so the lock is released for it; see() can queue and look() can
    // collect meanwhile.
    lock.unlock();
    // Filled in beforehand, so that a square that fails is still handed back and look() can clear
    // is_asked.
    Made square{job.square, {}, {}};
    try {
      square = maker.make(job);
    } catch (const std::exception&) {  // the world tells of it when somebody comes there
    }
    lock.lock();
    made_.push_back(std::move(square));
  }
}

Pos Horizon::square_of(Vec3 pos) {
  // Rounds down, not towards zero: a position of -33 belongs to the square that begins at -32 -
  // kSide, not to the one at -32.
  const auto low = [](double v) { return int(std::floor((v - kOrigin) / kSide)) * kSide + kOrigin; };
  return {low(pos.x), 0, low(pos.z)};
}

void Horizon::look() {
  std::vector<Made> all;
  {
    const std::lock_guard lock(mutex_);
    // Only the swap happens under the lock, so the thread is hardly held up.
    all.swap(made_);
  }
  for (Made& made : all) {
    Known& known = known_[made.square];
    known.is_asked = false;
    // An equal result keeps its number, so nobody is sent the same square again.
    if (known.fine && made.fine == *known.fine) continue;
    known.number = ++last_number_;
    known.fine = std::make_shared<const std::string>(std::move(made.fine));
    known.coarse = std::make_shared<const std::string>(std::move(made.coarse));
  }
  // changes_ is how far the log of changes has been read. A change only marks its square; the
  // remaking waits until somebody sees it.
  for (; changes_ < land_.changes(); ++changes_)
    if (const Pos* const at = land_.change(changes_))
      if (const auto known = known_.find(square_of(Vec3(block_min(*at)))); known != known_.end())
        known->second.is_fresh = false;
}

const Horizon::Seen* Horizon::see(Pos square) {
  Known& known = known_[square];
  const double now = double(world_.time.micros()) / 1e6;
  // Asks if no job is under way, the land has changed or was never made, and kAgain has passed
  // since the last asking. A square asked for at 100 s and changed at 110 s is made again after
  // 160 s.
  if (!known.is_asked && !known.is_fresh && (!known.number || now > known.made + kAgain)) {
    Job job{square, {}, world_.generator};
    const std::lock_guard lock(mutex_);
    // With a full queue no mark is set, so a later call tries again.
    if (jobs_.size() < kAhead) {
      const Pos first = block_of(square);
      for (int z = 0; z < kBlocks; ++z)
        for (int x = 0; x < kBlocks; ++x)
          for (int y = kLowest; y <= kHighest; ++y)
            if (const MapBlock* const block = world_.find_block({first.x + x, y, first.z + z}))
              job.loaded.emplace(block->pos, block->cells);
      jobs_.push_back(std::move(job));
      // Fresh from the moment of asking: a change that look() finds while the square is being made
      // clears this again and leads to another making.
      known.is_asked = known.is_fresh = true, known.made = now;
      wake_.notify_all();
    }
  }
  // Null until the first result is in. Later the old picture is still given out while a new one is
  // made.
  return known.number ? &known : nullptr;
}

// ---- Who looks

namespace {

constexpr double kFarthest = 480;         // nodes
constexpr double kAlongTheWay = 40;       // it comes so much before one sees it
constexpr double kUp = 600, kDown = -40;  // beyond these heights one sees none of it
constexpr double kGlance = 0.25;          // seconds
constexpr double kBytesASecond = 100'000;
constexpr size_t kMostWaiting = 20'000;  // what is near comes first

class SeeHorizon final : public Subject {
 public:
  explicit SeeHorizon(Shared& shared) : horizon_(shared.horizon) {}

  /// The page tells how far it can show land.
  void take(const Viewer&, const json& said) override {
    // Limited to kFarthest, which also bounds how many squares around() goes through.
    if (const auto far = said.find("far"); far != said.end() && far->is_number())
      far_ = std::clamp(far->get<double>(), 0.0, kFarthest);
  }

  void show(const Viewer& viewer, double dtime) override {
    if ((glance_ -= dtime) > 0) return;
    glance_ = kGlance;
    // Each glance adds 25,000 bytes, up to 100,000 saved. One message may overdraw it: 45,000 from
    // an allowance of 5,000 leaves -40,000, and sending resumes two glances later.
    allowance_ = std::min(allowance_ + kBytesASecond * kGlance, kBytesASecond);
    const Vec3 eye = viewer.player.ref().pos();
    if (eye.y < kDown || eye.y > kUp || viewer.waiting > kMostWaiting) return;
    for (auto at = sent_.begin(); at != sent_.end();) {
      const Pos square = at->first;
      // Dropped 40 nodes farther out than it is sent, so walking to and fro at the edge doesn't
      // send it again and again. With far_ 400 it comes below 440 and goes at 480.
      if (away(square, eye) < far_ + 2 * kAlongTheWay) {
        ++at;
        continue;
      }
      // A side of 0 tells the page to forget the square.
      const int32_t gone[] = {int32_t(Packet::horizon), square.x, square.z, 0, 0};
      viewer.send(std::string(reinterpret_cast<const char*>(gone), sizeof gone), true);
      at = sent_.erase(at);
    }
    // Counts on by itself, because viewer.waiting is taken once at the start of this round.
    size_t waiting = viewer.waiting;
    for (const auto& [far, square] : around(eye)) {
      // Seeing a square also asks for it to be made, so one that is null now may be there at a
      // later glance.
      const Horizon::Seen* const seen = horizon_.see(square);
      if (!seen) continue;
      Sent& sent = sent_[square];
      const bool fine = far < far_ / 2;
      // A coarse square is replaced when one comes near, but a fine one isn't replaced by a coarse
      // one when one leaves.
      if (sent.number == seen->number && sent.fine >= fine) continue;
      // Squares come nearest first, so returning here puts off the farther ones until a later
      // glance.
      if (allowance_ < 0 || waiting > kMostWaiting) return;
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
  /// From the square's nearest point.
  static double away(Pos square, Vec3 eye) {
    // Zero between the two edges, else the distance to the nearer one: 8 for v -40 and an edge at
    // -32. Height isn't counted.
    const auto beside = [](double low, double v) { return std::max({low - v, v - low - kSide, 0.0}); };
    return std::hypot(beside(square.x, eye.x), beside(square.z, eye.z));
  }
  /// All squares that he may see, nearest first.
  std::vector<std::pair<double, Pos>> around(Vec3 eye) const {
    std::vector<std::pair<double, Pos>> squares;
    const Pos middle = Horizon::square_of(eye);
    // One square more than the division gives, since the player may stand at the very edge of the
    // middle one.
    const int range = int(far_ + kAlongTheWay) / kSide + 1;
    for (int z = -range; z <= range; ++z)
      for (int x = -range; x <= range; ++x)
        if (const Pos at = middle + Pos{x, 0, z} * kSide; away(at, eye) < far_ + kAlongTheWay)
          squares.emplace_back(away(at, eye), at);
    // Sorts by distance and, where that is equal, by position.
    std::sort(squares.begin(), squares.end());
    return squares;
  }

  Horizon& horizon_;
  // What the page holds by now, and in which form.
  std::unordered_map<Pos, Sent, PosHash> sent_;
  double far_ = 0, glance_ = 0, allowance_ = 0;
};

}  // namespace

std::unique_ptr<Subject> see_horizon(Shared& shared) { return std::make_unique<SeeHorizon>(shared); }

}  // namespace web
