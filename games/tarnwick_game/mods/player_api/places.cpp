/*
 * Reads and writes named positions as lines of text. Reading returns the lines that make sense,
 * and if any didn't, hands the whole text over to be kept.
 */
#include <fmt/format.h>

#include "player_api/player_api.h"

namespace player_api {

using namespace engine;

bool in_world(Vec3 pos) { return std::max({std::abs(pos.x), std::abs(pos.y), std::abs(pos.z)}) <= kWorldEdge; }

Places read_places(Server& server, std::string_view file, bool open_end) {
  const std::string text = server.read_world_file(file).value_or("");
  std::vector<std::string> lines = split(replace_all(text, "\r", "\n"), '\n');
  // Complete text ends with a line end, which leaves an empty last piece. Anything else there is
  // an unfinished line.
  bool whole = open_end || lines.back().empty();
  if (!whole) lines.pop_back();

  Places places;
  for (const std::string& line : lines) {
    if (line.empty()) continue;
    const auto words = split(line, ' ');
    const auto pos = words.size() == 4 ? parse_pos(words[0] + ' ' + words[1] + ' ' + words[2]) : std::nullopt;
    // When a name occurs twice, the later line wins.
    if (pos && in_world(*pos) && !words[3].empty())
      places[words[3]] = *pos;
    else
      whole = false;
  }
  if (!whole) server.keep_unreadable(file, text);
  return places;
}

void write_places(Server& server, std::string_view file, const Places& places) {
  std::string text;
  // Rounds to tenths, 1.26 becoming 1.3. Names must hold no spaces, since reading expects exactly
  // four words.
  for (const auto& [name, pos] : places) text += fmt::format("{:.1f} {:.1f} {:.1f} {}\n", pos.x, pos.y, pos.z, name);
  server.write_world_file(file, text);
}

}  // namespace player_api
