/*
 * Runs carts in a small test world with two players and checks where they go, who sits in them and
 * what they carry. Tests draw their rails with lay, set a cart on them through place or
 * add_entity, and push it by a punch along ann's look. Then they let time pass and look at the
 * result. One test asks get_rail_direction directly, and the last one checks what becomes of saved
 * data.
 */
#include "app/packages.h"
#include "carts/cart.h"
#include "engine/server/dropped_item.h"
#include "engine/server/test_world.h"
#include "player_api/player_api.h"

using namespace engine;
using carts::Cart;

namespace {

class CartsTest : public testing::Test {
 protected:
  // Away from the rails, which are laid from x and z 0 on, so that bob is out of reach until a
  // test fetches him.
  CartsTest() { bob->set_pos({-20, 1, -20}); }

  /// Rails seen from above, north (+z) first; the lower left corner lies at (0,1,0). `=` powered, `-` braking.
  void lay(const std::vector<std::string_view>& rows) {
    // The last row is z 0, so of three rows the first lies at z 2. A blank leaves the node as it
    // is, which is why a test that lays rails twice in one place clears it first.
    for (size_t row = 0; row < rows.size(); ++row)
      for (int x = 0, z = int(rows.size() - 1 - row); x < int(rows[row].size()); ++x) {
        const char sign = rows[row][size_t(x)];
        if (sign == ' ') continue;
        world.put({x, 1, z}, sign == '=' ? "carts:powerrail" : sign == '-' ? "carts:brakerail" : "carts:rail");
      }
  }
  void look(TestPlayer& who, Vec3 dir) { who.clients().look(*who, dir_yaw(dir), 0); }
  // Goes through a real click on the rail, so it also checks that the cart item is used up. The
  // new cart is taken to be the last one listed.
  ObjectRef place(Pos pos) {
    ann->set_pos(pos + Pos{0, 0, -1});
    ann.hold("carts:cart");
    ann.right(pos);
    EXPECT_TRUE(ann->wielded_item().empty());
    return world->objects.entities("carts:cart").back();
  }
  /// As if just placed there.
  void put_back(ObjectRef cart, Pos pos) {
    cart.set_pos(pos);
    cart.set_velocity({});
    // Without this the next roll would take the jump for a step along the rails and have
    // pathfinder correct it from the old node.
    cart.entity<Cart>()->old_pos.reset();
    cart.entity<Cart>()->old_switch = 0;
  }
  // No time since the last punch is given, so it counts as a full interval and the push has its
  // whole strength of 2.
  void push(ObjectRef cart, Vec3 dir) {
    look(ann, dir);
    ann.hold({});
    cart.punch({.puncher = ann->ref(), .tool_capabilities = {.full_punch_interval = 1}});
  }
  bool on_rail(const ObjectRef& cart) { return carts::is_rail(world->world, round_pos(cart.pos()), {}); }
  bool held(const std::string& name) { return world->packages.get<player_api::PlayerApi>().player_attached[name]; }

