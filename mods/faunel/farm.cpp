// Cows, sheep, pigs, hens, turkeys and reindeer.
#include <cmath>

#include "faunel/faunel.h"

namespace faunel {

using namespace engine;
using velmora::Animation;
using velmora::Drop;
using velmora::MobSound;

namespace {

// Pastes literals at compile time and expands to a braced list of three: SOUNDS("cow", 0.5) names
// faunel_cow, faunel_cow_hurt and faunel_cow_death, all at gain 0.5.
#define SOUNDS(name, gain)                                                      \
  {                                                                             \
    {"random", "faunel_" name, gain}, {"hurt", "faunel_" name "_hurt", gain}, { \
      "death", "faunel_" name "_death", gain                                    \
    }                                                                           \
  }
constexpr MobSound kChickenSounds[] = SOUNDS("chicken", 0.5), kCowSounds[] = SOUNDS("cow", 0.5),
                   kPigSounds[] = SOUNDS("pig", 1), kReindeerSounds[] = SOUNDS("reindeer", 0.5),
                   kSheepSounds[] = SOUNDS("sheep", 1), kTurkeySounds[] = SOUNDS("turkey", 0.5);
#undef SOUNDS

constexpr double kBlend = 0.3;
// Animals ask for these by name, and Bird::animal_step wants "fall", so both birds carry one. Hen
// and cow run on their walking frames at a higher speed: 41 to 59 at 45 instead of 30 for the hen.
constexpr Animation kChickenMoves[] = {{"stand", 1, 39, 20, kBlend},
                                       {"walk", 41, 59, 30, kBlend},
                                       {"run", 41, 59, 45, kBlend},
                                       {"eat", 61, 89, 45, kBlend},
                                       {"fall", 91, 99, 70, kBlend}},
                    kCowMoves[] = {{"stand", 1, 59, 10, kBlend},
                                   {"walk", 71, 89, 15, kBlend},
                                   {"run", 71, 89, 30, kBlend}},
                    kPigMoves[] = {{"stand", 1, 60, 20, kBlend},
                                   {"walk", 70, 89, 30, kBlend},
                                   {"run", 100, 119, 40, kBlend}},
                    kReindeerMoves[] = {{"stand", 1, 59, 10, kBlend},
                                        {"walk", 70, 89, 30, kBlend},
                                        {"run", 100, 119, 40, kBlend},
                                        {"eat", 130, 150, 20, kBlend, false}},
                    kSheepMoves[] = {{"stand", 1, 59, 10, kBlend},
                                     {"walk", 70, 89, 20, kBlend},
                                     {"run", 100, 119, 30, kBlend},
                                     {"eat", 130, 150, 20, kBlend, false}},
                    kTurkeyMoves[] = {{"stand", 0, 0, 1, kBlend},
                                      {"walk", 10, 30, 30, kBlend},
                                      {"run", 40, 60, 45, kBlend},
                                      {"fall", 70, 90, 30, kBlend}};

// The last two numbers bound the count, so a cow leaves 1 to 3 raw beef. The sheep's list holds
// for white wool; dyeing swaps in a row of kDyedDrops.
constexpr Drop kChickenDrops[] = {{"faunel:poultry_raw", 1, 1, 3}, {"faunel:feather", 2, 1, 3}},
               kCowDrops[] = {{"faunel:beef_raw", 1, 1, 3}, {"faunel:leather", 2, 1, 3}},
               kPigDrops[] = {{"faunel:porkchop_raw", 1, 1, 3}},
               kReindeerDrops[] = {{"faunel:venison_raw", 1, 1, 3}, {"faunel:leather", 2, 1, 3}},
               kSheepDrops[] = {{"faunel:mutton_raw", 1, 1, 3}, {"wool:white", 2, 1, 3}},
               kTurkeyDrops[] = {{"faunel:poultry_raw", 1, 1, 4}, {"faunel:feather", 2, 1, 3}};

using Texture = std::string_view;
// The "^" lays one picture over another. Cows are the five bull coats with an udder on top and
// boars the three sow coats with tusks, so a new coat belongs in both lists of its pair.
constexpr Texture kHens[] = {"faunel_chicken_1.png", "faunel_chicken_2.png", "faunel_chicken_3.png"},
                  kRoosters[] = {"faunel_rooster_1.png", "faunel_rooster_2.png", "faunel_rooster_3.png"},
                  kChicks[] = {"faunel_chicken_child.png"},
                  kBulls[] = {"faunel_cow_1.png", "faunel_cow_2.png", "faunel_cow_3.png", "faunel_cow_4.png",
                              "faunel_cow_5.png"},
                  kCows[] = {"faunel_cow_1.png^faunel_cow_udder.png", "faunel_cow_2.png^faunel_cow_udder.png",
                             "faunel_cow_3.png^faunel_cow_udder.png", "faunel_cow_4.png^faunel_cow_udder.png",
                             "faunel_cow_5.png^faunel_cow_udder.png"},
                  kSows[] = {"faunel_pig_1.png", "faunel_pig_2.png", "faunel_pig_3.png"},
                  kBoars[] = {"faunel_pig_1.png^faunel_pig_tusks.png", "faunel_pig_2.png^faunel_pig_tusks.png",
                              "faunel_pig_3.png^faunel_pig_tusks.png"},
                  kReindeer[] = {"faunel_reindeer.png"}, kReindeerCalves[] = {"faunel_reindeer_calf.png"},
                  kSheep[] = {"faunel_sheep.png^faunel_sheep_wool.png"}, kLambs[] = {"faunel_sheep.png"},
                  kTurkeyHens[] = {"faunel_turkey_hen.png"}, kTurkeyToms[] = {"faunel_turkey_tom.png"},
                  kTurkeyChicks[] = {"faunel_turkey_chick.png"};

// Each entry pairs a judgement with the action it leads to. The pig's list repeats the common one
// with crop seeking put in, so a change to a shared entry has to be made twice.
const velmora::Utility kFarmLife[] = {{wants_to_wander, wander, 0.25},
                                      {wants_to_leave_water, swim_seek_land, 0.25},
                                      {wants_to_follow, follow_player},
                                      {wants_to_breed, breed},
                                      {wants_to_flee, flee}},
                       kPigLife[] = {{wants_to_wander, wander, 0.25},
                                     {wants_to_leave_water, swim_seek_land, 0.25},
                                     {wants_to_seek_crop, seek_crop, 0.25},
                                     {wants_to_follow, follow_player},
                                     {wants_to_breed, breed},
                                     {wants_to_flee, flee}};

// Sets what farm animals have in common. The constructors of the kinds run after this one and may
// overrule it, as Pig does with its utilities and Turkey with is_herding_mob.
struct FarmAnimal : Animal {
  FarmAnimal(std::string_view model, double health, double width, double height) {
    properties.mesh = model;
    max_health = health;
    set_hitbox(width, height);
    utilities = kFarmLife;
    has_head = flee_puncher = catch_with_lasso = is_herding_mob = true;
  }
};

// Piglets wear the sows' coats, so tusks appear only on grown boars.
struct Pig final : FarmAnimal {
  Pig() : FarmAnimal("faunel_pig.b3d", 20, 0.35, 0.7) {
    damage = 2;
    speed = 3;
    tracking_range = 12;
    birth_count = 2;
    food = Food::crops;
    sounds = kPigSounds;
    animations = kPigMoves;
    drops = kPigDrops;
    male_textures = kBoars;
    female_textures = child_textures = kSows;
    head_data = {{0, 0.7, 0}, 0, 0.5, 0.3};
    utilities = kPigLife;
  }
};

// Fills textures rather than the male and female lists, as both sexes look alike; calves have a
// picture of their own.
struct Reindeer final : FarmAnimal {
  Reindeer() : FarmAnimal("faunel_reindeer.b3d", 15, 0.45, 0.9) {
    damage = 0;
    speed = 3;
    tracking_range = 12;
    max_boids = 4;
    food = Food::wheat;
    sounds = kReindeerSounds;
    animations = kReindeerMoves;
    drops = kReindeerDrops;
    textures = kReindeer;
    child_textures = kReindeerCalves;
    head_data = {{0, 0.55, 0}, -45, 1, 1};
    consumable_nodes = kTurfs;
  }
};

// Calves share the bulls' coats, which have no udder.
struct Cow final : FarmAnimal {
  Cow() : FarmAnimal("faunel_cow.b3d", 20, 0.5, 1) {
    damage = 0;
    speed = 2;
    tracking_range = 10;
    max_boids = 0;
    food = Food::wheat;
    sounds = kCowSounds;
    animations = kCowMoves;
    drops = kCowDrops;
    male_textures = child_textures = kBulls;
    female_textures = kCows;
    head_data = {{0, 0.5, 0}, -40, 0.75, 1};
    // Grazing is what lets her be milked again: eat_turf on one of these nodes ends the collected
    // state that use sets.
    consumable_nodes = kTurfs;
  }

