#pragma once
// Villagers: they have a pack, a job, a home and a day of their own. A job is an ordinary function that walks, digs and
// places, and takes as many steps as it needs:
//
//   void cut_wood(Villager& self) {
//     if (self.go_to(trunk) == Failure::none) self.dig(trunk);
//   }
//   register_job(server, "hamletry:job_woodcutter", {.description = "woodcutter", .jobfunc = cut_wood});

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/engine.h"

namespace hamletry {

using engine::Actor;
using engine::Form;
using engine::Inventory;
using engine::ItemDef;
using engine::ItemStack;
using engine::Node;
using engine::ObjectRef;
using engine::Player;
using engine::Pointed;
using engine::Pos;
using engine::Server;
using engine::Slot;
using engine::Table;
using engine::Value;
using engine::Vec3;

class Villager;
struct Hamletry;

inline constexpr std::string_view kSelfEmployed = "hamletry:self_employed";  // the owner of those who work for nobody
inline constexpr std::string_view kMarker = "hamletry:building_marker";
inline constexpr std::string_view kSceptre = "hamletry:commanding_sceptre";

/// Why a villager couldn't do a thing.
enum class Failure { none, no_path, too_far, not_in_inventory, blocked, protected_, dig_fail };
std::string_view failure_text(Failure failure);

struct Job {
  std::string description{}, long_description{}, inventory_image{};
  Slot<void(Villager&)> jobfunc{};  // one pass of work, again and again
  // The older form: `on_step` is the pass.
  Slot<void(Villager&)> on_start{}, on_step{}, on_stop{}, on_pause{}, on_resume{};
};
struct Egg {
  std::string description{}, inventory_image{}, product_name{};
};
struct VillagerKind {
  int hp_max = 20;
  double weight = 20;  // how fast he falls, in nodes per second squared; also how he jumps and sinks
  std::string mesh{};
  std::vector<std::string> textures{};
  std::string egg_image{};
};
/// All of them while packages load. A job's item gives it to a villager.
void register_job(Server& server, const std::string& name, Job job);
void register_egg(Server& server, const std::string& name, Egg egg);
void register_villager(Server& server, const std::string& name, VillagerKind kind);

/// A range of frames of the villagers' mesh.
struct Frames {
  double first = 0, last = 0;
};
inline constexpr Frames STAND{0, 79}, LAY{162, 166}, WALK{168, 187}, MINE{189, 198}, WALK_MINE{200, 219}, SIT{81, 160};

/// How far a search for work goes: so far to the sides, up to `y` above, and down as `lowest` says.
struct Range {
  int x = 10, y = 3, z = 10;
  std::optional<int> h{};
  int lowest() const { return h.value_or(y > 3 ? 2 : 0) - y; }
};

/// The places that a villager knows.
struct Places : engine::Saved {
  std::optional<Vec3> home_pos = saved(home_pos, "home_pos");  // outside the door
  std::optional<Vec3> bed_pos = saved(bed_pos, "bed_pos");
  std::optional<Vec3> chest_pos = saved(chest_pos, "chest_pos");
  std::optional<Vec3> food_pos = saved(food_pos, "food_pos");
  std::optional<Vec3> tools_pos = saved(tools_pos, "tools_pos");
  std::optional<Vec3> storage_pos = saved(storage_pos, "storage_pos");
  std::optional<Vec3> job_pos = saved(job_pos, "job_pos");
};

using ItemTest = std::function<bool(const ItemStack&)>;

/// What a dig is after.
struct Dig {
  bool collect_drops = false;
  std::string_view wanted{};  // only while this stands there; none: whatever does when he begins
  bool overhead = false;      // however high above him
};

class Villager : public engine::Entity, public Actor {
 public:
  Villager();
  Villager(const Villager&);
  ~Villager() override;

  double weight = 20;  // the kind's

  // Kept with him.
  std::string product_name = saved(product_name, "product_name");
  int manufacturing_number = saved(manufacturing_number, "manufacturing_number", -1);
  std::string nametag = saved(nametag, "nametag");
  std::string owner_name = saved(owner_name, "owner_name");
  bool pause = saved(pause, "pause");
  Table job_data = saved(job_data, "job_data");
  std::string state_info = saved(state_info, "state_info", "I am doing nothing particular.");
  Places pos_data = saved(pos_data, "pos_data");

