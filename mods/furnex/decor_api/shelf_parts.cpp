/*
 * Runs the drawers and doors of shelves as entities that sit on their piece, open, close and drive
 * its cooking. on_activate reads the saved list, then settle ties the part to its piece; while
 * that piece isn't loaded, on_step just tries again. Once settled, on_step moves the part as long
 * as dir isn't zero. Of a pair of doors the unflipped one looks after the inventory and the
 * cooking, which is why several methods return early for the flipped one.
 */
#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>

#include "furnex/decor_api/shelves.h"

namespace furnex {
namespace {

constexpr double kQuarter = std::numbers::pi / 2, kDrawerSpeed = 0.6;

/// How far a piece's boxes come out to its front.
double front_edge(const ItemDef& piece) {
  // Fronts lie towards negative z here: a box starting at z1 = -0.4 gives 0.4. Without boxes -0.5
  // remains.
  double front = -0.5;
  for (const Box& box : piece.selection_box.fixed) front = std::max(front, -box.z1);
  return front;
}

}  // namespace

void register_shelf_part(Server& server, const ShelfPartRow& row) {
  ShelfPart part;
  ObjectProperties& looks = part.properties;
  looks.selectionbox = sorted_box(row.box.min(), row.box.max());
  looks.visual = "mesh";
  looks.visual_size = {5, 5, 5};
  looks.mesh = "furnex_" + std::string(row.mesh) + ".b3d";
  looks.textures = textures(join(NameList(row.textures), " "));
  looks.backface_culling = row.backface_culling;
  looks.use_texture_alpha = row.use_texture_alpha;
  // The leading colon allows a prefix that isn't the mod's own; is_part knows parts by that
  // prefix.
  make_steadfast(server.content.register_entity(":modern:" + std::string(row.name), std::move(part)));
}

// Turns angle towards target, faster with each call, and returns true once it's there. step_c
// counts the speed-up, and zero means a fresh start. With vel 100, acc 1 and dtime 0.1, a quarter
// turn goes 10, 30, 60 degrees, then the last step of 40 is capped to 30. The next call finds
// itself within 10 degrees, snaps to the target and resets step_c.
bool smooth_rotate_step(double& angle, double target, double& step_c, double vel, double acc, double dtime) {
  const double left = target - angle;
  if (std::abs(left) <= std::numbers::pi / 18) {
    angle = target;
    step_c = 0;
    return true;
  }
  step_c = step_c == 0 ? 1 : step_c + acc;
  const double change = std::min(std::abs(left), vel * std::numbers::pi / 180 * dtime * step_c);
  angle += std::copysign(change, left);
  return false;
}

bool is_part(const Object& object) { return object.entity && object.def().name.starts_with("modern:"); }

// Tells how a hinged part is turned when closed. A drawer's start_v holds a position, not a
// number, so it yields nothing.
std::optional<Vec3> shut_rotation(const Object& object) {
  const auto* const part = dynamic_cast<const ShelfPart*>(object.entity.get());
  const double* const angle = part ? part->start_v.number() : nullptr;
  if (!angle) return {};
  Vec3 rotation = object.rotation;
  (part->rotate_x ? rotation.x : rotation.y) = *angle;
  return rotation;
}

void ShelfPart::on_activate(const std::string& staticdata, double) {
  object.set_armor_groups("immortal=1");
  load({});  // the engine has looked for names, but this is a list
  const auto data = deserialize(staticdata);
  if (staticdata.empty()) return object.remove();
  if (!data || !data->table()) throw std::runtime_error("its data can't be read; it is kept");
  std::vector<Value> list;
  // With a text in place 1, places 2 to 11 are read, otherwise 1 to 10.
  const int first = (*data)[1].text() ? 2 : 1;  // long ago a text stood before the rest
  for (int i = 0; i < 10; ++i) list.push_back((*data)[first + i]);
  load_list(list);
  settle();
}

std::string ShelfPart::get_staticdata() const { return list_of(*this); }

// Looks the piece up by its saved name and not by the node in the world, so it still answers when
// that node is gone.
const Shelves* ShelfPart::made_for() const {
  const ItemDef* const piece = server->content.find(connected_to.name);
  return piece ? piece->extensions.find<Shelves>() : nullptr;
}

// Compares common_name and not the node's name, so a part stays when its piece is swapped for
// another of the same family.
bool ShelfPart::is_its_piece() const {
  const Compartment here = compartment();
  const Shelves* const known = made_for();
  return here && here.shelf->opening != Opening::none && known && known->common_name == here.shelves->common_name;
}

/// Its piece has gone without a word. What it held lies there then, unless another piece has taken it over.
void ShelfPart::leave() {
  Compartment was(*server, connected_to.pos, shelf_data_i, made_for());
  if (was && !compartment() && !is_flip_x_scale) {  // in older worlds the second door of a pair has the same once more
    was.take_over(inv_list, {}, {});
    for (const ItemStack& stack : was.take_out()) server->objects.add_item(was.pos, stack);
    server->remove_detached(was.name("inv"));
  }
  object.remove();
}

/// Finds its piece, which may still be asleep when it wakes.
void ShelfPart::settle() {
  // Without this wait, a piece that isn't loaded yet would look like one that's gone, and leave
  // would throw out its contents.
  if (!server->world.is_loaded(connected_to.pos)) return;
  if (!is_its_piece()) return leave();
  Compartment here = compartment();
  // What older parts carried moves into the node's metadata. The exchange empties the fields here,
  // so it isn't saved in both places.
  here.take_over(std::exchange(inv_list, {}), std::exchange(lock_info, {}), std::exchange(cook_info, {}));
  // A settled part with the same index and the same flip already does this job, so this one goes.
  // The two doors of a pair differ in flip, so both stay.
  for (const ShelfPart* const other : here.parts())
    if (other != this && other->settled_ && other->is_flip_x_scale == is_flip_x_scale) return object.remove();

  piece_ = server->world.cell(here.pos).id;
  settled_ = true;
  take_its_place(*here.shelf);
  const Furnex& furnex = server->packages.get<Furnex>();
  properties.infotext = build_infotext(furnex, here.lock().value_or(Lock()));
  if (is_flip_x_scale) return;
  here.make_inventory();
  cooks = here.resume_cooking();
}

/// Closed, whatever it was when the world stopped.
void ShelfPart::take_its_place(const Shelf& shelf) {
  const Node node = server->world.get_node(connected_to.pos);
  const int turn = front_turn(node.param2);
  const Vec3 place = is_flip_x_scale ? shelf.pos2 : shelf.pos, front = turn_facedir(Vec3{0, 0, 1}, turn);
  const Vec3 pos = connected_to.pos + turn_facedir(place, turn), angle{0, dir_yaw(front) + shelf.turn, 0};
  object.set_pos(pos);
  object.set_velocity({});
  object.set_rotation(angle);
  dir = 0;

  rotate_x = shelf.side == Side::up || shelf.side == Side::down;
  if (shelf.opening == Opening::drawer) {
    start_v = pos;
    // A drawer opens by two thirds of its length: 0.9 long, it comes out 0.6.
    end_v = pos + front * (shelf.length * 2 / 3);
  } else {
    // The doors of a pair open apart: from 0, the unflipped one turns to minus a quarter turn, the
    // flipped one to plus a quarter.
    const bool backwards =
        shelf.opening == Opening::doors ? !is_flip_x_scale : shelf.side == Side::left || shelf.side == Side::down;
    const double closed = rotate_x ? angle.x : angle.y;
    start_v = closed;
    end_v = closed + (backwards ? -kQuarter : kQuarter);
  }

  // Size and box start from the registered kind and not from this object, so the additions can't
  // pile up.
  const ShelfPart& kind = *def->is<ShelfPart>();
  properties.visual_size = kind.properties.visual_size + shelf.visual_size_adds;
  // A negative x size mirrors the mesh.
  if (is_flip_x_scale) properties.visual_size.x *= -1;
  const std::string& texture = compartment().shelves->base_texture;
  if (!texture.empty() && !properties.textures.empty()) properties.textures.front() = texture;
  Box box = kind.properties.selectionbox.value_or(Box());
  if (is_flip_x_scale) box = turn_facedir(box, 2);
  // One that ends behind its piece's front could never be clicked.
  const double piece_front = front_edge(*server->content.find(node.name));
  // With the piece's front at 0.5, place.z 0.3 and box.z2 0.1, the box would end at 0.4; z2
  // becomes 0.21, so it ends at 0.51. The small tolerance absorbs rounding.
  if (place.z + box.z2 < piece_front - 1e-6) box.z2 = piece_front + 0.01 - place.z;
  properties.selectionbox = turn_facedir(box, turn);
}

void ShelfPart::on_step(double dtime, const MoveResult&) {
  if (!settled_) return settle();
  if (const ContentId piece = server->world.cell(connected_to.pos).id; piece != piece_) {
    // The piece is unloaded, not gone, so the part waits.
    if (piece == kIgnore) return;
    if (!is_its_piece()) return leave();
    piece_ = piece;
  }
  if (dir != 0) move(dtime, *compartment().shelf);
  if (cooks) compartment().cook(dtime);
}

// Sets the direction, 1 to open and -1 to close. Doors turn step by step in move; a drawer gets a
// velocity, and move only has to stop it.
void ShelfPart::swing(int towards, const Shelf& shelf) {
  dir = towards;
  if (shelf.opening != Opening::drawer) return;
  const Vec3 way = end_v.pos().value_or(Vec3()) - start_v.pos().value_or(Vec3());
  object.set_velocity(normalize(way) * (kDrawerSpeed * dir));
}

void ShelfPart::move(double dtime, const Shelf& shelf) {
  const Value& target = dir > 0 ? end_v : start_v;
  if (shelf.opening != Opening::drawer) {
    Vec3 angle = object.rotation();
    if (smooth_rotate_step(rotate_x ? angle.x : angle.y, target.number_or(0), step_c, shelf.vel, shelf.acc, dtime))
      dir = 0;
    return object.set_rotation(angle);
  }
  const Vec3 start = *start_v.pos(), way = *end_v.pos() - start;
  // The share of the way covered, 0 closed and 1 open: 0.3 along a way of 0.6 gives 0.18 / 0.36 =
  // 0.5. A step may overshoot, so the end position is set exactly.
  const double out = dot(object.pos() - start, way) / dot(way, way);
  if (dir > 0 ? out < 1 : out > 0) return;
  object.set_pos(*target.pos());
  object.set_velocity({});
  dir = 0;
}

// The detached inventory goes with the part that made it. Nothing is lost, as changes have been
// copied to the node's metadata.
void ShelfPart::on_deactivate(bool) {
  const Compartment here = compartment();
  if (!settled_ || is_flip_x_scale || !here) return;
  if (cooks) here.hush();
  server->remove_detached(here.name("inv"));
}

void ShelfPart::on_rightclick(Actor& clicker) {
  Player* const player = as_player(&clicker);
  const Compartment here = compartment();
  if (!player || !settled_ || !here.admits(player)) return;
  here.show_to(*player);
  if (dir == 0) here.swing(1);
}

}  // namespace furnex
