/*
 * Draws one tab behind a row of headers and hands it what the player fills in. `current_` decides
 * both whose form is shown and who gets the fields, so a tab must have been added before either is
 * asked for.
 */
#include "engine/menu/tab_view.h"

#include "engine/base/vec.h"

namespace engine::menu {

// An unknown name changes nothing.
void TabView::set_tab(std::string_view name) {
  for (size_t i = 0; i < tabs_.size(); ++i)
    if (tabs_[i]->name == name) current_ = i;
}

Form TabView::form() {
  std::vector<std::string> captions;
  for (const auto& tab : tabs_) captions.push_back(tab->caption());
  Form form;
  form.version(6).size(width_, height_).tabheader(0, 0, "tabs", captions, int(current_) + 1);
  if (!end_button.name.empty())
    form.image_button(width_ - 0.7, -0.8, 0.7, 0.7, end_button.image, end_button.name)
        .tooltip(end_button.name, end_button.tooltip);
  return form.add(tabs_[current_]->form());
}

void TabView::on_fields(const Fields& fields) {
  if (const auto header = fields.find("tabs"); header != fields.end()) {
    // Headers count from 1, so "2" picks `tabs_[1]`. What isn't a number becomes 0 and is ignored;
    // the range is checked before the cast, which couldn't hold a negative value.
    const double index = parse_number(header->second).value_or(0);
    if (index >= 1 && index <= double(tabs_.size())) current_ = size_t(index) - 1;
    return;
  }
  if (!end_button.name.empty() && fields.contains(end_button.name)) return end_button.on_press();
  const std::unique_ptr<Tab>& tab = tabs_[current_];
  tab->on_fields(fields);
}

}  // namespace engine::menu
