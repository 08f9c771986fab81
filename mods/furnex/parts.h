#pragma once
#include "furnex/decor_api/decor.h"

// What the folders bring, in the order in which `init` runs it.
namespace furnex {

// craft_ingredients
void register_ores(Server& server);
void register_ingredients(Server& server);

// modern
/// A thin plate that lies on the face against which it was placed, and a block of six.
void register_tile(Server& server, std::string_view name, std::string_view description, const std::string& texture);
void register_tiles_block(Server& server, std::string_view name, std::string_view description,
                          const std::string& texture);
void register_bathroom(Server& server);
void register_coverings(Server& server);
void register_kitchen(Server& server);
void register_appliances(Server& server);
void register_kitchenware(Server& server);
void register_shelves(Server& server);
void register_stairs(Server& server);
void register_wardrobes(Server& server);

}  // namespace furnex
