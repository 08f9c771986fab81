#include "default/parts.h"
#include "engine/content/schematic_plan.h"

namespace default_ {
namespace {

using engine::PlanSign;

constexpr uint8_t kAlongX = 12, kAlongZ = 4;  // param2 of a trunk that lies

// The lowest layer of a tree's plan is the ground, the next one the sapling's. In all of them:
//   # trunk   F its foot   R roots and trunk that may stand in water   - | branches along x and z
//   @ leaves   o most of the time   , half of the time   * fruit now and then   s snow

constexpr std::string_view kAppleTree = R"(
  1        1        1        1?       1        1        1        1
  .......  .......  .......  .......  .......  ..,o,..  .......  .......
  .......  .......  .......  .......  ..,o*..  .o@@@o.  ..o@o..  .......
  .......  .......  .......  .......  .,@@@o.  ,@@@@@,  .o@@@o.  ..o@,..
  .......  ...F...  ...#...  ...#...  .o@#@o.  o@@#@@o  .@@#@@.  ..@@@..
  .......  .......  .......  .......  .*@@@,.  ,@@@@@,  .o@@@o.  ..,@o..
  .......  .......  .......  .......  ..o,*..  .o@@@o.  ..o@o..  .......
  .......  .......  .......  .......  .......  ..,o,..  .......  .......
)";

constexpr std::string_view kAspenTree = R"(
  1      1      3      1?     1      1      2      1      1      1
  .....  .....  .....  .....  .....  .,o,.  .o@o.  .,o,.  .....  .....
  .....  .....  .....  .....  .,o,.  o@@@o  @@@@@  o@@@o  .,@,.  .....
  .....  ..F..  ..#..  ..#..  .o#o.  o@#@o  @@#@@  o@#@o  .@#@.  ..@..
  .....  .....  .....  .....  .,o,.  o@@@o  @@@@@  o@@@o  .,@,.  .....
  .....  .....  .....  .....  .....  .,o,.  .o@o.  .,o,.  .....  .....
)";

constexpr std::string_view kPineTree = R"(
  1      1      1      1?     1      1      1      1      1      1      1      1      1      1      2
  .....  .....  .....  .....  ,@@@,  .....  .,@,.  .....  .,@,.  .....  ..,..  .....  .....  .....  .....
  .....  .....  .....  .....  @@@@@  .@@@.  ,@@@,  .,@,.  ,@@@,  .,@,.  .@@@.  ..@..  .o@o.  ..@..  .....
  .....  ..F..  ..#..  ..#..  @@#@@  .@#@.  @@#@@  .@#@.  @@#@@  .@#@.  ,@#@,  .@#@.  .@#@.  .@#@.  ..@..
  .....  .....  .....  .....  @@@@@  .@@@.  ,@@@,  .,@,.  ,@@@,  .,@,.  .@@@.  ..@..  .o@o.  ..@..  .....
  .....  .....  .....  .....  ,@@@,  .....  .,@,.  .....  .,@,.  .....  ..,..  .....  .....  .....  .....
)";

constexpr std::string_view kSmallPineTree = R"(
  1      1      1?     1      1      1      1      1      1      1
  .....  .....  .....  .,@,.  .....  ..,..  .....  .....  .....  .....
  .....  .....  .....  ,@@@,  .@@@.  .@@@.  ..@..  .o@o.  ..@..  .....
  .....  ..F..  ..#..  @@#@@  .@#@.  ,@#@,  .@#@.  .@#@.  .@#@.  ..@..
  .....  .....  .....  ,@@@,  .@@@.  .@@@.  ..@..  .o@o.  ..@..  .....
  .....  .....  .....  .,@,.  .....  ..,..  .....  .....  .....  .....
)";

constexpr std::string_view kJungleTree = R"(
  1      1      1      5      1?     1?     1      1      1      1      1      1
  .....  .....  .....  .....  .....  .....  .,o,.  .....  .....  .o@o.  .o@o.  .....
  .....  ..R..  .....  .....  .....  .....  ,@@@,  .,@..  ..,..  o@@@o  @@@@@  .o@o.
  .....  .RFR.  ..R..  ..#..  ..#..  ..#..  o@#@o  .@#o.  .o#,.  @@#@@  @@#@@  .@@@.
  .....  ..R..  .....  .....  .....  .....  ,@@@,  ..o..  ..,..  o@@@o  @@@@@  .o@o.
  .....  .....  .....  .....  .....  .....  .,o,.  .....  .....  .o@o.  .o@o.  .....
)";

constexpr std::string_view kAcaciaTree = R"(
  1          1          1          1?         1          1          1          1          1
  .........  .........  .........  .........  .........  .........  .........  ..,o@o,..  .........
  .........  .........  .........  .........  .........  .........  .........  .o@@@@@o.  ...o@o...
  .........  .........  .........  .........  .........  .........  ......#..  ,@@@@@@@,  ..@@@@@..
  .........  .........  .........  .........  .........  .....#...  .........  o@@@@@@@o  .o@@@@@o.
  .........  ....F....  ....#....  ....#....  ....#....  .........  .........  @@@@@@@@@  .@@@@@@@.
  .........  .........  .........  .........  .........  ...#.....  .........  o@@@@@@@o  .o@@@@@o.
  .........  .........  .........  .........  .........  .........  ..#......  ,@@@@@@@,  ..@@@@@..
  .........  .........  .........  .........  .........  .........  .........  .o@@@@@o.  ...o@o...
  .........  .........  .........  .........  .........  .........  .........  ..,o@o,..  .........
)";

struct TreeRow {
  std::string_view name, trunk, leaves, plan;
  std::string_view fruit = "default:apple";
};
constexpr TreeRow kTrees[] = {
    {"apple_tree", "default:tree", "default:leaves", kAppleTree},
    {"aspen_tree", "default:aspen_tree", "default:aspen_leaves", kAspenTree},
    {"pine_tree", "default:pine_tree", "default:pine_needles", kPineTree},
    {"small_pine_tree", "default:pine_tree", "default:pine_needles", kSmallPineTree},
    {"jungle_tree", "default:jungletree", "default:jungleleaves", kJungleTree},
    {"acacia_tree", "default:acacia_tree", "default:acacia_leaves", kAcaciaTree},
};

void register_tree(engine::Content& content, const TreeRow& row, bool from_sapling) {
  const PlanSign signs[] = {
      {'#', row.trunk},
      {'F', row.trunk, 1, from_sapling},
      {'R', row.trunk, 1, !from_sapling},
      {'-', row.trunk, 1, false, kAlongX},
      {'|', row.trunk, 1, false, kAlongZ},
      {'@', row.leaves},
      {'o', row.leaves, 0.8},
      {',', row.leaves, 0.5},
      {'*', row.fruit, 0.35},
  };
  content.register_schematic(std::string(row.name) + (from_sapling ? "_from_sapling.schem" : ".schem"),
                             engine::read_plan(row.plan, signs));
}

}  // namespace

void register_schematics(Server& server) {
  for (const TreeRow& row : kTrees) {
    register_tree(server.content, row, false);
    register_tree(server.content, row, true);
  }
}

}  // namespace default_
