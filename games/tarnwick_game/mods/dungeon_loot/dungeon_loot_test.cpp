/*
 * Tests the chests from the chunk callback down to the stacks inside. The fixture digs rooms into
 * stone, reports them as the generator's notices, runs the callbacks, then reads and removes the
 * chests. Its tests cover placement and loot by biome, the limits on room size and number of
 * chests, and that a place keeps its loot. The last test uses generated terrain with its own
 * dungeons instead.
 */
#include "dungeon_loot/dungeon_loot.h"

#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

/// Rooms dug into stone, which the world's generator says it has made.
class DungeonLootTest : public testing::Test {
 protected:
  /// Air around a cell on the floor, 3 high.
  void dig_room(Pos middle, int half_x, int half_z) {
    // The area reaches one node past the room on each side, below and above, so that stone is
    // there for walls, floor and ceiling before the air is cut out.
    const Pos half{half_x, 0, half_z};
    world->world.generate_area(middle - half - Pos{1, 1, 1}, middle + half + Pos{1, 3, 1});
    for (int x = -half_x; x <= half_x; ++x)
      for (int z = -half_z; z <= half_z; ++z)
        for (int y = 0; y < 3; ++y) world->world.remove_node(middle + Pos{x, y, z});
  }
  struct Chest {
    Pos pos, back;
    std::vector<ItemStack> stacks;
    bool operator==(const Chest&) const = default;
  };
  /// The chests that a chunk with these rooms gets; they are taken away again.
  std::vector<Chest> furnish(const std::vector<Pos>& middles, const std::string& kind = "dungeon") {
    // The bounds stay the same wherever the rooms are, since the loot code ignores them and goes
    // by the notices.
    const LandChunk chunk{.min = {-32, -32, -32}, .max = {47, 47, 47}, .notices = {{kind, middles}}};
    // The generator holds a pointer to a local, so it is cleared again before the chunk goes out
    // of scope.
    world->mapgen.set_current_chunk(&chunk);
    for (const auto& callback : world->on_chunk_generated) callback.call(chunk.min, chunk.max, 1);
    world->mapgen.set_current_chunk(nullptr);
    std::vector<Chest> chests;
    // Nine nodes is as far as find_walls looks for a wall, so no chest of the room is missed.
    for (const Pos middle : middles)
      for (const Pos pos :
           world->world.nodes_in_area(middle - Pos{9, 0, 9}, middle + Pos{9, 2, 9}, "default:chest").positions) {
        chests.push_back(
            {pos, facedir_dir(world->world.get_node(pos).param2), world->world.meta(pos).inventory().get_list("main")});
        // Leaves air behind, so that the same room can be furnished again with the same result.
        world->world.remove_node(pos);
      }
    return chests;
  }

  TestWorld world{{.packages = all_packages(), .only = {"dungeon_loot"}}};
};

