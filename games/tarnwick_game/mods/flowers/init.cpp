/*
 * Registers the flowers and mushrooms and makes them spread over time. Tables of rows are turned
 * into node definitions by small_plant, to which init adds what sets flowers and mushrooms apart.
 * Two block modifiers then call the spread slots of the shared Flowers object, so a slot that is
 * replaced later takes effect without registering anew. Old names are mapped to the present nodes,
 * and decorations and waterlilies are added by their own functions.
 */
#include "flowers/parts.h"

namespace flowers {
namespace {

using namespace engine;

// Needed both where the parent flower stands and where a new one would go.
constexpr int kSpreadLight = 13;
constexpr int kDark = 3;  // the brightest noon that mushrooms grow in

// The top is measured from the middle of the node and the box starts at -8, the node's bottom. A
// rose with top 5 is 13 sixteenths high; a yellow dandelion with top -2 is 6.
struct FlowerRow {
  std::string_view name, description;
  double half_width, top;  // of its selection box, in sixteenths
  std::string_view color;
};
constexpr FlowerRow kFlowers[] = {
    {"rose", "Red Rose", 2, 5, "color_red"},
    {"tulip", "Orange Tulip", 2, 3, "color_orange"},
    {"dandelion_yellow", "Yellow Dandelion", 4, -2, "color_yellow"},
    {"chrysanthemum_green", "Green Chrysanthemum", 4, -1, "color_green"},
    {"geranium", "Blue Geranium", 2, 2, "color_blue"},
    {"viola", "Viola", 5, -1, "color_violet"},
    {"dandelion_white", "White Dandelion", 5, -2, "color_white"},
    {"tulip_black", "Black Tulip", 2, 3, "color_black"},
};

// The health goes to server.eat as it is; the red mushroom's -5 takes health away.
struct MushroomRow {
  std::string_view name, description, groups;
  double half_width, top;
  int health;
};
constexpr MushroomRow kMushrooms[] = {
    {"mushroom_red", "Red Mushroom", "mushroom=1 snappy=3 attached_node=1 flammable=1", 4, -1, -5},
    {"mushroom_brown", "Brown Mushroom", "mushroom=1 food_mushroom=1 snappy=3 attached_node=1 flammable=1", 3, -2, 1},
};

constexpr std::pair<std::string_view, std::string_view> kAliases[] = {
    {"flowers:flower_rose", "flowers:rose"},
    {"flowers:flower_tulip", "flowers:tulip"},
    {"flowers:flower_dandelion_yellow", "flowers:dandelion_yellow"},
    {"flowers:flower_geranium", "flowers:geranium"},
    {"flowers:flower_viola", "flowers:viola"},
    {"flowers:flower_dandelion_white", "flowers:dandelion_white"},
    {"flowers:mushroom_spores_brown", "flowers:mushroom_brown"},
    {"flowers:mushroom_spores_red", "flowers:mushroom_red"},
    {"flowers:mushroom_fertile_brown", "flowers:mushroom_brown"},
    {"flowers:mushroom_fertile_red", "flowers:mushroom_red"},
    {"mushroom:brown_natural", "flowers:mushroom_brown"},
    {"mushroom:red_natural", "flowers:mushroom_red"},
};

// One attempt of a plant to spread, in which order matters: sand is tested first, so a plant there
// turns into a shrub in any light. Plain default:sand is left out of that and ends at the soil
// test.
void spread_flower(Server& server, Pos pos, const Node& node) {
  World& world = server.world;
  const Node soil = world.get_node(down(pos));
  if (server.content.group(soil.name, "sand") == 1 && soil.name != "default:sand") {
    world.set_node(pos, "default:dry_shrub");
    return;
  }
  if (!world.in_group(down(pos), "soil") || world.light_at(pos) < kSpreadLight) return;
  const Pos reach{4, 4, 4};
  // Covers a cube of 9 nodes a side, and a plant of group flora counts itself. It may therefore
  // have two neighbours and still spread, but not three.
  if (world.nodes_in_area(pos - reach, pos + reach, "group:flora").positions.size() > 3) return;
  const auto soils = world.nodes_under_air(pos - reach, pos + reach, "group:soil");
  // Makes up to three tries, fewer if there are fewer soils; with none, pick isn't called on an
  // empty list. The same place can be drawn twice, which just sets the same flower again.
  for (size_t i = 0; i < std::min<size_t>(3, soils.size()); ++i) {
    const Pos place = server.random.pick(soils);
    // Light is read in the air above, where the flower will stand. The soil must have the same
    // name as the parent's, so a flower on grass doesn't move to bare dirt.
    if (world.light_at(up(place)) >= kSpreadLight && world.get_node(place).name == soil.name)
      world.set_node(up(place), node.name);
  }
}

void spread_mushroom(Server& server, Pos pos, const Node& node) {
  World& world = server.world;
  // Asks for the light at noon whatever the time is, so night doesn't make an open field count as
  // dark. Removal looks at the present light instead: a mushroom in the open lasts until full
  // light of 15 reaches it.
  if (world.light_at(pos, 0.5) > kDark) {
    if (world.light_at(pos) == 15) world.remove_node(pos);
    return;
  }
  // Searches one node to each side, from two below to one above; the new mushroom stands one
  // higher than the place found.
  const auto places = world.nodes_under_air(pos - Pos{1, 2, 1}, pos + Pos{1, 1, 1}, "group:soil group:tree");
  if (places.empty()) return;
  const Pos place = up(server.random.pick(places));
  // A single try: if the chosen spot is too bright at noon, nothing grows this time.
  if (world.light_at(place, 0.5) <= kDark) world.set_node(place, node.name);
}

// Sets what flowers and mushrooms have in common. Groups are left to the caller, as are waving and
// on_use.
ItemDef small_plant(const default_::Default& default_, std::string_view name, std::string description,
                    double half_width, double top) {
  const std::string texture = "flowers_" + std::string(name) + ".png";
  ItemDef def{.description = std::move(description), .inventory_image = texture, .wield_image = texture};
  def.drawtype = DrawType::plantlike;
  def.tiles = {texture};
  def.paramtype = ParamType::light;
  def.sunlight_propagates = true;
  def.walkable = false;
  def.buildable_to = true;
  def.selection_box = fixed_box(default_::sixteenths(-half_width, -8, -half_width, half_width, top, half_width));
  def.sounds = default_.node_sound_leaves_defaults({});
  return def;
}

}  // namespace

void init(Server& server) {
  auto& flowers = server.packages.add<Flowers>();
  const auto& default_table = server.packages.get<default_::Default>();
  const Translator t("flowers");
  flowers.flower_spread = [&server](Pos pos, const Node& node) { spread_flower(server, pos, node); };
  flowers.mushroom_spread = [&server](Pos pos, const Node& node) { spread_mushroom(server, pos, node); };
  // The slots filled here are called at once for the current world, before the nodes below exist.
  add_decorations(server, flowers);

  for (const FlowerRow& row : kFlowers) {
    ItemDef def = small_plant(default_table, row.name, t(row.description), row.half_width, row.top);
    def.waving = 1;
    def.groups = "snappy=3 flower=1 flora=1 attached_node=1 flammable=1";
    def.groups.set(row.color, 1);
    // Copies from def have to be made before the next line moves it away.
    flowers.datas.push_back({std::string(row.name), def.description, def.selection_box.fixed[0], def.groups});
    server.content.register_node("flowers:" + std::string(row.name), std::move(def));
  }
  // Applies to flora of other packages as well. Each plant has a 1 in 300 chance every 13 seconds,
  // about once in 65 minutes on average. Mushrooms and waterlilies lack the flora group, so they
  // neither spread here nor add to the crowding.
  server.content.register_block_modifier({
      .label = "Flower spread",
      .nodenames = "group:flora",
      .interval = 13,
      .chance = 300,
      .action = [&flowers](Pos pos, const Node& node) { flowers.flower_spread(pos, node); },
  });

  for (const MushroomRow& row : kMushrooms) {
    ItemDef def = small_plant(default_table, row.name, t(row.description), row.half_width, row.top);
    def.groups = row.groups;
    def.on_use = server.eat(row.health);
    server.content.register_node("flowers:" + std::string(row.name), std::move(def));
  }
  // With 1 in 150 every 11 seconds, a mushroom gets a turn about every 27 minutes.
  server.content.register_block_modifier({
      .label = "Mushroom spread",
      .nodenames = "group:mushroom",
      .interval = 11,
      .chance = 150,
      .action = [&flowers](Pos pos, const Node& node) { flowers.mushroom_spread(pos, node); },
  });
  for (const auto& [old, name] : kAliases) server.content.register_alias(old, name);
  register_waterlilies(server, default_table);
}

}  // namespace flowers
