#pragma once
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/items/item_stack.h"
#include "web/paint/painter.h"

namespace web {

/// What a stack looks like: its item's name, and after a + the texture of whoever is caught in it.
std::string looks_of(const engine::ItemStack& stack);
/// The same of an item string.
std::string looks_of(const std::string& item);

/// The texture that shows an item, with a mark on it where several kinds have the same. Empty: its boxes say more.
std::string image_of(const engine::ItemDef& def);
/// What an item looks like in a slot: its own picture, or its node as one sees it from above a corner.
Picture item_picture(const engine::ItemDef& def, const Painter& painter);
/// The same by its looks. Items of packages that are gone have them, too.
Picture item_picture(std::string_view looks, const engine::Content& content, const Painter& painter);

/// Pictures for the page by their address, as PNG files. Asked on the gate's thread while the game plays on.
class ItemPictures {
 public:
  /// Whose items are asked for from now on. Waits for the picture that is being painted.
  void open(const engine::Content& content, const Painter& painter);
  /// Before that content goes.
  void close();
  /// `/item/LOOKS.png`, for LOOKS an item string, too, and `/texture/TEXT.png`, both `%`-encoded. Empty when the
  /// address is neither.
  std::string file(std::string_view address);

 private:
  std::mutex mutex_;
  Painter painter_;
  const engine::Content* content_ = nullptr;
  std::unordered_map<std::string, std::string> files_;
  size_t bytes_ = 0;
};

}  // namespace web
