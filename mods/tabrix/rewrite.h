#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace tabrix {

/// Turns a module's own way of writing into plain script: imports, calls of form elements, `x += 1`, `n++`, `a & b`.
std::string rewrite(std::string_view text);

/// Compiles a text under a name; what is wrong with it, or none.
using Compile = std::function<std::optional<std::string>(const std::string& text, const std::string& name)>;
/// Reads a module below `folder` and hands it on, rewritten, and as it stands when that doesn't compile. Answers what
/// is wrong, or none. It runs nothing: what compiling means is up to the caller.
std::optional<std::string> load_module(const std::string& folder, const std::string& path, const Compile& compile);

}  // namespace tabrix
