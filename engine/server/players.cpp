// Players come, are placed, go, and are kept with the world.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/server/impl.h"

namespace engine {
namespace {

using PrivilegeSet = std::set<std::string, std::less<>>;

constexpr int kSpawnSearch = 4000;  // nodes from the middle of the world
constexpr int kHighest = 500;       // nodes above the ground, for whoever left up in the air

Table list_of(const PrivilegeSet& names) {
  Table list;
  for (const std::string& name : names) list.push_back(name);
  return list;
}
// Reads from 1 to the first entry that isn't text, so a missing list gives an empty set. `join`
// counts on this for names without a record.
PrivilegeSet set_of(const Value& list) {
  PrivilegeSet names;
  for (int i = 1; list[i].text(); ++i) names.insert(*list[i].text());
  return names;
}

/// What everybody gets who joins: `interact`, and by right of the place or the name.
void give_due_privileges(const Server& server, Player& player, bool newcomer) {
  // `interact` is given once, so revoking it lasts; what the loop below inserts comes back with
  // each join.
  if (newcomer) player.privileges.insert("interact");
  const bool admin = player.name() == server.settings.get("admin").value_or("");
  for (const PrivilegeDef& privilege : server.content.privileges())
    if ((server.is_single_player() && privilege.singleplayer_default) ||
        (admin && privilege.admin_default.value_or(privilege.singleplayer_default)))
      player.privileges.insert(privilege.name);
}

/// What is out of bounds counts as not stored.
double stored_number(const Table& saved, std::string_view key, double other, double low, double high) {
  // Asks for being inside the bounds: NaN fails both comparisons and so gives `other` too. The
  // callers' bounds also keep their casts to integers from overflowing.
  const double number = saved.get(key).number_or(other);
  return number >= low && number <= high ? number : other;
}

/// As it was stored when the player left.
void restore(Player& player, const Table& saved) {
  if (const Table* lists = saved.get("inventory").table()) player.inventory()->from_table(*lists);
  if (const Table* texts = saved.get("meta").table()) player.meta().from_table(*texts);
  player.set_look_yaw(saved.get("yaw").number_or(0));
  player.look_pitch = stored_number(saved, "pitch", 0, -2, 2);
  player.breath = int(stored_number(saved, "breath", player.breath, 0, 1e6));
  // Written straight into the record, where `set_hp` would run the health callbacks. `dead` isn't
  // stored but follows from hp; `join` shows the form for it later.
  int& hp = player.ref().record()->hp;
  hp = int(stored_number(saved, "hp", hp, 0, 1e6));
  player.dead = hp == 0;
}

}  // namespace

// A stored position tells a returning player from a newcomer. Without one just the privileges and
// the last login are read, and `place` runs `on_first_join`.
Player& Server::Impl::join(const std::string& name, const std::string& language, int form_version) {
  const Table saved = stored_player(name);
  const auto pos = saved.get("pos").pos();
  Player& player = server.objects.add_player(name, pos ? *pos : server.default_spawn().value_or(Vec3{}));
  player.language = language;
  player.form_version = form_version;
  // Done before the placing, so that `on_first_join` callbacks which ask for privileges get the
  // full set.
  player.privileges = set_of(saved.get("privileges"));
  give_due_privileges(server, player, !pos);
  try {
    if (pos)
      restore(player, saved);
    else
      place(player, "on_first_join", server.on_first_join);
    if (saved.get("carried").flag_or(false) && !player.dead) set_down(player);
    update_blocks();
  } catch (const std::exception&) {  // the world can't be read there
    // Not `leave`: that would run `on_leave` for somebody who had no `on_join`, and store a
    // half-made player over his record.
    take_out(player);
    throw;
  }
  server.log.action(fmt::format("{} joins the game", name));

  std::optional<int64_t> last_login;
  // Stays empty when no number was stored. One out of bounds gives 0, so callbacks can still tell
  // that he has been here.
  if (saved.get("last_login").number()) last_login = int64_t(stored_number(saved, "last_login", 0, 0, 1e15));
  player.last_login = server.clock->wall_time();
  run_all(server, "on_join", server.on_join, player, last_login);
  if (player.dead) show_death(player);
  return player;
}

void Server::Impl::leave(Player& player) {
  const std::string name = player.name();
  // Asked before `detach`, after which there is no parent. The record is written after the
  // callbacks, so what they change on the player is kept.
  const bool carried = bool(player.ref().parent());
  player.ref().detach();
  run_all(server, "on_leave", server.on_leave, player);
  store_player(player, carried);
  take_out(player);
  server.log.action(fmt::format("{} leaves the game", name));
}
// Drops the player and what is held under his name, and stores nothing. The name is copied first,
// as the player must not be used after `remove_player`.
void Server::Impl::take_out(Player& player) {
  const std::string name = player.name();
  server.objects.remove_player(player);
  open_forms.erase(name);
  chat.erase(name);
}

void Server::kick(std::string_view name, std::string_view text) {
  if (!get_player_by_name(name)) return;
  log.action(fmt::format("{} is kicked: {}", name, text));
  // Just queued, as the kick may come from a callback that still uses the player.
  impl_->kicked.emplace_back(name);
  if (audience) audience->sent_away(name, text);
}
void Server::Impl::send_kicked_away() {
  // The queue is emptied before the loop, so a kick from an `on_leave` callback waits for the next
  // call instead of growing the vector being walked. A name queued twice isn't found the second
  // time.
  for (const std::string& name : std::exchange(kicked, {}))
    if (Player* player = server.get_player_by_name(name)) leave(*player);
}

// ---- Where players stand

/// All callbacks run, the last that moves the player wins. When none did, nor says that it placed the player, the
/// default runs.
void Server::Impl::place(Player& player, std::string_view what, const Callbacks<bool(Player&)>& callbacks) {
  // Moves are found by comparing positions, so a callback that sets the same position again counts
  // as no move.
  const Vec3 before = player.pos();
  const bool placed = run_all(server, what, callbacks, player);
  if (placed || player.pos() != before) return;
  if (const auto spawn = server.default_spawn()) player.set_pos(server.room_at(*spawn));
}

Vec3 Server::room_at(Vec3 pos) {
  constexpr int kBeside = 8, kMost = 16;
  const Pos feet = round_pos(pos);
  // Covers the farthest looks below: a place one down has its ground at -2, and the greatest
  // height of 16 has its head at 17.
  world.generate_area(feet - Pos{kBeside, 2, kBeside}, feet + Pos{kBeside, kMost + 1, kBeside});
  const auto solid = [&](Pos at) { return world.traits(at).walkable; };
  const auto room = [&](Pos at) { return !solid(at) && !solid(up(at)); };
  if (room(feet)) return pos;

  // On the ground beside it rather than on top of a tree.
  std::optional<Pos> best;
  // Only a strictly nearer place replaces the best, so among equals the first in this order wins.
  for (int x = -kBeside; x <= kBeside; ++x)
    for (int z = -kBeside; z <= kBeside; ++z)
      for (const int y : {0, 1, -1}) {
        const Pos way{x, y, z}, at = feet + way;
        if (room(at) && solid(up(at, -1)) && (!best || dot(Vec3(way), way) < dot(Vec3(*best), *best))) best = way;
      }
  if (best) return pos + Vec3(*best);
  // Whole nodes are added, so the fraction of `pos` stays: from y 0.5 with stone at 1 to 3, height
  // 3 gives 3.5.
  int height = 1;
  while (height < kMost && !room(up(feet, height))) ++height;
  return pos + Vec3{0, double(height), 0};
}

/// What carried him is gone, maybe high up: he stands on the ground below, or where the dead begin when there is none.
void Server::Impl::set_down(Player& player) {
  const Pos feet = round_pos(player.pos());
  for (int depth = 0; depth <= kHighest; ++depth) {
    const Pos at = up(feet, -depth);
    // He may be above land that isn't there yet, so nodes on the way down are made as needed.
    if (!server.world.is_loaded(at)) server.world.generate_area(at, at);
    const NodeTraits& node = server.world.traits(at);
    if (!node.walkable && !node.liquid) continue;
    if (const ItemDef* const def = server.world.def(at); def && def->damage_per_second > 0) break;
    // At depth 0 or 1 he is in it or right above it and keeps his exact position. Otherwise he is
    // put on its top: feet at 40 over ground at 0 give y 0.5.
    if (depth > 1) player.set_pos(Vec3(at) + Vec3{0, 0.5, 0});
    return;
  }
  server.respawn(player);
}

void Server::respawn(Player& player) { impl_->place(player, "on_respawn", on_respawn); }

std::optional<Vec3> Server::default_spawn() {
  std::optional<Vec3> best;
  const auto look = [&](int x, int z) {
    // Spares asking the generator about columns that couldn't win.
    if (best && std::hypot(x, z) >= std::hypot(best->x, best->z)) return;
    if (const auto level = mapgen.spawn_level(x, z)) best = Vec3{double(x), *level - 0.5, double(z)};
  };
  // Squares around the middle; far out only every few nodes. Nothing nearer than its square's edge can follow.
  for (int r = 0, step = 1; r <= kSpawnSearch && !(best && std::hypot(best->x, best->z) <= r); r += step) {
    // From 64 on, squares lie 16 apart and are sampled every 16 nodes. A find in a corner doesn't
    // end the search at once: (10, 10) is 14.1 away, so squares up to 14 are still looked at.
    if (r >= 64) step = 16;
    for (int i = -r; i <= r; i += step) {
      look(i, -r);
      look(i, r);
      look(-r, i);
      look(r, i);
    }
  }
  return best;
}

// ---- What is kept of them

Table Server::Impl::stored_player(std::string_view name) const {
  const auto text = server.storage_engine->get(Store::players, name);
  if (!text) return {};
  const auto value = deserialize(*text);
  if (value && value->table()) return *value->table();
  // The raw text is put aside because he now joins as a newcomer, and the next `store_player`
  // overwrites the record.
  server.keep_unreadable(fmt::format("player-{}", name), *text);
  return {};
}

void Server::Impl::store_player(Player& player, bool carried) {
  Table saved;
  saved.set("pos", player.pos());
  if (carried) saved.set("carried", true);
  saved.set("yaw", player.look_yaw);
  saved.set("pitch", player.look_pitch);
  saved.set("hp", player.hp());
  saved.set("breath", player.breath);
  saved.set("inventory", player.inventory()->to_table());
  saved.set("meta", player.meta().to_table());
  saved.set("privileges", list_of(player.privileges));
  saved.set("last_login", double(player.last_login));
  // The function owns the finished table and keeps no reference to the player, whom `leave` takes
  // out right after.
  server.storage_engine->put_later(Store::players, player.name(),
                                   [saved = std::move(saved)] { return serialize(saved); });
}

bool Server::knows_player(std::string_view name) const {
  // A newcomer who is online may have no record yet, so the players are asked first.
  return get_player_by_name(name) || storage_engine->get(Store::players, name);
}

// ---- Privileges

PrivilegeSet Server::privileges_of(std::string_view name) const {
  if (const Player* player = get_player_by_name(name)) return player->privileges;
  return set_of(impl_->stored_player(name).get("privileges"));
}
bool Server::has_privilege(std::string_view name, std::string_view privilege) const {
  return has_privileges(name, privilege).ok;
}
PrivilegeCheck Server::has_privileges(std::string_view name, const NameList& list) const {
  const PrivilegeSet present = privileges_of(name);
  PrivilegeCheck check;
  for (const std::string& privilege : list)
    if (!present.contains(privilege)) {
      check.ok = false;
      check.missing.push_back(privilege);
    }
  return check;
}

// Replaces the whole set, then tells the difference: from {fly, interact} to {give, interact},
// `give` is granted and `fly` revoked. The new set is in place before the callbacks run, so one
// that asks sees it.
void Server::set_privileges(std::string_view name, PrivilegeSet privileges, std::string_view by) {
  const PrivilegeSet before = privileges_of(name);
  if (Player* player = get_player_by_name(name)) {
    player->privileges = privileges;
  } else {
    // Read and written back so that the other fields survive. A record made here has no `pos`, so
    // `join` still takes that name for a newcomer.
    Table saved = impl_->stored_player(name);
    saved.set("privileges", list_of(privileges));
    storage_engine->put(Store::players, name, serialize(saved));
  }
  const std::string who(name), granter(by);
  const auto tell = [&](const PrivilegeSet& these, const PrivilegeSet& without, const char* what,
                        auto PrivilegeDef::*own, const auto& callbacks) {
    for (const std::string& privilege : these) {
      if (without.contains(privilege)) continue;
      // A privilege without a definition or a callback of its own still reaches the general
      // callbacks below.
      if (const PrivilegeDef* def = content.privileges().find(privilege); def && def->*own)
        content.run(def->package, what, [&] { (def->*own)(who, granter); });
      run_all(*this, what, callbacks, who, granter, privilege);
    }
  };
  tell(privileges, before, "on_privilege_granted", &PrivilegeDef::on_grant, on_privilege_granted);
  tell(before, privileges, "on_privilege_revoked", &PrivilegeDef::on_revoke, on_privilege_revoked);
}

}  // namespace engine
