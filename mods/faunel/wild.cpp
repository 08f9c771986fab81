// Bears, foxes, opossums, rats and tropical fish.
#include "faunel/faunel.h"

namespace faunel {

using namespace engine;
using velmora::Bid;

namespace {

constexpr double kBlend = 0.3;

// Sets what the animals here share: a model, health, a hitbox and silent feet. A subclass may turn
// the footsteps on again, as Bear does.
struct WildAnimal : Animal {
  WildAnimal(std::string_view model, double health, double width, double height) {
    properties.mesh = model;
    properties.makes_footstep_sound = false;
    max_health = health;
    set_hitbox(width, height);
  }
};
/// Takes nothing but a name.
struct Shy : WildAnimal {
  using WildAnimal::WildAnimal;
  // as_player gives null for a clicker that isn't a player. An animal that is dead or has lost its
  // object is skipped as well, so set_nametag runs only for a living one.
  void on_rightclick(Actor& clicker) override {
    Player* const player = as_player(&clicker);
    if (player && object && is_alive()) set_nametag(*player);
  }
};

// ---- Bears

constexpr std::string_view kBears[] = {"faunel_bear_grizzly.png"};
constexpr velmora::Animation kBearMoves[] = {{"stand", 1, 59, 10, kBlend},
                                             {"walk", 61, 79, 10, kBlend},
                                             {"run", 81, 99, 20, kBlend},
                                             {"melee", 101, 120, 30, kBlend, false}};
constexpr velmora::MobSound kBearSounds[] = {
    {"random", "faunel_bear", 0.5}, {"hurt", "faunel_bear_hurt", 0.5}, {"death", "faunel_bear_death", 0.5}};
constexpr velmora::Drop kBearDrops[] = {{"faunel:pelt_bear", 1, 1, 3}};
// By the bids in wishes.cpp, wandering stands at a constant 0.1, leaving water at 0.3, seeking
// food at 0.3 now and then, and breeding at 0.6 once breeding is set and a mate is near. Attacking
// bids what get_attack_score returns, if that is above zero.
const velmora::Utility kBearLife[] = {{wants_to_wander, wander, 0.25},
                                      {wants_to_leave_water, swim_seek_land, 0.25},
                                      {wants_to_seek_food, seek_food},
                                      {wants_to_attack, attack},
                                      {wants_to_breed, breed}};

struct Bear final : WildAnimal {
  Bear() : WildAnimal("faunel_bear.b3d", 20, 0.5, 1) {
    properties.makes_footstep_sound = true;
    damage = 6;
    speed = 4;
    tracking_range = 10;
    despawn_after = 1000;
    textures = kBears;
    animations = kBearMoves;
    sounds = kBearSounds;
    drops = kBearDrops;
    utilities = kBearLife;
    head_data = {{0, 0.35, 0}, -45, 0.75, 1};
    food = Food::bear;
    has_head = attacks_players = catch_with_lasso = true;
  }
  // The empty body replaces whatever Animal does on a right click, so clicking a bear has no
  // effect. on_eat_drop is where food counts.
  void on_rightclick(Actor&) override {}
  // From feed_no 0 the first four drops only raise it to 4. The fifth goes on, sets it back to 0
  // and, if the cooldown has run out, starts breeding. While breeding is set the count stays at 4,
  // so the first drop after it ends goes straight through.
  void on_eat_drop(const ItemStack&) override {
    if (feed_no < 4) return void(++feed_no);
    if (breeding) return;
    feed_no = 0;
    if (breeding_cooldown <= 0) {
      breeding = true;
      breeding_cooldown = 60;
      particle_spawner(*server, object.pos(), "heart.png");
    }
    // Reached even when the cooldown held breeding back, so the fifth drop still keeps the bear.
    protect_from_despawn();
  }
};

// ---- Foxes and opossums

/// Whoever struck it last, else the first player near by; remembered.
ObjectRef threat_to(Animal& self) {
  // Writes to puncher itself, the field wants_to_flee reads too, so a player who merely came near
  // counts from then on like one who struck. With nobody near, the result is empty and callers
  // must test for that.
  if (!self.puncher)
    if (Player* const player = velmora::get_nearby_player(self)) self.puncher = player->ref();
  return self.puncher;
}
bool sneaks(const ObjectRef& threat) {
  // A threat that isn't a player gives null and so counts as not sneaking.
  const Player* const player = threat.player();
  return player && player->keys().sneak;
}
// 1 at the animal's own place, 0 at tracking_range and negative beyond it. With a range of 16, a
// threat 4 away gives (16 - 4) / 16 = 0.75. tracking_range must not be 0.
double nearness(const Animal& self, const ObjectRef& other) {
  return (self.tracking_range - distance(self.object.pos(), other.pos())) / self.tracking_range;
}

struct Hunter : WildAnimal {
  using WildAnimal::WildAnimal;
  void on_eat_drop(const ItemStack&) override { protect_from_despawn(); }
};

constexpr std::string_view kFoxes[] = {"faunel_fox_1.png"};
constexpr velmora::Animation kFoxMoves[] = {
    {"stand", 1, 39, 10, kBlend}, {"walk", 41, 59, 30, kBlend}, {"run", 41, 59, 45, kBlend}};
// Half the nearness, or a quarter of it for a sneaking threat: at 4 of 16 away that is 0.375 or
// 0.1875. A sneaking player never brings it above 0.25, under the 0.4 of wants_to_follow, while an
// upright one passes 0.4 when closer than 3.2.
Bid fox_wants_to_flee(Animal& self) {
  const ObjectRef threat = threat_to(self);
  if (!threat) return {};
  return {nearness(self, threat) * (sneaks(threat) ? 0.25 : 0.5), flee, threat};
}
const velmora::Utility kFoxLife[] = {{wants_to_wander, wander, 0.25}, {wants_to_leave_water, swim_seek_land, 0.25},
                                     {wants_to_attack, attack},       {fox_wants_to_flee, flee},
                                     {wants_to_seek_food, seek_food}, {wants_to_follow, follow_player},
                                     {wants_to_breed, breed}};
struct Fox final : Hunter {
  Fox() : Hunter("faunel_fox.b3d", 10, 0.35, 0.5) {
    damage = 2;
    speed = 4;
    tracking_range = 16;
    textures = kFoxes;
    animations = kFoxMoves;
    utilities = kFoxLife;
    head_data = {{0, 0.18, 0}, -67, 0.65, 0.65};
    attack_list = "faunel:chicken faunel:rat";
    follow = "faunel:rat_raw faunel:mutton_raw faunel:beef_raw faunel:porkchop_raw faunel:poultry_raw";
    has_head = is_skittish_mob = flee_puncher = catch_with_lasso = tames = true;
  }
};

constexpr std::string_view kOpossums[] = {"faunel_opossum.png"};
constexpr velmora::Animation kOpossumMoves[] = {{"stand", 1, 59, 10, kBlend},
                                                {"walk", 70, 89, 30, kBlend},
                                                {"run", 100, 119, 45, kBlend},
                                                {"feint", 130, 130, 45, kBlend, false},
                                                {"clean_crop", 171, 200, 15, 0.2, false}};
// A sneaking player is forgotten: puncher is cleared, and threat_to picks anew next time.
// Otherwise the bid is a third of the nearness, so 4 of 16 away gives 0.25, and even at no
// distance it stays under the 0.4 of following.
Bid wants_to_play_dead(Animal& self) {
  const ObjectRef threat = threat_to(self);
  if (!threat || sneaks(threat)) return self.puncher = {}, Bid();
  return {nearness(self, threat) / 3, idle, 5.0, std::string_view("feint")};
}
// now_and_then stays true while tend_crop is what the animal is doing, so a job once begun keeps
// its bid. Otherwise chance decides whether to start.
Bid wants_to_tend_crop(Animal& self) { return now_and_then(self, tend_crop) ? Bid{0.4, tend_crop} : Bid(); }
const velmora::Utility kOpossumLife[] = {{wants_to_wander, wander, 0.25},
                                         {wants_to_leave_water, swim_seek_land, 0.25},
                                         {wants_to_attack, attack},
                                         {wants_to_play_dead, idle},
                                         {wants_to_tend_crop, tend_crop, 0.25},
                                         {wants_to_seek_food, seek_food},
                                         {wants_to_follow, follow_player},
                                         {wants_to_breed, breed}};
struct Opossum final : Hunter {
  Opossum() : Hunter("faunel_opossum.b3d", 5, 0.25, 0.4) {
    damage = 2;
    speed = 4;
    tracking_range = 16;
    max_fall = 8;
    textures = kOpossums;
    animations = kOpossumMoves;
    utilities = kOpossumLife;
    head_data = {{0, 0.18, 0}, -67, 0.65, 0.65};
    attack_list = "faunel:rat";
    follow =
        "faunel:song_bird_egg faunel:rat_raw faunel:mutton_raw faunel:beef_raw faunel:porkchop_raw faunel:poultry_raw";
    has_head = is_skittish_mob = flee_puncher = catch_with_lasso = tames = true;
  }
};

// ---- Rats

constexpr std::string_view kRats[] = {"faunel_rat_1.png", "faunel_rat_2.png", "faunel_rat_3.png"};
constexpr velmora::Animation kRatMoves[] = {{"stand", 1, 39, 20, kBlend},
                                            {"walk", 51, 69, 20, kBlend},
                                            {"run", 81, 99, 45, kBlend},
                                            {"eat", 111, 119, 20, 0.1, false}};
constexpr velmora::Drop kRatDrops[] = {{"faunel:rat_raw", 1, 1, 1}};
Bid wants_to_raid_chest(Animal& self) { return now_and_then(self, raid_chest) ? Bid{0.3, raid_chest} : Bid(); }
// No wish in this list calls threat_to, so a player near by isn't enough to make a rat flee;
// puncher has to be set. Then 0.6 tops the chest's 0.3 and the crop's 0.2.
const velmora::Utility kRatLife[] = {{wants_to_wander, wander, 0.25},
                                     {wants_to_leave_water, swim_seek_land, 0.25},
                                     {wants_to_seek_crop, seek_crop, 0.25},
                                     {wants_to_raid_chest, raid_chest, 0.25},
                                     {wants_to_flee, flee}};
struct Rat final : Shy {
  Rat() : Shy("faunel_rat.b3d", 5, 0.15, 0.3) {
    damage = 0;
    speed = 1;
    tracking_range = 8;
    despawn_after = 200;
    textures = kRats;
    animations = kRatMoves;
    drops = kRatDrops;
    utilities = kRatLife;
    is_skittish_mob = flee_puncher = true;
  }
};

// ---- Fish

constexpr std::string_view kClownfish[] = {"faunel_clownfish.png", "faunel_blue_tang.png"},
                           kAngelfish[] = {"faunel_angelfish.png"};
// Each model comes with its own textures. The clownfish model carries the blue tang too, so three
// looks share one entity.
constexpr velmora::Mesh kFish[] = {{"faunel_clownfish.b3d", kClownfish}, {"faunel_angelfish.b3d", kAngelfish}};
constexpr velmora::Animation kFishMoves[] = {{"swim", 1, 20, 20, kBlend}, {"flop", 30, 40, 20, kBlend}};
const velmora::Utility kFishLife[] = {{wants_to_swim, swim_wander, 0.25}};
struct TropicalFish final : Shy {
  TropicalFish() : Shy("faunel_clownfish.b3d", 5, 0.15, 0.3) {
    damage = 0;
    speed = 2;
    tracking_range = 6;
    despawn_after = 200;
    max_fall = 0;
    max_breath = 0;
    liquid_submergence = 1;
    liquid_drag = 0;
    max_boids = 6;
    boid_seperation = 0.3;
    armor_groups.set("fleshy", 150);
    meshes = kFish;
    animations = kFishMoves;
    utilities = kFishLife;
    uses_boids = true;
  }
};

}  // namespace

void register_wild_animals(Server& server) {
  register_animal(server, "faunel:grizzly_bear", Bear(), "64361d", "2c0d03");
  register_animal(server, "faunel:fox", Fox(), "d0602d", "c9c9c9");
  register_animal(server, "faunel:opossum", Opossum(), "75665f", "ccbfb8");
  register_animal(server, "faunel:rat", Rat(), "605a55", "ff936f");
  register_animal(server, "faunel:tropical_fish", TropicalFish(), "e28821", "f6e5d2");
  // Points a separate name for each of the three looks at the one entity that has them all.
  for (const char* const old_name : {"faunel:clownfish", "faunel:blue_tang", "faunel:angelfish"})
    server.content.register_alias(old_name, "faunel:tropical_fish");
}

}  // namespace faunel
