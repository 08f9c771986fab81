#pragma once
#include <algorithm>
#include <deque>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/log.h"
#include "engine/content/command_def.h"
#include "engine/content/craft_def.h"
#include "engine/content/entity_def.h"
#include "engine/content/item_def.h"
#include "engine/content/land_def.h"
#include "engine/content/modifier_def.h"
#include "engine/content/name_map.h"

namespace engine {

/// A mistake in a definition. Stops loading; says package, name and field.
struct DefinitionError : std::runtime_error {
  DefinitionError(std::string_view package, std::string_view name, std::string_view field, std::string_view what);
};

/// Definitions by name, walked in order of registration. A second registration takes the first one's place.
/// References stay valid until `remove`.
template <class T>
class Registry {
 public:
  class iterator {
   public:
    using value_type = T;
    using difference_type = std::ptrdiff_t;
    iterator() = default;
    explicit iterator(const std::unique_ptr<T>* at) : at_(at) {}
    T& operator*() const { return **at_; }
    T* operator->() const { return at_->get(); }
    iterator& operator++() { return ++at_, *this; }
    iterator operator++(int) { return iterator(at_++); }
    bool operator==(const iterator&) const = default;

   private:
    const std::unique_ptr<T>* at_ = nullptr;
  };
  iterator begin() const { return iterator(entries_.data()); }
  iterator end() const { return iterator(entries_.data() + entries_.size()); }
  size_t size() const { return entries_.size(); }
  T* find(std::string_view name) const {
    const auto it = by_name_.find(name);
    return it == by_name_.end() ? nullptr : it->second;
  }
  T& put(std::string_view name, T def) {
    if (T* present = find(name)) return *present = std::move(def);
    entries_.push_back(std::make_unique<T>(std::move(def)));
    return *by_name_.emplace(std::string(name), entries_.back().get()).first->second;
  }
  bool remove(std::string_view name) {
    const auto it = by_name_.find(name);
    if (it == by_name_.end()) return false;
    std::erase_if(entries_, [&](auto& e) { return e.get() == it->second; });
    by_name_.erase(it);
    return true;
  }

 private:
  struct Hash {
    using is_transparent = void;
    size_t operator()(std::string_view s) const { return std::hash<std::string_view>()(s); }
  };
  std::vector<std::unique_ptr<T>> entries_;
  std::unordered_map<std::string, T*, Hash, std::equal_to<>> by_name_;
};

/// A set of node names, resolved to numbers.
class NodeSet {
 public:
  bool has(ContentId id) const { return size_t(id >> 6) < bits_.size() && (bits_[id >> 6] >> (id & 63) & 1); }
  void add(ContentId id) {
    if (size_t(id >> 6) >= bits_.size()) bits_.resize(size_t(id >> 6) + 1);
    bits_[id >> 6] |= uint64_t(1) << (id & 63);
  }
  bool empty() const {
    for (auto b : bits_)
      if (b) return false;
    return true;
  }
  /// Whether both hold the same node.
  bool meets(const NodeSet& other) const {
    for (size_t i = 0; i < std::min(bits_.size(), other.bits_.size()); ++i)
      if (bits_[i] & other.bits_[i]) return true;
    return false;
  }
  const std::vector<uint64_t>& words() const { return bits_; }

 private:
  std::vector<uint64_t> bits_;
};

/// Cells beyond its own into which a node's boxes may go.
inline constexpr int kBoxReach = 3;
/// Into how many a node's boxes do go, however it is turned. Searches for boxes look that far around.
struct BoxReach {
  uint8_t side = 0, up = 0, down = 0;
  bool any() const { return side || up || down; }
  void widen(BoxReach o) { side = std::max(side, o.side), up = std::max(up, o.up), down = std::max(down, o.down); }
  bool operator==(const BoxReach&) const = default;
};

/// What the hot loops need of a node, by number. Filled at the freeze; names without definition are solid.
struct NodeTraits {
  uint8_t light_source = 0;
  uint8_t viscosity = 0;
  bool defined : 1 = false, light : 1 = false, sunlight_propagates : 1 = false;  // light: paramtype `light`
  bool walkable : 1 = true, pointable : 1 = false, climbable : 1 = false, buildable_to : 1 = false,
                  floodable : 1 = false;
  bool liquid : 1 = false, liquid_source : 1 = false, full_cube : 1 = true;  // full_cube: collides as its whole cell
  bool harmful : 1 = false;                                                  // damage or drowning
  bool ground_content : 1 = false;
  BoxReach collision_reach, selection_reach;
};
/// Works out how far a node's boxes go, however it is turned; for the freeze.
void set_box_reach(NodeTraits& traits, const ItemDef& def);

/// While it lives, definitions, callbacks and messages belong to this package.
class AsPackage {
 public:
  AsPackage(std::string& current, std::string_view package) : current_(current), before_(std::move(current)) {
    current_ = package;
  }
  ~AsPackage() { current_ = std::move(before_); }
  AsPackage(const AsPackage&) = delete;

