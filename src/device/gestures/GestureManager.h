#pragma once
#include "device/gestures/GestureRecognizer.h"
#include "device/gestures/LastClick.h"

namespace Vaziza {

// Decides between the gestures of elements that lie in each other. From the moment when a finger goes down, all
// recognizers below it follow the touches. Once one of them tracks a gesture, only stronger ones of the others go on;
// once one is recognized, or all fingers are up, it is over for all.
class GestureManager final : public ModuleOf<GestureManager> {
 public:
  LastClick LastClicked;

  void Track(Ref<GestureRecognizer> recognizer);  // a finger went down on its element
  void Untrack(GestureRecognizer& recognizer);
  void UntrackAll();

  // The pointers of all fingers: unless forced, an element inside the target keeps those that it has.
  static void CaptureTouches(Engine::VisualElement& target, bool force);
  static void ReleaseTouches(Engine::VisualElement& target);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  void UpdateRecognizers(const Touch* primary, Gesture::Touches touches);
  GestureState UpdateRecognizer(GestureRecognizer& recognizer, GestureUpdatePhase phase);

  std::vector<Ref<GestureRecognizer>> _tracked;  // in the order in which they began
  Connection _updating;
};

}  // namespace Vaziza
