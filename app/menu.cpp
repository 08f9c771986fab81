/*
 * Puts real folders, settings and packages behind the main menu. The constructor checks the
 * folder, reads the kept settings and only then opens the interface, because open() hands it those
 * settings. From there the interface calls back to list, choose or delete worlds and to store what
 * the player sets. Choosing a world passes its folder to the callback in the options and raises a
 * flag that chosen() reads and clears. An empty folder means a menu that keeps nothing on disk:
 * settings then last as long as the object.
 */
#include "app/menu.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "app/packages.h"
#include "builtin/mainmenu/mainmenu.h"
#include "engine/base/text.h"

namespace console {
namespace {

namespace fs = std::filesystem;

constexpr const char* kUsualWorld = "world";  // `./run` plays it, too

// The file's presence decides, not its contents. A folder that can't be looked into counts as no
// world instead of throwing.
bool is_world(const fs::path& folder) {
  std::error_code unreadable;
  return fs::exists(folder / "world.sqlite", unreadable);
}

}  // namespace

MainMenu::MainMenu(Console& console, MenuOptions options) : console_(console), options_(std::move(options)) {
  const std::string& folder = options_.folder;
  if (!folder.empty()) {
    // Refused before anything is made, or menu_settings.txt would land among the files of a world.
    if (is_world(folder))
      throw std::runtime_error(folder + " is itself a world; --menu takes the folder that holds the worlds");
    std::error_code error;
    fs::create_directories(folder, error);
    if (error || access(folder.c_str(), W_OK | X_OK) != 0)
      throw std::runtime_error(folder + ": the menu can't keep worlds and settings there");
    read_settings();
  }
  open();
}

void MainMenu::open() {
  Settings settings;
  // Kept settings go in first, so that those of the command line replace them. Entries that aren't
  // text under a text key are passed over.
  for (const auto& [key, value] : kept_)
    if (const auto* const name = std::get_if<std::string>(&key); name && value.text())
      settings.set(*name, *value.text());
  for (const auto& [key, value] : options_.settings) settings.set(key, value);
  ui_ = std::make_unique<menu::Ui>(*this, std::move(settings));
  // Connected before the menu opens, so that what it logs while opening is heard.
  ui_->log.sink = [this](const LogLine& line) { console_.log(line); };
  mainmenu::open(*ui_);
}

// ---- Settings

std::string MainMenu::settings_file() const { return options_.folder + "/menu_settings.txt"; }

void MainMenu::read_settings() {
  const std::string name = settings_file();
  std::error_code error;
  if (!fs::exists(name, error)) return;
  std::ostringstream text;
  text << std::ifstream(name, std::ios::binary).rdbuf();
  // A text that can be read but holds no table is set aside, too.
  const auto settings = deserialize(trim(text.view()));
  if (settings && settings->table()) return void(kept_ = *settings->table());

  // Takes the first free name: .unreadable, then .unreadable2, .unreadable3. Without the move, the
  // next keep_setting() would write over the player's file.
  std::string kept = name + ".unreadable";
  for (int n = 2; fs::exists(kept, error); ++n) kept = name + ".unreadable" + std::to_string(n);
  fs::rename(name, kept, error);
  if (error) throw std::runtime_error(name + " can't be read, nor moved out of the way: " + error.message());
  console_.log({Level::error, name + " can't be read; it is kept as " + kept});
}

void MainMenu::keep_setting(const std::string& key, const std::string& value) {
  options_.settings.erase(key);  // the player's own choice is younger than the command line
  kept_.set(key, value);
  if (!keeps_worlds()) return;
  // Written beside the old file and renamed over it, so a write that fails halfway leaves the old
  // settings whole. Closing first brings late errors to light.
  const std::string name = settings_file(), fresh = name + ".new";
  std::ofstream file(fresh, std::ios::binary);
  file << serialize(kept_) << '\n';
  file.close();
  std::error_code error;
  if (file) fs::rename(fresh, name, error);
  if (!file || error) ui_->log.error(name + " can't be written, so settings are gone when the menu closes");
}

// ---- Worlds

std::vector<std::string> MainMenu::worlds() {
  std::vector<std::string> worlds;
  std::error_code error;
  if (keeps_worlds())
    for (fs::directory_iterator at(options_.folder, error), end; !error && at != end; at.increment(error))
      if (is_world(at->path())) worlds.push_back(at->path().filename());
  if (worlds.empty()) worlds.emplace_back(kUsualWorld);  // whoever plays it has it
  // "World", "attic" and "Attic" come out as Attic, attic, World, whatever order the folder lists
  // them in.
  std::ranges::sort(worlds, {}, [](const std::string& name) { return std::pair(lower(name), name); });
  return worlds;
}
void MainMenu::play(const std::string& world) {
  options_.choose(keeps_worlds() ? options_.folder + '/' + world : "");
  chosen_ = true;
}
void MainMenu::delete_world(const std::string& world) {
  const fs::path folder = fs::path(options_.folder) / world;
  // Asking again for world.sqlite keeps remove_all away from folders that aren't worlds.
  if (keeps_worlds() && is_world(folder)) fs::remove_all(folder);
}

// ---- Packages

std::vector<menu::Package> MainMenu::packages() {
  const auto described = [](const char* type, std::string_view name) {
    const PackageText text = package_text(name);
    return menu::Package{.type = type,
                         .name = std::string(name),
                         .title = std::string(text.title),
                         .description = std::string(text.sentence)};
  };
  std::vector<menu::Package> packages{described("game", "tarnwick_game")};
  packages[0].path = "games/tarnwick_game";
  for (const PackageInfo& info : all_packages()) {
    if (info.base) continue;
    packages.push_back(described("mod", info.name));
    packages.back().path = info.folder;
    packages.back().needs = NameList(info.needs);
  }
  return packages;
}
bool MainMenu::file_exists(const std::string& path) {
  std::error_code error;
  return fs::exists(fs::path(source_folder()) / path, error);
}
MainMenu::Dialog MainMenu::package_browser(menu::Ui& ui, const menu::Package*) {
  return message_box(ui, "packvault", Translator("menu")("There are no packages online."));
}

// ---- The program

void MainMenu::open_address(const std::string& address) {
  // Other addresses are signals to an app that would draw the menu.
  if (address.starts_with("https://")) console_.print("Open " + address + " in your browser.");
}
void MainMenu::close_menu() { console_.quit(); }

}  // namespace console
