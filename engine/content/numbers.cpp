// Node numbers, and what is known by number after the freeze.
#include <algorithm>

#include "engine/content/checks.h"

namespace engine {
namespace {

// Numbers run from 0 to 65534, so 65535 is never given out.
constexpr size_t kMostNames = 65535;

/// What stands for all names without definition.
const ItemDef kUnknown{
    .kind = ItemKind::node, .tiles = {"unknown_node.png"}, .is_ground_content = false, .diggable = false, .drop = ""};

bool is_cell(const NodeBox& box) {
  // Relies on BoxType's order: unset and regular come before the rest.
  return box.type <= BoxType::regular || (box.type == BoxType::fixed && box.fixed.size() == 1 && box.fixed[0] == Box());
}

/// Whether a node collides as its whole cell.
bool is_full_cube(const ItemDef& def) {
  if (!def.walkable) return false;
  // A collision box that is set decides alone; node_box counts only for the nodebox draw type. Any
  // other walkable node without a collision box passes as a full cube, since unset counts as a
  // cell.
  if (def.collision_box.type != BoxType::unset || def.drawtype != DrawType::nodebox) return is_cell(def.collision_box);
  return is_cell(def.node_box);
}

NodeTraits traits_of(const ItemDef& def) {
  NodeTraits traits;
  traits.light_source = uint8_t(def.light_source);
  traits.viscosity = uint8_t(def.liquid_viscosity);
  traits.defined = &def != &kUnknown;
  traits.light = def.paramtype == ParamType::light;
  traits.sunlight_propagates = def.sunlight_propagates;
  traits.walkable = def.walkable;
  traits.pointable = def.pointable;
  traits.climbable = def.climbable;
  traits.buildable_to = def.buildable_to;
  traits.floodable = def.floodable;
  traits.liquid = def.is_liquid();
  traits.liquid_source = def.liquidtype == LiquidType::source;
  traits.full_cube = is_full_cube(def);
  traits.harmful = def.damage_per_second != 0 || def.drowning > 0;
  traits.ground_content = def.is_ground_content;
  set_box_reach(traits, def);
  return traits;
}

}  // namespace

ContentId Content::id(std::string_view name) {
  if (name.empty()) return kAir;
  if (const ContentId* const known = ids_.find(name)) return *known;
  if (names_.size() >= kMostNames)
    throw std::length_error("node names: this world has used up all its 65,535 numbers; none is left for \"" +
                            std::string(name) + "\"");
  const auto id = ContentId(names_.size());
  // texts_ owns the text; names_ and ids_ keep views of it, since the caller's `name` may not
  // outlive the call.
  names_.push_back(texts_.emplace_back(name));
  ids_.add(names_.back(), id);
  nodes_.push_back(&kUnknown);
  traits_.emplace_back();
  resolved_.push_back(id);
  // bind writes at this index in nodes_, traits_ and resolved_, so all three must have grown
  // first.
  bind(id);
  // node_set answers from its cache after the freeze, so a late name must be added here to the
  // sets it matches.
  if (frozen_)
    for (auto& [list, set] : node_sets_)
      if (matches(name, list)) set.add(id);
  return id;
}

std::optional<ContentId> Content::find_id(std::string_view name) const {
  const ContentId* const known = ids_.find(name);
  return known ? std::optional(*known) : std::nullopt;
}

/// Looks up what a number stands for. Aliases count from the freeze on.
void Content::bind(ContentId id) {
  const std::string_view name = names_[id];
  const ItemDef* def = items_.find(name);
  if (frozen_) {
    const std::string_view end = resolve(name);
    // An alias keeps its own number, and resolved_ gives that of its target, which gets one here
    // if it had none. A name resolved to nothing ends at air, as id("") is kAir.
    resolved_[id] = end == name ? id : this->id(end);
    def = find(end.empty() ? "air" : end);
  }
  // Craft items and tools are no nodes, so a number for one stands for kUnknown.
  nodes_[id] = def && def->is_node() ? def : &kUnknown;
  traits_[id] = traits_of(*nodes_[id]);
}

void Content::freeze() {
  if (frozen_) return;
  for (ItemDef& def : items_) {
    // Defaults go in first, so the check sees the filled-in definition.
    fill_defaults(def);
    check(DefinitionCheck(def.package, def.name), def);
  }
  // Modifiers may wait for names without definition: stored blocks hold such.
  const auto number = [&](const NameList& names) {
    for (const std::string& name : names)
      if (!is_group(name)) id(resolve(name));
  };
  for (const BlockModifier& def : block_modifiers_) {
    number(def.nodenames);
    number(def.neighbors.value_or(NameList()));
  }
  for (const LoadModifier& def : load_modifiers_) number(def.nodenames);

  for (const ItemDef& def : items_) found_.add(def.name, {def.name, &def});
  for (const auto& [old, name] : aliases_) found_.add(old, {resolve(name), find(old)});
  // Set before the loop below, as bind follows aliases only when frozen.
  frozen_ = true;
  ++revision_;
  // With room for the most names, these arrays don't move when id() adds numbers later.
  names_.reserve(kMostNames);
  nodes_.reserve(kMostNames);
  traits_.reserve(kMostNames);
  resolved_.reserve(kMostNames);
  // The size is read anew each turn, because binding an alias may append its target.
  for (size_t i = 0; i < names_.size(); ++i) bind(ContentId(i));
  // Comes last, since group entries read the definitions that bind has just put in nodes_.
  for (auto& [list, set] : node_sets_) set = resolve_list(list);
}

size_t Content::ListHash::operator()(const std::vector<std::string>& list) const {
  size_t hash = list.size();
  for (const std::string& name : list) hash = hash * 0x9E3779B97F4A7C15u + std::hash<std::string>()(name);
  return hash;
}

NodeSet Content::resolve_list(const std::vector<std::string>& list) const {
  NodeSet set;
  for (const std::string& entry : list) {
    if (!is_group(entry)) {
      // find_id gives out no numbers: a name without one is left out of the set.
      if (const auto id = find_id(resolve(entry))) set.add(*id);
      continue;
    }
    const std::string_view group = std::string_view(entry).substr(6);
    for (size_t i = 0; i < nodes_.size(); ++i)
      if (nodes_[i]->groups.has(group)) set.add(ContentId(i));
  }
  return set;
}

const NodeSet& Content::node_set(const NameList& list) const {
  const auto known = node_sets_.find(list);
  // Before the freeze a stored set may be stale, so it is worked out again on each call.
  if (known != node_sets_.end() && frozen_) return known->second;
  return node_sets_[list] = resolve_list(list);
}

}  // namespace engine
