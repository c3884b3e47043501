#pragma once
#include "device/gestures/Touch.h"

namespace Vaziza {

namespace Engine {
class VisualElement;
}

// Follows the fingers and the mouse, for gestures. The input of a frame is read when somebody first asks in it, at the
// latest with the step-wise routines.
class TouchManager final : public ModuleOf<TouchManager> {
 public:
  // Whenever a finger comes, changes its phase or goes, and once more in each frame. A finger that went up is seen once
  // more, with that phase. The primary one may be missing.
  Event<const Touch*, std::span<const Touch* const>> TouchesUpdated;

  const Touch* PrimaryTouch();
  TouchList Touches();  // in the order in which they came
  const Touch* GetTouch(int id);
  int Count() const { return static_cast<int>(_touches.size()); }
  int GetAndResetTapCount() { return std::exchange(_tapCount, 0); }  // fingers that went down since the last call
  void UpdateImmediately();

  // Samples that do not come from the window: in pixels from the bottom left of the screen, or of the root element.
  // Each frame needs one, or the touch is cancelled.
  void AddMouseTouch(Touch::Phase phase, Engine::DisplayPoint position, const Engine::VisualElement* root = nullptr,
                     float scale = 0);
  void AddPrimaryTouch(Touch::Phase phase, Engine::DisplayPoint position, const Engine::VisualElement* root = nullptr,
                       float scale = 0);
  void AddSecondaryTouch(Touch::Phase phase, Engine::DisplayPoint position, const Engine::VisualElement* root = nullptr,
                         float scale = 0);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  void Step();
  void EndQuickTaps();
  void Read(const Engine::TouchSample& sample);
  void Sweep();
  Touch* Find(int id) const;
  Touch& GetOrAddTouch(int id);
  void AddEvent(int id, Touch::Phase phase, double time, Engine::PanelPoint position);
  void AddEvent(int id, Touch::Phase phase, Engine::DisplayPoint position, const Engine::VisualElement* root,
                float scale);
  void SendTouchesUpdated(bool force);

  std::vector<std::unique_ptr<Touch>> _touches, _recycledTouches;
  int _lastUpdatedFrame = -1, _touchesUpdatedFrame = -1;
  std::vector<Engine::TouchSample> _quickEnds;  // of fingers that went down in this very frame
  int _tapCount = 0;
  Connection _updating, _ending;
};

// Positions as world scripts count them, in pixels.
struct LuaGestureEventUtility {
  static Vector2 GestureToScreen(const Engine::VisualElement* element, Vector2 position);
};

}  // namespace Vaziza
