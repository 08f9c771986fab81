/*
 * Turns objects, players, inventories and HUDs into text for the console, mostly as KEY=VALUE
 * lines. The object and player reports first gather their pairs in an ordered list and only then
 * turn them into lines, so the output follows the order in which the pairs were added. Nothing
 * merges equal keys: a name added twice is shown twice. The small helpers at the top each format
 * one compound value, such as a box or an attachment, so that both reports write it alike.
 */
#include "app/describe.h"

#include <numbers>

#include "app/words.h"
#include "velmora/velmora.h"

namespace console {
namespace {

using Facts = std::vector<std::pair<std::string, std::string>>;

std::string box_text(const Box& b) { return point_text(b.min()) + ',' + point_text(b.max()); }
// Takes radians for each axis: a component of pi / 2 is multiplied by 180 / pi and told as 90.
std::string degrees3(Vec3 radians) { return point_text(radians * (180 / std::numbers::pi)); }

std::string animation_text(const ObjectAnimation& a) {
  return number(a.from) + ',' + number(a.to) + " speed=" + number(a.speed) + " blend=" + number(a.blend) +
         " loop=" + yes(a.loop);
}
// The parent is checked first, so an object that hangs on nothing is told as "none" and its
// attachment is not asked for.
std::string attachment_text(const ObjectRef& object) {
  const ObjectRef parent = object.parent();
  if (!parent) return "none";
  const auto [bone, offset, rotation] = object.attachment();
  return '#' + std::to_string(parent.id()) + ' ' + object_name(parent) + " bone=" + quoted(bone) +
         " offset=" + point_text(offset) + " rotation=" + point_text(rotation);
}
std::string groups_text(const Groups& groups) {
  std::vector<std::string> parts;
  for (const auto& [name, rating] : groups) parts.push_back(name + '=' + number(rating));
  return join(parts, " ");
}

// Adds the pairs in the order written here. An unset selection box is told as the collision box.
// The two other optional properties say "none" when unset, which keeps that apart from a set value
// of zero or false.
void add_properties(Facts& facts, const ObjectProperties& p) {
  facts.insert(facts.end(), {{"hp_max", std::to_string(p.hp_max)},
                             {"physical", yes(p.physical)},
                             {"collide_with_objects", yes(p.collide_with_objects)},
                             {"hits_all", yes(p.hits_all)},
                             {"is_obstacle", yes(p.is_obstacle)},
                             {"collisionbox", box_text(p.collisionbox)},
                             {"selectionbox", box_text(p.selectionbox.value_or(p.collisionbox))},
                             {"pointable", yes(p.pointable)},
                             {"stepheight", number(p.stepheight)},
                             {"visual", p.visual},
                             {"visual_size", point_text(p.visual_size)},
                             {"mesh", p.mesh},
                             {"textures", join(p.textures, ",")},
                             {"is_visible", yes(p.is_visible)},
                             {"static_save", yes(p.static_save)},
                             {"makes_footstep_sound", yes(p.makes_footstep_sound)},
                             {"spin", number(p.spin)},
                             {"face_movement", p.face_movement ? number(*p.face_movement) : "none"},
                             {"backface_culling", yes(p.backface_culling)},
                             {"glow", number(p.glow)},
                             {"use_texture_alpha", yes(p.use_texture_alpha)},
                             {"nametag", p.nametag},
                             {"nametag_color", p.nametag_color},
                             {"infotext", p.infotext},
                             {"damage_texture_modifier", p.damage_texture_modifier},
                             {"show_on_minimap", p.show_on_minimap ? yes(*p.show_on_minimap) : "none"}});
  // Unlike the other properties, which keep their line even when empty, this one is left out when
  // there is no item.
  if (!p.wield_item.empty()) facts.emplace_back("wield_item", p.wield_item);
}

/// All fields that can be saved, also those that are still as its kind has them; any other static data as it is.
void add_saved(Facts& facts, const Entity& entity) {
  // The entity's own fields come first and serve as the base; the static data is laid over them
  // below.
  Table fields = entity.save();
  const std::string text = entity.def->get_staticdata(entity);
  // When the static data reads as a table, its fields replace saved ones of the same key and new
  // keys are added, so each key appears once here. Text that is no table goes out whole under one
  // key, and empty text adds nothing.
  if (const auto data = deserialize(text); data && data->table())
    for (const auto& [key, field] : *data->table()) fields.insert_or_assign(key, field);
  else if (!text.empty())
    facts.emplace_back("staticdata", text);
  // The erasing has to follow the merge above, or static data holding these keys would bring them
  // back.
  if (dynamic_cast<const velmora::Mob*>(&entity))  // its memory is told field by field, and its health above
    for (const char* const told : {"perm_data", "hp"}) fields.erase(told);
  // Text is written bare; a value of another type is written as a literal.
  for (const auto& [key, field] : fields)
    facts.emplace_back(key_text(key), field.text() ? *field.text() : write_literal(field));
}

// Cleans the joined line rather than the value alone, because keys may also come from saved fields
// or player metadata.
std::string lines_of(Console& console, const Facts& facts) {
  std::vector<std::string> lines;
  for (const auto& [key, value] : facts) lines.push_back(console.plain(key + '=' + value));
  return join(lines, "\n");
}

}  // namespace

// Text keys stand bare, while numbers and booleans get brackets, so the number 1 reads [1] and
// cannot be mistaken for the text "1". Whatever is neither text nor number must be a boolean, or
// std::get throws.
std::string key_text(const Key& key) {
  if (const auto* const name = std::get_if<std::string>(&key)) return *name;
  const auto* const position = std::get_if<double>(&key);
  return '[' + (position ? number(*position) : yes(std::get<bool>(key))) + ']';
}

// Slots count from 1 up to and including the list's size. Empty ones are skipped without
// renumbering the rest: if only the third slot of main is filled, the single line starts with
// main[3]=.
std::vector<std::string> inventory_lines(Console& console, const Inventory& inventory) {
  std::vector<std::string> lines;
  for (const std::string& list : inventory.lists())
    for (int slot = 1; slot <= inventory.size(list); ++slot)
      if (const ItemStack& stack = inventory.get_stack(list, slot); !stack.empty())
        lines.push_back(list + '[' + std::to_string(slot) + "]=" + console.plain_item(stack));
  return lines;
}

// The entity lookup yields null for anything that is not such a creature, and then the object's
// own hit points are used.
double health(const ObjectRef& object) {
  const auto* const mob = object.entity<velmora::Mob>();
  return mob ? mob->hp : object.hp();
}

// General state comes first, then children, properties and, if the object has an entity, its saved
// fields. The hp told here is taken from health(), so for creatures it is the value that
// add_saved() leaves out.
std::string object_text(Console& console, const ObjectRef& object) {
  Facts facts{{"id", '#' + std::to_string(object.id())},
              {"name", object_name(object)},
              {"pos", point_text(object.pos())},
              {"velocity", point_text(object.velocity())},
              {"acceleration", point_text(object.acceleration())},
              {"yaw", degrees(object.yaw())},
              {"rotation", degrees3(object.rotation())},
              {"hp", number(health(object))},
              {"armor_groups", groups_text(object.armor_groups())},
              {"animation", animation_text(object.animation())},
              {"texture_modifier", object.texture_modifier()},
              {"attached_to", attachment_text(object)}};
  std::vector<std::string> children;
  for (const ObjectRef& child : object.children()) children.push_back('#' + std::to_string(child.id()));
  facts.emplace_back("children", join(children, " "));
  add_properties(facts, object.properties());
  if (const Entity* const entity = object.entity()) add_saved(facts, *entity);
  return lines_of(console, facts);
}

// Gathers every pair even when one key is asked for, so a lookup can find exactly the names that
// the full report shows. An empty key means the full report.
std::string player_text(Console& console, Player& player, std::string_view key) {
  const ObjectRef object = player.ref();
  const ObjectProperties& p = player.properties();
  Facts facts{{"pos", point_text(player.pos())},
              {"velocity", point_text(player.velocity())},
              {"yaw", degrees(player.look_yaw)},
              {"pitch", degrees(player.look_pitch)},
              {"hp", std::to_string(player.hp())},
              {"breath", std::to_string(player.breath)},
              {"wielded", console.plain_item(player.wielded_item())},
              {"attached_to", attachment_text(object)},
              {"eye_offset", point_text(player.eye_offset_first) + ' ' + point_text(player.eye_offset_third)},
              {"physics", "speed=" + number(player.physics.speed) + " jump=" + number(player.physics.jump) +
                              " gravity=" + number(player.physics.gravity)},
              {"animation", animation_text(object.animation())},
              {"mesh", p.mesh},
              {"textures", join(p.textures, ",")},
              {"visual_size", point_text(p.visual_size)},
              {"collisionbox", box_text(p.collisionbox)},
              {"nametag", p.nametag},
              {"zoom_fov", number(p.zoom_fov)},
              {"clouds", write_literal(player.clouds)},
              {"lighting", write_literal(player.lighting)},
              {"sky", write_literal(player.sky)},
              {"privs", join({player.privileges.begin(), player.privileges.end()}, ",")}};
  // Metadata goes in last. An entry named like a built-in fact, say "hp", is listed as a second
  // line, but a lookup by key finds the built-in one.
  for (const auto& [name, value] : player.meta().all()) facts.emplace_back(name, value);
  if (key.empty()) return lines_of(console, facts);

  // The first exact match wins, and its value is returned without the KEY= in front.
  for (const auto& [name, value] : facts)
    if (name == key) return console.plain(value);
  throw Failure("nothing is kept on players under \"" + std::string(key) + "\"; `player` shows what there is");
}

// Writes one line for each element, then a single last line with all flags side by side. Without
// elements, only the flags line remains.
std::string hud_text(Console& console, const Player& player) {
  const auto two = [](double x, double y) { return number(x) + ',' + number(y); };
  std::vector<std::string> lines;
  for (const auto& [id, e] : player.huds())
    lines.push_back(console.plain(
        "id=" + std::to_string(id) + " type=" + e.type + " name=" + quoted(e.name) + " text=" + quoted(e.text) +
        " number=" + std::to_string(e.number) + " position=" + two(e.position_x, e.position_y) +
        " offset=" + two(e.offset_x, e.offset_y) + " alignment=" + two(e.alignment_x, e.alignment_y) +
        " scale=" + two(e.scale_x, e.scale_y) + " world_pos=" + point_text(e.world_pos) +
        " z_index=" + std::to_string(e.z_index) + " style=" + std::to_string(e.style)));
  std::vector<std::string> flags;
  for (const auto& [name, on] : player.hud_flags) flags.push_back(name + '=' + yes(on));
  lines.push_back(join(flags, " "));
  return join(lines, "\n");
}

}  // namespace console
