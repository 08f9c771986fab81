/*
 * Registers a wool block for each colour in the dye package's list, with a recipe to dye it, and
 * two aliases. The dye and default packages must already be there.
 */
#include "default/default.h"
#include "dye/dye.h"
#include "wool/wool.h"

namespace wool {

void init(engine::Server& server) {
  const engine::Translator t("wool");
  for (const dye::Color& color : server.packages.get<dye::Dye>().dyes) {
    const std::string item = "wool:" + color.name;
    engine::ItemDef def{.description = t(color.description + " Wool"),
                        .groups = "snappy=2 choppy=2 oddly_breakable_by_hand=3 flammable=3 wool=1"};
    def.groups.set("color_" + color.name, 1);
    def.tiles = {"wool_" + color.name + ".png"};
    def.is_ground_content = false;
    def.sounds = server.packages.get<default_::Default>().node_sound_defaults({});
    server.content.register_node(item, std::move(def));
    // The comma asks for an item in both groups. group:wool accepts wool of any colour, so
    // coloured wool can be dyed again.
    server.hooks.register_craft(engine::shapeless(item, "group:dye,color_" + color.name + " group:wool"));
  }
  server.content.register_alias("wool:dark_blue", "wool:blue");
  server.content.register_alias("wool:gold", "wool:yellow");
}

}  // namespace wool
