// What lies over the view: hotbar, health, breath, what one looks at, chat, and what packages put there.
#include "engine/server/dropped_item.h"
#include "gunvale/gunvale.h"
#include "web/player/warnings.h"
#include "web/subject.h"

namespace web {
namespace {

constexpr double kGlance = 0.1;
constexpr size_t kMostLines = 100;  // of chat, which is as many as the page keeps

// One element as the page gets it. Waypoints carry a name and a position in the world, other
// elements a place on the screen with shift and alignment. Texts are translated here, so what
// huds_ keeps for comparison is what the player reads, not the package's own text.
json hud_news(const Viewer& viewer, const HudElement& hud) {
  const auto read = [&](const std::string& text) {
    return viewer.server.translations.translate(viewer.player.language, text);
  };
  // Only the lower 24 bits of the number are told as colour: 0xff336699 becomes 0x336699.
  json told{{"type", hud.type}, {"text", read(hud.text)}, {"colour", hud.number & 0xffffff},
            {"z", hud.z_index}, {"style", hud.style},     {"scale", {hud.scale_x, hud.scale_y}}};
  if (hud.type.ends_with("waypoint")) {
    told["name"] = read(hud.name);
    told["pos"] = rounded(hud.world_pos, 10);
  } else {
    told["at"] = {hud.position_x, hud.position_y};
    told["shift"] = {rounded(hud.offset_x, 10), rounded(hud.offset_y, 10)};
    told["align"] = {hud.alignment_x, hud.alignment_y};
  }
  return told;
}

// Gathers news for one player. Chat lines wait in lines_ and leave at the next show; the rest is
// looked at once in kGlance seconds, single values through told_ and the elements of packages
// through huds_, and leaves together in one message.
class Hud final : public Subject {
 public:
  void take(const Viewer& viewer, const json& said) override {
    Clients& clients = viewer.server.clients();
    // If a line is refused, the reason comes back to the sender as a line of his own chat.
    if (said.contains("chat"))
      if (const Taken taken = clients.chat(viewer.player, text(said, "chat")); !taken) lines_.push_back(taken.reason);
    if (said.contains("respawn") && viewer.player.dead) clients.submit(viewer.player, {{"respawn", "true"}});
    // After anything the player says, the next show looks at once instead of waiting for the rest
    // of the glance.
    glance_ = 0;
  }
  void chat(const Viewer& viewer, std::string_view line) override {
    if (lines_.size() == kMostLines) lines_.erase(0);
    lines_.push_back(viewer.server.translations.translate(viewer.player.language, line));
  }

  void show(const Viewer& viewer, double dtime) override {
    // This stands before the glance check so that chat isn't held back by it. The exchange leaves
    // an empty list, so a line is told once.
    if (!lines_.empty()) viewer.tell({{"chat", std::exchange(lines_, json::array())}});
    if ((glance_ -= dtime) > 0) return;
    glance_ = kGlance;
    const Player& player = viewer.player;
    json news = json::object();
    const auto tell = [&](const char* name, json now) { told_.tell(news, name, std::move(now)); };
    tell("hp", player.hp());
    tell("hp_max", player.properties().hp_max);
    tell("breath", player.breath);
    tell("breath_max", player.properties().breath_max);
    // 0.5005 of a day is minute 720.72 and is told as 720 / 1440 = 0.5, so the value changes only
    // once in a minute of game time.
    tell("time", std::floor(viewer.server.time_of_day() * 1440) / 1440);  // to the minute, as clocks show it
    tell("bar", hotbar(viewer));
    tell("what", looked_at(viewer));
    // A copy, because the health bar may be switched off below for the page without touching the
    // player's own flags.
    auto flags = player.hud_flags;
    if (!viewer.server.settings.get_bool("enable_damage", true)) flags["healthbar"] = false;  // nobody can be hurt
    tell("flags", flags);
    tell("spyglass", player.properties().zoom_fov > 0);
    // Either the text about his death or false, so the page reads both the state and the words
    // from one value.
    tell("dead", player.dead ? json(last_words(viewer.player)) : json(false));
    if (json huds = new_huds(viewer); !huds.empty()) news["huds"] = std::move(huds);
    if (json notices = take_warnings(viewer.player); !notices.empty()) news["notices"] = std::move(notices);
    if (!news.empty()) viewer.tell(news);
  }

