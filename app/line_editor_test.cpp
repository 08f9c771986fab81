/*
 * Feeds raw bytes to LineEditor and compares the rows that it draws, its history and its answers.
 * after() stands in for the caller at a terminal: it takes finished lines, and turns the drawn row
 * into plain text with a | for the cursor. The last test expects no particular result; it passes
 * if nothing throws or crashes.
 */
#include "app/line_editor.h"

#include <gtest/gtest.h>

#include <clocale>
#include <random>

using console::LineEditor;

namespace {

class LineEditorTest : public testing::Test {
 protected:
  // In the default "C" locale the editor couldn't decode the letters beyond ASCII used below.
  LineEditorTest() { std::setlocale(LC_CTYPE, "C.UTF-8"); }

  /// What stands in the row, with | where the cursor is.
  std::string after(std::string_view typed, int columns = 80) {
    for (const char byte : typed)
      if (editor.type(byte) == LineEditor::Typed::line) editor.take_line();
    // Drops the four signs \r, Escape, [ and K.
    std::string row = editor.row("> ", columns).substr(4);  // without clearing it
    const size_t back = row.find('\033');
    if (back == row.npos) return row + '|';
    // Skips Escape and [, and stoul stops at the D. Columns are used as bytes here, so the text
    // behind the cursor must be plain ASCII.
    const size_t far = std::stoul(row.substr(back + 2));
    row.erase(back);
    return row.insert(row.size() - far, "|");
  }
  LineEditor editor;
};

TEST_F(LineEditorTest, KeysDoWhatTheyDoInAShell) {
  editor.history = {"dig $", "map", "wait 5"};
  editor.clear();
  const std::pair<const char*, const char*> kCases[] = {
      {"hold torch", "> hold torch|"},
      {"\x01re\x1b[C\x1b[C\x7f", "> reh|ld torch"},
      {"\x05\x17stick\x1b[D\x1b[D\x0b", "> rehld sti|"},
      {"\x1b[H\x1b[3~\x19", "> ck|ehld sti"},
      {"\x1b[A\x1b[A", "> map|"},
      {"\x1b[B\x1b[B", "> ckehld sti|"},
      {"\x15\x1b[1;5C\x12i", "search i: wait 5|"},
      {"\x12", "search i: dig $|"},
      {"\r\x1b[A", "> dig $|"},
      {"\x15\xe4\xc3\xa4\xe6\xbc", "> \xc3\xa4|"},  // cut-off letters fall away
      {"\x1b[99;99Xd",
       "> \xc3\xa4"
       "d|"},
  };
  // The cases share one editor and depend on their order: the lone Ctrl-R reaches "dig $" because
  // the case before left a search for i at "wait 5", and "map" has no i.
  for (const auto& [typed, row] : kCases) EXPECT_EQ(after(typed), row);
  EXPECT_EQ(editor.history.back(), "dig $");
  EXPECT_EQ(editor.type('D' - '@'), LineEditor::Typed::more) << "ends an empty line only";
  editor.clear();
  EXPECT_EQ(editor.type('D' - '@'), LineEditor::Typed::end);
}

TEST_F(LineEditorTest, ALongLineStaysInOneRow) {
  EXPECT_EQ(after("0123456789", 12), "0123456789|");
  // Of 11 usable columns the prompt takes 2, which leaves 9 digits.
  EXPECT_EQ(after("\x01", 12), "> |012345678");
}

TEST_F(LineEditorTest, WhateverIsTypedFitsAnyWindow) {
  // A fixed seed, so a failure comes back on the next run.
  std::mt19937 random(3);
  const std::string_view kOften = "\x1b[ABCD3~1;5HFOd\r\t\x01\x05\x0b\x12\x15\x17\x19\x7f \xe4\xc3\xa4\xe6\xbc\xa2";
  for (int i = 0; i < 50'000; ++i) {
    const auto typed = editor.type(random() % 4 ? kOften[random() % kOften.size()] : char(random()));
    if (typed == LineEditor::Typed::line) editor.take_line();
    if (typed == LineEditor::Typed::tab) editor.complete(random() % 9, "default:torch");
    // Widths from 0 to 11, including those where no column would be left.
    if (i % 50 == 0) editor.row("> ", int(random() % 12));
  }
}

}  // namespace
