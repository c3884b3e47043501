#pragma once
#include "rooms/IRoomContainer.h"
#include "rooms/RoomUIChangeMode.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIRoomPage;

// Where the main screen has the room: the page of the room in which the user is, or, in none, the way into one.
class UIRoomContainer : public UINavigationView, public IRoomContainer, public IPlayerUIEventHandler {
  ELEMENT(UIRoomContainer)

 public:
  void ShowConnected();
  void ShowNotJoined();  // anew each time

  // Draws the room. False while something else stands here.
  bool ShowVirtualWorld();
  void HideVirtualWorld();
  void HideRoomUI(RoomUIChangeMode mode);
  void ShowRoomUI(RoomUIChangeMode mode);
  bool CloseRoomInfo();  // false: it wasn't open
  void LetGo();          // of the room, for the container of another layout
  void TakeOver(const UIRoomContainer& before);

  void TakeRoomSnapshot(std::function<void()> onClosed) override;
  void ShowWorldControls() override;
  void HideWorldControls() override;
  void UpdateRadio(const RadioStation& station) override;
  void AddWorldTopButton(const Ref<VisualElement>& button, int index) override;

 protected:
  void Bind() override;
  void OnDispose() override;
  virtual Ref<UIRoomPage> CreateRoomView() = 0;
  virtual void CleanUpViewState() { CloseRoomInfo(); }

 private:
  UIRoomPage& RoomView();
  void SetUpUI(Ref<UIView> view);

  Ref<UIRoomPage> _roomView;  // from the first room on
  Ref<UIView> _currentView;
  Ref<VisualElement> _overlay;
  Connection _invites;
};

class UIRoomPortraitContainer final : public UIRoomContainer {
  VIEW(UIRoomPortraitContainer)

 public:
  void Reset() override;  // back to the room

 private:
  Ref<UIRoomPage> CreateRoomView() override;
  void CleanUpViewState() override;
};

class UIRoomLandscapeContainer final : public UIRoomContainer {
  VIEW(UIRoomLandscapeContainer)

 private:
  void Bind() override;
  Ref<UIRoomPage> CreateRoomView() override;
};

}  // namespace Vaziza::UI
