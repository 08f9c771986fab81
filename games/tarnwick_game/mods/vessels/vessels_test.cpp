/*
 * Checks the vessels shelf from placing to blast through a player's own actions: its hover text,
 * the marks on empty slots, what it accepts, and that it cannot be dug while full or partly full.
 */
#include "app/packages.h"
#include "default/contracts.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

TEST(Vessels, TheShelfShowsWhatItHolds) {
  TestWorld world{{.packages = all_packages(), .only = {"vessels"}}};
  TestPlayer ann = world.join();
  const Pos shelf{1, 1, 1};
  ann.hold("vessels:shelf");
  ann.right(down(shelf));
  // Gives the number of empty-slot pictures and the first 8 characters of their columns and
  // heights, enough to see which slot is the first free one.
  const auto marks = [&] {
    std::string places;
    for (const FormElement& element : parse_form(world->world.meta(shelf).get("form")))
      if (element.type == "image" && element.args[2] == "vessels_shelf_slot.png") places += element.args[0] + " ";
    return std::to_string(std::count(places.begin(), places.end(), ' ')) + ": " + places.substr(0, 8);
  };
  const auto infotext = [&] { return strip_escapes(world->world.meta(shelf).get("infotext")); };
  EXPECT_EQ(infotext(), "Empty Vessels Shelf");
  EXPECT_EQ(marks(), "16: 0,0.3 1,");

  ann->inventory()->set_list("main", {{"vessels:glass_bottle", 3}, {"vessels:steel_bottle", 2}, "default:stone"});
  ann.right(shelf);
  const auto put = [&](int from, int to, int count) {
    ann.clients().move_items(*ann, "current_player", "main", from, "nodemeta:1,1,1", "vessels", to, count);
  };
  // Slot 9 begins the second row. The stone in the third move is refused, so 5 items in two slots
  // leave 14 marks, starting at column 1.
  put(1, 1, 3);
  put(2, 9, 2);
  put(3, 2, 1);
  EXPECT_EQ(ann.count("default:stone"), 1);
  EXPECT_EQ(infotext(), "Vessels Shelf (5 items)");
  EXPECT_EQ(marks(), "14: 1,0.3 2,");
  EXPECT_FALSE(ann.dig(shelf));

  const auto* const blast = world->world.def(shelf)->extensions.find<default_::BlastNode>();
  EXPECT_EQ(blast->on_blast(shelf, 1),
            (std::vector<std::string>{"vessels:glass_bottle 3", "vessels:steel_bottle 2", "vessels:shelf"}));
  EXPECT_EQ(world.node(shelf), "air");
}

}  // namespace
