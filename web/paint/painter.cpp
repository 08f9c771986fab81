// From the text of a texture to its picture: files, painted names, and modifiers.
#include "web/paint/painter.h"

#include <png.h>

#include <algorithm>
#include <cmath>

#include "engine/base/text.h"
#include "web/bodies/species.h"
#include "web/paint/patterns.h"
#include "web/paint/sketch.h"

namespace web {
namespace {

constexpr int kLargest = 512;             // points to a side, whatever a text or a file asks for
constexpr int64_t kMostWork = 5'000'000;  // points that the parts of one text may change; the rest of it is left out
constexpr int kMostTurns = 8;             // by one modifier

// A side below 1 or above 512 is clamped, so asking for 0 or 999999 still gives a picture with
// points. Loop over the size of the result, not over the size asked for. The points start as
// zeros, which is clear black.
Picture blank(int width, int height) {
  Picture picture;
  picture.width = std::clamp(width, 1, kLargest);
  picture.height = std::clamp(height, 1, kLargest);
  picture.points.assign(size_t(picture.width * picture.height * 4), 0);
  return picture;
}

template <class Change>
void each_point(Picture& picture, const Change& change) {
  for (size_t i = 0; i < picture.points.size(); i += 4) change(&picture.points[i]);
}

// Points that lie outside of `from` stay clear, so a tile index that is negative or too large
// reads no memory and gives an empty tile.
Picture cut(const Picture& from, int x, int y, int width, int height) {
  Picture to = blank(width, height);
  for (int row = 0; row < to.height; ++row)
    for (int column = 0; column < to.width; ++column)
      if (x + column >= 0 && x + column < from.width && y + row >= 0 && y + row < from.height)
        std::copy_n(from.at(x + column, y + row), 4, to.at(column, row));
  return to;
}

/// Lays one picture on another of the same size.
void lay(Picture& under, const Picture& over, int x = 0, int y = 0) {
  for (int row = std::max(0, -y); row < over.height && y + row < under.height; ++row)
    for (int column = std::max(0, -x); column < over.width && x + column < under.width; ++column) {
      const uint8_t* const top = over.at(column, row);
      uint8_t* const at = under.at(x + column, y + row);
      // Besides saving work, this keeps `alpha` below at 1 or more, so the division by it holds
      // even where both points are clear.
      if (top[3] == 0) continue;
      // `rest` is what still shows of the lower point. Alpha 128 over an opaque point gives rest
      // 127 and alpha 255, and a colour of 200 over 100 becomes (200 * 128 + 100 * 127) / 255 =
      // 150.
      const int rest = at[3] * (255 - top[3]) / 255, alpha = top[3] + rest;
      for (int i = 0; i < 3; ++i) at[i] = uint8_t((top[i] * top[3] + at[i] * rest) / alpha);
      at[3] = uint8_t(alpha);
    }
}

/// 0 to 3 turn left by quarters; from 4 on it is mirrored before that.
Picture transformed(const Picture& from, int how) {
  const bool lies = how & 1;
  Picture to = blank(lies ? from.height : from.width, lies ? from.width : from.height);
  for (int y = 0; y < to.height; ++y)
    for (int x = 0; x < to.width; ++x) {
      // The loop runs over the target and asks which source point belongs there, so no target
      // point is left unfilled. For one quarter, the target's top left corner takes the source's
      // top right one, which is a turn to the left.
      int u = x, v = y;
      if ((how & 3) == 1) {
        u = from.width - 1 - y;
        v = x;
      }
      if ((how & 3) == 2) {
        u = from.width - 1 - x;
        v = from.height - 1 - y;
      }
      if ((how & 3) == 3) {
        u = y;
        v = from.height - 1 - x;
      }
      // The lookup goes backwards from target to source, so the mirror that comes first for the
      // picture must come last here. With 6, two quarters and the mirror leave u = x and v =
      // height - 1 - y, which is why `FY` stands for 6.
      if (how & 4) u = from.width - 1 - u;
      std::copy_n(from.at(u, v), 4, to.at(x, y));
    }
  return to;
}
/// `R90`, `FX`, `FXR90`, `4`, or several of them, one after the other.
Picture transformed(Picture picture, std::string_view how) {
  for (int i = 0; i < kMostTurns && !how.empty(); ++i) {
    // A character that fits no form keeps these values: the picture is copied unturned, one
    // character is dropped, and it still counts as one of the turns.
    int turn = 0;
    size_t length = 1;
    if (how.starts_with("FX")) {
      turn = 4;
      length = 2;
    } else if (how.starts_with("FY")) {
      turn = 6;
      length = 2;
    } else if (how.starts_with("R90")) {
      turn = 1;
      length = 3;
    } else if (how.starts_with("R180")) {
      turn = 2;
      length = 4;
    } else if (how.starts_with("R270")) {
      turn = 3;
      length = 4;
    } else if (how[0] >= '0' && how[0] <= '7')
      turn = how[0] - '0';
    picture = transformed(picture, turn);
    how.remove_prefix(length);
  }
  return picture;
}

/// Up to a mark outside of brackets that no backslash hides; what is taken goes from `text`, the mark too.
std::string_view take(std::string_view& text, char mark) {
  // With '^', `a^(b^c)^d` gives `a`, then `(b^c)`, then `d`. The result is a view into the
  // caller's characters, so it must not outlive them.
  int depth = 0;
  size_t end = 0;
  for (; end < text.size(); ++end) {
    if (text[end] == '\\') {
      ++end;
      continue;
    }
    if (text[end] == '(') ++depth;
    if (text[end] == ')') --depth;
    // Depth may fall below zero at a stray closing bracket, and the mark must still split there.
    // An opening bracket that is not closed makes everything up to the end one part.
    if (text[end] == mark && depth <= 0) break;
  }
  // A backslash as the last character moves `end` one past the size, so it is brought back before
  // it is used.
  end = std::min(end, text.size());
  const std::string_view taken = text.substr(0, end);
  text.remove_prefix(std::min(end + 1, text.size()));
  return taken;
}
// Removes one level of backslashes, so that a mark hidden from the outer split counts in the
// nested read. A doubled backslash leaves one for the next level, and a single one at the very end
// stays.
std::string unescaped(std::string_view text) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) plain += text[i] == '\\' && i + 1 < text.size() ? text[++i] : text[i];
  return plain;
}
// The copy is needed because strtod wants a closing zero, which a view need not have. Trailing
// characters are ignored, and text without a finite number gives `otherwise`. The clamp to a
// million keeps the later casts to int, and products such as tile index times tile width, in
// range.
double number(std::string_view text, double otherwise = 0) {
  const std::string plain(text);
  char* end = nullptr;
  const double value = std::strtod(plain.c_str(), &end);
  return end == plain.c_str() || !std::isfinite(value) ? otherwise : std::clamp(value, -1e6, 1e6);
}
/// Two numbers, as in 16x16 and 3,4.
std::pair<int, int> two(std::string_view text, char between) {
  // This must run before `text` is read below, because take() shortens `text` to what follows the
  // mark. Without the mark, the second number is 0.
  const std::string_view first = take(text, between);
  return {int(number(first)), int(number(text))};
}