  // Until he is unloaded.
  std::string inventory_name;  // his pack's
  std::string disp_action = "inactive\nNo job";
  std::string new_job;  // an item for the job slot
  std::string village_name;
  std::string job_state;  // of jobs that are made of states
  Pos destination;
  std::vector<Pos> path;  // the cells that he still goes through
  double dtime = 0.1;     // of this step

  // His pack: "main" 16, "job" 1 and "wield_item" 1.
  Inventory& pack();
  /// The name of his job's item; "" for none.
  std::string get_job_name();
  const Job* get_job();
  ItemStack get_wield_item_stack() { return pack().get_stack("wield_item", 1); }
  void set_wield_item_stack(ItemStack stack) { pack().set_stack("wield_item", 1, std::move(stack)); }
  /// Takes the first stack of the pack that passes into the hand; what was there takes its slot.
  bool move_main_to_wield(const ItemTest& test);
  bool has_item_in_main(const ItemTest& test);
  bool has(const ItemTest& test) { return test(get_wield_item_stack()) || has_item_in_main(test); }

  // Looking around.
  bool is_enemy(const ObjectRef& /*object*/) const { return false; }
  struct NearPlayer {
    Player* player = nullptr;
    Vec3 pos;
    double distance = 0;
  };
  NearPlayer get_nearest_player(double range);
  ObjectRef get_nearest_enemy(double range);
  ObjectRef get_nearest_item_by_condition(const ItemTest& test, double range);
  /// The cell before him, or behind him; at a slant the one beyond the corner.
  Pos get_front() const { return cell_towards(1); }
  Pos get_back() const { return cell_towards(-1); }
  bool is_near(Vec3 pos, double distance) const;
  /// Whether he may change nothing there.
  bool is_protected(Pos pos) const;
  /// The cell that he stands in.
  Pos standing_at() const;

  // Moving.
  void set_animation(Frames frames);
  void set_yaw_by_direction(Vec3 direction);
  /// Goes that way until told else, also when he has run into something.
  void walk(Vec3 velocity);
  void halt() { walk({}); }
  void change_direction(Vec3 towards);
  void change_direction_randomly();
  bool jump();
  /// Once a step while he goes: jumps on steps, opens doors, and turns away from fences unless they don't matter.
  void handle_obstacles(bool ignore_fence = false, bool ignore_doors = false);
  void pickup_item();

  // Counters of job passes, by name.
  double& timer(std::string_view id);
  void count_timer(std::string_view id);
  /// Then it begins again.
  bool timer_exceeded(std::string_view id, double limit);
  void clear_timers();

  // What he tells and shows.
  void set_pause(bool state);
  void set_displayed_action(std::string_view action);
  void set_state_info(std::string_view text) { state_info = text; }
  void set_nametag(std::string_view name);
  /// Of bed and door, what his home doesn't tell stays as it is.
  void live_at(const std::optional<Vec3>& bed, const std::optional<Vec3>& door);
  void update_infotext();
  void tell_owner(std::string_view text);

  /// Data of his present job, kept with him.
  Value get_job_data(std::string_view key);
  void set_job_data(std::string_view key, Value value);
  /// A table of his own in the package's store, which outlives him.
  Table& get_stored_table();
  void set_stored_table(const Table& table);
  void clear_cached_table();

  // Jobs begin and end when their item comes and goes.
  void start_job();
  void stop_job(const std::string& job_name);

  // Actions, for jobs alone: each returns when it is done.
  /// Plans anew where he gets no farther, and gives up with the last of so many plans.
  Failure go_to(Vec3 target, int most_plans = 3);
  Failure dig(Pos pos, const Dig& what = {});
  /// Places an item as a player would.
  Failure place(const ItemTest& item, Pos pos);
  Failure place(std::string_view item, Pos pos);
  /// Sets this very node and takes its item from the pack.
  Failure place(const Node& node, Pos pos);
  /// False when there is no such item.
  bool collect_nearest_item_by_condition(const ItemTest& test, double range);
  void delay(int steps);
  /// Waits until a player lets him go on.
  void pause_job(const std::string& reason) { engine::next_step(reason); }
  using ChestTest = std::function<bool(Villager&, const ItemStack&)>;
  void manipulate_chest(Pos chest_pos, const ChestTest& take, const ChestTest& put);

