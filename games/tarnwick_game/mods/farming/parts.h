/*
 * Declares the steps by which `init` fills the shared `Farming` object and registers its content
 * with the server.
 */
#pragma once
#include "farming/farming.h"

namespace farming {

void add_hoes(engine::Server& server, Farming& farming);
void add_plants(engine::Server& server, Farming& farming);
void register_soils(engine::Server& server, Farming& farming);
void register_straw_and_grass(engine::Server& server, Farming& farming);
void register_crops(engine::Server& server, Farming& farming);

}  // namespace farming
