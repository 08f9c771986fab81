// What animals leave, and what becomes of it in a kitchen.
#include "faunel/faunel.h"

namespace faunel {

using namespace engine;

namespace {

// An eaten_for of 0 marks a row that isn't food; register_drops then gives the item no use.
struct DropRow {
  std::string_view name, description, groups;
  int eaten_for = 0;
};
// A macro rather than a constant, because the poultry rows join their own group to it as adjacent
// literals. The space that opens " food_chicken_raw=1" keeps the two group entries apart.
#define MEAT "flammable=2 meat=1 food_meat=1"
// A row whose name ends in _raw needs a partner with the same stem and _cooked, since the recipe's
// result is built from the name and not looked up here. The name also picks the picture: beef_raw
// shows faunel_beef_raw.png.
constexpr DropRow kDrops[] = {
    {"leather", "Leather", "flammable=2 leather=1"},
    {"feather", "Feather", "flammable=2 feather=1"},
    {"pelt_bear", "Bear Pelt", "flammable=2 pelt=1"},
    {"beef_raw", "Raw Beef", MEAT, 1},
    {"beef_cooked", "Steak", MEAT, 8},
    {"mutton_raw", "Raw Mutton", MEAT, 1},
    {"mutton_cooked", "Cooked Mutton", MEAT, 6},
    {"rat_raw", "Raw Rat", MEAT, 1},
    {"rat_cooked", "Cooked Rat", MEAT, 2},
    {"porkchop_raw", "Raw Porkchop", MEAT, 1},
    {"porkchop_cooked", "Cooked Porkchop", MEAT, 7},
    {"poultry_raw", "Raw Poultry", MEAT " food_chicken_raw=1", 1},
    {"poultry_cooked", "Cooked Poultry", MEAT " food_chicken_cooked=1", 6},
    {"venison_raw", "Raw Venison", MEAT, 1},
    {"venison_cooked", "Venison Steak", MEAT, 10},
};
#undef MEAT

}  // namespace

void register_drops(Server& server) {
  for (const DropRow& row : kDrops) {
    const std::string name = "faunel:" + std::string(row.name);
    ItemDef item{.description = std::string(row.description),
                 .inventory_image = "faunel_" + std::string(row.name) + ".png",
                 .groups = row.groups};
    if (row.eaten_for) item.on_use = server.eat(row.eaten_for);
    server.content.register_craft_item(name, std::move(item));
    // For "faunel:beef_raw" the find gives 11, so the first 11 characters, "faunel:beef", take
    // "_cooked" as the result. The name is still whole at this point because only the item was
    // moved from.
    if (const size_t raw = name.find("_raw"); raw != name.npos)
      server.crafting.register_craft(cooking(name.substr(0, raw) + "_cooked", name));
  }
  // Drinking feeds 8 and leaves the empty bucket, the second argument of eat, in place of the full
  // one.
  server.content.register_craft_item("faunel:bucket_milk", {.description = "Bucket of Milk",
                                                            .inventory_image = "faunel_milk_bucket.png",
                                                            .groups = "food_milk=1 flammable=3",
                                                            .stack_max = 1,
                                                            .on_use = server.eat(8, "bucket:bucket_empty")});
  // A flat box 10/16 wide and 0.19 high serves both for pointing and for the node's shape, so the
  // two have to change together.
  server.content.register_node(
      "faunel:nest_song_bird",
      {.description = "Song Bird Nest",
       .groups = "snappy=3 flammable=3 falling_node=1",
       .stack_max = 1,
       .drawtype = DrawType::mesh,
       .tiles = {"faunel_nest.png"},
       .mesh = "faunel_nest.obj",
       .paramtype = ParamType::light,
       .sunlight_propagates = true,
       .walkable = false,
       .node_box = fixed_box({-5.0 / 16, -0.5, -5.0 / 16, 5.0 / 16, -0.31, 5.0 / 16}),
       .selection_box = fixed_box({-5.0 / 16, -0.5, -5.0 / 16, 5.0 / 16, -0.31, 5.0 / 16}),
       .drop =
           DropList{.items = {{{"faunel:song_bird_egg"}, 2}, {{"faunel:song_bird_egg 2"}, 4}, {{"default:stick"}}}}});
}

}  // namespace faunel
