/*
 * Turns rows of constant tables into creatures, eggs, spawn rules and food. `describe` copies a
 * row into a mob before it is registered; `settle` then adds its spawn rule and egg. `CustomSpawn`
 * lets a file replace a package's spawn rules: its constructor must run before the first `settle`,
 * which looks for the mark it leaves, and `apply` after the kinds are registered, since it looks
 * them up. Texts made on the way are kept in the package, because mobs and rules hold only views
 * of them.
 */
#include "critterkit/collection.h"

#include <cctype>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <stdexcept>

namespace critterkit {

using namespace engine;

namespace {

// All models move like this; who flies or swims beats its wings or fins as it walks.
constexpr Animation kMoves[] = {
    {"stand", 0, 100, 50}, {"walk", 100, 200}, {"punch", 200, 300}, {"die", 200, 300, 50, false}, {"fly", 100, 200}};
// For the rows of `kMoves` that name no speed: "walk" runs at 100, "stand" at its own 50.
constexpr double kUsualSpeed = 100;

std::string capital(std::string_view name) {
  std::string text(name);
  // The cast matters: `toupper` is undefined for a negative `char`, which a byte beyond ASCII may
  // be.
  if (!text.empty()) text[0] = char(std::toupper(static_cast<unsigned char>(text[0])));
  return text;
}

bool swims(const Names& medium) {
  // Any name with "water" in it will do, such as "default:water_source".
  return std::ranges::any_of(NameList(medium), [](const std::string& name) { return name.find("water") != name.npos; });
}

/// Texts and lists that kinds point to: they live as long as the package.
struct Shelf {
  std::vector<std::shared_ptr<const void>>& kept;
  std::string_view text(std::string text) {
    // Allocated on its own, since views point into it. Strings held directly in the vector would
    // move when it grows, and short ones carry their characters with them.
    auto copy = std::make_shared<const std::string>(std::move(text));
    kept.push_back(copy);
    return *copy;
  }
  template <class T>
  std::span<const T> list(std::vector<T> list) {
    auto copy = std::make_shared<const std::vector<T>>(std::move(list));
    // The list shares ownership, so the span outlives the local pointer.
    kept.push_back(copy);
    return *copy;
  }
  Names names(const NameList& list) { return Names(text(join(list, " "))); }
};

// Tables have a fixed size, and the first row without a name ends them. Rows behind a gap are not
// seen; a full table is taken whole.
template <size_t N>
std::span<const Drop> rows_of(const std::array<Drop, N>& drops) {
  return {drops.begin(), std::ranges::find(drops, std::string_view(), &Drop::name)};
}

}  // namespace

// The row must outlive the mob and stay where it is: moves, drops and `replaces` are pointed to,
// not copied. Pass an element of a constant table, not a temporary.
void describe(Server& server, Mob& mob, std::string_view package, const Animal& animal) {
  Shelf shelf{server.packages.get<Critterkit>().kept};
  const auto is = [&](Trait trait) { return (animal.traits & trait) != 0; };
  const std::string name(animal.name);

  mob.type = is(monster) ? MobType::monster : MobType::animal;
  mob.passive = is(passive);
  mob.runaway = is(runaway);
  mob.group_attack = is(group_attack);
  mob.owner_loyal = is(owner_loyal);
  mob.pushable = is(pushable);
  // Some traits are exceptions, so they are stored negated: a row without traits attacks npcs, is
  // knocked back, floats and makes footstep sounds.
  mob.attack_npcs = !is(spares_npcs);
  mob.attack_animals = is(hunts_animals);
  mob.attack_monsters = is(hunts_monsters);
  mob.knock_back = !is(stands_firm);
  mob.floats = !is(sinks);
  mob.makes_footstep_sound = !is(silent_steps);
  mob.fly = is(flies);
  // `pathfinding` is a number, so the trait gives 1: it looks for ways but doesn't dig or build.
  mob.pathfinding = is(finds_ways);
  mob.breeds = is(breeds);

  mob.attack_type = animal.attack.type;
  mob.reach = animal.attack.reach;
  mob.damage = animal.attack.damage;
  mob.hp_min = animal.hp[0];
  mob.hp_max = animal.hp[1];
  mob.walk_velocity = animal.velocity[0];
  mob.run_velocity = animal.velocity[1];
  mob.view_range = animal.view_range;
  mob.set_box(animal.box);
  mob.stepheight = animal.heights.step;
  mob.jump_height = animal.heights.jump;
  mob.fear_height = animal.heights.fear;
  mob.water_damage = animal.harm.water;
  mob.lava_damage = animal.harm.lava;
  mob.air_damage = animal.harm.air;
  mob.fly_in = animal.fly_in;
  mob.fall_speed = animal.fall_speed;
  mob.walk_chance = animal.walk_chance;

  mob.visual_size = Vec3{1, 1, 1} * animal.visual_size;
  mob.drawtype = animal.drawtype;
  mob.mesh = animal.mesh.empty() ? shelf.text(capital(name) + ".b3d") : animal.mesh;
  std::vector<std::string_view> looks;
  // The names live only as long as this loop, hence the copies on the shelf. An empty list gives
  // "boar" the single look "textureboar.png".
  for (const std::string& texture : NameList(animal.textures)) looks.push_back(shelf.text(texture));
  if (looks.empty()) looks.push_back(shelf.text("texture" + name + ".png"));
  mob.textures = shelf.list(std::move(looks));
  if (!animal.child_texture.empty()) mob.child_texture = shelf.list(std::vector{animal.child_texture});

  const std::string_view voice = shelf.text(std::string(package) + '_' + name);
  // Without sounds of its own "boar" of "beastmere" uses "beastmere_boar" both at random and when
  // it attacks.
  mob.sounds = animal.sounds.value_or(Sounds{.random = {voice}, .attack = {voice}});
  const std::span<const Animation> own(animal.moves.begin(),
                                       std::ranges::find(animal.moves, std::string_view(), &Animation::name));
  // Needs `fly` and `fly_in`, which were set above. "fly" is the last row of `kMoves`, so taking
  // four rows instead of five leaves it out.
  const bool by_wing_or_fin = mob.fly || swims(mob.fly_in);
  mob.animation = {.speed_normal = own.empty() ? kUsualSpeed : animal.speed_normal,
                   .sets = own.empty() ? std::span(kMoves).first(by_wing_or_fin ? 5 : 4) : own,
                   .die_rotate = true};

  // Without an arrow the shooting fields keep the mob's defaults, so `shoot_interval` stays unset
  // instead of becoming 0.
  if (!animal.shots.arrow.empty()) {
    mob.arrow = animal.shots.arrow;
    mob.shoot_interval = animal.shots.interval;
    mob.shoot_offset = animal.shots.offset;
    mob.dogshoot_switch = animal.shots.dogshoot_switch;
    mob.dogshoot_count_max = animal.shots.shooting;
    mob.dogshoot_count2_max = animal.shots.closing_in;
  }

  mob.follow = animal.follow;
  mob.feed_count = animal.feed_count;
  mob.capture = animal.capture;
  mob.stay_near = animal.stay_near;
  mob.runaway_from = animal.runaway_from;
  if (!animal.replaces.what.empty()) {
    mob.replace_what = {&animal.replaces, 1};
    mob.replace_rate = 10;
  }
  mob.drops = rows_of(animal.drops);
}

void settle(Server& server, std::string_view package, const Animal& animal) {
  const std::string name = std::string(package) + ':' + std::string(animal.name);
  const Home& home = animal.home;
  // A home without nodes, or a spawn file for the package, means no rule from this row; the egg
  // below is registered in any case. `Time::any` leaves `day_toggle` unset, day gives true and
  // night false.
  if (!home.nodes.empty() && !server.packages.get<Critterkit>().custom_spawn.contains(package))
    spawn(server, {.name = name,
                   .nodes = home.nodes,
                   .neighbors = home.neighbors,
                   .min_light = home.min_light,
                   .interval = home.interval,
                   .chance = home.chance,
                   .active_object_count = home.count,
                   .min_height = home.heights[0],
                   .max_height = home.heights[1],
                   .day_toggle = home.time == Time::any ? std::nullopt : std::optional(home.time == Time::day),
                   .herd = home.herd,
                   .herd_nodes = home.herd_nodes,
                   .herd_level = home.herd_level});
  const std::string image = "a" + std::string(animal.name) + ".png";
  register_egg(server, {.name = name,
                        .description = Translator(std::string(package))(animal.label),
                        .image = animal.egg_image.empty() ? image : animal.egg_image});
}

void add_food(Server& server, std::string_view package, const Food& food) {
  // The same prefix goes before `cooked`, which can therefore name only an item of this package.
  const std::string prefix = std::string(package) + ':', name(food.name);
  ItemDef item{
      .description = Translator(std::string(package))(food.label),
      .inventory_image = food.image.empty() ? std::string(package) + '_' + name + ".png" : std::string(food.image),
      .groups = food.groups};
  // At 0 the item gets no use at all, rather than a meal worth nothing.
  if (food.eaten_for) item.on_use = server.eat(food.eaten_for);
  server.content.register_craft_item(":" + prefix + name, std::move(item));
  if (!food.cooked.empty())
    server.crafting.register_craft(cooking(prefix + std::string(food.cooked), prefix + name, food.cooks_in));
}

// ---- The operator's own rules

namespace {

/// A rule as the file has it. Throws what is wrong with it.
class RuleReader {
 public:
  // Keeps a reference to the table, so the reader must not outlive it. `apply` uses it within one
  // expression.
  RuleReader(const Table& table, Shelf shelf) : table_(table), shelf_(shelf) {}

