/*
 * Holds a count of one item with wear and metadata, and converts it to and from item strings. An
 * empty stack has no name, count 0 and wear 0; constructors and setters keep these together by
 * going back to a default stack when the name, the count or the tool's life runs out. Limits and
 * tool behaviour come from the `Content` passed in, and unknown items fall back to defaults.
 * Inventories build on `add`, `take` and `merges_with`.
 */
#include "engine/items/item_stack.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <limits>

#include "engine/items/tool_text.h"

namespace engine {
namespace {

constexpr int kWorn = 65536;  // a tool with this much wear has broken

/// Cuts the text up to the next blank off the front.
std::string_view next_word(std::string_view& text) {
  // "clay 2 7" gives "clay" and leaves "2 7". Without a blank the whole text is the word and
  // nothing is left. Two blanks in a row give an empty word, which then fails as a number.
  const size_t end = std::min(text.find(' '), text.size());
  const std::string_view word = text.substr(0, end);
  text.remove_prefix(std::min(end + 1, text.size()));
  return word;
}

/// A whole number from 0 to `most`, and nothing else.
bool read_number(std::string_view word, int most, int& number) {
  const char* const end = word.data() + word.size();
  const auto [at, error] = std::from_chars(word.data(), end, number);
  // `from_chars` stops at the first foreign character, so "2x" is caught by comparing the end; a
  // number too big for an int comes back as an error.
  return error == std::errc() && at == end && number >= 0 && number <= most;
}

}  // namespace

ItemStack::ItemStack() = default;
ItemStack::ItemStack(const ItemStack&) = default;
ItemStack::ItemStack(ItemStack&&) noexcept = default;
ItemStack& ItemStack::operator=(const ItemStack&) = default;
ItemStack& ItemStack::operator=(ItemStack&&) noexcept = default;
ItemStack::~ItemStack() = default;

ItemStack::ItemStack(std::string name, int count, int wear) {
  // Returning early leaves the members at their defaults, which is the empty stack.
  if (name.empty() || count <= 0 || wear >= kWorn) return;
  name_ = std::move(name);
  count_ = count;
  wear_ = std::max(0, wear);
}

ItemStack::ItemStack(std::string_view text) {
  const std::string_view name = next_word(text);
  int count = 1, wear = 0;
  if (!text.empty() && !read_number(next_word(text), std::numeric_limits<int>::max(), count)) return;
  if (!text.empty() && !read_number(next_word(text), kWorn - 1, wear)) return;
  // Built aside and taken over only at the end, so text that fails in its last part leaves this
  // stack empty and not half read.
  ItemStack made{std::string(name), count, wear};
  if (!text.empty()) {
    const auto meta = read_literal(text);
    // After the metadata only blanks may follow; "{} {}" is refused.
    if (!meta || !meta->table() || text.find_first_not_of(' ') != text.npos) return;
    made.meta_.from_table(*meta->table());
  }
  if (!made.empty()) *this = std::move(made);
}

std::string ItemStack::to_string() const {
  if (empty()) return "";
  // The parts are read by position, so a later part forces the earlier ones out: a single item
  // with wear 9 is "clay 1 9", and metadata brings along even count 1 and wear 0.
  if (!meta_.empty()) return fmt::format("{} {} {} {}", name_, count_, wear_, write_literal(meta_.to_table()));
  if (wear_ > 0) return fmt::format("{} {} {}", name_, count_, wear_);
  if (count_ > 1) return fmt::format("{} {}", name_, count_);
  return name_;
}

bool ItemStack::operator==(const ItemStack& o) const { return count_ == o.count_ && merges_with(o); }

void ItemStack::clear() { *this = ItemStack(); }
bool ItemStack::merges_with(const ItemStack& o) const {
  return name_ == o.name_ && wear_ == o.wear_ && meta_ == o.meta_;
}

void ItemStack::set_name(std::string_view name) {
  // Naming an empty stack would leave a name with count 0.
  if (empty()) return;
  if (name.empty())
    clear();
  else
    name_ = name;
}
void ItemStack::set_count(int count) {
  if (empty()) return;
  if (count <= 0)
    clear();
  else
    count_ = count;
}

ItemStack ItemStack::peek(int n) const {
  ItemStack taken = *this;
  // With n at 0 or below, `set_count` clears the copy, so the answer is empty and `take` leaves
  // this stack as it was.
  taken.set_count(std::min(n, count_));
  return taken;
}
ItemStack ItemStack::take(int n) {
  ItemStack taken = peek(n);
  set_count(count_ - taken.count_);
  return taken;
}

int ItemStack::stack_max(const Content& content) const {
  const ItemDef* const def = definition(content);
  return def ? def->stack_max : ItemDef().stack_max;
}
// The count can exceed the limit, since item strings and `set_count` don't check it; such a stack
// has room for 0, not a negative number.
int ItemStack::free_space(const Content& content) const { return std::max(0, stack_max(content) - count_); }

ItemStack ItemStack::add(const Content& content, ItemStack other) {
  if (other.empty()) return other;
  if (empty()) {
    *this = other.take(other.stack_max(content));
  } else if (merges_with(other)) {
    // `take` shrinks `other` by what is added here, so the total stays the same. Stacks that don't
    // merge pass through untouched.
    count_ += other.take(free_space(content)).count_;
  }
  return other;
}

void ItemStack::set_wear(const Content& content, int wear) {
  const ItemDef* const def = definition(content);
  if (empty() || !def || def->kind != ItemKind::tool) return;
  if (wear >= kWorn)
    clear();
  else
    wear_ = std::max(0, wear);
}
void ItemStack::add_wear_by_uses(const Content& content, int uses) {
  if (uses <= 0) return;
  // This is (wear + 1) · uses / 65536 rounded up. With 3 uses a new tool gets use 1 and wear
  // 21845, then use 2 and 43690, then use 3 and 65536, which breaks it. Adding a fixed 21845 each
  // time would leave it at 65535 after the third. The product needs 64 bits.
  const int64_t use = ((wear_ + int64_t(1)) * uses + kWorn - 1) / kWorn;  // the first that wears more than now
  set_wear(content, int(kWorn * use / uses));
}

std::string ItemStack::description(const Content& content) const {
  if (meta_.has("description")) return meta_.get("description");
  const ItemDef* const def = definition(content);
  return def && !def->description.empty() ? def->description : name_;
}
std::string ItemStack::short_description(const Content& content) const {
  if (meta_.has("short_description")) return meta_.get("short_description");
  const ItemDef* const def = definition(content);
  // The definition's short name comes before a long description in the metadata; that one counts
  // only through the first line taken below.
  if (def && !def->short_description.empty()) return def->short_description;
  const std::string full = description(content);
  return full.substr(0, full.find('\n'));
}

std::optional<ToolCapabilities> ItemStack::tool_capabilities(const Content& content) const {
  if (meta_.has("tool_capabilities"))
    if (auto own = read_tool(meta_.get("tool_capabilities"))) return own;
  const ItemDef* const def = definition(content);
  return def ? def->tool_capabilities : std::nullopt;
}
void ItemStack::set_tool_capabilities(const std::optional<ToolCapabilities>& capabilities) {
  // An empty text removes the key, which brings the definition's capabilities back.
  if (!empty()) meta_.set("tool_capabilities", capabilities ? write_tool(*capabilities) : "");
}

}  // namespace engine
