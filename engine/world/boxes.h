#pragma once
#include <vector>

#include "engine/world/node.h"

namespace engine {

class World;

/// Which boxes of a node are meant.
enum class BoxUse { collision, selection, looks };

/// A node's boxes in the world, turned and connected as it stands there. Cleared and filled. Unloaded cells are solid;
/// whether a node can be pointed at is not asked.
void node_boxes(const World& world, Pos pos, Cell cell, BoxUse use, std::vector<Box>& out);

/// The way in which a rail, or whatever else is laid as rails are, goes up to the next one; none on the level.
Pos climb_of(const World& world, Pos pos, const ItemDef& rail);

/// How far boxes go out of their cells in the blocks around these cells, at most. Those that touch these belong to
/// nodes from `min` − {side, up, side} to `max` + {side, down, side}.
BoxReach reach_around(const World& world, Pos min, Pos max, BoxUse use);

}  // namespace engine
