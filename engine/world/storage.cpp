#include "engine/world/storage.h"

#include <malloc.h>

#include <algorithm>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

#include "engine/world/database.h"

namespace engine {
namespace {

/// What one record becomes: a text, a text that is still to be made, or nothing.
class Change {
 public:
  Change() : removed_(true), made_(true) {}
  explicit Change(std::string text) : text_(std::move(text)), made_(true) {}
  explicit Change(std::function<std::string()> encode) : encode_(std::move(encode)) {}
  /// Made once, by whichever thread needs it first.
  void make() {
    const std::lock_guard lock(mutex_);
    if (!made_) {
      text_ = encode_();
      encode_ = nullptr;
      made_ = true;
    }
  }
  std::optional<std::string> text() {
    make();
    return removed_ ? std::nullopt : std::optional(text_);
  }
  bool removes() const { return removed_; }

 private:
  std::mutex mutex_;
  std::string text_;
  std::function<std::string()> encode_;
  const bool removed_ = false;
  bool made_ = false;
};
using Changes = std::map<RecordKey, std::shared_ptr<Change>>;

/// `older` goes in where `newer` has nothing of its own.
void merge_under(Changes& newer, Changes& older) {
  newer.merge(older);
  older.clear();
}

/// So many blocks are packed before their commit comes. A save mostly hands over fewer: packing them meanwhile, and
/// freeing what they were made of, would hold it up.
constexpr size_t kWorthPacking = 1000;

/// What a save needs for a moment stays at hand for the next one: fresh memory from the system takes longer to get than
/// to fill. `trim_memory` gives back what much land has left.
void keep_freed_memory() {
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  mallopt(M_TRIM_THRESHOLD, 1 << 30);
  mallopt(M_TOP_PAD, 64 << 20);
}

class ThreadedStorage final : public Storage {
 public:
  ThreadedStorage(std::shared_ptr<Database> database, Log& log)
      : log_(log), database_(std::move(database)), writer_([this] { write_on(); }) {}

  /// What was committed is written; what was only put is forgotten.
  ~ThreadedStorage() override {
    {
      const std::lock_guard lock(mutex_);
      closing_ = true;
    }
    wake_.notify_all();
    writer_.join();
    report();
    if (!committed_.empty()) log_.error("The last changes could not be saved and are lost.");
  }

  std::optional<std::string> get(Store store, std::string_view key) override {
    const RecordKey id(store, key);
    if (const auto change = find(id)) return change->text();
    return database_->get(id);
  }

  std::vector<std::string> keys(Store store, std::string_view prefix) override {
    std::map<std::string, bool> known;
    {
      const std::lock_guard lock(mutex_);
      for (const Changes* changes : {&put_, &committed_, &writing_})
        for (auto it = changes->lower_bound({store, std::string(prefix)});
             it != changes->end() && it->first.first == store && it->first.second.starts_with(prefix); ++it)
          known.emplace(it->first.second, !it->second->removes());
    }
    for (auto& key : database_->keys(store, prefix)) known.emplace(std::move(key), true);
    std::vector<std::string> found;
    for (const auto& [key, present] : known)
      if (present) found.push_back(key);
    return found;
  }

  void put(Store store, std::string_view key, std::string value) override {
    set({store, std::string(key)}, std::make_shared<Change>(std::move(value)));
  }
  void put_later(Store store, std::string_view key, std::function<std::string()> encode) override {
    const auto change = std::make_shared<Change>(std::move(encode));
    set({store, std::string(key)}, change);
    {
      const std::lock_guard lock(mutex_);
      unmade_.push_back(change);
      if (unmade_.size() != kWorthPacking) return;
    }
    wake_.notify_all();
  }
  void remove(Store store, std::string_view key) override {
    set({store, std::string(key)}, std::make_shared<Change>());
  }

  void commit() override {
    {
      const std::lock_guard lock(mutex_);
      merge_under(put_, committed_);
      committed_.swap(put_);
      failed_ = false;
    }
    wake_.notify_all();
    report();
  }

