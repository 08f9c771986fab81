/*
 * Keeps the sun's and the lamps' light in loaded blocks right when cells are written or blocks
 * come in. Changes mostly queue spots; settling then darkens cells that lost their support, lights
 * dark ones anew and spreads that light. Sun and lamps go through the same steps with separate
 * queues, each in its own half of param1. Where full sun starts or stops leaving a block through
 * its floor, the block below learns it through its sun bits, or from a record kept until it is
 * loaded. Writes need a settle after the last one, while joining blocks settles by itself.
 */
#include "engine/world/light.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <unordered_map>

#include "engine/world/world.h"

namespace engine {
namespace {

constexpr int kFull = 15;
constexpr int kDown = 3;  // in kFaces
constexpr size_t kKeptRoom = 1 << 14;
constexpr std::string_view kSunChanges = "sun:";

// An index is x + 16 y + 256 z, so 0x3F2 means x 2, y 15, z 3. The block is null where no
// neighbour is loaded, and then cell() must not be called.
struct Spot {
  MapBlock* block = nullptr;
  int index = 0;
  const Cell& cell() const { return block->cells[size_t(index)]; }
};

/// Spots that wait for their turn. Adding one is done so often that it has to be a few instructions.
class Spots {
 public:
  void push_back(Spot at) {
    if (count_ == room_.size()) room_.resize(std::max<size_t>(64, 2 * count_));
    room_[count_++] = at;
  }
  size_t size() const { return count_; }
  // Returns a copy, since settle adds spots while it walks a list, and growing moves the room.
  Spot operator[](size_t i) const { return room_[i]; }
  void clear() {
    count_ = 0;
    if (room_.size() > kKeptRoom) room_ = {};
  }

 private:
  std::vector<Spot> room_;
  size_t count_ = 0;
};

// Steps to the six neighbours, as kFaces: within a block, and over its border.
constexpr int kStep[6] = {1, -1, 16, -16, 256, -256};
constexpr int kOver[6] = {-15, 15, -240, 240, -3840, 3840};
constexpr int kAxis[6] = {0x00F, 0x00F, 0x0F0, 0x0F0, 0xF00, 0xF00};
constexpr int kBorder[6] = {0x00F, 0, 0x0F0, 0, 0xF00, 0};

// Each axis has four bits of the index, so one masked comparison finds a border. From 0x01F
// towards +x those bits are 0xF, so the step leads into the neighbouring block at 0x01F - 15 =
// 0x010.
inline Spot beside(Spot at, int face) {
  if ((at.index & kAxis[face]) != kBorder[face]) return {at.block, at.index + kStep[face]};
  return {at.block->beside[size_t(face)], at.index + kOver[face]};
}

constexpr uint16_t column_bit(int index) { return uint16_t(1 << (index & 15)); }
constexpr size_t column_row(int index) { return size_t(index >> 8); }

/// Whether the cell lies under open sky.
bool sun_enters(Spot at) {
  // The block's own bits answer for its top layer, even when the block above isn't loaded. Lower
  // down, only a cell with full sun passes it on.
  if ((at.index & 0xF0) == 0xF0) return at.block->sun[column_row(at.index)] & column_bit(at.index);
  return sun_part(at.block->cells[size_t(at.index + 16)].param1) == kFull;
}

/// What is to become of columns in a block that isn't loaded.
struct SunChange {
  // A bit in `enters` has a meaning only where `columns` has it too. Both are stored byte for
  // byte, so a changed layout would no longer fit the records already stored.
  std::array<uint16_t, 16> columns{}, enters{};
};

/// The sun's or the lamps' part. Cells are looked at by level, brightest first: those that may have lost what lit
/// them go dark, and then light comes back in from around them.
template <bool kSun, class SunGoesDown>
class Part {
 public:
  Part(const Content& content, SunGoesDown sun_goes_down) : content_(content), sun_goes_down_(sun_goes_down) {}

  void written(Spot at, Cell before) {
    nodes_ = &content_.traits(kAir);
    const NodeTraits &old = nodes_[before.id], &now = nodes_[at.cell().id];
    const bool same = kSun ? old.sunlight_propagates == now.sunlight_propagates : old.light_source == now.light_source;
    if (old.light == now.light && (same || (kSun && !now.light))) return;
    busy_ = true;
    const int had = given(before), level = this->level(before);
    // A cell that still carries light keeps its level until settle has checked what supports it;
    // otherwise it goes dark now. Either way it joins dark_, as it may also gain light, for
    // example when stone gives way to air beside a lamp.
    if (now.light && level > 0) {
      weak_[size_t(level)].push_back(at);
    } else {
      if (level > 0) set(at, 0);
      if (had > source(now)) darken_around(at, had);
    }
    dark_.push_back(at);
  }

