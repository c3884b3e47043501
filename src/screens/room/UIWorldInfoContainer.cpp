/*
 * Keeps the info view of the current room on screen: each call from FollowRoom disposes the old
 * view and builds one from a provider that suits the room.
 */
#include "screens/room/UIWorldInfoContainer.h"

#include "rooms/CurrentRoom.h"
#include "screens/room/info/RoomInfoProviderBase.h"
#include "screens/room/info/UIRoomInfo.h"
#include "screens/worlds/WorldInfoProvider.h"
#include "world3d/WorldRoom.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWorldInfoContainer, UIView)

void UIWorldInfoContainer::Bind() {
  SetPicking(Engine::PickingMode::Ignore);
  _following = FollowRoom([this](VirtualWorld::Room* room) {
    ClearAndDisposeChildren(*this);
    std::shared_ptr<IRoomInfoProvider> provider;
    // Tested first, as a WorldRoom would pass the plain null check below as well.
    if (auto* world = dynamic_cast<WorldRoom*>(room)) provider = std::make_shared<WorldInfoProvider>(*world);
    else if (room) provider = std::make_shared<Room2DInfoProvider>(*room);
    _roomInfo = provider ? UIRoomInfo::Instantiate(std::move(provider)) : nullptr;
    if (_roomInfo) Add(_roomInfo);
  });
}

void UIWorldInfoContainer::UpdateRadio(const RadioStation& station) {
  // Without a room there is no view, and the station is dropped.
  if (_roomInfo) _roomInfo->UpdateRadio(station);
}

}  // namespace Vaziza::UI