 private:
  std::string& current_;
  std::string before_;
};

/// Everything that packages register. Open while they load, constant from the first step on.
class Content {
 public:
  explicit Content(Log& log);
  Content(const Content&) = delete;

  // Registration. Names are PACKAGE:NAME with the current package's name; a leading colon lifts that check.
  ItemDef& register_node(std::string_view name, ItemDef def);
  ItemDef& register_craft_item(std::string_view name, ItemDef def);
  ItemDef& register_tool(std::string_view name, ItemDef def);
  void override_item(std::string_view name, const std::function<void(ItemDef&)>& edit);
  void unregister_item(std::string_view name);
  /// Stands in objects/entity.h.
  template <class T>
  EntityDef& register_entity(std::string_view name, T example);
  void register_alias(std::string_view old, std::string_view name);
  void force_alias(std::string_view old, std::string_view name);
  void register_block_modifier(BlockModifier def);
  void register_load_modifier(LoadModifier def);
  void register_biome(BiomeDef def);
  void register_ore(OreDef def);
  void register_decoration(DecorationDef def);
  void register_schematic(std::string_view name, Schematic schematic);
  void clear_biomes();
  void clear_ores();
  void clear_decorations();
  CommandDef& register_command(std::string_view name, CommandDef def);
  PrivilegeDef& register_privilege(std::string_view name, PrivilegeDef def);

  // Look-ups. `find` resolves aliases; none for unknown names.
  const ItemDef* find(std::string_view name) const;
  ItemDef* edit(std::string_view name);  // throws after the freeze
  const EntityDef* find_entity(std::string_view name) const;
  const Registry<ItemDef>& items() const { return items_; }
  Registry<ItemDef>& items() { return items_; }
  const Registry<EntityDef>& entities() const { return entities_; }
  Registry<CommandDef>& commands() { return commands_; }
  const Registry<CommandDef>& commands() const { return commands_; }
  const Registry<PrivilegeDef>& privileges() const { return privileges_; }
  Registry<PrivilegeDef>& privileges() { return privileges_; }
  const std::vector<BlockModifier>& block_modifiers() const { return block_modifiers_; }
  const std::vector<LoadModifier>& load_modifiers() const { return load_modifiers_; }
  const std::vector<BiomeDef>& biomes() const { return biomes_; }
  const std::vector<OreDef>& ores() const { return ores_; }
  const std::vector<DecorationDef>& decorations() const { return decorations_; }
  const Schematic* schematic(std::string_view name) const;
  /// The name at the end of the aliases; the name itself when there is none. "" when it is to vanish.
  std::string_view resolve(std::string_view name) const;
  const std::map<std::string, std::string, std::less<>>& aliases() const { return aliases_; }
  /// The rating of an item's group; 0 for unknown items.
  double group(std::string_view item, std::string_view group) const;
  /// Whether a name is in a list of names and `group:x` (rating not 0).
  bool matches(std::string_view name, const NameList& list) const;

  // Node numbers. A number is given to every name that is asked for, defined or not, and kept with the world: its
  // stored names are asked for in their order before any package loads. "" is air. Only the game thread asks for new
  // ones; what other threads read of those there are never moves after the freeze.
  ContentId id(std::string_view name);
  std::optional<ContentId> find_id(std::string_view name) const;
  std::string_view name(ContentId id) const { return names_[id]; }
  size_t id_count() const { return names_.size(); }
  /// The definition; a solid one that can't be dug for names without definition.
  const ItemDef& node(ContentId id) const { return *nodes_[id]; }
  const NodeTraits& traits(ContentId id) const { return traits_[id]; }
  /// Where a stored number leads now that aliases are known.
  ContentId resolved_id(ContentId id) const { return resolved_[id]; }
  /// Lists hold names and `group:x`. Resolved once and kept, so cheap to ask again; other threads take a copy.
  const NodeSet& node_set(const NameList& list) const;

