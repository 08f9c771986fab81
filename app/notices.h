#pragma once
#include "app/console.h"

namespace console {

/// What befalls players, in words that say what helps. Only people at a terminal hear of it.
class Notices {
 public:
  /// Begins with a world that has just been opened.
  void listen(Server& server);
  /// What is new with the player for whom a person acts.
  std::vector<std::string> news(const Player& player);

 private:
  struct Seen {
    int hp = 0, breath = 0;
    bool dead = false;
  };
  std::map<std::string, Seen> seen_;                          // by player
  std::map<std::string, std::string> harm_;                   // what hurt them since
  std::map<std::string, std::vector<std::string>> warnings_;  // of animals that come for them
};

}  // namespace console
