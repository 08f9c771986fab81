/*
 * Drops a random item onto a single block every 31 seconds while somebody is playing. init
 * registers the block and the callbacks; the pool of items is filled once all packages have
 * loaded, and step draws from it. The callbacks for joining, leaving and stepping share one
 * Clocks, which holds the time passed and the countdown of each player.
 */
#include "default/contracts.h"
#include "soloquarry/soloquarry.h"

namespace soloquarry {
namespace {

using namespace engine;

constexpr Pos kBlock{0, 0, 0}, kItemSpot{0, 1, 0};
constexpr int64_t kSecond = 1'000'000, kWait = 31 * kSecond;

// Things without a description or kept out of the creative inventory are passed over, as are the
// few named here, among them the block itself.
void fill_pool(const Server& server, Soloquarry& soloquarry) {
  static const NameList kForbidden = "air ignore unknown soloquarry:soloquarry";
  for (const ItemDef& def : server.content.items())
    if (!def.name.empty() && !kForbidden.contains(def.name) && !def.description.empty() &&
        def.groups["not_in_creative_inventory"] != 1)
      soloquarry.items.push_back(def.name);
}

HudElement countdown() {
  return {.position_x = 0.5, .position_y = 0.05, .offset_x = -5, .offset_y = -5, .number = 0xFFEE00, .z_index = 1001};
}

struct Clocks {
  int64_t since_drop = 0, since_shown = 0;  // whole microseconds: equal steps never drift
  std::map<std::string, int> huds{};        // the countdown of each player
};

void step(Server& server, const Soloquarry& soloquarry, Clocks& clocks, double dtime) {
  const auto players = server.get_connected_players();
  // With nobody here both clocks stand still, and go on from the same point when someone joins.
  if (players.empty()) return;
  clocks.since_drop += std::llround(dtime * kSecond);
  clocks.since_shown += std::llround(dtime * kSecond);
  if (clocks.since_shown >= kSecond) {
    clocks.since_shown = 0;
    // Whole seconds, rounded down: after 1 s it shows 30, after 1.05 s it would show 29. At 31 s
    // it shows 0, in the same step in which the item falls.
    const int left = int((kWait - clocks.since_drop) / kSecond);
    for (Player* const player : players)
      if (HudElement* const hud = player->hud(clocks.huds[player->name()]))
        hud->text = Translator("soloquarry")("Next item in: @1 s", left);
  }
  if (clocks.since_drop < kWait) return;
  clocks.since_drop = 0;
  if (soloquarry.items.empty()) return;
  server.objects.add_item(kItemSpot, server.random.pick(soloquarry.items));
}

}  // namespace

void init(Server& server) {
  auto& soloquarry = server.packages.add<Soloquarry>();
  ItemDef block{.description = "soloquarry"};
  block.tiles = {"soloquarry.png"};
  // The handler changes nothing and returns no drops, so a blast leaves the block standing.
  block.extensions.get<default_::BlastNode>().on_blast = [](Pos, double) { return std::vector<std::string>(); };
  server.content.register_node("soloquarry:soloquarry", std::move(block));

  // Earlier, the items of packages that load after this one would be absent.
  server.on_packages_loaded([&server, &soloquarry] { fill_pool(server, soloquarry); });
  // Whichever chunk is generated, the block is set again, so a lost one comes back.
  server.on_chunk_generated([&server](Pos, Pos, uint64_t) { server.world.set_node(kBlock, "soloquarry:soloquarry"); });

  const auto place = [](Player& player) {
    player.set_pos(kItemSpot);
    return true;
  };
  server.on_first_join(place);
  server.on_respawn(place);

  // Shared ownership keeps the clocks alive in the callbacks after init has returned.
  const auto clocks = std::make_shared<Clocks>();
  server.on_join(
      [clocks](Player& player, std::optional<int64_t>) { clocks->huds[player.name()] = player.add_hud(countdown()); });
  server.on_leave([clocks](Player& player) { clocks->huds.erase(player.name()); });
  server.on_step([&server, &soloquarry, clocks](double dtime) { step(server, soloquarry, *clocks, dtime); });
}

}  // namespace soloquarry