  /// What packages tell of a name besides its definition: functions that answer a table of fields, read from what the
  /// game itself plays with. A field that the engine tells under the same name gives way.
  std::vector<std::function<Table(std::string_view name)>> about;

  /// Resolves every name once. From then on definitions are constant and registering throws.
  void freeze();
  bool frozen() const { return frozen_; }
  /// Counts up when names come, go or get aliases.
  uint32_t revision() const { return revision_; }

  /// Whose definitions come in now; "" for the engine's own. Used for prefixes and messages.
  std::string current_package;
  /// Runs a package's callback in its name. An error that leaves it is logged with package and callback, that one call
  /// is given up, and a default value stands in for its answer.
  template <class F>
  auto run(std::string_view package, std::string_view callback, F&& call, std::string_view of = {})
      -> decltype(call()) {
    using R = decltype(call());
    const AsPackage as(current_package, package);
    try {
      return call();
    } catch (const std::exception& e) {  // not `...`: dropped tasks unwind through here
      log_.error(std::string(package) + ": error in " + std::string(callback) +
                 (of.empty() ? "" : " of " + std::string(of)) + ": " + e.what());
    }
    if constexpr (!std::is_void_v<R>) return R();
  }
  /// What these callbacks hold from registration on, unless a definition says else. The server sets the first three.
  struct {
    Slot<std::optional<ItemStack>(ItemStack, Actor*, const Pointed&)> on_place;
    Slot<std::optional<ItemStack>(ItemStack, Actor*, Vec3)> on_drop;
    Slot<bool(Pos, const Node&, Actor*)> on_dig;
    Slot<bool(Pos, Actor*)> can_dig;
    Slot<int(Pos, const std::string& from_list, int from_index, const std::string& to_list, int to_index, int count,
             Actor*)>
        allow_move;
    Slot<int(Pos, const std::string&list, int index, const ItemStack&, Actor*)> allow_put, allow_take;
  } defaults;

 private:
  ItemDef& register_item(std::string_view name, ItemDef def);
  /// With callbacks that call the methods; stands in objects/entity.cpp.
  EntityDef& add_entity(std::string_view name, std::shared_ptr<Entity> example,
                        std::unique_ptr<Entity> (*copy)(const Entity&));
  EntityDef& add_entity_def(std::string_view name, EntityDef def);
  std::string checked_name(std::string_view name) const;
  void fill_defaults(ItemDef& def) const;
  void must_be_open(std::string_view what) const;
  void bind(ContentId id);
  NodeSet resolve_list(const std::vector<std::string>& list) const;

  /// What a name leads to after the freeze: the end of its aliases and the definition there.
  struct Found {
    std::string_view name;
    const ItemDef* def;
  };
  struct ListHash {
    size_t operator()(const std::vector<std::string>& list) const;
  };

  Log& log_;
  bool frozen_ = false;
  uint32_t revision_ = 0;
  Registry<ItemDef> items_;
  Registry<EntityDef> entities_;
  Registry<CommandDef> commands_;
  Registry<PrivilegeDef> privileges_;
  std::vector<BlockModifier> block_modifiers_;
  std::vector<LoadModifier> load_modifiers_;
  std::vector<BiomeDef> biomes_;
  std::vector<OreDef> ores_;
  std::vector<DecorationDef> decorations_;
  std::map<std::string, Schematic, std::less<>> schematics_;
  std::map<std::string, std::string, std::less<>> aliases_;
  NameMap<Found> found_;  // after the freeze, items and aliases
  std::deque<std::string> texts_;
  std::vector<std::string_view> names_;  // by number, as the next three
  std::vector<const ItemDef*> nodes_;
  std::vector<NodeTraits> traits_;
  std::vector<ContentId> resolved_;
  NameMap<ContentId> ids_;
  mutable std::unordered_map<std::vector<std::string>, NodeSet, ListHash> node_sets_;
};

}  // namespace engine
