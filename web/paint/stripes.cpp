// Stripes, chequers and dots: two colours or two materials that take turns, where a name tells of it.
#include <algorithm>
#include <cmath>

#include "web/paint/patterns.h"

namespace web {
namespace {

constexpr struct {
  std::string_view words;
  bool (*is_other)(int x, int y);
} kPatterns[] = {
    {"striped stripes", [](int x, int) { return x / 4 % 2 == 1; }},
    {"chequer checker checked", [](int x, int y) { return (x / 8 + y / 8) % 2 == 1; }},
    {"dotted spotted dots", [](int x, int y) { return std::hypot(x % 8 - 3.5, y % 8 - 3.5) < 2.6; }},
};

/// Without `.png`; a shade belongs to its colour, as in `light_blue`.
std::vector<std::string> words_of(std::string_view name) {
  std::vector<std::string> words{""};
  for (const char c : name.substr(0, name.rfind('.')))
    if (c == '_' && words.back() != "light" && words.back() != "dark")
      words.emplace_back();
    else
      words.back() += c;
  return words;
}

}  // namespace

std::optional<Pair> pair_in(std::string_view name) {
  const auto pattern = std::ranges::find_if(kPatterns, [&](const auto& p) { return tells(name, p.words); });
  if (pattern == std::end(kPatterns)) return {};
  std::vector<std::string> words = words_of(name);
  std::erase_if(words, [&](const std::string& word) { return tells(word, pattern->words); });
  // What tells the two apart: the colours, or else the materials.
  const auto places = [&](const auto& is_one) {
    std::vector<size_t> found;
    for (size_t i = 0; i < words.size(); ++i)
      if (is_one(words[i])) found.push_back(i);
    return found;
  };
  std::vector<size_t> parts = places([](const std::string& word) { return dye_in(word).has_value(); });
  if (parts.empty()) parts = places(is_material);
  const auto with = [&](size_t part) {
    std::string text;
    for (size_t i = 0; i < words.size(); ++i)
      if (std::ranges::find(parts, i) == parts.end() || i == parts[part]) text += (text.empty() ? "" : "_") + words[i];
    return text + ".png";
  };
  Pair pair{with(0), {}, pattern->is_other};
  if (parts.size() > 1) return pair.other = with(1), pair;
  // One alone has itself beside it, darker or, where it is dark already, lighter.
  const Colour colour = colour_of(pair.one);
  pair.other = pair.one + (colour.r + colour.g + colour.b > 240 ? "^[colorize:#241e42:90" : "^[colorize:#fff7d6:110");
  return pair;
}

}  // namespace web