  /// Both sides of a border between blocks that met just now.
  void met(Spot a, Spot b) {
    busy_ = true;
    nodes_ = &content_.traits(kAir);
    look_at(a, b);
    look_at(b, a);
  }
  // The caller has changed the block's sun bit already, since the later check reads it. When the
  // sun ceases, only levels 14 and 15 are at stake, as a cell right under the sky has one of
  // these.
  void sun_changed(Spot top, bool enters) {
    busy_ = true;
    if (enters)
      dark_.push_back(top);
    else if (const int now = level(top.cell()); now >= kFull - 1)
      weak_[size_t(now)].push_back(top);
  }

  void settle() {
    if (!busy_) return;
    busy_ = false;
    nodes_ = &content_.traits(kAir);
    // Brightest first, because a cell is held up by a brighter neighbour, by itself or by the sun
    // from above. Two cells whose lamp is gone therefore can't keep each other lit. Darkening adds
    // spots only to the list being walked or to dimmer ones.
    for (size_t level = kFull; level > 0; --level) {
      for (size_t i = 0; i < weak_[level].size(); ++i) {
        const Spot at = weak_[level][i];
        if (this->level(at.cell()) != int(level) || supported(at, int(level))) continue;
        set(at, 0);
        dark_.push_back(at);
        darken_around(at, int(level));
      }
      weak_[level].clear();
    }
    for (size_t i = 0; i < dark_.size(); ++i) relight(dark_[i]);
    dark_.clear();
    for (size_t level = kFull; level > 0; --level) {
      for (size_t i = 0; i < rising_[level].size(); ++i) {
        const Spot at = rising_[level][i];
        const int now = this->level(at.cell());
        // A spot may wait in several lists, and its brightest turn counts. One already at this
        // level still has to pass it on, as lighten_around sets cells before it queues them.
        if (now > int(level)) continue;
        if (now < int(level)) set(at, int(level));
        lighten_around(at, int(level));
      }
      rising_[level].clear();
    }
  }

 private:
  static int level(Cell cell) { return kSun ? sun_part(cell.param1) : lamp_part(cell.param1); }
  static void set(Spot at, int level) {
    // Only one half changes: from 0x5C, sun 15 makes 0x5F and lamp light 3 makes 0x3C.
    uint8_t& both = at.block->cells.own()[at.index].param1;
    both = uint8_t(kSun ? (both & 0xF0) | level : (both & 0x0F) | level << 4);
    at.block->changed.set();
    at.block->rewritten.set();
  }
  // Level 15 is kept for sun that falls straight down, so lamps end at 14.
  static int source(const NodeTraits& node) { return kSun ? 0 : std::min<int>(node.light_source, 14); }
  /// Neighbours get one less: a lamp that carries no light itself still shines.
  int given(Cell cell) const { return kSun || level(cell) > 0 ? level(cell) : source(nodes_[cell.id]); }

  bool supported(Spot at, int level) const {
    const NodeTraits& node = nodes_[at.cell().id];
    if (kSun && sun_enters(at) && (level < kFull || node.sunlight_propagates)) return true;
    if (kSun && level == kFull) return false;
    if (source(node) >= level) return true;
    // A neighbour must give strictly more: level 9 is held by 10 or above, never by another 9.
    for (int face = 0; face < 6; ++face)
      if (const Spot from = beside(at, face); from.block && given(from.cell()) > level) return true;
    return false;
  }

  /// Neighbours that may have had their light from a cell that gave `level`.
  void darken_around(Spot at, int level) {
    for (int face = 0; face < 6; ++face) {
      const Spot to = beside(at, face);
      const bool straight = kSun && face == kDown && level == kFull;
      if (straight && (at.index & 0xF0) == 0) sun_goes_down_(*at.block, at.index, false);
      if (!to.block) continue;
      const int there = this->level(to.cell());
      // Only a cell at exactly one less, or at full sun straight below, can have been lit from
      // here. When a 9 goes out, an 8 beside it is checked, while another 9 must have its light
      // from elsewhere.
      if (there > 0 && (there == level - 1 || (straight && there == kFull))) weak_[size_t(there)].push_back(to);
    }
  }

