/*
 * Joins the creative package to the server: it decides who counts as creative and changes what
 * placing, digging and the bare hand do for them. The rest asks the is_creative hook, which is
 * wrapped first, so a privilege and a world-wide setting work alike. Granting or revoking the
 * privilege also rebuilds the inventory form of a player who is online.
 */
#include "creative/parts.h"

namespace creative {
namespace {

using namespace engine;

/// The page shown may be one that the player no longer sees, or sees now.
void refresh_pages(Server& server, const std::string& name) {
  // Only the name is kept for the later step, and the player is looked up again then, as they may
  // have left meanwhile.
  server.after(0, [&server, name] {
    Player* const player = server.get_player_by_name(name);
    auto* const pages = server.packages.find<inventory_pages::InventoryPages>();
    if (!player || !pages) return;
    // A creative page may no longer be open to the player, so they go to their homepage; another
    // page is only rebuilt.
    if (pages->get_page(*player).starts_with("creative:"))
      pages->set_page(*player, pages->get_homepage_name(*player));
    else
      pages->set_player_inventory_form(*player);
  });
}

/// In a world that is creative as a whole, everything breaks in about 0.16 s.
void quicken_hand(Server& server) {
  server.content.override_item("", [](ItemDef& hand) {
    const DigGroup quick{.times = {{1, 42}, {2, 42}, {3, 42}}, .maxlevel = 256};
    hand.range = 10;
    hand.tool_capabilities =
        ToolCapabilities{.full_punch_interval = 0.5,
                         .max_drop_level = 3,
                         .dig_groups = {{"crumbly", quick},
                                        {"cracky", quick},
                                        {"snappy", quick},
                                        {"choppy", quick},
                                        {"oddly_breakable_by_hand", quick},
                                        {"dig_immediate", {.times = {{2, 42}, {3, 0}}, .maxlevel = 256}}},
                         .damage_groups = {{"fleshy", 10}}};
  });
}

}  // namespace

void init(Server& server) {
  auto& creative = server.packages.add<Creative>();
  const auto refresh = [&server](const std::string& name, const std::string&) { refresh_pages(server, name); };
  server.content.register_privilege("creative",
                                    {.description = creative.get_translator("Allow player to use creative inventory"),
                                     .singleplayer_default = false,
                                     .admin_default = false,
                                     .on_grant = refresh,
                                     .on_revoke = refresh});
  // An empty name asks about the world as a whole. No privilege can answer that, so it goes to the
  // former hook.
  server.hooks.is_creative.wrap([&server](const auto& former, const std::string& name) {
    return (!name.empty() && server.has_privilege(name, "creative")) || former(name);
  });
  creative.is_enabled_for = [&server](const std::string& name) { return server.hooks.is_creative(name); };

  add_inventory(server, creative);

  // Held back until all packages have loaded, so that the hand is changed after their own loading
  // code has run.
  if (server.hooks.is_creative("")) server.on_packages_loaded([&server] { quicken_hand(server); });
  // True keeps the placed item in the stack, so a creative player's blocks never run out.
  server.on_node_placed([&server](Pos, const Node&, Actor* placer, const Node&, const ItemStack&, const Pointed&) {
    return placer && placer->is_player() && server.hooks.is_creative(placer->name());
  });
  server.hooks.give_drops.wrap(
      [&server](const auto& former, Pos pos, const std::vector<ItemStack>& drops, Actor* digger) {
        if (!digger || !digger->is_player() || !server.hooks.is_creative(digger->name()))
          return former(pos, drops, digger);
        // A creative digger gets a drop only when none like it is carried, which keeps repeated
        // digging from filling the inventory. The former hook is not called, so nothing else is
        // handed out.
        Inventory* const inventory = digger->inventory();
        for (const ItemStack& drop : drops)
          if (inventory && !inventory->contains("main", drop, true)) inventory->add("main", drop);
      });
}

}  // namespace creative
