// Pieces that change their shape beside others of their kind.
#include <array>

#include "furnex/decor_api/uses.h"

namespace furnex {
namespace {

/// On a piece and on all its shapes.
struct Joint {
  std::string name;  // of the piece, without `furnex:`
  std::string part;  // "": the piece itself
};

const Joint* joint_of(const ItemDef* def) { return def ? def->extensions.find<Joint>() : nullptr; }
int turn_of(const Node& node) { return node.param2 % 4; }  // one that lies counts as upright

/// One piece that came or went, and what that makes of those around it.
struct Pass {
  Server& server;
  Joint centre;
  int turn = 0;        // the centre's
  bool comes = false;  // else it has been dug

  const Joint* like(Pos pos) const {
    const Joint* const joint = joint_of(server.world.def(pos));
    return joint && joint->name == centre.name ? joint : nullptr;
  }
  /// Its colour stays.
  void shape(Pos pos, std::string_view part, int towards) const {
    const Node node = server.world.get_node(pos);
    const std::string name = "furnex:" + centre.name + (part.empty() ? "" : "_") + std::string(part);
    // The colour sits above the lowest five bits and the turn is masked to two: a param2 of 67
    // with towards at -1 becomes 64 + 3. Callers may therefore pass centre - 1 or centre + 1 as
    // they are.
    const auto param2 = uint8_t(node.param2 / 32 * 32 + (towards & 3));
    if (node.name != name || node.param2 != param2) server.world.set_node(pos, name, param2);
  }
};

// ---- On all sides

constexpr std::array<Pos, 4> kSides = {{{-1, 0, 0}, {0, 0, 1}, {1, 0, 0}, {0, 0, -1}}};
struct TurnedPart {
  std::string_view part;
  int turn;
};
/// By the sides on which the piece has its like: 1, 2, 4 and 8 in the order above.
constexpr TurnedPart kAround[16] = {{"", 2},       {"edge", 0},        {"edge", 1},        {"corner", 1},
                                    {"edge", 2},   {"middle", 2},      {"corner", 2},      {"edge_middle", 2},
                                    {"edge", 3},   {"corner", 0},      {"middle", 1},      {"edge_middle", 1},
                                    {"corner", 3}, {"edge_middle", 0}, {"edge_middle", 3}, {"off_edge", 2}};

void reshape_table(const Pass& pass, Pos pos) {
  if (!pass.like(pos)) return;
  size_t sides = 0;
  // Neighbours at -x and +x set 1 and 4, and kAround[5] is a `middle` at turn 2.
  for (size_t i = 0; i < kSides.size(); ++i)
    if (pass.like(pos + kSides[i])) sides |= size_t(1) << i;
  // A new piece that stands alone keeps the turn it was placed with; one that digging has left
  // alone goes back to the plain shape.
  if (sides != 0 || !pass.comes) pass.shape(pos, kAround[sides].part, kAround[sides].turn);
}

void join_around(const Pass& pass, Pos pos) {
  for (const Pos side : kSides) reshape_table(pass, pos + side);
  if (pass.comes) reshape_table(pass, pos);
}

// ---- In rows

enum class Side { left, right, none };

/// How a neighbour may be turned, by the centre's own turn, so that the two make a corner.
using Turns = std::array<std::string_view, 4>;
constexpr Turns kFromLeft = {"3", "0", "13", "2"}, kFromRight = {"1", "2", "13", "0"}, kAhead = {"0", "13", "2", "13"};
// The text lists the allowed turns as digits: with the centre at 0, kFromLeft holds `3`, so a left
// neighbour has to stand at 3.
bool meets(const Turns& turns, int centre, int other) {
  return turns[size_t(centre)].find(char('0' + other)) != std::string_view::npos;
}

// Works on the piece at `pos`, seen from the centre that came or went. It first looks whether a
// corner is to be made or undone; if not, the piece gets its shape from what goes on to its own
// left and right.
void reshape_in_row(const Pass& pass, Pos pos, Side side) {
  const Joint* const here = pass.like(pos);
  if (!here) return;
  const std::string part = here->part;
  const int turn = turn_of(pass.server.world.get_node(pos)), centre = pass.turn;
  const bool left = side == Side::left, right = side == Side::right, went = !pass.comes,
             corner_went = went && pass.centre.part == "corner";
  // An end is named by its own side of the row, so a `right_side` has its like on the left. The
  // first two cases make a corner, the next two turn a corner back into an end, and the last two
  // are the arms that remain when the corner itself has gone.
  const bool from_left = pass.comes && left && part == "right_side" && meets(kFromLeft, centre, turn),
             from_right = pass.comes && right && part == "left_side" && meets(kFromRight, centre, turn),
             to_left_end = went && right && part == "corner" && meets(kFromRight, centre, turn),
             to_right_end = went && left && part == "corner" && meets(kAhead, centre, turn),
             left_arm =
                 corner_went && left && (part == "middle" || part == "left_side") && meets(kFromLeft, centre, turn),
             right_arm =
                 corner_went && right && (part == "middle" || part == "right_side") && meets(kAhead, centre, turn);
  // A piece that is turned another way and fits none of these cases belongs to another row and
  // stays as it is.
  if (turn != centre && !(from_left || from_right || to_left_end || to_right_end || left_arm || right_arm)) return;

  // With the centre at 0, a `right_side` at 3 on its left becomes a corner at 0. When the centre
  // is dug, that corner has the centre's own turn, hence the separate to_right_end, and centre - 1
  // makes it a `right_side` at 3 again. On the right, a `left_side` at 1 becomes a corner at 1 and
  // goes back with centre + 1.
  if ((turn != centre || to_right_end) && pass.like(pos + front_of(centre))) {
    if (to_left_end) return pass.shape(pos, "left_side", centre + 1);
    if (to_right_end) return pass.shape(pos, "right_side", centre - 1);
    if (from_right) return pass.shape(pos, "corner", centre + 1);
    if (from_left) return pass.shape(pos, "corner", centre);
  }
  const auto goes_on = [&](Pos beside) {
    const Joint* const next = pass.like(beside);
    return next && (next->part == "corner" || turn_of(pass.server.world.get_node(beside)) == turn);
  };
  const bool on_left = goes_on(pos - right_of(turn)), on_right = goes_on(pos + right_of(turn));
  if (pass.comes && !on_left && !on_right) return;
  pass.shape(pos, on_left && on_right ? "middle" : on_left ? "right_side" : on_right ? "left_side" : "", turn);
}

void join_row(const Pass& pass, Pos pos) {
  const bool corner_went = !pass.comes && pass.centre.part == "corner";
  // One arm of a corner lies in front of it and not to its left, so that is where the neighbour
  // has to be told that the corner has gone.
  reshape_in_row(pass, pos + (corner_went ? front_of(pass.turn) : -right_of(pass.turn)), Side::left);
  reshape_in_row(pass, pos + right_of(pass.turn), Side::right);
  // Has to come last: a neighbour may just have become a corner, and goes_on() accepts a corner
  // whatever its turn. Shaped earlier, the new piece would still find an end turned another way
  // and wouldn't join it.
  if (pass.comes) reshape_in_row(pass, pos, Side::none);
}

/// One that came; none when it doesn't fit there and will be taken back.
std::optional<Pass> arrival(Server& server, Pos pos) {
  const Node node = server.world.get_node(pos);
  const Joint* const joint = joint_of(server.world.def(pos));
  if (!joint || !has_room(server, pos, node.name)) return {};
  return Pass{server, *joint, turn_of(node), true};
}

// ---- In twos

/// While somebody places or digs, pairs are made only of what they may change.
class Builder {
 public:
  // The name goes into the shared Furnex, because make_pair_of() runs from on_construct, which
  // isn't told who builds. Leaving the scope clears it and doesn't bring back an earlier name, so
  // two of these must not be nested.
  Builder(Server& server, const Actor* who) : name_(server.packages.get<Furnex>().builder) {
    name_ = default_::name_of(who);
  }
  ~Builder() { name_.reset(); }
  Builder(const Builder&) = delete;

