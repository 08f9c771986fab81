/*
 * Follows a shared counter through copying, moving, wrapping and clearing slots; its use count
 * shows how many functions still hold it.
 */
#include "engine/base/slot.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

using namespace engine;

TEST(Slot, KeepsWhatItIsGivenAsLongAsItIsThere) {
  const auto counter = std::make_shared<int>(0);
  Slot<std::string(std::string)> greet = [counter](std::string name) { return name + std::to_string(++*counter); };
  Slot<std::string(std::string)> copy = greet, moved = std::move(greet);
  EXPECT_EQ(copy("a"), "a1");
  EXPECT_EQ(moved("b"), "b2");
  EXPECT_EQ(greet("c"), "");
  // The three are counter itself and the functions in copy and moved; greet gave its own away.
  EXPECT_EQ(counter.use_count(), 3);

  moved.wrap([](const auto& former, std::string name) { return "<" + former(name) + ">"; });
  copy = moved;
  EXPECT_EQ(copy("d"), "<d3>");
  copy = nullptr;
  moved = copy;
  EXPECT_FALSE(moved);
  EXPECT_EQ(counter.use_count(), 1);
}

TEST(Slot, IsEmptyWhenMadeOfAnEmptyOne) {
  const Slot<int(int)> none;
  // The signatures differ, so this goes through the constructor for callables, which has to notice
  // that the given slot is empty.
  const Slot<void(int)> other = none;
  EXPECT_FALSE(other);
  other(1);
}
