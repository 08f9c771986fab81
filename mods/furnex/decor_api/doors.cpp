/*
 * Registers doors and moves them. A resting door is a node in one of two forms; a click replaces
 * it with an entity that swings or slides, and that becomes a node again once it has arrived and
 * its cell is clear. The state is carried over by hand: click_door() reads mode, mirroring and
 * owner from the node's metadata into the leaf, and the leaf writes them back when it settles. A
 * leaf that is unloaded on its way stores the same state as a numbered list and checks it before
 * it goes on.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "furnex/decor_api/shelves.h"
#include "furnex/decor_api/uses.h"

namespace furnex {
namespace {

constexpr double kQuarter = std::numbers::pi / 2;
constexpr const char *kMode = "door_mode", *kMirrored = "mirrored_counterpart", *kOwner = "owner";
// Both offsets stay below half a cell, so rounding the position of a swinging leaf gives back the
// cell of its node; settle() relies on that.
constexpr Vec3 kHinge{0.495, 0, 0.45};  // seen from a leaf whose front is at +z

/// On a door's nodes. The second form is an open leaf, or a closed one that swings the other way; of sliding doors the
/// one that slides the other way.
struct DoorNode {
  DoorDef def;
  std::string name;  // of the first form, and of the leaf that moves
  bool second = false;
  std::string form(bool second_one) const { return !second_one ? name : name + (def.sliding ? "_mirrored" : "_open"); }
};

const DoorNode* door_node(const ItemDef* def) { return def ? def->extensions.find<DoorNode>() : nullptr; }

/// The quarter turn of a piece whose front looks that way.
int turn_of_yaw(double yaw) { return int(std::lround((std::numbers::pi - yaw) / kQuarter)) & 3; }

/// Nobody's lock holds nobody up.
bool admits(const DoorDef& door, std::string_view owner, const Actor* who) {
  return !door.has_lock || owner.empty() || owner == default_::name_of(who);
}
void say_locked(Server& server, const Player& player) {
  server.chat_to(player.name(), server.packages.get<Furnex>().S("This door has locked!"));
}
void set_owner(Server& server, Pos pos, const std::string& owner) {
  auto& meta = server.world.meta(pos);
  meta.set(kOwner, owner);
  meta.set("infotext", server.packages.get<Furnex>().S("Owned by @1", owner));
}

/// A door on its way. Where its place has been taken meanwhile it waits.
class Leaf final : public Entity {
 public:
  explicit Leaf(DoorNode kind) : kind_(std::move(kind)) { properties.physical = true; }

  // Stored as a list in this order.
  int dir = saved(dir, "dir");  // 1 to its open side, -1 to its closed one; mirrored ones the other way round
  Value bbox = saved(bbox, "bbox");
  std::optional<double> start_v = saved(start_v, "start_v"), end_v = saved(end_v, "end_v");  // angles, or places
  std::string action = saved(action, "action");
  bool mirrored_counterpart = saved(mirrored_counterpart, "mirrored_counterpart");
  std::optional<std::string> owner = saved(owner, "owner"), move_axis = saved(move_axis, "move_axis");
  std::optional<bool> rotate_x = saved(rotate_x, "rotate_x");

  void on_activate(const std::string& staticdata, double) override {
    object.set_armor_groups("immortal=1");
    if (staticdata.empty()) return;
    load({});  // the engine has looked for names, but this is a list
    std::vector<Value> list;
    // Read by number up to 9, one for each saved field above, since an empty field may leave a gap
    // in the list. A further field has to go at the end, and this count has to grow with it.
    if (const auto data = deserialize(staticdata); data && data->table())
      for (int i = 1; i <= 9; ++i) list.push_back((*data)[i]);
    load_list(list);
    if (!makes_sense()) {
      server->log.warning("A moving " + kind_.name + " at " + pos_text(object.pos()) +
                          " doesn't know its way any more; it closes there.");
      close_here();
    }
    take_shape();
  }
  std::string get_staticdata() const override { return list_of(*this); }

  void on_step(double dtime, const MoveResult&) override {
    if (!start_v) close_here();  // it was never a node
    // While settle() finds no room the leaf stays as an entity; it has already arrived, so the
    // next step comes here again and tries once more.
    if (kind_.def.sliding ? slide() : swing(dtime)) settle();
  }
  void on_rightclick(Actor& clicker) override {
    Player* const player = as_player(&clicker);
    if (!player) return;
    if (!admits(kind_.def, owner.value_or(""), player)) return say_locked(*server, *player);
    // Turning round needs no new way: start_v and end_v stay, and target() picks the other one.
    // The action has to turn as well, as settle() takes the mode and the closing sound from it.
    dir = -dir;
    action = action == "open" ? "close" : "open";
  }

  /// As the node at `pos`, which it replaces.
  void leave(Pos pos, const Node& node, const DoorNode& form) {
    const int turn = node.param2 % 4;
    if (kind_.def.sliding) {
      const Pos opening = front_of(turn + 1) * (mirrored_counterpart ? -1 : 1);
      const int axis = opening.x != 0 ? 0 : 2, way = opening[axis];
      move_axis = axis == 0 ? "x" : "z";
      // start_v is the closed place and end_v the open one, whichever the door leaves from. With a
      // way of 1, a closed door at 5 gets 5 and 6; the open one at 6 gets 6 - 1 = 5 and again 6.
      start_v = action == "open" ? pos[axis] : pos[axis] - way;
      end_v = *start_v + way;
      object.set_rotation({0, dir_yaw(-front_of(turn)), 0});
    } else {
      // The second form's turn is one less than that of its frame, and turn() takes the same
      // quarter off again: turn 2 in the second form has frame 3, and a leaf that ends at end_v
      // there becomes a node with (3 + 3) % 4 = 2.
      const int frame = form.second ? turn + 1 : turn;
      const double yaw = dir_yaw(front_of(frame));
      start_v = yaw;
      end_v = yaw + kQuarter;
      object.set_pos(pos + turn_facedir(kHinge, front_turn(frame)));
      object.set_rotation({0, form.second ? *end_v : *start_v, 0});
    }
    take_shape();
    if (kind_.def.sliding) slide();
  }

 private:
  double target() const { return dir > 0 ? *end_v : *start_v; }
  int axis() const { return move_axis == "x" ? 0 : 2; }

  // target() and slide() read both ends without asking, so a leaf with stored data has to pass
  // here first. A hinged way is a quarter turn; a sliding one is one cell either way and must
  // start less than 2 from the leaf, or it would set off for a distant place.
  bool makes_sense() const {
    if ((dir != 1 && dir != -1) || !start_v || !end_v || (action != "open" && action != "close")) return false;
    const double way = *end_v - *start_v;
    if (!kind_.def.sliding) return std::abs(*start_v) < 10 && std::abs(way - kQuarter) < 0.01;
    return (move_axis == "x" || move_axis == "z") && std::abs(std::abs(way) - 1) < 0.01 &&
           std::abs(object.pos()[axis()] - *start_v) < 2;
  }
  // Drops what was stored except the owner, or a locked door would come back open to everybody.
  // With dir at -1 the target is start_v, so a hinged leaf turns to the nearest quarter and a
  // sliding one goes to a whole x.
  void close_here() {
    const auto whose = owner;
    load({});
    owner = whose;
    action = "close";
    dir = -1;
    if (kind_.def.sliding) {
      move_axis = "x";
      start_v = round_up(object.pos().x);
      end_v = *start_v + 1;
    } else {
      start_v = dir_yaw(front_of(turn_of_yaw(object.rotation().y)));
      end_v = *start_v + kQuarter;
    }
  }
  /// Its boxes don't swing along, but one that has to wait stands as it is.
  void take_shape(bool waits = false) {
    // Taken from the registered leaf and not from its own properties, which may have been turned
    // already; a second call would turn the box further.
    const Box box = def->is<Leaf>()->properties.collisionbox;
    const double yaw = kind_.def.sliding || waits ? object.rotation().y : *start_v;
    const int turn = kind_.def.sliding ? turn_of_yaw(yaw - 2 * kQuarter) : front_turn(turn_of_yaw(yaw));
    properties.collisionbox = turn_facedir(box, turn);
    properties.selectionbox = properties.collisionbox;
  }

  bool swing(double dtime) {
    Vec3 angle = object.rotation();
    const bool there = smooth_rotate_step(angle.y, target(), step_c_, kind_.def.vel, 0, dtime);
    object.set_rotation(angle);
    return there;
  }
  /// Back beside its place while something stands there.
  bool slide() {
    Vec3 at = object.pos(), there = at, velocity;
    there[axis()] = target();
    const bool free = fits(round_pos(there));
    if (!free) there[axis()] = dir > 0 ? *start_v : *end_v;
    // With start_v 5, end_v 6 and dir 1, a leaf at 5.3 has 0.7 left in the direction of its way
    // and goes on; at 6.02 the product is negative, so it has arrived and is put at exactly 6. If
    // something stands at 6, it heads back to 5 and waits there, since it reports its arrival only
    // when the target is free.
    const double left = there[axis()] - at[axis()], way = (*end_v - *start_v) * (free ? dir : -dir);
    const bool arrived = left * way <= 0 || std::abs(left) < 0.05;
    if (!arrived) velocity[axis()] = std::copysign(kind_.def.vel, way);
    if (arrived && at != there) object.set_pos(there);
    object.set_velocity(velocity);
    return arrived && free;
  }

  // What it will be as a node.
  bool second() const { return kind_.def.sliding ? mirrored_counterpart : dir > 0; }
  int turn() const {
    return kind_.def.sliding ? turn_of_yaw(object.rotation().y - 2 * kQuarter)
                             : (turn_of_yaw(*start_v) + (second() ? 3 : 0)) % 4;
  }
  /// Water and plants give way to it, as to whoever builds. What hangs into a hinged door's way was there before.
  bool fits(Pos pos) const {
    const auto gives_way = [&](Pos cell) {
      // is_free() also counts a cell that isn't loaded as free, so loading has to be asked for
      // separately.
      return server->world.is_loaded(cell) && (is_free(*server, cell) || server->world.traits(cell).buildable_to);
    };
    return gives_way(pos) && (!kind_.def.sliding || gives_way(up(pos)));
  }

  /// A node again, if there is still room for it.
  void settle() {
    const Pos pos = round_pos(object.pos());
    if (!fits(pos)) return take_shape(true);
    object.remove();
    server->world.set_node(pos, kind_.form(second()), uint8_t(turn()));
    auto& meta = server->world.meta(pos);
    meta.set(kMode, action == "open" ? "open" : "closed");
    if (mirrored_counterpart) meta.set(kMirrored, "true");
    if (owner) set_owner(*server, pos, *owner);
    if (action == "close")
      server->play_sound(std::string(kind_.def.sound) + "_close", {.pos = Vec3(pos), .max_hear_distance = 10}, true);
  }

  DoorNode kind_;
  double step_c_ = 0;
};

/// Sets a door that rests going.
void click_door(Server& server, Pos pos, const Node& node, Player& player) {
  const DoorNode& door = *door_node(server.content.find(node.name));
  const auto& meta = server.world.meta(pos);
  const std::string owner = meta.get(kOwner);
  if (!admits(door.def, owner, &player)) return say_locked(server, player);
  const bool opens = meta.get(kMode) == "closed", mirrored = meta.get(kMirrored) == "true";
  const int turn = node.param2 % 4;
  if (door.def.sliding) {
    const Pos to = pos + front_of(turn + 1) * (opens == mirrored ? -1 : 1);
    if (!server.world.is_loaded(to) || !is_free(server, to) || !has_room(server, to, node.name, turn))
      return server.chat_to(player.name(), server.packages.get<Furnex>().S("Not enough free place to move the door!"));
  }
  const ObjectRef moving = server.objects.add_entity(pos, door.name);
  if (!moving) return;
  auto& leaf = *moving.entity<Leaf>();
  leaf.action = opens ? "open" : "close";
  // Plain doors open with 1 and close with -1. A mirrored hinged door rests closed in the second
  // form, at end_v, so it opens with -1 and closes with 1. A mirrored sliding one has its way
  // reversed in leave() and keeps the plain sign.
  leaf.dir = opens == (mirrored && !door.def.sliding) ? -1 : 1;
  leaf.mirrored_counterpart = mirrored;
  if (door.def.has_lock && !owner.empty()) leaf.owner = owner;
  // leave() reads action and mirrored_counterpart, so they are set before it. The node goes last:
  // if no entity could be made, the door is still standing.
  leaf.leave(pos, node, door);
  server.world.remove_node(pos);
  if (opens)
    server.play_sound(std::string(door.def.sound) + "_open", {.pos = Vec3(pos), .max_hear_distance = 10}, true);
}

/// One that is set to the right of its like opens the other way.
void place_door(Server& server, Pos pos, const DoorNode& door, Actor* placer) {
  auto& meta = server.world.meta(pos);
  meta.set(kMode, "closed");
  const Node node = server.world.get_node(pos);
  const int turn = node.param2 % 4;
  const Pos left = pos + front_of(turn + 1);
  const DoorNode* const beside = door_node(server.world.def(left));
  if (door.def.pairs && beside && beside->name == door.name && server.world.get_node(left).param2 % 4 == turn) {
    // Beside its like at turn 1, a hinged door gets the second form at turn 3. Opened, the plain
    // one becomes the second form at turn 0 and this one the first form at turn 0, so both end
    // parallel.
    server.world.swap_node(pos, Node{door.form(true), 0, uint8_t(door.def.sliding ? turn : (turn + 2) % 4)});
    meta.set(kMirrored, "true");
  }
  if (door.def.has_lock && placer) set_owner(server, pos, placer->name());
}

}  // namespace

void register_door(Server& server, PieceDef piece, const DoorDef& def) {
  piece.type = "door";
  const DoorNode door{def, "furnex:" + piece.name};
  ItemDef& node = piece.node;
  node.extensions.get<DoorNode>() = door;
  node.extensions.get<default_::RotateNode>();  // its hinge is where it was put
  node.on_rightclick = [&server](Pos pos, const Node& here, Actor* clicker, ItemStack,
                                 const Pointed&) -> std::optional<ItemStack> {
    if (Player* const player = as_player(clicker)) click_door(server, pos, here, *player);
    return {};
  };
  if (def.has_lock) {
    node.can_dig = [&server, def](Pos pos, Actor* digger) {
      return admits(def, server.world.meta(pos).get(kOwner), digger);
    };
    node.extensions.get<default_::BlastNode>().on_blast = [](Pos, double) { return std::vector<std::string>(); };
  }

  Leaf leaf(door);
  Box box = piece.boxes.front();
  if (!def.sliding) {
    // The origin of a hinged leaf is its hinge, not the middle of the cell. An x from -0.5 to 0.5
    // becomes -1 to 0, and a z from 0.4 to 0.5 becomes -0.05 to 0.05.
    const double half = (box.z2 - box.z1) / 2;
    box = {box.x1 - 0.5, box.y1, -half, box.x2 - 0.5, box.y2, half};
  }
  ObjectProperties& looks = leaf.properties;
  looks.collisionbox = box;
  looks.selectionbox = box;
  looks.visual = "mesh";
  looks.visual_size = def.sliding ? Vec3{10, 10, 10} : Vec3{5, 5, 5};
  looks.mesh = def.sliding ? node.mesh : replace_all(node.mesh, ".", "_activated.");
  for (const Tile& tile : node.tiles) looks.textures.push_back(tile.name);
  looks.backface_culling = false;
  looks.use_texture_alpha = node.use_texture_alpha == "blend";
  make_steadfast(server.content.register_entity(":" + door.name, std::move(leaf)));

  // The twin takes over the handlers set so far, among them the click and the lock.
  // after_place_node follows only below, so place_door() runs for the first form alone.
  PieceDef second = twin(piece, piece.name + (def.sliding ? "_mirrored" : "_open"));
  second.node.extensions.get<DoorNode>().second = true;
  if (!def.sliding) {
    second.node.mesh = replace_all(node.mesh, ".", "_open.");
    Box& turned = second.boxes.front();
    turned = {turned.x1, turned.y1, -turned.z2, turned.x2, turned.y2, -turned.z1};
  }
  register_piece(server, std::move(second));

  node.after_place_node = [&server, door](Pos pos, Actor* placer, ItemStack&, const Pointed&) {
    place_door(server, pos, door, placer);
    return false;
  };
  register_piece(server, std::move(piece));
}

}  // namespace furnex
