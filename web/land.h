#pragma once
#include <memory>
#include <string>
#include <unordered_map>

#include "web/mesh.h"

namespace web {

/// What one sees of each block, made once for all who look.
class Land {
 public:
  Land(const World& world, Pictures& pictures) : world_(world), mesher_(world, pictures) {}
  struct Seen {
    uint32_t number = 0;                         // another one when it looks otherwise
    std::shared_ptr<const std::string> message;  // none: there is nothing to see
  };
  /// None while the block or one that touches it isn't loaded.
  const Seen* see(Pos block);

  /// Blocks that have changed or come, counted from the world's beginning; `look` finds the new ones, once a step.
  void look();
  size_t changes() const { return forgotten_ + changed_.size(); }
  /// The one of that number; none when that is long ago.
  const Pos* change(size_t number) const { return number < forgotten_ ? nullptr : &changed_[number - forgotten_]; }

 private:
  struct Known : Seen {
    uint32_t writes = 0;  // when `look` came by
    uint64_t around = 0;  // the writes of the block and all that touch it when it was made
    uint64_t cells = 0;   // as `Mesher::take` tells them apart
  };
  const World& world_;
  Mesher mesher_;
  std::unordered_map<Pos, Known, PosHash> known_;
  std::vector<uint32_t> writes_;  // in the order of the world's blocks
  std::vector<Pos> changed_;
  size_t forgotten_ = 0;
  int64_t looked_at_ = -1, tidied_at_ = 0;  // game time in µs
  uint32_t last_number_ = 0;
};

}  // namespace web
