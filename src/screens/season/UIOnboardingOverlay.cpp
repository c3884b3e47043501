/*
 * Shows an overlay below the hints until the user taps the target, or anywhere if there is no
 * pointer, or until no target has been found for a while. Show sets up the overlay, inserts it and
 * waits on a task source that _finish completes. Once displayed, Follow runs again and again:
 * FindAgain keeps the targets current, ScrollToTarget brings the first into sight, and then rings,
 * masks and pointer are placed around them. The overlay holds a plain pointer to the hints, which
 * Show's Ref keeps alive.
 */
#include "screens/season/UIOnboardingOverlay.h"

#include "base/Clock.h"
#include "core/Async.h"
#include "core/tween/TweenStyle.h"
#include "device/gestures/GestureEvents.h"
#include "engine/ui/Panel.h"
#include "screens/season/UISeasonHint.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

VIEW_CLASS(UIOnboardingOverlay, UIView)

// Also those that one would have to scroll to.
static std::vector<Ref<Engine::VisualElement>> FindTargets(Engine::VisualElement& sibling, std::string_view name) {
  std::vector<Ref<Engine::VisualElement>> targets;
  const auto panel = sibling.GetPanel();
  if (!panel) return targets;
  panel->VisualTree()->ForEachInHierarchy([&](auto& element) {
    // What has no width yet, or is hidden by an ancestor, can't be pointed at and doesn't count.
    const bool isTarget = element.ClassListContains(name) && element.IsHierarchyDisplayed() && element.Layout().width > 0;
    if (isTarget) targets.push_back(element.Share());
  });
  return targets;
}

bool UIOnboardingOverlay::CanShow(VisualElement& sibling, const Options& options) {
  return !FindTargets(sibling, options.TargetClass).empty();
}

Task<bool> UIOnboardingOverlay::Show(Ref<UISeasonHintContainer> hints, Options options) {
  if (!hints->Parent()) co_return false;
  const auto overlay = UIView::Instantiate<UIOnboardingOverlay>();
  // Takes the overlay away however the wait ends, also when the task is cancelled.
  const Connection end([overlay] {
    overlay->RemoveFromHierarchy();
    overlay->Dispose();
  });
  const auto ended = std::make_shared<TaskSource<bool>>();
  // These three must be set before the insertion below, as OnDisplayBegin and Follow use them.
  overlay->_options = options;
  overlay->_hints = hints.get();
  overlay->_finish = [ended](bool wasTapped) { ended->Finish(wasTapped); };
  if (!options.ShowPointer) {  // the first tap shows all that is said
    BindPress(*overlay, [hints = hints.get(), finish = overlay->_finish] {
      if (!hints->SkipUnfolding()) finish(true);
    }, {.effect = PressEffect::NONE});
  }
  // Takes the index of the hints and moves them up by one: with hints at 3 the overlay gets 3 and
  // they get 4, so they are drawn above it.
  hints->Parent()->Insert(hints->Parent()->IndexOf(hints.get()), overlay);
  co_return co_await Async::Wait(ended->GetTask());
}

void UIOnboardingOverlay::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  const bool hasPointer = _options.ShowPointer;
  // With a pointer the overlay lets touches through to the target and the four masks catch the
  // rest; without one it takes the tap itself.
  SetPicking(hasPointer ? Engine::PickingMode::Ignore : Engine::PickingMode::Position);
  EnableInClassList("pointer-hidden", !hasPointer);
  EnableInClassList("pointed-up", _options.PointUp);
  for (auto* mask : {&*_maskTop, &*_maskBottom, &*_maskLeft, &*_maskRight}) {
    BindPress(*mask, [this] { _hints->SkipUnfolding(); }, {.effect = PressEffect::NONE, .sound = false});
  }
  // Patience counts from now; left at 0, the first Follow could give up at once.
  _lastSeen = Clock::Current().Seconds();
  WhileDisplayed(Schedule([this] { Follow(); }, {.every = 0}));
  auto bob = TweenTranslate(*_pointer, Vector3{}, Vector3{0, _options.PointUp ? 10.f : -10.f, 0});
  bob = bob.Duration(1.6f).PingPong().EaseInOutQuadratic().Loop().Play();
  WhileDisplayed(Connection([bob]() mutable { bob.Stop(false); }));
}

void UIOnboardingOverlay::PointAt(std::vector<Ref<VisualElement>> targets) {
  _targets = std::move(targets);
  // Lists use cells again, so a press on the old target must no longer finish the step.
  _press.Close();
  if (_options.ShowPointer && !_targets.empty()) {
    _press = _targets.front()->RegisterCallback<PressEvent>([finish = _finish] { finish(true); });
  }
  // Rings are kept and used again: after three targets and then one, the second and third ring are
  // just hidden.
  while (_rings.size() < _targets.size()) {
    auto ring = Engine::Make<VisualElement>();
    ring->AddToClassList("onboarding-overlay__ring");
    ring->SetPicking(Engine::PickingMode::Ignore);
    Insert(0, ring);
    _rings.push_back(ring);
  }
  for (size_t i = 0; i < _rings.size(); ++i) _rings[i]->SetDisplay(i < _targets.size());
  _pointer->SetDisplay(_options.ShowPointer && !_targets.empty());
}

