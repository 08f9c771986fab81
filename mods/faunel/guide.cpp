// A book about the animals that its owner has met.
#include "faunel/faunel.h"
#include "libri/libri.h"

namespace faunel {

using namespace engine;

namespace {

// The book itself remembers which animals its owner has met, as a table under "chapters" in the
// item's metadata. record adds an animal when the book is used on it, crafting merges the tables
// of the books used up, and chapters_in_hand reads the table afresh whenever the home pages need
// it. Guide draws the pages: a button on a home page goes through turn, which names the next page,
// and write fills it. A timer advances one counter shared by all readers and redraws open animal
// pages, so that they step through the animal's looks and biomes.
constexpr std::string_view kBook = "faunel:libri_faunel";

// The animal must be registered as an Animal entity and the biomes must be a key of
// registered_biome_groups, because write_chapter looks both up without allowing for a miss.
struct Chapter {
  std::string_view animal, biomes;  // the group whose land is shown
};
// This order is the order of the buttons. The home pages have room for 4, 8 and 8 buttons, 20 in
// all, which is enough for these 18.
constexpr Chapter kChapters[] = {
    {"bat", "cave"},          {"cat", "urban"},       {"chicken", "tropical"},    {"cow", "grassland"},
    {"fox", "boreal"},        {"frog", "swamp"},      {"grizzly_bear", "boreal"}, {"horse", "grassland"},
    {"opossum", "temperate"}, {"owl", "temperate"},   {"pig", "temperate"},       {"rat", "urban"},
    {"reindeer", "boreal"},   {"sheep", "grassland"}, {"song_bird", "temperate"}, {"tropical_fish", "ocean"},
    {"turkey", "boreal"},     {"wolf", "boreal"}};
/// Where each of the three home pages begins.
struct Home {
  // An index into the chapters that the reader's book holds, not into kChapters.
  size_t first;
  // The left edge of the first column. Page 1 starts at the right-hand column, since its left half
  // carries the "home" text.
  double x;
};
constexpr Home kHomes[] = {{0, 10.25}, {4, 1.75}, {12, 1.75}};

std::string entity(std::string_view animal) { return "faunel:" + std::string(animal); }
// Takes the full entity name and answers null for anything else. Home pages are told from animal
// pages in this way, as "faunel:home_1" isn't in the list.
const Chapter* chapter_of(std::string_view kind) {
  const auto found = std::ranges::find_if(kChapters, [&](const Chapter& c) { return entity(c.animal) == kind; });
  return found == std::end(kChapters) ? nullptr : found;
}
// Metadata that doesn't hold a table reads as a book without chapters.
Table read_chapters(const Metadata& book) {
  const std::optional<Value> kept = deserialize(book.get("chapters"));
  return kept && kept->table() ? *kept->table() : Table();
}
/// The book that a player holds, as far as it is one.
std::vector<const Chapter*> chapters_in_hand(Player& player) {
  std::vector<const Chapter*> chapters;
  if (!wields(player, kBook)) return chapters;
  // Walks kChapters and not the saved table, so the buttons keep their order whatever the order in
  // which the animals were met.
  const Table known = read_chapters(player.wielded_item().meta());
  for (const Chapter& chapter : kChapters)
    if (known.get(entity(chapter.animal))) chapters.push_back(&chapter);
  return chapters;
}

std::string biome_picture(const Content& content, std::string_view name) {
  std::string top = "unknown_node.png", side = top;
  for (const BiomeDef& biome : content.biomes()) {
    // The loop doesn't stop at a match, so of several usable biomes with this name the last one
    // counts. Without any, the picture is that of an unknown node.
    if (biome.name != name || !biome.node_top) continue;
    const ItemDef* const node = content.find(*biome.node_top);
    if (!node || node->tiles.empty()) continue;
    top = node->tiles[0].name;
    side = node->tiles.size() > 2 ? node->tiles[2].name : top;
  }
  // Inside an inventorycube the layers of a texture are joined by "&" instead of "^":
  // "a.png^b.png" has to become "a.png&b.png".
  return "[inventorycube{" + replace_all(top + '{' + side + '{' + side, "^", "&");
}

/// What there is to see of an animal, one after the other.
struct Look {
  // Views into the animal's own strings, valid only while that animal stays registered.
  std::string_view mesh, texture;
};
// Meshes with their own textures take precedence: the frog's three give 1 + 1 + 3 = 5 looks.
// Without meshes come the male and female textures, and the common ones only if there are neither.
std::vector<Look> looks_of(const Animal& animal) {
  std::vector<Look> looks;
  const auto add = [&](std::string_view mesh, velmora::Textures textures) {
    for (const std::string_view texture : textures) looks.push_back({mesh, texture});
  };
  const std::string_view mesh = animal.properties.mesh;
  for (const velmora::Mesh& kind : animal.meshes) add(kind.file, kind.textures);
  if (!animal.meshes.empty()) return looks;
  add(mesh, animal.male_textures);
  add(mesh, animal.female_textures);
  if (looks.empty()) add(mesh, animal.textures);
  return looks;
}

class Guide final : public libri::Book {
 public:
  // The timer holds a bare pointer to this object, which stays alive through the shared pointer in
  // the item's callbacks.
  explicit Guide(Server& server) : Book(server, "faunel", "faunel:libri_") {
    server.every(2, [this] { turn_pictures(); });
  }

