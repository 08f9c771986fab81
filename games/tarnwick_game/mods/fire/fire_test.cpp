/*
 * Runs the fire package in small test worlds and checks what the flint lights, when fire spreads,
 * and what flames sound like. The tests build scenes around one position, let simulated time pass,
 * and then read nodes, wear, protection violations or recorded effects. Whether the world is
 * single player matters, because fire spreads there by default and stays put elsewhere.
 */
#include "fire/fire.h"

#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

// The world is declared before the player because ann is joined through it. A count covers nine
// nodes in each direction from pos, a box 19 nodes wide that holds the whole wooden cube and the
// flames around it.
struct FireWorld {
  explicit FireWorld(std::map<std::string, std::string> settings = {}, bool single_player = true)
      : world({.packages = all_packages(),
               .only = {"fire", "creative", "tnt"},
               .settings = std::move(settings),
               .single_player = single_player}),
        ann(world.join(single_player ? "singleplayer" : "ann")) {}
  TestWorld world;
  TestPlayer ann;
  const Pos pos{2, 1, 0};
  int count(std::string_view name) {
    return int(world->world.nodes_in_area(pos - Pos{9, 9, 9}, pos + Pos{9, 9, 9}, name).positions.size());
  }
};

// Wear shows whether the strike was allowed, not whether something caught fire: flint wears on
// stone and under water too, but not where protection refuses. The world is multiplayer, so fire
// doesn't spread and disturb the results.
TEST(Fire, FlintAndSteel) {
  struct Case {
    std::string_view node, above, guarded, becomes;  // guarded: "node" or "above"
    bool wears;
  };
  FireWorld f({}, false);
  std::string_view guarded;
  std::vector<Pos> violations;
  f.world->on_violation([&](Pos at, const std::string&) { violations.push_back(at); });
  // The hook reads guarded by reference. It is set after the nodes are placed and cleared before
  // the lower node is removed, so it covers the strike alone.
  f.world->hooks.is_protected = [&](Pos at, const std::string&) {
    return (guarded == "node" && at == f.pos) || (guarded == "above" && at == up(f.pos));
  };
  for (const Case& c :
       std::initializer_list<Case>{{"default:wood", "air", "", "fire:basic_flame", true},
                                   {"default:wood", "default:water_source", "", "default:water_source", true},
                                   {"default:stone", "air", "", "air", true},
                                   {"default:coalblock", "air", "", "fire:permanent_flame", true},
                                   {"default:coalblock", "default:stone", "", "default:stone", true},
                                   {"default:coalblock", "air", "node", "air", false},
                                   {"default:wood", "air", "above", "air", false}}) {
    SCOPED_TRACE(fmt::format("{} below {}, {}", c.node, c.above, c.guarded));
    f.world.put(f.pos, c.node);
    f.world.put(up(f.pos), c.above);
    violations.clear();
    guarded = c.guarded;
    f.ann.hold("fire:flint_and_steel");
    f.ann.left(f.pos);
    EXPECT_EQ(f.world.node(up(f.pos)), c.becomes);
    EXPECT_EQ(f.ann->wielded_item().wear() > 0, c.wears);
    EXPECT_EQ(violations.size(), c.wears ? 0u : 1u);
    guarded = "";
    // Taking the coal away must take its permanent flame along. A basic flame on wood may stay,
    // since it ends by its own timer.
    f.world->world.remove_node(f.pos);
    EXPECT_NE(f.world.node(up(f.pos)), "fire:permanent_flame");
  }
  int uses = 0;
  f.ann.hold("fire:flint_and_steel");
  // Strikes until the tool is used up. The limit of 100 ends the loop if the tool never breaks.
  for (; !f.ann->wielded_item().empty() && uses < 100; ++uses) f.ann.left({2, 0, 0});
  EXPECT_EQ(uses, 66);
}

