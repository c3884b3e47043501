/*
 * Builds a row of eight logo parts and lets them hop in turn as a wave. Hop makes a single rise or
 * fall, RestartAnimation joins these into a looping group, and both SetRefreshing and the
 * element's own events start or stop it.
 */
#include "ui/lists/UIRefreshIndicator.h"

#include "core/tween/TweenStyle.h"
#include "device/IPerformanceManager.h"
#include "engine/ui/Image.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIRefreshIndicator, Engine::VisualElement)

namespace {

constexpr std::string_view Letters[] = {"dot", "v", "a", "z", "i", "z", "a", "dot"};
constexpr float Move = 0.2f;  // seconds
constexpr Vector3 High{0, -6, 0}, Low{};

// A move is a slot of 0.2 seconds: move 3 starts after 0.6. The part goes between y 0 and y -6,
// and its translation is cleared when the hop stops.
Tween Hop(Engine::VisualElement& part, bool isUp, size_t move) {
  auto tween = TweenTranslate(part, isUp ? Low : High, isUp ? High : Low);
  tween = isUp ? tween.EaseOutCubic() : tween.EaseInCubic();
  return tween.Duration(Move).Delay(Move * static_cast<float>(move)).OnStop([&part] {
    part.Style().SetTranslate(Engine::Translate());
  });
}

}  // namespace

UIRefreshIndicator::UIRefreshIndicator() {
  AddToClassList(UssRefreshIndicator);
  auto container = Engine::Make<VisualElement>();
  container->AddToClassList("refresh-indicator__container");
  for (auto letter : Letters) {
    auto& part = _parts.emplace_back(Engine::Make<Engine::Image>());
    // The size is read after the part was added, so the numbers run from 1 to 8; they tell apart
    // letters that come twice.
    part->AddToClassList(fmt::format("refresh-indicator__logo-part-{}", _parts.size()));
    part->AddToClassList(fmt::format("icon-logo-{}", letter));
    container->AddPhysical(part);
  }
  AddPhysical(container);
}

// Each letter rises while the one before it falls; the last one falls as the wave begins again.
void UIRefreshIndicator::RestartAnimation() {
  _refreshAnimation.Stop();
  auto wave = Tween::Group(Share());
  // The last part rises in slot 7, which ends the round at 1.6 seconds, so its fall has to open
  // the next round in slot 0.
  wave.Element(Hop(*_parts.back(), false, 0));
  for (size_t i = 0; i < _parts.size(); ++i) {
    wave.Element(Hop(*_parts[i], true, i));
    if (i + 1 < _parts.size()) wave.Element(Hop(*_parts[i], false, i + 1));
  }
  _refreshAnimation = wave.Priority(static_cast<int>(PerformanceLevel::Animation)).Loop(_loopsCount).Play();
}

void UIRefreshIndicator::SetRefreshing(bool refreshing) {
  if (!refreshing) _refreshAnimation.Stop();
  else if (!_refreshAnimation.IsPlaying()) RestartAnimation();
}

void UIRefreshIndicator::ForgetCallbacks() {
  VisualElement::ForgetCallbacks();
  _refreshAnimation.Stop(false);
}

void UIRefreshIndicator::ExecuteDefaultAction(Engine::EventBase& event) {
  VisualElement::ExecuteDefaultAction(event);
  if (event.EventTypeId() == Engine::DetachFromPanelEvent::TypeId()) _refreshAnimation.Stop(false);
  if (event.EventTypeId() != Engine::GeometryChangedEvent::TypeId() &&
      event.EventTypeId() != Engine::AttachToPanelEvent::TypeId()) return;  // it may come back with its old size
  // A new size starts the wave over from its beginning; without a panel, or with an empty
  // rectangle, it stops.
  const Rect rect = Layout();
  if (rect.width > 0 && rect.height > 0 && GetPanel()) RestartAnimation();
  else _refreshAnimation.Stop(false);
}

}  // namespace Vaziza::UI
