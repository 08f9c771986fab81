/*
 * Tests TNT in a small simulated world: how charges are lit and join, what a blast takes, spares,
 * drops and hurts, and how the settings change it. The fixture builds a single-player world with a
 * few nodes and an entity of its own, and a player kept far from the blasts. Tests place nodes,
 * then either light them with a torch and let time pass or call tnt.boom directly. Results are
 * read from the nodes left, the items lying about and the log, which is emptied by reading, so the
 * order of those reads matters.
 */
#include "tnt/tnt.h"

#include "app/packages.h"
#include "default/contracts.h"
#include "engine/server/dropped_item.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

/// Takes what an explosion gives it.
struct Dummy : Entity {
  // Enough hit points to live through a blast, so the exact loss can be read off.
  Dummy() { properties.hp_max = 500; }
};

// Nodes and items with known answers to a blast. The vase drops an item with a tnt_loss of 1, of
// which nothing should be left. The safe hands out two keys marked with its own x, so keys from
// two safes differ in metadata and must not be stacked together.
void add_things(Server& server) {
  server.content.register_craft_item("test:fragile", {}).extensions.get<default_::TntLoss>().tnt_loss = 1;
  server.content.register_node("test:vase", {.groups = "cracky=3", .drop = "test:fragile"});
  // This callback gives drops but does not remove the node, which is why a safe is still standing
  // after a blast that honours on_blast.
  server.content.register_node("test:safe", {.groups = "cracky=3"}).extensions.get<default_::BlastNode>().on_blast =
      [&server](Pos pos, double) {
        ItemStack key("keys:key");
        key.meta().set("secret", std::to_string(pos.x));
        return std::vector{key.to_string(), key.to_string()};
      };
  server.content.register_entity("test:dummy", Dummy());
  server.packages.get<tnt::Tnt>().register_tnt([] {
    tnt::TntDef def;
    def.name = "test:charge";
    def.radius = 2;
    return def;
  }());
}

class TntTest : public testing::Test {
 protected:
  // Ann waits 30 nodes away, out of reach of the blasts. Her main list is replaced by 32 empty
  // stacks, and the log is drained so that blasts() sees nothing from the start of the world.
  TntTest() {
    ann->set_pos({30, 1, 0});
    ann->inventory()->set_list("main", std::vector<ItemStack>(32));
    world->log.take();
  }
  void fill(Pos min, Pos max, std::string_view node) {
    for (int z = min.z; z <= max.z; ++z)
      for (int y = min.y; y <= max.y; ++y)
        for (int x = min.x; x <= max.x; ++x) world.put({x, y, z}, node);
  }
  /// Who set off what, with which radius: `ann 3, ann 6`.
  std::string blasts() {
    // The owner is cut out between the 13 characters of "TNT owned by " and " detonated"; the
    // radius is the last word, taken with its space. A blast without an owner therefore reads "
    // 3", with the space in front. Taking the log empties it, so each call tells of the blasts
    // since the log was last taken.
    std::vector<std::string> found;
    for (const LogLine& line : world->log.take())
      if (line.text.starts_with("TNT owned by "))
        found.push_back(line.text.substr(13, line.text.find(" detonated") - 13) +
                        line.text.substr(line.text.rfind(' ')));
    return engine::join(found, ", ");
  }
  // Ann is put right above the node for the punch and then back where she was, so that the blast
  // that follows does not hit her. She is left holding the torch.
  void light(Pos pos) {
    ann.hold("default:torch");
    const Vec3 back = ann->pos();
    ann->set_pos(pos + Pos{0, 1, 0});
    ann.left(pos);
    ann->set_pos(back);
  }
  // Counts are summed over separate stacks on the ground. The "secret" in the metadata is appended
  // to the name, so the keys of a safe at x = -1 are listed as "keys:key-1".
  std::map<std::string, int> lying() {
    std::map<std::string, int> items;
    for (ObjectRef object : world->objects.entities(DROPPED_ITEM)) {
      const ItemStack stack(object.entity<DroppedItem>()->itemstring);
      items[stack.name() + stack.meta().get("secret")] += stack.count();
    }
    return items;
  }

