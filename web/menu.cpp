/*
 * Keeps the browsers that have spoken up at the menu's present form. Each serve() works through
 * the waiting events first, then compares the form with what told_ has for each connection and
 * sends it only where that differs. Once the menu is closed, it tells them so, closes their
 * connections and forgets them.
 */
#include "web/menu.h"

#include "web/subject.h"

namespace web {

void MenuPage::serve(const Menu& menu) {
  const auto tell = [&](int connection, const json& news) { gate_.send(connection, written(news), false); };
  for (const Event& event : gate_.take()) {
    if (event.kind == Event::Kind::closed) told_.erase(event.connection);
    // Text that isn't JSON gives a discarded value instead of an exception, and is passed over as
    // no object.
    const json said = event.kind == Event::Kind::message ? json::parse(event.text, nullptr, false) : json();
    if (!said.is_object()) continue;
    told_.try_emplace(event.connection);
    const auto form = said.find("form"), fields = said.find("submit");
    // An answer to a form that has since been replaced is dropped.
    if (!menu.is_open() || form == said.end() || *form != menu.name()) continue;
    std::string words;
    if (fields != said.end() && fields->is_object()) words = menu.submit(fields_of(*fields));
    // Asked again, since submit() may have closed the menu.
    if (menu.is_open() && said.contains("close")) words += menu.back();
    if (!words.empty() && menu.is_open()) tell(event.connection, {{"words", words}});
  }
  if (!menu.is_open()) {
    for (const auto& [connection, text] : told_) {
      tell(connection, {{"form", nullptr}});
      gate_.close(connection);  // the page comes back by itself, into the world
    }
    return told_.clear();
  }
  const std::string name = menu.name(), text = menu.form();
  json news;
  for (auto& [connection, told] : told_) {
    if (told == name + '\n' + text) continue;
    if (news.is_null()) {
      news["form"] = form_news(name, engine::parse_form(text));
      news["form"]["ends"] = true;  // all, when it closes
    }
    tell(connection, news);
    told = name + '\n' + text;
  }
}

}  // namespace web
