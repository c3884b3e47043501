/*
 * Three tabs switch between pages that are built when first shown and kept from then on, so a
 * later visit finds them as they were left. The chat field belongs to the home page and is there
 * only while a room is current; its text goes to that room, and typing is told through the
 * player's status. While displayed, the view follows the room signals: loading and unloading
 * update the chat, and a join request brings the home page forward and sends its room view on.
 */
#include "screens/first/UIFirstPages.h"

#include "core/signals/RoomSignals.h"
#include "screens/first/UIFirstPlaces.h"
#include "screens/first/UIFirstPosts.h"
#include "screens/first/UIFirstRoom.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UITextField.h"
#include "ui/pages/UINavigationController.h"
#include "world2d/IPlayer.h"
#include "world2d/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFirstPages, UIView)

using VirtualWorld::PlayerStatus;
using VirtualWorld::Room;

void UIFirstPages::Bind() {
  for (auto* tab : {&_feedTab, &_homeTab, &_travelTab}) {
    // The lambda copies a pointer to the member, not to the loop variable, so it stays valid after
    // the loop.
    BindPress(**tab, [this, tab] { Show(**tab); });
  }
  _chatInput->RegisterCallback<ReturnEvent>([this](auto&) { Say(); }).Keep();
  _chatInput->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto&) { OnTyped(); }).Keep();
  Show(*_homeTab);
}

void UIFirstPages::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::RoomLoaded>([this](auto&) { ShowChat(); });
  ListenWhileDisplayed<Signals::RoomUnloaded>([this](auto&) { ShowChat(); });
  ListenWhileDisplayed<Signals::JoinRoomRequest>([this](auto& request) {
    // Must come before Go, since showing the home tab is what makes _room.
    Show(*_homeTab);
    _room->Go(*request.Address);
  });
}

void UIFirstPages::Show(Engine::VisualElement& tab) {
  const std::tuple<Engine::VisualElement*, Engine::VisualElement*, std::function<Ref<Engine::VisualElement>()>> pages[] = {
      {&*_feedTab, &*_feed, [] { return UINavigationController::InstantiateView(Instantiate<UIFirstPosts>()); }},
      {&*_homeTab, &*_home, [this] { return _room = Instantiate<UIFirstRoom>(); }},
      {&*_travelTab, &*_travel, [] { return Instantiate<UIFirstPlaces>(); }}};
  for (auto& [button, page, make] : pages) {
    const bool isShown = button == &tab;
    // An empty page has not been built yet; the child count is the only record of that.
    if (isShown && page->ChildCount() == 0) page->Add(make());
    page->SetDisplay(isShown);
    button->EnableInClassList("tabs__tab--checked", isShown);
  }
  _tabs->EnableInClassList("no-lightmode", &tab == &*_homeTab);
  // Comes last because the chat depends on whether _home is displayed, which the loop has just
  // changed.
  ShowChat();
}

void UIFirstPages::ShowChat() {
  const bool isShown = _home->IsDisplayed() && Room::Current();
  _chat->SetDisplay(isShown);
  _tabs->EnableInClassList("tabs--joined", isShown);
}

void UIFirstPages::Say() {
  auto* room = Room::Current();
  if (!room || !User::Local()) return;
  room->SendChat(User::Local(), nullptr, _chatInput->Value());
  _chatInput->SetValue("");
}

void UIFirstPages::OnTyped() {
  auto* player = Room::Current() ? Room::Current()->LocalPlayer() : nullptr;
  if (player) player->SetStatus(_chatInput->Value().empty() ? PlayerStatus::None : PlayerStatus::Typing);
}

}  // namespace Vaziza::UI
