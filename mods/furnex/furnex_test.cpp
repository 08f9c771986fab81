/*
 * Checks what pieces have in common, mostly by clicking with tools and counting what is spent,
 * worn or dropped. The fixture adds two nodes of its own, so placing, painting and taps can be
 * tried apart from the real pieces. Sounds are read from the server's list of effects, which is
 * emptied by reading, so helpers are also called just to drop what came before. One test loads a
 * server with this package alone and reads its log.
 */
#include "furnex/test_furnex.h"

namespace furnex {
namespace {

/// With a bench two nodes long that takes paint, and a sink for taps.
class PiecesTest : public FurnexTest {
 protected:
  // The nodes are handed over as a function, as they have to be registered while the server loads.
  PiecesTest()
      : FurnexTest([](Server& server) {
          PieceDef bench;
          bench.name = "test_bench";
          bench.material = "wood";
          bench.node.description = "Bench";
          bench.colorable = true;
          bench.node.paramtype2 = ParamType2::colorfacedir;
          // From -0.5 to 1.5 in x: two nodes long, so it needs the cell beside it as well.
          bench.boxes = {{-0.5, -0.5, -0.5, 1.5, 0, 0.5}};
          register_piece(server, std::move(bench));
          server.content.register_node("test:sink", {.groups = "sink=1"});
        }) {}
  // The tools take what they spend, dye or plaster, from the slot beside the one in hand.
  void hold_two(const char* tool, const char* beside) {
    ann.hold(tool);
    ann->inventory()->set_stack("main", 2, beside);
  }
};

TEST_F(PiecesTest, APieceWithoutRoomIsTakenBackAndOnePlacedIsUsed) {
  // Seen from the south it reaches to the east, whatever lies in the west.
  world.put({-1, 1, 2}, "default:stone");
  // Fills the cell that the far half of the bench needs. The piece must then go back whole, with
  // the count still 2.
  world.put({1, 1, 2}, "default:stone");
  ann.hold("furnex:test_bench 2");
  ann.right({0, 0, 2});
  EXPECT_EQ(ann.heard(), std::vector<std::string>{"Not enough free place for the given node!"});
  EXPECT_EQ(world.node(kHere), "air");
  EXPECT_EQ(ann.count("furnex:test_bench"), 2);
  world.put({1, 1, 2}, "air");
  ann.right({0, 0, 2});
  EXPECT_EQ(world.node(kHere), "furnex:test_bench");
  EXPECT_EQ(ann.count("furnex:test_bench"), 1);
}

TEST_F(PiecesTest, PaintGoesOnUnpaintedPiecesAndComesOffAsDye) {
  world.put(kHere, "furnex:test_bench", 2);
  const auto param2 = [&] { return int(world->world.get_node(kHere).param2); };
  // Black leaves the bench as it was.
  hold_two("furnex:paint_brush", "dye:black 1");
  ann.right(kHere);
  EXPECT_EQ(param2(), 2);
  hold_two("furnex:paint_brush", "dye:yellow 2");
  ann.right(kHere);
  ann.right(kHere);
  // Yellow is colour 3, so 3 * 32 + 2 = 98: the facing of 2 stays in the lower bits. The second
  // click meets a painted piece and costs no dye, so one of two is left.
  EXPECT_EQ(param2(), 3 * 32 + 2);
  EXPECT_EQ(ann.count("dye:yellow"), 1);
  ann.hold("furnex:scraper");
  ann.left(kHere);
  ann.left(kHere);
  EXPECT_EQ(param2(), 2);
  EXPECT_EQ(pick_up(), "dye:yellow");
  // Scraped twice but worn once, since the second time there was no paint to take off.
  EXPECT_EQ(ann->wielded_item().wear(), 1310);
}

TEST_F(PiecesTest, CoversLieOnFacesUntilTheyAreScrapedOff) {
  world.put(kHere, "default:stone");
  const auto covers = [&] { return world->objects.entities("furnex:cover"); };
  ann.hold("furnex:white_wallpaper 2");
  // Wallpaper isn't laid on top of the ground, while plaster goes there further down. That makes
  // two covers, one of each.
  ann.right({0, 0, 1});
  EXPECT_TRUE(covers().empty());
  ann.right(kHere, {0, 0, -1});
  EXPECT_EQ(ann.count("furnex:white_wallpaper"), 1);
  hold_two("furnex:spatula", "furnex:plaster_lump 2");
  ann.right({0, 0, 1});
  EXPECT_EQ(ann.count("furnex:plaster_lump"), 1);
  ASSERT_EQ(covers().size(), 2u);
  hold_two("furnex:paint_brush", "dye:red 2");
  for (const ObjectRef& cover : covers()) ann.right(cover);
  // Each cover takes one dye.
  EXPECT_EQ(ann.count("dye:red"), 0);

  world.restart();
  come("ann");
  ASSERT_EQ(covers().size(), 2u);
  // The colour is part of what a cover saves; after the restart it is laid over the texture again.
  EXPECT_EQ(covers()[0].properties().textures[0], "furnex_white_wallpaper.png^[multiply:red");
  ann.hold("furnex:scraper");
  for (const ObjectRef& cover : covers()) ann.left(cover);
  EXPECT_TRUE(covers().empty());
  EXPECT_EQ(ann->wielded_item().wear(), 2 * 1310);
  // A cover that is scraped off is lost, dye included, unlike the paint of a piece.
  EXPECT_EQ(pick_up(), "");
}

TEST_F(PiecesTest, ALampSwitchesWhereItStandsAndIsDugDark) {
  world.put(kHere, "furnex:kitchen_hood", 3);
  for (const char* const state : {"furnex:kitchen_hood_on", "furnex:kitchen_hood", "furnex:kitchen_hood_on"}) {
    ann.right(kHere);
    // The expected param1, the light, is read from the world itself, so only the name and the
    // facing of 3 are really compared.
    EXPECT_EQ(world->world.get_node(kHere), (Node{state, world->world.get_node(kHere).param1, 3}));
  }
  EXPECT_EQ(text(world->node_drops(world->world.get_node(kHere))), "furnex:kitchen_hood");
}

TEST_F(PiecesTest, TheFirstToolOnTheGridIsHeardAndStaysAndNoOtherMeanwhile) {
  const auto craft = [&](const std::vector<ItemStack>& grid) {
    ann->inventory()->set_list("craft", grid);
    // Taking the preview is what crafts. The result goes to slot 9, which is emptied between
    // crafts to make room.
    ann.clients().move_items(*ann, "current_player", "craftpreview", 1, "current_player", "main", 9, 1);
    std::string heard;
    for (const Effect& effect : world->take_effects()) heard += split(effect.line, ' ')[1];
    return heard + " " + text(ann->inventory()->get_list("craft"));
  };
  const std::vector<ItemStack> boards = {"default:wood", "furnex:saw"}, bars = {"default:stick", "furnex:metal_bar"},
                               sheets = {"furnex:steel_scissors", "default:steel_ingot"};
  EXPECT_EQ(craft(boards), "furnex_saw furnex:saw");
  // With the 0.1 s below this makes three seconds, for which the saw keeps other tools silent. The
  // scissors still stay on the grid; only their sound is left out.
  world.wait(2.9);
  ann->inventory()->set_stack("main", 9, {});
  EXPECT_EQ(craft(sheets), " furnex:steel_scissors");
  world.wait(0.1);
  ann->inventory()->set_stack("main", 9, {});
  // No tool lies here, so both ingredients are used up and nothing is heard.
  EXPECT_EQ(craft(bars), " ");
  ann->inventory()->set_stack("main", 9, {});
  EXPECT_EQ(craft(sheets), "furnex_steel_scissors furnex:steel_scissors");
}

TEST(FurnexLoadTest, TheLogNamesWhatNothingMakes) {
  std::string missing;
  ServerOptions options{.generator = "singlenode", .packages = all_packages(), .only = {"furnex"}};
  // Set before the server is built, because loading happens in its constructor. The names start
  // two characters after the first colon.
  options.log_sink = [&](const LogLine& line) {
    if (line.text.find("missing recipes") != line.text.npos) missing = line.text.substr(line.text.find(':') + 2);
  };
  const Server server(std::move(options));
  // What init() excuses by a pattern isn't listed: wolfram_ore is absent while zinc_ore is here.
  EXPECT_EQ(missing,
            "furnex:zinc_ore\nfurnex:desert_zinc_ore\nfurnex:zinc_fragment\nfurnex:granite_block\n"
            "furnex:marble_block\nfurnex:silvered_desk_lamp_off\nfurnex:gold_chandelier_with_glass_candles_off\n"
            "furnex:silver_candlestick\nfurnex:silver_chain_tip\nfurnex:silver_chain");
}

TEST_F(PiecesTest, ATapRunsOverASinkAndIsOffAfterARestart) {
  const auto effects = [&] {
    std::string kinds;
    for (const Effect& effect : world->take_effects()) kinds += effect.line.substr(0, effect.line.find(' ')) + ' ';
    return kinds;
  };
  world.put({0, 2, 2}, "furnex:bathroom_tap_with_cap_flap");
  // Drops the effects of placing the tap, so the next check shows that it doesn't run without a
  // sink.
  effects();
  ann.right({0, 2, 2}, {0, 0, -1});
  EXPECT_EQ(effects(), "");
  world.put({0, 1, 2}, "test:sink");
  ann.right({0, 2, 2}, {0, 0, -1});
  const std::string on = effects();
  EXPECT_NE(on.find("sound"), on.npos);
  world.put({0, 1, 2}, "air");
  // Waits a little over a second, so the running tap can notice that its sink has gone.
  world.wait(1.1);
  EXPECT_NE(effects().find("stop"), on.npos);
  world.put({0, 1, 2}, "test:sink");
  ann.right({0, 2, 2}, {0, 0, -1});
  world.restart();
  come("ann");
  // Drops the effects of starting and joining, or they would mix with those of the click.
  effects();
  ann.right({0, 2, 2}, {0, 0, -1});
  EXPECT_EQ(effects(), on);  // not off, though its metadata says that it ran
}

TEST_F(PiecesTest, FlowingOilFillsABucketThatIsNeverLost) {
  ann.hold("bucket:bucket_empty 3");
  // Scrapers fill the other slots, and slot 1 still has two empty buckets after one is filled. The
  // full one fits nowhere and has to fall to the ground.
  for (int slot = 2; slot <= 32; ++slot) ann->inventory()->set_stack("main", slot, "furnex:scraper");
  world.put(kHere, "furnex:oil_flowing", 7);
  world->hooks.is_protected = [](Pos, const std::string&) { return true; };
  ann.right(kHere);
  EXPECT_EQ(ann.count("bucket:bucket_empty"), 3);
  world->hooks.is_protected = {};
  ann.right(kHere);
  EXPECT_EQ(ann.count("bucket:bucket_empty"), 2);
  EXPECT_EQ(pick_up(), "craft_ingredients:oil_bucket");
}

}  // namespace
}  // namespace furnex
