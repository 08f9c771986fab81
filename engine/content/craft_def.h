#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

enum class CraftType { shaped, shapeless, cooking, fuel, toolrepair };

/// A cell is a name, `group:a`, `group:a,b`, or empty.
struct CraftDef {
  CraftType type = CraftType::shaped;
  std::string output;                            // an item string
  std::vector<std::vector<std::string>> recipe;  // rows; one row for all but `shaped`
  std::vector<std::pair<std::string, std::string>> replacements;
  double cooktime = 3, burntime = 1, additional_wear = 0;
};

// The compact text form: cells parted by blanks, rows by `/`, `-` for an empty cell:
// shaped("default:axe_wood", "group:wood group:wood / group:wood group:stick / - group:stick")
CraftDef shaped(std::string_view output, std::string_view rows);
CraftDef shapeless(std::string_view output, std::string_view cells);
CraftDef cooking(std::string_view output, std::string_view item, double cooktime = 3);
CraftDef fuel(std::string_view item, double burntime);

}  // namespace engine
