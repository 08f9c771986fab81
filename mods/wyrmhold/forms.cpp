// What an owner sees of a creature, and how it gets its orders, name and colours.
#include <algorithm>
#include <cmath>

#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

// answer() tells by these names which form was sent back, so a form shown under another name would
// go unanswered.
constexpr const char *kDragonForm = "wyrmhold:dragon_forms", *kWyvernForm = "wyrmhold:wyvern_forms",
                     *kNameForm = "wyrmhold:set_name", *kColorForm = "wyrmhold:customize";

/// On a player: the creature whose form he has open.
struct FormOf {
  // A reference and no pointer, because the creature may be gone by the time the form is answered;
  // answer() tests it before use.
  ObjectRef creature;
};

// The dropdown shows the title and sends it back; the value is what the creature keeps. paint()
// goes from one to the other.
struct Choice {
  std::string_view title, value;
};
struct Choices {
  std::string_view field, label;
  std::vector<Choice> fire, ice;
  const std::vector<Choice>& of(Element element) const { return element == Element::fire ? fire : ice; }
};
const Choices kWings{"drp_wing",
                     "Wing Color",
                     {{"Orange", "#d92e00"}, {"Purple", "#a724ff"}, {"Red", "#d20000"}, {"Yellow", "#edad00"}},
                     {{"Dark Blue", "#07084f"}, {"Purple", "#a724ff"}}};
const Choices kEyes{"drp_eyes",
                    "Eye Color",
                    {{"Orange", "orange"}, {"Red", "red"}, {"Green", "green"}},
                    {{"Blue", "blue"}, {"Purple", "purple"}}};
// These values have to stay single digits: paint() reads just the first character, so "4" becomes
// texture number 4.
const Choices kBodies{"drp_body",
                      "Body Color",
                      {{"Black", "1"}, {"Bronze", "2"}, {"Green", "3"}, {"Red", "4"}, {"Gold", "5"}},
                      {{"Light Blue", "1"}, {"Sapphire", "2"}, {"Slate", "3"}, {"White", "4"}, {"Silver", "5"}}};

// Shows the creature standing: the frames of its "stand" animation are joined to a range, 1 and 59
// giving "1,59", so self.animations has to contain one of that name. Without textures a blank
// picture is used.
void add_view(Form& form, const Creature& self, double x, double y, double w, double h) {
  const auto stand = std::ranges::find(self.animations, std::string_view("stand"), &velmora::Animation::name);
  const std::string frames = number_text(stand->from) + "," + number_text(stand->to);
  const auto& textures = self.properties.textures;
  form.model(x, y, w, h, "mob_mesh", self.properties.mesh, {textures.empty() ? "blank.png" : textures[0]}, -10, -130,
             false, false, frames, 15);
}

