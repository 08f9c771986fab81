// What creatures, players and things look like, and where they are.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "furnex/furnex.h"
#include "gunvale/gunvale.h"
#include "web/bodies/models.h"
#include "web/subject.h"
#include "wyrmhold/wyrmhold.h"

namespace web {
namespace {

constexpr double kFar = 64, kFarThings = 32;  // nodes
constexpr double kPause = 0.1, kPlayersPause = 0.04;
constexpr double kFlash = 0.3;  // seconds that the hurt are red

/// Where one is, 16 bytes of a `Packet::places`, whose head names the cell that they are told from.
struct Place {
  uint32_t id;
  int16_t at[3];       // 256ths of a node
  uint8_t yaw;         // 256ths of a turn, as the next three
  int8_t aside;        // of its yaw: where its head looks
  int8_t pitch, roll;  // pitch is the head's, or the body's with `kTilted`
  uint8_t light;       // as `Quad::light`
  uint8_t doing;       // `Doing::Pose`, and the bits below
  bool operator==(const Place&) const = default;
};
static_assert(sizeof(Place) == 16);
constexpr uint8_t kCalls = 8, kHurt = 16, kInTheAir = 32, kSneaks = 64, kTilted = 128;

int64_t turned(double radians) { return std::llround(radians / (2 * std::numbers::pi) * 256); }

/// All that seldom changes.
struct Look {
  int model = -1;  // there is nothing to see
  Vec3 size{1, 1, 1};
  std::optional<bool> lies;
  bool glows = false, is_mine = false, sits = false, is_shot = false;
  std::string name, color;
  std::optional<int> on;        // what it hangs on; 0: who looks
  std::optional<double> faces;  // a seat that isn't seen
  int behind = 0;               // how many others who ride with it
  int holds = -1;
  bool operator==(const Look&) const = default;
};
json told(const Look& is) {
  json look{{"model", is.model}};
  if (is.size != Vec3{1, 1, 1}) look["size"] = {is.size.x, is.size.y, is.size.z};
  if (is.lies) look["lies"] = *is.lies;
  if (is.glows) look["glow"] = true;
  if (!is.name.empty()) look["name"] = is.name;
  if (!is.color.empty()) look["color"] = is.color;
  if (is.is_mine) look["mine"] = true;
  if (is.is_shot) look["shot"] = true;
  if (is.on) {
    look["on"] = *is.on;
    look["sits"] = is.sits;
  }
  if (is.faces) look["faces"] = rounded(*is.faces, 100);
  if (is.behind > 0) look["behind"] = is.behind;
  if (is.holds >= 0) look["holds"] = is.holds;
  return look;
}

bool is_thing(const ObjectProperties& is) { return is.visual != "mesh" && is.visual != "upright_sprite"; }

/// In a hand: it isn't told of by itself.
bool is_held(const Object& object) {
  return object.parent && !object.attachment.bone.empty() && is_thing(shown(object));
}

bool is_seen(const Object& object) {
  const ObjectProperties& is = shown(object);
  const bool is_visible = is.is_visible || furnex::clock_goes(object);  // its dial
  return !object.removed && is_visible && is.visual_size.x != 0 && !is_held(object);
}

class Bodies final : public Subject {
 public:
  explicit Bodies(Shared& shared) : models_(shared.models) {}

