// A monkey plays: random but repeatable lines at the console, and after each a look at what must always hold.
//
// The test is a short run. A long one, on any land, writes down what it typed and can play that again:
//   MONKEY_SEED=7 MONKEY_LINES=20000 MONKEY_GENERATOR=terrain MONKEY_SCRIPT=/tmp/m build/tests/game_tests
//   --gtest_filter=Monkey.* MONKEY_REPLAY=/tmp/m ...
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <fstream>

#include "app/test_zoo.h"

using namespace engine;

namespace {

// A variable that is set to nothing counts as set and gives an empty text, not the usual one.
std::string setting(const char* name, const std::string& usual) {
  const char* const text = std::getenv(name);
  return text ? text : usual;
}

// ---- The monkey

class Monkey {
 public:
  // The seed alone doesn't fix a run: plans also look at the land, the inventory and the open
  // form, so the same lines come out only with the same generator and kind of game. `zoo` must
  // outlive the monkey.
  Monkey(console::Zoo& zoo, uint64_t seed, bool single) : zoo_(zoo), random_(seed), single_(single) {}

  // Plans look at the player, so without one the next line is a join. What was planned before
  // stays in the queue: after a trick's "leave" comes the join, then the rest of the trick.
  std::string next_line() {
    if (!zoo_.console().player_or_none()) return "join " + (single_ ? "singleplayer" : name());
    while (planned_.empty()) plan();
    // The loop above is needed because a trick may plan nothing, as craft() does when its tries
    // find no recipe.
    std::string line = planned_.front();
    planned_.pop_front();
    return line;
  }

 private:
  // Both ends can come up: up_to(2) gives 0, 1 or 2.
  int64_t up_to(int64_t n) { return random_(0, n); }
  template <class T>
  const T& any(const std::vector<T>& of) {
    // `of` must not be empty, and the result refers into it.
    return of[size_t(up_to(int64_t(of.size()) - 1))];
  }
  template <class... T>
  std::string one_of(T... texts) {
    // A text given twice is twice as likely: "left", "right", "right" gives right two times in
    // three. All texts are made before one is drawn, so those that call name() or item() use up
    // random numbers even when they aren't picked.
    return any(std::vector<std::string>{texts...});
  }
  Server& server() { return zoo_.server(); }
  Player& player() { return zoo_.console().player(); }
  // Lines are queued, not played. A trick that looks at the world sees it as it was before its own
  // first line.
  void then(std::string line) { planned_.push_back(std::move(line)); }

