// An animal on a rope: led by a player, or tied to a fence.
#include <cmath>

#include "faunel/faunel.h"

namespace faunel {

using namespace engine;

namespace {

constexpr std::string_view kRope = "faunel:lasso_entity", kKnot = "faunel:tied_lasso_entity";

bool is_fence(const World& world, Pos pos) { return world.content.group(world.get_node(pos).name, "fence") > 0; }

/// From its anchor to the animal.
struct Rope final : Entity {
  // The rope isn't saved with the world; Animal::update_lasso_effects makes a new one whenever a
  // tied animal has none.
  Rope() {
    properties.visual = "mesh";
    properties.mesh = "faunel_lasso_entity.b3d";
    properties.textures = {"faunel_lasso_entity.png"};
    properties.pointable = properties.static_save = properties.is_obstacle = false;
  }
  // Filled in by update_lasso_effects right after the entity has been added.
  ObjectRef animal;

  void on_activate(const std::string&, double) override { object.set_armor_groups("immortal=1"); }
  // The rope holds no state of its own about the tie. It reads the animal's lassod_to on each
  // step, which is either the position of a post or the name of a player, and removes itself when
  // the tie or the leader is gone.
  void on_step(double, const MoveResult&) override {
    const Animal* const held = animal.entity<Animal>();
    if (!held || held->lassod_to.empty()) return object.remove();
    const Vec3 middle = animal.pos() + Vec3{0, held->height / 2, 0};
    if (const auto post = held->lassod_to.pos()) {
      point(*post, middle);
    } else if (const Player* const leader = server->get_player_by_name(held->lassod_to.text_or(""))) {
      point(leader->pos() + Vec3{0, 1, 0}, middle);
    } else {
      object.remove();
    }
  }
  // The rope stands at the anchor, is turned towards the animal and stretched along z. From (0, 1,
  // 0) to (3, 1, 4) the way is (3, 0, 4), so the pitch is 0 and the size becomes {1, 1, 5}.
  void point(Vec3 from, Vec3 to) {
    if (distance(object.pos(), from) > 0) object.set_pos(from);
    const Vec3 way = to - from, dir = normalize(way);
    // Rounding can leave dir.y slightly beyond 1, where asin would give NaN; hence the clamp.
    object.set_rotation({std::asin(std::clamp(dir.y, -1.0, 1.0)), dir_yaw(way), 0});
    // Changes in length of up to 0.1 are ignored, so small movements don't touch the properties.
    if (std::abs(length(way) - properties.visual_size.z) > 0.1) properties.visual_size = {1, 1, length(way)};
  }
};

/// On the post.
struct Knot final : Entity {
  Knot() {
    properties.collisionbox = {-0.25, -0.25, -0.25, 0.25, 0.25, 0.25};
    properties.visual = "cube";
    properties.visual_size = {0.3, 0.3, 0.3};
    properties.textures = std::vector<std::string>(6, "faunel_tied_lasso_entity.png");
    properties.static_save = properties.is_obstacle = false;
  }
  ObjectRef animal;

  void on_activate(const std::string&, double) override { object.set_armor_groups("immortal=1"); }
  void on_step(double, const MoveResult&) override {
    if (!animal) object.remove();
  }
  bool on_punch(const Punch& punch) override {
    if (punch.puncher.is_player()) untie();
    return true;
  }
  void on_rightclick(Actor&) override { untie(); }

