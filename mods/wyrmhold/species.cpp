/*
 * Builds the two dragon kinds and the jungle wyvern as filled-in prototypes and registers them,
 * each with a creative egg. The dragons differ from one another only in what the element chooses,
 * while the wyvern also brings its own handlers for waking, stepping, dying and being clicked. Two
 * jobs wait until all packages have loaded, because they look through what others registered: the
 * choice of jungle biomes for wild wyverns, and the wrapping of punches on prey. Through that
 * wrapping a player's blow reaches the list of living creatures and gives his own ones their
 * target.
 */
#include "player_api/player_api.h"
#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

const Translator t("wyrmhold");

// ---- Dragons

template <bool kFire>
constexpr velmora::Animation kDragonClips[] = {
    {"stand", 1, 59, 20, 0.3},          {"stand_fire", 61, 119, 20, 0.3},
    {"slam", 121, 159, 30, 0.3, false}, {"repel", 161, 209, 30, 0.3, false},
    {"walk", 211, 249, 40, 0.3},        {"walk_slow", 211, 249, 15, 0.3},
    {"walk_fire", 251, 289, 30, 0.3},   {"takeoff", 291, 319, 30, 0.3, false},
    {"hover", 321, 359, 30, 0.3},       {"hover_fire", 361, 399, 30, 0.3},
    {"fly", 401, 439, 30, 0.3},         {"fly_fire", 441, 479, 30, 0.3},
    {"land", 481, 509, 30, 0.3, false}, {"sleep", 511, kFire ? 569 : 569.5, kFire ? 30 : 10, 1},
    {"death", 571, 579, 30, 5, false},  {"shoulder_idle", 581, 639, 30, 0.6}};

// In each look `^` lays the one shading image over a colour image, so the shading is shared and a
// new colour needs only its plain picture.
constexpr std::string_view kFireLooks[] = {"wyrmhold_fire_dragon_black.png^wyrmhold_baked_in_shading.png",
                                           "wyrmhold_fire_dragon_bronze.png^wyrmhold_baked_in_shading.png",
                                           "wyrmhold_fire_dragon_green.png^wyrmhold_baked_in_shading.png",
                                           "wyrmhold_fire_dragon_red.png^wyrmhold_baked_in_shading.png",
                                           "wyrmhold_fire_dragon_gold.png^wyrmhold_baked_in_shading.png"};
constexpr std::string_view kIceLooks[] = {"wyrmhold_ice_dragon_light_blue.png^wyrmhold_baked_in_shading.png",
                                          "wyrmhold_ice_dragon_sapphire.png^wyrmhold_baked_in_shading.png",
                                          "wyrmhold_ice_dragon_slate.png^wyrmhold_baked_in_shading.png",
                                          "wyrmhold_ice_dragon_white.png^wyrmhold_baked_in_shading.png",
                                          "wyrmhold_ice_dragon_silver.png^wyrmhold_baked_in_shading.png"};

constexpr Call kFireCalls[] = {{"random", "wyrmhold_fire_dragon", 2, 128, 3.5}};
constexpr Call kFireChildCalls[] = {{"random", "wyrmhold_fire_dragon_child_1", 1, 8, 1},
                                    {"random", "wyrmhold_fire_dragon_child_2", 1, 8, 2}};
constexpr Call kIceCalls[] = {{"random", "wyrmhold_ice_dragon_random_1", 1, 64, 2},
                              {"random", "wyrmhold_ice_dragon_random_2", 1, 64, 2.5},
                              {"random", "wyrmhold_ice_dragon_random_3", 1, 64, 4}};
constexpr Call kIceChildCalls[] = {{"random", "wyrmhold_ice_dragon_child_1", 1, 8, 1},
                                   {"random", "wyrmhold_ice_dragon_child_2", 1, 8, 2}};

