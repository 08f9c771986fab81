// Jobs, eggs and kinds of villagers, and what all villagers share.
#include <algorithm>

#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

// The first names the world file with the manufacturing numbers, the second the shared inventory
// of jobs.
constexpr std::string_view kNumbers = "hamletry_data", kJobs = "hamletry:job_inv";
constexpr int kMostJobs = 32;
constexpr double kRemembered = 180, kSweep = 60;  // seconds

/// What a villager holds, hanging on his arm. He tells it what to show.
class DummyItem : public Entity {
 public:
  // Starts out showing air, so nothing is visible until he sets a texture. It can't be pointed at
  // or bumped into, and it isn't saved with the world.
  DummyItem() {
    properties.hp_max = 1;
    properties.visual = "wielditem";
    properties.visual_size = {0.025, 0.025, 1};
    properties.collisionbox = {0, 0, 0, 0, 0, 0};
    properties.textures = {"air"};
    properties.pointable = properties.is_obstacle = properties.static_save = false;
  }
};

/// Each job once, whatever was taken out or put in.
void fill_jobs(const Hamletry& hamletry) {
  // The inventory must exist before the first job is registered, as the pointer is used unchecked;
  // add_villagers creates it.
  Inventory* const jobs = hamletry.server->detached(kJobs);
  std::vector<ItemStack> items;
  // Follows the order of registration and stops at 32 items; jobs registered after that still work
  // but aren't shown.
  for (const std::string& name : hamletry.job_order)
    if (items.size() < kMostJobs) items.emplace_back(name, 1);
  jobs->set_list("main", std::move(items));
}

// An empty result means that no egg was used: nothing was pointed at, the egg has no product,
// there is no user, or no villager came of it. Otherwise the stack comes back one smaller.
std::optional<ItemStack> hatch(Server& server, const Egg& egg, ItemStack stack, Actor* user, const Pointed& pointed) {
  if (!pointed.is_node() || egg.product_name.empty() || !user) return {};
  ObjectRef hatched = server.objects.add_entity(pointed.above, egg.product_name);
  auto* const villager = hatched.entity<Villager>();
  if (!villager) return {};
  // Turned towards the user. The info text is refreshed after the owner is set, so that it can
  // take the name in.
  villager->set_yaw_by_direction(user->pos() - hatched.pos());
  villager->owner_name = user->name();
  villager->update_infotext();
  // Taken last, so an egg that yields no villager isn't spent.
  stack.take();
  return stack;
}

// Looks the name up among jobs, eggs and villagers alike and adds what it finds. A name known to
// none of them gives an empty table.
Table tell(const Hamletry& hamletry, std::string_view name) {
  Table facts;
  if (const auto job = hamletry.registered_jobs.find(name); job != hamletry.registered_jobs.end())
    facts.set("long_description", job->second.long_description);
  if (const auto egg = hamletry.registered_eggs.find(name); egg != hamletry.registered_eggs.end())
    facts.set("product_name", egg->second.product_name);
  if (const auto kind = hamletry.registered_villagers.find(name); kind != hamletry.registered_villagers.end())
    facts.set("weight", kind->second.weight);
  return facts;
}

}  // namespace

void register_job(Server& server, const std::string& name, Job job) {
  auto& hamletry = server.packages.get<Hamletry>();
  // Must come before the move below, which empties the job's texts.
  server.content.register_tool(":" + name, {.description = job.description,
                                            .inventory_image = job.inventory_image,
                                            .groups = "not_in_creative_inventory=1"});
  // A name registered again replaces the old job but keeps its place in the order, so job_order
  // holds no duplicates.
  if (hamletry.registered_jobs.insert_or_assign(name, std::move(job)).second) hamletry.job_order.push_back(name);
  fill_jobs(hamletry);
}

void register_egg(Server& server, const std::string& name, Egg egg) {
  auto& eggs = server.packages.get<Hamletry>().registered_eggs;
  // The tool's callback holds this reference, so the entry must stay where it is as long as the
  // tool can be used. Registering the name again changes the same entry.
  const Egg& kept = eggs.insert_or_assign(name, std::move(egg)).first->second;
  server.content.register_tool(":" + name,
                               {.description = kept.description,
                                .inventory_image = kept.inventory_image,
                                .on_use = [&server, &kept](ItemStack stack, Actor* user, const Pointed& pointed) {
                                  return hatch(server, kept, std::move(stack), user, pointed);
                                }});
}

void register_villager(Server& server, const std::string& name, VillagerKind kind) {
  auto& hamletry = server.packages.get<Hamletry>();
  // Leaves an existing number alone, so a count read from the world file survives; only a new kind
  // starts at 0.
  hamletry.manufacturing_data.try_emplace(name, 0);
  Villager example;
  example.weight = kind.weight;
  example.properties.hp_max = kind.hp_max;
  example.properties.mesh = kind.mesh;
  example.properties.textures = kind.textures;
  server.content.register_entity(":" + name, std::move(example));
  // The egg takes its image from kind, so this has to precede the move in the next statement.
  register_egg(server, name + "_egg",
               {.description = name + " egg", .inventory_image = kind.egg_image, .product_name = name});
  hamletry.registered_villagers.insert_or_assign(name, std::move(kind));
}

