// The list of all items: what a search, a category and the folding of like things leave of it.
#include <numeric>

#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

constexpr size_t kMostLanguages = 20;  // clients say which they speak, whatever that is

struct FilterCall {
  // Points into `search_filters`, so a query must not outlive the registered filter.
  const SearchFilter* filter;
  std::vector<std::string> values;
};
/// `plank +groups=wood,tree`: the words before the first filter, and the filters that somebody has registered.
struct Query {
  // True as soon as a well-formed filter was written, even if nobody registered its name; `calls`
  // holds just the registered ones.
  bool filters = false;
  std::string plain{};
  std::vector<FilterCall> calls{};
};

bool is_word(char c) { return std::isalnum(uint8_t(c)) || c == '_'; }

Query read_query(const Tabrix& tabrix, const std::string& text) {
  Query query;
  for (size_t at = text.find('+'); at != text.npos && !tabrix.search_filters.empty(); at = text.find('+', at + 1)) {
    size_t equals = at + 1;
    while (equals < text.size() && is_word(text[equals])) ++equals;
    size_t end = equals + 1;
    while (end < text.size() && (is_word(text[end]) || text[end] == ',')) ++end;
    // Name, equals sign and value must all be there, otherwise the plus is skipped. In `plank
    // +groups=wood,tree`, `at` is 6, `equals` 13 and `end` 23, which gives the name `groups` and
    // the values `wood,tree`.
    if (equals == at + 1 || equals >= text.size() || text[equals] != '=' || end == equals + 1) continue;
    if (!std::exchange(query.filters, true)) query.plain = trim(std::string_view(text).substr(0, at));
    const auto filter = tabrix.search_filters.find(text.substr(at + 1, equals - at - 1));
    if (filter != tabrix.search_filters.end())
      query.calls.push_back({&filter->second, split(text.substr(equals + 1, end - equals - 1), ',', false)});
  }
  return query;
}

void find_by_text(Screen& screen, const std::string& language, PlayerData& data) {
  data.items.clear();
  const std::vector<std::string>& texts = wording(screen, language).search;
  const Query query = read_query(screen.tabrix, data.filter);
  // Next to filters the plain words are sought as one phrase, and an empty phrase matches
  // everything. Without filters the words may stand anywhere, in any order, but all must occur.
  const std::vector<std::string> words =
      query.filters ? std::vector<std::string>{query.plain} : split(data.filter, ' ', false);
  // Filters were asked for but none is registered: the list stays empty instead of ignoring them.
  if (query.filters && query.calls.empty()) return;
  for (int i = 0; i < screen.guide.listed(); ++i) {
    const std::string_view text = texts[size_t(i)];
    if (!std::all_of(words.begin(), words.end(), [&](auto& word) { return text.find(word) != text.npos; })) continue;
    const std::string_view name = screen.guide.things()[size_t(i)].name;
    if (std::all_of(query.calls.begin(), query.calls.end(),
                    [&](const FilterCall& call) { return (*call.filter)(name, call.values); }))
      data.items.push_back(i);
  }
}

void list_all(const Screen& screen, PlayerData& data) {
  data.items.resize(size_t(screen.guide.listed()));
  std::iota(data.items.begin(), data.items.end(), 0);
}

}  // namespace

// Search texts are made once per language and share their index with the guide's listed things. A
// call for a new language may clear the whole cache, so don't hold an earlier reference across it.
Wording& wording(Screen& screen, const std::string& language) {
  const auto known = screen.wordings.find(language);
  if (known != screen.wordings.end()) return known->second;
  if (screen.wordings.size() >= kMostLanguages) screen.wordings.clear();
  Wording& wording = screen.wordings[language];
  for (int i = 0; i < screen.guide.listed(); ++i) {
    const Guide::Thing& thing = screen.guide.things()[size_t(i)];
    wording.search.push_back(
        std::string(thing.name) + ' ' +
        lower(strip_escapes(screen.server.translations.translate(language, thing.def->description))));
  }
  wording.buttons.resize(wording.search.size());
  return wording;
}

bool compression_active(const Screen& screen, const PlayerData& data) {
  // Folding stops during a search, so that a hit inside a group isn't hidden behind the thing that
  // stands for it.
  return data.collapse && screen.tabrix.recipe_filters.empty() && data.filter.empty();
}
bool is_compressible(const Screen& screen, const PlayerData& data, std::string_view item) {
  return compression_active(screen, data) && screen.tabrix.compress_groups.contains(item);
}