/// Pure colours, as those said by a word, shout beside everything that is painted here.
uint32_t soft(uint32_t colour) {
  const int most = std::max({int(colour >> 16 & 255), int(colour >> 8 & 255), int(colour & 255)});
  uint32_t softer = 0;
  // A channel keeps six tenths of itself and gets four tenths of the strongest one: ff0000 becomes
  // ff6666, as 0 + 102 is 66 in hexadecimal. Greys and white stay nearly or wholly the same. The
  // alpha bits are dropped.
  for (const int shift : {16, 8, 0}) softer |= uint32_t(int(colour >> shift & 255) * 6 / 10 + most * 4 / 10) << shift;
  return softer;
}

/// The picture of a file, if it can be read.
bool read_png(const std::string& path, Picture& picture) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_file(&image, path.c_str())) return false;
  image.format = PNG_FORMAT_RGBA;
  constexpr png_uint_32 kMost = 8192;
  Picture read;
  read.width = int(image.width);
  read.height = int(image.height);
  // The sides are checked first, so their product fits into 32 bits. The limit of 4194304 points
  // lets a strip of 512 by 8192 through, though 8192 by 8192 is refused.
  bool fine = image.width <= kMost && image.height <= kMost && image.width * image.height <= kMost * 512;
  if (fine) {
    read.points.resize(PNG_IMAGE_SIZE(image));
    fine = png_image_finish_read(&image, nullptr, read.points.data(), 0, nullptr);
  }
  // Needed when the size was refused: the reading was begun but not finished, and libpng still
  // holds its memory. `picture` changes only on success, so a caller can go on to another folder.
  png_image_free(&image);
  if (fine) picture = std::move(read);
  return fine;
}

