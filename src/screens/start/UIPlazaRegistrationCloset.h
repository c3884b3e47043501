#pragma once
#include "screens/closet/PageGroup.h"
#include "screens/closet/Wardrobe.h"
#include "screens/start/RegistrationFlow.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class LoadingIndicator;
class UIButton;
class UIColorCellList;
class UIItemsTabBar;

// Where newcomers make whom they picked their own: they keep standing on the plaza, and have on at once what is tapped.
class UIPlazaRegistrationCloset final : public UINavigationView, private UIPageViewProvider {
  VIEW(UIPlazaRegistrationCloset)

 public:
  static Ref<UIPlazaRegistrationCloset> Instantiate(RegistrationFlow flow);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  Ref<UIView> ViewForPage(int pageIndex) override;
  void OnPageChanged(int index);
  void ShowPerson() const;  // as near as the page wants them
  void Next();
  void SetLoading(bool isLoading);

  BIND(VisualElement, _avatarHitbox);
  BIND(VisualElement, _navigationRight);
  BIND(UIButton, _nextButton);
  BIND(LoadingIndicator, _loadingIndicator);
  BIND(VisualElement, _sheet);
  BIND(VisualElement, _undoButton);
  BIND(UIItemsTabBar, _tabBar);
  BIND(UIColorCellList, _itemColors);
  BIND(UIPageView, _views);
  RegistrationFlow _flow;
  const Ref<Wardrobe> _wardrobe = std::make_shared<Wardrobe>();
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
