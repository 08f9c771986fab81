/*
 * Splits a command's line into words and reads them off as numbers, positions, boxes, objects and
 * names, and writes values as text for the answers. The constructor splits the whole line first,
 * so an open quote fails before anything is read. From then on the readers share one cursor,
 * next_, and a command has to call them in the order in which its arguments stand, with end()
 * after the last. Positions go through parse_point and objects through parse_object; both ask the
 * console for the mark behind $. Input that doesn't fit throws a Failure.
 */
#include "app/words.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "app/names.h"

namespace console {
namespace {

constexpr size_t kMostNodes = 64'000'000;  // in one box

/// Where an offset begins, `+` or `-` in front; but not the sign of a number.
size_t offset_start(std::string_view text) {
  if (text.starts_with("here")) return 4;
  if (text.starts_with('$')) return 1;
  // The search begins at index 1, so a plus at the very front counts as the sign of X. In
  // 1e+2,0,0+5,0,0 the plus at 2 follows an e and is passed over; the one at 8 starts the offset.
  size_t plus = text.find('+', 1);
  while (plus != text.npos && (text[plus - 1] == 'e' || text[plus - 1] == ',')) plus = text.find('+', plus + 1);
  return std::min(plus, text.size());
}

/// What somebody means who looks for `coal`, `tree` or `torch`: a group of nodes, a node, or all that have it in their
/// names. Nothing when there is none.
std::string meant_nodes(const Content& content, const std::string& word) {
  // The order decides: a group that has nodes wins over a node of that short name, and names that
  // merely hold the word count only when both fail. Several names come back as one text with
  // blanks between them, for NameList to read.
  const std::string group = "group:" + word;
  if (!content.node_set(NameList(group)).empty()) return group;
  const Known nodes = node_names(content);
  if (const std::string_view name = find_short(nodes, word); !name.empty()) return std::string(name);
  std::vector<std::string> names;
  for (const std::string_view name : nodes)
    if (has_word(name, word)) names.emplace_back(name);
  return join(names, " ");
}

}  // namespace

Words::Words(Console& console, std::string_view text) : console_(console), line_(text) {
  size_t i = 0;
  while (true) {
    while (i < line_.size() && std::isspace(uint8_t(line_[i]))) ++i;
    if (i >= line_.size()) return;
    Word word{.text = {}, .start = i, .quoted = false};
    bool inside = false;
    int quotes = 0;
    // Quotes may open in the middle of a word: a"b c"d is the one word ab cd.
    for (; i < line_.size() && (inside || !std::isspace(uint8_t(line_[i]))); ++i) {
      if (line_[i] == '"') {
        inside = !inside;
        ++quotes;
      } else if (inside && line_[i] == '\\' && i + 1 < line_.size()) {
        const char c = line_[++i];
        if (c != 'n' && c != '"' && c != '\\') word.text += '\\';
        word.text += c == 'n' ? '\n' : c;
      } else {
        word.text += line_[i];
      }
    }
    if (inside) throw Failure("a double quote is missing at the end; write \\\" for one inside a text");
    // Two quotes alone aren't enough: a"b" doesn't begin with one, so it isn't quoted as a whole.
    // An empty pair gives an empty word that is quoted.
    word.quoted = quotes == 2 && line_[word.start] == '"' && line_[i - 1] == '"';
    words_.push_back(std::move(word));
  }
}

std::string Words::word(std::string_view what) {
  if (!more()) throw Failure(std::string(what) + " is missing");
  return words_[next_++].text;
}
const std::string& Words::peek() const {
  static const std::string none;
  return more() ? words_[next_].text : none;
}
std::string Words::rest() {
  if (!more()) return {};
  const size_t first = std::exchange(next_, words_.size());
  // A lone quoted word gives its unescaped text. Otherwise the line is cut as typed, quotes and
  // backslashes included: "a b" gives a b, but "a" b stays "a" b.
  if (first + 1 == words_.size() && words_[first].quoted) return words_[first].text;
  return std::string(trim(std::string_view(line_).substr(words_[first].start)));
}
void Words::end() const {
  if (more()) throw Failure("\"" + peek() + "\" is one word too many; texts with blanks stand in double quotes");
}

double Words::number(std::string_view what) {
  const std::string text = word(what);
  const auto number = parse_number(text);
  if (!number) throw Failure(std::string(what) + " has to be a number, not \"" + text + "\"");
  return *number;
}
int Words::whole(std::string_view what, int min, int max) {
  const std::string text = word(what);
  const auto number = parse_number(text);
  // The range is checked on the double, before the cast, so int() gets only what fits. 2.5 differs
  // from its floor and fails, and so does NaN, which equals nothing.
  if (!number || *number != std::floor(*number) || *number < min || *number > max)
    throw Failure(std::string(what) + " has to be a whole number from " + std::to_string(min) + " to " +
                  std::to_string(max) + ", not \"" + text + "\"");
  return int(*number);
}

// ---- Positions and objects

Vec3 Words::parse_point(std::string_view text, std::string_view what) const {
  const auto wrong = [&] {
    return Failure(std::string(what) +
                   " has to be X,Y,Z, here or $, each with an offset if you like (here+0,-1,0), not \"" +
                   std::string(text) + "\"");
  };
  const size_t end = offset_start(text);
  const std::string_view base = text.substr(0, end);
  std::string_view offset = text.substr(end);
  // Takes off only the plus that joins the offset: here+-5,0,0 leaves -5,0,0, while the minus in
  // here-5,0,0 belongs to the number.
  if (offset.starts_with('+')) offset.remove_prefix(1);
  Vec3 point;
  if (base == "here") {
    point = round_pos(console_.player().pos());
  } else if (base == "$") {
    const Console::Mark& mark = console_.mark();
    if (const Vec3* const pos = std::get_if<Vec3>(&mark)) point = *pos;
    // A marked object is looked up anew, so $ is where it stands now, and a Failure when it is
    // gone.
    if (std::holds_alternative<int>(mark)) point = parse_object("$").pos();
    if (mark.index() == 0) throw Failure("the last answer had no position and no object, so $ stands for nothing");
  } else if (const auto parsed = parse_pos(base)) {
    point = *parsed;
  } else {
    throw wrong();
  }
  if (end < text.size()) {
    const auto way = parse_pos(offset);
    if (!way) throw wrong();
    point += *way;
  }
  // Checks the sum and not its parts, so an offset can't lead past the edge: 30999,0,0+5,0,0 comes
  // to 31004 and fails.
  const double edge = std::max({std::abs(point.x), std::abs(point.y), std::abs(point.z)});
  if (!(edge <= 31000)) throw Failure("the world reaches from -31000 to 31000 on each axis");
  return point;
}
Vec3 Words::point(std::string_view what) { return parse_point(word(what), what); }

Words::Area Words::area() {
  const Pos a = cell("the first corner"), b = cell("the second corner");
  const Area area{{std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)},
                  {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)}};
  // 400 nodes on each side make exactly 64,000,000 and pass; 401 make 64,481,201 and fail. This
  // comes before a command loads the box.
  if (area.count() > kMostNodes) throw Failure("the box holds more than 64 million nodes; take a smaller one");
  return area;
}

