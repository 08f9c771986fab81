// What a player does: keys, looks and clicks go to the server; where he is and what he points at come back.
#include <algorithm>
#include <cmath>

#include "web/subject.h"

namespace web {
namespace {

// Rounding hides tiny movements, which would otherwise count as news at each call.
double thousandth(double v) { return std::round(v * 1000) / 1000; }
json place(Vec3 v) { return {thousandth(v.x), thousandth(v.y), thousandth(v.z)}; }

/// A number that the page sent, or what holds without one.
double number(const json& said, const char* key, double fallback) {
  // A value of another type is treated like a missing one, so a malformed message doesn't throw
  // here.
  const auto at = said.find(key);
  return at != said.end() && at->is_number() ? at->get<double>() : fallback;
}
bool flag(const json& said, const char* key) {
  const auto at = said.find(key);
  return at != said.end() && at->is_boolean() && at->get<bool>();
}

class Hands final : public Subject {
 public:
  void take(const Viewer& viewer, const json& said) override {
    Clients& clients = viewer.server.clients();
    Player& player = viewer.player;
    // Both angles belong in one message: a pitch without yaw is ignored, and yaw without pitch
    // sets the pitch to 0.
    if (said.contains("yaw")) clients.look(player, number(said, "yaw", 0), number(said, "pitch", 0));
    if (const auto keys = said.find("keys"); keys != said.end() && keys->is_string())
      clients.set_keys(player, held(keys->get<std::string>()));
    // Clamped while still a double, since casting one that doesn't fit an int is undefined.
    if (said.contains("select")) clients.select(player, int(std::clamp(number(said, "select", 1), 0.0, 99.0)));
    // Remembers the button for show(), which goes on digging while it is held.
    if (said.contains("left")) digs_ = flag(said, "left"), digs_ ? press(viewer) : clients.stop_digging(player);
    if (said.contains("right")) clients.right_click(player);
    if (said.contains("drop")) clients.drop(player, int(std::clamp(number(said, "drop", 1), 1.0, 65535.0)));
  }

  void show(const Viewer& viewer, double) override {
    Player& player = viewer.player;
    // Who holds the button goes on with what comes after the node that has just broken.
    if (digs_ && !viewer.server.clients().digging(player)) dig(viewer);
    json news;
    json pos = place(player.ref().pos());
    if (pos != pos_) news["pos"] = pos_ = std::move(pos);
    json me{{"eye", player.properties().eye_height}, {"slot", player.wield_slot}};
    const Pointed at = viewer.server.pointed_by(player);
    // Left out when no node is pointed at. As "me" is compared and sent whole, its absence tells
    // the page so.
    if (at.is_node()) me["at"] = place(at.under);
    if (const auto digging = viewer.server.clients().digging(player)) me["digs"] = thousandth(digging->second);
    if (me != me_) news["me"] = me_ = std::move(me);
    if (!news.empty()) viewer.tell(news);
  }

 private:
  static Keys held(const std::string& letters) {
    // The string lists the keys held now, not changes to them: "wj" means up and jump, and
    // whatever isn't named is let go.
    const auto key = [&](char c) { return letters.find(c) != letters.npos; };
    Keys keys;
    keys.up = key('w'), keys.down = key('s'), keys.left = key('a'), keys.right = key('d');
    keys.jump = key('j'), keys.sneak = key('n'), keys.aux1 = key('e'), keys.zoom = key('z');
    return keys;
  }
  void press(const Viewer& viewer) {
    // The click goes first; what is pointed at is then asked anew, so digging starts from the
    // state after the click.
    viewer.server.clients().left_click(viewer.player);
    dig(viewer);
  }
  void dig(const Viewer& viewer) {
    const Pointed at = viewer.server.pointed_by(viewer.player);
    if (at.is_node()) viewer.server.clients().start_digging(viewer.player, at.under);
  }

  bool digs_ = false;
  json pos_, me_;  // as told last
};

}  // namespace

std::unique_ptr<Subject> hands(Shared&) { return std::make_unique<Hands>(); }

}  // namespace web
