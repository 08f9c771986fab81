/*
 * Puts the main screen together from its five tabs and a settings button, and shows it. Leaving
 * the screen closes the menu, or first asks when the player has switched that on.
 */
#include "builtin/mainmenu/screens.h"

namespace mainmenu {
namespace {

class MainScreen final : public TabView {
 public:
  explicit MainScreen(Ui& ui) : TabView(ui, "maintab", 15.5, 7.1) {
    add(launcher_tab(ui, *this));
    add(worlds_tab(ui));
    add(online_tab());
    add(content_tab(ui));
    add(about_tab());
    end_button = {
        .name = "open_settings", .image = image("settings_btn.png"), .tooltip = t("Settings"), .on_press = [&ui] {
          ui.show(settings_dialog(ui));
        }};
  }

  void on_quit() override {
    // An unset flag counts as false, so by default the menu closes without a question.
    if (ui.settings.get_bool("enable_esc_dialog", false)) return ui.show(quit_dialog(ui));
    ui.outside.close_menu();
  }
};

}  // namespace

void open(Ui& ui) { ui.show(std::make_shared<MainScreen>(ui)); }

}  // namespace mainmenu