bool Words::next_is_object() const {
  return peek().starts_with('#') || (peek() == "$" && std::holds_alternative<int>(console_.mark()));
}
// $ counts as a point whatever the mark is, so with a marked object next_is_object() is true as
// well. Where both are allowed, the order of asking decides.
bool Words::next_is_point() const {
  return peek().find(',') != std::string::npos || peek().starts_with("here") || peek().starts_with('$');
}
ObjectRef Words::object() { return parse_object(word("an object (#NUMBER, #NAME or $)")); }
ObjectRef Words::parse_object(std::string_view text) const {
  Objects& objects = console_.server().objects;
  if (text == "$") {
    const int* const id = std::get_if<int>(&console_.mark());
    if (!id) throw Failure("the last answer had no object, so $ stands for none");
    if (const ObjectRef object = objects.by_id(*id)) return object;
    throw Failure("#" + std::to_string(*id) + " is gone");
  }
  if (!text.starts_with('#')) throw Failure("an object is #NUMBER, #NAME or $, not \"" + std::string(text) + "\"");
  text.remove_prefix(1);
  if (const auto id = parse_number(text)) {
    if (*id >= 1 && *id < std::numeric_limits<int>::max())
      if (const ObjectRef object = objects.by_id(int(*id))) return object;
    throw Failure("there is no object #" + std::string(text) + "; `objects` lists those around");
  }
  // The prefix is taken off for the player's lookup only; the search for entities goes on with the
  // whole text.
  const std::string_view name = text.starts_with("player:") ? text.substr(7) : text;
  if (const Player* const player = objects.get_player_by_name(name)) return player->ref();

  const Content& content = console_.server().content;
  if (console_.for_people() && !content.find_entity(text))
    if (const auto full = find_short(entity_names(content), text); !full.empty()) text = full;
  const Player* const player = console_.player_or_none();
  const Vec3 from = player ? player->pos() : Vec3();
  ObjectRef nearest;
  // Strictly nearer, so of two at the same distance the first one stays.
  for (const ObjectRef& object : objects.entities(text))
    if (!nearest || distance(object.pos(), from) < distance(nearest.pos(), from)) nearest = object;
  if (!nearest) throw Failure("no " + std::string(text) + " is in the loaded world; `objects` lists those around");
  return nearest;
}