// Lists make new cells when the window has turned, and use old ones again.
bool UIOnboardingOverlay::FindAgain() {
  constexpr double patience = 5;  // seconds, for what has yet to come, or was claimed elsewhere
  const double now = Clock::Current().Seconds();
  const auto isThere = [&](auto& target) {
    return target->GetPanel() && target->IsHierarchyDisplayed() && target->ClassListContains(_options.TargetClass);
  };
  // The whole tree is searched only when there are no targets or one of them was lost, not at
  // every call.
  if (_targets.empty() || !std::ranges::all_of(_targets, isThere)) {
    auto targets = FindTargets(*this, _options.TargetClass);
    if (!_options.AllowMultipleTargets && targets.size() > 1) targets.resize(1);
    if (targets != _targets) PointAt(std::move(targets));
  }
  if (!_targets.empty()) _lastSeen = now;
  // A target last seen at 12 s keeps the overlay until 17 s.
  return now <= _lastSeen + patience;
}

bool UIOnboardingOverlay::IsInSight(const VisualElement& target) const {
  const auto* list = target.GetFirstAncestor<UIScrollView>();
  // Outside a scroll view a target counts as in sight; inside one it must overlap the list enough
  // and not lie under the hints.
  return !list || (IntersectsWith(target, list->WorldBound(), 0.75f) && !_hints->Covers(target));
}

// Whoever scrolls away is led back. What is far away isn't in the list any more: then it is where it was before.
void UIOnboardingOverlay::ScrollToTarget() {
  const double now = Clock::Current().Seconds();
  if (now < _nextScroll) return;
  // Longer than the scrolling takes, so one movement ends before the next begins.
  _nextScroll = now + 0.5;
  constexpr float duration = 0.25f;
  if (_targets.empty()) {
    if (const auto list = _list.lock()) list->ScrollToOffset(_offset, duration);
    return;
  }
  auto* list = _targets.front()->GetFirstAncestor<UIScrollView>();
  if (!list) return;
  if (!IsInSight(*_targets.front())) return list->ScrollToElement(*_targets.front(), duration);
  // Remembered only while the target is in sight, so the way back leads to a place where it could
  // be seen.
  _list = std::static_pointer_cast<UIScrollView>(list->Share());
  _offset = list->Value();
}

void UIOnboardingOverlay::Follow() {
  if (!FindAgain()) return _finish(false);
  ScrollToTarget();
  constexpr float room = 6, pointerSize = 56;
  for (size_t i = 0; i < _targets.size(); ++i) {
    const auto at = WorldToLocal(_targets[i]->WorldBound());
    _rings[i]->SetDisplay(IsInSight(*_targets[i]));
    auto& ring = _rings[i]->Style();
    ring.SetLeft(at.x - room);
    ring.SetTop(at.y - room);
    ring.SetWidth(at.width + 2 * room);
    ring.SetHeight(at.height + 2 * room);
  }
  if (!_options.ShowPointer) return;
  // Without a target the rectangle is empty, and the bottom mask alone covers everything.
  const auto at = _targets.empty() ? Rect{} : WorldToLocal(_targets.front()->WorldBound());
  const float width = Layout().width, height = Layout().height;
  const auto place = [](VisualElement& mask, float left, float top, float width, float height) {
    mask.Style().SetLeft(left);
    mask.Style().SetTop(top);
    mask.Style().SetWidth(std::max(width, 0.f));
    mask.Style().SetHeight(std::max(height, 0.f));
  };
  // In 400 by 800, a target at 100, 200 of 50 by 40 leaves 200 above, 560 below, 100 to the left
  // and 250 to the right. Sizes below zero, from a target past an edge, become 0.
  place(*_maskTop, 0, 0, width, at.y);
  place(*_maskBottom, 0, at.y + at.height, width, height - at.y - at.height);
  place(*_maskLeft, 0, at.y, at.x, at.height);
  place(*_maskRight, at.x + at.width, at.y, width - at.x - at.width, at.height);
  // For that target the left is 100 + 25 - 28 = 97; the top is 150 when pointing down and 234 when
  // pointing up.
  _pointer->Style().SetLeft(at.x + at.width / 2 - pointerSize / 2);
  _pointer->Style().SetTop(_options.PointUp ? at.y + at.height - room : at.y - pointerSize + room);
}

}  // namespace Vaziza::UI
