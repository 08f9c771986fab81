/*
 * Answers false to all texts and leaves the picture untouched.
 */
#include "web/shapes.h"

namespace web {

bool draw_shape(std::string_view, Picture&) { return false; }

}  // namespace web
