#pragma once
// The mob engine: creatures that have health and memory, choose what to do, find their way, and appear by rule.
// On it live the 18 animals of faunel (cow, horse, wolf, owl ...), the dragons and wyverns of wyrmhold, and the people
// of ninvar_mob, capeforce_mob and dreadling_mob. All other animals live on critterkit. There are two because there are
// two sorts of creatures: here each kind has a mind of its own, in which wishes outbid one another, and a body that
// steers, flies and flocks; there one state machine moves a hundred kinds that differ in their values alone.
//
//   class Hen final : public velmora::Mob {
//    public:
//     Hen() {
//       max_health = 5;
//       set_hitbox(0.15, 0.3);
//       utilities = kHenUtilities;
//     }
//     double egg_timer = saved(egg_timer, "egg_timer", 300);  // each hen's own memory
//   };
//   server.content.register_entity("farm:hen", Hen());

#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/engine.h"
#include "velmora/bid.h"

namespace velmora {

// ---- What a kind is made of: rows in constant tables, which all creatures of the kind share

/// Several of one name: each start picks one of them.
struct Animation {
  std::string_view name;
  double from = 0, to = 0;
  double speed = 30;
  double blend = 0;
  bool loop = true;
};
struct MobSound {
  std::string_view name, file;
  double gain = 1, distance = 8, fade = 1;
};
struct Drop {
  std::string_view name;
  int chance = 1;  // 1 in so many
  int min = 1, max = 2;
};
/// A look: the textures of the model's slots, parted by blanks.
using Textures = std::span<const std::string_view>;
struct Mesh {
  std::string_view file;
  Textures textures{};  // its own in place of the kind's
};

/// Drives a creature a bit further; true on arrival, after halting it.
using Mover = engine::Slot<bool(engine::Vec3 goal, double speed_factor)>;
/// Makes a mover for one creature. Those of this package stand below.
using MovementMethod = Mover (*)(Mob&);

struct Target {
  bool alive = false, in_sight = false;
  engine::Vec3 pos;  // its height rounded
};

/// A creature. What stands first is the kind's to set in its constructor; the rest is kept by this class.
class Mob : public engine::Entity {
 public:
  Mob();
  Mob(const Mob&);
  ~Mob() override;

  double max_health = 20;
  double max_breath = 30;        // seconds under water or in stone; 0: never suffocates
  double fire_resistance = 0.5;  // shares of the damage that do nothing
  double fall_resistance = 0;
  double max_fall = 3;  // nodes from which on a fall hurts, and within which it wants ground; 0: any fall is fine
  double damage = 2;    // of its own punch
  double speed = 4, turn_rate = 5;
  double tracking_range = 16;
  double liquid_submergence = 0.25, liquid_drag = 1;
  double util_timer = 1;       // seconds between two looks at its utilities
  bool fancy_collide = false;  // pushes apart from others
  bool is_protected = false;   // `hurt` and `heal` do nothing
  int max_boids = 7;
  std::optional<double> boid_seperation;
  engine::Groups armor_groups{"fleshy=100"};
  engine::Names immune_to, follow;  // items, and `group:x` for `follow`
  std::span<const Utility> utilities;
  std::span<const Animation> animations;
  std::span<const MobSound> sounds;  // "hit" is there without a row
  std::span<const Drop> drops;
  std::span<const Mesh> meshes;
  Textures textures;
  /// Half its width, and its height; sets the collision box.
  void set_hitbox(double width, double height);

  // Memory, which outlasts an unload: these, and whatever a kind declares with `saved`.
  double active_time = saved(active_time, "active_time");        // seconds
  double despawn_after = saved(despawn_after, "despawn_after");  // seconds of active time; 0: never
  bool despawning = saved(despawning, "_despawn");               // gone when it wakes the next time
  std::optional<double> breath = saved(breath, "_breath");       // seconds; none: not activated yet
  double hp = 0;                                                 // 0 and less is dead
  int texture_no = 0, mesh_no = 0;                               // from 1 on; 0: not chosen

  // As of this step.
  double dtime = 0;  // since it was last asked: longer than a step for a utility with a delay
  double width = 0.5, height = 1;
  double last_yaw = 0;
  engine::Vec3 stand_pos;                       // a little above its feet
  engine::ContentId stand_node = engine::kAir;  // there, looked up every sixth step
  bool in_liquid = false, touching_ground = false;
  const engine::MoveResult* moveresult = nullptr;  // only within a step
  engine::ObjectRef target;                        // whom it is after, for others to see
  std::string_view anim;                           // the animation that plays

