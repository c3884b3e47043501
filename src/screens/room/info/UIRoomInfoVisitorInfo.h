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

// What a visitor hears in the room. Whoever moderates it has UIRoomInfoHostControls instead.
class UIRoomInfoVisitorInfo : public UIView {
  VIEW(UIRoomInfoVisitorInfo)

 public:
  void Bind(IRoomInfoProvider& provider);
  void SetUpUI();

 protected:
  void Bind() override;

 private:
  BIND(VisualElement, _voiceContainer);
  BIND(UILabel, _voiceLabel);
  BIND(UIRoomInfoRadio, _radio);
  Countdown _countdown;
  IRoomInfoProvider* _provider = nullptr;
};

std::string VoiceOnText(const RoomChannel& channel);  // who can speak in it

}  // namespace Vaziza::UI
