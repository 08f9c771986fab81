#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/content/content.h"

namespace engine {

/// Functions that all run, in order. Packages may walk the list and call single ones.
template <class F>
class Callbacks {
 public:
  struct Entry {
    std::string package;
    Slot<F> call;
  };
  explicit Callbacks(const Content& content) : content_(content) {}
  /// Registers by calling the list itself: `server.on_join([&](Player& p, ...) { ... })`.
  void operator()(Slot<F> f, bool first = false) {
    entries_.insert(first ? entries_.begin() : entries_.end(),
                    std::make_shared<const Entry>(Entry{content_.current_package, std::move(f)}));
  }
  size_t size() const { return entries_.size(); }
  const Entry& operator[](size_t i) const { return *static_cast<const Entry*>(entries_[i].get()); }

  class iterator {
   public:
    iterator(const Callbacks& list, size_t at) : list_(list), at_(at) {}
    const Entry& operator*() const { return list_[at_]; }
    iterator& operator++() { return ++at_, *this; }
    bool operator==(const iterator& o) const { return at_ == o.at_; }

   private:
    const Callbacks& list_;
    size_t at_;
  };
  iterator begin() const { return {*this, 0}; }
  iterator end() const { return {*this, size()}; }

 private:
  const Content& content_;
  /// Entries. One that runs stays where it is when others are added; and of one type for all, files compile it once.
  std::vector<std::shared_ptr<const void>> entries_;
};

}  // namespace engine
