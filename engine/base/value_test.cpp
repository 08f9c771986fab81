/*
 * Pins down the text forms of Value and the list rules of Table. Several tests go in a circle: a
 * value is written, read back and compared, so writer and reader have to agree, while literal
 * strings fix the exact format. Random input comes from generators with set seeds, so that a
 * failing run can be repeated. Tables built from braces use the map constructor, which keeps
 * entries whose value is nothing.
 */
#include "engine/base/value.h"

#include <gtest/gtest.h>

#include <cstring>
#include <limits>

#include "engine/base/random.h"

namespace engine {
namespace {

constexpr double kInfinite = std::numeric_limits<double>::infinity();

TEST(Value, SerializedTextReadsBackAndIsSorted) {
  const Value value = Table{{"name",
                             "a \"b\"\n\x01"
                             "2\\"},
                            {"list", Table{{1, 5}, {2, Value()}, {4, false}}},
                            {"two words", 0.1},
                            {"nil", kInfinite},
                            {true, -kInfinite},
                            {-1.5, Table{}}};
  const std::string text = serialize(value);
  // The control byte is written with three digits, \001, because the digit 2 follows it and a
  // shorter \1 would read back as \12. The key "nil" needs brackets and quotes, since the bare
  // word is a literal too. Entry 4 has its key written out because 3 is missing before it.
  EXPECT_EQ(text,
            "return {[true]=-inf,[-1.5]={},list={5,nil,[4]=false},name=\"a \\\"b\\\"\\n\\0012\\\\\",[\"nil\"]=inf,"
            "[\"two words\"]=0.1}");
  EXPECT_EQ(deserialize(text), value);
}

TEST(Value, ReadsEveryFormOfEntry) {
  const auto value = deserialize("return { 1, [7] = 'x' }");
  EXPECT_FALSE(value) << "only double quotes";
  // Entries without a key count for themselves: 10, 20 and "AB" land under 1, 2 and 3 although
  // keyed ones stand between them. A bare true before = is the text "true", not the flag, and \65
  // is decimal, the letter A.
  EXPECT_EQ(
      deserialize("return {\n 10, a = 1, 20, [\"b c\"] = { true }, [2.5]=nil, true = 3, \"\\65\\066\", }\n"),
      Value(Table{{1, 10}, {2, 20}, {3, "AB"}, {2.5, Value()}, {"a", 1}, {"b c", Table{{1, true}}}, {"true", 3}}));
}

TEST(Value, RefusesWhatIsNoLiteral) {
  for (const char* bad : {"",
                          "{}",
                          "return",
                          "return ",
                          "return x",
                          "return os.exit()",
                          "return {} {}",
                          "return {1 2}",
                          "return {,}",
                          "return {a=}",
                          "return {[nil]=1}",
                          "return {[{}]=1}",
                          "return {[1]2}",
                          "return \"",
                          "return \"\\256\"",
                          "return \"\\x41\"",
                          "return 1e999",
                          "return 0x10",
                          "return 1..2",
                          "return --1",
                          "return -nan",
                          "return {",
                          "return truest"})
    EXPECT_FALSE(deserialize(bad)) << bad;
}

TEST(Value, NestsAHundredDeep) {
  const auto nested = [](int depth) { return "return " + std::string(depth, '{') + std::string(depth, '}'); };
  const auto deepest = deserialize(nested(100));
  ASSERT_TRUE(deepest);
  EXPECT_EQ(serialize(*deepest), nested(100));
  EXPECT_FALSE(deserialize(nested(101)));
  // Has to stop at the limit: a reader that went down all million levels could exhaust the stack.
  EXPECT_FALSE(deserialize(nested(1000000)));
  EXPECT_THROW(serialize(Table{{1, *deepest}}), std::length_error) << "never a text that can't be read";
  EXPECT_FALSE(parse_json(std::string(1000000, '[')));
}

TEST(Value, NumbersReadBackBitEqual) {
  Random random(1);
  const auto check = [](double v) {
    std::string text = write_literal(v) + " rest";
    std::string_view rest = text;
    const auto read = read_literal(rest);
    ASSERT_TRUE(read && read->number()) << text;
    // Compares bytes, since == takes 0.0 and -0.0 for equal.
    EXPECT_EQ(std::memcmp(read->number(), &v, sizeof v), 0) << text;
    EXPECT_EQ(rest, " rest");
  };
  for (const double v : {0.0, -0.0, 5e-324, 2.2250738585072011e-308, 1.7976931348623157e308, kInfinite, -kInfinite})
    check(v);
  for (int i = 0; i < 100000; ++i) {
    const uint64_t bits = uint64_t(random.next()) << 32 | random.next();
    double v;
    std::memcpy(&v, &bits, sizeof v);
    // Random bits can make a NaN, which has many bit patterns but the one text `nan`, so bit
    // equality can't be asked of it.
    if (std::isfinite(v)) check(v);
  }
}

TEST(Value, TextsThatAreNoLiteralNeverCrash) {
  const std::string_view kPieces[] = {"{", "}",    "[",   "]", "=", ",",  "\"", "\\",
                                      "a", "true", "nil", "-", "1", ".5", "e9", " "};
  Random random(2);
  for (int i = 0; i < 50000; ++i) {
    std::string text;
    for (int64_t n = random(1, 20); n > 0; --n) text += kPieces[random(0, std::size(kPieces) - 1)];
    std::string_view rest = text;
    const auto value = read_literal(rest);
    if (!value) {
      EXPECT_EQ(rest, text);
      continue;
    }
    EXPECT_EQ(deserialize(serialize(*value)), value) << text;
  }
}

TEST(Value, TablesKnowTheirList) {
  Table table{{1, "a"}, {1.5, "between"}, {2, "b"}, {4, "behind a hole"}, {"x", 1}, {false, 1}, {0, 1}};
  EXPECT_EQ(table.length(), 2);
  // "c" goes under 3 and closes the hole, so the 4 already there joins the list and the length
  // jumps from 2 to 4.
  table.push_back("c");
  EXPECT_EQ(table.length(), 4);
  table.set(3, {});
  EXPECT_EQ(table.length(), 2);
  EXPECT_EQ(table.get("x"), Value(1));
  EXPECT_TRUE(table.get("y").empty());
  EXPECT_EQ(Value(Pos{1, 2, 3}).pos(), (Vec3{1, 2, 3}));
  EXPECT_FALSE(Value(Vec3{1, 2, kInfinite}).pos());
  const double none = std::numeric_limits<double>::quiet_NaN();
  // NaN is neither below nor above any number, which would break a map's order under plain <. Here
  // both NaN keys meet in one entry and 5 is still found.
  Table odd{{none, 1}, {none, 2}, {5, 3}};
  EXPECT_EQ(odd.size(), 2u);
  EXPECT_EQ(odd.get(5), Value(3));
}

TEST(Value, Json) {
  const auto value = parse_json(R"({"b":[1,2.5,null,{"c":"\u00e4"}],"a":true,"e":{}})");
  ASSERT_TRUE(value);
  EXPECT_EQ((*value)["b"][4]["c"], Value("ä"));
  EXPECT_EQ(write_json(*value), R"({"a":true,"b":[1,2.5,null,{"c":"ä"}],"e":{}})");
  // Key 5 without 1 to 4 makes no list, so it becomes the object key "5". The stray byte ff is no
  // UTF-8 and comes out as the replacement character U+FFFD, whereas parse_json refuses it below.
  EXPECT_EQ(write_json(Table{{5, "x\n\xff"}, {"inf", kInfinite}}), "{\"5\":\"x\\n\xef\xbf\xbd\",\"inf\":null}");
  for (const char* bad : {"", "{", "[1,]", "{a:1}", "1 2", "nan", "1e999", "\"\xff\""})
    EXPECT_FALSE(parse_json(bad)) << bad;
}

}  // namespace
}  // namespace engine
