// Horses: broken in by whoever stays on their backs, then saddled, ridden and laden by their owner alone.
#include <cmath>
#include <numbers>

#include "faunel/faunel.h"
#include "player_api/player_api.h"

namespace faunel {

using namespace engine;
using velmora::Bid;

namespace {

// A horse carries its coat, its gifts, its saddle and the contents of its bag in saved fields, and
// activation turns them into textures, drops, health and speed. A click mounts it, and from then
// on two bids share the rider between them: without an owner the horse bucks, and whoever stays on
// long enough becomes the owner; with one, carry steers it by the owner's keys. The bag is shown
// as a detached inventory whose callbacks find the horse anew at each use and write changes back
// into it. Closing the form or leaving the game takes that inventory away.
constexpr double kBlend = 0.3, kPi = std::numbers::pi;
constexpr velmora::Animation kMoves[] = {{"stand", 1, 59, 10, kBlend},       {"walk", 70, 89, 20, kBlend},
                                         {"run", 101, 119, 40, kBlend},      {"punch_aoe", 170, 205, 30, 0.2, false},
                                         {"rear", 130, 160, 20, 0.1, false}, {"eat", 210, 240, 30, kBlend, false}};
constexpr velmora::MobSound kSounds[] = {
    {"random", "faunel_horse_idle"}, {"hurt", "faunel_horse_hurt"}, {"death", "faunel_horse_death"}};
// The saddle must stay last: a horse without one is given only the first entry, a saddled one
// both.
constexpr velmora::Drop kDrops[] = {{"faunel:leather", 2, 1, 4}, {"faunel:saddle", 1, 1, 1}};
constexpr std::string_view kCoats[] = {"faunel_horse_1.png", "faunel_horse_2.png", "faunel_horse_3.png",
                                       "faunel_horse_4.png", "faunel_horse_5.png"};
/// The colours that its spots may have, by coat: another coat's number each.
constexpr int kSpots[][3] = {{2, 3, 5}, {1, 5}, {2, 1}, {2, 1}, {2, 1}};
// Must agree with the rows of kSpots. A row of two is filled up with a 0, and using that as a
// coat's number would read before the start of kCoats.
int count_spots(int coat) { return coat == 1 ? 3 : 2; }

// The form shows them as a list of 4 by 3, so the two change together.
constexpr int kBagSlots = 12;
constexpr size_t kLongestItem = 16 * 1024;  // or a horse in the bag of a horse in the bag ... fills the memory
constexpr std::string_view kForm = "faunel:horse_forms";
// One name for each player, not for each horse, so opening another horse's bag uses the same
// inventory name again.
std::string bag_of(const Player& player) { return "faunel:horse_" + player.name(); }

struct Horse;
Bid wants_to_buck(Animal& self);
Bid wants_to_carry(Animal& self);
// Declared ahead because the constructor uses it, while its rows need carry, which needs the whole
// of Horse. The size has to be written out for the span and must match the rows below.
extern const velmora::Utility kLife[7];

struct Horse final : Animal {
  Horse() {
    properties.mesh = "faunel_horse.b3d";
    properties.stepheight = 1.2;
    set_hitbox(0.65, 1.95);
    max_health = 40;
    damage = 8;
    speed = 10;
    tracking_range = 16;
    max_boids = 7;
    max_fall = 4;
    despawn_after = 1000;
    textures = kCoats;
    animations = kMoves;
    sounds = kSounds;
    drops = std::span(kDrops).first(1);
    consumable_nodes = kTurfs;
    food = Food::wheat;
    head_data = {{0, 1.4, 0}, 15, 1, 1.75, "Neck.CTRL"};
    has_head = is_herding_mob = catch_with_lasso = true;
    utilities = kLife;
  }

  // An empty field means that nothing has been drawn yet, whereas 0 is a result that stays: such a
  // horse isn't drawn for again.
  std::optional<double> pattern_no = saved(pattern_no, "pattern_no");  // 0: none
  std::optional<double> color_no = saved(color_no, "color_no");        // in `kSpots`
  bool saddled = saved(saddled, "saddled");
  std::optional<double> own_health = saved(own_health, "max_health");
  std::optional<double> own_speed = saved(own_speed, "speed");
  std::optional<double> jump_power = saved(jump_power, "jump_power");
  std::string bag = saved(bag, "_inventory");

