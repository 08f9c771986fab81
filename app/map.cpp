/*
 * Draws the land around the player as text with north at the top, two signs for each square, and a
 * legend below. map_sketch() picks a frame, loads the land, notes the objects by square, and then
 * fills each square with an object, a cover or a height relative to the player. In the open each
 * column is scanned from above by look_down(); for people under a roof, look_around() spreads out
 * from the player through the open nodes instead. Both objects and rooms add to Marks, so they
 * have to be done before the legend is written.
 */
#include "app/map.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <numbers>

#include "app/words.h"

namespace console {
namespace {

constexpr int kUp = 48, kDown = 48;  // how far above and below the surface is looked
constexpr int kStairs = 8;           // how far up and down a cave is followed
// Two signs a node, since letters are twice as high as they are wide.
constexpr std::string_view kTree = "/\\", kBush = "()", kWater = "~~", kLava = "!!", kWall = "##", kDeep = "  ";
constexpr std::pair<std::string_view, std::string_view> kMeanings[] = {
    {kTree, "trees"}, {kBush, "bushes"}, {kWater, "water"}, {kLava, "lava"}, {kWall, "walls"}};
// Both in the order of yaw quarters, counted from north by way of west.
constexpr std::string_view kArrows = "^<v>", kDirections[] = {"north", "west", "south", "east"};

// The comparison orders the counts in look_down() and tells map_sketch() whether the ground
// changed from one square to the next.
struct Column {
  std::string cover{};  // what hides the ground: trees, water; empty for bare ground
  int ground = 0;       // the height on which one can stand
  auto operator<=>(const Column&) const = default;
};

/// Two letters for each thing: those of players begin with a capital.
class Marks {
 public:
  std::string operator()(std::string name, bool is_player = false) {
    for (const auto& [mark, known] : all_)
      if (known == name) return mark;
    // For "default:stone_with_iron" this leaves "iron " and the mark "ir"; if that is taken, the
    // second letter moves on to "io", "in" and "i ". The added space gives one-letter names a
    // second sign.
    std::string letters = lower(name.substr(name.find(':') + 1)) + ' ';
    if (const size_t with = letters.find("_with_"); with != letters.npos) letters.erase(0, with + 6);  // ores
    if (is_player) letters[0] = char(std::toupper(uint8_t(letters[0])));
    std::string mark = letters.substr(0, 2);
    for (size_t i = 2; i < letters.size() && all_.contains(mark); ++i) mark[1] = letters[i];
    all_[mark] = std::move(name);
    return mark;
  }
  const std::map<std::string, std::string>& all() const { return all_; }

