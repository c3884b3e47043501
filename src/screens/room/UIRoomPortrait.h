#pragma once
#include "screens/room/UIRoomPage.h"

namespace Vaziza::UI {

class UIBottomDrawer;

// The room on a screen that is held upright. Where one goes, below, is the main screen's. The sheet about the room comes
// from below, and can be dragged down again.
class UIRoomPortrait final : public UIRoomPage {
  VIEW(UIRoomPortrait)

 public:
  void HideRoomUI(RoomUIChangeMode mode) override;
  void ShowRoomUI(RoomUIChangeMode mode) override;

 private:
  void Bind() override;
  void SetRoom(VirtualWorld::Room* room) override;
  void SetRoomInfoOpened(bool opened, bool animated) override;
  void MovePanel(bool opened, bool animated) override;
  UIBottomDrawer& Drawer() const;
  void DismissKeyboard();
  VisualElement& TouchBlocker() const;
  VisualElement& TopButtons() const override { return *_topRightButtonsContainer; }

  BIND(VisualElement, _keyboardDismisser);
  BIND(VisualElement, _touchBlocker);
  BIND(VisualElement, _topRightButtonsContainer);
  Connection _aboveEmotes;  // while they are open
  bool _isChatFocused = false, _areEmotesShown = false;
};

}  // namespace Vaziza::UI