  void lighten_around(Spot at, int level) {
    for (int face = 0; face < 6; ++face) {
      const Spot to = beside(at, face);
      const bool straight = kSun && face == kDown && level == kFull;
      if (straight && (at.index & 0xF0) == 0) sun_goes_down_(*at.block, at.index, true);
      if (!to.block) continue;
      const Cell there = to.cell();
      if (!straight && this->level(there) >= level - 1) continue;
      const NodeTraits& node = nodes_[there.id];
      // Full sun goes down undiminished through nodes that let it pass. Other nodes below get 14,
      // and so do cells at the side.
      const int reaches = straight && node.sunlight_propagates ? kFull : level - 1;
      if (!node.light || this->level(there) >= reaches) continue;
      set(to, reaches);
      rising_[size_t(reaches)].push_back(to);
    }
  }

  /// What a cell gets from itself, the sky and its neighbours.
  void relight(Spot at) {
    const NodeTraits& node = nodes_[at.cell().id];
    int best = source(node);
    if (!node.light) {
      // Such a lamp keeps level 0 itself, so it lights its neighbours directly instead of being
      // queued.
      if (best > 1) lighten_around(at, best);
      return;
    }
    if (kSun && sun_enters(at)) best = node.sunlight_propagates ? kFull : kFull - 1;
    for (int face = 0; face < 6 && best < kFull - 1; ++face)
      if (const Spot from = beside(at, face); from.block) best = std::max(best, given(from.cell()) - 1);
    if (best > level(at.cell())) rising_[size_t(best)].push_back(at);
  }

  void look_at(Spot at, Spot met) {
    const int now = level(at.cell());
    if (given(met.cell()) - 1 > now && nodes_[at.cell().id].light) dark_.push_back(at);
    if (now == 0 || (kSun && now == kFull)) return;
    // While a neighbour isn't loaded, nothing shows that the light is stale, so it stays.
    for (int face = 0; face < 6; ++face)
      if (!beside(at, face).block) return;  // may have it from there
    if (!supported(at, now)) weak_[size_t(now)].push_back(at);
  }

  const Content& content_;
  const NodeTraits* nodes_ = nullptr;  // by number
  SunGoesDown sun_goes_down_;
  bool busy_ = false;
  std::array<Spots, 16> weak_, rising_;  // by level
  Spots dark_;                           // to be lit anew
};

}  // namespace

struct Light::Impl {
  explicit Impl(World& world) : world(world) {}

  /// The sun has begun or ceased to leave a block through its floor.
  void goes_down(MapBlock& above, int index, bool enters) {
    const size_t row = column_row(index);
    const uint16_t bit = column_bit(index);
    if (MapBlock* const below = above.beside[kDown]) {
      below->sun[row] = uint16_t(enters ? below->sun[row] | bit : below->sun[row] & ~bit);
      below->changed.set();
      return;
    }
    if (above.pos.y * kBlock <= -kWorldEdge) return;
    // An earlier record for the block below has to be known first, or the new one would replace
    // its columns.
    read_changes();
    SunChange& change = changes[above.pos + kFaces[kDown]];
    change.columns[row] |= bit;
    change.enters[row] = uint16_t(enters ? change.enters[row] | bit : change.enters[row] & ~bit);
    changed.push_back(above.pos + kFaces[kDown]);
  }

  void store_changes() {
    if (world.storage)
      for (const Pos pos : changed) {
        const SunChange& change = changes.at(pos);
        world.storage->put(Store::world, key(pos), std::string(reinterpret_cast<const char*>(&change), sizeof change));
      }
    changed.clear();
  }

  void read_changes() {
    if (read || !world.storage) return;
    read = true;
    for (const std::string& key : world.storage->keys(Store::world, kSunChanges)) {
      const std::string text = world.storage->get(Store::world, key).value_or("");
      const auto pos = parse_pos(std::string_view(key).substr(kSunChanges.size()));
      if (!pos || text.size() != sizeof(SunChange)) {
        world.log.error("Light: a damaged record is left out: " + key);
        continue;
      }
      std::memcpy(&changes[round_pos(*pos)], text.data(), sizeof(SunChange));
    }
  }

