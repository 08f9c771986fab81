// Aiming, clicking and digging: the player looks at the target first, and the click goes where the look points.
#include "app/clicks.h"

#include <algorithm>

#include "app/outcome.h"
#include "app/words.h"
#include "engine/server/clicks.h"
#include "engine/world/boxes.h"

namespace console {
namespace {

struct Target {
  std::optional<Pos> node{}, face{};
  ObjectRef object{};
  bool met_by(const Pointed& seen) const {
    if (!node) return seen.is_object() && seen.ref == object;
    return seen.is_node() && seen.under == *node && (!face || seen.above - seen.under == *face);
  }
  Vec3 pos() const { return node ? Vec3(*node) : object.pos(); }
};

std::string name_at(Console& c, Pos pos) { return std::string(c.server().world.get_node(pos).name); }
std::string pointed_text(Console& c, const Pointed& seen) {
  if (seen.type == Pointed::Type::nothing) return "nothing";
  if (seen.is_object()) return '#' + std::to_string(seen.ref.id()) + ' ' + object_name(seen.ref);
  return cell_text(seen.under) + ' ' + name_at(c, seen.under);
}

Target read_target(Console& c, Words& words) {
  Target target;
  if (words.next_is_object()) {
    target.object = words.object();
  } else {
    target.node = words.cell("the target");
    c.load(*target.node, *target.node);
    target.face = words.face();
  }
  words.end();
  return target;
}

/// The middles of the faces by which the target can be seen, those most turned to the eye first.
std::vector<Vec3> faces_to_look_at(Console& c, const Target& target, Vec3 eye) {
  std::vector<Box> boxes;
  if (target.node) {
    node_boxes(c.server().world, *target.node, c.server().world.cell(*target.node), BoxUse::selection, boxes);
    if (boxes.empty()) boxes.push_back(Box().at(*target.node));
  } else {
    const ObjectProperties& properties = target.object.properties();
    boxes.push_back(properties.selectionbox.value_or(properties.collisionbox).at(target.object.pos()));
  }
  std::vector<std::pair<double, Vec3>> middles;
  for (const Box& box : boxes)
    for (const Pos face : kFaces) {
      if (target.face && face != *target.face) continue;
      const Vec3 middle = (box.min() + box.max()) / 2, half = (box.max() - box.min()) / 2;
      const Vec3 point = middle + Vec3{half.x * face.x, half.y * face.y, half.z * face.z};
      middles.emplace_back(dot(normalize(eye - point), face), point);
    }
  std::stable_sort(middles.begin(), middles.end(), [](auto& a, auto& b) { return a.first > b.first; });
  std::vector<Vec3> points;
  for (const auto& [turned, point] : middles) points.push_back(point);
  return points;
}

/// Turns the look to the target, to a face that nothing hides if there is one. Answers what the look meets.
Pointed aim(Console& c, const Target& target) {
  Player& player = c.player();
  const std::vector<Vec3> points = faces_to_look_at(c, target, player.aim_pos());
  for (const Vec3 point : points) {
    look_at(c, point);
    const Pointed seen = c.server().pointed_by(player);
    if (target.met_by(seen)) return seen;
  }
  look_at(c, points.front());
  return c.server().pointed_by(player);
}

std::string no_target(Console& c, Pos pos) { return name_at(c, pos) + " can't be pointed at"; }

std::string out_of_reach(Console& c, const Target& target) {
  const Player& player = c.player();
  return "out of reach: " + number(distance(player.aim_pos(), target.pos()), 1) +
         " nodes away, with this in hand you reach " +
         number(reach_of(c.server().content, c.player().wielded_item()), 1) + "; `walk` brings you nearer";
}

/// Why the look at the target met something else, which the answer calls `seen_name`.
std::string what_hinders(Console& c, const Target& target, const Pointed& seen, std::string_view seen_name) {
  if (target.node && seen.is_node() && seen.under == *target.node) return "another face is in front";
  if (target.node && !points_at(c.server().content, c.player().wielded_item(), c.server().world.cell(*target.node).id))
    return no_target(c, *target.node) + "; aim at what stands beside it, like here+0,-1,1 +y for the ground";
  if (seen.type != Pointed::Type::nothing) return std::string(seen_name) + " stands in between";
  if (target.object && !target.object.properties().pointable)
    return std::string(target.object.entity_name()) + " can't be pointed at";
  return out_of_reach(c, target);
}

std::string click(Console& c, Words& words, Taken (Clients::*press)(Player&, const std::optional<Pointed>&),
                  Slot<std::optional<ItemStack>(ItemStack, Actor*, const Pointed&)> ItemDef::*anywhere) {
  Player& player = c.player();
  std::string note;
  if (words.more()) {
    const Target target = read_target(c, words);
    const Pointed seen = aim(c, target);
    if (!target.met_by(seen)) {
      // What the item does anywhere is done in that direction all the same.
      const ItemDef* const item = c.server().content.find(player.wielded_item().name());
      const std::string why = what_hinders(c, target, seen, "it");
      if (seen.type != Pointed::Type::nothing)
        note = "the click goes to " + pointed_text(c, seen) + ": " + why;
      else if (!item || !(item->*anywhere))
        throw Failure(why);
    }
  }
  const Pointed at = c.server().pointed_by(player);
  Outcome outcome(c, at);
  if (const Taken taken = (c.server().clients().*press)(player, {}); !taken) throw Failure(taken.reason);
  const bool is_left = anywhere == &ItemDef::on_use;
  const std::string came = outcome.text(is_left && at.is_node()     ? "Nothing happens; `dig` breaks things."
                                        : is_left && at.is_object() ? "You hit " + pointed_text(c, at) + '.'
                                                                    : "Nothing happens.",
                                        is_left ? "You use up " : "You give ");
  return came + (note.empty() || came.empty() ? "" : "\n") + note;
}

// ---- Digging

/// Whether a person who digs behind it would take it away without a thought: leaves and earth, no chest and no door.
bool in_the_way(Console& c, const Pointed& seen) {
  if (!seen.is_node()) return false;
  const ItemDef* const def = c.server().world.def(seen.under);
  return def && !def->on_rightclick && !std::as_const(c.server().world).find_meta(seen.under);
}

/// Holds the button; answers whether the node broke.
bool break_node(Console& c, Pos node) {
  Clients& clients = c.server().clients();
  Player& player = c.player();
  const Taken taken = clients.start_digging(player, node);
  if (!taken) throw Failure(taken.reason);
  if (!taken.reason.empty() && c.for_people()) c.notice(taken.reason);
  while (c.player_or_none() && clients.digging(player)) {
    c.step(0.1);
    if (c.interrupted && c.interrupted()) clients.stop_digging(player);
  }
  return c.player_or_none() && clients.dug(player);
}

/// Looks at a node. What stands in between is dug first when a person asks for it; a script is told.
void aim_through(Console& c, const Target& target) {
  constexpr int kMost = 10;
  for (int dug = 0;; ++dug) {
    const Pointed seen = aim(c, target);
    if (target.met_by(seen)) return;
    const std::string name = pointed_text(c, seen);
    // From its middle to a corner a node measures less than 0.9.
    const double reach = reach_of(c.server().content, c.player().wielded_item());
    if (distance(c.player().aim_pos(), target.pos()) > reach + 0.9) throw Failure(out_of_reach(c, target));
    if (!c.for_people() || dug == kMost || !in_the_way(c, seen) || !break_node(c, seen.under))
      throw Failure(what_hinders(c, target, seen, name));
    c.notice(name + " stood in between and is dug.");
  }
}

/// What the player aims at, else the ground, whatever lies on it.
Pos node_ahead(Console& c) {
  Player& player = c.player();
  const Pointed seen = c.server().pointed_by(player);
  if (seen.is_node()) return seen.under;
  look_at(c, player.pos() - Vec3{0, 1, 0});
  const Vec3 eye = player.aim_pos();
  const double reach = reach_of(c.server().content, player.wielded_item());
  for (const RayHit& hit : c.server().cast_ray(eye, eye - Vec3{0, reach, 0}, false)) return hit.pointed.under;
  throw Failure("you aim at no node; `dig POS` digs one, `map` and `point` help to find it");
}

}  // namespace

void look_at(Console& c, Vec3 pos) {
  Player& player = c.player();
  Vec3 eye = player.eye_pos();
  for (int i = 0; i < 100; ++i) {  // a rider's moves as he turns
    const Vec3 way = pos - eye;
    c.server().clients().look(player, dir_yaw(way), way == Vec3{} ? 0 : dir_pitch(way));
    eye = player.view_pos();
  }
}

/// What a client shows of the thing aimed at: a sign's text, how far a furnace is.
std::string infotext_of(Console& c, const Pointed& seen) {
  if (seen.is_object()) return c.plain(seen.ref.properties().infotext);
  const NodeMeta* const meta = std::as_const(c.server().world).find_meta(seen.under);
  return meta ? c.plain(meta->get("infotext")) : "";
}

std::string point(Console& c, Words& words) {
  words.end();
  const Pointed seen = c.server().pointed_by(c.player());
  std::string text = pointed_text(c, seen);
  if (seen.type == Pointed::Type::nothing) return text;
  for (const Face& face : kFaceWords)
    if (seen.is_node() && seen.above - seen.under == face.dir) (text += ' ') += face.word;
  text += ' ' + number(distance(c.player().aim_pos(), seen.point), 2);
  const std::string says = c.for_people() ? infotext_of(c, seen) : "";
  return says.empty() ? text : text + "\n" + says;
}

std::string left(Console& c, Words& words) { return click(c, words, &Clients::left_click, &ItemDef::on_use); }
std::string right(Console& c, Words& words) {
  return click(c, words, &Clients::right_click, &ItemDef::on_secondary_use);
}

std::string dig(Console& c, Words& words) {
  Target target;
  if (words.more()) {
    target.node = words.cell();
    words.end();
    c.load(*target.node, *target.node);
    if (!points_at(c.server().content, c.player().wielded_item(), c.server().world.cell(*target.node).id)) {
      if (c.for_people()) c.notice(no_target(c, *target.node));
      return "refused";
    }
    aim_through(c, target);
  } else {
    target.node = node_ahead(c);
  }

  const Outcome outcome(c);
  const double start = c.server().game_time();
  if (!break_node(c, *target.node)) return "refused";
  const std::string time = number(c.server().game_time() - start);
  if (!c.for_people()) return time;
  const std::string gained = outcome.gained();
  return "You get " + (gained.empty() ? "nothing" : gained) + ", after " + time + " s.";
}

}  // namespace console
