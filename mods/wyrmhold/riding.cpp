// Players on dragons and wyverns: how they sit, what they see, and how they steer.
#include <cmath>

#include "player_api/player_api.h"
#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

const Translator t("wyrmhold");
constexpr std::string_view kVisual = "wyrmhold:mounted_player_visual";
constexpr std::string_view kRequestForm = "wyrmhold:passenger_request";
constexpr std::string_view kSettingsForm = "wyrmhold:dragon_mount_settings";

/// Sits where the player would be seen: he himself is hidden, and a child has its parent's size.
struct MountedPlayer final : Entity {
  // A mere picture: nothing bumps into it or points at it. With static_save off it is not written
  // with the world, so a restart leaves no riderless figure behind.
  MountedPlayer() {
    properties.visual = "mesh";
    properties.mesh = "character.b3d";
    properties.collisionbox = {0, 0, 0, 0, 0, 0};
    properties.collide_with_objects = false;
    properties.is_obstacle = false;
    properties.pointable = false;
    properties.static_save = false;
  }
};

/// What a player was like before he took a seat.
struct Seat {
  Box collisionbox;
  std::vector<std::string> textures;
  std::string nametag, nametag_color;
  // True unless the player's flags say otherwise: a missing flag counts as shown.
  bool wielditem = true;
  ObjectRef visual;
  // HUD ids in the order of kGauges; stays empty on a wyvern.
  std::vector<int> gauges{};
};
// Kept on the rider until he answers. By then player or dragon may be gone, so it holds a name and
// an object reference and no pointers.
struct PassengerRequest {
  std::string player;
  ObjectRef dragon;
};

// ---- Gauges

void add_gauges(const Dragon& self, Player& player, Seat& seat) {
  // The gauges go down the left edge a tenth of the screen apart: 0.7 for the first, 0.8 for the
  // second and so on.
  for (size_t i = 0; i < std::size(kGauges); ++i)
    seat.gauges.push_back(player.add_hud({.type = "image",
                                          .position_y = double(7 + i) / 10,
                                          .offset_y = -5,
                                          .alignment_x = 1,
                                          .alignment_y = -1,
                                          .scale_x = 3,
                                          .scale_y = 3,
                                          .text = gauge(self, kGauges[i])}));
}

void refresh_gauges(const Dragon& self, Player& player, const Seat& seat) {
  // Runs over the ids of this seat, which share their index with kGauges. An element no longer
  // there is skipped.
  for (size_t i = 0; i < seat.gauges.size(); ++i)
    if (HudElement* const shown = player.hud(seat.gauges[i])) shown->text = gauge(self, kGauges[i]);
}

// ---- Seats

Vec3 size_on(const Creature& self) {
  // The inverse of the creature's size, to cancel what the child takes over: on a creature of size
  // 2 the rider gets 0.5. A zero side gives 1 instead of a division by zero.
  const Vec3 size = self.properties.visual_size;
  return {size.x != 0 ? 1 / size.x : 1, size.y != 0 ? 1 / size.y : 1, size.z != 0 ? 1 / size.z : 1};
}

void show_wielditem(Player& player, bool shown) { player.hud_flags["wielditem"] = shown; }

