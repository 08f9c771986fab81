#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/content/content.h"

namespace engine {

/// What lists of callbacks have in common, whatever they call: compiled once.
class CallbackList {
 public:
  explicit CallbackList(const Content& content);
  ~CallbackList();
  size_t size() const { return entries_.size(); }

 protected:
  const std::string& package() const { return content_.current_package; }
  void add(std::shared_ptr<const void> entry, bool first);
  const void* entry(size_t i) const { return entries_[i].get(); }

 private:
  const Content& content_;
  std::vector<std::shared_ptr<const void>> entries_;  // one that runs stays where it is when others are added
};

/// Functions that all run, in order. Packages may walk the list and call single ones.
template <class F>
class Callbacks : public CallbackList {
 public:
  using CallbackList::CallbackList;
  struct Entry {
    std::string package;
    Slot<F> call;
  };
  /// Registers by calling the list itself: `server.on_join([&](Player& p, ...) { ... })`.
  void operator()(Slot<F> f, bool first = false) {
    add(std::shared_ptr<const void>(new Entry{package(), std::move(f)}), first);
  }
  const Entry& operator[](size_t i) const { return *static_cast<const Entry*>(entry(i)); }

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
};

}  // namespace engine
