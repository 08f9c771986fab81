#pragma once
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace engine {
struct EntityDef;
}

namespace web {

enum class Plan { four, two, bird, fish, seal, ray, snake, insect, spider, snail, squid, frog, bat, dragon, person };

inline constexpr uint32_t kSame = 0xffffffff;

/// Whether a word is among those of a text, which blanks part.
bool has_word(std::string_view text, std::string_view word);

/// What a creature looks like. Lengths are shares of `size`, which is how high its back is, in nodes; of fish, how long
/// they are; of people, a share of a grown man's height.
struct Species {
  std::string_view name;  // or several; with its package where two share one
  Plan plan{};
  double size = 1;
  std::string_view pattern = "fur";  // coats.cpp
  uint32_t color = 0x808080, other = 0x404040, face = kSame, legs = kSame, horn = kSame;
  uint32_t marks = kSame;   // its coat's, where `other` is for hair alone
  std::string_view has{};   // words that its plan knows: what makes it recognisable
  std::string_view more{};  // one that only some of its kind have
  double leg = 0.5, wide = 0.45, length = 1.2, neck = 0.25, lift = 35, head = 0.4, snout = 0.5;
  uint32_t wings = kSame, eyes = kSame;  // a dragon's; eyes like its hide are shut

  bool is(std::string_view word) const { return has_word(has, word) || has_word(more, word); }
};

/// Those that are known at a glance.
const std::vector<Species>& all_species();
/// By an entity's name; none for things.
std::optional<Species> find_species(std::string_view entity);
/// The same, and for any other living creature what its definition tells: other_species.cpp.
std::optional<Species> species_of(const engine::EntityDef& def);
/// The colours of one animal, when its texture tells them.
Species dressed(Species kind, std::string_view texture);
/// One of many people of a kind, with clothes, hair and skin of his own. The first is as the kind's row has it.
Species one_of(Species person, int number);

}  // namespace web
