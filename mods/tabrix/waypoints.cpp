// Waypoints: the page that lists them, their markers, and a small picture of the land around one.
#include "beds/beds.h"
#include "player_api/player_api.h"
#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

constexpr double kArea = 5.7;
// The land reaches 8 nodes to each side, 17 by 17 columns. The last number only stops further
// layers; one that is begun is finished, so there can be more pictures.
constexpr int kReach = 8, kDeepest = 7, kEnoughPictures = 1024;

struct Picture {
  double x, y, size;
  // Points into the map of Looks, whose entries don't move when others are added. The Looks must
  // outlive the pictures.
  const std::string* texture;
};

/// Nodes as they are drawn from the side, "" for what isn't.
class Looks {
 public:
  explicit Looks(const Content& content) : content_(content) {}
  // Works out each kind of node once. Undefined ones keep the empty texture they were entered
  // with, which callers skip. Plants show their inventory image or else their first tile.
  const std::pair<std::string, double>& of(ContentId id) {
    const auto [at, is_new] = known_.try_emplace(id);
    const ItemDef& def = content_.node(id);
    if (!is_new || id == kIgnore || !content_.traits(id).defined) return at->second;
    const bool plant = def.drawtype == DrawType::plantlike || def.drawtype == DrawType::plantlike_rooted ||
                       def.drawtype == DrawType::firelike;
    if (is_cube(def)) at->second = {cube_picture(def), 0.25};
    if (plant) at->second = {def.inventory_image, 0.2};
    if (plant && def.inventory_image.empty() && !def.tiles.empty()) at->second.first = def.tiles[0].name;
    return at->second;
  }

 private:
  const Content& content_;
  std::map<ContentId, std::pair<std::string, double>> known_{};
};

/// The land around a place, seen from above at a slant. Stored land is loaded, none is made.
void add_preview(Screen& screen, Vec3 place, double x, double y, Form& form) {
  const Pos middle = round_pos(place), reach{kReach, 0, kReach};
  const Pos min = down(middle - reach, kDeepest), max = up(middle + reach, 3);
  World& world = screen.server.world;
  // Has to come before the buffer is filled, or stored land that isn't loaded would be missing
  // from it.
  world.load_area(min, max);
  const VoxelBuffer land(world, min, max);
  Looks looks(screen.server.content);
  std::vector<std::vector<Picture>> layers;
  size_t count = 0;
  double highest = kReach;  // in the picture, whose y counts down
  // Rows go from far to near and from low to high, because later images cover earlier ones.
  const auto add_layer = [&](int lowest, int top) {
    std::vector<Picture>& pictures = layers.emplace_back();
    for (int dz = -kReach; dz <= kReach; ++dz)
      for (int dy = lowest; dy <= top; ++dy)
        for (int dx = -kReach; dx <= kReach; ++dx) {
          const auto& [texture, size] = looks.of(land.ids[land.index(middle + Pos{dx, dy, dz})]);
          if (texture.empty()) continue;
          // The middle node lies at 2, 1. A step along z goes right and down, one along x left and
          // down, and one up raises the picture by 0.125.
          pictures.push_back({2 + 0.125 * (dz - dx), 1 + 0.0625 * (dx + dz - 2 * dy), size, &texture});
          highest = std::min(highest, pictures.back().y);
        }
    count += pictures.size();
  };
  add_layer(-1, 3);
  // Deeper layers are added only while there is little to see. Flat ground fills one layer with 17
  // * 17 = 289 pictures, so it gets three more: 578, 867, 1156.
  for (int depth = 2; depth <= kDeepest && count < kEnoughPictures; ++depth) add_layer(-depth, -depth);
  if (count == 0) return;

  // Moves everything so that the highest picture starts 0.3 above y, however high the land is.
  const double shift = -0.3 - highest;
  // Deepest layer first, so that those above cover it.
  for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer)
    for (const Picture& picture : *layer)
      form.image(x + picture.x, y + picture.y + shift, picture.size, picture.size, *picture.texture);
  form.animated_image(2.75, y + shift + (layers.size() > 1 ? 0.95 : 0.45), 3 / 14.0, 0.3, "", "tabrix_flag_anim.png", 4,
                      150);
}

std::string hex(int color) {
  char text[8];
  // The mask keeps six digits, which with "#" and the final zero just fill the eight bytes.
  std::snprintf(text, sizeof text, "#%06x", unsigned(color) & 0xFFFFFF);
  return text;
}

struct Action {
  double x;
  const char *name, *icon, *hovered, *tooltip;
};

