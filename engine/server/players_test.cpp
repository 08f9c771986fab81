/*
 * Plays whole scenes on a small server and checks what players, callbacks and the database see of
 * them. A `TestWorld` takes a function that registers callbacks, nodes or commands before anybody
 * joins; players then click, talk and submit forms, and `wait` lets time pass for what happens in
 * steps. Many expectations rest on two facts of this world: the ground's top is at y 0.5, and full
 * health is 20. `restart` brings up the server again on the same database, which shows what was
 * really stored.
 */
#include "engine/server/test_world.h"

using namespace engine;

namespace {

using Lines = std::vector<std::string>;

}  // namespace

TEST(Placement, TheLastThatMovesThePlayerWins) {
  struct Case {
    const char* name;
    std::string spawnpoint;
    // Without a position the callback leaves the player where he is and just answers.
    std::vector<std::pair<std::optional<Vec3>, bool>> callbacks;  // where it moves the player, and its answer
    Vec3 want;
  };
  const Vec3 ground{0, 0.5, 0}, a{10, 0.5, 0}, b{20, 0.5, 0};
  const Case cases[] = {
      {"nobody: the nearest ground", "", {}, ground},
      {"the setting", "10,0.5,0", {}, a},
      {"a package over the setting", "10,0.5,0", {{b, true}}, b},
      {"the last one, whatever they answer", "", {{a, true}, {b, false}}, b},
      {"placed without a move", "", {{std::nullopt, true}}, ground},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    TestWorld world({.more =
                         [&](Server& server) {
                           for (const auto& [to, answer] : c.callbacks) {
                             const auto callback = [to = to, answer = answer](Player& player) {
                               if (to) player.set_pos(*to);
                               return answer;
                             };
                             // The same callback serves both events, so each case goes through
                             // `place` twice, once as a newcomer and once from the grave.
                             server.on_first_join(callback);
                             server.on_respawn(callback);
                           }
                         },
                     .settings = {{"static_spawnpoint", c.spawnpoint}}});
    auto ann = world.join();
    EXPECT_EQ(ann->pos(), c.want);
    const Vec3 grave{-5, 0.5, -5};
    ann->set_pos(grave);
    ann->set_hp(0);
    EXPECT_TRUE(ann.clients().submit(*ann, {{"respawn", ""}}));
    // Who is said to be placed without a move stays where he died. On joining that same answer
    // left him on the ground, where he had been added.
    EXPECT_EQ(ann->pos(), std::string_view(c.name).starts_with("placed") ? grave : c.want);
  }
}

TEST(Placement, NotOutsideTheWorld) {
  TestWorld world({.settings = {{"static_spawnpoint", "0,50000,0"}}});
  // A point beyond the world is dropped from the settings altogether, so the search from the
  // middle decides.
  EXPECT_FALSE(world->settings.get("static_spawnpoint"));
  EXPECT_EQ(world.join()->pos(), (Vec3{0, 0.5, 0}));
}

TEST(Joining, AWorldThatCannotBeReadLetsNobodyInByHalf) {
  struct Worn : Database {
    std::unique_ptr<Database> whole = memory_database();
    bool unreadable = false;
    std::optional<std::string> get(const RecordKey& key) override {
      // Just blocks fail. The player's record can still be read, so `join` gets far enough to have
      // added him before it throws.
      if (unreadable && key.first == Store::blocks) throw StorageError("disk I/O error");
      return whole->get(key);
    }
    std::vector<std::string> keys(Store store, std::string_view prefix) override { return whole->keys(store, prefix); }
    void write(const std::map<RecordKey, std::optional<std::string>>& records) override { whole->write(records); }
  };
  const auto disk = std::make_shared<Worn>();
  TestWorld world({.memory = disk});
  world.join().hold("test:coal");
  // Starts with no blocks in memory, so that joining has to read them from the disk.
  world.restart();
  disk->unreadable = true;
  EXPECT_THROW(world->clients().join("ann"), StorageError);
  // He had been added by then; `take_out` must have removed him again.
  EXPECT_TRUE(world->get_connected_players().empty());
  disk->unreadable = false;
  // The coal is still there because the failed join stored nothing over his record.
  EXPECT_EQ(world.join()->wielded_item(), "test:coal");
}

