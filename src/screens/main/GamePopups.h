#pragma once

namespace Vaziza {
struct OpenFullscreen;
struct OpenPopup;
}

namespace Vaziza::UI {

class UIPopup;

// The popups over the main screen. One that fills the screen hides those below it, and the screen as well.
class GamePopups {
 public:
  GamePopups(Engine::VisualElement& container, std::function<void(bool isShown)> showScreen)
      : _container(container), _showScreen(std::move(showScreen)) {}

  Ref<UIPopup> OpenFullScreen(const OpenFullscreen& screen);
  Ref<UIPopup> OpenDialog(const OpenPopup& popup, bool isRoomInSight);
  static void CloseAll(Engine::VisualElement& container, int from = 0);

 private:
  void OnDidOpen(UIPopup& popup);
  void OnWillClose(UIPopup& popup);

  Engine::VisualElement& _container;
  std::function<void(bool)> _showScreen;
};

}  // namespace Vaziza::UI
