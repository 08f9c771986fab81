/*
 * Builds small worlds node by node, has the mesher turn a block of them into quads, and checks
 * which sides come out and with what picture, corners, light and shadow. Each test gets a fresh
 * fixture: nodes are defined first, `start` then opens the map, and `see` meshes a block after the
 * world was changed. The next `see` overwrites what the last one answered, so lists and pointers
 * into them have to be used up before it. The last two tests go on to `Land`: one reads its
 * message back into quads, the other follows its numbers and its list of changed blocks.
 */
#include "web/land/mesh.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <map>
#include <set>

#include "engine/world/test_map.h"
#include "web/land/land.h"

using namespace engine;
using namespace web;

namespace {

class MeshTest : public TestMap {
 protected:
  MeshTest() {
    const ParamType light = ParamType::light;
    node("stone", {.tiles = {"stone"}});
    // Six different pictures, so that a side that lands in the wrong place shows up as a wrong
    // number.
    node("log", {.tiles = {"top", "bottom", "east", "west", "north", "south"}, .paramtype2 = ParamType2::facedir});
    node("water", {.drawtype = DrawType::liquid,
                   .tiles = {"water"},
                   .use_texture_alpha = "blend",
                   .paramtype = light,
                   .liquidtype = LiquidType::source,
                   .liquid_alternative_source = "test:water",
                   .liquid_alternative_flowing = "test:stream"});
    node("stream", {.drawtype = DrawType::flowingliquid,
                    .special_tiles = {"water"},
                    .use_texture_alpha = "blend",
                    .paramtype = light,
                    .paramtype2 = ParamType2::flowingliquid,
                    .liquidtype = LiquidType::flowing,
                    .liquid_alternative_source = "test:water",
                    .liquid_alternative_flowing = "test:stream"});
    node("slab", {.drawtype = DrawType::nodebox,
                  .tiles = {"slab"},
                  .paramtype = light,
                  .node_box = fixed_box({-0.5, -0.5, -0.5, 0.5, 0, 0.5})});
    node("door", {.drawtype = DrawType::mesh,
                  .tiles = {"door"},
                  .mesh = "door_a.b3d",
                  .paramtype = light,
                  .selection_box = fixed_box({-0.5, -0.5, -0.5, 0.5, 1.5, -0.375})});
    node("rail", {.groups = "connect_to_raillike=1",
                  .drawtype = DrawType::raillike,
                  .tiles = {"straight", "curve", "junction", "crossing"},
                  .paramtype = light});
    node("lamp", {.tiles = {"lamp"}, .paramtype = light, .light_source = 14});
    node("fern", {.drawtype = DrawType::plantlike, .tiles = {"fern"}, .waving = 1, .paramtype = light});
  }
  // Five blocks a side, −2 to 2. A block is meshed only with all 26 neighbours there, so blocks −1
  // to 1 can be looked at, and `see` may unwrap `blocks_around` unasked.
  void start() { TestMap::start({-32, -32, -32}, {47, 47, 47}); }
  const Mesh& see(Pos block = {}) {
    mesher.take(*blocks_around(world, block));
    return mesher.mesh();
  }
  /// Where its front looks.
  static Vec3 out(const Quad& q) {
    const Vec3 right{double(q.right[0]), double(q.right[1]), double(q.right[2])};
    const Vec3 up{double(q.up[0]), double(q.up[1]), double(q.up[2])};
    // Up × right and not the reverse, as the world is left-handed: right (1, 0, 0) and up (0, 1,
    // 0) give (0, 0, −1), a side that looks south.
    return normalize(cross(up, right));
  }
  // The first quad that looks that way within some eight degrees, or null. It points into the
  // mesh, so it lasts until the next `see`.
  const Quad* facing(const std::vector<Quad>& quads, Vec3 dir) {
    const auto at = std::find_if(quads.begin(), quads.end(), [&](const Quad& q) { return dot(out(q), dir) > 0.99; });
    return at == quads.end() ? nullptr : &*at;
  }

