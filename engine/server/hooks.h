#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/server/sound.h"

namespace engine {

/// Functions of the engine that packages may replace. Everybody calls through them, the engine included.
struct Hooks {
  Slot<std::optional<SoundHandle>(const SoundSpec&, const SoundParams&, bool ephemeral)> play_sound;
  Slot<void(const CraftDef&)> register_craft;
  Slot<bool(const CraftDef&)> remove_craft;
  Slot<bool(const std::string& name)> is_creative;        // "" asks for the whole server
  Slot<bool(Pos, const std::string& name)> is_protected;  // "" = for nobody in particular
  Slot<void(Pos, const std::string& name)> record_violation;
  /// Whether a place isn't theirs to change; the attempt is recorded then.
  bool refuses(Pos pos, const std::string& name) const {
    if (!is_protected(pos, name)) return false;
    record_violation(pos, name);
    return true;
  }
  Slot<void(Pos, const std::vector<ItemStack>& drops, Actor* digger)> give_drops;
  Slot<double(const ObjectRef&, const ObjectRef& hitter, std::optional<double> time, const ToolCapabilities&,
              std::optional<Vec3> dir, double distance, int damage)>
      knockback;
  Slot<void()> clear_objects;
};

}  // namespace engine
