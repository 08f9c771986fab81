/*
 * Runs the subject from see_bodies against a test world and checks what a page would be told about
 * creatures, players and boats. The fixture joins ann as the one who looks; look() lets the world
 * and the subject run in step, counts the bytes sent and keeps the latest look by object id. The
 * tests then change objects, call look() again and compare. Others check that the tables of looks
 * name things which are registered, and that creatures without a row get a plan from their traits.
 */
#include "app/packages.h"
#include "critterkit/collection.h"
#include "engine/server/test_world.h"
#include "velmora/velmora.h"
#include "web/land.h"
#include "web/models.h"
#include "web/sketch.h"
#include "web/subject.h"

using namespace web;

namespace {

class BodiesTest : public testing::Test {
 protected:
  /// Looks for so many seconds. Answers how many bytes that took.
  size_t look(double seconds) {
    size_t bytes = 0;
    // Binary messages count towards the bytes but aren't parsed. A text message must have
    // "bodies", as at() throws without it. A null look is stored like any other, which is how a
    // test sees that something has gone.
    const Viewer viewer{.server = *world.server, .player = *ann, .send = [&](std::string message, bool binary) {
                          bytes += message.size();
                          if (binary) return;
                          const json news = json::parse(message);
                          for (const auto& [id, look] : news.at("bodies").items()) looks[std::stoi(id)] = look;
                        }};
    // Five shows of 0.02 s match the 0.1 s that the world has moved on. Ten additions of 0.1 stay
    // just below 1, so look(1) makes an eleventh pass.
    for (double t = 0; t < seconds; t += 0.1) {
      world.wait(0.1);
      for (int i = 0; i < 5; ++i) bodies->show(viewer, 0.02);
    }
    return bytes;
  }
  ObjectRef add(std::string_view name, Vec3 pos = {3, 0.5, 3}) { return world->objects.add_entity(pos, name); }

  static void register_newcomers(Server& server) {
    // One for each way to a plan: the llama doesn't fly, the heron flies, and the minnow flies too
    // but in water.
    static constexpr critterkit::Animal kNewcomers[] = {
        {.name = "llama", .label = "Llama", .box = {-0.4, 0, -0.4, 0.4, 1.6, 0.4}},
        {.name = "heron", .label = "Heron", .traits = critterkit::flies, .box = {-0.3, 0, -0.3, 0.3, 0.9, 0.3}},
        {.name = "minnow",
         .label = "Minnow",
         .traits = critterkit::flies,
         .box = {-0.2, 0, -0.2, 0.2, 0.2, 0.2},
         .fly_in = "default:water_source"}};
    for (const critterkit::Animal& animal : kNewcomers) critterkit::add_animal(server, "test", animal);
  }

  // Stays the first member, because those below take references to it while they are constructed.
  // Spawning is off so that stray mobs don't add to the byte counts.
  TestWorld world{{.more = register_newcomers,
                   .packages = all_packages(),
                   .settings = {{"spawn_mobs", "false"}, {"critterkit_spawn", "false"}}}};
  TestPlayer ann = world.join("ann");
  Painter painter;
  Pictures pictures{painter};
  Land land{world->world, pictures};
  Models models{world->content, pictures};
  Shared shared{*world.server, pictures, land, models};
  std::unique_ptr<Subject> bodies = see_bodies(shared);
  std::map<int, json> looks;
};

/// A slip in a name would leave its creature with looks that anybody has.
TEST_F(BodiesTest, EachRowOfLooksMeansACreatureThatExists) {
  // The spaces around each name let a search match whole names, so that "cow" isn't found inside a
  // longer word. The player is put in by hand.
  std::string creatures = " player ", items;
  for (const EntityDef& def : world->content.entities())
    creatures += fmt::format("{} {} ", def.name, def.name.substr(def.name.find(':') + 1));
  for (const ItemDef& def : world->content.items()) items += fmt::format("{} {} ", def.name, def.inventory_image);
  const auto has = [](const std::string& text, std::string_view part) { return text.find(part) != text.npos; };
  for (const Species& species : all_species())
    for (const std::string& name : NameList(species.name))
      EXPECT_TRUE(has(creatures, ' ' + name + ' ')) << "species.cpp has a row for " << name;
  for (const std::string_view beast : beast_names()) {
    const std::string name(beast);
    // A beast counts as known by any of three traces among the items: its picture, an item that
    // spawns it, or its corpse.
    EXPECT_TRUE(has(items, " a" + name + ".png ") || has(items, ":spawn_" + name + ' ') || has(items, name + "corpse"))
        << "beasts.cpp has a row for " << name;
  }
}

TEST_F(BodiesTest, CreaturesWithoutARowLookLikeWhatTheyDo) {
  const Painter knowing({}, &world->content);
  // The first pair is written out to give the list its type; the braces after it convert to that.
  for (const auto& [name, plan] : {std::pair("llama", Plan::four), {"heron", Plan::bird}, {"minnow", Plan::fish}}) {
    const auto species = species_of(*world->content.find_entity(fmt::format("test:{}", name)));
    ASSERT_TRUE(species) << name;
    EXPECT_EQ(species->plan, plan) << name;
    // Its egg is round and has its colour.
    const Picture egg = knowing.paint(fmt::format("a{}.png", name));
    // A corner with alpha 0 shows that the picture isn't a full square.
    EXPECT_EQ(egg.at(0, 0)[3], 0) << name;
    int alike = 0;
    for (int i = 0; i < 256; ++i) {
      const uint8_t* const at = egg.at(i % 16, i / 16);
      // The three bytes are joined to 0xRRGGBB and must equal the colour exactly, in more than 10
      // of the 256 points.
      alike += uint32_t(at[0] << 16 | at[1] << 8 | at[2]) == species->color;
    }
    EXPECT_GT(alike, 10) << name;
  }
}

TEST_F(BodiesTest, AHerdIsToldInFewBytesAndStillThingsInNone) {
  // The first look takes in what is told at the start; the second must then be silent.
  look(1);
  EXPECT_EQ(look(2), 0u);
  add("boats:boat");
  look(1);
  EXPECT_EQ(look(2), 0u) << "a boat on land";
  // Integer division lays out rows of six, two nodes apart: cow 13 stands at x 6, z 8.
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
  // One's own body isn't told.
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
  // last_id() is used because the cow has been removed by now. Its entry must be there and be
  // null, not just missing.
  EXPECT_TRUE(looks.at(cow.last_id()).is_null());
}

}  // namespace
