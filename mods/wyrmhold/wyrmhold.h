#pragma once
// Dragons and wyverns, on the mob engine: they hatch, grow for a hundred days, breathe fire or ice, obey an owner and
// carry him through the air.

#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/saved_map.h"
#include "engine/engine.h"
#include "velmora/velmora.h"

namespace wyrmhold {

enum class Element { fire, ice };

/// The colours of dragons, scales, eggs and hides. A dragon's `texture_no` counts them from 1 on.
struct Color {
  std::string_view name, hex;
};
inline constexpr Color kFireColors[] = {
    {"black", "393939"}, {"bronze", "ff6d00"}, {"green", "0abc00"}, {"red", "b10000"}, {"gold", "ffa300"}};
inline constexpr Color kIceColors[] = {
    {"light_blue", "9df8ff"}, {"sapphire", "001fea"}, {"slate", "4c646b"}, {"white", "e4e4e4"}, {"silver", "c5e4ed"}};
constexpr std::span<const Color> colors(Element element) { return element == Element::fire ? kFireColors : kIceColors; }
constexpr std::string_view word(Element element) { return element == Element::fire ? "fire" : "ice"; }

/// What it utters; several rows of one name: any of them. The jaw is open for `length` seconds.
struct Call {
  std::string_view name, file;
  double gain = 1, distance = 8, length = 1;
};
struct Bone {
  engine::Vec3 pos, rot{0, 0, 1};  // the z of a tail's is a factor on its swing
};

/// What dragons and wyverns share.
class Creature : public velmora::Mob {
 public:
  Creature();
  Creature(const Creature&);
  ~Creature() override;

  // The kind's
  double max_hunger = 200;
  double full_stamina = 900;  // for flying
  std::span<const Call> calls, child_calls;
  std::span<const Bone> tail, neck;  // the last of the neck is the head
  Bone jaw;

  // Memory
  std::string owner = saved(owner, "owner");  // "": wild
  std::string stance = saved(stance, "stance", "neutral");
  std::string order = saved(order, "order", "wander");
  std::string nametag = saved(nametag, "nametag");
  bool fly_allowed = saved(fly_allowed, "fly_allowed");
  bool is_landed = saved(is_landed, "is_landed");
  std::optional<double> hunger = saved(hunger, "hunger");
  std::optional<double> flight_stamina = saved(flight_stamina, "flight_stamina");
  double alert_timer = saved(alert_timer, "alert_timer");

  // As of now; whom it is after is `target`
  engine::ObjectRef rider, passenger;      // players; riding.cpp alone writes them
  engine::ObjectRef head_tracking;         // whom its head follows
  std::vector<engine::ObjectRef> ignored;  // no new targets, for a while
  int frame_offset = 0;                    // in its animation
  double roar_anim_length = 0;             // seconds for which the jaw stays open
  double breath_timer = 0.1;               // to the next sound of its breath
  int breath_delay = 0;                    // calls of its breath to the next one that does something

  virtual double scale() const { return 1; }
  bool wild() const { return owner.empty(); }
  bool owned_by(const engine::Player& player) const { return owner == player.name(); }
  /// Gives it to somebody. It forgets whom it was after.
  void set_owner(std::string_view name);
  void set_nametag(std::string_view name);
  void set_order(std::string_view word) { order = word; }

  bool on_punch(const engine::Punch& punch) override;

  // Methods of the body: body.cpp
  std::string_view animate(std::string_view name, std::string_view transition = {}) override;
  std::optional<engine::SoundHandle> play_sound(std::string_view name) override;
  double length_of(std::string_view animation) const;  // seconds
  void tilt_to(double yaw, double rate = 5);
  virtual void set_weighted_velocity(std::optional<double> speed, engine::Vec3 dir);
  void move_head(double yaw, double pitch = 0);
  /// None: not the player's to feed. False: not food.
  std::optional<bool> feed(engine::Player& player);
  struct Head {
    engine::Vec3 pos, dir;  // where it is and where it looks for that target
  };
  Head head_towards(engine::Vec3 target) const;

  virtual void show_form(engine::Player& player) = 0;

  void on_detach_child(const engine::ObjectRef& child) override;  // riding.cpp: where every ride ends

 protected:
  /// Each step: head, jaw, tail and wings.
  void move_body(bool flies);
  /// Each second: what it says by itself.
  void speak_up(bool may);
  virtual bool is_young() const { return false; }
  virtual void eat_cooked() {}
  void wake();  // at the end of activation
  void deactivate_func(bool removal) override;

 private:
  void rotate_to_pitch(bool flies);
  void open_jaw();
  void move_tail();
  void follow_with_head();
  void flap();
  const velmora::Animation* clip_ = nullptr;
  double anim_time_ = 0;  // seconds since it began; before 0 it blends in
  int silent_ = 0;        // seconds since it was heard
  bool calls_ = false, flapped_ = false;
  double jaw_ = 0, tail_ = 0, neck_yaw_ = 0, neck_pitch_ = 0;  // as they are posed
};

class Dragon : public Creature {
 public:
  explicit Dragon(Element element);
  Dragon(const Dragon&);
  ~Dragon() override;

