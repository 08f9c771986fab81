/*
 * Takes a hen with many kinds of fields through saving, text and loading, with an example to
 * compare against. The later tests feed it values that don't fit, extend a copied kind, and record
 * a name or a member twice.
 */
#include <gtest/gtest.h>

#include "engine/base/saved_map.h"

namespace engine {
namespace {

enum class Mood { calm, angry };
constexpr std::string_view kMoods[] = {"calm", "angry"};
constexpr std::span<const std::string_view> words(Mood) { return kMoods; }

struct Home : Saved {
  Pos bed = saved(bed, "bed");
  std::string name = saved(name, "name", "hut");
};

struct Hen : Saved {
  double egg_timer = saved(egg_timer, "egg_timer", 300);
  bool tame = saved(tame, "tame", true);
  int eggs = saved(eggs, "eggs");
  Mood mood = saved(mood, "mood", Mood::calm);
  std::optional<std::string> owner = saved(owner, "owner", "Ann");
  std::vector<Vec3> path = saved(path, "path");
  Value memory = saved(memory, "memory");
  Home home = saved(home, "home");
  std::map<int, Home> coops = saved(coops, "coops");
  std::set<std::string> friends = saved(friends, "friends");
};

TEST(Saved, KeepsWhatDiffersFromTheExample) {
  const Hen example;
  Hen hen = example;
  EXPECT_EQ(hen.egg_timer, 300);
  EXPECT_TRUE(hen.save(&example).empty());
  hen.eggs = 3;
  hen.mood = Mood::angry;
  // This differs from the example's "Ann" and has to be written as nil; left out, it would come
  // back as "Ann".
  hen.owner.reset();
  hen.path = {{1, 2, 3}, {4, 5, 6.5}};
  hen.memory = Table{{"seen", true}};
  hen.home.name = "coop";
  // Map items are written without an example, so the name "hut" appears for this coop, while home
  // is compared with the example's and shows only its changed name.
  hen.coops[-2].bed = {1, 2, 3};
  hen.friends = {"Bob"};
  const std::string text = serialize(hen.save(&example));
  EXPECT_EQ(text,
            "return "
            "{coops={[-2]={bed={x=1,y=2,z=3},name=\"hut\"}},eggs=3,friends={Bob=true},home={name=\"coop\"},memory={"
            "seen=true},mood=\"angry\",owner=nil,"
            "path={{x=1,y=2,z=3},{x=4,y=5,z=6.5}}}");

  Hen read = example;
  read.load(*deserialize(text)->table());
  EXPECT_EQ(read, hen);
  EXPECT_FALSE(read == example);
  Hen listed = example;
  listed.load_list(hen.save_list());
  EXPECT_EQ(listed, hen);
}

TEST(Saved, KeepsUnknownNamesAndRefusesOddValues) {
  const Hen example;
  Hen hen = example;
  // Only egg_timer fits: 1e300 is beyond an int, 1 is no flag, "happy" is no word of Mood and 7 is
  // no text. No field is called wings, so that one is kept as unknown.
  hen.load(
      {{"wings", Table{{1, "left"}}}, {"eggs", 1e300}, {"tame", 1}, {"mood", "happy"}, {"egg_timer", 5}, {"owner", 7}});
  EXPECT_EQ(hen.eggs, 0);
  EXPECT_TRUE(hen.tame);
  const Hen copy = hen;
  EXPECT_EQ(Value(copy.save(&example)), Value(Table{{"wings", Table{{1, "left"}}}, {"egg_timer", 5}}));
}

TEST(Saved, NumbersThatNobodyCanMeanAreIgnored) {
  Hen hen;
  // Infinity isn't below the upper limit, -inf lies under the lowest double, nan fails each
  // comparison, and 1e10 and -1e10 are outside an int.
  for (const char* text : {"{egg_timer=inf,eggs=1e10}", "{egg_timer=-inf,eggs=-1e10}", "{egg_timer=nan,eggs=nan}",
                           "{egg_timer=\"5\",eggs={},path=7,home=1,coops={a={},[1.5e99]={},[2]=3},friends={5}}"})
    hen.load(*deserialize(std::string("return ") + text)->table());
  // Equality covers unknown names too, so this also shows that refused values of known names
  // aren't kept.
  EXPECT_EQ(hen, Hen());
  // Items that are no position are left out, and the rest move up.
  hen.load({{"path", Table{{1, Vec3{1, 2, 3}}, {2, "far"}, {3, Table{{"x", 1}}}}}});
  EXPECT_EQ(hen.path, std::vector<Vec3>({{1, 2, 3}}));
}

TEST(Saved, CopiesAndWhatTheyCameFromStayWhole) {
  struct Duck : Hen {
    explicit Duck(const Hen& like) : Hen(like) {}
    // The copied Hen still shares its list with the original, so recording this field must first
    // make a separate one; otherwise hen would gain a field that it doesn't have.
    int dives = saved(dives, "dives", 2);
  };
  Hen hen;
  const Duck duck(hen);
  EXPECT_EQ(duck.save().size(), hen.save().size() + 1);
  // Saved declares no move constructor, so that part is copied and hen keeps its field list.
  const Hen other = std::move(hen);
  EXPECT_EQ(hen.save().size(), other.save().size());
}

TEST(Saved, NamesAndMembersAreGivenOnce) {
  struct TwoNames : Saved {
    int a = saved(a, "a"), b = saved(b, "a");
  };
  struct TwoMembers : Saved {
    // The second call hands in a again, so the place repeats though the name differs.
    int a = saved(a, "a"), b = saved(a, "b");
  };
  EXPECT_THROW(TwoNames(), std::logic_error);
  EXPECT_THROW(TwoMembers(), std::logic_error);
}

}  // namespace
}  // namespace engine
