/*
 * Takes in definitions while packages load and answers look-ups by name. A registration first
 * makes sure that the content is still open, then checks what it was given and stores it. Items go
 * a longer way: empty callbacks get the defaults, an alias of the same name goes, and the node
 * number is bound anew. Look-ups try the registry and walk the aliases until the freeze; from then
 * on they read found_, and both ways have to give the same answers.
 */
#include "engine/content/content.h"

#include <algorithm>

#include "engine/content/checks.h"
#include "engine/items/item_stack.h"  // callbacks of definitions take stacks

namespace engine {
namespace {

/// Puts a definition in place of the one of that name, else at the end.
template <class T>
void put_by_name(std::vector<T>& list, T def) {
  const auto at = std::find_if(list.begin(), list.end(), [&](const T& d) { return d.name == def.name; });
  // A replaced entry keeps its position, so the order of the others doesn't shift.
  if (at == list.end())
    list.push_back(std::move(def));
  else
    *at = std::move(def);
}

// These are the names that the constructor registers; the empty one is what ":" turns into there.
bool always_there(std::string_view name) { return name.empty() || name == "air" || name == "ignore"; }

}  // namespace

// The defaults are set before the first registration, because registering copies them into the
// definition.
Content::Content(Log& log) : log_(log) {
  defaults.can_dig = [](Pos, Actor*) { return true; };
  defaults.allow_move = [](Pos, const std::string&, int, const std::string&, int, int count, Actor*) { return count; };
  defaults.allow_put =
      defaults.allow_take = [](Pos, const std::string&, int, const ItemStack& stack, Actor*) { return stack.count(); };
  // The lone colon is needed: checked_name strips it and returns "", while an empty name given
  // directly is refused as missing.
  register_craft_item(":", {.wield_image = "wieldhand.png", .groups = "not_in_creative_inventory=1"});
  const ItemDef nothing{
      .drawtype = DrawType::airlike, .walkable = false, .pointable = false, .diggable = false, .drop = ""};
  ItemDef air = nothing;
  air.paramtype = ParamType::light;
  air.sunlight_propagates = air.buildable_to = air.floodable = true;
  register_node("air", std::move(air));
  register_node("ignore", nothing);
}

// After the freeze found_ holds pointers to definitions. A later removal would leave them
// dangling, so registering and removing start with this test.
void Content::must_be_open(std::string_view what) const {
  if (frozen_) throw DefinitionError(current_package, what, "", "definitions are constant from the first step on");
}

std::string Content::checked_name(std::string_view name) const {
  const DefinitionCheck is(current_package, name);
  // Runs before the colon is looked at, so names of other packages obey it too. Lists of names are
  // written with spaces between them, so a name with a space in it would fall apart there.
  for (const unsigned char c : name)
    is.require(c > ' ' && c < 127 && c != ',' && c != '"', "name", "holds a character that names can't have");
  // For example, garden may register ":shed:key", which is stored as "shed:key".
  if (name.starts_with(':')) return std::string(name.substr(1));
  is.require(!name.empty(), "name", "missing");
  if (current_package.empty()) return std::string(name);
  // The length test demands at least one character after the colon and keeps the index below in
  // range. For "garden", with 6 characters, a name needs more than 7: "garden:" fails and
  // "garden:x" passes.
  is.require(name.size() > current_package.size() + 1 && name.starts_with(current_package) &&
                 name[current_package.size()] == ':',
             "name", "must begin with \"" + current_package + ":\", or with a colon to name another package's");
  return std::string(name);
}

// Fills just the empty slots, so it can run repeatedly without touching a definition's own
// callbacks. The kind must be set before, as it decides whether the callbacks for nodes are
// filled.
void Content::fill_defaults(ItemDef& def) const {
  const auto fill = [](auto& slot, const auto& other) {
    if (!slot && other) slot = other;
  };
  fill(def.on_place, defaults.on_place);
  fill(def.on_drop, defaults.on_drop);
  if (!def.is_node()) return;
  fill(def.on_dig, defaults.on_dig);
  fill(def.can_dig, defaults.can_dig);
  fill(def.allow_move, defaults.allow_move);
  fill(def.allow_put, defaults.allow_put);
  fill(def.allow_take, defaults.allow_take);
}

ItemDef& Content::register_item(std::string_view given, ItemDef def) {
  must_be_open(given);
  const std::string name = checked_name(given);
  def.name = name;
  def.package = current_package;
  // Done before the check, so a tool given a stack_max of 50 ends up with 1 and raises no error.
  if (def.kind == ItemKind::tool) def.stack_max = 1;
  fill_defaults(def);
  check(DefinitionCheck(current_package, name), def);
  // resolve follows aliases without looking at the items, so an alias left here would lead it past
  // the new item.
  if (const auto alias = aliases_.find(name); alias != aliases_.end()) aliases_.erase(alias);
  ++revision_;
  // Under a known name this assigns to the existing object, so references handed out earlier show
  // the new definition.
  ItemDef& kept = items_.put(name, std::move(def));
  // A node gets a number now. Other kinds are bound only if their name already has one, since that
  // number may have stood for a node until now.
  if (kept.is_node() || find_id(name)) bind(id(name));
  return kept;
}
ItemDef& Content::register_node(std::string_view name, ItemDef def) {
  def.kind = ItemKind::node;
  return register_item(name, std::move(def));
}
ItemDef& Content::register_craft_item(std::string_view name, ItemDef def) {
  def.kind = ItemKind::craft;
  return register_item(name, std::move(def));
}
ItemDef& Content::register_tool(std::string_view name, ItemDef def) {
  def.kind = ItemKind::tool;
  return register_item(name, std::move(def));
}

void Content::override_item(std::string_view name, const std::function<void(ItemDef&)>& change) {
  // An alias works here as well: the item at its end is the one that changes.
  ItemDef* const def = edit(name);
  const DefinitionCheck is(current_package, name);
  is.require(def, "override", "no such item");
  // The registry's key doesn't follow a changed name, so the old name is put back after the
  // change.
  const std::string kept_name = def->name;
  // Filled beforehand so that the change sees the callbacks in force and can wrap them; filled
  // again afterwards for slots that it emptied.
  fill_defaults(*def);
  change(*def);
  def->name = kept_name;
  if (def->kind == ItemKind::tool) def->stack_max = 1;
  fill_defaults(*def);
  check(is, *def);
  if (find_id(def->name)) bind(id(def->name));
}

void Content::unregister_item(std::string_view name) {
  must_be_open(name);
  if (always_there(name)) DefinitionCheck(current_package, name).fail("", "is always there and can't be removed");
  // Takes the exact name and follows no alias. An unknown name gives just a warning, so loading
  // goes on.
  if (!items_.remove(name)) {
    log_.warning(current_package + ": no item \"" + std::string(name) + "\" to unregister");
    return;
  }
  ++revision_;
  // The number outlives the item. Bound anew, it no longer refers to the definition that was just
  // destroyed.
  if (const auto id = find_id(name)) bind(*id);
}

EntityDef& Content::add_entity_def(std::string_view given, EntityDef def) {
  must_be_open(given);
  const std::string name = checked_name(given);
  def.name = name;
  def.package = current_package;
  return entities_.put(name, std::move(def));
}

void Content::register_alias(std::string_view old, std::string_view name) {
  must_be_open(old);
  if (items_.find(old)) {
    log_.warning(current_package + ": alias \"" + std::string(old) + "\" ignored, there is an item of that name");
    return;
  }
  if (resolve(name) == old) DefinitionCheck(current_package, old).fail("alias", "leads back to itself");
  aliases_.insert_or_assign(std::string(old), std::string(name));
  ++revision_;
}
void Content::force_alias(std::string_view old, std::string_view name) {
  must_be_open(old);
  // The item has to go first, as register_alias ignores a name that an item holds. The names that
  // are always there make this fail.
  if (items_.find(old)) unregister_item(old);
  register_alias(old, name);
}

void Content::register_block_modifier(BlockModifier def) {
  must_be_open(def.label);
  def.package = current_package;
  check(DefinitionCheck(current_package, def.label), def);
  // Appended whatever the label: unlike load modifiers and biomes, a second one with the same
  // label stands beside the first.
  block_modifiers_.push_back(std::move(def));
}
void Content::register_load_modifier(LoadModifier def) {
  must_be_open(def.name);
  def.name = checked_name(def.name);
  def.package = current_package;
  DefinitionCheck(current_package, def.name).require(bool(def.action), "action", "missing");
  put_by_name(load_modifiers_, std::move(def));
}

void Content::register_biome(BiomeDef def) {
  must_be_open(def.name);
  const DefinitionCheck is(current_package, def.name);
  is.require(!def.name.empty(), "name", "missing");
  check(is, def);
  put_by_name(biomes_, std::move(def));
}
void Content::register_ore(OreDef def) {
  must_be_open(def.ore);
  check(DefinitionCheck(current_package, def.ore), def);
  ores_.push_back(std::move(def));
}
void Content::register_decoration(DecorationDef def) {
  must_be_open(def.name);
  check(DefinitionCheck(current_package, def.name), def);
  decorations_.push_back(std::move(def));
}
void Content::register_schematic(std::string_view name, Schematic schematic) {
  must_be_open(name);
  check(DefinitionCheck(current_package, name), schematic);
  schematics_.insert_or_assign(std::string(name), std::move(schematic));
}
// The comma operator guarantees that the test comes before the clearing.
void Content::clear_biomes() { must_be_open("biomes"), biomes_.clear(); }
void Content::clear_ores() { must_be_open("ores"), ores_.clear(); }
void Content::clear_decorations() { must_be_open("decorations"), decorations_.clear(); }

CommandDef& Content::register_command(std::string_view name, CommandDef def) {
  must_be_open(name);
  const DefinitionCheck is(current_package, name);
  // Commands and privileges go without a package prefix, so a later package can replace one by
  // using its plain name.
  is.require(!name.empty() && name.find(' ') == name.npos, "name", "must be one word");
  is.require(bool(def.func), "func", "missing");
  def.name = name;
  def.package = current_package;
  return commands_.put(name, std::move(def));
}
PrivilegeDef& Content::register_privilege(std::string_view name, PrivilegeDef def) {
  must_be_open(name);
  DefinitionCheck(current_package, name)
      .require(!name.empty() && name.find(' ') == name.npos, "name", "must be one word");
  def.name = name;
  def.package = current_package;
  return privileges_.put(name, std::move(def));
}

const ItemDef* Content::find(std::string_view name) const {
  if (frozen_) {
    const Found* const found = found_.find(name);
    return found ? found->def : nullptr;
  }
  // An item is preferred to an alias of the same name. It also lets "" find its own item here.
  if (const ItemDef* const def = items_.find(name)) return def;
  const std::string_view end = resolve(name);
  // An alias that ends in "" means that the name is to vanish. Without this test it would find the
  // item registered under "".
  return end.empty() ? nullptr : items_.find(end);
}
ItemDef* Content::edit(std::string_view name) {
  must_be_open(name);
  // The cast is valid because the definitions in the registry aren't const, and neither is this
  // method.
  return const_cast<ItemDef*>(find(name));
}
const EntityDef* Content::find_entity(std::string_view name) const {
  const EntityDef* const def = entities_.find(name);
  // Items and entities share one set of aliases.
  return def ? def : entities_.find(resolve(name));
}
const Schematic* Content::schematic(std::string_view name) const {
  const auto it = schematics_.find(name);
  return it == schematics_.end() ? nullptr : &it->second;
}

std::string_view Content::resolve(std::string_view name) const {
  if (frozen_) {
    const Found* const found = found_.find(name);
    return found ? found->name : name;
  }
  // With old leading to older and older to garden:pot, two steps end at garden:pot. The returned
  // view points into the aliases or at the caller's own text, so it must not outlive either.
  for (auto it = aliases_.find(name); it != aliases_.end(); it = aliases_.find(name)) name = it->second;
  return name;
}

double Content::group(std::string_view item, std::string_view group) const {
  const ItemDef* const def = find(item);
  return def ? def->groups[group] : 0;
}

bool Content::matches(std::string_view name, const NameList& list) const {
  const std::string_view end = resolve(name);
  const ItemDef* const def = find(name);
  // Names are compared by their ends, so "old" in a list matches garden:pot when it is an alias of
  // it, and names without a definition can match too. A group entry needs a definition; cutting 6
  // characters turns "group:soil" into "soil".
  return std::any_of(list.begin(), list.end(), [&](std::string_view entry) {
    if (is_group(entry)) return def && def->groups.has(entry.substr(6));
    return resolve(entry) == end;
  });
}

}  // namespace engine