  const Element element;

  // Memory
  std::string dragon_id = saved(dragon_id, "dragon_id");
  int64_t copy = saved(copy, "copy");   // counts only while the record has the same
  double age = saved(age, "age", 100);  // days
  double growth_scale = saved(growth_scale, "growth_scale", 1);
  double growth_timer = saved(growth_timer, "growth_timer", 1200);  // seconds to the next day
  std::string gender = saved(gender, "gender");
  std::string eye_color = saved(eye_color, "eye_color");
  std::string wing_overlay = saved(wing_overlay, "wing_overlay");
  double attack_stamina = saved(attack_stamina, "attack_stamina", 100);
  bool attack_disabled = saved(attack_disabled, "attack_disabled");
  bool pitch_fly = saved(pitch_fly, "pitch_fly");
  engine::Value nest_pos = saved(nest_pos, "nest_pos");        // a position, or nothing
  engine::Value drop_queue = saved(drop_queue, "drop_queue");  // what is left in a body

  bool shoulder_mounted = false;

  double scale() const override { return growth_scale; }
  int growth_stage() const;  // 1 to 4
  std::string_view color() const;
  void increase_age();
  void destroy_terrain();
  /// What a grown wild one leaves, as `about` tells it.
  engine::Table usual_drops() const;
  /// Its body is as dark as the place, its eyes are not.
  void update_emission(bool force = false);
  void set_wing_color(std::string_view hex);
  /// One call for each step of breathing.
  void breathe(engine::Vec3 target);
  void show_form(engine::Player& player) override;

  void activate_func(const std::string& staticdata, double dtime_s) override;
  void step_func(double dtime, const engine::MoveResult&) override;
  bool death_func() override;
  bool on_unload() override;
  void on_rightclick(engine::Actor& clicker) override;

 private:
  bool is_young() const override { return age < 15; }
  void eat_cooked() override;
  void mend_memory();  // after a load, of what can't be
  void grow();         // each second
  void live_on();      // each second
  void set_drops();
  void ride_shoulder();
  bool drop_items();  // true: its body is empty
  int glow_ = -1, meals_ = 0;
  bool eyes_open_ = true;
  struct {
    int stage = 4;
    bool egg = false;
  } loot_;  // as it was when it last grew
};

class Wyvern : public Creature {
 public:
  Wyvern();
  void set_weighted_velocity(std::optional<double> speed, engine::Vec3 dir) override;
  void show_form(engine::Player& player) override;

  void activate_func(const std::string& staticdata, double dtime_s) override;
  void step_func(double dtime, const engine::MoveResult&) override;
  bool death_func() override;
  void on_rightclick(engine::Actor& clicker) override;
};

// ---- The registry: every fire and ice dragon, wherever it is (registry.cpp)

struct Record : engine::Saved {
  engine::Vec3 last_pos = saved(last_pos, "last_pos");
  std::string owner = saved(owner, "owner"), name = saved(name, "name");  // "": none
  std::string kind = saved(kind, "kind");                                 // the entity's name
  std::string staticdata = saved(staticdata, "staticdata");
  bool stored_in_item = saved(stored_in_item, "stored_in_item");
  int64_t copy = saved(copy, "copy");  // the dragon that carries this number is the one that counts
};

using Kinds = std::set<std::string, std::less<>>;  // of entities

struct Wyrmhold : engine::Package, engine::Saved {
  engine::Server* server = nullptr;

  // What the world keeps, each in the package's storage under its name.
  std::map<std::string, Record, std::less<>> dragons = saved(dragons, "dragons");
  std::set<std::string, std::less<>> gone = saved(gone, "gone");  // ids that were taken once
  std::map<std::string, std::string, std::less<>> aux_key_setting =
      saved(aux_key_setting, "aux_key_setting");  // "pov" or "vert_method", by player
  std::set<std::string, std::less<>> attack_blacklist = saved(attack_blacklist, "attack_blacklist");

  std::vector<engine::ObjectRef> living;  // dragons and wyverns that are awake
  /// What they hunt, filled when all kinds are known. Eggs and the like keep out of it with `is_protected`.
  Kinds fire_dragon_targets, ice_dragon_targets, wyvern_targets;
  std::string flame = "fire:basic_flame", ice = "default:ice";

