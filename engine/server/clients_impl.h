#pragma once
// What the server remembers of each client; only for clients.cpp, forms.cpp and item_moves.cpp.
#include <deque>

#include "engine/server/impl.h"

namespace engine {

struct Clients::Impl {
  static constexpr double kLogLines = 100;  // that the refusals of a client may fill; one comes back each second
  struct Dig {
    Pos pos;
    ContentId node = kAir;
    std::string tool;
    int64_t held = 0, needed = 0;  // µs
  };
  struct Reading {
    std::string written, language, text;
  };
  struct Client {
    std::deque<int64_t> lines;  // game time in µs of the last chat lines
    std::optional<Dig> dig;
    bool dug = false;
    Keys keys;     // as the client holds them; digging holds `dig` as well
    Fields typed;  // what was left in the inventory form's fields
    Reading read;  // the last form
    std::vector<FormNotice> notices;
    uint32_t previewed = 0;  // the inventory's revision that "craftpreview" shows
    int64_t spent = 0;       // µs that its requests have cost since the last step
    int64_t owes = 0;        // of these and earlier ones, what was more than its part
    double log_lines = kLogLines;
  };
  /// A request while it is served.
  class Request {
   public:
    Request(Impl& clients, const Player& player)
        : clock_(*clients.server.clock), all_(clients), client_(clients.client(player)), begun_(clock_.cpu_time()) {}
    ~Request() {
      const int64_t spent = clock_.cpu_time() - begun_;
      client_.spent += spent;
      client_.owes += spent;
      all_.spent += spent;
    }

   private:
    Clock& clock_;
    Impl& all_;
    Client& client_;
    int64_t begun_;
  };
  explicit Impl(Server& server) : server(server) {}
  Server& server;
  std::map<std::string, Client, std::less<>> clients;
  int64_t spent = 0;  // by all of them

  Client& client(const Player& player) { return clients[player.name()]; }
  /// Drops a request with an `info` line.
  Taken refuse(const Player& player, std::string reason);
  /// Who floods the server waits for the next step.
  Taken may_ask(const Player& player);
  /// That, alive, and with the privilege `interact`.
  Taken may_act(Player& player);
  Taken check_pointed(Player& player, const Pointed& at);

  // Forms.
  void notice(std::string_view player, bool shown, std::string name);
  void show(Player& player, OpenForm form);
  /// The open form, or none. That of a node without one any more has closed.
  OpenForm* open_form(const Player& player);
  void close_form(Player& player);
  ShownForm shown(Player& player);

  // Inventories.
  class Move;
  Taken may_use(Player& player, const InventoryAddress& at, std::string_view list);
  void refresh_preview(Player& player);
};

}  // namespace engine
