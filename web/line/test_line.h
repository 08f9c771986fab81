#pragma once
#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace web {

/// A WebSocket to a program on this computer, as a browser holds one.
class TestLine {
 public:
  /// `asks_for` is what proxies have written, a field for each. Throws when it is turned away, with what was answered.
  explicit TestLine(int port, const std::string& path = "/", const std::string& host = {},
                    const std::string& origin = {}, const std::vector<std::string>& asks_for = {});
  ~TestLine();
  TestLine(TestLine&&) noexcept;

  /// In frames of so many bytes, 8 at least.
  void say(const std::string& text, size_t piece = 4096);
  struct Message {
    std::string text;
    bool binary = false;
  };
  /// The next message; none when the line has ended or the time is up.
  std::optional<Message> hear(std::chrono::milliseconds patience = std::chrono::seconds(20));
  bool ended() const;

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

/// What a program on this computer answers to a request for a page: its status, a blank, and the content.
std::string test_get(int port, const std::string& path, const std::string& host = {}, const std::string& asks_for = {});

}  // namespace web
