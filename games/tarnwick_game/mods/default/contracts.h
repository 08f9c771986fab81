#pragma once
#include "engine/engine.h"

// What packages hang on each other's nodes, items and entities: declared once, found by type in `extensions`.
namespace default_ {

/// A node's own answer to an explosion, in place of the default destruction: it removes itself and answers its drops.
struct BlastNode {
  engine::Slot<std::vector<std::string>(engine::Pos, double intensity)> on_blast;
};
/// An item that explosions lose 1 in `tnt_loss` times; 1 always.
struct TntLoss {
  double tnt_loss = 0;
};
struct EntityBlastAnswer {
  bool do_damage = true, do_knockback = true;
  std::vector<std::string> drops;
};
/// An entity's own answer to an explosion.
struct BlastEntity {
  engine::Slot<EntityBlastAnswer(engine::Entity&, double damage)> on_blast;
};

/// `on_ignite`: flint and steel, a torch or an explosion lights it. `on_burn`: fire reaches it, in place of removal.
struct FireNode {
  engine::Slot<void(engine::Pos, engine::Actor* igniter)> on_ignite;
  engine::Slot<void(engine::Pos)> on_burn;
};

struct SkeletonKeyAnswer {
  std::string secret, description, owner;
};
/// Nodes that keys open.
struct KeyNode {
  engine::Slot<void(engine::Pos, engine::Player&)> on_key_use;
  /// None: nothing happens to the skeleton key.
  engine::Slot<std::optional<SkeletonKeyAnswer>(engine::Pos, engine::Player&, const std::string& newsecret)>
      on_skeleton_key_use;
};

enum class RotateMode { face = 1, axis = 2 };
/// What the screwdriver finds. Without this extension a node turns as its paramtype2 says; with an empty slot it
/// never turns; else the function decides: false refuses, true = it turned itself, none = turn as usual.
struct RotateNode {
  engine::Slot<std::optional<bool>(engine::Pos, const engine::Node&, engine::Actor& user, RotateMode, int new_param2)>
      on_rotate;
};

}  // namespace default_