  void show(const Viewer& viewer, double dtime) override {
    clock_ += dtime;
    if (clock_ < next_players_) return;
    next_players_ = clock_ + kPlayersPause;
    const bool all = clock_ >= next_;
    if (all) next_ = clock_ + kPause;

    const Vec3 here = viewer.player.pos(), reach{kFar, kFar, kFar};
    const Pos middle = round_pos(here);
    std::string places;
    json news = json::object();
    const auto tell = [&](Object& object) {
      if (object.player == &viewer.player || !is_seen(object)) return;
      if (distance(object.pos, here) > (is_thing(shown(object)) ? kFarThings : kFar)) return;
      Known& known = known_[object.id];
      if (all) {
        Look look = look_of(viewer, object);
        if (look.model < 0) return;
        known.round = round_;
        if (look != known.look) news[std::to_string(object.id)] = told(known.look = std::move(look));
      }
      const Place place = place_of(viewer.server.world, object, known, middle);
      const Pos at{middle.x * 256 + place.at[0], middle.y * 256 + place.at[1], middle.z * 256 + place.at[2]};
      Place rest = place;
      std::ranges::fill(rest.at, int16_t{});
      if (known.told && at == known.at && rest == known.rest) return;
      known.told = true;
      known.at = at;
      known.rest = rest;
      places.append(reinterpret_cast<const char*>(&place), sizeof place);
    };

    if (all) {
      ++round_;
      viewer.server.objects.visit(here - reach, here + reach, tell);
      std::erase_if(known_, [&](const auto& known) {
        const bool gone = known.second.round != round_;
        if (gone && known.second.look.model >= 0) news[std::to_string(known.first)] = nullptr;
        return gone;
      });
    } else {
      for (const Player* const player : viewer.server.get_connected_players())
        if (Object* const object = player->ref().record(); known_.contains(object->id)) tell(*object);
    }
    if (!news.empty()) viewer.tell({{"bodies", std::move(news)}});
    if (places.empty()) return;
    const int32_t head[] = {int32_t(Packet::places), middle.x, middle.y, middle.z};
    viewer.send(std::string(reinterpret_cast<const char*>(head), sizeof head) + places, true);
  }

  /// Whoever was killed falls over before he is gone, if his kind hasn't shown that itself.
  void removed(const Viewer& viewer, const Object& object) override {
    const auto known = known_.find(object.id);
    if (known == known_.end() || known->second.look.model < 0) return;
    const Doing now = doing(object);
    if (now.health > 0 || (known->second.rest.doing & 7) == Doing::dies) return;
    json news;
    news["bodies"][std::to_string(object.id)] = "dies";
    viewer.tell(news);
    known_.erase(known);
  }

 private:
  struct Known {
    Look look;
    bool told = false;
    Pos at;
    Place rest{};  // without where it is
    double health = 0, hurt_until = 0;
    int round = 0;
  };

  Look look_of(const Viewer& viewer, const Object& object) {
    Look look{.model = sent_.send(viewer, models_.of(object))};
    if (look.model < 0) return look;
    const ObjectProperties& is = shown(object);
    look.size = size_of(object);
    if (is_thing(is) && is.visual != "node" && is.visual != "sprite")
      look.lies = object.parent == nullptr && object.def().name == DROPPED_ITEM;
    // Dragons are painted as dark as the place, and shine no more than that.
    look.glows = is.glow > 0 && !dynamic_cast<const wyrmhold::Dragon*>(object.entity.get());
    look.name = strip_escapes(object.player && is.nametag.empty() ? object.player->name() : is.nametag);
    if (object.parent && look.name == viewer.player.name()) look.name.clear();  // himself in a saddle
    if (!is.nametag_color.empty())
      if (const auto color = parse_color(is.nametag_color)) look.color = fmt::format("#{:06x}", *color & 0xffffff);
    look.is_shot = gunvale::is_shot(object);
    look.is_mine = std::ranges::any_of(object.children, [&](const Object* o) { return o->player == &viewer.player; });
    if (object.parent) {
      look.on = object.parent->player == &viewer.player ? 0 : object.parent->id;
      look.sits = object.player || is.mesh == "character.b3d" || object.parent->player;
      for (const Object* const other : object.parent->children) {
        if (other == &object) break;
        if (is_seen(*other) && (other->player || shown(*other).mesh == is.mesh)) ++look.behind;
      }
      if (!is_seen(*object.parent) || models_.of(*object.parent) < 0) look.faces = object.parent->rotation.y;
    }
    look.holds = sent_.send(viewer, held_by(object));
    return look;
  }

