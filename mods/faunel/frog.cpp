// Frogs of three species, and their tadpoles.
#include "engine/objects/physics.h"
#include "faunel/faunel.h"

namespace faunel {

using namespace engine;
using velmora::Bid;

namespace {

// One entity serves three species, told apart by mesh_no, and a tadpole form that all of them
// share below a growth scale of 0.8. Constant tables hold each species' box, head, food,
// animations and bids. become_its_kind copies the matching row into the animal on activation, and
// animal_step calls it again once the scale or the mesh number has changed. The bid functions look
// at the frog and answer with a score and an action, or with an empty bid when the moment is
// wrong. on_punch feeds one of them: it sets the target and the trust that decide how strongly a
// struck frog makes for water.
constexpr double kBlend = 0.3;
constexpr std::string_view kTreeFrogs[] = {"faunel_tree_frog.png"}, kBullFrogs[] = {"faunel_bull_frog.png"},
                           kDartFrogs[] = {"faunel_dart_frog_1.png", "faunel_dart_frog_2.png",
                                           "faunel_dart_frog_3.png"},
                           kTadpoles[] = {"faunel_tadpole.png"};
// Same order as Kind and kSpecies, which mesh_no picks from, so a new species has to take the same
// place in all three.
constexpr velmora::Mesh kMeshes[] = {
    {"faunel_frog.b3d", kTreeFrogs}, {"faunel_bull_frog.b3d", kBullFrogs}, {"faunel_dart_frog.b3d", kDartFrogs}};

// One still frame for each length of the tongue: TONGUE(7) is "tongue_7", which begins and ends at
// frame 127.
#define TONGUE(n) \
  { "tongue_" #n, 120 + n, 120 + n, 1, kBlend, false }
// The tongue entries must follow the first five moves directly and in rising order, because
// tongue() finds them by index and not by name.
constexpr velmora::Animation kTreeFrogMoves[] = {{"stand", 1, 40, 10, kBlend},
                                                 {"float", 90, 90, 1, kBlend},
                                                 {"swim", 90, 110, 50, kBlend},
                                                 {"walk", 50, 80, 50, kBlend},
                                                 {"run", 50, 80, 60, kBlend},
                                                 TONGUE(1),
                                                 TONGUE(2),
                                                 TONGUE(3),
                                                 TONGUE(4),
                                                 TONGUE(5),
                                                 TONGUE(6),
                                                 TONGUE(7),
                                                 TONGUE(8),
                                                 TONGUE(9),
                                                 TONGUE(10),
                                                 TONGUE(11),
                                                 TONGUE(12),
                                                 TONGUE(13),
                                                 TONGUE(14),
                                                 TONGUE(15)},
                             kBullFrogMoves[] = {{"stand", 1, 40, 10, kBlend},        {"walk", 50, 79, 20, kBlend},
                                                 {"run", 50, 79, 30, kBlend},         {"warn", 90, 129, 30, kBlend},
                                                 {"punch", 140, 160, 30, 0.1, false}, {"float", 170, 209, 10, kBlend},
                                                 {"swim", 220, 239, 20, kBlend}},
                             kDartFrogMoves[] = {{"stand", 1, 40, 10, kBlend},
                                                 {"walk", 50, 69, 30, kBlend},
                                                 {"run", 50, 69, 40, kBlend},
                                                 {"float", 80, 119, 10, kBlend},
                                                 {"swim", 130, 149, 20, kBlend}},
                             kTadpoleMoves[] = {{"swim", 1, 19, 20, 0.1}};
#undef TONGUE

Bid wants_a_bug(Animal& self) { return now_and_then(self, catch_bug) ? Bid{0.3, catch_bug} : Bid(); }
// On land the bid is empty, however ready the frog is to breed.
Bid frog_wants_to_breed(Animal& self) { return self.in_liquid && wants_to_breed(self) ? Bid{1, breed} : Bid(); }
// The limit of 0.8 is the one that become_its_kind uses for tadpoles, so the two have to change
// together. A frog at exactly 0.8 counts as grown.
Bid wants_to_flop(Animal& self) {
  return !self.in_liquid && self.growth_scale < 0.8 ? Bid{1, idle, 1.0, std::string_view("flop")} : Bid();
}
/// From whoever struck it, the more the less it trusts him.
Bid wants_into_water(Animal& self) {
  // A frog that is already wet, or whose target isn't a player, has nothing to get away from.
  if (self.in_liquid || !self.target.is_player()) return {};
  const Vec3 here = self.object.pos(), reach{3, 3, 3};
  const auto water = self.server->world.nodes_in_area(here - reach, here + reach, "group:water").positions;
  // The first position is read below, so an empty list has to end here.
  if (water.empty()) return {};
  const double away = distance(here, self.target.pos());
  // With the player 2 nodes away and a trust of 0 the score is (10 - 2) * 0.1 = 0.8; a trust of 5
  // lowers it to 0.3. Once distance and trust add up to more than 10, it is negative.
  const double score = (10 - (away + self.trust_in(self.target.player_name()))) * 0.1;
  return {score, seek_pos, Vec3(water[0]), 3.0};
}
// Tadpoles of all three species live by the tree frog's list. Of the grown ones, the bull frog has
// an attack where the other two flee.
const velmora::Utility kTreeFrogLife[] = {{wants_to_wander, wander, 0.25}, {wants_to_swim, swim_wander, 0.25},
                                          {wants_a_bug, catch_bug},        {frog_wants_to_breed, breed, 0.25},
                                          {wants_to_flee, flee},           {wants_to_flop, idle, 0.25},
                                          {wants_into_water, seek_pos}},
                       kBullFrogLife[] = {{wants_to_wander, wander, 0.25},    {wants_to_swim, swim_wander, 0.25},
                                          {wants_to_seek_food, seek_food},    {wants_to_attack, attack},
                                          {frog_wants_to_breed, breed, 0.25}, {wants_to_flop, idle, 0.25},
                                          {wants_into_water, seek_pos}},
                       kDartFrogLife[] = {{wants_to_wander, wander, 0.25},    {wants_to_swim, swim_wander, 0.25},
                                          {frog_wants_to_breed, breed, 0.25}, {wants_to_flee, flee},
                                          {wants_to_flop, idle, 0.25},        {wants_into_water, seek_pos}};

// Counts from 1, as mesh_no does; kSpecies is indexed with one less.
enum Kind { tree_frog = 1, bull_frog, dart_frog };
// Holds views and spans into the constant tables above and owns none of that data, so the tables
// must last as long as the program.
struct Species {
  Box box;
  Head head;
  std::string_view follow;
  std::span<const velmora::Animation> animations;
  std::span<const velmora::Utility> life;
};
const Species kSpecies[] = {
    {{-0.25, 0, -0.25, 0.2, 0.4, 0.25},
     {{0, 0.43, 0}, -15, 0.3, 0.3},
     "butterflies:butterfly_white butterflies:butterfly_violet butterflies:butterfly_red",
     kTreeFrogMoves,
     kTreeFrogLife},
    {{-0.4, 0, -0.4, 0.4, 0.5, 0.4}, {{0, 0.5, 0}, -20, 0.3, 0.3}, "faunel:rat_raw", kBullFrogMoves, kBullFrogLife},
    {{-0.15, 0, -0.15, 0.15, 0.3, 0.15}, {{0, 0.25, 0}, -20, 0.3, 0.3}, "", kDartFrogMoves, kDartFrogLife}};

struct Frog final : Animal {
  Frog() {
    properties.mesh = "faunel_frog.b3d";
    max_health = 5;
    damage = 2;
    speed = 2;
    tracking_range = 8;
    despawn_after = 300;
    max_fall = 0;
    max_breath = 0;
    set_hitbox(0.15, 0.3);
    meshes = kMeshes;
    child_mesh = "faunel_tadpole.b3d";
    child_textures = kTadpoles;
    animations = kTadpoleMoves;
    utilities = kTreeFrogLife;
    has_head = true;
  }

  // The base class goes first, so that become_its_kind works with the mesh number and growth scale
  // that stand after it.
  void activate_func(const std::string& staticdata, double dtime_s) override {
    Animal::activate_func(staticdata, dtime_s);
    trust_cooldown = 0;
    become_its_kind();
  }
  void animal_step(double) override {
    if (growth_scale == shown_scale_ && mesh_no == shown_kind_) return;
    // A copy, because become_its_kind may overwrite the box, and make_room needs the old one to
    // compare with.
    const Box before = properties.collisionbox;
    become_its_kind();
    make_room(server->world, object, before);
  }
  void become_its_kind() {
    // Noted down so that animal_step leaves the frog alone until something changes. Otherwise the
    // clear_utility below would cut off its behaviour at each step.
    shown_scale_ = growth_scale;
    shown_kind_ = mesh_no;
    // The clamp keeps the index inside the table: a mesh_no of 0 takes the first row and one of 7
    // the last.
    const Species& species = kSpecies[std::clamp(mesh_no, 1, 3) - 1];
    const bool tadpole = growth_scale < 0.8;
    animations = tadpole ? kTadpoleMoves : species.animations;
    utilities = tadpole ? kTreeFrogLife : species.life;
    // The species' box is for grown frogs; a tadpole keeps the box that it has.
    if (!tadpole) properties.collisionbox = species.box;
    head_data = species.head;
    follow = species.follow;
    warn_before_attack = mesh_no == bull_frog;
    // The groups are read, changed and written back, so that those other than "fleshy" stay as
    // they were.
    Groups armor = object.armor_groups();
    armor.set("fleshy", mesh_no == bull_frog ? 50 : 100);
    object.set_armor_groups(std::move(armor));
    // What is running was picked from the list that has just been replaced.
    clear_utility();
    animate("stand");  // what it did as a tadpole goes by the same names
  }

  void on_rightclick(Actor& clicker) override {
    Player* const player = as_player(&clicker);
    // Only a living bull frog answers to a click. Food it accepts earns trust; if it takes none,
    // the held item is tried as a nametag.
    if (mesh_no != bull_frog || !player || !object || !is_alive()) return;
    if (feed(*player))
      add_trust(player->name());
    else
      set_nametag(*player);
  }
  bool on_punch(const Punch& punch) override {
    // Tested before the blow lands and not after it, so the blow that kills a dart frog still
    // poisons whoever struck it.
    if (hp <= 0) return true;
    velmora::basic_punch_func(*this, punch);
    if (!punch.puncher) return true;
    puncher = target = punch.puncher;
    const Player* const player = punch.puncher.player();
    if (!player) return true;
    // Trust falls to nothing at one blow, which gives wants_into_water its highest score for that
    // distance.
    trust.set(player->name(), 0);
    if (mesh_no == dart_frog && !punch.shot)
      server->packages.get<Faunel>().set_player_effect(
          player->name(),
          [](Player& player) {
            ObjectRef self = player.ref();
            ToolCapabilities poison;
            // The time since the last punch is given as 1.0 too, so the blow counts as fully
            // drawn.
            poison.full_punch_interval = 1;
            poison.damage_groups["fleshy"] = 1;
            self.punch({.puncher = self, .time_from_last_punch = 1.0, .tool_capabilities = poison});
          },
          3);
    return true;
  }
  std::string_view tongue(int tenths) const override {
    // Index 4 is "run", the last move before the tongues: 1 tenth gives entry 5, "tongue_1", and
    // 15 tenths give entry 19, the last. Other lengths and other species get an empty name.
    return mesh_no == tree_frog && tenths >= 1 && tenths <= 15 ? kTreeFrogMoves[4 + tenths].name : std::string_view();
  }

 private:
  double shown_scale_ = 0;
  int shown_kind_ = 0;
};

}  // namespace

void register_frog(Server& server) { register_animal(server, "faunel:frog", Frog(), "67942e", "294811"); }

}  // namespace faunel
