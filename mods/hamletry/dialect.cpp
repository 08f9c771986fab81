/*
 * Turns a dialect of Lua with curly-bracket blocks, arrow functions, ++ and compound assignments
 * into plain Lua, in one pass over the lines. Each line is cut into pieces; blanks and comments
 * pass through, while other tokens are rewritten according to what earlier ones left open. Text
 * whose meaning depends on what follows, such as a group in parentheses, a -- or the end of an if,
 * is held back until the next token or the line's end settles it. Doubtful input gives a warning
 * and the translation goes on.
 */
#include "hamletry/dialect.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <optional>

namespace hamletry {
namespace {

constexpr std::string_view kSpace = " \t\r\v\f", kQuotes = "\"'", kSingles = "%(){};,";
constexpr std::string_view kOperators = "+-*/^#=~<>[]:.", kSeconds = "+-/#=>[]:.";

bool is_one_of(char c, std::string_view set) { return set.find(c) != std::string_view::npos; }

/// An ASCII letter, then letters and digits.
bool is_name(std::string_view text) {
  const auto is_word = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) != 0; };
  return !text.empty() && std::isalpha(static_cast<unsigned char>(text[0])) != 0 &&
         std::all_of(text.begin(), text.end(), is_word);
}

/// Cuts the next piece off a line: white space, an operator, a sign, or what stands between them.
std::string_view next_piece(std::string_view& line) {
  // The line must not be empty, since its first character is read. A third character joins an
  // operator only if it is a dot, so ... is one piece, while ..= falls into .. and =.
  size_t end = 1;
  if (is_one_of(line[0], kSpace)) {
    end = line.find_first_not_of(kSpace);
  } else if (is_one_of(line[0], kOperators)) {
    if (end < line.size() && is_one_of(line[end], kSeconds)) ++end;
    if (end < line.size() && line[end] == '.') ++end;
  } else if (!is_one_of(line[0], kSingles) && !is_one_of(line[0], kQuotes)) {
    while (end < line.size() && !is_one_of(line[end], kSpace) && !is_one_of(line[end], kOperators) &&
           !is_one_of(line[end], kSingles) && !is_one_of(line[end], kQuotes))
      ++end;
  }
  const std::string_view piece = line.substr(0, end);
  line.remove_prefix(piece.size());
  return piece;
}

struct Compound {
  std::string_view sign, operation, what;
};
constexpr Compound kCompounds[] = {
    {"+=", "+", "increment"}, {"-=", "-", "decrement"}, {"*=", "*", "multiply"},
    {"/=", "/", "divide"},    {"^=", "^", "power"},     {".=", "..", "concatenation"},
};

class Translator {
 public:
  // Good for one text per object, as the result is moved out and the state is not reset. The last
  // line gets an empty feed, which tells end_line to release a group still held.
  Translated run(std::string_view text) {
    for (bool more = true; more;) {
      const size_t end = text.find('\n');
      more = end != std::string_view::npos;
      translate_line(text.substr(0, end));
      end_line(more ? "\n" : "");
      text.remove_prefix(more ? end + 1 : text.size());
    }
    if (!braces_.empty()) warn("not all curly brackets were closed");
    return std::move(out_);
  }

 private:
  // Tells close_brace what to write: the bracket itself for a table, nothing for repeat, whose
  // until follows, a postponed end for if_, and end for the rest.
  enum class Block { none, table, if_, for_, while_, do_, else_, repeat, function };
  /// What a following `{` means.
  enum class Brace { table, opens, if_, for_, while_, head };

  void warn(std::string message) { out_.warnings.push_back(std::move(message)); }
  void warn_here(std::string_view message) { warn(fmt::format("{} in line {}", message, line_)); }
  void write(std::string_view text) { out_.text += text; }
  std::string end_word() const { return line_start_ ? "end" : " end"; }

  void translate_line(std::string_view line) {
    ++line_;
    // Only these start afresh here; open brackets, strings and groups run on from line to line.
    line_start_ = may_assign_ = true;
    assignee_.clear();
    while (!line.empty()) {
      const std::string_view piece = next_piece(line);
      if (is_one_of(piece[0], kSpace))
        add_space(piece);
      else if (comment_)
        write(piece);
      else
        add_token(piece);
    }
  }

  void end_line(std::string_view feed) {
    if (std::exchange(comment_, false)) return write(feed);
    // No else came on this line, so the if is over. An else must therefore stand on the line of
    // the closing bracket.
    if (std::exchange(if_ends_, false)) write(end_word());
    if (minus_ && !assignee_.empty()) write(fmt::format(" = {} - 1", assignee_));
    minus_.reset();
    assignee_.clear();
    may_assign_ = false;
    if (!group_) return write(feed);
    *group_ += feed;
    // A group lives on over a line feed, as an arrow may still follow; at the end of the text it
    // is written out, or it would be lost.
    if (feed.empty()) write(*group_);
  }

