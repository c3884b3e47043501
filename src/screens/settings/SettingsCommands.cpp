#include "screens/settings/SettingsCommands.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/main/UICommandExecutor.h"
#include "screens/settings/ConnectedAccounts.h"
#include "screens/settings/DeviceSettings.h"
#include "social/PromoCodes.h"

namespace Vaziza {

using UI::UIView;

void RedeemCode(const RedeemPromoCode& command) {
  Async::Run([code = command.Code]() -> Task<> {
    const auto objection = co_await RedeemPromoCodeAsync(code);
    if (!objection.empty()) Notify(Toast::Error(objection));
  });
}

void OpenAutoTranslateSettings(const RouteToAutoTranslationSettings&) {
  ScheduleCommand(OpenPopup{.View = UIView::Instantiate<UI::UIAutoTranslateSettings>(),
                            .DimBackground = false,
                            .Config = UI::PopupConfig::ActionSheet()});
}

Ref<UIView> OpenConnectedAccounts(const RouteToConnectedAccounts&, UICommandExecutor& executor) {
  return executor.OpenScreen(UIView::Instantiate<UI::UIConnectedAccounts>());
}

Ref<UIView> OpenSoundSettingsSheet(IGame& game, const OpenSoundSettings& command) {
  return game.OpenPopup({.View = UIView::Instantiate<UI::UISoundSettingsPopup>(),
                         .DimBackground = false,
                         .ParentView = command.ParentView,
                         .ShouldBeQueued = true,
                         .Config = UI::PopupConfig::BottomSheet({.IsHalfExpandable = true,
                                                                 .HasInertia = true,
                                                                 .AnimatesParentBackground = false})});
}

}  // namespace Vaziza
