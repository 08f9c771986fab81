/*
 * Makes fire as a node that burns, spreads and can be heard. A strike of the flint goes through
 * light, which either calls the target's own on_ignite or puts a basic flame in the air beside it.
 * Basic flames live on a timer while there is something flammable next to them, and permanent ones
 * have no timer. If the settings allow it, two block modifiers let igniters set flames and let
 * basic flames eat what feeds them. The crackling is apart from all this: it is worked out anew
 * for each player from the flames nearby.
 */
#include "default/default.h"
#include "fire/fire.h"

namespace fire {
namespace {

using namespace engine;

constexpr int kFlintUses = 66;

// An enable_fire other than "auto" decides alone. Only with "auto", which is also the default, do
// the kind of game and disable_fire count.
bool is_enabled(const Server& server) {
  const std::string setting = server.settings.get("enable_fire").value_or("auto");
  if (setting != "auto") return is_yes(setting);
  return server.is_single_player() && !server.settings.get_bool("disable_fire", false);
}

// Holds what both flames share. The callers add what differs, so a change here reaches the basic
// and the permanent flame alike.
ItemDef flame(Server& server, const std::string& description) {
  ItemDef def{.description = description,
              .inventory_image = "fire_basic_flame.png",
              .groups = "igniter=2 dig_immediate=3 fire=1"};
  def.drawtype = DrawType::firelike;
  def.tiles = {{"fire_basic_flame_animated.png", {}, Animation2D{.length = 1}}};
  def.paramtype = ParamType::light;
  def.sunlight_propagates = true;
  def.light_source = 13;
  def.walkable = false;
  def.buildable_to = def.floodable = true;
  def.damage_per_second = 4;
  def.drop = "";
  def.on_flood = [&server](Pos pos, const Node&, const Node& liquid) {
    // A liquid that is itself an igniter, such as lava, puts the flame out without the hiss.
    if (server.content.group(liquid.name, "igniter") == 0)
      server.play_sound("fire_extinguish_flame", {.pos = Vec3(pos), .gain = 0.15, .max_hear_distance = 16}, true);
    return false;
  };
  return def;
}

void register_flames(Server& server, const Translator& t) {
  ItemDef basic = flame(server, t("Fire"));
  basic.groups.set("not_in_creative_inventory", 1);
  // The random start keeps flames that were lit together from all going out at the same moment.
  basic.on_construct = [&server](Pos pos) { server.world.timer(pos).start(double(server.random(30, 60))); };
  basic.on_timer = [&server](Pos pos, double) {
    // Returning true lets the timer run again, so the flame stays as long as it finds fuel within
    // one node. Without fuel it removes itself.
    if (server.world.nearest_node(pos, 1, "group:flammable")) return true;
    server.world.remove_node(pos);
    return false;
  };
  server.content.register_node("fire:basic_flame", std::move(basic));
  server.content.register_node("fire:permanent_flame", flame(server, t("Permanent Fire")));
}

/// Lights what is pointed at. False when it isn't the user's to light: no wear then.
bool light(Server& server, Actor* user, const Pointed& pointed) {
  // A strike at nothing still counts as a use, so it wears the tool.
  if (!pointed.is_node()) return true;
  const ItemDef* const def = server.world.def(pointed.under);
  if (!def) return false;
  const std::string name = default_::name_of(user);
  if (server.hooks.refuses(pointed.under, name)) return false;
  // A node with its own on_ignite decides for itself what happens, and its flammable group is then
  // not looked at. Coal relies on this to get a permanent flame.
  if (const auto* const own = def->extensions.find<default_::FireNode>(); own && own->on_ignite) {
    own->on_ignite(pointed.under, user);
  } else if (def->groups["flammable"] >= 1 && server.world.get_node(pointed.above).name == "air") {
    // The flame goes into a second cell that may belong to someone else, so that cell is asked
    // about as well. This is done only when a flame would really be placed.
    if (server.hooks.refuses(pointed.above, name)) return false;
    server.world.set_node(pointed.above, "fire:basic_flame");
  }
  return true;
}

std::optional<ItemStack> strike(Server& server, ItemStack stack, Actor* user, const Pointed& pointed) {
  // The sound comes from the node face struck, else from the user, else from the origin when there
  // is no user.
  const Vec3 at = pointed.is_node() ? Vec3(pointed.above) : user ? user->pos() : Vec3();
  server.play_sound("fire_flint_and_steel", {.pos = at, .gain = 0.2, .max_hear_distance = 8}, true);
  // The order matters: light does its work first, and creative mode then merely spares the tool.
  // The empty result means that there is no changed stack to hand back.
  if (!light(server, user, pointed) || server.hooks.is_creative(default_::name_of(user))) return {};
  stack.add_wear_by_uses(server.content, kFlintUses);
  if (stack.empty()) server.play_sound("default_tool_breaks", {.pos = at, .gain = 0.5}, true);
  return stack;
}

void register_flint(Server& server, const Translator& t) {
  server.content.register_tool("fire:flint_and_steel",
                               {.description = t("Flint and Steel"),
                                .inventory_image = "fire_flint_steel.png",
                                .sound = {.breaks = Sound{"default_tool_breaks"}},
                                .on_use = [&server](ItemStack stack, Actor* user, const Pointed& pointed) {
                                  return strike(server, std::move(stack), user, pointed);
                                }});
  server.hooks.register_craft(shaped("fire:flint_and_steel", "default:flint default:steel_ingot"));
}

/// Coal doesn't burn away: it keeps a flame on top.
void let_coal_burn(Server& server) {
  server.content.override_item("default:coalblock", [&](ItemDef& def) {
    // The flame is placed only into air, so striking coal under stone or under an existing flame
    // changes nothing.
    def.extensions.get<default_::FireNode>().on_ignite = [&server](Pos pos, Actor*) {
      if (server.world.get_node(up(pos)).name == "air") server.world.set_node(up(pos), "fire:permanent_flame");
    };
    // The permanent flame has no timer to end it, so without this it would hang in the air after
    // its coal is gone.
    def.after_destruct = [&server](Pos pos, const Node&) {
      if (server.world.get_node(up(pos)).name == "fire:permanent_flame") server.world.remove_node(up(pos));
    };
  });
}

void burn_beside(Server& server, Pos flame) {
  // The modifier reports the flame and not the fuel, so the fuel has to be searched for here. None
  // may be left by now.
  const auto pos = server.world.nearest_node(flame, 1, "group:flammable");
  if (!pos) return;
  const ItemDef* const def = server.world.def(*pos);
  const auto* const own = def ? def->extensions.find<default_::FireNode>() : nullptr;
  // A node's own on_burn replaces the plain removal altogether, including the fall_around below.
  if (own && own->on_burn) return own->on_burn(*pos);
  server.world.remove_node(*pos);
  server.fall_around(*pos);
}

void let_fire_spread(Server& server) {
  // Sets new flames but consumes nothing. Both flames carry the igniter group, so a permanent
  // flame can start a fire as well.
  server.content.register_block_modifier({
      .label = "Ignite flame",
      .nodenames = "group:flammable",
      .neighbors = "group:igniter",
      .interval = 7,
      .chance = 12,
      .catch_up = false,
      .action =
          [&server](Pos pos, const Node&) {
            if (const auto air = server.world.nearest_node(pos, 1, "air"))
              server.world.set_node(*air, "fire:basic_flame");
          },
  });
  // Consumes the fuel, and only basic flames do it. Once no fuel is left beside a flame, its timer
  // puts it out.
  server.content.register_block_modifier({
      .label = "Remove flammable nodes",
      .nodenames = "fire:basic_flame",
      .neighbors = "group:flammable",
      .interval = 5,
      .chance = 18,
      .catch_up = false,
      .action = [&server](Pos pos, const Node&) { burn_beside(server, pos); },
  });
}

using Crackling = std::map<std::string, SoundHandle>;  // by player name

// Plays one looping sound per player for all flames within eight nodes, and not one per flame. The
// old loop is stopped and its handle taken out of the map first; otherwise loops would pile up, or
// go on after the last flame is gone.
void crackle(Server& server, Crackling& sounds, Player& player) {
  if (const auto last = sounds.extract(player.name()); !last.empty()) server.stop_sound(last.mapped());
  const Vec3 reach{8, 8, 8};
  const auto flames =
      server.world.nodes_in_area(player.pos() - reach, player.pos() + reach, "fire:basic_flame fire:permanent_flame")
          .positions;
  if (flames.empty()) return;
  // Finds the box around the flames; the sound is placed in its middle, which may be a spot
  // without a flame.
  Pos low = flames[0], high = flames[0];
  for (const Pos flame : flames)
    for (int axis = 0; axis < 3; ++axis) {
      low[axis] = std::min(low[axis], flame[axis]);
      high[axis] = std::max(high[axis], flame[axis]);
    }
  // The gain grows with the number of flames up to 0.18: four give 0.06 × 1.5 = 0.09, and from
  // sixteen on the cap holds.
  const double gain = std::min(0.06 * (1 + 0.125 * double(flames.size())), 0.18);
  const auto handle = server.play_sound("fire_fire", {.pos = (Vec3(low) + Vec3(high)) / 2,
                                                      .to_player = player.name(),
                                                      .gain = gain,
                                                      .max_hear_distance = 32,
                                                      .loop = true});
  if (handle) sounds[player.name()] = *handle;
}

void add_flame_sound(Server& server, Fire& fire) {
  // Shared by the slot and the leave callback, both of which outlive this function, so that they
  // work on the same handles.
  const auto sounds = std::make_shared<Crackling>();
  fire.update_player_sound = [&server, sounds](Player& player) { crackle(server, *sounds, player); };
  server.on_step([&server, &fire, timer = 0.0](double dtime) mutable {
    // Steps are summed up until three seconds have passed, so the area search for each player
    // doesn't run on every step.
    if ((timer += dtime) < 3) return;
    timer = 0;
    for (Player* const player : server.get_connected_players()) fire.update_player_sound(*player);
  });
  // Drops the handle along with the sound, so the map keeps no entries for players who are gone.
  server.on_leave([&server, sounds](Player& player) {
    if (const auto last = sounds->extract(player.name()); !last.empty()) server.stop_sound(last.mapped());
  });
}

}  // namespace

void init(Server& server) {
  auto& fire = server.packages.add<Fire>();
  const Translator t("fire");
  register_flames(server, t);
  register_flint(server, t);
  let_coal_burn(server);
  // With the setting off, update_player_sound stays an empty slot, so whoever calls it must check
  // it first.
  if (server.settings.get_bool("flame_sound", true)) add_flame_sound(server, fire);
  if (is_enabled(server)) let_fire_spread(server);
}

}  // namespace fire
