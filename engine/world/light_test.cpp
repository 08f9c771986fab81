/*
 * Checks the world's stored light against a slow reference that knows nothing of earlier changes.
 * The fixture scatters random nodes and flat walls over the loaded cells, and `first_wrong` then
 * works out sun and lamp light from zero until nothing changes and names the first loaded cell
 * that differs. The tests apply this after edits and after edits made while blocks were away,
 * compare `light_chunk` with the world cell by cell, and read light at several times of day.
 */
#include "engine/world/light.h"

#include <fmt/format.h>

#include <array>

#include "engine/world/test_map.h"

namespace engine {
namespace {

struct LightTest : TestMap {
  /// What the light of all loaded blocks should be, worked out the slow way. Answers the first cell that differs.
  std::string first_wrong() {
    Pos min{1000, 1000, 1000}, max = -min;
    for (const auto& block : world.blocks())
      for (int axis = 0; axis < 3; ++axis) {
        min[axis] = std::min(min[axis], block->pos[axis] * 16);
        max[axis] = std::max(max[axis], block->pos[axis] * 16 + 15);
      }
    // Steps from a cell to its neighbours along x, y and z. The rim is one cell on each side: for
    // x from -16 to 15, dy is 34, which is 32 cells and two of rim. It stays at 0, so neighbours
    // can be read without checking bounds.
    const int dx = 1, dy = max.x - min.x + 3, dz = dy * (max.y - min.y + 3);  // with a dark rim
    const auto index = [&](Pos p) {
      return size_t((p.x - min.x + 1) + (p.y - min.y + 1) * dy + (p.z - min.z + 1) * dz);
    };
    std::vector<std::array<int, 2>> light(index(max) + size_t(dz + dy + 2));
    std::vector<NodeTraits> nodes(light.size());
    // y runs downwards so that sunlight gets down a whole open column in one pass; upwards it
    // would need a pass for each cell.
    const auto each = [&](auto see) {
      for (int z = min.z; z <= max.z; ++z)
        for (int y = max.y; y >= min.y; --y)
          for (int x = min.x; x <= max.x; ++x) see(Pos{x, y, z}, index({x, y, z}));
    };
    each([&](Pos p, size_t i) { nodes[i] = world.is_loaded(p) ? world.traits(p) : NodeTraits{}; });
    // Light starts at 0 and can only grow from pass to pass, up to a fixed limit, so this ends. A
    // pass without a change means that each cell agrees with its neighbours.
    for (bool changed = true; changed;) {
      changed = false;
      each([&](Pos p, size_t i) {
        if (!nodes[i].light) return;
        // The sun comes straight down without loss: a cell is open at the top of the box or under
        // a cell with full 15. One that doesn't let sunlight on gets 14, so the cell below it is
        // no longer open.
        const bool open = p.y == max.y || light[i + size_t(dy)][0] == 15;
        std::array<int, 2> now{open ? nodes[i].sunlight_propagates ? 15 : 14 : 0, nodes[i].light_source};
        for (const int step : {dx, -dx, dy, -dy, dz, -dz}) {
          const size_t from = i + size_t(step);
          now[0] = std::max(now[0], light[from][0] - 1);
          // A node that takes no light keeps 0 in `light` even if it is a lamp, so its
          // light_source is read as well. Otherwise a solid lamp would light nothing around it.
          now[1] = std::max({now[1], light[from][1] - 1, nodes[from].light_source - 1});
        }
        changed |= now != light[i];
        light[i] = now;
      });
    }
    std::string wrong;
    each([&](Pos p, size_t i) {
      const uint8_t is = world.cell(p).param1;
      if (wrong.empty() && world.is_loaded(p) && (sun_part(is) != light[i][0] || lamp_part(is) != light[i][1]))
        wrong = fmt::format("{} {}: sun {} for {}, lamps {} for {}", pos_text(p), world.get_node(p).name, sun_part(is),
                            light[i][0], lamp_part(is), light[i][1]);
    });
    return wrong;
  }
  // Braces evaluate their parts from left to right, so x, y and z take their random numbers in a
  // fixed order.
  Pos any(int low, int high) { return {int(random(low, high)), int(random(low, high)), int(random(low, high))}; }
  /// Walls, roofs and single nodes, some of them lamps.
  void build(int walls, int nodes) {
    // Names that stand twice are drawn twice as often: air and stone each come in 2 of 8 draws.
    const char* const names[] = {"air",        "air",         "test:stone", "test:stone",
                                 "test:glass", "test:leaves", "test:torch", "test:glowing_ore"};
    for (; walls > 0; --walls) {
      const Pos min = any(-16, 8);
      Pos size = any(0, 12);
      // One axis shrinks to a single layer, which makes the box a flat wall or roof.
      size[int(random(0, 2))] = 0;
      VoxelBuffer buffer(world, min, min + size);
      const ContentId id = content.id(names[random(0, 7)]);
      for (int z = 0; z <= size.z; ++z)
        for (int y = 0; y <= size.y; ++y)
          for (int x = 0; x <= size.x; ++x) buffer.ids[buffer.index(min + Pos{x, y, z})] = id;
      buffer.write();
    }
    for (; nodes > 0; --nodes) world.set_node(any(-16, 15), names[random(0, 7)]);
  }
};

TEST_F(LightTest, StaysAsIfWorkedOutAnew) {
  start({-16, -16, -16}, {15, 15, 15});
  for (int round = 0; round < 12; ++round) {
    // One wall in rounds 0, 3, 6 and 9, none in the others; twelve single nodes each time.
    build(round % 3 == 0, 12);
    ASSERT_EQ(first_wrong(), "") << "round " << round;
  }
}

TEST_F(LightTest, ChangesReachBlocksThatComeLater) {
  start({-16, -16, -16}, {15, 15, 15});
  build(6, 200);
  for (int round = 0; round < 12; ++round) {
    step(31);
    ASSERT_EQ(world.blocks().size(), 0u);
    for (int i = 0; i < 3; ++i) {
      // The lowest cell of one of the eight blocks. The nodes below are drawn from all eight, so
      // changes are also tried where nothing has been loaded yet.
      const Pos corner = any(-1, 0) * 16;
      world.load_area(corner, corner);
      for (int n = 0; n < 6; ++n) world.set_node(any(-16, 15), n % 2 ? "air" : "test:stone");
      world.set_node(any(-16, 15), round % 2 ? "test:torch" : "test:leaves");
    }
    world.load_area({-16, -16, -16}, {15, 15, 15});
    ASSERT_EQ(first_wrong(), "") << "round " << round;
  }
}

TEST_F(LightTest, ChunksAreLitAsTheWorldWouldLightThem) {
  start({-16, -16, -16}, {15, 15, 15});
  build(12, 400);
  // A bit for each column, 16 rows for each of the 8 blocks, all set: the sun enters everywhere
  // from above.
  LandChunk chunk{.min = {-16, -16, -16}, .max = {15, 15, 15}, .sun = std::vector<uint16_t>(8 * 16, 0xFFFF)};
  // The cells go in without light, x fastest, then y, then z. The comparison below walks in the
  // same order, with `i` counting along.
  for (int z = -16; z < 16; ++z)
    for (int y = -16; y < 16; ++y)
      for (int x = -16; x < 16; ++x) chunk.cells.push_back({world.cell({x, y, z}).id, 0, 0});
  std::vector<NodeTraits> traits;
  for (size_t id = 0; id < content.id_count(); ++id) traits.push_back(content.traits(ContentId(id)));
  light_chunk(chunk, traits);
  size_t i = 0, wrong = 0;
  for (int z = -16; z < 16; ++z)
    for (int y = -16; y < 16; ++y)
      for (int x = -16; x < 16; ++x) wrong += chunk.cells[i++].param1 != world.cell({x, y, z}).param1;
  EXPECT_EQ(wrong, 0u);
  for (size_t row = 0; row < chunk.sun.size(); ++row) {
    // The block's number has x in bit 0, y in bit 1 and z in bit 2. Row 83 is row 3 of block 5,
    // which lies at (0, -1, 0).
    const int block = int(row / 16);
    EXPECT_EQ(chunk.sun[row],
              world.find_block({(block & 1) - 1, (block >> 1 & 1) - 1, (block >> 2) - 1})->sun[row % 16]);
  }
}

TEST_F(LightTest, ReadsByTimeOfDay) {
  start();
  world.set_node({0, 0, 0}, "test:torch");
  const struct {
    double time;
    int sun, open;
  } cases[] = {{0.5, 15, 15}, {0.25, 15, 15}, {0.75, 15, 15}, {0.22, 9, 9}, {0, 3, 3}, {0.19, 3, 3}, {0.9, 3, 3}};
  for (const auto& c : cases) {
    // This cell is 21 steps from the torch, too far for its 14, so only the sun counts. In the
    // torch's own cell the brighter of the two wins.
    EXPECT_EQ(world.light_at({7, 7, 7}, c.time), c.open) << c.time;
    EXPECT_EQ(world.sunlight_at({0, 0, 0}, c.time), c.sun) << c.time;
    EXPECT_EQ(world.light_at({0, 0, 0}, c.time), std::max(14, c.sun)) << c.time;
  }
  EXPECT_EQ(world.light_at({0, 100, 0}), 0);  // nothing is loaded there
}

}  // namespace
}  // namespace engine
