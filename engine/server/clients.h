#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/server/server.h"

namespace engine {

/// Whether the server took a client's request; if not, why. That the game itself says no is no failure: then `reason`
/// may say what came of it.
struct Taken {
  bool ok = true;
  std::string reason;
  explicit operator bool() const { return ok; }
};
struct ShownForm {
  std::string name;         // "" is the inventory form, `nodemeta:X,Y,Z` a node's own
  std::string text;         // as the player sees it: prefix in front, metadata filled in, translated
  std::optional<Pos> node;  // whose form it is
};
/// A form that came up or went.
struct FormNotice {
  double time = 0;
  bool shown = true;
  std::string name;
};

/// 1 to 20 of A-Z a-z 0-9 _ -.
bool is_player_name(std::string_view text);

/// Everything that a client can ask for, checked where it enters: reach, open forms, inventories, privileges.
class Clients {
 public:
  explicit Clients(Server& server);
  ~Clients();

  Taken join(const std::string& name, const std::string& language = {}, int form_version = 6);
  void leave(const std::string& name);
  /// Those who have been kicked leave at once, not with the next step. Never within a callback.
  void send_kicked_away();

  Taken look(Player& player, double yaw, double pitch);
  Taken set_keys(Player& player, Keys keys);
  Taken select(Player& player, int slot);

  /// One click at what the player points at, or at what the client says that it points at.
  Taken left_click(Player& player, const std::optional<Pointed>& at = {});
  Taken right_click(Player& player, const std::optional<Pointed>& at = {});
  /// Holds the left button on a node: breaks it in the first step by which the key was held that long.
  Taken start_digging(Player& player, Pos under);
  void stop_digging(Player& player);
  /// The node being dug, and the seconds that it takes; none when nothing is being dug.
  std::optional<std::pair<Pos, double>> digging(const Player& player) const;
  /// Whether the last digging broke its node.
  bool dug(const Player& player) const;

  /// Drags items; addresses as forms write them. Crafting is taking from "craftpreview".
  Taken move_items(Player& player, std::string_view from, std::string_view from_list, int from_slot,
                   std::string_view to, std::string_view to_list, int to_slot, int count);
  Taken drop(Player& player, int count);

  /// The open form, else the inventory form.
  ShownForm form(Player& player);
  /// Only its name, at once.
  std::string form_name(const Player& player) const;
  bool form_open(const Player& player) const;
  /// The form in a node's metadata.
  void show_node_form(Player& player, Pos pos);
  /// Answers the open form (or the inventory form): untouched fields go along as they stand, a closing button adds
  /// `quit`. Unknown names are a failure.
  Taken submit(Player& player, const Fields& changed);
  /// Any submission at all, as a client that lies might send it.
  Taken submit_raw(Player& player, std::string_view form_name, const Fields& fields);
  Taken close(Player& player);  // Escape
  /// Forms shown and closed since the last call.
  std::vector<FormNotice> take_form_notices(std::string_view name);

  Taken chat(Player& player, std::string_view text);
  std::vector<std::string> take_chat(std::string_view name);  // translated, with colours

  void step(double dtime);

 private:
  friend class Server;
  struct Impl;
  Server& server_;
  std::unique_ptr<Impl> impl_;
};

}  // namespace engine
