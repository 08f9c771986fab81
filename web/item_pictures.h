#pragma once
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/content/content.h"
#include "web/paint/painter.h"

namespace web {

/// What an item looks like in a hand or a slot: its own picture, or its node as one sees it from above a corner.
Picture item_picture(const engine::ItemDef& def, const Painter& painter);

/// Pictures for the page by their address, as PNG files. Asked on the gate's thread while the game plays on.
class ItemPictures {
 public:
  /// Whose items are asked for from now on. Waits for the picture that is being painted.
  void open(const engine::Content& content, const Painter& painter);
  /// Before that content goes.
  void close();
  /// `/item/NAME.png`, NAME as registered or an item string, and `/texture/TEXT.png`, both `%`-encoded. Empty when the
  /// address is neither, or there is no such item.
  std::string file(std::string_view address);

 private:
  std::mutex mutex_;
  Painter painter_;
  const engine::Content* content_ = nullptr;
  std::unordered_map<std::string, std::string> files_;
  size_t bytes_ = 0;
};

}  // namespace web
