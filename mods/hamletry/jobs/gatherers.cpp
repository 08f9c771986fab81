// Those who take what lies about: herbs, and snow.
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

constexpr Range kHerbRange{10, 5, 10}, kSnowRange{10, 3, 10};

/// Of these only the top goes, so that the rest grows on.
bool is_column(std::string_view name) { return name == "default:cactus" || name == "default:papyrus"; }

// In a cactus with nodes at heights 1, 2 and 3 only the one at 3 passes: it has cactus below and
// none above. A single node fails, since nothing of its kind is below it, so the root stays. Other
// herbs need only be unprotected.
bool may_take(const Villager& self, Pos pos) {
  if (self.is_protected(pos)) return false;
  const World& world = self.server->world;
  const std::string_view name = world.get_node(pos).name;
  return !is_column(name) || (world.get_node(down(pos)).name == name && world.get_node(up(pos)).name != name);
}

// The name is read before the walk, while the node still stands, and handed to the dig as what he
// wants. A failed walk skips the dig, and either failure records the position.
void take(Villager& self, Pos pos, Pos place) {
  const std::string_view kind = self.server->world.get_node(pos).name;
  Failure failure = self.go_to(place);
  if (failure == Failure::none) failure = self.dig(pos, {.collect_drops = true, .wanted = kind});
  if (failure != Failure::none) self.hamletry().failed_pos_record(pos);
}

// Both timers are counted before they are tested. Until the search timer passes 20 he just
// wanders, so the costly look around happens on few rounds.
void collect_herbs(Villager& self) {
  self.handle_night();
  // He has no test for the first kind of chest handling, and the second accepts every stack, as he
  // needs no tools or stock of his own.
  self.handle_chest(nullptr, [](Villager&, const ItemStack&) { return true; });
  self.handle_job_pos();
  self.count_timer("herbcollector:search");
  self.count_timer("herbcollector:change_dir");
  self.handle_obstacles();
  if (!self.timer_exceeded("herbcollector:search", 20)) return wander(self, "herbcollector:change_dir");
  const World& world = self.server->world;
  self.collect_nearest_item_by_condition(
      [&](const ItemStack& item) { return world.content.matches(item.name(), kHerbs); }, 10);
  // may_take runs as a filter inside the search, so a protected or unsuitable herb doesn't hide a
  // suitable one.
  const auto herb = search_surrounding(self, kHerbRange, kHerbs, [&](Pos pos) { return may_take(self, pos); });
  if (herb) take(self, *herb, destination_beside(self, *herb));
}

// Two branches share the round: a due search ends it, and otherwise he may turn. There is no chest
// step here.
void clear_snow(Villager& self) {
  self.handle_night();
  self.handle_job_pos();
  self.count_timer("snowclearer:search");
  self.count_timer("snowclearer:change_dir");
  self.handle_obstacles();
  if (self.timer_exceeded("snowclearer:search", 20)) {
    if (const auto snow = search_surrounding(self, kSnowRange, "default:snow")) {
      self.set_displayed_action("clearing snow away");
      // Unlike the farmer he doesn't look for ground below the clear neighbour, and without such a
      // neighbour he heads for the snow itself.
      take(self, *snow, Ground(self.hamletry()).find_adjacent_clear(*snow).value_or(*snow));
    }
    return self.set_displayed_action("looking for work");
  }
  if (!self.timer_exceeded("snowclearer:change_dir", 50)) return;
  // A turn counts the search timer a second time in this round, which brings the next search a
  // little nearer.
  self.count_timer("snowclearer:search");
  self.change_direction_randomly();
}

}  // namespace

void add_herb_collector(Server& server) {
  register_job(server, "hamletry:job_herbcollector",
               {.description = "herb collector (hamletry)",
                .long_description = "I look for all sorts of plants and collect them.",
                .inventory_image = "default_paper.png^hamletry_herb_collector.png",
                .jobfunc = collect_herbs});
}

void add_snow_clearer(Server& server) {
  register_job(server, "hamletry:job_snowclearer",
               {.description = "snowclearer (hamletry)",
                .long_description = "I clear away snow you know.\nMy job is for testing not for harvesting.\nI must "
                                    "confess this job seems useless.\nI'm doing anyway, clearing the snow away.",
                .inventory_image = "default_paper.png^memorandum_letters.png",
                .jobfunc = clear_snow});
}

}  // namespace hamletry
