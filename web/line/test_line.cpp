/*
 * Plays the browser's side of a WebSocket or of a single HTTP request, towards this computer's
 * loopback address. The constructor connects, shakes hands and sets off the first read; from then
 * on each finished read stores its message and starts the next. Nothing goes on in the background:
 * the read handlers run only while hear() drives the io_context, so ended() learns of a closed
 * line there, or from a failed say().
 */
#include "web/line/test_line.h"

#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <deque>
#include <stdexcept>
#include <utility>

namespace web {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;

// It lives on the heap and stays where it is when a TestLine is moved, which keeps the "this" held
// by the waiting read valid.
struct TestLine::Impl {
  asio::io_context io;
  // Declared after io, so that it is destroyed before it.
  websocket::stream<beast::tcp_stream> ws{io};
  beast::flat_buffer buffer;
  std::deque<Message> heard;
  bool ended = false;

  void read() {
    ws.async_read(buffer, [this](beast::error_code error, size_t) {
      if (error) {
        ended = true;
        return;
      }
      heard.push_back({beast::buffers_to_string(buffer.data()), ws.got_binary()});
      buffer.clear();
      read();
    });
  }
};

TestLine::TestLine(int port, const std::string& path, const std::string& host, const std::string& origin,
                   const std::vector<std::string>& asks_for)
    : impl_(std::make_unique<Impl>()) {
  const std::string own = "localhost:" + std::to_string(port);
  beast::get_lowest_layer(impl_->ws).connect({asio::ip::address_v4::loopback(), uint16_t(port)});
  impl_->ws.set_option(websocket::stream_base::decorator([&](websocket::request_type& request) {
    if (!origin.empty()) request.set(http::field::origin, origin);
    for (const std::string& address : asks_for) request.insert("X-Forwarded-For", address);
  }));
  impl_->ws.read_message_max(1 << 28);
  websocket::response_type answer;
  beast::error_code error;
  impl_->ws.handshake(answer, host.empty() ? own : host, path, error);
  if (error) throw std::runtime_error(std::to_string(answer.result_int()) + ' ' + answer.body());
  impl_->read();
}
TestLine::~TestLine() = default;
TestLine::TestLine(TestLine&&) noexcept = default;

void TestLine::say(const std::string& text, size_t piece) {
  beast::error_code error;
  impl_->ws.write_buffer_bytes(piece);
  impl_->ws.write(asio::buffer(text), error);
  if (error) impl_->ended = true;
}
std::optional<TestLine::Message> TestLine::hear(std::chrono::milliseconds patience) {
  const auto until = std::chrono::steady_clock::now() + patience;
  // What was heard before the end is still handed out, one message a call.
  while (impl_->heard.empty() && !impl_->ended) {
    // An io_context that has run out of work stays stopped and would run nothing more without
    // this.
    impl_->io.restart();
    // Takes what is ready first, so that even with no patience a message that has already come in
    // can be found; only then does it wait until the deadline.
    if (impl_->io.poll_one() == 0 && impl_->io.run_one_until(until) == 0) break;
  }
  if (impl_->heard.empty()) return {};
  Message message = std::move(impl_->heard.front());
  impl_->heard.pop_front();
  return message;
}
bool TestLine::ended() const { return impl_->ended; }

std::string test_get(int port, const std::string& path, const std::string& host, const std::string& asks_for) {
  asio::io_context io;
  beast::tcp_stream stream(io);
  stream.connect({asio::ip::address_v4::loopback(), uint16_t(port)});
  http::request<http::empty_body> request(http::verb::get, path, 11);
  request.set(http::field::host, host.empty() ? "localhost:" + std::to_string(port) : host);
  if (!asks_for.empty()) request.set("X-Forwarded-For", asks_for);
  http::write(stream, request);
  beast::flat_buffer buffer;
  http::response<http::string_body> response;
  http::read(stream, buffer, response);
  return std::to_string(response.result_int()) + ' ' + response.body();
}

}  // namespace web
