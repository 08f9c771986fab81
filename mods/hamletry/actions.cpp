// What jobs are made of. Each action runs in the villager's task and comes back when it is done.
#include <algorithm>
#include <cmath>

#include "engine/server/dropped_item.h"
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

constexpr double kReach = 5;
constexpr int kDigSteps = 31, kPlaceSteps = 16, kChestSteps = 11;
constexpr int kStuckSteps = 100, kStraightSteps = 30;

// Others act during these steps, so world, pack and hand may differ afterwards; dig and
// put_from_hand look at them again for that reason.
void wait(int steps) {
  for (int i = 0; i < steps; ++i) next_step();
}

void play_near(Villager& self, const std::optional<Sound>& sound) {
  if (sound) self.server->play_sound(*sound, {.object = self.object, .max_hear_distance = 10}, true);
}

/// While it lives, handlers that ask whether nobody in particular may change a place hear whether this villager may.
class OwnRights {
 public:
  // Questions that carry a name go to the former handler unchanged. Those with an empty name are
  // asked with what asks_as gives for the owner; if it gives nothing, the answer is false.
  explicit OwnRights(Villager& self) : hooks_(self.server->hooks), before_(hooks_.is_protected) {
    hooks_.is_protected = [before = before_, own = self.hamletry().asks_as(self.owner_name)](Pos pos,
                                                                                             const std::string& name) {
      return name.empty() ? own && before(pos, *own) : before(pos, name);
    };
  }
  // Puts the shared hook back, so two of these must end in reverse order, and a handler set in
  // between would be lost. put_from_hand holds one only through a block that makes no next_step()
  // itself.
  ~OwnRights() { hooks_.is_protected = std::move(before_); }
  OwnRights(const OwnRights&) = delete;

 private:
  Hooks& hooks_;
  decltype(Hooks::is_protected) before_;
};

}  // namespace

// ---- Walking

std::optional<std::vector<Pos>> Villager::plan_way(Vec3 target) {
  const Ground ground(*hamletry_, over_fences_);
  // Set before the search, because go_to heads for it when no way is found and names it on giving
  // up.
  destination = round_pos(target);
  if (ground.walkable(destination)) destination = ground.level(destination).value_or(destination);
  return find_path(ground, standing_at(), destination);
}

// Walks from waypoint to waypoint, path.front() being the next. When the stuck counter reaches 100
// before a waypoint does, a new plan is made, and the one that brings the count to most_plans ends
// the walk with no_path; with most_plans 1 he gives up the first time he is stuck.
Failure Villager::go_to(Vec3 target, int most_plans) {
  if (out_of_limit(target)) return Failure::no_path;
  over_fences_ = is_fenced_off(*this, round_pos(target));  // not again when he leans on one
  path = plan_way(target).value_or(std::vector{destination});
  change_direction(path.front());
  set_animation(WALK);
  Failure end = Failure::none;
  double ground = object.pos().y;
  for (int stuck = 1, straight = 1, plans = 0;; ++stuck, ++straight, next_step()) {
    if (stuck >= kStuckSteps) {
      stuck = 0;
      auto other = plan_way(target);
      if (++plans == most_plans) {
        server->print("villager can't find path to " + pos_text(destination));
        end = Failure::no_path;
        break;
      }
      // When no new way is found he keeps the old path, as path.front() is read throughout the
      // loop.
      if (other) path = std::move(*other);
    }
    if (straight >= kStraightSteps) {
      straight = 0;
      change_direction(path.front());
    }
    // A step on the way counts once he stands on it.
    if (object.velocity().y == 0) ground = object.pos().y;
    // Standing at height 10 below a waypoint at 12, the 2 is more than 1.1, so passing beneath
    // does not count; one at 11 does. The last waypoint is exempt, so he can arrive beneath a
    // target he cannot climb to.
    const bool is_above = path.size() > 1 && path.front().y - ground > 1.1;
    if (!is_above && is_near({double(path.front().x), object.pos().y, double(path.front().z)}, 1)) {
      path.erase(path.begin());
      if (path.empty()) {
        next_step();
        break;
      }
      stuck = 0;
      change_direction(path.front());
    }
    handle_obstacles(true);
  }
  halt();
  over_fences_ = true;
  path.clear();
  set_animation(STAND);
  return end;
}

