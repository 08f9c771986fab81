#pragma once
#include <optional>
#include <string>

#include "engine/base/names.h"
#include "engine/base/slot.h"
#include "engine/base/vec.h"
#include "engine/content/forward.h"

namespace engine {

/// What a block modifier does to a node. Who wants them is told the numbers of objects in the node's map block, and in
/// it and the 26 around.
class NodeAction {
 public:
  NodeAction() = default;
  template <class F>
  NodeAction(F f) {
    if constexpr (std::is_invocable_v<F&, Pos, const Node&>)
      alone = std::move(f);
    else
      counting = std::move(f);
  }
  explicit operator bool() const { return alone || counting; }

  Slot<void(Pos, const Node&)> alone;
  Slot<void(Pos, const Node&, int active_object_count, int wider_object_count)> counting;
};

struct BlockModifier {
  std::string label;
  NameList nodenames;
  std::optional<NameList> neighbors;  // not given: none needed; given but empty: never
  double interval = 1;
  double chance = 1;
  bool catch_up = true;
  int min_y = -31000, max_y = 31000;
  Slot<bool()> only_while{};  // asked once a step: false leaves out the turns that come now
  NodeAction action;
  std::string package;
};

struct LoadModifier {
  std::string label, name;
  NameList nodenames;
  bool every_load = false;
  Slot<void(Pos, const Node&, double dtime_s)> action;
  std::string package;
};

}  // namespace engine
