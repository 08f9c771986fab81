#pragma once
#include "default/contracts.h"
#include "engine/engine.h"

namespace screwdriver {

using default_::RotateMode;

struct Screwdriver : engine::Package {
  static constexpr RotateMode ROTATE_FACE = RotateMode::face, ROTATE_AXIS = RotateMode::axis;
  /// Ready values for a node's `on_rotate`.
  default_::RotateNode disallow, rotate_simple;
  /// By paramtype2: the new param2, or none when the turn is refused.
  std::map<engine::ParamType2, engine::Slot<std::optional<int>(engine::Pos, const engine::Node&, RotateMode)>> rotate;
  /// The stack that the user keeps; none when nothing was pointed at or the place is protected.
  engine::Slot<std::optional<engine::ItemStack>(engine::ItemStack, engine::Actor* user, const engine::Pointed&,
                                                RotateMode, int uses)>
      handler;
};

void init(engine::Server& server);

}  // namespace screwdriver
