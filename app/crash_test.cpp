// Things move about in a real world, whose process is killed in the middle of it, time and again.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <iostream>
#include <random>
#include <thread>

#include "app/packages.h"
#include "engine/engine.h"
#include "engine/server/clients.h"
#include "engine/server/dropped_item.h"

using namespace engine;

namespace {

// Each gem has a number of its own, so a loss and a copy can't cancel out. Iron is told apart by
// nothing and only its sum is checked.
constexpr int kGems = 24, kIron = 30;

/// Two places, too far apart to be awake at once, each with two chests and a furnace.
constexpr int kApart = 64;
// Positions at the first place; `here` moves them to the second.
constexpr Pos kChests[] = {{2, 1, 0}, {2, 1, 2}}, kFurnace{-2, 1, 0};

/// A package that keeps things in memory and writes them down when the world is saved.
struct Bag : Package {
  // In between two saves this exists in memory alone.
  ItemStack stack;
};
void add_bag(Server& server) {
  Bag& bag = server.packages.add<Bag>();
  bag.stack = ItemStack(server.storage().get("bag"));
  // The bag has to be written with the save that writes the inventories. Otherwise a gem that went
  // from one to the other could be in both after a crash, or in neither.
  server.on_save([&] { server.storage().set("bag", bag.stack.to_string()); });
}

// One opening of the world, in which ann moves things about at random without making or destroying
// any that are counted.
class Life {
 public:
  explicit Life(const std::string& folder) : server_(options(folder)) {
    // Has to come before `furnish`, which puts everything into her inventory.
    server_.clients().join("ann");
    if (!server_.world_setting("gems")) furnish();
  }

  /// What there is too much or too little of; "" when everything is there once.
  std::string complaint() {
    std::map<std::string, int> gems;
    int iron = 0;
    const auto see = [&](const ItemStack& stack) {
      if (stack.name() == "default:diamond") gems[stack.meta().get("gem")] += stack.count();
      // Smelting turns lumps into ingots, so both count towards the same sum.
      if (stack.name() == "default:iron_lump" || stack.name() == "default:steel_ingot") iron += stack.count();
    };
    const auto see_all = [&](const Inventory& inventory) {
      for (const std::string& list : inventory.lists())
        for (const ItemStack& stack : inventory.get_list(list)) see(stack);
    };
    see_all(*ann().inventory());
    see(server_.packages.get<Bag>().stack);
    // Only loaded blocks are looked through below, so both places have to be in memory.
    server_.world.load_area({-32, -16, -32}, {kApart + 32, 32, 32});
    for (const auto& block : server_.world.blocks()) {
      for (const auto& [index, meta] : block->metas) see_all(meta.inventory());
      // Dropped items that sleep with their block are here as data, those awake among the objects
      // below. Data that can't be read counts as an empty stack.
      for (const StoredEntity& entity : block->entities)
        see(ItemStack(deserialize(entity.staticdata).value_or(Value())["itemstring"].text_or("")));
    }
    for (const ObjectRef& item : server_.objects.entities(DROPPED_ITEM))
      see(ItemStack(item.entity<DroppedItem>()->itemstring));

    std::string wrong;
    for (int i = 0; i < kGems; ++i)
      if (const int count = gems[std::to_string(i)]; count != 1)
        wrong += fmt::format("gem {} is there {} times; ", i, count);
    if (iron != kIron) wrong += fmt::format("{} iron instead of {}", iron, kIron);
    return wrong;
  }

  // Eleven equal chances. Chests and collecting have two each, and 10 is the one that lets time
  // pass.
  void act() {
    const int slot = any(1, 32);
    const Pos chest = here(kChests[any(0, 1)]), furnace = here(kFurnace);
    switch (any(0, 10)) {
      case 0:
        return put_out_of_reach();
      case 1:
        return die();
      case 2:
      case 3:
        return drag(chest, "main", any(1, 32), slot);
      case 4:
        return drag(furnace, any(0, 1) ? "dst" : "src", 1, slot);
      case 5:
        return swap_between_chests();
      case 6:
        return drop(slot);
      case 9:
        return swap_with_bag(slot);
      case 7:
      case 8:
        return collect();
      default:
        // One wait in four is long, the others are at most 70 steps.
        return wait(any(1, 4) == 1 ? 350 : any(1, 70));
    }
  }

