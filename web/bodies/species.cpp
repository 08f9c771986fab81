// The creatures that one knows at a glance, a row each.
#include "web/bodies/species.h"

#include <algorithm>
#include <string>

#include "engine/base/text.h"

namespace web {
namespace {

// Colours are 24-bit numbers with red in the highest byte, green in the middle and blue in the
// lowest. A name that several rows use ties them together: changing kOrange recolours the
// chicken's legs and both the legs and the horn colour of the goose. The looks further down write
// plain numbers instead, so a textured variant doesn't follow such a change.
constexpr uint32_t kBone = 0xe6dbc2, kDark = 0x2c2624, kPink = 0xe0a09a, kOrange = 0xe0902c;

// clang-format off
constexpr Species kFour[] = {
    // Of the farm.
    {.name = "cow", .size = 1.2, .pattern = "patches", .color = 0xf1ece2, .other = 0x33291f, .horn = kBone,
     .has = "horns side_ears muzzle tuft hooves", .leg = 0.42, .wide = 0.48, .length = 1.3, .neck = 0.16,
     .head = 0.37},
    {.name = "pig", .size = 0.72, .pattern = "hide", .color = 0xe9a79c, .face = 0xe9a79c,
     .has = "lop_ears disc curl hooves", .leg = 0.32, .wide = 0.62, .length = 1.5, .neck = 0.08, .lift = 10,
     .head = 0.55, .snout = 0.3},
    {.name = "sheep", .size = 0.95, .pattern = "wool", .color = 0xf0ebe0, .face = 0x4a403a, .legs = 0x4a403a,
     .has = "side_ears fleece stub hooves", .leg = 0.36, .wide = 0.55, .length = 1.2, .neck = 0.14, .head = 0.36,
     .snout = 0.45},
    {.name = "horse", .size = 1.4, .color = 0x7a4a2a, .other = 0x2a1c14, .has = "ears mane hair hooves nostrils slim",
     .leg = 0.5, .wide = 0.38, .length = 1.25, .neck = 0.44, .lift = 50, .head = 0.38, .snout = 0.85},
    {.name = "wildhorse", .size = 1.2, .pattern = "belly", .color = 0xb58a54, .other = 0xe2cda2, .legs = 0x3a2a1e,
     .has = "ears mane hair hooves nostrils slim", .leg = 0.46, .wide = 0.42, .length = 1.25, .neck = 0.38, .lift = 48,
     .head = 0.38, .snout = 0.85},
    {.name = "cat", .size = 0.4, .pattern = "tiger", .color = 0xd08a44, .other = 0x9a5a24,
     .has = "ears long_tail front_eyes white_muzzle short_face pink_nose slim", .leg = 0.45, .wide = 0.42, .length = 1.4, .neck = 0.12,
     .head = 0.62, .snout = 0.18},
    // Cattle and other horned ones.
    {.name = "yak", .size = 1.3, .pattern = "shaggy", .color = 0x3d2c22, .other = 0x241a14, .face = 0x2a1f19,
     .horn = kBone, .has = "wide_horns skirt shoulders side_ears muzzle hair hooves", .leg = 0.4, .wide = 0.52,
     .length = 1.25, .neck = 0.12, .lift = 10, .head = 0.36},
    {.name = "muskox", .size = 1.2, .pattern = "shaggy", .color = 0x54402f, .other = 0x35271d, .face = 0x3a2b21,
     .legs = 0xcabb9c, .horn = 0xd8c9a6, .has = "plate_horns skirt shoulders stub hooves", .leg = 0.38, .wide = 0.58,
     .length = 1.15, .neck = 0.08, .lift = -5, .head = 0.4},
    {.name = "gnu", .size = 1.25, .pattern = "stripes", .color = 0x7d7668, .other = 0x6a6357, .face = 0x28231f,
     .legs = 0x6f675a, .horn = 0x2e2925, .has = "hook_horns shoulders mane beard hair hooves", .leg = 0.52, .wide = 0.34,
     .length = 1.1, .neck = 0.2, .lift = 20, .head = 0.33, .snout = 0.9},
    {.name = "oryx", .size = 1.2, .pattern = "belly", .color = 0xcdbfa8, .other = 0xf2ece0, .face = 0xf2ece0,
     .legs = 0x3a322c, .horn = 0x2b2521, .has = "straight_horns side_ears blaze hair hooves slim", .leg = 0.52, .wide = 0.34,
     .length = 1.05, .neck = 0.28, .lift = 45, .head = 0.28, .snout = 0.75},
    {.name = "ibex", .size = 0.78, .color = 0x97805f, .other = 0xd8c9a8, .legs = 0x4a3b2c, .horn = 0x6e5b44,
     .has = "curved_horns side_ears beard stub hooves", .leg = 0.46, .wide = 0.42, .length = 1.1, .neck = 0.25,
     .lift = 50, .head = 0.32, .snout = 0.6},
    {.name = "reindeer", .size = 1.15, .pattern = "belly", .color = 0x7b6149, .other = 0xd9cdb9, .face = 0x6a5340,
     .horn = 0xa58a68, .has = "antlers side_ears ruff stub hooves slim", .leg = 0.52, .wide = 0.36, .length = 1.1,
     .neck = 0.28, .lift = 42, .head = 0.29, .snout = 0.75},
    {.name = "moose", .size = 1.6, .color = 0x4a3526, .other = 0x2f2219, .legs = 0x9c8a74, .horn = 0xb79c74,
     .has = "palms shoulders side_ears beard heavy_nose stub hooves", .leg = 0.56, .wide = 0.34, .length = 1.0,
     .neck = 0.2, .lift = 25, .head = 0.28, .snout = 1.1},
    {.name = "zebra", .size = 1.2, .pattern = "stripes", .color = 0xf4f1ea, .other = 0x26221f,
     .has = "ears mane dark_nose nostrils tuft hooves", .leg = 0.5, .wide = 0.38, .length = 1.15, .neck = 0.36, .lift = 52,
     .head = 0.32, .snout = 0.75},
    {.name = "giraffe", .size = 2.0, .pattern = "net", .color = 0xefdcae, .other = 0xa8682f, .horn = 0x5a3a22,
     .has = "knobs side_ears mane tuft hooves nostrils", .leg = 0.6, .wide = 0.3, .length = 0.85, .neck = 0.95, .lift = 72,
     .head = 0.17, .snout = 0.9},
    {.name = "camel", .size = 1.5, .color = 0xc69c63, .other = 0xa57c48, .has = "humps round_ears droop tuft nostrils",
     .leg = 0.56, .wide = 0.34, .length = 1.05, .neck = 0.5, .lift = 50, .head = 0.22, .snout = 0.8},
    // Pigs and thick skins.
    {.name = "boar", .size = 0.85, .pattern = "shaggy", .color = 0x4d3b2f, .other = 0x2f241d,
     .has = "ears disc tusks bristles stub hooves", .leg = 0.36, .wide = 0.48, .length = 1.35, .neck = 0.08, .lift = 0,
     .head = 0.5, .snout = 0.6},
    {.name = "wildboar", .size = 0.95, .pattern = "shaggy", .color = 0x5d4a3a, .other = 0x3a2d24,
     .has = "ears disc tusks bristles shoulders tuft hooves", .leg = 0.38, .wide = 0.44, .length = 1.25, .neck = 0.08,
     .lift = 0, .head = 0.48, .snout = 0.7},
    {.name = "entelodon", .size = 1.5, .pattern = "shaggy", .color = 0x6c4c36, .other = 0x46301f,
     .has = "ears disc tusks bristles shoulders tuft hooves", .leg = 0.46, .wide = 0.4, .length = 1.15, .neck = 0.1,
     .lift = 5, .head = 0.42, .snout = 0.9},
    {.name = "tapir", .size = 0.95, .pattern = "hide", .color = 0x3a3534, .face = 0x3a3534,
     .has = "round_ears short_trunk saddle_white stub", .leg = 0.4, .wide = 0.46, .length = 1.35, .neck = 0.16,
     .lift = 15, .head = 0.38, .snout = 0.5},
    {.name = "hippo", .size = 1.25, .pattern = "hide", .color = 0x84707a, .other = 0xc99a98,
     .has = "round_ears broad_snout stub", .leg = 0.24, .wide = 0.68, .length = 1.5, .neck = 0.08, .lift = 5,
     .head = 0.46, .snout = 0.7},
    {.name = "indianrhino", .size = 1.4, .pattern = "hide", .color = 0x8d8782, .other = 0x6a6560, .horn = 0x55504a,
     .has = "nose_horn ears folds tuft", .leg = 0.34, .wide = 0.52, .length = 1.3, .neck = 0.12, .lift = 0, .head = 0.4,
     .snout = 0.7},
    {.name = "woollyrhino", .size = 1.4, .pattern = "shaggy", .color = 0x7a5434, .other = 0x553820, .horn = 0x453b33,
     .has = "nose_horn second_horn ears skirt shoulders tuft", .leg = 0.38, .wide = 0.52, .length = 1.25, .neck = 0.12,
     .lift = -5, .head = 0.4, .snout = 0.75},
    {.name = "elephant", .size = 2.0, .pattern = "hide", .color = 0x8f8b8c, .other = 0x6d6a6c, .horn = 0xf2ead6,
     .has = "flaps long_trunk great_tusks tuft stout", .leg = 0.42, .wide = 0.5, .length = 1.1, .neck = 0.08, .lift = 20,
     .head = 0.42, .snout = 0},
    {.name = "mammooth", .size = 2.1, .pattern = "shaggy", .color = 0x6e4527, .other = 0x4a2d18, .horn = 0xf2ead6,
     .has = "small_flaps long_trunk great_tusks skirt shoulders dome tuft stout", .leg = 0.42, .wide = 0.5, .length = 1.05,
     .neck = 0.08, .lift = 25, .head = 0.44, .snout = 0},
    {.name = "deinotherium", .size = 2.1, .pattern = "hide", .color = 0x9c8468, .other = 0x77634d, .horn = 0xf2ead6,
     .has = "small_flaps long_trunk down_tusks tuft stout", .leg = 0.46, .wide = 0.46, .length = 1.1, .neck = 0.1, .lift = 20,
     .head = 0.4, .snout = 0},
    // Bears.
    {.name = "bear", .size = 1.1, .color = 0x6b4428, .other = 0x402818, .face = 0x7d5534,
     .has = "round_ears pale_snout shoulders stub claws", .leg = 0.36, .wide = 0.6, .length = 1.3, .neck = 0.12,
     .lift = 15, .head = 0.46, .snout = 0.45},
    {.name = "grizzly_bear", .size = 1.2, .color = 0x7a5231, .other = 0x4a301c, .face = 0x8c643f,
     .has = "round_ears pale_snout shoulders stub claws", .leg = 0.36, .wide = 0.6, .length = 1.3, .neck = 0.12,
     .lift = 15, .head = 0.45, .snout = 0.45},
    {.name = "cavebear", .size = 1.5, .pattern = "shaggy", .color = 0x553a27, .other = 0x34231a,
     .has = "round_ears pale_snout shoulders stub claws", .leg = 0.36, .wide = 0.6, .length = 1.25, .neck = 0.12,
     .lift = 15, .head = 0.44, .snout = 0.5},
    {.name = "polarbear", .size = 1.4, .color = 0xf3efe4, .other = 0xd8d0c0, .has = "round_ears stub claws",
     .leg = 0.38, .wide = 0.54, .length = 1.35, .neck = 0.2, .lift = 20, .head = 0.37, .snout = 0.6},
    {.name = "panda", .size = 1.05, .color = 0xf4f1ea, .other = 0xf4f1ea, .legs = 0x26221f,
     .has = "round_ears dark_ears eye_patches yoke stub", .leg = 0.34, .wide = 0.64, .length = 1.2, .neck = 0.08,
     .lift = 15, .head = 0.52, .snout = 0.28},
    {.name = "koala", .size = 0.45, .color = 0x9a9896, .other = 0xe6e2da, .has = "fluffy_ears big_nose front_eyes",
     .leg = 0.35, .wide = 0.6, .length = 1.1, .neck = 0.1, .lift = 40, .head = 0.7, .snout = 0.1},
    // Cats, dogs and their like.
    {.name = "wolf", .size = 0.8, .pattern = "belly", .color = 0x8a8580, .other = 0xd8d2c8,
     .has = "ears bushy pale_snout front_eyes ruff slim", .leg = 0.5, .wide = 0.36, .length = 1.25, .neck = 0.2, .lift = 35,
     .head = 0.42, .snout = 0.6},
    {.name = "fox", .size = 0.5, .pattern = "belly", .color = 0xcf6a2a, .other = 0xf3e8d8, .legs = 0x2c211c,
     .has = "ears bushy white_tip white_muzzle front_eyes slim", .leg = 0.48, .wide = 0.4, .length = 1.4, .neck = 0.16,
     .lift = 30, .head = 0.5, .snout = 0.6},
    {.name = "hyena", .size = 0.85, .pattern = "dots", .color = 0xb39a72, .other = 0x4d3d2c, .face = 0x6b5a45,
     .legs = 0x8a7452, .has = "round_ears shoulders bristles tuft dark_nose slim", .leg = 0.5, .wide = 0.38, .length = 1.1,
     .neck = 0.26, .lift = 30, .head = 0.42, .snout = 0.5},
    {.name = "tiger", .size = 0.95, .pattern = "tiger", .color = 0xdf8428, .other = 0x241a14,
     .has = "round_ears long_tail white_muzzle front_eyes", .leg = 0.44, .wide = 0.42, .length = 1.45, .neck = 0.12,
     .lift = 25, .head = 0.44, .snout = 0.3},
    {.name = "snowleopard", .size = 0.8, .pattern = "dots", .color = 0xd4d0c8, .other = 0x6a645c,
     .has = "round_ears thick_tail front_eyes", .leg = 0.42, .wide = 0.42, .length = 1.45, .neck = 0.12, .lift = 25,
     .head = 0.44, .snout = 0.3},
    {.name = "smilodon", .size = 1.0, .pattern = "belly", .color = 0xb98a50, .other = 0xe8d4ac,
     .has = "round_ears stub sabres shoulders front_eyes white_muzzle", .leg = 0.44, .wide = 0.46, .length = 1.3,
     .neck = 0.14, .lift = 25, .head = 0.46, .snout = 0.36},
    {.name = "lycaenops", .size = 0.75, .pattern = "hide", .color = 0x8a7050, .other = 0x5f4b34,
     .has = "sabres reptile_tail bristles", .leg = 0.44, .wide = 0.42, .length = 1.4, .neck = 0.18, .lift = 25,
     .head = 0.48, .snout = 0.6},
    {.name = "volverine", .size = 0.55, .pattern = "shaggy", .color = 0x3d2a1e, .other = 0xb08a54,
     .has = "round_ears side_band bushy claws pale_snout", .leg = 0.34, .wide = 0.5, .length = 1.5, .neck = 0.1,
     .lift = 15, .head = 0.48, .snout = 0.4},
    // Small ones.
    {.name = "rat", .size = 0.26, .color = 0x75695f, .other = 0x4c443d,
     .has = "round_ears pink_ears thin_tail pink_nose", .leg = 0.25, .wide = 0.6, .length = 1.7, .neck = 0.05, .lift = 0,
     .head = 0.6, .snout = 0.6},
    {.name = "opossum", .size = 0.36, .color = 0xa9a49c, .other = 0x5f5a54, .face = 0xf1ede4, .legs = 0x3a3531,
     .has = "round_ears dark_ears thin_tail pink_nose", .leg = 0.32, .wide = 0.52, .length = 1.5, .neck = 0.08,
     .lift = 10, .head = 0.5, .snout = 0.8},
    {.name = "hare", .size = 0.42, .pattern = "belly", .color = 0x9b7f5c, .other = 0xe8decb,
     .has = "long_ears ball_tail haunches", .leg = 0.36, .wide = 0.48, .length = 1.25, .neck = 0.14, .lift = 55,
     .head = 0.5, .snout = 0.25},
    {.name = "marmot", .size = 0.42, .color = 0x9a7648, .other = 0x6b5030, .has = "round_ears teeth bushy", .leg = 0.22,
     .wide = 0.66, .length = 1.5, .neck = 0.08, .lift = 30, .head = 0.52, .snout = 0.3},
    {.name = "beaver", .size = 0.5, .pattern = "shaggy", .color = 0x6a4529, .other = 0x472d1a,
     .has = "round_ears teeth flat_tail", .leg = 0.22, .wide = 0.66, .length = 1.5, .neck = 0.05, .lift = 15,
     .head = 0.52, .snout = 0.3},
    {.name = "otter", .size = 0.38, .pattern = "belly", .color = 0x5f4632, .other = 0xc4ad90,
     .has = "round_ears reptile_tail white_muzzle", .leg = 0.28, .wide = 0.5, .length = 2.0, .neck = 0.25, .lift = 25,
     .head = 0.5, .snout = 0.3},
    {.name = "goldenmole", .size = 0.24, .color = 0xb98a3c, .other = 0x8a6428, .has = "blind pink_nose claws",
     .leg = 0.15, .wide = 0.8, .length = 1.7, .neck = 0, .lift = 0, .head = 0.6, .snout = 0.5},
    {.name = "echidna", .size = 0.42, .pattern = "shaggy", .color = 0x4c3a2c, .other = 0x2a201a, .horn = 0xe2cf9c,
     .has = "quills tube claws", .leg = 0.2, .wide = 0.8, .length = 1.4, .neck = 0.02, .lift = 0, .head = 0.38,
     .snout = 1.2},
    {.name = "anteater", .size = 0.8, .pattern = "shaggy", .color = 0x6e655c, .other = 0x3a342f,
     .legs = 0xb8aea0, .has = "tube plume side_band claws", .leg = 0.42, .wide = 0.36, .length = 1.35, .neck = 0.2,
     .lift = 0, .head = 0.26, .snout = 2.2},
    // Scales.
    {.name = "crocodile", .size = 0.5, .pattern = "scales", .color = 0x5c6b3c, .other = 0x3e4a28,
     .has = "jaws ridge reptile_tail sprawl", .leg = 0.3, .wide = 1.0, .length = 2.9, .neck = 0.05, .lift = 0,
     .head = 0.7, .snout = 1.2},
    {.name = "monitor", .size = 0.36, .pattern = "spots", .color = 0x6e6448, .other = 0xc0b078,
     .has = "reptile_tail sprawl tongue", .leg = 0.35, .wide = 0.7, .length = 2.5, .neck = 0.5, .lift = 20, .head = 0.55,
     .snout = 0.7},
    {.name = "iguana", .size = 0.4, .pattern = "scales", .color = 0x6f9a4a, .other = 0x4b7233,
     .has = "reptile_tail sprawl crest_back dewlap", .leg = 0.35, .wide = 0.62, .length = 2.0, .neck = 0.25, .lift = 30,
     .head = 0.6, .snout = 0.3},
    {.name = "clamydosaurus", .size = 0.3, .pattern = "scales", .color = 0xa5814f, .other = 0x7b5d36, .horn = 0xd05a34,
     .has = "reptile_tail sprawl neck_frill", .leg = 0.4, .wide = 0.55, .length = 1.8, .neck = 0.3, .lift = 35,
     .head = 0.6, .snout = 0.4},
    {.name = "olm", .size = 0.16, .pattern = "hide", .color = 0xf0c8be, .other = 0xe49a90, .horn = 0xd4534a,
     .has = "gills blind reptile_tail sprawl", .leg = 0.3, .wide = 0.9, .length = 4.0, .neck = 0.1, .lift = 0,
     .head = 1.0, .snout = 0.4},
    {.name = "tortoise", .size = 0.4, .pattern = "hide", .color = 0x86884c, .other = 0x5d5f36, .horn = 0x7a5b30,
     .has = "dome_shell stub", .leg = 0.3, .wide = 1.0, .length = 1.5, .neck = 0.35, .lift = 20, .head = 0.42,
     .snout = 0.2},
    {.name = "ankylosaurus", .size = 1.5, .pattern = "scales", .color = 0x8b7a52, .other = 0x63563a, .horn = 0xd8c79a,
     .has = "armour club sprawl", .leg = 0.36, .wide = 0.85, .length = 1.7, .neck = 0.1, .lift = 0, .head = 0.36,
     .snout = 0.3},
    {.name = "stegosaurus", .size = 1.9, .pattern = "scales", .color = 0x6d7d43, .other = 0x4e5b30, .horn = 0xc9703a,
     .has = "plates reptile_tail tail_spikes", .leg = 0.42, .wide = 0.42, .length = 1.4, .neck = 0.3, .lift = -15,
     .head = 0.2, .snout = 0.7},
    {.name = "triceratops", .size = 1.7, .pattern = "scales", .color = 0x8d7048, .other = 0x674f32, .horn = kBone,
     .has = "three_horns frill reptile_tail beaked", .leg = 0.4, .wide = 0.5, .length = 1.35, .neck = 0.1, .lift = 5,
     .head = 0.42, .snout = 0.5},
    {.name = "nigersaurus", .size = 1.5, .pattern = "scales", .color = 0x7f8c72, .other = 0x5d6954,
     .has = "reptile_tail broad_snout", .leg = 0.46, .wide = 0.46, .length = 1.4, .neck = 1.0, .lift = 35, .head = 0.24,
     .snout = 0.5},
};

// Unlike the rows above, these name their plan. Designated initialisers have to follow the order
// in which the struct declares its members: name, plan, size, pattern, color, other, face, legs,
// horn, has and then the proportions. A row in another order doesn't compile. A member that is
// left out, such as the tyrannosaurus's horn, takes the struct's own default.
constexpr Species kTwo[] = {
    {.name = "kangaroo", .plan = Plan::two, .size = 1.1, .pattern = "belly", .color = 0xa67c52, .other = 0xe0cba8,
     .has = "long_ears upright arms", .leg = 0.42, .wide = 0.34, .length = 0.9, .neck = 0.15, .lift = 70, .head = 0.24,
     .snout = 0.6},
    {.name = "tyrannosaurus", .plan = Plan::two, .size = 2.4, .pattern = "scales", .color = 0x6f5c3b, .other = 0x4b3e28,
     .has = "jaws arms", .leg = 0.56, .wide = 0.34, .length = 0.95, .neck = 0.16, .lift = 45, .head = 0.46, .snout = 0.9},
    {.name = "carnotaurus", .plan = Plan::two, .size = 2.2, .pattern = "scales", .color = 0x9a4a35, .other = 0x6a3024,
     .horn = 0x3a2c24, .has = "jaws arms brow_horns", .leg = 0.58, .wide = 0.3, .length = 1.0, .neck = 0.2, .lift = 45,
     .head = 0.38, .snout = 0.6},
    {.name = "velociraptor", .plan = Plan::two, .size = 0.7, .pattern = "tiger", .color = 0xb98d4c, .other = 0x5a3d22,
     .has = "jaws arms long_arms claws", .leg = 0.6, .wide = 0.3, .length = 1.1, .neck = 0.35, .lift = 50, .head = 0.34,
     .snout = 0.8},
    {.name = "oviraptor", .plan = Plan::two, .size = 0.85, .pattern = "feathers", .color = 0x4f7a86, .other = 0x2c4d58,
     .face = 0xc9b04a, .horn = 0xd85a3a, .has = "beaked crest arms long_arms", .leg = 0.58, .wide = 0.32, .length = 1.0,
     .neck = 0.4, .lift = 60, .head = 0.28, .snout = 0.4},
    {.name = "parasaurolophus", .plan = Plan::two, .size = 2.2, .pattern = "belly", .color = 0x6a8a55,
     .other = 0xc8c48c, .horn = 0xc06a3c, .has = "tube_crest beaked arms long_arms", .leg = 0.55, .wide = 0.32,
     .length = 1.0, .neck = 0.3, .lift = 45, .head = 0.25, .snout = 0.8},
};

// A name may hold several entity names with a space between, as with parrot and parrotflying,
// since has_word() is what compares them. The robin here shares its last part with
// capeforce_mob:robin among the people, and find_species() tells them apart by trying the full
// name too.
constexpr Species kBirds[] = {
    {.name = "chicken", .plan = Plan::bird, .size = 0.42, .pattern = "feathers", .color = 0xf2ede2, .other = 0xc9bda8,
     .legs = kOrange, .horn = 0xe8b040, .has = "comb wattle", .leg = 0.3, .wide = 0.55, .length = 1.1, .neck = 0.25,
     .lift = 75, .head = 0.42, .snout = 0.35},
    {.name = "turkey", .plan = Plan::bird, .size = 0.6, .pattern = "feathers", .color = 0x4c3628, .other = 0x8a5a34,
     .face = 0x8fb0c4, .legs = 0xc98a70, .horn = 0xd8b46a, .has = "wattle fan", .leg = 0.3, .wide = 0.65, .length = 1.1,
     .neck = 0.35, .lift = 75, .head = 0.27, .snout = 0.35},
    {.name = "goose", .plan = Plan::bird, .size = 0.5, .pattern = "feathers", .color = 0xece7dc, .other = 0xb9b0a2,
     .legs = kOrange, .horn = kOrange, .has = "flat_beak", .leg = 0.25, .wide = 0.55, .length = 1.4, .neck = 0.7,
     .lift = 80, .head = 0.3, .snout = 0.6},
    {.name = "blackbird", .plan = Plan::bird, .size = 0.24, .pattern = "feathers", .color = 0x2a2726, .other = 0x171514,
     .legs = 0x5a4a3a, .horn = 0xf0a020, .has = "", .leg = 0.25, .wide = 0.5, .length = 1.4, .neck = 0.1, .lift = 60,
     .head = 0.55, .snout = 0.5},
    {.name = "robin", .plan = Plan::bird, .size = 0.2, .pattern = "feathers", .color = 0x7d6a52, .other = 0x5c4c3a,
     .face = 0xe0662c, .legs = 0x5a4a3a, .horn = 0x3a332c, .has = "red_breast red_face", .leg = 0.25, .wide = 0.62, .length = 1.2,
     .neck = 0.05, .lift = 60, .head = 0.62, .snout = 0.3},
    {.name = "song_bird", .plan = Plan::bird, .size = 0.2, .pattern = "feathers", .color = 0xc8342c, .other = 0x8a2420,
     .legs = 0x5a4a3a, .horn = 0xe8a83a, .has = "crest", .leg = 0.25, .wide = 0.58, .length = 1.3, .neck = 0.05,
     .lift = 60, .head = 0.6, .snout = 0.35},
    {.name = "blackgrouse", .plan = Plan::bird, .size = 0.45, .pattern = "feathers", .color = 0x23242e,
     .other = 0x14151c, .legs = 0xd8d2c8, .horn = 0x3a332c, .has = "red_brow lyre", .leg = 0.25, .wide = 0.6,
     .length = 1.2, .neck = 0.25, .lift = 70, .head = 0.35, .snout = 0.3},
    {.name = "owl", .plan = Plan::bird, .size = 0.4, .pattern = "feathers", .color = 0x8a6a48, .other = 0x5c432c,
     .face = 0xd8c4a0, .legs = 0xcdb78e, .horn = 0x3a332c, .has = "upright great_eyes ear_tufts", .leg = 0.12,
     .wide = 0.62, .length = 0.75, .neck = 0.02, .lift = 90, .head = 0.62, .snout = 0.14},
    {.name = "parrot parrotflying", .plan = Plan::bird, .size = 0.34, .pattern = "feathers", .color = 0xd23a2c,
     .other = 0x2f62c0, .face = 0xf3ede0, .legs = 0x5a5048, .horn = 0x3a332c, .has = "hook blue_wings long_feathers",
     .leg = 0.16, .wide = 0.48, .length = 1.0, .neck = 0.08, .lift = 75, .head = 0.5, .snout = 0.3},
    {.name = "cockatoo", .plan = Plan::bird, .size = 0.34, .pattern = "feathers", .color = 0xf6f3ea, .other = 0xd8d4c8,
     .legs = 0x5a5048, .horn = 0x3f3a38, .has = "hook tall_crest", .leg = 0.16, .wide = 0.5, .length = 1.0, .neck = 0.08,
     .lift = 75, .head = 0.5, .snout = 0.3},
    {.name = "toucan", .plan = Plan::bird, .size = 0.34, .pattern = "feathers", .color = 0x211f20, .other = 0x141314,
     .face = 0xf6e8b0, .legs = 0x4f6a84, .horn = 0xf08a1c, .has = "huge_beak", .leg = 0.16, .wide = 0.5, .length = 1.0,
     .neck = 0.08, .lift = 70, .head = 0.5, .snout = 1.1},
    {.name = "puffin", .plan = Plan::bird, .size = 0.36, .pattern = "feathers", .color = 0x26262a, .other = 0x17171a,
     .face = 0xf2efe8, .legs = 0xf07828, .horn = 0xf0642a, .has = "upright white_breast thick_beak", .leg = 0.14,
     .wide = 0.55, .length = 0.8, .neck = 0.05, .lift = 85, .head = 0.48, .snout = 0.4},
    {.name = "stellerseagle", .plan = Plan::bird, .size = 0.6, .pattern = "feathers", .color = 0x3a2c22,
     .other = 0x241b15, .legs = 0xf2b42c, .horn = 0xf2b42c, .has = "hook white_shoulders white_tail", .leg = 0.2,
     .wide = 0.5, .length = 1.0, .neck = 0.15, .lift = 65, .head = 0.38, .snout = 0.5},
    {.name = "vulture", .plan = Plan::bird, .size = 0.6, .pattern = "feathers", .color = 0x4c3c30, .other = 0x32271f,
     .face = 0xd89a90, .legs = 0x8a8078, .horn = 0xcabfa8, .has = "hook bare ruff", .leg = 0.25, .wide = 0.55,
     .length = 1.0, .neck = 0.35, .lift = 55, .head = 0.26, .snout = 0.55},
    {.name = "roadrunner", .plan = Plan::bird, .size = 0.42, .pattern = "feathers", .color = 0x7a6448,
     .other = 0x3f3226, .legs = 0x6f7f8a, .horn = 0x4a443f, .has = "crest long_feathers", .leg = 0.45, .wide = 0.36,
     .length = 1.2, .neck = 0.3, .lift = 65, .head = 0.32, .snout = 0.8},
    {.name = "nandu", .plan = Plan::bird, .size = 1.0, .pattern = "shaggy", .color = 0x8e8576, .other = 0x5f574b,
     .legs = 0xb0a48e, .horn = 0x8a8070, .has = "flightless", .leg = 0.52, .wide = 0.42, .length = 0.85, .neck = 0.65,
     .lift = 78, .head = 0.15, .snout = 0.7},
    {.name = "gastornis", .plan = Plan::bird, .size = 1.4, .pattern = "shaggy", .color = 0x3f5a74, .other = 0x28394b,
     .face = 0xd8a860, .legs = 0xc9903c, .horn = 0xd8b46a, .has = "flightless thick_beak crest", .leg = 0.48,
     .wide = 0.46, .length = 0.85, .neck = 0.4, .lift = 70, .head = 0.3, .snout = 0.6},
};

// No row here gives leg, length, neck, lift or snout, and the ray and the squid leave out wide and
// head as well, so the struct's defaults stand for them. Length still counts although it isn't
// written: Body multiplies size by it for its Sculptor, for all plans but that of people.
constexpr Species kSwimmers[] = {
    {.name = "carp", .plan = Plan::fish, .size = 0.7, .pattern = "scales", .color = 0xb08a4a, .other = 0x866433,
     .has = "whiskers", .wide = 0.22, .head = 0.36},
    {.name = "trout", .plan = Plan::fish, .size = 0.65, .pattern = "belly", .color = 0x7c8a6a, .other = 0xe8a898,
     .has = "", .wide = 0.17, .head = 0.27},
    {.name = "goby", .plan = Plan::fish, .size = 0.35, .pattern = "bands", .color = 0xd8c08a, .other = 0x8a6a44,
     .has = "top_eyes", .wide = 0.22, .head = 0.26},
    {.name = "tropical_fish", .plan = Plan::fish, .size = 0.35, .pattern = "bands", .color = 0xf27a1e,
     .other = 0xf8f2e6, .has = "", .wide = 0.2, .head = 0.42},
    {.name = "shark", .plan = Plan::fish, .size = 2.1, .pattern = "belly", .color = 0x66788a, .other = 0xe9edf0,
     .has = "great_fin jaws", .wide = 0.2, .head = 0.22},
    {.name = "beluga", .plan = Plan::fish, .size = 2.3, .pattern = "plain", .color = 0xeef0f0, .other = 0xd0d6d8,
     .has = "fluke melon smile", .wide = 0.27, .head = 0.27},
    {.name = "manatee", .plan = Plan::fish, .size = 2.0, .pattern = "hide", .color = 0x8c8a86, .other = 0x6a6864,
     .has = "fluke whiskers", .wide = 0.32, .head = 0.3},
    {.name = "seahorse", .plan = Plan::fish, .size = 0.55, .pattern = "bands", .color = 0xf0b43c, .other = 0xd8902a,
     .has = "upright", .wide = 0.18, .head = 0.2},
    {.name = "seal", .plan = Plan::seal, .size = 1.1, .pattern = "dots", .color = 0x9a9ca0, .other = 0x6c6e74,
     .has = "whiskers", .wide = 0.36, .head = 0.27},
    {.name = "leopardseal", .plan = Plan::seal, .size = 1.6, .pattern = "belly", .color = 0x5d646e, .other = 0xcfd4d8,
     .has = "jaws", .wide = 0.3, .head = 0.24},
    {.name = "stingray", .plan = Plan::ray, .size = 1.3, .pattern = "spots", .color = 0x8a7a5c, .other = 0x5c4f38},
    {.name = "squid", .plan = Plan::squid, .size = 0.8, .pattern = "spots", .color = 0xd8786a, .other = 0xa84c48},
};

// The plan chooses the builder and not the animal's kin: scorpion, crab, lobster and hermitcrab
// are built as spiders, and the rhamphorhynchus as a bat. Size is the only measure that the rows
// give. Names count as whole words, so spider doesn't find the row of spidermale, where an m
// follows it and neither a space nor the end.
constexpr Species kCrawlers[] = {
    {.name = "kobra", .plan = Plan::snake, .size = 1.5, .pattern = "scales", .color = 0x7a6238, .other = 0x4a3a22,
     .has = "hood"},
    {.name = "viper", .plan = Plan::snake, .size = 1.1, .pattern = "tiger", .color = 0xa89a6c, .other = 0x3f3322},
    {.name = "ant", .plan = Plan::insect, .size = 0.22, .pattern = "plain", .color = 0x6a2f1c, .has = "waist jaws"},
    {.name = "termite", .plan = Plan::insect, .size = 0.2, .pattern = "plain", .color = 0xe8c890, .face = 0xa8642c,
     .has = "waist jaws"},
    {.name = "wasp", .plan = Plan::insect, .size = 0.24, .pattern = "bands", .color = 0xf2c21e, .other = 0x221c14,
     .face = 0x221c14, .has = "waist wings hovers"},
    {.name = "mosquito", .plan = Plan::insect, .size = 0.16, .pattern = "plain", .color = 0x4c4540,
     .has = "waist wings sting long_legs hovers"},
    {.name = "dragonfly", .plan = Plan::insect, .size = 0.4, .pattern = "bands", .color = 0x2c7fb8, .other = 0x1d4f74,
     .has = "slender four_wings great_eyes hovers"},
    {.name = "locust", .plan = Plan::insect, .size = 0.26, .pattern = "plain", .color = 0x8fa544,
     .has = "jumper wing_cover"},
    {.name = "cockroach", .plan = Plan::insect, .size = 0.3, .pattern = "plain", .color = 0x5a3018,
     .has = "flat wing_cover"},
    {.name = "divingbeetle", .plan = Plan::insect, .size = 0.32, .pattern = "plain", .color = 0x2f3a28,
     .other = 0xc8a84a, .has = "flat wing_cover"},
    {.name = "notoptera", .plan = Plan::insect, .size = 0.3, .pattern = "bands", .color = 0xc89a5c, .other = 0xa87a42,
     .has = "slender"},
    {.name = "nymph", .plan = Plan::insect, .size = 0.3, .pattern = "bands", .color = 0x7d7a4c, .other = 0x5a5836,
     .has = "slender"},
    {.name = "treelobster", .plan = Plan::insect, .size = 0.42, .pattern = "bands", .color = 0x2f2420,
     .other = 0x46342c, .has = "slender long_legs"},
    {.name = "spider", .plan = Plan::spider, .size = 0.8, .pattern = "shaggy", .color = 0x4a3a30, .other = 0xc9803a,
     .has = "abdomen"},
    {.name = "spidermale", .plan = Plan::spider, .size = 0.4, .pattern = "shaggy", .color = 0x6a5444, .other = 0xa8703c,
     .has = "abdomen"},
    {.name = "scorpion", .plan = Plan::spider, .size = 0.7, .pattern = "scales", .color = 0x3f2f26, .other = 0x261c17,
     .has = "claws sting"},
    {.name = "crab", .plan = Plan::spider, .size = 0.6, .pattern = "plain", .color = 0xd8502c, .other = 0xb23c20,
     .has = "claws carapace stalks"},
    {.name = "lobster", .plan = Plan::spider, .size = 0.9, .pattern = "scales", .color = 0xa83224, .other = 0x7a2018,
     .has = "claws fan_tail feelers"},
    {.name = "hermitcrab", .plan = Plan::spider, .size = 0.4, .pattern = "plain", .color = 0xd8784c, .other = 0xe2c9a0,
     .has = "claws whorl stalks"},
    {.name = "snail", .plan = Plan::snail, .size = 0.35, .pattern = "hide", .color = 0xb8a078, .other = 0x8a5a34},
    {.name = "frog", .plan = Plan::frog, .size = 0.3, .pattern = "spots", .color = 0x6aa83c, .other = 0x3f6e24},
    {.name = "bat", .plan = Plan::bat, .size = 0.34, .color = 0x4c3a32, .other = 0x33261f},
    {.name = "rhamphorhynchus", .plan = Plan::bat, .size = 0.55, .pattern = "hide", .color = 0xb88a5a,
     .other = 0x8a5c3a, .has = "beaked kite"},
};

// No row sets wings or eyes, because color_dragon() reads both from the texture. The colours here
// stand until a look replaces them: with dragon_green.png in the texture, pattern, color, other
// and face come from that look, while horn and the words stay the row's.
constexpr Species kDragons[] = {
    {.name = "fire_dragon", .plan = Plan::dragon, .size = 4.2, .pattern = "scales", .color = 0x9c2f20,
     .other = 0x5c1a14, .face = 0xe0a050, .horn = 0x2c2220, .has = "four_legs"},
    {.name = "ice_dragon", .plan = Plan::dragon, .size = 4.2, .pattern = "scales", .color = 0x8fb8d4, .other = 0x5a86ac,
     .face = 0xe6f0f4, .horn = 0xf2f8fa, .has = "four_legs"},
    {.name = "jungle_wyvern", .plan = Plan::dragon, .size = 1.7, .pattern = "scales", .color = 0x4f7f3a,
     .other = 0x2f5426, .face = 0xc8b860, .horn = 0x3a3222, .has = ""},
};

/// `color` is the shirt's, `other` the trousers', `face` the skin's, `horn` the hair's, `legs` the shoes'.
constexpr uint32_t kSkin = 0xe0ac84, kBrown = 0x4a3020, kBlack = 0x1f1c1e, kBlond = 0xe2bc62, kRed = 0xc2281f,
                   kBlue = 0x2a4fa8, kWhite = 0xf0ede6;
// The rows name no plan: all_species() sets it for whatever it adds after the animals, so this
// table has to come last there. One name holds its package, capeforce_mob:robin, and fits only the
// full entity name. The others are written without a package and so fit an entity of that name
// from whichever package it comes.
constexpr Species kPeople[] = {
    {.name = "player mounted_player_visual", .color = 0xb8583a, .other = 0x4b4d40, .face = kSkin, .legs = 0x3a2c22,
     .horn = 0x2f2823, .has = "vest belt"},
    {.name = "villager_male", .color = 0x8a5a34, .other = 0x55503c, .face = kSkin, .legs = 0x3a2c22, .horn = 0x5a3a22,
     .has = "vest hat beard belt"},
    {.name = "villager_female", .color = 0xa8483c, .other = 0x7a3a34, .face = 0xe6b590, .legs = 0x3a2c22,
     .horn = 0x7a4a26, .has = "skirt apron long_hair"},
    {.name = "granny", .color = 0xcfc6b4, .other = 0xb8ae9a, .face = 0xc9bcae, .legs = 0x5a5048, .horn = 0xd8d6d2,
     .has = "skirt long_hair red_eyes"},
    {.name = "mimicer", .color = 0x2a2228, .other = 0x2a2228, .face = 0xd8d2cc, .legs = 0x1a161a, .horn = kBlack,
     .has = "red_eyes grin"},
    {.name = "slenderman", .size = 1.35, .color = 0x1c1b1f, .other = 0x1c1b1f, .face = 0xf0ece8, .legs = 0x101012,
     .horn = 0xf0ece8, .has = "faceless tie bald thin"},
    {.name = "aquaman", .color = 0xe08a24, .other = 0x2f7a44, .face = kSkin, .legs = 0x2f7a44, .horn = kBlond,
     .has = "long_hair beard belt"},
    {.name = "batman", .color = 0x5c6068, .other = 0x5c6068, .face = kSkin, .legs = 0x22232a, .horn = 0x22232a,
     .has = "cowl pointed cape belt"},
    {.name = "black_panther", .color = 0x24232a, .other = 0x24232a, .face = 0x24232a, .legs = 0x18171c,
     .horn = 0x24232a, .has = "cowl pointed collar"},
    {.name = "captain_america", .color = kBlue, .other = kBlue, .face = kSkin, .legs = kRed, .horn = kBlue,
     .has = "cowl star belt shield"},
    {.name = "captain_marvel", .color = kRed, .other = 0x24356e, .face = kSkin, .legs = kRed, .horn = kBlond,
     .has = "long_hair star belt"},
    {.name = "cyborg", .color = 0xa8aeb6, .other = 0x8a9098, .face = 0x7a4e36, .legs = 0x6a7078, .horn = 0xa8aeb6,
     .has = "bald red_eyes core"},
    {.name = "doctor_strange", .color = 0x27447c, .other = 0x22283a, .face = kSkin, .legs = 0x3a2c22, .horn = kBlack,
     .has = "cape red_cape belt beard"},
    {.name = "flash", .color = kRed, .other = kRed, .face = kSkin, .legs = 0xe8b82c, .horn = kRed,
     .has = "cowl star belt"},
    {.name = "green_lantern", .color = 0x2f9a44, .other = 0x222624, .face = kSkin, .legs = 0x2f9a44, .horn = kBrown,
     .has = "mask star"},
    {.name = "hulk", .size = 1.1, .color = 0x5f9a3c, .other = 0x5a3f7c, .face = 0x5f9a3c, .legs = 0x5f9a3c,
     .horn = 0x22261c, .has = "broad bare_feet"},
    {.name = "ironman", .color = 0xb3261e, .other = 0xb3261e, .face = 0xe2b23c, .legs = 0xb3261e, .horn = 0xb3261e,
     .has = "cowl core glow_eyes"},
    {.name = "nightwing", .color = 0x23242c, .other = 0x23242c, .face = kSkin, .legs = 0x1a1b20, .horn = kBlack,
     .has = "mask band"},
    {.name = "capeforce_mob:robin", .color = kRed, .other = 0x2f7a44, .face = kSkin, .legs = 0x24402c, .horn = kBlack,
     .has = "mask cape yellow_cape belt"},
    {.name = "scarlet_witch", .color = 0xa81f2c, .other = 0x5a1620, .face = kSkin, .legs = 0x5a1620, .horn = 0x6a3a22,
     .has = "long_hair cape red_cape tiara"},
    {.name = "shazam", .color = kRed, .other = kRed, .face = kSkin, .legs = 0xe8c23c, .horn = kBlack,
     .has = "cape star belt"},
    {.name = "spiderman", .color = kRed, .other = kBlue, .face = kRed, .legs = kRed, .horn = kRed,
     .has = "cowl white_eyes"},
    {.name = "superman", .color = kBlue, .other = kBlue, .face = kSkin, .legs = kRed, .horn = kBlack,
     .has = "cape red_cape star belt"},
    {.name = "thor", .color = 0x3a4250, .other = 0x2c323c, .face = kSkin, .legs = 0x8a8f98, .horn = kBlond,
     .has = "long_hair beard cape red_cape helmet"},
    {.name = "wolverine", .color = 0xe8c22c, .other = 0x2c4f9a, .face = kSkin, .legs = 0x2c4f9a, .horn = 0xe8c22c,
     .has = "cowl pointed belt claws"},
    {.name = "wonder_woman", .color = kRed, .other = kBlue, .face = kSkin, .legs = kRed, .horn = kBlack,
     .has = "long_hair tiara belt bare_arms"},
    {.name = "deidara", .color = 0x201f26, .other = 0x201f26, .face = kSkin, .legs = 0x2c2c34, .horn = kBlond,
     .has = "long_hair clouds"},
    {.name = "gaara", .color = 0x8a3030, .other = 0x5a2424, .face = 0xf0d8c4, .legs = 0x2c2c34, .horn = 0xa83224,
     .has = "gourd"},
    {.name = "hashirama", .color = 0xa8342c, .other = 0x26262c, .face = kSkin, .legs = 0x2c2c34, .horn = kBrown,
     .has = "long_hair headband"},
    {.name = "hinata", .color = 0xb9b0d0, .other = 0x2c3450, .face = 0xf2dcc8, .legs = 0x2c3450, .horn = 0x2a2440,
     .has = "long_hair white_eyes"},
    {.name = "hiruzen", .color = kWhite, .other = 0xc23a2c, .face = kSkin, .legs = 0x5a4a3a, .horn = kWhite,
     .has = "skirt beard cone_hat"},
    {.name = "itachi", .color = 0x201f26, .other = 0x201f26, .face = 0xe8c8ac, .legs = 0x2c2c34, .horn = kBlack,
     .has = "clouds headband red_eyes"},
    {.name = "kakashi", .color = 0x4f6a4c, .other = 0x28304a, .face = kSkin, .legs = 0x28304a, .horn = 0xc8ccd0,
     .has = "vest headband veil spiky"},
    {.name = "kisame", .size = 1.12, .color = 0x201f26, .other = 0x201f26, .face = 0x7f9fb8, .legs = 0x2c2c34,
     .horn = 0x2c4a78, .has = "clouds headband spiky"},
    {.name = "minato", .color = kWhite, .other = 0x28406e, .face = kSkin, .legs = 0x28406e, .horn = 0xf2cf3c,
     .has = "cape headband spiky"},
    {.name = "naruto", .color = 0xf07c1c, .other = 0xf07c1c, .face = kSkin, .legs = 0x28304a, .horn = 0xf2cf3c,
     .has = "headband spiky vest"},
    {.name = "neji", .color = 0xd8ceb8, .other = 0x4a4440, .face = 0xf0d8c4, .legs = 0x28304a, .horn = kBrown,
     .has = "long_hair headband white_eyes"},
    {.name = "pain", .color = 0x201f26, .other = 0x201f26, .face = 0xe8d0bc, .legs = 0x2c2c34, .horn = 0xe0762c,
     .has = "clouds headband spiky"},
    {.name = "rocklee", .color = 0x2f8a44, .other = 0x2f8a44, .face = kSkin, .legs = 0xd87c34, .horn = kBlack,
     .has = "headband brows"},
    {.name = "sakura", .color = 0xc22f3c, .other = 0x3a3440, .face = 0xf2d4bc, .legs = 0x28304a, .horn = 0xf09ab4,
     .has = "headband"},
    {.name = "sasori", .color = 0x201f26, .other = 0x201f26, .face = 0xf0d8c4, .legs = 0x2c2c34, .horn = 0xb8342c,
     .has = "clouds"},
    {.name = "sasuke", .color = 0xdfe0e6, .other = 0x343c5c, .face = 0xf0d4bc, .legs = 0x343c5c, .horn = 0x20222e,
     .has = "spiky rope"},
    {.name = "shikamaru", .color = 0x5f7550, .other = 0x2c3040, .face = kSkin, .legs = 0x2c3040, .horn = kBlack,
     .has = "vest top_knot"},
    {.name = "tobirama", .color = 0x3f5f9a, .other = 0x2c3040, .face = kSkin, .legs = 0x2c3040, .horn = kWhite,
     .has = "spiky headband ruff"},
    {.name = "tsunade", .color = 0x4f8a5c, .other = 0x3a4450, .face = 0xf2d4bc, .legs = 0x3a4450, .horn = 0xecd07c,
     .has = "long_hair"},
    // Apes stand as people do: `color` is their coat's.
    {.name = "monkey", .size = 0.5, .color = 0x7d5a38, .other = 0x7d5a38, .face = 0xdcb48c, .legs = 0x5c4028,
     .horn = 0x7d5a38, .has = "ape"},
    {.name = "orangutan", .size = 0.66, .color = 0xb4561f, .other = 0xb4561f, .face = 0x6a4a3c, .legs = 0x6a3a20,
     .horn = 0xb4561f, .has = "ape broad cheeks"},
    {.name = "gigantopithecus", .size = 1.25, .color = 0x4a3428, .other = 0x4a3428, .face = 0x6f5a4c, .legs = 0x3a2a22,
     .horn = 0x4a3428, .has = "ape broad"},
};

/// Names that a texture's holds, and the colours that go with them.
constexpr struct {
  // The name may stand anywhere in the texture's string, but .png has to follow it at once, so
  // cat_1 fits faunel_cat_1.png and not cat_10.png. Each row needs a pattern too, since dressed()
  // copies it without a test, and a row without one would leave the kind with an empty pattern.
  std::string_view texture, pattern;
  // The first colour is copied without a test as well, while the other three start as kSame, which
  // tells dressed() to leave the kind's own. Rows are filled by position, so one that skips a
  // colour to reach a later member has to spell kSame out: turkey_hen does so twice, for face and
  // legs, to get to its words.
  uint32_t color, other = kSame, face = kSame, legs = kSame;
  // Empty means that the kind keeps its words, so a look can exchange them but can't take them all
  // away.
  std::string_view has{};  // in place of the kind's
} kLooks[] = {
    {"cow_1", "patches", 0xf1ece2, 0x2c2523},
    {"cow_2", "patches", 0xf1ece2, 0x8a4a24},
    {"cow_3", "fur", 0x8f5a30, 0x5c371c},
    {"cow_4", "patches", 0x3a2c24, 0xece4d6},
    {"cow_5", "fur", 0xc99a62, 0x9a7040},
    {"pig_1", "hide", 0xe9a79c},
    {"pig_2", "patches", 0xe9a79c, 0x3a302e},
    {"pig_3", "shaggy", 0x9a5c38, 0x6e3e24},
    {"horse_1", "fur", 0x7a4a2a, 0x241812},
    {"horse_2", "fur", 0xd0a468, 0xf0e2c4},
    {"horse_3", "fur", 0x2c2422, 0x171312},
    {"horse_4", "fur", 0xe6e1d8, 0xb8b0a4},
    {"horse_5", "fur", 0xa85c30, 0xe0b878},
    {"wolf_1", "belly", 0x8a8580, 0xd8d2c8},
    {"wolf_2", "belly", 0x4a4644, 0x8a8580},
    {"wolf_3", "belly", 0xd8d2c8, 0xf4f0e8},
    {"wolf_4", "belly", 0x7a5c42, 0xcbb598},
    {"chicken_1", "feathers", 0xf2ede2, 0xc9bda8},
    {"chicken_2", "feathers", 0xb8743c, 0x7c4a24},
    {"chicken_3", "feathers", 0x3a3230, 0x8a4a2c},
    {"rooster_1", "feathers", 0xf2ede2, 0xc9bda8},
    {"rooster_2", "feathers", 0xc8642a, 0x1f4a3c},
    {"rooster_3", "feathers", 0x2c2a34, 0x9a3a24},
    {"chicken_child", "plain", 0xf6d860, 0xe0b838, kSame, kSame, "chick"},
    {"turkey_chick", "plain", 0xd8b478, 0x8a6a40, kSame, kSame, "chick"},
    {"turkey_hen", "feathers", 0x7d6048, 0x54402e, kSame, kSame, "wattle"},
    {"bluebird", "feathers", 0x3f72c4, 0x28488a, 0xd8763c, kSame, "red_breast"},
    {"goldfinch", "feathers", 0xf2cc2c, 0x26221e, kSame, kSame, "blue_wings"},
    {"blue_tang", "plain", 0x2a62d0, 0xf2d23c},
    {"angelfish", "bands", 0xf0e6c8, 0x2c2a30},
    {"bull_frog", "spots", 0x6c7a3c, 0x434e24},
    {"tree_frog", "plain", 0x6cc23c, 0xe85a2c},
    {"dart_frog_1", "spots", 0x2a5ad8, 0x14161e},
    {"dart_frog_2", "spots", 0xf0c42c, 0x14161e},
    {"dart_frog_3", "spots", 0xd8402c, 0x1c2c5a},
    {"rat_2", "fur", 0x3a3532},
    {"rat_3", "fur", 0xe9e4dc},
    {"bat_2", "fur", 0x6f5340, 0x4a3528},
    {"bat_3", "fur", 0x5c5a5e, 0x3d3b40},
    {"reindeer_calf", "belly", 0x8f7356, 0xd9cdb9, kSame, kSame, "side_ears stub hooves"},
    {"cat_1", "tiger", 0xd08a44, 0x9a5a24},
    {"cat_2", "plain", 0x26221f},
    {"cat_3", "patches", 0xf2ede4, 0x3a3230},
    {"cat_4", "tiger", 0x8d857c, 0x4c4641},
    {"cat_5", "patches", 0xf2ede4, 0xc9783a},
    {"cat_6", "plain", 0xe9e4da, 0xe9e4da, 0x5a4a40, 0x5a4a40},
    {"cat_7", "tiger", 0xc9a878, 0x8a6a44},
    {"cat_8", "fur", 0x74767e},
    {"cat_9", "patches", 0x3a3230, 0xc9783a},
    {"cat_ash", "fur", 0x6a6c74},
    {"cat_birch", "fur", 0xf2ede4},
    {"fox2", "belly", 0xf0eee8, 0xffffff, kSame, 0xd8d4cc},
    {"fox3", "belly", 0x6a625c, 0xb8b0a6},
    {"texturewolf2", "belly", 0xe6e1d8, 0xffffff},
    {"texturewolf3", "belly", 0x3a3634, 0x6a645f},
    {"mammooth2", "shaggy", 0x8a5c34, 0x5f3e22},
    {"mammooth3", "shaggy", 0x3d2a1e, 0x261a13},
    {"iguana2", "scales", 0xb06a3c, 0x7d4726},
    {"iguana3", "scales", 0x6a6e74, 0x45484c},
    {"iguana4", "scales", 0x4c8f8a, 0x2f6461},
    {"iguana5", "scales", 0xc9a84c, 0x967a30},
    {"monkey2", "fur", 0x4a3a30, 0x4a3a30},
    {"monkey3", "fur", 0xb08a54, 0xb08a54},
    {"monkey4", "fur", 0x8a8884, 0x8a8884},
    {"monkey5", "fur", 0x2c2624, 0x2c2624},
    {"viper2", "tiger", 0x6f8a3c, 0x34441c},
    {"viper3", "tiger", 0xb8743c, 0x5c3418},
    {"viper4", "tiger", 0x4c4844, 0x211f1d},
    {"wildboar2", "shaggy", 0x3a2f28, 0x231c18},
    {"wildboar3", "shaggy", 0x7d6248, 0x54402e},
    {"hermitcrab2", "plain", 0xd8784c, 0xb8c4d0},
    {"hermitcrab3", "plain", 0xc8583c, 0xd8a0a8},
    {"hermitcrab4", "plain", 0xd8784c, 0x8a6a4c},
    {"seahorse2", "bands", 0xe0664c, 0xc04a38},
    {"blackgrouse2", "feathers", 0x8a6240, 0x5c3f28},
    {"stegosaurus2", "scales", 0x8a5c3c, 0x633f28},
    {"triceratops2", "scales", 0x6a7a52, 0x4a5638},
    {"ankylosaurus2", "scales", 0x7a5a4c, 0x543c32},
    {"dragon_black", "scales", 0x3a3438, 0x1f1b1e, 0x8a4a34},
    {"dragon_bronze", "scales", 0xa8703c, 0x6c4422, 0xe0b070},
    {"dragon_green", "scales", 0x4a7a3c, 0x2c5024, 0xc8c070},
    {"dragon_gold", "scales", 0xd8a838, 0x96701c, 0xf4dc94},
    {"dragon_sapphire", "scales", 0x3f6cb8, 0x27467e, 0xb8d4ec},
    {"dragon_slate", "scales", 0x68788a, 0x445262, 0xbccad6},
    {"dragon_white", "scales", 0xeaf0f2, 0xb4c8d4, 0xffffff},
    {"dragon_silver", "scales", 0xb4bcc6, 0x8088a0, 0xe8ecf2},
    {"wyvern_amber", "scales", 0xd08a2c, 0x8c561a, 0xf0cc84},
    {"wyvern_aquamarine", "scales", 0x3f9a96, 0x256662, 0xb8e0d0},
    {"wyvern_ruby", "scales", 0xa82c38, 0x6c1a24, 0xe8a890},
    {"tyrannosaurus2", "scales", 0x5a6a48, 0x3c4830},
    {"carnotaurus2", "scales", 0x6a5a4c, 0x463a30},
    {"parasaurolophus2", "belly", 0x9a6a44, 0xd8c49a},
};

/// What lies over a texture, and the word that goes with it.
constexpr std::string_view kLayers[][2] = {{"cow_udder", "udder"}, {"pig_tusks", "tusks"}};
/// Spots on horses, by their number.
constexpr std::string_view kSpots[] = {"patches", "dots", "belly"};

// clang-format on

}  // namespace

// The text is a list of words with spaces between, and it is neither split nor copied: a hit
// counts if it begins at the start or behind a space, and ends at the end or before a space. An
// underscore doesn't part words, so arms isn't found within long_arms, and a row that wants both
// lists both. Upper and lower case are different.
bool has_word(std::string_view text, std::string_view word) {
  // A hit that fails isn't the end, since the same letters may stand alone later. For cape in
  // "red_cape cape" the first hit is at 4, behind an underscore. The search goes on from 5 and
  // finds 9, behind a space and up to the end, which counts.
  for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1)) {
    // One past the last letter of the hit. It is text.size() at most, because find() only gives
    // places where the whole word fits.
    const size_t end = at + word.size();
    // In each pair the test for the edge comes first and keeps the index inside the text: at 0
    // there is no letter before the hit, and at text.size() there is none behind it. Turned round,
    // the pairs would read outside.
    if ((at == 0 || text[at - 1] == ' ') && (end == text.size() || text[end] == ' ')) return true;
  }
  // Reached when no hit stood alone or when there was none at all, as with a kind that has no
  // words.
  return false;
}

