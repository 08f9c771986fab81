#pragma once
#include <array>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>

#include "web/land.h"

namespace web {

/// Land that is too far to be loaded, as one sees it from hills: its surface alone. Made once for all who look, on a
/// thread of its own, out of what is loaded, stored or still to be generated.
class Horizon {
 public:
  static constexpr int kSide = 80;  // nodes along the edge of a square
  Horizon(World& world, const Land& land, const Painter& painter);
  ~Horizon();

  struct Seen {
    uint32_t number = 0;  // another one when it looks otherwise
    std::shared_ptr<const std::string> fine, coarse;
  };
  /// By the square's lowest corner, which `square_of` tells. None until it has been made.
  const Seen* see(Pos square);
  static Pos square_of(Vec3 pos);

  /// Begins a round for all who look: takes in what has been made, and hears what has changed.
  void look();

 private:
  struct Known : Seen {
    bool is_asked = false, is_fresh = false;
    double made = 0;  // game time in seconds
  };
  /// Where the blocks of a square are to be had.
  struct Job {
    Pos square;
    std::unordered_map<Pos, BlockCells, PosHash> loaded;
    std::shared_ptr<Generator> generator;
  };
  struct Made {
    Pos square;
    std::string fine, coarse;
  };
  class Maker;
  void work();

  World& world_;
  const Land& land_;
  const Painter& painter_;
  std::unordered_map<Pos, Known, PosHash> known_;
  size_t changes_ = 0;  // that it has heard of
  uint32_t last_number_ = 0;

  std::mutex mutex_;
  std::condition_variable wake_;
  std::deque<Job> jobs_;
  std::vector<Made> made_;
  bool stopping_ = false;
  std::thread thread_;
};

}  // namespace web
