#pragma once
#include "ui/UIView.h"

namespace Vaziza {

class IRoomInfoProvider;
struct RadioStation;

namespace UI {

class UIButton;
class UIImage;
class UILabel;
class UIRoomBoost;
class UIRoomInfoChannels;
class UIRoomInfoHostControls;
class UIRoomInfoVisitorInfo;
class UIRoomInfoVoiceControls;

// The sheet about the room: which one it is, who is there, who watches, what can be heard, and the way out.
class UIRoomInfo : public UIView {
  VIEW(UIRoomInfo)

 public:
  static Ref<UIRoomInfo> Instantiate(std::shared_ptr<IRoomInfoProvider> provider);
  void UpdateRadio(const RadioStation& station);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void SetUpUI();
  void SetUpPlayerCountUI();
  void SetUpVoiceUI();
  void AskToLeave();

  BIND(VisualElement, _header);
  BIND(UIImage, _roomIcon);
  BIND(UILabel, _roomName);
  BIND(UILabel, _roomOwner);
  BIND(UIButton, _leaveButton);
  BIND(UIRoomInfoVisitorInfo, _visitorInfo);
  BIND(UIRoomInfoHostControls, _hostControls);
  BIND(UILabel, _playerCount);
  BIND(VisualElement, _adultsOnlyLabel);
  BIND(VisualElement, _spectatorSection);
  BIND(UILabel, _spectatorCount);
  BIND(UIRoomInfoChannels, _channels);
  BIND(UIRoomInfoVoiceControls, _voiceControls);
  BIND(UIRoomBoost, _roomBoost);
  std::shared_ptr<IRoomInfoProvider> _provider;
  std::vector<Connection> _listening;
};

}  // namespace UI

}  // namespace Vaziza
