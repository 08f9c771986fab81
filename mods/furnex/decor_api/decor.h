#pragma once
// How furniture is declared, and what all pieces share. Names of pieces stand without `furnex:`.
#include <array>
#include <initializer_list>

#include "default/default.h"

namespace furnex {

using namespace engine;

/// What the package keeps in memory.
struct Furnex : Package {
  Translator S{"decor_api"};
  std::vector<std::string> types = {"banister", "door",  "seat",  "table",      "shelf",
                                    "bed",      "light", "hedge", "decoration", "curtain"};
  std::vector<std::string> styles = {"baroque", "classic", "high_tech", "mixed", "modern", "royal"};

  struct OpenShelf {
    Pos pos;
    int index = 1;
    std::string form;      // the name under which it is shown
    bool sharing = false;  // the share group is shown in place of the contents
  };
  std::map<std::string, OpenShelf, std::less<>> open_shelves;  // by player
  std::map<std::string, double, std::less<>> current_sounds;   // by player: seconds until the next tool is heard
  std::set<int> streams;                                       // of water that runs since the start
  std::optional<std::string> builder;                          // whoever is placing or digging a piece of a pair
};

// ---- Words and recipes

/// `cabinet_half_door` → `Cabinet Half Door`.
std::string title_of(std::string_view name);
/// `wood metal_material^[multiply:red` → `furnex_wood.png`, `furnex_metal_material.png^[multiply:red`.
std::vector<std::string> textures(std::string_view names);

/// How something is made. Cells are parted by blanks, rows by `/`, `-` is an empty one; a name without a package is
/// one of this package's.
struct Craft {
  CraftType type = CraftType::shaped;
  std::string_view cells{};  // none: nothing makes it
  int count = 1;
  std::string_view returns{};  // a tool that stays, or `USED=LEFT`
  double cooktime = 3;
};
constexpr Craft grid(std::string_view rows, int count = 1, std::string_view returns = {}) {
  return {CraftType::shaped, rows, count, returns};
}
constexpr Craft mix(std::string_view items, int count = 1, std::string_view returns = {}) {
  return {CraftType::shapeless, items, count, returns};
}
constexpr Craft cooked(std::string_view item, double seconds) { return {CraftType::cooking, item, 1, {}, seconds}; }
void register_recipe(Server& server, std::string_view name, const Craft& craft);

/// The woods of which boards, planks and shelves are made, as they stand in names, titles and textures.
struct Wood {
  std::string_view prefix, title, texture;
};
inline constexpr Wood kWoods[] = {
    {"", "", ""}, {"jungle", "Jungle ", "jungle_"}, {"aspen_", "Aspen ", "aspen_"}, {"pine_", "Pine ", "pine_"}};

/// The boxes of a row in a table.
class Boxes {
 public:
  constexpr Boxes(std::initializer_list<Box> boxes) {
    for (const Box& box : boxes) boxes_[count_++] = box;
  }
  constexpr const Box* begin() const { return boxes_.data(); }
  constexpr const Box* end() const { return boxes_.data() + count_; }

 private:
  std::array<Box, 8> boxes_{};
  size_t count_ = 0;
};

// ---- Pieces

/// A piece of furniture: an ordinary node, and what makes it one. The registrar adds groups, sounds, boxes and the
/// rest.
struct PieceDef {
  PieceDef();
  std::string name, type = "decoration", style = "modern", material;
  ItemDef node;  // looks and callbacks
  std::vector<Box> boxes;
  bool colorable = false, needs_room = true;
  Craft craft;
};
/// What the package reads of a registered piece.
struct Piece {
  bool colorable = false, needs_room = true;
};
void register_piece(Server& server, PieceDef piece);
/// Another state or shape of a piece: drops the piece, and can't be had by itself.
PieceDef twin(PieceDef piece, std::string_view name);
/// One that gives light.
PieceDef lit_twin(PieceDef piece, std::string_view name, int light);

/// A row of the catalogue.
struct PieceRow {
  std::string_view name, description, material, textures;  // one with `!` behind it takes no paint
  Boxes boxes;
  Craft craft{};
  struct Looks {
    std::string_view mesh{};  // none: as the name; `.b3d` unless said
    std::string_view alpha = "clip";
    std::string_view picture{};  // of the item; none: its mesh is drawn
    double scale = 0.5;
    bool colorable = false;
  } looks{};
};
PieceDef piece_of(const PieceRow& row);
/// A row for one of several materials or styles: each `{key}` in its texts is filled in.
class FilledRow : public PieceRow {
 public:
  FilledRow(const PieceRow& row, std::initializer_list<std::pair<std::string_view, std::string_view>> values);
  FilledRow(const FilledRow&) = delete;

