#include "app/map.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "app/words.h"

namespace console {
namespace {

constexpr int kUp = 48, kDown = 48;  // how far above and below the surface is looked
// Two signs a node, since letters are twice as high as they are wide.
constexpr std::string_view kTree = "/\\", kBush = "()", kWater = "~~", kLava = "!!", kDeep = "  ";
constexpr std::string_view kArrows = "^<v>", kDirections[] = {"north", "west", "south", "east"};

struct Column {
  std::string_view cover;  // what hides the ground: trees, water; empty for bare ground
  int ground = 0;          // the height on which one can stand
  bool operator==(const Column&) const = default;
};

std::string_view cover_of(const Content& content, const ItemDef& node) {
  if (node.is_liquid()) return node.damage_per_second > 0 ? kLava : kWater;
  const auto in = [&](std::string_view group) { return content.group(node.name, group) != 0; };
  if (in("tree") || in("leafdecay")) return kTree;
  return in("leaves") ? kBush : std::string_view();
}

Column look_down(const Server& server, int x, int z, int top) {
  std::string_view cover;
  for (int y = top; y > top - kUp - kDown; --y) {
    const ItemDef* const def = server.world.def({x, y, z});
    if (!def || !(def->walkable || def->is_liquid())) continue;
    std::string_view above = cover_of(server.content, *def);
    if (above.empty()) {
      const ItemDef* const below = server.world.def({x, y - 1, z});
      if (below && !below->is_liquid()) above = cover_of(server.content, *below);  // snow on a tree
      if (above.empty()) return {cover, y + 1};
    }
    if (cover.empty()) cover = above;
  }
  return {cover.empty() ? kDeep : cover, top - kUp - kDown};
}

/// Two letters for a player or creature: players' begin with a capital.
std::string mark_of(const ObjectRef& object) {
  const std::string full = object_name(object), name = full.substr(full.find(':') + 1);
  std::string mark = (name + ' ').substr(0, 2);
  for (char& c : mark) c = char(std::tolower(uint8_t(c)));
  if (object.is_player()) mark[0] = char(std::toupper(uint8_t(mark[0])));
  return mark;
}

/// Heights stand where they change from west to east, else a sign says: higher, level, lower.
std::string height_sign(int height, bool changed) {
  if (height == 0) return " .";
  if (!changed) return height > 0 ? " '" : " ,";
  if (std::abs(height) > 9) return height > 0 ? "^^" : "vv";
  return (height > 0 ? "+" : "-") + std::to_string(std::abs(height));
}

}  // namespace

std::string map_sketch(Server& server, Player& player, int radius) {
  const Pos here = round_pos(player.pos());
  const int top = std::max(here.y, server.mapgen.spawn_level(here.x, here.z).value_or(here.y)) + kUp;
  server.world.generate_area(Pos{here.x - radius, top - kUp - kDown, here.z - radius},
                             Pos{here.x + radius, top, here.z + radius});

  std::map<std::pair<int, int>, std::string> marks;
  std::map<std::string, std::string> legend;
  for (const ObjectRef& object : server.objects.objects_near(player.pos(), 1.5 * radius)) {
    if (object == player.ref() || object.entity_name() == DROPPED_ITEM) continue;
    const Pos pos = round_pos(object.pos());
    if (std::max(std::abs(pos.x - here.x), std::abs(pos.z - here.z)) > radius) continue;
    legend[marks[{pos.x, pos.z}] = mark_of(object)] = object.is_player() ? object.player_name() : object_name(object);
  }
  const int quarter = int(std::lround(player.look_yaw / (std::numbers::pi / 2))) & 3;
  marks[{here.x, here.z}] = std::string("@") + kArrows[size_t(quarter)];

  std::string text = std::string(size_t(2 * radius - 1), ' ') + "north\n";
  for (int z = here.z + radius; z >= here.z - radius; --z) {
    Column before{kDeep, 0};
    for (int x = here.x - radius; x <= here.x + radius; ++x) {
      const Column column = look_down(server, x, z, top);
      const auto mark = marks.find({x, z});
      if (mark != marks.end())
        text += mark->second;
      else if (!column.cover.empty())
        text += column.cover;
      else
        text += height_sign(column.ground - here.y, !(column == before));
      if (column.cover == kTree) legend[std::string(kTree)] = "trees";
      if (column.cover == kBush) legend[std::string(kBush)] = "bushes";
      if (column.cover == kWater) legend[std::string(kWater)] = "water";
      if (column.cover == kLava) legend[std::string(kLava)] = "lava";
      before = column;
    }
    text += '\n';
  }
  text += "You are @ at " + cell_text(here) + ", looking " + std::string(kDirections[quarter]) + ".";
  for (const auto& [sign, meaning] : legend) text += "  " + sign + ' ' + meaning;
  return text + "\nGround: . level with you, +2 ' higher by so much, -2 , lower, ^^ vv by 10 or more.";
}

}  // namespace console