// The rows stand in the order in which the tables are added, and that order matters: of two rows
// that fit equally well, find_species() takes the earlier. The reference stays good until the
// program ends. Callers can't change the rows through it; they work on copies.
const std::vector<Species>& all_species() {
  // The lambda runs at the first call, and later calls get the same vector. The language makes
  // other threads wait while one of them builds it, so callers need no lock for that. The vector
  // inside has the same name and hides the static one, which isn't there to be used until the
  // lambda has returned.
  static const std::vector<Species> all = [] {
    std::vector<Species> all;
    // The parameter is a reference so that an array keeps its length as part of its type. By value
    // it would become a mere pointer, and std::begin() wouldn't compile. As the length comes from
    // the type, a new row in a table needs no count to be changed.
    const auto add = [&](const auto& kinds) { all.insert(all.end(), std::begin(kinds), std::end(kinds)); };
    add(kFour);
    add(kTwo);
    add(kBirds);
    add(kSwimmers);
    add(kCrawlers);
    add(kDragons);
    // The place where the people will begin. It has to be taken after the last table of animals
    // and before kPeople: a table of animals added below this line would be turned into people by
    // the loop.
    const size_t animals = all.size();
    add(kPeople);
    // Saves a .plan in each row of kPeople, and would overwrite one that stood there. It has to be
    // done in here, as the vector is const once it is returned.
    for (size_t i = animals; i < all.size(); ++i) all[i].plan = Plan::person;
    return all;
  }();
  return all;
}

