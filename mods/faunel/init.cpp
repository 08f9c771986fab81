/*
 * Sets the package up in a single call to init, which adds the shared Faunel state before anything
 * else because the timers and the food collection hold a reference to it. The registrations follow
 * at once, while work that reads other packages' definitions waits in on_packages_loaded. After
 * that, control comes back through the timers, which refresh the daylight flag and run player
 * effects, and through the punch handlers wrapped around the other framework's creatures.
 */
#include "critterkit/critterkit.h"
#include "farming/farming.h"
#include "faunel/faunel.h"

namespace faunel {

using namespace engine;

namespace {

void add_name(std::string& list, std::string_view name) { list.append(list.empty() ? "" : " ").append(name); }

/// Items that animals like, whatever package brings them.
void collect_food(Server& server, Faunel& faunel) {
  for (const ItemDef& def : server.content.items()) {
    const std::string& name = def.name;
    // A name like "x:wheat_seed" contains ":wheat" too; this flag keeps it out of the wheat list,
    // and "_seed" then puts it among the seeds.
    const bool seed = name.find("seed") != name.npos;
    if (!seed && (name.find(":wheat") != name.npos || def.groups["food_wheat"] > 0)) add_name(faunel.food_wheat, name);
    if (name.find(":seed_") != name.npos || name.find("_seed") != name.npos) add_name(faunel.food_seeds, name);
    if ((!seed && def.groups["food_berry"] > 0) || def.groups["food_fish"] > 0) add_name(faunel.food_bear, name);
  }
  // Indexed by the number of the Food value, so the order must match that enum. The null slot is
  // never read, because the loop below skips Food::none.
  const std::string* const lists[] = {nullptr, &faunel.food_wheat, &faunel.food_seeds, &faunel.food_crops,
                                      &faunel.food_bear};
  // Must come after the loop over the items, as the lists are handed out in the state they have
  // here.
  for (const EntityDef& def : server.content.entities())
    if (Animal* const animal = def.is<Animal>(); animal && animal->food != Food::none)
      animal->follow = std::string_view(*lists[size_t(animal->food)]);
}

/// Whoever strikes a creature of the other framework has his pets on it.
void wrap_punches(Server& server) {
  for (EntityDef& def : server.content.entities()) {
    if (!def.is<critterkit::Mob>()) continue;
    def.on_punch.wrap([&server](const auto& former, Entity& self, const Punch& punch) {
      const bool handled = former(self, punch);
      const std::string owner = punch.puncher.player_name();
      // The former handler may have removed the creature, so its handle is tested before its
      // position is read. An empty name must not go on either: it would equal the owner of animals
      // that belong to nobody.
      if (!self.object || owner.empty()) return handled;
      const double within_call = 24;
      for (const ObjectRef& pet : server.objects.objects_near(self.object.pos(), within_call))
        if (Animal* const animal = pet.entity<Animal>(); animal && animal->assist_owner && animal->owner == owner)
          animal->owner_target = self.object;
      return handled;
    });
  }
}

void run_effects(Server& server, Faunel& faunel) {
  for (auto entry = faunel.player_effects.begin(); entry != faunel.player_effects.end();) {
    const std::string name = entry->first;
    // The timer counts calls: set to 3, the effect runs on three passes and is erased after the
    // third. It also runs down while the player is away.
    const bool ends = --entry->second.timer <= 0;
    if (Player* const player = server.get_player_by_name(name)) {
      // Copied, because the effect may call set_player_effect and so replace the very function
      // that is running.
      const auto func = entry->second.func;
      func(*player);
      entry = faunel.player_effects.find(name);  // it may have set another
      if (entry == faunel.player_effects.end()) return;
    }
    // Both tests are needed: if the last run set a new effect with timer 10, `ends` is true but
    // the new entry has to stay.
    entry = ends && entry->second.timer <= 0 ? faunel.player_effects.erase(entry) : std::next(entry);
  }
}

constexpr std::pair<std::string_view, std::string_view> kForcedAliases[] = {
    {"critterkit:leather", "faunel:leather"},  {"critterkit:meat_raw", "faunel:beef_raw"},
    {"critterkit:meat", "faunel:beef_cooked"}, {"critterkit:lasso", "faunel:lasso"},
    {"critterkit:net", "faunel:net"},          {"critterkit:shears", "faunel:shears"},
    {"critterkit:nametag", "faunel:nametag"},
};

}  // namespace

// A player has one effect at a time; a second one replaces the function and the timer of the
// first.
void Faunel::set_player_effect(const std::string& player, Slot<void(Player&)> func, int timer) {
  player_effects.insert_or_assign(player, Effect{std::move(func), timer});
}

void init(Server& server) {
  auto& faunel = server.packages.add<Faunel>();
  const auto look_up = [&server, &faunel] {
    // A time of 0.5 gives 12000, which is day; 0.1 gives 2400, which is night.
    const double now = server.time_of_day() * 24000;
    faunel.is_day = now > 4500 && now < 19500;
  };
  // Called once by hand, or the flag would keep its initial value until the first timer call.
  look_up();
  server.every(10, look_up);
  server.every(1, [&server, &faunel] { run_effects(server, faunel); });
  server.on_packages_loaded([&server, &faunel] { collect_food(server, faunel); });

  register_biome_groups(server);
  server.on_packages_loaded([&server] { mark_crops(server); });
  register_lasso(server);
  register_drops(server);
  register_eggs(server);
  register_guano(server);
  register_tools(server);
  register_farm_animals(server);
  register_horse(server);
  register_pets(server);
  register_fliers(server);
  register_wild_animals(server);
  register_frog(server);
  register_guide(server);
  if (server.settings.get_bool("spawn_mobs", true)) register_spawning(server);
  server.on_packages_loaded([&server] { wrap_punches(server); });
  if (server.settings.get_bool("convert_tamsel_items", false))
    for (const auto& [old_name, name] : kForcedAliases) server.content.force_alias(old_name, name);
  server.log.action("[MOD] Faunel [0.6] loaded");
}

}  // namespace faunel
