/*
 * Connects entity classes to the callbacks by which the engine knows a kind. Each callback passes
 * on to the virtual method of the entity it is given, so one definition serves all entities of the
 * kind and reaches what their class overrides.
 */
#include "engine/objects/entity.h"

namespace engine {

Entity::Entity() = default;
Entity::Entity(const Entity&) = default;
Entity::~Entity() = default;

// `copy` must fit the example's real class: the one from `register_entity` casts back to it
// unchecked.
EntityDef& Content::add_entity(std::string_view name, std::shared_ptr<Entity> example,
                               std::unique_ptr<Entity> (*copy)(const Entity&)) {
  return add_entity_def(
      name, {.example = std::move(example),
             .copy = copy,
             .on_activate = [](Entity& e, const std::string& data, double away) { e.on_activate(data, away); },
             .on_step = [](Entity& e, double dtime, const MoveResult& moved) { e.on_step(dtime, moved); },
             .get_staticdata = [](const Entity& e) { return e.get_staticdata(); },
             .on_unload = [](Entity& e) { return e.on_unload(); },
             .on_deactivate = [](Entity& e, bool removal) { e.on_deactivate(removal); },
             .on_punch = [](Entity& e, const Punch& punch) { return e.on_punch(punch); },
             .on_rightclick = [](Entity& e, Actor& clicker) { e.on_rightclick(clicker); },
             .on_detach_child = [](Entity& e, const ObjectRef& child) { e.on_detach_child(child); }});
}

}  // namespace engine
