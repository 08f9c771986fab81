#pragma once
#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

#include "web/land/far_nodes.h"
#include "web/land/land.h"

namespace web {

/// Land that is too far to be loaded, as one sees it from hills: its surface alone. Made once for all who look, on a
/// thread of its own, out of what is loaded, stored or still to be generated.
class Horizon {
 public:
  /// As it is told to those who are near, to others, and, if it is in the sky, to those far below.
  static constexpr size_t kForms = 3;

  Horizon(World& world, const Land& land, const Painter& painter);
  ~Horizon();

  struct Seen {
    uint32_t number = 0;  // another one when it looks otherwise
    std::array<std::shared_ptr<const std::string>, kForms> forms;
  };
  /// By the square's place. None until that form of it has been made, which this call begins.
  const Seen* see(Pos square, size_t form = 0);
  static Pos square_of(Pos cell);

  /// Begins a round for all who look: takes in what has been made, and hears what has changed.
  void look();

 private:
  struct Known : Seen {
    bool is_asked = false;       // it is being made
    bool is_fresh = false;       // nothing has changed since that began
    double begun = 0, seen = 0;  // game time in seconds
  };
  struct Job {
    Pos square;
    FarNodes::Loaded loaded;
    std::shared_ptr<Generator> generator;
    size_t form = 0;  // the most exact one that is asked for
  };
  struct Made {
    Pos square;
    std::array<std::string, kForms> forms;
  };
  class Maker;
  void work();

  World& world_;
  const Land& land_;
  const Painter& painter_;
  std::unordered_map<Pos, Known, PosHash> known_;
  size_t changes_ = 0;  // of the land that it has heard of
  uint32_t last_number_ = 0;
  double tidied_at_ = 0;

  std::mutex mutex_;
  std::condition_variable wake_;
  std::deque<Job> jobs_;
  std::vector<Made> made_;
  std::atomic<bool> stopping_ = false;
  std::thread thread_;
};

}  // namespace web