ObjectRef Villager::get_nearest_item_by_condition(const ItemTest& test, double range) {
  const EntityDef* const dropped = server->content.find_entity(DROPPED_ITEM);
  const Vec3 here = object.pos(), reach{range, range, range};
  ObjectRef nearest;
  double shortest = range;
  server->objects.visit(here - reach, here + reach, [&](Object& other) {
    const double away = distance(other.pos, here);
    if (!other.entity || other.entity->def != dropped || away >= range) return;
    if (away > shortest || (away == shortest && nearest && nearest < other.ref())) return;
    const ItemStack item(static_cast<const DroppedItem&>(*other.entity).itemstring);
    const Pos place = round_pos(other.pos);
    if (item.empty() || !test(item) || hamletry_->failed_pos_test(place) || is_fenced_off(*this, place)) return;
    nearest = other.ref();
    shortest = away;
  });
  return nearest;
}

// True says that something suitable lay in range, not that he has it: a full pack and a failed
// walk give true as well.
bool Villager::collect_nearest_item_by_condition(const ItemTest& test, double range) {
  const ObjectRef item = get_nearest_item_by_condition(test, range);
  if (!item) return false;
  const auto* const lying = item.entity<DroppedItem>();
  if (!lying || !pack().has_room("main", ItemStack(lying->itemstring))) return true;
  const Pos place = round_pos(item.pos());
  go_to(item.pos(), 1);
  pickup_item();
  if (item && round_pos(item.pos()) == place) hamletry_->failed_pos_record(place);  // out of reach, up in a tree
  return true;
}

// One step more than asked, so delay(0) still lets a step pass.
void Villager::delay(int steps) { wait(steps + 1); }

// ---- Digging and placing

Failure Villager::dig(Pos pos, const Dig& what) {
  if (is_protected(pos)) return Failure::protected_;
  halt();
  Vec3 away = pos - object.pos();
  // A trunk 8 above and 2 to the side then measures 2, not about 8.2, and is within reach.
  if (what.overhead && away.y > 0) away.y = 0;
  if (length(away) > kReach) {
    set_animation(STAND);
    return Failure::too_far;
  }
  // Without a wanted name, what stands here now is remembered, so a node exchanged during the wait
  // is not dug by mistake.
  const std::string_view wanted = what.wanted.empty() ? server->world.get_node(pos).name : what.wanted;
  set_animation(MINE);
  set_yaw_by_direction(pos - object.pos());
  wait(kDigSteps);

  const Node node = server->world.get_node(pos);
  const ItemDef* const def = server->content.find(node.name);
  set_animation(STAND);
  if (!def || node.name != wanted || !server->world.is_loaded(pos)) return Failure::dig_fail;  // another thing by now
  // Copied first, as after_dig_node is handed the contents once the node is gone.
  const NodeTable contents = std::as_const(server->world).find_meta(pos) ? server->world.meta(pos).copy() : NodeTable();
  server->world.remove_node(pos);
  for (const ItemStack& drop : server->node_drops(node)) server->objects.add_item(pos, pack().add("main", drop));
  if (def->after_dig_node)
    server->content.run(def->package, "after_dig_node", [&] { def->after_dig_node(pos, node, contents, nullptr); });
  server->node_dug(pos, node, nullptr);
  server->fall_around(pos);
  play_near(*this, def->sounds.dug);
  if (!what.collect_drops) return Failure::none;
  for (const ItemStack& drop : server->node_drops(node))
    collect_nearest_item_by_condition([&](const ItemStack& item) { return item.name() == drop.name(); }, 10);
  return Failure::none;
}

