#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/slot.h"

namespace engine {

enum class Level { error, warning, action, info, verbose };
std::string_view level_word(Level level);

struct LogLine {
  Level level;
  std::string text;
};

/// The server's log. Lines are recorded until somebody reads them; `sink` also gets each at once.
class Log {
 public:
  void operator()(Level level, std::string_view text);
  void error(std::string_view text) { (*this)(Level::error, text); }
  void warning(std::string_view text) { (*this)(Level::warning, text); }
  void action(std::string_view text) { (*this)(Level::action, text); }
  void info(std::string_view text) { (*this)(Level::info, text); }
  void verbose(std::string_view text) { (*this)(Level::verbose, text); }
  /// What was recorded since the last call. The oldest lines go when there are very many.
  std::vector<LogLine> take();
  Slot<void(const LogLine&)> sink;

 private:
  std::vector<LogLine> lines_;
};

}  // namespace engine
