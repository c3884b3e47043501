#pragma once
#include "base/EnumNames.h"
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class RadialProgress;
class UILabel;

enum class SwapState : int32_t { Initial, Spinning, Spun, Swapped };
ENUM_NAMES(SwapState, Initial, Spinning, Spun, Swapped)

// Held for a second, it exchanges what was chosen, once. It spins until others are there, and asks to look at them.
class UIGachaSwapButton : public UIView {
  VIEW(UIGachaSwapButton)

 public:
  Event<> OnSwap;

  SwapState State() const { return _state; }
  void Update(bool canSwap);
  void SetAnswered();  // there is something to see once it has spun
  void BeginReveal() { _state = SwapState::Swapped; }
  void ResetProgress();

 protected:
  void Bind() override;
  void OnWillDispose() override;

 private:
  void BeginHold();
  void Swap();
  void Spin();

  BIND(VisualElement, _swapContainer);
  BIND(VisualElement, _swap);
  BIND(RadialProgress, _progress);
  BIND(UILabel, _caption);
  BIND(UILabel, _tap);
  SwapState _state = SwapState::Initial;
  bool _isAnswered = false;
  std::optional<bool> _canSwap;
  Tween _stateTransition, _captionPulse, _tapPulse, _spinning;
};

}  // namespace Vaziza::UI
