#pragma once
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/settings.h"
#include "engine/base/slot.h"
#include "engine/base/translation.h"
#include "engine/content/callbacks.h"
#include "engine/content/packages.h"
#include "engine/forms/form.h"
#include "engine/items/crafting.h"
#include "engine/mapgen/mapgen.h"
#include "engine/objects/objects.h"
#include "engine/server/audience.h"
#include "engine/server/hooks.h"

namespace engine {

/// How a server is made; what a world was made with stays with it.
struct ServerOptions {
  std::string folder;                      // the world's; "" is a world in memory
  std::shared_ptr<class Database> memory;  // for a world in memory that outlives its server
  std::optional<uint64_t> seed;
  std::string generator;  // "" = the world's own, `terrain` for a new one
  bool single_player = false;
  std::vector<PackageInfo> packages;  // all that the game has, in order
  std::vector<std::string> only, with, without;
  std::map<std::string, std::string> settings;
  std::unique_ptr<Clock> clock;  // the real one when none is given
  Slot<void(const LogLine&)> log_sink;
  Slot<void(std::string_view)> print_sink;  // the standard output when none is given
  std::string source_folder;                // the game's own, for read-only texts
};

enum class InventoryAction { move, put, take };
struct InventoryActionInfo {
  std::string from_list, to_list, list;
  int from_index = 0, to_index = 0, index = 0, count = 0;
  ItemStack stack;
};
/// Why a player's health changes.
struct HealthReason {
  std::string type;  // set_hp punch fall node_damage drown respawn
  ObjectRef object;
  std::string node;
};
/// Where an inventory is: `current_player`, `player:NAME`, `context`, `nodemeta:X,Y,Z`, `detached:NAME`.
struct InventoryAddress {
  enum class Kind { none, player, node, detached };
  Kind kind = Kind::none;
  std::string name;
  Pos pos;
  bool operator==(const InventoryAddress&) const = default;
};
/// `nodemeta:X,Y,Z`, which names a node's own form too.
std::string node_address(Pos pos);
struct DetachedCallbacks {
  Slot<int(Inventory&, const std::string& from_list, int from_index, const std::string& to_list, int to_index,
           int count, Actor*)>
      allow_move;
  Slot<int(Inventory&, const std::string&list, int index, const ItemStack&, Actor*)> allow_put, allow_take;
  Slot<void(Inventory&, const std::string& from_list, int from_index, const std::string& to_list, int to_index,
            int count, Actor*)>
      on_move;
  Slot<void(Inventory&, const std::string&list, int index, const ItemStack&, Actor*)> on_put, on_take;
};
struct PlaceResult {
  ItemStack stack;
  std::optional<Pos> pos;  // where a node was placed
};
struct RayHit {
  Pointed pointed;
  double distance = 0;
};
struct PrivilegeCheck {
  bool ok = true;
  std::vector<std::string> missing;
};
/// A package's own store, saved with the world.
class PackageStorage {
 public:
  PackageStorage(Storage& storage, std::string package);
  std::string get(std::string_view key) const;
  int64_t get_int(std::string_view key) const;
  double get_float(std::string_view key) const;
  void set(std::string_view key, std::string_view text);  // "" removes
  void set_int(std::string_view key, int64_t value);
  void set_float(std::string_view key, double value);
  std::map<std::string, std::string> all() const;

 private:
  Storage* storage_;
  std::string package_;
};

/// A world with its players and packages. Everything hangs on one; two can live in one process.
class Server {
 public:
  explicit Server(ServerOptions options);
  /// Saves and stops as a shutdown does, unless `crash` was called.
  ~Server();
  Server(const Server&) = delete;

  Settings settings;
  Log log;
  Random random;
  WorldTime time;
  Translations translations;
  std::unique_ptr<Clock> clock;
  Content content;
  Packages packages;
  Crafting crafting;
  std::unique_ptr<Storage> storage_engine;
  World world;
  Mapgen mapgen;
  Objects objects;
  Hooks hooks;

