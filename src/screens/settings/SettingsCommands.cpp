#include "commands/Account.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UICommandExecutor.h"
#include "screens/settings/AccountSettings.h"
#include "screens/settings/ConnectedAccounts.h"
#include "screens/settings/DeviceSettings.h"
#include "social/AccountManager.h"
#include "social/UserSupportManager.h"

namespace Vaziza {

using UI::UIView;

static void RedeemCode(const RedeemPromoCode& command) {
  Async::Run([code = command.Code]() -> Task<> {
    const auto objection = co_await Module::Get<AccountManager>().RedeemPromoCodeAsync(code);
    if (!objection.empty()) Notify(Toast::Error(objection));
  });
}

static void OpenAutoTranslateSettings(const RouteToAutoTranslationSettings&) {
  ScheduleCommand(OpenPopup{.View = UIView::Instantiate<UI::UIAutoTranslateSettings>(),
                            .DimBackground = false,
                            .Config = UI::PopupConfig::ActionSheet()});
}

template <class Page>
static constexpr auto OpenPage = [](auto&, UICommandExecutor& executor) -> Ref<UIView> {
  return executor.OpenScreen(UIView::Instantiate<Page>());
};

static Ref<UIView> OpenSoundSettingsSheet(IGame& game, const OpenSoundSettings& command) {
  return game.OpenPopup({.View = UIView::Instantiate<UI::UISoundSettingsPopup>(),
                         .DimBackground = false,
                         .ParentView = command.ParentView,
                         .ShouldBeQueued = true,
                         .Config = UI::PopupConfig::BottomSheet({.IsHalfExpandable = true,
                                                                 .HasInertia = true,
                                                                 .AnimatesParentBackground = false})});
}

COMMANDS(On<RedeemPromoCode>(RedeemCode), On<RouteToAutoTranslationSettings>(OpenAutoTranslateSettings),
         On<RouteToConnectedAccounts>(OpenPage<UI::UIConnectedAccounts>),
         On<RouteToEmailSettings>(OpenPage<UI::UIEmailSettings>),
         OnGame<OpenSoundSettings>(OpenSoundSettingsSheet),
         OnGame<RequestPushNotificationsPermission>([](IGame& game, auto&) { game.RequestPushNotificationsPermission(); }),
         On<ShowSupportCenter>([](auto&) {
           if (auto* support = UserSupportManager::Instance()) support->ShowSupportCenter();
         }),
         On<ShowCommunityGuidelines>([](auto&) {
           if (auto* support = UserSupportManager::Instance()) support->ShowCommunityGuidelines();
         }))

}  // namespace Vaziza
