#pragma once
// The inside of `Objects`; only for engine/objects/*.cpp.
#include <algorithm>
#include <cmath>
#include <exception>
#include <limits>
#include <map>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/objects/grid.h"

namespace engine {

/// The map block of a point.
inline Pos block_at(Vec3 p) { return block_of(round_pos(p)); }

struct Objects::Impl {
  explicit Impl(World& world) : world(world) {}

  World& world;
  std::vector<std::unique_ptr<Object>> entities;  // by id; removed ones until the step ends
  struct Guest {
    std::unique_ptr<Object> object;
    std::unique_ptr<Player> player;
  };
  std::vector<Guest> players;  // in order of joining
  std::map<std::string, Player*, std::less<>> by_name;
  ObjectGrid grid;
  std::unordered_map<const EntityDef*, std::vector<Object*>> kinds;  // each by id
  std::vector<Object*> arrived;  // entities that came into another block since it was last looked at who rests
  // What can be met, as `measure` found it since the step began.
  Box widest;                                     // holds each body's box, but for those of giants
  std::vector<Object*> giants;                    // few; looked at one by one
  mutable std::optional<double> selection_reach;  // once somebody has asked
  int last_id = 0;
  bool any_removed = false;
  mutable std::optional<int64_t> cleared_at;  // game time in µs: what was put to rest until then is gone

  void enter_grid(Object& object) {
    object.map_block = block_at(object.pos);
    grid.enter(object);
    note_change(object);
  }
  template <class Holds>
  std::vector<ObjectRef> list(Vec3 min, Vec3 max, Holds holds) const;
  /// The entities in a map block, by id.
  std::vector<Object*> entities_in(Pos block) const;
  /// The block's stored entities are no longer those that are there. Kinds that are never stored change nothing.
  void note_change(const Object& object) const {
    if (!object.entity || !object.def().example->properties.static_save) return;
    if (MapBlock* const block = world.find_block(object.map_block)) block->changed.set();
  }
  /// Makes an entity of a kind and puts it into the world; none of its callbacks have run.
  Object& add(Objects& owner, Server& server, const EntityDef& def, Vec3 pos);
  /// Its `on_activate`. False when it removed itself.
  bool wake(Object& object, double dtime_s);
  /// What others meet of it from now on.
  void measure(Object& object);
  /// Takes it out of everything but the list of all.
  void take_out(Object& object);
  StoredEntity record(const Object& object) const;
  /// Unloads it into a block.
  void rest(Objects& owner, Object& object, MapBlock& block);
  /// Lets go of all that hang on it, and of what it hangs on.
  void let_go(Objects& owner, Object& object);
  int64_t clearing_time() const;

  /// Runs an entity's callback as its package. An error that leaves it is logged; false then.
  template <class Call>
  bool run(const EntityDef& def, std::string_view callback, Call&& call) const {
    return world.content.run(
        def.package, callback, [&] { return call(), true; }, def.name);
  }
};

/// Moves a player by keys and pushes.
void walk(World& world, Objects& objects, Player& player, double dtime);
/// Moves an object by its velocity and this acceleration, with or without collisions.
void move_object(World& world, Objects& objects, Object& object, Vec3 acceleration, double dtime);

}  // namespace engine
