#pragma once
#include "engine/engine.h"

namespace vyr_craftguide {

/// Every recipe that can be made, by what it gives and by what it takes.
class Guide {
 public:
  explicit Guide(const engine::Server& server);

  /// All that have recipes or usages, by name.
  const std::vector<const engine::ItemDef*>& items() const { return items_; }
  std::vector<engine::Recipe> recipes(const engine::ItemDef* item) const;
  /// Where a recipe asks for a group, the item stands in its place.
  std::vector<engine::Recipe> usages(const engine::ItemDef* item) const;

 private:
  const engine::Content& content_;
  std::vector<std::pair<const engine::ItemDef*, std::vector<engine::Recipe>>> recipes_;
  std::vector<const engine::ItemDef*> items_;
};

std::vector<std::string> groups_of(std::string_view ingredient);
/// The item that is drawn for a group; ":unknown" when nothing belongs to it.
std::string representative(const engine::Server& server, std::string_view ingredient);
std::string group_tooltip(const engine::Translator& t, std::string_view ingredient);

}  // namespace vyr_craftguide
