/*
 * Checks land making from the outside, by registering small sets of content, taking finished
 * chunks and counting or comparing their cells. The fixture defines nodes and offers a ready-made
 * country; each test registers what it needs and only then calls `start`, which freezes the
 * content. `take` gathers chunks into a map by lowest corner, and `at` reads single cells from it
 * across chunk borders. A second fixture dresses a hand-made box instead of generating land. Many
 * tests also demand a least number of finds, since a loop that meets nothing would pass.
 */
#include "engine/mapgen/mapgen.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/mapgen/ground.h"
#include "engine/mapgen/terrain.h"
#include "engine/world/test_map.h"

namespace engine {
namespace {

/// A small country: a cold and a warm half, water, lava, trees, ores, dungeons.
struct MapgenTest : TestMap {
  MapgenTest() {
    for (const char* name :
         {"dirt", "grass", "snowy_grass", "sand", "red_stone", "trunk", "ore", "deep_ore", "moss", "brick", "snow"})
      node(name, {});
    node("plant", {.paramtype = ParamType::light, .sunlight_propagates = true, .walkable = false});
    // Each liquid names itself as both its source and its flowing form, so one node does for the
    // whole liquid.
    for (const char* name : {"water", "river_water", "lava"})
      node(name, {.drawtype = DrawType::liquid,
                  .paramtype = ParamType::light,
                  .walkable = false,
                  .liquidtype = LiquidType::source,
                  .liquid_alternative_source = "test:" + std::string(name),
                  .liquid_alternative_flowing = "test:" + std::string(name)});
    content.register_alias("mapgen_stone", "test:stone");
    content.register_alias("mapgen_water_source", "test:water");
    content.register_alias("mapgen_river_water_source", "test:river_water");
  }

  // Ids follow the order of registration. The tree is decoration 0, which is why its notices are
  // found under "0".
  void register_country() {
    const BiomeDef land{.name = "warm",
                        .node_top = "test:grass",
                        .depth_top = 1,
                        .node_filler = "test:dirt",
                        .depth_filler = 2,
                        .node_cave_liquid = "test:water test:lava",
                        .node_dungeon = "test:brick",
                        .y_max = 100,
                        .vertical_blend = 2,
                        .heat_point = 75};
    // Copies the heights and the blend too. Cold land then begins at 3, so below that only the
    // warm biome is left, whatever the climate.
    BiomeDef cold = land;
    cold.name = "cold";
    cold.node_top = "test:snowy_grass";
    cold.node_dust = "test:snow";
    cold.heat_point = 25;
    cold.node_stone = "test:red_stone";
    cold.y_min = 3;
    BiomeDef high = land;
    high.name = "high";
    high.y_min = 101;
    // Without an upper limit this one reaches from 101 to the top of the world.
    high.y_max.reset();
    content.register_biome(land);
    content.register_biome(cold);
    content.register_biome(high);
    content.register_ore({.ore = "test:ore",
                          .wherein = "test:stone",
                          .clust_scarcity = 400,
                          .clust_num_ores = 6,
                          .clust_size = 3,
                          .y_min = -40,
                          .y_max = -10});
    content.register_schematic("tree", tree());
    content.register_decoration({.name = "tree",
                                 .deco_type = DecorationType::schematic,
                                 .place_on = "test:grass test:snowy_grass",
                                 .fill_ratio = 0.01,
                                 .y_min = 2,
                                 .place_center_x = true,
                                 .place_center_z = true,
                                 .schematic = "tree"});
    // Has no name, so `decoration_id` can't find it.
    content.register_decoration({.place_on = "test:grass", .fill_ratio = 0.2, .decoration = "test:plant"});
  }

  /// A trunk of five under a lid of leaves, seven wide.
  static Schematic tree() {
    Schematic s{.size = {7, 6, 7}, .cells = std::vector<SchematicCell>(7 * 6 * 7)};
    for (int z = 0; z < 7; ++z)
      for (int x = 0; x < 7; ++x) s.at({x, 5, z}).node = "test:leaves";
    // The trunk fills rows 1 to 5 and replaces the middle leaf. Row 0 stays empty because it falls
    // on the ground node that the tree stands on.
    for (int y = 1; y < 6; ++y) s.at({3, y, 3}) = {.node = "test:trunk", .force = true};
    return s;
  }

