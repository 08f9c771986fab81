// What a player hears: sounds as packages play them, and his own steps and strokes.
#include <cmath>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

#include "web/pictures.h"
#include "web/subject.h"

namespace web {
namespace {

constexpr double kStride = 1.7, kStroke = 0.25;  // nodes, seconds
constexpr double kLongest = 5;                   // of a sound that isn't a loop
constexpr double kFollow = 0.1;                  // between two looks at where things are that sound

double hundredth(double v) { return std::round(v * 100) / 100; }
json place(Vec3 v) { return {hundredth(v.x), hundredth(v.y), hundredth(v.z)}; }

/// The files of a sound, `NAME.ogg` or `NAME.1.ogg` and so on, in the first media folder that has any.
std::vector<std::string> files_of(const std::vector<std::string>& folders, const std::string& name) {
  std::vector<std::string> files;
  // A name with a slash or backslash finds nothing, so that it can't lead to other folders.
  if (name.find_first_of("/\\") != name.npos) return files;
  for (const std::string& folder : folders) {
    // Tries the bare name first, then .0 to .9. The error code keeps a folder that can't be read
    // from throwing.
    for (const char* const number : {"", ".0", ".1", ".2", ".3", ".4", ".5", ".6", ".7", ".8", ".9"})
      if (std::error_code none; std::filesystem::is_regular_file(folder + '/' + name + number + ".ogg", none))
        files.push_back(folder + '/' + name + number + ".ogg");
    // Folders aren't mixed: once one has a file, variants in later ones are left out.
    if (!files.empty()) break;
  }
  return files;
}

// Sounds of packages enter by sound(), his steps and strokes come from show() by way of play();
// both leave through send(), which sees to it that the file goes first. Those with a handle on
// another object are kept in follows_, and follow() tells where they have gone.
class Ears final : public Subject {
 public:
  explicit Ears(const Painter& painter) : folders_(painter.media_folders()) {}

  void sound(const Viewer& viewer, const PlayedSound& sound) override {
    json told{{"name", sound.name}, {"gain", hundredth(sound.gain)}, {"pitch", hundredth(sound.pitch)}};
    if (sound.handle) told["id"] = sound.handle;
    if (sound.loop) told["loop"] = true;
    const bool own = sound.object == viewer.player.ref();
    if (sound.pos && !own) told["pos"] = place(*sound.pos), told["far"] = sound.far;
    if (sound.object && !sound.object.is_player()) {  // its size gives a voice
      const Box& body = sound.object.properties().collisionbox;
      told["size"] = hundredth(std::max(body.y2 - body.y1, body.x2 - body.x1));
    }
    if (sound.handle && sound.object && !own) follows_[sound.handle] = {sound.object, sound.object.pos(), sound.loop};
    send(viewer, std::move(told));
  }
  void sound_fades(const Viewer& viewer, SoundHandle handle, double step, double gain) override {
    // A sound that fades to nothing needs no more following; one that only gets quieter does.
    if (gain <= 0) follows_.erase(handle);
    viewer.tell({{"fades", {handle, step, gain}}});
  }

  void show(const Viewer& viewer, double dtime) override {
    step(viewer);
    if (viewer.server.clients().digging(viewer.player)) {
      // With steps of 0.02 seconds the first stroke sounds at once, the next 13 steps later.
      if ((stroke_ -= dtime) <= 0) stroke_ = kStroke, strike(viewer);
    } else {
      stroke_ = 0;
    }
    if ((look_ -= dtime) > 0) return;
    look_ = kFollow;
    follow(viewer);
  }

 private:
  struct Followed {
    ObjectRef object;
    Vec3 pos;
    bool loop = false;
    double age = 0;
  };
  void follow(const Viewer& viewer) {
    json moved = json::array();
    for (auto at = follows_.begin(); at != follows_.end();) {
      auto& [handle, followed] = *at;
      followed.age += kFollow;
      // The object is checked before its place is asked for. A loop stays until its object goes or
      // it fades to nothing, others for about 5 seconds.
      if (!followed.object || (!followed.loop && followed.age > kLongest)) {
        at = follows_.erase(at);
        continue;
      }
      const Vec3 pos = followed.object.pos();
      // The place is stored only when it is told, so slow drift adds up: two moves of 0.2 make
      // 0.4, and that is sent.
      if (length(pos - followed.pos) > 0.3) moved.push_back({handle, place(followed.pos = pos)});
      ++at;
    }
    if (!moved.empty()) viewer.tell({{"moved", std::move(moved)}});
  }

