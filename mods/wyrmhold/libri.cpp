// A book about dragons, wyverns and their steel. Its chapters open as its owner meets what they tell of.
#include "libri/libri.h"

#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

// Old names count as well: is_book() resolves aliases before it compares, and wyrmhold:bestiary is
// one.
constexpr std::string_view kBook = "wyrmhold:libri_wyrmhold";
constexpr double kTextSize = 24;

struct Piece {
  enum Kind { text, label, image, next, last, button } kind;
  double x = 0, y = 0, w = 0, h = 0;
  std::string_view content{};  // a text's file, a caption or a picture
  std::string_view name{};     // of what can be pressed
  // Pages count from 1, so 0 marks what leads nowhere; turn() skips it.
  int to = 0;                  // the page that it opens
  std::string_view chapter{};  // that has to be known
};
// Takes the number of the page it stands on: next(4, "wyverns") leads to page 5 and shows once
// that chapter is known.
constexpr Piece next(int page, std::string_view chapter = {}) {
  return {.kind = Piece::next, .name = "btn_next", .to = page + 1, .chapter = chapter};
}
constexpr Piece back(int page, std::string_view chapter = {}) {
  return {.kind = Piece::last, .name = "btn_last", .to = page - 1, .chapter = chapter};
}

// The first entry is page 1. The chapter buttons and the numbers given to next() and back() are
// written by hand, so a page put in between shifts those after it. No more than nine pages fit, as
// has() reads a single digit.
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
  // Empty until the first look, so it equals no real revision and the bag is searched at least
  // once.
  std::optional<uint32_t> revision;
};

bool is_book(const Server& server, const ItemStack& stack) { return server.content.resolve(stack.name()) == kBook; }

/// The chapters of a book; none in what is no book.
NameList chapters(const ItemStack& book) {
  NameList known;
  // Missing data or data that is no table gives no chapters, as the loop then doesn't begin. The
  // list counts from 1.
  const std::optional<Value> kept = deserialize(book.meta().get("chapters"));
  for (int i = 1; kept && kept->table() && i <= kept->table()->length(); ++i) known.add((*kept)[i].text_or(""));
  return known;
}

class Guide final : public libri::Book {
 public:
  explicit Guide(Server& server) : Book(server, "wyrmhold", "wyrmhold:libri_page_") {}

 private:
  bool has(std::string_view page) const override {
    // With eight pages the bound is '9', so "1" to "8" pass. pieces() uses the digit as an index
    // without a test of its own and relies on this.
    return page.size() == 1 && page[0] >= '1' && page[0] < char('1' + std::size(kPages));
  }
  /// What the page has for whoever holds his book.
  std::vector<Piece> pieces(Player& reader, std::string_view page) const {
    // Looks at what is in hand now, so a reader who has put his book away is left with the pieces
    // that need no chapter.
    const ItemStack held = reader.wielded_item();
    const NameList known = is_book(server_, held) ? chapters(held) : NameList();
    std::vector<Piece> all = kPages[page[0] - '1'];
    std::erase_if(all, [&](const Piece& piece) { return !piece.chapter.empty() && !known.contains(piece.chapter); });
    return all;
  }

  std::string turn(Player& reader, std::string_view page, const Fields& pressed) override {
    // Goes through the same filter as write(): a button that the reader wasn't shown does nothing
    // when its name is sent anyway.
    for (const Piece& piece : pieces(reader, page))
      if (piece.to && pressed.contains(std::string(piece.name))) return std::to_string(piece.to);
    return "";
  }

  void write(Form& form, Player& reader, std::string_view page) override {
    for (const auto& [kind, x, y, w, h, content, name, to, chapter] : pieces(reader, page)) {
      if (kind == Piece::text)
        add_text(form, reader, x, y, kTextSize, content);
      else if (kind == Piece::label)
        form.style_type("label", {{"font_size", number_text(kTextSize)}})
            .label(x, y, colorize("#000000", std::string(content) + "\n"));
      else if (kind == Piece::image)
        form.image(x, y, w, h, "wyrmhold_libri_img_" + std::string(content) + ".png");
      else if (kind == Piece::next)
        add_next(form);
      else if (kind == Piece::last)
        add_last(form);
      else
        form.button(x, y, w, h, name, content);
    }
  }
};

/// Books of old were called otherwise.
std::optional<ItemStack> rename(ItemStack book) {
  // Nothing is returned for a book without the old description. In the others the chapters are
  // left alone; the description and the old pages are what changes.
  if (book.meta().get("description").find("Bestiary") == std::string::npos) return {};
  book.meta().set("description", Translator("wyrmhold")("Libri Wyrmhold"));
  book.meta().remove("pages");
  return book;
}

}  // namespace

void add_page(Player& player, std::string_view chapter) {
  const std::vector<ItemStack>& bag = player.inventory()->get_list("main");
  // The first book in the main list gets the chapter; further copies stay as they are, and without
  // a book nothing happens.
  const auto found = std::ranges::find(bag, kBook, &ItemStack::name);
  if (found == bag.end()) return;
  NameList known = chapters(*found);
  // go_for_target() calls this whenever a creature bids to attack a player, so a known chapter
  // ends it before the book is written again.
  if (known.contains(chapter)) return;
  known.add(chapter);
  Table list;
  for (const std::string& name : known) list.push_back(name);
  ItemStack book = *found;
  book.meta().set("chapters", serialize(std::move(list)));
  // Slots count from 1: a book at the front of the list goes back to slot 1.
  player.inventory()->set_stack("main", int(found - bag.begin()) + 1, std::move(book));
}

void register_libri(Server& server) {
  // Both callbacks hold a copy of this function, and through the shared pointer the same Guide.
  const auto use = [guide = std::make_shared<Guide>(server)](ItemStack book, Actor* user,
                                                             const Pointed& pointed) -> std::optional<ItemStack> {
    Player* const player = as_player(user);
    if (!player || pointed.is_object()) return {};
    guide->show(*player, "1");
    return rename(std::move(book));
  };
  server.content.register_craft_item(kBook, {.description = Translator("wyrmhold")("Libri Wyrmhold"),
                                             .inventory_image = "wyrmhold_libri_wyrmhold.png",
                                             .stack_max = 1,
                                             .on_place = use,
                                             .on_secondary_use = use});
  server.on_step([&server](double) {
    for (Player* const player : server.get_connected_players()) {
      const auto revision = player->inventory()->revision();
      // Stores the new revision and compares the old one in one go, so an unchanged bag isn't
      // searched again. What add_page() writes can lead to one more search, which finds the
      // chapter known.
      if (std::exchange(player->extensions.get<Searched>().revision, revision) == revision) continue;
      for (const ItemStack& stack : player->inventory()->get_list("main"))
        if (stack.name().starts_with("wyrmhold:dragonstone_block_")) {
          // add_page() can replace a stack in the list that is being walked, so the loop must end
          // here.
          add_page(*player, "draconic_steel");
          break;
        }
    }
  });
}

}  // namespace wyrmhold
