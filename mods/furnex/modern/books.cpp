/*
 * Registers a book that can be opened, read and written, and a stack of books as decoration. The
 * text lives in the node's metadata, moves into the item when the book is dug and back when it is
 * placed. Punching swaps the closed and the open node; a right click on the open one shows the
 * form and notes the place in the player's metadata, where answer_book looks it up on saving.
 */
#include "furnex/decor_api/uses.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("modern");

constexpr const char *kForm = "furnex:book_form", *kText = "text", *kOpenAt = "open_book_at";
constexpr size_t kLongest = 10000;  // bytes, as in any other book: it travels with the item, bags and drawers included
constexpr const char *kClosed = "furnex:book", *kOpen = "furnex:book_open";

// True for both states, since the book may have been shut by a punch while someone was still
// writing.
bool is_book(const Server& server, Pos pos) {
  const std::string_view name = server.world.get_node(pos).name;
  return name == kClosed || name == kOpen;
}

// Turns "1,2,3" into "1, 2, 3". show_book stores this spelling and close_forms compares with it as
// text, so both must go through here.
std::string place_text(Pos pos) { return replace_all(pos_text(pos), ",", ", "); }

void show_book(Server& server, Pos pos, Player& player) {
  // The answer to the form doesn't say which book it belongs to, so the place is kept with the
  // player. Opening another book replaces it.
  player.meta().set(kOpenAt, place_text(pos));
  // Null when the node has no metadata yet; the form then starts empty.
  const NodeMeta* const meta = server.world.find_meta(pos);
  server.show_form(player, kForm,
                   Form()
                       .version(5)
                       .size(8, 9)
                       .textarea(0.5, 0.5, 7, 7, "book_textarea", "", meta ? meta->get(kText) : "")
                       .button(3, 7.8, 2, 0.8, "book_save", t("Save")));
}

void answer_book(Server& server, Player& player, const Fields& fields) {
  // Leaving the form forgets the place, and does so before the place is read below.
  if (fields.contains("quit")) player.meta().remove(kOpenAt);
  const auto at = parse_pos(player.meta().get(kOpenAt));
  const auto text = fields.find("book_textarea");
  if (!fields.contains("book_save") || text == fields.end() || !at) return;
  const Pos pos = round_pos(*at);
  // The world may have changed since the form was opened, so node and permission are tested again
  // at the moment of writing.
  if (!is_book(server, pos) || server.hooks.refuses(pos, player.name())) return;
  server.world.meta(pos).set(kText, cut_text(text->second, kLongest));
  server.play_sound("furnex_book_writing", {.to_player = player.name()}, true);
}

/// Whoever has it open can't write into what comes after it.
void close_forms(Server& server, Pos pos) {
  // Several players can have the same book open, so the search doesn't stop at the first.
  for (Player* const player : server.get_connected_players()) {
    if (player->meta().get(kOpenAt) != place_text(pos)) continue;
    player->meta().remove(kOpenAt);
    server.close_form(*player, kForm);
  }
}

constexpr PieceRow kBook = {"book",
                            "Book",
                            "wood",
                            "book_envelope^[multiply:blue^book_pattern book",
                            {{-0.2, -0.5, -0.3, 0.2, -0.35, 0.3}},
                            grid("default:paper default:paper dye:blue / default:paper default:paper default:paper / "
                                 "default:paper default:paper default:paper")};
// Made of four books; its box is 0.4 high where a single book has 0.15.
constexpr PieceRow kStack = {
    "books_stack",
    "Books Stack",
    "wood",
    "book_envelope^[multiply:green^book_pattern book book_envelope^[multiply:blueviolet^book_pattern "
    "book_envelope^[multiply:red book_envelope^[multiply:darkorange^book_pattern2",
    {{-0.2, -0.5, -0.3, 0.2, -0.1, 0.3}},
    mix("book book book book")};

}  // namespace

void register_books(Server& server) {
  PieceDef book = piece_of(kBook);
  ItemDef& node = book.node;
  // Makes a punch handler that shows the other state. It keeps the bare pointer, so state must be
  // a constant such as kOpen, not the text of a local string.
  const auto turn_to = [&server](const char* state) {
    return [&server, state](Pos pos, const Node& here, Actor*, const Pointed&) {
      // Swapping leaves the metadata in place, and with it the text. param2 is carried over so
      // that the book keeps its facing.
      server.world.swap_node(pos, Node{state, here.param1, here.param2});
    };
  };
  node.on_destruct = [&server](Pos pos) { close_forms(server, pos); };
  // Writes the item's text into the new node; returning false lets the item be used up as usual.
  node.after_place_node = [&server](Pos pos, Actor*, ItemStack& stack, const Pointed&) {
    server.world.meta(pos).set(kText, stack.meta().get(kText));
    return false;
  };
  // Without this the dug book would come out blank, as the node's metadata goes with the node.
  node.preserve_metadata = [](Pos, const Node&, const NodeTable& meta, std::vector<ItemStack>& drops) {
    for (ItemStack& drop : drops) drop.meta().set(kText, meta.texts.get(kText));
  };
  // Follows the hooks above, which both states need, and then replaces what is different for the
  // open book.
  PieceDef open = twin(book, "book_open");
  open.node.mesh = "furnex_book_open.b3d";
  open.node.tiles.emplace_back("furnex_book2.png");
  open.boxes = {{-0.5, -0.5, -0.3, 0.5, -0.35, 0.3}};
  open.node.on_punch = turn_to(kClosed);
  open.node.on_rightclick = [&server](Pos pos, const Node&, Actor* clicker, ItemStack,
                                      const Pointed&) -> std::optional<ItemStack> {
    if (Player* const player = as_player(clicker)) show_book(server, pos, *player);
    return {};
  };
  register_piece(server, std::move(open));
  node.on_punch = turn_to(kOpen);
  register_piece(server, std::move(book));
  register_piece(server, piece_of(kStack));

  // True tells the server that the answer was for this form; other forms are left to their own
  // handlers.
  server.on_form_submitted([&server](Player& player, const std::string& form, const Fields& fields) {
    if (form == kForm) answer_book(server, player, fields);
    return form == kForm;
  });
}

}  // namespace furnex
