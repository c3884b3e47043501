#pragma once
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza {

// Asks whether somebody should really be blocked, and does it; the report form may follow. It has ended when the user
// has decided and the servers have answered; false: the user would rather not.
Task<bool> AskToBlockUser(Ref<User> user);

// The same question with other answers; "Cancel" comes last.
Ref<UI::UIView> OpenBlockUserMenu(const Ref<User>& user, std::vector<UI::UIGenericMenu::Button> buttons);

// Whom the user blocks from now on: lists leave them out at once.
Connection WhenUserBlocks(std::function<void(const Ref<User>& blocked)> leaveOut);

}  // namespace Vaziza
