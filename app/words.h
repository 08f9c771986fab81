#pragma once
#include "app/console.h"

namespace console {

/// What a command's line says, word by word. Reading what isn't there or makes no sense is a Failure.
class Words {
 public:
  Words(Console& console, std::string_view text);

  bool more() const { return next_ < words_.size(); }
  /// The next word; `what` says in the message which one is missing.
  std::string word(std::string_view what);
  const std::string& peek() const;
  /// All that is left, as typed; without its quotes when it is one quoted word.
  std::string rest();
  /// Fails when there is more.
  void end() const;

  double number(std::string_view what);
  int whole(std::string_view what, int min, int max);
  Vec3 point(std::string_view what = "a position");
  Pos cell(std::string_view what = "a position") { return round_pos(point(what)); }
  struct Area {
    Pos min, max;
    size_t count() const { return size_t(max.x - min.x + 1) * size_t(max.y - min.y + 1) * size_t(max.z - min.z + 1); }
  };
  /// Two positions, corners in any order.
  Area area();
  ObjectRef object();
  bool next_is_object() const;
  bool next_is_point() const;
  std::optional<Pos> face();
  /// north, west, south or east as a yaw in degrees.
  std::optional<double> compass();
  /// `player`, `node:X,Y,Z` or `detached:NAME`, as forms write it.
  std::string place();
  // Names. A person may leave out the package: `torch`.
  /// A node that the game has; with `groups` also `group:G`, and to a person all that a word may mean: `coal`.
  std::string node(bool groups = false);
  std::string item();
  std::string entity();
  /// Any name at all; `PACKAGE:*` too.
  std::string name();

 private:
  struct Word {
    std::string text;
    size_t start;  // where it stands in the line
    bool quoted;   // as a whole
  };
  Vec3 parse_point(std::string_view text, std::string_view what) const;
  ObjectRef parse_object(std::string_view text) const;

  Console& console_;
  std::string line_;
  std::vector<Word> words_;
  size_t next_ = 0;
};

// How answers write things; positions can be typed back.
std::string number(double v, int decimals = 6);
std::string point_text(Vec3 v);
std::string cell_text(Pos pos);
std::string object_name(const ObjectRef& object);
std::string degrees(double radians);
/// KEY=VALUE in a line of several: in quotes when it has blanks.
std::string quoted(std::string_view text);
std::string yes(bool flag);
inline constexpr std::pair<std::string_view, double> kCompass[] = {
    {"north", 0}, {"west", 90}, {"south", 180}, {"east", 270}};
struct Face {
  std::string_view word;
  Pos dir;
};
inline constexpr Face kFaceWords[] = {{"+x", {1, 0, 0}},  {"-x", {-1, 0, 0}}, {"+y", {0, 1, 0}},
                                      {"-y", {0, -1, 0}}, {"+z", {0, 0, 1}},  {"-z", {0, 0, -1}}};

}  // namespace console
