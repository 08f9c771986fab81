/*
 * Stores a world's records as texts by store and key, either in a map in memory or in an SQLite
 * file inside a locked folder. Opening the file kind runs in a fixed order: look for an earlier
 * world, make and lock the folder, open the writing connection, bring the tables up to date, then
 * open the reading one. After that reads share one connection under a mutex, while a write runs as
 * one transaction on the other without taking that mutex. SQLite's failures become StorageError,
 * with a text the operator can act on.
 */
#include "engine/world/database.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sqlite3.h>
#include <sys/file.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <mutex>

namespace engine {
namespace {

constexpr int kFormat = 2;  // of the database; kept as its user_version
// table() takes a Store's number as the place in this list, so reordering would send stores to
// other tables. A name added here reaches existing worlds only when kFormat goes up too.
constexpr std::array kTables = {"world", "names", "blocks", "block_times", "players", "packages", "files"};

class MemoryDatabase final : public Database {
 public:
  std::optional<std::string> get(const RecordKey& key) override {
    const std::lock_guard lock(mutex_);
    const auto it = records_.find(key);
    return it == records_.end() ? std::nullopt : std::optional(it->second);
  }
  std::vector<std::string> keys(Store store, std::string_view prefix) override {
    const std::lock_guard lock(mutex_);
    std::vector<std::string> found;
    for (auto it = records_.lower_bound({store, std::string(prefix)});
         it != records_.end() && it->first.first == store && it->first.second.starts_with(prefix); ++it)
      found.push_back(it->first.second);
    return found;
  }
  void write(const std::map<RecordKey, std::optional<std::string>>& records) override {
    const std::lock_guard lock(mutex_);
    for (const auto& [key, value] : records) {
      if (value)
        records_.insert_or_assign(key, *value);
      else
        records_.erase(key);
    }
  }

 private:
  std::mutex mutex_;
  std::map<RecordKey, std::string> records_;
};

/// One connection with its prepared statements.
class Connection {
 public:
  Connection(std::string file, int flags) : Connection(std::move(file)) {  // so that what fails below is closed
    const std::string path =
        file_.starts_with("file:") ? "./" + file_ : file_;  // else it would be taken for an address
    // With NOMUTEX SQLite doesn't guard the connection itself, so two threads must not use it at
    // once: reading_ sees to that for the reader, and the writer is left to one thread.
    if (sqlite3_open_v2(path.c_str(), &db_, flags | SQLITE_OPEN_NOMUTEX, nullptr) != SQLITE_OK) fail();
    // SQLite falls back to reading only when the system forbids writing; without this check the
    // first write would be what fails.
    if (sqlite3_db_readonly(db_, "main") == 1) throw StorageError(file_ + ": can't write to it: Permission denied");
    sqlite3_busy_timeout(db_, 10'000);
  }
  Connection(const Connection&) = delete;
  ~Connection() {
    // sqlite3_close refuses while statements are left, so they go first. A null one, left by a
    // failed prepare, does no harm.
    for (auto& [text, statement] : statements_) sqlite3_finalize(statement);
    sqlite3_close(db_);
  }
  void run(const char* sql) {
    if (sqlite3_exec(db_, sql, nullptr, nullptr, nullptr) != SQLITE_OK) fail();
  }
  /// A fresh run of a statement with these texts bound; kept for the next time.
  sqlite3_stmt* bind(const std::string& sql, std::initializer_list<std::string_view> texts) {
    sqlite3_stmt*& statement = statements_[sql];
    if (!statement && sqlite3_prepare_v2(db_, sql.c_str(), -1, &statement, nullptr) != SQLITE_OK) fail();
    // A statement that is still running takes no new values.
    sqlite3_reset(statement);
    int index = 0;
    // Texts are bound without a copy and must outlive the run. A null pointer would bind NULL, so
    // an empty text gets "" and stays an empty blob.
    for (const auto text : texts)
      if (sqlite3_bind_blob64(statement, ++index, text.data() ? text.data() : "", text.size(), SQLITE_STATIC) !=
          SQLITE_OK)
        fail();
    return statement;
  }
  /// True while there is a row.
  bool next(sqlite3_stmt* statement) {
    const int result = sqlite3_step(statement);
    if (result == SQLITE_ROW) return true;
    if (result != SQLITE_DONE) fail(statement);
    // A caller that stops before the last row must reset the statement itself; otherwise the read
    // transaction stays open and later reads keep seeing the old state.
    sqlite3_reset(statement);
    return false;
  }
  int number(const char* sql) {
    auto* const statement = bind(sql, {});
    const int value = next(statement) ? sqlite3_column_int(statement, 0) : 0;
    sqlite3_reset(statement);
    return value;
  }

 private:
  explicit Connection(std::string file) : file_(std::move(file)) {}
  [[noreturn]] void fail(sqlite3_stmt* running = nullptr) {
    // Read before anything else touches the connection, since another call may replace them. After
    // an attempt to open, db_ is null only when SQLite had no memory for the connection.
    const int code = db_ ? sqlite3_errcode(db_) : SQLITE_NOMEM, system = db_ ? sqlite3_system_errno(db_) : 0;
    std::string why = db_ ? sqlite3_errmsg(db_) : "out of memory";
    if (system && code != SQLITE_FULL) why += fmt::format(" ({})", std::strerror(system));
    if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB)
      why = fmt::format(
          "it is damaged ({}). Put a copy of the world's folder in its place, or save what is left in another: "
          "mkdir NEW; sqlite3 '{}' .dump | sed 's/^ROLLBACK.*/COMMIT;/' | sqlite3 NEW/world.sqlite",
          why, file_);
    if (running) sqlite3_reset(running);
    throw StorageError(file_ + ": " + why);
  }
  const std::string file_;
  sqlite3* db_ = nullptr;
  std::map<std::string, sqlite3_stmt*> statements_;
};

std::string column(sqlite3_stmt* row) {
  const auto* const data = static_cast<const char*>(sqlite3_column_blob(row, 0));
  return data ? std::string(data, size_t(sqlite3_column_bytes(row, 0))) : std::string();
}

/// Keeps a second server out of the same world; the system lifts it when the process ends.
class FolderLock {
 public:
  explicit FolderLock(const std::string& folder)
      : file_(open((folder + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644)) {
    if (file_ < 0) throw StorageError(fmt::format("{}: can't write here: {}", folder, std::strerror(errno)));
    if (flock(file_, LOCK_EX | LOCK_NB) == 0) return;
    // A constructor that throws runs no destructor, so the file is closed by hand.
    close(file_);
    throw StorageError(fmt::format("{}: this world is open in another server", folder));
  }
  FolderLock(const FolderLock&) = delete;
  ~FolderLock() { close(file_); }

 private:
  int file_;
};

// Has to run before the folder is locked and the database opened, as both make these files. A lock
// alone counts as a world too, so that a lost database file is noticed.
bool had_world(const std::string& folder) {
  std::error_code error;
  return std::filesystem::exists(folder + "/world.sqlite", error) || std::filesystem::exists(folder + "/lock", error);
}

std::string prepared_folder(const std::string& folder) {
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  if (error) throw StorageError(fmt::format("{}: can't make the world's folder: {}", folder, error.message()));
  return folder;
}

class SqliteDatabase final : public Database {
 public:
  SqliteDatabase(const std::string& folder, Log& log)
      : had_world_(had_world(folder)),
        lock_(prepared_folder(folder)),
        writer_(folder + "/world.sqlite", SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE),
        reader_((prepare(folder, log), folder + "/world.sqlite"), SQLITE_OPEN_READWRITE) {}

