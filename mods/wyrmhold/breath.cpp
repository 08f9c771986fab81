// The breath of dragons. Fire scorches the land and sets creatures alight; ice freezes both.
#include <cmath>
#include <map>

#include "engine/server/dropped_item.h"
#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

// In nodes, and also the sign of a miss: End::reach starts at this value, and breathe_out takes
// anything smaller to mean that the ray met a surface.
constexpr double kReach = 32;

/// What becomes of a node; "": it stays.
struct Fate {
  // Both are views and own no text. What they point at, the literals of kFates or the mod's ice
  // name, has to outlive the table in Breath.
  std::string_view scorched, frozen;
  bool carries_flames = false;
};
// The order matters, since fate_of takes the first group that fits. A node that is in both "soil"
// and "snowy" becomes scorched soil and doesn't vanish into air.
constexpr std::pair<std::string_view, Fate> kFates[] = {
    {"stone", {"wyrmhold:stone_scorched", "wyrmhold:stone_frozen"}},
    {"soil", {"wyrmhold:soil_scorched", "wyrmhold:soil_frozen"}},
    {"tree", {"wyrmhold:log_scorched", "wyrmhold:log_frozen"}},
    {"flora", {"air", ""}},
    {"leaves", {"air", ""}},
    {"snowy", {"air", ""}},
};

struct Breath : Package {
  std::vector<Fate> fates;  // by node number, from the first breath on
  /// Until when somebody is neither frozen nor set alight again.
  std::map<ObjectRef, double> spared;
  /// What creatures drop that burnt to death, by what their kinds drop else.
  std::map<std::pair<const velmora::Drop*, size_t>, std::vector<velmora::Drop>> roasts;
};

bool names(std::string_view name, std::string_view what) { return name.find(what) != name.npos; }

// Works out a node's fate from its definition. Solid nodes go by their groups, water can only
// freeze, and whatever else can be walked through has no fate, plants without a solid body
// included.
Fate fate_of(const ItemDef& def, std::string_view ice) {
  Fate fate;
  if (def.name.empty() || def.name == "air" || def.name == "ignore") return fate;
  if (def.walkable) {
    for (const auto& [group, becomes] : kFates)
      if (def.groups.has(group)) {
        fate = becomes;
        break;
      }
  } else if (def.drawtype == DrawType::liquid && def.groups.has("water")) {
    fate.frozen = ice;
  }
  // Looks at the name so that nothing is scorched or frozen twice. A scorched node also feeds no
  // more flames, but it may still freeze, and a frozen one may still be scorched.
  fate.carries_flames = !names(def.name, "scorched");
  if (!fate.carries_flames) fate.scorched = {};
  if (names(def.name, "frozen")) fate.frozen = {};
  return fate;
}

// The table is filled at the first call and never grows afterwards, so the returned reference
// stays good. A node number beyond its end gets the empty fate, which changes nothing.
const Fate& fate_of(Server& server, ContentId id) {
  static const Fate kNone;
  auto& fates = server.packages.get<Breath>().fates;
  if (fates.empty())
    for (size_t i = 0; i < server.content.id_count(); ++i)
      fates.push_back(fate_of(server.content.node(ContentId(i)), wyrmhold(server).ice));
  return id < fates.size() ? fates[id] : kNone;
}

/// Where a breath ends. Whatever lies deeper than the surface that it meets is spared.
struct End {
  // If nothing was hit, inwards stays zero. The product in hides() is then 0 for every point, and
  // the breath spares nothing.
  double reach = kReach;
  Vec3 pos;
  Pos node, inwards;
  // Measures how far a point lies past the middle of the struck node, along the breath's way in.
  // With a wall at z = 15 met from the south, z = 15 gives 0 and is touched, while z = 16 gives 1
  // and is hidden.
  bool hides(Vec3 point) const { return dot(point - node, inwards) > 0.49; }
  bool hides(const ObjectRef& object) const {
    const Box box = object.properties().collisionbox.at(object.pos());
    // Takes the corner of the box that is nearest to the breath, so an object is hidden only when
    // all of it lies behind the surface. On an axis where inwards is 0 the choice doesn't matter.
    return hides({inwards.x > 0 ? box.x1 : box.x2, inwards.y > 0 ? box.y1 : box.y2, inwards.z > 0 ? box.z1 : box.z2});
  }
};

