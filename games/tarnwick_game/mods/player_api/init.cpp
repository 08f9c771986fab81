/*
 * Keeps a record of the model, textures and animation of each player who is here, and turns it
 * into object properties and client animations. Each step chooses an animation from keys and
 * health, and only changes are passed on. The record is made on joining and erased on leaving;
 * guards around the slots check for it before the functions that dereference it run. Models must
 * be registered before players can be shown with them, otherwise a flat picture takes their place.
 */
#include "player_api/player_api.h"

namespace player_api {
namespace {

using namespace engine;

constexpr double kUsualSpeed = 30;

// State shared by the slots and server handlers. It holds references, so the server and the
// package must outlive it.
struct Players {
  Server& server;
  PlayerApi& api;
  std::map<std::string, Appearance> looks{};

  // Null for a player without a record. The pointer stays valid while others join or leave, since
  // a std::map doesn't move its elements, but not past this player's own leaving.
  Appearance* find(const Player& player) {
    const auto it = looks.find(player.name());
    return it == looks.end() ? nullptr : &it->second;
  }
  // Null for an unregistered name, which includes the empty one that a new record starts with.
  const ModelDef* model(const Appearance& look) const {
    const auto it = api.registered_models.find(look.model);
    return it == api.registered_models.end() ? nullptr : &it->second;
  }
};

const AnimationDef* animation_of(const ModelDef& model, const std::string& name) {
  const auto it = model.animations.find(name);
  return it == model.animations.end() ? nullptr : &it->second;
}

/// Animations with equal box and eye height share a value, so that switching between them leaves both untouched.
void fill_model(ModelDef& model) {
  for (auto& [name, animation] : model.animations) {
    // Gaps are filled before the comparison below; set_animation later dereferences both values
    // without a check.
    if (!animation.eye_height) animation.eye_height = model.eye_height;
    if (!animation.collisionbox) animation.collisionbox = model.collisionbox;
    animation.equals = name;
    for (const auto& [other_name, other] : model.animations) {
      // Only animations earlier in name order are compared, as those are already filled and
      // labelled. For the character, "stand", "walk" and "walk_mine" all take the label "mine",
      // while "lay" and "sit" keep their own.
      if (&other == &animation) break;
      if (other.eye_height == animation.eye_height && other.collisionbox == animation.collisionbox)
        animation.equals = other.equals;
    }
  }
}

void set_local_animation(Player& player, const ModelDef& model, bool suspended) {
  // Assigning a new value also clears all ranges; a suspended player keeps them empty, at speed 1.
  player.local_animation = {.speed = suspended ? 1 : model.animation_speed.value_or(kUsualSpeed)};
  if (suspended) return;
  size_t i = 0;
  // The order of these names fixes which range each animation fills.
  for (const char* name : {"stand", "walk", "mine", "walk_mine"}) {
    if (const AnimationDef* const animation = animation_of(model, name))
      player.local_animation.ranges[i] = {animation->x, animation->y};
    // Counts missing animations too, so that the later ones keep their place: a model with only
    // "walk" fills ranges[1].
    ++i;
  }
}

void set_animation(Players& players, Player& player, const std::string& name, std::optional<double> speed, bool loop) {
  Appearance* const look = players.find(player);
  const ModelDef* const model = look ? players.model(*look) : nullptr;
  const AnimationDef* const next = model ? animation_of(*model, name) : nullptr;
  // A name that the model lacks changes nothing, and the former animation goes on.
  if (!next) return;
  if (!speed) speed = model->animation_speed;
  // This makes it cheap to ask for the same animation every step.
  if (look->animation == name && look->animation_speed == speed && look->animation_loop == loop) return;

  // Null after a change of model, because set_model clears the name; then everything below is
  // applied afresh.
  const AnimationDef* const last = animation_of(*model, look->animation);
  look->animation = name;
  look->animation_speed = speed;
  look->animation_loop = loop;
  // Going from "walk" to "mine" skips this, as neither overrides the client; going to "sit"
  // suspends the client's animations.
  if (!last || last->override_local != next->override_local) set_local_animation(player, *model, next->override_local);
  ObjectAnimation shown{.from = next->x, .to = next->y, .loop = loop};
  if (speed) shown.speed = *speed;
  player.ref().set_animation(shown);
  // Equal labels mean equal box and eye height, so walking to mining leaves the properties alone
  // and lying down replaces them.
  if (!last || last->equals != next->equals) {
    player.properties().collisionbox = *next->collisionbox;
    player.properties().eye_height = *next->eye_height;
  }
}

void show_flat_picture(ObjectProperties& properties) {
  properties.textures = {"player.png", "player_back.png"};
  properties.visual = "upright_sprite";
  properties.visual_size = {1, 2, 1};
  properties.collisionbox = {-0.3, 0, -0.3, 0.3, 1.75, 0.3};
  properties.stepheight = 0.6;
  properties.eye_height = 1.625;
}

// The player must have a record; the guard on the slot sees to that.
void set_model(Players& players, Player& player, const std::string& name) {
  Appearance& look = *players.find(player);
  if (look.model == name) return;
  look.model = name;
  // Forgetting the animation lets "stand" be applied for the new model even if "stand" was already
  // playing on the old one.
  look.animation.clear();
  look.animation_speed.reset();
  ObjectProperties& properties = player.properties();
  const ModelDef* const model = players.model(look);
  // The unknown name stays in the record, so animate finds no model and leaves the picture alone.
  if (!model) return show_flat_picture(properties);
  properties.mesh = name;
  // Textures chosen for the player outlast a change of model. With neither those nor the model's
  // own, the properties keep what they had.
  if (look.textures || !model->textures.empty()) properties.textures = look.textures.value_or(model->textures);
  properties.visual = "mesh";
  properties.visual_size = {model->visual_size_x, model->visual_size_y, model->visual_size_x};
  properties.stepheight = model->stepheight;
  players.api.set_animation(player, "stand", {}, true);
}

/// What the player seems to be doing.
void animate(Players& players, Player& player) {
  const Appearance* const look = players.find(player);
  const ModelDef* const model = look ? players.model(*look) : nullptr;
  const auto attached = players.api.player_attached.find(player.name());
  // Whoever is attached keeps the pose he was given, whatever keys he presses.
  if (!model || (attached != players.api.player_attached.end() && attached->second)) return;
  const Keys keys = player.keys();
  // Sneaking halves the speed, for the character from 30 to 15.
  const double speed = model->animation_speed.value_or(kUsualSpeed) / (keys.sneak ? 2 : 1);
  const bool walks = keys.up || keys.down || keys.left || keys.right, works = keys.dig || keys.place;
  // Death outranks the keys. No speed is passed, so sneaking doesn't slow this one.
  if (player.hp() == 0) return set_animation(players, player, "lay", {}, true);
  set_animation(players, player, walks ? (works ? "walk_mine" : "walk") : works ? "mine" : "stand", speed, true);
}

/// A call for a player who isn't here warns and does nothing.
template <class Operation>
void guard(Players& players, Operation& operation, const char* name) {
  // The answer for an absent player is a default value of the slot's own return type: a null
  // pointer from get_animation, nothing from the setters.
  operation.wrap([&players, name](const auto& former, Player& player, auto&&... args) {
    using Answer = decltype(former(player, std::forward<decltype(args)>(args)...));
    if (players.find(player)) return former(player, std::forward<decltype(args)>(args)...);
    players.server.log.warning(std::string(name) + " called on offline player");
    return Answer();
  });
}

void register_character(PlayerApi& api) {
  const Box sitting{-0.3, 0, -0.3, 0.3, 1, 0.3}, lying{-0.6, 0, -0.6, 0.6, 0.3, 0.6};
  api.register_model(
      "character.b3d",
      {.animation_speed = kUsualSpeed,
       .textures = {"character.png"},
       .animations = {
           {"stand", {.x = 0, .y = 79}},
           {"lay", {.x = 162, .y = 166, .eye_height = 0.3, .collisionbox = lying, .override_local = true}},
           {"walk", {.x = 168, .y = 187}},
           {"mine", {.x = 189, .y = 198}},
           {"walk_mine", {.x = 200, .y = 219}},
           {"sit", {.x = 81, .y = 160, .eye_height = 0.8, .collisionbox = sitting, .override_local = true}}}});
}

}  // namespace

void keep_fresh(Server& server, double interval, std::function<void(Player&)> update) {
  server.on_join([update](Player& player, std::optional<int64_t>) { update(player); });
  server.every(interval, [&server, update] {
    for (Player* const player : server.get_connected_players()) update(*player);
  });
}

void init(Server& server) {
  auto& api = server.packages.add<PlayerApi>();
  // The leave handler holds the shared pointer and so keeps this alive; the other handlers only
  // borrow a reference.
  const auto owned = std::make_shared<Players>(Players{server, api});
  Players& players = *owned;

  api.register_model = [&api](const std::string& name, ModelDef model) {
    // Filled before it is stored, so that registered models have complete animations. A second
    // registration under a name replaces the first.
    fill_model(model);
    api.registered_models.insert_or_assign(name, std::move(model));
  };
  api.get_animation = [&players](Player& player) { return players.find(player); };
  api.set_model = [&players](Player& player, const std::string& name) { set_model(players, player, name); };
  api.get_textures = [&players](Player& player) {
    const Appearance* const look = players.find(player);
    const ModelDef* const model = look ? players.model(*look) : nullptr;
    if (look && look->textures) return *look->textures;
    return model ? model->textures : std::vector<std::string>();
  };
  api.set_textures = [&players](Player& player, std::optional<std::vector<std::string>> textures) {
    Appearance& look = *players.find(player);
    const ModelDef* const model = players.model(look);
    look.textures = std::move(textures);
    // Without chosen textures the model's return; without a model either, the properties stay as
    // they are.
    if (look.textures || model) player.properties().textures = look.textures ? *look.textures : model->textures;
  };
  api.set_texture = [&api](Player& player, int index, const std::string& texture) {
    auto textures = api.get_textures(player);
    if (index < 1) return;
    // Index 2 on a model with one texture grows the list to two. It is a copy, stored as the
    // player's own choice, so the model's list doesn't change.
    if (textures.size() < size_t(index)) textures.resize(size_t(index));
    textures[size_t(index) - 1] = texture;
    api.set_textures(player, std::move(textures));
  };
  api.set_animation = [&players](Player& player, const std::string& name, std::optional<double> speed, bool loop) {
    set_animation(players, player, name, speed, loop);
  };

  server.on_join([&players](Player& player, std::optional<int64_t>) {
    // Starts from an empty record, so that the set_model call on joining never finds its model
    // already set.
    players.looks[player.name()] = {};
    players.api.player_attached[player.name()] = false;
  });
  server.on_leave([owned](Player& player) {
    owned->looks.erase(player.name());
    owned->api.player_attached.erase(player.name());
  });
  server.hooks.knockback.wrap([&api](const auto& former, const ObjectRef& object, const auto&... args) {
    const auto attached = api.player_attached.find(object.player_name());
    // Attached players get no knockback; for everything else the former calculation decides.
    return attached != api.player_attached.end() && attached->second ? 0.0 : former(object, args...);
  });
  api.globalstep = [&players](double) {
    for (Player* const player : players.server.get_connected_players()) animate(players, *player);
  };
  // Looks the slot up at each step, so that wrapping globalstep later still works.
  server.on_step([&api](double dtime) { api.globalstep(dtime); });

  // The guards come after the slots have their bodies, since each guard calls the former one.
  guard(players, api.get_animation, "get_animation");
  guard(players, api.set_animation, "set_animation");
  guard(players, api.set_model, "set_model");
  guard(players, api.set_textures, "set_textures");
  register_character(api);
  register_attacks(server);
  // Registered after the join handler that creates the record, which set_model needs.
  server.on_join([&api](Player& player, std::optional<int64_t>) { api.set_model(player, "character.b3d"); });
}

}  // namespace player_api
