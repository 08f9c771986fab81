/*
 * Sends the requests a client can make and checks both the answer and what is left in inventories,
 * forms and the world. The fixture sets up one chest and two players, and its handlers write
 * inventory actions, form answers and the chest's own form answers into three lists of strings, so
 * a test can compare a whole history at once. What a player may move depends on the form open to
 * him, so most tests show a form or right-click the chest before they move anything out of it.
 * Digging, the chat limit and the time budget only go on when a test lets time pass with wait.
 */
#include "engine/server/clients.h"

#include "engine/server/test_world.h"

using namespace engine;

namespace {

constexpr Pos kChest{1, 1, 0};

/// Two players beside a chest with coal in it.
class ClientsDoor : public testing::Test {
 protected:
  // The registrations are handed over with the world itself, before either player joins, so both
  // find the overridden chest and the recipes in place.
  ClientsDoor() : world([this](Server& server) { add(server); }), ann(world.join("ann")), bob(world.join("bob")) {
    world.put(kChest, "test:chest");
    chest().set_stack("main", 1, "test:coal 10");
    ann->set_pos({0, 0.5, 0});
    bob->set_pos({0, 0.5, 1});
  }
  void add(Server& server) {
    server.content.override_item("test:chest", [this](ItemDef& def) {
      def.on_receive_fields = [this](Pos, const std::string&, const Fields& fields, Player&) {
        received.push_back(text(fields));
      };
    });
    // Coal and water make four stone, and the water leaves sand in its slot. The crafting test
    // relies on that sand matching no recipe together with coal.
    CraftDef craft = shapeless("test:stone 4", "test:coal test:water");
    craft.replacements = {{"test:water", "test:sand"}};
    server.hooks.register_craft(craft);
    server.hooks.register_craft(shapeless("test:pick 2", "test:dirt"));
    // Marks a pick through the reference and returns nothing, so the mark shows on which stacks
    // the handler has been called.
    server.on_item_crafted([](ItemStack& stack, auto&&...) -> std::optional<ItemStack> {
      if (stack.name() == "test:pick") stack.meta().set("", "new");
      return {};
    });
    server.on_inventory_action([this](Player& player, InventoryAction action, const InventoryActionInfo& info) {
      // Indexed by the number of the action, so the words have to stand in the order of the
      // enumerators. A move from the chest to a player is noted as a put with an empty source
      // list, as in "ann put >main test:coal 3".
      constexpr const char* kWords[] = {"move", "put", "take"};
      actions.push_back(player.name() + " " + kWords[int(action)] + " " + info.from_list + ">" + info.to_list + " " +
                        info.stack.to_string());
    });
    server.on_form_submitted([this](Player& player, const std::string& form, const Fields& fields) {
      answers.push_back(player.name() + " " + form + text(fields));
      return false;
    });
  }
  // Puts a blank before each field, so the result can follow a form's name directly. Expected
  // strings list fields by name and not in the order they were sent: text and then ok comes out as
  // " ok=true text=typed".
  static std::string text(const Fields& fields) {
    std::string text;
    for (const auto& [name, value] : fields) text += " " + name + "=" + value;
    return text;
  }
  Inventory& chest() { return world->world.meta(kChest).inventory(); }
  std::string slot(TestPlayer& player, int slot, const char* list = "main") {
    return player->inventory()->get_stack(list, slot).to_string();
  }

