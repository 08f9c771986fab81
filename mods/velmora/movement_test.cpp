/*
 * Runs creatures through small built worlds to test the movement methods, the path searches and
 * the steering. The fixture registers the kinds and starts a world with one player; the tests then
 * build walls, slabs or ponds and either let a creature walk for a limited time or call a search
 * directly. Walker hands its goal to move_to in every step until that reports arrival, whereas
 * Fish steers itself by the directions that the library suggests.
 */
#include "app/packages.h"
#include "engine/server/test_world.h"
#include "velmora/velmora.h"

using namespace engine;
using velmora::Mob;

namespace {

/// Goes where it is told.
struct Walker : Mob {
  Walker() { set_hitbox(0.4, 1.8); }
  velmora::MovementMethod method = velmora::walk_simple;
  std::optional<Vec3> goal;
  bool arrived = false;
  void step_func(double, const MoveResult&) override {
    // Once there, the goal is dropped, so the order isn't given again and `arrived` stays set.
    if (goal && move_to(*goal, method, 1)) {
      arrived = true;
      goal.reset();
    }
  }
};

/// Swims with its school, and away from shores.
struct Fish : Mob {
  Fish() {
    set_hitbox(0.15, 0.3);
    max_breath = 0;
    // Without drag the water physics multiply the velocity by 1, and the fish keeps its speed.
    liquid_drag = 0;
    speed = 2;
  }
  void step_func(double, const MoveResult&) override {
    // In liquid and without gravity it counts as a swimmer, which sets its step height to 0.
    set_gravity(0);
    const Vec3 pos = object.pos();
    // Without a direction from the school it keeps its own; steering then bends that round
    // obstacles, and a lift replaces its height last.
    Vec3 dir = velmora::get_boid_dir(*this).value_or(yaw_dir(object.yaw()));
    dir = velmora::calc_steering(*this, pos + dir * 2, velmora::get_context_small_aquatic);
    if (const double lift = velmora::get_avoidance_lift_aquatic(*this, pos + dir, 2); lift != 0) dir.y = lift;
    turn_to(dir_yaw(dir), 3);
    set_forward_velocity(speed);
    set_vertical_velocity(dir.y);
  }
};

class PathsTest : public testing::Test {
 protected:
  // Static, as it is handed to the world while the fixture is still being built.
  static void register_kinds(Server& server) {
    server.content.register_entity("test:walker", Walker());
    Walker wide;
    wide.set_hitbox(0.5, 1.8);
    server.content.register_entity("test:wide", wide);
    Walker small;
    small.set_hitbox(0.2, 0.5);
    server.content.register_entity("test:small", small);
    server.content.register_entity("test:fish", Fish());
    // The box ends at the middle of the node, so its top is half a node lower than that of a full
    // one.
    server.content.register_node("test:slab",
                                 {.drawtype = DrawType::nodebox,
                                  .node_box = {.type = BoxType::fixed, .fixed = {{-0.5, -0.5, -0.5, 0.5, 0, 0.5}}}});
  }
  // Fills the box with both corners included; "air" hollows out what was built before.
  void wall(Pos from, Pos to, std::string_view node = "default:stone") {
    for (int x = from.x; x <= to.x; ++x)
      for (int y = from.y; y <= to.y; ++y)
        for (int z = from.z; z <= to.z; ++z) world.put({x, y, z}, node);
  }
  Walker& add(Vec3 pos, std::string_view name = "test:walker") {
    return *world->objects.add_entity(pos, name).entity<Walker>();
  }
  void expect_arrival(Vec3 from, Vec3 to, velmora::MovementMethod method, std::string_view kind) {
    Walker& walker = add(from, kind);
    ObjectRef object = walker.object;
    walker.method = method;
    walker.goal = to;
    // Gives it 200 steps of 0.1 s, 20 seconds in all.
    for (int step = 0; step < 200 && !walker.arrived; ++step) world.wait(0.1);
    EXPECT_TRUE(walker.arrived) << kind << " stands at " << pos_text(object.pos(), 2);
    // Makes room for the next one, which would otherwise be pushed by it.
    object.remove();
    world.wait(0.1);
  }
  velmora::Velmora& velmora() { return *world->packages.find<velmora::Velmora>(); }

