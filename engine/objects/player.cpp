#include "engine/objects/player.h"

#include <cmath>

#include "engine/objects/objects.h"

namespace engine {

Player* as_player(Actor* actor) { return dynamic_cast<Player*>(actor); }

Player::Player(Server& server, std::string name, const Content& content)
    : hud_flags{{"minimap", false}, {"radar", false}, {"wielditem", true}},
      server_(server),
      name_(std::move(name)),
      inventory_(content) {
  inventory_.set_size("main", 32);
  inventory_.set_size("craft", 9);
  inventory_.set_size("craftpreview", 1);
  inventory_.set_size("craftresult", 1);
}
Player::~Player() = default;

Vec3 Player::eye_pos() const { return pos() + Vec3{0, properties().eye_height, 0}; }
Vec3 Player::view_pos() const {
  const auto& shown_from = object_.record()->owner->seat;
  const Vec3 seat = shown_from ? shown_from(*this) : eye_offset_first / 10;
  const Vec3 ahead = yaw_dir(look_yaw), right{ahead.z, 0, -ahead.x};
  return eye_pos() + right * seat.x + Vec3{0, seat.y, 0} + ahead * seat.z;
}
/// What is in the middle of his picture is what he aims at. The line begins beside his head, even if he looks over his
/// own shoulder; in his head, when something stands before that.
Vec3 Player::aim_pos() const {
  constexpr double kNear = 2;  // nodes, in which only his own cart or the grass can stand
  const Vec3 head = eye_pos(), from = view_pos(), look = look_dir();
  const double way = std::max(0.0, dot(head - from, look));
  const Vec3 beside = from + look * way;
  return way < kNear || object_.record()->owner->world().line_of_sight(from, beside).clear ? beside : head;
}
Vec3 Player::ahead() const { return yaw_dir(look_yaw) * std::cos(look_pitch) + Vec3{0, std::sin(look_pitch), 0}; }
void Player::set_look_yaw(double yaw) {
  if (std::isfinite(yaw)) look_yaw = yaw;
}

int Player::add_hud(HudElement element) {
  huds_.emplace(++last_hud_, std::move(element));
  return last_hud_;
}
HudElement* Player::hud(int id) {
  const auto at = huds_.find(id);
  return at == huds_.end() ? nullptr : &at->second;
}
bool Player::remove_hud(int id) { return huds_.erase(id) > 0; }

}  // namespace engine
