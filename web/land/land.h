#pragma once
#include <memory>
#include <string>
#include <unordered_map>

#include "web/land/mesh.h"

namespace web {

/// What one sees of each block, made once for all who look.
class Land {
 public:
  Land(World& world, Pictures& pictures) : world_(world), mesher_(world, pictures) { world.take_rewritten(); }
  struct Seen {
    uint32_t number = 0;                         // another one when it looks otherwise
    std::shared_ptr<const std::string> message;  // none: there is nothing to see
  };
  /// None while the block or one that touches it isn't loaded.
  const Seen* see(Pos block);

  /// Begins a round for all who look: finds the blocks that may look otherwise since the last one.
  void look();
  /// These blocks, counted from the world's beginning.
  size_t changes() const { return forgotten_ + changed_.size(); }
  /// The one of that number; none when that is long ago.
  const Pos* change(size_t number) const { return number < forgotten_ ? nullptr : &changed_[number - forgotten_]; }
  /// Seconds that one who waits for land may have it made in this round.
  double share();

 private:
  void forget_some();
  struct Known : Seen {
    bool is_fresh = false;  // nothing has changed since it was made
    uint64_t cells = 0;     // as `Mesher::take` tells them apart
  };
  World& world_;
  Mesher mesher_;
  std::unordered_map<Pos, Known, PosHash> known_;
  std::vector<Pos> changed_;
  size_t forgotten_ = 0;
  size_t tidied_ = 0;  // up to this bucket of `known_`
  uint32_t last_number_ = 0;
  int waiting_ = 0, waited_ = 0;  // in this round, in the last one
};

}  // namespace web
