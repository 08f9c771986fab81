// How bodies are built out of boxes, and told to the page.
#include "web/bodies/models.h"

#include <algorithm>
#include <cmath>

#include "furnex/furnex.h"
#include "gunvale/gunvale.h"
#include "hamletry/hamletry.h"
#include "web/subject.h"
#include "wyrmhold/wyrmhold.h"

namespace web {
namespace {

// Turns objects, item looks and meshes into limbs made of flat quads and gives the finished models
// numbers. A Sculptor gathers the quads under its current limb. Models::numbered looks a string
// key up, builds what is missing, and keeps the packed message and the seat height side by side
// under one index, while -1 stands for an empty model. SentModels then passes a message to its
// page the first time that number is asked for. A key must therefore hold whatever changes the
// form, or two different bodies would share one model.
constexpr double kUnit = 512;
// Two bits for a corner: kLow is 5, a 1 in the first two corners and 0 in the others; kUnder is
// 170, a 2 in all four.
constexpr uint8_t kLow = 1 | 1 << 2, kUnder = 2 | 2 << 2 | 2 << 4 | 2 << 6;  // shadows at the lower corners, at all

void set(int16_t (&to)[3], Vec3 v) {
  // Lengths travel as 512ths, so 0.25 becomes 128. What lies beyond about 64 nodes is held at the
  // limit, as a plain cast could not carry it.
  for (int axis = 0; axis < 3; ++axis) to[axis] = int16_t(std::clamp(std::round(v[axis] * kUnit), -32767.0, 32767.0));
}

// Twelve bytes of head, then 28 for a limb, then the quads: two limbs put the first quad at byte
// 68. Values are copied as they lie in memory, so the layout of Quad and the order here are part
// of what the reader must know.
std::string packed(const Model& model, int number) {
  std::string message;
  const auto add = [&](const auto& value) { message.append(reinterpret_cast<const char*>(&value), sizeof value); };
  add(int32_t(Packet::model));
  add(int32_t(number));
  add(int32_t(model.size()));
  for (const Limb& part : model) {
    add(int32_t(part.parent));
    add(part.role);
    add(int32_t(part.quads.size()));
    for (int axis = 0; axis < 3; ++axis) add(float(part.pivot[axis]));
    add(float(part.phase));
  }
  for (const Limb& part : model)
    message.append(reinterpret_cast<const char*>(part.quads.data()), part.quads.size() * sizeof(Quad));
  return message;
}

// Needs a seat, exactly four legs and no wide wings. A person has a seat but two legs, and so
// gives 0.
double back_of(const Model& model) {
  const auto count = [&](Role role) { return std::ranges::count(model, role, &Limb::role); };
  const auto seat = std::ranges::find(model, Role::seat, &Limb::role);
  return seat != model.end() && count(Role::leg) == 4 && count(Role::wide_wing) == 0 ? seat->pivot.y : 0;
}

/// Adds what of a texture makes a difference to a body: neither its frames nor the shade over all of it, which follows
/// the light.
void add_looks(std::string& key, std::string_view texture) {
  texture = texture.substr(0, texture.find("^[verticalframe:"));
  // Cuts out the shade but keeps what follows its closing bracket:
  // "((a.png)^[multiply:#888)^b.png" leaves "((a.png)^b.png". Without a further bracket nothing is
  // added, and the min keeps substr from throwing on npos.
  const size_t shade = texture.find(")^[multiply:");
  (key += '|') += texture.substr(0, shade);
  if (shade != texture.npos) key += texture.substr(std::min(texture.find(')', shade + 1), texture.size()));
}

}  // namespace

// The first limb gets -1 whatever parent is passed, and has index 0, the default parent of later
// ones. Call this before adding any quad, since quads go to the limb at now_.
int Sculptor::part(Role role, Vec3 pivot, int parent, double phase) {
  model.push_back({.parent = model.empty() ? -1 : parent, .role = role, .pivot = pivot, .phase = phase});
  return now_ = int(model.size()) - 1;
}

Coat Sculptor::coat(std::string_view pattern, uint32_t color, uint32_t other) {
  return {.picture = pictures_.number(fmt::format("body:{}-{:06x}-{:06x}", pattern, color, other)),
          .is_shaded = pattern == "belly"};
}

void Sculptor::quad(Vec3 at, Vec3 right, Vec3 up, const uint8_t (&part)[4], Coat coat, uint8_t shadow) {
  Quad quad{
      .picture = coat.picture, .light = {255, 255, 255, 255}, .tint = coat.tint, .look = coat.look, .shadow = shadow};
  // Only the corner is told from the pivot; right and up are edges and stay the same wherever the
  // limb hangs.
  Limb& mine = model[size_t(now_)];
  set(quad.at, at - mine.pivot);
  set(quad.right, right);
  set(quad.up, up);
  std::ranges::copy(part, quad.part);
  mine.quads.push_back(quad);
}

void Sculptor::block(Vec3 middle, Vec3 x, Vec3 y, Vec3 z, Coat coat, bool whole) {
  // Turning x round leaves the same box, as it lies evenly about its middle.
  if (dot(cross(x, y), z) < 0) x = -x;  // or a mirrored one would be lit as seen from inside
  // In each row the cross product of right and up points against out, so all six faces wind the
  // same way.
  const struct {
    Vec3 out, right, up;
  } faces[] = {{x, z, y}, {-x, -z, y}, {y, z, -x}, {-y, z, x}, {z, -x, y}, {-z, x, y}};
  for (const auto& [out, right, up] : faces) {
    if (length(right) < 1e-3 || length(up) < 1e-3) continue;
    const auto points = [&](Vec3 edge) {
      // The share of the picture in 128ths, by sixteenths: with size_ 1 an edge of 0.3 gives 5
      // sixteenths, thus 40. It keeps the grain alike on small and large boxes, until an edge is
      // longer than the whole picture.
      return uint8_t(whole ? 128 : std::clamp(std::round(length(edge) / size_ * 16), 1.0, 16.0) * 8);
    };
    const double height = normalize(out).y;
    const uint8_t shadow = height < -0.7 ? kUnder : height < 0.7 ? kLow : 0;
    const Vec3 at = middle + (out - right - up) / 2;
    // The top face takes the picture's upper 40 of 128, the underside its lowest 16, and a side
    // the full height however low the box is, so that back and belly meet at the edges.
    if (coat.is_shaded)
      quad(at, right, up, {0, uint8_t(height > 0.7 ? 40 : 128), points(right), uint8_t(height < -0.7 ? 112 : 0)}, coat,
           shadow);
    else
      quad(at, right, up, {0, points(up), points(right), 0}, coat, shadow);
  }
}

void Sculptor::beam(Vec3 from, Vec3 to, double wide, double high, Coat coat) {
  const Vec3 along = to - from, ahead = normalize(along);
  // For a beam that is nearly upright the cross product shrinks to almost nothing and gives no
  // direction, so a fixed one is taken.
  const Vec3 aside = std::abs(ahead.y) > 0.999 ? Vec3{1, 0, 0} : normalize(cross({0, 1, 0}, ahead));
  block((from + to) / 2, aside * wide, cross(ahead, aside) * high, along, coat);
}

void Sculptor::sheet(Vec3 at, Vec3 right, Vec3 up, Coat coat) {
  quad(at, right, up, {0, 128, 128, 0}, coat, 0);
  // Starts at the other end with the picture turned round, so a spot shows the same bit of it from
  // both sides.
  quad(at + right, -right, up, {128, 128, 0, 0}, coat, 0);
}

double Models::back(const Object& object) {
  const int model = of(object);
  return model < 0 ? 0 : backs_[size_t(model)];
}

// An empty model is remembered too, so make runs once for a key. The words before the keys keep an
// item, the same item held and a mesh apart.
template <class Make>
int Models::numbered(std::string key, const Make& make) {
  const auto known = numbers_.find(key);
  if (known != numbers_.end()) return known->second;
  const Model model = make();
  const int number = model.empty() ? -1 : int(messages_.size());
  if (number >= 0) {
    messages_.push_back(packed(model, number));
    backs_.push_back(back_of(model));
  }
  numbers_.emplace(std::move(key), number);
  return number;
}

int SentModels::send(const Viewer& viewer, int number) {
  if (number < 0) return number;
  if (size_t(number) >= sent_.size()) sent_.resize(size_t(number) + 1);
  if (!sent_[size_t(number)]) viewer.send(models_.message(number), true);
  sent_[size_t(number)] = true;
  return number;
}

int Models::of_item(std::string_view looks) {
  return numbered("item " + std::string(looks), [&] { return sculpt_item(looks, content_, pictures_); });
}

int Models::of_held(std::string_view looks) {
  const ItemDef* const def = content_.find(looks.substr(0, looks.find('+')));
  if (!def || def->kind == ItemKind::tool) return of_item(looks);
  return numbered("held " + std::string(looks), [&] {
    constexpr double kSmaller = 0.6;
    constexpr int kWhole = 512, kGrip[] = {-160, -64, 0};  // 512ths: pictures are held by their left
    Model model = sculpt_item(looks, content_, pictures_);
    // A plain box has six quads; more than that, with a first one exactly a node wide, marks a
    // picture with thickness.
    const bool is_picture = !model.empty() && model[0].quads.size() > 6 && model[0].quads[0].right[0] == kWhole;
    if (!is_picture) return model;  // blocks and furniture are small as they are
    for (Limb& part : model)
      for (Quad& quad : part.quads)
        for (size_t i = 0; i < 3; ++i) {
          // Shrinks towards the grip, which stays where it is: -256 across becomes -160 - 57.6,
          // cut to -217.
          quad.at[i] = int16_t(kGrip[i] + (quad.at[i] - kGrip[i]) * kSmaller);
          quad.right[i] = int16_t(quad.right[i] * kSmaller);
          quad.up[i] = int16_t(quad.up[i] * kSmaller);
        }
    return model;
  });
}

int Models::of_arm() {
  return numbered("arm", [&] { return sculpt_arm(pictures_); });
}

int Models::of_mesh(const Object& own, const std::string& mesh, const std::string& texture) {
  if (shown(own).mesh == mesh) return of(own);
  return numbered("mesh " + mesh + '|' + texture, [&] {
    for (const EntityDef& entity : content_.entities())
      if (entity.example && entity.example->properties.mesh == mesh)
        if (const auto species = species_of(entity)) return sculpt_creature(*species, texture, pictures_);
    const ItemDef* found = nullptr;
    // The first item with this mesh will do until one turns up whose first tile begins the
    // texture; of several such the last wins.
    for (const ItemDef& item : content_.items())
      if (item.mesh == mesh && (!found || (!item.tiles.empty() && texture.starts_with(item.tiles[0].name))))
        found = &item;
    return found ? sculpt_piece(*found, pictures_) : Model();
  });
}

int Models::of(const Object& object) {
  const ObjectProperties& is = shown(object);
  if (is.visual == "wielditem" || is.visual == "item" || is.visual == "node") {
    const std::string& item = !is.wield_item.empty() || is.textures.empty() ? is.wield_item : is.textures[0];
    if (gunvale::is_shot(object) && item.ends_with("_visual"))
      return numbered("streak " + item, [&] { return sculpt_streak(item, pictures_); });
    return of_item(looks_of(item));
  }
  std::string key = object.player ? "player" : object.def().name;
  for (const std::string_view texture : is.textures) add_looks(key, texture);
  key += '|' + is.mesh;
  constexpr int kAlike = 420;  // villagers until two are alike
  const auto* const villager = dynamic_cast<const hamletry::Villager*>(object.entity.get());
  // Numbers 1 and 421 share a body, and 420 gives 0, which adds nothing to the key.
  const int one = villager ? villager->manufacturing_number % kAlike : 0;
  if (one > 0) key += fmt::format("|{}", one);
  // Parts of one definition may end at different depths, and would otherwise share the first one's
  // model.
  if (furnex::is_part(object) && is.selectionbox) key += fmt::format("|{:.3f}", front_of(object));
  return numbered(std::move(key), [&] {
    const auto species = object.player ? find_species("player") : species_of(object.def());
    return species ? sculpt_creature(one_of(*species, one), is.textures.empty() ? "" : is.textures[0], pictures_)
                   : sculpt_thing(object, content_, pictures_);
  });
}

}  // namespace web