/// False when he can't hang there.
bool take_seat(Creature& self, Player& player, Vec3 offset) {
  if (!self.object || self.hp <= 0) return false;
  const Vec3 eyes = Vec3{0, 50, -160} * self.scale();
  // If he comes from another seat, he must have left it when this returns; otherwise the Seat
  // filled below would record his hidden looks as the ones to give back.
  if (!player_api::get_on(player, self.object, {.bone = "Torso.2", .eyes_first = eyes})) return false;

  ObjectProperties& looks = player.properties();
  Seat& seat = player.extensions.get<Seat>();
  // Has to come before the changes further down, because looks refers to the player's live
  // properties.
  seat = {.collisionbox = looks.collisionbox,
          .textures = looks.textures,
          .nametag = looks.nametag,
          .nametag_color = looks.nametag_color};
  if (const auto shown = player.hud_flags.find("wielditem"); shown != player.hud_flags.end())
    seat.wielditem = shown->second;

  seat.visual = self.server->objects.add_entity(self.object.pos(), kVisual);
  // Without a visual he still rides, just unseen; the sprint key then can't change his view.
  if (seat.visual) {
    ObjectProperties& visual = seat.visual.properties();
    visual.mesh = looks.mesh;
    visual.textures = looks.textures;
    visual.nametag = player.name();
    visual.visual_size = size_on(self);
    seat.visual.set_armor_groups("immortal=1");
    seat.visual.set_animation({81, 160, 30});
    seat.visual.attach(self.object, "Torso.2", offset, {90, 0, 180});
  }
  // From here the player himself is hidden, and the visual carries his textures and name.
  // leave_seat undoes this from the Seat.
  looks.visual_size = {};
  looks.textures.clear();
  looks.nametag = " ";
  looks.collisionbox = {0, 0, 0, 0, 0, 0};
  player.set_look_yaw(self.object.yaw());
  // A wyvern's rider keeps his wielded item on screen and gets no gauges.
  if (const auto* const dragon = dynamic_cast<const Dragon*>(&self)) {
    show_wielditem(player, false);
    add_gauges(*dragon, player, seat);
  }
  return true;
}

// Gives back what take_seat took away. It does nothing for a player without a Seat, so more than
// one way of ending a ride may call it.
void leave_seat(Player& player) {
  Seat* const taken = player.extensions.find<Seat>();
  if (!taken) return;
  // The Seat is moved out and removed first: should get_off below lead back here through
  // on_detach_child, that second call finds none and returns.
  Seat seat = std::move(*taken);
  player.extensions.remove<Seat>();
  ObjectProperties& looks = player.properties();
  looks.collisionbox = seat.collisionbox;
  looks.textures = seat.textures;
  looks.nametag = seat.nametag;
  looks.nametag_color = seat.nametag_color;
  for (const int gauge : seat.gauges) player.remove_hud(gauge);
  show_wielditem(player, seat.wielditem);
  seat.visual.remove();
  player_api::get_off(player);
}

// ---- Steering

/// A rider as he is in this step.
struct Rider {
  // These pointers hold for one step. rider_of makes a new Rider each time, as the player may
  // leave and his Seat be removed in between.
  Player* player = nullptr;
  Seat* seat = nullptr;
  Keys keys{};
  Vec3 look;
  double yaw = 0;
};
/// None: there is nobody who could steer.
std::optional<Rider> rider_of(const Creature& self) {
  // Three things must hold: a rider who is still a player, a Seat on him, and this creature as his
  // parent. If one fails, the steering function ends.
  Player* const player = self.rider.player();
  Seat* const seat = player ? player->extensions.find<Seat>() : nullptr;
  if (!seat || player->ref().parent() != self.object) return {};
  // Repeated in each step, so that a size given to him by something else during the ride doesn't
  // make him visible.
  player->properties().visual_size = {};
  return Rider{player, seat, player->keys(), player->ahead(), player->look_yaw};
}

// Figure and wielded item are opposites: whoever sees himself from outside holds nothing on
// screen, and from his own eyes he sees the item but not the figure.
void show_rider(const Creature& self, const Rider& rider, bool shown) {
  rider.seat->visual.properties().visual_size = shown ? size_on(self) : Vec3{};
  show_wielditem(*rider.player, !shown);
}

/// True in the first step of a press.
struct Latch {
  bool held = false;
  // Held for three steps a key answers true, false, false; it has to be let go before it can
  // answer true again.
  bool press(bool now) { return !std::exchange(held, now) && now; }
};

// Asked once when a ride begins. After that the steering functions keep track themselves, through
// take-off and landing.
bool on_ground(const Creature& self) { return velmora::sensor_floor(self, 5, true) < 4; }

/// Its rider has let go, or it is no longer his.
bool rides_on(const Creature& self, const Rider& rider) {
  // Sneaking ends the ride, and so does a change of owner, which is noticed at the next step.
  if (!rider.keys.sneak && self.owned_by(*rider.player)) return true;
  // The guest goes too, and first. When a rider is lost in another way his passenger stays seated.
  if (Player* const guest = self.passenger.player()) detach_player(*guest);
  // This removes the Seat that rider.seat points to, so nothing may use the Rider afterwards.
  detach_player(*rider.player);
  return false;
}

