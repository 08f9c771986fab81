#pragma once
#include "furnex/decor_api/decor.h"

// What the folders bring, in the order in which `init` runs it.
namespace furnex {

// craft_ingredients
void register_ores(Server& server);
void register_ingredients(Server& server);

// modern
/// A thin plate that lies on the face against which it was placed, of ceramic or wood; and a block of six.
void register_tile(Server& server, std::string_view name, std::string_view description, const std::string& texture,
                   bool wooden = false);
void register_tiles_block(Server& server, std::string_view name, std::string_view tile, std::string_view description,
                          const std::string& texture, double scale = 1, bool wooden = false);
void register_bathroom(Server& server);
void register_bedroom(Server& server);
void register_chairs(Server& server);
void register_coverings(Server& server);
void register_doors(Server& server);
void register_fences(Server& server);
void register_kitchen(Server& server);
void register_appliances(Server& server);
void register_kitchenware(Server& server);
void register_lamps(Server& server);
void register_living_room(Server& server);
void register_books(Server& server);
void register_flowerpots(Server& server);
void register_paintings(Server& server);
void register_shelves(Server& server);
void register_stairs(Server& server);
void register_tables(Server& server);
void register_wardrobes(Server& server);

}  // namespace furnex
