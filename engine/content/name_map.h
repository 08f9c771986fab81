/*
 * A hash table with open addressing: slots_ holds hashes and indices into entries_, where names
 * and values lie in the order added. `add` appends an entry and places it; `find` probes from the
 * hash's slot onwards. A later `add` may move the entries, so pointers from `find` last only until
 * then.
 */
#pragma once
#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string_view>
#include <vector>

namespace engine {

/// Values by name, for look-ups that happen all the time. It keeps views: the names' texts live elsewhere.
template <class T>
class NameMap {
 public:
  const T* find(std::string_view name) const {
    if (slots_.empty()) return nullptr;
    const uint32_t hash = hash_of(name);
    // A free slot ends the search; `add` keeps at least half of them free, so there is one.
    for (size_t i = hash & mask(); slots_[i].hash; i = (i + 1) & mask())
      if (slots_[i].hash == hash && entries_[slots_[i].entry].name == name) return &entries_[slots_[i].entry].value;
    return nullptr;
  }
  /// Adds a name that isn't there yet.
  void add(std::string_view name, T value) {
    entries_.push_back({name, std::move(value)});
    if (entries_.size() * 2 <= slots_.size()) return place(uint32_t(entries_.size() - 1));
    // The 33rd entry needs 66 slots of 64, so the table grows to 128 and all entries are placed
    // anew, the new one included. Sizes stay powers of two, as mask() needs.
    slots_.assign(std::max<size_t>(64, slots_.size() * 2), {});
    for (uint32_t i = 0; i < entries_.size(); ++i) place(i);
  }

 private:
  struct Entry {
    std::string_view name;
    T value;
  };
  struct Slot {
    uint32_t hash = 0;  // 0 = free
    uint32_t entry = 0;
  };
  size_t mask() const { return slots_.size() - 1; }
  void place(uint32_t entry) {
    const uint32_t hash = hash_of(entries_[entry].name);
    size_t i = hash & mask();
    while (slots_[i].hash) i = (i + 1) & mask();
    slots_[i] = {hash, entry};
  }
  static uint32_t hash_of(std::string_view name) {
    constexpr uint64_t kMix = 0x9E3779B97F4A7C15u;
    uint64_t hash = name.size() * kMix;
    const auto take = [&](const char* from, size_t bytes) {
      uint64_t part = 0;
      std::memcpy(&part, from, bytes);
      hash = (hash ^ part) * kMix;
      hash ^= hash >> 32;
    };
    const char* at = name.data();
    size_t left = name.size();
    for (; left >= 8; left -= 8, at += 8) take(at, 8);
    if (left >= 4) {
      take(at, 4);
      at += 4;
      left -= 4;
    }
    for (; left > 0; --left, ++at) hash = (hash ^ uint8_t(*at)) * kMix;
    // The top bit is set so that no hash is 0, the mark of a free slot.
    return uint32_t(hash ^ hash >> 29) | 1u << 31;
  }

  std::vector<Slot> slots_;
  std::vector<Entry> entries_;
};

}  // namespace engine
