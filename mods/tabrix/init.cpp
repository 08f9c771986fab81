/*
 * Sets the package up and ties it to the server's events. At start init makes the one Screen that
 * the callbacks share, fills in the calls for other packages and puts off writing the guide to a
 * later turn. A joining player gets a record, a bag and HUD elements; after that most events end
 * in Screen::refresh, which builds the inventory form anew from that record. Sorting is only asked
 * for there and done in the next step, which also moves the HUD along and notices changes in the
 * inventory.
 */
#include "inventory_pages/inventory_pages.h"
#include "tabrix/parts.h"

namespace tabrix {

using namespace engine;

// Does nothing for a player without data. A request to sort adds to one still waiting and never
// cancels it; step carries it out and clears it.
void Screen::refresh(Player& player, bool sorts) {
  PlayerData* const data = this->data(player);
  if (!data) return;
  data->sort_due = data->sort_due || (sorts && data->auto_sorting);
  // Tabs count from 1, and 0 means that none is chosen. A tab whose access function now refuses
  // the player gives way to the first.
  if (data->tab >= 1 && data->tab <= int(tabrix.tabs.size()))
    if (const auto& access = tabrix.tabs[size_t(data->tab) - 1].access; access && !access(player, *data)) data->tab = 1;
  server.set_inventory_form(player, make_form(*this, player, *data));
  // Step compares this revision with the current one, so it must be noted at each refresh or the
  // form would be rebuilt in every step while an item is queried.
  data->inventory_seen = player.inventory()->revision();
}

void Screen::refresh_later(const std::string& name) {
  // The name is kept, not the player, who may have left by the time this runs.
  server.after(0, [this, name] {
    if (Player* const player = server.get_player_by_name(name)) refresh(*player);
  });
}

void Screen::message(const Player& player, std::string_view text) const {
  server.chat_to(player.name(), colorize("#ff0", "[tabrix]") + ' ' + std::string(text));
}

void Screen::sound(const Player& player, const char* name, double gain) const {
  server.play_sound({name, gain}, {.to_player = player.name()}, true);
}

namespace {

constexpr int kOldestForms = 4;  // which clients can show the screen
constexpr std::string_view kBanner = R"( ___       _      _    _          _  _
| _ ) _ _ (_) __ | |__| |_   ___ | || | ___ __ __ __
| _ \| '_|| |/ _|| / /| ' \ / _ \| || |/ _ \\ V  V /
|___/|_|  |_|\__||_\_\|_||_|\___/|_||_|\___/ \_/\_/)";

void show_outdated(Screen& screen, Player& player) {
  screen.server.show_form(player, "tabrix_outdated",
                          Form()
                              .size(6.5, 1.3)
                              .image(0, 0, 1, 1, "tabrix_book.png")
                              .label(1, 0,
                                     screen.t("Your Tarnwick client is outdated.") + '\n' +
                                         screen.t("Get the latest version to play the game."))
                              .button_exit(2.6, 0.8, 1, 1, "", "OK"));
}

void join(Screen& screen, Player& player) {
  // Makes the record on a first visit; a returning player gets the one already there.
  PlayerData& data = screen.tabrix.data[player.name()];
  update_inventory_size(screen, player, data);  // whichever client comes: things keep their places
  if (player.form_version < kOldestForms) return show_outdated(screen, player);
  // Reached only by clients that can show the screen. Calls such as hud_notif look at this before
  // they touch the player's HUD.
  data.here = true;
  data.player_name = player.name();
  data.hp = player.hp();
  // A stored choice may lie beyond the methods there are now: 5 with three methods becomes 3.
  data.sort = std::min(data.sort, int(screen.tabrix.sorting_methods.size()));
  set_up_bag(screen, player, data);
  set_up_hud(screen, player, data);
  sort_by_category(screen, player, data);
  if (screen.progressive) poll(screen, player, data, true);
  screen.refresh(player);
  screen.refresh_later(player.name());  // with what others do to those who join
}

void leave(Screen& screen, const Player& player) {
  if (PlayerData* const data = screen.data(player)) shrink(*data);
  // Both inventories go by names made from the player, so they are removed while the player is
  // still at hand.
  screen.server.remove_detached(bag_place(player));
  screen.server.remove_detached(bag_content_place(player));
}

void step(Screen& screen, double dtime) {
  for (Player* const player : screen.server.get_connected_players()) {
    PlayerData* const data = screen.data(*player);
    if (!data) continue;
    step_hud(screen, *player, *data, dtime);
    // Time adds up only in progressive mode. Whatever exceeds a quarter second is dropped, so
    // polls come at least that far apart.
    if (screen.progressive && (data->poll_timer += dtime) >= 0.25) {
      data->poll_timer = 0;
      poll(screen, *player, *data, false);
    }
    // The flag is cleared before sorting, so a request made meanwhile is kept for the next step.
    // Sorting comes before the check below, which thus sees the sorted inventory at once.
    if (std::exchange(data->sort_due, false)) sort_inventory(screen, *player, *data);
    // What can be crafted follows what is carried.
    if (!data->query_item.empty() && data->inventory_seen != player->inventory()->revision())
      screen.refresh(*player, false);
  }
}

void add_trash(Screen& screen) {
  screen.server
      .create_detached("tabrix_trash", {.on_put =
                                            [&screen](Inventory& inventory, const std::string& list, int slot,
                                                      const ItemStack&, Actor* actor) {
                                              // Emptying the slot is what destroys the stack. It
                                              // comes before the test for a player, so it also
                                              // holds for other actors.
                                              inventory.set_stack(list, slot, {});
                                              Player* const player = as_player(actor);
                                              if (!player) return;
                                              screen.sound(*player, "tabrix_trash", 1);
                                              if (!screen.is_creative(*player)) screen.refresh(*player);
                                            }})
      .set_size("main", 1);
}

