/*
 * A page for one hashtag, and the view with its lists that fills a tab or, for looks alone, the
 * whole page.
 */
#pragma once
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza::UI {

class UICollectionCells;
class UILabel;

// What people posted with a hashtag: everything, and looks alone.
class UIHashtagOverview : public UINavigationView, private UITabPageViewProvider {
  VIEW(UIHashtagOverview)

 public:
  static Ref<UIHashtagOverview> Instantiate(std::string hashtag);  // without "#"

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  // Ties the drawer to the visible list. It has to run on display and after each change of page.
  void FollowPage();
  Ref<UIView> ViewForPage(int index) override;
  std::string TabTitleForPage(int index) override;

  BIND(Engine::VisualElement, _back);
  BIND(UILabel, _title);
  BIND(UITabPageView, _tabPageView);
  BIND(Engine::VisualElement, _singleTabContainer);
  std::string _hashtag;
  // Held only while the page is displayed.
  Connection _drawerUse;
};

class UIHashtagPosts : public UIView {
  VIEW(UIHashtagPosts)

 public:
  // With looksOnly just _looks gets a provider. Otherwise _recentPosts does, and _topPosts follows
  // if the first page brings any.
  static Ref<UIHashtagPosts> Instantiate(std::string hashtag, bool looksOnly);

 private:
  BIND(UICollectionCells, _topPosts);
  BIND(UICollectionCells, _looks);  // in place of the others
  BIND(UICollectionCells, _recentPosts);
};

}  // namespace Vaziza::UI
