#pragma once
// Creatures that graze, hunt, breed and can be tamed. On it live the wild animals of beastmere (ant to elephant) and
// the mammoths and dinosaurs of skytrove. Those of faunel and the dragons live on the mob engine: velmora.h says why
// there are two. Most kinds here are values alone:
//
//   struct Boar final : critterkit::Mob {
//     Boar() {
//       type = critterkit::MobType::animal;
//       hp_min = 5, hp_max = 55;
//       set_box({-0.5, -0.01, -0.5, 0.5, 0.95, 0.5});
//       follow = "default:apple group:grass";
//       feed_count = 8, breeds = true, capture = {.lasso = 25};
//     }
//   };
//   critterkit::register_mob(server, "beastmere:boar", Boar());
//   critterkit::spawn(server, {.name = "beastmere:boar", .nodes = "default:dirt_with_grass"});
//   critterkit::register_egg(server, {"beastmere:boar", "Boar", "aboar.png"});

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "default/contracts.h"
#include "engine/engine.h"

namespace critterkit {

// ---- What a kind is made of: rows in constant tables, which all creatures of the kind share

enum class MobType { none, animal, monster, npc };
enum class AttackType { none, dogfight, shoot, dogshoot, explode };
enum class State { stand, walk, runaway, attack, flop, die, undecided };
inline constexpr std::array<std::string_view, 4> words(MobType) { return {"", "animal", "monster", "npc"}; }
inline constexpr std::array<std::string_view, 5> words(AttackType) {
  return {"", "dogfight", "shoot", "dogshoot", "explode"};
}
inline constexpr std::array<std::string_view, 7> words(State) {
  return {"stand", "walk", "runaway", "attack", "flop", "die", ""};
}

/// Frames of the model. Variants have a digit from 1 to 4 behind the name.
struct Animation {
  std::string_view name;
  double start = 0, end = 0;
  double speed = 0;  // frames a second; 0: the table's own
  bool loop = true;
};
struct Animations {
  double speed_normal = 15;
  std::span<const Animation> sets{};
  bool die_rotate = false;
  const Animation* find(std::string_view name) const;
};

struct Sound {
  std::string_view name;
  double gain = 1, pitch = 1;
  double max_hear_distance = 0;  // 0: as `Sounds::distance` says
};
struct Sounds {
  Sound random{}, attack{}, war_cry{}, shoot_attack{}, damage{}, death{}, jump{}, fuse{}, explode{}, replace{};
  double distance = 0;  // nodes; 0: 10
};

struct Drop {
  std::string_view name;
  int chance = 1;        // 1 in so many
  int min = 1, max = 1;  // min 0: only when a player killed it
};
/// What hurts it otherwise than others: a node, an item in the hand, an entity, or "all" for blows.
struct Immunity {
  std::string_view name;
  double damage = 0;  // in place of the normal one; below 0 it heals
};
struct Replacement {
  engine::Names what;
  std::string_view with = "air";
  int y_offset = 0;
  int reach = 0;
};
struct StayNear {
  engine::Names nodes{};
  int chance = 10;  // 1 in so many seconds
};
/// Percent; none: that tool never catches it, without a word.
struct CaptureChances {
  std::optional<int> hand{}, net{}, lasso{};
};
/// A look: the textures of the model's slots, parted by blanks.
using Textures = std::span<const std::string_view>;

struct HeardSound {
  engine::Vec3 pos;
  std::string sound;
  double gain = 1, max_hear_distance = 32;
  double distance = 0, loudness = 0;  // for whoever hears it
};

struct CauseOfDeath {
  enum class Type { unknown, environment, light, suffocation, fall, punch };
  Type type = Type::unknown;
  engine::ObjectRef puncher{};
  bool hot = false;  // fire and lava: what it drops is cooked
};

struct Critterkit;

/// Whom and what a list of names means: found out once for a kind, so that no step compares texts.
struct Meant {
  bool players = false;                             // it names "player"
  std::vector<const engine::EntityDef*> creatures;  // by address
  engine::NodeSet nodes;
  bool has(const engine::Object& object) const;
  bool any_awake(const engine::Objects& objects) const;  // of the creatures
};
/// What a kind's lists mean. Read it as `kind->fly_in.nodes.has(standing_in)`.
struct Kind {
  Meant fly_in, stay_near, runaway_from, attack_ignore, specific_attack;
  bool resolved = false;  // when the first of it wakes
  int spawn_rules = 0;
};

/// A creature. What stands first is the kind's to set in its constructor; the rest is kept by this class.
class Mob : public engine::Entity {
 public:
  Mob();
  Mob(const Mob&);
  ~Mob() override;

