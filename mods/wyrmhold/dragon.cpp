// The life of a dragon: it grows for a hundred days, tires, rests, and leaves a body that is worth something.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/objects/physics.h"
#include "player_api/player_api.h"
#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

// kDay is counted in calls of grow(), which live_on makes once a second, so a day is 20 minutes.
// At a light of kBrightest the texture keeps its full colours.
constexpr double kDay = 1200, kLargest = 1.4952, kBrightest = 14;

constexpr std::string_view kRed = "#d20000", kOrange = "#d92e00", kYellow = "#edad00", kPurple = "#a724ff",
                           kDarkBlue = "#07084f";
/// The colours that its wings may have.
std::vector<std::string_view> wing_colors(std::string_view body) {
  if (body == "red") return {kYellow};
  if (body == "black" || body == "green") return {kRed, kOrange, kYellow};
  if (body == "bronze" || body == "gold") return {kRed, kOrange, kYellow, kPurple};
  if (body == "sapphire" || body == "slate") return {kPurple};
  return {kDarkBlue};
}
std::vector<std::string_view> eye_colors(Element element) {
  if (element == Element::fire) return {"green", "orange", "red"};
  return {"blue", "purple"};
}

template <class T>
bool is_one_of(const T& value, const std::vector<std::string_view>& all) {
  return std::find(all.begin(), all.end(), value) != all.end();
}

/// What can't be becomes what is usual.
void mend(double& number, double least, double most, double usual) {
  // Written as a negation so that NaN, which fails every comparison, gets in too. For the age, -5
  // becomes 0 and NaN becomes the usual 100.
  if (!(number >= least && number <= most)) number = std::isfinite(number) ? std::clamp(number, least, most) : usual;
}

void break_node(Server& server, Pos pos) {
  if (server.hooks.is_protected(pos, "")) return;
  const ItemDef* const def = server.world.def(pos);
  // Spares what can't be walked into or dug, the nodes whose "cracky" is 1, and those marked as
  // unbreakable.
  if (!def || !def->walkable || !def->diggable || def->groups["cracky"] == 1 || def->groups.has("unbreakable")) return;
  // A chest that holds things.
  if (def->can_dig && !server.content.run(def->package, "can_dig", [&] { return def->can_dig(pos, nullptr); })) return;
  // About one node in six is properly dug, and the others are just taken away.
  if (server.random.chance(6))
    server.dig_node(pos);
  else
    server.world.remove_node(pos);
}

/// What a body holds, by its stage.
struct Loot {
  int least, most, chance;  // 1 in so many
};
// Both lists are indexed by the growth stage less 1. A body of stage 2 gives 4 to 12 scales, but
// only every second time.
constexpr Loot kScales[] = {{1, 3, 2}, {4, 12, 2}, {8, 20, 1}, {16, 24, 1}},
               kBones[] = {{0, 0, 1}, {1, 3, 3}, {3, 8, 1}, {6, 10, 1}}, kEgg = {1, 1, 6};

}  // namespace

Dragon::Dragon(Element element) : element(element) {}
Dragon::Dragon(const Dragon&) = default;
Dragon::~Dragon() = default;

std::string_view Dragon::color() const { return colors(element)[size_t(std::clamp(texture_no, 1, 5)) - 1].name; }
// The limits belong to the younger stage: 25 is still stage 1, and 26 is stage 2.
int Dragon::growth_stage() const { return age <= 25 ? 1 : age <= 50 ? 2 : age <= 75 ? 3 : 4; }

// ---- Looks

void Dragon::set_wing_color(std::string_view hex) {
  wing_overlay = "(wyrmhold_wing_fade.png^[multiply:" + std::string(hex) + ")";
}

void Dragon::update_emission(bool force) {
  const int light = server->world.light_at(round_pos(object.pos()));
  const bool awake = anim != "sleep";
  // This runs at every step, so the texture is built anew only when the light or the sleep has
  // changed. Other changes, such as a new wing colour, need force to show at once.
  if (!force && light == glow_ && awake == eyes_open_) return;
  glow_ = light;
  eyes_open_ = awake;
  // A light of 7 gives 127.5, rounded up to 128, and so half the brightness. min() catches light
  // above kBrightest.
  const int grey = std::min(255, int(std::ceil(light / kBrightest * 255)));
  std::string texture = fmt::format("({}^{}^[multiply:#{:02X}{:02X}{:02X})", textures[size_t(texture_no) - 1],
                                    wing_overlay, grey, grey, grey);
  if (awake)
    texture += fmt::format("^wyrmhold_{}_eyes_{}{}.png", word(element), growth_scale < 0.25 ? "child_" : "", eye_color);
  properties.textures = {std::move(texture)};
}

