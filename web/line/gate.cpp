#include "web/line/gate.h"

#include <netinet/tcp.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <chrono>
#include <deque>
#include <list>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>

namespace web {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using tcp = asio::ip::tcp;
using Clock = std::chrono::steady_clock;
using Request = http::request<http::string_body>;

namespace {

constexpr size_t kLongestMessage = 1 << 16;
constexpr size_t kLongestRequest = 1 << 16;           // some pictures have long names
constexpr size_t kMostConnections = 900;              // below the usual limit of open files
constexpr size_t kMostPlayers = 800;                  // the rest is for those who come in
constexpr int kMostFromOneAddress = 100;              // lines to the game, but for this computer
constexpr size_t kMostWaiting = 16 << 20;             // bytes; who lets more pile up is cut off
constexpr size_t kMostWaitingOfAll = 1 << 30;         // in a crowd everybody may have his part of it
constexpr int kMostUnread = 200;                      // messages that the game hasn't taken yet
constexpr auto kPatience = std::chrono::seconds(10);  // with a request, a greeting, a farewell
constexpr auto kSilence = std::chrono::seconds(30);   // after half of it we ask whether he still is there
constexpr auto kPace = std::chrono::milliseconds(4);  // a message, in the long run: a hundred lines leave the game time
constexpr auto kPacePerByte = std::chrono::microseconds(30);
constexpr auto kBurst = std::chrono::seconds(1);  // that may come ahead of it
constexpr auto kNews = std::chrono::seconds(1);   // between two who are turned away, in the long run; more are no news
constexpr auto kNewsBurst = std::chrono::seconds(30);
constexpr auto kRest = std::chrono::milliseconds(20);
constexpr int kStandsBack = 1000;                      // times as long as his files took, others come first
constexpr auto kRound = std::chrono::milliseconds(1);  // between two looks for letters, while there are any

std::string_view text_of(beast::string_view text) { return {text.data(), text.size()}; }

std::string_view host_name(const Request& request) {
  const std::string_view host = text_of(request[http::field::host]);
  return host.substr(0, host.starts_with('[') ? host.find(']') + 1 : host.find(':'));
}
bool names_this_computer(const Request& request) {
  const std::string_view name = host_name(request);
  return name == "localhost" || name == "127.0.0.1" || name == "[::1]";
}

/// As what an address counts: IPv4 ones may be written as IPv6 ones, of which one line has all that begin alike.
asio::ip::address counted(const asio::ip::address& from) {
  if (from.is_v4()) return from;
  if (from.is_loopback()) return asio::ip::address_v4::loopback();
  if (from.to_v6().is_v4_mapped()) return asio::ip::make_address_v4(asio::ip::v4_mapped, from.to_v6());
  asio::ip::address_v6::bytes_type bytes = from.to_v6().to_bytes();
  std::fill(bytes.begin() + 8, bytes.end(), uint8_t(0));
  return asio::ip::address_v6(bytes);
}

constexpr const char* kAsksFor = "X-Forwarded-For";

/// For whom a proxy on this computer asks: the last address, as anybody may have written those before it.
asio::ip::address who_asks(const Request& request) {
  std::string_view others;
  for (auto [at, end] = request.equal_range(kAsksFor); at != end; ++at) others = text_of(at->value());
  beast::error_code error;
  const asio::ip::address from = asio::ip::make_address(others.substr(others.find_last_of(", ") + 1), error);
  return error ? asio::ip::address_v4::loopback() : counted(from);
}

/// Why a request may not come in; empty when it may. A page of someone else's can make a browser ask us for anything,
/// but not lie about these two fields.
std::string_view refusal(const Request& request, bool is_public) {
  const std::string_view host = text_of(request[http::field::host]), origin = text_of(request[http::field::origin]);
  if (!is_public && !names_this_computer(request))
    return "This game is open to this computer only, as http://localhost. Others come in when it is started with "
           "--public.";
  if (!origin.empty() && !origin.ends_with("//" + std::string(host))) return "Another web page can't play here.";
  return {};
}

/// Finds files on a thread of its own, since some pictures take long. Whose files took longest of late waits for the
/// others.
class Finder {
 public:
  using File = std::pair<std::string, std::string>;
  using Then = std::function<void(File)>;
  explicit Finder(asio::io_context& io) : io_(io) {}

