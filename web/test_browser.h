#pragma once
#include <sys/types.h>

#include <filesystem>
#include <functional>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "web/line/test_line.h"

namespace web {

/// Chromium without a window, driven as its own developer tools drive it.
class TestBrowser {
 public:
  /// A phone's has fingers in place of a mouse. Throws when there is no chromium.
  TestBrowser(int width, int height, bool phone);
  ~TestBrowser();
  TestBrowser(const TestBrowser&) = delete;

  void open(const std::string& url);
  /// What an expression in the page comes to; null when it can't be worked out yet.
  nlohmann::json look(const std::string& script);
  void key(const std::string& code, bool down);
  /// `mouseMoved`, `mousePressed` or `mouseReleased`, with the `left` or the `right` button.
  void mouse(const std::string& what, double x, double y, const std::string& button = "none");
  /// One finger goes there, and stays until it is lifted.
  void touch(double x, double y);
  void lift();
  /// One finger passes these places and is lifted, all within a moment: a tap or a stroke, even if the browser gets to
  /// see it late and bit by bit.
  void flick(const std::vector<std::pair<double, double>>& way);
  /// How many parts the page has, with those that it only remembers.
  int nodes();
  /// What the page has said in its console that isn't in order.
  std::vector<std::string> complaints;

 private:
  int begin(const std::string& method, const nlohmann::json& parameters);
  void touch_event(const char* type, const nlohmann::json& points, double ago = 0);
  nlohmann::json call(const std::string& method, const nlohmann::json& parameters = nlohmann::json::object());

  std::filesystem::path folder_;
  pid_t process_ = 0;
  std::optional<TestLine> line_;
  int last_ = 0;
  int buttons_ = 0;  // of the mouse, that are down
  bool touches_ = false;
};

}  // namespace web
