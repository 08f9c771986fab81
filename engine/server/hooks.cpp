// What the engine does unless a package replaces it, and what its parts ask of one another.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/server/impl.h"

namespace engine {

// Gives hooks the engine's own behaviour, ties world events to the objects and callback lists, and
// offers a fixed place to start. `set_hooks` comes before the packages load, so that they can
// replace what it sets. Its lambdas outlive it and therefore refer to the server or `this`, never
// to its locals. `is_area_protected` later asks one of these hooks over a grid of points and stops
// at the first protected one.
void Server::Impl::set_hooks() {
  Server& s = server;

  s.hooks.play_sound = [this](const SoundSpec& spec, const SoundParams& params, bool ephemeral) {
    return play_sound(spec, params, ephemeral);
  };
  // Both recipe hooks take a copy, because they outlive this function. Once the content is frozen,
  // recipes can be neither added nor removed.
  const auto must_be_open = [&s](const CraftDef& def) {
    if (s.content.frozen())
      throw DefinitionError(s.content.current_package, def.output, "recipe", "the game has begun");
  };
  s.hooks.register_craft = [&s, must_be_open](const CraftDef& def) {
    must_be_open(def);
    s.crafting.register_craft(def);
  };
  s.hooks.remove_craft = [&s, must_be_open](const CraftDef& def) {
    must_be_open(def);
    return s.crafting.remove_craft(def);
  };
  s.hooks.is_creative = [&s](const std::string&) { return s.settings.get_bool("creative_mode", false); };
  s.hooks.is_protected = [](Pos, const std::string&) { return false; };
  s.hooks.record_violation = [&s](Pos pos, const std::string& name) {
    s.log.action(fmt::format("{} violates a protection at {}", name.empty() ? "somebody" : name, pos_text(pos)));
    run_all(s, "on_violation", s.on_violation, pos, name);
  };
  // Damage 3 pushes at speed 3, damage 20 at the cap of 8. The other arguments are there for
  // replacements.
  s.hooks.knockback = [](const ObjectRef&, const ObjectRef&, std::optional<double>, const ToolCapabilities&,
                         std::optional<Vec3>, double, int damage) { return std::min(8.0, double(damage)); };
  s.hooks.clear_objects = [&s] { s.objects.clear(); };
  add_item_defaults(s);
  add_dropped_item(s);
  add_falling_node(s);

  s.objects.landed = [this](Player& player, double height, Pos ground) { land(player, height, ground); };

  s.world.calls.activated = [&s](MapBlock& block, double away) { s.objects.activate_block(block, away); };
  s.world.calls.deactivating = [&s](MapBlock& block) { s.objects.deactivate_block(block); };
  s.world.calls.entities_of = [&s](const MapBlock& block) { return s.objects.entities_of(block); };
  s.world.calls.object_count = [&s](Pos block) { return s.objects.count_in_block(block); };
  s.world.calls.generated = [&s](const LandChunk& chunk) {
    // Should a callback cause another chunk to be generated, putting the former one back lets the
    // outer callbacks go on with theirs.
    const LandChunk* const former = s.mapgen.set_current_chunk(&chunk);
    run_all(s, "on_chunk_generated", s.on_chunk_generated, chunk.min, chunk.max, chunk.seed);
    s.mapgen.set_current_chunk(former);
  };

  constexpr double kEdge = kWorldEdge;
  const auto asked = parse_pos(s.settings.get("static_spawnpoint").value_or(""));
  if (asked && !Box{-kEdge, -kEdge, -kEdge, kEdge, kEdge, kEdge}.contains(*asked)) {
    s.log.warning("static_spawnpoint " + pos_text(*asked) + " is outside the world; players start as without it");
    // Taken out of the settings because `to_static_spawn` reads them anew each time it runs.
    s.settings.remove("static_spawnpoint");
  }
  // First in both lists, so that packages' own places win over it.
  const auto to_static_spawn = [&s](Player& player) {
    const auto spawn = parse_pos(s.settings.get("static_spawnpoint").value_or(""));
    if (spawn) player.set_pos(*spawn);
    return spawn.has_value();
  };
  s.on_first_join(to_static_spawn);
  s.on_respawn(to_static_spawn);
}

std::optional<Pos> Server::is_area_protected(Pos min, Pos max, const std::string& name, double interval) {
  // Each axis in the fewest equal steps that aren't longer than the interval, corners included.
  const auto cuts = [&](int from, int to) {
    if (from > to) std::swap(from, to);
    // From 0 to 10 with interval 4 makes 3 steps, at 0, 3.33, 6.67 and 10, which round to 0, 3, 7
    // and 10. An interval of 0 or less visits every node. Equal ends make 0 steps, so nothing is
    // divided by 0.
    const int steps = interval > 0 ? int(std::ceil((to - from) / interval)) : to - from;
    std::vector<double> at{double(from)};
    for (int i = 1; i <= steps; ++i) at.push_back(from + double(to - from) * i / steps);
    return at;
  };
  const auto xs = cuts(min.x, max.x), ys = cuts(min.y, max.y), zs = cuts(min.z, max.z);
  // Asks `is_protected` and not `refuses`, so the question itself records no violation.
  for (const double z : zs)
    for (const double y : ys)
      for (const double x : xs)
        if (const Pos pos = round_pos({x, y, z}); hooks.is_protected(pos, name)) return pos;
  return {};
}

}  // namespace engine
