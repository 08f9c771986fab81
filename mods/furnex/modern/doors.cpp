/*
 * Turns tables of rows into registered doors, gates, sliding doors and the fittings that go with
 * them. A row carries names, textures, boxes and a recipe, and its kind decides whether it is
 * registered as a plain piece or as a door. The wood series is written once with placeholders and
 * filled for each wood, sliding doors fill two templates of their own, and the other rows go in as
 * they stand. Aliases come last and lead to doors registered before them.
 */
#include "furnex/decor_api/uses.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

// The kind settles two things: register_row sends a fitting to register_piece and the other four
// to register_door, and door_def derives the door's behaviour from it.
enum class Kind { fitting, door, plain_door, gate, locked };  // a plain one makes no pair
struct DoorRow {
  Kind kind;
  PieceRow piece;
};

// Starts from DoorDef's defaults and overrides what the kind calls for. A gate gets vel 90 and the
// metallic sound; a locked door gets vel 70, the same sound and a lock. A plain_door ends with
// both pairs and has_lock false and keeps the default vel and sound.
constexpr DoorDef door_def(Kind kind) {
  DoorDef def{.pairs = kind == Kind::door, .has_lock = kind == Kind::locked};
  if (kind == Kind::gate || kind == Kind::locked) {
    def.vel = kind == Kind::gate ? 90 : 70;
    def.sound = "furnex_metallic_door";
  }
  return def;
}

constexpr Box kThin = {-0.5, -0.5, -0.5, 0.5, 1.5, -0.4}, kThick = {-0.5, -0.5, -0.5, 0.5, 1.5, -0.35},
              kWindowDoor = {-0.5, -0.5, -0.5, 0.5, 1.5, -0.38}, kWindow = {-0.5, -0.5, -0.5, 0.5, 0.5, -0.38},
              kPlinth = {-0.5, -0.5, 0.4, 0.5, -0.2, 0.5};

// ---- One of each in four woods

