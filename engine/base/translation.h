#pragma once
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// `t("Furnace inactive")`, `t("@1% done", 30)`: marked text, translated last, for the player who sees it.
class Translator {
 public:
  explicit Translator(std::string domain = {}) : domain_(std::move(domain)) {}
  template <class... A>
  std::string operator()(std::string_view text, const A&... args) const {
    return mark(text, {as_text(args)...});
  }

 private:
  static std::string as_text(std::string_view s) { return std::string(s); }
  static std::string as_text(double v);
  std::string mark(std::string_view text, std::vector<std::string> args) const;
  std::string domain_;
};

/// The catalogues: language → domain → template → text.
class Translations {
 public:
  void add(std::string_view language, std::string_view domain, std::string_view text, std::string_view translated);
  /// Replaces marks by the catalogue's text, else the template, `@1`..`@9` filled in order; arguments that are
  /// marked texts are translated too, but never filled again.
  std::string translate(std::string_view language, std::string_view text) const;

 private:
  std::map<std::string, std::string, std::less<>> texts_;
};

}  // namespace engine