std::optional<Pos> Words::face() {
  // The comma moves the cursor and then gives the direction. Without a match nothing is consumed,
  // and the caller can read the same word as something else.
  for (const Face& face : kFaceWords)
    if (peek() == face.word) return ++next_, face.dir;
  return {};
}

std::optional<double> Words::compass() {
  for (const auto& [word, yaw] : kCompass)
    if (peek() == word) return ++next_, yaw;
  return {};
}

// ---- Names

std::string Words::place() {
  // node:1,2,3 holds a comma and so looks like a point to next_is_point(); it is left to the
  // branch further down.
  if (console_.for_people() && next_is_point() && !peek().starts_with("node:")) return engine::node_address(cell());
  const std::string text = word("a place (player, node:X,Y,Z or detached:NAME)");
  if (text == "player") return "current_player";
  if (text.starts_with("detached:")) return text;
  if (text.starts_with("node:"))
    return engine::node_address(round_pos(parse_point(text.substr(5), "the node's position")));
  throw Failure("a place is player, node:X,Y,Z or detached:NAME, not \"" + text + "\"");
}
std::string Words::node(bool groups) {
  std::string name = word(groups ? "a node's name or group:G" : "a node's name");
  // A group goes through unchecked, so one without nodes is no Failure.
  if (groups && is_group(name)) return name;
  const Content& content = console_.server().content;
  const ItemDef* const def = content.find(name);
  if (def && def->is_node() && !name.empty()) return name;
  if (!def && groups && content.find_id(name)) return name;  // stored nodes whose package has gone
  if (console_.for_people() && !name.empty()) {
    // Only with groups may one word turn into several names; without, the caller gets a single
    // node or a Failure.
    const std::string meant = groups ? meant_nodes(content, name) : std::string(find_short(node_names(content), name));
    if (!meant.empty()) return meant;
  }
  throw Failure(def && !name.empty() ? name + " is no node"
                                     : "there is no node \"" + name + "\"" + perhaps(node_names(content), name));
}
std::string Words::item() {
  const std::string text = word("an item");
  const ItemStack stack(text);
  const Content& content = console_.server().content;
  if (!stack.empty() && stack.definition(content)) return text;
  const Known items = item_names(content);
  // Only the name in front is replaced and the rest of the text kept: when torch is completed to
  // default:torch, "torch 5" becomes default:torch 5.
  if (console_.for_people())
    if (const auto name = find_short(items, stack.name()); !name.empty())
      return std::string(name) + text.substr(stack.name().size());
  throw Failure("there is no item \"" + text + "\"" + perhaps(items, stack.name()));
}
std::string Words::entity() {
  const std::string name = word("an entity's name");
  const Content& content = console_.server().content;
  if (content.find_entity(name)) return name;
  const Known entities = entity_names(content);
  if (console_.for_people())
    if (const auto full = find_short(entities, name); !full.empty()) return std::string(full);
  throw Failure("there is no entity \"" + name + "\"" + perhaps(entities, name));
}
std::string Words::name() {
  const std::string name = word("a name");
  const Content& content = console_.server().content;
  // An unknown name is no Failure here; it comes back as typed once items and then entities have
  // been tried.
  if (!console_.for_people() || content.find(name) || content.find_entity(name)) return name;
  for (const Known& names : {item_names(content), entity_names(content)})
    if (const auto full = find_short(names, name); !full.empty()) return std::string(full);
  return name;
}

// ---- Writing

std::string number(double v, int decimals) {
  const double unit = std::pow(10, decimals);
  const double rounded = std::abs(v) < 1e9 ? std::round(v * unit) / unit : v;
  // -0.0004 with 3 decimals rounds to minus zero, which the comparison turns into a plain 0.
  return number_text(rounded == 0 ? 0 : rounded);
}
std::string point_text(Vec3 v) { return number(v.x, 3) + ',' + number(v.y, 3) + ',' + number(v.z, 3); }
std::string cell_text(Pos p) { return std::to_string(p.x) + ',' + std::to_string(p.y) + ',' + std::to_string(p.z); }
std::string degrees(double radians) { return number(radians * 180 / std::numbers::pi, 3); }
std::string yes(bool flag) { return flag ? "true" : "false"; }
std::string object_name(const ObjectRef& object) {
  return object.is_player() ? "player:" + object.player_name() : std::string(object.entity_name());
}
// Writes the escapes that the constructor of Words reads, so the text comes back as one word.
// Empty text needs its quotes, or there would be no word at all.
std::string quoted(std::string_view text) {
  if (!text.empty() && text.find_first_of(" \"\\\n\t") == text.npos) return std::string(text);
  std::string out = "\"";
  for (const char c : text) {
    if (c == '"' || c == '\\') out += '\\';
    out += c == '\n' ? std::string("\\n") : std::string(1, c);
  }
  return out + '"';
}

}  // namespace console
