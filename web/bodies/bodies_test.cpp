/*
 * Runs a test world with its packages and checks what a viewer is told about the objects in it.
 * Many tests add objects, call look() to let time pass while the bodies subject sends its
 * messages, and then read `looks` and `turns`, both keyed by object id. These two maps keep their
 * entries from one look() to the next, so an entry holds the last thing told, however long ago.
 * Other tests skip the messages and ask the shared models, the species rows or the sculptors
 * directly.
 */
#include "app/packages.h"
#include "critterkit/collection.h"
#include "engine/server/test_world.h"
#include "velmora/velmora.h"
#include "web/land/kinds.h"
#include "web/land/land.h"
#include "web/paint/sketch.h"
#include "web/subject.h"
#include "web/test_shared.h"
#include "wyrmhold/wyrmhold.h"

using namespace web;

namespace {

class BodiesTest : public testing::Test {
 protected:
  /// Looks for so many seconds. Answers how many bytes that took.
  size_t look(double seconds) {
    // Text and binary messages both count. Binary ones go on to remember(); text must be JSON with
    // a "bodies" object whose keys are object ids.
    size_t bytes = 0;
    const Viewer viewer{.server = *world.server, .player = *ann, .send = [&](std::string message, bool binary) {
                          bytes += message.size();
                          if (binary) return remember(message);
                          const json news = json::parse(message);
                          for (const auto& [id, look] : news.at("bodies").items()) looks[std::stoi(id)] = look;
                        }};
    // Each round moves the world on by 0.1 s and then shows five times 0.02 s, so the viewer's
    // time keeps pace with the world's.
    for (double t = 0; t < seconds; t += 0.1) {
      world.wait(0.1);
      for (int i = 0; i < 5; ++i) bodies->show(viewer, 0.02);
    }
    return bytes;
  }
  /// Where things are, by number: the bytes from the yaw on.
  void remember(const std::string& message) {
    // Records of 16 bytes start at byte 16, each with the object's id in its first four bytes. Of
    // each, bytes 10 to 15 are kept, so a message of 48 bytes fills two entries, from 26 and from
    // 42.
    const auto word = [&](size_t at) { return *reinterpret_cast<const int32_t*>(&message[at]); };
    // Other binary packets count as bytes but leave `turns` alone.
    if (word(0) != int32_t(Packet::places)) return;
    for (size_t at = 16; at < message.size(); at += 16) turns[word(at)] = message.substr(at + 10, 6);
  }
  ObjectRef add(std::string_view name, Vec3 pos = {3, 0.5, 3}) { return world->objects.add_entity(pos, name); }

