/*
 * Sets up the package once, while the server loads. The shared state and the general handlers for
 * shelves, tools, seats and beds come first, then the materials, then the pieces room by room. The
 * recipe check comes last, since it can judge only what is registered by then; a new group of
 * pieces belongs before it.
 */
#include "furnex/decor_api/shelves.h"
#include "furnex/decor_api/uses.h"
#include "furnex/furnex.h"
#include "furnex/parts.h"

namespace furnex {

void init(Server& server) {
  // Goes first, so the state exists for whatever looks it up in the packages.
  server.packages.add<Furnex>();
  add_shelf_forms(server);
  add_tool_sounds(server);
  add_sitting(server);
  add_beds(server);

  register_ores(server);
  register_ingredients(server);

  register_bathroom(server);
  register_bedroom(server);
  register_chairs(server);
  register_coverings(server);
  register_doors(server);
  register_fences(server);
  register_kitchen(server);
  register_appliances(server);
  register_kitchenware(server);
  register_lamps(server);
  register_living_room(server);
  register_books(server);
  register_flowerpots(server);
  register_paintings(server);
  register_shelves(server);
  register_stairs(server);
  register_tables(server);
  register_wardrobes(server);

  // Shapes and states that pieces take by themselves, and what is only found.
  check_craft_recipes(server, {"_on$", "_open$", "_activated$", "_corner$", "_edge$", "_middle$", "_left$", "_right$",
                               "_double$", "_mirrored$", "_side$", "banister_spiral", "_with_flower_",
                               "consolidated_oil", "oil_flowing", "oil_source", "wolfram_lump", "wolfram_ore"});
}

}  // namespace furnex
