// The guide's first quarter of an hour, typed word for word by somebody who is slow.
#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "app/console.h"
#include "app/packages.h"
#include "engine/world/database.h"

using namespace engine;

namespace {

// Collects the lines inside code fences of one section. Every "## " heading decides anew whether
// that section is current, while "### " headings do not match and leave it running. Fences are
// counted throughout the guide, so the state is right when the section begins. An unreadable file
// gives an empty list.
std::vector<std::string> lines_to_type() {
  std::ifstream guide(source_folder() + "/docs/playing.md");
  std::vector<std::string> lines;
  bool here = false, code = false;
  for (std::string line; std::getline(guide, line);) {
    if (line.starts_with("## ")) here = line == "## The first quarter of an hour";
    if (line.starts_with("```"))
      code = !code;
    else if (here && code)
      lines.push_back(line);
  }
  return lines;
}

// The parameter is the world's seed.
class GuideTest : public testing::TestWithParam<int> {};

TEST_P(GuideTest, ANewcomerEndsInHisHouseByTheFurnace) {
  const std::shared_ptr<Database> memory = memory_database();
  std::ostringstream out;
  console::Console console(
      [&] {
        // The database is created outside the lambda, so options built by repeated calls would
        // share it.
        return ServerOptions{.memory = memory,
                             .seed = GetParam(),
                             .single_player = true,
                             .packages = all_packages(),
                             // No sheep walks into the spade.
                             .settings = {{"critterkit_spawn", "false"}, {"spawn_mobs", "false"}},
                             .clock = scripted_clock(),
                             .source_folder = source_folder()};
      },
      out);
  console.notice = [&](std::string_view text) { out << text << '\n'; };
  const std::vector<std::string> lines = lines_to_type();
  // Stops here if the guide was not found or its heading changed; otherwise the loop could pass
  // without typing anything.
  ASSERT_GT(lines.size(), 20u);
  for (const std::string& line : lines) {
    console.wait(15);
    out << "> " << line << '\n';
    EXPECT_TRUE(console.run(line)) << out.str();
  }
  EXPECT_EQ(console.player().hp(), console.player().properties().hp_max) << out.str();
  // Cuts the transcript at the last echoed map command, so earlier maps cannot satisfy the checks
  // below. This relies on the "> " echo in the loop; without such a line, substr() would throw.
  const std::string room = out.str().substr(out.str().rfind("> map"));
  EXPECT_NE(room.find(".@<fu##"), std::string::npos) << room;
  EXPECT_NE(room.find("do door_wood"), std::string::npos) << room;
}
// Between trees, on a tree, where the rock lies deep.
INSTANTIATE_TEST_SUITE_P(Worlds, GuideTest, testing::Values(1, 28, 20));

}  // namespace
