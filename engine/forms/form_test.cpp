/*
 * Checks the form code in both directions: exact text from the builder, a round trip through the
 * parser, the fields a client would send, and random text. The random test asks only that parsing
 * returns and that a label stays one element.
 */
#include "engine/forms/form.h"

#include <gtest/gtest.h>

#include "engine/base/random.h"

using namespace engine;

TEST(Form, WritesElementsAsClientsReadThem) {
  EXPECT_EQ(Form().version(3).size(8, 9).bgcolor("#080808BB", "true").text(),
            "form_version[3]size[8,9]bgcolor[#080808BB;true]");
  // The start of a list is left empty for 0 but its `;` stays; 8 is written out.
  EXPECT_EQ(Form()
                .list("nodemeta:1,2,3", "main", 0, 0.3, 8, 4)
                .list("current_player", "main", 0, 6.08, 8, 3, 8)
                .listring("context", "main")
                .image(0, 4.25, 1, 1, "gui_hb_bg.png")
                .text(),
            "list[nodemeta:1,2,3;main;0,0.3;8,4;]list[current_player;main;0,6.08;8,3;8]listring[context;main]"
            "image[0,4.25;1,1;gui_hb_bg.png]");
  EXPECT_EQ(Form().dropdown(17, 0, 0.75, 0, "scale", {"0.5", "a,b"}, 1).text(),
            "dropdown[17,0;0.75;scale;0.5,a\\,b;1]");
  EXPECT_EQ(Form().box(0, 0, 4, 1, "#FF0000,#0000FF").text(), "box[0,0;4,1;#FF0000,#0000FF]");
  EXPECT_EQ(Form().field(0, 0, 4, 1, "text", "", meta_text("text") + "$]").text(),
            "field[0,0;4,1;text;;${text}\\$\\]]");
}

TEST(Form, WhatGoesInComesOutWhateverItHolds) {
  // Holds each character that ends or parts an argument, the escape itself, and `[` and `$`.
  const std::string nasty = "a]b;c,d\\e[f$g";
  const auto form = parse_form(Form().label(1, 2, nasty).text_list(0, 0, 1, 1, "list", {nasty, "x"}).text());
  ASSERT_EQ(form.size(), 2u);
  EXPECT_EQ(form[0].type, "label");
  EXPECT_EQ(form[0].args, (std::vector<std::string>{"1,2", nasty}));
  EXPECT_EQ(form[1].lists[3], (std::vector<std::string>{nasty, "x"}));
}

TEST(Form, FieldsStandAsAClientWouldSendThem) {
  // The textarea has no name and so gives no field. Both dropdowns select 2: `size` sends the item
  // `m`, `kind` its index.
  const auto fields = form_fields(parse_form(
      "field[name;Name;Ann]field[0,0;1,1;code;;12]textarea[0,0;1,1;;only shown;text]dropdown[0,0;1,1;size;s,m,l;2]"
      "dropdown[0,0;1,1;kind;a,b;2;true]scrollbar[0,0;1,1;vertical;bar;40]image_button_exit[0,0;1,1;x.png;done;Done]"
      "tabheader[0,0;tabs;one,two;2]field_close_on_enter[code;false]"));
  std::string seen;
  for (auto& field : fields) seen += field.name + "=" + field.value + " ";
  EXPECT_EQ(seen, "name=Ann code=12 size=m kind=2 bar=40 done= tabs=2 ");
  EXPECT_FALSE(fields[1].close_on_enter);
  EXPECT_EQ(fields[5].kind, FormField::Kind::exit_button);
}

TEST(Form, ParsingSurvivesAnyText) {
  Random random(7);
  // Separators and escapes land in random order; `9e99` and `-1` are selections outside any list.
  const std::string_view pieces[] = {"list[", "field[", "tabheader[", "dropdown[", "]", ";",    ",", "\\",
                                     "0,0",   "9e99",   "-1",         "$",         "{", "\xFF", "a"};
  for (int i = 0; i < 3000; ++i) {
    std::string text;
    for (int n = int(random(0, 40)); n > 0; --n) text += pieces[random(0, std::size(pieces) - 1)];
    const auto form = parse_form(text);
    // Results are dropped: it is enough that both calls return.
    form_fields(form);
    form_lists(form);
    // Escaping must keep even this text inside one label.
    const auto label = parse_form(Form().label(0, 0, text).text());
    ASSERT_EQ(label.size(), 1u) << text;
  }
}
