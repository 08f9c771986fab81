/*
 * Starts the mod. init adds the Critterkit package, fills it from the server's settings, registers
 * a privilege and a fallback node, ties mob health into velmora if that is there, and then calls
 * the register functions of the other parts. The package and its settings must come first, because
 * later steps fetch the one and test the other. Two tables pair setting keys with members, so
 * read_settings can treat them all in loops.
 */
#include <algorithm>

#include "critterkit/critterkit.h"
#include "velmora/velmora.h"

namespace critterkit {

using namespace engine;

namespace {

// A new switch needs only a member and a row here; the member's initial value serves as its
// default.
constexpr std::pair<std::string_view, bool Critterkit::*> kFlags[] = {
    {"creative_mode", &Critterkit::creative_mode},
    {"enable_damage", &Critterkit::enable_damage},
    {"critterkit_spawn", &Critterkit::spawns},
    {"only_peaceful_mobs", &Critterkit::only_peaceful_mobs},
    {"critterkit_disable_blood", &Critterkit::disable_blood},
    {"mob_hit_effect", &Critterkit::hit_effect},
    {"critterkit_drop_items", &Critterkit::drop_items},
    {"critterkit_griefing", &Critterkit::griefing},
    {"critterkit_spawn_protected", &Critterkit::spawn_protected},
    {"critterkit_spawn_monster_protected", &Critterkit::spawn_monster_protected},
    {"remove_far_mobs", &Critterkit::remove_far_mobs},
    {"mob_area_spawn", &Critterkit::area_spawn},
    {"enable_peaceful_player", &Critterkit::peaceful_player},
    {"mob_smooth_rotate", &Critterkit::smooth_rotate},
    {"mob_height_fix", &Critterkit::height_fix},
    {"mob_log_spawn", &Critterkit::log_spawn},
    {"mob_infotext", &Critterkit::infotext},
    {"mob_pathfinding_enable", &Critterkit::pathfinding_enable},
    {"critterkit_attack_velmora", &Critterkit::attack_velmora},
    {"critterkit_disable_damage_kb", &Critterkit::disable_damage_kb},
    {"critterkit_can_hear", &Critterkit::can_hear},
    {"critterkit_can_hear_node", &Critterkit::can_hear_node},
};
// A number setting with the range it is held to. Rows that give no range get 0 to 1e6, so a
// setting that may go below zero must say so, as mob_nospawn_range does with -1.
struct Number {
  std::string_view key;
  double Critterkit::*field;
  double min = 0, max = 1e6;
};
constexpr Number kNumbers[] = {
    {"mob_difficulty", &Critterkit::difficulty},
    {"max_objects_per_block", &Critterkit::max_objects_per_block},
    {"mob_nospawn_range", &Critterkit::nospawn_range, -1},
    {"mob_active_limit", &Critterkit::active_limit},
    {"mob_chance_multiplier", &Critterkit::chance_multiplier},
    {"mob_node_timer_interval", &Critterkit::node_timer_interval},
    {"mob_main_timer_interval", &Critterkit::main_timer_interval},
    {"mob_pathfinding_stuck_timeout", &Critterkit::stuck_timeout},
    {"mob_pathfinding_stuck_path_timeout", &Critterkit::stuck_path_timeout},
    {"mob_pathfinding_max_jump", &Critterkit::max_jump, 0, 100},
    {"mob_pathfinding_max_drop", &Critterkit::max_drop, 0, 100},
    {"mob_pathfinding_searchdistance", &Critterkit::searchdistance, 0, 100},
};

void read_settings(Critterkit& kit, const Settings& settings) {
  for (const auto& [key, field] : kFlags) kit.*field = settings.get_bool(key, kit.*field);
  // Out-of-range settings are pulled to the nearest bound instead of refused: a
  // mob_pathfinding_max_jump of 250 becomes 100, and -5 becomes 0.
  for (const Number& number : kNumbers)
    kit.*number.field = std::clamp(settings.get_number(number.key, kit.*number.field), number.min, number.max);
  // Clamped before it is scaled: a range of 4 gives 2 * 16 * 4 = 128, and the radius can't pass
  // 128000.
  kit.counting_radius = 2 * 16 * std::clamp(settings.get_number("active_block_range"), 0.0, 4000.0);
  kit.pathfinding_algorithm = settings.get("mob_pathfinding_algorithm").value_or("A*_noprefetch");
  // Allows the name to be written without the asterisk: the first five letters are swapped, so
  // AStar_noprefetch becomes A*_noprefetch.
  if (kit.pathfinding_algorithm.starts_with("AStar")) kit.pathfinding_algorithm.replace(0, 5, "A*");
}

/// The node that the land is made of, by the first of these names that is there.
ContentId first_of(Content& content, const NameList& names, ContentId other) {
  // The order of the names decides. The id is taken by the definition's own name, as the name
  // asked for may be an alias.
  for (const std::string& name : names)
    if (const ItemDef* const def = content.find(name)) return content.id(def->name);
  return other;
}

}  // namespace

// Either is enough: the setting for everybody, or the privilege for this one player.
bool Critterkit::is_creative(const Server& server, std::string_view player) const {
  return creative_mode || server.has_privilege(player, "creative");
}

bool check_for(const Content& content, std::string_view name, const Names& list) {
  return content.matches(name, NameList(list));
}

void init(Server& server) {
  // Added before anything else, since the register functions below get the package from the
  // server.
  auto& kit = server.packages.add<Critterkit>();
  Content& content = server.content;
  const Translator t("critterkit");
  read_settings(kit, server.settings);
  content.register_privilege("peaceful_player", {.description = "Prevents Critterkit mobs from attacking player",
                                                 .singleplayer_default = false});
  ItemDef fallback{.description = t("Fallback Node"), .groups = "handy=1 crumbly=3 not_in_creative_inventory=1"};
  fallback.tiles = {"critterkit_fallback.png"};
  fallback.is_ground_content = false;
  fallback.drop = "";
  content.register_node("critterkit:fallback_node", std::move(fallback));
  kit.fallback_node = first_of(content, "mapgen_dirt default:dirt", content.id("critterkit:fallback_node"));
  kit.node_snow = first_of(content, "mapgen_snow default:snow", kAir);
  if (kit.only_peaceful_mobs)
    server.on_join([&server, t](Player& player, std::optional<int64_t>) {
      server.chat_to(player.name(), t("** Peaceful Mode Active - No Monsters Will Spawn"));
    });

  // velmora is optional, and without it this step is passed over. With it, a mob answers with its
  // own health, and other entities still go to the former function.
  if (auto* const velmora = server.packages.find<velmora::Velmora>())
    velmora->health_of.wrap([](const auto& former, const Entity& entity) {
      const Mob* const mob = dynamic_cast<const Mob*>(&entity);
      return mob ? double(mob->health) : former(entity);
    });

  register_facts(server);
  register_hearing(server);
  register_marker(server);
  register_taming(server);
  register_items(server);
  register_spawner(server);
  server.print("[MOD] Critterkit loaded");
}

}  // namespace critterkit
