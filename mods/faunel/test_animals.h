/*
 * Gives each test a fresh world with the player ann in it, and helpers to place animals, click on
 * them, fill space with nodes and collect dropped items. Tests derive from the fixture and work on
 * its world and ann directly; restart saves that world and lets ann join again, so a test can
 * check what survives.
 */
#pragma once
// For tests: a player among animals, which don't come by themselves.
#include "app/packages.h"
#include "engine/server/dropped_item.h"
#include "engine/server/test_world.h"
#include "faunel/faunel.h"

using namespace engine;
using faunel::Animal;

class AnimalTest : public testing::Test {
 protected:
  AnimalTest() { world->packages.source_folder = source_folder(); }
  Animal& add(std::string_view kind, Vec3 pos = {3, 0.5, 0}, std::string_view gender = {}) {
    Animal& animal = *world->objects.add_entity(pos, kind).entity<Animal>();
    if (!gender.empty()) animal.gender = gender;
    return animal;
  }
  Animal* find(std::string_view kind) {
    const auto all = world->objects.entities(kind);
    // Null for two or more as well as for none, so a test can also check that there is exactly
    // one.
    return all.size() == 1 ? all[0].entity<Animal>() : nullptr;
  }
  /// Brought into reach first: animals don't wait.
  void use(TestPlayer& player, Animal& animal, ItemStack with) {
    player.hold(std::move(with));
    use(player, animal);
  }
  void use(TestPlayer& player, Animal& animal) {
    player->set_pos(animal.object.pos() + Vec3{1.5, 0, 0});
    player.right(animal.object);
  }
  void fill(Pos from, Pos to, std::string_view node) {
    for (int x = from.x; x <= to.x; ++x)
      for (int y = from.y; y <= to.y; ++y)
        for (int z = from.z; z <= to.z; ++z) world.put({x, y, z}, node);
  }
  std::vector<ItemStack> pick_up() {
    std::vector<ItemStack> items;
    for (ObjectRef object : world->objects.entities(DROPPED_ITEM)) {
      items.emplace_back(object.entity<DroppedItem>()->itemstring);
      // Removed as it is read, so a second call returns only what was dropped since.
      object.remove();
    }
    return items;
  }
  void restart(bool crash = false) {
    ASSERT_TRUE(world->save());
    world.restart(crash);
    world->packages.source_folder = source_folder();
    world.join("ann");
    world.wait(0.3);
  }

  TestWorld world{{.packages = all_packages(),
                   .only = {"faunel", "creative", "stairs", "fire"},
                   .settings = {{"spawn_mobs", "false"}}}};
  // Declared after world because members are built in this order and joining needs the world.
  TestPlayer ann = world.join("ann");
};
