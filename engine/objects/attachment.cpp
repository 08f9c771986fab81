/*
 * Hangs objects on one another as trees. A child's `parent` and its parent's `children` mirror
 * each other, and both are changed before the parent's handler is called, so the handler finds
 * them in agreement.
 */
#include "engine/objects/impl.h"

namespace engine {

void Objects::attach(Object& child, Object& parent, ObjectRef::AttachmentInfo how) {
  const auto may_hang = [&] {
    if (child.removed || parent.removed) return false;
    // Prevents loops: if A hangs on B, attaching B to A meets B on the way up and is refused. So
    // is an object on itself.
    for (const Object* above = &parent; above; above = above->parent)
      if (above == &child) return false;
    return true;
  };
  if (!may_hang()) return;
  if (child.parent != &parent) {
    detach(child);
    // The old parent had its say: it may have found another place for the child, or ended either.
    if (!may_hang() || child.parent) return;
    child.parent = &parent;
    parent.children.push_back(&child);
    child.velocity = {};
    place(child, parent.pos);
  }
  child.attachment = std::move(how);
}

void Objects::detach(Object& child) {
  Object* const parent = std::exchange(child.parent, nullptr);
  if (!parent) return;
  child.attachment = {};
  std::erase(parent->children, &child);
  if (!parent->entity) return;
  const EntityDef& def = parent->def();
  impl_->run(def, "on_detach_child", [&] { def.on_detach_child(*parent->entity, child.ref()); });
}

// Takes the front anew each time, as `detach` shortens the list and its handler may change it.
void Objects::Impl::let_go(Objects& owner, Object& object) {
  while (!object.children.empty()) owner.detach(*object.children.front());
  owner.detach(object);
}

}  // namespace engine
