// The inventory screen over 3,000 items and as many recipes.
#include <benchmark/benchmark.h>

#include "bench/game.h"
#include "tabrix/parts.h"

namespace {

using namespace engine;
using namespace tabrix;

constexpr int kMore = 2400;  // besides what the game brings

// Each item gets one recipe. The name wraps at kMore, so multiplied numbers still name an item
// that exists: for i = 1000, name(i * 7) is item 7000 % 2400 = 2200. The 100 kinds hold 24 items
// each.
void register_more(Server& server) {
  const auto name = [](int i) { return "more:some_item_" + std::to_string(i % kMore); };
  for (int i = 0; i < kMore; ++i)
    server.content.register_craft_item(name(i), {.description = "Item number " + std::to_string(i),
                                                 .inventory_image = "more.png",
                                                 .groups = "kind" + std::to_string(i % 100) + "=1 flammable=1"});
  for (int i = 0; i < kMore; ++i) {
    const std::string group = "group:kind" + std::to_string(i % 100);
    // Item 3 is made from group:kind3, item 21, a stick and group:kind3 again; item 4 from items
    // 12 and 21 and a stick. A stick is in each recipe, which recipe_page relies on for a long
    // list of usages.
    server.hooks.register_craft(i % 3 == 0 ? shaped(name(i), group + " " + name(i * 7) + " / default:stick " + group)
                                           : shaped(name(i), name(i * 3) + " " + name(i * 5 + 1) + " default:stick"));
  }
}

/// A player before the screen, with 3,000 items on its list.
struct Reader {
  // The fields are set up before this body runs. The player has to join first, since player()
  // looks her up by name and dereferences the result.
  Reader() {
    server->clients().join("ann");
    screen.guide.write(*server);
    sort_by_category(screen, player(), data);
  }
  Player& player() { return *server->get_player_by_name("ann"); }

  // The order of these fields matters: table, screen and data refer to the server or to what it
  // holds, so it is built first and destroyed last.
  std::unique_ptr<Server> server = open_game(
      memory_database(), "flat", {{.name = "more", .init = register_more, .needs = "default", .folder = "bench"}});
  Tabrix& table = server->packages.get<Tabrix>();
  Screen screen{*server, table};
  PlayerData& data = table.data["ann"];
};

/// In the first step, when nobody has looked a recipe up yet.
void write_guide(benchmark::State& state) {
  // This is processor time, not time on the wall, so waiting does not count.
  const auto now = [] { return double(std::clock()) / CLOCKS_PER_SEC; };
  double begun = 0, done = 0;
  // Gives a package start function that queues a callback with no delay, which notes the time. One
  // package comes first and the other after tabrix, so the difference spans the callbacks queued
  // between them. Both must have run by the time open_game returns.
  const auto note = [&](double& time) {
    return [&time, &now](Server& server) { server.after(0, [&time, &now] { time = now(); }); };
  };
  for (auto _ : state) {
    const auto server = open_game(memory_database(), "flat",
                                  {{.name = "before", .init = note(begun), .first = true},
                                   {.name = "more", .init = register_more, .needs = "default", .folder = "bench"},
                                   {.name = "after", .init = note(done), .needs = "tabrix"}});
    state.SetIterationTime(done - begun);
  }
}
BENCHMARK(write_guide)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(20);

void full_page(benchmark::State& state) {
  Reader reader;
  for (auto _ : state) benchmark::DoNotOptimize(make_form(reader.screen, reader.player(), reader.data));
}
BENCHMARK(full_page)->Unit(benchmark::kMicrosecond);

// The form is made once, so only the parsing is timed.
void read_full_page(benchmark::State& state) {
  Reader reader;
  const std::string form = make_form(reader.screen, reader.player(), reader.data);
  state.counters["bytes"] = double(form.size());
  for (auto _ : state) benchmark::DoNotOptimize(parse_form(form));
}
BENCHMARK(read_full_page)->Unit(benchmark::kMicrosecond);

void recipe_page(benchmark::State& state) {
  Reader reader;
  // The query and both lists are filled in by hand, so the loop times the making of the page
  // without the lookup of recipes.
  reader.data.query_item = "default:stick";
  RecipeLists lists = visible_recipes(reader.screen, reader.player(), "default:stick");
  reader.data.recipes.list = lists.recipes;
  reader.data.usages.list = lists.usages;
  for (auto _ : state) benchmark::DoNotOptimize(make_form(reader.screen, reader.player(), reader.data));
}
BENCHMARK(recipe_page)->Unit(benchmark::kMicrosecond);

/// With the land around a waypoint.
void preview_page(benchmark::State& state) {
  Reader reader;
  reader.data.subcat = 5;
  // The waypoint is added before waypoint_see is set, so that the number has something to refer
  // to.
  add_waypoint_here(reader.screen, reader.player(), reader.data, "here");
  reader.data.waypoint_see = 1;
  for (auto _ : state) benchmark::DoNotOptimize(make_form(reader.screen, reader.player(), reader.data));
}
BENCHMARK(preview_page)->Unit(benchmark::kMicrosecond);

void search_items(benchmark::State& state) {
  Reader reader;
  for (auto _ : state) {
    // The filter changes each round, so no search repeats the one before it. The figure is the
    // mean of two searches, one of which matches the description of all 2400 added items.
    reader.data.filter = reader.data.filter == "steel" ? "item number" : "steel";
    search(reader.screen, reader.player(), reader.data);
  }
}
BENCHMARK(search_items)->Unit(benchmark::kMicrosecond);

/// With 300 items known, another one is found each time.
void find_item(benchmark::State& state) {
  Reader reader;
  add_progressive_mode(reader.screen);
  for (int i = 0; i < 300; ++i) reader.data.inv_items.push_back("more:some_item_" + std::to_string(i));
  reader.data.inv_items.push_back("default:stick");
  poll(reader.screen, reader.player(), reader.data, true);
  // Items 0 to 299 are known, so the first new one is 300. A thousand rounds end at 1299; after
  // 2100 the number would wrap to items already known.
  int next = 300;
  for (auto _ : state) {
    reader.player().inventory()->set_stack("main", 1, ItemStack("more:some_item_" + std::to_string(next++ % kMore), 1));
    // Notices would otherwise pile up from round to round.
    reader.data.notices.clear();
    poll(reader.screen, reader.player(), reader.data, false);
  }
}
BENCHMARK(find_item)->Unit(benchmark::kMicrosecond)->Iterations(1000);

}  // namespace
