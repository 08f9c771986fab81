/*
 * Sows seeds and grows plants stage by stage on node timers. `register_plant` turns one `PlantDef`
 * into a harvest item, a seed and `steps` stage nodes, the seed and stages carrying a `Growth`
 * record that names what comes next. When a timer runs out, `grow_plant` swaps in the next node
 * and starts a new wait, tries again sooner, or lets the plant rest. `add_plants` fills the
 * package's slots and has to run before a plant is registered, because each plant copies the
 * `grow_plant` slot.
 */
#include "farming/parts.h"

namespace farming {
namespace {

using namespace engine;

// Rating 1 is ground that a hoe can still till. Sowing needs 2 and, by the package's own test,
// growing past the seed needs 3.
constexpr int kWetSoil = 3, kTilledSoil = 2;  // ratings of group `soil`

void wait_to_grow(Server& server, Pos pos) { server.world.timer(pos).start(double(server.random(166, 286))); }
void try_again(Server& server, Pos pos) { server.world.timer(pos).start(double(server.random(40, 80))); }

const Growth* growth_of(const Server& server, std::string_view name) {
  const ItemDef* const def = server.content.find(name);
  return def ? def->extensions.find<Growth>() : nullptr;
}

void grow_on(Server& server, Pos pos, const Growth& growth) {
  server.world.swap_node(pos, Node{growth.next_plant, 0, uint8_t(growth.place_param2.value_or(0))});
  const Growth* const next = growth_of(server, growth.next_plant);
  // The next wait is started here by hand, and not for a plant that has reached its last stage.
  if (next && !next->next_plant.empty()) wait_to_grow(server, pos);
}

/// Neither light nor water: the ground alone decides.
void germinate(Server& server, Pos pos, const Growth& growth) {
  // Ground that is not loaded can't be judged, so the seed asks again later instead of giving up.
  const auto ground = server.world.get_loaded_node(down(pos));
  if (!ground) return try_again(server, pos);
  // One matching group is enough. With none, no timer is started and the seed just lies there.
  for (const std::string& group : *growth.fertility)
    if (server.content.group(ground->name, group) != 0) return grow_on(server, pos, growth);
}

void grow_plant(Server& server, const Farming& farming, Pos pos) {
  const Node node = server.world.get_node(pos);
  const Growth* const growth = growth_of(server, node.name);
  if (!growth || growth->next_plant.empty()) return;
  // Seeds turn off here, before light and water are looked at. An empty list counts as given too,
  // and such a seed finds no ground that suits it.
  if (server.content.group(node.name, "seed") != 0 && growth->fertility) return germinate(server, pos, *growth);
  const bool grows = growth->can_grow ? growth->can_grow(pos) : farming.can_grow(pos);
  const int light = server.world.light_at(pos);
  // Both light limits are inclusive: with `minlight` 13, light 13 grows and 12 waits 40 to 80
  // seconds more.
  if (!grows || light < growth->minlight || light > growth->maxlight) return try_again(server, pos);
  grow_on(server, pos, *growth);
}

std::optional<ItemStack> place_seed(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed,
                                    const std::string& seed) {
  if (!pointed.is_node()) return stack;
  const std::string name = default_::name_of(placer);
  for (const Pos pos : {pointed.under, pointed.above})
    if (server.hooks.refuses(pos, name)) return {};
  const ItemDef* const ground = server.world.def(pointed.under);
  const ItemDef* const above = server.world.def(pointed.above);
  // The seed must go on the top face, into a cell that can be built over, above ground rated at
  // least 2. Otherwise the stack comes back whole.
  if (!ground || !above || pointed.above != up(pointed.under) || !above->buildable_to ||
      ground->groups["soil"] < kTilledSoil)
    return stack;

  if (placer)
    server.packages.get<default_::Default>().log_player_action(placer, {"places node", seed, "at", pointed.above});
  server.world.set_node(pointed.above, seed, 1);  // lies on the floor
  if (!server.hooks.is_creative(name)) stack.take();
  return stack;
}

// For `test:rye` the names are `test:seed_rye`, `test:rye`, and `test:rye_1` onwards for the
// stages.
struct Names {
  std::string package, plant;
  std::string seed() const { return package + ":seed_" + plant; }
  std::string harvest() const { return package + ":" + plant; }
  std::string stage(int i) const { return harvest() + "_" + std::to_string(i); }
};

// From -8/16 to -5/16: a slab 3/16 of a node high.
constexpr Box kFlat = {-0.5, -0.5, -0.5, 0.5, -5.0 / 16, 0.5};

ItemDef seed_def(Server& server, Farming& farming, const Names& names, const PlantDef& plant) {
  ItemDef def{.description = plant.description,
              .inventory_image = plant.inventory_image,
              .wield_image = plant.inventory_image,
              .groups = "seed=1 snappy=3 attached_node=1 flammable=2"};
  for (const std::string& group : plant.fertility) def.groups.set(group, 1);
  // The seed's name is copied because `names` is gone once registration ends, while `farming` is
  // held by reference, so a `place_seed` replaced later is the one used.
  def.on_place = [&server, &farming, seed = names.seed()](ItemStack stack, Actor* placer,
                                                          const Pointed& pointed) -> std::optional<ItemStack> {
    // A node that answers right clicks, such as a chest, comes before sowing.
    if (auto kept = server.click_through(stack, placer, pointed)) return kept;
    return farming.place_seed(std::move(stack), placer, pointed, seed);
  };
  def.drawtype = DrawType::signlike;
  def.tiles = {plant.inventory_image};
  def.paramtype = ParamType::light;
  def.paramtype2 = ParamType2::wallmounted;
  def.sunlight_propagates = true;
  def.walkable = false;
  def.selection_box = fixed_box(kFlat);
  def.sounds = server.packages.get<default_::Default>().node_sound_dirt_defaults(
      {.dig = Sound{"", 0}, .dug = Sound{"default_grass_footstep", 0.2}, .place = Sound{"default_place_node", 0.25}});
  def.extensions.get<Growth>() = {.next_plant = names.stage(1),
                                  .minlight = plant.minlight,
                                  .maxlight = plant.maxlight,
                                  .fertility = plant.fertility,
                                  .place_param2 = plant.place_param2};
  return def;
}

/// Sparse at first, sure at last.
DropList stage_drops(const Names& names, int stage, int steps) {
  // Rarity falls evenly from 8 at the first stage to 1 at the last. With 8 steps, stage 4 has 8 -
  // 3 * 7 / 7 = 5: one chance in five for the first piece and one in ten for the second. A single
  // step is set apart, as it would divide by zero.
  const double rarity = steps == 1 ? 1 : 8 - (stage - 1) * 7.0 / (steps - 1);
  return {.items = {{.items = {names.harvest()}, .rarity = rarity},
                    {.items = {names.harvest()}, .rarity = rarity * 2},
                    {.items = {names.seed()}, .rarity = rarity},
                    {.items = {names.seed()}, .rarity = rarity * 2}}};
}

ItemDef stage_def(Server& server, const Names& names, const PlantDef& plant, int stage) {
  ItemDef def{.groups = "snappy=3 flammable=2 plant=1 not_in_creative_inventory=1 attached_node=1"};
  def.groups.set(names.plant, stage);
  def.drawtype = DrawType::plantlike;
  def.tiles = {names.package + "_" + names.plant + "_" + std::to_string(stage) + ".png"};
  def.waving = 1;
  def.paramtype = ParamType::light;
  def.paramtype2 = plant.paramtype2;
  def.place_param2 = plant.place_param2;
  def.walkable = false;
  def.buildable_to = true;
  def.selection_box = fixed_box(kFlat);
  def.drop = stage_drops(names, stage, plant.steps);
  def.sounds = server.packages.get<default_::Default>().node_sound_leaves_defaults({});
  // The last stage gets an empty name, which is what stops its growth.
  def.extensions.get<Growth>() = {.next_plant = stage < plant.steps ? names.stage(stage + 1) : "",
                                  .minlight = plant.minlight,
                                  .maxlight = plant.maxlight,
                                  .place_param2 = plant.place_param2};
  return def;
}

void fill_defaults(const Farming& farming, const Names& names, PlantDef& plant) {
  if (plant.description.empty()) plant.description = farming.get_translator("Seed");
  if (plant.inventory_image.empty()) plant.inventory_image = "unknown_item.png";
  if (plant.harvest_description.empty()) {
    plant.harvest_description = names.plant;
    char& first = plant.harvest_description[0];
    if (first >= 'a' && first <= 'z') first = char(first - 'a' + 'A');
  }
}

std::optional<PlantNames> register_plant(Server& server, Farming& farming, const std::string& name, PlantDef plant) {
  if (plant.steps < 1) return {};
  const Names names{name.substr(0, name.find(':')), name.substr(name.find(':') + 1)};
  fill_defaults(farming, names, plant);
  // Kept with its defaults filled in and under the bare name, so a second plant called `rye`
  // replaces the first here, whatever its package.
  farming.registered_plants[names.plant] = plant;

  const auto on_construct = [&server](Pos pos) { wait_to_grow(server, pos); };
  // The handler in force now stays this plant's.
  const auto on_timer = [grow = farming.grow_plant](Pos pos, double elapsed) {
    grow(pos, elapsed);
    // The old wait is not repeated; `grow_plant` has already started the next one if there is to
    // be one.
    return false;
  };
  ItemDef seed = seed_def(server, farming, names, plant);
  seed.on_construct = on_construct;
  seed.on_timer = on_timer;
  server.content.register_node(":" + names.seed(), std::move(seed));
  server.content.register_craft_item(":" + names.harvest(),
                                     {.description = plant.harvest_description,
                                      .inventory_image = names.package + "_" + names.plant + ".png",
                                      .groups = plant.groups.value_or("flammable=2")});
  NameList without_timer{names.seed()};
  for (int stage = 1; stage <= plant.steps; ++stage) {
    ItemDef def = stage_def(server, names, plant, stage);
    // The last stage has nothing to wait for, and starts no timer when placed.
    if (stage < plant.steps) def.on_construct = on_construct;
    def.on_timer = on_timer;
    server.content.register_node(":" + names.stage(stage), std::move(def));
    if (stage < plant.steps) without_timer.add(names.stage(stage));
  }
  // Plants saved without a timer would stand still, so loading gives them a short wait; the last
  // stage is left out, having nowhere to grow.
  server.content.register_load_modifier({
      .label = "start the timers of old " + names.plant,
      .name = ":" + names.package + ":start_nodetimer_" + names.plant,
      .nodenames = without_timer,
      .action = [&server](Pos pos, const Node&, double) { try_again(server, pos); },
  });
  return PlantNames{names.seed(), names.harvest()};
}

}  // namespace

void add_plants(Server& server, Farming& farming) {
  farming.can_grow = [&server](Pos pos) {
    return server.content.group(server.world.get_node(down(pos)).name, "soil") >= kWetSoil;
  };
  farming.grow_plant = [&server, &farming](Pos pos, double) { grow_plant(server, farming, pos); };
  farming.place_seed = [&server](ItemStack stack, Actor* placer, const Pointed& pointed, const std::string& seed) {
    return place_seed(server, std::move(stack), placer, pointed, seed);
  };
  farming.register_plant = [&server, &farming](const std::string& name, PlantDef plant) {
    return register_plant(server, farming, name, std::move(plant));
  };
}

}  // namespace farming
