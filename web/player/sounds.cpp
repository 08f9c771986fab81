// What a player hears: sounds as packages play them, and steps and strokes, his own and others'.
#include <cmath>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

#include "web/paint/pictures.h"
#include "web/subject.h"

namespace web {
namespace {

constexpr double kStride = 1.7, kStroke = 0.25;  // nodes, seconds
constexpr double kLands = 0.3;                   // seconds in the air after which one hears how somebody lands
constexpr double kOthers = 14;                   // how far others' steps are heard
constexpr double kMostSteps = 6;                 // of others, a second
constexpr double kLook = 1;                      // between two looks for loops that one has come near to
constexpr double kLongest = 5;                   // of a sound that isn't a loop
constexpr double kFollow = 0.1;                  // between two looks at where things are that sound
constexpr double kAnswer = 4, kChoir = 8;        // seconds until another calls the same, unless it is so near

/// The files of a sound, `NAME.ogg` or `NAME.1.ogg` and so on, in the first media folder that has any.
std::vector<std::string> files_of(const std::vector<std::string>& folders, const std::string& name) {
  std::vector<std::string> files;
  if (name.find_first_of("/\\") != name.npos) return files;
  for (const std::string& folder : folders) {
    for (const char* const number : {"", ".0", ".1", ".2", ".3", ".4", ".5", ".6", ".7", ".8", ".9"})
      if (std::error_code none; std::filesystem::is_regular_file(folder + '/' + name + number + ".ogg", none))
        files.push_back(folder + '/' + name + number + ".ogg");
    if (!files.empty()) break;
  }
  return files;
}

/// Somebody's feet. They are heard once for each stride on what lies below, or in water, and where he comes down.
class Feet {
 public:
  struct Step {
    const Sound* sound = nullptr;
    double gain = 1;
  };
  /// `seconds` after the last time. No sound: there is nothing to hear.
  Step go(const World& world, Vec3 pos, double stride, double seconds) {
    const Vec3 way = pos - std::exchange(last_, pos);
    if (way == Vec3{}) return {};
    const ItemDef* ground = world.def(round_pos(pos + Vec3{0, 0.2, 0}));
    const bool swims = ground && ground->is_liquid();
    if (!swims) ground = world.def(round_pos(pos - Vec3{0, 0.1, 0}));
    const bool stands = ground && (swims || (ground->walkable && std::abs(way.y) < 2.5 * seconds));
    const bool lands = stands && (std::exchange(in_air_, stands ? 0 : in_air_ + seconds) > kLands ||
                                  swims != std::exchange(swims_, swims));
    if (!stands) return {};
    const double far = std::hypot(way.x, way.z);
    walked_ = far > 2 ? 0 : walked_ + far;  // somebody put him there
    if (!lands && walked_ < stride) return {};
    walked_ = 0;
    const auto& sound = ground->sounds.footstep;
    return {sound && !sound->name.empty() ? &*sound : nullptr, lands ? 1.6 : 1};
  }

 private:
  Vec3 last_;
  double walked_ = 0, in_air_ = 0;
  bool swims_ = false;
};

class Ears final : public Subject {
 public:
  explicit Ears(const Painter& painter) : folders_(painter.media_folders()) {}

  void sound(const Viewer& viewer, const PlayedSound& sound) override {
    if (is_lost_in_choir(viewer, sound)) return;
    json told{{"name", sound.name}, {"gain", rounded(sound.gain, 100)}, {"pitch", rounded(sound.pitch, 100)}};
    if (sound.handle) told["id"] = sound.handle;
    if (sound.loop) told["loop"] = true;
    const bool own = sound.object == viewer.player.ref();
    if (sound.pos && !own) {
      told["pos"] = rounded(*sound.pos, 100);
      told["far"] = sound.far;
    }
    if (sound.object && !sound.object.is_player()) {  // its size gives a voice
      const Box& body = sound.object.properties().collisionbox;
      told["size"] = rounded(std::max(body.y2 - body.y1, body.x2 - body.x1), 100);
    }
    if (sound.loop) loops_.insert(sound.handle);
    if (sound.handle && sound.object && !own) follows_[sound.handle] = {sound.object, sound.object.pos(), sound.loop};
    send(viewer, std::move(told));
  }
  void sound_fades(const Viewer& viewer, SoundHandle handle, double step, double gain) override {
    if (gain <= 0) {
      follows_.erase(handle);
      loops_.erase(handle);
    }
    viewer.tell({{"fades", {handle, step, gain}}});
  }

