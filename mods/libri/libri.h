#pragma once
// The guide book that faunel and wyrmhold write in: its pages are forms, read in letters of the reader's own size.
#include "engine/engine.h"

namespace libri {

/// Texts and pictures are the package's own: `libri/PACKAGE_libri_NAME.txt` and `PACKAGE_libri_NAME.png`.
class Book {
 public:
  /// `form` is what the names of its pages' forms begin with.
  Book(engine::Server& server, std::string package, std::string form);
  virtual ~Book() = default;
  Book(const Book&) = delete;

  void show(engine::Player& reader, std::string_view page);
  /// The page that somebody reads; none when it isn't one of this book's.
  std::optional<std::string> page_of(engine::Player& player) const;

 protected:
  virtual bool has(std::string_view page) const = 0;
  virtual void write(engine::Form& form, engine::Player& reader, std::string_view page) = 0;
  /// The page that a press leads to; "" when it leads nowhere.
  virtual std::string turn(engine::Player& reader, std::string_view page, const engine::Fields& pressed) = 0;

  // What pages are made of.
  void add_text(engine::Form& form, const engine::Player& reader, double x, double y, double size,
                std::string_view name);
  void add_next(engine::Form& form) const;
  void add_last(engine::Form& form) const;

  engine::Server& server_;

 private:
  bool answer(engine::Player& reader, std::string_view form, const engine::Fields& fields);
  double scale_of(const engine::Player& reader) const;

  const std::string package_, form_;
  std::map<std::string, std::string, std::less<>> scales_;  // by reader, one of four
  std::map<std::string, std::string, std::less<>> texts_;   // as far as they have been read
};

}  // namespace libri
