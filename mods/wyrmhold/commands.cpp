/*
 * Chat commands for those who hold one admin privilege. The commands for creatures come from a
 * table: a shared handler looks for the creature that the caller is looking at, passes it to the
 * function of the row and answers with the text that comes back, where an empty text means that
 * nothing fitted. Two more commands, both built by one function, put names on the attack blacklist
 * in the mod's state or take them off. The handlers keep a reference to the server, which
 * therefore has to outlive them.
 */
#include <cmath>

#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

const Translator t("wyrmhold");
constexpr const char* kAdmin = "wyrmhold_admin";

/// Along the player's look, within six nodes of it, up to the first wall.
Creature* pointed_creature(Server& server, const Player& player) {
  constexpr int kReach = 40;
  constexpr Vec3 kAround{6, 6, 6};
  const Vec3 eyes = player.aim_pos();
  for (int i = 1; i <= kReach; ++i) {
    const Vec3 at = eyes + player.look_dir() * i;
    if (velmora::is_walkable(server.world, at)) return nullptr;
    for (const ObjectRef& object : server.objects.objects_in_box(at - kAround, at + kAround))
      if (auto* const found = object.entity<Creature>()) return found;
  }
  return nullptr;
}

void sparkle(const Creature& self, const char* color) {
  const Vec3 middle = self.get_center_pos(), aside{self.width, self.width, self.width};
  self.server->particle_spawner({.amount = 16,
                                 .time = 0.25,
                                 .texture = "velmora_particle_" + std::string(color) + ".png",
                                 .pos = {middle - aside, middle + aside},
                                 .acceleration = {{0, -0.25, 0}, {0, 0.25, 0}},
                                 .min_life = 0.75,
                                 .max_life = 1,
                                 .min_size = 4,
                                 .max_size = 4,
                                 .glow = 16});
}

std::string tame(Creature& self, const Player& player, const std::string&) {
  const std::string name = correct_name(self.object.entity_name());
  // Has to be remembered, since set_owner changes what wild() says, and both the colour and the
  // answer depend on the state before.
  const bool was_wild = self.wild();
  if (was_wild) self.set_owner(player.name());
  sparkle(self, was_wild ? "green" : "red");
  return was_wild ? t("@1 has been tamed!", name) : t("@1 is already tamed.", name);
}

// Replaces an owner without asking him. The name can't be empty here: the handler refuses a
// command whose row has parameters if none was given.
std::string give(Creature& self, const Player&, const std::string& to) {
  self.set_owner(to);
  sparkle(self, "green");
  return t("@1 is now owned by @2", correct_name(self.object.entity_name()), to);
}

std::string revive(Creature& self, const Player&, const std::string&) {
  // The empty answer makes the handler say that no mob was pointed at, so a living creature is
  // treated like none at all.
  if (self.hp > 0) return {};
  // For a dragon that isn't fully grown this is more than it may have. Dragon::grow cuts it down
  // to its size at the next turn.
  self.hp = self.max_health;
  self.clear_utility();
  sparkle(self, "green");
  return t("@1 has been revived!", correct_name(self.object.entity_name()));
}

struct CreatureCommand {
  const char *name, *params, *description;
  /// What came of it; nothing: this one doesn't count.
  std::string (*func)(Creature& self, const Player& player, const std::string& name);
};
constexpr CreatureCommand kCommands[] = {
    {"tamedragon", "", "Tames pointed Dragon", tame},
    {"set_dragon_owner", "<name>", "Sets owner of pointed Dragon", give},
    {"revive_dragon", "", "Revives pointed Dragon", revive},
};

std::string first_word(std::string_view text) {
  // Whatever follows the first word is ignored: "bob and ann" gives "bob".
  const std::vector<std::string> words = split(trim(text), ' ', false);
  return words.empty() ? "" : words.front();
}

void register_blacklist(Server& server, bool adds) {
  // One body serves both commands, and adds decides the name, the texts and the action.
  server.content.register_command(
      adds ? "dragon_attack_blacklist_add" : "dragon_attack_blacklist_remove",
      {.params = "<name>",
       .description = t(adds ? "Adds player to attack blacklist" : "Removes player to attack blacklist"),
       .privileges = kAdmin,
       .func = [&server, adds](const std::string& caller, const std::string& param) -> CommandAnswer {
         const std::string name = first_word(param);
         if (name.empty()) return {false};
         auto& list = wyrmhold(server).attack_blacklist;
         // True when there is nothing to do in either direction: adding a name that is listed, or
         // removing one that isn't.
         if (list.contains(name) == adds) {
           // The reason goes out as a chat message of its own, and the answer that reports the
           // failure carries no text.
           server.chat_to(caller, adds ? t("@1 is already on the Dragon attack blacklist.", name)
                                       : t("@1 isn't on the Dragon attack blacklist.", name));
           return {false};
         }
         if (adds)
           list.insert(name);
         else
           list.erase(name);
         return {true, adds ? t("@1 has been added to the Dragon attack blacklist.", name)
                            : t("@1 has been removed from the Dragon attack blacklist.", name)};
       }});
}

}  // namespace

void register_commands(Server& server) {
  server.content.register_privilege(kAdmin, {.description = "Allows Player to customize and force tame Dragons",
                                             .singleplayer_default = false,
                                             .admin_default = true});
  // The handler keeps a reference to its row. That holds because the table is a constant that
  // lives as long as the program.
  for (const CreatureCommand& row : kCommands)
    server.content.register_command(
        row.name, {.params = row.params,
                   .description = t(row.description),
                   .privileges = kAdmin,
                   .func = [&server, &row](const std::string& caller, const std::string& param) -> CommandAnswer {
                     const Player* const player = server.get_player_by_name(caller);
                     const std::string name = first_word(param);
                     // The first character of params tells whether the command needs a name; an
                     // empty string means that it takes none.
                     if (!player || (*row.params && name.empty())) return {false};
                     Creature* const found = pointed_creature(server, *player);
                     const std::string answer = found ? row.func(*found, *player, name) : "";
                     return {true, answer.empty() ? t("You must be pointing at a mob.") : answer};
                   }});
  register_blacklist(server, true);
  register_blacklist(server, false);
}

}  // namespace wyrmhold
