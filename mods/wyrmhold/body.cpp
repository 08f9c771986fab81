// How dragons and wyverns move, turn and sound, whatever they are doing.
#include <cmath>
#include <numbers>

#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

// Angles are kept in radians here and divided by kDegree where they go to a bone.
constexpr double kPi = std::numbers::pi, kDegree = kPi / 180;

/// A part of the way round; to what lies right behind, by the left.
double ease(double from, double to, double weight) {
  // Blends the two directions as vectors and takes the angle of the result: a quarter turn at
  // weight 0.5 moves by an eighth of a circle. The weight is at most the angle left, so it brakes
  // near the end. Right behind, the sine vanishes and nothing would push it aside, hence the
  // quarter turn put in its place.
  double left = turn_between(from, to);
  weight = std::min(weight, std::abs(left));
  if (std::abs(left) > kPi - 1e-3) left = kPi / 2;
  return from + std::atan2(weight * std::sin(left), 1 - weight + weight * std::cos(left));
}

/// Moves a joint towards an angle; false when it stays, which is most of the time.
bool ease_joint(double& angle, double to, double weight) {
  // Close enough, it snaps to the exact angle and answers true one last time if that changed
  // anything. Callers skip set_bone on false, so a resting joint sends nothing.
  if (std::abs(to - angle) < 1e-3) return std::exchange(angle, to) != to;
  angle = ease(angle, to, weight);
  return true;
}

/// What a clip gives way to.
int priority(std::string_view clip) { return clip == "death" ? 3 : clip == "sleep" ? 2 : 1; }

}  // namespace

Creature::Creature() = default;
Creature::Creature(const Creature&) = default;
Creature::~Creature() = default;

// ---- Whose it is

void Creature::set_owner(std::string_view name) {
  owner = name;
  // Having an owner calls off any despawning. An empty name makes it ownerless and leaves that
  // alone.
  if (!owner.empty()) {
    despawn_after = 0;
    despawning = false;
  }
  // A change of owner may turn its prey into a friend, so the target and all it was doing about
  // him are dropped. Without a target it goes on with what it does.
  if (!std::exchange(target, {})) return;
  clear_utility();
  clear_action();
}

void Creature::set_nametag(std::string_view name) {
  nametag = name;
  properties.nametag = nametag;
  properties.nametag_color = "#FFFFFF";
}

void Creature::wake() {
  // The saved name is put back into the properties, where the display takes it from.
  if (!nametag.empty()) set_nametag(nametag);
  wyrmhold(*server).living.push_back(object);
}
// Undoes what wake added, so that the list holds no creature that is no longer active.
void Creature::deactivate_func(bool) { std::erase(wyrmhold(*server).living, object); }

// ---- Animations and sounds

std::string_view Creature::animate(std::string_view name, std::string_view) {
  const auto found = std::ranges::find(animations, name, &velmora::Animation::name);
  // An unknown name empties anim but leaves clip_ pointing at the last clip, which is why
  // move_body tests both.
  if (found == animations.end()) return anim = {};
  // Actions ask for their clip in every step; without this it would start over each time and never
  // get past its beginning.
  if (anim == name) return anim;
  // Leaving a stronger clip uses that clip's own blend: from sleep (2) to stand (1) it is the
  // blend of sleep that counts.
  const double blend = clip_ && priority(anim) > priority(name) ? clip_->blend : found->blend;
  clip_ = &*found;
  anim = clip_->name;
  // Time starts below zero, so frames count from the end of the blend. With a blend of 0.5 at
  // speed 30, the first frame offset is -15.
  anim_time_ = -blend;
  frame_offset = 0;
  object.set_animation({clip_->from, clip_->to, clip_->speed, blend, clip_->loop});
  return anim;
}

double Creature::length_of(std::string_view animation) const {
  const auto found = std::ranges::find(animations, animation, &velmora::Animation::name);
  // Frames 1 to 61 at speed 30 last 2 seconds. Unknown clips give 0, which the actions built on it
  // take as already over.
  return found == animations.end() ? 0 : (found->to - found->from) / found->speed;
}