// ---- Growing

void Dragon::set_drops() { loot_ = {growth_stage(), wild()}; }

void Dragon::increase_age() {
  ++age;
  // The ages 1 to 149 add 0.0099 each. From 150 on only the number rises.
  if (age < 150) {
    // The old box is copied before set_scale changes it, because make_room needs both to find out
    // where the body has grown.
    const Box before = properties.collisionbox;
    growth_scale += 0.0099;
    set_scale(growth_scale);
    make_room(server->world, object, before);
  }
  set_drops();
}

void Dragon::grow() {
  if (--growth_timer <= 0) {
    increase_age();
    // Adds a day to what is left and doesn't start from a fixed value, so a timer that fell below
    // 0 isn't rounded up in its favour.
    growth_timer += kDay;
  }
  // Health and hunger are bounded by size: at a growth of 0.5, half of max_health and a quarter of
  // it.
  hp = std::min(hp, max_health * growth_scale);
  hunger = std::min(hunger.value_or(0), max_health * 0.5 * growth_scale);
}

void Dragon::eat_cooked() {
  // Twenty cooked meals are worth a day of growth. The timer of the natural day runs on untouched.
  if (++meals_ < 20) return;
  meals_ = 0;
  increase_age();
}

// ---- Waking

void Dragon::mend_memory() {
  Random& random = server->random;
  const std::vector<std::string_view> eyes = eye_colors(element), wings = wing_colors(color());
  mend(age, 0, 1e6, 100);
  // The growth comes before the hunger, which is reckoned from it if it is lost.
  mend(growth_scale, 0.01, kLargest, 1);
  mend(growth_timer, -1e9, kDay, kDay);
  mend(attack_stamina, -100, 100, 100);
  mend(alert_timer, 0, 15, 0);
  if (!hunger || !std::isfinite(*hunger)) hunger = max_health * 0.25 * growth_scale;
  // From here on there has to be a value, as live_on and step_func read the flight stamina without
  // asking.
  if (!flight_stamina || !std::isfinite(*flight_stamina)) flight_stamina = full_stamina;
  if (!is_one_of(eye_color, eyes)) eye_color = random.pick(eyes);
  if (gender != "male" && gender != "female") gender = random.chance(2) ? "male" : "female";
  if (!wing_overlay.starts_with("(wyrmhold_wing_fade.png^[multiply:#")) set_wing_color(random.pick(wings));
}

void Dragon::activate_func(const std::string&, double) {
  Wyrmhold& own = wyrmhold(*server);
  if (dragon_id.empty()) dragon_id = own.generate_id();
  const auto known = own.dragons.find(dragon_id);
  // The same dragon may exist as several bodies, for instance one left behind where it was called
  // away. A known dragon counts only with the copy number on record and not while it is kept in an
  // item; an unknown one, unless it is gone for good.
  const bool counts = known == own.dragons.end() ? !own.gone.contains(dragon_id)
                                                 : known->second.copy == copy && !known->second.stored_in_item;
  if (!counts) return object.remove();  // it has been called away from here, or is no more
  // Comes before all that follows, since scale, drops and growth are reckoned from these numbers.
  mend_memory();
  set_scale(growth_scale);
  set_drops();
  grow();
  // Forced, as the remembered light and sleep might happen to match while no texture has been
  // built yet.
  update_emission(true);
  // Makes the entry if the dragon is new, so that a later body with another copy number is turned
  // away.
  own.dragons[dragon_id].copy = copy;
  wake();
  own.record(dragon_id);
}

/// It is called from afar as it fell asleep.
bool Dragon::on_unload() {
  wyrmhold(*server).record(dragon_id);
  return true;
}

// ---- Living

void Dragon::ride_shoulder() {
  clear_action();
  animate("shoulder_idle");
  const Player* const player = server->get_player_by_name(owner);
  // It stays up only while it sits on its owner, he isn't sneaking, and it is at most 4 days old,
  // the same limit as for getting on. In any other case, and also when he has left, it comes off.
  if (player && object.parent() == player->ref() && !player->keys().sneak && age <= 4) return;
  object.detach();
  shoulder_mounted = false;
}

