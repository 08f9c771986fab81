/*
 * Each test runs a whole server in this process, most of them through a `TestWorld`, whose setup
 * callback registers content as a package does and runs again after every `restart`. Time moves
 * only by scripted steps of 0.1 seconds unless a test gives another length, so results can be
 * compared exactly. The `Server` tests look at the order of work, at errors and at the choice of
 * packages; the `Saving` tests change a world, restart it and compare what came back.
 * `restart(true)` drops what was not yet saved, while a plain `restart()` saves first.
 */
#include "engine/server/server.h"

#include <filesystem>
#include <fstream>

#include "engine/server/test_world.h"

using namespace engine;

namespace {

using Lines = std::vector<std::string>;

// The registered object is a local that goes out of scope, so live entities are copies of it. They
// share `seen` through the pointer, while `fails` belongs to one entity and can be set on it
// alone.
struct Reporter final : Entity {
  std::shared_ptr<Lines> seen;
  bool fails = false;
  void on_step(double, const MoveResult&) override {
    if (fails) throw std::runtime_error("stumbles");
    seen->push_back("entity");
  }
};

/// Loading a package that throws or registers nonsense.
std::string loading_error(std::function<void(Server&)> init) {
  // The package is called `broken`, so that the tests can look for its name in the message.
  ServerOptions options{
      .generator = "flat", .packages = {{.name = "broken", .init = std::move(init)}}, .clock = scripted_clock()};
  try {
    // Loading happens inside the constructor, so a mistake in `init` or in an `on_packages_loaded`
    // callback comes out here as an exception.
    Server server(std::move(options));
  } catch (const std::exception& e) {
    return e.what();
  }
  // Reached only when nothing was thrown; callers compare with this text to tell success from an
  // error.
  return "it loads";
}

}  // namespace

TEST(Server, StepsInOrder) {
  const auto seen = std::make_shared<Lines>();
  TestWorld world([&](Server& server) {
    // Scheduled while loading, so it is due in the very first step.
    server.after(0, [=] { seen->push_back("first job"); });
    server.on_packages_loaded([=] { seen->push_back("loaded"); });
    server.on_step([=, &server](double) {
      seen->push_back("on_step");
      // Every step schedules a job for the next one. A job that ran in its own step would show up
      // in the first list below, which has none.
      server.after(0, [=] { seen->push_back("job"); });
    });
    Reporter reporter;
    reporter.seen = seen;
    server.content.register_entity("test:reporter", reporter);
    server.content.override_item(
        "test:dirt", [&](ItemDef& def) { def.on_timer = [=](Pos, double) { return seen->push_back("timer"), true; }; });
    server.content.register_block_modifier(
        {.label = "look", .nodenames = {"test:dirt"}, .interval = 0.1, .action = [=](Pos, const Node&, int, int) {
           seen->push_back("modifier");
         }});
  });
  // Making the `TestWorld` has already taken one step: `loaded` comes before it, then the step's
  // callbacks, then the job that was waiting.
  EXPECT_EQ(*seen, (Lines{"loaded", "on_step", "first job"}));
  world.join();
  world.put({2, 1, 2}, "test:dirt");
  world->world.timer({2, 1, 2}).start(0.1);
  ASSERT_TRUE(world->objects.add_entity({1, 1, 1}, "test:reporter"));
  world.wait(0.1);
  // What the step before noted is dropped, so that the list holds exactly one step with everything
  // in place.
  seen->clear();
  world.wait(0.1);
  EXPECT_EQ(*seen, (Lines{"on_step", "job", "entity", "timer", "modifier"}));
}

TEST(Server, ChunksKeepWhatTheySayWhileTheirCallbacksAskForMore) {
  std::vector<size_t> heights;
  TestWorld world([&](Server& server) {
    server.on_chunk_generated([&](Pos min, Pos, uint64_t) {
      // Chunks near the origin are not what is tested here and would add entries of their own.
      if (min.x < 1000) return;
      // The outer chunk starts at or above 1000 and at or below 1010, so it asks for its neighbour
      // 80 nodes on. That one starts at 1080 or beyond and asks for nothing, which ends the
      // recursion.
      if (min.x < 1080) server.world.generate_area(min + Pos{80, 0, 0}, min + Pos{80, 0, 0});
      heights.push_back(server.mapgen.chunk_heights().size());
    });
  });
  world->world.generate_area({1010, 0, 0}, {1010, 0, 0});
  // A chunk has 80 * 80 = 6400 columns. The inner callback notes its size first; the outer one
  // reads the heights only after the inner chunk is done, and must still find its own.
  EXPECT_EQ(heights, (std::vector<size_t>{6400, 6400}));
}

