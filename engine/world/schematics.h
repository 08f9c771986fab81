#pragma once
#include "engine/base/random.h"
#include "engine/content/content.h"

namespace engine {

/// How many quarter turns about +y: back +z → +x → −z → −x. `random` is drawn before.
constexpr int quarter_turns(Rotation rotation) { return int(rotation) & 3; }
/// Where a cell of a box of that size goes when the box is turned in its own corner.
constexpr Pos turned(Pos cell, Pos size, int quarters) {
  switch (quarters & 3) {
    case 1:
      return {cell.z, cell.y, size.x - 1 - cell.x};
    case 2:
      return {size.x - 1 - cell.x, cell.y, size.z - 1 - cell.z};
    case 3:
      return {size.z - 1 - cell.z, cell.y, cell.x};
    default:
      return cell;
  }
}
constexpr Pos turned_size(Pos size, int quarters) { return quarters & 1 ? Pos{size.z, size.y, size.x} : size; }
/// At which level each layer lies this time: what chance leaves out is -1, and the layers above it move down.
std::vector<int> layer_levels(const Schematic& schematic, Random& random);
/// A node's param2 after it was turned along with what stands around it.
uint8_t turn_param2(ParamType2 type, uint8_t param2, int quarters);

}  // namespace engine
