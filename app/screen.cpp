#include "app/screen.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

namespace console {
namespace {

constexpr size_t kMostWaiting = 16 << 20;
constexpr int kPatience = 1000;  // ms without a sign of life, at the end

/// A line broken between words, `what is to be typed` counting as one. What is longer than the window stays in one
/// piece, so that it can be copied.
std::string broken(std::string_view line, size_t columns) {
  std::string out;
  size_t start = 0;  // of the last row
  while (!line.empty()) {
    size_t end = std::min(line.find(' ', 1), line.size());
    while (end < line.size() && std::count(line.begin(), line.begin() + ptrdiff_t(end), '`') % 2 != 0)
      end = std::min(line.find(' ', end + 1), line.size());
    const std::string_view word = line.substr(0, end);  // with the blank before it
    const bool fits = out.size() - start + word.size() <= columns || word.size() > columns;
    if (!fits && word[0] == ' ' && out.find_first_not_of(' ', start) != out.npos) {
      start = out.size() + 1;
      (out += '\n') += word.substr(1);
    } else {
      out += word;
    }
    line.remove_prefix(end);
  }
  return out;
}

}  // namespace

Screen::Screen(std::ostream& out) : out_(out), former_(out.rdbuf()) {
  out.flush();
  out.rdbuf(this);
  // Opened anew, so that whoever else has the terminal doesn't find it changed.
  terminal_ = isatty(STDOUT_FILENO) ? open("/proc/self/fd/1", O_WRONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC) : -1;
  if (terminal_ < 0) terminal_ = dup(STDOUT_FILENO);
}

Screen::~Screen() {
  out_.rdbuf(former_);
  waiting_ += line_;
  pollfd output{.fd = terminal_, .events = POLLOUT, .revents = 0};
  while (!push() && poll(&output, 1, kPatience) > 0) {
  }
  close(terminal_);
}

Window Screen::window() const {
  winsize size{};
  if (ioctl(terminal_, TIOCGWINSZ, &size) != 0 || size.ws_col == 0 || size.ws_row == 0) return {};
  return {size.ws_col, size.ws_row};
}

void Screen::draw(std::string_view text) {
  waiting_ += text;
  push();
}

bool Screen::push() {
  size_t taken = 0;
  while (taken < waiting_.size()) {
    const ssize_t now = ::write(terminal_, waiting_.data() + taken, waiting_.size() - taken);
    if (now >= 0)
      taken += size_t(now);
    else if (errno == EAGAIN)
      break;
    else if (errno != EINTR)
      taken = waiting_.size();  // the terminal has gone
  }
  waiting_.erase(0, taken);
  if (waiting_.size() > kMostWaiting) waiting_ = "\n(What stood here is lost: the terminal didn't take it.)\n";
  return waiting_.empty();
}

Screen::int_type Screen::overflow(int_type c) {
  const char one = traits_type::to_char_type(c);
  if (!traits_type::eq_int_type(c, traits_type::eof())) xsputn(&one, 1);
  return traits_type::not_eof(c);
}

std::streamsize Screen::xsputn(const char* text, std::streamsize size) {
  line_.append(text, size_t(size));
  const size_t columns = size_t(window().columns);
  size_t start = 0;
  for (size_t end; (end = line_.find('\n', start)) != line_.npos; start = end + 1)
    waiting_ += broken(std::string_view(line_).substr(start, end - start), columns) + '\n';
  line_.erase(0, start);
  return size;
}

}  // namespace console