/// Fire ends at liquids, too; ice goes through them.
End find_end(const Server& server, Vec3 from, Vec3 dir, Element element) {
  const bool stops_at_liquids = element == Element::fire;
  for (const RayHit& hit : server.cast_ray(from, from + dir * kReach, false, stops_at_liquids)) {
    const Pos node = hit.pointed.under;
    // Things that can be walked through, such as torches, don't stop the ray, so the search goes
    // on to the next hit.
    if (!velmora::is_walkable(server.world, node) && !(stops_at_liquids && server.world.traits(node).liquid)) continue;
    const Pos inwards = node - hit.pointed.above;
    // The small push moves the point off the face and into the struck node. A face at z = 14.5
    // gives 14.51, which rounds to 15 and not to the free cell in front.
    return {hit.distance, hit.pointed.point + Vec3(inwards) * 0.01, node, inwards};
  }
  return {.pos = from + dir * kReach};
}

// The last parameter goes unused. It gives freeze the same signature as scorch, so that sweep can
// choose between them in one expression.
void freeze(Server& server, Pos pos, const End&) {
  const std::string_view frozen = fate_of(server, server.world.cell(pos).id).frozen;
  if (frozen.empty()) return;
  // Water turns to ice only under air, so a deep pond gets a lid and keeps its water below.
  if (frozen == wyrmhold(server).ice && server.world.cell(up(pos)).id != kAir) return;
  server.world.set_node(pos, frozen);
}

void scorch(Server& server, Pos pos, const End& end) {
  // The fate and whether it burns are settled before set_node, because afterwards the cell holds
  // something else: scorched stone carries no flames, and leaves have become air.
  const Fate fate = fate_of(server, server.world.cell(pos).id);
  const bool burns = fate.carries_flames && velmora::is_walkable(server.world, pos);
  if (!fate.scorched.empty()) server.world.set_node(pos, fate.scorched);
  const Pos above = up(pos);
  // The flame replaces whatever stands in the cell above unless that is solid. That cell needs its
  // own protection check, as sweep has asked only about the one below.
  if (burns && !end.hides(above) && !velmora::is_walkable(server.world, above) && !server.hooks.is_protected(above, ""))
    server.world.set_node(above, wyrmhold(server).flame);
}

/// Touches cells of a sheet around a point that rises towards north, one in five. A protected one ends it.
void sweep(Server& server, Vec3 middle, double radius, Element element, const End& end) {
  // For a radius of 3 the sheet is 7 by 7 cells and starts 1 below the middle. Its northernmost
  // row lies 5 above the middle.
  const Vec3 low = middle - Vec3{radius, std::ceil(radius / 2) - 1, radius};
  const int rows = int(2 * radius) + 1;
  for (int z = 0; z < rows; ++z)
    for (int x = 0; x < rows; ++x) {
      if (!server.random.chance(5)) continue;
      // z serves for height as well: each row further north is one node higher, whichever way the
      // dragon looks.
      const Pos pos = round_pos(low + Pos{x, z, z});
      if (end.hides(pos)) continue;
      // Gives up the rest of the sheet, but cells changed before this one stay changed. Hidden
      // cells are passed over first, so a protected cell behind a wall doesn't end the sweep.
      if (server.hooks.is_protected(pos, "")) return;
      (element == Element::fire ? scorch : freeze)(server, pos, end);
    }
}

/// A heap of stone becomes dragonstone.
void melt(const Server& server, DroppedItem& item, Element element) {
  constexpr int kHeap = 99;
  ItemStack stones(item.itemstring);
  const std::string& name = stones.name();
  // Dragonstone has "stone" in its name too. Without the last test its blocks would be melted
  // again and again.
  if (stones.count() < kHeap || !names(name, "stone") || names(name, "dragonstone")) return;
  if (server.content.group(name, "cracky") == 0) return;
  const int blocks = stones.count() / kHeap;
  // Only full heaps are used up. Of 250 stones 198 become 2 blocks, and the other 52 are dropped
  // beside them as an item of their own.
  stones.take(blocks * kHeap);
  if (!stones.empty()) item.server->objects.add_item(item.object.pos(), stones);
  item.set_item(ItemStack("wyrmhold:dragonstone_block_" + std::string(word(element)), blocks));
}

