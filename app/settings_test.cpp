#include "app/settings.h"

#include <filesystem>
#include <fstream>
#include <regex>

#include "app/packages.h"

namespace {

TEST(SettingsTest, KnowsEverySettingThatTheCodeReads) {
  const std::regex reads(R"re(settings\.get(?:_number|_bool)?\("([a-z_]+)")re");
  int found = 0;
  for (const char* const folder : {"engine", "games", "mods", "builtin"})
    for (const auto& file : std::filesystem::recursive_directory_iterator(source_folder() + "/" + folder)) {
      if (file.path().extension() != ".cpp" || file.path().string().ends_with("_test.cpp")) continue;
      std::ifstream in(file.path());
      const std::string code(std::istreambuf_iterator<char>(in), {});
      for (std::sregex_iterator read(code.begin(), code.end(), reads); read != std::sregex_iterator(); ++read, ++found)
        EXPECT_FALSE(setting_complaint(read->str(1), "1").starts_with("nobody"))
            << read->str(1) << " in " << file.path();
    }
  EXPECT_GT(found, 20);
}

TEST(SettingsTest, SaysWhatIsWrong) {
  EXPECT_EQ(setting_complaint("day_secnds", "5"), "nobody reads the setting day_secnds");
  EXPECT_EQ(setting_complaint("day_seconds", "long"), "the setting day_seconds takes a number, not \"long\"");
  EXPECT_EQ(setting_complaint("enable_tnt", "maybe"), "the setting enable_tnt takes yes or no, not \"maybe\"");
  EXPECT_EQ(setting_complaint("static_spawnpoint", "1,2"),
            "the setting static_spawnpoint takes a position X,Y,Z, not \"1,2\"");
  EXPECT_EQ(setting_complaint("day_seconds", "1200"), "");
}

}  // namespace
