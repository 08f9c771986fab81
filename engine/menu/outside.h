#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine::menu {

class Screen;
class Ui;

/// A package, installed or in the repository.
struct Package {
  std::string type{};  // game, txp (a texture pack), mod or modpack
  std::string name{}, title{}, author{}, description{};
  std::string path{};                // where it is installed; empty when it isn't
  std::string url_part{};            // what the repository knows it by
  std::vector<std::string> needs{};  // others that it doesn't run without
  std::vector<std::string> uses{};   // and those that it uses where they are
  bool removable = false;            // players may change its folder
  bool has_update = false;           // the repository has a newer release
};

/// What a package needs, as the repository sees it for one game.
struct Dependency {
  std::string name{};
  bool installed = false, optional = false;
  std::optional<Package> package{};  // that would serve
};

/// All that there is around the menu. A part that nothing real stands behind is empty.
class Outside {
 public:
  virtual ~Outside() = default;

  // The app that shows the menu.
  /// Asks for a web address to be opened. There is no answer to it.
  virtual void open_address(const std::string& address) = 0;
  virtual void close_menu() = 0;
  virtual void keep_setting(const std::string& /*key*/, const std::string& /*value*/) {}

  // Worlds, by name.
  virtual std::vector<std::string> worlds() { return {}; }
  /// Whether worlds and settings are still there when the menu has gone.
  virtual bool keeps_worlds() { return false; }
  /// Makes it when there is none of that name.
  virtual void play(const std::string& /*world*/) {}
  virtual void delete_world(const std::string& /*world*/) {}

  // Installed packages, in any order; what else lies in the folder that holds `games`, `mods` and `textures`.
  virtual std::vector<Package> packages() { return {}; }
  virtual bool file_exists(const std::string& /*path*/) { return false; }

  // Dialogs that others bring; none where there is no such dialog.
  using Dialog = std::shared_ptr<Screen>;
  /// For all packages, or to install or update this one.
  virtual Dialog package_browser(Ui&, const Package* /*wanted*/) { return {}; }
  virtual Dialog rename_dialog(Ui&, const Package&) { return {}; }
  virtual Dialog delete_dialog(Ui&, const Package&) { return {}; }

  // The repository. It answers when it likes, and with nothing when it could not be asked.
  template <class T>
  using Answer = std::function<void(std::optional<T>)>;
  virtual void ask_whether_it_needs_others(const Package&, const Answer<bool>& answer) { answer({}); }
  virtual void ask_what_it_needs(const Package&, const std::string& /*game*/,
                                 const Answer<std::vector<Dependency>>& answer) {
    answer({});
  }

  // What waits to be fetched from it. The reason is `new`, `update` or `dependency`.
  struct Download {
    Package package;
    std::string reason;
  };
  virtual void download(const Package& package, const std::string& reason) { downloads_.push_back({package, reason}); }
  /// Whether something is on its way into this package's folder.
  virtual bool is_queued(const Package& package) {
    return std::ranges::any_of(downloads_, [&](const Download& download) {
      return download.package.type == package.type && download.package.name == package.name;
    });
  }

 private:
  std::vector<Download> downloads_;
};

}  // namespace engine::menu