// Gives null for an unknown name, for a villager whose object is gone and for an object of another
// type, so callers need one check.
Villager* Hamletry::get_villager(std::string_view inventory_name) const {
  const auto found = villagers.find(inventory_name);
  return found == villagers.end() || !found->second ? nullptr : found->second.entity<Villager>();
}

// Recorded at time 1000, a position counts as failed until 1180; failing again restarts the span.
// The list is swept here at most once in 60 seconds, so it doesn't grow without end and most calls
// stay cheap.
void Hamletry::failed_pos_record(Pos pos) {
  const double now = server->game_time();
  failed_positions[pos] = now + kRemembered;
  if (now <= next_sweep) return;
  next_sweep = now + kSweep;
  std::erase_if(failed_positions, [now](const auto& entry) { return entry.second <= now; });
}

bool Hamletry::failed_pos_test(Pos pos) const {
  const auto found = failed_positions.find(pos);
  // The time is compared because an outdated entry may stay in the map until the next sweep.
  return found != failed_positions.end() && found->second >= server->game_time();
}

// Turns the setting into the name used for the protection check. An empty name asks as nobody in
// particular, while no value means not to ask. For the owner ann, true gives ann, and another word
// such as guild gives guild:ann. The fixed words work in any case, but the prefix keeps its
// spelling.
std::optional<std::string> Hamletry::asks_as(const std::string& owner) const {
  const std::string rule = lower(owner_protection);
  const std::string own = owner == kSelfEmployed ? "" : owner;
  if (rule == "false") return "";
  if (rule == "true") return own;
  if (rule == "ignore") return {};
  return owner.empty() ? "" : owner_protection + ":" + owner;
}

bool Hamletry::is_protected_owner(const std::string& owner, Pos pos) const {
  const auto name = asks_as(owner);
  // Without a name to ask with, the position counts as unprotected.
  return name && server->hooks.is_protected(pos, *name);
}

// A file that doesn't exist and one that can't be read as a table both give an empty table, but
// the text of the latter is first handed on to be kept, so a later save doesn't lose it.
Table read_table(Server& server, std::string_view file) {
  const auto text = server.read_world_file(file);
  if (!text) return {};
  auto data = deserialize(*text);
  if (data && data->table()) return std::move(*data->table());
  server.keep_unreadable(file, *text);
  return {};
}

// The order matters: the numbers are read before the kinds are registered, and the job inventory
// is made before jobs can fill it. The callbacks hold a reference to hamletry, which must outlive
// them.
void add_villagers(Hamletry& hamletry) {
  Server& server = *hamletry.server;
  hamletry.owner_protection = server.settings.get("hamletry_owner_protection").value_or("false");
  // Keys that aren't strings are skipped. The clamp keeps the conversion to int in range: -5
  // becomes 0 and 3e12 becomes 1e9.
  for (const auto& [kind, number] : read_table(server, kNumbers))
    if (const auto* const name = std::get_if<std::string>(&kind))
      hamletry.manufacturing_data[*name] = int(std::clamp(number.number_or(0), 0.0, 1e9));
  server.on_save([&hamletry] {
    // Reads the flag and clears it in one step, so a save without changes since the last one
    // writes nothing.
    if (!std::exchange(hamletry.numbers_changed, false)) return;
    Table numbers;
    for (const auto& [kind, number] : hamletry.manufacturing_data) numbers.set(kind, number);
    hamletry.server->write_world_file(kNumbers, serialize(std::move(numbers)));
  });

  // Moving is refused, and only registered jobs may be put in. Each put refills the list, so a
  // second copy of a job doesn't stay.
  server.create_detached(kJobs, {.allow_move = [](auto&&...) { return 0; },
                                 .allow_put =
                                     [&hamletry](Inventory&, const std::string&, int, const ItemStack& stack, Actor*) {
                                       return hamletry.registered_jobs.contains(stack.name()) ? stack.count() : 0;
                                     },
                                 .allow_take = [](auto&&...) { return -1; },
                                 .on_put = [&hamletry](auto&&...) { fill_jobs(hamletry); }});
  server.detached(kJobs)->set_size("main", kMostJobs);
  server.content.register_craft_item(
      "hamletry:dummy_empty_craftitem",
      {.wield_image = "hamletry_dummy_empty_craftitem.png", .groups = "not_in_creative_inventory=1"});
  server.content.register_entity("hamletry:dummy_item", DummyItem());
  server.content.about.push_back([&hamletry](std::string_view name) { return tell(hamletry, name); });
  register_villager(server, "hamletry:villager_male",
                    {.hp_max = 30,
                     .weight = 20,
                     .mesh = "character.b3d",
                     .textures = {"villager_male.png"},
                     .egg_image = "villager_male_egg.png"});
  register_villager(server, "hamletry:villager_female",
                    {.hp_max = 20,
                     .weight = 18,
                     .mesh = "character.b3d",
                     .textures = {"villager_female.png"},
                     .egg_image = "villager_female_egg.png"});
}

}  // namespace hamletry
