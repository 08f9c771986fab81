/*
 * Decides who may use an owned node and offers small helpers for placing nodes. `add_interaction`
 * hands the decision to other code through `can_interact_with_node` and adds `tell` to what the
 * content can report about an item.
 */
#include "default/parts.h"

namespace default_ {
namespace {

bool can_interact(Server& server, Actor* actor, Pos pos) {
  Player* const player = engine::as_player(actor);
  if (!player) return false;
  if (server.has_privilege(player->name(), "protection_bypass")) return true;
  const auto& meta = server.world.meta(pos);
  const std::string& owner = meta.get("owner");
  if (owner.empty() || owner == player->name()) return true;
  const ItemStack held = player->wielded_item();
  // Someone who is not the owner gets in only with a key in hand whose secret fits the node.
  if (server.content.group(held.name(), "key") != 1) return false;
  const std::string secret = key_secret(held);
  // A key without a secret must open nothing; without the first test it would match a lock whose
  // secret is empty too.
  return !secret.empty() && secret == meta.get("key_lock_secret");
}

}  // namespace

// Gives an empty string when neither form of the key holds a secret, which `can_interact` takes as
// no key.
std::string key_secret(const ItemStack& key) {
  if (const std::string& secret = key.meta().get("secret"); !secret.empty()) return secret;
  const auto old = engine::parse_json(key.meta().get(""));  // keys of older worlds
  return old ? (*old)["secret"].text_or("") : "";
}

void play_placed(Server& server, Pos pos) {
  const ItemDef* const def = server.world.def(pos);
  if (def && def->sounds.place) server.play_sound(*def->sounds.place, {.pos = pos}, true);
}

ItemStack place_turned(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed) {
  return server.rotate_and_place(std::move(stack), placer, pointed).stack;
}

/// What all packages hang on nodes and items, as far as it is no function.
static engine::Table tell(const Server& server, std::string_view name) {
  engine::Table facts;
  const ItemDef* const def = server.content.find(name);
  if (!def) return facts;
  if (const TntLoss* const loss = def->extensions.find<TntLoss>()) facts.set("_tnt_loss", loss->tnt_loss);
  const RotateNode* const rotate = def->extensions.find<RotateNode>();
  // Tells only of a node that has the extension but no function in it, meaning it must not be
  // turned.
  if (rotate && !rotate->on_rotate) facts.set("on_rotate", false);
  return facts;
}

void add_interaction(Server& server, Default& default_) {
  server.content.about.push_back([&server](std::string_view name) { return tell(server, name); });
  default_.can_interact_with_node = [&server](Actor* actor, Pos pos) { return can_interact(server, actor, pos); };
}

}  // namespace default_
