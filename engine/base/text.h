#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Texts are UTF-8; lengths are in bytes.

/// Makes a text safe inside a form: `\ [ ] ; ,` and `$` get a backslash.
std::string escape_form(std::string_view text);
/// Makes a text plain inside a `hypertext`: `<` and `\` get a backslash.
std::string escape_markup(std::string_view text);
std::string colorize(std::string_view color, std::string_view text);
/// Removes colours and translation marks (a mark leaves its filled template).
std::string strip_escapes(std::string_view text);
/// Lines of at most `n` bytes where words allow; never splits a word.
std::string wrap_text(std::string_view text, size_t n);
/// At most `bytes` long, ending at a whole character.
std::string cut_text(std::string_view text, size_t bytes);
bool valid_utf8(std::string_view text);
/// Without control characters; `keep` names those that stay, such as "\n\t".
std::string remove_controls(std::string_view text, std::string_view keep = {});

std::string_view trim(std::string_view text);
std::vector<std::string> split(std::string_view text, char separator, bool keep_empty = true);
std::string join(const std::vector<std::string>& parts, std::string_view separator);
std::string lower(std::string_view text);
/// `grizzly_bear` is Grizzly Bear; capitals stay.
std::string title_case(std::string_view text);
std::string replace_all(std::string text, std::string_view from, std::string_view to);

/// `#rgb`, `#rrggbb`, `#rrggbbaa`, a CSS name or a number, as 0xAARRGGBB.
std::optional<uint32_t> parse_color(std::string_view text);

}  // namespace engine
