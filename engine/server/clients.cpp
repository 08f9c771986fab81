/*
 * Checks what clients ask for before any of it reaches the game, and keeps each client's time
 * budget, keys, digging and chat limit. Clicks and chat open a `Request`, which charges their
 * processor time to the client, then pass the checks, then call the game. Digging is begun by a
 * request but finished by `step`, which also renews the budgets. A refusal comes back as a `Taken`
 * with its reason, and is logged while the client has log lines left.
 */
#include "engine/server/clients.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/server/clicks.h"
#include "engine/server/clients_impl.h"
#include "engine/server/item_calls.h"
#include "engine/world/boxes.h"

namespace engine {
namespace {

constexpr int64_t kChatTime = 10'000'000;  // µs
constexpr size_t kChatLines = 20;
constexpr size_t kLongestLine = 500;
constexpr int64_t kShare = 20'000;       // µs of a step's time for the requests of one client
constexpr int64_t kShareOfAll = 20'000;  // of all clients; then those wait who have had more than their part of it
constexpr int64_t kCredit = 5'000;       // or than this: a few clicks on large forms

// Clamping each coordinate gives the nearest point of the box: for x from 0 to 1, a point at 3 is
// 2 away. Inside the box the distance is 0.
double distance_to(const Box& box, Vec3 point) {
  const Vec3 nearest{std::clamp(point.x, box.x1, box.x2), std::clamp(point.y, box.y1, box.y2),
                     std::clamp(point.z, box.z1, box.z2)};
  return distance(nearest, point);
}
// Cells that share a face differ by 1 in a single coordinate. Equal ones pass as well, since
// digging points with `under` for both.
bool neighbours_or_equal(Pos a, Pos b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y) + std::abs(a.z - b.z) <= 1; }

}  // namespace

bool is_player_name(std::string_view text) {
  // The cast is needed because `std::isalnum` is undefined for negative values, which bytes above
  // 127 have where `char` is signed.
  const auto allowed = [](char c) { return std::isalnum(uint8_t(c)) || c == '_' || c == '-'; };
  return !text.empty() && text.size() <= 20 && std::ranges::all_of(text, allowed);
}

Clients::Clients(Server& server) : server_(server), impl_(std::make_unique<Impl>(server)) {}
// Defined here because `unique_ptr` needs the complete `Impl` to delete it, and the header only
// declares that.
Clients::~Clients() = default;

// ---- Checks

Taken Clients::Impl::refuse(const Player& player, std::string reason) {
  // Nobody pushes out of the log what he has done before.
  if (double& lines = client(player).log_lines; lines >= 1) {
    // Below one line the client still gets his reason, but the log gets nothing until `step` has
    // given lines back.
    --lines;
    server.log.info(player.name() + " is refused: " + reason);
  }
  return {false, std::move(reason)};
}
Taken Clients::Impl::may_ask(const Player& player) {
  // Two clients have 10,000 µs each; ten would have 2,000, so they get `kCredit`. The division
  // needs an entry in `clients`, and a `Request` opened beforehand has made one for this player.
  const int64_t part = std::max(kCredit, kShareOfAll / int64_t(clients.size()));
  // Both must hold: all clients together have used up the step's share, and this one owes more
  // than his part. When little is going on, a debt alone stops nobody.
  const bool is_crowded = spent > kShareOfAll && client(player).owes > part;
  // A request is charged when it ends, so a single long one can overrun the share; those after it
  // are refused until the next step.
  if (client(player).spent > kShare || is_crowded) return refuse(player, "that was too much at once; wait a little");
  return {};
}
Taken Clients::Impl::may_act(Player& player) {
  if (const Taken allowed = may_ask(player); !allowed) return allowed;
  if (player.dead) return refuse(player, "dead players can't do that; answer the form first");
  if (!player.privileges.contains("interact")) return refuse(player, "the privilege \"interact\" is missing");
  return {};
}

Taken Clients::Impl::check_pointed(Player& player, const Pointed& at) {
  if (at.type == Pointed::Type::nothing) return {};
  const ItemStack item = player.wielded_item();
  // Half a node of tolerance on top of the item's reach.
  const double reach = reach_of(server.content, item) + 0.5;
  const Vec3 eye = player.aim_pos();
  if (at.is_object()) {
    if (!at.ref || at.ref == player.ref()) return refuse(player, "there is no such object");
    const ObjectProperties& properties = at.ref.properties();
    if (!properties.pointable) return refuse(player, "that object can't be pointed at");
    // Objects without a selection box are measured by their collision box, moved to where they
    // stand.
    const Box box = properties.selectionbox.value_or(properties.collisionbox).at(at.ref.pos());
    return distance_to(box, eye) <= reach ? Taken() : refuse(player, "out of reach");
  }
  // Comes before the cell is read below, so that neither of the client's positions leads to a
  // place that isn't loaded.
  if (!server.world.is_loaded(at.under) || !server.world.is_loaded(at.above))
    return refuse(player, "nothing is loaded there");
  if (!neighbours_or_equal(at.under, at.above)) return refuse(player, "those cells don't touch");
  if (!points_at(server.content, item, server.world.cell(at.under).id))
    return refuse(player, std::string(server.world.get_node(at.under).name) + " can't be pointed at");
  std::vector<Box> boxes;
  node_boxes(server.world, at.under, server.world.cell(at.under), BoxUse::selection, boxes);
  // One box within reach is enough. A node that yields no selection boxes ends up as out of reach.
  for (const Box& box : boxes)
    if (distance_to(box, eye) <= reach) return {};
  return refuse(player, "out of reach");
}

