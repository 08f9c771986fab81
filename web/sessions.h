#pragma once
#include <map>
#include <memory>
#include <vector>

#include "web/bodies/models.h"
#include "web/land/horizon.h"
#include "web/land/land.h"
#include "web/line/gate.h"
#include "web/line/passwords.h"
#include "web/subject.h"

namespace web {

/// Everybody who plays in a browser: what they ask for goes to the server, what they should see goes to them.
class Sessions final : public Audience {
 public:
  /// When it is public everybody has a password.
  Sessions(Server& server, Gate& gate, const Painter& painter, bool is_public = false);
  ~Sessions() override;
  /// Between steps, 50 times a second: takes what came, and shows what is new.
  void serve(double dtime);
  /// Whether a single player is away from all his pages.
  bool waits() const;

  void chat(std::string_view player, std::string_view text) override;
  void sent_away(std::string_view player, std::string_view why) override;
  void sound(const PlayedSound& sound) override;
  void sound_fades(SoundHandle handle, double step, double gain) override;
  void particles(int id, const ParticleDef& def) override;
  void particles_stop(int id) override;

 private:
  struct Session {
    std::string name;      // "": his player plays elsewhere, or has left
    bool brought = false;  // the player came with the page, and leaves with it
    bool away = false;     // nobody looks at the world
    std::vector<std::unique_ptr<Subject>> subjects;
  };
  void take(const Event& event);
  void hear_caller(const Passwords::Caller& caller, const json& said);
  void come_in(int connection, const std::string& name);
  void ask_who(int connection, std::string_view why);
  void lose(int connection);
  void send_home(int connection, Session& session, std::string_view why);
  void refuse(int connection, std::string_view why);
  void await_the_lost();
  /// Does it with all subjects of the session, if its player is here.
  template <class Do>
  void look_through(int connection, const Session& session, const Do& act);
  template <class Do>
  void each(const Do& act);

  Server& server_;
  Gate& gate_;
  Pictures pictures_;
  Land land_;
  Horizon horizon_;
  Models models_{server_.content, pictures_};
  Shared shared_{server_, pictures_, land_, horizon_, models_};
  std::optional<Passwords> passwords_;
  std::map<int, Passwords::Caller> callers_;  // who aren't in yet
  std::map<int, Session> sessions_;
  double now_ = 0;                      // seconds that have been served
  std::map<std::string, double> lost_;  // whose line broke, and until when they may come back
  std::string opened_;                  // tells this world from those that the page has seen before
};

}  // namespace web
