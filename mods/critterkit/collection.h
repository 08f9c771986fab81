#pragma once
// Collections of animals: all that is to be said of a kind stands in one row of a table.
//
//   constexpr Animal kAnimals[] = {
//       {.name = "boar", .label = "Boar", .traits = group_attack | pushable, .attack = {2, 5}, .hp = {5, 55}, ...,
//        .home = {.nodes = "default:dirt_with_coniferous_litter", .count = 2, .time = Time::day, .herd = 2}}};
//   for (const Animal& animal : kAnimals) add_animal(server, "beastmere", animal);

#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "critterkit/critterkit.h"

namespace critterkit {

/// What an animal is and does beyond the usual.
enum Trait : unsigned {
  monster = 1 << 0,       // even a tame one attacks all but its owner
  passive = 1 << 1,       // it harms nobody; wild ones that aren't attack every player whom they see
  runaway = 1 << 2,       // from a blow; unless it is passive it strikes back
  group_attack = 1 << 3,  // all that are near stand by the one that was hit
  owner_loyal = 1 << 4,   // it stands by its owner
  pushable = 1 << 5,
  spares_npcs = 1 << 6,
  hunts_animals = 1 << 7,
  hunts_monsters = 1 << 8,
  stands_firm = 1 << 9,  // blows don't push it
  sinks = 1 << 10,       // it doesn't float
  silent_steps = 1 << 11,
  flies = 1 << 12,  // or swims, by `fly_in`
  finds_ways = 1 << 13,
  breeds = 1 << 14,  // after as many meals as tame it
};

enum class Time { any, day, night };
/// Where it appears by itself; without nodes nowhere.
struct Home {
  engine::Names nodes{}, neighbors = "air";
  double chance = 2000, interval = 60;
  int count = 1;  // most of the kind around
  std::array<int, 2> heights{-31000, 31000};
  Time time = Time::any;
  int min_light = 0;
  int herd = 0;  // so many more, at most
  engine::Names herd_nodes{};
  bool herd_level = false;  // whoever comes to the same place stands there, not above
};

struct Animal {
  std::string_view name, label;
  unsigned traits = 0;
  struct Attack {
    double reach = 3, damage = 0;
    AttackType type = AttackType::dogfight;
  } attack{};
  std::array<double, 2> hp{5, 10};
  std::array<double, 2> velocity{1, 2};  // walking, running
  double view_range = 5;
  engine::Box box{};
  struct Heights {
    double step = 1.1, jump = 4, fear = 2;
  } heights{};
  struct Harm {
    double water = 0, lava = 4, air = 0;
  } harm{};
  engine::Names fly_in = "air";
  double fall_speed = -10;
  int walk_chance = 50;
  double visual_size = 1;
  std::string_view drawtype{};
  std::string_view mesh{};           // unless it is called after the animal
  std::string_view egg_image{};      // the same
  engine::Names textures{};          // one look each; unless it has one called after it
  std::string_view child_texture{};  // of its young
  std::optional<Sounds> sounds{};    // unless it utters one called after it, also when it bites
  double speed_normal = 0;           // of `moves`
  std::array<Animation, 6> moves{};  // none: the usual
  struct Shots {
    std::string_view arrow{};
    double interval = 0, offset = 0;
    int dogshoot_switch = 0;
    double shooting = 5, closing_in = 5;  // seconds of each
  } shots{};
  engine::Names follow{};
  int feed_count = 0;
  CaptureChances capture{};
  StayNear stay_near{};
  engine::Names runaway_from{};
  Replacement replaces{};  // 1 in 10 seconds
  std::array<Drop, 4> drops{};
  Home home{};
};

/// Sets all but name, egg and home.
void describe(engine::Server& server, Mob& mob, std::string_view package, const Animal& animal);
/// Registers its egg, and how it appears unless the operator has rules of his own for the package.
void settle(engine::Server& server, std::string_view package, const Animal& animal);
template <class T = Mob>
void add_animal(engine::Server& server, std::string_view package, const Animal& animal, T mob = {}) {
  describe(server, mob, package, animal);
  register_mob(server, std::string(package) + ':' + std::string(animal.name), std::move(mob));
  settle(server, package, animal);
}

/// Things to eat that animals leave, and what becomes of them in a furnace.
struct Food {
  std::string_view name, label;
  int eaten_for = 0;  // 0: not to be eaten
  std::string_view groups;
  std::string_view cooked{};  // the name of another
  double cooks_in = 5;
  std::string_view image{};  // unless it is called after package and item
};
void add_food(engine::Server& server, std::string_view package, const Food& food);

/// The operator's own rules for a package: a file `spawn` in its folder holds a serialised list of tables, each with
/// the fields of a `SpawnRule`. While there is one, the package's animals have no rules of their own. What can't be
/// read stops the start.
class CustomSpawn {
 public:
  /// To be asked before any animal is added.
  CustomSpawn(engine::Server& server, std::string_view package);
  /// To be called once all are known.
  void apply();

 private:
  engine::Server& server_;
  std::string file_;
  engine::Table rules_;
};

}  // namespace critterkit
