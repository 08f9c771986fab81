#pragma once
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
    if (entries_.empty()) return nullptr;
    const uint64_t hash = hash_of(name);
    for (size_t i = hash & (entries_.size() - 1); entries_[i].hash; i = (i + 1) & (entries_.size() - 1))
      if (entries_[i].hash == hash && entries_[i].name == name) return &entries_[i].value;
    return nullptr;
  }
  /// Adds a name that isn't there yet.
  void add(std::string_view name, T value) {
    if (++size_ * 2 > entries_.size()) grow();
    place({hash_of(name), name, std::move(value)});
  }

 private:
  struct Entry {
    uint64_t hash = 0;  // 0 = free
    std::string_view name{};
    T value{};
  };
  static uint64_t hash_of(std::string_view name) {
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
    if (left >= 4) take(at, 4), at += 4, left -= 4;
    for (; left > 0; --left, ++at) hash = (hash ^ uint8_t(*at)) * kMix;
    return (hash ^ hash >> 29) | 1u << 31;
  }
  void place(Entry entry) {
    size_t i = entry.hash & (entries_.size() - 1);
    while (entries_[i].hash) i = (i + 1) & (entries_.size() - 1);
    entries_[i] = std::move(entry);
  }
  void grow() {
    std::vector<Entry> old(entries_.empty() ? 64 : entries_.size() * 2);
    old.swap(entries_);
    for (Entry& entry : old)
      if (entry.hash) place(std::move(entry));
  }

  std::vector<Entry> entries_;
  size_t size_ = 0;
};

}  // namespace engine
