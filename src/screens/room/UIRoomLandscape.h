#pragma once
#include "screens/room/UIRoomPage.h"

namespace Vaziza::UI {

// The room on a lying or large screen. The panel stands beside it, and pushes the buttons aside.
class UIRoomLandscape final : public UIRoomPage {
  VIEW(UIRoomLandscape)

 private:
  void Bind() override;
  void OnDispose() override;
  void MovePanel(bool opened, bool animated) override;
  void SetRoom(VirtualWorld::Room* room) override;
  VisualElement& TopButtons() const override { return *_rightButtons; }
  void MakeRoomForChat();

  BIND(VisualElement, _rightButtons);
  Connection _besideChat;  // while it is high
  bool _areEmotesShown = false;
};

}  // namespace Vaziza::UI
