#pragma once
#include "commands/Commands.h"
#include "ui/IGame.h"

// What commands open of the settings.
namespace Vaziza {

class UICommandExecutor;

void RedeemCode(const RedeemPromoCode& command);
void OpenAutoTranslateSettings(const RouteToAutoTranslationSettings& command);
Ref<UI::UIView> OpenConnectedAccounts(const RouteToConnectedAccounts& command, UICommandExecutor& executor);
Ref<UI::UIView> OpenSoundSettingsSheet(IGame& game, const OpenSoundSettings& command);

}  // namespace Vaziza
