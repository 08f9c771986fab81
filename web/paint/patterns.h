#pragma once
#include <optional>
#include <span>
#include <string>

#include "web/paint/brush.h"

namespace web {

/// How what a name tells of is painted; no painter: the name tells of something else.
struct Motif {
  std::string_view words;
  void (*paint)(Brush&);
};
/// Paints by the first row that the name tells of; false when there is none.
bool paint_by(std::span<const Motif> motifs, Brush& brush);

/// Two textures in one, where a name tells of a pattern: `wool_striped_white_red.png`.
struct Pair {
  std::string one, other;
  bool (*is_other)(int x, int y);
};
std::optional<Pair> pair_in(std::string_view name);

// Patterns that several things have.
void soil(Brush& brush);
void smooth(Brush& brush);
/// Stones side by side, so many to an edge; `joint` is the level between them.
void cells(Brush& brush, int rows, int joint);
void cobble(Brush& brush);
void bricks(Brush& brush);
void planks(Brush& brush);
/// A trunk that was cut.
void rings(Brush& brush);

}  // namespace web