TEST(Server, JobsRunInTimeAndNeverInTheirOwnStep) {
  TestWorld world;
  Lines seen;
  // Captures the bare pointer, which is fine for the string literals passed here.
  const auto job = [&](const char* name) { return [&seen, name] { seen.emplace_back(name); }; };
  world->after(0.3, job("third"));
  world->after(0.2, [&] {
    seen.emplace_back("second");
    world->after(0, job("next"));
  });
  world->after(0.2, job("tie"));
  world->after(0, job("first"));
  // One row for each step. Equal times keep the order of scheduling, hence `second` before `tie`.
  // `next`, asked for at 0.2 with no delay, runs a step later and still before `third`, though
  // that was scheduled long before. The empty row shows that jobs run once.
  const Lines want[] = {{"first"}, {"second", "tie"}, {"next", "third"}, {}};
  for (const Lines& step : want) {
    seen.clear();
    world.wait(0.1);
    EXPECT_EQ(seen, step);
  }
}

TEST(Server, AnErrorGivesUpOneCallOnly) {
  const auto seen = std::make_shared<Lines>();
  TestWorld world([&](Server& server) {
    server.on_step([](double) { throw std::runtime_error("slips"); });
    server.on_step([=](double) { seen->push_back("on_step"); });
    Reporter reporter;
    reporter.seen = seen;
    server.content.register_entity("test:reporter", reporter);
  });
  // The step taken while the world was made gives one error already, named after the package and
  // the callback list.
  EXPECT_EQ(world.take_errors(), Lines{"test: error in on_step: slips"});
  world.join();
  world.wait(0.1);
  world->objects.add_entity({1, 1, 1}, "test:reporter");
  const ObjectRef failing = world->objects.add_entity({1, 1, 1}, "test:reporter");
  failing.entity<Reporter>()->fails = true;
  // Clears the errors of the steps so far, so that the count below covers three steps only.
  world.take_errors();
  seen->clear();
  world.wait(0.3);
  EXPECT_EQ(std::count(seen->begin(), seen->end(), "entity"), 3);
  EXPECT_EQ(std::count(seen->begin(), seen->end(), "on_step"), 3);
  const Lines errors = world.take_errors();
  // Three steps give three errors from `on_step`, which is called again each time, and one from
  // the failing entity: 3 + 1 = 4.
  EXPECT_EQ(errors.size(), 4u) << "the failing entity sleeps after its first error";
}

TEST(Server, MistakesStopLoading) {
  EXPECT_EQ(loading_error([](Server&) { throw std::runtime_error("no wood"); }), "broken: no wood");
  // A package may not register names under another's prefix; the message has to name both the
  // package and the item.
  const std::string message = loading_error([](Server& s) { s.content.register_node("other:stone", {}); });
  EXPECT_NE(message.find("broken"), std::string::npos) << message;
  EXPECT_NE(message.find("other:stone"), std::string::npos) << message;
  EXPECT_NE(loading_error([](Server& s) { s.on_packages_loaded([] { throw std::runtime_error("too late"); }); }),
            "it loads");
}

TEST(Saving, AThingIsInOnePlaceAfterACrash) {
  TestWorld world;
  const Pos chest{2, 1, 2};
  auto ann = world.join();
  world.put(chest, "test:chest");
  ann.hold("test:coal 60");
  ASSERT_TRUE(world->save());
  // Fifty steps of 0.1 seconds are the five seconds within which a save is due, so the counts lie
  // well before, right around and well after it.
  for (const int steps : {7, 49, 50, 51, 120}) {
    for (int i = 0; i < steps; ++i) {
      // Two moves into the chest, then one back, so both directions are under way whenever a save
      // falls. 120 steps would carry 40 * 2 = 80 coal over, more than there is; adding just what
      // `remove` answers keeps the total right when a side runs short.
      const bool back = i % 3 == 2;
      Inventory& mine = *ann->inventory();
      Inventory& chests = world->world.meta(chest).inventory();
      (back ? mine : chests).add("main", (back ? chests : mine).remove("main", "test:coal 2"));
      world->step();
    }
    world.restart(true);
    world.join();
    world->world.load_area(chest, chest);
    const auto& stored = world->world.meta(chest).inventory().get_list("main");
    int in_chest = 0;
    for (const ItemStack& stack : stored) in_chest += stack.count();
    // Player and chest must come from the same save. Were one older than the other, coal would be
    // doubled or lost and the sum would not be 60.
    EXPECT_EQ(ann.count("test:coal") + in_chest, 60) << "after " << steps << " steps";
    if (steps > 50) {
      EXPECT_GT(in_chest, 0) << "nothing was saved in over five seconds";
    }
  }
}

