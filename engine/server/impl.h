#pragma once
// The server's inside; only for engine/server/*.cpp and the clients' part.
#include <algorithm>
#include <cmath>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/server/clients.h"
#include "engine/server/server.h"

namespace engine {

/// Who calls its callbacks holds them by a pointer of his own: they may replace or remove the inventory.
struct DetachedInventory {
  explicit DetachedInventory(const Content& content) : inventory(content) {}
  Inventory inventory;
  std::shared_ptr<const DetachedCallbacks> callbacks;
  std::string package;   // whose callbacks they are
  std::string only_for;  // this player's; "" = everybody's
};

/// A form that a player has open; the inventory form isn't one.
struct OpenForm {
  std::string name;
  std::string text;         // as packages gave it
  std::optional<Pos> node;  // whose metadata `form` it is; follows that metadata
  Fields typed;             // what the player left in its fields, while it stays open
};

struct Job {
  int64_t due = 0;  // game time in µs
  uint64_t number = 0;
  int64_t born = 0;  // the step that scheduled it
  std::string package;
  Slot<void()> work;
};

struct Server::Impl {
  explicit Impl(Server& server) : server(server) {}
  Server& server;
  std::unique_ptr<Clients> clients;

  // Forms: `show_form`, `close_form` and the clients' part keep them.
  std::map<std::string, OpenForm, std::less<>> open_forms;  // by player
  /// Any answer to `engine:death` and its closing end here: full health and breath, then a place to stand.
  void revive(Player& player);

  // Inventories.
  std::map<std::string, std::shared_ptr<DetachedInventory>, std::less<>> detached;

  // Chat: lines that wait for a player who is here, as packages wrote them.
  std::map<std::string, std::vector<std::string>, std::less<>> chat;
  /// A line that a player has typed, already checked: a command, or chat for everybody.
  void typed(const std::string& name, const std::string& text);
  CommandAnswer obey(const std::string& name, std::string_view line, bool operator_asks);

  // Joining and leaving; names are checked.
  Player& join(const std::string& name, const std::string& language, int form_version);
  void leave(Player& player);
  void take_out(Player& player);    // without a word to anybody
  std::vector<std::string> kicked;  // leave between steps, when nobody holds them
  void send_kicked_away();

  // Opening, in this order.
  void choose_packages(const ServerOptions& options);
  void open_world(const ServerOptions& options);
  void set_hooks();
  void add_commands();
  void load_packages();
  void freeze();
  void close();
  bool crashed = false;

  // Steps and jobs.
  int64_t step_number = 0;  // of the step that runs, or ran last
  std::vector<Job> jobs;    // a heap, earliest first
  uint64_t next_job = 0;
  void run_jobs();
  void update_blocks();  // around the players
  bool shutdown_requested = false;

  // Players.
  void harm(Player& player, double dtime);
  void land(Player& player, double height, Pos ground);
  void set_hp(Player& player, int hp, const HealthReason& reason);
  void punch(Player& player, Punch punch);
  void die(Player& player, const HealthReason& reason);
  void show_death(Player& player);
  void place(Player& player, std::string_view what, const Callbacks<bool(Player&)>& callbacks);
  void set_down(Player& player);
  void store_player(Player& player, bool carried);
  Table stored_player(std::string_view name) const;  // empty when never seen

  // The world's own records. What is put goes with the next save.
  int64_t saved_at = 0, saved_wall = 0;  // game time in µs, seconds of the wall clock
  size_t names_saved = 0;
  /// Throws StorageError when the record is there and is no whole number.
  uint64_t world_number(std::string_view key, uint64_t fallback) const;
  uint64_t seed() const;
  std::map<std::string, int, std::less<>> raillike_groups;
  void save_when_due();
  void put_changes();
  std::set<std::string, std::less<>> plain_files;  // in the world's folder, not looked at yet
  std::vector<std::string> taken_files;            // to be renamed when their text is safe
  void take_in(std::string_view name);
  void rename_taken();
  std::string folder;
  bool single_player = false;

  // Sounds and particles.
  int next_handle = 1;
  std::map<SoundHandle, std::string> sounds;  // names of those that can still be stopped and aren't loops
  std::map<SoundHandle, PlayedSound> loops;
  struct Spawner {
    std::string texture;
    int64_t ends = 0;  // game time in µs
  };
  std::map<int, Spawner> spawners;
  std::map<int, ParticleDef> endless_spawners;
  std::deque<Effect> effects;
  void record(std::string line);
  std::optional<SoundHandle> play_sound(const SoundSpec& spec, const SoundParams& params, bool ephemeral);
  const std::string* playing(SoundHandle handle) const;
  void end_effects();  // those whose object or time has gone
  Slot<void(std::string_view)> print_sink;

  // Digging, placing, falling: add here what has to live longer than a call.
  std::deque<Pos> unsettled;  // cells around which `fall_around` still has to look
};

// Parts with files of their own; each is called once, before the packages load.
void add_item_defaults(Server& server);  // placing.cpp: `content.defaults`, `hooks.give_drops`
void add_dropped_item(Server& server);   // dropped_item.cpp: registers DROPPED_ITEM
void add_falling_node(Server& server);   // falling.cpp: registers FALLING_NODE

/// One callback of a list.
template <class Entry, class... A>
auto run_one(Server& server, std::string_view what, const Entry& entry, A&&... args) {
  return server.content.run(entry.package, what, [&] { return entry.call(args...); });
}
/// All of a list, in order; true when any answered true.
template <class List, class... A>
bool run_all(Server& server, std::string_view what, const List& list, A&&... args) {
  bool any = false;
  for (size_t i = 0; i < list.size(); ++i) {
    if constexpr (std::is_same_v<decltype(list[i].call(args...)), bool>)
      any |= run_one(server, what, list[i], args...);
    else
      run_one(server, what, list[i], args...);
  }
  return any;
}
/// Until the first that answers true.
template <class List, class... A>
bool run_until_true(Server& server, std::string_view what, const List& list, A&&... args) {
  for (size_t i = 0; i < list.size(); ++i)
    if (run_one(server, what, list[i], args...)) return true;
  return false;
}

}  // namespace engine
