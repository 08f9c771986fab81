/*
 * Works out how long a node takes to dig, what it drops and how the tool wears, and carries out
 * the digging. The time comes from the held tool, else from the bare hand, else from what the node
 * allows anybody; wear follows the same reckoning, so a tool that doesn't serve a node isn't worn
 * by it. dig_node calls the node's own on_dig handler, while default_dig holds the usual steps. It
 * asks for permission first, gathers drops and metadata while the node still stands, and calls the
 * later handlers once it is gone.
 */
#include <algorithm>
#include <limits>

#include "engine/server/item_calls.h"

namespace engine {
namespace {

struct DigWay {
  double seconds = 0;
  // Zero means that the tool doesn't wear.
  int uses = 0;  // see `dig_uses`
};

/// What breaks this fast for everybody breaks no slower with a tool, and wears none.
std::optional<double> time_for_anybody(const ItemDef& node) {
  switch (int(node.groups["dig_immediate"])) {
    case 3:
      return 0;
    case 2:
      return 0.5;
    default:
      return {};
  }
}

/// The fastest way in which these capabilities serve a node.
std::optional<DigWay> dig_way(const std::optional<ToolCapabilities>& capabilities, const ItemDef& node) {
  if (!capabilities) return {};
  const double level = node.groups["level"];
  std::optional<DigWay> best;
  for (const auto& [name, group] : capabilities->dig_groups) {
    const auto rating = node.groups.find(name);
    if (!rating || group.maxlevel < level) continue;
    const auto time = group.times.find(int(*rating));
    if (time == group.times.end()) continue;
    // Each level above the node's beyond the first makes it faster: a group of maxlevel 3 digs a
    // node of level 1 in half the time, one of maxlevel 2 in the full time.
    const double seconds = time->second / std::max(1.0, group.maxlevel - level);
    if (!best || seconds < best->seconds) best = DigWay{seconds, dig_uses(group, level)};
  }
  // No way at all is returned, so dig_time falls through to the time for anybody and wear_tool
  // stops.
  if (const auto anybody = time_for_anybody(node); anybody && best && *anybody < best->seconds) return {};
  return best;
}

void wear_tool(Server& server, Actor& digger, const ItemDef& def, const Node& node) {
  ItemStack tool = digger.wielded_item();
  const ItemDef* const item = tool.empty() ? nullptr : tool.definition(server.content);
  if (!item) return;
  // A handler of the tool's own takes the place of the ordinary wear, even for creative players.
  if (item->after_use) {
    auto left = server.content.run(item->package, "after_use", [&] { return item->after_use(tool, &digger, node); });
    if (left) digger.set_wielded_item(std::move(*left));
    return;
  }
  if (server.hooks.is_creative(digger.name())) return;
  const auto way = dig_way(tool.tool_capabilities(server.content), def);
  if (!way || way->uses == 0) return;
  tool.add_wear_by_uses(server.content, way->uses);
  if (tool.empty()) play_at(server, item->sound.breaks, digger.pos());
  digger.set_wielded_item(std::move(tool));
}

}  // namespace

int dig_uses(const DigGroup& group, double level) {
  // With 10 uses and maxlevel 2, a node of level 0 gives 10 * 3 * 3 = 90. The limit is applied
  // before the conversion, as a double too large for an int has no defined result.
  const double levels = group.maxlevel - level + 1, uses = group.uses * levels * levels;
  return int(std::min(uses, double(std::numeric_limits<int>::max())));
}

std::optional<double> Server::dig_time(const Node& node, const ItemStack& tool) const {
  const ItemDef* const def = content.find(node.name);
  if (!def || !def->is_node() || !def->diggable) return {};
  if (!tool.empty())
    if (const auto way = dig_way(tool.tool_capabilities(content), *def)) return way->seconds;
  if (const ItemDef* const hand = content.find(""))
    if (const auto way = dig_way(hand->tool_capabilities, *def)) return way->seconds;
  return time_for_anybody(*def);
}

std::vector<ItemStack> Server::node_drops(const Node& node, std::string_view tool) {
  const ItemDef* const def = content.find(node.name);
  std::vector<ItemStack> drops;
  const auto add = [&](std::string_view item) {
    ItemStack stack(item);
    if (stack.empty() || !stack.definition(content)) return;
    stack.set_name(content.resolve(stack.name()));
    drops.push_back(std::move(stack));
  };
  if (!def || !def->is_node()) return drops;
  if (const auto* const list = std::get_if<DropList>(&def->drop)) {
    int successes = 0;
    for (const DropEntry& entry : list->items) {
      if (!entry.tools.empty() && !content.matches(tool, entry.tools)) continue;
      if (!random.chance(entry.rarity)) continue;
      for (const std::string& item : entry.items) add(item);
      // Counts entries that succeed, not their items. The count is at least 1 here, so a max_items
      // of 0 sets no limit.
      if (++successes == list->max_items) break;
    }
  } else {
    const auto* const item = std::get_if<std::string>(&def->drop);
    add(item ? *item : def->name);
  }
  return drops;
}

void Server::node_dug(Pos pos, const Node& oldnode, Actor* digger) {
  run_all(*this, "on_node_dug", on_node_dug, pos, oldnode, digger);
}

bool Server::dig_node(Pos pos, Actor* digger) {
  const auto node = world.get_loaded_node(pos);
  const ItemDef* const def = node ? content.find(node->name) : nullptr;
  if (!def) return false;
  return content.run(def->package, "on_dig", [&] { return def->on_dig(pos, *node, digger); });
}

bool Server::default_dig(Pos pos, const Node& given, Actor* digger) {
  // A copy, since the reference given may lead to something that the handlers or the removal
  // change.
  const Node node = given;
  const ItemDef* const def = content.find(node.name);
  if (!def || !def->is_node() || !def->diggable || !world.is_loaded(pos)) return false;
  if (def->can_dig && !content.run(def->package, "can_dig", [&] { return def->can_dig(pos, digger); })) return false;
  if (hooks.refuses(pos, name_of(digger))) return false;

  // Before the tool is worn: if it breaks on this node, the drops still go by it.
  std::vector<ItemStack> drops = node_drops(node, digger ? digger->wielded_item().name() : "");
  if (digger) wear_tool(*this, *digger, *def, node);

  // Copied before remove_node, because after_dig_node still needs it. preserve_metadata may change
  // the drops, so it runs before they are given.
  const NodeTable contents = std::as_const(world).find_meta(pos) ? world.meta(pos).copy() : NodeTable();
  if (def->preserve_metadata)
    content.run(def->package, "preserve_metadata", [&] { def->preserve_metadata(pos, node, contents, drops); });
  world.remove_node(pos);
  play_at(*this, def->sounds.dug, pos);

  hooks.give_drops(pos, drops, digger);
  if (def->after_dig_node)
    content.run(def->package, "after_dig_node", [&] { def->after_dig_node(pos, node, contents, digger); });
  node_dug(pos, node, digger);
  fall_around(pos);
  return true;
}

}  // namespace engine
