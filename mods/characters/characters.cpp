/*
 * Gives packages two kinds of creature, one that walks about and one that hunts players, and the
 * eggs they hatch from. `register_all` goes through a package's table, registers an example built
 * from the row's name as the entity, then an egg that places that entity. What a creature does is
 * decided anew at each step from its timer or from where the nearest player is.
 */
#include "characters/characters.h"

#include <numbers>

#include "velmora/velmora.h"

namespace characters {

using namespace engine;

namespace {

struct Wanderer final : velmora::Mob {
  explicit Wanderer(std::string_view name) {
    properties.mesh = "character.b3d";
    properties.textures = {std::string(name) + ".png"};
    properties.visual_size = {1.3, 1.3, 1.3};
    damage = 0;
    set_hitbox(0.35, 1);
  }

  void activate_func(const std::string&, double) override { object.set_animation({168, 187, 15}); }

  void step_func(double step, const MoveResult&) override {
    // Thirty steps of 0.1 may add up to a hair more than 3. The tolerance puts the turn at the
    // thirty-first step either way.
    if ((wander_timer += step) > 3 + 1e-9) {
      wander_timer = 0;
      object.set_yaw(server->random.between(-std::numbers::pi, std::numbers::pi));
    }
    set_forward_velocity(3);
  }

  double wander_timer = 0;
};

struct Stalker final : velmora::Mob {
  // For "granny" the files are granny_skin.png, granny_call and granny_attack.
  explicit Stalker(std::string_view name) : call(std::string(name) + "_call"), cry(std::string(name) + "_attack") {
    properties.mesh = "character.b3d";
    properties.textures = {std::string(name) + "_skin.png"};
    max_health = 25;
    damage = 6;
    set_hitbox(0.6, 1.8);
  }

  void activate_func(const std::string&, double) override { show(Deed::stand); }

  void step_func(double, const MoveResult&) override {
    const Vec3 pos = object.pos();
    Player* nearest = nullptr;
    // Starts as the limit of sight and shrinks to the nearest player found so far. The comparison
    // is strict, so somebody exactly 20 away goes unseen.
    double away = 20;
    for (Player* const player : server->get_connected_players())
      if (const double d = distance(pos, player->pos()); d < away) {
        nearest = player;
        away = d;
      }
    if (!nearest) return;

    const Vec3 way = normalize(nearest->pos() - pos), v = object.velocity();
    // With no sideways part, as when the player is straight above, there is no direction to face
    // and the old yaw stays.
    if (way.x != 0 || way.z != 0) object.set_yaw(dir_yaw(way));
    // Sounds only on the step that enters the band from 8 to 12. A player who waits at 11 hears
    // one call; leaving the band and coming back brings another.
    const bool calls = away > 8 && away <= 12;
    if (calls && !has_called) sound(call, 25);
    has_called = calls;

    if (away > 8) {
      object.set_velocity({0, v.y, 0});
      show(Deed::stand);
    } else if (away > 1.6) {
      // `way` has length 1 in space, so the speed is 3 on level ground and less towards a player
      // above or below. Keeping `v.y` leaves a fall alone.
      object.set_velocity({way.x * 3, v.y, way.z * 3});
      show(Deed::run);
    } else {
      show(Deed::attack);
      sound(cry, 20);
      Punch punch{.puncher = object, .time_from_last_punch = 1.0};
      punch.tool_capabilities.damage_groups["fleshy"] = damage;
      nearest->ref().punch(punch);  // nobody keeps `nearest` beyond this
    }
  }

 private:
  enum class Deed { none, stand, run, attack };
  void show(Deed now) {
    // Indexed by `Deed`, so the rows must keep its order; the empty first one stands for `none`.
    static constexpr ObjectAnimation kFrames[] = {{}, {1, 79, 10}, {168, 187, 20}, {189, 198, 20, 0, false}};
    if (std::exchange(shown, now) != now) object.set_animation(kFrames[size_t(now)]);
  }
  void sound(const std::string& name, double far) {
    server->play_sound(name, {.pos = object.pos(), .max_hear_distance = far});
  }

  std::string call, cry;
  Deed shown = Deed::none;
  bool has_called = false;
};

void register_egg(Server& server, const std::string& entity, const Character& character, Groups groups) {
  server.content.register_craft_item(
      entity + "_egg",
      {.description = std::string(character.egg),
       .inventory_image = std::string(character.name) + "_egg.png",
       .groups = std::move(groups),
       .on_place = [&server, entity, stays = character.stays_in_creative](
                       ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
         // Nothing is used up when the click met no node or the entity could not be added.
         if (!pointed.is_node() || !server.objects.add_entity(pointed.above, entity)) return stack;
         // The egg stays only if both its row and creative mode say so. Without a placer the
         // question is asked for an empty name.
         if (!stays || !server.hooks.is_creative(placer ? placer->name() : "")) stack.take();
         return stack;
       }});
}

template <class Kind>
void register_all(Server& server, std::string_view package, std::span<const Character> all, const Groups& groups) {
  for (const Character& character : all) {
    const std::string entity = std::string(package) + ":" + std::string(character.name);
    server.content.register_entity(entity, Kind(character.name));
    register_egg(server, entity, character, groups);
  }
}

}  // namespace

void register_wanderers(Server& server, std::string_view package, std::span<const Character> all) {
  register_all<Wanderer>(server, package, all, "not_in_creative_inventory=0");
}
void register_stalkers(Server& server, std::string_view package, std::span<const Character> all) {
  register_all<Stalker>(server, package, all, {});
}

bool is_character(const EntityDef& def) { return def.is<Wanderer>() || def.is<Stalker>(); }

}  // namespace characters
