// Which colours a name tells of: materials, trees, dyes.
#include "web/paint/palette.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>

namespace web {
namespace {

// Finds the colour that a texture's name tells of, by looking its words up in fixed tables.
// colour_of hands leaves and trunks to colour_of_tree, then asks dyes, materials and sheens until
// one answers, and falls back on a tree's wood. Dyes, dark and light are matched by says, which
// wants a word standing by itself; the other tables go through tells, which also takes a piece of
// a longer word. Tables are searched from the top, so the order of their rows matters. Ramp
// spreads one colour into seven shades, from which colour_of takes its dark and light variants.
struct Material {
  std::string_view words;
  uint32_t rgb;
};

// Three colours as 0xRRGGBB, of which colour_of_tree returns the one for its TreePart.
struct Tree {
  std::string_view words;
  uint32_t wood, bark, leaves;
};

// The first row that a name tells of decides.
constexpr Tree kTrees[] = {
    {"acacia", 0xb9714a, 0x8b8074, 0x93a04c},
    {"aspen", 0xd6cbab, 0xdad7ca, 0x93b04e},
    {"redwood", 0x9c5640, 0x7d4a38, 0x4d7d4a},
    {"paleooak", 0xc2a173, 0x8d8068, 0x7f9c4a},
    {"joshua", 0xc9a866, 0x9c845e, 0x8aa25c},
    {"paleopine", 0xb98a58, 0x84624a, 0x5c8a56},
    {"clubmoss", 0x8fa062, 0x6f7d4c, 0x5f9a48},
    {"conifere", 0xa97e62, 0x6d5444, 0x3f7d58},
    {"paleopalm", 0xcdb684, 0x9a8660, 0x6aa443},
    {"coldsteppe_pine2 coldsteppe2", 0xc99f6c, 0x7c6652, 0x54806a},
    {"coldsteppe_pine3 coldsteppe3", 0xb5a283, 0x8a8076, 0x6d8f7a},
    {"coldsteppe", 0xd5b98a, 0x6e5a4a, 0x47705a},
    {"white_pine", 0xe4d9c0, 0x77573e, 0x44705a},
    {"pine", 0xd3b17b, 0x77573e, 0x44705a},
    {"jungle", 0x8d5c3b, 0x75634a, 0x47873a},
    {"blueberry", 0xa87d50, 0x715640, 0x4c7f4a},
    {"", 0xa87d50, 0x715640, 0x5b8c40},
};

// colour_of looks here first for dragon eggs, hides, wool, dyes and concrete, but last for other
// names. Gold, silver and bronze stand in kMaterials too, with slightly different values: gold is
// 0xe9bf4c on a dragon egg and 0xf2cb4f from the other table.
constexpr Material kSheens[] = {
    {"sapphire", 0x3d5fb5}, {"slate", 0x66707f}, {"silver", 0xcfd4dc}, {"gold", 0xe9bf4c}, {"bronze", 0xb97c48},
};

// These are words of their own: nothing is red because it is scorched or chequered.
constexpr Material kDyes[] = {
    {"dark_green darkgreen", 0x3a6a35},
    {"dark_grey dark_gray", 0x565960},
    {"light_blue", 0x8fbfe0},
    {"white", 0xeeedea},
    {"black", 0x34343c},
    {"magenta", 0xc8509a},
    {"orange", 0xe18a3a},
    {"yellow", 0xeccb4b},
    {"green", 0x659a45},
    {"cyan turquoise", 0x3f9ea6},
    {"blue", 0x4a66b4},
    {"violet purple", 0x8558ae},
    {"pink", 0xeda3b6},
    {"brown", 0x825a3c},
    {"beige", 0xdccdaa},
    {"grey gray", 0x93959b},
    {"red", 0xc24038},
};

// tells matches pieces of words, so a row must stand above those whose words its own contain:
// `silver_sandstone` before `sandstone`, that before `sand`, and `ultra_gunsteel` before
// `gunsteel` before `steel`. Placed below, it would not be reached. `mossy` leads so that mossy
// cobble does not fall to `_moss` or `cobble`.
constexpr Material kMaterials[] = {
    {"mossy", 0x8a8f8c},
    {"scorched", 0x4d4340},
    {"frozen", 0xa9cdea},
    {"xpanes_edge$", 0xcfe2e6},
    {"xpanes_bar xpanes_door xpanes_trap", 0xa9adb5},
    {"waterlily", 0x5d9a4c},
    {"gunpowder", 0x57545c},
    {"coral_skeleton", 0xe3ddcf},
    // Liquids and fire.
    {"lava", 0xe8742c},
    {"river_water", 0x4d92bd},
    {"water leakage", 0x3f74b4},
    {"furnex_oil consolidated_oil", 0x34303a},
    {"milk", 0xf3f0e6},
    {"basic_flame flame_anim torch", 0xf5a43c},
    {"tea$", 0xa8602c},
    // Soils and what lies on them.
    {"rainforest_litter", 0x6d7f3c},
    {"coniferous_litter", 0x8a6b42},
    {"paleojungle_litter ferngrass", 0x5c8c3a},
    {"giantforest_litter", 0x8c7443},
    {"coldsteppe_litter", 0xb7b48a},
    {"paleodesert_litter", 0xc29a5a},
    {"litter", 0x877245},
    {"guano", 0xd9d3bd},
    {"nest$ anthil termitemould", 0x9a7449},
    {"straw hay thatch", 0xd9bb5f},
    {"desert_sand_soil", 0xc49560},
    {"dry_dirt", 0xae8d62},
    {"dirt soil", 0x8a6644},
    {"permafrost", 0x8d8078},
    {"_moss", 0x7c9a4a},
    {"clay_brick", 0xb4654c},
    {"clay", 0xa3a9b5},
    {"snow", 0xe4ecf5},
    {"default_ice", 0xa9cdea},
    {"dry_grass dry_shrub marram", 0xc6b063},
    {"puzzlegrass", 0x5f9c4c},
    {"coldsteppe_grass coldsteppe_shrub", 0x9aa66a},
    {"tundrashrub", 0x8f9a55},
    {"giantforest_grass", 0x75a04a},
    {"junglegrass", 0x5f9a3e},
    {"grass", 0x7aa64b},
    {"fern smallpalm", 0x5f9447},
    {"kelp", 0x4a7d48},
    {"papyrus", 0x93b256},
    {"cactus", 0x6a9a4a},
    {"vines", 0x55843f},
    // Stones.
    {"desert_sandstone", 0xd09a63},
    {"silver_sandstone", 0xc9c6bd},
    {"sandstone", 0xdcc896},
    {"desert_sand", 0xd9a76c},
    {"silver_sand", 0xcfccc2},
    {"sand", 0xe3d3a0},
    {"gravel", 0x96908b},
    {"desert_cobble desert_stone", 0xab7259},
    {"obsidian_glass", 0x4a4566},
    {"obsidian", 0x342f47},
    {"granite", 0xb3887c},
    {"marble", 0xe6e3de},
    {"dragonstone_block_ice dragonstone_bricks_ice forge_ice", 0x8fb4d0},
    {"dragonstone forge_fire", 0x6b4a48},
    {"basalt asphalt flint", 0x4f4e57},
    {"quartz chalk plaster", 0xece7df},
    {"rock2", 0xa59a8c},
    {"rock", 0x7f8790},
    {"concrete$", 0xb9b5ab},
    // Metals and gems.
    {"diamond", 0x7fdbe0},
    {"ruby", 0xb83a52},
    {"emerald", 0x45a56c},
    {"amethyst", 0x9a70c4},
    {"mese", 0xecd94a},
    {"gold", 0xf2cb4f},
    {"brass", 0xd7b356},
    {"silver", 0xd3d8de},
    {"ultra_gunsteel", 0x5a4f8a},
    {"gunsteel", 0x6d7480},
    {"fire_draconic_steel steel_ingot_fire", 0xc0624a},
    {"ice_draconic_steel steel_ingot_ice", 0x7eb2da},
    {"coarse_metal", 0x8c9097},
    {"rusty", 0x8d5b40},
    {"steel metal chainlink knob hinges", 0xc3c8cf},
    {"iron", 0xdfc3ae},
    {"copper", 0xd6703c},
    {"bronze", 0xc4834a},
    {"tin_ tin$", 0xc9d3d6},
    {"coal", 0x3b3a42},
    {"wolfram", 0x7d8a78},
    {"zinc", 0xb4c4d4},
    // Made things.
    {"terracotta_material", 0xf6dcb0},
    {"terracotta", 0xc07a55},
    {"porcelain plate", 0xf2f0ea},
    {"wax", 0xf0e3bc},
    {"cheese", 0xf0c64f},
    {"paper napkin", 0xf3efe4},
    {"envelope", 0xcdcdcd},
    {"carts_", 0xa8a29c},
    {"furnace", 0x8b8b90},
    {"tnt", 0xcf4a3a},
    {"bone ivory tusk trophy_base", 0xe9e2cd},
    {"cotton", 0xf4f2ea},
    {"wheat bread", 0xdab75a},
    {"apple", 0xcf4238},
    {"blueberr", 0x5062a8},
    {"meat_raw", 0xd0605a},
    {"meat", 0x9c5c38},
    {"egg", 0xf1e6cf},
    {"glass bulb_ gloss", 0xd3e9ee},
    {"waspnest", 0xb9a888},
    {"pinecone oaknut nuts root", 0x95683f},
    {"tinderfungus", 0xb48a5c},
    {"bulbouschervil", 0x9aa45e},
    {"darkceladon", 0x5f9c88},
    {"darksea", 0x3f6f8c},
    {"light_material light_tile", 0xeeedea},
    {"rose", 0xc24038},
    {"viola", 0x8558ae},
    {"stone stones cobble", 0x8d8f96},
    {"brick", 0xb0624c},
    {"cloud", 0xf7f9fc},
    {"wool cloth rug shred", 0xe9e6de},
    {"plastic", 0xe4e4e2},
    {"lamp lantern", 0xf7d88c},
    {"hardboard laminate parquet", 0xb98f5f},
    {"linoleum", 0xa8b08c},
    {"microwave_interior", 0x33363f},
    {"microwave fridge", 0xdfe2e4},
    {"cooker digital_dial hood", 0x4a4c54},
    {"spawner", 0x3e4a5c},
    {"crate barrel", 0x9d7748},
    {"bed_ beds", 0xb5463e},
    {"sofa", 0x8a5c4a},
    {"vessels", 0xa87d50},
    {"skeleton", 0xded6c6},
    // Animals, whose skins and stuffed heads furnish houses.
    {"polarbear", 0xefece2},
    {"panda", 0xe9e7e2},
    {"bear", 0x7a5338},
    {"tiger", 0xdd8b3e},
    {"snowleopard", 0xd8d5cc},
    {"yak", 0x4d3c34},
    {"muskox", 0x5c4535},
    {"moose", 0x6d4f3a},
    {"reindeer", 0xa08a74},
    {"gnu", 0x6f6460},
    {"camel", 0xcda46c},
    {"kangaroo", 0xb98358},
    {"hyena", 0xa9946e},
    {"crocodile", 0x6c8048},
    {"monitor", 0x8a845a},
    {"elephant", 0x97949a},
    {"hippo", 0x8a7580},
    {"seal", 0x7d828c},
    {"shark", 0x7f93a4},
    {"boarpelt boartrophy", 0x665044},
    {"wolverine", 0x54402f},
    {"vulture", 0x5a4a44},
    {"owl", 0xab8c66},
    {"blackbird", 0x3a3a44},
    {"anteater", 0x7d7268},
};

/// Whether a name has one of the words, which are parted by blanks, as a word of its own.
bool says(std::string_view name, std::string_view words) {
  // A hit at the start of the name asks for at - 1 with at = 0, which wraps to a huge size_t and
  // so counts as no letter. Digits, underscores and dots part words as well, so `red` is found in
  // `wool_red.png`.
  const auto is_letter = [&](size_t at) { return at < name.size() && name[at] >= 'a' && name[at] <= 'z'; };
  while (!words.empty()) {
    const std::string_view word = words.substr(0, words.find(' '));
    words.remove_prefix(std::min(word.size() + 1, words.size()));
    // The search goes on after a hit inside another word: in `chequered_red` the first `red`
    // follows an e and is passed over, the second follows an underscore and counts.
    for (size_t at = name.find(word); at != name.npos; at = name.find(word, at + 1))
      if (!is_letter(at - 1) && !is_letter(at + word.size())) return true;
  }
  return false;
}

}  // namespace

// Part 0 gives `from`, part 1 gives `to`, and alpha is blended like the rest. Outside that range a
// channel can leave 0 to 255, and Colour's cast to uint8_t would wrap it.
Colour mix(Colour from, Colour to, double part) {
  const auto between = [&](uint8_t a, uint8_t b) { return int(std::lround(a + (b - a) * part)); };
  return {between(from.r, to.r), between(from.g, to.g), between(from.b, to.b), between(from.a, to.a)};
}

// Contrast scales how far the shades move from the base; at 0 they would be equal. The largest
// part is 0.48, so a contrast up to about 2 keeps mix within its range.
Ramp::Ramp(Colour base, double contrast) {
  constexpr Colour kDusk{36, 30, 66}, kSun{255, 247, 214};
  // Indexes 0 to 6 are the levels -3 to 3. The 0 in the middle leaves level 0 exactly the base, so
  // a painter can rebuild a ramp from its own [0] with another contrast.
  constexpr double kParts[] = {0.46, 0.29, 0.13, 0, 0.12, 0.27, 0.48};
  for (int i = 0; i < 7; ++i) {
    shades_[i] = mix(base, i < 3 ? kDusk : kSun, kParts[i] * contrast);
    // Dusk and sun are opaque, so mix would have pulled a see-through base towards opaque.
    shades_[i].a = base.a;
  }
}

bool tells(std::string_view name, std::string_view words) {
  // An empty list fits any name, which makes the last row of kTrees the catch-all.
  if (words.empty()) return true;
  // Cut off first, or a word with `$` could not match the end of a file's name.
  if (name.ends_with(".png")) name.remove_suffix(4);
  while (!words.empty()) {
    const size_t end = std::min(words.find(' '), words.size());
    std::string_view word = words.substr(0, end);
    words.remove_prefix(std::min(end + 1, words.size()));
    // `tea$` fits `cup_tea.png` but not `steak.png`, while a plain `tea` would fit both.
    if (word.ends_with('$') ? name.ends_with(word.substr(0, word.size() - 1)) : name.find(word) != name.npos)
      return true;
  }
  return false;
}

std::optional<Colour> dye_in(std::string_view name) {
  // Rows of two words such as `dark_green` stand above `green`, since the underscore before
  // `green` would let the shorter one match too.
  for (const Material& dye : kDyes)
    if (says(name, dye.words)) return Colour(dye.rgb);
  return {};
}

bool is_material(std::string_view word) {
  // The catch-all tree has empty words and would make a material of any word, so it is left out
  // here. Dyes and sheens are not asked.
  const auto is_told = [&](const auto& row) { return !row.words.empty() && tells(word, row.words); };
  return std::ranges::any_of(kMaterials, is_told) || std::ranges::any_of(kTrees, is_told);
}

Colour colour_of_tree(std::string_view name, TreePart part) {
  // `coldsteppe_pine2` also holds `coldsteppe` and `pine`, hence its place above both. The last
  // row fits whatever is left, so the loop finds a tree for any name.
  for (const Tree& tree : kTrees)
    if (tells(name, tree.words))
      return Colour(part == TreePart::wood ? tree.wood : part == TreePart::bark ? tree.bark : tree.leaves);
  // Reached only if the catch-all row were taken away; the colour would then be opaque black.
  return {};
}

Colour colour_of(std::string_view name) {
  if (tells(name, "leaves needles sapling")) return colour_of_tree(name, TreePart::leaves);
  // Frozen and scorched trunks go on to kMaterials, whose rows for them would otherwise be lost
  // under the bark of their tree.
  if (tells(name, "tree trunk stem log_") && !tells(name, "frozen scorched"))
    return colour_of_tree(name, TreePart::bark);
  // An empty result, rather than a default colour, lets the next table be tried.
  const auto look_in = [&](std::span<const Material> rows) -> std::optional<Colour> {
    for (const Material& row : rows)
      if (tells(name, row.words)) return Colour(row.rgb);
    return {};
  };
  // These are nothing but their dye.
  std::optional<Colour> found;
  // Asked before kMaterials, because `dragon_egg_sapphire` would otherwise take the pale colour of
  // the `egg` row.
  if (tells(name, "wool_ dye_ dragon_egg dragonhide concrete")) found = look_in(kSheens);
  if (!found) found = dye_in(name);
  // In `concretered` the e before `red` hides the dye from says. Past the 8 letters of `concrete`
  // the rest starts with `red`, and the dye is found.
  if (const size_t at = name.find("concrete"); !found && at != name.npos) found = dye_in(name.substr(at + 8));
  if (!found) found = look_in(kMaterials);
  if (!found) found = look_in(kSheens);
  const Colour colour = found ? *found : colour_of_tree(name, TreePart::wood);
  // `dark_green`, `light_blue` and the greys have rows of their own in kDyes and would be shaded
  // twice.
  if (!says(name, "dark light") || says(name, "dark_green dark_grey dark_gray light_blue")) return colour;
  // `dark_blue` finds blue, (74, 102, 180), and level -2 moves it 0.29 of the way to dusk: (63,
  // 81, 147).
  return Ramp(colour)[says(name, "dark") ? -2 : 2];
}

}  // namespace web
