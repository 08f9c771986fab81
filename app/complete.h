#pragma once
#include "app/console.h"

namespace console {

/// What Tab has to offer: names that fit where the line goes on, and how much of its end they replace.
struct Completion {
  std::set<std::string> names{};
  size_t replaced = 0;
  /// What all of them begin with; a blank behind it when there is only one.
  std::string common() const;
};
Completion complete(Console& console, std::string_view line);

}  // namespace console
