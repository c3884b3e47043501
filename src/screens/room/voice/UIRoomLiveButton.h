#pragma once
#include "core/tween/Tween.h"
#include "ui/UIView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UILabel;

// For those who may make the room live. It pulses as long as the room is, and tells for how long.
class UIRoomLiveButton : public UIView {
  VIEW(UIRoomLiveButton)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

 private:
  void Update();
  void Pulse();

  BIND(VisualElement, _pulse);
  BIND(UILabel, _timeLabel);
  Countdown _countdown;
  Tween _pulsing;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