  // Position and animal are fetched before the knot removes itself, since both are reached through
  // its members. An animal that is already free yields no lasso, so one tie can't pay out twice.
  void untie() {
    const Vec3 pos = object.pos();
    Animal* const tied = animal.entity<Animal>();
    object.remove();
    if (!tied || tied->lassod_to.empty()) return;
    tied->set_tie({});
    // The probe goes slightly further than the drop: from a post at x = 10 it looks at 10.51,
    // which belongs to the next node, while 10.5 lies on the border. If all six sides are blocked,
    // the lasso appears one node higher.
    for (const Vec3 side : {Vec3{0.5, 0, 0}, {-0.5, 0, 0}, {0, 0.5, 0}, {0, -0.5, 0}, {0, 0, 0.5}, {0, 0, -0.5}})
      if (!velmora::is_walkable(server->world, pos + side * 1.02)) {
        server->objects.add_item(pos + side, "faunel:lasso");
        return;
      }
    server->objects.add_item(pos + Vec3{0, 1, 0}, "faunel:lasso");
  }
};

/// The animal that a player leads, if he still does.
Animal* led_by(Faunel& faunel, const std::string& player) {
  const auto entry = faunel.using_lasso.find(player);
  if (entry == faunel.using_lasso.end()) return nullptr;
  Animal* const animal = entry->second.entity<Animal>();
  // The animal's own tie decides; using_lasso is just an index to find it by player. An entry that
  // no longer agrees is dropped here, which is why others may leave stale entries behind.
  if (animal && animal->lassod_to.text_or("") == player) return animal;
  faunel.using_lasso.erase(entry);
  return nullptr;
}

// A click on the animal one leads frees it. A free animal is taken only if the player leads no
// other, and one tied to a post or led by somebody else is left alone.
void lead_or_free(Server& server, Player& player, const ObjectRef& object) {
  auto& faunel = server.packages.get<Faunel>();
  Animal* const animal = object.entity<Animal>();
  if (!animal || !animal->catch_with_lasso || !animal->is_alive()) return;
  if (animal->lassod_to.text_or("") == player.name()) {
    animal->set_tie({});
  } else if (animal->lassod_to.empty() && !led_by(faunel, player.name())) {
    animal->set_tie(player.name());
    faunel.using_lasso[player.name()] = object;
  }
}

ItemStack tie_to_fence(Server& server, ItemStack stack, Player& player, Pos post) {
  if (!is_fence(server.world, post)) return stack;
  auto& faunel = server.packages.get<Faunel>();
  Animal* const animal = led_by(faunel, player.name());
  if (!animal) return stack;
  // The tie is about to change from a name to a position, so the player no longer leads this
  // animal and can take another.
  faunel.using_lasso.erase(player.name());
  animal->set_tie(post);
  // Makes the knot and checks the post right away instead of at the next update.
  animal->update_lasso_effects();
  // The lasso is used up here and comes back as a dropped item from Knot::untie.
  stack.take();
  return stack;
}

}  // namespace

/// Ropes and knots follow.
void Animal::set_tie(Value tie) {
  // A new tie needs a new check of its post and a new knot. The rope may stay when one tie
  // replaces another, because it looks up its anchor on each step.
  lassod_to = std::move(tie);
  post_seen_ = false;
  knot_.remove();
  if (lassod_to.empty()) rope_.remove();
}

void Animal::initialize_lasso() {
  // lasso_origin is a fallback for an animal without a current tie, and is cleared so that it
  // serves once.
  if (lassod_to.empty()) lassod_to = lasso_origin;
  lasso_origin = {};
  const auto post = lassod_to.pos();
  const bool near = post && distance(object.pos(), *post) < 32;  // else a net has carried it off
  // A post 40 nodes away is forgotten, one 10 nodes away is kept. A tie to a player's name
  // survives whatever the distance, and update_lasso_effects judges it later.
  if (!near && !lassod_to.text()) lassod_to = {};
}

void Animal::update_lasso_effects() {
  if (lassod_to.empty() || !is_alive()) return;
  Vec3 anchor;
  if (const std::string* const name = lassod_to.text()) {
    Player* const leader = server->get_player_by_name(*name);
    auto& faunel = server->packages.get<Faunel>();
    // Leading lasts as long as the leader is present and holds a lasso. The index entry is erased
    // only if it points to this animal, as the player may be leading another by now.
    if (!leader || !wields(*leader, "faunel:lasso")) {
      if (led_by(faunel, *name) == this) faunel.using_lasso.erase(*name);
      return set_tie({});
    }
    faunel.using_lasso[*name] = object;
    anchor = leader->pos();
  } else {
    anchor = lassod_to.pos().value_or(Vec3());
    const Pos post = round_pos(anchor);
    // In an unloaded area the fence can't be seen, so the tie is left as it is until the post is
    // loaded.
    if (server->world.is_loaded(post)) {
      // exchange returns the old flag, so the fence is looked for once per tie; set_tie resets the
      // flag.
      if (!std::exchange(post_seen_, true) && !is_fence(server->world, post)) return set_tie({});
      if (!knot_)
        if (Knot* const knot = (knot_ = server->objects.add_entity(anchor, kKnot)).entity<Knot>())
          knot->animal = object;
    }
  }
  // Placed at the animal for now; Rope::point moves it to the anchor on its next step.
  if (!rope_)
    if (Rope* const rope = (rope_ = server->objects.add_entity(object.pos(), kRope)).entity<Rope>())
      rope->animal = object;

  const Vec3 way = anchor - object.pos();
  const double away = length(way);
  // Within 8 nodes an animal on the ground moves freely, and one that already travels at 8 or more
  // gets no further push.
  if ((away < 8 && touching_ground) || length(object.velocity()) >= 8) return;
  // At 10 nodes the factor is 1 and the horizontal push 10. At 16 nodes the push reaches 25.6 and
  // stays there: at 32 the factor is 0.8, and 0.8 * 32 is 25.6 again.
  const double pull = std::min(away, 256 / away) / 10;  // whoever galloped far away isn't hurled back
  object.add_velocity({way.x * pull, way.y / (24 + away), way.z * pull});
}

void register_lasso(Server& server) {
  server.content.register_entity(kRope, Rope());
  server.content.register_entity(kKnot, Knot());
  server.content.register_craft_item(
      "faunel:lasso",
      {.description = "Lasso",
       .inventory_image = "faunel_lasso.png",
       .on_place = [&server](ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
         Player* const player = as_player(placer);
         if (!player || !pointed.is_node()) return stack;
         return tie_to_fence(server, std::move(stack), *player, pointed.under);
       },
       .on_secondary_use = [&server](ItemStack, Actor* user, const Pointed& pointed) -> std::optional<ItemStack> {
         // Leading takes nothing from the stack; the player has to keep the lasso in hand anyway.
         if (Player* const player = as_player(user); player && pointed.is_object())
           lead_or_free(server, *player, pointed.ref);
         return {};
       }});
  for (const std::string thread : {"group:thread", "farming:string"})
    server.crafting.register_craft(shaped(
        "faunel:lasso", "- " + thread + " " + thread + " / - group:leather " + thread + " / " + thread + " - -"));
}

}  // namespace faunel