  // The day: home at night, then to the job, and once to the chest.
  void handle_night();
  void handle_chest(const ChestTest& take, const ChestTest& put);
  void handle_job_pos();
  void goto_bed();
  void goto_job();
  void sleep();
  void lie_down();  // needs a bed position
  void get_up();

  // Actor.
  ObjectRef ref() const override { return object; }
  Inventory* inventory() override { return &pack(); }
  std::string wield_list() const override { return "wield_item"; }

  // Entity.
  void on_activate(const std::string& staticdata, double dtime_s) override;
  void on_step(double dtime, const engine::MoveResult& moved) override;
  std::string get_staticdata() const override;
  void on_deactivate(bool removal) override;
  void on_rightclick(Actor& clicker) override;

  Hamletry& hamletry() const { return *hamletry_; }

 private:
  Pos cell_towards(int sign) const;
  void make_pack();
  void wake();
  void look_into_pack();
  void resume_job();
  void handle_liquids();
  void keep_going();
  bool is_leaving() const;
  bool get_off_fence();
  void shut_door_behind();
  void open_door(Pos pos);
  void shut_door(Pos pos);
  void wait_until_dawn();
  void wait_for_dusk();
  void rest_until_dawn();
  /// Where he goes for a target, and the way; none when there is no way.
  std::optional<std::vector<Pos>> plan_way(Vec3 target);
  Failure put_from_hand(const ItemTest& item, Pos pos, const Node* node);

  Table stored_pack_ = saved(stored_pack_, "inventory");                 // only between loading and waking
  std::optional<Pos> opened_door_ = saved(opened_door_, "opened_door");  // to be shut behind him
  bool in_doorway_ = false;
  bool over_fences_ = true;           // only where his way leads beyond
  std::optional<Vec3> before_fence_;  // where he stood last that wasn't one
  Hamletry* hamletry_ = nullptr;
  Inventory* pack_ = nullptr;
  std::optional<Inventory> nowhere_;   // for what he is still at in the step in which he goes
  std::optional<uint32_t> seen_pack_;  // its revision
  const Job* job_ = nullptr;
  ObjectRef dummy_;  // shows what he holds
  bool awake_ = false;
  Vec3 way_;  // his velocity over ground
  Frames frames_;
  std::vector<std::pair<std::string, double>> time_counters_;
  engine::Task task_;  // goes first
};

// ---- Houses and homes

/// A part of a house that is to be built. There are thousands.
struct Part {
  Pos pos;
  std::string name;
  uint8_t param1 = 0, param2 = 0;
  bool operator==(const Part&) const = default;
};
void write_field(engine::Value& to, const Part& part);
bool read_field(const engine::Value& from, Part& part);
struct Site : engine::Saved {
  std::vector<Part> nodedata = saved(nodedata, "nodedata");
};
struct Home : engine::Saved {
  Pos marker = saved(marker, "marker");
  std::optional<Vec3> door, bed;
  bool update_door = true, update_bed = true;  // to be read from the marker again
};

/// A page of the villagers' forms.
struct Page {
  std::function<Form(const Page&, Villager&, const std::string& player)> constructor;
  std::function<void(const Page&, Villager&, Player&, const engine::Fields&)> receiver{};
  std::map<std::string, std::string> link_to{};  // captions and pages
  bool commands = false;                         // for those alone who may command him
};

/// The server's log, each line with the package's name in front.
struct PackageLog {
  engine::Log* log = nullptr;
  void operator()(engine::Level level, std::string_view text) const {
    (*log)(level, "[hamletry] " + std::string(text));
  }
  void error(std::string_view text) const { (*this)(engine::Level::error, text); }
  void warning(std::string_view text) const { (*this)(engine::Level::warning, text); }
  void action(std::string_view text) const { (*this)(engine::Level::action, text); }
  void info(std::string_view text) const { (*this)(engine::Level::info, text); }
  void verbose(std::string_view text) const { (*this)(engine::Level::verbose, text); }
};

struct Hamletry : engine::Package {
  Server* server = nullptr;
  PackageLog log;
  std::map<std::string, Job, std::less<>> registered_jobs;  // by item, as the next two
  std::vector<std::string> job_order;                       // as players choose from them
  std::map<std::string, Egg, std::less<>> registered_eggs;
  std::map<std::string, VillagerKind, std::less<>> registered_villagers;
  std::map<std::string, int, std::less<>> manufacturing_data;  // each kind's next number
  std::map<std::string, ObjectRef, std::less<>> villagers;     // those who are awake, by pack
  Villager* get_villager(std::string_view inventory_name) const;

