#include "screens/room/voice/InviteToSpeak.h"

#include "commands/Places.h"
#include "notify/InAppNotifications.h"
#include "notify/UINotification.h"
#include "rooms/voice/VoiceManager.h"
#include "social/ILocalUser.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

namespace {

class UIInviteToSpeakBannerControls : public UIView {
  VIEW(UIInviteToSpeakBannerControls)

 public:
  static Ref<UIInviteToSpeakBannerControls> Instantiate(const RouteToJoinRoomChannel& invitation) {
    auto view = UIView::Instantiate<UIInviteToSpeakBannerControls>();
    auto answer = [view = view.get(), invitation](bool accepts) {
      if (accepts) ScheduleCommand(invitation);
      if (auto* banner = view->GetFirstAncestor<UINotification>()) banner->Dismiss();
    };
    BindPress(*view->_deny, [answer] { answer(false); });
    BindPress(*view->_accept, [answer] { answer(true); });
    return view;
  }

 private:
  using UIView::Instantiate;
  BIND(VisualElement, _deny);
  BIND(VisualElement, _accept);
};
VIEW_CLASS(UIInviteToSpeakBannerControls, UIView)

bool CanSpeak() {
  const auto* voices = VoiceManager::Instance();
  const auto* user = Module::TryGet<ILocalUser>();
  const bool isInRoom = !voices || (voices->ActiveChannel() && voices->ActiveChannel()->Type == VoiceChannelType::VW);
  return isInRoom && user && user->IsAdult();
}

}  // namespace

Connection ShowInvitesToSpeak() {
  return InAppNotificationManager::MakeBannersFor<RouteToJoinRoomChannel>(
      [](InAppNotification notification, RouteToJoinRoomChannel invitation) -> Task<Ref<Banner>> {
        if (!CanSpeak()) co_return nullptr;
        auto banner = notification.MakeBanner();
        banner->Duration = 10;
        banner->ShowsTimeLeft = true;
        banner->OwnParts[Banner::Position::Right] = [invitation] {
          return UIInviteToSpeakBannerControls::Instantiate(invitation);
        };
        co_return banner;
      });
}

}  // namespace Vaziza::UI