/// A texture's text, read from left to right.
class Reader {
 public:
  // Keeps references, so the folders and meanings must outlive the reader. One reader serves one
  // text: nested reads share its count of work and its note on whether a file was used.
  Reader(const std::vector<std::string>& folders, const Meanings& meanings, int frame)
      : folders_(folders), meanings_(meanings), frame_(frame) {}

  Picture read(std::string_view text, int depth = 0) {
    Picture whole = blank(16, 16);
    // Brackets and modifiers that hold texts of their own come back here one level deeper. Past
    // the limit they give a clear picture, which ends the recursion.
    if (depth > 12) return whole;
    bool first = true;
    while (!text.empty() && work_ < kMostWork) {
      const std::string_view part = take(text, '^');
      if (part.starts_with('[')) {
        modify(whole, part.substr(1), first, depth);
      } else {
        Picture layer = part.starts_with('(') && part.ends_with(')') ? read(part.substr(1, part.size() - 2), depth + 1)
                                                                     : single(part);
        // The first layer replaces the blank instead of lying on it, so a file of 2 by 2 points
        // keeps its size and is not scaled up to 16.
        if (first)
          whole = std::move(layer);
        else
          put_on(whole, std::move(layer));
      }
      // Charged after each part by the size of the result, nested reads included. A part that
      // leaves 512 by 512 points costs 262144, so the loop stops after the twentieth of them.
      work_ += int64_t(whole.width) * whole.height;
      first = false;
    }
    return whole;
  }

 private:
  /// The larger of two pictures says how fine both become.
  void put_on(Picture& under, Picture over) {
    const int width = std::max(under.width, over.width), height = std::max(under.height, over.height);
    under = scaled(under, width, height);
    lay(under, scaled(over, width, height));
  }

  Picture single(std::string_view name) {
    Picture picture = blank(16, 16);
    if (name.empty() || name == "blank.png") return picture;
    const bool is_hung = name.starts_with(kHung);
    if (is_hung) name.remove_prefix(kHung.size());
    // The order decides: a file wins over whatever could be painted, then come eggs, items, icons
    // and plants, pairs, made blocks, and last the plain surface. Names known as faces of nodes,
    // or hung ones, skip the item and icon painters, so that a block isn't drawn as a thing one
    // carries.
    if (from_media(name, picture)) return picture;
    if (const auto egg = meanings_.eggs.find(name); egg != meanings_.eggs.end())
      return draw_spawn_egg(name, {Colour(egg->second.first), Colour(egg->second.second)}, picture), picture;
    const auto face = meanings_.faces.find(name);
    const bool is_face = is_hung || face != meanings_.faces.end();
    if (!is_face && draw_item(name, picture)) return picture;
    Brush brush(name, picture, std::max(0, frame_));
    if (!is_face && (paint_icon(brush) || paint_plant(brush))) return picture;
    if (const auto pair = pair_in(name)) return paired(*pair);
    if (!paint_made_block(brush)) paint_surface(brush);
    if (face != meanings_.faces.end() && face->second) close_holes(brush);
    return picture;
  }
  /// What there is of a cube is whole; some are there unseen.
  static void close_holes(Brush& brush) {
    int holes = 0;
    for (int i = 0; i < 256; ++i) holes += brush.empty(i % 16, i / 16);
    // A tile that is wholly clear is meant to be so and stays clear; one with just some holes gets
    // them filled.
    if (holes == 256) return;
    for (int i = 0; i < 256; ++i)
      if (brush.empty(i % 16, i / 16)) brush.put(i % 16, i / 16, -2);
  }
  Picture paired(const Pair& pair) {
    // Both halves are brought to 16 by 16, since a half may come from a file of another size and
    // the pattern is asked by points of that grid.
    Picture whole = scaled(read(pair.one), 16, 16);
    const Picture other = scaled(read(pair.other), 16, 16);
    for (int y = 0; y < 16; ++y)
      for (int x = 0; x < 16; ++x)
        if (pair.is_other(x, y)) std::copy_n(other.at(x, y), 4, whole.at(x, y));
    return whole;
  }

