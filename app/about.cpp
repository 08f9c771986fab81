// What is registered under a name: every field that isn't as usual, told as packages write it.
#include <set>
#include <type_traits>

#include "app/describe.h"
#include "app/names.h"
#include "app/words.h"

namespace console {
namespace {

using Facts = std::vector<std::pair<std::string, Value>>;

// ---- Values

constexpr std::string_view kKinds[] = {"craft", "tool", "node"};
// These tables are read by an enum's number, so the words must stand in the order of the
// enumerators. A new enumerator needs its word at the same place, for told() checks no range.
constexpr std::string_view kDrawTypes[] = {"normal",    "airlike",          "liquid",    "flowingliquid",
                                           "glasslike", "glasslike_framed", "allfaces",  "allfaces_optional",
                                           "torchlike", "signlike",         "plantlike", "plantlike_rooted",
                                           "firelike",  "raillike",         "nodebox",   "mesh"};
constexpr std::string_view kParamTypes[] = {"none", "light"};
constexpr std::string_view kParamTypes2[] = {
    "none",    "facedir",     "4dir",          "wallmounted", "colorfacedir", "color4dir", "colorwallmounted",
    "leveled", "meshoptions", "flowingliquid", "degrotate",   "color"};
constexpr std::string_view kLiquidTypes[] = {"none", "source", "flowing"};
constexpr std::string_view kBoxTypes[] = {"", "regular", "fixed", "wallmounted", "connected"};

Value told(ItemKind v) { return kKinds[size_t(v)]; }
Value told(DrawType v) { return kDrawTypes[size_t(v)]; }
Value told(ParamType v) { return kParamTypes[size_t(v)]; }
Value told(ParamType2 v) { return kParamTypes2[size_t(v)]; }
Value told(LiquidType v) { return kLiquidTypes[size_t(v)]; }
Value told(BoxType v) { return kBoxTypes[size_t(v)]; }
// Takes numbers and bool only. An enum isn't arithmetic, so one without an overload of its own
// can't slip in here as a bare number.
template <class T>
requires std::is_arithmetic_v<T> Value told(T v) { return v; }
Value told(const std::string& v) { return v; }
Value told(const Vec3& v) { return v; }
Value told(const Box& b) {
  Table sides;
  for (const double side : {b.x1, b.y1, b.z1, b.x2, b.y2, b.z2}) sides.push_back(side);
  return sides;
}
Value told(const Groups& groups) {
  Table ratings;
  for (const auto& [name, rating] : groups) ratings.set(name, rating);
  return ratings;
}
Value told(const NameList& names) {
  Table list;
  for (const std::string& name : names) list.push_back(name);
  return list;
}
// Declared before the templates below, which call told() for what they hold. Lookup by argument
// type doesn't see into this unnamed namespace for types from elsewhere, so a template finds only
// the overloads declared above it.
Value told(const Sound& v);
Value told(const NodeSounds& v);
Value told(const ItemSounds& v);
Value told(const Animation2D& v);
Value told(const Tile& v);
Value told(const NodeBox& v);
Value told(const DropEntry& v);
Value told(const Drop& v);
Value told(const DigGroup& v);
Value told(const ToolCapabilities& v);
template <class T>
Value told(const std::optional<T>& v) {
  // An empty optional becomes the same Value() as the default that Record::add compares with, so
  // an unset field is left out.
  return v ? told(*v) : Value();
}
template <class T>
Value told(const std::vector<T>& list) {
  Table table;
  for (const T& v : list) table.push_back(told(v));
  return table;
}
template <class K, class T, class L>
Value told(const std::map<K, T, L>& map) {
  Table table;
  for (const auto& [key, v] : map) table.set(key, told(v));
  return table;
}

/// A record's fields but for those that are as usual.
class Record {
 public:
  // T is taken from `v` alone: type_identity_t keeps `usual` out of the deduction, so the plain 1
  // in add("gain", v.gain, 1) is converted to the field's type. Without a third argument the usual
  // is an empty or zero value.
  template <class T>
  Record& add(std::string_view name, const T& v, const std::type_identity_t<T>& usual = {}) {
    // Both sides are compared as told Values, so the field's type needs no == of its own. A pitch
    // of 1 is dropped, one of 1.5 is set.
    if (Value value = told(v); value != told(usual)) table_.set(name, std::move(value));
    return *this;
  }
  operator Value() const { return table_; }
  /// What is only a name stands as that name.
  Value named(const std::string& name) {
    // A Sound "dig" with gain 1 and pitch 1 has no fields set and is told as the text "dig"; with
    // gain 0.5 it becomes a table of gain and name.
    if (table_.empty()) return name;
    table_.set("name", name);
    return table_;
  }

