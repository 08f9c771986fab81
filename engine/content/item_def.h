#pragma once
#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "engine/base/names.h"
#include "engine/base/slot.h"
#include "engine/base/value.h"
#include "engine/base/vec.h"
#include "engine/content/extensions.h"
#include "engine/content/forward.h"
#include "engine/content/groups.h"

namespace engine {

enum class ItemKind { craft, tool, node };

enum class DrawType {
  normal,
  airlike,
  liquid,
  flowingliquid,
  glasslike,
  glasslike_framed,
  allfaces,
  allfaces_optional,
  torchlike,
  signlike,
  plantlike,
  plantlike_rooted,
  firelike,
  raillike,
  nodebox,
  mesh
};
enum class ParamType { none, light };
enum class ParamType2 {
  none,
  facedir,
  fourdir,
  wallmounted,
  colorfacedir,
  color4dir,
  colorwallmounted,
  leveled,
  meshoptions,
  flowingliquid,
  degrotate,
  color
};
enum class LiquidType { none, source, flowing };

struct Sound {
  std::string name;
  double gain = 1;
  double pitch = 1;
  bool operator==(const Sound&) const = default;
};
/// A missing entry is silent, or left to a sound registrar to fill.
struct NodeSounds {
  std::optional<Sound> footstep, dig, dug, place;
};
struct ItemSounds {
  std::optional<Sound> breaks, use, eat;
};

struct DigGroup {
  std::map<int, double> times;  // rating → seconds, sparse
  int uses = 0;                 // 0 = no wear
  int maxlevel = 1;
  bool operator==(const DigGroup&) const = default;
};
struct ToolCapabilities {
  double full_punch_interval = 1.4;
  int max_drop_level = 0;
  std::map<std::string, DigGroup, std::less<>> dig_groups;
  std::map<std::string, double, std::less<>> damage_groups;
  std::optional<int> punch_attack_uses;  // hits that a new tool lasts, 0 = no wear; none: see `hit_uses`
  bool operator==(const ToolCapabilities&) const = default;
};

struct Animation2D {
  int frame_width = 16, frame_height = 16;
  double length = 1;
};
/// A texture, with what else a face may say.
struct Tile {
  Tile(const char* name) : name(name) {}
  Tile(std::string name = {}) : name(std::move(name)) {}
  Tile(std::string name, std::optional<bool> culling, std::optional<Animation2D> animation = {})
      : name(std::move(name)), backface_culling(culling), animation(animation) {}
  std::string name;
  std::optional<bool> backface_culling;
  std::optional<Animation2D> animation;
  std::string align_style, color;
  bool tileable_vertical = true;
};

enum class BoxType { unset, regular, fixed, wallmounted, connected };
/// Boxes of a node. Unset ones fall back as the draw type says.
struct NodeBox {
  BoxType type = BoxType::unset;
  std::vector<Box> fixed;
  Box wall_top, wall_bottom, wall_side;                                       // as on the wall at −x
  std::vector<Box> connect_front, connect_left, connect_back, connect_right;  // −z −x +z +x
};
inline NodeBox fixed_box(Box box) { return {.type = BoxType::fixed, .fixed = {box}}; }
inline NodeBox fixed_boxes(std::vector<Box> boxes) { return {.type = BoxType::fixed, .fixed = std::move(boxes)}; }
inline NodeBox wallmounted_box(Box top, Box bottom, Box side) {
  return {.type = BoxType::wallmounted, .wall_top = top, .wall_bottom = bottom, .wall_side = side};
}

struct DropEntry {
  std::vector<std::string> items;  // item strings
  double rarity = 1;               // 1 in so many
  NameList tools;                  // only when dug with one of these
};
struct DropList {
  int max_items = 0;  // 0 = no limit
  std::vector<DropEntry> items;
};
/// Nothing said: the node itself. A text: that item string, "" for no drop.
using Drop = std::variant<std::monostate, std::string, DropList>;

/// A node, craft item or tool: one registry, one name space. Fields stand in this order in initialisers.
struct ItemDef {
  std::string name;     // set by registration
  std::string package;  // whose it is
  ItemKind kind = ItemKind::craft;