  // One that walks, one that flies and one that flies only in water. Their traits and boxes are
  // all there is to choose a body by, as the test of creatures without a row needs.
  static void register_newcomers(Server& server) {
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

  // The order of these members matters: ann joins the world, `shared` refers into `all`, and
  // `bodies` is made from `shared`. They are destroyed in reverse, so the subject goes before what
  // it draws on. Spawning is switched off because a stray animal would add bytes and looks that no
  // test asked for.
  TestWorld world{{.more = register_newcomers,
                   .packages = all_packages(),
                   .settings = {{"spawn_mobs", "false"}, {"critterkit_spawn", "false"}}}};
  TestPlayer ann = world.join("ann");
  TestShared all{*world};
  Shared& shared = all.shared;
  std::unique_ptr<Subject> bodies = see_bodies(shared);
  // The value is an object of looks, null for what is gone, or "dies" for what was killed.
  std::map<int, json> looks;
  std::map<int, std::string> turns;
};

/// A slip in a name would leave its creature with looks that anybody has.
TEST_F(BodiesTest, EachRowOfLooksMeansACreatureThatExists) {
  // Every name stands between spaces, so that a search for " cow " can't match part of a longer
  // word. An entity goes in twice, as "faunel:cow cow "; without a colon, find() gives npos,
  // adding 1 wraps to 0, and the whole name goes in both times.
  std::string creatures = " player ", items;
  for (const EntityDef& def : world->content.entities())
    creatures += fmt::format("{} {} ", def.name, def.name.substr(def.name.find(':') + 1));
  for (const ItemDef& def : world->content.items()) items += fmt::format("{} {} ", def.name, def.inventory_image);
  const auto has = [](const std::string& text, std::string_view part) { return text.find(part) != text.npos; };
  // One row can serve several creatures, so each name in its list is looked up by itself.
  for (const Species& species : all_species())
    for (const std::string& name : NameList(species.name))
      EXPECT_TRUE(has(creatures, ' ' + name + ' ')) << "species.cpp has a row for " << name;
  // An animal counts as existing if an item shows its picture, spawns it or is its corpse.
  for (const std::string_view beast : animal_names()) {
    const std::string name(beast);
    EXPECT_TRUE(has(items, " a" + name + ".png ") || has(items, ":spawn_" + name + ' ') || has(items, name + "corpse"))
        << "animals.cpp has a row for " << name;
  }
}

TEST_F(BodiesTest, CreaturesWithoutARowLookLikeWhatTheyDo) {
  // This painter is given the content, so it can work out a picture for an animal that has no row.
  const Painter knowing({}, &world->content);
  for (const auto& [name, plan] : {std::pair("llama", Plan::four), {"heron", Plan::bird}, {"minnow", Plan::fish}}) {
    const auto species = species_of(*world->content.find_entity(fmt::format("test:{}", name)));
    ASSERT_TRUE(species) << name;
    EXPECT_EQ(species->plan, plan) << name;
    // Its egg is round and has its colour.
    const Picture egg = knowing.paint(fmt::format("a{}.png", name));
    // A clear corner pixel is what tells a round egg from a full square.
    EXPECT_EQ(egg.at(0, 0)[3], 0) << name;
    int alike = 0;
    for (int i = 0; i < 256; ++i) {
      const uint8_t* const at = egg.at(i % 16, i / 16);
      // Red, green and blue are packed as 0xRRGGBB to compare with the species' colour. Shading
      // changes many pixels, so more than 10 exact matches among the 256 are enough.
      alike += uint32_t(at[0] << 16 | at[1] << 8 | at[2]) == species->color;
    }
    EXPECT_GT(alike, 10) << name;
  }
}

TEST_F(BodiesTest, AHerdIsToldInFewBytesAndStillThingsInNone) {
  // The first look takes in whatever is sent once at the start. After that the limit is exactly
  // zero, so even an empty update for a still world would fail.
  look(1);
  EXPECT_EQ(look(2), 0u);
  add("boats:boat");
  look(1);
  EXPECT_EQ(look(2), 0u) << "a boat on land";
  // Six to a row, two nodes apart: number 7 stands at x = 6, z = 6, and number 29 at x = 14, z =
  // 12.
  for (int i = 0; i < 30; ++i) add("faunel:cow", {4.0 + i % 6 * 2, 0.5, 4.0 + i / 6 * 2});
  look(2);  // their models and looks
  // The limit is for one second and the whole herd: about 333 bytes per cow, or some twenty place
  // records of 16 bytes.
  EXPECT_LT(look(10) / 10, 10'000u);
}

TEST_F(BodiesTest, LooksFollowWhatSomebodyIs) {
  ObjectRef cow = add("faunel:cow"), hidden = add("faunel:pig"), boat = add("boats:boat", {-3, 0.5, 0});
  hidden.properties().is_visible = false;
  cow.properties().nametag = "Berta";
  TestPlayer bob = world.join("bob");
  bob.hold(ItemStack("default:stone"));
  look(0.5);
  // Neither an invisible object nor the viewer's own body gets an entry.
  EXPECT_FALSE(looks.contains(hidden.id()));
  EXPECT_FALSE(looks.contains(ann->ref().id()));
  EXPECT_EQ(looks.at(cow.id()).value("name", ""), "Berta");
  EXPECT_EQ(looks.at(bob->ref().id()).value("name", ""), "bob");
  EXPECT_TRUE(looks.at(bob->ref().id()).contains("holds"));

  // Both objects have been told already, so this checks that a change in size or attachment is
  // sent again.
  cow.entity<velmora::Mob>()->set_scale(0.5);
  bob->ref().attach(boat);
  look(0.5);
  EXPECT_EQ(looks.at(cow.id()).at("size"), (json{0.5, 0.5, 0.5}));
  EXPECT_EQ(looks.at(bob->ref().id()).at("on"), boat.id());
  cow.remove();
  look(0.5);
  // This test sets no `removed` hook, so the null has to come out of the shows that follow. The id
  // is read with last_id() because the object has been removed.
  EXPECT_TRUE(looks.at(cow.last_id()).is_null());
}

TEST_F(BodiesTest, OneSeesWhatLiesOverAnAnimalsTexture) {
  ObjectRef animal = add("faunel:sheep");
  // Dresses the same sheep anew and answers its model's number; equal numbers mean that one model
  // is shared.
  const auto looks_like = [&](const char* texture) {
    animal.properties().textures = {texture};
    return shared.models.of(*animal.record());
  };
  const int woolly = looks_like("faunel_sheep.png^faunel_sheep_wool.png"), shorn = looks_like("faunel_sheep.png");
  EXPECT_NE(woolly, shorn);
  // Going back to an earlier texture must find the earlier model again instead of making another.
  EXPECT_EQ(looks_like("faunel_sheep.png^faunel_sheep_wool.png"), woolly);
  EXPECT_NE(looks_like("faunel_sheep.png^(faunel_sheep_wool.png^[multiply:#ff0000a0)"), woolly);
  // An animated texture changes its frame number all the time. If the frame counted, each one
  // would cost a model of its own.
  EXPECT_EQ(looks_like("fire.png^[verticalframe:8:2"), looks_like("fire.png^[verticalframe:8:3"))
      << "one for each frame";
}

TEST_F(BodiesTest, OneSeesWhateverOneHolds) {
  for (const ItemDef& def : world->content.items()) {
    // A negative number means that there is no model for the item.
    const bool is_seen = shared.models.of_item(def.name) >= 0, is_hidden = def.groups["not_in_creative_inventory"] > 0;
    EXPECT_TRUE(is_seen || is_hidden || def.drawtype == DrawType::airlike || def.name.empty()) << def.name;
  }
}

TEST_F(BodiesTest, ANetShowsWhoIsInIt) {
  // Drops a net and answers the model of the lying item. With an empty name the metadata stays
  // unset, which is the empty net.
  const auto lying = [&](std::string_view caught) {
    ItemStack net("faunel:net");
    if (!caught.empty()) {
      net.meta().set("mob", caught);
      net.meta().set("staticdata", "return {}");
    }
    return shared.models.of(*world->objects.add_item({3, 1, 3}, net).record());
  };
  // A set drops duplicates, so a size of 3 means that all three models differ.
  EXPECT_EQ(std::set({lying(""), lying("faunel:cow"), lying("faunel:fox")}).size(), 3u);
}

/// It looks off its wall, as the animal does that it was, and isn't much larger than its box.
TEST_F(BodiesTest, ATrophyIsTheHeadOfItsAnimal) {
  int heads = 0;
  for (const ItemDef& def : world->content.items()) {
    if (!def.name.ends_with("trophy")) continue;
    const std::vector<Kind::Piece> head = trophy_of(def, shared.pictures);
    EXPECT_GT(head.size(), 10u) << def.name;
    const Box& room = def.collision_box.fixed[0];
    // The wall is at the box's far z side, so the head reaches out towards smaller z, and `front`
    // keeps the smallest z found.
    double front = 1;
    for (const Kind::Piece& piece : head) {
      const Vec3 end = piece.at + piece.right + piece.up;
      front = std::min({front, piece.at.z, end.z});
      for (const Vec3 at : {piece.at, end}) {
        EXPECT_LT(at.z, room.z2) << def.name;
        EXPECT_LT(std::abs(at.x), room.x2 * 1.3) << def.name;
      }
    }
    EXPECT_LT(front, 0.2) << def.name;
    ++heads;
  }
  // Without this count the test would pass if no item's name ended in "trophy".
  EXPECT_GT(heads, 0);
}

TEST_F(BodiesTest, TheKilledFallOverAndOthersAreJustGone) {
  // Only the hook below uses this viewer; look() makes its own. Both write to `looks`, so the
  // later message wins.
  const Viewer viewer{.server = *world.server, .player = *ann, .send = [&](const std::string& message, bool) {
                        const json news = json::parse(message);
                        for (const auto& [id, look] : news.at("bodies").items()) looks[std::stoi(id)] = look;
                      }};
  world->objects.removed = [&](Object& object) { bodies->removed(viewer, object); };
  ObjectRef killed = add("hamletry:villager_male"), caught = add("beastmere:zebra", {5, 0.5, 3});
  look(0.5);
  killed.set_hp(0);
  caught.remove();
  look(0.5);
  // The look() after the kill could still have overwritten this with null, so the test also shows
  // that "dies" stays the last word.
  EXPECT_EQ(looks.at(killed.last_id()), "dies");
  EXPECT_TRUE(looks.at(caught.last_id()).is_null());
}

TEST_F(BodiesTest, WhatOneHoldsAgainIsSentOnce) {
  // Counts binary messages only, as the flag adds 1 or 0.
  int models = 0;
  const Viewer viewer{
      .server = *world.server, .player = *ann, .send = [&](const std::string&, bool binary) { models += binary; }};
  const std::unique_ptr<Subject> hand = see_held_item(shared);
  for (const char* const item : {"default:torch", "default:stone", "default:torch", "default:stone"}) {
    ann.hold(item);
    hand->show(viewer, 1);
  }
  // Four changes of hand but two different items: the second torch and the second stone must come
  // from what the viewer already has.
  EXPECT_EQ(models, 2);
}

TEST_F(BodiesTest, OneSeesWhatADragonDoesAndWhoseColoursItHas) {
  ObjectRef dragon = add("wyrmhold:fire_dragon", {8, 0.5, 8});
  for (const auto& [animation, pose, calls] : {std::tuple("sleep", Doing::lies, false),
                                               {"hover_fire", Doing::flies, true},
                                               {"stand_fire", Doing::stands, true}}) {
    // No time passes between animate() and doing(), so the answer rests on the animation just set.
    dragon.entity<velmora::Mob>()->animate(animation);
    const Doing now = doing(*dragon.record());
    EXPECT_EQ(now.pose, pose) << animation;
    EXPECT_EQ(now.calls, calls) << animation;
  }
  // Varies one thing at a time: the colour of the wings, the shade over the whole body, and the
  // layer of open eyes.
  const auto body = [&](const char* wings, const char* shade, const char* eyes) {
    dragon.properties().textures = {
        fmt::format("(wyrmhold_fire_dragon_red.png^(wyrmhold_wing_fade.png^[multiply:#{})"
                    "^[multiply:#{}){}",
                    wings, shade, eyes)};
    return shared.models.of(*dragon.record());
  };
  const char* const kEyes = "^wyrmhold_fire_eyes_red.png";
  const int by_day = body("edad00", "FFFFFF", kEyes);
  EXPECT_EQ(body("edad00", "222222", kEyes), by_day) << "the night alone makes it dark";
  EXPECT_NE(body("a724ff", "FFFFFF", kEyes), by_day);
  EXPECT_NE(body("edad00", "FFFFFF", ""), by_day) << "asleep";
}

TEST_F(BodiesTest, BreathComesOutOfAMouthAndSmokeOutOfAMuzzle) {
  // Hands the world's particles on to the effects subject. Both pointers must be set before the
  // world gets this audience, since particles() uses them unchecked.
  struct Eyes final : Audience {
    void particles(int id, const ParticleDef& def) override { effects->particles(*viewer, id, def); }
    std::unique_ptr<Subject> effects;
    const Viewer* viewer = nullptr;
  } eyes;
  std::string told;
  const Viewer viewer{
      .server = *world.server, .player = *ann, .send = [&](const std::string& message, bool) { told += message; }};
  eyes.effects = see_effects(shared);
  eyes.viewer = &viewer;
  world->audience = &eyes;
  ObjectRef dragon = add("wyrmhold:fire_dragon", {8, 0.5, 8});
  dragon.entity<wyrmhold::Dragon>()->breathe({8, 0.5, 20});
  // The search is in the raw text, so it needs "mouth" and "on" to stand side by side in this
  // order.
  EXPECT_NE(told.find("\"mouth\":true,\"on\":" + std::to_string(dragon.id())), told.npos) << told;
  world->particle({.texture = "tnt_smoke.png", .source = ann->ref()});
  EXPECT_NE(told.find("\"kick\":true"), told.npos) << told;
  // `eyes` ends with this test but the world belongs to the fixture, so the pointer has to be
  // cleared first.
  world->audience = nullptr;
}

TEST_F(BodiesTest, FurnitureKeepsItsFrontWhileItsDoorsTurn) {
  world.put({2, 1, 3}, "furnex:kitchen_modern_granite_cabinet_two_floor_doors");
  look(0.5);
  const std::vector<ObjectRef> doors = world->objects.entities("modern:kitchen_cabinet_floor_half_door");
  // Stops the test here if doors are missing, as the lines below index into the list.
  ASSERT_EQ(doors.size(), 2u);
  const std::string shut = turns.at(doors[0].id());
  doors[0].record()->entity->on_rightclick(*ann);
  look(2);
  const std::string open = turns.at(doors[0].id());
  EXPECT_EQ(open[0], shut[0]) << "its yaw";
  EXPECT_EQ(shut[1], 0);
  // A full turn is 256 steps, so 64 is 90 degrees; abs() allows a door hinged on either side.
  EXPECT_EQ(std::abs(open[1]), 64) << "a quarter turn";
}

TEST_F(BodiesTest, ADoorOnItsWayIsAsWideAsItsBox) {
  int doors = 0;
  for (const EntityDef& kind : world->content.entities()) {
    if (!kind.name.starts_with("furnex:") || !world->content.find(kind.name)) continue;
    const Model model = sculpt_thing(*add(kind.name).record(), world->content, shared.pictures);
    // Starting from the wrong sides, 1 and -1, lets the first quad set both ends.
    double left = 1, right = -1;
    // Quads are stored in 1/512 of a node, so 256 means 0.5, and the tolerance of 0.01 is about
    // five such steps. Only the first limb is measured.
    for (const Quad& quad : model.at(0).quads)
      for (const int end : {+quad.at[0], quad.at[0] + quad.right[0] + quad.up[0]}) {
        left = std::min(left, end / 512.0);
        right = std::max(right, end / 512.0);
      }
    const Box& box = kind.example->properties.collisionbox;
    EXPECT_NEAR(left, box.x1, 0.01) << kind.name;
    EXPECT_NEAR(right, box.x2, 0.01) << kind.name;
    ++doors;
  }
  EXPECT_GT(doors, 0);
}

TEST_F(BodiesTest, OnlyGlassDoorsOfCabinetsHavePanes) {
  // Puts up a cabinet, sculpts the first door of the given name and counts the quads in its last
  // limb that use the glass picture. Both cabinets go to the same place, but their doors have
  // different names, so the lookup can't mix them up.
  const auto has_panes = [&](const std::string& cabinet, const char* door) {
    world.put({2, 3, 3}, "furnex:kitchen_modern_granite_cabinet_" + cabinet);
    const Object& half = *world->objects.entities(door).at(0).record();
    const Model model = sculpt_thing(half, world->content, shared.pictures);
    return std::ranges::count(model.back().quads, shared.pictures.number("furnex_glass_material.png"), &Quad::picture);
  };
  EXPECT_GT(has_panes("two_wall_hgldoor", "modern:kitchen_cabinet_wall_half_glass_door"), 0);
  EXPECT_EQ(has_panes("two_wall_hdoor", "modern:kitchen_cabinet_wall_half_door"), 0);
}

}  // namespace
