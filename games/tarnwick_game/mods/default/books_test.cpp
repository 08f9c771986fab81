/*
 * Plays books, bookshelves and signs through test clients: players click nodes, answer the forms
 * they get and move items, and the tests then look at item metadata, node metadata, chat and log.
 * BooksTest adds bob to the ann of its base, and write() runs the cycle of opening, saving and
 * closing that most tests start from. A test goes on with the items, messages and open forms its
 * earlier lines left behind, so the order of lines within a test matters.
 */
#include "default/test_game.h"

namespace default_ {
namespace {

using engine::Fields;
using engine::TestPlayer;

const Pos kPlace{1, 1, 1};

class BooksTest : public GameTest {
 protected:
  /// Opens the wielded book, answers its form and closes it.
  bool write(TestPlayer& who, const std::string& title, const std::string& text) {
    // The click goes to the node below kPlace, but what opens is the book in the hand of `who`, so
    // it must be held first.
    who.left(engine::down(kPlace));
    // submit_raw names the form itself, so it can also answer a form that isn't open, as the
    // "never opened" check does further down.
    const bool taken =
        bool(who.clients().submit_raw(*who, "default:book", {{"title", title}, {"text", text}, {"save", "Save"}}));
    who.clients().close(*who);
    return taken;
  }
  std::string form(TestPlayer& who) { return who.clients().form(*who).text; }
  // Reads ann's hand, whoever wrote last, and drops escape sequences so that values compare with
  // plain strings.
  std::string held(const char* key) { return engine::strip_escapes(ann->wielded_item().meta().get(key)); }
  // lines(3) is "1\n2\n3", with no newline at the end. The numbers make it plain which line a page
  // starts with.
  static std::string lines(int count) {
    std::string text = "1";
    for (int i = 2; i <= count; ++i) text += "\n" + std::to_string(i);
    return text;
  }
  TestPlayer bob = world.join("bob");
};

TEST_F(BooksTest, KeepWhatIsFitToKeep) {
  const std::string snowman = "\u2603";  // three bytes
  const auto times = [](const std::string& text, int n) {
    std::string out;
    for (int i = 0; i < n; ++i) out += text;
    return out;
  };
  struct Case {
    std::string title, text;
    std::string kept_title, kept_text, description;
    int pages;
  };
  // The cases sit on the edges. 14 lines fill one page and a 15th starts the second. A title of 38
  // bytes is shown whole; one of 39 is cut to 35 and three dots, which is 38 again. The snowmen
  // show that limits count bytes but cuts fall between characters: 26 of them are 78 bytes of
  // title, 3333 are 9999 bytes of text and 11 are 33 bytes of description.
  for (const Case& c : std::initializer_list<Case>{
           {"A tale", lines(14), "A tale", lines(14), "\"A tale\" by ann", 1},
           {"", "", "", "", "\"\" by ann", 1},
           {"Two\r\nlines\t\x1b(T@x)",
            "a\tb\r\nc\rd\x07"
            "e\x7f\x1b",
            "Twolines(T@x)", "a\tb\nc\nde", "\"Twolines(T@x)\" by ann", 1},
           {times("x", 38), lines(15), times("x", 38), lines(15), "\"" + times("x", 38) + "\" by ann", 2},
           {times("x", 39), lines(29) + "\n", times("x", 39), lines(29) + "\n", "\"" + times("x", 35) + "...\" by ann",
            3},
           {times(snowman, 50), times(snowman, 5000), times(snowman, 26), times(snowman, 3333),
            "\"" + times(snowman, 11) + "...\" by ann", 1}}) {
    SCOPED_TRACE(c.description);
    ann.hold("default:book");
    EXPECT_TRUE(write(ann, c.title, c.text));
    EXPECT_EQ(ann->wielded_item().name(), "default:book_written");
    EXPECT_EQ(held("title"), c.kept_title);
    // Tabs survive in a text but not in a title, and both "\r\n" and a lone "\r" become "\n" here,
    // where a title loses them altogether.
    EXPECT_EQ(held("text"), c.kept_text);
    EXPECT_EQ(held("description"), c.description);
    EXPECT_EQ(ann->wielded_item().meta().get_int("page_max"), c.pages);
  }
  ann.hold("default:book");
  // Invalid UTF-8 and 70000 bytes are refused as a whole, so the blank book stays in hand.
  for (const std::string& bad : {std::string("\xff\xfe"), std::string(70000, 'x')}) EXPECT_FALSE(write(ann, "t", bad));
  EXPECT_EQ(ann->wielded_item().to_string(), "default:book");

  // One of a stack; without room it lies at the writer's feet.
  ann->inventory()->set_list("main", std::vector<ItemStack>(32, "default:dirt 99"));
  // Must follow set_list, which would overwrite the books. They take one of the 32 full slots, so
  // the written one finds no place.
  ann.hold({"default:book", 5});
  write(ann, "t", "x");
  EXPECT_EQ(ann->wielded_item().to_string(), "default:book 4");
  EXPECT_TRUE(pick_up().starts_with("default:book_written"));
}

TEST_F(BooksTest, AreReadPageByPage) {
  ann.hold("default:book");
  // Thirty lines at 14 to a page give 1 to 14, 15 to 28 and 29 to 30; the first lines expected
  // below come from that.
  write(ann, "Numbers", lines(30));
  bob.hold(ann->wielded_item());
  bob.left(engine::down(kPlace));
  EXPECT_EQ(form(bob).find("book_header"), std::string::npos) << "only the author may choose to write";
  // The newline after first_line matters: without it "1" would also match a page that starts with
  // 15.
  const auto turn = [&](const char* button, const std::string& page, const std::string& first_line) {
    EXPECT_TRUE(bob.clients().submit(*bob, {{button, ""}}));
    EXPECT_NE(form(bob).find("Page " + page + " of 3]"), std::string::npos) << form(bob);
    EXPECT_NE(form(bob).find(";;" + first_line + "\n"), std::string::npos) << form(bob);
  };
  turn("book_next", "2", "15");
  turn("book_next", "3", "29");
  // Turning wraps round: next on page 3 leads to page 1, and back from page 1 to page 3.
  turn("book_next", "1", "1");
  turn("book_prev", "3", "29");

  // The tab that one author chose is there for the next.
  ann.left(engine::down(kPlace));
  EXPECT_NE(form(ann).find("[0.5,1;7.5,0;title;Title:;Numbers]"), std::string::npos);
  EXPECT_TRUE(ann.clients().submit(*ann, {{"book_header", "2"}}));
  EXPECT_NE(form(ann).find("Page 1 of 3"), std::string::npos);
  // Bob picks no tab for his new book, yet it opens on the one for reading, where his name stands.
  bob.hold("default:book");
  write(bob, "Mine", "");
  bob.left(engine::down(kPlace));
  EXPECT_NE(form(bob).find("by bob"), std::string::npos);

  // Books of older worlds keep one table, and have no pages.
  ItemStack old("default:book_written", 1);
  // The serialized text starts with "return ", and cutting those 7 characters leaves a literal
  // that fits inside the table.
  old.meta().set("", "return {title=\"Old\",text=" + engine::serialize(lines(40)).substr(7) + ",owner=\"eve\"}");
  bob.hold(old);
  bob.left(engine::down(kPlace));
  EXPECT_NE(form(bob).find("Page 1 of 1"), std::string::npos);
  EXPECT_NE(form(bob).find("\n40;]"), std::string::npos) << "the whole text";
  // Opening the book has copied the owner from the table to a key of its own.
  EXPECT_EQ(bob->wielded_item().meta().get("owner"), "eve");
}

TEST_F(BooksTest, AreWrittenOnlyByTheirAuthorAndOnlyWhereTheyWereOpened) {
  ann.hold("default:book");
  write(ann, "Hers", "text");
  const ItemStack hers = ann->wielded_item();
  const Fields writing = {{"title", "x"}, {"text", "y"}, {"save", ""}};
  EXPECT_FALSE(bob.clients().submit_raw(*bob, "default:book", writing)) << "never opened";
  bob.hold(hers);
  write(bob, "His", "stolen");
  EXPECT_EQ(bob->wielded_item(), hers);
  bob.left(engine::down(kPlace));
  // Bob tries the tab numbers and a value that is no number; none may bring up the field for the
  // contents.
  for (const char* tab : {"1", "2", "3", "x"}) bob.clients().submit_raw(*bob, "default:book", {{"book_header", tab}});
  EXPECT_EQ(form(bob).find("Contents:"), std::string::npos);
  bob.clients().close(*bob);

  // What is in hand at the end doesn't matter; what lies where the book was does.
  Player& writer = *ann;
  // The book lies in slot 1. Ann opens it there, then selects the diamonds in slot 2 and turns
  // pages, and the save must still reach slot 1.
  writer.inventory()->set_stack("main", 2, "default:diamond 7");
  ann.left(engine::down(kPlace));
  ann.clients().submit(writer, {{"book_header", "2"}});
  ann.clients().select(writer, 2);
  ann.clients().submit(writer, {{"book_next", ""}});
  ann.clients().submit(writer, {{"book_header", "1"}});
  ann.clients().submit_raw(writer, "default:book", writing);
  EXPECT_EQ(writer.inventory()->get_stack("main", 1).meta().get("text"), "y");
  EXPECT_EQ(writer.inventory()->get_stack("main", 2).to_string(), "default:diamond 7");
  // The form is not opened again, so the next save goes to the same slot, finds a stick and must
  // leave it alone.
  writer.inventory()->set_stack("main", 1, "default:stick");
  // Takes the messages so far, so that at(0) below is the answer to the last save.
  ann.heard();
  ann.clients().submit_raw(writer, "default:book", writing);
  EXPECT_EQ(writer.inventory()->get_stack("main", 1).to_string(), "default:stick");
  EXPECT_EQ(engine::strip_escapes(ann.heard().at(0)), "The book you were writing to mysteriously disappeared.");
}

TEST_F(BooksTest, AreCopiedOnTheCraftingGrid) {
  ann.hold("default:book");
  write(ann, "Hers", "text");
  const ItemStack hers = ann->wielded_item();
  bob->inventory()->set_list("craft", {"default:book 2", "", "", "", hers, "", "", "", ""});
  // Taking the preview is what crafts: one of the two blank books is used up, while the written
  // one stays in the grid.
  EXPECT_TRUE(bob.clients().move_items(*bob, "current_player", "craftpreview", 1, "current_player", "main", 1, 1));
  EXPECT_EQ(bob->wielded_item(), hers);
  EXPECT_EQ(bob->inventory()->get_stack("craft", 1).to_string(), "default:book");
  EXPECT_EQ(bob->inventory()->get_stack("craft", 5), hers);
}

TEST_F(BooksTest, ShelvesHoldBooksAlone) {
  world.put(kPlace, "default:bookshelf");
  // Counts the pictures that update_bookshelf adds to the form for vacant slots.
  const auto empty_places = [&] {
    const std::string& form = meta(kPlace).get("form");
    int count = 0;
    for (size_t at = form.find("_slot.png"); at != form.npos; at = form.find("_slot.png", at + 1)) ++count;
    return count;
  };
  EXPECT_EQ(infotext(kPlace), "Empty Bookshelf");
  EXPECT_EQ(empty_places(), 16);
  ann.hold("default:book");
  write(ann, "Hers", "text");
  ann.right(kPlace);
  EXPECT_TRUE(put(ann, kPlace, "books", 9));
  ann.hold({"default:book", 3});
  put(ann, kPlace, "books", 1, 3);
  ann.hold("default:stick");
  put(ann, kPlace, "books", 2);
  EXPECT_EQ(ann->wielded_item().name(), "default:stick");
  // The infotext counts books, not slots: three blank ones share slot 1, so two slots are taken
  // and 14 remain.
  EXPECT_EQ(infotext(kPlace), "Bookshelf (1 written, 3 empty books)");
  EXPECT_EQ(empty_places(), 14);
  EXPECT_EQ(ann.dig(kPlace), std::nullopt);
  // The last log line is still that of the blank books, since the refused stick wrote none.
  EXPECT_EQ(logged().back(), "ann moves default:book 3 to bookshelf at (1,1,1)");
  const auto drops = world->content.find("default:bookshelf")->extensions.find<BlastNode>()->on_blast(kPlace, 1);
  ASSERT_EQ(drops.size(), 3u);
  // Drops come in slot order with the shelf last. The middle one is the written book from slot 9,
  // left out of the comparison.
  EXPECT_EQ(drops[0] + ", " + drops[2], "default:book 3, default:bookshelf");
}

TEST_F(BooksTest, SignsSayWhatWasWritten) {
  world.put(kPlace, "default:sign_wall_wood", 1);
  struct Case {
    std::string text, kept, infotext, log;
  };
  // The log puts a backslash before quotes, backslashes and newlines; the infotext doesn't.
  // Control characters alone leave an empty infotext without quotes, and 512 bytes still pass.
  for (const Case& c : std::initializer_list<Case>{
           {"To \"the\"\n\\mine", "To \"the\"\n\\mine", "\"To \"the\"\n\\mine\"", "\"To \\\"the\\\"\\\n\\\\mine\""},
           {"a\r\n\tb\x1b\x07", "a\n\tb", "\"a\n\tb\"", "\"a\\\n\tb\""},
           {"\x01\x02", "", "", "\"\""},
           {std::string(512, 'x'), std::string(512, 'x'), '"' + std::string(512, 'x') + '"',
            '"' + std::string(512, 'x') + '"'}}) {
    ann.right(kPlace);
    EXPECT_TRUE(ann.clients().submit(*ann, {{"text", c.text}, {"quit", "true"}}));
    EXPECT_EQ(meta(kPlace).get("text"), c.kept);
    EXPECT_EQ(infotext(kPlace), c.infotext);
    EXPECT_EQ(logged().back(), "ann wrote " + c.log + " to the sign at (1,1,1)");
  }
  // None of the four attempts below may change this text: without the sign open, without "quit",
  // too long, and on protected ground.
  const std::string before = meta(kPlace).get("text");
  EXPECT_FALSE(bob.clients().submit_raw(*bob, address(kPlace), {{"text", "from afar"}, {"quit", "true"}}));
  ann.right(kPlace);
  ann.clients().submit_raw(*ann, address(kPlace), {{"text", "still typing"}});
  ann.heard();
  // 510 letters and three control characters are 513 bytes. The length is taken before the
  // controls are removed, so this is refused.
  ann.clients().submit(*ann, {{"text", std::string(510, 'x') + "\x01\x02\x03"}, {"quit", "true"}});
  EXPECT_EQ(engine::strip_escapes(ann.heard().at(0)), "Text too long");
  world->hooks.is_protected = [](Pos, const std::string&) { return true; };
  ann.right(kPlace);
  ann.clients().submit(*ann, {{"text", "graffiti"}, {"quit", "true"}});
  EXPECT_EQ(meta(kPlace).get("text"), before);
}

}  // namespace
}  // namespace default_
