/*
 * Drives a creature through each step and decides which utility controls it. on_step refreshes the
 * state that the other methods read, then runs vitals, physics, movement and utilities before the
 * death and step callbacks. Utilities bid for control: choose_utility picks a bid, start_utility
 * runs it, and the work and action it sets are called from execute_utilities until they report
 * that they are done.
 */
#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

namespace {
constexpr int kLookDownEvery = 6;  // steps
}

void Mob::on_step(double step, const MoveResult& moved) {
  dtime = step;
  moveresult = &moved;
  touching_ground = moved.touching_ground;
  last_yaw = object.yaw();
  stand_pos = object.pos() + Vec3{0, 0.01, 0};
  // The node underfoot is looked up once in kLookDownEvery steps, so stand_node can lag behind
  // stand_pos, which is fresh each step.
  if (--look_down_ <= 0) {
    look_down_ = kLookDownEvery;
    stand_node = server->world.cell(round_pos(stand_pos)).id;
  }
  if (timer(1)) measure();

  vitals();
  if (object) physics();
  keep_moving();
  if (object && !utilities.empty()) execute_utilities();
  const bool dying = object && hp <= 0 && death_func();
  if (object && !dying) step_func(step, moved);
  // The result belongs to the caller and is reachable through this pointer during the step only;
  // it must be cleared before any return.
  moveresult = nullptr;
  if (dying) return halt();
  if (!object) return;

  active_time += step;
  if (despawn_after <= 0 || active_time < despawn_after) return;
  despawning = true;
  // Removal comes at twice the delay: with despawn_after at 60, the flag is set at 60 and the
  // object goes at 120.
  if (active_time >= 2 * despawn_after) object.remove();
}

// ---- Utilities

void Mob::execute_utilities() {
  const bool alive = is_alive();
  if (alive && (!utility_.work || timer(util_timer))) choose_utility();
  if (!utility_.bid) return;
  if (!utility_.work) start_utility(utility_.bid);
  step_delay = alive ? utility_.step_delay : 0;
  if (step_delay <= 0) countdown_ = 0;
  if (!utility_.work || !object) return;
  if (countdown_ > 0) {
    countdown_ -= dtime;
    return;
  }
  countdown_ = step_delay;

  const double step = dtime;
  // Work sees the time it waited as well: with steps of 0.125 and a delay of 0.5, four steps count
  // down and the fifth works with a dtime of 0.625. The plain step is put back at the end.
  dtime += step_delay;
  const auto work = utility_.work;  // may replace itself meanwhile
  const int entry = utility_.entry;
  if (const Progress progress = (*work)(); progress.done) {
    // The index was taken before the work ran, as the work may start another utility and change
    // utility_.
    if (entry >= 0 && size_t(entry) < entries_.size()) entries_[size_t(entry)].cooldown = progress.cooldown;
    clear_utility();
    clear_action();
  }
  if (const auto action = action_; action && object && (*action)()) clear_action();
  dtime = step;
}

void Mob::choose_utility() {
  entries_.resize(utilities.size());
  Running best;
  for (size_t i = 0; i < utilities.size(); ++i) {
    Entry& entry = entries_[i];
    Bid bid = utilities[i].wish(*this);
    if (bid) entry.last = bid;
    if (entry.cooldown > 0) entry.cooldown -= util_timer;
    const bool runs = utility_.bid && (utilities[i].starts(utility_.bid) || entry.last.like(utility_.bid));
    // A running utility that no longer bids gives up its score at once, so those later in the list
    // compete without it.
    if (runs && bid.score <= 0 && utility_.score > 0) clear_utility();
    // Equal scores pass, so among equals the later entry wins and may also replace the running
    // utility.
    if (!bid || bid.score <= 0 || bid.score < utility_.score || bid.score < best.score || entry.cooldown > 0) continue;
    // The score is read from entry.last, which holds the same bid, because bid itself has just
    // been moved from.
    best = {.bid = std::move(bid), .score = entry.last.score, .entry = int(i), .step_delay = utilities[i].step_delay};
  }
  if (best.bid && best.bid != utility_.bid) utility_ = std::move(best);
}

void Mob::start_utility(Bid bid) {
  clear_action();
  utility_.bid = bid;
  // Cleared before run, so that work set by run survives and old work can't carry on under the new
  // bid.
  utility_.work.reset();
  bid.run(*this);
}

bool Mob::try_initiate_utility(const Bid& bid) {
  if (bid.score < utility_.score) return false;
  start_utility(bid);
  utility_.score = bid.score;
  return true;
}

void Mob::set_utility(Slot<Progress()> work) {
  utility_.work = work ? std::make_shared<const Slot<Progress()>>(std::move(work)) : nullptr;
}

// ---- Actions

void Mob::set_action(Slot<bool()> action) {
  action_ = action ? std::make_shared<const Slot<bool()>>(std::move(action)) : nullptr;
}

void Mob::clear_action() {
  action_.reset();
  movement.goal.reset();
  movement.mover.reset();
}

bool Mob::move_to(Vec3 goal, MovementMethod method, double speed_factor) {
  if (!object || !finite(goal)) return false;
  // The method is used only when there is no mover yet; another method takes effect after
  // clear_action.
  if (!movement.mover) movement.mover = std::make_shared<const Mover>(method(*this));
  const auto mover = movement.mover;  // lets go of itself on arrival
  return (*mover)(goal, speed_factor);
}

}  // namespace velmora
