/*
 * Turns text drawings of trees, bushes, cacti, papyrus and logs into schematics and registers them
 * by name. `draw` gives the signs of a plan their nodes, chances and overwriting rules, and
 * `read_plan` makes the cells. Plants that also grow from saplings get a second, gentler version,
 * and the pines a third one under snow, which `snowed_in` derives from the second. The drawings
 * have no effect of their own until `register_schematics` walks through the table.
 */
#include "default/parts.h"
#include "engine/content/schematic_plan.h"

namespace default_ {
namespace {

// A facedir value is four times the axis plus the turn: 12 is 3 · 4 for the x axis, 4 is 1 · 4 for
// z.
constexpr uint8_t kAlongX = 12, kAlongZ = 4;  // param2 of a trunk that lies

// The signs of all plans:
//   #  trunk               F  trunk in the sapling's cell          R  stems that may stand in water, r  such roots
//   -  a branch along x    |  along z                              @  leaves, o  most of the time, ,  half of the time
//   h  trunk, =  a branch along x, r  a root: half of the time     *  fruit now and then
// The lowest layer of what grows is the ground itself, left as it is but for the roots of giants.

constexpr std::string_view kAppleTree = R"(
  1        1        1        1?       1        1        1        1
  .......  .......  .......  .......  .......  ..,o,..  .......  .......
  .......  .......  .......  .......  ..,o*..  .o@@@*.  ..o@o..  .......
  .......  .......  .......  .......  .,@@@o.  ,@@@@@,  .o@@@@.  ..o@,..
  .......  ...F...  ...#...  ...#...  .o@#-*.  o@@#@@o  .@@#@@.  ..@@@..
  .......  .......  .......  .......  .*@@@,.  ,@@@@@,  .o@@@o.  ..,@o..
  .......  .......  .......  .......  ..o,*..  .*@@@o.  ..o@,..  .......
  .......  .......  .......  .......  .......  ..,o,..  .......  .......
)";

// Layers stand side by side from the ground up. Within a layer the columns run along x and the
// lines along z. The head line tells how often a layer is repeated, and a `?` marks one that may
// be missing, which varies the height of the trunk.
constexpr std::string_view kAspenTree = R"(
  1      1      2      1?     1      1      3      1      1      1      1
  .....  .....  .....  .....  .....  ..,..  .,@,.  ..,..  .....  .....  .....
  .....  .....  .....  .....  ..,..  .o@o.  ,@@@,  .o@o.  .o@o.  ..,..  .....
  .....  ..F..  ..#..  ..#..  .,#,.  ,@#@,  @@#@@  ,@#@,  .@#@.  .,@,.  ..o..
  .....  .....  .....  .....  ..,..  .o@o.  ,@@@,  .o@o.  .o@o.  ..,..  .....
  .....  .....  .....  .....  .....  ..,..  .,@,.  ..,..  .....  .....  .....
)";

// The `@` leaves also decide where snow lies in the snowy version: turning one into `o` takes the
// snow off it.
constexpr std::string_view kPineTree = R"(
  1      1      2      1?     1      1      1      1      1      1      1      1      1      1
  .....  .....  .....  .....  ,@@@,  .....  .,@,.  .....  .,@,.  ..,..  .....  .....  .....  .....
  .....  .....  .....  .....  @@@@@  .@@@.  ,@@@,  .,@,.  ,@@@,  .@@@.  ..@..  .o@o.  ..@..  .....
  .....  ..F..  ..#..  ..#..  @@#@@  .@#@.  @@#@@  .@#@.  @@#@@  ,@#@,  .@#@.  .@#@.  .@#@.  ..@..
  .....  .....  .....  .....  @@@@@  .@@@.  ,@@@,  .,@,.  ,@@@,  .@@@.  ..@..  .o@o.  ..@..  .....
  .....  .....  .....  .....  ,@@@,  .....  .,@,.  .....  .,@,.  ..,..  .....  .....  .....  .....
)";

// Same width and materials as the large pine, with a shorter stem and fewer rings of needles.
constexpr std::string_view kSmallPineTree = R"(
  1      1      1?     1      1      1      1      1      1      1
  .....  .....  .....  .,@,.  .....  ..,..  .....  .....  .....  .....
  .....  .....  .....  ,@@@,  .@@@.  .@@@.  ..@..  .o@o.  ..@..  .....
  .....  ..F..  ..#..  @@#@@  .@#@.  ,@#@,  .@#@.  .@#@.  .@#@.  ..@..
  .....  .....  .....  ,@@@,  .@@@.  .@@@.  ..@..  .o@o.  ..@..  .....
  .....  .....  .....  .,@,.  .....  ..,..  .....  .....  .....  .....
)";