  void show(const Viewer& viewer, double dtime) override {
    now_ += dtime;
    const ObjectRef& me = viewer.player.ref();
    const Feet::Step step = feet_.go(viewer.server.world, me.pos(), kStride, dtime);
    if (step.sound && !me.parent() && !viewer.player.held.sneak) play(viewer, *step.sound, step.gain);
    strike(viewer, viewer.player, dtime);
    if ((follow_ -= dtime) > 0) return;
    follow_ = kFollow;
    follow(viewer);
    hear_others(viewer);
    if ((look_ -= kFollow) > 0) return;
    look_ = kLook;
    come_and_go(viewer);
  }

 private:
  struct Followed {
    ObjectRef object;
    Vec3 pos;
    bool loop = false;
    double age = 0;
  };
  /// A forest full of birds is a pleasant place: one hears a few of them.
  bool is_lost_in_choir(const Viewer& viewer, const PlayedSound& sound) {
    if (!sound.object || sound.object.is_player() || sound.object.shooter() || sound.loop) return false;
    auto& [caller, until] = calls_[sound.name];
    const bool is_far = distance(sound.object.pos(), viewer.player.pos()) > kChoir;
    if (is_far && now_ < until && caller != sound.object) return true;
    caller = sound.object;
    until = now_ + kAnswer;
    return false;
  }

  void follow(const Viewer& viewer) {
    json moved = json::array();
    for (auto at = follows_.begin(); at != follows_.end();) {
      auto& [handle, followed] = *at;
      followed.age += kFollow;
      if (!followed.object || (!followed.loop && followed.age > kLongest)) {
        at = follows_.erase(at);
        continue;
      }
      const Vec3 pos = followed.object.pos();
      if (length(pos - followed.pos) > 0.3) moved.push_back({handle, rounded(followed.pos = pos, 100)});
      ++at;
    }
    if (!moved.empty()) viewer.tell({{"moved", std::move(moved)}});
  }

  /// Loops begin and end where one comes near and goes away, however long they have been going on.
  void come_and_go(const Viewer& viewer) {
    for (const auto& [handle, sound] : viewer.server.loops()) {
      if (!sound.to_player.empty() && sound.to_player != viewer.player.name()) continue;
      PlayedSound now = sound;
      if (sound.object) now.pos = sound.object.pos();
      const double away = now.pos ? distance(*now.pos, viewer.player.ref().pos()) : 0;
      const bool heard = loops_.contains(handle);
      if (!heard && away < now.far) this->sound(viewer, now);
      if (heard && away > now.far + 8) sound_fades(viewer, handle, 0, 0);
    }
  }

  /// Steps and strokes of players, and the steps of animals that are heavy enough.
  void hear_others(const Viewer& viewer) {
    patience_ = std::min(3.0, patience_ + kMostSteps * kFollow);
    const Vec3 here = viewer.player.ref().pos(), reach{kOthers, kOthers, kOthers};
    std::map<int, Feet> near;
    viewer.server.objects.visit(here - reach, here + reach, [&](Object& object) {
      const Player* const player = object.player;
      if (player == &viewer.player || object.parent || (!player && !object.properties().makes_footstep_sound)) return;
      if (player) strike(viewer, *player, kFollow);
      const Box& body = object.properties().collisionbox;
      const double high = body.y2 - body.y1,
                   weight = std::clamp(std::cbrt(high * (body.x2 - body.x1) * (body.z2 - body.z1)), 0.0, 1.4);
      if (weight < 0.35) return;
      Feet& feet = near[object.id] = std::move(others_[object.id]);
      const Feet::Step step = feet.go(viewer.server.world, object.pos, 0.5 + high * 0.6, kFollow);
      if (!step.sound || patience_ < 1 || (player && player->held.sneak)) return;
      patience_ -= 1;
      play(viewer, *step.sound, step.gain * std::min(1.0, weight), &object.pos, 1.3 - 0.35 * weight);
    });
    others_ = std::move(near);
  }

