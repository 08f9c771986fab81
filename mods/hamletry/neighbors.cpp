/*
 * Finds the grid offsets that can be reached from the origin within a number of steps, by a
 * breadth-first search that takes each offset once. Axis letters are first turned into pairs of
 * signed steps, which the general search then uses. A test tool places wood at the offsets found,
 * above the node pointed at.
 */
#include "hamletry/neighbors.h"

#include <stdexcept>
#include <unordered_set>

#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

std::map<std::string, Pos> get_euclidean_neighbors() {
  return {{"+x", {1, 0, 0}},  {"-x", {-1, 0, 0}}, {"+y", {0, 1, 0}},
          {"-y", {0, -1, 0}}, {"+z", {0, 0, 1}},  {"-z", {0, 0, -1}}};
}

std::vector<Pos> get_eneigbor_offsets(int radius, std::string_view axes) {
  const auto steps = get_euclidean_neighbors();
  std::vector<Pos> chosen;
  for (const char axis : axes)
    for (const char sign : {'+', '-'}) {
      // Sign and axis together make the key, such as "+x"; a letter other than x, y or z throws.
      const auto step = steps.find({sign, axis});
      if (step == steps.end()) throw std::invalid_argument(std::string("there is no axis ") + axis);
      chosen.push_back(step->second);
    }
  return get_eneigbor_offsets(radius, chosen);
}

std::vector<Pos> get_eneigbor_offsets(int radius, const std::vector<Pos>& steps) {
  std::vector<Pos> all{{}};
  std::unordered_set<Pos, PosHash> known{{}};
  size_t ring = 0;
  // The end is fixed before a ring is expanded, so offsets added meanwhile wait for the next
  // round. With all six steps and radius 3 the rings hold 1, 6, 18 and 38 offsets.
  for (int i = 0; i < radius; ++i)
    for (const size_t end = all.size(); ring < end; ++ring)
      for (const Pos step : steps)
        if (const Pos next = all[ring] + step; known.insert(next).second) all.push_back(next);
  return all;
}

void add_neighbor_tool(Server& server) {
  server.content.register_tool(
      "hamletry:neighbor_test_tool",
      {.description = "neighbor test tool\nplaces wood in euclidean distance",
       .inventory_image = "hamletry_commanding_sceptre.png",
       .on_use = [&server](ItemStack, Actor* user, const Pointed& pointed) -> std::optional<ItemStack> {
         if (!pointed.is_node() || !user) return {};
         for (const Pos offset : get_eneigbor_offsets(3)) {
           const Pos pos = up(pointed.above, 5) + offset;
           if (!server.hooks.is_protected(pos, user->name())) server.place_node(pos, Node{"default:wood"}, user);
         }
         return {};
       }});
}

}  // namespace hamletry
