/*
 * Turns the registered biomes, ores and decorations, which speak of nodes by name, into a Kit that
 * speaks of them by id. In make_kit one Resolver looks up the names; biomes come first, then ores
 * and decorations, then the tables derived from them all. A biome's id is its place in the list,
 * and the per-biome flags are indexed by it. Ores and decorations keep pointers to their
 * definitions, in the Content or in the kit's own land, so these must stay in place while the kit
 * is in use.
 */
#include <algorithm>
#include <cmath>

#include "engine/base/random.h"
#include "engine/mapgen/land.h"
#include "engine/world/schematics.h"

namespace engine {
namespace {

/// Looks names up and says once which of them nobody registered.
class Resolver {
 public:
  Resolver(Content& content, Log& log, const std::vector<BiomeDef>& biomes)
      : content_(content), log_(log), biomes_(biomes) {}

  // Follows aliases first, then takes only what is registered as a node. Everything else gives
  // kIgnore, which callers have to check for or store as "none".
  ContentId node(std::string_view name, std::string_view what) {
    const std::string_view end = content_.resolve(name);
    if (const ItemDef* const def = content_.find(end); def && def->is_node()) return content_.id(end);
    if (!is_package_on(name)) return kIgnore;
    const std::string text = std::string(what) + ": there is no node \"" + std::string(name) + "\"";
    // The text includes who asked, so a name missing in two biomes is reported once for each.
    if (std::find(said_.begin(), said_.end(), text) == said_.end()) {
      log_.warning("Land: " + text);
      said_.push_back(text);
    }
    return kIgnore;
  }
  ContentId node(const std::optional<std::string>& name, std::string_view what) {
    return name ? node(std::string_view(*name), what) : kIgnore;
  }

  /// By id; empty when it holds everywhere.
  std::vector<uint8_t> biomes(const std::optional<NameList>& names) {
    // No list at all gives an empty result, but a list that matches no biome gives flags that are
    // all 0, which means nowhere. The one slot beyond the last biome stays 0.
    if (!names) return {};
    std::vector<uint8_t> in(biomes_.size() + 1);
    for (size_t i = 0; i < biomes_.size(); ++i) in[i] = names->contains(biomes_[i].name);
    return in;
  }
  const std::vector<BiomeDef>& all_biomes() const { return biomes_; }

 private:
  /// Whether somebody has registered anything under the name's prefix: what a package that is off would have had
  /// is no mistake.
  bool is_package_on(std::string_view name) const {
    // "default:stone" gives "default:". Without a colon, find returns npos, adding 1 wraps to 0
    // and the prefix is empty; every item starts with that, so such names are reported as soon as
    // anything is registered.
    const std::string_view prefix = name.substr(0, name.find(':') + 1);
    const auto& items = content_.items();
    return std::any_of(items.begin(), items.end(), [&](const ItemDef& def) { return def.name.starts_with(prefix); });
  }

