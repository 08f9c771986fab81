// Land from afar: it looks as it is, whether it is loaded, stored or still to be made.
#include "web/land/horizon.h"

#include <cstring>

#include "engine/server/test_world.h"
#include "web/paint/painter.h"

namespace web {
namespace {

using namespace engine;

/// What a page is sent of a square.
struct Told {
  std::string text;
  bool operator==(const Told&) const = default;

  /// How high a cell of two by two nodes is, the ground being 1, and how much of that is a tree.
  int height(int x, int z) const { return at(0, x, z); }
  // The third list is sent only where there are trees; without them an index into it would read
  // faces or run past the end.
  int tree(int x, int z) const { return has_trees() ? at(2, x, z) : 0; }
  /// What hangs in the air: on which nodes one sees the upper side, and the lower one.
  std::pair<std::set<int>, std::set<int>> hangs() const {
    std::pair<std::set<int>, std::set<int>> seen;
    // Faces begin at the next multiple of four after the lists. Where there are none, this is at
    // or past the end and the loop doesn't run.
    for (size_t at = (list(has_trees() ? 3 : 2) + 3) & ~size_t(3); at < text.size();) {
      const int block = word(at);
      // Steps before it reads, so it ends on the block's last face: a head at 100 with two faces
      // reads 104 and 108, and the 4 added below leads to the next head at 112.
      for (const size_t end = at + 4 * size_t(block >> 16); at < end;) {
        const int face = word(at += 4), way = face >> 20 & 7;
        const int y = word(8) - kSquareBelow + (block >> 8 & 255) * 16 + (face >> 4 & 15);
        // Way 2 looks up and 5 down; sides are passed over.
        if (way % 3 == 2) (way == 2 ? seen.first : seen.second).insert(y);
      }
      at += 4;
    }
    return seen;
  }

 private:
  int word(size_t at) const {
    int32_t word;
    // Copied, as text gives no promise of alignment for an int32_t.
    std::memcpy(&word, &text[at], sizeof word);
    return word;
  }
  int cells() const { return word(16) & 255; }
  bool has_trees() const { return word(16) >> 16; }
  /// Where a list begins: heights, kinds, trees.
  size_t list(int number) const { return size_t(20 + (word(16) >> 8 & 255) * 12 + number * cells() * cells()); }
  int at(int number, int x, int z) const {
    // An even square is told in fewer, larger cells, so the step comes from the packet. A square
    // without cells can't be asked.
    const int step = kSquareSide / cells();
    return uint8_t(text[list(number) + size_t((x - word(4)) / step + (z - word(12)) / step * cells())]);
  }
};

class HorizonTest : public testing::Test {
 protected:
  /// By somebody who has never seen it.
  Told see(Pos square) {
    // A new one each time has nothing remembered, so it must make the square from the world as it
    // is now.
    Horizon horizon(world->world, land, painter);
    // The first call asks for the square, the thread makes it, and look() takes it in; without
    // look() this would never end.
    while (!horizon.see(square)) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      horizon.look();
    }
    return {*horizon.see(square)->forms[0]};
  }
  // Both corners are included.
  void fill(Pos min, Pos max, std::string_view node) {
    for (int z = min.z; z <= max.z; ++z)
      for (int y = min.y; y <= max.y; ++y)
        for (int x = min.x; x <= max.x; ++x) world->world.set_node({x, y, z}, node);
  }

