#pragma once
// What the files of this package share: the rows that weapons and rounds are, and what is done with them.
#include <array>
#include <span>

#include "engine/engine.h"
#include "gunvale/gunvale.h"

namespace gunvale {

using engine::Actor;
using engine::Content;
using engine::ItemDef;
using engine::ItemStack;
using engine::Names;
using engine::ObjectRef;
using engine::Player;
using engine::Pos;
using engine::Server;
using engine::Table;
using engine::Vec3;

inline constexpr std::string_view kRed = "#ff0000";

// ---- Rows. Texts have a line each for the title and what else a buyer reads; see `describe`.

struct Damage {
  double fleshy = 0, knockback = 0;
};

/// How a shot flies and what it does to whom it meets. What a gun has and what its rounds have add up.
struct Hit {
  Damage damage{};
  double crit = 0, crit_effect = 0;  // percent; a factor
  double velocity = 0;
  double accuracy = 0;  // percent
  double dps = 0;       // what the damage gains in a second of flight
  double gravity = 0;
  double mob_penetration = 0, node_penetration = 0;  // percent
  bool door_breaking = false;
};

/// What a projectile leaves behind in each step.
struct Trail {
  int least = 1, most = 1;
  double pos_randomness = 0;  // hundredths of a node
  Vec3 velocity{}, acceleration{};
  double gravity = 0, lifetime = 1, minsize = 10, maxsize = 10;  // sizes in tenths
  bool collisiondetection = false;
  std::string_view texture{};
  double glow = 0;
};

class Bullet;
/// What flies.
struct Missile {
  std::string_view visual = "wielditem", texture = "gunvale:shot_bullet_visual";
  double size = 0.0025;  // half an edge of its box; 0 meets nothing
  double glow = 20;
  const Trail* trail = nullptr;
  bool glass_breaking = false, sparks = false, ignites = false;
  void (*arrives)(Bullet&) = nullptr;  // where it stops
  int survival = 0;                    // percent of those thrown that can be picked up again
};

struct Clip {
  std::string_view round{};
  int size = 0;
};
struct Skill {
  std::string_view key{};  // "" trains nothing
  int chance = 0;          // one shot in so many teaches something
};

/// What becomes of a gun when it was fired: nothing; nothing, and it is told so; it cycles by itself; it waits for its
/// spent case to be ejected; it is shown empty.
enum class AfterShot { goes_on, stays, cycles, ejects, empties };

/// How a gun is loaded: stage by stage, each with its sound; without any, round by round.
struct Loading {
  std::string_view magazine{}, unload_sound{};
  Names load_sounds{};
};
inline constexpr Loading kLongMagazine{"gunvale:machinepistol_mag", "gunvale_handgun_mag_out",
                                       "gunvale_handgun_mag_in gunvale_reload_a gunvale_reload_b"};
inline constexpr Loading kRoundByRound{"", "gunvale_shell_insert"};

/// A firearm with all its states.
struct Gun {
  std::string_view name, text;
  std::string_view spent_text{};  // lines that read differently while a spent case waits
  Vec3 wield_scale{};
  std::optional<Vec3> cycling_scale{};
  Hit hit{};
  int projectiles = 1;
  std::array<Clip, 3> clips{};
  Skill skill{};
  double cooldown = 0, reload = 0.25;
  int durability = 0;  // shots
  bool automatic = false;
  AfterShot after_shot = AfterShot::goes_on;
  double eject_time = 0;
  double zoom = 0, spent_zoom = 0;  // degrees
  double smoke = 0;
  std::string_view sound{};
  Loading loading{};
  bool wears = true;
  /// Whether an empty case flies out at once.
  constexpr bool has_shell() const { return automatic || after_shot == AfterShot::cycles; }
};

// The catalogue, group by group.
std::span<const Gun> handguns();
std::span<const Gun> machine_pistols();
std::span<const Gun> revolvers();
std::span<const Gun> smgs();
std::span<const Gun> assault_rifles();
std::span<const Gun> machine_guns();
std::span<const Gun> minigun();
std::span<const Gun> shotguns();
std::span<const Gun> auto_shotguns();
std::span<const Gun> rifles();
std::span<const Gun> launchers();

struct Round {
  std::string_view name, text;
  int stack_max = 99;
  Vec3 wield_scale{};
  Hit hit{};
  double multiplier = 1;  // of the gun's projectiles
  Missile missile{.glass_breaking = true, .sparks = true, .ignites = true};
  std::string_view shell = "gunvale:shelldrop";  // what the empty one looks like
};

struct Throwable {
  Hit hit{};
  Missile missile{};
  Skill skill{};
  double cooldown = 0;
};

struct PowerGun {
  std::string_view name, text;
  Vec3 wield_scale{};
  Hit hit{};
  int projectiles = 1;
  Missile missile{};
  double cooldown = 0;
  int durability = 0, consumption = 0;
  bool automatic = false;
};

// ---- What items carry in their extensions

/// A gun in a state in which it fires.
struct Firearm {
  const Gun* gun = nullptr;
  std::string unloaded, cooling;  // what it becomes when loading begins and after a shot
  std::string_view unload_sound;
};
struct Ammunition {
  const Round* round = nullptr;
};
struct Powered {
  const PowerGun* gun = nullptr;
};
struct Thrown {
  const Throwable* throwable = nullptr;
};
/// What the weapon loop does with an item in the hand.
struct State {
  double weapon_zoom = 0;
  std::string loaded_gun, loaded_sound;    // when the cooldown has run out
  std::string gv_next_reload, load_sound;  // the same, and then it waits again
};

template <class T>
const T* extension(const Content& content, std::string_view item) {
  const ItemDef* const def = content.find(item);
  return def ? def->extensions.find<T>() : nullptr;
}

// ---- Registration

void register_guns(Server& server, std::span<const Gun> guns);
void register_ammunition(Server& server);
void register_bullet(Server& server);
void register_materials(Server& server);
void register_glass(Server& server);
void register_shurikens(Server& server);
void register_javelin(Server& server);
void register_power_weapons(Server& server);
void register_forcegun(Server& server);
void register_explosives(Server& server);
void register_recipes(Server& server);
void add_skills(Server& server);
void add_weapon_loop(Server& server);
void add_sights(Server& server);
void tell_about_weapons(Server& server);

/// The title in blue, the other lines white, or in the colour that they begin with: `#ffc000 Right-click to throw`.
std::string describe(std::string_view text);
/// An item that is only looked at.
void register_look(Server& server, std::string_view name, Vec3 wield_scale, std::string_view image);

/// Makes an `on_use` or `on_secondary_use` for players: `handle` changes the stack in their hand.
template <class F>
auto in_hand(F handle) {
  return [handle](ItemStack stack, Actor* user, const engine::Pointed&) -> std::optional<ItemStack> {
    Player* const player = engine::as_player(user);
    if (!player) return {};
    handle(stack, *player);
    return stack;
  };
}

// ---- In the hand

/// Seconds until a player may fire, throw or go on loading; one for all weapons.
double cooldown(Player& player);
void set_cooldown(Player& player, double seconds);

void reload_gun(Server& server, ItemStack& stack, Player& player);
void single_load_gun(Server& server, ItemStack& stack, Player& player);
int loaded_rounds(const Gun& gun, const ItemStack& stack);
void set_loaded_rounds(ItemStack& stack, int rounds);

void shoot_gun(Server& server, ItemStack& stack, Player& player);
void shoot_powergun(Server& server, ItemStack& stack, Player& player);
void throw_item(Server& server, ItemStack& stack, Player& player);
void eject_shell(Server& server, ItemStack& stack, Player& player, std::string_view next, double time,
                 std::string_view sound);

/// Whether an anti-gun block is near. Then the player is told so.
bool is_prohibited(Server& server, Player& player, std::string_view refusal);

/// What a player's skill counts, 1 for an untrained one. May teach something first.
double use_skill(Server& server, Player& player, const Skill& skill);

/// The scope, and how far the zoom key zooms; 0 without a scope in hand.
void aim(Server& server, Player& player, double weapon_zoom);
/// Shows a shooter that the shot has hit.
void mark_hit(Player& shooter, bool critical);

// ---- In the world

void play(Server& server, std::string_view sound, Vec3 pos, double gain = 1);
bool is_solid(const engine::World& world, Vec3 pos);
/// How things turn that leave a player's hand.
Vec3 turned_ahead(const Player& player);
/// Takes `count` power particles out of a pack that holds at least `least`, else none.
int take_particles(engine::Inventory& pack, int least, int count);

/// A setting that multiplies something; absurd ones are cut.
double factor(const Server& server, std::string_view key, double usual);

}  // namespace gunvale