 private:
  Table table_;
};

Value told(const Sound& v) { return Record().add("gain", v.gain, 1).add("pitch", v.pitch, 1).named(v.name); }
Value told(const NodeSounds& v) {
  return Record().add("footstep", v.footstep).add("dig", v.dig).add("dug", v.dug).add("place", v.place);
}
Value told(const ItemSounds& v) { return Record().add("breaks", v.breaks).add("use", v.use).add("eat", v.eat); }
Value told(const Animation2D& v) {
  return Table{{"frame_width", v.frame_width}, {"frame_height", v.frame_height}, {"length", v.length}};
}
Value told(const Tile& v) {
  return Record()
      .add("backface_culling", v.backface_culling)
      .add("animation", v.animation)
      .add("align_style", v.align_style)
      .add("color", v.color)
      .add("tileable_vertical", v.tileable_vertical, true)
      .named(v.name);
}
Value told(const NodeBox& v) {
  Record record;
  record.add("type", v.type).add("fixed", v.fixed);
  // Other types leave the wall boxes out even if they hold something, while the connect_ boxes
  // below are told whatever the type, when they aren't as usual.
  if (v.type == BoxType::wallmounted)
    record.add("wall_top", v.wall_top).add("wall_bottom", v.wall_bottom).add("wall_side", v.wall_side);
  return record.add("connect_front", v.connect_front)
      .add("connect_left", v.connect_left)
      .add("connect_back", v.connect_back)
      .add("connect_right", v.connect_right);
}
Value told(const DropEntry& v) {
  return Record().add("items", v.items).add("rarity", v.rarity, 1).add("tools", v.tools);
}
Value told(const Drop& v) {
  if (const auto* const item = std::get_if<std::string>(&v)) return *item;
  const auto* const list = std::get_if<DropList>(&v);
  return list ? Record().add("max_items", list->max_items).add("items", list->items) : Value();
}
Value told(const DigGroup& v) {
  return Record().add("times", v.times).add("uses", v.uses).add("maxlevel", v.maxlevel, 1);
}
Value told(const ToolCapabilities& v) {
  // The usual numbers come from a fresh ToolCapabilities and so follow its declaration. The two
  // group fields are compared with empty ones instead.
  const ToolCapabilities usual;
  return Record()
      .add("full_punch_interval", v.full_punch_interval, usual.full_punch_interval)
      .add("max_drop_level", v.max_drop_level, usual.max_drop_level)
      .add("dig_groups", v.dig_groups)
      .add("damage_groups", v.damage_groups)
      .add("punch_attack_uses", v.punch_attack_uses, usual.punch_attack_uses);
}

// ---- Fields

/// Adds a field under its own name, unless it is as in an untouched definition.
#define TELL(field) \
  if (Value value = told(def.field); value != told(usual.field)) facts.emplace_back(prefix + #field, std::move(value));

// TELL needs `facts`, `def`, `usual` and `prefix` under just these names. It brings its own
// semicolon, so none follows the calls. The facts are collected in the order written here, and a
// field that isn't listed isn't told.
void add_item(Facts& facts, const ItemDef& def) {
  ItemDef usual;
  // A tool is expected not to stack, so a stack_max of 1 goes unsaid for it and another number is
  // told.
  if (def.kind == ItemKind::tool) usual.stack_max = 1;
  const std::string prefix;
  facts.emplace_back("name", def.name);
  facts.emplace_back("kind", told(def.kind));
  TELL(description)
  TELL(short_description)
  TELL(inventory_image)
  TELL(wield_image)
  TELL(wield_scale)
  TELL(groups)
  TELL(stack_max)
  TELL(range)
  TELL(liquids_pointable)
  TELL(can_point_at)
  TELL(tool_capabilities)
  TELL(sound)
  TELL(drawtype)
  TELL(tiles)
  TELL(overlay_tiles)
  TELL(special_tiles)
  TELL(mesh)
  TELL(visual_scale)
  TELL(use_texture_alpha)
  TELL(waving)
  TELL(post_effect_color)
  TELL(palette)
  TELL(paramtype)
  TELL(paramtype2)
  TELL(place_param2)
  TELL(sunlight_propagates)
  TELL(light_source)
  TELL(is_ground_content)
  TELL(walkable)
  TELL(pointable)
  TELL(diggable)
  TELL(climbable)
  TELL(buildable_to)
  TELL(floodable)
  TELL(damage_per_second)
  TELL(drowning)
  TELL(liquidtype)
  TELL(liquid_alternative_source)
  TELL(liquid_alternative_flowing)
  TELL(liquid_viscosity)
  TELL(liquid_range)
  TELL(liquid_renewable)
  TELL(node_box)
  TELL(collision_box)
  TELL(selection_box)
  TELL(connects_to)
  TELL(connect_sides)
  TELL(drop)
  TELL(sounds)
}

void add_entity(Facts& facts, const ObjectProperties& def) {
  ObjectProperties usual;
  // A selection box equal to the collision box is no news. An absent one would differ from this
  // usual and be told as an empty Value, which the `if` before its TELL prevents.
  usual.selectionbox = def.collisionbox;
  // An item and an entity may share a name and then land in one list; the prefix keeps entity.mesh
  // apart from the item's mesh.
  const std::string prefix = "entity.";
  TELL(hp_max)
  TELL(physical)
  TELL(collide_with_objects)
  TELL(hits_all)
  TELL(is_obstacle)
  TELL(collisionbox)
  if (def.selectionbox) TELL(selectionbox)
  TELL(pointable)
  TELL(stepheight)
  TELL(visual)
  TELL(visual_size)
  TELL(mesh)
  TELL(textures)
  TELL(is_visible)
  TELL(static_save)
  TELL(makes_footstep_sound)
  TELL(spin)
  TELL(face_movement)
  TELL(backface_culling)
  TELL(glow)
  TELL(use_texture_alpha)
  TELL(nametag)
  TELL(nametag_color)
  TELL(infotext)
  TELL(damage_texture_modifier)
  TELL(show_on_minimap)
  TELL(wield_item)
}
#undef TELL

// ---- Recipes

std::string cells_text(const Recipe& recipe) {
  std::string text;
  for (size_t i = 0; i < recipe.items.size(); ++i) {
    // Only a normal recipe has rows, since `width` is the time in a cooking one. Width 2 with a,
    // b, c, d gives "a,b/c,d". The test for width > 0 comes before the division, as a shapeless
    // recipe has 0.
    const bool new_row = recipe.method == CraftMethod::normal && recipe.width > 0 && i % size_t(recipe.width) == 0;
    if (i > 0) text += new_row ? '/' : ',';
    text += recipe.items[i].empty() ? "-" : recipe.items[i];
  }
  return text;
}

std::string recipe_text(const Recipe& recipe) {
  const bool cooking = recipe.method == CraftMethod::cooking;
  std::string text = cooking ? "cooking " : recipe.width > 0 ? "shaped " : "shapeless ";
  text += cells_text(recipe) + " makes " + std::to_string(ItemStack(recipe.output).count());
  if (cooking) text += " in " + number_text(recipe.width) + " s";
  if (!recipe.replacements.empty()) text += " returns";
  for (const auto& [used, back] : recipe.replacements) text += ' ' + back;
  return text;
}

/// The line to type, as advice.
std::string how_to_make(const std::vector<Recipe>& recipes) {
  // The first normal recipe decides, even when a furnace recipe comes before it.
  for (const Recipe& recipe : recipes)
    if (recipe.method == CraftMethod::normal) {
      // A shapeless recipe is typed in rows of three: the copy gets width 3, so five items read
      // "a,b,c/d,e". Up to three fit in one row and stay as they are.
      const bool more_than_a_row = recipe.width == 0 && recipe.items.size() > 3;
      std::string cells = cells_text(recipe);
      if (more_than_a_row) {
        Recipe rows = recipe;
        rows.width = 3;
        cells = cells_text(rows);
      }
      return "`craft " + cells + "` makes it.";
    }
  return recipes.empty() ? "" : "A furnace makes it of " + cells_text(recipes.front()) + '.';
}

std::string names(const Content& content, std::string_view beginning) {
  // The set sorts the names and holds one that is both an item and an entity just once. An empty
  // `beginning`, from a lone *, fits each name.
  std::set<std::string> found;
  const auto collect = [&](const auto& registry) {
    for (const auto& def : registry)
      if (!def.name.empty() && def.name.starts_with(beginning)) found.insert(def.name);
  };
  collect(content.items());
  collect(content.entities());
  return join({found.begin(), found.end()}, "\n");
}

}  // namespace

std::string about(Console& c, Words& words) {
  const std::string asked = words.name();
  words.end();
  const Server& server = c.server();
  const Content& content = server.content;
  if (asked.ends_with('*')) return names(content, std::string_view(asked).substr(0, asked.size() - 1));

  const std::string name(content.resolve(asked));
  const ItemDef* const item = content.find(name);
  const EntityDef* const entity = content.find_entity(name);
  Facts facts;
  std::vector<Recipe> recipes;
  if (item) {
    add_item(facts, *item);
    recipes = server.crafting.recipes_for(item->name);
    for (const Recipe& recipe : recipes) facts.emplace_back("recipe", recipe_text(recipe));
  }
  if (entity) add_entity(facts, entity->example->properties);
  for (const auto& function : content.about)
    for (const auto& [key, value] : function(name)) {
      const std::string field = key_text(key);
      // A package's field takes the place of one of the same name and moves to the end. A field
      // called recipe would remove the recipe lines above.
      std::erase_if(facts, [&](const auto& fact) { return fact.first == field; });
      facts.emplace_back(field, value);
    }
  // Asked only after the packages' functions have run: a name that is no item and no entity is
  // still known if one of them has something to tell.
  if (!item && !entity && facts.empty()) {
    Known known = item_names(content);
    for (const std::string_view other : entity_names(content)) known.push_back(other);
    throw Failure("nothing is registered as \"" + asked + '"' + perhaps(known, asked));
  }

  std::vector<std::string> lines;
  for (const auto& [field, value] : facts) lines.push_back(field + '=' + c.plain_value(value));
  if (c.for_people() && !recipes.empty()) lines.push_back(how_to_make(recipes));
  return join(lines, "\n");
}

}  // namespace console