  TestWorld world{{.packages = all_packages(), .only = {"carts", "boats", "creative", "dungeon_loot"}}};
  TestPlayer ann = world.join("ann"), bob = world.join("bob");
};

TEST_F(CartsTest, TheWayOn) {
  const std::optional<Keys> none, left(Keys{.left = true}), right(Keys{.right = true}), free(Keys{});
  struct Case {
    std::vector<std::string_view> rails;  // the cart comes from the south to the middle, (1,1,1)
    std::optional<Keys> keys;
    std::optional<int> old_switch;
    Pos dir;
    std::optional<int> new_switch{};
  };
  int row = 0;
  // The third and fourth values are the key that made the last turn and the way expected. A left
  // key held on after a left turn (old switch 1) doesn't turn the cart again, so it goes straight
  // on. With keys known and nothing but that same turn open, there is no way at all, whereas
  // without keys the bend is followed. At a dead end the cart turns back if the old switch is none
  // and stays if it is 0.
  for (const Case& c : std::initializer_list<Case>{{{" # ", "###", " # "}, none, {}, {0, 0, 1}},
                                                   {{" # ", "###", " # "}, left, 0, {-1, 0, 0}, 1},
                                                   {{" # ", "###", " # "}, right, 0, {1, 0, 0}, 2},
                                                   {{" # ", "###", " # "}, left, 1, {0, 0, 1}},
                                                   {{"   ", "###", " # "}, none, {}, {-1, 0, 0}},
                                                   {{"   ", "###", " # "}, right, 0, {1, 0, 0}, 2},
                                                   {{"   ", " ##", " # "}, left, 0, {1, 0, 0}},
                                                   {{"   ", "## ", " # "}, free, 1, {}},
                                                   {{"   ", "## ", " # "}, none, 1, {-1, 0, 0}},
                                                   {{"   ", " # ", " # "}, none, {}, {0, 0, -1}},
                                                   {{"   ", " # ", " # "}, none, 0, {}}}) {
    SCOPED_TRACE(++row);
    // Takes away the rails of the case before, since blanks in lay don't.
    for (int i = 0; i < 9; ++i) world.put({i % 3, 1, i / 3}, "air");
    lay(c.rails);
    const carts::Way way = carts::get_rail_direction(world->world, {1, 1, 1}, {0, 0, 1}, c.keys, c.old_switch, {});
    EXPECT_EQ(way.dir, c.dir);
    EXPECT_EQ(way.old_switch, c.new_switch);
  }
}

TEST_F(CartsTest, APushCarriesFiveNodes) {
  lay({"############"});
  ObjectRef cart = place({1, 1, 0});
  push(cart, {1, 0, 0});
  world.wait(0.1);
  EXPECT_NEAR(cart.velocity().x, 2, 0.1);
  // Friction of 0.4 uses up a speed of 2 in 2 / 0.4 = 5 s and 2² / (2 * 0.4) = 5 nodes, from x 1
  // to 6.
  world.wait(6);
  EXPECT_EQ(cart.velocity(), Vec3());
  EXPECT_NEAR(cart.pos().x, 6, 0.6);

  // Power rails bring it to 7 nodes a second, brakes hold it.
  lay({"==========================------####"});
  put_back(cart, {1, 1, 0});
  push(cart, {1, 0, 0});
  double fastest = 0;
  for (int i = 0; i < 90; ++i) {
    world.wait(0.1);
    fastest = std::max(fastest, cart.velocity().x);
  }
  EXPECT_GT(fastest, 6.5);
  // More than speed_max of 7, because the cap is applied at decisions. Just below it a powered
  // rail goes on adding 5 a second for one more node, about 5 / 7 = 0.7.
  EXPECT_LT(fastest, 7.8);
  EXPECT_GT(cart.pos().x, 28);
}

TEST_F(CartsTest, TheDriverSteers) {
  // Six rows put the crossing at z 3, three nodes from the start. The ends to reach are one node
  // to the left or right of it, or the far end at z 5.
  lay({" # ", " # ", "###", " # ", " # ", " # "});
  ObjectRef cart = place({1, 1, 0});
  for (const auto& [keys, end] :
       {std::pair{Keys{.left = true}, Pos{0, 1, 3}}, {Keys{.right = true}, Pos{2, 1, 3}}, {Keys{}, Pos{1, 1, 5}}}) {
    put_back(cart, {1, 1, 0});
    EXPECT_TRUE(ann.right(cart));
    EXPECT_EQ(ann->ref().parent(), cart);
    EXPECT_TRUE(held("ann"));
    push(cart, {0, 0, 1});
    ann->held = keys;
    bool there = false;
    for (int i = 0; i < 80; ++i) {
      world.wait(0.1);
      EXPECT_TRUE(on_rail(cart)) << pos_text(cart.pos());
      // Passing the end at some time is enough, wherever the cart is when the loop is over.
      there |= round_pos(cart.pos()) == end;
    }
    EXPECT_TRUE(there) << pos_text(end);
    ann->held = {};
    // A second click by the driver lets her out, which must also give her back her own eye height.
    ann.right(cart);
    EXPECT_FALSE(ann->ref().parent());
    EXPECT_FALSE(held("ann"));
    EXPECT_EQ(ann->eye_offset_first, Vec3());
  }
}

TEST_F(CartsTest, ItNeverLeavesTheRail) {
  // A ring with a hill, partly powered: round and round, in steps short and long.
  lay({"#====#===#", "#        #", "=        =", "#        #", "#====#####"});
  // The hill replaces part of the south side: up to y 3 at x 3 and 4, with stone under each raised
  // rail.
  for (const auto& [x, y] : {std::pair{2, 2}, {3, 3}, {4, 3}, {5, 2}}) {
    for (int i = 1; i < y; ++i) world.put({x, i, 0}, "default:stone");
    world.put({x, y, 0}, "carts:powerrail");
  }
  ObjectRef cart = place({0, 1, 2});
  // At 7 nodes a second a step of 0.25 s covers 1.75 nodes. The cart can then miss a bend between
  // two steps, and pathfinder has to bring it back.
  for (const double dtime : {0.05, 0.1, 0.25}) {
    SCOPED_TRACE(dtime);
    put_back(cart, {0, 1, 2});
    push(cart, {0, 0, 1});
    std::set<Pos> seen;
    for (double t = 0; t < 40; t += dtime) {
      world->step(dtime);
      ASSERT_TRUE(on_rail(cart)) << pos_text(cart.pos());
      seen.insert(round_pos(cart.pos()));
    }
    // The ring has 26 nodes, so a cart that got stuck early or swung to and fro on a short stretch
    // fails here.
    EXPECT_GT(seen.size(), 15u);
  }
}

TEST_F(CartsTest, ItStandsAsItsRailLies) {
  lay({"###"});
  world.put({3, 1, 0}, "default:stone");
  world.put({3, 2, 0}, "carts:rail");
  const double east = dir_yaw({1, 0, 0});
  // At x 1 the rail is level and the cart faces along its default old_dir, east. At x 2 it climbs
  // to the rail on the stone, and the cart faces uphill.
  for (const auto& [x, climbs] : {std::pair{1, false}, {2, true}}) {
    const ObjectRef cart = world->objects.add_entity(Pos{x, 1, 0}, "carts:cart");
    // Yaws that differ by a full turn are the same, so the difference is taken modulo 2 pi.
    EXPECT_NEAR(std::remainder(cart.yaw() - east, 2 * std::numbers::pi), 0, 1e-6);
    EXPECT_EQ(carts::slope_of(*cart.record()) > 0, climbs);
  }
}

TEST_F(CartsTest, RollingBackItRestsAtTheFoot) {
  struct Case {
    std::vector<int> heights;
    int start, rest;
  };
  // The push of 2 meets -4.4 on the slope and is spent after 2² / (2 * 4.4) = 0.45 nodes. The
  // first cart starts at the foot and comes back to it; the second starts one node up in a valley
  // and must settle at the bottom, x 3.
  for (const Case& c : std::initializer_list<Case>{{{1, 2, 3, 4, 5}, 0, 0}, {{4, 3, 2, 1, 2, 3, 4}, 4, 3}}) {
    SCOPED_TRACE(c.start);
    for (int x = 0; x < int(c.heights.size()); ++x) {
      for (int y = 1; y < c.heights[size_t(x)]; ++y) world.put({x, y, 0}, "default:stone");
      world.put({x, c.heights[size_t(x)], 0}, "carts:rail");
    }
    const ObjectRef cart = world->objects.add_entity(Pos{c.start, c.heights[size_t(c.start)], 0}, "carts:cart");
    push(cart, {1, 0, 0});
    for (int i = 0; i < 200; ++i) {
      world.wait(0.1);
      ASSERT_TRUE(on_rail(cart)) << pos_text(cart.pos());
    }
    EXPECT_EQ(cart.velocity(), Vec3());
    EXPECT_EQ(round_pos(cart.pos()), (Pos{c.rest, 1, 0}));
    ObjectRef(cart).remove();
    // Clears 7 by 6 nodes, more than either hill takes up, before the next rails are laid.
    for (int i = 0; i < 42; ++i) world.put({i % 7, 1 + i / 7, 0}, "air");
  }

  // Nor does a blast throw it off.
  lay({"###"});
  ObjectRef cart = place({1, 1, 0});
  // This gives the direction (1,1,0) against an old_dir of (1,0,0) with no push waiting, so the
  // cart is brought to rest. Off the rail it goes back to old_pos, which on_activate has already
  // set.
  cart.set_velocity({9, 12, 3});
  world.wait(1);
  EXPECT_EQ(cart.pos(), Vec3(1, 1, 0));
}

TEST_F(CartsTest, ThingsRideAlongAndFallAgain) {
  lay({"############"});
  ObjectRef cart = place({1, 1, 0}), other = place({9, 1, 0});
  ObjectRef item = world->objects.add_item({1, 1, 0.2}, "default:dirt");
  world.wait(0.5);
  // Items are picked up at the push and not while rolling, so the dirt has to lie within one node
  // of the cart now.
  push(cart, {1, 0, 0});
  world.wait(2);
  EXPECT_EQ(item.parent(), cart);
  EXPECT_GT(item.pos().x, 3);
  cart.set_pos({5, 4, 0});

  bob.right(cart);  // out of reach
  bob->set_pos({5, 3, 1});
  EXPECT_TRUE(bob.right(cart));
  ann->set_pos({5, 3, -1});
  ann.right(cart);  // taken
  EXPECT_FALSE(ann->ref().parent());
  ann->held.sneak = true;
  // Sneaking alone would take the cart, so this shows that the shot makes the difference.
  cart.punch({.puncher = ann->ref(), .shot = true});
  EXPECT_TRUE(cart) << "a shot takes no cart";
  EXPECT_TRUE(ann.left(cart));
  ann->held = {};
  EXPECT_FALSE(cart);
  EXPECT_EQ(ann.count("carts:cart"), 1);
  EXPECT_FALSE(bob->ref().parent());
  EXPECT_FALSE(held("bob"));
  world.wait(2);
  EXPECT_TRUE(item);
  EXPECT_NEAR(item.pos().y, 0.65, 0.2);
  // Taking one cart leaves the other where it is.
  EXPECT_TRUE(other);
}

/// His eyes are lower than on foot, and what he aims at is in the middle of what he sees.
TEST_F(CartsTest, ADriverAimsFromWhereHeSits) {
  lay({"#####"});
  EXPECT_TRUE(ann.right(place({0, 1, 0})));
  ann.hold({});
  ann.clients().look(*ann, dir_yaw({1, 0, 0}), -0.6);
  EXPECT_EQ(world->pointed_by(*ann).under, Pos(2, 1, 0)) << "on foot it would be the rail behind it";
}

TEST_F(CartsTest, ARailThatClimbsIsPointedAtWhereItLies) {
  lay({"##"});
  world.put({2, 1, 0}, "default:stone");
  world.put({2, 2, 0}, "carts:rail");
  ann->set_pos({-2, 0.5, 0});
  // The middle of the node lies above the thin box of a flat rail, so the look meets the rail
  // there just if its box follows the climb.
  const Vec3 way = Vec3{1, 1, 0} - ann->aim_pos();
  ann.clients().look(*ann, dir_yaw(way), dir_pitch(way));
  EXPECT_EQ(world->pointed_by(*ann).under, Pos(1, 1, 0)) << "not the stone behind it";
}

TEST_F(CartsTest, TheOldVehicleLetsGoFirst) {
  lay({"####"});
  ObjectRef cart = place({0, 1, 0}), second = place({3, 1, 0});
  ObjectRef boat = world->objects.add_entity({1, 1.5, 2}, "boats:boat");
  ann->set_pos({1, 1, 0});
  // She changes over without getting out first. The cart comes round again at the end, which needs
  // its driver to have been cleared when she left it for the boat.
  for (ObjectRef vehicle : {cart, boat, second, cart}) {
    EXPECT_TRUE(ann.right(vehicle));
    EXPECT_EQ(ann->ref().parent(), vehicle);
    EXPECT_TRUE(held("ann"));
    EXPECT_EQ(ann->eye_offset_first, vehicle == boat ? Vec3() : Vec3(0, -4, 0));
  }
  EXPECT_EQ(second.entity<Cart>()->driver, "");
  // Death and, further down, leaving the game must free the seat too, or nobody else could get in.
  ann->set_hp(0);
  EXPECT_EQ(cart.entity<Cart>()->driver, "");
  EXPECT_FALSE(held("ann"));
  ann.clients().submit(*ann, {{"respawn", "true"}});

  bob->set_pos({1, 1, 0});
  EXPECT_TRUE(bob.right(cart));
  bob.leave();
  EXPECT_EQ(cart.entity<Cart>()->driver, "");
  EXPECT_FALSE(held("bob"));
}

TEST_F(CartsTest, SavedDataFromElsewhere) {
  struct Case {
    std::string_view data, becomes;
  };
  // No rail lies at this place, so on_activate stops after tidying old_dir and the saved text
  // shows what was loaded.
  const std::string fresh = world->objects.add_entity({5, 1, 5}, "carts:cart").entity<Cart>()->get_staticdata();
  // Text that isn't a plain table, or holds values of the wrong type, gives the defaults. Fields
  // are judged one by one: 1e300 doesn't fit an int and is dropped, while the old_dir beside it is
  // kept and cut to unit steps.
  for (const Case& c : std::initializer_list<Case>{
           {"", fresh},
           {"return os.exit()", fresh},
           {"return 5", fresh},
           {"return {railtype=\"x\",old_dir=7}", fresh},
           {"return {railtype=1e300,old_dir={x=5,y=-9,z=3}}", "return {old_dir={x=1,y=-1,z=0}}"},
           {"return {old_dir={x=0,y=0,z=-1},railtype=3}", "return {old_dir={x=0,y=0,z=-1},railtype=3}"}})
    EXPECT_EQ(world->objects.add_entity({5, 1, 5}, "carts:cart", std::string(c.data)).entity<Cart>()->get_staticdata(),
              c.becomes)
        << c.data;
}

}  // namespace
