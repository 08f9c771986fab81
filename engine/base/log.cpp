/*
 * Collects log lines up to a limit and passes each on to the sink.
 */
#include "engine/base/log.h"

#include <utility>

namespace engine {
namespace {

constexpr size_t kMostLines = 20000;

}  // namespace

std::string_view level_word(Level level) {
  constexpr std::string_view kWords[] = {"error", "warning", "action", "info", "verbose"};
  return kWords[size_t(level)];
}

void Log::operator()(Level level, std::string_view text) {
  // Dropping 10000 lines at once spares shifting the whole vector for every new line.
  if (lines_.size() >= kMostLines) lines_.erase(lines_.begin(), lines_.begin() + kMostLines / 2);
  // A copy of its own, since a sink that logs may move the elements of lines_.
  const LogLine line{level, std::string(text)};
  lines_.push_back(line);
  if (sink) sink(line);
}

std::vector<LogLine> Log::take() { return std::exchange(lines_, {}); }

}  // namespace engine
