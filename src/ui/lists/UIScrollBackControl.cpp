/*
 * Slides a button in over a list once the offset passes a threshold, and out again when it falls
 * back. Bind hides the button below its place; BindScrollView ties it to a list and a callback.
 * Scroll changes then go to OnScrolled, which starts a slide only when the side of the threshold
 * changes.
 */
#include "ui/lists/UIScrollBackControl.h"

#include "ui/UIAnimation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

VIEW_CLASS(UIScrollBackControl, UIView)

constexpr float HiddenBelow = 100;  // units
constexpr float SlideDuration = 0.4f;

Ref<UIScrollBackControl> UIScrollBackControl::Instantiate(ScrollDirection direction) {
  auto view = UIView::Instantiate<UIScrollBackControl>();
  view->SetUp(direction);
  return view;
}

void UIScrollBackControl::SetUp(ScrollDirection direction) { SetEnumClass(*this, "ScrollDirection", direction); }

void UIScrollBackControl::Bind() {
  SetPicking(Engine::PickingMode::Ignore);
  _image->Style().SetTranslate(Engine::Translate{0, HiddenBelow});
  // The callback is read at the press, so BindScrollView can set it later.
  BindPress(*_image, [this] {
    if (_onTap) _onTap();
  });
}

void UIScrollBackControl::BindScrollView(UIScrollView& scrollView, std::function<void()> onTap, float threshold) {
  _onTap = std::move(onTap);
  _threshold = threshold;
  _listening = scrollView.RegisterValueChangedCallback(
      [this](Engine::FloatChangeEvent& event) { OnScrolled(event.newValue); });
}

void UIScrollBackControl::OnDispose() {
  _listening.Close();
  _onTap = nullptr;
}

void UIScrollBackControl::OnScrolled(float offset) {
  // With the default threshold, 150 still leaves the button hidden; 150.5 shows it.
  const bool isRevealed = offset > _threshold;
  if (std::exchange(_isScrollBackRevealed, isRevealed) == isRevealed) return;
  _scrollBackAnimation.Stop(false);  // it turns round where it is
  auto slide = TweenTranslate(*_image, Vector3{0, isRevealed ? 0 : HiddenBelow, 0}).Duration(SlideDuration);
  _scrollBackAnimation = UIAnimation::Interactive(isRevealed ? slide.EaseOutBack() : slide.EaseInBack()).Play();
}

}  // namespace Vaziza::UI
