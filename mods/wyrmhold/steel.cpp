// Draconic steel. Each ingot and tool of it belongs to the dragon in whose breath it was forged: the tools are at their
// best near it, and shatter when it is no more.
#include <cmath>

#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

const Translator t("wyrmhold");

struct Digs {
  std::string_view group;
  double times[3];  // by rating 1, 2, 3
};
// `kind` goes into item and image names, so changing it renames the item. `more` is for a tool
// that digs a second group; left empty, its blank group makes `register_tool` pass over it. In
// `recipe` each capital M is replaced by the ingot's name, so no other item in it may contain one.
struct ToolRow {
  std::string_view kind, title, group;
  double interval;
  int drop_level;
  double damage;
  std::string_view recipe;  // M is the ingot
  Digs digs, more{};
};
constexpr ToolRow kTools[] = {
    {"pick",
     "Pickaxe",
     "pickaxe",
     4,
     3,
     35,
     "M M M / - wyrmhold:dragon_bone - / - wyrmhold:dragon_bone -",
     {"cracky", {0.3, 0.15, 0.075}},
     {"crumbly", {0.5, 0.25, 0.2}}},
    {"shovel",
     "Shovel",
     "shovel",
     5.5,
     1,
     30,
     "M / wyrmhold:dragon_bone / wyrmhold:dragon_bone",
     {"crumbly", {0.4, 0.2, 0.1}}},
    {"axe",
     "Axe",
     "axe",
     3,
     1,
     55,
     "M M / M wyrmhold:dragon_bone / - wyrmhold:dragon_bone",
     {"choppy", {0.3, 0.15, 0.075}}},
    {"sword", "Sword", "sword", 1.2, 1, 60, "M / M / wyrmhold:dragon_bone", {"snappy", {0.05, 0.025, 0.01}}},
};

constexpr double kFar = 200;  // counts for whoever has no dragon in the world, too
// The two limits overlap: from 25 up to 30 a tool already digs slower, but what it strikes still
// burns or freezes.
constexpr double kNear = 25, kBurning = 30;

// To the nearest tenth, halves upwards: 0.25 becomes 0.3 and 0.075 becomes 0.1.
double tenth(double seconds) { return std::floor(seconds * 10 + 0.5) / 10; }

// `pitches` is the spread in tenths about 1: 5 gives 0.5 to 1.5, and 3 gives 0.7 to 1.3.
void play(Server& server, const Actor& user, const char* sound, int pitches, double distance) {
  server.play_sound(sound,
                    {.pos = user.pos(),
                     .gain = 1,
                     .pitch = 1 + double(server.random(-pitches, pitches)) / 10,
                     .max_hear_distance = distance},
                    true);
}

/// What a tool can do so far from its dragon.
ToolCapabilities at_distance(ToolCapabilities tool, double away) {
  // Near the dragon nothing is added. Up to `kFar` each digging time grows by a hundredth of a
  // second per unit of distance, in tenths: 1 second at 100. Past that it stays at 2. The damage
  // has no such end: at 200 a sword falls from 60 to 57, and it goes on falling down to 0. The
  // tool is taken by value, so the definition isn't touched.
  const double slower = away < kNear ? 0 : away <= kFar ? tenth(away * 0.01) : 2;
  for (auto& [group, digs] : tool.dig_groups)
    for (auto& [rating, seconds] : digs.times) seconds += slower;
  double& damage = tool.damage_groups["fleshy"];
  damage = std::max(0.0, damage - away * 0.015);
  return tool;
}

/// Whether it digs noticeably faster or slower than before. Else its metadata isn't written anew with each node.
bool differs(const ToolCapabilities& now, const ToolCapabilities& before) {
  for (const auto& [group, digs] : now.dig_groups)
    for (const auto& [rating, seconds] : digs.times) {
      const auto known = before.dig_groups.find(group);
      const bool has = known != before.dig_groups.end() && known->second.times.contains(rating);
      // The margin lets a single tenth pass as no change, and the tiny addend keeps rounding
      // errors from tipping it: 0.8 against a known 0.7 is the same, 0.9 is not. A time that
      // wasn't known counts as 1 second. Damage isn't compared, so a change of damage alone isn't
      // written.
      if (std::abs(seconds - tenth(has ? known->second.times.at(rating) : 1)) > 0.1 + 1e-9) return true;
    }
  return false;
}

