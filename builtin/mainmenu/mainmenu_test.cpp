/*
 * Drives the menu as a player would: a test submits a field, then checks the form, the name of the
 * screen on top, or what the outside was asked to do. Around records those wishes and keeps the
 * callbacks of both questions, so a test decides when, how often and with what they are answered.
 * Browser leads into the installation, as its button calls install_or_update_package. The fixture
 * can open the menu anew with start(), which carries over nothing but the kept settings and the
 * state of Around.
 */
#include "builtin/mainmenu/mainmenu.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

using menu::Dependency, menu::Package, menu::Screen, menu::Ui;

/// What stands around the menu in these tests, and in `heard` what the menu wanted of it.
class Around final : public menu::Outside {
 public:
  std::vector<std::string> heard;
  // One game is there from the start, since without any a mod is refused before a question is
  // asked.
  std::vector<Package> installed{{.type = "game", .name = "tarnwick_game", .title = "Tarnwick Game"}};
  std::set<std::string> files;
  // Outlives each Ui, so start() can give the settings to the next one.
  std::map<std::string, std::string> kept;
  Package offer;  // in the package browser
  // The latest callback. Tests call it by hand, also too late or without a value.
  Answer<bool> whether;
  std::map<std::string, Answer<std::vector<Dependency>>> what;  // by game

  void open_address(const std::string& address) override { heard.push_back("open " + address); }
  void close_menu() override { heard.push_back("close"); }
  void keep_setting(const std::string& key, const std::string& value) override { kept[key] = value; }
  std::vector<Package> packages() override { return installed; }
  bool file_exists(const std::string& path) override { return files.contains(path); }
  void ask_whether_it_needs_others(const Package&, const Answer<bool>& answer) override { whether = answer; }
  void ask_what_it_needs(const Package&, const std::string& game,
                         const Answer<std::vector<Dependency>>& answer) override {
    what[game] = answer;
  }
  void download(const Package& package, const std::string& reason) override {
    heard.push_back(reason + ' ' + package.name);
    // Passed on because is_queued isn't overridden here, and the tests need a downloaded package
    // to count as queued.
    Outside::download(package, reason);
  }
  Dialog package_browser(Ui& ui, const Package* wanted) override;
};

/// Offers one package.
class Browser final : public Screen {
 public:
  Browser(Ui& ui, Package package) : Screen(ui, "browser"), package_(std::move(package)) {}
  Form form() override { return Form().label(0, 0, package_.name).button(0, 1, 2, 1, "get", "Get"); }
  // Doesn't look at the fields, since "get" is the only one that the form can send.
  void on_fields(const Fields&) override { mainmenu::install_or_update_package(ui, package_); }

 private:
  Package package_;
};
// Without a wanted package the browser is opened for all, and offers what the test has put into
// `offer`.
menu::Outside::Dialog Around::package_browser(Ui& ui, const Package* wanted) {
  heard.push_back("browse " + (wanted ? wanted->name : "all"));
  return std::make_shared<Browser>(ui, wanted ? *wanted : offer);
}

class MainMenuTest : public testing::Test {
 protected:
  MainMenuTest() { start(); }
  /// Opens the menu with the settings that it has kept.
  void start() {
    Settings settings;
    for (const auto& [key, value] : around.kept) settings.set(key, value);
    ui = std::make_unique<Ui>(around, settings);
    mainmenu::open(*ui);
    // Empties the log, where the launcher tab has already written a line, so that a test finds
    // only its own.
    ui->log.take();
  }
  void answer(const std::string& field, const std::string& value = "true") {
    // submit() returns an empty string for fields that it accepts and a complaint otherwise.
    EXPECT_EQ(ui->submit({{field, value}}), "") << ui->name();
  }
  void press_get(const Package& package) {
    around.offer = package;
    ui->show(around.package_browser(*ui, nullptr));
    // Opening the browser was heard as "browse all"; only what the press causes should remain.
    around.heard.clear();
    answer("get");
  }
  /// Whether one of the form's texts is this.
  testing::AssertionResult shows(const std::string& text) {
    const std::string form = ui->form();
    for (const FormElement& element : parse_form(form))
      for (const auto& list : element.lists)
        if (std::ranges::count(list, text) || join(list, ",") == text) return testing::AssertionSuccess();
    return testing::AssertionFailure() << '"' << text << "\" isn't in " << ui->name() << ": " << form;
  }
  bool has(const std::string& field) {
    return std::ranges::count(form_fields(parse_form(ui->form())), field, &FormField::name) > 0;
  }
  std::string value(const std::string& field) {
    for (const FormField& each : form_fields(parse_form(ui->form())))
      if (each.name == field) return each.value;
    // A sentence instead of an empty string, so that a comparison fails and says why.
    return "there is no " + field;
  }
  using Heard = std::vector<std::string>;

