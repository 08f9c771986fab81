/*
 * Holds the fixed stats of pistols, machine pistols and revolvers as three compile-time tables and
 * hands each one out as a read-only span. init.cpp passes the getters to add<>, which gives a
 * table to register_guns when its group is switched on. When a gun is reloaded, loading.cpp reads
 * clips, reload and loading.magazine from its Gun. Fields left out of an entry keep the defaults
 * of Gun, and those given must follow the order in which Gun declares them. The text is a literal,
 * so editing a number does not change what the player reads.
 */
#include "gunvale/parts.h"

namespace gunvale {
namespace {

// Shared by the pistols whose reload is a quarter of the reload delay in their text: makarov says
// 1.1 and has 0.275, glock17 says 0.9 and has 0.225. Changing one of the two figures alone breaks
// that ratio. The first string is the look that reload_gun puts on the magazine it drops; were it
// empty, nothing would fall. The third string packs three names into one, parted by spaces, so a
// space inside a name would split it.
constexpr Loading kPistolMagazine{"gunvale:handgun_mag_black", "gunvale_handgun_mag_out",
                                  "gunvale_handgun_mag_in gunvale_reload_a gunvale_reload_b"};
// Used by the two deagles, with a single name in the third string; their reload of 0.6 is the very
// figure in their text, not a quarter of it. The beretta pairs the same two sound names with the
// black magazine and also carries its full 0.5. Both deagles draw on revolver_skill, the skill of
// kRevolvers, though they are registered with the handguns.
constexpr Loading kMagnumMagazine{"gunvale:handgun_mag_white", "gunvale_handgun_mag_out", "gunvale_handgun_mag_in"};

// clang-format off
constexpr Gun kHandguns[] = {
    {.name = "makarov",
     .text = "Makarov pistol\nGun damage: 3\nAccuracy: 90%\ngun knockback: 3\nGun crit chance: 10%\n"
             "Critical efficiency: 2x\nReload delay: 1.1\nClip size: 8\nAmmunition: 9x19mm Parabellum\n"
             "Rate of fire: 0.5\nGun type: Handgun\nBullet velocity: 20",
     .wield_scale = {0.9, 0.9, 1},
     .hit = {.damage = {3, 3}, .crit = 10, .crit_effect = 2, .velocity = 20, .accuracy = 90},
     .clips = {{{"gunvale:9mm", 8}}}, .skill = {"handgun_skill", 40}, .cooldown = 0.5, .reload = 0.275,
     .durability = 450, .after_shot = AfterShot::cycles, .smoke = 5, .sound = "gunvale_glock",
     .loading = kPistolMagazine},
    {.name = "luger",
     .text = "Luger P08\nRanged damage: 4\nAccuracy: 92%\nGun knockback: 3\nCritical chance: 10%\n"
             "Critical efficiency: 2x\nAmmunition: 9x19mm parabellum\nReload delay: 1.0\nClip size: 8\n"
             "Rate of fire: 0.625\nGun type: Handgun\nBullet velocity: 20",
     .wield_scale = {0.9, 0.9, 1},
     .hit = {.damage = {4, 3}, .crit = 10, .crit_effect = 2, .velocity = 20, .accuracy = 92},
     .clips = {{{"gunvale:9mm", 8}}}, .skill = {"handgun_skill", 40}, .cooldown = 0.625, .reload = 0.25,
     .durability = 600, .after_shot = AfterShot::cycles, .smoke = 5, .sound = "gunvale_glock",
     .loading = kPistolMagazine},
    {.name = "beretta",
     .text = "Beretta M9\nGun damage: 4\nAccuracy: 94%\ngun knockback: 4\nGun crit chance: 13%\n"
             "Critical efficiency: 2.1x\nReload delay: 0.5\nClip size: 15\nAmmunition: 9x19mm Parabellum\n"
             "Rate of fire: 0.4\nGun type: Handgun\nBullet velocity: 25",
     .wield_scale = {1.1, 1.1, 1.05},
     .hit = {.damage = {4, 4}, .crit = 15, .crit_effect = 2.1, .velocity = 25, .accuracy = 94},
     .clips = {{{"gunvale:9mm", 15}}}, .skill = {"handgun_skill", 43}, .cooldown = 0.4, .reload = 0.5,
     .durability = 1150, .after_shot = AfterShot::cycles, .smoke = 5, .sound = "gunvale_beretta",
     .loading = {"gunvale:handgun_mag_black", "gunvale_handgun_mag_out", "gunvale_handgun_mag_in"}},
    {.name = "m1991",
     .text = "m1991\nGun damage: 4\nAccuracy: 92%\ngun knockback: 4\nGun crit chance: 13%\nCritical efficiency: 2.1x\n"
             "Reload delay: 1.0\nClip size: 8\nAmmunition: .45acp\nRate of fire: 0.4\nGun type: Handgun\n"
             "Bullet velocity: 25",
     .wield_scale = {1.1, 1.1, 1.05},
     .hit = {.damage = {4, 4}, .crit = 15, .crit_effect = 2.1, .velocity = 25, .accuracy = 92},
     .clips = {{{"gunvale:45acp", 8}}}, .skill = {"handgun_skill", 40}, .cooldown = 0.4, .reload = 0.25,
     .durability = 1000, .after_shot = AfterShot::cycles, .smoke = 5, .sound = "gunvale_beretta",
     .loading = kPistolMagazine},
    {.name = "glock17",
     .text = "Glock 17\nGun damage: 5\nAccuracy: 96%\nGun knockback: 4\nGun Critical chance: 15%\n"
             "Gun Critical efficiency: 2.2x\nReload delay: 0.9\nClip size: 17/17/17\n"
             "Ammunition: 9x19mm Parabellum/10mm Auto/.45acp\nRate of fire: 0.35\nGun type: Handgun\n"
             "Bullet velocity: 30",
     .wield_scale = {1.2, 1.2, 1.2}, .cycling_scale = Vec3{1.1, 1.1, 1.05},
     .hit = {.damage = {5, 4}, .crit = 15, .crit_effect = 2.2, .velocity = 30, .accuracy = 96},
     .clips = {{{"gunvale:9mm", 17}, {"gunvale:10mm", 17}, {"gunvale:45acp", 17}}}, .skill = {"handgun_skill", 45},
     .cooldown = 0.35, .reload = 0.225, .durability = 1400, .after_shot = AfterShot::cycles, .smoke = 5,
     .sound = "gunvale_glock", .loading = kPistolMagazine},
    {.name = "deagle",
     .text = "Desert Eagle\nRanged damage: 11\nAccuracy: 85%\nknockback: 6\nCritical chance: 20%\n"
             "Critical efficiency: 3x\nReload delay: 0.6\nClip size: 9/8/7\nAmmunition: .357 Magnum rounds/.44 magnum "
             "rounds/.50AE catridges\nRate of fire: 0.7\nGun type: Magnum\nBlock penetration: 5%\npenetration: 15%\n"
             "Bullet velocity: 50",
     .wield_scale = {1.25, 1.25, 1.5},
     .hit = {.damage = {11, 6}, .crit = 20, .crit_effect = 2.2, .velocity = 50, .accuracy = 85, .mob_penetration = 15,
             .node_penetration = 5}, .clips = {{{"gunvale:357", 9}, {"gunvale:44", 8}, {"gunvale:50ae", 7}}},
     .skill = {"revolver_skill", 40}, .cooldown = 0.7, .reload = 0.6, .durability = 900,
     .after_shot = AfterShot::cycles, .smoke = 7, .sound = "gunvale_deagle", .loading = kMagnumMagazine},
    {.name = "golden_deagle",
     .text = "Golden Desert Eagle\nRanged damage: 14\nAccuracy: 90%\nknockback: 6\nCritical chance: 23%\n"
             "Critical efficiency: 3x\nReload delay: 0.6\nClip size: 9/8/7\nAmmunition: .357 Magnum rounds/.44 magnum "
             "rounds/.50AE catridges\nRate of fire: 0.75\nGun type: Magnum\nBlock penetration: 5%\npenetration: 15%\n"
             "Bullet velocity: 50",
     .wield_scale = {1.25, 1.25, 1.5},
     .hit = {.damage = {14, 6}, .crit = 23, .crit_effect = 2.2, .velocity = 50, .accuracy = 90, .mob_penetration = 15,
             .node_penetration = 5}, .clips = {{{"gunvale:357", 9}, {"gunvale:44", 8}, {"gunvale:50ae", 7}}},
     .skill = {"revolver_skill", 38}, .cooldown = 0.75, .reload = 0.6, .durability = 1000,
     .after_shot = AfterShot::cycles, .smoke = 7, .sound = "gunvale_deagle", .loading = kMagnumMagazine},
};

// Automatic guns with no knockback: the second number of hit.damage is the knockback, so {2, 0} on
// the uzi means damage 2 and no push. Cooldown is the rate of fire in the text, and lower is
// faster: kriss_sv at 0.05 waits a quarter as long as tec9 at 0.2. As with kPistolMagazine, reload
// is a quarter of the delay in the text, 1.2 giving 0.3 for the uzi. Each clip pairs a round with
// its own size, so the uzi takes 40 of 9mm but 22 of 45acp. The round must match the item name
// exactly, or find_rounds passes over it.
constexpr Gun kMachinePistols[] = {
    {.name = "tmp",
     .text = "Steyr T.M.P.\nGun damage: 1\naccuracy: 64%\nGun knockback: 0\nGun Critical chance: 4%\n"
             "Critical efficiency: 1.85x\nReload delay: 1.0\nClip size: 30\nAmmunition: 9x19mm parabellum\n"
             "Rate of fire: 0.066(full-auto)\nGun type: machine pistol\nBullet velocity: 20",
     .wield_scale = {1.15, 1.15, 1.15},
     .hit = {.damage = {1, 0}, .crit = 4, .crit_effect = 1.85, .velocity = 20, .accuracy = 64},
     .clips = {{{"gunvale:9mm", 30}}}, .skill = {"mp_skill", 85}, .cooldown = 0.066, .reload = 0.25, .durability = 1200,
     .automatic = true, .smoke = 4, .sound = "gunvale_machine_pistol", .loading = kLongMagazine},
    {.name = "tec9",
     .text = "TEC-9\nGun damage: 1\naccuracy: 75%\nGun knockback: 0\nGun Critical chance: 9%\n"
             "Gun Critical efficiency: 1.9x\nReload delay: 1.0\nClip size: 50\nAmmunition: 9x19mm parabellum\n"
             "Rate of fire: 0.2\nGun type: machine pistol\nBullet velocity: 20",
     .wield_scale = {1.25, 1.25, 1.5},
     .hit = {.damage = {1, 0}, .crit = 9, .crit_effect = 1.9, .velocity = 20, .accuracy = 75},
     .clips = {{{"gunvale:9mm", 50}}}, .skill = {"mp_skill", 80}, .cooldown = 0.2, .reload = 0.25, .durability = 1100,
     .automatic = true, .smoke = 4, .sound = "gunvale_machine_pistol", .loading = kLongMagazine, .wears = false},
    {.name = "uzi",
     .text = "UZI\nRanged damage: 2\naccuracy: 72%\nknockback: 0\nReload delay: 1.2\nClip size: 40/22\n"
             "Critical chance: 5%\nCritical efficiency: 1.9x\nAmmunition: 9x19mm parabellum/.45acp\n"
             "Rate of fire: 0.08 (full-auto)\nGun type: machine pistol\nBullet velocity: 25",
     .wield_scale = {1.6, 1.6, 1.1},
     .hit = {.damage = {2, 0}, .crit = 5, .crit_effect = 1.9, .velocity = 25, .accuracy = 72},
     .clips = {{{"gunvale:9mm", 40}, {"gunvale:45acp", 22}}}, .skill = {"mp_skill", 80}, .cooldown = 0.08,
     .reload = 0.3, .durability = 1500, .automatic = true, .smoke = 4, .sound = "gunvale_machine_pistol",
     .loading = kLongMagazine},
    {.name = "kriss_sv",
     .text = "Kriss Super V\nGun damage: 1\naccuracy: 60%\nGun knockback: 0\nGun Critical chance: 6%\n"
             "Critical efficiency: 1.85x\nReload delay: 0.9\nClip size: 33/33/13\n"
             "Ammunition: 9x19mm parabellum/10mm auto/.45 acp\nRate of fire: 0.05\nGun type: machine pistol\n"
             "Bullet velocity: 20",
     .wield_scale = {1.75, 1.75, 1.15},
     .hit = {.damage = {1, 0}, .crit = 6, .crit_effect = 1.95, .velocity = 20, .accuracy = 60},
     .clips = {{{"gunvale:9mm", 33}, {"gunvale:10mm", 33}, {"gunvale:45acp", 13}}}, .skill = {"mp_skill", 90},
     .cooldown = 0.05, .reload = 0.225, .durability = 1750, .automatic = true, .smoke = 4,
     .sound = "gunvale_machine_pistol", .loading = kLongMagazine},
};

// Both entries hold six rounds of one kind, so no other ammunition in the pack can be picked for
// them. They use AfterShot::stays where the handguns use AfterShot::cycles, and leave automatic at
// its default. Where single_load_gun does the loading, each call adds one round and costs one
// reload of 0.4, so filling an empty cylinder takes 6 calls and 6 x 0.4 = 2.4 in all. The
// penetration figures are written as whole percentages: 15 on the python is the 15% of its text.
constexpr Gun kRevolvers[] = {
    {.name = "python",
     .text = "Colt Python \nRanged damage: 10\nAccuracy: 95%\nGun knockback: 6\nCritical chance: 19%\n"
             "Critical efficiency: 2.5x\nAmmunition: .357 Magnum rounds\nReload time: 0.25\nClip Size: 6\n"
             "Gun type: Revolver\nBlock penetration: 5%\npenetration: 15%\nBullet velocity: 55",
     .wield_scale = {1.25, 1.25, 1.1},
     .hit = {.damage = {10, 6}, .crit = 19, .crit_effect = 2.2, .velocity = 55, .accuracy = 95, .mob_penetration = 15,
             .node_penetration = 5}, .clips = {{{"gunvale:357", 6}}}, .skill = {"revolver_skill", 40}, .cooldown = 0.2,
     .reload = 0.4, .durability = 1000, .after_shot = AfterShot::stays, .smoke = 7, .sound = "gunvale_deagle",
     .loading = kRoundByRound},
    {.name = "taurus",
     .text = "Taurus raging bull \nRanged damage: 14\nAccuracy: 97%\nGun knockback: 8\nCritical chance: 22%\n"
             "Critical efficiency: 3.1x\nAmmunition: .44 Magnum rounds\nReload time: 0.25\nClip Size: 6\n"
             "Block penetration: 8%\npenetration: 24%\nGun type: Revolver\nBullet velocity: 64",
     .wield_scale = {1.25, 1.25, 1.1},
     .hit = {.damage = {14, 8}, .crit = 22, .crit_effect = 3.1, .velocity = 55, .accuracy = 97, .mob_penetration = 24,
             .node_penetration = 8}, .clips = {{{"gunvale:44", 6}}}, .skill = {"revolver_skill", 40}, .cooldown = 0.2,
     .reload = 0.4, .durability = 1750, .after_shot = AfterShot::stays, .smoke = 7, .sound = "gunvale_deagle",
     .loading = kRoundByRound},
};
// clang-format on

}  // namespace

// The array turns into a span that carries its own length, seven here, so a new gun needs no count
// changed elsewhere. The table has static storage, which keeps the span valid for as long as the
// program runs.
std::span<const Gun> handguns() { return kHandguns; }
// init.cpp uses this function itself as a template argument, add<machine_pistols>, so its
// signature has to stay exactly as it is for that to compile. Its guns come or go together with
// one setting.
std::span<const Gun> machine_pistols() { return kMachinePistols; }
// Kept apart from handguns() so that revolvers have a setting of their own; switching them off
// leaves the deagles in place, as those belong to the other table.
std::span<const Gun> revolvers() { return kRevolvers; }

}  // namespace gunvale
