/*
 * Turns a drawn plan into the cells of a `Schematic`. The text is cut into words, the lines into
 * bands at blank lines, and each band into its columns, which are the layers; `read_plan` then
 * checks that the layers are of one size and looks up their signs. The words stay views into the
 * plan, so its text must outlive these steps. Whatever doesn't fit ends in `fail`.
 */
#include "engine/content/schematic_plan.h"

#include <algorithm>
#include <stdexcept>

namespace engine {
namespace {

using Words = std::vector<std::string_view>;

Words words_of(std::string_view line) {
  Words words;
  for (size_t at = line.find_first_not_of(' '); at < line.size(); at = line.find_first_not_of(' ', at)) {
    const size_t end = std::min(line.find(' ', at), line.size());
    words.push_back(line.substr(at, end - at));
    at = end;
  }
  return words;
}

/// A stretch of lines between blank ones: counts, then rows.
using Band = std::vector<Words>;

// Several blank lines in a row part bands just once, and an empty band at the end is taken away.
// So each band has a first line with at least one word, which `layers_of` counts on when it reads
// `band[0]`.
std::vector<Band> bands_of(std::string_view plan) {
  std::vector<Band> bands(1);
  while (!plan.empty()) {
    const size_t end = std::min(plan.find('\n'), plan.size());
    Words words = words_of(plan.substr(0, end));
    plan.remove_prefix(std::min(end + 1, plan.size()));
    if (!words.empty())
      bands.back().push_back(std::move(words));
    else if (!bands.back().empty())
      bands.emplace_back();
  }
  if (bands.back().empty()) bands.pop_back();
  return bands;
}

[[noreturn]] void fail(std::string_view what) { throw std::invalid_argument("schematic plan: " + std::string(what)); }

struct Layer {
  Words rows;  // from north to south
  double probability = 1;
};

std::vector<Layer> layers_of(std::string_view plan) {
  std::vector<Layer> layers;
  for (const Band& band : bands_of(plan))
    for (size_t i = 0; i < band[0].size(); ++i) {
      Layer layer;
      for (size_t row = 1; row < band.size(); ++row) {
        if (band[row].size() != band[0].size()) fail("a row has more or fewer layers than the line above them");
        layer.rows.push_back(band[row][i]);
      }
      const std::string_view count = band[0][i];
      // `2?` gives two layers with a probability of 0.5 each. A lone `?` keeps probability 1 and
      // is refused below as no digit, and `12` is refused for its length.
      if (count.size() > 1 && count.back() == '?') layer.probability = 0.5;
      if (count[0] < '1' || count[0] > '9' || count.size() > (layer.probability < 1 ? 2 : 1))
        fail("\"" + std::string(count) + "\" is no count from 1 to 9");
      layers.insert(layers.end(), size_t(count[0] - '0'), layer);
    }
  // Only the first layer is looked at, because `read_plan` takes depth and width from it; a later
  // layer without rows fails there for its different depth.
  if (layers.empty() || layers[0].rows.empty()) fail("no layers");
  return layers;
}

}  // namespace

Schematic read_plan(std::string_view plan, std::span<const PlanSign> signs) {
  const std::vector<Layer> layers = layers_of(plan);
  const size_t depth = layers[0].rows.size(), width = layers[0].rows[0].size();
  Schematic schematic{.size = {int(width), int(layers.size()), int(depth)}};
  schematic.cells.resize(width * layers.size() * depth);
  for (size_t y = 0; y < layers.size(); ++y) {
    if (layers[y].rows.size() != depth) fail("layers differ in size");
    schematic.layer_probability.push_back(layers[y].probability);
    for (size_t row = 0; row < depth; ++row) {
      if (layers[y].rows[row].size() != width) fail("layers differ in size");
      for (size_t x = 0; x < width; ++x) {
        const char sign = layers[y].rows[row][x];
        if (sign == '.') continue;
        const auto at = std::find_if(signs.begin(), signs.end(), [&](const PlanSign& s) { return s.sign == sign; });
        if (at == signs.end()) fail(std::string("unknown sign ") + sign);
        // Rows are drawn from the north, while z grows towards it: of three rows the first gets z
        // = 2 and the last z = 0.
        schematic.at({int(x), int(y), int(depth - 1 - row)}) = {at->node, at->param2, at->force,
                                                                float(at->probability)};
      }
    }
  }
  return schematic;
}

}  // namespace engine
