#pragma once
// What pieces do beside holding things: they seat people and lay them down, join their like, hang, swing and tell the
// time.
#include "furnex/decor_api/decor.h"

namespace furnex {

// ---- Seats (seats.cpp)

/// Where somebody sits, on a piece whose back is at +z.
struct Seat {
  Vec3 pos{}, rotation{};
  std::string_view poses = "sit1";  // one of them; `sit3` is for seats at a table
};
void add_seat(Server& server, PieceDef& piece, const Seat& seat);
void add_sitting(Server& server);

// ---- Pieces that join (joining.cpp)

/// What a piece looks like beside others of its kind.
struct Shape {
  std::string_view part, mesh;
};
enum class Joins { around, in_row };
/// Tables join on all sides: edge corner middle edge_middle off_edge. Sofas, rails and low fences make rows that turn
/// corners: left_side right_side middle corner.
void register_joining(Server& server, PieceDef piece, Joins how, std::initializer_list<Shape> shapes,
                      const Boxes& corner = {});
/// Two that stand side by side become one, which reaches over the right one's cell.
struct Double {
  std::string description;
  std::string_view mesh, picture{};
  bool always_splits = false;  // leaves one of the two however it goes, not only when it's dug
};
void register_pair(Server& server, PieceDef piece, const Double& twice);
/// The part that a node is of a piece that joins, "" for the piece itself; none for other nodes.
std::optional<std::string_view> joined_part(const Server& server, Pos pos);

// ---- Beds (beds.cpp)

/// For one who lies in the cell before it; the double is for two.
void register_bed(Server& server, PieceDef piece, const Double& twice);
void add_beds(Server& server);

// ---- What hangs (curtains.cpp, hanging.cpp)

/// Hangs from a node of group `hanger` by its rings, or from another curtain.
struct Curtain {
  std::string_view family, sound;
  bool with_rings = false;
};
void add_curtain(Server& server, PieceDef& piece, const Curtain& curtain);
/// All that hangs there comes down.
void drop_curtains(Server& server, Pos top);

/// A run that hangs from a ceiling, by the names of its parts. Without a bottom it ends in a medium one.
struct HangingFamily {
  std::string_view top, medium, bottom{};
};
enum class HangingPart { top, medium, bottom };
void add_hanging(Server& server, PieceDef& piece, const HangingFamily& family, HangingPart part);

// ---- Banisters (banisters.cpp)

struct BanisterShape {
  std::string_view part, mesh;  // raised_left raised_right spiral corner
  Boxes boxes;
};
/// One that is placed on stairs or a landing stands at their edges.
void register_banister(Server& server, PieceDef piece, std::initializer_list<BanisterShape> shapes);

// ---- Doors (doors.cpp)

/// It's a node while it rests, and an entity of that name while it moves.
struct DoorDef {
  bool sliding = false;  // else it swings about its hinge
  bool pairs = false;    // one beside another opens the other way
  bool has_lock = false;
  double vel = 120;                               // degrees or nodes a second
  std::string_view sound = "furnex_wooden_door";  // before `_open` and `_close`
};
void register_door(Server& server, PieceDef piece, const DoorDef& door);

// ---- Clocks (clocks.cpp)

/// What swings or ticks in a clock that goes.
struct ClockWork {
  std::string_view wheel;  // the entity
  std::string_view sound;
  double hear_distance = 12;
  bool swings = false;
};
void add_clock(Server& server, PieceDef& piece, const ClockWork& work);
void register_wheel(Server& server, std::string_view name, std::string_view mesh, std::string_view texture);

}  // namespace furnex
