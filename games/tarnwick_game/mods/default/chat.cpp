/*
 * Opens /pulverize and /clearinv to players with "interact" if they still require exactly "give";
 * a command that is absent is skipped, and one with other privileges is left alone and logged. The
 * description of "give" changes if at least one command was lowered.
 */
#include "default/parts.h"

namespace default_ {

/// In this game everybody may throw their own things away.
void lower_chat_privileges(Server& server, Default& default_) {
  bool lowered = false;
  for (const char* name : {"pulverize", "clearinv"}) {
    engine::CommandDef* const command = server.content.commands().find(name);
    if (!command) continue;
    if (command->privileges == engine::NameList("give")) {
      command->privileges = "interact";
      lowered = true;
    } else {
      server.log.info("Privileges of command /" + std::string(name) + " look modified, not overriding them.");
    }
  }
  engine::PrivilegeDef* const give = server.content.privileges().find("give");
  if (lowered && give) give->description = default_.get_translator("Can use /give and /giveme");
}

}  // namespace default_
