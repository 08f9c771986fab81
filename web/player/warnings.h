#pragma once
#include <string>
#include <string_view>

#include "web/subject.h"

namespace web {

/// What befalls players, in words that help whoever looks at the page. Begins with a world.
void watch_harm(Server& server);
/// What is new since the last call, for the eyes alone: gone when nobody asks.
json take_warnings(Player& player);
/// What killed him, and what has become of his things.
std::string last_words(Player& player);

/// `beastmere:polar_bear` is a "Polar bear".
std::string plain_name(std::string_view entity);

}  // namespace web