  // What a kind does of its own.
  /// At the end of activation; not for one that despawns then.
  virtual void activate_func(const std::string& /*staticdata*/, double /*dtime_s*/) {}
  /// Every step while it lives.
  virtual void step_func(double /*dtime*/, const engine::MoveResult&) {}
  /// Every step while it is dead. False: dying means nothing to this kind, it goes on.
  virtual bool death_func() { return false; }
  virtual void deactivate_func(bool /*removal*/) {}
  virtual void vitals();   // falls, suffocation, fire, cramming
  virtual void physics();  // liquids, crowds, friction
  /// For kinds with physics of their own: floating, drag and gravity.
  void default_water_physics();
  /// Plays an animation, then `transition` once it is over. Answers what plays now; "" when there is no such one.
  virtual std::string_view animate(std::string_view name, std::string_view transition = {});
  bool animation_is(std::string_view name) const { return anim == name; }
  virtual std::optional<engine::SoundHandle> play_sound(std::string_view name);

  // Utilities: what it does. The one that wants most runs until it is done or another one wants at least as much.
  /// The running utility's work, called until it is done.
  void set_utility(engine::Slot<Progress()> work);
  template <class M, class... P>
  bool utility_is(void (*start)(M&, P...)) const {
    return utility_.bid.is(start);
  }
  bool has_utility() const { return bool(utility_.bid); }
  /// Starts one, whatever runs; its score stays that of the one before.
  template <class M, class... P>
  void initiate_utility(void (*start)(M&, P...), std::type_identity_t<P>... args) {
    start_utility(Bid(0, start, args...));
  }
  /// Starts one that is wanted at least as much as the one that runs.
  bool try_initiate_utility(const Bid& bid);
  double utility_score() const { return utility_.score; }
  void set_utility_score(double score) { utility_.score = score; }
  void clear_utility() { utility_ = {}; }

  // Actions: the small pieces that utilities are made of. One runs after its utility until it answers true.
  void set_action(engine::Slot<bool()> action);
  bool has_action() const { return action_ != nullptr; }
  void clear_action();

  // Motion. While a utility with a delay runs, turns and velocities are kept up in the steps between.
  /// Drives it towards a goal; true on arrival. The method is looked at only when nothing drives it yet.
  bool move_to(engine::Vec3 goal, MovementMethod method, double speed_factor = 0.5);
  /// Notes where it is going, how and how fast. Moves nothing by itself.
  void move(engine::Vec3 goal, MovementMethod method, double speed_factor = 1, std::string_view animation = {});
  /// Forgets goal, path and flock; its velocity fades.
  void halt();
  void turn_to(double yaw, double rate = 5);
  void set_gravity(double gravity = -9.8) { movement.gravity = gravity; }
  void set_forward_velocity(double speed);
  void set_vertical_velocity(double speed);
  void apply_knockback(engine::Vec3 dir, double power = 6);

  // Health.
  void hurt(double n);
  void heal(double n);
  void indicate_damage();
  void punch_target(const engine::ObjectRef& target);
  bool is_alive() const { return hp > 0; }

  // Looks.
  void set_scale(double factor);  // of the kind's size
  void fix_attached_scale(const engine::ObjectRef& parent);
  /// Shows a variant, from 1 on; false when there is none.
  bool set_texture(int variant, Textures textures);
  bool set_texture(int variant) { return set_texture(variant, textures); }
  void set_mesh(int variant = 0);  // 0: the remembered one, else any

  // Perception.
  /// True in the step in which its active time passes a multiple of n whole seconds.
  bool timer(double n) const;
  engine::Vec3 get_center_pos() const;
  /// Within `size` of its middle, or in its own box.
  bool pos_in_box(engine::Vec3 pos, std::optional<double> size = {}) const;
  bool follows(const engine::ItemStack& item) const;
  bool follows_wielded_item(engine::Player* player) const;
  Target get_target(const engine::ObjectRef& target) const;
  engine::Vec3 get_wander_pos(int min_range, int max_range, std::optional<engine::Vec3> dir = {}) const;
  engine::Vec3 get_wander_pos_3d(int min_range, int max_range, std::optional<engine::Vec3> dir = {},
                                 std::optional<double> vert_bias = {}) const;
  /// No fire there, no liquid unless ignored, and ground within `max_fall`.
  bool is_pos_safe(engine::Vec3 pos, bool ignore_liquid = false) const;
  /// Living creatures and players around, by id; within its tracking range, at least 8, unless said.
  std::vector<engine::ObjectRef> nearby_objects(std::optional<double> radius = {}) const;