  /// What happened above a block while it was away.
  void take_changes(MapBlock& block) {
    read_changes();
    const auto found = changes.find(block.pos);
    if (found == changes.end()) return;
    const SunChange change = found->second;
    changes.erase(found);
    if (world.storage) world.storage->remove(Store::world, key(block.pos));
    // The record is gone now, so the block itself has to be saved with its new bits.
    block.changed.set();
    for (int z = 0; z < kBlock; ++z)
      for (int x = 0; x < kBlock; ++x) {
        const int top = x | 0xF0 | z << 8;
        const size_t row = column_row(top);
        const uint16_t bit = column_bit(top);
        if (!(change.columns[row] & bit) || !((change.enters[row] ^ block.sun[row]) & bit)) continue;
        block.sun[row] ^= bit;
        sun.sun_changed({&block, top}, block.sun[row] & bit);
      }
  }

  static std::string key(Pos pos) { return std::string(kSunChanges) + pos_text(pos); }

  /// Lamps that carry no light can shine over a border at which both sides are dark.
  bool shines_from_dark(const MapBlock& block) const {
    return std::any_of(block.holds.begin(), block.holds.end(), [&](ContentId id) {
      const NodeTraits& node = world.content.traits(id);
      return node.light_source > 0 && !node.light;
    });
  }

  void meet(MapBlock& block, MapBlock& other, int face) {
    const bool look_in_the_dark = shines_from_dark(block) || shines_from_dark(other);
    // The two steps run along the axes that lie in the border: 16 and 256 for the x faces, 1 and
    // 256 for y, 1 and 16 for z.
    const int a_step = face < 2 ? 16 : 1, b_step = face < 4 ? 256 : 16;
    for (int b = 0; b < kBlock; ++b)
      for (int a = 0; a < kBlock; ++a) {
        const int index = kBorder[face] + a * a_step + b * b_step;
        const Spot here{&block, index}, there{&other, index + kOver[face]};
        const uint8_t light = here.cell().param1;
        // Equal light can be left alone only at full sun without lamp light, or in the dark when
        // no lamp shines out of it. Other equal pairs, such as 8 and 8, may both be stale.
        if (light == there.cell().param1 && (light == kFull || (light == 0 && !look_in_the_dark))) continue;
        sun.met(here, there);
        lamps.met(here, there);
      }
  }

  struct GoesDown {
    Impl* impl;
    void operator()(MapBlock& above, int index, bool enters) const { impl->goes_down(above, index, enters); }
  };

  World& world;
  Part<true, GoesDown> sun{world.content, {this}};
  Part<false, GoesDown> lamps{world.content, {this}};
  std::unordered_map<Pos, SunChange, PosHash> changes;
  std::vector<Pos> changed;  // since the last settling
  bool read = false;
};

Light::Light(World& world) : impl_(std::make_unique<Impl>(world)) {}
Light::~Light() = default;

void Light::written(MapBlock& block, int index, Cell before) {
  impl_->sun.written({&block, index}, before);
  impl_->lamps.written({&block, index}, before);
}

void Light::settle() {
  impl_->sun.settle();
  impl_->lamps.settle();
  if (!impl_->changed.empty()) impl_->store_changes();
}

void Light::joined(Pos min, Pos max) {
  const auto each_block = [&](auto see) {
    for (int z = min.z; z <= max.z; ++z)
      for (int y = min.y; y <= max.y; ++y)
        for (int x = min.x; x <= max.x; ++x)
          if (MapBlock* const block = impl_->world.find_block({x, y, z})) see(*block);
  };
  // All sun bits are brought up to date before a border is looked at, because the check of what
  // supports a cell reads them.
  each_block([&](MapBlock& block) { impl_->take_changes(block); });
  each_block([&](MapBlock& block) {
    for (int face = 0; face < 6; ++face) {
      MapBlock* const other = block.beside[size_t(face)];
      // Borders inside the range are left out, and a neighbour outside it isn't visited itself, so
      // each remaining border is met once.
      const bool came_together = other && other->pos.x >= min.x && other->pos.x <= max.x && other->pos.y >= min.y &&
                                 other->pos.y <= max.y && other->pos.z >= min.z && other->pos.z <= max.z;
      if (other && !came_together) impl_->meet(block, *other, face);
    }
  });
  settle();
}

}  // namespace engine
