#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

namespace web {

struct Colour {
  uint8_t r = 0, g = 0, b = 0, a = 255;
  constexpr Colour() = default;
  constexpr Colour(int red, int green, int blue, int alpha = 255)
      : r(uint8_t(red)), g(uint8_t(green)), b(uint8_t(blue)), a(uint8_t(alpha)) {}
  /// As 0xRRGGBB.
  constexpr explicit Colour(uint32_t rgb) : r(uint8_t(rgb >> 16)), g(uint8_t(rgb >> 8)), b(uint8_t(rgb)) {}
  bool operator==(const Colour&) const = default;
};
Colour mix(Colour from, Colour to, double part);

/// One colour in light and shade, -3 (deepest) to 3 (shine). All shadows turn to the same dusk and all lights to the
/// same sun, so that everything painted belongs together.
class Ramp {
 public:
  explicit Ramp(Colour base, double contrast = 1);
  /// Levels beyond the last are the last.
  Colour operator[](int level) const { return shades_[level < -3 ? 0 : level > 3 ? 6 : level + 3]; }

 private:
  Colour shades_[7];
};

/// Whether a name holds one of the words, which are parted by blanks. `top$` must stand at its end, `.png` aside.
bool tells(std::string_view name, std::string_view words);

/// The colour that a name says by a word of its own.
std::optional<Colour> dye_in(std::string_view name);
/// Whether a word tells what a thing is made of.
bool is_material(std::string_view word);
/// What a thing is made of, as the name of its texture tells.
Colour colour_of(std::string_view name);
/// The same for the wood, the bark or the leaves of the tree that a name tells of.
enum class TreePart { wood, bark, leaves };
Colour colour_of_tree(std::string_view name, TreePart part);

}  // namespace web