void next_view(const Dragon& self, const Rider& rider, int& view) {
  static constexpr Vec3 kEyes[] = {{0, 45, 20}, {45, 80, -110}, {0, 80, -160}};
  // Goes 1, 2, 3 and back to 1. A ride starts in 3, so the first press leads to 1, the view from
  // the rider's own eyes.
  view = view % 3 + 1;
  rider.player->eye_offset_first = kEyes[view - 1] * self.scale();
  show_rider(self, rider, view != 1);
}

/// On foot; answers what it looks like.
std::string walk(Creature& self, const Rider& rider) {
  // Needed after a flight, which turns gravity off.
  self.set_gravity();
  if (!rider.keys.up) return "stand";
  self.set_forward_velocity(12);
  self.turn_to(rider.yaw, 4);
  return "walk";
}

// Without gravity the dragon stays where the keys leave it, so both speeds are set anew in each
// step and fall to 0 when no key is held.
std::string fly(Dragon& self, const Rider& rider) {
  const Keys& keys = rider.keys;
  self.set_gravity(0);
  self.set_forward_velocity(keys.up ? 24 : 0);
  // With pitch_fly the look decides, and only while flying ahead: a look with y 0.5 climbs at 6.
  // Otherwise jump climbs at 12 and down sinks at 12; with both held, jump wins.
  self.set_vertical_velocity(self.pitch_fly ? (keys.up ? 12 * rider.look.y : 0) : keys.jump ? 12 : keys.down ? -12 : 0);
  self.tilt_to(rider.yaw, 2);
  return keys.up ? "fly" : "hover";
}

void breathe(Dragon& self, const Rider& rider) {
  // An eighth of the eye offset places the camera around the dragon: (0, 45, 20) gives 5.625 up
  // and 2.5 ahead, and the far views with negative z lie behind it.
  const Vec3 eyes = rider.player->eye_offset_first * 0.125, ahead{rider.look.x, 0, rider.look.z};
  // Aims 64 along the look from the camera, not from the dragon, so the breath goes to what the
  // rider sees in the middle of his screen.
  self.breathe(self.object.pos() + ahead * eyes.z + Vec3{0, eyes.y, 0} + rider.player->look_dir() * 64);
}

// ---- Passengers and settings

void answer_request(Server& server, Player& rider, const Fields& fields) {
  const PassengerRequest* const pending = rider.extensions.find<PassengerRequest>();
  if (!pending) return;
  // Copied and then removed, so a request can be answered once; a second answer finds nothing
  // pending.
  const PassengerRequest request = *pending;
  rider.extensions.remove<PassengerRequest>();
  Dragon* const dragon = request.dragon.entity<Dragon>();
  Player* const player = server.get_player_by_name(request.player);
  // Things may have changed while the form was open, so all is asked again: both are there, he
  // still rides this dragon and the second seat is still free.
  if (fields.contains("btn_accept_pssngr") && player && dragon && dragon->rider == rider.ref() && !dragon->passenger)
    attach_passenger(*dragon, *player);
}

// Only notes the choice under the player's name; the function set by mount reads it in each step,
// so it works in the middle of a ride.
void change_settings(Server& server, Player& player, const Fields& fields) {
  const auto set = [&](const char* setting, const std::string& text) {
    wyrmhold(server).aux_key_setting[player.name()] = setting;
    server.chat_to(player.name(), text);
  };
  if (fields.contains("btn_view_point")) set("pov", t("Sprint key now changes point of view"));
  if (fields.contains("btn_pitch_toggle")) set("vert_method", t("Sprint key now changes vertical movement method"));
}

}  // namespace

void attach_player(Creature& self, Player& player) {
  // rider is set after the seat is taken: a refusal leaves the creature untouched, and a detach
  // that happens while he sits down can't clear the new value.
  if (self.rider || !take_seat(self, player, {0, 0.75, 0.2})) return;
  self.rider = player.ref();
  self.clear_utility();  // it obeys him from the next step on
}

// Needs a rider already in place, and he can't be his own passenger.
void attach_passenger(Dragon& self, Player& player) {
  if (!self.rider || self.passenger || self.rider == player.ref() || !take_seat(self, player, {0, -0.3, 0.2})) return;
  self.passenger = player.ref();
}

