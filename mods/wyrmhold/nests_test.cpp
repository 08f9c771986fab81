// Dragons' nests and caverns in new land.
#include "app/packages.h"
#include "engine/server/test_world.h"
#include "wyrmhold/wyrmhold.h"

using namespace engine;

namespace {

constexpr Pos kHill{288, -32, -192};  // a chunk of dry high ground
// From a chunk's lowest corner to its highest, both included: 80 nodes each way.
constexpr Pos kEdge{79, 79, 79};

using Settings = std::map<std::string, std::string>;

struct NewLand : TestWorld {
  explicit NewLand(Settings settings, double heat = 80, double humidity = 50)
      : TestWorld({.packages = all_packages(), .settings = std::move(settings), .generator = "terrain"}) {
    // Gives the same climate everywhere, whatever the terrain. The values are copied, because the
    // hook outlives the constructor's arguments.
    server->mapgen.instead.biome_at = [=](Pos) { return BiomeAt{.heat = heat, .humidity = humidity}; };
  }
  void make(Pos chunk) { server->world.generate_area(chunk, chunk + kEdge); }
  std::vector<Pos> markers(Pos chunk) {
    return server->world.nodes_in_area(chunk, chunk + kEdge, "velmora:spawn_node").positions;
  }
  int count(Pos chunk, std::string_view node) {
    return int(server->world.nodes_in_area(chunk, chunk + kEdge, node).positions.size());
  }
};

TEST(NestsTest, WarmLandHasScorchedOnesAndColdLandFrozenOnes) {
  struct Case {
    double heat, humidity;
    std::string_view element;  // "": none
  };
  // The cases sit right at the limits: humidity 79 still passes for fire and 80 doesn't, 74 passes
  // for ice and 75 doesn't, and heat 50 lies between the two.
  for (const Case& c : std::initializer_list<Case>{
           {61, 79, "scorched"}, {44, 74, "frozen"}, {50, 50, ""}, {61, 80, ""}, {44, 75, ""}}) {
    SCOPED_TRACE(fmt::format("{} {}", c.heat, c.humidity));
    // The rate of 0.1 is raised to 1, so the chunk draws a nest.
    NewLand land({{"nest_spawn_rate", "0.1"}, {"cavern_spawning", "true"}}, c.heat, c.humidity);
    TestPlayer ann = land.join("ann");
    // Ann must hold the book and be in the world before the land is made, as the page goes to the
    // nearest player.
    ann.hold("wyrmhold:libri_wyrmhold");
    ann->set_pos(kHill);
    land.make(kHill);
    const std::vector<Pos> markers = land.markers(kHill);
    ASSERT_EQ(markers.size(), c.element.empty() ? 0u : 1u);
    for (const std::string_view element : {"scorched", "frozen"})
      for (const char* const node : {"stone", "soil", "bone_pile"})
        EXPECT_EQ(land.count(kHill, fmt::format("wyrmhold:{}_{}", node, element)) > 0, element == c.element) << node;
    if (markers.empty()) continue;
    const NodeMeta& meta = land->world.meta(markers[0]);
    EXPECT_EQ(meta.get("mob"), c.element == "frozen" ? "wyrmhold:ice_dragon" : "wyrmhold:fire_dragon");
    // The page comes 0.2 seconds after the nest.
    land.wait(0.3);
    EXPECT_EQ(ann->wielded_item().meta().get("chapters"), "return {\"dragons\"}");
  }
}

TEST(NestsTest, TheyAreTheSameWhoeverComesFirst) {
  std::vector<ContentId> seen[2];
  for (const bool from_east : {false, true}) {
    NewLand land(Settings{{"nest_spawn_rate", "1"}});
    // Makes the same five chunks in a row, once from kHill westwards and once from 320 nodes west
    // up to kHill.
    for (int i = 0; i < 5; ++i) land.make(kHill - Pos{80 * (from_east ? i : 4 - i), 0, 0});
    seen[from_east] = VoxelBuffer(land->world, kHill - Pos{320, 0, 0}, kHill + kEdge).ids;
    // Without a nest in the row, equal land would prove little.
    EXPECT_GE(land.markers(kHill - Pos{80, 0, 0}).size(), 1u);
  }
  // Compared outside the macro's arguments, so a failure doesn't print the ids of 400 by 80 by 80
  // nodes.
  EXPECT_TRUE(seen[0] == seen[1]);
}

TEST(NestsTest, CavernsLieDeepBelow) {
  // This chunk spans -112 to -33 and lies wholly below 0; kHill reaches up to 47 and so gets no
  // cavern at the same rate.
  const Pos deep = kHill - Pos{0, 80, 0};
  NewLand land({{"nest_spawning", "false"}, {"cavern_spawning", "true"}, {"cavern_spawn_rate", "1"}});
  land.make(deep);
  land.make(kHill);
  ASSERT_EQ(land.markers(deep).size(), 1u);
  EXPECT_EQ(land.markers(deep)[0], (deep + Pos{39, 39, 39}));
  EXPECT_EQ(land.markers(kHill).size(), 0u);
  EXPECT_GT(land.count(deep, "air"), 60000);
  // Gold is the treasure of fire, which the default heat of 80 and humidity of 50 lead to.
  EXPECT_GT(land.count(deep, "default:goldblock"), 10);
}

}  // namespace
