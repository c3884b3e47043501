/*
 * Lays content out against the middle of its origin and turns a carrot towards it. Open fills the
 * popover and adds it to the parent; after that, geometry changes of the content and of the
 * popover itself call Position. The back key, a press beside it and the static Close all end in
 * Dispose, without asking first.
 */
#include "ui/popups/UIPopover.h"

#include "device/Screen.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/TapBeside.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UIPopover, UIView)

void UIPopover::Open(Ref<UIView> content, VisualElement& parent, const Ref<VisualElement>& origin,
                     const UICommonNavigation& commonNavigation) {
  Screen::Blur(nullptr, true);
  auto popover = Instantiate<UIPopover>();
  popover->_content->Add(ScrollIfNeeded(std::move(content)));
  popover->_origin = origin;
  // This also chooses the layout: Position centres the content when the carrot is not displayed.
  popover->_carrot->SetDisplay(origin != nullptr);
  parent.Add(popover);
  Signal::Dispatch(PopupsChanged());
  if (commonNavigation.OnOpened) commonNavigation.OnOpened(*popover);
}

void UIPopover::Close(const VisualElement& element) {
  if (auto* popover = element.GetFirstAncestor<UIPopover>()) popover->Dispose();
}

void UIPopover::Bind() {
  RegisterBackCallback([this] {
    const auto topmost = TopmostDialog(*Screen::Root());  // an error may lie over it
    if (topmost && !Contains(topmost.get())) return false;
    Dispose();
    return true;
  });
  BindPressBeside(*_contentOverlay, [this] { Dispose(); });
  BindPress(*_contentContainer, [] {}, {.effect = PressEffect::NONE, .sound = false});
  _content->RegisterCallback<Engine::GeometryChangedEvent>([this] { Position(); }).Keep();
}

void UIPopover::OnDispose() { Signal::Dispatch(PopupsChanged()); }

void UIPopover::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  Position();
}

// The content begins at the middle of the origin and goes to the right and down, or the other way where there is no
// room.
void UIPopover::Position() {
  constexpr float Overlap = 16;  // how much of the content stands above the origin's middle
  if (!_carrot) return;  // plain markup has one that is not bound
  // Content taller than the overlay is cut to its height; Open has wrapped it for scrolling.
  _content->Style().SetMaxHeight(_contentOverlay->ContentRect().height);
  const Rect overlay = _contentOverlay->ContentRect(), container = _contentContainer->ContentRect();
  auto translate = [](VisualElement& element, float x, float y) {
    element.Style().SetTranslate(Engine::Translate{x, y});
  };
  if (!_carrot->IsDisplayed()) {
    const Vector2 place = overlay.Center() - container.Center();
    return translate(*_contentContainer, place.x, place.y);
  }
  const auto origin = _origin.lock();
  if (!origin || !origin->GetPanel()) return;  // it has gone: the content stays
  const Vector2 anchor = origin->ChangeCoordinatesTo(*_contentOverlay, origin->ContentRect().Center());

  // In an overlay of 400 by 800, a container of 200 by 300 with its anchor at (300, 700) has no
  // room on either side: 500 > 400 and 984 > 800. It goes to x = 100 and top = 700 + 16 - 300 =
  // 416.
  const bool isLeft = anchor.x + container.width > overlay.width;
  const bool isAbove = anchor.y - Overlap + container.height > overlay.height;
  const float top = isAbove ? anchor.y + Overlap - container.height : anchor.y - Overlap;
  // How far the content would stick out at the top, as a negative number. A top of -34 is moved to
  // 0, and the carrot is shifted back by the same 34 below, so that it stays level with the
  // origin.
  const float missing = isAbove ? std::min(top, 0.0f) : 0;
  // There is too little room on the left as well, so the content starts at the left edge and lies
  // over the origin.
  const bool coversOrigin = isLeft && anchor.x < container.width;
  translate(*_contentContainer, coversOrigin ? 0 : isLeft ? anchor.x - container.width : anchor.x, top - missing);
  _carrot->SetVisible(!coversOrigin);  // it would point at nothing

  auto& row = _contentContainer->Style();
  row.SetFlexDirection(isLeft ? Engine::FlexDirection::Row : Engine::FlexDirection::RowReverse);
  // The carrot sits at the lower end of content that stands above, otherwise at the upper end.
  row.SetAlignItems(isAbove ? Engine::Align::FlexEnd : Engine::Align::FlexStart);
  _carrot->Style().SetRotate(Engine::Rotate{{isLeft ? -90.0f : 90.0f}});
  const float down = _carrot->Layout().height / 2 - missing;
  translate(*_carrot, isLeft ? -5 : 5, isAbove ? -down : down);
}

}  // namespace Vaziza::UI
