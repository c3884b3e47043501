#include "screens/room/UIChatContainer.h"

#include "rooms/CurrentRoom.h"
#include "screens/room/UIRoomChat.h"
#include "screens/room/voice/UIProximityVoiceHint.h"
#include "screens/worlds/UIWorldChat.h"
#include "social/INewUserJourneyManager.h"
#include "world/Room.h"
#include "world3d/WorldRoom.h"

namespace Vaziza::UI {

VIEW_CLASS(UIChatContainer, UIView)

void UIChatContainer::Bind() {
  SetPicking(Engine::PickingMode::Ignore);
  _listening.push_back(FollowRoom([this](auto* room) { SetRoom(room); }));
  _listening.push_back(Signal::AddListener<Signals::NewUserJourneyStateChanged>([this](auto&) { ShowWhenWanted(); }));
}

// Who is new looks around at home first.
void UIChatContainer::ShowWhenWanted() {
  const auto* journey = Module::TryGet<INewUserJourneyManager>();
  if (_chat) _chat->SetDisplay(!journey || journey->ShowChatBar());
}

void UIChatContainer::SetRoom(VirtualWorld::Room* room) {
  HideEmotes();  // they keep the buttons of the room away
  if (auto* world = dynamic_cast<WorldRoom*>(room)) SetChat(UIWorldChat::Instantiate(*world));
  else SetChat(room ? UIRoomChat::Instantiate(*room) : nullptr);
}

void UIChatContainer::SetChat(Ref<UIChat> chat) {
  ClearAndDisposeChildren(*this);
  _chat = std::move(chat);
  if (!_chat) return;
  _emotes = _chat->OnEmotesToggled.Add([this](bool shown) { OnEmotesToggled.Send(shown); });
  Add(_chat);
  ShowWhenWanted();
  Add(Instantiate<UIProximityVoiceHint>());
}

void UIChatContainer::LetGoOfChat() {
  HideEmotes();
  _emotes.Close();
  if (!_chat) return;
  _chat->RemoveFromHierarchy();
  _lettingGo = Connection([chat = _chat] {
    if (!chat->Parent()) Guarded([&] { chat->Dispose(); });
  });
}
void UIChatContainer::TakeOver(UIChatContainer& before) {
  if (before._chat && !before._chat->IsDisposed()) SetChat(std::exchange(before._chat, nullptr));
}

void UIChatContainer::HideEmotes() {
  if (_chat) _chat->HideEmotes();
}
void UIChatContainer::ShowWorldControls(bool show, bool extendArea) {
  if (_chat) _chat->ShowWorldControls(show, extendArea);
}

}  // namespace Vaziza::UI
