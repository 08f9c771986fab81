/*
 * Refuses definitions whose numbers or shapes break the limits set here. Each check() overload
 * takes one kind of definition and hands its fields to the helpers of DefinitionCheck, which
 * carries the package and name for the message; the item overload calls the tool and node checks
 * for its parts. A failed check throws a DefinitionError, so later lines may rely on what earlier
 * ones have established. An optional field left unset passes.
 */
#include "engine/content/checks.h"

#include <fmt/format.h>

#include <cmath>

namespace engine {
namespace {

constexpr std::string_view kSides[] = {"top", "bottom", "front", "left", "back", "right"};

// Edges may lie up to kBoxReach cells outside the node's own cube, which is as far as the reach in
// box_reach.cpp can count before it clamps. A NaN edge fails too, as its comparisons are false.
void check_box(const DefinitionCheck& is, std::string_view field, const Box& box) {
  const Vec3 low = box.min(), high = box.max();
  for (int axis = 0; axis < 3; ++axis) {
    is.require(low[axis] <= high[axis], field, "box upside down");
    is.require(low[axis] >= -0.5 - kBoxReach && high[axis] <= 0.5 + kBoxReach, field,
               fmt::format("box reaches further than {} cells out", kBoxReach));
  }
}

void check_boxes(const DefinitionCheck& is, std::string_view field, const NodeBox& boxes) {
  bool any = false;
  for (const auto* list :
       {&boxes.fixed, &boxes.connect_front, &boxes.connect_left, &boxes.connect_back, &boxes.connect_right})
    for (const Box& box : *list) check_box(is, field, box), any = true;
  // Leans on the order of BoxType's enumerators: fixed and those after it may carry these lists.
  // Wall boxes don't count towards `any`; they are looked at just for the wallmounted type.
  is.require(!any || boxes.type >= BoxType::fixed, field, "boxes without a type that has them");
  if (boxes.type == BoxType::wallmounted)
    for (const Box& box : {boxes.wall_top, boxes.wall_bottom, boxes.wall_side}) check_box(is, field, box);
}

void check_sound(const DefinitionCheck& is, std::string_view field, const std::optional<Sound>& sound) {
  if (!sound) return;
  is.at_least(field, sound->gain, 0);
  is.at_least(field, sound->pitch, 0);
}

void check_noise(const DefinitionCheck& is, const std::optional<NoiseSpec>& noise) {
  if (!noise) return;
  for (const double v : {noise->offset, noise->scale, noise->persistence, noise->lacunarity})
    is.finite("noise_params", v);
  for (int axis = 0; axis < 3; ++axis)
    is.require(std::isfinite(noise->spread[axis]) && noise->spread[axis] > 0, "noise_params", "spread must be above 0");
  is.within("noise_params octaves", noise->octaves, 1, 32);
}

void check_node(const DefinitionCheck& is, const ItemDef& def) {
  is.within("light_source", def.light_source, 0, 14);
  is.finite("visual_scale", def.visual_scale);
  if (def.place_param2) is.within("place_param2", *def.place_param2, 0, 255);
  is.at_least("drowning", def.drowning, 0);
  is.within("liquid_viscosity", def.liquid_viscosity, 0, 7);
  is.within("liquid_range", def.liquid_range, 0, 8);
  check_boxes(is, "node_box", def.node_box);
  check_boxes(is, "collision_box", def.collision_box);
  check_boxes(is, "selection_box", def.selection_box);
  if (def.connect_sides)
    for (const std::string& side : *def.connect_sides)
      is.require(std::find(std::begin(kSides), std::end(kSides), side) != std::end(kSides), "connect_sides",
                 "no side \"" + side + "\"");
  // Limits are checked for a DropList alone; any other form that drop can hold is passed over.
  if (const auto* drops = std::get_if<DropList>(&def.drop)) {
    is.at_least("drop max_items", drops->max_items, 0);
    for (const DropEntry& entry : drops->items) is.at_least("drop rarity", entry.rarity, 0);
  }
  for (const auto* sound : {&def.sounds.footstep, &def.sounds.dig, &def.sounds.dug, &def.sounds.place})
    check_sound(is, "sounds", *sound);
}

}  // namespace

// For an empty package, the name "a:b", the field "range" and the fault "bad", the text is
// `engine: "a:b": range: bad`. An empty field leaves out its colon as well.
DefinitionError::DefinitionError(std::string_view package, std::string_view name, std::string_view field,
                                 std::string_view what)
    : std::runtime_error(fmt::format("{}: \"{}\": {}{}{}", package.empty() ? "engine" : package, name, field,
                                     field.empty() ? "" : ": ", what)) {}

void DefinitionCheck::fail(std::string_view field, std::string_view what) const {
  throw DefinitionError(package_, name_, field, what);
}
void DefinitionCheck::finite(std::string_view field, double value) const {
  if (!std::isfinite(value)) fail(field, fmt::format("{} is no number to work with", value));
}
void DefinitionCheck::at_least(std::string_view field, double value, double low) const {
  // Negated as a whole so that NaN fails as well; infinity is refused although it is above low.
  if (!(std::isfinite(value) && value >= low)) fail(field, fmt::format("{} is not {} or more", value, low));
}
void DefinitionCheck::within(std::string_view field, double value, double low, double high) const {
  // NaN fails both comparisons and is refused; finite bounds keep out infinity without a test of
  // its own.
  if (!(value >= low && value <= high)) fail(field, fmt::format("{} is not in {} to {}", value, low, high));
}

void check(const DefinitionCheck& is, const ToolCapabilities& tool) {
  is.at_least("full_punch_interval", tool.full_punch_interval, 0);
  // Unset counts as 0, which passes.
  is.at_least("punch_attack_uses", tool.punch_attack_uses.value_or(0), 0);
  // Negative damage is allowed, so the value just has to be finite.
  for (const auto& [group, damage] : tool.damage_groups) is.finite("damage_groups " + group, damage);
  for (const auto& [group, dig] : tool.dig_groups) {
    is.at_least("dig_groups " + group + " uses", dig.uses, 0);
    is.at_least("dig_groups " + group + " maxlevel", dig.maxlevel, 0);
    for (const auto& [rating, seconds] : dig.times) is.at_least("dig_groups " + group + " times", seconds, 0);
  }
}

// Fields common to all items come first; node fields are checked only if is_node() holds. The
// tool's overload gets the same DefinitionCheck, so its errors name this item.
void check(const DefinitionCheck& is, const ItemDef& def) {
  is.within("stack_max", def.stack_max, 1, 65535);
  if (def.range) is.at_least("range", *def.range, 0);
  for (int axis = 0; axis < 3; ++axis) is.finite("wield_scale", def.wield_scale[axis]);
  for (const auto& [group, rating] : def.groups) is.finite("groups " + group, rating);
  if (def.tool_capabilities) check(is, *def.tool_capabilities);
  for (const auto* sound : {&def.sound.breaks, &def.sound.use, &def.sound.eat}) check_sound(is, "sound", *sound);
  if (def.is_node()) check_node(is, def);
}

void check(const DefinitionCheck& is, const BlockModifier& def) {
  // Zero is refused along with negatives, unlike with at_least, whose lower bound is itself
  // allowed.
  is.require(std::isfinite(def.interval) && def.interval > 0, "interval", "must be above 0");
  is.require(std::isfinite(def.chance) && def.chance > 0, "chance", "must be above 0");
  is.require(bool(def.action), "action", "missing");
}

void check(const DefinitionCheck& is, const BiomeDef& def) {
  // The field names travel with the values, so one loop can still name the depth at fault. A depth
  // of zero is allowed.
  const std::pair<std::string_view, std::optional<int>> depths[] = {{"depth_top", def.depth_top},
                                                                    {"depth_filler", def.depth_filler},
                                                                    {"depth_water_top", def.depth_water_top},
                                                                    {"depth_riverbed", def.depth_riverbed},
                                                                    {"vertical_blend", def.vertical_blend}};
  for (const auto& [field, depth] : depths)
    if (depth) is.at_least(field, *depth, 0);
  if (def.heat_point) is.finite("heat_point", *def.heat_point);
  if (def.humidity_point) is.finite("humidity_point", *def.humidity_point);
}

void check(const DefinitionCheck& is, const OreDef& def) {
  is.at_least("clust_scarcity", def.clust_scarcity, 1);
  is.at_least("clust_num_ores", def.clust_num_ores, 0);
  is.at_least("clust_size", def.clust_size, 1);
  is.finite("threshold", def.threshold);
  is.at_least("column_height_min", def.column_height_min, 0);
  // The minimum, just checked itself, is the lower bound here: 3 to 3 passes, 3 to 2 doesn't.
  is.at_least("column_height_max", def.column_height_max, def.column_height_min);
  is.finite("column_midpoint_factor", def.column_midpoint_factor);
  is.at_least("stratum_thickness", def.stratum_thickness, 0);
  check_noise(is, def.noise_params);
}

void check(const DefinitionCheck& is, const DecorationDef& def) {
  is.at_least("sidelen", def.sidelen, 1);
  is.finite("fill_ratio", def.fill_ratio);
  is.at_least("num_spawn_by", def.num_spawn_by, 0);
  is.at_least("height", def.height, 1);
  // May be 0 or lie below height, since it is compared with no other field.
  is.at_least("height_max", def.height_max, 0);
  is.within("param2", def.param2, 0, 255);
  is.within("param2_max", def.param2_max, 0, 255);
  check_noise(is, def.noise_params);
}

void check(const DefinitionCheck& is, const Schematic& schematic) {
  const Pos size = schematic.size;
  // Has to come before the count: as size_t, -1 times -1 times 4 wraps round to 4, so four cells
  // would match a size of {-1, -1, 4}.
  is.require(size.x > 0 && size.y > 0 && size.z > 0, "size", "must be above 0 on each axis");
  // Each factor is widened before multiplying, as 2000 cubed is 8,000,000,000 and would overflow a
  // 32-bit int.
  is.require(schematic.cells.size() == size_t(size.x) * size_t(size.y) * size_t(size.z), "cells",
             "not as many as size says");
  // Layers are counted along y; an empty list is allowed and leaves the last loop nothing to do.
  is.require(schematic.layer_probability.empty() || schematic.layer_probability.size() == size_t(size.y),
             "layer_probability", "not one a layer");
  for (const auto& cell : schematic.cells) is.within("probability", cell.probability, 0, 1);
  for (const double probability : schematic.layer_probability) is.within("layer_probability", probability, 0, 1);
}

}  // namespace engine
