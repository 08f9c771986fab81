/*
 * Builds at most one dungeon in a piece: rooms under the ground, joined in a chain by corridors.
 * Rooms are chosen first, without touching a cell, so giving up leaves the piece as it was.
 * Digging and connecting then only mark cells as open, which lets corridors still see the land as
 * it stood. After that the marked cells become air, the cells around them become walls, and stairs
 * go in last.
 */
#include <algorithm>

#include "engine/base/random.h"
#include "engine/mapgen/land.h"

namespace engine {
namespace {

constexpr double kOneIn = 1000;  // map blocks
constexpr int kDeep = 4;         // rock above a ceiling, at least

/// The inside of a room; its walls lie around it.
struct Room {
  // Both ends belong to the room.
  Pos min, max;
  Pos middle() const { return {(min.x + max.x) / 2, min.y, (min.z + max.z) / 2}; }
  // A margin of 1 takes in the walls, floor and ceiling.
  bool holds(Pos p, int margin = 0) const {
    return p.x >= min.x - margin && p.x <= max.x + margin && p.y >= min.y - margin && p.y <= max.y + margin &&
           p.z >= min.z - margin && p.z <= max.z + margin;
  }
};

class Builder {
 public:
  Builder(Piece& piece, Random& random) : p_(piece), random_(random), inside_(piece.cells.size()) {}

  bool build(int rooms) {
    // Six tries for each room wanted; a crowded or shallow piece ends up with fewer.
    for (int tries = rooms * 6; tries > 0 && int(rooms_.size()) < rooms; --tries)
      if (const auto room = find_room()) rooms_.push_back(*room);
    if (rooms_.empty()) return false;
    // The first room's biome settles the material for the whole dungeon.
    biome_ = p_.biome(rooms_[0].middle());
    if (!biome_ || biome_->dungeon == kIgnore) return false;
    for (const Room& room : rooms_) dig(room);
    for (size_t i = 1; i < rooms_.size(); ++i) connect(rooms_[i - 1], rooms_[i]);
    wall_up();
    // Stairs need a cell that is air by now, so they have to wait for wall_up(). One that has
    // become part of a wall or floor is left alone.
    for (const auto& [at, param2] : stairs_)
      if (p_[at].id == kAir && biome_->dungeon_stair != kIgnore) p_[at] = {biome_->dungeon_stair, 0, param2};
    const char* const kind = biome_->temple ? "temple" : "dungeon";
    if (const auto& kinds = p_.kit.noticed.kinds; std::find(kinds.begin(), kinds.end(), kind) != kinds.end())
      for (const Room& room : rooms_) p_.notices[kind].push_back(room.middle());
    return true;
  }

 private:
  std::optional<Room> find_room() {
    // The lower of two draws makes narrow rooms more common: 2 and 6 give 3 + 2 * 2 = 7. Widths
    // are always odd, so middle() is an exact cell.
    const auto width = [&] { return 3 + 2 * int(std::min(random_(1, 7), random_(1, 7))); };
    const Pos size{width(), int(random_(3, 5)), width()};
    // The 2 leaves a cell for the wall on either side.
    const Pos space = p_.size - size - Pos{2, 2, 2};
    if (space.x < 0 || space.y < 0 || space.z < 0) return {};
    Room room;
    room.min = p_.min + Pos{1, 1, 1} + Pos{int(random_(0, space.x)), 0, int(random_(0, space.z))};
    // All rooms lie about as high as the first.
    room.min.y = rooms_.empty() ? p_.min.y + 1 + int(random_(0, space.y)) : rooms_[0].min.y + int(random_(-4, 4));
    room.max = room.min + size - Pos{1, 1, 1};
    // The first room fits by its choice of height, but the shift of up to 4 can push later ones
    // out.
    if (room.min.y <= p_.min.y || room.max.y >= p_.max.y) return {};
    // The ground must be high enough over the walls too, not just over the inside. With a top cell
    // at y = 10, each column has to reach 14.
    for (int z = room.min.z - 1; z <= room.max.z + 1; ++z)
      for (int x = room.min.x - 1; x <= room.max.x + 1; ++x)
        if (p_.columns.height[p_.columns.at(x, z)] < room.max.y + kDeep) return {};
    // Heights don't count here: rooms never lie above one another. If one ends at x = 10, a
    // neighbour along x begins at 14 or later, which leaves room for both walls and a cell between
    // them.
    for (const Room& other : rooms_)
      if (room.min.x <= other.max.x + 3 && other.min.x <= room.max.x + 3 && room.min.z <= other.max.z + 3 &&
          other.min.z <= room.max.z + 3)
        return {};
    return room;
  }

