/*
 * Makes the banner for an incoming voice call, with buttons to answer or decline. MakeBanner
 * fetches the call and gives no banner if the user cannot answer it. CanAnswer is asked again at
 * each update of the call: before the banner shows, this makes it obsolete, and afterwards the
 * controls dismiss it.
 */
#include "screens/calls/CallBanners.h"

#include "commands/People.h"
#include "net/InBackground.h"
#include "notify/InAppNotifications.h"
#include "notify/UINotification.h"
#include "rooms/calls/VoiceCallManager.h"
#include "screens/calls/CallOpener.h"
#include "screens/safety/Settings.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

using Inbox::VoiceCallManager;

namespace {

bool CanAnswer(const Inbox::VoiceCall& call) {
  return !call.HasEnded() && User::Local() && call.IsInvited(User::Local()->Id);
}

void DismissBannerOf(const UIView& view) {
  // There may be no banner around the view, and then nothing happens.
  if (auto* banner = view.GetFirstAncestor<UINotification>()) banner->Dismiss();
}

// To answer a call, or not. It goes when that is no longer possible.
class UIVoiceCallBannerControls : public UIView {
  VIEW(UIVoiceCallBannerControls)

 public:
  void SetUp(std::string callId) {
    _listening = Signal::AddListener<Signals::VoiceCallUpdated>([this, callId](auto& signal) {
      if (signal.Call->Id == callId && !CanAnswer(*signal.Call)) DismissBannerOf(*this);
    });
    // Declining only takes the banner away; the call is told nothing here.
    BindPress(*_decline, [this] { DismissBannerOf(*this); });
    BindPress(*_answer, [this, callId] {
      // Read before AfterCallRules, as showing the rules may change the setting. If they are known
      // already, joining starts at once and the banner is left to the listener above.
      const bool areRulesNew = !Settings::ShownSafetyPopupForVoiceCalls.Get();
      AfterCallRules([callId] {
        Async::Run([callId]() -> Task<> { co_await Module::Get<VoiceCallManager>().Join(callId); });
      }, callId);
      if (areRulesNew) DismissBannerOf(*this);  // it would lie over them
    });
  }

 protected:
  void OnDispose() override { _listening.Close(); }

 private:
  BIND(VisualElement, _decline);
  BIND(VisualElement, _answer);
  Connection _listening;
};
VIEW_CLASS(UIVoiceCallBannerControls, UIView)

// Nobody calls twice because an answer got lost.
Task<VoiceCallManager::Call> FindCall(std::string id) {
  constexpr int tries = 3, pause = 1000;
  VoiceCallManager::Call call;
  const auto fetch = [&]() -> Task<> { call = co_await Module::Get<VoiceCallManager>().Fetch(id); };
  // Up to three tries, with 1000 milliseconds after each that fails, the last included. If all
  // fail, the call is still null, and MakeBanner gives up.
  for (int i = 0; i < tries && !co_await InBackground("CallBanners.FindCall", fetch()); ++i) co_await Async::Delay(pause);
  co_return call;
}

Task<Ref<Banner>> MakeBanner(InAppNotification notification, RouteToVoiceCall route) {
  if (!Module::Get<VoiceCallManager>().IsAvailable()) co_return nullptr;
  const auto call = co_await FindCall(route.CallId);
  if (!call || !CanAnswer(*call)) co_return nullptr;
  auto banner = notification.MakeBanner();
  banner->Kind = "VoiceCallBanner";
  banner->Caller = call->Host();
  banner->Parts.clear();
  banner->Duration = 60;
  // Holds only the id, as the controls are made later and follow the call by its updates.
  banner->OwnParts[Banner::Position::Right] = [callId = call->Id] {
    auto controls = UIView::Instantiate<UIVoiceCallBannerControls>();
    controls->SetUp(callId);
    return controls;
  };
  // It may end while another notice keeps the banner waiting.
  const auto isOver = std::make_shared<bool>(false);
  // IsObsolete holds the listener, so it listens as long as the banner keeps that function. It
  // writes to a shared flag and not to the banner, so the two do not keep each other alive.
  // Nothing is awaited since CanAnswer was asked above, so no update slips through between.
  const auto listening = std::make_shared<const Connection>(
      Signal::AddListener<Signals::VoiceCallUpdated>([isOver, callId = call->Id](auto& signal) {
        if (signal.Call->Id == callId) *isOver = !CanAnswer(*signal.Call);
      }));
  banner->IsObsolete = [isOver, listening] { return *isOver; };
  co_return banner;
}

}  // namespace

Connection ShowCallBanners() {
  return InAppNotificationManager::MakeBannersFor<RouteToVoiceCall>(MakeBanner);
}

}  // namespace Vaziza::UI
