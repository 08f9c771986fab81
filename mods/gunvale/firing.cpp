// Who may fire, what it costs, and what leaves the barrel.
#include <cmath>
#include <numbers>

#include "gunvale/bullet.h"

namespace gunvale {

using namespace engine;

namespace {

// This is the full scale of wear. wear_out divides it by the durability as whole numbers, so a
// durability of 1000 costs 65 a shot. The durability must not be zero.
constexpr int kMostWear = 65535;

/// Rounds of which nobody knows anything fly, and touch nothing.
const Round kUnknown{.missile = {.size = 0}};

// The ammunition is looked up by the name in the gun's metadata, which can name anything. A name
// without Ammunition yields kUnknown, so callers get a usable round without checking.
const Round& round_of(const Server& server, const ItemStack& gun) {
  const auto* const ammunition = extension<Ammunition>(server.content, gun.meta().get("GV_ammo_name"));
  return ammunition ? *ammunition->round : kUnknown;
}

// The gun's hit is copied first, so a field not added below keeps the gun's value. A new field
// that rounds should change has to be added here.
Hit sum(const Hit& gun, const Hit& round) {
  Hit hit = gun;
  hit.damage.fleshy += round.damage.fleshy;
  hit.damage.knockback += round.damage.knockback;
  hit.crit += round.crit;
  hit.crit_effect += round.crit_effect;
  hit.velocity += round.velocity;
  hit.gravity += round.gravity;
  hit.dps += round.dps;
  hit.mob_penetration += round.mob_penetration;
  hit.node_penetration += round.node_penetration;
  return hit;
}

/// An empty shell that flies back over the shoulder.
void throw_shell(Server& server, const Player& player, double height, Vec3 rotation, std::string_view look) {
  const Vec3 ahead = player.look_dir();
  ObjectRef shell = server.objects.add_entity(player.launch_pos(height), "gunvale:empty_shell");
  if (!shell) return;
  shell.properties().textures = {std::string(look)};
  shell.set_velocity(ahead * -10);
  // Only the horizontal part follows the look; the pull downwards stays 10 wherever the player
  // looks.
  shell.set_acceleration({-5 * ahead.x, -10, -5 * ahead.z});
  shell.set_rotation(rotation);
}

void wear_out(Server& server, ItemStack& stack, int durability) {
  if (server.settings.get_bool("gunvale_gun_wear", true)) stack.add_wear(server.content, kMostWear / durability);
}

// A refusal has two effects, the chat line from is_prohibited and the click played here, so this
// belongs after the check that the item is a weapon at all.
bool may_fire(Server& server, Player& player) {
  if (!is_prohibited(server, player, "Guns are prohibited in this area!")) return true;
  play(server, "gunvale_empty", player.pos());
  return false;
}

}  // namespace

// The search reaches ten nodes along each axis from the rounded position. Asking is not silent: a
// refusal is sent to the player's chat each time.
bool is_prohibited(Server& server, Player& player, std::string_view refusal) {
  static const NameList kBlock = "gunvale:antigun_block";
  if (!server.world.nearest_node(round_pos(player.pos()), 10, kBlock, true)) return false;
  server.chat_to(player.name(), colorize(kRed, refusal));
  return true;
}

void shoot_gun(Server& server, ItemStack& stack, Player& player) {
  const auto* const firearm = extension<Firearm>(server.content, stack.name());
  if (!firearm || !may_fire(server, player)) return;
  const Gun& gun = *firearm->gun;
  const int rounds = loaded_rounds(gun, stack);
  // Nothing has been spent up to here, so an empty or cooling gun keeps its rounds and its wear.
  if (rounds == 0 || cooldown(player) > 0) return;
  set_cooldown(player, gun.cooldown);
  set_loaded_rounds(stack, rounds - 1);

  const Round& round = round_of(server, stack);
  const double skill = use_skill(server, player, gun.skill);
  if (gun.has_shell() && server.settings.get_bool("gunvale_animate_empty_shells", true))
    throw_shell(server, player, 1.45, turned_ahead(player), round.shell);
  // Rounding up keeps a fraction from swallowing a projectile: 3 projectiles with a multiplier of
  // 1.5 make 4.5, and 5 fly.
  launch(server, player,
         {.hit = sum(gun.hit, round.hit),
          .missile = round.missile,
          .projectiles = int(std::ceil(gun.projectiles * round.multiplier)),
          .sound = gun.sound,
          .skill = skill,
          .smoke = gun.smoke});
  wear_out(server, stack, gun.durability);
  // The name changes last, after the round, the wear and the gun's data have been used. An empty
  // name means that the gun stays the item it is.
  if (!firearm->cooling.empty()) stack.set_name(firearm->cooling);
}

void eject_shell(Server& server, ItemStack& stack, Player& player, std::string_view next, double time,
                 std::string_view sound) {
  stack.set_name(next);
  set_cooldown(player, time);
  play(server, sound, player.pos());
  // Only the yaw is kept, so the ejected shell lies level, unlike the one thrown by shoot_gun,
  // which also takes the pitch.
  throw_shell(server, player, 1.6, {0, turned_ahead(player).y, 0}, round_of(server, stack).shell);
}

// `least` must be in the pack, but only `count` is taken. With 40 and 25, a pack of 40 keeps 15
// and is refused the next time. Zero means that nothing was taken.
int take_particles(Inventory& pack, int least, int count) {
  if (!pack.contains("main", ItemStack("gunvale:power_particle", least))) return 0;
  return pack.remove("main", ItemStack("gunvale:power_particle", count)).count();
}

void shoot_powergun(Server& server, ItemStack& stack, Player& player) {
  const auto* const powered = extension<Powered>(server.content, stack.name());
  if (!powered || !may_fire(server, player) || cooldown(player) > 0) return;
  const PowerGun& gun = *powered->gun;
  // Taking the particles is the last check, so a shot refused for another reason costs none.
  if (take_particles(*player.inventory(), gun.consumption, gun.consumption) == 0) return;
  set_cooldown(player, gun.cooldown);
  launch(server, player,
         {.hit = gun.hit, .missile = gun.missile, .projectiles = gun.projectiles, .sound = "gunvale_laser"});
  wear_out(server, stack, gun.durability);
}

void throw_item(Server& server, ItemStack& stack, Player& player) {
  const auto* const thrown = extension<Thrown>(server.content, stack.name());
  if (!thrown || is_prohibited(server, player, "throwable weapons are prohibited in this area!")) return;
  if (cooldown(player) > 0) return;
  const Throwable& throwable = *thrown->throwable;
  set_cooldown(player, throwable.cooldown);
  // The wear goes along with the missile and has to be read before take() below removes the item
  // from the stack.
  launch(server, player,
         {.hit = throwable.hit,
          .missile = throwable.missile,
          .sound = "gunvale_throw",
          .skill = use_skill(server, player, throwable.skill),
          .wear = stack.wear()});
  stack.take();
}

// The yaw is turned back by a quarter and the pitch goes, negated, into the roll, as suits a model
// whose length runs along its x axis. A level look gives a roll of zero.
Vec3 turned_ahead(const Player& player) {
  const Vec3 ahead = player.look_dir();
  return {0, dir_yaw(ahead) - std::numbers::pi / 2, -dir_pitch(ahead)};
}

}  // namespace gunvale
