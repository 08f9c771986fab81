// Walking somewhere, with the keys that a person would hold.
#include <cmath>
#include <numbers>

#include "app/clicks.h"
#include "app/route.h"
#include "app/words.h"

namespace console {
namespace {

constexpr double kStep = 0.1;             // seconds
constexpr double kPace = 4, kSlow = 1.5;  // nodes a second, walking and sneaking
constexpr int kPatience = 10;             // steps without getting any nearer

double level(Vec3 way) { return std::hypot(way.x, way.z); }

/// One walk. The player may leave, die or be carried off at each step.
class Walk {
 public:
  Walk(Console& c, Player& player) : c_(c), name_(player.name()), speed_(player.physics.speed) {}

  /// From place to place; answers the one that couldn't be reached, or none.
  const Place* follow(const std::vector<Place>& places) {
    for (size_t i = 1; i < places.size(); ++i)
      if (!reach(places[i])) return &places[i];
    return nullptr;
  }

  /// To the very middle: a slow step aside, so that the next one ends there.
  void stand_at(Vec3 middle) {
    const double step = kSlow * speed_ * kStep;
    for (int i = 0; i < kPatience && can_go_on(); ++i) {
      const Vec3 way = middle - player().pos();
      const double far = level(way);
      if (far < 1e-3) return;
      const bool near = far < 2 * step && std::abs(far - step) > 1e-6;
      hold({.up = true, .sneak = true}, dir_yaw(way) + (near ? std::acos(far / (2 * step)) : 0));
    }
  }

  /// Lets go of the keys; in the water one goes on treading it.
  void stop() {
    if (!here()) return;
    const bool swims = c_.server().world.traits(round_pos(player().pos())).liquid;
    c_.server().clients().set_keys(player(), {.jump = swims});
    if (swims && c_.for_people()) c_.notice("You swim; `keys` lets you sink.");
    if (yaw_) c_.server().clients().look(player(), *yaw_, player().look_pitch);
  }

  bool can_go_on() const {
    return here() && !player().dead && !player().ref().parent() && !(c_.interrupted && c_.interrupted()) &&
           !c_.server().shutdown_requested();
  }
  bool here() const { return c_.server().get_player_by_name(name_) != nullptr; }
  Player& player() const { return *c_.server().get_player_by_name(name_); }

 private:
  bool reach(const Place& place) {
    double nearest = HUGE_VAL;
    for (int waited = 0; waited < kPatience && can_go_on(); ++waited) {
      const Vec3 way = place.pos - player().pos();
      const double far = level(way), step = kPace * speed_ * kStep;
      const bool beside = far > step / 2 + 1e-6;
      if (!beside && std::abs(way.y) < 0.6) return true;
      if (const double left = far + std::abs(way.y); left < nearest - 0.01) {
        nearest = left;
        waited = 0;
      }

      const bool floats = place.floats || afloat();
      const Keys keys{.up = beside,
                      .jump = way.y > (floats ? 0 : player().properties().stepheight),
                      .sneak = floats && !beside && way.y < 0};
      if (beside) yaw_ = dir_yaw(way);
      hold(keys, yaw_.value_or(player().look_yaw));
    }
    return false;
  }

  /// In a liquid or on a ladder, if only with the chest.
  bool afloat() const {
    const auto holds = [&](double height) {
      const NodeTraits& traits = c_.server().world.traits(round_pos(player().pos() + Vec3{0, height, 0}));
      return traits.liquid || traits.climbable;
    };
    return holds(0.05) || holds(0.85);
  }

  void hold(Keys keys, double yaw) {
    c_.server().clients().look(player(), yaw, player().look_pitch);
    c_.server().clients().set_keys(player(), keys);
    c_.step(kStep);
  }

  Console& c_;
  const std::string name_;
  const double speed_;
  std::optional<double> yaw_;  // the way that was gone last
};

/// A position, or so many nodes in a direction.
Pos read_goal(Words& words, const Player& player) {
  const bool counted = words.more() && !words.next_is_point();
  const int far = counted && parse_number(words.peek()) ? words.whole("how far to walk", 1, 10'000) : 8;
  if (const auto yaw = words.compass()) return round_pos(player.pos() + yaw_dir(*yaw * std::numbers::pi / 180) * far);
  return words.cell("where to walk");
}

}  // namespace

std::string walk(Console& c, Words& words) {
  Player& player = c.player();
  const Pos to = read_goal(words, player);
  words.end();
  if (player.dead) throw Failure("the dead don't walk; `submit respawn=true` begins again");
  if (const ObjectRef seat = player.ref().parent())
    throw Failure("you sit in #" + std::to_string(seat.id()) + ' ' + object_name(seat) + "; `right #" +
                  std::to_string(seat.id()) + "` gets you out");

  Walk walk(c, player);
  Route route(c, player);
  bool arrived = false;
  for (int tries = 0; tries < 20 && !arrived && walk.can_go_on(); ++tries) {
    const Route::Way way = route.find(to);
    const Place* const missed = walk.follow(way.places);
    if (missed) route.avoid(missed->cell());
    arrived = !missed && way.arrives;
    if (!missed && !way.places.back().floats) walk.stand_at(way.places.back().cell());
    if (!missed && (!way.goes_on || way.places.size() == 1)) break;
  }
  walk.stop();
  if (!walk.here()) return {};
  const Vec3 at = walk.player().pos();
  std::string answer = "at " + cell_text(Place{at}.cell());
  if (!arrived && walk.can_go_on()) answer += "; " + route.what_stops(at, to);
  return answer;
}

}  // namespace console
