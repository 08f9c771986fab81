#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/settings.h"
#include "engine/base/translation.h"
#include "engine/forms/form.h"
#include "engine/menu/outside.h"

namespace engine::menu {

/// A screen of the menu: the main one, or a dialog in front of another.
class Screen : public std::enable_shared_from_this<Screen> {
 public:
  Screen(Ui& ui, std::string name) : name(std::move(name)), ui(ui) {}
  virtual ~Screen() = default;
  Screen(const Screen&) = delete;

  /// Built each time that somebody looks.
  virtual Form form() = 0;
  virtual void on_fields(const Fields& fields) = 0;
  /// The back key.
  virtual void on_quit() { close(); }
  /// What it covered shows again.
  void close();

  const std::string name;

 protected:
  Ui& ui;
};

/// The menu: screens without a world. Only the one in front is seen and gets answers.
class Ui {
 public:
  Ui(Outside& outside, Settings settings) : outside(outside), settings_(std::move(settings)) {}
  Ui(const Ui&) = delete;

  Outside& outside;
  Log log;
  Translations translations;
  std::string language;
  const Settings& settings = settings_;
  /// Changes a setting for good.
  void set(const std::string& key, const std::string& value);

  /// In front of the others; nothing happens without a screen.
  void show(std::shared_ptr<Screen> screen);
  /// The first screen stays.
  void close(const Screen& screen);
  bool shows(const Screen& screen) const { return !screens_.empty() && screens_.back().get() == &screen; }

  // What the player does.
  const std::string& name() const { return screens_.back()->name; }
  std::string form();
  /// Fills these fields in; answers why that can't be done, or nothing.
  std::string submit(const Fields& changed);
  void press_back();

  /// What to do with an answer from outside. It may come late: without its screen in front nothing happens.
  template <class T>
  Outside::Answer<T> while_it_shows(Screen& screen, Outside::Answer<T> then) {
    return [this, weak = screen.weak_from_this(), then = std::move(then)](std::optional<T> answer) {
      const std::shared_ptr<Screen> screen = weak.lock();
      if (screen && shows(*screen)) run([&] { then(std::move(answer)); });
    };
  }

 private:
  /// An error is logged, and the menu goes on as it was.
  void run(const std::function<void()>& handler);

  Settings settings_;
  std::vector<std::shared_ptr<Screen>> screens_;
};

/// Says something that is read and closed.
std::shared_ptr<Screen> message_box(Ui& ui, std::string name, std::string text);

}  // namespace engine::menu
