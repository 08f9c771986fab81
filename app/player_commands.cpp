// Being a player: moving, carrying, talking, answering forms. Clicks are in clicks.cpp.
#include <cmath>
#include <numbers>

#include "app/clicks.h"
#include "app/describe.h"
#include "app/names.h"
#include "app/outcome.h"
#include "app/words.h"
#include "engine/items/craft_grid.h"

namespace console {
namespace {

Clients& clients(Console& c) { return c.server().clients(); }

/// The game's own no is an answer; the server's is a failure.
std::string answer(const Taken& taken) {
  // Three outcomes come out of this: a failure is thrown, a refusal by the game is returned as its
  // reason, and an empty text means it was done. Callers such as `hold` and `move` test for the
  // empty text before they describe a success.
  if (!taken) throw Failure(taken.reason);
  return taken.reason;
}

// ---- Who is here

std::string join_as(Console& c, Words& words) {
  const std::string name = words.word("a player's name");
  std::string language;
  int form_version = 6;
  while (words.more()) {
    const std::string word = words.word("");
    // Without a = the mark is the end of the word, so all of it is the key and the value is empty.
    // For `language=de` the mark is 8 and the value starts at 9.
    const size_t mark = std::min(word.find('='), word.size());
    // The second min keeps substr within the word when there is no =, as a start beyond the end
    // throws.
    const std::string key = word.substr(0, mark), value = word.substr(std::min(mark + 1, word.size()));
    // Tried on any value but used for form_version alone, where a text that is no number or one
    // outside 1 to 100 ends in the failure below.
    const auto number = parse_number(value);
    if (key == "language")
      language = value;
    else if (key == "form_version" && number && *number >= 1 && *number <= 100)
      form_version = int(*number);
    else
      throw Failure("a player can join with language=CODE and form_version=NUMBER, not with \"" + word + "\"");
  }
  // Throws when the server turns the player away, so that the one who acted before goes on acting.
  answer(clients(c).join(name, language, form_version));
  c.act_as(name);
  return {};
}
std::string leave(Console& c, Words& words) {
  words.end();
  clients(c).leave(c.player().name());
  return {};
}
std::string as(Console& c, Words& words) {
  const std::string name = words.word("a player's name");
  words.end();
  // Checked before act_as, so a wrong name leaves the acting player as it was.
  if (!c.server().get_player_by_name(name)) throw Failure(name + " is not here; `join " + name + "` brings them");
  c.act_as(name);
  return {};
}
std::string players(Console& c, Words& words) {
  words.end();
  std::vector<std::string> names;
  for (const Player* const player : c.server().get_connected_players()) names.push_back(player->name());
  return join(names, "\n");
}
std::string player(Console& c, Words& words) {
  const std::string key = words.more() ? words.word("") : "";
  words.end();
  return player_text(c, c.player(), key);
}

// ---- Moving and looking

std::string go(Console& c, Words& words) {
  const Vec3 pos = words.point();
  words.end();
  Player& player = c.player();
  // Loads the cell aimed for before the player is put there, so that the world there can be read
  // below.
  c.load(round_pos(pos), round_pos(pos));
  // Lets go of what the player is attached to, such as a cart, before the position is set.
  player.ref().detach();
  player.set_pos(pos);
  // Speed from a fall or a run before must not carry on at the new place.
  player.ref().set_velocity({});
  // Falls are measured from here on: going from height 20 to the ground would otherwise count as a
  // fall of 20.
  player.fall_from = pos.y;
  // The cell of the eyes decides, not that of the feet: whoever has a solid node around the head
  // is stuck inside it.
  const Pos head = round_pos(player.eye_pos());
  if (c.for_people() && c.server().world.traits(head).walkable)
    return "You are inside of " + std::string(c.server().world.get_node(head).name) + "; `dig` gets you out.";
  return {};
}
std::string here(Console& c, Words& words) {
  words.end();
  return cell_text(round_pos(c.player().pos()));
}
std::string look(Console& c, Words& words) {
  Player& player = c.player();
  if (!words.more() && c.for_people()) {
    // Turns the yaw into quarter turns from north, counted towards west: 90 degrees give 1, and
    // -90 give -1, which & 3 makes 3, east. The entries of kCompass must stand in that order.
    const auto turn = size_t(std::lround(player.look_yaw / (std::numbers::pi / 2))) & 3;
    return "You look " + std::string(kCompass[turn].first) + ", at " + point(c, words);
  }
  if (words.next_is_point()) {
    const Vec3 pos = words.point();
    words.end();
    // The comma drops what look_at returns: turning to a place answers nothing.
    return look_at(c, pos), "";
  }
  // Starts from the present yaw, so `up` and `down` change only the pitch, while a compass word
  // turns the player and levels the look.
  double yaw = player.look_yaw * 180 / std::numbers::pi, pitch = 0;
  if (const auto way = words.compass()) {
    yaw = *way;
  } else if (words.peek() == "up" || words.peek() == "down") {
    // peek has only looked at the word; this call takes it, so that words.end() finds nothing
    // left.
    pitch = words.word("") == "up" ? 90 : -90;
  } else {
    yaw = words.number("where to look (X,Y,Z, north, up, or a yaw, 0 is north, 90 west)");
    pitch = words.number("the pitch (0 level, 90 up, -90 down)");
  }
  words.end();
  // Typed angles are degrees, the player's are radians.
  return answer(clients(c).look(player, yaw * std::numbers::pi / 180, pitch * std::numbers::pi / 180));
}

std::string keys(Console& c, Words& words) {
  // Ties the typed word to the member it sets; the failure text below lists the same words and has
  // to follow changes here.
  constexpr std::pair<std::string_view, bool Keys::*> kKeys[] = {
      {"up", &Keys::up},     {"down", &Keys::down},   {"left", &Keys::left}, {"right", &Keys::right},
      {"jump", &Keys::jump}, {"sneak", &Keys::sneak}, {"aux1", &Keys::aux1}, {"zoom", &Keys::zoom},
      {"dig", &Keys::dig},   {"place", &Keys::place}};
  // Begins anew at each call, so keys not named are let go, and `keys` alone releases them all.
  Keys held;
  while (words.more()) {
    const std::string word = words.word("");
    const auto key = std::find_if(std::begin(kKeys), std::end(kKeys), [&](auto& k) { return k.first == word; });
    if (key == std::end(kKeys))
      throw Failure("the keys are up down left right jump sneak aux1 zoom dig place, not \"" + word + "\"");
    held.*key->second = true;
  }
  return answer(clients(c).set_keys(c.player(), held));
}

// ---- Items

constexpr std::string_view kOwn = "current_player";

/// Whether an item will do for a name, `group:A` or `group:A,B`.
bool serves(const Content& content, std::string_view item, std::string_view wanted) {
  // Without `group:` the name itself is compared, through the content rather than as plain text.
  if (!is_group(wanted)) return content.matches(item, NameList(wanted));
  const ItemDef* const def = content.find(item);
  // A stack's name may have no definition, and then it belongs to no group. The call goes to the
  // overload that takes the definition, not back to this function.
  return def && serves(content, *def, wanted);
}
/// The first slot of "main" that has it. A person may say it shorter: `torch`, `wood` for any kind, `pick`.
int slot_with(Console& c, const Inventory& inventory, const std::string& wanted) {
  const Content& content = c.server().content;
  const auto& main = inventory.get_list("main");
  // Gives slots counted from 1, so that 0 is free to mean that none will do.
  const auto find = [&](const auto& will_do) {
    const auto found = std::ranges::find_if(main, [&](auto& stack) { return !stack.empty() && will_do(stack.name()); });
    return found == main.end() ? 0 : int(found - main.begin()) + 1;
  };
  int slot = find([&](const std::string& item) { return serves(content, item, wanted); });
  // Short names are for people only, and a name with a colon is already complete, so it is not
  // tried in other ways.
  if (slot || !c.for_people() || wanted.find(':') != wanted.npos) return slot;
  // From exact to loose: `wood` takes default:wood even if another kind of the group lies in an
  // earlier slot, then anything in group:wood, and last a name that has the word in it, as `pick`
  // finds default:pick_stone.
  slot = find([&](const std::string& item) { return short_name(item) == wanted; });
  if (!slot) slot = find([&](const std::string& item) { return serves(content, item, "group:" + wanted); });
  if (!slot) slot = find([&](const std::string& item) { return has_word(item, wanted); });
  return slot;
}

std::string hold(Console& c, Words& words) {
  const std::string what = words.word("a slot or an item");
  words.end();
  Player& player = c.player();
  const auto number = parse_number(what);
  // Numbers are slots. The upper bound keeps the conversion to int defined, and a number out of
  // range becomes 0, which is left to select to judge.
  const int slot =
      number ? (*number >= 1 && *number <= 1e6 ? int(*number) : 0) : slot_with(c, *player.inventory(), what);
  // Only a name can fail here; an empty slot may be chosen by number, which answers that the hand
  // is empty.
  if (!number && !slot) throw Failure("there is no \"" + what + "\" in \"main\"; `inv` shows what there is");
  const std::string reason = answer(clients(c).select(player, slot));
  if (!c.for_people() || !reason.empty()) return reason;
  const ItemStack& held = player.inventory()->get_stack("main", slot);
  return held.empty() ? "Your hand is empty." : "You hold " + c.plain_item(held) + '.';
}

std::string inv(Console& c, Words& words) {
  const std::string place = words.more() ? words.place() : "current_player";
  words.end();
  // Only one's own things require an acting player; for other places none is passed if there is
  // none.
  const Player* const player = place == "current_player" ? &c.player() : c.player_or_none();
  const auto address = c.server().parse_address(place, player);
  // A node's inventory is looked up only after its cell has been loaded.
  if (address && address->kind == InventoryAddress::Kind::node) c.load(address->pos, address->pos);
  const Inventory* const inventory = address ? c.server().inventory(*address) : nullptr;
  if (!inventory) throw Failure("there is no inventory");
  return join(inventory_lines(c, *inventory), "\n");
}

std::string give(Console& c, Words& words) {
  ItemStack stack(words.item());
  const int64_t count = words.more() ? words.whole("the number", 1, 1'000'000) : 1;
  words.end();
  const Content& content = c.server().content;
  // Puts the registered name in place of an alias, so the stack joins those that are already
  // there.
  stack.set_name(content.resolve(stack.name()));
  Inventory& inventory = *c.player().inventory();
  // Made before the items are added, since its text tells what has changed from then on.
  Outcome outcome(c);
  // An item may bring a count of its own, which multiplies: 5 in the item and 3 typed make 15. A
  // million times a large stack would not fit an int, hence the 64 bits.
  for (int64_t left = count * stack.count(); left > 0;) {
    ItemStack part = stack;
    // Splits into full stacks: 250 of an item that stacks to 99 go in as 99, 99 and 52.
    part.set_count(int(std::min<int64_t>(left, stack.stack_max(content))));
    left -= part.count();
    const ItemStack over = inventory.add("main", std::move(part));
    // What already went in stays. With room for just one stack of those 250, the second comes back
    // whole and the third was not tried: 99 + 52 = 151 are left over.
    if (!over.empty()) throw Failure("\"main\" is full: " + std::to_string(left + over.count()) + " are left over");
  }
  return outcome.text();
}

std::string hp(Console& c, Words& words) {
  const double hp = words.number("the health");
  words.end();
  Player& player = c.player();
  // A dead player needs the respawn, not a number, so the health is left alone and the answer says
  // how to go on.
  if (player.dead) return player.name() + " is dead; `submit respawn=true` begins again";
  player.set_hp(hp);
  return {};
}

std::string move(Console& c, Words& words) {
  constexpr int kMost = 1'000'000;
  const std::string from = words.place(), from_list = words.word("the list to take from");
  const int from_slot = words.whole("the slot to take from", 1, kMost);
  const std::string to = words.place(), to_list = words.word("the list to put into");
  const int to_slot = words.whole("the slot to put into", 1, kMost);
  Player& player = c.player();
  int count = 0;
  // Without COUNT the whole stack at the source is meant. The count stays 0 if the place has no
  // inventory or the slot is empty.
  if (words.more()) {
    count = words.whole("the number", 1, kMost);
  } else if (const auto address = c.server().parse_address(from, &player)) {
    const Inventory* const inventory = c.server().inventory(*address);
    count = inventory ? inventory->get_stack(from_list, from_slot).count() : 0;
  }
  words.end();
  // Looks the target up anew at each call and returns a copy, so the stack from before the move
  // can be compared with the one after it.
  const auto stack_there = [&]() -> ItemStack {
    const auto address = c.server().parse_address(to, &player);
    const Inventory* const inventory = address ? c.server().inventory(*address) : nullptr;
    return inventory ? inventory->get_stack(to_list, to_slot) : ItemStack();
  };
  const ItemStack before = stack_there();
  // At least 1 is asked for, so that an empty or unknown source still reaches move_items, which
  // gives the reason.
  const std::string reason =
      answer(clients(c).move_items(player, from, from_list, from_slot, to, to_list, to_slot, std::max(count, 1)));
  if (!c.for_people()) return reason;
  const ItemStack now = stack_there();
  const std::string slot = to_list + ' ' + std::to_string(to_slot);
  // What lay in the target beforehand tells a person why: an occupied slot is named with its
  // content, an empty one just doesn't take the item.
  if (!reason.empty())
    return reason + ": " + slot + (before.empty() ? " doesn't take that" : " holds " + c.plain_item(before));
  // The target can be empty after a move that succeeded, if it doesn't keep what is put in.
  return now.empty() ? "Moved." : slot + " holds " + c.plain_item(now) + " now.";
}

/// Where in "main" all of a stack fits, like stacks first.
int slot_for(Console& c, const Inventory& inventory, const ItemStack& stack) {
  const auto& main = inventory.get_list("main");
  // Takes a started stack only if everything fits: 4 items pass by a slot with room for 2 and go
  // on to an empty one.
  for (size_t i = 0; i < main.size(); ++i)
    if (!main[i].empty() && main[i].merges_with(stack) && main[i].free_space(c.server().content) >= stack.count())
      return int(i) + 1;
  for (size_t i = 0; i < main.size(); ++i)
    if (main[i].empty()) return int(i) + 1;
  // Slots count from 1, so 0 says that there is no room for the whole stack in one place.
  return 0;
}
void clear_grid(Console& c, Player& player) {
  Inventory& own = *player.inventory();
  // Brings what lies on the grid back to "main", slot by slot. What finds no room stays where it
  // is, and the next slot is tried.
  for (int slot = 1; slot <= own.size("craft"); ++slot)
    while (!own.get_stack("craft", slot).empty()) {
      // A copy, because the move below changes the slot and the two are compared afterwards.
      const ItemStack stack = own.get_stack("craft", slot);
      int to = slot_for(c, own, stack);
      int count = stack.count();
      // No single slot takes the whole stack, so one item is moved at a time: 5 items can fill
      // gaps of 2 and 3 that way, in five rounds.
      if (!to) {
        to = slot_for(c, own, stack.peek(1));
        count = 1;
      }
      if (!to || !clients(c).move_items(player, kOwn, "craft", slot, kOwn, "main", to, count)) break;
      // The call may succeed and yet move nothing. Without this check the loop would then try the
      // same move forever.
      if (own.get_stack("craft", slot) == stack) break;
    }
}

/// A row's cells. In `group:flower,color_red` the comma stands between two groups of one cell.
std::vector<std::string> cells_of(const Content& content, std::string_view row) {
  std::vector<std::string> cells;
  for (std::string& word : split(row, ',')) {
    // Only a plain word can be a second group; a full name, a `group:`, a - or an empty text
    // begins a cell of its own.
    const bool bare = !word.empty() && word != "-" && word.find(':') == word.npos;
    const std::string both = cells.empty() ? "" : cells.back() + ',' + word;
    // Joined only if some registered item is in both groups; else the word is an item's short name
    // in the next cell. So `group:dye,color_red,group:wool` gives two cells.
    if (bare && is_group(both) &&
        std::ranges::any_of(item_names(content), [&](auto item) { return serves(content, item, both); }))
      cells.back() = both;
    else
      cells.push_back(std::move(word));
  }
  return cells;
}

std::string craft(Console& c, Words& words) {
  const std::string text = words.word("what to lay out, a,b,c/d,e,f with - for an empty cell,");
  words.end();
  Player& player = c.player();
  Inventory& own = *player.inventory();
  const std::vector<std::string> rows = split(text, '/');
  if (rows.size() > 3) throw Failure("the grid has 3 rows");
  // Things left from before would be part of the recipe, and they may be needed again from "main".
  clear_grid(c, player);
  for (size_t y = 0; y < rows.size(); ++y) {
    const std::vector<std::string> cells = cells_of(c.server().content, rows[y]);
    if (cells.size() > 3) throw Failure("a row of the grid has 3 cells");
    for (size_t x = 0; x < cells.size(); ++x) {
      if (cells[x].empty() || cells[x] == "-") continue;
      // Searched again for each cell, as one item leaves "main" each time and a stack may have run
      // out.
      const int slot = slot_with(c, own, cells[x]);
      if (!slot) {
        // Gives back what was laid out so far before failing.
        clear_grid(c, player);
        // If the whole text is this one item, the person may have meant to name the result, so the
        // hint to the help is added.
        throw Failure("there is not enough \"" + cells[x] + "\" in \"main\"; `inv` shows what there is" +
                      (text == cells[x] ? ", `help craft` how to lay it out" : ""));
      }
      // The grid is numbered row by row from 1: the third cell of the second row, y 1 and x 2, is
      // 3 * 1 + 2 + 1 = 6.
      answer(clients(c).move_items(player, kOwn, "main", slot, kOwn, "craft", int(3 * y + x) + 1, 1));
    }
  }

  // Copied, since the preview changes as soon as the result is taken. It is empty when the layout
  // fits no recipe, and the answer stays "nothing".
  const ItemStack result = own.get_stack("craftpreview", 1);
  std::string made = "nothing";
  if (!result.empty()) {
    // Room is sought before taking, as the result has to go into one slot as a whole.
    const int slot = slot_for(c, own, result);
    if (!slot) {
      clear_grid(c, player);
      throw Failure("\"main\" has no room for " + c.plain(result.to_string()) + "; `drop` makes some");
    }
    // The slot may already hold some of the same item, so the answer is the difference: 3 before
    // and 7 after are told as 4.
    const ItemStack before = own.get_stack("main", slot);
    const Taken taken = clients(c).move_items(player, kOwn, "craftpreview", 1, kOwn, "main", slot, result.count());
    const ItemStack after = own.get_stack("main", slot);
    if (!taken || !taken.reason.empty())
      made = c.plain(taken.reason);
    else if (after.count() > before.count())
      made = c.plain_item(after.peek(after.count() - before.count()));
  }
  // Brings back unused ingredients and what a recipe returns, such as a tool that isn't used up.
  clear_grid(c, player);
  return made;
}

std::string drop(Console& c, Words& words) {
  // The whole stack in hand by default; an empty hand still asks for 1, so the server's answer
  // decides.
  const int count =
      words.more() ? words.whole("the number", 1, 1'000'000) : std::max(1, c.player().wielded_item().count());
  words.end();
  return answer(clients(c).drop(c.player(), count));
}

// ---- Talking and forms

std::string say(Console& c, Words& words) {
  // Takes the rest of the line as it stands, so a message needs no quotes.
  const std::string text = words.rest();
  if (text.empty()) throw Failure("what to say is missing");
  return answer(clients(c).chat(c.player(), text));
}
std::string chat(Console& c, Words& words) {
  words.end();
  // Takes the lines away from the console, so the next `chat` begins after them.
  std::vector<std::string> lines = c.take_chat(c.player().name());
  for (std::string& line : lines) line = c.plain(line);
  return join(lines, "\n");
}

std::string form(Console& c, Words& words) {
  words.end();
  const ShownForm form = c.form();
  // People get a drawing of the form, scripts its text; a form that has a name gets it as a first
  // line.
  const std::string text = c.for_people() ? form_sketch(c) : c.plain(form.text);
  return form.name.empty() ? text : c.plain(form.name) + '\n' + text;
}
std::string submit(Console& c, Words& words) {
  Fields fields;
  while (words.more()) {
    const std::string word = words.word("");
    // Splits at the first =, so a value may hold more of them: `name=a=b` sets name to a=b. A key
    // given twice keeps its last value.
    const size_t mark = word.find('=');
    if (mark == word.npos)
      throw Failure("fields are written KEY=VALUE, a button that is pressed NAME=true; not \"" + word + "\"");
    fields[word.substr(0, mark)] = word.substr(mark + 1);
  }
  // Has to be made before the form is sent, or the changes it causes would go untold.
  Outcome outcome(c);
  const std::string reason = answer(c.submit(fields));
  // A reason from the game comes first; else the answer is what changed, or that nothing did.
  return reason.empty() ? outcome.text("Nothing has changed.") : reason;
}
std::string close(Console& c, Words& words) {
  words.end();
  return answer(c.close_form());
}
std::string hud(Console& c, Words& words) {
  words.end();
  return hud_text(c, c.player());
}

// A row holds the typed word, its arguments, what it does, an example and the function that runs
// it. Scripts depend on the typed word, so renaming a function leaves them working while changing
// the first text breaks them.
constexpr Command kCommands[] = {
    {"join", "NAME [KEY=VALUE]...", "A player comes in, and what follows acts for them. Keys: language, form_version.",
     "join ann language=de", join_as},
    {"leave", "", "The player leaves.", "leave", leave},
    {"as", "NAME", "Acts for another player who is here.", "as bob", as},
    {"players", "", "Who is here.", "players", players},
    {"player", "[KEY]", "What is known of you: pos, hp, breath, wielded, privs and more; or one of these.",
     "player pos", player},
    {"here", "", "The cell you are in.", "here", here},
    {"go", "POS", "Puts you there (operator).", "go 0,20,0", go},
    {"walk", "POS | [N] north ...",
     "Goes there on foot, around what stands in the way, and says where you are then, and what stopped you before.",
     "walk 8 east", walk},
    {"look", "[POS | YAW PITCH | north | up ...]",
     "Turns your look to a place, or by degrees: yaw 0 is north, 90 west; up is positive. Alone it says where you "
     "look.",
     "look 90 -30", look},
    {"point", "", "What you aim at, which face, and how far it is.", "point", point},
    {"keys", "[KEY]...",
     "Holds just these keys from now on: up down left right jump sneak aux1 zoom dig place. aux1 runs; dig and place "
     "are for things that watch them: use `dig`, `left` and `right`.",
     "keys up jump", keys},
    {"hold", "SLOT | ITEM", "Takes a slot of \"main\" in hand, or the first that has the item.",
     "hold default:pick_stone", hold},
    {"inv", "[PLACE]", "What you carry, or what is in node:X,Y,Z or detached:NAME.", "inv node:3,1,-2", inv},
    {"give", "ITEM [COUNT]", "Puts items into \"main\" (operator).", "give default:torch 20", give},
    {"hp", "N", "Sets your health (operator).", "hp 20", hp},
    {"move", "PLACE LIST SLOT PLACE LIST SLOT [COUNT]", "Drags items; all of the stack without COUNT.",
     "move player main 1 node:3,1,-2 main 1 10", move},
    {"craft", "ROWS", "Lays items on the crafting grid, row by row, and takes the result.",
     "craft group:wood,group:wood,group:wood/-,group:stick,-/-,group:stick,-", craft},
    {"drop", "[COUNT]", "Drops what you hold, or some of it.", "drop 1", drop},
    {"left", "[TARGET]",
     "A left click: hits, or uses what you hold. At a place, a face of it (+y), an object, or straight ahead.",
     "left #12", left},
    {"right", "[TARGET]", "A right click: opens, places, or uses the other way.", "right 3,1,-2 +y", right},
    {"dig", "[POS]",
     "Holds the left button until the node breaks; says how many seconds that took, or refused when what you hold "
     "can't break it. Without POS: what you aim at, else the ground.",
     "dig here+0,-1,0", dig},
    {"say", "TEXT", "Chat; with / in front a chat command.", "say /help", say},
    {"chat", "", "What you have heard since the last time.", "chat", chat},
    {"form", "", "The form that is open, else your inventory's; in a script its text as a client gets it.", "form",
     form},
    {"submit", "[KEY=VALUE]...", "Answers that form; NAME=true presses a button.", "submit name=\"My chest\" save=true",
     submit},
    {"close", "", "Closes the form, as Escape does.", "close", close},
    {"hud", "", "What is shown on the screen besides the world.", "hud", hud},
};

}  // namespace

// The one name here that is visible outside, as the rest is in the unnamed namespace. A const is
// local to its file unless an extern declaration comes first, so the header that declares it has
// to stay included.
const CommandGroup kPlayerCommands{"Players", kCommands};

}  // namespace console
