#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/world/storage.h"

namespace engine {

using RecordKey = std::pair<Store, std::string>;

/// The written part of a world: one transaction at a time, read from any thread.
class Database {
 public:
  virtual ~Database() = default;
  virtual std::optional<std::string> get(const RecordKey& key) = 0;
  virtual std::vector<std::string> keys(Store store, std::string_view prefix) = 0;
  /// All or nothing; throws StorageError. No text removes the record.
  virtual void write(const std::map<RecordKey, std::optional<std::string>>& records) = 0;
};

std::unique_ptr<Database> memory_database();
/// Makes the folder when it is missing. Throws StorageError with a message for the operator.
std::unique_ptr<Database> sqlite_database(const std::string& folder, Log& log);

}  // namespace engine
