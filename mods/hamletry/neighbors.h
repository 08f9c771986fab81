#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/vec.h"

namespace hamletry {

/// The six steps by their names: "+x", "-x" and so on.
std::map<std::string, engine::Pos> get_euclidean_neighbors();
/// All offsets that so many steps lead to, nearest first; `axes` says along which, in which order.
std::vector<engine::Pos> get_eneigbor_offsets(int radius = 1, std::string_view axes = "xzy");
std::vector<engine::Pos> get_eneigbor_offsets(int radius, const std::vector<engine::Pos>& steps);

}  // namespace hamletry
