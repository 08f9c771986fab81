// Shrubs on the bare tundra.
#include "beastmere/beastmere.h"

namespace beastmere {

using namespace engine;

// Registers one decoration and one plant node for each seed. Both carry the same name, which is
// how the decoration finds the node to place, though it is registered first.
void register_shrubs(Server& server) {
  // The seed is all that differs between the noises, so each shrub gets patches of its own. A
  // further seed adds a shrub and needs a further image; changing the order hands the patches to
  // other shrubs.
  constexpr int kSeeds[] = {444, 42, 999, 4385, 6072};
  for (size_t i = 0; i < std::size(kSeeds); ++i) {
    // Counting starts at 1 in names: the first seed, 444, belongs to
    // beastmere:beastmere_tundrashrub1 with the image beastmere_tundrashrub1.png.
    const std::string shrub = "beastmere_tundrashrub" + std::to_string(i + 1), name = "beastmere:" + shrub,
                      image = shrub + ".png";
    // The ground alone decides: no count is asked of the permafrost beside it.
    server.content.register_decoration({.name = name,
                                        .place_on = "default:permafrost default:permafrost_with_stones",
                                        .sidelen = 16,
                                        .noise_params = NoiseSpec{-0.03, 0.1, {500, 500, 500}, kSeeds[i], 2, 3},
                                        .y_min = 4,
                                        .y_max = 31000,
                                        .spawn_by = "default:permafrost",
                                        .decoration = name});
    server.content.register_node(
        ":" + name, {.description = Translator("beastmere")("Tundra Shrub"),
                     .inventory_image = image,
                     .wield_image = image,
                     .groups = "snappy=3 swordy=1 handy=1 flower=1 flora=1 attached_node=1 flammable=1 beautiflowers=1",
                     .drawtype = DrawType::plantlike,
                     .tiles = {image},
                     .visual_scale = 1.5,
                     .waving = 1,
                     .paramtype = ParamType::light,
                     .sunlight_propagates = true,
                     .walkable = false,
                     .buildable_to = true,
                     .selection_box = fixed_box({-4.0 / 16, -0.5, -4.0 / 16, 4.0 / 16, 0, 4.0 / 16}),
                     .sounds = sounds(server).node_sound_leaves_defaults({})});
  }
}

}  // namespace beastmere
