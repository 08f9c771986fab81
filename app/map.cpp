#include "app/map.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>

#include "app/words.h"

namespace console {
namespace {

constexpr int kUp = 48, kDown = 48;  // how far above and below the surface is looked for

/// What can be seen of a column from above.
struct Column {
  std::string_view top;  // "" = nothing but air
  int ground = 0;        // height of the ground below trees and water
  std::string_view sign;
};

bool is_tree(const Content& content, std::string_view node) {
  return content.group(node, "tree") || content.group(node, "leaves") || content.group(node, "leafdecay");
}

/// Two signs a node, since letters are twice as high as they are wide.
std::string_view sign_of(const Content& content, std::string_view node) {
  const ItemDef* const def = content.find(node);
  if (!def) return "??";
  if (def->is_liquid()) return def->damage_per_second > 0 ? "!!" : "~~";
  if (is_tree(content, node)) return "/\\";
  return "";
}

Column look_down(const Server& server, int x, int z, int from) {
  const World& world = server.world;
  Column column{.top = {}, .ground = from - kUp - kDown, .sign = "  "};
  for (int y = from; y > from - kUp - kDown; --y) {
    const Cell cell = world.cell({x, y, z});
    const NodeTraits& traits = server.content.traits(cell.id);
    if (cell.id == kAir || cell.id == kIgnore) continue;
    const std::string_view name = server.content.name(cell.id);
    if (column.top.empty() && (traits.walkable || traits.liquid)) column = {name, y, sign_of(server.content, name)};
    column.ground = y;
    if (traits.walkable && !is_tree(server.content, name)) break;
  }
  return column;
}

}  // namespace

std::string map_sketch(Server& server, Player& player, int radius) {
  const Pos here = round_pos(player.pos());
  const int surface = server.mapgen.spawn_level(here.x, here.z).value_or(here.y);
  const int top = std::max(here.y, surface) + kUp;
  server.world.generate_area(Pos{here.x - radius, top - kUp - kDown, here.z - radius}, Pos{here.x + radius, top, here.z + radius});

  const int width = 2 * radius + 1;
  std::vector<Column> columns;  // from north to south, west to east
  for (int z = here.z + radius; z >= here.z - radius; --z)
    for (int x = here.x - radius; x <= here.x + radius; ++x) columns.push_back(look_down(server, x, z, top));

  std::map<Pos, std::string> marks;
  for (const ObjectRef& object : server.objects.objects_near(player.pos(), radius * 1.5)) {
    if (object.entity_name() == DROPPED_ITEM) continue;
    const std::string name = object.is_player() ? object.player_name() : std::string(object.entity_name());
    const Pos pos = round_pos(object.pos());
    marks[{pos.x, 0, pos.z}] = object.is_player() ? "P" + name.substr(0, 1) : "o" + name.substr(name.find(':') + 1, 1);
  }
  // A quarter turn each from north: north, west, south, east.
  constexpr std::string_view kLooks[] = {"^", "<", "v", ">"};
  constexpr std::string_view kWords[] = {"north", "west", "south", "east"};
  const int quarter = int(std::lround(player.look_yaw / (std::numbers::pi / 2))) & 3;

  std::string text = std::string(size_t(width) - 1, ' ') + "north\n";
  std::map<std::string, std::string> legend;
  for (int row = 0; row < width; ++row) {
    std::string line;
    for (int i = 0; i < width; ++i) {
      const Column& column = columns[size_t(row * width + i)];
      const Pos at{here.x - radius + i, 0, here.z + radius - row};
      const int height = column.ground + 1 - here.y;
      if (at == Pos{here.x, 0, here.z}) {
        line += '@';
        line += kLooks[quarter];
      } else if (const auto mark = marks.find(at); mark != marks.end()) {
        line += mark->second;
      } else if (!column.sign.empty()) {
        line += column.sign;
        legend[std::string(column.sign)] = column.top;
      } else if (height == 0) {
        line += " .";
      } else {
        const bool known = i > 0 && columns[size_t(row * width + i - 1)].ground == column.ground &&
                           columns[size_t(row * width + i - 1)].sign.empty();
        const std::string number = std::abs(height) > 9 ? (height > 0 ? "^^" : "vv") : (height > 0 ? "+" : "-") + std::to_string(std::abs(height));
        line += known ? (height > 0 ? " '" : " ,") : number;
      }
    }
    text += std::string(trim("|" + line)).substr(1) + '\n';
  }
  text += "You are @ at " + cell_text(here) + ", looking " + std::string(kWords[quarter]) + ".";
  return text;
}

}  // namespace console
