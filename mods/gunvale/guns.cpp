// Firearms as items: each is a chain of states, and the one in the hand turns into the next.
#include "gunvale/parts.h"

namespace gunvale {

using namespace engine;

namespace {

/// The lines of a gun that waits for its spent case: some read differently.
std::string spent_text(const Gun& gun) {
  // Lines are matched by what stands before their colon, so a spent line replaces the one with the
  // same label in its place. One whose label is not in the gun's text is dropped, not appended.
  std::vector<std::string> lines = split(gun.text, '\n');
  for (const std::string& other : split(gun.spent_text, '\n', false))
    for (std::string& line : lines)
      if (line.substr(0, line.find(':')) == other.substr(0, other.find(':'))) line = other;
  return join(lines, "\n");
}

// Registers the items of one gun. The bare name is the gun itself, `_uld` waits for its case to be
// ejected, `_rld` is between shots, and `_r`, `_rr` and so on are steps of loading. The object
// lives only during registration, but the Gun must outlast the items, since Firearm keeps a
// pointer to it.
class States {
 public:
  States(Server& server, const Gun& gun)
      : server_(server), gun_(gun), name_("gunvale:" + std::string(gun.name)), stages_(gun.loading.load_sounds) {}

  void add() {
    const bool cycles = gun_.after_shot == AfterShot::cycles, ejects = gun_.after_shot == AfterShot::ejects;
    // Loading leads to this item. Guns without load sounds have no `_r`, so they pass through
    // `_rld` instead.
    const std::string unloaded =
        gun_.after_shot == AfterShot::empties || stages_.empty() ? name_ + "_rld" : name_ + "_r";
    // shoot_gun renames the gun to this after a shot. Empty stands for no change, which is how a
    // gun that goes on keeps its item.
    const std::string cooling = cycles                                  ? name_ + "_rld"
                                : ejects                                ? name_ + "_uld"
                                : gun_.after_shot == AfterShot::goes_on ? ""
                                                                        : name_;
    const Firearm firearm{&gun_, unloaded, cooling, gun_.loading.unload_sound};
    add_firing("", firearm);
    // Here `_rld` is the loaded weapon and the bare name the empty one, the reverse of other guns.
    // Both are firing items, and the return leaves out the loading steps.
    if (gun_.after_shot == AfterShot::empties) {
      Firearm loaded = firearm;
      loaded.unload_sound = "";
      add_firing("_rld", loaded);
      return;
    }
    // A gun loaded round by round needs `_rld` even if it does not cycle, because `unloaded` names
    // it above.
    if (cycles || ejects || stages_.empty()) add_cycling();
    if (ejects) add_spent();
    add_stages();
  }

 private:
  bool by_rounds() const { return stages_.empty(); }
  std::string image(std::string_view suffix) const {
    return "gunvale_" + std::string(gun_.name) + std::string(suffix) + ".png";
  }
  ItemDef item(std::string_view suffix, std::string_view image_suffix) const {
    ItemDef def{.inventory_image = image(image_suffix), .wield_scale = gun_.wield_scale, .stack_max = 1, .range = 0};
    // Only the bare gun is offered in the creative inventory; the other states are reached by
    // using it.
    if (!suffix.empty()) def.groups = "not_in_creative_inventory=1";
    return def;
  }
  ItemDef& put(std::string_view suffix, ItemDef def) {
    const std::string name = name_ + std::string(suffix);
    // Each state remembers the bare gun. This must be set before the definition is moved into the
    // registry.
    def.extensions.get<GunState>().gun = name_;
    return gun_.wears ? server_.content.register_tool(name, std::move(def))
                      : server_.content.register_craft_item(name, std::move(def));
  }
  /// `@` stands for what the gun's state is.
  std::string description(std::string text, std::string_view state) const {
    // The hint goes on a line of its own below the state. Only an `@` that begins a line after the
    // first is replaced.
    const std::string_view load = by_rounds() ? "\n#fff21c Right-click to load in a bullet!" : "";
    return describe(replace_all(std::move(text), "\n@", "\n" + std::string(state) + std::string(load)));
  }

