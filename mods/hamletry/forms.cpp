// The pages through which players give villagers orders.
#include <cmath>

#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

constexpr double kMenuHeight = 9;
constexpr std::string_view kToPage = "to_page-";

// Both parts are optional: "Anna - woodcutter" with a name tag, "woodcutter" without one, "Anna -
// no job" when there is no job.
std::string shown_name_of(Villager& self) {
  const Job* const job = self.get_job();
  return (self.nametag.empty() ? "" : self.nametag + " - ") + (job ? job->description : "no job");
}

/// The frame of menus and texts.
Form form_base(double width, double height, Villager& self) {
  return Form().size(width, height).label(0, 0, shown_name_of(self));
}

/// Plain white lines, as wide as there is room.
void add_text(Form& form, double x, double y, double width, double height, const std::string& name,
              std::string_view text) {
  // Characters in a row, at eight for each unit of width and never fewer than 20: a width of 6
  // gives 48, while 2 would give 16 and is raised to 20.
  const auto line_length = size_t(std::max(20.0, std::floor(80 * width / 10)));
  std::vector<std::string> rows;
  // Line breaks of the text are kept, and each line is then wrapped by itself. An empty text
  // leaves the table without rows.
  if (!text.empty())
    for (const std::string& line : split(text, '\n'))
      for (const std::string& row : split(wrap_text(line, line_length), '\n')) rows.push_back(row);
  form.table_columns({"text"})
      .table_options({"color=#ffffffff", "background=#00000000", "border=false", "highlight=#00000000",
                      "highlight_text=#ffffffff"})
      .table(x, y, width, height, name, rows);
}

Form menu(const Page& page, Villager& self, const std::string& title) {
  Form form = form_base(8, kMenuHeight, self);
  // Shifts the title left by a tenth of a unit for each byte, so that it stands about the middle
  // of the 8 wide form: "hello" begins at 3.5.
  form.label(4 - double(title.size()) / 10, 1, title);
  double row = 2;
  // The map is sorted, so buttons stand in the order of their captions, not in that of the
  // `put_link` calls. Each button's field name carries its target page, which `menu_answered` cuts
  // out again.
  for (const auto& [caption, target] : page.link_to) {
    form.button(0.5, row, 7, 1, std::string(kToPage) + target, caption);
    if (row++ < kMenuHeight - 1) continue;
    self.hamletry().log.warning("too many linked pages");
    break;
  }
  return form.button_exit(3.5, kMenuHeight - 1, 1, 1, "exit", "bye");
}

void menu_answered(const Page& page, Villager& self, Player& player, const Fields& fields) {
  // Fields are sorted by name, so the first one not below the prefix is the pressed link, if there
  // is one. Other fields, such as that of "bye", end here.
  const auto field = fields.lower_bound(std::string(kToPage));
  if (field == fields.end() || !field->first.starts_with(kToPage)) return;
  const std::string target = field->first.substr(kToPage.size());
  // The target comes from the client, so it counts only if this very page links to it; anything
  // else is ignored.
  for (const auto& [caption, linked] : page.link_to)
    if (linked == target) return self.hamletry().show_form(self, target, player);
}

// ---- His pack and his job

Form inventory_page(const Page&, Villager& self, const std::string&) {
  const std::string pack = "detached:" + self.inventory_name;
  const Job* const job = self.get_job();
  Form form;
  form.size(8, 9);
  if (!self.nametag.empty()) form.label(0, 0, self.nametag);
  // The player's pack is shown in two lists: its first 8 slots as a row, then three rows that
  // begin at index 8. The listring lets a shift-click move stacks between his pack and the
  // player's.
  return form.list(pack, "main", 0, 0.5, 4, 4)
      .list("current_player", "main", 0, 4.85, 8, 1)
      .list("current_player", "main", 0, 6.08, 8, 3, 8)
      .listring(pack, "main")
      .listring("current_player", "main")
      .label(4.5, 0.1, "wield")
      .list(pack, "wield_item", 4.5, 0.5, 1, 1)
      .button(6, 0.5, 2, 1, "job", "change job")
      .label(4.5, 1.6, "current job:\n" + (job ? job->description : std::string("no job")))
      .button(6, 2.5, 2, 1, "data", "change data")
      .button_exit(6, 3.5, 2, 1, "ok", "close");
}

