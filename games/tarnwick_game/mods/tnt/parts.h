#pragma once
#include "tnt/tnt.h"

namespace tnt {

void add_explosions(engine::Server& server, Tnt& tnt);
void add_registrar(engine::Server& server, Tnt& tnt);
void register_gunpowder(engine::Server& server, Tnt& tnt);
void register_tnt_items(engine::Server& server, Tnt& tnt);

/// Whether this punch is a torch held to a node that the puncher may light. Violations are recorded.
bool lit_by_torch(engine::Server& server, engine::Pos pos, engine::Actor* puncher);

}  // namespace tnt