  void add_space(std::string_view space) {
    // The blanks are kept because the assignee is written a second time: in count += 2 the sign
    // becomes "= count +", giving count = count + 2.
    if (!assignee_.empty()) assignee_ += space;
    if (group_)
      *group_ += space;
    else if (minus_)
      *minus_ += space;
    else
      write(space);
  }

  void add_token(std::string_view token) {
    prefix_.clear();
    std::string output = rewrite(token);
    // What was held back before a line's end keeps its place.
    const size_t feed = prefix_.rfind('\n');
    // For a prefix of (a, b) and a line feed, 7 characters, the search past the feed finds nothing
    // and is capped at 7: all of it goes out ahead, and no blank is put between it and the token.
    const size_t lead =
        feed == std::string::npos ? 0 : std::min(prefix_.find_first_not_of(kSpace, feed + 1), prefix_.size());
    const std::string rest = prefix_.substr(lead);
    output = rest + (rest.empty() || output.empty() ? "" : " ") + output;
    output = hold_group(std::move(output));
    follow_assignee(output);
    write(prefix_.substr(0, lead));
    write(output);
    if (!output.empty()) line_start_ = false;
  }

  std::string rewrite(std::string_view token) {
    const bool is_else = token == "else";
    // Either word cancels the postponed end: if x { a } else { b } becomes if x then a else b end,
    // blanks aside.
    if (token == "elseif" || is_else) {
      if_ends_ = false;
      brace_ = is_else ? Brace::opens : Brace::if_;
      if (is_else) opening_ = Block::else_;
    } else if (std::exchange(if_ends_, false)) {
      prefix_ = end_word();
    }

    if (minus_) {  // no decrement, but a comment
      const std::string held = std::move(*minus_);
      minus_.reset();
      stop_assigning();
      comment_ = true;
      prefix_.clear();
      return "--" + held + std::string(token);
    }

    if (token == "=>") {
      if (!group_) return warn_here("invalid lambda"), "=>";
      // With this, (a, b) => { x } becomes function(a, b) x end, blanks aside: the bracket writes
      // nothing, as opens has recorded a function.
      const std::string head = "function" + *std::exchange(group_, std::nullopt) + " ";
      group_closed_ = false;
      opens(Block::function);
      prefix_.clear();
      return head;
    }
    if (group_closed_) {
      if (!prefix_.empty()) warn_here("end statement and lambda match end may be mixed");
      // No arrow came, so the group was an ordinary one and goes out before this token.
      prefix_ = *std::exchange(group_, std::nullopt) + prefix_;
      group_closed_ = false;
    }

    if (in_string(token)) return std::string(token);
    if (foreach_ == 2) {
      // The line foreach v in list { becomes for _, v in pairs(list) do. A bracket that starts the
      // expression is a table; a later one opens the body and closes the pairs call.
      foreach_ = 3;
      if (token == "{") braces_.push_back(Block::table);
      return "pairs(" + std::string(token);
    }
    if (token == "{") return open_brace();
    if (opening_ != Block::none && !is_else) {
      // Another token than a bracket means plain Lua with its own end, so the next bracket is a
      // table again.
      opening_ = Block::none;
      brace_ = Brace::table;
    }
    if (token == "}") return close_brace();
    return rewrite_word(token);
  }

  /// Follows the quotes; true for what stands between them.
  bool in_string(std::string_view token) {
    const bool opens = token == "\"" || token == "'" || token == "[[";
    if (string_.empty()) {
      if (opens) string_ = token;
      return false;
    }
    if (token == (string_ == "[[" ? "]]" : string_)) return string_.clear(), false;
    return !opens;
  }

  void opens(Block block) {
    opening_ = block;
    brace_ = Brace::opens;
  }

  std::string open_brace() {
    const Brace meaning = brace_;
    if (foreach_ == 3) {
      foreach_ = 0;
      brace_ = Brace::table;
      return braces_.push_back(Block::for_), ") do ";
    }
    if (meaning == Brace::head) return "{";
    brace_ = Brace::table;
    // The words do, else, repeat and function have been written already, so their bracket adds
    // nothing; for, while and if get their Lua keyword here.
    switch (meaning) {
      case Brace::opens:
        braces_.push_back(std::exchange(opening_, Block::none));
        return "";
      case Brace::for_:
        return braces_.push_back(Block::for_), " do ";
      case Brace::while_:
        return braces_.push_back(Block::while_), " do ";
      case Brace::if_:
        return braces_.push_back(Block::if_), " then ";
      default:
        return braces_.push_back(Block::table), "{";
    }
  }

