// What creatures look like that have no row in species.cpp.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "critterkit/critterkit.h"
#include "velmora/velmora.h"
#include "web/bodies/species.h"
#include "web/paint/palette.h"

namespace web {
using namespace engine;

namespace {

// Works out a body for a creature without a row of its own, from its mesh, its collision box and
// the way it moves. species_of returns a known row first and gives nothing for eggs and for what
// is neither kind of mob. The rest goes through early returns: people, swimmers, fliers, low
// crawlers, and at last the furred walkers. way_of picks the branch, and dress takes a coat from
// that branch's table by the name, so all of one name match.
struct Coat {
  std::string_view pattern;
  uint32_t color, other;
};
// dress picks a row by the hash modulo the length of the table, so a row added, dropped or moved
// changes the coats of creatures already there.
constexpr Coat kFurs[] = {{"belly", 0xb0703c, 0xeeddc2}, {"fur", 0x7a5236, 0x4a3020},    {"belly", 0x8a8378, 0xd8d2c6},
                          {"spots", 0xc09a66, 0x6a4a2c}, {"shaggy", 0x5c4432, 0x3a2a1f}, {"fur", 0x9c9284, 0x5c544a},
                          {"belly", 0x9a7a54, 0xe0d0b0}, {"fur", 0xc8b08a, 0x8a6f4c}},
               kFeathers[] = {{"feathers", 0x8a6a48, 0x5a4330}, {"feathers", 0x5f7f8c, 0x3a525e},
                              {"feathers", 0xc8a04c, 0x7a5a2a}, {"feathers", 0x9a4a34, 0x5c2e22},
                              {"feathers", 0x7d8a58, 0x4c5836}, {"feathers", 0xd8d2c4, 0x8f8a80}},
               kScales[] = {{"belly", 0x6f8a94, 0xdfe4e0},
                            {"scales", 0xa88a50, 0x7a6234},
                            {"bands", 0xd08a48, 0xf0e4cc},
                            {"belly", 0x5c7a5c, 0xd8d8b0},
                            {"spots", 0x8a7f6c, 0x5a5244}},
               kHides[] = {{"scales", 0x7a8a4c, 0x55622f},
                           {"scales", 0x9a7c50, 0x6c5434},
                           {"spots", 0x6f6a54, 0xa89c70}},
               kClothes[] = {{{}, 0x6a7a4c, 0x4a4238}, {{}, 0x8a4a3c, 0x3c4254}, {{}, 0x4c6a8a, 0x55483a}};

/// Those of one name are always alike. A colour in it is theirs, though nothing alive is as red as paint.
template <size_t N>
void dress(Species& kind, std::string_view name, const Coat (&coats)[N]) {
  // std::hash promises the same value within one run of the program; another library may deal the
  // coats out differently.
  const Coat& coat = coats[std::hash<std::string_view>()(name) % N];
  kind.pattern = coat.pattern;
  kind.color = coat.color;
  kind.other = coat.other;
  const auto dye = dye_in(name);
  // Green is raised to at least half of red, which turns 200, 0, 0 into the duller 200, 100, 0.
  // The second colour stays that of the coat.
  if (dye) kind.color = uint32_t(dye->r << 16 | std::max(dye->g, uint8_t(dye->r / 2)) << 8 | dye->b);
}

enum class Way { walks, flies, swims };
Way way_of(const critterkit::Mob& mob) {
  if (!mob.fly) return Way::walks;
  const NameList media(mob.fly_in);
  // One medium without water in its name is enough to make it a flier. An empty list counts as
  // swimming, because all_of holds for nothing.
  return std::ranges::all_of(media, [](const std::string& name) { return name.find("water") != name.npos; })
             ? Way::swims
             : Way::flies;
}
Way way_of(const velmora::Mob& mob) {
  const auto moves = [&](std::string_view how) {
    return std::ranges::find(mob.animations, how, &velmora::Animation::name) != mob.animations.end();
  };
  // What can both walk and swim is a walker; with none of these animations it walks as well.
  return moves("fly") ? Way::flies : moves("swim") && !moves("walk") ? Way::swims : Way::walks;
}

}  // namespace

std::optional<Species> species_of(const EntityDef& def) {
  if (const auto known = find_species(def.name)) return known;
  const auto* const beast = def.is<critterkit::Mob>();
  const auto* const other = def.is<velmora::Mob>();
  const ObjectProperties& is = def.example->properties;
  if ((!beast && !other) || is.visual != "mesh" || is.mesh.find("_egg.") != is.mesh.npos) return {};

  // Without a colon find gives npos, and adding 1 wraps that to 0, so the whole name is kept.
  const std::string_view name = std::string_view(def.name).substr(def.name.find(':') + 1);
  const Vec3 room = is.collisionbox.max() - is.collisionbox.min();
  // The floor of 0.1 keeps the division sound for an empty box. A box 0.8 wide and 1.6 high has a
  // slimness of 2.
  const double wide = std::max(room.x, 0.1), high = std::max(room.y, 0.1), slim = high / wide;
  Species kind{.name = name, .has = ""};
  // Comes before the way of moving, so a person who flies still gets a person's body.
  if (is.mesh == "character.b3d") {
    dress(kind, name, kClothes);
    kind.plan = Plan::person;
    kind.face = 0xe0ac84;
    kind.legs = 0x3a2c22;
    kind.horn = 0x4a3020;
    return kind;
  }
  switch (beast ? way_of(*beast) : way_of(*other)) {
    case Way::swims:
      dress(kind, name, kScales);
      kind.plan = Plan::fish;
      kind.size = 1.2 * wide;
      kind.wide = 0.2;
      // A box 1 wide and 0.6 high gives 0.3; flat and tall ones stop at 0.2 and 0.4.
      kind.head = std::clamp(0.5 * slim, 0.2, 0.4);
      return kind;
    case Way::flies:
      dress(kind, name, kFeathers);
      kind.plan = Plan::bird;
      kind.size = 0.8 * high;
      kind.legs = 0x8a6f4c;
      kind.horn = 0xd8a040;
      kind.leg = 0.2;
      kind.wide = 0.52;
      kind.neck = 0.1;
      kind.lift = 65;
      kind.head = 0.45;
      kind.snout = 0.4;
      return kind;
    case Way::walks:
      break;
  }
  // Less than 0.45 as high as wide, such as 0.3 by 0.9, it crawls with its legs spread.
  if (slim < 0.45) {
    dress(kind, name, kHides);
    kind.has = "reptile_tail sprawl";
    kind.leg = 0.32;
    kind.length = 2.2;
    kind.lift = 15;
    kind.size = high;
    return kind;
  }
  dress(kind, name, kFurs);
  const bool hunts = beast && beast->type == critterkit::MobType::monster, is_small = high < 0.6;
  kind.has = hunts ? "ears front_eyes bushy claws" : is_small ? "round_ears bushy" : "side_ears stub hooves";
  // The tall ones have it from their necks.
  const double tall = std::clamp(slim - 1.3, 0.0, 1.0);
  kind.neck += 0.6 * tall;
  kind.lift += 35 * tall;
  kind.head = is_small ? 0.5 : 0.36;
  // Divides the height of the box by how high the body would be at size 1, the raised neck and
  // part of the head included. Neck, lift and head must be settled before this line.
  kind.size = high / (0.9 + kind.neck * std::sin(kind.lift * std::numbers::pi / 180) + 0.4 * kind.head);
  // Length is told in sizes, so the width of the box is divided by the size just found. The bounds
  // then keep the width below between 0.36 and 0.6.
  kind.length = std::clamp(1.25 * wide / kind.size, 0.9, 1.5);
  kind.wide = 0.4 * kind.length;
  return kind;
}

}  // namespace web