// There are two degrees of fit. A row with the full name, package included, is returned at once;
// the first row with the mere name is only remembered until all have been seen. For
// capeforce_mob:robin the bird comes first and fits the mere name, yet the row among the people
// fits in full and is returned. A robin of another package gets the bird. A name that no row has
// gives nullopt, so the caller has to look before using the result.
std::optional<Species> find_species(std::string_view entity) {
  // In faunel:cow the colon is at 6, so the name starts at 7 and is cow. Without a colon find()
  // gives npos, and adding 1 wraps it to 0, so the whole string is the name.
  const std::string_view name = entity.substr(entity.find(':') + 1);
  // Points into the vector of all_species(), which doesn't change any more once it is built, so
  // the pointer holds until the end. Null means that no row has fitted the mere name so far.
  const Species* found = nullptr;
  // Each row is tried with the full name before the mere one. If the entity has no colon the two
  // are the same string, so the first test already settles it. The test of found keeps the
  // earliest row; without it the latest would win.
  for (const Species& kind : all_species())
    if (has_word(kind.name, entity))
      return kind;
    else if (!found && has_word(kind.name, name))
      found = &kind;
  // The row is copied into the optional, so the caller may dress or recolour it without touching
  // the table that everyone shares.
  return found ? std::optional(*found) : std::nullopt;
}

