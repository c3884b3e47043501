/*
 * Replaces, for wide windows, the places where Game puts its pages and popups. Calls from outside
 * ask for a page through the OpenIn and Show methods, which end in OpenPage, while the private
 * overrides place popups either in the panel in front or in _fullscreenPopups. The page view calls
 * back through ViewForPage for the content of a page.
 */
#pragma once
#include "screens/main/Game.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class UIFeed;
class UIInbox;
class UIPanelController;

// The main screen of wide windows: where one goes is a column at the start. Pages have room for details beside them;
// over the room things open in front of it.
class GameLandscape final : public Game, public UIPageViewProvider {
  VIEW(GameLandscape)

 public:
  // The later child lies on top here; CurrentPanelController and PanelInFront rely on that order.
  Ref<VisualElement> FullScreenPopupsContainer() override { return _fullscreenPopups.Get(); }
  Ref<VisualElement> RoomInfoPopupsContainer() override { return PopupsContainer(); }
  Ref<UINavigationController> CurrentTopNavigationController() override;

  bool SelectDefaultTab() override;
  void ClosePopupsAndPushToNavigationStack(Ref<UIView> view) override;
  // Asked for before there is a room, this page also stays open when the first join succeeds.
  void OpenInInbox(Ref<UIView> content) override { OpenInPage(*_inboxButton, std::move(content)); }
  void OpenInShop(Ref<UIView> content) override { OpenInPage(*_shopButton, std::move(content)); }
  void OpenInFeed(Ref<UIView> content) override { OpenInPage(*_feedButton, std::move(content)); }
  void ShowGifts() override;
  void ShowInbox() override;
  void ShowFeed(std::optional<FeedTab> tab) override;
  void ShowOwnProfile() override;
  void ShowDirectory() override;
  void ShowWorld() override;

 private:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;
  Ref<UIRoomContainer> MakeRoomContainer() override;
  void OnRoomUnloaded() override;
  void OnRoomJoined() override;
  void CloseAllPopups() override;
  std::string_view UssPrefix() const override { return "game-landscape"; }
  void UpdateCoachMark() override { PointAt(*_travelButton, true); }
  bool IsRoomInSight() const override;

  Ref<UIView> ShowPopup(const Vaziza::OpenPopup& popup) override;
  Ref<UIView> ShowAlert(const Vaziza::OpenAlert& alert) override;
  Ref<UIView> ShowPopover(const Vaziza::OpenPopover& popover) override;
  Ref<UIView> ShowModal(const Vaziza::OpenModal& modal) override;
  Ref<UIView> ShowInFullScreen(const OpenFullscreen& screen) override;
  // Tab values serve as page indexes, so a new order of tabs needs the same order in the toolbar.
  Tab CurrentTab() const override { return Tab(Views().PageIndex()); }
  void SelectTab(Tab tab) override;

  Ref<UIView> OpenSheet(Vaziza::OpenPopup popup);
  Ref<UIView> ViewForPage(int pageIndex) override;
  // The list must not be empty.
  Ref<UIView> MakePanel(Pages pages);
  void MarkSelected(const VisualElement& button);
  void GoTo(VisualElement& button);
  void OpenPage(VisualElement& button);
  void UpdateRoom();
  void OpenInPage(VisualElement& button, Ref<UIView> content);
  Ref<UIPanelController> CurrentPanelController() const;
  // Null also when something covers the pages, unlike CurrentPanelController, which looks past it.
  Ref<UIPanelController> PanelInFront();
  // Points into the current page, so it should not be kept beyond a change of page.
  UIPanelController* PanelBesideRoom() const;

  BIND(VisualElement, _room);
  BIND(VisualElement, _toolbar);
  BIND(VisualElement, _hamburgerButton);
  BIND(VisualElement, _worldButton);
  BIND(VisualElement, _travelButton);
  BIND(VisualElement, _feedButton);
  BIND(VisualElement, _inboxButton);
  BIND(VisualElement, _shopButton);
  BIND(VisualElement, _profileButton);
  BIND(UIUserThumbnail, _self);
  BIND(VisualElement, _fullscreenPopups);
  BIND(VisualElement, _notifications);
  BIND(VisualElement, _toastsContainer);
  Ref<UIFeed> _feed;  // this and the next from their first time on
  Ref<UIInbox> _inbox;
  // _besidePanel is set exactly while the room makes way for a panel, and UpdateRoom compares
  // against it.
  Connection _besidePanel, _feedDisplay;
};

}  // namespace Vaziza::UI
