// Plants, and what else stands free before the view: torches, fire, butterflies.
#include <algorithm>
#include <cmath>

#include "web/paint/patterns.h"

namespace web {
namespace {

// Draws plants and other small free-standing things, such as torches, fire, insects and bottles,
// on a 16 by 16 Brush. paint_plant hands the table kPlants to paint_by, which calls the painter of
// the first row that fits the name. The painters read the name through b.is, the growth through
// b.stage and the moment of an animation through b.frame, and take many of their colours from
// b.ramp. Later strokes cover earlier ones, so their order decides what lies in front.
const Ramp kGreen{Colour(0x6d9c45)}, kWood{Colour(0x8d6644)}, kSun{Colour(0xf3c94a)}, kWhite{Colour(0xf4f2ea)},
    kDark{Colour(0x3a3844)};

/// Blades from the lower edge that part towards their tips, dark at the foot
/// and light above.
void blades(Brush& b, const Ramp& with, int count, int high) {
  for (int i = 0; i < count; ++i) {
    // Feet are spread between columns 3 and 13, and `side` is negative left of column 8, so that
    // blades lean away from the middle.
    const double foot = 3 + 10.0 * (i + 0.5) / count, side = (foot - 8) / 5;
    const int tall = std::max(2, high - b.dice(1 + high / 2, i, 1)), bend = b.dice(3, i, 2);
    for (int k = 0; k < tall; ++k) {
      const double part = double(k) / tall;
      // The square of `part` bends a blade mostly near its tip. Levels climb from -1 at the foot
      // to 2 at the top, and odd blades are one lighter to stand out from their neighbours.
      b.put(int(foot + side * (1.2 + bend) * part * part + side * part), 15 - k, with[int(part * 4) - 1 + (i & 1)]);
    }
  }
}

void grass(Brush& b) {
  // Stage 0 is drawn like stage 3: eight blades, up to 13 points high for the tall kinds and 9 for
  // the others.
  const int stage = b.stage() ? b.stage() : 3;
  const bool tall = b.is("junglegrass marram ferngrass puzzlegrass giantforest");
  blades(b, b.ramp, 5 + stage, tall ? 10 + stage : 3 + 2 * stage);
}
/// Arching fronds with leaflets on both sides, shorter towards the tip.
void fern(Brush& b) {
  const int stage = b.stage() ? b.stage() : 3, high = 4 + 3 * stage;
  const double wide = 1.5 + 2 * stage;
  for (const double way : {-0.55, 0.6, -1.0, 1.0}) {
    const bool outer = std::abs(way) == 1;
    const int length = outer ? int(wide * 1.6) : high;
    for (int k = 0; k <= length; ++k) {
      const double part = double(k) / length;
      const int x = int(std::lround(7.5 + way * wide * part));
      // Outer fronds rise and sink again: the curve peaks at 0.63 of `high` about three quarters
      // along and ends at 0.55. Inner ones climb straight to the full height.
      const int y = int(std::lround(15 - high * (outer ? 1.7 * part - 1.15 * part * part : part)));
      const int light = (way < 0 ? 1 : 0) - (outer ? 0 : 1);
      b.put(x, y, b.ramp[light - 1]);
      // Leaflets sit on odd steps from the third on, which leaves gaps between them and keeps foot
      // and tip bare.
      if (k % 2 == 0 || k < 2 || part > 0.9) continue;
      b.put(x - 1, y - !outer, b.ramp[light + 1]);
      b.put(x + 1, y + outer, b.ramp[light]);
      if (part < 0.6 && outer) {
        b.put(x, y + 2, b.ramp[light - 1]);
        b.put(x, y - 1, b.ramp[light + 1]);
      }
    }
  }
}
void palm(Brush& b) {
  for (const double way : {-1.0, 1.0, -0.6, 0.65, -0.15})
    for (int k = 0; k < 9; ++k) {
      const double part = k / 8.0;
      // The wider a frond reaches, the more the squared term pulls it down: with way 1 it ends in
      // row 10, with -0.15 in row 1.
      const int x = int(7.5 + way * 7.5 * part),
                y = int(7 - 6.5 * part * (1 - std::abs(way) * 0.4) + 7 * part * part * std::abs(way));
      b.put(x, y, b.ramp[k % 3 == 0 ? 2 : 0]);
      b.put(x, y + 1, b.ramp[-1]);
      if (k % 2) b.put(x, y + 2, b.ramp[-2]);
    }
  if (b.is("leaves")) return;  // their trunk stands below them
  b.fill(kWood, 7, 8, 2, 8, 0);
  b.fill(kWood, 8, 8, 1, 8, -2);
}
void shrub(Brush& b) {  // dry twigs
  // Start and end of each twig. The first is the stem, and the others start on a line already
  // listed: (4, 8) lies on the twig from (7, 12) to (2, 6). A twig that is moved takes its side
  // twigs out of place.
  constexpr double kTwigs[][4] = {{7, 15, 7, 6}, {7, 12, 2, 6},   {8, 13, 13, 7}, {7, 9, 10, 3}, {7, 9, 4, 2},
                                  {4, 8, 1, 8},  {11, 9, 14, 10}, {3, 7, 3, 4},   {12, 8, 12, 4}};
  for (const auto& twig : kTwigs) b.line(b.ramp, twig[0], twig[1], twig[2], twig[3], -2, 1);
  // Other shrubs get sixteen small tufts of leaves, their colour moved 0.4 of the way to green.
  if (!b.is("dry_shrub"))
    for (int i = 0; i < 16; ++i)
      b.draw({"54", "32"}, 1 + b.dice(13, i, 1), 2 + b.dice(8, i, 2), Ramp(mix(b.ramp[0], kGreen[0], 0.4)));
}
void small_cactus(Brush& b) {
  const auto rib = [&](int x, int y, int wide, int high) {
    b.raised(b.ramp, x, y, wide, high);
    for (int at = y + 1; at < y + high; at += 3) b.put(x + 1, at, kWhite[0]);
  };
  rib(2, 8, 3, 4);
  b.fill(4, 11, 3, 1, -1);
  rib(11, 6, 3, 4);
  b.fill(9, 9, 3, 1, -2);
  // The trunk comes last, so that it covers the inner ends of the two bars that carry the arms.
  rib(6, 4, 4, 12);
}
void sapling(Brush& b) {
  const bool pointed = b.is("pine conifere redwood"), bushy = b.is("bush");
  b.fill(kWood, 7, 9, 2, 7);
  b.fill(kWood, 8, 9, 1, 7, -2);
  for (int y = 1; y < 13; ++y)
    for (int x = 1; x < 15; ++x) {
      // Half the width of the crown in this row. Pointed trees widen over four rows and jump back,
      // which gives tiers: 5.6 in row 7, 3.1 in row 8. Bushes begin at row 5 and are widest at row
      // 9. Other crowns are nearly a circle around row 6; the max with 0 keeps the root from a
      // negative number.
      const double wide = pointed ? (y % 4 + 1) * 0.9 + y * 0.28
                          : bushy ? (y < 5 ? 0 : 6.5 - std::abs(y - 9) * 0.8)
                                  : std::sqrt(std::max(0.0, 30 - (y - 6.0) * (y - 6.0))) * 1.05;
      const double off = std::abs(x - 7.5);
      // Besides what lies outside, some points near the rim and a few anywhere are left out, so
      // that the crown looks leafy and not cut with scissors.
      if (off > wide || (off > wide - 1.5 && b.dice(3, x, y) == 0) || b.dice(9, x, y) == 0) continue;
      const int light = (x < 7 ? 1 : 0) + (y < 6 ? 1 : 0) - (y > 9 ? 1 : 0);
      b.put(x, y, b.ramp[std::clamp(light + b.dice(3, x, y + 40) - 1 - (x > 10), -2, 2)]);
    }
}
void stems(Brush& b) {  // papyrus: canes with knots and leaves
  for (const int x : {2, 6, 10, 13}) {
    b.fill(b.ramp, x, 0, 1, 16, 1);
    b.fill(b.ramp, x + 1, 0, 1, 16, -1);
    // Knots are five rows apart, and each cane starts at its own height so that they do not line
    // up.
    for (int y = b.dice(5, x); y < 16; y += 5) {
      b.put(x, y, b.ramp[-2]);
      b.put(x + 1, y, b.ramp[-3]);
      b.put(x - 1, y + 1, b.ramp[2]);
      b.put(x - 2, y, b.ramp[1]);
    }
  }
}
void kelp(Brush& b) {
  for (const int at : {4, 10})
    for (int y = 0; y < 16; ++y) {
      // 0.785 is about an eighth of a full turn, so a wave takes 8 rows and two fit the picture:
      // stalks stacked on each other join. Adding `at` puts the two stalks out of step.
      const int x = at + int(std::lround(1.5 * std::sin(y * 0.785 + at)));
      b.put(x, y, b.ramp[0]);
      b.put(x + 1, y, b.ramp[-1]);
      if (y % 4 == 1) {
        b.put(x + 2, y, b.ramp[1]);
        b.put(x + 3, y - 1, b.ramp[2]);
      }
      if (y % 4 == 3) {
        b.put(x - 1, y, b.ramp[1]);
        b.put(x - 2, y - 1, b.ramp[0]);
      }
    }
}
void wheat(Brush& b) {
  const int stage = b.stage();
  // Green up to stage 3, halfway to straw at 5 and fully ripe from 7 on.
  const Ramp straw(mix(Colour(0x7aa64b), Colour(0xe0bb58), std::clamp((stage - 3) / 4.0, 0.0, 1.0)));
  const int high = std::min(14, 2 + stage * 2);
  for (int i = 0; i < 6; ++i) {
    const int x = 1 + i * 5 / 2 + (i & 1), top = 15 - high + b.dice(3, i, 1);
    b.line(straw, x, 15, x, top, -2, 0);
    // Young stalks bear a single leaf. From stage 5 on they carry an ear, which grows from 4 rows
    // at stage 5 to 5 at stage 6.
    if (stage < 5)
      b.put(x + (i & 1 ? 1 : -1), top + high / 3, straw[1]);
    else
      for (int k = 0; k < 2 + stage / 2; ++k) {
        b.put(x + (k & 1), top + k, straw[k & 1 ? 0 : 2]);
        b.put(x - (k & 1 ? 0 : 1), top + k, straw[1]);
      }
  }
}
void cotton(Brush& b) {
  // Wild cotton is drawn as stage 8, 14 points high, with dry leaves and both bolls on each stem.
  const int stage = b.is("wild") ? 8 : b.stage(), high = 2 + stage * 3 / 2;
  const Ramp leaf(Colour(stage > 6 ? 0x8a8a4c : 0x6d9c45));
  for (const int x : {4, 8, 12}) {
    const int top = 15 - high + b.dice(3, x);
    b.line(leaf, x, 15, x, top, -2, 0);
    for (int y = top; y < 14; y += 3) {
      b.put(x - 1, y + 1, leaf[1]);
      b.put(x - 2, y, leaf[2]);
      b.put(x + 1, y + 2, leaf[0]);
      b.put(x + 2, y + 1, leaf[1]);
    }
    if (stage > 5) b.draw({".66.", "5654", "4553", ".33."}, x - 2, top - 1, kWhite);
    if (stage > 6) b.draw({"56", "43"}, x - 3, top + 5, kWhite);
  }
}
// Steps of 5 and 9 modulo 13 do not repeat within seven seeds, so no two share a column or row of
// origin. The origins end at 13, which leaves room for the three rows of a seed.
void seeds(Brush& b) {
  for (int i = 0; i < 7; ++i)
    b.draw({"5.", "43", ".2"}, 1 + i * 5 % 13, 1 + i * 9 % 13,
           b.is("cotton") ? Ramp(Colour(0x8d7a64)) : Ramp(Colour(0xdab75a)));
}

struct Flower {
  std::string_view words;
  uint32_t petals, heart;
  std::initializer_list<std::string_view> head;  // nine points wide, over the stem
};

void flower(Brush& b) {
  // `tulip_black` must stay above `tulip`, which fits its name as well. Being static, the table
  // also keeps alive the rows that `head` merely refers to.
  static const Flower kFlowers[] = {
      {"rose", 0xc9362f, 0x8f2432, {"..44554..", ".4332234.", ".5321124.", ".4312223.", ".1432321.", "..11211.."}},
      {"tulip_black",
       0x4a3a5c,
       0x2f2740,
       {".5..5..4.", ".55.54.4.", ".5454343.", ".5443332.", ".4433322.", "..33322.."}},
      {"tulip", 0xe8832f, 0xf3c94a, {".5..5..4.", ".55.54.4.", ".5454343.", ".5443332.", ".4433322.", "..33322.."}},
      {"dandelion_yellow",
       0xf2c63a,
       0xe0902f,
       {"..5.5.5..", ".5545455.", "454bab454", ".4bbabb4.", "354bab453", ".2333332."}},
      {"dandelion_white",
       0xf1f2f0,
       0xc9ccc0,
       {"..6.5.6..", ".6.545.5.", "5.45b54.5", ".645b546.", "5.45b54.5", "..5.4.5.."}},
      {"chrysanthemum",
       0xa9cf62,
       0xe8e27a,
       {"..55555..", ".5454545.", "545dfd454", "354fff453", ".4354534.", "..23332.."}},
      {"geranium", 0x4a66c8, 0x9fb4ee, {".55..54..", "5fd45fd5.", ".43554354", ".55fd455.", "54fd4fd43", ".33.433.."}},
      {"viola", 0x8a4fc0, 0xf3c94a, {".55...55.", "565.4565.", "4554b4553", ".334b433.", "..45543..", "...333..."}}};
  const Flower* kind =
      std::find_if(std::begin(kFlowers), std::end(kFlowers), [&](const Flower& f) { return b.is(f.words); });
  // An unknown flower is drawn as the first row, the rose.
  if (kind == std::end(kFlowers)) kind = kFlowers;
  b.fill(kGreen, 7, 7, 1, 9, -1);
  b.fill(kGreen, 8, 9, 1, 7, -2);
  b.draw({"..........", "54....45..", "355..454..", ".345.43...", "..34.3...."}, 3, 10, kGreen);
  const Ramp petals{Colour(kind->petals)}, heart{Colour(kind->heart)};
  // The head fills rows 2 to 7 and the stem begins in row 7, so the head is drawn last to cover
  // the stem's upper end.
  b.draw(kind->head, 3, 2, petals, heart, heart);
}
void mushroom(Brush& b) {
  const bool red = b.is("red");
  b.draw({"5543", "5543", "5442", "5442", "4432"}, 6, 11, Ramp(Colour(0xeadfc4)));
  b.draw({"...5555...", ".54455443.", "5444444433", "4443333322", "2222111111"}, 3, 6, b.ramp);
  // The spots share the origin of the cap, so the two must be moved together.
  if (red) b.draw({"...6......", "......66..", ".66...6..5", ".....5...."}, 3, 6, kWhite);
}
void coral(Brush& b) {
  constexpr double kArms[][4] = {{7, 15, 7, 3},  {7, 12, 2, 6}, {8, 11, 13, 5}, {3, 7, 3, 2},
                                 {12, 6, 12, 1}, {7, 6, 10, 2}, {5, 9, 5, 5}};
  // Each arm is drawn twice: a dark line one point to the right, then a lighter one over it, which
  // makes the arm thick and shaded on one side.
  for (const auto& arm : kArms) {
    b.line(b.ramp, arm[0] + 1, arm[1], arm[2] + 1, arm[3], -2, 0);
    b.line(b.ramp, arm[0], arm[1], arm[2], arm[3], -1, 2);
  }
}
void torch(Brush& b) {
  b.draw({"42", "52", "42", "52", "42", "42", "31", "31", "31"}, 7, 7, kWood);
  // A drop of fire that leans to and fro, its tip most.
  constexpr uint32_t kFire[] = {0xe8742c, 0xf5a43c, 0xffd35c, 0xfff1b0};
  for (int y = 0; y < 8; ++y)
    for (int x = 3; x < 13; ++x) {
      // The sine comes round after 8 frames, as many as kFrames, so the flame loops without a
      // jump. The top row sways by up to 1.1 points, the lowest not at all.
      const double lean = (7 - y) * 0.16 * std::sin(b.frame * 0.785 + y * 0.5), high = (y + 0.6) / 8;
      const double wide = 3.3 * std::sin(2.6 * high * high), off = std::abs(x - 7.5 - lean);
      // Odd frames lose the top row, which makes the tip flicker. The further inside the drop, the
      // brighter the colour.
      if (off <= wide && y >= (b.frame & 1)) b.put(x, y, Colour(kFire[std::clamp(int((wide - off) * 1.3), 0, 3)]));
    }
}
void fire(Brush& b) {
  constexpr uint32_t kFire[] = {0xe2642c, 0xf08834, 0xf8ac40, 0xffd35c, 0xfff1b0};
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) {
      // The clouds climb 2 and 4 rows a frame, which over 8 frames makes 16 and 32 rows, whole
      // pictures both.
      const double v = 0.65 * b.cloud(x, y + b.frame * 2, 4, 8) + 0.35 * b.cloud(x, y + b.frame * 4, 2, 4, 1);
      // Heat grows downwards and fades towards the sides. With v at 0.5, the middle of the lowest
      // row has 0.77 and gets the brightest colour, while the top row is below 0 and stays
      // unpainted.
      const double heat = v * 1.5 + y / 15.0 * 1.1 - 1.08 - std::pow(std::abs(x - 7.5) / 9, 4);
      if (heat > 0) b.put(x, y, Colour(kFire[std::min(4, int(heat * 5.5))]));
    }
}
/// Up and down where the two pictures of a plant cross: elsewhere one would see two of them.
int hovers(const Brush& b) { return 7 + int(std::lround(3 * std::sin(b.frame * 0.785))); }
void firefly(Brush& b) {
  if (b.is("bottle"))
    b.draw({"..44..", "..22..", ".5443.", "5....3", "5....3", "5....3", "5....3", "5....3", "244442"}, 5, 5,
           Ramp(Colour(0xbfe0e6)));
  if (!b.is("bottle animated"))  // in a slot, large enough to be an insect
  {
    b.fill(kDark, 6, 3, 4, 4);
    b.draw({"5..5", "45.54", "345.543", ".34.43."}, 4, 4, Ramp(Colour(0xbfd4dc)));
    return b.draw({".565.", "56665", "56665", "45654", ".454."}, 5, 7, Ramp(Colour(0xe9f07a)));
  }
  // In the bottle the light wanders through columns 6 to 8 and rows 9 to 11 over 8 frames, which
  // keeps its two points of width inside the glass walls.
  b.draw({"56", "65"}, b.is("bottle") ? 6 + b.frame % 3 : 7, b.is("bottle") ? 9 + b.frame / 3 : hovers(b),
         Ramp(Colour(0xe9f07a)));
}
void butterfly(Brush& b) {
  if (b.is("animated")) {  // far smaller than in a slot
    const int y = hovers(b) - 1;
    // Wings beat by switching between a narrow and a wide picture. The narrow one starts a column
    // further right, so both have the same middle.
    return b.frame & 1 ? b.draw({"5..5", "5445", ".00."}, 6, y, b.ramp)
                       : b.draw({"55..55", "540045", ".4004."}, 5, y, b.ramp);
  }
  b.draw({"55.....54", "5654.4543", "456434543", ".4532543.", "..43234..", ".454.443.", ".33...32."}, 3, 5, b.ramp);
  b.fill(kDark, 7, 6, 1, 6);
}
void vines(Brush& b) {
  for (int i = 0; i < 6; ++i) {
    const int x = 1 + i * 5 / 2, long_ = 9 + b.dice(7, i);
    for (int y = 0; y < long_; ++y) {
      // The strand shifts by one point and back every three rows, so that it does not hang as a
      // straight line.
      b.put(x + (y / 3 & 1), y, b.ramp[-1]);
      if (y % 3 == 1) {
        b.put(x + 2, y, b.ramp[1]);
        b.put(x - 1, y + 1, b.ramp[0]);
      }
    }
    if (b.is("active")) b.put(x, long_ - 1, Ramp(Colour(0xe8832f))[1]);
  }
}
void waterlily(Brush& b) {
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) {
      const double far = std::hypot(x - 7.5, y - 7.5), way = std::atan2(y - 7.5, x - 7.5);
      // Leaves out the notch of the leaf, a wedge around 0.8 radians, to the lower right since y
      // grows downwards. The innermost points stay, so that the leaf holds together.
      if (far > 7 || (std::abs(way - 0.8) < 0.28 && far > 1)) continue;
      // atan2 goes down to about -3.14; adding 6.5 keeps fmod's result positive, and a vein comes
      // every 0.9 radians.
      b.put(x, y, b.ramp[far > 6 ? -2 : std::fmod(way + 6.5, 0.9) < 0.2 ? 1 : 0]);
    }
  if (!b.is("bottom")) b.draw({".6.6.", "65456", ".454.", "65456", ".6.6."}, 3, 3, Ramp(Colour(0xeda3b6)));
}
void apple(Brush& b) {
  b.draw({"....aa", "...a.."}, 6, 2, kWood, kWood, kWood);
  b.draw({".44..33.", "45644433", "46544432", "45444432", "44444322", "34443322", ".333221.", "..2..1.."}, 4, 5,
         b.ramp);
  b.draw({"45", ".4"}, 9, 2, kGreen);
}
void bottle(Brush& b) {
  const bool glass = b.is("glass");
  // A drinking glass is an open shape in b.ramp. Other vessels share one bottle and differ by
  // glass or grey.
  if (b.is("drinking"))
    return b.draw({"5.....3", "5.....3", "56....3", "56....3", ".5...3.", ".55433.", ".22221."}, 4, 9, b.ramp);
  const Ramp with(Colour(glass ? 0xa9d6de : 0xb9bec6));
  b.draw({"..22..", "..54..", "..54..", ".5443.", "564443", "564443", "564433", "564433", "564432", "554432", ".3332."},
         5, 5, with);
}
void hanging(Brush& b) {  // cones, nuts and roots below a branch
  b.draw({"..22..", "..32..", ".5443.", "545343", "353432", "534342", "343231", ".4232.", "..21.."}, 5, 0, b.ramp);
}
void lone_egg(Brush& b) { b.draw({"..55..", ".5664.", "566543", "565443", "555432", ".4332."}, 5, 10, b.ramp); }

