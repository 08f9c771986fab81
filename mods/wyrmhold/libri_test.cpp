// The book about dragons.
#include "app/packages.h"
#include "engine/server/test_world.h"
#include "wyrmhold/wyrmhold.h"

using namespace engine;
using namespace wyrmhold;

namespace {

/// Opens the book, and tells the size of its letters.
std::string letters(TestPlayer& reader) {
  reader.hold("wyrmhold:libri_wyrmhold");
  reader.clients().right_click(*reader, Pointed());
  const std::string text = reader.clients().form(*reader).text;
  const size_t at = text.find("size=");
  // The 5 is the length of "size=": from "size=24 " it cuts "24".
  return text.substr(at + 5, text.find(' ', at) - at - 5);
}

class LibriTest : public testing::Test {
 protected:
  /// What can be pressed on the page that is open.
  std::string page() {
    if (!ann.clients().form_open(*ann)) return "none";
    const ShownForm form = ann.clients().form(*ann);
    // The form's name ends in the page, and button names begin with "btn_": page 2 with both
    // arrows reads "2: next last".
    std::string text = form.name.substr(form.name.rfind('_') + 1) + ":";
    for (const FormField& field : form_fields(parse_form(form.text)))
      if (field.kind == FormField::Kind::button) text += " " + field.name.substr(4);
    return text;
  }
  std::string press(const std::string& button) {
    // Sent under the open form's name even when the page has no such button, which is how the
    // tests press hidden ones.
    ann.clients().submit_raw(*ann, ann.clients().form(*ann).name, {{button, ""}, {"drp_font_scale", "0.25"}});
    return page();
  }
  void read() { ann.clients().right_click(*ann, Pointed()); }

  TestWorld world{{.packages = all_packages(), .only = {"wyrmhold"}}};
  TestPlayer ann = world.join("ann");
};

TEST_F(LibriTest, ChaptersOpenOneByOne) {
  // There is no book yet, so this must leave nothing behind: the books put in next still open no
  // chapter.
  add_page(*ann, "dragons");
  ann->inventory()->set_list("main", {"wyrmhold:libri_wyrmhold", "wyrmhold:libri_wyrmhold"});
  read();
  EXPECT_EQ(page(), "1:");
  EXPECT_EQ(press("btn_next"), "1:");
  add_page(*ann, "dragons");
  add_page(*ann, "dragons");
  // The block alone opens the chapter on steel; the wait lets a server step find it.
  ann->inventory()->set_stack("main", 9, "wyrmhold:dragonstone_block_ice");
  world.wait(0.1);
  EXPECT_TRUE(ann->inventory()->get_stack("main", 2).meta().empty()) << "the first one alone";
  // Chapters are kept in the book, so they have to survive a restart.
  world.restart();
  world.join("ann");
  read();
  EXPECT_EQ(page(), "1: next dragons draconic_steel");
  EXPECT_EQ(press("btn_next"), "2: next last");
  press("btn_next");
  EXPECT_EQ(press("btn_next"), "4: last") << "nothing known of wyverns";
  EXPECT_EQ(press("btn_next"), "4: last");
  read();
  EXPECT_EQ(press("btn_wyverns"), "1: next dragons draconic_steel");
  // Back from page 6 would lead to the wyverns, which are still unknown, so there is just next.
  EXPECT_EQ(press("btn_draconic_steel"), "6: next");
  add_page(*ann, "wyverns");
  read();
  EXPECT_EQ(press("btn_wyverns"), "5: next last");
  ann.clients().submit_raw(*ann, "wyrmhold:libri_page_5", {{"btn_next", ""}});
  EXPECT_EQ(page(), "6: next last");
}

TEST_F(LibriTest, TheSizeOfLettersIsOneOfFour) {
  EXPECT_EQ(letters(ann), "24");
  // Half of 24 is 12, which the odd values after it must leave as it is.
  ann.clients().submit(*ann, {{"drp_font_scale", "0.5"}});
  for (const char* const odd : {"0", "-1", "nan", "1e9", "big"}) {
    ann.clients().submit_raw(*ann, "wyrmhold:libri_page_1", {{"drp_font_scale", odd}});
    EXPECT_EQ(letters(ann), "12") << odd;
  }
}

TEST(KeptSizesOfLetters, CountAsFarAsTheyAreSome) {
  const std::shared_ptr<Database> memory = memory_database();
  memory->write({{{Store::packages, "wyrmhold:libri_font_size"},
                  "return {ann=\"0.25\",bob=\"0\",cid=\"-1\",dan=\"nan\",eve=\"1e9\",fay=\"big\",gus=7}"}});
  TestWorld world{{.packages = all_packages(), .only = {"wyrmhold"}, .memory = memory}};
  // The quarter of 24 kept for ann gives 6; the other entries, a bare number among them, count as
  // nothing and leave the full 24.
  for (const char* const name : {"ann", "bob", "cid", "dan", "eve", "fay", "gus"}) {
    TestPlayer reader = world.join(name);
    EXPECT_EQ(letters(reader), name == std::string("ann") ? "6" : "24") << name;
  }
}

TEST_F(LibriTest, EveryPageHasItsTexts) {
  ann.hold("wyrmhold:libri_wyrmhold");
  for (const char* const chapter : {"dragons", "wyverns", "draconic_steel"}) add_page(*ann, chapter);
  read();
  long texts = 0;
  for (int i = 0; i < 8; ++i, press("btn_next"))
    texts += std::ranges::count(parse_form(ann.clients().form(*ann).text), "hypertext", &FormElement::type);
  // The eight pages have 1, 2, 2, 2, 2, 2, 1 and 1 texts. The last press finds no next page and
  // changes nothing.
  EXPECT_EQ(texts, 13);
}

}  // namespace
