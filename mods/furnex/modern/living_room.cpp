// Louvers, clocks and floors.
#include "furnex/decor_api/uses.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("modern");

// In the order top, medium, bottom. register_louvers also compares names with the top one to
// decide what the creative inventory shows.
constexpr HangingFamily kLouvers{"louvers_top", "louvers_medium", "louvers_bottom"};

// Registers one part in one state, open or closed, with a right click that swaps it for the other
// state. It is called once for each of the six combinations, and name comes without the suffix.
void register_louvers(Server& server, HangingPart part, std::string name, bool open) {
  // Worked out before name gets its own suffix. For louvers_top, the closed form points to
  // furnex:louvers_top_open, and the open form, itself named louvers_top_open, points back to
  // furnex:louvers_top.
  const std::string other = "furnex:" + name + (open ? "" : "_open");
  if (open) name += "_open";
  const std::string title = title_of(name);
  PieceDef piece = piece_of({name,
                             title,
                             "plastic",
                             "plastic_material plastic_material",
                             {{-0.5, -0.5, -0.2, 0.5, 0.5, 0.2}},
                             grid("plastic_strip plastic_strip plastic_strip / plastic_strip plastic_strip "
                                  "plastic_strip / plastic_strip plastic_strip steel_scissors",
                                  1, "steel_scissors")});
  ItemDef& node = piece.node;
  // The assignment replaces the groups as a whole, so it has to precede the single ones set below.
  node.groups = "cracky=3";
  if (open) node.groups.set("open", 1);
  // By now name carries the suffix, so louvers_top_open differs from the top's name too, and only
  // the closed top stays in the creative inventory.
  if (name != kLouvers.top) node.groups.set("not_in_creative_inventory", 1);
  add_hanging(server, piece, kLouvers, part);
  // Runs long after this function has returned, so it keeps its own copy of other; server is held
  // by reference and must outlive the node. Passing on param2 keeps what the old node stored
  // there, such as its facing.
  node.on_rightclick = [&server, other](Pos pos, const Node& here, Actor*, ItemStack,
                                        const Pointed&) -> std::optional<ItemStack> {
    server.world.set_node(pos, other, here.param2);
    return {};
  };
  register_piece(server, std::move(piece));
}

// The box reaches from -0.5 to 2, so the clock is two and a half nodes high though it is placed as
// one.
constexpr PieceRow kFloorClock = {
    "modern_floor_clock",
    "Floor Clock",
    "wood",
    "jungle_wood glass_material gold_material digital_dial",
    {{-0.4, -0.5, -0.3, 0.4, 2, 0.4}},
    grid("jungleboard jungleboard jungleboard / doors:door_glass digital_dial jungleboard / gear gear spring"),
    {.mesh = "floor_clock", .alpha = "blend", .picture = "floor_clock"}};
constexpr PieceRow kAlarmClock = {
    "alarm_clock",
    "Alarm Clock",
    "plastic",
    "plastic_material^[multiply:green metal_material digital_dial",
    {{-0.25, -0.5, -0.175, 0.25, 0.1, 0.175}},
    grid("steel_stripe - dye:green / plastic_sheet digital_dial plastic_sheet / spring gear steel_scissors", 1,
         "steel_scissors"),
    {.alpha = "blend"}};

// add_clock fits the works to the piece first, because the piece is gone once it is moved into
// register_piece.
void register_clock(Server& server, const PieceRow& row, const ClockWork& work) {
  PieceDef clock = piece_of(row);
  add_clock(server, clock, work);
  register_piece(server, std::move(clock));
}

// The name is the stem of all other names of the floor, and the cells are the recipe of its tile.
struct Floor {
  std::string_view name, cells;
};
constexpr Floor kFloors[] = {
    {"laminate", "plank plank plank plank"},
    {"white_laminate", "plank plank plank plank dye:white"},
    {"pine_parquet", "pine_plank pine_plank pine_plank pine_plank"},
    {"jungle_linoleum", "jungleplank jungleplank jungleplank jungleplank"},
};

// Makes a tile, its recipe and a block of such tiles. From laminate come laminate_tile,
// laminate_block and the texture furnex_laminate.png, which both share.
void register_floor(Server& server, const Floor& row) {
  const std::string name(row.name), tile = name + "_tile", block = name + "_block", texture = "furnex_" + name + ".png";
  register_tile(server, tile, title_of(tile), texture, true);
  // White laminate starts with the same four planks as laminate, so the dye alone tells the two
  // recipes apart.
  register_recipe(server, tile, mix(row.cells));
  register_tiles_block(server, block, tile, title_of(block), texture, 1, true);
}

}  // namespace

void register_living_room(Server& server) {
  // With closed taken before open and the top leading each round, louvers_top is the first of the
  // six to be registered. Another order would put a different part first.
  constexpr std::pair<HangingPart, std::string_view> kParts[] = {
      {HangingPart::top, kLouvers.top}, {HangingPart::medium, kLouvers.medium}, {HangingPart::bottom, kLouvers.bottom}};
  // They share one recipe, which gives the first: what people hang up.
  for (const bool open : {false, true})
    for (const auto& [part, name] : kParts) register_louvers(server, part, std::string(name), open);

  // Each clock refers to its wheel by name, so these strings must match those given to
  // register_wheel below.
  register_clock(server, kFloorClock, {"modern:floor_clock_balance_wheel", "furnex_clock_chime", 18, true});
  register_clock(server, kAlarmClock, {"modern:alarm_clock_dummy_wheel", "furnex_clock_ticking"});
  register_wheel(server, "modern:floor_clock_balance_wheel", "floor_clock_balance_wheel", "gold_material");
  register_wheel(server, "modern:alarm_clock_dummy_wheel", "alarm_clock", "");

  for (const Floor& row : kFloors) register_floor(server, row);
}

}  // namespace furnex
