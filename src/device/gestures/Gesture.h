#pragma once
#include "device/gestures/Touch.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza {

class GestureRecognizer;

enum class GestureState : int32_t {
  Possible,
  Tracking,    // it has begun, and no weaker gesture elsewhere may take the touches
  Ignore,      // it cannot be any more
  Recognized,  // it is complete, and all others are over
};
enum class GestureUpdatePhase : int32_t { Began, Update, Ended };
enum class GesturePriority : int32_t { Lowest = 1, AlmostLowest = 2, Normal = 50, AlmostHighest = 99, Highest = 100 };

// Makes one kind of event out of the touches on an element. It belongs to one GestureRecognizer, which asks it whenever
// the touches change.
class Gesture {
 public:
  using Touches = std::span<const Touch* const>;

  virtual ~Gesture() = default;
  virtual GesturePriority Priority() const { return GesturePriority::Normal; }
  virtual bool GoesOnWithAnyFinger() const { return false; }  // or else it ends with the first one
  virtual void Reset();                // new touches begin
  virtual void Cancel() {}             // others have won, or the element has gone; its state is Ignore already
  virtual void OnEnabled(bool) {}
  virtual GestureState Update(GestureUpdatePhase, const Touch* /*primary*/, Touches) { return GestureState::Possible; }

  GestureRecognizer* Recognizer() const { return _recognizer; }
  Ref<Engine::VisualElement> Target() const;
  GestureState State() const { return _state; }
  int StartFrame() const { return _startFrame; }
  bool IsEnabled() const { return _isEnabled; }
  void SetEnabled(bool enabled);

 protected:
  void GiveUp() { _state = GestureState::Ignore; }
  void NoteStart();
  void NoteClick(const Touch& touch) const;  // before the event of one
  static double Now() { return Clock::Current().Seconds(); }
  // Sends an event to the element, as it comes out of its pool but for what `fill` sets.
  template <class E, class F>
  void Send(F fill) const {
    auto target = Target();
    if (!target) return;
    auto event = E::GetPooled();
    fill(*event);
    target->SendEvent(*event);
  }

 private:
  friend class GestureRecognizer;
  GestureRecognizer* _recognizer = nullptr;
  GestureState _state = GestureState::Possible;
  int _startFrame = 0;
  bool _isEnabled = true;
};

}  // namespace Vaziza
