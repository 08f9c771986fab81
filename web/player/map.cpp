// The land from above, for the map: what is loaded around the player, a square of 16 by 16 at a time.
#include <algorithm>
#include <cmath>

#include "web/paint/pictures.h"
#include "web/subject.h"

namespace web {
namespace {

// Seven blocks to each side make 15 by 15 = 225 columns. At three in a glance, a full map takes 75
// glances, about 7.5 seconds.
constexpr int kRange = 7, kAtOnce = 3;  // blocks
constexpr int kForget = 11;             // so far from the player; the page keeps a little more
constexpr double kGlance = 0.1, kAgain = 3;
constexpr size_t kMostWaiting = 100'000;

struct Colour {
  int r = 0, g = 0, b = 0;
};

/// The mean colour of what is seen of a picture.
Colour colour_of(const std::string& points) {
  // Starting n at 1 gives black for a picture with nothing visible, where 0 would divide by zero.
  // It hardly moves the mean: 256 points of 200 give 51200 / 257 = 199.
  long r = 0, g = 0, b = 0, n = 1;
  for (size_t i = 0; i + 3 < points.size(); i += 4) {
    // The bytes go through uint8_t because char may be signed, which would make bright parts
    // negative.
    const auto at = [&](size_t k) { return long(uint8_t(points[i + k])); };
    if (at(3) > 100) {
      r += at(0);
      g += at(1);
      b += at(2);
      ++n;
    }
  }
  return {int(r / n), int(g / n), int(b / n)};
}

// While the map is open, sends columns of land as small pictures, nearest first, and the people on
// it as text. known_ remembers which state of a column the page has, so that only changed ones are
// painted again.
class Map final : public Subject {
 public:
  explicit Map(Shared& shared) : world_(shared.server.world), pictures_(shared.pictures) {}

  void take(const Viewer&, const json& said) override { open_ = flag(said, "map", open_); }
  void show(const Viewer& viewer, double dtime) override {
    if (!open_ || (glance_ -= dtime) > 0) return;
    glance_ = kGlance;
    // A flag that isn't set counts as shown; only an explicit false hides the map.
    if (const auto shown = viewer.player.hud_flags.find("minimap");
        shown != viewer.player.hud_flags.end() && !shown->second)
      return;
    show_people(viewer);
    // People are still told when much waits to be sent; only the larger pictures hold back.
    if (viewer.waiting > kMostWaiting) return;
    const Pos middle = block_of(round_pos(viewer.player.ref().pos()));
    const double now = viewer.server.game_time();
    const int range = int(viewer.server.settings.get_number("loaded_block_range"));  // what lies beyond others see
    int sent = 0;
    for (const Pos& way : nearest_first()) {
      if (std::max(std::abs(way.x), std::abs(way.z)) > range) continue;
      const Pos column{middle.x + way.x, 0, middle.z + way.z};
      Known& known = known_[column];
      if (known.next > now) continue;
      // Set even if nothing is sent, so an unchanged or unloaded column is looked at again only
      // after kAgain seconds of game time.
      known.next = now + kAgain;
      // Version 0 stops before the exchange. A column that was unloaded and comes back unchanged
      // is therefore not sent twice.
      if (const uint32_t version = version_of(column, middle.y);
          version != 0 && std::exchange(known.version, version) != version) {
        viewer.send(painted(column, middle.y), true);
        // Columns not reached keep their time and have their turn at the next glance.
        if (++sent == kAtOnce) break;
      }
    }
    // The farthest column in range, 7 by 7, is 9.9 blocks away, so none is forgotten while still
    // in use. One that was forgotten is sent anew when he comes back.
    std::erase_if(known_, [&](const auto& entry) {
      return length(Vec3(entry.first - Pos{middle.x, 0, middle.z})) > kForget;
    });
  }

 private:
  struct Known {
    uint32_t version = 0;
    double next = 0;  // game time
  };
  static const std::vector<Pos>& nearest_first() {
    static const std::vector<Pos> all = [] {
      std::vector<Pos> ways;
      for (int x = -kRange; x <= kRange; ++x)
        for (int z = -kRange; z <= kRange; ++z) ways.push_back({x, 0, z});
      std::ranges::stable_sort(ways, {}, [](Pos p) { return p.x * p.x + p.z * p.z; });
      return ways;
    }();
    return all;
  }
  /// 0 where nothing is loaded.
  uint32_t version_of(Pos column, int middle) const {
    // Each loaded block adds its writes plus 1, so one never written to still counts. Writes of 0
    // and then 2 give 1 * 31 + 3 = 34.
    uint32_t sum = 0;
    for (int y = middle - kRange; y <= middle + kRange; ++y)
      if (const MapBlock* const block = world_.find_block({column.x, y, column.z}))
        sum = sum * 31 + block->cells.writes() + 1;
    return sum;
  }

