/*
 * Turns the placing of one banister into a railing around that spot. The placed node is only a
 * trigger: its callback removes it, then the constructor of Railing looks at the node below and
 * sets the shapes that fit a spiral stair, a stair or a landing. Each node set costs one item of
 * the placer's stack, so a short stack gives a partial railing.
 */
#include "furnex/decor_api/uses.h"

namespace furnex {
namespace {

/// Sets banisters round the spot where one was placed, and pays for each with an item.
class Railing {
 public:
  Railing(Server& server, std::string name, Pos spot, Actor* placer, ItemStack& stack)
      : server_(server), name_(std::move(name)), placer_(default_::name_of(placer)), stack_(stack) {
    const Node foot = server.world.get_node(down(spot));
    // The remainder drops the palette index: 98 is colour 3 with facing 2, as 3 * 32 + 2.
    const int turn = foot.param2 % 32;
    if (server.content.group(foot.name, "spiral") == 1)
      set(spot, "_spiral", turn);
    else if (server.content.group(foot.name, "stair") == 1)
      set_beside(spot, turn);
    else
      set_around(spot);
  }

 private:
  void set_beside(Pos stair, int turn) {
    const Pos right = right_of(turn);
    if (is_open(stair - right)) set(stair - right, "_raised_left", turn);
    if (is_open(stair + right)) set(stair + right, "_raised_right", turn);
  }
  /// At the edges of a landing, and round its corners.
  void set_around(Pos spot) {
    for (const int side : {3, 1, 0, 2}) {  // -x +x +z -z
      const Pos cell = spot + facedir_dir(side), along = facedir_dir((side + 1) % 4);
      if (!is_open(cell)) continue;
      // For side 3 the cell lies at -x and `along` is +z. Floor at +z makes a corner with turn 3;
      // floor at -z one with turn 4, which set() wraps to 0; no floor at either a straight piece.
      if (is_floored(cell + along))
        set(cell, "_corner", side);
      else
        set(cell, is_floored(cell - along) ? "_corner" : "", side + 1);
    }
  }
  // is_free counts unloaded cells as free, so loading is checked first.
  bool is_air(Pos pos) const { return server_.world.is_loaded(pos) && is_free(server_, pos); }
  bool has_floor(Pos pos) const { return !is_air(down(pos)) && server_.world.traits(down(pos)).walkable; }
  bool is_open(Pos pos) const { return is_air(pos) && !has_floor(pos); }
  bool is_floored(Pos pos) const { return is_air(pos) && has_floor(pos); }
  void set(Pos pos, std::string_view shape, int turn) {
    if (stack_.empty() || server_.hooks.is_protected(pos, placer_)) return;
    // The item is taken only once the node stands.
    if (server_.world.set_node(pos, name_ + std::string(shape), uint8_t(turn % 4))) stack_.take();
  }

  Server& server_;
  std::string name_, placer_;
  ItemStack& stack_;
};

}  // namespace

void register_banister(Server& server, PieceDef piece, std::initializer_list<BanisterShape> shapes) {
  piece.type = "banister";
  piece.needs_room = false;
  piece.node.extensions.get<default_::RotateNode>();
  for (const BanisterShape& row : shapes) {
    PieceDef shape = twin(piece, piece.name + "_" + std::string(row.part));
    shape.node.mesh = mesh_file(row.mesh);
    shape.boxes.assign(row.boxes.begin(), row.boxes.end());
    register_piece(server, std::move(shape));
  }
  piece.node.after_place_node = [&server, name = "furnex:" + piece.name](Pos pos, Actor* placer, ItemStack& stack,
                                                                         const Pointed&) {
    server.world.remove_node(pos);
    Railing(server, name, pos, placer, stack);
    // True tells the engine not to take an item itself; Railing has already taken what it used.
    return true;
  };
  register_piece(server, std::move(piece));
}

}  // namespace furnex
