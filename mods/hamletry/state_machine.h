#pragma once
// Jobs that are made of states, for packages that think in them. A villager searches until one of the states is to be
// entered, and again when it is over.
#include "hamletry/hamletry.h"

namespace hamletry {

struct State {
  std::function<bool(Villager&)> func{};  // once a step; true ends the state
  /// On entering it; those found by a search are told where to go and what for.
  std::function<void(Villager&, std::optional<Pos> destination, std::optional<Pos> target)> to_state{};
  std::string next_state{};                         // none: searches again
  std::function<bool(Villager&)> self_condition{};  // whether it may be entered
  std::function<bool(Pos)> search_condition{};      // the nodes that it is after
  std::function<std::optional<Vec3>(Villager&, const Range&)> target_getter{};
};
struct StateRules {
  bool night_active = false;  // else he goes home and sleeps
  bool search_idle = false;   // stands while he searches, else he wanders
  Range searching_range{};
};
/// Registers the job `hamletry:JOB_NAME`.
void villager_state_machine_job(Server& server, const std::string& job_name, const std::string& job_description,
                                std::map<std::string, State> actions, const StateRules& rules = {});

}  // namespace hamletry
