// The sky: clouds and light as packages set them for a player, rain and snow out of thick clouds, and what is around
// his eye.
#include <algorithm>
#include <cmath>

#include "engine/base/text.h"
#include "engine/world/light.h"
#include "web/subject.h"
#include "wyrmhold/wyrmhold.h"

namespace web {
namespace {

constexpr double kGlance = 0.1, kWeather = 1;  // seconds
constexpr int kRoofs = 12;                     // cells to each side of the player whose roofs are told
constexpr int kUnderground = -4;               // below it no daylight means a cave, not a room
constexpr double kFrost = 22;                  // it snows where it is colder

class SkyAbove final : public Subject {
 public:
  void show(const Viewer& viewer, double dtime) override {
    if ((glance_ -= dtime) > 0) return;
    glance_ = kGlance;
    const Player& player = viewer.player;
    const Vec3 eyes = player.pos() + Vec3{0, eye_height(player), 0};
    const Pos eye = round_pos(eyes);
    json news;
    const json murk = around(viewer.server, eye, eyes.y - eye.y);
    told_.tell(news, "murk", murk);
    told_.tell(news, "buried", solid(viewer.server, eye));
    told_.tell(news, "caught", caught(*player.ref().record()));
    told_.tell(news, "deep",
               eye.y < kUnderground && sun_part(viewer.server.world.cell(eye).param1) == 0 &&
                   (murk.is_null() || murk.back() == 0));
    if ((next_weather_ -= kGlance) <= 0) {
      next_weather_ = kWeather;
      if (json now = above(viewer, eye); now != weather_) news.update(weather_ = std::move(now));
    }
    if (weather_.value("rain", 0.0) > 0 && eye != roofs_from_)
      news["roofs"] = roofs(viewer.server.world, roofs_from_ = eye);
    if (!news.empty()) viewer.tell({{"sky", news}});
  }

 private:
  /// The colour of the liquid, or whatever else it is, that he looks through, and how much of the day gets down to him.
  /// `high`: where his eyes are in their cell.
  static json around(const Server& server, Pos eye, double high) {
    const Cell cell = server.world.cell(eye);
    if (cell.id == kAir || cell.id == kIgnore) return nullptr;
    const ItemDef& def = server.content.node(cell.id);
    const auto color = parse_color(def.post_effect_color);
    if (!color || (def.is_liquid() && high > surface(server.world, eye, def, cell.param2))) return nullptr;
    return {*color >> 16 & 255, *color >> 8 & 255, *color & 255, *color >> 24, daylight(server.world, eye)};
  }
  /// How high a liquid stands in its cell.
  static double surface(const World& world, Pos at, const ItemDef& def, int level) {
    const ItemDef* const above = world.def(up(at));
    if (above && above->is_liquid()) return 0.5;
    return def.liquidtype == LiquidType::flowing ? -0.5 + 0.9 * ((level & 7) + 1) / 8 : 0.4;
  }
  /// From 1 under the surface to a half at the bottom of the sea; none in a flooded cave.
  static double daylight(const World& world, Pos at) {
    constexpr int kDeepest = 100;
    for (int depth = 0; depth < kDeepest; ++depth, ++at.y)
      if (const ItemDef* const def = world.def(at); !def || !def->is_liquid())
        return rounded(std::max(0.6, 1 - depth / 60.0) * sun_part(world.cell(at).param1) / 15, 10);
    return 0;
  }

  /// What he has before his eyes whose head is in a block or in lava: its texture. Beyond the world there is none.
  static json solid(const Server& server, Pos eye) {
    const ContentId id = server.world.cell(eye).id;
    if (id == kIgnore) return "";
    const ItemDef& def = server.content.node(id);
    const bool is_lava = def.liquidtype != LiquidType::none && def.light_source > 0;
    if (id == kAir || (def.drawtype != DrawType::normal && !is_lava) || def.tiles.empty()) return nullptr;
    return def.tiles[std::min<size_t>(1, def.tiles.size() - 1)].name;
  }

  /// By a dragon's breath: in ice, or with flames on him.
  static json caught(const Object& self) {
    if (const auto ice = self.parent ? wyrmhold::breath_around(*self.parent) : std::nullopt) return word(*ice);
    for (const Object* const child : self.children)
      if (const auto fire = wyrmhold::breath_around(*child)) return word(*fire);
    return nullptr;
  }

  static json above(const Viewer& viewer, Pos eye) {
    const Player& player = viewer.player;
    const double density = player.clouds.get("density").number_or(0.4),
                 thickness = player.clouds.get("thickness").number_or(16);
    const Value& speed = player.clouds.get("speed");
    json told{{"density", rounded(density, 100)},
              {"thickness", thickness},
              {"speed", {rounded(speed["x"].number_or(0), 100), rounded(speed["z"].number_or(-2), 100)}},
              {"shadows", rounded(player.lighting.get("shadow_intensity").number_or(0.33), 100)}};
    // Clouds that close the sky let fall what they hold.
    const double rain = std::clamp((density - 0.6) * 10, 0.0, 1.0) * std::clamp((thickness - 4) / 6, 0.0, 1.0);
    if (rain <= 0.05) return told.update({{"rain", 0}}), told;
    const auto biome = viewer.server.mapgen.biome_at(eye);
    told["rain"] = rounded(rain, 100);
    told["snow"] = biome && biome->heat < kFrost;
    return told;
  }

  /// How high rain gets down around him, row by row from the south-west: a cell that the sun reaches from above is
  /// open.
  static json roofs(const World& world, Pos eye) {
    json heights = json::array();
    for (int z = -kRoofs; z < kRoofs; ++z)
      for (int x = -kRoofs; x < kRoofs; ++x) {
        int y = 12;
        while (y > -12 && sun_part(world.cell(eye + Pos{x, y - 1, z}).param1) == 15) --y;
        heights.push_back(eye.y + y);
      }
    return {{"from", {eye.x - kRoofs, eye.z - kRoofs}}, {"heights", std::move(heights)}};
  }

  double glance_ = 0, next_weather_ = 0;
  Told told_;
  json weather_ = json::object();
  Pos roofs_from_{0, 1 << 20, 0};
};

}  // namespace

std::unique_ptr<Subject> see_sky(Shared&) { return std::make_unique<SkyAbove>(); }

}  // namespace web
