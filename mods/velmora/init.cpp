#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

void init(Server& server) {
  auto& velmora = server.packages.add<Velmora>();
  velmora.a_star_alloted_time = server.settings.get_number("velmora_a_star_alloted_time", velmora.a_star_alloted_time);
  velmora.theta_star_alloted_time =
      server.settings.get_number("velmora_theta_star_alloted_time", velmora.theta_star_alloted_time);
  server.content.register_node(
      "velmora:spawn_node",
      {.groups = "not_in_creative_inventory=1", .drawtype = DrawType::airlike, .walkable = false});
}

}  // namespace velmora