  // All items.
  std::string description, short_description;
  std::string inventory_image, wield_image;
  Vec3 wield_scale{1, 1, 1};
  Groups groups;
  int stack_max = 99;
  std::optional<double> range;
  bool liquids_pointable = false;
  NameList can_point_at;
  std::optional<ToolCapabilities> tool_capabilities;
  ItemSounds sound;
  /// A left click; a right click at a node; one elsewhere. They answer what is in the hand then, or nothing to leave
  /// it.
  Slot<std::optional<ItemStack>(ItemStack, Actor*, const Pointed&)> on_use, on_place, on_secondary_use;
  Slot<std::optional<ItemStack>(ItemStack, Actor*, Vec3)> on_drop;
  Slot<std::optional<ItemStack>(ItemStack, Actor*, const Node&)> after_use;

  // Nodes.
  DrawType drawtype = DrawType::normal;
  std::vector<Tile> tiles, overlay_tiles, special_tiles;
  std::string mesh;
  double visual_scale = 1;
  std::string use_texture_alpha;
  int waving = 0;
  std::string post_effect_color, palette;
  ParamType paramtype = ParamType::none;
  ParamType2 paramtype2 = ParamType2::none;
  std::optional<int> place_param2;
  bool sunlight_propagates = false;
  int light_source = 0;
  bool is_ground_content = true;
  bool walkable = true, pointable = true, diggable = true;
  bool climbable = false, buildable_to = false, floodable = false;
  int damage_per_second = 0, drowning = 0;
  LiquidType liquidtype = LiquidType::none;
  std::string liquid_alternative_source, liquid_alternative_flowing;
  int liquid_viscosity = 0, liquid_range = 8;
  bool liquid_renewable = true;
  NodeBox node_box, collision_box, selection_box;
  NameList connects_to;
  std::optional<NameList> connect_sides;  // top bottom front left back right
  Drop drop;
  NodeSounds sounds;
  Slot<void(Pos)> on_construct, on_destruct;
  Slot<void(Pos, const Node&)> after_destruct;
  Slot<bool(Pos, double elapsed)> on_timer;
  Slot<bool(Pos, const Node& oldnode, const Node& newnode)> on_flood;
  /// Falling, it comes to rest where something stands that isn't solid: true = that drops, and this takes the cell.
  Slot<bool(Pos, const NodeTable& meta)> crushes;
  Slot<bool(Pos, Actor*, ItemStack&, const Pointed&)> after_place_node;
  Slot<bool(Pos, Actor*)> can_dig;
  Slot<bool(Pos, const Node&, Actor*)> on_dig;
  Slot<void(Pos, const Node&, const NodeTable& oldmeta, std::vector<ItemStack>& drops)> preserve_metadata;
  Slot<void(Pos, const Node&, const NodeTable& oldmeta, Actor*)> after_dig_node;
  Slot<void(Pos, const Node&, Actor*, const Pointed&)> on_punch;
  Slot<std::optional<ItemStack>(Pos, const Node&, Actor*, ItemStack, const Pointed&)> on_rightclick;
  Slot<void(Pos, const std::string& form_name, const std::map<std::string, std::string>& fields, Player&)>
      on_receive_fields;
  Slot<int(Pos, const std::string& from_list, int from_index, const std::string& to_list, int to_index, int count,
           Actor*)>
      allow_move;
  Slot<void(Pos, const std::string& from_list, int from_index, const std::string& to_list, int to_index, int count,
            Actor*)>
      on_move;
  Slot<int(Pos, const std::string&list, int index, const ItemStack&, Actor*)> allow_put, allow_take;
  Slot<void(Pos, const std::string&list, int index, const ItemStack&, Actor*)> on_put, on_take;

  Extensions extensions;

  bool is_node() const { return kind == ItemKind::node; }
  bool is_liquid() const { return liquidtype != LiquidType::none; }
};

}  // namespace engine
