/*
 * Walks the game's package list and fails for a package outside the base game whose menu title or
 * sentence is empty.
 */
#include "app/packages.h"

#include <gtest/gtest.h>

TEST(PackagesTest, TheMenuHasWordsForEachPackageOutsideTheBaseGame) {
  for (const engine::PackageInfo& package : all_packages()) {
    if (package.base) continue;
    EXPECT_TRUE(!package_text(package.name).title.empty() && !package_text(package.name).sentence.empty())
        << package.name << " needs a title and a sentence at the end of app/packages.cpp";
  }
}
