#pragma once
// What players' clicks do, for the clients' part: it has checked who clicks, at what, and when.
#include <optional>

#include "engine/server/server.h"

namespace engine {

/// One press of the left button: `on_use` of the wielded item, else a punch of what is pointed at. Not with each step
/// that the button is held on.
void left_click(Server& server, Player& player, const Pointed& pointed);

/// One press of the right button. Answers the node whose own form (metadata `form`) is to open instead: then nothing
/// else has happened.
std::optional<Pos> right_click(Server& server, Player& player, const Pointed& pointed);

/// The button was held for the node's dig time (`Server::dig_time` of the wielded item, the hand for an empty slot).
/// False when the game says no.
bool finish_dig(Server& server, Player& player, Pos under);

/// Drops `count` of what the player wields, by the item's `on_drop`.
void drop_wielded(Server& server, Player& player, int count);

/// How far an item reaches, the hand's for those that don't say, and whether a node can be pointed at with it.
double reach_of(const Content& content, const ItemStack& stack);
bool points_at(const Content& content, const ItemStack& stack, ContentId id);
/// Whether a player, or any, would be walled in by a full cube there.
bool stands_in(const Player& player, Pos pos);
bool is_anybody_in(const Server& server, Pos pos);
/// Whether somebody is near enough to a node for its form and its inventories.
bool is_near(const Content& content, Actor& who, Pos pos);

}  // namespace engine