  /// The dragon's record as it is at this moment, asked of the dragon itself while it is awake; null: there is none.
  Record* record(std::string_view id);
  /// The dragon that is awake; null: asleep, in an item, or no more.
  Dragon* awake(std::string_view id);
  std::string generate_id();
  void forget(std::string_view id);  // its body is empty
};

Wyrmhold& wyrmhold(engine::Server& server);
/// Places a dragon of that age; none when there is no room for it.
engine::ObjectRef spawn_dragon(engine::Server& server, engine::Vec3 pos, Element element, double age);
/// Adds one from what was kept of it, as the copy that counts from now on. The record stays as it was if that fails.
engine::ObjectRef call_dragon(engine::Server& server, engine::Vec3 pos, std::string_view id);

// ---- Breath, fire and ice (breath.cpp)

void freeze_object(engine::Server& server, const engine::ObjectRef& object);
void burn_object(engine::Server& server, const engine::ObjectRef& object);
/// Which of both that is, around somebody whom a breath has caught. None for everything else.
std::optional<Element> breath_around(const engine::Object& object);

// ---- Flight (flight.cpp)

velmora::Mover fly_simple(velmora::Mob& self);
velmora::Mover fly_pathfind(velmora::Mob& self);
/// A player around, else one of these kinds.
engine::ObjectRef find_target(const Creature& self, const Kinds& kinds);
bool shared_owner(const engine::ObjectRef& a, const engine::ObjectRef& b);
bool is_target_flying(const engine::ObjectRef& target);
/// Creatures of the mob engines, as far as they can die.
bool is_prey(const engine::EntityDef& def);
/// Of whatever remembers one: dragons, pets, mounts.
std::string owner_of(const engine::ObjectRef& object);

// ---- Actions (actions.cpp)

void action_flight_fire(Dragon& self, engine::ObjectRef target, double timeout = 12);
void action_flight_attack(Creature& self, engine::ObjectRef target, double timeout);
void action_pursue(Creature& self, engine::ObjectRef target, double timeout = 4,
                   velmora::MovementMethod method = velmora::obstacle_avoidance, double speed_factor = 0.5,
                   std::string_view animation = "walk");
void action_fly(Creature& self, engine::Vec3 pos, double timeout, double speed_factor,
                velmora::MovementMethod method = fly_simple, std::string_view animation = "fly");
void action_hover(Creature& self, double time = 3);
void action_idle_fire(Dragon& self, engine::ObjectRef target, double time);
void action_hover_fire(Dragon& self, engine::ObjectRef target, double time);
void action_takeoff(Creature& self, double height = 4);
void action_land(Creature& self);
/// Glides down, towards a place or wherever it is, until it stands.
void action_descend(Creature& self, std::optional<engine::Vec3> towards = {});
bool can_takeoff(const Creature& self, engine::Vec3 pos);
void action_slam(Dragon& self);
void action_repel(Creature& self);
void action_punch(Creature& self);

// ---- Minds (minds.cpp)

std::span<const velmora::Utility> dragon_behavior();
std::span<const velmora::Utility> wyvern_behavior();

// ---- Riding (riding.cpp)

// Utilities: it goes where its rider looks.
void mount(Dragon& self);
void wyvern_mount(Wyvern& self);

void attach_player(Creature& self, engine::Player& player);
void attach_passenger(Dragon& self, engine::Player& player);
/// Rider or passenger; whoever isn't seated stays as he is.
void detach_player(engine::Player& player);
void send_passenger_request(Dragon& self, engine::Player& player);

// ---- The guide book (libri.cpp)

/// Adds a chapter to the player's first book, if he carries one that lacks it.
void add_page(engine::Player& player, std::string_view chapter);

// ---- Gauges (forms.cpp)

inline constexpr std::string_view kGauges[] = {"health", "hunger", "stamina", "breath"};  // the last of dragons alone
/// A picture, filled as far as the creature has it.
std::string gauge(const Creature& self, std::string_view name);

// ---- Texts

using velmora::correct_name;
/// A grey line of an item's description.
inline std::string infotext(std::string_view text) { return engine::colorize("#a9a9a9", text); }

// ---- Draconic steel (steel.cpp)

/// Writes into an ingot or a tool in whose breath it was forged.
void sign(engine::Server& server, engine::ItemStack& steel, std::string_view dragon_id);

// ---- Nodes that call back

/// What a forge does when a dragon breathes at it (forge.cpp).
void forge_on_breath(engine::Server& server, engine::Pos pos, std::string_view dragon_id);

void init(engine::Server& server);

// The package's other files
void register_species(engine::Server& server);
void register_registry(engine::Server& server);
void register_loyalty(engine::Server& server);
void register_commands(engine::Server& server);
void register_forms(engine::Server& server);
void register_eggs(engine::Server& server);
void register_breath(engine::Server& server);
void register_targets(engine::Server& server);
void register_riding(engine::Server& server);
void register_nodes(engine::Server& server);
void register_forges(engine::Server& server);
void register_materials(engine::Server& server);
void register_steel(engine::Server& server);
void register_dragonbinder(engine::Server& server);
void register_libri(engine::Server& server);
void register_nests(engine::Server& server);

}  // namespace wyrmhold
