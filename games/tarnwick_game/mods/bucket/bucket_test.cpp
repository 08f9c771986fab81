/*
 * Checks buckets through a player's clicks: left scoops, right pours. Two made-up liquids, added
 * before the world starts, cover what the default ones can't, such as a liquid no bucket takes.
 * The tests compare the held stack, the node left behind and the action log, which is emptied
 * before the click being checked.
 */
#include "bucket/bucket.h"

#include "app/packages.h"
#include "engine/server/dropped_item.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

// Slime has distinct source and flowing nodes and a filled bucket. Mist has one node for both and
// no bucket, so only the blank item name keeps it from being taken.
void add_slime(Server& server) {
  for (const char* name : {"slime", "slime_flowing", "mist"})
    server.content.register_node(
        "test:" + std::string(name),
        {.buildable_to = true, .liquidtype = LiquidType::source, .on_punch = [&server](Pos pos, auto&&...) {
           // Leaves a mark, so a test can tell that the punch was passed on to the node.
           server.world.meta(pos).set("punched", "yes");
         }});
  auto& bucket = server.packages.get<bucket::Bucket>();
  // The leading colon belongs to registration only; the player ends up holding "ooze:bucket".
  bucket.register_liquid({{"test:slime", "test:slime_flowing", ":ooze:bucket"}, "bucket_slime.png", "Slime Bucket"});
  bucket.register_liquid({{"test:mist", "test:mist"}});
}

class BucketTest : public testing::Test {
 protected:
  // Reading also empties the log, so a bare call discards what came before.
  std::vector<std::string> told() {
    std::vector<std::string> lines;
    for (const LogLine& line : world->log.take())
      if (line.level == Level::action) lines.push_back(line.text);
    return lines;
  }
  std::string held() { return ann->wielded_item().to_string(); }

  TestWorld world{{.more = add_slime, .packages = all_packages(), .only = {"bucket", "default"}}};
  TestPlayer ann = world.join();
  const Pos pool{1, 0, 1};
};

TEST_F(BucketTest, ScoopingAndPouring) {
  world.put(pool, "default:water_source");
  ann.hold({"bucket:bucket_empty", 5});
  told();
  ann.left(pool);
  // One of five is used, and the full one goes to another slot, as the two can't share a stack.
  EXPECT_EQ(held(), "bucket:bucket_empty 4");
  EXPECT_EQ(ann.count("bucket:bucket_water"), 1);
  EXPECT_EQ(world.node(pool), "air");
  EXPECT_EQ(told(), std::vector<std::string>{"ann picked up default:water_source at (1,0,1) with a bucket"});

  // Into flowing water, and in front of a wall.
  world.put(pool, "default:water_flowing");
  ann.hold("bucket:bucket_water");
  ann.right(pool);
  EXPECT_EQ(world.node(pool), "default:water_source");
  EXPECT_EQ(held(), "bucket:bucket_empty");
  ann.left(pool);
  EXPECT_EQ(held(), "bucket:bucket_water");
  // The node below the pool can't be replaced, so the water goes in front of the clicked face,
  // into the pool again.
  ann.right(down(pool));
  EXPECT_EQ(world.node(pool), "default:water_source");
  EXPECT_EQ(told().back(), "ann placed default:water_source at (1,0,1) with a bucket");

  // With full hands the bucket lies at the player's feet.
  ann->inventory()->set_list("main", std::vector<ItemStack>(32, "default:stone"));
  // Of two buckets one stays in hand and keeps the slot, so the full one has nowhere to go.
  ann.hold({"bucket:bucket_empty", 2});
  ann.left(pool);
  EXPECT_EQ(held(), "bucket:bucket_empty");
  const auto lying = world->objects.entities(DROPPED_ITEM);
  ASSERT_EQ(lying.size(), 1u);
  EXPECT_EQ(lying[0].entity<DroppedItem>()->itemstring, "bucket:bucket_water");
}

TEST_F(BucketTest, WhatABucketTakes) {
  // Each row names the liquid, a neighbour, the bucket expected in hand and the node left behind.
  struct Case {
    std::string_view liquid, beside, bucket, left;  // "" = the bucket stays empty
    bool guarded = false;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"default:river_water_source", "default:river_water_source", "bucket:bucket_river_water",
            "default:river_water_source"},
           {"default:river_water_source", "default:water_source", "bucket:bucket_river_water", "air"},
           {"default:lava_source", "default:lava_source", "bucket:bucket_lava", "air"},
           {"default:water_flowing", "air", "", "default:water_flowing"},
           {"default:water_source", "air", "", "default:water_source", true},
           {"test:slime", "air", "ooze:bucket", "air"},
           {"test:slime_flowing", "air", "", "test:slime_flowing"},
           {"test:mist", "air", "", "test:mist"}}) {
    SCOPED_TRACE(fmt::format("{} beside {}", c.liquid, c.beside));
    world->hooks.is_protected = [&](Pos, const std::string&) { return c.guarded; };
    world.put(pool, c.liquid);
    // A diagonal neighbour, which still counts as next to the pool.
    world.put(pool + Pos{1, 0, 1}, c.beside);
    ann.hold("bucket:bucket_empty");
    told();
    ann.left(pool);
    EXPECT_EQ(held(), c.bucket.empty() ? "bucket:bucket_empty" : c.bucket);
    EXPECT_EQ(world.node(pool), c.left);
    const auto lines = told();
    // A refusal is logged as an attempt, a flowing or unknown liquid not at all, and a source that
    // stays as renewed.
    EXPECT_EQ(lines.empty() ? "" : lines[0],
              c.guarded          ? "ann tried to take default:water_source at protected position (1,0,1) with a bucket"
              : c.bucket.empty() ? ""
                                 : fmt::format("ann picked up {}{} at (1,0,1) with a bucket", c.liquid,
                                               c.left == "air" ? "" : " (force renewed)"));
    // Only the test liquids record punches, and only a scoop that takes nothing passes the punch
    // on.
    EXPECT_EQ(world->world.meta(pool).get("punched"), c.bucket.empty() && c.liquid.starts_with("test:") ? "yes" : "");
  }
}

// A plain right click goes to the chest and leaves the bucket full. Sneaking skips the chest, and
// the lava lands on top of it.
TEST_F(BucketTest, ChestsOpenUnlessOneSneaks) {
  world.put(pool, "default:chest");
  ann.hold("bucket:bucket_lava");
  ann.right(pool);
  EXPECT_EQ(held(), "bucket:bucket_lava");
  ann->held = {.sneak = true};
  ann.right(pool);
  EXPECT_EQ(world.node(up(pool)), "default:lava_source");

  const CraftResult fire = world->crafting.get_craft_result({CraftMethod::fuel, 1, {"bucket:bucket_lava"}});
  EXPECT_EQ(fire.time, 60);
  // Burning the lava gives the bucket back.
  EXPECT_EQ(fire.remaining[0].name(), "bucket:bucket_empty");
}

}  // namespace
