#include "app/packages.h"
#include "critterkit/critterkit.h"
#include "engine/server/test_world.h"
#include "velmora/velmora.h"
#include "web/species.h"
#include "web/land.h"
#include "web/models.h"
#include "web/subject.h"

using namespace web;

namespace {

class BodiesTest : public testing::Test {
 protected:
  /// Looks for so many seconds. Answers how many bytes that took.
  size_t look(double seconds) {
    size_t bytes = 0;
    const Viewer viewer{.server = *world.server, .player = *ann, .send = [&](std::string message, bool binary) {
                          bytes += message.size();
                          if (binary) return;
                          const json news = json::parse(message);
                          for (const auto& [id, look] : news.at("bodies").items()) looks[std::stoi(id)] = look;
                        }};
    for (double t = 0; t < seconds; t += 0.1) {
      world.wait(0.1);
      for (int i = 0; i < 5; ++i) bodies->show(viewer, 0.02);
    }
    return bytes;
  }
  ObjectRef add(std::string_view name, Vec3 pos = {3, 0.5, 3}) { return world->objects.add_entity(pos, name); }

  TestWorld world{{.packages = all_packages(), .settings = {{"spawn_mobs", "false"}}}};
  TestPlayer ann = world.join("ann");
  Painter painter;
  Pictures pictures{painter};
  Land land{world->world, pictures};
  Models models{world->content, pictures};
  Shared shared{*world.server, pictures, land, models};
  std::unique_ptr<Subject> bodies = see_bodies(shared);
  std::map<int, json> looks;
};

TEST_F(BodiesTest, EachCreatureHasAFormOfItsOwn) {
  for (const EntityDef& def : world->content.entities()) {
    const bool is_egg = def.name.find(":egg_") != std::string::npos;
    const bool is_creature = !is_egg && (def.is<velmora::Mob>() || def.is<critterkit::Mob>());
    const bool is_known = !is_creature || def.example->properties.visual != "mesh" || find_species(def.name);
    EXPECT_TRUE(is_known) << def.name;
  }
}

TEST_F(BodiesTest, AHerdIsToldInFewBytesAndStillThingsInNone) {
  look(1);
  EXPECT_EQ(look(2), 0u);
  add("boats:boat");
  look(1);
  EXPECT_EQ(look(2), 0u) << "a boat on land";
  for (int i = 0; i < 30; ++i) add("faunel:cow", {4.0 + i % 6 * 2, 0.5, 4.0 + i / 6 * 2});
  look(2);  // their models and looks
  EXPECT_LT(look(10) / 10, 10'000u);
}

TEST_F(BodiesTest, LooksFollowWhatSomebodyIs) {
  ObjectRef cow = add("faunel:cow"), hidden = add("faunel:pig"), boat = add("boats:boat", {-3, 0.5, 0});
  hidden.properties().is_visible = false;
  cow.properties().nametag = "Berta";
  TestPlayer bob = world.join("bob");
  bob.hold(ItemStack("default:stone"));
  look(0.5);
  EXPECT_FALSE(looks.contains(hidden.id()));
  EXPECT_FALSE(looks.contains(ann->ref().id()));
  EXPECT_EQ(looks.at(cow.id()).value("name", ""), "Berta");
  EXPECT_EQ(looks.at(bob->ref().id()).value("name", ""), "bob");
  EXPECT_TRUE(looks.at(bob->ref().id()).contains("holds"));

  cow.entity<velmora::Mob>()->set_scale(0.5);
  bob->ref().attach(boat);
  look(0.5);
  EXPECT_EQ(looks.at(cow.id()).at("size"), (json{0.5, 0.5, 0.5}));
  EXPECT_EQ(looks.at(bob->ref().id()).at("on"), boat.id());
  cow.remove();
  look(0.5);
  EXPECT_TRUE(looks.at(cow.last_id()).is_null());
}

}  // namespace