// Only lets go; on_detach_child does the rest. Players attached to something other than a creature
// are left alone.
void detach_player(Player& player) {
  if (player.ref().parent().entity<Creature>()) player_api::get_off(player);
}

// Where the ends of a ride meet: whatever detaches the player, his looks come back and his place
// becomes free here.
void Creature::on_detach_child(const ObjectRef& child) {
  Player* const player = child.player();
  if (!player) return;
  leave_seat(*player);
  if (passenger == child) passenger = {};
  if (rider == child) rider = {};  // his passenger, maybe high up, stays
}

void send_passenger_request(Dragon& self, Player& player) {
  Player* const rider = self.rider.player();
  if (!rider) return;
  // One request for each rider: a newer one takes the place of the one before.
  rider->extensions.get<PassengerRequest>() = {player.name(), self.object};
  self.server->show_form(*rider, kRequestForm,
                         Form()
                             .size(6, 3)
                             .label(0.5, 0.5, player.name() + " would like to ride as a passenger")
                             .button_exit(0.5, 1.75, 2.5, 1, "btn_accept_pssngr", "Accept")
                             .button_exit(3, 1.75, 2.5, 1, "btn_decline_pssngr", "Decline"));
}

// Hands the steering to a function that runs until it returns true. What a ride must remember
// between steps (landed, view, eye height, sprint key) lives in that function and starts afresh
// with the next ride.
void mount(Dragon& self) {
  self.halt();
  self.set_utility([&self, landed = on_ground(self), view = 3, height = 45.0, sprint = Latch()]() mutable {
    const std::optional<Rider> rider = rider_of(self);
    if (!rider) return true;
    const Keys& keys = rider->keys;
    refresh_gauges(self, *rider->player, *rider->seat);
    // During an action such as take-off the keys don't steer, but gauges, head and getting off go
    // on working.
    if (!self.has_action()) {
      // Anything but "vert_method" means the view, a player without a setting included.
      const bool changes_view = wyrmhold(*self.server).aux_key_setting[rider->player->name()] != "vert_method";
      if (sprint.press(keys.aux1)) {
        if (!changes_view)
          self.pitch_fly = !self.pitch_fly;
        else if (rider->seat->visual)
          next_view(self, *rider, view);
      }
      std::string animation = landed ? walk(self, *rider) : fly(self, *rider);
      if (keys.dig) {
        breathe(self, *rider);
        animation += "_fire";
      }
      self.animate(animation);
      // landed changes before the action starts, so the first step after it already flies.
      if (landed && keys.jump) {
        landed = false;
        action_takeoff(self);
      } else if (!landed && keys.down && self.touching_ground) {
        landed = true;
        action_land(self);
      }
      if (view == 1) {
        // A fifth of the remaining way in each step: climbing in flight from 45 towards 65 gives
        // 49, then 52.2. Otherwise the eyes sink back to 45.
        height += 0.2 * ((animation.starts_with("fly") && keys.jump ? 65 : 45) - height);
        rider->player->eye_offset_first = Vec3{0, height, 20} * self.scale();
      }
    }
    self.move_head(rider->yaw, rider->look.y);
    // Has to stay last, because it may detach the rider whose Seat was used above.
    return !rides_on(self, *rider);
  });
}

namespace {

/// Where a wyvern's rider has his eyes: they follow its dives.
Vec3 eyes_on_wyvern(const Wyvern& self, int view, Vec3 look, double momentum) {
  const double up = look.y, steep = std::abs(up);
  const bool dives = self.anim == "dive";
  if (view == 2) {
    // Deeper and faster dives lift the eyes and bring them closer: a look with y -0.5 and momentum
    // 20 gives a = 80, so height 80 and distance -120.
    const double a = 60 + momentum;
    return dives ? Vec3{0, 40 - a * up, -160 + a * steep} : Vec3{0, -60 * up, -120 + 60 * steep};
  }
  // From his own eyes a dive moves the view the other way: with the same numbers a is 10, giving
  // height 20 and 15 ahead.
  const double a = momentum / 2;
  if (dives) return {0, 25 + a * up, 10 - a * up};
  return self.anim == "fly" ? Vec3{0, 25 + 15 * up, 10 - 20 * up} : Vec3{0, 25, 10};
}

void ease_eyes(Player& player, Vec3 goal, double weight) {
  Vec3& eyes = player.eye_offset_first;
  // Close enough on both axes, so the eyes rest instead of creeping on without end.
  if (std::abs(goal.y - eyes.y) <= 0.1 && std::abs(goal.z - eyes.z) <= 0.1) return;
  eyes = {0, eyes.y + (goal.y - eyes.y) * weight, eyes.z + (goal.z - eyes.z) * weight};
}

}  // namespace