void Dragon::live_on() {
  grow();
  speak_up(anim.find("fire") == anim.npos);
  const bool flies = anim.find("fly") != anim.npos && !in_liquid;
  double& stamina = *flight_stamina;
  if (flies)
    --stamina;
  else if (stamina < full_stamina)
    stamina += 8 * dtime;
  // One point a second, against the 4 that breathing costs a dragon with an owner.
  if (attack_stamina < 100) ++attack_stamina;
  if (alert_timer > 0) --alert_timer;
}

void Dragon::step_func(double, const MoveResult&) {
  update_emission();
  destroy_terrain();
  bool flies = anim.find("fly") != anim.npos;
  if (shoulder_mounted) {
    ride_shoulder();
    flies = false;
  }
  if (Player* const guest = passenger.player(); guest && guest->keys().sneak) detach_player(*guest);
  move_body(flies);

  // Growth beyond 1 changes neither speed nor turning. At 0.5 it moves at 12 in the air and 3.6 on
  // the ground, and turns at 4.5 and 6.75.
  const double size = std::clamp(growth_scale, 0.1, 1.0);
  const bool in_air = flies && !in_liquid;
  speed = 24 * size * (in_air ? 1 : 0.3);
  turn_rate = (6 - 3 * size) * (in_air ? 1 : 1.5);
  // What follows runs once a second, and the other timers are asked only then.
  if (!timer(1)) return;
  live_on();
  if (timer(5) && !ignored.empty()) ignored.erase(ignored.begin());
  // A tame one that may not fly stays down. Otherwise, at one in four of the 16-second marks, a
  // flying dragon lands, and a landed one takes off if it has more than 300 stamina.
  if (!wild() && !fly_allowed)
    is_landed = true;
  else if (timer(16) && server->random.chance(4))
    is_landed = !(is_landed && *flight_stamina > 300);
}

/// It breaks through what stands in its way, where the world allows that; never the floor.
void Dragon::destroy_terrain() {
  if (!moveresult || moveresult->collisions.empty()) return;
  if (!server->settings.get_bool("dragon_terrain_destruction", false)) return;
  constexpr Vec3 kTouch{0.01, 0.01, 0.01};
  const Vec3 pos = object.pos();
  const Box body = properties.collisionbox.at(pos);
  // Goes through a copy, so that nothing set off by breaking a node can change the list under the
  // loop.
  for (const Collision& met : std::vector(moveresult->collisions)) {
    if (!met.node || (met.axis == 1 && met.node_pos.y < pos.y)) continue;
    // Of a wall that it runs against only one node is told. It steps over the lowest row, for which it needs headroom.
    Pos low = round_pos(body.min() + kTouch), high = up(round_pos(body.max() - kTouch));
    // Widens the body's cells by the struck node, on the axis of the collision alone. If it runs
    // north into z = 15, that row is added over the whole width of the body.
    low[met.axis] = std::min(low[met.axis], met.node_pos[met.axis]);
    high[met.axis] = std::max(high[met.axis], met.node_pos[met.axis]);
    // With its feet at 0.5 this starts at 2 and leaves the row at 1 standing.
    for (int y = int(std::ceil(pos.y + 1)); y <= high.y; ++y)
      for (int x = low.x; x <= high.x; ++x)
        for (int z = low.z; z <= high.z; ++z) break_node(*server, {x, y, z});
  }
}

// ---- Death

bool Dragon::death_func() {
  clear_action();
  clear_utility();
  animate("death");
  set_gravity();
  // The list holds copies of both refs, so detach_player may change the members while the loop
  // runs.
  for (const ObjectRef& seated : {rider, passenger})
    if (Player* const player = seated.player()) detach_player(*player);
  if (std::exchange(shoulder_mounted, false)) object.detach();
  const Vec3 rotation = object.rotation();
  // The body keeps the way it faces but lies level, even if it died in a dive or a turn.
  if (rotation.x != 0 || rotation.z != 0) object.set_rotation({0, rotation.y, 0});
  return true;
}

