/*
 * Declares the entry point that adds the recipe page to the inventory.
 */
#pragma once
#include "engine/engine.h"

namespace vyr_craftguide {

void init(engine::Server& server);

}  // namespace vyr_craftguide
