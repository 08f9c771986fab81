/*
 * Builds the windows of shelves and acts on what players press in them. show_to notes in
 * open_shelves which compartment a player looks at, under which form name and whether in the share
 * view. form_submitted finds the compartment again through that note, checks that the player is
 * still admitted and passes the buttons to answer. close_shelf drops the note and swings the doors
 * shut; quitting, answering another form, opening another compartment and leaving the game all end
 * there.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <cmath>

#include "engine/server/clients.h"
#include "furnex/decor_api/shelves.h"

namespace furnex {
namespace {

constexpr double kGap = 0.25;  // between slots

// Accepts 1 to 20 letters, digits, underscores or hyphens. The cast matters, as isalnum is
// undefined for negative chars. An accepted name also becomes part of a button's name in the share
// form.
bool is_player_name(std::string_view name) {
  return !name.empty() && name.size() <= 20 &&
         std::all_of(name.begin(), name.end(), [](char c) { return std::isalnum(uint8_t(c)) || c == '_' || c == '-'; });
}

/// What somebody who may use the compartment has pressed. Buttons that aren't theirs do nothing.
void answer(Compartment& here, Player& player, const Fields& fields) {
  // The lock can be dereferenced because form_submitted asks admits first, and that refuses when
  // the lock can't be read.
  Lock lock = *here.lock();
  const auto pressed = [&](const std::string& name) { return fields.contains(name); };
  if (pressed("share_close_button")) return here.show_to(player);
  if (pressed("lock_button") && lock.owner.empty()) {
    if (here.server.hooks.refuses(here.pos, player.name())) return;
    here.set_lock({.owner = player.name()});
    return here.show_to(player);
  }
  // From here on only the owner gets through. On an unlocked shelf the owner is empty and matches
  // no player's name.
  if (lock.owner != player.name()) return;
  if (pressed("unlock_button")) {
    here.set_lock({});
    return here.show_to(player);
  }
  // Points into lock.share, so it mustn't be used once push_back has run; the else below sees to
  // that.
  const auto gone =
      std::find_if(lock.share.begin(), lock.share.end(), [&](auto& name) { return pressed("share_remove_" + name); });
  if (pressed("share_add_button")) {
    const auto typed = fields.find("share_add_field");
    // A name that doesn't pass is dropped, but the share form is still shown again.
    if (typed != fields.end() && is_player_name(typed->second)) lock.share.push_back(typed->second);
  } else if (gone != lock.share.end()) {
    lock.share.erase(gone);
  } else if (!pressed("share_button")) {
    return;
  }
  here.set_lock(lock);
  here.show_to(player, true);
}

bool form_submitted(Server& server, Player& player, const std::string& form_name, const Fields& fields) {
  const auto& open = server.packages.get<Furnex>().open_shelves;
  const auto at = open.find(player.name());
  if (at == open.end()) return false;
  // Whoever answers another form has turned away from the piece.
  if (at->second.form != form_name || fields.contains("quit")) {
    // Worked out before close_shelf, which takes the entry that at points to out of the map.
    const bool is_ours = at->second.form == form_name;
    close_shelf(server, player);
    return is_ours;
  }
  // Somebody who may no longer use the compartment gets no answer, yet the form counts as handled.
  if (Compartment here(server, at->second.pos, at->second.index); here.admits(&player)) answer(here, player, fields);
  return true;
}

}  // namespace

// Empty without an owner. With owner ann and bob in the group it reads "Owned by ann", "Share
// group:" and an indented "bob", each on its own line.
std::string build_infotext(const Furnex& furnex, const Lock& lock) {
  if (lock.owner.empty()) return "";
  std::string text = furnex.S("Owned by ") + lock.owner + furnex.S("\nShare group:\n");
  for (const std::string& name : lock.share) text += '\t' + name + '\n';
  return text;
}

std::string build_main_form(const Compartment& here, const Player& player) {
  const auto& S = here.server.packages.get<Furnex>().S;
  const Shelf& shelf = *here.shelf;
  const std::string place = "detached:" + here.name("inv"), list = here.name("list");
  const bool cooker = shelf.holds == Holds::cooker;
  // Eight columns at least, as the player's own inventory below has eight. A shelf 3 wide and 2
  // high gives wide = 8 + 1.75 + 2 = 11.75, middle = 5.375, right = 10.5 and high = 2.25. A cooker
  // adds 1 to the height, the bool counting as a number.
  const double columns = std::max(shelf.w, 8), wide = columns + (columns - 1) * kGap + 2,
               high = shelf.h + (shelf.h - 1) * kGap + cooker, middle = (wide - 1) / 2, right = wide - 1.25;
  const double percent = here.percent();

  Form form;
  form.version(4).size(wide, high + 5.5 + 3 * kGap).list("current_player", "main", 0.5, high + 1, 8, 4);
  if (cooker)
    form.image(middle, 0.5, 1, 1,
               fmt::format("furnex_cooker_active_bg.png^[lowpart:{:f}:furnex_cooker_active_fs.png", percent));
  form.list(place, list, cooker ? middle : 0.5, 0.5, shelf.w, shelf.h);
  if (shelf.holds == Holds::trash) form.image(0.5, 0.5, 1, 1, "furnex_trash_icon.png");
  if (cooker)
    form.image(0.5, 0.5, 1, 1, "furnex_cooker_fire_off.png")
        .image(0.5, 0.5, 1, 1, "furnex_cooker_fire_on.png")
        .style_type("label", {{"font", "bold"}, {"font_size", "*2"}})
        .label(middle + 1.5, 1, fmt::format("{} %", std::lround(percent)));
  // The ring lets a shift-click send stacks back and forth between the shelf and the player's
  // inventory.
  form.listring(place, list).listring("current_player", "main");

  const Lock lock = here.lock().value_or(Lock());
  // An unlocked shelf offers everyone the lock, a locked one offers its owner unlocking and
  // sharing. Members of the share group see neither.
  if (lock.owner.empty())
    form.image_button(right, 0.5, 0.75, 0.75, "furnex_lock_icon.png", "lock_button")
        .tooltip("lock_button", S("Lock Shelf\n(do it accessible only by you and everyone from the share group)"));
  else if (lock.owner == player.name())
    form.image_button(right, 0.5, 0.75, 0.75, "furnex_unlock_icon.png", "unlock_button")
        .tooltip("unlock_button", S("Unlock Shelf\n(do it accessible by everyone)"))
        .image_button(right, 1.5, 0.75, 0.75, "furnex_share_icon.png", "share_button")
        .tooltip("share_button", S("Share access\n(provide access to certain players)"));
  return form;
}

std::string build_share_form(const Server& server, const std::vector<std::string>& members) {
  const auto& S = server.packages.get<Furnex>().S;
  const double n = double(members.size());
  // Three rows of 1.25 fill the 3.75 high container, so up to three members need no scrolling.
  // Five give 2 + 3 * 0.25 = 2.75, rounded up to 3, so the range is 30 and the step 30 / 7 = 4. By
  // default ten scroll units move the content by one.
  const int range = n <= 3 ? 0 : int(std::ceil((n - 3) + (n - 2) * kGap)) * 10;
  const std::string step = std::to_string(range / 7);
  Form form;
  form.version(4)
      .size(8, 6.5)
      .image_button(7.25, 0.25, 0.5, 0.5, "furnex_remove_icon.png", "share_close_button")
      .box(0.5, 1, 7, 3.75, "#808080")
      .scrollbaroptions({"min=0", "max=" + std::to_string(range), "smallstep=" + step, "largestep=" + step})
      .scrollbar(7.1, 1, 0.4, 3.75, "vertical", "share_scrlbar", 0)
      .scroll_container(0.5, 1, 6.5, 3.75, "share_scrlbar", "vertical");
  double y = 0.125;
  for (const std::string& name : members) {
    const Player* const there = server.get_player_by_name(name);
    // Cuts the face out of the skin. Members who are offline get no picture, but can still be
    // removed.
    if (there && !there->properties().textures.empty())
      form.image(0.25, y, 1, 1, there->properties().textures.front() + "^[sheet:8x4:1,1");
    form.label(1.5, y + 0.5, name).image_button(5.25, y, 1, 1, "furnex_remove_icon.png", "share_remove_" + name);
    y += 1.25;
  }
  form.scroll_container_end()
      .field(0.5, 5.5, 5, 0.75, "share_add_field", S("Enter name of player to add to the group"), "")
      .button(5.75, 5.5, 1.75, 0.75, "share_add_button", S("Add"));
  return form;
}

// Also used to redraw: only a note for another form makes close_shelf run, so pressing a button
// doesn't shut the doors. Opening them is left to the caller. The share view dereferences the
// lock, which must be readable.
void Compartment::show_to(Player& player, bool sharing) const {
  auto& open = server.packages.get<Furnex>().open_shelves;
  const std::string form = name("fs");
  if (const auto at = open.find(player.name()); at != open.end() && at->second.form != form)
    close_shelf(server, player);
  open[player.name()] = {pos, index, form, sharing};
  server.show_form(player, form, sharing ? build_share_form(server, lock()->share) : build_main_form(*this, player));
}

// Redraws the main form for those who look at this compartment. A player in the share view is
// passed over, or the main form would replace it. The client's current form is checked too, so
// that no window pops up over another.
void Compartment::refresh_forms() const {
  const std::string form = name("fs");
  for (Player* const player : server.get_connected_players()) {
    const auto& open = server.packages.get<Furnex>().open_shelves;
    const auto at = open.find(player->name());
    if (at == open.end() || at->second.form != form || at->second.sharing) continue;
    if (server.clients().form(*player).name == form && admits(player)) show_to(*player);
  }
}

// Takes the note out before anything else, so a second call finds nothing and does nothing. If no
// such compartment stands there any more, only the note goes.
void close_shelf(Server& server, const Player& player) {
  const auto open = server.packages.get<Furnex>().open_shelves.extract(player.name());
  if (open.empty()) return;
  if (const Compartment here(server, open.mapped().pos, open.mapped().index); here) here.swing(-1);
}

void add_shelf_forms(Server& server) {
  server.on_form_submitted([&server](Player& player, const std::string& form_name, const Fields& fields) {
    return form_submitted(server, player, form_name, fields);
  });
  server.on_leave([&server](Player& player) { close_shelf(server, player); });
}

}  // namespace furnex
