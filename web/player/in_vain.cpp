/*
 * Finds out why a click had no effect and puts it in a sentence for the player, or in an empty
 * string when there is nothing to explain. Both why_not functions go through their checks in order
 * and the first that fits decides, so the order settles which reason is given. The one for placing
 * builds on would_place, place_for and is_for_left. Nothing is remembered between calls; each
 * answer comes from the world and the held item as they are now.
 */
#include "web/player/in_vain.h"

#include "default/default.h"
#include "engine/server/clicks.h"

namespace web {
namespace {

constexpr double kInSight = 20;  // nodes: who aims at what is farther away only looks
constexpr const char *kAnothers = "It isn't yours.", *kProtected = "This place is protected.";

const ItemDef* held_by(const Viewer& viewer) { return viewer.player.wielded_item().definition(viewer.server.content); }

/// A node, or what has a way of its own to be put down, as boats and seeds do.
bool can_be_put(const Viewer& viewer, const ItemDef& item) {
  // Whatever isn't a node can still be put down if its on_place differs from the default one.
  return item.is_node() || !item.on_place.is_like(viewer.server.content.defaults.on_place);
}

/// A locked chest or door, or what is left of somebody.
bool is_anothers(const Viewer& viewer, Pos pos) {
  // Without the default package, or at a node without metadata, nothing counts as somebody else's.
  const auto* const locks = viewer.server.packages.find<default_::Default>();
  return locks && viewer.server.world.find_meta(pos) && !locks->can_interact_with_node(&viewer.player, pos);
}

/// Whether the line on which he aims meets land farther on.
bool is_land_ahead(const Viewer& viewer) {
  const Vec3 eye = viewer.player.aim_pos();
  return !viewer.server.cast_ray(eye, eye + viewer.player.look_dir() * kInSight, false).empty();
}

}  // namespace

bool would_place(const Viewer& viewer, const Pointed& at) {
  const ItemDef *const node = viewer.server.world.def(at.under), *const held = held_by(viewer);
  // A node with its own answer to the right button goes before placing, so nothing would be placed
  // there.
  return at.is_node() && held && held->is_node() && !(node && node->on_rightclick);
}

Pos place_for(const Viewer& viewer, const Pointed& at) {
  const ItemDef* const node = viewer.server.world.def(at.under);
  // A node that may be built over, such as grass, is replaced where it is; otherwise the new one
  // goes to the free side. This expects that a node is pointed at.
  return node && node->buildable_to ? at.under : at.above;
}

bool is_for_left(const Viewer& viewer, const Pointed& at) {
  const World& world = viewer.server.world;
  const ItemDef *const node = at.is_node() ? world.def(at.under) : nullptr, *const held = held_by(viewer);
  const NodeMeta* const meta = at.is_node() ? world.find_meta(at.under) : nullptr;
  // Each of these gives the right button something to do, whatever is held.
  if (at.is_object() || (node && node->on_rightclick) || (meta && meta->has("form"))) return false;
  return held && held->on_use && !held->on_secondary_use && !can_be_put(viewer, *held);
}

std::string why_not_dug(const Viewer& viewer, Pos pos) {
  Server& server = viewer.server;
  const ItemDef *const node = server.world.def(pos), *const tool = held_by(viewer);
  // An item with on_use takes the left click for itself, so there was no digging that could fail.
  if (!node || (tool && tool->on_use)) return {};
  // This comes before can_dig is asked, so that a locked chest is called somebody else's rather
  // than just not diggable now.
  if (node->can_dig && is_anothers(viewer, pos)) return kAnothers;
  if (node->on_punch) return {};
  if (!server.dig_time(server.world.get_node(pos), viewer.player.wielded_item())) return "That takes another tool.";
  const auto can_dig = [&] { return !node->can_dig || node->can_dig(pos, &viewer.player); };
  // A node without can_dig passes. The callback runs under the name of the node's package.
  if (!server.content.run(node->package, "can_dig", can_dig)) return "It can't be dug now.";
  return server.hooks.is_protected(pos, viewer.player.name()) ? kProtected : "";
}

std::string why_not_placed(const Viewer& viewer, const Pointed& at) {
  const ItemDef* const node = at.is_node() ? viewer.server.world.def(at.under) : nullptr;
  if (node && node->on_rightclick && is_anothers(viewer, at.under)) return kAnothers;
  if (is_for_left(viewer, at)) return "The left button uses it.";
  // Pointing at nothing is worth a word only if he holds something to put down and land lies
  // within kInSight; a click at the open sky stays without an answer.
  if (at.type == Pointed::Type::nothing) {
    const ItemDef* const held = held_by(viewer);
    const bool puts = held && !held->on_secondary_use && can_be_put(viewer, *held);
    return puts && is_land_ahead(viewer) ? "That's out of reach." : "";
  }
  // From here on there is always a reason, the last one being a general refusal. So this should be
  // asked only after a placement has failed.
  if (!would_place(viewer, at)) return {};
  const Pos target = place_for(viewer, at);
  if (viewer.server.hooks.is_protected(target, viewer.player.name())) return kProtected;
  if (stands_in(viewer.player, target)) return "You stand where it would go.";
  return is_anybody_in(viewer.server, target) ? "Somebody stands where it would go." : "It can't go there.";
}

}  // namespace web
