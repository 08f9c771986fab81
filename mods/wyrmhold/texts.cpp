// How names are written for players.
#include <cctype>

#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

// Makes a title of an identifier: drops what stands up to the first colon, capitalises words and
// turns underscores into spaces. Without a colon, npos + 1 wraps to 0 and keeps everything.
std::string correct_name(std::string_view text) {
  std::string name(text.substr(text.find(':') + 1));
  bool inside = false;  // a word
  for (char& c : name) {
    if (!inside) c = char(std::toupper(static_cast<unsigned char>(c)));
    inside = std::isalnum(static_cast<unsigned char>(c)) != 0;
    if (c == '_') c = ' ';
  }
  return name;
}

std::string infotext(std::string_view text) { return colorize("#a9a9a9", text); }

}  // namespace wyrmhold
