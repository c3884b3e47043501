#pragma once
#include "screens/gacha/grab/UserGrabPage.h"

namespace Vaziza::UI {

class UIButton;

// Before everything that is in a machine: more of it.
class UIUserGrabPlusCell : public UIView {
  VIEW(UIUserGrabPlusCell)
};

// One's own machine, while it is off: what is in it, how likely that is, and what it costs. Each change is saved at once.
class UIUserGrabSetup : public UserGrabPage {
  VIEW(UIUserGrabSetup)

 public:
  static Ref<UIUserGrabSetup> Instantiate(const std::string& entityId, const std::string& grabId, bool canClaim);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void Load() override;
  void Show() override;

 private:
  void ShowItems();
  void Change(IUserGrabManager::Edit edit);
  void ChangeName();
  void ChangePrice();
  void ChangeProbabilities();
  void Enable();
  void LeaveToOthers();

  BIND(UILabel, _name);
  BIND(UILabel, _drawPriceLabel);
  BIND(VisualElement, _grabNameElement);
  BIND(VisualElement, _grabPriceElement);
  BIND(VisualElement, _grabOddsElement);
  BIND(VisualElement, _grabOddsAlertIcon);
  BIND(UILabel, _itemsSectionTitleLabel);
  BIND(UIButton, _enableButton);
  BIND(VisualElement, _grabHistoryButton);
  std::string _token;  // of what is picked for this machine
  bool _hasLeft = false;
};

}  // namespace Vaziza::UI