  void find(const asio::ip::address& who, const void* page, std::string path, Then then) {
    Asker& asker = askers_[who];
    if (asker.wishes.empty()) asker.turn = std::max(asker.turn, Clock::now());
    asker.wishes.push_back({page, std::move(path), std::move(then)});
    if (!busy_) start();
  }
  /// Whoever has given way waits no longer, but for what is being found.
  void forget(asio::ip::address who, const void* page) {
    const auto at = askers_.find(who);
    if (at == askers_.end()) return;
    auto& wishes = at->second.wishes;
    const auto wish = std::find_if(wishes.begin() + (busy_ == &at->second), wishes.end(),
                                   [&](const Wish& one) { return one.page == page; });
    if (wish != wishes.end()) wishes.erase(wish);
  }
  Gate::Files files;

 private:
  struct Wish {
    const void* page;
    std::string path;
    Then then;
  };
  struct Asker {
    std::deque<Wish> wishes{};
    Clock::time_point turn{};
  };
  void start() {
    std::erase_if(askers_, [now = Clock::now()](const auto& asker) {
      return asker.second.wishes.empty() && asker.second.turn < now;
    });
    const auto next = std::ranges::min_element(
        askers_, {}, [](const auto& asker) { return std::pair(asker.second.wishes.empty(), asker.second.turn); });
    busy_ = next != askers_.end() && !next->second.wishes.empty() ? &next->second : nullptr;
    if (!busy_) return;
    asio::post(thread_, [this, who = next->first, path = next->second.wishes.front().path] {
      const auto begun = Clock::now();
      File file = files(path);
      asio::post(io_, [this, who, took = Clock::now() - begun, file = std::move(file)]() mutable {
        finish(who, took, std::move(file));
      });
    });
  }
  void finish(const asio::ip::address& who, Clock::duration took, File file) {
    Asker& asker = askers_.at(who);
    const Then then = std::move(asker.wishes.front().then);
    asker.wishes.pop_front();
    asker.turn += kStandsBack * took;
    start();
    then(std::move(file));
  }

  asio::io_context& io_;
  std::map<asio::ip::address, Asker> askers_;
  const Asker* busy_ = nullptr;  // whose first wish is being found
  asio::thread_pool thread_{1};
};

}  // namespace

struct Gate::Impl {
  class Socket;
  /// Counts a connection as long as it lives.
  class Ticket {
   public:
    Ticket(Impl& gate, const asio::ip::address& from)
        : gate_(gate),
          is_near_(from.is_loopback()),
          from_(from),
          place_(gate.tickets.insert(gate.tickets.end(), this)) {
      ++gate_.guests[from_];
    }
    ~Ticket() {
      leave();
      gate_.tickets.erase(place_);
    }
    Ticket(const Ticket&) = delete;
    /// One line of a proxy's serves many, one after the other.
    void show(const Request& request) {
      if (!is_near_) return;
      is_here_ = names_this_computer(request) && request.count(kAsksFor) == 0;
      leave();
      ++gate_.guests[from_ = who_asks(request)];
    }
    /// Of lines to the game: a class that loads the page at once has hundreds of connections for a moment.
    bool is_one_too_many() const {
      const auto is_alike = [&](const Ticket* other) { return other->is_line && other->from_ == from_; };
      return !from_.is_loopback() && std::ranges::count_if(gate_.tickets, is_alike) >= kMostFromOneAddress;
    }
    /// Ends the connection.
    std::function<void()> give_way;
    bool is_line = false, plays = false;
    /// On this computer, not through a proxy.
    bool is_here() const { return is_here_; }
    const asio::ip::address& from() const { return from_; }

