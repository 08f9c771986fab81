// The world's own records: settings, names, files, package storage; and when everything is saved.
#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <fstream>
#include <set>
#include <stdexcept>

#include "engine/base/text.h"
#include "engine/mapgen/chunks.h"
#include "engine/server/impl.h"

namespace engine {
namespace {

constexpr int64_t kSaveEvery = 5'000'000;  // µs of the game, or as long by the wall clock
// These prefixes keep settings and rail families apart from each other and from plain keys such as
// "time" in the same store.
constexpr std::string_view kSetting = "setting:", kRaillike = "raillike:";

// Separators and a leading dot are refused, so a name like "../x" can't lead out of the world's
// folder.
bool good_file_name(std::string_view name) {
  return !name.empty() && name[0] != '.' && std::all_of(name.begin(), name.end(), [](char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_' || c == '.' ||
           c == '-';
  });
}

/// Plain files in the world's folder; the database's own are none of them.
std::set<std::string, std::less<>> find_plain_files(const std::string& folder) {
  // std::less<> lets take_in() search with a string_view without building a string.
  std::set<std::string, std::less<>> found;
  // A world without a folder has no plain files, and directory_iterator would throw on an empty
  // path.
  if (folder.empty()) return found;
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    const std::string name = entry.path().filename();
    // Files ending in .taken were stored at an earlier time; listing them would take them in once
    // more under the longer name.
    const bool ours = name == "lock" || name.starts_with("world.sqlite") || name.ends_with(".taken");
    if (!ours && entry.is_regular_file() && good_file_name(name)) found.insert(name);
  }
  return found;
}

// Processor time is mixed in so that worlds made within the same second can still get different
// seeds.
uint64_t new_seed(Clock& clock) {
  Random source(uint64_t(clock.wall_time()) * 1'000'003 + uint64_t(clock.cpu_time()));
  return uint64_t(source.next()) << 32 | source.next();
}

// Leading zeros make the order of the keys as text the order of the ids: 00009 stands before
// 00010.
std::string name_key(size_t id) { return fmt::format("{:05}", id); }

// Throws instead of falling back to a default, which the next save would write over the record.
// The quoted text may hold anything, so it is stripped of control characters and cut.
[[noreturn]] void refuse_damaged(const std::string& folder, std::string_view key, std::string_view text) {
  throw StorageError(fmt::format("{}: the world's record \"{}\" is damaged; it says \"{}\"", folder, key,
                                 cut_text(remove_controls(text), 100)));
}

}  // namespace

// Only a missing record gives the fallback. One that is there must be a number from end to end:
// "12x" stops the reading before the x and is refused, as are an empty text, a minus sign and a
// number beyond 64 bits.
uint64_t Server::Impl::world_number(std::string_view key, uint64_t fallback) const {
  const auto text = server.storage_engine->get(Store::world, key);
  if (!text) return fallback;
  uint64_t number = 0;
  const char* const end = text->data() + text->size();
  const auto [read_to, error] = std::from_chars(text->data(), end, number);
  if (error != std::errc() || read_to != end) refuse_damaged(folder, key, *text);
  return number;
}
uint64_t Server::Impl::seed() const { return world_number(std::string(kSetting) + "seed", 0); }

