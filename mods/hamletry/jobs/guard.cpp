/*
 * Picks the guard's behaviour from his job data on each run, with stationary as the default.
 * Standing guard and escorting share the entry guard_target, read as a position in one mode and as
 * a player's name in the other.
 */
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

void hold_post(Villager& self) {
  auto post = self.get_job_data("guard_target").pos();
  // On the first run no post is stored, so the place where he stands becomes his post and is kept
  // for later runs.
  if (!post) self.set_job_data("guard_target", *(post = self.object.pos()));
  // Whole nodes are compared, so a small shift within the node doesn't send him walking.
  if (self.standing_at() != round_pos(*post)) self.go_to(*post);
}

void escort(Villager& self) {
  // Without a name in the data he escorts his owner. If that player isn't on the server the job
  // pauses.
  const std::string name = self.get_job_data("guard_target").text_or(self.owner_name);
  const Player* const player = self.server->get_player_by_name(name);
  if (!player) return self.pause_job("escort target not on server");
  const Vec3 offset = player->pos() - self.object.pos();
  if (length(offset) < 3) return stop_following(self);
  walk_in_direction(self, offset);
}

void guard(Villager& self) {
  const std::string mode = self.get_job_data("mode").text_or("stationary");
  if (mode == "stationary") hold_post(self);
  if (mode == "escort") escort(self);
  if (mode == "patrol") self.hamletry().log.verbose(self.inventory_name + " is patroling");
  if (mode == "wandering") self.hamletry().log.verbose(self.inventory_name + " is wandering");
  self.get_nearest_enemy(20);
  next_step();
}

}  // namespace

void add_guard(Server& server) {
  register_job(server, "hamletry:job_guard",
               {.description = "guard (hamletry)",
                .long_description = "I'm here on guard defending against all those whom I see as enemies.",
                .inventory_image = "default_paper.png^memorandum_letters.png",
                .jobfunc = guard});
}

}  // namespace hamletry
