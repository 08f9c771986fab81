// Particles, as packages ask for them, and the pieces that fly where somebody digs.
#include <cmath>
#include <set>

#include "web/bodies/models.h"
#include "web/paint/palette.h"
#include "web/paint/pictures.h"
#include "web/subject.h"

namespace web {
namespace {

// Sends one viewer's page the particles around him: spawners that packages ask for, a dragon's
// breath, gun smoke, pieces from digging, dust and bubbles. Requests for spawners arrive from
// outside, while the regular call to show finds the rest by comparing the world with what was
// remembered at an earlier call. Whatever flies goes through tell, which writes a ParticleDef as
// JSON. Spawners without an end are remembered by id, so that they can be started and stopped as
// the viewer moves about.
constexpr double kFar = 48, kPiecesFar = 20;
constexpr double kGlance = 0.15;
constexpr double kLook = 1;      // between two looks for spawners without an end that one has come near to
constexpr double kRuns = 3.6;    // nodes a second from which on feet raise dust
constexpr double kBreath = 1.2;  // between two bubbles of one who is under water
constexpr double kRises = 0.9;   // how fast these are
constexpr int kMostPuffs = 2;    // at a glance
constexpr int kShining = 0xff;   // in place of the light around

// Flat, with the lower corner first: a range from {1, 2, 3} to {4, 5, 6} becomes 1, 2, 3, 4, 5, 6.
json both(const Range3& range) {
  json six = json::array();
  for (const Vec3& v : {range.min, range.max})
    for (int axis = 0; axis < 3; ++axis) six.push_back(rounded(v[axis], 100));
  return six;
}
/// `more`: what they look like, and whatever else the page shall know.
void tell(const Viewer& viewer, const ParticleDef& def, int light, const json& more) {
  json news{{"amount", def.amount},
            {"time", def.time},
            {"pos", both(def.pos)},
            {"velocity", both(def.velocity)},
            {"acceleration", both(def.acceleration)},
            {"life", {def.min_life, def.max_life}},
            {"size", {def.min_size, def.max_size}},
            {"light", light}};
  // Comes last, so a key in `more` replaces one of the same name from above.
  news.update(more);
  viewer.tell({{"particles", news}});
}

// The timers, the streams and the remembered positions all belong to a single viewer. Were one
// object shown to two viewers, its timers would run twice as fast and each would miss streams
// already noted for the other.
class Effects final : public Subject {
 public:
  explicit Effects(Shared& shared) : shared_(shared) {}

  void particles(const Viewer& viewer, int id, const ParticleDef& def) override {
    // An attached spawner is judged by where its object is now, a free one by the middle of its
    // range.
    const Vec3 at = def.attached ? def.attached.pos() : (def.pos.min + def.pos.max) / 2;
    // Must come before the id is noted in streams_: a spawner without an end that is too far away
    // stays unknown here, so come_and_go can try it again later.
    if (distance(at, viewer.player.ref().pos()) > kFar) return;
    if (def.source && !def.source.is_player()) return breath(viewer, def);
    json more;
    if (id) more["id"] = id;
    // Only what has an id and no end is noted. Other spawners run out by themselves on the page.
    if (id && def.time <= 0) streams_.insert(id);
    if (def.attached) more["on"] = def.attached.id();
    if (const ItemDef* const node = def.node.empty() ? nullptr : shared_.server.content.find(def.node)) {
      more["picture"] = picture_of(*node);
      more["piece"] = true;
    } else {
      // Without a sheet this is npos, and substr then takes the whole name. With one, the name is
      // cut before the modifier and the page is told to show a piece.
      const size_t sheet = def.texture.find("^[sheet:");  // a piece of it
      more["picture"] = shared_.pictures.number(def.texture.substr(0, sheet), def.animation.has_value());
      if (sheet != def.texture.npos) more["piece"] = true;
      if (def.animation) more["turn"] = def.animation->length;
    }
    // The height of the ground is looked up once, under the spawner's centre, and holds for all
    // its particles.
    if (def.collision) {
      more["ground"] = ground(at);
      more["ends"] = def.collision_removal;
    }
    const Player* const shooter = def.source.player();
    // For a player's shot, shot() has already sent the flash when the smoke it returns is sent
    // here.
    tell(viewer, shooter ? shot(viewer, *shooter, def) : def,
         def.glow > 0 ? kShining : light_around(shared_.server.world, at), more);
  }
  void particles_stop(const Viewer& viewer, int id) override {
    streams_.erase(id);
    viewer.tell({{"particles_stop", id}});
  }

