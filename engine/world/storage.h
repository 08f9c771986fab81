#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/vec.h"

namespace engine {

/// The stores of a world's database.
enum class Store { world, names, blocks, block_times, players, packages, files };

/// A world can't be opened, made by a newer version, or damaged: the message is for the operator.
struct StorageError : std::runtime_error {
  using runtime_error::runtime_error;
};

/// The world's one database. What is put between two `commit`s goes into one transaction; a thread of its own packs
/// and writes it, and until that has succeeded the copies stay in memory and answer reads.
class Storage {
 public:
  virtual ~Storage() = default;
  /// `folder` is made when missing; "" is a world in memory.
  static std::unique_ptr<Storage> open(const std::string& folder, Log& log);
  static std::unique_ptr<Storage> open(std::shared_ptr<class Database> database, Log& log);

  /// Reading throws StorageError when the database can't be read.
  virtual std::optional<std::string> get(Store store, std::string_view key) = 0;
  /// All keys of a store that begin with `prefix`, sorted.
  virtual std::vector<std::string> keys(Store store, std::string_view prefix = {}) = 0;
  virtual void put(Store store, std::string_view key, std::string value) = 0;
  /// `encode` runs on the writing thread, or earlier when somebody reads the key: it owns all it needs.
  virtual void put_later(Store store, std::string_view key, std::function<std::string()> encode) = 0;
  virtual void remove(Store store, std::string_view key) = 0;
  /// Hands everything put so far to the writer as one transaction.
  virtual void commit() = 0;
  /// Waits until all that was committed is on disk. False, with the reason in the log, while that fails; what
  /// could not be written stays in memory and is tried again with the next commit.
  virtual bool wait() = 0;
  /// The system gets back what memory nobody uses, once all is packed and written. On the writing thread: it takes
  /// long.
  virtual void trim_memory() = 0;

  /// For tests: makes writing fail until it is called with false.
  virtual void fail_writes(bool fail) = 0;
};

/// Blocks are stored under this key.
std::string block_key(Pos block);

}  // namespace engine
