// A book about the animals that its owner has met.
#include <fstream>

#include "engine/server/clients.h"
#include "faunel/faunel.h"

namespace faunel {

using namespace engine;

namespace {

constexpr std::string_view kBook = "faunel:libri_faunel", kPrefix = "faunel:libri_";
constexpr const char* kScales[] = {"0.25", "0.5", "0.75", "1"};

struct Chapter {
  std::string_view animal, biomes;  // the group whose land is shown
};
constexpr Chapter kChapters[] = {
    {"bat", "cave"},          {"cat", "urban"},       {"chicken", "tropical"},    {"cow", "grassland"},
    {"fox", "boreal"},        {"frog", "swamp"},      {"grizzly_bear", "boreal"}, {"horse", "grassland"},
    {"opossum", "temperate"}, {"owl", "temperate"},   {"pig", "temperate"},       {"rat", "urban"},
    {"reindeer", "boreal"},   {"sheep", "grassland"}, {"song_bird", "temperate"}, {"tropical_fish", "ocean"},
    {"turkey", "boreal"},     {"wolf", "boreal"}};
/// Where each of the three home pages begins.
struct Home {
  size_t first;
  double x;
};
constexpr Home kHomes[] = {{0, 10.25}, {4, 1.75}, {12, 1.75}};

std::string entity(std::string_view animal) { return "faunel:" + std::string(animal); }
const Chapter* chapter_of(std::string_view kind) {
  const auto found = std::ranges::find_if(kChapters, [&](const Chapter& c) { return entity(c.animal) == kind; });
  return found == std::end(kChapters) ? nullptr : found;
}
Table read_chapters(const Metadata& book) {
  const std::optional<Value> kept = deserialize(book.get("chapters"));
  return kept && kept->table() ? *kept->table() : Table();
}
/// The book that a player holds, as far as it is one.
std::vector<const Chapter*> chapters_in_hand(Player& player) {
  std::vector<const Chapter*> chapters;
  if (!wields(player, kBook)) return chapters;
  const Table known = read_chapters(player.wielded_item().meta());
  for (const Chapter& chapter : kChapters)
    if (known.get(entity(chapter.animal))) chapters.push_back(&chapter);
  return chapters;
}

std::string biome_picture(const Content& content, std::string_view name) {
  std::string top = "unknown_node.png", side = top;
  for (const BiomeDef& biome : content.biomes()) {
    if (biome.name != name || !biome.node_top) continue;
    const ItemDef* const node = content.find(*biome.node_top);
    if (!node || node->tiles.empty()) continue;
    top = node->tiles[0].name;
    side = node->tiles.size() > 2 ? node->tiles[2].name : top;
  }
  return "[inventorycube{" + replace_all(top + '{' + side + '{' + side, "^", "&");
}

/// What there is to see of an animal, one after the other.
struct Look {
  std::string_view mesh, texture;
};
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

class Guide {
 public:
  explicit Guide(Server& server) : server_(server) {
    const auto kept = deserialize(server.storage().get("libri_font_size"));
    if (kept && kept->table())
      for (const auto& [name, scale] : *kept->table())
        if (const auto* const reader = std::get_if<std::string>(&name)) set_scale(*reader, scale.text_or(""));
    server.on_save([this] {
      Table scales;
      for (const auto& [name, scale] : scales_) scales.set(name, scale);
      server_.storage().set("libri_font_size", serialize(std::move(scales)));
    });
    server.every(2, [this] { turn_pages(); });
  }

  void open(Player& player) { show(player, "home_1"); }
  /// Answers what a reader pressed.
  bool answer(Player& player, std::string_view page, const Fields& fields) {
    if (page != page_of(page)) return false;
    for (const Chapter* const chapter : chapters_in_hand(player))
      if (fields.contains("btn_" + std::string(chapter->animal))) return show(player, chapter->animal), true;
    const int home = page.starts_with("home_") ? page.back() - '0' : 0;
    const int other = home + (fields.contains("btn_next") ? 1 : fields.contains("btn_last") ? -1 : 0);
    if (home && other != home) {
      if (other >= 1 && other <= int(std::size(kHomes))) show(player, "home_" + std::to_string(other));
      return true;
    }
    const auto scale = fields.find("drp_font_scale");
    if (scale != fields.end() && set_scale(player.name(), scale->second) && !fields.contains("quit"))
      show(player, page);
    return true;
  }

 private:
  /// The page of that name, "" when there is none.
  static std::string_view page_of(std::string_view page) {
    if (chapter_of(entity(page))) return page;
    return page == "home_1" || page == "home_2" || page == "home_3" ? page : std::string_view();
  }
  bool set_scale(const std::string& reader, std::string_view scale) {
    const bool known = std::ranges::find(kScales, scale) != std::end(kScales);
    if (known) scales_[reader] = scale;
    return known;
  }

  void show(Player& player, std::string_view page) {
    Form form;
    form.version(3).size(16, 10).background(-0.7, -0.5, 17.5, 11.5, "faunel_libri_bg.png");
    if (page.starts_with("home_"))
      show_home(form, player, page.back() - '0');
    else
      show_chapter(form, player, *chapter_of(entity(page)));
    form.style("drp_font_scale", {{"noclip", "true"}})
        .dropdown(17, 0, 0.75, 0.5, "drp_font_scale", {std::begin(kScales), std::end(kScales)}, 1)
        .style("drp_font_scale", {{"noclip", "true"}});
    if (!page.starts_with("home_")) {
      const Animal& animal = *server_.content.find_entity(entity(page))->is<Animal>();
      std::vector<std::string> drops;
      for (const velmora::Drop& drop : animal.drops) drops.emplace_back(drop.name);
      show_items(form, NameList(animal.follow), 12.45, 8.05);
      show_items(form, drops, 8, 8.05);
    }
    server_.show_form(player, std::string(kPrefix) + std::string(page), form);
  }

