#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class IRoomChannelManager;
}

namespace Vaziza::UI {

class UIButton;

// Switches the user's own microphone and ear. Who has not joined yet joins.
class UIRoomInfoVoiceControls : public UIView {
  VIEW(UIRoomInfoVoiceControls)

 public:
  void SetUpUI();

 protected:
  void Bind() override;

 private:
  void Toggle(Task<> (IRoomChannelManager::*toggle)());

  BIND(UIButton, _muteButton);
  BIND(UIButton, _deafenButton);
  BIND(UIButton, _optionsButton);
};

}  // namespace Vaziza::UI
