// Building sites, the plans of houses, and who lives where.
#include <algorithm>
#include <filesystem>
#include <fstream>

#include "engine/base/saved_map.h"
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

constexpr std::string_view kSites = "hamletry_building_sites", kHomes = "hamletry_homes";
constexpr double kFarthestPart = 200;  // of a plan, from its corner

std::string cut_out(std::string text, std::initializer_list<std::string_view> words) {
  for (const std::string_view word : words) text = replace_all(std::move(text), word, "");
  return text;
}

// Clamping comes before the cast, since a double outside the range of uint8_t has no defined
// conversion: 300 becomes 255 and -1 becomes 0. A value that is no number counts as 0.
uint8_t param(const Value& value) { return uint8_t(std::clamp(value.number_or(0), 0.0, 255.0)); }

/// World files that hold a map as it is.
template <class Map>
void read_map(Hamletry& hamletry, std::string_view file, Map& map) {
  read_field(read_table(*hamletry.server, file), map);
}
template <class Map>
void write_map(const Hamletry& hamletry, std::string_view file, const Map& map) {
  Value data;
  write_field(data, map);
  hamletry.server->write_world_file(file, serialize(data));
}

/// The marker of a home, or none when it is gone or doesn't say yet where bed and door are.
const NodeMeta* marker_of(const Hamletry& hamletry, const Home& home) {
  Server& server = *hamletry.server;
  // The marker may lie in land that isn't loaded; its node has to be there before its name can
  // tell whether the marker still stands.
  if (!server.world.is_loaded(home.marker)) server.world.load_area(home.marker, home.marker);
  if (server.world.get_node(home.marker).name != kMarker) return nullptr;
  const NodeMeta& meta = server.world.meta(home.marker);
  if (meta.get("valid") == "true") return &meta;
  // An unconfigured marker is reported to its owner, or to the log when it has none, and the
  // caller gets no place.
  for (const std::string& line : {std::string("The data of an unconfigured home was requested."),
                                  "Given home position:" + pos_text(home.marker)}) {
    if (meta.get("owner").empty())
      hamletry.log.warning(line);
    else
      server.chat_to(meta.get("owner"), line);
  }
  return nullptr;
}

/// Bottom layer first, in it row by row.
bool is_sooner(const Part& a, const Part& b) {
  // is_part_of_house searches by halves in this same order, so a change here must suit both the
  // sorting and the search, and parts already saved in the old order would no longer be found.
  return std::tie(a.pos.y, a.pos.z, a.pos.x) < std::tie(b.pos.y, b.pos.z, b.pos.x);
}

std::optional<Vec3> read_place(const Hamletry& hamletry, const Home& home, const char* key, std::optional<Vec3>& known,
                               bool& update) {
  // A known place is returned without touching the marker until its update flag is raised. The
  // flag is lowered only after a successful read, so a missing or unconfigured marker yields
  // nothing now and is asked again on the next call.
  if (known && !update) return known;
  const NodeMeta* const marker = marker_of(hamletry, home);
  const auto pos = marker ? typed_pos(marker->get(key)) : std::nullopt;
  if (!pos) return {};
  update = false;
  return known = pos;
}

}  // namespace

void write_field(Value& to, const Part& part) {
  to = Table{{"pos", part.pos}, {"node", Table{{"name", part.name}, {"param1", part.param1}, {"param2", part.param2}}}};
}
bool read_field(const Value& from, Part& part) {
  const auto pos = from["pos"].pos();
  const Value& node = from["node"];
  // An entry without a position in the world or without a node name is refused, and part stays as
  // it was.
  if (!pos || out_of_limit(*pos) || !node["name"].text()) return false;
  part = {round_pos(*pos), *node["name"].text(), param(node["param1"]), param(node["param2"])};
  return true;
}

std::string get_registered_nodename(std::string_view name) {
  std::string out(name);
  if (name.find("doors:") != std::string_view::npos) {
    // Door states lose their endings, so "doors:door_wood_b_1" becomes "doors:door_wood". What
    // still contains "_t" or "hidden" after that counts as air.
    out = cut_out(out, {"_b_1", "_b_2", "_a"});
    return out.find("_t") != std::string::npos || out.find("hidden") != std::string::npos ? "air" : out;
  }
  if (name.find("stairs") != std::string_view::npos) return cut_out(out, {"upside_down"});
  if (name.find("farming") == std::string_view::npos) return out;
  // Takes out each underscore followed by a digit, so "farming:wheat_8" becomes "farming:wheat".
  // After a cut i stays put, because the next characters have moved into its place.
  for (size_t i = 0; i + 1 < out.size();) {
    if (out[i] == '_' && out[i + 1] >= '0' && out[i + 1] <= '9')
      out.erase(i, 2);
    else
      ++i;
  }
  return out;
}

std::vector<std::string> get_materials(const Site& site) {
  std::vector<std::string> names;
  // The order of the parts is kept, so a row in the marker's list stands for the part at the same
  // place in nodedata.
  for (const Part& part : site.nodedata) names.push_back(part.name);
  return names;
}