TEST(Saving, WhatAPackageKeepsInMemoryIsOfTheSameMoment) {
  int bag = 0;
  TestWorld world([&](Server& server) {
    // `bag` belongs to the test and outlives a crash, so each load has to set it back to what was
    // stored.
    bag = int(server.storage().get_int("bag"));
    server.on_save([&] { server.storage().set_int("bag", bag); });
  });
  auto ann = world.join();
  ann.hold("test:coal 60");
  ASSERT_TRUE(world->save());
  Random chance(1);
  std::set<int> seen;
  for (int crash = 0; crash < 200; ++crash) {
    for (int64_t steps = chance(1, 120); steps > 0; --steps) {
      // Both random numbers are drawn in either case. `full` is capped by what the bag holds, so
      // it never goes below zero.
      if (const int full = std::min<int>(bag, int(chance(0, 9))); chance(0, 1)) {
        bag -= full;
        ann->inventory()->add("main", ItemStack("test:coal", full));
      } else {
        bag += ann->inventory()->remove("main", ItemStack("test:coal", int(chance(1, 9)))).count();
      }
      world->step();
    }
    world.restart(true);
    world.join();
    // Holds only if `on_save` runs for the same save that stores the inventory; a bag stored a
    // step earlier or later would break the sum.
    ASSERT_EQ(ann.count("test:coal") + bag, 60) << "crash " << crash;
    seen.insert(bag);
  }
  // Guards against a world that never saves: it would return to an empty bag each time and pass
  // the check above.
  EXPECT_GT(seen.size(), 9u);
}

TEST(Saving, LandLivesThroughAnAbsenceOnce) {
  std::vector<double> absences;
  // Rounded, because the short steps around an absence add fractions of a second.
  const auto age = [&](Pos, const Node&, double away) { absences.push_back(std::round(away)); };
  TestWorld world([&](Server& server) {
    server.content.register_load_modifier(
        {.name = "test:age", .nodenames = "test:chest", .every_load = true, .action = age});
  });
  world.put({0, 1, 0}, "test:chest");
  const auto visit = [&] { return world.join(), world.wait(9); };
  const auto stay_away = [&](double seconds) {
    // After a restart nobody is here, so there is nobody to send away. Otherwise one short step
    // passes between the leaving and the long absence.
    if (world->get_player_by_name("ann")) {
      world->clients().leave("ann");
      world.wait(0.1);
    }
    world->step(seconds);
  };
  visit();
  stay_away(1000);
  visit();  // the land wakes, and changes in nothing
  // The crash follows a visit that changed no node. That the 1000 seconds were dealt with must be
  // stored even so, or the next visit would report them again together with the 50.
  world.restart(true);
  stay_away(50);
  visit();
  stay_away(70);
  world.restart(true);
  visit();
  EXPECT_EQ(absences, (std::vector<double>{0, 1000, 50, 70}));
}

TEST(Saving, AFullDiskLosesNothing) {
  TestWorld world;
  auto ann = world.join();
  world->storage_engine->fail_writes(true);
  ann.hold("test:coal 3");
  world->write_world_file("notes.txt", "found coal");
  EXPECT_FALSE(world->save());
  // Longer than the five seconds between saves, so the server's own attempts fail as well.
  world.wait(6);
  EXPECT_EQ(world->read_world_file("notes.txt"), "found coal");
  world->storage_engine->fail_writes(false);
  EXPECT_TRUE(world->save());
  EXPECT_FALSE(world.take_errors().empty());
  // A crash, so coal and notes can only come from the save that succeeded after the failures.
  world.restart(true);
  world.join();
  EXPECT_EQ(ann.count("test:coal"), 3);
  EXPECT_EQ(world->read_world_file("notes.txt"), "found coal");
}

