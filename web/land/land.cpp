#include "web/land/land.h"

#include <algorithm>
#include <bit>
#include <chrono>
#include <cmath>
#include <cstring>

#include "web/subject.h"

namespace web {
namespace {

constexpr size_t kMostWaiting = 150'000;   // bytes
constexpr double kBytesASecond = 250'000;  // who walks is sent no more
constexpr double kFirstLook = 8'000'000;   // who comes, or is somewhere else at once, sees all of it soon
constexpr double kShare = 0.008;           // seconds of each fiftieth, to make what all see
constexpr size_t kMostChanges = 100'000;
constexpr size_t kRoundsToForget = 1000;  // until all have been looked at that may have gone

/// Numbers what is alike, in the order in which it first comes.
template <size_t kWords>
class Distinct {
 public:
  using Entry = std::array<uint64_t, kWords>;
  /// For so many at most.
  explicit Distinct(size_t most) : places_(std::bit_ceil(2 * most + 1)) {}
  size_t number(const Entry& entry) {
    uint64_t hash = 0;
    for (const uint64_t word : entry) {
      hash = (hash ^ word) * 0x9E3779B97F4A7C15u;
      hash ^= hash >> 32;
    }
    for (size_t at = hash;; ++at) {
      uint32_t& place = places_[at & (places_.size() - 1)];
      if (!place) {
        entries.push_back(entry);
        place = uint32_t(entries.size());
      }
      uint64_t differs = 0;
      for (size_t i = 0; i < kWords; ++i) differs |= entries[place - 1][i] ^ entry[i];
      if (!differs) return place - 1;
    }
  }
  std::vector<Entry> entries;

 private:
  std::vector<uint32_t> places_;  // in `entries`, from 1
};

/// To which side a quad looks: east, north, up, west, south, down. In this order those that one sees together mostly
/// stand side by side. 6 = none of them.
uint8_t side_of(const Quad& quad) {
  const auto out = [&](int axis) {
    const int a = (axis + 1) % 3, b = (axis + 2) % 3;
    return quad.up[a] * quad.right[b] - quad.up[b] * quad.right[a];
  };
  const int x = out(0), y = out(1), z = out(2);
  if ((x != 0) + (y != 0) + (z != 0) != 1) return 6;
  return x > 0 ? 0 : z > 0 ? 1 : y > 0 ? 2 : x < 0 ? 3 : z < 0 ? 4 : 5;
}

/// Most quads differ only in their cell and their light. So there is one of each kind, in the lowest cell, whose light
/// says how many there are, and its shadow to which side they look; these sides stand in order. Then for each of them
/// how far its cell is from the last one's, and the number of its light.
std::string packed(const Mesh& mesh, Pos block) {
  const auto lists = mesh.lists();
  int32_t head[6 + lists.size()] = {int32_t(Packet::land), block.x, block.y, block.z};
  size_t count = 0;
  for (size_t i = 0; i < lists.size(); ++i) {
    count += lists[i]->size();
    head[6 + i] = int32_t(lists[i]->size());
  }
  struct Kind {
    Quad quad;
    uint32_t cell = 0, count = 0;
    std::string each;
  };
  std::vector<Kind> kinds;
  Distinct<1> lights(count);
  for (const auto* const list : lists) {
    Distinct<4> alike(list->size());
    const size_t first = kinds.size();
    for (Quad quad : *list) {
      uint32_t cell = 0, light = 0;
      for (int axis = 0; axis < 3; ++axis) {
        const int place = std::clamp((quad.at[axis] + 256) / 512, 0, 31);
        quad.at[axis] = int16_t(quad.at[axis] - place * 512);
        cell |= uint32_t(place) << 5 * axis;
      }
      std::memcpy(&light, quad.light, sizeof light);
      const size_t lit = lights.number({light | uint64_t(std::exchange(quad.shadow, 0)) << 32});
      std::ranges::fill(quad.light, 0);
      const size_t number = first + alike.number(std::bit_cast<Distinct<4>::Entry>(quad));
      if (number == kinds.size()) kinds.push_back({.quad = quad});
      Kind& kind = kinds[number];
      ++kind.count;
      for (const size_t value : {size_t(cell - std::exchange(kind.cell, cell)) & 0x7fff, lit}) {
        if (value >= 255) {
          kind.each += '\xff';
          kind.each += char(value >> 8);
        }
        kind.each += char(value);
      }
    }
    for (size_t i = first; i < kinds.size(); ++i) kinds[i].quad.shadow = side_of(kinds[i].quad);
    std::stable_sort(kinds.begin() + ptrdiff_t(first), kinds.end(),
                     [](const Kind& a, const Kind& b) { return a.quad.shadow < b.quad.shadow; });
  }
  head[4] = int32_t(kinds.size());
  head[5] = int32_t(lights.entries.size());
  std::string message(reinterpret_cast<const char*>(head), sizeof head);
  for (Kind& kind : kinds) {
    std::memcpy(kind.quad.light, &kind.count, sizeof kind.count);
    message.append(reinterpret_cast<const char*>(&kind.quad), sizeof kind.quad);
  }
  for (const auto& [light] : lights.entries) message.append(reinterpret_cast<const char*>(&light), 4);
  for (const auto& [light] : lights.entries) message += char(light >> 32);
  for (const Kind& kind : kinds) message += kind.each;
  return message;
}

/// In blocks, along the longest axis.
int away(Pos a, Pos b) { return std::max({std::abs(a.x - b.x), std::abs(a.y - b.y), std::abs(a.z - b.z)}); }

/// What one browser has been shown, and what it waits for.
class SeeLand final : public Subject {
 public:
  explicit SeeLand(Shared& shared) : shared_(shared), land_(shared.land), changes_(land_.changes()) {}

