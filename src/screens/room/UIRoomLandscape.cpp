#include "screens/room/UIRoomLandscape.h"

#include "core/signals/AppSignals.h"
#include "world2d/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomLandscape, UIRoomPage)

void UIRoomLandscape::Bind() {
  Panel()->AddToClassList("room-landscape__right");
  Add(Panel());
  Listen<Signals::LoadingStarted>([this](auto&) { SetRoomInfoOpened(false, false); });
  UIRoomPage::Bind();
}

void UIRoomLandscape::SetRoom(VirtualWorld::Room* room) {
  UIRoomPage::SetRoom(room);
  EnableInClassList("room-landscape--3d-room", room && room->Is3D());
}

}  // namespace Vaziza::UI
