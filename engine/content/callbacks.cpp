/*
 * Stores type-erased entries at the end or the front, where an insertion shifts every older
 * entry's index.
 */
#include "engine/content/callbacks.h"

namespace engine {

CallbackList::CallbackList(const Content& content) : content_(content) {}
CallbackList::~CallbackList() = default;

void CallbackList::add(std::shared_ptr<const void> entry, bool first) {
  entries_.insert(first ? entries_.begin() : entries_.end(), std::move(entry));
}

}  // namespace engine
