/*
 * Registers stairs and slabs in four shapes for a given material, with their recipes, fuel values
 * and way of being placed. The package's slots pass a definition and one of the shape constants to
 * a common function, which builds the node, takes some properties from the recipe item and adds
 * the crafts. When a player places one, param2 is worked out from where they stand and point. An
 * optional setting also registers nodes under old names and a block modifier that replaces them.
 * The built-in materials are registered last, through the same slots.
 */
#include "stairs/parts.h"

namespace stairs {
namespace {

using namespace engine;

// A node reaches from -0.5 to 0.5 on each axis. The first box is the lower half, the second the
// upper half towards +z, and the last two are upper quarters at -x. An inner stair adds a quarter
// to the full back; an outer stair has a quarter in place of it.
constexpr Box kLower = {-0.5, -0.5, -0.5, 0.5, 0, 0.5}, kBack = {-0.5, 0, 0, 0.5, 0.5, 0.5},
              kFrontLeft = {-0.5, 0, -0.5, 0, 0.5, 0}, kBackLeft = {-0.5, 0, 0, 0, 0.5, 0.5};

/// One of the four shapes. In its recipes M is the recipe item, V the variant.
struct Shape {
  std::string_view prefix, group, recipe;
  int count;
  // Share of the recipe item's burn time. It equals the part of the cube that the boxes fill: 3/4
  // for a stair, 1/2 for a slab, 7/8 for an inner and 5/8 for an outer stair.
  double fuel;
  std::string_view inner_or_outer{};
  std::string_view back_recipe{};
  // Zero means that there is no recipe back to the material. Where there is one nothing is lost:
  // six items make eight stairs, and four stairs give three items.
  int back_count = 0;
};
constexpr Shape kStair{"stairs:stair_", "stair", "- - M / - M M / M M M", 8, 0.75, "", "V V / V V", 3};
constexpr Shape kSlab{"stairs:slab_", "slab", "M M M", 6, 0.5, "", "V / V", 1};
constexpr Shape kInner{"stairs:stair_inner_", "stair", "- M - / M - M / M M M", 7, 0.875, "Inner "};
constexpr Shape kOuter{"stairs:stair_outer_", "stair", "- M - / M M M", 6, 0.625, "Outer "};

constexpr double kNearest = 1e-9;  // nobody aims more closely

/// 20 is upside down with the back to +z, and so on: it keeps pointing the same way.
int upside_down(int facedir) {
  // 0, 1, 2 and 3 become 20, 23, 22 and 21: the two that face along x change places.
  const int turned = facedir + 20;
  return turned == 21 ? 23 : turned == 23 ? 21 : turned;
}

int facing_away_from(Actor& placer, Server& server, const Pointed& pointed) {
  const Vec3 d = pointed.above - placer.pos();
  // The longer horizontal distance decides, and a tie goes to z. From the placer, 0 is towards +z,
  // 1 +x, 2 -z and 3 -x. With d.x = 2 and d.z = -1 the result is 1.
  int facing = std::abs(d.x) > std::abs(d.z) ? (d.x < 0 ? 3 : 1) : (d.z < 0 ? 2 : 0);
  if (pointed.under.y == pointed.above.y && std::abs(d.x) <= 0.5 && std::abs(d.z) <= 0.5 && d.y < 0)
    facing = (facing + 2) % 4;  // looks down at the side of what it stands on
  // Nodes are centred on whole numbers, so a fraction below 0.5 is the upper half of a side: y 3.2
  // turns the stair over, y 2.7 doesn't. A top face lies at exactly 0.5 and stays upright. The
  // tiny lower bound keeps rounding at the exact centre from counting as the upper half.
  const double y = server.face_point(placer, pointed).y, height = y - std::floor(y);
  const bool under_ceiling = pointed.above.y == pointed.under.y - 1;
  return under_ceiling || (height > kNearest && height < 0.5) ? upside_down(facing) : facing;
}

ItemStack rotate_and_place(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed) {
  if (!pointed.is_node()) return stack;
  // An answer here means that the click was used up by the pointed node, so nothing is placed.
  if (auto kept = server.click_through(stack, placer, pointed)) return *kept;
  // Without a placer there is no direction to work from, and the node gets 0.
  const int param2 = placer ? facing_away_from(*placer, server, pointed) : 0;
  return server.place_node_item(std::move(stack), placer, pointed, param2).stack;
}

/// A slab against a slab lies as that one does, and closes the gap above or below it.
ItemStack place_slab(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed) {
  if (!pointed.is_node()) return stack;
  const Node under = server.world.get_node(pointed.under);
  if (!under.name.starts_with("stairs:slab_")) return rotate_and_place(server, std::move(stack), placer, pointed);
  int param2 = under.param2;
  // 1 is the top of the other slab, -1 its underside and 0 a side, where param2 is copied as it
  // is. On top of a slab with 22 the new one gets 2; under a slab with 1 it gets 21.
  const int up_or_down = pointed.above.y - pointed.under.y;
  if (param2 >= 20 && up_or_down == 1)
    param2 -= 20;
  else if (param2 <= 3 && up_or_down == -1)
    param2 += 20;
  // A separate stack of one is placed, so the user's stack stays whole if placing fails. The item
  // is taken from it below, except from creative players.
  const bool placed = server.place_node_item(ItemStack(stack.name(), 1), placer, pointed, param2).pos.has_value();
  if (placed && !server.hooks.is_creative(default_::name_of(placer))) stack.take();
  return stack;
}

std::vector<Tile> prepared_tiles(std::vector<Tile> images, bool worldaligntex) {
  for (Tile& tile : images) {
    // A value that the tile already has is kept, even if it is false.
    tile.backface_culling = tile.backface_culling.value_or(true);
    if (worldaligntex && tile.align_style.empty()) tile.align_style = "world";
  }
  return images;
}

double burntime_of(Server& server, const std::string& item) {
  return server.crafting.get_craft_result({.method = CraftMethod::fuel, .width = 1, .items = {item}}).time;
}

void register_crafts(Server& server, const Shape& shape, const std::string& name, const StairDef& given) {
  const std::string& item = given.recipeitem;
  const auto recipe = [&](std::string_view rows) {
    std::string text;
    // The template is read once, letter by letter, so an M or V inside an inserted item name isn't
    // replaced in turn.
    for (const char c : rows) text += c == 'M' ? item : c == 'V' ? name : std::string(1, c);
    return text;
  };
  server.hooks.register_craft(shaped(name + " " + std::to_string(shape.count), recipe(shape.recipe)));
  if (shape.back_count > 0)
    server.hooks.register_craft(shaped(item + " " + std::to_string(shape.back_count), recipe(shape.back_recipe)));
  const double burntime = given.burntime ? *given.burntime : burntime_of(server, item);
  // Rounded down: a burn time of 7 gives a stair 5, from 5.25. A material that doesn't burn gives
  // no fuel recipe.
  if (burntime > 0) server.hooks.register_craft(fuel(name, std::floor(burntime * shape.fuel)));
}

void register_variant(Server& server, const Shape& shape, std::vector<Box> boxes, const StairDef& given) {
  const std::string name = std::string(shape.prefix) + given.subname;
  // A warning and no more: registering goes on with the new definition.
  if (server.content.find(name)) server.log.warning("Overwriting stairs node: " + name);

  // The full description counts just for inner and outer stairs; a plain stair or slab takes the
  // short one even if both are given.
  ItemDef def{.description = shape.inner_or_outer.empty() ? given.description
                                                          : given.full_description.value_or(
                                                                std::string(shape.inner_or_outer) + given.description),
              .groups = given.groups};
  def.groups.set(shape.group, 1);
  def.on_place = [&server, slab = shape.group == "slab"](ItemStack stack, Actor* placer,
                                                         const Pointed& pointed) -> std::optional<ItemStack> {
    return (slab ? place_slab : rotate_and_place)(server, std::move(stack), placer, pointed);
  };
  def.drawtype = DrawType::nodebox;
  def.tiles = prepared_tiles(given.images, given.worldaligntex);
  def.paramtype = ParamType::light;
  def.paramtype2 = ParamType2::facedir;
  def.is_ground_content = false;
  def.node_box = fixed_boxes(std::move(boxes));
  // The item has to be registered before its stairs, otherwise these properties keep their
  // defaults.
  if (const ItemDef* const item = server.content.find(given.recipeitem); item && !given.recipeitem.empty()) {
    def.use_texture_alpha = item->use_texture_alpha;
    def.sunlight_propagates = item->sunlight_propagates;
    def.light_source = item->light_source;
    def.sounds = item->sounds;
  }
  // Comes after the copy above, so that sounds given by the caller win.
  if (given.sounds) def.sounds = *given.sounds;
  server.content.register_node(":" + name, std::move(def));
  // Without a recipe item there is neither a recipe nor a fuel value.
  if (!given.recipeitem.empty()) register_crafts(server, shape, name, given);
}

/// Nodes of old worlds, named STAIRupside_down, exist only to be turned into what they are called now.
void register_legacy(Server& server, const Shape& shape, const StairDef& given) {
  const std::string name = std::string(shape.prefix) + given.subname;
  ItemDef def{.groups = "slabs_replace=1"};
  def.extensions.get<ReplaceName>().name = name;
  server.content.register_node(":" + name + "upside_down", std::move(def));
}

void replace_legacy(Server& server, Pos pos, const Node& node) {
  const ReplaceName* const now = server.content.find(node.name)->extensions.find<ReplaceName>();
  // An old node with 0 to 3 was upside down by its name alone, so the turn moves into param2: 1
  // becomes 23. Higher values are kept.
  const int param2 = node.param2 <= 3 ? upside_down(node.param2) : node.param2;
  if (now) server.world.set_node(pos, Node{now->name, node.param1, uint8_t(param2)});
}

}  // namespace

void init(Server& server) {
  auto& stairs = server.packages.add<Stairs>();
  const bool legacy = server.settings.get_bool("enable_stairs_replace_abm", false);
  stairs.register_stair = [&server, legacy](const StairDef& def) {
    register_variant(server, kStair, {kLower, kBack}, def);
    if (legacy) register_legacy(server, kStair, def);
  };
  stairs.register_slab = [&server, legacy](const StairDef& def) {
    register_variant(server, kSlab, {kLower}, def);
    if (legacy) register_legacy(server, kSlab, def);
  };
  stairs.register_stair_inner = [&server](const StairDef& def) {
    register_variant(server, kInner, {kLower, kBack, kFrontLeft}, def);
  };
  stairs.register_stair_outer = [&server](const StairDef& def) {
    register_variant(server, kOuter, {kLower, kBackLeft}, def);
  };
  stairs.register_stair_and_slab = [&server, &stairs](const StairSetDef& set) {
    // Copies the part that the four shapes share; the copy is then changed between the calls.
    StairDef def = set;
    // Looked up once here, so the four registrations don't each repeat the search.
    if (!def.burntime && !def.recipeitem.empty()) def.burntime = burntime_of(server, def.recipeitem);
    stairs.register_stair(def);
    def.full_description = set.desc_stair_inner;
    stairs.register_stair_inner(def);
    def.full_description = set.desc_stair_outer;
    stairs.register_stair_outer(def);
    // The slab comes last because this overwrites the stair's description, which the calls above
    // still need.
    def.description = set.desc_slab;
    stairs.register_slab(def);
  };
  if (legacy)
    server.content.register_block_modifier({
        .label = "Slab replace",
        .nodenames = "group:slabs_replace",
        .interval = 16,
        .action = [&server](Pos pos, const Node& node) { replace_legacy(server, pos, node); },
    });
  server.content.register_alias("stairs:stair_pinewood", "stairs:stair_pine_wood");
  server.content.register_alias("stairs:slab_pinewood", "stairs:slab_pine_wood");
  // Must follow the assignments above, since the materials are registered through these slots.
  register_materials(server, stairs);
}

}  // namespace stairs
