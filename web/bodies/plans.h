#pragma once
#include <algorithm>
#include <cmath>

#include "web/bodies/models.h"

namespace web {

inline constexpr uint32_t kDark = 0x2c2624, kIvory = 0xf2ead6, kSnow = 0xf4f1ea;
inline constexpr double kApart = 0.005;  // nodes between two colours, or they flicker

/// Ahead, and so many degrees up.
Vec3 slope(double degrees);

/// A creature that is being built: the sculptor, and what all plans share of colours and words.
class Body {
 public:
  Body(const Species& kind, Pictures& pictures)
      : kind(kind), to(pictures, kind.plan == Plan::person ? 0.62 : kind.size * kind.length), s(kind.size) {}
  const Species& kind;
  Sculptor to;
  const double s;

  bool is(std::string_view word) const { return kind.is(word); }
  Coat coat();
  Coat face();
  Coat legs();
  std::string_view limb_pattern() const;
  Coat horn(uint32_t usual = kIvory);
  Coat plain(uint32_t color) { return to.coat("plain", color); }
  /// At the corners of a face, to be seen from ahead and from aside.
  void eyes(Vec3 middle, Vec3 head, double size, uint32_t color = 0x1b1718, uint32_t around = 0x1b1718,
            uint8_t look = 0);
  /// Thinner and thinner, from place to place.
  void taper(std::initializer_list<Vec3> way, double from, double until, Coat coat);
};

// How each `Plan` builds its body, in the file that stands behind it.
Model four_legs(Body body);  // four_legs.cpp
Model two_legs(Body body);   // two_legs.cpp
Model bird(Body body);       // birds.cpp
Model bat(Body body);
Model fish(Body body);  // swimmers.cpp
Model seal(Body body);
Model ray(Body body);
Model squid(Body body);
Model insect(Body body);  // insects.cpp
Model spider(Body body);
Model snail(Body body);
Model snake(Body body);  // snakes.cpp
Model frog(Body body);
Model dragon(Body body);  // dragons.cpp
Model person(Body body);  // people.cpp

}  // namespace web
