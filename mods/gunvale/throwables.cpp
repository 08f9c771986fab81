/*
 * Holds the shurikens and the javelin as constant rows and registers them as items that a player
 * throws from the hand. A click goes through `in_hand` to `throw_item`, and each item points to
 * its row through the `Thrown` extension. When the missile stops, the `arrives` function of its
 * row decides what is left to pick up: a shuriken survives by chance, a javelin comes back with
 * more wear until it is used up.
 */
#include "gunvale/bullet.h"

namespace gunvale {

using namespace engine;

namespace {

/// A new javelin comes back from so many throws.
constexpr int kThrows = 40;

// Draws from 1 to 100 with both ends included, so a survival of 35 succeeds for 1 to 35, exactly
// 35 percent; 0 would never succeed and 100 always. The item that is dropped is named by the
// missile's texture, so in each shuriken's row the texture has to be the name of the item itself.
void lie_there(Bullet& bullet) {
  if (bullet.server->random(1, 100) <= bullet.missile.survival)
    bullet.server->objects.add_item(bullet.object.pos(), ItemStack(bullet.missile.texture));
}

// Unlike `lie_there` this leaves nothing to chance and ignores `survival`. It names the item
// outright, because the texture of a flying javelin is a mere look that nobody should be able to
// pick up.
void lie_there_worn(Bullet& bullet) {
  // Whole-number division makes this 1638 for each throw, on top of the wear the javelin had. A
  // new one has 65520 after 40 throws and still comes back; the 41st would bring it to 67158, so
  // nothing is dropped.
  const int wear = bullet.wear + 65535 / kThrows;
  // 65535 is the end of the wear scale. The check comes before the stack is made, so a wear beyond
  // the scale never gets into an item.
  if (wear < 65535) bullet.server->objects.add_item(bullet.object.pos(), ItemStack("gunvale:javelin", 1, wear));
}

// The throwable is part of the row, not a pointer, so its address is good for as long as the table
// is.
struct Shuriken {
  std::string_view name, text;
  int stack_max;
  Throwable throwable;
};
// Fields that a row leaves out keep their defaults, so a shuriken flies as a `wielditem` without a
// trail. `glow` is set to 0 because its default is 20. A size of 0.15 is half an edge and gives a
// box 0.3 wide. The stronger kinds teach more rarely: one throw in 50 for diamond, one in 30 for
// stone.
constexpr Shuriken kShurikens[] = {
    {"gunvale:wooden_shuriken",
     "Wooden shuriken\nRanged damage: 2\nAccuracy: 80%\nknockback: 5\nCritical chance: 6%\n"
     "Critical efficiency: 2x\nShuriken survival rate: 10%\nProjectile gravity: 10\n"
     "Throwing cooldown: 0.35\nProjectile velocity: 25",
     100,
     {.hit = {.damage = {2, 5}, .crit = 6, .crit_effect = 2, .velocity = 25, .accuracy = 80, .gravity = 10},
      .missile = {.texture = "gunvale:wooden_shuriken", .size = 0.15, .glow = 0, .arrives = lie_there, .survival = 10},
      .skill = {"throw_skill", 35},
      .cooldown = 0.35}},
    {"gunvale:stone_shuriken",
     "Stone shuriken\nRanged damage: 4\nAccuracy: 75%\nknockback: 8\nCritical chance: 7%\n"
     "Critical efficiency: 2.1x\nShuriken survival rate: 15%\nProjectile gravity: 15\n"
     "Throwing cooldown: 0.35\nProjectile velocity: 20",
     125,
     {.hit = {.damage = {4, 8}, .crit = 7, .crit_effect = 2.1, .velocity = 20, .accuracy = 75, .gravity = 15},
      .missile = {.texture = "gunvale:stone_shuriken",
                  .size = 0.15,
                  .glow = 0,
                  .glass_breaking = true,
                  .arrives = lie_there,
                  .survival = 15},
      .skill = {"throw_skill", 30},
      .cooldown = 0.5}},
    {"gunvale:steel_shuriken",
     "Steel shuriken\nRanged damage: 6\nAccuracy: 85%\nknockback: 3\nCritical chance: 8%\n"
     "Critical efficiency: 2.2x\nShuriken survival rate: 35%\nProjectile gravity: 8\n"
     "Throwing cooldown: 0.25\nProjectile velocity: 30",
     150,
     {.hit = {.damage = {6, 3}, .crit = 8, .crit_effect = 2.2, .velocity = 30, .accuracy = 85, .gravity = 8},
      .missile = {.texture = "gunvale:steel_shuriken",
                  .size = 0.15,
                  .glow = 0,
                  .sparks = true,
                  .arrives = lie_there,
                  .survival = 35},
      .skill = {"throw_skill", 40},
      .cooldown = 0.25}},
    {"gunvale:bronze_shuriken",
     "Bronze shuriken\nRanged damage: 6\nAccuracy: 85%\nknockback: 3\nCritical chance: 8%\n"
     "Critical efficiency: 2.2x\nShuriken survival rate: 30%\nProjectile gravity: 8\n"
     "Throwing cooldown: 0.25\nProjectile velocity: 30",
     150,
     {.hit = {.damage = {6, 3}, .crit = 8, .crit_effect = 2.2, .velocity = 30, .accuracy = 85, .gravity = 8},
      .missile = {.texture = "gunvale:bronze_shuriken",
                  .size = 0.15,
                  .glow = 0,
                  .sparks = true,
                  .arrives = lie_there,
                  .survival = 30},
      .skill = {"throw_skill", 40},
      .cooldown = 0.25}},
    {"gunvale:golden_shuriken",
     "Golden shuriken\nRanged damage: 8\nAccuracy: 75%\nknockback: 10\nCritical chance: 12%\n"
     "Critical efficiency: 2.5x\nShuriken survival rate: 25%\nProjectile gravity: 15\n"
     "Throwing cooldown: 0.4\nProjectile velocity: 25",
     175,
     {.hit = {.damage = {8, 10}, .crit = 12, .crit_effect = 2.5, .velocity = 25, .accuracy = 75, .gravity = 15},
      .missile = {.texture = "gunvale:golden_shuriken",
                  .size = 0.15,
                  .glow = 0,
                  .glass_breaking = true,
                  .sparks = true,
                  .arrives = lie_there,
                  .survival = 25},
      .skill = {"throw_skill", 35},
      .cooldown = 0.4}},
    {"gunvale:mese_shuriken",
     "MESE shuriken\nRanged damage: 7\nAccuracy: 90%\nknockback: 2\nCritical chance: 9%\n"
     "Critical efficiency: 2.3x\nShuriken survival rate: 50%\nProjectile gravity: 5\n"
     "Throwing cooldown: 0.2\nEnemy penetration: 25%\nProjectile velocity: 35",
     175,
     {.hit = {.damage = {7, 2},
              .crit = 9,
              .crit_effect = 2.3,
              .velocity = 35,
              .accuracy = 90,
              .gravity = 5,
              .mob_penetration = 25},
      .missile = {.texture = "gunvale:mese_shuriken",
                  .size = 0.15,
                  .glow = 0,
                  .glass_breaking = true,
                  .sparks = true,
                  .arrives = lie_there,
                  .survival = 50},
      .skill = {"throw_skill", 45},
      .cooldown = 0.2}},
    {"gunvale:diamond_shuriken",
     "Diamond shuriken\nRanged damage: 8\nAccuracy: 95%\nknockback: 2\nCritical chance: 10%\n"
     "Critical efficiency: 2.4x\nShuriken survival rate: 60%\nProjectile gravity: 5\n"
     "Throwing cooldown: 0.15\nEnemy penetration: 33%\nProjectile velocity: 40",
     200,
     {.hit = {.damage = {8, 2},
              .crit = 10,
              .crit_effect = 2.4,
              .velocity = 40,
              .accuracy = 95,
              .gravity = 5,
              .mob_penetration = 33},
      .missile = {.texture = "gunvale:diamond_shuriken",
                  .size = 0.15,
                  .glow = 0,
                  .glass_breaking = true,
                  .sparks = true,
                  .arrives = lie_there,
                  .survival = 60},
      .skill = {"throw_skill", 50},
      .cooldown = 0.15}},
};

// Flies with the look registered in `register_javelin` and ends in `lie_there_worn`. `survival` is
// left at 0, since wear decides here. One throw in 20 teaches something, more often than with any
// shuriken.
constexpr Throwable kJavelin{.hit = {.damage = {9, 10},
                                     .crit = 11,
                                     .crit_effect = 2.5,
                                     .velocity = 40,
                                     .accuracy = 92,
                                     .gravity = 6,
                                     .mob_penetration = 50},
                             .missile = {.texture = "gunvale:thrown_javelin",
                                         .size = 0.15,
                                         .glow = 0,
                                         .glass_breaking = true,
                                         .sparks = true,
                                         .arrives = lie_there_worn},
                             .skill = {"throw_skill", 20}};

}  // namespace

// The rows are walked by reference, since each item keeps the address of its throwable; a copy
// would leave that pointer dangling.
void register_shurikens(Server& server) {
  for (const Shuriken& shuriken : kShurikens) {
    // The full name is what the item is registered under; for the image the part up to the colon
    // is cut off, so `gunvale:steel_shuriken` gets `gunvale_steel_shuriken.png`.
    const std::string name(shuriken.name);
    ItemDef def{.description = describe(shuriken.text),
                .inventory_image = "gunvale_" + name.substr(name.find(':') + 1) + ".png",
                .wield_scale = {0.6, 0.6, 0.5},
                .stack_max = shuriken.stack_max,
                .range = 0};
    // `in_hand` ignores users who aren't players and gives back the stack as `throw_item` has left
    // it.
    def.on_use = in_hand([&server](ItemStack& stack, Player& player) { throw_item(server, stack, player); });
    // Has to be set before the definition is moved away in the next step.
    def.extensions.get<Thrown>().throwable = &shuriken.throwable;
    // A craft item, so that shurikens stack, up to the `stack_max` of their row; the javelin is a
    // tool instead because it has to carry wear.
    server.content.register_craft_item(name, std::move(def));
  }
}

// Registers two items: the look that flies, and the tool that is held, stabs and is thrown.
void register_javelin(Server& server) {
  // The missile of `kJavelin` names this item as its texture. If the name changes here, it has to
  // change there too.
  register_look(server, "gunvale:thrown_javelin", {2, 2, 1}, "gunvale_thrown_javelin.png");
  ItemDef def{
      .description = describe("Javelin\nMelee damage: 8\nMelee range: 4.5\nFull punch interval: 1.25\n"
                              "Ranged damage: 9\nAccuracy: 92%\nknockback: 10\nCritical chance: 11%\n"
                              "Critical efficiency: 2.5x\nProjectile gravity: 6\nProjectile velocity: 35\n"
                              "Enemy penetration: 50%\n#ffc000 Right-click to throw, Left-click to stab\n"
                              "#ffc000 Throwing wears the javelin out 5x faster than stabbing."),
      .inventory_image = "gunvale_javelin.png",
      .wield_scale = {2, 2, 1},
      .range = 4.5,
      .tool_capabilities = ToolCapabilities{.full_punch_interval = 1.25,
                                            .dig_groups = {{"stabby", {{{1, 0.25}, {2, 0.5}, {3, 0.75}}, 66, 2}}},
                                            .damage_groups = {{"fleshy", 8}, {"knockback", 10}}}};
  // Throwing sits on the secondary use, so that the left click stays free for stabbing with the
  // tool capabilities above. Shurikens, which have a range of 0 and no such capabilities, are
  // thrown with the left click.
  def.on_secondary_use = in_hand([&server](ItemStack& stack, Player& player) { throw_item(server, stack, player); });
  def.extensions.get<Thrown>().throwable = &kJavelin;
  // `lie_there_worn` drops an item by this very name, so the two have to agree.
  server.content.register_tool("gunvale:javelin", std::move(def));
}

}  // namespace gunvale
