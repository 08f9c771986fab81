/*
 * Brings the mod up in one pass and offers small helpers to the other files. init registers the
 * common parts first, then walks kGroups and runs the registrar of each group that is not switched
 * off, and finishes with the door cleaner and the sights. Everything goes through the Server
 * reference, which the door cleaner's callback keeps, so the server must outlive it.
 */
#include <algorithm>

#include "gunvale/parts.h"

namespace gunvale {

using namespace engine;

namespace {

// Taking the getter as a template argument makes add<handguns> a plain function of Server&, which
// is what Group::add can point to.
template <std::span<const Gun> (*guns)()>
void add(Server& server) {
  register_guns(server, guns());
}
void add_machine_guns(Server& server) {
  register_guns(server, machine_guns());
  // Reached only while heavy machine guns are on, so this setting alone brings no minigun.
  if (server.settings.get_bool("minigun_aswell", false)) register_guns(server, minigun());
}

struct Group {
  const char* setting;
  void (*add)(Server&);
};
// Groups are registered in this order. The keys are looked up as spelled here, so renaming one
// would make a server's saved choice go unheard.
constexpr Group kGroups[] = {
    {"gunvale_shurikens", register_shurikens},
    {"gunvale_handguns", add<handguns>},
    {"gunval_forceguns", register_forcegun},
    {"gunvale_javelins", register_javelin},
    {"gunvale_power_weapons", register_power_weapons},
    {"gunvale_machine_pistols", add<machine_pistols>},
    {"gunvale_shotguns", add<shotguns>},
    {"gunvale_auto_shotguns", add<auto_shotguns>},
    {"gunvale_smgs", add<smgs>},
    {"gunvale_rifles", add<rifles>},
    {"gunvale_heavy_machineguns", add_machine_guns},
    {"gunvale_revolvers", add<revolvers>},
    {"gunvale_assault_rifles", add<assault_rifles>},
    {"gunvale_explosives", register_explosives},
    {"gunvale_glass_breaking", register_glass},
};

/// The upper half of a door that was shot away, or went in whatever other way.
void clear_door_tops(Server& server) {
  server.content.register_block_modifier({
      .label = "Upper halves of lost doors",
      .nodenames = "doors:hidden",
      .interval = 1,
      .action =
          [&server](Pos pos, const Node&) {
            // Only air below counts as a lost door; any other node there leaves the upper half
            // standing.
            if (server.world.get_node(down(pos)).name == "air") server.world.remove_node(pos);
          },
  });
}

}  // namespace

std::string describe(std::string_view text) {
  std::vector<std::string> lines = split(text, '\n');
  for (std::string& line : lines) {
    // A line may bring its own colour: "#ff0000 Hot" gives colour "#ff0000" and text "Hot", the
    // space at index 7 being dropped. Such a line needs at least eight characters, or substr(8)
    // throws.
    const bool coloured = line.starts_with('#');
    line = coloured             ? colorize(line.substr(0, 7), line.substr(8))
           : &line == &lines[0] ? colorize("#35cdff", line)
                                : colorize("#FFFFFF", line);
  }
  return join(lines, "\n");
}

void register_look(Server& server, std::string_view name, Vec3 wield_scale, std::string_view image) {
  server.content.register_craft_item(name, {.inventory_image = std::string(image), .wield_scale = wield_scale});
}

void play(Server& server, std::string_view sound, Vec3 pos, double gain) {
  server.play_sound(std::string(sound), {.pos = pos, .gain = gain}, true);
}

// A node without a definition counts as not solid.
bool is_solid(const World& world, Vec3 pos) {
  const ItemDef* const def = world.def(round_pos(pos));
  return def && def->walkable;
}

// The fallback is clamped too; a setting of 5000 gives 1000 and -2 gives 0.
double factor(const Server& server, std::string_view key, double usual) {
  return std::clamp(server.settings.get_number(key, usual), 0.0, 1000.0);
}

void init(Server& server) {
  tell_about_weapons(server);
  register_materials(server);
  add_weapon_loop(server);
  add_skills(server);
  register_bullet(server);
  register_ammunition(server);
  register_recipes(server);
  for (const Group& group : kGroups)
    if (server.settings.get_bool(group.setting, true)) group.add(server);
  clear_door_tops(server);
  add_sights(server);
}

}  // namespace gunvale
