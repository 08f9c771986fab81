#include <algorithm>

#include "builtin/mainmenu/screens.h"
#include "engine/forms/answer.h"

namespace mainmenu {
namespace {

class Worlds final : public Tab {
 public:
  explicit Worlds(Ui& ui) : Tab("local"), ui_(ui) {}

  std::string caption() override { return t("Worlds"); }
  Form form() override {
    const std::vector<std::string> worlds = ui_.outside.worlds();
    std::vector<std::string> names;
    for (const std::string& world : worlds) names.push_back(plain(world));
    Form form;
    form.label(0.5, 0.6, t("Select World:"))
        .text_list(0.5, 1, 14.5, 4, "worlds", names, int(selected(worlds)) + 1)
        .button(11, 5.8, 4, 0.9, "play", t("Play"));
    if (!ui_.outside.keeps_worlds())
      form.label(0.5, 6.2, t("Worlds and settings are gone at the end; start with --menu FOLDER to keep them there."));
    return form;
  }
  void on_fields(const Fields& fields) override {
    const std::vector<std::string> worlds = ui_.outside.worlds();
    if (const auto list = fields.find("worlds"); list != fields.end()) {
      const auto click = row_click(list->second);
      if (click && size_t(click->row) <= worlds.size()) world_ = worlds[size_t(click->row) - 1];
    } else if (fields.contains("play") && !worlds.empty()) {
      ui_.outside.play(worlds[selected(worlds)]);
    }
  }

 private:
  /// The first where none was chosen, or it has gone.
  size_t selected(const std::vector<std::string>& worlds) const {
    const auto found = std::ranges::find(worlds, world_);
    return found == worlds.end() ? 0 : size_t(found - worlds.begin());
  }

  Ui& ui_;
  std::string world_;
};

}  // namespace

std::unique_ptr<Tab> worlds_tab(Ui& ui) { return std::make_unique<Worlds>(ui); }

}  // namespace mainmenu
