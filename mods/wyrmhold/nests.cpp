// Old nests on high ground, and caverns deep below, laid into new land. What a chunk gets follows from its own seed.
#include <cmath>

#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

const NoiseSpec kNoise{.spread = {30, 30, 30}, .seed = -40901, .persistence = 0.67};
constexpr uint64_t kSalt = 0x77797266;  // others draw from the chunk's seed, too
// Chances of 1 in so many for each open floor cell, drawn in strew and build_nest.
constexpr double kPiles = 24, kPillars = 80;

/// Where it is built, as far as it can reach.
class Site {
 public:
  Site(Server& server, Pos chunk_min, Pos chunk_max, Pos middle, Pos low, Pos high, Element element, Random& random)
      : middle(middle), random(random) {
    // The bounds are offsets from the middle, cut off at the chunk's edge. In a chunk from x = 288
    // to 367 with middle 327, a reach of 48 would give 279 to 375 and is cut to 288 to 367.
    for (int axis = 0; axis < 3; ++axis) {
      min[axis] = std::max(chunk_min[axis], middle[axis] + low[axis]);
      max[axis] = std::min(chunk_max[axis], middle[axis] + high[axis]);
    }
    const std::string of = element == Element::fire ? "scorched" : "frozen";
    stone = server.content.id("wyrmhold:stone_" + of);
    soil = server.content.id("wyrmhold:soil_" + of);
    pile = server.content.id("wyrmhold:bone_pile_" + of);
    treasure = server.content.id(element == Element::fire ? "default:goldblock" : "default:steelblock");
    // The first draw for the site. All later draws come from the same sequence, so adding or
    // moving one changes everything laid after it.
    female = random.chance(2);
    // Read last, as it needs the final bounds. Until finish writes it back, building changes this
    // buffer and not the world.
    land.emplace(server.world, min, max);
  }

  // Callers look at the cell below the one they work on, which for the lowest layer is outside the
  // buffer. Other sides are not checked, so a position must otherwise lie within the site.
  ContentId at(Pos pos) const { return pos.y < min.y ? kIgnore : land->ids[land->index(pos)]; }
  void put(Pos pos, ContentId id) {
    const size_t i = land->index(pos);
    land->ids[i] = id;
    // The old node's param2 would otherwise carry over to the new one.
    land->param2[i] = 0;
  }
  /// Stones above or below each other, as far as the site goes.
  void put_column(Pos pos, int from, int to) {
    for (int y = std::max(min.y, pos.y + from); y <= std::min(max.y, pos.y + to); ++y) put({pos.x, y, pos.z}, stone);
  }
  // Only an open cell right above the site's stone gets anything. A female's site has less
  // treasure, 1 in 30 against 1 in 12; cells without it get a bone pile 1 time in 24.
  void strew(Pos pos) {
    if (at(down(pos)) != stone || at(pos) != kAir) return;
    if (random.chance(female ? 30 : 12))
      put(pos, treasure);
    else if (random.chance(kPiles))
      put(pos, pile);
  }
  /// For each node, with its noise and its distance from the middle.
  template <class Work>
  void each(int64_t world_seed, Work&& work) {
    const Pos size = max - min + Pos{1, 1, 1};
    const std::vector<float> noise = Noise(kNoise, world_seed).map3(min, size);
    // The noise is read in step with the loops, x fastest and z slowest, so their order must match
    // the map's layout. Going upwards also means that the cell below is already finished, on which
    // strew and the pillars rely.
    size_t i = 0;
    for (int z = min.z; z <= max.z; ++z)
      for (int y = min.y; y <= max.y; ++y)
        for (int x = min.x; x <= max.x; ++x) work(Pos{x, y, z}, noise[i++], distance(Pos{x, y, z}, middle));
  }

  const Pos middle;
  Pos min, max;
  Random& random;
  ContentId stone, soil, pile, treasure;
  bool female;
  std::optional<VoxelBuffer> land;
};