  // Must stay ahead of ann and tnt, which are initialised from it. enable_tnt is not given here,
  // so single_player is what turns TNT on.
  TestWorld world{{.more = add_things,
                   .packages = all_packages(),
                   .only = {"tnt", "keys", "doors"},
                   .settings = {{"enable_fire", "false"}},
                   .single_player = true}};
  TestPlayer ann = world.join("ann");
  const tnt::Tnt& tnt = world->packages.get<tnt::Tnt>();
  const Pos pos{0, 2, 0};
};

// Touching blocks go off as one blast with a larger radius. Up to eight blocks the expected values
// are 3 times the cube root of their number, rounded down: 3 blocks give 4.33, so 4, and 8 blocks
// give 6. For 64 blocks 11 is expected, not 12.
TEST_F(TntTest, BlocksTogetherMakeOneCrater) {
  struct Case {
    Pos size;
    std::string_view blasts;
  };
  for (const Case& c : std::initializer_list<Case>{
           {{1, 1, 1}, " 3"}, {{2, 1, 1}, " 3"}, {{3, 1, 1}, " 4"}, {{2, 2, 2}, " 6"}, {{4, 4, 4}, " 11"}}) {
    SCOPED_TRACE(pos_text(c.size));
    // A side of 4 is shifted back by one, so that pos lies inside the cube and not at its corner.
    // The stone laid beneath keeps the burning block from falling.
    const Pos corner = pos - Pos{c.size.x > 3, c.size.y > 3, c.size.z > 3};
    fill(corner - Pos{0, 1, 0}, corner + Pos{3, -1, 3}, "default:stone");
    fill(corner, corner + c.size - Pos{1, 1, 1}, "tnt:tnt");
    light(pos);
    EXPECT_EQ(world.node(pos), "tnt:tnt_burning");
    // The two waits bracket the fuse: nothing may happen within 3.9 seconds, and all must be over
    // by 4.9.
    world.wait(3.9);
    EXPECT_EQ(blasts(), "");
    world.wait(1);
    EXPECT_EQ(blasts(), c.blasts);
    EXPECT_EQ(world.node(pos), "air");
  }
}

// Every node gets "sam" as owner, but only TNT, burning or not, may pass him on to the log. The
// other rows show how the options change the fate of the centre: ignore_protection spares plain
// stone there and logs a radius of 0, while explode_center makes it go off like a block. Radii are
// held between 0 and 64, as the rows with -5 and 1e9 show.
TEST_F(TntTest, WhatStandsAtTheCentre) {
  struct Case {
    std::string_view node, becomes, blasts;
    tnt::ExplosionDef def{.radius = 2};
  };
  for (const Case& c :
       std::initializer_list<Case>{{"air", "air", " 2"},
                                   {"default:water_source", "air", " 2"},
                                   {"tnt:tnt", "air", "sam 2"},
                                   {"test:charge_burning", "air", "sam 2"},
                                   {"test:safe", "test:safe", " 2"},  // sam's, but that is not the blast's
                                   {"default:stone", "air", " 2"},
                                   {"default:stone", "default:stone", " 0", {.radius = 2, .ignore_protection = true}},
                                   {"default:stone", "air", " 2", {.radius = 2, .explode_center = true}},
                                   {"test:safe", "air", " 2", {.radius = 2, .ignore_on_blast = true}},
                                   {"tnt:tnt", "air", "sam 64", {.radius = 1e9}},
                                   {"air", "air", " 0", {.radius = -5}}}) {
    SCOPED_TRACE(fmt::format("{} {}", c.node, c.def.radius));
    // Laid anew for each case, since the blast before may have taken it.
    world.put(down(pos), "default:stone");
    world.put(pos, c.node);
    world->world.meta(pos).set("owner", "sam");
    tnt.boom(pos, c.def);
    EXPECT_EQ(world.node(pos), c.becomes);
    EXPECT_EQ(blasts(), c.blasts);
  }
  // Nothing is checked after these calls; it is enough that they return for a position that is not
  // a number and for endless radii.
  tnt.boom({0, std::nan(""), 0}, {});
  tnt.boom(pos, {.radius = HUGE_VAL});
  tnt.boom(pos, {.damage_radius = HUGE_VAL});
}

