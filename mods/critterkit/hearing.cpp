/*
 * Lets mobs and nodes react to sounds, and adds a command that removes untamed mobs. The wrapped
 * play_sound hook turns each sound that has a position into a HeardSound, offers it to the
 * listening mobs and then to nearby nodes, and passes the call on to the former hook. The wrapper
 * is installed only if can_hear is already set, so the settings must be read before
 * register_hearing runs.
 */
#include <algorithm>

#include "critterkit/critterkit.h"

namespace critterkit {

using namespace engine;

namespace {

/// How loud it is at a place; false where it can't be heard.
bool reaches(HeardSound& sound, Vec3 listener) {
  sound.distance = distance(sound.pos, listener);
  // Loudness falls in a straight line to nothing at the greatest distance: with gain 1 and a
  // distance of 32, a listener 8 away gets 1 - 1 / 32 * 8 = 0.75, and one at 32 gets 0 and hears
  // nothing.
  sound.loudness = sound.gain - sound.gain / sound.max_hear_distance * sound.distance;
  return sound.distance <= sound.max_hear_distance && sound.loudness > 0;
}

// The sound is a copy, and reaches writes distance and loudness into it anew for each listener
// just before on_sound gets it.
void tell_creatures(Server& server, const Critterkit& kit, HeardSound sound) {
  for (const std::string& name : kit.listeners)
    for (const ObjectRef& ref : server.objects.entities(name))
      if (Mob* const mob = ref.entity<Mob>(); mob && reaches(sound, ref.pos()))
        server.content.run(
            mob->def->package, "on_sound", [&] { mob->on_sound(sound); }, name);
}

void tell_nodes(Server& server, HeardSound sound) {
  // The search box goes at most 8 out along each axis, but its corners lie further: a node at 8,
  // 8, 8 is about 13.9 away and still hears a sound that carries 32.
  const double reach = std::min(sound.max_hear_distance, 8.0);
  const Vec3 corner{reach, reach, reach};
  for (const Pos pos : server.world.nodes_in_area(sound.pos - corner, sound.pos + corner, "group:on_sound").positions) {
    const ItemDef* const def = server.world.def(pos);
    // The group alone isn't enough; a node also needs the HearingNode extension.
    const auto* const node = def ? def->extensions.find<HearingNode>() : nullptr;
    if (node && reaches(sound, pos))
      server.content.run(
          def->package, "on_sound", [&] { node->on_sound(pos, sound); }, def->name);
  }
}

/// Whoever isn't tamed goes, around all players.
int clear_mobs(Server& server) {
  int removed = 0;
  for (const Player* const player : server.get_connected_players())
    for (ObjectRef ref : server.objects.objects_near(player->pos(), 28)) {
      const Mob* const mob = ref.entity<Mob>();
      // Tamed mobs stay. Of the objects that aren't mobs, only critterkit:_pos goes, so players
      // and dropped items are passed over.
      if (mob ? mob->tamed : ref.entity_name() != "critterkit:_pos") continue;
      ref.remove();
      ++removed;
    }
  return removed;
}

}  // namespace

void register_hearing(Server& server) {
  const auto& kit = server.packages.get<Critterkit>();
  server.content.register_command("clear_mobs",
                                  {.description = "Remove untamed mobs from around players.",
                                   .privileges = "server",
                                   .func = [&server](const std::string&, const std::string&) -> CommandAnswer {
                                     return {true, Translator("critterkit")("@1 mobs removed.", clear_mobs(server))};
                                   }});
  if (!kit.can_hear) return;
  // The captured names are references to objects that outlive this function; a local value
  // captured the same way would not.
  server.hooks.play_sound.wrap([&](const auto& former, const SoundSpec& spec, const SoundParams& params, bool once) {
    const std::optional<Vec3> pos = params.pos ? params.pos : spec.pos;
    if (pos && (!kit.listeners.empty() || kit.can_hear_node)) {
      HeardSound sound{.pos = *pos, .sound = spec.name};
      // Gains multiply, so 0.5 and 0.5 give 0.25, but for the distance the call's value replaces
      // the sound's own, with 32 as the last resort.
      sound.gain = spec.gain.value_or(1) * params.gain.value_or(1);
      sound.max_hear_distance = params.max_hear_distance.value_or(spec.max_hear_distance.value_or(32));
      tell_creatures(server, kit, sound);
      if (kit.can_hear_node) tell_nodes(server, sound);
    }
    return former(spec, params, once);
  });
}

}  // namespace critterkit