Form job_page(const Page&, Villager& self, const std::string&) {
  // Both lists are detached inventories: his own pack, and one that all villagers share, from
  // which job items are chosen. The job changes through the item in his slot, so the page needs no
  // button to confirm it.
  const std::string pack = "detached:" + self.inventory_name, jobs = "detached:hamletry:job_inv";
  Form form;
  form.size(8, 6);
  if (!self.nametag.empty()) form.label(3, 0, self.nametag);
  return form.label(0, 0, "current job")
      .list(pack, "job", 0, 0.5, 1, 1)
      .list(jobs, "main", 0, 2, 8, 4)
      .listring(pack, "job")
      .listring(jobs, "main")
      .button(6, 0.5, 2, 1, "back", "back");
}

// ---- What he is called and where he belongs

struct PlaceField {
  const char *name, *caption;
  // A pointer to member, so that `data_page` and `set_data` can read and write the right place in
  // one loop over the same table.
  std::optional<Vec3> Places::*place;
  const char *kind, *thing;  // the nodes that it may name
};
constexpr const char* kChests = "group:villager_chest default:chest_open";  // somebody may be looking into it
// In the order of the form. A new row here gets its field, its tooltip and its check on submission
// without further code. The job position isn't among them because it may name any node.
constexpr PlaceField kPlaceFields[] = {
    {"home_pos", "house door position", &Places::home_pos, "group:villager_door", "door"},
    {"bed_pos", "bed position", &Places::bed_pos, "group:villager_bed_bottom", "bed"},
    {"chest_pos", "chest position", &Places::chest_pos, kChests, "chest"},
    {"food_pos", "food position", &Places::food_pos, kChests, "chest"},
    {"tools_pos", "tools position", &Places::tools_pos, kChests, "chest"},
    {"storage_pos", "storage position", &Places::storage_pos, kChests, "chest"},
};

std::string text_of(const std::optional<Vec3>& pos) { return pos ? pos_text(*pos) : ""; }
// Rounds down, also below zero: 1.7, 2.5, -0.3 becomes 1, 2, -1.
std::string cell_text(Vec3 pos) { return pos_text({std::floor(pos.x), std::floor(pos.y), std::floor(pos.z)}); }

Form data_page(const Page&, Villager& self, const std::string& name) {
  Hamletry& hamletry = self.hamletry();
  // May be null when nobody of that name is found; the villager's own position then fills the
  // player's field.
  const Player* const player = self.server->get_player_by_name(name);
  const Home* const home = hamletry.get_home(self.inventory_name);
  Form form;
  form.size(8, 7);
  if (!self.nametag.empty()) form.label(4, 0, self.nametag);
  form.label(0, 0, "current villager data");
  form.label(-1, -1, std::to_string(++hamletry.data_pages));  // no two are equal, so each is shown anew
  int count = 0;
  const auto field = [&](const char* key, const char* caption, std::string_view text) {
    // Four fields to a column, filled downwards. The division must stay one of integers: field 6
    // gets 6 / 4 = 1, so x is 3.0, and 6 % 4 = 2, so y is 3.8. The twelve fields fill three
    // columns.
    form.field(0.3 + count / 4 * 2.7, 1.2 + count % 4 * 1.3, 2.6, 1, key, caption, text);
    ++count;
  };
  // This and the player's position are there to be read or copied; `set_data` ignores what comes
  // back in them.
  field("villager_pos", "villager position", cell_text(self.object.pos()));
  field("player_pos", "player position", cell_text(player ? player->pos() : self.object.pos()));
  field("marker_pos", "building marker pos", home ? pos_text(home->marker) : "");
  field("villager_name", "villager name", self.nametag);
  field("village_name", "village name", self.village_name);
  for (const PlaceField& place : kPlaceFields) {
    field(place.name, place.caption, text_of(self.pos_data.*place.place));
    form.tooltip(place.name,
                 fmt::format("Use \"near\" to find nearest {} (from villager up to 5 nodes).", place.thing));
  }
  field("job_pos", "job position", text_of(self.pos_data.job_pos));
  return form.button(2, 6.2, 2, 1, "set_data", "set").button(4, 6.2, 2, 1, "back", "back");
}

