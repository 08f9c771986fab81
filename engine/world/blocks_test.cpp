// Blocks come, wake, rest, are stored and leave.
#include <fmt/format.h>

#include <set>

#include "engine/world/block_codec.h"
#include "engine/world/test_map.h"

namespace engine {
namespace {

using Lines = std::vector<std::string>;

/// Chunks of 2³ blocks: stone below y = 0, and a list of who asked for what.
struct Stone final : Generator {
  explicit Stone(ContentId stone) : stone(stone) {}
  void chunk_bounds(Pos cell, Pos& min, Pos& max) const override {
    // Shifting right and left by 5 rounds down to a multiple of 32, below zero too, so chunks meet
    // without a gap: cell −40 belongs to the chunk from −64 to −33.
    min = {cell.x >> 5 << 5, cell.y >> 5 << 5, cell.z >> 5 << 5};
    max = min + Pos{31, 31, 31};
  }
  // `asked` is a set, so many requests within one chunk count once; `taken` is a list, so a chunk
  // made twice shows in its size.
  void request(Pos cell) override { asked.insert(chunk(cell)); }
  LandChunk take(Pos cell) override {
    const Pos min = chunk(cell);
    taken.push_back(min);
    LandChunk made{.min = min, .max = min + Pos{31, 31, 31}};
    made.cells.assign(32 * 32 * 32, min.y < 0 ? Cell{stone} : Cell{kAir, 15});
    made.sun.assign(8 * 16, min.y < 0 ? 0 : 0xFFFF);
    return made;
  }
  LandChunk look(Pos) override { return {}; }
  Pos chunk(Pos cell) const {
    Pos min, max;
    chunk_bounds(cell, min, max);
    return min;
  }
  ContentId stone;
  std::set<Pos> asked;
  std::vector<Pos> taken;
};

struct BlocksTest : TestMap {
  // Freezes the content, so a test registers its nodes and modifiers before calling this. The
  // world owns the generator; `land` only points into it.
  void begin() {
    content.freeze();
    world.storage = storage.get();
    auto made = std::make_unique<Stone>(content.id("test:stone"));
    land = made.get();
    world.generator = std::move(made);
    world.calls.generated = [this](const LandChunk& chunk) { generated.push_back(chunk.min); };
    settings.set("active_block_range", "1");
    settings.set("loaded_block_range", "3");
  }
  Stone* land = nullptr;
  std::vector<Pos> generated;
};

TEST_F(BlocksTest, ComeAroundPlayersAndLeaveWhenNobodyNeedsThem) {
  begin();
  const std::vector<Vec3> player{{8, 8, 8}};
  step(0.1, player);
  const std::vector<MapBlock*> active = world.active_blocks();
  // The player stands in block 0 on each axis, and a range of 1 wakes blocks −1 to 1: 3³ = 27.
  // Chunks are two blocks wide, so −2 to 1 are made: 4³ = 64.
  EXPECT_EQ(active.size(), 27u);
  EXPECT_EQ(world.blocks().size(), 64u);  // whole chunks
  EXPECT_EQ(generated, land->taken);
  EXPECT_TRUE(std::ranges::is_sorted(active, {}, &MapBlock::pos));

  for (int i = 0; i < 100; ++i) step(0.1, player);
  EXPECT_TRUE(world.is_loaded({-40, -40, -40}));
  EXPECT_EQ(std::set<Pos>(land->taken.begin(), land->taken.end()), land->asked);
  EXPECT_EQ(land->taken.size(), land->asked.size());  // each once
  const size_t all = world.blocks().size();

  world.set_node({0, 5, 0}, "test:torch");
  // With the player far off, the block rests at once but stays loaded: it is still there after
  // 29.1 s and gone after 5 s more of short steps, as unloading is spread over steps.
  step(0.1, {{1000, 8, 8}});
  EXPECT_FALSE(world.is_active({0, 5, 0}));
  step(29, {{1000, 8, 8}});
  EXPECT_TRUE(world.is_loaded({0, 5, 0}));
  for (int i = 0; i < 50; ++i) step(0.1, {{1000, 8, 8}});  // some in each
  EXPECT_FALSE(world.is_loaded({0, 5, 0}));
  EXPECT_LT(world.blocks().size(), all);

  // Stored land comes back as it was, and isn't made again.
  const size_t made = land->taken.size();
  world.load_area({0, 0, 0}, {0, 16, 0});
  EXPECT_EQ(world.get_node({0, 5, 0}).name, "test:torch");
  EXPECT_EQ(world.light_at({3, 5, 0}, 0.0), 11);
  // `load_area` brings back only what was stored; land that was never made stays away until
  // `generate_area` asks for it.
  world.load_area({5000, 0, 0}, {5000, 0, 0});
  EXPECT_FALSE(world.is_loaded({5000, 0, 0}));
  EXPECT_EQ(land->taken.size(), made);
  world.generate_area({5000, 0, 0}, {5000, 0, 0});
  EXPECT_TRUE(world.is_loaded({5000, 0, 0}));
}

TEST_F(BlocksTest, WakeInOrderWithTheTimeTheyWereAway) {
  Lines calls;
  const auto note = [&](std::string_view what) { calls.emplace_back(what); };
  node("plant", {.on_timer = [&](Pos, double) { return note("timer"), false; }});
  content.register_load_modifier(
      {.label = "each load",
       .name = "test:each",
       .nodenames = {"test:plant"},
       .every_load = true,
       .action = [&](Pos, const Node&, double away) { note(fmt::format("load {}", away)); }});
  content.register_block_modifier(
      {.label = "growth", .nodenames = {"test:plant"}, .interval = 7, .action = [&](Pos, const Node&, int, int) {
         note("catch up");
       }});
  begin();
  world.generate_area({0, 0, 0}, {0, 0, 0});
  world.set_node({0, 0, 0}, "test:plant");
  // On the first waking there are no entities, so nothing is noted. Later the block holds what
  // `deactivating` put in; clearing takes it over, or the next rest would add a second hen to it.
  world.calls.activated = [&](MapBlock& block, double away) {
    if (block.pos != Pos() || block.entities.empty()) return;
    note(fmt::format("entity {} {}", block.entities[0].staticdata, away));
    block.entities.clear();
  };
  world.calls.deactivating = [&](MapBlock& block) {
    if (block.pos == Pos()) block.entities.push_back({.name = "test:hen", .staticdata = "egg"});
  };
  step(0.1, {{0, 0, 0}});
  world.timer({0, 0, 0}).start(20);
  calls.clear();
  step(1, {{1000, 0, 0}});
  step(99, {{1000, 0, 0}});
  ASSERT_FALSE(world.is_loaded({0, 0, 0}));
  step(1, {{0, 0, 0}});
  // 100 is the time between the step that put the block to rest and the one that woke it. It
  // passed through storage, since the block was unloaded in between. The timer of 20 s ran out
  // meanwhile, yet is called last, after modifiers and entities.
  EXPECT_EQ(calls, (Lines{"load 100", "catch up", "entity egg 100", "timer"}));
}

TEST_F(BlocksTest, OpenAirIsKeptOnceUntilItChanges) {
  begin();
  world.generate_area({0, 0, 0}, {31, 0, 0});
  // Takes the position of a block, not of a cell: {1, 0, 0} means the cells from x = 16 to 31. The
  // block must be loaded.
  const auto is_shared = [&](Pos block) { return world.find_block(block)->cells.are_open_air(); };
  world.set_node({1, 1, 1}, "air");
  EXPECT_TRUE(is_shared({0, 0, 0}));
  world.set_node({1, 1, 1}, "test:glass");
  EXPECT_FALSE(is_shared({0, 0, 0}));
  EXPECT_TRUE(is_shared({1, 0, 0}));
  EXPECT_EQ(world.get_node({17, 1, 1}), (Node{"air", 15}));
  world.remove_node({1, 1, 1});
  world.close();
  world.load_area({0, 0, 0}, {0, 0, 0});
  EXPECT_TRUE(is_shared({0, 0, 0}));
}

TEST_F(BlocksTest, EachWriteGivesTheCellsANumberThatNeverComesBack) {
  begin();
  world.generate_area({0, 0, 0}, {31, 0, 0});
  const auto writes = [&] { return world.find_block({0, 0, 0})->cells.writes(); };
  std::set<uint32_t> seen{writes()};
  EXPECT_EQ(writes(), *seen.begin());
  world.set_node({15, 5, 5}, "test:glass");
  // `second` is false for a number already in the set, so this compares with every earlier number
  // and not just the last one.
  EXPECT_TRUE(seen.insert(writes()).second);
  world.set_node({17, 5, 5}, "test:torch");  // its light comes over
  EXPECT_TRUE(seen.insert(writes()).second);
  world.close();
  world.load_area({0, 0, 0}, {0, 0, 0});
  // Loading counts as a write, so a number remembered from before the block left can't match the
  // one that came back.
  EXPECT_TRUE(seen.insert(writes()).second);
}

TEST_F(BlocksTest, ReadBackEqual) {
  node("old_name", {});
  begin();
  world.generate_area({0, 0, 0}, {0, 0, 0});
  MapBlock& block = *world.find_block({0, 0, 0});
  // Steps of 13 keep the cells apart and inside the block: the last is 299 · 13 = 3887, below
  // 4096. None of these names is registered.
  for (int i = 0; i < 300; ++i)  // more than a byte tells apart
    world.set_node(cell_pos({0, 0, 0}, i * 13), "gone:number" + std::to_string(i), uint8_t(i));
  world.set_node({2, 3, 3}, "test:torch");
  NodeMeta& meta = world.meta({1, 2, 3});
  // The length is given because a plain literal would end at the zero byte: 6 + 1 + 6 = 13.
  meta.set("infotext", std::string("Bea's \0 chest", 13));
  meta.inventory().set_size("main", 3);
  meta.inventory().set_stack("main", 2, "test:stone 5");
  world.meta({4, 4, 4});  // nothing in it
  world.timer({5, 5, 5}).set(9.5, 2);
  block.waiting_liquids = {7, 4095};
  block.entities = {
      {.name = "test:hen", .pos = {1.5, -2, 0.1}, .rotation = {0, 3, 0}, .hp = -3, .staticdata = "x", .since = 5}};
  block.active_until = 123456789012;
  block.known_load_modifiers = 7;

  const std::string packed = encode_block(block);
  const auto back = decode_block(packed, {0, 0, 0}, content);
  EXPECT_EQ(back->cells, block.cells);
  EXPECT_EQ(back->sun, block.sun);
  // The 300 numbered names, the torch and air.
  EXPECT_EQ(back->holds.size(), 302u);
  // The meta at {4, 4, 4} holds nothing and so isn't stored.
  ASSERT_EQ(back->metas.size(), 1u);
  EXPECT_EQ(back->metas.begin()->second.to_table(), meta.to_table());
  ASSERT_EQ(back->timers.size(), 1u);
  EXPECT_EQ(back->timers.begin()->second.due, block.timers.begin()->second.due);
  EXPECT_EQ(back->waiting_liquids, block.waiting_liquids);
  ASSERT_EQ(back->entities.size(), 1u);
  EXPECT_EQ(back->entities[0].pos, block.entities[0].pos);
  EXPECT_EQ(back->entities[0].hp, -3);
  EXPECT_EQ(back->active_until, block.active_until);
  EXPECT_EQ(back->known_load_modifiers, 7u);
  EXPECT_LT(encode_block(*world.find_block({1, 1, 1})).size(), 50u);  // nothing but air

  size_t noticed = 0;
  // Flips one bit in every seventh byte. Decoding must then throw or give a block that encodes to
  // the same bytes as before; a block that is silently different fails. Data cut off at the same
  // place must throw, even when nothing is left of it.
  for (size_t i = 0; i < packed.size(); i += 7) {
    std::string damaged = packed;
    damaged[i] = char(damaged[i] ^ 0x10);
    try {  // a bit that means nothing may go unnoticed
      EXPECT_EQ(encode_block(*decode_block(damaged, {0, 0, 0}, content)), packed) << i;
    } catch (const StorageError&) {
      ++noticed;
    }
    EXPECT_THROW(decode_block(packed.substr(0, i), {0, 0, 0}, content), StorageError) << i;
  }
  // A seventh of the bytes were tried, so about seven in eight flips must be noticed: of 700 bytes
  // 100 are tried, and at least 88 have to throw.
  EXPECT_GT(noticed, packed.size() / 8);

  meta.set("book", std::string(5'000'000, 'x'));
  EXPECT_EQ(decode_block(encode_block(block), {0, 0, 0}, content)->metas.begin()->second.to_table(), meta.to_table());
}

TEST_F(BlocksTest, DamageIsKeptAndCostsOnlyItsBlock) {
  begin();
  world.generate_area({0, 0, 0}, {0, 0, 0});
  world.set_node({0, 0, 0}, "test:stone");
  world.set_node({16, 0, 0}, "test:glass");
  world.close();
  EXPECT_TRUE(world.blocks().empty());
  storage->put(Store::blocks, block_key({0, 0, 0}), "rubbish");
  generated.clear();
  // Both cells lie in one chunk but in different blocks. Filling in for the damaged block must
  // leave the stored glass alone and must not report the chunk as new land.
  world.generate_area({0, 0, 0}, {16, 0, 0});
  EXPECT_EQ(world.get_node({0, 0, 0}).name, "air");
  EXPECT_EQ(world.get_node({16, 0, 0}).name, "test:glass");
  EXPECT_TRUE(generated.empty());
  EXPECT_EQ(storage->get(Store::files, "block_" + block_key({0, 0, 0}) + ".damaged"), "rubbish");
  EXPECT_EQ(log.take().at(0).level, Level::error);
}

TEST_F(BlocksTest, SavesWhatChangedAndForgetsTheRest) {
  begin();
  step(0.1, {{0, 0, 0}});
  world.meta({0, 0, 0}).set("owner", "bea");
  world.save_blocks();
  storage->commit();
  ASSERT_TRUE(storage->wait());
  const auto stored = [&] { return storage->get(Store::blocks, block_key({0, 0, 0})); };
  const auto before = stored();
  world.save_blocks();
  EXPECT_EQ(stored(), before);
  world.meta({0, 0, 0}).set("owner", "bob");
  EXPECT_EQ(stored(), before);
  world.save_blocks();
  EXPECT_NE(stored(), before);

  // A world that was stopped in the middle: its blocks weren't away.
  const auto block = decode_block(*stored(), {0, 0, 0}, content);
  EXPECT_TRUE(block->active);
  EXPECT_EQ(block->metas.begin()->second.get("owner"), "bob");
}

TEST_F(BlocksTest, WhatWasPickedUpIsNoLongerStoredWhereItLay) {
  // Holds the origin block's entities while it is awake. Waking moves them out of the block and
  // resting moves them back; `entities_of` gives a copy, so that a block can be saved without
  // being put to rest.
  std::vector<StoredEntity> awake;
  world.calls.activated = [&](MapBlock& block, double) {
    if (block.pos == Pos()) awake = std::exchange(block.entities, {});
  };
  world.calls.deactivating = [&](MapBlock& block) {
    if (block.pos == Pos()) block.entities = std::exchange(awake, {});
  };
  world.calls.entities_of = [&](const MapBlock& block) {
    return block.pos == Pos() ? awake : std::vector<StoredEntity>();
  };
  begin();
  const std::vector<Vec3> here{{0, 0, 0}}, away{{200, 0, 0}};
  step(0.1, here);
  awake.push_back({.name = "test:coal"});
  step(0.1, away);
  world.save_blocks();
  step(0.1, here);
  // This touches neither cells nor metas, so the save has to find out from `entities_of` that the
  // stored coal is out of date.
  awake.clear();
  world.save_blocks();
  EXPECT_TRUE(decode_block(*storage->get(Store::blocks, block_key({0, 0, 0})), {0, 0, 0}, content)->entities.empty());
}

}  // namespace
}  // namespace engine