void build_nest(Site& site, int64_t world_seed) {
  site.each(world_seed, [&](Pos pos, double noise, double away) {
    const int rise = pos.y - site.middle.y;
    const double height = std::abs(rise);
    // Noise widens the nest and height narrows it. With noise 0 at the middle's level, 6.07 is
    // taken off: air reaches to about 10 nodes and stone from there to 21. The wall ends above
    // rise 4, where 4 + 2 * rise overtakes the rim.
    away -= ((noise + 1) * 7.88 - height) * 0.77;
    const double rim = 15 - 0.66 * height;
    if (away < rim && away > 4 + 2 * rise)
      site.put(pos, site.stone);
    else if (away < rim && away < 4 + 2 * rise && site.at(pos) != site.stone)
      site.put(pos, kAir);
    // A broader base under the bowl, tapering half as fast as the rim: 10 below the middle its
    // limit is 11.7 instead of 8.4. It replaces whatever is there, air included.
    if (rise < 0 && away < 15 - 0.33 * height && away > 4 + 1.5 * rise) site.put(pos, site.stone);
    if (away > rim - 2 && away < rim + 4 && site.at(pos) != kAir && site.random.chance(8)) site.put(pos, site.soil);
    site.strew(pos);
    // Checked anew, since strew may just have filled the cell. A pillar's top is stone under air
    // as well, so another pillar can start on it.
    if (site.at(down(pos)) == site.stone && site.at(pos) == kAir && site.random.chance(kPillars))
      site.put_column(pos, -1, int(site.random(4, 6)));
  });
}

void build_cavern(Site& site, int64_t world_seed, double stalactites) {
  site.each(world_seed, [&](Pos pos, double noise, double away) {
    const int rise = pos.y - site.middle.y;
    away -= (noise + 1) * 3.33;
    // The hall is a flattened ball in a shell of stone. With noise 0 it is open to about 36 nodes
    // sideways and 17 up or down, as the wall's limit shrinks from 37 to 31 at rise 10 and ever
    // faster beyond.
    const double wall = 33 + 4 - 0.06 * rise * rise;
    if (away < wall) site.put(pos, away < wall - 4 ? kAir : site.stone);
    // Stone with air below it is the ceiling in the upper half. The column hangs into cells that
    // were visited before, so they aren't carved out again.
    if (rise > 0 && site.at(pos) == site.stone && site.at(down(pos)) == kAir && site.random.chance(stalactites))
      site.put_column(pos, -int(site.random(3, 6)), -1);
    site.strew(pos);
  });
}

/// The lowest cell above the ground in the middle column, if all is air from there to the sky.
std::optional<int> surface(const World& world, Pos min, Pos max, Pos middle) {
  const auto at = [&](int y) { return world.cell({middle.x, y, middle.z}).id; };
  // Starts above the chunk and sinks through air. In a chunk from -32 to 47 it begins at 48 and
  // stops at 2 at the lowest; a column filled to the top, or still open at the limit, gives none.
  int y = max.y + 1;
  while (y > std::max(2, min.y + 6) && at(y - 1) == kAir) --y;
  return y <= max.y && at(y - 1) != kAir && at(y - 1) != kIgnore ? std::optional(y) : std::nullopt;
}

/// How high the land lies on average: the lowest open cells of some columns. None where there is nothing open.
std::optional<double> mean_height(const World& world, Pos min, Pos max) {
  double sum = 0;
  int columns = 0;
  // In a chunk 80 wide this takes 9 by 9 columns. Each is searched from the bottom, so a cave
  // counts with its own low height; a column without an opening is left out of the mean.
  for (int z = min.z + 8; z <= max.z - 7; z += 8)
    for (int x = min.x + 8; x <= max.x - 7; x += 8)
      for (int y = min.y; y <= max.y; ++y)
        if (!velmora::is_walkable(world, Pos{x, y, z})) {
          sum += y;
          ++columns;
          break;
        }
  return columns ? std::optional(sum / columns) : std::nullopt;
}

/// Dragons of old liked it very warm or cold.
constexpr double kIceMaxHeat = 45, kIceMaxHumidity = 75, kFireMinHeat = 60, kFireMaxHumidity = 80;
// The limits themselves are excluded, and heat from 45 to 60 belongs to neither. No biome means no
// element, and then nothing is built.
std::optional<Element> element_at(const Server& server, Pos pos) {
  const std::optional<BiomeAt> biome = server.mapgen.biome_at(pos);
  if (biome && biome->heat < kIceMaxHeat && biome->humidity < kIceMaxHumidity) return Element::ice;
  if (biome && biome->heat > kFireMinHeat && biome->humidity < kFireMaxHumidity) return Element::fire;
  return {};
}

struct Rates {
  double nests, caverns;  // 1 in so many chunks; 0: none
};

// Gives facts for the two dragons alone, from the same limits that element_at uses. A kind of site
// that is switched off isn't mentioned, and with both off there is nothing to tell.
Table tell(const Rates& rates, std::string_view name) {
  const bool ice = name == "wyrmhold:ice_dragon";
  if ((!ice && name != "wyrmhold:fire_dragon") || (rates.nests == 0 && rates.caverns == 0)) return {};
  Table facts{{"spawn.max_humidity", ice ? kIceMaxHumidity : kFireMaxHumidity}};
  facts.set(ice ? "spawn.max_heat" : "spawn.min_heat", ice ? kIceMaxHeat : kFireMinHeat);
  if (rates.nests > 0) facts.set("spawn.nest_chance", rates.nests);
  if (rates.caverns > 0) facts.set("spawn.cavern_chance", rates.caverns);
  return facts;
}