  // The gifts must be drawn before take_gifts, which reads them without a test. dress comes last
  // and may itself draw the spots.
  void activate_func(const std::string& staticdata, double dtime_s) override {
    Animal::activate_func(staticdata, dtime_s);
    draw(own_health, 30, 45);
    draw(own_speed, 5, 10);
    draw(jump_power, 2, 5);
    take_gifts();
    dress();
  }
  /// What was drawn once, or something that no horse has.
  void draw(std::optional<double>& gift, int least, int most) {
    // A speed of 12 is outside 5 to 10 and is drawn anew. The negated form catches a value that
    // isn't a number, too.
    if (!gift || !(*gift >= least && *gift <= most)) gift = double(server->random(least, most));
  }
  void take_gifts() {
    max_health = *own_health;
    speed = *own_speed;
  }

  // ---- Looks

  std::string spots() {
    Random& random = server->random;
    if (!pattern_no) pattern_no = random.chance(3) ? double(random(1, 3)) : 0;
    // Both numbers become indices or parts of a file name below, so anything out of range gives a
    // coat without spots.
    if (!(*pattern_no >= 1 && *pattern_no <= 3) || texture_no < 1 || texture_no > 5) return {};
    const int colors = count_spots(texture_no);
    if (!color_no) color_no = double(random(1, colors));
    if (!(*color_no >= 1 && *color_no <= colors)) return {};
    // Coat 1 with colour 3 and pattern 2 finds a 5 in kSpots and so lays "faunel_horse_5.png",
    // masked by "faunel_horse_pattern_2.png", over the coat.
    return "^(faunel_horse_pattern_" + std::to_string(int(*pattern_no)) +
           ".png^[mask:" + std::string(kCoats[kSpots[texture_no - 1][int(*color_no) - 1] - 1]) + ")";
  }
  // Has to be called after each change of coat or saddle, as textures and drops are both worked
  // out here. The saddle is the top layer, so the spots don't cover it.
  void dress() {
    if (texture_no < 1 || texture_no > 5) return;
    properties.textures = {std::string(kCoats[texture_no - 1]) + spots() + (saddled ? "^faunel_horse_saddle.png" : "")};
    drops = std::span(kDrops).first(saddled ? 2 : 1);
  }
  void on_grown() override { dress(); }

  // ---- Riders and owners

  void on_rightclick(Actor& clicker) override {
    Player* const player = as_player(&clicker);
    // Feeding is part of the test, so a click that feeds the horse doesn't mount it as well.
    if (!player || !object || !is_alive() || feed(*player)) return;
    const std::string name = player->name();
    // Others than the owner get no further. A horse without an owner lets anybody through, or it
    // could never be broken in.
    if ((!owner.empty() && owner != name) || set_nametag(*player)) return;
    ItemStack held = player->wielded_item();
    if (wields(*player, "faunel:saddle")) {
      // A second saddle isn't used up, and holding one doesn't lead on to mounting.
      if (saddled) return;
      held.take();
      player->set_wielded_item(std::move(held));
      saddled = true;
      dress();
    } else if (!owner.empty() && player->keys().sneak) {
      open_bag(*player);
    } else if ((!rider || rider == player->ref()) && player_api::has_free_hand(*player)) {
      mount(*player, Vec3{0, 0.75, 0.6}, {-65, 180, 0});
    }
  }
  bool on_punch(const Punch& punch) override {
    // Blows from its own rider do nothing.
    if (punch.puncher && punch.puncher == rider) return true;
    Player* const player = punch.puncher.player();
    if (!player || punch.shot || player->name() != owner || !player->keys().sneak) return Animal::on_punch(punch);
    // A sneaking owner's blow takes the saddle off and does no harm, even when there is no saddle
    // to take.
    if (saddled && is_alive()) {
      saddled = false;
      dress();
      server->objects.add_item(object.pos(), "faunel:saddle");
    }
    return true;
  }
  /// While it swims with its head above the water, its rider's is there, too.
  void animal_step(double) override {
    Player* const player = rider.player();
    if (player && breath == max_breath) player->breath = player->properties().breath_max;
  }
  bool death_func() override {
    // The rider comes off before the base class deals with the death.
    rider.detach();
    return Animal::death_func();
  }
  void on_detach_child(const ObjectRef& child) override {
    // carry switched this off to steer the head itself; without this line the horse would no
    // longer look about after a ride.
    if (child == rider) has_head = true;
    Animal::on_detach_child(child);
  }

  void add_child(const ObjectRef& mate) override {
    Horse* const foal = server->objects.add_entity(object.pos(), object.entity_name()).entity<Horse>();
    if (!foal) return;
    foal->growth_scale = 0.7;
    if (const Horse* const other = mate.entity<Horse>()) {
      Random& random = server->random;
      // Any whole number between the parents' values, both included: 5 and 9 give 5 to 9. Both
      // parents must have drawn their gifts, since the fields are read untested.
      const auto between = [&](std::optional<double> a, std::optional<double> b) {
        return double(random(int64_t(std::min(*a, *b)), int64_t(std::max(*a, *b))));
      };
      foal->texture_no = random.chance(2) ? other->texture_no : texture_no;
      foal->own_speed = between(own_speed, other->own_speed);
      foal->jump_power = between(jump_power, other->jump_power);
      foal->own_health = between(own_health, other->own_health);
      // The foal's health and speed have to be set again from the gifts it has just inherited.
      foal->take_gifts();
    }
    foal->initialize_api();
    foal->protect_from_despawn();
  }