TEST(Saving, CallbacksStoreInTheirOwnPackagesName) {
  std::set<std::string> stored;
  TestWorld world([&](Server& server) {
    // Reads the keys at each load, as the package itself. A callback that had stored under another
    // name would be missing from the set.
    for (const auto& [key, text] : server.storage().all()) stored.insert(key);
    const auto note = [&server](const char* what) {
      // Takes any arguments and answers false, so one helper fits all the callback signatures
      // below.
      return [&server, what](auto&&...) { return server.storage().set(what, "1"), false; };
    };
    server.content.register_node("test:diary", {.walkable = false,
                                                .floodable = true,
                                                .on_construct = note("construct"),
                                                .on_destruct = note("destruct"),
                                                .after_destruct = note("after destruct"),
                                                .on_timer = note("timer"),
                                                .on_flood = note("flood")});
    const auto stream = [&](const char* name, LiquidType type) {
      server.content.register_node(name, {.walkable = false,
                                          .liquidtype = type,
                                          .liquid_alternative_source = "test:spring",
                                          .liquid_alternative_flowing = "test:stream"});
    };
    stream("test:spring", LiquidType::source);
    stream("test:stream", LiquidType::flowing);
    server.content.register_block_modifier(
        {.label = "write", .nodenames = "test:diary", .interval = 1, .action = note("modifier")});
    server.content.register_load_modifier(
        {.label = "read", .name = "test:read", .nodenames = "test:diary", .every_load = true, .action = note("load")});
    server.after(0, note("job"));
  });
  for (int life = 0; life < 2; ++life) {
    world.join();
    world.put({2, 1, 0}, "test:diary");
    world->world.timer({2, 1, 0}).start(1);
    world.wait(2);
    if (life == 0) world.restart();
  }
  // Two nodes away from the diary, so that the stream has to reach and flood it.
  world.put({0, 1, 0}, "test:spring");
  world.wait(3);
  world.restart();
  EXPECT_EQ(stored, (std::set<std::string>{"after destruct", "construct", "destruct", "flood", "job", "load",
                                           "modifier", "timer"}));
}

TEST(Saving, DamagedRecordsAreNamed) {
  TestWorld world;
  // Taking just the leading digits would give seed 12 and quietly continue as a different world;
  // loading must stop and quote the record instead.
  world->set_world_setting("seed", "12x4");
  try {
    world.restart();
    FAIL() << "a world with another seed";
  } catch (const StorageError& e) {
    EXPECT_NE(std::string(e.what()).find("\"setting:seed\" is damaged; it says \"12x4\""), std::string::npos)
        << e.what();
  }
}

TEST(Saving, PlayersAndTheWorldsRecordsComeBack) {
  std::optional<int64_t> last_login;
  std::string stored;
  TestWorld world([&](Server& server) {
    server.on_join([&](Player&, std::optional<int64_t> last) { last_login = last; });
    PackageStorage storage = server.storage();
    stored = storage.get("visits");
    storage.set_int("visits", storage.get_int("visits") + 1);
    // The second life asks for the other family first, so the numbers checked below show that
    // `rail` kept its 1 and was not counted afresh.
    server.raillike_group(stored.empty() ? "rail" : "gunpowder");
    // This is 2^53 + 1, which a double cannot hold; it comes back intact only if integers never
    // pass through one.
    storage.set_int("large", 9007199254740993);
    EXPECT_EQ(storage.get_int("large"), 9007199254740993);
  });
  auto ann = world.join();
  EXPECT_EQ(last_login, std::nullopt);
  ann->set_pos({3, 0.5, -2});
  ann->set_look_yaw(1);
  ann->set_hp(7);
  ann->meta().set("home", "(1,2,3)");
  ann.hold("test:pick 1 300");
  world->set_privileges("ann", {"interact", "give"});
  world->time.set_time_of_day(0.7);
  world->time.hold_time_of_day(true);
  const auto sound = world->play_sound("bell");
  world.wait(1);
  const double time = world->game_time();
  world.restart();
  EXPECT_EQ(stored, "1");
  EXPECT_EQ(world->raillike_group("rail"), 1);
  EXPECT_EQ(world->raillike_group("gunpowder"), 2);
  // The extra 0.1 is the step that making the world takes.
  EXPECT_NEAR(world->game_time(), time + 0.1, 1e-9);
  EXPECT_EQ(world->time_of_day(), 0.7);
  EXPECT_TRUE(world->has_privilege("ann", "give")) << "of a player who isn't here";
  // Handles go on rising after a restart, so an old one never means a new sound.
  EXPECT_GT(*world->play_sound("bell"), *sound);
  world.join();
  EXPECT_TRUE(last_login);
  EXPECT_EQ(ann->pos(), (Vec3{3, 0.5, -2}));
  EXPECT_EQ(ann->look_yaw, 1);
  EXPECT_EQ(ann->hp(), 7);
  EXPECT_EQ(ann->meta().get("home"), "(1,2,3)");
  EXPECT_EQ(ann->wielded_item().to_string(), "test:pick 1 300");
}

