#pragma once
#include "web/subject.h"

namespace web {

/// From where somebody sees the world: nodes to the right, up and ahead of his head.
struct Seat {
  Vec3 offset;
  double lift = 0;  // by how much of that the whole of him is higher, with what carries him
};
Seat seat_of(const Shared& shared, const Player& player);
/// What carries him: an `animal`, a `dragon` or `wyvern` that he steers, a `cart`, or a `seat`, which is whatever else
/// doesn't live. Empty: nothing.
std::string_view ride_of(const Player& player);

}  // namespace web
