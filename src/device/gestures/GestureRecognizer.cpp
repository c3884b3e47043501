/*
 * A pointer that goes down on the element hands this recognizer to the GestureManager, and Update
 * then offers each phase to the gestures in order of priority. One that tracks or is recognized
 * keeps the phase from those after it; one that has ignored the touches isn't asked again until
 * Began resets it. Detaching untracks the recognizer.
 */
#include "device/gestures/GestureRecognizer.h"

#include "device/gestures/GestureManager.h"

namespace Vaziza {

GestureRecognizer::~GestureRecognizer() { Clear(); }

void GestureRecognizer::Clear() {
  // Gestures are shared and may outlive this, so their pointers back must not be left behind.
  for (auto& gesture : _gestures) gesture->_recognizer = nullptr;
  _gestures.clear();
  _byPriority.clear();
}

GestureRecognizer& GestureRecognizer::Add(Ref<Gesture> gesture) {
  if (gesture->_recognizer) throw Error("Gesture has already been added to a GestureRecognizer");
  gesture->_recognizer = this;
  _gestures.push_back(gesture);
  // Sorted from high to low; upper_bound puts an equal one after those already there.
  auto place = std::ranges::upper_bound(_byPriority, gesture->Priority(), std::greater(), &Gesture::Priority);
  _byPriority.insert(place, std::move(gesture));
  return *this;
}

void GestureRecognizer::OnAttached(Engine::VisualElement& element) {
  _callbacks.push_back(element.RegisterCallback<Engine::PointerDownEvent>(
      [this](Engine::PointerDownEvent& down) {
        if (down.button != 0) return;  // a mouse is a finger only while its left one is held
        auto* manager = GestureManager::Instance();
        if (!manager || !IsEnabled) return;
        // Asked for the first finger; those that join while it is tracked keep its answer.
        if (!IsTracked()) _isMeant = manager->LastClicked.IsMeantBy(down, *Target());
        manager->Track(std::static_pointer_cast<GestureRecognizer>(shared_from_this()), down.pointerId);
      },
      IsPriority ? Engine::TrickleDown::TrickleDown : Engine::TrickleDown::NoTrickleDown));
}

void GestureRecognizer::OnDetaching(Engine::VisualElement&) {
  if (auto* manager = GestureManager::Instance()) manager->Untrack(*this);
}

GestureUpdate GestureRecognizer::Update(GestureUpdatePhase phase, const Touch* primary, Gesture::Touches touches) {
  if (!IsEnabled) return {GestureState::Ignore, GesturePriority::Normal};
  const auto gestures = _byPriority;  // whoever hears of them may add others
  if (phase == GestureUpdatePhase::Began) {
    for (auto& gesture : gestures) gesture->Reset();
  }
  GestureUpdate result;
  for (auto& gesture : gestures) {
    result.Priority = gesture->Priority();
    if (result.State != GestureState::Possible) break;
    if (gesture->_state == GestureState::Possible || gesture->_state == GestureState::Tracking) {
      auto state = gesture->_isEnabled ? gesture->Update(phase, primary, touches) : GestureState::Ignore;
      // Nothing stays Possible or Tracking past the end of the touches, so a later Cancel skips
      // it.
      if (phase == GestureUpdatePhase::Ended && state != GestureState::Recognized) state = GestureState::Ignore;
      gesture->_state = state;
    }
    if (gesture->_state != GestureState::Ignore) result.State = gesture->_state;
  }
  return result;
}

void GestureRecognizer::Cancel() {
  for (auto& gesture : std::vector(_gestures)) {
    if (gesture->_state != GestureState::Possible && gesture->_state != GestureState::Tracking) continue;
    // Set before the call: a handler that cancels again from inside finds Ignore, and no second
    // end is sent.
    gesture->_state = GestureState::Ignore;
    gesture->Cancel();
  }
}

void GestureRecognizer::SetGesturesLevel(std::optional<GesturePriority> threshold) {
  // Strictly above: with a threshold of Normal, a gesture of Normal is turned off as well.
  for (auto& gesture : std::vector(_gestures)) gesture->SetEnabled(!threshold || gesture->Priority() > *threshold);
}

}  // namespace Vaziza
