#include "farming/parts.h"

namespace farming {

void init(engine::Server& server) {
  auto& farming = server.packages.add<Farming>();
  farming.path = server.packages.path("farming");
  add_plants(server, farming);
  register_soils(server, farming);
  register_straw_and_grass(server, farming);
  add_hoes(server, farming);
  register_crops(server, farming);
}

}  // namespace farming
