/*
 * Gives ground its farming soils and makes them follow the water near them. At registration,
 * natural ground learns which dry and wet soil belongs to it, and the soil nodes are built from
 * one table of rows. From then on a block modifier on group:field runs change_soil, which reads
 * the Soil extension of the node it is given and swaps the node for the dry, wet or base name
 * found there. The same extension, along with Growth on plants, feeds the answers that tell gives
 * about a name.
 */
#include "farming/parts.h"

namespace farming {
namespace {

using namespace engine;

// The order is base, dry, wet. The tables below point at these three objects, and registration
// compares against the address of kDesert, so a row must point at the object itself and not at a
// copy.
const Soil kDirt{"default:dirt", "farming:soil", "farming:soil_wet"};
const Soil kSavanna{"default:dry_dirt", "farming:dry_soil", "farming:dry_soil_wet"};
const Soil kDesert{"default:desert_sand", "farming:desert_sand_soil", "farming:desert_sand_soil_wet"};

// Several kinds of ground share one Soil, but each keeps its own name as base when it is
// overridden. The soil nodes use the shared base instead, so grass that was tilled falls back to
// default:dirt and not to grass.
const std::pair<std::string_view, const Soil*> kTillable[] = {
    {"default:dirt", &kDirt},
    {"default:dirt_with_grass", &kDirt},
    {"default:dirt_with_dry_grass", &kDirt},
    {"default:dirt_with_rainforest_litter", &kDirt},
    {"default:dirt_with_coniferous_litter", &kDirt},
    {"default:dry_dirt", &kSavanna},
    {"default:dry_dirt_with_dry_grass", &kSavanna},
    {"default:desert_sand", &kDesert},
};

// One row makes one node. The groups are appended to those common to the soils, and the Soil
// pointed at supplies the drop, the choice of sounds and the extension.
struct SoilRow {
  std::string_view name, description, top, sides, groups;
  const Soil* soil;
};
const SoilRow kSoils[] = {
    {"farming:soil", "Soil", "default_dirt.png^farming_soil.png", "default_dirt.png", "soil=2 grassland=1", &kDirt},
    {"farming:soil_wet", "Wet Soil", "default_dirt.png^farming_soil_wet.png",
     "default_dirt.png^farming_soil_wet_side.png", "soil=3 wet=1 grassland=1", &kDirt},
    {"farming:dry_soil", "Savanna Soil", "default_dry_dirt.png^farming_soil.png", "default_dry_dirt.png",
     "soil=2 grassland=1", &kSavanna},
    {"farming:dry_soil_wet", "Wet Savanna Soil", "default_dry_dirt.png^farming_soil_wet.png",
     "default_dry_dirt.png^farming_soil_wet_side.png", "soil=3 wet=1 grassland=1", &kSavanna},
    {"farming:desert_sand_soil", "Desert Sand Soil", "farming_desert_sand_soil.png", "default_desert_sand.png",
     "soil=2 desert=1 falling_node=1 sand=1", &kDesert},
    {"farming:desert_sand_soil_wet", "Wet Desert Sand Soil", "farming_desert_sand_soil_wet.png",
     "farming_desert_sand_soil_wet_side.png", "soil=3 wet=1 desert=1 falling_node=1 sand=1", &kDesert},
};

/// Fields take water, dry out, and turn back into plain ground.
void change_soil(Server& server, Pos pos, const Node& node) {
  // All three names must be there, because the branches below may set any of them.
  const ItemDef* const def = server.content.find(node.name);
  const Soil* const soil = def ? def->extensions.find<Soil>() : nullptr;
  if (!soil || soil->base.empty() || soil->dry.empty() || soil->wet.empty()) return;
  // Without a loaded node above, nothing can be said about cover or plants, so the soil stays as
  // it is until a later run.
  const auto above = server.world.get_loaded_node(up(pos));
  if (!above) return;
  const ItemDef* const cover = server.content.find(above->name);
  const bool planted = server.content.group(above->name, "plant") != 0;
  // A solid node on top turns the soil back into its base at once, wet or dry. Plants are exempt,
  // so a walkable crop doesn't destroy its own field.
  if (cover && cover->walkable && !planted) {
    server.world.set_node(pos, soil->base);
    return;
  }
  const bool wet = def->groups["wet"] != 0;
  // Water is looked for before unloaded surroundings, so water that is found counts even at the
  // edge of the loaded world. Soil that is already wet is left alone, which saves a needless
  // set_node.
  if (server.world.nearest_node(pos, 3, "group:water")) {
    if (!wet) server.world.set_node(pos, soil->wet);
    return;
  }
  if (server.world.nearest_node(pos, 3, "ignore")) return;  // there may be water
  // Drying takes two runs: farming:soil_wet first becomes farming:soil, and only a later run makes
  // it default:dirt. A plant or seed on top stops the second step but not the first.
  if (wet)
    server.world.set_node(pos, soil->dry);
  else if (!planted && server.content.group(above->name, "seed") == 0)
    server.world.set_node(pos, soil->base);
}

/// The ground and the plants, for whoever asks what a name stands for.
Table tell(const Server& server, std::string_view name) {
  Table facts;
  const ItemDef* const def = server.content.find(name);
  if (!def) return facts;
  if (const Soil* const soil = def->extensions.find<Soil>())
    facts.set("soil", Table{{"base", soil->base}, {"dry", soil->dry}, {"wet", soil->wet}});
  const Growth* const growth = def->extensions.find<Growth>();
  if (!growth) return facts;
  // Fields that are empty are left out of the table, so their absence tells the caller that there
  // is no next plant or no fertility list.
  if (!growth->next_plant.empty()) facts.set("next_plant", growth->next_plant);
  facts.set("minlight", growth->minlight);
  facts.set("maxlight", growth->maxlight);
  Table fertility;
  for (const std::string& group : growth->fertility.value_or(std::vector<std::string>())) fertility.push_back(group);
  if (!fertility.empty()) facts.set("fertility", std::move(fertility));
  // Reported only when the item definition has no place_param2 of its own; that one takes
  // precedence.
  if (growth->place_param2 && !def->place_param2) facts.set("place_param2", *growth->place_param2);
  return facts;
}

}  // namespace

void register_soils(Server& server, Farming& farming) {
  server.content.about.push_back([&server](std::string_view name) { return tell(server, name); });
  const auto& default_table = server.packages.get<default_::Default>();
  for (const auto& [name, soil] : kTillable)
    server.content.override_item(name, [&, soil = soil, base = std::string(name)](ItemDef& def) {
      // The base is copied from the row's name and not taken from the Soil, so
      // default:dry_dirt_with_dry_grass keeps itself as base while sharing the savanna soils.
      def.extensions.get<Soil>() = {base, soil->dry, soil->wet};
      // This assignment replaces the whole group list, so groups the sand had before and still
      // needs must be named here.
      if (soil == &kDesert) def.groups = "crumbly=3 falling_node=1 sand=1 soil=1";
    });
  for (const SoilRow& row : kSoils) {
    // The group field=1 is what the block modifier below selects by; a soil without it would never
    // get wet or dry out.
    ItemDef def{.description = farming.get_translator(row.description),
                .groups = "crumbly=3 not_in_creative_inventory=1 field=1 " + std::string(row.groups)};
    def.tiles = {std::string(row.top), std::string(row.sides)};
    def.drop = row.soil->base;
    def.sounds =
        row.soil == &kDesert ? default_table.node_sound_sand_defaults({}) : default_table.node_sound_dirt_defaults({});
    def.extensions.get<Soil>() = *row.soil;
    server.content.register_node(row.name, std::move(def));
  }
  server.content.register_block_modifier({
      .label = "Farming soil",
      .nodenames = "group:field",
      .interval = 15,
      .chance = 4,
      .action = [&server](Pos pos, const Node& node) { change_soil(server, pos, node); },
  });
}

}  // namespace farming