// `number` counts from 1 and becomes part of each button's name, as in "waypoint_3_hide", which
// waypoint_pressed() takes apart again.
void add_row(Screen& screen, const PlayerData& data, int number, bool may_teleport, double y, Form& form) {
  const auto& t = screen.t;
  const Waypoint& waypoint = data.waypoints[size_t(number) - 1];
  const std::string start = "waypoint_" + std::to_string(number) + '_';
  form.box(0, y, kArea, 0.6, "#bababa30,#bababa30,#bababa05,#bababa05")
      .style_type("label", {{"font", "bold"}, {"font_size", "17"}})
      .label(0.15, y + 0.33,
             colorize(hex(waypoint.color), snip(waypoint.name, 22, data.font_size).value_or(waypoint.name)));

  const auto light = [](const std::string& text) { return colorize("#dbeeff", text); };
  std::string tooltip = "Name: " + light(waypoint.name) + "\nPosition:";
  // "(1,2,3)" is shown as "1, 2, 3"; the first number follows the colon and gets no comma.
  for (const std::string& number : split(replace_all(replace_all(waypoint.pos, "(", ""), ")", ""), ','))
    tooltip += (tooltip.ends_with(':') ? " " : ", ") + light(number);
  if (may_teleport) {
    form.button(0, y, kArea - 2.1, 0.6, start + "teleport", "");
    tooltip += '\n' + colorize("#ff0", t("[Click to teleport]"));
  }
  add_area_tooltip(form, 0, y, kArea - 2.1, 0.65, tooltip);

  const bool seen = data.waypoint_see == number;
  const Action actions[] = {
      {kArea - 0.5, "delete", "trash", "trash_hover", "Remove waypoint"},
      {kArea - 1, "refresh", "refresh", "refresh_hover", "Change color"},
      {kArea - 1.5, "see", seen ? "search_hover" : "search", "search", "Preview the waypoint area"},
      {kArea - 2, "hide", waypoint.hide ? "nonvisible" : "visible", waypoint.hide ? "nonvisible" : "visible",
       waypoint.hide ? "Show waypoint" : "Hide waypoint"},
  };
  for (const Action& action : actions) {
    const std::string name = start + action.name;
    form.style(name, {{"fgimg", png(action.icon)}, {"fgimg_hovered", png(action.hovered)}, {"content_offset", "0"}})
        .image_button(action.x, y + 0.12, 0.35, 0.35, "", name);
    add_tooltip(form, name, t(action.tooltip));
  }
}

void add_preview_window(Screen& screen, const Waypoint& waypoint, double y, Form& form) {
  const auto pos = parse_pos(waypoint.pos);
  // Stored places may be unreadable or lie outside the world; then no window is drawn and no land
  // loaded.
  if (!pos || !player_api::in_world(*pos)) return;
  form.image(0.25, y - 3.5, 5, 4, png("bg_content"))
      .style("area_preview", {{"font_size", "16"}, {"textcolor", "#ddd"}})
      .button(0.25, y - 3.35, 5, 0.55, "area_preview", waypoint.name)
      .image_button(4.65, y - 3.25, 0.25, 0.25, png("cancel_hover") + "^[brighten", "close_preview");
  add_preview(screen, *pos, 0.6, y - 2.5, form);
}

}  // namespace

// Trimmed last, since the cut can leave a space at the end. The result may be empty, and callers
// have to provide for that.
std::string clean_name(const std::string& text) { return std::string(trim(cut_text(remove_controls(text), 64))); }

// Keeps the new marker's id in the waypoint. Hide a marker before showing it again, or the former
// id is lost and it can't be removed.
void show_marker(Player& player, Waypoint& waypoint) {
  const bool drawn = !waypoint.image.empty();
  waypoint.id = player.add_hud({.type = drawn ? "image_waypoint" : "waypoint",
                                .scale_x = 5,
                                .scale_y = 5,
                                .text = drawn ? waypoint.image : "m",
                                .name = waypoint.name,
                                .number = waypoint.color,
                                .world_pos = parse_pos(waypoint.pos).value_or(Vec3{}),
                                .z_index = -300});
}
void hide_marker(Player& player, Waypoint& waypoint) {
  // The id is set to 0 along with it, so hiding twice does no harm.
  if (waypoint.id) player.remove_hud(std::exchange(waypoint.id, 0));
}

bool teleport(Screen& screen, Player& player, std::string_view place) {
  const auto pos = parse_pos(place);
  if (!pos || !player_api::in_world(*pos) || player.dead) return false;
  // Whoever sleeps or rides has to be released before being moved.
  beds::set_free(screen.server, player);
  screen.sound(player, "tabrix_teleport", 0.8);
  // Speed can only be added to, so the opposite is added to bring the player to rest.
  player.add_velocity(-player.velocity());
  player.set_pos(*pos + Vec3{0, 0.25, 0});
  return true;
}

