#include "web/line/passwords.h"

#include <sodium.h>

#include <algorithm>
#include <cmath>

namespace web {
namespace {

constexpr size_t kShortest = 6, kLongest = 200;
constexpr size_t kMostAsked = 50;  // at a time; the last one waits some seconds
constexpr size_t kMostWaits = 10'000;
constexpr double kWaitForAName = 5, kWaitForAnAddress = 60;  // seconds at most; the first wrong try costs one
constexpr double kWaitForAnother = 2;                        // new name from the same address
constexpr double kStandsBack = 5;                            // for each wrong try, where several want one name
constexpr int kMostCounted = 5;                              // of these tries
constexpr double kWhileChecked = 2, kMemory = 600;
constexpr std::string_view kKeyFile = "pass-key";

double now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
std::string lower(std::string name) {
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
  return name;
}
bool may_be_a_name(std::string_view name) {
  const auto allowed = [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-'; };
  return !name.empty() && name.size() <= 20 && std::ranges::all_of(name, allowed);
}
/// Its text is the name as it was first written, a blank, and what libsodium has made of the password.
std::string file_of(const std::string& name) { return "password-" + lower(name); }
template <size_t size>
std::string hex(const unsigned char (&bytes)[size]) {
  char text[2 * size + 1];
  return sodium_bin2hex(text, sizeof text, bytes, size);
}

}  // namespace

Passwords::Passwords(engine::Server& server) : server_(server) {
  if (sodium_init() < 0) throw std::runtime_error("libsodium can't be used");
  key_ = server.read_world_file(kKeyFile).value_or("");
  if (key_.empty()) {
    unsigned char bytes[crypto_generichash_KEYBYTES];
    randombytes_buf(bytes, sizeof bytes);
    server.write_world_file(kKeyFile, key_ = hex(bytes));
  }
  for (std::string& name : server.storage_engine->keys(engine::Store::players))
    players_->emplace(lower(name), std::move(name));
  const auto come = [players = players_](const engine::Player& player) {
    players->emplace(lower(player.name()), player.name());
  };
  for (const engine::Player* player : server.get_connected_players()) come(*player);
  server.on_join([come](engine::Player& player, std::optional<int64_t>) { come(player); });
  thread_ = std::thread([this] { work(); });
}
Passwords::~Passwords() {
  {
    const std::lock_guard lock(mutex_);
    ends_ = true;
  }
  wake_.notify_all();
  thread_.join();
}

std::string Passwords::ask(const Caller& caller, std::string name, std::string password) {
  if (!may_be_a_name(name)) return "A name has 1 to 20 letters, digits, _ and -.";
  if (password.size() < kShortest || password.size() > kLongest) return "A password has at least 6 characters.";

  const std::string kept = server_.read_world_file(file_of(name)).value_or("");
  const Wait own = wait_of(caller.address), all = wait_of(lower(name));
  double until = own.until;
  if (!trusted_.contains({lower(name), caller.address})) {
    // Whoever was wrong less often comes first, so that guessers don't keep out whom the name belongs to.
    const int counted = all.wrong > own.wrong ? std::min(own.wrong, kMostCounted) : 0;
    until = std::max(until, all.until + counted * kStandsBack);
  }
  if (until > now()) return "Too many tries at once. Wait " + std::to_string(int(std::ceil(until - now()))) + " s.";
  const std::lock_guard lock(mutex_);
  if (asked_.size() >= kMostAsked) return "Many are coming in just now. Try again in a moment.";
  for (const std::string& whom : {caller.address, lower(name)})
    waits_[whom] = {wait_of(whom).wrong, now() + kWhileChecked};  // one after the other
  // Names that were used before anybody could come in from outside, and those that come with rights, aren't for
  // strangers.
  if (kept.empty()) {
    const auto player = players_->find(lower(name));
    std::string known = player == players_->end() ? "" : server_.knows_player(name) ? name : player->second;
    for (const std::string& mighty : {server_.settings.get("admin").value_or(""), std::string("singleplayer")})
      if (known.empty() && lower(mighty) == lower(name)) known = mighty;
    if (!known.empty() && !caller.is_here)
      return "That name belongs to this world. Whoever runs it sets its password, at http://localhost on that "
             "computer.";
    if (!known.empty()) name = known;
  }
  asked_.push_back({caller, std::move(name), std::move(password), kept});
  wake_.notify_one();
  return {};
}

void Passwords::work() {
  std::unique_lock lock(mutex_);
  for (;;) {
    wake_.wait(lock, [&] { return ends_ || !asked_.empty(); });
    if (ends_) return;
    Try one = std::move(asked_.front());
    asked_.pop_front();
    lock.unlock();
    if (one.kept.empty()) {
      char made[crypto_pwhash_STRBYTES];
      one.right = crypto_pwhash_str(made, one.password.data(), one.password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                                    crypto_pwhash_MEMLIMIT_INTERACTIVE) == 0;
      if (one.right) one.kept = one.name + ' ' + made;
    } else {
      const std::string made = one.kept.substr(one.kept.find(' ') + 1);
      one.right = crypto_pwhash_str_verify(made.c_str(), one.password.data(), one.password.size()) == 0;
    }
    sodium_memzero(one.password.data(), one.password.size());
    lock.lock();
    answered_.push_back(std::move(one));
  }
}

std::vector<Passwords::Answer> Passwords::take() {
  std::deque<Try> answered;
  {
    const std::lock_guard lock(mutex_);
    answered.swap(answered_);
  }
  std::vector<Answer> answers;
  for (Try& one : answered) {
    const std::string file = file_of(one.name), before = server_.read_world_file(file).value_or("");
    const bool is_new = before.empty();
    if (is_new && one.right) {
      server_.write_world_file(file, one.kept);
      server_.log.action(one.name + " has a password now");
    }
    // Two who took a new name at once: the later one hasn't shown that he knows the password.
    if (one.right && (is_new || before == one.kept)) {
      if (trusted_.size() >= kMostWaits) trusted_.clear();  // then they may have to wait once, like others
      trusted_.emplace(lower(one.name), one.caller.address);
      waits_.erase(lower(one.name));
      // Wrong tries at other names still count.
      waits_[one.caller.address].until = now() + (is_new ? kWaitForAnother : 0);
      answers.push_back({one.caller.connection, one.kept.substr(0, one.kept.find(' ')), {}});
      continue;
    }
    delay(one.caller.address, kWaitForAnAddress), delay(lower(one.name), kWaitForAName);
    server_.log.info(one.caller.address + " gave a wrong password for " + one.name);
    answers.push_back({one.caller.connection, {}, "That isn't the password of " + one.name + '.'});
  }
  return answers;
}

/// What is long ago is forgotten.
Passwords::Wait Passwords::wait_of(const std::string& whom) const {
  const auto at = waits_.find(whom);
  return at == waits_.end() || at->second.until < now() - kMemory ? Wait() : at->second;
}
void Passwords::delay(const std::string& whom, double longest) {
  if (waits_.size() > kMostWaits) std::erase_if(waits_, [](const auto& wait) { return wait.second.until < now(); });
  Wait& wait = waits_[whom];
  wait.until = now() + std::min(longest, std::exp2(std::min(wait.wrong++, 10)));
}

std::string Passwords::pass_for(const std::string& name) const {
  const std::string kept = server_.read_world_file(file_of(name)).value_or("");
  unsigned char sum[crypto_generichash_BYTES];
  crypto_generichash(sum, sizeof sum, reinterpret_cast<const unsigned char*>(kept.data()), kept.size(),
                     reinterpret_cast<const unsigned char*>(key_.data()), key_.size());
  return kept.substr(0, kept.find(' ') + 1) + hex(sum);
}
std::string Passwords::name_of(const std::string& pass) const {
  const std::string name = pass.substr(0, pass.find(' '));
  if (!may_be_a_name(name) || !server_.read_world_file(file_of(name))) return {};
  const std::string right = pass_for(name);
  return pass.size() == right.size() && sodium_memcmp(pass.data(), right.data(), right.size()) == 0 ? name : "";
}

}  // namespace web
