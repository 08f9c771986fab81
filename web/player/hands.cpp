// What a player does: keys, looks and clicks go to the server; where he is and what he points at come back.
#include <algorithm>
#include <cmath>

#include "carts/carts.h"
#include "engine/objects/physics.h"
#include "engine/server/clicks.h"
#include "engine/server/dropped_item.h"
#include "engine/world/boxes.h"
#include "furnex/furnex.h"
#include "web/player/in_vain.h"
#include "web/player/lag.h"
#include "web/player/seat.h"

namespace web {
namespace {

constexpr double kRest = 0.15;    // between two nodes that one dig after the other
constexpr double kPlace = 0.25;   // between two that one places
constexpr double kGlance = 0.1;   // who stands still looks this often for what has changed before him
constexpr double kPickUp = 0.25;  // between two things that one picks up
constexpr double kSilence = 1.2;  // whose page says nothing for so long stands still: he may not see where he goes
constexpr double kLatest = 0.5;   // who sees the world later than that has to aim ahead
constexpr double kDrift = 0.001;  // by which two clocks go apart between two messages, at most
constexpr double kStep = 1.05;    // nodes: so high a jump takes whoever walks by finger
constexpr double kSlept = 2;      // by which no message is late: his computer's clock stood still

/// Keys by their letters; buttons and fingers stay as they are.
Keys held(const std::string& letters, const Keys& before) {
  const auto key = [&](char c) { return letters.find(c) != letters.npos; };
  return {.up = key('w'),
          .down = key('s'),
          .left = key('a'),
          .right = key('d'),
          .jump = key('j'),
          .sneak = key('n'),
          .aux1 = key('e'),
          .zoom = key('z'),
          .dig = before.dig,
          .place = before.place,
          .points = before.points};
}

/// Whether a player walks straight against something that a jump takes him onto, or up: a step, a ladder, a shore.
bool meets_step(const Viewer& viewer, const Keys& keys) {
  const Object& object = *viewer.player.ref().record();
  const MoveResult& met = object.moved;
  const bool is_stopped = std::any_of(met.collisions.begin(), met.collisions.end(),
                                      [](const Collision& with) { return with.node && with.axis != 1; });
  const Vec3 ahead = yaw_dir(viewer.player.look_yaw), right{ahead.z, 0, -ahead.x};
  const Vec3 way = normalize(ahead * (keys.up - keys.down) + right * (keys.right - keys.left));
  if (!is_stopped || keys.sneak || way == Vec3{}) return false;
  const double pace = walking_pace(viewer.server.world, viewer.player);
  if (std::hypot(object.velocity.x, object.velocity.z) > pace / 2) return false;  // he goes along it
  const NodeTraits& feet = viewer.server.world.traits(round_pos(object.pos + Vec3{0, 0.05, 0}));
  if (feet.climbable || feet.liquid) return true;
  if (!met.touching_ground) return false;

  Body body{.pos = object.pos, .velocity = {0, kStep, 0}, .box = object.box, .self = &object};
  thread_local MoveResult then;
  move_body(viewer.server.world, &viewer.server.objects, body, 1, then);
  if (then.collides) return false;
  body.velocity = way * 0.3;
  move_body(viewer.server.world, &viewer.server.objects, body, 1, then);
  return !then.collides;
}

class Hands final : public Subject {
 public:
  explicit Hands(Shared& shared) : shared_(shared) {}

