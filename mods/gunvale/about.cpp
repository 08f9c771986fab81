// Weapons and rounds for whoever asks what a name stands for.
#include "gunvale/parts.h"

namespace gunvale {

using namespace engine;

namespace {

// Reported as the entity of every missile, whatever its look.
constexpr const char* kBullet = "gunvale:shot_bullet";

// Keeps the order of the values, because readers tell them apart by position: a clip is {round,
// size}, a skill {key, chance}.
Table list(std::initializer_list<Value> values) {
  Table all;
  for (const Value& value : values) all.push_back(value);
  return all;
}

/// Fields of one kind of weapon, under names that begin with its own word.
class Facts {
 public:
  // Holds a reference, so the table must outlive this object. The word is put in front of each
  // name given to tell: "gun_" and "damage" make "gun_damage".
  Facts(Table& facts, std::string word) : facts_(facts), word_(std::move(word)) {}

  void tell(std::string_view name, const Value& value) { facts_.set(word_ + std::string(name), value); }
  // Zero counts as not set and leaves the key out, so a reader has to treat a missing key as 0.
  // Negative values are still written.
  void tell_some(std::string_view name, double value) {
    if (value != 0) tell(name, value);
  }
  void tell_some(std::string_view name, std::string_view text) {
    if (!text.empty()) tell(name, text);
  }

  // Damage is written even when both of its numbers are 0; the rest appears only when it differs
  // from 0. For the 9mm round this gives "ammo_damage" with fleshy 1 and knockback 1, "ammo_crit"
  // 1 and "ammo_critEffc" 0.25.
  void tell(const Hit& hit) {
    tell("damage", Table{{"fleshy", hit.damage.fleshy}, {"knockback", hit.damage.knockback}});
    tell_some("crit", hit.crit);
    tell_some("critEffc", hit.crit_effect);
    tell_some("velocity", hit.velocity);
    tell_some("accuracy", hit.accuracy);
    tell_some("dps", hit.dps);
    tell_some("gravity", hit.gravity);
    tell_some("mob_penetration", hit.mob_penetration);
    tell_some("node_penetration", hit.node_penetration);
    tell_some("door_breaking", hit.door_breaking);
  }
  void tell(const Missile& missile) {
    tell("entity", kBullet);
    tell("visual", missile.visual);
    tell("texture", missile.texture);
    tell("projectile_size", missile.size);
    tell("projectile_glow", missile.glow);
    // Passes through a double, so true is written as 1 and false leaves the key out.
    tell_some("glass_breaking", missile.glass_breaking);
    // The trail is optional and held by pointer, so it is tested before it is read.
    if (missile.trail) tell("particles", trail(*missile.trail));
    // These two flags go straight into the table and so carry no prefix, unlike the fields above.
    if (missile.sparks) facts_.set("has_sparks", 1);
    if (missile.ignites) facts_.set("ignites_explosives", 1);
  }
  void tell(const Skill& skill) { tell("skill", list({skill.key, skill.chance})); }

 private:
  static Table trail(const Trail& trail) {
    return {{"amount", list({trail.least, trail.most})},
            {"pos_randomness", trail.pos_randomness},
            {"velocity", trail.velocity},
            {"acceleration", trail.acceleration},
            {"gravity", trail.gravity},
            {"lifetime", trail.lifetime},
            {"minsize", trail.minsize},
            {"maxsize", trail.maxsize},
            {"collisiondetection", trail.collisiondetection},
            {"texture", trail.texture},
            {"glow", trail.glow}};
  }

