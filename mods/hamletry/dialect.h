#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace hamletry {

struct Translated {
  std::string text;
  std::vector<std::string> warnings;
};
/// Turns the dialect of older village packages into plain script, line by line: blocks in braces, `foreach`, `fn`,
/// arrows, `//` and `##` comments, `++`, `--` and `+=`. What is plain script already keeps its meaning. Nothing is run.
Translated translate_dialect(std::string_view text);

}  // namespace hamletry
