/*
 * Runs typed lines against a game server or the main menu. run() finds the command by the first
 * word, prints its answer or error and then gathers news; run_script() feeds it the lines of a
 * stream. open() builds the server with sinks and hooks that call back into this object, close()
 * takes it down, and restart() does both in turn. Chat, notices and forms pass through gather(),
 * which tells them to `notice` if that is set and keeps chat by player for take_chat().
 */
#include "app/console.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <istream>
#include <ostream>

#include "app/describe.h"
#include "app/menu.h"
#include "app/notices.h"
#include "app/words.h"

namespace console {
namespace {

constexpr std::string_view kProtections = "protections";  // the world file
constexpr size_t kMostKept = 100'000;                     // log lines
constexpr size_t kMostHeard = 1000;                       // chat lines of a player

/// What packages keep as `float` comes widened: 0.30000001192092896, where 0.3 reads back as the same.
double unwidened(double v) {
  // A number that float can't hold exactly didn't come from one, and a short one like 0.5 needs no
  // repair. The rest is written as the shortest float text and read again, so 0.30000001192092896
  // becomes 0.3.
  if (double(float(v)) != v || number_text(v).size() < 15) return v;
  char text[32];
  const char* const end = std::to_chars(text, std::end(text), float(v)).ptr;
  return parse_number(std::string_view(text, size_t(end - text))).value_or(v);
}

/// Reads a number at the front of `text`, or leaves it as it is.
std::optional<double> cut_number(std::string_view& text) {
  size_t end = text.starts_with('-') ? 1 : 0;
  while (end < text.size() && (std::isdigit(uint8_t(text[end])) || text[end] == '.')) ++end;
  const auto value = parse_number(text.substr(0, end));
  if (value) text.remove_prefix(end);
  return value;
}
/// X,Y,Z at the front; more or fewer numbers in a row are something else.
std::optional<Vec3> cut_point(std::string_view& text) {
  std::vector<double> numbers;
  while (const auto value = cut_number(text)) {
    numbers.push_back(*value);
    if (!text.starts_with(',')) break;
    text.remove_prefix(1);
  }
  // 1,2,3 passes and so does `1,2,3, then`, as a trailing comma brings no fourth number. 1,2 and
  // 1,2,3,4 fail by their count, 1,2,3x by the letter behind it.
  if (numbers.size() != 3 || (!text.empty() && std::isalnum(uint8_t(text[0])))) return {};
  return Vec3{numbers[0], numbers[1], numbers[2]};
}

/// The first X,Y,Z or #NUMBER of an object that stands there for itself.
Console::Mark find_mark(std::string_view text, const Objects& objects) {
  const auto part_of_word = [](char c) {
    return std::isalnum(uint8_t(c)) || std::string_view("_.,-#").find(c) != std::string_view::npos;
  };
  for (size_t i = 0; i < text.size(); ++i) {
    // Without this a search could start in the middle: in 1,2,3,4 the tail 2,3,4 would count as a
    // point.
    if (i > 0 && part_of_word(text[i - 1])) continue;
    std::string_view rest = text.substr(i);
    if (const auto point = cut_point(rest)) return *point;
    if (!rest.starts_with('#')) continue;
    rest.remove_prefix(1);
    const auto id = cut_number(rest);
    if (id && *id >= 1 && *id < 1e9 && objects.by_id(int(*id))) return int(*id);
  }
  return {};
}

}  // namespace

// Notices must exist before open(), which has it listen to the server. With a menu no server runs
// until submit() finds a choice made.
Console::Console(std::function<ServerOptions()> options, std::ostream& out, std::optional<MenuOptions> menu)
    : out(out), options_(std::move(options)), notices_(std::make_unique<Notices>()) {
  if (menu)
    menu_ = std::make_unique<MainMenu>(*this, std::move(*menu));
  else
    open();
}
Console::~Console() = default;

void Console::log(const LogLine& line) {
  if (log_.size() >= kMostKept) log_.erase(log_.begin(), log_.begin() + kMostKept / 2);
  log_.push_back(line);
  if (line.level > (loads_package_ ? Level::error : Level::warning)) return;
  const std::string text = std::string(level_word(line.level)) + ": " + strip_escapes(line.text);
  // While the server's constructor runs, server_ is still empty; without a listener such lines
  // wait in early_. Later ones stay in log_ alone.
  if (notice)
    notice(text);
  else if (!server_)
    early_.push_back(text);
}
void Console::print(std::string_view line) {
  if (notice) return notice(line);
  out << line << '\n';
}

void Console::open() {
  ServerOptions options = options_();
  // The sinks and the hooks below hold `this`, so the console must outlive the server and stay
  // where it is.
  options.log_sink = [this](const LogLine& line) { log(line); };
  options.print_sink = [this](std::string_view line) { print(line); };
  loads_package_ = false;  // the last start may have failed in the middle of one
  for (PackageInfo& package : options.packages)
    package.init.wrap([this](const auto& former, Server& server) {
      loads_package_ = true;
      former(server);
      loads_package_ = false;
    });
  server_ = std::make_unique<Server>(std::move(options));
  protections_ = {};
  const auto kept = server_->read_world_file(kProtections);
  if (kept && !protections_.from_text(*kept)) server_->keep_unreadable(kProtections, *kept);
  server_->hooks.is_protected.wrap([this](const auto& former, Pos pos, const std::string& name) {
    const auto boxes = protections_.at(pos);
    // The last box found decides. No box, or the owner "-", leaves the question to the hook that
    // was there before; otherwise the place is protected from anyone but the owner.
    const std::string owner = boxes.empty() ? "-" : boxes.back().data;
    return owner == "-" ? former(pos, name) : owner != name;
  });
  notices_->listen(*server_);
}

void Console::protect(Pos min, Pos max, const std::string& owner) {
  const Box area{double(min.x), double(min.y), double(min.z), double(max.x), double(max.y), double(max.z)};
  // Boxes wholly inside the new area are replaced, those that only overlap it stay. "-" gets a box
  // only where one is left to override, because unprotected ground needs none.
  for (const BoxIndex::Entry& box : protections_.within(min, max))
    if (area.contains(box.min) && area.contains(box.max)) protections_.remove(box.id);
  if (owner != "-" || !protections_.within(min, max).empty()) protections_.insert(min, max, owner);
  server_->write_world_file(kProtections, protections_.to_text());
}

bool Console::close() {
  ended_ = true;
  if (menu_) {
    menu_ = nullptr;
    out << "The menu closes.\n";
  }
  if (!server_) return stopped_in_order_;
  const size_t known = log_.size();
  // Lines logged while stopping are kept from `notice`, because the loop below prints the errors
  // among them. leaving() runs while the server still exists.
  const auto shown = std::exchange(notice, nullptr);
  if (leaving) leaving();
  server_.reset();
  notice = shown;
  stopped_in_order_ = true;
  // log() may have thrown away its older half in the meantime, so `known` can lie past the end.
  for (size_t i = std::min(known, log_.size()); i < log_.size(); ++i) {
    if (log_[i].level != Level::error) continue;
    out << "error: " << strip_escapes(log_[i].text) << '\n';
    stopped_in_order_ = false;
  }
  return stopped_in_order_;
}
void Console::restart(bool crash) {
  if (menu_) return menu_->open();
  // Collects what was heard before the server goes. ended_, set by close(), is cleared only when
  // open() has succeeded, so a failed restart leaves the console ended.
  gather();
  if (crash) server_->crash();
  acting_.clear();
  if (!close()) throw Failure("the world could not be stopped in order, so it stays closed");
  open();
  ended_ = false;
}

// ---- Lines

std::string Console::answer_of(std::string_view line) {
  const std::string_view name = line.substr(0, line.find_first_of(" \t"));
  const Command& command = need_command(*this, name);
  searched_ = command.searches;
  Words words(*this, line.substr(name.size()));
  return command.run(*this, words);
}

bool Console::run(std::string_view line) {
  line = trim(line);
  if (line.starts_with('-')) line.remove_prefix(1);
  if (line.empty() || line[0] == '#') return true;
  plays_here_ = true;
  bool done = false;
  std::string answer;
  try {
    answer = answer_of(line);
    done = true;
  } catch (const std::exception& e) {
    answer = std::string("error: ") + e.what();
  }
  if (!answer.empty()) out << answer << '\n';
  gather();
  if (server_ && server_->shutdown_requested()) ended_ = true;
  if (!done || !server_) return done;

  // An answer with a place or an object sets the mark. One without leaves the old mark, unless the
  // command searches: then finding nothing clears it.
  if (Mark found = find_mark(answer, server_->objects); found.index() != 0 || searched_) mark_ = found;
  return true;
}

int Console::run_script(std::istream& in) {
  for (std::string line; !ended_ && std::getline(in, line);) {
    const std::string_view text = trim(line);
    if (text.empty() || text[0] == '#') continue;
    out << "> " << text << std::endl;
    if (!run(text) && text[0] != '-') return 1;
  }
  return 0;
}

// ---- What commands need

Player* Console::player_or_none() { return server_ ? server_->get_player_by_name(acting_) : nullptr; }
// Needs a running server. In single player the first call that needs a player brings him in; once
// a name is set, its absence is an error and nobody else is taken instead.
Player& Console::player() {
  if (Player* const player = player_or_none()) return *player;
  // He may have come in by the page already.
  if (acting_.empty() && server_->is_single_player() &&
      (server_->get_player_by_name("singleplayer") || server_->clients().join("singleplayer"))) {
    acting_ = "singleplayer";
    return *player_or_none();
  }
  if (const auto here = server_->get_connected_players(); !here.empty())
    throw Failure("the one you acted for has left; `as " + here[0]->name() + "` acts for another");
  throw Failure("nobody has joined; `join NAME` brings a player");
}

ShownForm Console::form() {
  if (!menu_) return server_->clients().form(player());
  return {.name = menu_->ui().name(), .text = menu_->ui().form(), .node = {}};
}
bool Console::form_open() {
  const Player* const player = player_or_none();
  return menu_ || (player && server_->clients().form_open(*player));
}
Taken Console::submit(const Fields& changed) {
  if (!menu_) return server_->clients().submit(player(), changed);
  const std::string refusal = menu_->ui().submit(changed);
  if (menu_->chosen()) {
    open();  // throws when that can't be done, and the menu stays
    menu_ = nullptr;
  }
  return {refusal.empty(), refusal};
}
Taken Console::close_form() {
  if (!menu_) return server_->clients().close(player());
  menu_->ui().press_back();
  return {};
}

void Console::step(double dtime) {
  if (server_) server_->step(dtime);
  if (!stepped) return;
  gather();
  stepped(dtime);
}
// While waits() answers yes the world stands still, unless a line has been run here since the
// waiting began. Listeners are served in both cases.
void Console::live(double dtime) {
  const bool is_away = server_ && waits && waits();
  if (!is_away) plays_here_ = false;
  if (!is_away || plays_here_) return step(dtime);
  if (stepped) {
    gather();
    stepped(dtime);
  }
}
void Console::wait(double seconds, double dtime) {
  // Whole microseconds keep rounding errors from adding a step: 0.25 s by 0.1 gives steps of 0.1,
  // 0.1 and 0.05. `dtime` must not round to 0, or the loop makes no headway.
  int64_t left = std::llround(seconds * 1e6);
  const int64_t length = std::llround(dtime * 1e6);
  const auto stops = [&] { return (server_ && server_->shutdown_requested()) || (interrupted && interrupted()); };
  while (left > 0 && !stops()) {
    step(double(std::min(left, length)) / 1e6);
    left -= length;
  }
}

std::string Console::readable(std::string_view text) {
  if (!server_) return strip_escapes(text);
  const Player* const player = player_or_none();
  return strip_escapes(server_->translations.translate(player ? player->language : "", text));
}
std::string Console::plain(std::string_view text) {
  // Line breaks are turned into a written \n first, since removing control characters would lose
  // them, and the text stays on one line.
  return remove_controls(replace_all(readable(text), "\n", "\\n"), "\t");
}
std::string Console::plain_value(const Value& value) {
  if (value.text()) return plain(*value.text());
  if (value.number()) return number_text(unwidened(*value.number()));
  // Rebuilds tables from the inside out, so texts and numbers at each depth are made readable;
  // keys stay as they are. It is a std::function because it calls itself.
  const std::function<Value(const Value&)> shown = [&](const Value& part) -> Value {
    if (part.text()) return readable(*part.text());
    if (part.number()) return unwidened(*part.number());
    if (!part.table()) return part;
    Table table;
    for (const auto& [key, entry] : *part.table()) table.emplace(key, shown(entry));
    return table;
  };
  return write_literal(shown(value));
}

std::string Console::plain_item(ItemStack stack) {
  const Metadata meta = stack.meta();
  // A script gets the whole item text with readable metadata, while people get name and count with
  // a few remarks.
  if (!for_people()) {
    for (const auto& [key, text] : meta.all()) stack.meta().set(key, readable(text));
    return plain(stack.to_string());
  }
  std::string text = ItemStack(stack.name(), stack.count()).to_string();
  const std::string called = plain(stack.short_description(server_->content));
  if (!meta.empty() && called != stack.name()) text += " \"" + called + '"';
  if (const std::string& shown = meta.get("count_meta"); !shown.empty()) text += ", shows " + shown;
  // Wear of 32768 out of 65536 reads 50 %, and the least wear reads 1 %, not 0.
  if (stack.wear() > 0) text += ", " + std::to_string(std::max(1, 100 * stack.wear() / 65536)) + " % worn";
  return text;
}

bool Console::gather() {
  if (menu_) return gather_menu();
  if (!server_) return false;
  bool told = false;
  const auto tell = [&](std::string_view text) { notice(text), told = true; };
  for (const Player* const player : server_->get_connected_players()) {
    const std::string name = player->name();
    // Chat is shown at once only for the player acted for; that of others is kept for take_chat().
    // News of others is shown under their name.
    const bool seen = notice && name == acting_;
    for (std::string& line : server_->clients().take_chat(name)) {
      if (seen) tell(strip_escapes(line));
      auto& lines = chat_[name];
      if (lines.size() >= kMostHeard) lines.erase(lines.begin(), lines.begin() + kMostHeard / 2);
      lines.push_back(std::move(line));
    }
    for (const std::string& news : notices_->news(*player))
      if (notice) tell(seen ? news : name + ": " + news);
    for (const FormNotice& form : server_->clients().take_form_notices(name)) {
      // One that is shown anew while it is open, as the pages of a book are, is no news.
      const std::string before = std::exchange(open_forms_[name], form.shown ? form.name : "");
      if (seen && form.shown && form.name != before && !player->dead) tell(form_summary(*this));
    }
  }
  std::erase_if(chat_, [&](const auto& heard) { return !server_->get_player_by_name(heard.first); });
  return told;
}
/// A screen of the menu comes up by itself, too.
bool Console::gather_menu() {
  if (!notice || ended_) return false;
  const ShownForm form = this->form();
  if (form.name == menu_seen_.name && form.text == menu_seen_.text) return false;
  const bool known = form.name == menu_seen_.name;
  menu_seen_ = form;
  notice(known ? form_sketch(*this) : form_summary(*this));
  return true;
}
std::vector<std::string> Console::take_chat(const std::string& name) {
  // Gathers first, so that the newest lines are included, and hands out each line once.
  gather();
  return std::exchange(chat_[name], {});
}

}  // namespace console