Failure Villager::place(std::string_view item, Pos pos) {
  const std::string name = get_registered_nodename(item);
  return put_from_hand([&](const ItemStack& stack) { return stack.name() == name; }, pos, nullptr);
}
Failure Villager::place(const ItemTest& item, Pos pos) { return put_from_hand(item, pos, nullptr); }
// Sets exactly this node, param2 included, and so bypasses on_place; the item only has to bear the
// resolved name.
Failure Villager::place(const Node& node, Pos pos) {
  const std::string name(server->content.resolve(get_registered_nodename(node.name)));
  return put_from_hand([&](const ItemStack& stack) { return stack.name() == name; }, pos, &node);
}

Failure Villager::put_from_hand(const ItemTest& item, Pos pos, const Node* node) {
  World& world = server->world;
  if (is_protected(pos)) return Failure::protected_;
  if (distance(object.pos(), pos) > kReach) return Failure::too_far;
  if (!world.traits(pos).buildable_to) return Failure::blocked;
  // Comes last of the tests because it moves items; a refusal above leaves the hand as it was.
  if (!item(get_wield_item_stack()) && !move_main_to_wield(item)) return Failure::not_in_inventory;
  const auto stands = [this] { return object.velocity().x == 0 && object.velocity().z == 0; };
  set_animation(stands() ? MINE : WALK_MINE);
  set_yaw_by_direction(pos - object.pos());
  wait(kPlaceSteps);

  ItemStack stack = get_wield_item_stack();
  const ItemDef* const def = stack.definition(server->content);
  const auto give_up = [&](Failure failure) {
    set_animation(stands() ? STAND : WALK);
    return failure;
  };
  if (!def || !item(stack)) return give_up(Failure::not_in_inventory);  // somebody took it
  if (!world.traits(pos).buildable_to) return give_up(Failure::blocked);
  if (node) {
    world.set_node(pos, *node);
    stack.take();
  } else {
    const std::string_view before = world.get_node(pos).name;
    const int count = stack.count();
    const OwnRights rights(*this);
    auto left = server->content.run(def->package, "on_place",
                                    [&] { return def->on_place(stack, this, Pointed::node(down(pos), pos)); });
    // An unchanged node name is read as a refusal; the stack in hand is then not written back.
    if (world.get_node(pos).name == before) return give_up(Failure::protected_);
    if (left) stack = std::move(*left);
    // Takes the item if the handler did not: 5 left at 5 becomes 4, while a returned 4 stays.
    if (stack.count() == count) stack.take();
  }
  set_wield_item_stack(std::move(stack));
  next_step();
  play_near(*this, def->sounds.place);
  return give_up(Failure::none);
}

// ---- Chests

void Villager::manipulate_chest(Pos chest_pos, const ChestTest& take, const ChestTest& put) {
  // Looked up anew at each use, since the chest can vanish during a wait and a kept pointer would
  // dangle.
  const auto chest = [&]() -> Inventory* {
    return is_chest(*server, chest_pos) ? &server->world.meta(chest_pos).inventory() : nullptr;
  };
  if (!chest())
    return hamletry_->log.error(
        fmt::format("Villager {} doe's not find cheston position {}.", inventory_name, pos_text(chest_pos)));
  // Putting comes before taking, which frees slots in the pack for what the chest gives.
  for (int slot = 1; put && slot <= pack().size("main"); ++slot) {
    const ItemStack stack = pack().get_stack("main", slot);
    if (stack.empty() || !put(*this, stack)) continue;
    if (!chest()) return;  // taken away meanwhile
    // What did not fit comes back from add: with room for 3 of 5, the slot keeps 2.
    pack().set_stack("main", slot, chest()->add("main", stack));
    wait(kChestSteps);
  }
  for (int slot = 1; take && chest() && slot <= chest()->size("main"); ++slot) {
    const ItemStack stack = chest()->get_stack("main", slot);
    if (stack.empty() || !take(*this, stack)) continue;
    chest()->set_stack("main", slot, pack().add("main", stack));
    wait(kChestSteps);
  }
}

}  // namespace hamletry