TEST(Saving, PlainFilesAreTakenIn) {
  // The process id keeps test runs at the same time out of each other's folder.
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("taken_in_" + std::to_string(getpid()));
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "beds.txt") << "old beds";
  std::ofstream(folder / "README.md") << "nobody asks";
  const auto open = [&] {
    return std::make_unique<Server>(ServerOptions{.folder = folder, .generator = "singlenode"});
  };
  auto server = open();
  EXPECT_EQ(server->read_world_file("beds.txt"), "old beds");
  // Names that lead out of the folder are answered with nothing when read, and throw when written.
  EXPECT_EQ(server->read_world_file("../beds.txt"), std::nullopt);
  EXPECT_THROW(server->write_world_file("../beds.txt", "x"), std::invalid_argument);
  server->write_world_file("beds.txt", "new beds");
  // Destroying the server saves and closes the world; only then can the files be checked and the
  // folder opened again.
  server = nullptr;
  EXPECT_TRUE(std::filesystem::exists(folder / "beds.txt.taken"));
  EXPECT_FALSE(std::filesystem::exists(folder / "beds.txt"));
  // Only files that somebody asked for are taken in.
  EXPECT_TRUE(std::filesystem::exists(folder / "README.md"));
  server = open();
  EXPECT_EQ(server->read_world_file("beds.txt"), "new beds");
  server->keep_unreadable("beds.txt", "garbage");
  EXPECT_EQ(server->read_world_file("beds.txt.unreadable"), "garbage");
  server = nullptr;
  std::filesystem::remove_all(folder);
}

TEST(Server, AWorldKeepsItsPackages) {
  struct Case {
    std::vector<std::string> only, with, without;
    std::string loaded;
  };
  // The database lives in the lambda, so each call opens the same world again and finds the choice
  // of packages made before.
  const auto loaded = [shared = std::shared_ptr<Database>(memory_database())](const Case& c) {
    std::string names;
    std::vector<PackageInfo> packages = {{.name = "wood"},
                                         {.name = "boats", .needs = "wood"},
                                         {.name = "quarry", .off = true, .first = true},
                                         {.name = "desert", .off = true, .generator = "flat"}};
    for (PackageInfo& package : packages)
      package.init = [&names, name = package.name](Server&) { names += std::string(name) + " "; };
    Server server({.memory = shared,
                   .generator = "singlenode",
                   .packages = packages,
                   .only = c.only,
                   .with = c.with,
                   .without = c.without,
                   .clock = scripted_clock()});
    return names;
  };
  // The order of the rows matters, since each starts from what the one before left. `quarry` stays
  // on once chosen until `only` replaces the choice. Without `wood`, `boats` cannot load either,
  // and asking for `boats` later brings `wood` back. `desert` has a generator other than this
  // world's and is left out.
  const Case cases[] = {
      {{}, {}, {}, "wood boats "},
      {{}, {"quarry"}, {}, "quarry wood boats "},
      {{}, {}, {}, "quarry wood boats "},
      {{"wood"}, {}, {}, "wood "},
      {{}, {}, {}, "wood "},
      {{}, {"boats"}, {}, "wood boats "},
      {{}, {}, {"wood"}, ""},
      {{}, {}, {}, ""},
      {{}, {"boats"}, {}, "wood boats "},
      {{}, {"desert"}, {}, "wood boats "},  // a world of its own
  };
  for (const Case& c : cases) EXPECT_EQ(loaded(c), c.loaded);
}

TEST(Server, EqualInputGivesEqualOutput) {
  const auto setup = [](Server& server) {
    server.content.register_block_modifier({.label = "grow",
                                            .nodenames = {"test:dirt"},
                                            .interval = 0.5,
                                            .chance = 3,
                                            .action = [&server](Pos pos, const Node&, int, int) {
                                              server.play_sound("grow", {.pos = Vec3(pos)});
                                              server.world.set_node(up(pos, int(server.random(1, 3))), "test:sand");
                                            }});
  };
  TestWorld worlds[2]{TestWorld(setup), TestWorld(setup)};
  std::string told[2];
  for (int i = 0; i < 2; ++i) worlds[i].join();
  for (int i = 0; i < 2; ++i)
    for (int x = -3; x <= 3; ++x) worlds[i].put({x, 0, 5}, "test:dirt");
  for (int second = 0; second < 20; ++second)  // taking turns, so that anything shared would show
    for (int i = 0; i < 2; ++i) worlds[i].wait(1);
  for (int i = 0; i < 2; ++i) {
    for (const Effect& effect : worlds[i]->take_effects())
      told[i] += number_text(effect.time) + " " + effect.line + "\n";
    // The next random number also shows a difference in draws that left no trace in the effects.
    told[i] += std::to_string(worlds[i]->random.next());
  }
  // Two empty texts would be equal too, so there has to be something to compare.
  EXPECT_GT(told[0].size(), 500u);
  EXPECT_EQ(told[0], told[1]);
}