  void take(const Viewer& viewer, const json& said) override {
    Clients& clients = viewer.server.clients();
    Player& player = viewer.player;
    notice_turn(player);
    if (said.contains("yaw") && !is_turned_) clients.look(player, number(said, "yaw", 0), number(said, "pitch", 0));
    look_ = {player.look_yaw, player.look_pitch};
    if (said.contains("keys")) hear_keys(viewer, text(said, "keys"));
    if (const auto finger = said.find("finger"); finger != said.end()) {
      keys_.points.reset();
      if (finger->is_object())
        keys_.points = normalize({number(*finger, "x", 0), number(*finger, "y", 0), number(*finger, "z", 0)});
    }
    if (said.contains("select")) clients.select(player, int(std::clamp(number(said, "select", 1), 0.0, 99.0)));
    if (said.contains("left")) keys_.dig = flag(said, "left");
    if (said.contains("right")) keys_.place = flag(said, "right");
    if (const double now = number(said, "t", -1); now >= 0) hear_time(now / 1000, number(said, "late", late_));
    clients.set_keys(player, keys_);
    hops_ = false;
    if (said.contains("left")) keys_.dig ? press(viewer) : clients.stop_digging(player);
    if (flag(said, "right")) click_right(viewer);
    if (flag(said, "tap")) tap(viewer);
    if (said.contains("drop")) clients.drop(player, int(std::clamp(number(said, "drop", 1), 1.0, 65535.0)));
    glance_ = 0;
  }

  void show(const Viewer& viewer, double dtime) override {
    clock_ += dtime;
    if (clock_ > silent_at_) return stand_still(viewer);
    step_up(viewer);
    json news;
    tell_where(viewer, dtime, news);
    rest_ -= dtime;
    if (keys_.place && builds_ && (next_place_ -= dtime) <= 0) place_next(viewer);
    if (keys_.dig) glance_ = 0;
    if ((glance_ -= dtime) <= 0) {
      glance_ = kGlance;
      const Pointed at = keys_.dig ? struck(viewer) : viewer.server.pointed_by(viewer.player);
      if (keys_.dig) go_on(viewer, at);
      told_.tell(news, "me", me_news(viewer, at));
    }
    if (!news.empty()) viewer.tell(news);
  }

 private:
  void stand_still(const Viewer& viewer) {
    viewer.server.clients().set_keys(viewer.player, {});
    viewer.server.clients().stop_digging(viewer.player);
    work_ = {};
  }
  /// Whoever has no finger left for it jumps by himself.
  void step_up(const Viewer& viewer) {
    const bool hops = steps_up_ && meets_step(viewer, keys_);
    if (std::exchange(hops_, hops) == hops) return;
    Keys keys = keys_;
    keys.jump |= hops;
    viewer.server.clients().set_keys(viewer.player, keys);
  }
  /// Where he is and looks, what carries him, and where he could go.
  void tell_where(const Viewer& viewer, double dtime, json& news) {
    const Player& player = viewer.player;
    notice_turn(player);
    if (std::exchange(is_turned_, false)) news["look"] = {player.look_yaw, player.look_pitch};
    if (const auto ride = ride_of(player); std::exchange(ride_, ride) != ride) news["rides"] = ride;
    if (json pos = rounded(player.ref().pos(), 1000); pos != pos_) {
      news["pos"] = pos_ = std::move(pos);
      glance_ = 0;
      news["pos"].push_back(std::round((clock_ + ahead_) * 1000));  // his keys have been heard until then
    }
    if ((next_way_ -= dtime) > 0) return;
    next_way_ = kGlance;
    const auto [offset, lift] = seat_of(shared_, player);
    json seat = rounded(offset, 1000);
    seat.push_back(lift);
    told_.tell(news, "seat", std::move(seat));
    told_.tell(news, "way", way_ahead(viewer));
  }

  void hear_keys(const Viewer& viewer, const std::string& letters) {
    const bool jumped = keys_.jump;
    keys_ = held(letters, keys_);
    steps_up_ = letters.find('u') != letters.npos;
    if (keys_.jump && !jumped) get_off(viewer);
  }
  /// What time it is for the page, and how old is what it shows of others. It waits for an answer.
  void hear_time(double now, double late) {
    const double ahead = now - clock_;  // less, if the message took its time
    ahead_ = ahead < ahead_ - kSlept ? ahead : std::max(ahead_ - kDrift, ahead);
    late_ = std::clamp(late, 0.0, kLatest);
    pos_ = {};
    silent_at_ = clock_ + kSilence;
  }
  /// The game turns those who get into a saddle, a boat or a bed.
  void notice_turn(const Player& player) {
    const std::pair look(player.look_yaw, player.look_pitch);
    is_turned_ |= look_ && *look_ != look;
    look_ = look;
  }

