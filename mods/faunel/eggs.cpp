// Eggs are thrown. One in three holds a chick.
#include "faunel/faunel.h"

namespace faunel {

using namespace engine;

namespace {

// The entity is what flies and hatches is what may come out of it. The image has no ".png" because
// the fried item adds "_fried" before the ending.
struct EggRow {
  std::string_view name, description, image, entity, hatches;
};
constexpr EggRow kEggs[] = {
    {"faunel:chicken_egg", "Chicken Egg", "faunel_egg", "faunel:chicken_egg_entity", "faunel:chicken"},
    {"faunel:turkey_egg", "Turkey Egg", "faunel_egg", "faunel:turkey_egg_entity", "faunel:turkey"},
    {"faunel:song_bird_egg", "Song Bird Egg", "faunel_song_bird_egg", "faunel:bird_egg_entity", "faunel:song_bird"},
};

// Flies until a step reports a collision, then bursts there. Each row of kEggs registers an entity
// of its own, which differs in picture and in what it hatches.
struct ThrownEgg final : Entity {
  explicit ThrownEgg(const EggRow& egg) : hatches(egg.hatches) {
    properties.hp_max = 1;
    properties.physical = properties.hits_all = true;
    properties.is_obstacle = false;
    properties.collisionbox = {-0.1, -0.1, -0.1, 0.1, 0.1, 0.1};
    properties.visual_size = {0.5, 0.5, 0.5};
    properties.textures = {std::string(egg.image) + ".png"};
  }
  // Views a literal in kEggs, so it stays valid in whatever copies are made of the entity.
  std::string_view hatches;

  // When one step brings several collisions, the first alone decides where the egg bursts and whom
  // it hits.
  void on_step(double, const MoveResult& moved) override {
    if (moved.collides) burst(moved.collisions.front());
  }
  void burst(const Collision& met) {
    const Vec3 pos = met.pos;
    if (met.node) {
      // The shards start in a flat square 14/16 wide, 5/16 below the point of impact; reach has no
      // height.
      const Vec3 low = pos - Vec3{0, 5.0 / 16, 0}, reach{7.0 / 16, 0, 7.0 / 16};
      server->particle({.amount = 6,
                        .time = 0.1,
                        .texture = "faunel_egg_fragment.png",
                        .pos = {low - reach, low + reach},
                        .velocity = {{-1, 2, -1}, {1, 5, 1}},
                        .acceleration = {{0, -9.8, 0}, {0, -9.8, 0}},
                        .collision = true,
                        .collision_removal = true});
    } else if (ObjectRef hit = met.object) {
      // The egg itself is the puncher, not the thrower. With 2.0 seconds since the last punch
      // against an interval of 0.1, the blow counts as fully charged and deals its 1 point.
      Punch punch{.puncher = object, .time_from_last_punch = 2.0, .shot = true};
      punch.tool_capabilities.full_punch_interval = 0.1;
      punch.tool_capabilities.damage_groups["fleshy"] = 1;
      hit.punch(punch);
    }
    // The draw comes before add_young, so about two eggs in three never ask for a chick. A failed
    // add_young returns before the removal, and the next collision runs the whole burst again with
    // a new draw.
    if (server->random.chance(3) && !add_young(*server, hatches, pos)) return;  // tries again where it meets something
    object.remove();
  }
};

// Returns the stack that is to replace the one in hand. It is thinned last, so a missing user or
// an entity that couldn't be added costs no egg.
std::optional<ItemStack> throw_egg(Server& server, std::string_view entity, ItemStack stack, Actor* user) {
  if (!user) return stack;
  const Vec3 dir = user->look_dir();
  ObjectRef egg = server.objects.add_entity(user->launch_pos(1.5), entity);
  if (!egg) return stack;
  server.play_sound("default_place_node_hard", {.pos = user->pos(), .max_hear_distance = 5});
  egg.set_shooter(user->ref());
  egg.set_velocity(dir * 19);
  // The slowing is fixed at the throw: a level egg starts at 19 and after one second goes 16
  // forward and 9 down.
  egg.set_acceleration({-3 * dir.x, -9, -3 * dir.z});
  stack.take();
  return stack;
}

}  // namespace

// Each row yields a flying entity, an item that throws it, a fried item and the recipe between the
// two items.
void register_eggs(Server& server) {
  for (const EggRow& egg : kEggs) {
    const std::string name(egg.name), image(egg.image), description(egg.description);
    server.content.register_entity(egg.entity, ThrownEgg(egg));
    // The closure holds the server by reference and must not outlive it. The entity it throws has
    // to be the name registered just above.
    server.content.register_craft_item(
        name, {.description = description,
               .inventory_image = image + ".png",
               .groups = "food_egg=1 flammable=2",
               .on_use = [&server, entity = egg.entity](ItemStack stack, Actor* user, const Pointed&) {
                 return throw_egg(server, entity, std::move(stack), user);
               }});
    server.content.register_craft_item(name + "_fried", {.description = "Fried " + description,
                                                         .inventory_image = image + "_fried.png",
                                                         .groups = "food_egg=1 flammable=2",
                                                         .on_use = server.eat(4)});
    server.crafting.register_craft(cooking(name + "_fried", name));
  }
}

}  // namespace faunel
