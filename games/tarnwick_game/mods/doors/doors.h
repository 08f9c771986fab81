#pragma once
#include <set>

#include "default/default.h"

namespace doors {

/// What every variant of a door carries.
struct DoorNode {
  std::string name;  // of the door and its item
  std::string sound_close, sound_open;
  double gain_close = 0.3, gain_open = 0.3;
};
struct TrapdoorNode {
  std::string sound_open, sound_close;
  double gain_open = 0.3, gain_close = 0.3;
};

/// An ordinary node definition with what is a door's own. Unset fields get defaults.
struct DoorDef {
  engine::ItemDef node{};  // description, inventory_image, groups, tiles, sounds
  bool protected_ = false;
  std::string sound_open = "doors_door_open", sound_close = "doors_door_close";
  double gain_open = 0.3, gain_close = 0.3;
  std::string recipe{};               // rows as in engine::shaped, of one door
  bool only_placer_can_open = false;  // older callers' word for `protected_`
};
struct TrapdoorDef {
  engine::ItemDef node{};
  std::string tile_front{}, tile_side{};
  bool protected_ = false;
  std::string sound_open = "doors_door_open", sound_close = "doors_door_close";
  double gain_open = 0.3, gain_close = 0.3;
  std::vector<engine::Box> nodebox_closed{}, nodebox_opened{};  // used when both are given
};
struct FencegateDef {
  std::string description{}, material{};
  engine::Tile texture{};
  engine::Groups groups{};
  engine::NodeSounds sounds{};
};

struct Doors;
/// A door or trapdoor in the world, to be opened and closed by anybody or nobody.
class DoorObject {
 public:
  DoorObject(engine::Server& server, const Doors& doors, engine::Pos pos, bool trapdoor)
      : pos(pos), server_(server), doors_(doors), trapdoor_(trapdoor) {}
  bool state() const;  // true: open
  bool open(engine::Actor* player = nullptr) const { return !state() && toggle(player); }
  bool close(engine::Actor* player = nullptr) const { return state() && toggle(player); }
  bool toggle(engine::Actor* player = nullptr) const;
  engine::Pos pos;

 private:
  engine::Server& server_;
  const Doors& doors_;
  bool trapdoor_;
};

struct Doors : engine::Package {
  std::set<std::string, std::less<>> registered_doors, registered_trapdoors;  // node names
  engine::Slot<std::optional<DoorObject>(engine::Pos)> get;
  /// False when refused. `clicker` none: opens only what nobody owns.
  engine::Slot<bool(engine::Pos, engine::Actor*clicker)> door_toggle, trapdoor_toggle;
  engine::Slot<void(const std::string&name, DoorDef)> register_, register_door;
  engine::Slot<void(const std::string& name, TrapdoorDef)> register_trapdoor;
  engine::Slot<void(const std::string& name, FencegateDef)> register_fencegate;
};

/// Opens or closes a fence gate; false when there is none, or it stands so already.
bool set_gate(engine::Server& server, engine::Pos pos, bool open);

void init(engine::Server& server);

}  // namespace doors
