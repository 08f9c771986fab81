/*
 * Decides when saplings grow, what they become, and whether one may be placed. `add_saplings`
 * fills the slots of `Default` that other parts call, then enters the package's own saplings in
 * `sapling_growth_defs`. When a sapling is due, `grow_sapling` looks up its name there, asks its
 * `can_grow`, and either calls `grow` or leaves the retry to `on_grow_failed`. Placing checks the
 * room that the tree will need later, because growth itself asks nobody for permission here.
 */
#include "default/parts.h"

namespace default_ {
namespace {

constexpr int kGrowLight = 13;
// Seconds until the next try, five minutes.
constexpr double kRetry = 300;

// Ground that isn't loaded counts as a failure, which leads to a retry and not to the loss of the
// sapling. It's tested first, since the group of an unloaded node says nothing.
bool can_grow(Server& server, Pos pos) {
  return server.world.is_loaded(down(pos)) && server.world.in_group(down(pos), "soil") &&
         server.world.light_at(pos) >= kGrowLight;
}

void grow_sapling(Server& server, Default& default_, Pos pos) {
  const std::string name(server.world.get_node(pos).name);
  const auto growth = default_.sapling_growth_defs.find(name);
  if (growth == default_.sapling_growth_defs.end()) {
    // Without an entry there's no `on_grow_failed` to call, so no timer is set and the sapling
    // stays as it is.
    server.log.warning("default.grow_sapling called on undefined sapling " + name);
    return;
  }
  if (!growth->second.can_grow(pos)) return growth->second.on_grow_failed(pos);
  server.log.action("Growing sapling " + name + " at " + engine::pos_text(pos));
  growth->second.grow(pos);
}

bool free_for(Server& server, Pos pos) {
  const ItemDef* const def = server.world.def(pos);
  // A node without a definition is not free, so unknown nodes aren't overwritten.
  return def && def->buildable_to;
}

// `from` and `to` are relative to the sapling: with {-2, -1, -2} and a sapling at y = 10, the
// checked box begins at y = 9. A refusal returns the stack as it came; success returns it with one
// less, unless the item is kept.
ItemStack place_sapling(Server& server, Default& default_, ItemStack stack, Actor* placer, const Pointed& pointed,
                        const std::string& sapling, Pos from, Pos to, int interval) {
  if (auto kept = server.click_through(stack, placer, pointed)) return *kept;
  if (!pointed.is_node()) return stack;
  // Clicked snow or grass is replaced; a solid node gets the sapling on the side that was clicked.
  const Pos pos = free_for(server, pointed.under) ? pointed.under : pointed.above;
  if (!free_for(server, pos)) return stack;

  const std::string name = name_of(placer);
  if (server.hooks.refuses(pos, name)) return stack;
  // The cell itself passed above. This asks about the whole box that the tree may fill, so that
  // nobody can plant beside a protected house and have the tree grow into it.
  if (server.is_area_protected(pos + from, pos + to, name, interval)) {
    server.hooks.record_violation(pos, name);
    server.chat_to(
        name, default_.get_translator("@1 will intersect protection on growth.", stack.description(server.content)));
    return stack;
  }

  if (placer) default_.log_player_action(placer, {"places node", sapling, "at", pos});
  // Must be read before `set_node`, as `node_placed` is handed the node that was replaced.
  const Node before = server.world.get_node(pos);
  const Node node{sapling};
  server.world.set_node(pos, node);
  play_placed(server, pos);
  // Three things can keep the item: creative mode, `after_place_node` and `node_placed`. Both
  // callbacks run even if the item is kept already, and they see the stack before one is taken.
  bool keeps_item = server.hooks.is_creative(name);
  const ItemDef* const def = server.content.find(sapling);
  if (def && def->after_place_node && def->after_place_node(pos, placer, stack, pointed)) keeps_item = true;
  if (server.node_placed(pos, node, placer, before, stack, pointed)) keeps_item = true;
  if (!keeps_item) stack.take();
  server.fall_around(pos);  // nothing may carry it there
  return stack;
}

void register_growths(Server& server, Default& default_) {
  // Takes a pointer to the member and not the function in it, which is looked up when a sapling
  // grows. `init` adds the tree shapes after the saplings, so the slots needn't be filled yet.
  const auto grow = [&default_](const char* name, Slot<void(Pos)> Default::*tree) {
    default_.register_sapling_growth("default:" + std::string(name),
                                     {.grow = [&default_, tree](Pos pos) { (default_.*tree)(pos); }});
  };
  const auto snow_near = [&server](Pos pos) {
    return server.world.nearest_node(pos, 1, "group:snowy", true).has_value();
  };

  // The v6 map generator has its own apple, jungle and pine trees; the saplings further down grow
  // alike in all worlds.
  if (server.world_setting("mg_name") == "v6") {
    default_.register_sapling_growth("default:sapling", {.grow = [&server, &default_](Pos pos) {
                                       // True one time in four.
                                       default_.grow_tree(pos, server.random(1, 4) == 1);
                                     }});
    grow("junglesapling", &Default::grow_jungle_tree);
    default_.register_sapling_growth("default:pine_sapling", {.grow = [&default_, snow_near](Pos pos) {
                                       default_.grow_pine_tree(pos, snow_near(pos));
                                     }});
  } else {
    grow("sapling", &Default::grow_new_apple_tree);
    grow("junglesapling", &Default::grow_new_jungle_tree);
    default_.register_sapling_growth(
        "default:pine_sapling", {.grow = [&default_, snow_near](Pos pos) {
          (snow_near(pos) ? default_.grow_new_snowy_pine_tree : default_.grow_new_pine_tree)(pos);
        }});
  }
  grow("acacia_sapling", &Default::grow_new_acacia_tree);
  grow("aspen_sapling", &Default::grow_new_aspen_tree);
  grow("bush_sapling", &Default::grow_bush);
  grow("blueberry_bush_sapling", &Default::grow_blueberry_bush);
  grow("acacia_bush_sapling", &Default::grow_acacia_bush);
  grow("pine_bush_sapling", &Default::grow_pine_bush);
  grow("emergent_jungle_sapling", &Default::grow_new_emergent_jungle_tree);
}

}  // namespace

void add_saplings(Server& server, Default& default_) {
  // This and `on_grow_failed` are the defaults that registration reads, so both must be set before
  // `register_growths` runs.
  default_.can_grow = [&server](Pos pos) { return can_grow(server, pos); };
  default_.on_grow_failed = [&server](Pos pos) { server.world.timer(pos).start(kRetry); };
  default_.register_sapling_growth = [&default_](const std::string& name, SaplingGrowth growth) {
    if (!growth.grow) throw engine::DefinitionError("default", name, "grow", "is missing");
    if (!growth.can_grow) growth.can_grow = default_.can_grow;
    if (!growth.on_grow_failed) growth.on_grow_failed = default_.on_grow_failed;
    // Registering a name again replaces its earlier growth, which lets a later caller change a
    // sapling.
    default_.sapling_growth_defs[name] = std::move(growth);
  };
  default_.grow_sapling = [&server, &default_](Pos pos) { grow_sapling(server, default_, pos); };
  default_.sapling_on_place = [&server, &default_](ItemStack stack, Actor* placer, const Pointed& pointed,
                                                   const std::string& sapling, Pos from, Pos to, int interval) {
    return place_sapling(server, default_, std::move(stack), placer, pointed, sapling, from, to, interval);
  };
  register_growths(server, default_);
  // Five to 25 minutes, drawn for each sapling, so that those of an old forest don't grow all at
  // once.
  server.content.register_load_modifier({
      .label = "give saplings of older worlds their timers",
      .name = "default:convert_saplings_to_node_timer",
      .nodenames = "default:sapling default:junglesapling default:pine_sapling default:acacia_sapling "
                   "default:aspen_sapling",
      .action = [&server](Pos pos, const Node&,
                          double) { server.world.timer(pos).start(double(server.random(300, 1500))); },
  });
}

}  // namespace default_
