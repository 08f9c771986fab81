#include "furnex/decor_api/decor.h"

namespace furnex {
namespace {

/// On a node: what comes with it.
struct HasCompanion {
  std::string entity;
};

bool has_companion(const Server& server, Pos pos, std::string_view entity) {
  const ItemDef* const def = server.world.def(pos);
  const HasCompanion* const its = def ? def->extensions.find<HasCompanion>() : nullptr;
  return its && its->entity == entity;
}

void bring(Server& server, Pos pos, const std::string& entity) {
  for (const ObjectRef& object : server.objects.objects_near(pos, 0.1))
    if (object.entity_name() == entity) return;
  const Table piece{{"pos", pos}, {"name", server.world.get_node(pos).name}};
  server.objects.add_entity(pos, entity, serialize(piece));
}

}  // namespace

void Companion::on_activate(const std::string& staticdata, double) {
  object.set_armor_groups("immortal=1");
  if (pos) return wake();
  // As they were kept long ago, with a place alone or with nothing: new ones come with their piece.
  const auto place = parse_pos(staticdata);
  const Pos at = round_pos(place ? *place : object.pos());
  object.remove();
  if ((!place && !staticdata.empty()) || !has_companion(*server, at, object.entity_name())) return;
  const Node piece = server->world.get_node(at);
  server->world.set_node(at, piece);
}

void Companion::on_step(double, const MoveResult&) {
  if (!server->world.is_loaded(*pos)) return;
  if (server->world.get_node(*pos).name == name)
    work();
  else
    object.remove();
}

void add_companion(Server& server, ItemDef& node, std::string_view entity) {
  const std::string name(entity);
  node.extensions.get<HasCompanion>().entity = name;
  node.extensions.get<default_::RotateNode>();  // it would stay as it is
  node.on_construct = [&server, name](Pos pos) { bring(server, pos, name); };
  node.on_punch = [&server, name](Pos pos, const Node&, Actor*, const Pointed&) { bring(server, pos, name); };
}

}  // namespace furnex
