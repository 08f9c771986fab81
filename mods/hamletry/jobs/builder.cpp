/*
 * Builds a house part by part. At each turn build() finds a begun marker, reads the number of the
 * next part from its metadata and lets build_part() get the material, go there and place it; past
 * the last part, finish() marks the house as built. Progress is kept at the marker and not in the
 * villager, so several builders can share a site and a newcomer goes on where another stopped.
 * Lack of material or room pauses the job.
 */
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

constexpr Range kRange{10, 6, 10};
constexpr double kAtHand = 3, kReach = 5;
constexpr double kClimb = 15;  // from farther away he walks first
constexpr size_t kDetour = 10;

// Besides the state this checks that the site exists and has parts. build() relies on it when it
// uses both without checking again.
bool is_begun(Hamletry& hamletry, Pos marker) {
  World& world = hamletry.server->world;
  if (world.get_node(marker).name != kMarker || world.meta(marker).get("state") != "begun") return false;
  const auto build_pos = get_build_pos(world.meta(marker));
  const Site* const site = build_pos ? hamletry.find_site(*build_pos) : nullptr;
  return site && !site->nodedata.empty();
}

/// Goes there, or climbs when no way leads there, or a long one.
void get_to(Villager& self, Pos spot) {
  if (distance(self.object.pos(), spot) <= kAtHand) return;
  const Ground ground(self.hamletry());
  const Pos from = self.standing_at(), goal = destination_beside(self, spot);
  const auto reaches = [&] { return distance(self.object.pos(), spot) <= kReach; };
  const auto way = find_path(ground, from, goal);
  // A path of one step to a goal farther off than a diagonal neighbour (14) is the path finder's
  // answer for being walled in, not a real way.
  const bool is_alone = way && way->size() == 1 && octile(from, goal) > 14;
  const bool may_climb = distance(from, goal) < kClimb;
  // With a goal 12 away, a path of 11 steps already makes him climb. From 15 on he tries to walk
  // first, and is moved only if that fails.
  const bool climbs = may_climb && (!way || is_alone || way->size() > kDetour);
  if (!climbs && self.go_to(goal, may_climb ? 1 : 3) == Failure::none && reaches()) return;
  self.halt();
  self.object.set_pos(goal);
  if (!reaches()) self.object.set_pos(ground.find_adjacent_clear(spot).value_or(spot));
}

/// The marker that he works at, as long as there is something to do, else the nearest.
std::optional<Pos> find_marker(Villager& self) {
  const auto is_open = [&self](Pos pos) { return is_begun(self.hamletry(), pos); };
  const auto place = self.get_job_data("marker").pos();
  const Pos present = round_pos(place.value_or(Vec3()));
  // A marker in an unloaded area can't be read, so he keeps it rather than forget it; build() then
  // waits.
  if (place && (is_open(present) || !self.server->world.is_loaded(present))) return present;
  const auto other = search_surrounding(self, kRange, std::string(kMarker), is_open);
  if (place || other) self.set_job_data("marker", other ? Value(*other) : Value());
  // Somebody else has finished the house while he stood on its roof.
  if (!other && place && distance(self.object.pos(), present) < kClimb) get_to(self, present);
  return other;
}

void finish(Villager& self, Pos marker) {
  self.set_state_info("I am currently marking a building as finished.");
  get_to(self, marker);
  // Getting there takes time, in which the marker may have been dug or finished by somebody else.
  if (!is_begun(self.hamletry(), marker)) return;
  NodeMeta& meta = self.server->world.meta(marker);
  meta.set("state", "built");
  meta.set("house_label", "house " + pos_text(marker));
  meta.set("infotext", meta.get("house_label"));
  meta.set("form", self.hamletry().marker_form_of(meta));
}

void ask_for_room(Villager& self) {
  self.tell_owner(fmt::format("builder at {} doesn't have enough inventory space", pos_text(self.object.pos())));
  self.set_state_info("I am currently waiting to get some space in my inventory.");
  self.pause_job("waiting for inventory space");
}

void ask_for(Villager& self, const std::string& material) {
  self.tell_owner(fmt::format("builder at {} doesn't have {}", pos_text(self.object.pos()), material));
  self.set_state_info(fmt::format("I am currently waiting for somebody to give me some {}.", material));
  self.pause_job("waiting for materials");
}

/// What nobody carries he makes himself: upper halves of beds, and wall torches out of torches.
bool make_material(Villager& self, const std::string& material) {
  Inventory& pack = self.pack();
  const bool torch = material == "default:torch_wall";
  if (!torch && (material.find("beds:") == std::string::npos || material.find("_top") == std::string::npos))
    return true;
  if (torch && !pack.contains("main", "default:torch")) return true;
  if (!pack.has_room("main", ItemStack(material, 1))) return false;
  if (torch) pack.remove("main", "default:torch");
  pack.add("main", ItemStack(material, 1));
  return true;
}

