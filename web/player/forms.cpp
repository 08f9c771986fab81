// Forms: the one that a player has open, what lies in its lists, and what he does there.
#include <algorithm>

#include "web/bodies/models.h"
#include "web/subject.h"

namespace web {
namespace {

constexpr double kGlance = 0.1;
constexpr std::string_view kInBook = "_libri_img_";
constexpr int kMostCrafts = 99;   // by one click
constexpr int kMostRefusals = 3;  // the server may only have been busy

struct Place {
  std::string location, list;
  int slot = 1;
};
/// As the page writes it: location, list, slot.
std::optional<Place> place_of(const json& said, const char* key) {
  const auto at = said.find(key);
  if (at == said.end() || !at->is_array() || at->size() < 2 || !(*at)[0].is_string() || !(*at)[1].is_string())
    return {};
  Place place{(*at)[0], (*at)[1]};
  if (at->size() > 2 && (*at)[2].is_number()) place.slot = int(std::clamp((*at)[2].get<double>(), 0.0, 65535.0));
  return place;
}

/// Most forms know of eight slots in a row. Whoever carries more sees them all, in the same room.
void show_all_carried(std::vector<FormElement>& elements, int slots) {
  constexpr int kUsual = 8;
  if (slots <= kUsual) return;
  std::erase_if(elements, [](const FormElement& element) {  // what lies behind each of the eight
    return element.type == "image" && element.args.size() > 2 && element.args[2] == "gui_hb_bg.png";
  });
  for (auto& [type, args, parts] : elements) {
    if (type != "list" || args.size() < 4 || args[0] != "current_player" || args[1] != "main") continue;
    if (parts[3][0] != std::to_string(kUsual)) continue;
    const double start = args.size() > 4 ? parse_number(args[4]).value_or(0) : 0;
    parts.resize(4);
    parts[3][0] = std::to_string(slots);
    parts.push_back({number_text(start * slots / kUsual)});
    parts.push_back({std::to_string(kUsual)});
  }
}

class Forms final : public Subject {
 public:
  explicit Forms(Models& models) : models_(models) {}

  void take(const Viewer& viewer, const json& said) override {
    glance_ = 0;
    if (said.contains("inventory")) asked_ = true;
    // What was meant for another form than the one that is open now comes too late.
    const auto form = said.find("form");
    if (form == said.end() || !is_shown_ || *form != viewer.server.clients().form_name(viewer.player)) {
      answer(said, false);
      return;
    }
    if (said.contains("close")) {
      viewer.server.clients().close(viewer.player);
      asked_ = false;
    }
    if (const auto fields = said.find("submit"); fields != said.end() && fields->is_object()) {
      if (fields->contains("quit")) asked_ = false;
      const auto drawn = said.find("drawn");
      const bool is_fresh = drawn == said.end() || *drawn == json(drawn_);
      answers_ = true;
      if (Taken taken = viewer.server.clients().submit(viewer.player, fields_of(*fields)); !taken && is_fresh)
        refusal_ = std::move(taken.reason);
    }
    const auto from = place_of(said, "from"), to = place_of(said, "to");
    if (!from) return;
    const int wanted = int(std::clamp(number(said, "count", 1), 0.0, 65535.0));
    const bool moved = said.contains("gather")  ? gather(viewer, *from)
                       : said.contains("toss")  ? toss(viewer, *from, wanted)
                       : !to                    ? false
                       : said.contains("shift") ? shift(viewer, *from, *to)
                                                : move(viewer, *from, *to, wanted) == Move::done;
    answer(said, moved);
  }

  void show(const Viewer& viewer, double dtime) override {
    if ((glance_ -= dtime) > 0) return;
    glance_ = kGlance;
    Clients& clients = viewer.server.clients();
    if (clients.form_open(viewer.player)) asked_ = false;
    json news = json::object();
    ShownForm form;
    // Whoever has died reads that on the glass.
    if (clients.form_open(viewer.player) || asked_) form = clients.form(viewer.player);
    const bool is_shown = !form.text.empty() && form.name != "engine:death";
    if (!is_shown) {
      if (is_shown_ || asked_) news["form"] = nullptr;
      asked_ = false;
      lists_.clear();
    } else if (!is_shown_ || form.name != form_.name || form.text != form_.text) {
      if (!is_shown_ || form.name != form_.name) lists_.clear();
      const int look = models_.of(*viewer.player.ref().record());
      if (form.name.empty() && form.text == bag_.text && look == bag_.look) {
        news["form"] = {{"name", ""}, {"again", true}};
        look_into(bag_.lists);
      } else {
        std::vector<FormElement> elements = parse_form(form.text);
        show_all_carried(elements, viewer.player.hotbar_length);
        const std::vector<ListAddress> lists = form_lists(elements);
        news["form"] = drawn(viewer, form.name, elements);
        look_into(lists);
        if (form.name.empty()) bag_ = {form.text, look, lists};
      }
      news["form"]["drawn"] = ++drawn_;
      if (answers_) news["form"]["answers"] = true;
    }
    // An answer to what has changed by then came too late.
    if (std::string why = std::exchange(refusal_, {}); !why.empty() && is_shown && form.text == form_.text)
      news["notices"] = {"That can't be done: " + why};
    answers_ = false;
    is_shown_ = is_shown;
    form_ = std::move(form);
    if (json lists = new_items(viewer); !lists.empty()) news["lists"] = std::move(lists);
    if (!moved_.empty()) news["drags"] = std::exchange(moved_, json::array());
    if (!news.empty()) viewer.tell(news);
  }