  // Body and looks
  MobType type = MobType::none;
  double hp_min = 5, hp_max = 10;
  double armor = 100;             // percent of a blow that gets through
  engine::Groups armor_groups{};  // in place of `armor`
  /// Its collision box, and its selection box unless that is given, too.
  void set_box(const engine::Box& collision, std::optional<engine::Box> selection = {});
  engine::Vec3 visual_size{1, 1, 1};
  std::string_view mesh, gotten_mesh;
  Textures textures, child_texture, gotten_texture;
  double rotate = 0;          // degrees that the model is turned by: 90 side, 180 back
  std::string_view drawtype;  // "side": the same as `rotate` 90
  Animations animation;
  Sounds sounds;
  bool makes_footstep_sound = false;
  double glow = 0;

  // Ways to go
  double walk_velocity = 1, run_velocity = 2;
  double jump_height = 4, stepheight = 1.1;
  std::optional<double> fear_height;  // none: 0 for fliers, 2 for others
  double fall_speed = -10;
  int walk_chance = 50, stand_chance = 30;  // percent a second
  bool randomly_turn = true, can_leap = false, pushable = false, floats = true;
  bool fly = false, keep_flying = false;
  engine::Names fly_in = "air";
  StayNear stay_near;
  double view_range = 5, reach = 3;
  double lifetimer = saved(lifetimer, "lifetimer", 180);  // seconds that a wild one idles; 20000: for ever

  // What hurts it, each a second
  double water_damage = 0, lava_damage = 4, air_damage = 0;
  double fire_damage = saved(fire_damage, "fire_damage", 4);
  double light_damage = 0;
  int light_damage_min = 14, light_damage_max = 15;  // a maximum of 16: the sun alone
  double suffocation = 2;
  bool node_damage = true, fall_damage = true, knock_back = true;
  std::span<const Immunity> immune_to;
  int blood_amount = 5;
  engine::Names blood_texture = "critterkit_blood.png";

  // Fights
  AttackType attack_type = AttackType::none;
  double damage = 0, punch_interval = 1;
  std::string_view damage_group = "fleshy";
  bool passive = saved(passive, "passive", false);
  bool attack_monsters = false, attack_animals = false, attack_players = true, attack_npcs = true;
  engine::Names attack_ignore, specific_attack, runaway_from;
  int attack_chance = 5;        // percent a second that it lets a target go
  double attack_patience = 11;  // seconds without sight of it
  bool runaway = false, docile_by_day = false, group_attack = false, owner_loyal = false;
  bool friendly_fire = true, ignore_invisibility = false;
  std::string_view group_helper;
  int pathfinding = 0;  // 1: it looks for ways, 2: and digs and builds them
  std::string_view arrow;
  std::optional<double> shoot_interval;
  double shoot_offset = 0;
  bool homing = false;
  int dogshoot_switch = saved(dogshoot_switch, "dogshoot_switch");  // 1 shoots, 2 closes in, 0 as it comes
  double dogshoot_count_max = 5;
  std::optional<double> dogshoot_count2_max;  // none: as the first
  double explosion_radius = 1, explosion_timer = 3;
  std::optional<double> explosion_damage_radius;  // none: twice the radius
  bool allow_fuse_reset = true, stop_to_explode = true;

  // Food, owners and what it leaves
  engine::Names follow;  // items
  int feed_count = 0;    // meals that tame it; 0: a click does nothing
  bool breeds = false;   // and make it ready to breed
  CaptureChances capture;
  std::span<const Replacement> replace_what;
  int replace_rate = 0;  // 1 in so many seconds
  std::span<const std::string_view> pick_up;
  std::span<const Drop> drops;

