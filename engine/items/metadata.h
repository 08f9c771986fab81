#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/value.h"

namespace engine {

/// Whether a thing has changed since it was saved. The first change puts its place on a list of what is to be saved.
/// Belongs to the thing itself: copies have one of their own.
class ChangeMark {
 public:
  ChangeMark() = default;
  ChangeMark(const ChangeMark&) {}
  ChangeMark& operator=(const ChangeMark&) = delete;
  void list_in(std::vector<Pos>& list, Pos place) {
    list_ = &list;
    place_ = place;
    if (is_set_) list.push_back(place);
  }
  void set() {
    if (!std::exchange(is_set_, true) && list_) list_->push_back(place_);
  }
  void clear() { is_set_ = false; }
  explicit operator bool() const { return is_set_; }

 private:
  std::vector<Pos>* list_ = nullptr;
  Pos place_;
  bool is_set_ = false;
};

/// Tells whoever keeps a thing that it has changed. Belongs to the place, not to the value: copies don't carry it.
class Watcher {
 public:
  Watcher() = default;
  Watcher(const Watcher&) {}
  Watcher& operator=(const Watcher&) { return touch(), *this; }
  void watch(ChangeMark* changed) { changed_ = changed; }
  void touch() {
    if (changed_) changed_->set();
  }

 private:
  ChangeMark* changed_ = nullptr;
};

/// Texts by key, read and written as text, whole number or number too. None reads as "" or 0; setting "" removes.
class Metadata {
 public:
  const std::string& get(std::string_view key) const;
  int64_t get_int(std::string_view key) const;
  double get_float(std::string_view key) const;
  bool has(std::string_view key) const;
  void set(std::string_view key, std::string_view text);
  void set_int(std::string_view key, int64_t value);
  void set_float(std::string_view key, double value);
  void remove(std::string_view key) { set(key, ""); }
  void clear();
  bool empty() const { return texts_.empty(); }
  /// Sorted by key.
  const std::vector<std::pair<std::string, std::string>>& all() const { return texts_; }
  Table to_table() const;
  void from_table(const Table& table);
  bool operator==(const Metadata& o) const { return texts_ == o.texts_; }
  Watcher watcher;

 private:
  std::vector<std::pair<std::string, std::string>> texts_;
};

}  // namespace engine
