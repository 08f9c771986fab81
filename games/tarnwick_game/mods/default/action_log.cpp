/*
 * Fills the slots through which other code logs what players do, lists a node's contents as drops,
 * and registers recipes that copy an item's metadata. The inventory loggers wrap an item
 * definition's callbacks and report through the log_player_action slot, so replacing that slot
 * changes their output too.
 */
#include "default/parts.h"

namespace default_ {
namespace {

void log_player_action(Server& server, bool log_others, Actor* actor, const std::vector<LogPart>& parts) {
  std::string line = name_of(actor);
  // Holds a value only for an actor. If it is text, that text marks the line; otherwise the mark
  // is "(*)".
  const engine::Value fake = actor ? actor->is_fake_player() : engine::Value();
  if (!actor || !actor->is_player() || fake) {
    if (!log_others) return;
    line += "(" + fake.text_or("*") + ")";
  }
  for (const LogPart& part : parts) {
    // Parts are joined by spaces, except before punctuation: "digs", "stone" and ", twice" become
    // " digs stone, twice" after the name.
    if (!part.text.starts_with(';') && !part.text.starts_with(',') && !part.text.starts_with('.')) line += ' ';
    line += part.text;
  }
  server.log.action(line);
}

// Logs first and then calls the former callback, so the line is written whatever that callback
// does. A callback assigned to the definition afterwards would replace the wrapper and its
// logging.
void log_inventory_actions(Default& default_, ItemDef& def, const std::string& name) {
  def.on_move.wrap([&default_, name](const auto& former, Pos pos, const std::string& from_list, int from_index,
                                     const std::string& to_list, int to_index, int count, Actor* player) {
    default_.log_player_action(player, {"moves stuff in", name, "at", pos});
    former(pos, from_list, from_index, to_list, to_index, count, player);
  });
  def.on_put.wrap([&default_, name](const auto& former, Pos pos, const std::string& list, int index,
                                    const ItemStack& stack, Actor* player) {
    default_.log_player_action(player, {"moves", stack.name(), stack.count(), "to", name, "at", pos});
    former(pos, list, index, stack, player);
  });
  def.on_take.wrap([&default_, name](const auto& former, Pos pos, const std::string& list, int index,
                                     const ItemStack& stack, Actor* player) {
    default_.log_player_action(player, {"takes", stack.name(), stack.count(), "from", name, "at", pos});
    former(pos, list, index, stack, player);
  });
}

void copy_craft_metadata(Server& server, const std::string& ingredient, const std::string& result) {
  server.hooks.register_craft(engine::shapeless(result, ingredient + " " + result));
  server.on_item_crafted([result](ItemStack& item, Player&, const std::vector<ItemStack>& grid,
                                  engine::Inventory& craft) -> std::optional<ItemStack> {
    if (item.name() != result) return {};
    // Searches from the last slot back. Slots count from 1 but the grid from 0, hence slot - 1,
    // and the unsigned counter stops before it could wrap.
    for (size_t slot = grid.size(); slot > 0; --slot) {
      const ItemStack& original = grid[slot - 1];
      if (original.name() != result) continue;
      item.meta() = original.meta();
      // The recipe consumes the original as an ingredient, so it is put back into its slot; the
      // player ends up with the original and the copy.
      craft.set_stack("craft", int(slot), original);
      break;
    }
    return {};
  });
}

}  // namespace

void add_action_log(Server& server, Default& default_) {
  // Read once at start, so a later change of the setting has no effect on the logger.
  const bool log_others = server.settings.get_bool("log_non_player_actions", false);
  default_.log_player_action = [&server, log_others](Actor* actor, const std::vector<LogPart>& parts) {
    log_player_action(server, log_others, actor, parts);
  };
  default_.set_inventory_action_loggers = [&default_](ItemDef& def, const std::string& name) {
    log_inventory_actions(default_, def, name);
  };
  // Appends to the caller's vector and leaves the node's inventory as it is; empty slots are
  // skipped.
  default_.get_inventory_drops = [&server](Pos pos, const std::string& list, std::vector<std::string>& drops) {
    for (const ItemStack& stack : server.world.meta(pos).inventory().get_list(list))
      if (!stack.empty()) drops.push_back(stack.to_string());
  };
  default_.register_craft_metadata_copy = [&server](const std::string& ingredient, const std::string& result) {
    copy_craft_metadata(server, ingredient, result);
  };
}

}  // namespace default_