/// Never twice within six seconds.
std::optional<SoundHandle> Creature::play_sound(std::string_view name) {
  static constexpr Call kHit{"hit", "velmora_hit_", 0.5, 16};
  // The count is kept by speak_up, one for each call, so the six seconds hold when that runs once
  // a second.
  if (silent_ < 6) return {};
  Random& random = server->random;
  const std::span<const Call> all = is_young() ? child_calls : calls;
  // The common hit sound is only a fallback for grown ones; an entry of that name in their own
  // calls replaces it below.
  const Call* call = name == kHit.name && !is_young() ? &kHit : nullptr;
  if (const auto count = std::ranges::count(all, name, &Call::name); count > 0) {
    // Several calls may share a name, and each is as likely as the others. With three of them and
    // a pick of 2, the second match brings the count to 0 and is taken.
    int64_t pick = random(1, count);
    for (const Call& each : all)
      if (each.name == name && --pick == 0) call = &each;
  }
  if (!call) return {};
  // Between 0.95 and 1.05, so repeated calls don't sound the same.
  const double pitch = 1 - 0.005 * double(random(-10, 10));
  // From here open_jaw takes over: it opens the jaw for at most this long.
  roar_anim_length = call->length;
  silent_ = 0;
  calls_ = true;
  return server->play_sound(
      std::string(call->file) + (call == &kHit ? std::to_string(random(1, 3)) : ""),
      {.object = object, .gain = call->gain, .pitch = pitch, .fade = 1, .max_hear_distance = call->distance});
}

void Creature::speak_up(bool may) {
  // Counted even when it may not speak, as play_sound needs the silence for other calls too.
  ++silent_;
  if (may && server->random.chance(16)) play_sound("random");
}

void Creature::flap() {
  // One sound for each beat of the wings: it plays past frame 20 and is armed again below 10, once
  // the clip has come round. The gap between keeps it from playing twice.
  if (frame_offset > 20 && !std::exchange(flapped_, true)) {
    server->play_sound("wyrmhold_flap", {.object = object, .gain = 3, .max_hear_distance = 128});
  }
  if (frame_offset < 10) flapped_ = false;
}

// ---- Its way through the air

void Creature::tilt_to(double yaw, double rate) {
  Vec3 rotation = object.rotation();
  // The bank is half of the turn still to make, so it leans most at the start and levels out as it
  // comes round: 1 radian left gives 0.5.
  const double bank = turn_between(yaw, rotation.y) / 2;
  // ease adds to the old angle without wrapping it, so the remainder brings yaw back to within
  // half a circle either way.
  rotation.y = std::remainder(ease(rotation.y, yaw, dtime * rate), 2 * kPi);
  rotation.z = ease(rotation.z, bank, dtime * rate);
  object.set_rotation(rotation);
}

void Creature::set_weighted_velocity(std::optional<double> speed, Vec3 dir) {
  const Vec3 v = object.velocity();
  // Each call closes a twentieth of the gap to the wanted velocity: from rest towards 10 it goes
  // to 0.5, then 0.975. This gives it weight, as turns and stops take many steps.
  object.set_velocity(v + (normalize(dir) * speed.value_or(movement.speed) - v) * 0.05);
}

void Wyvern::set_weighted_velocity(std::optional<double> speed, Vec3 dir) {
  Creature::set_weighted_velocity(speed, dir);
  Vec3 v = object.velocity();
  const double drift = std::min(0.003 * length(v), 0.04);
  v.x -= drift;
  v.z -= drift;
  object.set_velocity(v);
}

/// Along its way while it flies, level on the ground.
void Creature::rotate_to_pitch(bool flies) {
  Vec3 rotation = object.rotation();
  if (!flies && rotation.x == 0) return;
  if (flies) {
    // The upward share of its direction serves as the angle, so only the way it flies counts, not
    // its speed. The clamp stops it at 0.75 radians, about 43 degrees.
    const double before = rotation.x, steep = normalize(object.velocity()).y;
    rotation.x = std::clamp(ease(before, steep, 4 * dtime), -0.75, 0.75);
    if (rotation.x == before) return;
  } else {
    rotation.x = rotation.z = 0;
  }
  object.set_rotation(rotation);
}

