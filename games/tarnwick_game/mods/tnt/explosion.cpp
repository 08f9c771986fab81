/*
 * Carries out an explosion: it merges nearby TNT into one blast, digs the crater, hurts and throws
 * objects, scatters what was gathered and shows the effects. A Blast holds the state that these
 * steps share, and its radius is known only after the merging, so that has to come before the
 * digging. Node callbacks run after the crater has been written back to the world. Drops from
 * nodes and from objects are collected first and thrown out at the end, and the most plentiful of
 * them also shape the look of the debris.
 */
#include <algorithm>

#include "default/default.h"
#include "tnt/parts.h"

namespace tnt {
namespace {

using namespace engine;

constexpr int kMostRadius = 64;  // a crater that the server can still dig in a moment
constexpr const char* kMarker = "tnt:boom";
constexpr const char* kFlame = "fire:basic_flame";

/// What the blast gathers: stacks of equal items add up, beyond their maximum too.
class Drops {
 public:
  explicit Drops(Server& server) : server_(server) {}

  /// One draw a stack decides whether it is lost.
  void add(const ItemStack& stack) {
    if (stack.empty() || is_lost(stack)) return;
    // The key is the item's text with a count of 1, so stacks add up only if they agree in
    // everything but their number.
    const auto [it, fresh] = stacks_.try_emplace(kind_of(stack), stack);
    if (!fresh) it->second.set_count(it->second.count() + stack.count());
  }
  void add(const std::vector<std::string>& items) {
    for (const std::string& item : items) add(ItemStack(item));
  }
  const std::map<std::string, ItemStack>& all() const { return stacks_; }