  /// What `halt` forgets, gravity apart.
  struct Movement {
    double gravity = -9.8;
    std::optional<engine::Vec3> goal;  // this and the next three as `move` noted them
    MovementMethod method = nullptr;
    double speed = 0;
    std::string_view animation;
    std::shared_ptr<const Mover> mover;
    std::optional<double> forward, vertical, yaw;  // kept up while a utility has a delay
    double turn_rate = 5;
    std::vector<engine::ObjectRef> boids;
  };
  Movement movement;
  double step_delay = 0;  // of the running utility
  /// A search under way, kept by whoever searches.
  std::shared_ptr<struct PathSearch> path_search;

  void on_activate(const std::string& staticdata, double dtime_s) override;
  void on_step(double dtime, const engine::MoveResult& moved) override;
  std::string get_staticdata() const override;
  bool on_unload() override;
  void on_deactivate(bool removal) override;

 private:
  struct Running {
    Bid bid;
    std::shared_ptr<const engine::Slot<Progress()>> work;
    double score = 0;
    int entry = -1;  // in `utilities`
    double step_delay = 0;
  };
  struct Entry {
    Bid last;  // what it wanted last
    double cooldown = 0;
  };
  struct Transition {
    std::string_view parent, child;
    double left = 0;
  };
  void measure();
  void choose_looks();
  void keep_moving();
  void execute_utilities();
  void choose_utility();
  void start_utility(Bid bid);
  void turn(double yaw, double rate);
  double harm_by_surroundings(engine::Vec3 pos);
  void suffer_crowd(engine::Vec3 pos);
  void push_apart();
  engine::Vec3 facing();