   private:
    void leave() {
      if (--gate_.guests[from_] == 0) gate_.guests.erase(from_);
    }
    Impl& gate_;
    bool is_near_, is_here_ = false;
    asio::ip::address from_;
    std::list<Ticket*>::iterator place_;
  };

  bool is_public = false;
  std::map<asio::ip::address, int> guests;
  std::list<Ticket*> tickets;  // the oldest first
  asio::io_context io{1};
  tcp::acceptor acceptor{io};
  asio::steady_timer rest{io}, next_round{io};
  struct Letter {
    std::shared_ptr<Socket> to;
    std::string message;
    bool binary = false;
  };
  mutable std::mutex mutex;  // for these four
  std::vector<Event> events;
  std::map<int, std::shared_ptr<Socket>> sockets;
  std::vector<Letter> letters;  // that the game has written
  bool is_on_round = false;     // and will fetch them
  int last = 0;
  Clock::time_point next_news{};
  Finder finder{io};
  std::thread thread;

  void tell(Event event) {
    const std::lock_guard lock(mutex);
    events.push_back(std::move(event));
  }
  void turn_away(const Ticket& who, std::string_view why) {
    if (next_news > Clock::now()) return;
    next_news = std::max(next_news, Clock::now() - kNewsBurst) + kNews;
    tell({Event::Kind::turned_away, 0, who.from().to_string() + ": " + std::string(why), false});
  }
  /// When too many are connected, the oldest from the address that has most gives way.
  bool make_room() {
    if (tickets.size() <= kMostConnections) return true;
    Ticket* last = nullptr;
    for (Ticket* const ticket : tickets)
      if (ticket->give_way && !ticket->plays && (!last || guests[ticket->from()] > guests[last->from()])) last = ticket;
    if (last) std::exchange(last->give_way, {})();
    return last;
  }
  /// Whoever plays stays. Only when too many do, the last one from the address that has most of them gives way.
  void let_play(Ticket& who) {
    who.plays = true;
    std::map<asio::ip::address, std::vector<Ticket*>> players;
    size_t count = 0;
    for (Ticket* const ticket : tickets)
      if (ticket->plays && ticket->give_way) {
        players[ticket->from()].push_back(ticket);
        ++count;
      }
    if (count <= kMostPlayers) return;
    const auto most = std::ranges::max_element(
        players, {}, [&](const auto& from) { return std::pair(from.second.size(), from.first == who.from()); });
    turn_away(*most->second.back(), "Too many players.");
    std::exchange(most->second.back()->give_way, {})();
  }
  void accept();
  void post_letters();
};

/// One browser's line to the game.
class Gate::Impl::Socket : public std::enable_shared_from_this<Socket> {
 public:
  Socket(Impl& gate, beast::tcp_stream stream, std::unique_ptr<Ticket> ticket, int id)
      : ticket_(std::move(ticket)), gate_(gate), ws_(std::move(stream)), pause_(gate.io), id_(id) {
    ticket_->is_line = true;
    ticket_->give_way = [this] { this->stream().close(); };
  }

  void start(const Request& request) {
    websocket::permessage_deflate deflate;
    // on the same computer it only costs time
    deflate.server_enable = gate_.is_public;
    deflate.compLevel = 3;
    ws_.set_option(deflate);
    ws_.set_option(websocket::stream_base::timeout{kPatience, kSilence, true});
    ws_.read_message_max(kLongestMessage);
    // What has gone to the system can't be overtaken any more.
    const int ahead = 1 << 17;
    setsockopt(stream().socket().native_handle(), IPPROTO_TCP, TCP_NOTSENT_LOWAT, &ahead, sizeof ahead);
    ws_.async_accept(request, [self = shared_from_this()](beast::error_code error) {
      if (error) return;
      {
        const std::lock_guard lock(self->gate_.mutex);
        self->gate_.sockets[self->id_] = self;
        self->gate_.events.push_back(
            {Event::Kind::opened, self->id_, self->ticket_->from().to_string(), self->ticket_->is_here()});
      }
      self->read();
    });
  }
  void send(std::string message, bool binary) {
    if (closes_) return;
    queues_[binary].push_back(std::move(message));
    if (waiting > std::min(kMostWaiting, kMostWaitingOfAll / gate_.tickets.size())) return stream().close();
    if (!writes_) write();
  }
  void close() {
    if (std::exchange(closes_, true)) return;
    if (!writes_) write();
  }
  void stay() { gate_.let_play(*ticket_); }