void harm(Dragon& self, Vec3 middle, double radius, const End& end) {
  // When the dragon is ridden, the blow counts as the rider's.
  Punch punch{.puncher = self.rider ? self.rider : self.object, .time_from_last_punch = 1.0};
  punch.tool_capabilities.damage_groups["fleshy"] = std::ceil(self.damage * 0.33);
  for (ObjectRef other : self.server->objects.objects_near(middle, radius)) {
    if (other == self.object || other == self.rider || other == self.passenger || end.hides(other)) continue;
    // Melting comes before the test for life, which a dropped item needn't pass to be changed.
    if (auto* const item = other.entity<DroppedItem>()) melt(*self.server, *item, self.element);
    if (!velmora::is_alive(other)) continue;
    other.punch(punch);
    (self.element == Element::fire ? burn_object : freeze_object)(*self.server, other);
  }
}

void show(const Dragon& self, Vec3 from, Vec3 dir) {
  const double size = self.scale();
  const bool is_fire = self.element == Element::fire;
  const Vec3 origin = from + self.object.velocity() * 0.25;
  self.server->particle_spawner(
      {.amount = 3,
       .time = 0.25,
       .texture = is_fire ? "wyrmhold_fire_particle.png"
                          : "wyrmhold_ice_particle_" + std::to_string(self.server->random(1, 3)) + ".png",
       .pos = {origin, origin},
       .velocity = {dir * 32, dir * 48},
       .acceleration = {{-4, -4, -4}, {4, 4, 4}},
       .min_life = 0.64,
       .max_life = 1.28,
       .min_size = (is_fire ? 8 : 6) * size,
       .max_size = (is_fire ? 12 : 8) * size,
       .collision = true,
       .collision_removal = true,
       .source = self.object,
       .glow = 16});
}

void breathe_out(Dragon& self, Vec3 at) {
  Server& server = *self.server;
  Creature::Head head = self.head_towards(at);
  // Only the height of the aim is taken from the target. Sideways the breath goes where
  // head_towards could turn the head.
  head.dir.y = normalize(at - head.pos).y;
  head.pos.y += self.object.rotation().x;
  show(self, head.pos, head.dir);

  const bool is_fire = self.element == Element::fire;
  // At scale 1 fire is 3 wide and ice 2. The lower bound of 1 is needed below: the loop advances
  // by the floor of the width and would never end if that were 0.
  const double width =
      is_fire ? std::clamp(3 * self.scale(), 1.0, 5.0) : std::floor(std::clamp(2.5 * self.scale(), 1.0, 4.0));
  const End end = find_end(server, head.pos, head.dir, self.element);
  const auto touch = [&](Vec3 point) {
    sweep(server, point, width, self.element, end);
    // Creatures are hit at about one point in five, within a radius 2 nodes wider than the sheet.
    if (server.random.chance(5)) harm(self, point, width + 2, end);
  };
  for (double way = 1; way < end.reach; way += std::floor(width)) touch(head.pos + head.dir * way);
  // The loop may stop short of the surface. With a reach of 15 and steps of 3 it touches 1, 4, 7,
  // 10 and 13, so the end gets a touch of its own.
  if (end.reach < kReach) touch(end.pos);

  const std::string forge = "wyrmhold:draconic_forge_" + std::string(word(self.element));
  if (const auto pos = server.world.nearest_node(round_pos(end.pos), 4, forge, true))
    forge_on_breath(server, *pos, self.dragon_id);
}

// ---- Whom it catches

constexpr double kLasts = 10;  // seconds

