/*
 * Escapes, colours, wraps, cuts and checks UTF-8 texts, working on bytes throughout. That works
 * because an ASCII byte is never part of a longer UTF-8 character, so searching for ASCII signs
 * can't hit the middle of one. Colour marks are control characters: `colorize` writes them around
 * a text and `strip_escapes` takes them out after the translation marks are resolved. Most
 * functions build a new string, but `trim` answers a view into its argument, which must outlive
 * it.
 */
#include "engine/base/text.h"

#include <algorithm>

#include "engine/base/translation.h"

namespace engine {
namespace {

// A coloured text: kColor, colour, kColorEnd, text, and both marks again without a colour.
constexpr char kColor = '\x1b', kColorEnd = '\x1e';

// Without the cast, a signed `char` would make the bytes from 128 on negative and thus controls.
bool is_control(char c) { return uint8_t(c) < 32 || c == 127; }
bool is_continuation(char c) { return (uint8_t(c) & 0xc0) == 0x80; }

/// The length of the character at the front; 0 when it is none.
size_t character_length(std::string_view text) {
  const auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : 0; };
  const int first = byte(0);
  if (first < 0x80) return 1;
  const size_t length = first >= 0xf0 ? 4 : first >= 0xe0 ? 3 : 2;
  // c0 and c1 could only begin overlong forms, and f5 upwards lies beyond U+10FFFF.
  if (first < 0xc2 || first > 0xf4 || text.size() < length) return 0;
  if (!std::all_of(text.begin() + 1, text.begin() + ptrdiff_t(length), is_continuation)) return 0;
  const int second = byte(1);
  // The second byte decides the rest: e0 80 80 spells U+0000 in three bytes, ed a0 80 is the
  // surrogate U+D800, f4 90 80 80 is U+110000.
  const bool overlong = (first == 0xe0 && second < 0xa0) || (first == 0xf0 && second < 0x90);
  const bool surrogate = first == 0xed && second >= 0xa0;
  const bool beyond = first == 0xf4 && second >= 0x90;
  return overlong || surrogate || beyond ? 0 : length;
}

std::string escaped(std::string_view text, std::string_view signs) {
  std::string out;
  for (const char c : text) {
    if (signs.find(c) != signs.npos) out += '\\';
    out += c;
  }
  return out;
}

}  // namespace

std::string escape_form(std::string_view text) { return escaped(text, "\\[];,$"); }
std::string escape_markup(std::string_view text) { return escaped(text, "\\<"); }

// The colour loses its controls so that it can't end its own mark early. The text keeps its marks,
// so colours nest.
std::string colorize(std::string_view color, std::string_view text) {
  std::string out{kColor};
  (out += remove_controls(color)) += kColorEnd;
  out += text;
  return (out += kColor) += kColorEnd;
}

std::string strip_escapes(std::string_view text) {
  // An empty catalogue finds no translation, so each mark becomes its own template, filled in.
  const std::string plain = Translations().translate({}, text);
  std::string out;
  for (size_t i = 0; i < plain.size(); ++i) {
    if (plain[i] == kColor) {
      const size_t end =
          size_t(std::find_if(plain.begin() + ptrdiff_t(i) + 1, plain.end(), is_control) - plain.begin());
      // Skips the colour's name with its mark. When another control or the end comes first, the
      // mark is broken: just its first byte goes and the rest stays as text.
      if (end < plain.size() && plain[end] == kColorEnd) i = end;
    } else if (plain[i] != kColorEnd) {
      out += plain[i];
    }
  }
  return out;
}

// Takes one word at a time together with the separator before it, and turns a blank into a break
// when the line would exceed `n`. With "one two three" and 9, " two" makes 7 bytes and stays; "
// three" would make 13 and moves down. A word longer than `n` gets a line that is too long.
std::string wrap_text(std::string_view text, size_t n) {
  std::string out;
  size_t line = 0;  // where the last line starts
  while (!text.empty()) {
    // The search starts at 1 to step over the word's own separator.
    const size_t end = std::min(text.find_first_of(" \n", 1), text.size());
    const std::string_view word = text.substr(0, end);  // with the blank or break before it
    if (word[0] == '\n') {
      line = out.size() + 1;
      out += word;
    } else if (word[0] == ' ' && out.size() > line && out.size() - line + word.size() > n) {
      line = out.size() + 1;
      (out += '\n') += word.substr(1);
    } else {
      out += word;
    }
    text.remove_prefix(end);
  }
  return out;
}