  void show_home(Form& form, Player& player, int number) {
    if (number == 1) text(form, player, 0, 1.5, 24, "home");
    const Home& home = kHomes[number - 1];
    const auto chapters = chapters_in_hand(player);
    double x = home.x, y = 1.5;
    for (size_t i = home.first; i < chapters.size() && x <= 10.25; ++i) {
      const std::string animal(chapters[i]->animal);
      form.button(x, y, 4, 1, "btn_" + animal, correct_name(animal));
      if ((y += 2) > 7.5) x += 8.5, y = 1.5;
    }
    if (chapters.size() > home.first + 4)
      form.image_button(15, 9, 1, 1, "faunel_libri_icon_next.png", "btn_next", "", true, false);
    if (home.first > 3) form.image_button(1, 9, 1, 1, "faunel_libri_icon_last.png", "btn_last", "", true, false);
  }

  void show_chapter(Form& form, Player& player, const Chapter& chapter) {
    const Animal& animal = *server_.content.find_entity(entity(chapter.animal))->is<Animal>();
    text(form, player, 8, 1.5, 20, chapter.animal);
    if (const std::vector<Look> looks = looks_of(animal); !looks.empty()) {
      const Look& look = looks[turn_ % looks.size()];
      form.raw("model[1.5,1.5;5,5;mesh;" + escape_form(look.mesh) + ";" + escape_form(look.texture) +
               ";-30,225;false;false;0,0;0]");
    }
    const NameList& biomes =
        server_.packages.get<Faunel>().registered_biome_groups.at(std::string(chapter.biomes)).biomes;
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
  }

  void show_items(Form& form, const std::vector<std::string>& items, double x, double y) {
    if (items.empty()) return;
    const double size = std::max(0.45, 1.0 / double(std::min<size_t>(items.size(), 3))), step = size * 1.5;
    for (size_t i = 0; i < items.size(); ++i)
      form.item_image(x + step * double(i % 3), y + step * double(i / 3), size, size, items[i]);
  }

  void text(Form& form, const Player& player, double x, double y, double size, std::string_view name) {
    const std::string& lines = read(name);
    if (lines.empty()) return;
    const auto chosen = scales_.find(player.name());
    const double scale = chosen == scales_.end() ? 1 : parse_number(chosen->second).value_or(1);
    form.hypertext(x + 0.35 - 0.35 * scale, y, 8, 9, "text",
                   "<global color=#000000 size=" + number_text(size * scale) + " halign=center>" + lines);
  }
  const std::string& read(std::string_view name) {
    const auto [text, first] = texts_.try_emplace(std::string(name));
    if (first) {
      std::ifstream in(server_.packages.path("faunel") + "/libri/faunel_libri_" + std::string(name) + ".txt");
      for (std::string line; std::getline(in, line);) text->second += line + '\n';
    }
    return text->second;
  }

  /// Every other second the pictures change, and whoever reads an animal's page sees the new ones.
  void turn_pages() {
    ++turn_;
    for (Player* const player : server_.get_connected_players()) {
      if (!server_.clients().form_open(*player)) continue;
      const std::string name = server_.clients().form(*player).name;
      if (name.starts_with(kPrefix) && chapter_of(entity(name.substr(kPrefix.size()))))
        show(*player, name.substr(kPrefix.size()));
    }
  }

  Server& server_;
  std::map<std::string, std::string, std::less<>> scales_;  // of readers
  std::map<std::string, std::string, std::less<>> texts_;
  size_t turn_ = 0;
};

/// Writes the animal that it is held against into the book.
std::optional<ItemStack> record(const Server& server, ItemStack book, const ObjectRef& object) {
  const std::string kind(object.entity_name());
  Table chapters = read_chapters(book.meta());
  if (!chapter_of(kind) || !server.content.find_entity(kind) || chapters.get(kind)) return {};
  chapters.set(kind, true);
  book.meta().set("chapters", serialize(std::move(chapters)));
  return book;
}

}  // namespace

void register_guide(Server& server) {
  const auto guide = std::make_shared<Guide>(server);
  const auto open = [guide](Actor* user) {
    if (Player* const player = as_player(user)) guide->open(*player);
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
  server.on_form_submitted([guide](Player& player, const std::string& form, const Fields& fields) {
    return form.starts_with(kPrefix) && guide->answer(player, std::string_view(form).substr(kPrefix.size()), fields);
  });

  for (const char* const green : {"group:color_green", "group:unicolor_green"})
    server.crafting.register_craft(
        shaped(kBook, "- - - / faunel:feather - - / group:book " + std::string(green) + " -"));
  server.crafting.register_craft(shaped("faunel:libri_faunel 2", "- - - / faunel:libri_faunel group:book - / - - -"));
  // Whatever is made of a book that knows animals knows them, too.
  server.on_item_crafted(
      [](ItemStack& result, Player&, const std::vector<ItemStack>& grid, Inventory&) -> std::optional<ItemStack> {
        if (result.name() != kBook) return {};
        Table chapters;
        for (const ItemStack& used : grid)
          if (used.name() == kBook)
            for (const auto& [kind, known] : read_chapters(used.meta())) chapters.insert_or_assign(kind, known);
        if (!chapters.empty()) result.meta().set("chapters", serialize(std::move(chapters)));
        return result;
      });
}

}  // namespace faunel