  // Only marks the cell; it keeps its old node until wall_up().
  void open(Pos at) {
    inside_[p_.index(at)] = 1;
    opened_.push_back(at);
  }
  void dig(const Room& room) {
    for (int z = room.min.z; z <= room.max.z; ++z)
      for (int y = room.min.y; y <= room.max.y; ++y)
        for (int x = room.min.x; x <= room.max.x; ++x) open({x, y, z});
  }

  /// A way along both axes from a corner of one room to a corner of the other.
  static std::vector<Pos> way(Pos from, Pos to, bool z_first) {
    // Goes cell by cell, one axis to its end and then the other, with both ends included. The
    // height stays that of `from`; connect() sets it later.
    std::vector<Pos> way{from};
    for (int Pos::*axis : {z_first ? &Pos::z : &Pos::x, z_first ? &Pos::x : &Pos::z})
      while (way.back().*axis != to.*axis) {
        Pos next = way.back();
        next.*axis += to.*axis > next.*axis ? 1 : -1;
        way.push_back(next);
      }
    return way;
  }
  /// Doors lie in the corners of rooms. Elsewhere something may stand against the wall.
  bool enters_by_corners(const std::vector<Pos>& way) const {
    // A cell may be inside a room, clear of its walls, or in a wall in line with an outermost row
    // of the inside. For a room with z from 10 to 14, a way through the west wall passes at z = 10
    // or 14, not at 12.
    return std::all_of(way.begin(), way.end(), [&](Pos at) {
      return std::all_of(rooms_.begin(), rooms_.end(), [&](const Room& room) {
        at.y = room.min.y;
        return room.holds(at) || !room.holds(at, 1) || at.z == room.min.z || at.z == room.max.z || at.x == room.min.x ||
               at.x == room.max.x;
      });
    });
  }
  std::vector<Pos> find_way(const Room& from, const Room& to) {
    const auto corner = [](const Room& room, uint32_t which) {
      return Pos{which & 1 ? room.max.x : room.min.x, room.min.y, which & 2 ? room.max.z : room.min.z};
    };
    // Five bits name a way: two for the corner of each room and one for the axis that goes first.
    // 22 is 10110 in binary: from min x and max z, to max x and min z, along z first. All 32 are
    // tried from a random start, so a way is found if one of them fits.
    const uint32_t first = random_.next();
    for (uint32_t i = 0; i < 32; ++i) {
      const uint32_t choice = (first + i) % 32;
      const std::vector<Pos> way = this->way(corner(from, choice), corner(to, choice >> 2), choice >> 4);
      if (enters_by_corners(way)) return way;
    }
    return {};
  }