 private:
  bool has(std::string_view page) const override {
    return chapter_of(entity(page)) || page == "home_1" || page == "home_2" || page == "home_3";
  }

  std::string turn(Player& reader, std::string_view page, const Fields& pressed) override {
    // Only the animals in the book at hand are compared, so a button for one that isn't there
    // leads nowhere.
    for (const Chapter* const chapter : chapters_in_hand(reader))
      if (pressed.contains("btn_" + std::string(chapter->animal))) return std::string(chapter->animal);
    if (!page.starts_with("home_")) return "";
    // Reads the page number from the last character, which works for single digits only. "home_2"
    // with "btn_next" gives 3; "home_3" gives 4, which has() turns down, so the answer is empty.
    const int to = page.back() - '0' + (pressed.contains("btn_next") ? 1 : pressed.contains("btn_last") ? -1 : 0);
    const std::string other = "home_" + std::to_string(to);
    return other != page && has(other) ? other : "";
  }

  void write(Form& form, Player& reader, std::string_view page) override {
    if (const Chapter* const chapter = chapter_of(entity(page)))
      write_chapter(form, reader, *chapter);
    else
      write_home(form, reader, page.back() - '0');
  }

  void write_home(Form& form, Player& reader, int number) {
    if (number == 1) add_text(form, reader, 0, 1.5, 24, "home");
    // The number must be 1 to 3; has() lets no other home page through.
    const Home& home = kHomes[number - 1];
    const auto chapters = chapters_in_hand(reader);
    double x = home.x, y = 1.5;
    for (size_t i = home.first; i < chapters.size() && x <= 10.25; ++i) {
      const std::string animal(chapters[i]->animal);
      form.button(x, y, 4, 1, "btn_" + animal, correct_name(animal));
      // Four rows, at 1.5, 3.5, 5.5 and 7.5, then on to the next column. The loop ends when x
      // passes 10.25, the last column on the page.
      if ((y += 2) > 7.5) {
        x += 8.5;
        y = 1.5;
      }
    }
    if (chapters.size() > home.first + 4 && number < int(std::size(kHomes))) add_next(form);
    if (home.first > 3) add_last(form);
  }

  void write_chapter(Form& form, Player& reader, const Chapter& chapter) {
    const Animal& animal = *server_.content.find_entity(entity(chapter.animal))->is<Animal>();
    add_text(form, reader, 8, 1.5, 20, chapter.animal);
    if (const std::vector<Look> looks = looks_of(animal); !looks.empty()) {
      // The remainder walks round the list: at turn 7 the frog's five looks show the one at index
      // 2.
      const Look& look = looks[turn_ % looks.size()];
      form.raw("model[1.5,1.5;5,5;mesh;" + escape_form(look.mesh) + ";" + escape_form(look.texture) +
               ";-30,225;false;false;0,0;0]");
    }
    const NameList& biomes =
        server_.packages.get<Faunel>().registered_biome_groups.at(std::string(chapter.biomes)).biomes;
    // An empty group gets a fixed name, as the remainder by a size of 0 is undefined.
    const std::string biome = biomes.empty() ? "grassland" : biomes[turn_ % biomes.size()];
    const auto can = [](bool yes) { return yes ? "faunel_libri_true_icon.png" : "faunel_libri_false_icon.png"; };
    form.image(0.825, 8.15, 1, 1, biome_picture(server_.content, biome))
        .tooltip(0.825, 8.15, 1, 1, correct_name(biome))
        .image(2.535, 8.15, 1, 1, "faunel_libri_health_fg.png")
        .style_type("label", {{"font_size", "16"}})
        .label(3.25, 9, colorize("#000000", "x" + number_text(animal.max_health / 2)) + "\n")
        .item_image(4.25, 8.15, 1, 1, "faunel:lasso")
        .image(4.75, 8.75, 0.5, 0.5, can(animal.catch_with_lasso))
        .item_image(6, 8.15, 1, 1, "faunel:net")
        .image(6.5, 8.75, 0.5, 0.5, can(animal.catch_with_net))
        .image(-0.7, -0.5, 17.5, 11.5, "faunel_libri_info_fg.png");
    std::vector<std::string> drops;
    for (const velmora::Drop& drop : animal.drops) drops.emplace_back(drop.name);
    std::vector<std::string> meals = NameList(animal.follow);
    std::erase_if(meals, [&](const std::string& meal) {  // what grows in a field isn't in anybody's hand
      const ItemDef* const item = server_.content.find(meal);
      return item && item->groups["not_in_creative_inventory"];
    });
    show_items(form, meals, 12.45, 8.05);
    show_items(form, drops, 8.5, 8.05);
  }

