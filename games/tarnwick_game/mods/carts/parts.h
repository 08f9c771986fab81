/*
 * Lets init call the two registrations, each from its own source.
 */
#pragma once
#include "carts/carts.h"

namespace carts {

void register_rails(engine::Server& server, Carts& carts);
void register_cart(engine::Server& server, Carts& carts);

}  // namespace carts
