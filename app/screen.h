#pragma once
#include <ostream>
#include <streambuf>
#include <string>
#include <string_view>

#include "app/console.h"

namespace console {

/// The window that a person looks at. What is written here has its lines broken between words, and is handed over as
/// the terminal takes it: one that has stopped reading holds nobody up.
class Screen : public std::streambuf {
 public:
  explicit Screen(std::ostream& out);  // whose texts come here from now on
  ~Screen() override;
  Screen(const Screen&) = delete;

  Window window() const;
  /// For the prompt: goes out as it is.
  void draw(std::string_view text);
  int terminal() const { return terminal_; }
  /// Hands over what the terminal takes now. False while some is left.
  bool push();

 protected:
  int_type overflow(int_type c) override;
  std::streamsize xsputn(const char* text, std::streamsize size) override;
  int sync() override { return push(), 0; }

 private:
  std::ostream& out_;
  std::streambuf* const former_;
  int terminal_;
  std::string line_, waiting_;  // not yet ended, not yet taken
};

}  // namespace console
