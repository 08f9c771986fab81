/*
 * Sends viewers the surfaces of the blocks around them. Land makes a block's message once and
 * makes it anew when the version, drawn from the block and its neighbours, has changed. A SeeLand
 * remembers which version it last sent of a block, goes through them from the nearest outwards and
 * sends those that differ, at most 12 in a call. Pictures not sent yet go ahead of the land that
 * was made with them.
 */
#include "web/land.h"

#include <algorithm>

#include "web/subject.h"

namespace web {
namespace {

constexpr int kRange = 6;  // blocks
constexpr size_t kMostWaiting = 400'000;

/// Changes with the block and those beside it; 0 while one of them isn't here.
uint64_t version_of(const MapBlock& block) {
  uint64_t sum = block.cells.writes() + 1;
  for (const MapBlock* const beside : block.beside) {
    if (!beside) return 0;
    // The multiplier makes the place count: a write in one neighbour gives another sum than a
    // write in the next.
    sum = sum * 1000003 + beside->cells.writes() + 1;
  }
  return sum;
}

std::string packed(const Mesh& mesh, Pos block) {
  const int32_t head[] = {int32_t(Packet::land),     block.x, block.y, block.z, int32_t(mesh.whole.size()),
                          int32_t(mesh.thin.size()), int32_t(mesh.clear.size())};
  std::string message(reinterpret_cast<const char*>(head), sizeof head);
  for (const std::vector<Quad>* const quads : {&mesh.whole, &mesh.thin, &mesh.clear})
    message.append(reinterpret_cast<const char*>(quads->data()), quads->size() * sizeof(Quad));
  return message;
}

class SeeLand final : public Subject {
 public:
  explicit SeeLand(Shared& shared) : shared_(shared) {}

  void show(const Viewer& viewer, double) override {
    if (viewer.waiting > kMostWaiting) return;
    const Pos middle = block_of(round_pos(viewer.player.ref().pos()));
    int sent = 0;
    for (const Pos& offset : order()) {
      const Pos block = middle + offset;
      const Land::Seen* const seen = shared_.land.see(block);
      if (!seen) continue;
      uint64_t& known = known_[block];
      if (known == seen->version) continue;
      // Noted even if nothing is sent, so that an empty block isn't taken for a new one next time.
      // A block that was known before and is now empty still gets a message, without quads, to
      // replace the former one.
      const bool fresh = std::exchange(known, seen->version) == 0;
      if (!seen->message && fresh) continue;
      show_pictures(viewer);
      viewer.send(seen->message ? *seen->message : packed({}, block), true);
      if (++sent == 12) break;
    }
    // Blocks over 14 away are forgotten, well beyond the 6 that are looked at along an axis, so
    // that walking to and fro doesn't send them anew.
    std::erase_if(known_, [&](const auto& known) { return length(known.first - middle) > kRange * 2 + 2; });
  }

 private:
  /// Nearest first.
  static const std::vector<Pos>& order() {
    static const std::vector<Pos> all = [] {
      std::vector<Pos> all;
      for (int z = -kRange; z <= kRange; ++z)
        for (int y = -kRange; y <= kRange; ++y)
          for (int x = -kRange; x <= kRange; ++x) all.push_back({x, y, z});
      std::stable_sort(all.begin(), all.end(), [](Pos a, Pos b) { return length(a) < length(b); });
      return all;
    }();
    return all;
  }
  void show_pictures(const Viewer& viewer) {
    const size_t count = shared_.pictures.count();
    if (pictures_ == count) return;
    // With 10 sent and 13 there, the head says 10 and 3, and the points of pictures 10 to 12
    // follow.
    const int32_t head[] = {int32_t(Packet::pictures), int32_t(pictures_), int32_t(count - pictures_)};
    std::string message(reinterpret_cast<const char*>(head), sizeof head);
    for (; pictures_ < count; ++pictures_) message += shared_.pictures.points(pictures_);
    viewer.send(std::move(message), true);
  }

  Shared& shared_;
  std::unordered_map<Pos, uint64_t, PosHash> known_;  // as which version
  size_t pictures_ = 0;
};

}  // namespace

const Land::Seen* Land::see(Pos pos) {
  const MapBlock* const block = world_.find_block(pos);
  const uint64_t version = block ? version_of(*block) : 0;
  if (version == 0) return nullptr;
  Seen& seen = seen_[pos];
  if (seen.version == version) return &seen;
  const Mesh mesh = mesh_block(world_, *block, pictures_);
  seen = {version, mesh.empty() ? nullptr : std::make_shared<std::string>(packed(mesh, pos))};
  return &seen;
}

std::unique_ptr<Subject> see_land(Shared& shared) { return std::make_unique<SeeLand>(shared); }

}  // namespace web
