/*
 * Measures what a step of 0.1 s costs the objects, for several populations of creatures. Pasture
 * starts a server with a small package that registers the kinds defined here, builds walled land,
 * puts creatures on it and lets 50 steps pass, so that a benchmark starts from a world in motion.
 * Some benchmarks begin with an empty pasture instead, add animals of other packages and let 50
 * more steps pass themselves. The timed loops call the step of the objects, not that of the whole
 * server; the last benchmark times a path search in a world that stands still.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "app/packages.h"
#include "critterkit/critterkit.h"
#include "engine/engine.h"
#include "velmora/velmora.h"

using namespace engine;

namespace {

/// Walks on, turns where it runs into something, and now and then looks who is near.
struct Walker : Entity {
  // With a step height of 1.1 it gets over slabs, which are half a node high, and over ledges of
  // one node, but not over fences, which are 1.5 high.
  Walker() {
    properties.physical = true;
    properties.collisionbox = {-0.4, 0, -0.4, 0.4, 0.9, 0.4};
    properties.stepheight = 1.1;
  }
  void on_activate(const std::string&, double) override { object.set_acceleration({0, -9.81, 0}); }
  void on_step(double dtime, const MoveResult& moved) override {
    // Axis 1 is the vertical one. The ground is met all the time and must not turn the walker;
    // only walls, fences and other things at its sides do.
    for (const Collision& met : moved.collisions)
      if (met.axis != 1) object.set_yaw(server->random.between(0, 6.28));
    // In the air the velocity is left alone, or the walker would lose the speed of its fall at
    // each step.
    if (moved.touching_ground) object.set_velocity(yaw_dir(object.yaw()) * 3);
    // Starts at 0, so the first step already looks around; after that it happens about once a
    // second, or about every tenth step of 0.1 s.
    if ((look_around -= dtime) > 0) return;
    look_around = 1;
    benchmark::DoNotOptimize(server->objects.objects_near(object.pos(), 8).size());
  }
  double look_around = 0;
};

/// A creature with a will: wanders, flees from players, and comes to what it likes.
struct Cow : velmora::Mob {
  // Defined further down, because it uses the table of utilities, whose functions need the
  // complete type first.
  Cow();
};
// Installs a function that keeps a reference to the cow and returns false each time, so it never
// reports an end of its own. While an action is under way it does nothing; otherwise chance picks
// between a pause and a walk to a new place.
void wander(Cow& self) {
  self.set_utility([&self] {
    if (self.has_action()) return false;
    if (self.server->random.chance(3))
      velmora::action_idle(self);
    else
      velmora::action_move(self, self.get_wander_pos(1, 3));
    return false;
  });
}
// Each new action aims 4 nodes further along the line away from `from`: with the cow at x = 5 and
// the other at x = 2, the goal is x = 9. The reference is captured by value, since the function
// runs after this call has returned.
void flee(Cow& self, ObjectRef from) {
  self.set_utility([&self, from] {
    const Vec3 pos = self.object.pos();
    if (!self.has_action())
      velmora::action_move(self, pos + normalize(pos - from.pos()) * 4, 1, velmora::obstacle_avoidance, 1);
    return !from;
  });
}
// Bids 0.1 whatever the situation, so there is an offer even when no player is near; the other
// bids lie well above it.
velmora::Bid wants_to_wander(Cow&) { return {0.1, wander}; }
// Without a player nearby the bid is an empty one, so player is not dereferenced when null.
velmora::Bid wants_to_flee(Cow& self) {
  Player* const player = velmora::get_nearby_player(self);
  return player ? velmora::Bid{0.6, flee, player->ref()} : velmora::Bid();
}
velmora::Bid wants_to_follow(Cow& self) {
  Player* const player = velmora::get_nearby_player(self);
  return self.follows_wielded_item(player) ? velmora::Bid{0.7, flee, player->ref()} : velmora::Bid();
}
const velmora::Utility kCowUtilities[] = {{wants_to_wander, 0.25}, {wants_to_flee}, {wants_to_follow}};
Cow::Cow() {
  set_hitbox(0.4, 0.9);
  fancy_collide = true;
  utilities = kCowUtilities;
}

/// Goes about in search of food, and would flee.
struct Sheep : critterkit::Mob {
  Sheep() {
    type = critterkit::MobType::animal;
    hp_min = hp_max = 20;
    set_box({-0.4, 0, -0.4, 0.4, 0.9, 0.4});
    view_range = 10;
    follow = "default:apple";
    runaway_from = "player bench:cow";
    stay_near = {"bench:slab", 10};
    // Pasture lays nothing but stone, slabs and fences, so there is no such grass to find there
    // and the land stays as it was built.
    replace_what = kGrass;
    replace_rate = 10;
  }
  static constexpr critterkit::Replacement kGrass[] = {{"bench:grass", "air"}};
};
/// Runs after sheep and does them no harm.
struct Wolf : Sheep {
  // Runs after the constructor of Sheep, so box, health and view range are those of a sheep and
  // only what is set here differs. The empty runaway_from removes the player from what it would
  // flee.
  Wolf() {
    type = critterkit::MobType::monster;
    attack_type = critterkit::AttackType::dogfight;
    attack_animals = true;
    runaway_from = {};
  }
};

/// Hills with slabs and fences on them, walled in, under a player.
struct Pasture {
  // The land is 2 * half nodes wide each way, its outermost nodes being the wall. half must be
  // more than 4, as creatures are placed between 4 - half and half - 4. `package` names one more
  // package to load.
  explicit Pasture(int creatures, std::string_view kind = "bench:walker", int half = 64,
                   const std::string& package = "faunel") {
    ServerOptions options{.seed = 1, .generator = "singlenode"};
    options.packages = all_packages();
    // all_packages() offers more than is needed; this list has to name the bench package too,
    // which is added below.
    options.only = {"default", "player_api", "velmora", "critterkit", "capeforce_mob", package, "bench"};
    options.settings = {{"critterkit_drop_items", "false"}};  // creatures alone are measured
    options.source_folder = source_folder();
    options.packages.push_back(
        {.name = "bench", .init = [](Server& server) {
           const auto box = [&](std::string_view name, Box box) {
             server.content.register_node(
                 name, {.drawtype = DrawType::nodebox, .node_box = {.type = BoxType::fixed, .fixed = {box}}});
           };
           server.content.register_node("bench:stone", {});
           box("bench:slab", {-0.5, -0.5, -0.5, 0.5, 0, 0.5});
           // Reaches half a node into the one above, as a node ends at 0.5.
           box("bench:fence", {-0.125, -0.5, -0.125, 0.125, 1, 0.125});
           server.content.register_entity("bench:walker", Walker());
           server.content.register_entity("bench:cow", Cow());
           critterkit::register_mob(server, "bench:sheep", Sheep());
           critterkit::register_mob(server, "bench:wolf", Wolf());
         }});
    server = std::make_unique<Server>(std::move(options));
    Player& player = server->objects.add_player("ann", {0, 40, 0});
    server->step();
    // Holds y from -16 to 15. The hills end between -4 and 4 and the wall at 10, so the node put
    // on top, at 11 at most, still fits.
    VoxelBuffer buffer(server->world, {-half, -16, -half}, {half - 1, 15, half - 1});
    Random& random = server->random;
    for (int z = -half; z < half; ++z)
      for (int x = -half; x < half; ++x) {
        const bool border = x == -half || x == half - 1 || z == -half || z == half - 1;
        // The waves add up to 4 at most, which leaves the wall at least 6 nodes above the ground,
        // far more than a walker can step up. At x = 0, z = 0 the top is round(0 + 2) = 2.
        const int top = border ? 10 : int(std::round(2 * std::sin(x / 7.0) + 2 * std::cos(z / 5.0)));
        for (int y = -16; y <= top; ++y) buffer.ids[buffer.index({x, y, z})] = server->content.id("bench:stone");
        const char* const on_it = border              ? "air"
                                  : random.chance(20) ? "bench:slab"
                                  : random.chance(60) ? "bench:fence"
                                                      : "air";
        buffer.ids[buffer.index({x, top + 1, z})] = server->content.id(on_it);
      }
    // Until now the nodes are only in the buffer. They must be in the world before the creatures
    // come, or those would fall through.
    buffer.write();
    // Keeps the player up above the pasture, instead of falling among the creatures.
    player.physics.gravity = 0;
    for (int i = 0; i < creatures; ++i) {
      // With wolves every second creature is a sheep: 1,000 give 500 of each. Other kinds stay
      // among themselves.
      const bool is_prey = kind == "bench:wolf" && i % 2;
      // A height of 6 is the top of a fence on the highest ground, 4 + 1 + 1, so nobody starts
      // inside a node.
      server->objects.add_entity({random.between(4 - half, half - 4), 6, random.between(4 - half, half - 4)},
                                 is_prey ? "bench:sheep" : kind);
    }
    // Lets the creatures land and begin to move before anything is timed.
    for (int i = 0; i < 50; ++i) server->step();
  }
  std::unique_ptr<Server> server;
};

/// All that a step costs; 5 ms are allowed for 1,000.
void creatures_step(benchmark::State& state) {
  Pasture pasture(int(state.range(0)));
  for (auto _ : state) pasture.server->objects.step(0.1);
  state.counters["alive"] = double(pasture.server->objects.entities().size());
  // Counts on at least one creature being left.
  state.counters["x"] = pasture.server->objects.entities().at(0).pos().x;
}
BENCHMARK(creatures_step)->Arg(100)->Arg(1000)->Arg(4000)->Unit(benchmark::kMillisecond);

/// Shoulder to shoulder in a pen of 16 x 16 nodes.
void creatures_in_pen_step(benchmark::State& state) {
  // half = 9 gives x from -9 to 8, which is 18 nodes, 16 without the walls. The creatures start
  // between -5 and 5, about ten to a node.
  Pasture pasture(1000, "bench:walker", 9);
  for (auto _ : state) pasture.server->objects.step(0.1);
  state.counters["alive"] = double(pasture.server->objects.entities().size());
}
BENCHMARK(creatures_in_pen_step)->Unit(benchmark::kMillisecond);

/// The same for creatures of the mob engine: at most 1.3 times as long.
void mobs_step(benchmark::State& state) {
  Pasture pasture(int(state.range(0)), "bench:cow");
  for (auto _ : state) pasture.server->objects.step(0.1);
  state.counters["alive"] = double(pasture.server->objects.entities().size());
  state.counters["x"] = pasture.server->objects.entities().at(0).pos().x;
}
BENCHMARK(mobs_step)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

/// Creatures that graze, and as many that hunt as are hunted: at most 1.2 times as long.
void critters_step(benchmark::State& state) {
  // Argument 0 gives 1,000 sheep, 1 gives 500 wolves and 500 sheep.
  Pasture pasture(1000, state.range(0) ? "bench:wolf" : "bench:sheep");
  for (auto _ : state) pasture.server->objects.step(0.1);
  state.counters["alive"] = double(pasture.server->objects.entities().size());
  int hunting = 0;
  // Only bench:wolf is asked for, which is registered as a Wolf, so the type fits; each one that
  // is attacking adds 1.
  for (const ObjectRef& one : pasture.server->objects.entities("bench:wolf"))
    hunting += one.entity<Wolf>()->state == critterkit::State::attack;
  state.counters["hunting"] = hunting;
}
BENCHMARK(critters_step)->ArgName("hunting")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

/// Characters, who only walk: no longer than the simple creatures.
void wanderers_step(benchmark::State& state) {
  Pasture pasture(int(state.range(0)), "capeforce_mob:hulk");
  for (auto _ : state) pasture.server->objects.step(0.1);
  state.counters["alive"] = double(pasture.server->objects.entities().size());
}
BENCHMARK(wanderers_step)->Arg(1000)->Unit(benchmark::kMillisecond);

/// Farm animals of all kinds: at most twice as long as the simple creatures.
void farm_animals_step(benchmark::State& state) {
  // An empty pasture: its own 50 steps pass before there are animals, so 50 more follow once they
  // are in.
  Pasture pasture(0);
  const char* const kinds[] = {"faunel:chicken",  "faunel:cow",   "faunel:pig",
                               "faunel:reindeer", "faunel:sheep", "faunel:turkey"};
  Random& random = pasture.server->random;
  for (int i = 0; i < 1000; ++i)
    pasture.server->objects.add_entity({random.between(-60, 60), 6, random.between(-60, 60)}, kinds[i % 6]);
  for (int i = 0; i < 50; ++i) pasture.server->step();
  for (auto _ : state) pasture.server->objects.step(0.1);
  state.counters["alive"] = double(pasture.server->objects.entities().size());
}
BENCHMARK(farm_animals_step)->Unit(benchmark::kMillisecond);

/// Animals of all eighteen kinds, in their places: at most twice as long as the simple creatures.
void all_animals_step(benchmark::State& state) {
  Pasture pasture(0);
  Server& server = *pasture.server;
  // A basin of 40 x 40 nodes and 9 deep takes the place of whatever hills, slabs and fences were
  // there. The stone below -4 stays as its floor.
  for (int x = 20; x < 60; ++x)
    for (int z = 20; z < 60; ++z)
      for (int y = -4; y <= 4; ++y) server.world.set_node({x, y, z}, "default:water_source");
  const char* const fliers[] = {"bat", "owl", "song_bird"};
  const char* const walkers[] = {"cat", "chicken", "cow",      "fox",   "grizzly_bear", "horse", "opossum",
                                 "pig", "rat",     "reindeer", "sheep", "turkey",       "wolf"};
  Random& random = server.random;
  const auto add = [&](const char* kind, Vec3 pos) { server.objects.add_entity(pos, std::string("faunel:") + kind); };
  for (int i = 0; i < state.range(0); ++i) {
    // 0 and 1 live in the water, 2 to 4 fly, 5 to 17 walk: 2 + 3 + 13 = 18. For example, i = 23
    // gives kind 5, a cat. Those on land and in the air start at x = 15 at most, short of the
    // basin at 20.
    const int kind = i % 18;
    if (kind < 2)
      add(kind ? "frog" : "tropical_fish", {random.between(22, 58), 0, random.between(22, 58)});
    else if (kind < 5)
      add(fliers[kind - 2], {random.between(-60, 15), 14, random.between(-60, 60)});
    else
      add(walkers[kind - 5], {random.between(-60, 15), 6, random.between(-60, 60)});
  }
  for (int i = 0; i < 50; ++i) server.step();
  for (auto _ : state) server.objects.step(0.1);
  state.counters["alive"] = double(server.objects.entities().size());
}
BENCHMARK(all_animals_step)->Arg(1000)->Arg(4000)->Iterations(300)->Unit(benchmark::kMillisecond);

/// All kinds of a collection, each in water, in the air or on land as it lives. The simple creatures are the measure:
/// at most 1.2 times as long for beastmere, twice for skytrove.
void collection_step(benchmark::State& state, const std::string& package) {
  // The package takes the place of faunel among those that are loaded; otherwise its kinds would
  // not be found below.
  Pasture pasture(0, "bench:walker", 64, package);
  Server& server = *pasture.server;
  for (int x = 20; x < 60; ++x)
    for (int z = 20; z < 60; ++z)
      for (int y = -4; y <= 4; ++y) server.world.set_node({x, y, z}, "default:water_source");
  std::vector<std::pair<std::string, const critterkit::Mob*>> kinds;
  // find_kind() gives null for entities that are no creatures of critterkit. The colon keeps out
  // packages whose names merely begin alike.
  for (const EntityDef& def : server.content.entities())
    if (const critterkit::Mob* const kind = critterkit::find_kind(server.content, def.name);
        kind && def.name.starts_with(package + ':'))
      kinds.emplace_back(def.name, kind);
  Random& random = server.random;
  for (size_t i = 0; i < 1000; ++i) {
    // The package must have registered at least one kind, or this would divide by zero.
    const auto& [name, kind] = kinds[i % kinds.size()];
    // A kind swims if a node that it flies in has "water" in its name. This is tested before
    // `fly`, so that swimmers are put into the basin and not into the air at 14.
    const bool swims = join(NameList(kind->fly_in), " ").find("water") != std::string::npos;
    server.objects.add_entity(swims ? Vec3{random.between(22, 58), 0, random.between(22, 58)}
                                    : Vec3{random.between(-60, 15), kind->fly ? 14.0 : 6.0, random.between(-60, 60)},
                              name);
  }
  for (int i = 0; i < 50; ++i) server.step();
  for (auto _ : state) server.objects.step(0.1);
  state.counters["alive"] = double(server.objects.entities().size());
}
BENCHMARK_CAPTURE(collection_step, beastmere, "beastmere")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(collection_step, skytrove, "skytrove")->Unit(benchmark::kMillisecond);

/// A search that gives up when it has looked at as many cells as it may; 0.2 ms are allowed.
void path_search_gives_up(benchmark::State& state) {
  Pasture pasture(1, "bench:cow");
  // So much time is allowed that the limit of cells ends the search, not the clock.
  pasture.server->packages.get<velmora::Velmora>().a_star_alloted_time = 1e9;
  Cow& cow = *pasture.server->objects.entities("bench:cow").at(0).entity<Cow>();
  const Vec3 pos = cow.object.pos();
  // Goes 40 nodes towards the other side, so the goal stays within the walls: from x = 50 to 10,
  // from x = -50 to -10.
  const Vec3 goal = pos + Vec3{0, -8, 0} + Vec3{pos.x > 0 ? -40.0 : 40.0, 0, 0};  // in the rock
  size_t found = 0;
  // Nothing steps here, so the cow stays put and each run searches the same way. The sum is 0 only
  // if every search returned an empty path.
  for (auto _ : state) found += velmora::pathfinder::find_path(cow, pos, goal).size();
  state.counters["found"] = double(found);
}
BENCHMARK(path_search_gives_up)->Unit(benchmark::kMicrosecond);

}  // namespace