  Table& facts_;
  std::string word_;
};

// Combines the shared gun data with what belongs to this one item, such as its unloaded form and
// its cooling. The firearm must point to a gun, since the pointer is followed without a test.
void tell(Table& facts, const Firearm& firearm) {
  const Gun& gun = *firearm.gun;
  Facts about(facts, "gun_");
  about.tell(gun.hit);
  about.tell(gun.skill);
  about.tell_some("magazine", gun.loading.magazine);
  about.tell_some("unloaded", firearm.unloaded);
  about.tell_some("cooling", firearm.cooling);
  about.tell_some("cooldown", gun.cooldown);
  about.tell("reload", gun.reload);
  about.tell("projectiles", gun.projectiles);
  about.tell("durability", gun.durability);
  about.tell_some("smokeSize", gun.smoke);
  about.tell_some("unload_sound", firearm.unload_sound);
  about.tell("sound", gun.sound);
  Table clips;
  // Entries of size 0 are unused places and are skipped. The mp40 yields one pair, {"gunvale:9mm",
  // 32}; the mp5 yields two.
  for (const Clip& clip : gun.clips)
    if (clip.size > 0) clips.push_back(list({clip.round, clip.size}));
  // Set even if no clip was found, so a firearm always has this key, if need be with an empty
  // list.
  facts.set("suitable_ammo", std::move(clips));
  if (gun.has_shell()) facts.set("has_shell", 1);
  if (gun.automatic) facts.set("automatic_gun", 1);
}

void tell(Table& facts, const Round& round) {
  Facts about(facts, "ammo_");
  about.tell(round.hit);
  about.tell(round.missile);
  about.tell("projectile_multiplier", round.multiplier);
  // Must be the name under which register_ammunition registers the shell entity. The three shell
  // keys have no "ammo_" prefix.
  facts.set("shell_entity", "gunvale:empty_shell");
  facts.set("shell_visual", "wielditem");
  facts.set("shell_texture", round.shell);
}

void tell(Table& facts, const Throwable& throwable) {
  Facts about(facts, "throw_");
  about.tell(throwable.hit);
  about.tell(throwable.missile);
  about.tell(throwable.skill);
  about.tell_some("cooldown", throwable.cooldown);
  // A throwable has no count or sound of its own in this table: one projectile and one common
  // sound are reported for each.
  about.tell("projectiles", 1);
  about.tell("sound", "gunvale_throw");
}

void tell(Table& facts, const PowerGun& gun) {
  Facts about(facts, "power_");
  about.tell(gun.hit);
  about.tell(gun.missile);
  about.tell(Skill{"", 1});
  // Here the key holds the gun's own item name, whereas for a firearm it comes from the item's
  // cooling field.
  about.tell("cooling", "gunvale:" + std::string(gun.name));
  about.tell("cooldown", gun.cooldown);
  about.tell("projectiles", gun.projectiles);
  about.tell("durability", gun.durability);
  about.tell("consumption", gun.consumption);
  about.tell("sound", "gunvale_laser");
  if (gun.automatic) facts.set("automatic_gun", 1);
}

// Each field is left out when it is 0 or empty, so a state with nothing set adds no keys.
void tell(Table& facts, const State& state) {
  Facts about(facts, "");
  about.tell_some("weapon_zoom", state.weapon_zoom);
  about.tell_some("loaded_gun", state.loaded_gun);
  about.tell_some("loaded_sound", state.loaded_sound);
  about.tell_some("gv_next_reload", state.gv_next_reload);
  about.tell_some("load_sound", state.load_sound);
}

}  // namespace

void tell_about_weapons(Server& server) {
  // The definition is looked up at each call, so items registered after this point are found too.
  // The callback is stored in the server's own content and refers back to that server.
  server.content.about.push_back([&server](std::string_view name) {
    Table facts;
    const ItemDef* const def = server.content.find(name);
    // An unknown name gives an empty table, the same answer as for an item that is no weapon.
    if (!def) return facts;
    // The tests are independent, so an item with several extensions gets the fields of each. Keys
    // without a prefix, such as "automatic_gun", are shared, and a later write would replace an
    // earlier one.
    if (const auto* const firearm = def->extensions.find<Firearm>()) tell(facts, *firearm);
    if (const auto* const ammunition = def->extensions.find<Ammunition>()) tell(facts, *ammunition->round);
    if (const auto* const thrown = def->extensions.find<Thrown>()) tell(facts, *thrown->throwable);
    if (const auto* const powered = def->extensions.find<Powered>()) tell(facts, *powered->gun);
    if (const auto* const state = def->extensions.find<State>()) tell(facts, *state);
    return facts;
  });
}

}  // namespace gunvale
