#pragma once
#include <cstdint>

namespace engine {

// What definitions mention and later folders define.
class Actor;
class Entity;
class Inventory;
class ItemStack;
class Metadata;
class ObjectRef;
class Player;
class Server;
struct MoveResult;
struct Node;
struct NodeTable;
struct Pointed;
struct Punch;

/// A node name's number in this world. 0 is `air`, 1 is `ignore`.
using ContentId = uint16_t;
inline constexpr ContentId kAir = 0, kIgnore = 1;

}  // namespace engine
