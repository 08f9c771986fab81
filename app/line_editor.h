#pragma once
#include <cwchar>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace console {

/// The line at the prompt, edited as in a shell. It takes bytes and answers what to print: it knows no terminal.
class LineEditor {
 public:
  enum class Typed { more, line, tab, end };
  /// Takes a byte as terminals send it. Half letters and half keys wait for the rest.
  Typed type(char byte);
  /// The line, which then is empty and the youngest in the history.
  std::string take_line();
  void clear();

  std::string before_cursor() const;
  /// Puts a text in place of the last `replaced` letters before the cursor.
  void complete(size_t replaced, std::string_view text);

  /// Prints the prompt and as much of the line as fits into one row, wherever the cursor stands in that row.
  std::string row(std::string_view prompt, int columns) const;

  std::vector<std::string> history;  // youngest last

 private:
  Typed press(wchar_t key);
  void browse(size_t entry);
  void search(size_t from);
  void cut(size_t from, size_t to);
  size_t word_start() const;
  size_t word_end() const;

  std::wstring line_, cut_, kept_;  // `kept_` is typed, but another one is shown
  size_t cursor_ = 0, shown_ = 0;   // which of the history; its size for the line itself
  std::optional<std::wstring> searched_;
  std::mbstate_t letter_{};
  std::string key_;  // begins with Escape
};

}  // namespace console
