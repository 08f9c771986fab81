/*
 * Keeps the figures of the fully automatic guns in constant tables and hands each table out as a
 * read-only span. Nothing is registered or fired here; that is left to whoever walks the spans. A
 * row joins the values of a shot, the rounds that fit with their clip sizes, the skill, the timing
 * and the look of reloading. Rounds and magazines are given by item name, so those strings must
 * match the names registered in ammunition.cpp. The description repeats many figures by hand and
 * has to be changed along with them.
 */
#include "gunvale/parts.h"

namespace gunvale {
namespace {

// Used by the ak47 and the scar. The last field packs three names into one string with spaces
// between them, in the order in which they are to follow one another: clip in, then reload a, then
// reload b. Keep single names free of spaces.
constexpr Loading kCurvedClip{"gunvale:assaultrifle_mag", "gunvale_rifle_clip_out",
                              "gunvale_rifle_clip_in gunvale_rifle_reload_a gunvale_rifle_reload_b"};
// Used by the m16 and the g36. It drops the same magazine item as the curved clip and ends in the
// same two reload names; just the names for taking the clip out and putting it in differ.
constexpr Loading kStraightClip{"gunvale:assaultrifle_mag", "gunvale_handgun_mag_out",
                                "gunvale_handgun_mag_in gunvale_rifle_reload_a gunvale_rifle_reload_b"};
// Used by the m60 and the minigun. The last field holds one name where the clip sets hold three.
// Both guns also state their whole reload delay in the reload field, 1 and 2, while guns with a
// clip state a quarter of it.
constexpr Loading kBelt{"", "gunvale_rifle_clip_out", "gunvale_rifle_clip_in"};

// clang-format off
constexpr Gun kSmgs[] = {
    {.name = "mp5",
     .text = "MP5\nGun damage: 3\naccuracy: 74%\nGun knockback: 1\nGun Critical chance: 7%\n"
             "Critical efficiency: 2.0x\nReload delay: 1.0\nClip size: 40/40\n"
             "Ammunition: 9x19mm parabellum/10mm auto\nRate of fire: 0.075(full-auto)\nGun type: sub-machinegun\n"
             "Bullet velocity: 25",
     .wield_scale = {1.75, 1.75, 1.2},
     .hit = {.damage = {3, 1}, .crit = 7, .crit_effect = 2, .velocity = 25, .accuracy = 74},
     .clips = {{{"gunvale:9mm", 40}, {"gunvale:10mm", 40}}}, .skill = {"smg_skill", 75}, .cooldown = 0.075,
     .reload = 0.25, .durability = 1600, .automatic = true, .smoke = 4, .sound = "gunvale_machine_pistol",
     .loading = kLongMagazine},
    {.name = "ump",
     .text = "UMP-9\nRanged damage: 5\naccuracy: 79%\nknockback: 1\nReload delay: 1.25\nClip size: 25/25\n"
             "Critical chance: 9%\nCritical efficiency: 2.0x\nAmmunition: 9x19mm parabellum/.45acp\n"
             "Rate of fire: 0.115 (full-auto)\nGun type: smg\nBullet velocity: 32",
     .wield_scale = {1.9, 1.9, 1.25},
     .hit = {.damage = {5, 1}, .crit = 9, .crit_effect = 2, .velocity = 32, .accuracy = 79},
     .clips = {{{"gunvale:9mm", 25}, {"gunvale:45acp", 25}}}, .skill = {"smg_skill", 60}, .cooldown = 0.115,
     .reload = 0.3125, .durability = 1500, .automatic = true, .smoke = 4, .sound = "gunvale_smg",
     .loading = kLongMagazine},
    {.name = "mp40",
     .text = "MP-40\nRanged damage: 2\naccuracy: 75%\nGun knockback: 1\nCritical chance: 8%\nCritical efficiency: 2x\n"
             "Ammunition: 9x19mm parabellum\nClip size: 32\nReload delay: 1.3\nRate of fire: 0.14\n"
             "Gun type: sub-machinegun\nBullet velocity: 25",
     .wield_scale = {1.75, 1.75, 1.5},
     .hit = {.damage = {2, 1}, .crit = 8, .crit_effect = 2, .velocity = 25, .accuracy = 75},
     .clips = {{{"gunvale:9mm", 32}}}, .skill = {"smg_skill", 75}, .cooldown = 0.14, .reload = 0.325,
     .durability = 1500, .automatic = true, .smoke = 4, .sound = "gunvale_machine_pistol", .loading = kLongMagazine},
    {.name = "thompson",
     .text = "Thompson SMG\nRanged damage: 4\naccuracy: 75%\nknockback: 1\nReload delay: 1.4\nClip size: 30/30\n"
             "Critical chance: 8%\nCritical efficiency: 2.0x\nAmmunition: 10mm auto/.45acp\n"
             "Rate of fire: 0.1 (full-auto)\nGun type: smg\nBullet velocity: 30",
     .wield_scale = {1.9, 1.9, 1.25},
     .hit = {.damage = {4, 1}, .crit = 8, .crit_effect = 2, .velocity = 30, .accuracy = 75},
     .clips = {{{"gunvale:10mm", 30}, {"gunvale:45acp", 30}}}, .skill = {"smg_skill", 65}, .cooldown = 0.1,
     .reload = 0.35, .durability = 1250, .automatic = true, .smoke = 4, .sound = "gunvale_smg",
     .loading = kLongMagazine},
};

// The damage pair is damage, then knockback: {7, 5} for the ak47. In the descriptions
// mob_penetration is called enemy penetration and node_penetration block penetration; the m16
// names no block penetration and leaves that field at its default. The cooldown is what the text
// calls rate of fire, so a smaller number means a faster gun. The reload field is a quarter of the
// delay in the text: 1.4 becomes 0.35 for the ak47. Clip size depends on the round, so the scar
// takes 20 of 762mm but 30 of 556mm.
constexpr Gun kAssaultRifles[] = {
    {.name = "m16",
     .text = "m16\nGun damage: 6\naccuracy: 75%\nGun knockback: 4\nGun Critical chance: 11%\n"
             "Critical efficiency: 2.75x\nReload delay: 1.0\nClip size: 20\nAmmunition: 5.56mm rounds\n"
             "Rate of fire: 0.067(full-auto)\nGun type: assault rifle\nEnemy penetration: 10%\nBullet velocity: 35",
     .wield_scale = {1.75, 1.75, 1.3},
     .hit = {.damage = {6, 4}, .crit = 11, .crit_effect = 2.75, .velocity = 35, .accuracy = 75, .mob_penetration = 10},
     .clips = {{{"gunvale:556mm", 20}}}, .skill = {"arifle_skill", 55}, .cooldown = 0.067, .reload = 0.25,
     .durability = 1350, .automatic = true, .smoke = 5, .sound = "gunvale_smg", .loading = kStraightClip},
    {.name = "g36",
     .text = "g36\nGun damage: 7\naccuracy: 80%\nGun knockback: 5\nGun Critical chance: 12%\n"
             "Critical efficiency: 2.9x\nReload delay: 1.2\nClip size: 30\nAmmunition: 5.56mm rounds\n"
             "Rate of fire: 0.08(full-auto)\nGun type: assault rifle\nBlock penetration: 6%\nEnemy penetration: 17%\n"
             "Bullet velocity: 40",
     .wield_scale = {1.75, 1.75, 1.3},
     .hit = {.damage = {7, 5}, .crit = 12, .crit_effect = 2.9, .velocity = 40, .accuracy = 80, .mob_penetration = 17,
             .node_penetration = 6}, .clips = {{{"gunvale:556mm", 30}}}, .skill = {"arifle_skill", 55},
     .cooldown = 0.08, .reload = 0.3, .durability = 1500, .automatic = true, .smoke = 5, .sound = "gunvale_smg",
     .loading = kStraightClip},
    {.name = "ak47",
     .text = "AK-47\nGun damage: 7\naccuracy: 77%\nGun knockback: 5\nGun Critical chance: 12%\n"
             "Critical efficiency: 2.9x\nReload delay: 1.4\nClip size: 30\nAmmunition: 7.62mm rounds\n"
             "Rate of fire: 0.10(full-auto)\nGun type: assault rifle\nBlock penetration: 5%\nEnemy penetration: 15%\n"
             "Bullet velocity: 40",
     .wield_scale = {1.75, 1.75, 1.3},
     .hit = {.damage = {7, 5}, .crit = 12, .crit_effect = 2.9, .velocity = 40, .accuracy = 77, .mob_penetration = 15,
             .node_penetration = 5}, .clips = {{{"gunvale:762mm", 30}}}, .skill = {"arifle_skill", 50}, .cooldown = 0.1,
     .reload = 0.35, .durability = 1200, .automatic = true, .smoke = 5, .sound = "gunvale_ak", .loading = kCurvedClip},
    {.name = "scar",
     .text = "FN SCAR 16\nRanged damage: 9\nAccuracy: 85%\nGun knockback: 6\nCritical chance: 11%\n"
             "Critical efficiency: 2.75x\nAmmunition: 7.62mm rounds/5.56mm rounds\nReload delay: 1.2\n"
             "Clip size: 20/30\nRate of fire: 0.15\nBlock penetration: 7%\npenetration: 20%\nGun type: Assault rifle\n"
             "Bullet velocity: 45",
     .wield_scale = {1.7, 1.7, 1.25},
     .hit = {.damage = {9, 6}, .crit = 11, .crit_effect = 2.75, .velocity = 45, .accuracy = 85, .mob_penetration = 20,
             .node_penetration = 7}, .clips = {{{"gunvale:762mm", 20}, {"gunvale:556mm", 30}}},
     .skill = {"arifle_skill", 50}, .cooldown = 0.15, .reload = 0.3, .durability = 1600, .automatic = true, .smoke = 5,
     .sound = "gunvale_ak", .loading = kCurvedClip},
};

// Both guns take 762mm rounds and use "heavy_skill", but they reload differently. The m60 uses the
// belt and gives its delay of 1 in full. The rpk has a clip, so its delay of 2.0 is entered as
// 0.5. Its loading is written out in the row because it shares the three names of the curved clip
// but drops a drum magazine; a change to kCurvedClip does not reach it.
constexpr Gun kMachineGuns[] = {
    {.name = "m60",
     .text = "m60\nGun damage: 9\naccuracy: 65%\nGun knockback: 7\nGun Critical chance: 13%\n"
             "Critical efficiency: 3.0x\nReload delay: 1.0\nClip size: 100\nAmmunition: 7.62mm rounds\n"
             "Rate of fire: 0.09(full-auto)\nGun type: heavy machinegun\nBlock penetration: 12%\n"
             "Enemy penetration: 27%\nBullet velocity: 64",
     .wield_scale = {2, 2, 1.4},
     .hit = {.damage = {9, 7}, .crit = 13, .crit_effect = 3, .velocity = 64, .accuracy = 65, .mob_penetration = 27,
             .node_penetration = 12}, .clips = {{{"gunvale:762mm", 100}}}, .skill = {"heavy_skill", 60},
     .cooldown = 0.09, .reload = 1, .durability = 2750, .automatic = true, .smoke = 5, .sound = "gunvale_machinegun",
     .loading = kBelt},
    {.name = "rpk",
     .text = "rpk\nGun damage: 7\naccuracy: 60%\nGun knockback: 6\nGun Critical chance: 12%\n"
             "Critical efficiency: 3.0x\nReload delay: 2.0\nClip size: 75\nAmmunition: 7.62mm rounds\n"
             "Rate of fire: 0.10(full-auto)\nGun type: heavy machinegun\nBlock penetration: 10%\n"
             "Enemy penetration: 25%\nBullet velocity: 55",
     .wield_scale = {1.75, 1.75, 1.3},
     .hit = {.damage = {7, 6}, .crit = 12, .crit_effect = 3, .velocity = 55, .accuracy = 70, .mob_penetration = 25,
             .node_penetration = 10}, .clips = {{{"gunvale:762mm", 75}}}, .skill = {"heavy_skill", 55}, .cooldown = 0.1,
     .reload = 0.5, .durability = 2250, .automatic = true, .smoke = 5, .sound = "gunvale_ak",
     .loading = {"gunvale:drum_mag", "gunvale_rifle_clip_out",
                 "gunvale_rifle_clip_in gunvale_rifle_reload_a gunvale_rifle_reload_b"}},
};

// An array of one row, so that it can be handed out as a span like the other tables and callers
// need no special case. As with the m60, the belt goes with an undivided reload value: a delay of
// 2.0 is entered as 2.
constexpr Gun kMinigun[] = {
    {.name = "minigun",
     .text = "minigun\nGun damage: 10\naccuracy: 50%\nGun knockback: 8\nGun Critical chance: 14%\n"
             "Critical efficiency: 3.0x\nReload delay: 2.0\nClip size: 100\nAmmunition: 7.62mm rounds\n"
             "Rate of fire: 0.04(full-auto)\nGun type: heavy machinegun\nBlock penetration: 15%\n"
             "Enemy penetration: 33%\nBullet velocity: 70",
     .wield_scale = {3, 3, 3},
     .hit = {.damage = {10, 8}, .crit = 14, .crit_effect = 3, .velocity = 70, .accuracy = 50, .mob_penetration = 33,
             .node_penetration = 15}, .clips = {{{"gunvale:762mm", 200}}}, .skill = {"heavy_skill", 100},
     .cooldown = 0.04, .reload = 2, .durability = 4000, .automatic = true, .smoke = 5, .sound = "gunvale_machinegun",
     .loading = kBelt},
};
// clang-format on

}  // namespace

// The span copies nothing and points into a table that lasts as long as the program, so callers
// may keep it, or the address of a row, such as the gun pointer in a Firearm. The rows come in
// table order: mp5, ump, mp40, thompson.
std::span<const Gun> smgs() { return kSmgs; }
// The tables have internal linkage, so these functions are the way to them from other source
// files. A row added to a table shows up here by itself, as the span takes its length from the
// array.
std::span<const Gun> assault_rifles() { return kAssaultRifles; }
std::span<const Gun> machine_guns() { return kMachineGuns; }
// A span of length 1; callers should loop over it as over the others and not rely on that length.
std::span<const Gun> minigun() { return kMinigun; }

}  // namespace gunvale
