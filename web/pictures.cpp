/*
 * Numbers textures and paints them late: number sets entries aside, one for each frame, and points
 * paints an entry when it is first asked for, scales it to 16 by 16 and keeps it.
 */
#include "web/pictures.h"

#include <algorithm>

namespace web {

uint16_t Pictures::number(const std::string& texture, bool moves) {
  const auto [at, fresh] = numbers_.emplace(texture, uint16_t(names_.size()));
  if (!fresh) return at->second;
  // Numbers must fit 16 bits; the map remembers the 0.
  if (names_.size() + kFrames > 0xffff) return at->second = 0;
  for (int frame = 0; frame < (moves ? kFrames : 1); ++frame) names_.push_back({texture, frame, {}});
  return at->second;
}

const std::string& Pictures::points(size_t number) {
  Entry& entry = names_[number];
  if (!entry.points.empty()) return entry.points;
  const Picture picture = painter_.paint(entry.texture, entry.frame);
  entry.points.resize(16 * 16 * 4);
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x)
      std::copy_n(picture.at(x * picture.width / 16, y * picture.height / 16), 4, &entry.points[size_t(y * 16 + x) * 4]);
  return entry.points;
}

}  // namespace web
