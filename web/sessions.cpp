/*
 * Ties connections from browsers to players in one world. Each `serve` takes what came in through
 * the gate, lets callers in once their name or password is accepted, removes players who stayed
 * away too long, and then has the subjects of each session show what is new. A connection is in
 * `callers_` until `come_in` moves it to `sessions_`; a player whose page is gone waits in
 * `lost_`. What the server reports in between, such as sounds, particles and chat, is handed to
 * the same subjects.
 */
#include "web/sessions.h"

#include <chrono>

#include "web/player/seat.h"
#include "web/player/warnings.h"

namespace web {
namespace {

constexpr double kTimeToComeBack = 10;  // seconds
// Bytes in one message from somebody who isn't in yet.
constexpr size_t kLongestGreeting = 2000;
// Bytes that wait: he reads so slowly that he is shown nothing more for now. Nobody is cut off for less, in any crowd.
constexpr size_t kTooMuch = 1'000'000;

/// Another one each time.
std::string stamp() { return std::to_string(std::chrono::system_clock::now().time_since_epoch().count()); }
const std::string kStart = stamp();  // of the program, which may be a newer one by then

}  // namespace

Sessions::Sessions(Server& server, Gate& gate, const Painter& painter, bool is_public)
    : server_(server),
      gate_(gate),
      pictures_(painter),
      land_(server.world, pictures_),
      horizon_(server.world, land_, painter),
      opened_(stamp()) {
  // The server now holds this object and functions that refer to it, so it must not be moved, and
  // the destructor has to take all three back.
  server_.audience = this;
  server_.objects.removed = [this](Object& object) {
    each([&](const Viewer& viewer, Subject& subject) { subject.removed(viewer, object); });
  };
  server_.objects.seat = [this](const Player& player) { return seat_of(shared_, player).offset; };
  if (is_public) passwords_.emplace(server);
  watch_harm(server);
}
Sessions::~Sessions() {
  // Taken back first: the server lives on, and an object removed later would otherwise call into
  // sessions that are gone.
  server_.audience = nullptr;
  server_.objects.removed = {};
  server_.objects.seat = {};
  for (const auto& [connection, session] : sessions_) gate_.close(connection);  // they come back by themselves
  for (const auto& [connection, caller] : callers_) gate_.close(connection);
}

template <class Do>
void Sessions::look_through(int connection, const Session& session, const Do& act) {
  // Looked up anew each time, since a player can leave the world while his page is still open.
  // Then nothing is done for that session.
  Player* const player = server_.get_player_by_name(session.name);
  if (!player) return;
  const Viewer viewer{
      .server = server_,
      .player = *player,
      .send = [&](std::string message, bool binary) { gate_.send(connection, std::move(message), binary); },
      .waiting = gate_.waiting(connection)};
  for (const auto& subject : session.subjects) act(viewer, *subject);
}
template <class Do>
void Sessions::each(const Do& act) {
  for (const auto& [connection, session] : sessions_) look_through(connection, session, act);
}

void Sessions::serve(double dtime) {
  // What pages sent comes before anything is shown, so that a key pressed since the last round
  // already counts in this one.
  for (const Event& event : gate_.take()) take(event);
  if (passwords_)
    for (const auto& [connection, name, refusal] : passwords_->take())
      refusal.empty() ? come_in(connection, name) : ask_who(connection, refusal);
  now_ += dtime;
  await_the_lost();
  land_.look();
  horizon_.look();
  // The land and the horizon are looked at even when nobody is here; what follows is for sessions
  // alone.
  if (sessions_.empty()) return;
  if (!waits()) server_.objects.walk_ahead(dtime);  // between key and answer, so that each is told at once
  for (auto& [connection, session] : sessions_) {
    if (session.name.empty()) continue;
    // This clears the name and closes the connection, but leaves the session in the map that is
    // being walked through.
    if (!server_.get_player_by_name(session.name)) send_home(connection, session, "You have left the game.");
    // He misses only this `show`; it is made up for once his connection has caught up. Chat and
    // sounds don't pass here and are still sent.
    if (gate_.waiting(connection) > kTooMuch) continue;
    look_through(connection, session, [&](const Viewer& viewer, Subject& subject) { subject.show(viewer, dtime); });
  }
}

void Sessions::take(const Event& event) {
  if (event.kind == Event::Kind::opened) {
    callers_[event.connection] = {event.connection, event.text, event.is_here};
    return;
  }
  // The connection may be in either map or in neither, and both calls put up with not finding it.
  if (event.kind == Event::Kind::closed) return callers_.erase(event.connection), lose(event.connection);
  if (event.kind == Event::Kind::turned_away) return server_.log.info("A page is turned away: " + event.text);
  const auto caller = callers_.find(event.connection);
  const auto at = sessions_.find(event.connection);
  const bool is_in = at != sessions_.end();
  if (caller == callers_.end() && !is_in)
    return gate_.close(event.connection);  // from before this world: it comes back
  // Long messages cost time, which is for those who play.
  if (!is_in && event.text.size() > kLongestGreeting) return ask_who(event.connection, "That is too long.");
  // He has been sent home and his connection is about to close; what still arrives from it no
  // longer counts.
  if (is_in && at->second.name.empty()) return;
  // With `false` a broken text throws nothing: it gives a value that isn't an object and is
  // dropped in the next line.
  const json said = json::parse(event.text, nullptr, false);
  if (!said.is_object()) return;
  if (!is_in) return hear_caller(caller->second, said);
  // A message that doesn't mention it leaves it as it was.
  at->second.away = flag(said, "away", at->second.away);
  look_through(at->first, at->second, [&](const Viewer& viewer, Subject& subject) { subject.take(viewer, said); });
}

bool Sessions::waits() const {
  if (!server_.is_single_player()) return false;
  // Stays false when no session has a name, so a world without a page goes on. One page that isn't
  // away is enough to keep it going too.
  bool is_away = false;
  for (const auto& [connection, session] : sessions_) {
    if (session.name.empty()) continue;
    if (!session.away) return false;
    is_away = true;
  }
  return is_away;
}

// ---- Coming and going

void Sessions::hear_caller(const Passwords::Caller& caller, const json& said) {
  // Who plays alone has a fixed name, whatever the page says.
  const std::string name = server_.is_single_player() ? "singleplayer" : text(said, "join");
  if (!passwords_) return name.empty() ? ask_who(caller.connection, "") : come_in(caller.connection, name);
  // A pass from an earlier welcome lets him in at once, without name or password.
  if (const std::string known = passwords_->name_of(text(said, "pass")); !known.empty())
    return come_in(caller.connection, known);
  const std::string password = text(said, "password");
  if (name.empty() || password.empty()) return ask_who(caller.connection, "");
  // An empty refusal isn't a yet: the answer comes later through `take`, in `serve`, and until
  // then he stays a caller.
  const std::string refusal = passwords_->ask(caller, name, password);
  if (!refusal.empty()) ask_who(caller.connection, refusal);
}
/// The page asks for a name, and for a password where one is needed.
void Sessions::ask_who(int connection, std::string_view why) {
  gate_.send(connection, written({{"who", {{"why", why}, {"password", passwords_.has_value()}}}}), false);
}

void Sessions::come_in(int connection, const std::string& name) {
  if (!callers_.contains(connection)) return;  // he didn't wait for the answer
  // Taken off the list, or `await_the_lost` would make him leave while he plays.
  const bool is_back = lost_.erase(name) > 0;
  bool brought = is_back;
  for (auto& [other, session] : sessions_) {
    if (session.name != name) continue;
    // The new page takes over whether the player has to leave when it closes. Somebody who was in
    // the world without having come through a page isn't made to leave.
    brought = session.brought;
    send_home(other, session, "You play on another page now.");
  }
  if (!server_.get_player_by_name(name)) {
    try {
      // Refused here, he stays a caller and can try another name on the same connection. If what
      // is stored can't be read, trying again wouldn't help, so he is refused and cut off.
      if (const Taken taken = server_.clients().join(name); !taken) return ask_who(connection, taken.reason);
    } catch (const std::exception& e) {  // what is stored can't be read
      server_.log.error(name + " can't come in: " + e.what());
      return refuse(connection, "The game can't let you in; whoever runs it finds the reason in its log.");
    }
    // He has been put into the world here, so he is taken out again when his page stays away,
    // except when he plays alone.
    brought = !server_.is_single_player();
  }
  callers_.erase(connection);
  gate_.let_stay(connection);
  Session& session = sessions_[connection];
  session.name = name;
  session.brought = brought;
  const Player& player = *server_.get_player_by_name(name);
  // `start` is the same as long as the program runs, while `world` differs each time a world is
  // opened, so a page that comes back can tell the two apart.
  json welcome{{"yaw", player.look_yaw}, {"pitch", player.look_pitch}, {"start", kStart}, {"world", opened_}};
  if (server_.is_single_player()) welcome["alone"] = true;
  if (passwords_) welcome["pass"] = passwords_->pass_for(name);
  gate_.send(connection, written({{"welcome", welcome}}), false);
  // Made anew for each page, and asked in this order by `look_through`.
  for (const auto make :
       {hands, see_hud, see_bodies, see_held_item, see_sky, see_effects, see_land, see_horizon, see_map, ears, forms})
    session.subjects.push_back(make(shared_));
}

void Sessions::refuse(int connection, std::string_view why) {
  gate_.send(connection, written({{"refused", why}}), false);
  gate_.close(connection);
}
void Sessions::send_home(int connection, Session& session, std::string_view why) {
  refuse(connection, why);
  // Without a name the session no longer stands for the player. So when this page closes, `lose`
  // doesn't let go the keys of the same player on his new page. The entry itself goes only then,
  // because callers are still walking through the map.
  session.name.clear();
}

/// His keys are let go, and he stands where he is for a while.
void Sessions::lose(int connection) {
  const auto at = sessions_.find(connection);
  if (at == sessions_.end()) return;
  // Moved out first, as `at` is no longer valid after the erase.
  const Session session = std::move(at->second);
  sessions_.erase(at);
  Player* const player = server_.get_player_by_name(session.name);
  if (!player) return;
  // No message will come to say that a key was released, so without these two calls he would walk
  // or dig on.
  server_.clients().set_keys(*player, {});
  server_.clients().stop_digging(*player);
  // Lost at 50, he leaves at 60 unless `come_in` strikes him off before. Others simply stay in the
  // world.
  if (session.brought) lost_[session.name] = now_ + kTimeToComeBack;
}
void Sessions::await_the_lost() {
  std::erase_if(lost_, [&](const auto& lost) {
    if (now_ < lost.second) return false;
    server_.clients().leave(lost.first);
    return true;
  });
}

void Sessions::chat(std::string_view name, std::string_view text) {
  for (const auto& [connection, session] : sessions_)
    if (session.name == name)
      look_through(connection, session, [&](const Viewer& viewer, Subject& subject) { subject.chat(viewer, text); });
}
void Sessions::sent_away(std::string_view name, std::string_view why) {
  for (auto& [connection, session] : sessions_)
    if (session.name == name)
      send_home(connection, session, "You are sent away" + (why.empty() ? "." : ": " + std::string(why)));
}
void Sessions::sound(const PlayedSound& sound) {
  each([&](const Viewer& viewer, Subject& subject) {
    if (!sound.to_player.empty() && sound.to_player != viewer.player.name()) return;
    // A sound without a place is heard everywhere. A loop dropped here because it is too far isn't
    // lost: the ears look through the server's loops and begin it when he comes near.
    if (sound.pos && length(*sound.pos - viewer.player.ref().pos()) > sound.far) return;
    subject.sound(viewer, sound);
  });
}
void Sessions::sound_fades(SoundHandle handle, double step, double gain) {
  // Told to each, even to those who were too far away to hear it begin.
  each([&](const Viewer& viewer, Subject& subject) { subject.sound_fades(viewer, handle, step, gain); });
}
void Sessions::particles(int id, const ParticleDef& def) {
  each([&](const Viewer& viewer, Subject& subject) {
    if (def.player.empty() || def.player == viewer.player.name()) subject.particles(viewer, id, def);
  });
}
void Sessions::particles_stop(int id) {
  each([&](const Viewer& viewer, Subject& subject) { subject.particles_stop(viewer, id); });
}

}  // namespace web