  // Callbacks, registered by calling the list. All run, in order, results ignored, unless said.
  Callbacks<void()> on_packages_loaded{content}, on_shutdown{content};
  /// The world is about to be saved: what packages keep in memory is put into their storage and files now.
  Callbacks<void()> on_save{content};
  Callbacks<void(double dtime)> on_step{content};
  Callbacks<void(Pos min, Pos max, uint64_t chunk_seed)> on_chunk_generated{content};
  Callbacks<void(Player&, std::optional<int64_t> last_login)> on_join{content};
  Callbacks<void(Player&)> on_leave{content};
  Callbacks<void(Player&, const HealthReason&)> on_death{content};
  Callbacks<void(Player&, int change, const HealthReason&)> on_health_change{content};
  Callbacks<void(Player&, InventoryAction, const InventoryActionInfo&)> on_inventory_action{content};
  Callbacks<bool(Player&)> on_first_join{content}, on_respawn{content};  // true = placed
  Callbacks<bool(Player&, const ObjectRef& hitter, std::optional<double> time, const ToolCapabilities&,
                 std::optional<Vec3> dir, int damage)>
      on_player_punched{content};  // any true = no damage
  Callbacks<bool(Pos, const Node& newnode, Actor* placer, const Node& oldnode, const ItemStack&, const Pointed&)>
      on_node_placed{content};  // any true keeps the item
  /// Tells them of a node that a package has placed itself; of one that it has dug, `node_dug`.
  bool node_placed(Pos pos, const Node& newnode, Actor* placer, const Node& oldnode, const ItemStack& stack,
                   const Pointed& pointed);
  Callbacks<void(Pos, const Node& oldnode, Actor* digger)> on_node_dug{content};
  void node_dug(Pos pos, const Node& oldnode, Actor* digger);
  Callbacks<void(Pos, const Node&, Actor* puncher, const Pointed&)> on_node_punched{content};
  Callbacks<bool(Player&, const std::string& form_name, const Fields&)> on_form_submitted{
      content};  // newest first, true ends
  /// A stack answered is the result from there on.
  Callbacks<std::optional<ItemStack>(ItemStack&, Player&, const std::vector<ItemStack>& old_grid, Inventory& craft)>
      on_item_crafted{content};
  Callbacks<void(Pos, const std::string& name)> on_violation{content};
  Callbacks<bool(const std::string& name, const std::string& text)> on_chat{
      content};  // first true ends; the line is not sent
  /// Before a command runs; first true ends, and it does not run.
  Callbacks<bool(const std::string& name, const std::string& command, const std::string& param)> on_command{content};
  Callbacks<void(const std::string&name, const std::string&by, const std::string&privilege)>  // or `all`
      on_privilege_granted{content}, on_privilege_revoked{content};

  // Time and work.
  void step(double dtime = 0.1);
  /// Never in the step that scheduled it; 0 = the next step. Hold ObjectRefs and names, no pointers. Not saved.
  void after(double seconds, Slot<void()> job);
  /// Again and again; the first time after `first` seconds, if given.
  void every(double seconds, Slot<void()> job, std::optional<double> first = {});
  double game_time() const { return time.game_time(); }
  double time_of_day() const { return time.time_of_day(); }
  void request_shutdown();
  bool shutdown_requested() const;
  void print(std::string_view line);

  // Digging, placing and the like, as items do it by default.
  bool dig_node(Pos pos, Actor* digger = nullptr);  // the definition's `on_dig`
  bool default_dig(Pos pos, const Node& node, Actor* digger);
  bool place_node(Pos pos, const Node& node, Actor* placer = nullptr);
  PlaceResult place_item(ItemStack stack, Actor* placer, const Pointed& pointed, std::optional<int> param2 = {});
  PlaceResult place_node_item(ItemStack stack, Actor* placer, const Pointed& pointed, std::optional<int> param2 = {});
  /// For an item's `on_place`: a click on a node that answers clicks goes to the node, unless a player sneaks. Answers
  /// what stays in the hand; none when there is no such node, so go on placing.
  std::optional<ItemStack> click_through(const ItemStack& stack, Actor* clicker, const Pointed& pointed);
  /// The same whether or not he sneaks.
  std::optional<ItemStack> click_node(const ItemStack& stack, Actor* clicker, const Pointed& pointed);
  /// Trunks and cactus: lies down against a side, stands on a floor.
  PlaceResult rotate_and_place(ItemStack stack, Actor* placer, const Pointed& pointed);
  ItemStack drop_item(ItemStack stack, Actor* dropper, Vec3 pos);
  /// Into "main". What has no room there lies at the actor's feet, or where `else_at` says.
  void give(Actor& actor, ItemStack stack, std::optional<Vec3> else_at = {});
  /// Makes an `on_use`.
  Slot<std::optional<ItemStack>(ItemStack, Actor*, const Pointed&)> eat(int hp, std::string leftover = {});
  std::vector<ItemStack> node_drops(const Node& node, std::string_view tool = {});
  void fall_around(Pos pos);
  bool fall_at(Pos pos);
  std::optional<Pos> is_area_protected(Pos min, Pos max, const std::string& name, double interval = 4);
  /// Hits one by one, nearest first.
  std::vector<RayHit> cast_ray(Vec3 a, Vec3 b, bool objects = true, bool liquids = false) const;
  /// What an actor points at with what it wields.
  Pointed pointed_by(Actor& actor) const;
  /// Where exactly the player's line of sight meets the pointed face.
  Vec3 face_point(Actor& player, const Pointed& pointed) const;
  /// Seconds to dig a node with an item, or none.
  std::optional<double> dig_time(const Node& node, const ItemStack& tool) const;
  /// `connect_to_raillike` families: a number, stable for a world.
  int raillike_group(std::string_view family);