std::string cut_text(std::string_view text, size_t bytes) {
  if (text.size() <= bytes) return std::string(text);
  // `text[end]` exists, since the text is longer than `bytes`. The loop goes back at most three
  // bytes to the start of the character that the limit would split. If it finds no start, the text
  // isn't UTF-8 there and is cut at `bytes`.
  size_t end = bytes;
  while (end > 0 && bytes - end < 3 && is_continuation(text[end])) --end;
  return std::string(text.substr(0, is_continuation(text[end]) ? bytes : end));
}

bool valid_utf8(std::string_view text) {
  while (!text.empty()) {
    const size_t length = character_length(text);
    if (length == 0) return false;
    text.remove_prefix(length);
  }
  return true;
}

// `keep` spares single-byte controls; the two-byte ones go regardless.
std::string remove_controls(std::string_view text, std::string_view keep) {
  std::string out;
  for (size_t i = 0; i < text.size(); ++i) {
    // U+0080 to U+009F are controls too; some terminals obey them.
    if (text[i] == '\xc2' && i + 1 < text.size() && uint8_t(text[i + 1]) >= 0x80 && uint8_t(text[i + 1]) < 0xa0) {
      ++i;
    } else if (!is_control(text[i]) || keep.find(text[i]) != keep.npos) {
      out += text[i];
    }
  }
  return out;
}

std::string_view trim(std::string_view text) {
  constexpr std::string_view kBlanks = " \t\n\v\f\r";
  const size_t start = std::min(text.find_first_not_of(kBlanks), text.size());
  // For a text of blanks the last search gives npos, and npos + 1 is 0. The count then wraps
  // round, but `start` is at the end, so the view is empty.
  return text.substr(start, text.find_last_not_of(kBlanks) + 1 - start);
}

std::vector<std::string> split(std::string_view text, char separator, bool keep_empty) {
  std::vector<std::string> parts;
  while (true) {
    const size_t end = text.find(separator);
    const std::string_view part = text.substr(0, end);
    if (keep_empty || !part.empty()) parts.emplace_back(part);
    // Must come before the removal: npos + 1 would be 0, and the loop would never end.
    if (end == text.npos) return parts;
    text.remove_prefix(end + 1);
  }
}

std::string join(const std::vector<std::string>& parts, std::string_view separator) {
  std::string out;
  for (const std::string& part : parts) {
    // Compares addresses, not contents, so an empty first part is still followed by a separator.
    if (&part != parts.data()) out += separator;
    out += part;
  }
  return out;
}

std::string lower(std::string_view text) {
  std::string out(text);
  for (char& c : out)
    if (c >= 'A' && c <= 'Z') c = char(c + 32);
  return out;
}

std::string title_case(std::string_view text) {
  std::string title(text);
  bool inside = false;
  for (char& c : title) {
    // Bytes from 128 on count as part of a word, so the last e of "née" stays small. Underscores
    // end a word here and become blanks at the end.
    const bool in_word = std::isalnum(uint8_t(c)) || uint8_t(c) >= 128 || (inside && c == '\'');
    if (in_word && !inside && c >= 'a' && c <= 'z') c = char(c - 'a' + 'A');
    inside = in_word;
  }
  return replace_all(std::move(title), "_", " ");
}

std::string replace_all(std::string text, std::string_view from, std::string_view to) {
  // An empty `from` would be found at the same place for ever.
  if (from.empty()) return text;
  std::string out;
  size_t start = 0;
  for (size_t found; (found = text.find(from, start)) != text.npos; start = found + from.size())
    out.append(text, start, found - start) += to;
  return out.append(text, start);
}

}  // namespace engine
