#pragma once
#include <string_view>

#include "engine/world/generator.h"

namespace engine {

/// How the world is cut into chunks. Chunk 0 begins at −32 (for 5 blocks), so that no border lies at the sea's surface.
struct Chunks {
  int blocks = 5;  // along an edge
  int edge() const { return blocks * kBlock; }
  size_t count() const { return size_t(edge()) * size_t(edge()) * size_t(edge()); }  // cells
  int origin() const { return -(blocks / 2) * kBlock; }
  Pos min(Pos cell) const { return {low(cell.x), low(cell.y), low(cell.z)}; }
  Pos max(Pos cell) const { return min(cell) + Pos{edge() - 1, edge() - 1, edge() - 1}; }

 private:
  int low(int v) const {
    const int from = v - origin();
    return origin() + (from >= 0 ? from / edge() : -((edge() - 1 - from) / edge())) * edge();
  }
};
/// `5` or `(5,5,5)`; throws for anything else.
Chunks parse_chunks(std::string_view text);

/// A chunk's own seed.
uint64_t chunk_seed(uint64_t world_seed, Pos min);

/// Bare ground up to y = 0, or air alone.
std::unique_ptr<Generator> flat_generator(Chunks chunks, uint64_t seed, ContentId ground);

}  // namespace engine
