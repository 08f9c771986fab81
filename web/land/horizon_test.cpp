// Land from afar: it looks as it is, whether it is loaded, stored or still to be made.
#include "web/land/horizon.h"

#include <cstring>

#include "engine/server/test_world.h"
#include "web/paint/painter.h"

namespace web {
namespace {

using namespace engine;

class HorizonTest : public testing::Test {
 protected:
  /// What a page is sent of a square by somebody who has never seen it.
  std::string see(Pos square) {
    Horizon horizon(world->world, land, painter);
    while (!horizon.see(square)) std::this_thread::sleep_for(std::chrono::milliseconds(1)), horizon.look();
    return *horizon.see(square)->fine;
  }
  /// How high a cell of two by two nodes is, the ground being 1, and how much of that is a tree.
  static int height(const std::string& seen, int x, int z) { return told(seen, 0, x, z); }
  static int tree(const std::string& seen, int x, int z) { return told(seen, 1, x, z); }
  static int told(const std::string& seen, int list, int x, int z) {
    int32_t head[5];
    std::memcpy(head, seen.data(), sizeof head);
    const int cells = head[3], step = Horizon::kSide / cells, cell = (x - head[1]) / step + (z - head[2]) / step * cells;
    return uint8_t(seen[sizeof head + size_t(head[4]) * 12 + size_t(list * cells * cells + cell)]);
  }

  TestWorld world{[](Server& server) {
    server.content.register_node("test:leaves", {.paramtype = ParamType::light});
  }};
  Painter painter;
  Pictures pictures{painter};
  Land land{world->world, pictures};
};

TEST_F(HorizonTest, LandLooksAlikeHoweverFarItIs) {
  const Pos square = Horizon::square_of({500, 0, 500}), far = square + Pos{79, 0, 79};
  const std::string bare = see(square);
  EXPECT_EQ(height(bare, 500, 500), 1);
  EXPECT_FALSE(world->world.is_loaded(square)) << "looking brings nothing into the world";

  world->world.generate_area(Vec3(square), Vec3(far));
  EXPECT_EQ(see(square), bare);
  const auto fill = [&](Pos min, Pos max, std::string_view node) {
    for (int z = min.z; z <= max.z; ++z)
      for (int y = min.y; y <= max.y; ++y)
        for (int x = min.x; x <= max.x; ++x) world->world.set_node({x, y, z}, node);
  };
  fill({490, -4, 490}, {493, -2, 493}, "air"), fill({490, -4, 490}, {490, -4, 493}, "test:chest");
  EXPECT_EQ(see(square), bare) << "a cellar is seen from afar";
  fill({500, 1, 500}, {503, 20, 503}, "test:dirt");
  const std::string tower = see(square);
  EXPECT_EQ(height(tower, 501, 501), 21);
  EXPECT_EQ(height(tower, 505, 501), 1);

  world.wait(40);
  ASSERT_FALSE(world->world.is_loaded(square));
  EXPECT_EQ(see(square), tower);
}

TEST_F(HorizonTest, SnowOnATreeIsNoGround) {
  const Pos square = Horizon::square_of({500, 0, 500});
  world->world.generate_area(Vec3(square), Vec3(square + Pos{79, 0, 79}));
  for (const Pos at : {Pos{500, 9, 500}, Pos{501, 9, 500}, Pos{500, 9, 501}, Pos{501, 9, 501}})
    world->world.set_node(at, "test:leaves"), world->world.set_node(at + Pos{0, 1, 0}, "test:dirt");
  const std::string snowy = see(square);
  EXPECT_EQ(height(snowy, 500, 500), 11);
  EXPECT_GE(tree(snowy, 500, 500), 10);
  EXPECT_EQ(tree(snowy, 510, 500), 0);
}

TEST_F(HorizonTest, WhatIsBuiltIsSeenAfterAWhile) {
  Horizon horizon(world->world, land, painter);
  const Pos square = Horizon::square_of({500, 0, 500});
  // After a moment, or as soon as it is another one than `old`, however busy the machine is.
  const auto number = [&](std::optional<uint32_t> old = {}) {
    uint32_t now = old.value_or(0);
    for (int i = 0; i < (old ? 10'000 : 100) && (!old || now == *old); ++i) {
      land.look(), horizon.look();
      const auto* const seen = horizon.see(square);
      now = seen ? seen->number : 0;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return now;
  };
  const uint32_t before = number(0);
  world->world.generate_area(Vec3(square), Vec3(square));
  number();
  world.wait(61);
  EXPECT_EQ(number(), before) << "it has come, but looks as it did";

  const auto build = [&](int height) {
    world->world.generate_area(Vec3(square), Vec3(square));
    for (const Pos at : {Pos{0, 0, 0}, Pos{1, 0, 0}, Pos{0, 0, 1}})
      world->world.set_node(square + at + Pos{0, height, 0}, "test:stone");
    return number();
  };
  build(1);
  world.wait(61);
  const uint32_t higher = number(before);
  EXPECT_NE(higher, before);
  EXPECT_EQ(build(2), higher) << "whoever builds doesn't keep it busy";
  world.wait(61);
  EXPECT_NE(number(higher), higher);
}

}  // namespace
}  // namespace web
