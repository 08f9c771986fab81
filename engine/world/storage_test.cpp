/*
 * Runs the storage against real database files in a temporary folder that belongs to this process
 * and is removed after each test. The tests close and reopen a world to tell what reached the disk
 * from what was only held in memory, and they provoke failed writes and refused openings to check
 * the messages.
 */
#include "engine/world/storage.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <sqlite3.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace engine {
namespace {

struct StorageTest : testing::Test {
  ~StorageTest() override { std::filesystem::remove_all(root); }
  // Gives the message of the StorageError that opening `folder` throws, or "" when it opens; a
  // storage opened here is closed again at once.
  std::string refusal() {
    try {
      Storage::open(folder, log);
    } catch (const StorageError& e) {
      return e.what();
    }
    return "";
  }
  const std::string root = fmt::format("{}storage_{}", testing::TempDir(), getpid());
  std::string folder = root + "/world";
  Log log;
};

TEST_F(StorageTest, AnswersFromEveryLayerAndAfterReopening) {
  {
    const auto storage = Storage::open(folder, log);
    storage->put(Store::players, "bob", "1");
    // The explicit length keeps all three bytes; a plain literal would end at the leading zero
    // byte.
    storage->put(Store::players, "bea", std::string("\0x\xff", 3));
    storage->put_later(Store::blocks, "7", [] { return std::string("packed"); });
    storage->commit();
    // Once this succeeds the values are in the database, so the put and the remove below lie in
    // memory above them.
    ASSERT_TRUE(storage->wait());
    storage->put(Store::players, "bob", "2");
    storage->remove(Store::players, "bea");
    EXPECT_EQ(storage->get(Store::players, "bob"), "2");
    EXPECT_EQ(storage->get(Store::players, "bea"), std::nullopt);
    // The newest layer decides: the pending removal hides the "bea" that the database still has.
    EXPECT_EQ(storage->keys(Store::players, "b"), std::vector<std::string>{"bob"});
  }  // never committed, so forgotten
  const auto storage = Storage::open(folder, log);
  EXPECT_EQ(storage->get(Store::players, "bob"), "1");
  EXPECT_EQ(storage->get(Store::players, "bea"), std::string("\0x\xff", 3));
  EXPECT_EQ(storage->get(Store::blocks, "7"), "packed");
  EXPECT_EQ(storage->keys(Store::players), (std::vector<std::string>{"bea", "bob"}));
}

TEST_F(StorageTest, KeepsAndRetriesWhatAFullDiskRefuses) {
  {
    const auto storage = Storage::open(folder, log);
    storage->put(Store::world, "item", "in the chest");
    // Set before the commit, since the writing thread may take the batch as soon as it is handed
    // over.
    storage->fail_writes(true);
    storage->commit();
    EXPECT_FALSE(storage->wait());
    // Only the first entry is looked at: commit and wait can each report a failure, so their
    // number depends on the writing thread's pace.
    EXPECT_EQ(log.take().at(0).level, Level::error);
    EXPECT_EQ(storage->get(Store::world, "item"), "in the chest");
    storage->put(Store::world, "other", "later");
    storage->fail_writes(false);
    // This commit lets the writer try again, with the refused "item" and the new "other" in one
    // batch.
    storage->commit();
    EXPECT_TRUE(storage->wait());
  }
  const auto storage = Storage::open(folder, log);
  EXPECT_EQ(storage->get(Store::world, "item"), "in the chest");
  EXPECT_EQ(storage->get(Store::world, "other"), "later");
}

TEST_F(StorageTest, NeverTakesALostWorldForANewOneInSilence) {
  std::filesystem::create_directories(root);
  std::filesystem::current_path(root);
  // The name starts like an SQLite URI, yet the resize below needs it to be an ordinary folder
  // under the current path.
  folder = "file:x";
  Storage::open(folder, log).reset();
  EXPECT_TRUE(log.take().empty());
  // The file still exists but is empty, which must leave one log entry, where a truly new world
  // left none.
  std::filesystem::resize_file("file:x/world.sqlite", 0);
  Storage::open(folder, log).reset();
  EXPECT_EQ(log.take().size(), 1u);
}

TEST_F(StorageTest, SaysWhyAWorldCannotBeOpened) {
  // Stays open during the next check, so that the second opening meets a world in use.
  const auto open = Storage::open(folder, log);
  EXPECT_NE(refusal().find("open in another server"), std::string::npos);

  folder += "_newer";
  Storage::open(folder, log).reset();
  sqlite3* db = nullptr;
  sqlite3_open((folder + "/world.sqlite").c_str(), &db);
  sqlite3_exec(db, "PRAGMA user_version = 999", nullptr, nullptr, nullptr);
  sqlite3_close(db);
  EXPECT_NE(refusal().find("newer version"), std::string::npos);

  std::ofstream(folder + "/world.sqlite") << std::string(5000, 'x');
  EXPECT_NE(refusal().find("it is damaged"), std::string::npos);
  // The refusal must leave the damaged file at its full size, not start a new world over it.
  EXPECT_EQ(std::filesystem::file_size(folder + "/world.sqlite"), 5000u);

  std::ofstream(folder + "/plain") << "a file";
  folder += "/plain";
  EXPECT_NE(refusal().find("can't make the world's folder"), std::string::npos);
}

}  // namespace
}  // namespace engine
