// The sides of all other blocks: ground, stone, ores, trees, water.
#include <algorithm>
#include <cmath>

#include "web/paint/patterns.h"

namespace web {
namespace {

// Paints block sides with small motifs that share one Brush. paint_surface hands the brush and the
// table of motifs to paint_by, and the motif of the chosen row does the drawing. Many motifs first
// replace b.ramp by one made from its own middle colour, then lay a ground and put details over
// it, so later strokes win. Chance comes from dice and cloud, which are asked with the place or
// the number of a stroke. Coordinates that may leave the 16 points are wrapped with & 15, so that
// what runs out at one edge comes in at the opposite one.
const Ramp kDark{Colour(0x3a3844)}, kWhite{Colour(0xf0eee8)};

// ---- Ground

void stone(Brush& b) {
  b.ramp = Ramp(b.ramp[0], 0.65);
  b.each([&](int x, int y) {
    // The weights add up to 1, so the sum stays in the range of the two clouds, and the limits lie
    // evenly about 0.5.
    const double v = 0.55 * b.cloud(x, y, 4, 2) + 0.45 * b.cloud(x, y, 2, 2, 1);
    return v < 0.37 ? -1 : v > 0.63 ? 1 : 0;
  });
}
void turf(Brush& b) {
  b.ramp = Ramp(b.ramp[0], 0.7);
  b.fill(0, 0, 16, 16);
  // Tufts, evenly strewn: one would see anything large again on every node of a meadow.
  for (int i = 0; i < 48; ++i) {
    // Eight tufts in each of six rows. i / 8 * 8 / 3 is worked out from left to right and starts
    // the rows at 0, 2, 5, 8, 10 and 13; with 8 / 3 in brackets they would end at 10 and leave the
    // bottom bare.
    const int x = i % 8 * 2 + b.dice(2, i, 1), y = i / 8 * 8 / 3 + b.dice(3, i, 2), level = (i + i / 8) & 1 ? 1 : -1;
    b.put(x, y & 15, level);
    b.put(x, (y + 1) & 15, level);
    if (b.dice(2, i, 3)) b.put((x + 1) & 15, (y + b.dice(2, i, 4)) & 15, level);
  }
}
/// Fallen leaves, needles and twigs.
void litter(Brush& b) {
  soil(b);
  const Ramp leaf(mix(b.ramp[0], Colour(0xa9b35a), 0.45));
  for (int i = 0; i < 15; ++i) {
    const int x = b.dice(16, i, 1), y = b.dice(16, i, 2), level = b.dice(3, i, 3) - 1;
    b.put(x, y, leaf[level]);
    // The second point is a step darker; it lies beside the first for even i and slantwise below
    // it for odd i.
    b.put((x + 1) & 15, (y + (i & 1)) & 15, leaf[level - 1]);
  }
}
void sand(Brush& b) {
  b.ramp = Ramp(b.ramp[0], 0.55);
  b.each([&](int x, int y) {
    // A wave is 8 rows high, so two whole ones fit and the ripples meet again at the lower edge;
    // the cloud bends them by shifting the phase.
    const double wave = std::sin(6.2832 * (y / 8.0 + 0.35 * b.cloud(x, y, 8, 8)));
    return b.dice(17, x, y) == 0 ? -1 : wave > 0.72 ? 1 : wave < -0.8 ? -1 : 0;
  });
}
void ice(Brush& b) {
  smooth(b);
  for (int i = 0; i < 4; ++i) {
    const int x = b.dice(16, i, 1), y = b.dice(16, i, 2);
    // Scratches rise to the right and are 3 to 6 points long. A negative y - k wraps too: -1 & 15
    // is 15.
    for (int k = 0; k < 3 + i; ++k) b.put((x + k) & 15, (y - k) & 15, 3);
  }
}
void gravel(Brush& b) { cells(b, 5, -1); }
void slab(Brush& b) {  // a cut stone
  stone(b);
  for (int i = 0; i < 16; ++i) {
    b.put(i, 0, 1);
    b.put(0, i, 1);
    b.put(i, 15, -2);
    b.put(15, i, -2);
  }
  // Light and shade are swapped against the outer edge, which makes this frame look like a groove
  // cut into the face.
  for (int i = 2; i < 14; ++i) {
    b.put(i, 2, -1);
    b.put(2, i, -1);
    b.put(i, 13, 1);
    b.put(13, i, 1);
  }
}
void metal_block(Brush& b) {
  // Two slanting gleams: one where x + y is 0 to 2, one where it is 11 or 12, both repeating after
  // 16. The frames come afterwards and cover their ends.
  b.each([&](int x, int y) { return (x + y) % 16 < 3 ? 1 : (x + y + 5) % 16 < 2 ? 1 : 0; });
  for (int i = 0; i < 16; ++i) {
    b.put(i, 0, 2);
    b.put(0, i, 2);
    b.put(i, 15, -2);
    b.put(15, i, -2);
  }
  for (int i = 1; i < 15; ++i) {
    b.put(i, 1, 1);
    b.put(1, i, 1);
    b.put(i, 14, -1);
    b.put(14, i, -1);
  }
}
void gem_block(Brush& b) {
  b.each([&](int x, int y) {
    const int u = x % 8, v = y % 8;
    // Four stones of 8 by 8, each with a bright upper left edge and a dark lower right one.
    // Inside, the slant decides: (2, 3) sums to 5 and is lit, (4, 4) is plain, (6, 4) sums to 10
    // and is in shade.
    return u == 0 || v == 0 ? 2 : u == 7 || v == 7 ? -2 : u + v < 6 ? 1 : u + v > 9 ? -1 : 0;
  });
}
void coal_block(Brush& b) { cells(b, 4, -2); }

// ---- Layers that lie on something else

void ore(Brush& b) {
  const bool gem = b.is("diamond mese");
  const Ramp rim(Colour(0x5c5d68));
  // Lumps other than gems and coal take their shape from the place: x + y divides by 3 at the
  // first two, which get the narrow one, and the other four get the wide one.
  constexpr int kAt[][2] = {{2, 1}, {9, 3}, {4, 7}, {11, 9}, {1, 12}, {7, 12}};
  for (const auto& at : kAt) {
    const int x = at[0], y = at[1];
    if (gem)
      b.draw({".aa.", "a56a", "a453", ".342", "..1."}, x, y, b.ramp, rim, rim);
    else if (b.is("coal"))
      b.draw({".33.", "3421", "2311", ".11."}, x, y, b.ramp);
    else if ((x + y) % 3)
      b.draw({".ba.", "b564", "a4531", ".121"}, x, y, b.ramp, rim, rim);
    else
      b.draw({".b..", "b56a", ".43a", "..1."}, x, y, b.ramp, rim, rim);
  }
}
/// A stone that has a bit of everything in it.
void quarry(Brush& b) {
  // The ramp has to be set before stone, which builds its own from it; the colour that the brush
  // came with is dropped.
  b.ramp = Ramp(Colour(0x8c8d96));
  stone(b);
  struct Find {
    int x, y;
    uint32_t colour;
  };
  constexpr Find kFinds[] = {{1, 1, 0x3a3844}, {6, 3, 0xd9763f},   {11, 1, 0xf0cf4a}, {2, 7, 0x7fd8e0},
                             {8, 8, 0xe0c0a8}, {12, 11, 0xc8453c}, {4, 12, 0x6ba046}};
  for (const auto& [x, y, colour] : kFinds) b.draw({".56", "454", "32."}, x, y, Ramp(Colour(colour)));
}
/// What hangs over an upper edge: grass, snow, litter.
void fringe(Brush& b) {
  const int least = b.is("snow") ? 3 : 2;
  for (int x = 0; x < 16; ++x) {
    // A cloud of 0.5 adds int(1.45) = 1 to the least depth, and one column in four or so hangs a
    // point lower. Points below deep aren't touched, so the layer stays open there.
    const int deep = least + int(b.cloud(x, 0, 2, 16) * 2.9) + (b.dice(4, x) == 0);
    for (int y = 0; y < deep; ++y) b.put(x, y, y == deep - 1 ? -1 : b.cloud(x, y, 2, 4) > 0.6 ? 1 : 0);
  }
}
void pebbles(Brush& b) {
  const int last = b.is("side") ? 2 : 6;
  for (int i = 0; i < last; ++i) {
    // The factors 7 and 5 share nothing with 13, so no two stones start from the same column or
    // row. From the side there are just two, at the upper edge.
    const int x = i * 7 % 13 + b.dice(2, i), y = b.is("side") ? 0 : i * 5 % 13;
    b.draw({".44.", "4332", ".221"}, x, y, b.ramp);
  }
}
void footprint(Brush& b) {
  const Ramp ground(Colour(0x8a6644));
  b.draw({"11..", "221.", "221.", ".1..", "22..", "11.."}, 3, 2, ground);
  b.draw({".11", "122", "122", "..1", ".22", ".11"}, 9, 8, ground);
}
void furrows(Brush& b) {
  const int wet = b.is("wet") ? -2 : -1;
  soil(b);
  b.each([&](int x, int y) {
    // Dry rows run 0, -1, -2, -2 and wet ones a step darker; the comparison at the end counts as 1
    // and lightens some points.
    return (y % 4 == 0 ? 1 : y % 4 == 2 ? -1 : y % 4 == 3 ? -1 : 0) + wet + (b.cloud(x, y, 2, 2) > 0.7);
  });
}
void berries(Brush& b) {
  // The remainders end at 13 and 12, so a berry two points wide stays inside the picture.
  for (int i = 0; i < 7; ++i) b.draw({"54", "32"}, i * 5 % 14, i * 11 % 13, b.ramp);
}

// ---- Trees

void bark(Brush& b) {
  if (b.is("aspen")) {
    smooth(b);
    for (int i = 0; i < 7; ++i) {
      const int x = b.dice(16, i, 1), y = i * 16 / 7, long_ = 2 + b.dice(4, i, 3);
      // The ends of a mark are a step lighter than its middle; a mark of 2 points is all ends.
      for (int k = 0; k < long_; ++k) b.put((x + k) & 15, y, kDark[k == 0 || k == long_ - 1 ? 1 : 0]);
    }
    return;
  }
  if (b.is("palm joshua")) {
    b.each([&](int x, int y) {
      // Columns go in pairs, every other pair a row higher. Column 15 pairs with column 0 of the
      // next block, so the scales run on across the edge.
      return (y + (x + 1) / 2 % 2) % 4 == 3 ? -2 : (y + (x + 1) / 2 % 2) % 4 == 0 ? 1 : b.dice(5, x, y) == 0 ? -1 : 0;
    });
    return;
  }
  b.each([&](int x, int y) {
    // Ridges and grooves that wander a little and break off.
    const int column = (x + int(2.5 * b.cloud(0, y, 16, 8))) & 15, piece = (y + b.dice(16, column, 1)) / 6;
    constexpr int kTones[] = {-2, 0, 1, -1, 0, -2, 1, 0};
    return kTones[(column * 3 + (b.dice(4, column, piece) == 0)) & 7];
  });
  if (b.is("jungle clubmoss"))
    for (int i = 0; i < 16; ++i) b.put(b.dice(16, i, 1), b.dice(16, i, 2), Ramp(Colour(0x7c9a4a))[-1]);
}
/// Leaf upon leaf, the lit ones last; here and there one sees through.
void leaves(Brush& b) {
  const bool needles = b.is("needles pine conifere redwood"), whole = needles || b.is("simple");
  b.ramp = Ramp(b.ramp[0], 0.75);
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x)
      if (whole || b.cloud(x, y, 4, 4) > 0.2) b.put(x, y, -3);
  constexpr int kLeaves = 96;
  for (int i = 0; i < kLeaves; ++i) {
    // 37 is odd, so the first 64 leaves take each cell of an 8 by 8 grid once, and the other 32
    // start a second round. The level climbs from -2 to 1 in steps of 24 leaves: i = 50 lands in
    // cell 58 with level 0.
    const int place = i * 37 % 64, level = i * 4 / kLeaves - 2;  // evenly strewn
    const int x = place % 8 * 2 + b.dice(3, i, 1), y = place / 8 * 2 + b.dice(3, i, 2);
    const auto leaf = [&](int right, int down, int lighter) {
      b.put((x + right) & 15, (y + down) & 15, level + lighter);
    };
    if (needles) {
      leaf(0, 0, 1);
      leaf(i & 1 ? 1 : -1, 1, 0);
      leaf(i & 1 ? 2 : -2, 2, -1);
    } else {
      leaf(0, 0, 1);
      leaf(1, 0, 0);
      leaf(0, 1, 0);
      leaf(1, 1, -1);
    }
  }
  // A single clear point would only flicker.
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) {
      // The wrap makes points on the far edge count as neighbours, as they are when blocks stand
      // side by side. Slanting neighbours don't count, so a hole that only touches another at a
      // corner is closed.
      const auto open = [&](int right, int down) { return b.empty((x + right) & 15, (y + down) & 15); };
      if (open(0, 0) && !open(1, 0) && !open(-1, 0) && !open(0, 1) && !open(0, -1)) b.put(x, y, -3);
    }
  if (b.is("fruit"))
    for (int i = 0; i < 4; ++i) b.draw({"54", "32"}, i * 6 % 14, i * 11 % 13, Ramp(Colour(0xd9a23f)));
}
/// Waves that come back to where they were after eight frames.
double waves(const Brush& b, int x, int y) {
  // The first two numbers are whole waves across and down the 16 points, so they must stay whole
  // for the edges to meet. The third is the turns in eight frames, and its sign sets the
  // direction.
  constexpr int kWaves[][3] = {{1, 1, 1}, {-1, 2, 1}, {2, -1, -1}, {1, 3, -1}, {3, 1, 1}};
  double sum = 0;
  for (const auto& wave : kWaves)
    sum += std::sin(6.2832 *
                    ((wave[0] * x + wave[1] * y) / 16.0 + wave[2] * b.frame / 8.0 + wave[0] * 0.23 + wave[1] * 0.37));
  // Dividing by the number of waves keeps the result between -1 and 1, which the limits in water
  // and lava are made for; another row above needs another divisor here.
  return sum / 5;
}
void water(Brush& b) {
  const int alpha = b.is("oil tea$") ? 235 : 165;
  b.ramp = Ramp(b.ramp[0], 0.8);
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) {
      const double v = waves(b, x, y);
      // The narrow band around 0 draws thin light lines between crest and trough. The colour is a
      // copy, so its new alpha leaves the ramp alone.
      Colour colour = b.ramp[v > 0.52 ? 2 : std::abs(v) < 0.07 ? 1 : v < -0.4 ? -1 : 0];
      colour.a = uint8_t(alpha);
      b.put(x, y, colour);
    }
}
void lava(Brush& b) {
  // The brush's own ramp isn't used. A wave of 0 gives int(2.4) = 2, the middle heat; 1 would give
  // 5 and -1 would give -1, hence the clamp.
  constexpr uint32_t kHeat[] = {0x8f2f1f, 0xc24a22, 0xe8742c, 0xf59a35, 0xffc956};
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) b.put(x, y, Colour(kHeat[std::clamp(int(2.4 + waves(b, x, y) * 3.4), 0, 4)]));
}

