/*
 * UICoachMark places a bubble beside or above an element and keeps it there while it is displayed.
 * It is either a child of the element, placed by its own size alone, or a child of a container,
 * where the element's rectangle is converted into the container's coordinates. A change of its
 * size and a repeating schedule both lead to Follow, which chooses the side and sets the position.
 * Bounce then animates translation and scale, which leaves the left and top set by Follow alone.
 */
#include "ui/popups/UICoachMark.h"

#include "core/tween/TweenStyle.h"
#include "device/IPerformanceManager.h"
#include "engine/ui/Panel.h"
#include "l10n/RightToLeft.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Engine::VisualElement;
using Localization::RightToLeft;

VIEW_CLASS(UICoachMark, UIView)

Ref<UICoachMark> UICoachMark::AttachToView(VisualElement& view, const Configuration& configuration) {
  auto mark = Instantiate<UICoachMark>();
  mark->_parentElement = view.Share();
  mark->SetUp(configuration);
  view.Add(mark);
  return mark;
}

Ref<UICoachMark> UICoachMark::AttachToView(VisualElement& view, VisualElement& container,
                                           const Configuration& configuration) {
  auto mark = Instantiate<UICoachMark>();
  // Set before the mark is added, as Follow does nothing without it. Both elements are held
  // weakly, so a mark doesn't keep them alive.
  mark->_parentElement = view.Share();
  mark->_coachMarksContainer = container.Share();
  mark->SetUp(configuration);
  container.Add(mark);
  return mark;
}

void UICoachMark::SetUp(const Configuration& configuration) {
  _isScaling = configuration.Scale;
  _position = configuration.Position;
  const bool hasIcon = !configuration.IconClass.empty() || !configuration.IconUrl.empty();
  _icon->SetDisplay(hasIcon);
  _label->SetDisplay(!hasIcon);
  _label->SetUppercase(true);
  // An icon replaces the text altogether, and an address for it goes before a class.
  if (!hasIcon) _label->SetPrelocalizedText(configuration.Text);
  else if (!configuration.IconUrl.empty()) _icon->Load(configuration.IconUrl);
  else _icon->AddToClassList(configuration.IconClass);
  if (const auto& color = configuration.BackgroundColor) {
    _container->Style().SetBackgroundColor(*color);
    _iconCarrot->Style().SetBackgroundColor(*color);
  }
  EnableInClassList("coach-mark-right", _position == Position::Right);
}

// --- Where it stands

void UICoachMark::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  _size = {event.newRect.width, event.newRect.height};
  Follow();
}

// What it belongs to may still be on its way in.
void UICoachMark::Follow() {
  const auto element = _parentElement.lock(), container = _coachMarksContainer.lock();
  if (!element || !element->GetPanel()) return;
  if (!container) {
    // As a child of the element it counts from the element's own corner: a mark 30 high gets a top
    // of -30 and ends where the element starts.
    if (_position == Position::Top) return Style().SetTop(-_size.y);
    ChooseSide(*element);
    return _isOnTheRight ? Style().SetLeft(Engine::Length::Percent(100)) : Style().SetLeft(-_size.x);
  }
  element->GetPanel()->ValidateLayout();  // it may have moved in this very frame
  ChooseSide(*element);
  const Rect rect = container->WorldToLocal(element->LocalToWorld(element->ContentRect()));
  if (_position == Position::Top) {
    // Centred over the element: at x 100 and 40 wide, with a mark of 60, the left is 100 + (40 -
    // 60) / 2 = 90.
    Style().SetLeft(rect.x + (rect.width - _size.x) / 2);
    Style().SetTop(rect.y - _size.y);
  } else {
    Style().SetLeft(_isOnTheRight ? rect.x + rect.width : rect.x - _size.x);
    Style().SetTop(rect.y + (rect.height - _size.y) / 2);
  }
}

void UICoachMark::ChooseSide(const VisualElement& element) {
  if (!GetPanel()) return;
  const Rect rect = element.WorldBound();
  const bool fitsOnTheLeft = rect.x >= _size.x;
  const bool fitsOnTheRight = rect.x + rect.width + _size.x <= GetPanel()->VisualTree()->Layout().width;
  // If both sides fit, or neither does, it is the right, or the left where people write to the
  // left. In a panel of 400, an element at 300 that is 60 wide leaves no room for a mark of 80 on
  // the right, since 440 is past the edge, so it goes to the left.
  const bool isOnTheRight = RightToLeft::IsEnabled() ? fitsOnTheRight && !fitsOnTheLeft : fitsOnTheRight || !fitsOnTheLeft;
  if (std::exchange(_isOnTheRight, isOnTheRight) == isOnTheRight) return;
  EnableInClassList("coach-mark-left", !isOnTheRight);
  // The direction of the bounce depends on the side, so one that is running starts again.
  if (_tween.IsValid()) Bounce();
}

void UICoachMark::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  _following = Schedule([this] { Follow(); }, {.every = 0});
  Bounce();
}

void UICoachMark::Bounce() {
  _tween.Stop();
  // Away from the element and back, by 8 units or by 16 if it scales.
  Vector3 offset{_isOnTheRight ? BounceOffset() : -BounceOffset(), 0, 0};
  if (_position == Position::Top) offset = {0, -BounceOffset(), 0};
  auto bounce = Tween::Group(Share()).Loop().Priority(static_cast<int>(PerformanceLevel::Animation));
  bounce.Element(TweenTranslate(*this, {}, offset).Duration(2).PingPong().EaseInOutQuadratic());
  if (_isScaling) bounce.Element(TweenScale(*this, 1, 1.2f).Duration(2).PingPong().EaseInOutQuadratic());
  _tween = bounce.Play();
}

void UICoachMark::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  _tween.Stop();
  _following.Close();
}

}  // namespace Vaziza::UI
