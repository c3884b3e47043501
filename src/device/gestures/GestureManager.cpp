/*
 * Decides which recognizers go on with which fingers. Track ties a finger to a recognizer; after
 * that, each update of the TouchManager runs all tracked ones and then drops those whose touches
 * are over. One that is tracking sets a priority level on the others that share its touches and
 * captures the pointers; one that has recognized its gesture ends them all. _tracked and the
 * _isTracked of each recognizer have to agree, so everything leaves through Untrack.
 */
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

// A number may come back with another finger, so the start time has to match as well.
bool IsDown(const std::pair<int, double>& finger) {
  const auto* touch = Module::Get<TouchManager>().GetTouch(finger.first);
  return touch && !touch->IsDone() && touch->InitialTime() == finger.second;
}

}  // namespace

Task<> GestureManager::LoadAsync(Ref<AsyncContext>) {
  _updating = Module::Get<TouchManager>().TouchesUpdated.Add(
      [this](const Touch*, Gesture::Touches touches) { UpdateRecognizers(touches); });
  co_return;
}

void GestureManager::Unload() {
  _updating.Close();
  UntrackAll();
}

void GestureManager::Track(Ref<GestureRecognizer> recognizer, int finger) {
  const auto* touch = Module::Get<TouchManager>().GetTouch(finger);
  if (!touch) return;  // scripts send such events, too
  recognizer->_fingers.emplace(finger, touch->InitialTime());
  // Only the first finger enters the recognizer in the list and begins its gestures; another one
  // is an update of what is going on.
  const bool isFirst = !std::exchange(recognizer->_isTracked, true);
  if (isFirst) _tracked.push_back(recognizer);
  UpdateRecognizer(*recognizer, isFirst ? GestureUpdatePhase::Began : GestureUpdatePhase::Update);
  if (auto target = recognizer->Target()) CaptureTouches(*target, TouchesOf(*recognizer), false);
}

void GestureManager::Untrack(GestureRecognizer& recognizer) {
  auto found = std::ranges::find(_tracked, &recognizer, &Ref<GestureRecognizer>::get);
  if (found == _tracked.end()) return;
  // Keeps the recognizer alive while it is cancelled, as the list may have had the last reference.
  // It is off the list by then, so an Untrack from a handler finds nothing to do.
  const auto kept = *found;
  _tracked.erase(found);
  recognizer.Cancel();
  recognizer._isTracked = false;
  // Whoever pinches means all fingers on the element, also one that has been a long press.
  const bool isPinched = std::ranges::any_of(recognizer.Gestures(), &Gesture::GoesOnWithAnyFinger);
  // Without a pinch, all fingers are forgotten. With one, those still down stay, and count again
  // when the next finger is tracked.
  std::erase_if(recognizer._fingers, [&](auto& finger) { return !isPinched || !IsDown(finger); });
  recognizer.SetGesturesLevel(std::nullopt);
  if (auto target = recognizer.Target()) ReleaseTouches(*target);
}

void GestureManager::UntrackAll() {
  while (!_tracked.empty()) Untrack(*_tracked.back());
}

TouchList GestureManager::TouchesOf(const GestureRecognizer& recognizer) const {
  TouchList own;
  for (auto* touch : Module::Get<TouchManager>().Touches()) {
    if (recognizer._fingers.contains({touch->Id(), touch->InitialTime()})) own.Add(*touch);
  }
  return own;
}

void GestureManager::UpdateRecognizers(Gesture::Touches touches) {
  if (touches.empty()) return;
  LastClicked.Follow(touches);
  const auto ends = [this](auto& recognizer) {
    const auto own = TouchesOf(recognizer);
    // Without touches, all_of is true and own[0] is not reached. Otherwise it ends when all
    // fingers are up, or when the first one is and no tracking gesture goes on with the others.
    return std::ranges::all_of(own, &Touch::IsDone) || (own[0].IsDone() && !GoesOnWithAnyFinger(recognizer));
  };
  // Goes through a copy, because handlers may track and untrack meanwhile; _isTracked then tells
  // who has left.
  for (auto& recognizer : std::vector(_tracked)) {
    if (!recognizer->_isTracked) continue;
    if (auto target = recognizer->Target(); !target || !target->GetPanel()) {
      Untrack(*recognizer);  // the element has gone meanwhile
      continue;
    }
    UpdateRecognizer(*recognizer, ends(*recognizer) ? GestureUpdatePhase::Ended : GestureUpdatePhase::Update);
  }
  // Backwards and with the index checked again, since one Untrack may lead to others and shorten
  // the list by more than one.
  for (auto i = _tracked.size(); i-- > 0;) {
    if (i < _tracked.size() && ends(*_tracked[i])) Untrack(*_tracked[i]);
  }
}

void GestureManager::UpdateRecognizer(GestureRecognizer& recognizer, GestureUpdatePhase phase) {
  const auto touches = TouchesOf(recognizer);
  GestureUpdate update;
  // An exception from one recognizer is logged and ends its update only; the others still get
  // theirs.
  try {
    update = recognizer.Update(phase, touches.size() > 0 ? &touches[0] : nullptr, touches);
  } catch (...) {
    return Log::Exception(std::current_exception());
  }
  if (update.State != GestureState::Tracking && update.State != GestureState::Recognized) return;
  auto concerned = _tracked;
  // Leaves those that share at least one touch: two elements with a finger each do not disturb
  // each other.
  std::erase_if(concerned, [&](auto& each) {
    const auto own = TouchesOf(*each);
    return std::ranges::find_first_of(own, touches) == own.end();
  });
  if (update.State == GestureState::Recognized) {
    // The recognizer itself is among them while it is tracked, so it ends here, too.
    for (auto i = concerned.size(); i-- > 0;) Untrack(*concerned[i]);
    return;
  }
  for (auto& each : concerned) {
    if (each.get() != &recognizer) each->SetGesturesLevel(update.Priority);
  }
  // Forced, unlike in Track: the pointers are taken even from an element inside the target.
  if (auto target = recognizer.Target()) CaptureTouches(*target, touches, true);
}

void GestureManager::CaptureTouches(Engine::VisualElement& target, Gesture::Touches touches, bool force) {
  const auto panel = target.GetPanel();
  if (!panel) return;
  for (auto* touch : touches) {
    if (touch->IsDone()) continue;  // its pointer is free: the next finger with that number goes elsewhere
    auto* captor = panel->CapturingElement(touch->Id());
    // Nothing to do if the target has the pointer already. Unless forced, an element inside it
    // keeps its capture, while one elsewhere loses it.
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