void straw(Brush& b) {
  b.each([&](int x, int y) {
    return y % 8 == 3 ? -2 : b.cloud(x, y, 2, 8) > 0.62 ? 1 : b.cloud(x, y, 2, 4, 1) < 0.35 ? -1 : 0;
  });
}
void cactus(Brush& b) {
  if (b.is("top"))
    return b.each([&](int x, int y) {
      const int far = int(std::hypot(x - 7.5, y - 7.5));
      return far > 6 ? -1 : far % 3 == 0 ? 1 : 0;
    });
  for (int x = 0; x < 16; ++x) b.fill(x, 0, 1, 16, x % 4 == 0 ? 1 : x % 4 == 3 ? -2 : 0);
  // Spines sit four rows apart, and on every other rib two rows lower: at x = 5 the first is at y
  // = 3.
  for (int y = 1; y < 16; y += 4)
    for (int x = 1; x < 16; x += 4) b.put(x, (y + x / 4 % 2 * 2) & 15, kWhite[1]);
}
void fungus(Brush& b) {
  b.each([&](int x, int y) {
    const int ring = b.is("side") ? y : int(std::hypot(x - 7.5, y - 7.5));
    return ring % 4 == 0 ? -2 : ring % 4 == 1 ? 1 : 0;
  });
}
void coral_stone(Brush& b) {
  b.each([&](int x, int y) { return b.cloud(x, y, 2, 2) < 0.25 ? -2 : b.cloud(x, y, 4, 4, 1) > 0.6 ? 1 : 0; });
}
void obsidian(Brush& b) {  // facets that glint
  b.ramp = Ramp(b.ramp[0], 0.45);
  b.fill(0, 0, 16, 16);
  for (int i = 0; i < 20; ++i) {
    // Twenty facets in four rows of five, each moved a little from its place. The loop includes
    // long_, so a glint has one point more than that, and its shade follows a point to the right
    // and below.
    const int x = i % 5 * 3 + b.dice(3, i, 1), y = i / 5 * 4 + b.dice(3, i, 2), long_ = 1 + b.dice(3, i, 3);
    for (int k = 0; k <= long_; ++k) {
      b.put((x + k) & 15, (y - k) & 15, i % 4 ? 1 : 2);
      b.put((x + k + 1) & 15, (y - k + 1) & 15, -1);
    }
  }
}
void nothing(Brush&) {}
/// For names that say nothing.
void parcel(Brush& b) { b.raised(b.ramp, 0, 0, 16, 16); }

