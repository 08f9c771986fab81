/*
 * Gathers the nodes of one square of far land and reduces kinds of them to at most 255 sets of
 * colours. `bring` fills a table with one source for each block, pointing into loaded or stored
 * blocks or into generated chunks; `id` and `go_down` read through that table, so `bring` has to
 * come first. How a node looks is worked out when first asked for and kept from square to square.
 * `FarColours` builds on these looks and gives kinds that look alike the same number.
 */
#include "web/land/far_nodes.h"

#include <algorithm>

#include "engine/base/text.h"
#include "engine/world/block_codec.h"

namespace web {
namespace {

Colour mean(const Picture& picture) {
  // The sums are weighted by alpha, so clear points don't count. `a` starts at 1 so that a wholly
  // clear picture gives black instead of a division by zero; one opaque point of 200 gives 51000 /
  // 256 = 199.
  int r = 0, g = 0, b = 0, a = 1;
  for (size_t i = 0; i + 3 < picture.points.size(); i += 4) {
    const uint8_t* const p = &picture.points[i];
    r += p[0] * p[3];
    g += p[1] * p[3];
    b += p[2] * p[3];
    a += p[3];
  }
  return {r / a, g / a, b / a};
}

/// From afar nobody tells them apart.
bool are_alike(const FarColours::Shades& a, const FarColours::Shades& b) {
  constexpr int kStep = 10;  // of 255
  // Whether it flows is 0 or 1, which would pass within `kStep`, so that is compared exactly.
  return a[3] == b[3] && std::ranges::equal(a, b, [](char one, char other) {
           return std::abs(int(uint8_t(one)) - int(uint8_t(other))) <= kStep;
         });
}

}  // namespace

const FarLooks& FarNodes::look_at(ContentId id) {
  // Growing may move the elements: a reference from `looks` holds only until a higher number is
  // first asked for.
  if (id >= looks_.size()) looks_.resize(size_t(id) + 1);
  FarLooks& looks = looks_[id];
  looks.known = true;
  if (id == kAir || id == kIgnore) return looks;
  const ItemDef& def = world_.content.node(id);
  const NodeTraits& traits = world_.content.traits(id);
  const auto& tiles = def.is_liquid() && !def.special_tiles.empty() ? def.special_tiles : def.tiles;
  looks.flows = def.is_liquid();
  looks.seen = (def.walkable || looks.flows) && def.drawtype != DrawType::airlike;
  looks.is_thin = !traits.full_cube && !looks.flows;
  looks.is_leafy = traits.full_cube && traits.light && !looks.flows;
  looks.is_ground = looks.flows || (traits.full_cube && traits.ground_content && !traits.light);
  looks.is_trunk = def.groups["tree"] > 0;
  looks.is_leaf = def.groups["leaves"] > 0 || def.groups["leafdecay"] > 0;
  const auto colour = [&](size_t side) {
    // The last tile stands in for those that are missing: with a single one, side 2 takes index 0.
    const Tile tile = tiles.empty() ? Tile() : tiles[std::min(side, tiles.size() - 1)];
    const auto& over = def.overlay_tiles;
    const std::string overlay = over.empty() ? "" : over[std::min(side, over.size() - 1)].name;
    const Colour c = mean(painter_.paint(overlay.empty() ? tile.name : tile.name + "^(" + overlay + ")"));
    const Colour tint(parse_color(tile.color).value_or(0xffffff));
    return Colour(c.r * tint.r / 255, c.g * tint.g / 255, c.b * tint.b / 255);
  };
  if (looks.seen) {
    looks.top = colour(0);
    looks.side = colour(2);
  }
  return looks;
}

void FarNodes::bring(Pos square, const Loaded& loaded, Generator* generator, const std::atomic<bool>& stopping) {
  // A place that stays without cells reads as air, be it open, found nowhere or cut off by
  // `stopping`.
  sources_.assign(size_t(kAcross * kAcross * kUp), {});
  blocks_.clear();
  chunks_.clear();
  const Pos first = block_of(square - Pos{0, kSquareBelow, 0});
  for (int y = kUp - 1; y >= 0; --y)
    for (int z = 0; z < kAcross; ++z)
      for (int x = 0; x < kAcross && !stopping; ++x) {
        const Pos block = first + Pos{x, y, z}, min = block_min(block);
        const auto take = [&](BlockCells cells) {
          if (cells.are_open_air()) return;
          blocks_.push_back(std::move(cells));
          sources_[place(x, y, z)] = {blocks_.back().begin(), kBlock, kBlock * kBlock};
        };
        if (const auto known = loaded.find(block); known != loaded.end()) {
          take(known->second);
          continue;
        }
        Pos low, high;
        if (generator) generator->chunk_bounds(min, low, high);
        // Without a generator `low` is not set, but then `chunks_` is empty and nothing matches.
        auto chunk = std::ranges::find(chunks_, low, &LandChunk::min);
        if (chunk == chunks_.end()) {  // else none of it is stored
          if (const auto record =
                  world_.storage ? world_.storage->get(Store::blocks, block_key(block)) : std::nullopt) {
            take(decode_cells(*record, world_.content));
            continue;
          }
          if (!generator) continue;
          chunk = chunks_.insert(chunks_.end(), generator->look(min));
        }
        if (chunk->cells.empty()) continue;
        const Pos in = min - low;
        const int row = high.x - low.x + 1, slice = row * (high.y - low.y + 1);
        // The block is read in place, with the chunk's strides. In a chunk 80 wide and high, a
        // block at (32, 48, 0) starts at 32 + 48 * 80 = 3872.
        sources_[place(x, y, z)] = {&chunk->cells[size_t(in.x + in.y * row + in.z * slice)], row, slice};
      }
}

int FarColours::number(const Kind& kind) {
  constexpr size_t kMost = 255;
  const auto [known, is_new] = numbers_.try_emplace(kind);
  if (!is_new) return known->second;
  const Shades shades = shades_of(kind);
  auto alike = std::ranges::find_if(all_, [&](const Shades& other) { return are_alike(shades, other); });
  if (alike == all_.end() && all_.size() < kMost) alike = all_.insert(alike, shades);
  // When all 255 are taken and none is alike, `alike` is the end, 255, and the kind gets the last
  // number, 254.
  return known->second = int(std::min<ptrdiff_t>(alike - all_.begin(), kMost - 1));
}

FarColours::Shades FarColours::shades_of(const Kind& kind) const {
  const auto& [top, side, below] = kind;
  const double snow = top == side ? 0 : nodes_->looks(side).is_leafy ? 0.25 : 0.4;  // or whatever covers the side
  const Colour up = nodes_->looks(top).top, beside = mix(nodes_->looks(side).side, up, snow);
  Shades shades;
  auto to = shades.begin();
  for (const Colour c : {up, beside, nodes_->looks(below).side})
    for (const int part : {int(c.r), int(c.g), int(c.b), int(nodes_->looks(top).flows)}) *to++ = char(part);
  return shades;
}

}  // namespace web
