/*
 * Keeps the screens of the menu as a stack whose last one is drawn and answers. What the player
 * fills in is checked against the form as it is now, then goes to that screen's handler through
 * `run`, which puts the stack back if the handler throws. A first screen must be shown before
 * anything is drawn or filled in.
 */
#include "engine/menu/ui.h"

#include <exception>

#include "engine/forms/answer.h"

namespace engine::menu {

void Screen::close() { ui.close(*this); }

void Ui::set(const std::string& key, const std::string& value) {
  settings_.set(key, value);
  outside.keep_setting(key, value);
}

void Ui::show(std::shared_ptr<Screen> screen) {
  if (screen) screens_.push_back(std::move(screen));
}
void Ui::close(const Screen& screen) {
  // Starts at 1 to keep the first screen, so the stack never runs empty. A screen that is covered
  // can be closed as well.
  for (size_t i = 1; i < screens_.size(); ++i)
    if (screens_[i].get() == &screen) return void(screens_.erase(screens_.begin() + ptrdiff_t(i)));
}

std::string Ui::form() {
  // Stays empty when building the form throws.
  std::string text;
  run([&] { text = translate_form(translations, language, screens_.back()->form().text()); });
  return text;
}

std::string Ui::submit(const Fields& changed) {
  const std::shared_ptr<Screen> screen = screens_.back();  // may close itself
  Fields typed;
  const FormAnswer answer = answer_form(form(), changed, typed);
  if (!answer.refusal.empty()) return answer.refusal;
  // Quitting wins: other fields sent along with it don't reach the screen.
  if (answer.fields.contains("quit"))
    press_back();
  else
    run([&] { screen->on_fields(answer.fields); });
  return {};
}

void Ui::press_back() {
  const std::shared_ptr<Screen> screen = screens_.back();
  run([&] { screen->on_quit(); });
}

void Ui::run(const std::function<void()>& handler) {
  // Copied pointers keep screens alive that the handler closes, and let them return after an
  // error. Settings changed before the error stay changed.
  const auto before = screens_;
  try {
    handler();
  } catch (const std::exception& e) {
    screens_ = before;
    log.error(e.what());
  }
}

namespace {

class MessageBox final : public Screen {
 public:
  MessageBox(Ui& ui, std::string name, std::string text) : Screen(ui, std::move(name)), text_(std::move(text)) {}
  Form form() override {
    return Form().version(6).size(8, 3).textarea(0.5, 0.5, 7, 1, "", "", text_).button(3, 1.9, 2, 0.8, "ok", t("OK"));
  }
  // The back key closes it too, through the inherited `on_quit`.
  void on_fields(const Fields& fields) override {
    if (fields.contains("ok")) close();
  }

 private:
  std::string text_;
  Translator t{"menu"};
};

}  // namespace

std::shared_ptr<Screen> message_box(Ui& ui, std::string name, std::string text) {
  return std::make_shared<MessageBox>(ui, std::move(name), std::move(text));
}

}  // namespace engine::menu
