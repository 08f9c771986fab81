// Wallpaper, plaster and paint, and the tools for them.
#include <algorithm>

#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("modern");

// Compared with the names of held stacks and used for registering the lump, so they carry the full
// "furnex:" prefix.
constexpr const char *kBrush = "furnex:paint_brush", *kPlaster = "furnex:plaster_lump";

// name is at once the item, the texture and the cover_name of the laid picture; colorable says
// whether the brush may dye it on the wall.
struct Wallpaper {
  std::string_view name;
  bool colorable;
  std::string_view dyes;
};
constexpr Wallpaper kWallpapers[] = {
    {"white_wallpaper", true, "dye:white"},
    {"cyan_patterned_wallpaper", false, "dye:cyan dye:blue"},
    {"yellow_patterned_wallpaper", false, "dye:yellow dye:white"},
    {"white_patterned_wallpaper", true, "dye:white dye:grey"},
};

// Plaster isn't a row of kWallpapers, hence the test by name. An unknown cover takes no paint.
bool takes_paint(std::string_view cover) {
  return cover == "plaster" || std::any_of(std::begin(kWallpapers), std::end(kWallpapers),
                                           [&](const Wallpaper& row) { return row.name == cover && row.colorable; });
}

/// The stack right behind the wielded one, which the tool in the hand works with.
struct NextStack {
  // Copies the stack next to the wielded one. For a user without an inventory it stays empty, so
  // color() finds nothing and the callers turn back before take().
  explicit NextStack(Actor& user) : user(user), slot(user.wield_index() + 1) {
    if (user.inventory()) stack = user.inventory()->get_stack(user.wield_list(), slot);
  }
  // Changes the copy and writes it back to the slot. It needs an inventory and a stack already
  // checked by the caller.
  void take() {
    stack.take();
    user.inventory()->set_stack(user.wield_list(), slot, stack);
  }
  /// The palette index of a dye, or none.
  std::optional<int> color(const Content& content) const {
    if (stack.empty() || content.group(stack.name(), "dye") != 1) return {};
    // Looks for the group made of "color_" and a name from kColors; the first match wins. The
    // index serves both as an entry of kColors for covers and as the colour part of param2 for
    // nodes.
    for (int i = 0; i < int(std::size(kColors)); ++i)
      if (content.group(stack.name(), "color_" + std::string(kColors[size_t(i)])) == 1) return i;
    return {};
  }
  Actor& user;
  int slot;
  ItemStack stack;
};

/// A picture just in front of a node's face.
class Cover final : public Entity {
 public:
  // The collision box has no size, so nobody bumps into a cover; what can be pointed at is the
  // selection box, set on activation.
  Cover() {
    properties.collisionbox = {0, 0, 0, 0, 0, 0};
    properties.visual = "upright_sprite";
  }
  // The keys "cover_name" and "box" must match those lay() serializes, as this is how a new cover
  // learns what it is.
  std::string cover_name = saved(cover_name, "cover_name");
  std::vector<double> box = saved(box, "box");  // two corners, as turned
  std::string color = saved(color, "color");

  void on_activate(const std::string&, double) override {
    // A cover without a name or without six box numbers can't be drawn or pointed at properly, so
    // it removes itself.
    if (cover_name.empty() || box.size() != 6) return object.remove();
    // The corners were turned with the wall, after which the first may hold the larger numbers;
    // sorting restores lower and upper.
    properties.selectionbox = sorted_box({box[0], box[1], box[2]}, {box[3], box[4], box[5]});
    object.set_armor_groups("immortal=1");
    show();
  }

  // The brush is in the hand and the dye in the slot after it. Unlike a piece in paint(), a cover
  // may be dyed again, since the new colour just replaces the old. The dye is taken last, once
  // nothing can refuse any more.
  void on_rightclick(Actor& clicker) override {
    if (clicker.wielded_item().name() != kBrush || !takes_paint(cover_name)) return;
    NextStack dye(clicker);
    const auto index = dye.color(server->content);
    if (!index || server->hooks.refuses(round_pos(object.pos()), clicker.name())) return;
    color = kColors[size_t(*index)];
    show();
    dye.take();
  }

  /// Under the scraper's blow it comes off, and nothing is left of it.
  void scrape(Actor& puncher) {
    // Called for any punch by a player, so other tools end here and leave the cover alone.
    if (puncher.wielded_item().name() != "furnex:scraper") return;
    if (server->hooks.refuses(round_pos(object.pos()), puncher.name())) return;
    object.remove();
    wear_scraper(*server, puncher);
  }

 private:
  // With the colour red, plaster shows as furnex_plaster.png^[multiply:red; without a colour the
  // plain texture is used.
  void show() {
    const std::string texture = "furnex_" + cover_name + ".png";
    properties.textures = {color.empty() ? texture : texture + "^[multiply:" + color};
  }
};

