/*
 * Fills the slots of Default that grow trees, bushes and the large cactus. Three trees are built
 * cell by cell from random numbers: each grower opens a Canvas over a box around the sapling,
 * changes the copy in memory and puts it into the world with a final write(). Everything in
 * kShapes is placed from a schematic instead. Random numbers come from the server's generator, so
 * the order of the draws is part of the result.
 */
#include "default/parts.h"

namespace default_ {
namespace {

/// A voxel buffer in which a tree grows.
class Canvas {
 public:
  // The box from min to max must hold every cell the grower reads or writes, including cells it
  // only checks for being free.
  Canvas(Server& server, Pos min, Pos max)
      : random(server.random),
        air_(server.content.id("air")),
        content_(server.content),
        buffer_(server.world, min, max) {}

  engine::ContentId id(std::string_view name) { return content_.id(name); }
  engine::ContentId& at(Pos pos) { return buffer_.ids[buffer_.index(pos)]; }
  // Cells that aren't loaded count as free, too.
  bool free(Pos pos) { return at(pos) == air_ || at(pos) == engine::kIgnore; }
  /// Writes into a free cell, or over `also`.
  void put(Pos pos, engine::ContentId node, engine::ContentId also) {
    if (free(pos) || at(pos) == also) at(pos) = node;
  }
  void write() { buffer_.write(); }

  engine::Random& random;