// Only the first bone of each tail carries a second triple; the others leave it at its default.
// The wyvern's tail starts further out (0.75 against 0.6), and its first two neck bones are set
// further apart than the dragon's.
constexpr Bone kDragonTail[] = {{{0, -0.06, 0.6}, {225, 180, 1}}, {{0, 1.45, 0}}, {{0, 1.6, 0}}},
               kWyvernTail[] = {{{0, -0.06, 0.75}, {225, 180, 1}}, {{0, 1.45, 0}}, {{0, 1.6, 0}}},
               kDragonNeck[] = {{{0, 1.15, 0}}, {{0, 0.65, 0}}, {{0, 0.65, 0.05}}},
               kWyvernNeck[] = {{{0, 1.25, 0}}, {{0, 0.85, 0}}, {{0, 0.65, 0.05}}};

// Returns a prototype by value, which `register_dragon` hands straight to the registry. Whatever
// isn't chosen by `fire` below is common to both kinds, so a change there alters both. Ice dragons
// get no breath reserve here, half the fire resistance and half the tracking range.
Dragon dragon(Element element) {
  const bool fire = element == Element::fire;
  Dragon self(element);
  self.max_health = 1000;
  self.max_hunger = 500;
  self.max_breath = fire ? 600 : 0;
  self.fire_resistance = fire ? 1 : 0.5;
  self.armor_groups = "fleshy=50";
  self.damage = 20;
  self.speed = 24;
  self.tracking_range = fire ? 128 : 64;
  self.max_fall = 0;
  self.follow = "group:food_meat";
  self.set_hitbox(2.5, 5);
  self.properties.stepheight = 2.51;
  self.properties.mesh = "wyrmhold_" + std::string(word(element)) + "_dragon.b3d";
  self.properties.visual_size = {20, 20, 20};
  self.properties.glow = 12;
  self.properties.backface_culling = false;
  // The two clip tables are one template and differ only in "sleep". Fire runs frames 511 to 569
  // at 30 a second, about 1.9 seconds; ice runs 511 to 569.5 at 10, about 5.9 seconds.
  if (fire) {
    self.textures = kFireLooks;
    self.animations = kDragonClips<true>;
  } else {
    self.textures = kIceLooks;
    self.animations = kDragonClips<false>;
  }
  if (fire) {
    self.calls = kFireCalls;
    self.child_calls = kFireChildCalls;
  } else {
    self.calls = kIceCalls;
    self.child_calls = kIceChildCalls;
  }
  self.tail = kDragonTail;
  self.neck = kDragonNeck;
  self.jaw.pos = {0, 0.15, -0.29};
  self.utilities = dragon_behavior();
  return self;
}

/// An egg for builders: a grown dragon comes out at once.
void register_dragon(Server& server, Element element) {
  const std::string name = "wyrmhold:" + std::string(word(element)) + "_dragon";
  server.content.register_entity(name, dragon(element));
  velmora::SpawnItem egg;
  egg.inventory_image = "wyrmhold_creative_egg_" + std::string(word(element)) + ".png";
  egg.description = t("Creative " + correct_name(name) + " Egg");
  // Puts its own placing in place of the one the spawn item came with. `free` is read once, at
  // registration, so a later change of the setting isn't noticed. The server is held by reference
  // and must outlive the item.
  velmora::register_spawn_item(server, name, std::move(egg)).on_place =
      [&server, element, free = server.settings.get_bool("creative_mode", false)](
          ItemStack stack, Actor*, const Pointed& pointed) -> std::optional<ItemStack> {
    if (!pointed.is_node()) return {};
    // A fire dragon comes out at exactly 75, an ice dragon anywhere from 75 to 100.
    const double age = element == Element::fire ? 75 : double(server.random(75, 100));
    // The spawn is tried before `free` is looked at: in creative mode the dragon still appears but
    // the egg is kept, and a spawn that fails costs no egg either.
    if (!spawn_dragon(server, pointed.above, element, age) || free) return {};
    stack.take();
    return stack;
  };
}

// ---- Wyverns

