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

struct GridPiece;

/// The engine's record of an object; everybody else holds an ObjectRef.
struct alignas(64) Object {
  Object(class Objects& owner, int id, Vec3 pos) : pos(pos), ref_(ObjectRef::seat(*this, id)), owner(&owner), id(id) {}
  Object(const Object&) = delete;
  ~Object() {
    entity.reset();  // it still knows where it was
    ref_.leave();
  }

  // What each step looks at stands together, and first what others look for.
  Vec3 pos;

 private:
  ObjectRef ref_;

 public:
  // Its properties, as they were when the step began.
  bool is_obstacle = false;  // with a solid box
  bool is_giant = false;
  bool physical = false, collides = false, hits_all = false, turns = false;
  bool is_saved = false;
  bool removed = false;
  Object* parent = nullptr;
  Box box;
  double stepheight = 0;
  Vec3 velocity, acceleration;
  std::unique_ptr<Entity> entity;  // or
  Player* player = nullptr;
  MoveResult moved;
  // Its place in the grid.
  GridPiece* piece = nullptr;
  int column = 0, index = 0;
  Pos map_block;
  bool asleep = false;  // a step failed, or `on_activate`: then what it began with is stored again
  bool woken = false;
  Vec3 rotation;
  class Objects* owner;
  int id;
  int hp = 10;
  Groups armor_groups{"fleshy=100"};
  std::string texture_modifier;
  ObjectAnimation animation;
  std::map<std::string, BonePose, std::less<>> bones;
  std::vector<Object*> children;
  ObjectRef::AttachmentInfo attachment;
  ObjectRef shooter;
  std::string woken_with;  // the static data it began with

  ObjectRef ref() const { return ref_; }
  ObjectProperties& properties() { return entity ? entity->properties : player->own_properties_; }
  const EntityDef& def() const { return *entity->def; }
};

/// What an object hangs on in the end, itself when on nothing.
const Object& root(const Object& object);

struct Body;
struct Obstacle;

/// All entities and players of a world, in a grid by place.
class Objects {
 public:
  Objects(Server& server, World& world);
  ~Objects();
  const World& world() const { return world_; }

  /// `on_activate` has run when it returns. None for an unknown name, an unloaded place, or when it removed itself.
  ObjectRef add_entity(Vec3 pos, std::string_view name, const std::string& staticdata = {});
  /// None for an empty stack. The DROPPED_ITEM's static data is a `serialize`d table {itemstring, dropped_by}.
  ObjectRef add_item(Vec3 pos, const ItemStack& stack, Actor* dropper = nullptr);

  /// By id, players included.
  std::vector<ObjectRef> objects_near(Vec3 pos, double radius) const;
  std::vector<ObjectRef> objects_in_box(Vec3 min, Vec3 max) const;
  /// Active entities, all or of one name, by id.
  std::vector<ObjectRef> entities(std::string_view name = {}) const;
  bool any_of(const EntityDef& def) const;
  /// Without making a list: for each object whose position lies in the box, in any order. `see` neither adds, moves
  /// nor removes objects.
  void visit(Vec3 min, Vec3 max, const std::function<void(Object&)>& see) const;
  /// How far the selection box of anybody goes from its object's position, at most.
  double selection_reach() const;
  int count_in_block(Pos block) const;
  /// How many of a name sleep within a radius: in land that is loaded, but not active. Looks through all of it.
  int count_asleep(std::string_view name, Vec3 pos, double radius) const;
  /// Adds the boxes of those that are in a body's way and touch the region.
  void add_obstacles(const Box& region, const Body& body, std::vector<Obstacle>& out) const;
  ObjectRef by_id(int id) const;

  Player* get_player_by_name(std::string_view name) const;
  std::vector<Player*> get_connected_players() const;  // in order of joining

  /// What the server makes of it when a player's fall has ended on `ground`, `height` below the highest point since
  /// ground, liquid or ladder.
  Slot<void(Player&, double height, Pos ground)> landed;
  /// Hears of each entity that goes with the end of this step: dead, caught or used up.
  Slot<void(Object&)> removed;
  /// From where a player is shown the world, if not as packages say: nodes to the right, up and ahead of his head.
  Slot<Vec3(const Player&)> seat;

  // The engine's part.
  Player& add_player(std::string name, Vec3 pos);
  void remove_player(Player& player);
  void step(double dtime);
  /// Players go ahead of the next step, so that whoever looks on sees them move smoothly. The step has them walk the
  /// rest.
  void walk_ahead(double dtime);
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
  double ahead_ = 0;  // seconds that players have walked since the last step
  std::unique_ptr<Impl> impl_;
};

}  // namespace engine
