#include "web/sessions.h"

#include "web/harm.h"

namespace web {

Sessions::Sessions(Server& server, Gate& gate, const Painter& painter)
    : server_(server), gate_(gate), pictures_(painter), land_(server.world, pictures_) {
  server_.audience = this;
  watch_harm(server);
}
Sessions::~Sessions() { server_.audience = nullptr; }

template <class Do>
void Sessions::each(const Do& act) {
  for (auto& [id, session] : sessions_) {
    Player* const player = server_.get_player_by_name(session.name);
    if (!player) continue;
    const Viewer viewer{.server = server_,
                        .player = *player,
                        .send = [this, id = id](std::string message, bool binary) { gate_.send(id, std::move(message), binary); },
                        .waiting = gate_.waiting(id)};
    for (const auto& subject : session.subjects) act(viewer, *subject);
  }
}

void Sessions::serve(double dtime) {
  for (const Event& event : gate_.take()) take(event);
  server_.objects.walk_ahead(dtime);  // between key and answer, so that each is told at once
  each([&](const Viewer& viewer, Subject& subject) { subject.show(viewer, dtime); });
}

void Sessions::take(const Event& event) {
  if (event.kind == Event::Kind::opened) return;
  if (event.kind == Event::Kind::closed) return leave(event.connection);
  const json said = json::parse(event.text, nullptr, false);
  if (!said.is_object()) return;
  const auto at = sessions_.find(event.connection);
  if (at == sessions_.end()) return come_in(event.connection, said);
  each([&](const Viewer& viewer, Subject& subject) {
    if (viewer.player.name() == at->second.name) subject.take(viewer, said);
  });
}

void Sessions::come_in(int connection, const json& said) {
  const auto given = said.find("join");
  const std::string name = server_.is_single_player() ? "singleplayer"
                           : given != said.end() && given->is_string() ? given->get<std::string>() : "";
  if (!server_.get_player_by_name(name))
    if (const Taken taken = server_.clients().join(name); !taken)
      return gate_.send(connection, json{{"refused", taken.reason}}.dump(), false);
  Session& session = sessions_[connection];
  session.name = name;
  for (const auto make : {hands, glass, see_bodies, see_sky, see_effects, see_land, see_map, ears, forms})
    session.subjects.push_back(make(shared_));
}

void Sessions::leave(int connection) {
  const auto at = sessions_.find(connection);
  if (at == sessions_.end()) return;
  if (!server_.is_single_player()) server_.clients().leave(at->second.name);
  sessions_.erase(at);
}

void Sessions::chat(std::string_view name, std::string_view text) {
  each([&](const Viewer& viewer, Subject& subject) {
    if (viewer.player.name() == name)
      subject.chat(viewer, server_.translations.translate(viewer.player.language, text));
  });
}
void Sessions::sent_away(std::string_view, std::string_view) {}
void Sessions::sound(const PlayedSound& sound) {
  each([&](const Viewer& viewer, Subject& subject) {
    if (!sound.to_player.empty() && sound.to_player != viewer.player.name()) return;
    if (sound.pos && !sound.loop && length(*sound.pos - viewer.player.ref().pos()) > sound.far) return;
    subject.sound(viewer, sound);
  });
}
void Sessions::sound_fades(SoundHandle handle, double step, double gain) {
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
