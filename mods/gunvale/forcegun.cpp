// A gun that hurts nobody, but throws everybody about.
#include <algorithm>
#include <cmath>

#include "engine/objects/physics.h"
#include "gunvale/parts.h"

namespace gunvale {

using namespace engine;

namespace {

// The gun asks for more than it burns: 40 particles allow one shot and leave 15, too few for
// another.
constexpr int kNeeded = 40, kUsed = 25;  // particles
constexpr double kBlind = 0.05;          // seconds before a blast runs into anybody

// A blast flies blind at first, then meets objects as well as nodes. Its first collision decides
// whom it pushes, and the same step removes it.
struct ForceBlast final : Entity {
  ForceBlast() {
    properties.hp_max = 420;
    properties.physical = true;
    properties.collide_with_objects = false;
    properties.is_obstacle = false;
    properties.collisionbox = {-0.25, -0.25, -0.25, 0.25, 0.25, 0.25};
    properties.textures = {"gunvale_force_bullet.png"};
    properties.visual_size = {0.4, 0.4, 0.4};
    properties.glow = 30;
  }
  // The first step needs a starting point too, since open_eyes measures from it.
  void on_activate(const std::string&, double) override { from_ = object.pos(); }
  void on_step(double dtime, const MoveResult& moved) override {
    std::optional<Collision> met;
    if (!moved.collisions.empty()) met = moved.collisions.front();
    // This runs once, in the step in which the blind time ends; hits_all serves as the mark that
    // it is done. With a timer of 0 and a step of 0.1, 0.05 seconds are still blind.
    if (!properties.hits_all && timer_ + dtime > kBlind) open_eyes(std::max(0.0, kBlind - timer_), dtime, met);
    timer_ += dtime;
    // This has to follow open_eyes, which still needs the place where the step began.
    from_ = object.pos();
    if (timer_ > 10) object.remove();
    if (!met) return;
    // A node makes the blast push everybody around it, while somebody hit directly is the only one
    // pushed: 20 along the shot and 5 up.
    if (met->node)
      push_away(met->pos);
    else
      met->object.add_velocity(direction * 20 + Vec3{0, 5, 0});
    show(met->pos, met->node ? 128 : 16);
    object.remove();
  }

  Vec3 direction;  // of the shot; not kept with the land

 private:
  /// Others are in its way from here on, `blind` seconds into this step: in one it flies past six nodes.
  void open_eyes(double blind, double dtime, std::optional<Collision>& met) {
    properties.collide_with_objects = properties.hits_all = true;
    // A collision has already changed the velocity, so the one from before it is used. At a speed
    // of 60 and 0.05 blind seconds, `start` lies three nodes further on.
    const Vec3 v = met ? met->old_velocity : object.velocity(), start = from_ + v * blind;
    // What was met before the eyes opened stands, as the blast did not get any further.
    if (met && distance(from_, met->pos) < distance(from_, start)) return;
    Body body{.pos = start, .velocity = v, .box = properties.collisionbox, .hits_all = true, .self = object.record()};
    MoveResult again;
    // The rest of the step is flown again, now with objects in the way. If this finds nothing, the
    // earlier collision is kept.
    move_body(server->world, &server->objects, body, dtime - blind, again);
    if (!again.collisions.empty()) met = again.collisions.front();
  }
  void push_away(Vec3 pos) {
    for (ObjectRef other : server->objects.objects_near(pos, 7)) {
      // The difference points from the other to the blast, hence the minus signs below, which push
      // away from it.
      const Vec3 d = pos - other.pos();
      double dy = a_node_away(d.y);
      if (dy > 0) dy *= 3;
      // The sum cannot be zero, so the divisions below are sound: level gives 0.5, below the blast
      // at least 3.5, above it at most -0.5. Three nodes aside and level, 0.5 * 4 / 2 = 1, a push
      // of 30 downwards.
      dy = (dy + 0.5) * (std::abs(d.x) + 0.5 + std::abs(d.z) + 0.5) / 2;
      if (dy < 0) dy = a_node_away(dy);
      // For players the sideways push levels off below 30: three nodes away it is 22.5, where
      // other objects get 30. Other blasts, and this one itself, are left out.
      if (other.is_player())
        other.add_velocity({-30 * d.x / (1 + std::abs(d.x)), -25 / dy, -30 * d.z / (1 + std::abs(d.z))});
      else if (!other.entity<ForceBlast>())
        other.add_velocity({-10 * d.x, -30 / dy, -10 * d.z});
    }
  }
  /// What lies a little higher or lower counts as a node away. Level is neither, and feels it most.
  static double a_node_away(double dy) { return dy == 0 || std::abs(dy) >= 1 ? dy : std::copysign(1, dy); }

  // The particle lives exactly as long as its animation, 0.2 seconds, so the pictures run through
  // once.
  void show(Vec3 pos, double size) {
    server->particle({.texture = "gunvale_force_blast.png",
                      .pos = {pos, pos},
                      .min_life = 0.2,
                      .max_life = 0.2,
                      .min_size = size,
                      .max_size = size,
                      .collision = true,
                      .animation = Animation2D{64, 64, 0.2},
                      .glow = 20});
  }

  double timer_ = 0;
  Vec3 from_;  // where this step's flight began
};

void fire(Server& server, Player& player) {
  if (take_particles(*player.inventory(), kNeeded, kUsed) == 0) return;
  ObjectRef object = server.objects.add_entity(player.launch_pos(1.5), "gunvale:forceblast");
  ForceBlast* const blast = object.entity<ForceBlast>();
  // Without an entity there is nothing to steer, and the direction below could not be stored.
  if (!blast) return;
  object.set_shooter(player.ref());
  server.play_sound("gunvale_rocket", {.object = object}, true);
  object.set_velocity(player.look_dir() * 60);
  object.set_yaw(turned_ahead(player).y);
  blast->direction = player.look_dir();
}

}  // namespace

void register_forcegun(Server& server) {
  server.content.register_entity("gunvale:forceblast", ForceBlast());
  ItemDef def{.description = describe("Force gun\nCompletelly harmless... by itself...\n"
                                      "It's projectile will push either the entity it hits directly, or everyone near "
                                      "the node it collides with far away.\n"
                                      "Perfect for rocket-jumping or YEETing enemies away.\nPower usage: 40\n"
                                      "Gun type:Power Special-gun\nBullet velocity: 60"),
              .inventory_image = "gunvale_forcegun.png",
              .wield_scale = {2, 2, 1.75},
              .range = 0};
  def.on_use = [&server](ItemStack, Actor* user, const Pointed&) -> std::optional<ItemStack> {
    if (Player* const player = as_player(user)) fire(server, *player);
    // No stack is handed back because the gun itself does not change; a shot is paid for from the
    // pack alone.
    return {};
  };
  server.content.register_tool("gunvale:forcegun", std::move(def));
}

}  // namespace gunvale