  std::atomic<size_t> waiting = 0;  // bytes
  std::atomic<int> unread = 0;      // messages

 private:
  beast::tcp_stream& stream() { return beast::get_lowest_layer(ws_); }

  /// A piece at a time: Beast ends the program when it has to go on with a message while it closes the line.
  void read() {
    ws_.async_read_some(buffer_, 0, [self = shared_from_this()](beast::error_code error, size_t) {
      if (error == websocket::error::message_too_big) self->gate_.turn_away(*self->ticket_, "a message was too long");
      if (error) return self->end();
      if (self->shuts_) return;
      if (!self->ws_.is_message_done()) return self->read();
      ++self->unread;
      self->due_ = std::max(self->due_, Clock::now() - kBurst) + kPace + kPacePerByte * self->buffer_.size();
      self->gate_.tell({Event::Kind::message, self->id_, beast::buffers_to_string(self->buffer_.data()), false});
      self->buffer_.clear();
      self->read_on();
    });
  }
  void read_on() {
    if (shuts_) return;
    if (due_ <= Clock::now() && unread < kMostUnread) return read();
    pause_.expires_after(kRest);
    pause_.async_wait([self = shared_from_this()](beast::error_code error) {
      if (!error) self->read_on();
    });
  }

  void write() {
    const bool binary = queues_[0].empty();
    auto& queue = queues_[binary];
    writes_ = !queue.empty();
    if (!writes_) {
      if (!closes_) return;
      shuts_ = true;
      return ws_.async_close(websocket::close_code::normal,
                             [self = shared_from_this()](beast::error_code) { self->end(); });
    }
    sent_ = std::move(queue.front());
    queue.pop_front();
    ws_.binary(binary);
    ws_.async_write(asio::buffer(sent_), [self = shared_from_this()](beast::error_code error, size_t) {
      self->waiting -= self->sent_.size();
      if (!error) self->write();
    });
  }

  void end() {
    const std::lock_guard lock(gate_.mutex);
    if (gate_.sockets.erase(id_) > 0) gate_.events.push_back({Event::Kind::closed, id_, {}, false});
  }

  std::unique_ptr<Ticket> ticket_;
  Impl& gate_;
  websocket::stream<beast::tcp_stream> ws_;
  asio::steady_timer pause_;
  Clock::time_point due_{};  // when he may say more
  int id_;
  beast::flat_buffer buffer_;
  std::array<std::deque<std::string>, 2> queues_;  // texts, others
  std::string sent_;
  bool writes_ = false;
  bool closes_ = false, shuts_ = false;  // as soon as all has been sent; now
};

namespace {

/// Answers requests for files until one wants a WebSocket.
template <class Ticket>
class Page : public std::enable_shared_from_this<Page<Ticket>> {
 public:
  /// Why he is turned away, if he is.
  using Check = std::function<std::string_view(Ticket&, const Request&)>;
  using Upgrade = std::function<void(beast::tcp_stream, std::unique_ptr<Ticket>, const Request&)>;
  Page(tcp::socket socket, std::unique_ptr<Ticket> ticket, Finder& finder, Check check, Upgrade upgrade)
      : ticket_(std::move(ticket)),
        stream_(std::move(socket)),
        finder_(finder),
        check_(std::move(check)),
        upgrade_(std::move(upgrade)) {
    ticket_->give_way = [this] {
      stream_.close();
      finder_.forget(ticket_->from(), this);
    };
  }