  void show(const Viewer& viewer, double dtime) override {
    // The timer runs down at each call, and this is true about every 0.15 s. It is set anew rather
    // than added to, so a long pause is not followed by a burst of looks.
    const bool looks_about = (glance_ -= dtime) <= 0;
    if (looks_about) glance_ = kGlance;
    // One's own digging is checked at each call, so that the burst of a broken node is not held
    // back until the next glance. `some` limits the few pieces in between to glances.
    pieces(viewer, viewer.player, looks_about);
    if (!looks_about) return;
    for (Player* const other : viewer.server.get_connected_players())
      if (other != &viewer.player && distance(other->ref().pos(), viewer.player.ref().pos()) < kPiecesFar)
        pieces(viewer, *other, true);
    puff(viewer);
    // Reached once a glance, hence less by kGlance and not by dtime.
    if ((look_ -= kGlance) > 0) return;
    look_ = kLook;
    come_and_go(viewer);
  }

 private:
  /// What a dragon breathes is a stream without gaps, which widens and cools on its way, up to the first wall.
  void breath(const Viewer& viewer, const ParticleDef& def) {
    // The first row is fire, the second ice; in each, the pictures follow a particle from its
    // youngest age to its oldest.
    static constexpr std::string_view kAges[2][5] = {
        {"wyrmhold_fire_particle.png^[colorize:#fff4c0:210", "wyrmhold_fire_particle.png^[colorize:#ffd24c:170",
         "wyrmhold_fire_particle.png", "wyrmhold_fire_particle.png^[colorize:#c83c14:180",
         "tnt_smoke.png^[colorize:#4a3c38:190"},
        {"tnt_smoke.png^[colorize:#ffffff:230", "wyrmhold_ice_particle_1.png", "tnt_smoke.png^[colorize:#e4f6ff:220",
         "tnt_smoke.png^[colorize:#b8e0f6:220", "wyrmhold_ice_particle_1.png"}};
    constexpr double kReach = 32, kLasts = 0.4;  // nodes, and seconds until the next
    const Vec3 mouth = def.pos.min;
    double reach = kReach;
    // Plants and other nodes that are neither walkable nor liquid let the breath through; the
    // first other one shortens its reach. If nothing is hit, the full 32 nodes remain.
    for (const RayHit& hit : viewer.server.cast_ray(mouth, mouth + normalize(def.velocity.min) * kReach, false, true)) {
      const NodeTraits& node = viewer.server.world.traits(hit.pointed.under);
      if (!node.walkable && !node.liquid) continue;
      reach = hit.distance;
      break;
    }
    // Half the length of the sum is the mean speed, so this is distance by speed. With both
    // velocities 16 nodes a second straight ahead, 32 nodes take 32 / 32 * 2 = 2 s, and a wall
    // after 8 nodes makes it 0.5 s.
    const double life = reach / length(def.velocity.min + def.velocity.max) * 2;
    // The position is relative to the source, because the message ties the particles to it by
    // "on". The source's own velocity is added to that of the particles below.
    const Vec3 own = def.source.velocity(), from = mouth - own * 0.25 - def.source.pos();
    const Vec3 aside{0.1, 0.1, 0.1}, spread{3, 3, 3};
    json ages = json::array();
    for (const std::string_view age : kAges[tells(def.texture, "ice")])
      ages.push_back(shared_.pictures.number(std::string(age)));
    tell(viewer,
         {.amount = 24,
          .time = kLasts,
          .pos = {from - aside, from + aside},
          .velocity = {def.velocity.min + own - spread, def.velocity.max + own + spread},
          .acceleration = {{-2, 0, -2}, {2, 6, 2}},
          .min_life = life * 0.7,
          .max_life = life * 1.1,
          .min_size = def.min_size,
          .max_size = def.max_size * 1.5},
         kShining, {{"on", def.source.id()}, {"mouth", true}, {"ages", ages}});
  }
  /// A gun smokes at its muzzle, not in the eye of who aims, flashes, and kicks.
  ParticleDef shot(const Viewer& viewer, const Player& shooter, ParticleDef smoke) {
    // The shooter himself gets a muzzle farther to the right and lower, and smaller smoke and
    // flash, since they are right before his eyes.
    const bool own = &shooter == &viewer.player;
    const Vec3 ahead = shooter.look_dir(), right = normalize(cross({0, 1, 0}, ahead));
    const Vec3 muzzle = ahead + right * (own ? 0.5 : 0.25) - Vec3{0, own ? 0.33 : 0.1, 0};
    smoke.pos = {smoke.pos.min + muzzle, smoke.pos.max + muzzle};
    if (own) {
      smoke.min_size *= 0.4;
      smoke.max_size *= 0.5;
    }
    // The flash is a message of its own, lasting 0.05 s. The smoke is handed back for the caller
    // to send.
    tell(viewer,
         {.pos = smoke.pos,
          .min_life = 0.05,
          .max_life = 0.05,
          .min_size = own ? 1.6 : 4.0,
          .max_size = own ? 2.0 : 5.0},
         kShining, {{"picture", shared_.pictures.number("tnt_boom.png")}});
    if (own) viewer.tell({{"kick", true}});
    return smoke;
  }

