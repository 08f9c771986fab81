/*
 * Plays out farm life in a simulated world and checks what is left in hands, on the ground and
 * among the entities. A test usually adds an animal, has a player use an item on it, lets world
 * time pass and reads the results. Steps build on one another, so a check often depends on the
 * state the last one left. After a restart the animals are looked up again, since references from
 * before it no longer count. Where chance plays a part, the checks allow a range.
 */
#include "faunel/test_animals.h"

namespace {

using FarmTest = AnimalTest;

TEST_F(FarmTest, MilkOnceUntilSheGrazes) {
  Animal& cow = add("faunel:cow");
  use(ann, cow, "bucket:bucket_empty");
  EXPECT_EQ(ann.count("faunel:bucket_milk"), 1);
  use(ann, cow, "bucket:bucket_empty");
  EXPECT_EQ(ann->wielded_item().name(), "bucket:bucket_empty");
  EXPECT_EQ(ann.heard().back(), "This Cow has already been milked.");
  // Turf is laid under her by hand so that eat_turf can be called directly, without waiting for
  // her to graze.
  world.put({0, 0, 0}, "default:dirt_with_grass");
  EXPECT_TRUE(cow.eat_turf({0, 0, 0}));
  EXPECT_EQ(world.node({0, 0, 0}), "default:dirt");
  // Fills all 32 slots, so the milk has nowhere to go but the slot the empty bucket leaves.
  ann->inventory()->set_list("main", std::vector<ItemStack>(32, "default:stone 99"));
  use(ann, cow, "bucket:bucket_empty");
  EXPECT_EQ(ann->wielded_item().name(), "faunel:bucket_milk");  // in the bucket's own place
  ann->set_hp(10);
  ann->held.sneak = false;
  ann.left({20, 0, 20});
  ann->set_pos({0, 0.5, 0});
  ann->look_pitch = 1;
  // Calls the item's use directly, pointing at nothing. Ten points of health and the 8 that milk
  // feeds make the 18 checked next.
  const ItemStack drunk = *world->content.find("faunel:bucket_milk")->on_use("faunel:bucket_milk", &*ann, {});
  EXPECT_EQ(ann->hp(), 18);
  EXPECT_EQ(drunk.name(), "bucket:bucket_empty");
}

TEST_F(FarmTest, FiveMealsEachMakeACalf) {
  // Stone below and fence above make a ring around the pair, so neither can stray out of reach of
  // the other.
  fill({-4, 1, -4}, {4, 1, -4}, "default:stone");
  fill({-4, 1, 4}, {4, 1, 4}, "default:stone");
  fill({-4, 1, -4}, {-4, 1, 4}, "default:stone");
  fill({4, 1, -4}, {4, 1, 4}, "default:stone");
  fill({-4, 2, -4}, {4, 2, -4}, "default:fence_wood");
  fill({-4, 2, 4}, {4, 2, 4}, "default:fence_wood");
  fill({-4, 2, -4}, {-4, 2, 4}, "default:fence_wood");
  fill({4, 2, -4}, {4, 2, 4}, "default:fence_wood");
  Animal &cow = add("faunel:cow", {2, 0.5, 0}, "female"), &bull = add("faunel:cow", {-2, 0.5, 0}, "male");
  ann.hold("farming:wheat 20");
  for (int i = 0; i < 5; ++i) {
    use(ann, cow);
    use(ann, bull);
  }
  // Five meals for each of the two take 10 of the 20 wheat.
  EXPECT_EQ(ann.count("farming:wheat"), 10);
  // She steps away with the wheat so that the pair attend to each other and not to her.
  ann->set_pos({0, 0.5, 12});
  world.wait(30);
  ASSERT_EQ(world->objects.entities("faunel:cow").size(), 3u);
  // A second round right after the birth must not start breeding again.
  for (int i = 0; i < 5; ++i) {
    use(ann, cow);
    use(ann, bull);
  }
  EXPECT_FALSE(cow.breeding);
  ann->set_pos({0, 0.5, 12});
  Animal& calf = *world->objects.entities("faunel:cow").back().entity<Animal>();
  EXPECT_TRUE(calf.is_young());
  // Long enough for the calf to grow up. The count of three afterwards also shows that the second
  // round of wheat led to no further calf.
  world.wait(185);
  EXPECT_TRUE(calf.is_grown());
  EXPECT_EQ(world->objects.entities("faunel:cow").size(), 3u);
}

TEST_F(FarmTest, WhoComesForWheatStopsBesideWhoHoldsIt) {
  // Eight nodes away lies within the cow's tracking_range of 10.
  const Animal& cow = add("faunel:cow", {8, 0.5, 0});
  ann.hold("farming:wheat");
  world.wait(10);
  // The starting values lie outside what is expected, so the first sample replaces both. Sampling
  // for five seconds catches a cow that keeps pushing in or drifting off, which a single look
  // could miss.
  double nearest = 99, farthest = 0;
  for (int i = 0; i < 50; ++i) {
    world.wait(0.1);
    const double away = distance(cow.object.pos(), ann->ref().pos());
    nearest = std::min(nearest, away);
    farthest = std::max(farthest, away);
  }
  EXPECT_LT(farthest, 2);
  EXPECT_GT(nearest, 1.2);
}

TEST_F(FarmTest, ABlueSheep) {
  Animal& lamb = add("faunel:sheep");
  use(ann, lamb, "dye:blue 2");
  EXPECT_EQ(ann->wielded_item().count(), 1);
  // The colour has to come back from saved data, as the new object starts out white.
  restart();
  Animal& sheep = *find("faunel:sheep");
  EXPECT_NE(sheep.properties.textures[0].find("#015dbb70"), std::string::npos);
  use(ann, sheep, "faunel:shears");
  EXPECT_EQ(ann->wielded_item().wear(), 650);
  auto wool = pick_up();
  ASSERT_EQ(wool.size(), 1u);
  EXPECT_EQ(wool[0].name(), "wool:blue");
  EXPECT_LE(wool[0].count(), 3);
  // The shears are still in hand, but a shorn sheep gives nothing until she has eaten turf.
  use(ann, sheep);
  EXPECT_TRUE(pick_up().empty());
  world.put({0, 0, 0}, "default:dirt_with_grass");
  sheep.eat_turf({0, 0, 0});
  use(ann, sheep);
  wool = pick_up();
  ASSERT_EQ(wool.size(), 1u);
  // Shearing turned the colour back to white, so the blue doesn't return with the new wool.
  EXPECT_EQ(wool[0].name(), "wool:white");
}

TEST_F(FarmTest, CarriedAboutAsItIs) {
  Animal& sheep = add("faunel:sheep");
  ItemStack tag("faunel:nametag 2");
  tag.meta().set("name", "Dolly");
  use(ann, sheep, tag);
  EXPECT_EQ(ann->wielded_item().count(), 1);
  use(ann, sheep, "dye:red");
  // The wound makes her health differ from a fresh sheep's, so the last checks can tell a restored
  // animal from a new one.
  sheep.hurt(1);
  const double hp = sheep.hp;
  use(ann, sheep, "faunel:net");
  EXPECT_TRUE(world->objects.entities("faunel:sheep").empty());
  // The net already holds the sheep, so using it on a pig must only bring the message.
  use(ann, add("faunel:pig"));
  EXPECT_EQ(ann.heard().back(), "This Animal Net  already contains a Sheep");
  // Boxed: the crate takes over what the net holds.
  Inventory& inventory = *ann->inventory();
  // Copied out before the inventory is emptied, as it goes into the grid next.
  const ItemStack net = ann->wielded_item();
  inventory.set_list("main", std::vector<ItemStack>(32));
  // Nine slots form the three by three grid; index 4 is its centre, with wood on the eight places
  // around the net.
  std::vector<ItemStack> grid(9, "default:wood");
  grid[4] = net;
  inventory.set_list("craft", grid);
  ann.clients().move_items(*ann, "current_player", "craftpreview", 1, "current_player", "main", 1, 1);
  restart(true);
  ann->wield_slot = 1;
  ASSERT_EQ(ann->wielded_item().name(), "faunel:crate");
  ann->set_pos({0, 0.5, 0});
  ann.right({2, 0, 0});
  EXPECT_EQ(world->world.meta({2, 1, 0}).get("infotext"), "Contains a Sheep");
  EXPECT_TRUE(ann->wielded_item().empty());
  ann.right({2, 1, 0});
  ann.right({2, 1, 0});
  Animal* const again = find("faunel:sheep");
  ASSERT_TRUE(again);
  EXPECT_EQ(again->hp, hp);
  EXPECT_EQ(again->nametag, "Dolly");
  // The tint is the palette's red, so the dye came through net, crate and restart.
  EXPECT_NE(again->properties.textures[0].find("#ff0000a0"), std::string::npos);
}

TEST_F(FarmTest, WallsHoldWhoGrowsUpOrIsSetDownBesideThem) {
  // The wall's nodes are centred on x = 3, so its near face is at 2.5, the limit for both
  // collision boxes below.
  fill({3, 1, -4}, {3, 3, 4}, "default:stone");
  Animal& calf = *faunel::add_young(*world, "faunel:cow", {2.15, 0.5, 3}).entity<Animal>();
  // Just short of 60 seconds, so the short wait carries the calf over the step at which she
  // reaches 0.8 of full size and her box widens beside the wall.
  calf.active_time = 59.95;
  world.wait(0.1);
  EXPECT_NEAR(calf.growth_scale, 0.8, 1e-9);
  EXPECT_LE(calf.object.pos().x + calf.properties.collisionbox.x2, 2.5 + 1e-6);

  use(ann, add("faunel:horse", {0, 0.5, 0}), "faunel:net");
  ann->set_pos({0, 0.5, 0});
  ann.right({2, 0, 0});
  const Animal* const horse = find("faunel:horse");
  ASSERT_TRUE(horse);
  EXPECT_LE(horse->object.pos().x + horse->properties.collisionbox.x2, 2.5 + 1e-6);
}

TEST_F(FarmTest, NetsOfAnyContent) {
  // The last field says whether the net lets go. An unknown animal and a cart stay inside, while a
  // cow comes out even if her data can't be read or holds an infinite health, since 1e999 is
  // beyond a double, a negative size and a trust of the wrong type.
  for (const auto& [kind, data, out] : {std::tuple{"faunel:dodo", "return {}", false},
                                        {"faunel:cow", "rubbish", true},
                                        {"faunel:cow", "return {hp=1e999,perm_data={growth_scale=-7,trust=3}}", true},
                                        {"carts:cart", "", false}}) {
    ItemStack net("faunel:net");
    net.meta().set("mob", kind);
    net.meta().set("staticdata", data);
    ann.hold(net);
    ann->set_pos({0, 0.5, 0});
    ann.right({2, 0, 0});
    EXPECT_EQ(ann->wielded_item().meta().has("mob"), !out) << kind << data;
    // A few steps with such data must pass without trouble before the cow is removed for the next
    // round.
    world.wait(0.3);
    for (ObjectRef cow : world->objects.entities("faunel:cow")) cow.remove();
    world.wait(0.1);
  }
}

TEST_F(FarmTest, OnALasso) {
  TestPlayer bob = world.join("bob");
  Animal& cow = add("faunel:cow", {2, 0.5, 0});
  use(ann, cow, "faunel:lasso");
  // A second lasso doesn't take her over; she stays tied to the first player.
  use(bob, cow, "faunel:lasso");
  EXPECT_EQ(cow.lassod_to.text_or(""), "ann");
  bob->set_pos({0, 0.5, -20});
  // Walks 0.1 nodes each tenth of a second, about 30 nodes in all, with the cow in tow.
  for (int x = 0; x < 300; ++x) {
    ann->set_pos({x / 10.0, 0.5, 0});
    world.wait(0.1);
  }
  world.wait(3);
  EXPECT_LT(distance(cow.object.pos(), ann->pos()), 9);
  world.put({32, 1, 0}, "default:fence_wood");
  ann.right({32, 1, 0}, {-1, 0, 0});
  EXPECT_TRUE(ann->wielded_item().empty());
  EXPECT_TRUE(cow.lassod_to.pos());
  // The restart happens once beside the post and once 64 nodes away from it, so the tie is
  // restored both with a player close by and with none. She then returns to the post, and the
  // single knot shows that none was added twice.
  for (const double away : {0.0, 64.0}) {
    ann->set_pos({32 - away, 0.5, 3});
    restart();
    world.wait(5);
    ann->set_pos({34, 0.5, 2});
    world.wait(2);
    ASSERT_TRUE(find("faunel:cow"));
    EXPECT_LT(distance(find("faunel:cow")->object.pos(), {32, 1, 0}), 9) << away;
    EXPECT_EQ(world->objects.entities("faunel:tied_lasso_entity").size(), 1u);
  }
  ann->set_pos({34, 0.5, 0});
  ann.hold({});
  const ObjectRef knot = world->objects.entities("faunel:tied_lasso_entity").at(0);
  // Two clicks on the same knot must give back one lasso, not two.
  ann.right(knot);
  ann.right(knot);
  const auto lassos = pick_up();
  ASSERT_EQ(lassos.size(), 1u);
  EXPECT_EQ(lassos[0].name(), "faunel:lasso");
  world.wait(1);
  EXPECT_TRUE(world->objects.entities("faunel:lasso_entity").empty());

  // Let out on another meadow she stays there, whatever she was tied to.
  find("faunel:cow")->set_tie(Pos{32, 1, 0});
  use(ann, *find("faunel:cow"), "faunel:net");
  ann->set_pos({80, 0.5, 0});
  world.wait(0.5);
  ann.right({82, 0, 0});
  world.wait(5);
  ASSERT_TRUE(find("faunel:cow"));
  EXPECT_LT(distance(find("faunel:cow")->object.pos(), {82, 0.5, 0}), 9);
}

TEST_F(FarmTest, PlantsGoOnGrowing) {
  for (int x = 0; x <= 2; ++x) {
    world.put({x, 0, 0}, "farming:soil_wet");
    world.put({x, 1, 0}, "farming:wheat_5");
  }
  world.put({1, 0, 1}, "default:water_source");
  Animal& pig = add("faunel:pig", {2, 0.5, 4});
  EXPECT_TRUE(pig.find_crop());
  // Eating sets the wheat back one stage and leaves the plant standing; the water tried next isn't
  // a crop.
  EXPECT_TRUE(pig.eat_crop({0, 1, 0}));
  EXPECT_EQ(world.node({0, 1, 0}), "farming:wheat_4");
  EXPECT_FALSE(pig.eat_crop({1, 0, 1}));
  ann->set_pos({2, 0.5, -2});
  ItemStack guano("faunel:bucket_guano");
  ann.hold(guano);
  ann.right({2, 0, -1});
  // The guano was put on the ground at {2, 0, -1}, yet the wheat diagonally beside it moves up a
  // stage, so it works on plants around it.
  EXPECT_EQ(world.node({1, 1, 0}), "farming:wheat_6");
  EXPECT_EQ(ann->wielded_item().name(), "bucket:bucket_empty");
  pig.object.remove();
  // Noon is held so that the light for growing doesn't change through the 1500 seconds. Eaten and
  // fed plants alike must then reach stage 8.
  world->time.hold_time_of_day(true);
  world->time.set_time_of_day(0.5);
  world.wait(1500);
  for (int x = 0; x <= 2; ++x) EXPECT_EQ(world.node({x, 1, 0}), "farming:wheat_8");
  // Bare ground takes the guano; what stands there doesn't go.
  ann->set_pos({20, 0.5, 20});
  world.put({22, 1, 20}, "default:torch", 1);
  ann.hold(guano);
  ann.right({23, 0, 20});
  EXPECT_EQ(world.node({23, 1, 20}), "faunel:guano");
}

TEST_F(FarmTest, EggsHatchNowAndThen) {
  int thrown = 0;
  ann->look_pitch = -0.5;
  for (; thrown < 120; ++thrown) {
    // Turning a little before each throw spreads the landing places.
    ann->set_look_yaw(thrown * 0.5);
    const ItemDef& egg = *world->content.find("faunel:chicken_egg");
    EXPECT_TRUE(egg.on_use("faunel:chicken_egg", &*ann, {})->empty());
    world.wait(1.2);
  }
  const size_t chicks = world->objects.entities("faunel:chicken").size();
  // One in three of 120 is 40, with a standard deviation near 5, so the bounds lie about three
  // deviations to either side.
  EXPECT_GT(chicks, 25u);
  EXPECT_LT(chicks, 55u);
  for (ObjectRef chick : world->objects.entities("faunel:chicken")) chick.remove();
  // Odd numbers are male, which leaves five hens to lay.
  for (int i = 0; i < 10; ++i) add("faunel:chicken", {i * 2.0, 0.5, 0}, i % 2 ? "male" : "female");
  // Nearly twenty minutes give each hen some 19 turns, about 95 in all; at one in ten that makes 9
  // or 10 eggs, inside the 4 to 17 allowed.
  world.wait(1199);
  int eggs = 0;
  for (const ItemStack& item : pick_up()) eggs += item.name() == "faunel:chicken_egg" ? item.count() : 0;
  EXPECT_GE(eggs, 4);
  EXPECT_LE(eggs, 17);
}

TEST_F(FarmTest, ACowFallsAfterFourBlows) {
  Animal& cow = add("faunel:cow");
  for (int i = 0; i < 4; ++i) {
    ann.hold("default:sword_steel");
    // Brought beside her again before each blow, as she runs when hit.
    ann->set_pos(cow.object.pos() + Vec3{1.5, 0, 0});
    // Checked before each blow, so she must outlast the first three and fall to the fourth.
    EXPECT_GT(cow.hp, 0);
    ann.left(cow.object);
    world.wait(0.9);
  }
  EXPECT_EQ(cow.hp, 0);
  world.wait(1.5);
  EXPECT_TRUE(world->objects.entities("faunel:cow").empty());
  int beef = 0;
  // Only beef is counted, because leather may lie there too; kCowDrops allows 1 to 3.
  for (const ItemStack& item : pick_up()) beef += item.name() == "faunel:beef_raw" ? item.count() : 0;
  EXPECT_GE(beef, 1);
  EXPECT_LE(beef, 3);
}

TEST_F(FarmTest, ASheepLeavesThePond) {
  fill({-3, -1, -3}, {3, 0, 3}, "default:water_source");
  Animal& sheep = add("faunel:sheep", {0, 0.3, 0});
  // The pond reaches to 3.5 on each side, so passing 3.6 means she is out; the count gives up
  // after 60 seconds.
  for (int i = 0; i < 60 && std::abs(sheep.object.pos().x) < 3.6 && std::abs(sheep.object.pos().z) < 3.6; ++i)
    world.wait(1);
  // The height shows her standing on the bank and not afloat at its edge.
  EXPECT_GT(sheep.object.pos().y, 0.4);
}

TEST_F(FarmTest, NamesOfAnyKind) {
  ann.hold("faunel:nametag 3");
  ann->look_pitch = 1;
  world->content.find("faunel:nametag")->on_secondary_use(ann->wielded_item(), &*ann, {});
  // Calls each registered handler in turn, as the test doesn't know which one belongs to the
  // nametag.
  const auto answer = [&](const std::string& name) {
    for (size_t i = 0; i < world->on_form_submitted.size(); ++i)
      world->on_form_submitted[i].call(*ann, "faunel:set_name", {{"name", name}});
  };
  // Without its newline this is 87 bytes, the last letter taking two, so it tests both the removal
  // of control characters and the cut to 64.
  answer("Be\nsso" + std::string(80, 'x') + "\xc3\xa4");
  EXPECT_EQ(ann->wielded_item().meta().get("name").size(), 64u);
  EXPECT_EQ(ann->wielded_item().meta().get("name").substr(0, 5), "Besso");
  // The hand changes while the form is open; the late answer must not write on the stone.
  ann.hold("default:stone 7");
  answer("Rex");
  EXPECT_EQ(ann->wielded_item().to_string(), "default:stone 7");
}

TEST(FarmLandTest, HerdsComeOfAMarkerOnce) {
  TestWorld world{
      {.packages = all_packages(), .only = {"faunel"}, .settings = {{"faunel_ambient_chance", "1000000000"}}}};
  TestPlayer ann = world.join("ann");
  // Makes the whole map one biome, so the herd's kind can be checked against the biomes it is
  // registered for.
  world->mapgen.instead.biome_at = [&](Pos) { return BiomeAt{.id = *world->mapgen.biome_id("coniferous_forest")}; };
  ann->set_pos({0, 0.5, 0});
  world.put({5, 1, 0}, "faunel:spawner");
  // Waits up to 1000 seconds for the marker to turn to air, the sign that it has been used.
  for (int i = 0; i < 100 && world.node({5, 1, 0}) != "air"; ++i) world.wait(10);
  const auto herd = world->objects.entities();
  ASSERT_FALSE(herd.empty());
  const std::string kind(herd[0].entity_name());
  // As many of the first one's kind as there are entities means that the herd is all of one kind.
  EXPECT_EQ(world->objects.entities(kind).size(), herd.size());
  const auto& lives = world->packages.get<velmora::Velmora>().registered_mob_spawns.at(kind)->biomes;
  EXPECT_TRUE(lives.contains("coniferous_forest")) << kind;
  world.wait(100);
  // With the marker gone, more time must bring no more animals.
  EXPECT_LE(world->objects.entities().size(), herd.size());
}

}  // namespace
