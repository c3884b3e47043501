#include "device/gestures/GestureManager.h"

#include "core/Log.h"
#include "device/gestures/TouchManager.h"
#include "engine/ui/Panel.h"

namespace Vaziza {

MODULE_CLASS(GestureManager)

namespace {

bool GoesOnWithAnyFinger(const GestureRecognizer& recognizer) {
  return std::ranges::any_of(recognizer.Gestures(), [](auto& gesture) {
    return gesture->State() == GestureState::Tracking && gesture->GoesOnWithAnyFinger();
  });
}

}  // namespace

Task<> GestureManager::LoadAsync(Ref<AsyncContext>) {
  _updating = Module::Get<TouchManager>().TouchesUpdated.Add(
      [this](const Touch* primary, Gesture::Touches touches) { UpdateRecognizers(primary, touches); });
  co_return;
}

void GestureManager::Unload() {
  _updating.Close();
  UntrackAll();
}

void GestureManager::Track(Ref<GestureRecognizer> recognizer) {
  if (!recognizer->_isTracked) {
    Module::Get<TouchManager>().UpdateImmediately();
    recognizer->_isTracked = true;
    _tracked.push_back(recognizer);
    UpdateRecognizer(*recognizer, GestureUpdatePhase::Began);
  }
  if (auto target = recognizer->Target()) CaptureTouches(*target, false);
}

void GestureManager::Untrack(GestureRecognizer& recognizer) {
  auto found = std::ranges::find(_tracked, &recognizer, &Ref<GestureRecognizer>::get);
  if (found == _tracked.end()) return;
  const auto kept = *found;
  _tracked.erase(found);
  recognizer.Cancel();
  recognizer._isTracked = false;
  recognizer.SetGesturesLevel(std::nullopt);
  if (auto target = recognizer.Target()) ReleaseTouches(*target);
}

void GestureManager::UntrackAll() {
  while (!_tracked.empty()) Untrack(*_tracked.back());
}

void GestureManager::UpdateRecognizers(const Touch* primary, Gesture::Touches touches) {
  if (touches.empty()) return;
  LastClicked.Follow(touches);
  const bool areAllUp = std::ranges::all_of(touches, &Touch::IsDone);
  const bool isEnding = !primary || primary->IsDone() || areAllUp;
  const auto ends = [=](auto& recognizer) { return areAllUp || (isEnding && !GoesOnWithAnyFinger(recognizer)); };
  for (auto& recognizer : std::vector(_tracked)) {
    if (!recognizer->_isTracked) continue;
    if (auto target = recognizer->Target(); !target || !target->GetPanel()) {
      Untrack(*recognizer);  // the element has gone meanwhile
      continue;
    }
    const auto phase = ends(*recognizer) ? GestureUpdatePhase::Ended : GestureUpdatePhase::Update;
    if (UpdateRecognizer(*recognizer, phase) == GestureState::Recognized) return;
  }
  for (auto i = _tracked.size(); i-- > 0;) {
    if (i < _tracked.size() && ends(*_tracked[i])) Untrack(*_tracked[i]);
  }
}

GestureState GestureManager::UpdateRecognizer(GestureRecognizer& recognizer, GestureUpdatePhase phase) {
  auto& touches = Module::Get<TouchManager>();
  GestureUpdate update;
  try {
    update = recognizer.Update(phase, touches.PrimaryTouch(), touches.Touches());
  } catch (...) {
    Log::Exception(std::current_exception());
    return GestureState::Ignore;
  }
  if (update.State == GestureState::Tracking) {
    for (auto& other : std::vector(_tracked)) {
      if (other.get() != &recognizer) other->SetGesturesLevel(update.Priority);
    }
    if (auto target = recognizer.Target()) CaptureTouches(*target, true);
  } else if (update.State == GestureState::Recognized) {
    UntrackAll();
  }
  return update.State;
}

void GestureManager::CaptureTouches(Engine::VisualElement& target, bool force) {
  const auto panel = target.GetPanel();
  if (!panel) return;
  for (auto* touch : Module::Get<TouchManager>().Touches()) {
    if (touch->IsDone()) continue;  // its pointer is free: the next finger with that number goes elsewhere
    auto* captor = panel->CapturingElement(touch->Id());
    if (captor && (captor == &target || (!force && target.Contains(captor)))) continue;
    target.CapturePointer(touch->Id());
  }
}

void GestureManager::ReleaseTouches(Engine::VisualElement& target) {
  if (!target.GetPanel()) return;
  for (auto* touch : Module::Get<TouchManager>().Touches()) {
    if (target.HasPointerCapture(touch->Id())) target.ReleasePointer(touch->Id());
  }
}

}  // namespace Vaziza