  // The order counts: `pictures` is built from `painter`, and `mesher` from `pictures` and the
  // world of the base class.
  Painter painter;
  Pictures pictures{painter};
  Mesher mesher{world, pictures};
};

// x = 0 is the block's western edge, so the second stone lies in the rim that the mesher takes
// from the neighbour. Each of the two loses the one side where they touch.
TEST_F(MeshTest, OnlyWhatAirTouchesIsSeenAcrossBlocksToo) {
  start();
  world.set_node({0, 5, 5}, "test:stone");
  EXPECT_EQ(see().whole.size(), 6u);
  world.set_node({-1, 5, 5}, "test:stone");  // in the next block
  EXPECT_EQ(see().whole.size(), 5u);
  EXPECT_EQ(see({-1, 0, 0}).whole.size(), 5u);
  EXPECT_TRUE(see({1, 0, 0}).empty());
}

TEST_F(MeshTest, PicturesTurnWithTheNode) {
  start();
  for (int turn = 0; turn < 24; ++turn) {
    world.set_node({5, 5, 5}, "test:log", uint8_t(turn));
    const Mesh& mesh = see();
    ASSERT_EQ(mesh.whole.size(), 6u);
    // Three sides at right angles to each other are enough to pin down how the whole node is
    // turned.
    for (const auto& [tile, side] : {std::pair("top", Pos{0, 1, 0}), {"east", {1, 0, 0}}, {"south", {0, 0, -1}}}) {
      const Quad* const quad = facing(mesh.whole, turn_facedir(side, turn));
      ASSERT_TRUE(quad);
      EXPECT_EQ(quad->picture, pictures.number(tile)) << tile << " turned by " << turn;
    }
    const Quad* const side = facing(mesh.whole, turn_facedir(Pos{1, 0, 0}, turn));
    const Pos up = turn_facedir(Pos{0, 512, 0}, turn);
    EXPECT_EQ((Pos{side->up[0], side->up[1], side->up[2]}), up) << "its picture stands on its feet, turned by " << turn;
  }
}

/// Sides that touch are never seen, and would show through as dark lines.
TEST_F(MeshTest, SlabsInARowAreOneAndHideWhatTheyLieOn) {
  start();
  for (int x = 3; x < 6; ++x) {
    world.set_node({x, 4, 5}, "test:stone");
    world.set_node({x, 5, 5}, "test:slab");
  }
  const std::vector<Quad>& quads = see().whole;
  // Two each way: one end of the row of stones and one end of the row of slabs. All sides between
  // neighbours are left out.
  for (const Vec3 side : {Vec3{1, 0, 0}, {-1, 0, 0}})
    EXPECT_EQ(std::ranges::count_if(quads, [&](const Quad& q) { return dot(out(q), side) > 0.99; }), 2) << side.x;
  // Six nodes have tops, but the slabs lie flat on the stones, so the three tops below them are
  // left out.
  EXPECT_EQ(std::ranges::count_if(quads, [](const Quad& q) { return out(q).y > 0.99; }), 3) << "of the slabs alone";
}

TEST_F(MeshTest, ADoorHasItsHandleAtOneEdge) {
  start();
  world.set_node({5, 5, 5}, "test:door");
  const std::vector<Quad>& quads = see().whole;
  EXPECT_EQ(facing(quads, {0, 0, -1})->picture, pictures.number("door"));
  // Mirrored on the back, so that the handle is at the same edge of the door from both sides.
  EXPECT_EQ(facing(quads, {0, 0, 1})->picture, pictures.number("door^[transformFX"));
}

TEST_F(MeshTest, CornersBesideStonesAreShaded) {
  start();
  for (int x = 0; x < 9; ++x)
    for (int z = 0; z < 9; ++z) world.set_node({x, 3, z}, "test:stone");
  world.set_node({5, 4, 4}, "test:stone");
  for (const Quad& quad : see().whole) {
    // Keeps the tops of the floor: y = 3 has its upper side at 3.5 nodes, which is 1792. The top
    // of the raised stone is at 2304 and drops out.
    if (out(quad).y < 0.99 || quad.at[1] != 3 * 512 + 256) continue;
    const int x = (quad.at[0] + 256) / 512, z = (quad.at[2] + 256) / 512;
    const bool is_beside = x == 4 && z == 4;
    if (is_beside || x < 4) {
      // The stone is east of cell 4, 4, so the corners + right and + both touch it, numbers 1 and
      // 3. With two bits a corner, depth one there is 4 + 64 = 68. Cells further west touch it
      // nowhere. The rest of the floor is only checked for its sun.
      EXPECT_EQ(quad.shadow, is_beside ? 1 << 2 | 1 << 6 : 0) << x << ' ' << z;
    }
    EXPECT_EQ(quad.light[0] & 15, 15) << "in full sun";
  }
}

TEST_F(MeshTest, LiquidsSlopeWithoutGaps) {
  start();
  const Cell ground{content.id("test:stone")}, source{content.id("test:water"), 15};
  std::vector<Cell> floor(100, ground);
  world.write_cells({2, 2, 2}, {11, 2, 11}, floor.data());
  world.write_cells({3, 3, 5}, {3, 3, 5}, &source);
  for (int x = 4; x < 8; ++x) {
    // The levels fall 6, 5, 4, 3 away from the source, at x = 4 to 7.
    const Cell stream{content.id("test:stream"), 15, uint8_t(7 - (x - 3))};
    world.write_cells({x, 3, 5}, {x, 3, 5}, &stream);
  }
  std::map<std::pair<int, int>, int> heights;  // of the surface's corners
  for (const Quad& q : see().clear) {
    if (out(q).y < 0.5) continue;
    for (int corner = 0; corner < 4; ++corner) {
      const auto sum = [&](int axis) {
        return q.at[axis] + (corner & 1 ? q.right[axis] : 0) + (corner & 2 ? q.up[axis] : 0);
      };
      // Three corners follow from `at` and the edges. The fourth would lie in their plane, and a
      // bent quad says in `tint` how far it is off it.
      const int y = sum(1) + (corner == 3 && q.look & kBent ? q.tint - 32768 : 0);
      // The first quad to reach a corner sets its height, and later ones are held against it. The
      // two units of slack are for rounding.
      const auto [at, fresh] = heights.emplace(std::pair(sum(0), sum(2)), y);
      EXPECT_NEAR(at->second, y, 2) << "where cells meet their surfaces do";
    }
  }
  // Five cells in a row have six by two corners. More of them would mean that neighbours don't
  // meet.
  EXPECT_EQ(heights.size(), 12u);
  // Sorted by x first: the source's western edge against the stream's far end. By the mesher's
  // rule that is 0.4 against −0.38 of a node, some 400 units apart.
  EXPECT_GT(heights.begin()->second, heights.rbegin()->second + 200);
}

TEST_F(MeshTest, RailsShowWhereTheyLead) {
  start();
  const struct {
    std::vector<Pos> others;
    const char* picture;
    Pos ahead;
  } kCases[] = {
      {{{6, 4, 5}, {4, 4, 5}}, "straight", {1, 0, 0}},
      {{{5, 4, 6}, {6, 4, 5}}, "curve", {-1, 0, 0}},
      {{{5, 4, 6}, {6, 4, 5}, {5, 4, 4}}, "junction", {-1, 0, 0}},
      {{{5, 4, 6}, {6, 4, 5}, {5, 4, 4}, {4, 4, 5}}, "crossing", {0, 0, 1}},
      {{{5, 5, 6}}, "straight", {0, 1, 1}},
  };
  for (const auto& [others, picture, ahead] : kCases) {
    world.set_node({5, 4, 5}, "test:rail");
    for (const Pos other : others) world.set_node(other, "test:rail");
    const auto& quads = see().thin;
    // Neighbouring rails are in the list too. Twice `at` plus both edges is twice the quad's
    // middle, which has to be at 5, 5. Height is left out, as a climbing rail has its middle
    // higher up.
    const auto own = std::find_if(quads.begin(), quads.end(), [&](const Quad& q) {
      return std::abs(2 * q.at[0] + q.right[0] + q.up[0] - 5 * 1024) < 4 &&
             std::abs(2 * q.at[2] + q.right[2] + q.up[2] - 5 * 1024) < 4;
    });
    ASSERT_NE(own, quads.end());
    EXPECT_EQ(own->picture, pictures.number(picture));
    EXPECT_EQ((Pos{own->up[0] / 512, own->up[1] / 512, own->up[2] / 512}), ahead) << picture;
    // Else these rails would join in the next case.
    for (const Pos other : others) world.remove_node(other);
  }
}

TEST_F(MeshTest, FurnitureIsMoreThanItsBox) {
  node("block", {.drawtype = DrawType::mesh, .mesh = "thing.obj", .selection_box = fixed_box({})});
  node("table", {.drawtype = DrawType::mesh, .mesh = "table.obj", .selection_box = fixed_box({})});
  start();
  world.set_node({5, 5, 5}, "test:block");
  EXPECT_EQ(see().whole.size(), 6u);
  world.set_node({5, 5, 5}, "test:table");
  // Five boxes of six sides. Where the legs meet the board nothing is left out, since a side is
  // dropped only for what is in the next cell.
  EXPECT_EQ(see().whole.size(), 30u) << "a board on four legs";
  world.set_node({5, 4, 5}, "test:stone");
  EXPECT_EQ(see().whole.size(), 26u + 6u) << "their feet can't be seen, the stone below can";
}

/// Reads a message as the page does.
TEST_F(MeshTest, EachQuadGetsToThePage) {
  start();
  const char* const nodes[] = {"air",        "air",       "test:stone", "test:log",
                               "test:water", "test:slab", "test:fern",  "test:lamp"};
  uint32_t dice = 1;
  for (int i = 0; i < 4096; ++i) {
    dice = dice * 1664525 + 1013904223;
    // A lamp comes up for one value in 256, so that light differs from place to place. The others
    // are spread over seven entries, two of them air, which keeps many sides open.
    const uint32_t which = dice >> 16 & 255;
    world.set_node(cell_pos({}, i), nodes[which == 7 ? 7 : which % 7], uint8_t((dice >> 24) % 24));
  }
  const auto bytes = [](const Quad& quad) { return std::string(reinterpret_cast<const char*>(&quad), sizeof quad); };
  // Multisets, because equal quads may come more than once and the message groups them in an order
  // of its own.
  std::multiset<std::string> made, told;
  const Mesh& mesh = see();
  for (const auto* const list : mesh.lists())
    for (const Quad& quad : *list) made.insert(bytes(quad));

  Land land(world, pictures);
  const std::string message = *land.see({})->message;
  // Eleven numbers lead the message. Number 4 counts the kinds of quads and number 5 the lights.
  // The kinds follow, then four bytes a light, then one shadow byte a light, then the places.
  std::array<uint32_t, 11> head;
  std::memcpy(head.data(), message.data(), sizeof head);
  std::vector<Quad> kinds(head[4]);
  std::vector<uint32_t> lights(head[5]);
  EXPECT_GT(lights.size(), 255u) << "long numbers are needed, too";
  const char* next = message.data() + sizeof head;
  std::memcpy(kinds.data(), next, kinds.size() * sizeof(Quad));
  next += kinds.size() * sizeof(Quad);
  std::memcpy(lights.data(), next, lights.size() * 4);
  next += lights.size() * 4;
  const char* const shadows = std::exchange(next, next + lights.size());
  // One byte up to 254. A 255 says that two more follow, the high one first: 255, 1, 44 is 300.
  const auto number = [&] {
    const int low = uint8_t(*next++);
    if (low < 255) return low;
    next += 2;
    return uint8_t(next[-2]) << 8 | uint8_t(next[-1]);
  };
  for (const Quad& kind : kinds) {
    uint32_t count = 0;
    // A kind has no light of its own here. Its four light bytes hold how many places it has.
    std::memcpy(&count, kind.light, sizeof count);
    for (int cell = 0; count > 0; --count) {
      // Places are told as steps from the one before, so `cell` adds up and starts anew with each
      // kind.
      cell += number();
      const auto light = size_t(number());
      Quad quad = kind;
      // Five bits an axis, x lowest: 67 is 3 + 2 · 32, so x moves by three nodes and y by two.
      for (int axis = 0; axis < 3; ++axis) quad.at[axis] = int16_t(quad.at[axis] + (cell >> 5 * axis & 31) * 512);
      std::memcpy(quad.light, &lights.at(light), 4);
      quad.shadow = uint8_t(shadows[light]);
      told.insert(bytes(quad));
    }
  }
  // Nothing may be left over, or a count in the head and the places don't agree.
  EXPECT_EQ(next, message.data() + message.size());
  EXPECT_TRUE(told == made);
}

TEST_F(MeshTest, ABlockIsMadeAnewOnlyWhenWhatOneSeesHasChanged) {
  // Three blocks a side, so the middle one alone has all its neighbours.
  TestMap::start({-16, -16, -16}, {31, 31, 31});
  Land land(world, pictures);
  EXPECT_EQ(land.see({1, 0, 0}), nullptr) << "its neighbour isn't here yet";
  const auto number_with = [&](Pos pos, const char* node) {
    world.set_node(pos, node);
    land.look();
    return land.see({})->number;
  };
  const uint32_t before = number_with({5, 5, 5}, "test:slab");
  // x = −9 is in the neighbour, but the mesher takes in no more of it than the cells at x = −1.
  EXPECT_EQ(number_with({-9, 5, 5}, "test:fern"), before) << "beyond the edge";
  EXPECT_NE(number_with({5, 6, 5}, "test:lamp"), before);

  const size_t known = land.changes();
  land.look();
  EXPECT_EQ(land.changes(), known) << "a still world";
  number_with({5, 6, 5}, "test:stone");
  std::set<Pos> changed;
  for (size_t next = known; next < land.changes(); ++next) changed.insert(*land.change(next));
  EXPECT_TRUE(changed.count({}));
  EXPECT_TRUE(changed.count({-1, -1, -1})) << "it touches one that changed";
  // Light 14 from x = 5 ends in block 1, and block 2 touches that one. Block 3 is the first that
  // neither changed nor touches a change.
  EXPECT_FALSE(changed.count({3, 0, 0})) << "out of the lamp's reach";
}

}  // namespace
