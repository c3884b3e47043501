/*
 * Switches the main screen between the page of a room and the view shown while the user is in
 * none. The page is made when first needed, then kept and only hidden, while other views lie in an
 * overlay above it and are thrown away when replaced. SetUpUI makes each such switch; most other
 * calls are handed on to the page if there is one. The two subclasses choose the page for their
 * layout and what has to be tidied before a switch.
 */
#include "screens/room/UIRoomContainer.h"

#include "screens/room/Settings.h"
#include "screens/room/UIRoomLandscape.h"
#include "screens/room/UIRoomNotJoined.h"
#include "screens/room/UIRoomPortrait.h"
#include "screens/room/voice/InviteToSpeak.h"
#include "ui/IGame.h"
#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

ABSTRACT_ELEMENT_CLASS(UIRoomContainer, UINavigationView)
VIEW_CLASS(UIRoomPortraitContainer, UIRoomContainer)
VIEW_CLASS(UIRoomLandscapeContainer, UIRoomContainer)

void UIRoomContainer::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _overlay = Engine::Make<VisualElement>();
  _overlay->AddToClassList("overlay");
  // The overlay lies over the page of the room, so it must let presses through where it is empty.
  _overlay->SetPicking(Engine::PickingMode::Ignore);
  Add(_overlay);
  IRoomContainer::Instance = this;
  _invites = ShowInvitesToSpeak();
  if (!Settings::HomeSpawn.Get()) ShowNotJoined();  // otherwise the user is on the way home already
}

void UIRoomContainer::OnDispose() {
  // The container of another layout may have put itself here in the meantime, and must stay.
  if (IRoomContainer::Instance == this) IRoomContainer::Instance = nullptr;
  _invites.Close();
  if (_roomView) _roomView->Dispose();
  UINavigationView::OnDispose();
}

UIRoomPage& UIRoomContainer::RoomView() {
  if (!_roomView) {
    _roomView = CreateRoomView();
    _roomView->SetDisplay(false);
    // At the bottom, so that the overlay stays above it.
    Insert(0, _roomView);
  }
  return *_roomView;
}

void UIRoomContainer::ShowConnected() {
  RoomView();
  SetUpUI(_roomView);
}
void UIRoomContainer::ShowNotJoined() { SetUpUI(Instantiate<UIRoomNotJoined>()); }

void UIRoomContainer::SetUpUI(Ref<UIView> view) {
  // The old view is taken out of _currentView first. The page of the room is only hidden, as it is
  // used again; if it is also the new view, it is simply shown again below.
  if (auto old = std::exchange(_currentView, nullptr)) {
    old->SetDisplay(false);
    if (old != _roomView) {
      old->Dispose();
      old->RemoveFromHierarchy();
    }
  }
  CleanUpViewState();
  _currentView = std::move(view);
  _currentView->SetDisplay(true);
  // The page of the room already has its place from RoomView().
  if (_currentView != _roomView) _overlay->Add(_currentView);
}

bool UIRoomContainer::ShowVirtualWorld() {
  auto& room = RoomView();
  // Having no current view yet is no obstacle; only another view, such as the one for no room,
  // keeps the world from being drawn.
  if (_currentView && _currentView != _roomView) return false;
  room.ShowVirtualWorld();
  return true;
}
void UIRoomContainer::HideVirtualWorld() {
  if (_roomView) _roomView->HideVirtualWorld();
}

void UIRoomContainer::HideRoomUI(RoomUIChangeMode mode) {
  if (_roomView) _roomView->HideRoomUI(mode);
}
void UIRoomContainer::ShowRoomUI(RoomUIChangeMode mode) {
  if (_roomView) _roomView->ShowRoomUI(mode);
}
bool UIRoomContainer::CloseRoomInfo() { return _roomView && _roomView->CloseRoomInfo(); }
void UIRoomContainer::LetGo() {
  if (_roomView) _roomView->LetGo();
}
// The container before must have let go first, because its page notes then whether the panel was
// open.
void UIRoomContainer::TakeOver(const UIRoomContainer& before) {
  ShowConnected();
  if (before._roomView) _roomView->TakeOver(*before._roomView);
}
void UIRoomContainer::TakeRoomSnapshot(std::function<void()> onClosed) {
  if (_roomView) _roomView->TakeRoomSnapshot(std::move(onClosed));
}
void UIRoomContainer::UpdateRadio(const RadioStation& station) {
  if (_roomView) _roomView->UpdateRadio(station);
}
void UIRoomContainer::AddWorldTopButton(const Ref<VisualElement>& button, int index) {
  if (_roomView) _roomView->AddWorldTopButton(button, index);
}

void UIRoomContainer::ShowWorldControls() {
  if (IGame::Instance) IGame::Instance->ShowWorldControls(RoomUIChangeMode::World);
}
void UIRoomContainer::HideWorldControls() {
  if (IGame::Instance) IGame::Instance->HideWorldControls(RoomUIChangeMode::World);
}

// --- Held upright

Ref<UIRoomPage> UIRoomPortraitContainer::CreateRoomView() { return Instantiate<UIRoomPortrait>(); }

void UIRoomPortraitContainer::Reset() {
  if (auto* controller = UINavigationController::Get(this)) controller->Reset();
}
// Pages opened over the room go first, then the panel closes, so that the next view isn't covered
// by either.
void UIRoomPortraitContainer::CleanUpViewState() {
  Reset();
  UIRoomContainer::CleanUpViewState();
}

// --- Lying

void UIRoomLandscapeContainer::Bind() {
  UIRoomContainer::Bind();
  // The base class leaves this out when the user spawns at home; here the view is shown in that
  // case too, so this layout always starts with it.
  if (Settings::HomeSpawn.Get()) ShowNotJoined();
}

Ref<UIRoomPage> UIRoomLandscapeContainer::CreateRoomView() { return Instantiate<UIRoomLandscape>(); }

}  // namespace Vaziza::UI
