/*
 * Checks `read_plan` with one plan that uses repeated layers, chance and a second band, and with a
 * row of plans that must throw.
 */
#include "engine/content/schematic_plan.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

constexpr PlanSign kSigns[] = {{'#', "trunk"}, {'o', "leaves", 0.5}, {'F', "foot", 1, true, 12}};

TEST(SchematicPlan, LayersStandSideBySideWithNorthAtTheTop) {
  const Schematic plan = read_plan(R"(
  1   2?
  #.  .#
  ..  F.
  o.  ..

  1
  ..
  ..
  .o
)",
                                   kSigns);
  EXPECT_EQ(plan.size, (Pos{2, 4, 3}));
  EXPECT_EQ(plan.layer_probability, (std::vector<double>{1, 0.5, 0.5, 1}));
  std::string cells;
  for (int y = 0; y < 4; ++y)
    for (int z = 0; z < 3; ++z)
      for (int x = 0; x < 2; ++x)
        if (const auto& cell = plan.at({x, y, z}); !cell.node.empty())
          cells += cell.node.text() + std::to_string(x) + std::to_string(y) + std::to_string(z) + " ";
  // Cells are listed as name, x, y, z. `F.` is the middle of three rows, so the foot has z = 1,
  // and `2?` puts it into both y = 1 and y = 2.
  EXPECT_EQ(cells, "leaves000 trunk002 foot011 trunk112 foot021 trunk122 leaves130 ");
  const SchematicCell foot = plan.at({0, 1, 1}), leaves = plan.at({0, 0, 0});
  EXPECT_TRUE(foot.force && foot.param2 == 12 && foot.probability == 1);
  EXPECT_TRUE(!leaves.force && leaves.probability == 0.5);
}

TEST(SchematicPlan, UnevenPlansAreRefused) {
  // `1 1` over `##` fails for the missing word, over `## #` for the different widths.
  for (const char* plan :
       {"", "1", "1 1\n##", "1 1\n## #", "1\n##\n#", "1\n#\n\n1\n##", "1\n?", "0\n#", "12\n#", "x\n#", "?\n#"})
    EXPECT_THROW(read_plan(plan, kSigns), std::invalid_argument) << plan;
}

}  // namespace
