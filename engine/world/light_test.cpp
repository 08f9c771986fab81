#include "engine/world/light.h"

#include <fmt/format.h>

#include <array>

#include "engine/world/test_world.h"

namespace engine {
namespace {

struct LightTest : TestWorld {
  /// What the light of all loaded blocks should be, worked out the slow way. Answers the first cell that differs.
  std::string first_wrong() {
    Pos min{1000, 1000, 1000}, max = -min;
    for (const auto& [at, block] : world.blocks())
      for (int axis = 0; axis < 3; ++axis)
        min[axis] = std::min(min[axis], at[axis] * 16), max[axis] = std::max(max[axis], at[axis] * 16 + 15);
    const int dx = 1, dy = max.x - min.x + 3, dz = dy * (max.y - min.y + 3);  // with a dark rim
    const auto index = [&](Pos p) { return size_t((p.x - min.x + 1) + (p.y - min.y + 1) * dy + (p.z - min.z + 1) * dz); };
    std::vector<std::array<int, 2>> light(index(max) + size_t(dz + dy + 2));
    std::vector<NodeTraits> nodes(light.size());
    const auto each = [&](auto see) {
      for (int z = min.z; z <= max.z; ++z)
        for (int y = max.y; y >= min.y; --y)
          for (int x = min.x; x <= max.x; ++x) see(Pos{x, y, z}, index({x, y, z}));
    };
    each([&](Pos p, size_t i) { nodes[i] = world.is_loaded(p) ? world.traits(p) : NodeTraits{}; });
    for (bool changed = true; changed;) {
      changed = false;
      each([&](Pos p, size_t i) {
        if (!nodes[i].light) return;
        const bool open = p.y == max.y || light[i + size_t(dy)][0] == 15;
        std::array<int, 2> now{open ? nodes[i].sunlight_propagates ? 15 : 14 : 0, nodes[i].light_source};
        for (const int step : {dx, -dx, dy, -dy, dz, -dz}) {
          const size_t from = i + size_t(step);
          now[0] = std::max(now[0], light[from][0] - 1);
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
  int sun(Pos p) { return sun_part(world.cell(p).param1); }
};

TEST_F(LightTest, StaysAsIfWorkedOutAnew) {
  start({-16, -16, -16}, {15, 15, 15});
  const char* const names[] = {"air", "air", "test:stone", "test:stone", "test:glass", "test:leaves", "test:torch", "test:glowing_ore"};
  const auto any = [&](int a, int b) { return Pos{int(random(a, b)), int(random(a, b)), int(random(a, b))}; };
  for (int round = 0; round < 60; ++round) {
    if (round % 3 == 0) {  // walls and roofs, in one go
      Pos min = any(-16, 8), size = {int(random(0, 12)), int(random(0, 12)), int(random(0, 12))};
      size[int(random(0, 2))] = 0;
      VoxelBuffer buffer(world, min, min + size);
      const ContentId id = content.id(names[random(0, 7)]);
      for (int z = 0; z <= size.z; ++z)
        for (int y = 0; y <= size.y; ++y)
          for (int x = 0; x <= size.x; ++x) buffer.ids[buffer.index(min + Pos{x, y, z})] = id;
      buffer.write();
    }
    for (int i = 0; i < 12; ++i) world.set_node(any(-16, 15), names[random(0, 7)]);
    ASSERT_EQ(first_wrong(), "") << "round " << round;
  }
}

}  // namespace
}  // namespace engine
