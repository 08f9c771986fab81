// Cats and wolves: five meals win them, and then they obey.
#include "faunel/faunel.h"

namespace faunel {

using namespace engine;
using velmora::Bid;

namespace {

constexpr double kBlend = 0.3;
constexpr velmora::Animation kMoves[] = {{"stand", 1, 60, 20, kBlend},
                                         {"walk", 70, 89, 30, kBlend},
                                         {"run", 100, 119, 40, kBlend},
                                         {"sit", 130, 139, 10, kBlend}};

// What cats and wolves share: the moves, the flags of a tameable animal and the cycle of orders.
// Each kind supplies its own way of following, which next_order starts through follow_owner.
struct Pet : Animal {
  Pet(std::string_view model, double health, double width, double height) {
    properties.mesh = model;
    max_health = health;
    set_hitbox(width, height);
    animations = kMoves;
    tames = has_head = is_skittish_mob = catch_with_lasso = true;
  }

  virtual void follow_owner(Player& player) = 0;
  /// Wander, follow, sit, and so on.
  void next_order(Player& player, std::string_view name) {
    // Stands for the last branch, which sets no word of its own. That branch also catches an order
    // other than the three known ones and turns it into "wander".
    std::string_view now = "wandering";
    if (order == "wander") {
      order = "follow";
      now = "following";
      follow_owner(player);
      // Higher than the bids of 0.4 and 0.6 that cat_wants_to_follow makes.
      set_utility_score(0.7);
    } else if (order == "follow") {
      order = "sit";
      now = "sitting";
      initiate_utility(idle, 1.0, std::string_view("stand"));
      set_utility_score(0.5);
    } else {
      order = "wander";
      set_utility_score(0);
    }
    server->chat_to(player.name(), std::string(name) + " is " + std::string(now));
  }
};

// ---- Wolves

constexpr std::string_view kWolfLooks[] = {"faunel_wolf_1.png", "faunel_wolf_2.png", "faunel_wolf_3.png",
                                           "faunel_wolf_4.png"};
// Each row pairs a function that makes a bid with the behaviour it bids for.
const velmora::Utility kWolfLife[] = {{wants_to_wander, wander, 0.25}, {wants_to_leave_water, swim_seek_land, 0.25},
                                      {wants_to_stay, idle, 0.25},     {wants_to_follow, follow_player},
                                      {wants_to_attack, attack},       {wants_to_breed, breed}};

struct Wolf final : Pet {
  Wolf() : Pet("faunel_wolf.b3d", 20, 0.35, 0.7) {
    damage = 4;
    speed = 4;
    tracking_range = 24;
    textures = kWolfLooks;
    // assist_owner is what wrap_punches in init.cpp looks for: a wolf near its owner gets the
    // creature he strikes as owner_target.
    is_herding_mob = assist_owner = true;
    head_data = {{0, 0.22, 0}, -35, 0.45, 0.45};
    follow = "faunel:mutton_raw faunel:beef_raw faunel:porkchop_raw faunel:poultry_raw";
    utilities = kWolfLife;
  }
  void follow_owner(Player& player) override { initiate_utility(follow_player, player.ref()); }
  // Clicks by others, or without sneaking, change nothing here.
  void use(Player& clicker) override {
    if (clicker.name() == owner && clicker.keys().sneak) next_order(clicker, "Wolf");
  }
  // A dead wolf swallows the punch. Otherwise the damage comes first, and then the puncher, player
  // or not, becomes the target that the attack behaviour can go for.
  bool on_punch(const Punch& punch) override {
    if (hp <= 0) return true;
    velmora::basic_punch_func(*this, punch);
    if (punch.puncher) target = punch.puncher;
    return true;
  }
};

// ---- Cats

constexpr std::string_view kCatLooks[] = {"faunel_cat_1.png",   "faunel_cat_2.png",    "faunel_cat_3.png",
                                          "faunel_cat_4.png",   "faunel_cat_5.png",    "faunel_cat_6.png",
                                          "faunel_cat_7.png",   "faunel_cat_8.png",    "faunel_cat_9.png",
                                          "faunel_cat_ash.png", "faunel_cat_birch.png"};
constexpr velmora::MobSound kCatSounds[] = {{"random", "faunel_cat", 0.25},
                                            {"purr", "faunel_cat_purr", 0.6},
                                            {"hurt", "faunel_cat_hurt", 0.25},
                                            {"death", "faunel_cat_hurt", 0.25}};

// The closure is the behaviour: it is called again and again, keeps its remaining seconds in
// `left` and ends by returning true. After 6 seconds it gives way, and a cat still under orders
// gets here again through cat_wants_to_follow.
void cat_follow(Animal& self, ObjectRef player) {
  self.set_utility([&self, player, left = 6.0]() mutable {
    // The handle goes empty when the player leaves, and his position can't be asked for then.
    if (!player) return true;
    // A new action is chosen only when the previous one has finished; otherwise pursuit would
    // restart on each call.
    if (!self.has_action()) {
      if (distance(self.object.pos(), player.pos()) > self.width + 0.5)
        action_pursue(self, player);
      else if (self.server->random.chance(6))
        action_melee(self, player);
      else
        velmora::action_idle(self, 1);
    }
    return (left -= self.dtime) <= 0;
  });
}

// Null stands both for a cat without an owner and for an owner who isn't in the game, so callers
// need one test.
Player* owner_of(const Animal& self) {
  return self.owner.empty() ? nullptr : self.server->get_player_by_name(self.owner);
}

// Runs after the owner's toy and plays once. The second number in Progress is a rest in seconds: 5
// if the toy isn't in his hand, 20 after a game. Each return names Progress because a lambda needs
// one return type.
void cat_play(Animal& self) {
  self.set_utility([&self, left = 6.0, played = false]() mutable {
    Player* const owner = owner_of(self);
    if (!owner) return velmora::Progress(true);
    if (!wields(*owner, "faunel:cat_toy")) return velmora::Progress(true, 5);
    if (!self.has_action()) {
      // Tested only when no action is running, so the game can finish before the behaviour ends.
      // The 6 seconds below still cut it short.
      if (played) return velmora::Progress(true, 20);
      if (distance(self.object.pos(), owner->pos()) > self.width + 0.5) {
        action_pursue(self, owner->ref());
      } else {
        action_play(self, owner->ref());
        played = true;
      }
    }
    return velmora::Progress((left -= self.dtime) <= 0);
  });
}

Bid cat_wants_vessels(Animal& self) { return now_and_then(self, break_vessel) ? Bid{0.2, break_vessel} : Bid(); }
// Below a trust of 5 the cat makes no bid to stay.
Bid cat_wants_to_stay(Animal& self) { return self.trust_in(self.owner) < 5 ? Bid() : wants_to_stay(self); }
// The trust is tested first, so now_and_then isn't even asked for a cat with a trust of 1 or less.
Bid cat_wants_to_play(Animal& self) {
  return self.trust_in(self.owner) > 1 && now_and_then(self, cat_play, 4) ? Bid{0.3, cat_play} : Bid();
}
// The owner comes first, provided that the order is "follow" and the trust at least 5, the same
// limit as in on_rightclick. Failing that, whoever leads the cat on a lasso is followed without
// any trust. A cat tied to a post has no name in lassod_to and makes no bid.
Bid cat_wants_to_follow(Animal& self) {
  Player* const owner = owner_of(self);
  if (owner && self.trust_in(self.owner) > 4 && self.order == "follow") return {0.4, cat_follow, owner->ref()};
  const std::string* const leader = self.lassod_to.text();
  Player* const player = leader ? self.server->get_player_by_name(*leader) : nullptr;
  return player ? Bid{0.6, cat_follow, player->ref()} : Bid();
}
const velmora::Utility kCatLife[] = {{wants_to_wander, wander, 0.25},
                                     {wants_to_leave_water, swim_seek_land, 0.25},
                                     {cat_wants_vessels, break_vessel, 0.25},
                                     {cat_wants_to_stay, idle, 0.25},
                                     {cat_wants_to_play, cat_play},
                                     {cat_wants_to_follow, cat_follow},
                                     {wants_to_breed, breed}};

struct Cat final : Pet {
  Cat() : Pet("faunel_cat.b3d", 10, 0.2, 0.4) {
    damage = 1;
    speed = 3;
    tracking_range = 16;
    max_fall = 0;
    max_boids = 0;
    textures = kCatLooks;
    sounds = kCatSounds;
    properties.makes_footstep_sound = false;
    head_data = {{0, 0.14, 0}, -25, 0.4, 0.4};
    follow = "faunel:poultry_raw";
    utilities = kCatLife;
  }
  double silence = 0;  // seconds until it answers a click again

