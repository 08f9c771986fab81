/*
 * Sets up the whole package for a server: `init` creates the shared `Default` object, gives
 * players their form style when they join, and then calls the parts one by one. The `add_` calls
 * come before most `register_` calls because they fill `Default` with functions; `add_leafdecay`,
 * for one, sets `register_leafdecay`. A setting can turn the start into a short trial that
 * generates some land and shuts down.
 */
#include "default/parts.h"

namespace default_ {
namespace {

void style_forms(Server& server, Player& player) {
  Form prefix;
  prefix.bgcolor("#080808BB", "true").list_colors("#00000069", "#5A5A5A", "#141318", "#30434C", "#FFF");
  // `background9` is sent only to clients with a form version above 1; the others get the plain
  // background.
  if (player.form_version > 1)
    prefix.background9(5, 5, 1, 1, "gui_formbg.png", true, "10");
  else
    prefix.background(5, 5, 1, 1, "gui_formbg.png", true);
  server.set_form_prefix(player, prefix);
  player.hotbar_image = "gui_hotbar.png";
  player.hotbar_selected_image = "gui_hotbar_selected.png";
}

Form hotbar_background(double x, double y) {
  Form form;
  for (int i = 0; i < 8; ++i) form.image(x + i, y, 1, 1, "gui_hb_bg.png");
  return form;
}

Form survival_form(const Default& default_) {
  Form form;
  // The first list shows slots 0 to 7 as the hotbar; the next starts at index 8 and shows 8 to 31.
  // The two rings let a shift-click move items between `main` and `craft`.
  form.size(8, 8.5)
      .list("current_player", "main", 0, 4.25, 8, 1)
      .list("current_player", "main", 0, 5.5, 8, 3, 8)
      .list("current_player", "craft", 1.75, 0.5, 3, 3)
      .list("current_player", "craftpreview", 5.75, 1.5, 1, 1)
      .image(4.75, 1.5, 1, 1, "gui_furnace_arrow_bg.png^[transformR270")
      .listring("current_player", "main")
      .listring("current_player", "craft")
      .add(default_.get_hotbar_bg(0, 4.25));
  return form;
}

/// A start that ends as soon as the map around the origin stands.
void shut_down_when_generated(Server& server) {
  // While the node is still `ignore`, the check is put off with a delay of 0 and asks again, so it
  // waits without blocking the server.
  if (server.world.get_node({9, 9, 9}).name != "ignore") return server.request_shutdown();
  server.after(0, [&server] { shut_down_when_generated(server); });
}

}  // namespace

void init(Server& server) {
  auto& default_ = server.packages.add<Default>();
  server.on_join([&server](Player& player, std::optional<int64_t>) { style_forms(server, player); });
  // Must be set before the next line, since `survival_form` calls it while it builds the form.
  default_.get_hotbar_bg = hotbar_background;
  default_.gui_survival_form = survival_form(default_);

  add_node_sounds(default_);
  register_growth_rules(server, default_);
  add_fence_registrars(server, default_);
  add_leafdecay(server, default_);
  add_action_log(server, default_);
  add_interaction(server, default_);

  add_saplings(server, default_);
  add_tree_shapes(server, default_);
  register_schematics(server);

  register_stone_and_soil(server, default_);
  register_tree_nodes(server, default_);
  register_ores(server, default_);
  register_plants(server, default_);
  register_bushes(server, default_);
  register_sea_and_liquids(server, default_);
  register_bookshelf_and_signs(server, default_);
  register_building_nodes(server, default_);

  register_chests(server, default_);
  register_furnace(server, default_);
  register_torches(server, default_);
  register_tools(server, default_);
  register_item_entity(server);
  register_craft_items(server, default_);
  register_books(server, default_);
  register_crafting(server);
  register_mapgen(server, default_);
  lower_chat_privileges(server, default_);
  register_aliases(server);
  // Has to follow the chests and liquids: it takes over `register_chest` and reads both liquids'
  // viscosity.
  add_legacy(server, default_);

  if (server.settings.get_bool("tarnwick_game_smoke_test", false))
    server.after(0, [&server] {
      // The area holds (9,9,9), the node that the check waits for.
      server.world.generate_area(Pos{0, 0, 0}, Pos{32, 32, 32});
      shut_down_when_generated(server);
    });
}

}  // namespace default_
