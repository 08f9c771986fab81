#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/forms/form.h"
#include "web/line/gate.h"

namespace web {

/// What the page needs of the menu, for as long as there is no world.
struct Menu {
  std::function<bool()> is_open;
  std::function<std::string()> name, form;
  // Both answer what there is to say: a web address to open, or why a world can't be opened.
  std::function<std::string(const engine::Fields& changed)> submit;
  std::function<std::string()> back;  // Escape
};

/// Shows the menu to all browsers that look.
class MenuPage {
 public:
  explicit MenuPage(Gate& gate) : gate_(gate) {}
  void serve(const Menu& menu);

 private:
  Gate& gate_;
  std::map<int, std::string> told_;  // by connection, as shown last
};

}  // namespace web
