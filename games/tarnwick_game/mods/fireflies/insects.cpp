/*
 * Makes an insect out of two nodes that replace each other, and starts the timers of those the
 * terrain brings. Each form checks the light on its timer, swaps itself for the other if needed
 * and sets the next check. An insect placed with set_node gets its first timer from on_construct;
 * for generated ones wake_generated starts it when their chunk is made.
 */
#include "fireflies/fireflies.h"

namespace fireflies {

using namespace engine;

void register_insect(Server& server, const InsectDef& insect) {
  const auto register_form = [&](bool hidden) {
    const std::string image = insect.texture + ".png" + (hidden ? "^default_invisible_node_overlay.png" : "");
    ItemDef def{.description = hidden ? insect.hidden_description : insect.description,
                .inventory_image = image,
                .wield_image = image,
                .groups = hidden ? "not_in_creative_inventory=1" : "catchable=1"};
    def.drawtype = hidden ? DrawType::airlike : DrawType::plantlike;
    if (!hidden) def.tiles = {{insect.texture + "_animated.png", {}, Animation2D{.length = insect.cycle}}};
    def.waving = !hidden;
    def.paramtype = ParamType::light;
    def.sunlight_propagates = def.floodable = true;
    def.light_source = hidden ? 0 : insect.light_source;
    def.walkable = def.pointable = false;  // the net alone points at them
    def.diggable = !hidden;
    def.buildable_to = !hidden || insect.hidden_buildable_to;
    if (hidden)
      def.drop = "";
    else
      def.selection_box = fixed_box({-0.1, -0.1, -0.1, 0.1, 0.1, 0.1});
    def.on_construct = [&server](Pos pos) { server.world.timer(pos).start(1); };
    // The names and visible_at are copied into the callback, because the InsectDef may be a
    // temporary that is gone after registration.
    def.on_timer = [&server, hidden, visible_at = insect.visible_at, other = hidden ? insect.name : insect.hidden_name](
                       Pos pos, double) {
      // Swaps when the form doesn't fit the light. For the firefly at light 11, visible_at is
      // true, so the hidden form (true == true) changes and the visible one (true == false) stays.
      if (visible_at(server.world.light_at(pos)) == hidden) server.world.set_node(pos, other);
      // Has to come after set_node, whose on_construct starts a timer of one second; this replaces
      // it with the regular 30.
      server.world.timer(pos).start(30);
      return false;
    };
    server.content.register_node(hidden ? insect.hidden_name : insect.name, std::move(def));
  };
  register_form(false);
  register_form(true);
}

void wake_generated(Server& server, std::vector<std::pair<std::string, int>> heights) {
  std::vector<std::pair<std::string, int>> by_id;
  std::vector<int> wanted;
  NameList insects;
  for (const auto& [name, height] : heights)
    if (const auto id = server.mapgen.decoration_id(name)) {
      by_id.emplace_back(std::to_string(*id), height);
      wanted.push_back(*id);
      for (const std::string& insect : server.content.decorations()[size_t(*id)].decoration) insects.add(insect);
    }
  server.mapgen.want_notices({}, wanted);
  // The search covers the lowest four layers. With ground at min.y - 1 in the chunk below, an
  // insect of height 4 stands at min.y + 3, the last layer searched; a greater height would need a
  // larger range.
  server.on_chunk_generated([&server, by_id = std::move(by_id), insects](Pos min, Pos max, uint64_t) {
    // Those over ground in the chunk below, which may have been made before this one.
    for (const Pos pos : server.world.nodes_in_area(min, Pos{max.x, min.y + 3, max.z}, insects).positions)
      server.world.timer(pos).start(1);
    // For ground inside this chunk the notices give the positions, so no search through the whole
    // volume is needed.
    const auto& notices = server.mapgen.chunk_notices();
    for (const auto& [id, height] : by_id)
      if (const auto found = notices.find(id); found != notices.end())
        for (const Pos ground : found->second) server.world.timer(up(ground, height)).start(1);
  });
}

}  // namespace fireflies
