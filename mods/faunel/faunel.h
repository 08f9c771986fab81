#pragma once
// Farm and wild animals, on the mob engine. They have a gender, grow up, eat out of the hand, breed, and can be led,
// netted and named.

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/engine.h"
#include "velmora/velmora.h"

namespace faunel {

// ---- What a kind is made of

/// What it likes to eat: lists that are filled when all packages have loaded.
enum class Food { none, wheat, seeds, crops, bear };

/// The head bone, and where the head is: so far ahead of the feet and above them.
struct Head {
  engine::Vec3 offset{};
  double pitch_correction = 0;  // degrees
  double pivot_h = 0.5, pivot_v = 0.5;
  std::string_view bone = "Head.CTRL";
};
struct Turf {
  std::string_view node, eaten;
};
inline constexpr Turf kTurfs[] = {{"default:dirt_with_grass", "default:dirt"},
                                  {"default:dry_dirt_with_dry_grass", "default:dry_dirt"}};

class Animal : public velmora::Mob {
 public:
  Animal();
  Animal(const Animal&);
  ~Animal() override;

  velmora::Textures male_textures, female_textures, child_textures;
  std::string_view child_mesh;
  Food food = Food::none;
  Head head_data;
  bool has_head = false;  // that turns to players
  bool is_herding_mob = false, is_skittish_mob = false;
  bool flee_puncher = false, warn_before_attack = false;
  bool catch_with_lasso = false, catch_with_net = true;
  bool assist_owner = false;  // minds whom its owner strikes
  bool attacks_players = false, uses_boids = false, idle_in_water = false;
  bool tames = false, breeds = true;  // what the fifth meal does
  engine::Names attack_list;
  std::span<const Turf> consumable_nodes;  // what it grazes
  int birth_count = 1;

  // Memory
  std::string gender = saved(gender, "gender");
  double growth_scale = saved(growth_scale, "growth_scale", 1);  // tenths, from 0.7 on
  double breeding_cooldown = saved(breeding_cooldown, "breeding_cooldown");
  double trust_cooldown = saved(trust_cooldown, "trust_cooldown");
  int64_t last_active = saved(last_active, "_last_active");  // wall time
  std::string owner = saved(owner, "owner");
  std::string order = saved(order, "order", "wander");
  std::string nametag = saved(nametag, "nametag");
  engine::Table trust = saved(trust, "trust");                       // a number for each player
  bool collected = saved(collected, "collected");                    // milked or shorn, until it grazes
  engine::Value lassod_to = saved(lassod_to, "_lassod_to");          // a player's name or a post's place
  engine::Value lasso_origin = saved(lasso_origin, "lasso_origin");  // the same, as it was kept once

  // As of now
  bool breeding = false;
  int feed_no = 0;
  engine::ObjectRef puncher, rider, owner_target;

  bool is_young() const { return growth_scale < 0.75; }
  bool is_grown() const { return growth_scale > 0.95; }

  // What a kind adds
  virtual void on_grown() {}                         // adult, at 0.8
  virtual void add_child(const engine::ObjectRef&);  // one, with this mate
  virtual void on_eat_drop(const engine::ItemStack&) {}
  /// After feeding and naming have had their turn. True when the click was used.
  virtual void use(engine::Player& /*clicker*/) {}
  virtual void animal_step(double /*dtime*/) {}
  /// Where it roosts, whether it is there, and what it does then.
  virtual std::optional<engine::Pos> home() const { return {}; }
  virtual bool is_home() const { return false; }
  virtual void roost() { velmora::action_idle(*this, 1); }
  /// Its animation for a catch so many tenths of a node away.
  virtual std::string_view tongue(int /*tenths*/) const { return {}; }

  // Life: animal.cpp
  void initialize_api();
  void feel_time();  // cooldowns
  void do_growth(double interval);
  void random_sound();
  bool feed(engine::Player& clicker);
  void add_trust(const std::string& player, int amount = 1);
  int trust_in(const std::string& player) const;
  bool set_nametag(engine::Player& clicker);
  void protect_from_despawn();
  bool despawn_inactive_mob();
  engine::ObjectRef get_nearby_mate();

