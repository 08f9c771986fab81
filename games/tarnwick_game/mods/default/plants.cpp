/*
 * Registers the cactus, its large seedling, papyrus, dry shrub, jungle grass and the grasses that
 * come in several heights. Two tables hold what differs between plants, and `plant` turns a row
 * into a node definition, which the callers then extend with callbacks. Grass picks its height at
 * random when placed, while the seedling runs on a node timer that ends in growth, removal or
 * another wait. The callbacks keep references to `server` and `default_`, so both must live as
 * long as the registered content.
 */
#include "default/parts.h"

namespace default_ {
namespace {

using engine::DrawType;
using engine::ParamType;

/// A plant that stands in its cell. Selection box: (−width, −8, −width) to (width, top, width) sixteenths.
struct PlantRow {
  std::string_view name, description, groups;
  double width, top;
  // Left empty, the definition's own default for drops stays in force.
  std::string_view drop{};
  std::string_view image{};  // in the inventory; "" = as the texture
  double scale = 1;
  // True lets another node be placed straight into the plant's cell, replacing it.
  bool buildable_to = true;
  int waving = 1;
};

// clang-format off
constexpr PlantRow kPlants[] = {
    {.name = "papyrus", .description = "Papyrus", .groups = "snappy=3 flammable=2", .width = 6, .top = 8,
     .buildable_to = false, .waving = 0},
    {.name = "dry_shrub", .description = "Dry Shrub", .groups = "snappy=3 flammable=3 attached_node=1", .width = 6,
     .top = 4},
    {.name = "junglegrass", .description = "Jungle Grass",
     .groups = "snappy=3 flora=1 attached_node=1 grass=1 junglegrass=1 flammable=1", .width = 6, .top = 8,
     .scale = 1.69},
};
// clang-format on

/// Plants in several heights: the first is the item, the others are what it may become when placed.
struct GrassRow {
  // `name` gets a number for the height: "fern" with three heights becomes default:fern_1 to
  // default:fern_3.
  std::string_view name, description, groups;
  int heights;
  // Tops of the selection boxes in sixteenths, counted from the middle of the cell. With the
  // bottom at −8, a top of −5 makes the box 3/16 high.
  double first_top, other_top;
  std::string_view image;  // of the first; "" = its own texture
  // Drawing scale of the heights from 2 up; the first is drawn at 1.
  double other_scale = 1;
};

constexpr GrassRow kGrasses[] = {
    {"grass", "Grass", "snappy=3 flora=1 attached_node=1 grass=1 normal_grass=1 flammable=1", 5, -5, -3,
     "default_grass_3.png"},
    {"dry_grass", "Savanna Grass", "snappy=3 flammable=3 flora=1 attached_node=1 grass=1 dry_grass=1", 5, -3, -1,
     "default_dry_grass_3.png"},
    {"fern", "Fern", "snappy=3 flammable=3 flora=1 attached_node=1 grass=1 fern=1", 3, -4, -4, "", 2},
    {"marram_grass", "Marram Grass", "snappy=3 flammable=3 flora=1 attached_node=1 grass=1 marram_grass=1", 3, -4, -4,
     ""},
};

// Builds what plants have in common. The row merely holds views, and the texts made from them here
// are strings of their own, so a caller may pass names that live no longer than the call.
ItemDef plant(const Default& default_, const PlantRow& row) {
  const std::string texture = "default_" + std::string(row.name) + ".png";
  const std::string image = row.image.empty() ? texture : std::string(row.image);
  ItemDef def{.description = default_.get_translator(row.description),
              .inventory_image = image,
              .wield_image = image,
              .groups = row.groups};
  def.drawtype = DrawType::plantlike;
  def.tiles = {texture};
  def.visual_scale = row.scale;
  def.waving = row.waving;
  def.paramtype = ParamType::light;
  def.sunlight_propagates = true;
  def.walkable = false;
  def.buildable_to = row.buildable_to;
  // Width 6 and top 8 give a box 12/16 wide and as high as the cell; it affects pointing, while
  // `walkable` above lets players pass through.
  def.selection_box = engine::fixed_box(sixteenths(-row.width, -8, -row.width, row.width, row.top, row.width));
  if (!row.drop.empty()) def.drop = std::string(row.drop);
  def.sounds = default_.node_sound_leaves_defaults({});
  return def;
}

// Height 1 is the item that players hold. The others drop it and are kept out of the creative
// inventory, so that one stack stands for the whole family.
void register_grass(Server& server, Default& default_, const GrassRow& row) {
  const std::string prefix = std::string(row.name) + "_", first = "default:" + prefix + "1";
  for (int height = 1; height <= row.heights; ++height) {
    const std::string name = prefix + std::to_string(height);
    ItemDef def = plant(default_, {.name = name,
                                   .description = row.description,
                                   .groups = row.groups,
                                   .width = 6,
                                   .top = height == 1 ? row.first_top : row.other_top,
                                   .drop = height == 1 ? "" : std::string_view(first),
                                   .image = height == 1 ? row.image : "",
                                   .scale = height == 1 ? 1 : row.other_scale});
    if (height == 1)
      def.on_place = [&server, prefix, first, heights = row.heights](
                         ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
        // The clicked node comes first: if it uses the click, as a chest does, nothing is placed.
        if (auto kept = server.click_through(stack, placer, pointed)) return kept;
        // A separate stack of one is placed in the random height, because the held stack is of
        // height 1 and must stay so.
        const ItemStack one("default:" + prefix + std::to_string(server.random(1, heights)), 1);
        // An empty stack afterwards means that the one was used up. The bool then counts as 1 or 0
        // in the subtraction: from 99, a successful placing leaves 98 and a refused one 99.
        const bool used = server.place_item(one, placer, pointed).stack.empty();
        return ItemStack(first, stack.count() - used);
      };
    else
      def.groups.set("not_in_creative_inventory", 1);
    server.content.register_node("default:" + name, std::move(def));
  }
}

// One run of the seedling's timer. It waits another 300 seconds while the ground isn't loaded or
// the light is below 13, vanishes without a drop when it no longer stands on sand, and otherwise
// grows.
void grow_seedling(Server& server, Default& default_, Pos pos) {
  const auto below = server.world.get_loaded_node(down(pos));
  // Has to come before the test for sand: ground that isn't loaded can't be told from wrong
  // ground, and the seedling would be removed for it.
  if (!below) return server.world.timer(pos).start(300);
  if (!server.world.in_group(down(pos), "sand")) {
    server.world.remove_node(pos);
    return;
  }
  if (server.world.light_at(pos) < 13) return server.world.timer(pos).start(300);
  server.log.action("A large cactus seedling grows into a large cactus at " + engine::pos_text(pos));
  default_.grow_large_cactus(pos);
}

void register_cactus(Server& server, Default& default_) {
  ItemDef cactus{.description = default_.get_translator("Cactus"), .groups = "choppy=3"};
  cactus.on_place = [&server](ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
    return place_turned(server, std::move(stack), placer, pointed);
  };
  // Top, bottom, then sides: the last tile serves for the remaining faces.
  cactus.tiles = {"default_cactus_top.png", "default_cactus_top.png", "default_cactus_side.png"};
  cactus.paramtype2 = engine::ParamType2::facedir;
  cactus.sounds = default_.node_sound_wood_defaults({});
  server.content.register_node("default:cactus", std::move(cactus));

  ItemDef seedling = plant(default_, {.name = "large_cactus_seedling",
                                      .description = "Large Cactus Seedling",
                                      .groups = "choppy=3 dig_immediate=3 attached_node=1",
                                      .width = 5,
                                      .top = 8,
                                      .buildable_to = false,
                                      .waving = 0});
  seedling.sounds = default_.node_sound_wood_defaults({});
  seedling.on_place = [&default_](ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
    // The two corners enclose the whole grown cactus, 5 by 7 by 5 nodes, from one below the
    // seedling to five above. Its plan in the schematics has the same size and must keep fitting
    // in here, or a cactus could grow into protected land.
    return default_.sapling_on_place(std::move(stack), placer, pointed, "default:large_cactus_seedling", {-2, -1, -2},
                                     {2, 5, 2}, 4);
  };
  // As long as five cacti take, on average, to grow a large one's nodes.
  seedling.on_construct = [&server](Pos pos) { server.world.timer(pos).start(double(server.random(1859, 3719))); };
  // `grow_seedling` sets the next wait itself, so false asks for no repeat with the old time.
  seedling.on_timer = [&server, &default_](Pos pos, double) {
    grow_seedling(server, default_, pos);
    return false;
  };
  server.content.register_node("default:large_cactus_seedling", std::move(seedling));
}

}  // namespace

void register_plants(Server& server, Default& default_) {
  register_cactus(server, default_);
  for (const PlantRow& row : kPlants)
    server.content.register_node("default:" + std::string(row.name), plant(default_, row));
  // An override needs the node to exist, so this comes after the loop over the table.
  server.content.override_item("default:papyrus", [&](ItemDef& def) {
    def.after_dig_node = [&default_](Pos pos, const Node& node, const engine::NodeTable&, Actor* digger) {
      // Takes down the papyrus above the dug one too, with 100 as the limit passed on.
      default_.dig_up(pos, node, digger, 100);
    };
  });
  server.content.override_item("default:dry_shrub", [](ItemDef& def) {
    // param2 now selects the plant's mesh, so placed shrubs must be given the value as well.
    def.paramtype2 = engine::ParamType2::meshoptions;
    def.place_param2 = 4;
  });
  for (const GrassRow& row : kGrasses) register_grass(server, default_, row);
}

}  // namespace default_