void finish(Server& server, Site& site, Element element, Pos middle) {
  site.land->write();
  site.land->update_liquids();
  // Must follow the write, which would lay the buffer's own cell over the marker.
  server.world.set_node(site.middle, "velmora:spawn_node");
  NodeMeta& meta = server.world.meta(site.middle);
  meta.set("mob", "wyrmhold:" + std::string(word(element)) + "_dragon");
  meta.set("gender", site.female ? "female" : "male");
  // The site is gone by the time this runs, so the middle is copied. With nobody online,
  // min_element returns the end and no page is given; otherwise the nearest player gets it,
  // however far away.
  server.after(0.2, [&server, middle] {
    const std::vector<Player*> players = server.get_connected_players();
    const auto nearest =
        std::ranges::min_element(players, {}, [&](const Player* player) { return distance(player->pos(), middle); });
    if (nearest != players.end()) add_page(**nearest, "dragons");
  });
}

void lay_in(Server& server, const Rates& rates, int64_t world_seed, Pos min, Pos max, uint64_t seed) {
  Random random(seed ^ kSalt);
  // The shift rounds down below zero, too: -112 and -33 give -73, where a division by 2 would give
  // -72.
  const Pos middle{(min.x + max.x) >> 1, (min.y + max.y) >> 1, (min.z + max.z) >> 1};
  // Once a nest is drawn, a failed condition ends the work for this chunk; no cavern is tried
  // instead.
  if (rates.nests > 0 && random.chance(rates.nests)) {
    const std::optional<double> mean = mean_height(server.world, min, max);
    if (!mean || *mean <= 4) return;
    const std::vector<int>& heights = server.mapgen.chunk_heights();
    // The size check keeps the index from wrapping below 0. This height serves to look up the
    // biome; the nest itself stands on the height that surface finds.
    const int y = heights.size() < 2 ? int(*mean) : heights[heights.size() / 2 - 1];
    const auto element = element_at(server, {middle.x, y, middle.z});
    const auto ground = surface(server.world, min, max, middle);
    if (!element || !ground) return;
    // Noise and slope carry it no farther than this; above there is room for a pillar on a pillar.
    Site site(server, min, max, {middle.x, *ground, middle.z}, {-38, -17, -38}, {38, 24, 38}, *element, random);
    build_nest(site, world_seed);
    finish(server, site, *element, middle);
  } else if (rates.caverns > 0 && random.chance(rates.caverns) && max.y < 0) {
    const auto element = element_at(server, middle);
    if (!element) return;
    Site site(server, min, max, middle, {-48, -22, -48}, {48, 22, 48}, *element, random);
    build_cavern(site, world_seed, *element == Element::fire ? 18 : 9);
    finish(server, site, *element, middle);
  }
}

}  // namespace

void register_nests(Server& server) {
  const auto rate = [&](const std::string& kind, bool usual) {
    const double chunks = server.settings.get_number(kind + "_spawn_rate", 128);
    // Zero stands for switched off, so an enabled rate is raised to at least 1: 0.1 is floored to
    // 0 and becomes 1.
    return server.settings.get_bool(kind + "_spawning", usual) ? std::max(1.0, std::floor(chunks)) : 0;
  };
  const Rates rates{rate("nest", true), rate("cavern", false)};
  server.content.about.push_back([rates](std::string_view name) { return tell(rates, name); });
  // Read as unsigned, so that seeds beyond the signed range are accepted; they wrap to negative
  // numbers. A missing seed counts as 0.
  const auto world_seed = int64_t(std::stoull(server.world_setting("seed").value_or("0")));
  if (rates.nests > 0 || rates.caverns > 0)
    server.on_chunk_generated([&server, rates, world_seed](Pos min, Pos max, uint64_t seed) {
      lay_in(server, rates, world_seed, min, max, seed);
    });

  // Where one appears by itself is its nest.
  for (const char* const kind : {"wyrmhold:fire_dragon", "wyrmhold:ice_dragon"})
    velmora::register_on_spawn(server, kind,
                               [](velmora::Mob& self, Vec3 pos) { dynamic_cast<Dragon&>(self).nest_pos = pos; });
}

}  // namespace wyrmhold