  // Head and looks: head.cpp
  void follow_with_head();
  void move_head(double yaw, double pitch);
  void rotate_to_pitch();
  engine::Vec3 head_pos() const;
  void add_food_particle(std::string_view item);

  // What is around: foraging.cpp
  engine::ObjectRef get_dropped_food(std::optional<double> radius = {}) const;
  bool eat_dropped_item(engine::ObjectRef item = {});
  std::optional<engine::Pos> find_crop() const;
  bool eat_crop(engine::Pos pos);
  bool eat_turf(engine::Pos pos);
  std::optional<engine::Vec3> find_collision(engine::Vec3 dir) const;
  void random_drop_item(std::string_view item, int chance);
  void mount(engine::Player& player, std::optional<engine::Vec3> seat = {}, engine::Vec3 rotation = {});
  /// Whom it would attack, and how much it wants to.
  double get_attack_score();

  // Ropes: lasso.cpp
  void initialize_lasso();
  void update_lasso_effects();
  void set_tie(engine::Value tie);

  bool can(std::string_view animation) const;
  void activate_func(const std::string& staticdata, double dtime_s) override;
  void step_func(double dtime, const engine::MoveResult& moved) override;
  bool death_func() override;
  bool on_unload() override { return !lassod_to.empty() || Mob::on_unload(); }
  bool on_punch(const engine::Punch& punch) override;
  void on_rightclick(engine::Actor& clicker) override;
  void on_detach_child(const engine::ObjectRef& child) override;