 private:
  /// To a drag, by the number that the page gave it.
  void answer(const json& said, bool moved) {
    if (const auto n = said.find("n"); n != said.end() && n->is_number()) moved_.push_back({*n, moved});
  }
  struct List {
    ListAddress at;
    const Inventory* inventory = nullptr;  // only to tell whether it is still the same
    uint32_t revision = 0;
    int size = -1;
    bool is_allowed = false;
    int refusals = 0;
    std::vector<ItemStack> told{};
  };

  static std::string description(const Viewer& viewer, const ItemStack& stack) {
    return viewer.server.translations.translate(viewer.player.language, stack.description(viewer.server.content));
  }

  /// The number of what a model shows; the page knows it by then. -1: nothing.
  int told_body(const Viewer& viewer, const std::string& mesh, const std::string& texture) {
    return sent_.send(viewer, models_.of_mesh(*viewer.player.ref().record(), mesh, texture));
  }

  /// All that the page needs to draw it.
  json drawn(const Viewer& viewer, const std::string& name, const std::vector<FormElement>& elements) {
    json form = form_news(name, elements);
    for (const auto& [type, args, parts] : elements) {
      if (type.starts_with("item_image") && args.size() > 2)
        form["items"][args[2]] = description(viewer, ItemStack(args[2]));
      if (type == "model" && args.size() > 4 && !parts[4].empty())
        form["bodies"][args[3] + args[4]] = told_body(viewer, args[3], parts[4][0]);
      // Creatures in books move as well.
      if (type == "image" && args.size() > 2 && args[2].find(kInBook) != std::string::npos)
        form["bodies"][args[2]] =
            told_body(viewer, replace_all(replace_all(args[2], kInBook, "_"), ".png", ".b3d"), "");
    }
    return form;
  }
  void look_into(const std::vector<ListAddress>& shown) {
    std::erase_if(lists_, [](const List& list) { return !list.inventory; });
    for (const ListAddress& at : shown)
      if (std::ranges::none_of(
              lists_, [&](const List& list) { return list.at.location == at.location && list.at.list == at.list; }))
        lists_.push_back({.at = at});
  }

  /// What has changed: for each list its location, name and size, then number and stack of the changed slots.
  json new_items(const Viewer& viewer) {
    json news = json::array();
    for (List& list : lists_) {
      const auto address = viewer.server.parse_address(list.at.location, &viewer.player, form_.node);
      const Inventory* inventory = address ? viewer.server.inventory(*address) : nullptr;
      if (inventory && inventory == list.inventory && inventory->revision() == list.revision) continue;
      if (!inventory || !inventory->has_list(list.at.list) || !may_see(viewer, list, *address, *inventory)) continue;
      list.inventory = inventory;
      list.revision = inventory->revision();
      const std::vector<ItemStack>& now = inventory->get_list(list.at.list);
      json changed{list.at.location, list.at.list, now.size()};
      list.told.resize(now.size());
      for (size_t i = 0; i < now.size(); ++i) {
        if (now[i] == list.told[i]) continue;
        list.told[i] = now[i];
        changed.push_back({i + 1, now[i].empty() ? json() : stack_news(now[i], description(viewer, now[i]))});
      }
      if (changed.size() > 3 || list.size != int(now.size())) news.push_back(std::move(changed));
      list.size = int(now.size());
    }
    return news;
  }

  /// Whoever may use a list may put one of its items where it lies.
  static bool may_see(const Viewer& viewer, List& list, const InventoryAddress& address, const Inventory& inventory) {
    if (address.kind == InventoryAddress::Kind::player) return address.name == viewer.player.name();
    if (inventory.is_empty(list.at.list)) return true;
    if (list.inventory == &inventory && list.is_allowed) return true;
    if (list.refusals == kMostRefusals) return false;
    Place place{list.at.location, list.at.list};
    while (inventory.get_stack(place.list, place.slot).empty()) ++place.slot;
    list.is_allowed = move(viewer, place, place, 1) != Move::refused;
    list.refusals += !list.is_allowed;
    return list.is_allowed;
  }