TEST_F(TntTest, ProtectedLandStandsFirm) {
  // Land with x above 0 is closed to everybody but sam. The blast has to ask in the name of the
  // owner stored in the TNT: bob's takes the cobble at x = -1 and leaves that at x = 1, sam's
  // takes both.
  world->hooks.is_protected = [](Pos at, const std::string& name) { return at.x > 0 && name != "sam"; };
  const auto blast = [&](const char* owner) {
    // The row is filled again on each call, so the second blast does not depend on what the first
    // one left.
    fill({-1, 1, 0}, {1, 1, 0}, "default:cobble");
    world.put(up(pos), "tnt:tnt");
    world->world.meta(up(pos)).set("owner", owner);
    tnt.boom(up(pos), {.radius = 3});
    return world.node({-1, 1, 0}) + " " + world.node({1, 1, 0});
  };
  EXPECT_EQ(blast("bob"), "air default:cobble");
  EXPECT_EQ(blast("sam"), "air air");
}

// Mixes nodes that drop, burn, lose their drop or answer for themselves, and blasts them all at
// once.
TEST_F(TntTest, DropsAreGatheredByKind) {
  fill({-4, -4, -4}, {4, 4, 4}, "default:stonebrick");
  for (int x : {-1, 1}) world.put({x, 0, 0}, "test:safe");
  world.put({0, 1, 0}, "test:vase");
  world.put({0, 0, 1}, "default:wood");
  tnt.boom({}, {.radius = 4});
  // A ball of radius 4 covers over 200 bricks, yet no more than 99 may lie about. The keys stay
  // apart by their secret, two for each safe. The vase leaves nothing, and the wood is missing
  // here because it turned into fire.
  EXPECT_EQ(lying(), (std::map<std::string, int>{{"default:stonebrick", 99}, {"keys:key-1", 2}, {"keys:key1", 2}}));
  EXPECT_EQ(world.node({0, 0, 1}), "fire:basic_flame");
  // The flame has to come with a running timer, not just be set as a node.
  EXPECT_TRUE(world->world.timer({0, 0, 1}).is_running());
  EXPECT_EQ(world.node({1, 0, 0}), "test:safe");
}

// The trunk is 1 away from the blast, but the leaves are about 3.6 away and so beyond the radius
// of 2. If they vanish, it is because they lost their tree, which takes some steps.
TEST_F(TntTest, LeavesFallWhenTheirTreeIsBlownUp) {
  world.put({1, 1, 0}, "default:tree");
  world.put({0, 4, 2}, "default:leaves");
  tnt.boom({0, 1, 0}, {.radius = 2});
  for (int i = 0; i < 13; ++i) world->step(1);
  EXPECT_EQ(world.node({0, 4, 2}), "air");
}

// A door is two nodes, the lower one and doors:hidden above it, and neither may be left without
// the other. Wooden doors go and leave one item each, hence two; the steel door withstands a blast
// that honours on_blast.
TEST_F(TntTest, DoorsGoWhole) {
  const Pos wood{2, 1, 0}, steel{0, 1, 2}, edge{-2, 1, 0};
  for (const auto& [at, door] :
       {std::pair{wood, "doors:door_wood_a"}, {steel, "doors:door_steel_a"}, {edge, "doors:door_wood_a"}}) {
    world.put(at, door);
    world.put(up(at), "doors:hidden");
  }
  tnt.boom({0, 1, 0}, {.radius = 3});
  EXPECT_EQ(world.node(wood) + world.node(up(wood)), "airair");
  EXPECT_EQ(world.node(steel) + world.node(up(steel)), "doors:door_steel_adoors:hidden");
  EXPECT_EQ(lying()["doors:door_wood"], 2);
  // The centre is {-1, 0, 1}. The lower half is 1.73 away and within the radius of 2, the upper
  // half 2.45 and outside it, so the upper half can go only along with the lower one.
  tnt.boom(steel - Pos{1, 1, 1}, {.radius = 2, .ignore_on_blast = true});  // reaches the lower half alone
  EXPECT_EQ(world.node(steel), "air");
  EXPECT_EQ(world.node(up(steel)), "air");
}

