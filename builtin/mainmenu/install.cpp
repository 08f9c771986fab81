// From the wish for a package to the download queue.
#include <algorithm>
#include <map>

#include "builtin/mainmenu/screens.h"

namespace mainmenu {
namespace {

using menu::Dependency;
using Needs = std::vector<Dependency>;

/// Tells the app that shows the menu to bring its advertisement.
constexpr const char* kAdvertSignal = "app://advert";

constexpr const char *kWhite = "#ffffff", *kBlue = "#7fd5ff", *kGreen = "#7fff7f", *kRed = "#ff7f7f";

/// Where packages of a type are installed; "" for a type that nobody knows.
std::string folder_of(std::string_view type) {
  return type == "mod" ? "mods" : type == "game" ? "games" : type == "txp" ? "textures" : "";
}
/// Whether a name may become part of a path.
bool is_safe(std::string_view name) {
  // The empty name needs its own test, since all_of accepts an empty range. "../../world" fails at
  // its first dot.
  return !name.empty() && std::ranges::all_of(name, [](char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
  });
}

/// Why a package can't be installed, or nothing.
std::string complaint(const Package& package) {
  // The type is looked at first, so a package with a bad type and a bad name is reported for its
  // type.
  if (folder_of(package.type).empty()) return "Unknown package type: " + package.type;
  return is_safe(package.name) ? "" : "Bad package name: " + package.name;
}

// Works through up to two questions to the outside. check() asks whether the package needs others
// at all; only then does resolve() ask what it needs in the selected game. Until that answer lies
// in needs_, form() shows nothing but "Loading...".
class InstallDialog final : public Screen {
 public:
  InstallDialog(Ui& ui, Package package) : Screen(ui, "install_dialog"), package_(std::move(package)) {}

  /// A package that needs nothing is fetched without a question.
  void check() {
    // No value means that the question failed. A package with a path is already installed, so its
    // reason is "update" instead of "new".
    const auto checked = [this](std::optional<bool> needs_others) {
      if (!needs_others) return fail();
      if (*needs_others) return resolve();
      fetch(package_.path.empty() ? "new" : "update");
      close();
    };
    // The callback holds a bare `this`, so it has to go through while_it_shows, which drops an
    // answer that comes after the dialog has gone.
    ui.outside.ask_whether_it_needs_others(package_, ui.while_it_shows<bool>(*this, checked));
  }

  Form form() override {
    const bool touch = ui.settings.get_bool("touch_gui", false);
    // With a width of 7 the list is 6.2 wide and each lower button 3. The second button starts at
    // 3.6 and ends at 6.6, just where the list ends (0.4 + 6.2).
    const double width = touch ? 14 : 7, list = width - 0.8, half = width / 2 - 0.5;
    Form form;
    form.version(3).size(width, 9.05).position(0.5, touch ? 0.5 : 0.55);
    if (touch) form.padding(0.01, 0.01);
    const Needs* const needs = this->needs();
    if (!needs) return form.label(0.4, 0.8, t("Loading..."));

    std::vector<std::string> games, cells;
    int selected = 0;
    for (const Package& game : this->games()) {
      games.push_back(title_of(game));
      // Rows of the dropdown count from 1, so the size after the push is this game's row. It stays
      // 0 without any game.
      if (game.name == selected_game()) selected = int(games.size());
    }
    for (const Dependency& need : *needs) {
      const auto [color, status] = status_of(need);
      // Four cells for each dependency, in step with the four table columns below: white, "press",
      // green, "Press by Bob".
      cells.insert(cells.end(), {kWhite, plain(need.name), color, status});
    }
    const std::string title = title_of(package_);
    // Counts only what a press on Install would fetch. Of one package to fetch, one installed, one
    // not found and one optional, that makes 1.
    const auto count = double(std::ranges::count_if(*needs, [&](auto& need) { return is_missing(need); }));
    return form.style("title", {{"border", "false"}})
        .button(0, 0, width, 0.8, "title", t("Install @1", title))
        .label(0.4, 1.3, t("Base Game:"))
        .dropdown(0.4, 1.5, list, 0.7, "selected_game", games, selected)
        .label(0.4, 2.7, t("Dependencies:"))
        .table_columns({"color", "text", "color", "text"})
        .table(0.4, 2.9, list, 3, "packages", cells)
        .checkbox(0.4, 6.3, "will_install_deps", t("Install missing dependencies"), with_dependencies_)
        .box(0.4, 6.7, list, 1.1, "#00000080")
        .textarea(0.5, 6.8, list - 0.2, 0.9, "", "",
                  with_dependencies_ ? t("@1 and @2 dependencies will be installed.", title, count)
                                     : t("@1 will be installed, and @2 dependencies will be skipped.", title, count))
        .button(0.4, 8, half, 0.8, "install_all", t("Install"))
        .button(width / 2 + 0.1, 8, half, 0.8, "cancel", t("Cancel"));
  }

  void on_fields(const Fields& fields) override {
    const auto box = fields.find("will_install_deps"), title = fields.find("selected_game");
    if (fields.contains("cancel")) return close();
    if (box != fields.end()) return void(with_dependencies_ = is_yes(box->second));
    if (fields.contains("install_all")) {
      fetch("new");
      // Dereferencing needs() relies on form(), which offers install_all only once needs() isn't
      // null.
      for (const Dependency& need : *needs())
        if (with_dependencies_ && is_missing(need)) ui.outside.download(*need.package, "dependency");
      return close();
    }
    // The dropdown sends back the text of a row, so this has to compare with title_of, just as
    // form() filled it.
    for (const Package& game : games())
      if (title != fields.end() && title_of(game) == title->second) {
        // Must come before resolve(), which learns the game from selected_game() and thereby from
        // this setting.
        ui.set("menu_last_game", game.name);
        return resolve();
      }
  }