  // What a kind does of its own
  virtual bool on_spawn() { return true; }  // at activation, until it answers true
  virtual void after_activate(const std::string& /*staticdata*/, double /*dtime_s*/) {}
  virtual bool do_custom(double /*dtime*/, const engine::MoveResult&) { return true; }  // false ends the step
  virtual bool do_punch(const engine::Punch&, double /*damage*/) { return true; }       // false: nothing happens
  virtual bool custom_attack(engine::Vec3 /*target*/) { return true; }                  // true: it strikes, too
  virtual void arrow_override(engine::Entity& /*arrow*/) {}
  virtual bool on_die(engine::Vec3 /*pos*/, const engine::ObjectRef& /*killer*/) {
    return false;
  }                                                      // true: no death scene
  virtual bool on_flop() { return false; }               // true: it does nothing else
  virtual bool on_breed(Mob& /*mate*/) { return true; }  // false: no child
  virtual void on_grown();                               // a small hop
  virtual bool on_replace(engine::Pos, std::string_view /*from*/, std::string_view /*to*/) { return true; }
  virtual std::optional<engine::ItemStack> on_pick_up(const engine::ItemStack&) { return {}; }  // what is left of it
  virtual void on_sound(const HeardSound&) {}
  virtual bool hears() const { return false; }
  virtual default_::EntityBlastAnswer on_blast(double damage);

  // Memory, which outlasts an unload, a net and a restart
  double health = saved(health, "health");  // 0 at activation: not rolled yet
  std::string owner = saved(owner, "owner");
  std::string order = saved(order, "order");  // stand, follow or none
  bool tamed = saved(tamed, "tamed"), child = saved(child, "child"), gotten = saved(gotten, "gotten");
  int protection = saved(protection, "protected");  // 1 or 2 once a rune was used
  bool horny = saved(horny, "horny");
  double hornytimer = saved(hornytimer, "hornytimer");  // seconds of readiness, or of a child's growth
  int food = saved(food, "food");
  std::optional<int> breed_countdown = saved(breed_countdown, "_breed_countdown");
  std::optional<int> tame_countdown = saved(tame_countdown, "_tame_countdown");
  std::string nametag = saved(nametag, "_nametag");
  std::vector<std::string> base_texture = saved(base_texture, "base_texture");
  std::vector<std::string> mommy_tex = saved(mommy_tex, "mommy_tex");
  std::string texture_mods = saved(texture_mods, "texture_mods");
  double dogshoot_count = saved(dogshoot_count, "dogshoot_count");
  /// In place of the kind's drops.
  struct OwnDrop : Saved {
    std::string name = saved(name, "name");
    int chance = saved(chance, "chance", 1), min = saved(min, "min", 1), max = saved(max, "max", 1);
  };
  std::optional<std::vector<OwnDrop>> own_drops = saved(own_drops, "drops");
  bool on_spawn_run = saved(on_spawn_run, "on_spawn_run");

  // As of now
  Critterkit* kit = nullptr;  // the settings; there from registration on, as is the kind
  Kind* kind = nullptr;
  State state = State::stand;
  engine::ObjectRef attack, following;
  CauseOfDeath cause_of_death;
  engine::ContentId standing_in = engine::kAir, standing_on = engine::kAir;
  engine::ContentId looking_at = engine::kAir, looking_above = engine::kAir;
  bool facing_fence = false;
  std::optional<bool> at_cliff;
  double timer = 0, pause_timer = 0, punch_timer = 0, target_time_lost = 0;
  int runaway_timer = 0;
  double time_of_day = 0.5;
  bool disable_falling = false;
  std::optional<double> old_y;  // where a fall would begin
  struct Path {
    std::vector<engine::Vec3> way;
    engine::Vec3 lastpos;
    double stuck_timer = 0;
    bool following = false, los_switcher = false, height_switcher = false;
  } path;

  // Life: mob.cpp
  std::string name() const { return std::string(object.entity_name()); }
  void remove();                                                   // from the world, and from the count of those awake
  void scale(double width, double height, bool for_good = false);  // of its kind's size
  void mob_sound(const Sound& sound);
  void show_textures(std::vector<std::string> textures);
  void update_looks();   // size, textures and model as it is now: grown, child, harvested
  void update_saving();  // after it was tamed
  /// All that it carries, as its egg keeps it.
  std::string carried() const { return get_staticdata(); }

