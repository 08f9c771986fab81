// Particles, as packages ask for them, the pieces that fly where somebody digs, and what one holds in the hand.
#include <cmath>

#include "engine/world/light.h"
#include "web/models.h"
#include "web/pictures.h"
#include "web/subject.h"

namespace web {
namespace {

// In nodes: how far away particles are told, and how far the pieces from other players' digging.
constexpr double kFar = 48, kPiecesFar = 20;
// Seconds between two looks at the hand and at other players.
constexpr double kGlance = 0.15;

// Flattens a range to six numbers, the three of min and then those of max, rounded to hundredths:
// 1.237 becomes 1.24.
json both(const Range3& range) {
  json six = json::array();
  for (const Vec3& v : {range.min, range.max})
    for (int axis = 0; axis < 3; ++axis) six.push_back(std::round(v[axis] * 100) / 100);
  return six;
}

class Effects final : public Subject {
 public:
  explicit Effects(Shared& shared) : shared_(shared) {}

  void particles(const Viewer& viewer, int id, const ParticleDef& def) override {
    // Distance, light and ground are all reckoned from this one point, once for each call, even if
    // the particles move on with an object.
    const Vec3 at = def.attached ? def.attached.pos() : (def.pos.min + def.pos.max) / 2;
    if (length(at - viewer.player.ref().pos()) > kFar) return;
    json told{{"amount", def.amount},
              {"time", def.time},
              {"pos", both(def.pos)},
              {"velocity", both(def.velocity)},
              {"acceleration", both(def.acceleration)},
              {"life", {def.min_life, def.max_life}},
              {"size", {def.min_size, def.max_size}},
              {"light", def.glow > 0 ? 0xff : light(at)}};
    // An id of 0 is left out, so the page has nothing by which a later particles_stop could name
    // these particles.
    if (id) told["id"] = id;
    if (def.attached) told["on"] = def.attached.id();
    // A node that is empty or unknown falls back to the texture.
    if (const ItemDef* const node = def.node.empty() ? nullptr : shared_.server.content.find(def.node)) {
      told["picture"] = picture_of(*node), told["piece"] = true;
    } else {
      told["picture"] = shared_.pictures.number(def.texture, def.animation.has_value());
      if (def.animation) told["turn"] = def.animation->length;
    }
    if (def.collision) told["ground"] = ground(at), told["ends"] = def.collision_removal;
    viewer.tell({{"particles", told}});
  }
  void particles_stop(const Viewer& viewer, int id) override { viewer.tell({{"particles_stop", id}}); }

  void show(const Viewer& viewer, double dtime) override {
    const bool looks_about = (glance_ -= dtime) <= 0;
    if (looks_about) glance_ = kGlance;
    // One's own digging is checked at each call, so that a break shows at once; that of others
    // waits for the next glance.
    pieces(viewer, viewer.player, looks_about);
    if (!looks_about) return;
    hold(viewer);
    for (Player* const other : viewer.server.get_connected_players())
      if (other != &viewer.player && length(other->ref().pos() - viewer.player.ref().pos()) < kPiecesFar)
        pieces(viewer, *other, true);
  }

 private:
  struct Digging {
    Pos pos;
    ContentId node = kAir;
  };
  /// The thing in his hand, and the light that falls on it.
  void hold(const Viewer& viewer) {
    const int thing = shared_.models.of_item(viewer.player.wielded_item().name());
    const Vec3 eye = viewer.player.ref().pos() + Vec3{0, viewer.player.properties().eye_height, 0};
    const int lit = light(eye);
    // Starts as -1 and 0, so an empty hand in full darkness isn't told at first.
    if (thing == thing_ && lit == lit_) return;
    // The model goes out before the message that names it by number. A change of light alone
    // doesn't send it again.
    if (thing != thing_ && thing >= 0) viewer.send(shared_.models.message(thing), true);
    thing_ = thing, lit_ = lit;
    viewer.tell({{"holds", {{"thing", thing}, {"light", lit}}}});
  }

