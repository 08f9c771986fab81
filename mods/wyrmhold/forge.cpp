// Two forges that only a dragon's breath heats or cools. Each is the core of a building of dragonstone, six layers
// high.
#include "default/default.h"
#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

// Turns steel and a crucible into draconic steel, driven by breath and a node timer of one second.
// forge_on_breath finds the forge at a cell, and on_breath notes the breath in the node's metadata
// and starts the timer. Its ticks go to melt_and_cool in a fire forge and to cool_by_breath in an
// ice forge, which move the percentages and exchange the items. A Forge is a short-lived view, as
// all lasting state is in the metadata and slots. The plan of the building decides whether a
// breath counts and what a sneaking digger gets.
const Translator t("wyrmhold");

constexpr std::string_view kSteel = "default:steel_ingot", kEmpty = "wyrmhold:dragonstone_crucible",
                           kFull = "wyrmhold:dragonstone_crucible_full";

// ---- The building

/// Layers from below, the forge in the middle of the third: B a block, K a brick, O open; a blank may be anything.
constexpr std::string_view kPlan[][5] = {
    {"BOOOB", "OKKKO", "OKKKO", "OKKKO", "BOOOB"}, {"BKKKB", "KBBBK", "KBBBK", "KBBBK", "BKKKB"},
    {"BK KB", "KB BK", "     ", "KB BK", "BK KB"}, {"BKKKB", "KBBBK", "KBOBK", "KBBBK", "BKKKB"},
    {"     ", " BKB ", " KOK ", " BKB ", "     "}, {"     ", " BKB ", " KOK ", " BKB ", "     "}};

/// The cells of one kind in the building around a forge.
std::vector<Pos> cells(Pos forge, char kind) {
  // The plan is indexed by y, z and x, and taking 2 from each puts the forge at [2][2][2]. The O
  // in [4][2][2] is therefore the cell two above it.
  std::vector<Pos> found;
  for (int y = 0; y < int(std::size(kPlan)); ++y)
    for (int z = 0; z < 5; ++z)
      for (int x = 0; x < 5; ++x)
        if (kPlan[y][z][size_t(x)] == kind) found.push_back(forge + Pos{x - 2, y - 2, z - 2});
  return found;
}
std::string block_of(Element element) { return "wyrmhold:dragonstone_block_" + std::string(word(element)); }
std::string bricks_of(Element element) { return "wyrmhold:dragonstone_bricks_" + std::string(word(element)); }

bool is_complete(const World& world, Pos forge, Element element) {
  const auto all = [&](char kind, const std::string& name) {
    return std::ranges::all_of(cells(forge, kind), [&](Pos pos) { return world.get_node(pos).name == name; });
  };
  // Open cells may hold what can be walked through, such as a torch. Nothing is remembered: each
  // call reads the world again.
  return all('B', block_of(element)) && all('K', bricks_of(element)) &&
         std::ranges::none_of(cells(forge, 'O'), [&](Pos pos) { return velmora::is_walkable(world, pos); });
}

/// Hands out the whole building, if all of it is the player's to take and finds room.
void take_down(Server& server, Pos forge, Element element, Player& player) {
  const std::vector<Pos> blocks = cells(forge, 'B'), bricks = cells(forge, 'K');
  const ItemStack stacks[] = {{bricks_of(element), int(bricks.size())}, {block_of(element), int(blocks.size())}};
  // A trial on a copy: both stacks must fit together, and giving up leaves the real inventory as
  // it was.
  Inventory filled = *player.inventory();
  for (const ItemStack& stack : stacks)
    if (!filled.add("main", stack).empty()) return;
  // Every cell is asked about before the first is touched, so one protected corner saves the whole
  // building.
  for (const auto* const part : {&blocks, &bricks})
    for (const Pos pos : *part)
      if (server.hooks.refuses(pos, player.name())) return;

  for (const ItemStack& stack : stacks) player.inventory()->add("main", stack);
  for (const auto* const part : {&blocks, &bricks})
    for (const Pos pos : *part) {
      // Read before the removal, since node_dug needs to know what stood there.
      const Node old = server.world.get_node(pos);
      server.world.remove_node(pos);
      server.node_dug(pos, old, &player);
    }
  // A pass of its own, so that what rests on the building starts to fall after the last cell is
  // gone.
  for (const auto* const part : {&blocks, &bricks})
    for (const Pos pos : *part) server.fall_around(pos);
}