  // Declared before `ui`, and so destroyed after it, because the Ui refers to it.
  Around around;
  std::unique_ptr<Ui> ui;
};

const Package kGrapes{.type = "mod", .name = "grapes", .title = "Grapes", .url_part = "ann/grapes"};
const Package kPress{.type = "mod", .name = "press", .title = "Press", .author = "Bob"};
const Package kWine{.type = "mod", .name = "wine", .title = "Wine", .author = "Cid"};
// One for each case: to be fetched, installed already, not found, and optional. Only the press
// counts as missing.
const std::vector<Dependency> kNeeds{{.name = "press", .package = kPress},
                                     {.name = "barrel", .installed = true},
                                     {.name = "cellar"},
                                     {.name = "wine", .optional = true, .package = kWine}};

TEST_F(MainMenuTest, OpensOnThreeButtonsInEveryLanguage) {
  for (const auto& [button, tab] :
       {std::pair("btn_singleplayer", "2"), {"btn_multiplayer", "3"}, {"btn_content", "4"}}) {
    EXPECT_TRUE(shows("SINGLEPLAYER") && shows("MULTIPLAYER") && shows("MODS"));
    answer(button);
    // Tabs count from 1 and the launcher is the first, so its buttons lead to 2, 3 and 4.
    EXPECT_EQ(value("tabs"), tab);
    start();
  }
  ui->language = "de";
  ui->translations.add("de", "mainmenu", "Settings", "Einstellungen");
  ui->translations.add("de", "mainmenu", "SINGLEPLAYER", "ALLEIN");
  EXPECT_TRUE(shows("Einstellungen"));
  // Stays as it is despite the translation above, because the launcher never passes its texts
  // through t().
  EXPECT_TRUE(shows("SINGLEPLAYER"));
  // There are five tabs, so 0, 6 and -1 lie outside, and the other two are no usable numbers. The
  // first tab stays open each time.
  for (const char* const tab : {"0", "6", "-1", "x", "1e300"}) answer("tabs", tab);
  EXPECT_EQ(value("tabs"), "1");
}

TEST_F(MainMenuTest, AsksBeforeItClosesWhereThatIsSwitchedOn) {
  ui->press_back();
  // The exchange empties the list while it compares, so later checks start from nothing.
  EXPECT_EQ(std::exchange(around.heard, {}), Heard{"close"});

  answer("open_settings");
  answer("enable_esc_dialog");
  answer("back");
  ui->press_back();
  EXPECT_EQ(ui->name(), "dlg_exit");
  EXPECT_NE(ui->submit({{"btn_content", "true"}}), "");  // on the screen behind
  // Going back from the question only closes the question; the menu stays.
  ui->press_back();
  EXPECT_EQ(ui->name(), "maintab");
  EXPECT_EQ(around.heard, Heard());

  ui->press_back();
  answer("cb_show_dialog", "false");
  EXPECT_EQ(value("cb_show_dialog"), "false");
  answer("btn_quit_confirm_cancel");
  EXPECT_EQ(around.heard, Heard());
  // The new Ui knows only kept settings, so closing without a question proves that the unticked
  // box was stored.
  start();
  ui->press_back();
  EXPECT_EQ(around.heard, Heard{"close"});
}

TEST_F(MainMenuTest, CountsUpdatesAndBrowsesForThem) {
  for (const char* const name : {"one", "two", "three"})
    around.installed.push_back({.type = "mod", .name = name, .has_update = true});
  answer("btn_content");
  EXPECT_TRUE(shows("Mods"));
  EXPECT_TRUE(shows("Browse online mods [3]"));
  ui->set("packvault_enable_updates_indicator", "true");
  EXPECT_TRUE(shows("Mods [3]"));

  // The game is in the first row, and it has no update.
  EXPECT_FALSE(has("btn_mod_mgr_update"));  // for the game
  // By title the rows are the game, "one", "three" and "two", so row 3 is "three".
  answer("pkglist", "CHG:3:2");
  answer("btn_mod_mgr_update");
  EXPECT_EQ(std::exchange(around.heard, {}), Heard{"browse three"});
  ui->press_back();
  answer("btn_packvault");
  EXPECT_EQ(around.heard, (Heard{"open https://packvault.example/", "browse all"}));
}