  std::optional<std::string> get(const RecordKey& key) override {
    const std::lock_guard lock(reading_);
    auto* const row = reader_.bind(fmt::format("SELECT value FROM {} WHERE key = ?", table(key.first)), {key.second});
    if (!reader_.next(row)) return {};
    std::string value = column(row);
    sqlite3_reset(row);
    return value;
  }

  std::vector<std::string> keys(Store store, std::string_view prefix) override {
    const std::lock_guard lock(reading_);
    std::vector<std::string> found;
    // Blobs compare byte by byte, so keys with the prefix stand together from the first row on,
    // and the first key without it ends the search.
    auto* const row =
        reader_.bind(fmt::format("SELECT key FROM {} WHERE key >= ? ORDER BY key", table(store)), {prefix});
    while (reader_.next(row)) {
      std::string key = column(row);
      if (!key.starts_with(prefix)) break;
      found.push_back(std::move(key));
    }
    sqlite3_reset(row);
    return found;
  }

  void write(const std::map<RecordKey, std::optional<std::string>>& records) override {
    // Takes the write lock at once, so any waiting for it happens before records change. It stands
    // outside the try because there is nothing to roll back when it fails.
    writer_.run("BEGIN IMMEDIATE");
    try {
      for (const auto& [key, value] : records) {
        const char* const name = table(key.first);
        writer_.next(
            value ? writer_.bind(fmt::format("INSERT OR REPLACE INTO {} VALUES (?, ?)", name), {key.second, *value})
                  : writer_.bind(fmt::format("DELETE FROM {} WHERE key = ?", name), {key.second}));
      }
      writer_.run("COMMIT");
    } catch (const StorageError&) {
      try {
        writer_.run("ROLLBACK");
      } catch (const StorageError&) {  // a full disk has rolled it back already
      }
      throw;
    }
  }

 private:
  static const char* table(Store store) { return kTables[size_t(store)]; }

  void prepare(const std::string& folder, Log& log) {
    const int format = writer_.number("PRAGMA user_version");
    if (format > kFormat)
      throw StorageError(fmt::format(
          "{}: this world was made by a newer version of the game; take that one, or another world", folder));
    writer_.run("PRAGMA journal_mode = WAL");
    // Not kept in the file, unlike the journal mode, so it is set at every opening, before the
    // return below.
    writer_.run("PRAGMA synchronous = FULL");
    if (format == kFormat) return;
    if (had_world_ && writer_.number("SELECT count(*) FROM sqlite_schema") == 0)
      log.warning(fmt::format("{0}/world.sqlite holds no world; a new world is made in {0}.", folder));
    // Tables and version change in one transaction: after a crash halfway the old version still
    // stands, and the next opening does it all again. Tables that exist keep their records.
    writer_.run("BEGIN IMMEDIATE");
    for (const char* name : kTables)
      writer_.run(
          fmt::format("CREATE TABLE IF NOT EXISTS {} (key BLOB PRIMARY KEY, value BLOB NOT NULL)", name).c_str());
    writer_.run(fmt::format("PRAGMA user_version = {}", kFormat).c_str());
    writer_.run("COMMIT");
  }

  // Members are built in this order and torn down in reverse, so both connections are closed
  // before the lock is lifted.
  const bool had_world_;
  FolderLock lock_;
  Connection writer_;  // the writing thread's
  Connection reader_;
  std::mutex reading_;
};

}  // namespace

std::unique_ptr<Database> memory_database() { return std::make_unique<MemoryDatabase>(); }

std::unique_ptr<Database> sqlite_database(const std::string& folder, Log& log) {
  return std::make_unique<SqliteDatabase>(folder, log);
}

}  // namespace engine