TEST(Joining, DamagedNumbersCountAsNotStored) {
  TestWorld world;
  world.join().leave();
  for (const char* const hp : {"1e300", "-5", "nan"}) {
    // The position is good, so he is restored rather than placed as a newcomer. Each damaged
    // number must then fall back to what a fresh player has, and 1e300 must not reach a cast to an
    // integer.
    world->storage_engine->put(Store::players, "ann",
                               std::string("return {pos={x=0,y=1,z=0},hp=") + hp + ",breath=-1e300,last_login=1e300}");
    TestPlayer ann = world.join();
    EXPECT_EQ(ann->hp(), 20) << hp;
    EXPECT_EQ(ann->breath, 15);
    // Leaving stores him again, so it has to come before the next round's `put`.
    ann.leave();
  }
}

TEST(Placement, NotInsideWhatWasBuiltThere) {
  TestWorld world;
  for (int y = 1; y <= 3; ++y) world.put({0, y, 0}, "test:stone");
  // Four places beside the column are equally near. The search goes up from -8 in x, meets -1
  // first, and keeps it.
  EXPECT_EQ(world.join()->pos(), (Vec3{-1, 0.5, 0}));
  // Reaches 9 to each side, one more than `room_at` looks, so no place beside is left and it has
  // to go up: 0.5 and three nodes of stone give 3.5.
  for (int x = -9; x <= 9; ++x)
    for (int z = -9; z <= 9; ++z)
      for (int y = 1; y <= 3; ++y) world.put({x, y, z}, "test:stone");
  EXPECT_EQ(world.join("bob")->pos(), (Vec3{0, 3.5, 0}));
}

TEST(Health, DeathComesOnceAndEndsWithItsForm) {
  Lines seen;
  TestWorld world([&](Server& server) {
    server.on_health_change(
        [&](Player&, int change, const HealthReason& why) { seen.push_back(why.type + " " + std::to_string(change)); });
    server.on_death([&](Player& player, const HealthReason& why) {
      seen.push_back("death by " + why.type);
      // Neither a second death nor a punch from within the death callback may start another death
      // or add a line to `seen`.
      player.set_hp(0);
      player.ref().punch({.tool_capabilities = {.damage_groups = {{"fleshy", 5}}}});
    });
    // The comma notes the line and then answers false, so the default placing still runs.
    server.on_respawn([&](Player& player) { return seen.push_back("respawn " + std::to_string(player.hp())), false; });
  });
  auto ann = world.join();
  const Punch hard{.tool_capabilities = {.damage_groups = {{"fleshy", 15}}}};
  ann->ref().punch(hard);
  ann->ref().punch(hard);
  ann->ref().punch(hard);
  world.wait(3);
  // The second punch is cut to the 5 that were left of 20, and the third finds him dead and
  // changes nothing.
  EXPECT_EQ(seen, (Lines{"punch -15", "punch -5", "death by punch"}));
  EXPECT_EQ(ann.clients().form(*ann).name, "engine:death");
  EXPECT_FALSE(ann.left({0, 0, 1})) << "the dead don't click";

  world.restart();
  // The stored hp of 0 makes him dead again, and `join` shows the form anew.
  world.join();
  EXPECT_EQ(ann.clients().form(*ann).name, "engine:death") << "leaving is no way out";
  seen.clear();
  EXPECT_TRUE(ann.clients().close(*ann));
  // Two different callbacks write the same words: the first line is the health change of 20 with
  // the reason `respawn`, the second is `on_respawn`, which already sees hp 20.
  EXPECT_EQ(seen, (Lines{"respawn 20", "respawn 20"}));
  EXPECT_EQ(ann->hp(), 20);
  EXPECT_FALSE(ann.clients().form_open(*ann));
}

