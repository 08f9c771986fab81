/*
 * Lets players write, sign and read books. Using a book shows a form and records which slot it
 * lies in; each submitted form then finds the book again through that slot, changes a copy of the
 * stack and puts it back. Title, text, owner and page all live in the item's metadata, so a book
 * keeps them wherever it goes. The server side holds only the open slots and the last chosen tab,
 * shared by the handlers.
 */
#include "default/parts.h"

namespace default_ {
namespace {

// All three are limits in bytes.
constexpr size_t kTitle = 80, kText = 10000, kShortTitle = 38;
constexpr int kPageLines = 14;

struct Books {
  Server& server;
  Default& default_;
  std::map<std::string, int> writers{};  // by player name: the slot of the open book
  int tab = 1;                           // of the owner's view, remembered for everybody: 1 Write, 2 Read
};

struct Book {
  std::string title, text, owner;
  int page = 1, pages = 1;
  bool has_pages = false;  // books of older worlds may have none
  // Leaves the owner out, since read_book fills in the reader for an unsigned book.
  bool blank() const { return title.empty() && text.empty(); }
};

/// A book without an owner opens as blank, whatever else it holds.
Book read_book(const ItemStack& stack, const std::string& reader) {
  const auto& meta = stack.meta();
  if (!meta.has("owner")) return {.owner = reader};
  Book book{meta.get("title"), meta.get("text"), meta.get("owner")};
  if (!meta.has("page")) return book;
  book.page = int(meta.get_int("page"));
  book.pages = int(meta.get_int("page_max"));
  book.has_pages = true;
  return book;
}

/// The whole text when there is no such page.
std::string page_text(const Book& book) {
  if (!book.has_pages) return book.text;
  const auto lines = engine::split(book.text, '\n');
  std::string page;
  // Page 2 covers the lines with index 14 to 27. A page below 1 is read as the first, and one past
  // the end gives no lines, so the whole text is returned.
  for (size_t i = size_t(std::max(0, book.page - 1)) * kPageLines, end = i + kPageLines; i < end && i < lines.size();
       ++i)
    page += lines[i] + "\n";
  return page.empty() ? book.text : page;
}

void add_write_view(Form& form, const engine::Translator& t, const Book& book) {
  form.field(0.5, 1, 7.5, 0, "title", t("Title:"), book.title)
      .textarea(0.5, 1.5, 7.5, 7, "text", t("Contents:"), book.text)
      .button_exit(2.5, 7.5, 3, 1, "save", t("Save"));
}

void add_read_view(Form& form, const engine::Translator& t, const Book& book) {
  form.label(0.5, 0.5, t("by @1", book.owner))
      .table_columns({"color", "text"})
      .table_options({"background=#00000000", "highlight=#00000000", "border=false"})
      .table(0.4, 0, 7, 0.5, "title", {"#FFFF00", book.title})
      .textarea(0.5, 1.5, 7.5, 7, "", page_text(book), "")
      .button(2.4, 7.6, 0.8, 0.8, "book_prev", "<")
      .label(3.2, 7.7, t("Page @1 of @2", book.page, book.pages))
      .button(4.9, 7.6, 0.8, 0.8, "book_next", ">");
}

// A blank book opens for writing for whoever holds it. Otherwise only the owner gets the tabs and
// may see the write view; others get the read view whatever books.tab says.
void show_book(Books& books, Player& player, const Book& book) {
  const auto& t = books.default_.get_translator;
  const bool owns = book.owner == player.name();
  Form form;
  form.size(8, 8);
  if (owns && !book.blank()) form.tabheader(0, 0, "book_header", {t("Write"), t("Read")}, books.tab, false, false);
  if (book.blank() || (owns && books.tab == 1))
    add_write_view(form, t, book);
  else
    add_read_view(form, t, book);
  books.server.show_form(player, "default:book", form);
}

/// Books of older worlds keep their fields as one serialised table.
void convert_old_book(ItemStack& stack) {
  // Data that cannot be read as a table leaves the stack untouched.
  const auto old = engine::deserialize(stack.meta().get(""));
  if (old && old->table()) stack.meta().from_table(*old->table());
}

std::optional<ItemStack> use_book(Books& books, ItemStack stack, Actor* user) {
  Player* const player = engine::as_player(user);
  if (!player) return {};
  convert_old_book(stack);
  show_book(books, *player, read_book(stack, player->name()));
  // The slot is remembered because the player may wield something else by the time the form is
  // answered.
  books.writers[player->name()] = player->wield_index();
  // Returns the stack rather than nothing, so that converted metadata is kept.
  return stack;
}

std::string clean(std::string text, size_t bytes, std::string_view keep) {
  text = engine::cut_text(text, bytes);
  // "\r\n" has to go first; otherwise its "\r" would be replaced alone and one line break would
  // become two.
  text = engine::replace_all(engine::replace_all(std::move(text), "\r\n", "\n"), "\r", "\n");
  return engine::remove_controls(text, keep);
}

void write_book(Books& books, ItemStack& stack, const std::string& title, const std::string& text, Player& player) {
  auto& meta = stack.meta();
  const std::string clean_title = clean(title, kTitle, ""), clean_text = clean(text, kText, "\t\n");
  // A title of 40 bytes is cut to 35 and gets three dots, which makes 38 again.
  const std::string short_title =
      clean_title.size() <= kShortTitle ? clean_title : engine::cut_text(clean_title, kShortTitle - 3) + "...";
  // A text without a newline is one line, so even an empty book has one page. 14 lines fill one
  // page and 15 need two.
  const auto lines = std::count(clean_text.begin(), clean_text.end(), '\n') + 1;
  meta.set("title", clean_title);
  meta.set("text", clean_text);
  meta.set("owner", player.name());
  meta.set("description", books.default_.get_translator("\"@1\" by @2", short_title, player.name()));
  meta.set_int("page", 1);
  meta.set_int("page_max", (lines + kPageLines - 1) / kPageLines);
}

/// One book of a stack becomes a written one of its own.
void save_book(Books& books, ItemStack& stack, const engine::Fields& fields, Player& player) {
  // A single book is changed in place, and the caller stores it. From a larger stack one book is
  // split off and given to the player, while the blank rest goes back to the slot.
  if (stack.name() == "default:book_written" || stack.count() == 1) {
    stack.set_name("default:book_written");
    return write_book(books, stack, fields.at("title"), fields.at("text"), player);
  }
  ItemStack written = stack.take();
  written.set_name("default:book_written");
  write_book(books, written, fields.at("title"), fields.at("text"), player);
  books.server.give(player, std::move(written));
}

bool turn_page(ItemStack& stack, bool forward) {
  auto& meta = stack.meta();
  const int64_t page = meta.get_int("page"), pages = meta.get_int("page_max");
  // A book without valid page data is not turned, and the caller then leaves it alone.
  if (page < 1 || pages < 1) return false;
  // Wraps at both ends: of three pages, 3 leads on to 1, and 1 leads back to 3.
  meta.set_int("page", forward ? (page >= pages ? 1 : page + 1) : (page <= 1 ? pages : page - 1));
  return true;
}

void book_submitted(Books& books, Player& player, const engine::Fields& fields) {
  const auto writer = books.writers.find(player.name());
  // Fields count only while a book is recorded as open for this player.
  if (writer == books.writers.end()) return;
  const int slot = writer->second;
  ItemStack stack = player.inventory()->get_stack(player.wield_list(), slot);
  // The item may have been moved or swapped while the form was open, so the slot is checked before
  // anything is written to it.
  if (stack.name() != "default:book" && stack.name() != "default:book_written")
    return books.server.chat_to(
        player.name(), books.default_.get_translator("The book you were writing to mysteriously disappeared."));
  const Book book = read_book(stack, player.name());
  // Asks the metadata and not book.owner, which names the reader when the book has no owner.
  const bool owns = stack.meta().get("owner") == player.name();

  if (const auto tab = fields.find("book_header"); tab != fields.end() && owns) {
    if (tab->second != "1" && tab->second != "2") return;
    books.tab = tab->second == "1" ? 1 : 2;
    return show_book(books, player, book);
  }
  // The slot was copied above, because erasing makes the iterator invalid. Saving and closing can
  // arrive together, so the save below still goes on.
  if (fields.contains("quit")) books.writers.erase(writer);
  if (fields.contains("save") && fields.contains("title") && fields.contains("text")) {
    const bool written = stack.meta().has("title") || stack.meta().has("text");
    // Only the owner may overwrite a book that has been written; one without a title or text is
    // open to its holder.
    if (written && !owns) return;
    save_book(books, stack, fields, player);
  } else if (fields.contains("book_next") || fields.contains("book_prev")) {
    // The page is kept in the book itself, so the next reader opens it where this one stopped.
    if (!turn_page(stack, fields.contains("book_next"))) return;
    show_book(books, player, read_book(stack, player.name()));
  } else {
    return;
  }
  // The changes so far were made to a copy and take effect only here, which is why the early
  // returns leave the book as it was.
  player.inventory()->set_stack(player.wield_list(), slot, std::move(stack));
}

}  // namespace

void register_books(Server& server, Default& default_) {
  // Both item definitions and the form and leave handlers share this state, which lives as long as
  // one of them does.
  const auto books = std::make_shared<Books>(Books{server, default_});
  for (const char* name : {"default:book", "default:book_written"})
    server.content.override_item(name, [&](ItemDef& def) {
      def.on_use = [books](ItemStack stack, Actor* user, const Pointed&) {
        return use_book(*books, std::move(stack), user);
      };
    });
  // Written books differ in their metadata, so each takes a slot of its own.
  server.content.override_item("default:book_written", [](ItemDef& def) { def.stack_max = 1; });
  server.on_form_submitted([books](Player& player, const std::string& form_name, const engine::Fields& fields) {
    if (form_name == "default:book") book_submitted(*books, player, fields);
    return false;
  });
  // Without this, a returning player could still be tied to the slot of an earlier session.
  server.on_leave([books](Player& player) { books->writers.erase(player.name()); });
}

}  // namespace default_