  // ---- The saddle-bag: it lies in the horse, and is shown as an inventory while its owner looks into it

  void open_bag(Player& player) {
    server->packages.get<Faunel>().open_bags[player.name()] = object;
    // Holds no pointer to the horse, which may vanish while the form is open. Each use goes
    // through open_bags and checks again that the horse is there, alive and still owned by this
    // player.
    const auto horse = [server = server](Actor* actor, const std::string& owner) -> Horse* {
      Player* const player = as_player(actor);
      if (!player || player->name() != owner) return nullptr;
      const auto& bags = server->packages.get<Faunel>().open_bags;
      const auto open = bags.find(owner);
      Horse* const horse = open == bags.end() || !open->second ? nullptr : open->second.entity<Horse>();
      return horse && horse->owner == owner && horse->is_alive() ? horse : nullptr;
    };
    // The length of the written-out stack is limited only on the way in, so whatever is in the bag
    // can still be moved and taken out.
    const auto may = [horse, name = player.name()](const ItemStack& stack, Actor* actor) {
      return horse(actor, name) && stack.to_string().size() <= kLongestItem ? stack.count() : 0;
    };
    const auto keep = [horse, name = player.name()](Inventory& bag, Actor* actor) {
      if (Horse* const self = horse(actor, name)) self->keep(bag);
    };
    Inventory& inventory = server->create_detached(
        bag_of(player),
        {.allow_move = [horse, name = player.name()](Inventory&, const std::string&, int, const std::string&, int,
                                                     int count,
                                                     Actor* actor) { return horse(actor, name) ? count : 0; },
         .allow_put = [may](Inventory&, const std::string&, int, const ItemStack& stack,
                            Actor* actor) { return may(stack, actor); },
         .allow_take = [horse, name = player.name()](Inventory&, const std::string&, int, const ItemStack& stack,
                                                     Actor* actor) { return horse(actor, name) ? stack.count() : 0; },
         .on_move = [keep](Inventory& bag, const std::string&, int, const std::string&, int, int,
                           Actor* actor) { keep(bag, actor); },
         .on_put = [keep](Inventory& bag, const std::string&, int, const ItemStack&,
                          Actor* actor) { keep(bag, actor); },
         .on_take = [keep](Inventory& bag, const std::string&, int, const ItemStack&,
                           Actor* actor) { keep(bag, actor); }},
        player.name());
    inventory.set_size("main", kBagSlots);
    // Slots that were saved without an item come back as empty stacks.
    if (const std::optional<Value> kept = deserialize(bag))
      for (int slot = 1; slot <= kBagSlots; ++slot)
        inventory.set_stack("main", slot, ItemStack((*kept)[slot].text_or("")));
    server->show_form(player, kForm,
                      Form()
                          .version(3)
                          .size(10.5, 10)
                          .image(0, 0, 10.5, 5.25, "faunel_form_horse_bg.png")
                          .model(0, 0.5, 5, 3.5, "mob_mesh", "faunel_horse.b3d", properties.textures, -10, -130, false,
                                 false, "1,59", 15)
                          .list("detached:" + bag_of(player), "main", 5.4, 0.5, 4, 3)
                          .list("current_player", "main", 0.4, 4.9, 8, 4)
                          .listring("current_player", "main"));
  }
  // Writes the whole bag after each change. Only filled slots are kept, under their own numbers,
  // so a lone item in slot 5 returns to slot 5.
  void keep(const Inventory& inventory) {
    Table stacks;
    for (int slot = 1; slot <= kBagSlots; ++slot)
      if (const ItemStack& stack = inventory.get_stack("main", slot); !stack.empty())
        stacks.set(slot, stack.to_string());
    bag = serialize(std::move(stacks));
  }
};

// ---- On its back

/// What is attached is drawn as large as what it sits on: riders keep their own size.
void fit_rider(const Animal& self) {
  if (Player* const rider = self.rider.player()) {
    // A horse drawn at twice the size gives its rider a scale of 0.5, and the two cancel out.
    const Vec3 size = self.properties.visual_size;
    rider->properties().visual_size = {1 / size.x, 1 / size.y, 1 / size.z};
  }
}

void buck(Animal& self) {
  fit_rider(self);
  // The function runs until it answers true. trust lives inside it, so each new attempt at
  // breaking the horse in starts from 5 again.
  self.set_utility([&self, trust = 5.0]() mutable {
    Player* const rider = self.rider.player();
    if (!rider || rider->hp() <= 0) return true;
    const double aside = std::abs(turn_between(rider->look_yaw, self.object.yaw()));
    // Looking within 60 degrees of the horse's heading gains a point a second, looking elsewhere
    // loses half a point. From 5 it takes 5 seconds to reach 10 and tame it, or 10 seconds to
    // reach 0 and be thrown.
    trust += aside < kPi / 3 ? self.dtime : -self.dtime / 2;
    const bool tamed = trust >= 10, thrown = trust <= 0;
    if (tamed || thrown)
      particle_spawner(*self.server, self.object.pos(),
                       tamed ? "velmora_particle_green.png" : "velmora_particle_red.png");
    if (tamed) {
      self.owner = rider->name();
      self.protect_from_despawn();
    }
    if (tamed || thrown || rider->keys().sneak) return self.rider.detach(), true;
    // Waits for the current leap or run to end before picking the next; trust has been counted by
    // then and goes on during the action.
    if (self.has_action()) return false;
    if (self.server->random.chance(3))
      velmora::action_idle(self, 0.5, "punch_aoe");
    else
      action_walk(self, 2, 0.75, "run");
    return false;
  });
}

void carry(Horse& self, ObjectRef player) {
  fit_rider(self);
  self.set_utility([&self, player] {
    Player* const rider = player.player();
    // Ends when the rider has gone, has died or is no longer the one that this ride began with.
    if (!rider || rider->hp() <= 0 || self.rider != player) return true;
    const Keys keys = rider->keys();
    if (keys.sneak) return self.rider.detach(), true;
    // Without the forward key the factor is 0 and the horse stands. At a speed of 8 it walks at 8
    // and runs at 12, and in the air the run drops to 9.
    double factor = keys.up ? keys.aux1 ? 1.5 : 1 : 0;
    std::string_view animation = factor > 1 ? "run" : factor > 0 ? "walk" : "stand";
    const double rise = self.object.velocity().y;
    if (!self.touching_ground) {
      factor *= 0.75;
      if (!self.in_liquid && rise > 0) animation = "rear";
    } else if (keys.jump && rise < 1) {
      self.object.add_velocity({0, *self.jump_power * 2, 0});
    }
    double yaw = rider->look_yaw;
    self.has_head = false;  // it looks where its rider looks
    // Done before the side keys change the angle, so the head follows the rider's eyes while the
    // body goes up to 45 degrees aside. Left and right together cancel out.
    self.move_head(yaw, 0);
    if (factor > 0) yaw += (keys.left - keys.right) * kPi / 4;
    // Differences below 0.1, about 6 degrees, are let be, so the body doesn't twitch after small
    // movements of the view.
    if (std::abs(turn_between(yaw, self.object.yaw())) > 0.1) self.turn_to(yaw, self.turn_rate);
    self.set_forward_velocity(self.speed * factor);
    self.animate(animation);
    return false;
  });
}

// Taming sets the owner, which ends this bid and opens the way for the next one. An owned horse
// with a stranger on its back gets neither.
Bid wants_to_buck(Animal& self) { return self.owner.empty() && self.rider ? Bid{0.7, buck} : Bid(); }
Bid wants_to_carry(Animal& self) {
  return !self.owner.empty() && self.rider.player_name() == self.owner ? Bid{0.8, carry, self.rider} : Bid();
}

const velmora::Utility kLife[] = {{wants_to_wander, wander, 0.25},
                                  {wants_to_leave_water, swim_seek_land, 0.25},
                                  {wants_to_follow, follow_player},
                                  {wants_to_breed, breed},
                                  {wants_to_flee, flee},
                                  {wants_to_buck, buck},
                                  {wants_to_carry, carry}};

}  // namespace

void register_horse(Server& server) {
  register_animal(server, "faunel:horse", Horse(), "ebdfd8", "653818");
  // Once the entry is gone, callbacks that still arrive find no horse and change nothing. The
  // contents aren't lost, as keep has stored them after each change.
  const auto close = [&server](const Player& player) {
    server.packages.get<Faunel>().open_bags.erase(player.name());
    server.remove_detached(bag_of(player));
  };
  server.on_leave([close](Player& player) { close(player); });
  server.on_form_submitted([close](Player& player, const std::string& form, const Fields& fields) {
    // Answers false for other forms, which leaves them to other handlers.
    if (form != kForm) return false;
    if (fields.contains("quit") || fields.contains("key_enter")) close(player);
    return true;
  });
}

}  // namespace faunel