  // Does nothing unless an empty bucket is in hand and the animal is grown. The collected flag
  // stops a second milking, with a message, before the bucket is touched.
  void use(Player& clicker) override {
    if (!wields(clicker, "bucket:bucket_empty") || !is_grown()) return;
    if (collected) return server->chat_to(clicker.name(), "This Cow has already been milked.");
    collected = true;
    // The empty bucket leaves the hand before the milk is given. With a full inventory and a
    // single bucket, its slot is then the one free place for the milk.
    ItemStack bucket = clicker.wielded_item();
    bucket.take();
    clicker.set_wielded_item(std::move(bucket));
    server->give(clicker, "faunel:bucket_milk", object.pos() + Vec3{0, 0.5, 0});
  }
};

// ---- Sheep

struct Wool {
  // The color is at once the saved name, the part of a dye's name after "dye:" and the key for
  // find_wool.
  std::string_view color, multiply, wool;
};
// Row numbers matter, since kDyedDrops is built in the same order and indexed by them. The "white"
// row has to stay, because unknown saved colours fall back to it and its entry is then used
// without a null check.
constexpr Wool kPalette[] = {
    {"black", "#000000b0", "wool:black"},
    {"blue", "#015dbb70", "wool:blue"},
    {"brown", "#663300a0", "wool:brown"},
    {"cyan", "#01ffd870", "wool:cyan"},
    {"dark_green", "#005b0770", "wool:dark_green"},
    {"dark_grey", "#303030b0", "wool:dark_grey"},
    {"green", "#61ff0170", "wool:green"},
    {"grey", "#5b5b5bb0", "wool:grey"},
    {"magenta", "#ff05bb70", "wool:magenta"},
    {"orange", "#ff840170", "wool:orange"},
    {"pink", "#ff65b570", "wool:pink"},
    {"red", "#ff0000a0", "wool:red"},
    {"violet", "#2000c970", "wool:violet"},
    {"white", "#ababab00", "wool:white"},
    {"yellow", "#e3ff0070", "wool:yellow"},
};
// Built at compile time with one pair for each palette row, so a new colour gets its drops by
// itself. Row 1 is blue and yields mutton and wool:blue.
constexpr auto kDyedDrops = [] {
  std::array<std::array<Drop, 2>, std::size(kPalette)> drops;
  for (size_t i = 0; i < drops.size(); ++i) drops[i] = {{{"faunel:mutton_raw", 1, 1, 4}, {kPalette[i].wool, 2, 1, 2}}};
  return drops;
}();
// Gives null for a colour that isn't in the palette. Otherwise the pointer lies inside kPalette,
// and subtracting kPalette from it gives the row number.
const Wool* find_wool(std::string_view color) {
  const auto found = std::ranges::find(kPalette, color, &Wool::color);
  return found == std::end(kPalette) ? nullptr : found;
}

// Two pieces of state decide the coat: collected means shorn, and dye_color names the wool.
// Whoever changes either must set the textures as well, for nothing here redraws them between
// activations.
struct Sheep final : FarmAnimal {
  Sheep() : FarmAnimal("faunel_sheep.b3d", 15, 0.4, 0.8) {
    damage = 0;
    speed = 3;
    tracking_range = 12;
    max_boids = 4;
    food = Food::wheat;
    sounds = kSheepSounds;
    animations = kSheepMoves;
    drops = kSheepDrops;
    textures = kSheep;
    child_textures = kLambs;
    head_data = {{0, 0.41, 0}, -45, 0.75, 0.85};
    consumable_nodes = kTurfs;
  }
  // Saved with the animal and white at first. It must name a palette row whenever show_wool or use
  // runs, since both follow find_wool's pointer unchecked.
  std::string dye_color = saved(dye_color, "dye_color", "white");

