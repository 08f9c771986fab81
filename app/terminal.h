#pragma once
#include "app/console.h"

namespace console {

/// A person at a terminal: the world runs in real time while the prompt waits.
/// False when the world could not be saved at the end.
bool run_at_terminal(Console& console);

}  // namespace console
