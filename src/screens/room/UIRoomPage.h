#pragma once
#include "rooms/RoomUIChangeMode.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {

struct RadioStation;
namespace VirtualWorld {
class Room;
}

namespace UI {

class UIChatContainer;
class UIRoom;
class UIWidgets;
class UIWorldInfoContainer;

// The room with all that lies over it: buttons, what one says, and a panel about the room that slides in from the end
// of the line. There is one for each layout of the main screen.
class UIRoomPage : public UINavigationView {
  ELEMENT(UIRoomPage)

 public:
  UIRoomPage();
  ~UIRoomPage() override;

  void ShowVirtualWorld();  // and the page
  void HideVirtualWorld();
  virtual void HideRoomUI(RoomUIChangeMode mode);
  virtual void ShowRoomUI(RoomUIChangeMode mode);
  void TakeRoomSnapshot(std::function<void()> onClosed = nullptr);
  void AddWorldTopButton(const Ref<VisualElement>& button, int index);
  void UpdateRadio(const RadioStation& station);
  void ToggleRoomInfo() { SetRoomInfoOpened(!_isRoomInfoOpened); }
  bool CloseRoomInfo();  // false: it wasn't open

  // The same room in another layout: the page before lets go of what the next one goes on with, and is disposed.
  void LetGo();
  void TakeOver(UIRoomPage& before);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;
  virtual void SetRoomInfoOpened(bool opened, bool animated = true);
  virtual void MovePanel(bool opened, bool animated) = 0;
  virtual void SetRoom(VirtualWorld::Room* room);
  virtual VisualElement& TopButtons() const = 0;

  VisualElement& Panel() const { return *_panel; }
  UIChatContainer& Chat() const { return *_roomChat; }
  template <class S>
  void Listen(std::function<void(const S&)> listener) {  // until the page is disposed
    _listening.push_back(Signal::AddListener<S>(std::move(listener)));
  }

 private:
  BIND(UIRoom, _room);
  BIND(UIChatContainer, _roomChat);
  BIND(UIWidgets, _widgets);
  BIND(VisualElement, _roomInfoButton);
  BIND(VisualElement, _cameraButton);
  BIND(VisualElement, _editRoomButton);
  BIND(VisualElement, _panel);
  Ref<UIWorldInfoContainer> _worldInfo;
  void AddTopButton(Ref<VisualElement> place, int index);
  struct CustomButton {
    Ref<VisualElement> Place;
    int Index;  // as its script wants it
  };
  std::vector<CustomButton> _customButtons;  // of the present world
  std::vector<Connection> _listening;
  bool _isRoomInfoOpened = false;
  bool _wasRoomInfoOpened = false;  // when it was let go
  Connection _lettingGo;    // ends with this page: what went on nowhere goes as well
  Connection _besidePanel;  // while it is open
};

}  // namespace UI

}  // namespace Vaziza
