// Look-ups by name and of recipes, with as much content as thirty packages bring.
#include <benchmark/benchmark.h>

#include "engine/items/crafting.h"

namespace {

using namespace engine;

// Fills a register of content with 5,000 nodes and as many recipes. names[i] is the name of node
// i, and recipe i makes that item, so one number picks both.
struct Registered {
  Registered() {
    for (int i = 0; i < 5000; ++i) {
      const std::string name = "package:some_item_" + std::to_string(i);
      names.push_back(name);
      // i % 200 puts 25 nodes into each kind: nodes 7, 207, 407 and so on share kind7.
      content.register_node(name, {.groups = "cracky=3 kind" + std::to_string(i % 200) + "=1"});
    }
    const auto item = [&](int i) { return names[size_t(i % 5000)]; };
    const auto group = [](int i) { return "group:kind" + std::to_string(i % 200); };
    for (int i = 0; i < 5000; ++i) {
      if (i % 3 == 0)
        crafting.register_craft(shaped(item(i), item(i * 7) + " " + item(i * 7) + " / " + item(i) + " " + item(i * 3)));
      else if (i % 3 == 1)
        crafting.register_craft(shaped(item(i), group(i) + " " + group(i + 1) + " / - " + item(i * 3)));
      else
        crafting.register_craft(shapeless(item(i), group(i) + " " + group(i * 3) + " " + group(i / 200)));
    }
  }
  // Content takes the log and Crafting takes the content, so the members must stay in this order.
  Log log;
  Content content{log};
  Crafting crafting{content};
  std::vector<std::string> names;
};

void find_by_name(benchmark::State& state) {
  Registered all;
  all.content.freeze();
  size_t i = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(all.content.find(all.names[i]));
    // 997 has no factor in common with 5,000, so all names come up before one repeats.
    i = (i + 997) % all.names.size();
  }
}
BENCHMARK(find_by_name);

void node_set_again(benchmark::State& state) {
  Registered all;
  all.content.freeze();
  const NameList list = "group:cracky package:some_item_7 group:kind9";
  for (auto _ : state) benchmark::DoNotOptimize(&all.content.node_set(list));
}
BENCHMARK(node_set_again);

/// Argument: whether packages still load.
void craft_result(benchmark::State& state) {
  Registered all;
  if (!state.range(0)) all.content.freeze();
  std::vector<CraftInput> inputs;
  for (int i = 0; i < 1000; ++i) {
    const auto recipe = all.crafting.get_craft_recipe(all.names[size_t(i * 5)]);
    CraftInput input{.width = recipe->width > 0 ? int(recipe->width) : 3};
    // Cutting off the 10 characters of "group:kind" leaves the number, and 200 more gives a node
    // of the same kind: group:kind7 becomes names[207], as 207 % 200 is 7.
    for (const std::string& cell : recipe->items)
      input.items.emplace_back(cell.starts_with("group:kind") ? all.names[std::stoul(cell.substr(10)) + 200] : cell);
    inputs.push_back(std::move(input));
  }
  size_t i = 0, found = 0;
  // Each input is tried once before the clock runs, so that a recipe without a result ends in an
  // error and isn't timed as a miss.
  for (const auto& input : inputs) found += !all.crafting.get_craft_result(input).item.empty();
  if (found != inputs.size()) state.SkipWithError("a recipe was not found");
  for (auto _ : state) {
    benchmark::DoNotOptimize(all.crafting.get_craft_result(inputs[i]));
    i = (i + 1) % inputs.size();
  }
}
BENCHMARK(craft_result)->Arg(0)->Arg(1)->ArgName("loading");

}  // namespace
