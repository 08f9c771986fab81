// The pictures that the page has been told of, by number.
#include "web/paint/pictures.h"

namespace web {

// Gives textures numbers, consecutive ones for the frames of a moving texture, and paints a
// picture when its points are first asked for.
uint16_t Pictures::number(const std::string& texture, bool moves) {
  const auto [at, fresh] = numbers_.emplace(texture, uint16_t(names_.size()));
  if (!fresh) return at->second;
  // Numbers must fit uint16_t; once they run out, a new texture is remembered as number 0.
  if (names_.size() + kFrames > 0xffff) return at->second = 0;
  for (int frame = 0; frame < (moves ? kFrames : 1); ++frame) names_.push_back({texture, moves ? frame : -1, {}});
  return at->second;
}

const std::string& Pictures::points(size_t number) {
  Entry& entry = names_[number];
  if (!entry.points.empty()) return entry.points;
  const Picture picture = scaled(painter_.paint(entry.texture, entry.frame), 16, 16);
  return entry.points.assign(picture.points.begin(), picture.points.end());
}

}  // namespace web