std::optional<Pos> get_build_pos(const NodeMeta& marker) {
  const auto pos = typed_pos(marker.get("build_pos"));
  return pos ? std::optional(round_pos(*pos)) : std::nullopt;
}

const Site* Hamletry::find_site(Pos build_pos) const {
  const auto found = building.find(hash_pos(build_pos));
  return found == building.end() ? nullptr : &found->second;
}

bool Hamletry::is_part_of_house(Pos pos) const {
  const std::string_view node = server->world.get_node(pos).name;
  return std::any_of(building.begin(), building.end(), [&](const auto& site) {
    const auto& parts = site.second.nodedata;
    // The halving search needs nodedata sorted by is_sooner, as load_schematic leaves it. A
    // position in the plan isn't enough: the node standing there must also be the planned one.
    const auto part = std::lower_bound(parts.begin(), parts.end(), Part{.pos = pos, .name = {}}, is_sooner);
    return part != parts.end() && part->pos == pos && server->content.resolve(part->name) == node;
  });
}

bool Hamletry::is_near_house(Pos pos) const {
  constexpr int kCrown = 3;  // so far a tree spreads
  return std::any_of(building.begin(), building.end(), [&](const auto& site) {
    return std::any_of(site.second.nodedata.begin(), site.second.nodedata.end(), [&](const Part& part) {
      // Height is left out, so a column counts at any level. With a part at x=10, z=10, the column
      // 13,7 is near and 14,10 is not.
      return std::abs(part.pos.x - pos.x) <= kCrown && std::abs(part.pos.z - pos.z) <= kCrown;
    });
  });
}

void Hamletry::load_schematic(const std::string& file, Pos marker) {
  const std::string path = server->packages.path("hamletry") + "/schems/" + file;
  std::ifstream in(path);
  if (!in) return log.warning(fmt::format("schematic \"{}\" does not exist", path));
  const auto plan = deserialize(std::string(std::istreambuf_iterator<char>(in), {}));
  if (!plan || !plan->table()) return log.warning(fmt::format("schematic \"{}\" is broken", path));
  const auto origin = get_build_pos(server->world.meta(marker));
  if (!origin) return;

  std::vector<Part> parts;
  for (const auto& [key, entry] : *plan->table()) {
    const auto offset = entry.pos();
    const std::string* const name = entry["name"].text();
    // Entries without a place or name, too far from the corner or outside the world are left out
    // one by one; the rest of the plan still loads.
    if (!offset || !name || length(*offset) > kFarthestPart || out_of_limit(*origin + *offset)) continue;
    // An unknown node becomes air with both params 0 rather than being dropped, so its cell
    // remains part of the plan. The lookup uses the reduced name, but the part keeps the name from
    // the plan.
    const bool known = server->content.find(get_registered_nodename(*name)) != nullptr;
    parts.push_back({*origin + round_pos(*offset), known ? *name : "air", known ? param(entry["param1"]) : uint8_t(0),
                     known ? param(entry["param2"]) : uint8_t(0)});
  }
  // The plan's table has no building order of its own; sorting puts lower layers first, and parts
  // at the same position keep the order they were read in.
  std::stable_sort(parts.begin(), parts.end(), is_sooner);
  get_site(*origin).nodedata = std::move(parts);
  sites_changed = true;
}

// ---- Homes

Home* Hamletry::get_home(std::string_view inventory_name) {
  const auto found = homes.find(inventory_name);
  return found == homes.end() ? nullptr : &found->second;
}

void Hamletry::set_home(Villager& villager, Pos marker) {
  // A fresh Home drops the bed and door cached for an earlier marker. The new marker must be set
  // before get_bed and get_door, which read from it.
  Home& home = homes[villager.inventory_name] = Home();
  home.marker = marker;
  homes_changed = true;
  villager.live_at(get_bed(home), get_door(home));
}

// The flag is only ever raised here: removing a villager without a home must not undo a change
// that still waits to be saved.
void Hamletry::remove_home(const Villager& villager) { homes_changed |= homes.erase(villager.inventory_name) > 0; }

std::optional<Vec3> Hamletry::get_door(Home& home) {
  return read_place(*this, home, "door", home.door, home.update_door);
}
std::optional<Vec3> Hamletry::get_bed(Home& home) { return read_place(*this, home, "bed", home.bed, home.update_bed); }

void add_sites(Hamletry& hamletry) {
  read_map(hamletry, kSites, hamletry.building);
  read_map(hamletry, kHomes, hamletry.homes);
  std::erase_if(hamletry.homes, [](const auto& entry) { return out_of_limit(entry.second.marker); });
  // Each flag is lowered as it is read, so a map is written only if it has changed since the last
  // save.
  hamletry.server->on_save([&hamletry] {
    if (std::exchange(hamletry.sites_changed, false)) write_map(hamletry, kSites, hamletry.building);
    if (std::exchange(hamletry.homes_changed, false)) write_map(hamletry, kHomes, hamletry.homes);
  });
}

}  // namespace hamletry