TEST_F(MainMenuTest, TellsWhatIsInstalled) {
  around.installed = {{.type = "modpack", .name = "zoo", .title = "animals", .removable = true},
                      {.type = "mod", .name = "grapes", .description = " ", .needs = {"press"}, .uses = {"wine"}},
                      {.type = "txp", .name = "bright", .title = "Bright", .path = "textures/bright"},
                      {.type = "game", .name = "tarnwick_game", .title = "Tarnwick Game"}};
  around.files = {"textures/bright/screenshot.jpg"};
  answer("btn_content");
  // The game comes first, then the textures, then both others by title. The modpack counts as
  // "animals" and not as "zoo", while "grapes" has no title and goes by its name.
  EXPECT_TRUE(shows("0,Tarnwick Game,0,Bright,0,animals,0,grapes"));
  answer("pkglist", "2");
  EXPECT_TRUE(shows("textures/bright/screenshot.jpg"));
  answer("pkglist", "3");
  EXPECT_TRUE(has("btn_mod_mgr_rename_modpack") && has("btn_mod_mgr_delete_mod"));
  answer("btn_mod_mgr_delete_mod");  // nobody brings such a dialog
  EXPECT_EQ(ui->name(), "maintab");
  answer("pkglist", "4");
  EXPECT_FALSE(has("btn_mod_mgr_delete_mod"));
  // A description of blanks counts as none.
  EXPECT_TRUE(shows("No package description available\n\nDependencies:\npress\n\nOptional dependencies:\nwine"));
  // One row past the end: nothing is chosen, so no description shows.
  answer("pkglist", "DCL:5");
  EXPECT_EQ(ui->form().find("textarea["), std::string::npos);
}

TEST_F(MainMenuTest, ADoubleClickPutsTexturesToUseOrAway) {
  around.installed.push_back({.type = "txp", .name = "bright", .path = "textures/bright"});
  answer("btn_content");
  answer("pkglist", "DCL:2");
  // After this the setting can only come from what was kept.
  start();
  EXPECT_EQ(ui->settings.get("texture_path"), "textures/bright");
  answer("btn_content");
  // A single click chooses the row without switching the textures; the double click below does
  // that.
  answer("pkglist", "CHG:2");
  EXPECT_TRUE(has("btn_mod_mgr_disable_txp"));
  answer("pkglist", "DCL:2");
  EXPECT_EQ(ui->settings.get("texture_path"), "");
}

// ---- Installing

TEST_F(MainMenuTest, InstallsAPackageWithWhatItNeeds) {
  press_get(kGrapes);
  EXPECT_TRUE(shows("Loading..."));
  around.whether(true);
  // The first answer only leads to the second question, which is still open.
  EXPECT_TRUE(shows("Loading..."));
  around.what["tarnwick_game"](kNeeds);
  EXPECT_TRUE(shows("Install Grapes"));
  EXPECT_TRUE(
      shows("#ffffff,press,#7fff7f,Press by Bob,#ffffff,barrel,#7fd5ff,Already installed,#ffffff,cellar,"
            "#ff7f7f,Not found,#ffffff,wine,#7fff7f,Wine by Cid"));
  EXPECT_TRUE(shows("Grapes and 1 dependencies will be installed."));
  answer("will_install_deps", "false");
  EXPECT_TRUE(shows("Grapes will be installed, and 1 dependencies will be skipped."));
  answer("will_install_deps");
  // Ticking the box must not fetch anything before the button is pressed.
  EXPECT_EQ(around.heard, Heard());
  answer("install_all");
  EXPECT_EQ(std::exchange(around.heard, {}), (Heard{"open app://advert", "new grapes", "dependency press"}));
  // The dialog has closed, so its button is no longer accepted.
  EXPECT_NE(ui->submit({{"install_all", "true"}}), "");
  EXPECT_EQ(ui->name(), "browser");

  // Another that needs the press too.
  press_get({.type = "mod", .name = "apples", .title = "Apples"});
  around.whether(true);
  around.what["tarnwick_game"](kNeeds);
  answer("install_all");
  // The press is queued since the first installation and isn't fetched again.
  EXPECT_EQ(around.heard, (Heard{"open app://advert", "new apples"}));
}

TEST_F(MainMenuTest, WhatNeedsNothingComesWithoutAQuestion) {
  press_get(kGrapes);
  around.whether(false);
  EXPECT_EQ(ui->name(), "browser");
  EXPECT_EQ(around.heard, (Heard{"open app://advert", "new grapes"}));
  press_get(kGrapes);
  // The grapes are queued by now, so the press on the button does nothing.
  EXPECT_EQ(around.heard, Heard());
  EXPECT_EQ(ui->name(), "browser");

  // With a path the package counts as installed, which turns the reason into "update".
  press_get({.type = "mod", .name = "press", .path = "mods/press"});
  around.whether(false);
  EXPECT_EQ(around.heard, (Heard{"open app://advert", "update press"}));
}

