#include "screens/room/info/UIRoomInfoRadio.h"

#include "device/Settings.h"
#include "l10n/Strings.h"
#include "rooms/IRoomInfoProvider.h"
#include "rooms/RoomInfo.h"
#include "ui/texts/UILabel.h"
#include "world/IRoom.h"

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
  const auto info = _provider->Room()->Info();
  SetDisplay(_provider->SupportsRadio());
  EnableInClassList("radio-off", info->MusicUrl.empty() || Settings::MusicVolume.Get() == 0);
  const bool hasName = !info->MusicUrl.empty() && !info->MusicDisplayName.empty();
  _radioLabel->SetPrelocalizedText(hasName ? info->MusicDisplayName : Strings::radio_off.Format());
}

}  // namespace Vaziza::UI