  SpawnRule read() {
    static constexpr std::string_view kKnown[] = {"name",       "nodes",      "neighbors",   "min_light",
                                                  "max_light",  "interval",   "chance",      "active_object_count",
                                                  "min_height", "max_height", "on_map_load", "herd",
                                                  "herd_nodes", "day_toggle"};
    // Unknown fields are refused before anything is read, so that a misspelt "neighbours" stops
    // the start instead of silently leaving the default.
    for (const auto& [key, value] : table_) {
      const auto* const name = std::get_if<std::string>(&key);
      if (!name || std::ranges::find(kKnown, *name) == std::end(kKnown))
        throw std::runtime_error("a rule has no field " + write_literal(name ? Value(*name) : Value()));
    }
    SpawnRule rule;
    const std::string* const name = table_.get("name").text();
    if (!name) throw std::runtime_error("a rule needs a name");
    // The rule holds a view, so the name goes on the shelf to outlast the table it was read from.
    rule.name = shelf_.text(*name);
    names("nodes", rule.nodes);
    names("neighbors", rule.neighbors);
    names("herd_nodes", rule.herd_nodes);
    number("min_light", rule.min_light, 0, 15);
    number("max_light", rule.max_light, 0, 15);
    number("interval", rule.interval, 0.1, 1e6);
    number("chance", rule.chance, 1, 1e9);
    number("active_object_count", rule.active_object_count, 0, 1e6);
    number("min_height", rule.min_height, -31000, 31000);
    number("max_height", rule.max_height, -31000, 31000);
    number("herd", rule.herd, 0, 100);
    bool day = false;
    // `flag` answers whether the field was there, not what it says. A missing one leaves
    // `day_toggle` unset, while false means by night.
    if (flag("day_toggle", day)) rule.day_toggle = day;
    flag("on_map_load", rule.on_map_load);
    return rule;
  }

