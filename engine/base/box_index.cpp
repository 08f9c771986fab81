/*
 * Keeps boxes in an ordered map under ids counted up from 1 and finds them by testing every entry.
 * Corners are put in order on insert, so the searches can rely on min ≤ max on each axis for such
 * boxes. The id counter is saved along with the boxes, which keeps ids unique across a save and a
 * load.
 */
#include "engine/base/box_index.h"

#include <algorithm>
#include <limits>

namespace engine {
namespace {

Pos lower_corner(Pos a, Pos b) { return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)}; }
Pos upper_corner(Pos a, Pos b) { return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)}; }

/// An id as it stands in a text: a whole number above 0.
int read_id(const Value& value) {
  // The range is tested before the cast, since casting a double that int can't hold is undefined.
  // 2.5 and NaN give 0, which from_text refuses.
  const double id = value.number_or(0);
  return id >= 1 && id <= std::numeric_limits<int>::max() && id == std::floor(id) ? int(id) : 0;
}

}  // namespace

int BoxIndex::insert(Pos a, Pos b, std::string data) {
  const int id = next_id_++;
  entries_[id] = {id, lower_corner(a, b), upper_corner(a, b), std::move(data)};
  return id;
}

std::optional<BoxIndex::Entry> BoxIndex::get(int id) const {
  const auto found = entries_.find(id);
  if (found == entries_.end()) return {};
  return found->second;
}

bool BoxIndex::remove(int id) { return entries_.erase(id) > 0; }

std::vector<BoxIndex::Entry> BoxIndex::at(Pos pos) const { return within(pos, pos); }

std::vector<BoxIndex::Entry> BoxIndex::within(Pos a, Pos b) const {
  const Pos min = lower_corner(a, b), max = upper_corner(a, b);
  std::vector<Entry> found;
  for (const auto& [id, e] : entries_) {
    // Borders count as touching: boxes 0..5 and 5..9 share cell 5, and one axis with a gap is
    // enough to part them.
    const bool apart =
        e.max.x < min.x || e.min.x > max.x || e.max.y < min.y || e.min.y > max.y || e.max.z < min.z || e.min.z > max.z;
    if (!apart) found.push_back(e);
  }
  return found;
}

std::string BoxIndex::to_text() const {
  Table boxes;
  for (const auto& [id, e] : entries_) boxes.set(id, Table{{"min", e.min}, {"max", e.max}, {"data", e.data}});
  return serialize(Table{{"boxes", std::move(boxes)}, {"next_id", next_id_}});
}

bool BoxIndex::from_text(std::string_view text) {
  const auto value = deserialize(text);
  const Table* boxes = value ? (*value)["boxes"].table() : nullptr;
  if (!boxes) return false;
  // Filled on the side and moved over at the end, so that a bad entry halfway leaves the present
  // boxes alone.
  BoxIndex read;
  read.next_id_ = read_id((*value)["next_id"]);
  for (const auto& [key, box] : *boxes) {
    const auto* number = std::get_if<double>(&key);
    const int id = number ? read_id(*number) : 0;
    const auto min = box["min"].pos(), max = box["max"].pos();
    // An id at or above next_id_ would later be handed out a second time and overwrite this box.
    if (id < 1 || id >= read.next_id_ || !min || !max || !box["data"].text()) return false;
    read.entries_[id] = {id, round_pos(*min), round_pos(*max), *box["data"].text()};
  }
  // Reached with a bad counter when there are no boxes; with boxes, the loop has already refused
  // it.
  if (read.next_id_ < 1) return false;
  *this = std::move(read);
  return true;
}

}  // namespace engine