  void read() {
    parser_.emplace();
    parser_->header_limit(kLongestRequest);
    parser_->body_limit(kLongestRequest);
    stream_.expires_after(kPatience);
    http::async_read(stream_, buffer_, *parser_, [self = this->shared_from_this()](beast::error_code error, size_t) {
      if (error) return;
      const Request& request = self->parser_->get();
      const std::string_view why = self->check_(*self->ticket_, request);
      if (!why.empty()) return self->answer(http::status::forbidden, "text/plain", std::string(why));
      if (websocket::is_upgrade(request)) {
        self->stream_.expires_never();
        return self->upgrade_(std::move(self->stream_), std::move(self->ticket_), request);
      }
      if (request.method() != http::verb::get)
        return self->answer(http::status::bad_request, "text/plain", "Only GET.");
      std::string path(text_of(request.target()));
      self->finder_.find(self->ticket_->from(), self.get(), std::move(path), [self](Finder::File file) {
        auto& [type, content] = file;
        if (type.empty()) return self->answer(http::status::not_found, "text/plain", "There is no such page.");
        self->answer(http::status::ok, type, std::move(content));
      });
    });
  }

 private:
  void answer(http::status status, const std::string& type, std::string content) {
    response_ = {status, parser_->get().version()};
    response_.set(http::field::content_type, type);
    // Pictures stay what they are as long as a game goes on; the page's own files may change at any time.
    response_.set(http::field::cache_control, type == "image/png" ? "max-age=3600" : "no-cache");
    response_.set("X-Frame-Options", "DENY");  // nobody plays through a page laid over ours
    // Whatever a text could slip into the page: nothing runs or comes from elsewhere.
    response_.set("Content-Security-Policy",
                  "default-src 'self'; img-src 'self' data:; connect-src 'self' ws: wss:; base-uri 'none'");
    response_.set("X-Content-Type-Options", "nosniff");
    response_.body() = std::move(content);
    response_.keep_alive(parser_->get().keep_alive() && status != http::status::forbidden);
    response_.prepare_payload();
    stream_.expires_after(kSilence);
    http::async_write(stream_, response_, [self = this->shared_from_this()](beast::error_code error, size_t) {
      if (!error && self->response_.keep_alive()) self->read();
    });
  }

