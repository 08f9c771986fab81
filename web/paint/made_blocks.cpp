// The sides of blocks that people make: glass, chests, doors, beds, tiles, paintings.
#include <algorithm>
#include <cmath>

#include "web/paint/patterns.h"

namespace web {
namespace {

// These ramps are the same whatever the block is called. Painters use them for parts that must not
// take on the colour of the block, such as clasps, hoops and dark openings.
const Ramp kIron{Colour(0x9a9ca4)}, kDark{Colour(0x3a3844)}, kWhite{Colour(0xf0eee8)}, kGlow{Colour(0xffd873)};

// Asks the name for its tree and leaves b.ramp alone, so the boards of a shelf do not depend on
// the ramp that the brush came with.
Ramp wood_of(const Brush& b) { return Ramp(colour_of_tree(b.name, TreePart::wood)); }

// Replaces b.ramp and not only pixels, so whatever is painted afterwards uses the new ramp too:
// sign calls this first and then draws its edges and writing with it.
void fine_wood(Brush& b) {  // of furniture: no joints
  b.ramp = Ramp(b.ramp[0], 0.8);
  b.each([&](int x, int y) {
    // The weights add up to 1, so v stays in the range of the two clouds and the limits 0.3 and
    // 0.72 keep their meaning. Clouds of 0.2 and 0.4 give 0.14 + 0.12 = 0.26, a dark streak.
    const double v = b.cloud(x, y, 16, 1) * 0.7 + b.cloud(x, y, 8, 1, 1) * 0.3;
    return v < 0.3 ? -1 : v > 0.72 ? 1 : 0;
  });
}
/// In fence pictures everything but the fence has a colour that is then made clear.
void fence_mask(Brush& b) {
  const bool rails = b.is("rail");
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) {
      // Whole division makes bands of three: x / 3 is 1 for columns 3 to 5 and 3 for columns 9 to
      // 11, which are the posts. The rails are rows 3 to 5 and 9 to 11. A name with "rail" drops
      // the posts and keeps the rails.
      const bool post = !rails && (x / 3 == 1 || x / 3 == 3) && x < 12, rail = (y > 2 && y < 6) || (y > 8 && y < 12);
      // Only the surroundings are painted, the fence itself stays untouched. The colour is a key
      // that is looked for later, so it must not be shaded or mixed.
      if (!post && !rail) b.put(x, y, Colour(255, 126, 126));
    }
}

// ---- Glass, lamps and liquids

void glass(Brush& b) {
  if (b.is("detail")) return b.draw({"...5", "..5.", ".5..5", "5..5.", "..5.."}, 4, 4, b.ramp);
  const bool stair = b.is("stairside"), split = b.is("split");
  // Only obsidian and dyed glass keep the ramp of the brush; all other glass gets the same pale
  // frame.
  const Ramp frame = b.is("obsidian") || dye_in(b.name) ? b.ramp : Ramp(Colour(0xcfe2e6));
  // The level depends on the position and not on the side being drawn, so a corner that is put
  // twice gets the same colour both times: (15, 0) belongs to the top and the right side and is
  // dark.
  for (int i = 0; i < 16; ++i)
    for (const auto& [x, y] : {std::pair(i, 0), {0, i}, {i, 15}, {15, i}})
      b.put(x, y, frame[x == 15 || y == 15 ? -1 : 1]);
  if (split) b.fill(frame, 0, 7, 16, 2);
  // Cuts the upper left quarter, columns and rows 0 to 6, out of the finished pane and then edges
  // the cut. It has to follow the frame loop, which would otherwise paint the old edge back into
  // the hole.
  if (stair) {
    for (int y = 0; y < 7; ++y)
      for (int x = 0; x < 7; ++x) b.clear(x, y);
    b.fill(frame, 0, 7, 8, 1);
    b.fill(frame, 7, 0, 1, 8);
  }
  // Two gleams that rise to the right: from (9, 6) to (12, 3) and from (4, 13) to (7, 10). They
  // keep clear of the bar in rows 7 and 8 and of the quarter that a stair has lost.
  for (int i = 0; i < 4; ++i) {
    b.put(9 + i, 6 - i, frame[3]);
    b.put(4 + i, 13 - i, frame[2]);
  }
  b.put(11, 6, frame[3]);
  b.put(12, 5, frame[3]);
}
void bulb(Brush& b) {
  b.ramp = Ramp(Colour(0xfff3d0), 0.4);
  b.each([](int x, int y) { return std::hypot(x - 7.5, y - 7.5) > 7 ? -1 : 0; });
}
void mirror(Brush& b) {
  b.ramp = Ramp(Colour(0xb4d0dc), 0.6);
  // Gleams lie where x + y is 0 to 2, 11, 16 to 18 or 27. The remainder by 16 makes them run on
  // into the next block beside this one. The gleam is tested before y > 9, so it also crosses the
  // darker lower part.
  b.each([](int x, int y) { return (x + y) % 16 < 3 || (x + y + 5) % 16 < 1 ? 2 : y > 9 ? -1 : 0; });
}
void dial(Brush& b) {
  b.fill(kDark, 0, 0, 16, 16, -1);
  // Always reads 12:45: the digits are a fixed picture as wide as the block, and no clock is
  // asked.
  b.draw({".6.666...6.6.666", ".6...6.6.6.6.6..", ".6.666...666.666", ".6.6...6...6...6", ".6.666.....6.666"}, 0, 5,
         Ramp(Colour(0x6fbf4a)));
}
void lamp(Brush& b) {
  b.each([&](int x, int y) { return std::hypot(x - 7.5, y - 7.5) < 5 ? 3 : std::hypot(x - 7.5, y - 7.5) < 7 ? 2 : 1; });
  // Rim and cross come after the glow and lie over it. Row 8 and column 8 split the lamp into four
  // panes.
  for (int i = 0; i < 16; ++i)
    for (const auto& [x, y] : {std::pair(i, 0), {0, i}, {i, 15}, {15, i}, {i, 8}, {8, i}}) b.put(x, y, b.ramp[-1]);
}
void post_light(Brush& b) {
  // Paints just columns 6 to 9 of rows 3 to 12 and leaves the rest as it was. Rows 4, 8 and 12 are
  // dark bands; a "dark" lamp has the band's level everywhere.
  for (int y = 3; y < 13; ++y)
    for (int x = 6; x < 10; ++x) b.put(x, y, kGlow[b.is("dark") ? -1 : y % 4 == 0 ? -1 : 1]);
}
// ---- Made things

void chest(Brush& b) {
  // planks comes first since everything else lies on it. The frame is a ramp of its own, built
  // around the wood's next darker shade, so its levels count from there.
  planks(b);
  const Ramp frame(b.ramp[-1]);
  b.fill(frame, 0, 0, 16, 1);
  b.fill(frame, 0, 15, 16, 1, -1);
  b.fill(frame, 0, 0, 1, 16);
  b.fill(frame, 15, 0, 1, 16, -1);
  // Repaints every pixel, so neither planks nor frame remain of an inside. It must return before
  // the line under the lid is drawn.
  if (b.is("inside")) return b.each([&](int x, int y) { return x == 0 || y == 0 || x == 15 || y == 15 ? -1 : -3; });
  if (b.is("top")) return;
  b.fill(frame, 0, 5, 16, 1, -2);
  if (b.is("front")) b.draw({"4442", "4552", "4112", "4112", "2221"}, 6, 3, kIron);
  if (b.is("lock")) b.draw({".2552.", ".5..4.", "455442", "441142", "443142", "222221"}, 5, 3, Ramp(Colour(0xe9b64a)));
}
void furnace(Brush& b) {
  cobble(b);
  for (int i = 0; i < 16; ++i) {
    b.put(i, 0, 1);
    b.put(i, 15, -2);
  }
  if (!b.is("front")) return;
  // The upper plate with its slot and the lower opening are for the front alone; other sides end
  // with the edged cobble above.
  b.raised(b.ramp, 2, 1, 12, 5);
  b.fill(kDark, 4, 3, 8, 2, -1);
  b.fill(kDark, 3, 8, 10, 7, -1);
  b.fill(b.ramp, 2, 7, 12, 1, 1);
  if (b.is("active"))
    for (int x = 4; x < 12; ++x) {
      // Flames are 3 to 6 high and stand on row 14, so they reach row 9 at most and stay within
      // the opening, rows 8 to 14. b.frame is part of the throw, which gives other heights in
      // other frames. At height 5 the lowest 5 / 2 = 2 pixels are yellow and the upper three
      // orange.
      const int high = 3 + b.dice(4, x, b.frame);
      for (int y = 0; y < high; ++y) b.put(x, 14 - y, Colour(y < high / 2 ? 0xffd35c : 0xf0802f));
    }
  else
    b.fill(kDark, 4, 13, 8, 1, 1);
}
void shelf(Brush& b) {
  constexpr uint32_t kBindings[] = {0xb5463e, 0x4a66b4, 0x5f8f45, 0xd9a94a, 0x8558ae, 0x9c6b45, 0x3f8a92};
  const Ramp wood = wood_of(b);
  b.fill(wood, 0, 0, 16, 16, -3);
  for (const int y : {0, 7, 15}) b.fill(wood, 0, y, 16, 1, y == 15 ? -1 : 1);
  b.fill(wood, 0, 0, 1, 16);
  b.fill(wood, 15, 0, 1, 16, -1);
  b.fill(wood, 0, 8, 16, 1, -1);
  // The floors are the rows just above the boards at 7 and 15. Books start at column 13 at the
  // latest and are at most two wide, so they end at column 14 and leave the side board whole.
  for (const int floor : {6, 14}) {
    for (int x = 1; x < 14;) {
      // The last number differs for width, height and colour, so that the three throws for one
      // book are separate. The 7 in the colour's throw is the length of kBindings and has to
      // change with it.
      const int wide = 1 + b.dice(2, x, floor), high = 4 + b.dice(2, x, floor + 1);
      const Ramp binding(Colour(kBindings[b.dice(7, x, floor + 2)]));
      if (b.is("vessels")) {
        b.draw({".5.", ".4.", "354", "342", "342"}, x, floor - 4, Ramp(Colour(x % 2 ? 0xbfe0e6 : 0xa5cf9a)));
        x += 4;
        continue;
      }
      b.fill(binding, x, floor - high + 1, wide, high);
      b.put(x, floor - high + 2, binding[2]);
      if (wide > 1) b.fill(binding, x + 1, floor - high + 1, 1, high, -1);
      x += wide;
    }
  }
}
void tnt(Brush& b) {
  if (b.is("side")) {
    for (int x = 0; x < 16; ++x) b.fill(x, 0, 1, 16, x % 4 == 0 ? 1 : x % 4 == 3 ? -2 : 0);
    // The label covers rows 5 to 11 and goes over the sticks, the letters over the label. The
    // return keeps the pattern of the ends, made for top and bottom, from painting over it.
    b.fill(kWhite, 0, 5, 16, 7);
    b.fill(kWhite, 0, 5, 16, 1, 1);
    b.fill(kWhite, 0, 11, 16, 1, -1);
    return b.draw({"000.0..0.000", ".0..00.0..0.", ".0..0.00..0.", ".0..0..0..0."}, 2, 7, kDark);
  }
  // Sticks seen from the end, four by four pixels each. The dark test comes first, so at (3, 0),
  // where both would fit, the gap wins over the light edge.
  b.each([&](int x, int y) { return x % 4 == 3 || y % 4 == 3 ? -2 : x % 4 == 0 || y % 4 == 0 ? 1 : 0; });
  if (!b.is("top")) return;
  b.draw({"..22.", ".2332", ".3223", "..22."}, 6, 6, kDark);
  // The spark moves through (6, 5), (5, 5), (6, 6) and (5, 6) for frames 0 to 3 and then begins
  // again.
  if (b.is("burning"))
    b.draw({".4.4.", "45654", ".565.", "45654", ".4.4."}, 6 - b.frame % 2, 5 + b.frame / 2 % 2, kGlow);
}
void bed(Brush& b) {
  const Ramp blanket(Colour(0xb5463e)), linen(Colour(0xeeebe0)), wood(Colour(0xa87d50));
  const bool pillow = b.is("top_top top2"),
             turned = b.is("top_top top_bottom");  // these two lie on their side
  if (b.is("under")) {
    b.ramp = wood;
    return planks(b);
  }
  if (b.is("bed_top")) {
    // Measures from the head of the bed, so the calls below need not know how the picture lies.
    // For 0 to 9 an upright picture gets rows 0 to 8, while a turned one, whose head is at the
    // right, gets columns 7 to 15.
    const auto lay = [&](const Ramp& with, int from, int to, int level) {
      turned ? b.fill(with, 16 - to, 0, to - from, 16, level) : b.fill(with, 0, from, 16, to - from, level);
    };
    lay(blanket, 0, 16, 0);
    // The order matters: linen over the blanket, then a shadow at the linen's lower end, then two
    // light rows where the blanket is folded back.
    if (pillow) {
      lay(linen, 0, 9, 0);
      lay(linen, 8, 9, -1);
      lay(blanket, 9, 11, 1);
    }
    for (int i = 0; i < 16; ++i)
      turned ? (b.put(i, 0, blanket[-1]), b.put(i, 15, blanket[-1]))
             : (b.put(0, i, blanket[-1]), b.put(15, i, blanket[-1]));
    if (pillow) turned ? b.raised(linen, 9, 3, 6, 10, 1) : b.raised(linen, 3, 1, 10, 6, 1);
    return;
  }
  b.fill(wood, 0, 0, 16, 16);
  b.fill(wood, 0, 12, 16, 1, -2);
  b.fill(wood, 0, 8, 16, 1, 1);
  const bool head = b.is("side2 side_top bed_head");
  // The end boards get no bedding and stay plain wood. For the rest, rows 7 to 9 are covered after
  // the light edge in row 8 was drawn, so the edge shows only on bare boards.
  if (!b.is("foot head side_top.png side_bottom.png")) {
    b.fill(head ? linen : blanket, 0, 7, 16, 3);
    b.fill(head ? linen : blanket, 0, 9, 16, 1, -1);
  }
}
void door(Brush& b) {
  const bool clear = b.is("glass bar");
  b.raised(b.ramp, 0, 0, 16, 16);
  for (const int y : {2, 9})
    for (const int x : {2, 9}) {
      // Each of the four panels is five by five. In glass all is cleared but the pixels with u + v
      // = 4 and u from 1 to 3, which stay as a short gleam. With "bar" the columns u = 0, 2 and 4
      // are cleared and 1 and 3 remain as bars.
      if (clear) {
        for (int v = 0; v < 5; ++v)
          for (int u = 0; u < 5; ++u)
            if (!b.is("bar") ? u + v != 4 || u % 4 == 0 : u % 2 == 0) b.clear(x + u, y + v);
      } else {
        b.fill(x, y, 5, 5, -1);
        b.fill(x, y, 5, 1, -2);
        b.fill(x, y, 1, 5, -2);
        b.fill(x + 1, y + 4, 4, 1, 1);
      }
    }
  // The knob takes rows 7 and 8, the rail between upper panels, which end at row 6, and lower
  // ones, which begin at row 9.
  b.fill(Ramp(Colour(b.is("steel metal") ? 0x5c5f68 : 0xe0b552)), 13, 7, 2, 2, 1);
}
/// With a window.
void oven_door(Brush& b) {
  b.raised(b.ramp, 0, 0, 16, 16);
  b.fill(kDark, 2, 3, 12, 10, -1);
  for (const int x : {4, 6}) b.line(b.ramp, x, 11, x + 5, 4, 1, 1);
}
void trapdoor(Brush& b) {
  if (b.is("_side")) return b.fill(0, 0, 16, 16, -1), b.fill(0, 0, 16, 1, 1), b.fill(0, 2, 16, 1, -2);
  b.raised(b.ramp, 0, 0, 16, 16);
  // Row and column 7 are skipped and remain as a cross of the raised board, which leaves four
  // openings.
  for (int y = 2; y < 14; ++y)
    for (int x = 2; x < 14; ++x)
      if (x % 7 != 0 && y % 7 != 0) {
        // With "bar" every third column stays, that is 3, 6, 9 and 12. Otherwise a hole needs both
        // remainders from 2 to 5, which are columns or rows 2 to 5 and 9 to 12, and the pixels
        // around it become a darker edge.
        if (b.is("bar") ? x % 3 != 0 : (x % 7 > 1 && x % 7 < 6 && y % 7 > 1 && y % 7 < 6))
          b.clear(x, y);
        else
          b.put(x, y, -1);
      }
}
void ladder(Brush& b) {
  // Rungs lie at rows 1, 5, 9 and 13. The step of 4 divides 16, so the distance stays the same
  // from one ladder block to the next. The poles are drawn afterwards and cover the ends of the
  // rungs.
  for (int y = 1; y < 16; y += 4) {
    b.fill(2, y, 12, 1, 1);
    b.fill(2, y + 1, 12, 1, -2);
  }
  for (const int x : {2, 12}) {
    b.fill(x, 0, 1, 16, 1);
    b.fill(x + 1, 0, 1, 16, -1);
  }
}
void sign(Brush& b) {
  b.is("steel") ? smooth(b) : fine_wood(b);
  for (int i = 0; i < 16; ++i) {
    b.put(i, 0, 1);
    b.put(0, i, 1);
    b.put(i, 15, -2);
    b.put(15, i, -2);
  }
  // Four lines at rows 3, 6, 9 and 12. Three pixels in four are set, which looks like writing, and
  // the last line stops after column 8 like the end of a paragraph.
  for (int row = 0; row < 4; ++row)
    for (int x = 2; x < 14 - (row == 3 ? 5 : 0); ++x)
      if (b.dice(4, x, row)) b.put(x, 3 + row * 3, -3);
}
/// How far it is to the middle of the nearest way: a curve leads from the lower edge to the right one, a junction has
/// both sides and the lower one.
double to_way(const Brush& b, int x, int y) {
  // The middle lies between pixels 7 and 8, hence 7.5. The result has a sign, and rails needs it
  // to tell one rail from the other; callers that want only the distance take std::abs.
  const double dx = x - 7.5, dy = y - 7.5;
  // The curve is a quarter circle of radius 8 around the lower right corner, negative on the inner
  // side. At (15, 7) and at (7, 15) the result is about 0.5, so it meets straight ways in the
  // middle of both edges.
  if (b.is("curved")) return std::hypot(x - 15.5, y - 15.5) - 8;
  // The nearer of the two ways counts: at (2, 7) dx is -5.5 and dy is -0.5, so the result is -0.5.
  if (b.is("crossing")) return std::abs(dy) < std::abs(dx) ? dy : dx;
  if (b.is("t_junction")) return dy > 0 && std::abs(dx) < std::abs(dy) ? dx : dy;
  return dx;
}
// The trail reaches 1.6 or 2.6 to either side, thrown for each pixel, which frays its edge, and
// one pixel in five is left out. When burning, about a third of the grains glow, others in each
// frame because b.frame shifts the throw.
void gunpowder(Brush& b) {
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x)
      if (std::abs(to_way(b, x, y)) < 1.6 + b.dice(2, x, y) && b.dice(5, x, y + 30))
        b.put(x, y,
              b.is("burning") && b.dice(3, x + b.frame * 5, y) == 0 ? kGlow[1 + b.dice(3, x, y)]
                                                                    : b.ramp[b.dice(3, x, y) - 1]);
}
void rails(Brush& b) {
  const Ramp tie(Colour(0x8d6644)), rail = b.is("pwr")   ? Ramp(Colour(0xe9c04a))
                                           : b.is("brk") ? Ramp(Colour(0xb5463e))
                                                         : kIron;
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) {
      const double off = to_way(b, x, y);
      if (std::abs(off) >= 6.5) continue;
      // How far along the way the pixel is, which places the ties. In a curve the angle times the
      // radius 8 is the length of the arc. Elsewhere, if the distance equals the one to the
      // upright way, the way runs up and y counts, otherwise x. Comparing doubles exactly works
      // here, as both are the same halves.
      const double along = b.is("curved")                       ? std::atan2(15.5 - y, 15.5 - x) * 8
                           : std::abs(off) == std::abs(x - 7.5) ? y
                                                                : x;
      // On a straight way the distances are halves, so 3.5 and 4.5 fit and 2.5 does not: the rails
      // are columns 3, 4, 11 and 12, with levels 2, 0, 1 and -1. This test comes before the ties,
      // so the rails lie on top of them.
      if (std::abs(std::abs(off) - 4) < 1.01)
        b.put(x, y, rail[off < 0 ? (off < -4 ? 2 : 0) : off > 4 ? -1 : 1]);
      else if ((int(along) & 3) < 2)
        b.put(x, y, tie[(int(along) & 3) == 0 ? 0 : -2]);
    }
}
void bars(Brush& b) {
  if (b.is("edge top")) return b.fill(0, 0, 16, 16), b.fill(0, 0, 16, 1, 1), b.fill(0, 15, 16, 1, -1);
  for (int x = 1; x < 16; x += 4) {
    b.fill(x, 0, 1, 16, 1);
    b.fill(x + 1, 0, 1, 16, -2);
  }
  // The cross bars come last and run unbroken over the upright ones.
  b.fill(0, 1, 16, 1);
  b.fill(0, 14, 16, 1, -1);
}
void mesh_wire(Brush& b) {
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x)
      if ((x + y) % 4 == 0 || (x - y + 16) % 4 == 0) b.put(x, y, (x + y) % 4 == 0 ? 1 : -1);
}
void barrel(Brush& b) {
  if (b.is("top")) return rings(b);
  for (int x = 0; x < 16; ++x) b.fill(x, 0, 1, 16, x % 4 == 0 ? 1 : x % 4 == 3 ? -2 : 0);
  for (const int y : {3, 12}) {
    b.fill(kIron, 0, y, 16, 1, 0);
    b.fill(kIron, 0, y + 1, 16, 1, -2);
  }
}
void crate(Brush& b) {
  planks(b);
  // A light brace with its shadow one pixel below. The frame is drawn after both and hides their
  // ends in the corners.
  b.line(b.ramp, 1, 14, 14, 1, 1, 1);
  b.line(b.ramp, 2, 14, 14, 2, -2, -2);
  const Ramp frame(b.ramp[-1]);
  b.fill(frame, 0, 0, 16, 2, 1);
  b.fill(frame, 0, 14, 16, 2);
  b.fill(frame, 0, 0, 2, 16, 1);
  b.fill(frame, 14, 0, 2, 16);
}
void bones(Brush& b) {
  b.each([&](int x, int y) { return b.cloud(x, y, 4, 4) < 0.35 ? -3 : -2; });
  // A bone is 8 wide and dice(9) gives 0 to 8, so it ends at column 15 at the latest. Four bones
  // of three rows, each four rows apart, never touch.
  for (int i = 0; i < 4; ++i) b.draw({"5......4", "45544443", "4......2"}, b.dice(9, i, 1), i * 4, b.ramp);
  if (b.is("front side"))
    b.draw({".45554.", "4555553", "4005003", "4005003", "3550543", ".34443.", ".40404."}, 4, 4, b.ramp);
}
void spawner(Brush& b) {
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x)
      if (x % 5 == 0 || y % 5 == 0) b.put(x, y, x % 5 == 0 ? 1 : -1);
}
void machine(Brush& b) {
  b.raised(b.ramp, 0, 0, 16, 16);
  for (const auto& [x, y] : {std::pair(2, 2), {13, 2}, {2, 13}, {13, 13}}) b.put(x, y, 2);
  if (b.is("side")) {
    b.fill(kDark, 4, 4, 8, 8, -1);
    b.draw({"..66..", ".655..", "65556.", "..556.", ".56...", ".6...."}, 5, 5, Ramp(Colour(0x6fd0e8)));
  }
  if (b.is("top"))
    for (int y = 4; y < 12; y += 2) b.fill(4, y, 8, 1, -2);
}

