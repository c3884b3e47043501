#pragma once
#include "ui/UIView.h"

namespace Vaziza {

namespace VirtualWorld {
class Room;
}

namespace UI {

class UIChat;

// Has the chat that fits the room in which the user is.
class UIChatContainer : public UIView {
  VIEW(UIChatContainer)

 public:
  Event<bool> OnEmotesToggled;
  void HideEmotes();
  void ShowWorldControls(bool show, bool extendArea);

 protected:
  void Bind() override;
  void OnDispose() override { _listening.clear(); }

 private:
  void SetRoom(VirtualWorld::Room* room);
  void ShowWhenWanted();

  Ref<UIChat> _chat;
  std::vector<Connection> _listening;
};

}  // namespace UI

}  // namespace Vaziza