// Must run before packages register anything, so that the saved names get their old ids first.
// After it the settings seed, mg_name and chunksize are present, which freeze() relies on.
void Server::Impl::open_world(const ServerOptions& options) {
  folder = options.folder;
  single_player = options.single_player;
  print_sink = options.print_sink;
  plain_files = find_plain_files(folder);
  Storage& storage = *server.storage_engine;
  server.world.storage = &storage;

  for (const std::string& key : storage.keys(Store::names)) {
    const std::string name = storage.get(Store::names, key).value();
    // The id that content gives must be the one in the key. If 00003 and 00007 held the same name,
    // id() would answer 3 for both, and the second key wouldn't match.
    if (name_key(server.content.id(name)) != key)
      throw StorageError(fmt::format("the world's list of node names is damaged: {} stands twice", name));
    ++names_saved;
  }
  for (const std::string& key : storage.keys(Store::world, kRaillike))
    raillike_groups.emplace(key.substr(kRaillike.size()), int(world_number(key, 0)));
  if (const auto text = storage.get(Store::world, "time")) {
    // Text that can't be read becomes an empty value; its missing micros then count as -1 and are
    // refused below.
    const Value state = deserialize(*text).value_or(Value());
    const double micros = state["micros"].number_or(-1);
    // Written as a negation so that NaN is refused, too. The upper bound stays below the largest
    // int64_t, about 9.22e18, which keeps the cast defined.
    if (!(micros >= 0 && micros < 9e18)) refuse_damaged(folder, "time", *text);
    server.time.restore({.micros = int64_t(micros),
                         .time_of_day = state["time_of_day"].number_or(0.25),
                         .held = state["held"].flag_or(false)});
  }
  next_handle = int(world_number("next_handle", 1));

  // What a world was made with stays with it.
  const auto made_with = [&](std::string_view key, std::string wanted, std::string_view fallback) {
    const auto present = server.world_setting(key);
    // Nothing is recorded yet: the wish, or else the fallback, is stored and holds from now on.
    if (!present) return server.set_world_setting(key, wanted.empty() ? fallback : std::string_view(wanted));
    // The recorded value wins; a different wish only earns a warning.
    if (!wanted.empty() && wanted != *present)
      server.log.warning(fmt::format("This world was made with {} {}; {} is ignored.", key, *present, wanted));
  };
  std::string wanted_seed = options.seed ? std::to_string(*options.seed) : "";
  // Checked before made_with() stores anything, or a mistyped name would stay in the world's
  // settings.
  if (!options.generator.empty() && !Mapgen::known_generator(options.generator))
    throw std::runtime_error(fmt::format("no map generator is called \"{}\"", options.generator));
  // Saved names show that the world was in use before, so a missing seed is a loss and not a new
  // world.
  if (names_saved > 0 && !server.world_setting("seed"))
    server.log.warning("This world has lost its seed; land that nobody has seen yet won't fit what is there.");
  // A seed is made up only if none is wanted and none recorded. Otherwise each start would come
  // with a new wish and a warning about it.
  if (wanted_seed.empty() && !server.world_setting("seed")) wanted_seed = std::to_string(new_seed(*server.clock));
  made_with("seed", wanted_seed, "");
  made_with("mg_name", options.generator, "terrain");
  const auto chunksize = options.settings.find("chunksize");
  if (chunksize != options.settings.end()) parse_chunks(chunksize->second);  // throws before a world is made with it
  made_with("chunksize", chunksize == options.settings.end() ? "" : chunksize->second, "5");
  // Adding the elapsed time keeps a reopened world from repeating the random numbers of its first
  // start, while a new world with a given seed starts alike each time.
  server.random.seed(seed() + uint64_t(server.time.micros()));
  saved_at = server.time.micros();
  saved_wall = server.clock->wall_time();
}

/// The world setting `packages` holds `NAME=on` and `NAME=off`; what it doesn't name is as the game has it.
void Server::Impl::choose_packages(const ServerOptions& options) {
  const auto find = [&](std::string_view name) {
    return std::find_if(options.packages.begin(), options.packages.end(), [&](auto& p) { return p.name == name; });
  };
  std::set<std::string> on, off;
  for (const std::string& entry : split(server.world_setting("packages").value_or(""), ' ', false)) {
    // An entry without '=' is all name and counts as off. For "lamps=on" mark is 5, the name is
    // "lamps" and the rest "on".
    const size_t mark = std::min(entry.find('='), entry.size());
    const std::string name = entry.substr(0, mark);
    if (find(name) == options.packages.end())
      server.log.warning(fmt::format("This world knows a package that the game doesn't have: {}", name));
    else
      (mark < entry.size() && is_yes(entry.substr(mark + 1)) ? on : off).insert(name);
  }
  // An explicit list of packages sets aside what the world remembers.
  if (!options.only.empty()) {
    on.clear();
    off.clear();
  }
  // What is switched on now takes its needs along.
  std::vector<std::string> wanted = options.with;
  // "base" stands for all packages marked as base; erase() returns how many entries it removed, so
  // nothing happens if the word wasn't there.
  if (std::erase(wanted, "base"))
    for (const PackageInfo& package : options.packages)
      if (package.base) wanted.emplace_back(package.name);
  // A worklist: a package that gets switched on puts its needs on the list. One that is on already
  // isn't followed again, so packages that need each other don't keep the loop going.
  while (!wanted.empty()) {
    const std::string name = wanted.back();
    wanted.pop_back();
    off.erase(name);
    if (const auto package = find(name); package != options.packages.end() && on.insert(name).second)
      for (const std::string& need : NameList(package->needs)) wanted.push_back(need);
  }
  // Hands on the names that the loop left out as well: those that no package has, and the word
  // "base".
  on.insert(options.with.begin(), options.with.end());
  // Comes after the needs were collected, so `without` wins over `with` and over what other
  // packages need.
  for (const std::string& name : options.without) {
    on.erase(name);
    off.insert(name);
  }

  // What is a world of its own stays out of those that were made with other land.
  const auto land = server.world_setting("mg_name");
  for (const PackageInfo& package : options.packages) {
    const std::string name(package.name), own_land(package.generator);
    // A new world has no mg_name yet and so accepts any package; a package without a generator
    // fits every land.
    if (!land || own_land.empty() || own_land == *land) continue;
    // Warns only about a package that would have been on; the others are switched off silently.
    if (on.erase(name) || std::count(options.only.begin(), options.only.end(), name))
      server.log.warning(
          fmt::format("This world was made with mg_name {}; {} is ignored, and {} with it.", *land, own_land, name));
    off.insert(name);
  }
  server.packages.source_folder = options.source_folder;
  server.packages.choose(options.packages, options.only, {on.begin(), on.end()}, {off.begin(), off.end()});

  // A new world takes its generator from a chosen package. This has to be recorded before
  // open_world(), which would otherwise fill in its own fallback.
  for (const PackageInfo& package : server.packages.chosen())
    if (!land && !package.generator.empty()) server.set_world_setting("mg_name", package.generator);
  // Only departures from a package's default are kept: one that is off by default and now on gives
  // "name=on", one that is on by default and still on gives nothing. A default that changes later
  // thus reaches the worlds that never departed from it.
  std::vector<std::string> kept;
  for (const PackageInfo& package : options.packages)
    if (const bool is_on = server.packages.has(package.name); is_on == package.off)
      kept.push_back(fmt::format("{}={}", package.name, is_on ? "on" : "off"));
  server.set_world_setting("packages", engine::join(kept, " "));
}