  std::string close_brace() {
    if (braces_.empty()) {
      warn(fmt::format("closing curly bracket in line {} could not be matched to an opening one", line_));
      return "}";
    }
    const Block block = braces_.back();
    braces_.pop_back();
    if (block == Block::table) return "}";
    if (block == Block::repeat) return "";
    if (block == Block::if_) return if_ends_ = true, "";
    return end_word();
  }

  std::string rewrite_word(std::string_view token) {
    if (token == "foreach") return brace_ = Brace::for_, foreach_ = 1, "for _,";
    if (token == "for") {
      brace_ = Brace::for_;
      foreach_ = 0;
    }
    if (token == "in" && foreach_ == 1) foreach_ = 2;
    if (token == "do") {
      opens(Block::do_);
      if (foreach_ == 3) return foreach_ = 0, ") do";
    }
    if (token == "while") brace_ = Brace::while_;
    if (token == "if") brace_ = Brace::if_;
    // In the plain Lua form no bracket opens this block, so the next one is a table.
    if (token == "then") brace_ = Brace::table;
    if (token == "repeat") opens(Block::repeat);
    if (token == "fn" || token == "function") return brace_ = Brace::head, "function";
    if (token == "(") return new_group_ = true, group_closed_ = false, "";
    if (token == ")") {
      if (brace_ == Brace::head) opens(Block::function);
      if (group_) group_closed_ = true;
    }
    // Where the line may still be an assignment, -- is left open: count-- is a decrement if
    // nothing follows, else a comment.
    if (token == "//" || token == "##" || (token == "--" && !may_assign_)) return comment_ = true, "--";
    if (token == "--") return minus_.emplace(), "";
    if (token == "++") {
      if (assignee_.empty()) return warn_here("empty increment"), "++";
      prefix_.clear();
      return fmt::format(" = {} + 1", stop_assigning());
    }
    for (const auto& [sign, operation, what] : kCompounds) {
      if (token != sign) continue;
      if (assignee_.empty()) return warn_here(fmt::format("empty {} assignment", what)), std::string(token);
      prefix_.clear();
      return fmt::format("= {}{}", stop_assigning(), operation);
    }
    return std::string(token);
  }

  /// A list of names in parentheses waits until it is known whether an arrow follows.
  std::string hold_group(std::string output) {
    if (std::exchange(new_group_, false)) {
      // Only the innermost parenthesis is held: in f(g(x)) the outer (g goes out when the second
      // one opens.
      if (group_) output = *group_ + output;
      group_ = "(";
    } else if (group_ && (is_name(output) || output.find_first_of(",()") != std::string::npos)) {
      *group_ += output;
      return "";
    } else if (group_ && !output.empty()) {
      // Something other than a name, comma or parenthesis rules out a parameter list: (a + b) is
      // released at the plus.
      output = *std::exchange(group_, std::nullopt) + output;
      group_closed_ = false;
    }
    return output;
  }

  /// A name, or names joined by dots, with which a line begins.
  void follow_assignee(const std::string& output) {
    if (!may_assign_ || output.empty() || output == "--") return;
    // A target like self.count is gathered piece by piece; in local x the second name follows no
    // dot and ends the gathering.
    if ((is_name(output) && (line_start_ || assignee_.ends_with('.'))) || output == ".")
      assignee_ += output;
    else
      stop_assigning();
  }
  std::string stop_assigning() {
    may_assign_ = false;
    return std::exchange(assignee_, "");
  }

  Translated out_;
  int line_ = 0;
  bool line_start_ = false, comment_ = false;
  std::string string_;  // the quote that opened it
  std::vector<Block> braces_;
  Brace brace_ = Brace::table;
  Block opening_ = Block::none;
  bool if_ends_ = false;  // its `end` waits for an `else`
  int foreach_ = 0;       // 1 after the word, 2 after its `in`, 3 in its expression
  bool may_assign_ = false;
  std::string assignee_;
  std::optional<std::string> minus_;  // white space since a `--` that may be a decrement
  std::optional<std::string> group_;
  bool new_group_ = false, group_closed_ = false;
  // What is owed to the output before the current token; emptied at the start of each add_token.
  std::string prefix_;
};

}  // namespace

Translated translate_dialect(std::string_view text) { return Translator().run(text); }

}  // namespace hamletry
