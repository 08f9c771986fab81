// On the HUD: notices that rise in the corner and slide out again, and the name of what is in hand.
#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

constexpr int kTop = 0xDEAD;  // above everything
// Lengths are HUD offsets, the speed is offsets per second and the waits are seconds. As ease
// divides by limit - 5, some speed is left at the limit itself: at kOutside it is 1 - (330 /
// 335)^4, about 0.06, so a notice still gets past.
constexpr double kSpeed = 300, kWait = 3, kTextStays = 3, kNoticeHeight = 125, kOutside = -330;

/// Slower towards the limit.
double ease(double value, double limit) { return 1 - std::pow(value / (limit - 5), 4); }

// Moves the parts by the same amount, so they keep their distances and move can take the
// background's offset for the whole notice.
void shift(Player& player, const Notice& notice, double x, double y) {
  for (const int id : {notice.bg, notice.img, notice.text})
    if (HudElement* const element = player.hud(id)) {
      element->offset_x += x;
      element->offset_y += y;
    }
}

/// False once it is gone.
bool move(Player& player, Notice& notice, int place, int count, double dtime) {
  const HudElement* const back = player.hud(notice.bg);
  if (!back) return false;
  const double x = back->offset_x, y = back->offset_y;
  if (y < notice.max_y) {
    // Offsets are negative upwards, so y below max_y means that the notice has risen far enough.
    // From then on its time runs, also while it slides out.
    notice.show = false;
    notice.timer += dtime;
  }
  if (notice.show) {
    // Of three notices, the oldest gets (3 - 1 + 1) / 1.45, about 2.07 times the speed; the newest
    // would get 0.69 but is held at 1.
    const double haste = std::max(1.0, (count - place + 1) / 1.45);  // older ones have further to go
    shift(player, notice, 0, -kSpeed * ease(y, notice.max_y) * dtime * haste);
  } else if (notice.timer >= kWait) {
    shift(player, notice, -kSpeed * 2.6 * ease(x, kOutside) * dtime, 0);
    // x was read before the shift, so the elements go in the step after the one that takes them
    // past kOutside.
    if (x < kOutside) {
      for (const int id : {notice.bg, notice.img, notice.text}) player.remove_hud(id);
      return false;
    }
  }
  return true;
}

void show_wielded(const Screen& screen, Player& player, PlayerData& data, double dtime) {
  HudElement* const element = player.hud(data.wielditem);
  if (!element) return;
  if (!data.wielditem_hud) return element->text.clear();
  data.timer += dtime;
  // The slot is compared, not the item: another item put into the same slot does not bring the
  // text back.
  if (player.wield_index() == data.old_wieldidx) {
    if (data.timer >= kTextStays) element->text.clear();
    return;
  }
  data.timer = 0;
  data.old_wieldidx = player.wield_index();
  const ItemStack item = player.wielded_item();
  // A name in the stack's own meta comes before that of its definition. An empty hand leaves the
  // text empty.
  std::string text = strip_escapes(item.meta().get("short_description"));
  std::erase(text, '\x1b');
  if (text.empty() && !item.empty()) text = item.short_description(screen.server.content);
  element->text = trim(text);
}

}  // namespace

void set_up_hud(Screen& screen, Player& player, PlayerData& data) {
  data.wielditem = player.add_hud({.position_x = 0.5,
                                   .position_y = 1,
                                   .offset_y = screen.damage_enabled() ? -90.0 : -75.0,
                                   .alignment_y = -1,
                                   .number = 0xFFFFFF,
                                   .z_index = kTop,
                                   .style = 1});
  for (Waypoint& waypoint : data.waypoints)
    if (!waypoint.hide) show_marker(player, waypoint);
}

void add_notice(Screen& screen, Player& player, PlayerData& data, const std::string& message,
                const std::string& image) {
  // The scale also tells the kinds apart: above 0 it is an image, 0 makes white text in style 1.
  const auto element = [&](const char* type, double x, double y, double scale, const std::string& text) {
    return player.add_hud({.type = type,
                           .position_y = 1,
                           .offset_x = x,
                           .offset_y = y,
                           .alignment_x = 1,
                           .alignment_y = 1,
                           .scale_x = scale,
                           .scale_y = scale,
                           .text = text,
                           .number = scale > 0 ? 0 : 0xFFFFFF,
                           .z_index = kTop,
                           .style = scale > 0 ? 0 : 1});
  };
  data.notices.push_back({.bg = element("image", 10, 0, 0.6, "tabrix_bg_notif.png"),
                          .img = element("image", 20, 20, 1, image.empty() ? "" : image + "^[resize:64x64"),
                          .text = element("text", 100, 40, 0, message)});
  screen.sound(player, "tabrix_achievement", 1);
  const int count = int(data.notices.size());
  // With three notices the first gets max_y -375 and timer 1, the second -250 and 0.5. The head
  // start makes older ones leave sooner; a notice already waiting rises again.
  for (int i = 1; i < count; ++i) {  // the older ones make room
    Notice& notice = data.notices[size_t(i) - 1];
    notice.show = true;
    notice.max_y = -kNoticeHeight * (count - i + 1);
    notice.timer = 0.5 * (count - i);
  }
}

void step_hud(Screen& screen, Player& player, PlayerData& data, double dtime) {
  const int count = int(data.notices.size());
  int place = 0;
  // The count is taken before any are erased, so a notice that goes in this step does not change
  // the haste of those after it.
  std::erase_if(data.notices, [&](Notice& notice) { return !move(player, notice, ++place, count, dtime); });
  show_wielded(screen, player, data, dtime);
}

}  // namespace tabrix