 private:
  std::array<std::string, 6> texts_;
};
std::string mesh_file(std::string_view name);

struct SwapLight {
  std::string_view name;  // of the lamp when it is lit
  int light_level = 8;
  std::string_view sound_on = "furnex_light_on", sound_off = "furnex_light_off";
};
/// A lamp that a right click switches.
void register_light(Server& server, PieceDef piece, const SwapLight& swap_light);

/// Logs which items nothing makes. An exclusion is a part of a name, with `$` behind it an end.
void check_craft_recipes(Server& server, const std::vector<std::string_view>& exclusions);

// ---- Facing

/// The quarter turns that carry +z to an upright piece's front. Places of its parts are given with the front at +z.
constexpr int front_turn(int param2) { return (param2 + 2) % 4; }
inline Pos front_of(int turn) { return turn_facedir(Pos{0, 0, -1}, turn & 3); }
inline Pos right_of(int turn) { return turn_facedir(Pos{1, 0, 0}, turn & 3); }  // for who looks at its front
/// Whether a cell holds nothing that could be in the way; what isn't loaded counts as free.
bool is_free(const Server& server, Pos pos);
/// How many cells boxes reach out of their own, on each side.
std::pair<Pos, Pos> cells_around(const std::vector<Box>& boxes);
/// Whether a piece's boxes find free cells around it, turned like that, or as it stands there.
bool has_room(const Server& server, Pos pos, std::string_view name, std::optional<int> turn = {});

// ---- Colours and tools

/// By palette index; 0 is unpainted, too.
inline constexpr std::string_view kColors[] = {"white", "red", "blue", "yellow", "green", "cyan", "magenta", "grey"};
/// What param2 holds below the palette index.
constexpr int palette_step(ParamType2 type) { return type == ParamType2::colorwallmounted ? 8 : 32; }

enum class ToolSound { saw, steel_scissors, hammer, scraping };
/// Each player hears one at a time.
void play_tool(Server& server, const std::string& player, ToolSound sound);
void add_tool_sounds(Server& server);
/// The scraper has done its work once.
void wear_scraper(Server& server, Actor& user);

/// Neither blows nor blasts move it.
void make_steadfast(EntityDef& def);
/// Static data that is a list of an entity's fields.
std::string list_of(const Saved& fields);

/// An entity that is part of a piece, and goes when that does.
class Companion : public Entity {
 public:
  std::optional<Pos> pos = saved(pos, "pos");
  std::string name = saved(name, "name");

  void on_activate(const std::string& staticdata, double) override;
  void on_step(double dtime, const MoveResult&) final;

 protected:
  virtual void wake() {}
  virtual void work() {}  // each step
};
/// It comes with the piece, and after a blow when it's missing.
void add_companion(Server& server, ItemDef& node, std::string_view entity);

// ---- Taps

/// Water that runs out of a piece. Places and directions have the front at +z.
struct Tap {
  Vec3 min_pos, max_pos;
  int amount = 80;
  double velocity = 2;
  Vec3 direction = {0, -1, 0};
  std::string_view sound = "furnex_tap";
  bool check_for_sink = true;  // a node of group `sink` has to be one or two below
};
void add_tap(Server& server, ItemDef& node, const Tap& tap);

}  // namespace furnex