// ---- Furniture

void cloth(Brush& b) {
  b.ramp = Ramp(b.ramp[0], 0.6);
  // A weave of two by two squares: one kind is plain with a light thread here and there, the other
  // has every second pixel darkened.
  b.each([&](int x, int y) { return (x / 2 + y / 2) % 2 ? (b.dice(6, x, y) == 0 ? 1 : 0) : (x + y) % 2 ? -1 : 0; });
}
void metal(Brush& b) {
  b.ramp = Ramp(b.ramp[0], 0.6);
  b.each([&](int x, int y) { return b.cloud(x, y, 16, 1) > 0.65 ? 1 : b.cloud(x, y, 16, 1, 1) < 0.25 ? -1 : 0; });
}
void marble(Brush& b) {
  smooth(b);
  for (int x = 0; x < 16; ++x) {
    // Two veins with one pixel in each column: this one sinks to the right, the next one rises.
    // Both waver by up to 3 rows, and & 15 brings a row beyond the edge back into the picture.
    b.put(x, int(x * 0.5 + 3 + 3 * b.cloud(x, 0, 4, 16)) & 15, -1);
    b.put(x, int(13 - x * 0.5 + 3 * b.cloud(x, 0, 4, 16, 1)) & 15, -1);
  }
}
void granite(Brush& b) {
  b.each([&](int x, int y) {
    // Asks for the same throw each time, so it counts on dice giving one answer for the same
    // numbers. Throws 5 and 6 are light, 0 and 1 dark, and 2 to 4 keep the middle shade.
    return b.dice(7, x, y) - 3 > 1 ? 1 : b.dice(7, x, y) == 0 ? -2 : b.dice(7, x, y) == 1 ? -1 : 0;
  });
}
void tiles(Brush& b) {
  const int size = b.is("mosaic") ? 4 : 8;
  const Ramp joint = Ramp(mix(b.ramp[-1], Colour(0xd9d6cc), 0.5)),
             pattern(b.is("flower dandelion") ? Colour(0xd9894a) : b.ramp[-2]);
  // Lays the light edges first and, in a mosaic, one shade for a whole tile, as the throw takes
  // the number of the tile and not the pixel. The joints in the last row and column of each tile
  // follow on top.
  b.each([&](int x, int y) {
    return x % size == 0 || y % size == 0 ? 1 : size == 4 ? b.dice(3, x / size, y / size) - 1 : 0;
  });
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) {
      // The joint wins over the pattern. The pattern is a diamond around (3, 3) of each eight by
      // eight square: (1, 3) and (2, 2) both have the sum 2.
      if (x % size == size - 1 || y % size == size - 1)
        b.put(x, y, joint[0]);
      else if (b.is("pattern flower dandelion") && std::abs(x % 8 - 3) + std::abs(y % 8 - 3) == 2)
        b.put(x, y, pattern[0]);
    }
}
void parquet(Brush& b) {
  b.each([&](int x, int y) {
    // Squares of eight pixels take turns in direction, with two strips in each. At (9, 3) x / 8 +
    // y / 8 is 1, so the strips lie flat, across is 3 and the pixel is a dark gap.
    const bool lying = (x / 8 + y / 8) % 2;
    const int across = (lying ? y : x) % 4, along = lying ? x : y;
    return across == 3 ? -2 : across == 0 ? 1 : along % 8 == 7 ? -1 : 0;
  });
}
void book(Brush& b) {
  if (b.is("envelope")) return smooth(b);
  if (b.is("book2")) {  // an open one's page
    b.fill(kWhite, 0, 0, 16, 16);
    for (int y = 3; y < 14; y += 2) b.fill(kWhite, 2, y, 8 + b.dice(5, y), 1, -3);
    return;
  }
  const bool pattern = b.is("pattern"), pages = !pattern;
  const Ramp gilt(Colour(0xe9c45c));
  for (int i = 0; i < 16; ++i) {
    if (pattern) {
      b.put(i, 3, gilt[0]);
      b.put(i, 12, gilt[0]);
    }
    // A name with pattern2 also holds "pattern", so it gets the two gilt rows as well as this
    // column.
    if (b.is("pattern2")) b.put(8, i, gilt[-1]);
    if (pages) b.fill(kWhite, i, 13, 1, 3, i % 3 ? 0 : -1);
  }
}
void wallpaper(Brush& b) {
  // The ramp is chosen by the name alone, and before smooth, which paints with it.
  b.ramp = Ramp(Colour(b.is("cyan") ? 0x9cd4d6 : b.is("yellow") ? 0xf2de94 : 0xf0eee8));
  smooth(b);
  if (!b.is("patterned")) return;
  const Ramp ink(Colour(b.is("cyan") ? 0xf4f2ea : 0xcfa552));
  // Flowers sit at (3, 3) and (11, 11), single dots half a block further at (11, 3) and (3, 11):
  // 11 + 8 is 19, and & 15 makes it 3.
  for (const auto& [x, y] : {std::pair(3, 3), {11, 11}}) {
    b.draw({"..3..", ".353.", "35.53", ".353.", "..3.."}, x - 2, y - 2, ink);
    b.put((x + 8) & 15, y, ink[0]);
  }
}
/// Whom or what a painting is about, before its land.
void subject(Brush& b) {
  // The subjects stay clear of the outermost pixels, which painting gives to the frame afterwards.
  // A name with none of these words adds nothing, and the land stays empty.
  const auto ramp = [](uint32_t colour) { return Ramp(Colour(colour)); };
  if (b.is("elk"))
    b.draw({"e.e.e.e", ".ee.ee.", "..e.e..", "..333..", ".4333..", "...333333", "...333333", "...223332", "...3.3.33",
            "...3.3.3"},
           3, 3, ramp(0x6d4a2e), ramp(0xe0cba0), ramp(0));
  else if (b.is("ship"))
    b.draw({"....3....", "....3ee..", "..ee3eee.", ".eee3eeee", ".eee3eee.", "....3....", "333333333", ".3333333.",
            "..22222.."},
           3, 3, ramp(0x4a3230), ramp(0xe6dac0), ramp(0));
  else if (b.is("tropic"))
    b.draw({".ee.ee.", "eeeeeee", "e.e3e.e", "...3...", "...3...", "..3....", "..3....", "..3...."}, 6, 4,
           ramp(0x8a6238), ramp(0x3f8a3c), ramp(0));
  else if (b.is("cactus"))
    b.draw({"..33...", "..33.33", "33.3.33", "33.3333", "33333..", "..33...", "..33..."}, 5, 5, ramp(0x4f8a46));
  else if (b.is("chamomile"))
    b.draw({"..d....d..", ".d3d..d3d.", "..d.d..d..", "..Dd3d.D..", "..D.d..D..", "...DD.D...", "....DD...."}, 3, 4,
           ramp(0xf0bc3c), ramp(0xf6f4ec), ramp(0x3f7a38));
  else if (b.is("fruits"))
    b.draw({"...ddDD...", "..dddDDdd.", ".DDdddDDdd", "3333333333", ".34333322.", "..333322..", "...3322..."}, 3, 5,
           ramp(0x5a86b8), ramp(0xcf4636), ramp(0x8ab04a));
  else if (b.is("cefeus"))
    b.draw({"....6....", "...2.2...", "..2...2..", "6.......6", "2.......2", "2.......2", "6..222..6"}, 3, 4,
           ramp(0xc4cae4));
  else if (b.is("saturn"))
    b.line(ramp(0xe8d4a4), 2, 11, 13, 4, 1, 1);
}
void painting(Brush& b) {
  struct Scene {
    std::string_view words;
    // Named for a landscape, but other scenes use them for other things: a castle takes far for
    // its walls, a rose takes far for the bloom and near for the pot.
    uint32_t sky, far, near;
  };
  constexpr Scene kScenes[] = {{"cefeus supernova jupiter", 0x2c2a4a, 0xd98a5a, 0x8558ae},
                               {"sunset", 0xeea05a, 0xf5cf6a, 0x3f6f9c},
                               {"lava", 0x5a3a44, 0x8a5a44, 0xe8742c},
                               {"tropic sky", 0x8fcbea, 0xf2f5f8, 0x4d9aa6},
                               {"alps", 0xa9d0ea, 0xe9eef4, 0x6f9a55},
                               {"cactus", 0xf0cf9a, 0xcf8a5c, 0xdcb878},
                               {"dark_forest", 0x4a5a6c, 0x2f4a44, 0x33503a},
                               {"map", 0x6fa6c8, 0xd9c68a, 0x8aa65a},
                               {"castle cathedral logo", 0xb8d4e6, 0x8d8f96, 0x7aa64b},
                               {"rose", 0xd9cdb4, 0xc24038, 0x8d6644},
                               {"fruits", 0xd9cdb4, 0xd9cdb4, 0x8d6644},
                               {"", 0xa9d4ea, 0x5b8c55, 0x93b35a}};
  // The first row that fits is taken and read at once, with no look at whether one was found. The
  // table must therefore hold a row that fits every name.
  const Scene& scene =
      *std::find_if(std::begin(kScenes), std::end(kScenes), [&](const Scene& s) { return b.is(s.words); });
  const Ramp sky{Colour(scene.sky)}, far{Colour(scene.far)}, near{Colour(scene.near)}, frame{Colour(0xa87d50)};
  // A house covers columns 5 to 11. Where x % 3 is 0, at 6 and 9, it starts at row 5, otherwise at
  // row 7, which makes two towers. The dark door is column 8 from row 9 down.
  const bool space = b.is("cefeus supernova jupiter"), flowers = b.is("rose"), house = b.is("castle cathedral logo");
  // No distance is less than 0, so with cefeus there is no disc, only sky for the figure from
  // subject.
  const double star = b.is("cefeus") ? 0 : 3.6;
  for (int y = 1; y < 15; ++y)
    for (int x = 1; x < 15; ++x) {
      // Both heights use x alone, so a column has one horizon. With clouds of 0.5 the hills begin
      // at row 7 and the meadow at row 11: rows 7 and 8 are the lit ridge, rows 9 and 10 plain
      // hill.
      const double hill = 4 + 6 * b.cloud(x, 0, 4, 16), meadow = 10 + 2 * b.cloud(x, 0, 8, 16, 1);
      if (space)
        b.put(x, y,
              std::hypot(x - 8, y - 8) < star ? far[(x - y) / 3]
              : b.dice(12, x, y) == 0         ? kWhite[2]
                                              : sky[y / 6 - 1]);
      else if (b.is("map"))
        b.put(x, y, b.cloud(x, y, 4, 4) < 0.5 ? sky[0] : b.cloud(x, y, 2, 2, 1) < 0.5 ? near[0] : far[0]);
      else if (flowers)
        b.put(x, y,
              std::hypot(x - 8, y - 5.5) < 3.3           ? far[b.dice(3, x, y)]
              : std::abs(x - 7.5) < 2 && y > 8 && y < 14 ? near[x < 8 ? 1 : -1]
                                                         : sky[y > 11 ? -1 : 0]);
      else if (house && x > 4 && x < 12 && y > (x % 3 == 0 ? 4 : 6) && y < 12)
        b.put(x, y, far[x == 8 && y > 8 ? -3 : x < 8 ? 1 : -1]);
      else
        b.put(x, y,
              y >= meadow           ? near[b.cloud(x, y, 4, 2) > 0.6]
              : y >= hill && !house ? far[y < hill + 1.5 ? 1 : 0]
                                    : sky[y < 4 ? 0 : 1]);
    }
  subject(b);
  for (int i = 0; i < 16; ++i) {
    b.put(i, 0, frame[1]);
    b.put(0, i, frame[1]);
    b.put(i, 15, frame[-2]);
    b.put(15, i, frame[-1]);
  }
}
/// Skins: hairy, striped, spotted or scaled, as the animal is.
int skin_level(const Brush& b, int x, int y) {
  // Scales: each even row is a joint, and in odd rows every fourth column is one, moved by 2 with
  // every second row, so row 1 has joints at 0, 4, 8 and row 3 at 2, 6, 10.
  if (b.is("crocodile monitor dragonhide"))
    return (x + (y / 2 & 1) * 2) % 4 == 0 || y % 2 == 0 ? (y % 4 == 0 ? -2 : -1) : 1;
  const int hair = b.cloud(x, y, 2, 8) > 0.62 ? 1 : b.cloud(x, y, 2, 8, 1) < 0.33 ? -1 : 0;
  // The sine repeats after about 5.3 rows, which gives lying stripes, and the cloud bends them.
  // Stripes and spots return -3, below the -1 of hair, so that curtain can tell them apart.
  if (b.is("tiger") && std::sin(y * 1.18 + 2 * b.cloud(x, y, 4, 8, 2)) > 0.55) return -3;
  if (b.is("snowleopard hyena") && b.cloud(x, y, 2, 2, 2) + b.cloud(x, y, 4, 4, 2) < 0.72) return -3;
  return hair;
}
void skin(Brush& b) {
  b.each([&](int x, int y) { return skin_level(b, x, y); });
}
void pillow(Brush& b) {
  skin(b);
  for (int i = 0; i < 16; ++i) {
    b.put(i, 0, 2);
    b.put(0, i, 1);
    b.put(i, 15, -2);
    b.put(15, i, -2);
  }
  b.put(7, 7, 2);
  b.put(8, 8, -2);
}
void curtain(Brush& b) {
  b.each([&](int x, int y) {
    // Folds are four columns wide. Levels below -1, which are markings and the darkest joints of
    // scales, take one more off, while hair is ignored: a stripe in the fold at x % 4 == 3 gives
    // -3.
    return (x % 4 == 0 ? 1 : x % 4 == 3 ? -2 : x % 4 == 2 ? -1 : 0) + (skin_level(b, x, y) < -1 ? -1 : 0);
  });
  b.fill(Ramp(Colour(0xa87d50)), 0, 0, 16, 1, 1);
}
void trophy(Brush& b) {
  skin(b);
  b.draw({"00......00", "06......06", "00......00"}, 3, 5, kDark);
  b.fill(b.ramp, 5, 9, 6, 5, 1);
  b.fill(kDark, 6, 9, 4, 2, -1);
  b.fill(kDark, 7, 12, 2, 1);
}
void stool(Brush& b) {
  skin(b);
  b.fill(Ramp(Colour(0xa87d50)), 0, 11, 16, 5);
  b.fill(Ramp(Colour(0xa87d50)), 0, 11, 16, 1, -2);
}
void egg(Brush& b) {
  b.each([&](int x, int y) { return (x + (y / 3 & 1) * 2) % 4 == 0 || y % 3 == 2 ? -2 : y % 3 == 0 ? 1 : 0; });
}
void comb(Brush& b) { cells(b, 4, -3); }
void cheese(Brush& b) {
  smooth(b);
  // 13 and 14 are the numbers of places where a hole of four by three fits into sixteen, so none
  // is cut off at the edge. The factors scatter them: (0, 0), (7, 5), (1, 10) and so on.
  for (int i = 0; i < 6; ++i) b.draw({".11.", "1224", ".44."}, i * 7 % 13, i * 5 % 14, b.ramp);
}
void concrete(Brush& b) {
  smooth(b);
  for (int i = 0; i < 9; ++i) b.put(b.dice(16, i, 1), b.dice(16, i, 2), -1);
}
void shards(Brush& b) {
  for (int i = 0; i < 9; ++i) b.draw({"..5", ".54", "443"}, i * 5 % 14, i * 11 % 13, b.ramp);
}
void fittings(Brush& b) {
  if (b.is("hinges")) return b.raised(kIron, 0, 2, 2, 3), b.raised(kIron, 0, 11, 2, 3);
  for (const int x : {3, 11})
    for (const int y : {3, 11}) b.draw({"54", "32"}, x, y, kIron);
}
void plate_pattern(Brush& b) {
  const Ramp blue(Colour(0x5f7fc0));
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) {
      const double far = std::hypot(x - 7.5, y - 7.5);
      // A ring about one pixel wide at distance 6 and a small checked middle. All else keeps what
      // was there.
      if (std::abs(far - 6) < 0.6 || (far < 2.5 && (x + y) % 2)) b.put(x, y, blue[0]);
    }
}
void meat(Brush& b) {
  soil(b);
  for (int i = 0; i < 3; ++i) b.line(Ramp(Colour(0xf0cdb8)), 2 + i * 5, 2 + i, 5 + i * 3, 13 - i, 0, -1);
  for (int i = 0; i < 16; ++i) {
    b.put(i, 0, 1);
    b.put(0, i, 1);
    b.put(i, 15, -2);
    b.put(15, i, -2);
  }
}
void forge(Brush& b) {
  bricks(b);
  const Ramp glow(Colour(b.is("fire") ? 0xf5973c : 0x9fe0f5));
  b.raised(b.ramp, 3, 4, 10, 9);
  b.fill(kDark, 4, 5, 8, 7, -1);
  // The throw takes only x, so a column asks for the same height on each turn of the loop and the
  // fire stands still. Heights of 3 to 6 reach up to row 6, inside the opening, and the glow falls
  // from level 2 at the bottom to 0.
  for (int x = 4; x < 12; ++x)
    for (int y = 0; y < 3 + b.dice(4, x); ++y) b.put(x, 11 - y, glow[2 - y / 2]);
}
/// A box with a sign on it.
void marked(Brush& b, uint32_t box, uint32_t sign, std::initializer_list<std::string_view> rows) {
  b.raised(Ramp(Colour(box)), 0, 0, 16, 16);
  // Signs are eight wide and at most ten rows high here, so from (4, 3) they end at column 11 and
  // row 12, within the box. Their colours are given by the caller and do not depend on b.ramp.
  b.draw(rows, 4, 3, Ramp(Colour(sign)));
}
void unknown(Brush& b) {
  marked(b, 0xc9bcd8, 0x7a4fa8,
         {"..2222..", ".222222.", ".22..22.", ".....22.", "....222.", "...222..", "...22...", "........", "...22...",
          "...22..."});
}
void no_beasts(Brush& b) {
  marked(b, 0x5c8a56, 0xf2e6c0,
         {"........", "..2..2..", ".22..22.", "22....22", "2..22..2", "..2222..", ".222222.", ".222222.", "..2..2.."});
}
void no_guns(Brush& b) {
  marked(b, 0xa4a9b3, 0xb8342c,
         {"........", "........", "22222222", "22222222", "...2..22", "...22222", "......22", "......22"});
}

