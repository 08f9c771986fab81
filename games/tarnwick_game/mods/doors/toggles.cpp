/*
 * Opens and closes doors and trapdoors, and holds what locked ones share: ownership, dig checks
 * and keys. A click, a key or a `DoorObject` ends in `toggle_door` or `toggle_trapdoor`, which
 * check the node's extension and the user's right, play the sound and swap the node. A door's
 * state is a number in its metadata, while a trapdoor's is the end of its node name. `add_toggles`
 * puts these functions into the slots of `Doors` and registers the hidden upper half.
 */
#include "doors/parts.h"

namespace doors {
namespace {

using namespace engine;

// The index is the new state, not the old one. Opening "_a" goes to state 1, so it takes "_c" and
// adds 1; closing goes to state 0 and adds 3, which brings param2 back modulo 4.
struct Variant {
  const char* suffix;
  int turn;  // of param2, on coming to it
};
constexpr Variant kVariants[4] = {{"_a", 3}, {"_c", 1}, {"_b", 1}, {"_d", 3}};  // by state

/// Doors of older worlds keep their owner under another key.
void take_over_owner(Server& server, Pos pos) {
  auto& meta = server.world.meta(pos);
  const std::string owner = meta.get("doors_owner");
  // An owner under the old key wins over what "owner" holds. Clearing the old key afterwards keeps
  // it from undoing a later change of owner.
  if (owner.empty()) return;
  meta.set("owner", owner);
  meta.set("doors_owner", "");
}

bool may_use(Server& server, Pos pos, Actor* clicker) {
  // Has to come first: an old locked door has no "owner" yet and would pass as nobody's in the
  // last line.
  take_over_owner(server, pos);
  if (clicker) return server.packages.get<default_::Default>().can_interact_with_node(clicker, pos);
  return server.world.meta(pos).get("owner").empty();
}

void play(Server& server, Pos pos, const std::string& sound, double gain) {
  server.play_sound(sound, {.pos = Vec3(pos), .gain = gain, .max_hear_distance = 10}, true);
}

/// Bit 0: open. 2 and 3: hinged on the right. None for what is no state.
std::optional<int> state_of(const Server& server, Pos pos, const Node& node) {
  const NodeMeta* const meta = server.world.find_meta(pos);
  const std::string text = meta ? meta->get("state") : "";
  if (text.empty()) return node.name.ends_with("_b") ? 2 : 0;  // written into the world without metadata
  const auto state = parse_number(text);
  // Text that is no number, a fraction such as 1.5, or a value outside 0 to 3 gives none, and the
  // door then refuses to move. This also keeps the index into `kVariants` in range.
  return state && *state >= 0 && *state <= 3 && *state == std::floor(*state) ? std::optional(int(*state))
                                                                             : std::nullopt;
}

bool toggle_door(Server& server, Pos pos, Actor* clicker) {
  const Node node = server.world.get_node(pos);
  const ItemDef* const def = server.world.def(pos);
  const DoorNode* const door = def ? def->extensions.find<DoorNode>() : nullptr;
  // The right to use is checked after the kind of node, so metadata of other nodes is not touched.
  if (!door || !may_use(server, pos, clicker)) return false;
  const auto old_state = state_of(server, pos, node);
  // Values above 3 are no plain turn about the upright axis, and the sum below would change them
  // into one.
  if (!old_state || node.param2 > 3) return false;
  // Flips open and closed and keeps the hinge: 0 and 1 change places, as do 2 and 3.
  const int state = *old_state ^ 1;
  const bool opens = state & 1;
  play(server, pos, opens ? door->sound_open : door->sound_close, opens ? door->gain_open : door->gain_close);
  const Variant& variant = kVariants[state];
  // The name is built from the door's own name, not from the node's, so a variant that does not
  // fit its state is put right here. From state 2 at param2 0 the result is "_d" at (0 + 3) % 4 =
  // 3.
  server.world.swap_node(pos,
                         Node{door->name + variant.suffix, node.param1, uint8_t((node.param2 + variant.turn) % 4)});
  server.world.meta(pos).set_int("state", state);
  return true;
}

bool toggle_trapdoor(Server& server, Pos pos, Actor* clicker) {
  const Node node = server.world.get_node(pos);
  const ItemDef* const def = server.world.def(pos);
  const TrapdoorNode* const trapdoor = def ? def->extensions.find<TrapdoorNode>() : nullptr;
  if (!trapdoor || !may_use(server, pos, clicker)) return false;
  const bool opens = !node.name.ends_with("_open");
  play(server, pos, opens ? trapdoor->sound_open : trapdoor->sound_close,
       opens ? trapdoor->gain_open : trapdoor->gain_close);
  // Cuts the five characters of "_open" or adds them, so both forms must be registered under names
  // that differ in just that. The facing stays the same.
  const std::string other =
      opens ? std::string(node.name) + "_open" : std::string(node.name.substr(0, node.name.size() - 5));
  server.world.swap_node(pos, Node{other, node.param1, node.param2});
  return true;
}

}  // namespace

// Reads the world anew at each call, so the object stays right after others have moved the door. A
// door without metadata counts as closed.
bool DoorObject::state() const {
  const Node node = server_.world.get_node(pos);
  if (trapdoor_) return node.name.ends_with("_open");
  const NodeMeta* const meta = server_.world.find_meta(pos);
  return meta && meta->get_int("state") % 2 == 1;
}

bool DoorObject::toggle(Actor* player) const {
  return (trapdoor_ ? doors_.trapdoor_toggle : doors_.door_toggle)(pos, player);
}

// Makes a node answer to its owner. The handlers keep `server` and `doors` by reference, and look
// up `doors.get` at the time of use, so it may be filled in later.
void lock_node(Server& server, const Doors& doors, ItemDef& def, const std::string& kind) {
  def.can_dig = [&server](Pos pos, Actor* digger) {
    take_over_owner(server, pos);
    return server.packages.get<default_::Default>().can_interact_with_node(digger, pos);
  };
  auto& keys = def.extensions.get<default_::KeyNode>();
  keys.on_key_use = [&doors](Pos pos, Player& player) {
    // Goes through the normal toggle with the player, so using a key does not skip the ownership
    // check. Where no door is found, nothing happens.
    if (const auto door = doors.get(pos)) door->toggle(&player);
  };
  const std::string refusal = kind == "door" ? "You do not own this locked door." : "You do not own this trapdoor.";
  keys.on_skeleton_key_use = [&server, refusal, lock = "a locked " + kind](Pos pos, Player& player,
                                                                           const std::string& secret) {
    take_over_owner(server, pos);
    return default_::bind_key(server, pos, player, secret, t(refusal), t(lock));
  };
}

NodeSounds sounds_or_wood(const Server& server, const NodeSounds& given) {
  // One given sound is enough to keep the set as it is; the missing ones are not filled up with
  // wood's.
  if (given.footstep || given.dig || given.dug || given.place) return given;
  return server.packages.get<default_::Default>().node_sound_wood_defaults({});
}

// Has to follow the placing of the node, because it writes into the metadata at that position.
void own_node(Server& server, Pos pos, const std::string& description, const Actor* placer) {
  auto& meta = server.world.meta(pos);
  const std::string name = default_::name_of(placer);
  meta.set("owner", name);
  meta.set("infotext", description + "\n" + t("Owned by @1", name));
}

/// What a door's variants and trapdoors have besides their definition.
static Table tell(const Server& server, std::string_view name) {
  Table facts;
  const ItemDef* const def = server.content.find(name);
  if (!def) return facts;
  // Closing comes first, at 1, and opening second, at 2; swapping them would exchange the sounds
  // for whoever reads the table.
  const auto list = [](Value closing, Value opening) {
    return Table{{1, std::move(closing)}, {2, std::move(opening)}};
  };
  if (const DoorNode* const door = def->extensions.find<DoorNode>())
    facts.set("door", Table{{"name", door->name},
                            {"sounds", list(door->sound_close, door->sound_open)},
                            {"gains", list(door->gain_close, door->gain_open)}});
  // Assigns a new table rather than adding to it: a trapdoor's facts lie at the top level, a
  // door's under "door".
  if (const TrapdoorNode* const trapdoor = def->extensions.find<TrapdoorNode>())
    facts = {{"sound_open", trapdoor->sound_open},
             {"sound_close", trapdoor->sound_close},
             {"gain_open", trapdoor->gain_open},
             {"gain_close", trapdoor->gain_close}};
  return facts;
}

void add_toggles(Server& server, Doors& doors) {
  server.content.about.push_back([&server](std::string_view name) { return tell(server, name); });
  // Goes by registered names, which the registrars add later, so it finds nothing before they have
  // run.
  doors.get = [&server, &doors](Pos pos) -> std::optional<DoorObject> {
    const std::string_view name = server.world.get_node(pos).name;
    if (doors.registered_doors.contains(name)) return DoorObject(server, doors, pos, false);
    if (doors.registered_trapdoors.contains(name)) return DoorObject(server, doors, pos, true);
    return {};
  };
  doors.door_toggle = [&server](Pos pos, Actor* clicker) { return toggle_door(server, pos, clicker); };
  doors.trapdoor_toggle = [&server](Pos pos, Actor* clicker) { return toggle_trapdoor(server, pos, clicker); };

  const std::string image = "doors_hidden_segment.png^default_invisible_node_overlay.png";
  ItemDef hidden{.description = t("Hidden Door Segment"),
                 .inventory_image = image,
                 .wield_image = image,
                 .groups = "not_in_creative_inventory=1"};
  hidden.drawtype = DrawType::airlike;
  hidden.paramtype = ParamType::light;
  hidden.paramtype2 = ParamType2::facedir;
  hidden.sunlight_propagates = true;
  // Can be neither pointed at nor dug, so players deal with the lower half, whose boxes reach up
  // here.
  hidden.pointable = hidden.diggable = false;
  hidden.drop = "";
  // A sliver in one corner, 2/32 wide and 3/32 high, that ends at the top of the cell.
  hidden.collision_box =
      fixed_box({-15.0 / 32, 13.0 / 32, -15.0 / 32, -13.0 / 32, 0.5, -13.0 / 32});  // what falls rests on it
  // A blast leaves this half alone. It goes with the lower one, and stays where a locked door
  // withstands the blast.
  hidden.extensions.get<default_::BlastNode>().on_blast = [](Pos, double) { return std::vector<std::string>(); };
  server.content.register_node(kHidden, std::move(hidden));
}

}  // namespace doors
