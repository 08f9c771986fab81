/*
 * Lets leaves vanish some time after the last trunk near them is gone. `register_leafdecay` ties
 * both sides together: a destroyed trunk starts timers on the leaves around it, and each leaf,
 * when its timer ends, looks for a trunk again and decays only if there is none. Leaves placed by
 * a player are marked in `param2` and are passed over when timers are started.
 */
#include "default/parts.h"

namespace default_ {
namespace {

constexpr int kPlaced = 1;  // param2 of leaves that a player placed: they never decay

struct Kind {
  engine::NameList trunks, leaves;
  int radius;
};

void start_decay(Server& server, Pos trunk, const Kind& kind) {
  const Pos reach{kind.radius, kind.radius, kind.radius};
  for (const Pos pos : server.world.nodes_in_area(trunk - reach, trunk + reach, kind.leaves).positions) {
    auto timer = server.world.timer(pos);
    // A running timer is left alone, so felling trunk after trunk does not put off the decay. The
    // draw from 20 to 120 gives 2 to 12 seconds, and a 57 gives 5.7.
    if (server.world.get_node(pos).param2 != kPlaced && !timer.is_running())
      timer.start(double(server.random(20, 120)) / 10);
  }
}

void show_decay(Server& server, Pos pos, const Node& node, double gravity) {
  const engine::Vec3 half{0.5, 0.5, 0.5}, fall{0, -gravity, 0};
  server.particle_spawner({.amount = 8,
                           .time = 0.001,
                           .pos = {pos - half, pos + half},
                           .velocity = {{-0.5, -1, -0.5}, {0.5, 0, 0.5}},
                           .acceleration = {fall, fall},
                           .min_size = 0,
                           .max_size = 0,
                           .node = std::string(node.name)});
}

void decay(Server& server, Pos pos, const Kind& kind, double gravity) {
  // The leaf stays and its timer is not started again; the next trunk destroyed nearby does that.
  if (server.world.nearest_node(pos, kind.radius, kind.trunks)) return;
  // Kept before the node is removed, because both the drops and the particles depend on it.
  const Node node = server.world.get_node(pos);
  for (const ItemStack& drop : server.node_drops(node)) {
    // Leaves that merely decay do not drop themselves, unless the item is in `leafdecay_drop`;
    // other drops, such as saplings, pass.
    if (kind.leaves.contains(drop.name()) && server.content.group(drop.name(), "leafdecay_drop") == 0) continue;
    const auto off = [&] { return server.random.between(-0.5, 0.5); };
    const double x = off(), y = off(), z = off();
    server.objects.add_item(pos + engine::Vec3{x, y, z}, drop);
  }
  server.world.remove_node(pos);
  server.fall_around(pos);
  show_decay(server, pos, node, gravity);
}

}  // namespace

void add_leafdecay(Server& server, Default& default_) {
  const double gravity = server.settings.get_number("movement_gravity");
  default_.register_leafdecay = [&server, gravity](const LeafDecay& def) {
    if (def.trunks.empty() || def.leaves.empty() || def.radius < 1)
      throw engine::DefinitionError("default", "leaf decay", "trunks, leaves, radius", "must all be given");
    // Shared by the callbacks of all these trunks and leaves, so it lives as long as any of them.
    const auto kind = std::make_shared<const Kind>(Kind{def.trunks, def.leaves, def.radius});
    for (const auto& trunk : def.trunks)
      server.content.override_item(trunk, [&](ItemDef& node) {
        node.after_destruct = [&server, kind](Pos pos, const Node&) { start_decay(server, pos, *kind); };
      });
    for (const auto& leaves : def.leaves)
      server.content.override_item(leaves, [&](ItemDef& node) {
        node.on_timer = [&server, kind, gravity](Pos pos, double) {
          decay(server, pos, *kind, gravity);
          return false;
        };
      });
  };
  default_.after_place_leaves = [&server](Pos pos, Actor* placer, ItemStack&, const Pointed&) {
    // Nodes set without a player keep their `param2` and can therefore decay.
    if (placer && placer->is_player()) server.world.set_node(pos, server.world.get_node(pos).name, kPlaced);
    return false;
  };
}

}  // namespace default_