 private:
  std::optional<std::string>& name_;
};

void make_pair_of(Server& server, Pos pos) {
  const auto pass = arrival(server, pos);
  if (!pass) return;
  const Node node = server.world.get_node(pos);
  const auto& builder = server.packages.get<Furnex>().builder;
  const Pos right = right_of(pass->turn);
  // The left neighbour is tried first and one pair ends the search, so a piece set between two of
  // its like leaves the right one single.
  for (const Pos other : {pos - right, pos + right}) {
    const Node there = server.world.get_node(other);
    if (there.name != node.name || turn_of(there) != pass->turn) continue;
    if (builder && server.hooks.is_protected(other, *builder)) continue;  // not theirs to change
    // The double stands in the left one of the two cells, since its boxes reach one cell further
    // to the right; the right cell is emptied.
    const Pos at = other == pos + right ? pos : other;
    server.world.set_node(at, "furnex:" + pass->centre.name + "_double", node.param2);
    server.world.remove_node(at + right);
    return;
  }
}

}  // namespace

std::optional<std::string_view> joined_part(const Server& server, Pos pos) {
  const Joint* const joint = joint_of(server.world.def(pos));
  return joint ? std::optional<std::string_view>(joint->part) : std::nullopt;
}

void register_joining(Server& server, PieceDef piece, Joins how, std::initializer_list<Shape> shapes,
                      const Boxes& corner) {
  const auto join = how == Joins::around ? join_around : join_row;
  ItemDef& node = piece.node;
  node.extensions.get<default_::RotateNode>();  // its neighbours say how it stands
  node.extensions.get<Joint>().name = piece.name;
  // Set before the shapes are copied from the piece, so digging a shape tells the neighbours too.
  // on_construct is set only after that, so a shape put down by shape() doesn't start another
  // round of joining.
  node.after_dig_node.wrap(
      [&server, join](const auto& own, Pos pos, const Node& dug, const NodeTable& meta, Actor* by) {
        join({server, *joint_of(server.content.find(dug.name)), turn_of(dug)}, pos);
        own(pos, dug, meta, by);
      });
  for (const Shape& shape : shapes) {
    PieceDef part = twin(piece, piece.name + "_" + std::string(shape.part));
    part.node.mesh = mesh_file(shape.mesh);
    part.node.extensions.get<Joint>().part = shape.part;
    if (shape.part == "corner" && corner.begin() != corner.end()) part.boxes.assign(corner.begin(), corner.end());
    register_piece(server, std::move(part));
  }
  node.on_construct = [&server, join](Pos pos) {
    if (const auto pass = arrival(server, pos)) join(*pass, pos);
  };
  register_piece(server, std::move(piece));
}

void register_pair(Server& server, PieceDef piece, const Double& twice) {
  piece.node.extensions.get<default_::RotateNode>();
  piece.node.extensions.get<Joint>().name = piece.name;
  PieceDef both = twin(piece, piece.name + "_double");
  both.node.description = twice.description;
  both.node.mesh = mesh_file(twice.mesh);
  both.node.inventory_image = twice.picture.empty() ? "" : "furnex_" + std::string(twice.picture) + "_inv.png";
  both.node.extensions.get<Joint>().part = "double";
  for (Box& box : both.boxes) box.x2 += 1;
  // The twin drops one single piece, and this puts the other one back in the cell where the double
  // stood. If something else has taken that cell, nothing is put there.
  const auto split = [&server, single = "furnex:" + piece.name](Pos pos, const Node& old) {
    if (is_free(server, pos)) server.world.set_node(pos, single, old.param2);
  };
  // after_destruct also hears of removals by something other than digging; after_dig_node hears of
  // digging alone.
  if (twice.always_splits)
    both.node.after_destruct = split;
  else
    both.node.after_dig_node = [split](Pos pos, const Node& dug, const NodeTable&, Actor*) { split(pos, dug); };
  both.node.on_dig = [&server](Pos pos, const Node& dug, Actor* digger) {
    // Digging can put a single piece back, whose on_construct may pair it with a further
    // neighbour; the digger's name has to be known by then.
    const Builder builder(server, digger);
    return server.content.defaults.on_dig(pos, dug, digger);
  };
  register_piece(server, std::move(both));

  piece.node.on_construct = [&server](Pos pos) { make_pair_of(server, pos); };
  piece.node.on_place = [&server](ItemStack stack, Actor* placer, const Pointed& pointed) {
    const Builder builder(server, placer);
    return server.content.defaults.on_place(std::move(stack), placer, pointed);
  };
  register_piece(server, std::move(piece));
}

}  // namespace furnex
