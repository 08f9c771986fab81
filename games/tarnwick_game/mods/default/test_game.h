#pragma once
// For this package's tests: a player on flat stone who has a click and a drag for everything.
#include "default/default.h"
#include "engine/server/dropped_item.h"
#include "engine/server/test_world.h"
#include "games/packages.h"

namespace default_ {

/// A key, a stew that leaves its bowl when cooked, and oil that leaves its can when burnt.
inline void register_test_things(Server& server) {
  server.content.register_craft_item("test:key", {.groups = "key=1"});
  for (const char* name : {"test:raw", "test:stew", "test:bowl", "test:oil", "test:can"})
    server.content.register_craft_item(name, {});
  engine::CraftDef stew = engine::cooking("test:stew", "test:raw", 10), oil = engine::fuel("test:oil", 5);
  stew.replacements = {{"test:raw", "test:bowl"}};
  oil.replacements = {{"test:oil", "test:can"}};
  server.hooks.register_craft(stew);
  server.hooks.register_craft(oil);
}

class GameTest : public testing::Test {
 protected:
  explicit GameTest(std::vector<std::string> packages = {"default"}, std::map<std::string, std::string> settings = {})
      : world({.more = register_test_things,
               .packages = all_packages(),
               .only = std::move(packages),
               .settings = std::move(settings)}) {
    world->time.hold_time_of_day(true);
    world->time.set_time_of_day(0.5);
  }

  engine::NodeMeta& meta(Pos pos) { return world->world.meta(pos); }
  std::string infotext(Pos pos) { return engine::strip_escapes(meta(pos).get("infotext")); }
  /// A list's stacks, without their metadata: `default:glass 3, -, -, -`.
  std::string list(Pos pos, const std::string& name) {
    std::vector<std::string> stacks;
    for (const ItemStack& stack : meta(pos).inventory().get_list(name))
      stacks.push_back(stack.empty() ? "-" : ItemStack(stack.name(), stack.count()).to_string());
    return engine::join(stacks, ", ");
  }
  /// From the first slot of "main" into a node's list, or back.
  engine::Taken put(engine::TestPlayer& who, Pos pos, const std::string& name, int slot, int count = 1) {
    return who.clients().move_items(*who, "current_player", "main", 1, address(pos), name, slot, count);
  }
  engine::Taken take(engine::TestPlayer& who, Pos pos, const std::string& name, int slot, int count = 1) {
    return who.clients().move_items(*who, address(pos), name, slot, "current_player", "main", 1, count);
  }
  /// All that lies in the world, and goes.
  std::string pick_up() {
    std::vector<std::string> items;
    for (engine::ObjectRef object : world->objects.entities(engine::DROPPED_ITEM)) {
      const auto* const item = object.entity<engine::DroppedItem>();
      if (!item->itemstring.empty()) items.push_back(item->itemstring);
      object.remove();
    }
    std::sort(items.begin(), items.end());
    return engine::join(items, ", ");
  }
  /// Action lines of the log since the last call.
  std::vector<std::string> logged() {
    std::vector<std::string> lines;
    for (const engine::LogLine& line : world->log.take())
      if (line.level == engine::Level::action) lines.push_back(line.text);
    return lines;
  }
  /// Sounds since the last call, a name each.
  std::vector<std::string> sounds() {
    std::vector<std::string> names;
    for (const engine::Effect& effect : world->take_effects())
      if (effect.line.starts_with("sound ")) names.push_back(engine::split(effect.line, ' ')[1]);
    return names;
  }
  static std::string address(Pos pos) {
    return "nodemeta:" + std::to_string(pos.x) + "," + std::to_string(pos.y) + "," + std::to_string(pos.z);
  }

  engine::TestWorld world;
  engine::TestPlayer ann = world.join("ann");
};

}  // namespace default_
