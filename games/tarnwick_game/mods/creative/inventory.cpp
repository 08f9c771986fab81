/*
 * Builds the creative pages of the inventory form and the detached lists behind them. Each tab has
 * a table of items, filled once all packages have loaded; showing a tab narrows its table by the
 * player's search, writes the matches to that player's own detached list and draws 32 of them.
 * Submitted fields change only the player's Record, after which the form is built again from it.
 * The Lists object ties this together and is shared by the callbacks, and a player's part of it is
 * dropped when they leave.
 */
#include "creative/parts.h"

namespace creative {
namespace {

using namespace engine;
using inventory_pages::Context;
using inventory_pages::Page;

// Must match the 8 by 4 slots that page_form draws.
constexpr int kPerPage = 32;
constexpr size_t kNoMatch = 999;

// One player's view. size is the number of matches at the last fill, and start_i the zero-based
// index of the first one shown, a multiple of kPerPage. The old_ fields tell what the list was
// last filled from; an unset old_filter differs even from an empty filter, so a new record is
// always filled.
struct Record {
  int size = 0, start_i = 0;
  std::string filter{};
  std::optional<std::string> old_filter{};
  std::shared_ptr<const ItemTable> old_content{};
};

struct Lists {
  Server& server;
  Creative& creative;
  std::map<std::string, Record> players{};
  // The key shares ownership of the table, so its address cannot be reused for another table while
  // the entry exists.
  std::map<std::shared_ptr<const ItemTable>, ItemTable> listed{};  // what of each table may be shown, by name

