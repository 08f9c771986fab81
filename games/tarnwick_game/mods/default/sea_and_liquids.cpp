/*
 * Registers kelp, corals and the source and flowing forms of each liquid. Kelp and the growing
 * corals are rooted nodes: placing one swaps the sand or coral skeleton pointed at for a node that
 * shows ground and plant together, and digging it puts the ground back. Corals and liquids come
 * from tables, whose short names yield both node names and textures. The placing and digging
 * callbacks keep a reference to the server, which must outlive them.
 */
#include "default/parts.h"

namespace default_ {
namespace {

using engine::DrawType;
using engine::LiquidType;
using engine::ParamType;

// The short name serves twice: coral_green becomes the node default:coral_green and the texture
// default_coral_green.png.
constexpr std::pair<std::string_view, std::string_view> kGrowingCorals[] = {
    {"coral_green", "Green Coral"}, {"coral_pink", "Pink Coral"}, {"coral_cyan", "Cyan Coral"}};
// Plain full blocks without a plant. The skeleton listed here is also the node that growing corals
// are placed on and leave behind.
constexpr std::pair<std::string_view, std::string_view> kCoralBlocks[] = {
    {"coral_brown", "Brown Coral"}, {"coral_orange", "Orange Coral"}, {"coral_skeleton", "Coral Skeleton"}};

// One row describes both forms of a liquid. The defaults suit ordinary water, so rows name only
// what differs, such as the shorter range of river water or the viscosity of lava.
struct LiquidRow {
  std::string_view name, source, flowing;  // descriptions of its two forms
  std::string_view groups, colour;
  double source_cycle, flowing_cycle;
  int viscosity = 1, range = 8;
  bool renewable = true;
  int waving = 0, light = 0, damage = 0;
};
// clang-format off
constexpr LiquidRow kLiquids[] = {
    {.name = "water", .source = "Water Source", .flowing = "Flowing Water", .groups = "water=3 liquid=3 cools_lava=1",
     .colour = "#1E3C5A67", .source_cycle = 2, .flowing_cycle = 0.5, .waving = 3},
    // In sloping rivers new sources would make the water overflow the banks.
    {.name = "river_water", .source = "River Water Source", .flowing = "Flowing River Water",
     .groups = "water=3 liquid=3 cools_lava=1", .colour = "#1E4C5A67", .source_cycle = 2, .flowing_cycle = 0.5,
     .range = 2, .renewable = false},
    {.name = "lava", .source = "Lava Source", .flowing = "Flowing Lava", .groups = "lava=3 liquid=2 igniter=1",
     .colour = "#FF4000BF", .source_cycle = 3, .flowing_cycle = 3.3, .viscosity = 7, .renewable = false,
     .light = LIGHT_MAX - 1, .damage = 8},
};
// clang-format on

ItemStack place_kelp(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed) {
  // The node clicked on gets the first say; if it handles the click, its resulting stack is
  // returned and no kelp is planted.
  if (auto kept = server.click_through(stack, placer, pointed)) return *kept;
  const Pos sand = pointed.under;
  if (!pointed.is_node() || server.world.get_node(sand).name != "default:sand") return stack;
  const int height = int(server.random(4, 6));
  // The height is drawn before the water is tested, and just the cell at the tip is looked at.
  // Near the surface one try may therefore fail and the next succeed. Any source in the water
  // group will do, river water included.
  const ItemDef* const top = server.world.def(up(sand, height));
  if (!top || top->liquidtype != engine::LiquidType::source || !top->groups.has("water")) return stack;
  const std::string name = name_of(placer);
  // The plant reaches far beyond the node that changes, so both its foot and its tip must be free
  // of protection. A refusal returns the stack whole.
  if (server.hooks.is_protected(sand, name) || server.hooks.is_protected(up(sand, height), name)) {
    server.chat_to(name, "Node is protected");
    server.hooks.record_violation(sand, name);
    return stack;
  }
  // For this drawtype param2 holds the plant's height in sixteenths of a node: a height of 5 is
  // stored as 80. The greatest, 6, gives 96, well within the byte.
  server.world.set_node(sand, "default:sand_with_kelp", uint8_t(height * 16));
  play_placed(server, sand);
  if (!server.hooks.is_creative(name)) stack.take();
  return stack;
}

void register_kelp(Server& server, Default& default_) {
  ItemDef kelp{.description = default_.get_translator("Kelp"),
               .inventory_image = "default_kelp.png",
               .wield_image = "default_kelp.png",
               .groups = "snappy=3"};
  kelp.on_place = [&server](ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
    return place_kelp(server, std::move(stack), placer, pointed);
  };
  kelp.drawtype = DrawType::plantlike_rooted;
  kelp.tiles = {"default_sand.png"};
  kelp.special_tiles = {"default_kelp.png"};
  kelp.waving = 1;
  kelp.paramtype = ParamType::light;
  kelp.paramtype2 = engine::ParamType2::leveled;
  // The second box spans 8 to 56 sixteenths, three nodes above the top of the sand. It belongs to
  // the definition, so it is the same for tall and short kelp.
  kelp.selection_box = engine::fixed_boxes({{}, sixteenths(-2, 8, -2, 2, 56, 2)});
  kelp.sounds = default_.node_sound_sand_defaults(
      {.dig = engine::Sound{"default_dig_snappy", 0.2}, .dug = engine::Sound{"default_grass_footstep", 0.25}});
  kelp.after_dig_node = [&server](Pos pos, const Node&, const engine::NodeTable&, Actor*) {
    // Kelp and sand are a single node, so digging would otherwise leave a hole in the sea floor.
    server.world.set_node(pos, "default:sand");
  };
  server.content.register_node("default:sand_with_kelp", std::move(kelp));
}

// Turns the skeleton pointed at into the coral held. Liquids are not pointable, so a click under
// water reaches the skeleton and pointed.above is the water cell next to it. That cell must hold
// default:water_source itself; river water does not count, unlike for kelp.
ItemStack place_coral(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed) {
  if (!pointed.is_node()) return stack;
  if (auto kept = server.click_through(stack, placer, pointed)) return *kept;
  const Node skeleton = server.world.get_node(pointed.under);
  if (skeleton.name != "default:coral_skeleton" || server.world.get_node(pointed.above).name != "default:water_source")
    return stack;
  const std::string name = name_of(placer);
  if (server.hooks.is_protected(pointed.under, name) || server.hooks.is_protected(pointed.above, name)) {
    server.hooks.record_violation(pointed.under, name);
    return stack;
  }
  // The stack's own name decides the node, so one function serves all the growing corals. The
  // skeleton's param1 and param2 are carried over.
  server.world.set_node(pointed.under, Node{stack.name(), skeleton.param1, skeleton.param2});
  play_placed(server, pointed.under);
  if (!server.hooks.is_creative(name)) stack.take();
  return stack;
}

void register_corals(Server& server, Default& default_) {
  for (const auto& [name, description] : kGrowingCorals) {
    const std::string texture = "default_" + std::string(name) + ".png";
    ItemDef def{.description = default_.get_translator(description),
                .inventory_image = texture,
                .wield_image = texture,
                .groups = "snappy=3"};
    def.on_place = [&server](ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
      return place_coral(server, std::move(stack), placer, pointed);
    };
    def.drawtype = DrawType::plantlike_rooted;
    def.tiles = {"default_coral_skeleton.png"};
    def.special_tiles = {texture};
    def.waving = 1;
    def.paramtype = ParamType::light;
    def.selection_box = engine::fixed_boxes({{}, sixteenths(-4, 8, -4, 4, 24, 4)});
    def.sounds = default_.node_sound_stone_defaults(
        {.dig = engine::Sound{"default_dig_snappy", 0.2}, .dug = engine::Sound{"default_grass_footstep", 0.25}});
    def.after_dig_node = [&server](Pos pos, const Node&, const engine::NodeTable&, Actor*) {
      server.world.set_node(pos, "default:coral_skeleton");
    };
    server.content.register_node("default:" + std::string(name), std::move(def));
  }
  for (const auto& [name, description] : kCoralBlocks) {
    ItemDef def{.description = default_.get_translator(description), .groups = "cracky=3"};
    def.tiles = {"default_" + std::string(name) + ".png"};
    // Brown and orange coral lose their colour when dug; the skeleton simply drops itself.
    def.drop = "default:coral_skeleton";
    def.sounds = default_.node_sound_stone_defaults({});
    server.content.register_node("default:" + std::string(name), std::move(def));
  }
}

// Builds one form of a liquid, so each row needs two calls. Both forms carry the names of both,
// which lets the engine turn one into the other; registering a source without its flowing form
// would leave a name pointing nowhere.
void register_liquid(Server& server, Default& default_, const LiquidRow& row, bool source) {
  const std::string texture = "default_" + std::string(row.name);
  const std::string strip = texture + (source ? "_source_animated.png" : "_flowing_animated.png");
  const engine::Animation2D cycle{.length = source ? row.source_cycle : row.flowing_cycle};
  // The same animated strip twice, differing in one flag. A source wears these layers as its
  // tiles, while the flowing form has them as special tiles and a still picture for the plain
  // ones.
  const std::vector<engine::Tile> layers = {{strip, false, cycle}, {strip, true, cycle}};

  ItemDef def{.description = default_.get_translator(source ? row.source : row.flowing), .groups = row.groups};
  if (!source) def.groups.set("not_in_creative_inventory", 1);
  def.drawtype = source ? DrawType::liquid : DrawType::flowingliquid;
  def.tiles = source ? layers : std::vector<engine::Tile>{texture + ".png"};
  if (!source) def.special_tiles = layers;
  // Lava is told apart by name, here and for the sounds below. A liquid added to the table gets
  // blending and water sounds unless these tests are changed too.
  if (row.name != "lava") def.use_texture_alpha = "blend";
  def.waving = row.waving;
  def.post_effect_color = row.colour;
  def.paramtype = ParamType::light;
  if (!source) def.paramtype2 = engine::ParamType2::flowingliquid;
  def.light_source = row.light;
  // Caves must not cut into liquids, players sink into them, and clicks pass through to what lies
  // behind.
  def.is_ground_content = def.walkable = def.pointable = def.diggable = false;
  // Nodes may be built straight into the liquid, replacing it.
  def.buildable_to = true;
  def.damage_per_second = row.damage;
  def.drowning = 1;
  def.liquidtype = source ? LiquidType::source : LiquidType::flowing;
  def.liquid_alternative_source = "default:" + std::string(row.name) + "_source";
  def.liquid_alternative_flowing = "default:" + std::string(row.name) + "_flowing";
  def.liquid_viscosity = row.viscosity;
  def.liquid_range = row.range;
  def.liquid_renewable = row.renewable;
  def.drop = "";
  if (row.name != "lava") def.sounds = default_.node_sound_water_defaults({});
  // Taking the name from the alternatives keeps the registered node and the links to it from
  // drifting apart.
  const std::string name = source ? def.liquid_alternative_source : def.liquid_alternative_flowing;
  server.content.register_node(name, std::move(def));
}

}  // namespace

void register_sea_and_liquids(Server& server, Default& default_) {
  register_kelp(server, default_);
  register_corals(server, default_);
  // Each row becomes two nodes: water gives default:water_source and default:water_flowing.
  for (const LiquidRow& row : kLiquids)
    for (const bool source : {true, false}) register_liquid(server, default_, row, source);
}

}  // namespace default_
