#pragma once
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza {

enum class FeedTab { Timeline, Discover };  // also the numbers of the pages

namespace UI {

class UIDiscover;
class UITimeline;
class UIUserThumbnail;

// The page of the feed: those whom one follows, and everybody else.
class UIFeed : public UINavigationView, public IPanelConfigurator, public INarrowPage, private UITabPageViewProvider {
  VIEW(UIFeed)

 public:
  void OpenTab(FeedTab tab);
  void Refresh();
  void Reset() override;  // the page that is shown goes back to its beginning
  std::string_view PanelClass() const override { return "beside-room"; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  Ref<UIView> ViewForPage(int index) override;
  std::string TabTitleForPage(int index) override;

  BIND(Engine::VisualElement, _search);
  BIND(UITabPageView, _tabPageView);
  BIND(Engine::VisualElement, _writePostButton);
  BIND(Engine::VisualElement, _createPostButton);
  BIND(UIUserThumbnail, _self);
  Ref<UITimeline> _timeline;  // these two once they were shown
  Ref<UIDiscover> _discover;
};

}  // namespace UI

}  // namespace Vaziza