  struct Top {
    const ItemDef* node = nullptr;
    int y = 0, depth = 0;  // of water
  };
  // Goes down from above to the first node that is walkable or liquid. Under a liquid it goes on
  // to count the depth: water at 0, -1 and -2 over sand gives the water, y 0 and depth 3. It stops
  // counting at 8.
  Top top(int x, int z, int middle) const {
    Top top;
    for (int by = middle + kRange; by >= middle - kRange; --by) {
      const MapBlock* const block = world_.find_block(block_of({x, by * 16, z}));
      // Blocks that aren't loaded or hold only air are passed over without looking at their cells.
      if (!block || std::ranges::all_of(block->holds, [](ContentId id) { return id == kAir; })) continue;
      for (int y = by * 16 + 15; y >= by * 16; --y) {
        const bool is_air = block->cells[size_t(cell_index({x, y, z}))].id == kAir;
        const ItemDef* const def = is_air ? nullptr : world_.def({x, y, z});
        // Plants and the like don't hide the ground below them, but under water they end the count
        // of depth.
        if (!def || !(def->walkable || def->is_liquid())) {
          if (top.node) return top;
          continue;
        }
        if (!top.node) top = {def, y, 0};
        if (!def->is_liquid() || ++top.depth == 8) return top;
      }
    }
    return top;
  }
  Colour colour(const ItemDef& node) {
    // The entry is made first, as black, and stays so if the node has no tiles. The picture is
    // read only once for each definition.
    const auto [at, fresh] = colours_.try_emplace(&node);
    if (fresh) {
      const auto& tiles = node.tiles.empty() ? node.special_tiles : node.tiles;
      if (!tiles.empty()) at->second = colour_of(pictures_.points(pictures_.number(tiles[0].name)));
    }
    return at->second;
  }
  /// Lit from the north-west, as maps are.
  std::string painted(Pos column, int middle) {
    // 12 bytes of head in the machine's own byte order, then 16 by 16 cells of four bytes, 1036 in
    // all. Rows run from north to south, cells from west to east.
    const int32_t head[] = {int32_t(Packet::map), column.x, column.z};
    std::string message(reinterpret_cast<const char*>(head), sizeof head);
    // The height of the cell just north of each one, replaced row by row as the painting goes
    // south.
    std::array<int, 17> north{};
    for (int row = 0; row <= 16; ++row) {  // the first one lies beyond, and only throws its shadow
      const int z = column.z * 16 + 16 - row;
      for (int i = 0; i < 16; ++i) {
        const Top here = top(column.x * 16 + i, z, middle);
        const int behind = std::exchange(north[size_t(i)], here.y);
        if (row == 0) continue;
        if (!here.node) {
          message.append(4, '\0');
          continue;
        }
        const Colour c = colour(*here.node);
        // Land gets lighter where it rises from the north and darker where it falls: two up gives
        // 1.18, five down is held at -3 and gives 0.73. Water only darkens with depth, down to 0.6
        // at 8.
        const double light =
            here.node->is_liquid() ? 1 - 0.05 * here.depth : 1 + 0.09 * std::clamp(here.y - behind, -3, 2);
        for (const int part : {c.r, c.g, c.b}) message += char(std::clamp(int(part * light), 0, 255));
        message += char(255);
      }
    }
    return message;
  }

  /// Other players, and with a radar all that lives.
  void show_people(const Viewer& viewer) {
    const Vec3 here = viewer.player.ref().pos();
    const auto radar = viewer.player.hud_flags.find("radar");
    json people = json::array();
    for (const ObjectRef& object : viewer.server.objects.objects_near(here, kRange * 16)) {
      // Players are shown unless they opt out, others only if they opt in. Whoever fails this can
      // still be seen by radar if he lives and isn't attached to anything; the player himself
      // fails both.
      if (object == viewer.player.ref() || !object.properties().show_on_minimap.value_or(object.is_player())) {
        const bool seen = radar != viewer.player.hud_flags.end() && radar->second && object != viewer.player.ref() &&
                          object.hp() > 0 && !object.parent();
        if (!seen) continue;
      }
      const Vec3 pos = object.pos();
      people.push_back({std::lround(pos.x), std::lround(pos.z), object.player_name()});
    }
    // Positions are whole nodes, so small steps cause no message. As people_ starts as null, even
    // an empty first list is told.
    if (people != people_) viewer.tell({{"people", people_ = std::move(people)}});
  }

  const World& world_;
  Pictures& pictures_;
  bool open_ = false;
  double glance_ = 0;
  std::unordered_map<Pos, Known, PosHash> known_;
  // The key is the address of a definition, so definitions have to stay in place as long as this
  // lives.
  std::unordered_map<const ItemDef*, Colour> colours_;
  json people_;
};

}  // namespace

std::unique_ptr<Subject> see_map(Shared& shared) { return std::make_unique<Map>(shared); }

}  // namespace web