/// Lays a cover on the pointed face and takes one of the stack; false when it may not lie there.
bool lay(Server& server, const std::string& name, Actor* placer, const Pointed& pointed, ItemStack& stack) {
  // The step from the free node into the one behind it: {0, -1, 0} when a floor is pointed at, and
  // y = 0 for walls.
  const Pos into = pointed.under - pointed.above;
  // Wallpaper lies on walls only, plaster on floors and ceilings too. A zero step gives no face to
  // lay on. The placer is tested first because the next line asks for its name.
  if (!placer || !pointed.is_node() || into == Pos{} || (into.y != 0 && name != "plaster")) return false;
  if (server.hooks.refuses(pointed.above, placer->name())) return false;
  std::vector<double> box = {-0.5, -0.05, -0.5, 0.5, 0.05, 0.5};  // on floors and ceilings
  if (into.y == 0) {
    // The upright box is 0.1 thick in z and gets turned to the wall's direction.
    const int turn = dir_facedir(into);
    const Vec3 a = turn_facedir(Vec3{-0.5, -0.5, -0.05}, turn), b = turn_facedir(Vec3{0.5, 0.5, 0.05}, turn);
    box = {a.x, a.y, a.z, b.x, b.y, b.z};
  }
  Table corners;
  for (const double side : box) corners.push_back(side);
  // The face is 0.5 away from the middle of the free node, so 0.49 puts the picture 0.01 in front
  // of it.
  ObjectRef cover = server.objects.add_entity(pointed.above + Vec3(into) * 0.49, "furnex:cover",
                                              serialize(Table{{"cover_name", name}, {"box", corners}}));
  // Nothing has been taken from the stack yet, so a cover that could not be created costs nothing.
  if (!cover) return false;
  // Floors and ceilings need the pitch to lay the upright picture flat; walls need the yaw.
  cover.set_rotation({dir_pitch(into), into.y == 0 ? dir_yaw(into) : 0, 0});
  stack.take();
  return true;
}

/// Only unpainted pieces take paint: the scraper comes first.
void paint(Server& server, Actor* user, const Pointed& pointed) {
  if (!user || !pointed.is_node()) return;
  const Pos pos = pointed.under;
  const Node node = server.world.get_node(pos);
  // May be null, and a node that is no furniture has no Piece; both end the work without using
  // dye.
  const ItemDef* const def = server.world.def(pos);
  const Piece* const piece = def ? def->extensions.find<Piece>() : nullptr;
  if (!piece || !piece->colorable) return;
  const int step = palette_step(def->paramtype2);
  NextStack dye(*user);
  const auto color = dye.color(server.content);
  // param2 holds the colour above the facing. With a step of 32, colour 2 on facing 3 gives 2 * 32
  // + 3 = 67, and 67 / 32 is no longer 0, so a second coat is refused.
  if (node.param2 / step != 0 || !color || server.hooks.refuses(pos, user->name())) return;
  server.world.swap_node(pos, Node{node.name, node.param1, uint8_t(*color * step + node.param2)});
  dye.take();
}

void register_tools(Server& server) {
  // on_place may be left out, as for the scraper, whose work is done by a punch on the cover.
  const auto tool = [&](const std::string& name, const char* hint, const Craft& craft,
                        Slot<std::optional<ItemStack>(ItemStack, Actor*, const Pointed&)> on_place = {}) {
    ItemDef def{.description = t(title_of(name) + hint), .inventory_image = "furnex_" + name + ".png"};
    if (on_place) def.on_place = std::move(on_place);
    server.content.register_tool("furnex:" + name, std::move(def));
    register_recipe(server, name, craft);
  };
  constexpr const char* kHint = " (see the guide paper on how to use)";
  tool("scraper", kHint, mix("steel_stripe plastic_strip"));
  tool("paint_brush", kHint, grid("default:stick wool_cloth steel_scissors", 1, "steel_scissors"),
       [&server](ItemStack, Actor* user, const Pointed& pointed) {
         paint(server, user, pointed);
         return std::optional<ItemStack>();
       });
  tool("spatula", kHint, mix("steel_stripe coarse_steel_sheet"),
       [&server](ItemStack, Actor* user, const Pointed& pointed) -> std::optional<ItemStack> {
         if (!user) return {};
         NextStack lumps(*user);
         // lay() takes from the stack it is given, so it gets a copy here; the real lumps lose one
         // through take(), and only after success.
         ItemStack used = lumps.stack;
         if (used.name() == kPlaster && lay(server, "plaster", user, pointed, used)) lumps.take();
         return {};
       });
}

}  // namespace

void register_coverings(Server& server) {
  for (const Wallpaper& row : kWallpapers) {
    const std::string name(row.name);
    server.content.register_craft_item(
        "furnex:" + name, {.description = t(title_of(name) + " (see the guide paper on how to use)"),
                           .inventory_image = "furnex_" + name + ".png",
                           .on_place = [&server, name](ItemStack stack, Actor* placer, const Pointed& pointed) {
                             // stack is this handler's own copy. lay() shrinks it on success, and
                             // it is returned either way, so a refused placing gives back the full
                             // stack.
                             lay(server, name, placer, pointed, stack);
                             return std::optional(stack);
                           }});
    // For the cyan wallpaper this reads "dye:cyan dye:blue default:paper paint_brush".
    const std::string cells = std::string(row.dyes) + " default:paper paint_brush";
    register_recipe(server, name, mix(cells, 1, "paint_brush"));
  }
  server.content.register_craft_item(kPlaster,
                                     {.description = t("Plaster Lump"), .inventory_image = "furnex_plaster_lump.png"});
  register_recipe(server, "plaster_lump", cooked("default:clay", 8));
  register_tools(server);

  EntityDef& cover = server.content.register_entity("furnex:cover", Cover());
  make_steadfast(cover);
  // Scraping is put in front of the former handler, which still runs for every punch. Shots are
  // left out, so a scraper in the hand doesn't count when the hit came from a distance. The cast
  // holds because this definition was registered with a Cover.
  cover.on_punch.wrap([](const auto& former, Entity& self, const Punch& punch) {
    if (Player* const player = punch.puncher.player(); player && !punch.shot) static_cast<Cover&>(self).scrape(*player);
    return former(self, punch);
  });
}

}  // namespace furnex