  /// A few fly while somebody digs, and many when the node breaks.
  void pieces(const Viewer& viewer, const Player& digger, bool some) {
    const auto digs = viewer.server.clients().digging(digger);
    const auto known = digs_.find(digger.name());
    // Leaves before operator[] below would make an entry for somebody who isn't digging.
    if (!digs && known == digs_.end()) return;
    Digging& before = digs_[digger.name()];
    const World& world = viewer.server.world;
    // He has stopped or moved on to another node. If the cell now holds something else, the old
    // node broke and 14 pieces fly; if it is unchanged, he merely let go. This has to come before
    // the record is overwritten.
    if (before.node != kAir && (!digs || digs->first != before.pos)) {
      if (world.cell(before.pos).id != before.node) fly(viewer, before, 14, 0.45);
      before.node = kAir;
    }
    // The reference before points into the map, so nothing may use it after the erase.
    if (!digs) return void(digs_.erase(digger.name()));
    before = {digs->first, world.cell(digs->first).id};
    // A node's faces are 0.5 from its middle: 0.55 here lets pieces start just outside it, while
    // 0.45 above keeps those of a broken node within its old space.
    if (some && before.node != kAir) fly(viewer, before, 2, 0.55);
  }
  void fly(const Viewer& viewer, const Digging& dug, int amount, double reach) {
    const ItemDef& def = shared_.server.content.node(dug.node);
    if (def.drawtype == DrawType::airlike || def.tiles.empty()) return;
    const Vec3 side{reach, reach, reach}, middle(dug.pos);
    // Sent without an id, as these pieces end by their short life.
    viewer.tell({{"particles",
                  {{"amount", amount},
                   {"time", 0},
                   {"pos", both({middle - side, middle + side})},
                   {"velocity", both({{-1.2, 0.3, -1.2}, {1.2, 2.4, 1.2}})},
                   {"acceleration", both({{0, -9, 0}, {0, -9, 0}})},
                   {"life", {0.4, 0.9}},
                   {"size", {0.7, 1.3}},
                   {"light", light(middle)},
                   {"picture", picture_of(def)},
                   {"piece", true},
                   {"ground", ground(middle)}}}});
  }

  uint16_t picture_of(const ItemDef& node) {
    // Without this, size() - 1 below would wrap round to a huge number.
    if (node.tiles.empty()) return shared_.pictures.number("");
    // Takes tile 2, a side, or the last one where there are fewer: one tile gives index 0, six
    // give 2.
    const auto& tile = node.tiles[std::min<size_t>(2, node.tiles.size() - 1)];
    return shared_.pictures.number(tile.name, tile.animation.has_value());
  }
  /// Of the lightest cell there or beside it, as on quads.
  int light(Vec3 at) const {
    int sun = 0, lamps = 0;
    // The cell below isn't asked. Sun and lamps each take their own maximum, so the two may come
    // from different cells.
    for (const Pos& beside : {Pos{0, 0, 0}, {0, 1, 0}, {1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}}) {
      const Cell cell = shared_.server.world.cell(round_pos(at) + beside);
      if (!shared_.server.content.traits(cell.id).light) continue;
      sun = std::max(sun, sun_part(cell.param1)), lamps = std::max(lamps, lamp_part(cell.param1));
    }
    // Sun in the low four bits, lamps above them: sun 15 and lamps 3 give 63. Glowing particles
    // get 0xff, the most of both.
    return sun | lamps << 4;
  }
  /// Where what falls from there comes to lie.
  double ground(Vec3 at) const {
    const World& world = shared_.server.world;
    Pos cell = round_pos(at);
    // Goes down at most 12 cells, which bounds the work over a chasm. From y 5 above a floor node
    // at 0 it stops in cell 1 and answers 0.5, the top of the floor; with no floor it answers
    // -7.5.
    const int lowest = cell.y - 12;
    while (cell.y > lowest && !shared_.server.content.traits(world.cell(cell + Pos{0, -1, 0}).id).walkable) --cell.y;
    return cell.y - 0.5;
  }

  Shared& shared_;
  // std::less<> allows a search by other string types without making a std::string. An entry lasts
  // while its player digs.
  std::map<std::string, Digging, std::less<>> digs_;  // by player
  double glance_ = 0;
  int thing_ = -1, lit_ = 0;  // as told last
};

}  // namespace

std::unique_ptr<Subject> see_effects(Shared& shared) { return std::make_unique<Effects>(shared); }

}  // namespace web