// Puts all that changed into storage but doesn't commit; save() and save_when_due() do that.
// Callbacks run first, so that what they change is part of the same save.
void Server::Impl::put_changes() {
  Storage& storage = *server.storage_engine;
  server.objects.rest_strays();  // runs callbacks, too
  run_all(server, "on_save", server.on_save);
  // Once more, as the on_save callbacks may have changed objects.
  server.objects.rest_strays();
  server.world.save_blocks();
  for (Player* player : server.get_connected_players()) store_player(*player, bool(player->ref().parent()));
  // Writes only names that are new since the last time: with 40 saved and 42 known, the keys 00040
  // and 00041. Coming after callbacks and blocks, it includes names that turned up during them.
  for (; names_saved < server.content.id_count(); ++names_saved)
    storage.put(Store::names, name_key(names_saved), std::string(server.content.name(ContentId(names_saved))));
  const WorldTime::State state = server.time.state();
  Table time;
  // A double holds whole microseconds exactly up to 2^53, some 285 years of game time.
  time.set("micros", double(state.micros));
  time.set("time_of_day", state.time_of_day);
  time.set("held", state.held);
  storage.put(Store::world, "time", serialize(time));
  storage.put(Store::world, "next_handle", std::to_string(next_handle));
  saved_at = server.time.micros();
  saved_wall = server.clock->wall_time();
}

void Server::Impl::save_when_due() {
  // Either clock alone can make a save due, so a game that runs slowly is still saved by wall
  // time. That one counts in seconds, hence the division of 5'000'000 to 5.
  if (server.time.micros() - saved_at < kSaveEvery && server.clock->wall_time() - saved_wall < kSaveEvery / 1'000'000)
    return;
  put_changes();
  server.storage_engine->commit();
  // A step doesn't normally wait for the commit. It does when plain files were taken in, as these
  // may be renamed only once their text is stored.
  if (!taken_files.empty() && server.storage_engine->wait()) rename_taken();
}

// Waits for storage, so true means that the commit went through. After crash() nothing more is
// written.
bool Server::save() {
  if (impl_->crashed) return false;
  impl_->put_changes();
  storage_engine->commit();
  if (!storage_engine->wait()) return false;
  impl_->rename_taken();
  return true;
}

// Lets commits already under way finish, then bars further saves; the destructor skips its orderly
// close as well.
void Server::crash() {
  storage_engine->wait();
  impl_->crashed = true;
}

std::optional<std::string> Server::world_setting(std::string_view key) const {
  return storage_engine->get(Store::world, std::string(kSetting) + std::string(key));
}
void Server::set_world_setting(std::string_view key, std::string_view text) {
  storage_engine->put(Store::world, std::string(kSetting) + std::string(key), std::string(text));
}

int Server::raillike_group(std::string_view family) {
  // A known family keeps its number, and a new one gets the count so far plus one: the third
  // family gets 3. The number is stored at once, so it stays the same after a restart.
  const auto [at, made] = impl_->raillike_groups.emplace(family, int(impl_->raillike_groups.size()) + 1);
  if (made) storage_engine->put(Store::world, std::string(kRaillike) + std::string(family), std::to_string(at->second));
  return at->second;
}

// ---- World files

