/*
 * Turns voice on and off, starts or manages a live broadcast and leads to the radio, for who may
 * moderate the channels. SetUpUI draws the state from the active channel, while a press on voice
 * or live looks that channel up anew, as it may have changed since. Active voice leads to a menu,
 * inactive voice to a question, and both end in UpdateChannel, whose last argument turns voice on
 * or off. The provider has to be bound before the radio is pressed, since its pointer starts as
 * null.
 */
#include "screens/room/voice/UIRoomInfoHostControls.h"

#include "commands/Places.h"
#include "core/Async.h"
#include "core/Log.h"
#include "l10n/strings/screens/room/voice.h"
#include "rooms/IRoomInfoProvider.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/room/RoomPopups.h"
#include "screens/room/info/UIRoomInfoRadio.h"
#include "screens/room/info/UIRoomInfoVisitorInfo.h"
#include "screens/room/voice/LiveDialogs.h"
#include "screens/room/voice/UIRoomInfoChannelAccess.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfoHostControls, UIView)

using Menu = UIGenericMenu;

namespace {

// In the question before voice is turned on: who may speak.
class UIEnableVoicePromptContent : public UIView {
  VIEW(UIEnableVoicePromptContent)

 public:
  // The toggle has two states but there may be more policies, so the one that came in is kept
  // beside it.
  void SetPolicy(ChannelAccessPolicy policy) {
    _policy = policy;
    _privateToggle->SetValueWithoutNotify(policy != ChannelAccessPolicy::Public);
  }
  // Off gives Public. On gives back the policy that came in, or Private if that was Public. A
  // policy that is neither thus survives as long as the toggle is on.
  ChannelAccessPolicy AccessPolicy() const {
    using enum ChannelAccessPolicy;
    return !_privateToggle->Value() ? Public : _policy == Public ? Private : _policy;
  }

 private:
  BIND(UISettingToggle, _privateToggle);
  ChannelAccessPolicy _policy{};
};
VIEW_CLASS(UIEnableVoicePromptContent, UIView)

Task<> AskToEnableVoice(Ref<RoomChannel> channel) {
  auto content = UIView::Instantiate<UIEnableVoicePromptContent>();
  content->SetPolicy(channel->AccessPolicy);
  if (!co_await Menu::Confirm({.Title = Strings::enable_voice_question,
                               .Icon = Menu::IconType::Voice,
                               .Content = content,
                               .Buttons = {{.Type = Menu::ButtonType::Secondary, .Text = Strings::enable_voice},
                                           Menu::Button::Cancel()}})) {
    co_return;
  }
  // The toggle is read after the answer, so the last setting counts. The content is still held by
  // this coroutine then, even though the dialog is done with it.
  co_await Module::Get<IRoomChannelManager>().UpdateChannel(channel->Id, content->AccessPolicy(), {}, {}, true);
}

Task<> AskToDisableVoice(Ref<RoomChannel> channel) {
  if (!co_await Menu::Confirm({.Title = Strings::end_voice_now_question,
                               .Icon = Menu::IconType::Destructive,
                               .Content = Engine::Make<UILabel>(Strings::end_voice_confirmation),
                               .Buttons = {{.Type = Menu::ButtonType::Destructive, .Text = Strings::end_voice},
                                           Menu::Button::Cancel()}})) {
    co_return;
  }
  // The policy is passed on unchanged; the final false is what ends voice.
  co_await Module::Get<IRoomChannelManager>().UpdateChannel(channel->Id, channel->AccessPolicy, {}, {}, false);
}

}  // namespace

void UIRoomInfoHostControls::Bind() {
  BindPress(*_enableVoiceButton, [this] { OnVoicePress(); });
  BindPress(*_goLiveButton, [this] { OnLivePress(); });
  BindPress(*_radio, [this] {
    // The right is checked at the press, so for others the radio stays visible but does not lead
    // to the search.
    if (_provider->CanModerateRadio()) _provider->OpenRadioStationSearch();
  });
}

// Kept as a plain pointer, so the provider has to live as long as this view uses it.
void UIRoomInfoHostControls::Bind(IRoomInfoProvider& provider) {
  _provider = &provider;
  _radio->Bind(provider);
}

