/*
 * Shows a visitor the room's radio and, if the active channel carries voice, who can speak there
 * or how long a live session still runs. Bind(provider) hands over the room's data, and SetUpUI
 * then reads everything afresh, so it has to be called again for a change to show.
 */
#include "screens/room/info/UIRoomInfoVisitorInfo.h"

#include "device/audio/Settings.h"
#include "l10n/strings/screens/room/info.h"
#include "rooms/IRoomInfoProvider.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/room/info/UIRoomInfoRadio.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfoVisitorInfo, UIView)

std::string VoiceOnText(const RoomChannel& channel) {
  const bool isPublic = channel.AccessPolicy == ChannelAccessPolicy::Public;
  return Strings::voice_on.Format(isPublic ? Strings::_public : Strings::_private);
}

void UIRoomInfoVisitorInfo::Bind() {
  BindPress(*_radio, [this] {
    // Without the right to choose a station, a press switches the music off or on. At volume 0 it
    // is always turned on again; above 0 it is muted if the room has a station address, otherwise
    // nothing happens.
    const bool isOn = Settings::MusicVolume.Get() > 0;
    if (_provider->CanModerateRadio()) _provider->OpenRadioStationSearch();  // a world may let everybody choose
    else if (!isOn || !_provider->Radio().Url.empty()) Settings::MuteMusic(isOn);  // without one there is nothing to silence
  });
}

void UIRoomInfoVisitorInfo::Bind(IRoomInfoProvider& provider) {
  _provider = &provider;
  _radio->Bind(provider);
}

void UIRoomInfoVisitorInfo::SetUpUI() {
  if (!_provider) return;
  auto* channels = Module::TryGet<IRoomChannelManager>();
  const auto active = channels ? channels->ActiveChannel() : nullptr;
  const bool hasVoices = active && active->IsVoiceChannel();
  SetDisplay(channels && !channels->CanModerateChannels() && (hasVoices || _provider->SupportsRadio()));
  _radio->SetUpUI();
  _voiceContainer->SetDisplay(hasVoices);
  // Stopped before the branches below, as an earlier countdown would write over the plain text.
  _countdown.Stop();
  if (!hasVoices) return;
  _voiceContainer->EnableInClassList("room-info__fact--live", active->IsLiveBroadcast());
  if (!active->IsLiveBroadcast()) return _voiceLabel->SetPrelocalizedText(VoiceOnText(*active));
  // Without a known end the countdown gets the present moment, so no time is left.
  const auto end = active->EndsAt.value_or(Clock::Current().UtcNow());
  _countdown.Start(*_voiceLabel, {.End = end, .Text = [](int32_t seconds) {
    return Strings::live_duration.Format(LocalizedValue::TimeLeft(seconds));
  }});
}

}  // namespace Vaziza::UI
