/*
 * Lets the beds package work with furniture whose sleepers lie in the cell in front of the node,
 * or in two cells for a double. places() leads from a bed to those cells, and turn_at() leads back
 * from a cell to the facing of the bed that covers it. Clicks and digging pass on such a place,
 * not the bed's own position. When a bed is destroyed, its places are noted first and cleared a
 * moment later.
 */
#include "beds/beds.h"

#include <algorithm>

#include "furnex/decor_api/uses.h"

namespace furnex {
namespace {

/// On a bed's nodes.
struct Bed {};

/// The cells before it in which people lie.
std::vector<Pos> places(const Server& server, Pos bed) {
  const int turn = server.world.get_node(bed).param2 % 32;
  const Pos first = bed + front_of(turn);
  if (joined_part(server, bed) != "double") return {first};
  return {first, first + right_of(turn)};
}

/// How the bed stands that covers a place, its own cell included.
std::optional<int> turn_at(const Server& server, Pos place) {
  const auto covers = [&](Pos bed) {
    const ItemDef* const def = server.world.def(bed);
    if (!def || !def->extensions.find<Bed>()) return false;
    const std::vector<Pos> all = places(server, bed);
    return bed == place || std::find(all.begin(), all.end(), place) != all.end();
  };
  if (covers(place)) return server.world.get_node(place).param2 % 32;
  // Goes backwards from the place to each spot where its bed could stand, as the first or the
  // right-hand place. The facing is compared first, since the offsets hold only for a bed turned
  // that way.
  for (int turn = 0; turn < 4; ++turn)
    for (const Pos bed : {place - front_of(turn), place - front_of(turn) - right_of(turn)})
      if (server.world.get_node(bed).param2 % 32 == turn && covers(bed)) return turn;
  return {};
}

/// Whoever lies in it gets up; else the first free place is the clicker's.
void click_bed(Server& server, Pos bed, Player& player) {
  const auto& beds = server.packages.get<beds::Beds>();
  const std::vector<Pos> all = places(server, bed);
  const auto lies = beds.bed_position.find(player.name());
  // The player's own place is looked for first; otherwise a click in a double bed could move the
  // sleeper to the other half.
  for (const Pos place : all)
    if (lies != beds.bed_position.end() && lies->second == Vec3(place)) return beds.on_rightclick(place, player);
  for (const Pos place : all)
    if (beds.can_dig(place)) return beds.on_rightclick(place, player);
  server.chat_to(player.name(), server.packages.get<Furnex>().S("This bed is already occupied!"));
}

/// Once a bed has gone for good, nobody lies there or comes back to life in it.
void forget_sleepers(Server& server, Pos bed) {
  const int turn = server.world.get_node(bed).param2 % 32;
  // Facing and places are read while the node still exists. The delayed part then asks turn_at()
  // anew, so a bed that was merely replaced by another covering the same place keeps its sleepers.
  server.after(0, [&server, turn, all = places(server, bed)] {
    auto& beds = server.packages.get<beds::Beds>();
    for (const Pos place : all)
      if (!turn_at(server, place)) beds.kick_player_at(place);
    const size_t forgotten = std::erase_if(beds.spawn, [&](const auto& entry) {
      return std::any_of(all.begin(), all.end(), [&](Pos place) {
        // Respawn points are matched halfway between bed and place: with the bed at z = 0 and the
        // place at z = -1, that is z = -0.5. The tolerance of 0.3 absorbs small offsets.
        return distance(entry.second, place - Vec3(front_of(turn)) / 2) < 0.3 && !turn_at(server, place);
      });
    });
    if (forgotten > 0) beds.save_spawns();
  });
}

}  // namespace

void register_bed(Server& server, PieceDef piece, const Double& twice) {
  piece.type = "bed";
  ItemDef& node = piece.node;
  node.extensions.get<Bed>();
  node.on_rightclick = [&server](Pos pos, const Node&, Actor* clicker, ItemStack,
                                 const Pointed&) -> std::optional<ItemStack> {
    if (Player* const player = as_player(clicker)) click_bed(server, pos, *player);
    return {};
  };
  node.can_dig = [&server](Pos pos, Actor*) {
    return server.packages.get<beds::Beds>().can_dig(places(server, pos).front());
  };
  node.on_destruct = [&server](Pos pos) { forget_sleepers(server, pos); };
  register_pair(server, std::move(piece), twice);
}

void add_beds(Server& server) {
  // Beds without the marker still get their answer from the former function.
  server.packages.get<beds::Beds>().facing.wrap([&server](const auto& former, Vec3 bed) {
    const auto turn = turn_at(server, round_pos(bed));
    return turn ? *turn : former(bed);
  });
}

}  // namespace furnex
