#pragma once
#include <deque>
#include <future>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/engine.h"

namespace web {

/// Who may play under which name. The first one to use a name sets its password, which is kept with the world as what
/// libsodium makes of it; that takes a tenth of a second on purpose, so another thread does it.
class Passwords {
 public:
  explicit Passwords(engine::Server& server);

  struct Caller {
    int connection = 0;
    std::string address;
    bool is_here = false;  // on the computer that the world runs on
  };
  /// Empty when the answer follows, else why there will be none.
  std::string ask(const Caller& caller, std::string name, std::string password);
  struct Answer {
    int connection = 0;
    std::string name;     // as it was first written
    std::string refusal;  // "": he is in
  };
  std::vector<Answer> take();

  /// Whoever has come in may come back by this word instead, even into a world that was started again.
  std::string pass_for(const std::string& name) const;
  std::string name_of(const std::string& pass) const;

 private:
  struct Try {
    Caller caller;
    std::string name, password;
    std::string made;   // of the right one; "": the name is new
    size_t before = 0;  // how many of his address came before him
  };
  /// Wrong tries make the next ones wait.
  struct Wait {
    int wrong = 0;
    double until = 0;    // seconds
    double busy = 0;     // until when an address has used up what it asked for
    size_t checked = 0;  // of its passwords
    double named = 0;    // until when it has used up its new names
  };
  std::string turn_away(Try& one);
  std::string judge(const Try& one, const std::string& made);
  Wait wait_of(const std::string& whom) const;
  void delay(const std::string& whom, double longest);

  engine::Server& server_;
  std::string key_;  // which only this world has
  std::shared_ptr<std::map<std::string, std::string>> players_ =
      std::make_shared<std::map<std::string, std::string>>();  // all who have ever played here, by small letters
  std::map<std::string, Wait> waits_;                          // by name, and by address
  std::set<std::pair<std::string, std::string>> trusted_;      // names and the addresses from which they have come in
  std::deque<Try> asked_;
  std::vector<Answer> pushed_out_;  // by those who come first
  std::future<std::string> made_;   // of the first one's password
};

}  // namespace web
