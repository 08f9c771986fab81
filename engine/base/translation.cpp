#include "engine/base/translation.h"

#include <optional>

#include "engine/base/vec.h"

namespace engine {
namespace {

// A marked text: kOpen, domain, template, arguments, kClose, with kNext between the parts. Each part may hold marks.
constexpr char kOpen = '\x1c', kNext = '\x1f', kClose = '\x1d';
constexpr char kMarks[] = {kOpen, kNext, kClose, 0};

/// Marks that somebody pasted into marks of marks don't fill the memory.
constexpr int kDeepest = 20;
constexpr size_t kLongest = 1 << 16;

/// A part whose own marks are whole, else without them, so that it can't end the mark around it.
std::string whole_marks(std::string text) {
  int open = 0;
  bool whole = true;
  for (const char c : text) {
    if (c == kOpen) ++open;
    if (c == kClose || c == kNext) whole = whole && open > 0;
    if (c == kClose) --open;
  }
  if (!whole || open != 0) std::erase_if(text, [](char c) { return c == kOpen || c == kNext || c == kClose; });
  return text;
}

std::string fill(std::string_view text, const std::vector<std::string>& parts) {
  std::string out;
  for (size_t i = 0; i < text.size(); ++i) {
    const size_t argument = i + 1 < text.size() && text[i] == '@' ? size_t(text[i + 1] - '0') : 0;
    if (argument < 1 || argument > 9 || argument + 1 >= parts.size()) {
      out += text[i];
      continue;
    }
    if (out.size() + parts[argument + 1].size() <= kLongest) out += parts[argument + 1];
    ++i;
  }
  return out;
}

std::string catalogue_key(std::string_view language, std::string_view domain, std::string_view text) {
  std::string key(language);
  (key += kNext) += domain;
  return (key += kNext) += text;
}

}  // namespace

std::string Translator::as_text(double v) { return number_text(v); }

std::string Translator::mark(std::string_view text, std::vector<std::string> args) const {
  std::string out{kOpen};
  out += whole_marks(domain_);
  (out += kNext) += whole_marks(std::string(text));
  for (std::string& arg : args) (out += kNext) += whole_marks(std::move(arg));
  return out += kClose;
}

void Translations::add(std::string_view language, std::string_view domain, std::string_view text,
                       std::string_view translated) {
  texts_.insert_or_assign(catalogue_key(language, domain, text), translated);
}

std::string Translations::translate(std::string_view language, std::string_view text) const {
  if (text.find_first_of(kMarks) == text.npos) return std::string(text);

  // Each open mark has its parts on the stack; the lowest entry is the text around all marks.
  std::vector<std::vector<std::string>> open{{""}};
  const auto close = [&] {
    const std::vector<std::string> parts = std::move(open.back());
    open.pop_back();
    if (parts.size() < 2) return;
    const auto found = texts_.find(catalogue_key(language, parts[0], parts[1]));
    open.back().back() += fill(found == texts_.end() ? parts[1] : found->second, parts);
  };
  while (!text.empty()) {
    const size_t plain = std::min(text.find_first_of(kMarks), text.size());
    open.back().back() += text.substr(0, plain);
    if (plain == text.size()) break;
    const char mark = text[plain];
    text.remove_prefix(plain + 1);
    if (mark == kOpen && open.size() <= kDeepest) open.push_back({""});
    if (mark == kNext && open.size() > 1) open.back().emplace_back();
    if (mark == kClose && open.size() > 1) close();
  }
  while (open.size() > 1) close();  // a text that was cut short shows what is left
  return std::move(open[0][0]);
}

}  // namespace engine
