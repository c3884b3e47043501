#pragma once
#include "events/TimedEvent.h"
#include "screens/events/EventLeaderboardProvider.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;

// One ranking: what it is about, the user's own place, and the rewards with those who have them.
class UIEventLeaderboardPage : public UIView {
  VIEW(UIEventLeaderboardPage)

 public:
  static Ref<UIEventLeaderboardPage> Instantiate(EventLeaderboardPage page);

 protected:
  void OnDisplayBegin() override;

 private:
  void ShowHints();

  BIND(VisualElement, _hints);
  BIND(UICollection, _leaderboard);
  BIND(UICollectionCells, _leaderboardCells);
  EventLeaderboardPage _page{};
  Ref<EventLeaderboardProvider> _ranks;
};

// All rankings of the event.
class UIEventLeaderboard : public UINavigationView, private UITabPageViewProvider {
  VIEW(UIEventLeaderboard)

 public:
  static Ref<UIEventLeaderboard> Instantiate(EventLeaderboardPage initialPage);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  Ref<UIView> ViewForPage(int page) override;
  std::string TabTitleForPage(int page) override;

  BIND(UITabPageView, _tabPageView);
  std::vector<EventLeaderboardPage> _pages;
};

}  // namespace Vaziza::UI