  int held_by(const Object& object) {
    if (object.player) return models_.of_held(looks_of(object.player->wielded_item()));
    for (const Object* const child : object.children)
      if (is_held(*child)) return models_.of(*child);
    return -1;
  }

  Place place_of(const World& world, const Object& object, Known& known, Pos middle) const {
    const Doing now = doing(object);
    if (now.health < known.health) known.hurt_until = clock_ + kFlash;
    known.health = now.health;
    Place place{.id = uint32_t(object.id)};
    const Vec3 from = object.pos - middle + Vec3{0, now.lift, 0};
    for (int axis = 0; axis < 3; ++axis)
      place.at[axis] = int16_t(std::clamp(std::round(from[axis] * 256), -32767.0, 32767.0));
    const Player* const player = object.player;
    const double leans = player || now.tilt != 0 ? 0 : object.rotation.x + now.climbs;
    const bool is_tilted = leans != 0;
    place.yaw = uint8_t(turned(player ? player->look_yaw : object.rotation.y + now.turn));
    place.aside = int8_t(turned(now.aside));
    place.pitch = int8_t(turned(player ? player->look_pitch : is_tilted ? leans : now.tilt));
    place.roll = int8_t(turned(object.rotation.z));
    place.light = uint8_t(light_on(world, object.pos + Vec3{0, 0.3, 0}));
    const bool in_the_air =
        object.entity && !object.moved.touching_ground && std::abs(object.velocity.y) + length(object.velocity) > 0.5;
    place.doing = uint8_t(now.pose | (now.calls ? kCalls : 0) | (clock_ < known.hurt_until ? kHurt : 0) |
                          (in_the_air ? kInTheAir : 0) | ((player ? player->held.sneak : now.upright) ? kSneaks : 0) |
                          (is_tilted ? kTilted : 0));
    return place;
  }

  Models& models_;
  SentModels sent_{models_};
  std::unordered_map<int, Known> known_;  // by the object's id
  double clock_ = 0, next_ = 0, next_players_ = 0;
  int round_ = 0;
};

}  // namespace

Vec3 size_of(const Object& object) {
  const ObjectProperties& is = shown(object);
  if (object.player || (object.parent && is.mesh == "character.b3d")) return {1, 1, 1};
  if (is.visual == "node") return {1, 1, 1};
  if (is_thing(is)) {
    const double size = std::max(is.visual_size.x * (is.visual == "wielditem" || is.visual == "item" ? 0.75 : 1), 0.08);
    return {size, size, size};
  }
  // Drawers and doors fill their boxes, whatever their mesh is like; the second one of a pair is mirrored.
  if (furnex::is_part(object)) return {is.visual_size.x < 0 ? -1.0 : 1.0, 1, 1};
  if (wyrmhold::breath_around(object)) {  // the whole of whom it holds
    const Box& his = shown(object.parent ? *object.parent : object).collisionbox;
    return {his.x2 * 3.2, his.y2 - his.y1, his.x2 * 3.2};
  }
  if (is.visual == "upright_sprite") return is.visual_size;
  // People have one model, the player's; some are larger than he.
  const Vec3 usual = is.mesh == "character.b3d" ? Vec3{1, 1, 1} : object.def().example->properties.visual_size;
  const bool is_carried = object.parent && !object.parent->player && shown(*object.parent).visual == "mesh";
  const Vec3 carrier = is_carried ? shown(*object.parent).visual_size : Vec3{1, 1, 1};  // what it holds grows with it
  Vec3 size;
  for (int axis = 0; axis < 3; ++axis)
    size[axis] = usual[axis] != 0 ? is.visual_size[axis] * carrier[axis] / usual[axis] : 1;
  return size;
}

std::unique_ptr<Subject> see_bodies(Shared& shared) { return std::make_unique<Bodies>(shared); }

}  // namespace web
