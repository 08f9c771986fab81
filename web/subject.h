#pragma once
#include <cmath>
#include <map>
#include <memory>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "engine/engine.h"
#include "engine/server/clients.h"
#include "web/item_pictures.h"

namespace web {

using namespace engine;
using nlohmann::json;

/// The first word of each binary message, as in page/line.js. The rest is little-endian, as all machines here and there
/// are.
enum class Packet : int32_t {
  land,      // x y z of the block, then what one sees of it, as land.cpp packs it
  pictures,  // number of the first, how many; then 16 x 16 points of 4 bytes each
  places,    // x y z of a node; then of each object its number and where it is from there, as bodies.cpp packs it
  model,     // a kind's body, as models.cpp packs it
  map,       // x z of a square of 16 by 16 nodes; then its colours from above, north first, 4 bytes each
  sound,     // length of a file's name; the name, and its content
  horizon,   // x y z of a square of far land, then its surface, as horizon.cpp packs it
};

/// As a message to the page. Where a name holds bytes that are no UTF-8 a mark stands in their place.
inline std::string written(const json& news) { return news.dump(-1, ' ', false, json::error_handler_t::replace); }

/// A browser and the player whose eyes it is.
struct Viewer {
  Server& server;
  Player& player;
  std::function<void(std::string message, bool binary)> send;
  size_t waiting = 0;  // bytes that it hasn't taken yet

  void tell(const json& news) const { send(written(news), false); }
};

/// The dead look down on what is left of them, not out of it.
inline double eye_height(const Player& player) { return player.dead ? kEyeHeight : player.properties().eye_height; }

// Out of what a page says: a number, a text, a yes or no; what holds without one.
inline double number(const json& said, const char* key, double fallback) {
  const auto at = said.find(key);
  return at != said.end() && at->is_number() ? at->get<double>() : fallback;
}
inline std::string text(const json& said, const char* key) {
  const auto at = said.find(key);
  return at != said.end() && at->is_string() ? at->get<std::string>() : "";
}
inline bool flag(const json& said, const char* key, bool fallback = false) {
  const auto at = said.find(key);
  return at != said.end() && at->is_boolean() ? at->get<bool>() : fallback;
}

/// For messages, which needn't be more exact: a number to so many parts of one.
inline double rounded(double value, int parts) { return std::round(value * parts) / parts; }
inline json rounded(Vec3 v, int parts) { return {rounded(v.x, parts), rounded(v.y, parts), rounded(v.z, parts)}; }

/// What a page knows, by name. One that comes back may still show anything, so at first all is news, even nothing.
class Told {
 public:
  void tell(json& news, const char* name, json now) {
    const auto [at, is_first] = told_.try_emplace(name);
    if (is_first || at->second != now) news[name] = at->second = std::move(now);
  }

 private:
  std::map<std::string, json> told_;
};

/// One subject of all that a browser is shown and asks for. Each browser has its own of each, so members remember what
/// it knows; what serves everybody stands in `Shared`.
class Subject {
 public:
  virtual ~Subject() = default;
  /// A message of the page; its members say what it wants. Anything may come: what makes no sense is passed over.
  virtual void take(const Viewer&, const json& /*said*/) {}
  /// Tells the page what is new. 50 times a second.
  virtual void show(const Viewer&, double /*dtime*/) {}
  // As it happens.
  virtual void chat(const Viewer&, std::string_view /*line*/) {}
  virtual void sound(const Viewer&, const PlayedSound&) {}
  virtual void sound_fades(const Viewer&, SoundHandle, double /*step*/, double /*gain*/) {}
  virtual void particles(const Viewer&, int /*id*/, const ParticleDef&) {}
  virtual void particles_stop(const Viewer&, int /*id*/) {}
  /// An entity that goes with the end of this step.
  virtual void removed(const Viewer&, const Object&) {}
};

/// For the page: the looks of what lies in a slot, and its name or description. Guns show their rounds in place of a
/// count.
inline json stack_news(const ItemStack& stack, std::string label) {
  json news{looks_of(stack), stack.count(), stack.wear(), std::move(label)};
  if (const std::string& shown = stack.meta().get("count_meta"); !shown.empty()) news.push_back(shown);
  return news;
}
/// For the page: each element as its type and its arguments, these as lists.
json form_news(const std::string& name, const std::vector<FormElement>& elements);
/// What it has filled in.
Fields fields_of(const json& said);

class Pictures;
class Land;
class Horizon;
class Models;
/// Made once for all who look at a world.
struct Shared {
  Server& server;
  Pictures& pictures;
  Land& land;
  Horizon& horizon;
  Models& models;
};

// The subjects. Who looks has one of each.
std::unique_ptr<Subject> see_land(Shared& shared);       // land.cpp: blocks and pictures
std::unique_ptr<Subject> see_horizon(Shared& shared);    // horizon.cpp: far land
std::unique_ptr<Subject> see_bodies(Shared& shared);     // bodies.cpp: creatures, players, things
std::unique_ptr<Subject> hands(Shared& shared);          // hands.cpp: keys, looks and clicks; where one stands
std::unique_ptr<Subject> see_held_item(Shared& shared);  // held_item.cpp: what one holds
std::unique_ptr<Subject> see_sky(Shared& shared);        // sky.cpp: clouds, rain, the liquid around one's eye
std::unique_ptr<Subject> see_effects(Shared& shared);    // effects.cpp: particles
std::unique_ptr<Subject> see_hud(Shared& shared);        // hud.cpp: hotbar, health, chat and what packages put there
std::unique_ptr<Subject> see_map(Shared& shared);        // map.cpp: the land from above
std::unique_ptr<Subject> ears(Shared& shared);           // sounds.cpp
std::unique_ptr<Subject> forms(Shared& shared);          // forms.cpp: what is open, and its items

}  // namespace web
