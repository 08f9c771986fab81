#pragma once
#include <vector>

#include "web/land/mesh.h"

namespace web {

/// A box of a node that is more than boxes of its own say, with the tile that it shows.
struct Part {
  Box box;
  uint8_t tile = 0;  // or `kExtra`
  enum class How : uint8_t {
    cut,    // that part of the tile that lies there
    whole,  // all of it
    plain,  // its colour
    grows,  // a plant or a flame: two pictures that cross
  } how = How::cut;
};
/// Gives a face what of its tile lies there: so far from the tile's left and lower edges, so wide and so high.
void cut_tile(Quad& quad, Part::How how, std::array<double, 2> from, std::array<double, 2> size);
/// What a part shows that is none of the node's tiles: the glass of a lamp, the board of a trophy.
constexpr uint8_t kExtra = 6;
/// What a `mesh` node is built of here: its boxes, with legs below what has legs, and so on. Empty: its boxes as they
/// are.
std::vector<Part> parts_of(const ItemDef& def);
/// The texture that `kExtra` stands for.
std::string extra_of(const ItemDef& def);
/// What has a form of its own by its name; false when that is nothing of the kind.
bool furnish(std::string_view name, size_t tiles, std::vector<Part>& to);
/// A box without its corners: several that cross.
void add_round(const Box& box, uint8_t tile, std::vector<Part>& to);

/// What nodes of one name look like, with all that can be worked out before one sees where they stand.
struct Kind {
  enum class Form : uint8_t {
    none,
    cube,
    leaves,
    glass,
    framed,
    liquid,
    plant,
    rooted,
    fire,
    hanging,
    torch,
    plate,
    rail,
    boxes
  } form = Form::none;
  enum class Turn : uint8_t { none, facedir, fourdir, wallmounted } turn = Turn::none;
  struct Tile {
    uint16_t picture = 0;
    uint8_t look = 0;
    uint16_t tint = 0xffff;
    bool is_painted = true;  // by the node's colour
  };
  std::array<Tile, 6> tiles;  // top bottom +x −x +z −z, before the node is turned
  Tile extra;                 // a rooted plant's, a pane's, a lamp's glass
  bool clear = false;         // one sees through it
  bool has_extra = false;
  bool is_door = false;       // its sides differ, though it has one tile
  uint8_t palette_shift = 0;  // where in param2 its colour begins; 0 = it has none
  uint8_t glow = 0;
  bool is_fruit = false;  // hangs among leaves, and is smaller than other plants
  int family = 0;         // liquids that are one, rails that join
  const ItemDef* def = nullptr;
  std::vector<Part> parts;
  /// What is no box: leaning, and seen from both sides.
  struct Piece {
    Vec3 at, right, up;  // from the node's middle
    Tile tile;
    std::array<uint8_t, 4> part;  // as `Quad::part`
  };
  std::vector<Piece> pieces;

  /// As facedir says.
  int turned(int param2) const;
};

/// By node number. Definitions don't change any more when somebody looks.
class Kinds {
 public:
  Kinds(const Content& content, Pictures& pictures) : content_(content), pictures_(pictures) {}
  const Kind& operator[](ContentId id) { return *(*this)(id).kind; }

  // What light and neighbours want to know.
  static constexpr uint8_t kHides = 1;   // what lies behind it
  static constexpr uint8_t kShades = 2;  // the nooks beside it
  static constexpr uint8_t kLit = 4;     // it holds light
  static constexpr uint8_t kEmpty = 8;   // there is nothing to see
  static constexpr uint8_t kFlows = 16;  // one sees nothing of it amid its like
  static constexpr uint8_t kLies = 32;   // flat on what is below it, which isn't seen from above then
  struct Entry {
    uint8_t bits = 0, glow = 0;  // bits 0: not looked at yet
    std::unique_ptr<Kind> kind;
  };
  const Entry& operator()(ContentId id) {
    if (id >= entries_.size()) entries_.resize(size_t(id) + 1);
    return entries_[id].kind ? entries_[id] : fill(id);
  }

 private:
  void paint(Kind& kind);
  bool covers_floor(const Kind& kind);
  const Entry& fill(ContentId id);
  Kind::Tile tile(const engine::Tile& tile, const std::string& overlay = {});

  const Content& content_;
  Pictures& pictures_;
  std::vector<Entry> entries_;
};

/// The head of the animal that a trophy is named after. Empty: it is no trophy.
std::vector<Kind::Piece> trophy_of(const ItemDef& def, Pictures& pictures);

/// The colour of a palette's index, as `Quad::tint`.
uint16_t dye_tint(int index);

}  // namespace web