  /// The page says up to how many blocks it wants to see all of the land; farther away the horizon does.
  void take(const Viewer&, const json& said) override {
    most_ = int(std::clamp(number(said, "near", most_), 1.0, 20.0));
  }

  void show(const Viewer& viewer, double dtime) override {
    show_pictures(viewer);  // those that others have asked for
    const Pos middle = block_of(round_pos(viewer.player.ref().pos()));
    const int range = std::clamp(int(viewer.server.settings.get_number("loaded_block_range")), 1, most_);
    const size_t now = land_.changes();
    // he slept: all may look otherwise
    if (changes_ < now && !land_.change(changes_)) {
      range_ = 0;
      changes_ = now;
    }
    if (middle != middle_ || range != range_) move(viewer, middle, range);
    for (; changes_ < now; ++changes_) want(*land_.change(changes_));
    allowance_ = std::min(allowance_ + kBytesASecond * dtime, waits_.empty() ? 2 * kBytesASecond : kFirstLook);
    if (!waits_.empty()) send_some(viewer);
  }

 private:
  struct Known {
    uint32_t number = 0;  // as which it was sent; 0 = never
    bool waits = false;
  };

  /// He is in another block: some come into sight, others leave it.
  void move(const Viewer& viewer, Pos middle, int range) {
    if (!range_ || away(middle, middle_) > 3) allowance_ = kFirstLook;
    for (auto at = blocks_.begin(); at != blocks_.end();) {
      if (away(at->first, middle) <= range + 1) {
        ++at;
        continue;
      }
      if (at->second.number) viewer.send(packed({}, at->first), true);
      at = blocks_.erase(at);
    }
    const bool is_first = !range_;
    const Pos before = middle_;
    const int range_before = range_;
    middle_ = middle;
    range_ = range;
    is_sorted_ = false;
    std::erase_if(waits_, [&](Pos at) { return away(at, middle) > range + 1; });
    for (int z = -range; z <= range; ++z)
      for (int y = -range; y <= range; ++y)
        for (int x = -range; x <= range; ++x)
          if (const Pos at = middle + Pos{x, y, z}; is_first || away(at, before) > range_before) want(at);
  }

  void want(Pos at) {
    if (away(at, middle_) > range_) return;
    Known& known = blocks_[at];
    if (std::exchange(known.waits, true)) return;
    waits_.push_back(at);
    is_sorted_ = false;
  }
  /// The nearest come last; what lies behind him counts as if it were twice as far.
  void sort(const Viewer& viewer) {
    if (is_sorted_ && std::abs(turn_between(sorted_yaw_, viewer.player.look_yaw)) < 0.5) return;
    is_sorted_ = true;
    sorted_yaw_ = viewer.player.look_yaw;
    const Vec3 ahead = yaw_dir(sorted_yaw_), eye = (viewer.player.ref().pos() - Vec3{7.5, 7.5, 7.5}) / 16;
    std::vector<std::pair<double, Pos>> order;
    order.reserve(waits_.size());
    for (const Pos at : waits_) {
      const Vec3 way = Vec3(at) - eye;
      // Caves below the ground can wait, too.
      const double far = length(way) + std::max(0.0, -way.y - 2);
      order.emplace_back(far < 1.8 || dot(way, ahead) > 0.5 * std::hypot(way.x, way.z) ? far : far * 2, at);
    }
    std::sort(order.begin(), order.end(), [](const auto& a, const auto& b) { return a.first > b.first; });
    std::transform(order.begin(), order.end(), waits_.begin(), [](const auto& entry) { return entry.second; });
  }

