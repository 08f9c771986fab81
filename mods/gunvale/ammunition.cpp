// Rounds, and what is left of them: magazines and shells that fall to the ground.
#include "gunvale/bullet.h"
#include "tnt/tnt.h"

namespace gunvale {

using namespace engine;

namespace {

// Shared by the 40mm and rocket rounds, which store its address; it therefore has to stay at
// namespace scope, where it lives as long as the program. A change here alters both trails.
constexpr Trail kSmoke{.pos_randomness = 50,
                       .velocity = {1, 1, 1},
                       .acceleration = {1, 1, 1},
                       .gravity = 10,
                       .lifetime = 1,
                       .minsize = 50,
                       .maxsize = 75,
                       .collisiondetection = true,
                       .texture = "tnt_smoke.png",
                       .glow = 20};

// The radius is a template argument so that each size becomes a plain function of its own that
// takes just the bullet, as the arrives field needs. The 40mm round uses explode<2> and the rocket
// explode<3>, and their descriptions quote the same radius.
template <int radius>
void explode(Bullet& bullet) {
  // The blast is centred on where the bullet is at the moment of the call, so the object must
  // still exist then. It also needs the tnt package to be present on the server.
  bullet.server->packages.get<tnt::Tnt>().boom(bullet.object.pos(), {.radius = radius});
}

// clang-format off
constexpr Round kRounds[] = {
    {.name = "9mm",
     .text = "9x19mm Parabellum\nBullet damage: 1 \nBullet crit efficiency: 0.25 \nBullet crit chance: 1% \n"
             "Bullet velocity: 25 \nBullet knockback: 1 \nAmmunition for some guns",
     .stack_max = 500, .wield_scale = {0.4, 0.4, 1.2},
     .hit = {.damage = {1, 1}, .crit = 1, .crit_effect = 0.25, .velocity = 25}},
    {.name = "45acp",
     .text = ".45ACP catridge\nBullet damage: 2 \nBullet crit efficiency: 0.50 \nBullet crit chance: 2% \n"
             "Bullet velocity: 20 \nBullet knockback: 2 \nAmmunition for some guns",
     .stack_max = 450, .wield_scale = {0.4, 0.4, 1.2},
     .hit = {.damage = {2, 1}, .crit = 1, .crit_effect = 0.5, .velocity = 20}},
    {.name = "10mm",
     .text = "10mm Auto\nBullet damage: 2 \nBullet crit efficiency:0.30 \nBullet velocity: 25 \nBullet knockback: 1 \n"
             "Bullet crit chance: 1% \nAmmunition for some guns",
     .stack_max = 400, .wield_scale = {0.4, 0.4, 1.2},
     .hit = {.damage = {2, 1}, .crit = 1, .crit_effect = 0.3, .velocity = 25}, .shell = "gunvale:shell_whitedrop"},
    {.name = "357",
     .text = ".357 magnum round\nBullet damage: 4 \nBullet crit efficiency: 0.6 \nBullet crit chance: 3% \n"
             "Bullet knockback: 5 \nBullet enemy Penetration: 5%\nBullet velocity: 45 \nAmmunition for some guns",
     .stack_max = 150, .wield_scale = {0.4, 0.4, 1.2},
     .hit = {.damage = {4, 5}, .crit = 3, .crit_effect = 0.6, .velocity = 45, .mob_penetration = 5}},
    {.name = "50ae",
     .text = ".50AE catridge\nBullet damage: 8 \nBullet crit efficiency: 0.9 \nBullet crit chance: 6% \n"
             "Bullet knockback: 10 \nBullet enemy Penetration: 15%\nBullet velocity: 55 \nAmmunition for some guns",
     .stack_max = 100, .wield_scale = {0.6, 0.6, 1.5},
     .hit = {.damage = {8, 10}, .crit = 6, .crit_effect = 0.9, .velocity = 55, .mob_penetration = 15}},
    {.name = "44",
     .text = ".44 magnum round\nBullet damage: 4 \nBullet crit efficiency: 0.7 \nBullet crit chance: 4% \n"
             "Bullet knockback: 6 \nBullet enemy Penetration: 6%\nBullet velocity: 50 \nAmmunition for some guns",
     .stack_max = 150, .wield_scale = {0.4, 0.4, 1.2},
     .hit = {.damage = {4, 6}, .crit = 4, .crit_effect = 0.7, .velocity = 50, .mob_penetration = 6}},
    {.name = "762mm",
     .text = "7.62mm round\nBullet damage: 4 \nBullet crit efficiency: 0.5 \nBullet crit chance: 2% \n"
             "Bullet velocity: 40 \nBullet knockback: 4 \nBullet enemy Penetration: 5%\nAmmunition for some guns",
     .stack_max = 250, .wield_scale = {0.4, 0.4, 1.2},
     .hit = {.damage = {4, 4}, .crit = 2, .crit_effect = 0.5, .velocity = 40, .mob_penetration = 5}},
    {.name = "556mm",
     .text = "5.56mm round\nBullet damage: 3 \nBullet crit efficiency: 0.4 \nBullet crit chance: 2% \n"
             "Bullet velocity: 35 \nBullet knockback: 3 \nAmmunition for some guns",
     .stack_max = 300, .wield_scale = {0.4, 0.4, 1.2},
     .hit = {.damage = {3, 3}, .crit = 2, .crit_effect = 0.4, .velocity = 35}},
    {.name = "shell",
     .text = "12 Gauge shell\nBullet damage: 2 \nBullet crit efficiency: 0.15 \nBullet crit chance: 1% \n"
             "Bullet velocity: 20 \nBullet knockback: 4 \nBullet gravity: 5 \nBullet projectile multiplier: 1.5x\n"
             "Ammunition for some guns",
     .stack_max = 50, .wield_scale = {0.4, 0.4, 1.2},
     .hit = {.damage = {2, 4}, .crit = 1, .crit_effect = 0.15, .velocity = 20, .gravity = 5}, .multiplier = 1.5,
     .missile = {.visual = "sprite", .texture = "gunvale_buckball.png", .size = 0.00175, .glow = 0,
                 .glass_breaking = true, .sparks = true, .ignites = true}, .shell = "gunvale:shell_shotgundrop"},
    {.name = "308winchester",
     .text = ".308 winchester round\nBullet damage: 8 \nBullet crit efficiency: 0.75 \nBullet crit chance: 4% \n"
             "Bullet velocity: 60 \nBullet knockback: 10 \nDamage gain over 1 sec of flight time: 40 \n"
             "Bullet enemy Penetration: 20%\nBullet node Penetration: 10%\nAmmunition for some guns",
     .stack_max = 75, .wield_scale = {0.4, 0.4, 1.2},
     .hit = {.damage = {8, 10}, .crit = 2, .crit_effect = 0.75, .velocity = 60, .dps = 40, .mob_penetration = 20,
             .node_penetration = 10}},
    {.name = "408cheytac",
     .text = ".408 chey tac\nBullet damage: 10 \nBullet crit efficiency: 0.8 \nBullet crit chance: 5% \n"
             "Bullet velocity: 70 \nBullet knockback: 15 \nDamage gain over 1 sec of flight time: 80 \n"
             "Bullet enemy Penetration: 45%\nBullet node Penetration: 20%\nAmmunition for some guns",
     .stack_max = 40, .wield_scale = {0.65, 0.65, 1.5},
     .hit = {.damage = {10, 15}, .crit = 5, .crit_effect = 0.8, .velocity = 70, .dps = 80, .mob_penetration = 45,
             .node_penetration = 20}},
    {.name = "40mm",
     .text = ".40mm grenade\nBullet damage: 10 \nBullet crit efficiency: 1.0 \nBullet crit chance: 1% \n"
             "Bullet velocity: 15 \nBullet knockback: 10 \nBullet gravity: 5 \nexplodes on impact with a radius of 2\n"
             "Ammunition for grenade launchers",
     .stack_max = 25, .wield_scale = {0.8, 0.8, 2.4},
     .hit = {.damage = {10, 15}, .crit = 1, .crit_effect = 1, .velocity = 15, .gravity = 5},
     .missile = {.visual = "sprite", .texture = "gunvale_rocket_fly.png", .size = 0.15, .trail = &kSmoke,
                 .glass_breaking = true, .sparks = true, .ignites = true, .arrives = explode<2>},
     .shell = "gunvale:shell_grenadedrop"},
    {.name = "rocket",
     .text = "rocket\nBullet damage: 15 \nBullet crit efficiency: 1.0 \nBullet crit chance: 1% \n"
             "Bullet velocity: 20 \nBullet knockback: 20 \nBullet gravity: 5 \nexplodes on impact with a radius of 3\n"
             "Ammunition for rocket launchers",
     .stack_max = 15, .wield_scale = {1.2, 1.2, 2.4},
     .hit = {.damage = {15, 20}, .crit = 1, .crit_effect = 1, .velocity = 20},
     .missile = {.visual = "sprite", .texture = "gunvale_rocket_fly.png", .size = 0.15, .trail = &kSmoke,
                 .glass_breaking = true, .sparks = true, .ignites = true, .arrives = explode<3>}},
};
// clang-format on

struct Look {
  // Without the prefix; register_ammunition puts "gunvale:" in front.
  std::string_view name;
  Vec3 wield_scale;
  // A complete file name, unlike for rounds, whose image is built from their name.
  // "handgun_mag_black" shows why: its picture is "gunvale_magazine_handgun.png".
  std::string_view image;
};
// Items that exist to be shown, as dropped magazines and shells. Other tables refer to them by
// full name: the shell field of a round, the magazine of a gun's loading, and the two Litter types
// below. Renaming a row means changing those strings as well, since nothing checks them when
// compiling.
constexpr Look kLooks[] = {
    {"drum_mag", {1, 1, 1.5}, "gunvale_drum_mag.png"},
    {"handgun_mag_black", {0.6, 0.6, 0.8}, "gunvale_magazine_handgun.png"},
    {"handgun_mag_white", {0.6, 0.6, 0.8}, "gunvale_handgun_mag_white.png"},
    {"machinepistol_mag", {0.6, 0.6, 0.8}, "gunvale_machinepistol_mag.png"},
    {"assaultrifle_mag", {0.6, 0.6, 0.8}, "gunvale_assaultrifle_mag.png"},
    {"rifle_mag", {0.6, 0.6, 0.8}, "gunvale_rifle_mag.png"},
    {"shell_shotgundrop", {2.5, 1.5, 1}, "gunvale_shelldrop_shotgun.png"},
    {"shell_whitedrop", {2.5, 1.5, 1}, "gunvale_shelldrop_white.png"},
    {"shell_grenadedrop", {2.5, 1.5, 3}, "gunvale_shelldrop_grenade.png"},
    {"shelldrop", {2.5, 1.5, 1}, "gunvale_shelldrop.png"},
};

/// Falls, and is gone after a moment.
struct Litter : Entity {
  // With the "wielditem" visual, the texture entry is the name of an item and not of an image, so
  // look has to be a registered item such as "gunvale:shelldrop". The collision box has no extent,
  // which is why the subclasses test the node at their position themselves. Without static_save,
  // litter is not stored with the world and does not come back after its area is unloaded.
  explicit Litter(std::string_view look) {
    properties.visual = "wielditem";
    properties.visual_size = {0.3, 0.3, 0.3};
    properties.textures = {std::string(look)};
    properties.collisionbox = {0, 0, 0, 0, 0, 0};
    properties.static_save = false;
  }
  // Sum of the step times since the entity appeared; it runs in the air as well as on the ground.
  double timer = 0;
  std::optional<Vec3> last;  // where it was a step ago
};

struct Magazine final : Litter {
  // The look must be one of the rows in kLooks.
  Magazine() : Litter("gunvale:handgun_mag_black") {}
  // Lets the magazine fall until its position lies in a solid node, holds it there, and removes it
  // once its time is up, whether it has landed or not.
  void on_step(double dtime, const MoveResult&) override {
    timer += dtime;
    // On the first step last is still empty, so the ground test starts with the second step, and a
    // magazine that appears inside a solid node is not stopped at once.
    if (last && is_solid(server->world, object.pos())) {
      object.set_velocity({});
      // Stopping the velocity alone would not do, because the remaining acceleration would set the
      // magazine moving again in the next step.
      object.set_acceleration({});
    }
    // Removal comes with the first step that takes the sum past 2; a sum of exactly 2 waits for
    // one more.
    if (timer > 2) object.remove();
    last = object.pos();
  }
};

/// Rattles at the surface until it vanishes.
struct EmptyShell final : Litter {
  // Registered below in kLooks as "shelldrop"; the name here needs the prefix.
  EmptyShell() : Litter("gunvale:shelldrop") {}
  void on_step(double dtime, const MoveResult&) override {
    timer += dtime;
    if (last && is_solid(server->world, object.pos())) {
      const Vec3 v = object.velocity();
      // Turns the shell back and takes speed away, more sideways than up and down: {1, -4, 0}
      // becomes {-0.3, 3, 0}. The test looks at the position and not at a fresh contact, so the
      // velocity is turned again in each step that still finds the shell inside a solid node. That
      // is what makes it rattle.
      object.set_velocity({v.x * -0.3, v.y * -0.75, v.z * -0.3});
      // Played where the shell was one step earlier. The condition above guarantees that last
      // holds a value here.
      play(*server, "gunvale_shellhit", *last, 0.8);
    }
    if (timer > 1.69) {
      // If the very first step is already longer than 1.69, last is still empty, so the current
      // position stands in. The sound comes before the removal because it may need that position.
      play(*server, "gunvale_bulletdrop", last.value_or(object.pos()), 0.8);
      object.remove();
    }
    last = object.pos();
  }
};

}  // namespace

void register_ammunition(Server& server) {
  // Bound by reference on purpose: the address taken below must be that of the table row, which
  // lasts as long as the program. A copy would be gone after each pass and leave the item with a
  // dangling pointer.
  for (const Round& round : kRounds) {
    const std::string name(round.name);
    // The name decides both item and picture: "9mm" becomes "gunvale:9mm" and "gunvale_9mm.png".
    // The text is typed by hand in the table and not derived from the hit values, so a changed
    // figure has to be changed in both places.
    ItemDef def{.description = describe(round.text),
                .inventory_image = "gunvale_" + name + ".png",
                .wield_scale = round.wield_scale,
                .stack_max = round.stack_max};
    // Marks the item as ammunition. tell_about_weapons finds the round through this extension.
    def.extensions.get<Ammunition>().round = &round;
    server.content.register_craft_item("gunvale:" + name, std::move(def));
  }
  // Lets the spelling with swapped digits lead to the same round.
  server.content.register_alias("gunvale:726mm", "gunvale:762mm");
  for (const Look& look : kLooks)
    register_look(server, "gunvale:" + std::string(look.name), look.wield_scale, look.image);
  server.content.register_entity("gunvale:mag", Magazine());
  // The about tables report this entity name as "shell_entity", so the two strings must stay
  // equal.
  server.content.register_entity("gunvale:empty_shell", EmptyShell());
}

}  // namespace gunvale
