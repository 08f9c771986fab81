/*
 * Turns the bytes of a terminal into edits of one line, and draws that line as a row. type()
 * gathers bytes until a key or letter is whole, then press() edits, browses the history or
 * searches it, and its answer tells the caller when a line, a tab or the end has come. On a line
 * the caller has to fetch it with take_line(), which also resets the state; until then the text
 * stays. The line is held in wide characters so that the cursor counts letters, while the history
 * and all text passed in or out is multibyte, converted by the current LC_CTYPE locale.
 */
#include "app/line_editor.h"

#include <algorithm>
#include <cwctype>

namespace console {
namespace {

constexpr size_t kLongest = 10'000, kMostKept = 1000;
constexpr wchar_t kEscape = 27, kBackspace = 127;
// Control keys send the letter's code less 64: ctrl('A') is 65 - 64 = 1, and ctrl('M') is 13, a
// carriage return.
constexpr wchar_t ctrl(char letter) { return wchar_t(letter - '@'); }
// Keys that no letter stands for.
enum Key : wchar_t { kDelete = 0xE000, kWordLeft, kWordRight, kCutWord };

/// What terminals send behind Escape.
constexpr std::pair<std::string_view, wchar_t> kKeys[] = {
    {"[A", ctrl('P')},    {"OA", ctrl('P')}, {"[B", ctrl('N')}, {"OB", ctrl('N')},     {"[C", ctrl('F')},
    {"OC", ctrl('F')},    {"[D", ctrl('B')}, {"OD", ctrl('B')}, {"[H", ctrl('A')},     {"OH", ctrl('A')},
    {"[1~", ctrl('A')},   {"[F", ctrl('E')}, {"OF", ctrl('E')}, {"[4~", ctrl('E')},    {"[3~", kDelete},
    {"[1;5D", kWordLeft}, {"b", kWordLeft},  {"f", kWordRight}, {"[1;5C", kWordRight}, {"d", kCutWord},
};

// Tells whether a sequence, Escape included, is whole. Past 16 bytes it counts as whole, or a
// broken one would swallow all further typing.
bool ends_key(std::string_view sent) {
  if (sent.size() < 2 || sent.size() > 16) return sent.size() > 16;
  // Digits and semicolons lie below '@', so Escape [ 3 goes on and ~ ends it. The size matters
  // because '[' itself is above '@' and would end the key at once.
  if (sent[1] == '[') return sent.size() > 2 && sent.back() >= '@';
  return sent[1] != 'O' || sent.size() > 2;
}

std::wstring wide(std::string_view text) {
  std::wstring out;
  std::mbstate_t state{};
  for (const char byte : text) {
    wchar_t letter = 0;
    const size_t length = std::mbrtowc(&letter, &byte, 1, &state);
    // After an error the state is unspecified, so it starts afresh and the byte is dropped. An
    // unfinished letter gives size_t(-2), which the next line leaves out as well.
    if (length == size_t(-1)) state = {};
    if (length <= 1) out += letter;
  }
  return out;
}
std::string narrow(std::wstring_view text) {
  std::string out;
  std::mbstate_t state{};
  char bytes[16];
  for (const wchar_t letter : text)
    if (const size_t length = std::wcrtomb(bytes, letter, &state); length != size_t(-1)) out.append(bytes, length);
  return out;
}
// wcwidth() gives -1 for what can't be printed; as 0 it can't shrink the sums in row().
int columns_of(wchar_t letter) { return std::max(0, wcwidth(letter)); }

}  // namespace

LineEditor::Typed LineEditor::type(char byte) {
  if (!key_.empty() || byte == char(kEscape)) {
    key_ += byte;
    if (!ends_key(key_)) return Typed::more;
    // `key_` is emptied before the lookup, so the next byte starts anew even if the sequence is
    // unknown and does nothing.
    const std::string sent = std::exchange(key_, {}).substr(1);
    for (const auto& [text, key] : kKeys)
      if (sent == text) return press(key);
    return Typed::more;
  }
  wchar_t letter = 0;
  size_t length = std::mbrtowc(&letter, &byte, 1, &letter_);
  // The byte that breaks a half letter may begin the next one: after E4, the byte C3 fails, is
  // read again from a fresh state and then waits for its A4.
  if (length == size_t(-1)) length = std::mbrtowc(&letter, &byte, 1, &(letter_ = {}));  // begins another one
  if (length == size_t(-1)) letter_ = {};
  return length <= 1 ? press(letter) : Typed::more;
}

LineEditor::Typed LineEditor::press(wchar_t key) {
  // During a search, Ctrl-R goes on to older lines, and Backspace starts over from the youngest. A
  // key that is none of these nor a letter ends the search and then does its usual work on the
  // line found, so Enter takes it.
  if (searched_) {
    if (key == ctrl('R')) return search(shown_), Typed::more;
    if (key == kBackspace || key == ctrl('H')) {
      if (!searched_->empty()) searched_->pop_back();
      return search(history.size()), Typed::more;
    }
    // The bound keeps out the values of Key, which lie in a private range that a locale may call
    // printable.
    if (std::iswprint(wint_t(key)) && key < kDelete) {
      *searched_ += key;
      // One past the shown entry, because search() looks before `from`: the line on show stays if
      // it still matches.
      return search(std::min(shown_ + 1, history.size())), Typed::more;
    }
    searched_.reset();
  }
  switch (key) {
    case ctrl('M'):
    case ctrl('J'):
      return Typed::line;
    case ctrl('I'):
      return Typed::tab;
    case ctrl('D'):
      if (line_.empty()) return Typed::end;
      [[fallthrough]];
    case kDelete:
      line_.erase(std::min(cursor_, line_.size()), 1);
      break;
    case ctrl('H'):
    case kBackspace:
      if (cursor_ > 0) line_.erase(--cursor_, 1);
      break;
    case ctrl('A'):
      cursor_ = 0;
      break;
    case ctrl('E'):
      cursor_ = line_.size();
      break;
    case ctrl('B'):
      cursor_ -= cursor_ > 0;
      break;
    case ctrl('F'):
      cursor_ += cursor_ < line_.size();
      break;
    case kWordLeft:
      cursor_ = word_start();
      break;
    case kWordRight:
      cursor_ = word_end();
      break;
    case ctrl('K'):
      cut(cursor_, line_.size());
      break;
    case ctrl('U'):
      cut(0, cursor_);
      break;
    case ctrl('W'):
      cut(word_start(), cursor_);
      break;
    case kCutWord:
      cut(cursor_, word_end());
      break;
    case ctrl('Y'):
      // Goes through complete() so that pasting keeps to kLongest too.
      complete(0, narrow(cut_));
      break;
    case ctrl('P'):
      if (shown_ > 0) browse(shown_ - 1);
      break;
    case ctrl('N'):
      if (shown_ < history.size()) browse(shown_ + 1);
      break;
    case ctrl('R'):
      searched_.emplace();
      break;
    default:
      if (std::iswprint(wint_t(key)) && line_.size() < kLongest) line_.insert(cursor_++, 1, key);
  }
  return Typed::more;
}

// Empty lines and repeats of the youngest entry aren't recorded. clear() comes last, since it sets
// `shown_` to the new size of the history.
std::string LineEditor::take_line() {
  const std::string line = narrow(line_);
  if (!line.empty() && (history.empty() || history.back() != line)) history.push_back(line);
  if (history.size() > kMostKept) history.erase(history.begin());
  clear();
  return line;
}
// What was cut stays, so it can be pasted into the next line. Call this after changing `history`
// from outside, or `shown_` may point at the wrong entry.
void LineEditor::clear() {
  line_.clear();
  kept_.clear();
  searched_.reset();
  cursor_ = 0;
  shown_ = history.size();
}

std::string LineEditor::before_cursor() const { return narrow(std::wstring_view(line_).substr(0, cursor_)); }
void LineEditor::complete(size_t replaced, std::string_view text) {
  const std::wstring letters = wide(text);
  // Too long a text is refused whole; the letters about to be replaced still count here.
  if (line_.size() + letters.size() > kLongest) return;
  replaced = std::min(replaced, cursor_);
  line_.replace(cursor_ - replaced, replaced, letters);
  // The difference may wrap below zero, but the unsigned sum wraps back: cursor 5, 3 replaced by 1
  // letter, gives 3.
  cursor_ += letters.size() - replaced;
}

void LineEditor::browse(size_t entry) {
  // Only the typed line is kept. Changes to a shown history entry are lost on moving to another.
  if (shown_ == history.size()) kept_ = line_;
  shown_ = entry;
  line_ = entry == history.size() ? kept_ : wide(history[entry]);
  cursor_ = line_.size();
}
/// Shows the youngest line before `from` that has what is searched, if there is one.
void LineEditor::search(size_t from) {
  const std::string wanted = narrow(*searched_);
  while (from-- > 0)
    if (history[from].find(wanted) != std::string::npos) return browse(from);
}

// Needs from <= to. An empty cut also empties what Ctrl-Y would paste.
void LineEditor::cut(size_t from, size_t to) {
  cut_ = line_.substr(from, to - from);
  line_.erase(from, to - from);
  cursor_ = from;
}
size_t LineEditor::word_start() const {
  size_t at = cursor_;
  while (at > 0 && line_[at - 1] == L' ') --at;
  while (at > 0 && line_[at - 1] != L' ') --at;
  return at;
}
size_t LineEditor::word_end() const {
  size_t at = cursor_;
  while (at < line_.size() && line_[at] == L' ') ++at;
  while (at < line_.size() && line_[at] != L' ') ++at;
  return at;
}

std::string LineEditor::row(std::string_view prompt, int columns) const {
  const std::wstring front = searched_ ? L"search " + *searched_ + L": " : wide(prompt), all = front + line_;
  const size_t cursor = front.size() + cursor_;
  // The last column stays free, or terminals would go on in the next row.
  const int room = std::max(1, columns - 1);
  // The row grows leftwards from the cursor first, and the text behind the cursor gets what is
  // left. With 12 columns `room` is 11; the strict < on the left holds one of them back for the
  // cursor at the end of the text.
  size_t start = cursor, end = cursor;
  int before = 0, behind = 0;
  while (start > 0 && before + columns_of(all[start - 1]) < room) before += columns_of(all[--start]);
  while (end < all.size() && before + behind + columns_of(all[end]) <= room) behind += columns_of(all[end++]);
  // Moves back over the text behind the cursor. The sequence is left out at 0, which terminals
  // take as 1.
  return "\r\033[K" + narrow(std::wstring_view(all).substr(start, end - start)) +
         (behind > 0 ? "\033[" + std::to_string(behind) + 'D' : "");
}

}  // namespace console
