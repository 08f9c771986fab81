// Practice: whoever fires a kind of weapon often aims and hits better with it, and forgets it slowly.
#include <algorithm>

#include "gunvale/parts.h"

namespace gunvale {

using namespace engine;

namespace {

struct Class {
  const char* key;
  std::string_view name, label, image;
  int x, y;  // in the form
};
constexpr Class kClasses[] = {
    {"handgun_skill", "Handgun", "Handgun efficiency: ", "handgun", 0, 1},
    {"mp_skill", "Machine Pistol", "M.Pistol efficiency: ", "machinepistol", 0, 2},
    {"smg_skill", "S.M.G.", "S.M.G efficiency: ", "smg", 0, 3},
    {"shotgun_skill", "Shotgun", "Shotgun efficiency: ", "shotgun", 0, 4},
    {"heavy_skill", "Heavy MG", "Heavy.MG efficiency: ", "heavy", 0, 5},
    {"arifle_skill", "A.Rifle", "A.rifle efficiency: ", "arifle", 0, 6},
    {"revolver_skill", "Revolver/magnum", "Revl./mgn. efficiency: ", "revolver", 5, 1},
    {"rifle_skill", "Rifle", "Rifle efficiency: ", "rifle", 5, 2},
    {"throw_skill", "Throwing weapons", "Throwing efficiency: ", "yeetable", 5, 3},
};

// In percent, so `use_skill` makes it a factor of 1.
constexpr int kAtFirst = 100;  // of everybody, in everything
/// Set for whoever has used weapons of this kind.
std::string used(std::string_view key) { return std::string(key) + "_used"; }

// Kept as a package so that `use_skill` can look the limits up through the server. `add_skills`
// therefore has to run before the first shot.
struct Bounds : Package {
  double most = 300, least = 40;
};

void show(Server& server, Player& player) {
  Form form;
  form.size(11, 7)
      .label(0, 0, "Gun efficiency: increases damage, accuracy and crit chance.")
      .button_exit(9, 0, 2, 1, "exit", "Done");
  for (const Class& c : kClasses)
    form.image(c.x, c.y, 1, 1, "gunvale_" + std::string(c.image) + "_img.png")
        .label(c.x + 1, c.y + 0.2, std::string(c.label) + std::to_string(player.meta().get_int(c.key)) + "%");
  server.show_form(player, "gunvale:gunskills_form", form);
}

// One round of forgetting, run about once a minute. Each skill has a chance of 1 in 40 to lose a
// point, so about 40 minutes pass for each point. A skill at the lower limit stays: with 40 as the
// limit, 41 can fall to 40 but no further.
void forget(Server& server, Player& player, double least) {
  const Translator t("gunvale");
  for (const Class& c : kClasses) {
    const int64_t skill = player.meta().get_int(c.key);
    if (server.random(1, 40) != 1 || double(skill) <= least) continue;
    player.meta().set_int(c.key, skill - 1);
    // `skill` is still the value before the loss. From 101 to 100 is always told; from 100 to 99
    // only to those who have used such a weapon.
    if (skill <= kAtFirst && !player.meta().has(used(c.key))) continue;  // he would only wonder
    server.chat_to(player.name(), colorize(kRed, t("@1 skill degraded!", t(c.name))));
  }
}

}  // namespace

double use_skill(Server& server, Player& player, const Skill& skill) {
  // Weapons without a skill count as fully normal and leave nothing in the player's metadata.
  if (skill.key.empty()) return 1;
  // Marked at every use, whether or not it teaches something; `forget` relies on it.
  player.meta().set_int(used(skill.key), 1);
  int64_t value = player.meta().get_int(skill.key);
  // With a chance of 20, one use in 20 on average adds a point, until the upper limit is reached.
  // The new value already counts for this use.
  if (server.random(1, skill.chance) == 1 && double(value) < server.packages.get<Bounds>().most) {
    player.meta().set_int(skill.key, ++value);
    server.chat_to(player.name(), colorize("#25c200", "You've improved your skill with this type of gun!"));
  }
  // A skill of 135 gives 1.35. The floor keeps the factor above zero whatever is stored.
  return std::max(0.01, double(value) / 100);
}

void add_skills(Server& server) {
  // The step handler below keeps this reference, so the package has to stay in place while the
  // server runs.
  auto& bounds = server.packages.add<Bounds>();
  bounds.most = server.settings.get_number("gunvale_max_gun_efficiency", 300);
  bounds.least = server.settings.get_number("gunvale_min_gun_efficiency", 40);

  // A value of 0 is taken as not yet set; other values are kept from earlier visits.
  server.on_join([](Player& player, std::optional<int64_t>) {
    for (const Class& c : kClasses)
      if (player.meta().get_int(c.key) == 0) player.meta().set_int(c.key, kAtFirst);
  });
  server.on_step([&server, &bounds, passed = 0.0](double dtime) mutable {
    passed += dtime;
    const auto players = server.get_connected_players();
    // The time runs on while nobody is there and is reset only after a round, so the first player
    // after a long pause may meet one at once. It is one round, however long the pause was.
    if (passed <= 60 || players.empty()) return;
    passed = 0;
    for (Player* const player : players) forget(server, *player, bounds.least);
  });
  server.content.register_command("gunskills",
                                  {.description = "Shows how well you handle each kind of weapon",
                                   .func = [&server](const std::string& name, const std::string&) -> CommandAnswer {
                                     // The name may belong to nobody who is online; then no form
                                     // is shown.
                                     if (Player* const player = server.get_player_by_name(name)) show(server, *player);
                                     return {};
                                   }});
}

}  // namespace gunvale
