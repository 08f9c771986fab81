/*
 * Tests the page's side of forms without a browser: JSON as a page would send it goes in through
 * take, show then runs, and what it sends is caught and compared. The fixture opens a chest's form
 * for ann, with a list of the chest, one of her own and one of bob's. The tests share the helper
 * say for each such round, and look into the world itself to see what really moved.
 */
#include "engine/server/test_world.h"
#include "web/subject.h"
#include "web/test_shared.h"

using namespace engine;
using namespace web;

namespace {

/// Ann looks at a chest, and bob is there.
class FormsTest : public ::testing::Test {
 protected:
  // Ann's click on the chest opens the form on the server, but the page hears of it only at the
  // first say().
  FormsTest() {
    world.put(kChest, "test:chest");
    world->world.meta(kChest).set("form", Form()
                                              .size(8, 6)
                                              .list("context", "main", 0, 0, 8, 1)
                                              .list("current_player", "main", 0, 2, 8, 4)
                                              .list("player:bob", "main", 0, 2, 8, 4)
                                              .button_exit(0, 5, 2, 1, "leave", "Leave")
                                              .text());
    ann->inventory()->set_stack("main", 1, "test:coal 20");
    ann.right(kChest);
  }
  // take sets the form's timer to zero, so 0.02 s are enough for show to run; without it, most
  // calls would fall within the pause of 0.1 s. An empty result means that nothing was sent.
  json say(const json& said = json::object()) {
    told = json::object();
    page->take(viewer, said);
    page->show(viewer, 0.02);
    return told;
  }
  std::string chest(int slot) { return world->world.meta(kChest).inventory().get_stack("main", slot).to_string(); }

  static constexpr Pos kChest{1, 1, 0};
  const std::string name = "nodemeta:1,1,0";
  TestWorld world;
  TestPlayer ann = world.join(), bob = world.join("bob");
  TestShared all{*world};
  Shared& shared = all.shared;
  json told;
  Viewer viewer{
      .server = *world, .player = *ann, .send = [this](const std::string& text, bool) { told = json::parse(text); }};
  // Declared last, as members are made in this order and the page needs `shared`, which in turn
  // needs the world.
  std::unique_ptr<Subject> page = forms(shared);
};

TEST_F(FormsTest, ShowsWhatThisPlayerMaySee) {
  const json news = say();
  EXPECT_EQ(news["form"]["name"], name);
  // The chest's list is still empty, yet it is told, because its size is new to the page.
  ASSERT_EQ(news["lists"].size(), 2u);  // none of bob's
  // Second list, then its first changed slot after location, name and size, then that slot's stack
  // and the item's name.
  EXPECT_EQ(news["lists"][1][3][1][0], "test:coal");
  EXPECT_TRUE(say().empty());

  world->world.meta(kChest).inventory().set_stack("main", 2, "test:coal 3");
  // Just the changed slot is told, counted from 1. The chest's list is no longer empty, so this
  // also goes through the trial move that finds out whether ann may use it.
  EXPECT_EQ(say()["lists"], json::parse(R"([["context", "main", 8, [2, ["test:coal", 3, 0, "Coal"]]]])"));
}

TEST_F(FormsTest, TheInventoryIsDrawnOnceAndOpensAgain) {
  ann.clients().close(*ann);
  say();
  const auto open = [&] {
    // The first time nothing is shown any more, so the close is merely turned down; the second
    // time it closes the inventory.
    say({{"form", ""}, {"close", true}});
    return say(json::parse(R"({"inventory": true})"));
  };
  world->set_inventory_form(*ann, Form().size(8, 4).list("current_player", "main", 0, 0, 8, 4).text());
  const json first = open();
  EXPECT_EQ(first["form"]["elements"].size(), 2u);
  const json again = open();
  EXPECT_TRUE(again["form"]["again"]);
  EXPECT_FALSE(again["form"].contains("elements"));
  // Closing forgets the lists, so their contents come in full again although the form itself does
  // not.
  EXPECT_EQ(again["lists"], first["lists"]);
  EXPECT_FALSE(again["lists"].empty());
  // Another text no longer matches what the page has kept, so the elements are sent anew.
  world->set_inventory_form(*ann, Form().size(8, 4).text());
  EXPECT_EQ(open()["form"]["elements"].size(), 1u);
}

TEST_F(FormsTest, APageThatComesBackHearsThatNothingIsOpen) {
  ann.clients().close(*ann);
  // A new page object assumes that a form may still be shown, and therefore says once that there
  // is none.
  EXPECT_EQ(say(), json::parse(R"({"form": null})"));
  EXPECT_TRUE(say().empty());
}

TEST_F(FormsTest, ShiftFillsLikeStacksFirst) {
  world->world.meta(kChest).inventory().set_stack("main", 3, "test:coal 90");
  // Fills form_, whose node is passed along when a location such as "context" is resolved.
  say();
  const json news = say({{"form", name},
                         {"n", 7},
                         {"shift", true},
                         {"from", {"current_player", "main", 1}},
                         {"to", {"context", "main"}}});
  EXPECT_EQ(news["drags"], json::parse("[[7, true]]"));
  // Of the 20, 9 fill up slot 3 from 90 to 99, and the other 11 go to slot 1, the first free one.
  EXPECT_EQ(chest(3) + ", " + chest(1), "test:coal 99, test:coal 11");
  EXPECT_EQ(ann.count("test:coal"), 0);
}

TEST_F(FormsTest, OneThrowsOutOnlyWhatOneCarries) {
  world->world.meta(kChest).inventory().set_stack("main", 1, "test:coal 5");
  say();
  const auto toss = [&](const char* location) {
    return say(
        {{"form", name}, {"n", 1}, {"toss", true}, {"count", 3}, {"from", {location, "main", 1}}})["drags"][0][1];
  };
  EXPECT_EQ(toss("current_player"), true);
  EXPECT_EQ(toss("context"), false);
  // 20 less the 3 thrown by the first toss. The second is refused for its location, before
  // anything is dropped.
  EXPECT_EQ(ann.count("test:coal"), 17);
  EXPECT_EQ(chest(1), "test:coal 5");
}

TEST_F(FormsTest, WhoPressesWhatHasJustGoneHearsOfNoMistake) {
  const int drawn = say()["form"]["drawn"];
  // The form has no field "gone", so the server refuses both times. Only the answer to the latest
  // drawing brings a notice; the one to an older drawing is passed over.
  for (const int seen : {drawn, drawn - 1}) {
    const json news = say({{"form", name}, {"drawn", seen}, {"submit", {{"gone", "true"}}}});
    EXPECT_EQ(news.contains("notices"), seen == drawn);
  }
}

TEST_F(FormsTest, WhatComesTooLateMovesNothing) {
  say();
  EXPECT_TRUE(say({{"form", name}, {"submit", {{"leave", "true"}}}})["form"].is_null());
  const json late{
      {"form", name}, {"n", 1}, {"from", {"current_player", "main", 1}}, {"to", {"context", "main", 1}}, {"count", 20}};
  // The form is no longer shown, so take answers false before it looks at the drag at all.
  EXPECT_EQ(say(late)["drags"], json::parse("[[1, false]]"));
  EXPECT_EQ(ann.count("test:coal"), 20);
}

}  // namespace