  enum class Move { done, none, refused };
  static Move move(const Viewer& viewer, const Place& from, const Place& to, int count) {
    const Taken taken = viewer.server.clients().move_items(viewer.player, from.location, from.list, from.slot,
                                                           to.location, to.list, to.slot, count);
    return !taken ? Move::refused : taken.reason.empty() ? Move::done : Move::none;
  }
  ItemStack stack(const Viewer& viewer, const Place& place) const {
    const auto address = viewer.server.parse_address(place.location, &viewer.player, form_.node);
    const Inventory* const inventory = address ? viewer.server.inventory(*address) : nullptr;
    return inventory ? inventory->get_stack(place.list, place.slot) : ItemStack();
  }
  int size(const Viewer& viewer, const Place& place) const {
    const auto address = viewer.server.parse_address(place.location, &viewer.player, form_.node);
    const Inventory* const inventory = address ? viewer.server.inventory(*address) : nullptr;
    return inventory ? inventory->size(place.list) : 0;
  }

  /// To the ground before him: what he carries himself, as if he held it.
  static bool toss(const Viewer& viewer, const Place& from, int count) {
    Player& player = viewer.player;
    if (from.location != "current_player" || from.list != "main") return false;
    const int held = std::exchange(player.wield_slot, from.slot);
    const bool is_gone = bool(viewer.server.clients().drop(player, count));
    player.wield_slot = held;
    return is_gone;
  }

  /// Onto like stacks of another list, then into its free slots. What is crafted is made as long as the grid lasts.
  bool shift(const Viewer& viewer, const Place& from, Place to) const {
    const ItemStack what = stack(viewer, from);
    int crafts = from.list == "craftpreview" ? kMostCrafts : 0;
    bool moved = false;
    for (const bool onto_like : {true, false})
      for (to.slot = 1; to.slot <= size(viewer, to); ++to.slot)
        while (true) {
          const ItemStack left = stack(viewer, from), there = stack(viewer, to);
          if (left.empty() || !left.merges_with(what)) return moved;
          const bool is_like = !there.empty() && there.merges_with(what) && there.free_space(viewer.server.content) > 0;
          if (onto_like ? !is_like : !there.empty() && !(crafts && is_like)) break;
          const Move done = move(viewer, from, to, left.count());
          if (done == Move::refused) return moved;
          if (done == Move::none) break;
          moved = true;
          if (crafts ? --crafts == 0 : stack(viewer, from) == left) return true;  // an endless source gives one stack
        }
    return moved;
  }
  /// Like stacks of the lists beside it come to this one. What can be crafted is, as often as the grid lasts.
  bool gather(const Viewer& viewer, const Place& to) const {
    if (to.list == "craftpreview") return shift(viewer, to, {to.location, "main"});
    bool moved = false;
    for (const List& list : lists_) {
      if (list.at.location != to.location || list.at.list.starts_with("craft")) continue;
      Place from{list.at.location, list.at.list};
      for (; from.slot <= size(viewer, from); ++from.slot) {
        const ItemStack there = stack(viewer, to), other = stack(viewer, from);
        if (there.empty() || there.free_space(viewer.server.content) == 0) return moved;
        if ((from.list == to.list && from.slot == to.slot) || other.empty() || !other.merges_with(there)) continue;
        const Move done = move(viewer, from, to, other.count());
        if (done == Move::refused) return moved;
        moved = moved || done == Move::done;
      }
    }
    return moved;
  }

  Models& models_;
  SentModels sent_{models_};
  double glance_ = 0;
  bool asked_ = false;    // the inventory form, by its key
  bool is_shown_ = true;  // a page that comes back may still show one
  ShownForm form_;        // as told last
  int drawn_ = 0;         // how often; who answers an older one hears of no mistake
  bool answers_ = false;  // what comes next, to what was filled in
  std::string refusal_;   // of that
  /// The inventory's form is opened again and again. The page keeps it, as long as it and the player's body stay alike.
  struct Bag {
    std::string text;
    int look = -1;
    std::vector<ListAddress> lists;
  } bag_;
  std::vector<List> lists_;
  json moved_ = json::array();  // answers to drags: the page's number, and whether anything moved
};

}  // namespace

json form_news(const std::string& name, const std::vector<FormElement>& elements) {
  json told = json::array();
  for (const FormElement& element : elements) {
    told.push_back({element.type});
    for (const auto& arg : element.lists) told.back().push_back(arg);
  }
  return {{"name", name}, {"elements", std::move(told)}, {"items", json::object()}, {"bodies", json::object()}};
}
Fields fields_of(const json& said) {
  Fields fields;
  for (const auto& [name, value] : said.items())
    if (value.is_string()) fields[name] = value.get<std::string>();
  return fields;
}

std::unique_ptr<Subject> forms(Shared& shared) { return std::make_unique<Forms>(shared.models); }

}  // namespace web
