#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/engine.h"
#include "web/bodies/species.h"
#include "web/land/mesh.h"

namespace web {

/// How the page moves a part of a body: pose.js. On which side it is it knows from its pivot.
enum class Role : int32_t {
  still,
  trunk,    // what everything hangs on
  upright,  // the trunk of a bird that stands so, and lies down to fly or to swim
  neck,     // a joint of a long one; the last is the head's
  head,
  jaw,  // opens when somebody calls
  leg,
  shin,  // of a leg that has a knee
  arm,
  wing,       // folded along the side until it flies
  wide_wing,  // of bats and dragons, up to a joint
  wing_tip,   // and beyond it, folded above the back
  whirs,      // an insect's wing
  fin,
  sail,  // a ray's, with which it swims
  tail,
  cape,
  wave,      // a piece of something that winds
  faces,     // turns to whoever looks
  flickers,  // fire
  spins,     // a fan
  hinged,    // a door in front of its compartment
  swings,    // a pendulum, while its clock goes
  tells,     // a piece of a dial: seven for each digit, from the left and from the top down, then the colon's
  // Places without a form of their own.
  seat,
  hand,
  top,  // of the head: a name floats above it
};

/// A piece that moves as one. Its quads are told from its pivot.
struct Limb {
  int parent = -1;
  Role role{};
  Vec3 pivot;        // from the body's place, as it stands still
  double phase = 0;  // of its stride, in turns: legs, and what winds
  std::vector<Quad> quads{};
};
using Model = std::vector<Limb>;

/// A picture with its tint, and a `Look`.
struct Coat {
  uint16_t picture = 0, tint = 0xffff;
  uint8_t look = 0;
  bool is_shaded = false;  // its picture's upper part is for the back, the lower one for the belly
};

/// Builds a model of boxes. All places are told from where the body stands; it looks north.
class Sculptor {
 public:
  /// `size`: how long a whole picture is on it.
  Sculptor(Pictures& pictures, double size) : pictures_(pictures), size_(size) {}
  /// What follows belongs to this part. The trunk is the first one's role as a rule.
  int part(Role role, Vec3 pivot, int parent = 0, double phase = 0);
  void go_on(int part) { now_ = part; }
  /// One of the patterns of coats.cpp in two colours, 0xrrggbb.
  Coat coat(std::string_view pattern, uint32_t color, uint32_t other = 0);
  void box(Vec3 middle, Vec3 size, Coat coat) { block(middle, {size.x, 0, 0}, {0, size.y, 0}, {0, 0, size.z}, coat); }
  /// From one place to another, so wide and so thick.
  void beam(Vec3 from, Vec3 to, double wide, double high, Coat coat);
  /// A leaning box: its edges. `whole`: each face shows its whole picture.
  void block(Vec3 middle, Vec3 x, Vec3 y, Vec3 z, Coat coat, bool whole = false);
  /// One flat piece that is seen from both sides.
  void sheet(Vec3 at, Vec3 right, Vec3 up, Coat coat);
  /// The same on the left and on the right: `each` gets 1 and -1.
  template <class Each>
  void pair(const Each& each) {
    each(1.0);
    each(-1.0);
  }
  Model model;

 private:
  void quad(Vec3 at, Vec3 right, Vec3 up, const uint8_t (&part)[4], Coat coat, uint8_t shadow);
  Pictures& pictures_;
  double size_;
  int now_ = 0;
};

/// An object's properties, to look at.
inline const ObjectProperties& shown(const Object& object) { return const_cast<Object&>(object).properties(); }

/// Animals, people, dragons.
Model sculpt_creature(const Species& species, std::string_view texture, Pictures& pictures);
/// How far in front of its place a drawer or a door ends when it is shut.
double front_of(const Object& part);
/// Boats, carts, doors, shots, dropped things: by what their definition shows.
Model sculpt_thing(const Object& object, const Content& content, Pictures& pictures);
/// What one sees of a shot or a ray on its way.
Model sculpt_streak(std::string_view item, Pictures& pictures);
/// Furniture and the like as it stands about.
Model sculpt_piece(const ItemDef& def, Pictures& pictures);
/// An item as it lies about or is held, by its looks: nodes as small cubes, others as their picture with some
/// thickness.
Model sculpt_item(std::string_view looks, const Content& content, Pictures& pictures);
/// The arm that one sees of oneself when one holds nothing: ahead, from the sleeve to the fist.
Model sculpt_arm(Pictures& pictures);

/// All bodies that somebody has seen, each made once and numbered.
class Models {
 public:
  Models(const Content& content, Pictures& pictures) : content_(content), pictures_(pictures) {}
  /// -1: there is nothing to see.
  int of(const Object& object);
  int of_item(std::string_view looks);
  /// In somebody's hand, where food, lumps and books are smaller than tools.
  int of_held(std::string_view looks);
  int of_arm();
  /// How high above its feet one sits on a four-legged animal; 0 on all else. Over a dragon's neck one sees nothing.
  double back(const Object& object);
  /// What a form shows to somebody: himself, a creature or furniture, by the files that it names.
  int of_mesh(const Object& own, const std::string& mesh, const std::string& texture);
  /// As `Packet::model`.
  const std::string& message(int number) const { return messages_[size_t(number)]; }

 private:
  template <class Make>
  int numbered(std::string key, const Make& make);
  const Content& content_;
  Pictures& pictures_;
  std::unordered_map<std::string, int> numbers_;
  std::vector<std::string> messages_;
  std::vector<double> backs_;
};

struct Viewer;
/// Those that one page has been sent; it keeps them.
class SentModels {
 public:
  explicit SentModels(const Models& models) : models_(models) {}
  /// Before the page shows it to anybody. Answers its number again.
  int send(const Viewer& viewer, int number);

 private:
  const Models& models_;
  std::vector<bool> sent_;  // by number
};

/// What somebody is doing, as far as it shows.
struct Doing {
  enum Pose : uint8_t { stands, sits, lies, dies, eats, strikes, flies, swims } pose{};
  double health = 0;
  double turn = 0;             // radians that its model stands aside of its yaw
  double aside = 0, tilt = 0;  // and its head of that, or the door of a piece of furniture; up is positive
  bool calls = false;          // with its mouth open; a clock: it goes
  bool upright = false;        // an animal on its hind legs; one that lies hangs from its feet
  double climbs = 0;           // the whole of it, by so much
  double lift = 0;             // nodes that it is higher than its place
};
Doing doing(const Object& object);
/// Times its kind's usual size: the young are small.
Vec3 size_of(const Object& object);
/// The light on whoever stands there, as `Quad::light`.
int light_on(const World& world, Vec3 at);
/// The light on what may be within a node, as the pieces of one that is dug: it comes from all around.
int light_around(const World& world, Vec3 at);

}  // namespace web
