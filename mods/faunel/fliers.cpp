// Bats, owls and song birds.
#include <cmath>

#include "faunel/faunel.h"

namespace faunel {

using namespace engine;
using velmora::Bid;

namespace {

// Shared by the animation tables below, so that the usual moves of all three kinds blend alike;
// the owl's glide, strike and meal and the bat's latching set shorter ones.
constexpr double kBlend = 0.3;

/// The cell beside the nearest of these nodes that is free there: below it (-1) or above it (1).
std::optional<Pos> free_cell_at(const Animal& self, std::string_view nodes, int side) {
  // Searches in growing cubes, so that a close match spares the wide scan. The distance is taken
  // to the node itself, not to the free cell beside it, and the best find is carried from one cube
  // to the next.
  const World& world = self.server->world;
  const Vec3 here = self.object.pos();
  std::optional<Pos> best;
  double nearest = 0;
  for (const double reach : {4.0, 8.0, 16.0}) {
    const Vec3 r{reach, reach, reach};
    for (const Pos pos : world.nodes_in_area(here - r, here + r, nodes).positions) {
      const Pos cell{pos.x, pos.y + side, pos.z};
      const double away = distance(here, pos);
      // A node whose neighbour on the wanted side is taken doesn't count, however near it is.
      if ((!best || away < nearest) && world.cell(cell).id == kAir) {
        best = cell;
        nearest = away;
      }
    }
    // A cube reaches further at its corners than at its sides. A find at (4, 4, 4) is 6.9 away,
    // and a nearer node may lie just outside the first cube at 5 along one axis, so the search
    // goes on to 8. Whatever lies outside a cube is further off than its reach, so a find within
    // the reach is final.
    if (best && nearest <= reach) break;  // none beyond is nearer
  }
  // Nothing when no free cell turned up even in the widest cube; a find in its corners, more than
  // 16 away, still counts.
  return best;
}

// Base of the three kinds here. Its constructor sets what they share, and each kind then adds its
// own values and tables in its own constructor body, which runs later and so has the last word.
struct Flier : Animal {
  Flier(std::string_view model, double health, double width, double height) {
    properties.mesh = model;
    properties.makes_footstep_sound = false;
    max_health = health;
    max_fall = 0;
    set_hitbox(width, height);
    flee_puncher = true;
    breeds = false;
  }
  // Tilts the body with the flight on each step. A kind that overrides this has to call it, as the
  // bat and the song bird do, or it would lose the tilt.
  void animal_step(double) override { rotate_to_pitch(); }
};

/// With a place of its own for the day.
struct Roosting : Flier {
  using Flier::Flier;
  // Kept with the animal, so a roost outlives unloading. It holds no position until a search has
  // succeeded.
  Value home_position = saved(home_position, "home_position");
  // Rounds to a whole node, since the callers look that node up in the world and measure from its
  // middle.
  std::optional<Pos> home() const override {
    const auto pos = home_position.pos();
    return pos ? std::optional(round_pos(*pos)) : std::nullopt;
  }
  // A failed search leaves the old home in place, so callers can pass on a result without checking
  // it.
  void settle(std::optional<Pos> cell) {
    if (cell) home_position = *cell;
  }
};

// ---- Bats

constexpr std::string_view kBats[] = {"faunel_bat_1.png", "faunel_bat_2.png", "faunel_bat_3.png"};
constexpr velmora::Animation kBatMoves[] = {{"stand", 1, 40, 10, kBlend},
                                            {"walk", 51, 69, 30, kBlend},
                                            {"fly", 81, 99, 80, kBlend},
                                            {"latch_ceiling", 110, 110, 1, 0, false}};
constexpr velmora::MobSound kBatSounds[] = {{"random", "faunel_bat", 0.5, 16}};
// Each entry pairs a wish with the utility it is for. Flying about is the everyday life, and going
// home covers both the way there and the hanging, as fly_seek_home calls roost() on arrival.
const velmora::Utility kBatLife[] = {{wants_to_fly, fly_wander, 0.25}, {wants_to_go_home, fly_seek_home}};

// Hangs under leaves or stone by day and leaves guano below its colony while it hangs.
struct Bat final : Roosting {
  Bat() : Roosting("faunel_bat.b3d", 2, 0.15, 0.3) {
    damage = 0;
    speed = 4;
    tracking_range = 12;
    despawn_after = 200;
    textures = kBats;
    animations = kBatMoves;
    sounds = kBatSounds;
    utilities = kBatLife;
    follow = "butterflies:butterfly_red butterflies:butterfly_white butterflies:butterfly_violet";
  }
  // The base goes first, so the search starts from an animal that is set up. Unlike the owl, a bat
  // looks for a new roost at each activation and falls back on the saved one only when it finds
  // none.
  void activate_func(const std::string& staticdata, double dtime_s) override {
    Roosting::activate_func(staticdata, dtime_s);
    trust_cooldown = 0;
    settle(free_cell_at(*this, "group:leaves group:stone", -1));
  }
  // Within one node of the roost it is home in any case. From there to just under 4 nodes it is
  // home when the node above it is solid, so a colony can spread along a ceiling instead of
  // crowding into one cell.
  bool is_home() const override {
    const auto cell = home();
    // Without a home the distance counts as 4, which fails the test below and gives false.
    const double away = cell ? distance(object.pos(), *cell) : 4;
    return away < 4 && (away < 1 || velmora::is_walkable(server->world, object.pos() + Vec3{0, 1, 0}));
  }
  void roost() override { action_latch(*this); }
  void animal_step(double step) override {
    Roosting::animal_step(step);
    // The animation is the sign that it really hangs; a bat in flight drops nothing.
    if (timer(10) && server->random.chance(10) && animation_is("latch_ceiling")) drop_guano();
  }
  /// Below the middle of the colony.
  void drop_guano() {
    // Starts with its own place, hence the one added to the number of others when dividing. Bats
    // at x = 0, 3 and 6 give 9 / 3 = 3.
    Vec3 sum = object.pos();
    const auto others = velmora::get_nearby_objects(*this, "faunel:bat");
    for (const ObjectRef& other : others) sum += other.pos();
    const World& world = server->world;
    const Pos floor = velmora::get_ground_level(world, sum / double(others.size() + 1), 8);
    const ItemDef* const there = world.def(floor);
    // The spot must be lower than the bat, have solid ground under it, hold a known node that may
    // be built over, and lie outside protected areas. Otherwise the drop is skipped, and nothing
    // is tried elsewhere.
    if (floor.y >= object.pos().y || !velmora::is_walkable(world, down(floor)) || !there || !there->buildable_to ||
        server->hooks.is_protected(floor, ""))
      return;
    server->world.set_node(floor, "faunel:guano");
  }
  // Feeding comes first and earns trust; a click that feeds nothing is tried as a naming. Clicks
  // by anything but a player, or on a dead or removed bat, do nothing.
  void on_rightclick(Actor& clicker) override {
    Player* const player = as_player(&clicker);
    if (!player || !object || !is_alive()) return;
    if (feed(*player))
      add_trust(player->name());
    else
      set_nametag(*player);
  }
};

// ---- Owls

constexpr std::string_view kOwls[] = {"faunel_owl.png"};
constexpr velmora::Animation kOwlMoves[] = {{"stand", 1, 60, 20, kBlend},
                                            {"fly", 71, 89, 30, kBlend},
                                            {"glide", 101, 119, 20, 0.2},
                                            {"fly_punch", 131, 149, 20, 0.1, false},
                                            {"eat", 161, 179, 20, 0.1, false}};
constexpr velmora::Drop kOwlDrops[] = {{"faunel:feather", 1, 1, 2}};

Bid owl_wants_food(Animal& self) { return now_and_then(self, fly_seek_food) ? Bid{0.3, fly_seek_food} : Bid(); }
// Rolls the dice only to begin a hunt. While eagle_attack runs the roll is skipped, or the hunt
// would be dropped at the first bad roll. A living target is kept, and a new one is sought only
// when that is gone. Prey bids 0.4, food 0.3.
Bid owl_wants_prey(Animal& self) {
  if (!self.utility_is(eagle_attack) && !self.server->random.chance(12)) return {};
  if (!velmora::is_alive(self.target)) self.target = velmora::get_nearby_object(self, "faunel:rat faunel:song_bird");
  return self.target ? Bid{0.4, eagle_attack, self.target} : Bid();
}
const velmora::Utility kOwlLife[] = {{wants_to_fly, fly_wander, 0.25},
                                     {wants_to_go_home, fly_seek_home},
                                     {owl_wants_food, fly_seek_food},
                                     {owl_wants_prey, eagle_attack}};

// Roosts on top of leaves, hunts small animals and picks up dropped food.
struct Owl final : Roosting {
  Owl() : Roosting("faunel_owl.b3d", 10, 0.15, 0.3) {
    damage = 2;
    speed = 5;
    tracking_range = 16;
    textures = kOwls;
    animations = kOwlMoves;
    drops = kOwlDrops;
    utilities = kOwlLife;
    follow = "faunel:rat_raw";
  }
  void activate_func(const std::string& staticdata, double dtime_s) override {
    Roosting::activate_func(staticdata, dtime_s);
    // A saved home stays good as long as its cell is not solid. Only a missing or blocked one
    // starts a search.
    if (const auto cell = home(); !cell || velmora::is_walkable(server->world, *cell)) find_tree();
  }
  void find_tree() { settle(free_cell_at(*this, "group:leaves", 1)); }
  // It has to be within half a node of the middle of the cell sideways. In height 0.75 is allowed,
  // but if the home cell itself now holds leaves the height is ignored, since the owl can't get
  // into that cell.
  bool is_home() const override {
    const auto cell = home();
    if (!cell) return false;
    const Vec3 way = object.pos() - *cell;
    return std::abs(way.x) <= 0.5 && std::abs(way.z) <= 0.5 &&
           (std::abs(way.y) <= 0.75 || server->content.group(server->world.get_node(*cell).name, "leaves") > 0);
  }
  // A fed owl is kept from despawning and moves its home to the tree nearest to where it ate, if
  // there is a free one.
  void on_eat_drop(const ItemStack&) override {
    protect_from_despawn();
    find_tree();
  }
};

// ---- Song birds

constexpr std::string_view kBirds[] = {"faunel_cardinal.png", "faunel_bluebird.png", "faunel_goldfinch.png"};
constexpr velmora::Animation kBirdMoves[] = {
    {"stand", 1, 100, 30, kBlend}, {"walk", 110, 130, 40, kBlend}, {"fly", 140, 160, 40, kBlend}};
// In the order of kBirds, because the song is picked by the number of the texture. A new bird
// needs an entry at the same place in both tables.
constexpr velmora::MobSound kSongs[] = {{"cardinal", "faunel_cardinal", 0.5, 63},
                                        {"eastern_blue", "faunel_bluebird", 0.5, 63},
                                        {"goldfinch", "faunel_goldfinch", 0.5, 63}};
constexpr velmora::Drop kBirdDrops[] = {{"faunel:feather", 2, 1, 1}};
// Declared ahead because the constructor hands the table over, while two of its wishes need the
// complete SongBird. The count has to match the definition below.
extern const velmora::Utility kBirdLife[3];

// Lives either on the ground or in the air, as is_landed says. The flag steers its wishes and its
// speed.
struct SongBird final : Flier {
  SongBird() : Flier("faunel_bird.b3d", 2, 0.2, 0.4) {
    speed = 4;
    tracking_range = 8;
    despawn_after = 200;
    max_boids = 6;
    uses_boids = true;
    textures = kBirds;
    animations = kBirdMoves;
    sounds = kSongs;
    drops = kBirdDrops;
    utilities = kBirdLife;
  }
  // The wish to be on the ground, not the fact: a bird may have it set and still be in the air,
  // which is what makes it land. Activation rolls it anew, and a player nearby clears it.
  bool is_landed = saved(is_landed, "is_landed");

