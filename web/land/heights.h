#pragma once
#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>

#include "web/land/far_nodes.h"

namespace web {

/// Some of the heights in a column of a square of far land.
class Heights {
 public:
  static Heights above(int y) {
    Heights all;
    for (int i = 0; i < kWords; ++i)
      all.words_[size_t(i)] = y < i * 64 ? ~0ull : y >= i * 64 + 63 ? 0 : ~0ull << (y - i * 64 + 1);
    return all;
  }
  static Heights below(int y) { return above(-1) - above(y - 1); }

  void add(int y) { words_[size_t(y) / 64] |= 1ull << y % 64; }
  bool has(int y) const { return words_[size_t(y) / 64] >> y % 64 & 1; }
  bool any() const { return lowest() >= 0; }
  int lowest() const {
    for (int i = 0; i < kWords; ++i)
      if (words_[size_t(i)]) return i * 64 + std::countr_zero(words_[size_t(i)]);
    return -1;
  }
  /// A bit for each of those in a block, its lowest first.
  uint16_t in_block(int block) const { return uint16_t(words_[size_t(block) / 4] >> block % 4 * 16); }

  /// Each one higher, or lower. Whatever lies beyond the square counts as one of them.
  Heights up() const {
    Heights all;
    for (size_t i = 0; i < kWords; ++i) all.words_[i] = words_[i] << 1 | (i ? words_[i - 1] >> 63 : 1);
    return all;
  }
  Heights down() const {
    Heights all;
    for (size_t i = 0; i < kWords; ++i) all.words_[i] = words_[i] >> 1 | (i + 1 < kWords ? words_[i + 1] : 1) << 63;
    return all;
  }
  /// Steps of so many nodes, where one of these is there.
  Heights in_steps(int size) const {
    Heights all = *this;
    for (int half = 1; half < size; half *= 2) {
      const uint64_t lower = ~0ull / ((1ull << half) + 1);
      for (uint64_t& word : all.words_) word |= (word & lower) << half | (word >> half & lower);
    }
    return all;
  }

  friend Heights operator|(Heights a, const Heights& b) {
    for (size_t i = 0; i < kWords; ++i) a.words_[i] |= b.words_[i];
    return a;
  }
  friend Heights operator&(Heights a, const Heights& b) {
    for (size_t i = 0; i < kWords; ++i) a.words_[i] &= b.words_[i];
    return a;
  }
  friend Heights operator-(Heights a, const Heights& b) {
    for (size_t i = 0; i < kWords; ++i) a.words_[i] &= ~b.words_[i];
    return a;
  }

 private:
  static constexpr int kWords = kSquareHigh / 64;
  std::array<uint64_t, kWords> words_{};
};

}  // namespace web
