/*
 * Lets players sit on furniture. A right click on a piece set up by add_seat reaches click_seat,
 * which gets the player up, refuses, or has sit_down spawn an invisible entity, attach the player
 * to it and pose their model. While they sit, that entity holds the speed, jump and model they had
 * before. Restoring these is on_detach_child's work, so get_up needs to do little more than
 * detach. add_sitting registers the model and the entity and has to run before anyone can sit.
 */
#include <algorithm>

#include "furnex/decor_api/uses.h"
#include "furnex/furnex.h"
#include "player_api/player_api.h"

namespace furnex {
namespace {

// Neither key decides whether a seat is free; sitting_on asks the entities, so a mark left by a
// crash blocks nobody.
constexpr const char *kModel = "furnex_character_sitting.b3d", *kSeat = "decor_api:seat_entity",
                     *kRecord = "previous_player_data", *kBusy = "is_busy";

/// On a pose: it's for seats at a table.
struct AtTable {};

/// Carries whoever sits, and knows what they were like before. It goes when they get up, however that comes about.
class Sitting final : public Entity {
 public:
  Sitting() {
    properties.visual = "cube";
    properties.textures.assign(6, "furnex_transparency.png");
    properties.use_texture_alpha = true;
    properties.pointable = false;
  }
  Pos seat = saved(seat, "seat");
  // The node's id when the player sat down. on_step removes the entity once another id stands
  // there.
  ContentId piece = kIgnore;
  engine::PhysicsOverride former;
  std::string model;

  void on_step(double, const MoveResult&) override {
    // Seats may go without a word, and after a crash nobody sits here.
    if (object.children().empty())
      leave();
    else if (server->world.cell(seat).id != piece)
      object.remove();
  }
  // Gives back what sit_down took, then removes the entity. A child that isn't a player has
  // nothing to get back.
  void on_detach_child(const ObjectRef& child) override {
    if (Player* const player = child.player()) {
      player->physics.speed = former.speed;
      player->physics.jump = former.jump;
      server->packages.get<player_api::PlayerApi>().set_model(*player, model);
      player->meta().remove(kRecord);
    }
    leave();
  }

 private:
  void leave() {
    if (server->world.find_meta(seat)) server->world.meta(seat).remove(kBusy);
    object.remove();
  }
};

// Finds the entity that holds somebody on this seat, or null. One without a child doesn't count,
// so an empty leftover leaves the seat free.
Sitting* sitting_on(const Server& server, Pos seat) {
  for (const ObjectRef& object : server.objects.entities(kSeat))
    if (auto* const here = object.entity<Sitting>(); here->seat == seat && !object.children().empty()) return here;
  return nullptr;
}

// Picks one of the listed poses at random. Unless a table stands in front, those marked AtTable go
// first: of sit1, sit2 and sit3, the first two remain. So a list needs a pose that isn't for
// tables, and names that kModel knows, as at() throws on others.
std::string pose_for(Server& server, Pos front, std::string_view list) {
  std::vector<std::string> poses = NameList(list);
  const auto& all = server.packages.get<player_api::PlayerApi>().registered_models.at(kModel).animations;
  if (server.content.group(server.world.get_node(front).name, "table") != 1)
    std::erase_if(poses, [&](const std::string& pose) { return all.at(pose).extensions.find<AtTable>(); });
  return server.random.pick(poses);
}

/// What is kept with the player while they sit.
Table record_of(Pos seat, const engine::PhysicsOverride& physics, const player_api::Appearance& look) {
  Table model{{"model", look.model}, {"animation", look.animation}, {"animation_loop", look.animation_loop}};
  if (look.animation_speed) model.set("animation_speed", *look.animation_speed);
  return {{"attached_to", seat},
          {"physics", Table{{"speed", physics.speed}, {"jump", physics.jump}}},
          {"model", std::move(model)}};
}

void sit_down(Server& server, Pos pos, const Node& node, const Seat& seat, Player& player) {
  const int turn = node.param2 % 32;
  ObjectRef place = server.objects.add_entity(pos + turn_facedir(seat.pos, turn), kSeat);
  if (!place) return;
  place.set_rotation(Vec3{0, dir_yaw(front_of(turn)), 0} + seat.rotation);
  auto& here = *place.entity<Sitting>();
  here.seat = pos;
  here.piece = server.world.cell(pos).id;
  player.ref().detach();  // whatever held them gives back what it took first
  auto& models = server.packages.get<player_api::PlayerApi>();
  // Read after the detach: a holder that changes physics or model, as Sitting does, restores them
  // there. Read earlier, its values would be kept as the player's own.
  const player_api::Appearance look = *models.get_animation(player);
  here.former = player.physics;
  here.model = look.model;
  player.ref().attach(place);
  player.set_look_yaw(place.yaw());  // away from the back
  player.physics.speed = player.physics.jump = 0;
  // Uses here.former, as the player's own speed and jump are zero by now.
  player.meta().set(kRecord, serialize(record_of(pos, here.former, look)));
  server.world.meta(pos).set(kBusy, player.name());
  models.set_model(player, kModel);
  models.set_animation(player, pose_for(server, pos + front_of(turn), seat.poses), {}, true);
}

// The order of the cases matters: a click on one's own seat gets the player up, then one who sits
// elsewhere or lies is ignored, and only then does it count whether the seat is taken.
void click_seat(Server& server, Pos pos, const Node& node, const Seat& seat, Player& player) {
  const ObjectRef held_by = player.ref().parent();
  Sitting* const here = sitting_on(server, pos);
  if (here && here->object == held_by) return get_up(player);
  if (held_by.entity<Sitting>() || server.packages.get<player_api::PlayerApi>().lies(player)) return;
  if (here)
    server.chat_to(player.name(), server.packages.get<Furnex>().S("This seat is busy!"));
  else
    sit_down(server, pos, node, seat, player);
}

}  // namespace

bool sits(const Player& player) { return player.ref().parent().entity<Sitting>(); }
void get_up(Player& player) {
  player.ref().detach();
  player.set_pos(player.pos() + Vec3{0, 0.1, 0});  // out of the cushion, or they would fall through it
}

void add_seat(Server& server, PieceDef& piece, const Seat& seat) {
  piece.type = "seat";
  // The seat is captured by value, since the handler outlives this call.
  piece.node.on_rightclick = [&server, seat](Pos pos, const Node& node, Actor* clicker, ItemStack,
                                             const Pointed&) -> std::optional<ItemStack> {
    if (Player* const player = as_player(clicker)) click_seat(server, pos, node, seat, *player);
    return {};
  };
  piece.node.on_destruct = [&server](Pos pos) {
    if (Sitting* const here = sitting_on(server, pos)) here->object.remove();
  };
}

void add_sitting(Server& server) {
  player_api::ModelDef model{
      .animations = {{"sit1", {.x = 4, .y = 84}}, {"sit2", {.x = 0, .y = 1}}, {"sit3", {.x = 2, .y = 3}}}};
  // Tagged before the model is moved into the registry; pose_for finds the mark there.
  model.animations.at("sit3").extensions.get<AtTable>();
  server.packages.get<player_api::PlayerApi>().register_model(kModel, std::move(model));
  // The leading colon lets a mod register a name outside its own prefix.
  server.content.register_entity(":" + std::string(kSeat), Sitting());
  // Left by a crash: nobody sits who comes in.
  server.on_join([](Player& player, std::optional<int64_t>) { player.meta().remove(kRecord); });
}

}  // namespace furnex
