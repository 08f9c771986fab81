/*
 * Lets players lie down, get up and skip the night. A click on a bed stores the player's physics
 * and position, freezes him on the bed and shows every sleeper a form; once all connected players
 * lie, a short timer ends the night. A majority can end it sooner through the form. The shared
 * state is three maps keyed by player name, for physics, former position and bed, and stand_up is
 * the way back out of them. Leaving the server only drops the entries for physics and bed.
 */
#include <numbers>

#include "beds/parts.h"
#include "player_api/player_api.h"

namespace beds {
namespace {

using namespace engine;

constexpr const char* kForm = "beds_form";
// A day runs from 0 to 1, so 0.23 is about half past five in the morning.
constexpr double kMorning = 0.23, kGreeting = 2;  // time of day; seconds

struct Night {
  Server& server;
  Beds& beds;
  // True while a timer is running, so that several clicks start just one.
  bool skip_pending = false;

  bool skips() const { return server.settings.get_bool("enable_bed_night_skip", true); }
};

/// Who is leaving still counts as connected.
bool all_in_bed(const Night& night, const Player* leaving = nullptr) {
  // The leaving player is taken out first; with the default null nothing is. An empty server has
  // nobody in bed, so the last one to leave skips no night.
  auto players = night.server.get_connected_players();
  std::erase(players, leaving);
  return !players.empty() && std::all_of(players.begin(), players.end(),
                                         [&](Player* player) { return night.beds.player.contains(player->name()); });
}

// Exactly half is not enough: of 4 players 3 must lie, since 4 / 2 < 2 is false.
bool most_in_bed(const Night& night, size_t sleepers) {
  return double(night.server.get_connected_players().size()) / 2 < double(sleepers);
}

/// Who lies in the node looks towards its foot.
double lying_yaw(const Beds& beds, Vec3 bed) {
  constexpr double kPi = std::numbers::pi;
  // Indexed by facing, 0 to 3. With facing 0 the head is towards +z, so yaw pi looks towards -z,
  // at the foot.
  constexpr double kYaws[4] = {kPi, kPi / 2, 0, -kPi / 2};
  return kYaws[beds.facing(bed)];
}

void show_forms(Night& night, bool skipped) {
  if (night.server.is_single_player()) return;
  const auto& t = night.beds.get_translator;
  const size_t sleepers = night.beds.player.size(), players = night.server.get_connected_players().size();
  // A copy, so that labels don't pile up on the shared form.
  Form form = night.beds.form;
  if (skipped)
    form.label(3.1, 1.2, t("Good morning."));
  else
    form.label(2.2, 1.2, t("@1 of @2 players are in bed", double(sleepers), double(players)));
  if (!skipped && most_in_bed(night, sleepers) && night.skips())
    form.button_exit(2.5, 6.8, 3, 1, "force", t("Force night skip"));
  for (const auto& [name, physics] : night.beds.player)
    if (Player* const player = night.server.get_player_by_name(name)) night.server.show_form(*player, kForm, form);
}

// Does nothing and returns false for a player who isn't lying, so it can be called for everybody.
bool stand_up(Night& night, Player& player) {
  Beds& beds = night.beds;
  const auto lying = beds.player.extract(player.name());
  if (lying.empty()) return false;
  beds.bed_position.erase(player.name());
  player.set_pos(beds.pos[player.name()]);
  // Just the three values that lie_down set to zero are put back.
  player.physics.speed = lying.mapped().speed;
  player.physics.jump = lying.mapped().jump;
  player.physics.gravity = lying.mapped().gravity;
  player.set_look_yaw(double(night.server.random(1, 180)) / 100);
  player.hud_flags["wielditem"] = true;
  player_api::get_off(player);
  return true;
}

// A refusal comes before any change, so a false result leaves the player as he was.
bool lie_down(Night& night, Vec3 bed, Player& player) {
  auto& [server, beds, skip_pending] = night;
  const std::string name = player.name();
  for (const auto& [sleeper, taken] : beds.bed_position)
    if (distance(taken, bed) < 0.1) {
      server.chat_to(name, beds.get_translator("This bed is already occupied!"));
      return false;
    }
  if (length(player.velocity()) > 0.05) {
    server.chat_to(name, beds.get_translator("You have to stop moving before going to bed!"));
    return false;
  }
  if (player.ref().parent() || beds.player.contains(name)) return false;

  // Physics and position must be stored before they are overwritten below, or stand_up would
  // restore the frozen ones.
  beds.player[name] = player.physics;
  beds.pos[name] = player.pos();
  beds.bed_position[name] = bed;
  player.set_look_yaw(lying_yaw(beds, bed));
  const Pos towards = facedir_dir(beds.facing(bed));
  player.physics.speed = player.physics.jump = player.physics.gravity = 0;
  // Half a step towards the head puts him across both halves: a bed at (10, 5, 10) with facing 0
  // gives (10, 5.07, 10.5).
  player.set_pos(bed + Vec3(towards) / 2 + Vec3{0, 0.07, 0});  // just above the highest bed
  player.hud_flags["wielditem"] = false;
  player_api::get_on(player, {}, {});
  server.packages.get<player_api::PlayerApi>().set_animation(player, "lay", 0, true);
  return true;
}

/// Whoever has slept is greeted, and soon sees the day without a click.
void end_night(Night& night) {
  // Must come before kick_players, which empties the list of sleepers the form is sent to.
  show_forms(night, true);
  night.beds.skip_night();
  night.beds.kick_players();
  night.server.after(kGreeting, [&night] {
    // Whoever has gone back to bed within the two seconds keeps his form.
    for (Player* const player : night.server.get_connected_players())
      if (!night.beds.player.contains(player->name())) night.server.close_form(*player, kForm);
  });
}

void schedule_skip(Night& night) {
  if (std::exchange(night.skip_pending, true)) return;
  night.server.after(2, [&night] {
    night.skip_pending = false;
    night.skips() ? end_night(night) : show_forms(night, false);
  });
}

void click_bed(Night& night, Vec3 bed, Player& player) {
  Beds& beds = night.beds;
  const double time = night.server.time_of_day();
  // Both ends are exclusive. By day a click still gets a sleeper up.
  if (time > beds.day_interval.start && time < beds.day_interval.finish) {
    stand_up(night, player);
    return night.server.chat_to(player.name(), beds.get_translator("You can only sleep at night."));
  }
  if (beds.player.contains(player.name())) {
    stand_up(night, player);
  } else {
    lie_down(night, bed, player);
    // This goes over everyone who lies, so a refused click records no respawn point for the
    // player.
    beds.set_spawns();
  }
  show_forms(night, false);
  if (all_in_bed(night)) schedule_skip(night);
}

// Compares exactly, so the position must be that of the lower half as it was clicked. True only if
// somebody was woken.
bool wake_at(Night& night, Vec3 bed) {
  for (const auto& [name, taken] : night.beds.bed_position) {
    if (taken != bed || !night.beds.player.contains(name)) continue;
    Player* const player = night.server.get_player_by_name(name);
    if (!player) return false;
    // The name belongs to the map entry that stand_up erases, and the log line needs it
    // afterwards.
    const std::string sleeper = name;
    stand_up(night, *player);
    night.server.close_form(*player, kForm);
    night.server.log.info("[beds] Kicked " + sleeper + " out of bed at " + pos_text(bed));
    return true;
  }
  return false;
}

void form_answered(Night& night, Player& player, const Fields& fields) {
  if (!night.beds.player.contains(player.name())) return;  // only who lies in bed has a say
  // Counted before anyone gets up, as an exit button also sends "quit". With 3 of 4 in bed, the
  // one who presses "force" stands up first, and the 2 left would be no majority.
  const size_t sleepers = night.beds.player.size();
  if (fields.contains("quit") || fields.contains("leave")) {
    stand_up(night, player);
    show_forms(night, false);
  }
  if (!fields.contains("force")) return;
  // Checked again, since players may have come or gone since the form was shown.
  most_in_bed(night, sleepers) && night.skips() ? end_night(night) : show_forms(night, false);
}

void die_in_bed(Night& night, Player& player) {
  if (!night.beds.player.contains(player.name())) return;
  // stand_up moves and turns the player, so where he lay is noted first and put back after, and he
  // dies in bed. Either half gives the right yaw, as both have the same facing.
  const Vec3 pos = player.pos();
  const double yaw = lying_yaw(night.beds, pos);
  stand_up(night, player);
  player.set_look_yaw(yaw);
  player.set_pos(pos);
}

}  // namespace

void set_free(Server& server, Player& player) {
  if (const auto* const beds = server.packages.find<Beds>())
    if (const auto bed = beds->bed_position.find(player.name()); bed != beds->bed_position.end())
      beds->kick_player_at(Vec3(bed->second));
  player.ref().detach();
}

void add_sleeping(Server& server, Beds& beds) {
  // The leave handler shares ownership of this state, and the other callbacks just refer to it.
  const auto owned = std::make_shared<Night>(Night{server, beds});
  Night& night = *owned;
  beds.form.size(8, 11, true).no_prepend().bgcolor("#080808BB", "true");
  beds.form.button_exit(2.5, 8, 3, 1, "leave", beds.get_translator("Leave Bed"));
  beds.on_rightclick = [&night](Vec3 pos, Player& player) { click_bed(night, pos, player); };
  // The remainder keeps the result from 0 to 3, the range of the yaw table.
  beds.facing = [&server](Vec3 bed) { return server.world.get_node(round_pos(bed)).param2 % 4; };
  beds.can_dig = [&beds](Vec3 pos) {
    return std::none_of(beds.bed_position.begin(), beds.bed_position.end(),
                        [&](auto& entry) { return entry.second == pos; });
  };
  beds.kick_player_at = [&night](Vec3 pos) { return wake_at(night, pos); };
  beds.kick_players = [&night] {
    for (Player* const player : night.server.get_connected_players()) stand_up(night, *player);
  };
  beds.skip_night = [&server] { server.time.set_time_of_day(kMorning); };

  server.on_leave([owned](Player& player) {
    owned->beds.bed_position.erase(player.name());
    owned->beds.player.erase(player.name());
    // The one who leaves may have been the last still up: with 2 of 3 in bed, the third's leaving
    // starts the skip.
    if (all_in_bed(*owned, &player)) schedule_skip(*owned);
  });
  server.on_death([&night](Player& player, const HealthReason&) { die_in_bed(night, player); });
  server.on_form_submitted([&night](Player& player, const std::string& form_name, const Fields& fields) {
    if (form_name == kForm) form_answered(night, player, fields);
    return false;
  });
}

}  // namespace beds
