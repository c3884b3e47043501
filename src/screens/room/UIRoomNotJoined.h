#pragma once
#include "rooms/LoadingInfo.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;
class UIWidgets;

// While the user is in no room: the way back into the last one, or home.
class UIRoomNotJoined : public UIView {
  VIEW(UIRoomNotJoined)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void ShowWayBack();
  Task<> JumpIn();

  BIND(UIWidgets, _widgets);
  BIND(UIImage, _background);
  BIND(UIImage, _roomThumbnail);
  BIND(UILabel, _titleLabel);
  BIND(UIButton, _jumpInButton);
  BIND(UIButton, _homeButton);
  std::optional<ReconnectInfo> _reconnectInfo;
};

}  // namespace Vaziza::UI
