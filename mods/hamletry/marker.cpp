// Building markers: a board with a form that leads from a plan to a house with a bed.
#include <algorithm>
#include <cmath>

#include "default/default.h"
#include "engine/forms/answer.h"
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

// The rows follow the order of kind.plans, since choose_plan turns a clicked row back into an
// index into the same list.
Form plan_form(const MarkerKind& kind) {
  return Form().size(6, 5).text_list(0, 0, 5, 4, "schemlist", kind.plans).button_exit(2, 4.3, 2, 1, "exit", "exit");
}

/// Filled in each time it is shown.
Form house_form(const MarkerKind& kind) {
  return Form()
      .size(5, 5)
      .field(0.5, 1, 4.5, 1, "name", "house label", meta_text("house_label"))
      .field(0.5, 2, 4.5, 1, "bed_pos", kind.bed_caption, meta_text("bed"))
      .field(0.5, 3, 4.5, 1, "door_pos", "position outside the house", meta_text("door"))
      .button_exit(1.5, 4, 2, 1, "assign_home", "Write");
}

Form build_form(const Hamletry& hamletry, const NodeMeta& marker) {
  const auto build_pos = get_build_pos(marker);
  const Site* const site = build_pos ? hamletry.find_site(*build_pos) : nullptr;
  const auto materials = site ? get_materials(*site) : std::vector<std::string>();
  // The index is the one-based row of the next part, so index - 1 parts count as finished; 0 means
  // that building hasn't been started.
  const int64_t index = marker.get_int("index");
  // Without materials the share stays 0, which spares a division by zero. With 200 materials and
  // index 51 it is 50 / 200 = 0.25.
  const double share = index > 0 && !materials.empty() ? double(index - 1) / double(materials.size()) : 0;
  const std::string state = marker.get("state");
  // Any state but planned and paused gets the pause button; marker_form sends unplanned and built
  // markers to other forms.
  const auto [button, caption] = state == "planned"  ? std::pair("build_start", "Begin Build")
                                 : state == "paused" ? std::pair("build_resume", "Resume Build")
                                                     : std::pair("build_pause", "Pause Build");
  // The percentage is rounded up, so 1 part of 200 already shows 1%. The tiny amount taken off
  // beforehand absorbs floating-point error: 7 parts of 100 come out as 7.000000000000001, which
  // would otherwise show as 8%.
  return Form()
      .size(8, 10)
      .label(0, 0, "Project: " + replace_all(marker.get("schematic"), ".we", ""))
      .label(0, 0.5, fmt::format("{}% finished", int(std::ceil(share * 100 - 1e-9))))
      .text_list(0, 1.5, 4, 3.5, "inv_sel", materials, int(std::clamp<int64_t>(index, 0, 1'000'000)))
      .button_exit(5, 1.5, 3, 1, button, caption)
      .button_exit(5, 2.5, 3, 1, "build_cancel", "Cancel Build");
}

void choose_plan(Hamletry& hamletry, const MarkerKind& kind, Pos pos, NodeMeta& meta, const std::string& choice) {
  const auto click = row_click(choice);
  // Rows count from 1: row 1 is plans[0], and row 0 would wrap round to a huge index below. A
  // click out of range changes nothing, so the plan list is shown again.
  if (!click || click->row < 1 || size_t(click->row) > kind.plans.size()) return;
  const std::string& plan = kind.plans[size_t(click->row) - 1];
  meta.set("schematic", plan);
  // A custom house has no parts to place, so it skips the building states and goes straight to the
  // form for bed and door.
  if (plan == kCustomHouse) {
    meta.set("state", "built");
    meta.set("house_label", "house " + pos_text(pos));
    meta.set("infotext", meta.get("house_label"));
    return;
  }
  // build_pos has to be stored before load_schematic, which reads it back from this marker's
  // metadata as the origin of the plan. A marker at 10,5,20 gives 12,5,22.
  meta.set("build_pos", pos_text(pos + Pos{2, 0, 2}));
  hamletry.load_schematic(plan, pos);
  meta.set_int("index", 0);
  meta.set("state", "planned");
}

