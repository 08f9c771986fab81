// Chains, louvers and chandeliers: each new part finds its place in the run above it.
#include "furnex/decor_api/uses.h"

namespace furnex {
namespace {

struct Hangs {
  HangingFamily family;
  HangingPart part = HangingPart::top;
};

/// False when there is nothing to hang from.
bool hang(Server& server, Pos pos, const Hangs& own) {
  const ItemDef* const above = server.world.def(up(pos));
  if (!above || !above->walkable) return false;
  const Hangs* const run = above->extensions.find<Hangs>();
  const bool same = run && run->family.top == own.family.top, ends = run && run->part == HangingPart::bottom;
  // Nothing hangs under a chandelier; an end of louvers goes on with louvers alone.
  if (ends && (!same || own.family.bottom.empty())) return false;
  if (own.part != HangingPart::top) return same;

  const uint8_t param2 = server.world.get_node(pos).param2;
  const auto become = [&](Pos at, std::string_view name) {
    server.world.set_node(at, "furnex:" + std::string(name), param2);
  };
  if (ends) become(up(pos), own.family.medium);
  become(pos, !run ? own.family.top : own.family.bottom.empty() ? own.family.medium : own.family.bottom);
  return true;
}

}  // namespace

void add_hanging(Server& server, PieceDef& piece, const HangingFamily& family, HangingPart part) {
  constexpr std::string_view kGroups[] = {"hanger_top", "hanger_medium", "hanger_bottom"};
  const Hangs hangs{family, part};
  piece.node.groups.set(kGroups[size_t(part)], 1);
  piece.node.extensions.get<Hangs>() = hangs;
  piece.node.after_place_node = [&server, hangs](Pos pos, Actor*, ItemStack&, const Pointed&) {
    if (hang(server, pos, hangs)) return false;
    server.world.remove_node(pos);
    return true;
  };
}

}  // namespace furnex
