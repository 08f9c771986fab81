/*
 * Adds three registration functions to Default, for fences, fence rails and mese posts, that
 * complete a partly filled FenceDef and hand it to the server. Such a function checks the texture
 * first, then fills fields that still have their default value, and at the end registers the node
 * and, if a material is named, its recipe. Fences and rails share fill_fence and differ in shape,
 * overlay, neighbours and recipe; the mese post has a fixed box and does its own filling. The
 * definition comes in by value, so the caller's copy stays as it was.
 */
#include "default/parts.h"

namespace default_ {
namespace {

using engine::Box;
using engine::NodeBox;

NodeBox connected(std::vector<Box> always, std::vector<Box> front, std::vector<Box> left, std::vector<Box> back,
                  std::vector<Box> right) {
  return {.type = engine::BoxType::connected,
          .fixed = std::move(always),
          .connect_front = std::move(front),
          .connect_left = std::move(left),
          .connect_back = std::move(back),
          .connect_right = std::move(right)};
}

/// Two bars to each side that is joined, from `inner` sixteenths off the middle.
NodeBox bars(std::vector<Box> always, double inner) {
  // The bars lie at heights 3 to 5 and -5 to -3. With inner 2 the front pair runs from z -8 to -2
  // and so ends at the face of a post that reaches from -2 to 2.
  const auto both = [](double x1, double z1, double x2, double z2) {
    return std::vector<Box>{sixteenths(x1, 3, z1, x2, 5, z2), sixteenths(x1, -5, z1, x2, -3, z2)};
  };
  return connected(std::move(always), both(-1, -8, 1, -inner), both(-8, -1, -inner, 1), both(-1, inner, 1, 8),
                   both(inner, -1, 8, 1));
}

// Solid from the floor of the node up to `top`, without the gaps between the bars. A top of 8 is
// the node's upper face; 14 reaches 6 sixteenths into the node above.
NodeBox collision(double top) {
  const auto box = [&](double x1, double z1, double x2, double z2) {
    return std::vector<Box>{sixteenths(x1, -8, z1, x2, top, z2)};
  };
  return connected(box(-2, -2, 2, 2), box(-2, -8, 2, -2), box(-8, -2, -2, 2), box(-2, 2, 2, 8), box(2, -2, 8, 2));
}

void need_texture(const std::string& name, const FenceDef& def) {
  if (def.texture.empty()) throw engine::DefinitionError("default", name, "texture", "is missing");
}

void set_if_empty(std::string& field, const std::string& value) {
  if (field.empty()) field = value;
}

void register_with_recipe(Server& server, const std::string& name, FenceDef& def, int count, std::string_view rows) {
  // Moves def.node alone; def.material is read afterwards and is still intact.
  server.content.register_node(name, std::move(def.node));
  if (def.material.empty()) return;
  // A leading ':' belongs to the registration name and not to the item: ":a:b" with count 4 gives
  // the output "a:b 4".
  const std::string output = name.substr(name.starts_with(':') ? 1 : 0) + " " + std::to_string(count);
  server.hooks.register_craft(engine::shaped(output, engine::replace_all(std::string(rows), "M", def.material)));
}

/// What fences and rails share.
void fill_fence(FenceDef& def, const std::string& overlay, NodeBox shape, double top, engine::NameList connects_to) {
  ItemDef& node = def.node;
  node.paramtype = engine::ParamType::light;
  // DrawType::normal counts as not chosen, so a caller cannot ask for it here.
  if (node.drawtype == engine::DrawType::normal) node.drawtype = engine::DrawType::nodebox;
  if (node.node_box.type == engine::BoxType::unset) node.node_box = std::move(shape);
  if (node.collision_box.type == engine::BoxType::unset) node.collision_box = collision(top);
  if (node.connects_to.empty()) node.connects_to = std::move(connects_to);
  // The overlay lies below and above the texture; makealpha then turns the colour 255,126,126
  // transparent, which cuts away what the overlay paints in it.
  const std::string image = overlay + "^" + def.texture + "^" + overlay + "^[makealpha:255,126,126";
  set_if_empty(node.inventory_image, image);
  set_if_empty(node.wield_image, image);
  if (node.tiles.empty()) node.tiles = {def.texture};
  node.sunlight_propagates = true;
  node.is_ground_content = false;
  node.groups.set("fence", 1);
}

}  // namespace

void add_fence_registrars(Server& server, Default& default_) {
  // Read once, during this call; the fence and rail functions keep their own copy.
  const double top = server.settings.get_bool("enable_fence_tall", false) ? 14 : 8;
  default_.register_fence = [&server, top](const std::string& name, FenceDef def) {
    need_texture(name, def);
    fill_fence(def, "default_fence_overlay.png", bars({sixteenths(-2, -8, -2, 2, 8, 2)}, 2), top,
               "group:fence group:wood group:tree group:wall");
    register_with_recipe(server, name, def, 4, "M group:stick M / M group:stick M");
  };
  default_.register_fence_rail = [&server, top](const std::string& name, FenceDef def) {
    need_texture(name, def);
    fill_fence(def, "default_fence_rail_overlay.png",
               bars({sixteenths(-1, 3, -1, 1, 5, 1), sixteenths(-1, -5, -1, 1, -3, 1)}, 1), top,
               "group:fence group:wall");
    register_with_recipe(server, name, def, 16, "M M / - - / M M");
  };
  default_.register_mesepost = [&server, &default_](const std::string& name, FenceDef def) {
    need_texture(name, def);
    ItemDef& node = def.node;
    const std::string light = def.texture + "^default_mese_post_light_side.png^[makealpha:0,0,0";
    const std::string dark = def.texture + "^default_mese_post_light_side_dark.png^[makealpha:0,0,0";
    set_if_empty(node.wield_image, light);
    if (node.drawtype == engine::DrawType::normal) node.drawtype = engine::DrawType::nodebox;
    if (node.node_box.type == engine::BoxType::unset)
      node.node_box = engine::fixed_box(sixteenths(-2, -8, -2, 2, 8, 2));
    if (node.tiles.empty()) node.tiles = {def.texture, def.texture, dark, dark, light, light};
    set_if_empty(node.use_texture_alpha, "opaque");
    node.paramtype = engine::ParamType::light;
    // 0 counts as not set, so a post without light cannot be registered this way.
    if (node.light_source == 0) node.light_source = LIGHT_MAX;
    node.sunlight_propagates = true;
    node.is_ground_content = false;
    if (node.groups.empty()) node.groups = "choppy=2 oddly_breakable_by_hand=2 flammable=2";
    // One of these four sounds given by the caller is enough to keep the set as it is, without the
    // wood defaults.
    if (!node.sounds.footstep && !node.sounds.dig && !node.sounds.dug && !node.sounds.place)
      node.sounds = default_.node_sound_wood_defaults({});
    register_with_recipe(server, name, def, 4,
                         "- default:glass - / default:mese_crystal default:mese_crystal default:mese_crystal / - M -");
  };
}

}  // namespace default_
