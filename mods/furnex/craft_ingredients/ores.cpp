// What lies underground: ores, granite and oil.
#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("craft_ingredients");

// Names stand without `furnex:`, which register_ores puts before the node and its drop. Host and
// mineral are parts of texture names: the host's picture lies below, the mineral's on top.
struct Ore {
  std::string_view name, description, host, mineral, drop;
  int most;  // items that a drop could have
  double cracky;
};
constexpr Ore kOres[] = {
    {"wolfram_ore", "Wolfram Ore", "stone", "wolfram", "wolfram_lump", 3, 2.5},
    {"desert_wolfram_ore", "Desert Wolfram Ore", "desert_stone", "wolfram", "wolfram_lump", 3, 2.5},
    {"zinc_ore", "Zinc Ore", "stone", "zinc", "zinc_fragment", 5, 3.5},
    {"desert_zinc_ore", "Desert Zinc Ore", "desert_stone", "zinc", "zinc_fragment", 5, 3.5},
};

struct Metal {
  std::string_view name;
  Craft craft{};
};
// A row without a craft, such as a lump, keeps the default one, whose empty cells mean that
// nothing makes it. Each ingot names its lump or fragment as the item to be cooked, with the
// seconds that it takes.
constexpr Metal kMetals[] = {{"wolfram_lump"},
                             {"wolfram_ingot", cooked("wolfram_lump", 8)},
                             {"zinc_fragment"},
                             {"zinc_ingot", cooked("zinc_fragment", 5)}};

/// In this order: oil lies in consolidated oil that is there already.
void add_to_land(Content& content) {
  // Each call stands for small clusters strewn through the host, about one in as many nodes as the
  // scarcity says. The count is what a cluster may hold within a cube of that size: wolfram gets 5
  // out of 2x2x2 = 8 cells, zinc 7 out of 5x5x5 = 125. No lower limit is given here, only an upper
  // one.
  const auto scatter = [&](const char* ore, const char* wherein, int scarcity, int count, int size, int y_max) {
    content.register_ore({.ore = ore,
                          .wherein = wherein,
                          .clust_scarcity = scarcity,
                          .clust_num_ores = count,
                          .clust_size = size,
                          .y_max = y_max});
  };
  scatter("furnex:wolfram_ore", "default:stone", 2200, 5, 2, -400);
  scatter("furnex:desert_wolfram_ore", "default:desert_stone", 2200, 5, 2, -400);
  scatter("furnex:zinc_ore", "default:stone", 1500, 7, 5, -200);
  scatter("furnex:desert_zinc_ore", "default:desert_stone", 1500, 7, 5, -200);
  // Granite forms sheets in place of clusters, so it is registered directly: the column heights
  // have no parameter in scatter. One registration is made for each host.
  for (const char* host : {"default:stone", "default:desert_stone"})
    content.register_ore({.ore_type = OreType::sheet,
                          .ore = "furnex:granite_block",
                          .wherein = host,
                          .y_min = -500,
                          .y_max = 0,
                          .column_height_min = 5,
                          .column_height_max = 15,
                          .column_midpoint_factor = 0});
  // Both hosts fit into one string, parted by a blank. The clusters are dense, 20 out of 27 cells,
  // which leaves the oil blobs something to replace.
  scatter("furnex:consolidated_oil", "default:stone default:desert_stone", 1200, 20, 3, -100);
  // Blobs replace nothing but consolidated oil, so these must be registered after it. The limit of
  // -30 lies above the -100 of that host, which is therefore what bounds the liquid.
  content.register_ore({.ore_type = OreType::blob,
                        .ore = "furnex:oil_source",
                        .wherein = "furnex:consolidated_oil",
                        .clust_scarcity = 1500,
                        .clust_num_ores = 3,
                        .clust_size = 2,
                        .y_max = -30});
}

/// An empty bucket takes flowing oil, too.
std::optional<ItemStack> scoop(Server& server, Pos pos, Actor* clicker, ItemStack stack) {
  // Protection is asked before anything changes; a refusal leaves both the oil and the bucket as
  // they were. The result is empty on each path, since the hand is changed through the clicker
  // instead.
  if (!clicker || stack.name() != "bucket:bucket_empty" || server.hooks.refuses(pos, clicker->name())) return {};
  server.world.remove_node(pos);
  // The stack is a copy, so the smaller one has to be put back into the hand. This happens before
  // the full bucket is given: with a single bucket, the hand is empty by then.
  stack.take();
  clicker->set_wielded_item(stack);
  server.hooks.give_drops(round_pos(clicker->pos()), {"craft_ingredients:oil_bucket"}, clicker);
  return {};
}

