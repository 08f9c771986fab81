#pragma once
#include "app/console.h"
#include "engine/menu/ui.h"

namespace console {

/// The menu as it is played at the console, with what is real around it.
class MainMenu final : public menu::Outside {
 public:
  /// Reads the settings that were kept. A folder that can't serve throws.
  MainMenu(Console& console, MenuOptions options);

  /// As if the program had just started.
  void open();
  menu::Ui& ui() { return *ui_; }
  /// Whether the player wants to play a world, once.
  bool chosen() { return std::exchange(chosen_, false); }

  void open_address(const std::string& address) override;
  void close_menu() override;
  void keep_setting(const std::string& key, const std::string& value) override;
  std::vector<std::string> worlds() override;
  bool keeps_worlds() override { return !options_.folder.empty(); }
  void play(const std::string& world) override;
  void delete_world(const std::string& world) override;
  std::vector<menu::Package> packages() override;
  bool file_exists(const std::string& path) override;
  Dialog package_browser(menu::Ui& ui, const menu::Package* wanted) override;

 private:
  std::string settings_file() const;
  void read_settings();

  Console& console_;
  MenuOptions options_;
  Table kept_;  // the settings that the player has changed
  bool chosen_ = false;
  std::unique_ptr<menu::Ui> ui_;
};

}  // namespace console