// ---- Coming, going, looking

Taken Clients::join(const std::string& name, const std::string& language, int form_version) {
  std::string reason;
  if (!is_player_name(name))
    reason = "a player's name has 1 to 20 of A-Z a-z 0-9 _ -";
  else if (server_.get_player_by_name(name))
    reason = name + " is already here";
  if (!reason.empty()) {
    server_.log.info("A player is turned away: " + reason);
    return {false, reason};
  }
  // Keys, digging and budgets from an earlier stay under this name must not carry over.
  impl_->clients.erase(name);
  impl_->refresh_preview(server_.impl_->join(name, language, form_version));
  return {};
}
void Clients::leave(const std::string& name) {
  if (Player* const player = server_.get_player_by_name(name)) server_.impl_->leave(*player);
  // Comes last because `client()` creates an entry on any access; one touched while leaving would
  // otherwise come back. It also clears up when no such player is here.
  impl_->clients.erase(name);
}

void Clients::send_kicked_away() { server_.impl_->send_kicked_away(); }

Taken Clients::look(Player& player, double yaw, double pitch) {
  // `std::clamp` would let a NaN pitch through, since its comparisons are all false, and the yaw
  // isn't clamped at all.
  if (!std::isfinite(yaw) || !std::isfinite(pitch)) return impl_->refuse(player, "a look needs finite angles");
  player.set_look_yaw(yaw);
  player.look_pitch = std::clamp(pitch, -std::numbers::pi / 2, std::numbers::pi / 2);
  return {};
}
Taken Clients::set_keys(Player& player, Keys keys) {
  // Stored as the client sent them, without the `dig` that digging adds below. `stop_digging` goes
  // back to this value, so a button that the client doesn't hold is released then.
  impl_->client(player).keys = keys;
  keys.dig = keys.dig || impl_->client(player).dig;
  player.held = keys;
  return {};
}
Taken Clients::select(Player& player, int slot) {
  if (slot < 1 || slot > player.inventory()->size("main"))
    return impl_->refuse(player, "\"main\" has slots 1 to " + std::to_string(player.inventory()->size("main")));
  // Digging isn't stopped here: `step` compares the item's name, so changing to a slot with the
  // same item goes on with it.
  player.wield_slot = slot;
  return {};
}

// ---- Clicks

Taken Clients::left_click(Player& player, const std::optional<Pointed>& at) {
  // Opened before the checks, so refused requests cost time too; its destructor charges the client
  // on every way out.
  const Impl::Request request(*impl_, player);
  if (const Taken allowed = impl_->may_act(player); !allowed) return allowed;
  // A target named by the client is checked; without one the server works out itself what the
  // player points at.
  if (at)
    if (const Taken checked = impl_->check_pointed(player, *at); !checked) return checked;
  engine::left_click(server_, player, at ? *at : server_.pointed_by(player));
  // Handlers may have changed the inventory that the craft preview is made from.
  impl_->refresh_preview(player);
  return {};
}

Taken Clients::right_click(Player& player, const std::optional<Pointed>& at) {
  const Impl::Request request(*impl_, player);
  if (const Taken allowed = impl_->may_act(player); !allowed) return allowed;
  if (at)
    if (const Taken checked = impl_->check_pointed(player, *at); !checked) return checked;
  // A node in the answer means that its form is to open and the click has done nothing else.
  if (const auto node = engine::right_click(server_, player, at ? *at : server_.pointed_by(player)))
    show_node_form(player, *node);
  impl_->refresh_preview(player);
  return {};
}