 private:
  static json hotbar(const Viewer& viewer) {
    json bar = json::array();
    for (int slot = 1; slot <= viewer.player.hotbar_length; ++slot) {
      const ItemStack& stack = viewer.player.inventory()->get_stack("main", slot);
      // An empty slot is told as null rather than left out, so that the index stays the slot
      // number less one.
      bar.push_back(stack.empty() ? json() : stack_news(stack, name_of(viewer, stack)));
    }
    return bar;
  }
  static std::string name_of(const Viewer& viewer, const ItemStack& stack) {
    const std::string name = stack.short_description(viewer.server.content);
    const ItemDef* const def = stack.definition(viewer.server.content);
    const auto* const gun = def ? def->extensions.find<gunvale::GunState>() : nullptr;
    // A gun's item may stand for another one, whose name is shown instead. The call repeats itself
    // until an item names itself as its gun or is no gun.
    if (gun && gun->gun != stack.name()) return name_of(viewer, ItemStack(gun->gun));
    // A description equal to the item's name counts as none, and a plain form of the name is shown
    // untranslated.
    return name == stack.name() ? plain_name(name) : viewer.server.translations.translate(viewer.player.language, name);
  }
  /// What has no name of its own is called as what it gives: a torch on a wall.
  static std::string name_of(const Viewer& viewer, Pos node) {
    // The drop counts only if the node has no description and drops one plain, non-empty string;
    // otherwise the node's own name is used.
    const ItemDef* const def = viewer.server.world.def(node);
    const std::string* const drop = def && def->description.empty() ? std::get_if<std::string>(&def->drop) : nullptr;
    return name_of(viewer, ItemStack(drop && !drop->empty() ? *drop : viewer.server.world.get_node(node).name));
  }
  /// Its name, and what it says of itself.
  static json looked_at(const Viewer& viewer) {
    const Pointed at = viewer.server.pointed_by(viewer.player);
    const auto read = [&](const std::string& text) {
      return viewer.server.translations.translate(viewer.player.language, text);
    };
    if (at.is_object()) {
      // Without this a rider would read the name of his own mount whenever he looks down at it.
      // The empty result is null.
      if (at.ref == viewer.player.ref().parent()) return {};  // what carries him
      if (at.ref.is_player()) return {at.ref.player_name(), ""};
      const ObjectProperties& looks = at.ref.properties();
      // A dropped item is named after the stack it shows, not after the entity that all dropped
      // items share.
      const ItemStack lying = at.ref.entity_name() == DROPPED_ITEM ? ItemStack(looks.wield_item) : ItemStack();
      if (!lying.empty()) return {name_of(viewer, lying), ""};
      return {looks.nametag.empty() ? name_of(viewer, ItemStack(at.ref.entity_name())) : read(looks.nametag),
              read(looks.infotext)};
    }
    if (!at.is_node()) return {};
    const NodeMeta* const meta = viewer.server.world.find_meta(at.under);
    return {name_of(viewer, at.under), meta ? read(std::string(meta->get("infotext"))) : ""};
  }
  json new_huds(const Viewer& viewer) {
    json news = json::array();
    const std::map<int, HudElement>& huds = viewer.player.huds();
    // Elements that are gone are told as their id with null, and forgotten in the same pass, so
    // that an id used again later counts as new.
    std::erase_if(huds_, [&](const auto& known) {
      if (huds.contains(known.first)) return false;
      news.push_back({known.first, nullptr});
      return true;
    });
    for (const auto& [id, hud] : huds) {
      json now = hud_news(viewer, hud);
      // A new id gets null here, which differs from any element, so new and changed ones take the
      // same way. An element is told whole even if only its text changed.
      json& before = huds_[id];
      if (before != now) news.push_back({id, before = std::move(now)});
    }
    return news;
  }

  double glance_ = 0;
  json lines_ = json::array();  // of chat, still to be told
  Told told_;
  std::map<int, json> huds_;
};

}  // namespace

std::unique_ptr<Subject> see_hud(Shared&) { return std::make_unique<Hud>(); }

}  // namespace web
