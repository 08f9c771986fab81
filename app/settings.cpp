#include "app/settings.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/text.h"
#include "engine/base/vec.h"

namespace {

enum class Kind { yes_or_no, number, position, text };

struct Setting {
  std::string_view key;
  Kind kind;
};

/// All settings that somebody reads. The README says what each does.
const Setting kSettings[] = {
    {"active_block_range", Kind::number},
    {"admin", Kind::text},
    {"beastmere.trophies", Kind::yes_or_no},
    {"beastmere.tundravegetation", Kind::yes_or_no},
    {"bones_mode", Kind::text},
    {"bones_position_message", Kind::yes_or_no},
    {"cavern_spawn_rate", Kind::number},
    {"cavern_spawning", Kind::yes_or_no},
    {"chunksize", Kind::text},  // map generation says what it makes of it
    {"convert_tamsel_items", Kind::yes_or_no},
    {"creative_mode", Kind::yes_or_no},
    {"critterkit_attack_velmora", Kind::yes_or_no},
    {"critterkit_can_hear", Kind::yes_or_no},
    {"critterkit_can_hear_node", Kind::yes_or_no},
    {"critterkit_disable_blood", Kind::yes_or_no},
    {"critterkit_disable_damage_kb", Kind::yes_or_no},
    {"critterkit_drop_items", Kind::yes_or_no},
    {"critterkit_griefing", Kind::yes_or_no},
    {"critterkit_spawn", Kind::yes_or_no},
    {"critterkit_spawn_monster_protected", Kind::yes_or_no},
    {"critterkit_spawn_protected", Kind::yes_or_no},
    {"day_seconds", Kind::number},
    {"disable_fire", Kind::yes_or_no},
    {"dragon_terrain_destruction", Kind::yes_or_no},
    {"enable_bed_night_skip", Kind::yes_or_no},
    {"enable_bed_respawn", Kind::yes_or_no},
    {"enable_damage", Kind::yes_or_no},
    {"enable_esc_dialog", Kind::yes_or_no},
    {"enable_fence_tall", Kind::yes_or_no},
    {"enable_fire", Kind::yes_or_no},
    {"enable_lavacooling", Kind::yes_or_no},
    {"enable_peaceful_player", Kind::yes_or_no},
    {"enable_stairs_replace_abm", Kind::yes_or_no},
    {"enable_tnt", Kind::yes_or_no},
    {"enable_weather", Kind::yes_or_no},
    {"engine_spawn", Kind::yes_or_no},
    {"faunel_ambient_chance", Kind::number},
    {"faunel_common_chance", Kind::number},
    {"faunel_pest_chance", Kind::number},
    {"faunel_predator_chance", Kind::number},
    {"flame_sound", Kind::yes_or_no},
    {"gunval_forceguns", Kind::yes_or_no},
    {"gunvale_ammo_crafting", Kind::yes_or_no},
    {"gunvale_animate_empty_shells", Kind::yes_or_no},
    {"gunvale_assault_rifles", Kind::yes_or_no},
    {"gunvale_auto_shotguns", Kind::yes_or_no},
    {"gunvale_bloodyness", Kind::number},
    {"gunvale_bullet_lifetime", Kind::number},
    {"gunvale_bullet_ricochet", Kind::yes_or_no},
    {"gunvale_door_breaking", Kind::yes_or_no},
    {"gunvale_explosives", Kind::yes_or_no},
    {"gunvale_glass_breaking", Kind::yes_or_no},
    {"gunvale_gun_crafting", Kind::yes_or_no},
    {"gunvale_gun_wear", Kind::yes_or_no},
    {"gunvale_handguns", Kind::yes_or_no},
    {"gunvale_headshot_dmg_multiplier", Kind::number},
    {"gunvale_heavy_machineguns", Kind::yes_or_no},
    {"gunvale_impact_particles", Kind::yes_or_no},
    {"gunvale_infinite_ammo", Kind::yes_or_no},
    {"gunvale_item_crafting", Kind::yes_or_no},
    {"gunvale_javelins", Kind::yes_or_no},
    {"gunvale_machine_pistols", Kind::yes_or_no},
    {"gunvale_max_gun_efficiency", Kind::number},
    {"gunvale_min_gun_efficiency", Kind::number},
    {"gunvale_mob_dmg_multiplier", Kind::number},
    {"gunvale_other_weapons_crafting", Kind::yes_or_no},
    {"gunvale_player_dmg_multiplier", Kind::number},
    {"gunvale_power_weapons", Kind::yes_or_no},
    {"gunvale_revolvers", Kind::yes_or_no},
    {"gunvale_rifles", Kind::yes_or_no},
    {"gunvale_shotguns", Kind::yes_or_no},
    {"gunvale_shurikens", Kind::yes_or_no},
    {"gunvale_smgs", Kind::yes_or_no},
    {"hamletry_enable_debug_tools", Kind::yes_or_no},
    {"hamletry_enable_spawn", Kind::yes_or_no},
    {"hamletry_owner_protection", Kind::text},  // a word, or what its owner's name is put behind
    {"item_lifetime", Kind::number},
    {"loaded_block_range", Kind::number},
    {"log_non_player_actions", Kind::yes_or_no},
    {"max_objects_per_block", Kind::number},
    {"menu_last_game", Kind::text},
    {"minigun_aswell", Kind::yes_or_no},
    {"mob_active_limit", Kind::number},
    {"mob_area_spawn", Kind::yes_or_no},
    {"mob_chance_multiplier", Kind::number},
    {"mob_difficulty", Kind::number},
    {"mob_height_fix", Kind::yes_or_no},
    {"mob_hit_effect", Kind::yes_or_no},
    {"mob_infotext", Kind::yes_or_no},
    {"mob_log_spawn", Kind::yes_or_no},
    {"mob_main_timer_interval", Kind::number},
    {"mob_node_timer_interval", Kind::number},
    {"mob_nospawn_range", Kind::number},
    {"mob_pathfinding_algorithm", Kind::text},
    {"mob_pathfinding_enable", Kind::yes_or_no},
    {"mob_pathfinding_max_drop", Kind::number},
    {"mob_pathfinding_max_jump", Kind::number},
    {"mob_pathfinding_searchdistance", Kind::number},
    {"mob_pathfinding_stuck_path_timeout", Kind::number},
    {"mob_pathfinding_stuck_timeout", Kind::number},
    {"mob_smooth_rotate", Kind::yes_or_no},
    {"movement_gravity", Kind::number},
    {"nest_spawn_rate", Kind::number},
    {"nest_spawning", Kind::yes_or_no},
    {"only_peaceful_mobs", Kind::yes_or_no},
    {"packvault_enable_updates_indicator", Kind::yes_or_no},
    {"register_stairs", Kind::yes_or_no},
    {"remove_far_mobs", Kind::yes_or_no},
    {"river_source_sounds", Kind::yes_or_no},
    {"share_bones_time", Kind::number},
    {"share_bones_time_early", Kind::number},
    {"show_technical_names", Kind::yes_or_no},
    {"simple_spawn_rate", Kind::number},
    {"simple_spawning", Kind::yes_or_no},
    {"skytrove.clear_biomes", Kind::yes_or_no},
    {"skytrove.clear_decos", Kind::yes_or_no},
    {"skytrove.clear_ores", Kind::yes_or_no},
    {"spawn_mobs", Kind::yes_or_no},
    {"static_spawnpoint", Kind::position},
    {"tabrix_progressive_mode", Kind::yes_or_no},
    {"tarnwick_game_smoke_test", Kind::yes_or_no},
    {"texture_path", Kind::text},
    {"tnt_radius", Kind::text},  // tnt itself says what it makes of it
    {"touch_gui", Kind::yes_or_no},
    {"velmora_a_star_alloted_time", Kind::number},
    {"velmora_abr_limit", Kind::number},
    {"velmora_mapblock_limit", Kind::number},
    {"velmora_min_abm_dist", Kind::number},
    {"velmora_protected_spawn", Kind::yes_or_no},
    {"velmora_theta_star_alloted_time", Kind::number},
    {"wyvern_jungle_spawn_rate", Kind::number},
};

const char* expected(Kind kind, std::string_view value) {
  static constexpr std::string_view kWords[] = {"true", "yes", "on", "1", "y", "false", "no", "off", "0", "n", "auto"};
  const std::string word = engine::lower(engine::trim(value));
  switch (kind) {
    case Kind::yes_or_no:
      return std::ranges::count(kWords, word) ? nullptr : "yes or no";
    case Kind::number:
      return engine::parse_number(value) ? nullptr : "a number";
    case Kind::position:
      return engine::parse_pos(value) ? nullptr : "a position X,Y,Z";
    case Kind::text:
      return nullptr;
  }
  return nullptr;
}

}  // namespace

std::string setting_complaint(std::string_view key, std::string_view value) {
  if (key.find(':') != key.npos) return {};  // a creature's own
  const auto* const setting = std::ranges::find(kSettings, key, &Setting::key);
  if (setting == std::end(kSettings)) return fmt::format("nobody reads the setting {}", key);
  if (const char* const kind = expected(setting->kind, value))
    return fmt::format("the setting {} takes {}, not \"{}\"", key, kind, value);
  return {};
}
