// Dragon eggs. On nine bone piles of its element one wakes; after a thousand seconds in the fire, or in the ice, it
// hatches.
#include "default/default.h"
#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

constexpr double kHatchesAfter = 1000;
constexpr velmora::Animation kMoves[] = {{"wobble", 1, 40, 30}, {"rest", 0, 0, 0}};

// `color` counts from 1 and the list from 0, so color 1 is the first entry. It has to be between 1
// and the size of the list, which isn't checked here.
std::string node_name(Element element, int color) {
  return "wyrmhold:egg_" + std::string(word(element)) + "_" + std::string(colors(element)[size_t(color) - 1].name);
}
/// The egg that is awake. The egg's node had this name once.
std::string entity_name(Element element, int color) {
  return "wyrmhold:egg_" + std::string(word(element)) + "_dragon_" +
         std::string(colors(element)[size_t(color) - 1].name);
}
// `kind` goes before the color: "mesh_" picks the texture for the model, and without it this is
// the inventory image.
std::string image(Element element, int color, std::string_view kind = "") {
  return "wyrmhold_" + std::string(word(element)) + "_dragon_egg_" + std::string(kind) +
         std::string(colors(element)[size_t(color) - 1].name) + ".png";
}

// Element and color aren't saved. Each pair is registered as an entity of its own, so the name
// alone brings them back.
class Egg final : public velmora::Mob {
 public:
  Egg(Element element, int color) : element_(element), color_(color) {
    max_health = 10;
    is_protected = true;
    armor_groups = "immortal=1";
    max_fall = 0;
    max_breath = 0;
    set_hitbox(0.25, 0.6);
    properties.mesh = "wyrmhold_egg.b3d";
    properties.visual_size = {10, 10, 10};
    properties.textures = {image(element, color, "mesh_")};
    animations = kMoves;
  }

  // Saved with the entity, so an egg that was unloaded halfway goes on from there.
  double progress = saved(progress, "progress");             // seconds without a break
  std::string owner_name = saved(owner_name, "owner_name");  // who stood by last

  void step_func(double dtime, const MoveResult&) override {
    // Looks every ten seconds. Of several players within 6 nodes the last in the list is taken,
    // and with nobody near the earlier name stays.
    if (timer(10))
      for (const Player* const player : server->get_connected_players())
        if (distance(player->pos(), object.pos()) <= 6) owner_name = player->name();
    const Pos cell = round_pos(stand_pos);
    // Asked once per step and before `progress` changes, because for ice the answer depends on the
    // progress so far.
    const bool incubates = is_kept(cell);
    animate(incubates ? "wobble" : "rest");
    // One step outside its element starts it again from nothing.
    progress = incubates ? progress + dtime : 0;
    if (progress >= kHatchesAfter) hatch(cell);
  }

  /// Whoever wants it takes it.
  void on_rightclick(Actor& clicker) override {
    const ItemStack egg(node_name(element_, color_));
    // In creative mode the egg just vanishes. Otherwise it goes into the bag or, if there is no
    // room, is dropped; when even that fails the egg stays, so it isn't lost.
    if (!server->hooks.is_creative(clicker.name())) {
      Inventory* const bag = clicker.inventory();
      if (bag && bag->has_room("main", egg))
        bag->add("main", egg);
      else if (!server->objects.add_item(object.pos() + Vec3{0, 0.5, 0}, egg))
        return;
    }
    object.remove();
  }

 private:
  /// By fire; by ice that was water when it came.
  bool is_kept(Pos cell) {
    World& world = server->world;
    if (element_ == Element::fire) return world.in_group(cell, "fire");
    const std::string& ice = wyrmhold(*server).ice;
    // The first step in water freezes it and counts, so `progress` is above 0 when the next step
    // finds ice. Ice that was there before finds it at 0 and doesn't count.
    if (world.in_group(cell, "water")) return world.set_node(cell, ice);
    return progress > 0 && world.get_node(cell).name == ice;
  }

  void hatch(Pos cell) {
    // A hatchling starts on its first day at the smallest size. It gets an owner only if somebody
    // had stood by.
    Table memory{{"age", 1}, {"growth_scale", 0.03}};
    if (!owner_name.empty()) memory.set("owner", owner_name);
    const std::string kind = "wyrmhold:" + std::string(word(element_)) + "_dragon";
    const std::string data = serialize(Table{{"perm_data", std::move(memory)}, {"texture_no", color_}});
    // If the dragon can't be added, egg and node stay and the next step tries again, as the
    // progress isn't reset.
    if (!server->objects.add_entity(object.pos(), kind, data)) return;
    server->world.remove_node(cell);
    object.remove();
  }

  Element element_;
  int color_;  // from 1 on, as a dragon's `texture_no`
};

/// True: look again later.
bool wake(Server& server, Pos pos, Element element, int color) {
  // The nine piles are the three by three nodes right under the egg, and a single wrong one keeps
  // it asleep.
  const std::string_view pile = element == Element::fire ? "wyrmhold:bone_pile_scorched" : "wyrmhold:bone_pile_frozen";
  for (int x = -1; x <= 1; ++x)
    for (int z = -1; z <= 1; ++z)
      if (server.world.get_node(pos + Pos{x, -1, z}).name != pile) return true;
  // The node goes only once the entity is there, so a failure leaves the egg in place for the next
  // try.
  if (server.objects.add_entity(pos - Vec3{0, 0.49, 0}, entity_name(element, color))) server.world.remove_node(pos);
  return true;
}

void register_egg(Server& server, Element element, int color, const Translator& t) {
  const std::string name = node_name(element, color);
  ItemDef def{.description = t(correct_name(word(element)) + " Dragon Egg") + "\n" +
                             infotext(t(correct_name(colors(element)[size_t(color) - 1].name))),
              .inventory_image = image(element, color),
              .groups = element == Element::fire ? "cracky=3 level=1" : "cracky=1 level=3"};
  def.drawtype = DrawType::mesh;
  def.mesh = "wyrmhold_egg.obj";
  def.tiles = {image(element, color, "mesh_")};
  def.use_texture_alpha = "clip";
  def.paramtype = ParamType::light;
  def.sunlight_propagates = true;
  // Half a node wide and 0.6 high, from -0.5 to 0.1, the same size as the hitbox of the egg that
  // is awake.
  def.collision_box = def.selection_box = fixed_box({-0.25, -0.5, -0.25, 0.25, 0.1, 0.25});
  def.sounds = server.packages.get<default_::Default>().node_sound_stone_defaults({});
  // `wake` returns true, which runs the timer again, so the piles are looked at every six seconds
  // for as long as the node stands.
  def.on_construct = [&server](Pos pos) { server.world.timer(pos).start(6); };
  def.on_timer = [&server, element, color](Pos pos, double) { return wake(server, pos, element, color); };
  server.content.register_node(name, std::move(def));
  // One name serves twice: as a node it leads to the present egg node, as an entity it is the egg
  // that is awake.
  server.content.register_alias(entity_name(element, color), name);
  server.content.register_entity(entity_name(element, color), Egg(element, color));
}

}  // namespace

void register_eggs(Server& server) {
  const Translator t("wyrmhold");
  for (const Element element : {Element::fire, Element::ice})
    for (int color = 1; color <= int(colors(element).size()); ++color) register_egg(server, element, color, t);
}

}  // namespace wyrmhold
