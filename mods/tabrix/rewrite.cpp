/*
 * Turns a module's shorthand into plain script by a chain of text passes and hands the result to a
 * compiler that the caller supplies. Each pass reads the text once from front to back and builds a
 * new one, matching characters and not parsing the language. Imports, form elements and decrements
 * come first, then one pass for each operator in table order. Loading a module first makes sure
 * that its path stays below the package's folder, then tries the rewritten text and falls back on
 * the original.
 */
#include "tabrix/rewrite.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "engine/base/text.h"

namespace tabrix {
namespace {

using engine::replace_all;

constexpr std::string_view kElements[] = {"label",     "box",   "image",        "tooltip",        "button",
                                          "checkbox",  "slot",  "item_image",   "hypertext",      "bg9",
                                          "scrollbar", "model", "image_button", "animated_image", "item_image_button"};

// The cast matters: isalnum and isspace are undefined for negative values, which a plain char can
// hold in UTF-8 text.
bool is_word(char c) { return std::isalnum(uint8_t(c)) || c == '_'; }
// An operand may be `t.x[1]` or `t["a"]`, but ends at a blank or a round bracket. The test of c is
// needed because strchr also finds the closing null.
bool is_operand(char c) { return is_word(c) || (c && std::strchr(".[]\"'", c)); }
bool is_blank(char c) { return std::isspace(uint8_t(c)); }

/// `IMPORT("min", "max")` → `local min, max = tabrix.get("min", "max")`.
std::string rewrite_imports(std::string_view text) {
  constexpr std::string_view kImport = "IMPORT(";
  std::string out;
  for (;;) {
    const size_t at = text.find(kImport), end = at == text.npos ? at : text.find(')', at);
    // Without a further import, or without its closing bracket, the rest is copied as it is.
    if (end == text.npos) return out += text;
    const std::string names(text.substr(at + kImport.size(), end - at - kImport.size()));
    out += text.substr(0, at);
    out += "local " + replace_all(names, "\"", "") + " = tabrix.get(" + names + ')';
    text.remove_prefix(end + 1);
  }
}

/// `label(1, 2, text)` → `fs('label', 1, 2, text)`.
std::string rewrite_elements(std::string_view text) {
  std::string out;
  for (size_t i = 0; i < text.size();) {
    size_t end = i;
    while (end < text.size() && is_word(text[end])) ++end;
    const std::string_view word = text.substr(i, end - i);
    // Whole words are compared, so `my_label(` stays. The bracket must follow at once, and is
    // swallowed because the new text brings its own.
    if (end < text.size() && text[end] == '(' && std::count(std::begin(kElements), std::end(kElements), word)) {
      out += "fs('" + std::string(word) + "', ";
      i = end + 1;
    } else {
      // At least one character is taken, or the loop would stand still on anything that isn't part
      // of a word.
      out += text.substr(i, std::max<size_t>(1, word.size()));
      i += std::max<size_t>(1, word.size());
    }
  }
  return out;
}

/// `n--` at a line's end → `n = n - 1`.
std::string rewrite_decrements(std::string_view text) {
  std::string out;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text.substr(i, 3) == "--\n") {
      // The name was already copied, so it is looked for backwards from the end of `out`. For
      // `n--` it is `n`, and ` = n - 1` is appended behind it. Without a name the dashes begin a
      // comment and stay.
      const size_t start = size_t(std::find_if_not(out.rbegin(), out.rend(), is_word).base() - out.begin());
      if (const std::string word = out.substr(start); !word.empty()) {
        out += " = " + word + " - 1";
        ++i;
        continue;
      }
    }
    out += text[i];
  }
  return out;
}

struct Operator {
  std::string_view sign, form;  // A and B stand for what is on both sides
};
/// Longer ones first, or they would be taken for two.
constexpr Operator kOperators[] = {
    {"<<=", "A = lshift(A, B)"}, {">>=", "A = rshift(A, B)"}, {"+=", "A = A + B"},    {"-=", "A = A - B"},
    {"*=", "A = A * B"},         {"^=", "A = A ^ B"},         {"/=", "A = A / B"},    {"&=", "A = band(A, B)"},
    {"|=", "A = bor(A, B)"},     {"++", "A = A + 1\nB"},      {"<<", "lshift(A, B)"}, {">>", "rshift(A, B)"},
    {"&", "band(A, B)"},         {"|", "bor(A, B)"},
};

std::string rewrite_operator(std::string_view text, const Operator& op) {
  std::string out;
  for (size_t i = 0; i < text.size();) {
    size_t before = out.size();
    if (text.substr(i, op.sign.size()) == op.sign) {
      // For `x += 1`, `out` holds `x ` here: the blank is dropped, `x` becomes A, `1` becomes B,
      // and the form gives `x = x + 1`. At most one blank is skipped on either side.
      if (before > 0 && is_blank(out[before - 1])) --before;
      size_t start = before;
      while (start > 0 && is_operand(out[start - 1])) --start;
      if (start < before) {
        const std::string a = out.substr(start, before - start);
        i += op.sign.size();
        if (i < text.size() && is_blank(text[i])) ++i;
        size_t end = i;
        while (end < text.size() && is_operand(text[end])) ++end;
        const std::string b(text.substr(i, end - i));
        out.resize(start);
        // Every capital A or B in a form is replaced, so a form can't use these letters for
        // anything else.
        for (const char c : op.form) c == 'A' ? out += a : c == 'B' ? out += b : out += c;
        i = end;
        continue;
      }
    }
    out += text[i++];
  }
  return out;
}

}  // namespace

std::string rewrite(std::string_view text) {
  std::string out = rewrite_decrements(rewrite_elements(rewrite_imports(text)));
  for (const Operator& op : kOperators) out = rewrite_operator(out, op);
  return out;
}

std::optional<std::string> load_module(const std::string& folder, const std::string& path, const Compile& compile) {
  namespace fs = std::filesystem;
  std::error_code error;
  const fs::path root = fs::weakly_canonical(folder, error), file = fs::weakly_canonical(root / path, error);
  // Paths are compared part by part after `..` and links are resolved, so a folder `ab` doesn't
  // pass for one below `a`.
  const auto [rest, start] = std::mismatch(root.begin(), root.end(), file.begin(), file.end());
  if (rest != root.end()) return path + ": not in the package's folder";
  std::ifstream in(file, std::ios::binary);
  if (!fs::is_regular_file(file, error) || !in) return path + ": can't be read";
  const std::string text(std::istreambuf_iterator<char>(in), {});
  // An empty answer means success. The rewritten text's error is dropped; if both attempts fail,
  // the caller hears about the original.
  if (!compile(rewrite(text), path)) return {};
  return compile(text, path);
}

}  // namespace tabrix
