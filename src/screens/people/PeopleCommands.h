/*
 * Declares the handlers of commands about people: those that open a page at once take the game,
 * those that look a user up before they open one take the executor, and the others need the
 * command alone.
 */
#pragma once
#include "commands/Commands.h"

namespace Vaziza {

class IGame;
class UICommandExecutor;

// What commands about people do.
void OpenUserProfile(IGame& game, const RouteToUserProfile& command);
void OpenUserProfileByName(const RouteToUserProfileWithUsername& command, UICommandExecutor& executor);
void OpenUserProfileById(const RouteToUserProfileWithId& command, UICommandExecutor& executor);
void PushUserProfile(IGame& game, const PushUserProfileToCurrentNavigationStack& command);
void OpenFollowing(IGame& game, const RouteToFollowing& command);
void AskToBlock(const ConfirmBlockingUser& command);
void AskToFollowSender(const OpenFollowSenderPrompt& command);
void ModerateInCurrentRoom(const ModerateUserWithAction& command);

}  // namespace Vaziza
