#pragma once
#include "items/Container.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UICollectionCells;
class UIPullToRefresh;

// The boxes that the user could give to somebody, and where there are others.
class UIGiftPicker : public UINavigationView {
  VIEW(UIGiftPicker)

 public:
  static Ref<UIGiftPicker> Instantiate(std::string userId);

 protected:
  void OnCreated() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  class Provider;

  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(VisualElement, _pageLinks);
  BIND(UICollectionCells, _inventoryCells);
  Ref<Provider> _provider;
  std::string _userId;
  bool _isDone = false;  // they have got something
  Connection _listening, _hearing;
};

}  // namespace Vaziza::UI