 private:
  std::map<std::string, std::string> all_;
};

std::string_view cover_of(const Content& content, const ItemDef& node) {
  if (node.is_liquid()) return node.damage_per_second > 0 ? kLava : kWater;
  const auto in = [&](std::string_view group) { return content.group(node.name, group) != 0; };
  // Leaves that decay belong to a tree, so this comes first; other leaves count as bushes.
  if (in("tree") || in("leafdecay")) return kTree;
  return in("leaves") ? kBush : std::string_view();
}
/// That of a solid node or a liquid; snow on a tree belongs to the tree.
std::string_view cover_at(const Server& server, Pos pos, const ItemDef& def) {
  const std::string_view cover = cover_of(server.content, def);
  const ItemDef* const below = cover.empty() ? server.world.def(pos + Pos{0, -1, 0}) : nullptr;
  // A liquid below doesn't count, so a solid node lying on water is still ground.
  return below && !below->is_liquid() ? cover_of(server.content, *below) : cover;
}

// The topmost cover is remembered while the scan goes on to the ground beneath it: a lake gives
// the water sign with the height of its bed. Nodes that aren't loaded, and those neither solid nor
// liquid, are passed over. If no bare ground turns up in the 96 heights, the cover found so far is
// used, or blanks.
Column look_down(const Server& server, int x, int z, int top) {
  std::string cover;
  for (int y = top; y > top - kUp - kDown; --y) {
    const ItemDef* const def = server.world.def({x, y, z});
    if (!def || !(def->walkable || def->is_liquid())) continue;
    const std::string_view above = cover_at(server, {x, y, z}, *def);
    if (above.empty()) return {cover, y + 1};
    if (cover.empty()) cover = above;
  }
  return {cover.empty() ? std::string(kDeep) : cover, top - kUp - kDown};
}

/// What a square of land mostly is.
Column look_down(const Server& server, int x, int z, int top, int size) {
  std::map<Column, int> columns;
  // Size 3 covers -1 to 1 and size 4 covers -2 to 1, which matches `sign_of` in map_sketch(). On a
  // tie the column that sorts first wins.
  for (int i = 0; i < size * size; ++i)
    ++columns[look_down(server, x - size / 2 + i % size, z - size / 2 + i / size, top)];
  return std::max_element(columns.begin(), columns.end(), [](auto& a, auto& b) { return a.second < b.second; })->first;
}

bool has_roof(const Server& server, Pos pos) {
  // Starts above the player's head, two nodes up. Trees and bushes overhead are no roof, since
  // they have a cover.
  for (int y = pos.y + 2; y < pos.y + kUp; ++y) {
    const ItemDef* const def = server.world.def({pos.x, y, pos.z});
    if (def && def->walkable && cover_at(server, {pos.x, y, pos.z}, *def).empty()) return true;
  }
  return false;
}

/// What a player wants to find again: whatever answers a click, and ores.
bool is_worth_a_mark(const Server& server, Pos pos, const ItemDef& def) {
  if (def.on_rightclick) return true;
  const NodeMeta* const meta = server.world.find_meta(pos);
  if (meta && !meta->get("form").empty()) return true;
  const auto& ores = server.content.ores();
  // Only ores of the scatter kind count; other kinds get a plain wall sign.
  return std::any_of(ores.begin(), ores.end(),
                     [&](const OreDef& ore) { return ore.ore_type == OreType::scatter && ore.ore == def.name; });
}

/// The rooms and caves that lead to a place, with their walls; nothing that lies behind.
std::map<std::pair<int, int>, Column> look_around(const Server& server, Pos here, Pos far, Marks& marks) {
  std::map<std::pair<int, int>, Column> columns;
  std::map<std::pair<int, int>, int> nearest;  // how far the floor shown is above or below
  std::set<Pos> known{here};
  for (std::deque<Pos> open{here}; !open.empty(); open.pop_front()) {
    const Pos at = open.front();
    const std::pair place{at.x, at.z};
    const ItemDef *const inside = server.world.def(at), *const floor = server.world.def(at + Pos{0, -1, 0});
    const ItemDef* const liquid = inside && inside->is_liquid() ? inside
                                  : floor && floor->is_liquid() ? floor
                                                                : nullptr;
    const int steps = std::abs(at.y - here.y);
    // Several floors can share a square, and the one nearest in height to the player is shown: one
    // node down beats three up. A wall sign leaves `nearest` alone, so any floor found later
    // replaces it.
    if ((liquid || (floor && floor->walkable)) && (!nearest.contains(place) || steps < nearest[place])) {
      nearest[place] = steps;
      columns[place] = {liquid ? std::string(cover_of(server.content, *liquid)) : "", at.y};
    }
    for (const Pos face : kFaces) {
      const Pos next = at + face, way = next - here;
      if (std::abs(way.x) > far.x || std::abs(way.y) > far.y || std::abs(way.z) > far.z) continue;
      const ItemDef* const def = server.world.def(next);
      // Solid nodes are noted as known too, so each is judged once, whichever side it is reached
      // from. Nodes that aren't loaded stop the search.
      if (!def || !known.insert(next).second) continue;
      if (!def->walkable)
        open.push_back(next);
      else if (is_worth_a_mark(server, next, *def)) {
        // Steps are at least 0, so no floor above or below can replace the mark.
        nearest[{next.x, next.z}] = -1;
        columns[{next.x, next.z}] = {marks(def->name), next.y};
      } else
        columns.try_emplace({next.x, next.z}, Column{std::string(kWall), 0});
    }
  }
  return columns;
}

/// Heights stand where they change from west to east, else a sign says: higher, level, lower.
std::string height_sign(int height, bool changed) {
  // Each answer is two signs wide, or the rows would shift: 3 after a change is "+3", 3 again is "
  // '", and a change to -12 is "vv".
  if (height == 0) return " .";
  if (!changed) return height > 0 ? " '" : " ,";
  if (std::abs(height) > 9) return height > 0 ? "^^" : "vv";
  return (height > 0 ? "+" : "-") + std::to_string(std::abs(height));
}

/// How many signs there are each way of the player, and how many nodes wide each is.
struct Frame {
  int across, along, size;
};
Frame frame_of(const Console& console, std::optional<int> radius) {
  // Without people the window plays no part: 14 nodes each way unless a radius is given, one node
  // a sign.
  if (!console.for_people()) return {radius.value_or(14), radius.value_or(14), 1};
  const int across = std::max(1, (console.window.columns / 2 - 1) / 2), wanted = radius.value_or(across);
  // Rounded up so that the radius fits. A window of 80 columns has room for 19 squares each way,
  // and a radius of 50 makes them 3 nodes wide.
  const int size = (wanted + across - 1) / across;
  const int other_lines = size > 1 ? 6 : 5;  // the command, north, the legend, the prompt
  const int along = std::max(1, (console.window.lines - other_lines - 1) / 2);
  return size > 1 ? Frame{across, along, size} : Frame{wanted, std::min(wanted, along), 1};
}

}  // namespace

std::string map_sketch(Console& console, std::optional<int> radius) {
  Server& server = console.server();
  const Player& player = console.player();
  const Pos here = round_pos(player.pos());
  Frame frame = frame_of(console, radius);
  const bool inside = console.for_people() && has_roof(server, here);
  // Rooms are drawn node by node, so a wide radius shows no more than the window holds.
  if (inside) frame.size = 1;

  const auto [across, along, size] = frame;
  // Counted from the higher of player and surface, so the scan begins above the land even for
  // somebody deep below it.
  const int top = std::max(here.y, server.mapgen.spawn_level(here.x, here.z).value_or(here.y)) + kUp;
  const Pos far{(across + 1) * size, inside ? kStairs : 0, (along + 1) * size};
  // Has to come before anything is looked at, since the scans pass over nodes that aren't loaded.
  console.load(inside ? here - far : Pos{here.x - far.x, top - kUp - kDown, here.z - far.z},
               inside ? here + far : Pos{here.x + far.x, top, here.z + far.z});

  Marks marks;
  std::map<std::pair<int, int>, std::string> objects;  // by sign
  // Rounds down, as plain division would pull squares west and south towards the middle: at size
  // 3, a way of -2 gives -1/3 and so square -1.
  const auto sign_of = [size = size](int way) { return int(std::floor((way + size / 2) / double(size))); };
  // The corners are about 1.42 times as far as the sides; what lies outside the frame is dropped
  // below.
  for (const ObjectRef& object : server.objects.objects_near(player.pos(), 1.5 * std::max(far.x, far.z))) {
    if (object == player.ref() || object.entity_name() == DROPPED_ITEM) continue;
    if (!object.is_player() && object.parent()) continue;  // what somebody carries
    const Pos way = round_pos(object.pos()) - here;
    if (std::abs(sign_of(way.x)) > across || std::abs(sign_of(way.z)) > along) continue;
    if (inside && std::abs(way.y) > kStairs) continue;
    // Of several objects in one square the last is shown, but the legend names them all.
    objects[{sign_of(way.x), sign_of(way.z)}] =
        marks(object.is_player() ? object.player_name() : object_name(object), object.is_player());
  }
  // The mask brings any number of turns into 0 to 3: -1 becomes 3, east.
  const int quarter = int(std::lround(player.look_yaw / (std::numbers::pi / 2))) & 3;
  // Set after the other objects, so the player's own sign wins in the middle.
  objects[{0, 0}] = std::string("@") + kArrows[size_t(quarter)];

  const auto rooms = inside ? look_around(server, here, far, marks) : std::map<std::pair<int, int>, Column>();
  const auto column_at = [&, size = size](int x, int z) {
    if (!inside) return look_down(server, here.x + x * size, here.z + z * size, top, size);
    const auto column = rooms.find({here.x + x, here.z + z});
    return column == rooms.end() ? Column{std::string(kDeep)} : column->second;
  };
  std::set<std::string> shown;
  std::string line, text = std::string(size_t(2 * across - 1), ' ') + "north\n";
  for (int z = along; z >= -along; --z) {
    // Starts each row as unknown, so bare ground in the first square shows its height as a change.
    Column before{std::string(kDeep)};
    for (int x = -across; x <= across; ++x) {
      const Column column = column_at(x, z);
      const auto object = objects.find({x, z});
      if (object != objects.end())
        line += object->second;
      else if (!column.cover.empty())
        line += column.cover;
      else
        line += height_sign(column.ground - here.y, !(column == before));
      shown.insert(column.cover);
      before = column;
    }
    // In a row of blanks nothing is found, and npos + 1 is 0, so the whole row goes and isn't
    // printed.
    if (inside) line.erase(line.find_last_not_of(' ') + 1);
    if (!line.empty()) text += line + '\n';
    line.clear();
  }
  text += "You are @ at " + cell_text(here) + ", looking " + std::string(kDirections[quarter]) + ".";
  for (const auto& [sign, meaning] : kMeanings)
    if (shown.contains(std::string(sign))) ((text += "  ") += sign) += ' ' + std::string(meaning);
  // Scripts get the full name, with the package before the colon.
  for (const auto& [mark, name] : marks.all())
    text += "  " + mark + ' ' + (console.for_people() ? name.substr(name.find(':') + 1) : name);
  text += "\nGround: . level with you, +2 ' higher by so much, -2 , lower, ^^ vv 10 or more.";
  return size == 1 ? text : text + " A sign is " + std::to_string(size) + " nodes wide.";
}

}  // namespace console
