#pragma once
#include "core/tween/Tween.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

// The top page of a navigation controller while a finger drags it away, and the page below, which comes out of the
// depth.
class UINavigateBackTransition : public std::enable_shared_from_this<UINavigateBackTransition> {
 public:
  using Element = Ref<Engine::VisualElement>;
  struct Parts {
    Element Background, LeftView, RightView;  // the left one lies below
    std::array<Element, 3> Headers;
    float Width = 0;
  };
  explicit UINavigateBackTransition(Parts parts);

  const Engine::VisualElement* LeftView() const { return _parts.LeftView.get(); }
  void Grab();                // a finger takes the pages, wherever they are
  void Drag(float distance);  // and has moved so far since
  // The pages go on by themselves, and the action runs at the end. The velocity is in units a second.
  void Cancel(std::function<void()> end);
  void Complete(float velocity, std::function<void()> end);  // the header shows the page below by now
  bool IsCompleting() const { return _completedFrom.has_value(); }
  void Finish();   // at once
  void Abandon();  // nobody wants to hear of its end any more

  float Progress() const { return _progress; }  // 1 when the top page is gone
  void UpdateProgress(float progress);

 private:
  void MoveTo(float progress, float duration, std::function<void()> end);
  void ResetViews();

  const Parts _parts;
  float _progress = 0, _grabbedAt = 0;
  std::optional<float> _completedFrom;
  Tween _moving;
};

}  // namespace Vaziza::UI
