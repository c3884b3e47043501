#pragma once
#include "shop/UserGrab.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UICollectionCells;
class UILabel;
class UIUserGrabStage;

// A machine that somebody fills: how it stands there, and what is in it. The page follows it also while it is covered.
class UserGrabPage : public UINavigationView {
 protected:
  UserGrabPage();
  ~UserGrabPage() override;

  void SetUp(const std::string& grabId, const std::string& entityId, bool canClaim);
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

  virtual void Load();                  // whenever the page is displayed
  void Take(Ref<const UserGrab> grab);  // unless it is older than what one sees
  virtual void Show() = 0;              // the machine, which is another one now
  void ShowHistory() const;

  BIND(UICollectionCells, _itemsSection);
  std::string _grabId, _entityId;
  Ref<const UserGrab> _grab;  // none before it has come
  bool _canClaim = false;     // asks whether to, once it has come
  std::vector<Connection> _listening;

 private:
  BIND(VisualElement, _side);
  BIND(VisualElement, _top);
  BIND(UIUserGrabStage, _stage);
  BIND(VisualElement, _failed);
  BIND(UILabel, _grabNameLabel);
  BIND(VisualElement, _closeButton);
};

}  // namespace Vaziza::UI
