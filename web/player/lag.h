#pragma once
#include "web/subject.h"

namespace web {

/// What a page needs to go ahead of our answers: how fast its player walks, and how far west, south, east and north he
/// could go; null where nothing is near.
json way_ahead(const Viewer& viewer);

/// What the player pointed at when he saw everybody where they were `late` seconds ago.
Pointed pointed_then(const Viewer& viewer, double late);

}  // namespace web
