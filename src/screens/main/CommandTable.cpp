/*
 * Keeps the one table from command type to handler; a later entry for the same type replaces the
 * earlier one.
 */
#include "screens/main/CommandTable.h"

#include "core/Log.h"

namespace Vaziza {

// Made on first use, so static RegisteredCommands in any source file can fill it, whatever order
// they are initialized in.
static auto& Table() {
  static std::unordered_map<std::type_index, CommandHandler> table;
  return table;
}

RegisteredCommands::RegisteredCommands(std::initializer_list<CommandEntry> entries) {
  for (auto& entry : entries) Table().insert_or_assign(entry.Type, entry.Handler);
}

const CommandHandler* FindCommandHandler(std::type_index type) {
  auto found = Table().find(type);
  return found == Table().end() ? nullptr : &found->second;
}

bool CanCarryOut(const AppCommand& command) { return FindCommandHandler(command.Type()); }

bool IsGameThere(const AppCommand& command) {
  if (!IGame::Instance) Log::Warning("UICommandExecutor.{}: there is no main screen", command.Name());
  return IGame::Instance;
}

}  // namespace Vaziza
