/*
 * Registers stairs of stone, metal and plastic, straight and spiral, along with the banisters for
 * metal and plastic. The tables are templates: words in braces are filled in by FilledRow for each
 * material, and the result goes through piece_of to register_piece. For each stone, register_stone
 * first has the base game's stairs mod make a stair and a slab, because the recipes of its own
 * segments start from that stair. register_planks does the same filling for sheets, and gives the
 * banister to register_banister with its variants.
 */
#include "stairs/stairs.h"

#include "furnex/decor_api/uses.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

/// Groups stand behind each row's piece: what banisters find beneath them.
struct StairRow {
  PieceRow piece;
  // Replaces the groups of the finished piece, even when nothing is given. The spiral base and the
  // segment with a banister leave it out, so they are no stairs to a banister.
  std::string_view groups{};
};
constexpr std::string_view kSpiral = "stair=1 spiral=1";

// Both have a lower half over the whole node and an upper half at the back. The spiral one cuts
// the upper step short at 0.25 to the right.
constexpr Boxes kLedgedBoxes = {{-0.5, -0.5, -0.5, 0.5, 0, 0.5}, {-0.5, 0, 0, 0.5, 0.5, 0.5}},
                kSpiralBoxes = {{-0.5, -0.5, -0.5, 0.5, 0, 0.5}, {-0.5, 0, 0, 0.25, 0.5, 0.5}};
// {s} is the stone's name, {S} its title and {block} the full block. The recipes build on each
// other: the spiral ledged segment takes the ledged segment and the spiral base of the same stone.
constexpr StairRow kOfStone[] = {
    {{"{s}_ledged_stair_segment",
      "{S} Ledged Stair Segment",
      "stone",
      "{s}_material",
      kLedgedBoxes,
      mix("stairs:stair_{s} hammer", 1, "hammer"),
      {.mesh = "ledged_stair_segment"}},
     "stair=1"},
    {{"spiral_{s}_stair_base",
      "Spiral {S} Stair Base",
      "stone",
      "{s}_material",
      {Box()},
      mix("{block} hammer", 1, "hammer"),
      {.mesh = "spiral_stair_base"}}},
    {{"spiral_{s}_stair_segment",
      "Spiral {S} Stair Segment",
      "stone",
      "{s}_material",
      kSpiralBoxes,
      mix("stairs:stair_{s} spiral_{s}_stair_base hammer", 1, "hammer"),
      {.mesh = "spiral_stair_segment"}},
     kSpiral},
    {{"spiral_{s}_ledged_stair_segment",
      "Spiral {S} Ledged Stair Segment",
      "stone",
      "{s}_material",
      kSpiralBoxes,
      mix("{s}_ledged_stair_segment spiral_{s}_stair_base hammer", 1, "hammer"),
      {.mesh = "spiral_ledged_stair_segment"}},
     kSpiral},
};

// Thin treads that get shorter as they go back, 0.95, 0.75 and 0.5 wide, to follow the turn. The
// pillar stands on the node's corner and reaches 0.05 beyond it on both sides.
constexpr Box kStep1 = {-0.5, -0.085, -0.5, 0.45, 0, -0.25}, kStep2 = {-0.5, -0.085, -0.25, 0.25, 0, 0},
              kStep3 = {-0.5, 0.415, 0, 0, 0.5, 0.5}, kPillar = {-0.55, -0.5, -0.55, -0.45, 0.5, -0.45};
// {p} is the material's name, {P} its title, {textures} its tiles and {of} the sheet it is made
// from. The last row needs {p}_banister, the name given in kBanister, so the two have to change
// together.
constexpr StairRow kOfPlanks[] = {
    {{"{p}_plank_stair_segment",
      "{P} Plank Stair Segment",
      "{p}",
      "{textures}",
      {{-0.5, -0.085, -0.5, 0.5, 0, 0}, {-0.5, 0.415, 0, 0.5, 0.5, 0.5}},
      grid("{of} {of} {of}"),
      {.mesh = "plank_stair_segment"}},
     "stair=1"},
    {{"spiral_{p}_plank_stair_segment",
      "Spiral {P} Plank Stair Segment",
      "{p}",
      "{textures}",
      {kStep1, kStep2, kStep3, kPillar},
      grid("{of} {of} {of} / {of} hammer -", 1, "hammer"),
      {.mesh = "spiral_plank_stair_segment"}},
     kSpiral},
    {{"spiral_{p}_plank_stair_segment_with_banister",
      "Spiral {P} Plank Stair Segment With Banister",
      "{p}",
      "{textures}",
      {{0.45, -0.49, -0.5, 0.6, 1.85, 0},
       {0.25, -0.49, 0, 0.5, 1.85, 0.25},
       {0, -0.49, 0.25, 0.25, 1.85, 0.5},
       {-0.5, -0.49, 0.45, 0, 1.85, 0.6},
       kStep1,
       kStep2,
       kStep3,
       kPillar},
      grid("{of} {of} {of} / {of} hammer {p}_banister", 1, "hammer"),
      {.mesh = "spiral_plank_stair_segment_with_banister"}}},
};
// A tenth thick and centred on the right edge, so half of it lies in the neighbouring node.
constexpr Box kRail = {0.45, -0.5, -0.5, 0.55, 0.5, 0.5};
constexpr PieceRow kBanister = {
    "{p}_banister",      "{P} Banister", "{p}",
    "{textures}",        {kRail},        grid("{of} {of} steel_scissors", 1, "steel_scissors"),
    {.mesh = "banister"}};