struct DoorWood {
  // The boards field is a prefix, not an item: it goes before "board" and "plank" and brings its
  // own underscore, so an empty one leaves the bare names. It is kept apart from name because
  // white_pine is built from pine_ boards plus a dye. An empty dye means that the wood needs none.
  std::string_view name, texture, handle, metal, boards, dye;
};
// With the pine row, the first row of the series becomes simple_pine_door, textured
// pine_wood2^door_hinges copper_material, with the recipe pine_board pine_board saw /
// default:copper_ingot - -. With white_pine the same grid has default:gold_ingot and then
// dye:white in its second row.
constexpr DoorWood kDoorWoods[] = {
    {"wooden", "wood", "metal_material", "default:steel_ingot", "", ""},
    {"pine", "pine_wood2", "copper_material", "default:copper_ingot", "pine_", ""},
    {"aspen", "pine_wood", "brass_material", "brass_ingot", "aspen_", ""},
    {"white_pine", "white_pine_wood", "gold_material", "default:gold_ingot", "pine_", "dye:white"},
};
/// {dye} is for lists; where a grid has a cell for it, it's {D}.
constexpr DoorRow kSeries[] = {
    {Kind::door,
     {"simple_{wood}_door",
      "Simple {Wood} Door",
      "wood",
      "{texture}^door_hinges {handle}",
      {kThick},
      grid("{w}board {w}board saw / {metal} {D} -", 1, "saw"),
      {.mesh = "modern_wooden_door"}}},
    {Kind::fitting,
     {"{wood}_doorjamb",
      "{Wood} Doorjamb",
      "wood",
      "{texture}",
      {{-0.725, -0.5, 0.4, -0.5, 1.725, 0.5}, {0.5, -0.5, 0.4, 0.725, 1.725, 0.5}, {-0.5, 1.5, 0.4, 0.5, 1.725, 0.5}},
      grid("{wood}_plinth {wood}_plinth {wood}_plinth / {wood}_plinth {wood}_plinth hammer", 1, "hammer"),
      {.mesh = "wooden_doorjamb"}}},
    {Kind::fitting,
     {"{wood}_plinth",
      "{Wood} Plinth",
      "wood",
      "{texture}",
      {kPlinth},
      mix("{w}plank saw {dye}", 2, "saw"),
      {.mesh = "wooden_plinth"}}},
    {Kind::fitting,
     {"{wood}_corner_plinth",
      "{Wood} Corner Plinth",
      "wood",
      "{texture}",
      {kPlinth, {0.4, -0.5, -0.5, 0.5, -0.2, 0.4}},
      mix("{wood}_plinth {wood}_plinth hammer", 1, "hammer"),
      {.mesh = "wooden_corner_plinth"}}},
    {Kind::fitting,
     {"{wood}_window_segment",
      "{Wood} Window Segment",
      "wood",
      "{texture} glass_material",
      {kWindow},
      grid("{w}plank {w}plank hammer / xpanes:pane_flat {D} -", 1, "hammer"),
      {.mesh = "window_segment", .alpha = "blend"}}},
    {Kind::fitting,
     {"{wood}_window_segment_with_thick_slats",
      "{Wood} Window Segment With Thick Slats",
      "wood",
      "{texture} glass_material",
      {kWindow},
      grid("{w}plank {w}plank hammer / xpanes:pane_flat {w}plank {w}plank / {D} - -", 2, "hammer"),
      {.mesh = "window_segment_with_thick_slats", .alpha = "blend"}}},
    {Kind::fitting,
     {"{wood}_window_segment_with_thin_slats",
      "{Wood} Window Segment With Thin Slats",
      "wood",
      "{texture} glass_material",
      {kWindow},
      grid("{w}plank {w}plank hammer / xpanes:pane_flat {w}plank {D}", 1, "hammer"),
      {.mesh = "window_segment_with_thin_slats", .alpha = "blend"}}},
    {Kind::plain_door,
     {"{wood}_window_door",
      "{Wood} Window Door",
      "wood",
      "{texture} glass_material",
      {kWindowDoor},
      mix("{wood}_window_segment {wood}_window_segment {w}plank hammer {dye}", 1, "hammer"),
      {.mesh = "window_door", .alpha = "blend"}}},
    {Kind::plain_door,
     {"{wood}_window_door_with_thin_slats",
      "{Wood} Window Door With Thin Slats",
      "wood",
      "{texture} glass_material",
      {kWindowDoor},
      mix("{wood}_window_segment_with_thin_slats {wood}_window_segment_with_thin_slats {w}plank hammer {dye}", 1,
          "hammer"),
      {.mesh = "window_door_with_thin_slats", .alpha = "blend"}}},
};

// ---- Gates and single doors

