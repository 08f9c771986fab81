/*
 * Checks the tabs, the fallbacks for missing pages, the inventory size and switching the pages
 * off. The fixture registers two more pages while the world is set up and then joins a player,
 * whose form is reduced to a short text by form(). Tests click tabs or call the slots and compare
 * that text, the notes left by the hooks, or the page in the context.
 */
#include "inventory_pages/inventory_pages.h"

#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;
using inventory_pages::Context;
using inventory_pages::InventoryPages;
using inventory_pages::Page;

namespace {

/// With a second page, which notes what happens to it, and a third that only some may see.
class InventoryPagesTest : public testing::Test {
 protected:
  // Runs during construction of the world, before the player joins.
  void add_pages(Server& server) {
    auto& pages = server.packages.get<InventoryPages>();
    const auto label = [&pages](const char* text) {
      // The text is kept as a pointer, which is fine for the literals passed here.
      return [&pages, text](const Page&, Player& player, Context& context) {
        return pages.make_form(player, context, Form().label(0, 0, text), false, "");
      };
    };
    pages.register_page("test:notes",
                        {.title = "Notes",
                         .get = label("notes"),
                         .on_enter = [this](auto&&...) { noted += "enter "; },
                         .on_leave = [this](auto&&...) { noted += "leave "; },
                         .on_player_receive_fields = [this](auto&&...) { return noted += "fields ", true; }});
    pages.register_page("test:secret",
                        {.title = "Secret", .get = label("secret"), .is_in_nav = [this](auto&&...) { return open; }});
  }
  /// The tabs, the current one in brackets, and the page's first label.
  std::string form() {
    // Stops at the first label. The crafting page has none, so its text is just the tabs, as in
    // "[Crafting] Notes ".
    std::string text;
    for (const FormElement& element : parse_form(ann->inventory_form)) {
      if (element.type == "label") return text + element.args[1];
      if (element.type != "tabheader") continue;
      const auto& captions = element.lists[2];
      for (size_t i = 0; i < captions.size(); ++i)
        text += std::to_string(i + 1) == element.args[3] ? "[" + strip_escapes(captions[i]) + "] "
                                                         : strip_escapes(captions[i]) + " ";
    }
    return text;
  }

  // These two stand before world and ann because joining builds a form, and that already reads
  // open through is_in_nav.
  std::string noted;
  bool open = false;
  TestWorld world{
      {.more = [this](Server& server) { add_pages(server); }, .packages = all_packages(), .only = {"inventory_pages"}}};
  TestPlayer ann = world.join();
  InventoryPages& pages = world->packages.get<InventoryPages>();
};

TEST_F(InventoryPagesTest, TabsLeadToPages) {
  EXPECT_EQ(form(), "[Crafting] Notes ");
  const auto click = [&](const char* tab) { ann.clients().submit(*ann, {{"inventory_pages_nav_tabs", tab}}); };
  // "3" is out of range since the secret page is hidden and two tabs remain. The others aren't
  // whole numbers from 1 to 2.
  for (const char* nonsense : {"0", "-1", "3", "1.5", "nan", "two", ""}) click(nonsense);
  EXPECT_EQ(form(), "[Crafting] Notes ");
  click("2");
  EXPECT_EQ(form(), "Crafting [Notes] notes");
  // The first submission belongs to the inventory form and reaches the notes page; the second
  // names another form and is ignored. That is why "fields" is noted once.
  ann.clients().submit_raw(*ann, "", {{"anything", "at all"}});
  ann.clients().submit_raw(*ann, "other", {{"anything", "at all"}});
  click("1");
  EXPECT_EQ(noted, "enter fields leave ");

  open = true;
  pages.set_page(*ann, "test:secret");
  EXPECT_EQ(form(), "Crafting Notes [Secret] secret");
  // Hiding the tab doesn't move the player off the page: the secret text stays, while the mark
  // falls back to the first tab.
  open = false;
  pages.set_player_inventory_form(*ann);
  EXPECT_EQ(form(), "[Crafting] Notes secret");
}

TEST_F(InventoryPagesTest, MissingPagesLeadHome) {
  // Without a "404" page the context itself is changed to the homepage. Once one is registered,
  // its text is shown and the context keeps the missing name.
  pages.set_context(*ann, {.page = "test:gone"});
  pages.set_player_inventory_form(*ann);
  EXPECT_EQ(pages.get_page(*ann), "inventory_pages:crafting");
  EXPECT_EQ(form(), "[Crafting] Notes ");
  pages.register_page("404", {.get = [](auto&&...) { return std::string("label[0,0;lost]"); },
                              .is_in_nav = [](auto&&...) { return false; }});
  pages.set_context(*ann, {.page = "test:gone"});
  pages.set_player_inventory_form(*ann);
  EXPECT_EQ(form(), "lost");
  EXPECT_EQ(pages.get_page(*ann), "test:gone");

  // Returns the exception's message, or an empty string if nothing was thrown.
  const auto error = [](const auto& call) -> std::string {
    try {
      call();
    } catch (const std::exception& e) {
      return e.what();
    }
    return "";
  };
  EXPECT_EQ(error([&] { pages.register_page("404", {.get = [](auto&&...) { return std::string(); }}); }),
            "Attempt to register already registered inventory_pages page \"404\"");
  EXPECT_EQ(error([&] { pages.override_page("none", [](Page&) {}); }),
            "Attempt to override inventory_pages page \"none\" which does not exist.");
}

/// They show 32 slots; another screen may have had more.
TEST_F(InventoryPagesTest, NothingStaysWhereNobodySeesIt) {
  ann->inventory()->set_size("main", 36);
  // Slot 1 stays empty. Slots 2 to 35 keep 34 stacks of 99, as slot 36 is overwritten below.
  // Shrinking to 32 displaces three of those stacks and the other item; one stack fills slot 1,
  // which makes 32 full stacks.
  for (int slot = 2; slot <= 36; ++slot) ann->inventory()->set_stack("main", slot, ItemStack("test:thing", 99));
  ann->inventory()->set_stack("main", 36, "test:other");
  ann.leave();
  // Joining again triggers the shrinking.
  world.join("ann");
  EXPECT_EQ(ann->inventory()->size("main"), 32);
  EXPECT_EQ(ann.count("test:thing"), 32 * 99);
}

/// Another package takes the inventory form over.
TEST_F(InventoryPagesTest, TheyCanBeSwitchedOff) {
  // The join handler sees the flag and builds no form for the newcomer. The first player joined
  // earlier and has a context, so the click below tests the flag in submitted, not a missing
  // context.
  pages.enabled = false;
  pages.set_player_inventory_form = [](Player&) {};
  TestPlayer bob = world.join("bob");
  EXPECT_EQ(bob->inventory_form, "");
  ann.clients().submit(*ann, {{"inventory_pages_nav_tabs", "2"}});
  EXPECT_EQ(pages.get_page(*ann), "inventory_pages:crafting");
}

}  // namespace