// ---- What it shows

std::string bar(const std::string& part, int percent, const char* turn) {
  // Lays the lower part of the full picture over the empty one and then turns both together. At 0
  // percent there is no overlay; at 40 it reads "^[lowpart:40:" and the name of the full picture.
  const std::string image = "wyrmhold_form_fire_" + part;
  return image + "empty.png" + (percent > 0 ? "^[lowpart:" + std::to_string(percent) + ":" + image + "full.png" : "") +
         turn;
}

void update_form(NodeMeta& meta, Element element) {
  const int melted = int(meta.get_int("melt_perc")), cooled = int(meta.get_int("cool_perc"));
  Form form;
  form.version(3).size(11, 10).background(0, 0, 11, 10, "wyrmhold_form_forge_bg.png");
  if (element == Element::fire)
    form.list("context", "input", 0.75, 1.5, 1, 1).image(2, 1.5, 2, 1, bar("", melted, "^[transformR270"));
  // The cooling runs through two pictures, one for each half: at 70 percent the first is full,
  // min(100, 140), and the second shows 40.
  form.list("context", "crucible", 4.25, 1.5, 1, 1)
      .image(5.5, 1.5, 2, 1, bar("elbow_up_", std::min(100, 2 * cooled), "^[transformR270"))
      .image(7.5, 1.5, 1, 2, bar("elbow_down_", std::clamp(2 * cooled - 100, 0, 100), "^[transformFY"))
      .list("context", "output", 7.5, 3.6, 1, 1)
      .list("current_player", "main", 0.625, 5, 8, 4)
      .listring("current_player", "main");
  if (element == Element::fire) form.listring("context", "input").listring("current_player", "main");
  for (const char* const slot : {"crucible", "output"})
    form.listring("context", slot).listring("current_player", "main");
  meta.set("form", form);
}

void puff(Server& server, Pos forge, const char* texture, std::optional<Animation2D> animation = {}) {
  const auto aside = [&] { return double(server.random(-3, 3)); };
  const Vec3 chimney = up(forge);
  server.particle_spawner({.amount = 6,
                           .time = 1,
                           .texture = texture,
                           .pos = {chimney, chimney},
                           .velocity = {{0, 2, 0}, {0, 3, 0}},
                           .acceleration = {{aside(), 2, aside()}, {aside(), 6, aside()}},
                           .min_life = 0.5,
                           .max_life = 1.5,
                           .min_size = 5,
                           .max_size = 8,
                           .animation = animation,
                           .glow = 16});
}
void smoke(Server& server, Pos forge) {
  puff(server, forge, "velmora_smoke_particle.png", Animation2D{.frame_width = 4, .frame_height = 4, .length = 1});
}

// ---- How it works

struct Forge {
  Server& server;
  Pos pos;
  Element element;
  // The order of the members matters: meta needs server and pos, and slots needs meta. As these
  // are references, the const methods below still change the node.
  NodeMeta& meta = server.world.meta(pos);
  Inventory& slots = meta.inventory();

  bool holds(const char* slot, std::string_view item) const { return slots.get_stack(slot, 1).name() == item; }
  std::string product() const { return "wyrmhold:draconic_steel_ingot_" + std::string(word(element)); }
  /// An ingot that waits is never replaced.
  bool has_room() const { return slots.has_room("output", product()); }
  void show() const { update_form(meta, element); }
  void start() const {
    // A running timer is left alone, so that breaths in quick succession don't start its second
    // over.
    if (NodeTimer timer = server.world.timer(pos); !timer.is_running()) timer.start(1);
  }

  void construct() const {
    // In an unfinished building the forge gets neither slots nor form, and finishing the walls
    // later doesn't bring them: it has to be placed again.
    if (!is_complete(server.world, pos, element)) return;
    if (element == Element::fire) slots.set_size("input", 1);
    slots.set_size("crucible", 1);
    slots.set_size("output", 1);
    show();
  }