void cancel(Hamletry& hamletry, NodeMeta& meta) {
  // Emptying the site's parts also ends their matches in is_part_of_house and is_near_house, and
  // the flag gets the change written at the next save. Without a readable build_pos, just the
  // marker's own fields are reset.
  if (const auto build_pos = get_build_pos(meta)) {
    hamletry.get_site(*build_pos).nodedata.clear();
    hamletry.sites_changed = true;
  }
  meta.set("schematic", "");
  meta.set_int("index", 0);
  meta.set("valid", "false");
  meta.set("state", "unplanned");
}

/// Keeps a typed position as it is, and says what is wrong with it.
bool take_place(Server& server, const std::string& player, NodeMeta& meta, const std::string& text, const char* place) {
  const auto pos = parse_pos(text);
  meta.set(place, cut_text(remove_controls(text), 64));
  if (!pos)
    server.chat_to(player,
                   fmt::format("You failed to provide correct coordinates for the {} position. Please enter the "
                               "X, Y, and Z coordinates of the desired destination in a comma-separated list. "
                               "Example: The input \"10,20,30\" means the destination at the coordinates X=10, "
                               "Y=20 and Z=30.",
                               place));
  else if (out_of_limit(*pos))
    server.chat_to(player, fmt::format("The coordinates of your {} position do not exist in our coordinate system. "
                                       "Correct coordinates range from -30912 to 30927 in all axes.",
                                       place));
  return pos && !out_of_limit(*pos);
}

void configure(Hamletry& hamletry, const MarkerKind& kind, Pos pos, NodeMeta& meta, const Fields& fields,
               const std::string& player) {
  const auto typed = [&](const char* name) {
    const auto field = fields.find(name);
    return field == fields.end() ? std::string() : field->second;
  };
  const std::string name = shown_name(typed("name"));
  const std::string label = name.empty() ? "house " + pos_text(pos) : name;
  meta.set("house_label", label);
  meta.set("infotext", label);
  // Both places are taken before they are combined, so a player with two mistakes hears about
  // both. With the calls joined by &&, a bad bed would keep the door from being stored at all.
  const bool bed = take_place(*hamletry.server, player, meta, typed("bed_pos"), "bed");
  const bool door = take_place(*hamletry.server, player, meta, typed("door_pos"), "door");
  meta.set("valid", bed && door ? "true" : "false");
  // The cached places of everyone living at this marker are marked stale first, because
  // house_changed leads to get_bed and get_door, which would otherwise return the old positions.
  for (auto& [villager, home] : hamletry.homes)
    if (home.marker == pos) home.update_bed = home.update_door = true;
  if (kind.house_changed) kind.house_changed(pos);
}

/// Those who live there know at once where bed and door are now.
void tell_dwellers(Hamletry& hamletry, Pos marker) {
  for (auto& [name, home] : hamletry.homes) {
    if (home.marker != marker) continue;
    const auto bed = hamletry.get_bed(home), door = hamletry.get_door(home);
    if (Villager* const dweller = hamletry.get_villager(name)) dweller->live_at(bed, door);
  }
}

/// Whatever the player could dig makes room; locked and filled chests stay.
void clear_site(Server& server, const Site& site, Player& player) {
  // Goes through the cells of the plan alone. Parts named air count too, so cells that the plan
  // wants empty are cleared as well.
  for (const Part& part : site.nodedata) {
    const ItemDef* const def = server.world.def(part.pos);
    if (!def || server.world.cell(part.pos).id == kAir || server.hooks.is_protected(part.pos, player.name())) continue;
    if (!def->diggable && !def->buildable_to) continue;  // water goes, and the mark of an apple to come
    if (def->can_dig && !server.content.run(def->package, "can_dig", [&] { return def->can_dig(part.pos, &player); }))
      continue;
    server.world.remove_node(part.pos);
  }
}

}  // namespace

Form marker_form(Hamletry& hamletry, const MarkerKind& kind, const NodeMeta& marker) {
  const std::string& state = marker.get("state");
  return state == "unplanned" ? plan_form(kind) : state == "built" ? house_form(kind) : build_form(hamletry, marker);
}

