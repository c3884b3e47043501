/*
 * Shows on the button for the room's panel how many take part and how many only watch. Both
 * numbers are read anew from the current room at each signal.
 */
#include "screens/room/UIRoomInfoButton.h"

#include "core/signals/RoomSignals.h"
#include "l10n/strings/screens/room.h"
#include "rooms/RoomInfo.h"
#include "ui/texts/UILabel.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfoButton, UIView)

void UIRoomInfoButton::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::RoomLoaded>([this](auto&) { UpdateCounts(); });
  ListenWhileDisplayed<Signals::RoomCountsChanged>([this](auto&) { UpdateCounts(); });
  // Signals are heard only while displayed, so what changed before is caught up with here.
  UpdateCounts();
}

void UIRoomInfoButton::UpdateCounts() {
  auto* room = VirtualWorld::Room::Current();
  const auto info = room ? room->Info() : nullptr;
  const int avatars = info ? info->ActiveUsersCount : 0, spectators = info ? info->SpectatorCount : 0;
  const bool isFull = info && avatars >= info->MaxCount;
  // With 0 avatars and 3 spectators only the spectators show; with 0 of both, the avatars show a
  // zero.
  _avatars->SetDisplay(avatars > 0 || spectators < 1);
  _avatarsCount->SetPrelocalizedText(isFull ? ToUpper(Strings::full.Format()) : LocalizedValue(avatars).Value);
  _spectators->SetDisplay(spectators > 0);
  _spectatorsCount->SetPrelocalizedText(LocalizedValue(spectators).Value);
}

}  // namespace Vaziza::UI
