#pragma once
#include "device/gestures/Gesture.h"
#include "device/gestures/Manipulator.h"

namespace Vaziza {

struct GestureUpdate {
  GestureState State = GestureState::Possible;
  GesturePriority Priority = GesturePriority::Normal;  // what other recognizers need more than, while this one tracks
  friend bool operator==(const GestureUpdate&, const GestureUpdate&) = default;
};

// Offers the touches that begin on its element to several gestures. What nested recognizers may do with the same
// touches the GestureManager decides.
class GestureRecognizer final : public Manipulator {
 public:
  explicit GestureRecognizer(bool isPriority = false) : IsPriority(isPriority) {}
  ~GestureRecognizer() override;

  const bool IsPriority;  // gets touches before the recognizers of elements inside
  bool IsEnabled = true;

  GestureRecognizer& Add(Ref<Gesture> gesture);  // throws if it has a recognizer
  void Clear();                                  // the gestures may get another one
  const std::vector<Ref<Gesture>>& Gestures() const { return _gestures; }
  template <class T>
  bool HasGesture() const {
    return std::ranges::any_of(_gestures, [](auto& gesture) { return dynamic_cast<T*>(gesture.get()) != nullptr; });
  }

  bool IsTracked() const { return _isTracked; }  // has a part in the current touches
  bool IsMeant() const { return _isMeant; }      // or else its touches may do anything but click
  GestureUpdate Update(GestureUpdatePhase phase, const Touch* primary, Gesture::Touches touches);
  void Cancel();  // what may still become something
  void SetGesturesLevel(std::optional<GesturePriority> threshold);  // enables those above; without one all

 private:
  friend class GestureManager;
  void OnAttached(Engine::VisualElement& element) override;
  void OnDetaching(Engine::VisualElement& element) override;

  std::vector<Ref<Gesture>> _gestures, _byPriority;  // the first of equals comes first
  std::set<std::pair<int, double>> _fingers;  // that it follows, and since when they are down: numbers are used again
  bool _isTracked = false, _isMeant = true;
};

}  // namespace Vaziza
