#pragma once
#include <memory>
#include <string>
#include <unordered_map>

#include "web/mesh.h"

namespace web {

/// What one sees of each block, made once for all who look.
class Land {
 public:
  Land(const World& world, Pictures& pictures) : world_(world), pictures_(pictures) {}
  struct Seen {
    uint64_t version = 0;
    std::shared_ptr<const std::string> message;  // none: there is nothing to see
  };
  /// None while the block or one beside it isn't loaded.
  const Seen* see(Pos block);

 private:
  const World& world_;
  Pictures& pictures_;
  std::unordered_map<Pos, Seen, PosHash> seen_;
};

}  // namespace web
