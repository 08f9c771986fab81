// What the world keeps of players: one text, written whenever the world is saved, so that bags and inventories are
// always of one moment.
#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

constexpr const char* kKey = "data";

/// Numbers as a form would have set them, whatever was stored.
void tidy(Kept& kept) {
  // Stored numbers are forced back into range before other code uses them as sizes or places, so a
  // stored font size of 50 becomes kLargestFont.
  kept.font_size = std::clamp(kept.font_size, -kLargestFont, kLargestFont);
  kept.sort = std::max(1, kept.sort);
  kept.known_recipes = std::max(0, kept.known_recipes);
  for (Waypoint& waypoint : kept.waypoints) waypoint.color = std::clamp(waypoint.color, 0, 0xFFFFFF);
  std::erase_if(kept.waypoints, [](const Waypoint& waypoint) { return !parse_pos(waypoint.pos); });
  if (ItemStack(kept.bag).empty()) kept.bag.clear();
}

}  // namespace

// One bad record doesn't cost the others: it is skipped, and the whole text goes to
// keep_unreadable once at the end.
void load_records(Screen& screen) {
  const std::string text = screen.server.storage().get(kKey);
  if (text.empty()) return;
  const std::optional<Value> value = deserialize(text);
  bool readable = value && value->table();
  if (readable)
    for (const auto& [name, record] : *value->table()) {
      const auto* const player = std::get_if<std::string>(&name);
      readable = readable && player && record.table();
      if (!player || !record.table()) continue;
      PlayerData& data = screen.tabrix.data[*player];
      data.load(*record.table());
      tidy(data);
      // This is the record as read, before tidy, so a value that tidying changed counts as a
      // difference at the player's next save.
      screen.stored[*player] = write_literal(record);
    }
  if (!readable) screen.server.keep_unreadable("tabrix", text);
}

void save_records(Screen& screen) {
  const Kept example;
  bool changed = false;
  for (auto& [name, data] : screen.tabrix.data) {
    // The exchange stands first so that the flag is cleared for present players too. Those skipped
    // keep their earlier text in `stored`.
    if (!std::exchange(data.changed, false) && !data.here) continue;
    std::string text = write_literal(data.save(&example));
    std::string& stored = screen.stored[name];
    changed = changed || text != stored;
    stored = std::move(text);
  }
  if (!changed) return;
  std::string text = "return {";
  for (const auto& [name, record] : screen.stored) text += '[' + write_literal(name) + "]=" + record + ',';
  // A change means that at least one record was appended, so the character overwritten is its
  // trailing comma.
  text.back() = '}';
  screen.server.storage().set(kKey, text);
}

void shrink(PlayerData& data) {
  // Copying to a plain Kept saves the lasting part from the reset below. Since that also clears
  // `here`, `changed` must be set for the next save to include this player.
  const Kept kept = data;
  data = PlayerData();
  static_cast<Kept&>(data) = kept;
  data.changed = true;
}

}  // namespace tabrix
