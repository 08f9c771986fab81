#include "default/parts.h"

namespace default_ {

void init(Server& server) {
  server.packages.add<Default>();

  server.content.register_node("default:stone", {.description = "Stone", .groups = "cracky=3 stone=1"});
  server.content.register_node("default:dirt", {.description = "Dirt", .groups = "crumbly=3 soil=1"});
  server.content.register_alias("mapgen_stone", "default:stone");
  server.content.override_item("", [](ItemDef& hand) {
    hand.tool_capabilities = {.full_punch_interval = 0.9,
                              .dig_groups = {{"crumbly", {.times = {{2, 3.0}, {3, 0.7}}}},
                                             {"snappy", {.times = {{3, 0.4}}}},
                                             {"oddly_breakable_by_hand", {.times = {{1, 3.5}, {2, 2.0}, {3, 0.7}}}}},
                              .damage_groups = {{"fleshy", 1}}};
  });
}

}  // namespace default_
