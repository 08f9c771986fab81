/*
 * Declares the steps that fill a Beds object and register its two beds.
 */
#pragma once
#include "beds/beds.h"

namespace beds {

void add_sleeping(engine::Server& server, Beds& beds);
void add_registrar(engine::Server& server, Beds& beds);
void register_beds(Beds& beds, engine::Server& server);
void add_spawns(engine::Server& server, Beds& beds);

}  // namespace beds