  /// What the left button was last pressed on, or went on with.
  struct Work {
    Pos pos;
    ContentId node = kIgnore;
    std::string tool;
    bool operator==(const Work&) const = default;
  };
  static Work work(const Viewer& viewer, const Pointed& at) {
    if (!at.is_node()) return {};
    return {at.under, viewer.server.world.cell(at.under).id, viewer.player.wielded_item().name()};
  }

  /// Whoever sits on what isn't alive has no other use for jumping.
  static void get_off(const Viewer& viewer) {
    Player& player = viewer.player;
    if (const auto ride = ride_of(player); ride != "seat" && ride != "cart") return;
    if (furnex::sits(player)) return furnex::get_up(player);
    ObjectRef seat = player.ref().parent();
    seat.rightclick(player);  // no click of his own: that would use what he holds, and reach no farther
  }
  /// What the left button is for: who looks along the rails from within a cart means the cart, not to break them.
  Pointed struck(const Viewer& viewer) const {
    const Pointed at = pointed_then(viewer, late_);
    const ItemDef* const held = viewer.player.wielded_item().definition(viewer.server.content);
    if (ride_of(viewer.player) != "cart" || at.is_object() || (held && held->on_use)) return at;
    if (at.is_node() && !carts::is_rail(viewer.server.world, at.under, {})) return at;
    return Pointed::object(viewer.player.ref().parent());
  }
  void press(const Viewer& viewer) {
    const Pointed at = struck(viewer);
    if (!at.is_node()) {
      viewer.server.clients().left_click(viewer.player, at);
    } else {
      const std::string why = why_not_dug(viewer, at.under);
      if (viewer.server.clients().start_digging(viewer.player, at.under) && !why.empty())
        viewer.tell({{"notices", {why}}});
    }
    work_ = work(viewer, at);
    pending_ = false;
    digs_ = at.is_node();
    rest_ = at.is_object() ? rest_after(viewer, at.ref) : 0;
  }
  void click_right(const Viewer& viewer) {
    const World& world = viewer.server.world;
    const Pointed at = pointed_then(viewer, late_);
    const ItemStack held = viewer.player.wielded_item();
    const Cell before = world.cell(at.under);
    const bool places = place_or_use(viewer, at);
    const bool is_in_vain = !places && viewer.player.wielded_item() == held && world.cell(at.under) == before &&
                            !viewer.server.clients().form_open(viewer.player);
    if (is_in_vain && !keys_.jump) explain(viewer, at);  // who jumps knows
  }
  void place_next(const Viewer& viewer) {
    const Pointed at = pointed_then(viewer, late_);
    place_or_use(viewer, at);
    if (!builds_ && keys_.jump && would_place(viewer, at)) explain(viewer, at);  // he can't see what is in his way
  }
  static void explain(const Viewer& viewer, const Pointed& at) {
    if (const std::string why = why_not_placed(viewer, at); !why.empty()) viewer.tell({{"notices", {why}}});
  }
  /// Answers whether he has placed a node. If so, he who holds the button places the next, as does he who jumps to get
  /// one under his feet.
  bool place_or_use(const Viewer& viewer, const Pointed& at) {
    const World& world = viewer.server.world;
    const Pos target = place_for(viewer, at);
    const ContentId stood = world.cell(target).id;
    viewer.server.clients().right_click(viewer.player, at);
    const bool places = at.is_node() && world.cell(target).id != stood;
    builds_ = places || (would_place(viewer, at) && stands_in(viewer.player, target));
    next_place_ = kPlace;
    return places;
  }
  /// A finger means one or the other button: the left one for what lies about, and for things that know no other.
  void tap(const Viewer& viewer) {
    const Pointed at = pointed_then(viewer, late_);
    const bool is_left = at.is_object() ? at.ref.entity_name() == DROPPED_ITEM : is_for_left(viewer, at);
    is_left ? void(viewer.server.clients().left_click(viewer.player, at)) : click_right(viewer);
  }
  /// Whoever holds the button digs what comes next, and hits again as soon as his weapon is ready.
  void go_on(const Viewer& viewer, const Pointed& at) {
    const ItemDef* const tool = viewer.player.wielded_item().definition(viewer.server.content);
    if (tool && tool->on_use) return;  // that is one click
    if (Work now = work(viewer, at); now != work_) {
      // What broke is followed after a rest, so that one can let go in time.
      if (work_.node != kIgnore && !viewer.server.clients().digging(viewer.player)) rest_ = std::max(rest_, kRest);
      work_ = std::move(now);
      pending_ = true;
    }
    if (rest_ > 0) return;
    if (at.is_object()) {
      if (digs_ && at.ref.is_player()) return;  // who stood behind what broke
      viewer.server.clients().left_click(viewer.player, at);
      rest_ = rest_after(viewer, at.ref);
    } else if (at.is_node() && std::exchange(pending_, false)) {
      viewer.server.clients().start_digging(viewer.player, at.under);
    }
  }
  static double rest_after(const Viewer& viewer, const ObjectRef& hit) {
    if (hit.entity_name() == DROPPED_ITEM) return kPickUp;
    const Content& content = viewer.server.content;
    const ItemDef* tool = viewer.player.wielded_item().definition(content);
    if (!tool || !tool->tool_capabilities) tool = content.find("");
    return tool && tool->tool_capabilities ? std::max(kPickUp, tool->tool_capabilities->full_punch_interval) : 1;
  }

