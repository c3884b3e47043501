#pragma once
#include "ui/UIView.h"

namespace Vaziza {

namespace VirtualWorld {
class Room;
}

namespace UI {

class UIChat;
class UIProximityVoiceHint;

// Has the chat that fits the room in which the user is.
class UIChatContainer : public UIView {
  VIEW(UIChatContainer)

 public:
  Event<bool> OnEmotesToggled;
  void HideEmotes();
  void ShowWorldControls(bool show, bool extendArea);

  // The chat goes on in another place, with all that was said and typed.
  void LetGoOfChat();
  void TakeOver(UIChatContainer& before);

 protected:
  void Bind() override;
  void OnDispose() override { _listening.clear(); }

 private:
  void SetRoom(VirtualWorld::Room* room);
  void SetChat(Ref<UIChat> chat);
  void ShowWhenWanted();

  Ref<UIChat> _chat;
  Ref<UIProximityVoiceHint> _voiceHint;
  Connection _emotes;
  bool _areEmotesShown = false;
  std::vector<Connection> _lettingGo;  // ends with this container: a chat that went on nowhere goes as well
  std::vector<Connection> _listening;
};

}  // namespace UI

}  // namespace Vaziza