// From the centre the chest is 1.73 away and the sand 2.45, with a radius of 2. The sand is not
// blown up, but it must notice that its support is gone and fall.
TEST_F(TntTest, WhatStoodOnAChestFalls) {
  world.put({1, 2, 1}, "default:chest");
  world.put({1, 3, 1}, "default:sand");  // out of reach
  tnt.boom({0, 1, 0}, {.radius = 2});
  world.wait(1);
  EXPECT_EQ(world.node({1, 2, 1}) + world.node({1, 3, 1}), "airair");
}

// With a radius of 3 the damage reaches twice as far, to 6. The expected losses fit 4 * 6 /
// distance: 24 at a distance of 1, 6 at a distance of 4 for both the dummy and ann, and none at 7.
// The throw points away from the centre, so its sign follows the side on which the object stands.
TEST_F(TntTest, BlastsThrowAndHurt) {
  const ObjectRef near = world->objects.add_entity({1, 2, 0}, "test:dummy"),
                  far = world->objects.add_entity({0, 2, 4}, "test:dummy"),
                  out = world->objects.add_entity({0, 2, 7}, "test:dummy");
  ObjectRef item = world->objects.add_item({0, 2, -2}, "default:stone");
  for (ObjectRef object : {near, far, out}) object.set_hp(500);
  ann->set_pos({-4, 2, 0});
  tnt.boom(pos, {.radius = 3, .disable_drops = true});
  EXPECT_EQ(near.hp(), 500 - 24);
  EXPECT_EQ(far.hp(), 500 - 6);
  EXPECT_EQ(out.hp(), 500);
  EXPECT_EQ(ann->hp(), 20 - 6);
  EXPECT_GT(near.velocity().x, 50);
  EXPECT_LT(item.velocity().z, -25);
  EXPECT_NEAR(ann->velocity().x, -3, 1e-6);
  // Drops are disabled, so what lies here is the one stone put there before the blast.
  EXPECT_EQ(lying(), (std::map<std::string, int>{{"default:stone", 1}}));
}

// Protection is switched on and off through guarded, which the hook reads by reference on every
// call.
TEST_F(TntTest, TorchesAskForPermission) {
  std::vector<Pos> violations;
  world->on_violation([&](Pos at, const std::string&) { violations.push_back(at); });
  bool guarded = true;
  world->hooks.is_protected = [&](Pos, const std::string&) { return guarded; };
  for (const std::string node : {"tnt:tnt", "tnt:gunpowder"}) {
    world.put(pos, "default:stone");
    world.put(up(pos), node);
    guarded = true;
    light(up(pos));
    EXPECT_EQ(world.node(up(pos)), node);
    guarded = false;
    ann.hold("default:stick");
    EXPECT_EQ(world.node(up(pos)), node);
    light(up(pos));
    EXPECT_EQ(world.node(up(pos)), node + "_burning");
  }
  // One violation for each kind of node, from the attempt while guarded; the permitted lighting
  // adds none.
  EXPECT_EQ(violations, (std::vector{up(pos), up(pos)}));
}

// The fire moves on by one node a second, climbs a step diagonally, and lights the TNT at the end
// of the trail.
TEST_F(TntTest, GunpowderBurnsANodeASecond) {
  fill({0, 1, 2}, {4, 1, 2}, "tnt:gunpowder");
  world.put({5, 1, 2}, "default:stone");  // a step up
  world.put({5, 2, 2}, "tnt:gunpowder");
  world.put({6, 2, 2}, "tnt:tnt");
  world.put({6, 1, 2}, "default:stone");
  light({0, 1, 2});
  for (int x = 0; x <= 5; ++x) {
    EXPECT_EQ(world.node({x, x < 5 ? 1 : 2, 2}), "tnt:gunpowder_burning") << x;
    // Up to x = 3 this looks at the next node, which must not burn yet. At x = 4 it is the burning
    // node itself, and at x = 5 the same node has burnt away.
    EXPECT_EQ(world.node({std::min(x + 1, 4), 1, 2}), x < 4    ? "tnt:gunpowder"
                                                      : x == 4 ? "tnt:gunpowder_burning"
                                                               : "air");
    world.wait(1);
  }
  EXPECT_EQ(world.node({5, 2, 2}), "air");
  EXPECT_EQ(world.node({6, 2, 2}), "tnt:tnt_burning");
}