TEST(Fire, ItSpreadsWhereItMay) {
  struct Case {
    std::map<std::string, std::string> settings;
    bool single_player, spreads;
  };
  // An explicit enable_fire wins over both disable_fire and the kind of game, as the third case
  // shows. Without it, fire needs a single player and no disable_fire.
  for (const Case& c : std::initializer_list<Case>{{{}, true, true},
                                                   {{}, false, false},
                                                   {{{"enable_fire", "true"}, {"disable_fire", "true"}}, false, true},
                                                   {{{"enable_fire", "false"}}, true, false},
                                                   {{{"disable_fire", "true"}}, true, false}}) {
    FireWorld f(c.settings, c.single_player);
    // Fills a cube of 3 × 3 × 3: i = 14 gives x 2, y 1, z 1.
    for (int i = 0; i < 27; ++i) f.world.put(f.pos + Pos{i % 3, i / 3 % 3, i / 9}, "default:wood");
    f.world.put(f.pos + Pos{3, 0, 0}, "default:stonebrick");
    f.world.put(f.pos - Pos{1, 0, 0}, "fire:basic_flame");
    f.world.put(f.pos + Pos{1, 0, 7}, "fire:basic_flame");  // nothing to burn here
    // A basic flame checks its surroundings after 30 to 60 seconds, so the lone one must be gone
    // after 61.
    f.world.wait(61);
    EXPECT_EQ(f.world.node(f.pos + Pos{1, 0, 7}), "air");
    f.world.wait(900);
    EXPECT_EQ(f.count("default:wood"), c.spreads ? 0 : 27);
    // Where fire spreads, the flames die once the wood is used up. Where it doesn't, the flame
    // beside the wood finds something flammable at each check and stays.
    EXPECT_EQ(f.count("fire:basic_flame"), c.spreads ? 0 : 1);
    EXPECT_EQ(f.world.node(f.pos + Pos{3, 0, 0}), "default:stonebrick");
  }
}

TEST(Fire, FlamesAreHeardAndQuenched) {
  FireWorld f({}, false);
  f.ann->set_pos({0, 1, 0});
  const auto heard = [&] {
    std::string last;
    // The sound is renewed every three seconds, so 3.1 seconds include one renewal.
    f.world.wait(3.1);
    for (const Effect& effect : f.world->take_effects())
      if (effect.line.find("fire_fire") != std::string::npos) last = effect.line;
    return last;
  };
  f.world.put({5, 1, 0}, "fire:permanent_flame");
  // One flame gives 0.06 × 1.125 = 0.0675, and the sound comes from the flame itself.
  EXPECT_TRUE(heard().starts_with("sound fire_fire gain=0.0675 pos=5,1,0")) << heard();
  f.world.put({1, 3, 0}, "fire:permanent_flame");
  // Two flames give 0.06 × 1.25 = 0.075. The sound moves to the middle of their bounding box: x (5
  // + 1) / 2 = 3 and y (1 + 3) / 2 = 2.
  EXPECT_TRUE(heard().starts_with("sound fire_fire gain=0.075 pos=3,2,0")) << heard();
  for (int i = 0; i < 18; ++i) f.world.put({i % 6, 1, 2 + i / 6}, "fire:permanent_flame");
  // Twenty flames would give 0.06 × 3.5 = 0.21, so this sees the cap at 0.18.
  EXPECT_TRUE(heard().starts_with("sound fire_fire gain=0.18 ")) << heard();

  for (const auto& [liquid, sound] : {std::pair{"default:water_source", true}, {"default:lava_source", false}}) {
    f.world.put({-3, 1, 0}, "fire:permanent_flame");
    // Throws away the effects recorded so far, so only a hiss caused by this liquid is counted.
    f.world->take_effects();
    f.world.put({-4, 1, 0}, liquid);
    f.world.wait(6);
    EXPECT_NE(f.world.node({-3, 1, 0}), "fire:permanent_flame");
    bool hissed = false;
    for (const Effect& effect : f.world->take_effects()) hissed |= effect.line.find("extinguish") != std::string::npos;
    EXPECT_EQ(hissed, sound) << liquid;
    // Clears 15 × 15 nodes, x from -11 to 3 and z from -7 to 7, so the first liquid doesn't affect
    // the next round.
    for (int i = 0; i < 225; ++i) f.world.put({i % 15 - 11, 1, i / 15 - 7}, "air");
  }
}

}  // namespace