  std::string name() { return one_of("ann", "bob", "cid"); }
  std::string item() {
    // The entries in quotes are whole stacks with a count and more, quoted so that the console
    // takes them as one word. take() knows them by the leading quote.
    static const std::vector<std::string> kOdd{"nobody:knows", "air", "ignore",
                                               "\"default:book 3 70000 {[\\\"text\\\"]=1}\"",
                                               "\"default:pick_wood 1 65000\""};
    if (random_.chance(50)) return any(kOdd);
    const auto& items = server().content.items();
    auto at = items.begin();
    for (int64_t n = up_to(int64_t(items.size()) - 1); n > 0; --n) ++at;
    // An empty name would leave a hole in the line, so air stands in for it.
    return at->name.empty() ? "air" : at->name;
  }
  std::string node() {
    // item() can return names that aren't registered or aren't nodes, hence the look-up first. The
    // limit keeps the search from going on without end.
    for (int i = 0; i < 20; ++i)
      if (const std::string found = item();
          server().content.find(found) && server().content.find(found)->kind == ItemKind::node)
        return found;
    return "default:dirt";
  }
  // `far` widens the reach sideways only. From 0,1,0 with 3, x and z run from -3 to 3 and y from
  // -1 to 4.
  Pos near(int far = 3) {
    const Pos at = round_pos(player().pos());
    return at + Pos{int(random_(-far, far)), int(random_(-2, 3)), int(random_(-far, far))};
  }
  /// Rather something than air.
  Pos thing() {
    Pos pos = near();
    // A node shows when it isn't air and at least one neighbour can be walked through; buried ones
    // are passed over. After twelve more draws the last position stands, so callers may still get
    // air.
    const auto shows = [&](Pos at) {
      const World& world = server().world;
      return world.cell(at).id != kAir &&
             std::ranges::any_of(kFaces, [&](Pos face) { return !world.traits(at + face).walkable; });
    };
    for (int i = 0; i < 12 && !shows(pos); ++i) pos = near();
    return pos;
  }
  std::string text(Pos pos) { return console::cell_text(pos); }
  std::string face() { return one_of("", " +y", " +x", " -z", " -y"); }
  std::string object() {
    std::vector<ObjectRef> objects = server().objects.objects_near(player().pos(), 8);
    // The player's own object is left out, so nobody points at himself. With nothing else near, #1
    // is named whether or not it exists.
    std::erase(objects, player().ref());
    return objects.empty() ? "#1" : "#" + std::to_string(any(objects).id());
  }
  // Texts for form fields and command words, mostly such as a careless parser trips over: a number
  // beyond 64 bits, bytes that aren't UTF-8, a line break, half an escape, events of lists, and
  // 3000 letters in a row.
  std::string word() {
    return one_of(name(), name(), "", "nobody", "all", "interact", "creative", "-1", "0", "3", "1e99", "nan", "here",
                  "(1,2,3)", "1,5,1", "\xff\xfe", "true", "\x1b(c@#ff0000)x", "default:dirt", "default:dirt 5",
                  "[;,]\\", "${text}", item(), "CHG:1", "CHG:2:3", "DCL:-1", "VAL:99999999999999999999", "a\nb",
                  std::string(3000, 'x'));
  }

  void plan() {
    // A dead player mostly respawns first. Now and then a trick goes ahead all the same, to see
    // what the dead can do.
    if (player().dead && !random_.chance(4)) return then("submit respawn=true");
    struct Trick {
      int weight;
      void (Monkey::*plan)();
    };
    static const Trick kTricks[] = {{12, &Monkey::use_something},
                                    {10, &Monkey::click},
                                    {8, &Monkey::answer_form},
                                    {8, &Monkey::drag},
                                    {6, &Monkey::dig},
                                    {5, &Monkey::craft},
                                    {5, &Monkey::command},
                                    {4, &Monkey::wait},
                                    {4, &Monkey::change_land},
                                    {4, &Monkey::use_object},
                                    {3, &Monkey::walk},
                                    {3, &Monkey::odds},
                                    {2, &Monkey::ride},
                                    {2, &Monkey::blow_up},
                                    {2, &Monkey::sleep},
                                    {2, &Monkey::die},
                                    {2, &Monkey::come_and_go},
                                    {2, &Monkey::fill_a_chest},
                                    {1, &Monkey::travel},
                                    {1, &Monkey::restart}};
    int sum = 0;
    for (const Trick& trick : kTricks) sum += trick.weight;
    // The weights add up to 86, so this is 0 to 85. A draw of 21 loses 12 to use_something and is
    // 9, then loses 10 to click and is below zero: click it is. The weights and their order belong
    // to what a seed means; changing them changes every run.
    int64_t at = up_to(sum - 1);
    for (const Trick& trick : kTricks)
      if ((at -= trick.weight) < 0) return (this->*trick.plan)();
  }