  // Makes the player's detached list on first use, through the slot so that a replaced initialiser
  // is honoured. For a name that is not online it still returns an empty record, but no list is
  // made.
  Record& record(const std::string& name) {
    if (!players.contains(name))
      if (Player* const player = server.get_player_by_name(name)) creative.init_creative_inventory(*player);
    return players[name];
  }
};

// Counts the bytes of the text beyond the filter: "stone" in "stone block" gives 6, and an exact
// match 0. Only the text is lowered here, so the filter must already be in lower case.
size_t match(const std::string& text, const std::string& filter) {
  return lower(text).find(filter) == std::string::npos ? kNoMatch : text.size() - filter.size();
}

std::string first_line(const std::string& text) { return text.substr(0, text.find('\n')); }

/// How far an item's names are from the search; smaller is nearer.
size_t match_item(const Server& server, const ItemDef& item, const std::string& filter, const std::string& language) {
  if (filter.empty()) return 0;
  // Tries the description, then its translation, then the technical name, and keeps the smallest
  // distance. A distance of 0 cannot be beaten, so the later and dearer tries are skipped.
  size_t best = match(first_line(strip_escapes(item.description)), filter);
  if (best > 0 && !language.empty())
    best = std::min(best, match(first_line(server.translations.translate(language, item.description)), filter));
  if (best > 0) best = std::min(best, match(item.name, filter));
  return best;
}

// Starts the player afresh: the search and page are reset, and the list stays empty until
// fill_list runs. The list is a source only, since moves within it and puts into it are answered
// with 0.
void make_inventory(Lists& lists, Player& player) {
  lists.players[player.name()] = {};
  const auto may_take = [&lists](Inventory&, const std::string&, int, const ItemStack&, Actor* taker) {
    // The privilege is asked for at each take, so a form still open after a revoke gives nothing
    // more.
    return taker && lists.server.hooks.is_creative(taker->name()) ? -1 : 0;  // an endless source
  };
  lists.server
      .create_detached(
          "creative_" + player.name(),
          {.allow_move = [](Inventory&, const std::string&, int, const std::string&, int, int, Actor*) { return 0; },
           .allow_put = [](Inventory&, const std::string&, int, const ItemStack&, Actor*) { return 0; },
           .allow_take = may_take,
           .on_take =
               [&lists, name = player.name()](Inventory&, const std::string&, int, const ItemStack& stack, Actor*) {
                 if (stack.count() > 0)
                   lists.server.log.action(name + " takes " + stack.name() + " from creative inventory");
               }},
          player.name())
      .set_size("main", 0);
}

// Filters and sorts a table on its first request and keeps the result, so items added to the table
// later are not seen. The returned reference stays valid when other tables are added, as a
// std::map does not move its entries.
const ItemTable& listed_of(Lists& lists, const std::shared_ptr<const ItemTable>& table) {
  const auto [it, fresh] = lists.listed.try_emplace(table);
  ItemTable& listed = it->second;
  if (!fresh) return listed;
  std::copy_if(table->begin(), table->end(), std::back_inserter(listed), [](const ItemDef* item) {
    return item->groups["not_in_creative_inventory"] != 1 && !item->description.empty();
  });
  std::sort(listed.begin(), listed.end(), [](const ItemDef* a, const ItemDef* b) { return a->name < b->name; });
  return listed;
}

void fill_list(Lists& lists, const std::string& name, const std::shared_ptr<const ItemTable>& table) {
  Record& record = lists.record(name);
  // Turning a page changes neither filter nor table, so the search is not repeated for it.
  if (record.old_filter == record.filter && record.old_content == table) return;
  record.old_filter = record.filter;
  record.old_content = table;
  const Player* const player = lists.server.get_player_by_name(name);
  std::vector<std::pair<size_t, const ItemDef*>> found;
  for (const ItemDef* const item : listed_of(lists, table)) {
    const size_t near = match_item(lists.server, *item, record.filter, player ? player->language : "");
    if (near != kNoMatch) found.emplace_back(near, item);
  }
  // Must be stable: items equally near keep the name order that listed_of gave them. With an empty
  // filter all are at 0, and the whole list stays sorted by name.
  std::stable_sort(found.begin(), found.end(), [](auto& a, auto& b) { return a.first < b.first; });
  std::vector<ItemStack> stacks;
  for (const auto& [near, item] : found) stacks.emplace_back(item->name, 1);
  record.size = int(stacks.size());
  if (Inventory* const inventory = lists.server.detached("creative_" + name)) {
    inventory->set_size("main", 0);
    inventory->set_list("main", std::move(stacks));
  }
}

std::string page_form(Lists& lists, Player& player, const std::shared_ptr<const ItemTable>& table, Context& context) {
  const auto& t = lists.creative.get_translator;
  // Has to come before the record is read, since it sets the size that the page count rests on and
  // may create the record.
  lists.creative.update_creative_inventory(player.name(), table);
  const Record& record = lists.record(player.name());
  // With 70 matches and start_i 32 this gives page 2 of (70 + 31) / 32 = 3. No matches still count
  // as one page.
  const int page = record.start_i / kPerPage + 1, pages = std::max(1, (record.size + kPerPage - 1) / kPerPage);
  Form form;
  if (record.size == 0) form.label(3, 2, t("No items to show."));
  form.label(5, 4.15, colorize("#FFFF00", std::to_string(page)) + " / " + std::to_string(pages))
      .image(7, 4.05, 1, 1, "creative_trash_icon.png")
      .list("detached:trash", "main", 7, 4.05, 1, 1)
      .listring();
  struct Button {
    double x;
    const char *name, *image, *tooltip;
  };
  for (const Button& button : {Button{4.2, "creative_prev", "creative_prev_icon.png", "Previous page"},
                               Button{6.1, "creative_next", "creative_next_icon.png", "Next page"},
                               Button{2.63, "creative_search", "creative_search_icon.png", "Search"},
                               Button{3.25, "creative_clear", "creative_clear_icon.png", "Reset"}})
    form.image_button(button.x, 4.05, 0.8, 0.8, button.image, button.name).tooltip(button.name, t(button.tooltip));
  // Enter must not close the form, because answer() treats it as a search. The field is filled
  // from the record, so the search text survives each rebuild.
  form.listring("current_player", "main")
      .field_close_on_enter("creative_filter", false)
      .field(0.3, 4.2, 2.8, 1.2, "creative_filter", "", record.filter)
      .listring("detached:creative_" + player.name(), "main")
      .list("detached:creative_" + player.name(), "main", 0, 0, 8, 4, record.start_i)
      .raw(lists.creative.form_add);
  return lists.server.packages.get<inventory_pages::InventoryPages>().make_form(player, context, form, true, "");
}

/// Whether the form is to be built again.
bool answer(Record& record, const Fields& fields) {
  // The order of the cases matters: a reset wins over a search, and both win over closing, so a
  // search sent along with "quit" is still carried out. Fields that match no case change nothing
  // but still cause a rebuild.
  const auto filter = fields.find("creative_filter");
  const auto entered = fields.find("key_enter_field");
  const bool searches =
      fields.contains("creative_search") || (entered != fields.end() && entered->second == "creative_filter");
  if (fields.contains("creative_clear")) {
    record.start_i = 0;
    record.filter.clear();
  } else if (searches && filter != fields.end()) {
    // The old position may lie beyond the end of the new result.
    record.start_i = 0;
    record.filter = search_text(filter->second);
  } else if (fields.contains("quit")) {
    return false;
  } else if (fields.contains("creative_prev")) {
    record.start_i -= kPerPage;
    // Going back from the first page leads to the last: with 70 matches, 69 / 32 * 32 = 64. With
    // none, -1 / 32 is 0 in integer division, so the start stays 0.
    if (record.start_i < 0) record.start_i = std::max(0, (record.size - 1) / kPerPage * kPerPage);
  } else if (fields.contains("creative_next")) {
    record.start_i += kPerPage;
    // The last page leads to the first: 64 + 32 = 96 is past 70 matches.
    if (record.start_i >= record.size) record.start_i = 0;
  }
  return true;
}

void register_tab(Lists& lists, const std::string& name, const std::string& title,
                  std::shared_ptr<const ItemTable> table) {
  auto& pages = lists.server.packages.get<inventory_pages::InventoryPages>();
  // refresh_pages recognises these pages by the "creative:" prefix, so the two must change
  // together.
  pages.register_page("creative:" + name,
                      {.title = title,
                       .get = [&lists, table](const Page&, Player& player,
                                              Context& context) { return page_form(lists, player, table, context); },
                       .is_in_nav = [&lists](const Page&, Player& player,
                                             Context&) { return lists.server.hooks.is_creative(player.name()); },
                       .on_enter =
                           [&lists](const Page&, Player& player, Context&) {
                             // Looks the record up without creating one; a new record starts at 0
                             // anyway.
                             const auto record = lists.players.find(player.name());
                             if (record != lists.players.end()) record->second.start_i = 0;
                           },
                       .on_player_receive_fields =
                           [&lists, &pages](const Page&, Player& player, Context&, const Fields& fields) {
                             // Rebuilding the form runs page_form again, which is what makes a new
                             // search or page visible.
                             if (answer(lists.record(player.name()), fields)) pages.set_player_inventory_form(player);
                             return false;
                           }});
}

/// An item's own groups say where it is listed, else its kind.
ItemKind listed_as(const ItemDef& item) {
  // The first group found decides, so an item in both "node" and "tool" is listed as a node.
  if (item.groups.find("node")) return ItemKind::node;
  if (item.groups.find("tool")) return ItemKind::tool;
  if (item.groups.find("craftitem")) return ItemKind::craft;
  return item.kind;
}

}  // namespace

std::string search_text(const std::string& submitted) {
  // Cutting comes first, so removed characters do not make room for later ones. Tabs and newlines
  // are kept.
  return lower(remove_controls(cut_text(submitted, 128), "\t\n"));
}

void add_inventory(Server& server, Creative& creative) {
  // The callbacks below refer to Lists without owning it. The on_leave handler holds the shared
  // pointer and so keeps it alive for them.
  const auto owned = std::make_shared<Lists>(Lists{server, creative});
  Lists& lists = *owned;
  creative.init_creative_inventory = [&lists](Player& player) { make_inventory(lists, player); };
  creative.update_creative_inventory = [&lists](const std::string& name, const auto& table) {
    fill_list(lists, name, table);
  };
  creative.register_tab = [&lists](const std::string& name, const std::string& title,
                                   std::shared_ptr<const ItemTable> table) {
    register_tab(lists, name, title, std::move(table));
  };
  server.on_leave([owned](Player& player) {
    owned->players.erase(player.name());
    owned->server.remove_detached("creative_" + player.name());
  });
  // One slot serves all players. It is emptied as soon as something is put in, so nobody can take
  // out what another threw away.
  server
      .create_detached("trash", {.on_put = [](Inventory& inventory, const std::string& list, int, const ItemStack&,
                                              Actor*) { inventory.set_stack(list, 1, {}); }})
      .set_size("main", 1);

  const auto table = [] { return std::make_shared<ItemTable>(); };
  // The tabs are registered with these tables while they are still empty. Both sides share the
  // same objects, so the tabs see the items added after loading.
  const auto all = table(), nodes = table(), tools = table(), craftitems = table();
  server.on_packages_loaded([&server, all, nodes, tools, craftitems] {
    for (const ItemDef& item : server.content.items()) {
      all->push_back(&item);
      // Whatever is neither node nor tool ends up among the craftitems, so each item is in "all"
      // and exactly one other table.
      const ItemKind kind = listed_as(item);
      (kind == ItemKind::node ? nodes : kind == ItemKind::tool ? tools : craftitems)->push_back(&item);
    }
  });
  const auto& t = creative.get_translator;
  // The order of these calls is the order of the tabs in the form.
  creative.register_tab("all", t("All"), all);
  creative.register_tab("nodes", t("Nodes"), nodes);
  creative.register_tab("tools", t("Tools"), tools);
  creative.register_tab("craftitems", t("Items"), craftitems);
  server.packages.get<inventory_pages::InventoryPages>().get_homepage_name.wrap(
      [&server](const auto& former, Player& player) {
        return server.hooks.is_creative(player.name()) ? std::string("creative:all") : former(player);
      });
}

}  // namespace creative