  // The base call comes first because it brings back the saved fields. An unknown colour is then
  // turned to white before show_wool can look it up, and a shorn sheep stays bare whatever its
  // colour.
  void activate_func(const std::string& staticdata, double dtime_s) override {
    FarmAnimal::activate_func(staticdata, dtime_s);
    if (!find_wool(dye_color)) dye_color = "white";
    if (collected)
      properties.textures = {"faunel_sheep.png"};
    else if (dye_color != "white")
      show_wool();
  }
  // The brackets keep the tint on the wool layer, so the body beneath keeps its own colour. A blue
  // sheep's overlay ends in "^[multiply:#015dbb70)".
  void show_wool() {
    properties.textures = {
        "faunel_sheep.png^(faunel_sheep_wool.png^[multiply:" + std::string(find_wool(dye_color)->multiply) + ")"};
  }

  // An empty hand, a shorn sheep or a lamb ends it at once. Shears take the wool and turn the
  // colour back to white, and a dye with a palette row recolours the coat.
  void use(Player& clicker) override {
    // A copy of what is in hand. Wear and use change the copy, and the last line puts it back.
    ItemStack held = clicker.wielded_item();
    if (held.empty() || collected || !is_grown()) return;
    const std::string item(server->content.resolve(held.name()));
    const bool creative = server->hooks.is_creative(clicker.name());
    // Looked up before shearing resets dye_color. The pointer goes on naming the old row, so a
    // blue sheep still gives blue wool after the colour has become white.
    const Wool* const wool = find_wool(dye_color);
    if (item == "faunel:shears" && server->content.find(wool->wool)) {
      collected = true;
      dye_color = "white";
      properties.textures = {"faunel_sheep.png"};
      server->objects.add_item(object.pos(), ItemStack(std::string(wool->wool), int(server->random(1, 3))));
      if (!creative) held.add_wear(server->content, 650);
    } else if (const Wool* const dyed = item.starts_with("dye:") ? find_wool(item.substr(4)) : nullptr) {
      dye_color = dyed->color;
      // The distance from the start of the palette picks the matching drops: "dye:blue" loses its
      // first four characters, finds row 1 and takes kDyedDrops[1].
      drops = kDyedDrops[size_t(dyed - kPalette)];
      show_wool();
      if (!creative) held.take();
    } else {
      // Other items, and dyes without a palette row, leave hand and sheep as they were.
      return;
    }
    clicker.set_wielded_item(std::move(held));
  }
};

// ---- Birds

/// Lays eggs, and glides down.
struct Bird : FarmAnimal {
  // The kinds pass a literal for the egg, which matters because the member is only a view of it.
  Bird(std::string_view model, double health, double width, double height, std::string_view egg)
      : FarmAnimal(model, health, width, height), egg(egg) {
    damage = 0;
    speed = 2;
    tracking_range = 8;
    max_boids = 3;
    max_fall = 0;
    food = Food::seeds;
  }
  std::string_view egg;
  // Whether the last step found the bird falling, kept so that the end of a fall can be noticed.
  bool glides = false;