// The trunk forks in the fifth layer. One arm carries a low crown on the left, the other climbs to
// the right into a higher one. `F` is still in the middle of the 9 by 9 square, so the sapling's
// offset is (4, 1, 4).
constexpr std::string_view kAcaciaTree = R"(
  1          1          1?         1          1          1          1          1          1
  .........  .........  .........  .........  .........  .........  .........  .........  .........
  .........  .........  .........  .........  .........  .........  .........  ....o@o..  .........
  .........  .........  .........  .........  .........  .o@o.....  .........  ...o@@@o.  ....,o,..
  .........  .........  .........  .........  .........  o@@@o....  .,@,.#...  ...@@@@@o  ....@@@o.
  .........  ....F....  ....#....  ....#....  ...#.#...  @@#@@#...  .@@@..#..  ...@@@@@@  ...o@@@@.
  .........  .........  .........  .........  .........  o@@@o....  .,@,.#...  ...@@@@@o  ....@@@o.
  .........  .........  .........  .........  .........  .o@o.....  .........  ...o@@@o.  ....,o,..
  .........  .........  .........  .........  .........  .........  .........  ....o@o..  .........
  .........  .........  .........  .........  .........  .........  .........  .........  .........
)";

// The two `r` beside the trunk are roots in new land. From a sapling they stay empty, and the tree
// keeps to its own cell at the foot.
constexpr std::string_view kJungleTree = R"(
  1      1      1      3      4?     1      1      1      1      1      1
  .....  .....  .....  .....  .....  .,o,.  .....  .....  .o@o.  .o@o.  .....
  .....  ..r..  .....  .....  .....  ,@@@,  .,@..  ..,..  o@@@o  @@@@@  .o@o.
  .....  ..Fr.  ..R..  ..#..  ..#..  o@#@o  .@#o.  .o#,.  @@#@@  @@#@@  .@@@.
  .....  .....  .....  .....  .....  ,@@@,  ..o..  ..,..  o@@@o  @@@@@  .o@o.
  .....  .....  .....  .....  .....  .,o,.  .....  .....  .o@o.  .o@o.  .....
)";

// The second block goes on upwards where the first ends. The lowest layer is repeated five times,
// so the sapling's cell lies at height 5 and not at 1 as in the other trees; whatever places this
// plan must lower it by that much. `|` and `-` are side branches that end in tufts of leaves.
constexpr std::string_view kEmergentJungleTree = R"(
  5        1        1        2        5        1        1        3        1
  .......  .......  .......  .......  .......  .......  .......  .......  .......
  ...#...  ...#...  ...#...  .......  .......  .......  .......  .......  .......
  ..###..  ..###..  ..###..  ..###..  ...#...  ...#...  ...#...  ...#...  ...#.o,
  .#####.  .##F##.  .#####.  ..###..  ..###..  ..###..  ..###..  ..###..  ..###-@
  ..###..  ..###..  ..###..  ..###..  ...#...  ...#...  ...#...  ...#...  ...#.@o
  ...#...  ...#...  ...#...  .......  .......  ..o|o..  ..,@o..  .......  .......
  .......  .......  .......  .......  .......  ..o@,..  ...o...  .......  .......

  1        4        1        1        2        1        1        1
  .......  .......  .......  ..o@o..  .o@@@o.  ..o@o..  ..o@o..  .......
  .......  .......  ..,o,..  .@@@@@.  o@@@@@o  .@@@@@.  .@@@@@.  ..o@o..
  ...#.,o  ...#...  .,@#@,.  o@@#@@o  @@@#@@@  o@@#@@o  o@@@@@o  .o@@@o.
  ..###@@  ..###..  .o###o.  @@###@@  @@###@@  @@###@@  @@@#@@@  .@@@@@.
  ...#.,,  ...#...  .,@#@,.  o@@#@@o  @@@#@@@  o@@#@@o  o@@@@@o  .o@@@o.
  .......  .......  ..,o,..  .@@@@@.  o@@@@@o  .@@@@@.  .@@@@@.  ..o@o..
  .......  .......  .......  ..o@o..  .o@@@o.  ..o@o..  ..o@o..  .......
)";

