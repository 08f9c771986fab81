// What the package still lacks, made plainly, so that it links, plays and can be tested from now on.
// Whoever writes one of these for good deletes it here; the file goes with the last of them.
#include <cmath>
#include <numbers>

#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

// ---- registry.cpp

Wyrmhold& wyrmhold(Server& server) { return server.packages.get<Wyrmhold>(); }

// Searches all entities in the world on each call, as there is no index by id. Null means that no
// dragon of that id is loaded just now, not that there is none: `record` tells that.
Dragon* Wyrmhold::awake(std::string_view id) {
  for (const ObjectRef& object : server->objects.entities())
    if (auto* const dragon = object.entity<Dragon>(); dragon && dragon->dragon_id == id) return dragon;
  return nullptr;
}
// Null for an id without an entry. If the dragon is awake, its entry is first brought up to date
// from the entity, so callers read its present place, owner and name; if not, they get what was
// last written. Looking up a record can thus write to it.
Record* Wyrmhold::record(std::string_view id) {
  const auto found = dragons.find(id);
  if (found == dragons.end()) return nullptr;
  Record& record = found->second;
  if (const Dragon* const dragon = awake(id)) {
    record.last_pos = dragon->object.pos();
    record.owner = dragon->owner, record.name = dragon->nametag;
    record.kind = dragon->object.entity_name();
    record.staticdata = dragon->get_staticdata();
  }
  return &record;
}
// Brings a dragon into the world from its record, as the kind and with the state saved there. An
// unknown id gives an empty reference, which the caller has to check.
ObjectRef call_dragon(Server& server, Vec3 pos, std::string_view id) {
  const Record* const record = wyrmhold(server).record(id);
  return record ? server.objects.add_entity(pos, record->kind, record->staticdata) : ObjectRef();
}

// ---- body.cpp

Creature::Creature() = default;
Creature::Creature(const Creature&) = default;
Creature::~Creature() = default;

// The target goes with the old owner, so that a creature doesn't carry on his fight for the new
// one.
void Creature::set_owner(std::string_view name) {
  owner = name;
  target = {};
}

// Sends a clip to the object only when the name changes, so it may be called on each step without
// starting the clip over. An unknown name empties `anim` and sends nothing: the model keeps what
// it was playing, and the next known name is sent in any case.
std::string_view Creature::animate(std::string_view name, std::string_view) {
  const auto found = std::ranges::find(animations, name, &velmora::Animation::name);
  if (found == animations.end()) return anim = {};
  if (std::exchange(anim, found->name) != found->name)
    object.set_animation({found->from, found->to, found->speed, found->blend, found->loop});
  return anim;
}
std::optional<SoundHandle> Creature::play_sound(std::string_view) { return {}; }

// Seconds for one run of a clip: "walk" goes from frame 211 to 249 at 40 a second, so 0.95. An
// unknown name gives 0, which callers can't tell from a clip without length.
double Creature::length_of(std::string_view animation) const {
  const auto found = std::ranges::find(animations, animation, &velmora::Animation::name);
  return found == animations.end() ? 0 : (found->to - found->from) / found->speed;
}

// Turns `from` towards `to` by mixing the two directions as unit vectors. From 0 to a quarter
// turn, weight 0.5 gives an eighth turn. The weight is held to the angle left, which slows the
// end: with 0.2 radians to go, 0.5 becomes 0.2 and the step is about 0.04.
static double blend(double from, double to, double weight) {
  double left = std::remainder(to - from, 2 * std::numbers::pi);
  weight = std::min(weight, std::abs(left));
  // For opposite directions the sine is about zero, and a weight under 0.5 would give no turn at
  // all. Taking a quarter turn as the goal gets it moving.
  if (std::abs(left) > std::numbers::pi - 1e-3) left = std::numbers::pi / 2;  // what lies behind, by the left
  return from + std::atan2(weight * std::sin(left), 1 - weight + weight * std::cos(left));
}

// Turns to `yaw` and leans into the turn. The lean aimed at is half the angle still to go, so it
// fades as the turn ends: with 1 radian left it is 0.5. It must be worked out before `rotation.y`
// is overwritten. The yaw is wrapped again because `blend` may return an angle beyond half a turn.
void Creature::tilt_to(double yaw, double rate) {
  Vec3 rotation = object.rotation();
  const double bank = std::remainder(rotation.y - yaw, 2 * std::numbers::pi) / 2;
  rotation.y = std::remainder(blend(rotation.y, yaw, dtime * rate), 2 * std::numbers::pi);
  rotation.z = blend(rotation.z, bank, dtime * rate);
  object.set_rotation(rotation);
}

// Each call closes a twentieth of the gap to the wanted velocity, whatever the length of the step.
// From rest towards speed 20 the first call gives 1, the second 1.95. Without a speed,
// `movement.speed` is used.
void Creature::set_weighted_velocity(std::optional<double> speed, Vec3 dir) {
  const Vec3 v = object.velocity();
  object.set_velocity(v + (normalize(dir) * speed.value_or(movement.speed) - v) * 0.05);
}
void Creature::move_head(double, double) {}

