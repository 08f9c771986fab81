/*
 * Registers the shaped crafting recipes for guns, other weapons, ammunition and materials, which
 * are kept as short texts in constant tables. register_recipes() asks one setting per table and
 * passes the chosen tables to add(). For each entry add() puts the package's prefix before the
 * output, and has spelled_out() turn the short words of the rows into item names by way of kWords.
 * A new ingredient therefore needs an entry in kWords, or its full item name in the row.
 */
#include "gunvale/parts.h"

namespace gunvale {

using namespace engine;

namespace {

/// What the recipes call things by.
constexpr std::pair<std::string_view, std::string_view> kWords[] = {
    {"steel", "default:steel_ingot"},
    {"steelblock", "default:steelblock"},
    {"diamond", "default:diamond"},
    {"diamondblock", "default:diamondblock"},
    {"mese", "default:mese_crystal"},
    {"mese_fragment", "default:mese_crystal_fragment"},
    {"meseblock", "default:mese"},
    {"gold", "default:gold_ingot"},
    {"goldblock", "default:goldblock"},
    {"bronze", "default:bronze_ingot"},
    {"copper", "default:copper_ingot"},
    {"tin", "default:tin_ingot"},
    {"coal", "default:coal_lump"},
    {"cobble", "default:cobble"},
    {"planks", "default:wood"},
    {"tree", "group:tree"},
    {"wood", "group:wood"},
    {"stick", "group:stick"},
    {"black", "dye:black"},
    {"green", "dye:dark_green"},
    {"gunpowder", "tnt:gunpowder"},
    {"tnt", "tnt:tnt"},
    {"silver", "moreores:silver_ingot"},
    {"gunsteel", "gunvale:gunsteel_ingot"},
    {"ultra_gunsteel", "gunvale:ultra_gunsteel_ingot"},
    {"plastic", "gunvale:plastic_sheet"},
    {"power_core", "gunvale:gun_power_core"},
    {"deagle", "gunvale:deagle"},
    {"ak47", "gunvale:ak47"},
    {"grenade", "gunvale:40mm"},
};

// `output` lacks the "gunvale:" prefix and may carry a count after a space: "9mm 40" becomes
// "gunvale:9mm 40". In `rows` a slash parts the rows and a minus holds an empty place. Single
// spaces have to stand around each of them, since the text is split at spaces and a cell is
// replaced only if the whole of it is a known word.
struct Recipe {
  std::string_view output, rows;
};
// An output may appear more than once, and each entry is a recipe of its own: aa12, deagle, python
// and taurus can be made with gunsteel or with silver. Some guns are ingredients themselves, as
// the deagle amid eight gold ingots for the golden_deagle, or the ak47 in the rpk. Where a text
// runs over two literals, the first must end in a space, or two cells would grow into one.
constexpr Recipe kGuns[] = {
    {"aa12", "gunsteel steel steel / diamondblock steel plastic / steel black plastic"},
    {"aa12", "silver steel steel / diamondblock steel plastic / steel black plastic"},
    {"ak47", "diamond steel tree / tree meseblock steel / steel - tree"},
    {"awp", "gunsteel diamondblock gunsteel / gunsteel gunsteel gunsteel / green diamond plastic"},
    {"benelli", "gunsteel diamond steel / plastic diamond steel / - mese -"},
    {"beretta", "steel steel steel / - mese plastic / - - plastic"},
    {"m1991", "steel steel steel / - mese tree / - - tree"},
    {"deagle", "gunsteel gunsteel gunsteel / gunsteel diamond plastic / - - plastic"},
    {"golden_deagle", "gold gold gold / gold deagle gold / gold gold gold"},
    {"deagle", "silver silver silver / silver diamond plastic / - - plastic"},
    {"python", "gunsteel gunsteel gunsteel / - diamond tree / - mese tree"},
    {"python", "silver silver silver / - diamond tree / - mese tree"},
    {"g36", "diamond meseblock diamond / steel diamond steel / steel - steel"},
    {"glock17", "plastic plastic plastic / steel steel steel / - diamond plastic"},
    {"jackhammer", "- gunsteel gunsteel / meseblock steelblock diamondblock / - meseblock diamondblock"},
    {"kriss_sv", "plastic plastic plastic / gold mese plastic / plastic gold -"},
    {"laser_blaster", "steel power_core steel / gunsteel gunsteel gunsteel / - mese_fragment steel"},
    {"forcegun", "gunsteel diamondblock meseblock / gunsteel gunsteel gunsteel / - power_core steel"},
    {"laser_rifle",
     "ultra_gunsteel power_core ultra_gunsteel / power_core ultra_gunsteel gold / gold meseblock ultra_gunsteel"},
    {"laser_shotgun",
     "ultra_gunsteel power_core ultra_gunsteel / power_core power_core ultra_gunsteel / - ultra_gunsteel "
     "ultra_gunsteel"},
    {"luger", "- - mese_fragment / steel steel steel / - mese_fragment tree"},
    {"m16", "diamond steelblock steel / steel diamond steel / steel - steel"},
    {"m60", "diamond meseblock meseblock / steel steelblock steelblock / black diamond steel"},
    {"m79", "steel - mese / steelblock diamond tree / tree tree tree"},
    {"m200", "diamondblock steel diamondblock / steel steel steel / steel diamond steel"},
    {"makarov", "- steel steel / - mese_fragment tree / - - black"},
    {"milkor", "diamond steel diamond / steel steelblock steel / steel meseblock steel"},
    {"minigun", "- steelblock meseblock / diamondblock diamondblock diamondblock / steelblock steelblock steelblock"},
    {"mp5", "steel steel steel / steel diamond steel / steel plastic black"},
    {"thompson", "steel steel diamond / tree tree steel / steel diamond tree"},
    {"mp40", "steel steel steel / steel mese steel / steel mese_fragment -"},
    {"remington", "steel steel steel / tree mese tree"},
    {"rpg", "diamond steel - / steelblock tree diamondblock / diamond tree -"},
    {"rpk", "diamond ak47 - / steel steelblock tree / - diamond steel"},
    {"scar", "diamond meseblock meseblock / steel steel meseblock / plastic - mese"},
    {"spas12", "- steel steel / steel meseblock diamond / plastic diamond steel"},
    {"svd", "steel diamondblock steel / steel steel steel / tree diamond tree"},
    {"taurus", "gunsteel mese mese_fragment / gunsteel diamondblock gunsteel / - gunsteel plastic"},
    {"taurus", "silver mese mese_fragment / silver diamondblock silver / - silver plastic"},
    {"tec9", "plastic plastic plastic / steel steel steel / steel mese_fragment steel"},
    {"tmp", "steel steel steel / steel mese_fragment steel / - black steel"},
    {"ump", "steel steel steel / gunsteel diamond diamond / steel mese steel"},
    {"uzi", "steel steel steel / diamond plastic steel / - steel -"},
};

// The shuriken share one pattern, four pieces around an empty middle, and differ in what they
// yield: four wood give 20, four diamonds 69. "wood" takes anything of the group, while "planks"
// in the barrel asks for default:wood itself.
constexpr Recipe kOtherWeapons[] = {
    {"barrel", "planks gunpowder planks / planks tnt planks"},
    {"hand_grenade", "- - mese_fragment / steel gunpowder - / gunpowder gunpowder -"},
    {"javelin", "diamond steel - / steel - stick / - - stick"},
    {"wooden_shuriken 20", "- wood - / wood - wood / - wood -"},
    {"stone_shuriken 10", "- cobble - / cobble - cobble / - cobble -"},
    {"steel_shuriken 30", "- steel - / steel - steel / - steel -"},
    {"bronze_shuriken 35", "- bronze - / bronze - bronze / - bronze -"},
    {"golden_shuriken 42", "- gold - / gold - gold / - gold -"},
    {"mese_shuriken 55", "- mese - / mese - mese / - mese -"},
    {"diamond_shuriken 69", "- diamond - / diamond - diamond / - diamond -"},
};

// The number is what one crafting yields; the rocket has none and comes singly. Its "grenade" is
// the 40mm round from the entry before, not the hand grenade.
constexpr Recipe kAmmunition[] = {
    {"9mm 40", "steel - - / gunpowder - - / copper - -"},
    {"45acp 40", "- bronze - / gold gunpowder gold / - tin -"},
    {"10mm 60", "- bronze - / steel gunpowder steel / steel gunpowder steel"},
    {"357 15", "copper - - / gunpowder - - / gold - -"},
    {"50ae 15", "bronze coal bronze / gold gunpowder gold / gold gunpowder gold"},
    {"44 15", "bronze coal - / gunpowder - - / gold - -"},
    {"762mm 50", "bronze gunpowder bronze / gold gunpowder gold / gold gunpowder gold"},
    {"408cheytac 10", "bronze gunpowder bronze / gold gold gold / gold gunpowder gold"},
    {"556mm 90", "- gold - / gold gunpowder gold / gold gunpowder gold"},
    {"shell 12", "bronze steel bronze / bronze gunpowder bronze / gold gunpowder gold"},
    {"308winchester 15", "- steel - / bronze gunpowder bronze / gold gunpowder gold"},
    {"40mm 5", "- gold - / steel gunpowder steel / gunpowder bronze gunpowder"},
    {"rocket", "- - grenade / - gunpowder - / steel - -"},
};

// These build on one another: gunsteel goes into ultra gunsteel and the power core, and the power
// core into the generator. Guns use them too, so a change of price here reaches far into kGuns.
constexpr Recipe kMaterials[] = {
    {"generator", "gold gold gold / gunsteel power_core gunsteel / gunsteel gunsteel gunsteel"},
    {"gunsteel_ingot", "steel tin coal"},
    {"ultra_gunsteel_ingot", "- mese - / gold gunsteel gold / - diamond -"},
    {"plastic_sheet", "tree coal tree / coal tree coal"},
    {"gun_power_core",
     "gunsteel goldblock gunsteel / diamondblock meseblock diamondblock / gunsteel goldblock gunsteel"},
};

// "steel - tree" becomes "default:steel_ingot - group:tree". Slashes, minuses and words that
// kWords lacks stay as they are, so a misspelt word reaches shaped() unchanged.
std::string spelled_out(std::string_view rows) {
  std::vector<std::string> cells = split(rows, ' ');
  for (std::string& cell : cells)
    for (const auto& [word, item] : kWords)
      if (cell == word) {
        // The cell is overwritten while it is being compared, so the search has to end here; of
        // two entries for the same word the first would count.
        cell = item;
        break;
      }
  return join(cells, " ");
}

void add(Server& server, std::span<const Recipe> recipes) {
  for (const Recipe& recipe : recipes)
    server.hooks.register_craft(shaped("gunvale:" + std::string(recipe.output), spelled_out(recipe.rows)));
}

}  // namespace

// The settings are read once, when this is called, and each is on unless set otherwise. They don't
// depend on one another: with item crafting off, the guns still ask for gunsteel and plastic, but
// no recipe here makes them.
void register_recipes(Server& server) {
  if (server.settings.get_bool("gunvale_gun_crafting", true)) add(server, kGuns);
  if (server.settings.get_bool("gunvale_other_weapons_crafting", true)) add(server, kOtherWeapons);
  if (server.settings.get_bool("gunvale_ammo_crafting", true)) add(server, kAmmunition);
  if (server.settings.get_bool("gunvale_item_crafting", true)) add(server, kMaterials);
}

}  // namespace gunvale