  void show_items(Form& form, const std::vector<std::string>& items, double x, double y) {
    if (items.empty()) return;
    // One item is drawn at size 1, two at 0.5, and three or more at 0.45, in rows of three. The
    // return above keeps an empty list from dividing by zero.
    const double size = std::max(0.45, 1.0 / double(std::min<size_t>(items.size(), 3))), step = size * 1.5;
    for (size_t i = 0; i < items.size(); ++i)
      form.item_image(x + step * double(i % 3), y + step * double(i / 3), size, size, items[i]);
  }

  /// Every other second the pictures change, and whoever reads an animal's page sees the new ones.
  void turn_pictures() {
    ++turn_;
    // Home pages have no changing pictures and are left as they are.
    for (Player* const player : server_.get_connected_players())
      if (const auto page = page_of(*player); page && chapter_of(entity(*page))) show(*player, *page);
  }

  size_t turn_ = 0;
};

/// Writes the animal that it is held against into the book.
std::optional<ItemStack> record(const Server& server, ItemStack book, const ObjectRef& object) {
  const std::string kind(object.entity_name());
  Table chapters = read_chapters(book.meta());
  // Nothing is returned for what has no chapter, isn't registered or is in the book already, so
  // the book is rewritten only when it gains an animal.
  if (!chapter_of(kind) || !server.content.find_entity(kind) || chapters.get(kind)) return {};
  chapters.set(kind, true);
  book.meta().set("chapters", serialize(std::move(chapters)));
  return book;
}

}  // namespace

void register_guide(Server& server) {
  const auto guide = std::make_shared<Guide>(server);
  const auto open = [guide](Actor* user) {
    if (Player* const player = as_player(user)) guide->show(*player, "home_1");
    return std::optional<ItemStack>();
  };
  server.content.register_craft_item(
      kBook, {.description = "Libri Faunel",
              .inventory_image = "faunel_libri_faunel.png",
              .groups = "book=1",
              .stack_max = 1,
              .on_place = [open](ItemStack, Actor* user, const Pointed&) { return open(user); },
              .on_secondary_use =
                  [&server, open](ItemStack book, Actor* user, const Pointed& pointed) {
                    return pointed.is_object() ? record(server, std::move(book), pointed.ref) : open(user);
                  }});

  for (const char* const green : {"group:color_green", "group:unicolor_green"})
    server.crafting.register_craft(
        shaped(kBook, "- - - / faunel:feather - - / group:book " + std::string(green) + " -"));
  server.crafting.register_craft(shaped("faunel:libri_faunel 2", "- - - / faunel:libri_faunel group:book - / - - -"));
  // Whatever is made of a book that knows animals knows them, too.
  server.on_item_crafted(
      [](ItemStack& result, Player&, const std::vector<ItemStack>& grid, Inventory&) -> std::optional<ItemStack> {
        // Other crafts pass through untouched.
        if (result.name() != kBook) return {};
        Table chapters;
        // The result knows what any of the books knew; an animal found in two of them is entered
        // once.
        for (const ItemStack& used : grid)
          if (used.name() == kBook)
            for (const auto& [kind, known] : read_chapters(used.meta())) chapters.insert_or_assign(kind, known);
        if (!chapters.empty()) result.meta().set("chapters", serialize(std::move(chapters)));
        return result;
      });
}

}  // namespace faunel