 private:
  static std::string kind_of(ItemStack stack) {
    stack.set_count(1);
    return stack.to_string();
  }
  // With a tnt_loss of 3 a stack is lost one time in three, as a whole. Items without the
  // extension, or with a loss of 0, are kept without a draw.
  bool is_lost(const ItemStack& stack) {
    const ItemDef* const def = stack.definition(server_.content);
    const auto* const loss = def ? def->extensions.find<default_::TntLoss>() : nullptr;
    return loss && loss->tnt_loss > 0 && server_.random(1, int64_t(loss->tnt_loss)) == 1;
  }
  Server& server_;
  std::map<std::string, ItemStack> stacks_;
};

// The state of one explosion, living as long as the call to explode. The definition is held by
// reference and must outlast it.
struct Blast {
  Server& server;
  const Tnt& tnt;
  const ExplosionDef& def;
  Vec3 pos;
  std::string owner;
  // Whether the centre adds one to the count of merged TNT without a TNT node or marker standing
  // there.
  bool center_counts;
  Drops drops;
  int radius = 0;  // with the TNT that went off along
  Pos center() const { return round_pos(pos); }
};

/// TNT around the centre goes off in the same blast.
int merge_tnt(Blast& blast) {
  Content& content = blast.server.content;
  NodeSet explosive;
  explosive.add(content.id(kMarker));
  for (const std::string& kind : blast.tnt.kinds) explosive.add(content.id(kind));
  // A cube of 5 by 5 by 5 cells, whatever the radius of the TNT. Blocks farther out are set off by
  // their own blast handler instead.
  const Pos reach{2, 2, 2}, min = blast.center() - reach, max = blast.center() + reach;
  VoxelBuffer buffer(blast.server.world, min, max);
  // Starts at 1 or 0. Where the centre holds the marker or TNT, the loop counts that cell itself.
  int count = blast.center_counts;
  for (int z = min.z; z <= max.z; ++z)
    for (int y = min.y; y <= max.y; ++y)
      for (int x = min.x; x <= max.x; ++x) {
        // A reference into the buffer, so that assigning air below changes what is written back.
        ContentId& id = buffer.ids[buffer.index({x, y, z})];
        if (!explosive.has(id)) continue;
        id = kAir;
        ++count;
        // The owner's name would otherwise stay behind in a cell that is now air.
        if (blast.server.world.find_meta({x, y, z})) blast.server.world.meta({x, y, z}).clear();
      }
  buffer.write();
  return count;
}

// Work put off until the buffer has been written. Callbacks act on the live world, and a later
// write of the buffer would undo what they change.
struct Crater {
  std::vector<Pos> handlers, flames, topless;  // to be asked, to be lit, and cells that have lost what stood below
  std::vector<std::pair<Pos, Node>> missed;    // what others hear of when it goes, as leaves of their trunk
};

/// What becomes of one cell that was hit.
void destroy(Blast& blast, Pos pos, VoxelBuffer& buffer, Crater& crater) {
  Server& server = blast.server;
  ContentId& id = buffer.ids[buffer.index(pos)];
  if (id == kAir || id == kIgnore) return;
  // The test uses the owner of the TNT, so a blast digs where its owner may dig.
  if (!blast.def.ignore_protection && server.hooks.is_protected(pos, blast.owner)) return;
  const ItemDef& def = server.content.node(id);
  const bool known = server.content.traits(id).defined;
  // Nodes with a handler stay in place and decide for themselves later. With ignore_on_blast they
  // are treated like the rest.
  if (known && !blast.def.ignore_on_blast && def.extensions.find<default_::BlastNode>()) {
    crater.handlers.push_back(pos);
    return;
  }
  crater.topless.push_back(up(pos));
  // The node is recorded before the buffer forgets its name and param2, which the callback will
  // want to know.
  if (known && def.after_destruct) crater.missed.emplace_back(pos, Node{def.name, 0, buffer.param2[buffer.index(pos)]});
  // Flammable nodes turn into flames and leave no drops. Undefined nodes vanish without drops too,
  // as there is no definition to take them from.
  if (known && def.groups.has("flammable")) {
    id = server.content.id(kFlame);
    crater.flames.push_back(pos);
  } else {
    if (known)
      for (const ItemStack& drop :
           server.node_drops(Node{server.content.name(id), 0, buffer.param2[buffer.index(pos)]}))
        blast.drops.add(drop);
    id = kAir;
  }
  // The old node's param2 has no meaning for the air or flame that takes its place.
  buffer.param2[buffer.index(pos)] = 0;
}

Crater dig_crater(Blast& blast) {
  const int r = blast.radius;
  if (r == 0) return {};
  const Pos center = blast.center(), reach{r, r, r};
  VoxelBuffer buffer(blast.server.world, center - reach, center + reach);
  // Kept to tell afterwards which cells have changed.
  const auto before = buffer.ids;
  Random edge(uint64_t(blast.server.clock->wall_time()));
  Crater crater;
  for (int z = -r; z <= r; ++z)
    for (int y = -r; y <= r; ++y)
      for (int x = -r; x <= r; ++x) {
        const double rough = double(edge(80, 125)) / 100;  // one draw a cell, whatever it holds
        // The draw roughens the edge. At radius 3 the left side is 9: a cell at squared distance 6
        // needs at most 7.5 and always goes, one at 11 goes if the draw is 0.81 or less, and one
        // at 12 needs at least 9.6 and stays.
        if (r * r >= rough * (x * x + y * y + z * z)) destroy(blast, center + Pos{x, y, z}, buffer, crater);
      }
  // Protected nodes and those with a blast handler keep their id, and so keep their metadata,
  // which the handlers may still need.
  for (const Pos pos : blast.server.world.nodes_with_meta(center - reach, center + reach))
    if (buffer.ids[buffer.index(pos)] != before[buffer.index(pos)]) blast.server.world.meta(pos).clear();
  buffer.write();
  // Comes after the write, so that liquids at the rim meet the finished hole.
  buffer.update_liquids();
  return crater;
}

/// Bottom up, so that whole columns come down.
void let_fall(const Blast& blast) {
  // The box is a little wider than the sphere tested below. At radius 3 it reaches 4.5 and the
  // sphere 4.2, beyond the crater's rough edge at about 3.35, so that loose nodes resting on the
  // rim are asked as well.
  const double reach = 1.5 * blast.radius;
  const Vec3 center = blast.center(), corner{reach, reach, reach};
  auto loose =
      blast.server.world.nodes_in_area(center - corner, center + corner, "group:falling_node group:attached_node")
          .positions;
  std::stable_sort(loose.begin(), loose.end(), [](Pos a, Pos b) { return a.y < b.y; });
  for (const Pos pos : loose)
    if (distance(pos, center) < 1.4 * blast.radius) blast.server.fall_at(pos);
}

// The order matters: the crater is written first, then the destroyed nodes' callbacks run, loose
// nodes fall, and handlers are asked about what is still standing. Flames come last, as any step
// before may have changed their cells.
void blow_up_nodes(Blast& blast) {
  Server& server = blast.server;
  const Crater crater = dig_crater(blast);
  for (const auto& [pos, node] : crater.missed) {
    // Cannot be null, because destroy records nodes with a definition only.
    const ItemDef& def = *server.content.find(node.name);
    server.content.run(def.package, "after_destruct", [&] { def.after_destruct(pos, node); });
  }
  let_fall(blast);
  for (const Pos pos : crater.handlers) {
    // Looked up anew, since falling nodes and earlier handlers may have changed the cell.
    const ItemDef* const def = server.world.def(pos);
    const auto* const own = def ? def->extensions.find<default_::BlastNode>() : nullptr;
    if (!own) continue;  // an earlier handler took it along
    // The strength given to the handler falls with the square of the distance: at radius 3 and
    // distance 2 it is 9 / 4 = 2.25. Distances below 1 count as 1, so it never exceeds the radius
    // squared.
    const double d = std::max(1.0, distance(pos, blast.center()));
    blast.drops.add(own->on_blast(pos, blast.radius * blast.radius / (d * d)));
    server.fall_around(pos);
  }
  for (const Pos pos : crater.topless) {  // the upper half of a door without its lower one
    if (server.world.get_node(pos).name != "doors:hidden") continue;
    server.world.remove_node(pos);
    server.fall_around(pos);
  }
  // The flames were written through the buffer, so their construct callback is called here by
  // hand.
  for (const Pos pos : crater.flames)
    if (server.world.get_node(pos).name == kFlame) server.world.def(pos)->on_construct(pos);
}

Vec3 thrown(Random& random, Vec3 from, Vec3 to, Vec3 velocity, double power) {
  // There is no direction between equal points, so the velocity stays as it was.
  if (from == to) return velocity;
  const auto jitter = [&] { return random.between(-0.5, 0.5); };
  const double x = jitter(), y = jitter(), z = jitter();
  // The push weakens with distance: a power of 60 gives 20 at distance 3. It is added to the
  // object's own motion with a little jitter, and the sum is cut to a length of 250 with its
  // direction kept.
  const Vec3 speed = normalize(to - from) * (power / std::max(1.0, distance(from, to))) + velocity + Vec3{x, y, z};
  return length(speed) > 250 ? normalize(speed) * 250 : speed;
}

void hit_object(Blast& blast, ObjectRef object, double radius) {
  // Here the radius is the reach of the damage, not that of the crater. With a reach of 6 the
  // damage is 12 at distance 2, and at most 24, as nearer objects count as at distance 1.
  const double dist = std::max(1.0, distance(object.pos(), blast.pos)), damage = 4 / dist * radius;
  if (Player* const player = object.player()) {
    player->add_velocity(normalize(player->pos() - blast.pos) * (2 / dist * radius));
    player->set_hp(player->hp() - damage, "explosion");
    return;
  }
  Entity* const entity = object.entity();
  if (!entity) return;
  // Without a handler of its own the entity gets the default answer.
  default_::EntityBlastAnswer answer;
  if (const auto* const own = entity->def->extensions.find<default_::BlastEntity>())
    answer = own->on_blast(*entity, damage);
  if (answer.do_knockback)
    object.set_velocity(thrown(blast.server.random, blast.pos, object.pos(), object.velocity(), 10 * radius));
  if (answer.do_damage && !object.armor_groups().has("immortal"))
    object.punch({.puncher = object,
                  .time_from_last_punch = 1,
                  .tool_capabilities = {.full_punch_interval = 1, .damage_groups = {{"fleshy", damage}}}});
  // Has to happen before the drops are thrown out, so that these items fly with those of the
  // nodes.
  blast.drops.add(answer.drops);
}

// Tries five random columns at the height of the blast and takes the first whose node can be
// walked through. If all five are blocked, the item appears at the centre.
Vec3 landing_spot(const Blast& blast) {
  for (int tries = 0; tries < 5; ++tries) {
    const double x = double(blast.server.random(-blast.radius, blast.radius)),
                 z = double(blast.server.random(-blast.radius, blast.radius));
    const Vec3 spot = blast.pos + Vec3{x, 0, z};
    const ItemDef* const def = blast.server.world.def(round_pos(spot));
    if (def && !def->walkable) return spot;
  }
  return blast.pos;
}

void throw_out_drops(const Blast& blast) {
  Random& random = blast.server.random;
  for (const auto& [kind, stack] : blast.drops.all()) {
    const int most = stack.stack_max(blast.server.content);
    // At most one full stack of each kind comes out, however much was gathered.
    for (int count = std::min(stack.count(), most); count > 0;) {
      // Piles hold up to the radius squared: at radius 3, 64 items with a maximum of 99 make seven
      // piles of 9 and one of 1. The lower bound of 1 keeps the loop moving at radius 0.
      const int take = std::max(1, std::min({blast.radius * blast.radius, count, most}));
      ItemStack part = stack;
      part.set_count(take);
      ObjectRef item = blast.server.objects.add_item(landing_spot(blast), part);
      const double x = double(random(-3, 3)), y = double(random(0, 10)), z = double(random(-3, 3));
      // Adding the item may fail, and its share is then counted as thrown out all the same.
      if (item) {
        item.set_acceleration({0, -10, 0});
        item.set_velocity({x, y, z});
      }
      count -= take;
    }
  }
}

void show(const Blast& blast) {
  Server& server = blast.server;
  const double r = blast.radius;
  const Vec3 half{r / 2, r / 2, r / 2};
  server.particle({.texture = "tnt_boom.png",
                   .pos = {blast.pos, blast.pos},
                   .min_life = 0.4,
                   .max_life = 0.4,
                   .min_size = r * 10,
                   .max_size = r * 10,
                   .glow = 15});
  server.particle_spawner({.amount = 64,
                           .time = 0.5,
                           .texture = "tnt_smoke.png",
                           .pos = {blast.pos - half, blast.pos + half},
                           .velocity = {{-10, -10, -10}, {10, 10, 10}},
                           .min_life = 1,
                           .max_life = 2.5,
                           .min_size = r * 3,
                           .max_size = r * 5});
  std::string texture = "tnt_blast.png", node;  // debris looks like what there is most of
  int most = 0;
  for (const auto& [kind, stack] : blast.drops.all()) {
    // On a tie the kind that comes first in the map's order keeps its place.
    if (stack.count() <= most) continue;
    most = stack.count();
    const ItemDef* const def = stack.definition(server.content);
    if (!def || !def->is_node()) continue;
    node = def->name;
    if (!def->tiles.empty()) texture = def->tiles[0].name;
  }
  server.particle_spawner({.amount = 64,
                           .time = 0.1,
                           .texture = texture,
                           .pos = {blast.pos - half, blast.pos + half},
                           .velocity = {{-3, 0, -3}, {3, 5, 3}},
                           .acceleration = {{0, -10, 0}, {0, -10, 0}},
                           .min_life = 0.8,
                           .max_life = 2,
                           .min_size = r * 0.33,
                           .max_size = r,
                           .collision = true,
                           .node = node});
}

/// The centre gives way to a marker where nothing else of worth stands there; only TNT says whose blast it is.
void mark_center(Blast& blast) {
  World& world = blast.server.world;
  const Pos center = blast.center();
  const ItemDef* const def = world.def(center);
  const bool is_tnt = def && blast.tnt.kinds.contains(def->name);
  // Read before the marker is set, because the new node would not bring the old metadata along.
  if (is_tnt) blast.owner = world.meta(center).get("owner");
  if (blast.center_counts || blast.def.ignore_protection) return;
  // Either way the centre counts once: the marker is found by merge_tnt, and a node that stays is
  // counted through the flag.
  if (is_tnt || (def && def->buildable_to))
    world.set_node(center, kMarker);
  else
    blast.center_counts = true;
}

void explode(Server& server, const Tnt& tnt, Vec3 pos, const ExplosionDef& def) {
  // Unless given, objects are hurt out to twice the radius, such as 6 for a radius of 3.
  const double damage_radius = def.damage_radius.value_or(2 * def.radius);
  // A NaN or infinite value could not be turned into cell positions or an integer radius.
  if (!finite(pos) || !std::isfinite(def.radius) || !std::isfinite(damage_radius)) return;
  Blast blast{server, tnt, def, pos, "", def.explode_center, Drops(server)};
  mark_center(blast);
  server.play_sound(SoundSpec(def.sound),
                    {.pos = pos, .gain = 2.5, .max_hear_distance = std::min(20 * def.radius, 128.0)}, true);

  const int count = merge_tnt(blast);
  // pow(64, 1.0 / 3) is a hair below 4: what 64 blocks reach at radius 3 is 11.
  blast.radius = int(std::clamp(def.radius * std::pow(count, 1.0 / 3), 0.0, double(kMostRadius)));
  blow_up_nodes(blast);
  server.log.action("TNT owned by " + blast.owner + " detonated at " + pos_text(blast.center()) + " with radius " +
                    std::to_string(blast.radius));

  // The reach of the damage grows in step with the crater. If radius 3 became 5, a damage radius
  // of 6 becomes 10. It ends at 256 at the latest.
  const double reach = std::min(blast.radius / std::max(1.0, def.radius) * damage_radius, 4.0 * kMostRadius);
  for (const ObjectRef& object : server.objects.objects_near(pos, reach))
    if (object) hit_object(blast, object, reach);
  if (!def.disable_drops) throw_out_drops(blast);
  // Debris takes its look from the gathered drops even if none are thrown out.
  show(blast);
  server.log.action("A TNT explosion occurred at " + pos_text(pos) + " with radius " + std::to_string(blast.radius));
}

}  // namespace

// Both references are kept in the callback, so the server and tnt must outlive it.
void add_explosions(Server& server, Tnt& tnt) {
  tnt.boom = [&server, &tnt](Vec3 pos, const ExplosionDef& def) { explode(server, tnt, pos, def); };
  ItemDef marker{.inventory_image = "tnt_boom.png",
                 .wield_image = "tnt_boom.png",
                 .groups = "dig_immediate=3 not_in_creative_inventory=1"};
  marker.drawtype = DrawType::airlike;
  marker.paramtype = ParamType::light;
  marker.light_source = default_::LIGHT_MAX;
  marker.walkable = false;
  marker.drop = "";
  // Keeps the crater code of another blast from destroying the marker and gathering drops from it.
  // The blast that set it turns it into air while merging.
  marker.extensions.get<default_::BlastNode>().on_blast = [](Pos, double) { return std::vector<std::string>(); };
  server.content.register_node(kMarker, std::move(marker));
}

}  // namespace tnt
