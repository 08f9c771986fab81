#pragma once
#include <optional>

#include "engine/base/translation.h"
#include "engine/forms/form.h"

namespace engine {

// What happens between whoever shows a form and whoever reads it.

/// Each text between a form's own signs is translated for itself and escaped again.
std::string translate_form(const Translations& translations, std::string_view language, std::string_view form);

struct FormAnswer {
  Fields fields{};
  std::string refusal{};  // why there is no answer
};
/// What a client sends when `changed` is filled in: untouched fields go along as they stand or were `typed` before, a
/// closing button adds `quit`. A name that the form doesn't have is refused.
FormAnswer answer_form(std::string_view form, const Fields& changed, Fields& typed);

/// A click on a row of a list or table, counted from 1.
struct RowClick {
  int row = 0;
  bool twice = false;
};
std::optional<RowClick> row_click(std::string_view value);

}  // namespace engine