// Flat: the stem and its arms lie in the middle line, and the empty lines keep `F` in the centre.
// Seven layers with `F` in the second reach from one below the seedling to five above, and two to
// each side, which is the box that the seedling's placing checks.
constexpr std::string_view kLargeCactus = R"(
  1      1      1?     1      1      1      1
  .....  .....  .....  .....  .....  .....  .....
  .....  .....  .....  .....  .....  .....  .....
  .....  ..F..  ..#..  --#..  #.#--  h.#.#  ..#.h
  .....  .....  .....  .....  .....  .....  .....
  .....  .....  .....  .....  .....  .....  .....
)";

// The empty first layer is the ground, so the stem's cell has height 1.
constexpr std::string_view kBush = R"(
  1    1    1
  ...  ,@,  .o.
  ...  @F@  o@o
  ...  ,@,  .o.
)";

constexpr std::string_view kAcaciaBush = R"(
  1    1    1
  ...  ...  o@o
  ...  .F.  @@@
  ...  ...  o@o
)";

constexpr std::string_view kPineBush = R"(
  1    1    1
  ...  o@o  ...
  ...  @F@  .@.
  ...  o@o  ...
)";

// No ground layer here, unlike the other bushes: `F` is in the lowest layer, at height 0. Adding
// one would lift the bush by a node wherever the height is reckoned from this plan.
constexpr std::string_view kBlueberryBush = R"(
  1    1
  o@o  .,.
  @F@  ,o,
  o@o  .,.
)";

// One cell wide. The foot and one stem are sure, and the two layers with `?` may be missing, so it
// stands two to four high.
constexpr std::string_view kPapyrus = R"(
  1  1  1  1?  1?
  .  R  #  #  #
)";

// Lies along x, two or three nodes long, as the last is there half of the time. It has no ground
// layer either.
constexpr std::string_view kLog = R"(
  1
  --=
)";

/// A kind of plant. What grows from saplings too is registered twice: as it stands in new land, and as it grows where
/// people have built.
struct PlantRow {
  // `trunk` fills the signs for stems, roots and branches. `plan` is one of the drawings above,
  // and several rows may share it, as the logs do.
  std::string_view name, trunk, plan;
  // Empty where the plan has no sign for them, as with the cactus and the logs.
  std::string_view leaves{}, fruit{};
  // `snowy` has an effect only together with `from_sapling`, since the snowy version is made from
  // the grown one.
  bool from_sapling = false, snowy = false;
};
// clang-format off
constexpr PlantRow kPlants[] = {
    {.name = "apple_tree", .trunk = "default:tree", .plan = kAppleTree, .leaves = "default:leaves",
     .fruit = "default:apple", .from_sapling = true},
    {.name = "aspen_tree", .trunk = "default:aspen_tree", .plan = kAspenTree, .leaves = "default:aspen_leaves",
     .from_sapling = true},
    {.name = "pine_tree", .trunk = "default:pine_tree", .plan = kPineTree, .leaves = "default:pine_needles",
     .from_sapling = true, .snowy = true},
    {.name = "small_pine_tree", .trunk = "default:pine_tree", .plan = kSmallPineTree, .leaves = "default:pine_needles",
     .from_sapling = true, .snowy = true},
    {.name = "acacia_tree", .trunk = "default:acacia_tree", .plan = kAcaciaTree, .leaves = "default:acacia_leaves",
     .from_sapling = true},
    {.name = "jungle_tree", .trunk = "default:jungletree", .plan = kJungleTree, .leaves = "default:jungleleaves",
     .from_sapling = true},
    {.name = "emergent_jungle_tree", .trunk = "default:jungletree", .plan = kEmergentJungleTree,
     .leaves = "default:jungleleaves", .from_sapling = true},
    {.name = "large_cactus", .trunk = "default:cactus", .plan = kLargeCactus, .from_sapling = true},
    {.name = "bush", .trunk = "default:bush_stem", .plan = kBush, .leaves = "default:bush_leaves"},
    {.name = "acacia_bush", .trunk = "default:acacia_bush_stem", .plan = kAcaciaBush,
     .leaves = "default:acacia_bush_leaves"},
    {.name = "pine_bush", .trunk = "default:pine_bush_stem", .plan = kPineBush, .leaves = "default:pine_bush_needles"},
    {.name = "blueberry_bush", .trunk = "default:blueberry_bush_leaves", .plan = kBlueberryBush,
     .leaves = "default:blueberry_bush_leaves_with_berries"},
    {.name = "papyrus_on_dirt", .trunk = "default:papyrus", .plan = kPapyrus},
    {.name = "papyrus_on_dry_dirt", .trunk = "default:papyrus", .plan = kPapyrus},
    {.name = "apple_log", .trunk = "default:tree", .plan = kLog},
    {.name = "aspen_log", .trunk = "default:aspen_tree", .plan = kLog},
    {.name = "pine_log", .trunk = "default:pine_tree", .plan = kLog},
    {.name = "acacia_log", .trunk = "default:acacia_tree", .plan = kLog},
    {.name = "jungle_log", .trunk = "default:jungletree", .plan = kLog},
};
// clang-format on

