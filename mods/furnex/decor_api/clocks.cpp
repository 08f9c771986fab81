/*
 * Makes clocks that a right click starts and stops. The click only flips a flag in the node's
 * metadata; the companion entity reads it at each step, then starts or stops its swing and sound
 * and keeps the time in the infotext. Since the flag is in the node, a clock that was going starts
 * again when its entity comes back.
 */
#include <cmath>

#include "furnex/decor_api/uses.h"

namespace furnex {
namespace {

constexpr const char* kGoes = "is_activated";

/// On the clock that it drives.
const ClockWork* work_at(const Server& server, Pos pos) {
  const ItemDef* const def = server.world.def(pos);
  return def ? def->extensions.find<ClockWork>() : nullptr;
}

class Wheel final : public Companion {
 public:
  Wheel() {
    properties.pointable = false;
    properties.visual = "mesh";
    properties.visual_size = {5, 5, 5};
  }
  void on_deactivate(bool) override { stop(); }
  bool goes() const { return goes_; }

 protected:
  void wake() override {
    if (server->world.is_loaded(*pos))
      object.set_rotation({0, dir_yaw(front_of(server->world.get_node(*pos).param2 % 32)), 0});
  }
  void work() override {
    const NodeMeta* const clock = server->world.find_meta(*pos);
    if (!clock || clock->get(kGoes) != "true") return stop();
    // The definition is dereferenced unchecked: this step runs only while the node has the name
    // saved with the entity, and that node has to come from add_clock.
    if (!goes_) start(*work_at(*server, *pos));
    // A time of 0.51 gives 734.4, so minute 734, shown as 12:14. The metadata is written only when
    // the minute changes, not at each step.
    const int minute = int(std::floor(server->time_of_day() * 1440));
    if (minute == shown_) return;
    shown_ = minute;
    const auto& S = server->packages.get<Furnex>().S;
    server->world.meta(*pos).set("infotext", S("Current time: @1:@2", minute / 60, minute % 60));
  }

 private:
  void start(const ClockWork& clock) {
    goes_ = true;
    if (clock.swings) object.set_animation({.from = 1, .to = 40, .speed = 40});
    sound_ = server->play_sound(std::string(clock.sound),
                                {.object = object, .max_hear_distance = clock.hear_distance, .loop = true});
  }
  void stop() {
    // A clock at rest gets here at each step, so all but the first call must do nothing.
    if (!std::exchange(goes_, false)) return;
    object.set_animation({.from = 1, .to = 1, .speed = 0});
    if (sound_) server->stop_sound(*sound_);
    // No minute equals -1, so the next start writes the time at once.
    shown_ = -1;
  }
  bool goes_ = false;
  int shown_ = -1;  // minute of the day
  std::optional<SoundHandle> sound_;
};

}  // namespace

std::optional<bool> clock_goes(const Object& object) {
  const auto* const wheel = dynamic_cast<const Wheel*>(object.entity.get());
  return wheel ? std::optional(wheel->goes()) : std::nullopt;
}

void add_clock(Server& server, PieceDef& piece, const ClockWork& work) {
  ItemDef& node = piece.node;
  node.extensions.get<ClockWork>() = work;
  // Has to come before the wrap below, because it assigns on_construct and would overwrite it.
  add_companion(server, node, work.wheel);
  node.on_construct.wrap([&server](const auto& bring, Pos pos) {
    bring(pos);
    server.world.meta(pos).set(kGoes, "false");
  });
  node.on_rightclick = [&server](Pos pos, const Node&, Actor*, ItemStack, const Pointed&) -> std::optional<ItemStack> {
    auto& meta = server.world.meta(pos);
    meta.set(kGoes, meta.get(kGoes) == "false" ? "true" : "false");
    return {};
  };
}

void register_wheel(Server& server, std::string_view name, std::string_view mesh, std::string_view texture) {
  Wheel wheel;
  wheel.properties.mesh = mesh_file(mesh);
  // Without a texture the wheel is unseen, but still drives sound and time.
  wheel.properties.is_visible = !texture.empty();
  if (!texture.empty()) wheel.properties.textures = textures(texture);
  // The leading colon lets the entity bear a name outside the package's own prefix.
  make_steadfast(server.content.register_entity(":" + std::string(name), std::move(wheel)));
}

}  // namespace furnex