  void play(const Viewer& viewer, const Sound& sound, double gain = 1) {
    send(viewer, {{"name", sound.name}, {"gain", hundredth(sound.gain * gain)}, {"pitch", sound.pitch}});
  }
  /// With its file, when there is one: that goes to the page before it is first heard.
  void send(const Viewer& viewer, json told) {
    const std::string name = told["name"];
    const auto [known, fresh] = files_.try_emplace(name);
    // An empty result is remembered too, so the folders are searched once for each name.
    if (fresh) known->second = files_of(folders_, name);
    if (!known->second.empty()) {
      // One counter serves all sounds; with three files turn 4 picks index 1.
      const std::string& file = known->second[size_t(++turn_) % known->second.size()];
      if (sent_.insert(file).second) send_file(viewer, file);
      told["file"] = file.substr(file.rfind('/') + 1);
    }
    viewer.tell({{"sound", std::move(told)}});
  }
  static void send_file(const Viewer& viewer, const std::string& file) {
    const std::string name = file.substr(file.rfind('/') + 1);
    // The length lets the reader find the content: after step.1.ogg, 10 bytes, it starts at byte
    // 18.
    const int32_t head[] = {int32_t(Packet::sound), int32_t(name.size())};
    std::ostringstream message;
    message.write(reinterpret_cast<const char*>(head), sizeof head)
        << name << std::ifstream(file, std::ios::binary).rdbuf();
    viewer.send(message.str(), true);
  }
  /// One for each stride on what lies below, or in water; and one where he comes down.
  void step(const Viewer& viewer) {
    const Vec3 pos = viewer.player.ref().pos();
    const Vec3 way = pos - std::exchange(last_, pos);
    if (pos == last_ && way == Vec3{}) return;
    const World& world = viewer.server.world;
    const ItemDef* ground = world.def(round_pos(pos + Vec3{0, 0.2, 0}));
    const bool swims = ground && ground->is_liquid();
    // Liquid at his place goes before what lies below, so wading sounds like water.
    if (!swims) ground = world.def(round_pos(pos - Vec3{0, 0.1, 0}));
    const bool stands = ground && (swims || (ground->walkable && std::abs(way.y) < 0.05));
    const bool lands =
        stands && (std::exchange(in_air_, stands ? 0 : in_air_ + 1) > 15 || swims != std::exchange(swims_, swims));
    if (!stands || viewer.player.ref().parent()) return;
    // Only level movement counts: at 0.08 nodes a step the 22nd step passes 1.7.
    walked_ += std::hypot(way.x, way.z);
    if (std::hypot(way.x, way.z) > 2) walked_ = 0;  // somebody put him there
    if (!lands && walked_ < kStride) return;
    // Set back even when nothing is played below, so silent ground and sneaking use up their
    // strides.
    walked_ = 0;
    if (ground->sounds.footstep && !ground->sounds.footstep->name.empty() && !viewer.player.held.sneak)
      play(viewer, *ground->sounds.footstep, lands ? 1.6 : 1);
  }
  /// While he digs.
  void strike(const Viewer& viewer) {
    // Needs a player who digs, which show() has checked: the result is used as it is.
    const auto digging = viewer.server.clients().digging(viewer.player);
    const ItemDef* const node = viewer.server.world.def(digging->first);
    if (!node) return;
    if (node->sounds.dig && !node->sounds.dig->name.empty()) return play(viewer, *node->sounds.dig);
    // The first group that fits wins: a node both cracky and crumbly sounds cracky.
    for (const char* const group : {"cracky", "crumbly", "choppy", "snappy"})
      if (viewer.server.content.group(node->name, group) != 0)
        return play(viewer, {"default_dig_" + std::string(group), 0.5});
    play(viewer, {"default_dig_oddly", 0.5});
  }

  // Belongs to the painter, which must outlive this.
  const std::vector<std::string>& folders_;
  std::map<std::string, std::vector<std::string>> files_;  // by sound
  std::set<std::string> sent_;
  int turn_ = 0;
  std::map<SoundHandle, Followed> follows_;
  Vec3 last_;
  // Nodes since the last footstep, then seconds to the next stroke and to the next follow().
  double walked_ = 0, stroke_ = 0, look_ = 0;
  int in_air_ = 0;
  bool swims_ = false;
};

}  // namespace

std::unique_ptr<Subject> ears(Shared& shared) { return std::make_unique<Ears>(shared.pictures.painter()); }

}  // namespace web
