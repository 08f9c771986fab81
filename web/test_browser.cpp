/*
 * Starts a headless chromium in a folder of its own and steers it over its developer tools line.
 * The constructor starts the process, waits for the file with its port, finds a page and connects
 * line_ to it. After that begin() sends numbered commands, and call() also reads until the answer
 * with that number comes, gathering the page's uncaught exceptions in complaints on the way. Touch
 * events go through begin() alone, so their answers are passed over by a later call().
 */
#include "web/test_browser.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <stdexcept>
#include <thread>

namespace web {

using nlohmann::json;
using std::chrono::milliseconds;

namespace {

constexpr auto kPatience = std::chrono::seconds(60);  // on a busy machine

pid_t start(std::vector<std::string> words) {
  std::vector<char*> arguments;
  // These point into words, which must stay as it is until the process is started.
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  for (const int file : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
    posix_spawn_file_actions_addopen(&files, file, "/dev/null", O_RDWR, 0);
  pid_t process = 0;
  const int error = posix_spawnp(&process, arguments[0], &files, nullptr, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&files);
  // Only notices that words[0] can't be run. When setpriv runs but finds no chromium, the
  // constructor's wait runs out instead.
  if (error) throw std::runtime_error(words[0] + " can't be started; ./test installs it");
  return process;
}

}  // namespace

TestBrowser::TestBrowser(int width, int height, bool phone) {
  std::string folder = (std::filesystem::temp_directory_path() / "brickhollow-browser-XXXXXX").string();
  // mkdtemp writes the real name over the six X, in place.
  if (!mkdtemp(folder.data())) throw std::runtime_error("no room for a browser's folder");
  folder_ = folder;
  // setpriv turns into chromium, so process_ is chromium's own number. Port 0 lets it choose a
  // free port.
  std::vector<std::string> words{"setpriv",  // ends with us, even if we are killed
                                 "--pdeathsig=KILL",
                                 "chromium",
                                 "--headless=new",
                                 "--remote-debugging-port=0",
                                 "--user-data-dir=" + folder,
                                 "--disable-background-networking",
                                 "--disable-component-update",
                                 "--disable-sync",
                                 "--no-first-run",
                                 "--no-default-browser-check",
                                 "--mute-audio",
                                 "--use-angle=swiftshader",
                                 "--enable-unsafe-swiftshader"};
  if (geteuid() == 0) words.push_back("--no-sandbox");  // it refuses to be root with one
  words.push_back("about:blank");
  process_ = start(words);

  const auto until = std::chrono::steady_clock::now() + kPatience;
  std::string page;
  for (int port = 0; page.empty();) {
    if (std::chrono::steady_clock::now() > until) throw std::runtime_error("chromium doesn't answer");
    std::this_thread::sleep_for(milliseconds(50));
    if (std::ifstream told(folder_ / "DevToolsActivePort"); !(told >> port)) continue;
    const std::string answer = test_get(port, "/json/list");
    // Text that can't be parsed throws nothing here: it gives a value that is no object and is
    // skipped.
    for (const json& one : json::parse(answer.substr(4), nullptr, false))
      if (one.is_object() && one.value("type", "") == "page") page = "/devtools/page/" + one.value("id", "");
    if (!page.empty()) line_.emplace(port, page);
  }
  // Without this no Runtime.exceptionThrown would come, and complaints would stay empty.
  call("Runtime.enable");
  call("Page.enable");
  call("Emulation.setDeviceMetricsOverride",
       {{"width", width}, {"height", height}, {"deviceScaleFactor", 1}, {"mobile", phone}});
  if (phone) call("Emulation.setTouchEmulationEnabled", {{"enabled", true}, {"maxTouchPoints", 5}});
}
TestBrowser::~TestBrowser() {
  line_.reset();
  if (process_ > 0) {
    kill(process_, SIGTERM);
    waitpid(process_, nullptr, 0);
  }
  std::error_code ignored;  // a child of its own may still write there
  // At most 20 tries with 50 ms between them, about a second; a folder that is still there then is
  // left.
  for (int i = 0; i < 20 && std::filesystem::exists(folder_, ignored); ++i) {
    std::filesystem::remove_all(folder_, ignored);
    if (ignored) std::this_thread::sleep_for(milliseconds(50));
  }
}

int TestBrowser::begin(const std::string& method, const json& parameters) {
  // Numbers start at 1, so the 0 that call() takes for a message without an id fits none.
  line_->say(json{{"id", ++last_}, {"method", method}, {"params", parameters}}.dump());
  return last_;
}
json TestBrowser::call(const std::string& method, const json& parameters) {
  const int id = begin(method, parameters);
  // Each message gets the full patience anew. An answer with an error has no result and gives
  // null.
  while (const auto heard = line_->hear(kPatience)) {
    json answer = json::parse(heard->text);
    if (answer.value("id", 0) == id) return answer.contains("result") ? answer["result"] : json();
    if (answer.value("method", "") == "Runtime.exceptionThrown")
      complaints.push_back(answer["params"]["exceptionDetails"].dump());
  }
  throw std::runtime_error("chromium doesn't answer to " + method);
}

void TestBrowser::open(const std::string& url) { call("Page.navigate", {{"url", url}}); }
json TestBrowser::look(const std::string& script) {
  // A promise is waited for, and its result comes as plain JSON. What throws gives null, and so
  // does undefined, which has no value.
  const json answer =
      call("Runtime.evaluate", {{"expression", script}, {"returnByValue", true}, {"awaitPromise", true}});
  if (!answer.is_object() || answer.contains("exceptionDetails")) return {};
  return answer["result"].value("value", json());
}
int TestBrowser::nodes() {
  // Else nodes that nothing refers to any more would count.
  call("HeapProfiler.collectGarbage");
  return call("Memory.getDOMCounters").value("nodes", 0);
}
void TestBrowser::key(const std::string& code, bool down) {
  call("Input.dispatchKeyEvent", {{"type", down ? "keyDown" : "keyUp"}, {"code", code}, {"key", code}});
}
void TestBrowser::mouse(const std::string& what, double x, double y, const std::string& button) {
  // One bit for each button; both down make 3. Changed before sending, so a press counts its own
  // button and a release doesn't.
  const int bit = button == "left" ? 1 : button == "right" ? 2 : 0;
  if (what == "mousePressed") buttons_ |= bit;
  if (what == "mouseReleased") buttons_ &= ~bit;
  call("Input.dispatchMouseEvent",
       {{"type", what}, {"x", x}, {"y", y}, {"button", button}, {"buttons", buttons_}, {"clickCount", 1}});
}
/// It happened so many seconds ago: else the browser takes the time at which it hears of it.
void TestBrowser::touch_event(const char* type, const json& points, double ago) {
  const std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
  begin("Input.dispatchTouchEvent", {{"type", type}, {"touchPoints", points}, {"timestamp", now.count() - ago}});
}
void TestBrowser::touch(double x, double y) {
  // The first call puts the finger down, later ones move it until lift().
  touch_event(std::exchange(touches_, true) ? "touchMove" : "touchStart", json::array({{{"x", x}, {"y", y}}}));
}
void TestBrowser::lift() {
  touch_event("touchEnd", json::array());
  touches_ = false;
}
void TestBrowser::flick(const std::vector<std::pair<double, double>>& way) {
  constexpr double kPause = 0.02;
  // Three places happened 0.06, 0.04 and 0.02 seconds ago, and the lift is now.
  double ago = kPause * double(way.size());
  const char* type = "touchStart";
  for (const auto& [x, y] : way) {
    touch_event(type, json::array({{{"x", x}, {"y", y}}}), ago);
    type = "touchMove";
    ago -= kPause;
  }
  touch_event("touchEnd", json::array());
}

}  // namespace web
