/*
 * Plays two players against plain and locked chests in a test world and reads the result from node
 * names, sounds, forms and lists. An open chest is a node of another name, so the tests follow the
 * swap there and back and check that param2 and contents survive it. Closing takes effect about
 * 0.2 after the last viewer turns away, hence the many short waits. The last test works through
 * keys, where the held item decides both whether the chest opens and whether each move succeeds.
 */
#include "default/test_game.h"

namespace default_ {
namespace {

using engine::TestPlayer;

const Pos kChest{1, 1, 1}, kOther{-1, 1, 1};

// Bob is a second player beside ann. His initializer may use the world because base classes are
// constructed before the members of the derived class.
class ChestsTest : public GameTest {
 protected:
  // The node's name doubles as the lid's state: "default:chest" is shut and "default:chest_open"
  // is open.
  std::string lid(Pos pos = kChest) { return world.node(pos); }
  // Strips the escapes so that a message can be compared as plain text; several messages come out
  // joined by "|".
  std::string told(TestPlayer& who) { return engine::strip_escapes(engine::join(who.heard(), "|")); }
  TestPlayer bob = world.join("bob");
};

TEST_F(ChestsTest, TheLidClosesBehindTheLastWhoLookedIn) {
  world.put(kChest, "default:chest", 3);
  world.put(kOther, "default:chest");
  // Reading the sounds also empties the list, so this drops what placing the chests left there.
  // The later checks then see two opens and, after them, a single close.
  sounds();
  ann.right(kChest);
  EXPECT_EQ(lid(), "default:chest_open");
  bob.right(kChest);
  world.wait(0.3);
  ann.clients().close(*ann);
  world.wait(1);
  EXPECT_EQ(lid(), "default:chest_open");
  EXPECT_EQ(sounds(), (std::vector<std::string>{"default_chest_open", "default_chest_open"}));
  bob.clients().close(*bob);
  // Half of the closing delay: the lid must still be open at 0.1 and shut at 0.2.
  world.wait(0.1);
  EXPECT_EQ(lid(), "default:chest_open");
  world.wait(0.1);
  EXPECT_EQ(lid(), "default:chest");
  EXPECT_EQ(world->world.get_node(kChest).param2, 3);
  EXPECT_EQ(sounds(), std::vector<std::string>{"default_chest_close"});

  // Whoever opens it again in time keeps it open; another chest, another form and leaving let it close.
  const std::function<void()> ways[] = {[&] { ann.right(kOther); },
                                        [&] {
                                          ann.clients().submit_raw(*ann, "", {{"quit", "true"}});
                                        },
                                        [&] { ann.leave(), world.join("ann"); }};
  for (const auto& turn_away : ways) {
    ann.right(kChest);
    turn_away();
    // Bob has to come within the 0.2 delay, while ann's close is still pending. That close must
    // then find him as a viewer and leave the lid alone, even after a whole further second.
    world.wait(0.1);
    bob.right(kChest);
    world.wait(1);
    EXPECT_EQ(lid(), "default:chest_open");
    bob.clients().close(*bob);
    world.wait(0.2);
    EXPECT_EQ(lid(), "default:chest");
  }

  // Under a stone the form opens, but not the lid.
  world.put(engine::up(kChest), "default:stone");
  ann.right(kChest);
  world.wait(0.2);
  EXPECT_EQ(ann.clients().form(*ann).name, "default:chest");
  EXPECT_EQ(lid(), "default:chest");
}

TEST_F(ChestsTest, AStoppedServerLeavesNoLidOpen) {
  world.put(kChest, "default:chest", 2);
  ann.hold({"default:coal_lump", 5});
  ann.right(kChest);
  world.wait(0.2);
  EXPECT_TRUE(put(ann, kChest, "main", 7, 5));
  // Digging is refused while the chest stands open, and again below when it is shut but still
  // full.
  EXPECT_EQ(ann.dig(kChest), std::nullopt);
  // Nobody has closed the form, so the world goes down with the open node in place. The shut lid
  // seen afterwards must come from the restart and not from a player.
  world.restart();
  world.join("ann");
  world.wait(0.1);
  EXPECT_EQ(lid(), "default:chest");
  EXPECT_EQ(world->world.get_node(kChest).param2, 2);
  EXPECT_EQ(meta(kChest).inventory().get_stack("main", 7).to_string(), "default:coal_lump 5");
  EXPECT_EQ(ann.dig(kChest), std::nullopt) << "dug with its contents";

  const auto& blast = *world->content.find("default:chest")->extensions.find<BlastNode>();
  // The contents come first and the chest itself last, and the blast handler has already removed
  // the node when it returns.
  EXPECT_EQ(engine::join(blast.on_blast(kChest, 1), ", "), "default:coal_lump 5, default:chest");
  EXPECT_EQ(lid(), "air");
}

TEST_F(ChestsTest, OnlyTheOwnerAndKeysOpenALockedChest) {
  ann.hold("default:chest_locked");
  ann.right(engine::down(kChest));
  EXPECT_EQ(infotext(kChest), "Locked Chest (owned by ann)");
  ann.hold({"default:diamond", 3});
  ann.right(kChest);
  world.wait(0.2);
  EXPECT_TRUE(put(ann, kChest, "main", 1, 3));
  ann.clients().close(*ann);
  world.wait(0.2);

  // A stranger: neither by hand, nor in forms that were never shown, nor with the key of another lock.
  const std::string things = "default:diamond 3" + engine::replace_all(std::string(31, '.'), ".", ", -");
  const auto& lock = *world->content.find("default:chest_locked")->extensions.find<KeyNode>();
  EXPECT_FALSE(lock.on_skeleton_key_use(kChest, *bob, "cafe"));
  EXPECT_EQ(told(bob), "You do not own this chest.");
  // Ann's first call binds the lock to "cafe", the secret that the rows below must match. Her
  // second call offers "beef" and still gets "cafe" back.
  EXPECT_EQ(lock.on_skeleton_key_use(kChest, *ann, "cafe")->secret, "cafe");
  EXPECT_EQ(lock.on_skeleton_key_use(kChest, *ann, "beef")->secret, "cafe") << "one secret for all its keys";
  struct Key {
    const char *item, *secret, *old;  // of today's keys, and as older worlds kept it
    bool opens;
  };
  // A stick with the right secret fails because it is no key. Broken JSON, an array, a bare string
  // and a nested object must be refused without upsetting the server; an object with the right
  // text opens.
  for (const Key& key : std::initializer_list<Key>{{"", "", "", false},
                                                   {"default:stick", "cafe", "", false},
                                                   {"test:key", "", "", false},
                                                   {"test:key", "beef", "", false},
                                                   {"test:key", "", "{\"secret\":", false},
                                                   {"test:key", "", "[\"cafe\"]", false},
                                                   {"test:key", "", "\"cafe\"", false},
                                                   {"test:key", "", "{\"secret\":{\"secret\":\"cafe\"}}", false},
                                                   {"test:key", "", "{\"secret\":\"\"}", false},
                                                   {"test:key", "", "{\"secret\":\"cafe\"}", true},
                                                   {"test:key", "cafe", "", true}}) {
    SCOPED_TRACE(std::string(key.item) + " " + key.secret + key.old);
    ItemStack held(key.item, 1);
    held.meta().set("secret", key.secret);
    held.meta().set("", key.old);
    bob.hold(held);
    bob.right(kChest);
    // Read before on_key_use runs, so the right click alone must have opened the lid. The form
    // check after the wait covers both ways in.
    EXPECT_EQ(lid() == "default:chest_locked_open", key.opens);
    if (held.name() == "test:key") lock.on_key_use(kChest, *bob);
    world.wait(0.2);
    EXPECT_EQ(bob.clients().form_open(*bob), key.opens);
    EXPECT_EQ(bool(bob.clients().move_items(*bob, address(kChest), "main", 1, "current_player", "main", 2, 1)),
              key.opens);
    EXPECT_EQ(list(kChest, "main") == things, !key.opens);
    EXPECT_EQ(bob->wielded_item(), held);
    // Puts back the diamond that a fitting key let out, so that each row starts from the same
    // contents. It has to happen before the form closes.
    bob.clients().move_items(*bob, "current_player", "main", 2, address(kChest), "main", 1, 1);
    bob.clients().close(*bob);
    world.wait(0.2);
    EXPECT_EQ(list(kChest, "main"), things);
    EXPECT_EQ(bob.dig(kChest), std::nullopt);
  }
  // An open form is no key: the wielded one counts at each move.
  bob.right(kChest);
  world.wait(0.2);
  // Bob still held the fitting key of the last row, so his form did open. Keep a row that opens at
  // the end of the table.
  bob.hold({});
  take(bob, kChest, "main", 1);
  EXPECT_EQ(list(kChest, "main"), things);
  EXPECT_TRUE(world->content.find("default:chest_locked")->extensions.find<BlastNode>()->on_blast(kChest, 9).empty());
}

}  // namespace
}  // namespace default_
