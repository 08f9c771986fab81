#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/slot.h"
#include "engine/objects/entity.h"
#include "engine/objects/player.h"
#include "engine/world/world.h"

namespace engine {

/// The dropped-item and falling-node entities' names.
inline constexpr std::string_view DROPPED_ITEM = "__builtin:item";
inline constexpr std::string_view FALLING_NODE = "__builtin:falling_node";

/// An object in the grid, with its position at hand.
struct Placed {
  Vec3 pos;
  Object* object;
};

/// The engine's record of an object; everybody else holds an ObjectRef.
struct Object : std::enable_shared_from_this<Object> {
  int id = 0;
  class Objects* owner = nullptr;
  std::unique_ptr<Entity> entity;  // or
  Player* player = nullptr;
  Vec3 pos, velocity, acceleration, rotation;
  std::optional<Box> obstacle;  // what others meet, relative to pos; as its properties were when the step began
  Pos grid;                     // the map block it is counted in
  std::vector<Placed>* neighbours = nullptr;  // all in that block, itself in this place
  size_t place = 0;
  bool removed = false;
  bool asleep = false;  // a step failed, or `on_activate`: then what it began with is stored again
  bool woken = false;
  int hp = 10;
  MoveResult moved;
  Groups armor_groups{"fleshy=100"};
  std::string texture_modifier;
  ObjectAnimation animation;
  std::map<std::string, BonePose, std::less<>> bones;
  std::weak_ptr<Object> parent;
  std::vector<std::weak_ptr<Object>> children;
  ObjectRef::AttachmentInfo attachment;
  std::string woken_with;  // the static data it began with
  ObjectProperties player_properties;

  ObjectRef ref() { return {weak_from_this(), this}; }
  ObjectProperties& properties() { return entity ? entity->properties : player_properties; }
  const EntityDef& def() const { return *entity->def; }
};

struct Body;
struct Obstacle;

/// All entities and players of a world, in a grid by place.
class Objects {
 public:
  Objects(Server& server, World& world);
  ~Objects();

  /// `on_activate` has run when it returns. None for an unknown name, an unloaded place, or when it removed itself.
  ObjectRef add_entity(Vec3 pos, std::string_view name, const std::string& staticdata = {});
  /// None for an empty stack or an unregistered item. The DROPPED_ITEM's static data is then a `serialize`d table
  /// {itemstring, dropped_by}.
  ObjectRef add_item(Vec3 pos, const ItemStack& stack, Actor* dropper = nullptr);

  /// By id, players included.
  std::vector<ObjectRef> objects_near(Vec3 pos, double radius) const;
  std::vector<ObjectRef> objects_in_box(Vec3 min, Vec3 max) const;
  /// Active entities, all or of one name, by id.
  std::vector<ObjectRef> entities(std::string_view name = {}) const;
  /// Without making a list: for each object whose position lies in the box, in any order. `see` neither adds, moves
  /// nor removes objects.
  void visit(Vec3 min, Vec3 max, const std::function<void(Object&)>& see) const;
  int count_in_block(Pos block) const;
  /// Adds the boxes of those that are in a body's way and touch the region.
  void add_obstacles(const Box& region, const Body& body, std::vector<Obstacle>& out) const;
  ObjectRef by_id(int id) const;

  Player* get_player_by_name(std::string_view name) const;
  std::vector<Player*> get_connected_players() const;  // in order of joining

  /// What the server makes of it when a player's fall has ended on `ground`, `height` below the highest point since
  /// ground, liquid or ladder.
  Slot<void(Player&, double height, Pos ground)> landed;

  // The engine's part.
  Player& add_player(std::string name, Vec3 pos);
  void remove_player(Player& player);
  void step(double dtime);
  /// Whoever came into a block that isn't active goes to rest in it. Before steps and saves.
  void rest_strays();
  /// Ends a step: those that were removed go for good.
  void sweep();
  void end();
  void activate_block(MapBlock& block, double dtime_s);
  void deactivate_block(MapBlock& block);
  /// As they would be stored now.
  std::vector<StoredEntity> entities_of(const MapBlock& block) const;
  /// Removes all entities, in unloaded blocks too.
  void clear();
  void remove(Object& object);
  /// Puts an object there, with all that hangs on it.
  void place(Object& object, Vec3 pos);
  void attach(Object& child, Object& parent, ObjectRef::AttachmentInfo how);
  /// Lets it go from whatever it hangs on, the old parent's `on_detach_child` included.
  void detach(Object& child);
  void rightclick(Object& object, Actor& clicker);
  // Who is hurt: server/harm.cpp.
  bool punch(Object& object, Punch punch);
  void set_hp(Object& object, double hp, std::string_view reason);

 private:
  struct Impl;
  Server& server_;
  World& world_;
  std::unique_ptr<Impl> impl_;
};

}  // namespace engine
