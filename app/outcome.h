#pragma once
#include <map>
#include <set>

#include "app/console.h"

namespace console {

/// What came of a player's doing, told to a person where a script gets no answer. Remembers how things stand when it
/// is made.
class Outcome {
 public:
  /// `at` is what the player aims at.
  explicit Outcome(Console& console, const Pointed& at = {});
  /// "You get default:apple 2." Nothing when no person reads along, `otherwise` when nothing has changed; `spent` tells
  /// what became of an item that is gone.
  std::string text(std::string_view otherwise = {}, std::string_view spent = "You give ");
  /// The items alone: "default:apple 2".
  std::string gained() const;

 private:
  using Items = std::map<std::string, int>;
  struct State {
    std::vector<ItemStack> main{};
    Items items{};                // in "main"
    std::string loaded{};         // what the item in the hand shows in place of its count: a gun its rounds
    std::map<Pos, Node> nodes{};  // aimed at, and around
    std::set<int> objects{};      // near the player
    double hp = 0;                // of the object aimed at
    std::string seat{}, form{};   // the inventory form when none is open
    double eyes = 0;              // how high they are: lower ones sit or lie
    std::string sketch{};         // the same as people read it
    bool form_open = false;
  };
  State look() const;
  std::string items(const State& now, int sign) const;
  std::vector<std::string> news(const State& now) const;

  Console& console_;
  const bool in_menu_;
  Pointed at_;
  std::string aimed_;  // what the object is called
  State before_;
};

}  // namespace console
