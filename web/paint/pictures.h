#pragma once
#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/content/content.h"
#include "web/paint/painter.h"

namespace web {

/// Pictures that follow each other where a tile moves.
inline constexpr int kFrames = 8;

/// The pictures on nodes and bodies, 16 by 16 points, numbered in the order in which they are first needed. For the
/// game's thread.
class Pictures {
 public:
  explicit Pictures(const Painter& painter) : painter_(painter) {}
  /// For a texture as packages name it, modifiers included. One that moves takes `kFrames` numbers.
  uint16_t number(const std::string& texture, bool moves = false);
  const Painter& painter() const { return painter_; }
  size_t count() const { return names_.size(); }
  /// Its 1,024 bytes.
  const std::string& points(size_t number);

 private:
  struct Entry {
    std::string texture;
    int frame = -1;
    std::string points;  // once somebody has looked
  };
  const Painter& painter_;
  std::vector<Entry> names_;
  std::unordered_map<std::string, uint16_t> numbers_;
};

}  // namespace web
