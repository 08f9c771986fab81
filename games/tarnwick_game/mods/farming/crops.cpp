/*
 * Registers straw, wild cotton, the wheat and cotton crops, and what is made from them. Both
 * functions work through slots and packages set up elsewhere: register_straw_and_grass changes
 * grass nodes that must already exist and needs the default and stairs packages, and
 * register_crops needs farming.register_plant to be filled. Items refer to each other by name:
 * grass gives seeds, crops give wheat and cotton, and the recipes turn these into flour, bread,
 * straw, string and wool.
 */
#include "farming/parts.h"
#include "stairs/stairs.h"

namespace farming {

using namespace engine;

void register_straw_and_grass(Server& server, Farming& farming) {
  const auto& t = farming.get_translator;
  const NodeSounds leaves = server.packages.get<default_::Default>().node_sound_leaves_defaults({});

  // The negative fall_damage_add_percent softens a fall onto the block by 30 percent. The stairs
  // and slabs below are given groups without it.
  ItemDef straw{.description = t("Straw"), .groups = "snappy=3 flammable=4 fall_damage_add_percent=-30"};
  straw.tiles = {"farming_straw.png"};
  straw.is_ground_content = false;
  straw.sounds = leaves;
  server.content.register_node("farming:straw", std::move(straw));
  server.hooks.register_craft(fuel("farming:straw", 3));  // before the stairs, which burn as it does
  server.packages.get<stairs::Stairs>().register_stair_and_slab({{.subname = "straw",
                                                                  .recipeitem = "farming:straw",
                                                                  .groups = "snappy=3 flammable=4",
                                                                  .images = {"farming_straw.png"},
                                                                  .description = t("Straw Stair"),
                                                                  .sounds = leaves,
                                                                  .worldaligntex = true},
                                                                 t("Straw Slab"),
                                                                 t("Inner Straw Stair"),
                                                                 t("Outer Straw Stair")});

  const auto drop_seed = [&](const std::string& grass, const std::string& item, const char* seed, double rarity) {
    server.content.override_item(grass, [&](ItemDef& def) {
      // With max_items at 1 the list is tried in order and stops at the first hit. A rarity of 5
      // means one in five, so wheat seed comes from a fifth of the grass and the grass item from
      // the rest, never both.
      def.drop = DropList{.max_items = 1, .items = {{.items = {seed}, .rarity = rarity}, {.items = {item}}}};
    });
  };
  // All five heights of grass drop the first one, so players collect a single item.
  for (int i = 1; i <= 5; ++i)
    drop_seed("default:grass_" + std::to_string(i), "default:grass_1", "farming:seed_wheat", 5);
  drop_seed("default:junglegrass", "default:junglegrass", "farming:seed_cotton", 8);

  ItemDef wild{.description = t("Wild Cotton"),
               .inventory_image = "farming_cotton_wild.png",
               .wield_image = "farming_cotton_wild.png",
               .groups = "snappy=3 attached_node=1 flammable=4"};
  wild.drawtype = DrawType::plantlike;
  wild.tiles = {"farming_cotton_wild.png"};
  wild.waving = 1;
  wild.paramtype = ParamType::light;
  wild.sunlight_propagates = true;
  wild.walkable = false;
  // Another node can be placed straight into this one's spot, replacing the plant.
  wild.buildable_to = true;
  wild.selection_box = fixed_box(default_::sixteenths(-6, -8, -6, 6, 5, 6));
  // Digging it gives the seed and not the plant, so wild cotton cannot be picked up and replanted
  // as such.
  wild.drop = "farming:seed_cotton";
  wild.sounds = leaves;
  server.content.register_node("farming:cotton_wild", std::move(wild));
}

void register_crops(Server& server, Farming& farming) {
  const auto& t = farming.get_translator;
  // The recipes below use farming:wheat by name, so the two must change together. Unlike cotton,
  // wheat uses meshoptions, where param2 selects the shape of the plant, and sets that value on
  // placing.
  farming.register_plant("farming:wheat", {.description = t("Wheat Seed"),
                                           .harvest_description = t("Wheat"),
                                           .inventory_image = "farming_wheat_seed.png",
                                           .steps = 8,
                                           .minlight = 13,
                                           .maxlight = default_::LIGHT_MAX,
                                           .fertility = {"grassland"},
                                           .groups = "food_wheat=1 flammable=4",
                                           .paramtype2 = ParamType2::meshoptions,
                                           .place_param2 = 3});
  // Cotton lists desert besides grassland as fertile ground, where wheat has grassland alone.
  farming.register_plant("farming:cotton", {.description = t("Cotton Seed"),
                                            .harvest_description = t("Cotton"),
                                            .inventory_image = "farming_cotton_seed.png",
                                            .steps = 8,
                                            .minlight = 13,
                                            .maxlight = default_::LIGHT_MAX,
                                            .fertility = {"grassland", "desert"},
                                            .groups = "flammable=4"});
  // Density is the offset plus the scale times the noise, so it is above zero only where the noise
  // exceeds 1: a noise of 1.5 gives 0.05. Wild cotton therefore grows in scattered patches, on
  // savanna ground from y = 1 up.
  server.content.register_decoration(
      {.name = "farming:cotton_wild",
       .place_on = "default:dry_dirt_with_dry_grass",
       .noise_params =
           NoiseSpec{.offset = -0.1, .scale = 0.1, .spread = {50, 50, 50}, .seed = 4242, .persistence = 0.7},
       .biomes = "savanna",
       .y_min = 1,
       .decoration = "farming:cotton_wild"});

  server.content.register_craft_item(
      "farming:flour",
      {.description = t("Flour"), .inventory_image = "farming_flour.png", .groups = "food_flour=1 flammable=1"});
  server.content.register_craft_item("farming:bread", {.description = t("Bread"),
                                                       .inventory_image = "farming_bread.png",
                                                       .groups = "food_bread=1 flammable=2",
                                                       .on_use = server.eat(5)});
  server.content.register_craft_item(
      "farming:string", {.description = t("String"), .inventory_image = "farming_string.png", .groups = "flammable=2"});

  const auto& register_craft = server.hooks.register_craft;
  // Four wheat make one flour, and one flour bakes into one bread in 15 seconds, so a loaf costs
  // four wheat.
  register_craft(shapeless("farming:flour", "farming:wheat farming:wheat farming:wheat farming:wheat"));
  register_craft(cooking("farming:bread", "farming:flour", 15));
  register_craft(shaped("wool:white", "farming:cotton farming:cotton / farming:cotton farming:cotton"));
  // Two cotton, one above the other, give two string, while a square of four gives one white wool.
  register_craft(shaped("farming:string 2", "farming:cotton / farming:cotton"));
  const std::string row = "farming:wheat farming:wheat farming:wheat";
  // Nine wheat make three straw, and the recipe after it turns each straw back into three wheat,
  // so packing and unpacking neither gains nor loses any.
  register_craft(shaped("farming:straw 3", row + " / " + row + " / " + row));
  register_craft(shaped("farming:wheat 3", "farming:straw"));
  // Wheat burns for 1 and straw for 3, the same as the three wheat in it, so packing does not
  // change the fuel value either.
  for (const auto& [item, burntime] : {std::pair("farming:wheat", 1), std::pair("farming:cotton", 1),
                                       std::pair("farming:string", 1), std::pair("farming:hoe_wood", 5)})
    register_craft(fuel(item, burntime));
}

}  // namespace farming
