/*
 * Picks the biome nearest in heat and humidity among those whose heights hold a place. The
 * constructor does the slow part once: it cuts the heights into bands in which the same biomes
 * compete, and lists the candidates of each band by climate cell. at() then compares only those
 * listed for its band and cell. A biome's id must be its index in the list, since the tables keep
 * ids and look biomes up by them.
 */
#include "engine/mapgen/biomes.h"

#include <algorithm>
#include <limits>
#include <set>

namespace engine {

Biomes::Biomes(std::vector<Biome> all, uint64_t seed) : all_(std::move(all)), seed_(seed) {
  // The set of competitors changes only at these heights. A biome with y_max 10 and vertical_blend
  // 3 begins to fade at 11 and is gone at 14.
  std::set<int> starts{-kEdge};
  for (const Biome& b : all_)
    for (const int64_t y : {int64_t(b.y_min), int64_t(b.y_max) + 1, int64_t(b.y_max) + b.vertical_blend + 1})
      if (y > -kEdge && y <= kEdge) starts.insert(int(y));
  starts_.assign(starts.begin(), starts.end());
  // band_of_ keeps the number of a band in one byte.
  if (starts_.size() > 255) throw std::runtime_error("biomes: more than 255 different heights");

  band_of_.resize(2 * kEdge + 1);
  for (size_t band = 0; band < starts_.size(); ++band) {
    const int y = starts_[band], end = band + 1 < starts_.size() ? starts_[band + 1] : kEdge + 1;
    std::fill(band_of_.begin() + y + kEdge, band_of_.begin() + end + kEdge, uint8_t(band));
    std::vector<uint16_t> normal, blending;
    for (const Biome& b : all_) {
      if (y < b.y_min || int64_t(y) > int64_t(b.y_max) + b.vertical_blend) continue;
      (y <= b.y_max ? normal : blending).push_back(uint16_t(b.id));
    }
    bands_.push_back({table(normal, {}), blending.empty() ? Table{} : table(blending, normal), !blending.empty()});
  }
}

// The smallest farthest() is a distance that some biome stays within all over the cell, so one
// whose closest point lies beyond it can't win there. Rivals tighten this limit but aren't listed.
// Rows are humidity and columns heat, as cell() counts them.
Biomes::Table Biomes::table(const std::vector<uint16_t>& group, const std::vector<uint16_t>& rivals) const {
  constexpr float kWidth = 100.f / kCells;
  Table table;
  for (int row = 0; row < kCells; ++row)
    for (int column = 0; column < kCells; ++column) {
      table.begin.push_back(uint32_t(table.near.size()));
      const float left = float(column) * kWidth, low = float(row) * kWidth;
      const auto square = [](float a, float b) { return a * a + b * b; };
      const auto closest = [&](const Biome& b) {
        return square(b.heat - std::clamp(b.heat, left, left + kWidth),
                      b.humidity - std::clamp(b.humidity, low, low + kWidth));
      };
      const auto farthest = [&](const Biome& b) {
        return square(std::max(std::abs(b.heat - left), std::abs(b.heat - left - kWidth)),
                      std::max(std::abs(b.humidity - low), std::abs(b.humidity - low - kWidth)));
      };
      float limit = std::numeric_limits<float>::max();
      for (const auto* ids : {&group, &rivals})
        for (const uint16_t id : *ids) limit = std::min(limit, farthest(all_[id]));
      for (const uint16_t id : group)
        if (closest(all_[id]) <= limit) table.near.push_back(id);
    }
  table.begin.push_back(uint32_t(table.near.size()));
  return table;
}

Biomes::Found Biomes::nearest(const Table& table, float heat, float humidity) const {
  const size_t at = cell(heat, humidity);
  Found best;
  for (uint32_t i = table.begin[at]; i < table.begin[at + 1]; ++i) {
    const Biome& b = all_[table.near[i]];
    const float distance = (b.heat - heat) * (b.heat - heat) + (b.humidity - humidity) * (b.humidity - humidity);
    if (!best.biome || distance < best.distance) best = {&b, distance};
  }
  return best;
}

const Biome* Biomes::at(float heat, float humidity, Pos pos) const {
  const Band& band = bands_[size_t(this->band(pos.y))];
  const Found normal = nearest(band.normal, heat, humidity);
  // Without blending biomes their table has no begin entries, so nearest() must not be asked about
  // it.
  if (!band.blends) return normal.biome;
  const Found above = nearest(band.blending, heat, humidity);
  if (!above.biome || (normal.biome && normal.distance < above.distance)) return normal.biome;
  // With y_max 10 and vertical_blend 3 this is 1/4 at y = 11, 1/2 at 12 and 3/4 at 13, so the
  // fading biome keeps about 75, 50 and 25 % of the cells it would win.
  const float height = float(pos.y - above.biome->y_max) / float(above.biome->vertical_blend + 1);
  return cell_chance(seed_, pos) >= height ? above.biome : normal.biome;
}

}  // namespace engine