TEST(Health, HarmAsTheRulesSay) {
  TestWorld world([](Server& server) {
    server.content.register_node("test:thorns", {.walkable = false, .damage_per_second = 2});
    server.content.register_node("test:pillow", {.groups = "fall_damage_add_percent=-50"});
  });
  auto ann = world.join();
  // Heals him afterwards, so each measurement starts from full health.
  const auto lost = [&](double seconds) {
    const int before = ann->hp();
    world.wait(seconds);
    const int harm = before - ann->hp();
    ann->set_hp(20);
    return harm;
  };
  const auto fall = [&](int height) {
    ann->set_pos({0, height + 0.5, 0});
    return lost(3);
  };
  // Four nodes are free and each further one costs 1: a fall of 5 costs 1, a fall of 12 costs 8.
  EXPECT_EQ(fall(4), 0);
  EXPECT_EQ(fall(5), 1);
  EXPECT_EQ(fall(12), 8);
  world.put({0, 0, 0}, "test:pillow");
  EXPECT_EQ(fall(7), 2) << "half of 3, rounded half up";

  world.put({0, 2, 0}, "test:thorns");  // at the head alone
  // 2 each second for 3 seconds, although his feet are free of it.
  EXPECT_EQ(lost(3), 6);
  world->settings.set("enable_damage", "false");
  EXPECT_EQ(lost(3), 0);
  ann->set_hp(3);
  // With damage off even `set_hp` can't lower his health.
  EXPECT_EQ(ann->hp(), 20);
  world->settings.set("enable_damage", "true");

  world.put({0, 2, 0}, "test:water");
  // The 15 seconds use up the breath of 15, one each second. Harm begins after that, with 1 each
  // second.
  EXPECT_EQ(lost(15), 0);
  EXPECT_EQ(ann->breath, 0);
  EXPECT_EQ(lost(2), 2);
  world.put({0, 2, 0}, "air");
  world.wait(2);
  EXPECT_EQ(ann->breath, 6);
}

TEST(Health, WhoDiesOfAMealKeepsNothingOfIt) {
  int buried = 0;
  TestWorld world([&](Server& server) {
    server.content.register_craft_item("test:toadstool", {.on_use = server.eat(-5)});
    server.on_death([&](Player& player, const HealthReason&) {
      // Asks for more than he can have, so it takes whatever is in the list at the moment of
      // death.
      buried = player.inventory()->remove("main", "test:toadstool 99").count();
    });
  });
  auto ann = world.join();
  ann->set_hp(5);
  ann.hold("test:toadstool 10");
  ann.left({0, 0, 1});
  EXPECT_TRUE(ann->dead);
  // One of ten is eaten. The nine others may be buried or still with him, but the stack handled by
  // the use must not come back on top of what was taken out.
  EXPECT_EQ(buried + ann.count("test:toadstool"), 9);
}

TEST(Health, ADeathInsideAnotherChangeHolds) {
  TestWorld world([](Server& server) {
    server.on_health_change([](Player& player, int change, const HealthReason&) {
      // The inner change is far more than -1, so the callback doesn't set it off again. When the
      // outer `set_hp(19)` goes on, it must not bring him back to 19.
      if (change == -1) player.set_hp(0);
    });
  });
  auto ann = world.join();
  ann->set_hp(19);
  EXPECT_TRUE(ann->dead);
  EXPECT_EQ(ann->hp(), 0);
}

TEST(Commands, PrivilegesDecide) {
  TestWorld world(
      {.more =
           [](Server& server) {
             server.content.register_command(
                 "wave",
                 {.params = "WHOM", .func = [](const std::string& name, const std::string& param) {
                    // A failure without a text makes the server answer with the usage, which is
                    // looked for below.
                    return CommandAnswer{!param.empty(), param.empty() ? std::nullopt : std::optional(name + " waves")};
                  }});
           },
       .settings = {{"admin", "root"}}});
  auto ann = world.join(), root = world.join("root");
  const auto said = [&](TestPlayer& who, std::string_view line) {
    // Throws away what was heard earlier, so the last line belongs to this command.
    who.heard();
    EXPECT_TRUE(who.say(line));
    const Lines heard = who.heard();
    return heard.empty() ? std::string() : heard.back();
  };
  EXPECT_EQ(said(ann, "/wave bob"), "ann waves");
  EXPECT_NE(said(ann, "/wave").find("/wave WHOM"), std::string::npos);
  EXPECT_NE(said(ann, "/giveme test:coal 5").find("give"), std::string::npos);
  EXPECT_EQ(ann.count("test:coal"), 0);
  said(root, "/grant ann give");
  said(ann, "/giveme test:coal 5");
  EXPECT_EQ(ann.count("test:coal"), 5);
  root.hold("test:coal 7");
  said(ann, "/clearinv root");
  EXPECT_EQ(root.count("test:coal"), 7);
  said(root, "/clearinv ann");
  EXPECT_EQ(ann.count("test:coal"), 0);
  said(root, "/revoke ann all");
  EXPECT_TRUE(world->privileges_of("ann").empty());
  EXPECT_FALSE(ann.left({0, 0, 1})) << "without interact";
  // The empty name stands for the operator, who is no player and has no privileges to look up.
  EXPECT_TRUE(world->run_command("", "grant ann interact").ok) << "the operator needs none";
  EXPECT_FALSE(world->run_command("", "grant nobody interact").ok);
  said(root, "/kick ann too loud");
  // A kick is carried out when the server steps, not within the command.
  world.wait(0.1);
  EXPECT_EQ(world->get_player_by_name("ann"), nullptr);
  EXPECT_EQ(said(root, "/help giveme"), "/giveme ITEM [COUNT]: Gives items to yourself");
}

