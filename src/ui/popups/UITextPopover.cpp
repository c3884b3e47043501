/*
 * Puts a bubble of text over an anchor once and then leaves it there. Setup listens to the layout
 * of the anchor, OnGeometryChanged to that of the bubble, and both lead to Place, which waits
 * until it has what it needs from both.
 */
#include "ui/popups/UITextPopover.h"

#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UITextPopover, UIView)

Ref<UITextPopover> UITextPopover::Instantiate(LocalizedString text, const Ref<Engine::VisualElement>& anchor) {
  auto popover = UIView::Instantiate<UITextPopover>();
  popover->Setup(text, anchor);
  return popover;
}

void UITextPopover::Setup(LocalizedString text, const Ref<Engine::VisualElement>& anchor) {
  _textContainer->SetText(text);
  _anchor = anchor;
  _anchorLayout = anchor->RegisterCallback<Engine::GeometryChangedEvent>([this] { Place(); });
}

void UITextPopover::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  Place();
}

// As soon as both have been laid out.
void UITextPopover::Place() {
  const auto anchor = _anchor.lock();
  if (!anchor || !PhysicalParent()) return;
  const Vector2 corner = anchor->ChangeCoordinatesTo(*PhysicalParent(), {0, 0});
  const float height = ResolvedStyle().Height();
  // One number that is NaN or infinite spoils the whole sum, so this single test covers all three.
  if (!std::isfinite(corner.x + corner.y + height)) return;
  // A corner at (40, 300) and a height of 50 give (40, 250).
  Style().SetTranslate(Engine::Translate{corner.x, corner.y - height});
  // From here on the anchor is gone, so later layouts end at the first check.
  _anchorLayout.Close();
  _anchor.reset();
}

}  // namespace Vaziza::UI
