/*
 * Keeps a table of the settings known by name and judges whether a key and its value make sense
 * together. Each row holds a key, the kind of value it takes, a value written as text and an
 * explanation; the rows are grouped by subject and the groups gathered in one list of sections.
 * Callers either get that whole list or hand in a key and a value and get back a complaint, empty
 * when there is none. For a complaint the key is looked up first, and only the kind found there
 * decides how the value is tested. All tables are constants, so nothing has to be set up before
 * the first call, and no call changes anything.
 */
#include "app/settings.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/text.h"
#include "engine/base/vec.h"

namespace {

using enum Setting::Kind;

// clang-format off
constexpr Setting kWorld[] = {
    {"creative_mode", yes_or_no, "no", "players take and place what they like"},
    {"enable_damage", yes_or_no, "yes", "players can be hurt"},
    {"day_seconds", number, "1200", "how long a day lasts"},
    {"static_spawnpoint", position, "", "where players start, X,Y,Z; unless it is set, the game looks for good land"},
    {"engine_spawn", yes_or_no, "no", "players start where the land generator says"},
    {"admin", text, "", "the player who gets every privilege"},
    {"chunksize", text, "5",
     "for a new world: its land is made in cubes of so many times 16 blocks, 1 to 10; under 5 the tallest jungle "
     "trees are missing"},
    {"active_block_range", number, "4", "how far around a player the world lives, in steps of 16 blocks"},
    {"loaded_block_range", number, "7", "how far around a player it stays loaded, in steps of 16 blocks"},
    {"max_objects_per_block", number, "99",
     "where so many things and creatures are close together, no more creatures of critterkit appear"},
    {"item_lifetime", number, "1200", "seconds until dropped items vanish; -1 for never"},
    {"movement_gravity", number, "9.81", "how fast things fall"},
    {"log_non_player_actions", yes_or_no, "no", "the log names what machines and creatures do, too"},
};

// `bones_mode` is text, so its three words are told only in the explanation: a word other than
// these draws no complaint here. As for the quarter, a `share_bones_time` of 1200 makes it 300
// seconds. That row says "the same" and so has to stay right behind the one it refers to.
constexpr Setting kLives[] = {
    {"enable_bed_respawn", yes_or_no, "yes", "the next life starts at the bed last slept in"},
    {"enable_bed_night_skip", yes_or_no, "yes", "sleeping makes it morning"},
    {"bones_mode", text, "bones",
     "at death, what you carry stays in bones; `drop` scatters it, `keep` lets you keep it"},
    {"bones_position_message", yes_or_no, "no", "tells the dead where their bones lie"},
    {"share_bones_time", number, "1200", "seconds until others may open your bones; 0 for never"},
    {"share_bones_time_early", number, "",
     "the same when you died on land that isn't yours; unless it is set, a quarter of `share_bones_time`"},
};

// `auto` needs no kind of its own, since the test for yes_or_no lets it pass. It does so for all
// keys of that kind, not just for the two whose explanations give it a meaning. `tnt_radius` is
// listed as text although a number stands beside it, so what is set there isn't tested for being
// one.
constexpr Setting kBaseGame[] = {
    {"enable_fire", yes_or_no, "auto", "fire spreads; `auto`: in a single player's world only"},
    {"disable_fire", yes_or_no, "no", "with `enable_fire` at `auto`, fire doesn't spread there either"},
    {"enable_tnt", yes_or_no, "auto", "TNT can be made and lit; `auto`: in a single player's world only"},
    {"tnt_radius", text, "3", "the crater of one block of TNT"},
    {"flame_sound", yes_or_no, "yes", "fire can be heard"},
    {"river_source_sounds", yes_or_no, "no", "still river water can be heard, too"},
    {"enable_weather", yes_or_no, "yes", "clouds and light change with the weather"},
    {"enable_lavacooling", yes_or_no, "yes", "lava turns to stone where it meets water"},
    {"enable_fence_tall", yes_or_no, "no", "nobody jumps over fences, walls and gates"},
    {"enable_stairs_replace_abm", yes_or_no, "no",
     "stairs and slabs that very old worlds placed upside down become those of today"},
    {"tabrix_progressive_mode", yes_or_no, "no",
     "the craft guide tells of a recipe only when you have held all that it takes"},
    {"tarnwick_game_smoke_test", yes_or_no, "no",
     "the server makes a piece of land and ends: a trial whether it starts"},
};

// The chances are counts of places, so a greater number makes creatures rarer: at one in 3000 rats
// are tried for 20 times as often as farm animals at one in 60000. Several explanations lean on
// the row above them ("its monsters", "none appears"), so rows can't be sorted or moved singly
// without changing what they say. A dot in a key is an ordinary character here, and the key is
// compared as a whole.
constexpr Setting kSpawning[] = {
    {"spawn_mobs", yes_or_no, "yes", "farm animals and wild ones of faunel appear by themselves"},
    {"faunel_common_chance", number, "60000", "farm animals appear in one of so many places"},
    {"faunel_ambient_chance", number, "9000", "birds, bats, fish and frogs appear in one of so many places"},
    {"faunel_pest_chance", number, "3000", "rats appear in one of so many places"},
    {"faunel_predator_chance", number, "45000", "hunters appear in one of so many places"},
    {"critterkit_spawn", yes_or_no, "yes", "creatures appear by themselves, whatever package they are from"},
    {"critterkit_spawn_protected", yes_or_no, "yes",
     "animals and monsters of critterkit appear on protected land, too"},
    {"critterkit_spawn_monster_protected", yes_or_no, "yes",
     "its monsters appear on protected land, too, if its animals may"},
    {"only_peaceful_mobs", yes_or_no, "no", "no monster of critterkit appears"},
    {"remove_far_mobs", yes_or_no, "yes",
     "its wild creatures are gone once nobody is near; `no` gives them three minutes"},
    {"mob_chance_multiplier", number, "1", "how much rarer creatures of critterkit come"},
    {"mob_active_limit", number, "0", "so many creatures of critterkit are awake at most; 0 for any number"},
    {"mob_nospawn_range", number, "12", "no creature of critterkit appears nearer to a player"},
    {"mob_area_spawn", yes_or_no, "no", "creatures of critterkit need room for their whole width to appear"},
    {"mob_height_fix", yes_or_no, "no", "creatures of critterkit are a block high at least"},
    {"mob_log_spawn", yes_or_no, "no", "the log tells of each creature of critterkit that appears"},
    {"velmora_protected_spawn", yes_or_no, "yes", "creatures of velmora appear on protected land, too"},
    {"velmora_min_abm_dist", number, "32", "no creature of velmora appears nearer to a player"},
    {"velmora_abr_limit", number, "24", "none appears where so many of its kind are in the active world"},
    {"velmora_mapblock_limit", number, "12", "none appears where so many things and creatures are close by"},
    {"convert_tamsel_items", yes_or_no, "no",
     "leather, meat, lasso, net, shears and name tags of critterkit become faunel's"},
    {"beastmere.trophies", yes_or_no, "yes", "hunters bring bodies home and make trophies of them"},
    {"beastmere.tundravegetation", yes_or_no, "yes", "shrubs grow on the tundra"},
};

// Rows that have no effect are listed all the same: without them, a configuration that sets such a
// key would be told that nobody reads it. The rows on finding a way have to keep their order,
// because "such a way", "they" and "the same" point back to earlier ones.
constexpr Setting kBehaviour[] = {
    {"enable_peaceful_player", yes_or_no, "no", "no creature of critterkit begins a fight with a player"},
    {"mob_difficulty", number, "1", "multiplies health and blows of critterkit's creatures"},
    {"critterkit_griefing", yes_or_no, "yes", "creatures of critterkit eat, dig and blow up blocks"},
    {"critterkit_drop_items", yes_or_no, "yes", "creatures of critterkit leave things when they die"},
    {"critterkit_attack_velmora", yes_or_no, "no", "creatures of critterkit hunt those of velmora"},
    {"critterkit_can_hear", yes_or_no, "yes", "creatures of critterkit hear sounds"},
    {"critterkit_can_hear_node", yes_or_no, "no", "blocks hear sounds, if they are made to"},
    {"critterkit_disable_blood", yes_or_no, "no", "blows draw no blood"},
    {"critterkit_disable_damage_kb", yes_or_no, "no", "hard blows push no farther than soft ones"},
    {"mob_hit_effect", yes_or_no, "no", "a creature that is hit flashes"},
    {"mob_infotext", yes_or_no, "yes", "health and owner are told of the creature that one looks at"},
    {"mob_smooth_rotate", yes_or_no, "yes", "creatures turn smoothly"},
    {"mob_node_timer_interval", number, "0.25", "seconds between two looks of a creature at what is around it"},
    {"mob_main_timer_interval", number, "1", "seconds between two decisions of a creature"},
    {"mob_pathfinding_enable", yes_or_no, "yes", "hunters look for a way round what is between"},
    {"mob_pathfinding_max_jump", number, "4", "has no effect: a way leads up one block at a time"},
    {"mob_pathfinding_max_drop", number, "6", "how many blocks down such a way may lead at once"},
    {"mob_pathfinding_searchdistance", number, "16", "how far around they look for it"},
    {"mob_pathfinding_stuck_timeout", number, "3", "seconds without getting nearer, until they look for a way"},
    {"mob_pathfinding_stuck_path_timeout", number, "5", "the same on a way that they found"},
    {"mob_pathfinding_algorithm", text, "A*_noprefetch", "has no effect: there is one way to search"},
    {"velmora_a_star_alloted_time", number, "500",
     "microseconds that a creature's search for a path may take in one step"},
    {"velmora_theta_star_alloted_time", number, "700", "the same for a search that cuts corners"},
};

// Rates stand beside the switches that they belong to, but nothing here ties the two together:
// `cavern_spawn_rate` is judged alone and draws no complaint while `cavern_spawning` is at `no`.
constexpr Setting kDragons[] = {
    {"nest_spawning", yes_or_no, "yes", "old dragons' nests lie on high ground"},
    {"nest_spawn_rate", number, "128", "nests are tried in one of so many chunks of new land"},
    {"cavern_spawning", yes_or_no, "no", "old dragons' caverns lie deep in the ground"},
    {"cavern_spawn_rate", number, "128", "caverns are tried in one of so many chunks of new land"},
    {"simple_spawning", yes_or_no, "no", "wild dragons appear by themselves"},
    {"simple_spawn_rate", number, "80000", "wild dragons appear in one of so many places"},
    {"wyvern_jungle_spawn_rate", number, "60000", "wyverns of the rainforests appear in one of so many places"},
    {"dragon_terrain_destruction", yes_or_no, "no", "dragons break through what stands in their way"},
    {"register_stairs", yes_or_no, "yes",
     "there are stairs and slabs of what dragons scorch and freeze, and of dragonstone"},
    {"skytrove.clear_biomes", yes_or_no, "no", "the land has no biomes but those of the floatlands"},
    {"skytrove.clear_decos", yes_or_no, "no", "the land has no plants but those of the floatlands"},
    {"skytrove.clear_ores", yes_or_no, "no", "the land has no ores but those of the floatlands"},
};

// `hamletry_owner_protection` has to be text although `true` and `false` are among its values. As
// yes_or_no it would have `ignore` and the names of players refused, for these aren't among the
// words of that kind.
constexpr Setting kVillagers[] = {
    {"hamletry_enable_spawn", yes_or_no, "no",
     "villagers appear by themselves near trees and herbs, and work for whoever has a sceptre"},
    {"hamletry_owner_protection", text, "false",
     "what villagers may change on protected land: nothing; `true`, what their owner may; `ignore`, everything; "
     "any other word, what the player WORD:OWNER may"},
    {"hamletry_enable_debug_tools", yes_or_no, "no", "there is a tool that shows neighbours in wood"},
};

// The two efficiencies are in percent, 300 being a factor of 3 and 40 one of 0.4, while the
// multipliers are factors already, such as 1.75. Whoever changes a row has to keep to its unit, as
// the kind is a number in both cases and the test can't tell them apart.
constexpr Setting kWeapons[] = {
    {"gunvale_handguns", yes_or_no, "yes", "there are handguns"},
    {"gunvale_revolvers", yes_or_no, "yes", "there are revolvers"},
    {"gunvale_machine_pistols", yes_or_no, "yes", "there are machine pistols"},
    {"gunvale_smgs", yes_or_no, "yes", "there are submachine guns"},
    {"gunvale_assault_rifles", yes_or_no, "yes", "there are assault rifles"},
    {"gunvale_rifles", yes_or_no, "yes", "there are rifles"},
    {"gunvale_heavy_machineguns", yes_or_no, "yes", "there are heavy machine guns"},
    {"gunvale_shotguns", yes_or_no, "yes", "there are shotguns"},
    {"gunvale_auto_shotguns", yes_or_no, "yes", "there are automatic shotguns"},
    {"gunvale_power_weapons", yes_or_no, "yes", "there are power weapons"},
    {"gunval_forceguns", yes_or_no, "yes", "there are force guns"},
    {"gunvale_explosives", yes_or_no, "yes", "there are explosives"},
    {"gunvale_javelins", yes_or_no, "yes", "there are javelins"},
    {"gunvale_shurikens", yes_or_no, "yes", "there are shurikens"},
    {"minigun_aswell", yes_or_no, "no", "there is the minigun"},
    {"gunvale_gun_crafting", yes_or_no, "yes", "guns can be crafted"},
    {"gunvale_other_weapons_crafting", yes_or_no, "yes", "weapons other than guns can be crafted"},
    {"gunvale_ammo_crafting", yes_or_no, "yes", "rounds can be crafted"},
    {"gunvale_item_crafting", yes_or_no, "yes", "the parts of guns and rounds can be crafted"},
    {"gunvale_infinite_ammo", yes_or_no, "no", "loading a gun uses up no rounds"},
    {"gunvale_gun_wear", yes_or_no, "yes", "guns wear out"},
    {"gunvale_door_breaking", yes_or_no, "yes", "shots break wooden doors"},
    {"gunvale_glass_breaking", yes_or_no, "yes", "shots break glass"},
    {"gunvale_bullet_ricochet", yes_or_no, "yes", "shots bounce off steel"},
    {"gunvale_bullet_lifetime", number, "10", "seconds that a shot flies"},
    {"gunvale_player_dmg_multiplier", number, "1", "how hard shots hit players"},
    {"gunvale_headshot_dmg_multiplier", number, "1.75", "how much harder they hit players' heads"},
    {"gunvale_mob_dmg_multiplier", number, "1", "how hard shots hit everything else"},
    {"gunvale_max_gun_efficiency", number, "300", "how good one gets with a weapon, in percent"},
    {"gunvale_min_gun_efficiency", number, "40", "how bad one gets without practice, in percent"},
    {"gunvale_animate_empty_shells", yes_or_no, "yes", "empty shells fly out of guns"},
    {"gunvale_impact_particles", yes_or_no, "yes", "smoke and splinters show where shots hit"},
    {"gunvale_bloodyness", number, "10", "how much blood a shot draws"},
};

// The last two rows hold choices made in the menu rather than switches. They are listed so that
// their keys are known when they turn up among the settings; being text, they pass with whatever
// was chosen.
constexpr Setting kMenu[] = {
    {"enable_esc_dialog", yes_or_no, "no", "the menu asks before it closes"},
    {"packvault_enable_updates_indicator", yes_or_no, "no", "the menu counts the updates for mods in their tab's name"},
    {"show_technical_names", yes_or_no, "no", "the menu lists packages by their technical names"},
    {"touch_gui", yes_or_no, "no", "the menu's dialogs are large enough for fingers"},
    {"menu_last_game", text, "", "the game that the menu shows first: the one chosen last"},
    {"texture_path", text, "", "the texture pack chosen in the menu"},
};

// A table counts only once it is named here: its keys are unknown to the search below, and missing
// from the list that callers get, until then. The order is that in which callers see the sections
// and also that of the search, so if a key stood in two tables, the row in the earlier one would
// be found.
constexpr SettingSection kSections[] = {
    {"The world", kWorld},
    {"Beds and bones", kLives},
    {"Fire, weather and the rest of the base game", kBaseGame},
    {"Which creatures appear", kSpawning},
    {"How creatures behave", kBehaviour},
    {"Dragons and floatlands", kDragons},
    {"Villagers", kVillagers},
    {"Weapons", kWeapons},
    {"The menu", kMenu},
};
// clang-format on

const Setting* find_setting(std::string_view key) {
  // Goes through the sections one by one and compares whole keys, capitals included, so `Admin`
  // doesn't find `admin`. What is returned points into the constant tables; it stays valid as long
  // as the program runs and nobody has to free it.
  for (const SettingSection& section : kSections)
    if (const auto found = std::ranges::find(section.settings, key, &Setting::key); found != section.settings.end())
      return &*found;
  // No section has the key. Callers must test for this before they read the kind.
  return nullptr;
}

// Tells what a value should have been, or null when it fits, so a result that isn't null means
// failure. The words are worded to go into the middle of the complaint, after "takes", and a new
// kind needs words that fit there as well.
const char* expected(Setting::Kind kind, std::string_view value) {
  // Compared with a value already in small letters, so a word added here with a capital would
  // never match.
  static constexpr std::string_view kWords[] = {"true", "yes", "on", "1", "y", "false", "no", "off", "0", "n", "auto"};
  // Makes ` Yes ` count as `yes`. Only the yes_or_no case uses this form; the parsers for numbers
  // and positions get the value as it came.
  const std::string word = engine::lower(engine::trim(value));
  // There is no default case, so that a compiler that warns of unhandled enumerators can point
  // here when a kind is added.
  switch (kind) {
    case yes_or_no:
      return std::ranges::count(kWords, word) ? nullptr : "yes or no";
    // Only whether the text can be read as a number matters. The number itself is dropped and no
    // range is tested, which lets -1 stand for "never" in `item_lifetime`.
    case number:
      return engine::parse_number(value) ? nullptr : "a number";
    case position:
      return engine::parse_pos(value) ? nullptr : "a position X,Y,Z";
    // Whatever is written will do, even where the explanation names certain words.
    case text:
      return nullptr;
  }
  // Reached only with a kind that no case names; such a value is let through without complaint.
  return nullptr;
}

}  // namespace

