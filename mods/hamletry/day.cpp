// A villager's day: the night at home, then the job, and once to the chest.
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

// Fractions of the day. From evening to dusk he goes home and waits for bedtime; the night runs
// from dusk across midnight to dawn.
constexpr double kDawn = 0.2, kEvening = 0.76, kDusk = 0.805;
constexpr double kBedHeight = 0.07;  // of what lies on a bed, above its cell's middle

bool flag(const Villager& self, std::string_view name) { return self.job_data.get(name).flag_or(false); }

/// The first half whose name holds that word, of a cell and those around it.
std::optional<Pos> bed_half(const World& world, Pos bed, std::string_view word) {
  // The cell itself comes first, so a stored position that is right wins over a neighbouring bed;
  // above and below come before the sides.
  constexpr Pos kNear[] = {{}, {0, 1, 0}, {0, -1, 0}, {1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}};
  for (const Pos side : kNear)
    if (world.get_node(bed + side).name.find(word) != std::string_view::npos) return bed + side;
  return {};
}

}  // namespace

// Night spans the turn of the day, hence the or: 0.9 and 0.1 both wait, 0.3 returns at once.
void Villager::wait_until_dawn() {
  while (server->time_of_day() < kDawn || server->time_of_day() >= kDusk) next_step();
}
/// Or for the morning, when players sleep through the night while he is on his way home.
void Villager::wait_for_dusk() {
  while (server->time_of_day() > kEvening && server->time_of_day() < kDusk) next_step();
}

void Villager::rest_until_dawn() {
  set_state_info("I'm waiting for dawn to come.");
  set_displayed_action("waiting until dawn");
  halt();
  set_animation(SIT);
  // Must come first: at 0.78 wait_until_dawn would return at once, since it counts the night from
  // 0.805.
  wait_for_dusk();
  wait_until_dawn();
  set_animation(STAND);
  set_state_info("I'm starting into the new day.");
  set_displayed_action("active");
}

// Needs bed_pos to be set; goto_bed tests it right before it calls sleep.
void Villager::lie_down() {
  hamletry_->log.action(fmt::format("villager {} is laying down", inventory_name));
  halt();
  const Pos bed = round_pos(*pos_data.bed_pos);
  const auto top = bed_half(server->world, bed, "_top"), bottom = bed_half(server->world, bed, "_bottom");
  Vec3 lying = *pos_data.bed_pos;
  if (top && bottom) {
    set_yaw_by_direction(*bottom - *top);
    // Halves at (4, 2, 7) and (4, 2, 8) put him at (4, 2.07, 7.5), between the two. If either is
    // missing he lies at bed_pos itself.
    lying = (Vec3(*top) + Vec3(*bottom)) / 2 + Vec3{0, kBedHeight, 0};
  } else {
    hamletry_->log.info(fmt::format("villager {} found no bed", inventory_name));
  }
  set_animation(LAY);
  object.set_pos(lying);
  set_state_info("Zzzzzzz...");
  set_displayed_action("sleeping");
}

void Villager::get_up() {
  object.set_pos(object.pos() + Vec3{0, 0.5, 0});
  hamletry_->log.action(fmt::format("villager {} gets up", inventory_name));
  set_animation(STAND);
  set_state_info("I'm starting into the new day.");
  set_displayed_action("active");
}

void Villager::sleep() {
  lie_down();
  wait_until_dawn();
  get_up();
}

// Holds the villager's task until morning. Without a home he rests where he is, without a bed he
// rests at home, and after a night in bed he walks back to the home position.
void Villager::goto_bed() {
  if (!pos_data.home_pos) {
    hamletry_->log.action(fmt::format("villager {} is waiting until dawn", inventory_name));
    return rest_until_dawn();
  }
  hamletry_->log.action(fmt::format("villager {} is going home", inventory_name));
  set_state_info("I'm going home, it's late.");
  set_displayed_action("going home");
  go_to(*pos_data.home_pos);
  if (!pos_data.bed_pos) {
    hamletry_->log.warning(fmt::format("villager {} couldn't find his bed", inventory_name));
    set_state_info("I am going to rest soon.\nI would love to have a bed in my home though.");
    set_displayed_action("waiting for dusk");
    wait_for_dusk();
    return rest_until_dawn();
  }
  hamletry_->log.info(fmt::format("villager {} bed is at: {}", inventory_name, pos_text(*pos_data.bed_pos)));
  set_state_info("I'm going to bed, it's late.");
  set_displayed_action("going to bed");
  go_to(*pos_data.bed_pos);
  set_state_info("I am going to sleep soon.");
  set_displayed_action("waiting for dusk");
  wait_for_dusk();
  if (pos_data.bed_pos) sleep();  // his owner may have taken it from him
  if (pos_data.home_pos) go_to(*pos_data.home_pos);
}

// From 0.2 to 0.76, both included, this returns at once. Otherwise it comes back when the night is
// over, with both marks cleared, so goto_job and handle_chest get their one run in the new day.
void Villager::handle_night() {
  const double time = server->time_of_day();
  if (time >= kDawn && time <= kEvening) return;
  job_data.set("in_work", false);
  goto_bed();
  job_data.set("manipulated_chest", false);
}

void Villager::goto_job() {
  if (pos_data.job_pos) {
    hamletry_->log.action(
        fmt::format("villager {} going to job position {}", inventory_name, pos_text(*pos_data.job_pos)));
    set_state_info("I am going to my job position.");
    set_displayed_action("going to job");
    go_to(*pos_data.job_pos);
  } else {
    hamletry_->log.warning(fmt::format("villager {} couldn't find his job position", inventory_name));
  }
  // Set even when the position is missing or go_to failed, so the attempt is made once a day and
  // not at every call.
  job_data.set("in_work", true);
  set_state_info("I'm working.");
  set_displayed_action("active");
}

void Villager::handle_job_pos() {
  if (!flag(*this, "in_work")) goto_job();
}

void Villager::handle_chest(const ChestTest& take, const ChestTest& put) {
  if (flag(*this, "manipulated_chest")) return;
  if (pos_data.chest_pos) {
    const Pos chest = round_pos(*pos_data.chest_pos);
    hamletry_->log.action(fmt::format("villager {} is handling chest at {}", inventory_name, pos_text(chest)));
    set_state_info("I am taking and putting items from/to my chest.");
    set_displayed_action("active");
    // Steps one cell back against the chest's direction: a chest at (10, 5, 3) with direction (0,
    // 0, 1) sends him to (10, 5, 2).
    go_to(chest - facedir_dir(server->world.get_node(chest).param2));
    manipulate_chest(chest, take, put);
  }
  // A villager without a chest is marked as well, and skips this until handle_night clears the
  // mark.
  job_data.set("manipulated_chest", true);
}

}  // namespace hamletry