  void animal_step(double) override {
    // Counts as a fall only beyond 0.5 downward, off the ground and out of liquid, so small dips
    // don't start the glide.
    const bool falls = !touching_ground && !in_liquid && object.velocity().y < -0.5;
    if (falls) animate("fall");
    // Half gravity is set again on each falling step and the full value once, on the step that
    // ends the fall. A bird that wasn't falling and still isn't has its gravity left alone.
    if (std::exchange(glides, falls) != falls || falls) set_gravity(falls ? -4.9 : -9.8);
    // The timer is asked last, so only grown hens reach it. About once a minute each then has one
    // chance in ten to lay.
    if (gender == "female" && growth_scale > 0.85 && timer(60)) random_drop_item(egg, 10);
  }
  // The young takes the parent's own entity name, so this serves hens and turkeys alike; the
  // ObjectRef passed in goes unused.
  void add_child(const ObjectRef&) override {
    particle_spawner(*server, object.pos(), "faunel_egg_fragment.png", Burst::splash);
    add_young(*server, object.entity_name(), object.pos());
  }
};
struct Chicken final : Bird {
  Chicken() : Bird("faunel_chicken.b3d", 5, 0.25, 0.5, "faunel:chicken_egg") {
    sounds = kChickenSounds;
    animations = kChickenMoves;
    drops = kChickenDrops;
    female_textures = kHens;
    male_textures = kRoosters;
    child_textures = kChicks;
    head_data = {{0, 0.45, 0}, 40, 0.25, 0.55};
  }
};
// Clears the herding flag that FarmAnimal set; this works because the base constructors have
// already run.
struct Turkey final : Bird {
  Turkey() : Bird("faunel_turkey.b3d", 8, 0.3, 0.6, "faunel:turkey_egg") {
    sounds = kTurkeySounds;
    animations = kTurkeyMoves;
    drops = kTurkeyDrops;
    female_textures = kTurkeyHens;
    male_textures = kTurkeyToms;
    child_textures = kTurkeyChicks;
    head_data = {{0, 0.15, 0}, 45, 0.45, 0.65};
    is_herding_mob = false;
  }
};

}  // namespace

// The finished objects are handed over under the names that the egg table's hatches use for
// chicken and turkey, so renaming one here means renaming it there.
void register_farm_animals(Server& server) {
  register_animal(server, "faunel:chicken", Chicken(), "c6c6c6", "d22222");
  register_animal(server, "faunel:cow", Cow(), "cac3a1", "464438");
  register_animal(server, "faunel:pig", Pig(), "e0b1a7", "cc9485");
  register_animal(server, "faunel:reindeer", Reindeer(), "413022", "d5c0a3");
  register_animal(server, "faunel:sheep", Sheep(), "f4e6cf", "e1ca9b");
  register_animal(server, "faunel:turkey", Turkey(), "352b22", "2f2721");
}

}  // namespace faunel
