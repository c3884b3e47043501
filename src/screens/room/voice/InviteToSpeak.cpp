/*
 * Turns invitations to a room's voice channel into banners with buttons to accept or deny. An
 * invitation that arrives during a voice call is kept by AskAfterCall, which adds it to the
 * notifications again once the call is over. Accepting schedules the invitation itself as a
 * command; either answer dismisses the banner.
 */
#include "screens/room/voice/InviteToSpeak.h"

#include "commands/Places.h"
#include "notify/InAppNotifications.h"
#include "notify/UINotification.h"
#include "rooms/voice/IRoomChannelManager.h"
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
    // Both buttons share this. The view is held by a bare pointer, so the answer does not keep it
    // alive, and the banner is looked up only at the press, when the view has been placed in one.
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
  // With a VoiceManager, the active channel must be of type VW; without one this condition counts
  // as met. The user must be known and adult in either case.
  const bool isInRoom = !voices || (voices->ActiveChannel() && voices->ActiveChannel()->Type == VoiceChannelType::VW);
  return isInRoom && user && user->IsAdult();
}

bool IsInCall() {
  const auto* voices = VoiceManager::Instance();
  return voices && voices->HasEnabledVoiceChannel(VoiceChannelType::VoiceCall);
}

// If they can still follow it by then. It outlasts a window that turns.
void AskAfterCall(InAppNotification notification, RouteToJoinRoomChannel invitation) {
  static Connection s_change;
  // There is one place for a waiting invitation: a second one during the same call replaces the
  // first.
  s_change = Signal::AddListener<Signals::VoiceChannelsUpdated>([notification, invitation](auto&) mutable {
    // Channels may change several times during a call, so the listener stays until an update finds
    // it ended.
    if (IsInCall()) return;
    s_change.Close();
    const auto* channels = Module::TryGet<IRoomChannelManager>();
    auto* notifications = InAppNotificationManager::Instance();  // none if the call ended with the session
    if (!channels || !notifications || !channels->CanJoinChannel(invitation.ChannelId, false, invitation.Type)) return;
    // Counts as received now, not when the call was still going on.
    notification.ReceivedAt = Clock::Current().Seconds();
    notifications->Add(notification);
  });
}

}  // namespace

Connection ShowInvitesToSpeak() {
  return InAppNotificationManager::MakeBannersFor<RouteToJoinRoomChannel>(
      [](InAppNotification notification, RouteToJoinRoomChannel invitation) -> Task<Ref<Banner>> {
        if (IsInCall()) AskAfterCall(notification, invitation);
        // No banner for whoever could not accept.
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
