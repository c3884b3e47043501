#pragma once
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza::UI {

class UIBottomDrawer;
class UIButton;
class UIEventBanner;
class UIWallet;

// A party that one can see: its picture, and below it how one stands, what makes one win faster, and what one can buy.
class UIEventInfo : public UINavigationView, private UITabPageViewProvider {
  VIEW(UIEventInfo)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

 private:
  void ShowBanner();
  void FollowPage();
  Ref<UIView> ViewForPage(int page) override;
  std::string TabTitleForPage(int page) override;

  BIND(UIEventBanner, _banner);
  BIND(UIBottomDrawer, _drawer);
  BIND(UITabPageView, _tabPageView);
  BIND(VisualElement, _closeButton);
  BIND(UIWallet, _eventWallet);
  BIND(VisualElement, _goToEvent);
  BIND(UIButton, _goToEventRoomButton);
  Connection _drawerUse;
};

}  // namespace Vaziza::UI