  // Motion and senses: motion.cpp
  engine::Vec3 heading() const;  // which way it goes: some models look aside
  double horizontal_speed() const;
  void set_velocity(double speed = 0.01);  // ahead; its fall stays
  void rise(double speed);                 // or sink, for fliers and swimmers: no farther than `fly_in` goes
  void level_with(engine::Vec3 goal);
  double turn_to(double yaw, int steps = 0);
  double turn_to(engine::Vec3 target, double aside = 0);
  void make_room(const engine::Box& before);       // steps aside from walls, when it is wider than it was
  bool go_round(const engine::MoveResult& moved);  // what has held it since the last tick; true while it does
  void set_animation(std::string_view name, bool force = false);
  bool line_of_sight(engine::Vec3 from, engine::Vec3 to) const;
  bool flight_check() const;
  bool is_out_of_element() const { return fly && !flight_check(); }
  bool attempt_flight_correction(bool always = false);
  bool do_stay_near();
  bool do_jump();
  bool is_at_cliff() const;
  bool is_inside(const engine::NameList& nodes) const;
  void look_around();  // what it stands in and on, and what is ahead
  void go_on_turning();

  // Health: vitals.cpp. True: it is dead, or dying
  bool is_node_dangerous(engine::ContentId node) const;
  bool do_env_damage();
  bool falling();
  bool check_for_death(const CauseOfDeath& cause);
  void item_drop();
  void update_tag(std::optional<std::string> new_name = {});

  // Herds and food: life.cpp
  bool follows(const engine::ItemStack& item) const;
  bool follow_holding(engine::Player& player) const;
  void breed();
  void replace();
  void check_item_pickup();

  // States and targets: states.cpp, targets.cpp
  bool do_states(double dtime);  // true: it has blown itself up
  void do_attack(const engine::ObjectRef& target, bool force = false);
  void stop_attack();
  void general_attack();
  void do_runaway_from();
  void run_away(engine::Vec3 from);
  void follow_flop();
  bool day_docile() const;
  int dogswitch(double dtime);
  void smart_mobs(engine::Vec3 pos, engine::Vec3 goal, double dtime);
  void go_to(engine::Vec3 pos);

  void on_activate(const std::string& staticdata, double dtime_s) override;
  void on_step(double dtime, const engine::MoveResult& moved) override;
  bool on_unload() override;
  void on_deactivate(bool removal) override;
  bool on_punch(const engine::Punch& punch) override;  // punch.cpp
  /// Meals, runes and catching, in this order.
  void on_rightclick(engine::Actor& clicker) override;
  void on_detach_child(const engine::ObjectRef& child) override;  // mounts.cpp

  // Mounts: their kind's own code sets these, and calls `drive` or `fly` in `do_custom`
  struct Mount {
    double accel = 0, max_speed_forward = 0, max_speed_reverse = 0;
    int terrain_type = 1;  // 2 and 3 swim
    bool alt_turn = false;
    engine::Vec3 player_rotation, driver_attach_at, driver_eye_offset, driver_scale{1, 1, 1};
  } mount;
  engine::ObjectRef driver;
  double v = 0, v2 = 0;  // ahead, and as it was applied

