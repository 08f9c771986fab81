// How much light falls on what moves.
#include <algorithm>

#include "engine/world/light.h"
#include "web/bodies/models.h"

namespace web {
namespace {

/// The most of the sun and the most of lamps, out of those cells into which light gets.
int lightest(const World& world, std::initializer_list<Pos> cells) {
  int sun = 0, lamps = 0;
  for (const Pos& cell : cells) {
    if (!world.traits(cell).light) continue;
    const uint8_t light = world.cell(cell).param1;
    sun = std::max(sun, sun_part(light));
    lamps = std::max(lamps, lamp_part(light));
  }
  return sun | lamps << 4;
}

}  // namespace

int light_on(const World& world, Vec3 at) {
  const Pos cell = round_pos(at);
  return lightest(world, {world.traits(cell).light ? cell : up(cell)});  // who stands in a slab has it from above
}

int light_around(const World& world, Vec3 at) {
  const Pos cell = round_pos(at);
  return lightest(world,
                  {cell, up(cell), cell + Pos{1, 0, 0}, cell - Pos{1, 0, 0}, cell + Pos{0, 0, 1}, cell - Pos{0, 0, 1}});
}

}  // namespace web
