#pragma once
#include <span>
#include <string_view>
#include <vector>

#include "web/paint/painter.h"
#include "web/paint/palette.h"

namespace web {

/// A small picture, a letter a point, that is lit, outlined and centred when it is painted. # + - are its first colour,
/// lit and in shade, * ^ = its second; letters are colours that things have whatever they are made of.
using Sketch = std::string_view;

struct Colours {
  Colour first, second;
};
void paint_sketch(Sketch sketch, const Colours& colours, Picture& picture, bool upside_down = false,
                  bool outlined = true);

/// How an item is drawn of whose name these words tell.
struct Shape {
  std::string_view words;
  Sketch sketch;
  uint32_t first = 0, second = 0;  // 0 = as the name tells
};
/// Draws by the first row that the name tells of; false when there is none.
bool draw_by(std::span<const Shape> shapes, std::string_view name, Picture& picture);

/// Any item by the name of its texture; false when that isn't an item's.
bool draw_item(std::string_view name, Picture& picture);
// Its kinds, each in the file of its name.
bool draw_animal(std::string_view name, Picture& picture);  // and what is made of it
bool draw_book(std::string_view name, Picture& picture);
bool draw_egg(std::string_view name, Picture& picture);
bool draw_food(std::string_view name, Picture& picture);
bool draw_form(std::string_view name, Picture& picture);       // what belongs to forms alone
bool draw_furniture(std::string_view name, Picture& picture);  // also by the name of its node
bool draw_material(std::string_view name, Picture& picture);
bool draw_particle(std::string_view name, Picture& picture);  // smoke, flames, drops
bool draw_tool(std::string_view name, Picture& picture);
bool draw_vessel(std::string_view name, Picture& picture);
bool draw_weapon(std::string_view name, Picture& picture);  // guns, what they shoot, what is thrown

/// Those that have a sketch, as textures call them.
std::vector<std::string_view> animal_names();
/// The egg of a creature: with its sketch, or in its colours.
void draw_spawn_egg(std::string_view name, const Colours& colours, Picture& picture);

}  // namespace web
