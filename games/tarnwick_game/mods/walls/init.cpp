/*
 * Registers wall blocks that grow arms towards their neighbours, and lets other packages register
 * more of them. init fills the register_ slot first and then calls it for its own three
 * cobblestone kinds, so these take the same path as walls from elsewhere.
 */
#include "default/default.h"
#include "walls/walls.h"

namespace walls {
namespace {

using namespace engine;

/// A post, and an arm of half the given width to each joined side.
NodeBox post_and_arms(double arm, double post_top, double arm_top) {
  // Each arm starts at the post's side, 0.25 from the centre, and ends at the block's edge, where
  // the neighbour's arm meets it.
  return {.type = BoxType::connected,
          .fixed = {{-0.25, -0.5, -0.25, 0.25, post_top, 0.25}},
          .connect_front = {{-arm, -0.5, -0.5, arm, arm_top, -0.25}},
          .connect_left = {{-0.5, -0.5, -arm, -0.25, arm_top, arm}},
          .connect_back = {{-arm, -0.5, 0.25, arm, arm_top, 0.5}},
          .connect_right = {{0.25, -0.5, -arm, 0.5, arm_top, arm}}};
}

}  // namespace

void init(Server& server) {
  auto& walls = server.packages.add<Walls>();
  // Heights count from the block's centre, so 0.5 is its own top. The tall setting raises only the
  // collision box, 3/8 above what is drawn.
  const double top = server.settings.get_bool("enable_fence_tall", false) ? 7.0 / 8 : 0.5;
  walls.register_ = [&server, top](const std::string& name, const std::string& description,
                                   const std::vector<Tile>& tiles, const std::string& material,
                                   const NodeSounds& sounds) {
    ItemDef def{.description = description, .groups = "cracky=3 wall=1 stone=2"};
    def.drawtype = DrawType::nodebox;
    def.tiles = tiles;
    def.paramtype = ParamType::light;
    def.is_ground_content = false;
    def.node_box = post_and_arms(3.0 / 16, 0.5, 3.0 / 8);
    def.collision_box = post_and_arms(0.25, top, top);
    def.connects_to = "group:wall group:stone group:fence group:wall_connected";
    def.sounds = sounds;
    server.content.register_node(name, std::move(def));
    const std::string row = material + " " + material + " " + material;
    // A leading colon belongs to the registration alone and is cut from the crafted name. Six of
    // the material give six walls.
    server.hooks.register_craft(shaped(name.substr(name.starts_with(':') ? 1 : 0) + " 6", row + " / " + row));
  };

  const Translator t("walls");
  const NodeSounds stone = server.packages.get<default_::Default>().node_sound_stone_defaults({});
  walls.register_("walls:cobble", t("Cobblestone Wall"), {"default_cobble.png"}, "default:cobble", stone);
  walls.register_("walls:mossycobble", t("Mossy Cobblestone Wall"), {"default_mossycobble.png"}, "default:mossycobble",
                  stone);
  walls.register_("walls:desertcobble", t("Desert Cobblestone Wall"), {"default_desert_cobble.png"},
                  "default:desert_cobble", stone);
}

}  // namespace walls