  // Inventories.
  Inventory& create_detached(std::string_view name, DetachedCallbacks callbacks, std::string_view player_name = {});
  Inventory* detached(std::string_view name);
  void remove_detached(std::string_view name);
  std::optional<InventoryAddress> parse_address(std::string_view text, const Player* player,
                                                std::optional<Pos> context = {}) const;
  Inventory* inventory(const InventoryAddress& address);

  // Forms.
  void show_form(Player& player, std::string_view name, const std::string& form);
  void close_form(Player& player, std::string_view name = {});  // "" = whichever is open
  void set_inventory_form(Player& player, const std::string& form);
  void set_form_prefix(Player& player, const std::string& form);

  // Sounds and particles. Handles and ids are numbers that a world never gives twice.
  std::optional<SoundHandle> play_sound(const SoundSpec& spec, const SoundParams& params = {}, bool ephemeral = false) {
    return hooks.play_sound(spec, params, ephemeral);
  }
  void stop_sound(SoundHandle handle);
  void fade_sound(SoundHandle handle, double step, double gain);
  void particle(const ParticleDef& def);
  int particle_spawner(const ParticleDef& def);
  void stop_spawner(int id);
  /// What goes on until somebody ends it, for those who come to it later.
  const std::map<SoundHandle, PlayedSound>& loops() const;
  const std::map<int, ParticleDef>& endless_spawners() const;

  // Players, chat and privileges.
  Player* get_player_by_name(std::string_view name) const { return objects.get_player_by_name(name); }
  std::vector<Player*> get_connected_players() const { return objects.get_connected_players(); }
  void chat_to(std::string_view name, std::string_view text);
  void chat_to_all(std::string_view text);
  /// The operator's: needs neither player nor privileges.
  CommandAnswer run_command(std::string_view name, std::string_view text);
  PrivilegeCheck has_privileges(std::string_view name, const NameList& list) const;
  bool has_privilege(std::string_view name, std::string_view privilege) const;
  std::set<std::string, std::less<>> privileges_of(std::string_view name) const;  // of players not here, too
  void set_privileges(std::string_view name, std::set<std::string, std::less<>> privileges, std::string_view by = {});
  bool knows_player(std::string_view name) const;  // here, or seen before
  void kick(std::string_view name, std::string_view text);
  bool is_single_player() const;
  /// Puts a player where the callbacks and the default say.
  void respawn(Player& player);
  /// The nearest ground to (0, 0) on which a player can stand.
  std::optional<Vec3> default_spawn();
  /// The place itself, or the nearest that a player fits into: trees and houses may stand there by now.
  Vec3 room_at(Vec3 pos);

  // The world's own settings and stores.
  std::optional<std::string> world_setting(std::string_view key) const;
  void set_world_setting(std::string_view key, std::string_view text);
  PackageStorage storage();  // the current package's
  std::optional<std::string> read_world_file(std::string_view name);
  void write_world_file(std::string_view name, std::string_view text);
  void remove_world_file(std::string_view name);
  void keep_unreadable(std::string_view name, std::string_view text);
  /// Stores all changes as one transaction and waits for it. False while that fails.
  bool save();
  /// Forgets what isn't saved, as a power failure would.
  void crash();

  /// What players' clients ask for; checks everything. Also the console's and the tests' way in.
  class Clients& clients();
  std::vector<Effect> take_effects();
  Audience* audience = nullptr;

 private:
  friend class Clients;
  friend class Objects;  // for harm.cpp
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace engine
