/*
 * Turns the inventory form into a set of pages with tabs. Pages are registered by name, and each
 * player has a context that holds the current page and the tabs last shown. Building a form
 * collects the tabs, finds the page and asks it for its text; a tab click is checked against those
 * same tabs and leads to set_page, which builds the form again. The functions call each other
 * through the slots of InventoryPages, so a replaced slot is used everywhere. Contexts are made on
 * demand and erased when the player leaves.
 */
#include "inventory_pages/inventory_pages.h"

namespace inventory_pages {
namespace {

using namespace engine;

constexpr const char* kHome = "inventory_pages:crafting";
// Names the tab header in the form and, in submitted, the field that its clicks come back in.
constexpr const char* kTabs = "inventory_pages_nav_tabs";
// Must agree with own_things, which draws 8 + 8 * 3 = 32 slots.
constexpr int kSlots = 32;  // shown on the pages

const Page* find(const InventoryPages& pages, std::string_view name) {
  const auto it = pages.pages.find(name);
  return it == pages.pages.end() ? nullptr : it->second.get();
}

// Checks come first, so a refused page leaves nothing behind. The map and the ordered list share
// one Page, and an override shows in both.
void register_page(InventoryPages& pages, const std::string& name, Page page) {
  if (name.empty()) throw std::invalid_argument("Invalid inventory_pages page. Requires a name");
  if (!page.get) throw std::invalid_argument("Invalid inventory_pages page. Def requires a get function.");
  if (find(pages, name))
    throw std::invalid_argument("Attempt to register already registered inventory_pages page \"" + name + "\"");
  page.name = name;
  pages.pages_unordered.push_back(std::make_shared<Page>(std::move(page)));
  pages.pages[name] = pages.pages_unordered.back();
}

// Edits the page in place. The edit should leave the name alone, as the map keeps its old key
// while tabs are built from the name.
void override_page(InventoryPages& pages, const std::string& name, const std::function<void(Page&)>& edit) {
  if (name.empty()) throw std::invalid_argument("Invalid inventory_pages page override. Requires a name");
  const auto page = pages.pages.find(name);
  if (page == pages.pages.end())
    throw std::invalid_argument("Attempt to override inventory_pages page \"" + name + "\" which does not exist.");
  edit(*page->second);
}

// A single tab offers no choice, so fewer than two give no header. The index counts from 1: titles
// Crafting and Notes with index 2 give
// "tabheader[0,0;inventory_pages_nav_tabs;Crafting,Notes;2;true;false]".
std::string tab_header(const std::vector<std::string>& nav, int current_idx) {
  if (nav.size() < 2) return "";
  return "tabheader[0,0;" + std::string(kTabs) + ";" + join(nav, ",") + ";" + std::to_string(current_idx) +
         ";true;false]";
}

// The first 8 slots get a row of their own with background images; the second list starts at index
// 8 to continue after them.
Form own_things() {
  Form form;
  for (int i = 0; i < 8; ++i) form.image(i, 5.2, 1, 1, "gui_hb_bg.png");
  return form.list("current_player", "main", 0, 5.2, 8, 1).list("current_player", "main", 0, 6.35, 8, 3, 8);
}

// Keeps nav and nav_titles in step, so one index fits both. A page without is_in_nav gets a tab.
// If the current page has none, the index stays 1 and the first tab is marked.
void collect_tabs(const InventoryPages& pages, Player& player, Context& context) {
  context.nav.clear();
  context.nav_titles.clear();
  context.nav_idx = 1;
  for (const auto& page : pages.pages_unordered) {
    if (page->is_in_nav && !page->is_in_nav(*page, player, context)) continue;
    context.nav.push_back(page->name);
    context.nav_titles.push_back(page->title);
    if (page->name == context.page) context.nav_idx = int(context.nav.size());
  }
}

// Tries the current page, then one named "404", then the homepage. The "404" page leaves
// context.page as it was. Going home changes it and loops once more, because the marked tab
// depends on it.
std::string current_form(Server& server, InventoryPages& pages, Player& player, Context& context) {
  for (;;) {
    collect_tabs(pages, player, context);
    const Page* page = find(pages, context.page);
    if (!page) page = find(pages, "404");
    if (page) return page->get(*page, player, context);
    const std::string missing = "[inventory_pages] Couldn't find \"" + context.page + "\"",
                      home = pages.get_homepage_name(player);
    // Comes before the check below: a missing page that is itself the homepage gives an empty form
    // and a log entry, not an exception, and doesn't loop forever.
    if (context.page == home) {
      server.log.error(missing + ", which is also the old page");
      return "";
    }
    if (!find(pages, home)) throw std::logic_error("[inventory_pages] Invalid homepage");
    server.log.warning(missing + " so switching to homepage");
    context.page = home;
  }
}

// on_leave runs while the context still names the old page, on_enter once it names the new one. An
// unknown name is accepted here and dealt with when the form is built.
void set_page(InventoryPages& pages, Player& player, const std::string& name) {
  Context& context = *pages.get_or_create_context(player);
  if (const Page* const old = find(pages, context.page)) old->on_leave(*old, player, context);
  context.page = name;
  if (const Page* const page = find(pages, name)) page->on_enter(*page, player, context);
  pages.set_player_inventory_form(player);
}

bool submitted(InventoryPages& pages, Player& player, const std::string& form_name, const Fields& fields) {
  // An empty form name stands for the inventory form.
  if (!form_name.empty() || !pages.enabled) return false;
  const auto known = pages.contexts.find(player.name());
  if (known == pages.contexts.end()) {
    // Building the form also creates the missing context, ready for the next click.
    pages.set_player_inventory_form(player);
    return false;
  }
  Context& context = known->second;
  if (const auto tab = fields.find(kTabs); tab != fields.end() && !context.nav.empty()) {
    const double index = parse_number(tab->second).value_or(0);
    // The index must be whole and within the tabs last shown. With two tabs "2" selects nav[1],
    // while "0", "3", "1.5" and "nan" do nothing. The name is copied because set_page rebuilds
    // nav.
    if (index >= 1 && index <= double(context.nav.size()) && index == std::floor(index))
      if (const std::string name = context.nav[size_t(index) - 1]; find(pages, name)) pages.set_page(player, name);
    return false;
  }
  const Page* const page = find(pages, context.page);
  return page && page->on_player_receive_fields(*page, player, context, fields);
}

// The two listrings let a shift-click move items between the inventory and the crafting grid. The
// empty size selects the default of make_form.
std::string crafting_page(const InventoryPages& pages, Player& player, Context& context) {
  Form form;
  form.list("current_player", "craft", 1.75, 0.5, 3, 3)
      .list("current_player", "craftpreview", 5.75, 1.5, 1, 1)
      .image(4.75, 1.5, 1, 1, "inventory_pages_crafting_arrow.png")
      .listring("current_player", "main")
      .listring("current_player", "craft");
  return pages.make_form(player, context, form, true, "");
}

}  // namespace

// The loop runs over the stacks that set_size hands back because their slots are gone.
void resize_main(Server& server, Player& player, int slots) {
  for (ItemStack& stack : player.inventory()->set_size("main", slots)) server.give(player, std::move(stack));
}

void init(Server& server) {
  auto& pages = server.packages.add<InventoryPages>();
  pages.register_page = [&pages](const std::string& name, Page page) { register_page(pages, name, std::move(page)); };
  pages.override_page = [&pages](const std::string& name, const auto& edit) { override_page(pages, name, edit); };
  pages.get_nav_fs = [](Player&, const Context&, const std::vector<std::string>& nav, int current_idx) {
    return tab_header(nav, current_idx);
  };
  // The size has to lead the form text; tabs, inventory and the page's content follow.
  pages.make_form = [&pages](Player& player, const Context& context, const std::string& content, bool show_inv,
                             const std::string& size) {
    return (size.empty() ? "size[8,9.1]" : size) +
           pages.get_nav_fs(player, context, context.nav_titles, context.nav_idx) +
           (show_inv ? own_things().text() : "") + content;
  };
  pages.get_homepage_name = [](Player&) { return std::string(kHome); };
  pages.get_form = [&server, &pages](Player& player, Context& context) {
    return current_form(server, pages, player, context);
  };
  // An existing context is left as it is; a new one starts at the homepage. The pointer is good
  // until the context is erased when the player leaves.
  pages.get_or_create_context = [&pages](Player& player) {
    const auto [it, fresh] = pages.contexts.try_emplace(player.name());
    if (fresh) it->second.page = pages.get_homepage_name(player);
    return &it->second;
  };
  // Neither rebuilds the form nor calls the page hooks; set_player_inventory_form has to follow
  // for the player to see a change.
  pages.set_context = [&pages](Player& player, Context context) { pages.contexts[player.name()] = std::move(context); };
  pages.set_player_inventory_form = [&server, &pages](Player& player) {
    server.set_inventory_form(player, pages.get_form(player, *pages.get_or_create_context(player)));
  };
  pages.set_page = [&pages](Player& player, const std::string& name) { set_page(pages, player, name); };
  // Creates no context for an unknown player and answers with the homepage.
  pages.get_page = [&pages](Player& player) {
    const auto it = pages.contexts.find(player.name());
    return it == pages.contexts.end() ? pages.get_homepage_name(player) : it->second.page;
  };

  server.on_join([&server, &pages](Player& player, std::optional<int64_t>) {
    if (!pages.enabled) return;
    // Slots past 32 wouldn't be drawn, so their items are moved first.
    if (player.inventory()->size("main") > kSlots) resize_main(server, player, kSlots);  // another screen had more
    pages.set_player_inventory_form(player);
  });
  server.on_leave([&pages](Player& player) { pages.contexts.erase(player.name()); });
  server.on_form_submitted([&pages](Player& player, const std::string& form_name, const Fields& fields) {
    return submitted(pages, player, form_name, fields);
  });
  // Goes through the slot filled above, so it has to come after it. Being registered first, this
  // page gets the first tab.
  pages.register_page(kHome, {.title = Translator("inventory_pages")("Crafting"),
                              .get = [&pages](const Page&, Player& player, Context& context) {
                                return crafting_page(pages, player, context);
                              }});
}

}  // namespace inventory_pages