/// Holds somebody who is frozen. As large as he is, it stands and falls where he would, and he thaws in a free place.
class DragonIce final : public Entity {
 public:
  DragonIce() {
    properties.hp_max = 40;
    properties.physical = true;
    properties.static_save = false;
    properties.visual = "mesh";
    properties.mesh = "wyrmhold_dragon_ice.obj";
    properties.textures = {"wyrmhold_dragon_ice.png^[opacity:170"};
    properties.use_texture_alpha = true;
  }
  void on_activate(const std::string&, double) override {
    object.set_armor_groups("immortal=1 fleshy=0");
    object.set_acceleration({0, -9.8, 0});
  }
  void hold(ObjectRef victim) {
    const ObjectProperties& his = victim.properties();
    const Box& box = properties.collisionbox = his.collisionbox;
    properties.selectionbox = Box{-0.1, box.y1, -0.1, 0.1, box.y1 + 0.2, 0.1};  // inside him: blows are for him
    // A box without width counts as 0.5, so size is never 0 and the division below holds. A half
    // width of 0.3 gives 9.
    const double size = (box.x2 > 0 ? box.x2 : 0.5) * 30;
    properties.visual_size = {size, size, size};
    object.set_yaw(victim.player() ? victim.player()->look_yaw : victim.yaw());
    victim.attach(object, {}, {0, std::abs(box.y1), 0});
    // If the attachment was refused, his size is left alone, and the ice removes itself at its
    // next step because it has no children.
    if (victim.parent() != object) return;
    size_ = his.visual_size;
    // He is made smaller by the factor by which the ice is enlarged, so that he looks as large
    // inside it as before.
    victim.properties().visual_size = shrunk_ = size_ / size;
  }
  void on_step(double dtime, const MoveResult&) override {
    if ((time_ += dtime) > kLasts || object.children().empty()) object.remove();
  }
  void on_detach_child(const ObjectRef& victim) override {
    // Gives him back his size, but only if it is still the one set by hold(). A size that
    // something else has given him meanwhile stays.
    if (victim && victim.properties().visual_size == shrunk_) victim.properties().visual_size = size_;
  }

 private:
  double time_ = 0;
  Vec3 size_, shrunk_;  // the victim's, before and in the ice
};

/// What it drops is roasted.
void roast(velmora::Mob& self) {
  if (self.drops.empty()) return;
  const Server& server = *self.server;
  auto& roasts = server.packages.get<Breath>().roasts;
  // The mob's list is looked up by address, so the cooking recipes are asked only for the first
  // victim with these drops.
  const auto [found, is_new] = roasts.try_emplace({self.drops.data(), self.drops.size()});
  if (is_new) {
    found->second.assign(self.drops.begin(), self.drops.end());
    for (velmora::Drop& drop : found->second) {
      if (server.content.group(drop.name, "food_meat") == 0) continue;
      const CraftResult done =
          server.crafting.get_craft_result({.method = CraftMethod::cooking, .width = 1, .items = {drop.name}});
      // Meat that can't be cooked stays raw. The name comes from the registered definition, since
      // the craft result is gone at the end of this turn.
      if (const ItemDef* const food = server.content.find(done.item.name()); food && !done.item.empty())
        drop.name = food->name;
    }
  }
  self.drops = found->second;
}

/// Flames on somebody.
class DragonFire final : public Entity {
 public:
  DragonFire() {
    properties.hp_max = 40;
    properties.static_save = false;
    properties.collisionbox = {-0.1, -0.1, -0.1, 0.1, 0.1, 0.1};
    properties.visual = "mesh";
    properties.mesh = "wyrmhold_dragon_fire.obj";
    properties.glow = 12;
    show();
  }
  void on_activate(const std::string&, double) override { object.set_armor_groups("immortal=1 fleshy=0"); }
  void on_step(double dtime, const MoveResult&) override {
    const ObjectRef victim = object.parent();
    const ItemDef* const node = victim ? server->world.def(round_pos(victim.pos())) : nullptr;
    // Goes out when nobody is attached, when he stands in liquid, or after kLasts seconds. A
    // position without a known node doesn't put it out.
    if (!victim || (node && node->drawtype == DrawType::liquid) || (time_ += dtime) > kLasts) return object.remove();
    if ((frame_time_ -= dtime) < 0) {
      frame_time_ = kFrameTime;
      // Runs through the frames 1 to 6 and starts over: 6 % 6 + 1 is 1.
      frame_ = frame_ % 6 + 1;
      show();
    }
    auto* const mob = victim.entity<velmora::Mob>();
    if (!mob) return;
    if (!mob->is_alive()) {
      // He may stay dead for several steps, but his drops are exchanged just once, and before they
      // fall if the fire still burns on him then.
      if (!std::exchange(is_roasted_, true)) roast(*mob);
    } else if (time_ >= flashes_) {
      // The first punch comes at the first step, the next when time_ reaches 1, then 2, about one
      // a second. Unlike the one in harm, it names no damage.
      ++flashes_;
      ObjectRef(victim).punch({.puncher = object, .time_from_last_punch = 0.0});
    }
  }