constexpr const char* kGateTextures = "fence_chainlink dark_metal_rusty_fence wood metal_material";
// The low gate is mixed from two high ones, and the high one is cut from high_dark_rusty_fence, a
// piece that the fences code registers. Renaming either piece means changing the recipes that name
// it.
constexpr DoorRow kGates[] = {
    {Kind::gate,
     {"high_dark_rusty_gate",
      "High Dark Rusty Gate",
      "metal",
      kGateTextures,
      {kThin},
      grid("high_dark_rusty_fence steel_stripe - / steel_scissors - -", 1, "steel_scissors")}},
    {Kind::gate,
     {"dark_rusty_gate",
      "Dark Rusty Gate",
      "metal",
      kGateTextures,
      {{-0.5, -0.5, -0.5, 0.5, 0.5, -0.4}},
      mix("high_dark_rusty_gate high_dark_rusty_gate")}},
};
// These rows hold no placeholders, so they reach register_row without a FilledRow. In textures a
// space parts one tile from the next, and ^ lays one image over another. The brackets in the white
// pine glass door's textures keep [transform2, a half turn, to the hinges; without them the wood
// beneath would be turned too.
constexpr DoorRow kDoors[] = {
    {Kind::door,
     {"patterned_wooden_door",
      "Patterned Wooden Door",
      "wood",
      "modern_wooden_door_base^door_hinges jungle_wood",
      {kThick},
      grid("board plank steel_stripe / board plank steel_scissors", 1, "steel_scissors"),
      {.mesh = "modern_wooden_door"}}},
    {Kind::door,
     {"bathroom_door",
      "Bathroom Door",
      "wood",
      "white_pine_wood^door_hinges metal_material",
      {kThick},
      grid("pine_board pine_plank pine_plank / pine_board dye:white saw", 1, "saw")}},
    {Kind::door,
     {"white_pine_glass_door",
      "White Pine Glass Door",
      "wood",
      "white_pine_wood^(door_hinges^[transform2) gold_material glass_material",
      {kThick},
      grid("pine_plank pine_plank pine_plank / pine_plank dye:white hammer / xpanes:pane_flat xpanes:pane_flat -", 1,
           "hammer"),
      {.alpha = "blend"}}},
    {Kind::door,
     {"patterned_aspen_glass_door",
      "Patterned Aspen Glass Door",
      "wood",
      "pine_wood^door_hinges brass_material glass_material",
      {kThin},
      grid("aspen_board xpanes:pane_flat aspen_plank / aspen_board xpanes:pane_flat aspen_plank / "
           "steel_stripe hammer -",
           1, "hammer"),
      {.mesh = "pine_glass_door", .alpha = "blend"}}},
    {Kind::door,
     {"patterned_aspen_door",
      "Patterned Aspen Door",
      "wood",
      "pine_wood^door_hinges brass_material",
      {kThin},
      grid("aspen_board aspen_plank aspen_plank / aspen_board steel_stripe hammer", 1, "hammer"),
      {.mesh = "pine_door"}}},
    {Kind::door,
     {"pine_glass_door",
      "Pine Glass Door",
      "wood",
      "pine_wood2^door_hinges copper_material glass_material",
      {kThin},
      grid("pine_board pine_plank xpanes:pane_flat / pine_board steel_stripe hammer", 1, "hammer"),
      {.mesh = "dark_pine_glass_door", .alpha = "blend"}}},
    {Kind::locked,
     {"technical_locked_door",
      "Technical Locked Door",
      "metal",
      "metal_material2 metal_material metal_door_chainlink",
      {kThin},
      grid("steel_sheet chainlink steel_scissors / steel_sheet steel_sheet - / steel_sheet steel_sheet -"),
      {.mesh = "technical_door", .alpha = "blend"}}},
    {Kind::locked,
     {"metallic_locked_door",
      "Metallic Locked Door",
      "metal",
      "coarse_metal_material^door_hinges metal_material3 glass_material",
      {kThin},
      grid("coarse_steel_sheet coarse_steel_sheet steel_scissors / steel_stripe - -", 1, "steel_scissors"),
      {.mesh = "door_with_lock", .alpha = "blend"}}},
};

// ---- Sliding doors, and what goes over them

struct SlidingDoor {
  // One row yields two pieces, the leaf and its cornice, both crafted from the item in the field
  // named of. The pane field is the middle cell of the leaf's recipe, where "-" leaves the cell
  // empty.
  std::string_view name, material, textures, of, pane, cornice;
};
// The first row gives the leaf the recipe metal_bar - metal_bar / metal_bar xpanes:pane_flat
// metal_bar / - saw -. In the other two the centre stays empty, so the leaf takes four of its
// material and a saw.
constexpr SlidingDoor kSlidingDoors[] = {
    {"sliding_glass_door", "metallic", "metal_material5 glass_material", "metal_bar", "xpanes:pane_flat",
     "sliding_door_metal_cornice"},
    {"sliding_japanese_door", "wood", "aspen_wood cloth", "aspen_plank", "-", "sliding_door_aspen_cornice"},
    {"sliding_slotted_door", "wood", "wood", "plank", "-", "sliding_door_wooden_cornice"},
};
// The empty third field is the material, which register_sliding sets after filling. The mesh is
// named with its .obj extension and drawn at scale 1, unlike the meshes in the door tables above,
// which are given by bare name.
constexpr PieceRow kSliding = {"{name}",
                               "{Name}",
                               "",
                               "{textures}",
                               {{-0.5, -0.5, -0.44, 0.5, 1.5, -0.31}},
                               grid("{of} - {of} / {of} {pane} {of} / - saw -", 1, "saw"),
                               {.mesh = "{name}.obj", .alpha = "blend", .scale = 1}};
