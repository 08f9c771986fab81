/*
 * Moves a boat and handles getting in, getting out and picking it up. Each step takes the speed
 * from the real velocity, lets the driver change it, subtracts drag and then sets velocity and
 * acceleration by where the boat is. The driver is kept by name, and on_detach_child is where it
 * is cleared, however he came off.
 */
#include "boats/boats.h"
#include "player_api/player_api.h"

namespace boats {
namespace {

using namespace engine;

double sign(double v) { return (v > 0) - (v < 0); }
bool is_water(const World& world, Vec3 pos) { return world.in_group(round_pos(pos), "water"); }

}  // namespace

Boat::Boat() {
  properties.physical = true;
  properties.collisionbox = {-0.5, -0.35, -0.5, 0.5, 0.3, 0.5};
  properties.visual = "mesh";
  properties.mesh = "boats_boat.obj";
  properties.textures = {"default_wood.png"};
}

void Boat::on_activate(const std::string& staticdata, double) {
  object.set_armor_groups("immortal=1");
  // Text that is no number leaves the speed as it is.
  if (const auto speed = parse_number(staticdata)) v = *speed;
}

void Boat::get_in(Player& player) {
  // The driver is recorded only if the player could really be seated.
  if (!player_api::get_on(player, object, {.offset = {0.5, 1, -3}, .sits_after = 0.2})) return;
  driver = player.name();
  player.set_look_yaw(object.yaw());
}

void Boat::get_out(Player& player) {
  player_api::get_off(player);
  // The player is looked up by name again, as he may have left by then; if he already sits on
  // something else he isn't moved.
  server->after(0.1, [server = server, name = player.name(), pos = player.pos() + Vec3{0, 0.2, 0}] {
    if (Player* const out = server->get_player_by_name(name); out && !out->ref().parent()) out->set_pos(pos);
  });
}

void Boat::on_rightclick(Actor& clicker) {
  Player* const player = as_player(&clicker);
  if (!player || removed) return;
  if (driver == player->name())
    get_out(*player);
  else if (driver.empty())
    get_in(*player);
}

void Boat::on_detach_child(const ObjectRef& child) {
  Player* const player = child.player();
  if (!player || player->name() != driver) return;
  // Cleared before get_off, so that a further detach finds no driver and stops above.
  driver.clear();
  auto_ = false;
  player_api::get_off(*player);
}

bool Boat::on_punch(const Punch& punch) {
  Player* const player = punch.puncher.player();
  if (!player || removed || punch.shot) return true;
  // The driver's own punch gets him off first, which empties driver, and then goes on to pick up
  // the boat. Anyone else's punch ends at the next line.
  if (player->name() == driver) player_api::get_off(*player);
  if (!driver.empty()) return true;
  // Set at once, as the object stays for another 0.1 s and a second punch must not give a second
  // boat.
  removed = true;
  object.properties().static_save = false;  // a save in the meantime must not keep it as well as the item
  if (!server->hooks.is_creative(player->name()) || !player->inventory()->contains("main", "boats:boat"))
    server->give(*player, "boats:boat", object.pos());
  server->after(0.1, [boat = object]() mutable { boat.remove(); });
  return true;
}

void Boat::steer(Player& player, double dtime) {
  const Keys keys = player.keys();
  const auto tell = [&](const char* text) { server->chat_to(driver, Translator("boats")(text)); };
  if (keys.up && keys.down) {
    // The exchange returns the old state, so the message comes once and not at each step the keys
    // are held.
    if (!std::exchange(auto_, true)) tell("Boat cruise mode on");
  } else if (keys.down) {
    v -= 2 * dtime;
    if (std::exchange(auto_, false)) tell("Boat cruise mode off");
  } else if (keys.up || auto_) {
    v += 2 * dtime;
  }
  const double turn = (keys.left ? 0.9 : keys.right ? -0.9 : 0) * dtime;
  // Going backwards, the boat turns the other way, as with a rudder.
  if (turn != 0) object.set_yaw(object.yaw() + (v < -0.001 ? -turn : turn));
}

Vec3 Boat::heading(double vertical) const {
  const double yaw = object.yaw();
  return {-std::sin(yaw) * v, vertical, std::cos(yaw) * v};
}

/// Where it is decides: aground, falling, under water or afloat.
void Boat::float_on() {
  const Vec3 pos = object.pos();
  const double vertical = object.velocity().y;
  const World& world = server->world;
  if (!is_water(world, pos - Vec3{0, 0.5, 0})) {
    const ItemDef* const below = world.def(round_pos(pos - Vec3{0, 0.5, 0}));
    // A place without a definition counts as ground, so the boat stops there and doesn't fall.
    const bool aground = !below || below->walkable;
    if (aground) v = 0;
    object.set_acceleration({0, aground ? 1 : -9.8, 0});
    object.set_velocity(heading(vertical));
  } else if (is_water(world, pos + Vec3{0, 0.5, 0})) {
    // A sinking boat is pushed up harder than a rising one, and from 5 upwards there is no more
    // push.
    object.set_acceleration({0, vertical >= 5 ? 0.0 : vertical < 0 ? 20.0 : 5.0, 0});
    object.set_velocity(heading(std::min(vertical, 5.0)));
  } else {
    const bool rests = std::abs(vertical) < 1;
    // Settles on the surface, half a node above the water node's centre: 0.3 becomes 0.5.
    if (rests) object.set_pos({pos.x, std::floor(pos.y) + 0.5, pos.z});
    object.set_acceleration({});
    object.set_velocity(heading(rests ? 0 : vertical / 2));  // else it would bob for ever after a fall
  }
}

void Boat::on_step(double dtime, const MoveResult&) {
  const Vec3 now = object.velocity();
  // A boat that hit something loses its speed here too. hypot has no sign, so the old one is put
  // back to keep backwards backwards.
  v = std::hypot(now.x, now.z) * sign(v);
  if (Player* const player = driver.empty() ? nullptr : server->get_player_by_name(driver)) steer(*player, dtime);
  // An empty boat at rest has nothing to work out.
  if (driver.empty() && v == 0 && now == Vec3()) return;
  // At 5 nodes a second this is 0.01 + 0.0796 * 25 = 2, as much as the driver adds, so he can't
  // get beyond that.
  const double drag = dtime * sign(v) * (0.01 + 0.0796 * v * v);
  // Drag larger than the speed stops the boat and never turns it round.
  v = std::abs(v) <= std::abs(drag) ? 0 : v - drag;
  float_on();
}

}  // namespace boats
