/*
 * Builds the pages of a guide book as forms and answers what readers do on them. A page's form is
 * named by the book's prefix followed by the page's name, and that name is how a submitted or open
 * form is traced back to its page. show() lets the derived class write the page and then adds the
 * list of letter sizes. A submission goes to answer(), which asks turn() for another page first
 * and only then looks at the list. Chosen sizes are kept by reader name, read from storage when
 * the book is made and written back whenever the server saves.
 */
#include "libri/libri.h"

#include <algorithm>
#include <fstream>

#include "engine/base/saved_map.h"
#include "engine/server/clients.h"

namespace libri {

using namespace engine;

namespace {

// The order is that of the drop-down list, and the texts have to be spelled as number_text()
// spells the numbers, since show() looks the current size up by its text.
constexpr const char* kScales[] = {"0.25", "0.5", "0.75", "1"};
// The first is the storage key, so changing it leaves the sizes already stored behind. The second
// names both the list in the form and its value among the submitted fields.
constexpr const char kKept[] = "libri_font_size", kList[] = "drp_font_scale";

}  // namespace

Book::Book(Server& server, std::string package, std::string form)
    : server_(server), package_(std::move(package)), form_(std::move(form)) {
  // Empty text means that nothing has been stored yet; the map then stays empty and scale_of()
  // gives 1 to everybody.
  if (const std::string text = server.storage().get(kKept); !text.empty()) {
    const auto kept = deserialize(text);
    // The next save writes over this key, so text that can't be read is handed over under the
    // package's name before that happens.
    if (!kept || !read_field(*kept, scales_)) server.keep_unreadable(package_ + "_" + kKept, text);
  }
  // This callback and the next one hold the book's own address, so the book has to live for as
  // long as the server may call them.
  server.on_save([this] {
    Value kept;
    write_field(kept, scales_);
    server_.storage().set(kKept, serialize(kept));
  });
  server.on_form_submitted([this](Player& reader, const std::string& name, const Fields& fields) {
    // The prefix is checked first, so substr() can't start past the end of a shorter name. False
    // means that the form isn't one of this book's.
    return name.starts_with(form_) && answer(reader, std::string_view(name).substr(form_.size()), fields);
  });
}

void Book::show(Player& reader, std::string_view page) {
  Form form;
  form.version(3).size(16, 10).background(-0.7, -0.5, 17.5, 11.5, package_ + "_libri_bg.png");
  write(form, reader, page);
  // The list counts from 1: a reader at 0.5 is found at offset 1 and gets entry 2, and one without
  // a choice has 1, the fourth entry.
  const auto chosen = std::ranges::find(kScales, number_text(scale_of(reader)));
  // The form is 16 wide and the list stands at 17, outside it, which is why it needs noclip.
  form.style(kList, {{"noclip", "true"}})
      .dropdown(17, 0, 0.75, 0.5, kList, {std::begin(kScales), std::end(kScales)}, int(chosen - kScales) + 1)
      .style(kList, {{"noclip", "true"}})
      .tooltip(kList, Translator(package_)("Size of the letters"));
  server_.show_form(reader, form_ + std::string(page), form);
}

// Works from the name of the form that the player has open: it must begin with the book's prefix,
// and has() must know the rest as a page.
std::optional<std::string> Book::page_of(Player& player) const {
  if (!server_.clients().form_open(player)) return {};
  const std::string name = server_.clients().form(player).name;
  if (!name.starts_with(form_) || !has(std::string_view(name).substr(form_.size()))) return {};
  return name.substr(form_.size());
}

// Returns true for every page the book has, even when nothing changes, and false only for a name
// that has() doesn't know.
bool Book::answer(Player& reader, std::string_view page, const Fields& fields) {
  if (!has(page)) return false;
  // Turning the page comes first, so a size sent along with such a press isn't stored.
  if (const std::string next = turn(reader, page, fields); !next.empty()) return show(reader, next), true;
  // The list's value comes along with every press.
  const bool pressed = std::ranges::any_of(fields, [](const auto& field) { return field.first.starts_with("btn_"); });
  const auto scale = fields.find(kList);
  // Only one of the four texts in kScales gets into the map from here; anything else a client
  // sends is dropped.
  if (pressed || scale == fields.end() || !std::ranges::count(kScales, scale->second)) return true;
  scales_[reader.name()] = scale->second;
  // With "quit" the reader is closing the form, and showing it again would bring it back. The new
  // size is kept either way.
  if (!fields.contains("quit")) show(reader, page);
  return true;
}

double Book::scale_of(const Player& reader) const {
  const auto chosen = scales_.find(reader.name());
  // The map may come from storage, so its text is checked against kScales again; an unlisted one
  // counts as 1.
  const bool known = chosen != scales_.end() && std::ranges::count(kScales, chosen->second);
  return known ? parse_number(chosen->second).value_or(1) : 1;
}

void Book::add_text(Form& form, const Player& reader, double x, double y, double size, std::string_view name) {
  // The file is read on the first request for a name and its text kept as long as the book lives,
  // so later edits to it don't show. A file that can't be opened is remembered as empty text and
  // adds nothing to the page.
  const auto [text, first] = texts_.try_emplace(std::string(name));
  if (first) {
    std::ifstream in(server_.packages.path(package_) + "/libri/" + package_ + "_libri_" + text->first + ".txt");
    // getline() drops the line break, so it is put back after each line.
    for (std::string line; std::getline(in, line);) text->second += line + '\n';
  }
  if (text->second.empty()) return;
  const double scale = scale_of(reader);
  const double aside = x < 8 ? -0.25 : 0.25;  // from the fold
  // Smaller letters move the box to the right: with x = 1 and scale 0.5 it starts at 1 - 0.25 +
  // 0.35 - 0.175 = 0.925, while at scale 1 the two 0.35 terms cancel out. The height makes each
  // box end at 8.9, just above the page buttons at 9.
  form.hypertext(x + aside + 0.35 - 0.35 * scale, y, 8, 8.9 - y, "text",
                 "<global color=#000000 size=" + number_text(size * scale) + " halign=center>" + text->second);
}
// The button's name has to begin with "btn_", by which answer() tells a press from a choice in the
// list. Where it leads is up to the derived class's turn().
void Book::add_next(Form& form) const {
  form.image_button(15, 9, 1, 1, package_ + "_libri_icon_next.png", "btn_next", "", true, false);
}
void Book::add_last(Form& form) const {
  form.image_button(1, 9, 1, 1, package_ + "_libri_icon_last.png", "btn_last", "", true, false);
}

}  // namespace libri