constexpr velmora::Animation kWyvernClips[] = {{"stand", 1, 59, 20, 0.3},       {"bite", 61, 89, 30, 0.3, false},
                                               {"walk", 91, 119, 30, 0.3},      {"takeoff", 121, 149, 30, 0.3, false},
                                               {"hover", 151, 179, 30, 0.3},    {"fly", 181, 209, 30, 0.3},
                                               {"dive", 211, 239, 30, 0.3},     {"fly_punch", 241, 279, 30, 0.3, false},
                                               {"land", 281, 299, 30, 1, false}};
constexpr std::string_view kWyvernLooks[] = {"wyrmhold_jungle_wyvern_amber.png",
                                             "wyrmhold_jungle_wyvern_aquamarine.png", "wyrmhold_jungle_wyvern_jade.png",
                                             "wyrmhold_jungle_wyvern_ruby.png"};
constexpr Call kWyvernCalls[] = {{"random", "wyrmhold_jungle_wyvern", 1, 64, 1}};

void register_wyvern(Server& server) {
  const std::string name = "wyrmhold:jungle_wyvern";
  server.content.register_entity(name, Wyvern());
  velmora::SpawnItem egg;
  egg.inventory_image = "wyrmhold_creative_egg_jungle.png";
  egg.description = t("Creative Jungle Wyvern Egg");
  velmora::register_spawn_item(server, name, std::move(egg));

  velmora::MobSpawn spawn;
  // The floor of 1 keeps a setting of zero or less from reaching the spawner as a chance.
  spawn.chance = std::max(1.0, server.settings.get_number("wyvern_jungle_spawn_rate", 60000));
  spawn.max_group = 2;
  spawn.nodes = "group:leaves";
  velmora::SpawnRule& rule = velmora::register_mob_spawn(server, name, spawn);
  // Biomes of packages that load after this one aren't known yet at this point, so the rule is
  // registered first and its biome list filled in later. The callback keeps a reference to the
  // rule, which therefore has to stay where it is until then.
  server.on_packages_loaded([&server, &rule] {
    std::vector<std::string> jungles;
    for (const BiomeDef& biome : server.content.biomes())
      if (biome.name.find("jungle") != std::string::npos ||
          (biome.name.find("rainforest") != std::string::npos && biome.y_max.value_or(1) > 0))
        jungles.push_back(biome.name);
    rule.biomes = join(jungles, " ");
  });
}

}  // namespace

// These are starting values. `step_func` sets `speed` and `turn_rate` anew about once a second, so
// the turn rate of 6 lasts only until its first pass; to change either for good, change it there
// as well.
Wyvern::Wyvern() {
  max_health = 300;
  max_hunger = 200;
  full_stamina = 1600;
  damage = 5;
  speed = 32;
  turn_rate = 6;
  tracking_range = 64;
  despawn_after = 1000;
  max_fall = 0;
  follow = "group:food_meat";
  set_hitbox(1.5, 2);
  properties.stepheight = 1.51;
  properties.mesh = "wyrmhold_jungle_wyvern.b3d";
  properties.visual_size = {10, 10, 10};
  properties.backface_culling = false;
  textures = kWyvernLooks;
  animations = kWyvernClips;
  calls = kWyvernCalls;
  tail = kWyvernTail;
  neck = kWyvernNeck;
  jaw.pos = {0, 0, -0.25};
  utilities = wyvern_behavior();
}

// Fills hunger and stamina where they are unset, and also where they are infinite or not a number,
// which no later arithmetic would mend. `step_func` dereferences `flight_stamina` unchecked and
// relies on this having run.
void Wyvern::activate_func(const std::string&, double) {
  if (!hunger || !std::isfinite(*hunger)) hunger = max_hunger;
  if (!flight_stamina || !std::isfinite(*flight_stamina)) flight_stamina = full_stamina;
  wake();
}