void search(Screen& screen, const Player& player, PlayerData& data) {
  data.expand.clear();
  find_by_text(screen, player.language, data);
}

void sort_by_category(Screen& screen, const Player& player, PlayerData& data) {
  if (data.filter.empty()) {
    data.expand.clear();
    list_all(screen, data);
  } else {
    search(screen, player, data);
  }
  // `itab` counts from 1. A place outside the categories leaves the list as the search made it.
  if (data.itab < 1 || data.itab > int(screen.tabrix.minitabs.size())) return;
  // Despite its name the sorter is a yes-or-no test: items it refuses are removed, and the rest
  // keep the guide's order.
  const auto sorter = screen.tabrix.minitabs[size_t(data.itab) - 1].sorter;
  std::erase_if(data.items, [&](int item) { return !sorter(screen.guide.things()[size_t(item)].name, data); });
}

void reset_browsing(Screen& screen, const Player& player, PlayerData& data) {
  data.filter.clear();
  data.expand.clear();
  data.pagenum = 1;
  data.query_item.clear();
  data.recipes = data.usages = {};
  data.enable_search = data.goto_page = data.confirm_trash = data.show_settings = false;
  data.show_setting = "home";
  list_all(screen, data);
  // The first category is taken to be the full list, so its sorter isn't run. The filter is
  // already empty here, so this starts from all items again.
  if (data.itab > 1) sort_by_category(screen, player, data);
}

RecipeLists visible_recipes(const Screen& screen, Player& player, std::string_view item) {
  const int thing = screen.guide.find(screen.server.content.resolve(item));
  RecipeLists lists{.recipes = screen.guide.recipes(thing), .usages = screen.guide.usages(thing)};
  // Filters run in the order of their names, each on what the one before left. Once a list is
  // empty, later filters aren't asked about it.
  for (const auto& [name, filter] : screen.tabrix.recipe_filters) {
    if (!lists.recipes.empty()) lists.recipes = filter(std::move(lists.recipes), player);
    if (!lists.usages.empty()) lists.usages = filter(std::move(lists.usages), player);
  }
  return lists;
}

std::vector<ShownItem> shown_items(Screen& screen, Player& player, const PlayerData& data) {
  const Guide& guide = screen.guide;
  const Tabrix& tabrix = screen.tabrix;
  // The marks are rebuilt when the number of compressed names differs from last time. That relies
  // on names being added or removed, not exchanged one for one.
  if (screen.folded_names != tabrix.compressed.size() || screen.folded.empty()) {
    screen.folded_names = tabrix.compressed.size();
    screen.folded.assign(size_t(guide.listed()), false);
    for (const std::string& name : tabrix.compressed)
      if (const int thing = guide.find(name); thing >= 0 && thing < guide.listed()) screen.folded[size_t(thing)] = true;
  }
  const bool folds = compression_active(screen, data);
  const bool all = screen.is_creative(player) || !tabrix.recipe_filters.empty();
  // No item has the place -1, so nothing is unfolded then.
  const int unfolded = folds && !data.expand.empty() ? guide.find(data.expand) : -1;
  std::vector<ShownItem> shown;
  shown.reserve(data.items.size() + 64);
  for (const int item : data.items) {
    // Folded things are left out, as are things the guide doesn't know yet, unless the player is
    // creative or recipe filters are registered.
    if ((folds && screen.folded[size_t(item)]) || !(all || guide.known(item))) continue;
    shown.push_back({item});
    if (item != unfolded) continue;
    // The unfolded thing appears twice: as the head pushed above, and flagged inside its group,
    // which is sorted by place. With thing 5 and members 3 and 9 the list reads 5, 3, 5, 9.
    std::vector<ShownItem> group{{item, true}};
    // `expand` must be a key of `compress_groups` here, because the result of find is used without
    // a check.
    for (const std::string& name : tabrix.compress_groups.find(data.expand)->second)
      if (const int member = guide.find(name); member >= 0 && guide.things()[size_t(member)].shown)
        group.push_back({member});
    std::sort(group.begin(), group.end(), [](auto& a, auto& b) { return a.thing < b.thing; });
    shown.insert(shown.end(), group.begin(), group.end());
  }
  return shown;
}

}  // namespace tabrix
