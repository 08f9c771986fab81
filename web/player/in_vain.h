#pragma once
#include "web/subject.h"

namespace web {

/// Whether the right button places the node that he holds there, if nothing is in the way, and where it goes.
bool would_place(const Viewer& viewer, const Pointed& at);
Pos place_for(const Viewer& viewer, const Pointed& at);
/// Whether what he holds knows only the left button, and the right one means nothing to what he points at.
bool is_for_left(const Viewer& viewer, const Pointed& at);

/// Why a click does nothing, in words for the player. Empty when he sees it himself.
std::string why_not_dug(const Viewer& viewer, Pos pos);
std::string why_not_placed(const Viewer& viewer, const Pointed& at);

}  // namespace web
