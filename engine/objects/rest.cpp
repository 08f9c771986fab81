// Entities go to rest with their map block, and wake with it.
#include "engine/objects/impl.h"
#include "engine/world/storage.h"

namespace engine {
namespace {

constexpr std::string_view kCleared = "entities_cleared";

}  // namespace

std::string Entity::get_staticdata() const {
  Table fields = save(def->example.get());
  return fields.empty() ? "" : serialize(std::move(fields));
}

std::vector<Object*> Objects::Impl::entities_in(Pos block) const {
  std::vector<Object*> found;
  if (const GridPiece* const here = grid.find(ObjectGrid::piece_of(block_min(block))))
    for (const Placed& placed : here->all)
      if (placed.object->entity && placed.object->map_block == block) found.push_back(placed.object);
  std::sort(found.begin(), found.end(), [](const Object* a, const Object* b) { return a->id < b->id; });
  return found;
}

StoredEntity Objects::Impl::record(const Object& object) const {
  // Who failed to read its data, or fails to write it, keeps what it had.
  std::string data = object.woken_with;
  if (object.woken) run(object.def(), "get_staticdata", [&] { data = object.def().get_staticdata(*object.entity); });
  // Put to rest in the very moment of a clearing, it still came after it.
  const int64_t since = std::max(world.time.micros(), clearing_time() + 1);
  return {object.def().name, object.pos, object.velocity, object.rotation, object.hp, std::move(data), since};
}

void Objects::Impl::rest(Objects& owner, Object& object, MapBlock& block) {
  const EntityDef& def = object.def();
  bool keep = true;
  run(def, "on_unload", [&] { keep = def.on_unload(*object.entity); });
  if (object.removed) return;
  keep &= object.properties().static_save;
  if (keep) block.entities.push_back(record(object));
  block.changed.set();
  take_out(object);
  let_go(owner, object);
  run(def, "on_deactivate", [&] { def.on_deactivate(*object.entity, !keep); });
}

void Objects::deactivate_block(MapBlock& block) {
  // Those that others leave behind as they go follow them; nobody can keep this up for ever.
  for (int round = 0; round < 10 && count_in_block(block.pos) > 0; ++round)
    for (Object* object : impl_->entities_in(block.pos))
      if (!object->removed) impl_->rest(*this, *object, block);
}

void Objects::rest_strays() {
  const auto is_awake = [&](const Object* object) {
    return object->removed || world_.is_active(round_pos(object->pos));
  };
  std::erase_if(impl_->arrived, is_awake);
  if (impl_->arrived.empty()) return;
  // A player who was moved far off in the middle of a step, and what rides along, find their place awake.
  std::vector<Vec3> players;
  for (const auto& guest : impl_->players) players.push_back(guest.object->pos);
  world_.update_blocks(players);

  for (Object* object : std::exchange(impl_->arrived, {})) {
    if (is_awake(object)) continue;
    const Pos pos = round_pos(object->pos);
    if (!world_.is_loaded(pos)) world_.generate_area(pos, pos);
    if (MapBlock* const block = world_.find_block(block_of(pos)))
      impl_->rest(*this, *object, *block);
    else
      remove(*object);  // it has left the world
  }
}

void Objects::activate_block(MapBlock& block, double /*dtime_s*/) {
  const int64_t now = world_.time.micros(), cleared = impl_->clearing_time();
  for (StoredEntity& stored : std::exchange(block.entities, {})) {
    if (stored.since <= cleared) continue;
    const EntityDef* const def = world_.content.find_entity(stored.name);
    if (!def) {
      block.entities.push_back(std::move(stored));
      continue;
    }
    Object& object = impl_->add(*this, server_, *def, stored.pos);
    object.velocity = stored.velocity;
    object.rotation = stored.rotation;
    object.hp = stored.hp;
    object.woken_with = std::move(stored.staticdata);
    const double away = double(std::max<int64_t>(0, now - stored.since)) / 1e6;
    impl_->wake(object, away);
  }
}

std::vector<StoredEntity> Objects::entities_of(const MapBlock& block) const {
  std::vector<StoredEntity> all = block.entities;
  for (const Object* object : impl_->entities_in(block.pos))
    if (object->entity->properties.static_save) all.push_back(impl_->record(*object));
  return all;
}

int Objects::count_asleep(std::string_view name, Vec3 pos, double radius) const {
  int64_t count = 0;
  for (const auto& block : world_.blocks())
    count += std::ranges::count_if(block->entities, [&](const StoredEntity& sleeper) {
      return sleeper.name == name && distance(sleeper.pos, pos) <= radius;
    });
  return int(count);
}

int64_t Objects::Impl::clearing_time() const {
  if (!cleared_at) {
    const auto text = world.storage ? world.storage->get(Store::world, kCleared) : std::nullopt;
    cleared_at = text ? int64_t(parse_number(*text).value_or(-1)) : -1;
  }
  return *cleared_at;
}

/// Blocks that aren't loaded keep theirs until they are; then it shows that they are older than this.
void Objects::clear() {
  for (const ObjectRef& entity : entities()) remove(*entity.record());
  for (const auto& block : world_.blocks())
    if (!block->entities.empty()) {
      block->entities.clear();
      block->changed.set();
    }
  impl_->cleared_at = world_.time.micros();
  if (world_.storage) world_.storage->put(Store::world, kCleared, std::to_string(*impl_->cleared_at));
}

}  // namespace engine