// The first row that a name tells of decides.
constexpr Motif kMadeBlocks[] = {
    {"unknown_node", unknown},
    {"leakage", nullptr},
    {"fence_overlay fence_rail_overlay", fence_mask},
    {"post_light", post_light},
    {"image_", painting},
    {"wallpaper", wallpaper},
    {"trophy", trophy},
    {"pillow", pillow},
    {"curtain", curtain},
    {"stool", stool},
    {"pelt crocodileskin dragonhide", skin},
    {"egg_mesh", egg},
    {"concrete", concrete},
    {"wool cloth rug shred sofa modern_jungle_bed", cloth},
    {"trapdoor", trapdoor},
    {"door_hinges nail_knob", fittings},
    {"plate_pattern", plate_pattern},
    {"draconic_forge", forge},
    {"critterkit_meat", meat},
    {"oven_door", oven_door},
    {"door", door},
    {"ladder", ladder},
    {"sign_wall", sign},
    {"carts_rail", rails},
    {"gunpowder", gunpowder},
    {"chest", chest},
    {"furnace", furnace},
    {"shelf", shelf},
    {"tnt_", tnt},
    {"beds_", bed},
    {"bones_ bone_pile", bones},
    {"spawner", spawner},
    {"antigun", no_guns},
    {"repellent", no_beasts},
    {"generator", machine},
    {"barrel", barrel},
    {"crate", crate},
    {"chainlink rusty_fence grid hood_net", mesh_wire},
    {"xpanes", bars},
    {"broken_glass", shards},
    {"bulb_", bulb},
    {"lamp lantern", lamp},
    {"gloss", mirror},
    {"digital_dial", dial},
    {"glass", glass},
    {"cheese", cheese},
    {"waspnest", comb},
    {"tile ceramic linoleum bathroom", tiles},
    {"parquet", parquet},
    {"marble", marble},
    {"granite", granite},
    {"book", book},
    {"metal brass copper_m gold_m silver_m kitchen cooker microwave fridge", metal},
    {"furnex_wood furnex_pine furnex_aspen furnex_jungle furnex_white_pine "
     "hardboard laminate legs desk",
     fine_wood},
};

}  // namespace

// As the first fitting row wins, a longer word must stand above the shorter one it contains:
// door_hinges, trapdoor and oven_door above door, broken_glass above glass. A new row put too low
// would never be reached for such names.
bool paint_made_block(Brush& brush) { return paint_by(kMadeBlocks, brush); }

}  // namespace web
