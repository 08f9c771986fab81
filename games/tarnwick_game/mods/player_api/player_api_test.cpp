/*
 * Drives a test world with one player and reads back what others would see of her: animation, box,
 * eye height, textures and flags. The tests cover poses chosen from keys, being attached and let
 * go, changes of model, and flags that follow the inventory. Changes made on a timer are checked
 * only after waiting or stepping the world.
 */
#include "player_api/player_api.h"

#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

constexpr Box kStanding{-0.3, 0, -0.3, 0.3, 1.7, 0.3}, kSitting{-0.3, 0, -0.3, 0.3, 1, 0.3},
    kLying{-0.6, 0, -0.6, 0.6, 0.3, 0.6};

class PlayerApiTest : public testing::Test {
 protected:
  /// First frame and speed of what everybody sees.
  std::string shown() {
    // The first frame is enough to tell the character's animations apart, as no two start at the
    // same one.
    const ObjectAnimation animation = ann->ref().animation();
    return fmt::format("{} at {}", animation.from, animation.speed);
  }
  // Must stay ahead of the other two members, which are initialised from it in this order.
  TestWorld world{{.packages = all_packages(), .only = {"map", "binoculars", "creative", "default"}}};
  TestPlayer ann = world.join();
  player_api::PlayerApi& api = world->packages.get<player_api::PlayerApi>();
};

TEST_F(PlayerApiTest, PlayersMoveAsTheyLook) {
  struct Case {
    Keys keys;
    double hp;
    std::string_view shown;
    Box box;
    double eye_height;
  };
  // One player goes through all cases in turn. Sneaking halves 30 to 15 while alive, but the dead
  // player lies at the full 30 although she sneaks.
  for (const Case& c : std::initializer_list<Case>{{{}, 20, "0 at 30", kStanding, 1.47},
                                                   {{.up = true}, 20, "168 at 30", kStanding, 1.47},
                                                   {{.left = true, .sneak = true}, 20, "168 at 15", kStanding, 1.47},
                                                   {{.down = true, .place = true}, 20, "200 at 30", kStanding, 1.47},
                                                   {{.dig = true}, 20, "189 at 30", kStanding, 1.47},
                                                   {{.up = true, .sneak = true}, 0, "162 at 30", kLying, 0.3}}) {
    SCOPED_TRACE(c.shown);
    ann->held = c.keys;
    ann->set_hp(c.hp);
    world->step();
    EXPECT_EQ(shown(), c.shown);
    EXPECT_EQ(ann->properties().collisionbox, c.box);
    EXPECT_EQ(ann->properties().eye_height, c.eye_height);
  }
}

TEST_F(PlayerApiTest, HeldPlayersKeepTheirPoseAndPlace) {
  // The last argument is what comes back for a player on foot, 5; once attached she gets 0.
  const auto push = [&] { return world->hooks.knockback(ann->ref(), {}, 1, {}, Vec3{1, 0, 0}, 1, 5); };
  EXPECT_EQ(push(), 5);
  // A dropped item serves as the carrier.
  ObjectRef seat = world->objects.add_item({0, 1, 0}, ItemStack("default:stone"));
  ASSERT_TRUE(player_api::get_on(*ann, seat, {.sits_after = 0.1}));
  // Longer than the 0.1 seconds after which she sits.
  world.wait(0.2);
  EXPECT_EQ(ann->local_animation, LocalAnimation{.speed = 1});
  // A walking key that must have no effect while she is held.
  ann->held = {.up = true};
  world->step();
  EXPECT_EQ(shown(), "81 at 30");
  EXPECT_EQ(ann->properties().collisionbox, kSitting);
  EXPECT_EQ(push(), 0);

  player_api::get_off(*ann);
  // The key is still down, so one step takes her from standing to walking.
  world->step();
  EXPECT_EQ(shown(), "168 at 30");
  EXPECT_EQ(ann->local_animation, (LocalAnimation{{{{0, 79}, {168, 187}, {189, 198}, {200, 219}}}, 30}));
}

TEST_F(PlayerApiTest, ModelsAndTexturesChange) {
  api.register_model("chair.b3d", {.textures = {"chair.png"}, .animations = {{"sit", {.x = 1, .y = 2}}}});
  api.set_texture(*ann, 2, "cape.png");
  EXPECT_EQ(ann->properties().textures, (std::vector<std::string>{"character.png", "cape.png"}));
  // The cape must not have leaked into the model's shared list.
  EXPECT_EQ(api.registered_models["character.b3d"].textures.size(), 1u);
  api.set_textures(*ann, {});
  EXPECT_EQ(ann->properties().textures, std::vector<std::string>{"character.png"});

  api.set_model(*ann, "chair.b3d");
  world->step();  // it has no way to stand
  EXPECT_EQ(ann->properties().mesh, "chair.b3d");
  EXPECT_EQ(ann->properties().textures, std::vector<std::string>{"chair.png"});
  // These are still the character's standing frames, because the chair offered nothing to replace
  // them.
  EXPECT_EQ(shown(), "0 at 30");
  api.set_model(*ann, "none.b3d");
  EXPECT_EQ(ann->properties().visual, "upright_sprite");
  EXPECT_EQ(ann->properties().eye_height, 1.625);
  api.set_model(*ann, "character.b3d");
  // Back from the picture's 1.625, which works only because changing the model forgets the last
  // animation.
  EXPECT_EQ(ann->properties().eye_height, 1.47);
}

/// Minimap, radar and zoom follow what is carried, in due time or at a click.
TEST_F(PlayerApiTest, KitsAndBinocularsServeWhoCarriesThem) {
  const auto state = [&] {
    return fmt::format("{}{} {}", ann->hud_flags["minimap"] ? "map" : "", ann->hud_flags["radar"] ? " radar" : "",
                       ann->properties().zoom_fov);
  };
  EXPECT_EQ(state(), " 0");
  ann->inventory()->add("main", "map:mapping_kit");
  ann->inventory()->add("main", "binoculars:binoculars");
  // The click updates the map flags at once, while the zoom still waits for its turn.
  world->clients().left_click(*ann, Pointed());  // the kit is in hand
  EXPECT_EQ(state(), "map 0");
  world.wait(4.8);
  EXPECT_EQ(state(), "map 10");
  world->set_privileges("ann", {"interact", "creative"});
  // Empties the inventory, so that what remains on comes from creative alone.
  ann->inventory()->set_list("main", std::vector<ItemStack>(32));
  // Just over the map's 5.3 seconds, so that at least one round has passed.
  world.wait(5.4);
  EXPECT_EQ(state(), "map radar 15");
  world->set_privileges("ann", {"interact"});
  world.wait(5.4);
  EXPECT_EQ(state(), " 0");
}

}  // namespace
