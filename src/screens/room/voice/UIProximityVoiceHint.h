#pragma once
#include "ui/UIView.h"

namespace Vaziza::Signals {

struct ProximityVoiceHintShown {  // it lies where the season's telephone does
  bool IsShown = false;
};

}  // namespace Vaziza::Signals

namespace Vaziza::UI {

class UIButton;
class UILabel;

// Tells that people talk nearby, once in each room, and lets the user join them.
class UIProximityVoiceHint : public UIView {
  VIEW(UIProximityVoiceHint)

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void SlideIn();
  void SlideOut();
  void Show(bool isShown);

  BIND(VisualElement, _proximityHintContainer);
  BIND(UILabel, _nearbySpeakers);
  BIND(UIButton, _joinVoiceButton);
  BIND(UIButton, _closeHintButton);
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