  /// What goes on without an end is told to whoever comes near, and stops for those who go.
  void come_and_go(const Viewer& viewer) {
    // Starts below 44 nodes and stops beyond 52, so one who walks to and fro at the border does
    // not switch a stream on and off. particles() checks the distance itself and may still
    // decline; then the id stays unnoted and the next look tries again.
    for (const auto& [id, def] : viewer.server.endless_spawners()) {
      if (!def.player.empty() && def.player != viewer.player.name()) continue;
      const Vec3 at = def.attached ? def.attached.pos() : def.pos.min;
      const double away = distance(at, viewer.player.ref().pos());
      if (away < kFar - 4 && !streams_.contains(id)) particles(viewer, id, def);
      if (away > kFar + 4 && streams_.contains(id)) particles_stop(viewer, id);
    }
  }

  /// Dust from running feet, and the breath of those under water.
  void puff(const Viewer& viewer) {
    const Vec3 here = viewer.player.ref().pos(), reach{kPiecesFar, kPiecesFar, kPiecesFar};
    const World& world = viewer.server.world;
    // Bubbles and dust share this allowance, in the order in which the objects are visited.
    int left = kMostPuffs;
    std::map<int, Moving> near;
    viewer.server.objects.visit(here - reach, here + reach, [&](Object& object) {
      const ObjectProperties& is = shown(object);
      if (!object.player && (is.visual != "mesh" || !is.physical)) return;
      // Works on the copy in `near`. Replacing moving_ with it at the end forgets whatever is out
      // of reach by then.
      Moving& now = near[object.id] = moving_[object.id];
      const Vec3 way = object.pos - std::exchange(now.last, object.pos);
      // Way since the last glance, by its length: 0.6 nodes in 0.15 s are 4 nodes a second, enough
      // for dust. The upper limit of 30 below keeps out leaps from place to place.
      const double high = is.collisionbox.y2, speed = std::hypot(way.x, way.z) / kGlance;
      const Vec3 mouth = object.pos + Vec3{0, object.player ? is.eye_height - 0.1 : high * 0.8, 0};
      const bool dives = high > 0.3 && world.def(round_pos(mouth)) && world.def(round_pos(mouth))->groups["water"] > 0;
      if (dives) {
        // If the allowance is used up, breath stays at or below zero, so this one may have its
        // turn at the next glance.
        if ((now.breath -= kGlance) > 0 || left <= 0) return;
        // not all at once
        now.breath = kBreath * (0.7 + object.id % 7 * 0.1);
        // By the id, the pause lies between 1.2 * 0.7 = 0.84 s and 1.2 * 1.3 = 1.56 s.
        --left;
        // One's own rise before one's eyes, small.
        const bool own = object.player == &viewer.player;
        const double yaw = object.player ? object.player->look_yaw : object.rotation.y;
        bubble(viewer,
               mouth +
                   yaw_dir(yaw) * (own             ? 0.8
                                   : object.player ? 0.3
                                                   : is.collisionbox.x2) -
                   Vec3{0, own ? 0.4 : 0, 0},
               own ? 0.4 : 1);
      } else if (object.player != &viewer.player && speed > kRuns && speed < 30 && std::abs(way.y) < 0.05 &&
                 !object.parent && left > 0) {
        // A little below the feet, to find the node stood upon rather than the one stood in. Its
        // look gives the dust its picture.
        const Pos ground = round_pos(object.pos - Vec3{0, 0.1, 0});
        if (!world.traits(ground).walkable) return;
        --left;
        fly(viewer, {ground, world.cell(ground).id}, 2,
            {object.pos - Vec3{0.2, 0, 0.2}, object.pos + Vec3{0.2, 0.1, 0.2}}, 0.5);
      }
    });
    moving_ = std::move(near);
  }
  /// Up to the surface, and no farther.
  void bubble(const Viewer& viewer, Vec3 at, double size) {
    const World& world = viewer.server.world;
    Pos top = round_pos(at);
    while (top.y < at.y + 3 && world.def(up(top)) && world.def(up(top))->is_liquid()) ++top.y;
    // The fastest bubble covers just the way to near the top of the highest liquid node. From y =
    // 5 with the top node at 6 that is 1.4 / 0.9, about 1.6 s. The search above ends some three
    // nodes up.
    const double life = (top.y + 0.4 - at.y) / kRises;
    // Less than 0.18 nodes of water above: not worth a bubble.
    if (life < 0.2) return;
    tell(viewer,
         {.amount = 3,
          .time = 0.4,
          .pos = {at - Vec3{0.1, 0.1, 0.1}, at + Vec3{0.1, 0.05, 0.1}},
          .velocity = {{-0.1, kRises * 0.8, -0.1}, {0.1, kRises, 0.1}},
          .min_life = life * 0.7,
          .max_life = life,
          .min_size = 0.4 * size,
          .max_size = 1.1 * size},
         light_around(world, at), {{"picture", shared_.pictures.number("bubble_particle.png")}});
  }