// A field that wasn't sent counts as one left empty.
std::string typed(const Fields& fields, const std::string& name) {
  const auto field = fields.find(name);
  return field == fields.end() ? "" : field->second;
}

/// A typed position, or the nearest, of one kind of node.
std::optional<Vec3> load_pos(Villager& self, const std::string& text, const std::string& kind) {
  World& world = self.server->world;
  // The search starts from where the villager stands, not from the player.
  if (trim(text) == "near") return world.nearest_node(round_pos(self.object.pos()), 5, kind, true);
  const auto pos = typed_pos(text);
  if (!pos) return {};
  // Must come before the node is read: in an area that isn't loaded no real node would be found,
  // and a correct position would be dropped.
  world.load_area(*pos, *pos);  // he may be far from home
  // The node is looked up at the rounded position, but the position is returned as typed. If
  // another kind of node stands there, the result is none.
  return world.content.matches(world.get_node(round_pos(*pos)).name, kind) ? pos : std::nullopt;
}

void set_villager_home(Villager& self, const std::string& player, Pos marker) {
  self.hamletry().set_home(self, marker);
  self.server->chat_to(player, "Home marker set!");
  // The home is set even then; the player is only told that the marker still needs its settings.
  if (self.server->world.meta(marker).get("valid") == "false")
    self.server->chat_to(player, "Home marker not configured, please right-click the home marker to configure it.");
}

/// What is wrong with a typed marker; "" when the field was left empty.
std::string marker_complaint(const std::string& text) {
  if (trim(text).empty()) return "";
  // Not `typed_pos`, which gives none for unreadable and for far positions alike; here the two
  // need different answers.
  const auto pos = parse_pos(text);
  if (!pos)
    return "You failed to provide correct coordinates for the home position. Please enter the X, Y, and Z coordinates "
           "of the desired destination in a comma-separated list. Example: The input \"10,20,30\" means the "
           "destination "
           "at the coordinates X=10, Y=20 and Z=30.";
  if (out_of_limit(*pos))
    return "The coordinates of your home position do not exist in our coordinate system. Correct coordinates range "
           "from -30912 to 30927 in all axes.";
  // What is left is a readable position within the limits at which `load_pos` saw no marker.
  return "No home marker could be found at the entered position.";
}

void set_data(Villager& self, Player& player, const Fields& fields) {
  Hamletry& hamletry = self.hamletry();
  const std::string marker_text = typed(fields, "marker_pos");
  const auto marker = load_pos(self, marker_text, std::string(kMarker));
  // Each place is overwritten, so a field that is empty or names the wrong kind of node erases
  // what he knew. This must come before the marker is dealt with, whose bed and door take
  // precedence.
  for (const PlaceField& place : kPlaceFields)
    self.pos_data.*place.place = load_pos(self, typed(fields, place.name), place.kind);
  // Only the limits are checked here, not the node, and "near" has no special meaning.
  self.pos_data.job_pos = typed_pos(typed(fields, "job_pos"));

  const Home* const home = hamletry.get_home(self.inventory_name);
  // Three outcomes: the marker that he already has only renews his bed and door, another one
  // becomes his home, and none at all, whether emptied or not accepted, takes his home away.
  if (marker) {
    if (home && home->marker == round_pos(*marker))
      self.live_at(home->bed, home->door);  // whatever stands in the fields
    else
      set_villager_home(self, player.name(), round_pos(*marker));
  } else {
    if (home) hamletry.remove_home(self);
    const std::string complaint = marker_complaint(marker_text);
    if (!complaint.empty()) self.server->chat_to(player.name(), complaint);
  }
  self.set_nametag(shown_name(typed(fields, "villager_name")));
  self.village_name = shown_name(typed(fields, "village_name"));
  // Shows the page again with what was really kept, so a position that wasn't accepted comes back
  // as an empty field.
  hamletry.show_form(self, "hamletry:data_change", player);
}