/// Those of plain stone take the place of the base game's, and look like the others.
void register_stone(Server& server, const std::string& name) {
  const Translator t("modern");
  // Plain stone has its block in the base game, the others in this mod: marble gives
  // furnex:marble_block.
  const std::string title = title_of(name), block = name == "stone" ? "default:stone" : "furnex:" + name + "_block";
  stairs::StairSetDef set;
  // The stairs mod builds its names from this: marble becomes stairs:stair_marble, which the
  // recipes in kOfStone ask for as stairs:stair_{s}.
  set.subname = name;
  set.recipeitem = block;
  set.groups = "cracky=3";
  set.images = {"furnex_" + name + "_material.png^[sheet:2x2:0,0"};
  set.description = t(title + " Stair");
  set.desc_slab = t(title + " Slab");
  set.sounds = server.packages.get<default_::Default>().node_sound_stone_defaults({});
  // Lines the texture up with the world's axes, so that the pattern runs on across neighbouring
  // stairs instead of turning with each one.
  set.worldaligntex = true;
  server.packages.get<stairs::Stairs>().register_stair_and_slab(set);

  for (const StairRow& row : kOfStone) {
    // For marble, "{s}_ledged_stair_segment" turns into "marble_ledged_stair_segment". A new
    // placeholder in kOfStone needs an entry here as well.
    const FilledRow own(row.piece, {{"s", name}, {"S", title}, {"block", block}});
    PieceDef piece = piece_of(own);
    piece.node.groups = row.groups;
    register_piece(server, std::move(piece));
  }
}

void register_planks(Server& server, std::string_view name, std::string_view textures, std::string_view of) {
  const std::string title = title_of(name);
  // One set of values for the stair rows and the banister, so both speak of the same material. For
  // metal, "{of} {of} {of}" asks for three coarse_steel_sheet.
  const auto fill = [&](const PieceRow& row) {
    return FilledRow(row, {{"p", name}, {"P", title}, {"textures", textures}, {"of", of}});
  };
  for (const StairRow& row : kOfPlanks) {
    const FilledRow own = fill(row.piece);
    PieceDef piece = piece_of(own);
    piece.material = name;
    piece.node.groups = row.groups;
    register_piece(server, std::move(piece));
  }
  const FilledRow own = fill(kBanister);
  PieceDef banister = piece_of(own);
  banister.material = name;
  // Each variant has a name, a mesh and boxes of its own. The right rail mirrors the left one, the
  // corner adds a second rail along the front, and the spiral's first two boxes start at -1, half
  // a node below its own.
  register_banister(server, std::move(banister),
                    {{"raised_left", "banister_raised_left", {kRail}},
                     {"raised_right", "banister_raised_right", {{-0.55, -0.5, -0.5, -0.45, 0.5, 0.5}}},
                     {"spiral",
                      "spiral_banister",
                      {{0.45, -1, -0.5, 0.6, 0.8, 0},
                       {0.25, -1, 0, 0.5, 0.8, 0.25},
                       {0, -0.5, 0.25, 0.25, 0.8, 0.5},
                       {-0.5, -0.5, 0.45, 0, 0.8, 0.6}}},
                     {"corner", "banister_corner", {kRail, {-0.5, -0.5, -0.55, 0.5, 0.5, -0.45}}}});
}

}  // namespace

void register_stairs(Server& server) {
  for (const char* name : {"stone", "marble", "granite"}) register_stone(server, name);
  // The last argument names the sheet used in the recipes, which need not resemble the material's
  // name.
  register_planks(server, "metal", "coarse_metal_material coarse_metal_material", "coarse_steel_sheet");
  register_planks(server, "plastic", "plastic_material gold_material", "plastic_sheet");
}

}  // namespace furnex