  void add_firing(std::string_view suffix, const Firearm& firearm) {
    ItemDef def = item(suffix, suffix);
    def.description = description(std::string(gun_.text), by_rounds() ? "#27a600 Gun is ready to fire!"  //
                                                                      : "#27a600 The gun is loaded!");
    // The handlers capture this local reference and not `this`, because the States object is gone
    // by the time anybody clicks.
    Server& server = server_;
    // An automatic gun gets no click handler: it fires for as long as the button is held, which is
    // handled elsewhere.
    if (!gun_.automatic)
      def.on_use = in_hand([&server](ItemStack& stack, Player& player) { shoot_gun(server, stack, player); });
    // A weapon that empties takes its load at once, even if it has no load sounds.
    const bool rounds = by_rounds() && gun_.after_shot != AfterShot::empties;
    def.on_secondary_use = in_hand([&server, rounds](ItemStack& stack, Player& player) {
      (rounds ? single_load_gun : reload_gun)(server, stack, player);
    });
    def.extensions.get<Firearm>() = firearm;
    if (gun_.zoom > 0) def.extensions.get<State>().weapon_zoom = gun_.zoom;
    put(suffix, std::move(def));
  }

  /// Between two shots, or with a round on its way in.
  void add_cycling() {
    ItemDef def = item("_rld", "_rld");
    if (gun_.cycling_scale) def.wield_scale = *gun_.cycling_scale;
    State& state = def.extensions.get<State>();
    // The state turns back into the bare gun by this name.
    state.loaded_gun = name_;
    // The second half of the action is heard here; eject_shell plays the first, "a".
    if (gun_.after_shot == AfterShot::ejects) state.loaded_sound = action_sound("b");
    put("_rld", std::move(def));
  }
  /// The sounds of a pump, or of a bolt.
  std::string action_sound(std::string_view which) const {
    return (by_rounds() ? "gunvale_shotgun_reload_" : "gunvale_rifle_reload_") + std::string(which);
  }

  // A spent gun looks like the ready one, so only its description and its clicks tell them apart.
  void add_spent() {
    ItemDef def = item("_uld", "");
    def.description = description(spent_text(gun_), by_rounds() ? "#be0d00 Right-click, to eject the empty shell!"
                                                                : "#be0d00 Right-click to eject empty bullet shell");
    Server& server = server_;
    // Pulling the trigger merely clicks; the case has to be ejected by a right click first.
    def.on_use = in_hand([&server](ItemStack&, Player& player) { play(server, "gunvale_empty", player.pos()); });
    // The name, time and sound are copied into the handler, since it outlives this object.
    def.on_secondary_use =
        in_hand([&server, next = name_ + "_rld", time = gun_.eject_time, sound = action_sound("a")](
                    ItemStack& stack, Player& player) { eject_shell(server, stack, player, next, time, sound); });
    if (gun_.spent_zoom > 0) def.extensions.get<State>().weapon_zoom = gun_.spent_zoom;
    put("_uld", std::move(def));
  }

  void add_stages() {
    std::string suffix = "_r";
    // Three load sounds make `_r`, `_rr` and `_rrr`; each names the next, and the last names the
    // bare gun.
    for (size_t i = 0; i < stages_.size(); ++i, suffix += 'r') {
      const bool first = i == 0, last = i + 1 == stages_.size();
      std::string_view looks = first ? "_rld" : "";  // without its magazine
      // With a single step, being the first wins over being the last, so it shows `_noclip`.
      if (gun_.after_shot == AfterShot::ejects) looks = first ? "_noclip" : last ? "_rld" : "";
      if (gun_.after_shot == AfterShot::cycles) looks = last ? "_rld" : "";  // the slide is back
      ItemDef def = item(suffix, looks);
      def.extensions.get<GunState>().loads = true;
      State& state = def.extensions.get<State>();
      state.gv_next_reload = last ? name_ : name_ + suffix + "r";
      state.load_sound = stages_[i];
      put(suffix, std::move(def));
    }
  }

  Server& server_;
  const Gun& gun_;
  const std::string name_;
  const NameList stages_;
};

}  // namespace

// The guns behind the span must live as long as the server's items, which point to them.
void register_guns(Server& server, std::span<const Gun> guns) {
  for (const Gun& gun : guns) States(server, gun).add();
}

}  // namespace gunvale
