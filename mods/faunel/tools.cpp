// Nets and crates that carry a whole animal, name tags, and the plain tools.
#include "engine/objects/physics.h"
#include "faunel/faunel.h"

namespace faunel {

using namespace engine;

namespace {

constexpr std::string_view kGrey = "#a9a9a9";

/// The kind that a net, a crate or a placed crate holds. What isn't an animal of the mob engine counts as nothing.
std::string held_kind(const Content& content, const Metadata& meta) {
  const std::string kind = meta.get("mob");
  // A kind with no definition is still returned: the net then counts as full, and since release
  // can't find the kind either, the saved animal stays inside and isn't lost.
  const EntityDef* const def = content.find_entity(kind);
  return def && !def->is<velmora::Mob>() ? "" : kind;
}

std::string plain_description(const Content& content, std::string_view name) {
  const ItemDef* const item = content.find(name);
  return item ? item->description : std::string(name);
}

std::optional<ItemStack> catch_animal(Server& server, ItemStack stack, Player& player, const Pointed& pointed) {
  const ObjectRef object = pointed.is_object() ? pointed.ref : ObjectRef();
  Animal* const animal = object.entity<Animal>();
  if (!animal) return {};
  const Content& content = server.content;
  // Metadata belongs to a whole stack, so an animal goes only into a single item. Of a stack of 3
  // one moves to the main list, if it has room, and 2 stay in the hand; this click catches
  // nothing.
  if (stack.count() > 1) {
    const ItemStack one(stack.name(), 1);
    if (player.inventory()->has_room("main", one)) player.inventory()->add("main", stack.take());
    return stack;
  }
  if (const std::string kind = held_kind(content, stack.meta()); !kind.empty()) {
    server.chat_to(player.name(),
                   "This " + stack.short_description(content) + " already contains a " + correct_name(kind));
    return {};
  }
  if (!animal->is_alive()) return {};
  // Has to come before get_staticdata: a change made after the state is taken would vanish with
  // the object.
  animal->protect_from_despawn();
  std::string text = stack.short_description(content) + " \n" + colorize(kGrey, correct_name(object.entity_name())) +
                     "\n" + colorize(kGrey, correct_name(animal->gender));
  // The text gives only the catcher's own trust, and leaves the line out if the animal has no
  // entry for that player.
  if (!animal->trust.get(player.name()).empty())
    text += "\n Trust: " + colorize(kGrey, std::to_string(animal->trust_in(player.name())));
  stack.meta().set("mob", object.entity_name());
  stack.meta().set("staticdata", animal->get_staticdata());
  stack.meta().set("description", text);
  // Comes last, since the name and state above are read from the live object. From here on the
  // animal exists only in the stack's metadata, so the caller has to put the returned stack to
  // use.
  ObjectRef(object).remove();
  return stack;
}

/// Lets it out; false when it stays inside.
bool release(Server& server, Metadata& meta, std::string_view holder, Vec3 pos) {
  const std::string kind = held_kind(server.content, meta);
  const EntityDef* const def = server.content.find_entity(kind);
  if (!def) return false;
  // Raises the animal by the depth of its box below its origin, so that its feet and not its
  // middle come to pos: a box starting at -0.5 lifts it half a node.
  pos.y += std::abs(def->example->properties.collisionbox.y1);
  const ObjectRef animal = server.objects.add_entity(pos, kind, meta.get("staticdata"));
  // Leaving before the metadata is cleared keeps the animal in its holder when it can't be added.
  if (!animal) return false;
  make_room(server.world, animal);
  // Cleared once the animal is out, or it could be released a second time.
  for (const char* key : {"mob", "staticdata", "infotext"}) meta.remove(key);
  meta.set("description", plain_description(server.content, holder));
  return true;
}

std::optional<ItemStack> empty_net(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed) {
  if (!pointed.is_node()) return stack;
  // The node's own click goes first; if it gives a result, the animal stays in the net.
  if (auto kept = server.click_node(stack, placer, pointed)) return kept;
  if (server.hooks.refuses(pointed.above, placer ? placer->name() : "")) return stack;
  // Works on the metadata of this copy of the stack, so the returned stack carries the change. A
  // failed release leaves it as it was.
  release(server, stack.meta(), "faunel:net", pointed.above);
  return stack;
}

// ---- Crates

void copy_catch(const Metadata& from, Metadata& to) {
  for (const char* key : {"mob", "staticdata", "description"}) to.set(key, from.get(key));
}

/// Filled ones are used up even in creative mode, or there would be two of the animal.
bool place_crate(Server& server, Pos pos, Actor* placer, ItemStack& stack) {
  const std::string kind = held_kind(server.content, stack.meta());
  // False leaves an empty crate to the usual handling; true goes with an item that has already
  // been taken here.
  if (kind.empty()) return false;
  NodeMeta& meta = server.world.meta(pos);
  // Copied before take, which would empty a single-item stack and its metadata with it.
  copy_catch(stack.meta(), meta);
  meta.set("infotext", "Contains a " + correct_name(kind));
  stack.take();
  if (placer) placer->set_wielded_item(stack);
  return true;
}

void register_crate(Server& server) {
  const auto store = [&server](ItemStack stack, Actor* user, const Pointed& pointed) -> std::optional<ItemStack> {
    Player* const player = as_player(user);
    return player ? catch_animal(server, std::move(stack), *player, pointed) : std::nullopt;
  };
  server.content.register_craft_item(
      "faunel:net",
      {.description = "Animal Net",
       .inventory_image = "faunel_net.png",
       .stack_max = 1,
       .on_place = [&server](ItemStack stack, Actor* placer,
                             const Pointed& pointed) { return empty_net(server, std::move(stack), placer, pointed); },
       .on_secondary_use = store});
  server.content.register_node(
      "faunel:crate",
      {.description = "Animal Crate",
       .groups = "choppy=2",
       .stack_max = 1,
       .on_secondary_use = store,
       .tiles = {"faunel_crate.png", "faunel_crate.png", "faunel_crate_side.png"},
       .after_place_node = [&server](Pos pos, Actor* placer, ItemStack& stack,
                                     const Pointed&) { return place_crate(server, pos, placer, stack); },
       .preserve_metadata =
           [](Pos, const Node&, const NodeTable& old, std::vector<ItemStack>& drops) {
             // A dug crate keeps its animal: the node's texts go into the item, and place_crate
             // reads them from there again.
             for (ItemStack& drop : drops)
               if (drop.name() == "faunel:crate") copy_catch(old.texts, drop.meta());
           },
       .on_rightclick = [&server](Pos pos, const Node&, Actor* clicker, ItemStack stack,
                                  const Pointed&) -> std::optional<ItemStack> {
         // The animal comes out on top, so the crate stays shut while the node above is solid or
         // the spot is protected from the clicker.
         if (!server.hooks.refuses(pos, clicker ? clicker->name() : "") && !velmora::is_walkable(server.world, up(pos)))
           release(server, server.world.meta(pos), "faunel:crate", up(pos));
         return stack;
       }});
  // What is in the net goes into the crate that is made of it.
  server.on_item_crafted(
      [](ItemStack& result, Player&, const std::vector<ItemStack>& grid, Inventory&) -> std::optional<ItemStack> {
        if (result.name() != "faunel:crate") return {};
        for (const ItemStack& used : grid)
          if (used.name() == "faunel:net" && used.meta().has("mob")) {
            // Copies the net's description too, so the next line has to follow and put the crate's
            // name in its place.
            copy_catch(used.meta(), result.meta());
            result.meta().set("description", replace_all(used.meta().get("description"), "Animal Net", "Animal Crate"));
          }
        return result;
      });
}

// ---- Name tags

void register_nametag(Server& server) {
  server.content.register_craft_item(
      "faunel:nametag",
      {.description = "Nametag",
       .inventory_image = "faunel_nametag.png",
       .on_secondary_use = [&server](ItemStack stack, Actor* user, const Pointed& pointed) -> std::optional<ItemStack> {
         Player* const player = as_player(user);
         if (player && !pointed.is_object())
           server.show_form(*player, "faunel:set_name",
                            Form()
                                .size(8, 4)
                                .field(0.5, 1, 7.5, 0, "name", "Enter name:", stack.meta().get("name"))
                                .button_exit(2.5, 3.5, 3, 1, "set_name", "Set Name"));
         return {};
       }});
  server.on_form_submitted([&server](Player& player, const std::string& form, const Fields& fields) {
    if (form != "faunel:set_name") return false;
    const auto name = fields.find("name");
    // The form comes back later than it was shown, and by then the player may hold something else;
    // without this check that item would get the name.
    if (name == fields.end() || !wields(player, "faunel:nametag")) return true;
    ItemStack tags = player.wielded_item();
    // Controls go first, so they don't use up any of the 64 that are kept.
    const std::string given = cut_text(remove_controls(name->second), 64);
    tags.meta().set("name", given);
    tags.meta().set("description", given);
    player.set_wielded_item(std::move(tags));
    return true;
  });
}

}  // namespace

void register_tools(Server& server) {
  register_nametag(server);
  register_crate(server);
  server.content.register_craft_item("faunel:saddle",
                                     {.description = "Saddle", .inventory_image = "faunel_saddle.png"});
  server.content.register_tool(
      "faunel:shears", {.description = "Shears", .inventory_image = "faunel_shears.png", .groups = "flammable=2"});
  server.content.register_craft_item("faunel:cat_toy", {.description = "Cat Toy",
                                                        .inventory_image = "faunel_cat_toy.png",
                                                        .wield_image = "faunel_cat_toy.png^[transformFYR90",
                                                        .stack_max = 1});

  auto& crafting = server.crafting;
  // Each of the three recipes is registered twice, once for either thread, with THREAD as the
  // place to fill. In the patterns a slash starts a new row and a dash is an empty slot.
  for (const std::string thread : {"group:thread", "farming:string"}) {
    const auto with = [&](std::string_view output, std::string_view rows) {
      crafting.register_craft(shaped(output, replace_all(std::string(rows), "THREAD", thread)));
    };
    with("faunel:cat_toy", "- - THREAD / - group:stick THREAD / group:stick - group:feather");
    with("faunel:net", "THREAD - THREAD / THREAD - THREAD / group:stick THREAD -");
    with("faunel:saddle",
         "group:leather group:leather group:leather / group:leather default:steel_ingot group:leather / "
         "THREAD - THREAD");
  }
  // The net in the middle is the one whose animal the crafting callback in register_crate hands
  // on.
  crafting.register_craft(
      shaped("faunel:crate",
             "group:wood group:wood group:wood / group:wood faunel:net group:wood / group:wood group:wood group:wood"));
  crafting.register_craft(shaped("faunel:shears", "- default:steel_ingot - / - group:leather default:steel_ingot"));
}

}  // namespace faunel
