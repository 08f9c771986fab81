/*
 * Holds the shotguns as constant rows in two tables, one for guns that are pumped by hand and one
 * for full-auto guns, and hands each out as a span. The pumped ones wait for their case to be
 * ejected and are loaded shell by shell; the automatic ones go on firing and change a drum. All of
 * them take the same shell, and what varies is how many projectiles a shot has, how they scatter
 * and how fast it can be repeated.
 */
#include "gunvale/parts.h"

namespace gunvale {
namespace {

// Unloading and three loading sounds make four stages of `reload` seconds each: 4 x 0.4 is the
// delay of 1.6 in the text of the jackhammer, 4 x 0.375 the 1.5 of the aa12. The pumped guns use
// `kRoundByRound` instead, which has no loading sounds and so no stages.
constexpr Loading kDrum{"gunvale:drum_mag", "gunvale_rifle_clip_out",
                        "gunvale_rifle_clip_in gunvale_reload_a gunvale_reload_b"};

// clang-format off
constexpr Gun kShotguns[] = {
    {.name = "remington",
     .text = "Remington 870\nRanged damage: 1\nprojectiles: 4\nGun gravity: 5\nAccuracy: 40%\nknockback: 5\n"
             "Critical chance: 4%\nCritical efficiency: 2.0x\nAmmunition: 12 gauge shells\nPump delay: 0.8\n"
             "Clip size: 4\n@\nGun type: shotgun\nBullet velocity: 18",
     .spent_text = "Bullet velocity: 20", .wield_scale = {1.9, 1.9, 1.1},
     .hit = {.damage = {1, 5}, .crit = 4, .crit_effect = 2, .velocity = 18, .accuracy = 40, .gravity = 5,
             .door_breaking = true}, .projectiles = 4, .clips = {{{"gunvale:shell", 4}}},
     .skill = {"shotgun_skill", 20}, .cooldown = 0.8, .reload = 0.25, .durability = 275,
     .after_shot = AfterShot::ejects, .eject_time = 0.8, .smoke = 14, .sound = "gunvale_shotgun_shot",
     .loading = kRoundByRound},
    {.name = "spas12",
     .text = "spas-12\nRanged damage: 3\nprojectiles: 6\nGun gravity: 3\nAccuracy: 52%\nknockback: 7\n"
             "Critical chance: 7%\nCritical efficiency: 2.1x\nAmmunition: 12 gauge shells\nPump delay: 0.45\n"
             "Clip size: 8\n@\nGun type: shotgun\nBullet velocity: 32",
     .spent_text = "Ranged damage: 2\nBullet velocity: 28", .wield_scale = {1.9, 1.9, 1.1},
     .hit = {.damage = {3, 7}, .crit = 7, .crit_effect = 2.1, .velocity = 32, .accuracy = 52, .gravity = 3,
             .door_breaking = true}, .projectiles = 6, .clips = {{{"gunvale:shell", 8}}},
     .skill = {"shotgun_skill", 20}, .cooldown = 0.45, .reload = 0.25, .durability = 550,
     .after_shot = AfterShot::ejects, .eject_time = 0.6, .smoke = 15, .sound = "gunvale_shotgun_shot",
     .loading = kRoundByRound},
    {.name = "benelli",
     .text = "benelli m3\nRanged damage: 2\nprojectiles: 5\nGun gravity: 4\nAccuracy: 48%\nknockback: 6\n"
             "Critical chance: 6%\nCritical efficiency: 2.0x\nAmmunition: 12 gauge shells\nPump delay: 0.6\n"
             "Clip size: 7\n@\nGun type: shotgun\nBullet velocity: 26",
     .spent_text = "Bullet velocity: 25", .wield_scale = {1.9, 1.9, 1.1},
     .hit = {.damage = {2, 6}, .crit = 6, .crit_effect = 2, .velocity = 25, .accuracy = 48, .gravity = 4,
             .door_breaking = true}, .projectiles = 5, .clips = {{{"gunvale:shell", 7}}},
     .skill = {"shotgun_skill", 20}, .cooldown = 0.6, .reload = 0.25, .durability = 325,
     .after_shot = AfterShot::ejects, .eject_time = 0.6, .smoke = 14, .sound = "gunvale_shotgun_shot",
     .loading = kRoundByRound},
};

// These rows leave `after_shot` at `goes_on` and have no eject time or `spent_text`, since no
// spent case waits in them. As they are automatic, `has_shell` is true and the empty case flies
// out at once; for the pumped guns above it is false, because theirs comes out only with the
// ejection.
constexpr Gun kAutoShotguns[] = {
    {.name = "jackhammer",
     .text = "Jackhammer\nRanged damage: 3\nprojectiles: 8\nGun gravity: 3\naccuracy: 35%\nknockback: 6\n"
             "Reload delay: 1.6\nClip size: 10\nCritical chance: 7%\nCritical efficiency: 2.2x\n"
             "Ammunition: 12 gauge shell\nRate of fire: 0.25 (full-auto)\nGun type: shotgun\nBullet velocity: 30",
     .wield_scale = {2.6, 2.6, 1.8},
     .hit = {.damage = {3, 6}, .crit = 7, .crit_effect = 2.2, .velocity = 30, .accuracy = 35, .gravity = 3,
             .door_breaking = true}, .projectiles = 8, .clips = {{{"gunvale:shell", 10}}},
     .skill = {"shotgun_skill", 35}, .cooldown = 0.25, .reload = 0.4, .durability = 825, .automatic = true, .smoke = 9,
     .sound = "gunvale_shotgun_shot", .loading = kDrum},
    {.name = "aa12",
     .text = "AA-12\nRanged damage: 1\nprojectiles: 5\nGun gravity: 4\naccuracy: 40%\nknockback: 5\n"
             "Reload delay: 1.5\nClip size: 20\nCritical chance: 5%\nCritical efficiency: 2.0x\n"
             "Ammunition: 12 gauge shell\nRate of fire: 0.2 (full-auto)\nGun type: shotgun\nBullet velocity: 25",
     .wield_scale = {1.9, 1.9, 1.4},
     .hit = {.damage = {1, 5}, .crit = 5, .crit_effect = 2, .velocity = 25, .accuracy = 40, .gravity = 4,
             .door_breaking = true}, .projectiles = 5, .clips = {{{"gunvale:shell", 20}}},
     .skill = {"shotgun_skill", 40}, .cooldown = 0.2, .reload = 0.375, .durability = 750, .automatic = true, .smoke = 8,
     .sound = "gunvale_shotgun_shot", .loading = kDrum},
};
// clang-format on

}  // namespace

// The pumped guns. The array is constant and lasts for the whole run, so the span and pointers to
// its rows stay valid after registration.
std::span<const Gun> shotguns() { return kShotguns; }
// Kept apart from `shotguns` so that a caller can treat the two groups differently; a row put into
// the wrong table would end up in the wrong group.
std::span<const Gun> auto_shotguns() { return kAutoShotguns; }

}  // namespace gunvale
