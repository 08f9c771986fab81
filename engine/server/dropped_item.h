#pragma once
#include <optional>
#include <string>

#include "engine/objects/entity.h"

namespace engine {

/// An item that lies in the world. Who replaces it derives from this class, registers the own one under DROPPED_ITEM
/// and calls these methods from its own.
class DroppedItem : public Entity {
 public:
  DroppedItem();

  std::string itemstring = saved(itemstring, "itemstring");  // may be written by anybody; "" removes the entity
  double age = saved(age, "age");
  std::string dropped_by = saved(dropped_by, "dropped_by");  // the player's name
  bool physical_state = true;                                // whether it falls, merges and is pushed

  /// Puts an item in, or takes the present `itemstring` anew when none is given.
  virtual void set_item(std::optional<ItemStack> item = {});
  void enable_physics();
  void disable_physics();

  /// Takes an item string, too.
  void on_activate(const std::string& staticdata, double dtime_s) override;
  void on_step(double dtime, const MoveResult& moved) override;
  /// A player's click picks up what fits into "main".
  bool on_punch(const Punch& punch) override;
  void on_rightclick(Actor& clicker) override;

 private:
  void vanish();
  void pick_up(Inventory& inventory);
  bool push_out();
  void merge_with_others();

  double look_around_ = 0;  // seconds until it looks for others to merge with
};

}  // namespace engine