 private:
  static constexpr double kFrameTime = 0.07;
  void show() { properties.textures = {"wyrmhold_fire_animated.png^[verticalframe:8:" + std::to_string(frame_)}; }

  double time_ = 0, frame_time_ = kFrameTime;
  int frame_ = 1, flashes_ = 0;
  bool is_roasted_ = false;
};

/// False while he is spared.
bool may_catch(Server& server, const ObjectRef& object) {
  auto& spared = server.packages.get<Breath>().spared;
  // Entries that have run out and those whose object is gone are cleared at each question, so the
  // map doesn't grow, and finding an entry is enough to know that he is spared.
  std::erase_if(spared, [&](const auto& entry) { return !entry.first || entry.second <= server.game_time(); });
  return object && !spared.contains(object);
}

void spare(Server& server, const ObjectRef& object, double seconds) {
  server.packages.get<Breath>().spared[object] = server.game_time() + seconds;
}

}  // namespace

void Dragon::breathe(Vec3 at) {
  if (attack_stamina <= 0) {
    attack_disabled = true;
    return;
  }
  // Once exhausted, a dragon stays disabled until it is above 25 again. Between 0 and 25 the flag
  // keeps its last value, so it doesn't flicker at the limit.
  if (attack_stamina > 25) attack_disabled = false;
  if ((breath_timer -= dtime) <= 0) {
    breath_timer = 2;
    server->play_sound("wyrmhold_fire_breath", {.object = object, .gain = 1, .max_hear_distance = 64});
  }
  // Counts calls, not seconds: every fourth call breathes, which at steps of 0.1 makes 2.5 breaths
  // a second.
  if (--breath_delay <= 0) {
    breath_delay = 4;
    breathe_out(*this, at);
  }
  if (!wild()) attack_stamina -= 4 * dtime;
}

void freeze_object(Server& server, const ObjectRef& object) {
  // Whoever is attached to something, a rider for one, can't be frozen, as the ice has to become
  // his parent.
  if (!may_catch(server, object) || object.parent()) return;
  auto* const ice = server.objects.add_entity(object.pos(), "wyrmhold:dragon_ice").entity<DragonIce>();
  if (!ice) return;
  ice->hold(object);
  // Counted from the freezing, so after 10 seconds in the ice about 30 remain in which neither ice
  // nor fire takes hold of him.
  spare(server, object, 40);
}

void burn_object(Server& server, const ObjectRef& object) {
  if (!may_catch(server, object)) return;
  ObjectRef fire = server.objects.add_entity(object.pos(), "wyrmhold:dragon_fire");
  if (!fire) return;
  const ObjectProperties& his = object.properties();
  fire.attach(object, {}, {0, std::abs(his.collisionbox.y1), 0});
  // The flames hang on him and are scaled along with him, hence the division by his own size. If
  // that is 0, so is theirs.
  const double size = his.visual_size.x != 0 ? his.collisionbox.x2 * 32 / his.visual_size.x : 0;
  fire.properties().visual_size = {size, size, 1};
  spare(server, object, 15);
}

std::optional<Element> breath_around(const Object& object) {
  if (dynamic_cast<const DragonFire*>(object.entity.get())) return Element::fire;
  if (dynamic_cast<const DragonIce*>(object.entity.get())) return Element::ice;
  return {};
}

// Has to run before anything here asks for Breath. The entity names must match those that
// freeze_object and burn_object pass to add_entity.
void register_breath(Server& server) {
  server.packages.add<Breath>();
  server.content.register_entity("wyrmhold:dragon_ice", DragonIce());
  server.content.register_entity("wyrmhold:dragon_fire", DragonFire());
}

}  // namespace wyrmhold
