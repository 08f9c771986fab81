/*
 * Copies, moves and deletes a function object whose type only manage_ knows: called with true it
 * makes a copy, with false it deletes.
 */
#include "engine/base/slot.h"

namespace engine {

KeptFunction::KeptFunction(const KeptFunction& o)
    : kept_(o.kept_ ? o.manage_(o.kept_, true) : nullptr), manage_(o.manage_) {}
// Only kept_ tells whether there is a function, so manage_ may stay behind in the emptied one.
KeptFunction::KeptFunction(KeptFunction&& o) noexcept : kept_(std::exchange(o.kept_, nullptr)), manage_(o.manage_) {}
KeptFunction& KeptFunction::operator=(const KeptFunction& o) { return *this = KeptFunction(o); }
KeptFunction& KeptFunction::operator=(KeptFunction&& o) noexcept {
  const KeptFunction former(std::move(*this));  // goes last, in case it holds `o`
  kept_ = std::exchange(o.kept_, nullptr);
  manage_ = o.manage_;
  return *this;
}
KeptFunction::~KeptFunction() {
  if (kept_) manage_(kept_, false);
}

}  // namespace engine
