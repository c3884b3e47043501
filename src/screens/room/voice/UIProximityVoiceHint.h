#pragma once
#include "ui/UIView.h"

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

  BIND(VisualElement, _proximityHintContainer);
  BIND(UILabel, _nearbySpeakers);
  BIND(UIButton, _joinVoiceButton);
  BIND(UIButton, _closeHintButton);
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
