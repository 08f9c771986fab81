// Getting on and off whatever carries or holds a player.
#include "player_api/player_api.h"

namespace player_api {
namespace {

using namespace engine;

/// As he was on foot.
struct OnFoot {
  // Finding this extension also tells get_off that there is something to give back.
  Vec3 size;
};

}  // namespace

bool get_on(Player& player, const ObjectRef& carrier, const Seat& seat) {
  auto& api = player.server().packages.get<PlayerApi>();
  if (player.hp() <= 0 || api.lies(player)) return false;
  ObjectRef ref = player.ref();
  // Mounting the same carrier again changes nothing, so a rider who already sits isn't made to
  // stand.
  if (carrier && ref.parent() == carrier) return true;
  get_off(player);  // whatever held him gives back what it took first
  if (carrier) {
    ref.attach(carrier, seat.bone, seat.offset, seat.rotation);
    // Nothing has been saved or marked yet, so a failed attachment needs no undoing.
    if (ref.parent() != carrier) return false;
  }
  // From here on animate leaves the pose alone.
  api.player_attached[player.name()] = true;
  player.extensions.get<OnFoot>().size = player.properties().visual_size;
  player.eye_offset_first = seat.eyes_first;
  player.eye_offset_third = seat.eyes_third;
  api.set_animation(player, "stand", 30, true);
  if (seat.sits_after)
    player.server().after(*seat.sits_after, [&api, &server = player.server(), name = player.name(), carrier] {
      // Found again by name, since the player may have left during the delay. He sits only if he
      // is still on the same carrier.
      Player* const rider = server.get_player_by_name(name);
      if (rider && carrier && rider->ref().parent() == carrier) api.set_animation(*rider, "sit", 30, true);
    });
  return true;
}

void get_off(Player& player) {
  player.ref().detach();
  // Looked up only after detaching: if the carrier calls get_off from its detach callback, that
  // inner call has already restored everything, and this one finds no record and stops.
  const OnFoot* const before = player.extensions.find<OnFoot>();
  if (!before || player.ref().parent()) return;
  // The size must be copied out before the extension is removed, as the pointer ends with it.
  player.properties().visual_size = before->size;
  player.extensions.remove<OnFoot>();
  player.eye_offset_first = player.eye_offset_third = {};
  auto& api = player.server().packages.get<PlayerApi>();
  api.player_attached[player.name()] = false;
  api.set_animation(player, "stand", 30, true);
}

bool has_free_hand(Player& player) {
  const ItemStack held = player.wielded_item();
  if (held.empty()) return true;
  const ItemDef* const item = held.definition(player.server().content);
  if (!player.ref().parent() && !(item && item->on_secondary_use))
    player.server().chat_to(player.name(), "That takes an empty hand.");
  return false;
}

}  // namespace player_api