 private:
  static ServerOptions options(const std::string& folder) {
    std::vector<PackageInfo> packages = all_packages();
    packages.push_back({.name = "bag", .init = add_bag});
    // Ranges of one block let the place that ann leaves fall asleep. Items must not expire, as one
    // that did would count as lost.
    return {.folder = folder,
            .seed = 1,
            .generator = "flat",
            .packages = packages,
            .only = {"bones", "bag"},
            .settings = {{"active_block_range", "1"}, {"loaded_block_range", "1"}, {"item_lifetime", "-1"}},
            .clock = scripted_clock(),
            .source_folder = source_folder()};
  }

  void furnish() {
    server_.world.generate_area({-32, -16, -32}, {kApart + 32, 32, 32});
    for (const int x : {0, kApart}) {
      for (const Pos chest : kChests) server_.world.set_node(chest + Pos{x, 0, 0}, "default:chest");
      server_.world.set_node(kFurnace + Pos{x, 0, 0}, "default:furnace");
    }
    for (int i = 0; i < kGems; ++i) {
      ItemStack gem("default:diamond");
      gem.meta().set("gem", std::to_string(i));
      // Slots count from 1: gem 0 is in slot 1 and gem 23 in slot 24.
      ann().inventory()->set_stack("main", i + 1, gem);
    }
    ann().inventory()->set_stack("main", 32, ItemStack("default:iron_lump", kIron));
    // Set before the save, so that the mark is written along with the things. A world without it
    // is furnished on the next start.
    server_.set_world_setting("gems", "all");
    server_.save();
  }

  Player& ann() { return *server_.get_player_by_name("ann"); }
  int any(int from, int to) { return std::uniform_int_distribution(from, to)(chance_); }
  Pos here(Pos pos) const { return pos + Pos{far_ ? kApart : 0, 0, 0}; }
  void wait(int steps) {
    while (steps-- > 0) server_.step();
  }
  // Within reach of both chests and the furnace; half a node up is the top of the ground.
  void stand() { ann().set_pos(Vec3(here({0, 0, 1})) + Vec3{0, 0.5, 0}); }
  /// Perhaps in a block where nothing else ever changes.
  void stand_aside() { ann().set_pos(Vec3(here({any(-14, 14), 0, any(-14, 14)})) + Vec3{0, 0.5, 0}); }

