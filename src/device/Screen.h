#pragma once
#include "engine/ui/Panel.h"

namespace Vaziza {

namespace Engine {
class SceneRenderer;
class StyleSheet;
}  // namespace Engine

struct SafeAreaDimens {  // what the system covers of the screen, in units
  float Left = 0, Right = 0, Top = 0, Bottom = 0;
};

// What everybody may know of the screen, in units of the interface. The application keeps it true; it works without one
// too: tests give it a root.
class Screen {
 public:
  static Ref<Engine::VisualElement> Root() { return s_root.lock(); }
  static void SetRoot(const Ref<Engine::VisualElement>& root) { s_root = root; }
  static Ref<Engine::Panel> Panel();  // none without a root
  static float DisplayScale();        // pixels in a unit
  static float DisplayWidth();
  static float DisplayHeight();
  static void SetScreenSize(Engine::StyleSheet& sheet, float width, float height);  // in its variables
  static bool IsLargeScreen(float width, float height) {  // no telephone's; lying pages need room above each other, too
    return width > height ? width >= 1000 && height >= 700 : width >= 600;
  }
  static bool IsLowScreen(float width, float height) { return width > height && height < 380; }  // small telephones, lying
  static int DisplayResolutionTier();  // 1 to 3: which pictures are fine enough
  static float FeedMediaSize() { return std::min(DisplayWidth(), 500.0f); }
  static bool IsLandscape() { return s_isLandscape; }
  static void SetLandscape(bool isLandscape) { s_isLandscape = isLandscape; }
  static const SafeAreaDimens& SafeArea() { return s_safeArea; }
  static void SetSafeArea(const SafeAreaDimens& area) { s_safeArea = area; }
  static float KeyboardHeight() { return s_keyboardHeight; }  // of the one on the screen
  static void SetKeyboardHeight(float height) { s_keyboardHeight = height; }
  static bool IsKeyboardVisible() { return KeyboardHeight() > 0; }

  // Takes the focus from an element inside the parent, or from any. False if there was none to take it from.
  static bool Blur(const Engine::VisualElement* parent = nullptr, bool immediately = false);
  static void BlurImmediately(const Engine::VisualElement* parent, std::function<void()> onFinish = nullptr);

  // Whether the user sees the program, and whether it has the keyboard. Changes are signalled.
  static bool IsPaused() { return s_isPaused; }
  static void SetPaused(bool paused);
  static bool HasFocus() { return s_hasFocus; }
  static void SetFocus(bool focus);

  // --- The world behind the interface

  // Its cameras draw only while an element shows them. Another one may have taken over before the first one hides.
  static void ShowVirtualWorld(const Engine::VisualElement* container, bool show);
  static bool IsShowingVW() { return s_virtualWorldContainer != nullptr; }
  static Connection AddVirtualWorldRenderer(Engine::SceneRenderer& renderer);

 private:
  static inline Weak<Engine::VisualElement> s_root;
  static inline const Engine::VisualElement* s_virtualWorldContainer = nullptr;
  static inline SafeAreaDimens s_safeArea;
  static inline float s_keyboardHeight = 0;
  static inline bool s_isLandscape = false, s_isPaused = false, s_hasFocus = false;
};

}  // namespace Vaziza