/// Whoever stood there, the builder himself or one who waits for material, doesn't stay in the wall.
void make_room_for(Hamletry& hamletry, Pos wall) {
  const Ground ground(hamletry);
  if (!ground.walkable(wall)) return;
  for (auto& [pack, villager] : hamletry.villagers) {
    const Pos feet = round_pos(villager.pos());
    // He fills two nodes: with his feet at height 1, a wall at height 1 or 2 concerns him.
    if (wall != feet && wall != up(feet)) continue;
    const auto beside = ground.find_adjacent_clear(wall);
    villager.set_pos(beside ? *beside : ground.level(wall).value_or(wall));  // under branches only on top
  }
}

/// Whether a tree or bush has spread to its place since the site was cleared.
bool has_grown_over(const World& world, const Part& part) {
  static const NameList kWood =
      "group:sapling group:tree group:leaves group:leafdecay default:bush_stem default:acacia_bush_stem "
      "default:pine_bush_stem";
  const ContentId node = world.cell(part.pos).id;
  // If the plan itself wants this very node here, it isn't overgrowth.
  return world.content.node_set(kWood).has(node) && node != world.content.id(part.name);
}

void build_part(Villager& self, Pos marker, const Part& part, int index) {
  World& world = self.server->world;
  const auto go_on = [&] {  // somebody else may have gone on meanwhile
    NodeMeta& meta = world.meta(marker);
    // The number advances only if it is still the one he began with. When two builders finish part
    // 5 together, it becomes 6 and no part is skipped.
    if (meta.get("state") == "begun" && meta.get_int("index") == index) meta.set_int("index", index + 1);
  };
  const std::string material(world.content.resolve(get_registered_nodename(part.name)));
  const Node node{world.content.name(world.content.id(part.name)), part.param1, part.param2};
  if (material == "air") {
    // A door brings its upper half along.
    if (part.name == "doors:hidden" && (world.cell(part.pos).id == kAir || has_grown_over(world, part)))
      world.set_node(part.pos, node);
    // Fills up the timer, so the next part follows without the usual wait.
    self.timer("builder:search") = 20;  // there is nothing to do here
    return go_on();
  }
  const ItemTest is_material = [&](const ItemStack& item) { return item.name() == material; };
  if (!self.has(is_material) && !make_material(self, material)) return ask_for_room(self);
  if (!self.has(is_material)) return ask_for(self, material);
  self.set_state_info("I am building.");
  get_to(self, part.pos);
  if (has_grown_over(world, part) && !self.is_protected(part.pos)) world.remove_node(part.pos);
  // A door may be open by now.
  const bool placed = self.place(node, part.pos) == Failure::none;
  // A failed placing counts as done if the wanted node stands there anyway. Otherwise the number
  // stays and the part is tried again.
  if (!placed && world.get_node(part.pos).name != world.content.resolve(part.name)) return;
  go_on();
  make_room_for(self.hamletry(), part.pos);
}

void build(Villager& self) {
  self.handle_night();
  self.handle_job_pos();
  self.count_timer("builder:search");
  if (!self.timer_exceeded("builder:search", 20)) return;
  const auto marker = find_marker(self);
  if (!marker || !self.server->world.is_loaded(*marker))
    return self.set_state_info(
        "I am currently looking for a building site nearby.\nHowever there wasn't one the last time I checked.");
  const NodeMeta& meta = self.server->world.meta(*marker);
  const Site& site = *self.hamletry().find_site(*get_build_pos(meta));
  // Parts count from 1, and a missing number reads as 0, which becomes 1. With 188 parts the upper
  // limit is 189, which means that all are done.
  const auto index = int(std::clamp<int64_t>(meta.get_int("index"), 1, 1 + int64_t(site.nodedata.size())));
  if (size_t(index) > site.nodedata.size()) return finish(self, *marker);
  self.set_state_info("I am currently working on a building.");
  const Part part = site.nodedata[size_t(index) - 1];  // the site may go while he is at it
  build_part(self, *marker, part, index);
}

}  // namespace

void add_builder(Server& server) {
  // The radius of 10 in the description repeats kRange and has to be changed along with it.
  register_job(server, "hamletry:job_builder",
               {.description = "builder (hamletry)",
                .long_description =
                    "I look for the nearest building marker with a started building site. There I'll help building up "
                    "the building.\nIf I have the materials of course. Also I'll look for building markers within a 10 "
                    "block radius. And I ignore paused building sites.",
                .inventory_image = "default_paper.png^hamletry_builder.png",
                .jobfunc = build});
}

}  // namespace hamletry
