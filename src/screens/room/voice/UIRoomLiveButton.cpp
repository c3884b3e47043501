/*
 * Offers going live to those who may do so or manage a broadcast, and shows the time left and a
 * pulse while one runs. Changes to the room, display beginning or ending and the end of the
 * countdown all lead to Update. It works out the whole state afresh, so it can be called at any
 * time and in any order. The countdown and the pulse run only while the view is displayed.
 */
#include "screens/room/voice/UIRoomLiveButton.h"

#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "core/tween/TweenStyle.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/room/voice/LiveDialogs.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomLiveButton, UIView)

static Ref<RoomChannel> Broadcast() {
  // Null stands for three cases: no manager, no active channel, or one that is not a broadcast.
  auto* channels = Module::TryGet<IRoomChannelManager>();
  const auto active = channels ? channels->ActiveChannel() : nullptr;
  return active && active->IsLiveBroadcast() ? active : nullptr;
}

void UIRoomLiveButton::Bind() {
  BindPress(*this, [this] {
    if (Broadcast()) return ShowLiveActions(Share());
    Async::Run(AskToGoLive);
  });
  _listening.push_back(Signal::AddListener<Signals::RoomLoaded>([this](auto&) { Update(); }));
  _listening.push_back(Signal::AddListener<Signals::RoomChannelsUpdated>([this](auto&) { Update(); }));
  _listening.push_back(Signal::AddListener<Signals::RoomChanged>([this](auto&) { Update(); }));  // who may do what
  Update();
}

void UIRoomLiveButton::OnDispose() {
  // The listeners capture this view, so they are dropped before it goes.
  _listening.clear();
  _pulsing.Stop(false);
}

void UIRoomLiveButton::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  Update();
}
void UIRoomLiveButton::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  Update();
}

void UIRoomLiveButton::Update() {
  auto* channels = Module::TryGet<IRoomChannelManager>();
  SetDisplay(channels && (channels->CanGoLive() || channels->CanManageLiveBroadcast()));
  const auto broadcast = Broadcast();
  // A broadcast past its end counts as over, even while its channel is still the active one.
  const bool isLive = broadcast && broadcast->EndsAt > Clock::Current().UtcNow();
  SetCheckedPseudoState(isLive);
  _timeLabel->SetDisplay(isLive);
  if (isLive && IsDisplayed()) {
    _countdown.Start(*_timeLabel, {.End = broadcast->EndsAt, .Period = 0.5, .Text = [](int32_t seconds) {
      return LocalizedValue::TimeLeftShort(seconds).Value;
    }, .OnEnd = [this] { Update(); }});
    // Update may run many times during a broadcast; a pulse that already plays is left alone, or
    // it would jump back to its start.
    if (!_pulsing.IsPlaying()) Pulse();
  } else {
    _countdown.Stop();
    _pulsing.Stop(false);
    _pulse->Style().SetOpacity(0);
  }
}

void UIRoomLiveButton::Pulse() {
  _pulse->Style().SetOpacity(0);
  // One round takes 3.3 seconds: 1.2 of rest, 0.45 to grow and appear, 0.15 of delay and 1.5 to
  // fade.
  _pulsing = Tween::Sequence(StyleOf(*_pulse))
                 .Element(Tween::Wait(StyleOf(*_pulse), 1.2f))
                 .Element(Tween::Group(StyleOf(*_pulse))
                              .Element(TweenOpacity(*_pulse, 0, 0.5f).Duration(0.45f).EaseOutQuadratic())
                              .Element(TweenScale(*_pulse, 1, 1.2f).Duration(0.45f).EaseOutQuadratic()))
                 .Element(TweenOpacity(*_pulse, 0.5f, 0).Delay(0.15f).Duration(1.5f))
                 .Loop()
                 .Play();
}

}  // namespace Vaziza::UI