 private:
  [[noreturn]] void wrong(const char* key, const char* wanted) const {
    throw std::runtime_error(std::string(key) + " must be " + wanted + ", not " + write_literal(table_.get(key)));
  }
  // A missing field leaves `to` at its default. For whole numbers the fraction is cut off after
  // the range check: a `min_light` of 7.9 becomes 7.
  template <class T>
  void number(const char* key, T& to, double min, double max) const {
    const Value& value = table_.get(key);
    if (value.empty()) return;
    // Written as "not within" so that NaN is refused, too: it fails both comparisons.
    if (!value.number() || !(*value.number() >= min && *value.number() <= max))
      wrong(key, ("a number from " + number_text(min) + " to " + number_text(max)).c_str());
    to = T(*value.number());
  }
  bool flag(const char* key, bool& to) const {
    const Value& value = table_.get(key);
    if (value.empty()) return false;
    if (!value.flag()) wrong(key, "true or false");
    // Assigns first and then answers true, so a value of false still counts as given.
    return to = *value.flag(), true;
  }
  // Takes one text or a table of texts, whose keys are ignored. Any other value leaves the list
  // empty and ends in the same error as an empty table.
  void names(const char* key, Names& to) {
    const Value& value = table_.get(key);
    if (value.empty()) return;
    NameList list;
    if (value.text()) list.add(*value.text());
    const Table* const table = value.table();
    constexpr size_t kMost = 1000;
    // Checked before the loop, so that an overlong table is refused without being gone through.
    if (table && table->size() > kMost) throw std::runtime_error(std::string(key) + " has too many names");
    if (table)
      for (const auto& [place, name] : *table) {
        if (!name.text()) wrong(key, "a list of names");
        list.add(*name.text());
      }
    if (list.empty()) wrong(key, "a list of names");
    to = shelf_.names(list);
  }