  json me_news(const Viewer& viewer, const Pointed& at) {
    const Player& player = viewer.player;
    json me{{"eye", eye_height(player)}, {"slot", player.wield_slot}};
    if (player.held.zoom && player.properties().zoom_fov > 0) me["zoom"] = player.properties().zoom_fov;
    if (at.is_node()) {
      me["at"] = rounded(at.under, 1000);
      json& boxes = me["boxes"] = json::array();  // the outline, from the node's middle
      node_boxes(viewer.server.world, at.under, viewer.server.world.cell(at.under), BoxUse::selection, boxes_);
      for (const Box& box : boxes_) {
        const Vec3 low = box.min() - at.under, high = box.max() - at.under;
        json& outline = boxes.emplace_back(rounded(low, 1000));
        for (const double end : {high.x, high.y, high.z}) outline.push_back(rounded(end, 1000));
      }
    }
    if (const auto digging = viewer.server.clients().digging(player)) me["digs"] = rounded(digging->second, 1000);
    return me;
  }

  Shared& shared_;
  Keys keys_;
  std::optional<std::pair<double, double>> look_;  // yaw and pitch, as he and his page last knew them
  bool is_turned_ = false;                         // since then; the page will hear of it
  bool steps_up_ = false, hops_ = false;           // jumps by himself, when he has to; does so now
  std::string_view ride_;                          // as he was told last
  Work work_;
  bool pending_ = false;                                          // that work has yet to begin
  bool digs_ = false;                                             // since he pressed the button
  bool builds_ = false;                                           // for as long as he holds the right one
  double rest_ = 0, next_place_ = 0, glance_ = 0, next_way_ = 0;  // seconds left
  std::vector<Box> boxes_;
  json pos_;  // as told last, as the rest
  Told told_;
  // Seconds. What time it is here, by how much the page's clock is ahead, and how old is what it shows of others.
  double clock_ = 0, ahead_ = -1e9, late_ = 0;
  double silent_at_ = 1e99;
};

}  // namespace

std::unique_ptr<Subject> hands(Shared& shared) { return std::make_unique<Hands>(shared); }

}  // namespace web