namespace {

/// The wings' colour and the eyes of a dragon. It sleeps without any.
void color_dragon(Species& kind, std::string_view texture) {
  // This piece of the texture's string stands right before the wings' colour. It has to match to
  // the letter, and its length tells where the colour starts.
  constexpr std::string_view kWings = "wing_fade.png^[multiply:";
  // The order counts, as the loop below has no break: if two of the words occur, the colour of the
  // later pair holds, so red wins over green.
  constexpr std::pair<std::string_view, uint32_t> kEyes[] = {
      {"green", 0x8fe03c}, {"orange", 0xffa020}, {"red", 0xff4030}, {"blue", 0x5cc8ff}, {"purple", 0xc070ff}};
  const size_t at = texture.find(kWings);
  // dressed() calls this for all kinds. Without coloured wings in the texture nothing is touched,
  // neither wings nor eyes, and that is how a cow passes through unchanged.
  if (at == texture.npos) return;
  // Seven characters hold a # and six digits, such as #3a3438. If they can't be parsed, wings
  // keeps what it had. The mask leaves the low 24 bits, the form that the tables use: 0xff3a3438
  // would become 0x3a3438.
  if (const auto wings = engine::parse_color(texture.substr(at + kWings.size(), 7))) kind.wings = *wings & 0xffffff;
  // Only what starts at _eyes_ is searched, or the green in dragon_green.png would count as the
  // colour of the eyes. If the mark is missing, find() gives npos, on which substr() would throw.
  // The min() makes it the string's size instead, for which substr() gives an empty view, and no
  // word is found in that.
  const std::string_view shown = texture.substr(std::min(texture.find("_eyes_"), texture.size()));
  // Eyes of the body's own colour don't show, and so they look shut unless a word below opens
  // them. The look's colour has to be in place by now: with dragon_green.png the value is
  // 0x4a7a3c, and not the 0x9c2f20 of a fire_dragon's row.
  kind.eyes = kind.color;
  for (const auto& [word, color] : kEyes)
    if (shown.find(word) != shown.npos) kind.eyes = color;
}
/// Another horse's colour shows in its spots.
void spot_horse(Species& kind, std::string_view texture) {
  // Behind the first piece stands the number of the spots, and behind the second the picture of
  // the horse whose colour fills them.
  constexpr std::string_view kPattern = "horse_pattern_", kMask = "[mask:faunel_";
  const size_t spots = texture.find(kPattern), mask = texture.find(kMask);
  // Both pieces are needed. Horses without spots and all other kinds leave here, with the pattern
  // that the row or the look gave them and with marks as it was.
  if (spots == texture.npos || mask == texture.npos) return;
  // This view starts at the number but runs on to the end of the whole texture, so no more than
  // its beginning may be looked at.
  const std::string_view number = texture.substr(spots + kPattern.size());
  // 1 gives patches, 2 gives dots, and whatever else stands there gives belly, so the index never
  // leaves the three entries. This replaces the pattern of the look, such as the fur of horse_1,
  // and therefore has to come after the looks.
  kind.pattern = kSpots[number.starts_with('1') ? 0 : number.starts_with('2') ? 1 : 2];
  // What follows the mask goes through dressed() as a texture of its own, so that kLooks remains
  // the one place for the colours of coats: horse_2.png gives 0xd0a468. Only the colour is used,
  // and the rest of the blank kind is dropped. Each such call gets a string that is shorter by at
  // least the mask's piece, so the calls come to an end. If nothing in it sets a colour, marks
  // gets the one that a blank Species starts with.
  kind.marks = dressed({}, texture.substr(mask + kMask.size())).color;
}
/// Over the whole coat.
void dye_wool(Species& kind, std::string_view texture) {
  // Stands right before the colour of the dye, as the piece in color_dragon() does before that of
  // the wings. Here, though, the length of the colour isn't fixed.
  constexpr std::string_view kDyed = "_wool.png^[multiply:";
  const size_t at = texture.find(kDyed);
  // Wool that isn't dyed, and kinds that have none, keep their colour.
  if (at == texture.npos) return;
  // Runs from the colour to the end of the texture, with other layers perhaps still behind it.
  const std::string_view color = texture.substr(at + kDyed.size());
  // The colour ends at the bracket that closes its layer: "#ff0000)^more" has it at 7 and is cut
  // to #ff0000. Without a bracket find() gives npos, and substr() then takes all there is. A
  // colour that can't be parsed changes nothing. Only color is dyed, so the face and legs of a
  // sheep, which its row sets to 0x4a403a, stay dark.
  if (const auto dye = engine::parse_color(color.substr(0, color.find(')')))) kind.color = *dye & 0xffffff;
}

}  // namespace

