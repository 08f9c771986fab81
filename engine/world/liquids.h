#pragma once
#include <memory>

#include "engine/world/map_block.h"

namespace engine {

class World;

/// Liquids that look again at cells: after 0.25 s · viscosity, in order of time.
class Liquids {
 public:
  explicit Liquids(World& world);
  ~Liquids();
  void touch(Pos pos);  // the cell and its six neighbours
  void touch(Pos min, Pos max);
  void run();
  /// What waits in a block is kept with it, also for land beside it that isn't loaded.
  void add_parked(MapBlock& block) const;
  void unloading(MapBlock& block);
  void loaded(MapBlock& block);

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace engine
