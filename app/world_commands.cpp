// Looking at the world, and running it.
#include <algorithm>
#include <cmath>

#include "app/describe.h"
#include "app/map.h"
#include "app/words.h"
#include "engine/server/dropped_item.h"

namespace console {
namespace {

// The pattern of the commands that look at a place: read the position, let end() refuse surplus
// words, load, and only then ask the world. A line that is wrong thus fails before anything is
// loaded.
std::string get(Console& c, Words& words) {
  const Pos pos = words.cell();
  words.end();
  c.load(pos, pos);
  const Node node = c.server().world.get_node(pos);
  return std::string(node.name) + ' ' + std::to_string(node.param1) + ' ' + std::to_string(node.param2);
}

std::string meta(Console& c, Words& words) {
  const Pos pos = words.cell();
  words.end();
  c.load(pos, pos);
  // as_const keeps the lookup to const members of the world, since looking shall change nothing. A
  // node without metadata gives an empty answer and no Failure.
  const NodeMeta* const meta = std::as_const(c.server().world).find_meta(pos);
  if (!meta) return {};
  std::vector<std::string> lines;
  for (const auto& [key, value] : meta->all()) lines.push_back(c.plain(key + '=' + value));
  for (std::string& line : inventory_lines(c, meta->inventory())) lines.push_back(std::move(line));
  return join(lines, "\n");
}

std::string light(Console& c, Words& words) {
  const Pos pos = words.cell();
  words.end();
  c.load(pos, pos);
  return std::to_string(c.server().world.light_at(pos));
}

std::string timer(Console& c, Words& words) {
  const Pos pos = words.cell();
  words.end();
  c.load(pos, pos);
  const NodeTimer timer = c.server().world.timer(pos);
  // A timer past its time shows 0 and not a negative rest: timeout 5 with elapsed 3.5 gives 1.5,
  // with elapsed 5.2 it gives 0.
  return timer.is_running() ? number(std::max(0.0, timer.timeout() - timer.elapsed())) : "none";
}

std::string biome(Console& c, Words& words) {
  const Pos pos = words.cell();
  words.end();
  // Asks the map generator and not the stored world, so nothing is loaded first.
  const auto biome = c.server().mapgen.biome_at(pos);
  return biome ? biome->name + ' ' + number(biome->heat, 2) + ' ' + number(biome->humidity, 2) : "none";
}

std::string count(Console& c, Words& words) {
  const auto [min, max] = words.area();
  const std::string name = words.more() ? words.node(true) : "";
  words.end();
  c.load(min, max);
  std::map<std::string_view, int64_t> counts;
  int64_t named = 0;
  const Content& content = c.server().content;
  const NodeSet* const wanted = name.empty() ? nullptr : &content.node_set(NameList(name));
  // One counter for each id, so the loop over up to 64 million cells needs just an index and no
  // search by name. It is sized after the load, so that an id which loading adds has its place
  // too.
  std::vector<int64_t> by_id(content.id_count());
  for (int z = min.z; z <= max.z; ++z)
    for (int y = min.y; y <= max.y; ++y)
      for (int x = min.x; x <= max.x; ++x) ++by_id[c.server().world.cell({x, y, z}).id];
  for (size_t id = 0; id < by_id.size(); ++id) {
    if (by_id[id]) counts[content.name(ContentId(id))] += by_id[id];
    if (wanted && wanted->has(ContentId(id))) named += by_id[id];
  }
  if (wanted) return std::to_string(named) + ' ' + name;
  std::vector<std::pair<std::string_view, int64_t>> sorted(counts.begin(), counts.end());
  // The map has handed the names over in alphabetical order, and a stable sort keeps it among
  // equal counts: 7 of a:x stand before 7 of a:y.
  std::stable_sort(sorted.begin(), sorted.end(), [](auto& a, auto& b) { return a.second > b.second; });
  std::vector<std::string> lines;
  for (const auto& [node, n] : sorted) lines.push_back(std::to_string(n) + ' ' + std::string(node));
  return join(lines, "\n");
}

std::string find(Console& c, Words& words) {
  const std::string name = words.node(true);
  const auto [min, max] = words.area();
  words.end();
  c.load(min, max);
  const NodeSet& wanted = c.server().content.node_set(NameList(name));
  std::vector<std::string> lines;
  // Height is the outermost loop, so positions come lowest first, and the early return below
  // leaves out only higher ones or later ones at the same height.
  for (int y = min.y; y <= max.y; ++y)
    for (int z = min.z; z <= max.z; ++z)
      for (int x = min.x; x <= max.x; ++x) {
        if (!wanted.has(c.server().world.cell({x, y, z}).id)) continue;
        lines.push_back(cell_text({x, y, z}));
        // The 20th hit ends the search, even when it was the last in the box. The hint is only for
        // people, so that others get nothing but positions.
        if (lines.size() < 20) continue;
        if (c.for_people()) lines.push_back("These are the lowest; `nearest " + name + "` finds the next one.");
        return join(lines, "\n");
      }
  return join(lines, "\n");
}

std::string nearest(Console& c, Words& words) {
  constexpr int kMost = 5;
  const std::string name = words.node(true);
  // 190 means a box of 381 nodes on each side, 55,306,341 in all, and so stays below the limit
  // that area() sets for boxes.
  const int radius = words.more() ? words.whole("the radius", 1, 190) : 64;
  words.end();
  const Vec3 from = c.player().pos();
  const Pos here = round_pos(from);
  const NodeSet& wanted = c.server().content.node_set(NameList(name));
  std::vector<std::pair<double, Pos>> found;
  // Doubles the cube until something is found: with radius 100 it reaches 8, 16, 32, 64 and then
  // 100. A near hit saves loading the whole radius.
  for (int reach = std::min(8, radius); found.empty(); reach = std::min(2 * reach, radius)) {
    const Pos min = here - Pos{reach, reach, reach}, max = here + Pos{reach, reach, reach};
    c.load(min, max);
    // Hits in the corners of the cube don't count yet: with reach 8 the one at 8,8,8 from here is
    // 13.9 away, while a node at 9,0,0 lies outside and would be nearer. Within reach itself
    // nothing is missed, as the cube holds the whole ball.
    for (int z = min.z; z <= max.z; ++z)
      for (int y = min.y; y <= max.y; ++y)
        for (int x = min.x; x <= max.x; ++x)
          if (const Pos pos{x, y, z}; wanted.has(c.server().world.cell(pos).id) && distance(from, pos) <= reach)
            found.emplace_back(distance(from, pos), pos);
    // Without this the loop would never end when there is nothing to find, as reach stays at
    // radius from here on.
    if (reach == radius) break;
  }
  // Sorts by distance, then by position among equals. These are the hits of the last round only,
  // so there may be fewer than kMost although more lie further out.
  std::ranges::sort(found);
  std::vector<std::string> lines;
  for (const auto& [far, pos] : found)
    if (lines.size() < kMost)
      lines.push_back(cell_text(pos) + ' ' + std::string(c.server().world.get_node(pos).name) + ' ' + number(far, 1));
  if (lines.empty() && c.for_people()) return "There is none within " + std::to_string(radius) + " nodes.";
  return join(lines, "\n");
}

std::string objects(Console& c, Words& words) {
  const double radius = words.more() ? words.number("the radius") : 16;
  words.end();
  Player& player = c.player();
  auto near = c.server().objects.objects_near(player.pos(), radius);
  std::erase(near, player.ref());
  const auto far = [&](const ObjectRef& object) { return distance(object.pos(), player.pos()); };
  std::stable_sort(near.begin(), near.end(), [&](auto& a, auto& b) { return far(a) < far(b); });
  std::vector<std::string> lines;
  for (const ObjectRef& object : near) {
    // The # and the id in front can be typed back as they stand, for words.object() to read.
    std::string line = '#' + std::to_string(object.id()) + ' ' + object_name(object) + ' ' + point_text(object.pos()) +
                       " hp=" + number(health(object));
    if (const auto* const item = object.entity<DroppedItem>()) line += " item=" + c.plain_item(item->itemstring);
    lines.push_back(std::move(line));
  }
  if (lines.empty() && c.for_people()) return "There is nothing within " + number(radius) + " nodes.";
  return join(lines, "\n");
}

std::string object(Console& c, Words& words) {
  const ObjectRef object = words.object();
  words.end();
  return object_text(c, object);
}

std::string map(Console& c, Words& words) {
  const auto radius = words.more() ? std::optional(words.whole("the radius", 1, 40)) : std::nullopt;
  words.end();
  return map_sketch(c, radius);
}

std::string log(Console& c, Words& words) {
  const std::string text = words.rest();
  std::vector<std::string> lines;
  for (const LogLine& line : c.take_log()) {
    std::string shown = std::string(level_word(line.level)) + ": " + c.plain(line.text);
    // The level already stands in front, so log error finds lines of that level as well as those
    // with the word in their text. An empty text is found in each line, which is how log alone
    // shows them all.
    if (shown.find(text) != shown.npos) lines.push_back(std::move(shown));
  }
  return join(lines, "\n");
}

std::string effects(Console& c, Words& words) {
  const std::string text = words.rest();
  std::vector<std::string> lines;
  // Unlike in log, the text is looked for in the line as it is, before plain() works on it.
  for (const Effect& effect : c.server().take_effects())
    if (effect.line.find(text) != effect.line.npos) lines.push_back(c.plain(effect.line));
  return join(lines, "\n");
}

std::string wait(Console& c, Words& words) {
  const double seconds = words.number("the number of seconds"), step = words.more() ? words.number("the step") : 0.1;
  words.end();
  if (seconds < 0 || seconds > 1e9) throw Failure("the seconds have to be 0 or more");
  if (step < 1e-6 || step > 1e6) throw Failure("the step has to be above 0; 0.1 is the usual one");
  // Counts a tenth of a second for each step: wait 5 has 50 steps and takes 5 s, wait 5 1 has 5
  // steps and takes 0.5 s. The check above has ruled out a step of 0.
  const double takes = seconds / step / 10;  // a step has its time, however much it moves
  if (c.for_people() && c.interrupted && takes > 3)
    c.notice("That takes " + number(takes, 0) + " seconds. Ctrl+C ends it.");
  c.wait(seconds, step);
  return {};
}

/// For people: 18:35 and what one calls it.
std::string clock_text(double time_of_day) {
  // Each entry has the hour at which its part ends, so they must stay in rising order for the
  // first match to be right. Night stands at both ends because it runs past midnight.
  constexpr std::pair<double, const char*> kUntil[] = {{4.8, "night"},    {11.5, "morning"}, {13, "midday"},
                                                       {17, "afternoon"}, {19.3, "evening"}, {24, "night"}};
  const int minutes = int(time_of_day * 24 * 60);
  // 0.5 gives 720 minutes: not below 11.5 * 60 = 690, but below 13 * 60 = 780, so midday. The
  // entry for 24 matches whatever is left of a time below 1, so there is an entry to read from.
  const auto part = std::find_if(std::begin(kUntil), std::end(kUntil), [&](auto& p) { return minutes < p.first * 60; });
  return fmt::format("{}:{:02}, {}", minutes / 60, minutes % 60, part->second);
}

std::string time(Console& c, Words& words) {
  WorldTime& time = c.server().time;
  // Reads and checks the rest of the line before it returns, so a bad time or a surplus word
  // leaves the clock as it was and not held.
  const auto time_of_day = [&] {
    const double t = words.number("the time of day");
    words.end();
    if (t < 0 || t >= 1) throw Failure("a time of day is 0 (midnight) or more and below 1; 0.5 is noon");
    return t;
  };
  if (!words.more()) return c.for_people() ? clock_text(time.time_of_day()) : number(time.time_of_day());
  if (words.peek() == "hold") {
    words.word("");
    time.set_time_of_day(time_of_day());
    time.hold_time_of_day(true);
  } else if (words.peek() == "go") {
    words.word("");
    words.end();
    time.hold_time_of_day(false);
  } else {
    // Whether the time is held stays as it was; only hold and go change that.
    time.set_time_of_day(time_of_day());
  }
  return {};
}

std::string save(Console& c, Words& words) {
  words.end();
  if (!c.server().save()) throw Failure("the world could not be saved; `log error` says why, and nothing is lost yet");
  return {};
}

/// While a disk is full, what isn't saved lives only in this process.
void save_before_the_end(Console& c) {
  // The Failure is thrown before the caller reaches its restart or quit, so the world goes on with
  // what it has in memory. In the menu no save is tried.
  if (!c.in_menu() && !c.server().save())
    throw Failure("the world can't be saved, so it stays open; make room and try again, or give it up with `crash`");
}

std::string restart(Console& c, Words& words) {
  const std::string how = words.more() ? words.word("") : "";
  words.end();
  if (!how.empty() && how != "crash") throw Failure("write `restart` or `restart crash`");
  // With crash the save is skipped, and what changed since the last one is dropped.
  if (how.empty()) save_before_the_end(c);
  c.restart(how == "crash");
  return {};
}

std::string quit(Console& c, Words& words) {
  words.end();
  save_before_the_end(c);
  c.quit();
  return {};
}

constexpr Command kCommands[] = {
    {"get", "POS", "The node there: its name, param1 and param2.", "get here+0,-1,0", get},
    {"meta", "POS", "The node's metadata, then what lies in it.", "meta 3,1,-2", meta},
    {"light", "POS", "The light there now, 0 to 15.", "light here", light},
    {"timer", "POS", "The seconds until the node's timer fires, or none.", "timer 3,1,-2", timer},
    {"biome", "POS", "The biome there, its heat and its humidity.", "biome here", biome},
    {"count", "POS POS [NAME]", "How many nodes of each name are in the box, or only of that name or group:G.",
     "count -8,-8,-8 8,8,8 group:tree", count},
    {"find", "NAME POS POS", "Where nodes of a name or group:G are in the box: up to 20 positions, lowest first.",
     "find default:stone here+-5,-5,-5 here+5,5,5", find, true},
    {"nearest", "NAME [RADIUS]", "Where the next nodes of a name or group:G are, nearest first, and how far away.",
     "nearest group:tree", nearest, true},
    {"objects", "[RADIUS]", "Creatures, things and other players around you, nearest first.", "objects 30", objects,
     true},
    {"object", "OBJECT", "All that is known of an object: #NUMBER, #NAME for the nearest, or $.", "object #12", object},
    {"about", "NAME", "What an item, a node or a creature is, and the recipes that make it; PACKAGE:* lists names.",
     "about default:furnace", about},
    {"map", "[RADIUS]",
     "What is around you, seen from above: the land, or under a roof the rooms and caves that lead to you.", "map 30",
     map},
    {"log", "[TEXT]", "What was logged since the last time; with TEXT only lines that hold it.", "log error", log},
    {"effects", "[TEXT]", "Sounds and particles since the last time; with TEXT only lines that hold it.",
     "effects sound", effects},
    {"wait", "SECONDS [STEP]",
     "Lets the world run that long, in steps of 0.1 s or STEP. At a terminal you wait as long.", "wait 5", wait},
    {"time", "[T | hold T | go]",
     "The time of day, 0 to 1 (0.5 is noon). Operators set it, stop it there, let it go on.", "time hold 0.5", time},
    {"save", "", "Saves the world now. It also saves itself every few seconds and at the end.", "save", save},
    {"restart", "[crash]", "Stops and opens the world again; with crash as it was last saved.", "restart", restart},
    {"quit", "", "Saves and ends.", "quit", quit},
};

}  // namespace

// The commands and their table are local to this file; this group is how the rest gets at them.
const CommandGroup kWorldCommands{"World", kCommands};

}  // namespace console