// The kind comes by value and goes back changed, so a row of the shared table is never dressed
// itself. The steps build on each other: the look lays the base, a dragon's eyes borrow its
// colour, spots replace its pattern, and a dye replaces its colour. An empty texture, or one with
// none of the names in it, gives the kind back as it came.
Species dressed(Species kind, std::string_view texture) {
  // The order of the table decides, not the order in which the names stand in the texture.
  for (const auto& look : kLooks) {
    const size_t at = texture.find(look.texture);
    // If the name isn't there, at is npos and this sum wraps round. The next line tests at first
    // and then doesn't use end.
    const size_t end = at + look.texture.size();
    // In faunel_pig_2.png the name pig_2 is at 7, end is 12, and .png follows, so the row fits and
    // the pig gets its patches. In pig_2_old.png an underscore follows, and the row is passed
    // over. Once the name is found, end is the string's size at most, which substr() still
    // accepts.
    if (at == texture.npos || !texture.substr(end).starts_with(".png")) continue;
    // Pattern and colour are the two that a look always replaces, so a row has to repeat them even
    // if it changes something else only.
    kind.pattern = look.pattern;
    kind.color = look.color;
    // cow_1 puts 0x2c2523 in place of the cow's 0x33291f. cat_2 names no second colour, so the cat
    // keeps the 0x9a5a24 of its row.
    if (look.other != kSame) kind.other = look.other;
    // The looks of pigs name no face, so the brown coat of pig_3 goes with the 0xe9a79c face of
    // the pig's row.
    if (look.face != kSame) kind.face = look.face;
    // Few looks name the legs: fox2 turns the fox's 0x2c211c into 0xd8d4cc, while fox3 keeps the
    // dark ones.
    if (look.legs != kSame) kind.legs = look.legs;
    // The whole list is exchanged and not added to, so a look has to repeat each word that is to
    // stay. reindeer_calf repeats side_ears, stub and hooves, and so loses antlers, ruff and slim.
    if (!look.has.empty()) kind.has = look.has;
    // One look is enough. Without the break a later row that fits as well would write over this
    // one, and members that it leaves at kSame would stay from the first, a mixture of both.
    break;
  }
  // A layer adds its word in more, so the words in has stay whole, be they the row's or the
  // look's. The layer's name counts wherever it stands, and no .png is asked for behind it. There
  // is room for one word: if both layers occurred, tusks would replace udder.
  for (const auto& [layer, word] : kLayers)
    if (texture.find(layer) != texture.npos) kind.more = word;
  // None of these three asks what kind it is given. Each leaves unless its own pieces are in the
  // texture, so a new kind needs no entry here.
  color_dragon(kind, texture);
  spot_horse(kind, texture);
  // Comes last, so that the dye has the final say on color, over both the row and the look.
  dye_wool(kind, texture);
  return kind;
}

