/*
 * Changes nodes over time: lava cools, cactus and papyrus grow, grass spreads or dies under cover,
 * and cobble gets mossy. The server runs the block modifiers registered at the end, whose names
 * and neighbours are a coarse filter; the functions above make the finer checks, such as light or
 * soil, and set the node. Lava, cactus and papyrus go through functions stored in Default, so one
 * replaced there later takes effect, while grass and moss are called directly. Separate from this,
 * dig_up takes down the column above a dug node.
 */
#include "default/parts.h"

namespace default_ {
namespace {

constexpr int kGrowLight = 13;
constexpr int kTallest = 4;  // of cactus and papyrus columns
const engine::NameList kPapyrusSoils =
    "default:dirt default:dirt_with_grass default:dirt_with_dry_grass default:dirt_with_rainforest_litter "
    "default:dry_dirt default:dry_dirt_with_dry_grass";

// Read twice, for the node names of the modifier and for the change itself, so a new row is enough
// to add a pair.
constexpr std::pair<std::string_view, std::string_view> kMoss[] = {
    {"default:cobble", "default:mossycobble"},
    {"stairs:slab_cobble", "stairs:slab_mossycobble"},
    {"stairs:stair_cobble", "stairs:stair_mossycobble"},
    {"stairs:stair_inner_cobble", "stairs:stair_inner_mossycobble"},
    {"stairs:stair_outer_cobble", "stairs:stair_outer_mossycobble"},
    {"walls:cobble", "walls:mossycobble"},
};

void cool_lava(Server& server, Pos pos, const Node& node) {
  server.world.set_node(pos, node.name == "default:lava_source" ? "default:obsidian" : "default:stone");
  server.play_sound("default_cool_lava", {.pos = pos, .gain = 0.2, .max_hear_distance = 16}, true);
}

/// Adds a node on top of the column that begins at pos.
bool grow_column(Server& server, Pos pos, std::string_view name) {
  // pos ends on the first node above the column. With 3 nodes the fourth place is tested for air
  // and light; with 4 the loop stops and nothing grows.
  int height = 0;
  while (height < kTallest && server.world.get_node(pos).name == name) ++height, pos = up(pos);
  if (height == kTallest || server.world.get_node(pos).name != "air") return false;
  if (server.world.light_at(pos) < kGrowLight) return false;
  return server.world.set_node(pos, name);
}

bool grow_cactus(Server& server, Pos pos, const Node& node) {
  if (node.param2 >= 4) return false;  // lies on its side
  // Sand right below also means that this is the foot of the column, from which grow_column has to
  // count. Higher nodes stand on cactus and end here.
  if (!server.world.in_group(down(pos), "sand")) return false;
  return grow_column(server, pos, "default:cactus");
}

bool grow_papyrus(Server& server, Pos pos) {
  const Pos soil = down(pos);
  if (!kPapyrusSoils.contains(server.world.get_node(soil).name)) return false;
  // The distance of 3 is counted from the soil, not from the plant.
  if (!server.world.nearest_node(soil, 3, "group:water")) return false;
  return grow_column(server, pos, "default:papyrus");
}

void spread_grass(Server& server, Pos pos) {
  const Pos above = up(pos);
  if (server.world.light_at(above) < kGrowLight) return;
  // A spreading neighbour comes first and passes on its own name; what lies or grows on top
  // decides only if there is none.
  if (const auto beside = server.world.nearest_node(pos, 1, "group:spreading_dirt_type")) {
    server.world.set_node(pos, server.world.get_node(*beside).name);
    return;
  }
  if (server.world.get_node(above).name == "default:snow")
    server.world.set_node(pos, "default:dirt_with_snow");
  else if (server.world.in_group(above, "dry_grass"))
    server.world.set_node(pos, "default:dirt_with_dry_grass");
  else if (server.world.in_group(above, "grass"))
    server.world.set_node(pos, "default:dirt_with_grass");
}

void cover_grass(Server& server, Pos pos, const Node& node) {
  const ItemDef* const above = server.world.def(up(pos));
  // Unknown nodes and "ignore", which stands for a place that is not loaded, tell nothing about
  // the light, so the grass stays.
  if (!above || above->name == "ignore") return;
  const bool lets_light_in = above->sunlight_propagates || above->paramtype == engine::ParamType::light;
  // Liquid kills the grass even where it lets light through.
  if (lets_light_in && !above->is_liquid()) return;
  server.world.set_node(pos, node.name == "default:dry_dirt_with_dry_grass" ? "default:dry_dirt" : "default:dirt");
}

void grow_moss(Server& server, Pos pos, const Node& node) {
  // param1 and param2 are carried over, so stairs and slabs keep their direction.
  for (const auto& [bare, mossy] : kMoss)
    if (node.name == bare) server.world.set_node(pos, Node{mossy, node.param1, node.param2});
}

}  // namespace

void register_growth_rules(Server& server, Default& default_) {
  default_.cool_lava = [&server](Pos pos, const Node& node) { cool_lava(server, pos, node); };
  default_.grow_cactus = [&server](Pos pos, const Node& node) { return grow_cactus(server, pos, node); };
  default_.grow_papyrus = [&server](Pos pos, const Node&) { return grow_papyrus(server, pos); };

  // Digging a node of the column runs its own after-dig call; the outer one digs them all.
  const auto digging = std::make_shared<bool>(false);
  default_.dig_up = [&server, digging](Pos pos, const Node& node, Actor* digger, int max_height) {
    if (*digging || !digger) return;
    // The destructor resets the flag on every way out, also by an exception. Left true, it would
    // make later calls return at once.
    struct Outer {
      bool& digs;
      ~Outer() { digs = false; }
    } const outer{* digging = true};
    // Ends at the first different node or refused dig. With 3 like nodes above pos and a
    // max_height of 10 it digs 1 to 3 and stops at 4.
    for (int y = 1; y <= max_height; ++y)
      if (server.world.get_node(up(pos, y)).name != node.name || !server.dig_node(up(pos, y), digger)) break;
  };

  auto& content = server.content;
  if (server.settings.get_bool("enable_lavacooling", true))
    content.register_block_modifier({
        .label = "Lava cooling",
        .nodenames = "default:lava_source default:lava_flowing",
        .neighbors = "group:cools_lava group:water",
        .interval = 2,
        .chance = 2,
        .catch_up = false,
        .action = [&default_](Pos pos, const Node& node) { default_.cool_lava(pos, node); },
    });
  // A chance of one in 83 every 12 seconds comes to about 996 seconds between tries for a node.
  // The sand may be on any side here; grow_cactus asks for it below.
  content.register_block_modifier({
      .label = "Grow cactus",
      .nodenames = "default:cactus",
      .neighbors = "group:sand",
      .interval = 12,
      .chance = 83,
      .action = [&default_](Pos pos, const Node& node) { default_.grow_cactus(pos, node); },
  });
  content.register_block_modifier({
      .label = "Grow papyrus",
      .nodenames = "default:papyrus",
      .neighbors = kPapyrusSoils,
      .interval = 14,
      .chance = 71,
      .action = [&default_](Pos pos, const Node& node) { default_.grow_papyrus(pos, node); },
  });
  content.register_block_modifier({
      .label = "Grass spread",
      .nodenames = "default:dirt",
      .neighbors = "air group:grass group:dry_grass default:snow",
      .interval = 6,
      .chance = 50,
      .catch_up = false,
      .action = [&server](Pos pos, const Node&) { spread_grass(server, pos); },
  });
  // Has no neighbour condition, since many kinds of node can be the cover.
  content.register_block_modifier({
      .label = "Grass covered",
      .nodenames = "group:spreading_dirt_type default:dry_dirt_with_dry_grass",
      .interval = 8,
      .chance = 50,
      .catch_up = false,
      .action = [&server](Pos pos, const Node& node) { cover_grass(server, pos, node); },
  });
  engine::NameList bare;
  for (const auto& row : kMoss) bare.add(row.first);
  content.register_block_modifier({
      .label = "Moss growth",
      .nodenames = bare,
      .neighbors = "group:water",
      .interval = 16,
      .chance = 200,
      .catch_up = false,
      .action = [&server](Pos pos, const Node& node) { grow_moss(server, pos, node); },
  });
}

}  // namespace default_