  TestWorld world{[](Server& server) {
    server.content.register_node("test:leaves", {.groups = "leaves=1", .paramtype = ParamType::light});
  }};
  // The order counts: pictures take the painter, and land takes the world and the pictures.
  Painter painter;
  Pictures pictures{painter};
  Land land{world->world, pictures};
};

TEST_F(HorizonTest, LandLooksAlikeHoweverFarItIs) {
  const Pos square = Horizon::square_of({500, 0, 500}), far = square + Pos{79, 0, 79};
  const Told bare = see(square);
  EXPECT_EQ(bare.height(500, 500), 1);
  EXPECT_FALSE(world->world.is_loaded(square)) << "looking brings nothing into the world";

  world->world.generate_area(Vec3(square), Vec3(far));
  EXPECT_EQ(see(square), bare);
  // The nodes at -1 and 0 stay as a roof, so the surface is unbroken and no cliff shows what lies
  // below.
  fill({490, -4, 490}, {493, -2, 493}, "air");
  fill({490, -4, 490}, {490, -4, 493}, "test:chest");
  EXPECT_EQ(see(square), bare) << "a cellar is seen from afar";
  fill({500, 1, 500}, {503, 20, 503}, "test:dirt");
  const Told tower = see(square);
  EXPECT_EQ(tower.height(501, 501), 21);
  EXPECT_EQ(tower.height(505, 501), 1);

  world.wait(40);
  // Were it still loaded, the last comparison wouldn't test what comes out of storage.
  ASSERT_FALSE(world->world.is_loaded(square));
  EXPECT_EQ(see(square), tower);
}

TEST_F(HorizonTest, SnowOnATreeIsNoGround) {
  const Pos square = Horizon::square_of({500, 0, 500});
  world->world.generate_area(Vec3(square), Vec3(square + Pos{79, 0, 79}));
  // These four columns fill one cell of two by two, so it counts as a tree. Its top node is at 10,
  // which makes the height 11.
  for (const Pos at : {Pos{500, 9, 500}, Pos{501, 9, 500}, Pos{500, 9, 501}, Pos{501, 9, 501}}) {
    world->world.set_node(at, "test:leaves");
    world->world.set_node(at + Pos{0, 1, 0}, "test:dirt");
  }
  const Told snowy = see(square);
  EXPECT_EQ(snowy.height(500, 500), 11);
  EXPECT_GE(snowy.tree(500, 500), 10);
  EXPECT_EQ(snowy.tree(510, 500), 0);
  EXPECT_TRUE(snowy.hangs().second.empty()) << "a tree hangs in the air";
}

TEST_F(HorizonTest, WhatHangsInTheAirIsNoTower) {
  const Pos ground = Horizon::square_of({500, 0, 500}), sky = Horizon::square_of({500, 400, 500});
  using Heights = std::set<int>;
  // A house on posts, with a room that nobody sees into, and a hill with a hall.
  world->world.generate_area(Vec3(ground), Vec3(ground + Pos{79, 79, 79}));
  // Walls enclose the room on every side. If it were seen, its floor would add an upper side at 31
  // and its ceiling a lower one at 35.
  fill({500, 30, 500}, {511, 36, 511}, "test:dirt");
  fill({502, 32, 502}, {508, 34, 508}, "air");
  for (const int x : {500, 511}) fill({x, 1, 500}, {x, 29, 500}, "test:stone");
  // The hill stands on the ground, so despite its hall it is told as surface up to 40.
  fill({460, 1, 460}, {475, 40, 475}, "test:dirt");
  fill({462, 5, 462}, {473, 35, 473}, "air");
  const Told house = see(ground);
  EXPECT_EQ(house.height(468, 468), 41);
  EXPECT_EQ(house.height(504, 504), 1);
  // One column of the cell's four holds the post; the middle one by height is still bare ground.
  EXPECT_EQ(house.height(500, 500), 1) << "posts are as thick as they are";
  EXPECT_EQ(house.hangs(), std::pair(Heights{36}, Heights{30}));

  EXPECT_TRUE(see(sky).hangs().first.empty());
  world->world.generate_area(Vec3(500, 400, 500), Vec3(510, 400, 510));
  fill({500, 400, 500}, {510, 400, 510}, "test:dirt");
  // One node thick, so both sides are at the same height.
  EXPECT_EQ(see(sky).hangs(), std::pair(Heights{400}, Heights{400}));
}

TEST_F(HorizonTest, WhatIsBuiltIsSeenAfterAWhile) {
  // Kept through the whole test, unlike in see(), since numbers and waiting times belong to one
  // horizon.
  Horizon horizon(world->world, land, painter);
  const Pos square = Horizon::square_of({500, 0, 500});
  // After a moment, or as soon as it is another one than `old`, however busy the machine is.
  const auto number = [&](std::optional<uint32_t> old = {}) {
    uint32_t now = old.value_or(0);
    // Given an old number it waits for another, up to 10,000 rounds; without one it makes 100
    // rounds and returns what is there.
    for (int i = 0; i < (old ? 10'000 : 100) && (!old || now == *old); ++i) {
      land.look();
      horizon.look();
      const auto* const seen = horizon.see(square);
      now = seen ? seen->number : 0;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return now;
  };
  const uint32_t before = number(0);
  world->world.generate_area(Vec3(square), Vec3(square));
  number();
  // Changed land is made anew only when more than 60 seconds have passed since it was last begun.
  world.wait(61);
  // look() keeps the number when all forms are equal to those before.
  EXPECT_EQ(number(), before) << "it has come, but looks as it did";

  const auto build = [&](int height) {
    world->world.generate_area(Vec3(square), Vec3(square));
    // Three of the four columns in the square's first cell, enough to raise the middle height.
    for (const Pos at : {Pos{0, 0, 0}, Pos{1, 0, 0}, Pos{0, 0, 1}})
      world->world.set_node(square + at + Pos{0, height, 0}, "test:stone");
    return number();
  };
  build(1);
  world.wait(61);
  const uint32_t higher = number(before);
  EXPECT_NE(higher, before);
  // The last making has only just begun, so the second layer must wait its turn.
  EXPECT_EQ(build(2), higher) << "whoever builds doesn't keep it busy";
  world.wait(61);
  EXPECT_NE(number(higher), higher);
}

}  // namespace
}  // namespace web
