#pragma once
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

// Each in the file of its name; false when that isn't one of theirs.
bool draw_beast(std::string_view name, Picture& picture);      // animals, and what is made of them
bool draw_arm(std::string_view name, Picture& picture);        // guns, what they shoot, what is thrown
bool draw_household(std::string_view name, Picture& picture);  // furniture, also by the name of its node
bool draw_spark(std::string_view name, Picture& picture);      // smoke, flames, drops
bool draw_paper(std::string_view name, Picture& picture);      // what belongs to forms alone

/// Those that have a sketch, as textures call them.
std::vector<std::string_view> beast_names();
/// The egg of a creature: with its sketch, or in its colours.
void draw_egg(std::string_view name, const Colours& colours, Picture& picture);

}  // namespace web
