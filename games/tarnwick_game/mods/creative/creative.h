#pragma once
#include "inventory_pages/inventory_pages.h"

namespace creative {

/// Some of the registered items, under a tab. Told apart by identity.
using ItemTable = std::vector<const engine::ItemDef*>;

struct Creative : engine::Package {
  engine::Translator get_translator{"creative"};
  std::string form_add;  // at the end of every creative page
  engine::Slot<bool(const std::string& name)> is_enabled_for;
  engine::Slot<void(engine::Player&)> init_creative_inventory;
  engine::Slot<void(const std::string& player_name, const std::shared_ptr<const ItemTable>& tab_content)>
      update_creative_inventory;
  /// The table may be filled until all packages have loaded.
  engine::Slot<void(const std::string& name, const std::string& title, std::shared_ptr<const ItemTable> items)>
      register_tab;
};

void init(engine::Server& server);

}  // namespace creative