TEST_F(DungeonLootTest, ChestsStandAgainstAWallWithWhatFitsThePlace) {
  struct Case {
    std::string biome, kind, items, never;  // some of `items` come in time
    int y = -10;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"grassland", "dungeon", "default:sand default:dirt", "default:cactus default:snow default:mese"},
           {"grassland_under", "dungeon", "default:obsidian", "default:sand default:dirt", -600},
           {"sandstone_desert_ocean", "dungeon", "default:desert_sand default:cactus",
            "default:sand default:desert_cobble"},
           {"icesheet_ocean", "dungeon", "default:snow", "default:dirt default:cactus"},
           {"icesheet", "temple", "default:desert_cobble default:cactus", "default:snow default:desert_sand"}}) {
    SCOPED_TRACE(c.biome + " " + c.kind);
    // Stands in for the generator's biome lookup, so the type of dungeon depends on the case and
    // not on the land.
    world->mapgen.instead.biome_at = [&](Pos) { return BiomeAt{.name = c.biome}; };
    std::set<std::string, std::less<>> seen;
    int chests = 0;
    for (int i = 0; i < 60; ++i) {
      // Rooms are 5, 7 or 9 nodes wide, which at a spacing of 12 leaves at least four nodes of
      // stone between neighbours. Each place also seeds its own draws.
      const Pos middle{i * 12, c.y, 0};
      dig_room(middle, 2 + i % 3, 4);
      for (const Chest& chest : furnish({middle}, c.kind)) {
        ++chests;
        // The chest's direction points at the wall behind it, and the cell in front must be free.
        EXPECT_EQ(world.node(chest.pos + chest.back), "default:stone");
        EXPECT_EQ(world.node(chest.pos - chest.back), "air");
        EXPECT_EQ(chest.pos.y, middle.y);
        for (const ItemStack& stack : chest.stacks) {
          seen.insert(stack.name());
          // The bounds are 20 and 75 percent of 65535. Comparing the two truths checks both ways:
          // tools are worn, other items are not.
          const bool is_worn = 13107 <= stack.wear() && stack.wear() <= 49151;
          EXPECT_EQ(is_worn, world->content.find(stack.name())->tool_capabilities && !stack.empty()) << stack.name();
        }
      }
    }
    // The draw is 0, 1 or 2 chests, capped by the single room, so about 40 of 60 rooms get one.
    // The limits leave room for chance.
    EXPECT_TRUE(25 < chests && chests < 55) << chests;  // two rooms in three
    for (const std::string& item : NameList(c.items)) EXPECT_TRUE(seen.contains(item)) << item;
    for (const std::string& item : NameList(c.never)) EXPECT_FALSE(seen.contains(item)) << item;
  }
}

TEST_F(DungeonLootTest, SmallRoomsStayEmptyAndAChunkHasTwoChestsAtMost) {
  std::vector<Pos> small, large;
  // One free cell either side of the middle makes a width of 2, below the smallest allowed.
  for (int i = 0; i < 8; ++i) dig_room(small.emplace_back(Pos{i * 20, -10, 0}), 1, 5);
  for (int i = 0; i < 8; ++i) dig_room(large.emplace_back(Pos{i * 20, -20, 0}), 5, 5);
  size_t most = 0;
  for (int draw = 0; draw < 8; ++draw) {
    // The first room in the list seeds the draw, so rotating gives each round another number of
    // chests.
    std::rotate(small.begin(), small.begin() + 1, small.end());
    std::rotate(large.begin(), large.begin() + 1, large.end());
    EXPECT_TRUE(furnish(small).empty());
    const std::vector<Chest> chests = furnish(large);
    EXPECT_EQ(furnish(large), chests);  // the same place, the same loot
    most = std::max(most, chests.size());

    // The small rooms use up all eight places, so the large ones behind them get nothing although
    // they would qualify.
    std::vector<Pos> rooms = small;  // only the first eight are looked at
    rooms.insert(rooms.end(), large.begin(), large.end());
    EXPECT_TRUE(furnish(rooms).empty());
  }
  EXPECT_EQ(most, 2u);
}

TEST(DungeonLoot, LiesInTheDungeonsOfNewLand) {
  TestWorld world{{.packages = all_packages(), .only = {"dungeon_loot"}, .generator = "terrain"}};
  int chests = 0;
  for (int chunk = 0; chunk < 100 && chests < 3; ++chunk) {
    // Walks a grid of ten by ten chunks, 80 nodes wide: chunk 23 starts at x = 208, z = 128. It
    // stops early once three chests are found.
    const Pos min{chunk % 10 * 80 - 32, -112, chunk / 10 * 80 - 32}, max = min + Pos{79, 79, 79};
    world->world.generate_area(min, max);
    for (const Pos pos : world->world.nodes_in_area(min, max, "default:chest").positions) {
      const Pos back = facedir_dir(world->world.get_node(pos).param2);
      // Dungeon walls may be of several materials, so the test asks for anything but air.
      EXPECT_NE(world.node(pos + back), "air");
      EXPECT_EQ(world.node(pos - back), "air");
      ++chests;
    }
  }
  EXPECT_GE(chests, 3);
}

}  // namespace
