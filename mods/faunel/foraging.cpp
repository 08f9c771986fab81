// What animals find around them: food, crops, turf, enemies, and players on their backs.
#include <cmath>

#include "engine/server/dropped_item.h"
#include "farming/farming.h"
#include "faunel/faunel.h"
#include "player_api/player_api.h"

namespace faunel {

using namespace engine;

// ---- Food

ObjectRef Animal::get_dropped_food(std::optional<double> radius) const {
  // Answers the first match in the order the engine lists the objects, which need not be the
  // nearest.
  for (const ObjectRef& object : server->objects.objects_near(this->object.pos(), radius.value_or(tracking_range))) {
    const DroppedItem* const item = object.entity<DroppedItem>();
    if (item && follows(ItemStack(item->itemstring))) return object;
  }
  return {};
}

bool Animal::eat_dropped_item(ObjectRef food) {
  // Without a given item it looks only as far as its own width and one node more, so it eats what
  // is within reach.
  if (!food) food = get_dropped_food(width + 1);
  DroppedItem* const item = food.entity<DroppedItem>();
  if (!item || !object) return false;
  ItemStack stack(item->itemstring);
  const ItemStack meal = stack.take();
  if (meal.empty()) return false;
  // Taken before the item may be removed, because the turn towards it comes afterwards.
  const Vec3 way = food.pos() - object.pos();
  if (stack.empty())
    food.remove();
  else
    item->set_item(stack);
  object.set_yaw(dir_yaw(way));
  add_food_particle(meal.name());
  on_eat_drop(meal);
  return true;
}

std::optional<Pos> Animal::find_crop() const {
  const Vec3 pos = object.pos(), reach{6, 6, 6};
  const std::vector<Pos> crops = server->world.nodes_in_area(pos - reach, pos + reach, "group:crop").positions;
  if (crops.empty()) return {};
  // A random one rather than the nearest, so animals side by side don't all head for the same
  // plant.
  return server->random.pick(crops);
}

// The last digit of the name is the stage: "farming:wheat_3" with by = -1 becomes
// "farming:wheat_2".
std::string grow_crop(Server& server, Pos pos, int by) {
  std::string name(server.world.get_node(pos).name);
  const bool numbered = !name.empty() && name.back() >= '0' && name.back() <= '9';
  const int stage = numbered ? name.back() - '0' : by > 0 ? 1 : 2;
  if (!name.empty()) name.pop_back();
  name += std::to_string(stage + by);
  const ItemDef* const def = server.content.find(name);
  // No such stage means no change to the world and an empty answer, which eat_crop takes as
  // nothing eaten.
  if (!def || !def->is_node()) return {};
  server.world.set_node(pos, Node(name, 0, uint8_t(def->place_param2.value_or(1))));
  return name;
}

// Eating sets the plant back one stage instead of removing it, so it can grow again.
bool Animal::eat_crop(Pos pos) {
  if (server->content.group(server->world.get_node(pos).name, "crop") == 0) return false;  // something else by now
  const std::string eaten = grow_crop(*server, pos, -1);
  if (eaten.empty()) return false;
  add_food_particle(eaten);
  return true;
}

bool Animal::eat_turf(Pos pos) {
  // The first matching entry wins. A kind with no turf of its own gets false.
  for (const Turf& turf : consumable_nodes) {
    if (server->world.get_node(pos).name != turf.node) continue;
    server->world.set_node(pos, turf.eaten);
    collected = false;
    return true;
  }
  return false;
}

// Puts farming's plants into the "crop" group, on which find_crop and eat_crop rely. Without the
// farming package nothing is marked here.
void mark_crops(Server& server) {
  const auto* const farming = server.packages.find<farming::Farming>();
  if (!farming) return;
  std::vector<std::string> stages;
  for (const ItemDef& def : server.content.items())
    if (def.is_node() && def.name.size() > 2) {
      // Cuts off the stage: "farming:wheat_3" gives "farming:wheat" and "wheat", and either may be
      // the name it is registered by. A name without a colon stays whole, as npos + 1 is 0.
      const std::string plant = def.name.substr(0, def.name.size() - 2), bare = plant.substr(plant.find(':') + 1);
      if (farming->registered_plants.contains(plant) || farming->registered_plants.contains(bare))
        stages.push_back(def.name);
    }
  // The names are gathered first, so that no definition is edited during the walk over all of
  // them.
  for (const std::string& name : stages) {
    const char stage = name.back();
    server.content.edit(name)->groups.set("crop", stage >= '0' && stage <= '9' ? stage - '0' : 1);
  }
}

// ---- What is in its way, and what it leaves

std::optional<Vec3> Animal::find_collision(Vec3 dir) const {
  const Vec3 pos = object.pos();
  const auto hits = server->cast_ray(pos, pos + dir * 16, false);
  return hits.empty() ? std::nullopt : std::optional<Vec3>(hits[0].pointed.under);
}

void Animal::random_drop_item(std::string_view item, int chance) {
  Random& random = server->random;
  if (!random.chance(chance)) return;
  ObjectRef dropped = server->objects.add_item(object.pos(), ItemStack(item));
  dropped.set_velocity({double(random(-2, 2)), 1.5, double(random(-2, 2))});
}

// ---- Enemies

double Animal::get_attack_score() {
  // One told to stay or follow doesn't attack, but it keeps its target for later.
  if (order != "wander") return 0;
  // Its own target goes before its owner's, and a player nearby comes last.
  ObjectRef chosen = target ? target : owner_target;
  if (!chosen && attacks_players)
    if (Player* const player = velmora::get_nearby_player(*this)) chosen = player->ref();
  const bool creative = chosen.is_player() && server->hooks.is_creative(chosen.player_name());
  // A creative player or a target in an unsafe place is passed over for something from the attack
  // list.
  if (!chosen || creative || !is_pos_safe(chosen.pos()))
    chosen = attack_list.empty() ? ObjectRef() : velmora::get_nearby_object(*this, attack_list);
  // Forgets both targets, so that a refused one, such as an animal of the same owner, isn't taken
  // up again next time.
  if (!chosen || chosen == object || has_shared_owner(object, chosen)) return target = owner_target = {}, 0;
  target = chosen;
  // From 0.5 right beside it down to 0 at the edge of its range: with a range of 16 and 4 nodes
  // between them, 12 / 16 / 2 = 0.375. Further away it turns negative.
  return (tracking_range - distance(stand_pos, chosen.pos())) / tracking_range / 2;
}

// ---- Riders

void Animal::mount(Player& player, std::optional<Vec3> seat, Vec3 rotation) {
  const ObjectRef on = player.ref().parent();
  // The dead, and those attached to something else, are left as they are.
  if (player.hp() <= 0 || (on && on != object)) return;
  // A second call for a player already on this animal takes them off again, and so does a call
  // without a seat.
  if (on || !seat) return player_api::get_off(player);
  if (!player_api::get_on(player, object,
                          {.bone = "Torso",
                           .offset = *seat,
                           .rotation = rotation,
                           .eyes_first = {0, 20, 5},
                           .eyes_third = {0, 15, 15},
                           .sits_after = 0.4}))
    return;
  rider = player.ref();
  // Drops what the animal was doing, so that it doesn't carry on with it under its rider.
  clear_utility();
}

/// However a rider comes off.
void Animal::on_detach_child(const ObjectRef& child) {
  // Only the current rider clears the field; another child coming off leaves it alone.
  if (child == rider) rider = {};
  if (Player* const player = child.player()) player_api::get_off(*player);
}

}  // namespace faunel
