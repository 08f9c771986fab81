/*
 * Turns the definition of a node into what is needed to draw it: a form, the way it turns, a
 * picture and tint for each side, and a byte of flags. `fill` does this at the first question
 * about a node number and keeps the answer in `entries_`. It settles form and parts first, lets
 * `paint` choose the pictures by them, and works out the flags last, as `covers_floor` reads the
 * painted tiles. `turned` and `dye_tint` come in later, for the param2 of a single node.
 */
#include "web/land/kinds.h"

#include <algorithm>
#include <cmath>

namespace web {
namespace {

using Form = Kind::Form;
using Turn = Kind::Turn;

// Five bits of red, six of green, five of blue, from channels of 0 to 255: 214, 70, 62 become 26,
// 17, 7, packed as 0xd227. Larger values would run into the neighbouring channel.
constexpr uint16_t tint_of(int red, int green, int blue) {
  return uint16_t((red >> 3) << 11 | (green >> 2) << 5 | blue >> 3);
}
/// `#RGB` or `#RRGGBB`; white for anything else.
uint16_t tint_of(const std::string& colour) {
  if (colour.size() < 4 || colour[0] != '#') return 0xffff;
  const auto digit = [&](size_t at) {
    // `| 32` makes capitals small and leaves digits alone. What is no hex digit gives npos, whose
    // low four bits are 15, so it counts as `f`.
    return int(std::string_view("0123456789abcdef").find(char(colour[at] | 32)) & 15);
  };
  // One digit stands for two equal ones: `a` is 10 * 17 = 170, or 0xaa.
  if (colour.size() < 7) return tint_of(digit(1) * 17, digit(2) * 17, digit(3) * 17);
  return tint_of(digit(1) * 16 + digit(2), digit(3) * 16 + digit(4), digit(5) * 16 + digit(6));
}

bool has(std::string_view text, std::string_view word) { return text.find(word) != text.npos; }

Form form_of(const ItemDef& def) {
  switch (def.drawtype) {
    case DrawType::airlike:
      return Form::none;
    case DrawType::normal:
      return Form::cube;
    case DrawType::glasslike:
      return Form::glass;
    case DrawType::glasslike_framed:
      return Form::framed;
    case DrawType::allfaces:
    case DrawType::allfaces_optional:
      return Form::leaves;
    case DrawType::liquid:
    case DrawType::flowingliquid:
      return Form::liquid;
    case DrawType::plantlike:
      return Form::plant;
    case DrawType::plantlike_rooted:
      return Form::rooted;
    case DrawType::firelike:
      return Form::fire;
    case DrawType::torchlike:
      return Form::hanging;
    case DrawType::signlike:
      return Form::plate;
    case DrawType::raillike:
      return Form::rail;
    case DrawType::nodebox:
      return Form::boxes;
    case DrawType::mesh:
      return has(def.mesh, "torch") ? Form::torch : Form::boxes;
  }
  return Form::none;
}

Turn turn_of(ParamType2 type) {
  switch (type) {
    case ParamType2::facedir:
    case ParamType2::colorfacedir:
      return Turn::facedir;
    case ParamType2::fourdir:
    case ParamType2::color4dir:
      return Turn::fourdir;
    case ParamType2::wallmounted:
    case ParamType2::colorwallmounted:
      return Turn::wallmounted;
    default:
      return Turn::none;
  }
}

// Leaves move with any `waving` but 0. For the rest 3 means liquid, whatever the form, and other
// values move plants alone: a cube with `waving` 1 stays still.
uint8_t sway_of(const ItemDef& def, Form form) {
  if (def.waving == 0) return 0;
  if (form == Form::leaves) return kSwayLeaves;
  return def.waving == 3 ? kSwayLiquid : form == Form::plant || form == Form::rooted ? kSwayPlant : 0;
}

}  // namespace

uint16_t dye_tint(int index) {
  static constexpr uint16_t kDyes[8] = {0xffff,
                                        tint_of(214, 70, 62),
                                        tint_of(82, 112, 204),
                                        tint_of(244, 212, 84),
                                        tint_of(104, 170, 84),
                                        tint_of(86, 182, 190),
                                        tint_of(198, 88, 164),
                                        tint_of(148, 148, 152)};
  // The mask keeps the index within the table: 9 gives the same as 1.
  return kDyes[index & 7];
}

int Kind::turned(int param2) const {
  switch (turn) {
    case Turn::none:
      return 0;
    case Turn::facedir:
      // The low five bits turn it, those above can hold a colour. There are 24 turns, so 24 to 31
      // count as unturned.
      return (param2 & 31) < 24 ? param2 & 31 : 0;
    case Turn::fourdir:
      return param2 & 3;
    case Turn::wallmounted:
      break;
  }
  // Here param2 names the side that carries the node. Hung from above it is upside down, which is
  // turn 20; on the floor it isn't turned.
  const Pos carrier = wallmounted_dir(param2);
  return carrier.y > 0 ? 20 : carrier.y < 0 ? 0 : dir_facedir(carrier);
}

Kind::Tile Kinds::tile(const engine::Tile& tile, const std::string& overlay) {
  const bool moves = tile.animation.has_value();
  const std::string name = overlay.empty() ? tile.name : tile.name + "^(" + overlay + ")";
  return {.picture = pictures_.number(name, moves),
          .look = uint8_t(!moves                         ? 0
                          : tile.animation->length < 1.5 ? kFlickers
                                                         : kRuns),
          .tint = tint_of(tile.color),
          .is_painted = tile.color.empty()};
}

/// The pictures on its sides, and what else it has of its own.
void Kinds::paint(Kind& kind) {
  const ItemDef& def = *kind.def;
  const uint8_t sway = sway_of(def, kind.form);
  const uint8_t glows = def.light_source >= 9 ? kGlows : def.light_source > 0 ? kEmbers : 0;
  const auto& tiles = kind.form == Form::liquid && !def.special_tiles.empty() ? def.special_tiles : def.tiles;
  // A side without a tile of its own takes the last one: of three tiles, sides 2 to 5 show the
  // third. With no tiles the subtraction wraps, but the loop doesn't run then.
  const size_t last = kind.form == Form::framed ? 0 : tiles.size() - 1;  // the second is a pane's
  for (size_t side = 0; side < 6 && !tiles.empty(); ++side) {
    const auto& over = def.overlay_tiles;
    kind.tiles[side] =
        tile(tiles[std::min(side, last)], over.empty() ? "" : over[std::min(side, over.size() - 1)].name);
    // The cube below a rooted plant stands still; the sway goes to `extra`, the plant itself.
    kind.tiles[side].look |= uint8_t(glows | (kind.form == Form::rooted ? 0 : sway));
  }
  if (tiles.empty()) kind.tiles.fill(tile(engine::Tile()));
  if (kind.form == Form::rooted && !def.special_tiles.empty()) {
    kind.extra = tile(def.special_tiles[0]);
    kind.extra.look |= sway;
    kind.has_extra = true;
  }
  if (!kind.parts.empty()) {
    // Of a lamp its glass shines and its flame, not its foot.
    kind.extra = tile({extra_of(def)});
    kind.extra.look = glows;
    // What is animated keeps its whole look, glow included.
    for (Kind::Tile& each : kind.tiles)
      if (!(each.look & (kRuns | kFlickers))) each.look = 0;
  }
  // Of a door both sides have the handle at the edge that swings.
  if (const bool hangs_left = def.mesh == "door_a.b3d"; hangs_left || def.mesh == "door_b.b3d") {
    kind.is_door = true;
    kind.tiles[hangs_left ? 4 : 5] = tile({def.tiles[0].name + "^[transformFX"});
  }
  if (kind.form == Form::framed && def.tiles.size() > 1) {
    kind.extra = tile(def.tiles[1]);
    kind.has_extra = true;
  }
}

/// Whether one sees nothing of what it lies on.
bool Kinds::covers_floor(const Kind& kind) {
  // One box alone must fill the width and depth from the bottom up; two halves don't count. Its
  // height is free. The pictures are looked through only when such a box is found.
  const ItemDef& def = *kind.def;
  if (def.drawtype != DrawType::nodebox || def.node_box.type != BoxType::fixed) return false;
  const auto reaches_all = [](const Box& b) {
    return b.x1 <= -0.5 && b.y1 <= -0.5 && b.z1 <= -0.5 && b.x2 >= 0.5 && b.z2 >= 0.5;
  };
  const auto has_no_hole = [&](const Kind::Tile& tile) {
    const std::string& points = pictures_.points(tile.picture);
    // Four bytes a point, the fourth its alpha.
    for (size_t at = 3; at < points.size(); at += 4)
      if (uint8_t(points[at]) < 255) return false;
    return true;
  };
  return std::ranges::any_of(def.node_box.fixed, reaches_all) && std::ranges::all_of(kind.tiles, has_no_hole);
}

const Kinds::Entry& Kinds::fill(ContentId id) {
  // This reference holds only while `entries_` doesn't grow, so nothing below may ask this object
  // about another node. The Kind lies on the heap and keeps its address.
  Entry& entry = entries_[id];
  entry.kind = std::make_unique<Kind>();
  Kind& kind = *entry.kind;
  const ItemDef& def = content_.node(id);
  kind.def = &def;
  // `kIgnore` counts as solid, so that no sides are drawn towards it.
  if (id == kIgnore) entry.bits = kHides | kShades;
  if (id == kAir) entry.bits = kLit;
  if (id == kIgnore || id == kAir) return entry.bits |= kEmpty, entry;

  const NodeTraits& traits = content_.traits(id);
  kind.form = form_of(def);
  kind.turn = turn_of(def.paramtype2);
  kind.clear = def.use_texture_alpha == "blend" || def.use_texture_alpha == "true";
  kind.glow = entry.glow = uint8_t(def.light_source);
  kind.is_fruit = kind.form == Form::plant && def.groups["leafdecay"] > 0;
  // How far param2 is shifted to leave the colour: with 5, a param2 of 69 gives colour 2, and its
  // low bits give turn 5.
  if (def.palette.size())
    kind.palette_shift = def.paramtype2 == ParamType2::colorwallmounted ? 3
                         : def.paramtype2 == ParamType2::color4dir      ? 2
                                                                        : 5;
  // Must come before `paint`, which treats `extra` and the looks otherwise when there are parts.
  if (def.drawtype == DrawType::mesh) {
    kind.parts = parts_of(def);
    kind.pieces = trophy_of(def, pictures_);
  }

  paint(kind);
  if (kind.form == Form::liquid) {
    const auto source = content_.find_id(content_.resolve(def.liquid_alternative_source));
    kind.family = source ? *source : id;
  }
  // Rails without a group get a negative number of their own, which can't equal a positive group.
  if (kind.form == Form::rail) {
    const int joins = int(def.groups["connect_to_raillike"]);
    kind.family = joins ? joins : -int(id);
  }

  // A clear cube hides nothing, as what lies behind it must still be drawn. Leaves darken corners
  // but hide nothing either.
  const bool whole = kind.form == Form::cube || kind.form == Form::rooted;
  entry.bits = uint8_t((whole && !kind.clear ? kHides | kShades : 0) | (kind.form == Form::leaves ? kShades : 0) |
                       (traits.light ? kLit : 0) | (kind.form == Form::none ? kEmpty : 0) |
                       (kind.form == Form::liquid ? kFlows : 0) | (covers_floor(kind) ? kLies : 0));
  return entry;
}

}  // namespace web
