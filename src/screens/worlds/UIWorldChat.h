#pragma once
#include "screens/chat/UIChat.h"

namespace Vaziza {

class ChatService;
class WorldRoom;

namespace UI {

// The chat of worlds in three dimensions. Above it stands what their scripts show there, and in slow mode it says how
// long one has to wait.
class UIWorldChat : public UIChat {
  VIEW(UIWorldChat)

 public:
  static Ref<UIWorldChat> Instantiate(WorldRoom& room);
  void ShowWorldControls(bool show, bool extendArea) override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnWillDispose() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;
  Ref<IReportSubject> CreateChatReportSubject(const std::string& userId, const std::string& message,
                                              const std::string& roomId) override;
  void OnUserClicked(const ChatHistoryMessage& line) override;
  void OnJoinRoomClicked() override;

 private:
  ChatService* Service() const;  // none: the world has gone
  void ShowSlowMode();

  BIND(VisualElement, _aboveChat);
  BIND(VisualElement, _chatContainer);
  BIND(VisualElement, _slowMode);
  BIND(UILabel, _slowModeLabel);
  Connection _ticks;
  bool _isTicking = false;
  RepeatingTimer _ticking{0.25f};  // a line may be said at any moment
};

}  // namespace UI

}  // namespace Vaziza
