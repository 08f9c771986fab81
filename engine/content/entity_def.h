#pragma once
#include <memory>
#include <string>

#include "engine/base/slot.h"
#include "engine/content/extensions.h"
#include "engine/content/forward.h"

namespace engine {

/// A kind of entity: an example that every new one begins as a copy of, and its callbacks. These are the class's
/// methods until a package wraps them.
struct EntityDef {
  std::string name, package;
  std::shared_ptr<Entity> example;  // editable until the freeze
  Slot<std::unique_ptr<Entity>(const Entity& example)> copy;

  Slot<void(Entity&, const std::string& staticdata, double dtime_s)> on_activate;
  Slot<void(Entity&, double dtime, const MoveResult&)> on_step;
  Slot<std::string(const Entity&)> get_staticdata;
  Slot<bool(Entity&)> on_unload;
  Slot<void(Entity&, bool removal)> on_deactivate;
  Slot<bool(Entity&, const Punch&)> on_punch;
  Slot<void(Entity&, Actor& clicker)> on_rightclick;
  Slot<void(Entity&, const ObjectRef& child)> on_detach_child;

  Extensions extensions;

  /// The example as a T, or none.
  template <class T>
  T* is() const {
    return dynamic_cast<T*>(example.get());
  }
};

}  // namespace engine
