/*
 * Lets a right click start and stop a stream of water drops with a looping sound. The node's
 * metadata remembers the ids of both, while the package's `streams` set knows which streams belong
 * to this run of the server; a tap counts as on only when the two agree. `turn_on` fills both and
 * `turn_off` clears both. Taps that need a sink also look for it every second and stop without
 * one.
 */
#include "furnex/decor_api/decor.h"

namespace furnex {
namespace {

constexpr const char *kStream = "water_stream_id", *kSound = "sound_handle";

/// A stream from before the start has ended with it, whatever the node remembers.
bool is_on(const Server& server, Pos pos) {
  const NodeMeta* const meta = server.world.find_meta(pos);
  return meta && server.packages.get<Furnex>().streams.contains(int(meta->get_int(kStream)));
}

// Looks one and two nodes down, so a tap at height 5 finds a sink at 4 or at 3.
bool has_sink(const Server& server, Pos pos) {
  for (int depth = 1; depth <= 2; ++depth)
    if (server.content.group(server.world.get_node(down(pos, depth)).name, "sink") == 1) return true;
  return false;
}

// Does nothing for a tap that is off, so the timer and the node's removal can call it without
// asking. The id has to be read before the metadata is cleared.
void turn_off(Server& server, Pos pos) {
  if (!is_on(server, pos)) return;
  auto& meta = server.world.meta(pos);
  const int stream = int(meta.get_int(kStream));
  server.stop_spawner(stream);
  server.packages.get<Furnex>().streams.erase(stream);
  if (const auto sound = deserialize(meta.get(kSound))) server.stop_sound(int(sound->number_or(0)));
  meta.remove(kStream);
  meta.remove(kSound);
}

void turn_on(Server& server, Pos pos, const Tap& tap) {
  if (tap.check_for_sink && !has_sink(server, pos)) return;
  const int turn = front_turn(server.world.get_node(pos).param2);
  // Turning can swap which corner is the smaller, so the two are sorted again before they serve as
  // bounds.
  const Box from = sorted_box(turn_facedir(tap.min_pos, turn), turn_facedir(tap.max_pos, turn));
  const Vec3 jet = turn_facedir(tap.direction, turn) * tap.velocity, margin{0.05, 0, 0.05}, fall{0, -9.8, 0};
  const int stream = server.particle_spawner({.amount = tap.amount,
                                              .texture = "furnex_water_drop.png",
                                              .pos = {pos + from.min() - margin, pos + from.max() + margin},
                                              .velocity = {jet, jet},
                                              .acceleration = {fall, fall},
                                              .min_size = 0.8,
                                              .max_size = 2,
                                              .collision = true,
                                              .collision_removal = true,
                                              .object_collision = true});
  // Without this entry `is_on` would say no, and the next click would start a second stream over
  // the first.
  server.packages.get<Furnex>().streams.insert(stream);
  auto& meta = server.world.meta(pos);
  meta.set_int(kStream, stream);
  const auto sound =
      server.play_sound(std::string(tap.sound), {.pos = Vec3(pos), .fade = 1, .max_hear_distance = 12, .loop = true});
  if (sound) meta.set(kSound, serialize(*sound));
}

}  // namespace

void add_tap(Server& server, ItemDef& node, const Tap& tap) {
  // `tap` is copied into the handler, which runs long after the caller's reference may have ended.
  node.on_rightclick = [&server, tap](Pos pos, const Node&, Actor*, ItemStack,
                                      const Pointed&) -> std::optional<ItemStack> {
    is_on(server, pos) ? turn_off(server, pos) : turn_on(server, pos, tap);
    return {};
  };
  // Runs while the metadata can still be read; afterwards nobody would know which stream to stop.
  node.on_destruct = [&server](Pos pos) { turn_off(server, pos); };
  if (!tap.check_for_sink) return;
  node.on_construct = [&server](Pos pos) { server.world.timer(pos).start(1); };
  node.on_timer = [&server](Pos pos, double) {
    if (!has_sink(server, pos)) turn_off(server, pos);
    // True starts the timer again, so a sink that is taken away is noticed within about a second.
    return true;
  };
}

}  // namespace furnex
