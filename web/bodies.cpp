// What creatures, players and things look like, and where they are.
#include "web/subject.h"

namespace web {
namespace {

class Bodies final : public Subject {};

}  // namespace

std::unique_ptr<Subject> see_bodies(Shared&) { return std::make_unique<Bodies>(); }

}  // namespace web
