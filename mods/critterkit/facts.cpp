// What is told of a kind, under the names that its definition has.
#include "critterkit/critterkit.h"

namespace critterkit {

using namespace engine;

namespace {

Value told(bool v) { return v; }
Value told(int v) { return v; }
Value told(double v) { return v; }
// Empty text becomes an unset value, as empty lists do below, so that add can leave the fact out.
Value told(std::string_view v) { return v.empty() ? Value() : Value(v); }
Value told(const Names& names) {
  Table list;
  for (const std::string& name : NameList(names)) list.push_back(name);
  return list.empty() ? Value() : Value(list);
}
// The enum's number is the index into its words, so the order of the words must follow that of the
// enumerators.
template <class T>
requires std::is_enum_v<T> Value told(T v) { return told(words(v)[size_t(v)]); }
// An unset optional tells nothing, while one that is set goes through the overload for its own
// type, even when it holds 0.
template <class T>
Value told(const std::optional<T>& v) {
  return v ? told(*v) : Value();
}
Value told(const Drop& v) { return Table{{"name", v.name}, {"chance", v.chance}, {"min", v.min}, {"max", v.max}}; }
// Rows like this one have numbered places instead of names, so their order is part of what readers
// rely on.
Value told(const Immunity& v) { return Table{{1, v.name}, {2, v.damage}}; }
Value told(const Replacement& v) { return Table{{1, told(v.what)}, {2, v.with}, {3, v.y_offset}, {4, v.reach}}; }
template <class T>
Value told(std::span<const T> rows) {
  Table list;
  for (const T& row : rows) list.push_back(told(row));
  return list.empty() ? Value() : Value(list);
}
Value told(const StayNear& v) { return v.nodes.empty() ? Value() : Value(Table{{1, told(v.nodes)}, {2, v.chance}}); }
// All sets are flattened into one table with the set's name as prefix: a set "walk" from 0 to 40
// gives walk_start = 0 and walk_end = 40. A speed of 0 and a set that loops are left out, so a
// reader must take a missing _loop as true.
Value told(const Animations& v) {
  if (v.sets.empty()) return {};
  Table table{{"speed_normal", v.speed_normal}};
  if (v.die_rotate) table.set("die_rotate", true);
  for (const Animation& set : v.sets) {
    const std::string name(set.name);
    table.set(name + "_start", set.start);
    table.set(name + "_end", set.end);
    if (set.speed != 0) table.set(name + "_speed", set.speed);
    if (!set.loop) table.set(name + "_loop", false);
  }
  return table;
}
// A sound with the usual gain, pitch and distance is told as its bare name. One difference turns
// it into a table: a gain of 0.5 gives gain and name, without the pitch.
Value told(const Sound& v) {
  Table table;
  if (v.gain != 1) table.set("gain", v.gain);
  if (v.pitch != 1) table.set("pitch", v.pitch);
  if (v.max_hear_distance != 0) table.set("max_hear_distance", v.max_hear_distance);
  if (table.empty()) return told(v.name);
  table.set("name", v.name);
  return table;
}
Value told(const Sounds& v) {
  Table table;
  const std::pair<const char*, const Sound*> all[] = {
      {"random", &v.random},   {"attack", &v.attack},   {"war_cry", &v.war_cry}, {"shoot_attack", &v.shoot_attack},
      {"damage", &v.damage},   {"death", &v.death},     {"jump", &v.jump},       {"fuse", &v.fuse},
      {"explode", &v.explode}, {"replace", &v.replace},
  };
  for (const auto& [name, sound] : all) table.set(name, told(*sound));
  if (v.distance != 0) table.set("distance", v.distance);
  return table.empty() ? Value() : Value(table);
}
// Once one chance is set, all three are told, to keep the places of hand, net and lasso fixed: a
// net chance of 50 alone gives 0, 50, 0. An unset chance then looks like 0, though capture_mob
// answers the two differently.
Value told(const CaptureChances& v) {
  if (!v.hand && !v.net && !v.lasso) return {};
  return Table{{1, v.hand.value_or(0)}, {2, v.net.value_or(0)}, {3, v.lasso.value_or(0)}};
}
/// Each look is a list of the textures of the model's slots.
Value told_looks(Textures looks) {
  Table list;
  for (const std::string_view look : looks) list.push_back(told(Names(look)));
  return list.empty() ? Value() : Value(list);
}

// Unset, 0 and false count alike here; the second argument of add is what brings a meaningful 0 or
// false back in.
bool is_nothing(const Value& v) { return v.empty() || v == Value(0) || v == Value(false); }

// Compares the mob with a default-built one. A field is left out only if it is nothing in both, so
// a false is still told where the default is true, and a value equal to a default that isn't
// nothing is told too.
Table tell(const Mob& mob) {
  const Mob usual;
  Table facts;
  // A caller that gives no unset value has its 0 or false dropped. fear_height and
  // dogshoot_count2_max pass a fixed 2 and 5, which are not nothing, so those two are told even at
  // 0.
  const auto add = [&](const char* name, Value value, const Value& unset = {}) {
    if (!is_nothing(value) || !is_nothing(unset)) facts.set(std::string("entity.") + name, std::move(value));
  };
// The key is the member's own name turned into text, so renaming a member of Mob also renames the
// fact that others look up.
#define TELL(field) add(#field, told(mob.field), told(usual.field));
  TELL(type)
  TELL(hp_min)
  TELL(hp_max)
  TELL(armor)
  TELL(rotate)
  TELL(drawtype)
  TELL(animation)
  TELL(sounds)
  TELL(stepheight)
  TELL(walk_velocity)
  TELL(run_velocity)
  TELL(jump_height)
  add("fear_height", told(mob.fear_height), 2);
  TELL(fall_speed)
  TELL(walk_chance)
  TELL(stand_chance)
  TELL(randomly_turn)
  TELL(can_leap)
  TELL(pushable)
  TELL(floats)
  TELL(fly)
  TELL(keep_flying)
  TELL(fly_in)
  TELL(stay_near)
  TELL(view_range)
  TELL(reach)
  TELL(lifetimer)
  TELL(water_damage)
  TELL(lava_damage)
  TELL(fire_damage)
  TELL(air_damage)
  TELL(light_damage)
  TELL(light_damage_min)
  TELL(light_damage_max)
  TELL(suffocation)
  TELL(node_damage)
  TELL(fall_damage)
  TELL(knock_back)
  TELL(immune_to)
  TELL(blood_amount)
  TELL(blood_texture)
  TELL(attack_type)
  TELL(damage)
  TELL(punch_interval)
  TELL(damage_group)
  TELL(passive)
  TELL(attack_monsters)
  TELL(attack_animals)
  TELL(attack_players)
  TELL(attack_npcs)
  TELL(attack_ignore)
  TELL(specific_attack)
  TELL(runaway_from)
  TELL(attack_chance)
  TELL(attack_patience)
  TELL(runaway)
  TELL(docile_by_day)
  TELL(group_attack)
  TELL(owner_loyal)
  TELL(friendly_fire)
  TELL(ignore_invisibility)
  TELL(group_helper)
  TELL(pathfinding)
  TELL(arrow)
  TELL(shoot_interval)
  TELL(shoot_offset)
  TELL(homing)
  TELL(dogshoot_switch)
  TELL(dogshoot_count_max)
  add("dogshoot_count2_max", told(mob.dogshoot_count2_max), 5);
  TELL(explosion_radius)
  TELL(explosion_damage_radius)
  TELL(explosion_timer)
  TELL(allow_fuse_reset)
  TELL(stop_to_explode)
  TELL(follow)
  TELL(feed_count)
  TELL(capture)
  TELL(replace_rate)
  TELL(pick_up)
  TELL(drops)
  TELL(owner)
  TELL(order)
  TELL(nametag)
  TELL(texture_mods)
#undef TELL
  add("breed", mob.breeds);
  add("textures", told_looks(mob.textures));
  add("child_texture", told_looks(mob.child_texture));
  // Only the first look is told here, unlike the textures above, and the check keeps an empty list
  // from being indexed.
  if (!mob.gotten_texture.empty()) add("gotten_texture", told(Names(mob.gotten_texture[0])));
  add("gotten_mesh", told(mob.gotten_mesh));
  // A single rule that stays on the mob's own spot is told as three plain facts; several rules, or
  // one with a reach, become a list of rows. An empty list takes the second branch too, where told
  // makes it unset and add drops it.
  if (mob.replace_what.size() == 1 && mob.replace_what[0].reach == 0) {
    add("replace_what", told(mob.replace_what[0].what));
    add("replace_with", told(mob.replace_what[0].with));
    add("replace_offset", mob.replace_what[0].y_offset);
  } else {
    add("replace_what", told(mob.replace_what));
  }
  return facts;
}

}  // namespace

void register_facts(Server& server) {
  // The kind is looked up at each question, so kinds registered later are found as well. An
  // unknown name gets an empty table.
  server.content.about.push_back([&content = server.content](std::string_view name) {
    const Mob* const mob = find_kind(content, name);
    return mob ? tell(*mob) : Table();
  });
}

}  // namespace critterkit
