/*
 * Keeps what shelves hold, and who may reach it, in their node's metadata, and shows it to players
 * through detached inventories. A Compartment is a light handle, made anew from position and index
 * wherever one is needed; the contents aren't in it, so handles to the same place agree.
 * add_shelves hooks the pieces up: building creates parts or an inventory, digging needs them
 * empty, and destruction throws out what's left. A player's move passes the allow callbacks of
 * make_inventory, which ask admits, and changed then copies the touched slots into the metadata.
 */
#include "furnex/decor_api/shelves.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/server/clicks.h"

namespace furnex {
namespace {

constexpr double kPartsReach = 3;  // no drawer or door is further from its piece's middle

std::optional<ItemStack> read_record(const Value& slot) {
  const std::string* const name = slot["name"].text();
  const double count = slot["count"].number_or(-1), wear = slot["wear"].number_or(0);
  // A missing count turns into -1 and is refused, while a missing wear counts as 0. The ranges are
  // checked before the casts to int, and written so that a NaN fails as well.
  if (!name || !(count >= 0 && count <= 65535) || !(wear >= 0 && wear <= 65535)) return {};
  ItemStack stack(*name, int(count), int(wear));
  if (const Table* const meta = slot["meta"].table()) stack.meta().from_table(*meta);
  return stack;
}

/// What older worlds have kept as a text; none when it can't be read.
std::optional<std::vector<ItemStack>> read_records(const std::string& saved) {
  const auto data = deserialize(saved);
  const Table* const list = data ? data->table() : nullptr;
  // Only a plain list passes: one with the keys 1, 2 and 4, or with a named key, is refused.
  if (!list || size_t(list->length()) != list->size()) return {};
  std::vector<ItemStack> stacks;
  for (const auto& [slot, value] : *list) {
    auto stack = read_record(value);
    // One bad record refuses the whole list, so that no stack gets lost unnoticed.
    if (!stack) return {};
    stacks.push_back(std::move(*stack));
  }
  return stacks;
}

// Without a cooking recipe the result's time is 0.
bool is_cookable(const Server& server, const ItemStack& stack) {
  return server.crafting.get_craft_result({.method = CraftMethod::cooking, .width = 1, .items = {stack}}).time > 0;
}

std::vector<Compartment> compartments(Server& server, Pos pos) {
  std::vector<Compartment> all;
  // Indices start at 1, and the first one without a shelf ends the loop. For a node without
  // shelves the result is empty.
  for (int i = 1; Compartment here{server, pos, i}; ++i) all.push_back(here);
  return all;
}

/// It finds its place itself.
void add_part(const Compartment& here, bool second) {
  const Table owner{{"name", here.server.world.get_node(here.pos).name}, {"pos", here.pos}};
  // The keys are places in the list that ShelfPart::on_activate reads. Place 1 holds a table and
  // not a text, so it reads from there.
  const Table data{{1, owner}, {2, 0}, {3, here.index}, {7, second}};
  here.server.objects.add_entity(here.pos, here.shelf->part, serialize(data));
}

/// Each drawer and door once: those from before go.
void set_shelves(Server& server, Pos pos) {
  // The old parts must go first: a new one that meets a settled double removes itself in settle.
  for (ShelfPart* const part : parts_of(server, pos)) part->object.remove();
  for (const Compartment& here : compartments(server, pos)) {
    // A compartment that doesn't open has no part to make its inventory later, so it's made here.
    if (here.shelf->opening == Opening::none)
      here.make_inventory();
    else
      add_part(here, false);
    if (here.shelf->opening == Opening::doors) add_part(here, true);
  }
}

// Runs when the piece is punched. If one compartment has fewer parts than its opening needs, all
// are built anew, which is why the loop ends there.
void bring_back_parts(Server& server, Pos pos) {
  for (const Compartment& here : compartments(server, pos)) {
    const size_t whole = here.shelf->opening == Opening::none ? 0 : here.shelf->opening == Opening::doors ? 2 : 1;
    if (here.parts().size() < whole) return set_shelves(server, pos);
  }
}

// Contents that can't be read count as not empty, so such a piece can't be dug.
bool is_empty(Server& server, Pos pos) {
  for (const Compartment& here : compartments(server, pos)) {
    const std::vector<ItemStack>* const stacks = here.contents();
    if (!stacks || std::any_of(stacks->begin(), stacks->end(), [](const ItemStack& s) { return !s.empty(); }))
      return false;
  }
  return true;
}

/// What is locked or can't be read stands; else everything is thrown out.
std::vector<std::string> blow_up(Server& server, Pos pos) {
  // Every compartment is checked before the first is emptied: a single locked or unreadable one
  // protects the whole piece, and nothing drops.
  std::vector<Compartment> all = compartments(server, pos);
  for (const Compartment& here : all)
    if (const auto lock = here.lock(); !here.contents() || !lock || !lock->owner.empty()) return {};
  std::vector<std::string> drops;
  for (const ItemStack& stack : server.node_drops(server.world.get_node(pos))) drops.push_back(stack.to_string());
  for (Compartment& here : all)
    for (const ItemStack& stack : here.take_out()) drops.push_back(stack.to_string());
  // Comes after take_out, since removing the node runs on_destruct and with it clear_out, which
  // would otherwise throw the same stacks out again.
  server.world.remove_node(pos);
  return drops;
}

/// A piece that goes leaves there what it holds.
void clear_out(Server& server, Pos pos) {
  for (ShelfPart* const part : parts_of(server, pos)) part->object.remove();
  // The node still stands while on_destruct runs, so its compartments can be found.
  for (Compartment& here : compartments(server, pos)) {
    for (const ItemStack& stack : here.take_out()) server.objects.add_item(pos, stack);
    server.remove_detached(here.name("inv"));
  }
}

}  // namespace

void add_shelves(Server& server, PieceDef& piece, Shelves shelves) {
  ItemDef& node = piece.node;
  // Read before the shelves are moved away. At least one is needed, and the first decides whether
  // clicks go to the node or to its parts.
  const bool is_clicked = shelves.list.front().opening == Opening::none;
  node.extensions.get<Shelves>() = std::move(shelves);
  node.extensions.get<default_::RotateNode>();  // the screwdriver never turns it
  node.extensions.get<default_::BlastNode>().on_blast = [&server](Pos pos, double) { return blow_up(server, pos); };
  // The capture moves the piece's own handler out before the new one takes its place, so both run,
  // the piece's own first.
  node.on_construct = [&server, own = std::move(node.on_construct)](Pos pos) {
    own(pos);
    set_shelves(server, pos);
  };
  node.on_destruct = [&server, own = std::move(node.on_destruct)](Pos pos) {
    own(pos);
    clear_out(server, pos);
  };
  node.can_dig = [&server](Pos pos, Actor*) { return is_empty(server, pos); };
  node.on_punch = [&server](Pos pos, const Node&, Actor*, const Pointed&) { bring_back_parts(server, pos); };
  if (!is_clicked) return;
  node.on_rightclick = [&server](Pos pos, const Node&, Actor* clicker, ItemStack,
                                 const Pointed&) -> std::optional<ItemStack> {
    const Compartment here(server, pos, 1);
    Player* const player = as_player(clicker);
    if (!player || !here.admits(player)) return {};
    if (!server.detached(here.name("inv"))) here.make_inventory();  // nobody has looked since the start
    here.show_to(*player);
    return {};
  };
}

// ---- A compartment

Compartment::Compartment(Server& server, Pos pos, int index, const Shelves* was)
    : server(server), pos(pos), index(index), shelves(was) {
  // A caller can pass the shelves of a piece that's gone, as ShelfPart::leave does; otherwise the
  // node in the world tells them. An index out of range leaves shelf unset, which is how callers
  // see that there's no such compartment.
  if (const ItemDef* const def = was ? nullptr : server.world.def(pos)) shelves = def->extensions.find<Shelves>();
  if (shelves && index >= 1 && index <= int(shelves->list.size())) shelf = &shelves->list[size_t(index - 1)];
}

std::string Compartment::name(std::string_view kind) const {
  // Unique to piece, index, kind and place: the "inv" of a "desk" with index 1 at 10, 5, -3 is
  // "furnex:desk_1_inv_10_5_-3".
  return fmt::format("furnex:{}_{}_{}_{}_{}_{}", shelves->common_name, index, kind, pos.x, pos.y, pos.z);
}

std::string Compartment::key(std::string_view name) const {
  // The first compartment's keys have no number: "inv_list", then "inv_list_2" for the second.
  return index == 1 ? std::string(name) : fmt::format("{}_{}", name, index);
}
const std::string& Compartment::text(std::string_view name) const { return server.world.meta(pos).get(key(name)); }
void Compartment::set_text(std::string_view name, std::string_view text) const {
  server.world.meta(pos).set(key(name), text);
}

// Returns the stored stacks, or null if they can't be read. A text from older worlds is turned
// into a real list on the first call, so this may write although it's const. The list gets room
// for all saved stacks: ten of them on a shelf of 4 by 2 make ten slots, not eight. An unreadable
// text stays as it is.
const std::vector<ItemStack>* Compartment::contents() const {
  NodeMeta& meta = server.world.meta(pos);
  const std::string list = key("inv_list");
  if (const std::string& saved = meta.get(list); !saved.empty()) {
    const auto stacks = read_records(saved);
    if (!stacks) return nullptr;
    meta.inventory().set_size(list, std::max(int(stacks->size()), shelf->w * shelf->h));
    meta.inventory().set_list(list, *stacks);
    meta.remove(list);
  }
  return &meta.inventory().get_list(list);
}

Inventory& Compartment::slots() const {
  Inventory& inventory = server.world.meta(pos).inventory();
  const std::string list = key("inv_list");
  // Only ever grows the list, since shrinking it would cut off stacks.
  if (contents() && inventory.size(list) < shelf->w * shelf->h) inventory.set_size(list, shelf->w * shelf->h);
  return inventory;
}

// Writes the metadata and then the inventory players see, the latter only where it differs.
void Compartment::set_contents(const std::vector<ItemStack>& stacks) {
  slots().set_list(key("inv_list"), stacks);
  Inventory* const shown = server.detached(name("inv"));
  if (shown && shown->get_list(name("list")) != stacks) shown->set_list(name("list"), stacks);
}

// Empties the compartment and returns what was in it, so a second call returns nothing. A text
// that can't be read is handed to keep_unreadable instead, under the name without its "furnex:",
// which is seven characters.
std::vector<ItemStack> Compartment::take_out() {
  if (!contents()) {
    server.keep_unreadable(name("inv").substr(7), text("inv_list"));
    return {};
  }
  end_cooking();
  return server.world.meta(pos).inventory().set_size(key("inv_list"), 0);
}

void Compartment::take_over(const Value& contents, const Value& lock, const Value& job) {
  const bool holds = contents.table() ? !contents.table()->empty() : !contents.empty();
  // The node's own data wins: once a text or a list is there, what the part carried is ignored.
  const bool taken = !text("inv_list").empty() || server.world.meta(pos).inventory().has_list(key("inv_list"));
  if ((!holds && lock.empty() && job.empty()) || taken) return;
  // Stored as text, so contents() later converts it like any older save. If only a lock or a job
  // came along, an empty table is written. Contents that aren't a table are written too;
  // contents() then returns null and the compartment stays shut.
  set_text("inv_list", serialize(holds ? contents : Table()));
  set_text("lock_info", serialize(lock));
  if (!job.empty()) set_text("cook_info", serialize(job));
}

// There are three outcomes: no value when the text can't be read, a Lock with an empty owner when
// it's unlocked, and otherwise the owner with the share group. Data without an owner counts as
// unreadable, so damage never opens a shelf. Callers must tell the first two apart.
std::optional<Lock> Compartment::lock() const {
  const std::string& saved = text("lock_info");
  const auto data = saved.empty() ? std::optional<Value>(Value()) : deserialize(saved);
  if (!data) return {};
  if (data->empty()) return Lock();
  Lock lock{.owner = (*data)["owner"].text_or("")};
  const Value& share = (*data)["share"];
  if (lock.owner.empty() || (!share.empty() && !share.table())) return {};
  for (int i = 1; !share[i].empty(); ++i) lock.share.push_back(share[i].text_or(""));
  return lock;
}

void Compartment::set_lock(const Lock& lock) {
  Table share;
  for (const std::string& name : lock.share) share.push_back(name);
  set_text("lock_info", serialize(lock.owner.empty() ? Value() : Table{{"owner", lock.owner}, {"share", share}}));
  const std::string infotext = build_infotext(server.packages.get<Furnex>(), lock);
  // Without parts the node itself shows the text; otherwise each drawer or door does. Parts that
  // wake later fetch it in settle.
  if (shelf->opening == Opening::none) server.world.meta(pos).set("infotext", infotext);
  for (ShelfPart* const part : parts()) part->properties.infotext = infotext;
}

// Says whether somebody may use the compartment now: they must be near, and both lock and contents
// must be readable. If either isn't, even the owner is refused.
bool Compartment::admits(Actor* who) const {
  if (!shelf || !who || !is_near(server.content, *who, pos)) return false;
  const auto lock = this->lock();
  if (!lock || !contents()) {
    server.log.error(fmt::format("What {} keeps can't be read; it stays shut.", name("inv")));
    return false;
  }
  return lock->owner.empty() || lock->owner == who->name() ||
         std::find(lock->share.begin(), lock->share.end(), who->name()) != lock->share.end();
}

void Compartment::make_inventory() const {
  if (!contents()) return;
  // Whoever stands there by now may be another piece: then this inventory reaches nothing.
  const auto admits = [&server = server, pos = pos, index = index](const Inventory& inventory, Actor* who) {
    const Compartment here(server, pos, index);
    return here.admits(who) && server.detached(here.name("inv")) == &inventory;
  };
  // Both lambdas take position and index by value and build a new Compartment, as this handle may
  // be gone when a callback runs.
  const auto changed = [&server = server, pos = pos, index = index](
                           const Inventory& inventory, std::initializer_list<int> where, Actor* who, bool put) {
    Compartment(server, pos, index).changed(inventory, where, who, put);
  };
  // The allow callbacks return how many items may pass, here all or none. A cooker takes only what
  // has a cooking recipe; moves within it aren't checked for that, as the stack has already
  // passed.
  Inventory& inventory = server.create_detached(
      name("inv"),
      {.allow_move = [admits](Inventory& inv, const std::string&, int, const std::string&, int, int count,
                              Actor* who) { return admits(inv, who) ? count : 0; },
       .allow_put =
           [admits, &server = server, cooker = shelf->holds == Holds::cooker](Inventory& inv, const std::string&, int,
                                                                              const ItemStack& stack, Actor* who) {
             return admits(inv, who) && (!cooker || is_cookable(server, stack)) ? stack.count() : 0;
           },
       .allow_take = [admits](Inventory& inv, const std::string&, int, const ItemStack& stack,
                              Actor* who) { return admits(inv, who) ? stack.count() : 0; },
       .on_move =
           [changed](Inventory& inv, const std::string&, int from, const std::string&, int to, int, Actor* who) {
             changed(inv, {from, to}, who, false);
           },
       .on_put = [changed](Inventory& inv, const std::string&, int slot, const ItemStack&,
                           Actor* who) { changed(inv, {slot}, who, true); },
       .on_take = [changed](Inventory& inv, const std::string&, int slot, const ItemStack&,
                            Actor* who) { changed(inv, {slot}, who, false); }});
  inventory.set_size(name("list"), shelf->w * shelf->h);
  inventory.set_list(name("list"), *contents());
}

// Carries a finished change from the shown inventory to the stored one. A move from slot 0 to slot
// 3 copies both slots, a put or take just one. Whatever is put into a trash is wiped from both
// inventories.
void Compartment::changed(const Inventory& inventory, std::initializer_list<int> where, Actor* who, bool put) {
  if (put && shelf->holds == Holds::trash) {
    set_contents({ItemStack()});
    server.play_sound("furnex_trash", {.to_player = default_::name_of(who)}, true);
    return;
  }
  Inventory& kept = slots();
  for (const int slot : where) kept.set_stack(key("inv_list"), slot, inventory.get_stack(name("list"), slot));
  // No time passes, but the cooker learns at once that its slots have changed.
  if (shelf->holds == Holds::cooker) cook(0, put);
}

// The search by distance also meets parts of neighbouring pieces, so the position each one is
// connected to decides.
std::vector<ShelfPart*> parts_of(const Server& server, Pos pos) {
  std::vector<ShelfPart*> parts;
  for (const ObjectRef& object : server.objects.objects_near(pos, kPartsReach))
    if (auto* const part = object.entity<ShelfPart>(); part && part->connected_to.pos == pos) parts.push_back(part);
  return parts;
}

std::vector<ShelfPart*> Compartment::parts() const {
  std::vector<ShelfPart*> parts = parts_of(server, pos);
  std::erase_if(parts, [&](const ShelfPart* part) { return part->shelf_data_i != index; });
  return parts;
}

// Opens with 1 and closes with -1, both doors of a pair together. A compartment without parts
// stays silent.
void Compartment::swing(int dir) const {
  const std::vector<ShelfPart*> parts = this->parts();
  for (ShelfPart* const part : parts) part->swing(dir, *shelf);
  if (!parts.empty())
    server.play_sound(std::string(shelf->sound) + (dir > 0 ? "_open" : "_close"),
                      {.pos = parts.front()->object.pos(), .fade = 1, .max_hear_distance = 10}, true);
}

}  // namespace furnex
