/*
 * Declares the registration steps that init leaves to other sources.
 */
#pragma once
#include "flowers/flowers.h"

namespace flowers {

void add_decorations(engine::Server& server, Flowers& flowers);
void register_waterlilies(engine::Server& server, const default_::Default& default_);

}  // namespace flowers
