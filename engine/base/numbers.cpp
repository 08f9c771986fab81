/*
 * Writes numbers and positions as text and reads them back, independent of the locale. The readers
 * share one string_view that each step shortens from the front, and they accept a text only when
 * nothing is left over.
 */
#include <algorithm>
#include <charconv>

#include "engine/base/vec.h"

namespace engine {
namespace {

void append_number(std::string& out, double v, std::optional<int> decimals = {}) {
  // Room for the longest case: a sign, 309 digits, a point and 100 decimals.
  char buffer[512];
  std::to_chars_result end{};
  if (decimals) {
    end = std::to_chars(buffer, std::end(buffer), v, std::chars_format::fixed, std::clamp(*decimals, 0, 100));
  } else if (const double size = std::abs(v); size >= 1e-6 && size < 1e21) {
    end = std::to_chars(buffer, std::end(buffer), v, std::chars_format::fixed);
  } else {
    end = std::to_chars(buffer, std::end(buffer), v);
  }
  std::string_view text(buffer, end.ptr);
  // Drops the sign of a zero, also one that came from rounding: -0.001 with 2 decimals gives 0.00.
  if (text.starts_with('-') && text.find_first_not_of("-0.") == text.npos) text.remove_prefix(1);
  out += text;
}

bool is_blank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

void skip_blanks(std::string_view& text) {
  while (!text.empty() && is_blank(text.front())) text.remove_prefix(1);
}

/// Cuts a finite number off the front.
std::optional<double> take_number(std::string_view& text) {
  std::string_view digits = text;
  if (digits.starts_with('+')) digits.remove_prefix(1);
  // from_chars takes no plus sign, so it was cut off above. A minus counts only if no plus went
  // before, which refuses "+-5".
  const size_t first = digits.starts_with('-') && digits.size() == text.size();
  // Keeps out "inf" and "nan", which from_chars would accept.
  if (first >= digits.size() || !((digits[first] >= '0' && digits[first] <= '9') || digits[first] == '.')) return {};
  double v = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), v);
  // A number too large for a double, such as 1e999, ends here with the text left uncut.
  if (error != std::errc()) return {};
  text.remove_prefix(size_t(end - text.data()));
  return v;
}

}  // namespace

std::string number_text(double v) {
  std::string out;
  append_number(out, v);
  return out;
}

std::optional<double> parse_number(std::string_view text) {
  skip_blanks(text);
  const auto v = take_number(text);
  skip_blanks(text);
  return text.empty() ? v : std::nullopt;
}

std::string pos_text(Vec3 v, std::optional<int> decimals) {
  std::string out;
  for (int axis = 0; axis < 3; ++axis) {
    out += axis == 0 ? '(' : ',';
    append_number(out, v[axis], decimals);
  }
  return out += ')';
}

std::optional<Vec3> parse_pos(std::string_view text) {
  skip_blanks(text);
  const bool open = text.starts_with('(');
  if (open) text.remove_prefix(1);
  Vec3 v;
  for (int axis = 0; axis < 3; ++axis) {
    const size_t before = text.size();
    skip_blanks(text);
    if (axis > 0 && text.starts_with(',')) {
      text.remove_prefix(1);
      skip_blanks(text);
    }
    // Something must part the numbers, or "1-2 3" would read as 1, -2, 3. A blank, a comma or both
    // will do.
    if (axis > 0 && text.size() == before) return {};
    const auto number = take_number(text);
    if (!number) return {};
    v[axis] = *number;
  }
  skip_blanks(text);
  // A bracket that was opened must be closed. A closing one without an opening is left over and
  // refused below.
  if (open) {
    if (!text.starts_with(')')) return {};
    text.remove_prefix(1);
    skip_blanks(text);
  }
  if (!text.empty()) return {};
  return v;
}

}  // namespace engine
