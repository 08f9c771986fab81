/*
 * Registers chests as pairs of nodes, closed and open, and keeps track of who looks into which. A
 * right-click opens the lid, notes the player in open_chests and shows the form after kLidTime;
 * leaving the form, answering another one or leaving the game closes it through chest_lid_close.
 * The lid falls once nobody else looks in. Plain and locked chests share this path and differ in
 * who may open, dig or move items and in what a blast does. register_chests must fill the
 * functions in default_.chest before the chests are used.
 */
#include "default/parts.h"

namespace default_ {
namespace {

// Four rows of eight, as in the form.
constexpr int kSlots = 32;
// Seconds between the lid's start and the form, and again between the last look and the lid's
// fall.
constexpr double kLidTime = 0.2;

struct ChestRow {
  std::string_view name, description, front;
  bool locked;
};
constexpr ChestRow kChests[] = {
    {"default:chest", "Chest", "default_chest_front.png", false},
    {"default:chest_locked", "Locked Chest", "default_chest_lock.png", true},
};

std::string chest_form(const Default& default_, Pos pos) {
  // The form is shown to a player by name rather than kept in the node, so its lists must name the
  // node by position.
  const std::string here = engine::node_address(pos);
  Form form;
  form.size(8, 9)
      .list(here, "main", 0, 0.3, 8, 4)
      .list("current_player", "main", 0, 4.85, 8, 1)
      .list("current_player", "main", 0, 6.08, 8, 3, 8)
      .listring(here, "main")
      .listring("current_player", "main")
      .add(default_.get_hotbar_bg(0, 4.85));
  return form;
}

bool lid_obstructed(Server& server, Pos pos) {
  const ItemDef* const above = server.world.def(up(pos));
  // A node without a definition counts as an obstacle, so the lid stays down when in doubt.
  if (!above) return true;
  switch (above->drawtype) {
    case engine::DrawType::airlike:
    case engine::DrawType::signlike:
    case engine::DrawType::torchlike:
      return false;
    default:
      // A nodebox fixed to a wall, such as a wall sign, leaves the lid free; any other nodebox and
      // the remaining shapes block it.
      return above->drawtype != engine::DrawType::nodebox || above->paramtype2 != engine::ParamType2::wallmounted;
  }
}

// Goes through the players' entries, so whoever is closing must be taken out first or would count
// as still looking.
bool looked_into(const Chests& chests, Pos pos) {
  return std::any_of(chests.open_chests.begin(), chests.open_chests.end(),
                     [&](const auto& entry) { return entry.second.pos == pos; });
}

void play_lid(Server& server, const std::string& sound, Pos pos) {
  server.play_sound(sound, {.pos = pos, .gain = 0.3, .max_hear_distance = 10}, true);
}

void open_chest(Server& server, Default& default_, Pos pos, Player& player, const std::string& sound_open,
                const Chests::Open& opening) {
  const std::string name = player.name();
  Chests& chests = default_.chest;
  // A player has one entry. Without this, opening a second chest would overwrite it and nothing
  // would close the first lid.
  if (chests.open_chests.contains(name)) chests.chest_lid_close(name);
  play_lid(server, sound_open, pos);
  // Under an obstacle the lid stays down, but sound and form come all the same. swap_node changes
  // the name and keeps the metadata, and with it the contents; param2 keeps the direction.
  if (!chests.chest_lid_obstructed(pos))
    server.world.swap_node(pos, Node{opening.swap + "_open", 0, server.world.get_node(pos).param2});
  // The player is looked up again by name, as they may have left during the delay.
  server.after(kLidTime, [&server, &default_, pos, name] {
    if (Player* const there = server.get_player_by_name(name))
      server.show_form(*there, "default:chest", default_.chest.get_chest_form(pos));
  });
  // Set at once, not after the delay. If the same player opens the same chest again, the closing
  // started above finds this entry when its time comes and leaves the lid up.
  chests.open_chests[name] = opening;
}

// Returns true if the lid stays up because someone else looks in, and false if there was no entry
// or the closing has been scheduled.
bool close_lid(Server& server, Default& default_, const std::string& player_name) {
  Chests& chests = default_.chest;
  // Takes the entry out while reading it, so looked_into below sees just the others.
  const auto entry = chests.open_chests.extract(player_name);
  if (entry.empty()) return false;
  const Chests::Open open = entry.mapped();
  if (looked_into(chests, open.pos)) return true;
  server.after(kLidTime, [&server, &chests, open] {
    const Node node = server.world.get_node(open.pos);
    // Things may have changed during the delay: the chest is gone, it never opened because of an
    // obstacle, or someone has looked in since. In these cases neither node nor sound follows.
    if (node.name != open.swap + "_open" || looked_into(chests, open.pos)) return;
    server.world.swap_node(open.pos, Node{open.swap, 0, node.param2});
    play_lid(server, open.sound, open.pos);
  });
  return false;
}

engine::Slot<std::optional<ItemStack>(Pos, const Node&, Actor*, ItemStack, const Pointed&)> opener(
    Server& server, Default& default_, const std::string& name, const ChestDef& chest) {
  // Copies the strings and the lock flag, because the ChestDef is used up during registration
  // while this runs at each click.
  return [&server, &default_, name, sound_open = chest.sound_open, sound_close = chest.sound_close,
          locked = chest.protected_](Pos pos, const Node&, Actor* clicker, ItemStack,
                                     const Pointed&) -> std::optional<ItemStack> {
    Player* const player = engine::as_player(clicker);
    // Someone without access to a locked chest gets no form and no message from here.
    if (!player || (locked && !default_.can_interact_with_node(player, pos))) return {};
    open_chest(server, default_, pos, *player, sound_open, {pos, sound_close, name});
    return {};
  };
}

void make_plain(Server& server, Default& default_, ItemDef& def, const std::string& name) {
  def.on_construct = [&server, &default_](Pos pos) {
    server.world.meta(pos).set("infotext", default_.get_translator("Chest"));
    server.world.meta(pos).inventory().set_size("main", kSlots);
  };
  // A chest with contents can't be dug, so nothing in it is lost that way.
  def.can_dig = [&server](Pos pos, Actor*) { return server.world.meta(pos).inventory().is_empty("main"); };
  def.extensions.get<BlastNode>().on_blast = [&server, &default_, name](Pos pos, double) {
    // Contents first, then the chest, and the node is removed last, since the inventory goes with
    // it.
    std::vector<std::string> drops;
    default_.get_inventory_drops(pos, "main", drops);
    drops.push_back(name);
    server.world.remove_node(pos);
    return drops;
  };
}

void use_key(Server& server, Default& default_, Pos pos, Player& player) {
  const std::string secret = key_secret(player.wielded_item());
  // An item without a secret is turned away first; otherwise it would match a chest that has none
  // yet.
  if (secret.empty() || secret != server.world.meta(pos).get("key_lock_secret")) return;
  // The key shows the form without lifting the lid or making an entry in open_chests.
  server.show_form(player, "default:chest_locked", default_.chest.get_chest_form(pos));
}

void make_locked(Server& server, Default& default_, ItemDef& def) {
  def.on_construct = [&server, &default_](Pos pos) {
    auto& meta = server.world.meta(pos);
    meta.set("infotext", default_.get_translator("Locked Chest"));
    // The placer isn't known at this point; after_place_node fills in owner and infotext.
    meta.set("owner", "");
    meta.inventory().set_size("main", kSlots);
  };
  def.after_place_node = [&server, &default_](Pos pos, Actor* placer, ItemStack&, const Pointed&) {
    auto& meta = server.world.meta(pos);
    meta.set("owner", name_of(placer));
    meta.set("infotext", default_.get_translator("Locked Chest (owned by @1)", name_of(placer)));
    return false;
  };
  def.can_dig = [&server, &default_](Pos pos, Actor* digger) {
    return server.world.meta(pos).inventory().is_empty("main") && default_.can_interact_with_node(digger, pos);
  };
  // These three return how many items may move, and 0 for a player without access. Opening the
  // form is checked separately, so a form that is already up gives no right to the contents.
  def.allow_move = [&default_](Pos pos, const std::string&, int, const std::string&, int, int count, Actor* player) {
    return default_.can_interact_with_node(player, pos) ? count : 0;
  };
  def.allow_put =
      def.allow_take = [&default_](Pos pos, const std::string&, int, const ItemStack& stack, Actor* player) {
        return default_.can_interact_with_node(player, pos) ? stack.count() : 0;
      };
  // Drops nothing and removes nothing, so a blast leaves a locked chest standing with its
  // contents.
  def.extensions.get<BlastNode>().on_blast = [](Pos, double) { return std::vector<std::string>(); };
  auto& keys = def.extensions.get<KeyNode>();
  keys.on_key_use = [&server, &default_](Pos pos, Player& player) { use_key(server, default_, pos, player); };
  keys.on_skeleton_key_use = [&server, &default_](Pos pos, Player& player, const std::string& newsecret) {
    const auto& t = default_.get_translator;
    return bind_key(server, pos, player, newsecret, t("You do not own this chest."), t("a locked chest"));
  };
}

ItemDef open_twin(ItemDef def, const std::string& closed_name) {
  def.drawtype = engine::DrawType::mesh;
  def.mesh = "chest_open.obj";
  // Tiles that leave culling unset get true; a value given by the caller stays.
  for (engine::Tile& tile : def.tiles) tile.backface_culling = tile.backface_culling.value_or(true);
  // The open node is a passing state: it yields the closed chest, is hidden from the creative
  // inventory, and can be neither dug nor blasted.
  def.drop = closed_name;
  def.groups.set("not_in_creative_inventory", 1);
  def.selection_box = engine::fixed_box(sixteenths(-8, -8, -8, 8, 3, 8));
  def.can_dig = [](Pos, Actor*) { return false; };
  def.extensions.get<BlastNode>().on_blast = [](Pos, double) { return std::vector<std::string>(); };
  return def;
}

/// The plain cube shows the given faces: top, bottom, mirrored side, side, back, front.
ItemDef closed_twin(ItemDef def) {
  const auto given = def.tiles;
  const engine::Tile mirrored(given[2].name + "^[transformFX");
  // The mesh of the open chest uses the six tiles as given, the cube needs another order. For the
  // plain chest, front is given[4] and moves to the last place, while given[5], the inside, isn't
  // shown on the cube.
  def.tiles = {given[0], given[1], mirrored, given[3], given[2], given[4]};
  return def;
}

/// Chests of older worlds keep their things in a list of another name.
void upgrade(Server& server, Pos pos) {
  auto& meta = server.world.meta(pos);
  // The form comes from the right-click now, so the one stored in the node is cleared.
  meta.set("form", "");
  auto& inventory = meta.inventory();
  // Without the old list there is nothing to move, and "main" must not be touched.
  if (!inventory.has_list("default:chest")) return;
  // "main" gets its size before the contents are copied, and the old list is given up after that.
  inventory.set_size("main", kSlots);
  inventory.set_list("main", inventory.get_list("default:chest"));
  inventory.set_size("default:chest", 0);
}

void register_load_modifiers(Server& server, const std::string& prefixed_name, const std::string& name) {
  // For "default:chest" the modifier is called "default:upgrade_chest_v2". Chests registered under
  // other names have no old list to bring over.
  if (name == "default:chest" || name == "default:chest_locked")
    server.content.register_load_modifier({
        .label = "update chests to opening chests",
        .name = "default:upgrade_" + name.substr(name.find(':') + 1) + "_v2",
        .nodenames = name,
        .action = [&server](Pos pos, const Node&, double) { upgrade(server, pos); },
    });
  const size_t colon = name.find(':');
  // open_chests lives in memory alone, so a lid that was up when the world was saved has nobody to
  // close it. Hence this runs at each load. ":mod:box" gives the name ":mod:close_box_open".
  server.content.register_load_modifier({
      .label = "close opened chests on load",
      .name = (prefixed_name.starts_with(':') ? ":" : "") + name.substr(0, colon) + ":close_" + name.substr(colon + 1) +
              "_open",
      .nodenames = name + "_open",
      .every_load = true,
      .action =
          [&server, name](Pos pos, const Node& node, double) {
            server.world.swap_node(pos, Node{name, 0, node.param2});
          },
  });
}

void register_chest(Server& server, Default& default_, const std::string& prefixed_name, ChestDef chest) {
  // A leading colon belongs to the registration call and not to the node's name, so it is cut off
  // where nodes are compared or swapped.
  const std::string name = prefixed_name.substr(prefixed_name.starts_with(':') ? 1 : 0);
  // closed_twin reads tiles by index and relies on this check.
  if (chest.node.tiles.size() != 6)
    throw engine::DefinitionError(server.content.current_package, name, "tiles", "must be six textures");
  ItemDef& def = chest.node;
  def.paramtype = engine::ParamType::light;
  def.paramtype2 = engine::ParamType2::facedir;
  def.is_ground_content = false;
  def.on_rightclick = opener(server, default_, name, chest);
  if (chest.protected_)
    make_locked(server, default_, def);
  else
    make_plain(server, default_, def, name);
  // Set before the twins are made, so both carry the loggers as well as the right-click.
  default_.set_inventory_action_loggers(def, "chest");
  // closed_twin works on a copy; the definition is moved away in the next line, so this order must
  // stay.
  server.content.register_node(prefixed_name, closed_twin(def));
  server.content.register_node(prefixed_name + "_open", open_twin(std::move(def), name));
  register_load_modifiers(server, prefixed_name, name);
}

/// Whoever answers another form has turned away from the chest.
bool form_submitted(Default& default_, Player& player, const std::string& form_name, const engine::Fields& fields) {
  const bool open = default_.chest.open_chests.contains(player.name());
  if (!open) return false;
  // The other form's answer still goes on to its own handler, hence false.
  if (form_name != "default:chest") return default_.chest.chest_lid_close(player.name()), false;
  // An answer without "quit" leaves the form open, so the entry stays.
  if (!fields.contains("quit")) return false;
  default_.chest.chest_lid_close(player.name());
  return true;
}

}  // namespace

// Gives the owner what a key needs: secret, description and owner. Anyone else is recorded as a
// violation, told the refusal and gets no answer.
std::optional<SkeletonKeyAnswer> bind_key(Server& server, Pos pos, const Player& player, const std::string& newsecret,
                                          const std::string& refusal, const std::string& description) {
  auto& meta = server.world.meta(pos);
  const std::string owner = meta.get("owner");
  if (owner != player.name()) {
    server.hooks.record_violation(pos, player.name());
    server.chat_to(player.name(), refusal);
    return {};
  }
  // The new secret is used just for a lock that has none. Later keys receive the stored one, so
  // keys made earlier go on fitting.
  if (meta.get("key_lock_secret").empty()) meta.set("key_lock_secret", newsecret);
  return SkeletonKeyAnswer{meta.get("key_lock_secret"), description, owner};
}

void register_chests(Server& server, Default& default_) {
  Chests& chests = default_.chest;
  // Filled in before the loop below, which registers the game's own chests through the same
  // function.
  chests.register_chest = [&server, &default_](const std::string& prefixed_name, ChestDef chest) {
    register_chest(server, default_, prefixed_name, std::move(chest));
  };
  chests.get_chest_form = [&default_](Pos pos) { return chest_form(default_, pos); };
  chests.chest_lid_obstructed = [&server](Pos pos) { return lid_obstructed(server, pos); };
  chests.chest_lid_close = [&server, &default_](const std::string& name) { return close_lid(server, default_, name); };
  server.on_form_submitted([&default_](Player& player, const std::string& form_name, const engine::Fields& fields) {
    return form_submitted(default_, player, form_name, fields);
  });
  // A player who leaves sends no answer to the form, so the entry must be removed here or the lid
  // would stay up.
  server.on_leave([&chests](Player& player) {
    if (chests.open_chests.contains(player.name())) chests.chest_lid_close(player.name());
  });

  for (const ChestRow& row : kChests) {
    ChestDef chest{.node = {.description = default_.get_translator(row.description),
                            .groups = "choppy=2 oddly_breakable_by_hand=2"},
                   .sound_open = "default_chest_open",
                   .sound_close = "default_chest_close",
                   .protected_ = row.locked};
    chest.node.tiles = {"default_chest_top.png",  "default_chest_top.png", "default_chest_side.png",
                        "default_chest_side.png", std::string(row.front),  "default_chest_inside.png"};
    chest.node.sounds = default_.node_sound_wood_defaults({});
    chests.register_chest(std::string(row.name), std::move(chest));
    server.hooks.register_craft(engine::fuel(row.name, 30));
  }
  // Eight wood around the middle M: "-" leaves it empty for the plain chest, and a steel ingot
  // there makes the locked one.
  const std::string ring =
      "group:wood group:wood group:wood / group:wood M group:wood / group:wood group:wood group:wood";
  server.hooks.register_craft(engine::shaped("default:chest", engine::replace_all(ring, "M", "-")));
  server.hooks.register_craft(
      engine::shaped("default:chest_locked", engine::replace_all(ring, "M", "default:steel_ingot")));
  // A finished chest can also be turned into a locked one by adding an ingot.
  server.hooks.register_craft(engine::shapeless("default:chest_locked", "default:chest default:steel_ingot"));
}

}  // namespace default_
