/*
 * Keeps an index of the ground under buildings and offers a marker node that finds its building
 * through it. The index maps a position to the text of an id, and that text is the key into
 * building_store, which is only read here. At start the index is loaded from the world file;
 * adding or removing a building sets areas_changed, and the next save writes it out. A marker that
 * is placed takes its plan from this lookup and leaves forms and answers to hamletry.
 */
#include "building_sign/building_sign.h"

namespace building_sign {

using namespace engine;

namespace {

constexpr std::string_view kMarker = "building_sign:building_marker", kAreas = "building_sign_areas";

void read_areas(Server& server, BuildingSign& signs) {
  const auto text = server.read_world_file(kAreas);
  // No file is no error. A damaged one is logged and its text put aside, so that a later save
  // doesn't destroy it.
  if (!text || signs.areas.from_text(*text)) return;
  server.log.error("[building_sign] error while trying to load building_sign_areas: it is damaged");
  server.keep_unreadable(kAreas, *text);
}

void plan_from_store(Server& server, const BuildingSign& signs, Pos pos) {
  NodeMeta& meta = server.world.meta(pos);
  const Building* const building = signs.get_building(server, pos);
  // The position is restored even when the building has no nodedata and is marked unplanned below.
  if (building && building->build_pos) meta.set("build_pos", pos_text(*building->build_pos));
  if (building && !building->nodedata.empty()) return;
  meta.set("configured", "false");
  meta.set("state", "unplanned");
}

void register_marker(Server& server, BuildingSign& signs) {
  auto& hamletry = server.packages.get<hamletry::Hamletry>();
  signs.marker.house_changed = [](Pos) {};
  ItemDef def = hamletry::marker_board(server, Translator("building_sign")("building marker"));
  def.on_construct = [&server, &signs, &hamletry](Pos pos) {
    // Has to come first, because the form is made from the metadata that this sets.
    plan_from_store(server, signs, pos);
    NodeMeta& meta = server.world.meta(pos);
    meta.set("form", hamletry::marker_form(hamletry, signs.marker, meta));
  };
  def.on_receive_fields = [&signs, &hamletry](Pos pos, const std::string&, const Fields& fields, Player& sender) {
    hamletry::marker_answered(hamletry, signs.marker, pos, fields, sender);
  };
  // The digger may be null; protection is then asked with an empty name.
  def.can_dig = [&server](Pos pos, Actor* digger) {
    return !server.hooks.refuses(pos, digger ? digger->name() : std::string());
  };
  server.content.register_node(kMarker, std::move(def));
}

}  // namespace

void BuildingSign::add_building(const Building& building) {
  areas.insert(building.min, building.max, std::to_string(building.id));
  areas_changed = true;
}

bool BuildingSign::remove_building(const Building& building) {
  const Box ground = sorted_box(building.min, building.max);
  for (const BoxIndex::Entry& area : areas.within(building.min, building.max)) {
    // Only an area that lies wholly within the ground and bears the same id is the building's own;
    // neighbours that merely overlap stay.
    if (!ground.contains(area.min) || !ground.contains(area.max) || area.data != std::to_string(building.id)) continue;
    return areas_changed = areas.remove(area.id);
  }
  return false;
}

const Building* BuildingSign::get_building(Server& server, Pos pos) const {
  const auto here = areas.at(pos);
  if (here.empty()) return nullptr;
  if (here.size() > 1) {
    server.log.warning("[building_sign] found multiple buildings at pos: " + pos_text(pos));
    return nullptr;
  }
  const auto building = building_store.find(here[0].data);
  // An area can be known while its building isn't in the store, which gives null and a warning.
  if (building != building_store.end()) return &building->second;
  server.log.warning("[building_sign] building area without building data for " + here[0].data);
  return nullptr;
}

void init(Server& server) {
  const int64_t began = server.clock->cpu_time();
  server.log.action("[building_sign] loading...");
  auto& signs = server.packages.add<BuildingSign>();
  read_areas(server, signs);
  server.on_save([&server, &signs] {
    // Reads and clears the flag in one step, so an unchanged index isn't written again.
    if (std::exchange(signs.areas_changed, false)) server.write_world_file(kAreas, signs.areas.to_text());
  });
  register_marker(server, signs);
  server.log.action(
      fmt::format("[building_sign] loaded init in {:.4f} s", double(server.clock->cpu_time() - began) / 1e6));
}

}  // namespace building_sign
