#include "screens/room/UIWorldInfoContainer.h"

#include "rooms/CurrentRoom.h"
#include "screens/room/info/RoomInfoProviderBase.h"
#include "screens/room/info/UIRoomInfo.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWorldInfoContainer, UIView)

void UIWorldInfoContainer::Bind() {
  SetPicking(Engine::PickingMode::Ignore);
  _following = FollowRoom([this](VirtualWorld::Room* room) {
    ClearAndDisposeChildren(*this);
    _roomInfo = room ? UIRoomInfo::Instantiate(std::make_shared<Room2DInfoProvider>(*room)) : nullptr;
    if (_roomInfo) Add(_roomInfo);
  });
}

void UIWorldInfoContainer::UpdateRadio(const RadioStation& station) {
  if (_roomInfo) _roomInfo->UpdateRadio(station);
}

}  // namespace Vaziza::UI