  void send_some(const Viewer& viewer) {
    sort(viewer);
    using Clock = std::chrono::steady_clock;
    time_left_ = std::min(time_left_, 0.0) + land_.share();
    size_t waiting = viewer.waiting;
    for (auto began = Clock::now(); !waits_.empty() && waiting < kMostWaiting;) {
      const Pos at = waits_.back();
      // What he does himself he sees at once.
      if ((allowance_ < 0 || time_left_ < 0) && away(at, middle_) > 1) return;
      waits_.pop_back();
      Known& known = blocks_[at];
      known.waits = false;
      const Land::Seen* const seen = land_.see(at);
      const auto now = Clock::now();
      time_left_ -= std::chrono::duration<double>(now - std::exchange(began, now)).count();
      if (!seen || known.number == seen->number) continue;  // when its neighbours come it is asked for again
      const bool is_new = std::exchange(known.number, seen->number) == 0;
      if (seen->message || !is_new) {
        show_pictures(viewer);
        std::string message = seen->message ? *seen->message : packed({}, at);
        waiting += message.size();
        allowance_ -= double(message.size());
        viewer.send(std::move(message), true);
      }
    }
  }

  void show_pictures(const Viewer& viewer) {
    const size_t count = shared_.pictures.count();
    if (pictures_ == count) return;
    const int32_t head[] = {int32_t(Packet::pictures), int32_t(pictures_), int32_t(count - pictures_)};
    std::string message(reinterpret_cast<const char*>(head), sizeof head);
    for (; pictures_ < count; ++pictures_) message += shared_.pictures.points(pictures_);
    viewer.send(std::move(message), true);
  }

  Shared& shared_;
  Land& land_;
  size_t changes_ = 0;  // that he has heard of
  Pos middle_;
  int range_ = 0, most_ = 20;
  std::unordered_map<Pos, Known, PosHash> blocks_;
  std::vector<Pos> waits_;
  bool is_sorted_ = false;
  double sorted_yaw_ = 0;
  double allowance_ = 0;  // bytes
  double time_left_ = 0;  // seconds, to make land
  size_t pictures_ = 0;
};

}  // namespace

void Land::look() {
  waited_ = std::exchange(waiting_, 0);
  std::vector<Pos> changed = world_.take_rewritten();
  if (!changed.empty()) {
    for (const Pos way : {Pos{1, 0, 0}, Pos{0, 1, 0}, Pos{0, 0, 1}}) {  // and so may all that touch them
      for (size_t i = 0, count = changed.size(); i < count; ++i) {
        const Pos at = changed[i];
        changed.push_back(at - way);
        changed.push_back(at + way);
      }
      std::sort(changed.begin(), changed.end());
      changed.erase(std::unique(changed.begin(), changed.end()), changed.end());
    }
    for (const Pos at : changed)
      if (const auto known = known_.find(at); known != known_.end()) known->second.is_fresh = false;
    changed_.insert(changed_.end(), changed.begin(), changed.end());
  }
  if (changed_.size() > kMostChanges) {
    const size_t old = changed_.size() - kMostChanges / 2;
    changed_.erase(changed_.begin(), changed_.begin() + ptrdiff_t(old));
    forgotten_ += old;
  }
  forget_some();
}

/// A few each time: to go through all of them would be felt.
void Land::forget_some() {
  std::vector<Pos> gone;
  for (size_t left = known_.bucket_count() / kRoundsToForget + 1; left > 0; --left) {
    tidied_ = (tidied_ + 1) % known_.bucket_count();
    for (auto known = known_.begin(tidied_); known != known_.end(tidied_); ++known)
      if (!world_.find_block(known->first)) gone.push_back(known->first);
  }
  for (const Pos at : gone) known_.erase(at);
}

double Land::share() { return ++waiting_, kShare / std::max(1, waited_); }

const Land::Seen* Land::see(Pos pos) {
  Known& known = known_[pos];
  if (known.is_fresh) return &known;
  const std::optional<Around> blocks = blocks_around(world_, pos);
  if (!blocks) return nullptr;
  known.is_fresh = true;
  const uint64_t cells = mesher_.take(*blocks);
  if (known.number && known.cells == cells) return &known;
  known.cells = cells;
  const Mesh& mesh = mesher_.mesh();
  std::string message = mesh.empty() ? std::string() : packed(mesh, pos);
  if (known.number && message == (known.message ? *known.message : std::string())) return &known;
  known.number = ++last_number_;
  known.message = mesh.empty() ? nullptr : std::make_shared<const std::string>(std::move(message));
  return &known;
}

std::unique_ptr<Subject> see_land(Shared& shared) { return std::make_unique<SeeLand>(shared); }

}  // namespace web
