// Those who follow a player: with empty hands, or with torches.
#include <cmath>

#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

constexpr double kClose = 3, kSight = 10;
constexpr int kDark = 5;

// The height must exceed 1, so a target at his own level causes no jump, and his own node must be
// liquid.
void swim_up(Villager& self, Vec3 offset) {
  if (offset.y > 1 && self.server->world.traits(round_pos(self.object.pos())).liquid) self.jump();
}

// The limit counts as dark: light 5 is dark, light 6 is not.
bool is_dark(const Server& server, Pos pos) { return server.world.light_at(pos) <= kDark; }

// One listener gets the message: the nearest player within 10, or the owner if nobody is that
// near.
void ask_for_torches(Villager& self) {
  const std::string_view text = "Hey wait, I don't have any more torches!";
  if (Player* const player = self.get_nearest_player(kSight).player)
    self.server->chat_to(player->name(), text);
  else
    self.tell_owner(text);
  self.pause_job("in need of torches");
}

// The node below is checked first, so over a gap he logs the reason and spends no placement
// attempt.
void place_torch_at(Villager& self, Pos pos) {
  const PackageLog& log = self.hamletry().log;
  if (!self.server->world.traits(down(pos)).walkable)
    return log.verbose("no ground to support torch in front of villager " + self.inventory_name);
  // Running out of torches is the one failure that he tells people about and that pauses the job;
  // the others go to the log.
  switch (const Failure failure = self.place("default:torch", pos)) {
    case Failure::none:
      return;
    case Failure::too_far:
      return log.error(fmt::format("torch placement in front of villager {} was too far away", self.inventory_name));
    case Failure::blocked:
      return log.verbose(fmt::format("pos in front of villager {} blocked", self.inventory_name));
    case Failure::not_in_inventory:
      return ask_for_torches(self);
    default:
      log.error(fmt::format("unknown failure in torch placement of villager {}: {}", self.inventory_name,
                            failure_text(failure)));
  }
}

// Both his own node and the one in front must be dark. With light 4 here and 6 ahead he places
// nothing, which keeps torches apart. He goes on following whether or not one was placed.
void light_the_way(Villager& self) {
  if (is_dark(*self.server, round_pos(self.object.pos())))
    if (const Pos front = self.get_front(); is_dark(*self.server, front)) place_torch_at(self, front);
  follow(self);
}

}  // namespace

// The offset is the way from him to the target, not a unit vector; its height decides on swimming,
// so callers must pass it whole.
void walk_in_direction(Villager& self, Vec3 offset) {
  swim_up(self, offset);
  self.set_animation(WALK);
  self.walk(offset);
  self.set_yaw_by_direction(offset);
  self.handle_obstacles(true);
}

void stop_following(Villager& self) {
  self.set_animation(STAND);
  self.halt();
}

// With nobody in sight the offset stays zero, so its length falls below 3 and he stands still by
// the same path as when he is close enough. At a distance of exactly 3 he still walks.
void follow(Villager& self) {
  const auto [player, pos, distance] = self.get_nearest_player(kSight);
  const Vec3 offset = player ? pos - self.object.pos() : Vec3();
  if (length(offset) >= kClose) return walk_in_direction(self, offset);
  // Needed even when close: a player 2 nodes above him in water is within 3, yet he must jump to
  // rise.
  swim_up(self, offset);
  stop_following(self);
}

void add_follower(Server& server) {
  register_job(server, "hamletry:job_folow_player",
               {.description = "follower (hamletry)",
                .long_description = "I'll just follow you wherever you go.",
                .inventory_image = "default_paper.png^memorandum_letters.png",
                .jobfunc = follow});
}

void add_torcher(Server& server) {
  register_job(server, "hamletry:job_torcher",
               {.description = "torcher (hamletry)",
                .long_description = "I'm following the nearest player enlightning his way by placing torches.",
                .inventory_image = "default_paper.png^hamletry_torcher.png",
                .jobfunc = light_the_way});
}

}  // namespace hamletry