bool submitted(Hamletry& hamletry, Player& player, const std::string& form_name, const Fields& fields) {
  for (const auto& [name, page] : hamletry.regisered_forms) {
    // Form names are the page, "_" and the name of the pack, as `show_form` builds them. Page
    // names contain "_" themselves, so the name can't be split at the first one; the registered
    // pages are tried as prefixes instead.
    if (!page.receiver || !form_name.starts_with(name + "_")) continue;
    Villager* const self = hamletry.get_villager(form_name.substr(name.size() + 1));
    // If one page's name begins another's, the remainder names no villager and the search goes on.
    // The right to command is asked again, since it was last checked when the form was opened.
    if (!self || (page.commands && !may_command(*hamletry.server, player.name(), self->owner_name))) continue;
    page.receiver(page, *self, player, fields);
    break;
  }
  return false;
}

}  // namespace

// The order matters: an escape sequence begins with a control character, and if that went first,
// the rest of the sequence would stay as visible text. Cutting comes last, so that only what
// remains counts towards the 64.
std::string shown_name(std::string_view typed) { return cut_text(trim(remove_controls(strip_escapes(typed))), 64); }

// None both for text that isn't a position and for one outside the world's limits.
std::optional<Vec3> typed_pos(std::string_view text) {
  const auto pos = parse_pos(text);
  return pos && !out_of_limit(*pos) ? pos : std::nullopt;
}

void Hamletry::register_page(const std::string& name, Page page) {
  // `show_form` calls the constructor without a test, so a page without one is refused here. A
  // receiver may be missing; `submitted` passes over such pages.
  if (!page.constructor) throw DefinitionError(server->content.current_package, name, "constructor", "is missing");
  if (regisered_forms.contains(name)) log.warning("overwriting form page " + name);
  // Replaces the whole page, so links put on an earlier one of this name are lost.
  regisered_forms.insert_or_assign(name, std::move(page));
}

void Hamletry::put_link(const std::string& source, const std::string& target, const std::string& caption) {
  const auto page = regisered_forms.find(source);
  // The source has to be registered first. The target isn't checked until somebody follows the
  // link.
  if (page == regisered_forms.end())
    throw DefinitionError(server->content.current_package, source, "page", "isn't registered");
  // A second link with the same caption replaces the first.
  page->second.link_to[caption] = target;
}

void Hamletry::register_menu_page(const std::string& name, const std::string& title) {
  // The title is captured by value because the page outlives this call. `commands` stays false, so
  // anybody may open a menu.
  register_page(name, {.constructor = [title](const Page& page, Villager& self,
                                              const std::string&) { return menu(page, self, title); },
                       .receiver = menu_answered});
}

void Hamletry::register_text_page(const std::string& name,
                                  std::function<std::string(Villager&, const std::string& player)> text) {
  register_page(name, {.constructor =
                           [text = std::move(text)](const Page&, Villager& self, const std::string& player) {
                             Form form = form_base(6, 8, self);
                             // The text is asked for at each showing, so it tells the state of
                             // that moment.
                             add_text(form, 0, 1, 6, 6, "out_text", text(self, player));
                             return form.button(2.5, 7, 1, 1, "back", "ok");
                           },
                       .receiver =
                           [](const Page&, Villager& self, Player& player, const Fields& fields) {
                             if (fields.contains("back")) self.hamletry().go_back(self, player);
                           }});
}

