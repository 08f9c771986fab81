// Nodes that villagers' forms look for, and villagers who come by themselves.
#include <algorithm>

#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

constexpr std::pair<const char*, const char*> kGroups[] = {
    {"doors:door_wood_a", "villager_door"},     {"doors:door_wood_c", "villager_door"},
    {"default:chest", "villager_chest"},        {"beds:bed_top", "villager_bed_top"},
    {"beds:bed_bottom", "villager_bed_bottom"},
};

constexpr int kMost = 12;  // of those who came by themselves, within so many nodes
constexpr double kAround = 256;

/// They live for ever, and move on from wherever they come.
bool has_enough(const Hamletry& hamletry, Pos pos) {
  // Villagers that get_villager doesn't find are not counted, nor are those with another owner.
  const auto lives_here = [&](const auto& entry) {
    const Villager* const villager = hamletry.get_villager(entry.first);
    return villager && villager->owner_name == kSelfEmployed && distance(villager->object.pos(), pos) <= kAround;
  };
  return std::ranges::count_if(hamletry.villagers, lives_here) >= kMost;
}

void spawn(Hamletry& hamletry, Pos pos, int objects_around, const std::string& job) {
  Server& server = *hamletry.server;
  // One object nearby is tolerated, two or more prevent spawning. These cheap tests come before
  // the count of villagers and the search for soil.
  if (objects_around > 1 || hamletry.is_protected_owner(std::string(kSelfEmployed), pos)) return;
  if (has_enough(hamletry, pos)) return;
  // Searches 9 by 9 columns, from 8 nodes below pos to 1 above. The first soil that fits ends the
  // search, so a call brings at most one villager.
  for (const Pos soil : server.world.nodes_under_air(pos + Pos{-4, -8, -4}, pos + Pos{4, 1, 4}, "group:soil")) {
    // Soil under air gives room for the feet; the node above that must be known and not walkable
    // to leave room for the head.
    const ItemDef* const head = server.world.def(up(soil, 2));
    if (!head || head->walkable || !server.world.is_active(up(soil))) continue;
    hamletry.log.action(fmt::format("Spawning a {} at {}", job, pos_text(soil)));
    const char* const kind = server.random(1, 2) == 1 ? "hamletry:villager_male" : "hamletry:villager_female";
    const ObjectRef spawned = server.objects.add_entity(up(soil), kind);
    if (auto* const villager = spawned.entity<Villager>()) {
      // Job and owner are set before the infotext is renewed. The owner also matters to
      // has_enough, which counts self-employed villagers alone.
      villager->new_job = job;
      villager->owner_name = kSelfEmployed;
      villager->update_infotext();
    }
    return;
  }
}

}  // namespace

void add_groups(Server& server) {
  for (const auto& [node, group] : kGroups)
    if (server.content.find(node))
      server.content.override_item(node, [group = group](ItemDef& def) { def.groups.set(group, 1); });
}

void add_spawning(Hamletry& hamletry) {
  const auto add = [&](const char* label, const NameList& nodes, const std::string& job) {
    // The action runs long after add has returned, so it holds its own copy of job and refers to
    // hamletry, which must outlive it.
    hamletry.server->content.register_block_modifier({
        .label = label,
        .nodenames = nodes,
        .neighbors = NameList("air"),
        .interval = 60,
        .chance = 2048,
        .catch_up = false,
        .action = [&hamletry, job](Pos pos, const Node&, int, int around) { spawn(hamletry, pos, around, job); },
    });
  };
  add("Spawn herb collector", kHerbs, "hamletry:job_herbcollector");
  add("Spawn woodcutter", "group:tree", "hamletry:job_woodcutter");
}

}  // namespace hamletry
