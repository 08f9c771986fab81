/*
 * Lets an item lie in the world as an entity that falls, joins equal ones, is picked up and
 * expires. Its state is the text in itemstring: stacks are parsed from it when needed and written
 * back through set_item, which also renews the look. A step goes in fixed order through ageing and
 * expiry, leaving a solid cell, coming to rest and a single search for neighbours to merge with.
 * An empty itemstring marks the entity as spent.
 */
#include "engine/server/dropped_item.h"

#include <cmath>

#include "engine/server/item_calls.h"

namespace engine {
namespace {

constexpr double kHalf = 0.2;  // of its box: an item dropped up to 0.25 off a cell's middle touches no wall
constexpr double kMergeDistance = 1;

// Walkable nodes that don't fill their cell are not solid, so an item may lie inside their cell.
// kIgnore is not solid either, whatever its traits say.
bool is_solid(const World& world, Pos pos) {
  const Cell cell = world.cell(pos);
  const NodeTraits& traits = world.content.traits(cell.id);
  return cell.id != kIgnore && traits.walkable && traits.full_cube;
}

/// Name, count and wear alone: long books on a heap are read in no time.
ItemStack without_meta(std::string_view itemstring) {
  // Moves from space to space: in "test:pick 1 500 xyz" the end goes to 9, 11 and 15, leaving
  // "test:pick 1 500". A shorter string is kept whole.
  size_t end = 0;
  for (int word = 0; word < 3 && end < itemstring.size(); ++word)
    end = std::min(itemstring.find(' ', end + 1), itemstring.size());
  return itemstring.substr(0, end);
}

}  // namespace

DroppedItem::DroppedItem() {
  properties.hp_max = 1;
  properties.physical = true;
  properties.collide_with_objects = properties.is_obstacle = false;
  properties.collisionbox = {-kHalf, -kHalf, -kHalf, kHalf, kHalf, kHalf};
  properties.visual = "wielditem";
  properties.visual_size = {0.4, 0.4, 0.4};
}

void DroppedItem::set_item(std::optional<ItemStack> item) {
  if (item) itemstring = item->to_string();
  properties.wield_item = itemstring;
}

void DroppedItem::enable_physics() {
  physical_state = true;
  properties.physical = true;
  object.set_acceleration({0, -server->settings.get_number("movement_gravity"), 0});
}

void DroppedItem::disable_physics() {
  physical_state = false;
  properties.physical = false;
  object.set_velocity({});
  object.set_acceleration({});
}

void DroppedItem::on_activate(const std::string& staticdata, double) {
  // Text with this prefix is a serialised table, not an item string.
  if (!staticdata.starts_with("return ")) itemstring = staticdata;
  object.set_armor_groups("immortal=1");
  enable_physics();
  set_item();
}

void DroppedItem::on_step(double dtime, const MoveResult& moved) {
  age += dtime;
  const double lifetime = server->settings.get_number("item_lifetime");
  // A negative lifetime keeps items for good. This check precedes the one for physics, so items
  // without physics expire too.
  if (itemstring.empty() || (lifetime >= 0 && age >= lifetime)) return vanish();
  if (!physical_state || push_out()) return;
  if (!moved.touching_ground) return;
  if (object.velocity() != Vec3{}) {
    object.set_velocity({});
    // Coming to rest asks for a new search in this same step; afterwards -1 blocks it until the
    // item has moved again.
    look_around_ = 0;
  }
  if (look_around_ < 0 || (look_around_ -= dtime) > 0) return;  // those that lie there have looked already
  look_around_ = -1;
  merge_with_others();
}

void DroppedItem::vanish() {
  // Merging and picking up pass over an empty string, so a stack that has been taken can't be
  // taken twice.
  itemstring.clear();
  object.remove();
}

/// Out of a solid cell: into the nearest free one beside it, else upwards.
bool DroppedItem::push_out() {
  Vec3 pos = object.pos();
  const Pos cell = round_pos(pos);
  if (!is_solid(server->world, cell)) return false;
  std::optional<Pos> way;
  double shortest = 2;
  for (const Pos side : kFaces) {
    // At x = 2.2 in cell 2 the border towards +x is 0.3 away. The item then moves to 2.2 + 0.3 +
    // 0.2 + 0.01 = 2.71, where its box just clears the border.
    const double to_border = 0.5 - dot(pos - cell, side);
    if (to_border >= shortest || is_solid(server->world, cell + side)) continue;
    way = side;
    shortest = to_border;
  }
  if (way)
    pos += Vec3(*way) * (shortest + kHalf + 0.01);
  else
    pos.y += 1;
  object.set_pos(pos);
  object.set_velocity({});
  return true;
}

void DroppedItem::merge_with_others() {
  const Content& content = server->content;
  if (without_meta(itemstring).free_space(content) == 0) return;  // nothing goes in
  ItemStack mine(itemstring);
  for (ObjectRef& ref : server->objects.objects_near(object.pos(), kMergeDistance)) {
    auto* const other = ref.entity<DroppedItem>();
    if (!other || other == this || !other->physical_state || other->itemstring.empty()) continue;
    const ItemStack head = without_meta(other->itemstring);
    // Only whole stacks are taken over: with room for 39, a heap of 30 goes in and one of 40
    // stays. The metadata is parsed only after this cheap test.
    if (head.name() != mine.name() || head.count() > mine.free_space(content)) continue;
    const ItemStack theirs(other->itemstring);
    if (!mine.merges_with(theirs)) continue;
    mine.add(content, theirs);
    // The younger age counts, so merging doesn't shorten the life of what was dropped last.
    age = std::min(age, other->age);
    other->vanish();
    set_item(mine);
  }
}

void DroppedItem::pick_up(Inventory& inventory) {
  // What finds no room stays in the world as the new itemstring.
  ItemStack left = inventory.add("main", ItemStack(itemstring));
  if (left.empty()) return vanish();
  set_item(std::move(left));
}

bool DroppedItem::on_punch(const Punch& punch) {
  Player* const player = punch.shot ? nullptr : punch.puncher.player();
  if (player && !itemstring.empty()) pick_up(*player->inventory());
  return true;
}

void DroppedItem::on_rightclick(Actor& clicker) {
  if (clicker.is_player() && clicker.inventory() && !itemstring.empty()) pick_up(*clicker.inventory());
}

void add_dropped_item(Server& server) {
  server.content.register_entity(":" + std::string(DROPPED_ITEM), DroppedItem());
}

}  // namespace engine
