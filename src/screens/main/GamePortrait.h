/*
 * Arranges the upright main screen as a row of tabs and a page view with the same order. An
 * override such as OpenInShop picks the element of its tab and hands it to OpenInTab, together
 * with the view that is to appear there. The place of an element among the children of _tabs is
 * also the index of its page, so neither order can change without the other. Popups of every kind
 * that asks for a container share a single one.
 */
#pragma once
#include "screens/main/Game.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class UIFeed;
class UIInbox;
class UIKeyboardContainer;

// The main screen of a device that is held upright: five pages with tabs below them, the room on the one in the middle,
// and everything else as a popup over the whole screen.
class GamePortrait final : public Game, public UIPageViewProvider {
  VIEW(GamePortrait)

 public:
  // Room info popups lie in this container as well, so whoever counts or closes its children meets
  // both kinds.
  Ref<VisualElement> FullScreenPopupsContainer() override { return PopupsContainer(); }
  Ref<VisualElement> RoomInfoPopupsContainer() override { return PopupsContainer(); }
  Ref<UINavigationController> CurrentTopNavigationController() override;
  Ref<VisualElement> SideBarsContainer() override { return _sideBars.Get(); }
  Ref<VisualElement> TouchBlocker() override { return _touchBlocker.Get(); }

  void ClosePopupsAndPushToNavigationStack(Ref<UIView> view) override;
  void OpenInInbox(Ref<UIView> content) override { OpenInTab(*_inboxTab, std::move(content)); }
  void OpenInShop(Ref<UIView> content) override { OpenInTab(*_shopTab, std::move(content)); }
  void OpenInFeed(Ref<UIView> content) override { OpenInTab(*_feedTab, std::move(content)); }
  void ShowGifts() override;
  void ShowInbox() override;
  void ShowFeed(std::optional<FeedTab> tab) override;
  void ShowOwnProfile() override;
  void ShowDirectory() override;
  bool SelectDefaultTab() override;
  // There is no view to bring along, so OpenInTab has to cope with null as content.
  void ShowWorld() override { OpenInTab(*_directoryTab, nullptr); }

 private:
  void Bind() override;
  void OnDisplayBegin() override;
  Ref<UIRoomContainer> MakeRoomContainer() override;
  void OnRoomJoined() override;
  void CloseAllPopups() override { GamePopups::CloseAll(*PopupsContainer()); }
  std::string_view UssPrefix() const override { return "game-portrait"; }
  void UpdateCoachMark() override;

  Ref<UIView> ShowPopup(const Vaziza::OpenPopup& popup) override { return OpenDialog(popup); }
  Ref<UIView> ShowAlert(const Vaziza::OpenAlert& alert) override;
  Ref<UIView> ShowPopover(const Vaziza::OpenPopover& popover) override;
  Ref<UIView> ShowModal(const Vaziza::OpenModal& modal) override;
  Ref<UIView> ShowInFullScreen(const OpenFullscreen& screen) override { return OpenFullScreenPopup(screen); }
  Tab CurrentTab() const override;
  void SelectTab(Tab tab) override;

  Ref<UIView> ViewForPage(int pageIndex) override;
  // The n-th child of _tabs stands for the n-th page: the tab at index 2 is selected while
  // PageIndex() is 2.
  bool IsSelected(const VisualElement& tab) const { return _tabs->IndexOf(&tab) == Views().PageIndex(); }
  void SelectTab(VisualElement& tab);
  void OpenInTab(VisualElement& tab, Ref<UIView> content);
  void ShowTab(VisualElement& tab);
  void UpdateTabsAppearance();

  BIND(UIKeyboardContainer, _keyboardContainer);
  BIND(VisualElement, _tabs);
  BIND(VisualElement, _feedTab);
  BIND(VisualElement, _inboxTab);
  BIND(VisualElement, _directoryTab);
  BIND(VisualElement, _shopTab);
  BIND(VisualElement, _profileTab);
  BIND(UIUserThumbnail, _self);
  BIND(VisualElement, _touchBlocker);
  BIND(VisualElement, _sideBars);
  BIND(VisualElement, _notifications);
  // Both are null until then, so whoever uses them outside their own page has to check.
  Ref<UIFeed> _feed;  // this and the next from their first time on
  Ref<UIInbox> _inbox;
  Connection _appearance;
};

}  // namespace Vaziza::UI
