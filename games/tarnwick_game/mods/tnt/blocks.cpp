/*
 * Registers each kind of TNT as a resting block and a burning one, and sets what lights them. A
 * torch, fire or a burning trail swaps the block for its burning form, whose node timer then calls
 * tnt.boom. A blast that reaches a resting block skips the burning form and sets it off after a
 * short delay. The names of both forms go into tnt.kinds, by which the explosion code recognises
 * TNT.
 */
#include "default/default.h"
#include "tnt/parts.h"

namespace tnt {
namespace {

using namespace engine;

void play(Server& server, Pos pos, const char* sound) { server.play_sound(sound, {.pos = Vec3(pos), .gain = 1}, true); }

struct Fuses {
  std::set<Pos> pending{};  // TNT that another blast has reached
};

// What both forms share. Textures that the definition leaves empty are named after the block:
// "tnt" gets "tnt_bottom.png" and "tnt_side.png".
ItemDef tnt_block(Server& server, const std::string& short_name, const std::string& top, const TntDef& def) {
  const auto tile = [&](const std::string& given, const char* suffix) {
    return given.empty() ? short_name + suffix : given;
  };
  ItemDef node;
  node.tiles = {Tile(top), tile(def.tiles.bottom, "_bottom.png"), tile(def.tiles.side, "_side.png")};
  node.is_ground_content = false;
  node.sounds = server.packages.get<default_::Default>().node_sound_wood_defaults({});
  return node;
}

void register_burning(Server& server, Tnt& tnt, const std::string& name, const std::string& short_name,
                      const TntDef& def) {
  ItemDef burning = tnt_block(server, short_name, "", def);
  // Replaces the empty top tile that was passed to tnt_block just above.
  burning.tiles[0] = {def.tiles.burning.empty() ? short_name + "_top_burning_animated.png" : def.tiles.burning,
                      {},
                      Animation2D{.length = 1}};
  burning.groups = "falling_node=1 not_in_creative_inventory=1";
  burning.light_source = 5;
  burning.drop = "";
  burning.on_construct = [&server](Pos pos) {
    play(server, pos, "tnt_ignite");
    server.world.timer(pos).start(4);
    server.fall_around(pos);
  };
  // It goes off on its own trail of gunpowder too.
  burning.crushes = [&server](Pos pos, const NodeTable& meta) {
    return !server.hooks.is_protected(pos, meta.texts.get("owner"));
  };
  // The definition is captured by value, because the timer fires long after the registrar has
  // returned.
  burning.on_timer = [&tnt, def](Pos pos, double) {
    tnt.boom(pos, def);
    return false;
  };
  // Having a handler is what matters here: the crater code leaves such nodes standing, so burning
  // TNT outlasts a blast nearby and goes off on its own timer, unless it is close enough to be
  // merged.
  burning.extensions.get<default_::BlastNode>().on_blast = [](Pos, double) { return std::vector<std::string>(); };
  server.content.register_node(":" + name + "_burning", std::move(burning));
  tnt.kinds.insert(name + "_burning");
}

void register_block(Server& server, Tnt& tnt, const std::shared_ptr<Fuses>& fuses, const std::string& name,
                    const std::string& short_name, const TntDef& def) {
  // The owner's name lies in the metadata of this cell and is read again at the explosion, hence a
  // swap instead of a new node. The construct callback is then called by hand to start sound and
  // fuse.
  const auto ignite = [&server, name](Pos pos) {
    server.world.swap_node(pos, Node{name + "_burning"});
    server.content.find(name + "_burning")->on_construct(pos);
  };
  ItemDef block = tnt_block(server, short_name, def.tiles.top.empty() ? short_name + "_top.png" : def.tiles.top, def);
  block.description = def.description;
  block.groups = "dig_immediate=2 mesecon=2 tnt=1 flammable=5";
  // TNT placed by anything but a player gets no owner, and its blast is then checked against
  // protection under an empty name.
  block.after_place_node = [&server](Pos pos, Actor* placer, ItemStack&, const Pointed&) {
    if (placer && placer->is_player()) server.world.meta(pos).set("owner", placer->name());
    return false;
  };
  block.on_punch = [&server, ignite, name](Pos pos, const Node&, Actor* puncher, const Pointed&) {
    if (!lit_by_torch(server, pos, puncher)) return;
    ignite(pos);
    server.packages.get<default_::Default>().log_player_action(puncher, {"ignites", name, "at", pos});
  };
  block.extensions.get<default_::BlastNode>().on_blast = [&server, &tnt, fuses, def](Pos pos, double) {
    // Two blasts within the delay both find this block, but the second insert fails and so starts
    // no second countdown.
    if (fuses->pending.insert(pos).second)
      server.after(0.1, [&server, &tnt, fuses, def, pos] {
        // Erased before the boom, so that TNT set here later can be reached again.
        fuses->pending.erase(pos);
        if (tnt.kinds.contains(server.world.get_node(pos).name)) tnt.boom(pos, def);  // else it went off with another
      });
    return std::vector<std::string>();
  };
  // This reference points into the block and must not be used after the move below.
  auto& fire = block.extensions.get<default_::FireNode>();
  fire.on_burn = ignite;
  fire.on_ignite = [ignite](Pos pos, Actor*) { ignite(pos); };
  server.content.register_node(":" + name, std::move(block));
  tnt.kinds.insert(name);
}

// An empty nodename means whatever stands at the position now. A node's own on_ignite takes
// precedence over the tnt group.
void burn(Server& server, Pos pos, const std::string& nodename) {
  const std::string name = nodename.empty() ? std::string(server.world.get_node(pos).name) : nodename;
  const ItemDef* const def = server.content.find(name);
  if (!def) return;
  const auto* const fire = def->extensions.find<default_::FireNode>();
  if (fire && fire->on_ignite) return fire->on_ignite(pos, nullptr);
  // Blocks from register_block have left through on_ignite with their 4 second fuse. Other nodes
  // of the group get a timer of 1 second here.
  if (!def->groups.has("tnt")) return;
  server.world.swap_node(pos, Node{name + "_burning"});
  play(server, pos, "tnt_ignite");
  server.world.timer(pos).start(1);
}

}  // namespace

bool lit_by_torch(Server& server, Pos pos, Actor* puncher) {
  return puncher && puncher->wielded_item().name() == "default:torch" && !server.hooks.refuses(pos, puncher->name());
}

void add_registrar(Server& server, Tnt& tnt) {
  // One set for all kinds, kept alive by the callbacks that hold it.
  const auto fuses = std::make_shared<Fuses>();
  tnt.burn = [&server](Pos pos, const std::string& nodename) { burn(server, pos, nodename); };
  tnt.register_tnt = [&server, &tnt, fuses](TntDef def) {
    // A bare "big" becomes "tnt:big", while "other:big" stays as it is. The short name is "big" in
    // both cases.
    const size_t colon = def.name.find(':');
    const std::string name = colon == std::string::npos ? "tnt:" + def.name : def.name;
    const std::string short_name = name.substr(name.find(':') + 1);
    // Written as a negation so that NaN is refused as well.
    if (!(def.radius > 0)) throw DefinitionError(server.content.current_package, name, "radius", "must be above 0");
    // With TNT disabled the burning form is still registered, just not the block that players
    // place.
    if (tnt.enabled) register_block(server, tnt, fuses, name, short_name, def);
    register_burning(server, tnt, name, short_name, def);
  };
}

}  // namespace tnt
