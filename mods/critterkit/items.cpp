/*
 * Registers the mod's items, nodes and recipes. Plain items are rows of a table that
 * register_items walks through, while food, fences, vines and the reset stick have functions of
 * their own. craft adds recipes and fuel for them, and add_eatable changes an item that must
 * already be registered. The vines work through the HearingNode extension, and the reset stick
 * remembers in Critterkit::dressing which mob a player's open form is for, until the form is done
 * or the player leaves.
 */
#include "critterkit/critterkit.h"
#include "default/default.h"

namespace critterkit {

using namespace engine;

namespace {

const Translator t("critterkit");

// One row of the table below. The name has no prefix, as register_items adds it, and a burntime of
// 0 means that the item is no fuel.
struct Item {
  std::string_view name, description, image, groups;
  double burntime;
  std::string_view recipe;
  bool is_tool = false;
};
// In the recipes a space parts cells, a slash parts rows and a dash leaves a cell empty. Unlike
// the names of the rows, the ingredients carry their full prefix.
constexpr Item kItems[] = {
    {"leather", "Leather", "critterkit_leather.png", "flammable=2 leather=1", 4, ""},
    {"lasso", "Lasso (right-click animal to put in inventory)", "critterkit_magic_lasso.png", "flammable=2", 7,
     "farming:string - farming:string / - default:diamond - / farming:string - farming:string", true},
    {"net", "Net (right-click animal to put in inventory)", "critterkit_net.png", "flammable=2", 8,
     "default:stick - default:stick / default:stick - default:stick / farming:string default:stick farming:string",
     true},
    {"shears", "Steel Shears (right-click to shear)", "critterkit_shears.png", "flammable=2", 0,
     "- default:steel_ingot - / - default:stick default:steel_ingot", true},
    {"protector", "Mob Protection Rune", "critterkit_protector.png", "flammable=2", 0,
     "default:stone default:stone default:stone / default:stone default:goldblock default:stone / "
     "default:stone default:stone default:stone"},
    {"protector2", "Mob Protection Rune (Level 2)", "critterkit_protector2.png", "flammable=2", 0,
     "critterkit:protector default:mese_crystal critterkit:protector / "
     "default:mese_crystal default:diamondblock default:mese_crystal / "
     "critterkit:protector default:mese_crystal critterkit:protector"},
    {"saddle", "Saddle", "critterkit_saddle.png", "flammable=2 saddle=1", 7,
     "group:leather group:leather group:leather / group:leather default:steel_ingot group:leather / "
     "group:leather default:steel_ingot group:leather"},
};

// Takes the name without the prefix. An empty recipe or a burntime of 0 skips that half, so a
// caller can add only a recipe or only fuel.
void craft(Server& server, std::string_view name, std::string_view recipe, double burntime, int count = 1) {
  const std::string item = "critterkit:" + std::string(name);
  // The count is written after the name, so a count of 12 for fence_top asks for
  // "critterkit:fence_top 12".
  if (!recipe.empty()) server.hooks.register_craft(shaped(item + " " + std::to_string(count), recipe));
  if (burntime > 0) server.hooks.register_craft(fuel(item, burntime));
}

void register_food(Server& server, const default_::Default& game) {
  Content& content = server.content;
  const auto meat = [&](const char* name, const char* text, const char* image, const char* group, int hp) {
    content.register_craft_item(
        name, {.description = t(text), .inventory_image = image, .groups = group, .on_use = server.eat(hp)});
    // Has to follow the registration, because add_eatable does nothing for an item it can't find.
    // The same hp goes to eating and to the group, so the two agree.
    add_eatable(server, name, hp);
  };
  meat("critterkit:meat_raw", "Raw Meat", "critterkit_meat_raw.png", "food_meat_raw=1", 3);
  meat("critterkit:meat", "Meat", "critterkit_meat.png", "food_meat=1", 8);
  server.hooks.register_craft(cooking("critterkit:meat", "critterkit:meat_raw", 5));
  // The cooked and the raw block differ only in name, texture, description and ingredient, so one
  // body makes both.
  for (const bool raw : {false, true}) {
    const std::string name = raw ? "critterkit:meatblock_raw" : "critterkit:meatblock";
    const std::string image = raw ? "critterkit_meat_raw_" : "critterkit_meat_";
    ItemDef def{.description = t(raw ? "Raw Meat Block" : "Meat Block"),
                .groups = "choppy=1 oddly_breakable_by_hand=1 axey=1 handy=1"};
    def.on_use = server.eat(20);
    def.tiles = {image + "top.png", image + "bottom.png", image + "side.png"};
    def.paramtype2 = ParamType2::facedir;
    def.is_ground_content = false;
    def.sounds = game.node_sound_dirt_defaults({});
    content.register_node(name, std::move(def));
    add_eatable(server, name, 20);
    // Three cells make a row and three rows the recipe, so nine pieces go into a block. The cells
    // ask for a group, so other items in that group serve as well. The row is built from cell,
    // which must therefore be declared first.
    const std::string cell = raw ? "group:food_meat_raw" : "group:food_meat", row = cell + ' ' + cell + ' ' + cell;
    server.hooks.register_craft(shaped(name, row + " / " + row + " / " + row));
  }
  // Cooking a whole block takes 30, less than the 9 * 5 = 45 for its nine pieces one by one.
  server.hooks.register_craft(cooking("critterkit:meatblock", "critterkit:meatblock_raw", 30));
}

void register_fences(Server& server, const default_::Default& game) {
  const Groups wood = "choppy=2 oddly_breakable_by_hand=2 flammable=2";
  ItemDef fence{.description = t("Mob Fence"), .groups = wood};
  // From -0.5 to 1.9 the box is 2.4 high, so it blocks well into the cell above the fence.
  fence.collision_box = fixed_box({-0.5, -0.5, -0.5, 0.5, 1.9, 0.5});
  fence.sounds = game.node_sound_wood_defaults({});
  game.register_fence("critterkit:fence_wood", {std::move(fence), "default_wood.png", "default:fence_wood"});
  // With the recipe left empty, this call adds only the fuel.
  craft(server, "fence_wood", "", 7);

  ItemDef top{.description = t("Mob Fence Top"), .groups = wood};
  top.groups.set("axey", 1);
  top.drawtype = DrawType::nodebox;
  top.tiles = {"default_wood.png"};
  top.paramtype = ParamType::light;
  top.is_ground_content = false;
  top.node_box = fixed_box({-0.2, -0.5, -0.2, 0.2, 0, 0.2});
  // A node's own cell ends at -0.5, so these boxes reach through the whole cell below, where the
  // fence stands, and are twice as wide as the drawn top.
  top.collision_box = top.selection_box = fixed_box({-0.4, -1.5, -0.4, 0.4, 0, 0.4});
  top.sounds = game.node_sound_wood_defaults({});
  server.content.register_node("critterkit:fence_top", std::move(top));
  craft(server, "fence_top", "group:wood group:wood group:wood / - default:fence_wood -", 2, 12);
}

/// Loud sounds wake them for a second.
void register_vines(Server& server, const default_::Default& game) {
  ItemDef vines{.description = t("Hearing Vines"), .inventory_image = "critterkit_hearing_vines.png"};
  vines.wield_image = vines.inventory_image;
  vines.tiles = {vines.inventory_image};
  vines.groups = "snappy=3 flammable=3 attached_node=1 on_sound=1";
  vines.drawtype = DrawType::firelike;
  vines.waving = 1;
  vines.paramtype = ParamType::light;
  vines.sunlight_propagates = true;
  vines.walkable = false;
  vines.buildable_to = true;
  vines.selection_box = fixed_box({-6 / 16.0, -0.5, -6 / 16.0, 6 / 16.0, -0.25, 6 / 16.0});
  vines.sounds = game.node_sound_leaves_defaults({});
  // Copied before the handler is attached, so the active vines have none. Together with the groups
  // set below, this keeps a sound from waking vines that are already awake.
  ItemDef active = vines;
  // tell_nodes searches by the on_sound group and then asks for this extension, so the vines need
  // both.
  vines.extensions.get<HearingNode>().on_sound = [&server](Pos pos, const HeardSound& sound) {
    // Loudness is what is left at the vines, not the gain: a gain of 0.6 that carries 32 leaves
    // 0.525 at a distance of 4 and wakes them, but about 0.49 at 6, which doesn't.
    if (sound.loudness > 0.5) server.world.set_node(pos, "critterkit:hearing_vines_active");
  };
  server.content.register_node("critterkit:hearing_vines", std::move(vines));

  active.description = t("Active Hearing Vines");
  active.inventory_image = active.wield_image = "critterkit_hearing_vines_active.png";
  active.tiles = {active.inventory_image};
  active.groups = "snappy=3 flammable=3 attached_node=1 not_in_creative_inventory=1";
  active.light_source = 1;
  active.damage_per_second = 4;
  // Digging them while awake gives the quiet vines, so the active node doesn't end up in a pack
  // this way.
  active.drop = "critterkit:hearing_vines";
  // Setting the node starts the timer, and the timer sets the quiet node back. Returning false
  // there keeps it from running again.
  active.on_construct = [&server](Pos pos) { server.world.timer(pos).start(1); };
  active.on_timer = [&server](Pos pos, double) {
    server.world.set_node(pos, "critterkit:hearing_vines");
    return false;
  };
  server.content.register_node("critterkit:hearing_vines_active", std::move(active));
}

// ---- The reset stick

/// The new one stands before the old one goes.
void renew(Mob& old) {
  Server& server = *old.server;
  // The text starts the new mob as tamed; the old mob's real value is copied over it below.
  const ObjectRef added = server.objects.add_entity(old.object.pos(), old.name(), "return {tamed=true}");
  Mob* const mob = added.entity<Mob>();
  // If nothing could be spawned, the old mob stays as it was.
  if (!mob) return;
  // Only what is copied here survives the reset; the other fields start afresh in the new mob.
  mob->protection = old.protection;
  mob->owner = old.owner;
  mob->gotten = old.gotten;
  mob->tamed = old.tamed;
  mob->health = old.health;
  mob->order = old.order;
  // fire_damage isn't among the copied fields, so the effect of level 2 has to be put in again.
  if (old.protection == 2) mob->fire_damage = 0;
  // The updates follow the copying so that they work with the values carried over.
  mob->update_looks();
  mob->update_saving();
  mob->update_tag(old.nametag);
  // child isn't copied either. The mob that takes the place of a young one gets an upward push,
  // much as on_grown gives one.
  if (old.child) mob->object.set_velocity({0, old.jump_height, 0});
  old.remove();
}

void register_reset_stick(Server& server) {
  ItemDef stick{.description = t("Mob Reset Stick"),
                .inventory_image = "default_stick.png^[colorize:#ff000050",
                .groups = "not_in_creative_inventory=1"};
  stick.on_use = [&server](ItemStack stack, Actor* user, const Pointed& pointed) -> std::optional<ItemStack> {
    Mob* const mob = pointed.is_object() ? pointed.ref.entity<Mob>() : nullptr;
    Player* const player = as_player(user);
    if (!mob || !player || mob->state == State::die) return stack;
    // Without sneak the mob is replaced at once. renew may have removed it, so it mustn't be
    // touched afterwards.
    if (!player->keys().sneak) return renew(*mob), stack;
    // One entry for each player: opening the form for another mob replaces the first. A reference
    // is kept instead of a pointer, because the mob may be gone when the form comes back.
    server.packages.get<Critterkit>().dressing[player->name()] = mob->object;
    server.show_form(
        *player, "critterkit_texture",
        Form()
            .size(8, 4)
            .field(0.5, 1, 7.5, 0, "name", t("Enter texture:"), mob->base_texture.empty() ? "" : mob->base_texture[0])
            .button_exit(2.5, 3.5, 3, 1, "mob_texture_change", t("Change")));
    return stack;
  };
  server.content.register_tool("critterkit:mob_reset_stick", std::move(stick));
  server.on_form_submitted([&server](Player& player, const std::string& form, const Fields& fields) {
    const auto name = fields.find("name");
    // Other forms and an empty name are answered with false, and such an empty name leaves the
    // pending entry in place.
    if (form != "critterkit_texture" || name == fields.end() || name->second.empty()) return false;
    auto& dressing = server.packages.get<Critterkit>().dressing;
    const auto pending = dressing.find(player.name());
    Mob* const mob = pending == dressing.end() ? nullptr : pending->second.entity<Mob>();
    // Between opening and sending the form the mob may have vanished or the player may have
    // changed items, so both are looked at again. resolve lets an alias of the stick count too.
    if (!mob || server.content.resolve(player.wielded_item().name()) != "critterkit:mob_reset_stick") return true;
    // The text comes from the player, so control characters are taken out and the length is cut to
    // 64 before it becomes a texture.
    mob->base_texture = {cut_text(remove_controls(name->second), 64)};
    mob->show_textures(mob->base_texture);
    // Erasing ends the life of the iterator, so this must stay behind its last use.
    dressing.erase(pending);
    return true;
  });
  // Clears the entry of a player who leaves with the form still open, which would otherwise stay
  // in the map.
  server.on_leave([&server](Player& player) { server.packages.get<Critterkit>().dressing.erase(player.name()); });
}

}  // namespace

void add_eatable(Server& server, std::string_view item, int hp, int ftype) {
  // An unknown item is passed over silently, so a call made before the registration has no effect.
  if (!server.content.find(item)) return;
  server.content.override_item(item, [&](ItemDef& def) {
    def.groups.set("eatable", hp);
    // Overwrites the flammable value the item was registered with.
    def.groups.set("flammable", 2);
    def.groups.set("food", ftype);
  });
}

void register_items(Server& server) {
  const auto& game = server.packages.get<default_::Default>();
  Content& content = server.content;
  content.register_craft_item("critterkit:nametag",
                              {.description = t("Name Tag") + " " + t("\nRight-click Critterkit mob to apply"),
                               .inventory_image = "critterkit_nametag.png",
                               .groups = "flammable=2 nametag=1"});
  craft(server, "nametag", "default:paper dye:black farming:string", 3);
  for (const Item& item : kItems) {
    ItemDef def{.description = t(item.description),
                .inventory_image = std::string(item.image),
                .groups = std::string(item.groups)};
    const std::string name = "critterkit:" + std::string(item.name);
    if (item.is_tool)
      content.register_tool(name, std::move(def));
    else
      content.register_craft_item(name, std::move(def));
    craft(server, item.name, item.recipe, item.burntime);
  }
  // Lets stacks named critterkit:magic_lasso work as the lasso; capture_mob compares the
  // definition's name, not the stack's.
  content.register_alias("critterkit:magic_lasso", "critterkit:lasso");
  register_food(server, game);

  ItemDef repellent{.description = t("Mob Repellent (Stops mobs spawning within 16 block radius)"),
                    .groups = "handy=1 cracky=3"};
  repellent.tiles = {"critterkit_repellent.png"};
  repellent.is_ground_content = false;
  repellent.sounds = game.node_sound_stone_defaults({});
  content.register_node("critterkit:mob_repellent", std::move(repellent));
  // The burntime of 0 leaves the repellent out of the fuels. Its recipe uses up a protector from
  // the table above.
  craft(server, "mob_repellent",
        "default:obsidian dye:red default:obsidian / default:obsidian critterkit:protector default:obsidian / "
        "default:obsidian default:obsidian default:obsidian",
        0);
  register_fences(server, game);
  register_vines(server, game);
  register_reset_stick(server);
}

}  // namespace critterkit