// Sends the main form of a dragon or a wyvern. The fields that come back don't name the creature,
// so it is first noted in the player's FormOf, where answer() finds it.
void show(Creature& self, Player& player) {
  // Null for a wyvern, which then gets no gender, age, fourth gauge or Customize button.
  const auto* const dragon = dynamic_cast<const Dragon*>(&self);
  player.extensions.get<FormOf>().creature = self.object;
  std::string title = correct_name(self.object.entity_name());
  if (dragon) title += " (" + correct_name(dragon->gender) + ")";
  Form form;
  form.version(4).size(16, 10).bgcolor("#000000", "false").background(0, 0, 16, 10, "wyrmhold_forms_bg_b.png");
  form.label(6.5, 0.5, title);
  if (dragon) form.label(6.5, 1, number_text(std::floor(dragon->age)) + " Days Old");
  add_view(form, self, 3, 1.75, 10, 6.5);

  for (size_t i = 0; i < (dragon ? 4 : 3); ++i) form.image(1, 1.5 + 2 * double(i), 1, 1, gauge(self, kGauges[i]));

  const auto button = [&](double y, const char* name, const std::string& image, const std::string& tooltip) {
    form.image_button(13.25, y, 1.9, 1.9, "wyrmhold_forms_" + image + ".png", name, "", false, false);
    form.tooltip(name, tooltip);
  };
  button(1.5, "btn_dragon_fly", self.fly_allowed ? "flight_allowed" : "flight_disallowed",
         self.fly_allowed ? "Flight Allowed" : "Flight Not Allowed");
  // The order is part of the picture's name, so a new one needs its own texture: "stay" wants
  // wyrmhold_forms_dragon_stay.png. The same goes for the stance.
  button(4, "btn_dragon_order", "dragon_" + self.order, correct_name(self.order));
  button(6.5, "btn_dragon_stance", "dragon_" + self.stance, correct_name(self.stance));
  form.button(6.25, 8.75, 3.5, 0.8, "btn_dragon_name", self.nametag.empty() ? "Set Name" : self.nametag);
  // The privilege is asked of the owner, not of whoever looks at the form. answer() asks again
  // before it lets colours be changed.
  if (dragon && self.server->has_privilege(self.owner, "wyrmhold_admin"))
    form.button(10, 8.75, 2.5, 0.8, "btn_customize", "Customize");
  self.server->show_form(player, dragon ? kDragonForm : kWyvernForm, form);
}

void show_colors(const Dragon& self, Player& player) {
  // Dropdowns count from 1, so the place in the list is raised by one: "purple" among the ice eyes
  // is at index 1 and gives 2. Without a match the first entry is chosen.
  const auto chosen = [](const std::vector<Choice>& all, auto is) {
    const auto found = std::ranges::find_if(all, [&](const Choice& choice) { return is(choice.value); });
    return found == all.end() ? 1 : int(found - all.begin()) + 1;
  };
  Form form;
  form.version(4).size(12, 6);
  const auto add = [&](double x, const Choices& choices, auto is) {
    const std::vector<Choice>& all = choices.of(self.element);
    std::vector<std::string> titles;
    for (const Choice& choice : all) titles.emplace_back(choice.title);
    form.label(x, 0.5, choices.label);
    form.dropdown(x, 0.75, 3, 0.6, choices.field, titles, chosen(all, is));
  };
  add(0.75, kWings, [&](std::string_view hex) { return self.wing_overlay.find(hex) != std::string::npos; });
  add(4.5, kEyes, [&](std::string_view eyes) { return self.eye_color == eyes; });
  add(8.25, kBodies, [&](std::string_view number) { return std::to_string(self.texture_no) == number; });
  add_view(form, self, 3, 1.75, 6, 4);
  self.server->show_form(player, kColorForm, form);
}

// ---- Answers

std::string_view next_stance(std::string_view now) {
  // Neutral, aggressive, passive and round again; an unknown stance stays as it is.
  return now == "neutral" ? "aggressive" : now == "aggressive" ? "passive" : now == "passive" ? "neutral" : now;
}
std::string_view next_order(std::string_view now) {
  // Stay, wander, follow and round again; an unknown order turns into stay.
  return now == "wander" ? "follow" : now == "stay" ? "wander" : "stay";
}

void give_orders(Creature& self, Player& player, const Fields& fields) {
  const auto pressed = [&](const char* button) { return fields.contains(button); };
  if (pressed("btn_dragon_stance")) self.stance = next_stance(self.stance);
  if (pressed("btn_dragon_order")) self.set_order(next_order(self.order));
  if (pressed("btn_dragon_fly")) self.fly_allowed = !self.fly_allowed;
  if (pressed("btn_dragon_stance") || pressed("btn_dragon_order") || pressed("btn_dragon_fly")) show(self, player);
  if (pressed("btn_dragon_name"))
    self.server->show_form(player, kNameForm,
                           Form()
                               .size(8, 4)
                               .field(0.5, 1, 7.5, 0, "name", "Enter name:", self.nametag)
                               .button_exit(2.5, 3.5, 3, 1, "mob_rename", "Rename"));
}