  bool from_media(std::string_view name, Picture& picture) {
    constexpr std::string_view kPlain = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_-.";
    // The permitted characters hold no slash, so a name can't lead into another folder, and a
    // leading dot is refused as well.
    if (name.starts_with('.') || !name.ends_with(".png") || name.find_first_not_of(kPlain) != name.npos) return false;
    for (const std::string& folder : folders_) {
      if (!read_png(folder + '/' + std::string(name), picture)) continue;
      is_painted_ = false;
      // Frames of what moves stand below each other.
      const int frames = frame_ < 0 ? 1 : std::max(1, picture.height / std::max(1, picture.width));
      if (frames > 1) picture = cut(picture, 0, frame_ * frames / 8 * picture.width, picture.width, picture.width);
      if (picture.width > kLargest || picture.height > kLargest)
        picture = scaled(picture, std::min(picture.width, kLargest), std::min(picture.height, kLargest));
      return true;
    }
    return false;
  }

  void modify(Picture& picture, std::string_view text, bool first, int depth) {
    // On a match the word is removed too, so the branches find just their arguments in `text`. A
    // modifier that matches nothing leaves the picture as it was.
    const auto is = [&](std::string_view word) {
      if (!text.starts_with(word)) return false;
      text.remove_prefix(word.size());
      return true;
    };
    if (is("transform")) {
      picture = transformed(std::move(picture), text);
    } else if (is("multiply:")) {
      uint32_t colour = engine::parse_color(text).value_or(0xffffffff);
      const bool is_pure = std::min({colour >> 16 & 255, colour >> 8 & 255, colour & 255}) < 40;
      // Colours given as words are softened. One with digits is softened only while no file has
      // been read for this text and its weakest channel is below 40, so files are multiplied by
      // exactly the colour given.
      if (!text.starts_with('#') || (is_painted_ && is_pure)) colour = soft(colour);
      each_point(picture, [&](uint8_t* at) {
        for (int i = 0; i < 3; ++i) at[i] = uint8_t(at[i] * (colour >> (16 - 8 * i) & 255) / 255);
      });
    } else if (is("colorize:")) {
      const uint32_t colour = engine::parse_color(take(text, ':')).value_or(0);
      const bool by_alpha = text == "alpha";
      // Without a ratio, the alpha of the colour says how much of it is mixed in. An unreadable
      // colour is 0 and has no alpha, so then nothing changes.
      const int part = text.empty() || by_alpha ? int(colour >> 24) : int(std::clamp(number(text), 0.0, 255.0));
      each_point(picture, [&](uint8_t* at) {
        const int much = by_alpha ? part * at[3] / 255 : part;
        for (int i = 0; i < 3; ++i)
          at[i] = uint8_t((at[i] * (255 - much) + int(colour >> (16 - 8 * i) & 255) * much) / 255);
      });
    } else if (is("opacity:")) {
      const int part = int(std::clamp(number(text, 255), 0.0, 255.0));
      each_point(picture, [&](uint8_t* at) { at[3] = uint8_t(at[3] * part / 255); });
    } else if (is("brighten")) {
      each_point(picture, [](uint8_t* at) {
        for (int i = 0; i < 3; ++i) at[i] = uint8_t((at[i] + 255) / 2);
      });
    } else if (is("makealpha:")) {
      // The pair takes `text` by reference and copies it once take() has run, so `rest` is what
      // follows the first comma.
      const auto [red, rest] = std::pair(take(text, ','), text);
      const auto [green, blue] = two(rest, ',');
      each_point(picture, [red = int(number(red)), green = green, blue = blue](uint8_t* at) {
        if (at[0] == red && at[1] == green && at[2] == blue) at[3] = 0;
      });
    } else if (is("resize:")) {
      const auto [width, height] = two(text, 'x');
      picture = scaled(picture, width, height);
    } else if (is("sheet:")) {
      const auto [columns, rows] = two(take(text, ':'), 'x');
      const auto [x, y] = two(text, ',');
      // A painted picture is one tile already.
      if (picture.width <= 16 || columns < 1 || rows < 1) return;
      const int width = std::max(1, picture.width / columns), height = std::max(1, picture.height / rows);
      picture = cut(picture, x * width, y * height, width, height);
    } else if (is("verticalframe:")) {
      const auto [frames, frame] = two(text, ':');
      if (frames > 1 && picture.height >= frames && picture.height > picture.width)
        picture = cut(picture, 0, frame * (picture.height / frames), picture.width, picture.height / frames);
    } else if (is("lowpart:")) {
      const double percent = std::clamp(number(take(text, ':')), 0.0, 100.0);
      Picture over = read(unescaped(text), depth + 1);
      // Clears the upper rows and leaves the lower share to be laid on top: 50 percent of 2 rows
      // clears 1, and 0 percent clears them all.
      for (int y = 0; y < int(std::lround(over.height * (1 - percent / 100))); ++y)
        for (int x = 0; x < over.width; ++x) over.at(x, y)[3] = 0;
      put_on(picture, std::move(over));
    } else if (is("mask:")) {
      // The mask must have the size of the picture, since the loop below uses one index for both.
      // Its bits are combined with and, so opaque white keeps a point and clear black wipes it.
      const Picture mask = scaled(read(unescaped(text), depth + 1), picture.width, picture.height);
      for (size_t i = 0; i < picture.points.size(); ++i) picture.points[i] &= mask.points[i];
    } else if (is("combine:")) {
      const auto [width, height] = two(take(text, ':'), 'x');
      // As the first part it makes its own canvas; later in a text it draws onto the picture there
      // is. The pieces keep their own size, and what hangs over the edge is left out.
      if (first) picture = blank(width, height);
      while (!text.empty()) {
        std::string_view part = take(text, ':');
        const auto [x, y] = two(take(part, '='), ',');
        lay(picture, read(unescaped(part), depth + 1), x, y);
      }
    } else if (is("inventorycube{")) {
      std::string faces[3];
      for (std::string& face : faces) {
        face = take(text, '{');
        // Inside a cube, & stands for ^, because a bare ^ would have ended the modifier in the
        // outer split. A face that isn't given reads as clear.
        std::replace(face.begin(), face.end(), '&', '^');
      }
      picture = cube(read(faces[0], depth + 1), read(faces[1], depth + 1), read(faces[2], depth + 1));
    }
  }

