/*
 * Plays whole menu sessions as scripts and checks what they print and what they leave on disk.
 * Each play() builds a new console and closes it at the end, so worlds and settings pass from one
 * session to the next through files in the test's folder, and the order of the calls matters. When
 * a script picks a world, its later lines run in that world. One test drives a console line by
 * line instead, to see the screens as a person does.
 */
#include <filesystem>
#include <fstream>
#include <sstream>

#include "app/console.h"
#include "engine/server/test_world.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

/// The program, started again and again with a menu in the same folder.
class MenuTest : public testing::Test {
 protected:
  ~MenuTest() override { fs::remove_all(folder); }

  /// What a script prints, its status behind it when it fails.
  std::string play(const std::string& lines, std::map<std::string, std::string> settings = {}) {
    // Both functions below refer to this variable, so options asked for after a choice carry the
    // chosen folder.
    std::string world;
    const auto options = [&] {
      return ServerOptions{.folder = world,
                           .generator = "flat",
                           .single_player = true,
                           .packages = {{.name = "test", .init = register_test_items}},
                           .clock = scripted_clock()};
    };
    const auto choose = [&](const std::string& chosen) { world = chosen; };
    std::ostringstream out;
    console::Console console(options, out, console::MenuOptions{menu_folder, std::move(settings), choose});
    std::istringstream in(lines);
    const int status = console.run_script(in);
    // Closed before the text is taken, so that what closing prints is in it, and before the next
    // session needs the same files.
    console.close();
    return out.str() + (status ? "status " + std::to_string(status) + "\n" : "");
  }

  // The process number keeps test programs that run side by side apart.
  const fs::path folder = fs::path(testing::TempDir()) / ("menu_test_" + std::to_string(getpid()));
  // Apart from `folder`, so that a test can point the menu elsewhere and the cleaning up still
  // finds its place.
  std::string menu_folder = folder;
};

TEST_F(MenuTest, AScriptGoesOnInTheWorldThatItChoseAndFindsItAgain) {
  EXPECT_EQ(play("submit btn_singleplayer=true\nsubmit play=true\nset 0,1,0 test:chest"),
            "> submit btn_singleplayer=true\n> submit play=true\n> set 0,1,0 test:chest\n");

  fs::create_directories(folder / "Attic");
  // The menu sees a world here because the file exists. Attic sorts before world, so it is row 1
  // and the one played first; the minus lets the script go on after the error. Row 3 doesn't
  // exist, and asking for it leaves row 2 chosen.
  std::ofstream(folder / "Attic/world.sqlite") << "This is no world, so the menu stays when it is chosen.";
  const std::string seen =
      play("submit tabs=2\n-submit play=true\nsubmit worlds=2\nsubmit worlds=3\nsubmit play=true\nget 0,1,0");
  EXPECT_NE(seen.find("> -submit play=true\nerror: " + menu_folder + "/Attic"), seen.npos) << seen;
  EXPECT_TRUE(seen.ends_with("> submit play=true\n> get 0,1,0\ntest:chest 0 0\n")) << seen;
}

TEST_F(MenuTest, WorldsAreMadeAndDeleted) {
  const std::string seen = play(
      "submit tabs=2\nsubmit new=true\nsubmit name=../up create=true\nform\n"
      "submit \"name=My island\" create=true\nset 0,1,0 test:chest");
  EXPECT_NE(seen.find("make a name"), seen.npos) << seen;
  EXPECT_FALSE(fs::exists(folder / "../up"));
  EXPECT_TRUE(fs::exists(folder / "My island/world.sqlite")) << seen;
  // A name that differs in case alone must not lead into the world that exists: the air set here
  // would replace the chest that the next session looks for.
  play("submit tabs=2\nsubmit new=true\nsubmit \"name=my island\" create=true\nset 0,1,0 air");
  EXPECT_TRUE(play("submit tabs=2\nsubmit worlds=DCL:1\nget 0,1,0").ends_with("test:chest 0 0\n"));
  // The first delete merely asks; cancel keeps the world, and a second delete, as in the next
  // session, removes it.
  play("submit tabs=2\nsubmit worlds=1\nsubmit delete=true\nsubmit cancel=true");
  EXPECT_TRUE(fs::exists(folder / "My island/world.sqlite"));
  play("submit tabs=2\nsubmit worlds=1\nsubmit delete=true\nsubmit delete=true");
  EXPECT_FALSE(fs::exists(folder / "My island"));
}

