/*
 * Turns short descriptions of pieces into registered nodes with their recipes. piece_of() makes a
 * PieceDef from a table row, twin() and lit_twin() copy one for another state, and
 * register_piece() completes it: it checks type and style, adds groups, sounds and boxes, and
 * wraps its own handlers for placing and punching around those of the piece. In the game these
 * wrappers take back a piece that has no room and let a scraper remove paint.
 * check_craft_recipes() looks at what has been registered so far, so it belongs after the pieces.
 */
#include <algorithm>
#include <cctype>

#include "furnex/decor_api/decor.h"

namespace furnex {
namespace {

constexpr std::string_view kPrefix = "furnex:";

std::string full_name(std::string_view name) {
  // `lamp` becomes `furnex:lamp`, while `dye:red` and the marks `-` and `/` in a recipe stay as
  // they are.
  return name.find(':') == name.npos && name != "-" && name != "/" ? std::string(kPrefix) + std::string(name)
                                                                   : std::string(name);
}

NodeSounds sounds_of(const default_::Default& base, std::string_view material) {
  if (material == "wood") return base.node_sound_wood_defaults({});
  if (material == "glass") return base.node_sound_glass_defaults({});
  if (material == "metal") return base.node_sound_metal_defaults({});
  if (material == "plastic") return base.node_sound_wood_defaults({.dig = Sound{"default_dig_snappy", 0.5}});
  if (material == "stone") return base.node_sound_stone_defaults({});
  return {};
}

void add_groups(Groups& groups, const PieceDef& piece) {
  groups.set(piece.type, 1);
  groups.set(piece.style, 1);
  if (!piece.material.empty()) groups.set(piece.material, 1);
  const bool hard = piece.material == "metal" || piece.material == "stone";
  if (piece.material == "wood") groups.set("choppy", 2);
  if (piece.material == "glass") groups.set("cracky", 2.5);
  if (piece.material == "plastic") groups.set("snappy", 3);
  // Metal and stone don't get the group for breaking by hand; a piece that names no material does.
  if (hard)
    groups.set("cracky", 1.5);
  else
    groups.set("oddly_breakable_by_hand", 1);
}

/// A piece without room is taken back, and the item stays. Else one is used, by creative players too.
void settle(Server& server, Pos pos, Actor* placer, ItemStack& stack) {
  if (has_room(server, pos, stack.name())) {
    // The item is taken here because the wrapper in register_piece() always returns true, which
    // keeps the engine from taking one itself.
    stack.take();
    return;
  }
  if (const Player* const player = as_player(placer))
    server.chat_to(player->name(), "Not enough free place for the given node!");
  server.world.remove_node(pos);
}

/// The scraper takes the paint off, which is a dye again.
void scrape(Server& server, Pos pos, const Node& node, Actor* puncher) {
  const ItemDef* const def = server.content.find(node.name);
  if (!puncher || puncher->wielded_item().name() != "furnex:scraper") return;
  if (!def || !def->extensions.find<Piece>()->colorable) return;
  // With a step of 32, a param2 of 67 is colour 2 at turn 3, and the swap below leaves 3. Colour 0
  // means unpainted, and a number past the end of kColors has no dye to give back.
  const int step = palette_step(def->paramtype2), color = node.param2 / step;
  if (color == 0 || color >= int(std::size(kColors)) || server.hooks.refuses(pos, puncher->name())) return;
  server.world.swap_node(pos, Node{node.name, node.param1, uint8_t(node.param2 % step)});
  server.drop_item("dye:" + std::string(kColors[color]), puncher, pos);
  wear_scraper(server, *puncher);
}

/// As if nobody had dug it.
std::vector<std::string> blow_up(Server& server, Pos pos) {
  const ItemDef& def = *server.world.def(pos);
  const Node node = server.world.get_node(pos);
  // Drops and metadata are read while the node still stands; after remove_node() there would be
  // nothing left to ask.
  std::vector<ItemStack> drops = server.node_drops(node);
  if (def.preserve_metadata) def.preserve_metadata(pos, node, server.world.meta(pos).copy(), drops);
  server.world.remove_node(pos);
  std::vector<std::string> items;
  for (const ItemStack& drop : drops) items.push_back(drop.to_string());
  return items;
}

void must_know(const Server& server, const PieceDef& piece, const char* field, const std::vector<std::string>& known,
               const std::string& name) {
  if (std::find(known.begin(), known.end(), name) == known.end())
    throw DefinitionError(server.content.current_package, piece.name, field,
                          "The " + std::string(field) + " with a name \"" + name + "\" is not registered!");
}

/// Whether a recipe only puts together again what was made of the thing itself, as two slabs give their block.
bool is_way_back(const Server& server, const Recipe& recipe, const std::string& name) {
  // Looks a single step back. For a block made of two slabs, the slab has a recipe that lists the
  // block, so the block's recipe counts as a way back.
  return std::any_of(recipe.items.begin(), recipe.items.end(), [&](const std::string& item) {
    const auto ways = item.empty() ? std::vector<Recipe>() : server.crafting.recipes_for(item);
    return std::any_of(ways.begin(), ways.end(), [&](const Recipe& way) {
      return std::find(way.items.begin(), way.items.end(), name) != way.items.end();
    });
  });
}

}  // namespace

std::string title_of(std::string_view name) {
  std::string title;
  bool inside = false;
  // `coffee_table2` becomes `Coffee Table`: what isn't a letter is dropped, and the next letter
  // begins a new word. The casts are needed because isalpha() and toupper() must not be given a
  // negative char.
  for (const char c : name) {
    const bool letter = std::isalpha(uint8_t(c));
    if (letter && !inside && !title.empty()) title += ' ';
    if (letter) title += inside ? c : char(std::toupper(uint8_t(c)));
    inside = letter;
  }
  return title;
}

std::vector<std::string> textures(std::string_view names) {
  std::vector<std::string> all = NameList(names);
  for (std::string& texture : all) {
    // `base^(mark^[multiply:red)` becomes `furnex_base.png^(furnex_mark.png^[multiply:red)`. Names
    // get prefix and ending, also behind an opening bracket, while modifiers that begin with `[`
    // stay.
    std::vector<std::string> parts = split(texture, '^');
    for (std::string& part : parts)
      if (const size_t name = part.starts_with('('); part[name] != '[')
        part = part.substr(0, name) + "furnex_" + part.substr(name) + ".png";
    texture = join(parts, "^");
  }
  return all;
}

void register_recipe(Server& server, std::string_view name, const Craft& craft) {
  // Without cells there is no recipe; twin() empties the craft and relies on this.
  if (craft.cells.empty()) return;
  std::vector<std::string> cells = NameList(craft.cells);
  for (std::string& cell : cells) cell = full_name(cell);
  const std::string text = join(cells, " "),
                    output = full_name(name) + (craft.count > 1 ? " " + std::to_string(craft.count) : "");
  CraftDef def = craft.type == CraftType::shaped      ? shaped(output, text)
                 : craft.type == CraftType::shapeless ? shapeless(output, text)
                                                      : cooking(output, text, craft.cooktime);
  if (!craft.returns.empty()) {
    // `a=b` gives b back for a. Without a `=` front and back are the same text, so the thing
    // itself is returned.
    const std::vector<std::string> pair = split(craft.returns, '=');
    def.replacements = {{full_name(pair.front()), full_name(pair.back())}};
  }
  server.hooks.register_craft(def);
}

PieceDef::PieceDef() {
  node.wield_scale = {0.5, 0.5, 0.5};
  node.drawtype = DrawType::mesh;
  node.visual_scale = 0.5;
  node.use_texture_alpha = "clip";
  node.paramtype = ParamType::light;
  node.paramtype2 = ParamType2::facedir;
}

void register_piece(Server& server, PieceDef piece) {
  const Furnex& furnex = server.packages.get<Furnex>();
  must_know(server, piece, "type", furnex.types, piece.type);
  must_know(server, piece, "style", furnex.styles, piece.style);

  ItemDef& node = piece.node;
  if (node.description.empty())
    throw DefinitionError(server.content.current_package, piece.name, "description", "missing");
  const auto& S = furnex.S;
  node.description += S("\nStyle: ") + S(piece.style) + S("\nMaterial: ") +
                      S(piece.material.empty() ? "unknown" : std::string_view(piece.material));
  add_groups(node.groups, piece);
  // A single sound of its own is enough to keep out those of the material.
  if (!node.sounds.footstep && !node.sounds.dig && !node.sounds.dug && !node.sounds.place)
    node.sounds = sounds_of(server.packages.get<default_::Default>(), piece.material);
  if (node.paramtype2 == ParamType2::colorfacedir || node.paramtype2 == ParamType2::colorwallmounted)
    node.palette = "furnex_palette.png";
  for (Box& box : piece.boxes) box = sorted_box(box.min(), box.max());
  if (!piece.boxes.empty() && (node.drawtype == DrawType::mesh || node.drawtype == DrawType::nodebox)) {
    // has_room() measures a piece by its selection_box, so the boxes have to go there as well as
    // into the shape that collides.
    node.selection_box = fixed_boxes(piece.boxes);
    (node.drawtype == DrawType::mesh ? node.collision_box : node.node_box) = node.selection_box;
  }
  node.extensions.get<Piece>() = {piece.colorable, piece.needs_room};
  // Turned by a screwdriver, it would reach into what stands beside it.
  if (cells_around(piece.boxes) != std::pair<Pos, Pos>()) node.extensions.get<default_::RotateNode>();

  // Blasts pass over those who have to hear that a piece goes, unless it answers them itself.
  if ((node.on_destruct || node.after_destruct) && !node.extensions.find<default_::BlastNode>())
    node.extensions.get<default_::BlastNode>().on_blast = [&server](Pos pos, double) { return blow_up(server, pos); };

  node.after_place_node = [&server, own = std::move(node.after_place_node)](Pos pos, Actor* placer, ItemStack& stack,
                                                                            const Pointed& pointed) {
    // A handler of the piece that returns true has dealt with the place itself, like a chain with
    // nothing above it, which has already removed its node; settle() must not run on that cell
    // afterwards.
    if (!own(pos, placer, stack, pointed)) settle(server, pos, placer, stack);
    return true;
  };
  node.on_punch = [&server, own = std::move(node.on_punch)](Pos pos, const Node& punched, Actor* puncher,
                                                            const Pointed& pointed) {
    own(pos, punched, puncher, pointed);
    scrape(server, pos, punched, puncher);
  };
  server.content.register_node(":" + full_name(piece.name), std::move(node));
  register_recipe(server, piece.name, piece.craft);
}

// Copies what the piece has at this moment, handlers included; what is set on the piece later
// doesn't reach the twin. The drop has to be taken before the name changes, so that a dug twin
// gives the original piece.
PieceDef twin(PieceDef piece, std::string_view name) {
  piece.node.drop = full_name(piece.name);
  piece.node.groups.set("not_in_creative_inventory", 1);
  piece.name = name;
  piece.craft = {};
  return piece;
}
PieceDef lit_twin(PieceDef piece, std::string_view name, int light) {
  piece = twin(std::move(piece), name);
  piece.node.light_source = light;
  return piece;
}

std::string mesh_file(std::string_view name) {
  // `chair` becomes `furnex_chair.b3d`, and `chair.obj` keeps its ending as `furnex_chair.obj`.
  return "furnex_" + std::string(name) + (name.find('.') == name.npos ? ".b3d" : "");
}

PieceDef piece_of(const PieceRow& row) {
  PieceDef piece;
  piece.name = row.name;
  piece.material = row.material;
  piece.boxes.assign(row.boxes.begin(), row.boxes.end());
  piece.craft = row.craft;
  const PieceRow::Looks& looks = row.looks;
  piece.colorable = looks.colorable;
  ItemDef& node = piece.node;
  node.description = Translator("modern")(row.description);
  node.mesh = mesh_file(looks.mesh.empty() ? row.name : looks.mesh);
  node.use_texture_alpha = looks.alpha;
  node.visual_scale = looks.scale;
  if (!looks.picture.empty()) node.inventory_image = "furnex_" + std::string(looks.picture) + "_inv.png";
  if (looks.colorable) node.paramtype2 = ParamType2::colorfacedir;
  for (const std::string& texture : NameList(row.textures)) {
    // A `!` at the end keeps paint off this texture: a tile with a colour of its own isn't tinted
    // from the palette. The mark is cut off before the name is completed.
    const bool fixed = texture.ends_with('!');
    Tile& tile = node.tiles.emplace_back(textures(texture.substr(0, texture.size() - fixed)).front());
    if (fixed) tile.color = "0xffffffff";
  }
  return piece;
}

FilledRow::FilledRow(const PieceRow& row, std::initializer_list<std::pair<std::string_view, std::string_view>> values)
    : PieceRow(row) {
  // A row holds only views. The filled texts live in texts_ and the views are pointed at them, so
  // they last no longer than this object. A further text needs a place both here and in texts_.
  std::string_view* const all[] = {&name, &description, &textures, &looks.mesh, &looks.picture, &craft.cells};
  for (size_t i = 0; i < texts_.size(); ++i) {
    texts_[i] = *all[i];
    // The values go in one after the other, so a value may itself contain the key of a later one.
    for (const auto& [key, value] : values) texts_[i] = replace_all(texts_[i], "{" + std::string(key) + "}", value);
    *all[i] = texts_[i];
  }
}

void register_light(Server& server, PieceDef piece, const SwapLight& swap_light) {
  piece.type = "light";
  // Copied after the type is set, so both forms are lights, and before on_rightclick, as each form
  // has to switch to the other.
  PieceDef lit = lit_twin(piece, swap_light.name, swap_light.light_level);
  const auto switch_to = [&server](std::string_view name, std::string_view sound) {
    return [&server, name = full_name(name), sound = std::string(sound)](Pos pos, const Node& node, Actor*, ItemStack,
                                                                         const Pointed&) -> std::optional<ItemStack> {
      // param2 goes along, so the light keeps its turn and its colour.
      server.world.set_node(pos, name, node.param2);
      server.play_sound(sound, {.pos = Vec3(pos), .gain = 0.2, .max_hear_distance = 8}, true);
      return {};
    };
  };
  piece.node.on_rightclick = switch_to(lit.name, swap_light.sound_on);
  lit.node.on_rightclick = switch_to(piece.name, swap_light.sound_off);
  register_piece(server, std::move(piece));
  register_piece(server, std::move(lit));
}

void check_craft_recipes(Server& server, const std::vector<std::string_view>& exclusions) {
  const auto excluded = [&](std::string_view name) {
    return std::any_of(exclusions.begin(), exclusions.end(), [&](std::string_view part) {
      // `_open$` leaves out names that end in `_open`, while `_open` leaves out those that contain
      // it anywhere.
      return part.ends_with('$') ? name.ends_with(part.substr(0, part.size() - 1)) : name.find(part) != name.npos;
    });
  };
  std::vector<std::string> missing;
  for (const ItemDef& item : server.content.items()) {
    if (!item.name.starts_with("furnex") || excluded(item.name)) continue;
    const auto recipes = server.crafting.recipes_for(item.name);
    // all_of() is true for an empty list, so an item without a single recipe is reported too.
    if (std::all_of(recipes.begin(), recipes.end(),
                    [&](const Recipe& recipe) { return is_way_back(server, recipe, item.name); }))
      missing.push_back(item.name);
  }
  if (!missing.empty()) server.log.warning("Furnex has missing recipes for following items: " + join(missing, "\n"));
}

void make_steadfast(EntityDef& def) {
  // True tells the engine that the punch has been dealt with, so it does no damage of its own.
  def.on_punch = [](Entity&, const Punch&) { return true; };
  def.extensions.get<default_::BlastEntity>().on_blast = [](Entity&, double) {
    return default_::EntityBlastAnswer{.do_damage = false, .do_knockback = false};
  };
}

std::string list_of(const Saved& fields) {
  Table list;
  const std::vector<Value> values = fields.save_list();
  // Numbered from 1, as Leaf::on_activate() reads it. An empty value still uses up its number, so
  // those after it keep their places.
  for (size_t i = 0; i < values.size(); ++i) list.set(i + 1, values[i]);
  return serialize(list);
}

}  // namespace furnex