// ---- Joints

void Creature::open_jaw() {
  constexpr double kOpen = -kPi / 4;
  if (anim.empty()) return;
  // The jaw closes again when it breathes fire, when the call is over, or at 44 degrees. The
  // easing slows near 45, so just short of it counts as fully open.
  if (calls_ && (anim.find("fire") != anim.npos || jaw_ < -44 * kDegree || roar_anim_length <= 0)) {
    calls_ = false;
    roar_anim_length = 0;
  }
  if (calls_) roar_anim_length -= dtime;
  if (ease_joint(jaw_, calls_ ? kOpen : 0, 5 * dtime)) object.set_bone("Jaw.CTRL", {jaw.pos, {jaw_ / kDegree, 0, 0}});
}

void Creature::move_tail() {
  // Standing, the yaw to compare with follows the body, so the turn is 0 and the tail eases back
  // to the middle.
  if (anim == "stand" || anim == "stand_fire") last_yaw = object.yaw();
  const double turn = turn_between(object.yaw(), last_yaw);
  const bool turns = std::abs(turn) >= 0.01;
  // The tail swings against the turn, ten times as far but at most 0.3: a turn of 0.02 gives -0.2.
  // The same tenfold figure limits the easing, so a small turn moves it gently.
  const double swing = turns ? std::clamp(-10 * turn, -0.3, 0.3) : 0, most = std::abs(10 * (turns ? turn : tail_));
  if (!ease_joint(tail_, swing, std::min(3 * dtime, most))) return;
  for (size_t i = 0; i < tail.size(); ++i) {
    const Bone& bone = tail[i];
    // The z of each bone's rot is no angle here but its share of the swing, so joints can bend by
    // different amounts.
    object.set_bone("Tail." + std::to_string(i + 1) + ".CTRL",
                    {bone.pos, {bone.rot.x, bone.rot.y, tail_ / kDegree * bone.rot.z}});
  }
}

/// Each joint of the neck takes the same share.
void Creature::move_head(double yaw, double pitch) {
  constexpr double kWidest = 22 * kDegree;
  // Too wide an angle gives 0, not the limit: the neck looks straight ahead instead of straining.
  // As yaw is shared by six, that happens beyond 132 degrees to the side.
  const auto within = [](double angle) { return std::abs(angle) > kWidest ? 0 : angle; };
  const double aside = within(turn_between(object.yaw(), yaw) / 6);
  const double raised =
      pitch == 0 && aside == 0 ? 0 : within(-std::hypot(std::sin(aside), pitch) / std::cos(aside) / 4);
  // Both are eased before the test; written inside the condition, the second would be skipped
  // whenever the first moved.
  const bool turned = ease_joint(neck_yaw_, aside, 3 * dtime), lifted = ease_joint(neck_pitch_, raised, 3 * dtime);
  if (!turned && !lifted) return;
  for (size_t i = 0; i < neck.size(); ++i) {
    const std::string name = i + 1 == neck.size() ? "Head.CTRL" : "Neck." + std::to_string(i + 1) + ".CTRL";
    object.set_bone(name, {neck[i].pos, {neck_pitch_ / kDegree, neck[i].rot.y, neck_yaw_ / kDegree}});
  }
}

/// It watches whom it is after, else a player nearby.
void Creature::follow_with_head() {
  // Under a rider this leaves the neck alone, so whatever else moves it is not overruled.
  if (rider) return;
  const double yaw = object.yaw(), size = scale();
  if (anim == "sleep" || hp <= 0) return move_head(yaw);
  if (head_tracking) {
    const Vec3 head = object.pos() + yaw_dir(yaw) * (width + 3 * size) + Vec3{0, height + 1.5 * size, 0};
    const Vec3 way = head_tracking.pos() + Vec3{0, 1.4, 0} - head;
    // It lets go only beyond 24 times its size but picks players within 12, so one at the edge
    // does not make the head flicker.
    if (length(way) > 24 * size) {
      head_tracking = {};
      return;
    }
    return move_head(dir_yaw(way), normalize(way).y);
  }
  if (timer(1) && timer(double(server->random(4, 6)))) {
    const auto players = velmora::get_nearby_players(*this, 12 * size);
    if (!players.empty()) head_tracking = server->random.pick(players)->ref();
  }
  move_head(yaw);
}