  void activate_func(const std::string& staticdata, double dtime_s) override {
    // When this is true the rest must not run, as the bird is not to be set up any more.
    if (despawn_inactive_mob()) return;
    Flier::activate_func(staticdata, dtime_s);
    is_landed = server->random.chance(2);
  }
  void animal_step(double step) override {
    Flier::animal_step(step);
    // Slower only when it both means to be down and stands on the ground; one still coming down
    // keeps its flying speed.
    speed = is_landed && touching_ground ? 3 : 4;
    if (timer(1) && timer(double(server->random(6, 12))) && server->packages.get<Faunel>().is_day)
      play_sound(kSongs[std::clamp(texture_no, 1, 3) - 1].name);
  }
  // Song birds take no food from the hand, so a click can only name them.
  void on_rightclick(Actor& clicker) override {
    Player* const player = as_player(&clicker);
    if (player && object && is_alive()) set_nametag(*player);
  }
};

Bid bird_wants_to_fly(SongBird& self) {
  // A change made while asking for a bid: a player close by startles the bird, and it stays a
  // flier until the next activation rolls the flag again.
  if (self.is_landed && velmora::get_nearby_player(self)) self.is_landed = false;
  // In a liquid it wants to fly even when it is meant to be landed, to get out.
  return !self.is_landed || self.in_liquid ? Bid{0.2, fly_wander} : Bid();
}
// Bids only for a bird that is meant to be down but is still in the air, with a floor reading
// above 2. Closer to the ground it makes no bid and leaves the rest to its other wishes.
Bid bird_wants_to_land(SongBird& self) {
  const bool up = self.is_landed && !self.touching_ground && !self.in_liquid;
  return up && velmora::sensor_floor(self, 3, true) > 2 ? Bid{0.3, fly_seek_land} : Bid();
}
const velmora::Utility kBirdLife[] = {
    {wants_to_wander, wander, 0.25}, {bird_wants_to_fly, fly_wander}, {bird_wants_to_land, fly_seek_land}};

/// What birds were once.
struct Vanishing final : Entity {
  // Not saved, and removed as soon as it is activated, so objects stored under the registered name
  // disappear when they load.
  Vanishing() { properties.static_save = false; }
  void on_activate(const std::string&, double) override { object.remove(); }
};

}  // namespace

// The block modifier keeps a reference to the server for its later runs, so the server has to
// outlive it.
void register_fliers(Server& server) {
  register_animal(server, "faunel:bat", Bat(), "392517", "321b0b");
  register_animal(server, "faunel:owl", Owl(), "412918", "735b46");
  register_animal(server, "faunel:song_bird", SongBird(), "ae2f2f", "f3ac1c");
  server.content.register_entity("faunel:bird", Vanishing());
  server.content.register_block_modifier(
      {.label = "faunel:nest_cleanup",
       .nodenames = "faunel:nest_song_bird",
       .interval = 900,
       .action = [&server](Pos pos, const Node&) { server.world.remove_node(pos); }});
}

}  // namespace faunel
