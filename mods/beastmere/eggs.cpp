// Birds that lay, and what comes of their eggs.
#include "beastmere/beastmere.h"

namespace beastmere {

using namespace engine;
using namespace critterkit;

namespace {

// clang-format off
constexpr Animal kLayers[] = {
    {.name = "blackgrouse", .label = "Black Grouse", .traits = passive | runaway | owner_loyal | spares_npcs | breeds,
     .attack = {2, 1}, .hp = {10, 25}, .velocity = {1, 3}, .view_range = 10,
     .box = {-0.4, -0.01, -0.3, 0.4, 0.8, 0.4}, .heights = {2, 3, 3}, .harm = {1, 5}, .fall_speed = -1,
     .textures = "textureblackgrouse.png textureblackgrouse2.png", .child_texture = "textureblackgrousechick.png",
     .sounds = Sounds{.random = {"beastmere_blackgrouse3"}, .damage = {"beastmere_blackgrouse2"},
         .death = {"beastmere_blackgrouse"}},
     .follow = "skytrove:coldsteppe_pine3_sapling skytrove:coldsteppe_pine2_sapling skytrove:coldsteppe_pine_sapling "
         "skytrove:giantforest_paleoredwood_sapling default:pine_sapling", .feed_count = 8, .capture = {15, 25, 0},
     .runaway_from = {kHuntersAnywhere, kOtherHunters},
     .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather"}}}},
    {.name = "nandu", .label = "Nandu", .traits = runaway | group_attack | owner_loyal | spares_npcs | breeds,
     .attack = {2, 5}, .hp = {20, 50}, .velocity = {0.7, 3}, .view_range = 10,
     .box = {-0.4, -0.01, -0.3, 0.4, 0.8, 0.4}, .heights = {1, 4, 3}, .harm = {1, 5},
     .textures = "texturenandu.png texturenandu.png texturenandu.png", .child_texture = "texturenandubaby.png",
     .sounds = kSilent,
     .follow = "farming:seed_wheat farming:seed_cotton skytrove:roasted_pine_nuts skytrove:giantforest_oaknut_cracked "
         "skytrove:coldsteppe_pine3_pinecone skytrove:coldsteppe_pine_pinecone skytrove:coldsteppe_pine2_pinecone",
     .feed_count = 8, .capture = {5, 25, 0},
     .stay_near = {"flowers:tulip_black flowers:chrysanthemum_green flowers:geranium flowers:dandelion_white "
         "default:grass_1 farming:straw", 5}, .runaway_from = kHunters,
     .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather", 1, 0, 2}}},
     .home = {.nodes = "default:dirt_with_grass", .neighbors = kTurf, .count = 3, .heights = {10, 40},
         .time = Time::day, .min_light = 14, .herd = 3}},
};
// clang-format on

constexpr Food kFoods[] = {
    {"chicken_egg_fried", "Fried Egg", 2, "food_egg_fried=1 flammable=2"},
    {"chicken_raw", "Raw Birdmeat", 2, "food_meat_raw=1 food_chicken_raw=1 flammable=2"},
    {"chicken_cooked", "Cooked Birdmeat", 6, "food_meat=1 food_chicken=1 flammable=2"},
    {"chicken_feather", "Feather", 0, "flammable=2"},
};

// Serves for both laying and throwing. It can be heard up to 5 away.
void play_laying(Server& server, Vec3 pos) {
  server.play_sound("default_place_node_hard", {.pos = pos, .gain = 1, .max_hear_distance = 5});
}

/// Lays an egg in 17 minutes or so.
struct Layer final : Mob {
  // Saved with the bird under this name, so the wait goes on after a reload. What comes back can
  // be any number, and do_custom has to cope with it.
  double egg_timer = saved(egg_timer, "egg_timer");

  // Adds up the time of the steps and makes one draw for an egg every 10 s. It returns true
  // whether or not an egg was laid.
  bool do_custom(double dtime, const MoveResult&) override {
    // An undefined value has to be caught here. It would fail the comparison with 10 and count as
    // a finished wait. A huge but finite one passes, leads to one early draw and is then reset.
    if (!std::isfinite(egg_timer += dtime)) egg_timer = 0;
    if (egg_timer < 10) return true;
    // Reset before the draw, so a failed draw also waits the full 10 s again. One success in 100
    // draws makes 1000 s on average, which is the 17 minutes above.
    egg_timer = 0;
    // Chicks are ruled out first and use up no random number.
    if (child || !server->random.chance(100)) return true;
    const Vec3 pos = object.pos();
    server->objects.add_item(pos, "beastmere:egg");
    play_laying(*server, pos);
    return true;
  }
};

/// On its way. One in ten is a chick where it comes down.
struct ThrownEgg final : Arrow {
  ThrownEgg() {
    properties.visual = "sprite";
    properties.visual_size = {0.5, 0.5, 0.5};
    properties.textures = {"critterkit_chicken_egg.png"};
    velocity = 6;
  }
  // A name and not a pointer, because the thrower may leave while the egg is in the air. It is
  // looked up again when the egg hits.
  std::string playername;

  void hit_player(Player& player) override { hit(player.ref()); }
  void hit_mob(const ObjectRef& mob) override { hit(mob); }
  // Overrides the base with nothing, so an object that is neither player nor mob takes no hit.
  void hit_object(const ObjectRef&) override {}
  /// By whoever threw it, if he is still here.
  void hit(ObjectRef victim) {
    Player* const thrower = server->get_player_by_name(playername);
    ToolCapabilities shell;
    // Equal to the time since the last punch given below, so the blow counts as fully wound up and
    // does its whole damage of 1.
    shell.full_punch_interval = 1;
    shell.damage_groups["fleshy"] = 1;
    // Without the thrower the egg itself is the one who strikes, so the hit still has a valid
    // source.
    victim.punch({.puncher = thrower ? thrower->ref() : object,
                  .time_from_last_punch = 1.0,
                  .tool_capabilities = shell,
                  .shot = true});
  }
  // Lets a chick out on one landing in ten, provided that there is room for it above the place of
  // the hit.
  void hit_node(Vec3 pos, Pos) override {
    if (!server->random.chance(10)) return;
    // A hit at {0.2, 0.4, 10.4} rounds to {0, 0, 10}, and the chick goes one higher, to {0, 1,
    // 10}.
    const Pos cell = up(round_pos(pos));
    // The cell may lie in a part of the world that is not loaded. It then counts as no place for a
    // chick, just like a solid block, in which the bird would be stuck.
    const ItemDef* const there = server->world.is_loaded(cell) ? server->world.def(cell) : nullptr;
    if (!there || there->walkable) return;
    Mob* const chick = server->objects.add_entity(cell, "beastmere:nandu").entity<Mob>();
    // The creature may be missing or already gone again after being added, so this is checked
    // before its fields are written.
    if (!chick || !chick->object) return;
    chick->mommy_tex = chick->base_texture;
    // The new nandu starts as a grown bird without an owner. The fields are set first, and then
    // update_looks and update_saving bring its appearance and its saved state in line with them.
    // As a child it lays no eggs.
    chick->child = chick->tamed = true;
    chick->owner = playername;
    chick->update_looks();
    chick->update_saving();
  }
};

// Throws one egg the way the player looks. The stack is a copy, so the caller has to use the one
// returned. An empty result means that nothing was thrown and no egg is used up.
std::optional<ItemStack> throw_egg(Server& server, ItemStack eggs, Actor* actor) {
  const Player* const player = as_player(actor);
  if (!player) return {};
  const Vec3 dir = player->look_dir();
  play_laying(server, player->pos());
  ObjectRef egg = server.objects.add_entity(player->launch_pos(1.5), "beastmere:egg_entity");
  ThrownEgg* const thrown = egg.entity<ThrownEgg>();
  // Checked before take(), so a throw that fails costs nothing.
  if (!thrown) return {};
  // Has to be set before the egg moves on, as both a blow and a chick's ownership depend on it.
  thrown->playername = player->name();
  egg.set_shooter(player->ref());
  egg.set_velocity(dir * 19);
  // Falls at 9 and is slowed at 3 against the horizontal part of the throw. Looking along +z gives
  // a velocity of {0, 0, 19} and an acceleration of {0, -9, -3}, while a throw straight up has no
  // sideways part to slow.
  egg.set_acceleration({dir.x * -3, -9, dir.z * -3});
  eggs.take();
  return eggs;
}

}  // namespace

void register_eggs(Server& server) {
  // Uses add with a Layer in place of add_all, since a plain Mob would get the same looks and
  // drops but lay nothing.
  for (const Animal& animal : kLayers) add(server, animal, Layer());
  alias_mob(server, "beastmere:andu", "beastmere:nandu");
  // Throw_egg creates the entity by this name and expects a ThrownEgg behind it. The leading colon
  // lets the full name be given whatever package is being loaded.
  server.content.register_entity(":beastmere:egg_entity", ThrownEgg());
  const std::string image = "critterkit_chicken_egg.png";
  // The egg is an item and a node at once: using it throws it, and placing it puts it on the
  // ground. Both callbacks hold a reference to the server, whose content keeps them, so they must
  // not be handed to anything that outlives it.
  server.content.register_node(
      ":beastmere:egg", {.description = Translator("beastmere")("Bird Egg"),
                         .inventory_image = image,
                         .wield_image = image,
                         .groups = "food_egg=1 snappy=2 swordy=1 handy=1 dig_immediate=3",
                         .on_use = [&server](ItemStack eggs, Actor* user,
                                             const Pointed&) { return throw_egg(server, std::move(eggs), user); },
                         .drawtype = DrawType::plantlike,
                         .tiles = {image},
                         .visual_scale = 0.7,
                         .paramtype = ParamType::light,
                         .sunlight_propagates = true,
                         .walkable = false,
                         .selection_box = fixed_box({-0.2, -0.5, -0.2, 0.2, 0, 0.2}),
                         .after_place_node =
                             [&server](Pos pos, Actor* placer, ItemStack&, const Pointed&) {
                               // Sets the node again with param2 1 if a player placed it, which
                               // tells it from an egg that got there without one.
                               if (as_player(placer)) server.world.set_node(pos, Node("beastmere:egg", 0, 1));
                               return false;
                             }});
  for (const Food& food : kFoods) add_food(server, "beastmere", food);
  // The result is named first and the ingredient second: an egg goes into the furnace and a fried
  // egg comes out.
  server.crafting.register_craft(cooking("beastmere:chicken_egg_fried", "beastmere:egg"));
  server.crafting.register_craft(cooking("beastmere:chicken_cooked", "beastmere:chicken_raw"));
  server.crafting.register_craft(fuel("beastmere:chicken_feather", 1));
}

}  // namespace beastmere
