#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {

struct RoomAddress;

namespace UI {

class UIImage;

// A picture that leads into a room.
class UIPublicRoomCell : public UIView {
  VIEW(UIPublicRoomCell)

 public:
  void BindRoom(const std::string& imageUrl, Ref<const RoomAddress> address);

 protected:
  void Bind() override;

 private:
  BIND(UIImage, _image);
  Ref<const RoomAddress> _roomAddress;
};

// The picture of an event, in a list of places.
class UIEventBannerCell : public UIRecyclableCell {
  VIEW(UIEventBannerCell)

 public:
  void BindImage(const std::string& url);

 protected:
  void Bind() override;

 private:
  BIND(UIImage, _image);
};

}  // namespace UI

}  // namespace Vaziza
