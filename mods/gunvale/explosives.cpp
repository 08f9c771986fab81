// Barrels that go up when they are shot, grenades, and two kinds of rockets that other packages may spawn.
#include <algorithm>

#include "default/default.h"
#include "gunvale/parts.h"
#include "tnt/tnt.h"

namespace gunvale {

using namespace engine;

namespace {

constexpr double kFuse = 3;                // seconds
constexpr double kRounding = 1e-6;         // of added-up steps
constexpr const char* kPulled = "pulled";  // game time at which a grenade lost its pin
constexpr const char* kNoPin = "gunvale:hand_grenade_nopin";

void explode(Server& server, Vec3 pos, double radius) { server.packages.get<tnt::Tnt>().boom(pos, {.radius = radius}); }

// explode() does not go by these kinds but passes a radius of its own, so a change here leaves
// barrels, grenades and rockets as they are.
void register_kind(Server& server, const char* name, double radius) {
  tnt::TntDef def;
  def.name = name;
  def.radius = radius;
  def.tiles = {"gunvale_invisible.png", "gunvale_invisible.png", "gunvale_invisible.png", "gunvale_invisible.png"};
  server.packages.get<tnt::Tnt>().register_tnt(std::move(def));
}

// There are two ways for a barrel to go off: a shot, which Bullet::ignite() deals with, and
// another blast, which on_blast below answers. Both use a radius of 3, written down in each place,
// so they have to be changed together.
void register_barrel(Server& server) {
  ItemDef barrel{.description = describe("Explosive barrel\nIt will explode if shot by gun"),
                 .groups = "choppy=3 oddly_breakable_by_hand=3"};
  barrel.drawtype = DrawType::nodebox;
  barrel.tiles = {"gunvale_barrel_top.png", "gunvale_barrel_top.png", "gunvale_barrel_side.png"};
  barrel.paramtype = ParamType::light;
  barrel.node_box = fixed_boxes({{-0.1875, -0.5, -0.5, 0.1875, 0.5, 0.5},
                                 {-0.5, -0.5, -0.1875, 0.5, 0.5, 0.1875},
                                 {-0.4375, -0.5, -0.3125, 0.4375, 0.5, 0.3125},
                                 {-0.3125, -0.5, -0.4375, 0.3125, 0.5, 0.4375},
                                 {-0.375, -0.5, -0.375, 0.375, 0.5, 0.375}});
  barrel.sounds = server.packages.get<default_::Default>().node_sound_wood_defaults({});
  // Gone first, and a step later: barrels side by side would set each other off for ever.
  barrel.extensions.get<default_::BlastNode>().on_blast = [&server](Pos pos, double) {
    server.world.remove_node(pos);
    // By the time this runs, on_blast has long returned, hence the copy of the position.
    server.after(0, [&server, pos] { explode(server, pos, 3); });
    return std::vector<std::string>();
  };
  server.content.register_node("gunvale:barrel", std::move(barrel));
}

// ---- Hand grenades

double since_pulled(const Server& server, const ItemStack& grenade) {
  // Pulled at 100 and asked at 101.2, this gives 1.2. The clamp keeps it from 0 to kFuse, so that
  // what is left of the fuse is never negative and never more than a full one.
  return std::clamp(server.game_time() - grenade.meta().get_float(kPulled), 0.0, kFuse);
}

/// Flies backwards out of the hand, and rings when it comes down.
struct Pin final : Entity {
  Pin() {
    properties.visual = "wielditem";
    properties.visual_size = {0.15, 0.15, 0.15};
    properties.textures = {"gunvale:pin"};
    properties.collisionbox = {0, 0, 0, 0, 0, 0};
    properties.static_save = false;
  }
  void on_step(double, const MoveResult&) override {
    // `last` is where the pin was a step ago, before it got into something solid, and the sound
    // comes from there. It is empty in the first step, so a pin can't come down before it has
    // flown.
    if (last && is_solid(server->world, object.pos())) {
      play(*server, "gunvale_bulletdrop", *last, 0.8);
      object.remove();
    }
    last = object.pos();
  }
  std::optional<Vec3> last;
};

struct Grenade final : Entity {
  Grenade() {
    properties.hp_max = 420;
    properties.physical = true;
    properties.is_obstacle = false;
    properties.collisionbox = {-0.1, -0.1, -0.1, 0.1, 0.1, 0.1};
    properties.textures = {"gunvale_hand_grenade_nopin.png"};
    properties.visual_size = {0.5, 0.5, 0.5};
  }
  void on_activate(const std::string&, double) override { object.set_acceleration({0, -6, 0}); }
  void on_step(double dtime, const MoveResult&) override {
    // Subtracting many small steps may leave a hair above zero where nothing should be left;
    // without the tolerance the grenade would wait for one more step.
    if ((fuse -= dtime) > kRounding) return;
    object.remove();
    explode(*server, object.pos(), 3);
  }
  double fuse = kFuse;
};

void pull_pin(Server& server, ItemStack& stack, Player& player) {
  // Asked before anything changes, so a refusal leaves the grenade with its pin in.
  if (is_prohibited(server, player, "Grenades are prohibited in this area!")) return;
  play(server, "gunvale_reload_a", player.pos());
  // The new stack replaces the old one with its metadata, so the time has to be written
  // afterwards. As it is kept in the item, the fuse burns on while the grenade is held.
  stack = ItemStack(kNoPin);
  stack.meta().set_float(kPulled, server.game_time());
  const Vec3 ahead = player.look_dir();
  ObjectRef pin = server.objects.add_entity(player.launch_pos(1.5), "gunvale:grenade_pin");
  pin.set_velocity(ahead * -10);
  pin.set_acceleration({-5 * ahead.x, -10, -5 * ahead.z});
  pin.set_rotation(turned_ahead(player));
}

void throw_grenade(Server& server, ItemStack& stack, Player& player) {
  ObjectRef object = server.objects.add_entity(player.launch_pos(1.6), "gunvale:grenade");
  Grenade* const grenade = object.entity<Grenade>();
  // If no entity came of it, the stack is left alone, and the grenade goes on ticking in the hand.
  if (!grenade) return;
  object.set_shooter(player.ref());
  object.set_velocity(player.look_dir() * 12);
  object.set_yaw(turned_ahead(player).y);
  // Thrown 2 seconds after the pin was pulled, it has 1 second left to fly.
  grenade->fuse = kFuse - since_pulled(server, stack);
  stack.clear();
}

void register_grenade(Server& server) {
  ItemDef grenade{.description = describe("Hand grenade\nExplosion radius: 3\nThrow force: 12\n"
                                          "Grenade gravitational pull: 6\n"
                                          "#ffc000 Right-click to unpin, Left click to throw after unpinning\n"
                                          "#ffc000 Thrown or not, it will explode after 3 secons from unpinning, be "
                                          "careful!"),
                  .inventory_image = "gunvale_hand_grenade.png",
                  .wield_scale = {1.1, 1.1, 1.05},
                  .stack_max = 1,
                  .range = 0};
  // Copied before any handler is set: the pinned grenade can only be unpinned, and the loose one
  // only be thrown.
  ItemDef loose = grenade;
  grenade.on_secondary_use = in_hand([&server](ItemStack& stack, Player& player) { pull_pin(server, stack, player); });
  server.content.register_craft_item("gunvale:hand_grenade", std::move(grenade));

  loose.description = "***HURRY UP AND THROW IT!!!***";
  loose.inventory_image = "gunvale_hand_grenade_nopin.png";
  loose.groups = "not_in_creative_inventory=1";
  loose.on_use = in_hand([&server](ItemStack& stack, Player& player) { throw_grenade(server, stack, player); });
  server.content.register_craft_item(kNoPin, std::move(loose));
  register_look(server, "gunvale:pin", {2.5, 2.5, 1}, "gunvale_pin.png");
  server.content.register_entity("gunvale:grenade_pin", Pin());
  server.content.register_entity("gunvale:grenade", Grenade());

  server.on_step([&server](double) {
    for (Player* const player : server.get_connected_players()) {
      // Only the wielded stack is looked at. A loose grenade in another slot goes off once it is
      // wielded after its time, since since_pulled() then stays at kFuse.
      const ItemStack& held = player->inventory()->get_stack("main", player->wield_index());
      if (held.name() != kNoPin || since_pulled(server, held) < kFuse - kRounding) continue;
      // The hand is emptied before the blast, or the same grenade would go off again in the next
      // step.
      player->set_wielded_item({});
      explode(server, player->pos(), 3);
    }
  });
}

// ---- Rockets that fly by themselves

struct Rocket final : Entity {
  // Nothing here gives the rocket a velocity; whoever spawns it has to. It has no look of its own
  // either: what is seen of it are the particles from burn().
  Rocket(double radius, double armed_after, double smoke_rises)
      : radius(radius), armed_after(armed_after), smoke_rises(smoke_rises) {
    properties.textures = {"gunvale_invisible.png"};
    properties.visual_size = {0, 0, 0};
    properties.collisionbox = {0, 0, 0, 0, 0, 0};
  }
  void on_step(double dtime, const MoveResult&) override {
    timer += dtime;
    if (timer >= 0.002) burn();
    // It goes off after 7.5 seconds at the latest. A solid node counts from the second step on,
    // when `last` is set, even if the rocket is not armed yet; armed_after holds back only the
    // test for others nearby.
    if (timer >= 7.5 || (last && is_solid(server->world, object.pos())) || (timer >= armed_after && meets_somebody())) {
      object.remove();
      return explode(*server, object.pos(), radius);
    }
    last = object.pos();
  }

