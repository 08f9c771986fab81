// What only the operator can do.
#include <cstdlib>
#include <ostream>

#include "app/words.h"

namespace console {
namespace {

// Reads the optional last word, 0 when it is missing, and closes the line with end(), so
// everything else must have been read before.
uint8_t param2(Words& words) {
  const int value = words.more() ? words.whole("param2", 0, 255) : 0;
  words.end();
  return uint8_t(value);
}

std::string set(Console& c, Words& words) {
  const Pos pos = words.cell();
  const std::string name = words.node();
  const uint8_t turn = param2(words);
  c.load(pos, pos);
  c.server().world.set_node(pos, name, turn);
  return {};
}

// All words are read and the name is turned into an id before the first cell is written. The same
// layer of x times z cells serves each height: the box 0,1,0 9,5,9 needs 100 cells in memory,
// written 5 times. The loop counts on min being no higher than max.
std::string fill(Console& c, Words& words) {
  const auto area = words.area();
  const std::string name = words.node();
  const Cell cell{c.server().content.id(c.server().content.resolve(name)), 0, param2(words)};
  c.load(area.min, area.max);
  // By layers, so that a big box needs little memory.
  const std::vector<Cell> layer(size_t(area.max.x - area.min.x + 1) * size_t(area.max.z - area.min.z + 1), cell);
  for (int y = area.min.y; y <= area.max.y; ++y)
    c.server().world.write_cells({area.min.x, y, area.min.z}, {area.max.x, y, area.max.z}, layer.data());
  return {};
}

// The work happens in a buffer that goes back to the world only at write(). An unknown biome
// throws before that.
std::string dress(Console& c, Words& words) {
  const auto [min, max] = words.area();
  const std::string biome = words.word("a biome's name");
  words.end();
  c.load(min, max);
  VoxelBuffer buffer(c.server().world, min, max);
  const VoxelBuffer before = buffer;
  // The corner and the world's seed decide, so the same box dressed again in the same world starts
  // from the same number. A world without the setting counts as 0.
  const uint64_t seed = uint64_t(hash_pos(min)) ^ std::stoull(c.server().world_setting("seed").value_or("0"));
  if (!c.server().mapgen.dress(buffer, biome, seed)) throw Failure("there is no biome \"" + biome + "\"");
  // The buffer holds whole blocks; what lies around the box stays as it was.
  for (int z = buffer.min().z; z <= buffer.max().z; ++z)
    for (int y = buffer.min().y; y <= buffer.max().y; ++y)
      for (int x = buffer.min().x; x <= buffer.max().x; ++x) {
        if (x >= min.x && x <= max.x && y >= min.y && y <= max.y && z >= min.z && z <= max.z) continue;
        // `before` is a copy with the same bounds, so one index fits both. All three arrays go
        // back together, or a cell would mix its old id with new params.
        const size_t i = buffer.index({x, y, z});
        buffer.ids[i] = before.ids[i];
        buffer.param1[i] = before.param1[i];
        buffer.param2[i] = before.param2[i];
      }
  buffer.write();
  buffer.update_liquids();
  return {};
}

std::string spawn(Console& c, Words& words) {
  const std::string name = words.entity();
  const Vec3 pos = words.point();
  words.end();
  c.load(round_pos(pos), round_pos(pos));
  const ObjectRef object = c.server().objects.add_entity(pos, name);
  return object ? '#' + std::to_string(object.id()) : "it went at once";
}

std::string protect(Console& c, Words& words) {
  const auto [min, max] = words.area();
  const std::string owner = words.word("the owner's name, or -,");
  words.end();
  c.protect(min, max, owner);
  return {};
}

// One leading slash is dropped, so `/give ann default:torch 5` runs as `give ann default:torch 5`,
// and `give` is looked up first. `line` is a view into `text`, which must live until the command
// has run. Without a player the command runs under an empty name.
std::string run(Console& c, Words& words) {
  const std::string text = words.rest();
  const std::string_view line = std::string_view(text).substr(text.starts_with('/') ? 1 : 0);
  const std::string name(line.substr(0, line.find(' ')));
  if (name.empty()) throw Failure("a chat command is missing; `run help all` explains them");
  if (!c.server().content.commands().find(name))
    throw Failure("there is no chat command \"" + name + "\"; `run help all` explains them");
  const Player* const player = c.player_or_none();
  const CommandAnswer answer = c.server().run_command(player ? player->name() : "", line);
  c.server().clients().send_kicked_away();
  const std::string message = answer.message.value_or("");
  return c.for_people() ? c.readable(message) : c.plain(message);
}

// Works on a copy of the player's set and stores it whole at the end. `all` walks through each
// registered privilege; taking all away clears the set first, so that those not registered go as
// well.
std::string change_privilege(Console& c, Words& words, bool grant) {
  const std::string name = words.word("a player's name"), privilege = words.word("a privilege");
  words.end();
  if (!c.server().knows_player(name)) throw Failure("no player \"" + name + "\" is known here");
  const bool all = privilege == "all";
  if (!all && !c.server().content.privileges().find(privilege))
    throw Failure("there is no privilege \"" + privilege + "\"; `run help privs` lists them");
  auto privileges = c.server().privileges_of(name);
  if (all && !grant) privileges.clear();
  for (const PrivilegeDef& def : c.server().content.privileges()) {
    if (!all && def.name != privilege) continue;
    grant ? void(privileges.insert(def.name)) : void(privileges.erase(def.name));
  }
  c.server().set_privileges(name, privileges);
  return {};
}
std::string grant(Console& c, Words& words) { return change_privilege(c, words, true); }
std::string revoke(Console& c, Words& words) { return change_privilege(c, words, false); }

std::string random(Console& c, Words& words) {
  const std::string how = words.word("a seed, high or low");
  words.end();
  Random& random = c.server().random;
  if (how == "high") return random.set_mode(Random::Mode::high), "";
  if (how == "low") return random.set_mode(Random::Mode::low), "";
  const auto seed = parse_number(how);
  // Up to 1e18 a number fits into 64 bits, so the cast below can't overflow. Seeding also sets the
  // mode to fair, which ends an earlier high or low.
  if (!seed || *seed < 0 || *seed > 1e18) throw Failure("write a seed of 0 or more, high or low, not \"" + how + "\"");
  random.seed(uint64_t(*seed));
  random.set_mode(Random::Mode::fair);
  return {};
}

// _Exit runs no destructors and no exit handlers, so nothing is tidied up or saved on the way out.
// Answers still in the stream's buffer could be lost without the flush.
std::string crash(Console& c, Words& words) {
  words.end();
  c.out.flush();
  std::_Exit(0);
}

// In each row the second text lists the words in the order in which the function at the end reads
// them; change both together.
constexpr Command kCommands[] = {
    {"set", "POS NAME [PARAM2]", "Sets a node as the game does it, with all that follows.",
     "set here+1,0,0 default:stone", set},
    {"fill", "POS POS NAME [PARAM2]", "Writes a whole box at once; nothing else happens.", "fill 0,1,0 9,5,9 air",
     fill},
    {"dress", "POS POS BIOME", "Gives the land in a box a biome's soil, ores and plants, at any height.",
     "dress 0,-10,0 47,20,47 grassland", dress},
    {"spawn", "NAME POS", "Adds a creature or thing.", "spawn carts:cart here+1,0,0", spawn},
    {"protect", "POS POS OWNER", "Keeps everybody but OWNER from changing a box; - lifts that.",
     "protect 0,0,0 9,9,9 ann", protect},
    {"run", "TEXT", "Runs a chat command with every privilege.", "run give ann default:torch 5", run},
    {"grant", "PLAYER PRIVILEGE", "Gives a privilege.", "grant ann give", grant},
    {"revoke", "PLAYER PRIVILEGE", "Takes a privilege away.", "revoke ann give", revoke},
    {"random", "SEED | high | low", "Seeds chance, or makes every draw the highest or lowest.", "random 42", random},
    {"crash", "", "Ends at once, as a power failure would.", "crash", crash},
};

}  // namespace

const CommandGroup kOperatorCommands{"Operator", kCommands};

}  // namespace console
