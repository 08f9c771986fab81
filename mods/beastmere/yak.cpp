// Yaks give milk, and milk gives more.
#include "beastmere/beastmere.h"

namespace beastmere {

using namespace engine;
using namespace critterkit;

namespace {

// clang-format off
constexpr Animal kYak =
    {.name = "yak", .label = "Yak", .traits = group_attack | pushable | spares_npcs | breeds, .attack = {2, 8},
     .hp = {5, 55}, .velocity = {1, 2}, .view_range = 8, .box = {-0.5, -0.01, -0.5, 0.5, 1, 0.5},
     .heights = {2, 6, 3}, .harm = {0, 5}, .textures = "textureyak.png textureyak.png",
     .follow = {"farming:wheat", kGrass}, .feed_count = 8, .capture = {0, 0, 25},
     .stay_near = {"default:tree default:leaves flowers:dandelion_yellow default:bush_leaves default:grass_1 "
         "default:grass_2 default:grass_3", 5},
     .drops = {{{"critterkit:meat_raw", 1, 1, 3}, {"critterkit:leather", 1, 0, 2}, {"wool:brown", 1, 0, 2},
         {"beastmere:yakcorpse", 7, 1, 1}}},
     .home = {.nodes = "default:dirt_with_grass default:dirt_with_snow default:permafrost", .neighbors = {kTurf,
         kAllShrubs}, .count = 3, .heights = {50, 200}, .time = Time::day, .min_light = 14, .herd = 3}};
// clang-format on

constexpr Replacement kGrazing[] = {{"group:grass", "air"}, {"default:dirt_with_grass", "default:dirt", -1}};

// Adds milking to the common Mob. The flag gotten says that the yak has been milked; feeding by
// hand and grazing both count in food and can clear it.
struct Yak final : Mob {
  void on_rightclick(Actor& clicker) override {
    Player* const player = as_player(&clicker);
    if (!player || !object || health <= 0) return;
    // Remembered before feeding, as feed_tame can report success without any meal.
    const int eaten = food;
    if (feed_tame(*this, *player, feed_count, breeds)) {
      // A meal that raises food from 5 to 6 leaves the yak milked, one from 6 to 7 lets it be
      // milked again.
      if (food > eaten && food > 6) gotten = false;  // a name tag is no meal
      return;
    }
    // Protection and capture come before milking, so a click that either of them takes up never
    // costs a bucket.
    if (protect(*this, *player) || capture_mob(*this, *player, capture)) return;
    ItemStack bucket = player->wielded_item();
    if (child || server->content.resolve(bucket.name()) != "bucket:bucket_empty") return;
    // Asked before the bucket is taken, so a refusal leaves the player's hand as it was.
    if (gotten) return server->chat_to(player->name(), Translator("beastmere")("Yak already milked!"));
    bucket.take();
    // The stack is a copy and has to be written back. Doing so before the milk is given matters: a
    // later write could overwrite milk that landed in the same slot.
    player->set_wielded_item(std::move(bucket));
    server->give(*player, "beastmere:bucket_milk", object.pos() + Vec3{0, 0.5, 0});
    gotten = true;
  }
  // Each bite of grass counts as one meal. The eighth starts the count again and brings the milk
  // back; if food stood at 5 from feeding by hand, three bites are enough.
  bool on_replace(Pos, std::string_view, std::string_view) override {
    if (++food >= 8) {
      food = 0;
      gotten = false;
    }
    return true;
  }
};

}  // namespace

void register_yak(Server& server) {
  // A model for the yaks, which carries the grazing rules. It has to be complete before add, which
  // it is moved into.
  Yak yak;
  yak.replace_what = kGrazing;
  yak.replace_rate = 10;
  add(server, kYak, std::move(yak));

  const Translator t("beastmere");
  Content& content = server.content;
  // Returns the new definition, so that a caller can still adjust it, as the bucket does with its
  // stack size. What is left after drinking is named last.
  const auto drink = [&](std::string_view name, const char* label, const char* image, std::string_view groups, int hp,
                         const char* leaves) -> ItemDef& {
    return content.register_craft_item(
        name, {.description = t(label), .inventory_image = image, .groups = groups, .on_use = server.eat(hp, leaves)});
  };
  drink(":beastmere:bucket_milk", "Bucket of Milk", "beastmere_bucket_milk.png", "food_milk=1 flammable=3 drink=1", 8,
        "bucket:bucket_empty")
      .stack_max = 1;
  // A glass restores 2 where a bucket restores 8, which fits the four glasses filled from one
  // bucket below.
  drink(":critterkit:glass_milk", "Glass of Milk", "critterkit_glass_milk.png",
        "food_milk_glass=1 flammable=3 vessel=1 drink=1", 2, "vessels:drinking_glass");
  add_food(server, "beastmere", {"butter", "Butter", 1, "food_butter=1 flammable=2"});
  add_food(server, "beastmere", {"cheese", "Cheese", 4, "food_cheese=1 flammable=2"});
  content.register_node(":beastmere:cheeseblock", {.description = t("Cheese Block"),
                                                   .groups = "crumbly=3 shovely=1 handy=1",
                                                   .tiles = {"beastmere_cheeseblock.png"},
                                                   .is_ground_content = false,
                                                   .sounds = sounds(server).node_sound_dirt_defaults({})});

  auto& crafting = server.crafting;
  // Registers a recipe that hands back a vessel in place of a used ingredient. Without it, the
  // bucket or glasses would be lost with the milk.
  const auto returns = [&](CraftDef recipe, const char* used, const char* back) {
    recipe.replacements = {{used, back}};
    crafting.register_craft(std::move(recipe));
  };
  // Both end in a space, so they can be strung together as ingredients.
  const std::string glass = "vessels:drinking_glass ", full = "group:food_milk_glass ";
  returns(shapeless("critterkit:glass_milk 4", glass + glass + glass + glass + "group:food_milk"),
          "beastmere:bucket_milk", "bucket:bucket_empty");
  // The way back: four full glasses and an empty bucket make one bucket of milk.
  returns(shapeless("beastmere:bucket_milk", full + full + full + full + "bucket:bucket_empty"),
          "group:food_milk_glass", "vessels:drinking_glass 4");
  returns(shapeless("beastmere:butter", "group:food_milk default:sapling"), "group:food_milk", "bucket:bucket_empty");
  returns(cooking("beastmere:cheese", "group:food_milk", 5), "group:food_milk", "bucket:bucket_empty");
  // Nine cheeses in three rows, parted by slashes, make a block, and the block gives nine again,
  // so nothing is won or lost.
  const std::string row = "beastmere:cheese beastmere:cheese beastmere:cheese";
  crafting.register_craft(shaped("beastmere:cheeseblock", row + " / " + row + " / " + row));
  crafting.register_craft(shaped("beastmere:cheese 9", "beastmere:cheeseblock"));
}

}  // namespace beastmere
