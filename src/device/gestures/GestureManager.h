#pragma once
#include "device/gestures/GestureRecognizer.h"
#include "device/gestures/LastClick.h"

namespace Vaziza {

// Decides between the gestures of elements that lie in each other. From the moment when a finger goes down, all
// recognizers below it follow that one, whatever others do elsewhere. Once one of them tracks a gesture, only stronger
// ones of the others go on; once one is recognized, or their first finger is up, it is over for all of them.
class GestureManager final : public ModuleOf<GestureManager> {
 public:
  LastClick LastClicked;

  void Track(Ref<GestureRecognizer> recognizer, int finger);  // which went down on its element
  void Untrack(GestureRecognizer& recognizer);
  void UntrackAll();
  TouchList TouchesOf(const GestureRecognizer& recognizer) const;  // that it follows, in the order in which they came

  // Their pointers: unless forced, an element inside the target keeps those that it has.
  static void CaptureTouches(Engine::VisualElement& target, Gesture::Touches touches, bool force);
  static void ReleaseTouches(Engine::VisualElement& target);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  void UpdateRecognizers(Gesture::Touches touches);
  void UpdateRecognizer(GestureRecognizer& recognizer, GestureUpdatePhase phase);

  std::vector<Ref<GestureRecognizer>> _tracked;  // in the order in which they began
  Connection _updating;
};

}  // namespace Vaziza
