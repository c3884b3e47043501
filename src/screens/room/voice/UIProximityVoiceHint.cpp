/*
 * Slides in a hint when people talk nearby in a proximity channel, and out again once the user has
 * joined voice or closed it. Two signals drive it: the speakers' count may bring it, a voice
 * connection sends it away. Show is the one place that changes its display after Bind, and tells
 * others with ProximityVoiceHintShown.
 */
#include "screens/room/voice/UIProximityVoiceHint.h"

#include "core/tween/TweenStyle.h"
#include "l10n/strings/screens/room/voice.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIProximityVoiceHint, UIView)

void UIProximityVoiceHint::Bind() {
  _proximityHintContainer->SetDisplay(false);
  _listening.push_back(Signal::AddListener<Signals::ProximityVoiceSpeakersCountUpdated>([this](auto& speakers) {
    auto* channels = Module::TryGet<IRoomChannelManager>();
    const auto active = channels ? channels->ActiveChannel() : nullptr;
    if (!active || !active->IsProximity) return;
    // The text follows the count even while the hint is hidden or already there. A count of 0 does
    // not send it away.
    _nearbySpeakers->SetPluralText(Strings::num_people_talking_nearby, speakers.Count);
    if (speakers.Count > 0) SlideIn();
  }));
  _listening.push_back(Signal::AddListener<Signals::RoomChannelsConnectionChanged>([this](auto& signal) {
    if (!signal.Connection->VoiceChannelId.empty() && signal.Connection->IsVoiceChannelActive) SlideOut();
  }));
  BindPress(*_closeHintButton, [this] {
    Module::Get<IRoomChannelManager>().MarkVoiceTutorialShown();
    SlideOut();
  });
  // Does not hide the hint itself; that happens when the connection signal reports an active voice
  // channel.
  BindPress(*_joinVoiceButton, [this] {
    RunAsync([](Ref<AsyncContext>) { return Module::Get<IRoomChannelManager>().ToggleDeafen(); }, {.modal = false});
  });
}

void UIProximityVoiceHint::OnDispose() {
  // Listeners go first, so that no signal can start a new slide on a view being disposed of. The
  // tween is stopped next because its callbacks hold this view.
  _listening.clear();
  Tween::Stop(StyleOf(*_proximityHintContainer), 0, false);
  // Whoever was told that the hint is shown must also hear that it is gone.
  if (_proximityHintContainer->IsDisplayed()) Show(false);
}

void UIProximityVoiceHint::Show(bool isShown) {
  _proximityHintContainer->SetDisplay(isShown);
  Signal::Dispatch(Signals::ProximityVoiceHintShown{isShown});
}

void UIProximityVoiceHint::SlideIn() {
  auto& channels = Module::Get<IRoomChannelManager>();
  const auto joined = channels.JoinedChannel();
  if (_proximityHintContainer->IsDisplayed() || channels.IsVoiceTutorialShown()) return;
  if (joined && joined->IsVoiceChannel()) return;
  // Until the container is displayed, a new count passes the checks above and starts the wait of
  // one second over.
  Tween::Stop(StyleOf(*_proximityHintContainer), 0, false);
  TweenTranslate(*_proximityHintContainer, Vector3(0, 32, 0), Vector3(0, 0, 0))
      .Duration(0.4f)
      .Delay(1)
      .EaseOutBack()
      .OnPlay([this] {
        Show(true);
        // Marked only once it plays, so a slide stopped while waiting does not use up the hint.
        Module::Get<IRoomChannelManager>().MarkVoiceTutorialShown();
      })
      .Play();
}

void UIProximityVoiceHint::SlideOut() {
  Tween::Stop(StyleOf(*_proximityHintContainer), 0, false);  // perhaps before it has come
  if (!_proximityHintContainer->IsDisplayed()) return;
  // The container stays displayed on its way down and is hidden when the tween stops.
  TweenTranslate(*_proximityHintContainer, Vector3(0, 0, 0), Vector3(0, 32, 0))
      .Duration(0.4f)
      .EaseInBack()
      .OnStop([this] { Show(false); })
      .Play();
}

}  // namespace Vaziza::UI
