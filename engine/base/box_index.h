#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/value.h"

namespace engine {

/// Boxes of cells with an id and a text each, to be found by place.
class BoxIndex {
 public:
  struct Entry {
    int id = 0;
    Pos min, max;
    std::string data;
  };
  int insert(Pos a, Pos b, std::string data);
  std::optional<Entry> get(int id) const;
  bool remove(int id);
  /// Those that hold the cell, and those that touch the box; by id.
  std::vector<Entry> at(Pos pos) const;
  std::vector<Entry> within(Pos a, Pos b) const;
  std::string to_text() const;
  /// False, and nothing changed, when the text is none of its own.
  bool from_text(std::string_view text);

 private:
  std::map<int, Entry> entries_;
  int next_id_ = 1;
};

}  // namespace engine