/// After each use. None: the tool stays as it is.
std::optional<ItemStack> feel_bond(Server& server, ItemStack tool, Actor& user, ObjectRef struck = {}) {
  // The definition and its capabilities are used unchecked, so this may only be given registered
  // tools, such as those of `register_tool`.
  const ItemDef& def = *tool.definition(server.content);
  const std::string& id = tool.meta().get("dragon_id");
  const Record* const dragon = id.empty() ? nullptr : wyrmhold(server).record(id);
  // An id whose record is gone means that the dragon is no more, and the empty stack returned
  // takes the tool away. A tool without an id doesn't shatter; it works as if its dragon were far
  // off.
  if (!id.empty() && !dragon) {
    play(server, user, "wyrmhold_draconic_steel_shatter", 5, 48);
    return ItemStack();
  }
  // `record` has just refreshed `last_pos` if the dragon is awake; otherwise this is the place
  // where it was last known. One stored in an item has no place in the world and counts as far.
  const double away = dragon && !dragon->stored_in_item ? distance(user.pos(), dragon->last_pos) : kFar;
  // Starts from the definition, not from what the stack carries. Starting from the stack would add
  // the slowing on top of the last one at each use.
  const ToolCapabilities now = at_distance(*def.tool_capabilities, away);
  const bool changed = differs(now, *tool.tool_capabilities(server.content));
  if (struck) {
    // The blow is struck with the values for this very distance, whether or not they are then
    // written to the tool.
    struck.punch({.puncher = user.ref(), .tool_capabilities = now});
    // The element is read from the item's name, so "fire" must stay in the names of the fire tools
    // and out of those of ice.
    if (away < kBurning) (def.name.find("fire") != def.name.npos ? burn_object : freeze_object)(server, struck);
  }
  if (changed) tool.set_tool_capabilities(now);
  return changed || struck ? std::optional(std::move(tool)) : std::nullopt;  // what it strikes doesn't wear it
}

// An item with `on_use` no longer digs or punches by itself, so both are done here. A stroke at
// the air goes through `feel_bond` too, and can shatter the sword.
std::optional<ItemStack> swing(Server& server, ItemStack sword, Actor& user, const Pointed& pointed) {
  play(server, user, "wyrmhold_draconic_steel_swing", 3, 12);
  if (pointed.is_node() && server.world.in_group(pointed.under, "snappy")) server.dig_node(pointed.under);
  return feel_bond(server, std::move(sword), user, pointed.is_object() ? pointed.ref : ObjectRef());
}

void register_tool(Server& server, const ToolRow& row, Element element) {
  const std::string kind(row.kind), of(word(element));
  ItemDef def{.description = t((element == Element::fire ? "Fire" : "Ice") + std::string("-Forged Draconic Steel ") +
                               std::string(row.title)),
              .inventory_image = "wyrmhold_" + of + "_draconic_steel_" + kind + ".png",
              .wield_scale = {2, 2, 1},
              .range = 6};
  def.groups.set(row.group, 1);
  def.sound.breaks = Sound{"default_tool_breaks"};
  ToolCapabilities& can = def.tool_capabilities.emplace();
  can.full_punch_interval = row.interval;
  can.max_drop_level = row.drop_level;
  can.damage_groups["fleshy"] = row.damage;
  for (const Digs& digs : {row.digs, row.more})
    if (!digs.group.empty())
      can.dig_groups[std::string(digs.group)] = {.times = {{1, digs.times[0]}, {2, digs.times[1]}, {3, digs.times[2]}},
                                                 .maxlevel = 3};
  // The sword has to strike through `feel_bond`, hence `on_use`. The others dig in the usual way
  // and only check their bond afterwards.
  if (row.kind == "sword")
    def.on_use = [&server](ItemStack sword, Actor* user, const Pointed& pointed) {
      return user ? swing(server, std::move(sword), *user, pointed) : std::nullopt;
    };
  else
    def.after_use = [&server](ItemStack tool, Actor* user, const Node&) {
      return user ? feel_bond(server, std::move(tool), *user) : std::nullopt;
    };
  // Gives names such as "wyrmhold:pick_fire_draconic_steel". `bind_result` knows the steel by the
  // "draconic_steel" in it.
  const std::string name = "wyrmhold:" + kind + "_" + of + "_draconic_steel";
  server.content.register_tool(name, std::move(def));
  server.hooks.register_craft(
      shaped(name, replace_all(std::string(row.recipe), "M", "wyrmhold:draconic_steel_ingot_" + of)));
}