// One mesh serves the three cornices; only name, texture, material and recipe vary. The box runs
// from z = -0.5 to -0.25 and so spans the leaf's whole depth of -0.44 to -0.31.
constexpr PieceRow kCornice = {"{name}",
                               "{Name}",
                               "",
                               "{textures}",
                               {{-0.5, -0.5, -0.5, 0.5, -0.125, -0.25}},
                               grid("{of} {of} {of} / - saw -", 1, "saw"),
                               {.mesh = "sliding_door_cornice.obj", .scale = 1}};

// A fitting must not reach door_def's path, since it would then be registered as something that
// opens. The piece is built from the row first and moved into whichever call is taken, so it must
// not be used afterwards.
void register_row(Server& server, Kind kind, const PieceRow& row) {
  PieceDef piece = piece_of(row);
  if (kind == Kind::fitting)
    register_piece(server, std::move(piece));
  else
    register_door(server, std::move(piece), door_def(kind));
}

// Fills both templates from one row and registers the leaf before its cornice. The names and
// titles are local strings, not temporaries, so they are still alive when piece_of reads the
// filled rows, whether or not FilledRow copies them.
void register_sliding(Server& server, const SlidingDoor& row) {
  const std::string name(row.name), title = title_of(name), cornice(row.cornice), cornice_title = title_of(cornice);
  FilledRow leaf(kSliding,
                 {{"name", name}, {"Name", title}, {"textures", row.textures}, {"of", row.of}, {"pane", row.pane}});
  // Has to be set before piece_of reads the row, because the template leaves the material empty.
  leaf.material = row.material;
  // The definition is written out here instead of coming from door_def, as no Kind stands for
  // sliding. Its vel of 1.2 is far from the 70 and 90 used there, so do not carry figures over
  // from one to the other.
  register_door(server, piece_of(leaf), {.sliding = true, .pairs = true, .vel = 1.2, .sound = "furnex_drawer"});
  // The cornice takes only the leaf's first texture: "metal_material5 glass_material" is cut at
  // the space to "metal_material5". For "wood" there is no space, find returns npos, and substr
  // then keeps the whole string.
  FilledRow over(kCornice, {{"name", cornice},
                            {"Name", cornice_title},
                            {"textures", row.textures.substr(0, row.textures.find(' '))},
                            {"of", row.of}});
  over.material = row.material;
  register_piece(server, piece_of(over));
}

// Alias on the left, registered door on the right, both without the "furnex:" prefix. The
// right-hand names must match rows of kDoors exactly; note that pine_door leads to the aspen door.
constexpr std::pair<std::string_view, std::string_view> kOldNames[] = {
    {"wooden_door", "patterned_wooden_door"},
    {"pine_door", "patterned_aspen_door"},
    {"technical_door", "technical_locked_door"},
};

}  // namespace

// The kind is passed beside the piece because a filled row carries only the piece. Nine series
// rows times four woods give 36 registrations, of which 24 are fittings, 8 plain doors and 4 doors
// that pair.
void register_doors(Server& server) {
  for (const DoorRow& row : kGates) register_row(server, row.kind, row.piece);
  for (const DoorWood& wood : kDoorWoods) {
    // Kept in a local for the whole inner loop, so that each FilledRow can refer to it.
    const std::string title = title_of(wood.name);
    for (const DoorRow& row : kSeries)
      register_row(server, row.kind,
                   FilledRow(row.piece, {{"wood", wood.name},
                                         {"Wood", title},
                                         {"texture", wood.texture},
                                         {"handle", wood.handle},
                                         {"metal", wood.metal},
                                         {"w", wood.boards},
                                         {"dye", wood.dye},
                                         {"D", wood.dye.empty() ? "-" : wood.dye}}));
  }
  for (const DoorRow& row : kDoors) register_row(server, row.kind, row.piece);
  for (const SlidingDoor& row : kSlidingDoors) register_sliding(server, row);
  // Each pair makes two aliases, for the closed and the open form: furnex:pine_door leads to
  // furnex:patterned_aspen_door, and furnex:pine_door_open to furnex:patterned_aspen_door_open.
  // Without the second, a door placed open under the alias name would not resolve.
  for (const auto& [old, now] : kOldNames)
    for (const char* form : {"", "_open"})
      server.content.register_alias("furnex:" + std::string(old) + form, "furnex:" + std::string(now) + form);
}

}  // namespace furnex
