#pragma once
#include <functional>
#include <memory>

namespace engine {
class Server;
}

namespace web {

struct Menu;

/// The page on which people see the game. Worlds come and go behind it.
class Screen {
 public:
  struct Options {
    int port = 8080;
    bool is_public = false;
    std::string source_folder;
    std::function<std::string()> world_folder;  // of the world that is open now; "" is one in memory
  };
  /// Throws when the port can't be had.
  explicit Screen(const Options& options);
  ~Screen();
  std::string address() const;
  /// Many times a second, between steps; `server` is the world that is open now, if any.
  void serve(engine::Server* server, double dtime);
  /// The same while there is no world.
  void serve(const Menu& menu);
  /// Whether the one who plays alone reads the list of keys or looks elsewhere: no step need be taken until he is back.
  bool waits() const;
  /// Before a server goes.
  void let_go();

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace web