  Running utility_;
  std::vector<Entry> entries_;
  double countdown_ = 0;  // to the next run of a utility with a delay
  std::shared_ptr<const engine::Slot<bool()>> action_;
  double faced_yaw_ = 0;
  engine::Vec3 facing_{0, 0, 1};
  bool swims_ = false;
  int look_down_ = 0;  // steps until `stand_node` is looked up again
  std::optional<double> fall_start_;
  std::optional<std::string> untinted_;
  std::optional<Transition> transition_;
};

/// What `on_punch` does with a blow: damage, a push, wear and sounds.
void basic_punch_func(Mob& self, const engine::Punch& punch);
void drop_items(Mob& self);
/// A utility: it falls over, and soon only smoke and what it drops are there.
void die(Mob& self);

/// For movers that think again only now and then: runs out once an interval.
struct Countdown {
  double left = 0;
  bool over(double dtime, double interval) {
    left = left > 0 ? left - dtime : interval;
    return left <= 0;
  }
};

// ---- Movement methods (movement.cpp)

Mover pathfind_theta(Mob& self);  // along a path that bends only where it must
Mover pathfind(Mob& self);        // along a path from cell to cell
Mover steer_small(Mob& self);
Mover steer_large(Mob& self);
Mover walk_simple(Mob& self);  // straight on
Mover context_based_steering(Mob& self);
Mover obstacle_avoidance(Mob& self);

// ---- Actions

/// Moves to a place; over on arrival, after `timeout` seconds, or when the place isn't safe.
void action_move(Mob& self, engine::Vec3 goal, double timeout = 4, MovementMethod method = obstacle_avoidance,
                 double speed_factor = 0.5, std::string_view animation = "walk");
void action_idle(Mob& self, double time = 1, std::string_view animation = "stand");
void action_fallover(Mob& self);

// ---- The world as creatures see it. What isn't loaded is free, unless said

/// Solid for creatures: covers lower than 0.26, such as snow, are not; unknown nodes are.
bool is_walkable(const engine::World& world, engine::Pos pos);
inline bool is_walkable(const engine::World& world, engine::Vec3 pos) { return is_walkable(world, round_pos(pos)); }
bool is_liquid(const engine::World& world, engine::Vec3 pos);
/// The top of its first box above the cell's floor; 1 for all but node boxes.
double get_node_height(const engine::ItemDef& def);
/// The cell to stand in near a place, at most `range` up or down; the last one looked at when there is none.
engine::Pos get_ground_level(const engine::World& world, engine::Vec3 pos, int range = 2);
/// Whether a body fits, by upright rays.
bool is_pos_moveable(const engine::Server& server, engine::Vec3 pos, double width, double height);
/// Whether a body doesn't fit, by cells; what isn't loaded blocks.
bool is_blocked(const engine::World& world, engine::Vec3 pos, double width, double height);
struct Ray {
  bool clear = true;
  double distance = 0;
  engine::Vec3 pos;  // what it met, or its end
};
/// To the first solid node. With `water`, a liquid that is solid counts, too.
Ray fast_ray_sight(const engine::Server& server, engine::Vec3 from, engine::Vec3 to, bool water = false);
double sensor_floor(const Mob& self, double range, bool water = false);
double sensor_ceil(const Mob& self, double range, bool water = false);

bool is_alive(const engine::ObjectRef& object);
engine::Player* get_nearby_player(const Mob& self, std::optional<double> range = {});
std::vector<engine::Player*> get_nearby_players(const Mob& self, std::optional<double> range = {});
engine::ObjectRef get_nearby_object(const Mob& self, const engine::NameList& names, std::optional<double> range = {});
std::vector<engine::ObjectRef> get_nearby_objects(const Mob& self, const engine::NameList& names,
                                                  std::optional<double> range = {});

// ---- Appearing by rule

struct SpawnRule {
  double chance = 3000, interval = 30;
  int min_height = 0, max_height = 128;
  double min_time = 0, max_time = 24000;  // of day; reversed: over midnight
  int min_light = 1, max_light = 15;
  int min_group = 1, max_group = 4;
  bool block_protected_spawn = false;
  engine::NameList biomes;  // beginnings of them count, too; none: all
  engine::NameList nodes = "group:soil group:stone", neighbors = "air";
  bool spawn_on_load = false;   // for other packages' own use
  bool spawn_in_nodes = false;  // in the node's own cell, else above it
  int spawn_cap = 5;            // more of the kind around, and no more come
};
/// The rule that is kept: until loading ends its biomes may still be filled.
SpawnRule& register_abm_spawn(engine::Server& server, std::string_view name, SpawnRule rule);
/// The older form, which brings more of them, and none in the dark.
struct MobSpawn {
  double chance = 5;
  int min_height = 0, max_height = 128;
  double min_time = 0, max_time = 24000;
  int min_light = 6, max_light = 15;
  int min_group = 1, max_group = 4;
  engine::NameList biomes, nodes = "group:soil group:stone";
  bool spawn_on_gen = false;
};
SpawnRule& register_mob_spawn(engine::Server& server, std::string_view name, const MobSpawn& spawn);
/// Adds one as a rule does, with whatever goes with its coming; none when it didn't stay.
engine::ObjectRef add_wild(engine::Server& server, const std::string& name, engine::Vec3 pos);
/// After each creature that a rule brings.
void register_on_spawn(engine::Server& server, std::string_view name, engine::Slot<void(Mob&, engine::Vec3 pos)> func);

// ---- Spawn items

/// For players: `farm:grizzly_bear` is Grizzly Bear.
std::string correct_name(std::string_view name);
/// The kind of whoever is in a net, a crate or a dragonbinder; "" when nobody is.
std::string_view caught_in(const engine::ItemStack& holder);
struct SpawnItem {
  std::string_view col1{}, col2{};  // hexadecimal, without #
  std::string inventory_image{};    // else a crystal in these colours
  std::string description{}, itemstring{};
  bool antispam = false;  // not where one of the kind stands already
  bool consume_in_creative = false;
  engine::Slot<void(Mob&, engine::Actor* placer)> on_spawn{};
};
/// The item, for whatever else is to be set.
engine::ItemDef& register_spawn_item(engine::Server& server, std::string_view name, SpawnItem item);
/// The older form: never opens what it is used on, and goes by the whole server's creative mode.
engine::ItemDef& register_spawn_egg(engine::Server& server, std::string_view name, std::string_view col1,
                                    std::string_view col2, std::string inventory_image = {});

// ---- Obstacles (obstacles.cpp)

/// The first solid node ahead that the creature can't step over, looked for in rings of its own size.
std::optional<engine::Vec3> get_collision(const Mob& self, std::optional<engine::Vec3> dir = {}, int range = 4);
/// Which way past what `get_collision` finds; none when the way is free.
std::optional<engine::Vec3> get_avoidance_dir(const Mob& self);
/// The obstacle in a single cell: one node higher when it is a step and no wall.
std::optional<engine::Vec3> get_collision_single(const engine::World& world, engine::Vec3 pos);
/// Up (above 0) or down to the middle between floor and ceiling, judged with its feet at `pos`.
double get_avoidance_lift(const Mob& self, engine::Vec3 pos, double range = 1);
/// The same between the bed of its water and the surface.
double get_avoidance_lift_aquatic(const Mob& self, engine::Vec3 pos, double range = 1);

// ---- Context steering (steering.cpp)

/// How good and how bad a direction is.
struct Context {
  double interest = 0, danger = 0;
};
/// Judges one direction for what lies along it; answers what it was given when that is nothing.
using ContextFunc = Context (*)(const Mob& self, engine::Vec3 goal, engine::Vec3 dir, Context given, double range);
Context get_context_default(const Mob& self, engine::Vec3 goal, engine::Vec3 dir, Context given, double range);
Context get_context_large(const Mob& self, engine::Vec3 goal, engine::Vec3 dir, Context given, double range);
Context get_context_small(const Mob& self, engine::Vec3 goal, engine::Vec3 dir, Context given, double range);
Context get_context_small_aquatic(const Mob& self, engine::Vec3 goal, engine::Vec3 dir, Context given, double range);
/// The unit direction to take to a goal, bent around obstacles; zero at the goal itself.
engine::Vec3 calc_steering(const Mob& self, engine::Vec3 goal, ContextFunc context = get_context_default,
                           double range = 2);
/// The same with the context that suits the creature's size.
engine::Vec3 get_context_steering(const Mob& self, engine::Vec3 goal, double range, bool water = false);

// ---- Flocks (flocking.cpp)

/// Others of its kind that it flies or swims with, at most `max_boids`, each once. Kept in `movement.boids`.
const std::vector<engine::ObjectRef>& get_boid_cached(Mob& self);
/// The way of its flock; none with fewer than two others.
std::optional<engine::Vec3> get_boid_dir(Mob& self);
/// The older pair. The flock includes the creature itself.
std::vector<engine::ObjectRef> get_boid_members(engine::Server& server, engine::Vec3 pos, double radius,
                                                std::string_view name);
struct BoidAngle {
  double yaw = 0, vertical = 0;
};
std::optional<BoidAngle> get_boid_angle(Mob& self, std::optional<std::vector<engine::ObjectRef>> boids = {},
                                        double radius = 4);

// ---- Path search. Works for a set time a call; ask again with the same goal until there is a path

/// Cells from the start on. Empty: still searching, or there is none.
using Path = std::vector<engine::Pos>;

namespace pathfinder {  // pathfinding.cpp
enum class Gait { walk, climb, fly, swim };
/// From cell to cell.
Path find_path(Mob& self, engine::Vec3 start, engine::Vec3 goal, Gait gait = Gait::walk);
/// Only the cells where the way bends.
Path find_path_theta(Mob& self, engine::Vec3 start, engine::Vec3 goal, Gait gait = Gait::walk);
}  // namespace pathfinder

/// For a body that may be larger than the creature.
struct PathBody {
  double width = 0.5, height = 1;
  int max_open = 100;  // cells under consideration at a time
  bool climb = false, fly = false, swim = false;
};
Path find_path(Mob& self, engine::Vec3 start, engine::Vec3 goal, const PathBody& body);  // find_path.cpp
Path find_lvm_path(Mob& self, engine::Vec3 start, engine::Vec3 goal, const PathBody& body);
Path find_theta_path(Mob& self, engine::Vec3 start, engine::Vec3 goal, const PathBody& body);

// ---- The package

struct Velmora : engine::Package {
  /// The health of creatures that are no `Mob`, for `is_alive`; whoever has such ones wraps it.
  engine::Slot<double(const engine::Entity&)> health_of;
  double a_star_alloted_time = 500, theta_star_alloted_time = 700;  // microseconds a call
  std::map<std::string, std::shared_ptr<SpawnRule>, std::less<>> registered_mob_spawns;
  std::map<std::string, std::vector<engine::Slot<void(Mob&, engine::Vec3 pos)>>, std::less<>> registered_on_spawns;
};

void init(engine::Server& server);

}  // namespace velmora
