#pragma once
// For this package's tests: a player in front of the screen, who reads and presses.
#include "app/packages.h"
#include "engine/server/test_world.h"
#include "tabrix/tabrix.h"

namespace tabrix {

class ScreenTest : public testing::Test {
 protected:
  explicit ScreenTest(std::map<std::string, std::string> settings = {}, engine::Slot<void(engine::Server&)> more = {})
      : world{{.more = more,
               .packages = all_packages(),
               .only = {"tabrix", "default", "vessels", "wool", "farming", "beds", "bucket", "boats", "sethome"},
               .settings = std::move(settings)}} {}

  Tabrix& tabrix() { return world->packages.get<Tabrix>(); }
  PlayerData& data() { return tabrix().data["ann"]; }
  std::vector<engine::FormElement> form() { return engine::parse_form(ann.clients().form(*ann).text); }
  /// As a client does it; what isn't on the screen is refused.
  engine::Taken press(const std::string& button, engine::Fields more = {}) {
    more[button] = "true";
    return ann.clients().submit(*ann, more);
  }
  void forge(const engine::Fields& fields) { ann.clients().submit_raw(*ann, "", fields); }
  void search(const std::string& text) {
    press(data().query_item.empty() ? "enable_search" : "exit");
    press("enable_search");
    press("search", {{"filter", text}});
  }
  /// The names of all item buttons, in order.
  std::vector<std::string> items() {
    std::vector<std::string> names;
    for (const auto& element : form())
      if (element.type == "item_image_button") names.push_back(element.args[3]);
    return names;
  }
  /// What a button or a place says when pointed at: the one whose tooltip begins or is named so.
  std::string tooltip(const std::string& name) {
    for (const auto& element : form())
      if (element.type == "tooltip")
        for (const std::string& text : {element.args[1], element.args[2]})
          if (element.args[0] == name || text.starts_with(name)) return engine::strip_escapes(text);
    return "";
  }
  /// The last line of chat.
  std::string told() { return engine::strip_escapes(ann.heard().back()); }
  bool shows(const std::string& text) { return ann->inventory_form.find(text) != std::string::npos; }
  /// Drags a whole stack, or so many of it.
  bool drag(const std::string& from, int slot, const std::string& to, int to_slot, int count = 0) {
    const auto at = [&](const std::string& place) {
      return place == "bag" || place == "content" ? "detached:tabrix_" + place + '_' + ann.name() : "current_player";
    };
    const auto list = [&](const std::string& place) { return at(place) == "current_player" ? place : "main"; };
    const auto address = world->parse_address(at(from), &*ann);
    const int there = world->inventory(*address)->get_stack(list(from), slot).count();
    return bool(
        ann.clients().move_items(*ann, at(from), list(from), slot, at(to), list(to), to_slot, count ? count : there));
  }
  std::string slot(const std::string& place, int number) {
    const engine::Inventory* const inventory =
        place == "main" ? ann->inventory() : world->detached("tabrix_" + place + '_' + ann.name());
    const engine::ItemStack& stack = inventory->get_stack("main", number);
    return stack.empty() ? "" : stack.name() + ' ' + std::to_string(stack.count());
  }
  void give(int number, const engine::ItemStack& stack) { ann->inventory()->set_stack("main", number, stack); }
  /// All that lies in the world.
  std::vector<std::string> lying() {
    std::vector<std::string> found;
    for (const engine::ObjectRef& object : world->objects.entities(engine::DROPPED_ITEM))
      found.push_back(object.properties().wield_item);
    return found;
  }

  engine::TestWorld world;
  engine::TestPlayer ann = world.join("ann");
};

}  // namespace tabrix
