#pragma once
#include "ui/UIView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza {
class IRoomInfoProvider;
class RoomChannel;
}

namespace Vaziza::UI {

class UILabel;
class UIRoomInfoRadio;

// For who moderates the room: voice, the live broadcast and the radio. One change at a time.
class UIRoomInfoHostControls : public UIView {
  VIEW(UIRoomInfoHostControls)

 public:
  void Bind(IRoomInfoProvider& provider);
  void SetUpUI();

 protected:
  void Bind() override;

 private:
  void OnVoicePress();
  void ShowVoiceOptions(const RoomChannel& channel);
  void OnLivePress();

  BIND(VisualElement, _enableVoiceButton);
  BIND(UILabel, _enableVoiceLabel);
  BIND(VisualElement, _goLiveButton);
  BIND(UILabel, _goLiveLabel);
  BIND(UIRoomInfoRadio, _radio);
  Countdown _countdown;
  IRoomInfoProvider* _provider = nullptr;
};

}  // namespace Vaziza::UI
