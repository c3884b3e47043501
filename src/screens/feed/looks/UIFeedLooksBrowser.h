#pragma once
#include "ui/pages/ITabsUpdater.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza {
class FeedLooksDwellTracker;
class Post;
class UserPost;
}

namespace Vaziza::UI {

class LooksProvider;
class PostsDataProvider;
class UICollectionCells;

// Looks, one on each page. It reports how long each was looked at.
class UIFeedLooksBrowser : public UINavigationView, public IPanelConfigurator, public ITabsUpdater {
  VIEW(UIFeedLooksBrowser)

 public:
  using ScreenContext = fbs::feed::ScreenContext;
  using CuratedFeedType = fbs::networking::socket::feed::CuratedFeedType;

  // What the servers choose, after the looks that are known already, if any. It begins with one of those.
  static Ref<UIFeedLooksBrowser> OfFeed(CuratedFeedType type, ScreenContext context, std::vector<Ref<Post>> known = {},
                                        std::string firstPostId = "");
  // The looks of another list, from one of them on. What is loaded here is there too.
  static Ref<UIFeedLooksBrowser> OfList(const PostsDataProvider& list, std::string firstPostId);
  static Ref<UIFeedLooksBrowser> OfAuthor(Ref<UserPost> first);  // all of theirs, from that one on
  static Ref<UIFeedLooksBrowser> OfPost(Ref<UserPost> look);
  // Those among another list's posts of all kinds, from one of them on.
  static Ref<UIFeedLooksBrowser> Among(const PostsDataProvider& list, std::string firstPostId);

  std::string_view PanelClass() const override { return "panel-controller-looks-browser"; }
  bool SetTabsToNoLightmode() const override { return true; }
  void Reset() override;
  void HideBackButton() { _close->SetDisplay(false); }  // what it lies in has one

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  static Ref<UIFeedLooksBrowser> Instantiate(Ref<LooksProvider> provider, ScreenContext context);
  void CloseIfEmpty();
  void Turn(int pages);

  BIND(UICollection, _collection);
  BIND(UICollectionCells, _cells);
  BIND(Engine::VisualElement, _close);
  Ref<FeedLooksDwellTracker> _tracker;
  Ref<LooksProvider> _provider;
};

// Two lists of looks side by side: of those whom the user follows, and of everybody.
class UIFeedLooks : public UINavigationView, public IPanelConfigurator, public ITabsUpdater, private UIPageViewProvider {
  VIEW(UIFeedLooks)

 public:
  enum class LooksTab { Following, Discover };
  static Ref<UIFeedLooks> Instantiate(fbs::feed::ScreenContext context, LooksTab tab, std::vector<Ref<Post>> known,
                                      std::string firstPostId);
  std::string_view PanelClass() const override { return "panel-controller-looks-browser"; }
  bool SetTabsToNoLightmode() const override { return true; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  Ref<UIView> ViewForPage(int index) override;
  void SelectTab(LooksTab tab) { _tabPageView->SetPage(std::min(int(tab), _tabPageView->PageCount() - 1)); }

  BIND(UIPageView, _tabPageView);
  BIND(Engine::VisualElement, _closeButton);
  BIND(Engine::VisualElement, _tabs);
  BIND(UILabel, _following);
  BIND(UILabel, _discover);
  fbs::feed::ScreenContext _context = fbs::feed::ScreenContext::None;
  std::vector<Ref<Post>> _known;  // in the tab that opens
  std::string _firstPostId;
  LooksTab _firstTab = LooksTab::Following;
};

// What a press on a look opens in a list of all kinds of posts.
void OpenLook(const Ref<UserPost>& look, fbs::feed::ScreenContext context);

}  // namespace Vaziza::UI