  Content& content_;
  Log& log_;
  const std::vector<BiomeDef>& biomes_;
  std::vector<std::string> said_;
};

Biome resolve(Resolver& resolver, const BiomeDef& def, int id) {
  const std::string what = "biome \"" + def.name + "\"";
  const auto node = [&](const std::optional<std::string>& name) { return resolver.node(name, what); };
  // One node deep unless the definition says otherwise, and at most 1000.
  const auto depth = [](const std::optional<int>& depth) { return std::min(depth.value_or(1), 1000); };
  Biome b{.id = id,
          .heat = float(def.heat_point.value_or(50)),
          .humidity = float(def.humidity_point.value_or(50)),
          .y_min = def.y_min.value_or(-31000),
          .y_max = def.y_max.value_or(31000),
          .vertical_blend = def.vertical_blend.value_or(0),
          .top = node(def.node_top),
          .filler = node(def.node_filler),
          .stone = node(def.node_stone),
          .dust = node(def.node_dust),
          .water_top = node(def.node_water_top),
          .river_water = node(def.node_river_water),
          .riverbed = node(def.node_riverbed),
          .dungeon = node(def.node_dungeon),
          .dungeon_alt = node(def.node_dungeon_alt),
          .dungeon_stair = node(def.node_dungeon_stair),
          .depth_top = depth(def.depth_top),
          .depth_filler = depth(def.depth_filler),
          .depth_water_top = depth(def.depth_water_top),
          .depth_riverbed = depth(def.depth_riverbed)};
  // Unknown liquids are dropped here, while the single nodes above keep kIgnore in their place.
  for (const std::string& name : def.node_cave_liquid)
    if (const ContentId liquid = resolver.node(std::string_view(name), what); liquid != kIgnore)
      b.cave_liquids.push_back(liquid);
  return b;
}

/// Different cells of a cube.
Cluster scattered(const OreDef& def, Random& random) {
  std::vector<Pos> cube;
  for (int z = 0; z < def.clust_size; ++z)
    for (int y = 0; y < def.clust_size; ++y)
      for (int x = 0; x < def.clust_size; ++x) cube.push_back({x, y, z});
  // A cube of size 2 has 8 cells, so asking for 12 ores gives 8.
  const size_t count = std::min(size_t(def.clust_num_ores), cube.size());
  // A shuffle that stops after count steps: each step swaps in one of the cells not yet chosen, so
  // none comes twice and only count draws are made.
  for (size_t i = 0; i < count; ++i) std::swap(cube[i], cube[size_t(random(int64_t(i), int64_t(cube.size()) - 1))]);
  cube.resize(count);
  std::sort(cube.begin(), cube.end());
  return cube;
}

/// Shapes to choose from, so that placing one takes neither draws nor noise. Not for blobs whose noise changes so
/// slowly that it says where they are big and where there are none.
void make_clusters(Ore& ore, uint64_t seed) {
  constexpr int kShapes = 64;
  Random random(seed);
  const OreDef& def = *ore.def;
  const auto somewhere = [&] { return int(random(-30000, 30000)); };
  for (int i = 0; i < kShapes; ++i) {
    // Blobs get shapes only if their noise changes quickly: with size 5, a spread of up to 20 on
    // every axis. For slower noise the list of clusters stays empty.
    if (def.ore_type == OreType::scatter) {
      ore.clusters.push_back(scattered(def, random));
    } else if (const Vec3 spread = def.noise_params.value_or(NoiseSpec{}).spread;
               std::max({spread.x, spread.y, spread.z}) <= 4 * def.clust_size) {
      const int x = somewhere(), y = somewhere();
      ore.clusters.push_back(blob_at(ore, {x, y, somewhere()}));
    }
  }
}

std::optional<Ore> resolve(Resolver& resolver, const Content& content, const OreDef& def, size_t place, uint64_t seed) {
  // The ore is given up if its own node is unknown or if nothing it could replace exists.
  Ore ore{.def = &def, .id = resolver.node(std::string_view(def.ore), "ore"), .biomes = resolver.biomes(def.biomes)};
  ore.wherein = content.node_set(def.wherein);
  if (ore.id == kIgnore || ore.wherein.empty()) return {};
  if (def.clust_size > 64) return {};  // no chunk has room for many of them
  NoiseSpec noise = def.noise_params.value_or(NoiseSpec{});
  // Ores without noise settings would otherwise all share one pattern; their place in the
  // registered list tells them apart.
  if (!def.noise_params) noise.seed = int(place);
  // Has to be set before make_clusters, which hands the whole ore on to blob_at.
  ore.noise.emplace(noise, int64_t(seed));
  if (def.ore_type == OreType::scatter || def.ore_type == OreType::blob) make_clusters(ore, step_seed(seed, place));
  return ore;
}

void resolve(Resolver& resolver, const Content& content, const Schematic& schematic, std::string_view name,
             Decoration& deco) {
  deco.schematic = &schematic;
  const std::string what = "schematic \"" + std::string(name) + "\"";
  Stamp stamp{};
  const SchematicCell* last = nullptr;  // mostly the next one is the same
  for (size_t i = 0; i < schematic.cells.size(); ++i) {
    const SchematicCell& cell = schematic.cells[i];
    // Cells that can never be placed take up no stamp.
    if (cell.node.empty() || cell.probability <= 0) continue;
    if (!last || last->node != cell.node || last->param2 != cell.param2) {
      stamp.id = resolver.node(std::string_view(cell.node.text()), what);
      // Worked out for all four turns now, so that placing needs only a lookup.
      for (int turn = 0; turn < 4; ++turn)
        stamp.param2[size_t(turn)] = turn_param2(content.node(stamp.id).paramtype2, cell.param2, turn);
      last = &cell;
    }
    // Stands outside the block above because a run of cells with the same unknown node skips that
    // block and still has to be left out.
    if (stamp.id == kIgnore) continue;
    const int at = int(i), rows = schematic.size.y;
    // Cells run along x first, then y, then z: in a schematic of 5 by 4 by 5, cell 27 lies at x 2,
    // y 1, z 1.
    stamp.at = {at % schematic.size.x, at / schematic.size.x % rows, at / schematic.size.x / rows};
    stamp.probability = cell.probability;
    stamp.force = cell.force;
    deco.stamps.push_back(stamp);
  }
}

std::optional<Decoration> resolve(Resolver& resolver, const Content& content, const DecorationDef& def,
                                  const Schematic* schematic, int id, uint64_t seed, Log& log) {
  const std::string what = "decoration \"" + def.name + "\"";
  Decoration deco{.def = &def, .id = id, .biomes = resolver.biomes(def.biomes), .y_min = def.y_min, .y_max = def.y_max};
  deco.place_on = content.node_set(def.place_on);
  deco.spawn_by = content.node_set(def.spawn_by);
  // With nothing to stand on it could not be placed anywhere, so the rest is spared.
  if (deco.place_on.empty()) return {};
  if (def.noise_params) deco.noise.emplace(*def.noise_params, int64_t(seed));
  if (def.deco_type == DecorationType::schematic) {
    if (!schematic) {
      log.warning("Land: " + what + ": there is no schematic \"" + def.schematic + "\"");
      return {};
    }
    resolve(resolver, content, *schematic, def.schematic, deco);
  } else {
    for (const std::string& name : def.decoration)
      if (const ContentId node = resolver.node(std::string_view(name), what); node != kIgnore)
        deco.nodes.push_back(node);
    if (deco.nodes.empty()) return {};
  }
  // Reach is counted from the ground node. A simple decoration starts one above it: with no offset
  // and a greatest height of 4 it covers 1 to 4.
  deco.reach.below = def.place_offset_y + (def.deco_type == DecorationType::simple);
  deco.reach.above = deco.reach.below + std::max({1, def.height, def.height_max}) - 1;
  // Two turns are enough, since half a turn leaves the size as it was.
  for (int turn = 0; deco.schematic && turn < 2; ++turn) {
    const Pos size = turned_size(deco.schematic->size, turn);
    deco.reach.above = std::max(deco.reach.above, def.place_offset_y + size.y - 1);
    // Centred, a schematic 5 wide reaches 2 to the side; otherwise it may lie wholly on one side
    // and reach 4.
    deco.reach.beside = std::max({deco.reach.beside, def.place_center_x ? size.x / 2 : size.x - 1,
                                  def.place_center_z ? size.z / 2 : size.z - 1});
  }
  if (!deco.biomes.empty()) {  // the heights at which its biomes can be
    // Starts the wrong way round, so if none of its biomes exists the range ends up empty and the
    // decoration has no height to stand at.
    int low = 31000, high = -31000;
    for (size_t i = 0; i < resolver.all_biomes().size(); ++i) {
      const BiomeDef& biome = resolver.all_biomes()[i];
      if (!deco.biomes[i]) continue;
      low = std::min(low, biome.y_min.value_or(-31000));
      // The blend counts as well: a biome up to 200 with a blend of 8 allows 208.
      high = std::max(high,
                      std::min(31000, biome.y_max.value_or(31000) + std::min(biome.vertical_blend.value_or(0), 31000)));
    }
    deco.y_min = std::max(deco.y_min, low);
    deco.y_max = std::min(deco.y_max, high);
  }
  return deco;
}

/// Decorations that stand on one land's own ground are not looked for in others.
void find_grounds(Kit& kit) {
  // Nodes that may turn up in more than one land: the common ones, and whatever ores and
  // decorations put down.
  NodeSet elsewhere;
  for (const ContentId id : {kAir, kit.stone, kit.water, kit.river_water}) elsewhere.add(id);
  for (const Ore& ore : kit.ores) elsewhere.add(ore.id);
  for (const Decoration& deco : kit.decorations) {
    for (const ContentId id : deco.nodes) elsewhere.add(id);
    for (const Stamp& stamp : deco.stamps) elsewhere.add(stamp.id);
  }
  for (Decoration& deco : kit.decorations) {
    // Its grounds stay empty, as what it stands on is not bound to certain biomes.
    if (deco.place_on.meets(elsewhere)) continue;
    for (const Biome& b : kit.biomes.all()) {
      bool lays =
          std::any_of(b.cave_liquids.begin(), b.cave_liquids.end(), [&](auto id) { return deco.place_on.has(id); });
      for (const ContentId id : {b.top, b.filler, b.stone, b.dust, b.water_top, b.river_water, b.riverbed, b.dungeon,
                                 b.dungeon_alt, b.dungeon_stair})
        lays |= deco.place_on.has(id);
      // One flag for each biome, in the order of the kit's biomes, even where it is 0.
      deco.grounds.push_back(lays);
    }
  }
}

}  // namespace

std::shared_ptr<Kit> make_kit(Content& content, Log& log, uint64_t seed, const Notices& noticed, bool v6) {
  auto kit = std::make_shared<Kit>();
  if (v6) kit->own = v6_land();
  // Refers into the kit or the content rather than copying, so the kit's own land has to be loaded
  // before this.
  const std::vector<BiomeDef>& biome_defs = v6 ? kit->own.biomes : content.biomes();
  Resolver resolver(content, log, biome_defs);
  const auto ground = [&](std::string_view alias, ContentId other) {
    const ContentId id = resolver.node(alias, "the ground");
    return id == kIgnore ? other : id;
  };
  kit->seed = seed;
  kit->noticed = noticed;
  kit->stone = content.id(content.resolve("mapgen_stone"));
  kit->water = ground("mapgen_water_source", kAir);
  // Falls back on the water just found, and through that on air, so the order of these two
  // matters.
  kit->river_water = ground("mapgen_river_water_source", kit->water);

  std::vector<Biome> biomes;
  for (const BiomeDef& def : biome_defs) {
    // The size before adding is the new biome's place, which keeps ids in step with the flags from
    // Resolver.
    biomes.push_back(resolve(resolver, def, int(biomes.size())));
    biomes.back().temple = v6 && def.name.starts_with("desert");
  }
  kit->biomes = Biomes(std::move(biomes), seed);

  // The ore's place is the registered one, not the one in the kit, so an ore left out does not
  // change the seeds of those after it.
  for (size_t i = 0; i < content.ores().size(); ++i)
    if (auto ore = resolve(resolver, content, content.ores()[i], i, seed)) kit->ores.push_back(std::move(*ore));
  const auto decorate = [&](const DecorationDef& def, const Schematic* schematic, int id) {
    auto deco = resolve(resolver, content, def, schematic, id, seed, log);
    if (!deco) return;
    // Matched by id, not by place in the kit, since left-out decorations shift the places.
    deco->noticed = std::count(noticed.decorations.begin(), noticed.decorations.end(), id) > 0;
    kit->decorations.push_back(std::move(*deco));
  };
  // Trees first: what packages add may stand in their shade.
  const int registered = int(content.decorations().size());
  for (size_t i = 0; i < kit->own.decorations.size(); ++i) {
    const DecorationDef& def = kit->own.decorations[i];
    const auto schematic = kit->own.schematics.find(def.schematic);
    // The land's own decorations are placed first but numbered after the registered ones: with 40
    // registered, the first of them is 40.
    decorate(def, schematic == kit->own.schematics.end() ? nullptr : &schematic->second, registered + int(i));
  }
  for (int i = 0; i < registered; ++i) {
    const DecorationDef& def = content.decorations()[size_t(i)];
    decorate(def, content.schematic(def.schematic), i);
  }

  // Needs the finished biomes, ores and decorations, because it compares what each of them lays
  // down.
  find_grounds(*kit);

  for (size_t id = 0; id < content.id_count(); ++id) {
    // Both tables grow together, one entry for each id in rising order, so a node's id is its
    // index in either.
    const NodeTraits& traits = kit->traits.emplace_back(content.traits(ContentId(id)));
    kit->ground.push_back(traits.walkable && traits.full_cube && traits.ground_content && !traits.light);
  }
  // Light goes through an ice sheet's stone, which is ground all the same.
  for (const Biome& biome : kit->biomes.all())
    if (biome.stone != kIgnore) kit->ground[biome.stone] = true;
  // for all that gets its number later
  kit->traits.emplace_back();
  kit->ground.push_back(false);
  return kit;
}

}  // namespace engine
