/*
 * Plain records of commands and privileges, which Content keeps by name and stamps with the
 * package that registers them.
 */
#pragma once
#include <optional>
#include <string>

#include "engine/base/names.h"
#include "engine/base/slot.h"

namespace engine {

// An answer made by default has ok set and no message.
struct CommandAnswer {
  bool ok = true;
  std::optional<std::string> message;
};
/// Who needs which privileges; stays changeable until the freeze.
struct CommandDef {
  std::string name;
  std::string params, description;
  NameList privileges;
  // Must be set: registering a command without it fails.
  Slot<CommandAnswer(const std::string& name, const std::string& param)> func;
  std::string package;
};
struct PrivilegeDef {
  std::string name;
  std::string description;
  bool singleplayer_default = true;
  std::optional<bool> admin_default;  // as singleplayer_default
  Slot<void(const std::string&name, const std::string&by)> on_grant, on_revoke;
  std::string package;
};

}  // namespace engine
