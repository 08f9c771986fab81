#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/forms/form.h"
#include "web/gate.h"

namespace web {

/// What the page needs of the menu, for as long as there is no world.
struct Menu {
  std::function<bool()> is_open;
  std::function<std::string()> name, form;
  std::function<void(const engine::Fields& changed)> submit;
  std::function<void()> back;                  // Escape
  std::function<std::string()> take_address;  // a web address that somebody wants to see; empty when there is none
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
