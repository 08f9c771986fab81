#pragma once
#include "engine/engine.h"

namespace inventory_pages {

struct Context {
  std::string page{};                            // the current one
  std::vector<std::string> nav{}, nav_titles{};  // tabs shown at the last build
  int nav_idx = 1;
};

/// A page of the inventory form. Only `get` is required.
struct Page {
  std::string name{}, title{};
  engine::Slot<std::string(const Page&, engine::Player&, Context&)> get{};
  engine::Slot<bool(const Page&, engine::Player&, Context&)> is_in_nav{};
  engine::Slot<void(const Page&, engine::Player&, Context&)> on_enter{}, on_leave{};
  engine::Slot<bool(const Page&, engine::Player&, Context&, const engine::Fields&)> on_player_receive_fields{};
};

struct InventoryPages : engine::Package {
  bool enabled = true;
  std::map<std::string, std::shared_ptr<Page>, std::less<>> pages;
  std::vector<std::shared_ptr<Page>> pages_unordered;  // in order of registration: the tabs' order
  std::map<std::string, Context, std::less<>> contexts;

  engine::Slot<void(const std::string& name, Page)> register_page;
  engine::Slot<void(const std::string& name, const std::function<void(Page&)>& edit)> override_page;
  engine::Slot<std::string(engine::Player&, const Context&, const std::vector<std::string>& nav, int current_idx)>
      get_nav_fs;
  engine::Slot<std::string(engine::Player&, const Context&, const std::string& content, bool show_inv,
                           const std::string& size)>
      make_form;
  engine::Slot<std::string(engine::Player&)> get_homepage_name;
  engine::Slot<std::string(engine::Player&, Context&)> get_form;
  engine::Slot<Context*(engine::Player&)> get_or_create_context;
  engine::Slot<void(engine::Player&, Context)> set_context;
  engine::Slot<void(engine::Player&)> set_player_inventory_form;
  engine::Slot<void(engine::Player&, const std::string& pagename)> set_page;
  engine::Slot<std::string(engine::Player&)> get_page;
};

/// Gives "main" so many slots. What stood in others goes to free ones, else to the player's feet.
void resize_main(engine::Server& server, engine::Player& player, int slots);

void init(engine::Server& server);

}  // namespace inventory_pages
