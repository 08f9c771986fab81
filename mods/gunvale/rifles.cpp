/*
 * Holds the scoped rifles as constant rows and hands them out as one span. Each row waits for its
 * spent case to be ejected after a shot and is loaded with the same clip, so the rows differ in
 * their hits, rounds, times and zoom. The texts are written by hand beside the numbers: whoever
 * changes a number has to change its line too. Slots of `clips` that a row leaves out stay
 * default, with an empty round and size 0.
 */
#include "gunvale/parts.h"

namespace gunvale {
namespace {

// One sound for unloading and three for loading make four stages, and `reload` is the time of one:
// 4 x 0.5 gives the 2.0 seconds in the text of the awp, 4 x 0.625 the 2.5 of the m200. Another
// sound here would lengthen all these reloads.
constexpr Loading kRifleClip{"gunvale:rifle_mag", "gunvale_rifle_clip_out",
                             "gunvale_rifle_clip_in gunvale_rifle_reload_a gunvale_rifle_reload_b"};

// clang-format off
constexpr Gun kRifles[] = {
    {.name = "awp",
     .text = "A.W.P. \nRanged damage:18 + 35/sec of bullet lifetime\nAccuracy: 100%\nknockback: 15\n"
             "Critical chance: 30%\nCritical efficiency: x3\nAmmunition: 7.62mm round/308.Winchester rounds\n"
             "Rate of fire: 1.0\nReload time: 2.0\nZoom: 12x\n@\nClip size: 10/10\nEnemy penetration:30%\n"
             "Block penetration:10%\nGun type: Rifle\nBullet velocity: 75",
     .wield_scale = {1.9, 1.9, 1.1},
     .hit = {.damage = {18, 15}, .crit = 30, .crit_effect = 3, .velocity = 75, .accuracy = 100, .dps = 35,
             .mob_penetration = 30, .node_penetration = 10},
     .clips = {{{"gunvale:762mm", 10}, {"gunvale:308winchester", 10}}}, .skill = {"rifle_skill", 20}, .cooldown = 1,
     .reload = 0.5, .durability = 700, .after_shot = AfterShot::ejects, .eject_time = 1, .zoom = 7.5, .spent_zoom = 7.5,
     .smoke = 8, .sound = "gunvale_rifle_b", .loading = kRifleClip},
    {.name = "svd",
     .text = "S.V.D. \nRanged damage:17 + 30/sec of bullet lifetime\nAccuracy: 100%\nknockback: 14\n"
             "Critical chance: 30%\nCritical efficiency: x3\nAmmunition: 7.62mm round\nRate of fire: 1.0\n"
             "Reload time: 2.0\nZoom: 10x\n@\nClip size: 10\nEnemy penetration:30%\nBlock penetration:10%\n"
             "Gun type: Rifle\nBullet velocity: 75",
     .wield_scale = {1.9, 1.9, 1.1},
     .hit = {.damage = {17, 14}, .crit = 30, .crit_effect = 3, .velocity = 75, .accuracy = 100, .dps = 30,
             .mob_penetration = 30, .node_penetration = 10}, .clips = {{{"gunvale:762mm", 10}}},
     .skill = {"rifle_skill", 20}, .cooldown = 1, .reload = 0.5, .durability = 700, .after_shot = AfterShot::ejects,
     .eject_time = 1, .zoom = 9, .spent_zoom = 9, .smoke = 8, .sound = "gunvale_rifle_b", .loading = kRifleClip},
    {.name = "m200",
     .text = "m200 intervention \nRanged damage:22 + 75/sec of bullet lifetime\nAccuracy: 100%\nknockback: 20\n"
             "Critical chance: 33%\nCritical efficiency: x3.25\nAmmunition: .408 chey tac\nRate of fire: 1.5\n"
             "Reload time: 2.5\nZoom: 15x\n@\nClip size: 7\nEnemy penetration:45%\nBlock penetration:15%\n"
             "Gun type: Rifle\nBullet velocity: 80",
     .wield_scale = {2.1, 2.1, 1.2},
     .hit = {.damage = {22, 20}, .crit = 33, .crit_effect = 3.25, .velocity = 80, .accuracy = 100, .dps = 75,
             .mob_penetration = 45, .node_penetration = 15}, .clips = {{{"gunvale:408cheytac", 7}}},
     .skill = {"rifle_skill", 12}, .cooldown = 1.5, .reload = 0.625, .durability = 900, .after_shot = AfterShot::ejects,
     .eject_time = 1, .zoom = 6, .spent_zoom = 7.5, .smoke = 8, .sound = "gunvale_rifle_b", .loading = kRifleClip},
};
// clang-format on

}  // namespace

// The span takes its length from the array, so a new row needs no change here. The array lasts as
// long as the program, so pointers to its rows may be kept.
std::span<const Gun> rifles() { return kRifles; }

}  // namespace gunvale