// The first row that a name tells of decides.
constexpr Motif kSurfaces[] = {
    {"blank invisible", nothing},
    {"footprint", footprint},
    {"blueberry_overlay", berries},
    {"soloquarry", quarry},
    {"mineral", ore},
    {"stones$ stones_side", pebbles},
    {"grass_side litter_side snow_side moss_side soil_wet_side", fringe},
    {"soil$ soil_wet$", furrows},
    {"coral", coral_stone},
    {"fungus", fungus},
    {"lava", lava},
    {"water furnex_oil consolidated_oil tea$ leakage", water},
    {"cactus", cactus},
    {"straw hay thatch", straw},
    {"nest guano anthil mould", litter},
    {"leaves needles fruit", leaves},
    {"tree_top trunk_top log_frozen_top log_scorched_top", rings},
    {"tree$ trunk$ log_ stem", bark},
    {"mossy cobble", cobble},
    {"brick", bricks},
    {"coal_block", coal_block},
    {"diamond_block mese_block ruby emerald amethyst", gem_block},
    {"steel_block copper_block tin_block bronze_block gold_block", metal_block},
    {"sandstone_block stone_block obsidian_block", slab},
    {"plaster plastic porcelain wax paper terracotta snow cloud clay", smooth},
    {"_ice$ stone_frozen", ice},
    {"wood planks", planks},
    {"gravel", gravel},
    {"litter", litter},
    {"grass moss", turf},
    {"dirt permafrost soil", soil},
    {"sandstone", stone},
    {"sand", sand},
    {"obsidian", obsidian},
    {"stone rock basalt asphalt flint slate quartz chalk", stone},
    {"", parcel},
};

}  // namespace

// Order in the table is part of its meaning: grass_side stands above grass, and sandstone_block
// above sandstone. A new row for a narrower name belongs above the wider one.
void paint_surface(Brush& brush) { paint_by(kSurfaces, brush); }

}  // namespace web