  int allow_put(const std::string& slot, const ItemStack& stack, const Actor* player) const {
    // The result is how many items may go in. The output is filled by cool() alone.
    if (server.hooks.is_protected(pos, default_::name_of(player)) || slot == "output") return 0;
    if (element == Element::ice) return stack.count();
    // The name of the full crucible begins with that of the empty one, so the prefix lets both in.
    // Steel must match exactly.
    return (slot == "input" ? stack.name() == kSteel : stack.name().starts_with(kEmpty)) ? stack.count() : 0;
  }
  void on_put() const {
    // While a finished ingot waits, putting something in halts the work; a later breath can start
    // the timer again.
    if (!has_room()) return server.world.timer(pos).stop();
    show();
    // Cooling in a fire forge needs no breath, so a full crucible sets it going by itself.
    if (element == Element::fire && holds("crucible", kFull)) server.world.timer(pos).start(1);
  }
  void on_take() const {
    // This looks at what is left after the taking: one ingot out of 99 changes nothing, but
    // without a crucible all progress is lost.
    if (!holds("crucible", kEmpty) && !holds("crucible", kFull)) {
      meta.remove("melt_perc");
      meta.remove("cool_perc");
      server.world.timer(pos).stop();
    } else if (element == Element::fire && !holds("input", kSteel)) {
      meta.remove("melt_perc");
      // Without steel the melting is void, yet a crucible that is already cooling needs the timer
      // to go on.
      if (meta.get_int("cool_perc") == 0) server.world.timer(pos).stop();
    }
    show();
  }

  void on_breath(std::string_view dragon_id) const {
    if (!is_complete(server.world, pos, element)) return;
    // Fire needs steel and an empty crucible, ice a full one. Otherwise the breath just makes
    // smoke and isn't noted.
    if (element == Element::fire ? !holds("input", kSteel) || !holds("crucible", kEmpty) : !holds("crucible", kFull)) {
      show();
      return smoke(server, pos);
    }
    // Only ice stops here. A fire forge melts even while an ingot waits, and the full crucible
    // then stays hot until there is room.
    if (element == Element::ice && !has_room()) return;
    start();
    // In a fire forge this id is also the sign of a breath, and the next tick removes it. In an
    // ice forge it stays until cool() signs with it, and cooling_init is the sign.
    meta.set("dragon_id", dragon_id);
    if (element == Element::ice) meta.set("cooling_init", "true");
    puff(server, pos, element == Element::fire ? "fire_basic_flame.png" : "wyrmhold_ice_particle_1.png");
  }

  void melt(const std::string& dragon_id) const {
    const ItemStack batch(std::string(kSteel), server.content.find(kSteel)->stack_max);
    // A batch is a full stack of steel: if that is 99, 98 melt nothing, although the caller has
    // already set the percentage back to zero.
    if (!holds("crucible", kEmpty) || !slots.contains("input", batch)) return;
    slots.remove("input", batch);
    ItemStack full{kFull};
    // The id goes with the crucible, so it is still known after the crucible is taken out.
    full.meta().set("dragon_id", dragon_id);
    slots.set_stack("crucible", 1, full);
  }
  /// Fire-forged steel is the work of whoever melted it, ice-forged steel of whoever cooled it.
  void cool() const {
    if (!holds("crucible", kFull) || !has_room()) return;
    const Metadata& forged = element == Element::fire ? slots.get_stack("crucible", 1).meta() : meta;
    ItemStack ingot(product());
    // The signature must come before the crucible is replaced, because in a fire forge the id is
    // read from the full one.
    sign(server, ingot, forged.get("dragon_id"));
    slots.set_stack("crucible", 1, kEmpty);
    slots.add("output", std::move(ingot));
  }

  /// Each second. A breath lasts until the next one; without it what it did fades.
  bool melt_and_cool() const {
    const std::string dragon_id = meta.get("dragon_id");
    const bool breathed_at = !dragon_id.empty();
    const int before = int(meta.get_int("melt_perc"));
    int melted = before, cooled = int(meta.get_int("cool_perc"));
    // Taken before the melting, so a crucible that is filled in this tick begins to cool in the
    // next.
    bool cools = holds("crucible", kFull);
    // Reaching 100 and using it are separate ticks: twenty breaths fill the bar, the twenty-first
    // melts the batch and leaves 0 + 5 percent.
    if (melted >= 100 && breathed_at) {
      melted = 0;
      melt(dragon_id);
    }
    if (cooled >= 100) {
      cooled = 0;
      cool();
      // Asked again, because cool() has probably emptied the crucible, and an empty one must not
      // gain another 5.
      cools = holds("crucible", kFull);
    }
    melted = std::max(0, melted + (breathed_at ? 5 : -5));
    // Each noted breath counts for one tick.
    meta.remove("dragon_id");
    if (cools && has_room()) {
      smoke(server, pos);
      cooled += 5;
    }
    meta.set_int("melt_perc", melted);
    meta.set_int("cool_perc", cooled);
    show();
    // True keeps the timer running: for a breath, a full crucible or heat that still fades. Going
    // from 10 to 5 it runs on, from 5 to 0 it stops unless the crucible is full.
    return (melted > 0 && melted <= before) || holds("crucible", kFull) || breathed_at;
  }
  bool cool_by_breath() const {
    // Both are read first, so the tick that empties the crucible still returns true and the one
    // after it ends the timer.
    const bool full = holds("crucible", kFull), breathed_at = !meta.get("cooling_init").empty();
    int cooled = int(meta.get_int("cool_perc"));
    if (cooled >= 100) {
      cooled = 0;
      cool();
    }
    // Ten breaths give 50 percent, and four seconds without any take it down to 30.
    meta.set_int("cool_perc", std::max(0, cooled + (breathed_at ? 5 : -5)));
    meta.remove("cooling_init");
    show();
    return full;
  }
};