// Two blasts of radius 5 both reach the pair in the middle, 4 nodes from each. The pair must go
// off once and together, as a single blast of radius 3.
TEST_F(TntTest, EachBlockGoesOffOnce) {
  world.put({-4, 1, 0}, "tnt:tnt");
  world.put({4, 1, 0}, "tnt:tnt");
  world.put({0, 1, 0}, "tnt:tnt");  // reached by both
  world.put({0, 1, 1}, "tnt:tnt");  // the same, and goes with the former
  tnt.boom({-4, 1, 0}, {.radius = 5});
  tnt.boom({4, 1, 0}, {.radius = 5});
  // Throws away the log of the two blasts made by hand, so that only the one they set off is
  // counted.
  blasts();
  world.wait(1);
  EXPECT_EQ(blasts(), " 3");

  // 10 * 5 * 10 blocks are lit at a single point. They may not go off one by one: fewer than 100
  // commas means at most 100 blasts, and no TNT may be left over, burning or not.
  fill({-5, 1, -5}, {4, 5, 4}, "tnt:tnt");  // 500
  light({0, 5, 0});
  world.wait(10);
  const std::string all = blasts();
  EXPECT_LT(std::count(all.begin(), all.end(), ','), 100);
  EXPECT_TRUE(world->world.nodes_in_area({-9, -9, -9}, {9, 9, 9}, "group:tnt tnt:tnt_burning").positions.empty());
}

// A lit block drops from y = 8 to y = 1 while its fuse burns. It takes the place of gunpowder or a
// torch, which is dropped as an item, provided its owner may build there. The place is closed to
// bob, so his torch stays and his TNT is lost without a blast.
TEST_F(TntTest, ABurningBlockFalls) {
  struct Case {
    std::string_view below, owner, blasts;
  };
  const Pos bottom{0, 1, 0}, top{0, 8, 0};
  world->hooks.is_protected = [&](Pos at, const std::string& name) { return at == bottom && name != "ann"; };
  for (const Case& c : std::initializer_list<Case>{{"air", "ann", "ann 3"},
                                                   {"tnt:gunpowder", "ann", "ann 3"},
                                                   {"default:torch", "ann", "ann 3"},
                                                   {"default:torch", "bob", ""}}) {
    SCOPED_TRACE(fmt::format("{} below {}'s", c.below, c.owner));
    world.put(down(bottom), "default:stone");
    world.put(bottom, c.below, 1);
    world.put(top, "tnt:tnt");
    world->world.meta(top).set("owner", c.owner);
    light(top);
    world.wait(4.5);
    EXPECT_EQ(blasts(), "");
    EXPECT_EQ(world.node(bottom), c.blasts.empty() ? c.below : "tnt:tnt_burning");
    world.wait(1);
    EXPECT_EQ(blasts(), c.blasts);
  }
  EXPECT_EQ(lying()["tnt:gunpowder"], 1);
  // Two cases have a torch below, but only the one that ann's block replaced is dropped.
  EXPECT_EQ(lying()["default:torch"], 1);
}

// An unusable radius must give exactly one error and fall back to 3; a good one gives no error.
// The burning block is placed directly, so no player has to light it.
TEST(TntSettings, Radius) {
  for (const auto& [text, blocks] : {std::pair{"5", 5}, {"big", 3}, {"-1", 3}, {"nan", 3}}) {
    TestWorld world(
        {.packages = all_packages(), .only = {"tnt"}, .settings = {{"enable_tnt", "yes"}, {"tnt_radius", text}}});
    EXPECT_EQ(world.take_errors().size(), blocks == 5 ? 0u : 1u) << text;
    world.join();
    world.put({0, 1, 0}, "tnt:tnt_burning");
    world->log.take();
    world.wait(5);
    bool said = false;
    for (const LogLine& line : world->log.take()) said |= line.text.ends_with(" with radius " + std::to_string(blocks));
    EXPECT_TRUE(said) << text;
  }
  // Neither enabled nor in single player: the plain block is missing, but the burning one is still
  // registered.
  TestWorld server({.packages = all_packages(), .only = {"tnt"}});
  EXPECT_FALSE(server->content.find("tnt:tnt"));
  EXPECT_TRUE(server->content.find("tnt:tnt_burning"));
}

}  // namespace
