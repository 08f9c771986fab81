/*
 * Plain data for shaping land: biomes, ores, decorations, and schematics made of node cells. Ores
 * and decorations each use one flat struct for all their kinds, with an enum telling the kind and
 * defaults for the rest. Nodes are held by name here, not by number. Only Schematic has behaviour,
 * the indexing of its cells by position.
 */
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/names.h"
#include "engine/base/noise.h"
#include "engine/content/forward.h"

namespace engine {

/// Any field may be absent and reads back as absent.
struct BiomeDef {
  std::string name;
  std::optional<std::string> node_top;
  // Optional, so that a depth written as 0 differs from one left out.
  std::optional<int> depth_top;
  std::optional<std::string> node_filler;
  std::optional<int> depth_filler;
  std::optional<std::string> node_stone, node_dust, node_water_top;
  std::optional<int> depth_water_top;
  std::optional<std::string> node_river_water, node_riverbed;
  std::optional<int> depth_riverbed;
  // Not optional: a list left out and an empty one look the same.
  NameList node_cave_liquid;
  std::optional<std::string> node_dungeon, node_dungeon_alt, node_dungeon_stair;
  std::optional<int> y_min, y_max, vertical_blend;
  std::optional<double> heat_point, humidity_point;
};

enum class OreType { scatter, blob, sheet, stratum };
struct OreDef {
  OreType ore_type = OreType::scatter;
  std::string ore;
  NameList wherein;
  int clust_scarcity = 1, clust_num_ores = 1, clust_size = 1;
  int y_min = -31000, y_max = 31000;
  double threshold = 0;
  std::optional<NoiseSpec> noise_params;
  // A list left out stays distinct from one given but empty.
  std::optional<NameList> biomes;
  int column_height_min = 1, column_height_max = 16;
  double column_midpoint_factor = 0.5;
  int stratum_thickness = 8;
};

struct SchematicCell {
  SharedName node;  // "" leaves the cell alone
  uint8_t param2 = 0;
  bool force = false;
  float probability = 1;
};
/// Cells x fastest, then y, then z.
struct Schematic {
  Pos size;
  std::vector<SchematicCell> cells;
  std::vector<double> layer_probability;  // by y; empty = all. The layers above one left out move down
  // The caller must keep p within 0 and size - 1 on each axis, and cells must hold size.x * size.y
  // * size.z entries. With size 3, 4, 5 the position 1, 2, 3 is cell 1 + 3 * (2 + 4 * 3) = 43.
  SchematicCell& at(Pos p) { return cells[size_t(p.x + size.x * (p.y + size.y * p.z))]; }
  const SchematicCell& at(Pos p) const { return cells[size_t(p.x + size.x * (p.y + size.y * p.z))]; }
};

enum class DecorationType { simple, schematic };
enum class Rotation { r0, r90, r180, r270, random };
struct DecorationDef {
  std::string name;
  DecorationType deco_type = DecorationType::simple;
  NameList place_on;
  int sidelen = 16;
  double fill_ratio = 0;
  std::optional<NoiseSpec> noise_params;
  std::optional<NameList> biomes;
  int y_min = -31000, y_max = 31000;
  NameList spawn_by;
  int num_spawn_by = 0;
  int place_offset_y = 0;
  bool force_placement = false, place_center_x = false, place_center_z = false;
  NameList decoration;
  int height = 1, height_max = 0, param2 = 0, param2_max = 0;
  std::string schematic;
  Rotation rotation = Rotation::r0;
};

}  // namespace engine