TEST_F(MenuTest, APersonSeesEachNewScreen) {
  std::ostringstream out;
  console::Console console([] { return ServerOptions(); }, out, console::MenuOptions());
  console.notice = [&](std::string_view text) { out << text << '\n'; };
  constexpr std::pair<const char*, const char*> kSeen[] = {
      {"submit btn_content=true", "\n  pkglist=1 (1 Tarnwick Game, 2 "},
      {"submit tabs=9", "Nothing has changed.\n"},
      {"submit btn_packvault=true",
       "Open https://packvault.example/ in your browser.\nA form opens: packvault\n  There are no packages online.\n"},
      {"close", "A form opens: maintab\n"},
      {"submit open_settings=true", "\n  touch_gui=false (Make dialogs large enough for fingers)\n"},
  };
  // The lines share one console, so their order counts: "close" leaves the form that the line
  // before it opened. Emptying the text each time keeps a match from coming out of an earlier
  // screen.
  for (const auto& [line, seen] : kSeen) {
    out.str("");
    console.run(line);
    EXPECT_NE(out.str().find(seen), std::string::npos) << line << ": " << out.str();
  }
}

TEST_F(MenuTest, WhateverClosesItSaysSo) {
  // The `form` behind each way is not even echoed, and `repeat 5 close` tells of the closing once.
  for (const char* const way : {"close", "quit", "submit quit=true", "repeat 5 close"})
    EXPECT_EQ(play(std::string(way) + "\nform"), "> " + std::string(way) + "\nThe menu closes.\n");
  EXPECT_EQ(
      play("join ann"),
      "> join ann\nerror: there is no command \"join\" in the menu; `help` lists them\nThe menu closes.\nstatus 1\n");
}

TEST_F(MenuTest, WhatThePlayerSetsOutlastsTheMenuAndTheCommandLine) {
  // The second round has no folder, so there the choice must outlast `restart` in memory. In both,
  // the last close ends the menu without asking, though the command line says "true".
  for (const char* const where : {menu_folder.c_str(), ""}) {
    menu_folder = where;
    EXPECT_EQ(play("close\nsubmit cb_show_dialog=false\nclose\nrestart\nclose", {{"enable_esc_dialog", "true"}}),
              "> close\n> submit cb_show_dialog=false\n> close\n> restart\n> close\nThe menu closes.\n");
  }
  menu_folder = folder;
  const fs::path file = folder / "menu_settings.txt";
  const auto text = [](const fs::path& path) {
    std::ifstream in(path);
    return std::string(std::istreambuf_iterator<char>(in), {});
  };
  EXPECT_EQ(text(file), "return {enable_esc_dialog=\"false\"}\n");

  std::ofstream(file) << "enable_esc_dialog = maybe";
  EXPECT_NE(play("log error").find("can't be read; it is kept as"), std::string::npos);
  play("submit open_settings=true\nsubmit touch_gui=true");
  // The old setting is absent because its file could not be read; the session before this one had
  // already moved it away.
  EXPECT_EQ(text(file), "return {touch_gui=\"true\"}\n");
  EXPECT_EQ(text(file.string() + ".unreadable"), "enable_esc_dialog = maybe");
}

TEST_F(MenuTest, AFolderThatCantServeEndsTheStart) {
  play("submit tabs=2\nsubmit play=true");
  // The first is itself a world, the second a plain file, and the third would need a folder inside
  // that file.
  for (const char* const name : {"world", "world/world.sqlite", "world/world.sqlite/menu"}) {
    menu_folder = folder / name;
    EXPECT_THROW(play("form"), std::runtime_error) << name;
  }
}

}  // namespace
