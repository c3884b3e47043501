#include "ui/popups/UICoachMark.h"

#include "core/tween/TweenStyle.h"
#include "device/IPerformanceManager.h"
#include "device/Palettes.h"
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
  if (!hasIcon) _label->SetPrelocalizedText(configuration.Text);
  else if (!configuration.IconUrl.empty()) _icon->Load(configuration.IconUrl);
  else _icon->AddToClassList(configuration.IconClass);
  const Color color = configuration.BackgroundColor.value_or(Accents::Primary());
  _container->Style().SetBackgroundColor(color);
  _iconCarrot->Style().SetBackgroundColor(color);
  EnableInClassList("coach-mark-right", _position == Position::Right);
}

// --- Where it stands. Sides are those of the language: the right one is the left one where people write to the left.

void UICoachMark::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  _size = {event.newRect.width, event.newRect.height};
  if (!_coachMarksContainer.expired()) return Follow();
  if (_position == Position::Top) Style().SetTop(-_size.y);
  else if (RightToLeft::IsEnabled()) Style().SetLeft(-_size.x);
  else Style().SetRight(-_size.x);
}

void UICoachMark::Follow() {
  const auto element = _parentElement.lock(), container = _coachMarksContainer.lock();
  if (!element || !container || !element->GetPanel()) return;
  element->GetPanel()->ValidateLayout();  // it may have moved in this very frame
  const Rect rect = container->WorldToLocal(element->LocalToWorld(element->ContentRect()));
  const bool isTop = _position == Position::Top, isRightToLeft = RightToLeft::IsEnabled();
  const float side = isRightToLeft ? container->ContentRect().width - rect.x - rect.width : rect.x;
  const Vector2 place = isTop ? Vector2{side + (rect.width - _size.x) / 2, rect.y - _size.y}
                              : Vector2{side + rect.width, rect.y + (rect.height - _size.y) / 2};
  if (isRightToLeft) Style().SetRight(place.x);
  else Style().SetLeft(place.x);
  Style().SetTop(place.y);
}

void UICoachMark::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_coachMarksContainer.expired()) _following = Schedule([this] { Follow(); }, {.every = 0});
  Vector3 offset{RightToLeft::IsEnabled() ? -BounceOffset() : BounceOffset(), 0, 0};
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
