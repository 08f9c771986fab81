/*
 * Makes flat land without any noise: the ground node fills everything up to height 0 and air lies
 * above. Nothing is queued or shared between chunks, so take computes each chunk on the spot from
 * its position and the seed.
 */
#include "engine/mapgen/chunks.h"
#include "engine/world/light.h"

namespace engine {
namespace {

class FlatGenerator final : public Generator {
 public:
  FlatGenerator(Chunks chunks, uint64_t seed, ContentId ground) : chunks_(chunks), seed_(seed), ground_(ground) {}

  void chunk_bounds(Pos cell, Pos& min, Pos& max) const override { min = chunks_.min(cell), max = chunks_.max(cell); }
  void request(Pos) override {}

  LandChunk take(Pos cell) override {
    LandChunk chunk{.min = chunks_.min(cell),
                    .max = chunks_.max(cell),
                    .cells = {},
                    .sun = {},
                    .heights = {},
                    .notices = {},
                    .seed = 0};
    chunk.seed = chunk_seed(seed_, chunk.min);
    const size_t edge = size_t(chunks_.edge()), blocks = size_t(chunks_.blocks);
    // With air as ground, or wholly above height 0, the chunk goes out with its cells, sun and
    // heights still empty.
    if (ground_ == kAir || chunk.min.y > 0) return chunk;
    // Layers up to and including height 0: a chunk that starts at -32 gets 33 of them, if its edge
    // allows.
    const size_t solid = std::min(edge, size_t(1 - chunk.min.y));
    chunk.cells.assign(edge * edge * edge, Cell{kAir, 15, 0});
    for (size_t z = 0; z < edge; ++z)
      std::fill_n(chunk.cells.begin() + ptrdiff_t(z * edge * edge), solid * edge, Cell{ground_, 0, 0});
    for (size_t block = 0; block < blocks * blocks * blocks; ++block) {
      const int bottom = chunk.min.y + int(block / blocks % blocks) * kBlock;
      chunk.sun.insert(chunk.sun.end(), 16, bottom >= 0 ? 0xFFFF : 0);
    }
    if (chunk.max.y >= 0) chunk.heights.assign(edge * edge, 0);
    return chunk;
  }

 private:
  Chunks chunks_;
  uint64_t seed_;
  ContentId ground_;
};

}  // namespace

std::unique_ptr<Generator> flat_generator(Chunks chunks, uint64_t seed, ContentId ground) {
  return std::make_unique<FlatGenerator>(chunks, seed, ground);
}

}  // namespace engine
