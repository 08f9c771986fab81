#pragma once
#include "engine/server/sound.h"

namespace engine {

struct PlayedSound {
  SoundHandle handle = 0;  // 0: nobody stops it
  std::string name;
  double gain = 1, pitch = 1;
  std::optional<Vec3> pos;  // none: everywhere
  ObjectRef object;
  std::string to_player;  // "" = everybody
  double far = 32;        // not heard from farther away
  bool loop = false;
};

/// Whoever shows the game while it happens. All of it is recorded as well, for those who ask later.
class Audience {
 public:
  virtual ~Audience() = default;
  /// A line of chat to one player, as packages wrote it.
  virtual void chat(std::string_view /*player*/, std::string_view /*text*/) {}
  /// A player who will leave with the next step, and why.
  virtual void sent_away(std::string_view /*player*/, std::string_view /*why*/) {}
  virtual void sound(const PlayedSound&) {}
  /// By so much a second towards that gain; step 0 ends it at once.
  virtual void sound_fades(SoundHandle, double /*step*/, double /*gain*/) {}
  /// A single particle has no id.
  virtual void particles(int /*id*/, const ParticleDef&) {}
  virtual void particles_stop(int /*id*/) {}
};

}  // namespace engine
