/*
 * Replaces the engine's dropped item with one that can burn. `set_item` works out how flammable
 * the stack is, `on_step` adds up time for flammable items only, and at each interval `ignites`
 * looks at the node where the item lies and `burn_up` removes it.
 */
#include "default/parts.h"
#include "engine/server/dropped_item.h"

namespace default_ {
namespace {

constexpr double kIgniteInterval = 10;

/// An item that lies in the world and burns when it can.
class BurningItem final : public engine::DroppedItem {
 public:
  void set_item(std::optional<ItemStack> item) override {
    // The base must take the item first, as the next line reads `itemstring`.
    DroppedItem::set_item(std::move(item));
    flammable_ = server->content.group(ItemStack(itemstring).name(), "flammable");
  }

  void on_step(double dtime, const engine::MoveResult& moved) override {
    DroppedItem::on_step(dtime, moved);
    // The time must pass 10 seconds, not just reach it: with steps of 1 the first try comes at the
    // eleventh.
    if (flammable_ == 0 || (ignite_timer_ += dtime) <= kIgniteInterval) return;
    ignite_timer_ = 0;
    // The object may be gone after the base's step, so it is tested before its position is used.
    if (object && ignites()) burn_up();
  }

 private:
  bool ignites() {
    const Pos here = engine::round_pos(object.pos());
    if (server->world.in_group(here, "lava")) return true;
    const double chance = flammable_ * server->content.group(server->world.get_node(here).name, "igniter");
    // Flammable 3 in an igniter of 1 draws from 0 to 3, and only a 0 spares the item until the
    // next try.
    return chance > 0 && server->random(0, int64_t(chance)) != 0;
  }

  void burn_up() {
    // The position is copied before the object is removed, since sound and smoke still need it.
    const engine::Vec3 pos = object.pos(), spread{0.1, 0.1, 0.1}, rise{0, 2.5, 0};
    object.remove();
    server->play_sound("default_item_smoke", {.pos = pos, .gain = 1, .max_hear_distance = 8}, true);
    server->particle_spawner({.amount = 3,
                              .time = 0.1,
                              .texture = "default_item_smoke.png",
                              .pos = {pos - spread, pos + spread},
                              .velocity = {rise, rise},
                              .acceleration = {{-0.15, -0.02, -0.15}, {0.15, -0.01, 0.15}},
                              .min_life = 4,
                              .max_life = 6,
                              .min_size = 5,
                              .max_size = 5,
                              .collision = true});
  }

  double flammable_ = 0;
  double ignite_timer_ = 0;
};

}  // namespace

void register_item_entity(Server& server) {
  server.content.register_entity(":" + std::string(engine::DROPPED_ITEM), BurningItem());
}

}  // namespace default_
