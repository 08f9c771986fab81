/*
 * Runs the farmer's round: he searches his surroundings for ripe plants, digs one up and sets its
 * successor in the same place. The table of plants drives it all, giving the names to search for,
 * the items worth picking up and what to plant afterwards. Plants that climb need a support first,
 * so the chest step treats beanpoles and trellises differently from other goods.
 */
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

constexpr Range kRange{10, 3, 10};
constexpr int kSupports = 99;  // so many of each he keeps

// For beans, farming:beanpole is set where the ripe plant stood and farming:beans one node higher.
// An empty on_top means that replant is the whole job.
struct Plant {
  std::string_view ripe, replant, on_top{};  // what climbs stands on its support
};
constexpr Plant kPlants[] = {
    {"farming:artichoke_5", "farming:artichoke"},
    {"farming:barley_7", "farming:seed_barley"},
    {"farming:beanpole_5", "farming:beanpole", "farming:beans"},
    {"farming:beetroot_5", "farming:beetroot"},
    {"farming:blackberry_4", "farming:blackberry"},
    {"farming:blueberry_4", "farming:blueberries"},
    {"farming:cabbage_6", "farming:cabbage"},
    {"farming:carrot_8", "farming:carrot"},
    {"farming:chili_8", "farming:chili_pepper"},
    {"farming:cocoa_4", "farming:cocoa_beans"},
    {"farming:coffe_5", "farming:coffe_beans"},
    {"farming:corn_8", "farming:corn"},
    {"farming:cotton_8", "farming:seed_cotton"},
    {"farming:cucumber_4", "farming:cucumber"},
    {"farming:garlic_5", "farming:garlic_clove"},
    {"farming:grapes_8", "farming:trellis", "farming:grapes"},
    {"farming:hemp_8", "farming:seed_hemp"},
    {"farming:lettuce_5", "farming:lettuce"},
    {"farming:melon_8", "farming:melon_slice"},
    {"farming:mint_4", "farming:seed_mint"},
    {"farming:oat_8", "farming:seed_oat"},
    {"farming:onion_5", "farming:onion"},
    {"farming:parsley_3", "farming:parsley"},
    {"farming:pea_5", "farming:pea_pod"},
    {"farming:pepper_7", "farming:peppercorn"},
    {"farming:pineaple_8", "farming:pineapple_top"},
    {"farming:potato_4", "farming:potato"},
    {"farming:pumpkin_8", "farming:pumpkin_slice"},
    {"farming:raspberry_4", "farming:raspberries"},
    {"farming:rhubarb_3", "farming:rhubarb"},
    {"farming:rice_8", "farming:seed_rice"},
    {"farming:rye_8", "farming:seed_rye"},
    {"farming:soy_7", "farming:soy_pod"},
    {"farming:sunflower_8", "farming:seed_sunflower"},
    {"farming:tomato_8", "farming:tomato"},
    {"farming:vanilla_8", "farming:vanilla"},
    {"farming:wheat_8", "farming:seed_wheat"},
};

// Compares full names, so farming:wheat_8 is found and farming:wheat_7 gives null. The pointer
// leads into the constant table and stays valid.
const Plant* get_plant(std::string_view name) {
  for (const Plant& plant : kPlants)
    if (plant.ripe == name) return &plant;
  return nullptr;
}

bool is_support(const std::string& item) { return item == "farming:beanpole" || item == "farming:trellis"; }

// With 40 beanpoles in the pack this holds for a stack of beanpoles; with 99 it no longer does.
// Each kind of support is counted by itself.
bool lacks_supports(Villager& self, const ItemStack& stack) {
  return is_support(stack.name()) && !self.pack().contains("main", ItemStack(stack.name(), kSupports));
}

// The plant is looked up before the walk, because after digging the node no longer tells what grew
// there. A node that isn't in the table ends the visit without a record.
void reap(Villager& self, Pos pos) {
  const Plant* const plant = get_plant(self.server->world.get_node(pos).name);
  if (!plant) return;
  Failure failure = self.go_to(destination_beside(self, pos));
  // Digging is tried only after a walk that succeeded. Either failure puts the position on the
  // shared list of failed ones, and nothing is planted.
  if (failure == Failure::none) failure = self.dig(pos, {.collect_drops = true, .wanted = plant->ripe});
  if (failure != Failure::none) return self.hamletry().failed_pos_record(pos);
  self.place(plant->replant, pos);
  if (!plant->on_top.empty()) self.place(plant->on_top, up(pos));
}

void farm(Villager& self) {
  self.handle_night();
  // The two tests split the goods: supports may be wanted but are excluded from the second test,
  // which accepts everything else.
  self.handle_chest(lacks_supports, [](Villager&, const ItemStack& stack) { return !is_support(stack.name()); });
  self.handle_job_pos();
  self.count_timer("farmer:search");
  self.count_timer("farmer:change_dir");
  self.handle_obstacles();
  if (!self.timer_exceeded("farmer:search", 20)) return wander(self, "farmer:change_dir");
  self.collect_nearest_item_by_condition([](const ItemStack& item) { return get_plant(item.name()) != nullptr; }, 10);
  // Built on the first search and kept, as the table cannot change while the program runs.
  static const NameList kRipe = [] {
    NameList names;
    for (const Plant& plant : kPlants) names.add(plant.ripe);
    return names;
  }();
  if (const auto pos = search_surrounding(self, kRange, kRipe)) reap(self, *pos);
}

}  // namespace

void add_farmer(Server& server) {
  register_job(server, "hamletry:job_farmer",
               {.description = "farmer (hamletry)",
                .long_description = "I look for farming plants to collect and replant them.",
                .inventory_image = "default_paper.png^hamletry_farmer.png",
                .jobfunc = farm});
}

}  // namespace hamletry
