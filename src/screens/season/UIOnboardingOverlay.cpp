#include "screens/season/UIOnboardingOverlay.h"

#include "core/Async.h"
#include "core/tween/TweenStyle.h"
#include "device/gestures/GestureEvents.h"
#include "engine/ui/Panel.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

VIEW_CLASS(UIOnboardingOverlay, UIView)

static std::vector<Ref<Engine::VisualElement>> FindTargets(Engine::VisualElement& sibling, std::string_view name) {
  std::vector<Ref<Engine::VisualElement>> targets;
  const auto panel = sibling.GetPanel();
  if (!panel) return targets;
  panel->VisualTree()->ForEachInHierarchy([&](auto& element) {
    const bool isTarget = element.ClassListContains(name) && element.IsHierarchyDisplayed() && element.Layout().width > 0;
    if (isTarget && IsVisibleToUser(element, 0.75f)) targets.push_back(element.Share());
  });
  return targets;
}

bool UIOnboardingOverlay::CanShow(VisualElement& sibling, const Options& options) {
  return !FindTargets(sibling, options.TargetClass).empty();
}

Task<bool> UIOnboardingOverlay::Show(Ref<VisualElement> sibling, Options options) {
  constexpr int pause = 100, patience = 5'000;  // milliseconds
  auto targets = FindTargets(*sibling, options.TargetClass);
  for (int waited = 0; targets.empty() && waited < patience; waited += pause) {
    co_await Async::Delay(pause);
    targets = FindTargets(*sibling, options.TargetClass);
  }
  if (targets.empty() || !sibling->Parent()) co_return false;
  if (!options.AllowMultipleTargets) targets.resize(1);
  if (auto* list = targets.front()->GetFirstAncestor<UIScrollView>()) list->ScrollTo(*targets.front(), 0.25f);

  const auto overlay = UIView::Instantiate<UIOnboardingOverlay>();
  const Connection end([overlay] {
    overlay->RemoveFromHierarchy();
    overlay->Dispose();
  });
  const auto tapped = std::make_shared<TaskSource<>>();
  overlay->_options = options;
  overlay->_finish = [tapped] { tapped->Finish(); };
  overlay->PointAt(std::move(targets));
  if (!options.ShowPointer) BindPress(*overlay, overlay->_finish, {.effect = PressEffect::NONE});
  sibling->Parent()->Insert(sibling->Parent()->IndexOf(sibling.get()), overlay);
  co_await Async::Wait(tapped->GetTask());
  co_return true;
}

void UIOnboardingOverlay::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  const bool hasPointer = _options.ShowPointer;
  SetPicking(hasPointer ? Engine::PickingMode::Ignore : Engine::PickingMode::Position);
  EnableInClassList("pointer-hidden", !hasPointer);
  EnableInClassList("pointed-up", _options.PointUp);
  for (auto* mask : {&*_maskTop, &*_maskBottom, &*_maskLeft, &*_maskRight}) {
    BindPress(*mask, [] {}, {.effect = PressEffect::NONE, .sound = false});
  }
  WhileDisplayed(Schedule([this] { Follow(); }, {.every = 0}));
  auto bob = TweenTranslate(*_pointer, Vector3{}, Vector3{0, _options.PointUp ? 10.f : -10.f, 0});
  bob = bob.Duration(1.6f).PingPong().EaseInOutQuadratic().Loop().Play();
  WhileDisplayed(Connection([bob]() mutable { bob.Stop(false); }));
}

void UIOnboardingOverlay::PointAt(std::vector<Ref<VisualElement>> targets) {
  _targets = std::move(targets);
  _press = _options.ShowPointer && !_targets.empty() ? _targets.front()->RegisterCallback<PressEvent>(_finish) : Connection();
  while (_rings.size() < _targets.size()) {
    auto ring = Engine::Make<VisualElement>();
    ring->AddToClassList("onboarding-overlay__ring");
    ring->SetPicking(Engine::PickingMode::Ignore);
    Insert(0, ring);
    _rings.push_back(ring);
  }
  for (size_t i = 0; i < _rings.size(); ++i) _rings[i]->SetDisplay(i < _targets.size());
  // One may have to scroll to what is no longer in sight.
  for (auto* part : {&*_maskTop, &*_maskBottom, &*_maskLeft, &*_maskRight, &*_pointer}) {
    part->SetDisplay(_options.ShowPointer && !_targets.empty());
  }
}

// Lists make new cells when the window has turned.
void UIOnboardingOverlay::FindAgain() {
  const auto isThere = [](auto& target) { return target->GetPanel() && target->IsHierarchyDisplayed(); };
  if (!_targets.empty() && std::ranges::all_of(_targets, isThere)) return;
  auto targets = FindTargets(*this, _options.TargetClass);
  if (!_options.AllowMultipleTargets && targets.size() > 1) targets.resize(1);
  if (targets != _targets) PointAt(std::move(targets));
}

void UIOnboardingOverlay::Follow() {
  FindAgain();
  constexpr float room = 6, pointerSize = 56;
  for (size_t i = 0; i < _targets.size(); ++i) {
    const auto at = WorldToLocal(_targets[i]->WorldBound());
    const auto* list = _targets[i]->GetFirstAncestor<UIScrollView>();
    _rings[i]->SetDisplay(!list || IntersectsWith(*_targets[i], list->WorldBound(), 0.75f));
    auto& ring = _rings[i]->Style();
    ring.SetLeft(at.x - room);
    ring.SetTop(at.y - room);
    ring.SetWidth(at.width + 2 * room);
    ring.SetHeight(at.height + 2 * room);
  }
  if (!_options.ShowPointer || _targets.empty()) return;
  const auto at = WorldToLocal(_targets.front()->WorldBound());
  const float width = Layout().width, height = Layout().height;
  const auto place = [](VisualElement& mask, float left, float top, float width, float height) {
    mask.Style().SetLeft(left);
    mask.Style().SetTop(top);
    mask.Style().SetWidth(std::max(width, 0.f));
    mask.Style().SetHeight(std::max(height, 0.f));
  };
  place(*_maskTop, 0, 0, width, at.y);
  place(*_maskBottom, 0, at.y + at.height, width, height - at.y - at.height);
  place(*_maskLeft, 0, at.y, at.x, at.height);
  place(*_maskRight, at.x + at.width, at.y, width - at.x - at.width, at.height);
  _pointer->Style().SetLeft(at.x + at.width / 2 - pointerSize / 2);
  _pointer->Style().SetTop(_options.PointUp ? at.y + at.height - room : at.y - pointerSize + room);
}

}  // namespace Vaziza::UI
