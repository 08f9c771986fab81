#include "web/line/passwords.h"

#include <sodium.h>

#include <algorithm>
#include <cmath>

#include "engine/server/clients.h"

namespace web {
namespace {

using engine::is_player_name;
using engine::lower;

constexpr size_t kShortest = 6, kLongest = 200;
constexpr size_t kMostAsked = 50;  // at a time; the last one waits some seconds
constexpr size_t kTogether = 40;   // from one address: a school class
constexpr double kAfterThem = 2;   // seconds for each further one
constexpr double kAfterNew = 60;   // for each whose name is new: the world keeps it for ever
constexpr size_t kMostWaits = 10'000;
constexpr double kWaitForAName = 5, kWaitForAnAddress = 60;  // seconds at most; each wrong try costs one more
constexpr double kStandsBack = 5;                            // for each wrong try, where several want one name
constexpr int kMostCounted = 5;                              // of these tries
constexpr double kMemory = 600;
constexpr const char* kTooMany = "Many are coming in just now. Try again in a moment.";
constexpr std::string_view kKeyFile = "pass-key";

double now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
/// Its text is the name as it was first written, a blank, and what libsodium has made of the password.
std::string file_of(const std::string& name) { return "password-" + lower(name); }
/// What libsodium has made of a new name's password, or had made of a right one; nothing of a wrong one.
std::string check(std::string password, std::string made) {
  char text[crypto_pwhash_STRBYTES] = "";
  if (made.empty()) {
    if (crypto_pwhash_str(text, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                          crypto_pwhash_MEMLIMIT_INTERACTIVE) == 0)
      made = text;
  } else if (crypto_pwhash_str_verify(made.c_str(), password.data(), password.size()) != 0) {
    made.clear();
  }
  sodium_memzero(password.data(), password.size());
  return made;
}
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
}

std::string Passwords::ask(const Caller& caller, std::string name, std::string password) {
  if (!is_player_name(name)) return "A name has 1 to 20 letters, digits, _ and -.";
  if (password.size() < kShortest || password.size() > kLongest) return "A password has at least 6 characters.";
  const auto count = [&](auto member) {
    return size_t(std::ranges::count(asked_, caller.*member, [&](const Try& one) { return one.caller.*member; }));
  };
  if (count(&Caller::connection)) return {};  // a button pressed twice
  // Whose address has asked least of late comes first, and when there are too many, the last one goes.
  const size_t together = count(&Caller::address);
  const size_t before = wait_of(caller.address).checked + together;
  const auto place = std::upper_bound(asked_.begin() + made_.valid(), asked_.end(), before,
                                      [](size_t before, const Try& one) { return before < one.before; });
  if (together >= kTogether || (asked_.size() >= kMostAsked && place == asked_.end())) return kTooMany;
  asked_.insert(place, {caller, std::move(name), std::move(password), {}, before});
  if (asked_.size() > kMostAsked) {
    pushed_out_.push_back({asked_.back().caller.connection, std::move(asked_.back().name), kTooMany});
    asked_.pop_back();
  }
  return {};
}

/// One after the other, so that a wrong try holds up those that came with it.
std::vector<Passwords::Answer> Passwords::take() {
  std::vector<Answer> answers = std::exchange(pushed_out_, {});
  while (!asked_.empty()) {
    Try& one = asked_.front();
    std::string refusal;
    if (made_.valid()) {
      if (made_.wait_for(std::chrono::seconds(0)) == std::future_status::timeout) break;
      refusal = judge(one, made_.get());
    } else if (refusal = turn_away(one); refusal.empty()) {
      made_ = std::async(check, std::move(one.password), one.made);
      break;
    }
    answers.push_back({one.caller.connection, std::move(one.name), std::move(refusal)});
    asked_.pop_front();
  }
  return answers;
}

/// Why his password isn't even looked at, or nothing.
std::string Passwords::turn_away(Try& one) {
  const std::string name = lower(one.name), &address = one.caller.address;
  Wait own = wait_of(address);
  const Wait all = wait_of(name);
  double until = std::max(own.until, own.busy - kTogether * kAfterThem);
  if (!trusted_.contains({name, address})) {
    // Whoever was wrong less often comes first, so that guessers don't keep out whom the name belongs to.
    const int counted = all.wrong > own.wrong ? std::min(own.wrong, kMostCounted) : 0;
    until = std::max(until, all.until + counted * kStandsBack);
  }
  if (until > now()) return "Too many tries at once. Wait " + std::to_string(int(std::ceil(until - now()))) + " s.";
  own.until = now();
  own.busy = std::max(own.busy, now()) + kAfterThem;
  ++own.checked;
  waits_[address] = own;

  if (const auto kept = server_.read_world_file(file_of(name)); kept && !kept->empty()) {
    one.name = kept->substr(0, kept->find(' '));
    one.made = kept->substr(kept->find(' ') + 1);
    return {};
  }
  // Names that were used before anybody could come in from outside, and those that come with rights, aren't for
  // strangers.
  const auto player = players_->find(name);
  std::string known = player == players_->end() ? "" : server_.knows_player(one.name) ? one.name : player->second;
  for (const std::string& mighty : {server_.settings.get("admin").value_or(""), std::string("singleplayer")})
    if (known.empty() && name == lower(mighty)) known = mighty;
  if (known.empty()) {
    double& named = waits_[address].named;
    if (const double wait = named - now() - (kTogether - 1) * kAfterNew; wait > 0)
      return "Many new players have come from your address. Wait " + std::to_string(int(std::ceil(wait))) + " s.";
    named = std::max(named, now()) + kAfterNew;
    return {};
  }
  if (!one.caller.is_here)
    return "That name belongs to this world. Whoever runs it sets its password, at http://localhost on that computer.";
  one.name = known;
  return {};
}

/// Why he doesn't come in, or nothing.
std::string Passwords::judge(const Try& one, const std::string& made) {
  const std::string name = lower(one.name), &address = one.caller.address;
  if (made.empty()) {
    delay(address, kWaitForAnAddress);
    delay(name, kWaitForAName);
    server_.log.info(address + " gave a wrong password for " + one.name);
    return "That isn't the password of " + one.name + '.';
  }
  if (one.made.empty()) {
    server_.write_world_file(file_of(name), one.name + ' ' + made);
    server_.log.action(one.name + " has a password now");
  }
  if (trusted_.size() >= kMostWaits) trusted_.clear();  // then they may have to wait once, like others
  trusted_.emplace(name, address);
  waits_.erase(name);  // wrong tries at other names still count
  return {};
}

/// What is long ago is forgotten, but for the names that an address has brought.
Passwords::Wait Passwords::wait_of(const std::string& whom) const {
  const auto at = waits_.find(whom);
  if (at == waits_.end()) return {};
  return at->second.until < now() - kMemory ? Wait{.named = at->second.named} : at->second;
}
void Passwords::delay(const std::string& whom, double longest) {
  if (waits_.size() > kMostWaits) std::erase_if(waits_, [](const auto& wait) { return wait.second.until < now(); });
  Wait& wait = waits_[whom];
  wait.until = now() + std::min<double>(longest, ++wait.wrong);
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
  if (!is_player_name(name) || !server_.read_world_file(file_of(name))) return {};
  const std::string right = pass_for(name);
  return pass.size() == right.size() && sodium_memcmp(pass.data(), right.data(), right.size()) == 0 ? name : "";
}

}  // namespace web
