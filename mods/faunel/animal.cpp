/*
 * Carries what animals have in common: age and looks, meals, breeding, trust, name tags and the
 * end of those long inactive. initialize_api puts an animal in order when it is activated;
 * step_func then runs its clocks, growth, head, lasso and sound before animal_step. Looks depend
 * on age and gender, so growing up ends in show_look. A meal that completes a round and a name tag
 * both keep the animal from vanishing.
 */
#include <cmath>

#include "engine/objects/physics.h"
#include "faunel/faunel.h"

namespace faunel {

using namespace engine;

namespace {

constexpr double kYoung = 0.7;

void use_up(Player& player) {
  if (player.server().hooks.is_creative(player.name())) return;
  ItemStack stack = player.wielded_item();
  stack.take();
  player.set_wielded_item(std::move(stack));
}

}  // namespace

Animal::Animal() {
  despawn_after = 500;
  properties.visual_size = {10, 10, 10};
  properties.makes_footstep_sound = true;
}
Animal::Animal(const Animal&) = default;
Animal::~Animal() = default;

void Animal::activate_func(const std::string&, double) {
  initialize_api();
  initialize_lasso();
}

void Animal::step_func(double step, const MoveResult&) {
  feel_time();
  if (!is_grown()) do_growth(60);
  if (has_head) follow_with_head();
  if (!lassod_to.empty()) update_lasso_effects();
  if (timer(8)) random_sound();
  animal_step(step);
}

bool Animal::death_func() {
  if (!utility_is(velmora::die)) initiate_utility(velmora::die);
  return true;
}

bool Animal::on_punch(const Punch& punch) {
  if (hp <= 0) return true;
  velmora::basic_punch_func(*this, punch);
  puncher = punch.puncher;
  // Drops what it was doing, so that something else can be chosen now that `puncher` is known.
  if (flee_puncher && is_alive()) clear_utility();
  return true;
}

void Animal::on_rightclick(Actor& clicker) {
  Player* const player = as_player(&clicker);
  // Each attempt runs only if the one before returned false: meal, then name tag, then the kind's
  // own use.
  if (player && object && is_alive() && !feed(*player) && !set_nametag(*player)) use(*player);
}

bool Animal::can(std::string_view animation) const {
  return std::ranges::any_of(animations, [&](const velmora::Animation& a) { return a.name == animation; });
}

// ---- Growing up

void Animal::initialize_api() {
  // An empty gender means a first start. A texture_no of 0 fits no texture, so show_look draws
  // one.
  if (gender.empty()) {
    gender = server->random.chance(2) ? "male" : "female";
    texture_no = 0;
  }
  breeding = false;
  if (!nametag.empty()) {
    properties.nametag = nametag;
    properties.nametag_color = "#FFFFFF";
  }
  // Whole tenths from 0.7 to 1: 0.83 becomes 0.8, 0.2 becomes 0.7, and what is no finite number
  // becomes 1.
  growth_scale = std::isfinite(growth_scale) ? std::round(std::clamp(growth_scale, kYoung, 1.0) * 10) / 10 : 1;
  if (!is_grown()) set_scale(growth_scale);
  show_look();
}

/// In the textures of its age and gender.
void Animal::show_look() {
  const velmora::Textures adult = gender == "male" && !male_textures.empty()       ? male_textures
                                  : gender == "female" && !female_textures.empty() ? female_textures
                                                                                   : textures;
  const velmora::Textures all = is_young() && !child_textures.empty() ? child_textures : adult;
  if (is_young() && !child_mesh.empty()) properties.mesh = child_mesh;
  if (all.empty()) return;
  // Keeps the number while it fits, so an animal does not change its look with each call.
  if (texture_no < 1 || size_t(texture_no) > all.size()) texture_no = int(server->random(1, int64_t(all.size())));
  set_texture(texture_no, all);
}

void Animal::do_growth(double interval) {
  if (!timer(interval)) return;
  const bool was_young = is_young();
  // Taken before set_scale changes the box, since make_room is given the old one.
  const Box before = properties.collisionbox;
  // Rounding to tenths makes 0.7 land on 1 after three rounds; bare additions of 0.1 could miss it
  // by a hair.
  growth_scale = std::round(growth_scale * 10 + 1) / 10;
  set_scale(growth_scale);
  make_room(server->world, object, before);
  if (!was_young || is_young()) return;
  if (!child_mesh.empty()) {
    properties.mesh = def->example->properties.mesh;
    set_mesh();
  }
  if (child_textures.size() == 1) texture_no = 0;  // any of the adults' looks
  show_look();
  on_grown();
}

ObjectRef add_young(Server& server, std::string_view kind, Vec3 pos) {
  const ObjectRef object = server.objects.add_entity(pos, kind);
  Animal* const young = object.entity<Animal>();
  if (!young) return {};
  // Set before initialize_api, which scales and dresses it by this value.
  young->growth_scale = kYoung;
  young->initialize_api();
  young->protect_from_despawn();
  make_room(server.world, object);
  return object;
}

void Animal::add_child(const ObjectRef&) { add_young(*server, object.entity_name(), object.pos()); }

void Animal::feel_time() {
  if (breeding_cooldown > 0) breeding_cooldown = std::max(0.0, breeding_cooldown - dtime);
  if (trust_cooldown > 0) trust_cooldown = std::max(0.0, trust_cooldown - dtime);
  // feed sets the cooldown to 60, so the animal is ready to breed for 30 seconds and then waits 30
  // more.
  if (breeding && breeding_cooldown <= 30) breeding = false;
  if (timer(1)) last_active = server->clock->wall_time();
}

void Animal::random_sound() {
  if (server->random.chance(4)) play_sound("random");
}

void Animal::protect_from_despawn() {
  despawning = false;
  despawn_after = 0;
}

bool Animal::despawn_inactive_mob() {
  if (last_active == 0 || despawn_after <= 0) return false;
  // Wall time goes on while the animal is not loaded, so that absence counts: with the
  // constructor's 500 it goes once more than 500 seconds have passed since `last_active`.
  if (double(server->clock->wall_time() - last_active) <= despawn_after) return false;
  return object.remove(), true;
}

// ---- Meals

bool wields(Player& player, std::string_view item) {
  return player.server().content.resolve(player.wielded_item().name()) == item;
}

bool Animal::feed(Player& clicker) {
  const ItemStack meal = clicker.wielded_item();
  if (meal.empty() || !follows(meal)) return false;
  if (const ItemDef* const item = meal.definition(server->content); item && !item->inventory_image.empty())
    server->particle({.amount = 3,
                      .time = 0.1,
                      .texture = item->inventory_image,
                      .pos = {head_pos(), head_pos()},
                      .velocity = {{-1, 3, -1}, {1, 4, 1}},
                      .acceleration = {{0, -9.8, 0}, {0, -9.8, 0}},
                      .min_size = 2,
                      .max_size = 4,
                      .collision = true,
                      .collision_removal = true});
  hp = std::min(max_health, hp + max_health / 5);
  // feed_no runs from 0 to 4, so it takes a fifth meal to tame it or make it ready to breed. A
  // kind that does neither is still kept from vanishing.
  if (feed_no >= 4) {
    const Vec3 pos = object.pos();
    if (tames) {
      owner = clicker.name();
      const Vec3 reach = Vec3{1, 1, 1} * width;
      server->particle({.amount = 12,
                        .time = 0.1,
                        .texture = "velmora_particle_green.png",
                        .pos = {pos - reach, pos + reach},
                        .velocity = {{0, 3, 0}, {0, 4, 0}},
                        .min_size = 4,
                        .max_size = 6,
                        .glow = 16});
    }
    if (breeds && breeding) return false;  // one meal after another: nothing is taken
    if (breeds && breeding_cooldown <= 0) {
      breeding = true;
      breeding_cooldown = 60;
      particle_spawner(*server, pos, "heart.png");
    }
    protect_from_despawn();
  }
  feed_no = (feed_no + 1) % 5;
  use_up(clicker);
  return true;
}

ObjectRef Animal::get_nearby_mate() {
  for (const ObjectRef& other : velmora::get_nearby_objects(*this, std::string(object.entity_name()))) {
    const Animal* const mate = other.entity<Animal>();
    // The other gender is required, which rules out the animal itself as well.
    if (mate && mate->is_grown() && mate->gender != gender && mate->breeding) return other;
  }
  return {};
}

int Animal::trust_in(const std::string& player) const {
  const double value = trust.get(player).number_or(0);
  // A value too large for an int counts as no trust, and a NaN fails the comparison too.
  return std::abs(value) < 1e6 ? int(value) : 0;
}

void Animal::add_trust(const std::string& player, int amount) {
  if (trust_cooldown > 0) return;
  // Starts even if the trust is already full, and holds for all players together.
  trust_cooldown = 60;
  // From 4 there is still an addition, from 5 none: with an amount of 1 it ends at 5.
  if (const int before = trust_in(player); before <= 4) trust.set(player, before + amount);
}

bool Animal::set_nametag(Player& clicker) {
  const std::string name = clicker.wielded_item().meta().get("name");
  // Returning false lets on_rightclick go on to `use`.
  if (name.empty() || !wields(clicker, "faunel:nametag")) return false;
  nametag = name;
  properties.nametag = name;
  properties.nametag_color = "#FFFFFF";
  protect_from_despawn();
  use_up(clicker);
  return true;
}

}  // namespace faunel