  void play(const Viewer& viewer, const Sound& sound, double gain = 1, const Vec3* pos = nullptr, double pitch = 1) {
    json told{
        {"name", sound.name}, {"gain", rounded(sound.gain * gain, 100)}, {"pitch", rounded(sound.pitch * pitch, 100)}};
    if (pos) {
      told["pos"] = rounded(*pos, 100);
      told["far"] = kOthers + 2;
    }
    send(viewer, std::move(told));
  }
  /// With its file, when there is one: that goes to the page before it is first heard.
  void send(const Viewer& viewer, json told) {
    const std::string name = told["name"];
    const auto [known, fresh] = files_.try_emplace(name);
    if (fresh) known->second = files_of(folders_, name);
    if (!known->second.empty()) {
      const std::string& file = known->second[size_t(++turn_) % known->second.size()];
      if (sent_.insert(file).second) send_file(viewer, file);
      told["file"] = file.substr(file.rfind('/') + 1);
    }
    viewer.tell({{"sound", std::move(told)}});
  }
  static void send_file(const Viewer& viewer, const std::string& file) {
    const std::string name = file.substr(file.rfind('/') + 1);
    const int32_t head[] = {int32_t(Packet::sound), int32_t(name.size())};
    std::ostringstream message;
    message.write(reinterpret_cast<const char*>(head), sizeof head)
        << name << std::ifstream(file, std::ios::binary).rdbuf();
    viewer.send(message.str(), true);
  }
  /// While somebody digs.
  void strike(const Viewer& viewer, const Player& digger, double seconds) {
    const auto digging = viewer.server.clients().digging(digger);
    if (!digging) return void(strokes_.erase(digger.name()));
    double& wait = strokes_[digger.name()];
    if ((wait -= seconds) > 0) return;
    wait = kStroke;
    const ItemDef* const node = viewer.server.world.def(digging->first);
    if (!node) return;
    const Vec3 at(digging->first);
    const Vec3* const pos = &digger == &viewer.player ? nullptr : &at;
    if (node->sounds.dig && !node->sounds.dig->name.empty()) return play(viewer, *node->sounds.dig, 1, pos);
    for (const char* const group : {"cracky", "crumbly", "choppy", "snappy"})
      if (viewer.server.content.group(node->name, group) != 0)
        return play(viewer, {"default_dig_" + std::string(group), 0.5}, 1, pos);
    play(viewer, {"default_dig_oddly", 0.5}, 1, pos);
  }

  const std::vector<std::string>& folders_;
  std::map<std::string, std::vector<std::string>> files_;  // by sound
  std::set<std::string> sent_;
  int turn_ = 0;
  std::map<SoundHandle, Followed> follows_;
  std::set<SoundHandle> loops_;                                // that he hears
  std::map<std::string, std::pair<ObjectRef, double>> calls_;  // who called last, and how long others aren't heard
  double now_ = 0;
  Feet feet_;
  std::map<int, Feet> others_;                          // by the object's id
  std::map<std::string, double, std::less<>> strokes_;  // seconds until the next one, by player
  double follow_ = 0, look_ = 0, patience_ = 0;
};

}  // namespace

std::unique_ptr<Subject> ears(Shared& shared) { return std::make_unique<Ears>(shared.pictures.painter()); }

}  // namespace web