void register_forge(Server& server, Element element) {
  const std::string of(word(element)), name = "wyrmhold:draconic_forge_" + of;
  const std::string top = "wyrmhold_dragonstone_block_" + of + ".png";
  // Makes a new Forge for each call, because its references belong to one node.
  const auto at = [&server, element](Pos pos) { return Forge{server, pos, element}; };
  ItemDef def{.description = t(element == Element::fire ? "Fire Draconic Steel Forge" : "Ice Draconic Steel Forge"),
              .groups = "cracky=1 level=2"};
  def.tiles = {top, top, "wyrmhold_draconic_forge_" + of + ".png"};
  def.paramtype2 = ParamType2::facedir;
  def.place_param2 = 0;
  def.is_ground_content = false;
  def.sounds = server.packages.get<default_::Default>().node_sound_stone_defaults({});
  def.on_construct = [at](Pos pos) { at(pos).construct(); };
  def.on_timer = [at, element](Pos pos, double) {
    return element == Element::fire ? at(pos).melt_and_cool() : at(pos).cool_by_breath();
  };
  def.can_dig = [at](Pos pos, Actor*) {
    const Inventory& slots = at(pos).slots;
    // A forge without any slots passes too, so one placed in an unfinished building can be dug.
    return std::ranges::all_of(slots.lists(), [&](const std::string& slot) { return slots.is_empty(slot); });
  };
  def.on_dig = [&server, element](Pos pos, const Node& node, Actor* digger) {
    const bool complete = is_complete(server.world, pos, element);
    if (!server.default_dig(pos, node, digger)) return false;
    // The building comes down only after the forge itself was dug, and only for a player who
    // sneaks.
    if (Player* const player = as_player(digger); player && player->held.sneak && complete)
      take_down(server, pos, element, *player);
    return true;
  };
  def.allow_put = [at](Pos pos, const std::string& slot, int, const ItemStack& stack, Actor* player) {
    return at(pos).allow_put(slot, stack, player);
  };
  def.allow_take = [&server](Pos pos, const std::string&, int, const ItemStack& stack, Actor* player) {
    return server.hooks.is_protected(pos, default_::name_of(player)) ? 0 : stack.count();
  };
  // Moving between slots is refused altogether, as it would get past the rules of allow_put.
  def.allow_move = [](Pos, const std::string&, int, const std::string&, int, int, Actor*) { return 0; };
  def.on_put = [at](Pos pos, const std::string&, int, const ItemStack&, Actor*) { at(pos).on_put(); };
  def.on_take = [at](Pos pos, const std::string&, int, const ItemStack&, Actor*) { at(pos).on_take(); };
  server.content.register_node(name, std::move(def));
}

}  // namespace

// Does nothing where no forge stands. The dragon's element isn't compared here, and the id must
// not be empty, or a fire forge takes the breath for none.
void forge_on_breath(Server& server, Pos pos, std::string_view dragon_id) {
  for (const Element element : {Element::fire, Element::ice})
    if (server.world.get_node(pos).name == "wyrmhold:draconic_forge_" + std::string(word(element)))
      Forge{server, pos, element}.on_breath(dragon_id);
}

void register_forges(Server& server) {
  for (const Element element : {Element::fire, Element::ice}) register_forge(server, element);
}

}  // namespace wyrmhold