  // Freezes the content, so registering comes before it. The seed 5 is repeated wherever a test
  // builds its own `Ground` to compare with.
  void start(std::string_view generator = "terrain", std::string_view chunksize = "3") {
    content.freeze();
    mapgen.start(generator, 5, chunksize);
  }
  /// Land around a place, taken in one chunk after another.
  std::map<Pos, LandChunk> take(Generator& generator, Pos from, Pos to, int turn = 0) {
    std::set<Pos> places;
    Pos min, max;
    generator.chunk_bounds(from, min, max);
    const int edge = max.x - min.x + 1;
    // Going on to `to` plus an edge less one reaches the last chunk even when `from` lies amid
    // one. With an edge of 48, -60 to 60 is probed at -60, -12, 36 and 84; the chunk at 84 begins
    // between 37 and 84 and is kept only if that isn't beyond 60.
    for (int z = from.z; z <= to.z + edge - 1; z += edge)
      for (int y = from.y; y <= to.y + edge - 1; y += edge)
        for (int x = from.x; x <= to.x + edge - 1; x += edge) {
          generator.chunk_bounds({x, y, z}, min, max);
          if (min.x <= to.x && min.y <= to.y && min.z <= to.z) places.insert(min);
        }
    std::vector<Pos> order(places.begin(), places.end());
    Random shuffle{uint64_t(turn)};
    // Shuffles by swapping from the end. Turn 0 keeps the sorted order and also skips the requests
    // below, so that each chunk is first asked for when it is taken.
    for (size_t i = order.size(); turn > 0 && i > 1; --i) std::swap(order[i - 1], order[shuffle.next() % i]);
    if (turn > 0)
      for (const Pos at : order) generator.request(at);
    // Keyed by lowest corner, as `at` expects.
    std::map<Pos, LandChunk> land;
    for (const Pos at : order) land.emplace(at, generator.take(at));
    return land;
  }
  // Only for land in chunks of 3 blocks, the default of `start`. A place outside what was taken
  // gives `kIgnore`, which isn't air, so tests against air pass there.
  static Cell at(const std::map<Pos, LandChunk>& land, Pos p) {
    const Chunks chunks{3};
    const auto found = land.find(chunks.min(p));
    if (found == land.end()) return {kIgnore};
    // A chunk without cells is open air throughout.
    if (found->second.cells.empty()) return BlockCells::kOpenAir;
    p = p - found->first;
    return found->second.cells[size_t(p.x + chunks.edge() * (p.y + chunks.edge() * p.z))];
  }
  ContentId id(std::string_view name) { return content.id("test:" + std::string(name)); }

