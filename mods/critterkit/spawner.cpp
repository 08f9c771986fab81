/*
 * Provides a node that spawns mobs by a line of text which players type into its form. construct()
 * puts the form and a default command into the node's metadata, receive() checks a submitted line
 * with read_order() and stores the text, and run(), called by the block modifier, parses the
 * stored text again before it looks for a place. The metadata is thus the state that links the
 * two. The callbacks hold copies of Spawner, which refer to the server and must not outlive it.
 */
#include <algorithm>

#include "critterkit/critterkit.h"
#include "default/default.h"

namespace critterkit {

using namespace engine;

namespace {

/// A spawner's line: `NAME MIN_LIGHT MAX_LIGHT AMOUNT PLAYER_DISTANCE Y_OFFSET`.
struct Order {
  std::string name;
  double min_light = 0, max_light = 0, amount = 0, player_distance = 0;
  double y_offset = 0;
};

std::optional<Order> read_order(const Critterkit& kit, std::string_view line) {
  const NameList words(line);
  const auto number = [&](size_t i) { return i < words.size() ? parse_number(words[i]) : std::nullopt; };
  const auto within = [](const std::optional<double>& n, double most) { return n && *n >= 0 && *n <= most; };
  const auto low = number(1), high = number(2), amount = number(3), near = number(4);
  // An offset that is missing or no number counts as 0, while the four numbers before it must
  // parse and lie in range.
  const double offset = number(5).value_or(0);
  // spawn() enters a kind's name here when it registers a rule; a kind without an entry is
  // refused.
  if (words.empty() || !kit.spawning_mobs.contains(words[0])) return {};
  if (!within(low, 15) || !within(high, 15) || !within(amount, 10) || !within(near, 20)) return {};
  if (offset <= -10 || offset >= 10) return {};
  return Order{words[0], *low, *high, *amount, *near, offset};
}

struct Spawner {
  Server& server;
  Translator t{"critterkit"};

  void construct(Pos pos) const {
    NodeMeta& meta = server.world.meta(pos);
    const std::string words = t("(mob name) (min light) (max light) (amount) (player distance) (Y offset)");
    meta.set("form", Form()
                         .size(10, 3.5)
                         .label(0.15, 0.5, words)
                         .field(1, 2.5, 8.5, 0.8, "text", t("Command:"), meta_text("command"))
                         .text());
    meta.set("infotext", t("Spawner Not Active (enter settings)"));
    // The amount, the third number, is 0, so run() leaves early until somebody enters another
    // line.
    meta.set("command", "critterkit_animal:pumba 10 15 0 0 0");
  }

  void receive(Pos pos, const Fields& fields, const Player& sender) const {
    const auto text = fields.find("text");
    if (text == fields.end() || text->second.empty() || server.hooks.refuses(pos, sender.name())) return;
    const auto order = read_order(server.packages.get<Critterkit>(), text->second);
    if (order) {
      NodeMeta& meta = server.world.meta(pos);
      // A line that fails doesn't get here, so the old command and infotext stay in force.
      meta.set("command", text->second);
      meta.set("infotext", t("Spawner Active (@1)", order->name));
      return;
    }
    server.chat_to(sender.name(), t("Mob Spawner settings failed!"));
    server.chat_to(sender.name(), t("Syntax: “name min_light[0-14] max_light[0-14] max_mobs_in_area[0 to disable] "
                                    "player_distance[1-20] y_offset[-10 to 10]”"));
  }

  void run(Pos pos, int objects_around) const {
    const auto& kit = server.packages.get<Critterkit>();
    const NodeMeta* const meta = server.world.find_meta(pos);
    const auto order = read_order(kit, meta ? meta->get("command") : "");
    const Mob* const kind = order ? find_kind(server.content, order->name) : nullptr;
    if (!kind || order->amount == 0 || objects_around >= kit.max_objects_per_block) return;
    const auto near = server.objects.objects_near(pos, 9);
    const auto kin = std::ranges::count(near, order->name, [](const ObjectRef& one) { return one.entity_name(); });
    // A fractional amount rounds up in effect: with 2.5, two mobs nearby still let a third come,
    // and three stop it.
    if (double(kin) >= order->amount) return;
    const auto is_here = [&](const Player* player) { return distance(player->pos(), pos) <= order->player_distance; };
    // A player_distance of 0 drops the condition that somebody is near.
    if (order->player_distance > 0 && std::ranges::none_of(server.get_connected_players(), is_here)) return;

    const Vec3 middle = pos + Vec3{0, order->y_offset, 0};
    // The search covers a flat layer, 5 nodes to each side, at the height that the offset gives,
    // and takes the nodes listed in the kind's fly_in.
    const auto cells = server.world.nodes_in_area(middle - Vec3{5, 0, 5}, middle + Vec3{5, 0, 5}, kind->fly_in);
    if (cells.positions.empty()) return;
    const Pos at = server.random.pick(cells.positions);
    const int light = server.world.light_at(at);
    // Light is tested at the picked cell alone; if it fails, no other cell is tried in this run.
    if (light >= order->min_light && light <= order->max_light)
      server.objects.add_entity(at + Vec3{0, 0.5, 0}, order->name);
  }
};

}  // namespace

void register_spawner(Server& server) {
  const Spawner spawner{server};
  ItemDef def{.description = spawner.t("Mob Spawner"), .groups = "cracky=1 pickaxey=3"};
  def.drawtype = DrawType::glasslike;
  def.tiles = {"mob_spawner.png"};
  def.paramtype = ParamType::light;
  def.is_ground_content = false;
  def.sounds = server.packages.get<default_::Default>().node_sound_stone_defaults({});
  def.on_construct = [spawner](Pos pos) { spawner.construct(pos); };
  def.on_receive_fields = [spawner](Pos pos, const std::string&, const Fields& fields, Player& sender) {
    spawner.receive(pos, fields, sender);
  };
  server.content.register_node("critterkit:spawner", std::move(def));
  server.content.register_block_modifier(
      {.label = "Mob spawner node",
       .nodenames = "critterkit:spawner",
       .interval = 10,
       .chance = 4,
       .catch_up = false,
       .action = [spawner](Pos pos, const Node&, int, int around) { spawner.run(pos, around); }});
}

}  // namespace critterkit