// Works out where the head is and which way it looks, from the body's yaw and size, without asking
// the model. Looking straight ahead at size 1, it lies 7 in front and 4.5 up.
Creature::Head Creature::head_towards(Vec3 at) const {
  const double yaw = object.yaw(), size = scale();
  const Vec3 neck = object.pos() + Vec3{0, 4.5 * size, 0};
  Vec3 dir = normalize(at - neck);
  const double turn = std::remainder(dir_yaw(dir) - yaw, 2 * std::numbers::pi);
  // The neck bends at most 1 radian to a side. For anything further round, the level part of the
  // direction is set to that limit and the height part kept. The place of the head still follows
  // the full turn: a third of it to the side, and nearer the body the greater it is.
  if (std::abs(turn) > 1) {
    const Vec3 side = yaw_dir(yaw + std::copysign(1, turn));
    dir = {side.x, dir.y, side.z};
  }
  return {neck + yaw_dir(yaw + 0.33 * turn) * (7 - std::abs(turn)) * size, dir};
}

Dragon::Dragon(Element element) : element(element) {}
Dragon::Dragon(const Dragon&) = default;
Dragon::~Dragon() = default;
void Dragon::destroy_terrain() {}
void Dragon::show_form(Player&) {}
Wyvern::Wyvern() = default;
void Wyvern::set_weighted_velocity(std::optional<double> speed, Vec3 dir) {
  Creature::set_weighted_velocity(speed, dir);
}
void Wyvern::show_form(Player&) {}

// Textures are counted from 1 and the table from 0. The clamp keeps an unset or odd number inside
// the table: 0 gives the first colour, 9 the fifth. `colors` must hold five for each element.
std::string_view Dragon::color() const { return colors(element)[size_t(std::clamp(texture_no, 1, 5)) - 1].name; }

// ---- species.cpp

