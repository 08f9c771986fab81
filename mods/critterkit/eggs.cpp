/*
 * Turns mobs into items and items back into mobs. register_egg makes a plain egg and, for kinds
 * that aren't monsters, a "_set" item that carries one caught animal; both share a placing handler
 * that spawns the entity. capture_mob goes the other way: it checks tool, owner, room and chance,
 * and put_into_egg then stores what the mob carries and removes it. Both directions must agree on
 * the suffix and on the metadata field, or a caught animal comes back without its state.
 */
#include <algorithm>
#include <cmath>

#include "critterkit/critterkit.h"
#include "engine/objects/physics.h"

namespace critterkit {

using namespace engine;

namespace {

const Translator t("critterkit");

/// Who places it owns it, whoever it was before.
void give_to(Mob& mob, const std::string& owner) {
  mob.owner = owner;
  mob.tamed = true;
  mob.update_saving();
  mob.update_tag();
}

struct Eggs {
  Server& server;
  std::string kind;
  bool can_spawn_protect = false;

  ItemStack place(ItemStack stack, Actor* placer, const Pointed& pointed) const {
    if (!pointed.is_node() || !placer) return stack;
    // A stack returned by click_node is final: the click was used up by the node, and nothing is
    // spawned.
    if (auto kept = server.click_node(stack, placer, pointed)) return *kept;
    const auto& kit = server.packages.get<Critterkit>();
    const std::string by = placer->name();
    // Protection is asked for the cell the mob will appear in, not for the node that was clicked.
    if (!can_spawn_protect && server.hooks.refuses(pointed.above, by)) return stack;
    if (kit.at_limit()) {
      server.chat_to(by, t("Active Mob Limit Reached!") + "  (" + std::to_string(kit.active) + " / " +
                             number_text(kit.active_limit) + ")");
      return stack;
    }
    // kind is the plain egg's name for both items, so a stack with another name is taken for a
    // caught animal.
    const bool is_set = stack.name() != kind;
    // Puts the bottom of the collision box at the height of the pointed cell: with y1 = -1 and
    // that cell at y = 10, the origin goes to 11 and the feet to 10.
    const Vec3 pos = pointed.above - Vec3{0, find_kind(server.content, kind)->properties.collisionbox.y1, 0};
    const ObjectRef added = server.objects.add_entity(pos, kind, is_set ? stack.meta().get("") : "");
    Mob* const mob = added.entity<Mob>();
    if (!mob) return stack;
    make_room(server.world, added);
    // Sneaking while placing a plain egg leaves the mob wild. A caught animal goes to the placer
    // either way, and a monster to nobody.
    if (mob->type != MobType::monster && (is_set || !placer->keys().sneak)) give_to(*mob, by);
    // A caught animal is used up even in creative mode, as a kept item could bring out the same
    // animal again.
    if (is_set || !kit.is_creative(server, by)) stack.take();
    return stack;
  }
};

/// Into the player's pack, or to their feet.
void put_into_egg(Mob& mob, Player& clicker, std::string_view replacewith) {
  // With a replacement item nothing of the mob's state is kept; only the "_set" item gets its
  // data.
  ItemStack caught(replacewith.empty() ? mob.name() + "_set" : std::string(replacewith), 1);
  if (replacewith.empty()) caught.meta().set("", mob.carried());
  mob.server->give(clicker, std::move(caught));
  mob.mob_sound({.name = "default_place_node_hard"});
  // Comes last, since the steps above still read the mob.
  mob.remove();
}

// The lookup also rules out kinds without a "_set" item, and register_egg makes none for monsters.
bool can_be_caught(const Mob& mob) {
  return mob.object && mob.state != State::die && mob.health > 0 &&
         mob.server->content.find(mob.name() + "_set") != nullptr;
}

}  // namespace

void register_egg(Server& server, const Egg& egg) {
  const Mob* const kind = find_kind(server.content, egg.name);
  if (!kind) return server.print("[Critterkit] Spawn Egg cannot be created for " + std::string(egg.name));
  // The handler below keeps its own copy of this, because the local one ends with the function.
  const Eggs eggs{server, std::string(egg.name), egg.can_spawn_protect};
  std::string image(egg.image);
  if (egg.overlay) image = "critterkit_chicken_egg.png^(" + image + "^[mask:critterkit_chicken_egg_overlay.png)";
  ItemDef def{.description = std::string(egg.description), .inventory_image = image, .groups = "spawn_egg=1"};
  if (egg.no_creative) def.groups.set("not_in_creative_inventory", 1);
  def.on_place = [eggs](ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
    return eggs.place(std::move(stack), placer, pointed);
  };
  if (kind->type != MobType::monster) {
    // Copied while def is still whole: it takes over the placing handler, and def itself is moved
    // away at the end.
    ItemDef set = def;
    set.description = t("@1 (Tamed)", egg.description);
    set.groups = "spawn_egg=2 not_in_creative_inventory=1";
    // Each item holds the data of one animal, so they mustn't stack.
    set.stack_max = 1;
    server.content.register_craft_item(":" + eggs.kind + "_set", std::move(set));
  }
  server.content.register_craft_item(":" + eggs.kind, std::move(def));
}

// A true result doesn't mean that the mob was caught: a full pack and a chance of 0 or less give
// true as well. Refusals, an unset chance and a miss give false.
bool capture_mob(Mob& mob, Player& clicker, const CaptureChances& chances, bool force_take,
                 std::string_view replacewith) {
  Server& server = *mob.server;
  ItemStack tool = clicker.wielded_item();
  // The definition's name is preferred, since the stack may go by an alias such as
  // critterkit:magic_lasso.
  const std::string by = clicker.name(),
                    held = tool.definition(server.content) ? tool.definition(server.content)->name : tool.name();
  const bool hand = tool.empty(), net = held == "critterkit:net", lasso = held == "critterkit:lasso";
  if (!(hand || net || lasso)) return false;
  if (!force_take && !mob.tamed) return server.chat_to(by, t("Not tamed!")), false;
  if (!force_take && mob.owner != by && !server.has_privilege(by, "protection_bypass"))
    return server.chat_to(by, t("@1 is owner!", mob.owner)), false;
  if (replacewith.empty() && !can_be_caught(mob)) return false;
  if (!clicker.inventory()->has_room("main", ItemStack(replacewith.empty() ? mob.name() : std::string(replacewith), 1)))
    return true;
  if (!hand) {
    // The tool wears before the roll, so a miss costs as much as a catch.
    tool.add_wear(server.content, net ? 4000 : 650);
    clicker.set_wielded_item(std::move(tool));
  }
  const std::optional<int> chance = hand ? chances.hand : net ? chances.net : chances.lasso;
  if (!chance) return false;
  if (*chance <= 0) return true;
  // With a chance of 30, rolls from 1 to 30 catch and 31 to 100 miss.
  if (server.random(1, 100) <= *chance) return put_into_egg(mob, clicker, replacewith), true;
  server.chat_to(by, t("Missed!"));
  mob.mob_sound({.name = "critterkit_swing"});
  return false;
}

void force_capture(Mob& mob, Player& clicker) {
  if (can_be_caught(mob)) put_into_egg(mob, clicker, {});
}

}  // namespace critterkit
