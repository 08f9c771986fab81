/*
 * Checks pictures of items, nodes and textures by what they show: how many points are visible,
 * which sides are lighter, which outlines differ and which addresses lead to the same file. No
 * stored pictures are compared against. A fixture with a small content of its own serves the tests
 * that need items; the last test paints by texture name alone.
 */
#include "web/item_pictures.h"

#include <gtest/gtest.h>

#include <set>

namespace web {
namespace {

using namespace engine;

/// A stone, a slab of it and a pickaxe.
struct Items : testing::Test {
  Items() {
    const NodeBox half = fixed_box({-0.5, -0.5, -0.5, 0.5, 0, 0.5});
    content.register_node(":test:stone", {.tiles = {"default_stone.png"}});
    content.register_node(":test:slab",
                          {.drawtype = DrawType::nodebox, .tiles = {"default_stone.png"}, .node_box = half});
    content.register_tool(":test:pick", {.inventory_image = "default_tool_steelpick.png"});
  }
  // Declared before the content, which is built with it: members are made in this order and
  // destroyed in reverse.
  Log log;
  Content content{log};
  Painter painter;
};

/// How many of a picture's points show something.
int seen(const Picture& picture) {
  // Opacity is the fourth byte of a point, hence the start at 3.
  int count = 0;
  for (size_t i = 3; i < picture.points.size(); i += 4) count += picture.points[i] > 0;
  return count;
}

TEST_F(Items, NodesAreSeenFromAboveTheirCorner) {
  const Picture stone = item_picture(*content.find("test:stone"), painter),
                slab = item_picture(*content.find("test:slab"), painter);
  EXPECT_EQ(stone.at(0, 0)[3], 0);
  const auto light = [&](int x, int y) { return stone.at(x, y)[0] + stone.at(x, y)[1] + stone.at(x, y)[2]; };
  // The points lie on the top, the front and the right side, which are lit at 100, 82 and 64
  // percent.
  EXPECT_GT(light(32, 16), light(16, 44));
  EXPECT_GT(light(16, 44), light(48, 44));
  // In this view a cube's three visible sides are equally large, so the slab shows 1 + 1/2 + 1/2
  // of 3. Both are drawn at the same scale, since their equal width decides it.
  EXPECT_NEAR(seen(slab), seen(stone) * 2 / 3, seen(stone) / 20);  // the top and half of two sides
}

TEST_F(Items, AnAddressLeadsToAPictureOfTheWorldThatIsOpen) {
  ItemPictures pictures;
  EXPECT_EQ(pictures.file("/item/test%3Apick.png"), "");
  pictures.open(content, painter);
  const std::string pick = pictures.file("/item/test%3Apick.png");
  EXPECT_TRUE(pick.starts_with("\x89PNG"));
  // Small hex digits, a count, wear and a query change nothing about the picture.
  EXPECT_EQ(pictures.file("/item/test%3apick%201%20900.png?2"), pick);
  EXPECT_EQ(pictures.file("/texture/default_tool_steelpick.png.png"), pick);
  EXPECT_NE(pictures.file("/item/test:stone.png"), pick);
  EXPECT_TRUE(pictures.file("/item/gone:thing.png").starts_with("\x89PNG"));
  // The first names no item, the fourth lacks the slash after item, and the others don't end in
  // .png.
  for (const std::string_view none : {"/item/.png", "/item/%", "/texture/", "/item.png", "/"})
    EXPECT_EQ(pictures.file(none), "") << none;
  pictures.close();
  EXPECT_EQ(pictures.file("/item/test%3Apick.png"), "");
}

/// Its name may tell of an item, a plant or a thing with holes.
TEST_F(Items, ABlockFillsItsPlace) {
  const auto kTiles = {"walls_feather.png", "walls_saddle_rose_sapling.png", "walls_old_stones.png"};
  for (const std::string tile : kTiles)
    content.register_node(":test:" + tile.substr(0, tile.size() - 4), {.tiles = {tile}});
  for (const std::string_view tile : kTiles) {
    // Without the content there is just the name to go by, and holes remain. With it the painter
    // can find the node that uses the tile, and all 256 points are filled.
    EXPECT_LT(seen(Painter().paint(tile)), 256) << tile;
    EXPECT_EQ(seen(Painter({}, &content).paint(tile)), 256) << tile;
  }
}

/// Whoever looks into a chest finds what he seeks.
TEST(Shapes, ItemsShowWhatTheyAre) {
  std::set<std::vector<uint8_t>> outlines, pictures;
  const auto kNames = {"default_tool_stonepick.png",
                       "default_tool_stoneaxe.png",
                       "default_steel_ingot.png",
                       "default_coal_lump.png",
                       "farming_bread.png",
                       "bucket_water.png",
                       "default_book.png",
                       "aelephant.png",
                       "aelephanttrophy.png",
                       "gunvale_ak47.png",
                       "gunvale_9mm.png",
                       "wyrmhold_fire_dragon_egg_red.png"};
  for (const std::string_view name : kNames) {
    const Picture picture = Painter().paint(name);
    std::vector<uint8_t> outline;
    for (size_t i = 3; i < picture.points.size(); i += 4) outline.push_back(picture.points[i]);
    outlines.insert(outline);
  }
  // Opacity alone is compared, so two items that differ just in colour would count as one and fail
  // here.
  EXPECT_EQ(outlines.size(), kNames.size());
  for (const std::string_view name :
       {"default_tool_stonepick.png", "default_tool_goldpick.png", "bucket_water.png", "bucket_lava.png"})
    pictures.insert(Painter().paint(name).points);
  EXPECT_EQ(pictures.size(), 4u);
  EXPECT_EQ(seen(Painter().paint("gunvale_empty_icon.png")), 0);
  // Nodes that are called like items stay what they are.
  for (const std::string_view name : {"default_bookshelf.png", "beds_bed_top1.png", "default_diamond_block.png"})
    EXPECT_EQ(Painter().paint(name).at(0, 0)[3], 255) << name;
}

}  // namespace
}  // namespace web