 private:
  void show_look();
  engine::ObjectRef watched_;  // by its head
  double head_yaw_ = 0, head_pitch_ = 0;
  engine::ObjectRef rope_, knot_;
  bool post_seen_ = false;
};

/// A young one of the kind; none when there is no room for objects there.
engine::ObjectRef add_young(engine::Server& server, std::string_view kind, engine::Vec3 pos);

// ---- Movement methods (steering.cpp): they slow down within the last node, and never arrive

velmora::Mover steer(velmora::Mob& self);             // round obstacles and what isn't safe
velmora::Mover steer_no_gravity(velmora::Mob& self);  // the same in air or water
velmora::Mover move(velmora::Mob& self);              // straight on
velmora::Mover move_no_gravity(velmora::Mob& self);
velmora::Mover fly_wide(velmora::Mob& self);  // between ground and ceiling; arrives

// ---- Actions (actions.cpp)

using Goal = std::optional<engine::Vec3>;
void action_walk(Animal& self, double time = 3, double speed_factor = 0.5, std::string_view animation = "walk",
                 Goal towards = {});
void action_swim(Animal& self, double time = 3, double speed_factor = 0.5, std::string_view animation = "swim",
                 Goal towards = {});
void action_fly(Animal& self, double time = 3, double speed_factor = 0.5, std::string_view animation = "fly",
                Goal towards = {}, double turn = 1.5);
void action_latch(Animal& self);
void action_pursue(Animal& self, engine::ObjectRef target, double timeout = 4,
                   velmora::MovementMethod method = velmora::obstacle_avoidance, double speed_factor = 0.5,
                   std::string_view animation = "walk");
void action_melee(Animal& self, engine::ObjectRef target);
void action_play(Animal& self, engine::ObjectRef target);
void action_float(Animal& self, double time, std::string_view animation);
void action_dive_attack(Animal& self, engine::ObjectRef target, double timeout = 12);

// ---- Utilities (utilities.cpp, seeking.cpp, flying.cpp), and what makes an animal want them (wishes.cpp)

void idle(Animal& self, double timeout, std::string_view animation);
void wander(Animal& self);
void seek_pos(Animal& self, engine::Vec3 pos, double timeout);
void flee(Animal& self, engine::ObjectRef from);
void attack(Animal& self, engine::ObjectRef target);
void breed(Animal& self);
void seek_crop(Animal& self);
void swim_seek_land(Animal& self);
void follow_player(Animal& self, engine::ObjectRef player);
void seek_food(Animal& self);
void fly_seek_food(Animal& self);
void tend_crop(Animal& self);
void break_vessel(Animal& self);
void catch_bug(Animal& self);
void raid_chest(Animal& self);
void swim_wander(Animal& self);
void fly_wander(Animal& self);
void fly_seek_home(Animal& self);
void fly_seek_land(Animal& self);
void eagle_attack(Animal& self, engine::ObjectRef prey);

velmora::Bid wants_to_wander(Animal& self);
velmora::Bid wants_to_flee(Animal& self);
velmora::Bid wants_to_breed(Animal& self);
velmora::Bid wants_to_attack(Animal& self);
velmora::Bid wants_to_seek_crop(Animal& self);
velmora::Bid wants_to_leave_water(Animal& self);
velmora::Bid wants_to_follow(Animal& self);
velmora::Bid wants_to_stay(Animal& self);
velmora::Bid wants_to_seek_food(Animal& self);
velmora::Bid wants_to_fly(Animal& self);
velmora::Bid wants_to_swim(Animal& self);
velmora::Bid wants_to_go_home(Animal& self);
/// For entries that come up now and then: their wish lasts while their own utility runs.
bool now_and_then(Animal& self, void (*utility)(Animal&), int chance = 8);

// ---- Helpers (head.cpp)

using velmora::correct_name;
/// By its present name.
bool wields(engine::Player& player, std::string_view item);
enum class Burst { rising, splash };
void particle_spawner(engine::Server& server, engine::Vec3 pos, std::string_view texture, Burst kind = Burst::rising);
void add_break_particle(engine::Server& server, engine::Vec3 pos);
bool has_shared_owner(const engine::ObjectRef& a, const engine::ObjectRef& b);
/// The stage of a plant `by` further on, if there is one; sets it and answers its name.
std::string grow_crop(engine::Server& server, engine::Pos pos, int by);

struct BiomeGroup {
  std::string_view name, name_kw{}, turf_kw{};
  double min_heat = 0, max_heat = 100, min_humidity = 0, max_humidity = 100;
  std::optional<int> min_height{}, max_height{};
  engine::NameList biomes{};  // filled when all packages have loaded
};

struct Faunel : engine::Package {
  bool is_day = true;
  std::map<std::string, engine::ObjectRef, std::less<>> using_lasso;  // whom a player leads
  std::string food_wheat, food_seeds, food_crops, food_bear;          // names parted by blanks
  std::map<std::string, BiomeGroup, std::less<>> registered_biome_groups;
  std::map<std::string, engine::ObjectRef, std::less<>> open_bags;  // whose saddle-bag a player looks into
  struct Effect {
    engine::Slot<void(engine::Player&)> func;
    int timer = 5;  // seconds left
  };
  std::map<std::string, Effect, std::less<>> player_effects;  // one a player
  void set_player_effect(const std::string& player, engine::Slot<void(engine::Player&)> func, int timer = 5);
};

void init(engine::Server& server);

// The package's other files
void register_biome_groups(engine::Server& server);
void register_spawning(engine::Server& server);
void register_lasso(engine::Server& server);
void register_drops(engine::Server& server);
void register_eggs(engine::Server& server);
void register_guano(engine::Server& server);
void register_tools(engine::Server& server);
void register_farm_animals(engine::Server& server);
void register_horse(engine::Server& server);
void register_pets(engine::Server& server);
void register_fliers(engine::Server& server);
void register_wild_animals(engine::Server& server);
void register_frog(engine::Server& server);
void register_guide(engine::Server& server);
void mark_crops(engine::Server& server);

/// Registers a kind with its spawn item, tinted in two colours.
template <class T>
void register_animal(engine::Server& server, std::string_view name, T example, std::string_view col1,
                     std::string_view col2) {
  server.content.register_entity(name, std::move(example));
  velmora::register_spawn_item(server, name, {.col1 = col1, .col2 = col2});
}

}  // namespace faunel