void marker_answered(Hamletry& hamletry, const MarkerKind& kind, Pos pos, const Fields& fields, Player& sender) {
  Server& server = *hamletry.server;
  // An answer is dropped without any change, form included, when the place refuses the player or
  // he isn't the marker's owner.
  if (server.hooks.refuses(pos, sender.name())) return;
  NodeMeta& meta = server.world.meta(pos);
  if (meta.get("owner") != sender.name()) return;
  const std::string state = meta.get("state");
  // A plan is taken only while the marker is unplanned, so a click from a form left open can't
  // replace one already chosen.
  if (const auto choice = fields.find("schemlist"); choice != fields.end() && state == "unplanned") {
    choose_plan(hamletry, kind, pos, meta, choice->second);
  } else if (fields.contains("build_cancel")) {
    cancel(hamletry, meta);
  } else if (fields.contains("build_start")) {
    const auto build_pos = get_build_pos(meta);
    const Site* const site = build_pos ? hamletry.find_site(*build_pos) : nullptr;
    if (site && kind.clear_site) kind.clear_site(*site, sender);
    // Starting makes the first part the next one but leaves the work paused: the player then sees
    // Resume Build, and that button sets begun.
    meta.set_int("index", 1);
    meta.set("state", "paused");
  } else if (fields.contains("build_resume")) {
    meta.set("state", "begun");
  } else if (fields.contains("build_pause")) {
    meta.set("state", "paused");
  } else if (fields.contains("assign_home")) {
    configure(hamletry, kind, pos, meta, fields, sender.name());
  }
  // The form depends on the state, so it is renewed last, after whichever branch ran.
  meta.set("form", marker_form(hamletry, kind, meta));
}

ItemDef marker_board(Server& server, std::string description) {
  ItemDef def{.description = std::move(description),
              .inventory_image = "default_sign_wood.png",
              .wield_image = "default_sign_wood.png",
              .groups = "choppy=2 dig_immediate=2 attached_node=1"};
  def.drawtype = DrawType::nodebox;
  def.tiles = {"default_sign_wall_wood.png"};
  def.paramtype = ParamType::light;
  def.paramtype2 = ParamType2::wallmounted;
  def.sunlight_propagates = true;
  def.is_ground_content = def.walkable = false;
  // The first box lies under the ceiling, the second on the floor and the third against a side
  // wall, each 0.5 - 0.4375 = 0.0625 of a node thick.
  def.node_box = wallmounted_box({-0.4375, 0.4375, -0.3125, 0.4375, 0.5, 0.3125},
                                 {-0.4375, -0.5, -0.3125, 0.4375, -0.4375, 0.3125},
                                 {-0.5, -0.3125, -0.4375, -0.4375, 0.3125, 0.4375});
  def.sounds = server.packages.get<default_::Default>().node_sound_defaults({});
  def.after_place_node = [&server](Pos pos, Actor* placer, ItemStack&, const Pointed&) {
    server.world.meta(pos).set("owner", default_::name_of(placer));
    return false;
  };
  return def;
}

void add_marker(Hamletry& hamletry) {
  Server& server = *hamletry.server;
  const auto kind = std::make_shared<const MarkerKind>(
      MarkerKind{.plans = {"simple_hut.we", "fancy_hut.we", std::string(kCustomHouse)},
                 .clear_site = [&server](const Site& site, Player& player) { clear_site(server, site, player); },
                 .house_changed = [&hamletry](Pos pos) { tell_dwellers(hamletry, pos); }});
  hamletry.marker_form_of = [&hamletry, kind](const NodeMeta& marker) { return marker_form(hamletry, *kind, marker); };
  ItemDef def = marker_board(server, "building marker for hamletry");
  def.on_construct = [&server, &hamletry](Pos pos) {
    NodeMeta& meta = server.world.meta(pos);
    meta.set("valid", "false");
    meta.set("state", "unplanned");
    // marker_form chooses by state, so the state has to be set before this.
    meta.set("form", hamletry.marker_form_of(meta));
  };
  def.on_receive_fields = [&hamletry, kind](Pos pos, const std::string&, const Fields& fields, Player& sender) {
    marker_answered(hamletry, *kind, pos, fields, sender);
  };
  def.can_dig = [&server](Pos pos, Actor* digger) {
    const std::string name = default_::name_of(digger);
    if (server.hooks.refuses(pos, name)) return false;
    // An empty name is refused before the comparison; otherwise a nameless digger would match a
    // marker whose owner is empty.
    return !name.empty() && (name == server.world.meta(pos).get("owner") || name == server.settings.get("admin"));
  };
  server.content.register_node(kMarker, std::move(def));
}

}  // namespace hamletry