Taken Clients::start_digging(Player& player, Pos under) {
  // Digging anew gives up the old node, and `dug` must not report the earlier success, even if
  // this attempt is refused.
  stop_digging(player);
  impl_->client(player).dug = false;
  const Pointed seen = server_.pointed_by(player);
  // If the player really looks at that node, the click keeps the face he sees. Otherwise `under`
  // stands for both cells, and `check_pointed` decides about it.
  const Pointed at = seen.is_node() && seen.under == under ? seen : Pointed::node(under, under);
  // Read before the click, which may use up or replace the item; afterwards it couldn't be told
  // whether `on_use` took the click.
  const ItemDef* const tool = player.wielded_item().definition(server_.content);
  const bool used = tool && tool->on_use;
  // The press itself counts as a click, with its checks and its punch; digging begins only if that
  // was taken.
  if (const Taken clicked = left_click(player, at); !clicked) return clicked;
  const ItemStack item = player.wielded_item();
  const ContentId node = server_.world.cell(under).id;  // the punch may have put another one there
  if (used) return {true, tool->name + " is used that way; hold something else to dig"};
  // The punch may have killed the player or changed the node; the request still counts as taken,
  // with nothing to dig.
  if (player.dead || !points_at(server_.content, item, node)) return {};

  const auto seconds = server_.dig_time(server_.world.get_node(under), item);
  if (!seconds) return {true, "that can't be dug with " + (item.empty() ? "the hand" : item.name())};
  const ItemDef* const def = server_.world.def(under);
  if (def && def->can_dig &&
      !server_.content.run(def->package, "can_dig", [&] { return def->can_dig(under, &player); }))
    return {true, "it can't be dug now"};
  if (server_.hooks.is_protected(under, player.name())) {
    // Goes to the game at once instead of after the dig time, so that its refusal comes straight
    // away.
    impl_->client(player).dug = finish_dig(server_, player, under);  // says no, and tells whom it concerns
    return {true, "it is protected"};
  }
  // From here `step` adds up the time. Node and tool are noted so that a change of either ends the
  // digging.
  impl_->client(player).dig = {.pos = under, .node = node, .tool = item.name(), .needed = micros(*seconds)};
  player.held.dig = true;
  return {};
}
void Clients::stop_digging(Player& player) {
  Impl::Client& client = impl_->client(player);
  // Without digging, `held.dig` already follows the client's own keys and stays untouched.
  if (!client.dig) return;
  client.dig.reset();
  player.held.dig = client.keys.dig;
}
std::optional<std::pair<Pos, double>> Clients::digging(const Player& player) const {
  const auto& dig = impl_->client(player).dig;
  return dig ? std::optional(std::pair(dig->pos, double(dig->needed) / 1e6)) : std::nullopt;
}
bool Clients::dug(const Player& player) const { return impl_->client(player).dug; }

void Clients::step(double dtime) {
  impl_->spent = 0;
  for (Player* const player : server_.get_connected_players()) {
    Impl::Client& client = impl_->client(*player);
    client.spent = 0;
    // Each step pays off one part of the debt, which is capped at `kShare` so that nobody is shut
    // out for long. With 4 clients a part is 5,000 µs: a debt of 50,000 falls to 20,000, then to
    // 15,000, 10,000 and 5,000, which `may_ask` no longer minds.
    client.owes = std::clamp<int64_t>(client.owes - kShareOfAll / int64_t(impl_->clients.size()), 0, kShare);
    client.log_lines = std::min(client.log_lines + dtime, Impl::kLogLines);
    if (client.dig) {
      Impl::Dig& dig = *client.dig;
      dig.held += micros(dtime);
      // The id catches a node that was replaced meanwhile, which must not break by time spent on
      // the old one.
      const bool same = server_.world.cell(dig.pos).id == dig.node && player->wielded_item().name() == dig.tool;
      if (!same || player->dead) {
        stop_digging(*player);
      } else if (dig.held >= dig.needed) {
        // Copied because `stop_digging` resets the optional that `dig` refers to.
        const Pos pos = dig.pos;
        stop_digging(*player);
        // Checked again since the player may have moved out of reach while digging; then the node
        // stays and `dug` remains false.
        if (impl_->check_pointed(*player, Pointed::node(pos, pos))) client.dug = finish_dig(server_, *player, pos);
      }
    }
    impl_->refresh_preview(*player);
  }
}

// ---- Chat

Taken Clients::chat(Player& player, std::string_view text) {
  const Impl::Request request(*impl_, player);
  // Only the time budget is asked for, so dead players and those without `interact` can still
  // chat.
  if (const Taken allowed = impl_->may_ask(player); !allowed) return allowed;
  auto& lines = impl_->client(player).lines;
  const int64_t now = server_.time.micros();
  while (!lines.empty() && lines.front() <= now - kChatTime) lines.pop_front();
  // Twenty lines younger than ten seconds fill the limit. Refused and blank lines don't count, as
  // the time is stored only after all checks.
  if (lines.size() >= kChatLines) return impl_->refuse(player, "at most 20 lines in 10 seconds; wait a little");
  if (!valid_utf8(text)) return impl_->refuse(player, "the line is no valid UTF-8");
  // Control characters go first, so they don't use up the length that the cut allows.
  const std::string line = cut_text(remove_controls(text), kLongestLine);
  if (trim(line).empty()) return {};
  lines.push_back(now);
  server_.impl_->typed(player.name(), line);
  impl_->refresh_preview(player);
  return {};
}

std::vector<std::string> Clients::take_chat(std::string_view name) {
  const auto at = server_.impl_->chat.find(name);
  const Player* const player = server_.get_player_by_name(name);
  if (at == server_.impl_->chat.end() || !player) return {};
  // Taking empties the list, so each line is handed out once. Lines of a name without a player
  // stay where they are, since the return above comes first.
  std::vector<std::string> lines = std::exchange(at->second, {});
  // Translated when fetched, so the language that counts is the one the player has now.
  for (std::string& line : lines) line = server_.translations.translate(player->language, line);
  return lines;
}

}  // namespace engine