  // Places where somebody failed are left alone for a while.
  void failed_pos_record(Pos pos);
  bool failed_pos_test(Pos pos) const;

  /// In whose name those who work for this owner ask whether a place is protected; none: they don't ask.
  std::optional<std::string> asks_as(const std::string& owner) const;
  bool is_protected_owner(const std::string& owner, Pos pos) const;

  // Building sites by the hash of their place, and homes by pack.
  std::map<int64_t, Site> building;
  std::map<std::string, Home, std::less<>> homes;
  Site& get_site(Pos build_pos) { return building[engine::hash_pos(build_pos)]; }
  const Site* find_site(Pos build_pos) const;
  /// Whether a node stands where a plan has it.
  bool is_part_of_house(Pos pos) const;
  /// Whether a tree there would grow into a house, finished or begun.
  bool is_near_house(Pos pos) const;
  /// Reads a plan for the marker's site; what it says of a missing or broken one stands in the log.
  void load_schematic(const std::string& file, Pos marker);
  Home* get_home(std::string_view inventory_name);
  void set_home(Villager& villager, Pos marker);
  void remove_home(const Villager& villager);
  std::optional<Vec3> get_door(Home& home);
  std::optional<Vec3> get_bed(Home& home);

  /// What the villagers' own marker shows when it is clicked.
  std::function<Form(const engine::NodeMeta&)> marker_form_of;

  // Forms.
  std::map<std::string, Page, std::less<>> regisered_forms;
  void register_page(const std::string& name, Page page);
  void put_link(const std::string& source, const std::string& target, const std::string& caption);
  void register_menu_page(const std::string& name, const std::string& title);
  void register_text_page(const std::string& name,
                          std::function<std::string(Villager&, const std::string& player)> text);
  void show_form(Villager& villager, const std::string& page, Player& player);
  void go_back(Villager& villager, Player& player);

  // Tables kept under a key; a villager's under the name of his pack, others under one that begins with "_".
  Table& get_stored_table(const std::string& key);
  void set_stored_table(const std::string& key, const Table& table);
  void clear_cached_table(const std::string& key);

  std::map<Pos, double> failed_positions;  // until this game time
  double next_sweep = 0;
  std::string owner_protection = "false";
  bool sites_changed = false, homes_changed = false, numbers_changed = false;
  struct Visit {
    std::string last, current;
  };
  std::map<std::string, std::map<std::string, Visit>> visits;  // the pages that each player saw, by pack
  int data_pages = 0;
  std::unique_ptr<engine::PackageStorage> storage;
  std::map<std::string, Table> cached_tables, new_tables;  // read from the store, and not in it yet
  /// By number, for what every step asks; made when first asked for.
  struct Nodes {
    engine::NodeSet free, fences, doors, leaves;
  };
  const Nodes& nodes();
  std::optional<Nodes> known_nodes;
};

/// Whether a player may give orders to whoever works for this owner.
bool may_command(const Server& server, const std::string& player, const std::string& owner);
/// The name of the item that a part of a house is made with; `air` for what needs none.
std::string get_registered_nodename(std::string_view name);
/// The names of all parts, in order.
std::vector<std::string> get_materials(const Site& site);
std::optional<Pos> get_build_pos(const engine::NodeMeta& marker);

/// What tells one kind of building marker from another.
struct MarkerKind {
  std::vector<std::string> plans;  // files, and kCustomHouse
  std::string bed_caption = "bed position";
  std::function<void(const Site&, Player&)> clear_site{};  // before the first part is placed
  std::function<void(Pos)> house_changed{};                // after bed and door were written
};
inline constexpr std::string_view kCustomHouse = "[custom house]";
Form marker_form(Hamletry& hamletry, const MarkerKind& kind, const engine::NodeMeta& marker);
void marker_answered(Hamletry& hamletry, const MarkerKind& kind, Pos pos, const engine::Fields& fields, Player& sender);
/// A board on a wall or on the ground, without the callbacks that make it a marker.
ItemDef marker_board(Server& server, std::string description);

void init(Server& server);

}  // namespace hamletry
