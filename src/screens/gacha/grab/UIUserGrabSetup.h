#pragma once
#include "shop/UserGrab.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIButton;
class UICollectionCells;
class UILabel;
class UIUserGrabStage;

// Before everything that is in a machine: more of it.
class UIUserGrabPlusCell : public UIView {
  VIEW(UIUserGrabPlusCell)
};

// One's own machine, while it is off: what is in it, how likely that is, and what it costs. Each change is saved at once.
class UIUserGrabSetup : public UINavigationView {
  VIEW(UIUserGrabSetup)

 public:
  static Ref<UIUserGrabSetup> Instantiate(const std::string& entityId, const std::string& grabId, bool canClaim);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void Load();
  void Show(Ref<const UserGrab> grab);
  void ShowItems();
  void Change(IUserGrabManager::Edit edit);
  void ChangeName();
  void ChangePrice();
  void ChangeProbabilities();
  void Enable();

  BIND(VisualElement, _side);
  BIND(VisualElement, _top);
  BIND(UIUserGrabStage, _stage);
  BIND(UILabel, _grabNameLabel);
  BIND(UILabel, _name);
  BIND(UILabel, _drawPriceLabel);
  BIND(VisualElement, _grabNameElement);
  BIND(VisualElement, _grabPriceElement);
  BIND(VisualElement, _grabOddsElement);
  BIND(VisualElement, _grabOddsAlertIcon);
  BIND(UILabel, _itemsSectionTitleLabel);
  BIND(UICollectionCells, _itemsSection);
  BIND(UIButton, _enableButton);
  BIND(VisualElement, _grabHistoryButton);
  BIND(VisualElement, _closeButton);
  std::string _grabId, _entityId, _token;
  bool _canClaim = false;
  Ref<const UserGrab> _grab;  // none before it has come
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