namespace {

// The names are keys: `animate` finds clips by them, and `PlainDragon::step_func` takes any name
// with "fly" in it for flight. Rename one and the look-up or the speed goes wrong without an
// error.
constexpr velmora::Animation kDragonClips[] = {
    {"stand", 1, 59, 20, 0.3},          {"stand_fire", 61, 119, 20, 0.3},
    {"slam", 121, 159, 30, 0.3, false}, {"repel", 161, 209, 30, 0.3, false},
    {"walk", 211, 249, 40, 0.3},        {"walk_slow", 211, 249, 15, 0.3},
    {"walk_fire", 251, 289, 30, 0.3},   {"takeoff", 291, 319, 30, 0.3, false},
    {"hover", 321, 359, 30, 0.3},       {"hover_fire", 361, 399, 30, 0.3},
    {"fly", 401, 439, 30, 0.3},         {"fly_fire", 441, 479, 30, 0.3},
    {"land", 481, 509, 30, 0.3, false}, {"sleep", 511, 569, 30, 1},
    {"death", 571, 579, 30, 5, false}};
constexpr velmora::Animation kWyvernClips[] = {{"stand", 1, 59, 20, 0.3},       {"bite", 61, 89, 30, 0.3, false},
                                               {"walk", 91, 119, 30, 0.3},      {"takeoff", 121, 149, 30, 0.3, false},
                                               {"hover", 151, 179, 30, 0.3},    {"fly", 181, 209, 30, 0.3},
                                               {"dive", 211, 239, 30, 0.3},     {"fly_punch", 241, 279, 30, 0.3, false},
                                               {"land", 281, 299, 30, 1, false}};

void suffer(Creature& self, const Punch& punch) {
  velmora::basic_punch_func(self, punch);
  // `PlainDragon` counts this down by one a second, so a dragon stays alert for about 15 seconds
  // after the last blow.
  self.alert_timer = 15;
}

/// A click of the empty hand seats its owner; a wild wyvern takes anybody.
void seat(Creature& self, Actor& clicker) {
  Player* const player = as_player(&clicker);
  if (!player || !player->wielded_item().empty() || self.hp <= 0) return;
  auto* const dragon = dynamic_cast<Dragon*>(&self);
  // The owner is seated on either kind. A wild dragon seats nobody. Anyone else who clicks a
  // dragon that has a rider and no passenger asks for the second seat.
  if (self.owned_by(*player) || (self.wild() && !dragon))
    attach_player(self, *player);
  else if (dragon && self.rider && !self.passenger)
    send_passenger_request(*dragon, *player);
}

struct PlainDragon final : Dragon {
  explicit PlainDragon(Element element) : Dragon(element) {
    max_health = 1000;
    max_breath = 0;
    fire_resistance = 1;
    armor_groups = "fleshy=50";
    damage = 20;
    tracking_range = element == Element::fire ? 128 : 64;
    max_fall = 0;
    properties.stepheight = 2.51;
    properties.visual_size = {20, 20, 20};
    set_hitbox(2.5, 5);
    animations = kDragonClips;
    utilities = dragon_behavior();
  }
  void activate_func(const std::string&, double) override {
    // Only a dragon that has no id yet gets one, numbered on from the records kept: with three of
    // them, "100003". The entry is then made under that id, since `record` finds nothing without
    // it; one that exists already is left untouched.
    if (dragon_id.empty()) dragon_id = std::to_string(100000 + wyrmhold(*server).dragons.size());
    wyrmhold(*server).dragons.try_emplace(dragon_id);
  }
  void step_func(double, const MoveResult&) override {
    // Small dragons are slower but turn faster. Full grown, one flies at 24 with turn rate 3 and
    // walks at 7.2 with 4.5; at size 0.1 it flies at 2.4 with 5.7. The lower bound keeps one with
    // no growth from standing still.
    const double size = std::clamp(growth_scale, 0.1, 1.0);
    const bool flies = anim.find("fly") != anim.npos && !in_liquid;
    speed = 24 * size * (flies ? 1 : 0.3);
    turn_rate = (6 - 3 * size) * (flies ? 1 : 1.5);
    if (timer(1) && alert_timer > 0) --alert_timer;
    if (timer(5) && !ignored.empty()) ignored.erase(ignored.begin());
  }
  bool death_func() override {
    // Behaviour and action are cleared before the clip is set, so that neither goes on to replace
    // it.
    clear_utility();
    clear_action();
    animate("death");
    set_gravity();
    if (Player* const player = rider.player()) detach_player(*player);
    return true;
  }
  // The comma runs `suffer` first and then answers true, which the wrapper in `register_species`
  // passes on.
  bool on_punch(const Punch& punch) override { return suffer(*this, punch), true; }
  void on_rightclick(Actor& clicker) override { seat(*this, clicker); }
};

struct PlainWyvern final : Wyvern {
  PlainWyvern() {
    max_health = 300;
    damage = 5;
    speed = 32;
    tracking_range = 64;
    full_stamina = 1600;
    max_fall = 0;
    follow = "group:food_meat";
    properties.stepheight = 1.51;
    properties.visual_size = {10, 10, 10};
    set_hitbox(1.5, 2);
    animations = kWyvernClips;
    utilities = wyvern_behavior();
  }
  void step_func(double, const MoveResult&) override {
    if (timer(1)) {
      // Looked at once a second, so after landing the flying speed can last up to a second more.
      // Only the exact clips "fly" and "dive" count, and not in liquid.
      const bool flies = (anim == "fly" || anim == "dive") && !in_liquid;
      speed = flies ? 32 : 6.4;
      turn_rate = flies ? 3.75 : 5;
    }
    if (timer(15) && !ignored.empty()) ignored.erase(ignored.begin());
  }
  bool death_func() override {
    if (Player* const player = rider.player()) detach_player(*player);
    if (!utility_is(die)) initiate_utility(die);
    return true;
  }
  bool on_punch(const Punch& punch) override { return suffer(*this, punch), true; }
  void on_rightclick(Actor& clicker) override { seat(*this, clicker); }
};

/// Whom a player strikes is whom his dragons and wyverns go for.
void call_pets(Server& server, const ObjectRef& striker, const ObjectRef& struck) {
  const Player* const player = striker.player();
  const auto* const own = struck.entity<Creature>();
  // `own` is null when the struck one is no creature of this package, a common mob for instance. A
  // blow at one's own pet calls nobody.
  if (!player || !struck || (own && own->owned_by(*player))) return;
  // The result of the cast isn't checked below, so a name added here must belong to an entity
  // derived from `Creature`. Distance plays no part.
  for (const char* kind : {"wyrmhold:fire_dragon", "wyrmhold:ice_dragon", "wyrmhold:jungle_wyvern"})
    for (const ObjectRef& pet : server.objects.entities(kind))
      if (auto* const self = pet.entity<Creature>(); self->owned_by(*player)) self->target = struck;
}

}  // namespace

void register_species(Server& server) {
  server.content.register_entity("wyrmhold:ice_dragon", PlainDragon(Element::ice));
  server.content.register_entity("wyrmhold:fire_dragon", PlainDragon(Element::fire));
  server.content.register_entity("wyrmhold:jungle_wyvern", PlainWyvern());
  // Waits for all packages, so that mobs registered after this one are wrapped as well.
  server.on_packages_loaded([&server] {
    for (EntityDef& def : server.content.entities())
      if (def.is<velmora::Mob>())
        def.on_punch.wrap([&server](const auto& former, Entity& self, const Punch& punch) {
          const bool handled = former(self, punch);
          call_pets(server, punch.puncher, self.object);
          return handled;
        });
  });
}

}  // namespace wyrmhold
