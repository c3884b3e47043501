/*
 * Swaps in a chat that suits the current room, a world chat or a room chat, with the voice hint
 * beside it, and passes the chat's emote toggles on to its own listeners. SetRoom runs on each
 * room change and replaces both views through SetChat. To move a chat elsewhere, LetGoOfChat on
 * the old container has to come before TakeOver on the new one.
 */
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
  // As a child, the hint went with the old chat; one that TakeOver has just set is no child yet
  // and stays in use.
  if (_voiceHint && _voiceHint->IsDisposed()) _voiceHint = nullptr;
  _chat = std::move(chat);
  if (!_chat) return;
  _emotes = _chat->OnEmotesToggled.Add([this](bool shown) {
    _areEmotesShown = shown;
    OnEmotesToggled.Send(shown);
  });
  Add(_chat);
  ShowWhenWanted();
  if (!_voiceHint) _voiceHint = Instantiate<UIProximityVoiceHint>();
  Add(_voiceHint);
}

void UIChatContainer::LetGoOfChat() {
  // _areEmotesShown itself stays true, for TakeOver to read.
  if (_areEmotesShown) OnEmotesToggled.Send(false);  // here
  _emotes.Close();
  if (!_chat) return;
  for (const Ref<UIView>& view : {Ref<UIView>(_chat), Ref<UIView>(_voiceHint)}) {
    view->RemoveFromHierarchy();
    // Runs when these connections end. A view that another container has added by then has a
    // parent again and is spared.
    _lettingGo.emplace_back([view] {
      if (!view->Parent()) Guarded([&] { view->Dispose(); });
    });
  }
}
void UIChatContainer::TakeOver(UIChatContainer& before) {
  if (!before._chat || before._chat->IsDisposed()) return;
  ClearAndDisposeChildren(*this);
  _voiceHint = std::exchange(before._voiceHint, nullptr);
  SetChat(std::exchange(before._chat, nullptr));
  _areEmotesShown = before._areEmotesShown;
  if (_areEmotesShown) OnEmotesToggled.Send(true);
}

void UIChatContainer::HideEmotes() {
  if (_chat) _chat->HideEmotes();
}
void UIChatContainer::ShowWorldControls(bool show, bool extendArea) {
  if (_chat) _chat->ShowWorldControls(show, extendArea);
}

}  // namespace Vaziza::UI