  // Gets `what` into the hand. A full inventory is cleared, and a used slot is emptied by
  // dropping. The stack may still land in another slot, so it is then held by name, which can't be
  // done with a quoted stack.
  void take(const std::string& what) {
    if (!player().inventory()->has_room("main", ItemStack("default:dirt 99"))) then("run clearinv");
    const int slot = int(random_(1, 8));
    then("hold " + std::to_string(slot));
    if (!player().inventory()->get_stack("main", slot).empty()) then("drop");
    then("give " + what + ' ' + one_of("1", "1", "2", "99"));
    if (what[0] != '"') then("hold " + what);
  }
  void use_something() {
    take(item());
    // One to three clicks, since n counts down from at most 2 through 0.
    for (int64_t n = up_to(2); n >= 0; --n) click();
  }
  void click() {
    const std::string button = one_of("left", "right", "right");
    if (random_.chance(10)) return then(button);
    if (random_.chance(10)) {
      const Pos under = thing();
      // `poke` gives both positions outright. The second lies above, beside or below the first or
      // is the same, so pairs come up that looking around might not yield.
      return then("poke " + text(under) + ' ' +
                  text(under + any(std::vector<Pos>{{0, 1, 0}, {1, 0, 0}, {0, -1, 0}, {0, 0, 0}})) + ' ' + button);
    }
    then(button + ' ' + text(thing()) + face());
  }
  void use_object() {
    const std::string which = object();
    if (random_.chance(3)) take(item());
    then(one_of("left ", "left ", "right ", "right ", "object ") + which);
  }
  void dig() {
    if (random_.chance(4))
      take(one_of("default:pick_diamond", "default:shovel_steel", "default:axe_wood", "default:sword_mese"));
    then("dig " + text(thing()));
  }
  void answer_form() {
    // The form that is shown while planning; lines still in the queue may replace it before the
    // answer is played.
    const ShownForm form = server().clients().form(player());
    std::string line = "submit";
    if (random_.chance(6))
      line = "raw " + console::quoted(random_.chance(2)
                                          ? form.name
                                          : one_of("", "default:chest", "nodemeta:0,1,0", "beds_form", "engine:death"));
    const std::vector<FormField> fields = form_fields(parse_form(form.text));
    for (int64_t n = up_to(2); n >= 0 && !fields.empty(); --n) {
      const FormField& field = any(fields);
      std::string value = word();
      // Each later choice replaces the one before: any word, then an event or number as lists send
      // them, then an entry of the field's own.
      if (random_.chance(2)) value = one_of("true", "1", "2", "CHG:1", "CHG:3", "DCL:2", "CHG:2:1");
      if (!field.items.empty() && random_.chance(2)) value = any(field.items);
      line += ' ' + console::quoted(field.name + '=' + value);
    }
    // A field that the form may not have. `raw` gets one in any case, so it has something to send
    // even when the form has no fields.
    if (line.starts_with("raw") || random_.chance(8)) line += ' ' + console::quoted(word() + '=' + word());
    if (random_.chance(200)) line += " \"huge=" + std::string(70000, 'y') + '"';
    then(line);
    if (random_.chance(4)) then("close");
  }
  void drag() {
    const ShownForm form = server().clients().form(player());
    std::vector<ListAddress> lists = form_lists(parse_form(form.text));
    // With the player's own lists there is something to drag when no form is open, and any() has
    // something to draw from.
    for (const std::string& list : player().inventory()->lists()) lists.push_back({"current_player", list});
    for (int64_t n = up_to(4); n >= 0; --n) {
      ListAddress from = any(lists), to = any(lists);
      if (random_.chance(30))
        from.location = one_of("player:ann", "player:bob", "detached:creative_trash", "nodemeta:1,1,1");
      // Slots count from 1; now and then 0 is allowed, which is no slot. For `filled` it walks on
      // to the next stack and wraps: of 8 slots, 8 is followed by 1. If all are empty it ends
      // after one round. A missing inventory has size 0, so the loop neither looks into it nor
      // divides by zero.
      const auto slots = [&](const ListAddress& at, bool filled) {
        const auto address = server().parse_address(at.location, &player(), form.node);
        const Inventory* const inventory = address ? server().inventory(*address) : nullptr;
        const int size = inventory ? inventory->size(at.list) : 0;
        int slot = int(random_(random_.chance(30) ? 0 : 1, std::max(1, size)));
        for (int i = 0; filled && i < size && inventory->get_stack(at.list, slot).empty(); ++i) slot = slot % size + 1;
        return std::to_string(slot);
      };
      // Turns a form's address into the console's: "nodemeta:1,1,1" loses its first 9 characters
      // and becomes "node:1,1,1", and "context" becomes the node that the form belongs to.
      const auto where = [&](const ListAddress& at) {
        if (at.location == "current_player") return std::string("player");
        if (at.location == "context" && form.node) return "node:" + text(*form.node);
        if (at.location.starts_with("nodemeta:")) return "node:" + at.location.substr(9);
        return at.location;
      };
      const std::string slot = slots(from, true);
      then("move " + where(from) + ' ' + from.list + ' ' + slot + ' ' + where(to) + ' ' + to.list + ' ' +
           slots(to, false) + one_of("", "", " 1", " 7"));
    }
  }
  void craft() {
    for (int tries = 0; tries < 20; ++tries) {
      const std::vector<Recipe> recipes = server().crafting.recipes_for(item());
      if (recipes.empty()) continue;
      const Recipe& recipe = any(recipes);
      if (recipe.method != CraftMethod::normal) continue;
      std::string rows;
      // A recipe without a width is laid out three wide. In the text a comma parts the items, a
      // slash the rows, and "-" is an empty place: width 2 with a, nothing, b gives "a,-/b".
      const size_t width = recipe.width < 1 ? 3 : size_t(recipe.width);
      for (size_t i = 0; i < recipe.items.size(); ++i) {
        const std::string& wanted = recipe.items[i];
        if (i > 0) rows += i % width ? ',' : '/';
        rows += wanted.empty() ? "-" : wanted;
        if (wanted.empty()) continue;
        for (const ItemDef& def : server().content.items())
          if (server().content.matches(def.name, NameList(replace_all(wanted, ",", " group:")))) {
            // For several groups nothing is given, and the craft is tried with what the player
            // already has.
            if (wanted.find(',') != wanted.npos) break;
            then("give " + def.name + one_of("", " 3"));
            break;
          }
      }
      return then("craft " + rows);
    }
  }
  void command() {
    auto at = server().content.commands().begin();
    for (int64_t n = up_to(int64_t(server().content.commands().size()) - 1); n > 0; --n) ++at;
    // Mostly passed over, as it ends the server. Nothing is planned then, and next_line() plans
    // again.
    if (at->name == "shutdown" && !random_.chance(20)) return;
    std::string line = (random_.chance(2) ? "say /" : "run ") + at->name;
    // A line break would make two lines of one, here and in a script that is replayed.
    for (int64_t n = up_to(3); n > 0; --n) line += ' ' + replace_all(word(), "\n", " ");
    then(line);
    // Without interact the player could no longer dig or build, and the tricks after this would do
    // little.
    if (line.find("revoke") != line.npos) then("grant " + player().name() + " interact");
  }
  void wait() { then("wait " + one_of("0.1", "0.3", "1", "3", "10")); }
  void change_land() {
    const Pos at = near(4);
    if (random_.chance(6))
      return then("fill " + text(at) + ' ' + text(at + Pos{int(up_to(4)), int(up_to(2)), int(up_to(4))}) + ' ' +
                  node());
    then("set " + text(at) + ' ' + node() + (random_.chance(3) ? ' ' + std::to_string(up_to(255)) : ""));
  }
  void walk() {
    if (random_.chance(3)) return then("walk " + text(near(12)));
    then("look " + std::to_string(up_to(360)) + ' ' + std::to_string(random_(-90, 90)));
    then("keys " + one_of("up", "up jump", "sneak", "jump", "up aux1", "down sneak", "left", "up sneak dig place"));
    then("wait " + one_of("0.5", "1", "2"));
    // Lets go of the keys, which would otherwise stay down during the tricks that follow.
    then("keys");
  }
  void odds() {
    const auto& entities = server().content.entities();
    auto at = entities.begin();
    for (int64_t n = up_to(int64_t(entities.size()) - 1); n > 0; --n) ++at;
    // The cases shut each other out, so one draw plans one of them.
    const int64_t which = up_to(7);
    if (which == 0) then("time " + one_of("0", "0.2", "0.5", "0.79", "0.99"));
    if (which == 1) then("hp " + one_of("1", "20", "7.5"));
    if (which == 2) then("spawn " + at->name + ' ' + text(near()));
    if (which == 3) {
      then("random " + one_of("high", "low"));
      wait();
      then("random " + std::to_string(up_to(99)));
    }
    if (which == 4) then("protect " + text(near()) + ' ' + text(near()) + ' ' + one_of("ann", "bob", "-"));
    if (which == 5) then("drop " + one_of("1", "3", ""));
    if (which == 6) then("fill here+-3,0,-3 here+3,3,3 air");
    if (which == 7) then("save");
  }
  void ride() {
    const bool boat = random_.chance(2);
    const Pos at = round_pos(player().pos());
    // Clears a lane 13 nodes long beside the player, then lays water or rails along its middle,
    // where the vehicle is set down near the centre.
    then("fill " + text(at + Pos{-6, 0, 1}) + ' ' + text(at + Pos{6, 3, 3}) + " air");
    then("fill " + text(at + Pos{-6, 0, 2}) + ' ' + text(at + Pos{6, 0, 2}) + ' ' +
         (boat ? "default:water_source" : one_of("carts:rail", "carts:powerrail")));
    then(std::string("spawn ") + (boat ? "boats:boat " : "carts:cart ") + text(at + Pos{int(random_(-1, 1)), 0, 2}));
    const std::string vehicle = boat ? "#boats:boat" : "#carts:cart";
    then("right " + vehicle);
    then("keys " + one_of("up", "up left", "jump", "down", "sneak"));
    then("wait " + one_of("0.5", "2"));
    then("keys");
    // The ride is cut short in one of several ways while the player may still be aboard. From 6 on
    // he clicks the vehicle again, after an explosion when it is 6.
    const int64_t end = up_to(8);
    if (end == 0) then("leave");
    if (end == 1) then("hp 0");
    if (end == 2) then("left " + vehicle);
    if (end == 3) {
      then("go " + text(at + Pos{90, 2, 0}));
      then("wait 3");
      then("go " + text(at));
    }
    if (end == 4) then(one_of("restart", "restart crash"));
    if (end == 5) then("run clear_objects");
    if (end == 6) {
      then("set " + text(at + Pos{0, 0, 2}) + " tnt:tnt_burning");
      then("wait 6");
    }
    if (end >= 6) then("right " + vehicle);
    then("wait 1");
  }
  void blow_up() {
    const Pos at = thing();
    // Between 1 and 18 nodes of TNT, as the box is at most 3 by 2 by 3.
    then("fill " + text(at) + ' ' + text(at + Pos{int(up_to(2)), int(up_to(1)), int(up_to(2))}) + " tnt:tnt");
    take(one_of("default:torch", "fire:flint_and_steel"));
    then(one_of("left ", "right ") + text(at));
    if (random_.chance(2))
      then("set " + text(at) + ' ' + one_of("tnt:tnt_burning", "tnt:gunpowder_burning", "fire:basic_flame"));
    then("wait " + one_of("1", "5"));
  }
  void sleep() {
    const Pos at = round_pos(player().pos()) + Pos{2, 0, int(random_(-1, 1))};
    then("fill " + text(at + Pos{-1, 0, -1}) + ' ' + text(at + Pos{1, 2, 2}) + " air");
    take(one_of("beds:bed", "beds:fancy_bed"));
    // The click goes to the top of the node below, so the bed is placed at `at`, where the next
    // right click uses it.
    then("right " + text(at + Pos{0, -1, 0}) + " +y");
    then("time " + one_of("0", "0", "0.9", "0.5"));
    then("right " + text(at));
    then("wait " + one_of("0.1", "1", "3"));
    // Something disturbs the sleeper in the cases 0 to 5; with 6 he is left in peace.
    const int64_t end = up_to(6);
    if (end == 0) then("dig " + text(at));
    if (end == 1) then("leave");
    if (end == 2) then("hp 0");
    if (end == 3) then("set " + text(at) + " air");
    if (end == 4) then("restart");
    if (end == 5) answer_form();
    then("wait 1");
    then("close");
  }
  void die() {
    then("hp 0");
    then("wait " + one_of("0.1", "2"));
    // At times the dead player clicks and answers forms. If he is still dead when the queue is
    // empty, plan() sees to the respawn.
    if (random_.chance(3)) {
      click();
      answer_form();
    }
    then("close");
    then("wait 0.5");
  }
  void come_and_go() {
    // A single player has nobody to change places with, so he leaves or the server restarts.
    if (single_) return then(one_of("leave", "restart"));
    const int64_t which = up_to(3);
    if (which == 0) then("leave");
    if (which == 1) then("join " + name() + one_of("", " language=de", " form_version=1"));
    // Later plans look at whoever plays after this line. With 3, a privilege changes hands as
    // well.
    if (which >= 2) then("as " + name());
    if (which == 3)
      then(one_of("grant ", "revoke ") + name() + ' ' +
           one_of("creative", "all", "interact", "protection_bypass", "fast"));
    if (random_.chance(2)) then("grant " + name() + " interact");
  }
  void fill_a_chest() {
    const Pos at = near(2);
    const std::string what =
        one_of("default:chest", "default:chest_locked", "default:furnace", "default:bookshelf", "vessels:shelf",
               "default:chest", "default:sign_wall_wood", "bones:bones", "tnt:boom");
    // Makes room first, as the next click places the node here from the top of the one below. If
    // placing fails, the clicks and answers that follow meet whatever is there instead.
    then("set " + text(at) + " air");
    take(what);
    then("right " + text(at + Pos{0, -1, 0}) + " +y");
    then("right " + text(at));
    drag();
    for (int i = 0; i < 3; ++i) answer_form();
  }
  void travel() {
    // Noted while planning, before the first `go`, so that the way back leads to where the player
    // stood.
    const Pos home = round_pos(player().pos());
    const Pos away = random_.chance(3)
                         ? Pos{0, 12, 0}
                         : home + Pos{int(random_(-130, 130)), int(random_(-3, 30)), int(random_(-130, 130))};
    then("go " + text(away));
    then("wait " + one_of("1", "3"));
    if (random_.chance(2)) {
      then("go " + text(home));
      then("wait 1");
    }
  }
  void restart() { then(one_of("restart", "restart crash")); }

