/*
 * Plays small scenes on a stone floor and reads the result as text, one character for each cell
 * along x. The fixture registers a source and a flowing node for each of three liquids, and two
 * nodes that can be flooded; `run` moves time in tenths of a second and lets the liquids work
 * after each. The scenes cover spreading, falling, renewal and flooding, then waits that must
 * outlast unloading or a second world opened on the same storage.
 */
#include "engine/world/liquids.h"

#include "engine/world/test_map.h"

namespace engine {
namespace {

struct LiquidsTest : TestMap {
  LiquidsTest() {
    liquid("water", {});
    // Looks again after 4 · 0.25 = 1 s and reaches levels 7, 6 and 5. Tar, with range 0, never
    // gets into the queue.
    liquid("syrup", {.liquid_viscosity = 4, .liquid_range = 3, .liquid_renewable = false});
    liquid("tar", {.liquid_range = 0});
    node("grass", {.walkable = false, .buildable_to = true, .floodable = true});
    node("lamp", {.walkable = false, .floodable = true, .on_flood = [this](Pos pos, const Node& old, const Node& now) {
                    floods.push_back(pos_text(pos) + ' ' + std::string(old.name) + " by " + std::string(now.name));
                    return lamps_stay;
                  }});
    start({-16, -16, -16}, {15, 15, 15});
    fill({-12, 0, -12}, {12, 0, 12}, "test:stone");
  }
  void liquid(const std::string& name, ItemDef def) {
    def.walkable = false;
    def.buildable_to = true;
    def.paramtype = ParamType::light;
    def.liquid_alternative_source = "test:" + name;
    def.liquid_alternative_flowing = "test:flowing_" + name;
    def.liquidtype = LiquidType::source;
    // Copied before `def` is moved away below; both forms carry the same two alternative names, so
    // either leads to the other.
    ItemDef flowing = def;
    flowing.liquidtype = LiquidType::flowing;
    flowing.paramtype2 = ParamType2::flowingliquid;
    node(name, std::move(def));
    node("flowing_" + name, std::move(flowing));
  }
  void fill(Pos min, Pos max, std::string_view name) {
    VoxelBuffer buffer(world, min, max);
    for (int z = min.z; z <= max.z; ++z)
      for (int y = min.y; y <= max.y; ++y)
        for (int x = min.x; x <= max.x; ++x) buffer.ids[buffer.index({x, y, z})] = content.id(name);
    buffer.write();
  }
  void run(double seconds) {
    // The 0.01 absorbs rounding in the sum of tenths, so 0.2 s makes two steps and not three.
    for (double t = 0; t < seconds - 0.01; t += 0.1) {
      step(0.1);
      world.run_liquids();
    }
  }
  /// Along +x from a cell: a digit for a level, * for a source, v for falling liquid, else the name's first letter.
  std::string row(Pos from, int length) {
    std::string text;
    for (Pos at = from; at.x < from.x + length; ++at.x) {
      const Node node = world.get_node(at);
      const LiquidType type = world.def(at)->liquidtype;
      const std::string_view name = node.name.substr(node.name.find(':') + 1);
      text += type == LiquidType::source ? '*'
              : type == LiquidType::none ? name[0]
              : node.param2 & 8          ? 'v'
                                         : char('0' + node.param2);
    }
    return text;
  }
  std::vector<std::string> floods;
  bool lamps_stay = true;
};

TEST_F(LiquidsTest, SpreadsOnTheGroundAndDriesUp) {
  world.set_node({0, 1, 0}, "test:water");
  // Shorter than the first wait of 0.25 s, so nothing has moved yet.
  run(0.2);
  EXPECT_EQ(row({0, 1, 0}, 3), "*aa");
  run(5);
  EXPECT_EQ(row({0, 1, 0}, 10), "*76543210a");
  // Levels fall with the steps along x and z together: three away in z leaves 8 - 3 = 5 at x = 0.
  EXPECT_EQ(row({0, 1, 3}, 7), "543210a");
  world.remove_node({0, 1, 0});
  run(10);
  EXPECT_EQ(row({-8, 1, 0}, 17), std::string(17, 'a'));
}

TEST_F(LiquidsTest, FallsFirstAndSpreadsWhereItLands) {
  fill({0, 6, 0}, {2, 6, 0}, "test:stone");
  world.set_node({1, 7, 0}, "test:water");
  run(10);
  // The cells at x = -1 and x = 3 hang over air. They get level 6 but give nothing sideways, and
  // the liquid goes down from there.
  EXPECT_EQ(row({-2, 7, 0}, 7), "a67*76a");  // over the ledge's ends, and no further
  EXPECT_EQ(row({-2, 5, 0}, 7), "avaaava");
  // Falling liquid counts as full where it lands, so the next cell has 7 again.
  EXPECT_EQ(row({3, 1, 0}, 8), "v7654321");
}

TEST_F(LiquidsTest, EachKindHasItsSpeedAndReach) {
  world.set_node({0, 1, 0}, "test:syrup");
  world.set_node({0, 1, 8}, "test:tar");
  // Just short of syrup's first look at 1 s.
  run(0.9);
  EXPECT_EQ(row({0, 1, 0}, 2), "*a");
  run(5);
  EXPECT_EQ(row({0, 1, 0}, 5), "*765a");
  EXPECT_EQ(row({0, 1, 8}, 2), "*a");
}

TEST_F(LiquidsTest, TwoSourcesMakeAThirdIfTheirKindDoes) {
  for (const char* const name : {"test:water", "test:syrup"}) {
    world.set_node({0, 1, 0}, name);
    world.set_node({2, 1, 0}, name);
    run(5);
    // The middle cell has a source on either side and stone below. Water makes it a source; syrup
    // doesn't renew and leaves it flowing at 8 - 1 = 7.
    EXPECT_EQ(row({0, 1, 0}, 3), std::string(name) == "test:water" ? "***" : "*7*");
    // Clears the whole layer above the floor, so that the next kind starts from nothing.
    fill({-12, 1, -12}, {12, 1, 12}, "air");
  }
}

TEST_F(LiquidsTest, FloodsWhatMayBeFlooded) {
  world.set_node({1, 1, 0}, "test:grass");
  world.set_node({-1, 1, 0}, "test:lamp");
  world.set_node({0, 1, 1}, "test:syrup");
  world.set_node({0, 1, 0}, "test:water");
  run(0.6);
  // The lamp's handler answered true and kept it, while the grass at x = 1 gave way. Syrup, being
  // a liquid, isn't entered by water.
  EXPECT_EQ(row({-1, 1, 0}, 3), "l*7");
  EXPECT_EQ(row({0, 1, 1}, 1), "*");
  ASSERT_FALSE(floods.empty());
  EXPECT_EQ(floods[0], "(-1,1,0) test:lamp by test:flowing_water");
  lamps_stay = false;
  // The lamp is asked again only when liquid beside it is looked at, so the source has to be
  // queued once more.
  world.touch_liquids({0, 1, 0});
  run(0.6);
  EXPECT_EQ(row({-1, 1, 0}, 3), "7*7");
}

TEST_F(LiquidsTest, GoesOnWhereItWasWhenItsLandComesBack) {
  const std::vector<Vec3> near{{0, 1, 0}}, far{{5000, 1, 0}};
  step(0.1, near);
  world.set_node({0, 1, 0}, "test:water");
  // With everybody far away the block unloads, and the water's first look must be kept with it.
  for (int i = 0; i < 40; ++i) step(1, far);
  ASSERT_FALSE(world.is_loaded({0, 1, 0}));
  step(0.1, near);
  // The wait starts over on loading, so nothing has spread in the first tenth of a second.
  EXPECT_EQ(row({0, 1, 0}, 2), "*a");
  for (int i = 0; i < 50; ++i) {
    step(0.1, near);
    world.run_liquids();
  }
  EXPECT_EQ(row({0, 1, 0}, 10), "*76543210a");
}

TEST_F(LiquidsTest, WaitsAtTheEdgeOfLoadedLandOverACrash) {
  fill({13, 0, 0}, {15, 0, 0}, "test:stone");
  // At the last loaded cell in x. Its flow to x = 16 can only be parked, and must be saved with
  // the block that holds the water.
  world.set_node({15, 1, 0}, "test:water");
  run(5);
  world.save_blocks();

  // Reads the same storage while the first world still stands, so nothing depends on an orderly
  // unloading.
  World again(content, settings, random, time, log);
  again.storage = storage.get();
  again.load_area({0, 0, 0}, {15, 0, 0});
  const auto wait = [&] { time.advance(1'000'000, 1200), again.run_liquids(); };
  // The saved cell is looked at, finds x = 16 still missing and is parked anew. Only after that
  // block is generated can the second wait let it flow.
  wait();
  again.generate_area({16, 0, 0}, {16, 0, 0});
  wait();
  EXPECT_EQ(again.get_node({16, 1, 0}).name, "test:flowing_water");
}

}  // namespace
}  // namespace engine
