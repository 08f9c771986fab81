/*
 * Lists the worlds and lets the player play, delete or create one. The tab fetches the list anew
 * for each form and each event, and remembers the chosen world by name, so the choice survives
 * when rows move. Its two dialogs work on their own: one checks a name before it plays the new
 * world, the other asks before it deletes.
 */
#include <algorithm>

#include "builtin/mainmenu/screens.h"
#include "engine/forms/answer.h"

namespace mainmenu {
namespace {

/// Asks for a new world's name, and goes there.
class NewWorld final : public Screen {
 public:
  explicit NewWorld(Ui& ui) : Screen(ui, "new_world") {}

  Form form() override {
    return Form()
        .version(6)
        .size(8, 3.6)
        .field(0.5, 0.9, 7, 0.8, "name", t("Name of the new world:"), name_)
        .field_close_on_enter("name", false)
        .label(0.5, 2, colorize("#ff9f8f", complaint_))
        .button(0.5, 2.4, 3.3, 0.8, "create", t("Create"))
        .button(4.2, 2.4, 3.3, 0.8, "cancel", t("Cancel"))
        .set_focus("name");
  }
  void on_fields(const Fields& fields) override {
    if (fields.contains("cancel")) return close();
    const auto name = fields.find("name");
    if (name == fields.end() || (!fields.contains("create") && !fields.contains("key_enter"))) return;
    // Kept even when it is refused, so the field shows it again for correction.
    name_ = trim(name->second);
    complaint_ = complaint();
    if (!complaint_.empty()) return;
    close();
    ui.outside.play(name_);
  }

 private:
  /// Its folder is called the same.
  std::string complaint() const {
    if (name_.empty()) return t("It needs a name.");
    // Counts bytes, not letters: 31 letters of two bytes each make 62 and are too long.
    if (name_.size() > 60) return t("That name is too long.");
    // The first test rules out "." and "..", the second any name that plain() would change.
    if (name_[0] == '.' || plain(name_) != name_ || name_.find_first_of("/\\:*?\"<>|\n") != name_.npos)
      return t("Letters, numbers and blanks make a name.");
    const std::vector<std::string> worlds = ui.outside.worlds();
    // "Home" and "home" count as the same, as they would share a folder where the file system
    // ignores case.
    const bool is_taken = std::ranges::any_of(worlds, [&](auto& world) { return lower(world) == lower(name_); });
    return is_taken ? t("There is a world of that name.") : "";
  }

  std::string name_, complaint_;
};

class DeleteWorld final : public Screen {
 public:
  // Keeps the name as the outside knows it; only the question shows it through plain().
  DeleteWorld(Ui& ui, std::string world) : Screen(ui, "delete_world"), world_(std::move(world)) {}

  Form form() override {
    return Form()
        .version(6)
        .size(8, 3)
        .textarea(0.5, 0.5, 7, 1.2, "", "", t("Delete the world \"@1\" with all that was built there?", plain(world_)))
        .style("delete", {{"bgcolor", "red"}})
        .button(0.5, 1.9, 3.3, 0.8, "delete", t("Delete"))
        .button(4.2, 1.9, 3.3, 0.8, "cancel", t("Cancel"))
        .set_focus("cancel");
  }
  void on_fields(const Fields& fields) override {
    const bool agrees = fields.contains("delete");
    if (agrees || fields.contains("cancel")) close();
    if (agrees) ui.outside.delete_world(world_);
  }

 private:
  std::string world_;
};

class Worlds final : public Tab {
 public:
  explicit Worlds(Ui& ui) : Tab("local"), ui_(ui) {}

  std::string caption() override { return t("Worlds"); }
  Form form() override {
    const std::vector<std::string> worlds = ui_.outside.worlds();
    std::vector<std::string> names;
    // Only for showing. The order stays that of `worlds`, so a row leads back to the real name.
    for (const std::string& world : worlds) names.push_back(plain(world));
    Form form;
    // Rows count from 1: the second world has index 1 and is row 2.
    form.label(0.5, 0.6, t("Select World:"))
        .text_list(0.5, 1, 14.5, 4, "worlds", names, int(selected(worlds)) + 1)
        .button(11, 5.8, 4, 0.9, "play", t("Play"));
    // Without lasting worlds there is nothing to manage, so a hint takes the place of both
    // buttons.
    if (ui_.outside.keeps_worlds())
      form.button(0.5, 5.8, 3, 0.9, "delete", t("Delete")).button(3.8, 5.8, 3, 0.9, "new", t("New"));
    else
      form.label(0.5, 6.2, t("Worlds and settings are gone at the end; start with --menu FOLDER to keep them there."));
    return form;
  }
  void on_fields(const Fields& fields) override {
    const std::vector<std::string> worlds = ui_.outside.worlds();
    if (const auto list = fields.find("worlds"); list != fields.end()) {
      const auto click = row_click(list->second);
      // The list may have become shorter since the form was drawn, so a row past its end is
      // ignored.
      if (!click || size_t(click->row) > worlds.size()) return;
      world_ = worlds[size_t(click->row) - 1];
      if (click->twice) ui_.outside.play(world_);
    } else if (fields.contains("new")) {
      ui_.show(std::make_shared<NewWorld>(ui_));
    } else if (worlds.empty()) {
      // Playing and deleting both index into the list, so an empty one has to stop here. Creating
      // comes earlier because it needs no world.
      return;
    } else if (fields.contains("play")) {
      ui_.outside.play(worlds[selected(worlds)]);
    } else if (fields.contains("delete")) {
      ui_.show(std::make_shared<DeleteWorld>(ui_, worlds[selected(worlds)]));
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
