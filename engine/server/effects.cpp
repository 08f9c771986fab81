// Sounds and particles: kept and recorded, since nobody here hears or sees them.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/server/impl.h"

namespace engine {
namespace {

// Upper bounds for what is kept, so that neither list grows without end when nobody takes the
// effects or stops the sounds.
constexpr size_t kMostRecorded = 100'000, kMostSounds = 1000;

/// A figure as people read it: 0.07 three times is 0.21.
std::string figure(double v, double unit = 1e6) { return number_text(std::round(v * unit) / unit + 0.0); }
// Positions are rounded to thousandths, other figures to millionths. The 0.0 added in figure turns
// a negative zero into a plain one, so -0.0001 gives no "-0" here.
std::string place_text(Vec3 pos) { return figure(pos.x, 1e3) + ',' + figure(pos.y, 1e3) + ',' + figure(pos.z, 1e3); }
// A range whose ends are equal is written as a single place, otherwise as "min..max".
std::string range_text(const Range3& range) {
  return range.min == range.max ? place_text(range.min) : place_text(range.min) + ".." + place_text(range.max);
}
std::string object_text(const ObjectRef& object) {
  return object.is_player() ? "player:" + object.player_name() : fmt::format("#{}", object.id());
}

// Writes only what differs from the plain case: amount and time are left out for one particle
// without duration, velocity when both ends are zero. Without a texture the node is named instead.
std::string particle_text(const ParticleDef& def) {
  std::string line = "particles";
  if (def.amount != 1 || def.time != 0) line += fmt::format(" amount={} time={}", def.amount, figure(def.time));
  line += fmt::format(" texture={} pos={}", def.texture.empty() ? def.node : def.texture, range_text(def.pos));
  if (def.velocity.min != Vec3{} || def.velocity.max != Vec3{}) line += " velocity=" + range_text(def.velocity);
  if (def.attached) line += " object=" + object_text(def.attached);
  if (!def.player.empty()) line += " player=" + def.player;
  return line;
}

}  // namespace

// The oldest line makes room for the new one. Testing for equality is enough, as lines are added
// here one at a time.
void Server::Impl::record(std::string line) {
  if (effects.size() == kMostRecorded) effects.pop_front();
  effects.push_back({server.game_time(), std::move(line)});
}
// Hands over the lines and empties the record, so the next call returns only what came after this
// one.
std::vector<Effect> Server::take_effects() {
  std::vector<Effect> taken(impl_->effects.begin(), impl_->effects.end());
  impl_->effects.clear();
  return taken;
}

// Parameters of the call win over those of the spec, except for gain, where the two are
// multiplied: 0.5 and 0.5 make 0.25. A spec without a name plays and records nothing. An ephemeral
// sound is recorded and sent, but yields no handle and can't be stopped later.
std::optional<SoundHandle> Server::Impl::play_sound(const SoundSpec& spec, const SoundParams& params, bool ephemeral) {
  if (spec.name.empty()) return {};
  // Takes a pointer to an optional field, so one helper serves fields of different types. A value
  // set in the call counts even if it is 0 or false.
  const auto either = [&]<class T>(std::optional<T> SoundParams::*field) {
    return params.*field ? params.*field : spec.*field;
  };
  const ObjectRef object = params.object ? params.object : spec.object;
  const std::string& to_player = params.to_player.empty() ? spec.to_player : params.to_player;
  // Keeps the pitch above zero, whatever was asked for.
  const double pitch = std::max(0.01, either(&SoundParams::pitch).value_or(1));
  const bool loop = either(&SoundParams::loop).value_or(false);

  std::string line =
      fmt::format("sound {} gain={}", spec.name, figure(spec.gain.value_or(1) * params.gain.value_or(1)));
  // An object outranks a fixed position, and its place is read at this moment.
  if (object)
    line += fmt::format(" pos={} object={}", place_text(object.pos()), object_text(object));
  else if (const auto pos = either(&SoundParams::pos))
    line += " pos=" + place_text(*pos);
  if (!to_player.empty()) line += " player=" + to_player;
  if (pitch != 1) line += " pitch=" + figure(pitch);
  if (const auto fade = either(&SoundParams::fade); fade && *fade != 0) line += " fade=" + figure(*fade);
  if (const auto far = either(&SoundParams::max_hear_distance)) line += " max_hear_distance=" + figure(*far);
  if (loop) line += " loop";
  record(std::move(line));
  const PlayedSound sound{.handle = ephemeral ? 0 : next_handle,
                          .name = spec.name,
                          .gain = spec.gain.value_or(1) * params.gain.value_or(1),
                          .pitch = pitch,
                          .pos = object ? object.pos() : either(&SoundParams::pos),
                          .object = object,
                          .to_player = to_player,
                          .far = either(&SoundParams::max_hear_distance).value_or(32),
                          .loop = loop};
  if (server.audience) server.audience->sound(sound);
  if (ephemeral) return {};

  // How long a sound lasts isn't known here: the oldest ones are over.
  if (!loop && sounds.size() >= kMostSounds) sounds.erase(sounds.begin());
  // Loops are kept whole because loops() hands them out. For other sounds the name is enough to
  // record a later stop or fade.
  if (loop)
    loops[next_handle] = sound;
  else
    sounds[next_handle] = spec.name;
  // Particle spawners draw from the same counter, so a sound and a spawner don't share a number.
  return next_handle++;
}

/// What can still be stopped or faded; none when it is over.
const std::string* Server::Impl::playing(SoundHandle handle) const {
  if (const auto loop = loops.find(handle); loop != loops.end()) return &loop->second.name;
  const auto sound = sounds.find(handle);
  return sound != sounds.end() ? &sound->second : nullptr;
}
// The name points into the maps, so it has to be used before the entries are erased. A handle that
// is over or unknown is ignored.
void Server::stop_sound(SoundHandle handle) {
  const std::string* const name = impl_->playing(handle);
  if (!name) return;
  impl_->record("stop " + *name);
  if (audience) audience->sound_fades(handle, 0, 0);
  impl_->sounds.erase(handle);
  impl_->loops.erase(handle);
}
void Server::fade_sound(SoundHandle handle, double step, double gain) {
  const std::string* const name = impl_->playing(handle);
  if (!name) return;
  impl_->record(fmt::format("fade {} step={} gain={}", *name, figure(step), figure(gain)));
  if (audience) audience->sound_fades(handle, step, gain);
  // Fading to silence ends the sound, and its handle is forgotten. Otherwise a loop remembers the
  // target gain, so loops() shows that and not the gain it started with.
  if (gain <= 0) {
    impl_->sounds.erase(handle);
    impl_->loops.erase(handle);
  } else if (const auto loop = impl_->loops.find(handle); loop != impl_->loops.end())
    loop->second.gain = gain;
}
void Server::Impl::end_effects() {
  for (auto at = loops.begin(); at != loops.end();) {
    // The iterator moves on before stop_sound erases the entry; erasing from a std::map leaves the
    // other iterators valid.
    const auto& [handle, sound] = *at++;
    // Differs from an empty ObjectRef yet is no longer valid: the sound was bound to an object
    // that has gone. Loops without an object go on.
    if (sound.object != ObjectRef() && !sound.object) server.stop_sound(handle);
  }
  std::erase_if(spawners, [&](const auto& spawner) { return spawner.second.ends <= server.time.micros(); });
}
// This is the map itself, not a copy: starting or stopping a loop while walking through it changes
// it underfoot.
const std::map<SoundHandle, PlayedSound>& Server::loops() const { return impl_->loops; }
const std::map<int, ParticleDef>& Server::endless_spawners() const { return impl_->endless_spawners; }

// A single particle goes out under id 0 and isn't kept, so there is nothing to stop later.
void Server::particle(const ParticleDef& def) {
  impl_->record(particle_text(def));
  if (audience) audience->particles(0, def);
}
int Server::particle_spawner(const ParticleDef& def) {
  impl_->record(particle_text(def));
  if (audience) audience->particles(impl_->next_handle, def);
  // A time of zero or less means endless. The largest possible end keeps end_effects from dropping
  // such a spawner, so only stop_spawner removes it.
  const int64_t ends = def.time > 0 ? time.micros() + micros(def.time) : std::numeric_limits<int64_t>::max();
  impl_->spawners[impl_->next_handle] = {.texture = def.texture, .ends = ends};
  if (def.time <= 0) impl_->endless_spawners[impl_->next_handle] = def;
  return impl_->next_handle++;
}
// Does nothing for a spawner that has run out and been cleared away. Erasing from the endless ones
// has no effect for a timed spawner.
void Server::stop_spawner(int id) {
  const auto at = impl_->spawners.find(id);
  if (at == impl_->spawners.end()) return;
  impl_->record("particles stop texture=" + at->second.texture);
  if (audience) audience->particles_stop(id);
  impl_->spawners.erase(at);
  impl_->endless_spawners.erase(id);
}

}  // namespace engine
