#pragma once
#include <map>
#include <string>
#include <variant>
#include <vector>

#include "default/contracts.h"
#include "engine/engine.h"

namespace default_ {

using engine::Actor;
using engine::Form;
using engine::ItemDef;
using engine::ItemStack;
using engine::Node;
using engine::NodeSounds;
using engine::Player;
using engine::Pointed;
using engine::Pos;
using engine::Server;
using engine::Slot;

/// The brightest light that a node of this game emits.
inline constexpr int LIGHT_MAX = 14;

/// Trunks whose loss lets the leaves around them decay.
struct LeafDecay {
  std::vector<std::string> trunks, leaves;
  int radius = 0;
};

/// How a sapling grows. What isn't given is what the package table holds at registration.
struct SaplingGrowth {
  Slot<bool(Pos)> can_grow{};
  Slot<void(Pos)> on_grow_failed{};
  Slot<void(Pos)> grow{};
};

/// A fence, fence rail or mese post: an ordinary node definition, its picture, and what it is crafted from ("" for no
/// recipe). Only unset fields get defaults, so give just what differs.
struct FenceDef {
  ItemDef node{};
  std::string texture{};
  std::string material{};
};

/// A chest: an ordinary node definition with six tiles (top, bottom, side, side, front, inside).
struct ChestDef {
  ItemDef node{};
  std::string sound_open{}, sound_close{};
  bool protected_ = false;
};

/// A part of an action's log line.
struct LogPart {
  LogPart(std::string_view text) : text(text) {}
  LogPart(const std::string& text) : text(text) {}
  LogPart(const char* text) : text(text) {}
  LogPart(int number) : text(std::to_string(number)) {}
  LogPart(Pos pos) : text(engine::pos_text(pos)) {}
  LogPart(engine::Vec3 pos) : text(engine::pos_text(pos)) {}
  std::string text;
};

struct Chests {
  struct Open {
    Pos pos;
    std::string sound;  // the close sound
    std::string swap;   // the closed chest's name
  };
  Slot<void(const std::string& prefixed_name, ChestDef)> register_chest;
  Slot<std::string(Pos)> get_chest_form;
  Slot<bool(Pos)> chest_lid_obstructed;
  /// True when another player still has the chest open.
  Slot<bool(const std::string& player_name)> chest_lid_close;
  std::map<std::string, Open> open_chests;  // by player name
};

/// The base game's public functions. Everybody calls them through this table, so that a later package may replace one.
struct Default : engine::Package {
  engine::Translator get_translator{"default"};

  // Forms.
  Slot<Form(double x, double y)> get_hotbar_bg;
  std::string gui_survival_form;

  // Node sounds: fill only what isn't set.
  Slot<NodeSounds(NodeSounds)> node_sound_defaults, node_sound_stone_defaults, node_sound_dirt_defaults,
      node_sound_sand_defaults, node_sound_gravel_defaults, node_sound_wood_defaults, node_sound_leaves_defaults,
      node_sound_glass_defaults, node_sound_ice_defaults, node_sound_metal_defaults, node_sound_water_defaults,
      node_sound_snow_defaults;

  // Growth and spread.
  Slot<void(Pos, const Node&)> cool_lava;
  Slot<bool(Pos, const Node&)> grow_cactus, grow_papyrus;
  /// Digs the column of equal nodes above; `max_height` is 100 where callers have no wish of their own.
  Slot<void(Pos, const Node&, Actor* digger, int max_height)> dig_up;

  // Registrars.
  Slot<void(const std::string&name, FenceDef)> register_fence, register_fence_rail, register_mesepost;
  Slot<void(const LeafDecay&)> register_leafdecay;
  Slot<bool(Pos, Actor*, ItemStack&, const Pointed&)> after_place_leaves;

  // Logs, containers and locks.
  Slot<void(Actor*, const std::vector<LogPart>&)> log_player_action;
  Slot<void(ItemDef&, const std::string& name)> set_inventory_action_loggers;
  /// Appends every stack of a node's list as an item string.
  Slot<void(Pos, const std::string& list, std::vector<std::string>& drops)> get_inventory_drops;
  Slot<void(const std::string& ingredient, const std::string& result)> register_craft_metadata_copy;
  Slot<bool(Actor*, Pos)> can_interact_with_node;

  // Saplings.
  std::map<std::string, SaplingGrowth, std::less<>> sapling_growth_defs;
  Slot<bool(Pos)> can_grow;
  Slot<void(Pos)> on_grow_failed;
  Slot<void(const std::string& name, SaplingGrowth)> register_sapling_growth;
  Slot<void(Pos)> grow_sapling;
  Slot<ItemStack(ItemStack, Actor* placer, const Pointed&, const std::string& sapling_name, Pos minp_relative,
                 Pos maxp_relative, int interval)>
      sapling_on_place;

  // Trees, from the sapling's cell.
  Slot<void(Pos, bool is_apple_tree)> grow_tree;
  Slot<void(Pos, bool snow)> grow_pine_tree;
  Slot<void(Pos)> grow_jungle_tree, grow_new_apple_tree, grow_new_jungle_tree, grow_new_emergent_jungle_tree,
      grow_new_pine_tree, grow_new_snowy_pine_tree, grow_new_acacia_tree, grow_new_aspen_tree, grow_bush,
      grow_blueberry_bush, grow_acacia_bush, grow_pine_bush, grow_large_cactus;

  // What the land is made of: one set for the generator v6, one for all others.
  Slot<void()> register_mgv6_ores, register_mgv6_decorations, register_biomes, register_ores, register_decorations;

  // Chests and furnace.
  Chests chest;
  Slot<std::string(int fuel_percent, int item_percent)> get_furnace_active_form;
  Slot<std::string()> get_furnace_inactive_form;

  // Old names that packages may still use.
  std::string gui_suvival_form, gui_bg, gui_bg_img, gui_slots;
  Slot<void(const std::string& nodename, const std::string& texture)> register_falling_node;
  Slot<void(Pos, const std::string& nodename)> spawn_falling_node;
  Slot<std::optional<Pos>(Pos minp, Pos maxp, const std::string& player_name, int interval)> intersects_protection;
  Slot<void(const std::string& prefixed_name, ChestDef)> register_chest;
  std::optional<int> WATER_ALPHA;
  int WATER_VISC = 0, LAVA_VISC = 0;
};

/// The `on_place` of what lies down against a wall: trunks and cactus.
ItemStack place_turned(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed);
/// The sound of a node being placed, for handlers that set it themselves.
void play_placed(Server& server, Pos pos);
/// The secret that a key carries, old keys included; "" for what is no proper key.
std::string key_secret(const ItemStack& key);
/// What a locked node answers to a skeleton key: its secret, which the first key gives it. Others than the owner are
/// told the refusal.
std::optional<SkeletonKeyAnswer> bind_key(Server& server, Pos pos, const Player& player, const std::string& newsecret,
                                          const std::string& refusal, const std::string& description);
/// "" when there is nobody.
inline std::string name_of(const Actor* actor) { return actor ? actor->name() : ""; }
/// A box given in sixteenths of a node.
constexpr engine::Box sixteenths(double x1, double y1, double z1, double x2, double y2, double z2) {
  return {x1 / 16, y1 / 16, z1 / 16, x2 / 16, y2 / 16, z2 / 16};
}

void init(Server& server);

}  // namespace default_
