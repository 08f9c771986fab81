#pragma once
// Compartments: what pieces hold, who may get at it, and the drawers and doors in front of it.
#include "furnex/decor_api/decor.h"

namespace furnex {

enum class Opening { none, drawer, door, doors };  // none: the piece itself is clicked
enum class Side { right, left, up, down };         // where a door's hinges are
enum class Holds { storage, trash, cooker };

/// A compartment as tables tell it. Its part's place is counted from the piece's middle, with the front at +z.
struct Shelf {
  Opening opening = Opening::none;
  std::string_view part{};  // the entity of the drawer or door, which shows it
  Vec3 pos{}, pos2{};       // pos2: of the second, mirrored door
  int w = 1, h = 1;         // slots
  Holds holds = Holds::storage;
  Side side = Side::right;
  double length = 0.5;  // of a drawer, which comes out by two thirds of it
  double vel = 30;      // of a door, in degrees a second, and how much faster it gets with each step
  double acc = 1;
  std::string_view sound{};  // before `_open` and `_close`
  double turn = 0;           // of the part about the vertical, in radians
  Vec3 visual_size_adds{};
};
/// All that a piece has. A lit cooker is the same piece as the dark one, and has its common name.
struct Shelves {
  std::string common_name;
  std::vector<Shelf> list;
  std::string base_texture{};  // in place of the parts' first one
};
void add_shelves(Server& server, PieceDef& piece, Shelves shelves);

/// The entity of drawers and doors; its box is that of a closed one whose front is at +z.
struct ShelfPartRow {
  std::string_view name;  // without `modern:`
  std::string_view mesh;
  Names textures;
  Box box;
  bool use_texture_alpha = true, backface_culling = false;
};
void register_shelf_part(Server& server, const ShelfPartRow& row);

/// Who has locked a compartment, and who else may use it.
struct Lock {
  std::string owner{};  // "": nobody, it is open to all
  std::vector<std::string> share{};
};
/// Owner and share group in words.
std::string build_infotext(const Furnex& furnex, const Lock& lock);

class ShelfPart;
/// All drawers and doors of a piece.
std::vector<ShelfPart*> parts_of(const Server& server, Pos pos);

/// One compartment of a piece in the world. Contents, lock and what cooks in it are kept in the node's metadata alone.
/// Players reach in through an inventory that shows the same, and each change of a slot is written at once.
class Compartment {
 public:
  /// `was`: of a piece that has stood there.
  Compartment(Server& server, Pos pos, int index, const Shelves* was = nullptr);
  /// The piece stands there, is loaded, and has such a compartment.
  explicit operator bool() const { return shelf; }

  /// By slot; null when they can't be read: then it stays shut. What an older world has kept as a text moves into
  /// slots.
  const std::vector<ItemStack>* contents() const;
  void set_contents(const std::vector<ItemStack>& stacks);
  std::optional<Lock> lock() const;
  void set_lock(const Lock& lock);
  /// Whether somebody may use it now, from where they are.
  bool admits(Actor* who) const;
  /// Takes in what a door of an older world has kept, unless another one has done so.
  void take_over(const Value& contents, const Value& lock, const Value& job);
  /// Nobody else holds what was in it from here on.
  std::vector<ItemStack> take_out();

  /// Its inventory (`inv`), the list in it (`list`) and its form (`fs`).
  std::string name(std::string_view kind) const;
  /// Makes the inventory through which players reach in.
  void make_inventory() const;

  void show_to(Player& player, bool sharing = false) const;
  /// Sets its drawer or doors going: 1 opens, -1 closes.
  void swing(int dir) const;
  std::vector<ShelfPart*> parts() const;

  /// Cooks on for so long. `begin`: something was put in.
  void cook(double dtime, bool begin = false);
  bool cooks() const { return !text("cook_info").empty(); }
  /// After the piece was away: hums on, or goes dark when nothing cooks in it.
  bool resume_cooking() const;
  double percent() const;  // cooked
  void hush() const;

  Server& server;
  Pos pos;
  int index;
  const Shelves* shelves = nullptr;
  const Shelf* shelf = nullptr;

 private:
  std::string key(std::string_view name) const;
  const std::string& text(std::string_view name) const;
  void set_text(std::string_view name, std::string_view text) const;
  /// Slots that nobody has filled yet, or an older world's, are made.
  Inventory& slots() const;
  void changed(const Inventory& inventory, std::initializer_list<int> where, Actor* who, bool put);
  void end_cooking();
  void hum() const;
  void become(std::string_view state) const;
  void refresh_forms() const;
};

/// A drawer or door of a piece. What lies behind it belongs to the piece; in older worlds it was kept here.
class ShelfPart : public Entity {
 public:
  void on_activate(const std::string& staticdata, double) override;
  void on_step(double dtime, const MoveResult&) override;
  std::string get_staticdata() const override;
  void on_deactivate(bool removal) override;
  void on_rightclick(Actor& clicker) override;

  Compartment compartment() const { return {*server, connected_to.pos, shelf_data_i}; }
  void swing(int towards, const Shelf& shelf);

  struct Owner : Saved {
    std::string name = saved(name, "name");
    Pos pos = saved(pos, "pos");
  };
  // Stored as a list in this order.
  Owner connected_to = saved(connected_to, "connected_to");
  int dir = saved(dir, "dir");  // 1 opening, -1 closing
  int shelf_data_i = saved(shelf_data_i, "shelf_data_i", 1);
  Value inv_list = saved(inv_list, "inv_list");
  Value start_v = saved(start_v, "start_v"), end_v = saved(end_v, "end_v");  // a drawer's places, a door's angles
  bool is_flip_x_scale = saved(is_flip_x_scale, "is_flip_x_scale");          // the second, mirrored door
  bool rotate_x = saved(rotate_x, "rotate_x");                               // turns about its horizontal axis
  Value cook_info = saved(cook_info, "cook_info"), lock_info = saved(lock_info, "lock_info");
  bool cooks = false;

 private:
  const Shelves* made_for() const;
  bool is_its_piece() const;
  void leave();
  void settle();
  void take_its_place(const Shelf& shelf);
  void move(double dtime, const Shelf& shelf);

  ContentId piece_ = kIgnore;  // the node that it was last seen to belong to
  bool settled_ = false;
  double step_c = 0;
};

/// One step of an eased swing, which gets faster with each; true when it has arrived, exactly at its end.
bool smooth_rotate_step(double& angle, double target, double& step_c, double vel, double acc, double dtime);

/// The form that shows a compartment, and the one for its share group.
std::string build_main_form(const Compartment& here, const Player& player);
std::string build_share_form(const Server& server, const std::vector<std::string>& members);
/// What players have open closes when they leave it, or the game.
void close_shelf(Server& server, const Player& player);
void add_shelf_forms(Server& server);

}  // namespace furnex
