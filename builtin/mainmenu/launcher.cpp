// The first tab: three large buttons, whose texts are the same in every language.
#include "builtin/mainmenu/screens.h"

namespace mainmenu {
namespace {

// `name` is the field that a press sends, `tab` the name of the tab that it opens.
struct Button {
  std::string_view name, text, tab;
  double x, y;
};
// The last strings must equal the names that the tabs give to Tab, such as "local" for the worlds.
// Those stay fixed while captions are translated.
constexpr Button kButtons[] = {
    {"btn_singleplayer", "SINGLEPLAYER", "local", 1.5, 2},
    {"btn_multiplayer", "MULTIPLAYER", "online", 8, 2},
    {"btn_content", "MODS", "content", 4.75, 4},
};

class Launcher final : public Tab {
 public:
  explicit Launcher(TabView& main_screen) : Tab("Menu"), main_screen_(main_screen) {}

  std::string caption() override { return "Menu"; }
  Form form() override {
    Form form;
    form.box(0, 0, 15.5, 7.1, "#80808040").box(0.5, 0.5, 14.5, 6.1, "#00000080");
    // The frame stands out by 0.1 on each side: 6 + 0.2 is 6.2 wide, 1.2 + 0.2 is 1.4 high.
    for (const Button& button : kButtons)
      form.box(button.x - 0.1, button.y - 0.1, 6.2, 1.4, "#80808080")
          .button(button.x, button.y, 6, 1.2, button.name, button.text);
    return form;
  }
  void on_fields(const Fields& fields) override {
    for (const Button& button : kButtons)
      if (fields.contains(std::string(button.name))) return main_screen_.set_tab(button.tab);
  }

 private:
  // Owns this tab, so the reference holds as long as the tab lives.
  TabView& main_screen_;
};

}  // namespace

std::unique_ptr<Tab> launcher_tab(Ui& ui, TabView& main_screen) {
  ui.log.action("TAB_LAUNCHER LOADED - MOD DOWNLOAD REDIRECT ACTIVE");
  return std::make_unique<Launcher>(main_screen);
}

}  // namespace mainmenu
