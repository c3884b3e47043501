/*
 * Declares the chat as isometric rooms use it. It is made for one room by Instantiate, and
 * otherwise driven by UIChat through the overrides.
 */
#pragma once
#include "screens/chat/UIChat.h"

namespace Vaziza::Signals {
struct RoomTip;
}

namespace Vaziza::UI {

// The chat of isometric rooms.
class UIRoomChat : public UIChat {
  VIEW(UIRoomChat)

 public:
  static Ref<UIRoomChat> Instantiate(VirtualWorld::IRoom& room);
  void ShowWorldControls(bool show, bool extendArea) override;

 protected:
  void Bind() override;
  Ref<IReportSubject> CreateChatReportSubject(const std::string& userId, const std::string& message,
                                              const std::string& roomId) override;
  void OnUserClicked(const ChatHistoryMessage& line) override;
  void OnJoinRoomClicked() override;
  void OnUnheard() override;

 private:
  // Runs for each RoomTip signal from Bind on, and turns it into a line of the chat.
  void OnTip(const Signals::RoomTip& tip);
  BIND(Engine::VisualElement, _chatBarParent);
};

}  // namespace Vaziza::UI
