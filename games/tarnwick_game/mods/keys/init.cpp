/*
 * Registers two craft items, a key and a skeleton key, whose handlers leave the decision to the
 * node clicked. Using a skeleton key offers the node's lock a fresh secret and turns one skeleton
 * key into a key that stores whatever secret the lock answers with. Placing a key passes the
 * position and the player to the lock's own callback. No secrets are compared here.
 */
#include <fmt/format.h>

#include "default/default.h"
#include "keys/keys.h"

namespace keys {
namespace {

using namespace engine;

// Null both for a node without a definition and for one without the extension, so callers need a
// single check.
const default_::KeyNode* lock_at(const Server& server, Pos pos) {
  const ItemDef* const def = server.world.def(pos);
  return def ? def->extensions.find<default_::KeyNode>() : nullptr;
}

// Each draw is padded to four hex digits, 0x2a becoming "002a", so the result has 16 characters
// whatever is drawn.
std::string new_secret(Random& random) {
  std::string secret;
  for (int i = 0; i < 4; ++i) secret += fmt::format("{:04x}", random(0, 0xffff));
  return secret;
}

std::optional<ItemStack> cut_key(Server& server, ItemStack stack, Actor* user, const Pointed& pointed) {
  Player* const player = as_player(user);
  if (!player || !pointed.is_node()) return {};
  const auto* const lock = lock_at(server, pointed.under);
  if (!lock || !lock->on_skeleton_key_use) return {};
  // Read before the lock's callback runs, so that the label names the node as it was when clicked.
  const std::string description = server.world.def(pointed.under)->description;
  const auto answer = lock->on_skeleton_key_use(pointed.under, *player, new_secret(server.random));
  // An empty secret counts as a refusal, and as the stack is still untouched, a refusal costs no
  // skeleton key.
  if (!answer || answer->secret.empty()) return {};

  stack.take();
  ItemStack key("keys:key", 1);
  key.meta().set("secret", answer->secret);
  key.meta().set("description", Translator("keys")("Key to @1's @2", player->name(), description));
  // The last skeleton key is replaced by the new key. From a stack of 5, the remaining 4 are
  // returned and the key is given separately.
  if (stack.empty()) return key;
  server.give(*player, std::move(key));
  return stack;
}

std::optional<ItemStack> use_key(Server& server, const ItemStack& stack, Actor* user, const Pointed& pointed) {
  // The click-through goes first: when it yields a stack, the lock isn't asked.
  if (auto kept = server.click_through(stack, user, pointed)) return kept;
  Player* const player = as_player(user);
  if (!player || !pointed.is_node()) return {};
  if (const auto* const lock = lock_at(server, pointed.under)) lock->on_key_use(pointed.under, *player);
  return {};
}

}  // namespace

void init(Server& server) {
  const Translator t("keys");
  server.content.register_craft_item("keys:key",
                                     {.description = t("Key"),
                                      .inventory_image = "keys_key.png",
                                      .groups = "key=1 not_in_creative_inventory=1",
                                      .on_place = [&server](ItemStack stack, Actor* user, const Pointed& pointed) {
                                        return use_key(server, stack, user, pointed);
                                      }});
  server.content.register_craft_item("keys:skeleton_key",
                                     {.description = t("Skeleton Key"),
                                      .inventory_image = "keys_key_skeleton.png",
                                      .on_use = [&server](ItemStack stack, Actor* user, const Pointed& pointed) {
                                        return cut_key(server, std::move(stack), user, pointed);
                                      }});
  server.hooks.register_craft(shaped("keys:skeleton_key", "default:gold_ingot"));
  server.hooks.register_craft(cooking("default:gold_ingot", "keys:key", 5));
  server.hooks.register_craft(cooking("default:gold_ingot", "keys:skeleton_key", 5));
  server.content.register_alias("default:key", "keys:key");
  server.content.register_alias("default:skeleton_key", "keys:skeleton_key");
}

}  // namespace keys
