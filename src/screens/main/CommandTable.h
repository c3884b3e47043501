#pragma once
#include "commands/AppCommand.h"

namespace Vaziza {

class UICommandExecutor;

// What carries out commands of that type, and answers with the view that it opened at once; none for an unknown type.
using CommandHandler = std::function<Ref<UI::UIView>(const AppCommand& command, UICommandExecutor& executor)>;
const CommandHandler* FindCommandHandler(std::type_index type);
bool CanCarryOut(const AppCommand& command);  // what it leads to is there: menus leave out what isn't

}  // namespace Vaziza
