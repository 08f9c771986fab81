/*
 * Registers a dye item for each colour and the recipes that make dyes from flowers, coal and
 * blueberries or by mixing two others. The colours also go into the Dye package, in the order of
 * the table.
 */
#include "dye/dye.h"

namespace dye {
namespace {

// The first part goes into item, image and group names, the second is shown to players. Each
// colour used in kMixes has to be listed here, or its recipe would name an item that is not
// registered.
constexpr std::pair<std::string_view, std::string_view> kColors[] = {
    {"white", "White"},   {"grey", "Grey"},       {"dark_grey", "Dark Grey"}, {"black", "Black"},
    {"violet", "Violet"}, {"blue", "Blue"},       {"cyan", "Cyan"},           {"dark_green", "Dark Green"},
    {"green", "Green"},   {"yellow", "Yellow"},   {"brown", "Brown"},         {"orange", "Orange"},
    {"red", "Red"},       {"magenta", "Magenta"}, {"pink", "Pink"},
};

struct Mix {
  std::string_view first, second, result;
};
// The recipes are shapeless, so each pair is listed in one order only.
constexpr Mix kMixes[] = {
    {"red", "blue", "violet"},         {"yellow", "red", "orange"},     {"yellow", "blue", "green"},
    {"yellow", "violet", "dark_grey"}, {"blue", "orange", "dark_grey"}, {"cyan", "yellow", "green"},
    {"cyan", "magenta", "blue"},       {"yellow", "magenta", "red"},    {"red", "green", "brown"},
    {"magenta", "blue", "violet"},     {"green", "blue", "cyan"},       {"pink", "violet", "magenta"},
    {"white", "black", "grey"},        {"grey", "black", "dark_grey"},  {"green", "black", "dark_green"},
    {"orange", "black", "brown"},      {"white", "red", "pink"},        {"white", "dark_grey", "grey"},
    {"white", "dark_green", "green"},
};

}  // namespace

void init(engine::Server& server) {
  auto& dye = server.packages.add<Dye>();
  const engine::Translator t("dye");
  const auto& register_craft = server.hooks.register_craft;
  for (const auto& [color, description] : kColors) {
    // "dark_grey" becomes the item dye:dark_grey with the image dye_dark_grey.png and the group
    // color_dark_grey.
    const std::string name(color), item = "dye:" + name;
    dye.dyes.push_back({name, std::string(description)});
    engine::ItemDef def{.description = t(std::string(description) + " Dye"), .inventory_image = "dye_" + name + ".png"};
    def.groups = "dye=1 color_" + name + "=1";
    server.content.register_craft_item(item, std::move(def));
    // Takes any node that is in both groups, so a new flower needs only the right groups to yield
    // dye.
    register_craft(engine::shaped(item + " 4", "group:flower,color_" + name));
  }
  register_craft(engine::shaped("dye:black 4", "group:coal"));
  register_craft(engine::shaped("dye:violet 2", "default:blueberries"));
  // Two dyes go in and two come out, so mixing changes the colour but not the amount.
  for (const Mix& mix : kMixes)
    register_craft(engine::shapeless("dye:" + std::string(mix.result) + " 2",
                                     "dye:" + std::string(mix.first) + " dye:" + std::string(mix.second)));
}

}  // namespace dye