// Built like mount, but with two views, starting outside in 2, and with momentum that is kept from
// step to step.
void wyvern_mount(Wyvern& self) {
  self.halt();
  self.set_utility([&self, landed = on_ground(self), view = 2, momentum = 0.0, sprint = Latch()]() mutable {
    const std::optional<Rider> rider = rider_of(self);
    if (!rider) return true;
    const Keys& keys = rider->keys;
    const Vec3 look = rider->look;
    // Read before anything else, so the view can change even during an action.
    if (sprint.press(keys.aux1) && rider->seat->visual) {
      view = 3 - view;
      show_rider(self, *rider, view == 2);
    }
    if (!self.has_action() && landed) {
      self.animate(walk(self, *rider));
      if (keys.jump) {
        landed = false;
        action_takeoff(self);
      } else if (keys.dig) {
        action_punch(self);
      }
    } else if (!self.has_action()) {
      self.set_gravity(0);
      // With a look of y -0.5, dig gathers 10 a second until 28 is reached; in other forward
      // flight 15 a second are lost, down to 0. Hovering leaves the momentum as it is.
      if (keys.up) {
        // A dive gathers momentum.
        if (look.y < -0.33 && keys.dig)
          momentum += momentum < 28 ? self.dtime * 20 * -look.y : 0;
        else
          momentum = std::max(0.0, momentum - self.dtime * 15);
        // Pulling up with dig still held goes on as a dive until the momentum is used up.
        const bool dives = keys.dig && momentum > 0;
        self.set_weighted_velocity(32, look);
        if (dives) self.set_weighted_velocity(32 + momentum, look);
        self.animate(dives ? "dive" : "fly");
      } else {
        self.set_forward_velocity(0);
        self.set_vertical_velocity(0);
        self.animate("hover");
      }
      self.tilt_to(rider->yaw, 4);
      if (keys.down && self.touching_ground) {
        landed = true;
        action_land(self);
      }
    }
    // The weight grows with the step's length, so the pace hardly depends on it: in a step of 0.05
    // the eyes go 0.1 of the way in the outer view and 0.2 in the inner.
    ease_eyes(*rider->player, eyes_on_wyvern(self, view, look, momentum), (view == 2 ? 2 : 4) * self.dtime);
    return !rides_on(self, *rider);
  });
}

void register_riding(Server& server) {
  server.content.register_entity(kVisual, MountedPlayer());
  server.content.register_command("dragon_mount_settings",
                                  {.description = t("Change how the sprint key works on a dragon"),
                                   .privileges = "interact",
                                   .func = [&server](const std::string& name, const std::string&) -> CommandAnswer {
                                     Player* const player = server.get_player_by_name(name);
                                     if (!player) return {false, t("Player not found!")};
                                     server.show_form(
                                         *player, kSettingsForm,
                                         Form()
                                             .size(7, 2)
                                             .button(0.25, 0.5, 3.25, 1, "btn_view_point", "Change View Point")
                                             .button(3.5, 0.5, 3.25, 1, "btn_pitch_toggle", "Toggle Pitch Flight"));
                                     return {};
                                   }});
  server.on_join([&server](Player& player, std::optional<int64_t>) {
    // emplace leaves an existing entry alone, so a player who comes back keeps his choice.
    wyrmhold(server).aux_key_setting.emplace(player.name(), "pov");
  });
  server.on_form_submitted([&server](Player& player, const std::string& form, const Fields& fields) {
    if (form == kRequestForm) answer_request(server, player, fields);
    if (form == kSettingsForm) change_settings(server, player, fields);
    return false;
  });
}

}  // namespace wyrmhold