TEST_F(MainMenuTest, NothingIsFetchedForAnAnswerThatComesTooLateOrNotAtAll) {
  press_get(kGrapes);
  ui->press_back();
  around.whether(false);
  EXPECT_EQ(ui->name(), "browser");

  press_get(kGrapes);
  around.whether(true);
  // Copied, so that it can be called twice: in time with an answer, then after the dialog was
  // cancelled. The late failure must not bring up a message.
  const auto late = around.what["tarnwick_game"];
  late(kNeeds);
  answer("cancel");
  late(std::nullopt);
  EXPECT_EQ(ui->name(), "browser");

  // Either question can fail, and both failures have to end in the same message.
  for (const bool second_question : {false, true}) {
    press_get(kGrapes);
    if (second_question) {
      around.whether(true);
      around.what["tarnwick_game"](std::nullopt);
    } else {
      around.whether(std::nullopt);
    }
    EXPECT_EQ(ui->name(), "error_checking_deps");
    EXPECT_TRUE(shows("Error getting dependencies for package ann/grapes"));
    answer("ok");
    EXPECT_EQ(ui->name(), "browser");
  }

  around.installed.clear();
  press_get(kGrapes);
  EXPECT_EQ(ui->name(), "install_game");
  EXPECT_EQ(around.heard, Heard());

  const auto whether = around.whether;
  // A callback may outlive the whole menu, and calling it must then have no effect.
  ui.reset();  // the menu has gone
  whether(false);
  EXPECT_EQ(around.heard, Heard());
}

TEST_F(MainMenuTest, WhatAPackageNeedsDependsOnTheGame) {
  around.installed.push_back({.type = "game", .name = "another", .title = "Another Game"});
  press_get(kGrapes);
  around.whether(true);
  // The braces make an empty optional, a failed answer, and not an empty list. The list of nothing
  // is written out with its type further down.
  around.what["another"]({});
  EXPECT_EQ(ui->name(), "error_checking_deps");
  answer("ok");

  press_get(kGrapes);
  around.whether(true);
  around.what["another"](std::vector<Dependency>());
  // No game was chosen before, so the first by title is selected.
  EXPECT_EQ(value("selected_game"), "Another Game");
  EXPECT_TRUE(shows("Grapes and 0 dependencies will be installed."));
  answer("selected_game", "Tarnwick Game");
  // The answer for one game says nothing about another, so a second question is on its way.
  EXPECT_TRUE(shows("Loading..."));
  around.what["tarnwick_game"](kNeeds);
  EXPECT_TRUE(shows("Grapes and 1 dependencies will be installed."));

  start();
  press_get(kGrapes);
  around.whether(true);
  around.what["tarnwick_game"](kNeeds);
  // The choice was kept as menu_last_game and now wins over the first by title.
  EXPECT_EQ(value("selected_game"), "Tarnwick Game");
}

TEST_F(MainMenuTest, AsksBeforeItOverwritesAFolder) {
  // The folder exists while the package has no path, which is what brings up the question.
  around.files = {"mods/grapes"};
  press_get(kGrapes);
  EXPECT_EQ(ui->name(), "confirm_overwrite");
  answer("cancel");
  EXPECT_EQ(ui->name(), "browser");
  answer("get");
  answer("overwrite");
  around.whether(false);
  EXPECT_EQ(around.heard, (Heard{"open app://advert", "new grapes"}));
}

TEST_F(MainMenuTest, APackageCanSayWhatItLikes) {
  for (const auto& [type, name, error] : {std::tuple("mod", "../../world", "Bad package name: ../../world"),
                                          {"mod", "", "Bad package name: "},
                                          {"shader", "grapes", "Unknown package type: shader"}}) {
    press_get({.type = type, .name = name});
    EXPECT_EQ(ui->name(), "browser");
    // The exception ends as a single error in the log, and the browser stays on top.
    const auto log = ui->log.take();
    ASSERT_EQ(log.size(), 1u);
    EXPECT_EQ(log[0].text, error);
    EXPECT_EQ(log[0].level, Level::error);
  }

  // Holds placeholders, markup, form syntax and a byte that is in no valid UTF-8. All but that
  // byte must show up as plain text, and no button "own" may come of it.
  const std::string title = "$2 @2 <b>]button[0,0;1,1;own;x]\xFF{]button[0,0;1,1;own;x]}";
  press_get({.type = "mod", .name = "grapes", .title = title});
  around.whether(true);
  around.what["tarnwick_game"](
      std::vector<Dependency>{{.name = "press", .package = Package{.type = "mod", .name = "..", .title = title}}});
  // The package is named "..", so it is dropped from the dependency, which leaves nothing to count
  // or to fetch.
  EXPECT_TRUE(shows("Not found"));
  EXPECT_TRUE(shows("$2 @2 <b>]button[0,0;1,1;own;x]{]button[0,0;1,1;own;x]} and 0 dependencies will be installed."));
  EXPECT_FALSE(has("own"));
  answer("install_all");
  EXPECT_EQ(around.heard, (Heard{"open app://advert", "new grapes"}));
}

}  // namespace
