#pragma once
#include <string>

#include "engine/objects/entity.h"

namespace engine {

/// A node on its way down, with its metadata and inventories. Becomes a node again above the first cell that stops it.
class FallingNode : public Entity {
 public:
  FallingNode();
  static std::string staticdata_of(const Node& node, const NodeMeta* meta);

  void on_activate(const std::string& staticdata, double dtime_s) override;
  void on_step(double dtime, const MoveResult& moved) override;
  bool on_punch(const Punch&) override { return true; }

 private:
  void land(Pos pos);

  std::string name_ = saved(name_, "name");
  uint8_t param2_ = saved(param2_, "param2");
  Table meta_ = saved(meta_, "meta");
  double height_ = 0;  // down to which the cells have been looked at
};

}  // namespace engine
