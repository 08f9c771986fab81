#pragma once
#include "creative/creative.h"

namespace creative {

void add_inventory(engine::Server& server, Creative& creative);
/// A search text as forms send it: at most 128 bytes, without control characters, in lower case.
std::string search_text(const std::string& submitted);

}  // namespace creative
