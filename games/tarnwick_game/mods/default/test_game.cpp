/*
 * Sets up a world for tests of the game and turns its state into short texts that are easy to
 * compare. The world gets the chosen packages plus a few test: items, and its clock is stopped at
 * noon. Helpers move items the way a client would and read back inventories, logged actions and
 * sounds.
 */
#include "default/test_game.h"

#include <algorithm>

namespace default_ {
namespace {

// The recipes leave something behind: raw cooks into stew and returns a bowl, and burnt oil
// returns its can.
void register_test_things(Server& server) {
  server.content.register_craft_item("test:key", {.groups = "key=1"});
  for (const char* name : {"test:raw", "test:stew", "test:bowl", "test:oil", "test:can"})
    server.content.register_craft_item(name, {});
  engine::CraftDef stew = engine::cooking("test:stew", "test:raw", 10), oil = engine::fuel("test:oil", 5);
  stew.replacements = {{"test:raw", "test:bowl"}};
  oil.replacements = {{"test:oil", "test:can"}};
  server.hooks.register_craft(stew);
  server.hooks.register_craft(oil);
}

}  // namespace

GameTest::GameTest(std::vector<std::string> packages, std::map<std::string, std::string> settings)
    : world({.more = register_test_things,
             .packages = all_packages(),
             .only = std::move(packages),
             .settings = std::move(settings)}) {
  // Held before it is set, so noon lasts however long a test runs.
  world->time.hold_time_of_day(true);
  world->time.set_time_of_day(0.5);
}

std::string GameTest::infotext(Pos pos) { return engine::strip_escapes(meta(pos).get("infotext")); }

std::string GameTest::list(Pos pos, const std::string& name) {
  std::vector<std::string> stacks;
  // Rebuilt from name and count, so wear and metadata stay out of the text. An empty slot shows as
  // "-", which keeps later slots in position.
  for (const ItemStack& stack : meta(pos).inventory().get_list(name))
    stacks.push_back(stack.empty() ? "-" : ItemStack(stack.name(), stack.count()).to_string());
  return engine::join(stacks, ", ");
}

// Moves from the first slot of the player's main list, so a test must put the items there
// beforehand.
engine::Taken GameTest::put(engine::TestPlayer& who, Pos pos, const std::string& name, int slot, int count) {
  return who.clients().move_items(*who, "current_player", "main", 1, address(pos), name, slot, count);
}
engine::Taken GameTest::take(engine::TestPlayer& who, Pos pos, const std::string& name, int slot, int count) {
  return who.clients().move_items(*who, address(pos), name, slot, "current_player", "main", 1, count);
}

std::vector<std::string> GameTest::logged() {
  std::vector<std::string> lines;
  for (const engine::LogLine& line : world->log.take())
    if (line.level == engine::Level::action) lines.push_back(line.text);
  return lines;
}

std::vector<std::string> GameTest::sounds() {
  std::vector<std::string> names;
  for (const engine::Effect& effect : world->take_effects())
    if (effect.line.starts_with("sound ")) names.push_back(engine::split(effect.line, ' ')[1]);
  return names;
}

std::string GameTest::address(Pos pos) {
  // The position (1, -2, 3) becomes "nodemeta:1,-2,3".
  return "nodemeta:" + std::to_string(pos.x) + "," + std::to_string(pos.y) + "," + std::to_string(pos.z);
}

}  // namespace default_
