/*
 * Checks the text tools and the translation marks by their results, with inputs chosen at the
 * limits: exact fits, characters cut in half, and marks that are broken or nested too deep. The
 * translation tests go through `strip_escapes` as well as `translate`, since the former must give
 * readable text without a catalogue. Random pieces of marks stand in for damaged input.
 */
#include "engine/base/text.h"

#include <gtest/gtest.h>

#include "engine/base/random.h"
#include "engine/base/translation.h"

namespace engine {
namespace {

TEST(Text, WrapsBetweenWords) {
  EXPECT_EQ(wrap_text("one two three four", 9), "one two\nthree\nfour");
  // The long word exceeds 6 bytes but stays whole on its own line; the break in the text starts a
  // new count.
  EXPECT_EQ(wrap_text("a verylongword b\nnew line", 6), "a\nverylongword\nb\nnew\nline");
  // 2 + 3 bytes fill the line exactly, which is still allowed.
  EXPECT_EQ(wrap_text("ab cd", 5), "ab cd");
  EXPECT_EQ(wrap_text("", 5), "");
}

TEST(Text, CutsAtWholeCharacters) {
  // The characters take 1, 2, 3 and 4 bytes, 10 together. A limit of 5 falls inside the third, so
  // 3 bytes remain.
  EXPECT_EQ(cut_text("aä€😀", 10), "aä€😀");
  EXPECT_EQ(cut_text("aä€😀", 9), "aä€");
  EXPECT_EQ(cut_text("aä€😀", 5), "aä");
  EXPECT_EQ(cut_text("ä", 1), "");
  EXPECT_TRUE(valid_utf8("aä€😀"));
  // In order: two overlong forms, a surrogate, a code beyond U+10FFFF, a character cut short, a
  // lone continuation byte, and a byte that UTF-8 doesn't use.
  for (const char* bad : {"\xc0\x80", "\xe0\x80\x80", "\xed\xa0\x80", "\xf4\x90\x80\x80", "\xe2\x82", "\x80", "\xff"})
    EXPECT_FALSE(valid_utf8(bad));
}

TEST(Text, SmallTools) {
  EXPECT_EQ(escape_form("a[b];c,d\\$1"), "a\\[b\\]\\;c\\,d\\\\\\$1");
  EXPECT_EQ(escape_markup("<b>a\\b]</b>"), "\\<b>a\\\\b]\\</b>");
  EXPECT_EQ(remove_controls("a\x1b[31m\n\tb\x7f\xc2\x9b"
                            "ä",
                            "\n"),
            "a[31m\nbä");
  EXPECT_EQ(trim(" \t a b\n"), "a b");
  EXPECT_EQ(trim(" \n"), "");
  EXPECT_EQ(split("a,,b,", ','), (std::vector<std::string>{"a", "", "b", ""}));
  EXPECT_EQ(split(",a,,b,", ',', false), (std::vector<std::string>{"a", "b"}));
  EXPECT_EQ(join({"", "a", "b"}, ", "), ", a, b");
  EXPECT_EQ(replace_all("aaa", "aa", "b"), "ba");
  EXPECT_EQ(title_case("grizzly_bear née x-ray 2nd Grandma's"), "Grizzly Bear Née X-Ray 2nd Grandma's");
}

TEST(Text, Colors) {
  // Three digits are doubled each, so f80 is ff8800. With eight, the last two are the alpha and
  // move to the front. The plain number 4278190335 is 0xff0000ff.
  const std::pair<const char*, uint32_t> kColors[] = {
      {"#f80", 0xffff8800},        {"#12aB34", 0xff12ab34}, {"#12ab3480", 0x8012ab34}, {"AliceBlue", 0xfff0f8ff},
      {"yellowgreen", 0xff9acd32}, {"black", 0xff000000},   {"4278190335", 0xff0000ff}};
  for (const auto& [text, color] : kColors) EXPECT_EQ(parse_color(text), color) << text;
  // 4294967296 is 2^32, one more than 32 bits hold.
  for (const char* bad : {"", "#", "#12", "#-12", "#12345", "#ggg", "blackish", "4294967296", "-1"})
    EXPECT_FALSE(parse_color(bad)) << bad;
}

TEST(Translation, MarksAreTranslatedLast) {
  Translations catalogues;
  catalogues.add("de", "farm", "@1 gives @2", "@2 kommt von @1");
  catalogues.add("de", "farm", "Hen", "Henne");
  const Translator t("farm"), other("other");
  const std::string text = "> " + t("@1 gives @2", t("Hen"), 2.5) + other("Hen");

  EXPECT_EQ(catalogues.translate("de", text), "> 2.5 kommt von HenneHen");
  EXPECT_EQ(catalogues.translate("fr", text), "> Hen gives 2.5Hen");
  EXPECT_EQ(strip_escapes(text), "> Hen gives 2.5Hen");
  EXPECT_EQ(catalogues.translate("de", t("@1 gives @2", "@2", "@1")), "@1 kommt von @2") << "arguments aren't filled";
  // With one argument, `@2` has nothing to stand for and stays, as do `@0` and an `@` before a
  // letter.
  EXPECT_EQ(strip_escapes(t("@1 @2 @0 me@x", "a")), "a @2 @0 me@x");
  EXPECT_EQ(strip_escapes("a" + colorize("red", "b" + colorize("#00f", "c") + t("Hen")) + "d"), "abcHend");
}

TEST(Translation, BrokenMarksLeaveReadableText) {
  Translations catalogues;
  const Translator t("farm");
  const std::string text = t("Hello @1 and @2", t("dear @1", "Ann"), "Bob");
  // Cut off inside "Ann": both open marks are closed at the end, and `@2` stays because its
  // argument never came.
  EXPECT_EQ(strip_escapes(text.substr(0, text.find("nn"))), "Hello dear A and @2");
  const std::string stolen = text.substr(text.find("Ann"));  // ends marks that it doesn't begin
  // The stolen end closes marks it didn't open, so it loses its marks before it becomes an
  // argument.
  EXPECT_EQ(strip_escapes(t("<@1> <@2>", stolen, "x")), "<AnnBob> <x>");

  const std::string_view kPieces[] = {"\x1b", "\x1c", "\x1d", "\x1e", "\x1f", "@1", "@2", "@", "farm", "red"};
  Random random(3);
  for (int i = 0; i < 5000; ++i) {
    std::string broken;
    for (int64_t n = random(1, 30); n > 0; --n) broken += kPieces[random(0, std::size(kPieces) - 1)];
    const std::string plain = strip_escapes(broken);
    EXPECT_EQ(remove_controls(plain), plain);
    // However broken the argument is, it must not end the mark around it, so the template's "<"
    // still comes first.
    EXPECT_EQ(catalogues.translate("de", t("<@1> <@2>", broken, 7)).substr(0, 1), "<");
  }

  std::string bomb = "x";
  // The marked text grows by a fixed amount each round, but filling it would multiply it by nine
  // each time. The limits on depth and length in `translate` keep the result small.
  for (int i = 0; i < 60; ++i) bomb = Translator("")("@1@1@1@1@1@1@1@1@1", bomb);
  EXPECT_LT(strip_escapes(bomb).size(), 1000000u);
}

}  // namespace
}  // namespace engine
