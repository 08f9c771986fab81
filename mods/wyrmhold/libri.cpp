// A book about dragons, wyverns and their steel. Its chapters open as its owner meets what they tell of.
#include <fstream>

#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

constexpr std::string_view kBook = "wyrmhold:libri_wyrmhold", kPage = "wyrmhold:libri_page_";
constexpr const char* kScales[] = {"0.25", "0.5", "0.75", "1"};
constexpr double kTextSize = 24;

struct Piece {
  enum Kind { text, label, image, arrow, button } kind;
  double x, y, w = 0, h = 0;
  std::string_view content{};  // a text's file, a caption or a picture
  std::string_view name{};     // of what can be pressed
  int to = 0;                  // the page that it opens
  std::string_view chapter{};  // that has to be known
};
constexpr Piece next(int page, std::string_view chapter = {}) {
  return {Piece::arrow, 15, 9, 1, 1, "next", "btn_next", page + 1, chapter};
}
constexpr Piece back(int page, std::string_view chapter = {}) {
  return {Piece::arrow, 1, 9, 1, 1, "last", "btn_last", page - 1, chapter};
}

const std::vector<Piece> kPages[] = {
    {{Piece::text, 0, 1.5, 0, 0, "home"},
     next(1, "dragons"),
     {Piece::button, 10.5, 1.5, 4, 1, "Chapter 1: Dragons", "btn_dragons", 2, "dragons"},
     {Piece::button, 10.5, 3.5, 4, 1, "Chapter 2: Wyverns", "btn_wyverns", 5, "wyverns"},
     {Piece::button, 10.5, 5.5, 4, 1, "Chapter 3: Draconic Steel", "btn_draconic_steel", 6, "draconic_steel"}},
    {{Piece::text, 0, 1.5, 0, 0, "dragon1"},
     {Piece::image, 8, 1, 8, 4, "fire_dragon"},
     {Piece::text, 8, 5, 0, 0, "dragon2"},
     next(2),
     back(2)},
    {{Piece::image, 0.5, 1, 7, 3.5, "ice_dragon"},
     {Piece::text, 0, 5, 0, 0, "dragon3"},
     {Piece::text, 8, 1.5, 0, 0, "dragon4"},
     next(3),
     back(3)},
    {{Piece::text, 0, 1.5, 0, 0, "dragon5"}, {Piece::text, 8, 1.5, 0, 0, "dragon6"}, next(4, "wyverns"), back(4)},
    {{Piece::image, 8, 1, 8, 4, "jungle_wyvern"},
     {Piece::text, 0, 1.5, 0, 0, "wyvern1"},
     {Piece::text, 8, 5, 0, 0, "wyvern2"},
     next(5, "draconic_steel"),
     back(5)},
    {{Piece::text, 0, 1.5, 0, 0, "steel1"}, {Piece::text, 8, 1.5, 0, 0, "steel2"}, next(6), back(6, "wyverns")},
    {{Piece::image, 1.5, 0.5, 5, 10, "forge_instructions"},
     {Piece::label, 2, 0.5, 0, 0, "Constructing a Forge:"},
     {Piece::text, 8, 0.5, 0, 0, "steel3"},
     {Piece::image, 10.5, 6.5, 4, 2.5, "crucible_craft"},
     next(7),
     back(7)},
    {{Piece::text, 0, 1, 0, 0, "steel4"},
     {Piece::label, 11.5, 5.5, 0, 0, "Fire Forge:"},
     {Piece::image, 10.5, 6.5, 4.5, 2.5, "forge_demo"},
     {Piece::label, 11.5, 0.5, 0, 0, "Ice Forge:"},
     {Piece::image, 10.5, 2.5, 4.5, 2.5, "ice_forge_demo"},
     back(8)},
};

/// On a player: the state of the bag in which dragonstone was last looked for.
struct Searched {
  std::optional<uint32_t> revision;
};

using Texts = std::map<std::string_view, std::string>;

Texts read_texts(const Server& server) {
  Texts texts;
  for (const std::vector<Piece>& page : kPages)
    for (const Piece& piece : page)
      if (piece.kind == Piece::text) {
        std::ifstream in(server.packages.path("wyrmhold") + "/libri/wyrmhold_libri_" + std::string(piece.content) +
                         ".txt");
        for (std::string line; std::getline(in, line);) texts[piece.content] += line + '\n';
      }
  return texts;
}

bool is_book(const Server& server, const ItemStack& stack) { return server.content.resolve(stack.name()) == kBook; }

/// The chapters of a book; none in what is no book.
NameList chapters(const ItemStack& book) {
  NameList known;
  const std::optional<Value> kept = deserialize(book.meta().get("chapters"));
  for (int i = 1; kept && kept->table() && i <= kept->table()->length(); ++i) known.add((*kept)[i].text_or(""));
  return known;
}

/// The reader's text scale, whatever is kept of it.
double scale_of(Server& server, const Player& player) {
  const auto& scales = wyrmhold(server).libri_font_size;
  const auto found = scales.find(player.name());
  const bool known = found != scales.end() && std::ranges::count(kScales, found->second);
  return known ? parse_number(found->second).value_or(1) : 1;
}

