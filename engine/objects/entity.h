#pragma once
#include <string>

#include "engine/base/saved.h"
#include "engine/objects/object_ref.h"

namespace engine {

/// Base of all entities. Members hold everybody's defaults, a kind's constructor sets the kind's values, an assignment
/// changes one. `properties` are the live ones. What is declared with `saved` is kept where it differs from the
/// example.
class Entity : public Saved {
 public:
  Entity();
  Entity(const Entity&);
  virtual ~Entity();

  /// Inside the add, or when its block becomes active; `dtime_s` = seconds away. Saved fields have been read already.
  virtual void on_activate(const std::string& /*staticdata*/, double /*dtime_s*/) {}
  virtual void on_step(double /*dtime*/, const MoveResult&) {}
  /// At any time; changes nothing.
  virtual std::string get_staticdata() const;
  /// Its block is being unloaded; false drops the entity instead of keeping it.
  virtual bool on_unload() { return true; }
  virtual void on_deactivate(bool /*removal*/) {}
  /// True: the engine applies neither damage nor wear.
  virtual bool on_punch(const Punch&) { return false; }
  virtual void on_rightclick(Actor& /*clicker*/) {}
  virtual void on_detach_child(const ObjectRef& /*child*/) {}

  ObjectProperties properties;
  // Set by the engine before `on_activate`.
  const EntityDef* def = nullptr;
  Server* server = nullptr;
  ObjectRef object;
};

template <class T>
EntityDef& Content::register_entity(std::string_view name, T example) {
  return add_entity(name, std::make_shared<T>(std::move(example)), [](const Entity& e) -> std::unique_ptr<Entity> {
    return std::make_unique<T>(static_cast<const T&>(e));
  });
}

}  // namespace engine