  // The handlers write to these lists through this. They are declared before the world so that
  // they are built before it and destroyed after it.
  std::vector<std::string> actions, answers, received;
  TestWorld world;
  TestPlayer ann, bob;
};

TEST_F(ClientsDoor, ItemsMoveOnlyWhereAFormShowsThem) {
  const auto take = [&](TestPlayer& player, int count) {
    // The chest is addressed by its position and slots count from 1, so this asks for coal from
    // its only filled slot.
    return player.clients().move_items(*player, "nodemeta:1,1,0", "main", 1, "current_player", "main", 1, count);
  };
  // Ann stands beside the chest, but nothing has been opened yet, so being near is not enough.
  EXPECT_FALSE(take(ann, 3));
  ann.right(kChest);
  EXPECT_TRUE(take(ann, 3));
  EXPECT_EQ(slot(ann, 1), "test:coal 3");
  // Seven are left after the first three. A request for eight is refused as a whole instead of
  // being cut down to seven.
  EXPECT_FALSE(take(ann, 8)) << "more than there is";
  EXPECT_FALSE(take(bob, 1)) << "the form is ann's";

  // The form stays open while she is too far away. Neither items nor answers go through, yet
  // closing it must still work.
  ann->set_pos({0, 0.5, 9});
  EXPECT_FALSE(take(ann, 1)) << "out of reach";
  EXPECT_FALSE(ann.clients().submit(*ann, {{"text", "x"}}));
  EXPECT_TRUE(ann.clients().close(*ann));
  EXPECT_FALSE(ann.clients().form_open(*ann));
  ann->set_pos({0, 0.5, 0});
  ann->set_hp(0);
  EXPECT_FALSE(take(ann, 1)) << "dead";
  ann.clients().close(*ann);
  ann->set_pos({0, 0.5, 0});
  ann.right(kChest);
  ann->privileges.erase("interact");
  EXPECT_FALSE(take(ann, 1)) << "without privilege";
  // Ten less the one successful take of three. The single entry in actions shows that no refused
  // request has reached the handlers.
  EXPECT_EQ(chest().get_stack("main", 1).count(), 7);
  EXPECT_EQ(actions, std::vector<std::string>{"ann put >main test:coal 3"});
}

TEST_F(ClientsDoor, WhatLiesAndStrangersAskForIsRefused) {
  // Gives the lies something to aim at: a stack of ann's, a list that belongs to her, and one that
  // belongs to nobody in particular but is in no form. Bob's own form shows ann's list, so a list
  // on display is still refused to somebody it was not made for.
  ann->inventory()->set_stack("main", 1, "test:coal 5");
  world->create_detached("annas", {}, "ann").set_size("main", 1);
  world->create_detached("hidden", {}).set_size("main", 1);
  world->set_inventory_form(*bob, "list[detached:annas;main;0,0;1,1;]");
  // One request per row: other players, empty or impossible slots, unknown lists, places that only
  // give, a negative count, a form context and a chest that are not open, and nothing at all.
  struct {
    const char *from, *from_list;
    int from_slot;
    const char *to, *to_list;
    int to_slot, count;
  } const kLies[] = {
      {"player:ann", "main", 1, "current_player", "main", 1, 5},
      {"current_player", "main", 1, "player:ann", "main", 2, 1},
      {"current_player", "main", 1, "current_player", "main", 2, 1},  // bob has nothing there
      {"current_player", "main", 0, "current_player", "main", 2, 1},
      {"current_player", "main", 1, "current_player", "main", 99, 1},
      {"current_player", "none", 1, "current_player", "main", 2, 1},
      {"current_player", "craftpreview", 1, "current_player", "main", 1, 1},
      {"current_player", "main", 2, "detached:annas", "main", 1, 1},
      {"current_player", "main", 2, "detached:hidden", "main", 1, 1},
      {"current_player", "main", 2, "current_player", "craftpreview", 1, 1},
      {"current_player", "main", 2, "current_player", "craftresult", 1, 1},
      {"current_player", "main", 2, "current_player", "main", 3, -1},
      {"context", "main", 1, "current_player", "main", 1, 1},
      {"nodemeta:9,9,9", "main", 1, "current_player", "main", 1, 1},
      {"", "", 0, "", "", 0, 0},
  };
  // The rows that start from slot 2 need a real stack there. Otherwise they would fail because it
  // is empty and would say nothing about their target or count.
  bob->inventory()->set_stack("main", 2, "test:coal 2");
  // The whole inventory is compared afterwards, so even a move that is refused halfway would be
  // noticed.
  const Table before = bob->inventory()->to_table();
  for (const auto& lie : kLies) {
    const Taken taken = bob.clients().move_items(*bob, lie.from, lie.from_list, lie.from_slot, lie.to, lie.to_list,
                                                 lie.to_slot, lie.count);
    EXPECT_FALSE(taken) << lie.from << ' ' << lie.from_list << ' ' << lie.to;
    EXPECT_NE(taken.reason, "");
  }
  EXPECT_EQ(bob->inventory()->to_table(), before);
  EXPECT_EQ(slot(ann, 1), "test:coal 5");

  // From here on, requests other than moves: a form that was not shown, a value of 70,000 bytes,
  // and a byte that can't occur in UTF-8.
  EXPECT_FALSE(bob.clients().submit_raw(*bob, "never_shown", {{"quit", "true"}}));
  EXPECT_FALSE(bob.clients().submit_raw(*bob, "", {{"a", std::string(70'000, 'x')}}));
  EXPECT_FALSE(bob.clients().submit_raw(*bob, "", {{"a", "\xff"}}));
  // NaN compares false with everything, so a check that only looks for values beyond a limit would
  // let it pass.
  EXPECT_FALSE(bob.clients().look(*bob, NAN, 0));
  EXPECT_FALSE(bob.clients().select(*bob, 33));
  EXPECT_FALSE(bob.left({0, 0, 9}));
  // The differences between such coordinates don't fit into an int, so a check of distance that
  // subtracts them as ints would overflow. The second request even uses the lowest int.
  constexpr int kFar = std::numeric_limits<int>::max();
  EXPECT_FALSE(bob.clients().left_click(*bob, Pointed::node({kFar, 0, kFar}, {-kFar, 0, -kFar})));
  EXPECT_FALSE(bob.clients().start_digging(*bob, {-kFar - 1, kFar, kFar}));
  // The two positions of a pointed node lie three apart here, so they are not neighbours. The next
  // request points at bob himself.
  EXPECT_FALSE(bob.clients().right_click(*bob, Pointed::node({0, 0, 0}, {3, 0, 0})));
  EXPECT_FALSE(bob.clients().left_click(*bob, Pointed::object(bob->ref())));
  // Bob is already in, and the other name contains parts of a path.
  EXPECT_FALSE(bob.clients().join("bob"));
  EXPECT_FALSE(bob.clients().join("../bob"));
  EXPECT_TRUE(actions.empty() && answers.empty());
}

TEST_F(ClientsDoor, StacksJoinSwapAndStopAtFull) {
  Inventory& own = *ann->inventory();
  own.set_list("main", {"test:coal 90", "test:coal 20", "test:pick", ""});
  const auto drag = [&](int from, int to, int count) {
    return ann.clients().move_items(*ann, "current_player", "main", from, "current_player", "main", to, count).reason;
  };
  // A stack of coal ends at 99, so only 9 of the 20 fit onto the 90 and 11 stay behind. The next
  // drag finds the target full and moves nothing.
  EXPECT_EQ(drag(2, 1, 20), "");
  EXPECT_EQ(slot(ann, 1) + ", " + slot(ann, 2), "test:coal 99, test:coal 11");
  EXPECT_EQ(drag(2, 1, 1), "nothing moved");
  // Slot 3 holds a pick, so coal can only get there by an exchange. Fifty of 99 would leave a rest
  // with no place to go; all 99 can change places.
  EXPECT_EQ(drag(1, 3, 50), "nothing moved") << "half a stack can't change places";
  EXPECT_EQ(drag(1, 3, 99), "");
  EXPECT_EQ(slot(ann, 1) + ", " + slot(ann, 3), "test:pick, test:coal 99");
}

/// Detached inventories with rules of their own.
TEST_F(ClientsDoor, HandlersDecideHowMuchMoves) {
  std::vector<std::string> told;
  // Makes a handler that keeps its own copy of the word but shares the list of the test, which
  // therefore has to outlive the moves.
  const auto note = [&](std::string what) {
    return [&told, what](Inventory&, const std::string&, int, const ItemStack& stack, Actor*) {
      told.push_back(what + stack.to_string());
    };
  };
  // The number returned is how many may move: 0 refuses, a smaller number than asked cuts the move
  // down, and -1 lets everything go without taking it from the source.
  const auto grant = [](int count) {
    return [count](Inventory&, const std::string&, int, const ItemStack&, Actor*) { return count; };
  };
  Inventory& endless =
      world->create_detached("endless", {.allow_put = grant(0), .allow_take = grant(-1), .on_take = note("took ")});
  endless.set_list("main", {"test:coal 50"});
  Inventory& narrow = world->create_detached("narrow", {.allow_put = grant(2), .on_put = note("put ")});
  narrow.set_size("main", 1);
  // Both lists have to be in the form that ann has open, or the moves would be refused before any
  // handler is asked.
  world->show_form(*ann, "shop",
                   Form().list("detached:endless", "main", 0, 0, 1, 1).list("detached:narrow", "main", 1, 0, 1, 1));
  const auto drag = [&](const char* from, const char* to) {
    return ann.clients().move_items(*ann, from, "main", 1, to, "main", 1, 5);
  };
  EXPECT_TRUE(drag("detached:endless", "current_player"));
  EXPECT_EQ(endless.get_stack("main", 1).count(), 50);
  EXPECT_EQ(drag("current_player", "detached:endless").reason, "nothing moved");
  // Ann holds five and asks to move five, but only two are allowed, so three stay with her. The
  // put handler hears of the two that have moved, not of the five asked for.
  EXPECT_TRUE(drag("current_player", "detached:narrow"));
  EXPECT_EQ(slot(ann, 1), "test:coal 3");
  EXPECT_EQ(told, (std::vector<std::string>{"took test:coal 5", "put test:coal 2"}));
}

TEST(Detached, HandlersActForThePackageThatMadeThem) {
  TestWorld world([](Server& server) {
    server.storage().set_int("room", 3);
    // The handler asks for the storage only when the move comes, after the registration is over.
    // It has to find the 3 stored there then, so three of the five coal go into the box and two
    // stay.
    server
        .create_detached("box", {.allow_put = [&server](Inventory&, const std::string&, int, const ItemStack&,
                                                        Actor*) { return int(server.storage().get_int("room")); }})
        .set_size("main", 1);
  });
  auto ann = world.join();
  ann.hold("test:coal 5");
  world->show_form(*ann, "box", Form().list("detached:box", "main", 0, 0, 1, 1));
  EXPECT_TRUE(ann.clients().move_items(*ann, "current_player", "main", 1, "detached:box", "main", 1, 5));
  EXPECT_EQ(ann.count("test:coal"), 2);
}

TEST_F(ClientsDoor, NodeFormsFollowTheirMetadataAndAnswerTheNode) {
  NodeMeta& meta = world->world.meta(kChest);
  // The field's default is a reference to the metadata entry "text", looked up whenever the form
  // is read. That is why the later change to "new" shows in a form that is already open.
  meta.set("form", Form()
                       .field(0, 0, 4, 1, "text", "", meta_text("text"))
                       .button(0, 1, 1, 1, "ok", "OK")
                       .button_exit(0, 2, 1, 1, "done", "Done"));
  // The bracket would end the element if it went into the form as it is. It has to come out with a
  // backslash, which the C++ literal below writes twice.
  meta.set("text", "a]b");
  ann.right(kChest);
  EXPECT_EQ(ann.clients().form(*ann).text,
            "field[0,0;4,1;text;;a\\]b]button[0,1;1,1;ok;OK]button_exit[0,2;1,1;done;Done]");
  meta.set("text", "new");
  EXPECT_EQ(form_fields(parse_form(ann.clients().form(*ann).text))[0].value, "new");

  // An ordinary button answers and leaves the form open, while button_exit adds quit and closes
  // it. A field that the form doesn't have is refused.
  EXPECT_TRUE(ann.clients().submit(*ann, {{"text", "typed"}, {"ok", "true"}}));
  EXPECT_FALSE(ann.clients().submit(*ann, {{"other", "1"}}));
  EXPECT_TRUE(ann.clients().form_open(*ann));
  EXPECT_TRUE(ann.clients().submit(*ann, {{"done", "true"}}));
  EXPECT_FALSE(ann.clients().form_open(*ann));
  // The second answer has the typed text again although only the button was sent, so what was
  // typed earlier is kept and goes along, in place of the metadata's "new".
  EXPECT_EQ(received, (std::vector<std::string>{" ok=true text=typed", " done=true quit=true text=typed"}));
  EXPECT_TRUE(answers.empty()) << "a node's answers are its own";

  ann.right(kChest);
  world->world.remove_node(kChest);
  EXPECT_FALSE(ann.clients().form_open(*ann));
}

TEST_F(ClientsDoor, FormsAreTranslatedTextByText) {
  const Translator t("test");
  // The translation holds a comma and brackets, and the argument a bracket. They have to be
  // escaped after the text is put together for each player, or they would be read as parts of the
  // form.
  world->translations.add("de", "test", "Yes; go, @1", "Ja, [los] @1");
  ann.clients().join("uwe", "de");
  for (const char* const name : {"uwe", "ann"}) {
    Player& player = *world->get_player_by_name(name);
    // The prefix is expected behind form_version and before the form's own elements.
    world->set_form_prefix(player, "bgcolor[#000]");
    world->show_form(player, "ask", Form().version(3).label(0, 0, t("Yes; go, @1", "a]b")));
  }
  EXPECT_EQ(ann.clients().form(*world->get_player_by_name("uwe")).text,
            "form_version[3]bgcolor[#000]label[0,0;Ja\\, \\[los\\] a\\]b]");
  EXPECT_EQ(ann.clients().form(*ann).text, "form_version[3]bgcolor[#000]label[0,0;Yes\\; go\\, a\\]b]");
}

TEST_F(ClientsDoor, AnswersGoToTheNewestHandlerFirst) {
  world->show_form(*ann, "ask",
                   Form()
                       .field(0, 0, 1, 1, "name", "", "x")
                       .dropdown(0, 0, 1, 0, "size", {"s", "m"}, 2)
                       .button_exit(0, 0, 1, 1, "ok", "OK"));
  // Only the Enter key is sent. The rest is filled in from the form: the default x, the second
  // choice m of the dropdown, and quit because the form closes.
  EXPECT_TRUE(ann.clients().submit(*ann, {{"key_enter", "true"}, {"key_enter_field", "name"}}));
  EXPECT_FALSE(ann.clients().submit_raw(*ann, "ask", {})) << "it has closed";
  world->show_form(*ann, "ask", "label[0,0;hello]");
  // Closing is an answer too: the handler gets quit=true alone, as this form has no fields.
  ann.clients().close(*ann);
  world->show_form(*ann, "ask", "field[text;;]");
  EXPECT_TRUE(ann.clients().submit(*ann, {{"text", "hi"}})) << "without a button, Enter answers";
  EXPECT_EQ(answers, (std::vector<std::string>{"ann ask key_enter=true key_enter_field=name name=x quit=true size=m",
                                               "ann ask quit=true",
                                               "ann ask key_enter=true key_enter_field=text quit=true text=hi"}));
}

TEST_F(ClientsDoor, DeadPlayersAlwaysFindTheWayBack) {
  ann->set_hp(0);
  // Another form may cover the one for the dead, but closing it has to bring that one back, since
  // its respawn answer is what restores the 20 hp.
  world->show_form(*ann, "over it", "label[0,0;hello]");
  ann.clients().close(*ann);
  EXPECT_EQ(ann.clients().form(*ann).name, "engine:death");
  EXPECT_FALSE(ann.left({0, 0, 0}));
  ann.clients().submit(*ann, {{"respawn", "true"}});
  EXPECT_EQ(ann->hp(), 20);
  EXPECT_TRUE(ann.left({0, 0, 0}));
}

/// A place for one tool, which goes back to where it came from when another is put there.
TEST_F(ClientsDoor, WhoeverMakesRoomGetsTheNewTool) {
  Inventory* job = nullptr;
  job = &world->create_detached(
      "job", {.allow_put = [&](Inventory& own, const std::string&, int, const ItemStack& stack, Actor*) {
        if (stack.name() == "test:dirt") return 0;
        // The handler empties the slot while the move is under way. The move has to go by what
        // lies there afterwards; with the stone seen before, it would take this for an exchange
        // and hand the stone back.
        own.set_stack("main", 1, {});
        return 1;
      }});
  Inventory& tools = world->create_detached("tools", {.allow_take = [](auto&&...) { return -1; }});
  tools.set_list("main", {"test:pick"});
  world->show_form(*ann, "work",
                   Form().list("detached:job", "main", 0, 0, 1, 1).list("detached:tools", "main", 1, 0, 1, 1));
  ann.hold("test:coal");
  // Three rounds: coal replaces the stone and leaves the hand empty, a pick arrives from a source
  // that keeps its own, and dirt is refused so that both sides stay as they were.
  for (const auto& [from, held, now] : {std::tuple("current_player", "test:coal", "test:coal"),
                                        {"detached:tools", "", "test:pick"},
                                        {"current_player", "test:dirt", "test:stone"}}) {
    job->set_list("main", {"test:stone"});
    ann.hold(held);
    ann.clients().move_items(*ann, from, "main", 1, "detached:job", "main", 1, 1);
    EXPECT_EQ(job->get_stack("main", 1), now);
    // Made a std::string so that the text is compared and not the addresses of two literals.
    EXPECT_EQ(slot(ann, 1), held == std::string("test:dirt") ? held : "");
  }
  EXPECT_EQ(tools.get_stack("main", 1), "test:pick");
}

TEST_F(ClientsDoor, WhatHasBeenCraftedIsOnlyTaken) {
  Inventory& own = *ann->inventory();
  own.set_stack("craftresult", 1, "test:stone");
  own.set_list("main", {"test:coal", ""});
  const auto take = [&](int slot) {
    return ann.clients().move_items(*ann, "current_player", "craftresult", 1, "current_player", "main", slot, 1).reason;
  };
  // Slot 1 is filled with coal, and an exchange would put that coal into the result list. The
  // empty slot 2 takes the stone.
  EXPECT_EQ(take(1), "nothing moved") << "it doesn't change places";
  EXPECT_EQ(take(2), "");
  EXPECT_EQ(slot(ann, 1) + " " + slot(ann, 2), "test:coal test:stone");
}

TEST_F(ClientsDoor, CraftingTakesOneOfEachAndGivesBackWhatIsLeft) {
  Inventory& own = *ann->inventory();
  // Taking from the preview is what crafts. One of the two coal is used, the water turns into
  // sand, and the count of 1 asked for still brings all four stone.
  own.set_list("craft", {"test:coal 2", "test:water", "", "", "", "", "", "", ""});
  const auto take = [&] {
    return ann.clients().move_items(*ann, "current_player", "craftpreview", 1, "current_player", "main", 1, 1).reason;
  };
  EXPECT_EQ(take(), "");
  EXPECT_EQ(slot(ann, 1) + ", " + slot(ann, 1, "craft") + ", " + slot(ann, 2, "craft"),
            "test:stone 4, test:coal, test:sand");
  EXPECT_EQ(slot(ann, 1, "craftpreview"), "");
  // The handlers hear of it as a move out of craftresult, although the request named craftpreview.
  EXPECT_EQ(actions, std::vector<std::string>{"ann move craftresult>main test:stone 4"});

  // The recipe gives two picks, which don't stack. The second goes to the next slot, and both must
  // carry the handler's mark.
  own.set_list("craft", {"test:dirt", "", "", "", "", "", "", "", ""});
  own.set_stack("main", 1, "");
  EXPECT_EQ(take(), "");
  EXPECT_EQ(slot(ann, 1) + ", " + slot(ann, 2), "test:pick 1 0 {[\"\"]=\"new\"}, test:pick 1 0 {[\"\"]=\"new\"}")
      << "each stack is seen";

  own.set_list("craft", {"test:coal", "test:water", "", "", "", "", "", "", ""});
  // The slot asked for holds something else, so nothing is crafted and the ingredients have to
  // stay in the grid.
  own.set_stack("main", 1, "test:dirt");
  EXPECT_EQ(take(), "there is no room for the result");
  EXPECT_EQ(slot(ann, 1, "craft"), "test:coal");
}

TEST_F(ClientsDoor, DiggingTakesItsTimeAndTheSameNode) {
  ann.hold("test:pick");
  // A dig that fails counts as 0 seconds here and so misses the expected half second, instead of
  // reading an empty optional.
  EXPECT_NEAR(ann.dig({0, 0, 1}).value_or(0), 0.5, 1e-9);
  EXPECT_EQ(ann.count("test:stone"), 1);

  // The punch that begins the digging already changes the node, so the digging has to go on with
  // the stone and not stop because the dirt is gone.
  world->on_node_punched([&](Pos pos, const Node& node, Actor*, const Pointed&) {
    if (node.name == "test:dirt") world->world.set_node(pos, "test:stone");
  });
  world.put({0, 0, 1}, "test:dirt");
  EXPECT_TRUE(ann.dig({0, 0, 1})) << "what the punch has put there";
  EXPECT_EQ(ann.count("test:stone"), 2);

  ann.clients().start_digging(*ann, {0, 0, -1});
  // Less than the half second a stone takes with the pick, so the node is replaced in the middle
  // of the digging. Even after another second the new node must stand.
  world.wait(0.3);
  world.put({0, 0, -1}, "test:dirt");
  world.wait(1);
  EXPECT_EQ(world.node({0, 0, -1}), "test:dirt");
  EXPECT_FALSE(ann.clients().dug(*ann));

  // The wrapper ignores the function it replaces and protects every place from ann.
  world->hooks.is_protected.wrap([](const auto&, Pos, const std::string& name) { return name == "ann"; });
  EXPECT_FALSE(ann.dig({1, 0, 1}));
  EXPECT_EQ(world.node({1, 0, 1}), "test:stone");
}

TEST_F(ClientsDoor, WhoFloodsTheServerWaits) {
  // Makes each punch cost about 6 ms. After three punches 18 of the 20 ms are used, so a fourth
  // still starts; it ends at 24 and the fifth is refused.
  world->on_node_punched([&](Pos, const Node&, Actor*, const Pointed&) {
    for (int i = 0; i < 6'000; ++i) world->clock->cpu_time();  // a reading is a µs
  });
  for (int second = 0; second < 2; ++second) {
    int served = 0;
    for (int i = 0; i < 1'000; ++i) served += ann.left({0, 0, 0}).ok;
    EXPECT_EQ(served, 4) << "20 ms of a step are a client's";
    // Once the time is used up even a cheap request is refused, but another player is still
    // served.
    EXPECT_FALSE(ann.clients().submit_raw(*ann, "", {}));
    EXPECT_TRUE(bob.left({0, 0, 0}));
    world.wait(0.1);
  }
  // About two thousand requests were made and nearly all refused, so refusals can't be written to
  // the log one by one.
  EXPECT_LT(world->log.take().size(), 300u) << "what he has done before stays in it";
  const auto served = [](TestPlayer& player) {
    int served = 0;
    for (int i = 0; i < 9; ++i) served += player.left({0, 0, 0}).ok;
    return served;
  };
  std::vector<TestPlayer> players{ann, bob};
  std::vector<int> first{served(ann), served(bob)}, then;
  for (const char* const name : {"cid", "dan", "eve"}) {
    players.push_back(world.join(name));
    first.push_back(served(players.back()));
  }
  // The counts fit 20 ms divided by the number who have asked so far: bob's 10 ms are passed with
  // his second punch, dan's 5 ms with his first.
  EXPECT_EQ(first, (std::vector{4, 2, 2, 1, 1})) << "when many do, each has his part";
  world.wait(0.1);
  for (TestPlayer& player : players) then.push_back(served(player));
  EXPECT_EQ(then, (std::vector{4, 0, 0, 1, 1})) << "and whoever had more lets the others go first";
}

TEST_F(ClientsDoor, ChatIsCleanAndNotTooMuch) {
  // The line break and the escape character are dropped and the rest is cut to 500 characters: a,
  // b and 498 of the c.
  ann.say("a\nb\x1b" + std::string(600, 'c'));
  EXPECT_EQ(bob.heard().at(0), "<ann> ab" + std::string(498, 'c'));
  // With the long line before, these make twenty. The next is refused until a little over ten
  // seconds have gone by.
  for (int i = 0; i < 19; ++i) EXPECT_TRUE(ann.say("x"));
  EXPECT_FALSE(ann.say("x"));
  world.wait(10.1);
  EXPECT_TRUE(ann.say("x"));
}

}  // namespace
