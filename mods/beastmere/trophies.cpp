// What hunters hang on their walls, lie down on and sit on.
#include "beastmere/beastmere.h"

namespace beastmere {

using namespace engine;

namespace {

// Boxes shared by several pieces, in node units around the node's centre, so -0.5 is the floor.
// The two lying ones start and end at that height and thus have no thickness.
constexpr Box kCube{-0.5, -0.5, -0.5, 0.5, 0.5, 0.5}, kPillow{-0.5, -0.5, 0, 0.5, 0.2, 0.5},
    kHanging{-0.8, -0.9, 0.4, 0.8, 0.8, 0.5}, kLying{-1, -0.5, -1.2, 1, -0.5, 1.2},
    kLyingSmall{-0.8, -0.5, -0.9, 0.8, -0.5, 0.9};

/// A shape that many animals come in. Its name and words stand behind the animal's.
struct Shape {
  // Must be a lower case letter and unique in kShapes, because add_body looks for its capital form
  // as well.
  char sign;  // in an animal's list
  std::string_view name, words, mesh, texture, needs;
  Box box{};
  Box selection{};
};
// Trophy and pelt have no boxes here, and the trophy no mesh: add_body fills these in from the
// animal. The hanging pelt's texture is that of the lying one, and the three pillows share theirs
// too.
constexpr Shape kShapes[] = {
    {'t', "trophy", " Trophy", "", "trophy", "default:axe_stone group:wood"},
    {'p', "pelt", " Pelt", "pelt.b3d", "pelt", "default:sword_stone"},
    {'h', "pelthanging", " Pelt hanging", "pelthanging.b3d", "pelt", "default:sword_stone default:sign_wall_wood",
     kHanging, kHanging},
    {'m', "pillow", " Pillow", "Pillow.b3d", "pillow", "default:sword_stone group:wool", kPillow, kPillow},
    {'l',
     "pillowleft",
     " Pillow Left",
     "Pillowleft.b3d",
     "pillow",
     "default:axe_stone group:wool",
     kPillow,
     {-0.5, -0.5, 0, 0.5, 0.2, 0.4}},
    {'r', "pillowright", " Pillow Right", "Pillowright.b3d", "pillow", "default:pick_stone group:wool", kPillow,
     kPillow},
    {'s', "stool", " Stool", "Stool.b3d", "stool", "default:axe_stone group:wood default:stick", kCube, kCube},
    {'c',
     "curtain",
     " Curtain",
     "Curtain.b3d",
     "curtain",
     "default:sword_stone group:wood group:wool farming:string default:stick",
     {-0.7, -0.6, -0.1, 0.7, 0.6, 0.5},
     {-0.7, -0.6, -0.1, 0.7, 0.6, 0.5}},
};

struct Body {
  std::string_view animal, label;
  // The order of the letters has no effect, as pieces are registered in the order of kShapes.
  std::string_view shapes;  // by their signs; a capital one has no recipe
  Box trophy{};
  std::string_view pelt{};          // whose model its fur has
  std::string_view corpse_label{};  // unless it is the animal's
};
// A row that lists t needs a trophy box, and one that lists p or h needs a pelt, since both would
// otherwise stay empty in the finished piece. The camel has no trophy, so its box is left as {}
// just to reach the pelt after it.
constexpr Body kBodies[] = {
    {"anteater", "Anteater", "mlr"},
    {"bear", "Bear", "tphs", kCube, "Bear"},
    {"blackbird", "Blackbird", "mlrc"},
    {"boar", "Boar", "tph", {-0.3, -0.3, -0.3, 0.3, 0.3, 0.5}, "Boar"},
    {"camel", "Camel", "phmlrc", {}, "Bear"},
    {"crocodile", "Crocodile", "tsc", {-0.35, -0.3, -0.6, 0.35, 0.3, 0.5}},
    {"elephant", "Elephant", "ts", {-0.8, -0.5, -1.6, 0.8, 0.9, 0.5}},
    {"gnu", "Gnu", "tphsc", {-0.4, -0.4, -0.4, 0.4, 0.4, 0.5}, "Bear"},
    {"hippo", "Hippo", "sc"},
    {"hyena", "Hyena", "tmlr", {-0.25, -0.25, -0.35, 0.25, 0.25, 0.5}},
    {"kangaroo", "Kangaroo", "mlrc"},
    {"monitor", "Monitor Lizard", "tsc", {-0.25, -0.25, -0.5, 0.25, 0.25, 0.5}},
    {"moose", "Moose", "tph", {-0.5, -0.5, -0.7, 0.5, 0.5, 0.5}, "Bear"},
    {"owl", "Owl", "t", {-0.5, -0.5, -0.3, 0.5, 0.4, 0.5}},
    {"reindeer", "Reindeer", "tph", {-0.3, -0.3, -0.3, 0.3, 0.3, 0.5}, "Boar"},
    {"seal", "Seal", "mlrsc"},
    {"shark", "Shark", "t", kCube},
    {"vulture", "Vulture", "mLR"},
    {"yak", "Yak", "tphsc", kCube, "Bear"},
    {"snowleopard", "Snow Leopard", "tmlr", {-0.2, -0.15, -0.2, 0.2, 0.4, 0.5}, {}, "Snowleopard"},
    {"tiger", "Tiger", "tphmlrsc", {-0.5, -0.4, -0.2, 0.5, 0.45, 0.5}, "Tiger"},
    {"wolverine", "Wolverine", "t", {-0.25, -0.25, -0.2, 0.25, 0.25, 0.5}},
    {"polarbear", "Polar Bear", "tph", {-0.4, -0.5, -0.8, 0.4, 0.4, 0.5}, "Bear"},
    {"muskox", "Muskox", "tphs", {-0.5, -0.5, -0.7, 0.5, 0.8, 0.5}, "Bear"},
};

/// What only one animal gives.
struct Single {
  // With needs left empty there is no recipe, and animal isn't looked at.
  std::string_view name, label, mesh, texture, animal, needs;
  Box box;
  double burns = 2;
};
constexpr Single kSingles[] = {
    {"crocodileskin", "Crocodile Skin", "Reptileskin.b3d", "crocodileskin", "", "", kLying},
    {"crocodileskinhanging", "Crocodile Skin hanging", "Reptileskinhanging.b3d", "crocodileskin", "", "", kHanging},
    {"ivorytable", "Ivory Table", "Ivorytable.b3d", "ivorytable", "elephant", "default:axe_stone", kCube, 3},
    {"ivorychair",
     "Ivory Chair",
     "Ivorychair.b3d",
     "ivorychair",
     "elephant",
     "default:sword_stone",
     {-0.5, -0.5, -0.5, 0.5, 0.35, 0.5},
     3},
    {"ivoryvase",
     "Ivory Vase",
     "Ivoryvase.b3d",
     "ivoryvase",
     "elephant",
     "default:shovel_stone",
     {-0.1, -0.5, -0.1, 0.1, 0.1, 0.1},
     1},
};

// The common form into which both shapes and singles are brought before add_piece registers them.
// It owns its strings, because they are put together at run time.
struct Piece {
  std::string name, label, mesh, texture;
  Box box, selection;
  std::string recipe;  // "": none
  double burns = 2;
};
// Registers the node, its recipe if there is one, and its use as fuel. From the texture bearpelt
// come the inventory image abearpelt.png and the tile texturebearpelt.png.
void add_piece(Server& server, const Piece& piece) {
  const std::string name = "beastmere:" + piece.name;
  server.content.register_node(":" + name, {.description = Translator("beastmere")(piece.label),
                                            .inventory_image = "a" + piece.texture + ".png",
                                            .groups = "choppy=3 axey=1 handy=1",
                                            .drawtype = DrawType::mesh,
                                            .tiles = {"texture" + piece.texture + ".png"},
                                            .mesh = piece.mesh,
                                            .paramtype = ParamType::light,
                                            .paramtype2 = ParamType2::facedir,
                                            .collision_box = fixed_box(piece.box),
                                            .selection_box = fixed_box(piece.selection),
                                            .sounds = sounds(server).node_sound_wood_defaults({})});
  if (!piece.recipe.empty()) server.crafting.register_craft(shapeless(name, piece.recipe));
  // A piece without a recipe burns all the same.
  server.crafting.register_craft(fuel(name, piece.burns));
}

// The single place where a corpse's name is made, for the item as well as for recipes. The drops
// in reptiles.cpp and yak.cpp spell the result out, so a change here has to reach them too.
std::string corpse(std::string_view animal) { return "beastmere:" + std::string(animal) + "corpse"; }

// Registers the corpse and then one piece for each shape that the animal lists.
void add_body(Server& server, const Body& body) {
  const std::string animal(body.animal), label(body.label);
  // The snow leopard needs this: its pieces are called "Snow Leopard", its corpse "Snowleopard
  // Corpse".
  const std::string_view called = body.corpse_label.empty() ? body.label : body.corpse_label;
  server.content.register_craft_item(":" + corpse(animal),
                                     {.description = Translator("beastmere")(std::string(called) + " Corpse"),
                                      .inventory_image = "beastmere_" + animal + "corpse.png"});
  // Model files begin with a capital, so bear gives Beartrophy.b3d. The cast matters because
  // toupper is undefined for negative values, which a plain char can have.
  std::string model = animal + "trophy.b3d";
  model[0] = char(std::toupper(static_cast<unsigned char>(model[0])));
  for (const Shape& shape : kShapes) {
    // A small letter means a piece with a recipe, a capital one a piece without, and neither means
    // no piece. The vulture's mLR gives a pillow that can be crafted and left and right pillows
    // that can't.
    const bool craftable = body.shapes.find(shape.sign) != body.shapes.npos;
    if (!craftable && body.shapes.find(char(std::toupper(shape.sign))) == body.shapes.npos) continue;
    Piece piece{.name = animal + std::string(shape.name),
                .label = label + std::string(shape.words),
                .mesh = std::string(shape.mesh),
                .texture = animal + std::string(shape.texture),
                .box = shape.box,
                .selection = shape.selection};
    if (shape.sign == 't') {
      piece.mesh = model;
      piece.box = piece.selection = body.trophy;
    }
    // Boar and reindeer share the Boar model and get the smaller box, 1.6 by 1.8 instead of 2 by
    // 2.4.
    if (shape.sign == 'p') piece.box = piece.selection = body.pelt == "Boar" ? kLyingSmall : kLying;
    // Only the model is borrowed, not the fur: the camel's pelt uses Bearpelt.b3d with the texture
    // camelpelt.
    if (shape.sign == 'p' || shape.sign == 'h') piece.mesh.insert(0, body.pelt);
    if (piece.name == "hyenapillowleft") piece.label = "Hyea Pillow Left";
    // Otherwise it would be "Monitor Lizard Curtain", after the animal's label.
    if (piece.name == "monitorcurtain") piece.label = "Monitor Curtain";
    // For a bear's stool this reads "beastmere:bearcorpse default:axe_stone group:wood
    // default:stick".
    if (craftable) piece.recipe = corpse(animal) + ' ' + std::string(shape.needs);
    add_piece(server, piece);
  }
}

}  // namespace

void register_trophies(Server& server) {
  for (const Body& body : kBodies) add_body(server, body);
  // Singles skip the shapes and use one box for both collision and selection. The ivory pieces
  // start from the elephant's corpse, which its row in kBodies registers.
  for (const Single& single : kSingles)
    add_piece(server, {.name = std::string(single.name),
                       .label = std::string(single.label),
                       .mesh = std::string(single.mesh),
                       .texture = std::string(single.texture),
                       .box = single.box,
                       .selection = single.box,
                       .recipe = single.needs.empty() ? "" : corpse(single.animal) + ' ' + std::string(single.needs),
                       .burns = single.burns});
}

}  // namespace beastmere