// The body is moved on each step, the rest only when the one-second timer fires.
void Wyvern::step_func(double, const MoveResult&) {
  const bool flies = anim == "fly" || anim == "dive";
  move_body(flies);
  if (!timer(1)) return;
  speak_up(true);
  double& stamina = *flight_stamina;
  // Both values are reset before they are scaled, or the factors would pile up second by second.
  // In flight this gives speed 32 and turn rate 3.75; otherwise 6.4 and 5. A wyvern in liquid, or
  // one with no stamina left, gets the slow values even while its flying clip runs. Each second of
  // flight costs 1 stamina, so a full 1600 lasts nearly 27 minutes.
  speed = 32;
  turn_rate = 5;
  if (flies && !in_liquid && stamina > 0) {
    --stamina;
    turn_rate *= 0.75;
  } else {
    speed *= 0.2;
    if (stamina < full_stamina) stamina += 8 * dtime;
  }
  if (timer(15) && !ignored.empty()) ignored.erase(ignored.begin());
}

bool Wyvern::death_func() {
  if (Player* const player = rider.player()) detach_player(*player);
  // Death may be reported while the dying behaviour already runs; starting it again would begin it
  // anew.
  if (!utility_is(velmora::die)) initiate_utility(velmora::die);
  return true;
}

void Wyvern::on_rightclick(Actor& clicker) {
  Player* const player = as_player(&clicker);
  if (!player || hp <= 0) return;
  // The page is added before any of the refusals below, so a click on a stranger's wyvern counts
  // too.
  add_page(*player, "wyverns");
  // A click that fed it goes no further, so feeding doesn't also mount. Beyond that a wild wyvern
  // takes anybody, an owned one only its owner, and neither while it has a rider.
  if (feed(*player).value_or(false) || rider || (!wild() && !owned_by(*player))) return;
  if (!player_api::has_free_hand(*player)) return;
  if (player->keys().sneak)
    show_form(*player);
  else
    attach_player(*this, *player);
}

void register_species(Server& server) {
  register_dragon(server, Element::ice);
  register_dragon(server, Element::fire);
  register_wyvern(server);
  // Answers for dragons with their usual drops; for unknown names and other entities the table is
  // empty.
  server.content.about.push_back([&content = server.content](std::string_view name) -> Table {
    const EntityDef* const def = content.find_entity(name);
    const Dragon* const dragon = def ? def->is<Dragon>() : nullptr;
    return dragon ? Table{{"entity.drops", dragon->usual_drops()}} : Table();
  });
}

/// Whom a player strikes is whom his dragons go for, and his wyverns around; but not one of his own.
void register_loyalty(Server& server) {
  const auto call = [&server](const ObjectRef& striker, const ObjectRef& struck) {
    const Player* const player = striker.player();
    if (!player || !struck) return;
    std::optional<bool> own;
    // Goes over a copy of the list, so that a change to `living` meanwhile can't upset the loop.
    for (const ObjectRef& pet : std::vector(wyrmhold(server).living)) {
      auto* const self = pet.entity<Creature>();
      if (!self || !self->owned_by(*player)) continue;
      if (dynamic_cast<Wyvern*>(self) && distance(pet.pos(), struck.pos()) >= 64) continue;
      // Who owns the struck one is asked once, at the first pet that qualifies, and kept for the
      // rest. Dragons qualify at any distance, wyverns only below 64.
      if (!own) own = owner_of(struck) == player->name();
      if (!*own) self->target = struck;
    }
  };
  server.on_packages_loaded([&server, call] {
    for (EntityDef& def : server.content.entities())
      if (is_prey(def))
        def.on_punch.wrap([call](const auto& former, Entity& self, const Punch& punch) {
          // The former handler runs first and its answer is passed on unchanged, so the call to
          // the pets doesn't alter how the blow itself is dealt with.
          const bool handled = former(self, punch);
          call(punch.puncher, self.object);
          return handled;
        });
  });
}

}  // namespace wyrmhold