/// A plain file that somebody put into the world's folder becomes the world file of that name.
void Server::Impl::take_in(std::string_view name) {
  const auto at = plain_files.find(name);
  if (at == plain_files.end()) return;
  std::ifstream file(std::filesystem::path(folder) / *at, std::ios::binary);
  std::string text((std::istreambuf_iterator<char>(file)), {});
  // A file that can't be read is left under its name, and whatever storage holds for that name
  // stays in use.
  if (file.bad() || !file.is_open()) {
    server.log.error(fmt::format("{}/{} can't be read", folder, name));
  } else {
    server.storage_engine->put(Store::files, name, std::move(text));
    // Renaming waits for the commit; done here, a crash in between could leave the text neither in
    // storage nor under its old name.
    taken_files.push_back(*at);
  }
  // Whether it was read or not, the file is considered once per start, so it can't replace what is
  // written later. The iterator is used above and must not be used after this.
  plain_files.erase(at);
}
void Server::Impl::rename_taken() {
  for (const std::string& name : taken_files) {
    const std::filesystem::path file = std::filesystem::path(folder) / name;
    std::error_code error;
    // The overload with an error code doesn't throw, so one stubborn file can't keep the others
    // from being renamed.
    std::filesystem::rename(file, file.string() + ".taken", error);
    if (error) server.log.warning(fmt::format("{}: can't be renamed: {}", file.string(), error.message()));
  }
  taken_files.clear();
}

std::optional<std::string> Server::read_world_file(std::string_view name) {
  if (!good_file_name(name)) return {};
  impl_->take_in(name);
  return storage_engine->get(Store::files, name);
}
void Server::write_world_file(std::string_view name, std::string_view text) {
  if (!good_file_name(name)) throw std::invalid_argument(fmt::format("\"{}\" is no name for a world file", name));
  // The plain file goes first. Left for later, it would replace the new text at the next read.
  impl_->take_in(name);
  storage_engine->put(Store::files, name, std::string(text));
}
void Server::remove_world_file(std::string_view name) {
  if (!good_file_name(name)) return;
  // Without this, a plain file of that name would bring the removed file back at the next read.
  impl_->take_in(name);
  storage_engine->remove(Store::files, name);
}
void Server::keep_unreadable(std::string_view name, std::string_view text) {
  std::string kept = std::string(name) + ".unreadable";
  // Tries name.unreadable, name.unreadable2, name.unreadable3 and so on until one is free, so no
  // earlier copy is overwritten. A copy with the same text ends the search, and repeated starts
  // don't pile up copies.
  for (int n = 2; const auto present = storage_engine->get(Store::files, kept); ++n) {
    if (*present == text) return;  // kept at an earlier start
    kept = fmt::format("{}.unreadable{}", name, n);
  }
  write_world_file(kept, text);
  log.error(fmt::format("World file {} can't be read; it is kept as {}.", name, kept));
}

// ---- Package storage

PackageStorage Server::storage() {
  // The current package decides whose keys are seen, so without one there is nothing to open.
  if (content.current_package.empty()) throw std::logic_error("storage() is for a package's init and callbacks");
  return PackageStorage(*storage_engine, content.current_package);
}

// The colon closes the prefix: the keys of package "a" don't take in those of "ab".
PackageStorage::PackageStorage(Storage& storage, std::string package)
    : storage_(&storage), package_(std::move(package) + ":") {}
std::string PackageStorage::get(std::string_view key) const {
  return storage_->get(Store::packages, package_ + std::string(key)).value_or("");
}
int64_t PackageStorage::get_int(std::string_view key) const {
  // A double would round whole numbers beyond 2^53.
  Metadata number;  // reads whole numbers of any size exactly
  number.set(key, get(key));
  return number.get_int(key);
}
double PackageStorage::get_float(std::string_view key) const { return parse_number(get(key)).value_or(0); }
void PackageStorage::set(std::string_view key, std::string_view text) {
  // get() answers "" for a missing key anyway, so an empty text is stored as no record, and all()
  // doesn't list it.
  if (text.empty()) return storage_->remove(Store::packages, package_ + std::string(key));
  storage_->put(Store::packages, package_ + std::string(key), std::string(text));
}
void PackageStorage::set_int(std::string_view key, int64_t value) { set(key, std::to_string(value)); }
void PackageStorage::set_float(std::string_view key, double value) { set(key, number_text(value)); }
std::map<std::string, std::string> PackageStorage::all() const {
  std::map<std::string, std::string> found;
  // Keys come with the package's prefix, which is cut off for the caller but needed to fetch the
  // text.
  for (const std::string& key : storage_->keys(Store::packages, package_))
    found.emplace(key.substr(package_.size()), storage_->get(Store::packages, key).value_or(""));
  return found;
}

}  // namespace engine
