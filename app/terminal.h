#pragma once
#include "app/console.h"

namespace console {

/// A person at a terminal: the world runs in real time while the prompt waits.
/// `keeping` answers the command line that makes a world like this one and keeps it; empty when this one is kept.
/// `page` is where people see it, if anywhere. False when the world could not be saved at the end.
bool run_at_terminal(Console& console, const std::function<std::string()>& keeping, const std::string& page = {});

}  // namespace console
