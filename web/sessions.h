#pragma once
#include <map>
#include <memory>
#include <vector>

#include "web/gate.h"
#include "web/land.h"
#include "web/models.h"
#include "web/subject.h"

namespace web {

/// Everybody who plays in a browser: what they ask for goes to the server, what they should see goes to them.
class Sessions final : public Audience {
 public:
  Sessions(Server& server, Gate& gate, const Painter& painter);
  ~Sessions() override;
  /// Between steps, 50 times a second: takes what came, and shows what is new.
  void serve(double dtime);

  void chat(std::string_view player, std::string_view text) override;
  void sent_away(std::string_view player, std::string_view why) override;
  void sound(const PlayedSound& sound) override;
  void sound_fades(SoundHandle handle, double step, double gain) override;
  void particles(int id, const ParticleDef& def) override;
  void particles_stop(int id) override;

 private:
  struct Session {
    std::string name;
    std::vector<std::unique_ptr<Subject>> subjects;
  };
  void take(const Event& event);
  void come_in(int connection, const json& said);
  void leave(int connection);
  /// Every session whose player is here.
  template <class Do>
  void each(const Do& act);

  Server& server_;
  Gate& gate_;
  Pictures pictures_;
  Land land_;
  Models models_{server_.content, pictures_};
  Shared shared_{server_, pictures_, land_, models_};
  std::map<int, Session> sessions_;
};

}  // namespace web
