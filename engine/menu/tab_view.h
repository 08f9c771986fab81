#pragma once
#include "engine/menu/ui.h"

namespace engine::menu {

/// A part of a screen, behind a header of its own.
class Tab {
 public:
  explicit Tab(std::string name) : name(std::move(name)) {}
  virtual ~Tab() = default;

  virtual std::string caption() = 0;
  virtual Form form() = 0;  // without version and size
  virtual void on_fields(const Fields&) {}

  const std::string name;
};

/// A screen of tabs. It opens on the first.
class TabView : public Screen {
 public:
  TabView(Ui& ui, std::string name, double width, double height)
      : Screen(ui, std::move(name)), width_(width), height_(height) {}

  void add(std::unique_ptr<Tab> tab) { tabs_.push_back(std::move(tab)); }
  /// As a click on its header does.
  void set_tab(std::string_view name);

  /// Stands behind the headers.
  struct EndButton {
    std::string name{}, image{}, tooltip{};
    std::function<void()> on_press{};
  } end_button;

  Form form() override;
  void on_fields(const Fields& fields) override;

 private:
  double width_, height_;
  std::vector<std::unique_ptr<Tab>> tabs_;
  size_t current_ = 0;
};

}  // namespace engine::menu