  bool wait() override {
    {
      std::unique_lock lock(mutex_);
      failed_ = false;
      wake_.notify_all();
      done_.wait(lock, [&] { return failed_ || (committed_.empty() && writing_.empty()); });
    }
    report();
    const std::lock_guard lock(mutex_);
    return committed_.empty() && writing_.empty();
  }

  void trim_memory() override {
    {
      const std::lock_guard lock(mutex_);
      trim_ = true;
    }
    wake_.notify_all();
  }

  void fail_writes(bool fail) override {
    const std::lock_guard lock(mutex_);
    refuse_ = fail;
  }

 private:
  void set(RecordKey id, std::shared_ptr<Change> change) {
    const std::lock_guard lock(mutex_);
    put_.insert_or_assign(std::move(id), std::move(change));
  }

  std::shared_ptr<Change> find(const RecordKey& id) {
    const std::lock_guard lock(mutex_);
    for (const Changes* changes : {&put_, &committed_, &writing_})
      if (const auto it = changes->find(id); it != changes->end()) return it->second;
    return nullptr;
  }

  /// The log belongs to the game thread, so it hears of a failure with the next commit.
  void report() {
    std::string error;
    {
      const std::lock_guard lock(mutex_);
      error.swap(error_);
    }
    if (!error.empty()) log_.error("The world could not be saved; it is kept in memory and tried again. " + error);
  }

  void write_on() {
    std::unique_lock lock(mutex_);
    for (;;) {
      const auto may_write = [&] { return !committed_.empty() && !failed_; };
      wake_.wait(lock, [&] { return closing_ || may_write() || unmade_.size() >= kWorthPacking || trim_; });
      if (!may_write()) {
        if (closing_) return;
        make_some(lock);
        if (std::exchange(trim_, false)) {
          lock.unlock();
          malloc_trim(0);
          lock.lock();
        }
        continue;
      }
      writing_.swap(committed_);
      const bool refuse = refuse_;
      lock.unlock();
      std::string error;
      try {
        if (refuse) throw StorageError("no space left");
        std::map<RecordKey, std::optional<std::string>> records;
        for (auto& [id, change] : writing_) records.emplace(id, change->text());
        database_->write(records);
      } catch (const std::exception& e) {
        error = e.what();
      }
      lock.lock();
      if (error.empty()) {
        writing_.clear();
      } else {
        merge_under(committed_, writing_);
        failed_ = true;
        error_ = std::move(error);
      }
      done_.notify_all();
    }
  }

  /// What is packed before its commit comes frees the land that it is made of.
  void make_some(std::unique_lock<std::mutex>& lock) {
    const std::vector<std::weak_ptr<Change>> changes = std::exchange(unmade_, {});
    lock.unlock();
    for (const auto& weak : changes) {
      const auto change = weak.lock();
      if (!change) continue;  // something newer has taken its place
      try {
        change->make();
      } catch (const std::exception&) {  // will be told when it is to be written
      }
    }
    lock.lock();
  }

  Log& log_;
  const std::shared_ptr<Database> database_;
  std::mutex mutex_;
  std::condition_variable wake_, done_;
  Changes put_, committed_, writing_;  // newest first
  std::vector<std::weak_ptr<Change>> unmade_;
  std::string error_;
  bool failed_ = false;  // until somebody asks again
  bool closing_ = false, refuse_ = false, trim_ = false;
  std::thread writer_;
};

}  // namespace

std::unique_ptr<Storage> Storage::open(const std::string& folder, Log& log) {
  return open(folder.empty() ? memory_database() : sqlite_database(folder, log), log);
}
std::unique_ptr<Storage> Storage::open(std::shared_ptr<Database> database, Log& log) {
  keep_freed_memory();
  return std::make_unique<ThreadedStorage>(std::move(database), log);
}

std::string block_key(Pos block) { return std::to_string(hash_pos(block)); }

}  // namespace engine
