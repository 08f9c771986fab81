#pragma once
#include "builtin/mainmenu/mainmenu.h"
#include "engine/base/text.h"
#include "engine/menu/tab_view.h"

namespace mainmenu {

using namespace engine;
using menu::Outside, menu::Package, menu::Screen, menu::Tab, menu::TabView, menu::Ui;

inline const Translator t("mainmenu");

std::unique_ptr<Tab> launcher_tab(Ui& ui, TabView& main_screen);
std::unique_ptr<Tab> worlds_tab(Ui& ui);
std::unique_ptr<Tab> online_tab();
std::unique_ptr<Tab> content_tab(Ui& ui);
std::unique_ptr<Tab> about_tab();

std::shared_ptr<Screen> quit_dialog(Ui& ui);
std::shared_ptr<Screen> settings_dialog(Ui& ui);

/// The images of the menu itself.
inline std::string image(std::string_view name) { return "textures/base/pack/" + std::string(name); }

/// A check box says `true` or `false`; anything else counts as the latter.
inline void set_flag(Ui& ui, const std::string& key, const std::string& ticked) {
  ui.set(key, is_yes(ticked) ? "true" : "false");
}

/// A text from outside without colours, marks and control characters.
std::string plain(std::string_view text);
/// Its name when it has none.
std::string title_of(const Package& package);
/// Games, then texture packs, then mods and modpacks, each by title.
std::vector<Package> installed_packages(Ui& ui);

}  // namespace mainmenu