void add_waypoint_here(Screen& screen, Player& player, PlayerData& data, const std::string& name) {
  const auto refuse = [&](std::string_view why) {
    screen.sound(player, "tabrix_cannot", 0.8);
    screen.message(player, why);
  };
  if (int(data.waypoints.size()) >= kMostWaypoints)
    return refuse("Waypoints limit reached (" + std::to_string(kMostWaypoints) + ")");
  const Pos here = round_pos(player.pos());
  // Places are compared by node, not exactly, so two spots on the same node count as one.
  // Unreadable ones are passed over.
  for (const Waypoint& other : data.waypoints)
    if (const auto pos = parse_pos(other.pos); pos && round_pos(*pos) == here)
      return refuse(screen.t("You already have set a waypoint at this position"));
  Waypoint waypoint;
  waypoint.name = clean_name(name);
  if (waypoint.name.empty()) waypoint.name = "Waypoint";
  waypoint.pos = pos_text(player.pos(), 1);
  waypoint.color = int(screen.server.random(1, 0xFFFFFF));
  // Must come before the waypoint moves into the list, so that the marker's id goes with it.
  show_marker(player, waypoint);
  data.waypoints.push_back(std::move(waypoint));
  // Scrolls far down, as the new row is the last.
  data.scrbar_inv += 1000;
}

// Expects a field that starts with "waypoint_". From "waypoint_3_hide" it takes 3 and "hide";
// without a number of an existing waypoint, as in "waypoint_add", it returns false and changes
// nothing.
bool waypoint_pressed(Screen& screen, Player& player, PlayerData& data, std::string_view field) {
  field.remove_prefix(std::string_view("waypoint_").size());
  const size_t mark = std::min(field.find('_'), field.size());
  const double number = parse_number(field.substr(0, mark)).value_or(0);
  // Written as a negation so that NaN, for which both comparisons fail, is refused too.
  if (!(number >= 1 && number <= double(data.waypoints.size()))) return false;
  const int index = int(number);
  Waypoint& waypoint = data.waypoints[size_t(index) - 1];
  const std::string_view action = field.substr(std::min(mark + 1, field.size()));
  if (action == "see") {
    data.waypoint_see = data.waypoint_see == index ? 0 : index;
  } else if (action == "delete") {
    hide_marker(player, waypoint);
    // `waypoint` refers into this list and must not be used after this.
    data.waypoints.erase(data.waypoints.begin() + index - 1);
    if (data.waypoint_see == index) data.waypoint_see = 0;
    // Later waypoints move up by one: with the third on show, deleting the first makes it the
    // second.
    if (data.waypoint_see > index) --data.waypoint_see;
  } else if (action == "teleport") {
    const std::string name = waypoint.name;
    // The privilege is asked for again here, because the field can arrive without the button
    // having been drawn.
    if (screen.server.has_privilege(player.name(), "teleport") && teleport(screen, player, waypoint.pos))
      screen.message(player, screen.t("Teleported to: @1", name));
  } else if (action == "refresh") {
    waypoint.color = int(screen.server.random(1, 0xFFFFFF));
    // A hidden waypoint has no marker to recolour; it gets the new colour when it is shown again.
    if (HudElement* const marker = player.hud(waypoint.id)) marker->number = waypoint.color;
  } else if (action == "hide") {
    waypoint.hide = !waypoint.hide;
    waypoint.hide ? hide_marker(player, waypoint) : show_marker(player, waypoint);
  }
  return true;
}

void add_waypoints_page(Screen& screen, Player& player, PlayerData& data, Form& form, double y0) {
  const auto& t = screen.t;
  form.label(0, y0 + 0.85, t("New waypoint") + ":")
      .box(0, y0 + 1.1, 4.9, 0.6, "#bababa25")
      .field(0.1, y0 + 1.1, 4.8, 0.6, "waypoint_name", "", "")
      .field_close_on_enter("waypoint_name", false)
      .image_button(5.1, y0 + 1.15, 0.5, 0.5, "", "waypoint_add");
  add_tooltip(form, "waypoint_add", t("Add waypoint"));
  if (data.waypoints.empty()) return;
  const bool may_teleport = screen.server.has_privilege(player.name(), "teleport");
  for (int i = 1; i <= int(data.waypoints.size()); ++i)
    add_row(screen, data, i, may_teleport, y0 + 1.35 + 0.7 * i, form);
  // The number is checked against the list, as it may come from stored records.
  if (data.waypoint_see >= 1 && data.waypoint_see <= int(data.waypoints.size()))
    add_preview_window(screen, data.waypoints[size_t(data.waypoint_see) - 1], y0 + 1.35 + 0.7 * data.waypoint_see,
                       form);
  // The rows set a bold style for all labels that follow, so it is put back for the rest of the
  // form.
  form.style_type("label", {{"font", "normal"}, {"font_size", "16"}, {"textcolor", "#fff"}});
}

}  // namespace tabrix
