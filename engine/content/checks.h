/*
 * Ties checks on numbers and words to the package and name of the definition at hand, so that
 * whatever fails can report both. The tests pass control to fail, which doesn't return, so code
 * after a test may rely on what it asked for. An overload of check for each kind of definition
 * takes such an object.
 */
#pragma once
#include <string_view>

#include "engine/content/content.h"

namespace engine {

/// Tests the numbers and words of one definition and stops loading at the first mistake.
class DefinitionCheck {
 public:
  // Both strings are copied, so the object doesn't depend on the views given here.
  DefinitionCheck(std::string_view package, std::string_view name) : package_(package), name_(name) {}
  [[noreturn]] void fail(std::string_view field, std::string_view what) const;
  void require(bool right, std::string_view field, std::string_view what) const {
    if (!right) fail(field, what);
  }
  void finite(std::string_view field, double value) const;
  void at_least(std::string_view field, double value, double low) const;
  void within(std::string_view field, double value, double low, double high) const;

 private:
  std::string package_, name_;
};

void check(const DefinitionCheck& is, const ItemDef& def);
void check(const DefinitionCheck& is, const ToolCapabilities& tool);
void check(const DefinitionCheck& is, const BlockModifier& def);
void check(const DefinitionCheck& is, const BiomeDef& def);
void check(const DefinitionCheck& is, const OreDef& def);
void check(const DefinitionCheck& is, const DecorationDef& def);
void check(const DefinitionCheck& is, const Schematic& schematic);

}  // namespace engine