// The first row that a name tells of decides.
constexpr Motif kPlants[] = {
    {"cactus_seedling", small_cactus},
    {"sapling seedling", sapling},
    {"_stem", nullptr},
    {"bulbouschervil_plant", fern},
    {"pinecone oaknut _root", hanging},
    {"mushroom", mushroom},
    {"flowers_waterlily", waterlily},
    {"_tile", nullptr},
    {"flowers_", flower},
    {"wheat_seed cotton_seed", seeds},
    {"farming_wheat_", wheat},
    {"farming_cotton_", cotton},
    {"papyrus", stems},
    {"kelp", kelp},
    {"coral_green coral_pink coral_cyan", coral},
    {"torch_on", torch},
    {"basic_flame flame_anim", fire},
    {"fireflies_", firefly},
    {"butterfl", butterfly},
    {"vines", vines},
    {"default_apple", apple},
    {"vessels_shelf", nullptr},
    {"vessels_", bottle},
    {"chicken_egg", lone_egg},
    {"smallpalm paleopalm_leaves joshua_leaves", palm},
    {"shrub", shrub},
    {"litter _side", nullptr},
    {"fern_ fern$", fern},
    {"junglegrass ferngrass puzzlegrass giantforest_grass coldsteppe_grass "
     "marram_grass grass_1 grass_2 grass_3 "
     "grass_4 grass_5",
     grass},
};

}  // namespace

// False tells the caller that nothing was painted, also for rows with nullptr such as
// `vessels_shelf`, which keeps shelves from being drawn as bottles by the row `vessels_` below.
// Likewise `cotton_seed` must stay above `farming_cotton_`, and `flowers_waterlily` above
// `flowers_`.
bool paint_plant(Brush& brush) { return paint_by(kPlants, brush); }

}  // namespace web
