#pragma once
#include <cstdint>
#include <memory>

#include "engine/world/map_block.h"

namespace engine {

class World;

/// Runs block modifiers on active blocks, and load-time modifiers when a block becomes active.
class Modifiers {
 public:
  explicit Modifiers(World& world);
  ~Modifiers();
  /// One step's share of every modifier.
  void run();
  /// The block has just become active: load-time modifiers.
  void block_activated(MapBlock& block, double dtime_s);
  /// Then, before its entities wake: the rounds that `catch_up` owes.
  void catch_up(MapBlock& block, double dtime_s);
  void block_rests(const MapBlock& block);
  /// It holds nodes that it didn't hold before.
  void nodes_came(const MapBlock& block);
  /// What `MapBlock::known_load_modifiers` is of a freshly generated block: it counts as done.
  uint32_t known_loads() const;

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace engine