void paint(Dragon& self, const Fields& fields) {
  const auto choose = [&](const Choices& choices, auto apply) {
    const auto field = fields.find(std::string(choices.field));
    // A field that wasn't sent leaves its colour alone, and a title that isn't in the list for
    // this element changes nothing.
    if (field == fields.end()) return;
    for (const Choice& choice : choices.of(self.element))
      if (choice.title == field->second) apply(choice.value);
  };
  choose(kWings, [&](std::string_view hex) { self.set_wing_color(hex); });
  choose(kEyes, [&](std::string_view eyes) { self.eye_color = eyes; });
  choose(kBodies, [&](std::string_view number) { self.texture_no = number[0] - '0'; });
  self.update_emission(true);
}

/// Whoever doesn't own it by now has no say any more.
void answer(Player& player, const std::string& form, const Fields& fields) {
  const FormOf* const open = player.extensions.find<FormOf>();
  Creature* const self = open && open->creature ? open->creature.entity<Creature>() : nullptr;
  // A dead creature takes no orders, and a wild one answers to whoever has its form open.
  if (!self || self->hp <= 0 || !(self->wild() || self->owned_by(player))) return;
  auto* const dragon = dynamic_cast<Dragon*>(self);
  const bool ends = fields.contains("quit") || fields.contains("key_enter");
  const bool paints = dragon && self->server->has_privilege(self->owner, "wyrmhold_admin");
  // The form has to fit the creature: the wyvern form's name with a dragon in FormOf matches no
  // branch and ends below.
  if (form == (dragon ? kDragonForm : kWyvernForm)) {
    give_orders(*self, player, fields);
    if (paints && fields.contains("btn_customize")) show_colors(*dragon, player);
  } else if (const auto name = fields.find("name"); form == kNameForm && name != fields.end()) {
    // Controls go first, so that the limit of 64 applies to what is really kept.
    self->set_nametag(cut_text(remove_controls(name->second), 64));
  } else if (form == kColorForm && paints) {
    paint(*dragon, fields);
    // The form is shown again with the new look, unless the player has just closed it.
    if (!ends) show_colors(*dragon, player);
  } else {
    // Returns before the removal below, so that closing some unrelated form doesn't make the
    // player lose his creature.
    return;
  }
  if (ends) player.extensions.remove<FormOf>();
}

}  // namespace

// Builds the picture of a gauge, filled from below by percent. With max_health 50 and a scale of
// 0.25 full is 12.5, which is rounded up to 13, so 6.5 hp fill it to 50.
std::string gauge(const Creature& self, std::string_view name) {
  const auto* const dragon = dynamic_cast<const Dragon*>(&self);
  const double size = self.scale();
  // An unset hunger or flight stamina shows as an empty gauge. Names other than the first three
  // mean attack stamina, which is 0 for a wyvern.
  const auto [value, full] = name == "health"    ? std::pair(self.hp, self.max_health * size)
                             : name == "hunger"  ? std::pair(self.hunger.value_or(0), self.max_hunger * size)
                             : name == "stamina" ? std::pair(self.flight_stamina.value_or(0), 900.0)
                                                 : std::pair(dragon ? dragon->attack_stamina : 0, 100.0);
  const std::string image = "wyrmhold_forms_" + std::string(name);
  return image + "_bg.png^[lowpart:" + number_text(value / std::ceil(full) * 100) + ":" + image + "_fg.png";
}

void Dragon::show_form(Player& player) { show(*this, player); }
void Wyvern::show_form(Player& player) { show(*this, player); }

void register_forms(Server& server) {
  server.on_form_submitted([](Player& player, const std::string& form, const Fields& fields) {
    answer(player, form, fields);
    return false;
  });
}

}  // namespace wyrmhold