  bool is_painted_ = true;  // none of it came from a file
  const std::vector<std::string>& folders_;
  const Meanings& meanings_;
  int frame_;
  int64_t work_ = 0;  // points
};

}  // namespace

Picture scaled(const Picture& from, int width, int height) {
  if (width == from.width && height == from.height) return from;
  Picture to = blank(width, height);
  for (int y = 0; y < to.height; ++y)
    for (int x = 0; x < to.width; ++x) {
      // The mean of what falls into a point; clear points don't lend their colour.
      const int x0 = x * from.width / to.width, x1 = std::max(x0 + 1, (x + 1) * from.width / to.width);
      // At least one source row is taken, so enlarging repeats points, while shrinking 4 rows to 2
      // averages them in twos.
      const int y0 = y * from.height / to.height, y1 = std::max(y0 + 1, (y + 1) * from.height / to.height);
      int64_t sums[4] = {};
      for (int v = y0; v < y1; ++v)
        for (int u = x0; u < x1; ++u) {
          const uint8_t* const at = from.at(u, v);
          // Weighted by alpha: an opaque 200 beside a clear point gives 200 again, with alpha 127.
          // The sums need 64 bits, as 512 by 512 white points already exceed 32.
          for (int i = 0; i < 3; ++i) sums[i] += at[i] * at[3];
          sums[3] += at[3];
        }
      uint8_t* const at = to.at(x, y);
      for (int i = 0; i < 3; ++i) at[i] = uint8_t(sums[i] / std::max<int64_t>(1, sums[3]));
      at[3] = uint8_t(sums[3] / ((x1 - x0) * (y1 - y0)));
    }
  return to;
}