  void animal_step(double step) override { silence = std::max(0.0, silence - step); }
  void follow_owner(Player& player) override { initiate_utility(cat_follow, player.ref()); }
  // Asking also starts the pause: at 0 the assignment sets 3 seconds and counts as true, while at
  // 1.2 the first test fails and nothing changes. So it is asked last, just before a sound.
  bool may_speak() { return silence <= 0 && (silence = 3); }

  // The order of the tests matters: a click that feeds or names the cat ends there, and so never
  // changes its order. Purring is open to any player who sneaks; what follows is for the owner.
  void on_rightclick(Actor& clicker) override {
    Player* const player = as_player(&clicker);
    if (!player || !object || !is_alive()) return;
    if (wields(*player, "faunel:net")) return;
    const std::string name = player->name();
    const int trusted = trust_in(name);
    if (feed(*player)) {
      add_trust(name);
      return particle_spawner(*server, object.pos(), "velmora_particle_green.png");
    }
    if (set_nametag(*player)) return;
    const bool sneaks = player->keys().sneak;
    // A trust of 3 gives a gain of 0.45. Punches can push trust below zero, hence the max.
    if (sneaks && may_speak()) purr(0.15 * std::max(0, trusted));
    if (owner != name) return;
    // After a purr in this same click may_speak is false, so the two sounds don't overlap.
    if (trusted < 5) {
      if (may_speak()) play_sound("random");
    } else if (sneaks) {
      next_order(*player, "Cat");
    }
  }
  void purr(double gain) {
    server->play_sound("faunel_cat_purr", {.object = object, .gain = gain, .max_hear_distance = 8});
  }
  bool on_punch(const Punch& punch) override {
    if (hp <= 0) return true;
    velmora::basic_punch_func(*this, punch);
    // One punch can cost obedience: an owner at 5 falls to 4, and on_rightclick no longer reaches
    // next_order until the cat has been fed again.
    if (punch.puncher.is_player()) add_trust(punch.puncher.player_name(), -1);
    particle_spawner(*server, object.pos(), "velmora_particle_red.png");
    // The punch may have killed the cat, and without a puncher there is no direction to flee in.
    if (!punch.puncher || !is_alive()) return true;
    // Flees 12 nodes straight away from the puncher: struck from x = 8 while at x = 10, it heads
    // for x = 22.
    initiate_utility(seek_pos, object.pos() + normalize(object.pos() - punch.puncher.pos()) * 12, 3.0);
    set_utility_score(1);
    return true;
  }
};

}  // namespace

void register_pets(Server& server) {
  register_animal(server, "faunel:cat", Cat(), "db9764", "cf8d5a");
  register_animal(server, "faunel:wolf", Wolf(), "a19678", "231b13");
}

}  // namespace faunel