 private:
  // Only the package itself goes through here. Dependencies are downloaded directly, so one
  // installation brings one advertisement.
  void fetch(const std::string& reason) {
    ui.outside.open_address(kAdvertSignal);
    ui.outside.download(package_, reason);
  }
  void fail() {
    // Closed before the message shows, so that its "ok" leads back to the screen behind this
    // dialog.
    close();
    ui.show(message_box(ui, "error_checking_deps",
                        t("Error getting dependencies for package @1", plain(package_.url_part))));
  }

  std::vector<Package> games() const {
    std::vector<Package> packages = installed_packages(ui);
    std::erase_if(packages, [](const Package& package) { return package.type != "game"; });
    return packages;
  }
  /// The one that was chosen last, else the first; "" without any.
  std::string selected_game() const {
    const std::vector<Package> games = this->games();
    // A game that was chosen once but is no longer installed isn't found, and the first one takes
    // its place.
    const auto last = std::ranges::find(games, ui.settings.get("menu_last_game"), &Package::name);
    return last != games.end() ? last->name : games.empty() ? "" : games[0].name;
  }

  /// Asks, once for each game, what the package needs there.
  void resolve() {
    const std::string game = selected_game();
    // The new entry has no value yet and marks the question as asked. A game that is chosen again
    // finds its entry and keeps the answer it has or waits for.
    if (!needs_.try_emplace(game).second) return;
    // The game is captured by value: the player may choose another before the answer comes, and it
    // must be filed under the one it was asked for.
    const auto resolved = [this, game](std::optional<Needs> needs) {
      if (!needs) return fail();
      // A dependency with a bad name, or whose package has a complaint, loses its package. It then
      // shows as "Not found" and is neither counted nor downloaded.
      for (Dependency& need : *needs)
        if (!is_safe(need.name) || (need.package && !complaint(*need.package).empty())) need.package.reset();
      needs_[game] = std::move(needs);
    };
    ui.outside.ask_what_it_needs(package_, game, ui.while_it_shows<Needs>(*this, resolved));
  }
  /// For the selected game; none while the repository thinks.
  const Needs* needs() const {
    const auto at = needs_.find(selected_game());
    // Null both when the game was never asked for and when its answer is still to come. The
    // pointer leads into the map, so it holds until that entry is written again.
    return at == needs_.end() || !at->second ? nullptr : &*at->second;
  }
  bool is_missing(const Dependency& need) const {
    return !need.installed && !need.optional && need.package && !ui.outside.is_queued(*need.package);
  }
  std::pair<const char*, std::string> status_of(const Dependency& need) const {
    // Comes before the test for a package, since an installed dependency may come without one.
    if (need.installed) return {kBlue, t("Already installed")};
    if (!need.package) return {kRed, t("Not found")};
    return {kGreen, t("@1 by @2", title_of(*need.package), plain(need.package->author))};
  }

  Package package_;
  bool with_dependencies_ = true;
  std::map<std::string, std::optional<Needs>> needs_;  // by game
};

void open_install_dialog(Ui& ui, const Package& package) {
  const auto dialog = std::make_shared<InstallDialog>(ui, package);
  // Shown before check(), whose answer counts only while the dialog shows.
  ui.show(dialog);
  dialog->check();
}

/// Something that the menu didn't install lies where the package would go.
class OverwriteDialog final : public Screen {
 public:
  OverwriteDialog(Ui& ui, Package package) : Screen(ui, "confirm_overwrite"), package_(std::move(package)) {}

  Form form() override {
    return Form()
        .version(6)
        .size(8, 3)
        .textarea(0.5, 0.5, 7, 1, "", "", t("\"@1\" already exists. Would you like to overwrite it?", package_.name))
        .button(0.5, 1.9, 3, 0.8, "overwrite", t("Overwrite"))
        .button(4.5, 1.9, 3, 0.8, "cancel", t("Cancel"));
  }
  void on_fields(const Fields& fields) override {
    const bool agrees = fields.contains("overwrite");
    // Closes first, so that the install dialog takes the place of this one instead of lying above
    // it.
    if (agrees || fields.contains("cancel")) close();
    if (agrees) open_install_dialog(ui, package_);
  }

 private:
  Package package_;
};

}  // namespace

void install_or_update_package(Ui& ui, Package package) {
  // Has to come first, because type and name become a path below, such as "mods/grapes".
  if (const std::string no = complaint(package); !no.empty()) throw std::invalid_argument(no);
  if (ui.outside.is_queued(package)) return;

  const bool has_game = std::ranges::count(ui.outside.packages(), std::string("game"), &Package::type) > 0;
  if (package.type == "mod" && !has_game)
    return ui.show(message_box(ui, "install_game", t("You need to install a game before you can install a mod")));
  // A package with a path is one that the menu knows as installed. Updating it is expected to
  // replace its folder, so nothing is asked.
  if (package.path.empty() && ui.outside.file_exists(folder_of(package.type) + '/' + package.name))
    return ui.show(std::make_shared<OverwriteDialog>(ui, std::move(package)));
  open_install_dialog(ui, package);
}

}  // namespace mainmenu