  const Table& table_;
  Shelf shelf_;
};

}  // namespace

CustomSpawn::CustomSpawn(Server& server, std::string_view package)
    : server_(server), file_(server.packages.path(package) + "/spawn") {
  // Without a file the package isn't marked and `rules_` stays empty: `settle` uses the rows' own
  // homes and `apply` does nothing.
  if (!std::filesystem::exists(file_)) return;
  std::ifstream in;
  // A folder or a pipe of that name is never opened, so it ends in the error below.
  if (std::filesystem::is_regular_file(file_)) in.open(file_);  // others may keep it waiting
  if (!in.is_open()) throw std::runtime_error(file_ + ": this can't be read");
  std::string text(std::istreambuf_iterator<char>(in), {});
  // Marked before the text is looked at: an empty file is a valid choice and means that the
  // package's animals don't appear by themselves.
  server.packages.get<Critterkit>().custom_spawn.emplace(package);
  text = trim(text);
  if (text.empty()) return;
  const std::optional<Value> rules = deserialize(text);
  if (!rules || !rules->table()) throw std::runtime_error(file_ + ": this is no list of rules");
  rules_ = *rules->table();
}

void CustomSpawn::apply() {
  Shelf shelf{server_.packages.get<Critterkit>().kept};
  // Rules take effect one by one, and the first bad one ends the loop; those before it have been
  // passed to `spawn` already. The error is caught only to put the file's path in front.
  for (const auto& [place, rule] : rules_) try {
      if (!rule.table()) throw std::runtime_error("a rule must be a table, not " + write_literal(rule));
      const SpawnRule read = RuleReader(*rule.table(), shelf).read();
      // Checked before `spawn`, so a misspelt creature is reported by name. This is why the kinds
      // must be registered first.
      if (!find_kind(server_.content, read.name))
        throw std::runtime_error("there is no creature " + std::string(read.name));
      spawn(server_, read);
    } catch (const std::runtime_error& wrong) {
      throw std::runtime_error(file_ + ": " + wrong.what());
    }
}

}  // namespace critterkit
