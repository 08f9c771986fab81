/*
 * Holds the fixed stats of the grenade and rocket launchers in one compile-time table, handed out
 * as a read-only span. The damage and knockback in hit are those of direct contact, as the texts
 * say, so a blast is not covered by them. Reload is the full figure from the text here, 0.75 for
 * the milkor, unlike the quartered values of many guns in handguns.cpp. The m79 can do with a
 * cooldown of 0 because its clip holds one round, which leaves the reload of 0.9 to pace it.
 */
#include "gunvale/parts.h"

namespace gunvale {
namespace {

// clang-format off
constexpr Gun kLaunchers[] = {
    {.name = "m79",
     .text = "m79\nDirect contact damage: 10\nAccuracy: 92%\ndirect contact knockback: 25\nGun crit chance: 8%\n"
             "Critical efficiency: 3x\nReload delay: 0.9\nClip size: 1\nGun gravity: 5\nAmmunition: 40mm grenades\n"
             "Gun type: grenade launcher\nBullet velocity: 20",
     .wield_scale = {2, 2, 2.5},
     .hit = {.damage = {10, 25}, .crit = 8, .crit_effect = 3, .velocity = 20, .accuracy = 92, .gravity = 5},
     .clips = {{{"gunvale:40mm", 1}}}, .skill = {"", 1}, .cooldown = 0, .reload = 0.9, .durability = 100,
     .after_shot = AfterShot::stays, .smoke = 15, .sound = "gunvale_rocket",
     .loading = {"gunvale:shell_grenadedrop", "gunvale_handgun_mag_out", "gunvale_reload_a"}},
    {.name = "milkor",
     .text = "Milkor MGL\nDirect contact damage: 15\nAccuracy: 96%\nDirect contact knockback: 25\n"
             "Critical chance: 9%\nCritical efficiency: 3.0x\nAmmunition: 40mm grenades\nReload time: 0.75\n"
             "Rate of fire: 0.35\nGun gravity: 1\nClip Size: 6\nGun type: grenade launcher\nBullet velocity: 30",
     .wield_scale = {1.75, 1.75, 2},
     .hit = {.damage = {15, 25}, .crit = 9, .crit_effect = 3, .velocity = 30, .accuracy = 96, .gravity = 1},
     .clips = {{{"gunvale:40mm", 6}}}, .skill = {"", 1}, .cooldown = 0.35, .reload = 0.75, .durability = 225,
     .after_shot = AfterShot::stays, .smoke = 15, .sound = "gunvale_rocket",
     .loading = {"gunvale:shell_grenadedrop", "gunvale_shell_insert"}},
    {.name = "rpg",
     .text = "rpg7\nDirect contact damage: 20\nAccuracy: 100%\ndirect contact knockback: 35\nGun crit chance: 10%\n"
             "Critical efficiency: 3x\nReload delay: 1.0\nClip size: 1\nGun gravity: 5\nAmmunition: rockets\n"
             "Gun type: rocket launcher\nBullet velocity: 25",
     .wield_scale = {2.5, 2.5, 3.75},
     .hit = {.damage = {20, 35}, .crit = 10, .crit_effect = 3, .velocity = 25, .accuracy = 100},
     .clips = {{{"gunvale:rocket", 1}}}, .skill = {"", 1}, .cooldown = 1, .reload = 1, .durability = 150,
     .after_shot = AfterShot::empties, .smoke = 15, .sound = "gunvale_rocket", .loading = kRoundByRound},
};
// clang-format on

}  // namespace

// The span points into static storage and copies nothing, so callers may keep it. The m79 and the
// milkor both feed on gunvale:40mm, so one stack in the pack serves either.
std::span<const Gun> launchers() { return kLaunchers; }

}  // namespace gunvale