  void put_out_of_reach() {
    far_ = !far_;
    // Ann has to be moved and a step made before the server can wake one place and let the other
    // go.
    stand();
    wait(1);
  }
  /// Either way, whatever lies there.
  void drag(Pos node, const std::string& list, int slot, int own_slot) {
    stand();
    Clients& clients = server_.clients();
    // Opens the node's form, as a player would, before anything is moved in it.
    clients.right_click(ann(), Pointed::node(node, up(node)));
    const std::string place = fmt::format("nodemeta:{},{},{}", node.x, node.y, node.z);
    // Coal isn't counted, so fuel can be made from nothing.
    if (list == "src") server_.world.meta(node).inventory().set_stack("fuel", 1, ItemStack("default:coal_lump", 9));
    const int count = ann().inventory()->get_stack("main", own_slot).count();
    // A filled slot gives a random part of its stack, an empty one takes from the node. For 5
    // items that is 1 to 5; with both empty nothing moves.
    if (count > 0)
      clients.move_items(ann(), "current_player", "main", own_slot, place, list, slot, any(1, count));
    else if (const int there = server_.world.meta(node).inventory().get_stack(list, slot).count())
      clients.move_items(ann(), place, list, slot, "current_player", "main", own_slot, any(1, there));
    clients.close(ann());
  }
  void swap_between_chests() {
    Inventory& one = server_.world.meta(here(kChests[0])).inventory();
    Inventory& other = server_.world.meta(here(kChests[1])).inventory();
    const int slot = any(1, 32);
    // A copy, since the next line overwrites the slot.
    const ItemStack stack = one.get_stack("main", slot);
    one.set_stack("main", slot, other.get_stack("main", slot));
    other.set_stack("main", slot, stack);
  }
  void swap_with_bag(int slot) {
    ItemStack& bag = server_.packages.get<Bag>().stack;
    const ItemStack stack = ann().inventory()->get_stack("main", slot);
    // The exchange hands out the bag's old stack while the new one goes in, so neither is there
    // twice.
    ann().inventory()->set_stack("main", slot, std::exchange(bag, stack));
  }
  void drop(int slot) {
    stand_aside();
    ann().wield_slot = any(1, 8);
    const ItemStack stack = ann().inventory()->get_stack("main", slot);
    // Swaps the chosen stack into the hand, since `drop` works on what is wielded. When both are
    // the same slot, nothing changes.
    ann().inventory()->set_stack("main", slot, ann().wielded_item());
    ann().set_wielded_item(stack);
    server_.clients().drop(ann(), 99);
  }
  void collect() {
    for (const ObjectRef& item : server_.objects.entities(DROPPED_ITEM)) {
      // Goes to each item first, as a click has to be within reach.
      ann().set_pos(item.pos());
      server_.clients().left_click(ann(), Pointed::object(item));
    }
    // The 15 nodes around cover the 14 that `stand_aside` strays at most.
    for (const Pos bones :
         server_.world.nodes_in_area(here({-15, 0, -15}), here({15, 9, 15}), "bones:bones").positions) {
      ann().set_pos(bones);
      server_.clients().left_click(ann(), Pointed::node(bones, up(bones)));
    }
    stand();
  }
  void die() {
    stand_aside();
    ann().set_hp(0);
    // Leaves a few steps in which she is dead, so that the kill can come then, too.
    wait(any(0, 3));
    server_.clients().submit(ann(), {{"respawn", "true"}});
    stand();
  }

  Server server_;
  // Differs in each process, while the world's own seed stays 1.
  std::mt19937 chance_{std::random_device()()};
  bool far_ = false;
};

/// A process of its own: opens the world, looks whether all is there, and goes on until it is killed.
[[noreturn]] void live_and_die(const std::string& folder) {
  try {
    Life life(folder);
    // Checks what the round before left behind.
    if (const std::string wrong = life.complaint(); !wrong.empty()) {
      std::cerr << wrong << std::endl;
      // Leaves without destructors or the test framework's own end, which belong to the parent
      // process.
      _exit(1);
    }
    // Starts after the check and the furnishing, so these are always complete. The kill comes
    // within 0.3 s from a second thread, wherever `act` happens to be.
    std::thread([] {
      std::this_thread::sleep_for(std::chrono::microseconds(std::random_device()() % 300'000));
      kill(getpid(), SIGKILL);
    }).detach();
    for (;;) life.act();
  } catch (const std::exception& e) {
    std::cerr << e.what() << std::endl;
    _exit(1);
  }
}

struct CrashTest : testing::Test {
  ~CrashTest() override { std::filesystem::remove_all(folder); }
  // The process number keeps runs side by side apart. It is taken before the fork, so parent and
  // children use the same folder.
  const std::string folder = fmt::format("{}crash_{}", testing::TempDir(), getpid());
};

/// --gtest_repeat goes on for as long as one likes.
TEST_F(CrashTest, LeavesEveryThingInOnePlace) {
  for (int round = 0; round < 10; ++round) {
    const pid_t child = fork();
    if (child == 0) live_and_die(folder);
    int status = 0;
    waitpid(child, &status, 0);
    // A child that finds something wrong exits with status 1 instead of dying by the signal, which
    // ends the test here.
    ASSERT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL) << "round " << round;
  }
  // Looks at what the last kill left, which no further child does.
  EXPECT_EQ(Life(folder).complaint(), "");
}

}  // namespace