 private:
  friend struct Parts;
  friend struct Fight;  // states.cpp
  bool expire(double dtime);
  void show_fuse(bool bright);
  engine::ContentId node_within() const;  // at its feet
  engine::ContentId node_around() const;  // lava even while little of it is in there, else what it stands in
  engine::Vec3 looked_from_;              // when it last looked around, and which way
  double looked_to_ = 0;
  int same_looks_ = 0;      // since it moved
  double sight_timer_ = 0;  // seconds until it looks at its target again
  bool sees_target_ = false;
  /// What its name tag and its info text told last.
  struct Told {
    double health = -1, hp_max = 0, timer = 0;
    int tame = -1, breed = -1, protection = 0;
    bool horny = false, child = false;
    std::string owner, nametag;
    bool operator==(const Told&) const = default;
  } told_;
  double node_timer_ = 0, main_timer_ = 0, env_damage_timer_ = 0;
  double target_yaw_ = 0;
  int turn_steps_ = 0;
  double wanted_speed_ = 0;
  engine::Vec3 was_at_;      // when it last looked how far it came
  double detour_timer_ = 0;  // seconds that it goes round something, whatever else it wants
  bool hemmed_in_ = false;   // there is no way but over trees
  std::string_view current_animation_;
  int jump_count_ = 0;
  double old_health_ = 0, reach_ext_ = 0;
  bool v_start_ = false, bright_ = false;  // the fuse burns, and how it looks
  double blinktimer_ = 0;
  bool awake_ = false;                                                     // counted among the active ones
  bool dropped_ = false;                                                   // it has left its drops
  engine::Vec3 base_scale_ = saved(base_scale_, "base_scale", {1, 1, 1});  // width and height, of its kind's
};

/// Registers a kind and all that belongs to it. Multiplies health and damage by `mob_difficulty`.
engine::EntityDef& add_kind(engine::Server& server, engine::EntityDef& def);
template <class T>
engine::EntityDef& register_mob(engine::Server& server, std::string_view name, T example) {
  return add_kind(server, server.content.register_entity(':' + std::string(name), std::move(example)));
}
/// The kind's example, or none for a name that isn't one of these creatures.
const Mob* find_kind(const engine::Content& content, std::string_view name);

// ---- Coming into the world: spawning.cpp

struct SpawnRule {
  std::string_view name;
  engine::Names nodes = "group:soil group:stone", neighbors = "air";
  int min_light = 0, max_light = 15;
  double interval = 30, chance = 5000;
  int active_object_count = 1;  // most of the kind around
  int min_height = -31000, max_height = 31000;
  std::optional<bool> day_toggle{};  // true by day, false by night
  bool on_map_load = false;          // once, when a map block is loaded for the first time
  engine::Slot<void(Mob&, engine::Vec3)> on_spawn{};
  int herd = 0;                // so many more of it, at most, near by; one in four a child
  engine::Names herd_nodes{};  // where those stand; none: on `nodes`
  bool herd_level = false;     // whoever comes to the same place stands there, not above
};
void spawn(engine::Server& server, const SpawnRule& rule);

struct AddOptions {
  std::string_view name;
  bool child = false, ignore_count = false;
  std::optional<std::string> owner{}, nametag{};
  std::vector<std::string> texture{};
};
/// None when there are enough, or nobody is there to see it.
Mob* add_mob(engine::Server& server, engine::Vec3 pos, const AddOptions& options);
/// Where one of the kind fits in, or nothing.
std::optional<engine::Vec3> can_spawn(const engine::Server& server, engine::Vec3 pos, std::string_view name);

// ---- Eggs and catching: eggs.cpp

struct Egg {
  std::string_view name, description, image;
  bool overlay = false, no_creative = false, can_spawn_protect = false;
};
void register_egg(engine::Server& server, const Egg& egg);
/// True when the click was used.
bool capture_mob(Mob& mob, engine::Player& clicker, const CaptureChances& chances, bool force_take = false,
                 std::string_view replacewith = {});
void force_capture(Mob& mob, engine::Player& clicker);

// ---- Meals, runes and names: taming.cpp

bool feed_tame(Mob& mob, engine::Player& clicker, int feed_count, bool breed, bool tame = true);
bool protect(Mob& mob, engine::Player& clicker);
/// Creatures and eggs of an old name become those of a new one.
void alias_mob(engine::Server& server, std::string_view old_name, std::string_view new_name);

// ---- Shots and blasts: arrows.cpp

class Arrow : public engine::Entity {
 public:
  Arrow();
  void set_box(const engine::Box& box) { properties.collisionbox = box; }
  std::optional<double> rotate;  // degrees; none: it keeps its yaw
  double velocity = 1, lifetime = 4.5;
  int drop = 0;  // 1 in so many leave `drop_item`, else itself, where they hit a node
  std::string_view drop_item, tail_texture;
  double tail_size = 5, expire = 0.25;
  virtual void hit_player(engine::Player&) {}
  virtual void hit_mob(const engine::ObjectRef& mob) { hit_object(mob); }
  virtual void hit_object(const engine::ObjectRef&) {}
  virtual void hit_node(engine::Vec3 /*pos*/, engine::Pos /*node*/) {}
  /// A blow of so much to whoever was hit, by the arrow.
  void strike(const engine::ObjectRef& victim, double damage, std::string_view group = "fleshy");

