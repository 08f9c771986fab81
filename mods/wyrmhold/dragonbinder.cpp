// The dragonbinder carries a dragon in the bag, lets it out, and calls it back.
#include "default/default.h"
#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

const Translator t("wyrmhold");
constexpr std::string_view kBinder = "wyrmhold:dragonbinder";

/// Nobody in it, and nobody it belongs to.
ItemStack emptied(ItemStack binder) {
  // `stored_aging` isn't among these, so the holder's choice about aging outlives the dragon.
  for (const char* const key : {"mob", "dragon_id", "staticdata"}) binder.meta().remove(key);
  binder.meta().set("description", t("Dragonbinder"));
  return binder;
}

/// Its dragon is out.
ItemStack linked(ItemStack binder) {
  // `mob` and `dragon_id` stay, and with them the binder can still call its dragon. Dropping
  // `staticdata` is what makes it count as empty.
  Metadata& meta = binder.meta();
  std::string text = t("Dragonbinder") + "\n" + correct_name(meta.get("mob"));
  if (meta.has("nametag")) text += "\n" + infotext(meta.get("nametag"));
  meta.set("description", text);
  meta.remove("staticdata");
  return binder;
}

// Without a record nothing is taken in and the binder stays as it is. The other functions only ask
// whether `staticdata` is present; the dragon itself comes back through its id and record.
std::optional<ItemStack> take_in(Server& server, ItemStack binder, Dragon& dragon) {
  Record* const record = wyrmhold(server).record(dragon.dragon_id);
  if (!record) return {};
  // The substitute name is stored too, so `linked` can show it later.
  const std::string name = dragon.nametag.empty() ? t("Nameless Dragon") : dragon.nametag;
  Metadata& meta = binder.meta();
  meta.set("mob", dragon.object.entity_name());
  meta.set("dragon_id", dragon.dragon_id);
  meta.set("staticdata", record->staticdata);
  meta.set("nametag", name);
  // Age is shown in whole days: 75.5 reads 75.
  meta.set("description", t("Dragonbinder") + "\n" + correct_name(dragon.object.entity_name()) + "\n" + infotext(name) +
                              "\n" + infotext(number_text(std::floor(dragon.age))) + "\n" +
                              infotext(correct_name(dragon.color())));
  // Without a timestamp `let_out` credits no time, so a dragon that isn't to age must not keep one
  // from an earlier stay.
  if (meta.get_int("stored_aging") >= 1)
    meta.set_int("timestamp", server.clock->wall_time());
  else
    meta.remove("timestamp");
  // This flag, not the binder, decides whether the dragon is inside. It keeps copies of one binder
  // from letting out several.
  record->stored_in_item = true;
  dragon.object.remove();
  return binder;
}

/// A click into the air, or on somebody.
std::optional<ItemStack> use(Server& server, ItemStack binder, Player& player, const Pointed& pointed) {
  Metadata& meta = binder.meta();
  // An empty result leaves the item in the hand unchanged. A full binder does nothing here, so its
  // aging can't be switched either.
  if (meta.has("staticdata")) return {};
  if (player.held.sneak) {
    const bool ages = meta.get_int("stored_aging") < 1;
    meta.set_int("stored_aging", ages);
    server.chat_to(player.name(),
                   ages ? t("Your Dragon will age while stored.") : t("Your Dragon will not age while stored."));
    return binder;
  }
  const std::string id = meta.get("dragon_id");
  Dragon* const clicked = pointed.is_object() && pointed.ref ? pointed.ref.entity<Dragon>() : nullptr;
  // A ridden dragon isn't taken, whoever clicks.
  const bool is_free = clicked && !clicked->dragon_id.empty() && !clicked->rider;
  // Ownership is asked only for the first catch. A linked binder takes its own dragon back for
  // whoever holds it.
  if (id.empty()) return is_free && clicked->owned_by(player) ? take_in(server, binder, *clicked) : std::nullopt;

  const Record* const record = wyrmhold(server).record(id);
  // The dragon no longer exists, so the link is dropped.
  if (!record) return emptied(std::move(binder));
  if (is_free && clicked->dragon_id == id) return take_in(server, std::move(binder), *clicked);
  // It sits in a binder with the same link, so there is nothing to call.
  if (record->stored_in_item) return {};
  // An awake dragon is simply moved; one that sleeps in unloaded land has to be brought back from
  // its record.
  if (Dragon* const dragon = wyrmhold(server).awake(id))
    dragon->object.set_pos(player.pos());
  else if (!call_dragon(server, player.pos(), id))
    return {};
  server.chat_to(player.name(), t("Teleporting Dragon"));
  return {};
}

/// A click on a node: the dragon comes out above it.
std::optional<ItemStack> let_out(Server& server, ItemStack binder, Actor& placer, const Pointed& pointed) {
  // The node gets the click first, so a chest opens instead of having a dragon put on it.
  if (auto kept = server.click_node(binder, &placer, pointed)) return kept;
  if (server.hooks.refuses(pointed.above, placer.name())) return {};
  const std::string id = binder.meta().get("dragon_id");
  const Record* const record = id.empty() ? nullptr : wyrmhold(server).record(id);
  if (!record) return emptied(std::move(binder));
  const bool was_full = binder.meta().has("staticdata");
  // Another binder with the same link has already let it out. A full one becomes merely linked,
  // and no second dragon appears.
  if (!record->stored_in_item) return was_full ? std::optional(linked(std::move(binder))) : std::nullopt;

  // A click on the ground at y 0 has `above` at y 1, so the dragon appears at y 4 and drops.
  const ObjectRef added = call_dragon(server, up(pointed.above, 3), id);
  // The binder hasn't been changed yet, so a failure keeps the dragon inside.
  if (!added) return {};
  if (const int64_t since = binder.meta().get_int("timestamp"); since > 0 && was_full) {
    const int64_t now = server.clock->wall_time();
    // Time inside counts half: 2400 seconds take 1200 off the timer. A clock that was set back
    // counts as no time.
    added.entity<Dragon>()->growth_timer -= double(std::max<int64_t>(0, now - since)) / 2;
    binder.meta().set_int("timestamp", now);
  }
  return linked(std::move(binder));
}

}  // namespace

// The handlers keep a reference to the server, which has to outlive them. One binder per stack,
// since its metadata describes a single dragon.
void register_dragonbinder(Server& server) {
  server.content.register_craft_item(
      kBinder,
      {.description = t("Dragonbinder"),
       .inventory_image = "wyrmhold_dragonbinder.png",
       .stack_max = 1,
       .on_place = [&server](ItemStack binder, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
         if (!placer || !pointed.is_node()) return {};
         return let_out(server, std::move(binder), *placer, pointed);
       },
       .on_secondary_use = [&server](ItemStack binder, Actor* user,
                                     const Pointed& pointed) -> std::optional<ItemStack> {
         Player* const player = as_player(user);
         return player ? use(server, std::move(binder), *player, pointed) : std::nullopt;
       }});
}

}  // namespace wyrmhold
