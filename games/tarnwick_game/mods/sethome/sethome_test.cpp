/*
 * Plays the home commands through chat: first with homes from an old world file, then with a
 * player who sits in a boat.
 */
#include "app/packages.h"
#include "boats/boats.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

TEST(Sethome, HomesNewAndOld) {
  TestWorld world{{.packages = all_packages(), .only = {"sethome"}, .single_player = true}};
  // Reading stops at the line without coordinates: ann and bob are kept, cat isn't, as the file
  // written later shows.
  world->write_world_file("homes", "1.5 2 -3 ann\r\n4 5 6 bob\nnowhere\n7 8 9 cat");
  // The old file is read during start, so the world has to start again to see it.
  world.restart();
  EXPECT_EQ(world.take_errors(),
            std::vector<std::string>{"World file homes can't be read; it is kept as homes.unreadable."});
  TestPlayer ann = world.join("ann");
  const auto say = [&](const char* command) {
    ann.say(command);
    return join(ann.heard(), "\n");
  };
  // Playing alone doesn't grant the privilege.
  EXPECT_EQ(say("/home"), "You can't use /home: you lack home.");
  world->set_privileges("ann", {"interact", "home"});
  EXPECT_EQ(say("/home"), "Teleported to home!");
  EXPECT_EQ(ann->pos(), (Vec3{1.5, 2, -3}));

  const Vec3 here{10.5, 8, -3.25};
  ann->set_pos(here);
  EXPECT_EQ(say("/sethome"), "Home set!");
  EXPECT_EQ(world->read_world_file("homes"), "4.0 5.0 6.0 bob\n");
  ann->set_pos({});
  EXPECT_EQ(say("/home"), "Teleported to home!");
  EXPECT_EQ(ann->pos(), here);
  // Ann's old entry was erased by /sethome, so unreadable metadata leaves her with no home at all.
  ann->meta().set("sethome:home", "over there");
  EXPECT_EQ(say("/home"), "Set a home using /sethome");
  EXPECT_EQ(ann->pos(), here);
}

TEST(Sethome, WhoRidesLeavesTheBoatBehind) {
  TestWorld world{{.packages = all_packages(), .only = {"sethome", "boats"}}};
  world->set_privileges("ann", {"interact", "home"});
  TestPlayer ann = world.join("ann");
  const Vec3 home = ann->pos();
  ann.say("/sethome");
  // Three nodes away from home, so that staying with the boat would show in the position.
  ObjectRef boat = world->objects.add_entity(home + Vec3{3, 0, 0}, "boats:boat");
  boat.rightclick(*ann);
  ASSERT_EQ(ann->ref().parent(), boat);
  ann.say("/home");
  EXPECT_EQ(ann->pos(), home);
  EXPECT_FALSE(ann->ref().parent());
  EXPECT_EQ(boat.entity<boats::Boat>()->driver, "");
}

}  // namespace