// What source and flowing oil have in common. Each names both nodes as its alternatives, so the
// two names here must match those in register_oil. The caller still has to set the liquid type and
// the looks.
ItemDef oil(const std::string& description) {
  ItemDef def{.description = description, .groups = "oil=1 liquid=3 not_in_creative_inventory=1"};
  def.paramtype = ParamType::light;
  def.walkable = def.pointable = def.diggable = false;
  def.buildable_to = true;
  def.drop = "";
  def.drowning = 1;
  def.liquid_alternative_source = "furnex:oil_source";
  def.liquid_alternative_flowing = "furnex:oil_flowing";
  def.liquid_viscosity = 4;
  def.liquid_range = 5;
  def.post_effect_color = "black";
  return def;
}

void register_oil(Server& server, const NodeSounds& stone) {
  ItemDef solid{.description = t("Consolidated Oil (use furnace to melt)"), .groups = "cracky=2"};
  solid.tiles = {"furnex_consolidated_oil.png"};
  solid.paramtype = ParamType::light;
  solid.paramtype2 = ParamType2::facedir;
  solid.sounds = stone;
  server.content.register_node("furnex:consolidated_oil", std::move(solid));
  register_recipe(server, "oil_source", cooked("consolidated_oil", 10));

  const Animation2D slow{.length = 15};
  ItemDef source = oil(t("Oil Source")), flowing = oil(t("Flowing Oil"));
  source.drawtype = DrawType::liquid;
  source.tiles = {{"furnex_oil_source_animated.png", {}, slow}};
  source.liquidtype = LiquidType::source;
  flowing.drawtype = DrawType::flowingliquid;
  flowing.tiles = {"furnex_oil_source.png"};
  // The count comes first: these are two copies of one tile. A flowing liquid is drawn with two
  // special tiles, so a single one wouldn't do.
  flowing.special_tiles = {2, Tile("furnex_oil_flowing_animated.png", {}, slow)};
  flowing.paramtype2 = ParamType2::flowingliquid;
  flowing.liquidtype = LiquidType::flowing;
  // The server is held by reference and has to outlive the node definition. The source gets no
  // such callback here.
  flowing.on_rightclick = [&server](Pos pos, const Node&, Actor* clicker, ItemStack stack, const Pointed&) {
    return scoop(server, pos, clicker, std::move(stack));
  };
  server.content.register_node("furnex:oil_source", std::move(source));
  server.content.register_node("furnex:oil_flowing", std::move(flowing));
}

}  // namespace

void register_ores(Server& server) {
  const NodeSounds stone = server.packages.get<default_::Default>().node_sound_stone_defaults({});
  for (const Ore& row : kOres) {
    ItemDef def{.description = t(row.description), .groups = {{"cracky", row.cracky}}};
    // The texture is put together from the row: the desert wolfram ore gives
    // `default_desert_stone.png^furnex_wolfram_mineral.png`.
    def.tiles = {"default_" + std::string(row.host) + ".png^furnex_" + std::string(row.mineral) + "_mineral.png"};
    def.paramtype = ParamType::light;
    def.drop = DropList{.max_items = row.most, .items = {{.items = {"furnex:" + std::string(row.drop)}}}};
    def.sounds = stone;
    server.content.register_node("furnex:" + std::string(row.name), std::move(def));
  }
  for (const Metal& row : kMetals) {
    const std::string name(row.name);
    server.content.register_craft_item(
        "furnex:" + name, {.description = t(title_of(name)), .inventory_image = "furnex_" + name + ".png"});
    register_recipe(server, name, row.craft);
  }
  for (const std::string stone_name : {"granite", "marble"}) {
    ItemDef block{.description = t(title_of(stone_name) + " Block"),
                  .groups = {{"cracky", stone_name == "granite" ? 3 : 2.5}}};
    // The material's picture is a sheet of 2x2 tiles, of which the block shows the upper left one.
    block.tiles = {"furnex_" + stone_name + "_material.png^[sheet:2x2:0,0"};
    block.paramtype = ParamType::light;
    block.sunlight_propagates = true;
    block.sounds = stone;
    server.content.register_node("furnex:" + stone_name + "_block", std::move(block));
  }
  register_oil(server, stone);
  // Comes last: by now the ores, granite, consolidated oil and oil source that it names are
  // registered.
  add_to_land(server.content);
}

}  // namespace furnex
