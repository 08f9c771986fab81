/*
 * Shows a check box for each row of kFlags and stores a change as soon as it arrives, so Back has
 * nothing left to save. The key serves as field name and as setting alike.
 */
#include "builtin/mainmenu/screens.h"

namespace mainmenu {
namespace {

struct Flag {
  const char *key, *label;
};
constexpr Flag kFlags[] = {
    {"enable_esc_dialog", "Ask before the menu closes"},
    {"packvault_enable_updates_indicator", "Count the updates for mods in their tab's name"},
    {"show_technical_names", "List packages by their technical names"},
    {"touch_gui", "Make dialogs large enough for fingers"},
};

class SettingsDialog final : public Screen {
 public:
  explicit SettingsDialog(Ui& ui) : Screen(ui, "settings") {}

  Form form() override {
    Form form;
    form.version(6).size(10, 6);
    double y = 0;
    // y grows before it is used, so the four boxes stand at 1, 2, 3 and 4. A fifth would run into
    // the button at 4.8.
    for (const auto& [key, label] : kFlags) form.checkbox(0.5, y += 1, key, t(label), ui.settings.get_bool(key, false));
    return form.button(3.5, 4.8, 3, 0.8, "back", t("Back"));
  }
  void on_fields(const Fields& fields) override {
    for (const Flag& flag : kFlags)
      if (const auto box = fields.find(flag.key); box != fields.end()) set_flag(ui, flag.key, box->second);
    if (fields.contains("back")) close();
  }
};

}  // namespace

std::shared_ptr<Screen> settings_dialog(Ui& ui) { return std::make_shared<SettingsDialog>(ui); }

}  // namespace mainmenu