void Creature::move_body(bool flies) {
  if (clip_ && !anim.empty()) {
    anim_time_ += dtime;
    frame_offset = int(std::floor(anim_time_ * clip_->speed));
    // Back to the start past the last frame. flap relies on this to hear the next beat, so the
    // frame is worked out before it runs.
    if (frame_offset > clip_->to - clip_->from) anim_time_ = frame_offset = 0;
  }
  follow_with_head();
  open_jaw();
  move_tail();
  rotate_to_pitch(flies);
  if (flies) flap();
}

Creature::Head Creature::head_towards(Vec3 at) const {
  const double yaw = object.yaw(), size = scale();
  const Vec3 shoulders = object.pos() + Vec3{0, 4.5 * size, 0};
  Vec3 dir = normalize(at - shoulders);
  const double turn = turn_between(yaw, dir_yaw(dir));
  // Breath can't leave more than 1 radian to the side. Only the level part is replaced; the height
  // still points at the goal.
  if (std::abs(turn) > 1) {
    const Vec3 side = yaw_dir(yaw + std::copysign(1, turn));
    dir = {side.x, dir.y, side.z};
  }
  // The head goes a third of the way round and draws in as it turns: at scale 1 it reaches 7
  // straight ahead and 6 at a turn of 1.
  return {shoulders + yaw_dir(yaw + 0.33 * turn) * (7 - std::abs(turn)) * size, dir};
}

// ---- Blows and meals

bool Creature::on_punch(const Punch& punch) {
  // Blows faster than 0.66 seconds are swallowed, answering true as if dealt with. A blow without
  // a time counts as 1 and goes through.
  if (punch.time_from_last_punch.value_or(1) < 0.66) return true;
  // Whoever sits on it can't hurt it. The first test matters: without a puncher, an empty seat
  // would match and the blow would be lost.
  if (punch.puncher && (punch.puncher == rider || punch.puncher == passenger)) return true;
  velmora::basic_punch_func(*this, punch);
  // A hit in the air costs stamina, counted from full if none was spent yet, so attackers can tire
  // it out of the sky.
  if (!is_landed) flight_stamina = flight_stamina.value_or(full_stamina) - 10;
  alert_timer = 15;
  return true;
}

std::optional<bool> Creature::feed(Player& player) {
  // Three answers: nothing for someone who is not the owner, false for what it won't eat, true
  // once fed.
  if (!owned_by(player)) return {};
  ItemStack stack = player.wielded_item();
  if (!follows(stack)) return false;
  const ItemStack meal = stack.take();
  // The stack is a copy, so the meal is used up only when it is written back; creative players
  // keep theirs.
  if (!server->hooks.is_creative(player.name())) player.set_wielded_item(stack);
  // With 200 health at scale 0.5 it is full at 50. The test comes before the 5 are added, so 49
  // still becomes 54.
  const double size = scale(), full = max_health * 0.5 * size;
  if (hp < max_health * size) heal(max_health / 5);
  if (hunger.value_or(0) < full) hunger = hunger.value_or(0) + 5;
  if (meal.name().find("cooked") != std::string::npos) eat_cooked();

  const ItemDef& food = *meal.definition(server->content);
  // The crumbs fall where the head is when it reaches for the player, spread by its size.
  const Vec3 mouth = head_towards(player.pos()).pos, aside = Vec3{0.2, 0.2, 0.2} * size;
  server->particle_spawner({.amount = 3,
                            .time = 0.1,
                            .texture = food.inventory_image.empty() ? food.wield_image : food.inventory_image,
                            .pos = {mouth - aside, mouth + aside},
                            .velocity = {{-1, 1, -1}, {1, 2, 1}},
                            .acceleration = {{0, -9, 0}, {0, -5, 0}},
                            .min_life = 1,
                            .max_life = 1,
                            .min_size = 4 * size,
                            .max_size = 6 * size,
                            .collision = true});
  return true;
}

}  // namespace wyrmhold
