/*
 * Runs a job that is described as a table of named states on top of a villager's job callbacks.
 * The callbacks share one constant Machine, so what changes lives in the villager: the state's
 * name in job_state and the timers "search" and "direction". A step asks the current state whether
 * it is over, or, while job_state names no state, counts towards the next search. A search tries
 * the states and enters the first that fits, with the place it found; the end of a state leads to
 * its next_state or back to searching.
 */
#include "hamletry/state_machine.h"

#include <cmath>

#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

constexpr double kDawn = 0.2, kEvening = 0.76;
const std::string kSearch = "SEARCH";

bool is_night(const Villager& self) {
  const double time = self.server->time_of_day();
  return time < kDawn || time > kEvening;
}

class Machine {
 public:
  Machine(std::map<std::string, State> states, const StateRules& rules) : states_(std::move(states)), rules_(rules) {
    // A job that works at night keeps its states as they are. For the others the three below
    // replace states of the same names.
    if (rules_.night_active) return;
    // The func is true at once, so this state ends with the first step after its to_state has
    // returned. GO_OUT and SLEEP have no condition and no getter: no search picks them, they are
    // entered through a next_state.
    states_["GO_OUT"] = {.func = [](Villager&) { return true; },
                         .to_state = [](Villager& self, auto...) { go_out(self); },
                         .next_state = kSearch};
    states_["SLEEP"] = {
        .func = wakes_up, .to_state = [](Villager& self, auto...) { lie_down(self); }, .next_state = "GO_OUT"};
    // The bed is part of the condition, so a villager without one goes on working through the
    // night.
    states_["WALK_HOME"] = {.func = [](Villager&) { return true; },
                            .to_state = [](Villager& self, auto...) { walk_home(self); },
                            .next_state = "SLEEP",
                            .self_condition = [](Villager& self) { return is_night(self) && bed_of(self); }};
  }

  void start(Villager& self) const {
    self.object.set_acceleration({0, -10, 0});
    // Has to come before search, which sets two timers of its own.
    self.clear_timers();
    self.path.clear();
    search(self);
  }
  void stop(Villager& self) const {
    self.halt();
    self.job_state.clear();
    self.set_animation(STAND);
  }

  void search(Villager& self) const {
    self.halt();
    self.job_state = kSearch;
    // With 20 the very next step searches, as timer_exceeded is asked before anything is counted.
    // From 0 an idle villager first waits for 20 steps and searches in the 21st.
    self.timer("search") = rules_.search_idle ? 0 : 20;
    self.timer("direction") = 0;
    self.set_animation(rules_.search_idle ? STAND : WALK);
  }

  void step(Villager& self) const {
    const auto state = states_.find(self.job_state);
    if (state == states_.end()) return look_for_work(self);
    // A state without func ends with its first step.
    if (state->second.func && !state->second.func(self)) return;
    const std::string& next = state->second.next_state;
    if (next.empty() || next == kSearch) return search(self);
    // A state that follows another gets neither destination nor target; those come from a search.
    enter(self, next, {}, {});
  }

 private:
  void enter(Villager& self, const std::string& name, std::optional<Pos> destination, std::optional<Pos> target) const {
    // Set before to_state is called, so a to_state that changes job_state itself has the last
    // word. A name without a state is kept too, and the next step then looks for work.
    self.job_state = name;
    const auto state = states_.find(name);
    if (state != states_.end() && state->second.to_state) state->second.to_state(self, destination, target);
  }

  void look_for_work(Villager& self) const {
    if (self.timer_exceeded("search", 20)) {
      // Keeps the wandering clock running in a step that searches, since the return below skips
      // the other count.
      self.count_timer("direction");
      // The map goes by name, so of two states that both fit, the one that sorts first wins,
      // WALK_HOME included.
      for (const auto& [name, state] : states_)
        if (try_state(self, name, state)) return;
      return;
    }
    self.count_timer("search");
    if (rules_.search_idle) return;
    if (self.timer_exceeded("direction", 50)) return self.change_direction_randomly();
    self.count_timer("direction");
    self.handle_obstacles();
  }