  console::Zoo& zoo_;
  Random random_;
  bool single_;
  // Refilled only when it is empty, so the lines of two tricks never mix.
  std::deque<std::string> planned_;
};

TEST(Monkey, BreaksNothing) {
  const std::string generator = setting("MONKEY_GENERATOR", "flat"), replay = setting("MONKEY_REPLAY", "");
  const bool single = setting("MONKEY_SINGLE", "") == "1", stubborn = setting("MONKEY_STUBBORN", "") == "1";
  const uint64_t seed = std::stoull(setting("MONKEY_SEED", "1"));
  const int lines = std::stoi(setting("MONKEY_LINES", "400"));
  console::Zoo zoo(generator, single);
  zoo.slow = std::stod(setting("MONKEY_SLOW", "1e9"));
  Monkey monkey(zoo, seed, single);
  std::ofstream script(setting("MONKEY_SCRIPT", "/dev/null"), std::ios::binary);
  std::ifstream played(replay, std::ios::binary);
  // A replay runs to the end of its file, whatever MONKEY_LINES says.
  for (int i = 0; i < lines || !replay.empty(); ++i) {
    std::string line;
    if (replay.empty())
      line = monkey.next_line();
    else if (!std::getline(played, line))
      break;
    // Skips what the game said in a recorded script, so such a script can be replayed as it is.
    // Skipped lines still count in `i`, which therefore tells the place in the file, from 0.
    if (line.starts_with('#')) continue;
    // Flushed before the line is played: if the program crashes, the last line of the script is
    // the one that did it.
    script << line << std::endl;
    const std::string wrong = zoo.play(line);
    // Each line of the answer gets its own "#", or a replay would play the rest of it.
    if (!zoo.said().empty()) script << "# " << replace_all(zoo.said(), "\n", "\n# ") << std::endl;
    if (wrong.empty()) continue;
    // Shortened because a form's answer can have more than 70000 letters.
    ADD_FAILURE() << "line " << i << ": " << line.substr(0, 300) << '\n' << wrong;
    if (!stubborn) break;
  }
  // Closing has to succeed as well, even after a failure has ended the loop.
  EXPECT_TRUE(zoo.console().close());
}

}  // namespace
