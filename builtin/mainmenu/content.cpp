// The installed packages, and the way to more of them.
#include "builtin/mainmenu/screens.h"
#include "engine/forms/answer.h"

namespace mainmenu {
namespace {

constexpr const char* kRepository = "https://packvault.example/";
constexpr std::string_view kGrey = "#bfbfbf";

/// The text, with the number of updates behind it if there are any.
std::string counted(std::string_view none, std::string_view some, ptrdiff_t updates) {
  return updates == 0 ? t(none) : t(some, double(updates));
}
ptrdiff_t count_updates(const std::vector<Package>& packages) {
  return std::ranges::count(packages, true, &Package::has_update);
}

// The first file that exists wins, in the order of the list; a package without any gets a stock
// picture.
std::string screenshot(Ui& ui, const Package& package) {
  for (const char* const name : {"/screenshot.png", "/screenshot.jpg", "/screenshot.jpeg"})
    if (ui.outside.file_exists(package.path + name)) return package.path + name;
  return image("no_screenshot.png");
}

// The blank line is added only between two lists, so a package with just one kind of dependency
// has no gap at either end.
std::string needs(const Package& package) {
  const std::string hard = plain(join(package.needs, "\n")), soft = plain(join(package.uses, "\n"));
  if (hard.empty() && soft.empty()) return t("No dependencies.");
  std::string text;
  if (!hard.empty()) text = t("Dependencies:") + '\n' + hard;
  if (!hard.empty() && !soft.empty()) text += "\n\n";
  if (!soft.empty()) text += t("Optional dependencies:") + '\n' + soft;
  return text;
}
// A description of nothing but white space counts as missing. Only mods have their dependencies
// listed below it.
std::string description(const Package& package) {
  std::string text = plain(package.description);
  if (trim(text).empty()) text = t("No package description available");
  return package.type == "mod" ? text + "\n\n" + needs(package) : text;
}

// The list is fetched anew for each form and each answer, so the choice is kept as a row number
// and not as a pointer. form() draws the list and the details of that row; on_fields() moves the
// row or acts on its package.
class Content final : public Tab {
 public:
  explicit Content(Ui& ui) : Tab("content"), ui_(ui) {}

  std::string caption() override {
    // The count in the caption has to be switched on by a setting and covers all packages from
    // outside, while the button in form() shows its count regardless and takes it from the
    // installed list.
    const bool counts = ui_.settings.get_bool("packvault_enable_updates_indicator", false);
    return counted("Mods", "Mods [@1]", counts ? count_updates(ui_.outside.packages()) : 0);
  }

  Form form() override {
    const std::vector<Package> packages = installed_packages(ui_);
    const bool technical = ui_.settings.get_bool("show_technical_names", false);
    std::vector<std::string> cells;
    // Two cells make a row: the flag, which the column definition turns into a blank or an update
    // picture, and the name. Rows keep the order of the packages, which selected() depends on.
    for (const Package& package : packages)
      cells.insert(cells.end(), {package.has_update ? "1" : "0", technical ? plain(package.name) : title_of(package)});

    Form form;
    form.label(0.4, 0.4, t("Installed Packages:"))
        .table_columns({"image,tooltip=" + t("Update available?") + ",0=blank.png,1=" + image("update.png"), "text"})
        .table(0.4, 0.8, 6.8, 4.8, "pkglist", cells, selected_)
        .button(0.4, 5.9, 6.8, 0.8, "btn_packvault",
                counted("Browse online mods", "Browse online mods [@1]", count_updates(packages)));
    if (const Package* const package = selected(packages)) form.add(details(*package));
    return form;
  }

  void on_fields(const Fields& fields) override {
    const std::vector<Package> packages = installed_packages(ui_);
    // An event from the list ends here, so a click on a row cannot also set off a button.
    if (const auto list = fields.find("pkglist"); list != fields.end()) {
      const auto click = row_click(list->second);
      if (!click) return;
      selected_ = click->row;
      const Package* const package = selected(packages);
      // A double click on a texture pack toggles it: the empty path switches off the one in use.
      if (package && click->twice && package->type == "txp") use_textures(in_use(*package) ? "" : package->path);
      return;
    }
    if (fields.contains("btn_packvault")) {
      ui_.outside.open_address(kRepository);
      // Without a package the browser opens in general; the update button below passes the one it
      // is meant for.
      return ui_.show(ui_.outside.package_browser(ui_, nullptr));
    }
    const Package* const package = selected(packages);
    if (!package) return;
    if (fields.contains("btn_mod_mgr_rename_modpack")) ui_.show(ui_.outside.rename_dialog(ui_, *package));
    if (fields.contains("btn_mod_mgr_delete_mod")) ui_.show(ui_.outside.delete_dialog(ui_, *package));
    if (fields.contains("btn_mod_mgr_update")) ui_.show(ui_.outside.package_browser(ui_, package));
    if (fields.contains("btn_mod_mgr_use_txp")) use_textures(package->path);
    if (fields.contains("btn_mod_mgr_disable_txp")) use_textures("");
  }

 private:
  const Package* selected(const std::vector<Package>& packages) const {
    // Rows count from 1, so row 3 is packages[2]. A row past the end gives null, as with an empty
    // list, where 1 <= 0 fails, or when the last package has gone. The pointer is good only as
    // long as the caller's vector.
    return size_t(selected_) <= packages.size() ? &packages[size_t(selected_) - 1] : nullptr;
  }
  // The path is the only record of the choice, so one pack at most is in use.
  bool in_use(const Package& textures) const { return ui_.settings.get("texture_path") == textures.path; }
  void use_textures(const std::string& path) { ui_.set("texture_path", path); }

  Form details(const Package& package) {
    // A button at 4.9 needs room: the text starts at 2.6 and ends at 4.7 when it is 2.1 high.
    // Without the button it may run to 5.8, just above the row at 5.9.
    const bool has_button = package.type == "modpack" || package.type == "txp";
    Form form;
    form.image(7.8, 0.4, 3, 2, screenshot(ui_, package)).label(11, 1.3, title_of(package));
    if (package.type != "game") form.label(11, 1.8, colorize(kGrey, plain(package.name)));
    form.textarea(7.8, 2.6, 7.3, has_button ? 2.1 : 3.2, "", "", description(package));
    if (package.type == "modpack") form.button(7.8, 4.9, 7.3, 0.8, "btn_mod_mgr_rename_modpack", t("Rename"));
    if (package.type == "txp" && in_use(package))
      form.button(7.8, 4.9, 7.3, 0.8, "btn_mod_mgr_disable_txp", t("Disable Texture Pack"));
    else if (package.type == "txp")
      form.button(7.8, 4.9, 7.3, 0.8, "btn_mod_mgr_use_txp", t("Use Texture Pack"));
    // These two can appear together: the first ends at 7.8 + 3.5 = 11.3, before the second begins
    // at 11.6.
    if (package.removable) form.button(7.8, 5.9, 3.5, 0.8, "btn_mod_mgr_delete_mod", t("Uninstall"));
    if (package.has_update) form.button(11.6, 5.9, 3.5, 0.8, "btn_mod_mgr_update", t("Update"));
    return form;
  }

  // Held by reference, so the Ui must outlive the tab.
  Ui& ui_;
  int selected_ = 1;
};

}  // namespace

std::unique_ptr<Tab> content_tab(Ui& ui) { return std::make_unique<Content>(ui); }

}  // namespace mainmenu
