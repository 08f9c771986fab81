// Energy guns, and the generator that makes what they shoot with.
#include <algorithm>

#include "default/default.h"
#include "gunvale/parts.h"

namespace gunvale {

using namespace engine;

namespace {

// clang-format off
constexpr PowerGun kPowerGuns[] = {
    {.name = "laser_blaster",
     .text = "Laser blaster\nRanged damage: 15\naccuracy: 100%\nknockback: 0\nCritical chance: 10%\n"
             "Critical efficiency: 2.0x\nPower usage: 10\nRate of fire: 0.3\nEnemy penetration: 50%\n"
             "Gun type: power pistol\nBullet velocity: 65",
     .wield_scale = {1.15, 1.15, 1.15},
     .hit = {.damage = {15, 0}, .crit = 10, .crit_effect = 2, .velocity = 65, .accuracy = 100, .mob_penetration = 50,
             .door_breaking = true},
     .missile = {.texture = "gunvale:blue_ray_visual", .size = 0.1, .glass_breaking = true, .ignites = true},
     .cooldown = 0.3, .durability = 5000, .consumption = 10},
    {.name = "laser_rifle",
     .text = "Laser rifle\nRanged damage: 12\naccuracy: 100%\nknockback: 0\nCritical chance: 9%\n"
             "Critical efficiency: 2.0x\nPower usage: 8\nRate of fire: 0.1 (full-auto)\nEnemy penetration: 40%\n"
             "Gun type: power assault rifle\nBullet velocity: 60",
     .wield_scale = {1.9, 1.9, 2.5},
     .hit = {.damage = {12, 0}, .crit = 9, .crit_effect = 2, .velocity = 60, .accuracy = 100, .mob_penetration = 40,
             .door_breaking = true},
     .missile = {.texture = "gunvale:red_ray_visual", .size = 0.075, .glass_breaking = true, .ignites = true},
     .cooldown = 0.1, .durability = 12500, .consumption = 8, .automatic = true},
    {.name = "laser_shotgun",
     .text = "Laser shotgun\nRanged damage: 10\naccuracy: 40%\nprojectiles: 6\nknockback: 0\nCritical chance: 8%\n"
             "Critical efficiency: 2.2x\nPower usage: 30\nRate of fire: 0.5\nEnemy penetration: 40%\n"
             "Gun type: power pistol\nBullet velocity: 55",
     .wield_scale = {2, 2, 1.75},
     .hit = {.damage = {10, 0}, .crit = 8, .crit_effect = 2.2, .velocity = 55, .accuracy = 40, .mob_penetration = 40,
             .door_breaking = true}, .projectiles = 6,
     .missile = {.visual = "sprite", .texture = "gunvale_green_ray.png", .size = 0.005, .glass_breaking = true,
                 .ignites = true}, .cooldown = 0.5, .durability = 2000, .consumption = 30},
};
// clang-format on

constexpr const char* kStock = "power_generated";
// The timer stops adding here, and `stock` lets no stored value count for more, so a harvest hands
// out at most this many at once.
constexpr int kMostStock = 200;
constexpr double kSeconds = 3;  // for one particle

// Clamps while the number is still 64 bits wide, so narrowing it to int can't overflow: a stored
// 5000 reads as 200, a stored -3 as 0.
int stock(const NodeMeta& meta) { return int(std::clamp<int64_t>(meta.get_int(kStock), 0, kMostStock)); }
// Writes the count and the text that shows it together, so the two can't drift apart. It doesn't
// clamp: callers pass what `stock` gave, one more while below the limit, or what a harvest left
// over.
void set_stock(NodeMeta& meta, int count) {
  meta.set_int(kStock, count);
  meta.set("infotext", "currently generated power:" + std::to_string(count));
}

// The generator keeps its whole state in the metadata of its node. The handlers hold nothing but a
// reference to the server, so one definition serves all generators, and the server has to outlive
// it.
void register_generator(Server& server) {
  ItemDef def{.description = describe("Power particle generator\ngenerates 1 power particle every 3 seconds (can hold "
                                      "up to 200). Punch to harvest them"),
              .groups = "cracky=3 oddly_breakable_by_hand=3"};
  def.tiles = {"gunvale_generator_top.png", "gunvale_generator_bottom.png", "gunvale_generator_side.png"};
  def.paramtype = ParamType::light;
  def.light_source = 9;
  def.sounds = server.packages.get<default_::Default>().node_sound_wood_defaults({});
  // This is the one place where the timer is started; after that `on_timer` has to keep it going.
  def.on_construct = [&server](Pos pos) { server.world.timer(pos).start(kSeconds); };
  def.on_timer = [&server](Pos pos, double) {
    NodeMeta& meta = server.world.meta(pos);
    // A full generator is left untouched. From empty, 200 rounds of 3 seconds fill it in 600
    // seconds.
    if (const int count = stock(meta); count < kMostStock) set_stock(meta, count + 1);
    // True even when full, so that the timer runs on and making resumes after a harvest, which
    // doesn't start it again.
    return true;
  };
  def.on_punch = [&server](Pos pos, const Node&, Actor* puncher, const Pointed&) {
    Inventory* const pack = puncher ? puncher->inventory() : nullptr;
    NodeMeta& meta = server.world.meta(pos);
    // A puncher can be missing or have no inventory. Leaving before the write keeps the stock as
    // it was. Otherwise all of it is offered to the pack and the remainder written back: with 150
    // stored and room for 100, 50 stay.
    if (!pack) return;
    // What finds no room stays here.
    set_stock(meta, pack->add("main", ItemStack("gunvale:power_particle", stock(meta))).count());
  };
  server.content.register_node("gunvale:generator", std::move(def));
}

}  // namespace

// The two looks are the items that the missiles of the blaster and the rifle name as their
// texture, since those keep the default visual `wielditem`. The shotgun's missile is a `sprite`
// with an image file and needs no such item.
void register_power_weapons(Server& server) {
  register_generator(server);
  register_look(server, "gunvale:blue_ray_visual", {1.75, 1.75, 1.75}, "gunvale_blue_ray.png");
  register_look(server, "gunvale:red_ray_visual", {1.5, 1.5, 2}, "gunvale_red_ray.png");
  // By reference, because the address of the row is kept below; a copy would be gone after its
  // turn of the loop.
  for (const PowerGun& gun : kPowerGuns) {
    const std::string name(gun.name);
    ItemDef def{.description = describe(gun.text),
                .inventory_image = "gunvale_" + name + ".png",
                .wield_scale = gun.wield_scale,
                .range = 0};
    // An automatic gun, here the laser rifle, gets no handler for a click. What marks it as a
    // weapon is the `Powered` extension that it shares with the others.
    if (!gun.automatic)
      def.on_use = in_hand([&server](ItemStack& stack, Player& player) { shoot_powergun(server, stack, player); });
    // The row lives in a constant array for the whole run, so the item can point to it instead of
    // copying it.
    def.extensions.get<Powered>().gun = &gun;
    server.content.register_tool("gunvale:" + name, std::move(def));
  }
}

}  // namespace gunvale