// A view of the constant sections, not a copy: it costs nothing to call and stays valid for the
// whole run.
std::span<const SettingSection> all_settings() { return kSections; }

// The order of the tests matters: keys that belong to a creature are let through first, then the
// key has to be known, and only then is there a kind to test the value against. The result is a
// sentence for a person to read, without a full stop, and nothing is thrown or logged here for a
// bad setting.
std::string setting_complaint(std::string_view key, std::string_view value) {
  // A colon anywhere in the key is enough. This has to come before the search, as none of the
  // tables has a key with a colon and each of these would be reported as unknown. Their values
  // aren't tested either.
  if (key.find(':') != key.npos) return {};  // a creature's own
  const Setting* const setting = find_setting(key);
  // A mistyped key ends up here: `enable_fyre` gives "nobody reads the setting enable_fyre".
  // Returning now also keeps the null pointer from being used below.
  if (!setting) return fmt::format("nobody reads the setting {}", key);
  // With `day_seconds` set to `soon`, the kind is number, the parser finds none, and the text
  // becomes: the setting day_seconds takes a number, not "soon". The value is quoted as it was
  // given, with its blanks and capitals, so that it can be found again where it was written.
  if (const char* const kind = expected(setting->kind, value))
    return fmt::format("the setting {} takes {}, not \"{}\"", key, kind, value);
  // An empty text means that there is nothing to complain of, just as for the keys with a colon.
  return {};
}