// Describes a fully grown dragon in general. What a certain body holds is rolled in drop_items.
Table Dragon::usual_drops() const {
  const std::string kind(word(element));
  const std::pair<std::string, Loot> all[] = {{"wyrmhold:scales_" + kind + "_dragon_*", kScales[3]},  // any colour
                                              {"wyrmhold:dragon_bone", kBones[3]},
                                              {"wyrmhold:egg_" + kind + "_*", kEgg}};
  Table drops;
  for (const auto& [name, loot] : all)
    drops.push_back(Table{{"name", name}, {"chance", loot.chance}, {"min", loot.least}, {"max", loot.most}});
  return drops;
}

// Empties the body over several calls. The first one only rolls the contents, each later one
// throws out a part of every heap, and the result is true only at a call that finds the queue
// already empty. The caller may remove the body then, and not before.
bool Dragon::drop_items() {
  Random& random = server->random;
  const auto entry = [](std::string name, int64_t amount) {
    return Table{{"name", std::move(name)}, {"amount", double(amount)}};
  };
  if (!drop_queue.table()) {
    Table queue;
    const auto add = [&](const Loot& loot, std::string name) {
      const int64_t amount = random(loot.least, loot.most);
      if (random.chance(loot.chance) && amount > 0) queue.push_back(entry(std::move(name), amount));
    };
    const std::string kind(word(element)), body(color());
    const size_t stage = size_t(loot_.stage) - 1;
    add(kScales[stage], "wyrmhold:scales_" + kind + "_dragon_" + body);
    add(kBones[stage], "wyrmhold:dragon_bone");
    if (loot_.egg && loot_.stage == 4) add(kEgg, "wyrmhold:egg_" + kind + "_" + body);
    drop_queue = std::move(queue);
    return false;
  }

  const Vec3 pos = object.pos() + Vec3{0, height / 2, 0}, aside = Vec3{18, 0, 18} * growth_scale;
  const auto any = [&](int most) { return double(random(-most, most)); };
  server->particle_spawner({.amount = int(std::ceil(48 * growth_scale)),
                            .time = 0.25,
                            .texture = "velmora_smoke_particle.png",
                            .pos = {pos - aside, pos + aside},
                            .velocity = {{any(1), -0.25, any(1)}, {any(2), -0.25, any(2)}},
                            .acceleration = {{0, 2, 0}, {0, 3, 0}},
                            .min_life = 0.75,
                            .max_life = 1,
                            .min_size = 4,
                            .max_size = 4,
                            .glow = 1});
  Table left;
  for (int i = 1, n = drop_queue.table()->length(); i <= n; ++i) {
    const std::string name = drop_queue[i]["name"].text_or("");
    const int64_t amount = int64_t(std::clamp(drop_queue[i]["amount"].number_or(0), 0.0, 99.0));
    if (amount <= 0) continue;
    // At least one piece leaves each heap, so the queue is bound to run out. Of 20 scales 7 may
    // fall, and 13 wait for the next call.
    const int64_t part = random(1, amount);
    server->objects.add_item(pos, ItemStack(name, int(part))).set_velocity({any(2), 1.5, any(2)});
    if (part < amount) left.push_back(entry(name, amount - part));
  }
  // Asked before the queue is replaced, so the call that throws out the last pieces still returns
  // false.
  const bool was_empty = drop_queue.table()->empty();
  drop_queue = std::move(left);
  return was_empty;
}

// ---- People

void Dragon::on_rightclick(Actor& clicker) {
  Player* const player = as_player(&clicker);
  if (!player) return;
  add_page(*player, "dragons");
  if (hp <= 0) {
    if (!drop_items()) return;
    // The record goes first, while the id is still at hand, and then the body.
    wyrmhold(*server).forget(dragon_id);
    return object.remove();
  }
  if (feed(*player).value_or(false)) return;
  const bool asks = !owned_by(*player);  // whether the rider takes him along
  // A stranger can only ask for the second seat, so there has to be a rider and no passenger yet.
  if ((asks && (!rider || passenger)) || !player_api::has_free_hand(*player)) return;
  if (asks) {
    send_passenger_request(*this, *player);
  } else if (player->keys().sneak) {
    show_form(*player);
  } else if (!rider && age >= 35) {
    attach_player(*this, *player);
  } else if (age < 5) {
    object.attach(player->ref(), "", {3 - growth_scale, 11.5, -1.5 - 5 * growth_scale});
    // Asks for the parent because the attachment may have been refused. Otherwise it would act as
    // if it sat on a shoulder.
    shoulder_mounted = object.parent() == player->ref();
  }
}

}  // namespace wyrmhold
