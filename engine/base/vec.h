#pragma once
#include <cmath>
#include <compare>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// A point or direction in nodes. +x east, +y up, +z north.
struct Vec3 {
  double x = 0, y = 0, z = 0;
  bool operator==(const Vec3&) const = default;
  Vec3& operator+=(Vec3 o) { return x += o.x, y += o.y, z += o.z, *this; }
  Vec3& operator-=(Vec3 o) { return x -= o.x, y -= o.y, z -= o.z, *this; }
  Vec3& operator*=(double f) { return x *= f, y *= f, z *= f, *this; }
  double& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
  double operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
};
constexpr Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vec3 operator-(Vec3 a) { return {-a.x, -a.y, -a.z}; }
constexpr Vec3 operator*(Vec3 a, double f) { return {a.x * f, a.y * f, a.z * f}; }
constexpr Vec3 operator*(double f, Vec3 a) { return a * f; }
constexpr Vec3 operator/(Vec3 a, double f) { return {a.x / f, a.y / f, a.z / f}; }
constexpr double dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vec3 cross(Vec3 a, Vec3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
inline double length(Vec3 a) { return std::sqrt(dot(a, a)); }
inline double distance(Vec3 a, Vec3 b) { return length(a - b); }
/// The unit vector; a zero vector stays zero.
inline Vec3 normalize(Vec3 a) {
  const double l = length(a);
  return l > 0 ? a / l : Vec3{};
}
inline bool finite(Vec3 a) { return std::isfinite(a.x) && std::isfinite(a.y) && std::isfinite(a.z); }

/// A cell: the cube p ± 0.5. Ordered by z, then y, then x, so that sorted cells come x fastest.
struct Pos {
  int x = 0, y = 0, z = 0;
  constexpr bool operator==(const Pos&) const = default;
  constexpr std::strong_ordering operator<=>(const Pos& o) const {
    if (auto c = z <=> o.z; c != 0) return c;
    if (auto c = y <=> o.y; c != 0) return c;
    return x <=> o.x;
  }
  constexpr operator Vec3() const { return {double(x), double(y), double(z)}; }
  int& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
  constexpr int operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
};
constexpr Pos operator+(Pos a, Pos b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Pos operator-(Pos a, Pos b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Pos operator-(Pos a) { return {-a.x, -a.y, -a.z}; }
constexpr Pos operator*(Pos a, int f) { return {a.x * f, a.y * f, a.z * f}; }
constexpr Vec3 operator+(Pos a, Vec3 b) { return Vec3(a) + b; }
constexpr Vec3 operator+(Vec3 a, Pos b) { return a + Vec3(b); }
constexpr Vec3 operator-(Pos a, Vec3 b) { return Vec3(a) - b; }
constexpr Vec3 operator-(Vec3 a, Pos b) { return a - Vec3(b); }

constexpr Pos up(Pos p, int n = 1) { return {p.x, p.y + n, p.z}; }
constexpr Pos down(Pos p, int n = 1) { return {p.x, p.y - n, p.z}; }
/// The six neighbours' directions: +x -x +y -y +z -z.
inline constexpr Pos kFaces[6] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};

/// floor(v + 0.5). Far cells stop at a thousand million, so that their neighbours are still whole numbers.
inline int round_up(double v) {
  constexpr double kFarthest = 1e9;
  v += 0.5;
  if (!(std::abs(v) < kFarthest)) return std::isnan(v) ? 0 : int(std::copysign(kFarthest, v));
  const int whole = int(v);
  return whole - (whole > v);
}
/// Each axis floor(v + 0.5): the cell that holds the point.
inline Pos round_pos(Vec3 v) { return {round_up(v.x), round_up(v.y), round_up(v.z)}; }
/// Halves go away from zero; only where a package says so.
Pos round_away(Vec3 v);
/// (z + 32768)·2^32 + (y + 32768)·2^16 + (x + 32768). Also a file key, so exact.
constexpr int64_t hash_pos(Pos p) {
  return (int64_t(p.z) + 32768) * (int64_t(1) << 32) + (int64_t(p.y) + 32768) * 65536 + (int64_t(p.x) + 32768);
}
struct PosHash {
  size_t operator()(Pos p) const {
    uint64_t h = uint64_t(uint32_t(p.x)) * 0x9E3779B97F4A7C15u ^ uint64_t(uint32_t(p.y)) * 0xC2B2AE3D27D4EB4Fu ^
                 uint64_t(uint32_t(p.z)) * 0x165667B19E3779F9u;
    return size_t(h ^ (h >> 29));
  }
};

/// `(x,y,z)`: shortest decimals that read back equal, or a fixed number of decimals.
std::string pos_text(Vec3 v, std::optional<int> decimals = {});
/// Three numbers, parentheses optional, parted by commas or blanks.
std::optional<Vec3> parse_pos(std::string_view text);
/// A number as people write it: 3, 4.25, shortest that reads back equal.
std::string number_text(double v);
/// The whole text as a finite number (blanks around it allowed), or none.
std::optional<double> parse_number(std::string_view text);

/// (−sin a, 0, cos a).
Vec3 yaw_dir(double yaw);
/// −atan2(d.x, d.z), never negative zero.
double dir_yaw(Vec3 d);
/// From one yaw to another the short way round, −π to π.
double turn_between(double from, double to);
/// asin of the unit vector's y; up is positive.
double dir_pitch(Vec3 d);

/// param2 by `paramtype2`: the back's direction, the carrier's, and back again.
Pos facedir_dir(int param2);
Pos wallmounted_dir(int param2);
int dir_facedir(Vec3 d);
int dir_wallmounted(Vec3 d);
/// Turns a vector as facedir `param2` turns a node (0..23; 24..31 count as 0).
Vec3 turn_facedir(Vec3 v, int param2);
Pos turn_facedir(Pos v, int param2);

/// A box with its lower corner first.
struct Box {
  double x1 = -0.5, y1 = -0.5, z1 = -0.5, x2 = 0.5, y2 = 0.5, z2 = 0.5;
  constexpr bool operator==(const Box&) const = default;
  constexpr Vec3 min() const { return {x1, y1, z1}; }
  constexpr Vec3 max() const { return {x2, y2, z2}; }
  constexpr Box at(Vec3 p) const { return {x1 + p.x, y1 + p.y, z1 + p.z, x2 + p.x, y2 + p.y, z2 + p.z}; }
  constexpr bool contains(Vec3 p) const {
    return p.x >= x1 && p.x <= x2 && p.y >= y1 && p.y <= y2 && p.z >= z1 && p.z <= z2;
  }
};
/// The box with its corners put in order.
Box sorted_box(Vec3 a, Vec3 b);
/// The box turned as facedir turns a node.
Box turn_facedir(const Box& box, int param2);

}  // namespace engine

template <>
struct std::hash<engine::Pos> : engine::PosHash {};