TEST(Commands, WhoIsKickedWithinACallbackStaysUntilTheStepEnds) {
  TestWorld world([](Server& server) {
    server.content.register_craft_item(
        "test:button", {.on_use = [&server](ItemStack, Actor* user, const Pointed&) -> std::optional<ItemStack> {
          server.run_command("", "kick " + user->name());
          // He must still be there, since the use of the item isn't finished.
          EXPECT_TRUE(server.get_player_by_name("ann"));
          return ItemStack("test:coal");
        }});
  });
  auto ann = world.join();
  ann.hold("test:button");
  ann.left({0, 0, 1});
  world.wait(0.1);
  EXPECT_FALSE(world->get_player_by_name("ann"));
  // The coal was put in his hand before he was taken out, so it was stored with him.
  EXPECT_EQ(world.join()->wielded_item(), "test:coal");
}

TEST(Commands, PrivilegesTellTheirPackage) {
  TestWorld world([](Server& server) {
    const auto note = [&server](const char* what) {
      return [&server, what](const std::string& name, const std::string&) { server.storage().set(what, name); };
    };
    server.content.register_privilege("fly", {.on_grant = note("granted"), .on_revoke = note("revoked")});
  });
  world.join();
  EXPECT_TRUE(world->run_command("", "grant ann fly").ok);
  EXPECT_TRUE(world->run_command("", "revoke ann fly").ok);
  // Outside a callback no package is current, so the one whose storage is read is set by hand. The
  // notes are found there because the callbacks ran under that same package.
  world->content.current_package = "test";
  EXPECT_EQ(world->storage().get("granted"), "ann");
  EXPECT_EQ(world->storage().get("revoked"), "ann");
  world->content.current_package = "";
}

TEST(Chat, GoesToAllUnlessSomebodyTakesIt) {
  TestWorld world([](Server& server) {
    server.on_chat([](const std::string&, const std::string& text) { return text == "psst"; });
    server.on_command(
        [](const std::string&, const std::string& command, const std::string&) { return command == "shutdown"; });
  });
  auto ann = world.join(), bob = world.join("bob");
  // Empties what bob heard while joining.
  bob.heard();
  ann.say("hello");
  ann.say("psst");
  EXPECT_EQ(bob.heard(), Lines{"<ann> hello"});
  world->run_command("", "/shutdown");
  EXPECT_FALSE(world->shutdown_requested());
}

TEST(Effects, SoundsAreRecordedAsPlayed) {
  TestWorld world;
  world->take_effects();
  const Sound dig{.name = "dig", .gain = 0.5};
  // The gains of the sound and of the playing are multiplied: 0.5 times 0.5 is recorded as 0.25.
  EXPECT_TRUE(world->play_sound(dig, {.pos = Vec3{1, 2, 3}, .gain = 0.5}));
  // Gives no handle to stop it by, yet it is recorded. The nameless sound after it gives neither
  // handle nor line.
  EXPECT_FALSE(world->play_sound(dig, {.to_player = "ann"}, true));
  EXPECT_FALSE(world->play_sound("", {}));
  const auto rain = world->play_sound({"rain", 0.3}, {.loop = true});
  world->stop_sound(*rain);
  // Stopping twice is allowed and adds no second line.
  world->stop_sound(*rain);
  Lines lines;
  for (const Effect& effect : world->take_effects()) lines.push_back(effect.line);
  EXPECT_EQ(lines, (Lines{"sound dig gain=0.25 pos=1,2,3", "sound dig gain=0.5 player=ann", "sound rain gain=0.3 loop",
                          "stop rain"}));
}
