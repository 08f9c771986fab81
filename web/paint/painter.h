#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Content;
}

namespace web {

/// Rows from the top, red green blue alpha.
struct Picture {
  int width = 16, height = 16;
  std::vector<uint8_t> points = std::vector<uint8_t>(size_t(width * height * 4));
  uint8_t* at(int x, int y) { return &points[size_t(y * width + x) * 4]; }
  const uint8_t* at(int x, int y) const { return &points[size_t(y * width + x) * 4]; }
};

/// Before the name of a texture: as it looks on a wall, not as the roll that one carries.
constexpr std::string_view kHung = "hung:";

/// What is left of a package that is gone.
constexpr std::string_view kUnknownItem = "unknown_item.png";

/// What a world's definitions tell of textures, by their names.
struct Meanings {
  std::map<std::string, bool, std::less<>> faces;  // of nodes: no items. True: the ground of a cube, without holes
  std::map<std::string, std::pair<uint32_t, uint32_t>, std::less<>> eggs;  // with the colours of who comes out
};

/// Paints what the name of a texture tells of: its material gives the colours, its form the pattern. A file of that
/// name in one of the media folders is taken instead. Any thread may ask.
class Painter {
 public:
  /// With a world's definitions it knows what some names mean.
  explicit Painter(std::vector<std::string> media_folders = {}, const engine::Content* content = nullptr);
  /// The whole text of a texture, with all its modifiers. `frame` (0 to 7) is that of a tile that moves.
  Picture paint(std::string_view texture, int frame = -1) const;
  const std::vector<std::string>& media_folders() const { return folders_; }

 private:
  std::vector<std::string> folders_;
  Meanings meanings_;
};

Picture scaled(const Picture& from, int width, int height);
/// Three faces of a cube as one sees it from above a corner, 64 by 64 points.
Picture cube(const Picture& top, const Picture& left, const Picture& right);

/// The coats of bodies, whose textures are named `body:PATTERN-rrggbb-rrggbb`.
Picture paint_coat(std::string_view text);

/// As a PNG file.
std::string png(const Picture& picture);

}  // namespace web