void show(Server& server, const Texts& texts, Player& player, int number, const ItemStack& book) {
  const NameList known = chapters(book);
  Form form;
  form.version(3).size(16, 10).background(-0.7, -0.5, 17.5, 11.5, "wyrmhold_libri_bg.png");
  for (const Piece& piece : kPages[number - 1]) {
    const auto& [kind, x, y, w, h, content, name, to, chapter] = piece;
    if (!chapter.empty() && !known.contains(chapter)) continue;
    if (kind == Piece::text) {
      const double scale = scale_of(server, player);
      if (const auto text = texts.find(content); text != texts.end())
        form.hypertext(
            x + 0.35 - 0.35 * scale, y, 8, 9, "text",
            "<global color=#000000 size=" + number_text(kTextSize * scale) + " halign=center>" + text->second);
    } else if (kind == Piece::label) {
      form.style_type("label", {{"font_size", number_text(kTextSize)}})
          .label(x, y, colorize("#000000", std::string(content) + "\n"));
    } else if (kind == Piece::image) {
      form.image(x, y, w, h, "wyrmhold_libri_img_" + std::string(content) + ".png");
    } else if (kind == Piece::arrow) {
      form.image_button(x, y, w, h, "wyrmhold_libri_icon_" + std::string(content) + ".png", name, "", true, false);
    } else {
      form.button(x, y, w, h, name, content);
    }
  }
  form.style("drp_font_scale", {{"noclip", "true"}})
      .dropdown(17, 0, 0.75, 0.5, "drp_font_scale", {std::begin(kScales), std::end(kScales)}, 1)
      .style("drp_font_scale", {{"noclip", "true"}});
  server.show_form(player, std::string(kPage) + std::to_string(number), form);
}

/// Books of old were called otherwise.
std::optional<ItemStack> open(Server& server, const Texts& texts, ItemStack book, Player& player) {
  show(server, texts, player, 1, book);
  if (book.meta().get("description").find("Bestiary") == std::string::npos) return {};
  book.meta().set("description", Translator("wyrmhold")("Libri Wyrmhold"));
  book.meta().remove("pages");
  return book;
}

/// What a reader has pressed counts if the page has it for whoever holds his book.
bool answer(Server& server, const Texts& texts, Player& player, std::string_view form, const Fields& fields) {
  if (!form.starts_with(kPage)) return false;
  const std::string_view page = form.substr(kPage.size());
  if (page.size() != 1 || page[0] < '1' || page[0] > '8') return false;
  const int number = page[0] - '0';
  const ItemStack held = player.wielded_item(), book = is_book(server, held) ? held : ItemStack();
  const NameList known = chapters(book);
  for (const Piece& piece : kPages[number - 1])
    if (piece.to && fields.contains(std::string(piece.name)) &&
        (piece.chapter.empty() || known.contains(piece.chapter)))
      return show(server, texts, player, piece.to, book), true;
  const auto scale = fields.find("drp_font_scale");
  if (scale == fields.end()) return false;
  if (std::ranges::count(kScales, scale->second)) {
    wyrmhold(server).libri_font_size[player.name()] = scale->second;
    show(server, texts, player, number, book);
  }
  return true;
}

}  // namespace

void add_page(Player& player, std::string_view chapter) {
  const std::vector<ItemStack>& bag = player.inventory()->get_list("main");
  const auto found = std::ranges::find(bag, kBook, &ItemStack::name);
  if (found == bag.end()) return;
  NameList known = chapters(*found);
  if (known.contains(chapter)) return;
  known.add(chapter);
  Table list;
  for (const std::string& name : known) list.push_back(name);
  ItemStack book = *found;
  book.meta().set("chapters", serialize(std::move(list)));
  player.inventory()->set_stack("main", int(found - bag.begin()) + 1, std::move(book));
}

void register_libri(Server& server) {
  const auto texts = std::make_shared<const Texts>(read_texts(server));
  const auto use = [&server, texts](ItemStack book, Actor* user, const Pointed& pointed) {
    Player* const player = as_player(user);
    return player && !pointed.is_object() ? open(server, *texts, std::move(book), *player) : std::nullopt;
  };
  server.content.register_craft_item(kBook, {.description = Translator("wyrmhold")("Libri Wyrmhold"),
                                             .inventory_image = "wyrmhold_libri_wyrmhold.png",
                                             .stack_max = 1,
                                             .on_place = use,
                                             .on_secondary_use = use});
  server.on_form_submitted([&server, texts](Player& player, const std::string& form, const Fields& fields) {
    return answer(server, *texts, player, form, fields);
  });
  server.on_step([&server](double) {
    for (Player* const player : server.get_connected_players()) {
      const auto revision = player->inventory()->revision();
      if (std::exchange(player->extensions.get<Searched>().revision, revision) == revision) continue;
      for (const ItemStack& stack : player->inventory()->get_list("main"))
        if (stack.name().starts_with("wyrmhold:dragonstone_block_")) {
          add_page(*player, "draconic_steel");
          break;
        }
    }
  });
}

}  // namespace wyrmhold