Picture cube(const Picture& top, const Picture& left, const Picture& right) {
  Picture to = blank(64, 64);
  const auto take_from = [&](const Picture& face, double u, double v, int x, int y, int shade) {
    // The three faces are tried by formula, and this check decides which of them covers the point.
    // It also keeps the casts below inside the face.
    if (u < 0 || v < 0 || u >= 1 || v >= 1) return;
    const uint8_t* const at = face.at(int(u * face.width), int(v * face.height));
    if (at[3] == 0) return;
    for (int i = 0; i < 3; ++i) to.at(x, y)[i] = uint8_t(at[i] * shade / 100);
    to.at(x, y)[3] = at[3];
  };
  for (int y = 0; y < 64; ++y)
    for (int x = 0; x < 64; ++x) {
      const double across = (x + 0.5 - 32) / 29, down = (y + 0.5 - 2) / 29;  // one edge is one wide and half as high
      take_from(top, (across + 2 * down) / 2, (2 * down - across) / 2, x, y, 100);
      // The sides meet in the middle, where both formulas give v = down - 1. The cube spans x from
      // 3 to 61 and y from 2 to 60.
      if (across < 0)
        take_from(left, across + 1, down - 0.5 - 0.5 * (across + 1), x, y, 80);
      else
        take_from(right, across, down - 1 + 0.5 * across, x, y, 62);
    }
  return to;
}

Painter::Painter(std::vector<std::string> media_folders, const engine::Content* content)
    : folders_(std::move(media_folders)) {
  if (!content) return;
  for (const engine::ItemDef& def : content->items()) {
    // Relies on the order of the DrawType values: one inserted before allfaces_optional would
    // count as a face too.
    if (def.is_node() && def.drawtype <= engine::DrawType::allfaces_optional)
      for (const engine::Tile& tile : def.tiles)
        for (std::string_view rest = tile.name; !rest.empty();) {
          const std::string_view name = rest.substr(0, rest.find_first_of("^()[]{:=&\\"));
          // Only the first name in the text of a normal cube is its ground. In `a.png^b.png`,
          // b.png is noted as a face but may keep its holes.
          const bool is_ground = def.drawtype == engine::DrawType::normal && name.data() == tile.name.data();
          // A name used by several nodes stays true once one of them has it as its ground,
          // whatever the order of the items.
          if (name.ends_with(".png")) meanings_.faces[std::string(name)] |= is_ground;
          rest.remove_prefix(std::min(name.size() + 1, rest.size()));
        }
    if (!def.groups.find("spawn_egg")) continue;
    const engine::EntityDef* const creature = content->find_entity(def.name);
    if (const auto species = creature ? species_of(*creature) : std::nullopt)
      meanings_.eggs.emplace(def.inventory_image, std::pair(species->color, species->other));
  }
}

// A new reader for each call keeps the counters out of the painter, which is not changed here.
Picture Painter::paint(std::string_view texture, int frame) const {
  return texture.starts_with("body:") ? paint_coat(texture.substr(5))
                                      : Reader(folders_, meanings_, frame).read(texture);
}

std::string png(const Picture& picture) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = png_uint_32(picture.width);
  image.height = png_uint_32(picture.height);
  image.format = PNG_FORMAT_RGBA;
  png_alloc_size_t size = 0;
  // The first pass only measures. The second takes `size` as the room there is and sets it to the
  // bytes written, hence the last resize.
  png_image_write_get_memory_size(image, size, 0, picture.points.data(), 0, nullptr);
  std::string file(size, '\0');
  png_image_write_to_memory(&image, file.data(), &size, 0, picture.points.data(), 0, nullptr);
  file.resize(size);
  return file;
}

}  // namespace web