 private:
  engine::ContentId air_;
  engine::Content& content_;
  engine::VoxelBuffer buffer_;
};

// The trunk fills `height` cells starting at the sapling, so the crown is centred on the cell just
// above it. Without an apple the crown is leaves only.
struct Crown {
  engine::ContentId trunk, leaves;
  int height, size, clusters;
  std::optional<engine::ContentId> apple{};
};

void add_trunk_and_leaves(Canvas& canvas, Pos pos, const Crown& crown) {
  // The first cell is overwritten whatever it holds, because the sapling standing there isn't
  // free.
  canvas.at(pos) = crown.trunk;
  for (int y = 1; y < crown.height; ++y) canvas.put(up(pos, y), crown.trunk, crown.leaves);

  // Takes only free cells, so leaves never replace the trunk, which has to be set before them.
  const auto put_leaf = [&](Pos here) {
    if (!canvas.free(here)) return;
    canvas.at(here) = crown.apple && canvas.random(1, 8) == 1 ? *crown.apple : crown.leaves;
  };
  const Pos top = up(pos, crown.height);
  // A solid core, three cells wide, from `size` below the top to one above it.
  for (int z = -1; z <= 1; ++z)
    for (int y = -crown.size; y <= 1; ++y)
      for (int x = -1; x <= 1; ++x) put_leaf(top + Pos{x, y, z});
  // Scatters blocks of 2x2x2 leaves. With size 2 the corner lies between -2 and 1, so the leaves
  // reach from -2 to 2 sideways and up to 1 above the top.
  for (int i = 0; i < crown.clusters; ++i) {
    const int dx = int(canvas.random(-crown.size, crown.size - 1)), dy = int(canvas.random(-crown.size, 0)),
              dz = int(canvas.random(-crown.size, crown.size - 1));
    for (int x = 0; x < 2; ++x)
      for (int y = 0; y < 2; ++y)
        for (int z = 0; z < 2; ++z) put_leaf(top + Pos{dx + x, dy + y, dz + z});
  }
}

void grow_tree(Server& server, Pos pos, bool with_apples) {
  const int height = int(server.random(4, 5));
  // Two cells to each side and one above the height is just what a crown of size 2 can reach.
  Canvas canvas(server, pos - Pos{2, 0, 2}, pos + Pos{2, height + 1, 2});
  Crown crown{canvas.id("default:tree"), canvas.id("default:leaves"), height, 2, 8};
  if (with_apples) crown.apple = canvas.id("default:apple");
  add_trunk_and_leaves(canvas, pos, crown);
  canvas.write();
}

void grow_jungle_tree(Server& server, Pos pos) {
  const int height = int(server.random(8, 12));
  // Starts one cell lower than the sapling, to make room for the roots.
  Canvas canvas(server, pos - Pos{3, 1, 3}, pos + Pos{3, height + 1, 3});
  const auto trunk = canvas.id("default:jungletree");
  add_trunk_and_leaves(canvas, pos, {trunk, canvas.id("default:jungleleaves"), height, 3, 30});
  for (int z = -1; z <= 1; ++z)
    for (int x = -1; x <= 1; ++x) {
      // Leaves out a third of the nine root cells on average. A root goes into the ground layer if
      // there is a gap, otherwise beside the trunk if that cell is free.
      if (canvas.random(1, 3) < 2) continue;
      const Pos root = pos + Pos{x, 0, z};
      if (canvas.free(down(root)))
        canvas.at(down(root)) = trunk;
      else if (canvas.free(root))
        canvas.at(root) = trunk;
    }
  canvas.write();
}

void grow_pine_tree(Server& server, Pos pos, bool snowy) {
  const int top = int(server.random(9, 13));  // above pos
  Canvas canvas(server, pos - Pos{3, 0, 3}, pos + Pos{3, top + 3, 3});
  const auto trunk = canvas.id("default:pine_tree"), needles = canvas.id("default:pine_needles"),
             snow = canvas.id("default:snow");
  // Needles may replace snow that an earlier, lower branch left there, and new snow then settles
  // on top of them.
  const auto put_branch = [&](Pos here) {
    canvas.put(here, needles, snow);
    if (snowy && canvas.free(up(here))) canvas.at(up(here)) = snow;
  };
  const auto put_layer = [&](int y, int half) {
    // Wider layers are thinner: a cell is filled with a chance of 0.90 at half 1, 0.85 at half 2
    // and 0.80 at half 3.
    for (int z = -half; z <= half; ++z)
      for (int x = -half; x <= half; ++x)
        if (canvas.random() < 0.95 - 0.05 * half) put_branch(pos + Pos{x, y, z});
  };
  put_layer(top - 1, 3);
  put_layer(top, 2);
  put_layer(top + 1, 1);
  canvas.put(up(pos, top + 1), needles, snow);
  canvas.put(up(pos, top + 2), needles, snow);
  if (snowy && canvas.free(up(pos, top + 3))) canvas.at(up(pos, top + 3)) = snow;

  // The lower branches are flat 2x2 patches five or six cells below the top. Two narrowing layers
  // are then set on the highest of them.
  int highest = 0;
  for (int i = 0; i < 20; ++i) {
    const int dx = int(canvas.random(-3, 2)), y = top + int(canvas.random(-6, -5)), dz = int(canvas.random(-3, 2));
    highest = std::max(highest, y);
    for (int z = 0; z < 2; ++z)
      for (int x = 0; x < 2; ++x) put_branch(pos + Pos{dx + x, y, dz + z});
  }
  put_layer(highest + 1, 2);
  put_layer(highest + 2, 1);

  // The trunk comes last here and cuts through needles and snow alike. Canvas::put could spare
  // only one of the two, so the test is written out.
  canvas.at(pos) = trunk;
  for (int y = 1; y <= top; ++y)
    if (canvas.free(up(pos, y)) || canvas.at(up(pos, y)) == needles || canvas.at(up(pos, y)) == snow)
      canvas.at(up(pos, y)) = trunk;
  canvas.write();
}

struct ShapeRow {
  Slot<void(Pos)> Default::*routine;
  std::string_view schematic, other;  // the other one half of the time
  // From the sapling to the schematic's lowest corner; a negative y puts part of it below the
  // sapling.
  Pos offset;
  bool turned;
};
constexpr ShapeRow kShapes[] = {
    {&Default::grow_new_apple_tree, "apple_tree_from_sapling.schem", "", {-3, -1, -3}, true},
    {&Default::grow_new_jungle_tree, "jungle_tree_from_sapling.schem", "", {-2, -1, -2}, true},
    {&Default::grow_new_emergent_jungle_tree, "emergent_jungle_tree_from_sapling.schem", "", {-3, -5, -3}, true},
    {&Default::grow_new_pine_tree,
     "pine_tree_from_sapling.schem",
     "small_pine_tree_from_sapling.schem",
     {-2, -1, -2},
     false},
    {&Default::grow_new_snowy_pine_tree,
     "snowy_pine_tree_from_sapling.schem",
     "snowy_small_pine_tree_from_sapling.schem",
     {-2, -1, -2},
     true},
    {&Default::grow_new_acacia_tree, "acacia_tree_from_sapling.schem", "", {-4, -1, -4}, true},
    {&Default::grow_new_aspen_tree, "aspen_tree_from_sapling.schem", "", {-2, -1, -2}, false},
    {&Default::grow_bush, "bush.schem", "", {-1, -1, -1}, false},
    {&Default::grow_blueberry_bush, "blueberry_bush.schem", "", {-1, 0, -1}, false},
    {&Default::grow_acacia_bush, "acacia_bush.schem", "", {-1, -1, -1}, false},
    {&Default::grow_pine_bush, "pine_bush.schem", "", {-1, -1, -1}, false},
    {&Default::grow_large_cactus, "large_cactus_from_sapling.schem", "", {-2, -1, -2}, true},
};

}  // namespace

void add_tree_shapes(Server& server, Default& default_) {
  default_.grow_tree = [&server](Pos pos, bool with_apples) { grow_tree(server, pos, with_apples); };
  default_.grow_jungle_tree = [&server](Pos pos) { grow_jungle_tree(server, pos); };
  default_.grow_pine_tree = [&server](Pos pos, bool snow) { grow_pine_tree(server, pos, snow); };
  // The lambdas keep a reference to their row, which works because kShapes lives as long as the
  // program.
  for (const ShapeRow& row : kShapes)
    default_.*row.routine = [&server, &row](Pos pos) {
      // A row with a single schematic draws no random number here.
      const bool first = row.other.empty() || server.random() > 0.5;
      server.world.place_schematic(pos + row.offset, first ? row.schematic : row.other,
                                   {.rotation = row.turned ? engine::Rotation::random : engine::Rotation::r0});
    };
}

}  // namespace default_
