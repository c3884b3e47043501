#pragma once

namespace Vaziza {

namespace Engine {
class VisualElement;
}
struct RadioStation;

// Where the main screen shows the room.
class IRoomContainer {
 public:
  static inline IRoomContainer* Instance = nullptr;  // none while there is no main screen

  virtual ~IRoomContainer() = default;
  virtual void TakeRoomSnapshot(std::function<void()> onClosed) = 0;
};

// What a world may change of the interface over it.
class IPlayerUIEventHandler {
 public:
  virtual ~IPlayerUIEventHandler() = default;
  virtual void ShowWorldControls() = 0;
  virtual void HideWorldControls() = 0;
  virtual void UpdateRadio(const RadioStation& station) = 0;
  // Beside the buttons at the top, until the world is left. An index that there is not: before the last one.
  virtual void AddWorldTopButton(const Ref<Engine::VisualElement>& button, int index) = 0;
};

}  // namespace Vaziza
