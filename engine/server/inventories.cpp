// Where inventories are found: players, nodes, detached ones.
#include "engine/server/impl.h"

namespace engine {

// Leads from the text of an address to the inventory itself, and keeps the detached inventories by
// name. `parse_address` only reads the text; whether anything is there shows when `inventory`
// looks it up and answers null if not. `node_address` writes what `parse_address` reads back: the
// position 1, -2, 3 becomes `nodemeta:1,-2,3`.
std::string node_address(Pos pos) {
  return "nodemeta:" + std::to_string(pos.x) + ',' + std::to_string(pos.y) + ',' + std::to_string(pos.z);
}

Inventory& Server::create_detached(std::string_view name, DetachedCallbacks callbacks, std::string_view player_name) {
  // An existing one is emptied and used again, so that whoever holds a reference sees the new one.
  auto& entry = impl_->detached[std::string(name)];
  if (!entry) entry = std::make_shared<DetachedInventory>(content);
  entry->inventory.clear();
  // A new object instead of a change to the old one, since a callback of the old set may be
  // running right now and its caller still holds that set.
  entry->callbacks = std::make_shared<const DetachedCallbacks>(std::move(callbacks));
  entry->package = content.current_package;
  entry->only_for = player_name;
  return entry->inventory;
}
Inventory* Server::detached(std::string_view name) {
  const auto at = impl_->detached.find(name);
  return at == impl_->detached.end() ? nullptr : &at->second->inventory;
}
void Server::remove_detached(std::string_view name) {
  if (const auto at = impl_->detached.find(name); at != impl_->detached.end()) impl_->detached.erase(at);
}

std::optional<InventoryAddress> Server::parse_address(std::string_view text, const Player* player,
                                                      std::optional<Pos> context) const {
  using Kind = InventoryAddress::Kind;
  const auto after = [&](std::string_view prefix) {
    return text.starts_with(prefix) ? std::optional(text.substr(prefix.size())) : std::nullopt;
  };
  // Without a player, or below without a context, these words match nothing further down and the
  // answer is empty.
  if (text == "current_player" && player) return InventoryAddress{.kind = Kind::player, .name = player->name()};
  if ((text == "context" || text == "current_name") && context)
    return InventoryAddress{.kind = Kind::node, .pos = *context};
  if (const auto name = after("player:")) return InventoryAddress{.kind = Kind::player, .name = std::string(*name)};
  if (const auto name = after("detached:")) return InventoryAddress{.kind = Kind::detached, .name = std::string(*name)};
  // Text after the prefix that is no position gives no address; fractions are rounded to a node.
  if (const auto place = after("nodemeta:"))
    if (const auto pos = parse_pos(*place)) return InventoryAddress{.kind = Kind::node, .pos = round_pos(*pos)};
  return {};
}

Inventory* Server::inventory(const InventoryAddress& address) {
  switch (address.kind) {
    case InventoryAddress::Kind::player: {
      Player* const player = get_player_by_name(address.name);
      return player ? player->inventory() : nullptr;
    }
    case InventoryAddress::Kind::node:
      // Looks first, so a node without metadata answers null.
      return world.find_meta(address.pos) ? &world.meta(address.pos).inventory() : nullptr;
    case InventoryAddress::Kind::detached:
      return detached(address.name);
    case InventoryAddress::Kind::none:
      break;
  }
  return nullptr;
}

}  // namespace engine
