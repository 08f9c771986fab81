/*
 * Casts rays through small worlds and checks which node boxes and objects they meet, in which
 * order and on which face. The registered nodes are awkward on purpose: boxes that leave their own
 * cell, a plane, liquids and a node that can't be pointed at. The fixture turns the hits of a cast
 * into one string, so a single comparison covers order, names and faces. The later tests join a
 * player and ask what that player points at, which also depends on the wielded item.
 */
#include "engine/server/clicks.h"
#include "engine/server/test_world.h"

namespace engine {
namespace {

void register_targets(Server& server) {
  Content& content = server.content;
  // Boxes are relative to the node's position, where a full cell runs from -0.5 to 0.5 on each
  // axis.
  const auto box = [&](std::string_view name, Box box) {
    content.register_node(name, {.drawtype = DrawType::nodebox, .node_box = fixed_box(box)});
  };
  box("test:pole", {-0.1, -0.5, -0.1, 0.1, 3.5, 0.1});  // three cells out of its own
  box("test:beam", {-3.5, -0.5, -0.1, 0.5, 0, 0.1});
  box("test:slab", {-0.5, -0.5, -0.5, 0.5, 0, 0.5});
  box("test:frame", {-0.5, -0.5, 0.5, 0.5, 0.5, 0.5});  // without thickness
  content.register_node("test:moth", {.groups = "moth=1", .walkable = false, .pointable = false});
  content.register_craft_item("test:net", {.range = 9, .can_point_at = "group:moth"});
  content.register_craft_item("test:bucket", {.liquids_pointable = true});
  content.register_craft_item("test:book", {.range = 0});
  content.register_node("test:shards", {.liquidtype = LiquidType::source,
                                        .liquid_alternative_source = "test:shards",
                                        .liquid_alternative_flowing = "test:shards",
                                        .liquid_range = 0});
  struct Statue : Entity {
    Statue() { properties.collisionbox = {-0.5, -0.5, -0.5, 0.5, 1.5, 0.5}; }
  };
  content.register_entity("test:statue", Statue());
}

struct Pointing : testing::Test {
  TestWorld world{register_targets};
  std::string ray(Vec3 from, Vec3 to, bool liquids = false) {
    std::string met;
    for (const RayHit& hit : world->cast_ray(from, to, true, liquids)) {
      const Pointed& at = hit.pointed;
      // Cuts off the five characters of "test:" and adds the step from the node to the cell before
      // its face; (0,0,0) means that the ray began inside.
      met += at.is_object() ? "statue" : world.node(at.under).substr(5) + pos_text(at.above - at.under);
      met += " ";
    }
    return met;
  }
};

TEST_F(Pointing, RaysMeetBoxesInOrder) {
  world.put({0, 20, 3}, "test:stone");
  world.put({0, 20, 5}, "test:slab");
  world.put({0, 20, 6}, "test:frame");  // its plane touches the next one
  world.put({0, 20, 7}, "test:stone");
  world.put({0, 20, 9}, "test:water");
  world.put({0, 20, 10}, "test:moth");
  // At 20.25 the ray passes over the slab, whose top is at 20. The frame's plane and the next
  // stone's face both lie at z = 6.5, and the frame has to come first.
  EXPECT_EQ(ray({0, 20.25, 0}, {0, 20.25, 12}), "stone(0,0,-1) frame(0,0,-1) stone(0,0,-1) ");
  EXPECT_EQ(ray({0, 19.75, 0}, {0, 19.75, 12}, true),
            "stone(0,0,-1) slab(0,0,-1) frame(0,0,-1) stone(0,0,-1) water(0,0,-1) ");
  EXPECT_EQ(ray({0, 20.25, 12}, {0, 20.25, 0}), "stone(0,0,1) frame(0,0,1) stone(0,0,1) ");
  EXPECT_EQ(ray({0, 20, 3}, {0, 25, 3}), "stone(0,0,0) ") << "begins inside";
  EXPECT_EQ(ray({0, 22, 3}, {0, 20.5, 3}), "stone(0,1,0) ") << "ends on the surface";
  EXPECT_EQ(ray({0, 20.5, 3}, {0, 25, 3}), "") << "begins on the surface";
}

TEST_F(Pointing, BoxesAreMetOutsideTheirCells) {
  world.put({15, 20, 15}, "test:pole");  // at a block's corner
  EXPECT_EQ(ray({10, 23.2, 15}, {20, 23.2, 15}), "pole(-1,0,0) ");
  // The diagonal reaches x = 15.1 and z = 15.1 at the same moment, so either face would be right
  // and only the name is compared.
  EXPECT_EQ(ray({18, 23.2, 18}, {12, 23.2, 12}).substr(0, 4), "pole");
  EXPECT_EQ(ray({15, 30, 15}, {15, 22, 15}), "pole(0,1,0) ");
  // The pole ends at 20 + 3.5 = 23.5, just below this ray.
  EXPECT_EQ(ray({10, 23.6, 15}, {20, 23.6, 15}), "");
  world.put({35, 20, 3}, "test:beam");
  // The beam covers x from 31.5 to 35.5, so this ray comes down three cells beside the beam's own
  // node.
  EXPECT_EQ(ray({32, 25, 3}, {32, 15, 3}), "beam(0,1,0) ");
  EXPECT_EQ(ray({8, 19.8, 3}, {60, 19.8, 3}), "beam(-1,0,0) ") << "from afar";
}

TEST_F(Pointing, WhatPlayersPointAtDependsOnWhatTheyWield) {
  TestPlayer ann = world.join();
  ann->set_pos({0, 20, 0});
  ann->set_look_yaw(0);  // along +z, at a height of 21.47
  const auto at = [&](std::string_view item) {
    ann.hold(ItemStack(item));
    const Pointed pointed = world->pointed_by(*ann);
    return pointed.is_object() ? "statue" : pointed.is_node() ? world.node(pointed.under).substr(5) : "";
  };
  world.put({0, 21, 2}, "test:moth");
  world.put({0, 21, 3}, "test:water");
  world.put({0, 21, 5}, "test:stone");
  // The stone's near face is at z = 4.5, within the hand's reach; moth and water are passed
  // through.
  EXPECT_EQ(at(""), "stone");
  EXPECT_EQ(at("test:bucket"), "water");
  EXPECT_EQ(at("test:net"), "moth");
  EXPECT_EQ(at("test:book"), "");
  world.put({0, 21, 3}, "test:shards");
  EXPECT_EQ(at(""), "shards") << "a liquid that says so";
  EXPECT_TRUE(ann.left({0, 21, 3}, {0, 0, -1}));
  world.put({0, 21, 3}, "test:water");
  EXPECT_FALSE(ann.left({0, 21, 3}, {0, 0, -1}));
  ASSERT_TRUE(world->objects.add_entity({0, 21, 4}, "test:statue"));
  // The statue's box begins at z = 3.5, before the stone, and its height of 20.5 to 22.5 takes in
  // the line of sight.
  EXPECT_EQ(at(""), "statue");
  world.put({0, 21, 5}, "air");
  world.put({0, 21, 6}, "test:stone");
  // Without this the statue would still be hit, and the stone's distance would go untested.
  for (ObjectRef statue : world->objects.entities()) statue.remove();
  EXPECT_EQ(at(""), "") << "5 nodes are the hand's reach";
  EXPECT_EQ(reach_of(world->content, "test:net"), 9);
}

TEST_F(Pointing, FacePointLiesOnThePointedFace) {
  TestPlayer ann = world.join();
  ann->set_pos({0, 20, 0});
  ann->set_look_yaw(0);
  // The face between cells z = 3 and z = 2 lies at 2.5; a level look keeps the eye's height.
  const Vec3 side = world->face_point(*ann, Pointed::node({0, 21, 3}, {0, 21, 2}));
  EXPECT_EQ(side.z, 2.5);
  EXPECT_NEAR(side.y, 21.47, 1e-9);
  ann->look_pitch = -1;
  EXPECT_EQ(world->face_point(*ann, Pointed::node({0, 19, 1}, {0, 20, 1})).y, 19.5);
}

}  // namespace
}  // namespace engine
