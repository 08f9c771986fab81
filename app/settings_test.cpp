/*
 * These tests hold three things together: the list behind all_settings(), the sources that read
 * settings, and docs/settings.md. The first test searches the sources as plain text for reads and
 * compares each key and literal fallback with the list. The second builds the page from the list
 * and compares it with the file, letter for letter. The last pins the wording of the complaints.
 * Both comparisons need the source tree, which source_folder() names.
 */
#include "app/settings.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>

#include "app/packages.h"

namespace {

std::string text_of(const std::filesystem::path& file) {
  std::ifstream in(file);
  return std::string(std::istreambuf_iterator<char>(in), {});
}

TEST(SettingsTest, TheListHasWhatTheCodeReadsAndTheValuesItFallsBackOn) {
  std::map<std::string, std::string, std::less<>> usual;
  for (const SettingSection& section : all_settings())
    for (const Setting& setting : section.settings) {
      EXPECT_TRUE(usual.emplace(setting.key, setting.usual).second) << setting.key << " stands there twice";
      // A setting with no usual value skips the check, since an empty text need not fit its kind.
      const std::string complaint = setting.usual.empty() ? "" : setting_complaint(setting.key, setting.usual);
      EXPECT_EQ(complaint, "");
    }
  // Group 1 is the key, group 2 a literal fallback: `settings.get_number("day_seconds", 1200)`
  // gives `day_seconds` and `1200`. Where the fallback is an expression or absent, group 2 stays
  // empty and just the key is checked.
  const std::regex reads(R"re(settings\.get(?:_number|_bool)?\("([a-z_.]+)"(?:, (true|false|[0-9.]+)\))?)re");
  int found = 0;
  for (const char* const folder : {"engine", "games", "mods", "builtin"})
    for (const auto& file : std::filesystem::recursive_directory_iterator(source_folder() + "/" + folder)) {
      if (file.path().extension() != ".cpp" || file.path().string().ends_with("_test.cpp")) continue;
      const std::string code = text_of(file.path());
      for (std::sregex_iterator read(code.begin(), code.end(), reads); read != std::sregex_iterator();
           ++read, ++found) {
        const std::string key = read->str(1), other = read->str(2);
        const auto listed = usual.find(key);
        EXPECT_NE(listed, usual.end()) << key << " in " << file.path() << " is missing in app/settings.cpp";
        if (listed == usual.end() || other.empty()) continue;
        if (file.path().filename() == "quit.cpp") continue;  // its box is there only when the setting is on
        // The list says yes and no where the code says true and false. Numbers are compared as
        // text, so 20 and 20.0 would count as different.
        EXPECT_EQ(listed->second, other == "true" ? "yes" : other == "false" ? "no" : other) << key;
      }
    }
  // Without this the test would pass even if the pattern or the folders no longer matched
  // anything.
  EXPECT_GT(found, 20);
}

/// docs/settings.md, as the list has it.
std::string settings_page() {
  std::string page = R"(# Settings

`./run WORLD --set KEY=VALUE` sets one for this run; `--set` may come more than once. What isn't in this list is reported at the start.

Each kind of creature has a setting of its own name, such as `beastmere:gnu`: `CHANCE,COUNT` lets it appear in one of so many places, until so many are around; 0 for never.

This page is written from `app/settings.cpp`: change it there.
)";
  for (const SettingSection& section : all_settings()) {
    page += fmt::format("\n## {}\n\n| setting | unless set | |\n| --- | --- | --- |\n", section.title);
    for (const Setting& setting : section.settings)
      page += fmt::format("| `{}` | {} | {} |\n", setting.key, setting.usual, setting.meaning);
  }
  return page;
}

TEST(SettingsTest, ThePageSaysWhatTheListSays) {
  const std::string page = settings_page();
  if (text_of(source_folder() + "/docs/settings.md") == page) return;
  // The new page goes beside the test program, so the test leaves the source tree alone and the
  // message can offer a copy command.
  const std::string fresh = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "settings.md";
  std::ofstream(fresh) << page;
  ADD_FAILURE() << "docs/settings.md is behind app/settings.cpp: cp " << fresh << " docs/settings.md";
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
