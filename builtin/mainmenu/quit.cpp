/*
 * Asks whether the menu should really close. The main screen shows this dialog only while
 * enable_esc_dialog is on, and the box in it writes the same setting, so the player can get rid of
 * the question here.
 */
#include "builtin/mainmenu/screens.h"

namespace mainmenu {
namespace {

/// Asks before the menu closes, and can switch itself off.
class QuitDialog final : public Screen {
 public:
  explicit QuitDialog(Ui& ui) : Screen(ui, "dlg_exit") {}

  Form form() override {
    return Form()
        .version(10)
        .size(10, 3.6)
        .style_type("label", {{"font", "bold"}})
        .style("btn_quit_confirm_yes", {{"bgcolor", "red"}})
        .label(0.5, 0.6, t("Are you sure you want to quit?"))
        .checkbox(0.5, 1.4, "cb_show_dialog", t("Always show this dialog."),
                  ui.settings.get_bool("enable_esc_dialog", true))
        .button(0.5, 2.3, 3, 0.8, "btn_quit_confirm_cancel", t("Cancel"))
        .button(6.5, 2.3, 3, 0.8, "btn_quit_confirm_yes", t("Quit"))
        .set_focus("btn_quit_confirm_yes");
  }
  void on_fields(const Fields& fields) override {
    if (const auto box = fields.find("cb_show_dialog"); box != fields.end()) {
      // Stored at once and without closing, so the change stays even when the player then cancels.
      set_flag(ui, "enable_esc_dialog", box->second);
    } else if (fields.contains("btn_quit_confirm_yes")) {
      // The dialog goes first, then the menu as a whole.
      close();
      ui.outside.close_menu();
    } else if (fields.contains("btn_quit_confirm_cancel")) {
      close();
    }
  }
};

}  // namespace

std::shared_ptr<Screen> quit_dialog(Ui& ui) { return std::make_shared<QuitDialog>(ui); }

}  // namespace mainmenu