void write_guide(Screen& screen) {
  screen.guide.write(screen.server);
  const Tabrix& tabrix = screen.tabrix;
  // The guide is written in any case; only the export needs both a fetch function and an address.
  if (!tabrix.fetch || tabrix.export_url.empty()) return;
  const auto listed = [](const std::vector<Recipe>& recipes) {
    Table list;
    for (const Recipe& recipe : recipes) {
      Table items;
      for (const std::string& item : recipe.items) items.push_back(item);
      Table entry{{"type", recipe.type}, {"width", recipe.width}, {"items", std::move(items)}};
      // Output, burn time and rarity are left out when empty or zero, so a reader must take a
      // missing field as such.
      if (!recipe.output.empty()) entry.set("output", recipe.output);
      if (recipe.burntime > 0) entry.set("burntime", recipe.burntime);
      if (recipe.rarity > 0) entry.set("rarity", recipe.rarity);
      list.push_back(std::move(entry));
    }
    return list;
  };
  Table recipes, usages;
  // Only things on the item list are exported, and those without recipes or usages get no key in
  // that table.
  for (int i = 0; i < screen.guide.listed(); ++i) {
    const std::string name(screen.guide.things()[size_t(i)].name);
    if (auto list = listed(screen.guide.recipes(i)); !list.empty()) recipes.set(name, std::move(list));
    if (auto list = listed(screen.guide.usages(i)); !list.empty()) usages.set(name, std::move(list));
  }
  tabrix.fetch(tabrix.export_url, write_json(Table{{"recipes", std::move(recipes)}, {"usages", std::move(usages)}}),
               [](const std::optional<std::string>&) {});
}

void listen(Screen& screen) {
  Server& server = screen.server;
  server.on_join([&screen](Player& player, std::optional<int64_t>) { join(screen, player); }, true);
  server.on_leave([&screen](Player& player) { leave(screen, player); });
  server.on_save([&screen] { save_records(screen); });
  server.on_step([&screen](double dtime) { step(screen, dtime); });
  server.on_form_submitted([&screen](Player& player, const std::string& form_name, const Fields& fields) {
    return submitted(screen, player, form_name, fields);
  });
  server.on_health_change([&screen](Player& player, int change, const HealthReason&) {
    PlayerData* const data = screen.data(player);
    if (!data) return;
    // The change is added to hp() and kept within bounds: 3 with a change of -5 gives 0, and 18
    // with +5 gives 20 where hp_max is 20.
    data->hp = std::clamp(player.hp() + change, 0, player.properties().hp_max);
    screen.refresh(player);
  });
  server.on_death([&screen](Player& player, const HealthReason&) {
    PlayerData* const data = screen.data(player);
    if (!data) return;
    drop_bag(screen, player, *data);
    screen.refresh(player);
  });
  server.on_command([&screen](const std::string& name, const std::string&, const std::string&) {
    screen.refresh_later(name);
    return false;
  });
  // The screen shows what its player may do.
  server.on_privilege_granted([&screen](const std::string& name, const std::string&, const std::string& privilege) {
    screen.refresh_later(name);
    PlayerData* const data = screen.data(name);
    Player* const player = screen.server.get_player_by_name(name);
    // Either privilege opens the creative list, so browsing starts afresh and the favourites are
    // emptied. Other privileges only get the refresh.
    if (!data || !player || (privilege != "creative" && privilege != "all")) return;
    reset_browsing(screen, *player, *data);
    data->favs.clear();
  });
  server.on_privilege_revoked(
      [&screen](const std::string& name, const std::string&, const std::string&) { screen.refresh_later(name); });
  server.on_inventory_action([&screen](Player& player, InventoryAction action, const InventoryActionInfo& info) {
    const auto goes = [&](std::string_view from, std::string_view to) {
      return info.from_list == from && info.to_list == to;
    };
    // Only moves between the main list and the grid, or out of the result, rebuild the form here.
    // Moves within one list do not, nor do any in creative mode.
    if (action == InventoryAction::move && !screen.is_creative(player) &&
        (goes("main", "craft") || goes("craft", "main") || goes("craftresult", "main")))
      screen.refresh(player);
  });
}

}  // namespace

void init(Server& server) {
  auto& tabrix = server.packages.add<Tabrix>();
  // The callbacks registered below hold plain references to this Screen. It lives as long as the
  // server keeps the callback that owns the shared pointer, so that capture must stay even though
  // others seem to do without it.
  const auto owned = std::make_shared<Screen>(Screen{server, tabrix});
  Screen& screen = *owned;
  server.on_packages_loaded([owned] {  // keeps it alive
    auto& pages = owned->server.packages.get<inventory_pages::InventoryPages>();
    // Done once all packages are loaded, so that nothing set during loading puts the other
    // inventory form back.
    pages.set_player_inventory_form = nullptr;
    pages.enabled = false;
  });
  // Put off so that packages loading after this one can still register their items and crafts
  // first.
  server.after(0, [&screen] { write_guide(screen); });

  load_records(screen);
  // Fills in the functions that other packages call through Tabrix, so it must come before
  // anything that uses them.
  add_interface(screen);
  add_compression(tabrix);
  add_trash(screen);
  register_bags(screen);
  listen(screen);
  if (server.settings.get_bool("tabrix_progressive_mode", false)) add_progressive_mode(screen);
  server.print(kBanner);
}

}  // namespace tabrix