  std::unique_ptr<Ticket> ticket_;
  beast::tcp_stream stream_;
  Finder& finder_;
  Check check_;
  Upgrade upgrade_;
  beast::flat_buffer buffer_;
  std::optional<http::request_parser<http::string_body>> parser_;
  http::response<http::string_body> response_;
};

}  // namespace

void Gate::Impl::accept() {
  acceptor.async_accept([this](beast::error_code error, tcp::socket socket) {
    if (error) {  // too many files are open, perhaps: others will close
      rest.expires_after(kRest);
      return rest.async_wait([this](beast::error_code stopped) {
        if (!stopped) accept();
      });
    }
    accept();
    const tcp::endpoint from = socket.remote_endpoint(error);
    if (error) return;
    auto ticket = std::make_unique<Ticket>(*this, counted(from.address()));
    if (!make_room()) return turn_away(*ticket, "Too many connections.");
    socket.set_option(tcp::no_delay(true), error);
    const auto check = [this](Ticket& who, const Request& request) {
      who.show(request);
      const std::string_view why = websocket::is_upgrade(request) && who.is_one_too_many()
                                       ? "Too many connections."
                                       : refusal(request, is_public);
      if (!why.empty()) turn_away(who, why);
      return why;
    };
    const auto upgrade = [this](beast::tcp_stream stream, std::unique_ptr<Ticket> who, const Request& request) {
      std::make_shared<Socket>(*this, std::move(stream), std::move(who), ++last)->start(request);
    };
    std::make_shared<Page<Ticket>>(std::move(socket), std::move(ticket), finder, check, upgrade)->read();
  });
}

/// As long as there are letters it comes again by itself: being woken for each takes longer than all the rest.
void Gate::Impl::post_letters() {
  std::unique_lock lock(mutex);
  std::vector<Letter> written = std::exchange(letters, {});
  is_on_round = !written.empty();
  lock.unlock();
  if (written.empty()) return;
  for (Letter& letter : written) letter.to->send(std::move(letter.message), letter.binary);
  next_round.expires_after(kRound);
  next_round.async_wait([this](beast::error_code stopped) {
    if (!stopped) post_letters();
  });
}

Gate::Gate(bool is_public, unsigned short port, Files files) : impl_(std::make_unique<Impl>()) {
  impl_->is_public = is_public;
  impl_->finder.files = std::move(files);
  // Many homes have no IPv4 address of their own any more, and some computers have IPv4 alone.
  std::vector<asio::ip::address> places{asio::ip::address_v4::loopback()};
  if (is_public) places = {asio::ip::address_v6::any(), asio::ip::address_v4::any()};
  beast::error_code error;
  for (const asio::ip::address& place : places) {
    const tcp::endpoint at(place, port);
    tcp::acceptor& acceptor = impl_->acceptor = tcp::acceptor(impl_->io);
    acceptor.open(at.protocol(), error);
    if (error) continue;
    acceptor.set_option(asio::socket_base::reuse_address(true));
    if (place.is_v6()) acceptor.set_option(asio::ip::v6_only(false));  // for both
    acceptor.bind(at, error);
    if (!error) acceptor.listen(asio::socket_base::max_listen_connections, error);
    if (!error || error == asio::error::address_in_use) break;
  }
  if (error == asio::error::address_in_use)
    throw std::runtime_error("port " + std::to_string(port) +
                             " is taken, maybe by another game; --port N takes another one");
  if (error)
    throw std::runtime_error("port " + std::to_string(port) + " can't be had (" + error.message() +
                             "); --port N takes another one");
  impl_->accept();
  impl_->thread = std::thread([this] { impl_->io.run(); });
}
Gate::~Gate() {
  impl_->io.stop();
  impl_->thread.join();
}
std::vector<Event> Gate::take() {
  const std::lock_guard lock(impl_->mutex);
  for (const Event& event : impl_->events)
    if (event.kind == Event::Kind::message)
      if (const auto at = impl_->sockets.find(event.connection); at != impl_->sockets.end()) --at->second->unread;
  return std::exchange(impl_->events, {});
}
void Gate::send(int connection, std::string message, bool binary) {
  const std::lock_guard lock(impl_->mutex);
  const auto at = impl_->sockets.find(connection);
  if (at == impl_->sockets.end()) return;
  at->second->waiting += message.size();
  impl_->letters.push_back({at->second, std::move(message), binary});
  if (!std::exchange(impl_->is_on_round, true)) asio::post(impl_->io, [gate = impl_.get()] { gate->post_letters(); });
}
size_t Gate::waiting(int connection) const {
  const std::lock_guard lock(impl_->mutex);
  const auto at = impl_->sockets.find(connection);
  return at == impl_->sockets.end() ? 0 : at->second->waiting.load();
}
void Gate::let_stay(int connection) {
  const std::lock_guard lock(impl_->mutex);
  if (const auto at = impl_->sockets.find(connection); at != impl_->sockets.end())
    asio::post(impl_->io, [socket = at->second] { socket->stay(); });
}
void Gate::close(int connection) {
  const std::lock_guard lock(impl_->mutex);
  if (const auto at = impl_->sockets.find(connection); at != impl_->sockets.end())
    asio::post(impl_->io, [gate = impl_.get(), socket = at->second] { gate->post_letters(), socket->close(); });
}

}  // namespace web