  /// A corridor two high. It climbs between the rooms, a node at a time.
  void connect(const Room& from, const Room& to) {
    std::vector<Pos> way = find_way(from, to);
    if (way.empty()) return;
    const Pos a = way.front(), b = way.back();
    // Held back until the corridor is known to reach the other room's height, so that a failed one
    // leaves no stairs behind.
    std::vector<std::pair<Pos, uint8_t>> stairs;
    int y = a.y;
    for (size_t i = 0; i < way.size(); ++i) {
      way[i].y = y;
      const bool in_a_room = std::any_of(rooms_.begin(), rooms_.end(), [&](const Room& room) {
        return room.holds({way[i].x, room.min.y, way[i].z}, 1);
      });
      // The way stays level within rooms and their walls, so that doors are level with the floor.
      // All climbing has to fit in the cells between.
      if (in_a_room || y == b.y || i + 1 == way.size()) continue;
      const Pos ahead = way[i + 1] - way[i];
      // The next cell still has its starting height, so only x and z tell the direction.
      const Pos along{ahead.x, 0, ahead.z};
      // Going up, the stair takes the present cell and the way rises after it. Going down, the way
      // drops first and the stair takes the next cell, turned round to face back up.
      if (b.y > y) {
        stairs.emplace_back(way[i], uint8_t(dir_facedir(along)));
        ++y;
      } else {
        --y;
        stairs.emplace_back(Pos{way[i + 1].x, y, way[i + 1].z}, uint8_t(dir_facedir(-along)));
      }
    }
    if (y != b.y) return;  // too steep: these two stay apart
    stairs_.insert(stairs_.end(), stairs.begin(), stairs.end());
    for (size_t i = 0; i < way.size(); ++i) {
      // Next to a change of height a third cell is opened, for headroom on the stairs.
      const int ceiling = 1 + (i > 0 && way[i - 1].y != way[i].y) + (i + 1 < way.size() && way[i + 1].y != way[i].y);
      // Cells that aren't walkable, such as the air of a cave, aren't marked, so no walls are
      // built around them.
      for (int up = 0; up <= std::min(ceiling, 2); ++up)
        if (const Pos at = way[i] + Pos{0, up, 0}; at.y < p_.max.y && p_.kit.traits[p_[at].id].walkable) open(at);
    }
  }

  /// Walls, floors and ceilings. A corridor opens into the caves that it meets, but keeps its floor.
  void wall_up() {
    for (const Pos at : opened_) p_[at] = {kAir};
    for (const Pos at : opened_)
      for (int z = -1; z <= 1; ++z)
        for (int y = -1; y <= 1; ++y)
          for (int x = -1; x <= 1; ++x) {
            const Pos wall = at + Pos{x, y, z};
            if (!p_.contains(wall) || inside_[p_.index(wall)]) continue;
            Cell& cell = p_[wall];
            const bool of_a_room =
                std::any_of(rooms_.begin(), rooms_.end(), [&](const Room& room) { return room.holds(wall, 1); });
            // Rooms are closed on all sides even where they cut into a cave. Along corridors only
            // air is spared; any other node next to an opened cell, liquid too, turns into wall.
            if (cell.id == kAir && !of_a_room && !(x == 0 && y == -1 && z == 0)) continue;
            // The choice hangs on the cell's place, not on a draw, so a wall reached from several
            // opened cells gets the same node each time. About 3 in 10 are the other kind.
            const bool alt = biome_->dungeon_alt != kIgnore && cell_chance(p_.seed, wall) < 0.3f;
            cell = {alt ? biome_->dungeon_alt : biome_->dungeon};
          }
  }

  Piece& p_;
  Random& random_;
  const Biome* biome_ = nullptr;
  std::vector<Room> rooms_;
  std::vector<uint8_t> inside_;  // by cell
  std::vector<Pos> opened_;
  std::vector<std::pair<Pos, uint8_t>> stairs_;
};

}  // namespace

void place_dungeons(Piece& piece) {
  Random random(step_seed(piece.seed, 10));
  const double blocks = double(piece.cells.size()) / (kBlock * kBlock * kBlock);
  // A piece of 5 by 5 by 5 blocks has 125 of them and asks for chance(1000 / 125), that is
  // chance(8). The draw comes before the tests of the land, so it is made for every piece.
  if (!random.chance(kOneIn / blocks) || piece.columns.highest < piece.min.y + 8 || !piece.columns.bottom.empty())
    return;
  Builder(piece, random).build(int(random(1, 6)));
}

}  // namespace engine