  engine::ObjectRef homing_target;
  double timer = 0;
  engine::MoveResult moveresult;
  void on_activate(const std::string& staticdata, double dtime_s) override;
  void on_step(double dtime, const engine::MoveResult& moved) override;
  bool on_punch(const engine::Punch&) override { return true; }
};

/// An explosion that breaks nodes where it may, and hurts whoever is near in any case.
void boom(engine::Server& server, engine::Vec3 pos, double radius, double damage_radius, const Sounds& sounds = {});
void safe_boom(engine::Server& server, engine::Vec3 pos, double radius, const Sounds& sounds = {});

// ---- Riding: mounts.cpp

void attach(Mob& mob, engine::Player& player);
void detach(engine::Player& player);
void drive(Mob& mob, std::string_view moving_anim, std::string_view stand_anim, bool can_fly, double dtime);
void fly(Mob& mob, double speed, bool shoots, std::string_view arrow, std::string_view moving_anim,
         std::string_view stand_anim);

/// A node of the group `on_sound` that hears.
struct HearingNode {
  engine::Slot<void(engine::Pos, const HeardSound&)> on_sound;
};

// ---- Helpers

struct Burst {
  int amount = 1;
  std::string_view texture = "critterkit_tnt_smoke.png";
  double min_size = 0.5, max_size = 1, radius = 2, gravity = -10;
  int glow = 0;
  std::optional<bool> fall{};  // true: none go down at first, false: all go up
};
void effect(engine::Server& server, engine::Vec3 pos, const Burst& burst);
/// Whether a name is in a list, or in one of its groups.
bool check_for(const engine::Content& content, std::string_view name, const engine::Names& list);
void add_eatable(engine::Server& server, std::string_view item, int hp, int ftype = 2);

/// The settings, as they were at the start, and what is counted.
struct Critterkit : engine::Package {
  bool creative_mode = false, enable_damage = false, spawns = true, only_peaceful_mobs = false, disable_blood = false;
  bool hit_effect = false, drop_items = true, griefing = true, spawn_protected = true;
  bool spawn_monster_protected = true, remove_far_mobs = true, area_spawn = false, peaceful_player = false;
  bool smooth_rotate = true, height_fix = false, log_spawn = false, infotext = true, pathfinding_enable = true;
  bool attack_velmora = false, disable_damage_kb = false, can_hear = true, can_hear_node = false;
  double difficulty = 1, max_objects_per_block = 99, nospawn_range = 12, active_limit = 0, chance_multiplier = 1;
  double node_timer_interval = 0.25, main_timer_interval = 1;
  double stuck_timeout = 3, stuck_path_timeout = 5, max_jump = 4, max_drop = 6, searchdistance = 16;
  std::string pathfinding_algorithm;
  double counting_radius = 128;

  /// By kind: the most that are wanted around.
  std::map<std::string, int, std::less<>> spawning_mobs;
  int active = 0;
  std::array<int, 4> awake{};  // by type
  bool at_limit() const { return active_limit > 0 && active >= active_limit; }
  bool is_creative(const engine::Server& server, std::string_view player) const;
  /// True refuses a spawn.
  engine::Slot<bool(engine::Pos, const engine::Node&, std::string_view name)> spawn_abm_check;
  engine::ContentId fallback_node = engine::kAir, node_snow = engine::kAir;
  /// Nodes by what they are to creatures; there once the first of these has woken.
  engine::NodeSet water, lava, fire, liquid, trees, fences;  // fences: gates and walls, too
  std::map<std::string, Kind, std::less<>> kinds;
  bool loyal_kinds = false;                                        // there are some that stand by their owner
  std::set<std::string, std::less<>> listeners;                    // kinds that hear
  std::map<std::string, engine::ObjectRef, std::less<>> naming;    // by player: whom their form will name
  std::map<std::string, engine::ObjectRef, std::less<>> dressing;  // and whom the reset stick's will dress
  double mount_harm_timer = 0;                                     // one for all mounts that wade
  /// Packages whose animals come by rules of the operator's own.
  std::set<std::string, std::less<>> custom_spawn;
  std::vector<std::shared_ptr<const void>> kept;  // texts that kinds point to
};

void init(engine::Server& server);

// What `init` calls, in this order.
void register_facts(engine::Server& server);    // facts.cpp: what is told of kinds
void register_hearing(engine::Server& server);  // hearing.cpp: `clear_mobs`, too
void register_marker(engine::Server& server);   // targets.cpp: what `go_to` goes to
void register_taming(engine::Server& server);   // taming.cpp: the name's form
void register_items(engine::Server& server);    // items.cpp
void register_spawner(engine::Server& server);  // spawner.cpp

}  // namespace critterkit
