#include "app/outcome.h"

#include "app/words.h"

namespace console {

std::string some(const std::string& item, int count) { return item + (count == 1 ? "" : ' ' + std::to_string(count)); }

namespace {

std::string called(const ObjectRef& object) {
  return object ? '#' + std::to_string(object.id()) + ' ' + object_name(object) : std::string();
}

}  // namespace

Outcome::Outcome(Console& console, const Pointed& at) : console_(console), at_(at) {
  if (!console.for_people()) return;
  console.gather();  // what is older is no outcome
  aimed_ = called(at.ref);
  before_ = look();
}

Outcome::State Outcome::look() const {
  State now;
  Player* const player = console_.player_or_none();
  if (!player) return now;
  for (const ItemStack& stack : player->inventory()->get_list("main"))
    if (!stack.empty()) now.items[stack.name()] += stack.count();
  if (at_.is_node())
    for (const Pos pos : {at_.under, at_.above, up(at_.under), down(at_.under), up(at_.above)})
      now.nodes[pos] = console_.server().world.get_node(pos);
  now.hp = at_.ref.hp();
  now.seat = called(player->ref().parent());
  Clients& clients = console_.server().clients();
  if (clients.form_open(*player)) now.form = clients.form(*player).name + '\n' + clients.form(*player).text;
  return now;
}

/// Those of which there are more now, or fewer.
std::string Outcome::items(int sign) const {
  Items change = look().items;
  for (const auto& [item, count] : before_.items) change[item] -= count;
  std::vector<std::string> parts;
  for (const auto& [item, count] : change)
    if (count * sign > 0) parts.push_back(some(item, count * sign));
  return join(parts, ", ");
}
std::string Outcome::gained() const { return items(1); }

std::string Outcome::text(std::string_view otherwise) {
  if (!console_.for_people()) return {};
  // What chat and forms say is an outcome, too.
  bool told = false;
  const auto notice = console_.notice;
  console_.notice = [&](std::string_view text) { told = true, notice(text); };
  console_.gather();
  console_.notice = notice;

  const State now = look();
  const bool form_opened = now.form != before_.form && !now.form.empty();  // that says it all
  std::vector<std::string> news;
  for (const auto& [pos, was] : before_.nodes) {
    if (form_opened) break;
    const Node is = now.nodes.count(pos) ? now.nodes.at(pos) : was;
    const std::string at = " at " + cell_text(pos);
    if (is.name == was.name && is.param2 != was.param2) news.push_back(std::string(is.name) + at + " has turned.");
    const ItemDef* const old = console_.server().content.find(was.name);
    const ItemDef* const def = console_.server().content.find(is.name);
    if (is.name == was.name || (is.name != "air" && def && !def->pointable)) continue;
    if (is.name == "air")
      news.push_back(std::string(was.name) + at + " is gone.");
    else if (old && old->buildable_to)
      news.push_back(std::string(is.name) + " stands" + at + " now.");
    else
      news.push_back(std::string(was.name) + at + " is " + std::string(is.name) + " now.");
  }
  if (now.seat != before_.seat) news.push_back(now.seat.empty() ? "You get out." : "You sit in " + now.seat + " now.");
  if (!aimed_.empty() && !at_.ref)
    news.push_back(aimed_ + " is gone.");
  else if (now.hp != before_.hp)
    news.push_back(aimed_ + " has hp " + std::to_string(now.hp) + " now.");
  if (const std::string more = items(1); !more.empty()) news.push_back("You get " + more + '.');
  if (const std::string less = items(-1); !less.empty() && news.empty()) news.push_back("You give " + less + '.');
  if (news.empty() && now.form != before_.form)
    news.push_back(now.form.empty() ? "The form is closed." : "The form has changed.");
  if (news.empty() && !told) return std::string(otherwise);
  return join(news, " ");
}

}  // namespace console
