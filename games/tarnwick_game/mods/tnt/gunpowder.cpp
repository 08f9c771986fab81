/*
 * Registers gunpowder, a flat trail that burns along its length, and its burning form. Lighting a
 * piece sets the burning node, whose construct callback starts a timer of 1 second. When that runs
 * out, the piece passes the fire on through tnt.burn and removes itself, so the flame moves one
 * step a second and also lights TNT at the trail's end.
 */
#include "default/default.h"
#include "tnt/parts.h"

namespace tnt {
namespace {

using namespace engine;

constexpr const char* kShapes[] = {"straight", "curved", "t_junction", "crossing"};

ItemDef trail(Server& server, const std::string& groups) {
  ItemDef def{.groups = groups};
  // Both forms share this group, so a trail stays joined up while part of it burns.
  def.groups.set("connect_to_raillike", server.raillike_group("gunpowder"));
  def.drawtype = DrawType::raillike;
  def.paramtype = ParamType::light;
  def.is_ground_content = def.walkable = false;
  def.sunlight_propagates = true;
  def.selection_box = fixed_box({-0.5, -0.5, -0.5, 0.5, -0.5 + 1.0 / 16, 0.5});
  def.sounds = server.packages.get<default_::Default>().node_sound_leaves_defaults({});
  return def;
}

// Tries twelve cells: the four sides, each one lower, level and one higher, so that a trail can
// climb steps. Trails touching just at a corner do not light each other.
void light_neighbours(const Tnt& tnt, Pos pos) {
  for (const Pos side : {Pos{-1, 0, 0}, Pos{0, 0, -1}, Pos{0, 0, 1}, Pos{1, 0, 0}})
    for (int y = -1; y <= 1; ++y) tnt.burn(up(pos + side, y), "");
}

}  // namespace

void register_gunpowder(Server& server, Tnt& tnt) {
  const auto ignite = [&server](Pos pos) { server.world.set_node(pos, "tnt:gunpowder_burning"); };
  ItemDef powder = trail(server, "dig_immediate=2 attached_node=1 flammable=5");
  powder.description = Translator("tnt")("Gun Powder");
  powder.inventory_image = powder.wield_image = "tnt_gunpowder_inventory.png";
  for (const char* shape : kShapes) powder.tiles.emplace_back("tnt_gunpowder_" + std::string(shape) + ".png");
  powder.on_punch = [&server, ignite](Pos pos, const Node&, Actor* puncher, const Pointed&) {
    if (!lit_by_torch(server, pos, puncher)) return;
    ignite(pos);
    server.packages.get<default_::Default>().log_player_action(puncher, {"ignites tnt:gunpowder at", pos});
  };
  // A blast lights the powder instead of destroying it, and the trail carries the fire onwards.
  powder.extensions.get<default_::BlastNode>().on_blast = [ignite](Pos pos, double) {
    ignite(pos);
    return std::vector<std::string>();
  };
  auto& fire = powder.extensions.get<default_::FireNode>();
  fire.on_burn = ignite;
  fire.on_ignite = [ignite](Pos pos, Actor*) { ignite(pos); };
  server.content.register_node("tnt:gunpowder", std::move(powder));

  ItemDef burning = trail(server, "dig_immediate=2 attached_node=1 not_in_creative_inventory=1");
  for (const char* shape : kShapes)
    burning.tiles.emplace_back("tnt_gunpowder_burning_" + std::string(shape) + "_animated.png", std::nullopt,
                               Animation2D{.length = 1});
  burning.light_source = 5;
  burning.drop = "";
  burning.on_construct = [&server](Pos pos) {
    server.play_sound("tnt_gunpowder_burning", {.pos = Vec3(pos), .gain = 1}, true);
    server.world.timer(pos).start(1);
  };
  burning.on_timer = [&server, &tnt](Pos pos, double) {
    // The neighbours come first, then this piece goes. The fire does not run back, as the burning
    // form has neither an ignite callback nor the tnt group, and tnt.burn passes over it.
    light_neighbours(tnt, pos);
    server.world.remove_node(pos);
    return false;
  };
  burning.extensions.get<default_::BlastNode>().on_blast = [](Pos, double) { return std::vector<std::string>(); };
  server.content.register_node("tnt:gunpowder_burning", std::move(burning));
}

}  // namespace tnt