  bool try_state(Villager& self, const std::string& name, const State& state) const {
    // A self_condition decides alone when there is one. Otherwise a search_condition is enough,
    // while a target_getter counts only for villagers who wander as they search.
    const bool wanted = state.self_condition ? state.self_condition(self)
                                             : state.search_condition || (!rules_.search_idle && state.target_getter);
    if (!wanted) return false;
    const Ground ground(self.hamletry());
    const Range& range = rules_.searching_range;
    std::optional<Pos> target, destination;
    if (state.search_condition) {
      visit_columns(range, [&](int x, int z) {
        const Pos here = round_pos(self.object.pos());
        for (int y = range.lowest(); y <= range.y; ++y) {
          // Columns come nearest first and each is scanned from the bottom up. A node that fits
          // but has no place to stand next to it is passed over and the scan goes on.
          const Pos pos = here + Pos{x, y, z};
          if (!state.search_condition(pos)) continue;
          destination = ground.find_adjacent_clear(pos);
          if (destination) return target = pos, true;
        }
        return false;
      });
    } else if (state.target_getter) {
      const auto place = state.target_getter(self, range);
      const Vec3 away = place ? *place - self.object.pos() : Vec3();
      if (place && std::abs(away.x) <= range.x && std::abs(away.y) <= range.y && std::abs(away.z) <= range.z)
        target = destination = round_pos(*place);
    } else {
      return enter(self, name, {}, {}), true;
    }
    // Where target is set, destination is too, which the dereferences below depend on.
    if (!target) return false;
    const Pos from = self.standing_at();
    self.hamletry().log.info(fmt::format("villager {} looking for a path from {} to {}", self.inventory_name,
                                         pos_text(from), pos_text(*destination)));
    // The path itself is dropped; it only tells whether entering is worthwhile.
    if (!get_reachable(self.hamletry(), from, *destination)) return false;
    return enter(self, name, destination, target), true;
  }

  // ---- The night

  static std::optional<Vec3> bed_of(Villager& self) {
    Home* const home = self.hamletry().get_home(self.inventory_name);
    return home ? self.hamletry().get_bed(*home) : std::nullopt;
  }
  static void walk_home(Villager& self) {
    self.hamletry().log.action(fmt::format("villager {} is going home", self.inventory_name));
    // Asked again because a state entered through a next_state skips its self_condition, so there
    // may be no bed by now.
    const auto bed = bed_of(self);
    if (!bed) return self.hamletry().log.warning(fmt::format("villager {} couldn't find his bed", self.inventory_name));
    self.hamletry().log.info(fmt::format("villager {} bed is at: {}", self.inventory_name, pos_text(*bed)));
    self.go_to(*bed);
  }
  static void lie_down(Villager& self) {
    self.pos_data.bed_pos = bed_of(self);
    // Without a bed he stays up, but the state still lasts until the morning.
    if (self.pos_data.bed_pos) self.lie_down();
    self.set_state_info("Zzzzzzz...murmur...");
  }
  // Asked once a step while he sleeps; getting up happens once, as true ends the state.
  static bool wakes_up(Villager& self) {
    if (is_night(self)) return false;
    self.get_up();
    self.set_state_info("I'm running my stale job. (ask the dev to update it)");
    return true;
  }
  static void go_out(Villager& self) {
    self.hamletry().log.action(fmt::format("villager {} stood up and is going outside", self.inventory_name));
    Home* const home = self.hamletry().get_home(self.inventory_name);
    if (const auto door = home ? self.hamletry().get_door(*home) : std::nullopt) self.go_to(*door);
  }

  std::map<std::string, State> states_;
  StateRules rules_;
};

}  // namespace

void villager_state_machine_job(Server& server, const std::string& job_name, const std::string& job_description,
                                std::map<std::string, State> actions, const StateRules& rules) {
  const PackageLog& log = server.packages.get<Hamletry>().log;
  log.warning("old util jobdef should be replaced by jobfunc registration");
  log.warning("old util jobdef: " + job_name);
  // Shared by the callbacks below, it lives as long as one of them does. Pausing clears job_state
  // like stopping, so a resumed villager starts with a search and not in the state he was in.
  const auto machine = std::make_shared<const Machine>(std::move(actions), rules);
  register_job(server, "hamletry:" + job_name,
               {.description = "hamletry job : " + job_description,
                .inventory_image = "default_paper.png^memorandum_letters.png",
                .on_start = [machine](Villager& self) { machine->start(self); },
                .on_step = [machine](Villager& self) { machine->step(self); },
                .on_stop = [machine](Villager& self) { machine->stop(self); },
                .on_pause = [machine](Villager& self) { machine->stop(self); },
                .on_resume = [machine](Villager& self) { machine->search(self); }});
}

}  // namespace hamletry
