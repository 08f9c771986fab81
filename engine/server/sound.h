#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/object_ref.h"

namespace engine {

/// Whatever isn't set falls back to the other record, then to the default. Gains multiply.
struct SoundParams {
  std::optional<Vec3> pos;
  ObjectRef object;
  std::string to_player;
  std::optional<double> gain, pitch, fade, max_hear_distance;
  std::optional<bool> loop;
};
struct SoundSpec : SoundParams {
  SoundSpec(const char* name) : name(name) {}
  SoundSpec(std::string name = {}, std::optional<double> gain = {}) : name(std::move(name)) { this->gain = gain; }
  SoundSpec(const Sound& sound) : name(sound.name) { gain = sound.gain, pitch = sound.pitch; }
  std::string name;
};
using SoundHandle = int;

struct Range3 {
  Vec3 min, max;
};
/// Fields are kept, not drawn. `amount` 1 without `time` is a single particle.
struct ParticleDef {
  int amount = 1;
  double time = 0;  // a spawner's; 0 = endless
  std::string texture;
  Range3 pos, velocity, acceleration;
  double min_life = 1, max_life = 1, min_size = 1, max_size = 1;
  bool collision = false, collision_removal = false, object_collision = false, vertical = false;
  std::optional<Animation2D> animation;
  std::string player;  // only for this one
  ObjectRef attached;
  ObjectRef source;  // whose breath or shot it is: seen, they begin at his mouth or muzzle, wherever that is then
  double glow = 0;
  std::string node;  // looks like this node
};

/// Sounds and particles: recorded with game time until somebody reads them.
struct Effect {
  double time = 0;
  std::string line;  // `sound NAME gain=N pos=POS ...`, `particles ...`
};

}  // namespace engine