/// What is made of one dragon's steel is that dragon's; steel of two doesn't go together, and comes back.
std::optional<ItemStack> bind_result(Server& server, ItemStack& result, const Player& player,
                                     const std::vector<ItemStack>& grid) {
  // None leaves the craft as it is, which is right for all that isn't draconic steel; the empty
  // stack further down takes the result away.
  if (result.name().find("draconic_steel") == std::string::npos) return {};
  std::string id;
  bool mixed = false;
  for (const ItemStack& used : grid)
    if (const std::string& other = used.meta().get("dragon_id"); !other.empty() && other != id)
      mixed |= !std::exchange(id, other).empty();
  if (mixed) {
    for (const ItemStack& used : grid) server.objects.add_item(player.pos() + Vec3{0, 1.6, 0}, used.peek());
    return ItemStack();
  }
  sign(server, result, id);
  return result;
}

}  // namespace

// Writes the dragon's id and a description naming it. The name is copied now, so a dragon renamed
// later keeps its old name on this piece. With an empty or unknown id, or a dragon without a name,
// it reads "Unnamed Dragon". A stack without a definition goes by its item name.
void sign(Server& server, ItemStack& steel, std::string_view dragon_id) {
  const Record* const forger = dragon_id.empty() ? nullptr : wyrmhold(server).record(dragon_id);
  const ItemDef* const def = steel.definition(server.content);
  steel.meta().set("dragon_id", dragon_id);
  steel.meta().set("description", (def ? def->description : steel.name()) + "\n(Forged by " +
                                      (forger && !forger->name.empty() ? forger->name : "Unnamed Dragon") + ")");
}

void register_steel(Server& server) {
  // Stacks hold one item, as metadata belongs to the whole stack: so each ingot carries the id of
  // its own dragon.
  const auto item = [&](const std::string& name, std::string_view description, const char* groups = "") {
    server.content.register_craft_item("wyrmhold:" + name, {.description = t(description),
                                                            .inventory_image = "wyrmhold_" + name + ".png",
                                                            .groups = groups,
                                                            .stack_max = 1});
  };
  item("draconic_steel_ingot_fire", "Fire-Forged Draconic Steel Ingot");
  item("draconic_steel_ingot_ice", "Ice-Forged Draconic Steel Ingot");
  item("dragonstone_crucible", "Dragonstone Crucible");
  item("dragonstone_crucible_full", "Dragonstone Crucible (Full)", "not_in_creative_inventory=1");
  server.hooks.register_craft(shaped("wyrmhold:dragonstone_crucible",
                                     replace_all("F - F / F - F / - F -", "F", "wyrmhold:dragonstone_block_fire")));
  // Four tools for each of two elements, eight in all.
  for (const Element element : {Element::ice, Element::fire})
    for (const ToolRow& row : kTools) register_tool(server, row, element);
  // The ingots' ids are in the grid's metadata and not in the recipe, so the result can only be
  // signed when it is crafted.
  server.on_item_crafted([&server](ItemStack& result, Player& player, const std::vector<ItemStack>& grid, Inventory&) {
    return bind_result(server, result, player, grid);
  });
}

}  // namespace wyrmhold
