#pragma once
#include "ui/UIView.h"

namespace Vaziza {

class IRoomInfoProvider;

namespace UI {

class UILabel;

// Boosts the room, and shows how much it is boosted, and for how long.
class UIRoomBoost : public UIView {
  VIEW(UIRoomBoost)

 public:
  void Bind(IRoomInfoProvider& provider) { _provider = &provider; }
  void SetUpUI();

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void UpdateBoosts();
  void OnBoostPress();
  void BoostRoom(uint32_t amount);

  BIND(UILabel, _boostRoomLabel);
  BIND(UILabel, _label);
  BIND(VisualElement, _progress);
  IRoomInfoProvider* _provider = nullptr;
};

}  // namespace UI

}  // namespace Vaziza