  // Must be declared before `ann`, who joins it during construction.
  TestWorld world{{.more = register_kinds, .packages = all_packages(), .only = {"velmora", "default"}}};
  TestPlayer ann = world.join("ann");
};

// The order counts: the first two search for paths and the first three are tried with small
// creatures, so a new method belongs at the end.
const std::pair<const char*, velmora::MovementMethod> kMethods[] = {
    {"pathfind_theta", velmora::pathfind_theta},
    {"pathfind", velmora::pathfind},
    {"steer_small", velmora::steer_small},
    {"steer_large", velmora::steer_large},
    {"obstacle_avoidance", velmora::obstacle_avoidance}};

TEST_F(PathsTest, PastTheEndOfAWall) {
  // The straight way along z = 0 is blocked. The wall ends at z = 1 on one side but only at z = -8
  // on the other.
  wall({4, 1, -8}, {4, 3, 1});
  for (const char* kind : {"test:walker", "test:wide"})
    for (const auto& [name, method] : kMethods) {
      SCOPED_TRACE(name);
      expect_arrival({0, 0.5, 0}, {9, 0.5, 0}, method, kind);
    }
}

TEST_F(PathsTest, SmallOnesPastAWall) {
  wall({4, 1, -8}, {4, 3, 1});
  for (const auto& [name, method] : std::span(kMethods).first(3)) {
    SCOPED_TRACE(name);
    expect_arrival({0, 0.5, 0}, {9, 0.5, 0}, method, "test:small");
  }
}

TEST_F(PathsTest, OutOfAYard) {
  wall({-3, 1, -3}, {3, 2, 3});
  // Leaves walls on three sides and opens the one at x = -3, away from the goal, so the creature
  // has to turn its back on it first.
  wall({-3, 1, -2}, {2, 2, 2}, "air");
  // With no time allowed, a search is put off as soon as the clock shows any use, and must still
  // arrive by going on in later steps.
  for (const double time : {500.0, 0.0}) {
    velmora().a_star_alloted_time = velmora().theta_star_alloted_time = time;
    for (const char* kind : {"test:walker", "test:wide"})
      for (const auto& [name, method] : std::span(kMethods).first(2)) {
        SCOPED_TRACE(name);
        expect_arrival({1, 0.5, 0}, {5, 0.5, 0}, method, kind);
      }
  }
}

TEST_F(PathsTest, AcrossAFloorOfSlabs) {
  // The slabs take the place of the ground, so feet sink by half a node on the way; points must
  // count as reached all the same.
  wall({3, 0, -8}, {6, 0, 8}, "test:slab");
  for (const auto& [name, method] : std::span(kMethods).first(2)) {
    SCOPED_TRACE(name);
    expect_arrival({0, 0.5, 0}, {9, 0.5, 3}, method, "test:walker");
  }
}

TEST_F(PathsTest, FliersGoRoundAChimney) {
  // Its top is at 14 and the flier at 5, so round the side is much shorter than over it.
  wall({4, 1, -1}, {6, 14, 1});
  Walker& flier = add({1, 5, 0});
  const velmora::PathBody body{.width = 0.4, .height = 1.8, .max_open = 200, .fly = true};
  velmora::Path path;
  // An empty path may only mean that time ran out, so it asks again.
  for (int call = 0; call < 100 && path.empty(); ++call) path = velmora::find_path(flier, {1, 5, 0}, {9, 5, 0}, body);
  // From x = 1 to 9 there are nine cells, even if each step is diagonal.
  ASSERT_GE(path.size(), 9u);
  EXPECT_EQ(path.front(), (Pos{1, 5, 0}));
  EXPECT_EQ(path.back(), (Pos{9, 5, 0}));
  for (const Pos pos : path) EXPECT_EQ(world.node(pos), "air");
}

TEST_F(PathsTest, SearchesThatFail) {
  using namespace velmora;
  Walker& walker = add({0, 0.5, 0});
  const Vec3 here{0, 1, 0};
  wall({20, 1, -1}, {22, 3, 1});
  // A hole with stone on all sides and above: free to stand in, but out of reach.
  world.put({21, 1, 0}, "air");
  // Straight above the start, there is no level way to search.
  EXPECT_TRUE(pathfinder::find_path(walker, here, {0, 5, 0}).empty());
  EXPECT_TRUE(pathfinder::find_path(walker, here, {NAN, 1, INFINITY}).empty());
  EXPECT_TRUE(pathfinder::find_path(walker, here, {21, 1, 0}).empty());
  // A search that failed for good leaves nothing to go on with.
  EXPECT_FALSE(walker.path_search);
}

TEST_F(PathsTest, WaysOverARise) {
  using namespace velmora;
  // The ridge is one node high and 25 long, so climbing over it beats going round.
  wall({3, 1, -12}, {3, 1, 12});
  Walker& walker = add({0, 0.5, 0});
  const Path path = find_path(walker, {0, 1, 0}, {6, 1, 0}, PathBody{.width = 0.3, .height = 1.5});
  ASSERT_FALSE(path.empty());
  EXPECT_EQ(path.back(), (Pos{6, 1, 0}));
  // The highest cell is the one on top of the ridge.
  EXPECT_EQ(std::ranges::max(path, {}, &Pos::y).y, 2);
  // Nothing is in the way here, so only the two ends remain.
  EXPECT_EQ(pathfinder::find_path_theta(walker, {0, 1, 0}, {0, 1, 9}), (Path{{0, 1, 0}, {0, 1, 9}}));
}

TEST_F(PathsTest, Gaits) {
  using namespace velmora;
  using pathfinder::Gait;
  Walker& walker = add({0, 0.5, 0}, "test:small");
  wall({3, 1, -3}, {5, 3, 3});
  const Path up = pathfinder::find_path(walker, {0, 1, 0}, {4, 4, 0}, Gait::climb);
  ASSERT_FALSE(up.empty());
  EXPECT_EQ(up.back(), (Pos{4, 4, 0}));
  const Path over = pathfinder::find_path_theta(walker, {0, 3, 0}, {8, 3, 0}, Gait::fly);
  ASSERT_FALSE(over.empty());
  EXPECT_EQ(over.back(), (Pos{8, 3, 0}));

  // A pond with an arm round a dry corner.
  wall({-12, -1, 0}, {-4, 0, 0}, "default:water_source");
  wall({-12, -1, 0}, {-12, 0, 8}, "default:water_source");
  const PathBody body{.width = 0.2, .height = 0.5, .swim = true};
  for (const Path& swim : {pathfinder::find_path(walker, {-4, 0, 0}, {-12, 0, 8}, Gait::swim),
                           find_path(walker, {-4, 0, 0}, {-12, 0, 8}, body)}) {
    // Nine cells along each arm with the corner shared make 17. Fewer would mean a diagonal step
    // past the dry corner.
    EXPECT_GE(swim.size(), 17u);
    for (const Pos pos : swim) EXPECT_EQ(world.node(pos), "default:water_source");
  }
}

TEST_F(PathsTest, OlderSearches) {
  using namespace velmora;
  Walker& walker = add({0, 0.5, 0});
  const PathBody body{.width = 0.3, .height = 1.5};
  for (const auto find : {find_lvm_path, find_theta_path}) {
    const Path path = find(walker, {0, 1, 0}, {0, 1, 8}, body);
    ASSERT_GE(path.size(), 2u);
    EXPECT_EQ(path.front(), (Pos{0, 1, 0}));
    EXPECT_EQ(path.back(), (Pos{0, 1, 8}));
  }
  EXPECT_TRUE(find_lvm_path(walker, {0, 1, 0}, {0, 1, 17}, body).empty());  // farther than it tracks

  // From a pillar there is no way for a climber but up.
  wall({0, 1, 0}, {0, 3, 0});
  const PathBody climber{.width = 0.3, .height = 1.5, .climb = true};
  int calls = 0;
  // Goes on for as long as the search is kept in the creature; the count guards against one that
  // never ends.
  do {
    EXPECT_TRUE(find_theta_path(walker, {0, 4, 0}, {0, 1, 8}, climber).empty());
  } while (walker.path_search && ++calls < 1000);
  EXPECT_FALSE(walker.path_search);
}

TEST_F(PathsTest, LiftAndSteering) {
  using namespace velmora;
  Walker& walker = add({0, 3, 0});
  // With height 1, the body at 7.5 has its middle at 8, exactly between the two nodes set below.
  walker.height = 1;
  struct Case {
    bool floor, ceiling;
    double range, lift;
  };
  for (const Case& c :
       {Case{true, true, 2, 0}, {true, false, 2, 0.75}, {false, true, 2, -0.75}, {true, false, 0.3, 0.5}}) {
    world.put({0, 7, 0}, c.floor ? "default:stone" : "air");
    world.put({0, 9, 0}, c.ceiling ? "default:stone" : "air");
    EXPECT_EQ(get_avoidance_lift(walker, {0, 7.5, 0}, c.range), c.lift);
  }
  const Vec3 pos = walker.object.pos(), goal = pos + Vec3{3, 0, 4};
  // The way (3, 0, 4) has length 5, so the free direction is that divided by 5.
  EXPECT_LT(distance(calc_steering(walker, goal), {0.6, 0, 0.8}), 1e-9);
  EXPECT_EQ(calc_steering(walker, pos), Vec3());
  wall({1, 1, 1}, {1, 6, 6});  // to the left of the way
  EXPECT_LT(calc_steering(walker, pos + Vec3{9, 0, 0}).z, -0.1);
}

TEST_F(PathsTest, FishSwimAsASchool) {
  wall({-8, -6, -8}, {8, 0, 8}, "default:water_source");
  std::vector<ObjectRef> school;
  for (int i = 0; i < 8; ++i) {
    school.push_back(world->objects.add_entity({i * 0.7 - 2, -3, i % 3 * 0.8}, "test:fish"));
    // Spreads the headings over nearly a full turn, so the school has to find its order by itself.
    school.back().set_yaw(i * 0.8);
  }
  double order = 0;
  for (int second = 0; second < 600; ++second) {
    world.wait(1);
    Vec3 sum;
    for (const ObjectRef& fish : school) {
      ASSERT_TRUE(velmora::is_liquid(world->world, fish.pos())) << second << pos_text(fish.pos(), 2);
      sum += yaw_dir(fish.yaw());
    }
    // The summed headings have length 8 when all agree and about 0 when they cancel out; divided
    // by 8 and 600, they add up to a mean between 0 and 1.
    order += length(sum) / 8 / 600;
  }
  EXPECT_GT(order, 0.8);
}

}  // namespace
