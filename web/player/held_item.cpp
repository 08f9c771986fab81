// What somebody sees in his own hand.
#include <algorithm>

#include "gunvale/gunvale.h"
#include "web/bodies/models.h"
#include "web/subject.h"

namespace web {
namespace {

constexpr double kGlance = 0.15;

// The name, number and light told last are kept here, so the page hears of the hand only when one
// of them changes.
class HeldItem final : public Subject {
 public:
  explicit HeldItem(Shared& shared) : models_(shared.models) {}

  void show(const Viewer& viewer, double dtime) override {
    // Since glance_ starts at 0, the first call gets through; later ones wait until kGlance
    // seconds have run off.
    if ((glance_ -= dtime) > 0) return;
    glance_ = kGlance;
    Player& player = viewer.player;
    const ItemStack held = player.wielded_item();
    const std::string& name = held.name();
    const int thing = name.empty() ? models_.of_arm() : models_.of_held(looks_of(held));
    const ItemDef* const def = viewer.server.content.find(name);
    const int around = light_around(viewer.server.world, player.eye_pos()), own = def ? def->light_source : 0;
    // Light is two halves of four bits, and the item's own light can raise only the upper one:
    // 0x3C around and an own 14 give 12 | 14 << 4 = 0xEC.
    const int light = (around & 15) | std::max(around >> 4, own) << 4;
    // The name counts too: two items may share a number and a light, and the page must still hear
    // which one it is.
    if (thing == thing_ && light == light_ && name == name_) return;
    thing_ = sent_.send(viewer, thing);
    light_ = light;
    name_ = name;

    const auto* const gun = def ? def->extensions.find<gunvale::GunState>() : nullptr;
    const bool shoots = gun || (def && def->kind == ItemKind::tool && def->range == 0);  // it reaches nothing by itself
    json holds{
        {"thing", thing}, {"light", light}, {"item", gun ? gun->gun : name}, {"aims", shoots}, {"bare", name.empty()}};
    // Only guns bring this key, so the page has to do without it for other things.
    if (gun) holds["loads"] = gun->loads;
    viewer.tell({{"holds", holds}});
  }

 private:
  Models& models_;
  SentModels sent_{models_};
  double glance_ = 0;
  int thing_ = -1, light_ = 0;  // as told last, as the name
  std::string name_;
};

}  // namespace

std::unique_ptr<Subject> see_held_item(Shared& shared) { return std::make_unique<HeldItem>(shared); }

}  // namespace web