// The number picks by remainder and not by chance, so the same person looks the same each time.
// The lists have 7, 5, 4 and 3 entries, which share no divisor, so a full set comes back only
// after 420 numbers. For 9 and someone without a skirt, n is 9: clothes 2, 0x9a4a38; hair 4,
// 0x9a958c; skin 1, 0xb87e54; and words 0, belt vest.
Species one_of(Species person, int number) {
  // Zero and less leave the person as the row has it. This also keeps negative numbers away from
  // the cast below, which would make them huge.
  if (number <= 0) return person;
  // The lengths are a part of the scheme. If hair and skin had equally many entries, the same hair
  // would go with the same skin each time, and there would be far fewer different people.
  constexpr uint32_t kClothes[] = {0x5f7040, 0x4a6480, 0x9a4a38, 0xb08a40, 0x6f5a7c, 0x3f7a70, 0x8a5a34},
                     kHair[] = {0x2c221c, 0xb8843c, 0x8a3c1c, 0x5a3a22, 0x9a958c},
                     kSkins[] = {0xf0c8a4, 0xb87e54, 0xe0ac84, 0x8f5f40};
  // Both lists are indexed by the length of kMen, so they have to stay equally long: a shorter
  // kWomen would be read past its end, and a longer one would never show its last entries. Each
  // entry of kWomen holds skirt, so that whoever gets one keeps the word that the tests below ask
  // for.
  constexpr std::string_view kMen[] = {"belt vest", "beard belt", "hat belt vest"},
                             kWomen[] = {"long_hair skirt apron", "top_knot skirt belt", "long_hair skirt"};
  // The number is above 0 here, so the cast keeps its value. With a skirt, 9 becomes 11, which
  // gives clothes 4 instead of 2, hair 1 instead of 4 and skin 3 instead of 1. Two is no multiple
  // of any of the lengths, so a couple with the same number differs in each of the three.
  const size_t n = size_t(number) + (person.is("skirt") ? 2 : 0);  // or couples would be dressed alike
  person.color = kClothes[n % std::size(kClothes)];
  person.horn = kHair[n % std::size(kHair)];
  person.face = kSkins[n % std::size(kSkins)];
  // Four further on in a list of seven never meets the same entry, so the skirt differs from what
  // is worn above it: for n 11 that is entry 4, 0x6f5a7c, and the skirt is entry 15 % 7 = 1,
  // 0x4a6480. People without a skirt keep the trousers of their row.
  if (person.is("skirt")) person.other = kClothes[(n + 4) % std::size(kClothes)];
  // All words of the row go, so the beard of villager_male stays only if the chosen entry has one.
  // The question about the skirt is answered before the new words are stored, while the old ones
  // are still there. Size and the colour of the shoes remain the row's.
  person.has = (person.is("skirt") ? kWomen : kMen)[n % std::size(kMen)];
  return person;
}

}  // namespace web