  double radius, armed_after, smoke_rises;
  double timer = 0;
  std::optional<Vec3> last;

 private:
  bool meets_somebody() const {
    const auto near = server->objects.objects_near(object.pos(), 1.5);
    return std::any_of(near.begin(), near.end(), [&](const ObjectRef& other) {
      // The rocket itself is among the objects near it, so its own kind has to be left out, and
      // two of a kind pass each other. A "gunvale:rocket" does go off near a "gunvale:he_grenade",
      // though. Players and dropped items don't set it off.
      return !other.is_player() && other.entity_name() != def->name && other.entity_name() != DROPPED_ITEM;
    });
  }
  void burn() {
    const Vec3 pos = object.pos(), up{0, smoke_rises, 0};
    server->particle({.texture = "gunvale_rocket_fly.png",
                      .pos = {pos, pos},
                      .min_life = 0.04,
                      .max_life = 0.04,
                      .min_size = 7,
                      .max_size = 7,
                      .glow = 15});
    // The smoke outlives the flame tenfold and so forms the trail. Within its 0.4 seconds it rises
    // by 0.48 with a smoke_rises of 6, and by 1.28 with 16.
    server->particle({.texture = "tnt_smoke.png",
                      .pos = {pos, pos},
                      .acceleration = {up, up},
                      .min_life = 0.4,
                      .max_life = 0.4,
                      .min_size = 4,
                      .max_size = 4,
                      .glow = 5});
  }
};

}  // namespace

void register_explosives(Server& server) {
  register_kind(server, "gunvale:he_explosion", 2);
  register_kind(server, "gunvale:rocket_explosion", 3);
  register_kind(server, "gunvale:explosion", 3);
  register_barrel(server);
  server.content.register_entity("gunvale:rocket", Rocket(3, 0.375, 6));
  server.content.register_entity("gunvale:he_grenade", Rocket(2, 0.4, 16));
  register_guns(server, launchers());
  register_grenade(server);
  register_kind(server, "gunvale:grenade_explosion", 3);
}

}  // namespace gunvale