/// In new land, trunks and roots are written over the water and the leaves that are there; beside a sapling that could
/// be somebody's house. Roots beside its cell would stand where nobody asked for protection: saplings grow none.
engine::Schematic draw(const PlantRow& row, bool new_land) {
  // Sign, node, chance, whether it's written over what is there, and param2. `F` overwrites in
  // both versions because the sapling itself still stands in that cell and would otherwise keep
  // the trunk out. `r` must stay in the list even when it names no node, since the plans still
  // contain it.
  const engine::PlanSign signs[] = {
      {'#', row.trunk, 1, new_land},
      {'F', row.trunk, 1, true},
      {'R', row.trunk, 1, new_land},
      {'r', new_land ? row.trunk : "", 0.5, new_land},
      {'-', row.trunk, 1, false, kAlongX},
      {'|', row.trunk, 1, false, kAlongZ},
      {'h', row.trunk, 0.5},
      {'=', row.trunk, 0.5, false, kAlongX},
      {'@', row.leaves},
      {'o', row.leaves, 0.8},
      {',', row.leaves, 0.5},
      {'*', row.fruit, 0.35},
  };
  // Each call reads the plan afresh, so the two versions of a plant differ in these signs alone.
  return engine::read_plan(row.plan, signs);
}

/// Snow on all leaves that are sure to be there and lie open.
engine::Schematic snowed_in(const engine::Schematic& tree, std::string_view leaves) {
  // One layer higher than the tree, to leave room for snow on leaves in its top layer.
  engine::Schematic snowy{.size = tree.size + Pos{0, 1, 0}};
  // Adds the cells of that layer: the small pine, 5 by 10 by 5, goes from 250 to 275.
  snowy.cells.resize(tree.cells.size() + size_t(tree.size.x * tree.size.z));
  snowy.layer_probability = tree.layer_probability;
  // Keeps one chance per layer; the new layer of snow is not left out by itself.
  snowy.layer_probability.push_back(1);
  for (int z = 0; z < tree.size.z; ++z)
    for (int x = 0; x < tree.size.x; ++x) {
      // Has to go upwards. Snow is put one cell above a leaf first, and the next step overwrites
      // it if the tree has something there. Going down, snow would replace leaves and trunk.
      for (int y = 0; y < tree.size.y; ++y) {
        const engine::SchematicCell& cell = tree.at({x, y, z});
        // Empty cells are skipped, because copying them would wipe out the snow just laid from
        // below.
        if (!cell.node.empty()) snowy.at({x, y, z}) = cell;
        // Leaves with a lower chance, such as `o` with 0.8, get none: where the leaf was missing,
        // the snow would hang in the air. The topmost needle of a pine puts its snow into the
        // added layer.
        if (cell.node == leaves && cell.probability == 1) snowy.at({x, y + 1, z}).node = "default:snow";
      }
    }
  return snowy;
}

}  // namespace

// The names made here are how the rest of the game finds the plans, so renaming a row renames its
// schematics. "pine_tree" gives pine_tree.schem, pine_tree_from_sapling.schem and
// snowy_pine_tree_from_sapling.schem; "bush" gives bush.schem alone.
void register_schematics(Server& server) {
  for (const PlantRow& row : kPlants) {
    const std::string name(row.name);
    server.content.register_schematic(name + ".schem", draw(row, true));
    if (!row.from_sapling) continue;
    // Kept in a variable because the snowy version starts from this one, so that it too leaves
    // neighbouring nodes alone.
    const engine::Schematic grown = draw(row, false);
    server.content.register_schematic(name + "_from_sapling.schem", grown);
    if (row.snowy)
      server.content.register_schematic("snowy_" + name + "_from_sapling.schem", snowed_in(grown, row.leaves));
  }
}

}  // namespace default_