  struct Moving {
    Vec3 last;
    double breath = 0;
  };
  // The node's id is kept because the world no longer has it once the node is broken.
  struct Digging {
    Pos pos;
    ContentId node = kAir;
  };
  /// A few fly while somebody digs, and many when the node breaks.
  void pieces(const Viewer& viewer, const Player& digger, bool some) {
    const auto digs = viewer.server.clients().digging(digger);
    const auto known = digs_.find(digger.name());
    // Keeps players who do not dig from getting an entry.
    if (!digs && known == digs_.end()) return;
    Digging& before = digs_[digger.name()];
    const World& world = viewer.server.world;
    // The digger has stopped or turned to another node. If the old place now holds something else,
    // the node broke and many pieces fly; if it is unchanged, he just gave up. This has to happen
    // before `before` is overwritten below.
    if (before.node != kAir && (!digs || digs->first != before.pos)) {
      if (world.cell(before.pos).id != before.node) fly(viewer, before, 14, around(before.pos, 0.45));
      before.node = kAir;
    }
    if (!digs) return void(digs_.erase(digger.name()));
    before = {digs->first, world.cell(digs->first).id};
    // 0.55 reaches slightly beyond the node's faces, at 0.5, so that some pieces start outside the
    // solid node. The burst above uses 0.45, within the space of the broken one.
    if (some && before.node != kAir) fly(viewer, before, 2, around(before.pos, 0.55));
  }
  static Range3 around(Vec3 middle, double reach) {
    return {middle - Vec3{reach, reach, reach}, middle + Vec3{reach, reach, reach}};
  }
  // `fast` scales the starting speed only, not the fall: running dust passes 0.5 and stays lower
  // than pieces from digging.
  void fly(const Viewer& viewer, const Digging& dug, int amount, const Range3& from, double fast = 1) {
    const ItemDef& def = shared_.server.content.node(dug.node);
    if (def.drawtype == DrawType::airlike || def.tiles.empty()) return;
    const Vec3 middle = (from.min + from.max) / 2;
    tell(viewer,
         {.amount = amount,
          .pos = from,
          .velocity = {Vec3{-1.2, 0.3, -1.2} * fast, Vec3{1.2, 2.4, 1.2} * fast},
          .acceleration = {{0, -9, 0}, {0, -9, 0}},
          .min_life = 0.4,
          .max_life = 0.9,
          .min_size = 0.7,
          .max_size = 1.3},
         light_around(shared_.server.world, middle),
         {{"picture", picture_of(def)}, {"piece", true}, {"ground", ground(middle)}});
  }

  uint16_t picture_of(const ItemDef& node) {
    if (node.tiles.empty()) return shared_.pictures.number("");
    // The third tile, or the last if there are fewer: with one tile index 0, with two index 1.
    const auto& tile = node.tiles[std::min<size_t>(2, node.tiles.size() - 1)];
    return shared_.pictures.number(tile.name, tile.animation.has_value());
  }
  /// Where what falls from there comes to lie.
  double ground(Vec3 at) const {
    const World& world = shared_.server.world;
    Pos cell = round_pos(at);
    // Looks down twelve nodes at most, so a deep shaft costs no long search; without a floor, the
    // height at that limit is given.
    const int lowest = cell.y - 12;
    while (cell.y > lowest && !shared_.server.content.traits(world.cell(cell + Pos{0, -1, 0}).id).walkable) --cell.y;
    // Nodes reach half a node around their whole-numbered centre. From y = 10 with a floor node at
    // 7 the search ends at 8 and gives 7.5, the floor's upper face.
    return cell.y - 0.5;
  }

  Shared& shared_;
  std::map<std::string, Digging, std::less<>> digs_;  // by player
  std::map<int, Moving> moving_;                      // by the object's id
  // Kept in step with the page: an id goes in when its stream is told and out when its stop is.
  std::set<int> streams_;                             // spawners without an end that he sees
  double glance_ = 0, look_ = 0;
};

}  // namespace

std::unique_ptr<Subject> see_effects(Shared& shared) { return std::make_unique<Effects>(shared); }

}  // namespace web
