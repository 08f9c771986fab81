#pragma once
#include "app/console.h"

namespace console {

/// The world runs in real time without anybody at a terminal, and is served to its page meanwhile: during a script's
/// `wait`, `dig` and `walk`, and after that until somebody ends the program, when `until_ended` says so. Without a
/// script it takes commands from the standard input, whenever some come. Answers the program's exit status.
int run_for_the_page(Console& console, std::istream* script, bool until_ended);

}  // namespace console
