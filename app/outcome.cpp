/*
 * Finds out what a player's action did by comparing two snapshots, one taken when the object is
 * made and one when the answer is asked for. So it has to be made before the action and asked
 * after it. The differences are tried in a fixed order, nodes and seats before new creatures,
 * spent items, forms and the order of things, and the first step that yields a sentence ends the
 * search. Without a person reading along no first snapshot is taken and `text` stays empty.
 */
#include "app/outcome.h"

#include <algorithm>

#include "app/describe.h"
#include "app/words.h"
#include "engine/server/dropped_item.h"

namespace console {
namespace {

std::string called(const ObjectRef& object) {
  return object ? '#' + std::to_string(object.id()) + ' ' + object_name(object) : std::string();
}

/// What his click can have brought into the world.
std::vector<ObjectRef> near(const Player& player) {
  constexpr double kReach = 6;
  return player.server().objects.objects_near(player.pos(), kReach);
}

/// Nothing when it is the same, or is part of something else like the upper half of a door.
std::string news_of_node(const Content& content, Pos pos, const Node& was, const Node& is) {
  const std::string name(is.name), old(was.name), at = " at " + cell_text(pos);
  if (name == old) return is.param2 == was.param2 ? "" : name + at + " has turned.";
  if (name == "air") return old + at + " is gone.";
  const ItemDef *const def = content.find(name), *const before = content.find(old);
  if (def && !def->pointable) return {};
  // What gives way to building is not named as lost; only what stands there now is told.
  return before && before->buildable_to ? name + " stands" + at + " now." : old + at + " is " + name + " now.";
}

/// Of a form that was read before, the panels that are new; of another one all.
std::string new_panels(std::string_view before, std::string_view now) {
  // The gaps on both sides let only whole panels match: `Coal 1` isn't found in `Coal 12`.
  const std::string gap = "\n\n", old = gap + std::string(before) + gap;
  std::string text;
  while (!now.empty()) {
    const size_t end = std::min(now.find(gap), now.size());
    const std::string panel(now.substr(0, end));
    if (old.find(gap + panel + gap) == old.npos) (text += text.empty() ? "" : gap) += panel;  // one with less, too
    now.remove_prefix(std::min(end + 2, now.size()));
  }
  return text;
}

}  // namespace

Outcome::Outcome(Console& console, const Pointed& at) : console_(console), in_menu_(console.in_menu()), at_(at) {
  if (!console.for_people()) return;
  console.gather();  // what is older is no outcome
  // Kept as text now, since the object may be gone by the time its name is needed.
  aimed_ = called(at.ref);
  before_ = look();
}

Outcome::State Outcome::look() const {
  State now;
  Player* const player = console_.player_or_none();
  if (!player) return now;
  now.main = player->inventory()->get_list("main");
  for (const ItemStack& stack : now.main)
    if (!stack.empty()) now.items[stack.name()] += stack.count();
  const ItemStack held = player->wielded_item();
  if (const std::string& shown = held.meta().get("count_meta"); !shown.empty())
    now.loaded = held.name() + " shows " + shown + " now.";
  // These five can coincide, and the map keeps each once: on a click from above, `above` is
  // up(under), which leaves four.
  if (at_.is_node())
    for (const Pos pos : {at_.under, at_.above, up(at_.under), down(at_.under), up(at_.above)})
      now.nodes[pos] = console_.server().world.get_node(pos);
  for (const ObjectRef& object : near(*player)) now.objects.insert(object.id());
  now.hp = health(at_.ref);
  now.seat = called(player->ref().parent());
  now.eyes = player->properties().eye_height;
  now.form_open = console_.form_open();
  now.form = console_.form().text;
  now.sketch = form_sketch(console_);
  return now;
}

/// Those of which there are more now, or with -1 fewer.
std::string Outcome::items(const State& now, int sign) const {
  // Counts now minus counts before: 3 apples that became 1 give -2, so sign -1 tells
  // `default:apple 2` and sign 1 skips them. A count of one is left out.
  Items change = now.items;
  for (const auto& [item, count] : before_.items) change[item] -= count;
  std::vector<std::string> parts;
  for (const auto& [item, count] : change)
    if (count * sign > 0) parts.push_back(item + (count * sign == 1 ? "" : ' ' + std::to_string(count * sign)));
  return join(parts, ", ");
}
std::string Outcome::gained() const { return items(look(), 1); }

std::vector<std::string> Outcome::news(const State& now) const {
  std::vector<std::string> news;
  for (const auto& [pos, was] : before_.nodes)
    if (const auto is = now.nodes.find(pos); is != now.nodes.end())
      news.push_back(news_of_node(console_.server().content, pos, was, is->second));
  // Taking a seat can alter the height of the eyes as well, so that is looked at only when the
  // seat is the same.
  if (now.seat != before_.seat)
    news.push_back(now.seat.empty() ? "You get out." : "You sit in " + now.seat + " now.");
  else if (now.eyes != before_.eyes)
    news.push_back(now.eyes > before_.eyes ? "You get up." : now.eyes < 0.5 ? "You lie down." : "You sit down.");
  if (!aimed_.empty() && !at_.ref)
    news.push_back(aimed_ + " is gone.");
  else if (now.hp != before_.hp)
    news.push_back(aimed_ + " has hp " + number(now.hp) + " now.");
  // When the number that the held item shows has changed, that is told and gained items are left
  // out.
  if (!now.loaded.empty() && now.loaded != before_.loaded)
    news.push_back(now.loaded);
  else if (const std::string more = items(now, 1); !more.empty())
    news.push_back("You get " + more + '.');
  // news_of_node answers an empty text for a node that has no news.
  std::erase(news, "");
  return news;
}

std::string Outcome::text(std::string_view otherwise, std::string_view spent) {
  if (!console_.for_people()) return {};
  const bool told = console_.gather();  // chat and forms are outcomes, too
  // For what began in the menu no snapshots are compared. Leaving the menu or ending is outcome
  // enough, and `otherwise` is for a menu that is still open with nothing told.
  if (in_menu_) return told || !console_.in_menu() || console_.ended() ? "" : std::string(otherwise);
  const State now = look();
  if (told && now.form_open && now.form != before_.form) return {};
  if (const auto news = this->news(now); !news.empty()) return join(news, " ");
  if (Player* const player = console_.player_or_none())
    for (const ObjectRef& object : near(*player))
      if (!before_.objects.contains(object.id()) && object.entity_name() != DROPPED_ITEM)
        return called(object) + " is there now.";
  if (const std::string less = items(now, -1); !less.empty()) return std::string(spent) + less + '.';
  if (before_.form_open && !now.form_open) return "The form is closed.";
  if (now.form != before_.form)
    if (std::string text = new_panels(before_.sketch, now.sketch); !text.empty()) return text;
  // Only name and count are compared, so a stack whose other data changed does not pass for a new
  // order.
  const auto looks_alike = [](const ItemStack& a, const ItemStack& b) {
    return a.name() == b.name() && a.count() == b.count();
  };
  if (!std::ranges::equal(now.main, before_.main, looks_alike)) return "Your things are in another order now.";
  return told ? "" : std::string(otherwise);
}

}  // namespace console
