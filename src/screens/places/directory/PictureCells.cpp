/*
 * Draws pictures for lists of places, cropped to fill their cells; a room's picture also leads
 * into the room.
 */
#include "screens/places/directory/PictureCells.h"

#include "commands/Places.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPublicRoomCell, UIView)
VIEW_CLASS(UIEventBannerCell, UIRecyclableCell)

void UIPublicRoomCell::Bind() {
  _image->SetScaling(Engine::ScaleMode::ScaleAndCrop);
  BindPress(*this, [this] {
    // The address is read at the press, so a cell bound again leads to its newest room.
    if (_roomAddress) ScheduleCommand(RouteToRoom{.Address = _roomAddress});
  });
}

void UIPublicRoomCell::BindRoom(const std::string& imageUrl, Ref<const RoomAddress> address) {
  _roomAddress = std::move(address);
  _image->Load(imageUrl);
}

void UIEventBannerCell::Bind() { _image->SetScaling(Engine::ScaleMode::ScaleAndCrop); }
void UIEventBannerCell::BindImage(const std::string& url) { _image->Load(url); }

}  // namespace Vaziza::UI