void UIRoomInfoHostControls::SetUpUI() {
  auto* channels = Module::TryGet<IRoomChannelManager>();
  // Without a channel manager the block is hidden and the rest is skipped, as there is no state to
  // draw.
  SetDisplay(channels && channels->CanModerateChannels());
  if (!channels) return;
  const auto active = channels->ActiveChannel();
  const bool hasVoices = active && active->IsVoiceChannel(), isLive = active && active->IsLiveBroadcast();
  _radio->SetUpUI();
  // During a broadcast voice can't be switched from here.
  _enableVoiceButton->SetDisplay(!isLive);
  if (hasVoices) _enableVoiceLabel->SetPrelocalizedText(VoiceOnText(*active));
  else _enableVoiceLabel->SetText(Strings::enable_voice);
  _goLiveButton->EnableInClassList("room-info__fact--live", isLive);
  // Comes before the label is written: a countdown left from an earlier call would write over the
  // new text.
  _countdown.Stop();
  // A broadcast without an end has nothing to count down and keeps the usual text; the class set
  // above still marks it as live.
  if (!isLive || !active->EndsAt) return _goLiveLabel->SetText(Strings::go_live);
  _countdown.Start(*_goLiveLabel, {.End = active->EndsAt, .Text = [](int32_t seconds) {
    return Strings::amount_of_time_remaining.Format(LocalizedValue::TimeLeft(seconds));
  }});
}

void UIRoomInfoHostControls::OnVoicePress() {
  auto& channels = Module::Get<IRoomChannelManager>();
  const auto active = channels.ActiveChannel();
  if (active && active->IsVoiceChannel()) return ShowVoiceOptions(*active);
  // Voice that is off still has a channel, which the question needs for its id and policy.
  const auto voice = channels.VoiceChannel();
  if (!voice) return Log::Error("Expected a voice channel to be present in: {}", _provider->RoomName());
  RunAsync([voice](Ref<AsyncContext>) { return AskToEnableVoice(voice); });
}

void UIRoomInfoHostControls::ShowVoiceOptions(const RoomChannel& channel) {
  auto& channels = Module::Get<IRoomChannelManager>();
  UIActionSheet::Category access, sound, end;
  sound.Buttons = {{.Icon = "icon-sound-settings", .Title = Strings::sound_settings,
                    .Action = [] { ScheduleCommand(OpenSoundSettings()); }, .HasArrow = true},
                   {.Icon = "icon-report", .Title = Strings::report_voice_short,
                    .Action = WhileThere(*this, [this] { _provider->OnReportVoice(); })}};
  // Otherwise both categories stay empty, and the menu offers just the sound settings and the
  // report.
  if (!channel.IsLiveBroadcast() && channels.CanModerateChannels()) {
    // A copy, because the actions run after this method has returned and the reference may no
    // longer hold. They work with the policy as it was when the menu opened.
    const auto shared = std::make_shared<RoomChannel>(channel);
    access.Buttons = {{.Icon = "icon-voice", .Title = Strings::voice_access,
                       .Action = [shared] { UIRoomInfoChannelAccess::Open(shared); }, .HasArrow = true,
                       .Value = channel.AccessPolicyDisplayName()}};
    // Captures the channel and not the view, so the question does not depend on the view still
    // being there.
    end.Buttons = {{.Icon = "icon-voice-muted", .Title = Strings::disable_voice,
                    .Type = UIActionSheet::ButtonType::Destructive,
                    .Action = [shared] { Async::Run([shared] { return AskToDisableVoice(shared); }); }}};
  }
  OpenRoomActions({.Title = Strings::voice, .Categories = {access, sound, end}}, _enableVoiceButton.Get());
}

void UIRoomInfoHostControls::OnLivePress() {
  const auto active = Module::Get<IRoomChannelManager>().ActiveChannel();
  if (active && active->IsLiveBroadcast()) return ShowLiveActions(_goLiveButton.Get());
  RunAsync([](Ref<AsyncContext>) { return AskToGoLive(); });
}

}  // namespace Vaziza::UI
