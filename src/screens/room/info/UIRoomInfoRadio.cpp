/*
 * Shows the radio station of the room, and refreshes when the music volume changes while
 * displayed.
 */
#include "screens/room/info/UIRoomInfoRadio.h"

#include "core/signals/AppSignals.h"
#include "device/audio/Settings.h"
#include "l10n/strings/screens/room/info.h"
#include "rooms/IRoomInfoProvider.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfoRadio, UIView)

void UIRoomInfoRadio::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_provider) return;
  ListenWhileDisplayed<Signals::MusicVolumeChanged>([this](auto&) { SetUpUI(); });
  SetUpUI();
}

void UIRoomInfoRadio::SetUpUI() {
  if (!_provider) return;
  const auto station = _provider->Radio();
  SetDisplay(_provider->SupportsRadio());
  // At volume 0 the look is off, but the label below keeps the station's name.
  EnableInClassList("radio-off", station.Url.empty() || Settings::MusicVolume.Get() == 0);
  // A URL without a name also reads as off.
  const bool hasName = !station.Url.empty() && !station.Name.empty();
  _radioLabel->SetPrelocalizedText(hasName ? station.Name : Strings::radio_off.Format());
}

}  // namespace Vaziza::UI