void Hamletry::show_form(Villager& villager, const std::string& page, Player& player) {
  auto found = regisered_forms.find(page);
  if (found == regisered_forms.end()) {
    log.warning(fmt::format("page {} not registered", page));
    // The fallback relies on `add_talking` having registered this page.
    found = regisered_forms.find("hamletry:talking_menu");
  }
  // Refused without a message, and before the visit is recorded.
  if (found->second.commands && !may_command(*server, player.name(), villager.owner_name)) return;
  server->show_form(player, page + "_" + villager.inventory_name,
                    found->second.constructor(found->second, villager, player.name()));
  Visit& visit = visits[player.name()][villager.inventory_name];
  // One step of history: after the talking menu and then the job description, `last` is the menu.
  // Going back swaps the two, so going back twice returns to the description. On a first visit
  // both are the same page.
  visit.last = visit.current.empty() ? page : visit.current;
  visit.current = page;
}

void Hamletry::go_back(Villager& villager, Player& player) {
  const std::string last = visits[player.name()][villager.inventory_name].last;
  // Empty when this player hasn't been shown a page of this villager yet.
  show_form(villager, last.empty() ? "hamletry:talking_menu" : last, player);
}

void add_forms(Hamletry& hamletry) {
  // Makes the handler for one button. It keeps the bare pointers, so both arguments must be
  // literals or live as long as the page.
  const auto to = [](const char* button, const char* page) {
    return [button, page](Villager& self, Player& player, const Fields& fields) {
      if (fields.contains(button)) self.hamletry().show_form(self, page, player);
    };
  };
  hamletry.register_page("hamletry:job_change", {.constructor = job_page,
                                                 .receiver = [back = to("back", "hamletry:inv_gui")](
                                                                 const Page&, Villager& self, Player& player,
                                                                 const Fields& fields) { back(self, player, fields); },
                                                 .commands = true});
  hamletry.register_page(
      "hamletry:data_change",
      {.constructor = data_page,
       .receiver =
           [back = to("back", "hamletry:inv_gui")](const Page&, Villager& self, Player& player, const Fields& fields) {
             // Setting ends the handling here, since `set_data` shows its own page. "back" leads
             // to a fixed page instead of using `go_back`, because after a "set" the last page
             // would be this one again; what was typed is then dropped.
             if (fields.contains("set_data")) return set_data(self, player, fields);
             back(self, player, fields);
           },
       .commands = true});
  hamletry.register_page("hamletry:inv_gui",
                         {.constructor = inventory_page,
                          .receiver =
                              [job = to("job", "hamletry:job_change"), data = to("data", "hamletry:data_change")](
                                  const Page&, Villager& self, Player& player, const Fields& fields) {
                                job(self, player, fields);
                                data(self, player, fields);
                              },
                          .commands = true});
  // The callbacks keep a reference, so `hamletry` has to outlive their use by the server.
  hamletry.server->on_form_submitted([&hamletry](Player& player, const std::string& form_name, const Fields& fields) {
    return submitted(hamletry, player, form_name, fields);
  });
  // Otherwise the histories of players who left would pile up, and a returning player would go
  // back to a page from an earlier session.
  hamletry.server->on_leave([&hamletry](Player& player) { hamletry.visits.erase(player.name()); });
}

// Pages come before the links that start from them, as `put_link` throws for a source that isn't
// registered. None of these pages asks for the right to command, so every player can talk to a
// villager.
void add_talking(Hamletry& hamletry) {
  hamletry.register_menu_page("hamletry:talking_menu", "hello");
  hamletry.register_text_page("hamletry:job_desc", [](Villager& self, const std::string&) -> std::string {
    const Job* const job = self.get_job();
    if (!job) return "I don't have a job.";
    return job->long_description.empty() ? "something..." : job->long_description;
  });
  hamletry.put_link("hamletry:talking_menu", "hamletry:job_desc", "What do you do in your job?");
  hamletry.register_text_page("hamletry:state", [](Villager& self, const std::string&) { return self.state_info; });
  hamletry.put_link("hamletry:talking_menu", "hamletry:state", "What are you doing at the moment?");
}

}  // namespace hamletry