  Mapgen mapgen{content, world, log};
};

TEST_F(MapgenTest, LandDoesNotDependOnOrderOrProcessors) {
  register_country();
  start();
  // Both generators share this kit, which asks for notices of dungeons and of decoration 0, so
  // that notices are compared as well.
  const auto kit = make_kit(content, log, 5, {{"dungeon"}, {0}});
  const auto ground = std::make_shared<const Ground>(5);
  const Pos from{-60, -60, -60}, to{60, 60, 60};
  // The generator is a temporary that ends with this line, and the chunks outlast it. The two runs
  // differ in the generator's last argument, 1 against 8, and in the order of asking.
  const auto alone = take(*terrain_generator({3}, kit, ground, 1), from, to);
  const auto crowd = take(*terrain_generator({3}, kit, ground, 8), from, to, 7);
  ASSERT_EQ(alone.size(), crowd.size());
  for (const auto& [min, chunk] : alone) {
    const LandChunk& other = crowd.at(min);
    EXPECT_TRUE(chunk.cells == other.cells && chunk.sun == other.sun && chunk.heights == other.heights &&
                chunk.notices == other.notices && chunk.seed == other.seed)
        << pos_text(min);
  }
}

TEST_F(MapgenTest, WhoLooksSeesLandAsItWillBe) {
  register_country();
  start();
  for (const Pos at : {Pos{0, 0, 0}, Pos{48, 0, 0}, Pos{48, 48, 0}}) {
    // Looking comes between the request and the taking, since the point is what a chunk shows
    // before it is handed over.
    world.generator->request(at);
    const LandChunk seen = world.generator->look(at), made = world.generator->take(at);
    ASSERT_EQ(seen.cells.size(), made.cells.size());
    // Only ids are compared; `param2` is left out.
    EXPECT_TRUE(std::ranges::equal(seen.cells, made.cells, [](Cell a, Cell b) { return a.id == b.id; }))
        << pos_text(at);
  }
}

TEST_F(MapgenTest, TreesOverABorderAreWhole) {
  register_country();
  start();
  // Replaces the world's generator, so the land below must be taken from the new one.
  mapgen.want_notices({}, {*mapgen.decoration_id("tree")});
  const auto land = take(*world.generator, {-100, -40, -100}, {100, 100, 100});
  const Schematic shape = tree();
  int trees = 0, over_a_border = 0;
  for (const auto& [min, chunk] : land)
    if (const auto found = chunk.notices.find("0"); found != chunk.notices.end())
      for (const Pos ground : found->second) {
        ++trees;
        bool beyond = false;
        for (int z = 0; z < 7; ++z)
          for (int y = 0; y < 6; ++y)
            for (int x = 0; x < 7; ++x) {
              if (shape.at({x, y, z}).node.empty()) continue;
              // The notice gives the ground node under the trunk, which is cell (3, 0, 3) of the
              // schematic, hence the 3 taken off x and z.
              const Pos part = ground + Pos{x - 3, y, z - 3};
              const Cell cell = at(land, part);
              // Parts past the edge of the land taken come back as `kIgnore` and pass. Within it,
              // a part that was lost at a border shows up as air.
              EXPECT_NE(cell.id, kAir) << pos_text(part);
              // Only the sides count as a border here, not top and bottom. The flag makes a tree
              // count once however many of its parts lie beyond.
              beyond |= part.x < min.x || part.x > chunk.max.x || part.z < min.z || part.z > chunk.max.z;
            }
        over_a_border += beyond;
      }
  EXPECT_GT(trees, 100);
  EXPECT_GT(over_a_border, 10);
}

TEST_F(MapgenTest, LiquidsLieAtRest) {
  register_country();
  start();
  std::map<std::string_view, int> found;
  // Goes along x in steps of 50 until two places in a row offer no dry ground. One alone might be
  // just a cave's mouth or a pond.
  int shore = 0;
  while (mapgen.spawn_level(shore, 0) || mapgen.spawn_level(shore + 50, 0)) shore += 50;
  // The surface at the origin, the shore, and two depths, so that each of the three liquids turns
  // up somewhere.
  for (const Pos middle : {Pos{0, 0, 0}, Pos{shore, 0, 0}, Pos{0, -64, 0}, Pos{0, -340, 0}}) {
    const auto land = take(*world.generator, middle - Pos{70, 20, 70}, middle + Pos{70, 20, 70});
    for (const auto& [min, chunk] : land)
      for (size_t i = 0; i < chunk.cells.size(); ++i) {
        if (!content.traits(chunk.cells[i].id).liquid) continue;
        const int edge = chunk.max.x - min.x + 1;
        // Undoes the index, in which x runs fastest, then y, then z. With an edge of 48, 2500 is x
        // = 4, y = 52 % 48 = 4 and z = 1.
        const Pos here = min + Pos{int(i) % edge, int(i) / edge % edge, int(i) / edge / edge};
        ++found[content.name(chunk.cells[i].id)];
        // Liquid would run into air beside or below it; only above may there be air. Neighbours
        // outside the land taken give `kIgnore` and pass.
        for (const Pos face : kFaces) ASSERT_TRUE(face.y == 1 || at(land, here + face).id != kAir) << pos_text(here);
      }
  }
  for (const char* name : {"test:water", "test:river_water", "test:lava"}) EXPECT_GT(found[name], 0) << name;
}

TEST_F(MapgenTest, OresKeepToTheirHeightsHostsAndNumbers) {
  const NoiseSpec noise{.offset = 0.5, .scale = 0.2, .spread = {5, 5, 5}, .octaves = 1};
  const NoiseSpec level{.offset = -60, .scale = 3, .spread = {64, 64, 64}, .octaves = 1};
  // The five use heights and hosts that can be told apart afterwards. Moss has sand as its host,
  // so it depends on the stratum being laid, and the last names a host that doesn't exist.
  const OreDef ores[] = {
      {.ore = "test:ore",
       .wherein = "test:stone",
       .clust_scarcity = 500,
       .clust_num_ores = 5,
       .clust_size = 3,
       .y_min = -100,
       .y_max = -81},
      {.ore_type = OreType::blob,
       .ore = "test:dirt",
       .wherein = "test:stone",
       .clust_scarcity = 1000,
       .clust_size = 5,
       .y_min = -90,
       .y_max = -50,
       .noise_params = noise},
      {.ore_type = OreType::stratum,
       .ore = "test:sand",
       .wherein = "test:stone",
       .y_min = -70,
       .y_max = -58,
       .noise_params = level,
       .stratum_thickness = 4},
      {.ore_type = OreType::sheet, .ore = "test:moss", .wherein = "test:sand", .threshold = -2, .column_height_max = 4},
      {.ore = "test:deep_ore", .wherein = "test:nothing"}};
  for (const OreDef& ore : ores) content.register_ore(ore);
  start();
  std::map<ContentId, std::array<int, 3>> found;  // count, lowest, highest
  int at_borders = 0;
  const auto land = take(*world.generator, {0, -150, 0}, {140, -50, 140});
  for (const auto& [min, chunk] : land)
    for (size_t i = 0; i < chunk.cells.size(); ++i) {
      const int edge = chunk.max.x - min.x + 1, y = min.y + int(i) / edge % edge;
      // The first find of a node starts both limits at its own height, so no limit begins at a
      // made-up value.
      auto& [count, low, high] = found.try_emplace(chunk.cells[i].id, std::array{0, y, y}).first->second;
      ++count;
      low = std::min(low, y);
      high = std::max(high, y);
      // Counts ore in the last column of each chunk along x, where clusters would be cut if they
      // ended at the border.
      at_borders += chunk.cells[i].id == id("ore") && int(i) % edge == edge - 1;
    }
  // The land taken is four chunks of 48 wide each way, and the ore has 20 rows, -100 to -81. At
  // one cluster of 5 in 500 nodes that makes 36864 * 20 / 500 * 5, or about 7373 nodes.
  const double area = 192 * 192, scattered = found[id("ore")][0] / (area * 20 / 500 * 5);
  EXPECT_GT(scattered, 0.75) << "less than one cluster in 500 nodes: some meet caves, dirt or one another";
  EXPECT_LT(scattered, 1.02);
  // One column in 48 should hold a 48th of the ore, some 154 nodes of 7373. Clusters cut off at
  // borders would leave clearly fewer.
  EXPECT_NEAR(at_borders * 48.0 / found[id("ore")][0], 1, 0.25) << "clusters cross the borders";
  // The limits must be met exactly: with so many clusters, both the lowest and the highest row are
  // sure to be used.
  EXPECT_EQ(found[id("ore")][1], -100);
  EXPECT_EQ(found[id("ore")][2], -81);
  EXPECT_GE(found[id("dirt")][1], -90);
  EXPECT_LE(found[id("dirt")][2], -50);
  EXPECT_GE(found[id("sand")][1], -65);
  EXPECT_LE(found[id("sand")][2], -56);
  // Moss takes the place of sand, so the two are counted together. Four thick over 36864 columns
  // makes 147456, give or take a fifth.
  EXPECT_NEAR(found[id("sand")][0] + found[id("moss")][0], area * 4, area * 0.8);
  EXPECT_GT(found[id("moss")][0], 0);
  EXPECT_FALSE(found.count(id("deep_ore")));
}

TEST_F(MapgenTest, LandWithoutBiomesKnowsNone) {
  register_country();
  start("v6");
  // The country's biomes are registered, but `v6` land uses its own, so neither this question nor
  // a dressing by name may go by them.
  EXPECT_FALSE(mapgen.biome_at({0, 5, 0}));
  world.generate_area({0, 0, 0}, {15, 15, 15});
  VoxelBuffer buffer(world, {0, 0, 0}, {15, 15, 15});
  EXPECT_FALSE(mapgen.dress(buffer, "high", 1));
}

/// A box of hand-made ground, dressed.
struct DressTest : MapgenTest {
  void dress(std::string_view biome = "warm") {
    // Starts from a generator that leaves nothing but air, so the stone and water set below are
    // the only ground.
    start("singlenode");
    world.generate_area(min, max);
    VoxelBuffer buffer(world, min, max);
    // Ten rows of stone, 5008 to 5017, and on them a single column of water, three high.
    for (int z = min.z; z <= max.z; ++z)
      for (int y = min.y; y <= min.y + 9; ++y)
        for (int x = min.x; x <= max.x; ++x) buffer.ids[buffer.index({x, y, z})] = id("stone");
    for (int y = 10; y < 13; ++y) buffer.ids[buffer.index(min + Pos{5, y, 5})] = id("water");
    ASSERT_TRUE(mapgen.dress(buffer, biome, 1));
    // Dressing changes only the buffer; the world that `node` reads sees it after this.
    buffer.write();
  }
  std::string node(Pos p) { return std::string(world.get_node(min + p).name); }
  // Thousands of nodes above the biomes' upper limit of 100, so the layers appear only if a named
  // biome really holds whatever its heights.
  const Pos min{0, 5008, 0}, max{15, 5039, 15};
};

TEST_F(DressTest, LaysLayersAndDecorationsAtAnyHeight) {
  content.register_biome({.name = "warm",
                          .node_top = "test:grass",
                          .node_filler = "test:dirt",
                          .depth_filler = 2,
                          .node_dust = "test:snow",
                          .y_max = 100});
  // Three rows of layers leave seven of stone, 1792 nodes. One cluster in 20 makes about 90, so
  // the more than 10 nodes asked for below leave ample room.
  content.register_ore({.ore = "test:ore", .wherein = "test:stone", .clust_scarcity = 20});
  const auto everywhere = [&](DecorationDef def) {
    def.fill_ratio = 1;
    def.biomes = "warm";
    def.y_max = 100;
    content.register_decoration(std::move(def));
  };
  // Each of the first three stands on what the one before has laid, so they work only in this
  // order. The offset of -1 puts moss in place of the grass itself, which needs force.
  everywhere({.place_on = "test:grass", .place_offset_y = -1, .force_placement = true, .decoration = "test:moss"});
  // An offset of 2 leaves rows 10 and 11 empty above the moss in row 9, so the glass fills 12 to
  // 14.
  everywhere({.place_on = "test:moss", .place_offset_y = 2, .decoration = "test:glass", .height = 3});
  everywhere({.place_on = "test:glass", .spawn_by = "test:glass", .num_spawn_by = 8, .decoration = "test:torch"});
  everywhere({.place_on = "test:dirt", .decoration = "test:lava"});  // covered everywhere
  dress();
  EXPECT_EQ(node({3, 9, 3}), "test:moss");
  EXPECT_EQ(node({5, 9, 5}), "test:moss") << "the bed of the pond";
  EXPECT_EQ(node({5, 12, 5}), "test:water") << "only air gives way";
  EXPECT_EQ(node({3, 8, 3}), "test:dirt");
  EXPECT_EQ(node({3, 7, 3}), "test:dirt");
  EXPECT_EQ(node({3, 11, 3}), "air");
  for (int y = 12; y < 15; ++y) EXPECT_EQ(node({3, y, 3}), "test:glass");
  EXPECT_EQ(node({3, 15, 3}), "test:torch");
  // At x = 0 only five of the eight neighbours lie inside the box, fewer than the torch asks for.
  EXPECT_NE(node({0, 15, 3}), "test:torch") << "too few around it";
  EXPECT_EQ(world.nodes_in_area(min, max, {"test:lava"}).positions.size(), 0u);
  EXPECT_GT(world.nodes_in_area(min, max, {"test:ore"}).positions.size(), 10u);
}

TEST_F(MapgenTest, BiomesHoldWhereTheyAreSaidTo) {
  register_country();
  start();
  // Looks for the line between cold and warm along x, at height 50, where both may hold. The land
  // around it then has enough of each.
  int border = 0;
  while (mapgen.biome_at({border, 50, 0})->name == mapgen.biome_at({0, 50, 0})->name) border += 10;
  const auto land = take(*world.generator, {border - 60, -40, -60}, {border + 60, 100, 60});
  int cold = 0, warm = 0, blended = 0, caves = 0;
  for (int z = -60; z <= 60; z += 2)
    for (int x = border - 60; x <= border + 60; x += 2) {
      const auto level = mapgen.spawn_level(x, z);
      if (!level) continue;
      // The spawn level is the cell for the feet, so the ground is one below.
      const Pos ground{x, *level - 1, z};
      const auto biome = mapgen.biome_at(ground);
      ASSERT_TRUE(biome);
      // Compares the answer of `biome_at` with the node really laid. Whatever isn't cold has grass
      // on top, the high biome included. A mismatch would mean that the surface was cut away.
      caves += at(land, ground).id != id(biome->name == "cold" ? "snowy_grass" : "grass");
      ++(biome->name == "cold" ? cold : warm);
      // Where one ends, it fades out over the next few nodes.
      EXPECT_EQ(mapgen.biome_at({x, 2, z})->name, "warm");
      // The biomes below end at 100 and blend over 2 more rows, so 103 is the first height that is
      // high for certain.
      EXPECT_EQ(mapgen.biome_at({x, 103, z})->name, "high");
      blended += mapgen.biome_at({x, 101, z})->name != "high";
    }
  EXPECT_GT(cold, 500);
  EXPECT_GT(warm, 500);
  EXPECT_EQ(caves, 0) << "nobody is sent to a cave's mouth";
  // In row 101, the first above the limit, two columns in three still belong to the biome below.
  EXPECT_NEAR(double(blended) / (cold + warm), 2.0 / 3, 0.1);
  EXPECT_EQ(mapgen.biome_name(*mapgen.biome_id("cold")), "cold");
  EXPECT_FALSE(mapgen.biome_id("nowhere"));
}

TEST_F(MapgenTest, DungeonsHaveWholeRoomsInTheRock) {
  register_country();
  start("terrain", "5");
  mapgen.want_notices({"dungeon"});
  int rooms = 0, walls = 0;
  // Forty chunks in a row, 80 wide each, deep enough to lie in the rock.
  for (int x = 0; x < 3200; x += 80) {
    const LandChunk chunk = world.generator->take({x, -100, 0});
    const auto found = chunk.notices.find("dungeon");
    if (found == chunk.notices.end()) continue;
    const auto node = [&](Pos p) {
      p = p - chunk.min;
      return chunk.cells[size_t(p.x + 80 * (p.y + 80 * p.z))].id;
    };
    for (const Pos middle : found->second) {
      ++rooms;
      EXPECT_EQ(node(middle), kAir);
      EXPECT_EQ(node(down(middle)), id("brick"));
      for (const Pos way : {Pos{1, 0, 0}, Pos{-1, 0, 0}, Pos{0, 0, 1}, Pos{0, 0, -1}}) {
        // Walks from the middle until something other than air stops it, at most 10 steps. It
        // counts as a wall if it is brick, two high and 3 to 9 steps away. A walk through a door
        // misses.
        int width = 1;
        while (width < 10 && node(middle + way * width) == kAir) ++width;
        walls += width >= 3 && width <= 9 && node(middle + way * width) == id("brick") &&
                 node(up(middle + way * width)) == id("brick");
      }
    }
  }
  EXPECT_GT(rooms, 5);
  // Each room has up to four walls, and three and a half on average are asked for: with 6 rooms,
  // 21 of 24.
  EXPECT_GE(walls, rooms * 7 / 2) << "doors lie beside the middle";
}

TEST_F(MapgenTest, SmallChunksHaveNoMoreDungeons) {
  register_country();
  start("terrain", "1");
  mapgen.want_notices({"dungeon"});
  size_t rooms = 0;
  // With chunks of one block this is some 20 * 20 * 6 = 2400 of them, so a chance of dungeons per
  // chunk that took no account of size would give hundreds.
  for (const auto& [min, chunk] : take(*world.generator, {0, -320, 0}, {319, -240, 319}))
    for (const auto& [kind, places] : chunk.notices) rooms += places.size();
  EXPECT_LT(rooms, 10u) << "in the room of 20 chunks of the usual size, of which one in eight has some";
}

TEST_F(MapgenTest, IslandsFloatInLayersWithSoilOnTop) {
  register_country();
  start("terrain", "5");
  // Has the same seed as `start`, so its columns foretell where the generator puts the islands.
  const Ground ground(5);
  int islands = 0;
  for (int y : {1040, 2720, 3280, 30640}) {
    const auto layer = Ground::island_layer(y, y + 79);
    ASSERT_TRUE(layer) << y;
    const Columns columns = ground.islands(*layer, -1000, 0, 2000, 10);
    // An index into 10 rows of 2000 columns that begin at x = -1000. Index 4321 is therefore x =
    // 321 - 1000 = -679 and z = 2.
    const auto highest = std::max_element(columns.height.begin(), columns.height.end()) - columns.height.begin();
    // If even the highest column has no ground, there is no island in the strip. The count at the
    // end still demands one in all four layers.
    if (columns.height[size_t(highest)] == Columns::kNone) continue;
    ++islands;
    const Pos top{int(highest % 2000) - 1000, columns.height[size_t(highest)], int(highest / 2000)};
    const LandChunk chunk = world.generator->take(top);
    const Pos p = top - chunk.min;
    const ContentId soil = chunk.cells[size_t(p.x + 80 * (p.y + 80 * p.z))].id;
    EXPECT_TRUE(soil == id("grass") || soil == id("snowy_grass")) << content.name(soil) << pos_text(top);
  }
  EXPECT_EQ(islands, 4);
}

TEST_F(MapgenTest, EveryClimateIsNearAndSoAreSeaAndMountains) {
  for (const uint64_t seed : {1, 2, 3}) {
    // Needs no content and no `start`: height and climate follow from the seed alone.
    const Ground ground(seed);
    std::set<int> climates;
    int lowest = 0, highest = 0;
    for (int z = -2900; z <= 2900; z += 60)
      for (int x = -2900; x <= 2900; x += 60) {
        if (x * x + z * z > 2900 * 2900) continue;
        const Columns c = ground.columns(x, z, 1, 1);
        // Sorts heat and humidity into ten steps each, written as one number from 0 to 99.
        // Dividing by 10.01 keeps a full 100 in the last step. Heat 75 and humidity 30 give 7 and
        // 2, so 72.
        climates.insert(int(c.heat[0] / 10.01f) * 10 + int(c.humidity[0] / 10.01f));
        lowest = std::min(lowest, c.lowest);
        highest = std::max(highest, c.highest);
      }
    EXPECT_EQ(climates.size(), 100u) << "seed " << seed;
    EXPECT_LT(lowest, -30);
    EXPECT_GT(highest, 90);
  }
}

TEST_F(MapgenTest, NonsenseIsSaidOrLeftOut) {
  content.register_biome({.name = "odd", .node_top = "test:gone"});
  content.register_ore({.ore = "test:gone", .wherein = "test:stone"});
  content.register_decoration({.place_on = "test:gone", .fill_ratio = 1, .decoration = "test:plant"});
  content.register_decoration(
      {.place_on = "test:stone", .fill_ratio = 1, .biomes = "gone", .decoration = "test:plant"});
  content.register_decoration({.deco_type = DecorationType::schematic, .place_on = "test:stone", .schematic = "gone"});
  // The content is frozen here before the name is refused. The later starts therefore go straight
  // to `mapgen`.
  EXPECT_THROW(start("lunar"), std::runtime_error);
  for (const char* size : {"0", "11", "2.5", "(5,4,5)", "big", ""})
    EXPECT_THROW(mapgen.start("terrain", 5, size), std::runtime_error) << size;
  // Throws away what has been logged so far, so that only the warnings of the next start are
  // counted.
  log.take();
  mapgen.start("terrain", 5, "5");
  EXPECT_EQ(log.take().size(), 3u);
  const LandChunk chunk = world.generator->take({0, -100, 0});
  // A list of biomes in which no name exists must not be taken for an empty one, which would mean
  // everywhere.
  EXPECT_EQ(std::count_if(chunk.cells.begin(), chunk.cells.end(), [&](Cell c) { return c.id == id("plant"); }), 0);
}

}  // namespace
}  // namespace engine
