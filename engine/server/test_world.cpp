/*
 * Gives tests a running server over a database in memory, with a few basic items, a scripted clock
 * and handles that act as players. The constructors settle the setup, and open() builds the server
 * from it; restart() goes through open() again, so the next server gets the same packages,
 * settings and database. Errors from the log gather in one list across restarts, and the
 * destructor reports what is still in it. A TestPlayer keeps a reference to its world and a name,
 * so the world has to outlive it.
 */
#include "engine/server/test_world.h"

#include "engine/server/dropped_item.h"

namespace engine {

void register_test_items(Server& server) {
  Content& content = server.content;
  content.register_node("test:stone", {.description = "Stone", .groups = "cracky=3"});
  content.register_node("test:dirt", {.description = "Dirt", .groups = "crumbly=3"});
  content.register_node("test:sand", {.description = "Sand", .groups = "crumbly=3 falling_node=1"});
  // Both alternatives name the node itself and the range is 0, so no separate flowing node has to
  // be registered.
  content.register_node("test:water", {.description = "Water",
                                       .drawtype = DrawType::liquid,
                                       .paramtype = ParamType::light,
                                       .walkable = false,
                                       .pointable = false,
                                       .buildable_to = true,
                                       .drowning = 1,
                                       .liquidtype = LiquidType::source,
                                       .liquid_alternative_source = "test:water",
                                       .liquid_alternative_flowing = "test:water",
                                       .liquid_range = 0});
  content.register_node("test:chest",
                        {.description = "Chest", .groups = "cracky=3", .on_construct = [&server](Pos pos) {
                           NodeMeta& meta = server.world.meta(pos);
                           // The inventory belongs to the node's metadata, so it gets its size
                           // when a chest is constructed, not at registration.
                           meta.inventory().set_size("main", 8);
                           meta.set("form", "size[8,5]list[context;main;0,0;8,1;]list[current_player;main;0,1;8,4;]");
                         }});
  content.register_craft_item("test:coal", {.description = "Coal"});
  content.register_tool(
      "test:pick", {.description = "Pick",
                    .tool_capabilities = ToolCapabilities{.dig_groups = {{"cracky", {.times = {{3, 0.5}}, .uses = 10}}},
                                                          .damage_groups = {{"fleshy", 3}}}});
  // The empty name is the hand. It has a time for crumbly=3 alone, which dirt and sand have; stone
  // and chest are cracky and have a time with the pick only.
  content.override_item("", [](ItemDef& hand) {
    hand.tool_capabilities = {.dig_groups = {{"crumbly", {.times = {{3, 0.5}}}}}, .damage_groups = {{"fleshy", 1}}};
  });
  content.register_alias("mapgen_stone", "test:stone");
}

TestWorld::TestWorld() : TestWorld(TestSetup()) {}
TestWorld::TestWorld(Slot<void(Server&)> more) : TestWorld(TestSetup{.more = std::move(more)}) {}
TestWorld::TestWorld(TestSetup setup) : setup_(std::move(setup)) {
  // After this there is at least one package, which the calls of back() below rely on.
  if (setup_.packages.empty()) setup_.packages.push_back({.name = "test", .init = register_test_items});
  // Within one package `more` runs after the basic items, so it can build on them or override
  // them, and no second package of the same name arises. After a differently named package it
  // becomes one of its own.
  if (setup_.more && setup_.packages.back().name == "test")
    setup_.packages.back().init = [more = setup_.more](Server& server) { register_test_items(server), more(server); };
  else if (setup_.more)
    setup_.packages.push_back({.name = "test", .init = setup_.more});
  // A list that names packages has to name this one too; an empty list stays empty.
  if (setup_.more && !setup_.only.empty()) setup_.only.emplace_back("test");
  open();
}
TestWorld::~TestWorld() {
  // The server goes first, because its shutdown may still log errors, and the log sink writes into
  // `errors`, which as a later member would be destroyed before it.
  server.reset();
  for (const std::string& error : errors) ADD_FAILURE() << "in the log: " << error;
}

void TestWorld::open() {
  // One chunk around the middle is quick to make, and large enough for most.
  setup_.settings.emplace("active_block_range", "2");
  // emplace keeps a value that the test has set, and adds nothing when a restart comes through
  // here again.
  setup_.settings.emplace("loaded_block_range", "2");
  ServerOptions options{.memory = setup_.memory,
                        .seed = setup_.seed,
                        .generator = setup_.generator,
                        .single_player = setup_.single_player,
                        .packages = setup_.packages,
                        .only = setup_.only,
                        .settings = setup_.settings,
                        .clock = scripted_clock()};
  options.log_sink = [this](const LogLine& line) {
    if (line.level == Level::error) errors.push_back(line.text);
  };
  server = std::make_unique<Server>(std::move(options));
}

void TestWorld::wait(double seconds) {
  // Rounds to whole steps, halves upwards: 0.25 s is 2.5 and makes 3 steps, 0.04 s makes none.
  for (int64_t steps = std::llround(seconds * 10); steps > 0; --steps) server->step();
}
void TestWorld::restart(bool crash) {
  if (crash) server->crash();
  // The old server is gone before the next one opens the same database.
  server.reset();
  open();
}
TestPlayer TestWorld::join(const std::string& name) {
  const Taken taken = server->clients().join(name);
  EXPECT_TRUE(taken) << taken.reason;
  return TestPlayer(*this, name);
}
void TestWorld::put(Pos pos, std::string_view node, uint8_t param2) {
  // The cell's block must be in the map before a node can be set there.
  server->world.generate_area(pos, pos);
  EXPECT_TRUE(server->world.set_node(pos, node, param2));
}
std::string TestWorld::node(Pos pos) { return std::string(server->world.get_node(pos).name); }
std::string TestWorld::pick_up() {
  std::vector<std::string> items;
  for (ObjectRef object : server->objects.entities(DROPPED_ITEM)) {
    const std::string& item = object.entity<DroppedItem>()->itemstring;
    // An entity with an empty stack adds nothing to the text but is removed as well.
    if (!item.empty()) items.push_back(item);
    object.remove();
  }
  // Sorting makes the text independent of the order of the objects. Equal stacks aren't merged:
  // two single coals read `test:coal, test:coal`.
  std::sort(items.begin(), items.end());
  return engine::join(items, ", ");
}
// Leaves an empty list, so that errors a test expected don't fail it at the end.
std::vector<std::string> TestWorld::take_errors() { return std::exchange(errors, {}); }

TestPlayer::TestPlayer(TestWorld& world, std::string name) : world_(world), name_(std::move(name)) {}
// Looked up at each use, since a restart replaces the server and its players. The player must be
// in the world.
Player& TestPlayer::operator*() const { return *world_->get_player_by_name(name_); }
Clients& TestPlayer::clients() const { return world_->clients(); }

void TestPlayer::hold(ItemStack stack) { (**this).set_wielded_item(std::move(stack)); }
int TestPlayer::count(std::string_view item) const {
  int sum = 0;
  for (const ItemStack& stack : (**this).inventory()->get_list("main")) sum += stack.name() == item ? stack.count() : 0;
  return sum;
}

Taken TestPlayer::left(Pos under, Pos face) { return clients().left_click(**this, Pointed::node(under, under + face)); }
Taken TestPlayer::right(Pos under, Pos face) {
  return clients().right_click(**this, Pointed::node(under, under + face));
}
Taken TestPlayer::left(const ObjectRef& object) { return clients().left_click(**this, Pointed::object(object)); }
Taken TestPlayer::right(const ObjectRef& object) { return clients().right_click(**this, Pointed::object(object)); }

// Steps the server for as long as the digging lasts, then compares the node's name with the one
// before. A refused start or an unchanged name gives none, so a node replaced by its own kind
// counts as not dug.
std::optional<double> TestPlayer::dig(Pos pos) {
  if (!clients().start_digging(**this, pos)) return {};
  const double start = world_->game_time();
  const std::string before = world_.node(pos);
  while (clients().digging(**this)) world_->step();
  if (world_.node(pos) == before) return {};
  return world_->game_time() - start;
}

Taken TestPlayer::say(std::string_view text) { return clients().chat(**this, text); }
std::vector<std::string> TestPlayer::heard() { return clients().take_chat(name_); }
void TestPlayer::leave() { clients().leave(name_); }

}  // namespace engine
