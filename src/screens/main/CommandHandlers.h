#pragma once
#include "commands/Commands.h"
#include "commands/PopupCommands.h"

// What commands do that take more than a line of the table.
namespace Vaziza {

class IGame;
class UICommandExecutor;

// An address outside the program, in the browser or whatever the system has for it.
void OpenUrl(const std::string& address);
void OpenMail(const OpenMailTo& command);
void OpenWebPage(const RouteToWebPage& command, UICommandExecutor& executor);
void OpenSocialUrl(const RouteToSocialUrl& command, UICommandExecutor& executor);
void OpenVerifyAgeFlow(const RouteToVerifyAge& command);
void OpenNotificationSettings(const OpenNativePushNotificationSettings& command);

Ref<UI::UIView> OpenItemCollectionRewards(const OpenItemCollectionRewardPopup& command);
Ref<UI::UIView> OpenActiveSuperBoostDialog(const OpenActiveSuperBoostPopup& command);
void JoinRoom(const RouteToRoom& command);
void JoinHomeRoom(IGame& game, const RouteToHomeRoom& command);

}  // namespace Vaziza
